/*
 * Carries values between the dialogs of plug-ins and their objects selected in the drawing. The
 * values pass through the dialog's tree, which makes the order matter: Get loads the tree from an
 * object and then fills the fields, while Modify takes the fields into the tree and then applies
 * it to the objects.
 */
#include "drawings/attributes/plugin_dialogs.h"

#include <string>
#include <vector>

#include "dialogs/object/connections/component_dialogs.h"
#include "dialogs/object/engine/records.h"
#include "drawings/selection/selection_info.h"
#include "openapi/drawings/plugins/plugin_manager.h"
#include "openapi/drawings/plugins/plugin_operations.h"
#include "openapi/plugins/dialog_bridge.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"

namespace {

std::vector<int> selectedObjectsOf(const char* dialog) {  // a list of its own: running a plug-in changes the selection
    std::vector<int> objects;
    // Starts the selection from its beginning, wherever an earlier loop has stopped.
    selt_reset_select_cursor();
    for (int id = 0; gr_select_fetch_next(&id, nullptr, nullptr);)
        if (grpluGetManager().IsPluginObjectOfDialog(dialog, id)) objects.push_back(id);
    return objects;
}

}  // namespace

void OpenDialogOfPluginObject(int id) {
    drPlugin_s record;
    std::string dialog;
    if (!drawings::Drawings_i::Get()->GetPluginRecord(id, record)) return;
    grpluGetManager().GetPluginDialog(record.name, dialog);
    if (!dialog.empty()) dotdiaOpenDialogAndGet(dialog.c_str());
}

bool GetPluginDialogValuesFromSelection(const char* dialog) {
    // Of several objects the first gives the values. With none selected the tree stays as it was.
    if (const std::vector<int> objects = selectedObjectsOf(dialog); !objects.empty())
        grpluGetManager().PutAttributesToODTree(dialog, objects.front());
    return true;
}

bool ApplyPluginDialogValuesToSelection(const char* dialog) {
    for (const int id : selectedObjectsOf(dialog)) {
        grpluGetManager().SetAttributesFromODTreeDialogValues(dialog, id);
        // Comes after the new values are set, or the update would work with the old ones.
        grpluUpdatePluginObjects(id);
    }
    return true;
}

void grDrawingPluginDialogGet(const char* kitDialog) {
    GetPluginDialogValuesFromSelection(od_get_object_dialog_name(kitDialog).c_str());
    od_set_dialog_fieldvalues_by_class(1, od_current_object_dialog());
}

void grDrawingPluginDialogModify(const char* kitDialog) {
    od_find_class_and_apply(1, od_current_object_dialog());
    ApplyPluginDialogValuesToSelection(od_get_object_dialog_name(kitDialog).c_str());
}
