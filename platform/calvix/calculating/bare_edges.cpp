// Roofs and floors that go on beside their load.

#include "calvix/calculating/warnings.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <vector>

#include "calvix/state.h"
#include "corpa/records/part.h"
#include "geometry/polygons.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"

namespace analysis {

namespace {

// The part at the edge of a roof or floor, up to which the load doesn't reach any more: beside the edge of the load runs none.
int bareEdgeOf(const Load_s& surface, const Frame_s& frame, const std::vector<Load_s>& pieces, double& bare) {
    // Walks round the edges and returns the part at the first bare one, or 0. The distance in
    // `bare` counts only together with a part, for an edge that is turned down at the last check
    // has left its own there.
    constexpr double atEdge = 200, mostBare = 1000, nextBay = 6000;
    const auto inPlan = [](const Vector_c& p) { return Vector_c{p.x, p.y, 0}; };
    const std::vector<Vector_c>& corners = surface.polygon;
    // The sign tells which way round the corners run, seen from above. If they run anticlockwise,
    // an edge along +x has its outside at -y; without the sign, `outwards` would point into a
    // surface that runs clockwise.
    const double sense = geometry::AreaVector(corners).z;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c a = inPlan(corners[i]), b = inPlan(corners[(i + 1) % corners.size()]), along = geometry::Normalised(b - a);
        const Vector_c outwards = Vector_c{along.y, -along.x, 0} * (sense > 0 ? 1 : -1);
        // Nearly parallel, within some 11 degrees, at about the height of the corner, and really
        // alongside: on an edge of 6000, a bar from -3000 to 150 only passes its corner, and one
        // from -3000 to 1000 lies beside it.
        const auto isBeside = [&](const Bar_s& bar) {
            const Vector_c way = geometry::Normalised(inPlan(bar.b - bar.a));
            const double from = geometry::Dot(inPlan(bar.a) - a, along), to = geometry::Dot(inPlan(bar.b) - a, along);
            return std::abs(geometry::Dot(way, along)) > 0.98 && std::max(from, to) > atEdge &&
                   std::min(from, to) < geometry::Distance(a, b) - atEdge && std::abs(bar.a.z - corners[i].z) < mostBare;
        };
        const auto beyond = [&](const Bar_s& bar) { return geometry::Dot(inPlan(bar.At(0.5)) - a, outwards); };
        // Of the bars that carry this load, the innermost counts, from 200 inside the edge
        // outwards. With bars at 30 and 900 the edge is held by the first and isn't bare; with
        // bars at -2500 and 450 the first is passed over, and the edge is bare by 450.
        const Bar_s* last = nullptr;
        for (const Load_s& piece : pieces)
            if (piece.load == surface.load && piece.kind == LOAD_BAR)
                if (const Bar_s& bar = frame.bars[static_cast<size_t>(piece.object)]; isBeside(bar) && beyond(bar) > -atEdge)
                    if (!last || beyond(bar) < beyond(*last)) last = &bar;
        if (!last || beyond(*last) < atEdge || beyond(*last) > mostBare) continue;
        bare = beyond(*last);
        // Here every bar of the frame counts, laden or not. After a last bar at 450, one between
        // 650 and 6450 shows that the roof or floor doesn't end there.
        const auto goesOn = [&](const Bar_s& bar) { return isBeside(bar) && beyond(bar) > bare + atEdge && beyond(bar) < bare + nextBay; };
        // Another load of the same group may fill the strip. It is tried at one point, halfway
        // along the edge and halfway out to the bar.
        const auto liesThere = [&](const Load_s& other) {
            return other.kind == LOAD_SURFACE && other.group == surface.group && other.load != surface.load &&
                   geometry::IsInPlan((a + b) / 2 + outwards * (bare / 2), other.polygon);
        };
        if (std::ranges::none_of(frame.bars, goesOn) && std::ranges::none_of(pieces, liesThere)) return last->part;
    }
    return 0;
}

// The roof or floor goes on beside the load, by a bay that was added since, say: parts like those that carry it, and without any load
Ids_t partsWithoutLoad(const Load_s& surface, const Frame_s& frame, const std::vector<Load_s>& pieces, const std::set<int>& laden) {
    constexpr double nearPlane = 400, nextBay = 6000;
    const std::vector<Vector_c>& corners = surface.polygon;
    const Vector_c normal = geometry::NormalOf(corners);
    const auto isBeside = [&](const Bar_s& bar) {
        const Vector_c middle = bar.At(0.5);
        // Measured square to the surface, so that sloping roofs work like flat floors. Both ends
        // have to be near, which leaves out columns that only touch the plane with one end.
        const auto isInPlane = [&](const Vector_c& p) { return std::abs(geometry::Dot(p - corners[0], normal)) < nearPlane; };
        if (!isInPlane(bar.a) || !isInPlane(bar.b) || geometry::IsInPlan(middle, corners)) return false;
        // Starts at the limit: a bar that is 6000 or more from each edge keeps this value and
        // fails the comparison below. One within 400 of an edge belongs to the edge and not to a
        // next bay.
        double away = nextBay;
        for (size_t i = 0; i < corners.size(); ++i)
            away = std::min(away, geometry::DistanceToSegment(middle, corners[i], corners[(i + 1) % corners.size()]));
        return away > nearPlane && away < nextBay;
    };
    // Same name, same profile and nearly the same direction, whichever end comes first. A bar
    // whose part isn't in the database is like none.
    const auto isLike = [](const Bar_s& one, const Bar_s& other) {
        const auto *const part = db().Get<db_part_s>(one.part), *const second = db().Get<db_part_s>(other.part);
        return part && second && part->name == second->name && part->profile == second->profile &&
               std::abs(geometry::Dot(geometry::Normalised(one.b - one.a), geometry::Normalised(other.b - other.a))) > 0.98;
    };
    // A part can have several bars; the set names it once, and in ascending order.
    std::set<int> found;
    for (const Bar_s& bar : frame.bars)
        if (!laden.contains(bar.part) && isBeside(bar) && std::ranges::any_of(pieces, [&](const Load_s& piece) {
                return piece.load == surface.load && piece.kind == LOAD_BAR && isLike(bar, frame.bars[static_cast<size_t>(piece.object)]);
            }))
            found.insert(bar.part);
    return {found.begin(), found.end()};
}

}  // namespace

