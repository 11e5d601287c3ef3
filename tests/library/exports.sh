#!/usr/bin/env bash
# exports.sh LIBRARY NAME...: fails when the library exports another set of names.
library=$1
shift
diff <(nm -D --defined-only "$library" | awk '{print $3}' | sort) <(printf '%s\n' "$@" | sort)
