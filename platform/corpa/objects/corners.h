#pragma once

// Corners: where parts end at each other.

#include <array>
#include <optional>
#include <vector>

#include "corpa/records/part.h"
#include "geometry/plain.h"

namespace model::objects {

struct Tip_s {  // an end of a part, uncut
    int part = 0;
    bool isEnd = false;  // else its start
    Vector_c at, inward;
    double length = 0;              // of the leg that ends there
    std::vector<Vector_c> outline;  // corners of the section
};
std::vector<Tip_s> TipsOf(int part);  // none of what is bent or has no section

struct Corner_s {  // as seen from one tip, along its line
    Vector_c at;
    double end = 0;                                  // where the tip lies, from the corner inwards
    double near = 0, far = 0;                        // between them lies the other part, were it longer
    double width = 0;                                // of its own part, square to both
    bool IsShort() const { return end > near - 1; }  // it ends before the other one
};
std::optional<Corner_s> CornerOf(const Tip_s&, const Tip_s& other);  // none: they lie in one line, or don't end there both
bool GivesWay(const Tip_s&, const Tip_s& other);  // where both end: it is the one that doesn't reach the other, or the narrower one

struct Mitre_s {
    std::array<Tip_s, 2> tips;
    Vector_c at;
    Vector_c TowardsPart(size_t which) const;  // normal of the plane between them
};
std::vector<Mitre_s> MitresAmong(const std::vector<Tip_s>&);  // where two sections meet as in a mirror; each tip has one at most

}  // namespace model::objects
