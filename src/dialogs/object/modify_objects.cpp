/*
 * Writes the values of the current object dialog to the user attributes of selected or listed
 * objects, of drawings and of the project. The callers first take over what is shown on screen;
 * modifyObject then loads the attribute list for one object, lets the layers write to it and
 * stores it. od_note_changed_attribute reports through two shared flags what the stored attributes
 * affect, and ModifyObjectFromDialog clears them before storing and acts on them afterwards.
 */
#include "dialogs/object/modify_objects.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/modify.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/user_attribute_values.h"
#include "dialogs/parts/part_modify.h"
#include "drawings/production/drawing_list_dialog.h"
#include "fundora/log.h"
#include "groups/applied_representation.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"
#include "plana/types.h"
#include "view/libio/plot_buffer.h"
#include "view/selection/selection_table.h"

namespace {

enum SelectionType_e { Grid = 54, Component = 86, Reference = 88, Plane = 92 };
constexpr int project = 7;  // its identifier

// ModifyObjectFromDialog resets both for each object. The paths for drawings and the project store
// without looking at them, so a value left over from there means nothing.
bool needsUpdate = false, needsRedraw = false;  // the object whose attributes are being stored

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// When the dialog isn't displayed, the object dialog keeps the values it already has, and those
// are written.
void takeShownValues() {
    if (const diaCurrentDialogScope_c isShown{od_current_kit_dialog().c_str()}) od_find_class_and_apply(1, od_current_object_dialog());
}

bool writeLayer(int layer) { return od_dial_attr_to_db_attr(layer, uda_value_to_db, true); }

// The attribute list belongs to the model library, not to this call, so it has to be loaded for
// this object before a layer writes to it. If the main layer fails, nothing is stored; bolts and
// welds that fail don't stop the rest.
bool modifyObject(int id, int layer, bool withBolts = false, bool withWelds = false) {
    models().AttributeList().Load({id});
    if (!writeLayer(layer)) return false;
    if (withBolts) writeLayer(2);
    if (withWelds) writeLayer(3);
    return models().AttributeList().Store({id});
}

// An object inside a reference model becomes one of this model when it gets its first attribute.
int uda_resolve_reference_object(int id, int sub) {
    // Without a sub, or when nothing could be created, the outer object gets the attributes.
    const int inside = sub ? models().CreateSubObject(id, sub) : 0;
    return inside ? inside : id;
}

// The list needs the entry from before and after the change to find and replace its row, so the
// order of the three calls matters. If one of them fails, the row stays as it is.
void modifyListedDrawing(int drawing) {
    db_drawing_c_tag old, now;
    if (plana().ReadDrawingEntry(drawing, old) && uda_modify_drawing(drawing) && plana().ReadDrawingEntry(drawing, now))
        gr_drawing_list_update_drawing(&now, &old);
}

}  // namespace

// --- Model objects -------------------------------------------------------------------------------

int ModifySelectedObjects(int layer) {
    if (layer == SEL_ASSEMBLY || layer == SEL_ASSEMBLY_INSIDE) layer = 1;  // dialogs of assemblies give their selection type
    takeShownValues();
    const model::ChangeBracket bracket;
    const int cursor = selt_open_select_cursor();
    const std::string dialog = od_get_current_class_name(od_current_object_dialog());
    size_t done = 0;
    int skipped = 0;
    for (int id, sub, type; selt_fetch_row(cursor, &id, &sub, &type);) {
        // Leaving by break still closes the cursor and reports the objects left out so far.
        if (model::CancellableChange_c::IsCancelled(++done, selt_count_selected(true))) break;
        if (type >= GR_O_TEXT) continue;  // of a drawing
        if (!dia_is_for_part(dialog, id)) {
            ++skipped;
            continue;
        }
        // A grid selected with a sub stands for one of its planes, and just that plane is
        // modified. Without a sub, the grid and its planes are.
        if (type == Grid && sub) {
            ModifyObjectFromDialog(layer, models().GetSubObject(id, sub), 0, Plane);
        } else {
            ModifyObjectFromDialog(layer, id, sub, type);
            if (type == Grid) ModifyChildObjectsFromDialog(layer, id);
        }
    }
    sel_close_cursor(cursor);
    if (skipped) dia_tell_left_out(dialog, skipped);
    return 1;
}

int uda_modify_objects_with_dialog(const char* objectDialog, const Ids_t& ids) {
    const diaObjectDialogScope_c scope{objectDialog};
    if (!scope) return 0;
    takeShownValues();
    const od_without_untouched_c othersKeepTheirs(ids);
    const model::ChangeBracket bracket;
    // The planes follow only if the grid itself was stored. Selection type 0 means that neither
    // reference objects nor components get their special treatment here.
    for (const int id : ids)
        if (ModifyObjectFromDialog(1, id, 0, 0) && models().dbGetObjectType(id) == DB_RASTER) ModifyChildObjectsFromDialog(1, id);
    return 1;
}

