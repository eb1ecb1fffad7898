#!/bin/sh
# Starts the desk with an example. Without a display it shows the example as a picture instead.
set -eu
cd "$(dirname "$0")/.."

if [ -n "${DISPLAY:-}${WAYLAND_DISPLAY:-}" ]; then
  exec build/bin/zelkdesk examples/shop-sign.svg
fi
mkdir -p build/example
build/bin/zelkdesk examples/shop-sign.svg --save build/example/shop-sign.png
echo "There is no display here. The example as a picture: build/example/shop-sign.png"
