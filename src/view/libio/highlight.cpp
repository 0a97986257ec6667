/*
 * Lights model objects up or puts them out, and draws given objects in the open model views. Lists
 * and colours are resolved here, while the marking itself is left to the selection module, which
 * gets the selection type from io_get_highlight_type with each object. The two functions that show
 * what is welded to a part remember the ids of their last call, so that the next one can take them
 * away first. Drawing goes through drawInAllViews, view by view, with a second pass over the
 * objects for their highlights once the views are done.
 */
#include "view/libio/highlight.h"

#include <algorithm>
#include <cstdio>
#include <string>
#include <utility>

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_draw_database.h"
#include "view/drawers/dr_drawer_factory.h"
#include "view/drawers/dr_records.h"
#include "view/drawers/visibility_status.h"
#include "view/libio/draw_views.h"
#include "view/libio/redraw_progress.h"
#include "view/selection/highlight_sets.h"
#include "view/selection/highlight_views.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_scopes.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"
#include "view/windows/view_windows.h"

namespace {

// Depth first, appending to members without clearing it. A joint or macro is listed and then
// entered, a point is left out: children part, macro (holding a bolt), point give part, macro,
// bolt.
void collectMembers(int component, Ids_t& members) {
    for (const int id : models().GetChildren(component)) {
        const int type = models().dbGetObjectType(id);
        if (type != DB_POINT) members.push_back(id);
        if (type == DB_JOINT || type == DB_MACRO) collectMembers(id, members);
    }
}

// The exchange stores the new list in shown before the second call reads it, while the old one
// lives on as the argument of the first. The old ones go out first, so an object in both lists
// ends up lit.
void showInstead(Ids_t& shown, Ids_t now) {
    io_highlight_objects(std::exchange(shown, std::move(now)), false, IO_SUBJECT);
    io_highlight_objects(shown, true, IO_SUBJECT);
}

// 1 if at least one object was drawn in at least one view; 0 for an empty list or when no model
// view could be activated.
int drawInAllViews(std::span<const int> ids) {
    const ioViewScope_c restored;
    bool isDrawn = false;
    for (const int id : ids) drVisibilityStatusAskFor(id);
    const ioRedrawProgress_c progress(ids.size());
    for (const int view : applGetOpenViewIds()) {
        // A view that can't be activated is skipped, and the others are still drawn.
        if (!applIsModelViewIndex(view) || !io_activate_view(view)) continue;
        const dglContext_t context = dglOpenWorldContext(view);
        for (size_t done = 0; const int id : ids) {
            progress.Tell(done++);
            // With |= the draw call is made for each object, also after one has succeeded; a
            // short-circuiting || would stop drawing there.
            isDrawn |= dr_draw_object(id, models().dbGetObjectType(id), applGetViewType(view), context.get());
        }
        if (applGetViewType(view) == DR_VIEW_3D) glInvalidateWindow(view);
    }
    // One pass after the last view, not one per view. The progress count starts at 0 again for it.
    for (size_t done = 0; const int id : ids) {
        progress.Tell(done++);
        io_reapply_highlight(id, models().dbGetObjectType(id));
    }
    return isDrawn;
}

}  // namespace

int io_get_highlight_type(int id) {
    constexpr int byRecord[] = {DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT, DB_SCREW, DB_SURFACING};
    // For these types the selection type stored in the object's own record decides. Other types,
    // and records that can't be read, fall back to what the selection module derives from the id.
    const auto record = std::ranges::count(byRecord, models().dbGetObjectType(id)) ? drReadRecord<db_object_s>(id) : std::nullopt;
    return record ? record->selectType : sel_get_object_select_type(id);
}

int io_highlight_object_part(int id, int sub, bool on) {
    if (!models().dbGetObjectType(id)) return 0;
    (on ? sel_highlight_single_object : sel_unhighlight_single_object)(id, sub, io_get_highlight_type(id));
    return 1;
}

int io_highlight_object(int id, bool on) { return io_highlight_object_part(id, 0, on); }

// Both scopes live to the end of the loop and so cover the whole list. The answers for single
// objects are dropped: an unknown id doesn't stop the rest.
int io_highlight_object_list(std::span<const int> ids, bool on) {
    const seltSharedContexts_c contexts;
    const selDimensionsOfFew_c dimensions(selt_count_selected(true));
    for (const int id : ids) io_highlight_object(id, on);
    return 1;
}

