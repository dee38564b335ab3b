#!/usr/bin/env bash
# texts.sh PROJECT: looks for texts that the sources name by a key alone, and that stand neither in
# host/Texts.txt nor in src/localisation/UIStringTable.def. The user would read the key.
# It misses keys that are put together while the panel runs, and some without a group such as
# "InstallErrors/". docs/architecture.md says under "Errors" what finds them.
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
