#include "base/tools/tool_memory.h"

#include <malloc.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

// Blocks are zero up to the size that the heap really gave them: only then is what a growing block gains zero, too.

namespace {

void* clearFrom(void* block, size_t begin) {
    if (!block) return nullptr;
    char* bytes = static_cast<char*>(block);
    asm("" : "+r"(bytes));  // the compiler knows a smaller size than the heap's
    if (const size_t size = malloc_usable_size(block); begin < size) std::memset(bytes + begin, 0, size - begin);
    return block;
}

}  // namespace

void* tool_malloc(size_t size) { return size == 0 ? nullptr : clearFrom(std::malloc(size), 0); }

void* tool_realloc(void* block, size_t size) {
    if (!block) return tool_malloc(size);
    if (size == 0) {
        std::free(block);
        return nullptr;
    }
    const size_t before = malloc_usable_size(block);
    return clearFrom(std::realloc(block, size), std::min(before, size));
}

void tool_free(void* block) { std::free(block); }