// Writes what the object dialog holds; the caller must have taken over the shown values before.
int ModifyObjectFromDialog(int layer, int id, int sub, int selectionType) {
    if (!models().dbGetObjectType(id)) return 0;
    const int object = selectionType == Reference ? uda_resolve_reference_object(id, sub) : id;
    needsUpdate = needsRedraw = false;
    if (!modifyObject(object, layer, layer == 1 && diaIsCheckBoxOn("bolts_enable"), layer == 1 && diaIsCheckBoxOn("welds_enable")))
        return 0;
    // Touching takes precedence: an object with both flags set isn't redrawn here as well. A
    // selected component is touched even if no attribute asked for it.
    if (needsUpdate || selectionType == Component)
        models().db_touch_object_Interface(object, 1);
    else if (needsRedraw)
        io_replot_object(id);
    return 1;
}

int ModifyChildObjectsFromDialog(int layer, int grid) {
    const Ids_t planes = models().GetChildren(grid, DB_PLANE);
    // A locked plane counts as done, so of 5 planes with 1 locked the result is 5. The lock is
    // asked about only after a plane could not be modified.
    const auto done = std::ranges::count_if(
        planes, [&](int plane) { return ModifyObjectFromDialog(layer, plane, 0, Plane) || productmodel::RefuseLocked(plane); });
    qzAssert(done == std::ssize(planes), "nUpdatedChild == Children.size()");
    return static_cast<int>(done);
}

void uda_apply(const char* objectDialog) {
    const diaObjectDialogScope_c scope{objectDialog};
    if (!scope) return;
    takeShownValues();
    od_dial_attr_to_applied_attr(1, od_current_object_dialog());
}

void od_note_changed_attribute(int objectType, const std::string& name) {
    // "FixedMainView" matters for an object of whatever type, provided that numbering compares it;
    // other names matter for components alone. The flags are only set here, because several
    // attributes of one object may be reported in turn.
    if (name == "FixedMainView" ? numIsFreeODAttribute(name) : IsComponentType(objectType)) needsUpdate = true;
    if (diaAppliedRepresentationUsesName(name.c_str())) needsRedraw = true;
}

// --- Drawings and the project --------------------------------------------------------------------

int uda_modify_drawing(int drawing) {
    // The class of the dialog is named after an object type, which must be that of the drawing.
    if (get_object_type_by_name(od_get_current_class_name(od_current_object_dialog())) != models().dbGetObjectType(drawing)) return 0;
    od_find_class_and_apply(1, od_current_object_dialog());
    return modifyObject(drawing, 1);
}

void uda_modify_selected_drawings() {
    const diaCurrentDialogScope_c kitDialog;
    // An open drawing is modified alone, whatever is selected in the list.
    if (const int open = plana().GetActiveDrawingId()) return modifyListedDrawing(open);

    // Types 8 and 9 take each other's dialog: with a dialog of type 8, selected drawings of types
    // 8 and 9 are modified and one of type 5 is passed over, unless the option takes all.
    const auto isOfCastUnit = [](int type) { return type == 8 || type == 9; };
    const bool takesAll = optOptions_c::Get().GetBool("QZ_DRAWING_UDAS_MODIFY_ALL_DRAWING_TYPES");
    const int own = uda_drawing_type_of_dialog(od_get_current_class_name(od_current_object_dialog()));
    std::vector<int> selected;
    gr_get_selected_drawings(selected);
    // From 21 drawings on, the list doesn't refresh for each one. The earlier state is handed back
    // at the end, so a suspension that was already in force stays.
    const bool areMany = selected.size() > 20, wasSuspended = areMany && gr_drawing_list_dialog_suspend_refresh(true);
    for (const int drawing : selected)
        if (const int type = plana().GetDrawingKind(drawing); takesAll || type == own || (isOfCastUnit(type) && isOfCastUnit(own)))
            modifyListedDrawing(drawing);
    if (areMany) gr_drawing_list_dialog_suspend_refresh(wasSuspended);
}

int uda_modify_project() {
    const diaCurrentDialogScope_c kitDialog;
    const diaObjectDialogScope_c scope{"project"};
    if (!scope) return 1;
    takeShownValues();
    // The values go to the project object and also become the applied ones.
    modifyObject(project, 1);
    od_dial_attr_to_applied_attr(1, od_current_object_dialog());
    return 1;
}

int uda_modify_project_class1() { return uda_modify_project(); }
