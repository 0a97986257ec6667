#pragma once

// The stamps of all objects, by identifier. A copy shares its pages with the original until one of them is changed there, so it costs next
// to nothing and may be read by another thread.

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <tuple>
#include <utility>
#include <vector>

#include "corpa/model/events.h"

namespace model {

class StampTable_c {
public:
    Stamps_s Of(int id) const {
        const auto page = pages.find(id >> pageBits);
        return page == pages.end() ? Stamps_s() : page->second.At(id & (pageSize - 1));
    }
    Stamps_s& operator[](int id) { return pages[id >> pageBits].Own()[static_cast<size_t>(id & (pageSize - 1))]; }
    StampTable_c Share() {
        for (auto& [number, page] : pages) page.isShared = true;
        return *this;
    }
    void Pack() {  // what will hardly change: a commit stamps many objects, so that most pages hold but a few different stamps
        for (auto& [number, page] : pages) page.Pack();
    }
    template <class Function>
    void Each(Function function) const {  // function(id, stamps) for those that have any, ascending
        for (const auto& [number, page] : pages)
            for (int i = 0; i < pageSize; ++i)
                if (const Stamps_s& s = page.At(i); s.Last()) function(number * pageSize + i, s);
    }

private:
    static constexpr int pageBits = 9, pageSize = 1 << pageBits;
    using Stamps_t = std::array<Stamps_s, pageSize>;
    struct Packed_s {
        std::vector<Stamps_s> different;
        std::array<uint8_t, pageSize> which{};
    };
    struct Page_s {
        std::shared_ptr<Stamps_t> stamps = std::make_shared<Stamps_t>();
        std::shared_ptr<const Packed_s> packed;  // in place of them
        bool isShared = false;

        const Stamps_s& At(int i) const {
            const auto place = static_cast<size_t>(i);
            return packed ? packed->different[packed->which[place]] : (*stamps)[place];
        }
        Stamps_t& Own() {
            if (packed) {
                stamps = std::make_shared<Stamps_t>();
                for (int i = 0; i < pageSize; ++i) (*stamps)[static_cast<size_t>(i)] = At(i);
                packed.reset();
            } else if (isShared) {
                stamps = std::make_shared<Stamps_t>(*stamps);
            }
            isShared = false;
            return *stamps;
        }
        void Pack() {
            constexpr size_t few = 32;
            if (packed) return;
            Packed_s all;
            const auto values = [](const Stamps_s& s) { return std::tie(s.content, s.members, s.position, s.own, s.place); };
            for (size_t i = 0; i < pageSize; ++i) {
                const auto same = [&](const Stamps_s& s) { return values(s) == values((*stamps)[i]); };
                const auto known = std::ranges::find_if(all.different, same);
                all.which[i] = static_cast<uint8_t>(known - all.different.begin());
                if (known != all.different.end()) continue;
                if (all.different.size() == few) return;
                all.different.push_back((*stamps)[i]);
            }
            packed = std::make_shared<const Packed_s>(std::move(all));
            stamps.reset();
        }
    };
    std::map<int, Page_s> pages;
};

namespace store {
class Snapshot_c;
}
std::function<void(store::Snapshot_c&)> stampsForSnapshot();  // takes them as they are now; the function may run on any thread

}  // namespace model
