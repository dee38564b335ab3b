#!/usr/bin/env bash
# imports.sh LIBRARY: the library has nothing destroyed when the process exits, and does without
# <iostream>.
set -euo pipefail

imports=$(nm --dynamic --demangle --undefined-only "$1")
! grep --extended-regexp '\b(__cxa_atexit|std::ios_base::Init::Init)\b' <<<"$imports"
