/*
 * Keeps sections, details and other cut views at the things they show when the model, a mark or a
 * copied drawing changes. Ways are reckoned in the coordinates of one view and turned into those
 * of the model to move another, and the marks that lead to it are rewritten to match. followEnds
 * and followSections tell what has moved by comparing the boxes of parts with those noted in the
 * drawing's metadata on an earlier run, and then note the new ones; without a note no thing counts
 * as moved.
 */
#include "plana/making/cut_views.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <iomanip>
#include <optional>
#include <ranges>
#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/movement.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/copies.h"
#include "plana/making/grid_turns.h"
#include "plana/making/making.h"
#include "plana/making/roles.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/making/stirrups.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Extrema_c;

namespace drawings {

namespace {

// The three points go together, so the axes keep their directions and the box, given in the view's
// own coordinates, goes along unchanged. The caller's view is changed too, so it can go on
// measuring with it.
void moveInModel(drView_s& view, const Vector_c& way) {
    for (drCoordinateSystem_s* system : {&view.system, &view.display_system})
        for (Vector_c* p : {&system->origin, &system->xPoint, &system->yPoint}) *p += way;
    state().current->store.Update(view);
}

// Each mark is handed over as a copy, so use may update or delete the stored one. Marks with a
// drawing set are passed over.
template <class Mark, class Use_t>
void eachMarkOf(int view, Use_t use) {
    for (const int id : all().GetObjectIds(Mark().type))
        if (const Mark mark = *state().current->store.Get<Mark>(id); mark.made_view == view && !mark.drawing) use(mark);
}

struct Thing_s {
    int original = 0, own = 0;  // 0: nothing stands for it
};

// Parts without a role stay in the list with 0: followTheirThings deletes a view of which nothing
// has a counterpart, and needs them to tell that from a view that shows nothing.
std::vector<Thing_s> thingsIn(const DrawingDb_c& pattern, const drView_s& was, const std::map<int, int>& roles) {
    std::vector<Thing_s> things;
    for (const int id : pattern.store.Ids(GR_O_DRAWING_PART)) {
        const auto* part = pattern.store.Get<drPart_s>(id);
        if (!part || part->view != was.world || part->neighbour) continue;
        const auto role = roles.find(part->model);
        things.push_back({part->model, role == roles.end() ? 0 : role->second});
    }
    return things;
}

bool isCutOut(const drView_s& view, const Extrema_c& thing) {  // a section may reach farther to its sides than its box tells
    Extrema_c room = view.box;
    if (isSection(view))
        for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
            room.min.*axis = -1e9;
            room.max.*axis = 1e9;
        }
    return room.Overlaps(thing);
}

// From where a thing of the pattern lies in its view to where its like does. None: the pattern didn't show it there.
std::optional<Vector_c> wayTo(const Thing_s& thing, const Extrema_c& now, const drView_s& was, const drView_s& is, bool isSameModel) {
    // The difference of the two middles, each in its own view: a box from 0 to 100 that now runs
    // from 40 to 160 gives (40 + 160 - 0 - 100) / 2 = 50.
    Extrema_c before;
    if (isSameModel && extentIn(was.system, thing.original, before) && isCutOut(was, before))
        return (now.min + now.max - before.min - before.max) / 2;
    const model::store::Store_c* pattern = isSameModel ? nullptr : state().templates.get();
    if (!pattern || !pattern->Find(thing.original)) return {};
    return memberByPoints(model(), thing.own, systemOf(is.system)).middle -  // another model has no solids here
           memberByPoints(*pattern, thing.original, systemOf(was.system)).middle;
}

// How far the view has to go to show as many of its things as it can
Vector_c wayToThings(const drView_s& was, const drView_s& is, const std::vector<Thing_s>& things, bool isSameModel) {
    std::vector<Extrema_c> boxes;
    std::vector<Vector_c> ways;
    for (const Thing_s& thing : things) {
        Extrema_c now;
        if (!thing.own || !extentIn(is.system, thing.own, now)) continue;
        // Noted before its way is known: a thing without one still counts when the ways are
        // compared.
        boxes.push_back(now);
        const std::optional<Vector_c> found = wayTo(thing, now, was, is, isSameModel);
        if (!found) continue;
        Vector_c way = *found;
        // A section goes in depth alone. Other views go sideways, and in depth as well just where
        // the thing lies wholly before or behind what they reach.
        if (isSection(is))
            way.x = way.y = 0;
        else if (now.min.z < is.box.max.z && now.max.z > is.box.min.z)
            way.z = 0;
        ways.push_back(way);
    }
    const auto shown = [&](const Vector_c& way) {
        return std::ranges::count_if(boxes, [&](Extrema_c box) {
            box.min -= way;
            box.max -= way;
            return isCutOut(is, box);
        });
    };
    // A view that shows even one of its things stays. Else the way that shows the greatest number
    // of them wins, the first of equals.
    return ways.empty() || shown({}) ? Vector_c() : std::ranges::max(ways, {}, shown);
}

// Opposite directions count as one line, hence the abs; 0.999 allows about 2.5 degrees. Just b is
// asked for its curve, since followTheirThings takes no curved view for a.
bool isLikeView(const drView_s& a, const drView_s& b) {  // looks along the same line
    const auto sight = [](const drView_s& view) { return geometry::TransformDirection(systemOf(view.system).toGlobal, {0, 0, 1}); };
    return a.view_type == b.view_type && a.part_id == b.part_id && b.curve.empty() && std::abs(geometry::Dot(sight(a), sight(b))) > 0.999;
}

bool shows(int viewId, int thing) {
    const drView_s& view = *state().current->ViewById(viewId);
    Extrema_c box;
    return extentIn(view.system, thing, box) && isCutOut(view, box);
}

Vector_c goBy(drView_s& view, const Vector_c& way) {  // in its own coordinates; answers it in those of the model
    const Vector_c by = geometry::TransformDirection(systemOf(view.system).toGlobal, way);
    moveInModel(view, by);
    return by;
}

void moveCutView(drView_s view, const Vector_c& way) {
    const Vector_c by = goBy(view, way);
    const auto follow = [&by](const auto& mark) {
        const drView_s* source = state().current->View(mark.view);
        if (!source) return;
        // What a section goes in depth is a way across its line in the source: 200 along its z
        // becomes 200 along y in a plan where it looks along y. The part along the source's own
        // sight can't be drawn there and is dropped.
        Vector_c there = geometry::TransformDirection(systemOf(source->system).toLocal, by);
        there.z = 0;
        moveObject(mark.id, {[there](const Vector_c& p) { return p + there; }, true});
    };
    eachMarkOf<drSectionMark_s>(view.id, follow);
    eachMarkOf<drDetailMark_s>(view.id, follow);
}

// A dimension of the part's cut corners means that the cut itself matters; moveSection and
// followTheirThings leave such a view of steel in place. The two lists are read as far as the
// shorter one goes.
bool tellsOfCuts(const drView_s& view, int part) {
    return std::ranges::any_of(all().GetObjectIds(GR_O_DIMENSION, view.world), [part](int id) {
        const auto* d = state().current->store.Get<drDimension_s>(id);
        for (size_t i = 0; d && i < std::min(d->objects.size(), d->bases.size()); ++i)
            if (d->objects[i] == part && d->bases[i].word >= FIRST_CUT_CORNER) return true;
        return false;
    });
}

}  // namespace

