# Sourced by ./test, ./run and ./bench: installs the packages that are missing, and builds.

set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

packages=(
  cmake ninja-build g++
  libxml2-dev libsqlite3-dev zlib1g-dev libboost-regex-dev libicu-dev libcrypto++-dev
  libjsoncpp-dev
  libgtest-dev libgmock-dev
)

# quietly NAME COMMAND...: shows the command's words only when it fails.
quietly() {
  local log=build/$1.log
  mkdir -p build
  "${@:2}" >"$log" 2>&1 || { cat "$log" >&2; exit 1; }
}

as_root() {
  if [ "$(id -u)" = 0 ]; then
    "$@"
  elif command -v sudo >/dev/null; then
    sudo "$@"
  else
    echo "These packages are missing: ${missing[*]}. Install them as root, or install sudo." >&2
    return 1
  fi
}

install_packages() {
  as_root apt-get update &&
    as_root env DEBIAN_FRONTEND=noninteractive apt-get install --yes --no-install-recommends "$@"
}

missing=()
for package in "${packages[@]}"; do
  status=$(dpkg-query --show --showformat='${db:Status-Status}' "$package" 2>/dev/null || true)
  [ "$status" = installed ] || missing+=("$package")
done
if [ ${#missing[@]} -gt 0 ]; then
  echo "Installing ${missing[*]}" >&2
  quietly packages install_packages "${missing[@]}"
fi

compile() {
  cmake --preset "$1" && cmake --build "build/$1" ${2:+--target "${@:2}"}
}

# build PRESET [TARGET...]
build() {
  echo "Building build/$1" >&2
  quietly "$1" compile "$@"
}
