/*
 * Reads and changes the selection while a drawing is open. The selection itself is kept in a table
 * shared with the model; here its rows are translated into items of the drawing and back. Selected
 * objects of the model appear as the drawing parts that show them, and dimension sets are pieced
 * together from their dimensions. Changes go to the table or, for dimension sets, to the library,
 * and listeners are told afterwards, by some functions here and otherwise by the caller.
 */
#include "drawings/selection/selection_info.h"

#include <algorithm>
#include <set>
#include <unordered_set>
#include <vector>

#include "dialogs/frame/status_bar.h"
#include "drawings/selection/ui_selector.h"
#include "plana/drawings.h"
#include "plana/types.h"
#include "view/selection/selection_table.h"

namespace {

drawings::Drawings_i& theDrawings() { return *drawings::Drawings_i::Get(0); }

std::vector<grseSelectionChangeListener_t> listeners;

// Rows name a view by its world, items by its identifier. Every id that goes to the table must
// pass through toRow(), and every row read from it through here; other types keep their id.
drSelected_s fromRow(drSelected_s row) {
    if (row.type == GR_O_DRAWING_VIEWS) row.id = theDrawings().GetIdentifierOfWorld(row.id);
    return row;
}

drSelected_s toRow(drSelected_s item) {
    if (item.type == GR_O_DRAWING_VIEWS) item.id = theDrawings().GetWorldOfView(item.id);
    return item;
}

// Browsers and lists select objects of the model while a drawing is open. In it they are what shows them.
void addPartsShowing(int object, drSelection_t& parts) {
    // One object can be shown in several views: if two of three views have a part for it, two
    // items are added. A result of 0 means that the view doesn't show it.
    for (const int view : theDrawings().GetViews())
        if (const int part = theDrawings().GetDrawingObjectOf(object, theDrawings().GetWorldOfView(view)))
            parts.push_back({part, 0, GR_O_DRAWING_PART});
}

// Rows with a type from GR_O_MODEL_VIEW upwards belong to the drawing; lower ones are objects of
// the model, and of those only whole ones count. The test sees items, not rows, so it compares
// views by identifier.
template <class Test>
drSelection_t selected(Test isWanted) {
    drSelection_t items, shown;
    const int pass = selt_open_select_cursor();
    for (drSelected_s row; selt_fetch_row(pass, &row.id, &row.sub, &row.type);)
        if (row.type >= GR_O_MODEL_VIEW) {
            if (const drSelected_s item = fromRow(row); isWanted(item)) items.push_back(item);
        } else if (!row.sub) {
            addPartsShowing(row.id, shown);
        }
    sel_close_cursor(pass);
    // A part can be selected itself and also be shown for a selected object of the model; it is to
    // appear once. The test is applied here as well, so one that wants sub above 0 drops all these
    // parts, whose sub is 0.
    std::erase_if(shown, [&](const drSelected_s& part) { return !isWanted(part) || std::ranges::count(items, part); });
    items.insert(items.end(), shown.begin(), shown.end());
    return items;
}

// A leader line belongs to its owner and a dimension to its set; other types belong to nothing
// here.
bool belongsTo(const drSelected_s& item, int id) {
    if (item.type == GR_O_LEADERLINE) return theDrawings().GetOwner(item.id) == id;
    return item.type == GR_O_DIMENSION && theDrawings().GetDimensionSetOf(item.id) == id;
}

// What a browser has selected of the model, if the drawing shows it by this object; else 0
int selectedObjectShownBy(int id) {
    if (theDrawings().GetObjectType(id) != GR_O_DRAWING_PART) return 0;
    const int object = theDrawings().GetModelObject(id);
    const auto isOfModel = [](const drSelected_s& row) { return row.type < GR_O_MODEL_VIEW && !row.sub; };
    return std::ranges::any_of(selt_get_object_rows(object), isOfModel) ? object : 0;
}

// Gives back hasChanged, as notifying returns true. Without a change no listener is called.
bool notifyIf(bool hasChanged) { return hasChanged && grseNotifySelectionChange(); }

bool unselectWhole(int id) {
    const int type = theDrawings().GetObjectType(id);
    if (type == GR_O_DIM_SET) return theDrawings().UnselectDimensionSet(id);
    const int object = selectedObjectShownBy(id);
    // A part may be selected by its own row, by that of its model object, or by both. Both calls
    // must run, so this result is stored first and stands last in the condition below; otherwise a
    // success would skip the other call.
    const bool wasShown = object && selt_unselect_object(object, 0);
    return selt_unselect_object(toRow({id, 0, type}).id, 0) || wasShown;
}

std::vector<int> allSelectableObjects() {
    const std::vector<int> types = selt_get_selectable_types();
    std::vector<int> ids = theDrawings().GetObjectIds(0);
    std::erase_if(ids, [&](int id) {
        const int type = theDrawings().GetObjectType(id);
        // A part that has a weld object is judged by the switch for welds, not by the one for
        // parts.
        const bool isWeldedPart = type == GR_O_DRAWING_PART && theDrawings().GetWeldObject(id);
        const bool isPiece = type == GR_O_LEADERLINE || type == GR_O_FOREIGN_OBJECT;  // of an object that is selected itself
        if (isPiece || std::ranges::find(types, isWeldedPart ? GR_O_DRAWING_PART_WELD : type) == types.end()) return true;
        return theDrawings().IsExcludedFromSelectAll(id, 1) || (type == GR_O_MARK && theDrawings().IsExcludedFromSelectAll(id, 2));
    });
    return ids;
}

}  // namespace

