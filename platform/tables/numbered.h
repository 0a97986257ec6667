#pragma once

// Tables and sets by number, for numbers that a counter gives out: 64 neighbours share a page. A million entries take little more room than
// their values, and who passes through them in order reads memory in order. Entries stay where they are until they are erased.

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <utility>

namespace tables {

constexpr int PageOf(int number) { return number >> 6; }
constexpr uint64_t BitOf(int number) { return uint64_t(1) << (number & 63); }

class Numbers_c {
public:
    bool Contains(int number) const {
        const auto page = pages.find(PageOf(number));
        return page != pages.end() && page->second & BitOf(number);
    }
    bool Insert(int number) {  // false: it was there
        uint64_t& page = pages[PageOf(number)];
        const bool isNew = !(page & BitOf(number));
        page |= BitOf(number);
        return isNew;
    }
    bool Erase(int number) {  // false: it was not there
        const auto page = pages.find(PageOf(number));
        if (page == pages.end() || !(page->second & BitOf(number))) return false;
        page->second &= ~BitOf(number);
        if (!page->second) pages.erase(page);
        return true;
    }
    template <class Work_t>
    void Each(Work_t work) const {  // in any order; the set must not change meanwhile
        for (const auto& [page, bits] : pages)
            for (uint64_t rest = bits; rest; rest &= rest - 1) work(page * 64 + std::countr_zero(rest));
    }

private:
    std::unordered_map<int, uint64_t> pages;
};

template <class T>
class Numbered_c {
public:
    size_t Size() const { return size; }
    bool Contains(int number) const { return Find(number); }
    const T* Find(int number) const {  // null: there is none
        const auto page = pages.find(PageOf(number));
        return page != pages.end() && page->second->used & BitOf(number) ? &page->second->values[number & 63] : nullptr;
    }
    T* Find(int number) { return const_cast<T*>(std::as_const(*this).Find(number)); }
    T& operator[](int number) {
        std::unique_ptr<Page_s>& page = pages[PageOf(number)];
        if (!page) page = std::make_unique<Page_s>();
        size += !(page->used & BitOf(number));
        page->used |= BitOf(number);
        return page->values[number & 63];
    }
    bool Erase(int number) {  // false: it was not there
        const auto page = pages.find(PageOf(number));
        if (page == pages.end() || !(page->second->used & BitOf(number))) return false;
        --size;
        page->second->used &= ~BitOf(number);
        if (page->second->used)
            page->second->values[number & 63] = T();
        else
            pages.erase(page);
        return true;
    }
    void Clear() {
        pages.clear();
        size = 0;
    }
    template <class Work_t>
    void Each(Work_t work) const {  // work(number, value), in any order; none must come or go meanwhile
        for (const auto& [number, page] : pages)
            for (uint64_t rest = page->used; rest; rest &= rest - 1) {
                const int place = std::countr_zero(rest);
                work(number * 64 + place, page->values[place]);
            }
    }

private:
    struct Page_s {
        uint64_t used = 0;
        std::array<T, 64> values{};
    };
    std::unordered_map<int, std::unique_ptr<Page_s>> pages;
    size_t size = 0;
};

}  // namespace tables
