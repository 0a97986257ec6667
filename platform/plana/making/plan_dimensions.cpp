// Dimensions of plans beyond those of the grid: where the parts of a group stand, and the bolts of a column's base.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <map>
#include <set>
#include <sstream>

#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/making.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/resources.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

namespace {

using Axis_t = double Vector_c::*;
constexpr Axis_t X = &Vector_c::x, Y = &Vector_c::y;

std::vector<drObjectGroupRule_s> rulesOf(const drDrawing_s& d) {
    std::vector<drObjectGroupRule_s> rules = all().ParseObjectGroupRules(all().GetStoredText(d.object_dimensioning.rules));
    std::erase_if(rules, [](const auto& rule) { return !(rule.creation & 3); });
    return rules;
}

std::vector<Feature_s> inOrder(std::vector<Feature_s> points, Axis_t axis) {  // of points in one line the one that is tied to something
    std::ranges::stable_sort(points, {}, [axis](const Feature_s& f) { return std::pair(std::lround(f.point.*axis), f.object == 0); });
    const auto [from, to] = std::ranges::unique(points, {}, [axis](const Feature_s& f) { return std::lround(f.point.*axis); });
    points.erase(from, to);
    return points;
}

bool isWhole(const drView_s& view, int part) {  // not cut off by the border of the view
    geometry::Extrema_c own;
    if (!extentIn(view, part, own)) return false;
    return std::ranges::all_of(
        std::array{X, Y}, [&](Axis_t axis) { return own.min.*axis > view.box.min.*axis - 1 && own.max.*axis < view.box.max.*axis + 1; });
}

void addGridPoints(std::vector<Feature_s>& points, const drView_s& view, Axis_t axis) {
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view.world)) {
        drGridLine_s line;
        if (all().ReadRecord(id, line) && std::abs(line.points[0].*axis - line.points[1].*axis) < 1)
            points.push_back({0, 0, line.points[0]});
    }
}

// Where parts stand along the axis, at their ends nearest to the line: those that lie along it have no place there.
std::vector<Feature_s> placesOf(const drView_s& view, const std::string& rules, Axis_t axis, const Vector_c& up, bool withPartial) {
    std::vector<Feature_s> places;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
        const auto* part = state().current->store.Get<drPart_s>(id);
        if (!part || part->kind != GR_K_PART || part->neighbour || part->hidden || !callbacks().PassesFilter(rules, part->model)) continue;
        const auto start = featureAt(part->model, WORK_START, view), end = featureAt(part->model, WORK_END, view);
        if (!start || !end || std::abs((*start).*axis - (*end).*axis) > 1) continue;
        if (!withPartial && !isWhole(view, part->model)) continue;
        const bool isEnd = Dot(*end - *start, up) > 1;
        places.push_back({part->model, isEnd ? WORK_END : WORK_START, isEnd ? *end : *start});
    }
    return places;
}

struct Line_s {
    std::vector<Feature_s> points;
    bool inside = false;  // beside what it measures, not beyond the view
};

// `isFull`: there is no room for another line beyond the view.
std::vector<Line_s> linesOf(std::vector<Feature_s> points, const drView_s& view, const drObjectDimensioning_s& s, const Vector_c& up,
                            bool isFull) {
    const double border = std::max(Dot(view.box.min, up), Dot(view.box.max, up));
    const auto away = [&](const Feature_s& f) { return (border - Dot(f.point, up)) / view.scale; };  // on paper
    std::ranges::stable_sort(points, {}, away);
    std::vector<Line_s> lines;
    for (const Feature_s& f : points) {
        const bool inside = isFull || (s.OutsideDimMaxLeaderLen > 0 && away(f) > s.OutsideDimMaxLeaderLen);
        const auto isNear = [&] {
            return s.InsideDimMaxLeaderLen <= 0 || away(f) - away(lines.back().points.front()) <= s.InsideDimMaxLeaderLen;
        };
        if (lines.empty() || lines.back().inside != inside || (inside && !isNear())) lines.push_back({{}, inside});
        lines.back().points.push_back(f);
    }
    return lines;
}

int insideSet(const drView_s& view, const std::vector<Feature_s>& points, const Vector_c& up, double step, const drDimension_s& pattern) {
    const std::vector<Rect_s> taken = takenIn(view.world);
    for (double distance = step;; distance += step / 2) {
        const int set = tiedSet(view.world, points, up, distance, pattern);
        const auto isCovering = [&](int member) {
            return std::ranges::any_of(textsOf(member), [&](const Rect_s& text) {
                return std::ranges::any_of(taken, [&](const Rect_s& other) { return other.Touches(text); });
            });
        };
        if (!set || distance > 4 * step || std::ranges::none_of(all().GetMembers(set), isCovering)) return set;
        all().DeleteObjectById(set);
    }
}

