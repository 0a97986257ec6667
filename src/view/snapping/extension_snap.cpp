/*
 * Offers points on lines that prolong, square off or run parallel to nearby parts, and on the
 * crossing of two such lines. A call first tries to stay on the extension in effect or to leave
 * the hovered edge along its line; failing that, Search_c looks around the point and Offer() ranks
 * what it finds. The lines in effect and the hovered edge live in two file-wide variables between
 * calls, so the result depends on earlier pointer positions until io_reset_extension_points()
 * clears them. Input and output are in the current system, the work between is global.
 */
#include "view/snapping/extension_snap.h"

#include <numbers>
#include <vector>

#include "base/model_library.h"
#include "commands/acmd_command_stack.h"
#include "geometry/current_system.h"
#include "view/dgl/object_highlight.h"
#include "view/mouse3d/clip_planes.h"
#include "view/mouse3d/toleration.h"
#include "view/snapping/direction_guides.h"
#include "view/snapping/object_lines.h"
#include "view/snapping/snap_planes.h"
#include "view/snapping/snap_toolbar.h"

using namespace snapping;
using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised, geometry::ToGlobal, geometry::ToLocal;

// All is global here.

namespace {

constexpr double reach = 5000, thickness = 50;  // of the search for parts: in the plane, and across it
constexpr double capture = 4;                   // tolerances within which the pointer keeps an extension
constexpr double exact = 0.0001;

// There are at most two lines: best belongs to the first, secondBest to the one that crosses it.
// Part id 0 stands for none.
struct {
    std::vector<ioExtensionLine_t> lines;
    double best = reach, secondBest = reach;  // from the pointer to the parts that they come from
    int current = 0, locked = 0;              // the part of the first line; once that is established, searches pass it over
} state;

struct Hover_s {  // the line that the pointer was on; another part takes its place once the count has run down
    int id = 0, count = 0;
    Line_t edge;
} hover;

// The count keeps a brief touch of another part from taking over. After three calls for A it is 3;
// three calls for B bring it to 0 and only the fourth puts B in. The edge noted first for a part
// stays, even when another edge of that part is met.
void noteHoverEdge(int id, const Line_t& edge) {
    if (id == hover.id)
        ++hover.count;
    else if (hover.count > 0)
        --hover.count;
    else
        hover = {id, 1, edge};
}

// A best of -1 lies below any distance and the lock bars replacement too, so later searches can
// add a crossing line but not oust this one.
void establish(const ioExtensionLine_t line, int id) { state = {{line}, -1, reach, id, id}; }

bool liesOn(const Vector_c& point, const Line_t& segment) { return distanceToSegment(point, segment) <= exact; }
// The comparison serves as index 0 or 1. With equal distances this gives end 1 and nearerEnd()
// gives end 0, so the two never name the same end.
Vector_c fartherEnd(const Line_t& line, const Vector_c& from) { return line[Distance(line[0], from) <= Distance(line[1], from)]; }
Vector_c nearerEnd(const Line_t& line, const Vector_c& from) { return line[Distance(line[0], from) > Distance(line[1], from)]; }

// The line counts as unbounded, so the point may lie beyond its ends; callers use liesOn() to tell
// an edge from its prolongation.
std::optional<Vector_c> sightedOn(const Line_t& line, const std::optional<Line_t>& sight, double tolerance) {
    const auto met = sight ? meetingOf(line, *sight) : std::nullopt;
    return met && met->distance <= tolerance ? std::optional(pointAt(line, met->t)) : std::nullopt;
}

// More than two points make a closed outline: four give four edges, the last from point 3 back to
// 0. Two points give one edge, fewer give none.
std::vector<Line_t> edgesOf(const std::vector<Vector_c>& points) {
    std::vector<Line_t> edges;
    for (size_t i = 0; i < (points.size() > 2 ? points.size() : points.size() / 2); ++i)
        edges.push_back({points[i], points[(i + 1) % points.size()]});
    return edges;
}

class Search_c {  // for new extensions near a point
public:
    Search_c(int view, const Vector_c& at)
        : view(view), at(at), tolerance(glGetWorldPickTolerance(&at)), sight(glGetLineOfSight(view, at)) {
        if (Vector_c point; acmd_stack_get_pick(-1, point)) lastPick = point;
    }

    std::optional<Vector_c> Run(const diaSnapSettings_t& settings) {
        // The calls below that work in the current system must deliver global points, so that
        // system is set to the identity while the search runs.
        const geometry::SystemScope global{geoTransformation_t()};
        InPlane(io_get_snap_plane(view));
        // Space is searched only if the plane gave nothing and no extension is in effect, so lines
        // in the plane take precedence.
        if (state.lines.empty() && io_snaps_in_space(view, settings)) InSpace();
        return found;
    }

