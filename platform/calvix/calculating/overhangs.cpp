// Loads that reach beyond the last part that carries them.

#include "calvix/calculating/warnings.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/records/load.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"

namespace analysis {

namespace {

// Where an even load acts
std::optional<Vector_c> middleOf(const db_load_s& load) {
    const std::vector<Vector_c>& p = load.points;
    // A load that differs between its magnitudes has its middle elsewhere than its shape, so none
    // is given.
    if (geometry::Distance(load.magnitudes[0], load.magnitudes[1]) > 1e-9) return std::nullopt;
    // The distances shorten the line at both ends. From 0 to 10000 with 2000 left free at the
    // start, the middle is (10000 + 2000) / 2 = 6000.
    if (load.type == DB_LINE_LOAD && p.size() > 1)
        return (p[0] + p[1] + geometry::Normalised(p[1] - p[0]) * (load.distances[0] - load.distances[1])) / 2;
    if (load.type != DB_UNIFORM_LOAD || p.size() < 3) return std::nullopt;
    const Vector_c normal = geometry::NormalOf(p);
    Vector_c sum;
    double area = 0;
    for (size_t i = 1; i + 1 < p.size(); ++i) {
        // Twice the area of each triangle in a fan from the first corner. Its sign follows the
        // normal, so at inward corners the surplus is taken off again.
        const double triangle = geometry::Dot(geometry::Cross(p[i] - p[0], p[i + 1] - p[0]), normal);
        // A third of the three corners is the triangle's middle. That the weight is twice the area
        // doesn't matter, since the sum is divided by the same doubled area.
        sum += (p[0] + p[i] + p[i + 1]) * (triangle / 3);
        area += triangle;
    }
    return area > 0 ? std::optional(sum / area) : std::nullopt;
}

// Parts of the building under a load that run beside those that carry it, and aren't in the analysis model: in truth they take their share.
Ids_t neighboursUnder(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces, const Load_s& surface) {
    const Vector_c normal = geometry::NormalOf(surface.polygon);
    // The directions of the bars that carry this load, each kept once.
    std::vector<Vector_c> ways;
    const auto isAlong = [&ways](const Vector_c& way) {
        // 0.98 allows about 11 degrees between them. The sign is dropped, because a part drawn
        // from the other end runs the same way.
        return std::ranges::any_of(ways, [&way](const Vector_c& other) { return std::abs(geometry::Dot(way, other)) > 0.98; });
    };
    for (const Load_s& piece : pieces)
        if (piece.load == surface.load && piece.kind == LOAD_BAR) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(piece.object)];
            const Vector_c way = geometry::Normalised(bar.b - bar.a);
            if (std::abs(geometry::Dot(way, normal)) < 0.7 && !isAlong(way)) ways.push_back(way);  // columns carry flat slabs otherwise
        }
    constexpr double nearPlane = 500;
    geometry::Extrema_c box;
    // A flat polygon has no thickness, so each corner goes in twice, 500 mm to either side.
    // Otherwise parts just under the load could be missed.
    for (const Vector_c& corner : surface.polygon)
        for (const double away : {-nearPlane, nearPlane}) box.Add(corner + normal * away);
    Ids_t neighbours;
    for (const int id : state().model->ObjectsInBox(box)) {
        const model::store::Object_s* const row = db().Find(id);
        // Passes over everything but bars of the building that the analysis model lacks.
        if (!row || row->type != DB_PART || state().model->IsPlate(id) || model.HasPart(id)) continue;
        const std::vector<Vector_c> axis = state().model->GetReferenceLine(id);
        if (axis.size() < 2 || !isAlong(geometry::Normalised(axis.back() - axis.front()))) continue;
        // The box can reach further than the plane of a sloping load, so the distance from that
        // plane is tested once more, at the start of the axis.
        if (std::abs(geometry::Dot(axis.front() - surface.polygon[0], normal)) < nearPlane) neighbours.push_back(id);
    }
    return neighbours;
}

// How far a line load reaches beyond the parts under it, if these run along it
double beyondEnds(const db_load_s& load, const Frame_s& frame, const std::vector<Load_s>& pieces) {
    if (load.type != DB_LINE_LOAD || load.points.size() < 2) return 0;
    const Vector_c &start = load.points[0], along = geometry::Normalised(load.points[1] - start);
    // Begins the wrong way round, so that the first place found replaces both. If no piece is
    // found, first stays above last and the result is 0.
    double first = 1e300, last = -1e300;
    for (const Load_s& piece : pieces) {
        if (piece.load != load.id || piece.kind != LOAD_BAR) continue;
        const Bar_s& bar = frame.bars[static_cast<size_t>(piece.object)];
        // One part that runs across the load settles it: the load then rests on several crossing
        // parts, and their ends say nothing about its length.
        if (std::abs(geometry::Dot(geometry::Normalised(bar.b - bar.a), along)) < 0.98) return 0;
        for (const double place : {piece.from, piece.to}) {
            first = std::min(first, geometry::Dot(bar.At(place) - start, along));
            last = std::max(last, geometry::Dot(bar.At(place) - start, along));
        }
    }
    const double end = geometry::Distance(start, load.points[1]) - load.distances[1];
    // The greater overhang of both ends. A load from 0 to 6000 on parts from 400 to 5000 gives
    // 1000. It is negative where the parts reach further than the load at both ends.
    return first > last ? 0 : std::max(first - load.distances[0], end - last);
}

}  // namespace

