#!/usr/bin/env bash
# The program's window on an X server of its own: the time until it shows, and the processor time that it takes while nobody works.
# screen.sh [MODEL FOLDER], after `tools/build host environment`. Fails when a target is missed.
set -euo pipefail
home=$(mktemp -d) started=()
trap 'kill "${started[@]}" 2>/dev/null; wait; rm -rf "$home"' EXIT
Xvfb -displayfd 3 -noreset -screen 0 1366x768x24 3>"$home/display" 2>/dev/null & started+=($!)
until [[ -s $home/display ]]; do sleep 0.05; done
export DISPLAY=:$(<"$home/display") XDG_CACHE_HOME=${XDG_CACHE_HOME:-$HOME/.cache} HOME=$home XDG_RUNTIME_DIR=$home
openbox &>/dev/null & started+=($!)
until xdotool get_num_desktops &>/dev/null; do sleep 0.05; done

begin=$(date +%s%N)
"$(dirname "$0")/../build/run/bin/VorskGirdex" "$@" & program=$!
started+=($program)
until xdotool search --onlyvisible --pid $program &>/dev/null; do kill -0 $program; sleep 0.02; done
first=$((($(date +%s%N) - begin) / 1000000))
sleep 3
ticks() { awk '{ print $14 + $15 }' /proc/$program/stat; }
before=$(ticks)
sleep 10
idle=$((($(ticks) - before) * 100 / $(getconf CLK_TCK)))   # tenths of a percent

echo "first window, ms       $first   at most 1000"
echo "idle, % of a core      $((idle / 10)).$((idle % 10))   below 2"
((first <= 1000 && idle < 20))
