/*
 * Puts the user-defined attributes of a drawing into a panel of its properties dialog and moves
 * their values between the fields, two layers of values (dialog and applied), drawings and files.
 * The work is done by the od_ functions, which need an object dialog to be current, so each
 * operation first opens a scope for it and gives up when that fails. Building the panel comes
 * first; refresh and store then copy between values and fields. Apply copies the dialog layer to
 * the applied one and forget copies it back, while save and load use a file beside the one of the
 * dialog.
 */
#include "drawings/panels/user_attributes_panel.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/engine/building.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/field_rules.h"
#include "dialogs/object/engine/field_values.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/user_attributes.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/panels/dialog_panels.h"

namespace {

constexpr char content[] = "PanelContentUDA";

// The panel is selected before the change is handled, so the row in the tree follows the field
// that the user touches.
int fieldChanged(const char* dialog, const char* field, const char* parameter) {
    SelectDialogPanel(dialog, field);
    return od_field_changed_cb(dialog, field, parameter);
}

void show(grPanel_s& panel) {
    if (const diaObjectDialogScope_c scope{panel.owner}) od_set_dialog_fieldvalues(panel.owner, 1);
}

void store(grPanel_s& panel) {
    if (const diaObjectDialogScope_c scope{panel.owner}) od_read_sub_dialog_fields(panel.owner, 1);
}

// The initialiser registers the two steps when the program starts; nothing reads the variable, it
// exists for that call.
[[maybe_unused]] const bool hasSteps = grAddPanelSteps({.refresh = show, .store = store}, {content});

// Dialogs of drawings without panels open them in a window of their own. Which kind of drawings: the button tells by its name.
int gr_free_attr_cb(const char* dialog, const char* button) {
    const std::string_view name = button ? button : "";
    // The kind may stand anywhere in the name: a button "gdraw_more" gives "gadrawing". A null
    // button counts as an empty name, matches no kind and ends as "unknown".
    const auto is = [&](std::string_view kind) { return name.find(kind) != name.npos; };
    const std::string objectDialog = is("wdraw")    ? od_single_drawing_dialog_name()
                                     : is("gdraw")  ? "gadrawing"
                                     : is("adraw")  ? od_assembly_drawing_dialog_name()
                                     : is("mdraw")  ? "multidrawing"
                                     : is("cudraw") ? od_cast_unit_drawing_dialog_name()
                                                    : "unknown";
    return od_load_dialog_values(dialog, objectDialog.c_str());
}

// Three of the dialogs serve as their own object dialog, the other two have one of another name.
// View dialogs are not among them and get "".
std::string objectDialogOf(std::string_view dialog) {  // "": it has no such attributes
    if (dialog == "gdraw_dial") return "gadrawing";
    if (dialog == "mdraw_dial") return "multidrawing";
    return dialog == "wdraw_dial" || dialog == "adraw_dial" || dialog == "cudraw_dial" ? std::string(dialog) : "";
}

// One "name=text" string for each attribute, so that two states of a drawing can be compared with
// a plain !=. The comparison depends on the order of the rows too.
std::vector<std::string> attributesOf(int drawing) {
    std::vector<std::string> all;
    for (const model::AttributeRow_s& row : models().GetAttributes(drawing)) all.push_back(row.name + '=' + row.text);
    return all;
}

}  // namespace

DA_CALLBACK(gr_free_attr_cb);

// The order matters: the old fields go first, then the new ones are built, then the buttons that
// came with them are removed, and only then are the values set. If the scope cannot be opened, the
// container is left empty.
void grBuildUserAttributesPanel(const gr_attr_dialog_t& row) {
    const int definition = kit_dao_findobject(1, "dialog", row.pDefinitionName, 2);
    const int container = definition ? kit_dao_findobject(definition, nullptr, content, 2) : 0;
    if (!container) return;
    // The search asks for whatever is left in the container. It stops when it meets an object with
    // another parent or one that cannot be deleted, since the same object would otherwise be found
    // again without end.
    while (const int old = kit_dao_findobject(container, nullptr, nullptr, 3))  // another model may define others
        if (dao_getobjectparent(old) != container || kit_dao_deleteobject(old) != FNK_ERROR_OK) break;
    const diaObjectDialogScope_c scope{row.pDialogName};
    if (!scope) return;
    od_build_object_pages_into(container, da_bind<fieldChanged>);
    for (const char* button : {"OK_button", "apply_button", "modify_button", "get_button", "on_off_button", "CANCEL_button"})
        if (const int object = kit_dao_findobject(container, "pushbutton", button, 2))
            kit_dao_deleteobject(object);                         // the panel has them below
    od_applied_attr_to_dial_attr(1, od_current_object_dialog());  // what was typed and not applied is forgotten
    od_set_toggles_to_applied_and_dial_attr(1, 0);                // Modify changes what the user touches
}

