#!/bin/bash
# Builds the game, with all that it needs, and starts it. Arguments go to the game: ./play.sh --help
source "$(dirname "$0")/tools/ready.sh"
install_packages
build release ludo
exec build/bin/ludo "$@"