// followTheirThings deletes no view for which this is true; it moves it or leaves it where it is.
bool holdsWorkOfTheUser(const drView_s& view) {
    constexpr std::array types{GR_O_TEXT, GR_O_GRAPHIC_OBJECT, GR_O_PLUGIN, GR_O_SECTION_MARK, GR_O_DETAIL_MARK};
    return std::ranges::any_of(types, [&](int type) { return !all().GetObjectIds(type, view.world).empty(); }) ||
           std::ranges::any_of(all().GetObjectIds(GR_O_DIM_SET, view.world), isSetKept);
}

namespace {

constexpr double sameLength = 0.01;

// Two axes are enough, as the third follows from them. They are compared as directions, so a view
// that has only moved isn't turned.
bool isTurned(const drView_s& before, const drView_s& now) {
    const geoTransformation_t was = systemOf(before.system), is = systemOf(now.system);
    return std::ranges::any_of(std::array{Vector_c{1, 0, 0}, Vector_c{0, 1, 0}}, [&](const Vector_c& axis) {
        return geometry::Distance(geometry::TransformDirection(was.toGlobal, axis), geometry::TransformDirection(is.toGlobal, axis)) > 1e-6;
    });
}

class Way_c {  // between the coordinates of two views
public:
    Way_c(const drView_s& from, const drView_s& to) : from(systemOf(from.system)), to(systemOf(to.system)) {}
    Vector_c There(const Vector_c& p) const { return geometry::TransformPoint(to.toLocal, geometry::TransformPoint(from.toGlobal, p)); }
    Vector_c Back(const Vector_c& p) const { return geometry::TransformPoint(from.toLocal, geometry::TransformPoint(to.toGlobal, p)); }

private:
    geoTransformation_t from, to;
};

void markArea(drDetailMark_s mark, const drView_s& source, const drView_s& detail) {
    const Way_c way(source, detail);
    // The views may look along mirrored axes, so the corners can change places on the way back;
    // width and height are therefore taken without sign.
    const Vector_c low = way.Back({detail.box.min.x, detail.box.min.y, 0}), high = way.Back({detail.box.max.x, detail.box.max.y, 0});
    const Vector_c middle{(low.x + high.x) / 2, (low.y + high.y) / 2, mark.centre.z};
    const double width = std::abs(high.x - low.x), height = std::abs(high.y - low.y);
    constexpr int rectangle = 1;
    // With 400 by 300 the corner of a rectangle lies 200 and 150 from the centre, while other
    // shapes get a radius of 200, from the longer side.
    mark.boundary = middle + (mark.shape == rectangle ? Vector_c{width / 2, height / 2, 0} : Vector_c{std::max(width, height) / 2, 0, 0});
    mark.centre = middle;
    state().current->store.Update(mark);
    postChange(mark.id);
}

// An end of the line goes with the side of the view that lies there.
void markLine(drSectionMark_s mark, const drView_s& source, const drView_s& before, const drView_s& section) {
    const Way_c way(source, section);
    std::array ends{way.There(mark.start), way.There(mark.end)};
    const Vector_c line = ends[1] - ends[0];
    double Vector_c::*axis = std::abs(line.x) > std::abs(line.y) ? &Vector_c::x : &Vector_c::y;
    const size_t lower = ends[0].*axis < ends[1].*axis ? 0 : 1;
    // A side that hasn't changed leaves its end alone, even if that lies elsewhere. An end lies
    // inside its side by np_extrema_size: with 100, a side that goes from 3000 to 3500 puts the
    // upper end at 3400.
    const auto follow = [&](size_t end, const Vector_c& was, const Vector_c& is, double neighbours) {
        if (std::abs(was.*axis - is.*axis) > sameLength) ends[end].*axis = is.*axis + neighbours;
    };
    follow(lower, before.box.min, section.box.min, section.np_extrema_size);
    follow(1 - lower, before.box.max, section.box.max, -section.np_extrema_size);
    // Ends that would meet or change places leave the mark as it was.
    if (ends[lower].*axis + 1 > ends[1 - lower].*axis) return;
    mark.start = way.Back(ends[0]);
    mark.end = way.Back(ends[1]);
    state().current->store.Update(mark);
    postChange(mark.id);
}

}  // namespace

