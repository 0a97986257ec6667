/*
 * Two separate programs are started from here, one for the catalog itself and one that gets the
 * selected drawing as its argument. Both go through one launcher, which builds the path below the
 * folder of the QZBIN option. The result is 1 when the program started and 0 after any refusal,
 * and then the user has been shown a message.
 */
#include "drawings/production/master_drawings.h"

#include <string>

#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "drawings/production/drawing_list.h"
#include "drawings/production/drawing_list_dialog.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/process.h"

namespace {

// They come with the product's own folder of programs, not with the system.
int launch(const std::string& program, const std::string& arguments = {}) {
    std::string path = optOptions_c::Get().GetString("QZBIN");
    for (const std::string& name : {std::string("applications"), std::string("Vorsk"), std::string("Drawings"), program})
        path = tool_create_full_filename(path, name);
    // When the option is set, the test ends before StartProgram, so the user reads the same
    // message as after a failed start.
    if (!optOptions_c::Get().GetBool("QZ_DISABLE_DOTNET_FEATURES") && tools::is_valid_shell(tools::StartProgram(path, arguments))) return 1;
    logPrintf(1, "Could not execute application %s (path: %s)\n", program.c_str(), path.c_str());
    msgShowInfo("info", "master_drawings_not_installed");
    return 0;
}

}  // namespace

int gr_open_master_drawing_catalog() { return launch("MasterDrawingCatalog"); }

int gr_add_to_master_drawing_catalog() {
    gr_drawing_list_t selected;
    if (gr_get_selected_drawings(selected) != 1) {
        msgShowInfo("info", "exactly_one_drawing_must_be_selected");
        return 0;
    }
    const std::string key = selected.front().key;
    // The test for an empty key comes first, as key[0] needs a character.
    if (key.empty() || key[0] == 'G' || key[0] == 'M') {
        msgShowInfo("info", "invalid_drawing_type");
        return 0;
    }
    // Each argument has its own quotes, so a project path with blanks stays one argument.
    return launch("DefineMasterDrawing",
                  '"' + tool_create_full_filename(db_get_project_directory_name(), "drawings") + "\" \"" + key + '"');
}
