# Sourced by ./test, ./run and ./bench: installs the packages that are missing, and builds.

set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

packages=(
  cmake ninja-build g++
  libxml2-dev libsqlite3-dev zlib1g-dev libboost-regex-dev libicu-dev libcrypto++-dev
  libjsoncpp-dev
  libgtest-dev libgmock-dev
)

as_root() {
  if [ "$(id -u)" = 0 ]; then
    "$@"
  elif command -v sudo >/dev/null; then
    sudo "$@"
  else
    echo "These packages are missing: ${missing[*]}. Install them as root, or install sudo." >&2
    exit 1
  fi
}

missing=()
for package in "${packages[@]}"; do
  status=$(dpkg-query --show --showformat='${db:Status-Status}' "$package" 2>/dev/null || true)
  [ "$status" = installed ] || missing+=("$package")
done
if [ ${#missing[@]} -gt 0 ]; then
  as_root apt-get update -qq
  as_root env DEBIAN_FRONTEND=noninteractive apt-get install -qq --no-install-recommends \
    "${missing[@]}"
fi

# build PRESET [TARGET...]: prints the compiler's words only when it fails.
build() {
  local preset=$1 log
  shift
  log=build/$preset.log
  mkdir -p build
  echo "Building build/$preset" >&2
  if ! { cmake --preset "$preset" && cmake --build "build/$preset" ${1:+--target "$@"}; } >"$log" 2>&1
  then
    cat "$log" >&2
    exit 1
  fi
}
