// Views that are cut out of others: sections and details.

#include <algorithm>
#include <array>
#include <cmath>
#include <set>
#include <string>
#include <string_view>
#include <tuple>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/curve.h"
#include "plana/making/cut_faces.h"
#include "plana/making/details.h"
#include "plana/making/family.h"
#include "plana/making/making.h"
#include "plana/making/round_walls.h"
#include "plana/making/shapes.h"
#include "plana/making/stirrups.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"

using geometry::Cross;
using geometry::Dot;

namespace drawings {

namespace {

// A view with other axes; all of them in the system of the source.
void turn(drView_s& view, const drView_s& source, const Vector_c& origin, const Vector_c& x, const Vector_c& y) {
    const geoTransformation_t system = systemOf(source.system);
    const auto global = [&system](const Vector_c& p) { return geometry::TransformPoint(system.toGlobal, p); };
    view.system = view.display_system = {global(origin), global(origin + x), global(origin + y)};
    view.part_id = source.part_id;
    view.drawing_group = source.drawing_group;
    view.placement |= source.placement & (DR_VIEW_SINGLE_PART | DR_VIEW_SINGLE_PART_2);
    view.curve = source.curve;
    view.id = view.state = view.world = 0;
    view.cuts_x.clear();
    view.cuts_y.clear();
}

template <class Mark>
void addMovedNames(std::string Mark::*name, std::set<std::string>& names) {
    for (const int id : all().GetObjectIds(Mark().type))
        if (Mark mark; all().ReadRecord(id, mark) && mark.drawing) names.insert(mark.*name);
}

int nextGroup(int type) {  // of sections or details, each with letters of its own
    int last = 0;
    for (const int id : all().GetViews())
        if (const drView_s* view = state().current->ViewById(id); view->view_type == type) last = std::max(last, view->cut_group);
    return nextCut(type, last);
}

bool insertSection(drView_s& view, drSectionMark_s& mark, const std::vector<int>& shown) {
    view.cut_group = view.cut_group ? view.cut_group : nextGroup(GR_V_SECTION);
    if (mark.label_text.empty()) mark.label_text = nameOfCut(state().current->Properties().cut.label_text, view.cut_group);
    if (view.name.empty()) view.name = mark.label_text;
    if (mark.label != drLabel_s()) view.label = mark.label;  // the settings of the mark have more to say than the view's
    if (!addView(view, shown)) return false;
    mark.made_view = view.id;
    return state().current->Insert(mark) != 0;
}

bool isSteel(int object) { return model().Get<db_part_s>(object) && hatchOfMaterial(object) == std::string_view("steel"); }

bool isCutWall(int object, const drView_s& view) {
    const auto* part = model().Get<db_part_s>(object);
    geometry::Extrema_c box;
    return part && familyOf(*part) == Family_e::Wall && state().modelLibrary->IsConcrete(object) && extentIn(view, object, box) &&
           box.min.z < -1 && box.max.z > 1;
}

// Whoever builds a house reads a section as cut at its line, however far before that its box begins. Where steel stands before or on the
// line and it cuts no walls, one wants to see that steel whole, with its plates and bolts.
void beginAtLine(drView_s& view, int kind) {
    if (view.box.min.z >= 0 || view.box.max.z <= 0) return;
    drView_s before = view;
    before.box.min.z = 0;
    const bool isOfConcrete = view.part_id && state().modelLibrary->IsConcrete(mainPartOf(view.part_id));
    const std::vector<int> shown = isOfConcrete ? std::vector<int>() : shownIn(before, kind);
    if (std::ranges::none_of(shown, isSteel) || std::ranges::any_of(shown, [&view](int object) { return isCutWall(object, view); }))
        view.box.max.z = 0;
}

// One looks at the arc from the right of the way along it. The view shows all of it.
bool makeCurvedSection(drView_s& view, drSectionMark_s& mark, const drView_s& source, const drDrawing_s& d) {
    solids::Arc_s arc;
    const auto flat = [](const Vector_c& p) { return Vector_c{p.x, p.y, 0}; };
    const Vector_c points[] = {flat(mark.start), flat(mark.middle), flat(mark.end)};
    if (!solids::ArcThrough(points[0], points[1], points[2], arc) || arc.half < 1) return false;
    const double outside = arc.up.z > 0 ? 1 : -1;  // counter-clockwise the right side is the outer one
    double from = -d.cut.cut_depth_plus, to = d.cut.cut_depth_minus;
    const bool isPicked = !(view.box.min == view.box.max);
    if (isPicked) {
        const auto depth = [&](const Vector_c& p) { return outside * Dot(arc.Flat(flat(p)) - arc.middle, arc.out); };
        std::tie(from, to) = std::minmax({depth(view.box.min), depth(view.box.max)});
    }
    const Vector_c up{0, 0, 1};
    const geoTransformation_t system = systemOf(source.system);
    turn(view, source, arc.middle, arc.along, up);
    view.curve.clear();
    for (const Vector_c& p : points) view.curve.push_back(geometry::TransformPoint(system.toGlobal, p));
    view.view_type = GR_V_SECTION;
    view.box.min = {-arc.half, source.box.min.z, from};
    view.box.max = {arc.half, source.box.max.z, to};
    if (isPicked) beginAtLine(view, d.kind);
    const std::vector<int> shown = shownIn(view, d.kind);
    limitBox(view, shown);
    const double middle = (view.box.min.y + view.box.max.y) / 2, half = (view.box.max.y - view.box.min.y) / 2;
    view.box.min.x = -arc.half;
    view.box.max.x = arc.half;
    view.box.min.y = -half;
    view.box.max.y = half;
    view.display_box = view.box;
    const std::vector<Vector_c> curve = view.curve;
    turn(view, source, arc.middle + up * middle, arc.along, up);
    view.curve = curve;
    return insertSection(view, mark, shown);
}

// Where a thing has its top, whichever of its views one cuts: as it's built, else as its front view shows it. In the coordinates of the
// view
Vector_c topward(const drView_s& view) {
    Vector_c top{0, 0, 1};
    if (view.part_id) {
        const drCoordinateSystem_s front = frontSystem(view.part_id, state().current->Properties().views);
        const bool isLying = isSeenFromAbove(view.part_id, front);
        top = geometry::TransformDirection(systemOf(front).toGlobal, isLying ? Vector_c{0, 0, 1} : Vector_c{0, 1, 0});
    }
    return geometry::TransformDirection(systemOf(view.system).toLocal, top);
}

bool isPlan(const drView_s& view) { return !view.part_id && topward(view).z > 0.9; }

// Of what lies close under a level
template <class IsMeant_t>
double undersideBelow(const drView_s& plan, const geometry::Extrema_c& strip, double level, double apart, IsMeant_t isMeant) {
    constexpr double joint = 30, thickest = 1500;
    double underside = level;
    geometry::Extrema_c there;
    there.Add(Vector_c{strip.min.x, strip.min.y, level - apart});
    there.Add(Vector_c{strip.max.x, strip.max.y, level + joint});
    for (const int id : objectsNear(plan.system, there, "")) {
        geometry::Extrema_c own;
        const auto* part = model().Get<db_part_s>(id);
        if (part && extentIn(plan.system, id, own) && own.Overlaps(there) && own.max.z > level - apart && own.max.z < level + joint &&
            own.max.z - own.min.z < thickest && isMeant(id, *part, own))
            underside = std::min(underside, own.min.z);
    }
    return underside;
}

// Of the base plates, the floor and the footings on which all ends that a section shows: a plan that begins on them doesn't show them.
double undersideOfSupport(const drView_s& plan, const geometry::Extrema_c& strip, double bottom) {
    constexpr double touching = 1, grout = 100, thickestPlate = 100;
    const auto isBasePlate = [](int id, const db_part_s&, const geometry::Extrema_c& own) {
        return isSteel(id) && own.max.z - own.min.z < thickestPlate;
    };
    const auto isFooting = [](int id, const db_part_s& part, const geometry::Extrema_c&) {
        return state().modelLibrary->IsConcrete(id) && isAnyFooting(familyOf(part));
    };
    const auto isFloorOrFooting = [&](int id, const db_part_s& part, const geometry::Extrema_c& own) {
        return isFooting(id, part, own) || (state().modelLibrary->IsConcrete(id) && state().modelLibrary->IsContourPlate(id));
    };
    const double foot = undersideBelow(plan, strip, bottom, touching, isBasePlate),
                 support = undersideBelow(plan, strip, foot, grout, isFloorOrFooting);
    return support < foot ? undersideBelow(plan, strip, support, grout, isFooting) : bottom;
}

// Of the floors that a section meets at its upper end: it shows them whole.
double topOfFloor(const drView_s& plan, const geometry::Extrema_c& strip, double top) {
    constexpr double thickest = 800;  // flights of stairs are higher
    double highest = top;
    geometry::Extrema_c there;
    there.Add(Vector_c{strip.min.x, strip.min.y, top});
    there.Add(Vector_c{strip.max.x, strip.max.y, top});
    for (const int id : objectsNear(plan.system, there, "")) {
        geometry::Extrema_c own;
        if (!model().Get<db_part_s>(id) || !state().modelLibrary->IsConcrete(id) || !state().modelLibrary->IsContourPlate(id)) continue;
        if (extentIn(plan.system, id, own) && own.Overlaps(there) && own.max.z - own.min.z < thickest)
            highest = std::max(highest, own.max.z);
    }
    return highest;
}

}  // namespace

// A plan ends above the doors, and a little below its floor. A section through it shows walls to their top and posts and stairs to their
// foot, as long as that is one storey, and the levels of the floors there.
std::array<double, 2> heightOfSection(const drView_s& plan, const drSectionMark_s& mark, double from, double to) {
    const double low = plan.box.min.z, high = plan.box.max.z;
    std::array height{low, high};
    if (!isPlan(plan)) return height;
    constexpr double storey = 4500, piece = 500;  // of the walls below its floor a plan may show less
    const Vector_c line{mark.end.x - mark.start.x, mark.end.y - mark.start.y, 0}, along = geometry::Normalised(line);
    const Vector_c start{mark.start.x, mark.start.y, 0}, toward{along.y, -along.x, 0};
    geometry::Extrema_c strip;
    for (const Vector_c& end : {start, start + line})
        for (const double t : {from, to}) strip.Add(end + toward * t);
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, plan.world)) {
        const auto* part = state().current->store.Get<drPart_s>(id);
        geometry::Extrema_c own;
        if (!part || part->kind != GR_K_PART || part->neighbour || !extentIn(plan.system, part->model, own)) continue;
        const bool isInStrip = own.min.x < strip.max.x && own.max.x > strip.min.x && own.min.y < strip.max.y && own.max.y > strip.min.y;
        if (!isInStrip) continue;
        const bool beginsHere = own.min.z > low - 1 && own.min.z < high;
        const bool endsHere = own.max.z > low + piece && own.max.z < high + 1;
        if (beginsHere && own.max.z < high + storey) height[1] = std::max(height[1], own.max.z);
        if (endsHere && own.min.z > low - storey) height[0] = std::min(height[0], own.min.z);
    }
    height[0] = undersideOfSupport(plan, strip, height[0]);
    constexpr double floor = 300, clear = 1;
    const auto [bottom, top] = height;
    for (const GridPlace_s& level : gridPlaces(plan.system, &Vector_c::z)) {
        if (level.at > top - clear && level.at < top + floor) height[1] = std::max(height[1], level.at + clear);
        if (level.at < bottom + clear && level.at > bottom - floor) height[0] = std::min(height[0], level.at - clear);
    }
    height[1] = topOfFloor(plan, strip, height[1]);
    return height;
}

