#pragma once

// Rows come and go by the million. Here they lie side by side, without the allocator's words between them: neighbours come from one block,
// whatever has gone before, and a block without rows goes back to the heap.

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <new>
#include <utility>

#include "corpa/store/store.h"

namespace model::store {

template <size_t Size>
class Places_c {  // of one size, for any thread
public:
    void* Take() {
        const std::lock_guard lock(mutex);
        if (!first) Link(Block_s::Make());
        Place_u* const place = std::exchange(first->free, first->free->next);
        ++first->taken;
        if (!first->free) Unlink(first);
        return place;
    }
    void Give(void* taken) {
        const std::lock_guard lock(mutex);
        auto* const block = reinterpret_cast<Block_s*>(reinterpret_cast<uintptr_t>(taken) / blockSize * blockSize);
        auto* const place = static_cast<Place_u*>(taken);
        place->next = std::exchange(block->free, place);
        if (!place->next) Link(block);
        if (--block->taken || block == first) return;
        Unlink(block);
        std::free(block);
    }

private:
    static constexpr size_t blockSize = 1 << 16, usedSize = blockSize - 64;  // so that two can lie side by side in the heap
    union Place_u {
        Place_u* next;
        std::byte bytes[Size];
    };
    struct Block_s {  // begins at a multiple of its size
        Place_u* free = nullptr;
        size_t taken = 0;
        Block_s *before = nullptr, *after = nullptr;  // others with free places

        static Block_s* Make() {
            void* memory = nullptr;
            if (posix_memalign(&memory, blockSize, usedSize)) throw std::bad_alloc();
            auto* const block = new (memory) Block_s;
            auto* const places = reinterpret_cast<Place_u*>(block + 1);
            for (size_t i = (usedSize - sizeof(Block_s)) / sizeof(Place_u); i-- > 0;)
                places[i].next = std::exchange(block->free, &places[i]);
            return block;
        }
    };

    void Link(Block_s* block) {  // behind the first one, which is being filled
        block->before = first;
        block->after = first ? first->after : nullptr;
        if (block->after) block->after->before = block;
        (first ? first->after : first) = block;
    }
    void Unlink(Block_s* block) {
        if (block->after) block->after->before = block->before;
        (block->before ? block->before->after : first) = block->after;
    }

    std::mutex mutex;
    Block_s* first = nullptr;  // of those with free places
};

template <class T>
struct PlaceFor_s {  // an allocator
    using value_type = T;
    PlaceFor_s() = default;
    template <class Other>
    PlaceFor_s(const PlaceFor_s<Other>&) {}
    T* allocate(size_t) { return static_cast<T*>(Places().Take()); }  // shared pointers ask for one at a time
    void deallocate(T* place, size_t) { Places().Give(place); }
    bool operator==(const PlaceFor_s&) const = default;

private:
    static Places_c<sizeof(T)>& Places() {
        static auto& places = *new Places_c<sizeof(T)>;  // outlives every store
        return places;
    }
};

template <class... Of>
std::shared_ptr<Object_s> NewRow(const Of&... copied) {
    return std::allocate_shared<Object_s>(PlaceFor_s<Object_s>(), copied...);
}

}  // namespace model::store
