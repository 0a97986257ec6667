/*
 * Writes the levels and sizes that marks in a plan show, and keeps views, their depth and their
 * names in step with the grid. For a mark, placeInPlan chooses the text by the part's family; a
 * level beam of steel tells its top where that differs from usualLevel, which topOfSteel tells
 * once for the whole plan. What many marks ask for is kept until a revision number changes. For
 * views, attributes hold what the grid was like; the follow functions compare it with the grid as
 * it is now, change the view and note the new state.
 */
#include "plana/making/plan_levels.h"
#include "plana/making/family.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <iomanip>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <sstream>
#include <string_view>
#include <tuple>
#include <utility>

#include "corpa/members/railings.h"
#include "corpa/model/model.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/views_on_grid.h"
#include "corpa/records/component.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/contents.h"
#include "plana/firm_options.h"
#include "plana/making/bearer.h"
#include "plana/making/cut_views.h"
#include "plana/making/features.h"
#include "plana/making/grid_turns.h"
#include "plana/making/making.h"
#include "plana/making/plan_detail.h"
#include "plana/making/shapes.h"
#include "plana/mark_words.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/form.h"

namespace drawings {

namespace {

// The gate for whatever is told of plans: null for views of a part, of bolts, along a curve or not
// from above, and where no drawing or model is open. The callers then do nothing.
const drView_s* planOf(int world) {
    const drView_s* view = state().current && state().modelLibrary ? state().current->View(world) : nullptr;
    return view && !view->part_id && view->view_type != GR_V_BOLT && view->curve.empty() && isFromAbove(*view) ? view : nullptr;
}

constexpr const char* levelInName = "__level in name";  // of a view: the grid has, or had, a level of that name

constexpr const char *planeOfView = "__plane of grid", *labelOfPlane = "__label of plane";  // in which it lies
constexpr const char* endsOfGrid = "__ends of grid";                                        // first and last line across, then up
constexpr int upwards = 2;                                                                  // axis of the lines of a grid that are levels

std::vector<GridLine_s> gridLines() {
    std::vector<GridLine_s> all;
    for (const std::vector<GridLine_s>& grid : model::objects::AllGrids()) std::ranges::copy(grid, std::back_inserter(all));
    return all;
}

// The empty label is turned away first, since every name ends with it.
bool endsWithLabel(std::string_view name, std::string_view label) {  // "GRID 2" with 2, but not with the end of 12
    if (label.empty() || !name.ends_with(label)) return false;
    const size_t before = name.size() - label.size();
    return !before || !std::isalnum(static_cast<unsigned char>(name[before - 1]));
}

// A digit has to follow the sign, so "+" and "+A" are no heights.
bool isHeight(std::string_view label) {  // "+3600", "-0.5", "+12'"
    return label.size() > 1 && (label[0] == '+' || label[0] == '-') && label[1] >= '0' && label[1] <= '9';
}

// Rounding lets a top serve as a key: 3599.8 and 3600.2 both count as 3600 when usualLevel counts
// beams and when placeInPlan compares one with it.
struct Beam_s {
    long top = 0;  // in whole millimetres
    double height = 0, length = 0;
    int part = 0;
};

// Measured in plan. Shorter pieces have no say in the usual level and tell no level of their own,
// unless they are the main part of their assembly. For a sloping part it is the least run.
constexpr double shortestOfFloor = 500;

// The reference line tells whether the part lies level, within 0.5 mm from end to end, and how
// long it is. Top and height come from the extent of its body, so they hold wherever the line runs
// in the section. The scope makes the line come in global axes, as the box does.
std::optional<Beam_s> findBeam(int part) {
    model::Model_i* library = state().modelLibrary;
    if (!model().Get<db_part_s>(part) || library->IsConcrete(part) || library->IsPlate(part) || library->IsContourPlate(part)) return {};
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> line = library->GetReferenceLine(part);
    if (line.size() < 2 || std::abs(line.front().z - line.back().z) > 0.5) return {};
    const double length = std::hypot(line.back().x - line.front().x, line.back().y - line.front().y);
    geometry::Extrema_c box;
    if (!extentIn(drCoordinateSystem_s{{}, {1, 0, 0}, {0, 1, 0}}, part, box)) return {};
    return Beam_s{std::lround(box.max.z), box.max.z - box.min.z, length, part};
}

// Kept by part and solid mode, because the extent depends on how solids are made. A part that is
// no beam is kept as well, so it isn't measured again. The length is compared after the lookup:
// callers that ask with 0 and with 500 share one entry.
std::optional<Beam_s> beamOf(int part, double shortest) {                    // none: it isn't a beam of steel that lies level
    static std::map<std::pair<int, unsigned>, std::optional<Beam_s>> known;  // its mark asks each time that it is measured, moved or drawn
    static std::pair<uint64_t, uint64_t> moment;
    const std::pair now(contentRevision(), solids::DropRevision());
    // One change of the model or of the solids drops the whole map; `moment` takes the new numbers
    // in the same step.
    if (std::exchange(moment, now) != now) known.clear();
    const auto [found, isNew] = known.try_emplace({part, solids::GetSolidMode()});
    if (isNew) found->second = findBeam(part);
    return found->second && found->second->length >= shortest ? found->second : std::nullopt;
}

// There are three outcomes: no Usual_s at all, when there are no beams to go by; part 0, when the
// tops form a slope and each beam has to tell its own; else a level that need not be repeated beam
// by beam.
struct Usual_s {
    long level = 0;
    int part = 0;  // one that lies there; 0: each row has its own, as purlins on a slope
};

// On the ground there may be nothing but the tubes of a gate, or a rail between columns: these make no level of the steel.
bool isLevelOfGate(const std::vector<Beam_s>& beams, const drView_s& plan) {
    constexpr double slender = 1.0 / 3;  // beside the columns
    const auto levels = gridPlaces(plan.system, &Vector_c::z);
    // A level of the grid more than 1 mm below the plan means that it isn't the lowest one, and
    // there even slender beams count.
    if (std::ranges::any_of(levels, [](const GridPlace_s& level) { return level.isLevel && level.at < -1; })) return false;
    double column = 0;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, plan.world)) {
        const auto* part = state().current->store.Get<drPart_s>(id);
        geometry::Extrema_c box;
        if (part && model().Get<db_part_s>(part->model) && !state().modelLibrary->IsConcrete(part->model) &&
            state().modelLibrary->IsColumn(part->model) && extentIn({{}, {1, 0, 0}, {0, 1, 0}}, part->model, box))
            column = std::max({column, box.max.x - box.min.x, box.max.y - box.min.y});
    }
    // With columns 300 mm wide, beams less than 100 mm high are taken for a gate; a single one of
    // 120 mm makes it a level of steel. Without columns `column` stays 0, no height is below that,
    // and the beams count.
    return std::ranges::all_of(beams, [column](const Beam_s& beam) { return beam.height < slender * column; });
}

