#pragma once

// Pools of blocks of one size, with a report of the memory they hold. Blocks are aligned to 8 bytes and not cleared when used again.

#include <cstddef>

struct allocator_t;
struct allocatorStatistics_t {
    int used, peak;  // blocks
    int chunks;
    size_t usedBytes, peakBytes, heldBytes;
};
using allocatorPrint_t = int (*)(const char* format, ...);  // such as printf

// The numbers round up to whole chunks of at least 496 bytes. releaseChunks: a chunk goes when its last block is freed.
allocator_t* allocatorCreate(int blockSize, int blocksPerChunk, bool releaseChunks, const char* name, int line);
void* allocatorAlloc(allocator_t*);
void allocatorFree(void* block);
void allocatorReset(allocator_t*);  // all blocks are free again
int allocatorDestroy(allocator_t*);

allocatorStatistics_t allocatorStatistics(const allocator_t*);
void allocatorReport(allocatorPrint_t);                           // all pools
size_t allocatorReportOne(const allocator_t*, allocatorPrint_t);  // the bytes it holds
