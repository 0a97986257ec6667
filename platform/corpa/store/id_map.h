#pragma once

// Identifiers with a number each, ascending, in one block of memory: for what is kept about every object of a model. It is visited, and
// stands in the file, like a std::map<int, int>.

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

namespace model::store {

class IdMap_c {
public:
    using key_type = int32_t;
    using mapped_type = int32_t;
    using Entry_t = std::pair<int32_t, int32_t>;

    const int32_t* Find(int32_t id) const {  // null: it isn't there. Valid until the next change
        const auto place = std::ranges::lower_bound(entries, id, {}, &Entry_t::first);
        return place != entries.end() && place->first == id ? &place->second : nullptr;
    }
    int32_t& operator[](int32_t id) {  // a new one moves all behind it: Put many at once
        if (entries.empty() || entries.back().first < id) return entries.emplace_back(id, 0).second;
        const auto place = std::ranges::lower_bound(entries, id, {}, &Entry_t::first);
        return (place->first == id ? place : entries.emplace(place, id, 0))->second;
    }
    void Put(std::vector<Entry_t> more) {  // in any order; of several for one identifier the last one holds
        std::ranges::stable_sort(more, {}, &Entry_t::first);
        std::vector<Entry_t> all;
        all.reserve(entries.size() + more.size());
        const auto add = [&](const Entry_t& entry) {
            if (!all.empty() && all.back().first == entry.first)
                all.back() = entry;
            else
                all.push_back(entry);
        };
        auto old = entries.begin();
        for (const Entry_t& entry : more) {
            for (; old != entries.end() && old->first <= entry.first; ++old) add(*old);
            add(entry);
        }
        std::for_each(old, entries.end(), add);
        entries = std::move(all);
    }
    template <class Wanted>
    void EraseIf(Wanted wanted) {  // asked for each identifier
        std::erase_if(entries, [&](const Entry_t& entry) { return wanted(entry.first); });
    }

    auto begin() { return entries.begin(); }  // the numbers may be changed, the identifiers not
    auto end() { return entries.end(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }
    bool empty() const { return entries.empty(); }
    void clear() { entries.clear(); }

private:
    std::vector<Entry_t> entries;
};

}  // namespace model::store
