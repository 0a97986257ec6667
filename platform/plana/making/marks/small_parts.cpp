// In crowded plans small parts have no marks, nor those whose marks would lie on others.

#include "plana/making/marks/wanted.h"

#include <algorithm>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/cut_off.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/plan_detail.h"
#include "plana/making/plan_room.h"
#include "plana/making/settings.h"
#include "plana/state.h"

namespace drawings {

namespace {

// Takes marks off plans that have too many of them and can put them back. leaveOutMarks picks the
// marks, deleteMarks removes them and answers the objects behind them, and leaveOut strikes those
// objects from the view's list of known marks. A view that is no overview also gets the attribute
// named here. By it ViewsWithoutSmallMarks finds such views, and markWhatWasLeftOut drops it and
// has the view marked again.
constexpr const char* leavesOutMarks = "__leaves out marks";  // of a view: those of small parts

bool doesLeaveOutMarks(int view) { return state().current->store.Find(view)->Attribute(leavesOutMarks) != nullptr; }

}  // namespace

// In the crowded plan of a large building, what is smaller than its text gets no mark: views of parts of the building have room for it.
bool isSmallerThanText(int object, const drView_s& view) {
    // At a scale of 50 the limit is 3 * 50 = 150 in the model: a plate whose longest side is 140
    // is too small, one of exactly 150 is not. What is no part, or has no extent in the view,
    // counts as large enough.
    constexpr double text = 3;  // on paper
    geometry::Extrema_c box;
    if (!model().Get<db_part_s>(object) || !extentIn(view.system, object, box)) return false;
    const Vector_c size = box.max - box.min;
    return std::max({size.x, size.y, size.z}) < text * view.scale;
}

void leaveOut(const std::set<int>& objects, const drView_s& view) {
    if (objects.empty()) return;
    Store_c& store = state().current->store;
    std::string known;
    for (const int object : numbersIn(store.Meta(knownMarks(view.id))))
        if (!objects.contains(object)) known += std::to_string(object) + ' ';
    store.SetMeta(knownMarks(view.id), known);
    if (!isOverview(view)) store.SetAttribute(view.id, leavesOutMarks, int32_t(1));
}

std::set<int> deleteMarks(const std::set<int>& marks) {
    std::set<int> objects;
    for (const int id : marks)
        if (const auto* mark = state().current->store.Get<drMark_s>(id)) {
            // The objects are read before the deletion, as mark points to the record that then
            // goes.
            objects.insert(mark->model);
            objects.insert(mark->merged.begin(), mark->merged.end());
            all().DeleteObjectById(id);
        }
    return objects;
}

std::set<int> coveringOthers(const std::vector<int>& marks, const drView_s& view) {
    std::set<int> covering;
    if (!isOfLargeBuilding(view)) return covering;
    PlanRoom_c texts(view, std::vector<int>());
    std::set<int> others = marksIn(view.id);
    for (const int id : marks) others.erase(id);
    for (const int id : others)
        for (const Rect_s& text : textsOf(id)) texts.Add(text);
    for (const int id : marks) {
        const std::vector<Rect_s> own = textsOf(id);
        // textsOf has widened the text by 0.5. Taking that back on one side leaves a gap of 0.5
        // between two marks, not 1.
        const auto isFree = [&texts](const Rect_s& text) { return texts.IsFree(text.Grown(-0.5)); };
        if (!std::ranges::all_of(own, isFree)) {
            // A covering mark adds nothing to texts, so it bars no later one; of two that collide,
            // the earlier in the list stays.
            covering.insert(id);
            continue;
        }
        for (const Rect_s& text : own) texts.Add(text);
    }
    return covering;
}

void leaveOutMarks(const drView_s& view, std::set<int>& marks) {
    if (view.part_id || marks.empty() || (!isOverview(view) && !isCrowded(view, marksIn(view.id).size()))) return;
    std::set<int> tooSmall = marks;
    std::erase_if(tooSmall, [&view](int id) {
        const auto* mark = state().current->store.Get<drMark_s>(id);
        // A mark without a record stays in the caller's set. In an overview all others go.
        return !mark || (!isOverview(view) && !isSmallerThanText(mark->model, view));
    });
    for (const int id : tooSmall) marks.erase(id);
    leaveOut(deleteMarks(tooSmall), view);
}

std::vector<std::string> ViewsWithoutSmallMarks() {
    std::vector<std::string> names;
    for (const int id : state().current ? all().GetViews() : std::vector<int>())
        if (doesLeaveOutMarks(id)) names.push_back(state().current->ViewById(id)->name);
    return names;
}

void markWhatWasLeftOut(const drView_s& view) {
    if (!doesLeaveOutMarks(view.id)) return;
    // Cleared before marking, so that leaveOut can set it anew.
    state().current->store.SetAttribute(view.id, leavesOutMarks, std::nullopt);
    markView(view.id, true);
}

}  // namespace drawings
