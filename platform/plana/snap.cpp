// Lines and points of drawing objects to which the cursor snaps, in the coordinates of the working view.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <map>
#include <span>
#include <tuple>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/arcs.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/arcs.h"
#include "plana/breaks.h"
#include "plana/making/curve.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/places_meant.h"
#include "plana/presentation_factory.h"
#include "plana/rounds.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

using Lines_t = std::vector<drSnapLine_s>;

bool isPart(int type) { return type == GR_O_DRAWING_PART || type == GR_O_DRAWING_PART_WELD; }

// Drops lines without length, so callers can tell by the size of lines whether something was
// added. The bulge is stored doubled; readers halve it before they call IsStraight or ArcOf.
void addLine(Lines_t& lines, int id, const Vector_c& start, const Vector_c& end, double bulge = 0) {
    if (geometry::Distance(start, end) > 1e-6) lines.push_back({start, end, 2 * bulge, id, 0});  // measured by half the chord here
}

// The cross in a hole reaches beyond it: only its middle is a place.
Lines_t withoutArmsOfCrosses(Lines_t lines) {
    constexpr double same = 0.01;
    // Straight lines are grouped in steps of 0.01: a middle at 12.5, 4 and a length of 20 give the
    // key 1250, 400, 2000. The map points into lines, which must not grow until the loop below is
    // done.
    std::map<std::array<int64_t, 3>, std::vector<drSnapLine_s*>> byMiddle;  // and length
    for (drSnapLine_s& line : lines) {
        const Vector_c middle = (line.start + line.end) / 2;
        const double length = geometry::Distance(line.start, line.end);
        if (IsStraight(line.bulge / 2))
            byMiddle[{std::llround(middle.x / same), std::llround(middle.y / same), std::llround(length / same)}].push_back(&line);
    }
    for (const auto& [middle, pair] : byMiddle) {
        // Two lines that share middle and length and stand at right angles are a cross. Arms from
        // -5, 0 to 5, 0 and from 0, -5 to 0, 5 both shrink to 0, 0, so their ends and middles all
        // give that one place.
        if (pair.size() != 2) continue;
        const Vector_c a = pair[0]->end - pair[0]->start, b = pair[1]->end - pair[1]->start;
        if (std::abs(geometry::Dot(a, b)) > 1e-6 * geometry::Dot(a, a)) continue;
        for (drSnapLine_s* line : pair) line->start = line->end = (line->start + line->end) / 2;
    }
    return lines;
}

// Extension lines end a little before the place that they tell.
Lines_t reachingMeasuredPoints(int id, Lines_t lines) {
    constexpr double gap = 1.5;  // on paper
    drDimension_s dimension;
    const drView_s* view = all().ReadRecord(id, dimension) ? state().current->View(dimension.view) : nullptr;
    // An object that is no dimension gets an empty span, and its lines go back unchanged. For a
    // dimension the gap grows with the scale: 1.5 on paper is 30 in a view at scale 20.
    for (drSnapLine_s& line : view ? std::span(lines) : std::span<drSnapLine_s>())
        for (Vector_c* end : {&line.start, &line.end})
            for (const Vector_c& point : dimension.points)
                if (std::hypot(end->x - point.x, end->y - point.y) < gap * view->scale) *end = point;
    return lines;
}

// Of the group, or of those that go through the part: where this view looks along them.
std::vector<Round_s> boltsSeenEndOn(int id, int bolts) {
    std::vector<Round_s> places;
    const int world = all().GetViewOfObject(id);
    const drView_s* view = state().current && state().modelLibrary ? state().current->View(world) : nullptr;
    if (!view) return places;
    constexpr double corner = 0.9;  // of a nut, from the middle of a hole that is 1 wide
    // Positions are read in the system of the view, where z runs along the line of sight; above
    // 0.99 the axis is within about 8 degrees of it. A hole of 22 gives a radius of 19.8.
    const ViewScope scope(world);
    for (const model::BoltPlace_s& bolt : state().modelLibrary->GetBoltPositions(bolts))
        if (std::abs(geometry::Normalised(bolt.axis).z) > 0.99) places.push_back({flatIn(*view, bolt.at), id, corner * bolt.hole});
    return places;
}

