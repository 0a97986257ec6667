#pragma once

// Heap blocks that begin zero-filled, also in what a block gains when it grows. Every heap text and C array of the system is one.
// They come from the C library's heap: others may release them with free().

#include <cstddef>

void* tool_malloc(size_t size);                // null for size 0 and when memory is exhausted
void* tool_realloc(void* block, size_t size);  // null: a new block; size 0: released. When it fails the old block stays
void tool_free(void* block);