// The level of the grid that is nearest to this top: how much higher than the plan it lies
double levelNearestTo(double top, const drView_s& plan) {
    // The plan's own height is the first candidate, so 0 comes back unless a level lies nearer. In
    // a plan at 4000 with a level at 0, a top at 3900 gives 0, while one at 500 gives -4000: it
    // belongs to the storey below.
    const double height = top - plan.system.origin.z;
    double nearest = 0;
    for (const GridPlace_s& level : gridPlaces(plan.system, &Vector_c::z))
        if (level.isLevel && std::abs(height - level.at) < std::abs(height - nearest)) nearest = level.at;
    return nearest;
}

// Finds the top that most beams share. Before counting, slender rails and beams of the level below
// are dropped; afterwards the winner may give way to a level of this plan, and that to one on
// which a slab rests. If the tops are spread like those of purlins, the answer is a slope.
std::optional<Usual_s> usualLevel(const drView_s& view) {
    struct Known_s {  // kept: each mark asks
        uint64_t model = 0, shown = 0;
        std::optional<Usual_s> usual;
    };
    static std::map<int, Known_s> views;  // by identifier
    Known_s& known = views[view.id];
    const DrawingDb_c& db = *state().current;
    if (known.model == contentRevision() && known.shown == db.ShownRevision()) return known.usual;
    // Stored before the search, so that leaving early with no beams is remembered too and the next
    // mark doesn't search again.
    known = {contentRevision(), db.ShownRevision(), {}};
    std::vector<Beam_s> beams;
    std::set<long> undersides;  // of floors
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
        const auto* part = db.store.Get<drPart_s>(id);
        geometry::Extrema_c box;
        if (part && familyOf(part->model) == Family_e::Slab && extentIn({{}, {1, 0, 0}, {0, 1, 0}}, part->model, box))
            undersides.insert(std::lround(box.min.z));
        const auto beam = part && part->kind == GR_K_PART ? beamOf(part->model, shortestOfFloor) : std::nullopt;
        if (beam) beams.push_back(*beam);
    }
    if (beams.empty() || isLevelOfGate(beams, view)) return known.usual;
    constexpr double slender = 1.0 / 3;  // beside the highest one: rails, however many there are, make no floor
    const double least = slender * std::ranges::max(beams, {}, &Beam_s::height).height;
    const auto isSlender = [least](const Beam_s& beam) { return beam.height < least; };
    // With a highest beam of 300 mm, those under 100 mm are slender. They go only if at least two
    // others remain; one deep beam among rails isn't enough to make a floor.
    if (std::ranges::count_if(beams, isSlender) + 1 < std::ssize(beams)) std::erase_if(beams, isSlender);
    const auto isOfLower = [&view](const Beam_s& beam) { return levelNearestTo(double(beam.top), view) < -1; };  // which shows through
    // If all of them belong to the lower level, they are what the plan shows, and they stay. This
    // also keeps `beams` from becoming empty, which the search for the fullest level below relies
    // on.
    if (!std::ranges::all_of(beams, isOfLower)) std::erase_if(beams, isOfLower);
    std::map<long, std::pair<int, int>> levels;  // how many, and the first of them
    for (const Beam_s& beam : beams) {
        auto& [count, first] = levels[beam.top];
        if (!count++) first = beam.part;
    }
    const auto countOf = [](const auto& level) { return level.second.first; };
    auto most = std::ranges::max_element(levels, {}, countOf);
    const double share = double(most->second.first) / double(beams.size());
    // The share of the fullest level times the number of levels is 1 when all hold equally many.
    // Ten beams on five tops, two on each, give 0.2 * 5 = 1: alike. Twenty beams on five tops with
    // twelve on one give 0.6 * 5 = 3: a floor.
    const bool areAlike = share * double(levels.size()) < 1.5;  // an eaves beam comes to the purlins of its row
    // One or two tops never make a slope, three or four do when they are alike. From five on it is
    // also enough that the fullest holds less than a quarter of the beams.
    const bool isSlope = levels.size() > 4 ? areAlike || share < 0.25 : levels.size() > 2 && areAlike;
    constexpr double near = 500;
    // Of this plan is a top less than 500 mm from its height, above or below, as long as no higher
    // level of the grid is nearer to it.
    const auto isOfPlan = [&view](const auto& level) {
        return std::abs(double(level.first) - view.system.origin.z) < near && levelNearestTo(double(level.first), view) < 1;
    };
    auto own = levels | std::views::filter(isOfPlan);  // else the floor of another house beside it may have more beams
    // `base` leads from the iterator of the filtered view back to that of the map, which `most`
    // is.
    if (!isSlope && !isOfPlan(*most) && !own.empty()) most = std::ranges::max_element(own, {}, countOf).base();
    // Undersides and tops are both rounded to whole millimetres, so a slab that rests on its beams
    // has the very same number. Such a level wins over a fuller one, and over a slope as well.
    const auto bearsFloor = [&](const auto& level) { return isOfPlan(level) && undersides.contains(level.first); };
    auto bearing = levels | std::views::filter(bearsFloor);  // there may be more rails of walls
    if (!bearing.empty()) most = std::ranges::max_element(bearing, {}, countOf).base();
    known.usual = isSlope && bearing.empty() ? Usual_s() : Usual_s{most->first, most->second.second};
    return known.usual;
}

// Level means that the corners of the contour lie within 1 mm of the first one's height; then the
// height of the box is the thickness. For a slope the box would be too high, hence the 0, on which
// placeInPlan turns to slopeOfSlab.
double thicknessOfLevel(int slab) {  // 0: it slopes
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<db_corner_s> corners = state().modelLibrary->GetContour(slab);
    const auto isLevel = [&](const db_corner_s& corner) { return std::abs(corner.p.z - corners[0].p.z) < 1; };
    geometry::Extrema_c box;
    return std::ranges::all_of(corners, isLevel) && extentIn({{}, {1, 0, 0}, {0, 1, 0}}, slab, box) ? box.max.z - box.min.z : 0;
}

bool isErectedAlone(int part) {  // however short it is, the site has to know how high; a cleat comes with its beam
    model::Model_i* library = state().modelLibrary;
    return library->GetMainPart(library->GetAssemblyOf(part)) == part;
}

// Asks through valueOf with an element like that of a mark, so the value comes out in the form in
// which marks show it.
std::string valueFor(const char* name, int object, int world) {
    constexpr int attribute = 16;
    drMarkElement_s element;
    element.kind = attribute;
    element.name = name;
    return valueOf(element, {object, world, 0, {}});
}

