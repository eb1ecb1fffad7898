#!/bin/sh
# Installs what is missing of the named Debian packages, or of those in packages.txt, and says so.
set -eu
cd "$(dirname "$0")/.."

command -v dpkg-query >/dev/null || exit 0  # not Debian: CMake tells what is missing

missing=
for package in ${*:-$(cat packages.txt)}; do
  status=$(dpkg-query -W -f '${db:Status-Status}' "$package" 2>/dev/null || true)
  [ "$status" = installed ] || missing="$missing $package"
done
[ -n "$missing" ] || exit 0

ask_root() {
  echo "Zelk needs more packages. Let root run: apt-get update; apt-get install$missing" >&2
  exit 1
}

as_root=
if [ "$(id -u)" != 0 ]; then
  command -v sudo >/dev/null || ask_root
  as_root=sudo
fi
echo "Zelk needs these packages and installs them now:$missing"
# 1: sudo refuses. 100: a source is gone, which may be one of other packages.
$as_root apt-get update -qq || case $? in 1) ask_root ;; 100) ;; *) exit 1 ;; esac
# sudo drops variables, and perl complains of a locale that isn't there.
$as_root env LC_ALL=C.UTF-8 DEBIAN_FRONTEND=noninteractive \
  apt-get install -y -qq $missing >/dev/null
