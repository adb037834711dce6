#!/bin/bash
# Installs what the game needs, builds the game and starts it. Arguments are passed to the game: ./play.sh --help
from=$PWD # the arguments may name files in this folder
source "$(dirname "$0")/tools/ready.sh"
install_packages
build release ludo >&2
program=$PWD/build/bin/ludo
cd "$from" && exec "$program" "$@"
