/*
 * Judges in which concrete bars lie once they or their parts were copied or moved, and corrects
 * the bars that need it. Most answers rest on length: a bar becomes a polyline, each segment is
 * intersected with a part's solid, and the lengths inside are added up and held against small
 * tolerances. Boxes pick the candidates before solids are made. The functions that measure this
 * way set the global system first, and the helpers rely on it. Settling a bar attaches it before
 * its cover is tried anew. For handles, one function picks the point to move and another brings
 * the shape to the range's beginning afterwards.
 */
#include "corpa/objects/moved_bars.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/objects/place.h"
#include "geometry/current_system.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"
#include "voluma/queries.h"
#include "voluma/query_interface.h"

namespace model::objects {

using geometry::Dot, geometry::Normalised;

namespace {

struct Length_s {
    double whole = 0, inConcrete = 0;
};

// The record comes by value, so dropping the hooks does not reach the caller. Both sums run over
// the same segments, so a bar wholly inside has inConcrete equal to whole. Without a longitudinal
// bar both stay 0.
Length_s lengthOf(db_rebar_s bars, const solids::Solid_t& concrete) {  // of the first one, without its hooks
    bars.startHook = bars.endHook = {};
    const Bars_s made = MakeBars(bars);
    Length_s length;
    if (made.longitudinal.empty()) return length;
    const std::vector<Vector_c>& points = made.longitudinal[0].points;
    for (size_t i = 1; i < points.size(); ++i) {
        std::vector<Vector_c> crossings;
        double inside = 0;
        solids::IntersectLine(concrete, points[i - 1], points[i], crossings, &inside);
        length.whole += geometry::Distance(points[i - 1], points[i]);
        length.inConcrete += inside;
    }
    return length;
}

// Tries a new cover on the opened record and stores it only when the bar gains more than 1 of
// length inside the concrete of its father. Otherwise the stored record stays as it was.
void coverWhereItHasCome(int id) {
    const std::unique_ptr<coRebar_c> bars(GetCoCreatorInterface()->OpenRebar(id));
    const solids::Solid_t concrete = bars ? solids::GetQueryInterface()->sol_create(bars->GetFather()) : solids::Solid_t();
    if (!concrete) return;
    constexpr double tolerance = 1;
    const Length_s before = lengthOf(bars->Record(), concrete);
    // Of a bar 3000 long, 2999.5 inside is enough to leave it alone; with 2990 inside the cover is
    // tried again.
    if (before.inConcrete > before.whole - tolerance) return;
    bars->Record().up = {};
    bars->CoverFromPicks();
    if (lengthOf(bars->Record(), concrete).inConcrete > before.inConcrete + tolerance) db().Update(bars->Record());
}

double lengthIn(const std::vector<BarLine_s>& bars, const solids::Solid_t& concrete) {
    double length = 0;
    for (const BarLine_s& bar : bars)
        for (size_t i = 1; i < bar.points.size(); ++i) {
            std::vector<Vector_c> crossings;
            double inside = 0;
            solids::IntersectLine(concrete, bar.points[i - 1], bar.points[i], crossings, &inside);
            length += inside;
        }
    return length;
}

// Compares boxes only. With the underside of the part at 3000, concrete whose top is at 3049 is
// below it, at 3050 no longer. Concrete that has no solid counts as not below, but the part must
// have one.
bool isBelow(const solids::Solid_t& concrete, const solids::Solid_t& part) {
    constexpr double joint = 50;
    return concrete && concrete->box.max.z < part->box.min.z + joint;
}

// As the links of starters in a footing do, whose own bars reach farther to the sides.
bool lieRightUnder(int part, std::vector<BarLine_s> bars) {
    const solids::SolidMode withoutCuts(solids::ModeUsual & ~solids::ModeCutParts);
    const solids::Solid_t above = solids::GetQueryInterface()->sol_create(part);
    geometry::Extrema_c box;
    for (const BarLine_s& bar : bars)
        for (const Vector_c& p : bar.points) box.Add(p);
    double length = 0;
    for (BarLine_s& bar : bars)
        for (size_t i = 0; i < bar.points.size(); ++i) {
            // The bars shift as one, until their lowest point is 1 above the underside of the
            // part: with that at 3000 and the lowest point at 2940, by 61. Point i - 1 has already
            // been shifted when the length is measured.
            bar.points[i].z += above->box.min.z + 1 - box.min.z;
            if (i) length += geometry::Distance(bar.points[i - 1], bar.points[i]);
        }
    return lengthIn(bars, above) > 0.9 * length;
}

// The upright bars of a wall or column, which are no starters though they go on into the next storey
bool areOfStorey(const std::vector<BarLine_s>& bars, const solids::Solid_t& concrete) {
    constexpr double deepestFooting = 2000;
    // In a wall from 0 to 3000 the middle is 1500: a bar that begins at 50 is of the storey, one
    // that begins at 2200 is a starter. In lower concrete all count as starters. Only the first
    // bar is looked at, so there must be one.
    if (!concrete || concrete->box.max.z - concrete->box.min.z < deepestFooting) return false;
    const double middle = (concrete->box.min.z + concrete->box.max.z) / 2;
    return std::ranges::any_of(bars.front().points, [middle](const Vector_c& p) { return p.z < middle; });
}

// As the upper bars of a beam lie in the slab on it. Not those of a slab in a beam, nor those of the quarters of a round wall.
bool mayLieIn(int other, int part) {
    // Kinds are compared by their tens: 21 and 29 would be the same sort, 21 and 31 would not.
    const db_part_s *a = read<db_part_s>(part), *b = read<db_part_s>(other);
    return a && b && a->kind / 10 != b->kind / 10 && !isPlate(*a);
}

}  // namespace

int OtherConcreteAround(int id) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::unique_ptr<coRebar_c> bars(GetCoCreatorInterface()->OpenRebar(id));
    if (!bars) return 0;
    const solids::Solid_t own = bars->GetFather() ? solids::GetQueryInterface()->sol_create(bars->GetFather()) : solids::Solid_t();
    const std::vector<BarLine_s> lines = bars->GetBarPolylines();
    geometry::Extrema_c box;
    for (const BarLine_s& bar : lines)
        for (const Vector_c& p : bar.points) box.Add(p);
    constexpr double touching = 1;
    // The box comes by value, because Grow changes it. Without a solid of their own part this is
    // false, which also guards the tests that follow it.
    const auto isBesideOwn = [&](geometry::Extrema_c other) {
        other.Grow(touching);
        return own && own->box.Overlaps(other);
    };
    // Overlapping boxes are the quick test; only then is the length in their own part measured.
    // More than 1 in total, over all bars, keeps them where they are.
    if (box.IsEmpty() || (isBesideOwn(box) && lengthIn(lines, own) > touching)) return 0;
    const auto lieAlongOwn = [&] {  // those of a slab reach farther to both sides of a beam
        constexpr double widestFlange = 2000;
        const Vector_c size = own->box.max - own->box.min;
        // The shorter horizontal side of the box is the width. Across it the bars may reach less
        // than 2000 beyond either side; along the part there is no such limit.
        const Axis_t across = size.x < size.y ? &Vector_c::x : &Vector_c::y;
        for (const Axis_t axis : {&Vector_c::x, &Vector_c::y})  // only beside it
            if (box.min.*axis > own->box.max.*axis - touching || box.max.*axis < own->box.min.*axis + touching) return false;
        return box.min.*across > own->box.min.*across - widestFlange && box.max.*across < own->box.max.*across + widestFlange;
    };
    int found = 0;
    double longest = touching;
    for (const int part : Model_i::Get()->ObjectsInBox(box)) {
        if (part == bars->GetFather() || typeOf(part) != DB_PART || !Model_i::Get()->IsConcrete(part)) continue;
        const solids::Solid_t other = solids::GetQueryInterface()->sol_create(part);
        const double inside = other ? lengthIn(lines, other) : 0;
        if (inside <= touching) continue;
        // One such neighbour ends the search with 0, even if another part was found before, so
        // this stands ahead of the comparison of lengths. isBesideOwn must come before the later
        // conditions, which use the solid of their own part without asking whether it exists.
        if (mayLieIn(part, bars->GetFather()) && isBesideOwn(other->box) && lieAlongOwn() && solids::Distance(own, other) <= touching &&
            (!isBelow(other, own) || lieRightUnder(bars->GetFather(), lines)))
            return 0;
        if (inside <= longest) continue;
        longest = inside;
        found = part;
    }
    return found;
}

