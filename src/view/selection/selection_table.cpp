/*
 * Holds the selection as rows in the order of their selection, with an index by object and piece.
 * Additions and removals go through insert, erase and selt_clear_table, which keep both maps and
 * the counters in step, change the highlight and tell the change listeners about each row.
 * Functions that work on many rows update the commands once at the end, and some then call the
 * plain listeners. Readers take rows directly or through the cursor filter, either in one go or
 * with a cursor that remembers a time. Drawing objects share the table with model objects and are
 * told apart by type.
 */
#include "view/selection/selection_table.h"

#include <algorithm>
#include <limits>
#include <map>
#include <memory_resource>
#include <set>
#include <utility>

#include "base/model_library.h"
#include "base/tools/tool_dstring.h"
#include "corpa/records/beside_model.h"
#include "corpa/records/reference.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/frame/status_bar.h"
#include "drawings/editor/command_groups.h"
#include "drawings/editor/popup_menus.h"
#include "drawings/selection/ui_selector.h"
#include "fenestra/commands.h"
#include "fundora/cancel.h"
#include "fundora/heap.h"
#include "fundora/log.h"
#include "plana/drawings.h"
#include "plana/types.h"
#include "view/libio/redraw_progress.h"
#include "view/selection/highlight_sets.h"
#include "view/selection/highlight_views.h"
#include "view/selection/object_kinds.h"
#include "view/selection/rollover.h"
#include "view/selection/selection_scopes.h"