std::vector<int> numbersOf(const std::string& list) {
    std::istringstream in(list);
    std::vector<int> numbers;
    for (std::string number; std::getline(in, number, ',');) numbers.push_back(std::atoi(number.c_str()));
    return numbers;
}

std::string groupsKey(int viewId) { return "groups of view " + std::to_string(viewId); }

}  // namespace

void forgetGroups(int viewId) { state().current->store.SetMeta(groupsKey(viewId), std::string()); }

int groupChains(const drDrawing_s& d) {
    const int wanted = d.kind == KIND_GENERAL ? static_cast<int>(rulesOf(d).size()) : 0, most = d.object_dimensioning.MaxOutsideDimNr;
    return most > 0 ? std::min(wanted, most) : wanted;
}

void dimensionGroups(int viewId, const drDrawing_s& d) {
    const drView_s* found = state().current->ViewById(viewId);
    if (!found || found->view_type == GR_V_3D || !found->curve.empty() || !state().modelLibrary) return;
    const drView_s view = *found;
    const drObjectDimensioning_s& settings = d.object_dimensioning;
    const model::store::Value_t stored = state().current->store.Meta(groupsKey(viewId), std::string());
    std::istringstream before(std::holds_alternative<std::string>(stored) ? std::get<std::string>(stored) : "");
    std::string now;
    drDimension_s pattern = patternOf(d.dimensions);
    const double step = std::clamp(pattern.spacing / 2, 5.0, 20.0);
    const int rows = groupChains(d);
    int row = 0;
    for (const drObjectGroupRule_s& rule : rulesOf(d)) {
        ++row;
        int known = 0;
        const std::string rules = callbacks().GetDrawingFilterText(rule.group, ".SObjGrp", "diaGADrawingObjectGroup", &known);
        pattern.tags[2].kind = rule.tag.empty() ? 0 : 1;
        pattern.tags[2].text = rule.tag;
        for (const Axis_t axis : {X, Y}) {
            if (!(rule.creation & (axis == X ? 1 : 2))) continue;
            const bool other = axis == X ? rule.x == 1 : rule.y == 1;
            const Vector_c up = axis == X ? Vector_c{0, other ? 1.0 : -1.0, 0} : Vector_c{other ? 1.0 : -1.0, 0, 0};
            const std::vector<Feature_s> points = placesOf(view, rules, axis, up, settings.DimPartialParts != 0);
            std::vector<Line_s> lines = linesOf(points, view, settings, up, row > rows);
            std::vector<Feature_s> grid;
            addGridPoints(grid, view, axis);
            std::string places;
            for (const Feature_s& f : inOrder(points, axis)) places += std::to_string(std::lround(f.point.*axis)) + ',';
            if (std::ranges::any_of(lines, &Line_s::inside))  // their points on the grid don't follow it
                for (const Feature_s& f : grid) places += std::to_string(std::lround(f.point.*axis)) + ';';
            if (places.empty()) places = "-";
            std::string sets, last;
            const bool wasThere = bool(before >> sets >> last);
            std::vector<int> old = numbersOf(sets);
            std::erase_if(old, [](int set) { return !state().current->store.Find(set); });
            if (wasThere && (last == places || (last != "-" && old.empty()))) {  // as it was, or unwanted
                now += sets + ' ' + last + ' ';
                continue;
            }
            for (const int set : old) all().DeleteObjectById(set);
            std::string made;
            const auto isOnGrid = [&](const Feature_s& f) {
                return std::ranges::any_of(grid, [&](const Feature_s& g) { return std::abs(g.point.*axis - f.point.*axis) < 1; });
            };
            for (Line_s& line : lines) {
                if (settings.GridLineDims && std::ranges::all_of(line.points, isOnGrid)) continue;  // those of the grid tell it
                const double border = std::max(Dot(view.box.min, up), Dot(view.box.max, up));
                const auto farthest = [&] {
                    return Dot(std::ranges::max(line.points, {}, [&](auto& f) { return Dot(f.point, up); }).point, up);
                };
                const double level = farthest();
                for (Feature_s f : grid) {
                    if (line.inside) f.point = f.point + up * (level - Dot(f.point, up));
                    line.points.push_back(f);
                }
                line.points = inOrder(line.points, axis);
                const int set = line.inside
                                    ? insideSet(view, line.points, up, step, pattern)
                                    : tiedSet(view.world, line.points, up, row * step + (border - farthest()) / view.scale, pattern);
                made += (made.empty() ? "" : ",") + std::to_string(set);
            }
            now += (made.empty() ? "0" : made) + ' ' + places + ' ';
        }
    }
    state().current->store.SetMeta(groupsKey(viewId), now);
}

