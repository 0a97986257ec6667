// The large views beside a plan of anchors, one for each sort of base.

#include "plana/making/bases/bases.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <optional>
#include <set>
#include <sstream>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "corpa/objects/place.h"
#include "fundora/text_order.h"
#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/making/cut_views.h"
#include "plana/making/groups/points.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/settings.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

struct BaseView_s {  // as a plan remembers it
    // The base is known by its Key(), that of the first one in its sort when the view was last set
    // out.
    int view = 0, base = 0;
    bool isFromSide = false;
    std::string shows, name;  // the first one differs when the view is out of date
};

std::string basesKey(int planId) { return keyOf(Note_e::Bases, planId); }

// Reads what addBaseViews has written: the numbers and what the view shows on one line, its name
// on the next. Reading ends at the first entry that isn't whole, and a plan without a note gives
// no views.
std::vector<BaseView_s> knownBaseViews(int planId) {  // two lines for each
    const model::store::Value_t stored = state().current->store.Meta(basesKey(planId), std::string());
    std::istringstream lines(std::holds_alternative<std::string>(stored) ? std::get<std::string>(stored) : "");
    std::vector<BaseView_s> views;
    for (BaseView_s v; lines >> v.view >> v.base >> v.isFromSide && std::getline(lines, v.shows) && std::getline(lines, v.name);)
        views.push_back(v);
    return views;
}

// A number that now belongs to a view of another type counts as deleted too.
const drView_s* asBaseView(int id) {  // null: the user has deleted it
    const drView_s* view = state().current->ViewById(id);
    return view && view->view_type == GR_V_BOLT ? view : nullptr;
}

// Who sets them out looks for the sign at the mark of their column: the large view that shows them may be new.
void signOtherAnchors(const drView_s& plan, const std::vector<Base_s>& bases) {
    // Compares the anchors of each column with those noted at the last run and marks as changed
    // the marks of columns where they differ. The note has a line for each column, its number
    // followed by the text of its anchors.
    const std::string key = keyOf(Note_e::Anchors, plan.id);
    const model::store::Value_t stored = state().current->store.Meta(key, std::string());
    std::istringstream lines(std::holds_alternative<std::string>(stored) ? std::get<std::string>(stored) : "");
    std::map<int, std::string> before, now;
    std::string text;
    for (int column = 0; lines >> column && std::getline(lines, text);) before[column] = text;
    // Several bases at one column add up to one text.
    for (const Base_s& base : bases) now[base.column] += textOf(anchorsOf(base, plan.system));
    // A column that is new or gone has nothing to compare with and isn't signed. A mark that
    // stands for several columns is signed as soon as one of them differs.
    const auto hasOthers = [&](int column) { return before.contains(column) && now.contains(column) && before[column] != now[column]; };
    for (const int id : all().GetObjectIds(GR_O_MARK, plan.world)) {
        drMark_s mark;
        if (!all().ReadRecord(id, mark) || !(hasOthers(mark.model) || std::ranges::any_of(mark.merged, hasOthers))) continue;
        mark.changed = true;
        state().current->store.Update(mark);
        all().PostEvent(GR_E_REBUILD, 0, id, plan.world, GR_O_MARK);
    }
    std::string noted;
    for (const auto& [column, anchors] : now) noted += std::to_string(column) + anchors + '\n';
    // Written after the comparison, since it replaces what the next run compares with.
    state().current->store.SetMeta(key, noted);
}

constexpr const char* areSquare = "__bases square to their anchors";  // of a plan; earlier releases showed them as they lie there