void markShownArea(const drView_s& before, const drView_s& now) {
    const auto isSame = [](const Vector_c& a, const Vector_c& b) {
        return std::abs(a.x - b.x) < sameLength && std::abs(a.y - b.y) < sameLength;
    };
    // Height and width matter to the marks, depth doesn't. After a turn the two boxes are in
    // different coordinates and can't be compared.
    if ((isSame(before.box.min, now.box.min) && isSame(before.box.max, now.box.max)) || !now.curve.empty() || isTurned(before, now)) return;
    const auto sourceOf = [](const auto& mark) { return state().current->View(mark.view); };
    eachMarkOf<drDetailMark_s>(now.id, [&](const drDetailMark_s& mark) {
        if (const drView_s* source = sourceOf(mark)) markArea(mark, *source, now);
    });
    // markLine sets just the two ends, so a line with a middle is left alone.
    eachMarkOf<drSectionMark_s>(now.id, [&](const drSectionMark_s& mark) {
        if (const drView_s* source = sourceOf(mark); source && !mark.has_middle) markLine(mark, *source, before, now);
    });
}

// The way is in model coordinates and so the same for each view down the chain. Detail marks need
// no change, since the view they lie in and the detail they made go the same way.
void moveWithDetails(drView_s view, const Vector_c& way) {
    moveInModel(view, way);
    for (const int id : all().GetObjectIds(GR_O_DETAIL_MARK, view.world)) {
        const auto* mark = state().current->store.Get<drDetailMark_s>(id);
        const drView_s* detail = mark && !mark->drawing ? state().current->ViewById(mark->made_view) : nullptr;
        if (detail) moveWithDetails(*detail, way);
    }
    for (const int id : baseViewsOf(view.id).value_or(std::set<int>()))
        if (const drView_s* base = state().current->ViewById(id)) moveWithDetails(*base, way);
}

void turnInModel(int viewId, const geoMatrix4x3_t& by) {
    drView_s view = *state().current->ViewById(viewId);
    for (drCoordinateSystem_s* system : {&view.system, &view.display_system})
        for (Vector_c* p : {&system->origin, &system->xPoint, &system->yPoint}) *p = geometry::TransformPoint(by, *p);
    state().current->store.Update(view);
    // Gathered in a set, so that a view that is both a base view and marked, or marked twice, is
    // turned once from here.
    std::set<int> others = baseViewsOf(viewId).value_or(std::set<int>());
    const auto add = [&others](const auto* mark) {
        if (mark && !mark->drawing) others.insert(mark->made_view);
    };
    for (const int id : all().GetObjectIds(GR_O_DETAIL_MARK, view.world)) add(state().current->store.Get<drDetailMark_s>(id));
    for (const int id : all().GetObjectIds(GR_O_SECTION_MARK, view.world)) add(state().current->store.Get<drSectionMark_s>(id));
    for (const int id : others)
        if (id != viewId && state().current->ViewById(id)) turnInModel(id, by);
}

