#!/usr/bin/env bash
# Code and tables use each other's names, and what they don't is noticed.
set -euo pipefail
cd "$(dirname "$0")"
perl check_use.pl ../src ../assets

folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
mkdir -p "$folder"/{src/rules/stats,assets/{charts,templates}}
echo 'enum class StatType { None, Given, Unread, Ungiven = 7 };' > "$folder/src/rules/stats/stat_type.h"
cat > "$folder/src/kinds.cpp" <<'END'
Types::Add<Door, Roof,
    Lamp, Wall>();
home.Add<Lamp>();
class Gate final : public Wall {};
Get(StatType::Given) + Get(StatType::Ungiven);
END
printf 'Id,StatType,Stats\n1,1,"2|30/4"\n' > "$folder/assets/charts/Chart.csv"
echo '<Object> <Door/> </Object>' > "$folder/assets/templates/House.xml"
found=$(perl check_use.pl "$folder/src" "$folder/assets" && echo "no fault" || true)
diff - <(cut -d' ' -f1-6 <<< "$found") <<'END'
no code reads stat 2 (Unread)
no table gives stat 7 (Ungiven),
neither a template nor code has
END