template <class Get>
void addModelLine(Lines_t& lines, int id, double extension, Get get) {  // in the system of the object's view
    const int object = all().GetModelObject(id);
    if (!state().modelLibrary || !object) return;
    // Must stay alive while get runs, since the points are read in the working system.
    const ViewScope scope(all().GetViewOfObject(id));
    std::vector<Vector_c> points = get(object);
    if (points.size() < 2) return;
    const size_t before = lines.size();
    if (extension > 0) {
        // Only the two outer ends move, along the way from the first to the last point: with
        // 100000, a line from 0 to 1000 runs from -100000 to 101000.
        const Vector_c along = geometry::Normalised(points.back() - points.front()) * extension;
        points.front() -= along;
        points.back() += along;
    }
    for (size_t i = 0; i + 1 < points.size(); ++i) addLine(lines, id, points[i], points[i + 1]);
    // Only lines added by this call are ranked, hence before. A line seen end-on has passed
    // addLine by its length in depth and keeps its ranks; roundsOf looks for such lines.
    const auto isSeenEndOn = [](const drSnapLine_s& line) {
        return std::hypot(line.end.x - line.start.x, line.end.y - line.start.y) < 0.01;
    };
    for (drSnapLine_s& line : std::span(lines).subspan(before))
        if (!isSeenEndOn(line)) setRanks(line, {WITHIN, WITHIN, WITHIN});
}

Lines_t axesOf(int id) {
    Lines_t lines;
    addModelLine(lines, id, 0, [](int object) { return model::objects::MiddleLineOf(object); });
    addModelLine(lines, id, 0, [](int object) { return state().modelLibrary->GetReferenceLine(object); });
    return lines;
}

bool runsAlong(const Lines_t& axis, const drSnapLine_s& line) {
    constexpr double same = 0.05;
    return std::ranges::any_of(axis, [&](const drSnapLine_s& leg) {
        const Vector_c way{leg.end.x - leg.start.x, leg.end.y - leg.start.y, 0};
        const double length = geometry::Length(way);
        const auto distanceOf = [&](const Vector_c& p) {
            return std::abs(way.x * (p.y - leg.start.y) - way.y * (p.x - leg.start.x)) / length;
        };
        // The length is tested first, since for a leg seen end-on distanceOf would divide by
        // nearly zero.
        return length > same && distanceOf(line.start) < same && distanceOf(line.end) < same;
    });
}

// The pens of a part tell its hidden lines, and those along its middle.
struct Pens_s {
    // Keeps a reference, so the part must outlive this object.
    explicit Pens_s(const drPart_s& part) : part(part) {}
    using Pen_t = grprGraphicalPrimitiveGroup_ci;
    // The visible setting goes first: a pen that fits it and another one too counts as visible, so
    // drawnLines neither drops its line nor changes the ranks.
    bool IsVisible(const Pen_t& pen) const { return Is(pen, part.visible_colour, part.visible_linetype); }
    bool IsHidden(const Pen_t& pen) const { return !IsVisible(pen) && Is(pen, part.hidden_colour, part.hidden_linetype); }
    bool IsOfAxis(const Pen_t& pen) const { return !IsVisible(pen) && pen.m_LineColour == part.reference_colour; }

private:
    static bool Is(const Pen_t& pen, int colour, int type) { return pen.m_LineColour == colour && pen.m_LineType == std::max(type, 1); }
    const drPart_s& part;
};

// What is drawn of an object, without the lines along the middle of a part: they stick out of it.
Lines_t drawnLines(int id) {
    Lines_t lines;
    const auto object = all().GetObjectById(id);
    const auto tree = object ? grprGraphicalPresentationFactory_ci::CreatePresentation(*object) : nullptr;
    if (!tree) return lines;
    const ViewMap_c map = mapOf(object->GetViewId());
    // Arc values change their sign between paper and view, unless the view's x axis points to
    // negative x on paper.
    const double turn = map.VectorToPaper({1, 0, 0}).x < 0 ? 1 : -1;
    drPart_s part;
    const bool isOfPart = all().ReadRecord(id, part) && part.kind == GR_K_PART;
    const Pens_s pens(part);
    const Lines_t axes = isOfPart ? axesOf(id) : Lines_t();
    grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci* pen) {
        auto* path = dynamic_cast<const grprPathable_c*>(&piece);
        const size_t before = lines.size();
        if (path) addLine(lines, id, map.FromPaper(path->Start()), map.FromPaper(path->End()), turn * path->ArcValue());
        // If addLine took nothing, lines.back() would be the line of an earlier piece, and this
        // pen would be applied to the wrong one.
        if (lines.size() == before || !isOfPart || !pen) return;
        if (pens.IsOfAxis(*pen) && runsAlong(axes, lines.back()))
            lines.pop_back();
        else if (pens.IsHidden(*pen))
            setRanks(lines.back(), {WITHIN, WITHIN, WITHIN});
    });
    if (!isOfPart) return lines;
    // Crosses are sought while their arms are still as drawn, since they are found by equal
    // lengths and middles; ranks go to the lines that remain after joining.
    lines = joinedLines(withoutArmsOfCrosses(std::move(lines)));
    rankLines(lines);
    return lines;
}