void showMarkedArea(const drDetailMark_s& before, const drDetailMark_s& mark) {
    // The reverse of markArea: here the mark has changed and the detail follows. The bounds come
    // from the object of the mark, which reckons them from its fields; if they are the same, the
    // detail isn't touched.
    grclaDetailMark_c old, area;
    old.Fields().Assign(before);
    area.Fields().Assign(mark);
    if (old.GetMinimum() == area.GetMinimum() && old.GetMaximum() == area.GetMaximum()) return;
    const drView_s* source = state().current->View(mark.view);
    const auto detail = mark.made_view && !mark.drawing && source ? all().GetViewObject(mark.made_view, 0) : nullptr;
    if (!detail) return;
    const Way_c way(*source, detail->Fields());
    const Vector_c a = way.There(area.GetMinimum()), b = way.There(area.GetMaximum());
    drBox_s& box = detail->Fields().box;
    // Sorted anew, as the axes of the detail may run against those of the source. Its depth is
    // kept.
    box.min = {std::min(a.x, b.x), std::min(a.y, b.y), box.min.z};
    box.max = {std::max(a.x, b.x), std::max(a.y, b.y), box.max.z};
    detail->Fields().display_box = box;
    detail->Modify();
}

namespace {

using Boxes_t = std::map<int, Extrema_c>;  // of parts, as their view sees them; below 0: of openings in them

Boxes_t boxesOfParts(const drView_s& view) {  // and of the groups of bolts and holes in them
    Boxes_t boxes;
    const auto add = [&](int object) {
        if (Extrema_c box; extentIn(view.system, object, box)) boxes[object] = box;
    };
    const auto runsThrough = [&](int part) {  // else steel tells its place by its ends
        const auto own = boxes.find(part);
        const auto isLonger = [&](const auto axis) {
            return own->second.min.*axis < view.box.min.*axis && own->second.max.*axis > view.box.max.*axis;
        };
        return own != boxes.end() && own->second.Overlaps(view.box) && (isLonger(&Vector_c::x) || isLonger(&Vector_c::y));
    };
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
        const auto* part = state().current->store.Get<drPart_s>(id);
        if (!part || part->kind != GR_K_PART || part->neighbour) continue;
        add(part->model);
        for (const int bolts : state().modelLibrary->GetBolts(part->model)) add(bolts);
        if (!state().modelLibrary->IsConcrete(part->model) && !runsThrough(part->model)) continue;
        // The number behind the c becomes a negative key: c17 is kept at -17 and can't be taken
        // for part 17.
        for (const Cut_s& cut : cutsOf(part->model, view.system))
            if (cut.name.starts_with('c')) boxes[-std::atoi(cut.name.c_str() + 1)] = cut.box;
    }
    return boxes;
}

std::string boxesKey(int view) { return "parts in " + std::to_string(view); }

Boxes_t notedBoxes(const DrawingDb_c& db, int view) {
    // No note, or one that isn't text, gives no boxes. Reading stops at the first entry that isn't
    // complete. Depths aren't noted, and nothing that compares these boxes asks for them.
    const model::store::Value_t stored = db.store.Meta(boxesKey(view), std::string());
    std::istringstream in(std::holds_alternative<std::string>(stored) ? std::get<std::string>(stored) : "");
    Boxes_t boxes;
    Extrema_c box;
    for (int id = 0; in >> id >> box.min.x >> box.min.y >> box.max.x >> box.max.y;) boxes[id] = box;
    return boxes;
}

void noteBoxes(DrawingDb_c& db, int view, const Boxes_t& boxes) {
    std::ostringstream out;
    // With the usual six digits 1234567.8 would come back as 1234570, and the part would seem to
    // have moved by more than 2.
    out << std::setprecision(12);
    for (const auto& [id, box] : boxes) out << id << ' ' << box.min.x << ' ' << box.min.y << ' ' << box.max.x << ' ' << box.max.y << ' ';
    db.store.SetMeta(boxesKey(view), out.str());
}

// What ends within the view tells it by its ends; where nothing does, what runs through it and has moved as a whole.
double wayOfEnds(const drView_s& view, const Boxes_t& before, const Boxes_t& now, double Vector_c::*axis) {
    constexpr double same = 0.5;
    std::vector<double> ways, ofOpenings, through;
    for (const auto& [part, box] : now) {
        const auto old = before.find(part);
        if (old == before.end()) continue;
        const double low = box.min.*axis - old->second.min.*axis, high = box.max.*axis - old->second.max.*axis;
        const auto isInside = [&](double end) { return end > view.box.min.*axis && end < view.box.max.*axis; };
        const bool hasLow = isInside(old->second.min.*axis), hasHigh = isInside(old->second.max.*axis);
        // A part that reaches beyond the view on both sides tells something only if both ends went
        // equally far; else its length has changed.
        const bool isMoved = part > 0 && !hasLow && !hasHigh && std::abs(low - high) < same;
        std::vector<double>& ends = part < 0 ? ofOpenings : ways;
        if (hasLow) ends.push_back(low);
        if (hasHigh) ends.push_back(high);
        if (isMoved) through.push_back(low);
    }
    // Openings are heard only if no part ends within the view, and parts that run through only if
    // no opening does either.
    if (ways.empty()) ways = ofOpenings;
    if (ways.empty()) ways = through;
    if (ways.empty()) return 0;
    const auto [least, most] = std::ranges::minmax(ways);
    // The least way on which all agree: 200, 200 and 350 give 200, while -50 and 200 give 0, as
    // does one end that stays put.
    return least > same ? least : most < -same ? most : 0;
}

