#!/usr/bin/env bash
# Two games find each other, choose and begin to fight; one leaves, and the other is paid. Nobody else gets into their
# folders: match.sh <game> <service>
set -euo pipefail
unset DISPLAY # no window is opened, and the desktop need not be asked about one
folder=$(mktemp -d)
games=()
coproc SERVICE { exec "$2" --developer --port 0 --data "$folder/service"; } # ends with its input
trap 'kill -9 ${games[*]} 2>/dev/null || true; exec {SERVICE[1]}>&-; wait; rm -rf "$folder"' EXIT
read -r port _ <&"${SERVICE[0]}"

fail() { echo "$1"; tail -n 20 "$folder"/*.json "$folder"/*.log; exit 1; }

# The first player comes from the game's own service. If he showed here what proves him there, he would be refused.
"$1" --headless --page Shop --data "$folder/one" > "$folder/own.log" 2>&1 || fail "he never came to its lobby"

for player in one two; do
    [[ $player == one ]] || trap '' HUP # as nohup does
    "$1" --headless --verbose --match oak --service "http://127.0.0.1:$port" --data "$folder/$player" \
        > "$folder/$player.json" 2> "$folder/$player.log" &
    games+=($!)
done

for player in one two; do
    for ((tries = 600; tries > 0; --tries)); do
        grep -qs PlayStart "$folder/$player.log" && break
        sleep 0.1
    done
    ((tries > 0)) || fail "player $player never came to battle"
done
if "$1" --headless --map 11 --data "$folder/one" > "$folder/third.log" 2>&1; then
    fail "a second game plays in the folder of the first"
fi
kill -HUP "${games[@]}" # both terminals are closed, and only the second game was to outlive its own
wait "${games[0]}" || fail "the first game did not end well"
wait "${games[1]}" || fail "the second game did not end well"
grep -q '"result":"DefeatByOtherPlayerExit".*"paid":true' "$folder/two.json" || fail "no pay for who was left"
