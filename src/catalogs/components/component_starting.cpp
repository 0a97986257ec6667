// What the user does with the selected component: place it, change its properties, edit it.

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/plugins/plugin_manager.h"
#include "catalogs/components/catalog_dialog.h"
#include "catalogs/components/catalog_messages.h"
#include "catalogs/profiles/profile_preview.h"
#include "catalogs/sketch/sketch_editor.h"
#include "components/autoconnection/setup_dialogs.h"
#include "components/master/component_numbers.h"
#include "dialogs/object/connections/component_sets.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/engine/object_files.h"
#include "model/components/component_commands.h"
#include "model/components/component_editor.h"
#include "model/components/dialog_values.h"
#include "model/operations/interaction.h"
#include "view/manipulation/notices.h"

namespace {

enum Starter_e { ComponentPlugin = 6, Plugin, Macro, Connection, Detail };  // as .NET code knows what is started

bool isMacro(int number) { return models().GetComponentNumber(number) >= FirstMacro; }
int classOf(int number) { return isMacro(number) && models().HasMacroOffset(number) ? number - FirstMacro : number; }

// The saved settings that an element stands for become the values of its component.
void applySettings(const dccElement_s& element) {
    if (element.attributeFile.empty() || element.IsPlugin() || element.IsSketched()) return;
    const jointDialogScope_c restoring;
    const bool isSelected = element.number < 0
                                ? jointSelectDialogClass(element.name, 1)
                                : jointSelectDialogClass(isMacro(element.number) ? "macro" : "joint", classOf(element.number));
    if (isSelected) od_load_named_attribute_file(element.attributeFile);
}

bool startPlugin(const dccElement_s& element) {
    const std::string name = dccPluginOf(element.name);
    if (name.empty()) return false;
    if (kit_das_startcommand(GetPluginStartCommand(name), name.c_str()) == FNK_ERROR_OK) return true;
    catalogShowWarning("albl_Unable_to_start_plugin", "albl_Running_plugin_failed");
    return false;
}

bool startNumbered(const dccElement_s& element) {
    const int kind = models().GetComponentNumber(element.number);
    const std::string number = std::to_string(isMacro(element.number) ? element.number - FirstMacro : element.number);
    const char* const word = kind >= FirstMacro ? "Macro " : kind < FirstDetail ? "Joint " : "Detail ";
    std::string action = word + number;
    if (kind >= FirstMacro && !kit_dao_findobject(1, "action", action.c_str(), 0)) action = "System " + action;
    SetDirectManipulationPlugin({.name = kind >= FirstMacro ? element.name : action,
                                 .words = {kind >= FirstMacro   ? Macro
                                           : kind < FirstDetail ? Connection
                                                                : Detail}});
    return kit_das_startaction(action.c_str()) == FNK_ERROR_OK;
}

}  // namespace

bool diaElementCatalog_ci::StartSelected() {
    const dccElements_t selected = SelectedRecords();
    if (selected.size() != 1 || selected[0].IsSketched()) return false;
    const dccElement_s& element = selected[0];
    applySettings(element);
    ResetInteractiveState();
    das_sendmessage("INTERRUPT");
    if (element.IsCustomComponent()) {
        jointCreateUserJoint(element.name.c_str(), 0);
        return true;
    }
    jointSetUserInputKind(0);
    jointSetUserComponentType(0);
    if (element.IsPlugin())
        SetDirectManipulationPlugin({.name = element.name, .words = {element.number == dccComponentPlugin ? ComponentPlugin : Plugin}});
    const bool isStarted = element.IsPlugin() ? startPlugin(element) : startNumbered(element);
    ClearDirectManipulationPlugin();
    return isStarted;
}

bool diaElementCatalog_ci::OpenSelected() {
    const dccElements_t selected = SelectedRecords();
    if (selected.size() != 1) return false;
    const dccElement_s& element = selected[0];
    const jointDialogScope_c restoring;
    bool isOpened = false;
    if (element.number >= 0) {
        const char* const dialog = isMacro(element.number) ? "macro" : "joint";
        isOpened = dia_set_object_dialog_class(dialog, classOf(element.number)) && dia_open_object_dialog_by_name(dialog);
    } else if (element.IsSketched()) {
        if (jointIsCustomComponentEditorOpen() || diaProfileIsCrossSectionEditOpen()) return false;
        return element.number == dccProfile ? diaProfileEditorOpen(element.name) : edobEditCrossSectionSketch(element.name.c_str());
    } else {
        const std::string name = element.IsPlugin() ? dccPluginOf(element.name) : element.name;
        isOpened = !name.empty() && dia_open_component_dialog_by_name(name.c_str(), 0);
    }
    applySettings(element);
    return isOpened;
}

bool diaElementCatalog_ci::EditSelected() {
    const dccElements_t selected = SelectedElements();
    return !selected.empty() && selected[0].IsCustomComponent() && cmdOpenCustomComponentEditor(selected[0].name.c_str());
}

bool diaElementCatalog_ci::OpenDefaults() {
    const dccElements_t selected = SelectedElements();
    return selected.size() == 1 && selected[0].number > 0 && !selected[0].name.empty() &&
           diaShowComponentDefaults(selected[0].name, selected[0].number);
}

bool diaElementCatalog_ci::ChangeDefaults() {  // for the open dialog of defaults
    const dccElements_t selected = SelectedElements();
    return selected.size() == 1 && diaShowComponentDefaults(selected[0].name, selected[0].number);
}
