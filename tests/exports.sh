#!/usr/bin/env bash
# exports.sh LIBRARY SOURCES: the library shows what carries PANEL_EXPORT, and nothing else.
set -euo pipefail

declared() {
  grep --recursive --no-filename --only-matching --perl-regexp \
    '^\s*PANEL_EXPORT\b[^([]*?\K\w+(?=[([])' "$1" | sort --unique
}

# A member function appears with its class and arguments.
exported() {
  nm --dynamic --demangle --defined-only "$1" | cut --delimiter=' ' --fields=3- |
    sed 's/[([].*//; s/.*::~\?//; /^__odr_asan/d' | sort --unique
}

diff --unified=0 --label declared --label exported <(declared "$2") <(exported "$1")
