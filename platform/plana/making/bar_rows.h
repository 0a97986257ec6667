#pragma once

// Equal single bars at equal distances, copied along a wall or around a tank, are marked and dimensioned as a group of them would be. For
// the library's own sources.

#include <map>
#include <set>

#include "plana/records.h"

namespace drawings {

class BarRows_c {  // that a view shows. Those that lie over one another there, as at both faces of a wall, are one
public:
    explicit BarRows_c(const drView_s&);

    int Of(int bar) const;                                       // 0: it lies in none
    bool IsInner(int bar) const { return inner.contains(bar); }  // between the outermost ones of its row

private:
    std::map<int, int> rows;  // by bar
    std::set<int> inner;
};

}  // namespace drawings
