// What a plan of anchors shows, and how deep it goes.

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <set>
#include <sstream>
#include <string>
#include <variant>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "plana/making/all_bases.h"
#include "plana/making/bases/bases.h"
#include "plana/making/making.h"
#include "plana/making/settings.h"
#include "plana/state.h"

namespace drawings {

namespace {

// Heights noted on a view are found again by this name only.
constexpr const char* heightsShown = "__heights of bases";

std::string heightsFor(const drView_s& view) {  // "": it is no plan of anchors
    const bool isPlan = !view.part_id && view.view_type == GR_V_MODEL && view.curve.empty() && isFromAbove(view);
    if (!isPlan || !state().current->Properties().views.IsAnchorPlanDrawing) return {};
    return heightsOfBases(view.system, view.box, all().GetStoredText(view.filter));
}

}  // namespace

// A beam that lies on two bases is entered once, with its lower one: that comes first in the list,
// and emplace keeps what is there.
std::map<int, Feature_s> columnsOnAnchors(const drView_s& view) {
    std::map<int, Feature_s> columns;
    for (const Base_s& base : basesIn(view)) columns.emplace(base.column, footOf(base, view));
    return columns;
}

std::vector<int> ofAnchorPlan(const std::vector<int>& objects) {
    const NamedFilter_c plates("QZ_ANCHOR_BOLT_PLAN_BASEPLATE_FILTER"), others("QZ_ANCHOR_BOLT_PLAN_ADDITIONAL_PARTS_FILTER");
    std::set<int> kept;
    for (const Base_s& base : basesAmong(objects)) {
        kept.insert(base.column);
        for (const int bolts : base.bolts) {
            kept.insert(bolts);
            // The column stays even if the filter for plates would refuse it.
            for (const int part : model().Get<db_bolt_s>(bolts)->parts)
                if (part == base.column || plates.Takes(part, true)) kept.insert(part);
        }
    }
    std::vector<int> shown;
    // Without a filter of their own no additional parts are shown.
    std::ranges::copy_if(objects, std::back_inserter(shown), [&](int id) { return kept.contains(id) || others.Takes(id, false); });
    const std::set<int> there(objects.begin(), objects.end());  // only the anchors of a higher base may reach into the plan
    // Adds what belongs to the bases but wasn't among the objects, such as the column over anchors
    // that were. Both sides must be sorted for this, hence the sets.
    std::ranges::set_difference(kept, there, std::back_inserter(shown));
    return shown;
}

// On stepped or sloping ground bases stand anywhere between their level and where the next one begins.
std::string heightsOfBases(const drCoordinateSystem_s& plan, const drBox_s& box, const std::string& filter) {
    constexpr double everywhere = 1e7, underLevel = 500;  // what stands there belongs to that level
    drBox_s storey = box;
    storey.min.z = -everywhere;
    storey.max.z = everywhere;
    // Heights count from the plan. With levels at -3000 and 4000 the storey goes from -500 to
    // 3500; without a level below or above, that side stays open. The level of the plan itself,
    // within 1, sets no bound.
    for (const GridPlace_s& level : gridPlaces(plan, &Vector_c::z)) {
        if (level.at < -1) storey.min.z = -underLevel;
        if (level.at > 1) storey.max.z = std::min(storey.max.z, level.at - underLevel);
    }
    geometry::Extrema_c tops;
    for (const Base_s& base : basesAmong(objectsInArea(plan, storey, filter)))
        for (const int bolts : base.bolts) {
            geometry::Extrema_c own;
            // The area also yields groups that only reach into the storey; the top of the anchors
            // decides.
            if (extentIn(plan, bolts, own) && own.max.z > storey.min.z && own.max.z < storey.max.z) tops.Add(Vector_c{0, 0, own.max.z});
        }
    // Whole numbers, with 1 to spare on both sides so that rounding cuts off no top: -200.3 and
    // 150 give "-201 151".
    return tops.IsEmpty() ? "" : std::to_string(std::lround(tops.min.z) - 1) + ' ' + std::to_string(std::lround(tops.max.z) + 1);
}

drBox_s withAllBases(const drView_s& plan) {
    drBox_s box = plan.box;
    std::istringstream heights(heightsFor(plan));
    // With an empty text nothing can be read, and the box stays as it is. Otherwise its depth only
    // grows.
    if (double lowest, highest; heights >> lowest >> highest) {
        box.min.z = std::min(box.min.z, lowest);
        box.max.z = std::max(box.max.z, highest);
    }
    return box;
}

void noteBases(const drView_s& plan) {
    drView_s whole = plan;
    // The heights are looked up within the restriction, not the present box, here and in
    // followBases: the two texts can be compared only if both come from the same area.
    whole.box = plan.restriction;
    if (const std::string heights = heightsFor(whole); !heights.empty())
        state().current->store.SetAttribute(plan.id, heightsShown, heights);
}

// Deepens the restriction when the bases have other heights than those noted, and notes the new
// ones. While they are the same, the plan is left alone. The view must already be in the store.
void followBases(drView_s& plan) {
    drView_s whole = plan;
    whole.box = plan.restriction;
    const std::string heights = heightsFor(whole);
    const auto* noted = std::get_if<std::string>(state().current->store.Find(plan.id)->Attribute(heightsShown));
    if (heights.empty() || (noted && *noted == heights)) return;
    plan.restriction = withAllBases(whole);
    noteBases(plan);
}

// Compares the undersides of all that the column's anchors hold, except concrete; of equal ones
// the first stays. 0: there is none.
int lowestPlateOn(const std::vector<int>& anchors, int column) {
    int lowest = 0;
    double level = 1e300;
    for (const Base_s& base : basesAmong(anchors))
        for (const int bolts : base.column == column ? base.bolts : std::vector<int>())
            for (const int part : model().Get<db_bolt_s>(bolts)->parts) {
                geometry::Extrema_c box;
                if (state().modelLibrary->IsConcrete(part) || !extentIn({{}, {1, 0, 0}, {0, 1, 0}}, part, box) || box.min.z >= level)
                    continue;
                level = box.min.z;
                lowest = part;
            }
    return lowest;
}

}  // namespace drawings