    // Only records the edge under the pointer and offers nothing. It keeps the hover going while
    // an exact point wins the snap, so that the pointer can later leave the edge along its line.
    void TrackHoverEdge() {
        const geometry::SystemScope global{geoTransformation_t()};
        for (const int id : PartsNear({}, thickness))
            for (const Line_t& edge : edgesOf(io_get_point_list(id)))
                if (const auto on = sightedOn(edge, sight, tolerance); on && liesOn(*on, edge) && IsInView(edge)) noteHoverEdge(id, edge);
    }

private:
    // The distance runs from the pointer to the part and ranks candidates; it is not the gap to
    // the line. Only a parallel fills shown, as it is drawn beside its part instead of along the
    // line itself.
    struct Candidate_s {
        int kind, id;
        Line_t line;
        Vector_c point;  // on it
        double distance;
        Vector_c pair{};
        std::optional<Line_t> shown{};
    };

    Ids_t PartsNear(const geoTransformation_t& plane, double across) const {
        constexpr unsigned parts = 0x102;
        geometry::Extrema_c box;
        // All eight corners are added because the plane may be tilted, and the box has to enclose
        // the turned slab.
        for (const double x : {-across, across})
            for (const double y : {-across, across})
                for (const double z : {-thickness, thickness}) box.Add(outOf(plane, into(plane, at) + Vector_c{x, y, z}));
        Ids_t ids = models().ObjectsInBox(box, parts);
        const auto isShown = [&](int id) {
            return dglIsObjectShown(id, 0, SEL_PART, view) || dglIsObjectShown(id, 0, SEL_PART_INSIDE, view);
        };
        // The part of the established extension is left out, otherwise it would be offered again
        // as its own crossing partner.
        std::erase_if(ids, [&](int id) { return id == state.locked || !isShown(id); });
        return ids;
    }

    // The line is taken by value, so the caller's ends stay as they are whatever the clipping does
    // to them.
    bool IsInView(Line_t line) const { return glClipSegmentToViewById(view, line[0], line[1]); }
    // Lines of 1 mm or less are refused, as their direction is too uncertain to prolong. The
    // perpendiculars are built 2 long to pass this test.
    bool IsNear(const Line_t& line) const { return lengthOf(line) > 1 && distanceToLine(at, line) < tolerance; }

    void InPlane(const geoTransformation_t& plane) {
        const auto isInPlane = [&](const Line_t& edge) {
            return std::abs(into(plane, edge[0]).z) <= 0.001 && std::abs(into(plane, edge[1]).z) <= 0.001;
        };
        for (const int id : PartsNear(plane, reach)) {
            const std::vector<Line_t> edges = edgesOf(io_get_point_list(id));
            // If the foot falls on the edge itself, the pointer is at the part and not on its
            // prolongation.
            for (const Line_t& edge : edges)
                if (isInPlane(edge) && IsNear(edge) && !liesOn(footOf(at, edge), edge) && IsInView(edge))
                    Offer({IO_PROLONGED, id, edge, footOf(at, edge), Distance(at, nearerEnd(edge, at))});
            // Only a part with a single edge has free ends to square off. The line may be followed
            // to either side, as it counts as unbounded.
            if (edges.size() == 1 && isInPlane(edges[0]))
                for (const int end : {0, 1}) {
                    const Vector_c &from = edges[0][end], &other = edges[0][!end];
                    const Line_t line{from, from + Normalised(Cross(other - from, normalOf(plane))) * 2};
                    if (IsNear(line) && IsInView(line)) Offer({IO_PERPENDICULAR, id, line, footOf(at, line), Distance(at, from), other});
                }
            if (lastPick && !edges.empty()) OfferParallel(id, edges[0]);
        }
    }

    void OfferParallel(int id, const Line_t& edge) {
        // A fifth of the edge gives the direction and also the overhang drawn at both ends: an
        // edge of 1000 is shown 1400 long. Since IsNear() wants more than 1, edges up to 5 long
        // get no parallel.
        const Vector_c way = (edge[1] - edge[0]) * 0.2;
        const Line_t line{*lastPick, *lastPick + way};
        const double distance = Distance(at, nearerEnd(edge, at));
        // A last pick within 1 of the edge's line is refused, because the parallel would coincide
        // with the prolongation.
        if (IsNear(line) && distance > exact && distanceToLine(*lastPick, edge) > 1 && IsInView(edge))
            Offer({IO_PARALLEL, id, line, footOf(at, line), distance, {}, Line_t{edge[0] - way, edge[1] + way}});
    }

