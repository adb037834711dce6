#!/bin/bash
# Builds one of the tools for authors and runs it: ./tool.sh validate_content. docs/authors.md and the --help of each
# tool describe them.
source "$(dirname "$0")/tools/ready.sh"
tools=$(grep -l -- '"--help"' tools/*/main.cpp | cut -d/ -f2)
usage="Usage: ./tool.sh TOOL [ARGUMENT…]
Tools: $(echo $tools)
./tool.sh TOOL --help describes a tool and its options. Paths are relative to the project's folder."
[ "${1:-}" != --help ] || exec echo "$usage"
grep -qxF -- "${1:-}" <<< "$tools" || give_up "$usage"
install_packages
build release "ludo-$1" >&2
exec "build/bin/ludo-$1" "${@:2}"
