#!/usr/bin/env bash
# real_hosts.sh BUILD: installs the plug-in for a user, elsewhere, and loads it with real hosts.
set -euo pipefail
export HOME=${HOME:-$(echo ~)}
here=$(cd "$(dirname "$0")" && pwd)
build=$1
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT

# Under sudo the home is another.
HOME=/root/other DESTDIR=$folder cmake --install "$build" --prefix "$HOME" >/dev/null
export HOME=$folder$HOME
export XDG_CACHE_HOME=$HOME/.cache XDG_CONFIG_HOME=$HOME/.config XDG_DATA_HOME=$HOME/.local/share
vst2=$HOME/.vst/YCrestura.so
vst3=$HOME/.vst3/YCrestura.vst3
# Ardour skips what is as new as its scan.
find "$HOME" -name YCrestura.so -exec touch -d '1 minute ago' {} +

# expect WHAT TEXT... : what a host printed holds each text. Scanners end with 0 even when they refuse a plug-in.
expect()
{
    local what=$1
    shift
    for text in "$@"; do
        grep -q -- "$text" "$folder/output" && continue
        cat "$folder/output"
        echo "$what: no '$text'"
        exit 1
    done
    echo "$what: accepted"
}

channels='n_inputs="2" n_outputs="2"'
ardour=$(printf '%s\n' /usr/lib/ardour[0-9]* | tail -n 1)
LD_LIBRARY_PATH=$ardour $ardour/ardour-vst-scanner -f -v "$vst2" >"$folder/output" 2>&1 || true
expect "Ardour, VST 2" 'Found Plugin:' "$channels"
LD_LIBRARY_PATH=$ardour $ardour/ardour-vst3-scanner -f -v "$vst3" >"$folder/output" 2>&1 || true
expect "Ardour, VST 3" 'Found Plugin:' "$channels" 'uid="417262656E6C6F735943727359437273"'
echo "VST2:$vst2" | /usr/lib/x86_64-linux-gnu/qtractor/qtractor_plugin_scan >"$folder/output" 2>&1 || true
expect "Qtractor" '^VST2\?|YCrestura|2:2|.*0x59437273$'

LXVST_PATH=$HOME/.vst PROJECT=$folder/project timeout 120 "$(basename "$ardour")-lua" "$here/project.lua" >"$folder/output" 2>&1 || true
expect "Ardour, a project" 'both forms played, saved and loaded'
