/*
 * Leads from a selection, an object or a dialog's name to the dialog that shows it. The selection
 * is tried row by row until one is shown; for each row the object's type is looked up and
 * showObject() branches to the reader for that type. A custom object selects its object dialog,
 * opens it and then loads its properties into it. The apply and modify callbacks work through the
 * table of part dialogs, while the functions for object dialogs work on the shared current object
 * dialog.
 */
#include "dialogs/object/dialog_dispatch.h"

#include <algorithm>
#include <memory>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/enter_key.h"
#include "base/model_library.h"
#include "components/editor/distance_dialogs.h"
#include "corpa/objects/co_creator.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/engine/kit_dialogs.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_openers.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/user_attributes.h"
#include "dialogs/parts/corner_chamfer.h"
#include "dialogs/parts/part_dialogs.h"
#include "dialogs/parts/part_fields.h"
#include "dialogs/parts/part_reading.h"
#include "dialogs/views/copy_move_dialogs.h"
#include "dialogs/views/grid_dialogs.h"
#include "dialogs/views/point_dialogs.h"
#include "dialogs/views/view_dialogs.h"
#include "fundora/log.h"
#include "view/selection/object_kinds.h"
#include "view/selection/operation_lists.h"

namespace {

// Empty until dia_set_reference_model_dialog_handler() is called; until then the selection loop
// passes over whole reference models.
std::function<void(int)> referenceModelHandler;

// The class comes from the dialog's name, so the layer opens for the component that the dialog
// belongs to. The answer is 0 whether it opened or not.
int openLayer(const char* dialog, int layer) {
    if (od_select_class_of_kit_dialog(dialog)) od_open_object_dialog(layer);
    return 0;
}

int showPart(int id, int sub, int type, const char* mode) {
    if (sub) {  // a handle: at a corner its chamfer, others are moved
        // With 4 corners, sub 2 opens the chamfer of corner 2 and sub 5 the move dialog. The 0
        // that follows counts as not shown, so the selection loop goes on to the next row.
        sub > models().GetCornerCount(id) ? diaShowMoveDialog() : dia_set_chamfer_dialog_from_corner(id, sub);
        return 0;
    }
    // If the surfacing dialog doesn't open or doesn't take the command, the part dialog steps in.
    if (type == DB_SURFACING && diaShowSurfacingDialog() && diaSendCommandToDialog("surfacing_dialog", "COMMAND_GET", "")) return 1;
    return dia_set_part_dialog_from_part(id, mode);
}

int showCustomObject(int id) {
    const std::unique_ptr<coCommonObject_c> object(model::GetCoCreatorInterface()->CreateFromObject(id));
    if (!object) return 0;
    std::string dialog;
    // This selects the dialog as well as checking for it, as dia_set_dialog_from_custom_object()
    // fills whichever object dialog is current. The 1 ends the search through the selection
    // although nothing was opened.
    if (!object->GetProperty("proNAME", dialog) || !od_select_object_dialog(dialog)) return 1;  // its values are none of another dialog
    dia_open_object_dialog_by_name(dialog.c_str());
    return dia_set_dialog_from_custom_object(*object);
}

// Nonzero means that the object is dealt with, and the selection loop stops there.
int showObject(int id, int sub, int type, const char* mode) {
    switch (type) {
        case DB_POINT: return dia_display_point_information(id);
        case DB_PART:
        case DB_ANTIMATERIAL:
        case DB_ADDMATERIAL:
        case DB_WELD_CUT:
        case DB_SURFACING: return showPart(id, sub, type, mode);
        case DB_JOINT: return dia_set_dialog_from_joint(id, 1);
        case DB_MACRO: return dia_set_dialog_from_macro(id, 1);
        case DB_RASTER: return diaShowGridDialogForObject(id, sub);
        case DB_SCREW: return dia_set_dialog_from_bolt(id);
        case DB_WELDING: return dia_set_dialog_from_welding(id);
        case DB_ASSEMBLY: return dia_set_dialog_from_assembly(id);
        case DB_PLANE: return models().GetSubType(id) == 3 ? diaShowGridPlaneDialogForPlane(id) : diaOpenPlaneDialogForObject(id);
        case DB_LINE:
        case DB_CIRCLE: return dia_set_dialog_from_construction_object(id);
        case DB_COMPONENT: return showCustomObject(id);
        case DB_REBAR: return dia_set_dialog_from_rebar(id, mode);
        // Without a sub it counts as shown and no dialog opens.
        case DB_FOREIGN_OBJECT: return !sub || dia_set_dialog_from_reference_object(id, sub);
        case DB_POINT_LOAD:
        case DB_LINE_LOAD:
        case DB_AREA_LOAD:
        case DB_UNIFORM_LOAD:
        case DB_TEMPERATURE_LOAD: return dia_set_dialog_from_load(id);
        case DB_DISTANCE:
        case DB_SKETCH_ITEM: return dia_set_dialog_from_distance(id);
        case DB_REBAR_SPLICE: return dia_set_rebar_splice_dialog_from_object(id);
        case DB_ANALYSIS_PART:
        case DB_ANALYSIS_NODE:
        case DB_ANALYSIS_NODELINK: return dia_set_dialog_from_analysis_object(id, sub);
        case DB_CHAMFER: return dia_set_dialog_from_chamfer(id);
        case DB_POUR_BREAK:
            od_update_user_attribute_dialog("pour_break");
            od_load_dialog_values(nullptr, "pour_break");
            return 1;
        case DB_POUR_OBJECT: return dia_display_pour_object_dialog(id);
        case DB_REFERENCE_MODEL:
        case DB_REFERENCE_MODEL_OBJECT:
        case DB_EXTERNAL_OBJECT: return 0;
        // The view is read from the selection, so the id plays no part.
        case DB_VIEW:
            diaShowViewPropertiesDialog();
            diaGetViewFromSelection();
            return 1;
        default: logPrintf(1, "unknown object type (dia_set_dialog_from_object) %d \n", type); return 0;
    }
}

}  // namespace

