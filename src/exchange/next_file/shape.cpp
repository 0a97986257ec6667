/*
 * Gathers what a file can tell of a part and hashes it, so that parts can be compared by a short
 * text. shapeOf collects names, corners, cuts and ends from the model, and Content makes the text
 * from all but the ends. The ends serve contentBehind, which decides whether a difference in
 * fitted ends counts.
 */
#include "exchange/next_file/shape.h"

#include <algorithm>
#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "base/model_library.h"
#include "corpa/model/round_bodies.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"
#include "fundora/text.h"
#include "geometry/geo_extrema.h"
#include "geometry/vector_math.h"

namespace next_file {

using model::store::Db;

std::string Shape_s::Content(bool withProfile) const {
    uint64_t hash = hashOf((withProfile ? profile : "") + '|' + material);
    // The set sorts the cuts, so the order in which they were made doesn't matter, yet two equal
    // cuts still count as two.
    std::multiset<std::vector<Cell_t>> all;
    for (const auto& cut : cuts) all.insert(rounded(cut, 1));
    for (const auto& cells : {std::multiset{rounded(body, 1)}, all})
        for (const auto& points : cells)
            for (const auto& [x, y, z] : points)
                hash = hashOf(tools::FormatText("|%lld %lld %lld", (long long)x, (long long)y, (long long)z), hash);
    // What the file left untold is part of the text, so shapes with different gaps don't match.
    return tools::FormatText("%016llx", (unsigned long long)hash) + untold;
}

Shape_s shapeOf(int part, const std::string& untold) {
    const auto* record = Db().Get<db_part_s>(part);
    // Without a profile there is no body to compare, so the reference line stands in for it, and
    // cuts and ends stay empty.
    if (!tells(untold, noProfile)) return {untold, record->profile, "", models().GetReferenceLine(part), {}, {}};
    const bool isRound = record->contour.empty() && record->radius == 0 && model::isRoundProfile(record->profile);
    Shape_s shape{untold,
                  record->profile,
                  tells(untold, noGrade) ? record->material : "",
                  isRound ? models().GetAxisPoints(part) : cornersOf(part),
                  {},
                  {}};
    geometry::Extrema_c box;
    for (const Vector_c& p : shape.body) box.Add(p);
    for (const int id : ownCuts(part)) {
        const auto* const cut = Db().Get<db_cut_s>(id);
        if (!cut) {
            shape.cuts.push_back(cornersOf(id));
            continue;
        }
        const auto& [origin, x, other] = cut->p;
        const Vector_c normal = geometry::Normalised(geometry::Cross(x - origin, other - origin)), middle = (box.min + box.max) / 2;
        // A plane becomes the point on it nearest to the middle of the box, whichever three points
        // define it and whichever way its normal looks. With the middle at x = 500 and a plane at
        // x = 990, both normals give 990. The single point also marks the cut as a plane for
        // contentBehind.
        shape.cuts.push_back({middle + normal * geometry::Dot(origin - middle, normal)});
    }
    shape.ends = endsOf(part).at;
    return shape;
}

std::string bodyOf(Shape_s shape, bool withProfile) {
    shape.cuts.clear();  // files tell the holes of its bolts as cuts
    return shape.Content(withProfile);
}

std::string contentBehind(int earlier, const Shape_s& shape) {
    // Cuts of one point are planes of fitted ends. If there are no others and the steel ends at
    // the same places, the content of the part that stands here is returned, so such planes make
    // no difference.
    const bool hasOtherCuts = std::ranges::any_of(shape.cuts, [](const auto& cut) { return cut.size() != 1; });
    const Shape_s there = shapeOf(earlier, shape.untold);
    return hasOtherCuts || !shape.EndsAs(there) ? shape.Content() : there.Content();
}

}  // namespace next_file
