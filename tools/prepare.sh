# Sourced by ./run and ./test: installs what is missing, then configures the build folder.
# It leaves nothing to do when nothing changed.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

fail() {
  echo "$*" >&2
  exit 1
}

# Says every ten seconds how much of the packages is fetched, unpacked and set up.
show_progress() {
  local all steps
  while sleep 10 >/dev/null && kill -0 $$ 2>/dev/null; do
    all=$(sed -nE 's/^([0-9]+) upgraded, ([0-9]+) newly installed.*/\1 + \2/p' build/packages.log || true)
    steps=$(grep -cE '^(Get:[0-9]+|Unpacking|Setting up) ' build/packages.log || true)
    [ "${all:-0}" = 0 ] || printf '  %s %%' $((steps * 100 / (all) / 3))
  done
}

install_missing() {
  local package missing=()
  for package in "$@"; do
    [ "$(dpkg-query -W -f '${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || missing+=("$package")
  done
  [ ${#missing[@]} -gt 0 ] || return 0
  local as_root=()
  if [ "$(id -u)" != 0 ]; then
    command -v sudo >/dev/null ||
      fail "Packages are missing, and there is no sudo to install them. As root: apt-get install --no-install-recommends ${missing[*]}"
    as_root=(sudo)
  fi
  echo "Installing ${#missing[@]} packages and what they need ..."
  mkdir -p build
  show_progress &
  local progress=$! result=0
  { "${as_root[@]}" apt-get update &&
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends \
      -o APT::Keep-Downloaded-Packages=false "${missing[@]}"; } \
    >build/packages.log 2>&1 || result=$?
  { kill "$progress" && wait "$progress"; } 2>/dev/null || true
  echo
  [ "$result" = 0 ] || fail "The packages couldn't be installed. build/packages.log says why."
}

install_packages() {
  local wanted stamp=build/.packages recognizer=missing
  wanted=$(grep -v '^#' tools/packages.txt | tr -s ' \n' ' ')
  if tools/install_recognizer --is-there; then recognizer=; fi
  # Only where it is missing: Debian's clashes with a Node.js from elsewhere.
  if [ -n "$recognizer" ] && ! command -v npm >/dev/null; then wanted+=npm; fi
  if ! { [ -f "$stamp" ] && [ "$(cat "$stamp")" = "$wanted" ]; }; then
    install_missing $wanted
    mkdir -p build
    echo "$wanted" >"$stamp"
  fi
  [ -n "$recognizer" ] || return 0
  echo "Fetching the speech recogniser (85 MB) ..."
  tools/install_recognizer >build/recognizer.log 2>&1 ||
    echo "It can't be fetched now (build/recognizer.log says why). The back end hears without it, and gets more words wrong."
}

configure() {
  # Again after each change of packages: their headers are compiled beforehand.
  [ "build/$1/build.ninja" -nt /var/lib/dpkg/status ] && return
  echo "Configuring the build ..."
  cmake --preset "$1" >"build/configure-$1.log" 2>&1 ||
    fail "The build couldn't be configured: build/configure-$1.log says why."
}