void grShowUserAttributesOfDrawing(const gr_attr_dialog_t& row, int drawing) {
    const diaObjectDialogScope_c scope{row.pDialogName};
    if (!scope) return;
    uda_read_into_dialog_or_default(drawing, row.pDialogName);
    od_set_toggles_to_applied_and_dial_attr(1, 0);  // Modify changes what the user touches
}

// The texts are noted before the change, so that a drawing that had the same values gives false.
// So does a scope that fails or a modification that is refused; in both cases the second list is
// not read.
bool grGiveUserAttributesToDrawing(const gr_attr_dialog_t& row, int drawing) {
    const diaObjectDialogScope_c scope{row.pDialogName};
    const auto before = attributesOf(drawing);
    return scope && uda_modify_drawing(drawing) && attributesOf(drawing) != before;
}

void grApplyUserAttributes(const gr_attr_dialog_t& row) {
    const grPanel_s* panel = FindDialogPanel(row.pDialogName, content);
    // A panel that was never initialised has no values of the user to apply, so the applied ones
    // stay. Dialogs without panels pass this test.
    if (IsDialogWithPanels(row.pDialogName) && !(panel && panel->isInitialised)) return;  // nobody has seen them
    if (const diaObjectDialogScope_c scope{objectDialogOf(row.pDialogName).c_str()})
        od_dial_attr_to_applied_attr(1, od_current_object_dialog());
}

void grForgetUserAttributes(const gr_attr_dialog_t& row) {
    if (const diaObjectDialogScope_c scope{objectDialogOf(row.pDialogName).c_str()})
        od_applied_attr_to_dial_attr(1, od_current_object_dialog());
}

void grSaveUserAttributes(const gr_attr_dialog_t& row, const std::string& setting) {
    const diaObjectDialogScope_c scope{objectDialogOf(row.pDialogName).c_str()};
    const std::vector<od_attribute_s*> attributes = scope ? od_attributes(1) : std::vector<od_attribute_s*>();
    if (attributes.empty()) return;
    std::vector<int> areTicked;  // for Modify, which has nothing to do with it
    // The ticks are set to 1 for the time of writing and their old values kept in the order of the
    // attributes. The loop at the end puts them back by index, also when the file could not be
    // written.
    for (od_attribute_s* attribute : attributes) areTicked.push_back(std::exchange(attribute->dialog.in_use, 1));
    const std::string file = SanitizeAttributeFileName(std::string(row.pFileExtension) + ".more", setting);
    ToolFile_c* stream = OpenAttributeFile(file, "w");
    if (stream) od_write_attribute_file(stream, 1, IsDialogWithPanels(row.pDialogName) ? row.pDialogName : od_current_kit_dialog().c_str());
    // The close is also called with a null stream, so this one test covers a file that did not
    // open and one that did not close well.
    if (!CloseAttributeFile(stream, file, "w")) gr_tell_unsaved_attributes();
    for (size_t i = 0; i < attributes.size(); ++i) attributes[i]->dialog.in_use = areTicked[i];
}

void grLoadUserAttributes(const gr_attr_dialog_t& row, const std::string& setting) {
    const diaObjectDialogScope_c scope{objectDialogOf(row.pDialogName).c_str()};
    if (!scope || od_attributes(1).empty()) return;
    const bool isPanel = IsDialogWithPanels(row.pDialogName);
    const std::string file = SanitizeAttributeFileName(std::string(row.pFileExtension) + ".more", setting),
                      window = isPanel ? row.pDialogName : od_current_kit_dialog();
    // The file is opened anew for each layer, as reading uses the stream up. With a panel the
    // applied layer is passed over and changes only in grApplyUserAttributes; without panels both
    // layers are read.
    for (const od_layer_e layer : {OD_DIALOG_LAYER, OD_APPLIED_LAYER}) {
        ToolFile_c* stream = isPanel && layer == OD_APPLIED_LAYER ? nullptr : OpenAttributeFileByName(file, "r");
        if (!stream) continue;
        od_read_attribute_file(stream, 1, window.c_str(), layer);
        CloseAttributeFile(stream, file, "r");
    }
    if (!isPanel) return;
    od_read_sub_dialog_fields(window, 1);
    if (grPanel_s* panel = FindDialogPanel(row.pDialogName, content)) panel->isInitialised = true;  // so that it is applied
}