namespace {

using Key_t = std::pair<int, int>;  // object, piece

// rows and places mirror each other: the time stored under a place is the key of its row. The pool
// stands before the maps because members are destroyed in reverse order, and the maps still give
// their nodes back to it.
struct Selection_s {
    std::pmr::unsynchronized_pool_resource memory;       // of these tables: given back at once, and not in half a million pieces
    int clearings = 0;                                   // under way: one may lead to another
    std::pmr::map<int64_t, drSelected_s> rows{&memory};  // by the time of selection: a pass stands between two of them
    std::pmr::map<Key_t, int64_t> places{&memory};
    std::pmr::map<Key_t, int64_t> removed{&memory};  // what is being unselected
    int64_t time = 0;
    int pieces = 0;   // rows that are no whole objects
    int holders = 0;  // rows of components and assemblies
    bool isInitialized = false;
};
Selection_s& table() {
    static Selection_s selection;
    return selection;
}

struct Settings_s {
    std::function<bool(const drSelected_s&)> cursorFilter;
    seltPickFilter_t pickFilter = nullptr;
    std::vector<int> selectableTypes;
    bool isDrawingMode = false, hasSeveral = false;
};
Settings_s& settings() {
    static Settings_s all;
    return all;
}

std::vector<void (*)()> listeners;
// The position of the running notification, kept outside its loop so that a removal can correct
// it.
size_t nextListener = 0;
std::vector<std::pair<seltChangeListener_t, int>> changeListeners;  // with the number of registrations

drawings::Drawings_i& theDrawings() { return *drawings::Drawings_i::Get(0); }

int normalised(int sub) {  // marks of whole objects that some pickers use
    constexpr int whole[] = {-78, -79, -80, -9999, 1000005, 1000007};
    return std::ranges::find(whole, sub) == std::end(whole) ? sub : 0;
}

// Rows are stored with the normalised piece, so a search has to use the same form: piece -9999 of
// object 20 is found under 20, 0.
Key_t keyOf(int id, int sub) { return {id, normalised(sub)}; }

bool isHolder(const drSelected_s& row) {
    return row.type % 100 == SEL_JOINT || row.type % 100 == SEL_MACRO || row.type % 100 == SEL_ASSEMBLY;
}

// Does nothing before selt_init: rows are then stored without highlight or calls. Types 0 to 252
// light up in model views, 254 to 400 in drawings. A view of a drawing is stored under its world
// and has to be translated into its identifier.
void show(const drSelected_s& row, bool isSelected) {
    if (!table().isInitialized) return;
    if (row.type >= 0 && row.type <= 252)
        (isSelected ? sel_highlight_in_views : sel_release_highlight)(row.id, row.sub, row.type);
    else if (row.type >= 254 && row.type <= 400)
        (isSelected ? grseHighlightItem : grseUnhighlightItem)(
            row.type == GR_O_DRAWING_VIEWS ? theDrawings().GetIdentifierOfWorld(row.id) : row.id, row.sub, row.type);
    // Runs over a copy, since a listener may add or remove others. The last argument is 1 for
    // selected and 2 for unselected.
    for (const auto& [listener, count] : std::vector(changeListeners)) listener(row.type, row.id, row.sub, isSelected ? 1 : 2);
}

bool insert(const drSelected_s& wanted) {
    tools::PrepareHeap();  // each view marks the object
    qzAssert(wanted.type >= 0, "Type >= 0");
    qzAssert(!(wanted.type == GR_O_LEADERLINE && wanted.sub == 0), "!(Type == GR_O_LEADERLINE && SubId == 0)");
    qzAssert(wanted.type != GR_O_FOREIGN_OBJECT, "Type != GR_O_FOREIGN_OBJECT");
    const drSelected_s row{wanted.id, normalised(wanted.sub), wanted.type};
    // The time is raised just after the place was free: at time 7 the place gets 8, and the next
    // line stores the row under 8. An object that is already there changes nothing and keeps its
    // position.
    if (!table().places.try_emplace({row.id, row.sub}, table().time + 1).second) return false;
    table().rows.emplace(++table().time, row);
    table().pieces += row.sub != 0;
    table().holders += isHolder(row);
    const selDimensionsOfFew_c dimensions(table().rows.size());
    // Comes after the maps and counters are complete, because listeners may ask the table.
    show(row, true);
    return true;
}

bool erase(const Key_t& key) {
    const auto place = table().places.find(key);
    if (place == table().places.end()) return false;
    // Has to come before the next line, which moves the place out of the map and with it the time
    // under which the row is found.
    const drSelected_s row = table().rows.extract(place->second).mapped();
    // While show runs, the object is no longer selected, but questions with includeRemoved still
    // find it.
    table().removed.insert(table().places.extract(place));
    table().pieces -= row.sub != 0;
    table().holders -= isHolder(row);
    show(row, false);
    table().removed.erase(key);
    // Equality makes this happen once on the way down, when the count drops from one above the
    // limit to the limit.
    if (table().rows.size() == selMostWithHandles) sel_rehighlight_selection();  // the others get theirs now
    return true;
}

int eraseWhere(const std::function<bool(const drSelected_s&)>& isGone) {
    // Collected first, as erasing would disturb the loop over the same map.
    drSelection_t gone;
    for (const auto& [time, row] : table().rows)
        if (isGone(row)) gone.push_back(row);
    for (const drSelected_s& row : gone) erase({row.id, row.sub});
    if (!gone.empty()) gr_update_selection_dependent_commands(0);
    return static_cast<int>(gone.size());
}

bool passes(drSelected_s row) {
    if (!settings().cursorFilter) return true;
    // Works on its own copy, so the filter sees the main part while the caller keeps the
    // assembly's row. The loop follows main parts that are assemblies themselves and stops where
    // there is none.
    if (row.type == SEL_ASSEMBLY) {  // an assembly stands for its main part
        while (models().dbGetObjectType(row.id) == DB_ASSEMBLY && models().GetMainPart(row.id)) row.id = models().GetMainPart(row.id);
        row.type = SEL_PART;
    }
    return settings().cursorFilter(row);
}

bool holds(const std::pmr::map<Key_t, int64_t>& places, int id, int sub) {
    // Piece -1 asks for some piece of the object, and a whole one does not count. With rows 20, 0
    // and 20, 3 the answer is yes, with 20, 0 alone no.
    if (sub != -1) return places.contains(keyOf(id, sub));
    for (auto at = places.lower_bound({id, std::numeric_limits<int>::min()}); at != places.end() && at->first.first == id; ++at)
        if (at->first.second != 0) return true;
    return false;
}

// Visits in the order of selection. The visitor must not change the table, since the loop stands
// on its rows.
template <class Visit>
void forEachRow(Visit visit) {
    for (const auto& [time, row] : table().rows)
        if (passes(row)) visit(row);
}

// ---- Passes

constexpr int shared = 0;
// A time and not an iterator, so a pass survives when the row at which it stands is unselected.
std::map<int, int64_t> cursors;  // where each stands: the time of the last row that it gave
int lastCursor = shared;

// ---- All objects that can be selected

bool isComparison() { return models().GetCurrentDatabase() == 3; }

void selectAllOf(std::initializer_list<int> types) {
    drSelection_t objects;
    // Adds to what is selected, and does not call the plain listeners.
    for (const int type : types)
        for (const int id : productmodel::ShownObjectIds(type)) objects.push_back({id, 0, sel_get_object_select_type(id)});
    selt_add_list(objects, false);
}

bool isHiddenReference(int id) {  // in the list of reference models
    constexpr int hidden = 3;
    const auto isHidden = [](int one) {
        const auto* const reference = model::store::Db().Get<db_reference_s>(one);
        return reference && reference->display == hidden;
    };
    const auto* const piece = model::store::Db().Get<db_reference_s>(id);
    // A piece is hidden by its own setting or by that of the model to which it belongs. Without a
    // record it counts as shown.
    return isHidden(id) || (piece && isHidden(piece->model));
}

bool selectBatch(drSelection_t& batch) {
    bool wantsOne = false;
    // The filter may change the batch before it is added, so what ends up selected can differ from
    // what was collected.
    if (settings().pickFilter) settings().pickFilter(batch, wantsOne, 0, 0, 0, 0);
    selt_add_list(batch, false);
    batch.clear();
    // Cancelling is noticed after the batch has been added; the caller has to undo it.
    return !cncl_cancel_pressed();
}

}  // namespace

