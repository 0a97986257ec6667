// Commands of the menus that undo and redo, and that save, leave and copy models. What they do stands in model/lifecycle.

#include "base/kit/callback.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "corpa/model/model.h"
#include "dialogs/model/leave_model.h"
#include "drawings/editor/drawing_session.h"
#include "model/lifecycle/save_model.h"
#include "shell/lifecycle/exit_program.h"
#include "shell/lifecycle/model_selection.h"
#include "shell/lifecycle/new_model.h"
#include "shell/lifecycle/undo_redo.h"
#include "view/libio/autosave.h"

namespace {

void forgetWhatWasTold() {  // "Drawings made: 1" is no longer true
    msgClearPrompt();
    msgClearInfo();
}

void acmd_undo() {  // also in the drawing editor
    forgetWhatWasTold();
    cmdPerformUndo();
}
void acmd_redo() {
    forgetWhatWasTold();
    cmdRedo();
}

int acmd_save_model() {  // with the drawing in the editor
    if (!gr_save_drawing_changes()) return 0;
    cmdSetSaveCallbacksFlag(true);
    if (optOptions_c::Get().GetBool("QZ_SAVE_WITH_COMMENT"))
        cmdSaveModelWithCommentCheck();
    else
        cmdSaveModelDefault();
    cmdSetSaveCallbacksFlag(false);
    return 0;
}

int acmd_autosave_model() {
    if (!model::Model_i::Get()->IsAutosaveRefused()) io_autosave_now();
    return 0;
}

int acmd_exit_program(const char* parameter) {
    cmdExitProgram(parameter);
    return 0;
}

int acmd_copy_from_model(const char* parameter) {
    cmdShowCopyModelDialog(parameter);
    model::Model_i::Get()->CommitChanges();
    return 0;
}

int acmd_load_model_attributes() {
    cmdLoadStandardAttributes(true);
    msgShowInfo("info", "defaults_loaded");
    return 0;
}

int acmd_save_model_attributes() {
    if (cmdSaveStandardAttributes()) msgShowInfo("info", "defaults_saved");  // what fails is asked about
    return 0;
}

}  // namespace

DA_CALLBACK_AS(acmdDisplayNewModelDialog, diaShowNewModelDialog);
DA_CALLBACK_AS(acmdDisplayOpenModelDialog, diaShowOpenModelDialog);
DA_CALLBACK(acmd_undo);
DA_CALLBACK(acmd_redo);
DA_CALLBACK(acmd_save_model);
DA_CALLBACK(acmd_autosave_model);
DA_CALLBACK(acmd_exit_program);
DA_CALLBACK(acmd_copy_from_model);
DA_CALLBACK(acmd_load_model_attributes);
DA_CALLBACK(acmd_save_model_attributes);
