#include "calvix/spreading/spreader.h"

#include <cmath>

#include "corpa/records/load.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"

// The bar that takes what presses at one place.

using geometry::Distance;
using geometry::Dot;

namespace analysis::spreading {

// The bar that takes a force at p: the nearest within the load's reach, or of the part that it is attached to
Hit_s Spreader_c::BarAt(const Vector_c& p, const db_load_s* load, const Vector_c* along) const {  // along: only bars that run so
    Hit_s best;
    const int carrier = load ? CarrierOf(*load) : 0;
    const double more = along ? 200 : 0;  // a slab may lie between
    for (const int i : BarsFor(load)) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        if (load && !carrier && !Passes(*load, bar.part)) continue;
        if (along && !runsAlong(bar, *along)) continue;
        const double place = geometry::PlaceOnSegment(p, bar.a, bar.b);
        Vector_c away = bar.At(place) - p;
        if (geometry::Length(away + bar.toMiddle) < geometry::Length(away)) away += bar.toMiddle;  // on top of the part
        const double distance = geometry::Length(away);
        if (load && !carrier &&
            (std::abs(away.x) > load->reach[0] + bar.reach || std::abs(away.y) > load->reach[1] + bar.reach ||
             std::abs(away.z) > load->reach[2] + bar.reach + more))
            continue;
        if (distance < best.distance) best = {i, place, distance};
    }
    return best;
}

// Of the bent part to which the hit belongs that piece which lies over or under p, as the force acts: the nearest one may be far aside,
// at the crown or at a foot of an arch. Beyond its ends, and of straight parts: none
Hit_s Spreader_c::PieceAt(const Vector_c& p, const Vector_c& force, const Hit_s& hit) const {
    Hit_s best;
    const Bar_s* const of = hit.bar < 0 ? nullptr : &frame.bars[static_cast<size_t>(hit.bar)];
    if (!of || !of->IsBent() || !of->part || !(geometry::Length(force) > 0)) return best;
    const Vector_c way = geometry::Normalised(force);
    const auto across = [&way](const Vector_c& v) { return v - way * Dot(v, way); };
    for (const int i : barsOf.at(of->part)) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const Vector_c a = across(bar.a - p), b = across(bar.b - p);
        if (Distance(a, b) < 0.01 * bar.Length()) continue;  // it runs along the force
        const double place = geometry::PlaceOnSegment({}, a, b), aside = geometry::Length(a + (b - a) * place);
        if (aside > bar.reach + 200) continue;
        const double distance = aside + 1e-3 * Distance(bar.At(place), p);
        if (distance < best.distance) best = {i, place, distance};
    }
    return best;
}

Hit_s Spreader_c::BarUnder(const Vector_c& force, const Vector_c& p, const db_load_s* load) const {
    const Hit_s nearest = BarAt(p, load), piece = PieceAt(p, force, nearest);
    return piece.bar < 0 ? nearest : piece;
}

}  // namespace analysis::spreading
