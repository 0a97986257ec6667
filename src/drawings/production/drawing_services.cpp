/*
 * Finds the drawings that document objects of the model, and the objects that a drawing documents.
 * Both ways rest on keys: the key that an object's drawing would have is built, cut before the
 * sheet number and looked up among the rows of a list. Drawings that are linked or related are
 * added to the lists as well. Besides, it gives revision texts and keeps the state of the output
 * mode, which holds back the refresh of the dialog and remembers the drawing that was open.
 */
#include "drawings/production/drawing_services.h"

#include <algorithm>
#include <map>
#include <set>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/crud.h"
#include "corpa/records/service_records.h"
#include "dialogs/frame/status_bar.h"
#include "drawings/production/drawing_list_dialog.h"
#include "fundora/cancel.h"
#include "fundora/log.h"
#include "model/operations/selected_objects.h"
#include "plana/drawings.h"
#include "view/selection/object_kinds.h"
#include "view/selection/select_switches.h"
#include "view/selection/selection_table.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

bool isOutputMode = false;
std::string currentKey;  // of the drawing that was open when it began

// The keys of all drawings that may document an object, without the number of a sheet: they begin so.
std::vector<std::string> keysOf(int object) {
    std::vector<std::string> keys;
    const bool isPart = models().dbGetObjectType(object) == DB_PART;
    // A part can only have a single part drawing; anything else is tried as an assembly and as
    // both kinds of cast unit.
    const std::vector<int> kinds =
        isPart ? std::vector<int>{drawings::KIND_SINGLE_PART}
               : std::vector<int>{drawings::KIND_ASSEMBLY, drawings::KIND_CAST_UNIT, drawings::KIND_CAST_UNIT_ALONE};
    // The name is asked for sheet 1 and loses its last character: "W [P1]" becomes "W [P1", which
    // the keys of further sheets begin with too. Kinds that give no name are passed over.
    for (const int kind : kinds)
        if (std::string key; plana().GetDrawingName(kind, object, 1, key)) keys.push_back(key.substr(0, key.size() - 1));
    return keys;
}

bool isSheetOf(std::string_view key, std::string_view start) {  // "W [P1" is that of "W [P1]" and "W [P1 - 2]", not of "W [P10]"
    // The first test has to come first, as substr throws if the start is longer than the key.
    return key.starts_with(start) && (key.substr(start.size()).starts_with(']') || key.substr(start.size()).starts_with(" - "));
}

class Index_c {  // the drawings of a list by their keys without the sheet
public:
    explicit Index_c(const gr_drawing_list_t& list) {
        // The index keeps pointers to the rows, so the list must outlive it and must not grow
        // meanwhile.
        for (const gr_drawing_list_table_t& row : list) rows.emplace(row.key, &row);
    }
    std::vector<const gr_drawing_list_table_t*> Find(int object) const {
        std::vector<const gr_drawing_list_table_t*> found;
        // Keys with the same start lie next to each other, so the walk ends at the first that
        // differs. It can't end at the first wrong sheet: "W [P10]" sorts between "W [P1 - 2]" and
        // "W [P1]".
        for (const std::string& start : keysOf(object))
            for (auto at = rows.lower_bound(start); at != rows.end() && at->first.starts_with(start); ++at)
                if (isSheetOf(at->first, start)) found.push_back(at->second);
        return found;
    }

private:
    std::multimap<std::string, const gr_drawing_list_table_t*> rows;
};

std::vector<int> withOwners(int object) {  // the object and all assemblies around it
    std::vector<int> objects{object};
    // A part 7 in assembly 20 within assembly 30 gives 7, 20, 30. The count ends the loop should
    // an assembly come up twice.
    for (int assembly = models().GetAssemblyOf(object); assembly && !std::ranges::count(objects, assembly);
         assembly = models().GetAssemblyService()->GetParentAssembly(assembly))
        objects.push_back(assembly);
    return objects;
}

void selectPart(int part) {
    // With the switch for assemblies on, a part stands for its assembly; one without an assembly
    // is selected itself.
    const int assembly = sel_get_select_switches().select_assemblies ? models().GetAssemblyOf(part) : 0;
    const int object = assembly ? assembly : part;
    selt_select_object(SELT_ADD, object, 0, sel_get_object_select_type(object));
}

void selectAssembly(int assembly) {
    if (sel_get_select_switches().select_assemblies)
        return void(selt_select_object(SELT_ADD, assembly, 0, sel_get_object_select_type(assembly)));
    // With the switch off, the parts are selected one by one, and selectPart then takes each as it
    // is.
    for (const int member : models().GetAssemblyService()->GetAssemblyObjectsAll(assembly))
        if (member != assembly && models().dbGetObjectType(member) == DB_PART) selectPart(member);
}

}  // namespace

void gr_drawing_list_add_linked_drawings(int drawing, gr_drawing_list_t& list) {
    // The test for rows already there keeps drawings that link to each other from being added
    // without end.
    for (const drawings::DrawingLink_s& link : plana().GetDrawingLinks(drawing, 0))
        if (!gr_drawing_list_find(list, link.target)) gr_drawing_list_add_drawing(link.target, list);
}

