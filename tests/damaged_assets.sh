#!/usr/bin/env bash
# The asset check names each of these faults with its file: damaged_assets.sh <game> <assets>
set -euo pipefail
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cp -r "$2" "$folder/assets"
ln "$1" "$folder/game" 2>/dev/null || cp "$1" "$folder/game" # it takes the assets beside it

cd "$folder/assets"
head -c 60 "$2/settings/OrvaneConfig.json" > settings/OrvaneConfig.json
: > settings/Fonts.xml
: > templates/heroes/HeroFigure.xml
echo '<Use template="Loop_B"/>' > templates/Loop_A.xml
echo '<Object> <Use template="Loop_A"/> </Object>' > templates/Loop_B.xml
printf '<Clips>\n<Clip name="A"> <Track scale="1; 0.5:"/> </Clip>\n</Clips>' > animations/Empty.xml

found=$("$folder/game" --check-assets || true)
status=0
for fault in "settings/OrvaneConfig.json:0: " "settings/Fonts.xml:0: " "HeroFigure.xml:1: " \
             "templates/Loop_B.xml:1: the template Loop_A uses itself" 'animations/Empty.xml:2: A: .: scale: cannot read ""'; do
    grep -qF -- "$fault" <<< "$found" || { echo "not found: $fault"; status=1; }
done
((status == 0)) || echo "$found"
exit $status