// --- Kit dialogs ---------------------------------------------------------------------------------

int dia_display_object_dialog(const char* dialog) {
    if (dia_part_dialog_entry_t* row = dia_find_part_dialog(dialog)) dia_display_part_dialog(*row);
    return 1;
}

// Points at the values inside the table's entry: the caller mustn't free them and has to know the
// record type of that dialog. Null for an unknown name.
void* dia_find_object_dialog_record(const char* dialog) {
    dia_part_dialog_entry_t* row = dia_find_part_dialog(dialog);
    return row ? &row->values : nullptr;
}

// An unknown name, or a dialog that can't be made current, does nothing and still gives 1.
int dia_apply_cb(const char* dialog) {
    if (dia_part_dialog_entry_t* row = dia_find_part_dialog(dialog); row && diaSetCurrentDialog(dialog)) dia_part_dialog_apply(*row);
    return 1;
}

DA_CALLBACK(dia_apply_cb);

int dia_modify_cb(const char* dialog) {
    if (dia_part_dialog_entry_t* row = dia_find_part_dialog(dialog); row && diaSetCurrentDialog(dialog)) dia_part_dialog_modify(*row);
    return 1;
}

DA_CALLBACK(dia_modify_cb);

// --- Object dialogs ------------------------------------------------------------------------------

int dia_open_object_dialog_by_name(const char* objectDialog) {
    const diaObjectDialogScope_c scope{objectDialog};
    if (!scope) return 0;
    // A dialog that is already displayed is just raised; its fields aren't filled again.
    if (const std::string dialog = od_current_kit_dialog(); diaIsDialogDisplayed(dialog)) {
        od_raise_object_kit_dialog(dialog);
        diaSetCurrentDialog(dialog.c_str());
        return 1;
    }
    // The applied values of the dialog, its bolts and its welds are copied first, then the dialog
    // opens, and its fields are filled last, once they are there.
    for (const int layer : {1, 2, 3}) od_applied_attr_to_dial_attr(layer, od_current_object_dialog());
    const int isShown = od_open_object_dialog(1);
    od_set_dialog_fieldvalues_by_class(1, od_current_object_dialog());
    return isShown;
}

// A number without a class falls back to class 0, so 0 comes back only if the object dialog or
// that class is missing too. The object dialog stays selected afterwards.
int dia_set_object_dialog_class(const char* objectDialog, int number) {
    if (!objectDialog || !od_select_object_dialog(objectDialog)) return 0;
    return od_select_current_class(number, od_current_object_dialog()) || od_select_current_class(0, od_current_object_dialog());
}