// Out of the concrete on which it stands: starters, and the bars of the storey below that go on into it
static Ids_t barsFromBelow(int part) {
    geometry::Extrema_c foot;
    if (!Model_i::Get()->IsConcrete(part) || !Model_i::Get()->GetExtrema(part, GlobalBox, foot)) return {};
    // Flattened to the underside and grown by 1, the box finds just what passes through the foot,
    // not everything in the height of the part.
    foot.max.z = foot.min.z;
    foot.Grow(1);
    Ids_t found = Model_i::Get()->ObjectsInBox(foot);
    std::erase_if(found, [part](int id) {
        const auto* bars = read<db_rebar_s>(id);
        return !bars || !bars->part || bars->part == part;
    });
    // The solid is made only when bars of other parts were found at the foot.
    const solids::Solid_t concrete = found.empty() ? solids::Solid_t() : solids::GetQueryInterface()->sol_create(part);
    if (!concrete) return {};
    std::erase_if(found, [&](int id) {
        const std::unique_ptr<coRebar_c> bars(GetCoCreatorInterface()->OpenRebar(id));
        const std::vector<BarLine_s> lines = bars ? bars->GetBarPolylines() : std::vector<BarLine_s>();
        constexpr double least = 100;
        if (lines.empty() || lengthIn({lines.front()}, concrete) < least || lengthIn({lines.back()}, concrete) < least) return true;
        return !isBelow(solids::GetQueryInterface()->sol_create(read<db_rebar_s>(id)->part), concrete);
    });
    return found;
}

