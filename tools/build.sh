# What ./play, ./check, ./bench and .ci/run have in common. They begin with it: it answers --help, refuses
# unknown options and goes to the project's folder. Messages go to the error stream, since the first line of
# `./play --backend` is its address.

say() { printf '%s\n' "$*" >&2; }

# The comment at the head of a script is its help, and names all its options.
help=$(sed -n '2,/^[^#]/s/^# \?//p' "$0")
for word; do
    case $word in
    -h | --help) echo "$help"; exit ;;
    -[!0-9]*) grep -qwF -e "$word" <<<"$help" || { say "There is no option $word; see $0 --help"; exit 2; } ;;
    esac
done
cd "$(dirname "${BASH_SOURCE[0]}")/.."

# apt-get as root. It waits while another program uses apt, as on a machine that has just started:
# apt-get itself can wait for installations, but not for `apt-get update`.
apt_get() {
    local root=() errors="" begin=$SECONDS waits=""
    [ "$(id -u)" = 0 ] || root=(sudo)
    until errors=$("${root[@]}" env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get -qq "$@" 2>&1 >/dev/null); do
        if [[ $errors != *"Could not get lock"* ]] || ((SECONDS - begin > 300)); then
            say "$errors"
            return 1
        fi
        [ "$waits" ] || say "Another program uses apt. Waiting for it, for 5 minutes at most"
        waits=1
        sleep 2
    done
    [ -z "$errors" ] || say "$errors"
}

# install_packages LIST: a part of packages.txt.
install_packages() {
    local missing
    if ! command -v apt-get >/dev/null; then
        say "This system has no apt-get. Install what Debian calls" $(grep -v '^#' <<<"$1")
        return
    fi
    missing=$(comm -13 \
        <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p' | sort) \
        <(grep -v '^#' <<<"$1" | sort) | xargs)
    [ "$missing" ] || return 0
    say "To build the game, this machine needs these Debian packages: $missing"
    if may_install; then
        say "Installing them"
        apt_get update || true # other lists than Debian's may be out of reach
        apt_get install --no-install-recommends -y $missing && return
    fi
    say "To install them yourself, run as root:" \
        "apt-get update && apt-get install --no-install-recommends $missing"
    exit 1
}

# Asks at a terminal before it uses sudo.
may_install() {
    local answer=""
    [ "$(id -u)" != 0 ] || return 0
    command -v sudo >/dev/null || return 1
    [ ! -t 0 ] || read -rp "Install them with sudo? [Y/n] " answer || return 1
    [[ $answer != [nN]* ]]
}

# build FOLDER TARGET [CMAKE OPTIONS]
build() {
    local folder=$1 target=$2 options quiet=""
    shift 2
    options=(-S "$PWD" -B "$folder" -G Ninja -DCMAKE_CXX_COMPILER=clang++-19 "$@")
    # A folder that was set up otherwise is set up again: its compiler may be gone, or the project has moved.
    if [ "${options[*]}" != "$(cat "$folder/options" 2>/dev/null)" ]; then
        say "Preparing $folder. Its first build takes some minutes"
        rm -f "$folder/options"
        cmake --fresh "${options[@]}" >/dev/null
        echo "${options[*]}" >"$folder/options"
    fi
    # On a terminal Ninja shows its progress, elsewhere only what the compiler says.
    [ -t 2 ] || quiet=--quiet
    say "Building $target"
    # ccache gives errors whole paths: Ninja's begin in the build folder.
    CCACHE_ABSSTDERR=1 ninja $quiet -C "$folder" "$target" >&2
}