// What lies wholly within the view and has got higher or wider stays as far from its border as it was. False: nothing has.
bool growAround(drView_s& view, const Boxes_t& before, const Boxes_t& now) {
    constexpr double same = 0.5;
    // Both axes are judged by the box as it was, so what is widened in x doesn't change what
    // counts in y.
    const drBox_s was = view.box;
    for (const auto& [axis, other] : {std::pair(&Vector_c::x, &Vector_c::y), std::pair(&Vector_c::y, &Vector_c::x)}) {
        double low = was.min.*axis, high = was.max.*axis;
        for (const auto& [part, box] : now) {
            const auto old = before.find(part);
            if (old == before.end()) continue;
            const Extrema_c& former = old->second;
            const bool isWithin = former.min.*axis > was.min.*axis && former.max.*axis < was.max.*axis &&
                                  former.min.*other < was.max.*other && former.max.*other > was.min.*other;
            // A part moved by 100 has -100 below and 100 above, together 0. One that grew by 100
            // at its top has 0 and 100, and the upper border goes up by 100.
            const double below = former.min.*axis - box.min.*axis, above = box.max.*axis - former.max.*axis;
            if (!isWithin || below + above < same) continue;  // else it has only moved
            low = std::min(low, was.min.*axis - std::max(below, 0.0));
            high = std::max(high, was.max.*axis + std::max(above, 0.0));
        }
        view.box.min.*axis = low;
        view.box.max.*axis = high;
    }
    if (view.box == was) return false;
    view.display_box = view.box;
    state().current->store.Update(view);
    return true;
}

// What a section cuts and shows of the plan or elevation in which it is marked: x runs along its line, y towards who looks at it.
class Strip_c {
public:
    // along has to be declared before toward, which is made from it. For a line towards +x, toward
    // is -y.
    Strip_c(const drSectionMark_s& mark, const drView_s& section)
        : along(geometry::Normalised({mark.end.x - mark.start.x, mark.end.y - mark.start.y, 0})),
          toward{along.y, -along.x, 0},
          start{mark.start.x, mark.start.y, 0} {
        // The line lies at y = 0 and the depths of the section become y: a restriction from -2000
        // to 0 covers 2000 behind the line.
        area.Add(Vector_c{0, section.restriction.min.z, 0});
        area.Add(Vector_c{geometry::Dot(mark.end - start, along), section.restriction.max.z, 0});
    }
    const Vector_c along, toward;

    void Add(const Extrema_c& before, const Extrema_c& now) { parts.emplace_back(Seen(before), Seen(now)); }

    // Its sides and its back keep their distance to the outermost thing that they show; what has gone elsewhere is none any more.
    double WayOfSide(double Vector_c::*axis, bool isUpper) const {
        const auto across = axis == &Vector_c::x ? &Vector_c::y : &Vector_c::x;
        const double sign = isUpper ? 1 : -1, size = area.max.*axis - area.min.*axis;
        double before = -1e300, now = -1e300;
        for (const auto& [was, is] : parts) {
            if (was.max.*across < area.min.*across || was.min.*across > area.max.*across) continue;
            for (const auto end : {&Extrema_c::min, &Extrema_c::max}) {
                const double from = (was.*end).*axis, to = (is.*end).*axis;
                // Ends that lay outside the strip, or have gone farther than its whole size, have
                // no say.
                if (from < area.min.*axis || from > area.max.*axis || std::abs(to - from) > size) continue;
                before = std::max(before, sign * from);
                now = std::max(now, sign * to);
            }
        }
        // Former and present outermost may be different parts: ends at 4000 and 5000 that go to
        // 4300 and 4800 give -200. If no end counted, both are still -1e300 and the way is 0.
        return std::abs(now - before) < sameWay ? 0 : sign * (now - before);
    }
    // The line goes with what lies next to it, before or behind, if all of that goes one way.
    double WayOfLine() const {
        constexpr double row = 500;
        std::vector<std::pair<double, double>> ends;  // how far from it, and where to
        for (const auto& [was, is] : parts)
            if (was.max.x > area.min.x && was.min.x < area.max.x)
                for (const auto end : {&Extrema_c::min, &Extrema_c::max})
                    ends.emplace_back(std::abs((was.*end).y), (is.*end).y - (was.*end).y);
        if (ends.empty()) return 0;
        // With the nearest end 300 away, those up to 800 belong to the row that decides and one at
        // 1500 doesn't.
        const double nearest = std::ranges::min(ends).first;
        std::erase_if(ends, [nearest](const auto& end) { return end.first > nearest + row; });
        const auto [least, most] = std::ranges::minmax(ends | std::views::values);
        return least > sameWay ? least : most < -sameWay ? most : 0;
    }

private:
    static constexpr double sameWay = 0.5;
    Extrema_c Seen(const Extrema_c& box) const {
        Extrema_c seen;
        for (const double x : {box.min.x, box.max.x})
            for (const double y : {box.min.y, box.max.y}) {
                const Vector_c p = Vector_c{x, y, 0} - start;
                seen.Add(Vector_c{geometry::Dot(p, along), geometry::Dot(p, toward), 0});
            }
        return seen;
    }
    Vector_c start;
    Extrema_c area;
    std::vector<std::pair<Extrema_c, Extrema_c>> parts;  // before and now
};

