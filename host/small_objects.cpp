// Memory for small objects, of which a plant has tens of millions. They lie beside others of their size, on large pages, without the words
// that the C library keeps between them. What is larger comes from that library, and so does everything where there is no more space here.
// Each thread has some places of each size at hand, and passes them on in batches.

#include <sys/mman.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <mutex>
#include <new>
#include <utility>

#ifndef __SANITIZE_ADDRESS__  // which watches each object by itself

namespace {

constexpr size_t step = 16, largest = 512, sizes = largest / step + 1;  // a size is told by its steps
constexpr size_t kilobyte = 1 << 10, blockSize = 64 * kilobyte, batchSize = 32 * kilobyte, largePage = 2048 * kilobyte,
                 stretch = 4 * largePage;  // of memory, made ready at once
constexpr size_t space = size_t(64) << 30;

struct Place_s {  // a free one
    Place_s *next, *nextBatch;
};
static_assert(sizeof(Place_s) <= step);

constexpr size_t placesIn(size_t bytes, size_t size) { return bytes / (size * step); }

std::atomic<uintptr_t> start{-space};  // before there is any, nobody's memory lies there
std::array<uint8_t, space / blockSize> sizeOf;
std::array<uint16_t, space / blockSize> freeIn;  // while blocks are sorted out

size_t blockOf(const void* place) { return (reinterpret_cast<uintptr_t>(place) - start.load(std::memory_order_relaxed)) / blockSize; }

class Blocks_c {  // each has places of one size
public:
    Place_s* Take(size_t size) {  // a batch; null: there is no space
        const std::lock_guard lock(mutex);
        Rest_s& rest = restOf[size];
        if (!batches[size] && rest.begin == rest.end && !emptyBlocks && freeBatches > manyBatches) sortOut();
        if (Place_s* const batch = batches[size]) {
            batches[size] = batch->nextBatch;
            --freeBatches;
            return batch;
        }
        if (rest.begin == rest.end) {
            std::byte* const block = newBlock();
            if (!block) return nullptr;
            sizeOf[blockOf(block)] = static_cast<uint8_t>(size);
            rest = {block, block + placesIn(blockSize, size) * size * step};
        }
        const size_t bytes = size * step, count = std::min(batchSize, size_t(rest.end - rest.begin)) / bytes;
        Place_s* batch = nullptr;
        for (size_t i = count; i-- > 0;) batch = new (rest.begin + i * bytes) Place_s{batch, nullptr};
        rest.begin += count * bytes;
        return batch;
    }

    void Give(size_t size, Place_s* batch) {
        const std::lock_guard lock(mutex);
        add(size, batch);
    }

private:
    void add(size_t size, Place_s* batch) {
        batch->nextBatch = std::exchange(batches[size], batch);
        ++freeBatches;
    }