// Three decimals of a metre show whole millimetres, so -0.4 would read "-0.000"; down to half a
// millimetre below zero the sign is therefore a plus. 3600 gives "+3.600".
std::string levelText(double z) {
    const char* sign = z <= -0.5 ? "-" : "+";
    return sign + (boolOption("QZ_IMPERIAL") ? lengthText(std::abs(z)) : tools::FormatText("%.3f", std::abs(z) / 1000));
}

constexpr double askew = 0.05;  // 3 degrees

// The direction on the sheet decides, not that in the model. A way of (1000, -900) goes to the
// right and is forward; (10, -1000) is within 3 degrees of upright, so y decides, and it is not.
bool isReadForward(const Vector_c& way, const drView_s& plan) {  // from left to right, and upwards what stands upright on the sheet
    const Vector_c seen = geometry::TransformDirection(systemOf(plan.system).toLocal, way);
    return std::abs(seen.x) > askew * std::abs(seen.y) ? seen.x > 0 : seen.y > 0;
}

// Of equal rafters, which lie equally high, the one on the left or below
std::set<int> firstsOfRows(const drView_s& plan) {
    constexpr double same = 1;
    const geoTransformation_t system = systemOf(plan.system);
    struct Rafter_s {
        int part;
        Vector_c start, end;
    };
    // The keys are views of the profiles in the model's own records, so the model must not be
    // changed while this map is in use.
    std::map<std::string_view, std::vector<Rafter_s>> rafters;  // by profile
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, plan.world)) {
        const auto* shown = state().current->store.Get<drPart_s>(id);
        const auto* part = shown ? model().Get<db_part_s>(shown->model) : nullptr;
        std::vector<Vector_c> ends = part ? state().modelLibrary->GetReferenceLine(shown->model) : std::vector<Vector_c>();
        if (ends.size() != 2) continue;
        for (Vector_c& p : ends) p = geometry::TransformPoint(system.toLocal, p);
        // Each line is turned to start on the left, or below if it stands upright. Two equal
        // rafters that were drawn in opposite directions would otherwise not match end by end.
        // Whole millimetres in x keep a tiny slant from deciding.
        if (std::pair(std::lround(ends[1].x), ends[1].y) < std::pair(std::lround(ends[0].x), ends[0].y)) std::swap(ends[0], ends[1]);
        rafters[part->profile].push_back({shown->model, ends[0], ends[1]});
    }
    std::set<int> firsts;
    for (const auto& [profile, row] : rafters)
        for (const Rafter_s& one : row) {
            // `other` comes before when its start lies equally high and to the left, or below at
            // the same x, and its end is offset by the same amount as its start: then both are
            // parallel and equally long.
            const auto isBefore = [&one](const Rafter_s& other) {
                const Vector_c a = other.start - one.start;
                if (std::abs(a.z) >= same || !(a.x < -same || (a.x < same && a.y < -same))) return false;
                return geometry::Distance(a, other.end - one.end) < same;
            };
            // Of equal rafters at x = 0, 5000 and 10000 the last two have one before them, so just
            // the one at 0 tells its levels.
            if (std::ranges::none_of(row, isBefore)) firsts.insert(one.part);
        }
    return firsts;
}

// The set is found once for the plan and asked for each rafter; a new model revision or a change
// in what the drawing shows makes it anew.
bool isFirstOfRow(int rafter, const drView_s& plan) {
    struct Known_s {  // kept: each mark asks
        std::array<uint64_t, 2> moment = {};
        std::set<int> firsts;
    };
    static std::map<int, Known_s> views;  // by identifier
    Known_s& known = views[plan.id];
    const std::array<uint64_t, 2> now = {contentRevision(), state().current->ShownRevision()};
    if (known.moment != now) known = {now, firstsOfRows(plan)};
    return known.firsts.contains(rafter);
}

// As steep as the stringers of stairs, which have steps beside them, and as braces, which have a beam over them.
bool isSteepRafter(int part) {
    constexpr double beam = 500, near = 150;  // beams above it
    constexpr double least = 300, widest = 3500, beside = 400, most = 450;
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    const auto [foot, head] = std::ranges::minmax(line, {}, &Vector_c::z);
    const Vector_c way = head - foot;
    // It is a divisor below, so the part must not stand upright: levelsOfSlope asks only for runs
    // of at least 500.
    const double run = std::hypot(way.x, way.y);
    // Here x runs along the rafter in plan, y goes up from its foot and z across. So a box in it
    // tells at once how far along, how high and how far aside a thing lies.
    const drCoordinateSystem_s along{foot, foot + Vector_c{way.x / run, way.y / run, 0}, foot + Vector_c{0, 0, 1}};
    std::set<long> steps;        // where they lie along it
    geometry::Extrema_c around;  // the plan shows little of what lies above
    for (const Vector_c& p : line) around.Add(p);
    around.Grow(beside);
    for (const int id : state().modelLibrary->ObjectsInBox(around)) {
        geometry::Extrema_c box;
        if (id == part || !model().Get<db_part_s>(id) || !extentIn(along, id, box)) continue;
        const Vector_c size = box.max - box.min, middle = (box.min + box.max) / 2;
        // A beam over a brace covers the middle half of the run, from a quarter to three quarters,
        // with its underside above half the rise. Its width across has to be less than 500 as
        // well, which leaves out roof sheets and slabs.
        const bool isOver = box.min.x < run / 4 && box.max.x > run * 3 / 4 && box.min.y > way.z / 2;
        if (isOver && size.z < beam && box.min.z < near && box.max.z > -near) return false;
        // Near the slope itself: for a rise of 3000 over a run of 4000, a thing whose middle is at
        // x = 2000 has to be less than 400 from the height 1500.
        const bool isBeside = box.min.z < beside && box.max.z > -beside && std::abs(middle.y - middle.x * way.z / run) < beside;
        if (isBeside && size.z > least && size.z < widest && size.x < most && size.y < most) steps.insert(std::lround(middle.x));
    }
    const std::vector<long> places(steps.begin(), steps.end());
    // Three places within less than 900 mm make it a stair: steps at 250, 500 and 750 do. Two
    // things close together, such as cleats, don't, and pieces at the same millimetre count once.
    for (size_t i = 2; i < places.size(); ++i)
        if (double(places[i] - places[i - 2]) < 2 * most) return false;
    return true;
}

