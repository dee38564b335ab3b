#pragma once

// For programs in plain C that use the plug-in as other programs do: they include only its header,
// and find its functions at run time. Such a program ends at the first wrong answer.

#include <dlfcn.h>
#include <stdbool.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

#define CALL(function, ...) ((__typeof__(&function))find(#function))(__VA_ARGS__)
#define EXPECT(condition) expect(condition, #condition, __LINE__)
#define EXPECT_TEXT(text, expected) EXPECT(strcmp(text, expected) == 0)

static void* library;

static void expect(bool condition, const char* text, int line) {
  if (condition) return;
  fprintf(stderr, "line %d: %s\n", line, text);
  exit(EXIT_FAILURE);
}

static void* find(const char* function) {
  void* address = dlsym(library, function);
  expect(address != NULL, function, 0);
  return address;
}

static void load(const char* path) {
  library = dlopen(path, RTLD_NOW | RTLD_LOCAL);
  expect(library != NULL, path, __LINE__);
}
