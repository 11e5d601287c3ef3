#!/usr/bin/env bash
# static_destructors.sh OBJECT ARCHIVE...: fails when anything but the first, which holds the library's life, registers
# a destructor for the end of the process or of a thread.
registered='__cxa_atexit|__cxa_thread_atexit|\batexit\b'
nm -u "$1" | grep -q __cxa_atexit || { echo "$1 has lost its static destructor"; exit 1; }
shift
! nm -A -u "$@" | grep -E "$registered"
