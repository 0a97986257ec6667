/*
 * Keeps the output for toolArray_c::At() outside the template, so its header needs no <cstdio>.
 */
#include "base/tools/tool_array_template.h"

#include <cstdio>

void toolArrayAssertion(const char* condition) { std::fprintf(stderr, "Assertion failed: %s, tool_array_template\n", condition); }