// An end of the line beyond all that the view shows stays there.
std::optional<double> wayBeyond(const Vector_c& end, const Vector_c& along, const drView_s& before, const drView_s& now) {
    const auto axis = std::abs(along.x) > std::abs(along.y) ? &Vector_c::x : &Vector_c::y;
    const auto growth = [&](Vector_c drBox_s::*side) { return (now.box.*side).*axis - (before.box.*side).*axis; };
    // Divided by along, growth on the axis becomes a length on the line, negative for a line that
    // runs the other way: 600 more in x is -600 along a line towards -x. A view that has shrunk
    // leaves the end alone, and an end within the view gets none, so that the strip decides.
    if (end.*axis > before.box.max.*axis) return std::max(growth(&drBox_s::max), 0.0) / along.*axis;
    if (end.*axis < before.box.min.*axis) return std::min(growth(&drBox_s::min), 0.0) / along.*axis;
    return {};
}

void followThings(drSectionMark_s mark, const Strip_c& strip, const drView_s& before, const drView_s& now) {
    drView_s section = *state().current->ViewById(mark.made_view);
    const double first = wayBeyond(mark.start, strip.along, before, now).value_or(strip.WayOfSide(&Vector_c::x, false)),
                 last = wayBeyond(mark.end, strip.along, before, now).value_or(strip.WayOfSide(&Vector_c::x, true)),
                 back = strip.WayOfSide(&Vector_c::y, false), line = strip.WayOfLine();
    if (first == 0 && last == 0 && back == 0 && line == 0) return;
    // If both ends go equally far the view itself is moved by that, else it stays and its borders
    // move.
    const double whole = std::abs(first - last) < sameLength ? first : 0;  // what the user has written in it goes along
    const auto inModel = [&now](const Vector_c& way) { return geometry::TransformDirection(systemOf(now.system).toGlobal, way); };
    const Vector_c way = geometry::TransformDirection(systemOf(section.system).toLocal, inModel(strip.along));
    // The line may run against the axis of the section; then its start is at the upper border and
    // along is about -1.
    const auto axis = std::abs(way.x) > std::abs(way.y) ? &Vector_c::x : &Vector_c::y;
    const double along = way.*axis;
    drBox_s& area = section.restriction;
    Vector_c &start = along > 0 ? area.min : area.max, &end = along > 0 ? area.max : area.min;
    // The borders are counted from the origin, which goes by whole and line itself, so just the
    // rest is added: 300 at both ends changes nothing here, 0 and 300 move the border at the end
    // by 300.
    start.*axis += along * (first - whole);
    end.*axis += along * (last - whole);
    area.min.z += back - line;
    // This also stores the section, so the new restriction has to be in it by now.
    moveInModel(section, inModel(strip.along * whole + strip.toward * line));
    mark.start += strip.along * first + strip.toward * line;
    mark.end += strip.along * last + strip.toward * line;
    state().current->store.Update(mark);
    postChange(mark.id);
}

std::vector<drSectionMark_s> sectionsIn(const drView_s& view) {  // of a building
    std::vector<drSectionMark_s> marks;
    const bool isOfBuilding = !view.part_id && view.curve.empty() && !cutsOut(view);
    for (const int id : isOfBuilding ? all().GetObjectIds(GR_O_SECTION_MARK, view.world) : Ids_t()) {
        const drSectionMark_s& mark = *state().current->store.Get<drSectionMark_s>(id);
        const drView_s* section = state().current->ViewById(mark.made_view);
        // Strip_c needs a line with a direction and a restriction that has been set, hence these
        // conditions; followSections relies on the made view being there.
        if (section && !mark.drawing && !mark.has_middle && section->curve.empty() && !(section->restriction == drBox_s()) &&
            std::hypot(mark.end.x - mark.start.x, mark.end.y - mark.start.y) > 1)
            marks.push_back(mark);
    }
    return marks;
}

Boxes_t boxesAround(const drView_s& view) {
    Boxes_t boxes;
    for (const int part : partsIn(view))
        if (Extrema_c box; extentIn(view.system, part, box)) boxes[part] = box;
    return boxes;
}

