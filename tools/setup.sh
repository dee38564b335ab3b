# Sourced by ./run, ./test and ./bench: answers --help, installs the packages that are missing, and
# builds.

set -euo pipefail
script=$(readlink -f "$0")
cd "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")/.."

# The comment at the top of each script is its help.
for argument in "$@"; do
  if [ "$argument" = --help ] || [ "$argument" = -h ]; then
    exec sed -n '2,$ { /^#/!q; s/^# \{0,1\}//; p }' "$script"
  fi
done

# reject REASON: for wrong usage.
reject() {
  echo "$1 ./$(basename "$script") --help tells more." >&2
  exit 2
}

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
    return 1
  fi
}

install_packages() {
  as_root apt-get update &&
    as_root env DEBIAN_FRONTEND=noninteractive apt-get install --yes --no-install-recommends "$@"
}

install_missing_packages() {
  local package status
  missing=()
  for package in "${packages[@]}"; do
    status=$(dpkg-query --show --showformat='${db:Status-Status}' "$package" 2>/dev/null || true)
    [ "$status" = installed ] || missing+=("$package")
  done
  if [ ${#missing[@]} -gt 0 ]; then
    echo "Installing ${missing[*]}" >&2
    install_packages "${missing[@]}" >build/packages.log 2>&1 9>&- ||
      { cat build/packages.log >&2; exit 1; }
  fi
}

# A project that was moved is built anew.
configure() {
  local fresh=--fresh
  if grep --quiet --no-messages --line-regexp --fixed-strings \
    "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "build/$1/CMakeCache.txt"; then fresh=; fi
  cmake --preset "$1" $fresh
}

compile() {
  configure "$1" && cmake --build "build/$1" ${2:+--target "${@:2}"}
}

# Passes the build's words on, and tells the user how far it is.
show_progress() {
  local line isShown=
  while IFS= read -r line; do
    printf '%s\n' "$line"
    [[ $line =~ ^\[([0-9]+)/([0-9]+)\]\ (Building|Linking) ]] || continue
    if [ -t 2 ]; then
      printf '\rBuilding %s: %d%%' "$1" $((100 * BASH_REMATCH[1] / BASH_REMATCH[2])) >&2
    elif [ -z "$isShown" ]; then
      echo "Building $1" >&2
    fi
    isShown=1
  done
  if [ -t 2 ] && [ -n "$isShown" ]; then echo >&2; fi
}

# lock NAME: waits until no other command has this lock, and gives up the one before.
lock() {
  local file=build/$1.lock
  if ! { exec 9>"$file"; } 2>/dev/null; then
    [ -e "$file" ] || file=build
    echo "The folder $PWD/build belongs to $(stat --format=%U "$file")." \
      "Remove it, and build as yourself." >&2
    exit 1
  fi
  if ! flock --nonblock 9; then
    echo "Waiting for another build" >&2
    flock 9
  fi
}

# build PRESET [TARGET...]: one build at a time in each folder, also of several commands.
build() {
  mkdir -p build
  lock packages
  install_missing_packages
  lock "$1"
  if ! compile "$@" 2>&1 | show_progress "build/$1" >"build/$1.log"; then
    grep --invert-match '^\[[0-9]*/' "build/$1.log" >&2
    exit 1
  fi
  exec 9>&-
}