// The system of the plan, turned by no more than 45 degrees so that the anchors stand square to each other on paper
drCoordinateSystem_s squareTo(const Base_s& base, const drCoordinateSystem_s& plan) {
    // In radians, about a tenth of a degree: a smaller turn leaves the system of the plan as it
    // is.
    constexpr double straight = 0.002;
    const geoTransformation_t system = systemOf(plan);
    const geoMatrix4x3_t anchors = model::objects::BoltSystem(*model().Get<db_bolt_s>(base.bolts.front())).toGlobal;
    const auto seen = [&](const Vector_c& axis) {
        return geometry::TransformDirection(system.toLocal, geometry::TransformDirection(anchors, axis));
    };
    const Vector_c along = seen({1, 0, 0});
    // The remainder of a quarter turn lies between -45 and 45 degrees: anchors at 100 degrees turn
    // the view by 10, those at 50 degrees by -40.
    const double turn = std::remainder(std::atan2(along.y, along.x), std::numbers::pi / 2);
    // Bolts that lean more than about 8 degrees from the line of sight have no direction to square
    // to, so the plan's own system stays.
    if (std::abs(turn) < straight || std::abs(seen({0, 0, 1}).z) < 0.99) return plan;
    const Vector_c x = geometry::TransformDirection(system.toGlobal, {std::cos(turn), std::sin(turn), 0}),
                   y = geometry::TransformDirection(system.toGlobal, {-std::sin(turn), std::cos(turn), 0});
    // A system is given by its origin and a point on each of its two axes, hence the sums.
    return {plan.origin, plan.origin + x, plan.origin + y};
}

}  // namespace

// Starts from a copy of the plan, so what isn't set here stays as in the plan. The number, state
// and world are cleared because they belong to the plan itself. A scale of 0 or less becomes 25.
drView_s viewOf(const Base_s& base, const drView_s& plan, const drCoordinateSystem_s& system, double scale) {
    constexpr double above = 250;  // how much of the column shows from the side
    drView_s view = plan;
    view.id = view.state = view.world = 0;
    view.view_type = GR_V_BOLT;
    view.origin = {};
    view.system = view.display_system = system;
    view.scale = scale > 0 ? scale : 25;
    view.cut_on = 0;
    geometry::Extrema_c box = boxAround(base, system);
    // From above, z is the depth and has to take in what the plan sees; from the side, y runs
    // upwards and lengthens the piece of column shown.
    if (isFromAbove(view)) {
        box.min.z = std::min(box.min.z, plan.box.min.z);  // the plan reaches down to the heads of the lowest anchors
        box.max.z = plan.box.max.z;
    } else {
        box.max.y += above;
    }
    view.box = view.display_box = box;
    return view;
}

// No value means that the plan has never been set out; an empty set, that it has been but no view
// was noted.
std::optional<std::set<int>> baseViewsOf(int planId) {
    if (!std::holds_alternative<std::string>(state().current->store.Meta(basesKey(planId)))) return {};
    std::set<int> views;
    for (const BaseView_s& v : knownBaseViews(planId)) views.insert(v.view);
    return views;
}

