#include "voluma/measured_pairs.h"

#include <algorithm>

#include "geometry/vector_math.h"
#include "voluma/known_answers.h"
#include "voluma/overlap.h"

namespace solids {

namespace {

Solid_t besideFirst(const Like_s& first, const Like_s& second) {  // as it lies to the solid of the first
    geoMatrix4x3_t way;
    way.t = second.by - first.by;
    return geometry::Length(way.t) < 1e-9 ? second.solid : Transform(second.solid, way);
}

double measureDepth(const Like_s& a, const Like_s& b) {
    double depth = 0;
    Overlap_s overlap;
    if (FindOverlap(a.solid, besideFirst(a, b), overlap))
        for (const Overlap_s::Piece_s& piece : overlap.pieces) depth = std::max(depth, piece.width);
    return depth;
}

double measureGap(const Like_s& a, const Like_s& b) { return DistanceWithin(FarthestGap, a.solid, besideFirst(a, b)); }

using Known_t = KnownAnswers_c<Pair_s, double>;

double measureOnce(Known_t& known, const Placed_s& a, const Placed_s& b, double (*measure)(const Like_s&, const Like_s&)) {
    if (!a.form || !b.form) return measure(a.solid, b.solid);
    return known.AskOnce(PairOf(a.form, b.form), [&] { return measure(a.solid, b.solid); });
}

}  // namespace

double DepthInEachOther(const Placed_s& a, const Placed_s& b) {
    static Known_t known;
    return measureOnce(known, a, b, measureDepth);
}

double GapBetween(const Placed_s& a, const Placed_s& b) {
    static Known_t known;
    return measureOnce(known, a, b, measureGap);
}

}  // namespace solids