// Adds up, for each load, what its pieces bring to the frame and where, so that its middle can be
// compared with that of the drawn load.
std::map<int, CarriedLoad_s> carriedOf(const Frame_s& frame, const std::vector<Load_s>& pieces) {
    std::map<int, CarriedLoad_s> carried;
    for (const Load_s& piece : pieces) {
        // The entry is made before pieces are passed over, so a load of which nothing is carried
        // still appears, with an empty sum.
        CarriedLoad_s& sum = carried[piece.load];
        if (piece.kind == LOAD_SURFACE || piece.kind == LOAD_TEMPERATURE || piece.OnlyTells()) continue;
        // What goes to the ground has no bar or node, so its place is the first point of its
        // polygon.
        if (piece.kind == LOAD_GROUND) {
            sum.Add(piece.polygon.front(), piece.force);
            continue;
        }
        if (piece.kind == LOAD_NODE) {
            sum.Add(frame.nodes[static_cast<size_t>(piece.object)].at, piece.force);
            continue;
        }
        const Bar_s& bar = frame.bars[static_cast<size_t>(piece.object)];
        const double run = piece.to - piece.from;
        if (run > 0) {  // each half of its course has its middle a third from its own end
            // A load that rises from 0 to 6 N/mm over 3000 mm gives nothing to the first half and
            // 6 * 1500 = 9000 N to the second, at 2000 mm.
            const double half = run * bar.Length() / 2;
            sum.Add(bar.At(piece.from + run / 3), piece.force * half);
            sum.Add(bar.At(piece.to - run / 3), piece.forceTo * half);
        } else {
            sum.Add(bar.At(piece.from), piece.force);
        }
    }
    return carried;
}

// What lies beyond the last part presses on that part's end, without the lever that it has in the model.
void tellOfOverhangs(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces) {
    constexpr double unseen = 200;
    const std::map<int, CarriedLoad_s> carried = carriedOf(frame, pieces);
    // Loads that the first loop has warned of. The last loop leaves them out, so that one overhang
    // isn't told twice.
    std::set<int> told;
    for (const Load_s& surface : pieces) {
        if (surface.kind != LOAD_SURFACE || surface.aside < unseen) continue;
        const Ids_t neighbours = neighboursUnder(model, frame, pieces, surface);
        constexpr double balcony = 2500;
        // Up to 2500 mm with no part beside it, the overhang may be a balcony and isn't told here.
        // The load isn't marked as told either, so the last loop can still find it.
        if (neighbours.empty() && surface.farthest > balcony) {
            warn(model, "the " + nameOf(surface.load) + " reaches " + lengthText(surface.farthest) +
                            " beyond the parts that carry it, which it would turn about. Look whether its corners lie where you want them");
            told.insert(surface.load);
        }
        if (neighbours.empty()) continue;
        warn(model, "the " + nameOf(surface.load) +
                        " rests whole on this analysis model, though parts beside it carry some of it that aren't in it:" +
                        listOf(neighbours) + ". On the mean it lies " + lengthText(surface.aside) +
                        " beyond the parts that carry it. Make it as wide as these carry, or calculate with those parts");
        told.insert(surface.load);
    }
    // Single forces and line loads that were moved onto a part lose their lever, which would have
    // twisted it.
    for (const Load_s& force : pieces)
        if ((force.kind == LOAD_BAR || force.kind == LOAD_NODE) && force.aside > unseen)
            warn(model, "the " + nameOf(force.load) + " lies " + lengthText(force.aside) +
                            " beside the part that carries it, and does not twist that. If it should, give it a moment, too");
    // Goes by the loads of the model, not by the pieces, and compares the middle of each with the
    // middle of what is carried.
    for (const int id : model.GetLoads()) {
        if (told.contains(id)) continue;
        const auto* load = db().Get<db_load_s>(id);
        const auto found = carried.find(id);
        const std::optional<Vector_c> middle = load ? middleOf(*load) : std::nullopt;
        // A sum near zero has no useful middle, so it is never asked for one.
        const bool isCarried = found != carried.end() && std::abs(found->second.size) > 1e-3;
        const Vector_c way = geometry::Normalised(resultantOf(id)),
                       between = middle && isCarried ? found->second.Middle() - *middle : Vector_c();
        // Only the distance across the load's direction counts. For a load straight down, a shift
        // of (300, 0, -1000) leaves 300.
        const double away = geometry::Length(between - way * geometry::Dot(between, way));  // over or under them it has no lever
        // Half a column's width and more is usual at the ends of a wall or beam, so shorter
        // overhangs stay untold. This is looked at only if the middles agree, as when both ends
        // reach out alike.
        constexpr double overColumns = 500;
        if (away > unseen)
            warn(model,
                 "the " + nameOf(id) + " reaches beyond the parts that carry it: they carry it " + lengthText(away) + " beside its middle");
        else if (const double beyond = load ? beyondEnds(*load, frame, pieces) : 0; beyond > overColumns)
            warn(model, "the " + nameOf(id) + " reaches " + lengthText(beyond) +
                            " beyond the parts that carry it: they carry that piece at their ends");
    }
}

}  // namespace analysis