// One end of its line. A column that has been moved cuts its rafter short, or lengthens it, and leaves that line as it was drawn: then
// the place at the column's axis.
Vector_c endAtColumn(int rafter, const Vector_c& end, const Vector_c& other) {
    const drCoordinateSystem_s global;
    model::Model_i* library = state().modelLibrary;
    // The way along the rafter in plan, away from this end. `place` below is the distance of the
    // column's axis from the end in this direction, negative when the column stands beyond it.
    const Vector_c way = other - end, inwards = geometry::Normalised({way.x, way.y, 0});
    for (const int id : library->GetComponents(rafter)) {
        const auto* joint = model().Get<db_joint_c_tag>(id);
        geometry::Extrema_c column, steel;
        if (!joint || joint->main == rafter || !library->IsColumn(joint->main) || !extentIn(global, joint->main, column)) continue;
        const bool isDrawnToIt = end.x >= column.min.x && end.x <= column.max.x && end.y >= column.min.y && end.y <= column.max.y;
        const double place = geometry::Dot((column.min + column.max) / 2 - end, inwards), run = geometry::Dot(way, inwards);
        // The column belongs to this end if it lies in the nearer half and the steel begins past
        // its axis. Otherwise it stands at the other end, or the rafter runs over it.
        const bool endsThere =
            place < run / 2 && extentIn({end, end + inwards, end + Vector_c{0, 0, 1}}, rafter, steel) && steel.min.x > place;
        // The place moves along the slope, so its height changes too: with a run of 6000 and a
        // rise of 600, a column 1000 further in gives a place 100 higher. An end that still lies
        // within the column's outline is left alone.
        if (endsThere && !isDrawnToIt) return end + way * (place / run);
    }
    return end;
}

bool isRolledBeam(int part) {
    model::store::Value_t type;
    const std::string* text = state().modelLibrary->GetReportValue(part, "PROFILE_TYPE", type) ? std::get_if<std::string>(&type) : nullptr;
    return text && *text == "I";
}

// The tops of both ends, as one reads the plan. Stairs and braces aren't told.
std::string levelsOfSlope(int part, const drView_s& plan) {
    constexpr double level = 2, steep = 0.36, steepest = 1;  // 20 and 45 degrees
    model::Model_i* library = state().modelLibrary;
    if (library->IsConcrete(part) || library->IsPlate(part) || library->IsContourPlate(part)) return {};
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> line = library->GetReferenceLine(part);
    const solids::Solid_t solid = line.size() == 2 ? plainSolid(part) : nullptr;
    if (!solid) return {};
    const Vector_c way = line.back() - line.front();
    const double run = std::hypot(way.x, way.y), slope = way.z / run;
    // Leaves out what is too short, what rises by less than 2 mm and what is steeper than 45
    // degrees. An upright part has a run near 0 and goes here, before its slope is used.
    if (run < shortestOfFloor || std::abs(way.z) < level || std::abs(slope) > steepest) return {};
    const auto usual = usualLevel(plan);
    // Sloping tops, or none that count, speak for a roof. With a usual level the part is a slope
    // within a floor, and it is told without asking for the first of its row, but no steeper than
    // 20 degrees.
    const bool isRoof = !usual || !usual->part;
    // The line is in global axes: over a run of 6000, more than 300 both in x and in y is askew.
    const bool isAskew = std::min(std::abs(way.x), std::abs(way.y)) > askew * run;
    if (isRoof && isAskew && !isRolledBeam(part)) return {};  // it braces the roof
    if (isRoof && !isFirstOfRow(part, plan)) return {};
    // Between 20 and 45 degrees a rafter, a stringer and a brace look alike by slope alone, so
    // what lies around the part has to decide. That search is the costly one and comes last.
    if (std::abs(slope) > steep && (!isRoof || !isSteepRafter(part))) return {};
    double above = -1e300;  // its top face over the line
    for (const Vector_c& p : solid->vertices) {
        const double place = ((p.x - line.front().x) * way.x + (p.y - line.front().y) * way.y) / run;
        // Measured straight up from the sloping line: on a slope of 0.1, a corner 1000 along and
        // 250 above the start lies 250 - 100 = 150 over it. The greatest of these is added at both
        // ends.
        above = std::max(above, p.z - line.front().z - place * slope);
    }
    const bool isForward = isReadForward(way, plan);
    // The second call takes the ends the other way round, because endAtColumn works on its first
    // point and looks from there towards the other.
    const double start = endAtColumn(part, line.front(), line.back()).z + above,
                 end = endAtColumn(part, line.back(), line.front()).z + above;
    return '(' + levelText(isForward ? start : end) + " / " + levelText(isForward ? end : start) + ')';
}

// Thickness and top of both edges of a roof, in the same order
std::string slopeOfSlab(int slab, const drView_s& plan) {
    // The normal's part straight up: 0.7 lets slopes up to about 45 degrees through. Steeper
    // plates, and contours without three corners, get no text.
    constexpr double steepest = 0.7;  // cosine
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<db_corner_s> corners = state().modelLibrary->GetContour(slab);
    const solids::Solid_t solid = corners.size() > 2 ? plainSolid(slab) : nullptr;
    if (!solid) return {};
    Vector_c normal = normalOfOutline(corners);
    // The outline may run either way round; from here on the normal points up, so `high` is the
    // upper face and `low` the lower one.
    if (normal.z < 0) normal = normal * -1.0;
    if (normal.z < steepest) return {};
    double low = 1e300, high = -1e300;  // of its faces, from the plane in which it was drawn
    for (const Vector_c& p : solid->vertices) {
        const double away = geometry::Dot(p - corners[0].p, normal);
        low = std::min(low, away);
        high = std::max(high, away);
    }
    // A normal that points up leans downhill, so its level part turned round points uphill. The
    // corners with the least and the greatest value that way stand for the lower and the upper
    // edge.
    const auto rise = [&normal](const db_corner_s& corner) { return geometry::Dot(corner.p, {-normal.x, -normal.y, 0}); };
    const auto [lowest, highest] = std::ranges::minmax(corners, {}, rise);
    const bool isForward = isReadForward({-normal.x, -normal.y, 0}, plan);
    // `high` is measured at right angles to the roof; divided by normal.z it becomes a height. 200
    // mm on a roof with a normal.z of 0.8 are 250 mm straight up. The thickness stays at right
    // angles.
    const double above = high / normal.z, first = (isForward ? lowest : highest).p.z, last = (isForward ? highest : lowest).p.z;
    return lengthText(std::round(high - low)) + " (" + levelText(first + above) + " / " + levelText(last + above) + ')';
}

// Where the drawing isn't marked as a plan of anchors this is 0, and placeInPlan goes on with the
// part itself. Of the assembly's bolts those count that have an object in this view.
int basePlateOf(int column, int world) {  // in a plan of anchor bolts; 0: it stands on none that the plan shows
    const DrawingDb_c& db = *state().current;
    const auto* d = db.store.Get<drDrawing_s>(db.PropertiesId());
    model::Model_i* library = state().modelLibrary;
    const int assembly = d && d->views.IsAnchorPlanDrawing ? library->GetAssemblyOf(column) : 0;
    if (!assembly) return 0;
    // A set, since a group of bolts comes up at each part of the assembly that it joins.
    std::set<int> anchors;
    for (const int part : objectsOf(KIND_ASSEMBLY, assembly))
        for (const int bolts : library->GetBolts(part))
            if (all().GetDrawingObjectOf(bolts, world)) anchors.insert(bolts);
    return lowestPlateOn({anchors.begin(), anchors.end()}, column);
}

