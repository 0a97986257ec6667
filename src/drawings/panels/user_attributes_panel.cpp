#include "drawings/panels/user_attributes_panel.h"

#include <string>
#include <string_view>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/engine/building.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/field_rules.h"
#include "dialogs/object/engine/field_values.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/user_attributes.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/panels/dialog_panels.h"

namespace {

constexpr char content[] = "PanelContentUDA";

int fieldChanged(const char* dialog, const char* field, const char* parameter) {
    SelectDialogPanel(dialog, field);
    return od_field_changed_cb(dialog, field, parameter);
}

void show(grPanel_s& panel) {
    if (const diaObjectDialogScope_c scope{panel.owner}) od_set_dialog_fieldvalues(panel.owner, 1);
}

void store(grPanel_s& panel) {
    const diaObjectDialogScope_c scope{panel.owner};
    if (!scope) return;
    od_read_sub_dialog_fields(panel.owner, 1);
    od_dial_attr_to_applied_attr(1, od_current_object_dialog());
}

[[maybe_unused]] const bool hasSteps = grAddPanelSteps({.refresh = show, .store = store}, {content});

// Dialogs of drawings without panels open them in a window of their own. Which kind of drawings: the button tells by its name.
int gr_free_attr_cb(const char* dialog, const char* button) {
    const std::string_view name = button ? button : "";
    const auto is = [&](std::string_view kind) { return name.find(kind) != name.npos; };
    const std::string objectDialog = is("wdraw")    ? od_single_drawing_dialog_name()
                                     : is("gdraw")  ? "gadrawing"
                                     : is("adraw")  ? od_assembly_drawing_dialog_name()
                                     : is("mdraw")  ? "multidrawing"
                                     : is("cudraw") ? od_cast_unit_drawing_dialog_name()
                                                    : "unknown";
    return od_load_dialog_values(dialog, objectDialog.c_str());
}

std::vector<std::string> attributesOf(int drawing) {
    std::vector<std::string> all;
    for (const model::AttributeRow_s& row : models().GetAttributes(drawing)) all.push_back(row.name + '=' + row.text);
    return all;
}

}  // namespace

DA_CALLBACK(gr_free_attr_cb);

void grBuildUserAttributesPanel(const gr_attr_dialog_t& row) {
    const int definition = kit_dao_findobject(1, "dialog", row.pDefinitionName, 2);
    const int container = definition ? kit_dao_findobject(definition, nullptr, content, 2) : 0;
    if (!container) return;
    while (const int old = dao_findobject(container, nullptr, nullptr, 3))  // another model may define others
        if (dao_getobjectparent(old) != container || dao_deleteobject(old) != FNK_ERROR_OK) break;
    const diaObjectDialogScope_c scope{row.pDialogName};
    if (!scope) return;
    od_build_object_pages_into(container, da_bind<fieldChanged>);
    for (const char* button : {"OK_button", "apply_button", "modify_button", "get_button", "on_off_button", "CANCEL_button"})
        if (const int object = kit_dao_findobject(container, "pushbutton", button, 2))
            dao_deleteobject(object);               // the panel has them below
    od_set_toggles_to_applied_and_dial_attr(1, 0);  // Modify changes what the user touches
}

void grShowUserAttributesOfDrawing(const gr_attr_dialog_t& row, int drawing) {
    const diaObjectDialogScope_c scope{row.pDialogName};
    if (scope) uda_read_into_dialog_or_default(drawing, row.pDialogName);
}

bool grGiveUserAttributesToDrawing(const gr_attr_dialog_t& row, int drawing) {
    const auto before = attributesOf(drawing);
    return od_read_dialog_record(drawing, row.pDialogName) && attributesOf(drawing) != before;
}
