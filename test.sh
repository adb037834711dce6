#!/bin/bash
# Builds everything and runs all tests. Arguments are passed to every test program: ./test.sh --gtest_filter='Signal.*'
[ "${1:-}" != --help ] || exec echo "Usage: ./test.sh [ARGUMENT…]
Builds everything and runs all tests. Each test program gets the arguments, such as --gtest_filter='Signal.*'."
source "$(dirname "$0")/tools/ready.sh"
install_packages tests
build release all
run_tests $(sed 's|^|build/bin/tests/|' build/tests.txt) -- "$@"
check_format
check_includes
check_content
sum_up