// Where the marks of footings with their sizes would run into each other, the first one of equal footings tells the size of all.
std::set<int> footingsWithoutSize(const drView_s& plan) {
    // In millimetres on paper: at a scale of 100 two footings are too close when their middles are
    // less than 5500 apart in x and 800 in y.
    constexpr double length = 55, height = 8;  // of such a mark, with air above and below it
    struct Pad_s {
        Vector_c at;
        int id = 0;
    };
    std::vector<Pad_s> there;
    std::map<std::tuple<std::string, std::string, long>, std::vector<Pad_s>> equal;  // by mark and, while that isn't numbered, size
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, plan.world)) {
        const auto* shown = state().current->store.Get<drPart_s>(id);
        const auto* part = shown ? model().Get<db_part_s>(shown->model) : nullptr;
        geometry::Extrema_c box;
        if (!part || familyOf(*part) != Family_e::PadFooting || !extentIn(plan.system, shown->model, box)) continue;
        there.push_back({(box.min + box.max) / 2, shown->model});
        const std::string mark = all().GetPositionText(shown->model, 1);
        equal[{mark, part->profile, std::lround(box.max.z - box.min.z)}].push_back(there.back());
    }
    std::set<int> silent;
    for (const auto& [size, pads] : equal) {
        // Any footing beside it counts, of whatever size, because its mark takes up room just the
        // same.
        const auto isCrowded = [&](const Pad_s& pad) {
            return std::ranges::any_of(there, [&](const Pad_s& other) {
                return other.id != pad.id && std::abs(other.at.x - pad.at.x) < length * plan.scale &&
                       std::abs(other.at.y - pad.at.y) < height * plan.scale;
            });
        };
        // One crowded footing is enough to silence its whole group of equals, also those that
        // stand free. If none is crowded, each tells its size.
        if (std::ranges::none_of(pads, isCrowded)) continue;
        // The leftmost, and of those at the same x the lowest: it tells the size for the others.
        const int first = std::ranges::min(pads, {}, [](const Pad_s& pad) { return std::pair(std::lround(pad.at.x), pad.at.y); }).id;
        for (const Pad_s& pad : pads)
            if (pad.id != first) silent.insert(pad.id);
    }
    return silent;
}

bool hasMarkOfSeveral(int footing, const drView_s& plan) {
    const auto& store = state().current->store;
    return std::ranges::any_of(store.Referrers(all().GetDrawingObjectOf(footing, plan.world), GR_O_MARK), [&](int id) {
        const auto* mark = store.Get<drMark_s>(id);
        return mark && !mark->merged.empty();
    });
}

// The scale belongs to what is compared, since the room of a mark is measured on paper.
// hasMarkOfSeveral is asked outside of what is kept: a footing whose mark stands for several tells
// the size though its group is silent.
bool tellsSize(int footing, const drView_s& plan) {
    struct Known_s {  // kept: each mark asks
        uint64_t model = 0, shown = 0;
        double scale = 0;
        std::set<int> silent;
    };
    static std::map<int, Known_s> views;  // by identifier
    Known_s& known = views[plan.id];
    const DrawingDb_c& db = *state().current;
    if (known.model != contentRevision() || known.shown != db.ShownRevision() || known.scale != plan.scale)
        known = {contentRevision(), db.ShownRevision(), plan.scale, footingsWithoutSize(plan)};
    return !known.silent.contains(footing) || hasMarkOfSeveral(footing, plan);
}

}  // namespace

// Goes together with placeInPlan: beams at this level get no text there, because this line tells
// it for them. It is empty where tops slope, as each beam then tells its own.
std::string topOfSteel(int world) {
    const drView_s* plan = planOf(world);
    const auto usual = plan ? usualLevel(*plan) : std::nullopt;
    return usual && usual->part ? callbacks().GetLabelString("albl_Top_of_steel") + ' ' + valueFor("TOP_LEVEL_GLOBAL", usual->part, world)
                                : std::string();
}

std::string sizeOfPadFooting(int object, int world) {
    const auto* part = model().Get<db_part_s>(object);
    if (!part || familyOf(*part) != Family_e::PadFooting) return {};
    const std::string profile = valueFor("PROFILE", object, world);
    const char* by = profile.find('*') == std::string::npos ? " x " : "*";  // inches by feet
    return profile + by + valueFor("LENGTH", object, world);
}

// Takes out the size with the space behind it, just as placeInPlan puts them together, and leaves
// the level. For a part that is no pad footing the size is empty, `size` is a lone space, and the
// text stays as it is.
std::string withoutSize(int footing, int world, std::string text) {
    const std::string size = sizeOfPadFooting(footing, world) + ' ';
    if (const size_t at = size.size() > 1 ? text.find(size) : text.npos; at != text.npos) text.erase(at, size.size());
    return text;
}

// The first case that fits decides. A column in a plan of anchors tells the underside of its base
// plate; footings and slabs tell sizes and levels by family; the rest is steel, or gets no text.
std::string placeInPlan(int object, int world) {
    const drView_s* plan = planOf(world);
    const auto* part = plan ? model().Get<db_part_s>(object) : nullptr;
    if (!part) return {};
    if (const int plate = basePlateOf(object, world)) return '(' + valueFor("BOTTOM_LEVEL_GLOBAL", plate, world) + ')';
    const Family_e family = familyOf(*part);
    const auto level = [&] { return '(' + valueFor("TOP_LEVEL_GLOBAL", object, world) + ')'; };
    // Both cases are about room: above a scale of 250 no pad footing tells its size, below that
    // the silent ones of a crowded group don't.
    if (family == Family_e::PadFooting && (isOfLargeBuilding(*plan) || !tellsSize(object, *plan))) return level();
    if (family == Family_e::PadFooting) return sizeOfPadFooting(object, world) + ' ' + level();
    if (family == Family_e::StripFooting) return valueFor("PROFILE", object, world) + ' ' + level();
    if (family == Family_e::Slab) {
        const double thickness = thicknessOfLevel(object);
        // The top of a drop panel meets the floor, which tells its own level; so the panel tells
        // how far down it reaches.
        if (thickness > 0 && isDropPanel(object))
            return lengthText(std::round(thickness)) + " (" + callbacks().GetLabelString("albl_Underside") + ' ' +
                   valueFor("BOTTOM_LEVEL_GLOBAL", object, world) + ')';
        return thickness > 0 ? lengthText(std::round(thickness)) + ' ' + level() : slopeOfSlab(object, *plan);
    }
    // A railing that the plan cuts bears its mark at a lower rail: the level is still that of its top. Of a window's frame it is the head
    // that the plan shows, whichever of its rails was first.
    const int assembly = state().modelLibrary->GetAssemblyOf(object), main = state().modelLibrary->GetMainPart(assembly);
    const auto ofMain = main ? beamOf(main, 0) : std::nullopt, shown = beamOf(object, 0);
    // The main part stands in when this one isn't a level beam itself, or when it is a rail of a
    // railing that lies no higher than the main one.
    const bool isOfTop = ofMain && (!shown || (shown->top <= ofMain->top && model::objects::BelongsToRailing(object)));
    // Just the part that bears the assembly's mark takes the main part's level; the others go on
    // with their own.
    if (isOfTop && bearerOfMark(assembly, *plan) == object) object = main;
    const auto beam = beamOf(object, isErectedAlone(object) ? 0 : shortestOfFloor);
    const auto usual = usualLevel(*plan);
    // No level beam: a main part may still be a rafter and tell both ends, while lesser pieces
    // stay silent.
    if (!beam) return isErectedAlone(object) ? levelsOfSlope(object, *plan) : std::string();
    // A beam at the usual level stays silent, and so does one in a plan without any. On a slope
    // `part` is 0, and each beam tells its top.
    return usual && (!usual->part || beam->top != usual->level) ? level() : std::string();
}

