#!/bin/bash
# Unpacks the arm64 packages that the game is built from, for cmake/aarch64-linux.cmake: tools/arm64_packages.sh FOLDER
# The packages installed on this machine are not changed.
set -euo pipefail
folder=$(realpath -m "${1:?a folder is wanted}")
cd "$(dirname "$0")/.."
# A name such as one|other is a pattern for apt-get, which installs the package that exists.
wanted=$(cat packages.txt {engine,game/*,server}/*/packages.txt | grep -E '^(lib|nlohmann)' | grep -v libclang)
state=$(mktemp -d)
trap 'rm -r "$state"' EXIT
mkdir -p "$state"/{lists/partial,archives/partial} "$folder"/usr/{lib,bin,sbin}
touch "$state/status"
apt=(apt-get -qq -o APT::Architecture=arm64 -o APT::Architectures::=arm64 -o Dir::State="$state" -o Dir::Cache="$state"
    -o Dir::State::status="$state/status" -o APT::Sandbox::User=root)
"${apt[@]}" update
"${apt[@]}" install --yes --no-install-recommends --download-only $wanted libc6-dev libstdc++-12-dev > /dev/null
for place in lib bin sbin; do
    ln -sfn "usr/$place" "$folder/$place"
done
for package in "$state"/archives/*.deb; do
    dpkg-deb --fsys-tarfile "$package" | tar -x -C "$folder" --keep-directory-symlink --exclude='./usr/share/doc/*'
done
# Absolute links would point outside the folder, so make them relative.
find "$folder" -type l -lname '/*' | while read -r link; do
    ln -sfn "$(realpath -ms --relative-to="$(dirname "$link")" "$folder$(readlink "$link")")" "$link"
done
