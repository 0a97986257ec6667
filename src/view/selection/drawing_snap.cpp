/*
 * Finds the place in a drawing that a click means. The work is done by tolerate, which tries three
 * things in order: a snap point of what is picked nearby, the centre of a round thing under the
 * pointer, and the free position if the settings allow it. The provider class hands the snap
 * engine the points and lines of the hits, and the engine's candidates are checked for view and
 * distance before one is taken. The public searches differ in the settings they pass on and in
 * what they make of a grid hit. Distances are compared in view coordinates, while x and y come in
 * on the sheet.
 */
#include "view/selection/drawing_snap.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <string_view>

#include "base/options/opt_options.h"
#include "plana/breaks.h"
#include "plana/drawings.h"
#include "plana/places_meant.h"
#include "plana/rounds.h"
#include "plana/types.h"
#include "view/selection/hit_lists.h"
#include "view/selection/pick_state.h"
#include "view/snapping/snap_engine.h"
#include "view/snapping/snap_planes.h"
#include "view/snapping/snap_toolbar.h"
#include "view/table/view_table.h"

using namespace snapping;

namespace {

constexpr int sheet = 10;
constexpr int extensionReach = 100;  // tolerances within which lines are looked for whose extensions may pass
constexpr int roundReach = 30;       // the same for the rims of what is seen end-on

// Written by GetGeometryLines at the start of each line search and read through
// selt_get_snap_pick_point. It keeps its value afterwards, so it means something only while such a
// search runs.
Vector_c snapPickPoint;

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }
Vector_c toView(double x, double y) { return plana().UnprojectPoint(plana().SheetToGroup({x, y, 0})); }

class seltPickObjectsProvider_ci : public seltPickerObjectsProviderInterface_c {
public:
    // The outlines and reference lines of all parts are gathered once here, because RankOf needs
    // them for every point that is near the pointer.
    seltPickObjectsProvider_ci(const seltHitList_c& list, const Vector_c& pointer, double reach)
        : hits(list.begin(), list.end()), linesOfParts(plana().SnapOutlines(hits)), pointer(pointer), reach(reach) {
        std::ranges::copy(plana().SnapReferenceLines(hits, drawings::DrawingGraphics_i::ALL_PARTS), std::back_inserter(linesOfParts));
    }

    seltPointItems_t GetReferencePoints(const seltSnapQuery_t& query) override {  // where grid lines cross
        const std::vector<drSnapLine_s> lines = plana().SnapGridLines(hits);
        seltPointItems_t items;
        for (size_t i = 0; i < lines.size(); ++i)
            for (size_t k = i + 1; k < lines.size(); ++k) {
                // Each pair of lines is tried once, as k starts behind i. The crossing carries the
                // id of the first line of the pair.
                const auto point = seenCrossing({lines[i].start, lines[i].end}, {lines[k].start, lines[k].end}, 0.001);
                if (point && seenDistance(*point, query.point) < query.tolerance) items.push_back({*point, {lines[i].id}});
            }
        return items;
    }

    seltPointItems_t GetCenterPoints(const seltSnapQuery_t&) override { return PointsOfParts(GR_HIT_OBJECT, Centres); }
    seltPointItems_t GetEndPoints(const seltSnapQuery_t&) override { return PointsOfParts(GR_HIT_COMPONENT, Ends); }

    seltPointItems_t GetMiddlePoints(const seltSnapQuery_t&) override {
        seltPointItems_t items;
        Add(items, plana().SnapPoints(hits, Middles));
        return items;
    }

    seltLineItems_t GetReferenceLines(const seltSnapQuery_t&) override {
        seltLineItems_t items;
        // Two passes, the drawing's own parts as objects and the neighbours as components. The
        // axes are added in both, so they appear under either hit class.
        for (const auto& [whose, hitClass] : {std::pair(drawings::DrawingGraphics_i::OWN_PARTS, GR_HIT_OBJECT),
                                              std::pair(drawings::DrawingGraphics_i::NEIGHBOURS, GR_HIT_COMPONENT)}) {
            const size_t before = items.size();
            Add(items, plana().SnapReferenceLines(hits, whose), hitClass);
            Add(items, plana().SnapAxes(hits), hitClass, SELT_AXIS);
            // Extended lines are a fallback for this pass alone: they come in only if it has added
            // neither a reference line nor an axis.
            if (items.size() == before) Add(items, plana().SnapExtendedReferenceLines(hits, whose), hitClass);
        }
        Add(items, plana().SnapGridLines(hits), GR_HIT_OBJECT, SELT_AXIS);
        const std::vector<drSnapPoint_s> ends = plana().SnapPoints(hits, Ends);
        // The end points are read in pairs, 0 with 1, 2 with 3, and each pair makes a line. With
        // five points there are two lines and the last point is left out. The line takes the
        // larger rank of its two ends.
        for (size_t i = 1; i < ends.size(); i += 2) {
            const int start = RankOf(ends[i - 1]), end = RankOf(ends[i]);
            AddWhole(items, {{ends[i - 1].point, ends[i].point}, {}, 0, {ends[i].id}, std::max(start, end), {start, end}});
        }
        return items;
    }

