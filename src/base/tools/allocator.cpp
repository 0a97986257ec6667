#include "base/tools/allocator.h"

#include <algorithm>
#include <list>
#include <string>

#include "base/tools/tool_memory.h"

namespace {

// Each block begins with the address of its chunk; while it is free, the address of the next free one follows.
struct Block_s;
struct Chunk_s {
    allocator_t* pool;
    std::byte* memory;
    Block_s* free = nullptr;
    int used = 0;
    std::list<Chunk_s>::iterator place{};
};
struct Block_s {
    Chunk_s* chunk;
    Block_s* next;
};
constexpr size_t headerSize = offsetof(Block_s, next);

double kilobytes(size_t bytes) { return static_cast<double>(bytes) / 1024; }

}  // namespace

struct allocator_t {
    std::string name;
    int line = 0;
    size_t blockSize = 0;
    int blocksPerChunk = 0;
    bool releaseChunks = false;
    std::list<Chunk_s> chunks;  // those with free blocks first
    int used = 0, peak = 0;
};

namespace {

std::list<allocator_t>& pools() {  // the newest first
    static std::list<allocator_t> all;
    return all;
}

void freeAllBlocks(Chunk_s& chunk) {
    chunk.used = 0;
    chunk.free = nullptr;
    for (int i = chunk.pool->blocksPerChunk - 1; i >= 0; --i) {
        const auto block = reinterpret_cast<Block_s*>(chunk.memory + static_cast<size_t>(i) * chunk.pool->blockSize);
        *block = {&chunk, chunk.free};
        chunk.free = block;
    }
}

bool addChunk(allocator_t& pool) {
    const auto memory = static_cast<std::byte*>(tool_malloc(pool.blockSize * static_cast<size_t>(pool.blocksPerChunk)));
    if (!memory) return false;
    pool.chunks.push_front({&pool, memory});
    pool.chunks.front().place = pool.chunks.begin();
    freeAllBlocks(pool.chunks.front());
    return true;
}

}  // namespace

allocator_t* allocatorCreate(int blockSize, int blocksPerChunk, bool releaseChunks, const char* name, int line) {
    allocator_t& pool = pools().emplace_front();
    pool.name = std::string(name ? name : "").substr(0, 255);
    pool.line = line;
    pool.blockSize = (static_cast<size_t>(std::max(blockSize, 1)) + headerSize + 7) / 8 * 8;
    const size_t chunkSize = (pool.blockSize * static_cast<size_t>(std::max(blocksPerChunk, 1)) / 496 + 1) * 496;
    pool.blocksPerChunk = static_cast<int>(chunkSize / pool.blockSize);
    pool.releaseChunks = releaseChunks;
    return &pool;
}

void* allocatorAlloc(allocator_t* pool) {
    if (!pool) return nullptr;
    if ((pool->chunks.empty() || !pool->chunks.front().free) && !addChunk(*pool)) return nullptr;
    Chunk_s& chunk = pool->chunks.front();
    Block_s* const block = chunk.free;
    chunk.free = block->next;
    ++chunk.used;
    pool->peak = std::max(pool->peak, ++pool->used);
    if (!chunk.free) pool->chunks.splice(pool->chunks.end(), pool->chunks, chunk.place);
    return &block->next;
}

void allocatorFree(void* address) {
    if (!address) return;
    const auto block = reinterpret_cast<Block_s*>(static_cast<std::byte*>(address) - headerSize);
    Chunk_s& chunk = *block->chunk;
    allocator_t& pool = *chunk.pool;
    block->next = chunk.free;
    chunk.free = block;
    --pool.used;
    if (--chunk.used == 0 && pool.releaseChunks) {
        tool_free(chunk.memory);
        pool.chunks.erase(chunk.place);
    } else {
        pool.chunks.splice(pool.chunks.begin(), pool.chunks, chunk.place);
    }
}

void allocatorReset(allocator_t* pool) {
    if (!pool) return;
    std::ranges::for_each(pool->chunks, freeAllBlocks);
    pool->used = pool->peak = 0;
}

int allocatorDestroy(allocator_t* pool) {
    if (!pool) return 0;
    for (const Chunk_s& chunk : pool->chunks) tool_free(chunk.memory);
    pools().remove_if([pool](const allocator_t& one) { return &one == pool; });
    return 1;
}

// The report ----------------------------------------------------------------------------------------------------------------------------

allocatorStatistics_t allocatorStatistics(const allocator_t* pool) {
    if (!pool) return {};
    const size_t block = pool->blockSize, held = block * static_cast<size_t>(pool->blocksPerChunk) * pool->chunks.size();
    return {pool->used,
            pool->peak,
            static_cast<int>(pool->chunks.size()),
            block * static_cast<size_t>(pool->used),
            block * static_cast<size_t>(pool->peak),
            held};
}

size_t allocatorReportOne(const allocator_t* pool, allocatorPrint_t print) {
    if (!pool || !print) return 0;
    const auto state = allocatorStatistics(pool);
    const double used = kilobytes(state.usedBytes), held = kilobytes(state.heldBytes);
    print("%-53s Linex: %d\n", pool->name.c_str(), pool->line);
    print("  %7d in %5d bl %12.3f/%12.3f (%3.0f%%) max %7d %12.3f  kb\n", state.used, state.chunks, used, held,
          held > 0 ? used / held * 100 : 0.0, state.peak, kilobytes(state.peakBytes));
    return state.heldBytes;
}

void allocatorReport(allocatorPrint_t print) {
    if (!print) return;
    print("**** Allocator memory use *********************************\n");
    print("Number of allocators: %d\n", static_cast<int>(pools().size()));
    size_t held = 0;
    for (const allocator_t& pool : pools()) held += allocatorReportOne(&pool, print);
    print(" Total Memory %12.3f kb\n", kilobytes(held));
    print("**** Allocator memory use  end ****************************\n");
}