void selt_init() { table().isInitialized = true; }

int selt_select_object(int mode, int id, int sub, int type) {
    const bool isToggle = mode == FNK_EVENT_TOGGLE || mode == FNK_EVENT_MULTITOGGLE;
    // Tries to add first. An object that is already there is removed by a toggle, and otherwise
    // stays without the commands being updated.
    if (!insert({id, sub, type}) && !(isToggle && erase(keyOf(id, sub)))) return 1;
    gr_update_selection_dependent_commands(0);
    return 1;
}

int selt_unselect_object(int id, int sub) {
    if (!erase(keyOf(id, sub))) return 0;
    gr_update_selection_dependent_commands(0);
    return 1;
}

void selt_add_list(const drSelection_t& list, bool notify) {
    const seltSharedContexts_c contexts;
    const selDimensionsOfFew_c dimensions(list.size());
    bool hasChanged = false;
    // Objects that the model no longer knows are passed over, except in drawing mode and for types
    // from 251 on. The |= calls insert for the remaining rows even after one has succeeded.
    for (const drSelected_s& row : list)
        if (settings().isDrawingMode || row.type >= 251 || models().dbGetObjectType(row.id)) hasChanged |= insert(row);
    if (hasChanged) gr_update_selection_dependent_commands(0);
    if (notify) sel_notify_listeners();
    diaSetSelectedCountStatus(0);
}

void selt_replace(const drSelection_t& rows) {
    // Compares the order as well: the same rows selected in another order are cleared and selected
    // anew.
    if (rows == selt_get_rows()) return;
    selt_clear_table();
    selt_add_list(rows, true);
}

int selt_clear_table() {
    const seltSharedContexts_c contexts;
    ++table().clearings;
    // Uses the same pool as the table, which swapping the two maps requires.
    decltype(table().rows) rows(&table().memory);
    // Empties the table before the first listener is called, so whoever asks finds nothing
    // selected, while the merge below keeps the places for questions with includeRemoved.
    rows.swap(table().rows);
    table().pieces = table().holders = 0;
    table().removed.merge(table().places);
    table().places.clear();
    const ioRedrawProgress_c progress(rows.size());
    for (size_t done = 0; const auto& [time, row] : rows) {
        progress.Tell(done++);
        show(row, false);
    }
    table().removed.clear();
    const bool hasChanged = !rows.empty();
    rows.clear();
    // The pool may be emptied just when no row lives in it. An outer clearing still holds its rows
    // there, and a listener may have selected something new meanwhile; in both cases the memory
    // stays.
    if (--table().clearings == 0 && table().rows.empty() && table().places.empty()) table().memory.release();
    if (hasChanged) {
        gr_counters_check_reset();
        gr_update_selection_dependent_commands(0);
    }
    return 1;
}

int selt_unselect_all() {
    selt_clear_table();
    return selt_clear_rollover();
}

int selt_remove_object_sub_rows(int id) {
    int count = 0;
    // Goes over a copy of the rows, so erasing is possible in the loop. A row for the whole object
    // stays.
    for (const drSelected_s& row : selt_get_object_rows(id)) count += row.sub && erase({id, row.sub});
    if (count) gr_update_selection_dependent_commands(0);
    return count;
}

void selt_remove_sub_object_rows() {
    eraseWhere([](const drSelected_s& row) { return row.sub != 0; });
}