    seltLineItems_t GetGeometryLines(const seltSnapQuery_t& query) override {
        snapPickPoint = query.point;
        seltLineItems_t items;
        Add(items, plana().SnapGridLines(hits), GR_HIT_OBJECT, SELT_AXIS);
        Add(items, plana().SnapAxes(hits), GR_HIT_OBJECT, SELT_AXIS);
        Add(items, plana().SnapOutlines(hits));
        Add(items, plana().SnapSymbols(hits));
        Add(items, plana().SnapGraphics(hits));
        return items;
    }

    seltLineItems_t GetGraphicLines(const seltSnapQuery_t&) override { return {}; }  // drawings have no temporary ones

private:
    enum Kind_e { Ends = 1, Middles = 2, Centres = 4 };

    // Points at least as far from the pointer as the snap radius count as outermost at once,
    // without being compared with the lines of the parts.
    int RankOf(const drSnapPoint_s& point) const {
        return seenDistance(point.point, pointer) < reach ? drawings::rankOf(linesOfParts, point) : drawings::OUTERMOST;
    }

    void Add(seltPointItems_t& items, const std::vector<drSnapPoint_s>& points, uint32_t hitClass = GR_HIT_OBJECT) const {
        for (const drSnapPoint_s& point : points)
            if (!drawings::isAtBreak(point)) items.push_back({point.point, {point.id, hitClass}, FlagsOf(point.id), RankOf(point)});
    }

    static void Add(seltLineItems_t& items, const std::vector<drSnapLine_s>& lines, uint32_t hitClass = GR_HIT_OBJECT, int flags = 0) {
        for (const drSnapLine_s& line : lines) {
            const auto [rank, start, end] = drawings::ranksOf(line);
            // The bulge moves the middle sideways by that share of half the length. From (0,0) to
            // (10,0) half is (5,0), so a bulge of 1 puts the middle at (5,5), a half circle, and
            // 0.5 puts it at (5,2.5). A bulge of 0 is a straight line and gets no middle.
            const Vector_c half = (line.end - line.start) / 2, middle = line.start + half + Vector_c{-half.y, half.x, 0} * line.bulge;
            AddWhole(items, {{line.start, line.end},
                             line.bulge ? std::optional(middle) : std::nullopt,
                             flags,
                             {line.id, hitClass},
                             rank,
                             {start, end}});
        }
    }

    // A grid line ends with its view, a little beyond the parts, and dimensions may begin there.
    static int FlagsOf(int id) {
        const int type = plana().GetObjectType(id);
        return type == GR_O_GRID_LINE || type == GR_O_DIMENSION || type == GR_O_MARK || type == GR_O_TEXT ? SELT_SECOND_CHOICE : 0;
    }

    static void AddWhole(seltLineItems_t& items, seltLineItem_t line) {  // what a shortened view breaks off doesn't end there
        line.flags |= FlagsOf(line.source.id);
        const auto isBroken = [&line](const Vector_c& end) { return drawings::isAtBreak({end, line.source.id}); };
        if (std::ranges::any_of(line.ends, isBroken)) {
            // An end that is really there is kept as a line of no length, so that it can still be
            // found once the line itself is marked as having no ends. This must come before the
            // flag is set, since the short line copies the flags. A line broken at one end gives
            // two items, one broken at both ends gives one.
            for (const Vector_c& end : line.ends)
                if (!isBroken(end)) items.push_back({{end, end}, {}, line.flags, line.source});
            line.flags |= SELT_NO_ENDS;
        }
        items.push_back(std::move(line));
    }