Ids_t StartersIn(int part) {
    const geometry::SystemScope global{geoTransformation_t()};
    Ids_t found = barsFromBelow(part);
    // Those left by barsFromBelow could be opened and have lines, which areOfStorey needs for its
    // look at the first.
    std::erase_if(found, [](int id) {
        const std::unique_ptr<coRebar_c> bars(GetCoCreatorInterface()->OpenRebar(id));
        return areOfStorey(bars->GetBarPolylines(), solids::GetQueryInterface()->sol_create(read<db_rebar_s>(id)->part));
    });
    return found;
}

bool HasLostLapBelow(int copy, int original) {
    constexpr double reach = 20;
    const geometry::SystemScope global{geoTransformation_t()};
    geometry::Extrema_c foot;
    if (db().Referrers(copy, DB_REBAR).empty() || !Model_i::Get()->GetExtrema(copy, GlobalBox, foot)) return false;
    // The original must have bars from below and the copy none. Both are judged by the same rule,
    // so an original without laps has none to lose.
    if (barsFromBelow(original).empty() || !barsFromBelow(copy).empty()) return false;
    foot.max.z = foot.min.z;
    foot.Grow(reach);
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(copy);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(foot), [&](int id) {  // else what carries it is still to be drawn
        return id != copy && typeOf(id) == DB_PART && Model_i::Get()->IsConcrete(id) &&
               isBelow(solids::GetQueryInterface()->sol_create(id), solid);
    });
}

int ConcreteOfStarters(int id, int part) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::unique_ptr<coRebar_c> bars(GetCoCreatorInterface()->OpenRebar(id));
    const solids::Solid_t above = solids::GetQueryInterface()->sol_create(part);
    if (!bars || !above) return 0;
    const std::vector<BarLine_s> lines = bars->GetBarPolylines();
    geometry::Extrema_c box;
    for (const BarLine_s& bar : lines)
        for (const Vector_c& p : bar.points) box.Add(p);
    // For the part the bars belong to now, more than 1 inside is enough, and once found nothing
    // replaces it. If a beam holds 300 of them and their slab 200, the slab is the answer in
    // either order.
    const int ofOriginal = read<db_rebar_s>(id)->part;  // a slab goes on where a beam under it holds more of them
    int found = 0;
    // Becomes the length that lies in no concrete: the whole length, less what is in the part
    // above, less what each other part holds.
    double longest = 1, outside = -lengthIn(lines, above);
    for (const BarLine_s& bar : lines)
        for (size_t i = 1; i < bar.points.size(); ++i) outside += geometry::Distance(bar.points[i - 1], bar.points[i]);
    for (const int other : Model_i::Get()->ObjectsInBox(box)) {
        if (other == part || typeOf(other) != DB_PART || !Model_i::Get()->IsConcrete(other)) continue;
        const solids::Solid_t concrete = solids::GetQueryInterface()->sol_create(other);
        const double inside = concrete ? lengthIn(lines, concrete) : 0;
        // Subtracted before the choice, since concrete that is not chosen still surrounds the
        // bars.
        outside -= inside;
        if (inside <= (other == ofOriginal ? 1 : longest) || found == ofOriginal || !isBelow(concrete, above)) continue;
        longest = inside;
        found = other;
    }
    constexpr double joint = 50;
    // Each bar may have just under 50 outside on average. Four bars of 1000, with 1600 in the part
    // above and 2320 in the footing, leave 80 outside, less than 200, so the footing is taken.
    return outside < joint * double(lines.size()) ? found : 0;
}

