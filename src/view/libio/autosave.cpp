#include "view/libio/autosave.h"

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "model/lifecycle/save_model.h"

namespace {

int commandCount = 0;
int isAutosaved = 0;

}  // namespace

void io_autosave_on_command() {
    if (models().IsAutosaveRefused() || !optOptions_c::Get().GetBool("QZ_AUTOSAVE_ENABLED")) return;
    const int interval = optOptions_c::Get().GetInt("QZ_AUTOSAVE_INTERVAL");
    if (interval > 1 && ++commandCount >= interval) io_autosave_now();
}

int io_autosave_now() {
    commandCount = 0;
    msgShowNumbered(680, msgPrompt);
    models().SetAutosave(true);
    const int isSaved = cmdSaveModelDefault();
    models().SetAutosave(false);
    if (isSaved) msgShowNumbered(681, msgPrompt);
    return isSaved;
}

int io_autosave_requested() {
    if (models().IsAutosaveRefused()) return 0;
    const int isSaved = io_autosave_now();
    isAutosaved = 1;
    return isSaved;
}

int io_get_autosaved_flag() { return isAutosaved; }
int io_clear_autosaved_flag() { return isAutosaved = 0; }
int io_set_autosave_counter(int commands) { return commandCount = commands, 1; }
