#!/usr/bin/env bash
# The program itself, in a window that needs no display: a new player gets in also where all that it keeps lies in one
# folder, and while the desktop waits for the password of a keyring; a second start tells that the game runs already, and
# ends well; and one that is still saving is waited for.
set -euo pipefail
folder=$(mktemp -d)
export SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy PATH=$folder/bin:$PATH
export XDG_DATA_HOME=$folder XDG_STATE_HOME=$folder XDG_CONFIG_HOME=$folder XDG_CACHE_HOME=$folder
mkdir "$folder/bin"
printf '#!/bin/sh\nexec sleep 600\n' >"$folder/bin/secret-tool"
chmod +x "$folder/bin/secret-tool"
"$1" --size 54x96 >"$folder/log" 2>&1 &
game=$!
trap 'kill $game 2>/dev/null || true; wait $game || true; rm -rf "$folder"' EXIT
for ((i = 0; i < 600; i++)); do
    ! grep -q 'Connected to main service' "$folder/log" || break
    sleep 0.1
done
((i < 600)) || { cat "$folder/log"; exit 1; }
"$1" --size 54x96 2>&1 | grep 'running already'

kill $game
wait $game
flock "$folder/morvik" sleep 3 &
sleep 0.2
"$1" --size 54x96 --frames 60 2>&1 | grep OnApplicationQuit  # and not only gone away again
