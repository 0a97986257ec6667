#pragma once

// Hidden lines where not everything hides what lies behind it.

#include <functional>
#include <span>
#include <vector>

#include "voluma/builder.h"
#include "voluma/queries.h"

namespace solids {

struct HidingRules_s {
    std::function<bool(size_t solid, size_t other)>
        hides{};          // whether it may hide edges of the other one, or of itself; by place. None: all
    double depth = 0.05;  // mm: a face hides what lies farther behind it
};
struct PlacedSolid_s {  // that of an object, which need not have one of its own
    Like_s like;
    int object = 0;
    bool areHiddenWanted = true;  // its hidden lines, where the settings want any
};
constexpr int edgesBetweenQuestions = 256;  // whether it is cancelled
// `take` gets those of one solid after the other: together a storey has millions. False: cancelled.
bool HiddenLinesBetween(std::span<const PlacedSolid_s>, const geoTransformation_t& view, const HiddenLine_s&, const HidingRules_s&,
                        const std::function<void(std::span<HiddenEdge_s>)>& take, const std::function<bool()>& cancelled = {});

}  // namespace solids
