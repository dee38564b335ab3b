#!/usr/bin/env bash
# texts.sh PROJECT: each text that the sources name by its key alone stands in host/Texts.txt or in
# src/localisation/UIStringTable.def. Else the user reads the key.
# Keys that are put together while the panel runs are up to the client in host/.
set -euo pipefail
cd "$1"

# find_all PATTERN: what matches in the sources, also over several lines.
find_all() {
  grep --recursive --null-data --no-filename --only-matching --perl-regexp "$1" src | tr '\0' '\n'
}

grouped='"(?=[^"]*[A-Z])\w+/\w+"'  # such as "InstallErrors/diskSpaceErr"
constants=$(find_all "\w+(?=\[\] = $grouped)" | paste --serial --delimiters='|')

named() {
  find_all "$grouped" | tr --delete '"'
  find_all '"\$\$\$/VORQ/AppsPanel/\K[\w/]+(?="(?!\s*\+))'
  find_all '(panelText|ocalizedString|LocalizeString|UI_STRING)\(([^()"]*"\w*",)?\s*"\K\w+(?=")'
  # All that a statement may set an error's text to.
  find_all '((errTitle|errDesc|ZstrID)( =|\()|\G(?!^)")[^;"{]*"\K\w+(?=")'
  # What stands in braces beside another text.
  find_all "(\{(?=[^{}()]*($grouped|\b($constants)\b))|\G(?!^)\")[^{}()\"]*\"\K[A-Za-z]\w+(?=\")"
}

known() {
  grep --only-matching '^[^=]*' host/Texts.txt
  grep --only-matching --perl-regexp '", "\K[^"=]+(?==)' src/localisation/UIStringTable.def
}

missing=$(comm -23 <(named | sort --unique) <(known | sort --unique))
if [ -n "$missing" ]; then
  echo "These have no text:" $missing
  exit 1
fi