int io_highlight_object_list_in_colour(std::span<const int> ids, bool on, int colour) {
    sel_set_highlight_mode(on ? colour : -1);
    io_highlight_object_list(ids, on);
    // The mode is shared state. Without this reset, later highlights would take on the colour of
    // this list.
    sel_set_highlight_mode(-1);
    return 1;
}

int io_highlight_objects(std::span<const int> ids, bool on, int colour) {
    const seltSharedContexts_c contexts;
    const selDimensionsOfFew_c dimensions(selt_count_selected(true));  // what was highlighted is selected as before
    for (const int id : ids)
        if (!models().dbGetObjectType(id))
            continue;
        else if (on)
            sel_highlight_group_object(id, 0, io_get_highlight_type(id), colour);
        else
            sel_unhighlight_group_object(id, 0, io_get_highlight_type(id));
    return 1;
}

int io_redraw_highlighted() {
    // The sum makes both calls run; with || the singles would stay lit whenever a group was taken
    // away. The selection is marked again only if one of the calls reported something.
    if (sel_unhighlight_group() + sel_unhighlight_singles()) sel_rehighlight_selection();
    return 1;
}

int io_highlight_component_objects(int component, bool keep) {
    // Component 0 returns before the clearing below, so highlights stay as they are even when keep
    // is false.
    if (!component) return 1;
    if (!keep) io_redraw_highlighted();
    Ids_t members;
    collectMembers(component, members);
    return io_highlight_object_list(members, true);
}

// Parts 11, 12, 13 light up as main part, secondary part, and a single highlight without a colour
// of its own; the bolts follow as the subject. A connection without parts lights nothing and still
// answers 1.
int io_highlight_bolt_parts(int bolts, bool on) {
    const Ids_t parts = models().GetConnection(bolts).parts;
    for (size_t i = 0; i < parts.size(); ++i) {
        std::printf("io_highlight_bolt_parts, ii=, id[ii]= %zu %d \n", i, parts[i]);
        if (i < 2)
            io_highlight_objects({&parts[i], 1}, on, i ? IO_SECONDARY_PART : IO_MAIN_PART);
        else
            io_highlight_object(parts[i], on);
    }
    return parts.empty() || io_highlight_objects({&bolts, 1}, on, IO_SUBJECT);
}

int io_highlight_part_welds(int part) {
    // Kept between calls. Part 0 clears the status text but leaves this display lit.
    static Ids_t shown;
    msgClearStatusPart(1);
    if (!part) return 1;
    const Ids_t welds = models().GetWelds(part);
    Ids_t ids{part};
    bool isMainOfAll = true;
    for (const int weld : welds) {
        const Ids_t joined = models().GetConnection(weld).parts;
        if (!joined.empty()) ids.push_back(joined.front());
        // One weld with another first part, or with no parts, makes this false for good. Without
        // welds it stays true, and the message below then tells the two cases apart.
        isMainOfAll &= !joined.empty() && joined.front() == part;
        ids.push_back(weld);
    }
    showInstead(shown, std::move(ids));
    if (isMainOfAll) msgShowNumbered(welds.empty() ? msgPartHasNoWelds : msgMainPartOfAllWelds, msgPromptAndBell);
    return 1;
}

void io_show_part_weldings(int part) {
    // A list of its own: this display and that of io_highlight_part_welds don't take each other
    // away.
    static Ids_t shown;
    msgClearStatusPart(1);
    if (!part) return;
    const Ids_t welds = models().GetWelds(part);
    Ids_t ids{part};
    for (const int weld : welds) {
        ids.push_back(weld);
        // The part itself already heads the list, so it is left out among the joined ones.
        std::ranges::remove_copy(models().GetConnection(weld).parts, std::back_inserter(ids), part);
    }
    showInstead(shown, std::move(ids));
    // Comes after showInstead, so a part without welds still replaces the earlier display and is
    // lit alone.
    if (welds.empty()) return void(msgShowNumbered(msgPartHasNoWelds, msgPromptAndBell));
    const std::string rule(53, '*');
    std::printf("%s\nNumber of weldings in this part: %zu \n%s\n", rule.c_str(), welds.size(), rule.c_str());
}

int io_display_joint(int component) { return drawInAllViews({&component, 1}); }

// The component itself is not in the list, only what collectMembers finds below it.
int io_show_joint_content(int component) {
    Ids_t members;
    collectMembers(component, members);
    return drawInAllViews(members);
}

int io_display_objects(std::span<const int> ids) { return drawInAllViews(ids); }
