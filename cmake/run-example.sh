#!/bin/sh
# Starts the desk with an example. Without a display it nests the example, as a script would.
set -eu
cd "$(dirname "$0")/.."

if [ -n "${DISPLAY:-}${WAYLAND_DISPLAY:-}" ]; then
  exec build/bin/zelkdesk examples/letters-to-cut.svg
fi
mkdir -p build/example
build/bin/zelkdesk --home build/example/settings examples/letters-to-cut.svg --select all \
  --tool 0 --set PageControl1=Layout --set "Orientation_CB=Put selection on page" \
  --set Media_OutLine=1 --press Apply --get StatusText --press OK \
  --save build/example/nested.svg --save build/example/nested.png
echo "There is no display here, so the letters of examples/letters-to-cut.svg were nested without one."
echo "The result:  build/example/nested.svg"
echo "Its picture: build/example/nested.png"