int gr_drawings_of_selected_objects(gr_drawing_list_t& list) {
    list.clear();
    const gr_drawing_list_t source = gr_get_dialog_drawings();
    const Index_c index(source);
    const Ids_t selected = mopGetSelectedObjects();
    const Ids_t objects = selected.empty() ? mopGetSelectedContent() : mopOpenComponents(selected);  // or parts in a drawing
    // Parts of one assembly share their owners: `seen` looks each object up once, `found` lists
    // each drawing once.
    std::set<int> found, seen;
    cncl_display_cancel_dialog(1000);
    // After a cancel the drawings found so far stay in the list, and their links are still added.
    for (size_t i = 0; i < objects.size() && !source.empty() && !cncl_cancel_pressed(); ++i) {
        cncl_set_progress_pos(1, static_cast<int>(i * 100 / objects.size()));
        for (const int object : withOwners(objects[i]))
            if (seen.insert(object).second)
                for (const gr_drawing_list_table_t* row : index.Find(object))
                    if (found.insert(row->id).second) list.push_back(*row);
    }
    cncl_delete_cancel_dialog();
    // The list grows during the loop, so links of links are followed too. An index is needed, as
    // iterators would not survive the growth.
    for (size_t i = 0; i < list.size(); ++i) gr_drawing_list_add_linked_drawings(list[i].id, list);
    return static_cast<int>(list.size());
}

bool gr_drawing_list_has_object_drawing(const gr_drawing_list_t& list, int object) {
    // For a single object the rows are simply tried in turn; an index would cost more than it
    // saves.
    const std::vector<std::string> starts = keysOf(object);
    return std::ranges::any_of(list, [&](const gr_drawing_list_table_t& row) {
        return std::ranges::any_of(starts, [&](const std::string& start) { return isSheetOf(row.key, start); });
    });
}

bool gr_get_drawing_of_object(int object, gr_drawing_list_t& list) {
    list.clear();
    if (gr_drawing_list_add_drawing(plana().GetDrawingOfObject(object), list)) return true;
    logPrintf(2, "Warning: FILE '%s' LINE %d: Can not find drawing !\n", "drawing_services", __LINE__);
    return false;
}

std::string gr_drawing_revision_text(int drawing, bool asMark) {
    // A drawing without a revision gives an empty text, not "0".
    const int number = models().GetLastRevision(drawing);
    return number > 0 ? gr_revision_text(drawing, number, asMark) : "";
}

std::string gr_revision_text(int drawing, int number, bool asMark) {
    db_revision_c_tag revision;
    const bool isMark = asMark || optOptions_c::Get().GetBool("QZ_SHOW_REVISION_MARK_ON_DRAWING_LIST");
    // The revision has to be read before its mark is looked at. If that fails, or the mark is
    // empty, the number is shown.
    const bool hasMark = isMark && models().GetRevision(drawing, number, revision) && !revision.mark.empty();
    return hasMark ? revision.mark : std::to_string(number);
}

void gr_drawing_list_set_output_mode(bool on) {
    static bool wasSuspended = false;  // the list follows what has changed meanwhile at the end
    // The former state is stored only when the mode really begins. A second call with `on` would
    // otherwise store the suspension made here, and the list would stay suspended at the end.
    if (on && !isOutputMode) wasSuspended = gr_drawing_list_dialog_suspend_refresh(true);
    if (!on && isOutputMode) gr_drawing_list_dialog_suspend_refresh(wasSuspended);
    isOutputMode = on;
    currentKey = on ? plana().GetDatabaseNameOfDrawing(plana().GetActiveDrawingId()) : "";
}

int gr_get_current_drawing(gr_drawing_list_t& list) {
    list.clear();
    // Works only between gr_drawing_list_set_output_mode(true) and (false), as the key is empty
    // outside.
    if (gr_drawing_list_add_drawing_by_name(currentKey, list)) return 1;
    logPrintf(1, "Can not find current drawing !\n");
    return 0;
}

// --- From drawings to the model

void gr_drawing_select_model_objects() {
    const grDrawingListHold_c hold;
    gr_drawing_list_t list;
    gr_get_selected_drawings(list);
    for (size_t i = 0; i < list.size(); ++i)  // also those whose views they show, and so on
        for (const int source : plana().GetRelatedDrawings(list[i].id))
            if (!gr_drawing_list_find(list, source)) gr_drawing_list_add_drawing(source, list);
    if (!list.empty()) {
        // Built only now that the list is complete, since it points into its rows.
        const Index_c index(list);
        std::map<std::string, bool> known;  // objects of one position are decided once
        for (const int object : productmodel::Structural().ObjectIds()) {
            const int type = models().dbGetObjectType(object);
            if (type != DB_PART && type != DB_ASSEMBLY) continue;
            // The type is part of the text, so a part and an assembly with the same position text
            // are decided separately.
            std::string position = std::to_string(type) + plana().GetPositionText(object, type == DB_PART ? 2 : 1);
            if (type == DB_ASSEMBLY && models().IsCastUnit(object)) position += ' ' + std::to_string(object);  // some have one of their own
            const auto [entry, isNew] = known.emplace(position, false);
            // The search runs once for a position: of 100 equal parts, 99 take the answer of the
            // first.
            if (isNew) entry->second = !index.Find(object).empty();
            if (entry->second) type == DB_PART ? selectPart(object) : selectAssembly(object);
        }
        // Told once after the loop, not for each object.
        sel_notify_listeners();
    }
    diaSetSelectedCountStatus(0);
}