int nextCut(int type, int last) {
    const bool isSection = type == GR_V_SECTION;
    std::set<std::string> taken;
    isSection ? addMovedNames(&drSectionMark_s::label_text, taken) : addMovedNames(&drDetailMark_s::text, taken);
    for (const int id : all().GetViews())
        if (const drView_s* view = state().current->ViewById(id);
            (view->father_drawing && view->view_type == type) || (isSection && isEndView(*view)))
            taken.insert(view->name);
    const drDrawing_s& drawing = state().current->Properties();
    const std::string& first = isSection ? drawing.cut.label_text : drawing.detail.aIndexText;
    while (taken.contains(nameOfCut(first, ++last)))
        ;
    return last;
}

bool makeSection(drView_s& view, drSectionMark_s& mark) {
    const drView_s* found = state().current ? state().current->View(mark.view) : nullptr;
    const Vector_c line{mark.end.x - mark.start.x, mark.end.y - mark.start.y, 0};
    if (!found || geometry::Length(line) < 1) return false;
    const drView_s source = *found;
    const drDrawing_s d = state().current->Properties();
    if (mark.has_middle |= !(mark.middle == Vector_c())) return makeCurvedSection(view, mark, source, d);

    // One looks from the right of the line to its left. The box tells by two points how far; as made the settings do.
    const Vector_c along = geometry::Normalised(line), toward{along.y, -along.x, 0};
    double from = -d.cut.cut_depth_plus, to = d.cut.cut_depth_minus;
    const bool isPicked = !(view.box.min == view.box.max);
    if (isPicked) {
        const double a = Dot(view.box.min - mark.start, toward), b = Dot(view.box.max - mark.start, toward);
        from = std::min(a, b);
        to = std::max(a, b);
    } else if (source.part_id && isRoundAcross(source, mainPartOf(source.part_id), toward)) {
        to = 0;
    }
    if (const int part = mainPartOf(source.part_id); part && state().modelLibrary->IsConcrete(part)) {
        if (isPicked && from < 0) to = std::min(to, 0.0);  // as beginAtLine
        const double start = Dot(mark.start, toward);
        to = Stirrups_c(part, source.system, toward).Before(start + to) - start;
    }
    // Up stays up: where one looks at the top or foot, that is the height, else a line that runs up keeps its direction. A section that is
    // itself seen from above or below keeps right on the right.
    const double topToViewer = topward(source).z;
    const bool isFromTop = std::abs(topToViewer) > 0.9, isUpright = std::abs(along.y) > std::abs(along.x);
    const Vector_c upAlong = along * (along.y > 0 ? 1 : -1);
    const Vector_c up = isFromTop   ? Vector_c{0, 0, topToViewer > 0 ? 1.0 : -1.0}
                        : isUpright ? upAlong
                                    : Vector_c{0, 0, toward.y > 0 ? -1.0 : 1.0};
    const Vector_c across = Cross(up, toward);

    geometry::Extrema_c box;
    const std::array depth = heightOfSection(source, mark, from, to);
    for (const double l : {0.0, geometry::Length(line)})
        for (const double z : depth)
            for (const double t : {from, to}) {
                const Vector_c p = along * l + toward * t + Vector_c{0, 0, z};
                box.Add(Vector_c{Dot(p, across), Dot(p, up), t});
            }
    turn(view, source, {mark.start.x, mark.start.y, 0}, across, up);
    view.view_type = GR_V_SECTION;
    view.box = box;
    if (isPicked && !view.part_id) beginAtLine(view, d.kind);
    view.restriction = view.box;
    const std::vector<int> shown = shownIn(view, d.kind);
    limitBox(view, shown);
    if (view.part_id) fitSection(view, shown, 0);
    const double width = view.box.max.x - view.box.min.x, height = view.box.max.y - view.box.min.y;
    if (drExtents_s sheet; all().GetDrawingExtents(sheet) && view.scale < source.scale &&
                           (width > sheet.width * view.scale || height > sheet.height * view.scale))
        view.scale = source.scale;                                 // through a whole building, or along a wall
    if (!view.part_id && !source.cut_on) view.cut_on = 0;          // nobody sees where between its parts something is left out
    for (double Vector_c::*axis : {&Vector_c::x, &Vector_c::y}) {  // in which neighbours show
        view.box.min.*axis -= view.np_extrema_size;
        view.box.max.*axis += view.np_extrema_size;
    }
    // Its middle lies at the origin: where the user puts the view
    const Vector_c middle{(view.box.min.x + view.box.max.x) / 2, (view.box.min.y + view.box.max.y) / 2, 0};
    view.box.min -= middle;
    view.box.max -= middle;
    view.restriction.min -= middle;
    view.restriction.max -= middle;
    view.display_box = view.box;
    turn(view, source, Vector_c{mark.start.x, mark.start.y, 0} + across * middle.x + up * middle.y, across, up);
    shorten(view, withNeighbours(view, shown));
    return insertSection(view, mark, shown);
}

