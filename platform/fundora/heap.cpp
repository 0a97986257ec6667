#include "fundora/heap.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdint>

namespace tools {

namespace {

constexpr uintptr_t megabyte = 1 << 20;
constexpr uintptr_t smallPage = 4096, largePage = 2 * megabyte;

uintptr_t endOfHeap() { return reinterpret_cast<uintptr_t>(sbrk(0)); }

// It ends with a large page: only what lies whole in the heap can be one. The request itself comes on top, and takes a small page more.
void setNextStep(uintptr_t end, uintptr_t step) {
    const uintptr_t next = (end + step + largePage - 1) / largePage * largePage;
    mallopt(M_TOP_PAD, static_cast<int>(next - end - smallPage));
}

}  // namespace

void PrepareHeap() {
    static const uintptr_t start = [] {
        // Without these two the allocator would give up its own measures as soon as the step is set.
        mallopt(M_MMAP_THRESHOLD, 32 * megabyte);
        mallopt(M_TRIM_THRESHOLD, 128 * megabyte);
        setNextStep(endOfHeap(), 4 * megabyte);
        return endOfHeap();
    }();
    static uintptr_t prepared = start;
    const uintptr_t end = endOfHeap();
    if (end == prepared) return;
    if (const uintptr_t from = (prepared + largePage - 1) / largePage * largePage; end > from + largePage) {
        madvise(reinterpret_cast<void*>(from), end - from, MADV_HUGEPAGE);  // a system that can't just goes on
#ifdef MADV_POPULATE_WRITE
        madvise(reinterpret_cast<void*>(from), end - from, MADV_POPULATE_WRITE);
#endif
    }
    setNextStep(end, end - start > 64 * megabyte ? 8 * megabyte : 4 * megabyte);
    prepared = end;
}

}  // namespace tools
