# Sourced by ./run and ./test: installs what is missing, then configures the build folder once.
# It leaves nothing to do when nothing changed.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

fail() {
  echo "$*" >&2
  exit 1
}

# Hands everything on, and shows on one line how far apt is.
show_progress() {
  local line kind percent shown=
  while IFS= read -r line; do
    echo "$line"
    IFS=: read -r kind _ percent _ <<<"$line"
    case $kind in
      dlstatus) kind=fetched ;;
      pmstatus) kind=installed ;;
      *) continue ;;
    esac
    percent="$kind $((${percent%%.*} / 10 * 10)) %"
    [ "$percent" = "$shown" ] || printf '  %s' "$percent" >&3
    shown=$percent
  done
  echo >&3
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
  echo "Installing ${#missing[@]} packages and what they need ..."
  mkdir -p build
  { "${as_root[@]}" apt-get update &&
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends \
      -o APT::Status-Fd=1 -o Dpkg::Use-Pty=0 "${missing[@]}"; } 2>&1 3>&- |
    show_progress 3>&1 >build/packages.log || fail "The packages couldn't be installed. build/packages.log says why."
}

install_packages() {
  local wanted stamp=build/.packages recognizer=$HOME/.cache/tambrel_build/recognizer
  wanted=$(grep -v '^#' tools/packages.txt | tr -s ' \n' ' ')
  if cmp -s tools/recognizer.sha256 "$recognizer/recognizer.sha256"; then recognizer=; fi
  # Only where it is missing: Debian's clashes with a Node.js from elsewhere.
  if [ -n "$recognizer" ] && ! command -v npm >/dev/null; then wanted+=npm; fi
  if ! { [ -f "$stamp" ] && [ "$(cat "$stamp")" = "$wanted" ]; }; then
    install_missing $wanted
    mkdir -p build
    echo "$wanted" >"$stamp"
  fi
  [ -n "$recognizer" ] || return 0
  echo "Fetching the speech recogniser (74 MB) ..."
  tools/install_recognizer >build/recognizer.log 2>&1 ||
    echo "It can't be fetched now (build/recognizer.log says why). The back end hears without it, and gets more words wrong."
}

configure() {
  [ -f "build/$1/build.ninja" ] && return
  echo "Configuring the build ..."
  cmake --preset "$1" >"build/configure-$1.log" 2>&1 ||
    fail "The build couldn't be configured: build/configure-$1.log says why."
}