void selt_remove_rejected_drawing_rows() {
    eraseWhere([](const drSelected_s& row) {
        // A view is stored under its world, but validity is asked by identifier.
        const int id = row.type == GR_O_DRAWING_VIEWS ? theDrawings().GetIdentifierOfWorld(row.id) : row.id;
        return row.type >= GR_O_TEXT && !theDrawings().IsValidObject(id);
    });
}

void selt_remove_deleted_objects() {
    // Rows of types from DB_VIEW on are not looked up in the model and stay.
    eraseWhere([](const drSelected_s& row) { return row.type < DB_VIEW && !models().dbGetObjectType(row.id); });
}

int selt_refresh_selected_object(int id) {
    // The smallest possible piece leads to the first row of the object, even if its piece is
    // negative.
    const auto first = table().places.lower_bound({id, std::numeric_limits<int>::min()});
    if (first == table().places.end() || first->first.first != id) return 0;
    // A copy, as a listener called by the first show may change the table. Just the first row is
    // refreshed, and change listeners hear of it as unselected and then selected.
    const drSelected_s row = table().rows.at(first->second);
    show(row, false);
    show(row, true);
    return 1;
}

int selt_select_object_by_text(const char* text, bool inDrawing) {
    if (!text) return 0;
    std::string front = text;
    int view = 0, sub = 0;
    // Cuts the text at the first mark found and reads the number behind it: "120s3" gives object
    // 120 with piece 3, "45w7" gives view 7. One mark is handled, and w is looked for before s.
    for (const char* marks : {"w", "W", "s", "S"})
        if (const size_t at = front.find(marks); at != front.npos) {
            (marks[0] == 'w' || marks[0] == 'W' ? view : sub) = tool_atoi(front.c_str() + at + 1);
            front.resize(at);
            break;
        }
    const int id = front.find("ID") != front.npos ? models().GetObjectByGuid(front) : tool_atoi(front.c_str());
    const auto select = [](int object, int piece, int type) {
        selt_select_object(SELT_ADD, object, piece, type);
        return type;
    };

    if (!theDrawings().GetOpenDrawingType()) {
        const int type = models().dbGetObjectType(id);
        if (!type) return 0;
        select(id, sub, sel_get_object_select_type(id));
        // The answer is the type in the model, whereas the row gets the selection type.
        return type;
    }
    // With a view given, the view itself is selected and the object number plays no part. Worlds
    // up to 10 are refused.
    if (view) return theDrawings().GetWorldOfView(view) > 10 ? select(theDrawings().GetWorldOfView(view), 0, GR_O_DRAWING_VIEWS) : 0;
    if (inDrawing) {
        const int type = theDrawings().GetObjectType(id);
        if (type == GR_O_DRAWING_VIEWS) return select(theDrawings().GetWorldOfView(id), 0, type);
        return type ? select(id, sub, type) : 0;
    }
    // The number means a model object here, so its part is selected in each view that shows it.
    // The answer stays 0 if none does.
    int result = 0;
    for (const int shown : theDrawings().GetViews())
        if (const int part = theDrawings().GetDrawingObjectOf(id, theDrawings().GetWorldOfView(shown)))
            result = select(part, 0, GR_O_DRAWING_PART);
    return result;
}

void selt_select_all_of_kind() { selectAllOf({DB_PART}); }
void selt_select_all_parts() { selectAllOf({DB_PART, DB_JOINT, DB_SURFACING}); }

int selt_select_all_selectable() {
    constexpr int pourObject = 110;  // its parts once more
    const std::set<int> types(settings().selectableTypes.begin(), settings().selectableTypes.end());
    if (types.empty()) return 0;
    const seltCancelDialog_c cancel;
    drSelection_t batch;
    bool goesOn = true;
    const Ids_t all = productmodel::ShownObjectIds();
    const selDimensionsOfFew_c dimensions(all.size());
    for (const int id : all) {
        const int type = sel_get_object_select_type(id);
        // In the comparison database, objects that the library does not know are left out as well.
        if (!types.contains(type) || type == pourObject || (isComparison() && !models().IsKnownObject(id))) continue;
        if (type == SEL_REFERENCE && isHiddenReference(id)) continue;
        batch.push_back({id, 0, type});
        // Objects go in by batches of 501, and after each the user may cancel.
        if (batch.size() > 500 && !(goesOn = selectBatch(batch))) break;
    }
    // What is left after the loop still has to be selected, unless the user has cancelled.
    // Cancelling clears the whole table, including what was selected before the call.
    if (!goesOn || !selectBatch(batch)) {
        selt_unselect_all();
        sel_notify_listeners();
        return 0;
    }
    sel_notify_listeners();
    return 1;
}