bool isDropPanel(int panel) {
    constexpr double same = 1, lower = 10;
    const auto extentOf = [](int id) {
        const auto* part = model().Get<db_part_s>(id);
        geometry::Extrema_c box;
        const bool isSlab = part && familyOf(*part) == Family_e::Slab && extentIn({{}, {1, 0, 0}, {0, 1, 0}}, id, box);
        return isSlab ? box : geometry::Extrema_c();
    };
    const auto areaOf = [](const geometry::Extrema_c& box) { return (box.max.x - box.min.x) * (box.max.y - box.min.y); };
    // extentOf gives an empty box for what is no slab, so this also turns away other parts.
    const geometry::Extrema_c own = extentOf(panel);
    if (own.IsEmpty() || thicknessOfLevel(panel) <= 0) return false;  // a flight of stairs isn't level
    geometry::Extrema_c around = own;
    around.Grow(same);
    const Vector_c head{(own.min.x + own.max.x) / 2, (own.min.y + own.max.y) / 2, own.max.z};
    return std::ranges::any_of(state().modelLibrary->ObjectsInBox(around), [&](int floor) {
        const geometry::Extrema_c box = floor == panel ? geometry::Extrema_c() : extentOf(floor);
        // The floor has to be more than twice as large, hold the middle of the panel's top within
        // its outline and depth, and end more than 10 mm above the panel's underside. A panel from
        // 2500 to 2700, 3 by 3 m, under a floor from 2700 to 3000, 8 by 8 m, passes: 18 < 64 m².
        return !box.IsEmpty() && 2 * areaOf(own) < areaOf(box) && head.x > box.min.x && head.x < box.max.x && head.y > box.min.y &&
               head.y < box.max.y && head.z > box.min.z - same && head.z < box.max.z + same && own.min.z < box.min.z - lower &&
               thicknessOfLevel(floor) > 0;
    });
}

namespace {

// Turns upright views whose grid line has been turned. A line lies in its view when it is at right
// angles to the sight, that is, when the dot product is 0; more than 0.001, about 0.06 degrees,
// means that it has turned. Plans and levels are left out.
void followTurnedLine(const drView_s& view, const std::vector<GridLine_s>& lines) {
    const auto line = std::ranges::find(lines, gridPlaneOf(view), &GridLine_s::plane);
    const Vector_c sight = geometry::TransformDirection(systemOf(view.system).toGlobal, {0, 0, 1});
    if (!gridPlaneOf(view) || line == lines.end() || line->axis == upwards || std::abs(sight.z) > 0.001) return;
    if (std::abs(geometry::Dot(geometry::Normalised(line->b - line->a), sight)) > 0.001) turnWithLine(view.id, *line);
}

}  // namespace

void followGridPlanes() {
    DrawingDb_c& db = *state().current;
    const std::vector<GridLine_s> lines = gridLines();
    for (const int id : all().GetViews()) {
        const drView_s* shown = db.ViewById(id);
        if (!shown || shown->part_id || shown->view_type != GR_V_MODEL || !shown->curve.empty() || cutsOut(*shown)) continue;
        followTurnedLine(*shown, lines);
        // Read after followTurnedLine, which may have turned the view; what follows measures from
        // where it lies now.
        const drView_s view = *db.ViewById(id);
        const geoMatrix4x3_t toGlobal = systemOf(view.system).toGlobal;
        const Vector_c normal = geometry::TransformDirection(toGlobal, {0, 0, 1});
        // Levels go with views from above or below, other lines with upright ones, and the line
        // has to run within the plane of the view.
        const auto isParallel = [&normal](const GridLine_s& line) {
            const bool isLevel = line.axis == upwards, isSeenFlat = std::abs(normal.z) > 0.999;
            return isLevel == isSeenFlat && std::abs(geometry::Dot(geometry::Normalised(line.b - line.a), normal)) < 0.001;
        };
        // With its sign: how far the view has to go along its normal to reach the line.
        const auto away = [&](const GridLine_s& line) { return geometry::Dot(line.a - toGlobal.t, normal); };
        const auto isHere = [&](const GridLine_s& line) { return line.plane && isParallel(line) && std::abs(away(line)) < 0.5; };
        const auto* noted = std::get_if<int32_t>(db.store.Find(id)->Attribute(planeOfView));
        const auto* label = std::get_if<std::string>(db.store.Find(id)->Attribute(labelOfPlane));
        // The line that was noted, wherever it has got to. It must still be parallel, or moving
        // the view along its normal wouldn't bring it there.
        const auto isOwn = [&](const GridLine_s& line) { return noted && line.plane == *noted && isParallel(line); };
        const auto isNamesake = [&](const GridLine_s& line) {
            return isHere(line) && model::objects::WithNewLabel(view.name, line.label, "") != view.name;
        };
        const auto own = std::ranges::find_if(lines, isOwn);
        // Several grids may have a line in the same plane. The one that the view's name leads to
        // comes first, then one whose label is in the name, then whichever lies there.
        auto here = std::ranges::find(lines, model::objects::LineOfView(view.name), &GridLine_s::plane);
        if (here == lines.end() || !isHere(*here)) here = std::ranges::find_if(lines, isNamesake);
        if (here == lines.end()) here = std::ranges::find_if(lines, isHere);
        const auto gridOf = [](int plane) { return model().Find(plane) ? model().Get<db_plane_s>(plane)->grid : 0; };
        // The label counts for more than the noted plane here: if a level of the same label now
        // lies in the view and comes from the same grid, the view stays with it instead of
        // following the noted one away.
        const bool isReplaced = here != lines.end() && here->axis == upwards && label && here->label == *label &&  // by another level there
                                (own == lines.end() || gridOf(here->plane) == gridOf(own->plane));
        auto line = own == lines.end() || isReplaced ? here : own;
        if (noted && own == lines.end() && label && !label->empty() && std::abs(normal.z) < 0.999) {  // gone: it may come back by its name
            // A plane with a greater number than the noted one is taken as made later. Without
            // this, a line of the same label in an older grid would draw the view to itself.
            const auto isBack = [&](const GridLine_s& one) { return one.label == *label && one.plane > *noted && isParallel(one); };
            const bool isOfLaterGrid = here != lines.end() && gridOf(here->plane) > *noted;
            line = std::ranges::find_if(lines, isBack);
            // If neither is found, `line` stays at the end: the view keeps its place, its name and
            // its note until the line is back.
            if (line == lines.end() && isOfLaterGrid) line = here;
        }
        if (line == lines.end()) continue;
        const bool isNoted = noted && *noted == line->plane && label && *label == line->label;
        // A view at 5000 whose line is now at 6000 moves by 1000; its details go with it.
        if (!isHere(*line)) moveWithDetails(view, normal * away(*line));
        if (isNoted) continue;
        // On the first meeting no label was noted, so there is nothing to replace in the name, and
        // just the notes are written.
        if (label && !line->label.empty()) {
            // Read again, because moving may have changed the record; writing back `view` would
            // return it to its former place.
            drView_s named = *db.ViewById(id);
            named.name = model::objects::WithNewLabel(view.name, *label, line->label);
            db.store.Update(named);
        }
        // `noted` and `label` point to the attributes that are replaced here, so these writes have
        // to come last.
        db.store.SetAttribute(id, planeOfView, int32_t(line->plane));
        db.store.SetAttribute(id, labelOfPlane, line->label);
    }
}