void tellOfBareEdges(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces) {
    for (const Load_s& surface : pieces) {
        // Below 0.7 the surface is steeper than some 45 degrees, as the load on a wall is, and has
        // no edge in plan to speak of.
        if (surface.kind != LOAD_SURFACE || std::abs(geometry::NormalOf(surface.polygon).z) < 0.7) continue;
        double bare = 0;
        if (const int part = bareEdgeOf(surface, frame, pieces, bare))
            warn(model, "the " + nameOf(surface.load) + " ends " + lengthText(bare) + " before the last part that carries it:" +
                            listOf({part}) + ". If it lies on the whole roof or floor, move its corners there");
    }
}

void tellOfPartsWithoutLoad(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces) {
    std::set<int> laden;  // and those that were told
    // For a piece on a bar, `object` is the place in frame.bars and not a number of the database.
    // Pieces whose load is 0 don't make their part laden.
    for (const Load_s& piece : pieces)
        if (piece.load && piece.kind == LOAD_BAR) laden.insert(frame.bars[static_cast<size_t>(piece.object)].part);
    for (const Load_s& surface : pieces) {
        // The corners are counted first, for fewer than three have no plane whose normal could be
        // asked.
        if (surface.kind != LOAD_SURFACE || surface.polygon.size() < 3 || std::abs(geometry::NormalOf(surface.polygon).z) < 0.7) continue;
        const Ids_t parts = partsWithoutLoad(surface, frame, pieces, laden);
        // A part that lies beside two loads is thus told with the first of them only; the order of
        // the pieces decides which.
        laden.insert(parts.begin(), parts.end());
        if (!parts.empty())
            warn(model, "these parts lie beside the " + nameOf(surface.load) + " like those that carry it, and carry no load at all:" +
                            listOf(parts) + ". If the roof or floor goes on there, move the corners of its loads");
    }
}

}  // namespace analysis