// Sorts the bases of the plan, makes or refreshes a view for each sort, deletes views whose sort
// is gone and notes the rest. Returns the views that were made or altered in more than their name.
// The plan must exist.
std::vector<int> addBaseViews(int planId, const drDrawing_s& d) {
    const drView_s plan = *state().current->ViewById(planId);
    const std::vector<int> objects = objectsInArea(plan.system, plan.box, all().GetStoredText(plan.filter));
    // Decided before the note is written at the end, after which the plan is no longer new. The
    // attribute is set before it is read below, so a new plan shows its bases square from the
    // first run, while one that was noted without it stays as it was.
    const bool isNew = !std::holds_alternative<std::string>(state().current->store.Meta(basesKey(planId)));
    if (isNew) state().current->store.SetAttribute(planId, areSquare, 1);
    const bool showsSquare = state().current->store.Find(planId)->Attribute(areSquare);
    const auto planFor = [&](const Base_s& base) {
        drView_s own = plan;
        if (showsSquare) own.system = own.display_system = squareTo(base, plan.system);
        return own;
    };
    // Three bases alike from above, one of them with a thicker plate, make one view from above for
    // three, and two from the side, for two and for one.
    std::map<std::pair<std::string, bool>, std::vector<Base_s>> sorts;  // true: as they are seen from the side
    const std::vector<Base_s> allBases = basesAmong(objects);
    signOtherAnchors(plan, allBases);
    for (const Base_s& base : allBases) {
        // Each base is measured in its own squared system, so bases turned against each other can
        // still be of one sort.
        const std::string sort = sortOf(base, planFor(base));
        sorts[{sort, false}].push_back(base);
        if (d.views.CreateDetailViews) sorts[{sort + heightsIn(base), true}].push_back(base);
    }
    const std::vector<BaseView_s> before = knownBaseViews(planId);
    std::set<int> kept;
    std::vector<int> changed;
    std::ostringstream now;
    // Refreshes, renames, makes or leaves alone the view of one sort. It finds the earlier one by
    // the key of the base and the side it is seen from.
    const auto show = [&](const Base_s& base, const std::string& sort, const std::string& name, bool isFromSide) {
        const drView_s square = planFor(base);
        drView_s view = viewOf(base, square, isFromSide ? systemOfView(square.system, GR_V_DOWN) : square.system,
                               isFromSide ? d.views.DetailViewScale : d.views.EnlargedPartViewScale);
        view.name = name;
        // The corners of the box go in as well, in tenths, so a view is also out of date when its
        // base has moved or grown without becoming another sort.
        std::string shows = sort;
        for (const Vector_c& p : {view.box.min, view.box.max})
            for (const double at : {p.x, p.y, p.z}) shows += ' ' + std::to_string(std::lround(at * 10 + 0.37));
        const auto old =
            std::ranges::find_if(before, [&](const BaseView_s& v) { return v.base == base.Key() && v.isFromSide == isFromSide; });
        const drView_s* there = old == before.end() ? nullptr : asBaseView(old->view);
        const double higher = there ? view.system.origin.z - there->system.origin.z : 0;
        const bool isLeftBehind = std::abs(higher) > 1;  // earlier releases moved the plan alone
        if (isLeftBehind) {
            moveWithDetails(*there, {0, 0, higher});
            // Looked up again, so that the copy below starts from the view as moved.
            there = asBaseView(old->view);
        }
        int id = old == before.end() ? 0 : old->view;
        // The number comes first: without an earlier entry it is 0, and there is nothing to read
        // the rest from.
        const bool isOther = !id || old->shows != shows || isLeftBehind;
        if (there && (isOther || old->name != name)) {  // what the user has added stays
            drView_s own = *there;
            // A name that the user has changed no longer equals the noted one and stays.
            if (own.name == old->name) own.name = name;
            if (isOther) {
                if (showsSquare) own.system = own.display_system = view.system;
                own.box = view.box;
                own.display_box = view.display_box;
                // Needs the view as it was before, so this comes ahead of the update.
                keepMiddle(own, *there);
            }
            state().current->store.Update(own);
            all().PostEvent(GR_E_VIEW_LABELS, 0, id, own.world, GR_O_DRAWING_VIEWS);
            if (isOther) {
                followSettings(id);
                changed.push_back(id);
            }
        } else if (!there && isOther) {
            // Reached when the sort is new, or when the user has deleted the view and the base has
            // changed since. A deleted view whose base is unchanged isn't made again.
            id = addView(view, shownIn(view, KIND_GENERAL));
            changed.push_back(id);
        }
        // The number of a deleted view is noted too; that is how the next run knows that it was
        // deleted.
        kept.insert(id);
        now << id << ' ' << base.Key() << ' ' << isFromSide << shows << '\n' << name << '\n';
    };
    for (const auto& [key, bases] : sorts) {
        const auto& [sort, isFromSide] = key;
        // Equal marks are named once: three bases with two marks read "3 x C1 C2".
        std::set<std::string, tools::NaturalOrder_s> marks;
        for (const Base_s& base : bases) marks.insert(all().GetPositionText(base.column, 1));
        std::string name = std::to_string(bases.size()) + " x";
        for (const std::string& mark : marks) name += ' ' + mark;
        name += textOf(anchorsOf(bases.front(), plan.system));
        // A sort passed over here isn't kept, so a view that it had before is deleted below.
        if (!footOf(bases.front(), plan).object || boxAround(bases.front(), plan.system).IsEmpty()) continue;
        if (isFromSide) name += ", " + callbacks().GetLabelString("albl_from_the_side");
        // The blank before the sort parts it from the number written ahead of it. It is read back
        // as part of the line, so the comparison with the earlier text needs it too.
        show(bases.front(), ' ' + sort, name, isFromSide);
    }
    for (const BaseView_s& v : before)
        if (!kept.contains(v.view) && asBaseView(v.view)) all().DeleteObjectById(v.view);
    state().current->store.SetMeta(basesKey(planId), now.str());
    return changed;
}

}  // namespace drawings
