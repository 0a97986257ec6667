/*
 * Finds how far the centre of gravity of a profile's section lies from the middle of its bounding
 * box, from the signed areas and moments of its outline and holes.
 */
#include "exchange/sdnf/sdnf_file.h"

#include <algorithm>

#include "base/model_library.h"
#include "geometry/vector_math.h"

namespace {

void addLoop(const std::vector<Vector_c>& loop, double sign, double& area, Vector_c& moment) {
    double own = 0;
    Vector_c ownMoment;
    for (size_t i = 0; i < loop.size(); ++i) {
        const Vector_c &a = loop[i], &b = loop[(i + 1) % loop.size()];
        const double twice = a.x * b.y - b.x * a.y;
        // Each edge forms a triangle with the origin: its area is twice / 2 and its centroid (a +
        // b) / 3.
        own += twice / 2, ownMoment += (a + b) * (twice / 6);
    }
    // Whichever way a loop is drawn, the outline adds and a hole subtracts.
    const double direction = own < 0 ? -sign : sign;
    area += own * direction, moment += ownMoment * direction;
}

}  // namespace

bool sdnf_section_centroid(const std::string& profile, SdnfCentroid_s& centroid) {
    const model::ProfileOutline_s outline = models().GetProfileOutline(profile);
    double area = 0;
    Vector_c moment;
    addLoop(outline.outer, 1, area, moment);
    for (const auto& hole : outline.holes) addLoop(hole, -1, area, moment);
    // This also stops an empty outline, for which minmax would be undefined.
    if (!(area > 0)) return false;
    const auto [bottom, top] = std::ranges::minmax(outline.outer, {}, &Vector_c::x);
    const auto [left, right] = std::ranges::minmax(outline.outer, {}, &Vector_c::y);
    centroid = {moment.x / area - (bottom.x + top.x) / 2, moment.y / area - (left.y + right.y) / 2};
    return true;
}
