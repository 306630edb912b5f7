# What ./run and ./test share: installing packages and building. They source this file from the root of the tree.

say() { printf '%s\n' "$*" >&2; }
stop() { say "$*"; exit 1; }

as_root() {
    if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi
}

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
    mkdir -p build
    { as_root apt-get update && as_root env DEBIAN_FRONTEND=noninteractive \
        apt-get install -y --no-install-recommends $missing; } >build/packages.log 2>&1 ||
        stop "The packages could not be installed: $(grep -m1 '^E:' build/packages.log || echo 'see build/packages.log')"
}

# build TARGET...: builds the targets, optimised, in build/release.
build() {
    mkdir -p build
    say "Building (the first time takes some minutes)..."
    { cmake -S . -B build/release -G Ninja -DCMAKE_BUILD_TYPE=Release &&
        cmake --build build/release --target "$@"; } >build/build.log 2>&1 && return
    grep -m1 -A12 -E 'error:|FAILED|CMake Error' build/build.log >&2
    stop "The build failed; the whole story is in build/build.log."
}
