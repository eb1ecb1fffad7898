#!/bin/sh
# Fails when a folder of src/ includes one that it may not know (see ARCHITECTURE.md).
set -eu
cd "$(dirname "$0")/../src"

status=0
for folder in */; do
  folder=${folder%/}
  case $folder in
    base) known= ;;
    model) known='base/' ;;
    curves) known='base/|model/' ;;
    host) known='base/|model/|curves/' ;;
    bridge | drawing) known='base/|model/|curves/|host/' ;;
    ui) known='base/|model/|curves/|host/|bridge/' ;;
    desk) known='base/|model/|curves/|host/|bridge/|ui/|drawing/' ;;
    *) known='base/|model/|curves/|host/|bridge/|ui/|shell/Tools.h'
       known="$known|centerline/CenterLine.h|effects/CircleFill.h|effects/ProcessCorners.h" ;;
  esac
  if grep -rn '^#include "' "$folder" | grep -vE "#include \"($folder/${known:+|$known})"; then
    status=1
  fi
done
exit $status
