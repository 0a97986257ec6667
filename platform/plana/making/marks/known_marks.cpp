// A view notes what it has marked: a mark that is missing later has been deleted by the user.

#include "plana/making/marks/wanted.h"

#include <functional>
#include <iterator>
#include <optional>
#include <set>
#include <sstream>
#include <string>
#include <variant>
#include <vector>

#include "plana/making/alike.h"
#include "plana/making/equal_marks.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/settings.h"
#include "plana/state.h"

namespace drawings {

// Anything but a text gives an empty set, and reading stops at the first thing that is not a
// number. Order and duplicates are lost: "12 7 12 " gives 7 and 12.
std::set<int> numbersIn(const model::store::Value_t& list) {
    std::istringstream numbers(std::get_if<std::string>(&list) ? std::get<std::string>(list) : std::string());
    return {std::istream_iterator<int>(numbers), {}};
}

std::string knownMarks(int viewId) { return keyOf(Note_e::Marks, viewId); }

// Both settings must be on; otherwise the set is empty and leaveToGroupingMarks deletes nothing.
std::set<int> groupedWithoutMark() {
    const auto* d = state().current->store.Get<drDrawing_s>(state().current->PropertiesId());
    const bool isTold = d && d->dimensioning.DisplayTags && d->dimensioning.DontDisplayMarksForGroupedItems;
    return isTold ? toldByGroupingMarks() : std::set<int>();
}

void leaveToGroupingMarks(int viewId) {
    const std::set<int> grouped = groupedWithoutMark();
    for (const int id : grouped.empty() ? Ids_t() : all().GetObjectIds(GR_O_MARK, all().GetWorldOfView(viewId)))
        if (const auto* mark = state().current->store.Get<drMark_s>(id); mark && grouped.contains(mark->model)) all().DeleteObjectById(id);
}

// The notes are set to nothing, which is not the same as the empty text that takeAsMarked writes
// for an empty set.
void forgetMarks(int viewId) {
    for (const std::string& key : {knownMarks(viewId), knownWelds(viewId)}) state().current->store.SetMeta(key, std::nullopt);
}

// Replaces both notes with the same list instead of adding to them: 3 and 5 become "3 5 ", the
// form that numbersIn reads.
void takeAsMarked(int viewId, const std::set<int>& objects) {
    std::string known;
    for (const int object : objects) known += std::to_string(object) + ' ';
    for (const std::string& key : {knownMarks(viewId), knownWelds(viewId)}) state().current->store.SetMeta(key, known);
}

// Goes through the notes of all views, unless there is nothing to forget.
void forget(Note_e note, const std::set<int>& objects) {
    for (const int view : objects.empty() ? std::vector<int>() : all().GetViews()) {
        const model::store::Value_t before = state().current->store.Meta(keyOf(note, view));
        std::string known;
        for (const int object : numbersIn(before))
            if (!objects.contains(object)) known += std::to_string(object) + ' ';
        // A view whose note holds no text is left without one. A note that loses its last number
        // stays as an empty text.
        if (std::holds_alternative<std::string>(before)) state().current->store.SetMeta(keyOf(note, view), known);
    }
}

void deleteMarksOf(const std::set<int>& objects, int viewId) {
    const int world = all().GetWorldOfView(viewId);
    // Merged marks come first, so the ids below are collected from what leaveMerged has left.
    leaveMerged(world, [&](int marked) { return objects.contains(marked); });
    for (const int id : all().GetObjectIds(GR_O_MARK, world))
        if (objects.contains(all().GetModelObject(id))) all().DeleteObjectById(id);
    // Without this, the marks just deleted would later pass for ones that the user has deleted.
    forget(Note_e::Marks, objects);
}

// The objects that other views have noted and for which wantsMark agrees, given the object and
// that other view. The view itself and 3D views are passed over.
std::set<int> unmarkedElsewhere(Note_e note, int viewId, const std::function<bool(int, const drView_s&)>& wantsMark) {
    std::set<int> unmarked;
    for (const int id : all().GetViews())
        if (const drView_s* found = id == viewId ? nullptr : state().current->ViewById(id); found && found->view_type != GR_V_3D) {
            // A copy, so the loop does not depend on the stored record while the callback runs.
            const drView_s other = *found;
            for (const int object : numbersIn(state().current->store.Meta(keyOf(note, id))))
                if (!unmarked.contains(object) && wantsMark(object, other)) unmarked.insert(object);
        }
    return unmarked;
}

}  // namespace drawings
