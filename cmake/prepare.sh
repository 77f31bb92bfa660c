# Sourced by ./play, ./test and ./bench: installs missing packages, then offers `build <preset> [targets…]`.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

install_missing() {
    local missing=() package
    while read -r package; do
        [[ -z $package || $package == \#* ]] && continue
        [[ $(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null) == installed ]] || missing+=("$package")
    done < packages.txt
    ((${#missing[@]} == 0)) && return

    local root=()
    ((EUID == 0)) || root=(sudo)
    echo "Installing: ${missing[*]}" >&2
    "${root[@]}" apt-get update -qq
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >&2
}

build() {
    local preset=$1
    shift
    tests/check_awaits.pl src tests tools benchmarks
    cmake --preset "$preset" >&2
    cmake --build "build/$preset" ${1:+--target "$@"} >&2
}

install_missing
