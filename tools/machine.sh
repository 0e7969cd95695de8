# Functions that ./play, ./test and other scripts share. They install missing packages, and build projects.

export DOTNET_NOLOGO=1 DOTNET_CLI_TELEMETRY_OPTOUT=1

need_dotnet() {
  command -v dotnet >/dev/null && return
  echo "Orvane needs the .NET 10 SDK: install it, so that the command \"dotnet\" is found." >&2
  exit 1
}

# Runs a command, and shows its output only if it fails.
quietly() {
  local output
  output=$("$@" 2>&1) || { echo "$output" >&2; return 1; }
}

# build TARGET NAME [OPTION…]
# Builds a project or solution, unless no source file has changed since the last successful build with the same NAME.
# Deleted files are noticed too, because they change the time stamp of their folder.
build() {
  local stamp=build/built/$2 whole=build/built/tests sources=(src tools content Directory.* global.json .editorconfig) options=("${@:3}") failed=0
  case $1 in src/*) ;; *) sources+=(tests bench) ;; esac
  newer() { find "${sources[@]}" -path content/generated -prune -o -newer "$stamp" "$@" -print -quit; }
  # Without options, a newer build of the whole solution also counts as a build of this project.
  [ $# -gt 2 ] || [ ! "$whole" -nt "$stamp" ] || stamp=$whole
  if [ -f "$stamp" ]; then
    [ -n "$(newer)" ] || return 0
    [ -n "$(newer '(' -name '*.csproj' -o -name 'Directory.*' -o -name global.json ')')" ] || options+=(--no-restore)
  fi

  stamp=build/built/$2
  mkdir -p build/built
  lock_build -n || { echo "Waiting for another run to end" >&2; lock_build; }
  echo "Building$([ -d build/content ] || echo ". The first time takes a minute or two, since the game's art is made too.")" >&2
  touch "$stamp.new"
  quietly dotnet build "$1" -v:q -nologo "-flp:warningsonly;logfile=$stamp.warnings" ${options[@]+"${options[@]}"} 9>&- &&
    mv "$stamp.new" "$stamp" && show_warnings "$stamp.warnings" || failed=1
  exec 9>&-
  return $failed
}

# Shows the warnings of a build. Their files count as changed, so that the next build compiles and checks them again.
show_warnings() {
  local line
  # The log begins with a byte order mark.
  sed $'s/^\xef\xbb\xbf//; s/^ *[0-9:]*>//' "$1" | sort -u | while read -r line; do
    echo "$line" >&2
    case $line in *.cs\(*) touch "${line%%(*}" ;; esac
  done
}

# Locks the build. A build waits until all tests have ended, because it overwrites the files that they run from.
# Start programs that continue in the background with 9>&-. Otherwise they keep the lock.
lock_build() {
  command -v flock > /dev/null || return 0
  exec 9>> build/lock
  flock "$@" 9
}

# Prevents other builds until this script ends.
hold_build() { lock_build -s; }

# Installs what the tests need: a virtual screen, OpenGL, a Korean font and a Korean input method (nabi).
# If nabi can't be installed, a few tests are skipped.
need_virtual_screen() {
  local wanted=(xvfb xauth xdotool libgl1 libglx-mesa0 libgl1-mesa-dri libx11-6 libxcursor1 libxi6 libxinerama1 libxrandr2 fonts-noto-cjk)
  if ! command -v dpkg-query >/dev/null; then
    command -v xvfb-run >/dev/null && command -v xdotool >/dev/null && return
    echo "The tests draw under a virtual screen: install Xvfb, xdotool and Mesa." >&2
    exit 1
  fi

  need_packages "${wanted[@]}" nabi || need_packages "${wanted[@]}"
}

need_packages() {
  local missing=() package as_root=()
  for package; do
    dpkg-query -W -f='${Status}\n' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
  done
  [ ${#missing[@]} -eq 0 ] && return
  if [ "$(id -u)" -ne 0 ]; then
    as_root=(sudo -n)
    sudo -n true 2>/dev/null || { echo "Please run once: sudo apt-get install ${missing[*]}" >&2; return 1; }
  fi

  echo "Installing ${missing[*]}"
  quietly "${as_root[@]}" apt-get update &&
    quietly "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends "${missing[@]}"
}