bool makeDetail(drView_s& view, drDetailMark_s& mark) {
    const drView_s* found = state().current ? state().current->View(mark.view) : nullptr;
    if (!found) return false;
    const drView_s source = *found;
    grclaDetailMark_c area;
    area.Fields().Assign(mark);
    const Vector_c low = area.GetMinimum(), high = area.GetMaximum(), middle{(low.x + high.x) / 2, (low.y + high.y) / 2, 0};
    if (high.x - low.x < 1 || high.y - low.y < 1) return false;
    turn(view, source, middle, {1, 0, 0}, {0, 1, 0});
    view.view_type = GR_V_GRABBED;
    if (source.view_type == GR_V_3D || source.placement & DR_VIEW_OBLIQUE) view.placement |= DR_VIEW_OBLIQUE;
    if (isSection(source) || source.placement & DR_VIEW_OF_SECTION) view.placement |= DR_VIEW_OF_SECTION;
    const Vector_c half = Vector_c{high.x, high.y, 0} - middle;
    view.box = drBox_s();
    view.box.min = {-half.x, -half.y, source.box.min.z};
    view.box.max = {half.x, half.y, source.box.max.z};
    view.display_box = view.box;
    const auto shortenedAsSource = [&](const std::vector<drGap_s>& gaps, double Vector_c::*axis) {
        std::vector<drGap_s> inside;
        for (const drGap_s& gap : gaps)
            if (gap.from > low.*axis && gap.to < high.*axis) inside.push_back({gap.from - middle.*axis, gap.to - middle.*axis});
        return inside;
    };
    view.cuts_x = shortenedAsSource(source.cuts_x, &Vector_c::x);
    view.cuts_y = shortenedAsSource(source.cuts_y, &Vector_c::y);
    const drBox_s onPaper = ViewMap_c(view).PaperBox();  // its middle goes to the place that the user has chosen
    view.origin -= Vector_c{(onPaper.min.x + onPaper.max.x) / 2, (onPaper.min.y + onPaper.max.y) / 2, 0};
    view.cut_group = view.cut_group ? view.cut_group : nextGroup(GR_V_GRABBED);
    return addView(view, shownIn(view, state().current->Properties().kind)) != 0;
}

}  // namespace drawings