// What an object shows, as lines; those that others drew inside it don't count.
Lines_t shownLines(int id) {
    if (all().GetModelObjectKind(id) == GR_K_BOLT) {
        Lines_t lines;
        // Pushed directly, as addLine would drop a line without length. If no bolt is seen end-on,
        // the group goes on to the lines drawn of it.
        for (const Round_s& bolt : boltsSeenEndOn(id, all().GetModelObject(id)))
            lines.push_back({bolt.centre, bolt.centre, 0, id, 0});  // nobody measures to a corner of its nut
        if (!lines.empty()) return lines;
    }
    static std::tuple<const DrawingDb_c*, uint64_t, uint64_t> key;  // the pointer moves on, and asks again
    static std::map<int, Lines_t> known;
    const decltype(key) now{state().current, state().current ? state().current->store.Revision() : 0, model().Revision()};
    // exchange stores the new key and hands back the old one; a different drawing, or a new
    // revision of it or of the model, empties the whole cache. Until then an object is drawn once,
    // and callers get copies that they may change.
    if (std::exchange(key, now) != now) known.clear();
    const auto [lines, isNew] = known.try_emplace(id);
    if (isNew) lines->second = drawnLines(id);
    return lines->second;
}

std::vector<drSnapPoint_s> shownCircles(int id) {  // their centres
    std::vector<drSnapPoint_s> centres;
    const auto object = all().GetObjectById(id);
    const auto tree = object ? grprGraphicalPresentationFactory_ci::CreatePresentation(*object) : nullptr;
    if (!tree) return centres;
    const ViewMap_c map = mapOf(object->GetViewId());
    grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) {
        if (auto* circle = dynamic_cast<const grprCirclePrimitive_ci*>(&piece)) centres.push_back({map.FromPaper(circle->m_Centre), id});
    });
    return centres;
}

// Of bolts that are seen from the side: as high as each corner of their heads, nuts and tips, but in the middle.
std::vector<drSnapPoint_s> placesOnAxes(int bolts) {
    std::vector<drSnapPoint_s> places;
    const int world = all().GetViewOfObject(bolts);
    const drView_s* view = state().current && state().modelLibrary ? state().current->View(world) : nullptr;
    if (!view) return places;
    const Lines_t lines = shownLines(bolts);
    const ViewScope scope(world);
    for (const model::BoltPlace_s& bolt : state().modelLibrary->GetBoltPositions(all().GetModelObject(bolts))) {
        const Vector_c axis{bolt.axis.x, bolt.axis.y, 0}, at = flatIn(*view, bolt.at);
        // Passes over bolts that lean more than about 8 degrees out of the plane of the view.
        // boltsSeenEndOn takes only those nearly along the line of sight, so a slanted bolt gets
        // places from neither.
        if (geometry::Length(axis) < 0.99 * geometry::Length(bolt.axis)) continue;
        const Vector_c along = geometry::Normalised(axis);
        for (const drSnapLine_s& line : lines)
            for (const Vector_c& corner : {line.start, line.end}) {
                // The foot of the corner on the axis: for a bolt at 100, 50 along x, a corner at
                // 130, 62 gives 130, 50. It is 12 away, less than a hole of 22, and counts. The
                // limit is needed because lines holds the corners of the whole group.
                const Vector_c onAxis = at + along * ((corner.x - at.x) * along.x + (corner.y - at.y) * along.y);
                if (std::hypot(corner.x - onAxis.x, corner.y - onAxis.y) < bolt.hole) places.push_back({onAxis, bolts});
            }
    }
    return places;
}