void turnSection(drSectionMark_s mark, const GridTurn_s& turn, const drView_s& source) {
    const geoTransformation_t system = systemOf(source.system);
    // The turn is known in the coordinates of the source. Its shift is where the origin goes; read
    // from the right, the product takes a point of the model into the source, turns it there and
    // takes it back.
    geoMatrix4x3_t inSource = model::objects::Rotation({}, {0, 0, 1}, turn.angle);
    inSource.t = turn.Place({});
    turnInModel(mark.made_view, geometry::After(system.toGlobal, geometry::After(inSource, system.toLocal)));
    for (Vector_c* p : {&mark.start, &mark.end}) *p = turn.Place(*p);
    state().current->store.Update(mark);
    postChange(mark.id);
}

}  // namespace

void followSections(const drView_s& before, const drView_s& now) {
    const std::vector<drSectionMark_s> marks = sectionsIn(now);
    if (marks.empty() || isTurned(before, now)) return;
    DrawingDb_c& db = *state().current;
    const GridTurns_c turns(now);
    const Boxes_t former = notedBoxes(db, now.id), boxes = boxesAround(now);
    for (const drSectionMark_s& mark : marks) {
        // For a line with a turn no ends or sides are measured: the boxes tell ways, not angles.
        if (const GridTurn_s* turn = turns.Of(geometry::Normalised(mark.end - mark.start))) {
            turnSection(mark, *turn, now);
            continue;
        }
        Strip_c strip(mark, *db.ViewById(mark.made_view));
        // A part that wasn't noted before has no former place and so no say.
        for (const auto& [part, box] : boxes)
            if (const auto was = former.find(part); was != former.end()) strip.Add(was->second, box);
        followThings(mark, strip, before, now);
    }
    noteBoxes(db, now.id, boxes);
}

void followEnds(DrawingDb_c& db) {
    // db has to be the current drawing: the boxes are measured and the views written through
    // state().current. Views come first, then the notes for sections, then the marks, which need
    // to know what was moved or grown.
    std::set<int> moved, grown;
    for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS)) {
        drView_s view = *db.ViewById(id);
        if (view.view_type != GR_V_GRABBED || !view.curve.empty()) continue;
        const Boxes_t now = boxesOfParts(view), before = notedBoxes(db, id);
        const Vector_c way{wayOfEnds(view, before, now, &Vector_c::x), wayOfEnds(view, before, now, &Vector_c::y), 0};
        const bool isMoved = !(way == Vector_c());
        if (isMoved) {
            goBy(view, way);
            moved.insert(id);
        }
        // growAround and the note need the boxes in the coordinates of the view where it now
        // stands.
        const Boxes_t there = isMoved ? boxesOfParts(view) : now;
        if (growAround(view, before, there)) grown.insert(id);
        // Lives until the end of this round, so that noteBoxes is still within it.
        std::optional<model::store::UnloggedScope_c> apart;
        if (!isMoved && !grown.contains(id)) apart.emplace(db.store.Journal());  // what is only noted is no work to undo
        noteBoxes(db, id, there);
    }
    for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS)) {  // for followSections
        const drView_s view = *db.ViewById(id);
        const bool hasSections = !sectionsIn(view).empty(), isNoted = !notedBoxes(db, id).empty();
        // Boxes are noted when the first section appears and emptied when the last has gone. In
        // between they are left alone, so that followSections can still compare with them.
        if (view.view_type == GR_V_GRABBED || hasSections == isNoted) continue;
        const model::store::UnloggedScope_c apart(db.store.Journal());
        noteBoxes(db, id, hasSections ? boxesAround(view) : Boxes_t());  // a later section stands where things are by then
    }
    for (const int id : db.store.Ids(GR_O_DETAIL_MARK)) {
        const drDetailMark_s mark = *db.store.Get<drDetailMark_s>(id);
        const drView_s *source = db.View(mark.view), *detail = db.ViewById(mark.made_view);
        // markArea takes the place from the box as well, so a detail that has both moved and grown
        // is done with this.
        if (source && detail && !mark.drawing && grown.contains(detail->id)) {
            markArea(mark, *source, *detail);
            continue;
        }
        if (!source || !detail || mark.drawing || !(moved.contains(source->id) || moved.contains(detail->id))) continue;
        // The mark lies in the coordinates of the source, so it has to shift even if just the
        // source has moved.
        const Vector_c middle = Way_c(*source, *detail).Back((detail->box.min + detail->box.max) / 2);
        const Vector_c way{middle.x - mark.centre.x, middle.y - mark.centre.y, 0};
        moveObject(id, {[way](const Vector_c& p) { return p + way; }, true});
    }
}

void keepStirrupsInSight(const drView_s& view) {
    const int part = view.part_id ? mainPartOf(view.part_id) : 0;
    if (!part || !isSection(view) || !view.curve.empty() || !state().modelLibrary->IsConcrete(part)) return;
    const Stirrups_c stirrups(part, view.system, {0, 0, 1});
    const auto wasShown = [&view](int group) {
        drPart_s drawn;
        return all().ReadPartRecord(group, view.world, drawn);
    };
    double plane = stirrups.Before(view.box.max.z);
    // If none stand in the view, it goes to the nearest only where it has drawn one of the groups
    // before; otherwise the answer of Before is kept.
    if (!stirrups.Stand(view.box.min.z, plane) && std::ranges::any_of(stirrups.Groups(), wasShown)) plane = stirrups.Nearest(plane);
    if (std::abs(plane - view.box.max.z) > sameLength) moveCutView(view, {0, 0, plane - view.box.max.z});
}

