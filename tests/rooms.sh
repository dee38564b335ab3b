#!/usr/bin/env bash
# rooms.sh PROJECT: each file below src/ lies in a room of the table in docs/architecture.md, and
# includes only what the table allows there.
set -euo pipefail
cd "$1/src"

{
  sed --quiet '/^## Rooms/,/^## /s/^|/&/p' ../docs/architecture.md
  grep --recursive --only-matching --perl-regexp '^\s*#\s*include "\K[^"]+' */
} | awk '
  # The room that a path lies in.
  function room(path) {
    while (sub("/[^/]*$", "", path)) if (path "/" in row) return path "/"
    return ""
  }
  /^\|/ {
    split($0, cells, "|")
    ++rows
    for (n = split(cells[2], names, "`"); n > 1; n -= 2) row[names[n - 1]] = rows
    may[rows] = cells[4]
    next
  }
  {
    colon = index($0, ":")
    from = room(substr($0, 1, colon - 1))
    header = substr($0, colon + 1)
    to = room(header)
    rule = may[row[from]]
    if (from != "" && to != "" &&
        (from == to || rule ~ "everything" || index(rule, "`" to "`") || index(rule, "`" header "`") ||
         (rule ~ "the above" && row[to] < row[from]) ||
         (rule ~ "each other" && row[to] == row[from]))) next
    print
    wrong = 1
  }
  END { exit wrong || rows == 0 }'
