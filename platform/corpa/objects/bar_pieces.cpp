/*
 * Divides a reinforcement record where a plane meets it, joins two records into one, and splits a
 * group into single bars. DivideBars() chooses ways by the kind of bars and tries them with one
 * normal after the other; JoinBars() tries to make one row of both records, then to link their
 * ends. An empty optional means that a way doesn't fit, and the next one, if there is any, gets
 * its turn. Mostly the bars that barsOf() makes are the measure: places are taken from them, and
 * joined bars are compared with them. The functions work on copies of records and return new ones.
 */
#include "corpa/objects/bar_pieces.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <tuple>
#include <utility>

#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/co_rebar.h"

namespace model::objects {

namespace {

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;
using reinforcement::Bar_s;
using Bars_t = std::vector<Bar_s>;

// Are its polygons lines along which the bars run? Not in spirals, strands, and round bars that are given by three points of their arc.
bool runsAlongShapes(const db_rebar_s& rebar) {
    const bool isRound = rebar.kind == REBAR_CURVE || rebar.kind == REBAR_CIRCLE;
    if (IsMesh(rebar) || rebar.kind == REBAR_STRAND || rebar.form == 5 || rebar.polygons.empty()) return false;
    return !(isRound && rebar.polygons[0].points.size() == 3 && rebar.polygons.size() > 1 && rebar.polygons[1].points.size() == 2);
}

// The record comes by value, so setting `excludeType` changes only this copy. With `all`, also a
// first or last bar that the group leaves out is made, and indices count from the first place of
// the row.
Bars_t barsOf(db_rebar_s rebar, bool all = false) {
    if (all) rebar.excludeType = 1;
    return MakeBars(rebar).longitudinal;
}

// ---- Lists with a value for each leg or corner; the last one repeats

std::vector<double> spelledOut(std::vector<double> list, size_t count) {
    // {30, 40} for 4 legs becomes {30, 40, 40, 40}; for one leg it is cut to {30}. An empty list
    // stays empty, as it means that no values are given.
    if (!list.empty()) list.resize(count, list.back());
    return list;
}

void shorten(std::vector<double>& list) {
    while (list.size() > 1 && list.back() == list.end()[-2]) list.pop_back();
}

void dropFirst(std::vector<double>& list, size_t count) {
    // The last value stays, because it stands for the legs behind it, too: dropping 3 from {30,
    // 40} leaves {40}.
    if (!list.empty()) list.erase(list.begin(), list.begin() + std::ptrdiff_t(std::min(count, list.size() - 1)));
}

bool isPlainGroup(const db_rebar_s& rebar) {  // one shape, carried along a line
    return rebar.kind == REBAR_GROUP && ShapeCount(rebar) == 1 && rebar.polygons.size() == 2 && rebar.polygons[1].points.size() > 1;
}

Vector_c rowOf(const db_rebar_s& group) { return Normalised(group.polygons[1].points.back() - group.polygons[1].points.front()); }

// The bar that would lie at the shape of a plain group itself.
Bar_s barAtShape(db_rebar_s group) {
    // The axis of the first bar lies half a diameter behind `fromPlaneOffset`, so this offset
    // brings it to the shape itself. Callers measure from there where the real bars lie. If no bar
    // is made, the result has no points.
    group.fromPlaneOffset = -BarDiameter(group.grade, group.size) / 2;
    group.spacingType = group.excludeType = 1;
    group.spacings.clear();
    const Bars_t bars = barsOf(group);
    return bars.empty() ? Bar_s() : bars[0];
}

// ---- Dividing

// Both pieces of a polyline that a plane divides; empty second piece: it is not divided.
void divide(const std::vector<Vector_c>& points, const Vector_c& on, const Vector_c& normal, std::vector<Vector_c>& first,
            std::vector<Vector_c>& second) {
    // Points go to the first piece until a leg crosses the plane, then to the second, so a line
    // that crosses twice is divided only once. With `here` = 300 and `there` = -100 the cut lies
    // at 300 / 400 = 0.75 of the leg, and both pieces get that point. A leg with an end on the
    // plane isn't cut, or a piece would get a leg of no length.
    for (size_t i = 0; i < points.size(); ++i) {
        (second.empty() ? first : second).push_back(points[i]);
        if (!second.empty() || i + 1 == points.size()) continue;
        const double here = Dot(points[i] - on, normal), there = Dot(points[i + 1] - on, normal);
        if (std::abs(here) < PointTolerance || std::abs(there) < PointTolerance || (here > 0) == (there > 0)) continue;
        const Vector_c at = points[i] + (points[i + 1] - points[i]) * (here / (here - there));
        first.push_back(at);
        second.push_back(at);
    }
}

constexpr int fromTheEnd = 1;  // how an offset counts

std::optional<BarPieces_s> divideAcross(const db_rebar_s& rebar, const Vector_c& on, const Vector_c& normal) {
    BarPieces_s pieces{rebar, rebar};
    size_t corners = 0;
    for (int i = 0; i < ShapeCount(rebar); ++i) {
        std::vector<Vector_c> one, other;
        divide(rebar.polygons[i].points, on, normal, one, other);
        if (other.empty() || (i && one.size() != corners)) return {};  // some bar would stay whole, or be divided in another leg
        corners = one.size();
        pieces.first.polygons[i].points = one;
        pieces.second.polygons[i].points = other;
    }
    // The first piece keeps the numbers of its legs, while the second begins within an old leg. If
    // a line of four points is cut in its second leg, `one` has three points and one value is
    // dropped: the covers of legs two and three remain, and the radius of the last bend.
    dropFirst(pieces.second.onPlaneOffsets, corners - 2);
    dropFirst(pieces.second.bendingRadii, corners - 2);
    pieces.first.endHook = pieces.second.startHook = {};  // the pieces meet
    pieces.first.endOffsetType = pieces.second.startOffsetType = fromTheEnd;
    pieces.first.endOffset = pieces.second.startOffset = 0;
    pieces.first.endFace = pieces.second.startFace = {};
    return pieces;
}

// The same bars as a row whose first and last one have shapes of their own: where its line begins and ends, or `atBars` themselves.
std::optional<db_rebar_s> asTapered(const db_rebar_s& row, bool atBars) {
    // Bars that `excludeType` leaves out are made here as well. The result keeps that setting, so
    // its list of spacings needs their places, too.
    const Bars_t bars = barsOf(row, true);
    const Bar_s atShape = barAtShape(row);
    Vector_c start, end;
    Distribution(row, start, end);
    const Vector_c way = end - start, square = SquareToBars(row.polygons[0].points, way);
    if (bars.empty() || atShape.points.empty() || Length(square) < 0.5) return {};
    const double radius = BarDiameter(row.grade, row.size) / 2;
    const auto placeOf = [&](const Bar_s& bar) { return Dot(bar.points[0] - atShape.points[0], square); };
    db_rebar_s made = row;
    if (bars.size() == 1) {  // its line may begin elsewhere
        for (db_polygon_s& polygon : made.polygons)
            for (Vector_c& p : polygon.points) p += bars[0].points[0] - atShape.points[0];
        made.fromPlaneOffset = -radius;
        made.secondFromPlaneOffset = Length(way) - radius;
        return made;
    }
    made.form = 1;
    made.polygons[1] = row.polygons[0];
    for (Vector_c& p : made.polygons[1].points) p += way;
    // Offsets count along `square`, up to the surface of the bar. If `way` measures 3000 along it
    // and the bars lie from 50 to 2950 with a radius of 10, both offsets are 40. With `atBars` the
    // shapes lie on the bars themselves, and both are -10.
    made.fromPlaneOffset = placeOf(bars.front()) - radius;
    made.secondFromPlaneOffset = Dot(way, square) - placeOf(bars.back()) - radius;
    if (atBars) {
        for (Vector_c& p : made.polygons[0].points) p += bars.front().points[0] - atShape.points[0];
        for (Vector_c& p : made.polygons[1].points) p += bars.back().points[0] - atShape.points[0] - way;
        made.fromPlaneOffset = made.secondFromPlaneOffset = -radius;
    }
    made.spacingType = 1;  // by list
    made.spacings.clear();
    for (size_t i = 1; i < bars.size(); ++i) made.spacings.push_back(placeOf(bars[i]) - placeOf(bars[i - 1]));
    return made;
}

// Where a joint meets each of equal bars at another place, their pieces get different lengths.
std::optional<BarPieces_s> divideAslant(const db_rebar_s& rebar, const Vector_c& on, const Vector_c& normal) {
    if (!isPlainGroup(rebar) || rebar.form != 0) return {};
    constexpr double nearlyAlike = 20;  // who draws the line by hand means equal pieces
    const std::vector<Vector_c>&shape = rebar.polygons[0].points, &range = rebar.polygons[1].points;
    // Over the row, the cut shifts along a leg by the row's advance along the normal, divided by
    // the slope of the leg. An advance of 10 changes the length of a leg with slope 1 by 10, and
    // the pieces count as equal; with slope 0.5 it changes by 20, and they are tapered.
    double steepest = 0;
    for (size_t i = 1; i < shape.size(); ++i) steepest = std::max(steepest, std::abs(Dot(Normalised(shape[i] - shape[i - 1]), normal)));
    if (std::abs(Dot(range.back() - range.front(), normal)) < nearlyAlike * steepest) return {};
    // First the two shapes lie where the line of the row starts and ends. If the joint doesn't cut
    // both of them there, they are put at the first and the last bar.
    for (const bool atBars : {false, true})  // the line of a row may go on where the joint has ended
        if (const std::optional<db_rebar_s> tapered = asTapered(rebar, atBars))
            if (const std::optional<BarPieces_s> pieces = divideAcross(*tapered, on, normal)) return pieces;
    return {};
}

std::optional<BarPieces_s> divideThrough(const db_rebar_s& rebar, const Vector_c& on, const Vector_c& normal) {
    const auto isMet = [&](const Bar_s& bar) {
        const auto behind = std::ranges::count_if(bar.points, [&](const Vector_c& p) { return Dot(p - on, normal) > 0; });
        return behind > 0 && behind < std::ssize(bar.points);
    };
    // The shape may cross the joint while no bar made from it does. Then this way gives up, and
    // divideBetween() gets its turn.
    if (isPlainGroup(rebar) && std::ranges::none_of(barsOf(rebar), isMet)) return {};  // though their row begins elsewhere
    const std::optional<BarPieces_s> aslant = divideAslant(rebar, on, normal);
    return aslant ? aslant : divideAcross(rebar, on, normal);
}

// The bars on either side become groups of their own and stay where they are.
std::optional<BarPieces_s> divideBetween(const db_rebar_s& rebar, const Vector_c& on, const Vector_c& normal) {
    Vector_c start, end;
    if (rebar.kind != REBAR_GROUP || rebar.polygons.size() != 2 || ShapeCount(rebar) != 1 || !Distribution(rebar, start, end)) return {};
    const Bars_t bars = barsOf(rebar, true);
    const bool leavesFirst = rebar.excludeType == 2 || rebar.excludeType == 4,
               leavesLast = rebar.excludeType == 3 || rebar.excludeType == 4;
    // `begin` and `stop` are indices into all places of the row. The bound keeps the subtraction
    // from wrapping round when there are no bars.
    const size_t begin = leavesFirst, stop = bars.size() - std::min<size_t>(leavesLast, bars.size());
    size_t beyond = 0;  // the first one on the other side
    for (size_t i = begin; i < stop; ++i) {
        const auto isOutside = [&](const Vector_c& point) { return Dot(point - on, normal) > 0; };
        const auto count = std::ranges::count_if(bars[i].points, isOutside);
        if (count != 0 && count != std::ssize(bars[i].points)) return {};
        if (!beyond && i > begin && (count != 0) != isOutside(bars[begin].points[0])) beyond = i;
    }
    if (!beyond) return {};

    const double radius = BarDiameter(rebar.grade, rebar.size) / 2, length = Distance(start, end);
    // Places count from the start of the line. On a line of 1000 with an offset of 30, a radius of
    // 10 and spacings of 230, bars lie at 40, 270, 500, 730 and 960. A joint at 600 gives `beyond`
    // = 3: the first piece keeps its offset of 30 and gets 1000 - 500 - 10 = 490 at the end, the
    // second gets 720 and 30.
    const auto placeOf = [&](size_t i) { return rebar.fromPlaneOffset + radius + Distance(bars[0].points[0], bars[i].points[0]); };
    const auto piece = [&](size_t from, size_t to) {
        // Both pieces keep the whole line, and their offsets tell which part of it they fill. Bars
        // that the group left out are in neither piece, so nothing is excluded any more.
        db_rebar_s made = rebar;
        made.excludeType = 1;
        made.spacingType = from == to ? 2 : 1;  // by number, by list
        made.spacings.clear();
        for (size_t i = from; i < to; ++i) made.spacings.push_back(placeOf(i + 1) - placeOf(i));
        if (from == to) made.spacings = {1};
        made.fromPlaneOffset = placeOf(from) - radius;
        made.secondFromPlaneOffset = length - placeOf(to) - radius;
        return made;
    };
    return BarPieces_s{piece(begin, beyond - 1), piece(beyond, stop - 1)};
}

// By this much a lapped mesh goes past the joint on either side; it is 0 where no spacing is
// given.
double spaceOf(const db_rebar_s& mesh) {
    const double along = mesh.spacings.empty() ? 0 : mesh.spacings[0], across = mesh.crossSpacings.empty() ? 0 : mesh.crossSpacings[0];
    return std::max({along, across, 0.0});
}

std::optional<BarPieces_s> dividePolygonMesh(const db_rebar_s& mesh, const Vector_c& on, const Vector_c& normal, double cover) {
    if (mesh.polygons.empty() || mesh.polygons[0].points.size() < 3) return {};
    const std::vector<Vector_c>& outline = mesh.polygons[0].points;
    const auto isOn = [&](const Vector_c& p, double side) { return Dot(p - on, normal) * side > PointTolerance; };
    int changes = 0;  // of the side, along the outline
    // A joint that cuts the outline into two pieces changes the side twice. No change means that
    // it misses the outline, and more than two that an outline with a recess would fall into more
    // pieces. Corners on the joint count as not beyond it, so one corner must also lie truly on
    // the near side.
    for (size_t i = 0; i < outline.size(); ++i) changes += isOn(outline[i], 1) != isOn(outline[(i + 1) % outline.size()], 1);
    if (changes != 2 || std::ranges::none_of(outline, [&](const Vector_c& p) { return isOn(p, -1); })) return {};
    std::vector<double> covers = spelledOut(mesh.onPlaneOffsets, outline.size());  // of the edges behind its corners
    // A lap needs a negative cover at the joint, and then the other edges need a value in the
    // list, too.
    if (covers.empty() && cover < 0) covers.assign(outline.size(), 0);
    const auto pieceOn = [&](double side) {
        db_rebar_s piece = mesh;
        if (piece.polygons.size() < 2) piece.polygons.push_back({{outline[0], outline[1]}});  // the wires keep their direction
        std::vector<Vector_c>& points = piece.polygons[0].points;
        points.clear();
        piece.onPlaneOffsets.clear();
        const auto add = [&](const Vector_c& p, size_t edge, bool isJoint) {
            points.push_back(p);
            if (!covers.empty()) piece.onPlaneOffsets.push_back(isJoint ? cover : covers[edge]);
        };
        // A square of 1000 that is cut at x = 400 gives on the far side (400, 0) with the cover of
        // edge 0, then (1000, 0), (1000, 1000), and (400, 1000), where the outline leaves this
        // side. The edge behind that last point runs along the joint, so it gets the cover of the
        // joint and not that of the old edge.
        for (size_t i = 0; i < outline.size(); ++i) {
            const Vector_c &p = outline[i], &next = outline[(i + 1) % outline.size()];
            const double here = Dot(p - on, normal) * side, there = Dot(next - on, normal) * side;
            if (here > -PointTolerance) add(p, i, here < PointTolerance && there < PointTolerance);
            if (std::abs(here) > PointTolerance && std::abs(there) > PointTolerance && (here > 0) != (there > 0))
                add(p + (next - p) * (here / (here - there)), i, here > 0);
        }
        shorten(piece.onPlaneOffsets);
        return piece;
    };
    return BarPieces_s{pieceOn(-1), pieceOn(1)};
}

// A polygon with the same wires; what covers its edges is left out of it.
db_rebar_s polygonOf(db_rebar_s rectangle) {
    std::vector<Vector_c> corners = MeshOutline(rectangle);
    std::vector<Vector_c>& points = rectangle.polygons[0].points;
    if (corners.size() != 5 || points.size() < 3) return rectangle;
    corners.pop_back();
    const Vector_c normal = Normalised(Cross(corners[1] - corners[0], corners[3] - corners[0]));
    // The corners are carried into the plane of the given polygon and then made to turn the same
    // way, so its normal keeps its direction. Also when reversed, their first edge is parallel to
    // the old one.
    for (Vector_c& p : corners) p += normal * Dot(points[0] - p, normal);
    if (Dot(normal, Cross(points[1] - points[0], points[2] - points[1])) < 0) std::ranges::reverse(corners);
    points = corners;
    rectangle.kind = REBAR_MESH_POLYGON;
    rectangle.onPlaneOffsets = {0};
    rectangle.startOffset = rectangle.length = rectangle.width = 0;
    return rectangle;
}

std::optional<BarPieces_s> divideRectangle(const db_rebar_s& mesh, const Vector_c& on, const Vector_c& normal, double cover) {
    const std::vector<Vector_c> corners = MeshOutline(mesh);
    if (corners.size() != 5) return {};
    const Vector_c sides[] = {corners[1] - corners[0], corners[3] - corners[0]};
    for (const int i : {0, 1}) {
        const Vector_c way = Normalised(sides[i]);
        // `at` is how far from the first corner the joint meets this side. It is used only past
        // the test of `slope`, which lets through joints within about 0.8 degrees of square. If
        // neither side passes, the rectangle is divided as a polygon.
        const double slope = Dot(way, normal), at = Dot(on - corners[0], normal) / slope, length = Length(sides[i]);
        if (std::abs(slope) < 0.9999) continue;
        // With the joint at 2000 on a length of 5000 and a cover of -150, the first piece is 2150
        // long, and the second starts at 1850 and is 3150 long, so they lap by 300. A positive
        // cover leaves a gap instead. Nothing is divided where a piece would have no length left.
        if (at - cover < PointTolerance || at + cover > length - PointTolerance) return {};
        BarPieces_s pieces{mesh, mesh};
        for (db_rebar_s* piece : {&pieces.first, &pieces.second}) {
            piece->length = Length(sides[0]);
            piece->width = Length(sides[1]);
        }
        (i ? pieces.first.width : pieces.first.length) = at - cover;
        (i ? pieces.second.width : pieces.second.length) = length - at - cover;
        for (db_polygon_s& polygon : pieces.second.polygons)
            for (Vector_c& p : polygon.points) p += way * (at + cover);
        return pieces;
    }
    return dividePolygonMesh(polygonOf(mesh), on, normal, cover);
}

std::optional<BarPieces_s> divideBentMesh(const db_rebar_s& mesh, const Vector_c& on, const Vector_c& normal, Joint_e joining) {
    Vector_c start, end;
    if (mesh.polygons.empty() || mesh.polygons[0].points.empty() || !Distribution(mesh, start, end)) return {};
    const Vector_c row = Normalised(end - start);
    const double slope = Dot(row, normal), at = Dot(on - mesh.polygons[0].points[0], normal) / slope;
    // A joint that runs along the row cuts the bent shape, and one square to the row divides its
    // line of places. For joints between these two nothing is made.
    if (std::abs(slope) < 0.01) return divideAcross(mesh, on, normal);
    if (std::abs(slope) < 0.9999 || at < PointTolerance || at > Distance(start, end) - PointTolerance) return {};
    BarPieces_s pieces{mesh, mesh};
    const Vector_c joint = start + row * at;
    pieces.first.polygons[1].points = {start, joint};
    pieces.second.polygons[1].points = {joint, end};
    for (Vector_c& p : pieces.second.polygons[0].points) p += row * at;
    const auto offset = [&](double cover) {
        // At a joint of concrete the cover of the mesh is kept, a lap goes one spacing past the
        // joint, and otherwise the mesh ends right at it.
        return joining == Joint_e::OfConcrete ? std::max(cover, 0.0) : joining == Joint_e::Lapped ? -spaceOf(mesh) : 0;
    };
    pieces.first.secondFromPlaneOffset = offset(mesh.secondFromPlaneOffset);
    pieces.second.fromPlaneOffset = offset(mesh.fromPlaneOffset);
    return pieces;
}

std::optional<BarPieces_s> divideMesh(const db_rebar_s& mesh, const Vector_c& on, const Vector_c& normal, Joint_e joint) {
    const double cover = joint == Joint_e::Lapped                                   ? -spaceOf(mesh)
                         : mesh.onPlaneOffsets.empty() || joint == Joint_e::OfSteel ? 0
                                                                                    : std::max(std::ranges::max(mesh.onPlaneOffsets), 0.0);
    return mesh.kind == REBAR_MESH_POLYGON     ? dividePolygonMesh(mesh, on, normal, cover)
           : mesh.kind == REBAR_MESH_RECTANGLE ? divideRectangle(mesh, on, normal, cover)
                                               : divideBentMesh(mesh, on, normal, joint);
}

// ---- Strands

using Sections_t = std::vector<std::vector<Vector_c>>;  // a point for each strand

// Point i of each section belongs to strand i. Straight strands are given by one polygon and a
// line; their second section is the first one moved along that line, so dividing and joining can
// treat both forms alike.
Sections_t sectionsOf(const db_rebar_s& strands) {
    Sections_t sections;
    for (int i = 0; i < ShapeCount(strands); ++i) sections.push_back(strands.polygons[i].points);
    Vector_c start, end;
    if (sections.size() != 1 || !Distribution(strands, start, end)) return sections;
    sections.push_back(sections[0]);
    for (Vector_c& p : sections[1]) p += end - start;
    return sections;
}

struct Sleeve_s {
    double begin, end;
};
// The four lengths count from the start, from the middle either way, and from the end. With 500,
// 1000, 1000 and 300 on a strand of 10000, the sleeves go from 0 to 500, 4000 to 6000 and 9700 to
// 10000. Lengths of 0 give empty sleeves, which are skipped later.
std::array<Sleeve_s, 3> sleevesOf(const db_unbonding_s& row, double length) {
    return {{{0, row.a}, {length / 2 - row.b, length / 2 + row.c}, {length - row.d, length}}};
}

// The sleeves of a strand that is `length` long, as far as they lie between `from` and `to`.
db_unbonding_s sleevesIn(const db_unbonding_s& whole, double length, double from, double to) {
    // A sleeve from 4000 to 6000 on a strand of 10000 that is cut at 5000 becomes one of 1000 at
    // the end of the first piece and one of 1000 at the start of the second. A sleeve that fills
    // the piece counts at its start.
    db_unbonding_s piece{whole.strand};
    for (const auto& [begin, end] : sleevesOf(whole, length)) {
        const double low = std::max(begin, from), high = std::min(end, to), middle = (from + to) / 2;
        if (high - low < PointTolerance) continue;
        if (low < from + PointTolerance) {
            piece.a = std::max(piece.a, high - from);
        } else if (high > to - PointTolerance) {
            piece.d = std::max(piece.d, to - low);
        } else {
            // One of these may be negative: for a sleeve from 4000 to 6000 in a piece from 0 to
            // 7000 the middle is 3500, which gives -500 and 2500. Their sum is still its length,
            // so `b + c == 0` means that there is none.
            piece.b = middle - low;
            piece.c = high - middle;
        }
    }
    return piece;
}

std::optional<BarPieces_s> divideStrands(const db_rebar_s& strands, const Vector_c& on, const Vector_c& normal) {
    const Sections_t sections = sectionsOf(strands);
    Vector_c start, end;
    const bool isStraight = ShapeCount(strands) == 1 && Distribution(strands, start, end);
    double before = 0, length = 0;  // of the first strand, up to the joint and in all
    size_t leg = 0;
    std::vector<Vector_c> joint;
    for (size_t i = 1; i < sections.size(); ++i) {
        std::vector<Vector_c> met;
        for (size_t strand = 0; strand < std::min(sections[i - 1].size(), sections[i].size()); ++strand) {
            const Vector_c &a = sections[i - 1][strand], &b = sections[i][strand];
            const double here = Dot(a - on, normal), there = Dot(b - on, normal);
            if (std::abs(here) > PointTolerance && std::abs(there) > PointTolerance && (here > 0) != (there > 0))
                met.push_back(a + (b - a) * (here / (here - there)));
        }
        // All strands must be cut between the same two sections, and the first such pair counts.
        // The loop goes on after that, because the sleeves need the length of the whole strand.
        if (joint.empty() && !met.empty() && met.size() == sections[i].size()) {
            leg = i;
            joint = met;
            before = length + Distance(sections[i - 1][0], met[0]);
        }
        if (!sections[i].empty() && !sections[i - 1].empty()) length += Distance(sections[i - 1][0], sections[i][0]);
    }
    if (joint.empty()) return {};
    BarPieces_s pieces{strands, strands};
    if (isStraight) {
        const Vector_c by = joint[0] - sections[0][0];
        pieces.first.polygons[1].points = {start, start + by};
        pieces.second.polygons = {{joint}, {{start + by, end}}};
    } else {
        pieces.first.polygons.resize(leg);
        pieces.first.polygons.push_back({joint});
        pieces.second.polygons.erase(pieces.second.polygons.begin(), pieces.second.polygons.begin() + std::ptrdiff_t(leg));
        pieces.second.polygons.insert(pieces.second.polygons.begin(), {joint});
    }
    const auto keepSleeves = [&](db_rebar_s& piece, double from, double to) {
        for (db_unbonding_s& row : piece.unbonding) row = sleevesIn(row, length, from, to);
        std::erase_if(piece.unbonding, [](const db_unbonding_s& row) { return row.a + row.d == 0 && row.b + row.c == 0; });
    };
    keepSleeves(pieces.first, 0, before);
    keepSleeves(pieces.second, before, length);
    return pieces;
}

// Nothing: they don't follow each other, or have more sleeves than a strand can tell.
std::optional<db_rebar_s> joinStrands(const db_rebar_s& one, const db_rebar_s& other) {
    const auto isWhole = [](const Sections_t& all) {
        return all.size() > 1 && !all[0].empty() &&
               std::ranges::all_of(all, [&](auto& section) { return section.size() == all[0].size(); });
    };
    const auto meet = [&](const db_rebar_s& head, const db_rebar_s& tail) {
        const Sections_t before = sectionsOf(head), behind = sectionsOf(tail);
        return isWhole(before) && isWhole(behind) &&
               std::ranges::equal(before.back(), behind.front(), [](auto& p, auto& q) { return Distance(p, q) < PointTolerance; });
    };
    const bool isBefore = meet(other, one);  // the other one
    const db_rebar_s &head = isBefore ? other : one, &tail = isBefore ? one : other;
    if (one.tension != other.tension || !meet(head, tail)) return {};

    Sections_t sections = sectionsOf(head), more = sectionsOf(tail);
    const auto lengthOf = [](const Sections_t& of) {
        double length = 0;
        for (size_t i = 1; i < of.size(); ++i) length += Distance(of[i - 1][0], of[i][0]);
        return length;
    };
    const double first = lengthOf(sections), length = first + lengthOf(more);
    // If every strand goes on straight, the common section is no bend and is taken out, so divided
    // strands get their former sections back. Otherwise it stays, but only once.
    bool isInLine = true;
    for (size_t i = 0; i < more[0].size(); ++i)
        isInLine &= Dot(Normalised(more[0][i] - sections.end()[-2][i]), Normalised(more[1][i] - more[0][i])) > 0.99999;
    if (isInLine) sections.pop_back();
    sections.insert(sections.end(), more.begin() + 1, more.end());

    db_rebar_s joined = one;
    if (ShapeCount(one) > 1 && ShapeCount(other) > 1) {
        joined.polygons.clear();
        for (const std::vector<Vector_c>& section : sections) joined.polygons.push_back({section});
    } else if (sections.size() == 2) {
        // Straight strands in one line leave two sections and are again given by a shape and a
        // line, from the start of the head to the end of the tail.
        Vector_c start, end, unused;
        Distribution(head, start, unused);
        Distribution(tail, unused, end);
        joined.polygons = {{sections[0]}, {{start, end}}};
    } else {
        return {};
    }

    std::map<int, std::vector<Sleeve_s>> sleeves;  // by strand, as they lie along the whole
    for (const auto& [piece, from, to] : {std::tuple(&head, 0.0, first), std::tuple(&tail, first, length)})
        for (const db_unbonding_s& row : piece->unbonding)
            for (const auto& [begin, end] : sleevesOf(row, to - from))
                if (end - begin > PointTolerance) sleeves[row.strand].push_back({from + begin, from + end});
    joined.unbonding.clear();
    // Sleeves that overlap or touch become one: 4000 to 5000 on the head and 5000 to 6000 behind
    // it give 4000 to 6000. A row can hold one at the start, one at the end and one between; with
    // a second one between, the strands aren't joined.
    for (auto& [strand, all] : sleeves) {
        std::ranges::sort(all, {}, &Sleeve_s::begin);
        std::vector<Sleeve_s> whole;
        for (const Sleeve_s& next : all)
            if (!whole.empty() && next.begin < whole.back().end + PointTolerance)
                whole.back().end = std::max(whole.back().end, next.end);
            else
                whole.push_back(next);
        db_unbonding_s& row = joined.unbonding.emplace_back(db_unbonding_s{strand});
        for (const auto& [begin, end] : whole)
            if (begin < PointTolerance) {
                row.a = end;
            } else if (end > length - PointTolerance) {
                row.d = length - begin;
            } else if (row.b + row.c == 0) {
                row.b = length / 2 - begin;
                row.c = end - length / 2;
            } else {
                return {};
            }
    }
    return joined;
}

// ---- Joining

constexpr double Same = 1;  // how far bars that are equal may differ

// `places` must be in rising order. Places at 40, 240 and 440 give the list {200, 200}; a single
// one has no spacing, so it is given by the number 1.
void setPlaces(db_rebar_s& group, const std::vector<double>& places) {
    group.excludeType = 1;
    group.spacingType = places.size() > 1 ? 1 : 2;  // by list, by number
    group.spacings.clear();
    for (size_t i = 1; i < places.size(); ++i) group.spacings.push_back(places[i] - places[i - 1]);
    if (places.size() < 2) group.spacings = {1};
}

std::optional<db_rebar_s> joinRows(const db_rebar_s& one, const db_rebar_s& other) {
    if (!isPlainGroup(one) || !isPlainGroup(other)) return {};
    const Bar_s shape = barAtShape(one);
    const Vector_c row = rowOf(one);
    std::vector<double> places;
    for (const db_rebar_s* group : {&one, &other})
        for (Bar_s& bar : barsOf(*group)) {
            // A bar fits if it is the shape of `one` moved along the row, with less than 1 of
            // deviation. It is tried in both directions, since a bar drawn from its other end is
            // the same bar.
            const auto isCarried = [&] {
                const Vector_c by = bar.points[0] - shape.points[0];
                return Distance(by, row * Dot(by, row)) < Same &&
                       std::ranges::equal(bar.points, shape.points, [&](auto& p, auto& q) { return Distance(p, q + by) < Same; });
            };
            if (shape.points.empty() || bar.points.size() != shape.points.size()) return {};
            if (!isCarried()) {
                std::ranges::reverse(bar.points);
                if (!isCarried()) return {};
            }
            places.push_back(Dot(bar.points[0] - shape.points[0], row));
        }
    std::ranges::sort(places);
    const double radius = shape.diameter / 2;
    // Bars closer than a radius would lie in each other. Then no row is made, and JoinBars() tries
    // to link the ends.
    if (places.empty() || std::ranges::adjacent_find(places, [&](double a, double b) { return b - a < radius; }) != places.end()) return {};

    // The line of places gets longer where it must.
    db_rebar_s joined = one;
    std::vector<Vector_c>& line = joined.polygons[1].points;
    line = {line.front(), line.back()};
    joined.fromPlaneOffset = places.front() - radius;
    // With an offset of 30, a radius of 10 and the first bar now at -200, the new offset would be
    // -210. So the shape and the start of the line move back by 240, and the offset is 30 again.
    // The end of the line is treated likewise. Where bars lie further inside, just the offset
    // grows.
    if (const double before = joined.fromPlaneOffset - one.fromPlaneOffset; before < -Same) {
        for (Vector_c& p : joined.polygons[0].points) p += row * before;
        line[0] += row * before;
        joined.fromPlaneOffset = one.fromPlaneOffset;
    }
    const double length = Distance(line[0], line[1]), used = joined.fromPlaneOffset + places.back() - places.front() + 2 * radius;
    joined.secondFromPlaneOffset = length - used;
    if (const double beyond = one.secondFromPlaneOffset - joined.secondFromPlaneOffset; beyond > Same) {
        line[1] += row * beyond;
        joined.secondFromPlaneOffset = one.secondFromPlaneOffset;
    }
    setPlaces(joined, places);
    return joined;
}

void turnRound(db_rebar_s& rebar) {  // the same bars from their other end
    const size_t corners = rebar.polygons[0].points.size();
    // The lists are spelled out before they are reversed, because their last value repeats: {30,
    // 40} on three legs means 30, 40, 40 and must become 40, 40, 30, not 40, 30, 30.
    rebar.onPlaneOffsets = spelledOut(rebar.onPlaneOffsets, corners - 1);
    rebar.bendingRadii = spelledOut(rebar.bendingRadii, std::max<size_t>(corners - 2, 1));
    for (int i = 0; i < ShapeCount(rebar); ++i) std::ranges::reverse(rebar.polygons[i].points);
    std::ranges::reverse(rebar.onPlaneOffsets);
    std::ranges::reverse(rebar.bendingRadii);
    std::swap(rebar.startHook, rebar.endHook);
    std::swap(rebar.startOffset, rebar.endOffset);
    std::swap(rebar.startOffsetType, rebar.endOffsetType);
    std::swap(rebar.startFace, rebar.endFace);
}

struct Line_s {
    std::vector<Vector_c> points;
    std::vector<double> radii, covers;  // at each corner, for each leg
};

// The lists get a radius for each inner corner and a cover for each leg, because append() adds to
// their ends. Missing radii count as 0, while missing covers stay an empty list. The shape needs
// at least two points, or these counts would wrap round.
Line_s lineOf(const db_rebar_s& rebar, int shape) {
    const std::vector<Vector_c>& points = rebar.polygons[shape].points;
    const std::vector<double> radii = rebar.bendingRadii.empty() ? std::vector{0.} : rebar.bendingRadii;
    return {points, spelledOut(radii, points.size() - 2), spelledOut(rebar.onPlaneOffsets, points.size() - 1)};
}

// False: it would run back on itself.
bool append(Line_s& line, Line_s more, double radius, double diameter) {
    // Lines of n and m points give n + m - 2 points where they go on straight, n + m - 1 where
    // they meet in a bend, and n + m where a link leads from one to the other. Radii and covers
    // are added or taken out to match: two fewer radii than points, and one cover fewer.
    const Vector_c into = Normalised(line.points.back() - line.points.end()[-2]), out = Normalised(more.points[1] - more.points[0]),
                   link = more.points.front() - line.points.back();
    // Bars that lap less than two diameters apart count as lying in one line; then the link may
    // also point backwards.
    const bool meets = Length(link) < PointTolerance, lapsBeside = Length(link - into * Dot(link, into)) < 2 * diameter;
    if (Dot(into, out) > 0.99999 && lapsBeside) {  // in one line the common point is no bend
        line.points.pop_back();
        more.points.erase(more.points.begin());
        if (!more.covers.empty()) more.covers.erase(more.covers.begin());
    } else {
        const Vector_c way = meets ? into : Normalised(link);
        if (Dot(into, way) < -0.99 || Dot(way, out) < -0.99) return false;
        line.radii.push_back(radius);
        if (meets) {
            more.points.erase(more.points.begin());
        } else {
            line.radii.push_back(radius);
            if (!line.covers.empty()) line.covers.push_back(line.covers.back());
        }
    }
    line.points.insert(line.points.end(), more.points.begin(), more.points.end());
    line.radii.insert(line.radii.end(), more.radii.begin(), more.radii.end());
    line.covers.insert(line.covers.end(), more.covers.begin(), more.covers.end());
    return true;
}

std::optional<db_rebar_s> joinEnds(const db_rebar_s& one, db_rebar_s other) {
    const int shapes = ShapeCount(one);
    if (one.polygons.size() != other.polygons.size() || shapes != ShapeCount(other)) return {};
    for (int i = 0; i < shapes; ++i)
        if (one.polygons[i].points.size() < 2 || other.polygons[i].points.size() < 2) return {};
    struct Joint_s {
        double gap;
        bool turns, isBefore;  // the other one
    };
    const std::vector<Vector_c>&points = one.polygons[0].points, &more = other.polygons[0].points;
    // The smallest gap decides which ends are linked. With equal gaps the earlier entry wins, so
    // the other record is turned round only if that brings the ends closer.
    const Joint_s joints[] = {{Distance(points.back(), more.front()), false, false},
                              {Distance(more.back(), points.front()), false, true},
                              {Distance(points.back(), more.back()), true, false},
                              {Distance(more.front(), points.front()), true, true}};
    const Joint_s joint = *std::ranges::min_element(joints, {}, &Joint_s::gap);
    if (joint.turns) turnRound(other);

    db_rebar_s head = joint.isBefore ? other : one, tail = joint.isBefore ? one : other;
    head.endHook = tail.startHook = {};
    head.endOffsetType = tail.startOffsetType = fromTheEnd;
    head.endOffset = tail.startOffset = 0;
    head.endFace = tail.startFace = {};
    const Bars_t heads = barsOf(head), tails = barsOf(tail);
    if (heads.empty() || heads.size() != tails.size()) return {};
    const double diameter = heads[0].diameter;

    // Each bar of the one needs its own bar of the other. Their rows may run against each other.
    const size_t count = heads.size();
    bool isReversed = false;
    const auto tailOf = [&](size_t i) -> const Bar_s& { return tails[isReversed ? count - 1 - i : i]; };
    // The ends at the joint must be spread alike on both sides: the step from the first bar to bar
    // i may differ by a diameter at most. If it differs more, the tail is read from its last bar
    // on, which is allowed only with a single shape.
    const auto fits = [&] {
        for (size_t i = 1; i < count; ++i) {
            const Vector_c step = heads[i].points.back() - heads[0].points.back(),
                           other = tailOf(i).points.front() - tailOf(0).points.front();
            if (Distance(step, other) > diameter) return false;
        }
        return true;
    };
    if (!fits()) {
        isReversed = true;
        if (shapes > 1 || !fits()) return {};
    }

    if (isPlainGroup(one) && isPlainGroup(other)) {  // both shapes at the same place of the row
        // If the first bar lies 50 from the shape of the head and 150 from that of the tail, and
        // the tail is the other record, its shape moves by 100. The shape of `one` stays, because
        // the joined bars keep its row.
        const Vector_c toHead = heads[0].points[0] - barAtShape(head).points.at(0),
                       toTail = tailOf(0).points[0] - barAtShape(tail).points.at(0);
        for (Vector_c& p : (joint.isBefore ? head : tail).polygons[0].points) p += joint.isBefore ? toHead - toTail : toTail - toHead;
        const Vector_c link = tail.polygons[0].points.front() - head.polygons[0].points.back();
        if (Length(link) > diameter && std::abs(Dot(Normalised(link), rowOf(one))) > 0.99) return {};  // they lie in each other's row
    }

    db_rebar_s joined = one;
    const double radius = one.bendingRadii.empty() ? 0 : one.bendingRadii.back();
    for (int i = 0; i < shapes; ++i) {
        Line_s line = lineOf(head, i);
        if (!append(line, lineOf(tail, i), radius, diameter)) return {};
        joined.polygons[i].points = line.points;
        if (i) continue;
        if (!line.radii.empty()) joined.bendingRadii = line.radii;
        joined.onPlaneOffsets = line.covers;
        shorten(joined.bendingRadii);
        shorten(joined.onPlaneOffsets);
    }
    joined.startHook = head.startHook;
    joined.startOffset = head.startOffset;
    joined.startOffsetType = head.startOffsetType;
    joined.startFace = head.startFace;
    joined.endHook = tail.endHook;
    joined.endOffset = tail.endOffset;
    joined.endOffsetType = tail.endOffsetType;
    joined.endFace = tail.endFace;

    // Covers of a bar with other corners may count to other sides. Then its axis tells where it lies.
    const Bars_t made = barsOf(joined);
    const auto isAsBefore = [&](size_t i) {
        // The joined bars are in the order of `one`. If the other record is the head and its row
        // runs the opposite way, bar i of `one` continues the head's bar counted from the end.
        const size_t ofHead = joint.isBefore && isReversed ? count - 1 - i : i;
        return Distance(made[i].points.front(), heads[ofHead].points.front()) < Same &&
               Distance(made[i].points.back(), tailOf(ofHead).points.back()) < Same;
    };
    bool isSame = made.size() == count && head.onPlaneOffsets.empty() == tail.onPlaneOffsets.empty();
    for (size_t i = 0; isSame && i < count; ++i) isSame = isAsBefore(i);
    if (isSame) return joined;
    // The second attempt links the axes of the first bars, with their hooks as part of the line
    // and without covers. For a group, the places of the others are then measured from the first
    // bar.
    if (shapes > 1 || !(one.kind == REBAR_SINGLE || isPlainGroup(one))) return {};
    Line_s line{heads[0].points, heads[0].radii, {}};
    if (!append(line, {tailOf(0).points, tailOf(0).radii, {}}, radius, diameter)) return {};
    joined.startHook = joined.endHook = {};  // part of the line already
    joined.bendingRadii = line.radii;
    joined.polygons = {{line.points}};
    PutOnAxis(joined);
    if (one.kind == REBAR_SINGLE) return joined;
    joined.polygons.push_back({{heads.front().points[0], heads.back().points[0]}});
    std::vector<double> places;
    for (const Bar_s& bar : heads) places.push_back(Distance(bar.points[0], heads[0].points[0]));
    setPlaces(joined, places);
    return joined;
}

}  // namespace

std::optional<BarPieces_s> DivideBars(const db_rebar_s& whole, const Vector_c& on, std::span<const Vector_c> normals, Joint_e joint) {
    db_rebar_s rebar = whole;
    DrawLegsInCover(rebar);
    const bool areStrands = rebar.kind == REBAR_STRAND, isMesh = IsMesh(rebar);
    if (!areStrands && !isMesh && !runsAlongShapes(rebar)) return {};
    using Way_t = std::function<std::optional<BarPieces_s>(const db_rebar_s&, const Vector_c& on, const Vector_c& normal)>;
    const Way_t divideThisMesh = [joint](const db_rebar_s& mesh, const Vector_c& at, const Vector_c& normal) {
        return divideMesh(mesh, at, normal, joint);
    };
    // For ordinary bars, cutting through them is tried with all normals before dividing between
    // them is tried with any. The ways take distances and slopes from the normal, so it gets
    // length 1 first, and one of nearly no length is skipped.
    for (const Way_t& way : areStrands ? std::vector<Way_t>{divideStrands}
                            : isMesh   ? std::vector{divideThisMesh}
                                       : std::vector<Way_t>{divideThrough, divideBetween})
        for (const Vector_c& normal : normals)
            if (Length(normal) > 0.01)
                if (const std::optional<BarPieces_s> pieces = way(rebar, on, Normalised(normal))) {
                    // If DrawLegsInCover() has changed the covers, the given record is divided in
                    // the same way, and its pieces are taken if CoverLegsAs() succeeds for both.
                    // Otherwise the pieces of the changed copy are returned.
                    if (rebar.onPlaneOffsets == whole.onPlaneOffsets) return pieces;
                    std::optional<BarPieces_s> covered = way(whole, on, Normalised(normal));  // whose cover can be changed later
                    const bool areSame =
                        covered && CoverLegsAs(covered->first, pieces->first) && CoverLegsAs(covered->second, pieces->second);
                    return areSame ? covered : pieces;
                }
    return {};
}

std::optional<db_rebar_s> JoinBars(const db_rebar_s& first, const db_rebar_s& second) {
    db_rebar_s one = first, other = second;
    DrawLegsInCover(one);
    DrawLegsInCover(other);
    if (one.kind != other.kind || one.size != other.size || one.grade != other.grade || one.form != other.form) return {};
    if (one.kind == REBAR_STRAND) return joinStrands(one, other);
    if (!runsAlongShapes(one) || !runsAlongShapes(other)) return {};
    const std::optional<db_rebar_s> row = joinRows(one, other);
    return row ? row : joinEnds(one, other);
}

std::vector<db_rebar_s> SingleBars(db_rebar_s group) {
    group.unbonding.clear();  // strands stay whole
    // The bars and `isPlain` must be found first, because the next lines turn `group` into a
    // single bar.
    const Bars_t bars = barsOf(group);
    const bool isPlain = isPlainGroup(group) && runsAlongShapes(group);
    group.id = group.kind = group.form = 0;
    group.excludeType = 1;
    group.spacings.clear();
    group.polygons.resize(1);
    db_rebar_s onAxis = group;
    onAxis.startHook = onAxis.endHook = {};  // part of the lines
    PutOnAxis(onAxis);
    group.fromPlaneOffset = group.secondFromPlaneOffset = onAxis.fromPlaneOffset;

    std::vector<db_rebar_s> made;
    for (const Bar_s& bar : bars) {
        // The single bar is made at the shape and compared with the bar of the group, moved by
        // `by`. If they differ, it is taken out again, and the bar is given by its axis, with
        // hooks among its points and no covers.
        if (isPlain) {  // with its hooks and covers it is the same bar as before, also in lists
            db_rebar_s& single = made.emplace_back(group);
            const Bars_t atShape = barsOf(single);
            const Vector_c by = atShape.empty() ? Vector_c() : bar.points[0] - atShape[0].points[0];
            for (Vector_c& p : single.polygons[0].points) p += by;
            const auto isSame = [&](const Vector_c& p, const Vector_c& q) { return Distance(p + by, q) < PointTolerance; };
            if (!atShape.empty() && std::ranges::equal(atShape[0].points, bar.points, isSame)) continue;
            made.pop_back();
        }
        db_rebar_s& single = made.emplace_back(onAxis);
        single.polygons[0].points = bar.points;
        single.bendingRadii = bar.radii;
    }
    return made;
}

Vector_c SquareToBars(const std::vector<Vector_c>& shape, const Vector_c& row) {
    Vector_c normal;
    // The cross products add up to twice the area of the shape, along its normal. A straight bar
    // has no area; then the row is taken without its part along the bar. For a bar along x and a
    // row along (1, 1, 0) that gives y.
    for (size_t i = 2; i < shape.size(); ++i) normal += Cross(shape[i - 1] - shape[0], shape[i] - shape[0]);
    const Vector_c along = Normalised(shape.back() - shape.front()),
                   square = Length(normal) > 1 ? Normalised(normal) : Normalised(row - along * Dot(row, along));
    const auto isBeside = [&](const Vector_c& p) { return std::abs(Dot(p - shape[0], square)) > 1; };
    if (std::ranges::any_of(shape, isBeside)) return Normalised(row);  // they lie in no plane
    const double way = Dot(square, Normalised(row));
    constexpr double flat = 0.1;
    // A row that rises out of the plane of its bars by less than about 6 degrees has no usable
    // direction square to them, which the zero vector tells; asTapered() gives up on it. Otherwise
    // the result points the way the row goes.
    return std::abs(way) < flat ? Vector_c() : way < 0 ? -square : square;
}

// Makes the points of the shape the axis of the bar: the covers go, and offsets of minus a radius
// cancel the half diameter by which a bar lies behind them. Hooks are left to the caller.
void PutOnAxis(db_rebar_s& rebar) {
    rebar.onPlaneOffsets.clear();
    rebar.startOffset = rebar.endOffset = 0;
    rebar.startFace = rebar.endFace = {};
    rebar.fromPlaneOffset = rebar.secondFromPlaneOffset = -BarDiameter(rebar.grade, rebar.size) / 2;
}

}  // namespace model::objects