    std::byte* newBlock() {
        if (Place_s* const block = emptyBlocks) {
            emptyBlocks = block->next;
            return reinterpret_cast<std::byte*>(block);
        }
        if (!top && !isRefused) {
            void* const all = mmap(nullptr, space + stretch, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
            isRefused = all == MAP_FAILED;
            if (isRefused) return nullptr;
            top = ready = static_cast<std::byte*>(all) + (-reinterpret_cast<uintptr_t>(all) & (largePage - 1));
            start = reinterpret_cast<uintptr_t>(top);
        }
        if (!top || blockOf(top) == sizeOf.size()) return nullptr;
        if (top == ready) {
            const bool isFirst = blockOf(top) == 0;  // a short run needs no large pages
            const size_t more = isFirst ? largePage : stretch;
            if (mprotect(ready, more, PROT_READ | PROT_WRITE)) return nullptr;
            if (!isFirst) madvise(ready, more, MADV_HUGEPAGE);  // a system that can't just goes on
            ready += more;
        }
        return std::exchange(top, top + blockSize);
    }

    // Blocks that have become empty, as after a large copy was taken back, can get places of another size.
    void sortOut() {
        const std::array<Place_s*, sizes> all = std::exchange(batches, {});
        freeBatches = 0;
        for (const Place_s* batch : all)
            for (; batch; batch = batch->nextBatch)
                for (const Place_s* place = batch; place; place = place->next) ++freeIn[blockOf(place)];
        for (size_t size = 1; size < sizes; ++size)
            for (Place_s* batch = all[size]; batch;) {
                Place_s *place = batch, *kept = nullptr;
                batch = batch->nextBatch;
                while (place) {
                    Place_s* const next = place->next;
                    if (freeIn[blockOf(place)] != placesIn(blockSize, size)) place->next = std::exchange(kept, place);
                    place = next;
                }
                if (kept) add(size, kept);
            }
        for (size_t i = 0; i < blockOf(top); ++i)
            if (const size_t free = std::exchange(freeIn[i], 0); free && free == placesIn(blockSize, sizeOf[i]))
                emptyBlocks = new (reinterpret_cast<std::byte*>(start.load()) + i * blockSize) Place_s{emptyBlocks, nullptr};
        manyBatches = std::max(fewestBatches, 2 * freeBatches);
    }

    static constexpr size_t fewestBatches = 64 * 1024 * kilobyte / batchSize;
    struct Rest_s {  // of the block that is being cut
        std::byte *begin = nullptr, *end = nullptr;
    };

    std::mutex mutex;
    std::array<Place_s*, sizes> batches{};
    std::array<Rest_s, sizes> restOf{};
    Place_s* emptyBlocks = nullptr;
    std::byte *top = nullptr, *ready = nullptr;  // where the next block lies, and up to where there is memory
    size_t freeBatches = 0, manyBatches = fewestBatches;
    bool isRefused = false;
};
constinit Blocks_c allBlocks;

struct Stock_s {  // of one size, at hand for this thread
    Place_s* first = nullptr;
    size_t room = 0;
    Place_s* full = nullptr;  // another batch
};
constinit thread_local std::array<Stock_s, sizes> stocks{};

void returnAtEnd() {  // of the thread
    struct Return_s {
        ~Return_s() {
            for (size_t size = 1; size < sizes; ++size)
                for (const Stock_s stock = std::exchange(stocks[size], {}); Place_s * batch : {stock.first, stock.full})
                    if (batch) allBlocks.Give(size, batch);
        }
    };
    thread_local const Return_s atEnd;
}

[[gnu::noinline]] void restock(size_t size) {
    returnAtEnd();
    Stock_s& stock = stocks[size];
    stock.first = stock.full ? std::exchange(stock.full, nullptr) : allBlocks.Take(size);
    stock.room = 0;
}

[[gnu::noinline]] void makeRoom(size_t size) {
    returnAtEnd();
    Stock_s& stock = stocks[size];
    if (stock.first && stock.full) allBlocks.Give(size, stock.full);
    if (stock.first) stock.full = std::exchange(stock.first, nullptr);
    stock.room = placesIn(batchSize, size);
}

void* take(size_t size) {
    Stock_s& stock = stocks[size];
    if (!stock.first) restock(size);
    if (!stock.first) return nullptr;
    ++stock.room;
    return std::exchange(stock.first, stock.first->next);
}

void give(size_t size, void* place) {
    Stock_s& stock = stocks[size];
    if (!stock.room) makeRoom(size);
    --stock.room;
    stock.first = new (place) Place_s{stock.first, nullptr};
}

}  // namespace

void* operator new(size_t bytes) {
    bytes = std::max<size_t>(bytes, 1);
    if (bytes <= largest)
        if (void* const place = take((bytes + step - 1) / step)) return place;
    for (;;) {
        if (void* const memory = std::malloc(bytes)) return memory;
        const std::new_handler handler = std::get_new_handler();
        if (!handler) throw std::bad_alloc();
        handler();
    }
}

void operator delete(void* memory) noexcept {
    if (const size_t block = blockOf(memory); block < sizeOf.size())
        give(sizeOf[block], memory);
    else
        std::free(memory);
}
void operator delete(void* memory, size_t) noexcept { operator delete(memory); }

#endif