// Anchor bolts
// --------------------------------------------------------------------------------------------------------------------------------------

namespace {

struct Base_s {
    int column = 0;
    std::vector<int> bolts;
    geometry::Extrema_c box;  // of the parts that the bolts hold, in the view
};

// Options name filters that tell what belongs to the plans. Without one the model tells it.
class NamedFilter_c {
public:
    explicit NamedFilter_c(const char* optionName) {
        int found = 0;
        if (const std::string name = option(optionName); !name.empty())
            rules = callbacks().GetDrawingFilterText(name, ".vf", "diaDrawingViewObjectGroup", &found);
        isOn = found && !rules.empty();
    }
    bool Takes(int object, bool otherwise) const { return isOn ? callbacks().PassesFilter(rules, object) != 0 : otherwise; }

private:
    std::string rules;
    bool isOn = false;
};

std::vector<Base_s> basesAmong(const std::vector<int>& objects, const drCoordinateSystem_s& system) {
    model::Model_i* library = state().modelLibrary;
    const NamedFilter_c columns("QZ_ANCHOR_BOLT_PLAN_COLUMN_FILTER"), anchors("QZ_ANCHOR_BOLT_PLAN_BOLT_FILTER");
    std::map<int, Base_s> bases;  // by column
    for (const int id : objects) {
        const auto* bolts = model().Get<db_bolt_s>(id);
        if (!bolts || !anchors.Takes(id, true)) continue;
        const std::vector<model::BoltPlace_s> places = library->GetBoltPositions(id);
        if (places.empty()) continue;
        const Vector_c axis = geometry::DirectionToGlobal(geometry::Normalised(places.front().axis));
        if (std::abs(axis.z) < 0.99) continue;  // they don't stand
        for (const int part : bolts->parts) {
            const int main = library->GetMainPart(library->GetAssemblyOf(part));
            if (!main || !columns.Takes(main, library->IsColumn(main))) continue;
            Base_s& base = bases[main];
            base.column = main;
            if (!std::ranges::count(base.bolts, id)) base.bolts.push_back(id);
            if (geometry::Extrema_c own; extentIn(system, part, own)) base.box.Add(own);
        }
    }
    std::vector<Base_s> list;
    for (const auto& [column, base] : bases) list.push_back(base);
    return list;
}

std::vector<Feature_s> boltsOf(const Base_s& base, const drView_s& view) {
    std::vector<Feature_s> points;
    for (const int bolts : base.bolts) std::ranges::copy(featuresOf(bolts, view), std::back_inserter(points));
    return points;
}

std::string sortOf(const Base_s& base, const drView_s& view) {  // equal for bases that can be set out alike
    const auto axis = featureAt(base.column, WORK_START, view);
    if (!axis) return std::to_string(base.column);
    const double tolerance = std::max(std::atof(option("QZ_ANCHOR_BOLT_PLAN_DRAWING_TOLERANCE").c_str()), 0.1);
    std::vector<std::pair<long, long>> places;
    for (const Feature_s& f : boltsOf(base, view))
        places.emplace_back(std::lround((f.point.x - axis->x) / tolerance), std::lround((f.point.y - axis->y) / tolerance));
    std::ranges::sort(places);
    std::string sort;
    for (const auto& [x, y] : places) sort += std::to_string(x) + ',' + std::to_string(y) + ' ';
    for (const int bolts : base.bolts) sort += std::to_string(std::lround(model().Get<db_bolt_s>(bolts)->size * 10)) + ' ';
    return sort;
}

}  // namespace

std::vector<int> ofAnchorPlan(const std::vector<int>& objects, const drCoordinateSystem_s& system) {
    const NamedFilter_c plates("QZ_ANCHOR_BOLT_PLAN_BASEPLATE_FILTER"), others("QZ_ANCHOR_BOLT_PLAN_ADDITIONAL_PARTS_FILTER");
    std::set<int> kept;
    for (const Base_s& base : basesAmong(objects, system)) {
        kept.insert(base.column);
        for (const int bolts : base.bolts) {
            kept.insert(bolts);
            for (const int part : model().Get<db_bolt_s>(bolts)->parts)
                if (part == base.column || plates.Takes(part, true)) kept.insert(part);
        }
    }
    std::vector<int> shown;
    std::ranges::copy_if(objects, std::back_inserter(shown), [&](int id) { return kept.contains(id) || others.Takes(id, false); });
    return shown;
}