    seltPointItems_t PointsOfParts(uint32_t secondClass, Kind_e kind) const {
        seltPointItems_t items;
        Add(items, plana().SnapReferencePoints(hits));
        Add(items, plana().SnapOutlinePoints(hits), secondClass);
        Add(items, plana().SnapPoints(hits, kind));
        return items;
    }

    // Must stay declared before linesOfParts, whose initialiser already reads it: members are
    // initialised in the order of their declaration.
    const drSelection_t hits;
    std::vector<drSnapLine_s> linesOfParts;
    const Vector_c pointer;
    const double reach;
};

// Objects and components are always in the mask. An override takes the place of the kinds switched
// on, except that reference and geometry stay on if they were.
uint32_t selt_get_snap_mask(const diaSnapSettings_t& settings) {
    const uint32_t switched = io_get_switched_snap_kinds(settings);
    return GR_HIT_OBJECT | GR_HIT_COMPONENT |
           (settings.override ? settings.override | (switched & (GR_HIT_REFERENCE | GR_HIT_GEOMETRY)) : switched);
}

// Measures the same sheet distance to the right and to the left and takes the smaller. If it spans
// 50 on one side and 400 across a break on the other, the radius is 50.
double selt_get_view_snap_radius(double x, double y, double radius) {  // the view may be shortened on one side
    return std::min(geometry::Distance(toView(x, y), toView(x + radius, y)), geometry::Distance(toView(x, y), toView(x - radius, y)));
}

seltHitList_c pickNear(const char* world, const char* workarea, double x, double y, int reach) {
    constexpr int types[] = {GR_O_DRAWING_PART, GR_O_DRAWING_PART_WELD, GR_O_MARK, GR_O_TEXT,
                             GR_O_GRID_LINE,    GR_O_GRAPHIC_OBJECT,    GR_O_WELD, GR_O_DIMENSION};
    // Stands before the settings below and lives until the pick is done, so that types, filter and
    // tolerance are all set within its scope.
    const seltPickStateScope_c state;
    selt_set_pick_types(types);
    selt_set_hit_list_filter(nullptr);
    // The tolerance is capped before it is multiplied, so the product fits an int: with a reach of
    // 100 it is at most 21474836 * 100. A reach of 0 would divide by zero.
    selt_set_pick_tolerance(std::min(selt_get_pick_tolerance(), std::numeric_limits<int>::max() / reach) * reach);
    return selt_pick_hits_at_point(world, workarea, x, y);
}

// Zoomed in, the middle of a bolt lies far from all that is drawn of it.
std::optional<drawings::Round_s> roundAt(const char* world, const char* workarea, double x, double y) {
    const Vector_c at = toView(x, y);
    const seltHitList_c hits = pickNear(world, workarea, x, y, roundReach);
    if (hits.empty()) return {};
    // The pick was made with a widened tolerance, so it is divided by the same reach to get back
    // the plain one.
    const double tolerance = selt_get_view_snap_radius(x, y, hits.front().tolerance / roundReach);
    std::optional<drawings::Round_s> nearest;
    for (const drawings::Round_s& round : drawings::roundsOf({hits.begin(), hits.end()})) {
        const double distance = seenDistance(round.centre, at);
        // Anywhere inside the rim counts, and small rounds are widened to the tolerance: with a
        // tolerance of 4, a round of radius 10 is met at 9 and one of radius 2 at 3. Among several
        // the nearest centre wins.
        if (distance < std::max(round.radius, tolerance) && (!nearest || distance < seenDistance(nearest->centre, at))) nearest = round;
    }
    return nearest;
}

