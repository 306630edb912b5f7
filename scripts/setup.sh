# What ./run and ./test share: installing packages and building. They source this file from the root of the tree.

say() { printf '%s\n' "$*" >&2; }
stop() { say "$*"; exit 1; }

mkdir -p build 2>/dev/null && [ -w build ] || stop "The folder build cannot be written; perhaps another user made it."

as_root() {
    if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi
}

# first_complaint PATTERN LOG: the first line of the log that tells what went wrong, and where the rest is.
first_complaint() { echo "$(grep -m1 -E "$1" "$2" || tail -n 1 "$2") (the whole story is in $2)"; }

# Installs the packages of scripts/packages.txt that are missing, and nothing when all are there.
install_packages() {
    command -v apt-get >/dev/null || stop "Tovani is built on Debian 12, and this machine has no apt-get."
    missing=""
    for package in $(grep -v '^#' scripts/packages.txt); do
        dpkg-query -W -f '${db:Status-Status}' "$package" 2>/dev/null | grep -qx installed || missing="$missing $package"
    done
    [ -z "$missing" ] && return
    [ "$(id -u)" = 0 ] || command -v sudo >/dev/null ||
        stop "These packages are missing, and without sudo only root can install them:$missing"
    say "Installing packages:$missing"
    # A machine that has just started may be installing its own updates, and holds the lock meanwhile.
    {
        as_root apt-get update && as_root env DEBIAN_FRONTEND=noninteractive \
            apt-get -o DPkg::Lock::Timeout=300 install -y --no-install-recommends $missing
    } >build/packages.log 2>&1 9>&- || # a service that this starts must not keep the lock of set_up
        stop "The packages could not be installed: $(first_complaint '^E:|sudo' build/packages.log)"
}

# Unpacks the packages of scripts/servers.txt into build/servers, and does nothing when all are there.
unpack_servers() {
    missing=""
    for package in $(grep -v '^#' scripts/servers.txt); do
        [ -e "build/servers/unpacked/$package" ] || missing="$missing $package"
    done
    [ -z "$missing" ] && return
    say "Fetching servers:$missing"
    rm -rf build/servers/fetched
    mkdir -p build/servers/fetched build/servers/unpacked
    (
        cd build/servers/fetched || exit 1
        # Lists of packages that are missing or old name files that no longer exist.
        apt-get download $missing || { as_root apt-get update && apt-get download $missing; } || exit 1
        for file in *.deb; do dpkg -x "$file" .. || exit 1; done
        cd ../unpacked && touch $missing
    ) >build/servers.log 2>&1 || stop "The servers could not be fetched: $(first_complaint '^E:|dpkg|sudo' build/servers.log)"
    rm -r build/servers/fetched
}

# Shows how far the build is: on one line of a terminal, elsewhere on a line for each tenth.
show_progress() {
    [ -t 2 ] && step=1 ending='\r' || step=10 ending='\n'
    shown=0
    while IFS='[/]' read -r _ finished total _; do
        case "$finished:$total" in *[!0-9:]* | :* | *:) continue ;; esac
        [ "$total" -gt 50 ] && [ $((finished * 100 / total)) -ge $((shown + step)) ] || continue
        shown=$((finished * 100 / total / step * step))
        printf "  %3d %% (%d of %d steps)$ending" "$shown" "$finished" "$total" >&2
    done
    [ "$shown" = 0 ] || [ "$step" != 1 ] || say ""
}

# build TARGET...: builds the targets, optimised, in build/release. The build ends with this shell, also when that is
# killed.
build() {
    say "Building (the first time takes some minutes)..."
    rm -f build/built
    setpriv --pdeathsig TERM sh -ec '
        setpriv --pdeathsig TERM cmake -S . -B build/release -G Ninja -DCMAKE_BUILD_TYPE=Release
        NINJA_STATUS="[%f/%t] " setpriv --pdeathsig TERM ninja -C build/release "$@"
        touch build/built' build "$@" 2>&1 |
        tee build/build.log | show_progress
    [ -e build/built ] ||
        stop "The build failed: $(first_complaint 'error:|undefined (reference|symbol)|CMake Error' build/build.log)"
}

# set_up TARGET...: makes everything ready, one ./run or ./test at a time, as two would write over each other's files.
set_up() {
    {
        flock -n 9 || { say "Waiting for another ./run or ./test to finish its build..."; flock 9; }
        install_packages
        unpack_servers
        build "$@"
    } 9>build/lock
}
