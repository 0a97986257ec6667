#pragma once

// Bars and meshes that reached to an edge of their concrete before a change, and no longer do, or are gone: whichever rule should have
// taken them along.

#include <memory>
#include <utility>
#include <vector>

#include "corpa/records/object.h"

namespace model::objects {

struct StandingPart_s;

using BarsThen_t = std::vector<std::pair<int, std::shared_ptr<const store::Record_s>>>;
BarsThen_t BarsIn(const Ids_t& parts);  // also those of other parts, which may go with these
BarsThen_t AllBars();

struct FewerBars_s {  // of a group: less than half of what its part still has room for
    int id = 0;
    size_t before = 0, lost = 0;
};
struct ShortBars_s {
    Ids_t endBeforeEdge, leaveConcrete;
    std::vector<FewerBars_s> fewer = {};
};
ShortBars_s ShortBars(const BarsThen_t&, const std::vector<StandingPart_s>& then);

}  // namespace model::objects
