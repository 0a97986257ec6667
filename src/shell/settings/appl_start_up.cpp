/*
 * Prepares the session once options and locale are known: resource folders, macro hooks, dialogs
 * and component definitions first, then fonts, tolerances, event handlers and the model.
 * applStartUp runs these steps in a fixed order. The macro folders are worked out by
 * applMacroFoldersFor, which start-up uses to register resource folders and which may create
 * directories as it goes.
 */
#include "shell/settings/appl_start_up.h"

#include <cstdlib>
#include <utility>
#include <vector>

#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "base/process/appl_resources.h"
#include "calvix/analysis.h"
#include "components/inp/input_definitions.h"
#include "corpa/model/model.h"
#include "dialogs/frame/macro_folders.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/connections/component_toolbars.h"
#include "dialogs/questions/solid_errors.h"
#include "fenestra/services.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "geometry/geo_transformation.h"
#include "scriva/macro.h"
#include "shell/script/macro_witness.h"
#include "shell/script/verbs.h"
#include "shell/settings/appl_locale_init.h"
#include "shell/windows/work_area_handlers.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_segment.h"
#include "view/libio/plot_buffer.h"
#include "view/selection/pick_state.h"
#include "view/table/application_window.h"

namespace {

// Asking for the folders also creates missing ones, so this step can change the disk.
void applAddMacroResourceFolders() {
    for (const char* kind : {"modeling", "drawings"})
        for (const std::string& folder : applMacroFoldersFor(kind))
            if (!folder.empty()) grAddResourceDirectory(folder);
}

void applAddResourceFolders() {
    // The folders of FNK_BMPPATH are added ahead of the macro folders.
    for (const std::string& folder : applSplitAtSeparator(optOptions_c::Get().GetString("FNK_BMPPATH"), ';'))
        grAddResourceDirectory(folder);
    applAddMacroResourceFolders();
}

}  // namespace

void applStartUp(int skipApplications) {
    optOptions_c& options = optOptions_c::Get();
    model::Model_i& models = *model::Model_i::Get();

    applAddResourceFolders();
    scriva::SetOptions(&options);
    MacroSetOwnVerbs(applRunMacroVerb);
    MacroSetWitness(applWitnessMacroStep);
    diaInitMacroFolders(1);
    diaCreateDialogManager();
    // The factories are registered with the manager, which must have been created by now.
    diaRegisterDialogFactories(diaGetDialogManager());
    // applSetStartupLocale has to be called before this; until then the locale is 0.
    analysis::Analysis_i::Get()->SetLanguage(applGetStartupLocale());
    if (!skipApplications) appl_read_applications_list();
    LoadInputDefinitionFiles();
    // Without common objects no toolbar is created, rather than an empty one.
    if (const auto objects = models.CommonObjects(200); !objects.empty())
        od_create_common_object_toolbar("CommonObjectToolbar", "Common Objects", objects);

    ndr_init_fonts();
    if (options.GetBool("QZ_MDIZOOMPARENT")) dau_mdizoomparent(1);
    applSetMdiMode(options.GetBool("QZ_MDIVIEWPARENT"));
    // Keeps the tolerance between 4 and 100: 150 becomes 100, 5 stays 5, and 4 or less, negative
    // numbers included, becomes 4. The dialog kit and the selection get the same number, so that
    // both pick alike.
    const int pixels = options.GetInt("QZ_PIXEL_TOLERANCE"), tolerance = pixels > 100 ? 100 : pixels < 5 ? 4 : pixels;
    das_settolerance(tolerance);
    selt_set_pick_tolerance(tolerance);
    drSetSegmentLevel(5);
    // Being set is what counts: even the value 0 leaves both handlers out.
    if (!std::getenv("QZT_DISABLE_PANORA_CALLBACKS")) {
        das_seteventcallback(wrld_eventhandler);
        das_setscrollhandler(wrld_scrollhandler);
    }
    geo_reset_transformation_to_global();
    models.Initialise();
    models.SetSolidErrorHandler(diaShowSolidErrorNotice);
    diaWatchForPartsCutAway();
    PlotBufferInit();
}

int applPrepareComponentToolbars() {
    od_show_user_component_toolbar(0);
    od_set_arrow_actions("JointToolbar");
    return 1;
}

std::string applGetMacroDirectory() {
    const std::string folders = optOptions_c::Get().GetString("QZ_MACRO_DIRECTORY");
    // A non-empty option replaces the common folder below QZDATADIR altogether; the two are not
    // joined.
    return folders.empty() ? applJoinPath(optOptions_c::Get().GetString("QZDATADIR"), "environments/common/macros") : folders;
}

std::array<std::string, 2> applMacroFoldersFor(const std::string& kind) {
    std::array<std::string, 2> found;
    // With .NET features disabled both places stay empty and no directory is made.
    if (optOptions_c::Get().GetBool("QZ_DISABLE_DOTNET_FEATURES")) return found;
    const std::vector<std::string> folders = applSplitAtSeparator(applGetMacroDirectory(), ';');
    // found has two places, and this test keeps the index below within them. Three folders give
    // none at all, not the first two.
    if (folders.size() > found.size()) {
        logPrintf(1, "Of QZ_MACRO_DIRECTORY nothing is used, as it names more than a global and a local folder.\n");
        return found;
    }
    // Asks the option again, because the text from applGetMacroDirectory no longer shows whether
    // it is the firm's or the default.
    const bool isFirms = !optOptions_c::Get().GetString("QZ_MACRO_DIRECTORY").empty();
    for (size_t i = 0; i < folders.size(); ++i) {
        const bool isGlobal = i == 0;
        const std::string path = applJoinPath(folders[i], kind);
        // With QZ_MACRO_DIRECTORY "G;L", G gets false and L true, so below G only the last folder
        // of the path may be made. The default folder gets true.
        const bool withParents = !isGlobal || !isFirms;
        // A folder that fails leaves its own place empty and doesn't affect the other, so position
        // 0 remains the global one and 1 the local one.
        if (tool_exist_directory(path) || tool_mkdir(path, withParents))
            found[i] = path;
        else
            logPrintf(1, "%s macro folder does not exist and could not be created: %s\n", isGlobal ? "Global" : "Local", path.c_str());
    }
    return found;
}
