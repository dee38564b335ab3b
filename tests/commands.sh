#!/usr/bin/env bash
# commands.sh PROJECT: ./run and its like build by themselves, when there is a reason to, and wait for
# no other folder's build. ./bench cleans up.
# A small project stands for this one.
set -euo pipefail

folder=$(mktemp --directory)
trap 'touch "$folder/finish"; wait; rm --recursive "$folder"' EXIT
mkdir "$folder/project"
cp --recursive "$1"/{run,bench,tools,CMakePresets.json} "$folder/project"
cd "$folder/project"
cat >CMakeLists.txt <<END
cmake_minimum_required(VERSION 3.25)
project(Small C)
add_executable(panelhost main.c)
add_executable(panelbench bench.c)
add_custom_target(long sh "\${CMAKE_SOURCE_DIR}/long.sh" "$folder")
END
echo 'int main(void) { return 0; }' >main.c
cat >bench.c <<END
#include <stdlib.h>
int main(void) {
  system("touch \$TMPDIR/data");
  abort();
}
END
echo 'touch "$1/begin"; until [ -e "$1/finish" ]; do sleep 0.1; done' >long.sh
echo 'source tools/setup.sh; build address long' >build_long

step() {
  echo "$1"
  timeout 60 "${@:2}"
}

for words in "instal AAAA" "--root list instal" "install AAAA --yse"; do
  step "reports '$words' before it builds" \
    sh -c "./run $words 2>/dev/null; [ \$? = 2 ] && [ ! -e build ]"
done
step "builds" ./run --root instal --updates=none install AAAA --yes
if [ "$(id -u)" = 0 ]; then
  chmod 755 "$folder"
  step "tells another user in one sentence whose folder it is" \
    sh -c "[ \"\$(setpriv --reuid nobody --clear-groups ./run 2>&1 | cut -d ' ' -f 1)\" = The ]"
fi
mv "$folder/project" "$folder/renamed project"
cd "$folder/renamed project"
step "builds anew where the project was moved" ./run
mkdir "$folder/temporary"
step "tells of a crash, and leaves nothing behind" \
  sh -c "TMPDIR='$folder/temporary' ./bench; [ \$? = 134 ] && rmdir '$folder/temporary'"

bash build_long &
step "builds another folder" sh -c "until [ -e '$folder/begin' ]; do sleep 0.1; done"
step "doesn't wait for another folder's build" ./run