// Works with the outline of their own part and with boxes, without making solids. Bars whose
// points are all inside that outline stand in nothing else; for others a concrete part nearby that
// does not move is enough.
bool StandInOthers(int id, const std::function<bool(int)>& isMoving) {
    const auto* const bars = read<db_rebar_s>(id);
    const auto* const own = bars ? read<db_part_s>(bars->part) : nullptr;
    if (!own || !isConcretePart(*own) || !isMoving(bars->part) || bars->polygons.empty()) return false;
    const Shapes_t shape = ShapeOf(*own, pointAt(own->start), pointAt(own->end));
    geometry::Extrema_c beyond;
    const std::vector<Vector_c>& line = bars->polygons[0].points;
    if (shape.empty() || std::ranges::all_of(line, [&](const Vector_c& p) { return IsInside(shape, p); })) return false;
    for (const Vector_c& p : line) beyond.Add(p);
    constexpr double thinner = 300;  // the other concrete may be for a moment, so that they lie beside it
    beyond.Grow(thinner);
    const Ids_t near = Model_i::Get()->ObjectsInBox(beyond);
    return std::ranges::any_of(near, [&](int part) {
        const auto* const other = typeOf(part) == DB_PART && !isMoving(part) ? read<db_part_s>(part) : nullptr;
        return other && isConcretePart(*other);
    });
}

void SettleWhereItHasCome(int id) {
    const geometry::SystemScope global{geoTransformation_t()};
    // Attaching comes first, because the cover is measured against the father, which may be
    // another part from here on.
    if (const int part = OtherConcreteAround(id)) Model_i::Get()->AttachRebar(part, id);
    coverWhereItHasCome(id);
}

// Moves the shape along the range until it meets the plane through the beginning of the range.
// Meshes, several shapes and ranges of more than two points are left alone.
void BeginWithRange(db_rebar_s& bars) {
    const bool isSpread = ShapeCount(bars) == 1 && bars.polygons.size() == 2 && bars.polygons[1].points.size() == 2;
    if (!isSpread || bars.kind == REBAR_MESH_RECTANGLE || bars.kind == REBAR_MESH_POLYGON) return;
    const Vector_c start = bars.polygons[1].points[0], way = Normalised(bars.polygons[1].points[1] - start);
    std::vector<Vector_c>& shape = bars.polygons[0].points;
    Vector_c leg;  // the longest one
    for (size_t i = 1; i < shape.size(); ++i)
        if (const Vector_c next = shape[i] - shape[i - 1]; geometry::Length(next) > geometry::Length(leg)) leg = next;
    leg = Normalised(leg);
    constexpr double least = 0.1;  // else the range lies in the plane of the shape, or runs along its bar
    Vector_c across = geometry::NormalOf(shape);
    // Takes the part of the range's direction that is square to the longest leg. If the range runs
    // nearly along that leg, too little is left to divide by, and the shape stays.
    if (std::abs(Dot(across, way)) < least) across = way - leg * Dot(leg, way);
    if (std::abs(Dot(across, way)) < least) return;
    double low = std::numeric_limits<double>::max(), high = -low;
    for (const Vector_c& p : shape) {
        low = std::min(low, Dot(start - p, across));
        high = std::max(high, Dot(start - p, across));
    }
    // Zero when the beginning lies between the nearest and farthest point of the shape. With
    // distances from 200 to 500 it is 200, from -500 to -200 it is -200: the nearest point just
    // arrives.
    const double off = std::max(low, 0.0) + std::min(high, 0.0);
    // The distance counts square to the shape but the way goes along the range, hence the
    // division: 200 with a slant of 0.5 becomes 400.
    for (Vector_c& p : shape) p += way * (off / Dot(across, way));
}

// Handles count from 1: first the points of the shape, then the beginning of the range. Moving
// corner 2 of a shape with four points along the range therefore answers 5. Other handles come
// back unchanged.
int MeantHandle(int id, int handle, const Vector_c& local) {
    const auto* bars = read<db_rebar_s>(id);
    if (!bars || ShapeCount(*bars) != 1 || bars->polygons.size() != 2 || bars->polygons[1].points.size() != 2) return handle;
    const std::vector<Vector_c>&shape = bars->polygons[0].points, &range = bars->polygons[1].points;
    if (handle < 1 || handle > std::ssize(shape)) return handle;
    const Vector_c by = geometry::DirectionToGlobal(local);
    // Within about 8 degrees of the range, in either direction. A movement of zero length is not
    // along it, so the handle stays.
    const bool isAlong = std::abs(Dot(by, Normalised(range[1] - range[0]))) > 0.99 * geometry::Length(by), isBent = shape.size() > 2,
               beginsThere = geometry::Distance(shape[size_t(handle) - 1], range[0]) < PointTolerance;
    return isAlong && (isBent || beginsThere) ? int(shape.size()) + 1 : handle;
}

void BeginAtHandle(int id, int handle) {
    const auto* bars = read<db_rebar_s>(id);
    if (!bars || ShapeCount(*bars) != 1 || handle != std::ssize(bars->polygons[0].points) + 1) return;
    db_rebar_s moved = *bars;
    BeginWithRange(moved);
    // Stored only when a point has really moved, so a shape already in place causes no update.
    if (moved.polygons[0].points != bars->polygons[0].points) db().Update(moved);
}

}  // namespace model::objects
