# What ./play and ./test need of the machine. Sourced, not run.

export DOTNET_NOLOGO=1 DOTNET_CLI_TELEMETRY_OPTOUT=1

need_dotnet() {
  command -v dotnet >/dev/null && return
  echo "Orvane needs the .NET 10 SDK: install it, so that the command \"dotnet\" is found." >&2
  exit 1
}

# Shows a command's output only when it fails.
quietly() {
  local said
  said=$("$@" 2>&1) || { echo "$said" >&2; return 1; }
}

# "build TARGET NAME" builds a project or solution, unless nothing has changed since it last went well under that name.
# Folders count too: their time tells of a deleted file.
build() {
  local stamp=build/built/$2 whole=build/built/tests sources=(src tools content Directory.* global.json .editorconfig) options=() failed=0
  case $1 in src/*) ;; *) sources+=(tests bench) ;; esac
  newer() { find "${sources[@]}" -path content/generated -prune -o -newer "$stamp" "$@" -print -quit; }
  # Whoever has built everything has built this too.
  [ ! "$whole" -nt "$stamp" ] || stamp=$whole
  if [ -f "$stamp" ]; then
    [ -n "$(newer)" ] || return 0
    [ -n "$(newer '(' -name '*.csproj' -o -name 'Directory.*' -o -name global.json ')')" ] || options=(--no-restore)
  fi

  stamp=build/built/$2
  mkdir -p build/built
  lock_build -n || { echo "Waiting for another run to end" >&2; lock_build; }
  echo "Building$([ -d build/content ] || echo ". The first time takes a minute or two, since the game's art is made too.")" >&2
  touch "$stamp.new"
  quietly dotnet build "$1" -v:q -nologo ${options[@]+"${options[@]}"} 9>&- && mv "$stamp.new" "$stamp" || failed=1
  exec 9>&-
  return $failed
}

# A build overwrites the files from which tests run, so it waits for them. What is started must not inherit the lock: 9>&-.
lock_build() {
  command -v flock > /dev/null || return 0
  exec 9>> build/lock
  flock "$@" 9
}

# Keeps others from building until the script ends.
hold_build() { lock_build -s; }

# What it takes to draw, and to press keys, without a screen; a font for Korean; and an input method, without which few tests are left out.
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