void keepBesideDoors(const drView_s& section) {
    const int part = section.part_id ? mainPartOf(section.part_id) : 0;
    geometry::Extrema_c whole;
    if (!part || !isSection(section) || !section.curve.empty() || !state().modelLibrary->IsConcrete(part) ||
        !extentIn(section.system, part, whole))
        return;
    constexpr double most = 0.7;  // who has cut a door on purpose has seen less of the wall
    // Of a wall 3000 high, a section has to show at least 2100 to be moved.
    if (section.box.max.y - section.box.min.y < most * (whole.max.y - whole.min.y)) return;
    double shift = 0;
    eachMarkOf<drSectionMark_s>(section.id, [&](const drSectionMark_s& mark) {
        const drView_s* source = state().current->View(mark.view);
        if (!source || source->part_id != section.part_id) return;
        const geoTransformation_t from = systemOf(section.system), to = systemOf(source->system);
        const Vector_c toward = geometry::TransformDirection(to.toLocal, geometry::TransformDirection(from.toGlobal, {0, 0, 1}));
        const Vector_c cut = geometry::TransformPoint(to.toLocal, geometry::TransformPoint(from.toGlobal, {0, 0, section.box.max.z}));
        const double place = geometry::Dot(cut, toward);
        // A source has to see the section edge-on to have a line that can shift. Both places are
        // measured along the section's sight, so their difference is its way in depth.
        if (std::abs(toward.z) < 0.01) shift = besideDoors(*source, toward, place) - place;
    });
    if (std::abs(shift) > sameLength) moveCutView(section, {0, 0, shift});
}

// Concrete goes in any case; steel stays where a dimension tells of its cut corners. A positive
// way is towards the viewer.
void moveSection(const drView_s& section, double away) {
    const int main = mainPartOf(section.part_id);
    if (state().modelLibrary->IsConcrete(main) || !tellsOfCuts(section, main)) moveCutView(section, {0, 0, away});
}

// The marks are found by the view they made; those with a drawing set stay.
void deleteCutView(int view) {
    const auto erase = [](const auto& mark) { all().DeleteObjectById(mark.id); };
    eachMarkOf<drSectionMark_s>(view, erase);
    eachMarkOf<drDetailMark_s>(view, erase);
    all().DeleteObjectById(view);
}

void followTheirThings(const DrawingDb_c& pattern, const Copies_c& copies, const std::map<int, int>& roles, bool isSameModel) {
    struct Move_s {
        Vector_c way;
        std::vector<Thing_s> things;
    };
    // First the ways are collected, and then the views are moved one by one, as a view still to be
    // moved mustn't count as showing another's things.
    std::map<int, Move_s> moves;                                               // by view
    for (const auto& [original, copy] : copies.All() | std::views::reverse) {  // details of sections before these
        const drView_s *was = pattern.ViewById(original), *found = was ? state().current->ViewById(copy) : nullptr;
        if (!found || !found->part_id || !cutsOut(*found) || !found->curve.empty()) continue;
        const drView_s view = *found;
        std::vector<Thing_s> things = thingsIn(pattern, *was, roles);
        const int main = mainPartOf(view.part_id);
        if (state().modelLibrary->IsConcrete(main)) continue;  // its sections tell of the concrete itself
        // Left in, the main part would keep a view alive of which everything else has gone.
        std::erase_if(things, [main](const Thing_s& thing) { return thing.own == main; });
        if (things.empty() || tellsOfCuts(view, main)) continue;  // it was cut to show the part itself
        if (std::ranges::none_of(things, &Thing_s::own)) {
            if (!holdsWorkOfTheUser(view)) deleteCutView(copy);
        } else if (const Vector_c way = wayToThings(*was, view, things, isSameModel); !(way == Vector_c())) {
            moves[copy] = {way, things};
        }
    }
    while (!moves.empty()) {
        // Copied, as the entry is erased next: from then on the view counts as standing where it
        // will stay.
        const auto [id, move] = *moves.begin();
        moves.erase(moves.begin());
        const drView_s view = *state().current->ViewById(id);
        // Of two like views that want to go to the same place the first is moved; the second then
        // finds everything shown there and is deleted, unless the user has worked in it. Things
        // without a counterpart count as shown.
        const auto showsAll = [&](int other) {
            return other != id && !moves.contains(other) && isLikeView(view, *state().current->ViewById(other)) &&
                   std::ranges::all_of(move.things, [&](const Thing_s& thing) { return !thing.own || shows(other, thing.own); });
        };
        if (!holdsWorkOfTheUser(view) && std::ranges::any_of(all().GetViews(), showsAll))
            deleteCutView(id);
        else
            moveCutView(view, move.way);
    }
}

}  // namespace drawings