// 0 can mean an unknown dialog, no current class or a class whose number is 0.
int dia_get_object_dialog_handle(const char* objectDialog) {
    const diaObjectDialogScope_c scope{objectDialog};
    return scope ? od_get_current_class_number(od_current_object_dialog()) : 0;
}

int dia_close_object_dialog(const char* objectDialog) {
    const auto close = [](const std::string& dialog) {
        // A dialog that refuses to close is deleted.
        if (diaIsDialogDisplayed(dialog) && !diaCloseDialogByName(dialog.c_str())) diaDeleteKitDialog(dialog.c_str());
    };
    for (const char* catalog : {"diaSelectProfileDialog", "diaSelectMaterialDialog", "diaSelectShapeCatalogDialog"}) close(catalog);
    // Bolts and welds, layers 2 and 3, go before the dialog that they belong to. The catalogs
    // above are closed even if the object dialog is unknown.
    if (const diaObjectDialogScope_c scope{objectDialog})
        for (const int layer : {2, 3, 1}) close(od_current_kit_dialog(layer));
    return 1;
}

int dia_open_component_bolt_dialog(const char* dialog) { return openLayer(dialog, 2); }
int dia_open_component_weld_dialog(const char* dialog) { return openLayer(dialog, 3); }

// --- From objects --------------------------------------------------------------------------------

int dia_set_dialog_from_object(int id, int sub, int type, const char* mode) {
    // Has to be a named variable: a temporary would end before showObject() runs.
    const diaEnterModifies_c enterModifies;
    // The caller's type counts just for views. Otherwise the model's own type for the id is used,
    // so a selection kind such as SEL_PART can be passed in.
    return showObject(id, sub, type == DB_VIEW ? type : models().dbGetObjectType(id), mode) != 0;
}

int dia_set_dialog_from_selection(const char* mode) {
    constexpr int referenceModel = 88;
    drSelection_t selected = sel_get_selected_rows();
    const auto isGrid = [](const drSelected_s& one) { return one.type == SEL_GRID || one.type == SEL_GRID_INSIDE; };
    // The first row that shows something wins, so the order decides. In a mixed selection parts
    // come first and grids last: grid, bolt, part becomes part, bolt, grid. The sort is stable, so
    // rows of the same rank keep their order.
    if (std::ranges::any_of(selected, isGrid) && !std::ranges::all_of(selected, isGrid))  // all was selected: the parts are meant
        std::ranges::stable_sort(selected, {}, [&](const drSelected_s& one) { return one.type == SEL_PART ? 0 : isGrid(one) ? 2 : 1; });
    for (const auto& [id, sub, type] : selected) {
        if (type == referenceModel && !sub) {
            // The handler takes over and the search ends, yet the answer is 0. Without a handler
            // the next row gets its turn.
            if (referenceModelHandler) {
                referenceModelHandler(id);
                return 0;
            }
        } else if (dia_set_dialog_from_object(id, sub, type, mode)) {
            return 1;
        }
    }
    return 0;
}

int dia_set_dialog_from_custom_object(const coCommonObject_c& object) {
    const auto read = [&](const std::string& name, model::store::Value_t& value) {
        // The value arrives holding the type that is wanted, and the visit picks the GetProperty()
        // overload for it.
        std::visit([&](auto& typed) { object.GetProperty(name, typed); }, value);
    };
    // The values have to be in place before the fields are filled, so the fields come last.
    od_db_attr_to_dial_attr(1, read, od_current_object_dialog());
    od_set_toggles_to_applied_and_dial_attr(1, diaGetDialogEnableState());
    od_set_dialog_fieldvalues_by_class(1, od_current_object_dialog());
    // Keeps the id and not the object, which showCustomObject() destroys when it returns. Each
    // call makes the object anew and so shows its present properties; if it can't be made, nothing
    // happens.
    od_note_shown_object(object.GetId(), [id = object.GetId()] {
        const std::unique_ptr<coCommonObject_c> now(model::GetCoCreatorInterface()->CreateFromObject(id));
        if (now) dia_set_dialog_from_custom_object(*now);
    });
    return 1;
}

// Replaces the handler set before; an empty one makes the selection loop pass over reference
// models again.
void dia_set_reference_model_dialog_handler(std::function<void(int)> handler) { referenceModelHandler = std::move(handler); }
