#!/bin/bash
# Speaks each line of a table and saves it as OUT_FOLDER/NAME.ogg: speak_lines.sh LINES OUT_FOLDER LOUDNESS_METER
# If there is a recording NAME.ogg beside the table, it is copied instead, unless its title shows that the line has
# changed since.
set -euo pipefail
export LC_ALL=C.UTF-8
lines=$1 out=$2 meter=$3
script=$(realpath "$0")

# Exclamations are spoken higher, faster and louder than other sentences.
marked_up()
{
    sed -E 's/&/\&amp;/g; s/([^.!?]+[.!?]+) */\1\n/g' <<< "$1" | while read -r sentence; do
        case $sentence in
        '') ;;
        *!) echo "<prosody pitch='+35%' range='+200%' rate='104%' volume='+2dB'>$sentence</prosody>" ;;
        *) echo "<prosody pitch='+8%' range='+200%' rate='97%'>$sentence</prosody>" ;;
        esac
    done
}

speak()
{
    local name=$1 text=$2 recording title work kept loudness lead=0.04
    # A pause, so that the sound of a capture or another event is heard before the comment.
    case $name in
    capture* | dommage* | porte_detruite* | arrivee*) lead=0.45 ;;
    sortie*) lead=0.25 ;;
    esac
    recording=$(dirname "$lines")/$name.ogg
    if [ -s "$recording" ]; then
        title=$(soxi -a "$recording" | sed -n 's/^TITLE=//p')
        if [ "${title:-$text}" = "$text" ]; then
            cp "$recording" "$out/$name.ogg"
            return
        fi
    fi
    # Spoken lines are cached for all checkouts. They are deleted if they have not been used for 60 days.
    kept=$cache/$({ cat "$script"; echo "$lead $text"; espeak-ng --version; } | sha256sum | cut -c 1-40).ogg
    if [ -s "$kept" ]; then
        touch "$kept" 2> /dev/null || true
        cp "$kept" "$out/$name.ogg"
        return
    fi

    work=$(mktemp -d)
    espeak-ng -v fr -m -s 178 -w "$work/spoken.wav" "$(marked_up "$text")"
    # Sounds like a small, warm and slightly worn loudspeaker. Shortens pauses, and fades both ends to avoid clicks.
    sox -V1 "$work/spoken.wav" -r 16000 "$work/voice.wav" norm -6 \
        highpass 240 equalizer 2800 0.8q -9 equalizer 900 1q 2 lowpass 5000 \
        overdrive 7 0 compand 0.005,0.12 -60,-60,-30,-18,-12,-9,0,-6 0 -60 0.005 highpass 200 norm -4 \
        silence -l 1 0.01 0.6% -1 0.17 0.6% reverse silence 1 0.01 0.6% fade t 0.02 reverse fade t 0.008 \
        pad "$lead" 0.07
    # Adds a quiet hiss.
    sox -V1 -R "$work/voice.wav" "$work/hiss.wav" \
        synth pinknoise highpass 900 lowpass 3500 gain -34 fade t 0.03 0 0.06
    sox -V1 -m -v 1 "$work/voice.wav" -v 1 "$work/hiss.wav" "$work/radio.wav"
    read -r loudness _ < <("$meter" "$work/radio.wav")
    sox -V1 "$work/radio.wav" -C 3 "$work/out.ogg" gain "$(awk -v is="$loudness" 'BEGIN { print -21 - is }')"

    cp "$work/out.ogg" "$out/$name.ogg"
    { mv "$work/out.ogg" "$kept.$$" && mv "$kept.$$" "$kept"; } 2> /dev/null || true
    rm -r "$work"
}

cache=${XDG_CACHE_HOME:-${HOME:-/tmp}/.cache}/ludo/voices
export lines out meter script cache
export -f marked_up speak
mkdir -p "$out"
mkdir -p "$cache" 2> /dev/null || true
rm -f "$out"/*.ogg
sed -n 's/^\([a-z0-9_]*\) \(.*\)$/\1\n\2/p' "$lines" | tr '\n' '\0' \
    | xargs -0 -n 2 -P "$(nproc)" bash -euo pipefail -c 'speak "$1" "$2"' speak
find "$cache" -name '*.ogg*' -mtime +60 -delete 2> /dev/null || true