bool tolerate(const diaSnapSettings_t& settings, const char* world, const char* workarea, int view, double x, double y,
              const Vector_c* previous, int snapIndex, ToleratedPoint_t* found) {
    if (!world || world == std::string_view("hatch_world") || world == std::string_view("symbol_world")) return false;
    // The sheet is treated like 0. The number found here is also the one that accepts compares
    // each candidate with.
    if (!view || view == sheet) view = applGetViewNumberFromName(workarea, x, y);
    // Set up before the first conversion and kept to the end of the function, so that all
    // positions below are worked out under the same view.
    const drawings::ViewScope working(view);
    const Vector_c at = toView(x, y);
    const int reach = settings.extension_tb ? extensionReach : 1;

    if (const seltHitList_c hits = pickNear(world, workarea, x, y, reach); !hits.empty()) {
        const double radius = selt_get_view_snap_radius(x, y, hits.front().tolerance / reach);
        const bool allowsDistant = optOptions_c::Get().GetBool("QZ_DRAWING_ALLOW_SNAPPING_TO_DISTANT_POINTS");
        // A point may be refused for two reasons: it is too far off while distant points are not
        // allowed, or it lies on the sheet in another view than the one worked in.
        const auto accepts = [&](const Vector_c& point) {
            if (!allowsDistant && seenDistance(point, at) >= radius) return false;
            const Vector_c onSheet = plana().GroupToSheet(plana().ProjectPoint(point));
            return applGetViewNumberFromName(workarea, onSheet.x, onSheet.y) == view;
        };
        seltPickObjectsProvider_ci provider(hits, at, radius);
        const seltSnapRules_t rules{.mask = selt_get_snap_mask(settings),
                                    .previous = previous ? std::optional(*previous) : std::nullopt,
                                    .snapIndex = snapIndex,
                                    .accepts = accepts,
                                    .hitsGoFirst = true};
        const auto points = selt_find_snap_candidates({at, radius, &hits}, rules, provider);
        // Without a result for this index the search goes on to the round things and the free
        // position. A caller that passes no record only learns whether there is a place.
        if (const glSnapPoint_t* snap = selt_get_snap_result(points, snapIndex)) {
            if (!found) return true;
            found->point = seen(snap->point);
            found->HitType = snap->HitType;
            found->nAdditionalPoint = snap->nAdditionalPoint;
            std::ranges::transform(snap->additionalPoints, found->additionalPoints, [](const Vector_c& point) { return seen(point); });
            if (snap->objectId) found->modelObjectId = snap->objectId;
            return true;
        }
    }
    const uint32_t centres = GR_HIT_REFERENCE | GR_HIT_CENTER;
    // Both bits are needed, reference and centre; either one alone does not look for rounds.
    if ((selt_get_snap_mask(settings) & centres) == centres)
        if (const auto round = roundAt(world, workarea, x, y)) {
            if (!found) return true;
            found->point = seen(round->centre);
            found->HitType = GR_HIT_OBJECT | centres;
            found->modelObjectId = round->id;
            return true;
        }
    if (!io_allows_free_snap(settings)) return false;
    if (found) {
        found->point = at;
        // The free position is handed to the grid, and the answer decides whether the hit is
        // reported as one of the grid or of no kind.
        found->HitType = selt_snap_to_grid(found->point) ? GR_HIT_GRID : GR_HIT_TYPE_NONE;
    }
    return true;
}

}  // namespace

bool selt_get_tolerated_point(const char* world, const char* workarea, int view, double x, double y, const Vector_c* previous,
                              int snapIndex, ToleratedPoint_t* found) {
    return tolerate(diaGetSnapSettings(), world, workarea, view, x, y, previous, snapIndex, found);
}

bool selt_get_tolerated_position(const char* world, const char* workarea, int view, double x, double y, const Vector_c* previous,
                                 int snapIndex, ToleratedPoint_t* found) {
    diaSnapSettings_t settings = diaGetSnapSettings();
    // Switches free positions on in a copy of the settings, and remembers whether the user had
    // them off. In that case a grid hit is reported as no kind of hit, while its point stays as
    // tolerate left it.
    const bool isForced = !std::exchange(settings.free_tb, 1);
    const bool isFound = tolerate(settings, world, workarea, view, x, y, previous, snapIndex, found);
    if (found && isForced && found->HitType == GR_HIT_GRID) found->HitType = GR_HIT_TYPE_NONE;
    return isFound;
}

bool selt_get_tolerated_line(const char* world, const char* workarea, int view, double x, double y, const Vector_c* previous, int snapIndex,
                             ToleratedPoint_t* found) {
    diaSnapSettings_t settings = diaGetSnapSettings();
    // Where every place is allowed there is no search at all and found stays untouched. Otherwise
    // edges and nearest points are switched on in the copy only.
    if (io_allows_free_snap(settings)) return false;
    settings.geometry_tb = 1;
    settings.near_tb = 1;
    return tolerate(settings, world, workarea, view, x, y, previous, snapIndex, found);
}

int selt_get_snap_pick_point(Vector_c& point) {
    point = snapPickPoint;
    return 1;
}
