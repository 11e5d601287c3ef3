#!/usr/bin/env bash
# player.sh PLAYER PLUGIN: the player as ./run starts it.
set -euo pipefail
player=$1
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
export XDG_DATA_HOME=$folder/data
cp "$2" "$folder/plugin.so"
cd "$folder"

# play RESULT TEXT [SOUND] [OUT.wav]: the player ends with that result and prints that text.
play()
{
    local result=0 expected=$1 text=$2 output
    shift 2
    output=$("$player" ./plugin.so "$@" 2>&1) || result=$?
    if [ "$result" = "$expected" ] && grep -q -- "$text" <<<"$output"; then
        return
    fi
    echo "player $*: ended with $result, printed:"
    echo "$output"
    exit 1
}

play 0 'mix.wav   0:10, 48.0 kHz, stereo'
play 0 'speed  *[1-9]' mix.wav # replaces its own result
play 0 'settings   Output gain +3.00 dB' mix.wav
cmp -n 44 <(head -c 44 mix.wav) <(head -c 44 mix.ycrestura.wav) # as long as the source
play 0 'written  *out.wav' mix.wav out.wav
mkdir -p data/Arbenlo
echo '<Configuration Surround="1"/>' >data/Arbenlo/YPluginConfiguration.xml
play 0 'written  *out.wav' mix.wav out.wav

head -c 100 mix.wav >cut.wav
head -c 5000 /dev/urandom >noise.flac
{ head -c 24 mix.wav; printf '\5\0\0\0'; tail -c +29 mix.wav; } >slow.wav
echo mine >mine.wav
play 1 "missing.wav isn't there" missing.wav
play 1 "cut.wav can't be played" cut.wav
play 1 "noise.flac can't be played" noise.flac
play 1 'slow.wav has a sample rate of 5 Hz' slow.wav
play 1 'mine.wav is there already' mix.wav mine.wav
[ "$(cat mine.wav)" = mine ]
[ "$(ls ./*.wav | wc -l)" = 6 ] # nothing else was written
