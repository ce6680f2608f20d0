# What ./play, ./check and ./bench share: they install missing packages, and build. Messages go to the
# error stream, since the first line of `./play --backend` is its address.

say() { printf '%s\n' "$*" >&2; }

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

install_packages() {
    local missing=() package
    local installed
    if ! command -v apt-get >/dev/null; then
        say "This system has no apt-get. Install what Debian calls" "$(grep -v '^#' packages.txt | xargs)"
        return
    fi
    installed=$(dpkg-query -W -f='${Package} ${db:Status-Status}\n' 2>/dev/null | sed -n 's/ installed$//p')
    while read -r package; do
        grep -qxF "$package" <<<"$installed" || missing+=("$package")
    done < <(grep -v '^#' packages.txt)
    [ ${#missing[@]} = 0 ] && return
    say "Installing ${#missing[@]} packages: ${missing[*]}"
    apt_get update || true # other lists than Debian's may be out of reach
    apt_get install --no-install-recommends -y "${missing[@]}" || {
        say "The packages could not be installed. As root, run:" \
            "apt-get update && apt-get install --no-install-recommends ${missing[*]}"
        exit 1
    }
}

compiler=clang++-19

# build FOLDER TARGET [CMAKE OPTIONS]: says nothing when there is nothing to do.
build() {
    local folder=$1 target=$2 log
    shift 2
    mkdir -p "$folder"
    log=$folder/build.log
    # A folder that was set up with another compiler is set up again: that compiler may be gone.
    if [ ! -f "$folder/build.ninja" ] || ! grep -q "^CMAKE_CXX_COMPILER:.*$compiler$" "$folder/CMakeCache.txt"; then
        say "Preparing $folder"
        cmake --fresh -S . -B "$folder" -G Ninja -DCMAKE_CXX_COMPILER=$compiler "$@" >"$log" 2>&1 ||
            { cat "$log" >&2; exit 1; }
    fi
    # Ninja always looks for new files, so only its output says whether there is anything to build.
    ninja -C "$folder" "$target" 2>&1 | tee "$log" | {
        ! grep -qm1 '^\[.*] Building' || say "Building $target"
        cat >/dev/null
    } || { tail -n 60 "$log" >&2; exit 1; }
}
