#pragma once

// The stamps of all objects, by identifier. A copy shares its pages with the original until one of them is changed there, so it costs next
// to nothing and may be read by another thread.

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <utility>

#include "corpa/model/events.h"

namespace model {

class StampTable_c {
public:
    Stamps_s Of(int id) const {
        const auto page = pages.find(id >> pageBits);
        return page == pages.end() ? Stamps_s() : (*page->second.stamps)[id & (pageSize - 1)];
    }
    Stamps_s& operator[](int id) {
        Page_s& page = pages[id >> pageBits];
        if (std::exchange(page.isShared, false)) page.stamps = std::make_shared<Stamps_t>(*page.stamps);
        return (*page.stamps)[id & (pageSize - 1)];
    }
    StampTable_c Share() {
        for (auto& [number, page] : pages) page.isShared = true;
        return *this;
    }
    template <class Function>
    void Each(Function function) const {  // function(id, stamps) for those that have any, ascending
        for (const auto& [number, page] : pages)
            for (int i = 0; i < pageSize; ++i)
                if (const Stamps_s& s = (*page.stamps)[i]; s.Last()) function(number * pageSize + i, s);
    }

private:
    static constexpr int pageBits = 9, pageSize = 1 << pageBits;
    using Stamps_t = std::array<Stamps_s, pageSize>;
    struct Page_s {
        std::shared_ptr<Stamps_t> stamps = std::make_shared<Stamps_t>();
        bool isShared = false;
    };
    std::map<int, Page_s> pages;
};

namespace store {
class Snapshot_c;
}
std::function<void(store::Snapshot_c&)> stampsForSnapshot();  // takes them as they are now; the function may run on any thread

}  // namespace model
