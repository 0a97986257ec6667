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
#include <vector>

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
struct Page_s {  // has room for all of its numbers
    uint64_t used = 0;
    std::array<T, 64> values{};

    T& At(int place) { return values[static_cast<size_t>(place)]; }
    T& Add(int place) { return At(place); }
    void Erase(int place) { At(place) = T(); }
};

template <class T>
struct ScatteredPage_s {
    uint64_t used = 0;
    std::vector<T> values;  // of those that are used, ascending

    T& At(int place) { return values[Before(place)]; }
    T& Add(int place) {
        if (values.size() == values.capacity()) values.reserve(values.size() + values.size() / 4 + 4);
        return *values.emplace(values.begin() + Before(place));
    }
    void Erase(int place) { values.erase(values.begin() + Before(place)); }

private:
    int Before(int place) const { return std::popcount(used & (BitOf(place) - 1)); }
};

template <class T, class Page_t = Page_s<T>>
class Numbered_c {
public:
    size_t Size() const { return size; }
    bool Contains(int number) const { return Find(number); }
    const T* Find(int number) const {  // null: there is none
        const auto page = pages.find(PageOf(number));
        return page != pages.end() && page->second->used & BitOf(number) ? &page->second->At(number & 63) : nullptr;
    }
    T* Find(int number) { return const_cast<T*>(std::as_const(*this).Find(number)); }
    T& operator[](int number) {
        std::unique_ptr<Page_t>& page = pages[PageOf(number)];
        if (!page) page = std::make_unique<Page_t>();
        if (page->used & BitOf(number)) return page->At(number & 63);
        T& added = page->Add(number & 63);
        page->used |= BitOf(number);
        ++size;
        return added;
    }
    bool Erase(int number) {  // false: it was not there
        const auto page = pages.find(PageOf(number));
        if (page == pages.end() || !(page->second->used & BitOf(number))) return false;
        --size;
        page->second->used &= ~BitOf(number);
        if (page->second->used)
            page->second->Erase(number & 63);
        else
            pages.erase(page);
        return true;
    }
    void Clear() {
        pages.clear();
        size = 0;
    }
    void Trim() {  // scattered ones keep room for others that come
        for (const auto& [number, page] : pages) page->values.shrink_to_fit();
    }
    template <class Work_t>
    void Each(Work_t work) const {  // work(number, value), in any order; none must come or go meanwhile
        for (const auto& [number, page] : pages)
            for (uint64_t rest = page->used; rest; rest &= rest - 1) {
                const int place = std::countr_zero(rest);
                work(number * 64 + place, std::as_const(page->At(place)));
            }
    }

private:
    std::unordered_map<int, std::unique_ptr<Page_t>> pages;
    size_t size = 0;
};

// For numbers of which many have no entry: those take no room. In return entries move when others come or go.
template <class T>
using Scattered_c = Numbered_c<T, ScatteredPage_s<T>>;

}  // namespace tables