Lines_t referenceLines(const DrawingGraphics_i::Hits_t& hits, DrawingGraphics_i::Whose_e whose, double extension) {
    Lines_t lines;
    for (const drSelected_s& hit : hits) {
        drPart_s part;
        if (!all().ReadRecord(hit.id, part)) continue;
        if (whose & (part.neighbour ? DrawingGraphics_i::NEIGHBOURS : DrawingGraphics_i::OWN_PARTS))
            addModelLine(lines, hit.id, extension, [](int object) { return state().modelLibrary->GetReferenceLine(object); });
    }
    return lines;
}

// Crosses shrink to a point first, so both arms give one place. Distances include depth, so the
// two ends of a line seen end-on both stay.
std::vector<drSnapPoint_s> endsOf(const Lines_t& lines) {  // each once
    std::vector<drSnapPoint_s> points;
    for (const drSnapLine_s& line : withoutArmsOfCrosses(lines))
        for (const Vector_c& p : {line.start, line.end})
            if (std::ranges::none_of(points, [&](const drSnapPoint_s& known) { return geometry::Distance(known.point, p) < 0.01; }))
                points.push_back({p, line.id});
    return points;
}

}  // namespace

Lines_t DrawingGraphics_i::SnapOutlines(const Hits_t& hits) {
    Lines_t lines;
    for (const drSelected_s& hit : hits)
        if (drPart_s part; isPart(std::abs(hit.type)) && all().ReadRecord(hit.id, part))
            std::ranges::copy(shownLines(hit.id), std::back_inserter(lines));
    return lines;
}

Lines_t DrawingGraphics_i::SnapSymbols(const Hits_t& hits) {
    Lines_t lines;
    // Bolts and welds are told by the kind of their model object; the drawn type only shows that
    // the hit is a part.
    for (const drSelected_s& hit : hits)
        if (const int kind = all().GetModelObjectKind(hit.id); isPart(std::abs(hit.type)) && (kind == GR_K_BOLT || kind == GR_K_WELD))
            std::ranges::copy(shownLines(hit.id), std::back_inserter(lines));
    return lines;
}

Lines_t DrawingGraphics_i::SnapReferenceLines(const Hits_t& hits, Whose_e whose) { return referenceLines(hits, whose, 0); }

Lines_t DrawingGraphics_i::SnapExtendedReferenceLines(const Hits_t& hits, Whose_e whose) { return referenceLines(hits, whose, 1e5); }

Lines_t DrawingGraphics_i::SnapAxes(const Hits_t& hits) {
    Lines_t lines;
    for (const drSelected_s& hit : hits)
        if (isPart(std::abs(hit.type)))
            addModelLine(lines, hit.id, 0, [](int object) { return state().modelLibrary->GetCenterLine(object); });
    return lines;
}

Lines_t DrawingGraphics_i::SnapGridLines(const Hits_t& hits) {
    Lines_t lines;
    for (const drSelected_s& hit : hits) {
        const auto line = std::abs(hit.type) == GR_O_GRID_LINE ? all().GetGridLine(hit.id) : nullptr;
        Vector_c start, end;
        if (line && line->GetEndPoints(start, end)) addLine(lines, hit.id, start, end);
    }
    return lines;
}

Lines_t DrawingGraphics_i::SnapGraphics(const Hits_t& hits) {
    Lines_t lines;
    for (const drSelected_s& hit : hits)
        if (std::abs(hit.type) == GR_O_GRAPHIC_OBJECT) std::ranges::copy(shownLines(hit.id), std::back_inserter(lines));
    return lines;
}

// kind is a sum of bits: 1 for ends, 2 for middles, 4 for centres, so 5 asks for ends and centres.
// Places may come more than once, unlike those from endsOf.
std::vector<drSnapPoint_s> DrawingGraphics_i::SnapPoints(const Hits_t& hits, int kind) {
    std::vector<drSnapPoint_s> points;
    for (const drSelected_s& hit : hits) {
        drGraphic_s graphic;
        if ((kind & 4) && all().ReadRecord(hit.id, graphic) && graphic.shape == GR_S_CIRCLE && !graphic.points.empty())
            points.push_back({graphic.points[0].point, hit.id});
        if ((kind & 4) && isPart(std::abs(hit.type))) {
            std::ranges::copy(shownCircles(hit.id), std::back_inserter(points));
            for (const Round_s& round : roundsOf({hit})) points.push_back({round.centre, hit.id});
        }
        for (const drSnapLine_s& line : reachingMeasuredPoints(hit.id, withoutArmsOfCrosses(shownLines(hit.id)))) {
            const double bulge = line.bulge / 2;
            if (kind & 1) {
                points.push_back({line.start, hit.id});
                points.push_back({line.end, hit.id});
            }
            if (kind & 2)
                points.push_back({IsStraight(bulge) ? (line.start + line.end) / 2 : ArcOf(line.start, line.end, bulge).Middle(), hit.id});
            if ((kind & 4) && !IsStraight(bulge)) points.push_back({ArcOf(line.start, line.end, bulge).centre, hit.id});
        }
    }
    return points;
}

