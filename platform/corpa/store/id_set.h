#pragma once

// Sets of identifiers, walked in ascending order. Internal to the store.

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <utility>
#include <vector>

namespace model::store {

// Who refers to a row, whom it created: nearly always none, one or two. 8 bytes, and a list only from the third on.
class IdSet_c {
public:
    IdSet_c() = default;
    IdSet_c(IdSet_c&& other) noexcept : word(std::exchange(other.word, 0)) {}
    IdSet_c& operator=(IdSet_c&& other) noexcept {
        std::swap(word, other.word);
        return *this;
    }
    ~IdSet_c() {
        if (Listed()) delete &List();
    }

    bool Empty() const { return word == 0; }

    void Insert(int32_t id) {
        if (!Listed()) {
            const auto [a, b] = Pair();
            if (id == a || id == b) return;
            if (a == 0) return SetPair(id, 0);
            if (b == 0) return SetPair(std::min(a, id), std::max(a, id));
            auto* list = new List_s;
            list->ids = {a, b};
            word = reinterpret_cast<uint64_t>(list);
        }
        List_s& list = List();
        if (std::abs(list.ids.back()) < id) return list.ids.push_back(id);
        const auto place = Place(list, id);
        if (*place == id) return;
        if (*place == -id) {
            *place = id;
            --list.gone;
        } else {
            list.ids.insert(place, id);
        }
    }

    void Erase(int32_t id) {
        if (!Listed()) {
            const auto [a, b] = Pair();
            if (id == a) SetPair(b, 0);
            if (id == b) SetPair(a, 0);
            return;
        }
        List_s& list = List();
        const auto place = Place(list, id);
        if (place == list.ids.end() || *place != id) return;
        *place = -id;  // stays as a mark until half of the list is marks, so that emptying a long list costs little
        if (++list.gone * 2 <= list.ids.size()) return;
        std::erase_if(list.ids, [](int32_t other) { return other < 0; });
        list.gone = 0;
        if (list.ids.size() > 2) return;
        const std::vector<int32_t> left = std::move(list.ids);
        delete &list;
        SetPair(left.size() > 0 ? left[0] : 0, left.size() > 1 ? left[1] : 0);
    }

    template <class Function>
    void Each(Function function) const {
        if (Listed()) {
            for (const int32_t id : List().ids)
                if (id > 0) function(id);
        } else {
            const auto [a, b] = Pair();
            if (a) function(a);
            if (b) function(b);
        }
    }

private:
    struct List_s {
        std::vector<int32_t> ids;  // ascending by amount; negative: erased
        size_t gone = 0;
    };
    // Either the address of a list, which is even, or two identifiers: 1 in the lowest bit, then 31 bits of the first, 32 of the second.
    uint64_t word = 0;

    bool Listed() const { return word != 0 && !(word & 1); }
    List_s& List() const { return *reinterpret_cast<List_s*>(word); }
    std::pair<int32_t, int32_t> Pair() const { return {static_cast<int32_t>((word & 0xffffffff) >> 1), static_cast<int32_t>(word >> 32)}; }
    void SetPair(int32_t a, int32_t b) { word = a ? uint64_t(1) | uint64_t(a) << 1 | uint64_t(b) << 32 : 0; }
    static std::vector<int32_t>::iterator Place(List_s& list, int32_t id) {
        return std::ranges::lower_bound(list.ids, id, {}, [](int32_t other) { return std::abs(other); });
    }
};

// The rows of one type: one bit for each identifier, in blocks that exist where they are needed.
class IdBits_c {
public:
    size_t Count() const { return count; }
    bool Has(int32_t id) const {
        const size_t block = static_cast<size_t>(id) / blockSize;
        return block < blocks.size() && blocks[block] && (*blocks[block])[static_cast<size_t>(id) % blockSize / 64] & Bit(id);
    }

    void Insert(int32_t id) {
        const size_t block = static_cast<size_t>(id) / blockSize;
        if (block >= blocks.size()) blocks.resize(block + 1);
        if (!blocks[block]) blocks[block] = std::make_unique<Block_t>();
        uint64_t& word = Word(id);
        count += !(word & Bit(id));
        word |= Bit(id);
    }
    void Erase(int32_t id) {  // one that is in the set
        Word(id) &= ~Bit(id);
        --count;
    }
    template <class Function>
    void Each(Function function) const {
        for (size_t block = 0; block < blocks.size(); ++block) {
            if (!blocks[block]) continue;
            for (size_t i = 0; i < blocks[block]->size(); ++i)
                for (uint64_t word = (*blocks[block])[i]; word; word &= word - 1)
                    function(static_cast<int32_t>(block * blockSize + i * 64 + static_cast<size_t>(std::countr_zero(word))));
        }
    }

private:
    static constexpr size_t blockSize = 4096;
    using Block_t = std::array<uint64_t, blockSize / 64>;
    std::vector<std::unique_ptr<Block_t>> blocks;
    size_t count = 0;

    uint64_t& Word(int32_t id) { return (*blocks[static_cast<size_t>(id) / blockSize])[static_cast<size_t>(id) % blockSize / 64]; }
    static uint64_t Bit(int32_t id) { return uint64_t(1) << (id & 63); }
};

}  // namespace model::store
