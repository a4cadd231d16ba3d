# Sourced by ./run and ./test: installs what is missing, then configures the build folder once.
# It leaves nothing to do when nothing changed.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

fail() {
  echo "$*" >&2
  exit 1
}

install_missing() {
  local package missing=()
  for package in "$@"; do
    [ "$(dpkg-query -W -f '${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || missing+=("$package")
  done
  [ ${#missing[@]} -gt 0 ] || return 0
  local as_root=()
  if [ "$(id -u)" != 0 ]; then
    command -v sudo >/dev/null || fail "These packages are missing, and there is no sudo to install them: ${missing[*]}"
    as_root=(sudo)
  fi
  echo "Installing ${#missing[@]} packages ..."
  mkdir -p build
  { "${as_root[@]}" apt-get update &&
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends "${missing[@]}"; } \
    >build/packages.log 2>&1 || fail "The packages couldn't be installed. build/packages.log says why."
}

install_packages() {
  local wanted stamp=build/.packages
  wanted=$(grep -v '^#' tools/packages.txt | tr -s ' \n' ' ')
  [ -f "$stamp" ] && [ "$(cat "$stamp")" = "$wanted" ] && return
  install_missing $wanted
  mkdir -p build
  echo "$wanted" >"$stamp"
}

configure() {
  [ -f "build/$1/build.ninja" ] || cmake --preset "$1" >"build/configure-$1.log" 2>&1 ||
    fail "The build couldn't be configured: build/configure-$1.log says why."
}
