#!/bin/bash
# Renders a tune of a score with sampled instruments: play_score.sh SCORE TUNE OUT.ogg INSTRUMENTS LOUDNESS_METER TOUCH
# assets/music/README.md describes how scores are written.
set -euo pipefail
export LC_ALL=C
score=$1 tune=$2 out=$3 instruments=$4 meter=$5 touch=$6

text=$(awk -v tune="$tune" '/^X:/ { is_it = $0 == "X:" tune } is_it' "$score")
said() { sed -n "s/^%%$1 //p" <<< "$text"; }

# Rendered tunes are cached for all checkouts. They are deleted if they have not been used for 60 days.
cache=${XDG_CACHE_HOME:-${HOME:-/tmp}/.cache}/ludo/sounds
kept=$cache/$({ cat "$0" "$(dirname "$0")"/touch/*.cpp; echo "$text"; stat -L -c %s "$instruments"; } \
    | sha256sum | cut -c 1-40).ogg
if [ -s "$kept" ]; then
    touch "$kept" 2> /dev/null || true
    exec cp "$kept" "$out"
fi

work=$(mktemp -d)
trap 'rm -r "$work"' EXIT
abc2midi "$score" "$tune" -o "$work/tune.mid" | grep -E '^(Error|Warning)' | grep -vE 'No M:|quarter notes long' >&2 || true
feel=$(said feel)
# shellcheck disable=SC2086
[ -z "$feel" ] || "$touch" "$work/tune.mid" $feel
fluidsynth -niq -r 48000 -g 0.7 -O float -T wav -F "$work/played.wav" \
    -o synth.dynamic-sample-loading=1 -o synth.chorus.active=0 \
    -o synth.reverb.room-size=0.55 -o synth.reverb.damp=0.35 -o synth.reverb.width=0.8 -o synth.reverb.level=0.5 \
    "$instruments" "$work/tune.mid" > "$work/words" 2>&1 || { cat "$work/words" >&2; exit 1; }

# Removes the silence before and after the sound, and fades out its end, as it would click otherwise.
# shellcheck disable=SC2046
sox -V1 "$work/played.wav" "$work/done.wav" highpass 30 $(said sox) norm -3 \
    silence 1 0.001 0.3% reverse silence 1 0.001 0.3% fade t 0.1 reverse

# Adjusts the loudness to what the score asks for, and compresses the highest peaks.
read -r loudness _ < <("$meter" "$work/done.wav")
wanted=$(said loudness)
gain=$(awk -v is="$loudness" -v wanted="${wanted:--20}" 'BEGIN { print wanted - is }')
sox -V1 "$work/done.wav" -C 4 "$work/out.ogg" gain "$gain" compand 0.0003,0.05 -90,-90,-8,-8,0,-4 0 -90 0.002

cp "$work/out.ogg" "$out"
{ mkdir -p "$cache" && mv "$work/out.ogg" "$kept.$$" && mv "$kept.$$" "$kept" \
    && find "$cache" -name '*.ogg*' -mtime +60 -delete; } 2> /dev/null || true
