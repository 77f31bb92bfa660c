#!/usr/bin/env bash
# Makes screens.webp, the picture at the top of the README. It needs imagemagick, and the game that ./play has built.
set -euo pipefail
cd "$(dirname "$0")"

folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
game() { ../build/release/game --seed 3 --lan English --screenshot "$folder/$1" "${@:2}" > /dev/null; }

game 1.png --headless --map 21 --hero 105 --fighter-level 16 --seconds 135
game 2.png --map 21 --popup Popup_Buff
game 3.png --page Game
montage "$folder"/?.png -tile 3x1 -geometry 360x+6+0 -background none -quality 85 screens.webp