// 0 where nothing was noted. The view has to be in the store, since what Find returns is used at
// once.
int gridPlaneOf(const drView_s& view) {
    const auto* noted = std::get_if<int32_t>(state().current->store.Find(view.id)->Attribute(planeOfView));
    return noted ? *noted : 0;
}

bool liesOnGrid(const drView_s& view) { return gridPlaneOf(view); }

// A noted label counts as long as the name still ends with it; after the view has been given
// another name the answer is empty.
std::string labelInName(const drView_s& view) {
    const auto* label = std::get_if<std::string>(state().current->store.Find(view.id)->Attribute(labelOfPlane));
    return label && endsWithLabel(view.name, *label) ? *label : std::string();
}

std::string gridPlaneText(int plane) {
    for (const GridLine_s& line : gridLines()) {
        if (line.plane != plane) continue;
        if (line.axis == upwards) return std::to_string(std::lround(line.a.z)) + ' ' + line.label;
        // The point of the line that is nearest to the origin doesn't depend on where its ends
        // are: a line at x = 6000 gives "6000 0" whether it starts at y = -500 or at 0. So the
        // text changes when the line moves, not when it is made longer.
        const Vector_c way = geometry::Normalised(line.b - line.a), nearest = line.a - way * geometry::Dot(line.a, way);  // to the origin
        return std::to_string(std::lround(nearest.x)) + ' ' + std::to_string(std::lround(nearest.y));
    }
    return {};
}

// Pairs of plane and place, with a semicolon after each direction, as in "11 0 12 6000 ;21 0 22
// 5000 ;". followedLines reads this form. Without lines in one of the directions it is empty, and
// followGridEnds then leaves the view alone.
std::string linesOfGridIn(const drCoordinateSystem_s& system) {
    std::string lines;
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        const std::vector<GridPlace_s> places = gridPlaces(system, axis);
        if (places.empty()) return {};
        for (const GridPlace_s& place : places) lines += std::to_string(place.plane) + ' ' + std::to_string(std::lround(place.at)) + ' ';
        lines += ';';
    }
    return lines;
}

drBox_s followedLines(const drCoordinateSystem_s& system, drBox_s area, const std::string& linesBefore) {
    std::istringstream before(linesBefore);
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        const std::vector<GridPlace_s> now = gridPlaces(system, axis);
        std::vector<GridPlace_s> was;
        std::string text;
        if (linesBefore.find(';') == std::string::npos) {  // of earlier releases: the ends alone
            double first, last;
            if (before >> first >> last) was = {{0, first, false}, {0, last, false}};
        } else if (std::getline(before, text, ';')) {
            std::istringstream in(text);
            for (GridPlace_s line{}; in >> line.plane >> line.at;) was.push_back(line);
        }
        if (was.empty() || now.empty()) break;
        // With lines at 0, 6000 and 12000 that are now at 0, 7000 and 13000, an edge at 12800 lies
        // beyond the last one and goes 1000 with it. One at 6500 follows the line at 6000. One at
        // 3000 is 3000 from the nearest line and stays.
        const auto wayOf = [&](double edge) {
            constexpr double beside = 1500;  // else it lies anywhere in a bay
            if (edge <= was.front().at) return now.front().at - was.front().at;
            if (edge >= was.back().at) return now.back().at - was.back().at;
            const auto line = std::ranges::min_element(was, {}, [edge](const GridPlace_s& one) { return std::abs(one.at - edge); });
            const auto same = std::ranges::find(now, line->plane, &GridPlace_s::plane);
            // A line that is gone from the grid moves nothing.
            return same == now.end() || std::abs(line->at - edge) > beside ? 0 : same->at - line->at;
        };
        const double low = wayOf(area.min.*axis), high = wayOf(area.max.*axis);
        area.min.*axis += low;
        area.max.*axis += high;
    }
    return area;
}