int gr_cursor_fetch_next(int cursor, int* id, int* sub, int* type) { return selt_fetch_row(cursor, id, sub, type); }
int gr_select_fetch_next(int* id, int* sub, int* type) { return selt_fetch_selected(id, sub, type); }

// ---- What is selected

grseSelectionInfo_c::grseSelectionInfo_c() : items(selected([](const drSelected_s& item) { return item.sub <= 0; })) {
    // The items taken here are whole ones, so every dimension in them is selected as a whole, as
    // the grouping expects.
    GroupDimensionSets();
}

grseSelectionInfo_c grseSelectionInfo_c::FromSubObjects() {
    return grseSelectionInfo_c(selected([](const drSelected_s& item) { return item.sub > 0; }));
}

// With parts, the selected pieces of its leader lines count too, and for a dimension set those of
// its dimensions. Whole objects are left out, even the object itself.
grseSelectionInfo_c grseSelectionInfo_c::FromObject(int id, bool withParts) {
    return grseSelectionInfo_c(
        selected([=](const drSelected_s& item) { return item.sub > 0 && (item.id == id || (withParts && belongsTo(item, id))); }));
}

// Replaces dimensions by their set when all its members are selected. If set 20 has members 5, 6
// and 7, selecting all three leaves one item, 20; with only 5 and 6 selected, both stay as
// dimensions.
void grseSelectionInfo_c::GroupDimensionSets() {
    std::set<int> sets;
    std::unordered_set<int> alone;  // selected dimensions that no set stands for
    for (const drSelected_s& item : items)
        if (item.type == GR_O_DIMENSION) {
            sets.insert(theDrawings().GetDimensionSetOf(item.id));
            alone.insert(item.id);
        }
    // Dimensions without a set have put 0 in here; it must go before members are asked for.
    sets.erase(0);
    std::erase_if(sets, [&](int set) {
        const std::vector<int> members = theDrawings().GetMembers(set);
        // The test for empty is needed because all_of is true for an empty list, and a set without
        // members would be added.
        if (members.empty() || !std::ranges::all_of(members, [&](int member) { return alone.contains(member); })) return true;
        // Taking the members out of alone is what removes them from the items below.
        for (const int member : members) alone.erase(member);
        return false;
    });
    std::erase_if(items, [&](const drSelected_s& item) { return item.type == GR_O_DIMENSION && !alone.contains(item.id); });
    for (const int set : sets) items.push_back({set, 0, GR_O_DIM_SET});
}

// Whole objects and pieces together, with dimensions left single instead of grouped into sets.
void grseGetSelectedItems(drSelection_t& items) {
    items = selected([](const drSelected_s&) { return true; });
}

bool grseIsItemSelected(const drSelected_s& item) {
    return selt_is_object_selected(toRow(item).id, item.sub, 0) || (item.sub <= 0 && selectedObjectShownBy(item.id));
}

// ---- Changing it

