/*
 * Displays the main frame and restores from the registry which dialogs and menu checks go with it.
 * applDisplayMainFrame goes from the toolbars and the frame itself, through dialogs, icon and
 * title, to selection, drawings and menus, and ends with the .NET dialogs and the session. Its
 * helpers read the registry through registryInt, so a start without entries gets the defaults
 * given there. The answer is 1 whatever the steps report.
 */
#include "shell/startup/appl_main_frame.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_log.h"
#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "catalogs/components/element_catalog.h"
#include "commands/menu/idle_actions.h"
#include "components/inp/input_definitions.h"
#include "corpa/model/model.h"
#include "dialogs/frame/numeric_snap.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/object/connections/component_toolbars.h"
#include "dialogs/options/menu_switches.h"
#include "model/lifecycle/model_state.h"
#include "model/lifecycle/session_files.h"
#include "model/operations/tool_launchers.h"
#include "openapi/drawings/drawing_startup.h"
#include "openapi/plugins/dialog_events.h"
#include "shell/settings/appl_frame_callbacks.h"
#include "shell/settings/appl_registry.h"
#include "shell/startup/appl_frame_icon.h"
#include "shell/windows/toolbars.h"
#include "view/selection/model_selection.h"
#include "view/selection/object_activation.h"
#include "view/selection/select_switches.h"
#include "view/selection/selection_table.h"

namespace {

const char* const mainFrame = "main_frame";
const char* const exceptionAssembly = "Vorsk.Girdex.ExceptionHandler, Culture=neutral, PublicKeyToken=6e1a93c07d5b28f4, Custom=null";

// The default comes back when the entry can't be read, whatever the call has left in value.
int registryInt(const char* section, const char* prefix, const char* name, int otherwise) {
    int value = otherwise;
    return diaGetRegistryInt(section, prefix, name, &value) ? value : otherwise;
}

void applRestoreDialogVisibility() {
    // When the dialog stays closed, its check mark in the menu is cleared explicitly, so that both
    // agree.
    if (registryInt("GUI", "MessageDialog", "Visible", 0))
        diaShowMessageDialog();
    else
        kit_dam_setcheckvalue("MessageDialog", 0);
    if (registryInt("GUI", "ElementCatalogDialog", "Visible", 0)) catalogShowElementCatalogDialog();
    diaNumericSnapSetMode(1);
}

void applInitLogDisplaySettings() {
    diaSetMenuCheckValue("bell_enabled", 1);
    diaSetMenuCheckValue("middle_button_pan", 1);
    diaUpdateStatusBar();
    kit_dam_setcheckvalue("DisplayWithExternalViewer", registryInt("Options", "DisplayLogWithExternalViewer", "", 0));
    // Checked only when both say yes: the registry, where a missing entry counts as 1, and
    // HasMiniToolbar.
    kit_dam_setcheckvalue("MiniToolbar", registryInt("GUI", "MiniToolbarVisible", "", 1) && HasMiniToolbar());
}

}  // namespace

int applDisplayMainFrame() {
    if (appl_register_pages()) od_show_current_component_toolbar();  // unless the user has closed it, which the frame finds out
    // Set before the frame is displayed, so that toolbars appearing with it are already reported.
    das_settoolbardisplayedcallback(ToolbarDisplayedCallback);
    RestoreModelToolbarChecks();
    daf_displayhostedmdiframe(mainFrame);
    applResetOldToolbars();
    applRestoreDialogVisibility();
    kit_daf_refreshframe(mainFrame);
    applSetFrameIconFromModule();
    cmdUpdateFrameTitle(nullptr);

    selt_init();
    selt_set_single_pick_callback(sel_update_object_dialog_cb);
    sel_apply_switches_to_picker();
    grInitDrawings();
    cmdLoadSoftwareFont();
    cmdUpdateMenuStates(0);
    // These three follow the general update of the menu states, so their setting here has the last
    // word over it.
    kit_dam_enableaction("JoinModelSharing");
    kit_dam_disableaction("KeyIn");
    kit_dam_disableaction("CreatePreviewImage");
    applInitLogDisplaySettings();
    acmdTellOfIdleActions();

    model::Model_i& models = *model::Model_i::Get();
    if (!optOptions_c::Get().GetBool("QZ_VIEW_LOG")) models.SetViewLog(0);
    // Comes before the .NET dialogs are set up, so that an exception they leave unhandled meets
    // the handler.
    CallDotNetStaticMethod(exceptionAssembly, "RegisterUnhandledExceptionHandler");
    dotdiaInitDotNetDialogs();
    cmdUpdateFrameTitle(nullptr);
    das_setframedeletedcallback(frame_deleted_cb);
    models.PrepareMainFrame();
    models.PrepareSession();
    models.SetSessionItemHandler([](const std::string& path) { cmdSessionFileRestoreAddItem(path.c_str()); });
    return 1;
}