namespace {

constexpr const char* heightOverLevel = "__height over level";  // of the lower end of a plan: the level's plane, that height, its depth

// A plan that reaches down to the level below it goes on doing so in another storey: parts between two levels keep their height over that.
void followLevelBelow(int id, const std::vector<GridLine_s>& lines) {
    Store_c& store = state().current->store;
    drView_s view = *state().current->ViewById(id);
    const double own = view.system.origin.z;
    // For plans that look straight down and follow both their area and a level of the grid; the
    // others keep their depth.
    if (!followsArea(view) || cutsOut(view) ||
        !(geometry::Cross(view.system.xPoint - view.system.origin, view.system.yPoint - view.system.origin).z > 0.999) ||
        !gridPlaneOf(view))
        return;
    const auto* noted = std::get_if<std::string>(store.Find(id)->Attribute(heightOverLevel));
    std::istringstream in(noted ? *noted : "");
    int plane = 0;
    double over = 0, depth = 0;
    // The depth has to be the noted one still. If it has been changed since, that depth stands,
    // and below it is noted in place of the old one.
    const bool isNoted(in >> plane >> over >> depth), isAsNoted = isNoted && std::abs(depth - view.restriction.min.z) < 0.01;
    const auto level = std::ranges::find_if(lines, [&](const GridLine_s& line) { return line.plane == plane && line.axis == upwards; });
    // A plan at 4000 that ended 200 above the level at 0 had a depth of -3800. When its own level
    // goes up to 5000, the new depth is 0 + 200 - 5000 = -4800. A result that isn't at least 1 mm
    // below the plan isn't taken.
    if (const double now = isAsNoted && level != lines.end() ? level->a.z + over - own : 0; now < -1 && std::abs(now - depth) > 0.01) {
        view.restriction.min.z = now;
        store.Update(view);
    }
    const double end = own + view.restriction.min.z;
    const GridLine_s* below = nullptr;
    // The highest level that lies under the plan and no higher than its lower end, give or take 1
    // mm.
    for (const GridLine_s& line : lines)
        if (line.axis == upwards && line.plane && line.a.z < end + 1 && line.a.z < own - 1 && (!below || line.a.z > below->a.z))
            below = &line;
    constexpr double reached = 500;
    std::ostringstream out;
    // Twelve digits, because the depth is compared within 0.01 when it is read back: with the
    // usual six, -12345.67 would return as -12345.7 and pass for a change. If the end lies 500 or
    // more above the level, the text stays empty and the tie is dropped.
    if (below && end - below->a.z < reached)
        out << std::setprecision(12) << below->plane << ' ' << end - below->a.z << ' ' << view.restriction.min.z;
    if (out.str() != (noted ? *noted : "")) store.SetAttribute(id, heightOverLevel, out.str());
}

}  // namespace

void followGridEnds() {
    DrawingDb_c& db = *state().current;
    const std::vector<GridLine_s> levels = gridLines();
    for (const int id : all().GetViews()) {
        followLevelBelow(id, levels);
        // Read after followLevelBelow, which may have written a new depth; a copy from before
        // would undo that when it is stored below.
        drView_s view = *db.ViewById(id);
        const std::string ends = followsArea(view) && !cutsOut(view) ? linesOfGridIn(view.system) : "";
        if (ends.empty()) continue;
        const auto* noted = std::get_if<std::string>(db.store.Find(id)->Attribute(endsOfGrid));
        if (noted && *noted == ends) continue;
        // The first time there is nothing to compare with: the lines are noted, and the area
        // stays.
        if (noted) {
            view.restriction = followedLines(view.system, view.restriction, *noted);
            db.store.Update(view);
        }
        db.store.SetAttribute(id, endsOfGrid, ends);
    }
}

void followLevelNames() {
    DrawingDb_c& db = *state().current;
    std::map<std::string, double> levels;
    // Where two grids have the same label, `emplace` keeps the height of the first.
    for (const GridLine_s& line : gridLines())
        if (line.axis == upwards && isHeight(line.label)) levels.emplace(line.label, line.a.z);
    for (const int id : all().GetViews()) {
        const drView_s* plan = planOf(all().GetWorldOfView(id));
        if (!plan) continue;
        // A name without a space gives npos, and npos + 1 is 0: the whole name is then the word.
        const size_t last = plan->name.rfind(' ') + 1;
        const std::string word = plan->name.substr(last);
        const auto* level = std::get_if<std::string>(db.store.Find(id)->Attribute(levelInName));
        const bool isNoted = level && *level == word;
        if (levels.contains(word) && !isNoted) db.store.SetAttribute(id, levelInName, word);
        // Goes on only when the last word was noted as a level and no level has it any more: the
        // label has changed. Other names are left as they are.
        if (levels.contains(word) || !isNoted) continue;
        const geoTransformation_t system = systemOf(plan->system);
        const auto isShown = [&](const auto& level) {
            const double z = geometry::TransformPoint(system.toLocal, {0, 0, level.second}).z;
            return z > plan->restriction.min.z && z < plan->restriction.max.z;
        };
        // The new label is sought by place: it has to be the one level within the depth of the
        // plan. With "PLAN +3600" and just "+3800" in there, the name becomes "PLAN +3800"; with
        // none or two it can't be told, and the name stays.
        if (std::ranges::count_if(levels, isShown) != 1) continue;
        drView_s named = *plan;
        named.name.replace(last, std::string::npos, std::ranges::find_if(levels, isShown)->first);
        db.store.Update(named);
        db.store.SetAttribute(id, levelInName, named.name.substr(last));
    }
}

// Taken before the views change their names and handed to nameAfterViews afterwards. In a drawing
// of one object the views that have a part_id are left out.
ViewNames_t namesOfModelViews() {
    ViewNames_t names;
    const bool isOfOne = state().current->Properties().object != 0;
    for (const int id : all().GetViews())
        if (const drView_s* view = state().current->ViewById(id); view && (view->part_id ? !isOfOne : view->view_type == GR_V_MODEL))
            names[id] = view->name;
    return names;
}

// The drawing's name may be a list of its views' names. It is taken apart at the commas, and each
// piece that equals a former name of a view is replaced: "+3600, +7200" becomes "+3800, +7200".
void nameAfterViews(const ViewNames_t& before) {
    constexpr std::string_view between = ", ";
    DrawingDb_c& db = *state().current;
    // Views may have the title in front of their names where the drawing's name doesn't, so both
    // sides are compared without it.
    const auto withoutTitle = [title = viewTitle(KIND_GENERAL) + ' '](const std::string& name) {
        return name.starts_with(title) ? name.substr(title.size()) : name;
    };
    std::map<std::string, std::string> names;
    for (const auto& [id, was] : before)
        if (const drView_s* view = db.ViewById(id); view && view->name != was) names[withoutTitle(was)] = withoutTitle(view->name);
    drDrawing_s drawing = db.Properties();
    if (names.empty() || drawing.object) return;
    const std::string former = std::exchange(drawing.name, "");
    for (size_t from = 0, to = 0; to != std::string::npos; from = to + between.size()) {
        to = former.find(between, from);
        const std::string name = former.substr(from, to == std::string::npos ? to : to - from);
        if (from) drawing.name += between;
        // Whole pieces are looked up in one pass, so "+36" isn't found within "+3600", and two
        // views that have swapped names don't run into each other.
        drawing.name += names.contains(name) ? names.at(name) : name;
    }
    if (drawing.name == former) return;
    db.store.Update(drawing);
    // Noted only while the model's record of this drawing still has the former name; if it has
    // another one, there is no note.
    if (const auto* listed = model().Get<db_drawing_c_tag>(db.drawing); listed && listed->name == former)
        db.store.SetMeta(nameBeforeLevelMoved, former);
}

}  // namespace drawings