    void InSpace() {
        for (const int id : PartsNear({}, thickness)) {
            const std::vector<Line_t> edges = edgesOf(io_get_point_list(id));
            for (const Line_t& edge : edges) {
                // The sight decides here and not the distance to the pointer's point, which may
                // lie at a quite different depth.
                const auto on = IsInView(edge) ? sightedOn(edge, sight, tolerance) : std::nullopt;
                if (on && liesOn(*on, edge))
                    noteHoverEdge(id, edge);
                else if (on)
                    Offer({IO_PROLONGED_IN_SPACE, id, edge, *on, Distance(*on, nearerEnd(edge, *on))});
            }
            Vector_c system[3];
            if (edges.size() != 1 || !models().GetCoordinateSystem(id, system)) continue;
            for (const int end : {0, 1}) {
                const Vector_c &from = edges[0][end], &other = edges[0][!end];
                // The third point less its foot on the line through the first two gives the
                // direction square to that line: (0,0,0), (1000,0,0) and (300,0,200) have their
                // foot at (300,0,0) and yield z.
                const Line_t line{from, from + Normalised(system[2] - footOf(system[2], {system[0], system[1]})) * 2};
                if (const auto on = sightedOn(line, sight, tolerance); on && IsInView(line))
                    Offer({IO_PERPENDICULAR_IN_SPACE, id, line, *on, Distance(at, from), other});
            }
        }
    }

    std::optional<Vector_c> CrossingWithFirst(const Line_t& line) const {
        if (state.lines.empty()) return {};
        const Line_t& first = state.lines[0].line;
        const double sine = Length(Cross(Normalised(first[1] - first[0]), Normalised(line[1] - line[0])));
        // Lines within 2 degrees of parallel have no steady crossing: a slight move would throw it
        // far along them.
        const auto met = sine > std::sin(2 * std::numbers::pi / 180) ? meetingOf(first, line) : std::nullopt;
        if (!met) return {};
        // Lines in space may just miss each other, so the point halfway between their closest
        // points is taken.
        const Vector_c point = (pointAt(first, met->t) + pointAt(line, met->u)) / 2;
        // A parallel starts at the last pick, so a crossing there would only return that pick.
        const bool isTaken = Distance(point, at) < tolerance && !(lastPick && Distance(point, *lastPick) <= exact);
        return isTaken ? std::optional(point) : std::nullopt;
    }

    static ioExtensionLine_t Reaching(const Candidate_s& candidate, const Vector_c& point) {
        // A prolongation starts at the far end and so covers the part too: an edge from 0 to 1000
        // with the point at 1500 gives 0 to 1500. A perpendicular or a parallel keeps its own
        // start.
        const Line_t line{candidate.shown ? candidate.line[0] : fartherEnd(candidate.line, point), point};
        const Line_t fromEnd{candidate.kind == IO_PROLONGED || candidate.kind == IO_PROLONGED_IN_SPACE ? line[0] : candidate.line[0],
                             point};
        return {candidate.kind, fromEnd, candidate.shown.value_or(fromEnd), candidate.pair};
    }

    static void EndAt(ioExtensionLine_t& extension, const Vector_c& point) {
        // What is shown of a parallel lies along its part and does not reach the point, so it is
        // left alone.
        if (extension.kind != IO_PARALLEL) extension.shown[1] = point;
    }

    void Offer(const Candidate_s& candidate) {
        const auto crossing = CrossingWithFirst(candidate.line);
        // The closer part takes first place. The former first line stays as second if the two
        // cross, and is dropped otherwise; a former second goes in either case.
        if (!state.locked && candidate.distance <= state.best) {
            found = crossing.value_or(candidate.point);
            state.lines.resize(crossing ? 1 : 0);
            if (crossing) EndAt(state.lines[0], *found);
            state.lines.insert(state.lines.begin(), Reaching(candidate, *found));
            // Has to precede the next line, which overwrites best: a part at 300 that crosses a
            // first one at 800 leaves best 300 and secondBest 800.
            state.secondBest = crossing ? state.best : reach;
            state.best = candidate.distance;
            // A farther part, or any part once the first line is locked, can only become the
            // second line, and only by crossing the first.
            state.current = candidate.id;
        } else if (crossing && candidate.distance <= state.secondBest) {
            found = crossing;
            state.lines = {state.lines[0], Reaching(candidate, *found)};
            EndAt(state.lines[0], *found);
            state.secondBest = candidate.distance;
        }
    }

