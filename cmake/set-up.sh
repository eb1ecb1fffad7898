#!/bin/sh
# set-up.sh FOLDER PRESET: sets up a build folder, unless that is done. One that was moved or copied
# with the project is set up anew, since it would go on building in the old place.
set -eu
cd "$(dirname "$0")/.."

project=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$1/CMakeCache.txt" 2>/dev/null || true)
[ -e "$1/build.ninja" ] && [ "$project" -ef . ] || cmake --fresh --preset "$2"
