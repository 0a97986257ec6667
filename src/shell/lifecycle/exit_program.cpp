/*
 * Ends the program, after asking or saving where there is work to lose. cmdExitProgram takes the
 * wish to leave and cmdSaveAndExit saves before leaving; both can go on to cmdExitSequence, which
 * shuts the modules down in a fixed order and finishes with vgApplicationExit. Other code can join
 * in through a list of exit functions, run early in that sequence, and through one callback, run
 * near its end.
 */
#include "shell/lifecycle/exit_program.h"

#include <utility>
#include <vector>

#include "analysis/dialogs/load_dialogs.h"
#include "analysis/manager/model_manager.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "calvix/analysis.h"
#include "catalogs/profiles/profile_preview.h"
#include "catalogs/sketch/sketch_editor.h"
#include "clashcheck/clash_run.h"
#include "components/editor/save_component.h"
#include "dialogs/model/leave_model.h"
#include "dialogs/questions/save_comment.h"
#include "drawings/editor/drawing_session.h"
#include "fundora/directory.h"
#include "indexa/catalogs.h"
#include "misc/interaction/user_feedback.h"
#include "model/components/component_editor.h"
#include "model/lifecycle/save_model.h"
#include "model/operations/common_objects.h"
#include "plana/drawings.h"
#include "shell/lifecycle/open_questions.h"
#include "shell/lifecycle/release_state.h"
#include "shell/startup/appl_exit.h"
#include "shell/views/user_setup.h"
#include "shell/windows/input_device.h"
#include "view/libio/autosave.h"
#include "view/scene/scene_startup.h"
#include "view/space/view_state.h"

namespace {

// Run in the order of registration; a function registered twice runs twice.
std::vector<void (*)()> exitFunctions;
// Holds one function at a time: setting another replaces it, and an empty one turns it off.
std::function<void()> exitCallback;

bool closeEditors() {  // each asks about work of its own; false: the user stays in one
    if (edobIsCrossSectionEditorActive()) edobCloseCrossSectionEditor();
    if (diaProfileIsCrossSectionEditOpen()) diaProfileCloseCrossSectionEdit();
    if (jointIsCustomComponentEditorOpen()) diaDisplayCloseCustomObjectEditorDialog("ExitProgram");
    // Looked up again, because a user can refuse to close an editor. Someone who stays in the
    // first is still asked about the others, and one left open is enough for false.
    return !edobIsCrossSectionEditorActive() && !diaProfileIsCrossSectionEditOpen() && !jointIsCustomComponentEditorOpen();
}

}  // namespace

int cmdExitProgram(const char*) {
    if (models().IsModelOpen()) {
        if (!closeEditors()) return 0;
        // One of the three is enough: a saved model with unsaved edits goes this way, too. The
        // result of the dialog function is passed on, and the exit sequence is not started from
        // here.
        if (!models().IsSaved() || cmdHasUnsavedEdits() || optOptions_c::Get().GetBool("QZ_ALWAYS_CONFIRM_SAVE_WHEN_EXIT")) {
            diaSetCloseConfirmMode(0);
            return diaConfirmedExitCB(nullptr, nullptr, 0, "forget");
        }
        io_finish_autosave();
        // Has to follow io_finish_autosave: an autosave that ended after the removal could leave
        // its files behind.
        cmdRemoveOwnAutosave();
    }
    cmdExitSequence();
    return 1;
}

int cmdSaveAndExit() {
    io_finish_autosave();
    // Holds while saving and leaving are under way. It is cleared below after a failure, too, or a
    // later save would be taken for one at exit.
    cmdSetSavingOnExit(true);
    int isSaved = 0;
    // With a drawing in the editor, saving that drawing decides alone. Otherwise the settings are
    // checked only once the model has been saved.
    if (drawings::Drawings_i::Get(0)->GetEditorMode() == drawings::EDITOR_DRAWING) {
        isSaved = gr_save_open_drawing();
        if (isSaved) gr_close_drawing_and_editor();
    } else {
        isSaved = cmdSaveModelDefault() && cmdAreSettingsSaved();
    }
    // After a failed save the autosave files stay, the program runs on and the caller gets 0.
    if (isSaved) {
        db_remove_auto_save_files();
        cmdExitSequence();
    }
    cmdSetSavingOnExit(false);
    return isSaved;
}

void cmdExitSequence() {
    io_finish_autosave();
    if (models().IsModelOpen() && models().IsSaved()) applWriteViewSetup();  // a switch makes no model unsaved
    // Goes over a copy, so a function that registers another one does not upset the loop; the new
    // one is not run in this pass.
    for (void (*function)() : std::vector(exitFunctions)) function();
    analysisHideCurrentResults();
    analysis::Analysis_i::Get()->ReleaseCurrentModelData();
    // The worker stops before the database that it may be reading is closed.
    clashStopWorker();
    models().CloseDatabase(db_get_jobname().folder);
    wrld_close_model_state();
    glShutdownView();
    models().Shutdown();
    catalogs::CloseCatalogs();
    analysis::Analysis_i::Get()->CloseModels();
    diaClearObjectDialogCache();
    commonObjectSelect(nullptr);
    models().ReleaseRemaining();
    uxpExitStep();
    // Calling an empty std::function would throw, so the callback is skipped if none is set. The
    // models are shut down by now, so it cannot count on their data.
    if (exitCallback) exitCallback();
    if (optOptions_c::Get().GetBool("QZ_USE_DIRECTINPUT")) applDirectInputRelease();
    vgApplicationExit(0);
}

int cmdRegisterExitFunction(void (*function)()) {
    // Null is refused with 0, because the loop in cmdExitSequence calls its entries without a
    // test.
    if (function) exitFunctions.push_back(function);
    return function != nullptr;
}

void cmdSetExitCallback(std::function<void()> callback) { exitCallback = std::move(callback); }