void selt_invert_selection() {
    drSelection_t before;
    // Taken before everything gets selected, as afterwards old and new rows can't be told apart.
    // Rows that the cursor filter refuses are missing from it and so stay selected.
    selt_get_selected_list(before);
    if (!selt_select_all_selectable()) return;
    for (const drSelected_s& row : before) erase({row.id, row.sub});
    gr_update_selection_dependent_commands(0);
    sel_notify_listeners();
}

// ---- Asking

drSelection_t selt_get_rows() {
    // Ignores the cursor filter, unlike the functions built on forEachRow.
    drSelection_t rows;
    for (const auto& [time, row] : table().rows) rows.push_back(row);
    return rows;
}

drSelection_t selt_get_object_rows(int id) {
    drSelection_t rows;
    const auto& places = table().places;
    for (auto at = places.lower_bound({id, std::numeric_limits<int>::min()}); at != places.end() && at->first.first == id; ++at)
        rows.push_back(table().rows.at(at->second));
    return rows;
}

bool selt_is_object_selected(int id, int sub, int includeRemoved) {
    return holds(table().places, id, sub) || (includeRemoved && holds(table().removed, id, sub));
}

bool selt_is_any_father_selected(int id, int includeRemoved) {
    // Climbs until there is no father or an object is its own. Fathers count just when selected
    // whole.
    for (int father = models().GetFather(id); father && father != id; father = models().GetFather(id = father))
        if (selt_is_object_selected(father, 0, includeRemoved)) return true;
    return false;
}

bool selt_is_any_owner_selected(int id, int includeRemoved) {
    const int type = models().dbGetObjectType(id);
    // Bolts and welds are held by the assembly of a part that they connect; one such part is
    // enough.
    if (type == DB_WELDING || type == DB_SCREW)
        return std::ranges::any_of(models().GetConnection(id).parts,
                                   [&](int part) { return selt_is_any_owner_selected(part, includeRemoved); });
    // Rebars and surfaces take their assembly from their owner, so the climb starts there.
    if (type == DB_REBAR || type == DB_SURFACING) id = models().GetOwner(type, id);
    for (int owner = models().GetAssemblyOf(id), below = 0; owner && owner != below;
         owner = models().GetAssemblyService()->GetParentAssembly(below = owner))
        if (selt_is_object_selected(owner, 0, includeRemoved)) return true;
    return false;
}

bool selt_is_held_by_selected(int id) {
    // The counter saves both climbs through the model while no component or assembly is selected.
    return table().holders && (selt_is_any_father_selected(id, 0) || selt_is_any_owner_selected(id, 0));
}

bool selt_has_rows() { return !table().rows.empty(); }

int selt_count_selected(bool withPieces) {
    // Without a filter the counters give the answer: 10 rows with 3 pieces among them make 7
    // objects. With one, each row has to be tested.
    if (!settings().cursorFilter) return static_cast<int>(table().rows.size()) - (withPieces ? 0 : table().pieces);
    int count = 0;
    forEachRow([&](const drSelected_s& row) { count += withPieces || row.sub == 0; });
    return count;
}

int selt_count_rows_of_type(bool withPieces, int type) {
    int count = 0;
    forEachRow([&](const drSelected_s& row) { count += row.type == type && (withPieces || row.sub == 0); });
    return count;
}

std::vector<int> selt_get_selected_ids() {
    std::vector<int> ids;  // of the model: a view of a drawing stands under its world, which may be the number of a part
    // An object selected by several pieces appears once for each of them.
    for (const auto& [time, row] : table().rows)
        if (row.type < GR_O_TEXT) ids.push_back(row.id);
    return ids;
}

int selt_collect_selected_ids(std::vector<int>& ids) {
    const size_t before = ids.size();
    forEachRow([&](const drSelected_s& row) {
        if (!row.sub && row.type < GR_O_TEXT) ids.push_back(row.id);
    });
    std::ranges::reverse(ids);
    // Counts what was added here, not what the list held before.
    return static_cast<int>(ids.size() - before);
}

int selt_get_selected_arrays(std::vector<int>& ids, std::vector<int>& subIds, std::vector<int>& types) {
    drSelection_t rows;
    forEachRow([&](const drSelected_s& row) { rows.push_back(row); });
    // Stable, so rows of the same object keep their order of selection. The same index in the
    // three lists belongs to one row.
    std::ranges::stable_sort(rows, {}, &drSelected_s::id);
    ids.clear();
    subIds.clear();
    types.clear();
    for (const drSelected_s& row : rows) {
        ids.push_back(row.id);
        subIds.push_back(row.sub);
        types.push_back(row.type);
    }
    return static_cast<int>(rows.size());
}

