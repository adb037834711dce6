# Functions for play.sh, test.sh, tool.sh and .ci/run, which source this file: packages, building, running tests.
set -uo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.." || exit 1

give_up()
{
    echo "$*" >&2
    exit 1
}

# install_packages [FOLDER…]: installs missing packages that are listed in packages.txt, in those of the modules, and in
# those below the folders. A name such as one|other stands for the package that this system has.
install_packages()
{
    command -v apt-get > /dev/null || give_up "This needs Debian 12 or 13, or a relative of them: packages.txt names what to install elsewhere."
    local wanted installed missing words
    wanted=$(find packages.txt engine game server "$@" -name packages.txt -exec sed 's/#.*//' {} +)
    installed=$(dpkg-query -W -f '${db:Status-Status} ${Package}\n' 2> /dev/null | sed -n 's/^installed //p')
    missing=$(for package in $wanted; do grep -qxE -- "$package" <<< "$installed" || echo "$package"; done | sort -u)
    [ -n "$missing" ] || return 0
    local as_root=
    if [ "$(id -u)" != 0 ]; then
        { command -v sudo > /dev/null && sudo -v; } \
            || give_up "Packages are missing and only root may install them: run this once as root or with sudo."
        as_root=sudo
    fi
    echo "Installing" $missing "…"
    words=$({ $as_root env LC_ALL=C apt-get update \
        && $as_root env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends \
            $(sed 's/.*|.*/^(&)$/' <<< "$missing"); } 2>&1) && return 0
    if grep -qE 'resolving|connect|Network is unreachable|Failed to fetch' <<< "$words"; then
        give_up "Packages are missing and cannot be fetched: is there a network?"
    fi
    give_up "Packages cannot be installed. apt-get says: $(grep '^E:' <<< "$words" | head -3)"
}

# build PRESET TARGET…: configures the preset if necessary, and builds the targets.
build()
{
    local preset=$1 words
    shift
    if [ CMakePresets.json -nt "build/$preset/build.ninja" ]; then
        words=$(cmake --preset "$preset" 2>&1) || give_up "$words"
        touch "build/$preset/build.ninja"
    fi
    if [ -t 1 ]; then
        cmake --build --preset "$preset" --target "$@" || give_up "The build failed."
    else
        echo "Building ($preset)…"
        words=$(cmake --build --preset "$preset" --target "$@" 2>&1) || give_up "$words"
    fi
}

passed=0 failed=0

# count PASSED FAILED: adds to the results.
count()
{
    passed=$((passed + $1)) failed=$((failed + $2))
}

# run_tests PROGRAM… -- ARGUMENT…: runs all programs in parallel, prints the output of those that failed, and counts the
# results.
run_tests()
{
    local programs=() logs program log code good bad
    while [ $# -gt 0 ] && [ "$1" != -- ]; do
        programs+=("$1")
        shift
    done
    shift
    logs=$(mktemp -d)
    printf '%s\0' "${programs[@]}" | xargs -0 -P "$(nproc)" -I {} bash -c '
        log=$1/$(basename "$2")
        timeout 900 "${@:2}" --gtest_brief=1 > "$log" 2>&1
        echo $? > "$log.code"' test "$logs" {} "$@"
    for program in "${programs[@]}"; do
        log=$logs/$(basename "$program")
        code=$(cat "$log.code")
        good=$(sed -n 's/^\[  PASSED  \] \([0-9]*\) tests\?\.$/\1/p' "$log")
        bad=$(grep -cE '^\[  FAILED  \] .*\([0-9]+ ms\)$' "$log")
        if [ "$code" != 0 ]; then
            # A program that crashed or timed out counts as one more failure.
            [ -n "$good" ] && [ "$bad" != 0 ] || { bad=$((bad + 1)) && echo "$program ended with code $code."; }
            cat "$log"
        fi
        count "${good:-0}" "$bad"
    done
    rm -r "$logs"
}

# Like git grep, but includes new files that git doesn't track yet.
look()
{
    git grep --untracked "$@"
}

# Checks that all C++ files are formatted according to .clang-format. Counts as one test.
check_format()
{
    if look -lz . -- '*.h' '*.cpp' | xargs -0 -n 20 -P "$(nproc)" clang-format-19 --dry-run -Werror; then
        count 1 0
    else
        echo "These files are not formatted: clang-format-19 -i FILE mends them."
        count 0 1
    fi
}

# Checks that modules only include files of modules that their CMakeLists.txt USES, that headers don't include each
# other in a circle, and that no two types have the same name. Counts as one test.
check_includes()
{
    local against
    against=$(
        { look -hE '^module\(' -- engine game server
          look -oE '^#include "(engine|game/\w+|server|tools|tests)/\w+' -- engine game server ':!*/main.cpp'; } | awk -f tools/includes.awk
        look -oE '^#include "[^"]+"' -- '*.h' | sed -E 's/:#include "/ /; s/"$//' | tsort 2>&1 > /dev/null
        awk -f tools/names.awk $(look -l . -- '*.h') $(look -l . -- '*.cpp')
    )
    if [ -z "$against" ]; then
        count 1 0
    else
        printf 'These includes or types break the rules in docs/architecture.md:\n%s\n' "$against"
        count 0 1
    fi
}

# Checks that every text has exactly one translation, and that the records of everything that players can own and earn
# are complete. Counts as two tests. The second one goes through tool.sh, as authors do.
check_content()
{
    local words
    build/bin/ludo-extract_translations --check > /dev/null && count 1 0 || count 0 1
    words=$(./tool.sh validate_content) && count 1 0 || count 0 1
    grep -F '  [' <<< "$words"
}

# Prints how many tests passed and failed. Fails if any test did.
sum_up()
{
    echo "$passed passed, $failed failed"
    [ "$failed" = 0 ]
}