    const int view;
    const Vector_c at;
    const double tolerance;
    const std::optional<Line_t> sight;
    std::optional<Vector_c> lastPick, found;
};

// On the extension in effect, or beyond the line that the pointer was on.
std::optional<Vector_c> io_find_extension_at_cursor(const Vector_c& cursor, int view, const diaSnapSettings_t& settings) {
    const auto sight = glGetLineOfSight(view, cursor);
    const double within = capture * glGetWorldPickTolerance(&cursor);
    // A parallel is not carried over; it has to be found afresh each time.
    if (!state.lines.empty() && state.lines[0].kind != IO_PARALLEL) {
        ioExtensionLine_t first = state.lines[0];
        const auto on = sightedOn(first.line, sight, within);
        // Close to its foot a perpendicular is let go, since there the pointer is back at the end
        // of the part.
        if (on && !(first.IsPerpendicular() ? Distance(*on, first.line[0]) < within : liesOn(*on, first.line))) {
            first.shown[1] = *on;
            establish(first, state.current);
            // The point on the extension is searched around for a second line; without a crossing
            // it is the result itself.
            return Search_c(view, *on).Run(settings).value_or(*on);
        }
    }
    // Straying more than four tolerances from the hovered line forgets it. While the pointer is
    // still on the edge, it is kept and nothing is established.
    if (const auto on = hover.id ? sightedOn(hover.edge, sight, within) : std::nullopt; !on) {
        hover = {};
    } else if (!liesOn(*on, hover.edge)) {
        establish({IO_PROLONGED_IN_SPACE, hover.edge, {fartherEnd(hover.edge, *on), *on}}, hover.id);
        return on;
    }
    // Nothing was followed, so the old lines go and the search that comes next starts with full
    // reach.
    state = {};
    return {};
}

// An extension that passes by must not take the place of a point that the user aims at.
bool isPointedAt(const ToleratedPoint_t& snap, const Vector_c& cursor, int view) {
    // One tolerance applies here against four for holding an extension, so a point wins only when
    // it is aimed at closely.
    const auto sight = glGetLineOfSight(view, cursor);
    return snap.HitType & snapPoints && sight && distanceToLine(ToGlobal(snap.point), *sight) < glGetWorldPickTolerance(&cursor);
}

bool io_intersect_extension_with_near_line(ToleratedPoint_t& snap) {
    // The first two additional points are read as the ends of the near line, so both must be
    // there.
    if (!(snap.HitType & GR_HIT_NEAR) || snap.nAdditionalPoint < 2 || state.lines.empty()) return false;
    const Line_t& extension = state.lines[0].line;
    const auto met = meetingOf(extension, {ToGlobal(snap.additionalPoints[0]), ToGlobal(snap.additionalPoints[1])});
    if (!met || met->distance > 2 * exact) return false;
    snap.point = ToLocal(pointAt(extension, met->t));
    snap.HitType |= GR_HIT_EXTENSION;
    return true;
}

}  // namespace

std::span<const ioExtensionLine_t> io_get_extension_lines() { return state.lines; }
void io_reset_extension_points() {
    state = {};
    hover = {};
}

void io_extension_snap(const diaSnapSettings_t& settings, int view, const Vector_c& cursor,
                       const std::function<std::optional<ToleratedPoint_t>()>& findNearest, ToleratedPoint_t& snap, bool& isFound) {
    // An override replaces the toolbar setting altogether, even where it turns extensions off.
    if (!(settings.override ? settings.override & GR_HIT_EXTENSION : settings.extension_tb)) return;
    const bool isExact = isFound && !(snap.HitType & (GR_HIT_FREE | GR_HIT_GRID | GR_HIT_NEAR));
    auto point = io_find_extension_at_cursor(ToGlobal(cursor), view, settings);
    // An exact point yields only to an extension already being followed, and not even to that when
    // the pointer is on the point.
    if (isExact && (!point || isPointedAt(snap, ToGlobal(cursor), view))) {
        if (io_snaps_in_space(view, settings)) Search_c(view, ToGlobal(snap.point)).TrackHoverEdge();
        return;
    }
    if (!point) point = Search_c(view, ToGlobal(isFound ? snap.point : io_project_to_snap_plane(cursor, view, settings))).Run(settings);
    if (!point) return;
    isFound = true;
    if (io_intersect_extension_with_near_line(snap)) return;

    // findNearest() is asked only if the snap is not a near hit itself, for that one has just been
    // tried.
    auto nearest = !(snap.HitType & GR_HIT_NEAR) && settings.intersection_tb ? findNearest() : std::nullopt;
    if (nearest && io_intersect_extension_with_near_line(*nearest)) {
        snap = *nearest;
        // The point is now fixed by two lines, so it must no longer pass for a loose near hit,
        // which other snaps may override.
        snap.HitType = (snap.HitType & ~uint32_t(GR_HIT_NEAR)) | GR_HIT_INTERSECTION;
        return;
    }
    snap = ToleratedPoint_t();
    snap.point = ToLocal(*point);
    snap.HitType = GR_HIT_EXTENSION;
    // Two ends are added for each line, so up to four points when two extensions cross.
    for (const ioExtensionLine_t& extension : state.lines)
        for (const Vector_c& end : extension.line) snap.additionalPoints[snap.nAdditionalPoint++] = ToLocal(end);
}