bool selt_get_selected_list(drSelection_t& list) {
    list.clear();
    forEachRow([&](const drSelected_s& row) {
        if (!isComparison() || models().IsKnownObject(row.id)) list.push_back(row);
    });
    std::ranges::sort(list, {}, [](const drSelected_s& row) { return Key_t{row.id, row.sub}; });
    // Stays set when a later list is shorter, until selt_set_multiple_selection takes it back.
    if (list.size() > 1) settings().hasSeveral = true;
    return settings().hasSeveral;
}

// ---- Passes

void selt_reset_select_cursor() { cursors[shared] = 0; }
int selt_fetch_selected(int* id, int* sub, int* type) { return selt_fetch_row(shared, id, sub, type); }

int selt_open_select_cursor() {
    // The shared pass has number 0, so the numbers given out here start at 1.
    cursors[++lastCursor] = 0;
    return lastCursor;
}

int selt_fetch_row(int cursor, int* id, int* sub, int* type) {
    const auto pass = cursors.find(cursor);
    if (pass == cursors.end()) return 0;
    // Takes the first row later than the last one given, so rows selected during the pass still
    // come up.
    auto next = table().rows.upper_bound(pass->second);
    while (next != table().rows.end() && !passes(next->second)) ++next;
    if (next == table().rows.end()) {
        // The shared pass then answers 0 until selt_reset_select_cursor starts it again. Other
        // cursors stay in the map until they are closed.
        if (cursor == shared) cursors.erase(pass);  // until it begins again
        return 0;
    }
    pass->second = next->first;
    if (id) *id = next->second.id;
    if (sub) *sub = next->second.sub;
    if (type) *type = next->second.type;
    return 1;
}

void sel_close_cursor(int cursor) { cursors.erase(cursor); }

// ---- Settings and listeners

void selt_set_cursor_filter(std::function<bool(const drSelected_s&)> filter) { settings().cursorFilter = std::move(filter); }
void selt_set_selectable_types(std::vector<int> types) { settings().selectableTypes = std::move(types); }
std::vector<int> selt_get_selectable_types() { return settings().selectableTypes; }
void selt_set_pick_filter(seltPickFilter_t filter) { settings().pickFilter = filter; }
seltPickFilter_t selt_get_pick_filter() { return settings().pickFilter; }
void selt_set_multiple_selection(bool hasSeveral) { settings().hasSeveral = hasSeveral; }
void selt_set_drawing_mode(bool on) { settings().isDrawingMode = on; }
bool sel_is_drawing_mode() { return settings().isDrawingMode; }

int sel_add_listener(void (*function)()) {
    // A function that is registered twice is called once, and one removal is enough for it.
    if (std::ranges::find(listeners, function) == listeners.end()) listeners.push_back(function);
    return 1;
}

int sel_remove_listener(void (*function)()) {
    const auto found = std::ranges::find(listeners, function);
    if (found == listeners.end()) return 0;
    // Keeps the notification from skipping one: with A, B and C, while B runs the next position is
    // 2. Removing A moves C to 1, and so the position becomes 1.
    if (found - listeners.begin() < static_cast<ptrdiff_t>(nextListener)) --nextListener;  // it runs, or has run
    listeners.erase(found);
    return 1;
}

void sel_notify_listeners() {
    // The position moves on before the call, so a listener may remove itself. The size is read
    // anew each time, which includes listeners added meanwhile.
    for (nextListener = 0; nextListener < listeners.size();) listeners[nextListener++]();
    nextListener = 0;
    diaSetSelectedCountStatus(0);
}

int selt_add_change_listener(seltChangeListener_t function) {
    const auto found = std::ranges::find(changeListeners, function, &std::pair<seltChangeListener_t, int>::first);
    // Registrations are counted, so two users of one function don't take it from each other. A new
    // function goes to the front and is called before the older ones.
    if (found != changeListeners.end())
        ++found->second;
    else
        changeListeners.insert(changeListeners.begin(), {function, 1});
    return 1;
}

int selt_remove_change_listener(seltChangeListener_t function) {
    const auto found = std::ranges::find(changeListeners, function, &std::pair<seltChangeListener_t, int>::first);
    if (found == changeListeners.end()) return 0;
    if (--found->second == 0) changeListeners.erase(found);
    return 1;
}
