#!/bin/bash
# Builds one of the tools for authors and runs it: ./tool.sh content. docs/authors.md tells what each is for, and so does
# its --help.
source "$(dirname "$0")/tools/ready.sh"
tools=$(sed -nE 's/^program\(ludo-([a-z]+) .*/\1/p' tools/CMakeLists.txt tools/gallery/CMakeLists.txt)
grep -qx "${1:-}" <<< "$tools" || give_up "./tool.sh TOOL ARGUMENT… runs one of these:" $tools
install_packages
build release "ludo-$1" >&2
exec "build/bin/ludo-$1" "${@:2}"