bool isFromAbove(const drView_s& view) {
    const Vector_c along = view.system.xPoint - view.system.origin, up = view.system.yPoint - view.system.origin;
    return std::abs(geometry::Normalised(geometry::Cross(along, up)).z) > 0.99;
}

namespace {

void addBaseView(const drView_s& plan, const drCoordinateSystem_s& system, const Base_s& base, double scale, const std::string& name) {
    constexpr double around = 50, above = 250;  // how much of the column shows from the side
    drView_s view = plan;
    view.id = view.state = view.world = 0;
    view.view_type = GR_V_BOLT;
    view.origin = {};
    view.system = view.display_system = system;
    view.scale = scale > 0 ? scale : 25;
    view.name = name;
    view.cut_on = 0;
    geometry::Extrema_c box;
    for (const int bolts : base.bolts) {
        std::vector<int> objects = model().Get<db_bolt_s>(bolts)->parts;
        objects.push_back(bolts);
        for (const int object : objects)
            if (geometry::Extrema_c own; object != base.column && extentIn(system, object, own)) box.Add(own);
    }
    if (box.IsEmpty()) return;
    box.Grow(around);
    if (isFromAbove(view))
        box.min.z = plan.box.min.z, box.max.z = plan.box.max.z;
    else
        box.max.y += above;
    view.box = view.display_box = box;
    addView(view, shownIn(view, KIND_GENERAL));
}

}  // namespace

void addBaseViews(int planId, const drDrawing_s& d) {
    const drView_s plan = *state().current->ViewById(planId);
    const std::vector<int> objects = objectsInArea(plan.system, plan.box, all().GetStoredText(plan.filter));
    std::map<std::string, std::vector<Base_s>> sorts;
    for (const Base_s& base : basesAmong(objects, plan.system)) sorts[sortOf(base, plan)].push_back(base);
    for (const auto& [sort, bases] : sorts) {
        std::set<std::string> marks;
        for (const Base_s& base : bases) marks.insert(all().GetPositionText(base.column, 1));
        std::string name = std::to_string(bases.size()) + " x";
        for (const std::string& mark : marks) name += ' ' + mark;
        if (!featureAt(bases.front().column, WORK_START, plan)) continue;
        addBaseView(plan, plan.system, bases.front(), d.views.EnlargedPartViewScale, name);
        if (d.views.CreateDetailViews)
            addBaseView(plan, systemOfView(plan.system, GR_V_DOWN), bases.front(), d.views.DetailViewScale,
                        name + ", " + callbacks().GetLabelString("albl_from_the_side"));
    }
}

void dimensionBase(int viewId, const drDrawing_s& d) {  // each way the bolts and the grid lines or the column's axis between them
    const drView_s view = *state().current->ViewById(viewId);
    std::vector<int> objects;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) objects.push_back(all().GetModelObject(id));
    const std::vector<Base_s> bases = basesAmong(objects, view.system);
    if (bases.empty()) return;
    const Base_s& base = bases.front();
    const drDimension_s pattern = patternOf(d.dimensions);
    const double step = std::clamp(pattern.spacing / 2, 5.0, 20.0);
    if (!isFromAbove(view)) {  // how high its plates lie
        std::vector<Feature_s> edges;
        for (const int bolts : base.bolts)
            for (const int part : model().Get<db_bolt_s>(bolts)->parts)
                for (const int corner : {1, 4})
                    if (const auto at = featureAt(part, corner, view); at && part != base.column) edges.push_back({part, corner, *at});
        edges = inOrder(edges, Y);
        if (edges.size() > 1) tiedSet(view.world, edges, {-1, 0, 0}, step, pattern);
        return;
    }
    for (const Axis_t axis : {X, Y}) {
        std::vector<Feature_s> bolts = boltsOf(base, view);
        const size_t count = bolts.size();
        addGridPoints(bolts, view, axis);
        if (bolts.size() == count)
            if (const auto at = featureAt(base.column, WORK_START, view)) bolts.push_back({base.column, WORK_START, *at});
        const Vector_c up = axis == X ? Vector_c{0, 1, 0} : Vector_c{1, 0, 0};
        const double border = Dot(view.box.max, up);
        double farthest = -1e300;
        bolts = inOrder(bolts, axis);
        for (const Feature_s& f : bolts) farthest = std::max(farthest, Dot(f.point, up));
        tiedSet(view.world, bolts, up, step + (border - farthest) / view.scale, pattern);
    }
}

}  // namespace drawings
