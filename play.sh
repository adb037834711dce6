#!/bin/bash
# Installs what the game needs, builds the game and starts it. Arguments are passed to the game: ./play.sh --help
source "$(dirname "$0")/tools/ready.sh"
install_packages
build release ludo >&2
exec build/bin/ludo "$@"
