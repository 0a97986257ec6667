/*
 * Serves the kit's allocations in two ways: one handler passes them straight to the C heap, the
 * other uses that same heap but remembers its blocks in a set per kind. The sets let it refuse a
 * resize or free under the wrong kind, and let it free what is left in one go. Choosing the second
 * handler just stores a pointer; the runtime uses it once it is given to dx3dConfigureRuntime.
 */
#include "view/kit/dx3d_memory.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <string>
#include <unordered_set>
#include <utility>

#include "base/messages/message_dialogs.h"
#include "view/kit/dx3d_runtime.h"
#include "view/kit/dzx_types.h"

namespace {

class DefaultMemoryHandler final : public IMemoryHandler {
    void reset() override {}  // the heap of the process is not ours to forget or destroy
    void destroyHeaps() override {}
    void* crt_malloc(size_t size, int, const char*, int) override { return std::malloc(size); }
    // Asks for at least one byte, because realloc with size 0 may free the block and return null,
    // which would read as a failure that left the block in place.
    void* crt_remalloc(void* block, size_t size, int, const char*, int) override { return std::realloc(block, std::max<size_t>(size, 1)); }
    void crt_free(void* block, int, const char*, int) override { std::free(block); }
    void* crt_mallocSecondary(size_t size, int, const char*, int) override { return std::malloc(size); }
    void crt_freeSecondary(void* block, int, const char*, int) override { std::free(block); }
};

class Win32HeapMemoryHandler final : public IMemoryHandler {
    static constexpr int secondary = 7;
    std::array<std::unordered_set<void*>, 8> heaps;
    // Set by the first failed crt_malloc and not cleared by reset(), so a shortage of memory
    // brings up one dialog instead of a series.
    bool hasFailed = false;

    // Kinds outside 0 to 7 share set 0, and kind 7 shares its set with the secondary calls.
    std::unordered_set<void*>& heapOf(int kind) { return heaps[kind >= 0 && kind < 8 ? kind : 0]; }

    static void fail(const std::string& what, const char* file, int line, dzxPlace_t here = dzxPlace_t::current()) {
        const std::string place = std::string(file ? file : "") + "(" + std::to_string(line) + ")";
        const std::string text = "**: Lumora CRT Error\n**Error: Win32HeapMemoryHandler::" + what + " " + place;
        msgShowDialogText("lumora", text, msgMessage);
        dx3dRuntime().breakpoint("dx3d_win32heap", int(here.line()));
    }

    void reset() override { heaps = {}; }

    void destroyHeaps() override {
        for (const auto& heap : heaps) std::ranges::for_each(heap, std::free);
        reset();
    }

    void* crt_malloc(size_t size, int kind, const char* file, int line) override {
        void* block = std::malloc(size);
        if (block)
            heapOf(kind).insert(block);
        else if (!std::exchange(hasFailed, true))
            fail("crt_malloc(" + std::to_string(size) + " bytes) failed ad", file, line);
        return block;
    }

    void* crt_remalloc(void* block, size_t size, int kind, const char* file, int line) override {
        if (!block) return crt_malloc(size, kind, file, line);
        // The entry leaves the set as a node and returns below with the new address, or with the
        // old one if realloc fails. A block unknown to this kind gives an empty node, so nothing
        // is resized or inserted and the caller gets null.
        auto place = heapOf(kind).extract(block);
        void* moved = place ? std::realloc(block, std::max<size_t>(size, 1)) : nullptr;
        if (moved) place.value() = moved;
        heapOf(kind).insert(std::move(place));
        if (!moved) fail("crt_remalloc(" + std::to_string(size) + " bytes) failed at", file, line);
        return moved;
    }

    void crt_free(void* block, int kind, const char* file, int line) override {
        if (heapOf(kind).erase(block))
            std::free(block);
        else if (block)
            fail("crt_free() failed at", file, line);
    }

    void* crt_mallocSecondary(size_t size, int, const char* file, int line) override { return crt_malloc(size, secondary, file, line); }
    void crt_freeSecondary(void* block, int, const char* file, int line) override { crt_free(block, secondary, file, line); }
};

DefaultMemoryHandler defaultHandler;
Win32HeapMemoryHandler heapHandler;
IMemoryHandler* chosen = nullptr;

}  // namespace

IMemoryHandler& dx3dDefaultMemoryHandler() { return defaultHandler; }

int dx3dUseWin32Heap() {
    chosen = &heapHandler;
    return 0;
}

IMemoryHandler* dx3dChosenMemoryHandler() { return chosen; }