std::vector<Round_s> roundsOf(const DrawingGraphics_i::Hits_t& hits) {
    std::vector<Round_s> rounds;
    for (const drSelected_s& hit : hits) {
        drPart_s part;
        if (!isPart(std::abs(hit.type)) || !state().modelLibrary || !all().ReadRecord(hit.id, part)) continue;
        // A bolt object gives its own group; another part gives the groups that GetBolts returns
        // for it, and each place carries the id of the hit, not of the bolts.
        const bool isBolt = part.kind == GR_K_BOLT;
        for (const int bolts : isBolt ? std::vector<int>{part.model} : state().modelLibrary->GetBolts(part.model))
            std::ranges::copy(boltsSeenEndOn(hit.id, bolts), std::back_inserter(rounds));
        Lines_t axis;
        if (!isBolt) addModelLine(axis, hit.id, 0, [](int object) { return state().modelLibrary->GetCenterLine(object); });
        // An axis counts only if it is seen end-on, and then as a place with radius 0.
        for (const drSnapLine_s& line : axis)
            if (std::hypot(line.end.x - line.start.x, line.end.y - line.start.y) < 0.01) rounds.push_back({line.start, hit.id, 0});
    }
    return rounds;
}

namespace {

// An extension line goes on a little beyond its dimension line, and a short one begins anywhere between that and what it measures.
bool isLooseEndOf(const drDimension_s& d, const drView_s& view, const Vector_c& end) {
    constexpr double near = 0.1;  // on paper
    if (d.main_type > 2) return false;
    const auto isHere = [&](const Vector_c& p) { return std::hypot(end.x - p.x, end.y - p.y) < near * view.scale; };
    const double fromReference = geometry::Dot(end - d.reference, d.direction) / view.scale;
    return std::abs(fromReference - d.distance) > near && std::ranges::none_of(d.points, isHere);
}

}  // namespace

// Tells ends that come from a break or a loose extension line. Edges of cuts are compared in x and
// y separately, so one match is enough; whether the part itself is cut off is asked last, and only
// if endsInParts holds for the view.
bool isAtBreak(const drSnapPoint_s& end) {
    constexpr double same = 0.05;
    const drView_s* view = state().current ? state().current->View(all().GetViewOfObject(end.id)) : nullptr;
    if (drDimension_s d; view && all().ReadRecord(end.id, d) && isLooseEndOf(d, *view, end.point)) return true;
    const auto isAt = [](const auto& gaps, double place) {
        return std::ranges::any_of(
            gaps, [place](const auto& gap) { return std::abs(gap.from - place) < same || std::abs(gap.to - place) < same; });
    };
    if (!view) return false;
    if (isAt(view->cuts_x, end.point.x) || isAt(view->cuts_y, end.point.y)) return true;
    const auto* part = endsInParts(*view) ? state().current->store.Get<drPart_s>(end.id) : nullptr;
    return part && isCutOffAt(*view, part->model, end.point, end.point);
}

std::vector<drSnapPoint_s> DrawingGraphics_i::SnapReferencePoints(const Hits_t& hits) {
    return endsOf(SnapReferenceLines(hits, ALL_PARTS));
}
std::vector<drSnapPoint_s> DrawingGraphics_i::SnapOutlinePoints(const Hits_t& hits) {
    Hits_t parts, bolts;
    // Bolts are kept out of SnapOutlines, which would offer the corners of their heads and nuts.
    // They give places on their axes and the centres of their circles instead.
    for (const drSelected_s& hit : hits) (all().GetModelObjectKind(hit.id) == GR_K_BOLT ? bolts : parts).push_back(hit);
    std::vector<drSnapPoint_s> points = endsOf(SnapOutlines(parts));
    for (const drSelected_s& hit : bolts)
        if (isPart(std::abs(hit.type)))
            for (const auto& places : {placesOnAxes(hit.id), shownCircles(hit.id)}) std::ranges::copy(places, std::back_inserter(points));
    return points;
}

}  // namespace drawings