bool grseSelectObjectById(int id) {
    // Calls no listener, unlike grseUnselectObjectById, so that a loop can select many objects and
    // notify once.
    const int type = theDrawings().GetObjectType(id);
    return type == GR_O_DIM_SET ? theDrawings().SelectDimensionSet(id) : grseSelectObject({id, 0, type});
}

// One notification for the whole list. An empty list returns false and calls nobody.
bool grseSelectObjects(std::span<const int> ids) {
    bool hasChanged = false;
    for (const int id : ids) hasChanged |= grseSelectObjectById(id);
    return notifyIf(hasChanged);
}

bool grseSelectItems(const drSelection_t& items) {
    std::vector<int> whole;
    for (const drSelected_s& item : items)
        if (item.sub > 0)
            grseSelectObject(item);
        else
            whole.push_back(item.id);
    // Whole objects go by their id, so that the item of a dimension set selects its dimensions
    // through the library.
    return grseSelectObjects(whole);
}

bool grseUnselectObjectById(int id) { return notifyIf(unselectWhole(id)); }

bool grseUnselectObjects(std::span<const int> ids) {
    bool hasChanged = false;
    for (const int id : ids) hasChanged |= unselectWhole(id);
    return notifyIf(hasChanged);
}

bool grseUnselectItems(const drSelection_t& items) {
    std::vector<int> ids;
    for (const drSelected_s& item : items) ids.push_back(item.id);
    return grseUnselectObjects(ids);
}

bool grseSelectAll(bool keep) {
    // Has to be asked before the table is cleared. Thus listeners also hear of it when the old
    // selection is gone and nothing new could be selected.
    bool hasChanged = !keep && selt_has_rows();
    if (hasChanged) selt_unselect_all();
    for (const int id : allSelectableObjects()) hasChanged |= grseSelectObjectById(id);
    return notifyIf(hasChanged);
}

bool grseClearSelection() { return grseClearSelectionEx(true); }

bool grseClearSelectionEx(bool notify) {
    // Nothing selected counts as success, but then listeners are not called.
    if (!selt_has_rows()) return true;
    selt_unselect_all();
    if (notify) grseNotifySelectionChange();
    return true;
}

// Adds to what is selected and clears nothing first. Objects that have been deleted since are
// passed over. The count in the status bar is renewed even without notification.
void grseRestoreSelection(const drSelection_t& items, bool notify) {
    constexpr int unchecked = 263;  // of this type no object is kept
    for (const drSelected_s& item : items)
        if (item.type == unchecked || theDrawings().IsValidObject(item.id)) grseSelectObject(item);
    if (notify) sel_notify_listeners();
    diaSetSelectedCountStatus(0);
}

// Adds one row and keeps the others. True comes back even if the item was selected before, so
// callers that collect this result report a change.
bool grseSelectObject(const drSelected_s& item) {
    selt_select_object(SELT_ADD, toRow(item).id, item.sub, item.type);
    return true;
}

bool grseUnselectObject(const drSelected_s& item) {
    // A piece loses just its own row, and no listener is called; a whole object takes the path
    // that also handles sets and model objects and notifies.
    return item.sub ? selt_unselect_object(toRow(item).id, item.sub) : grseUnselectObjectById(item.id);
}

void grseUnselectObjectWithParts(const drSelected_s& object) {
    for (const drSelected_s& item : grseSelectionInfo_c::FromObject(object.id, true).Items())
        selt_unselect_object(toRow(item).id, item.sub);
}

bool grseUnselectAllSubObjects() {
    selt_remove_sub_object_rows();
    return true;
}

// ---- Listeners

bool grseAddSelectionChangeListener(grseSelectionChangeListener_t listener) {
    listeners.push_back(listener);
    return true;
}

// Removes the first match: a listener that was added twice is still called once afterwards.
bool grseRemoveSelectionChangeListener(grseSelectionChangeListener_t listener) {
    const auto found = std::ranges::find(listeners, listener);
    if (found == listeners.end()) return false;
    listeners.erase(found);
    return true;
}

bool grseNotifySelectionChange() {
    diaSetSelectedCountStatus(0);
    // Runs over a copy, so a listener may add or remove listeners, itself included, without
    // breaking the loop. One removed during the round is still called in it, and one added has to
    // wait for the next.
    for (const grseSelectionChangeListener_t listener : std::vector(listeners)) listener();
    return true;
}
