/*
 * Settles what happens to the open model before it is left, and hands the decision to
 * cmdOpenModel_ci. The exit callback replaces an answer that begins with "forget" by the outcome
 * of closeDecision, which may put a question to the user. The functions for opening and creating
 * show their dialog at once only if the close check lets them.
 */
#include "dialogs/model/leave_model.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "corpa/model/model.h"
#include "dialogs/questions/save_comment.h"
#include "groups/applied_representation.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/warnings.h"
#include "plana/drawings.h"
#include "shell/lifecycle/open_model.h"
#include "shell/lifecycle/open_questions.h"
#include "shell/views/user_setup.h"

namespace {

bool areDrawingsChanged() {
    return std::ranges::any_of(drawings::Drawings_i::Get(0)->GetAllDrawingIds(),
                               [](int drawing) { return model::Model_i::Get()->ChangedAfter(drawing, cmdGetSavedStamp()); });
}

std::string ask(const char* title, const char* message) {  // "save", "forget", "" for neither
    const int answer = cmdAskWarning(title, diaGetLabelText(message), "albl__Save", "albl__Do_not_save", "albl__Cancel");
    return answer == 1 ? "save" : answer == 2 ? "forget" : "";
}

std::string closeDecision() {
    // Changed drawings come first: they are asked about even in confirm mode 1, which otherwise
    // gives the model up without a question.
    if (areDrawingsChanged()) return ask("albl_Vorsk_Girdex", "albl_Warning_drawings_changed_do_you_want_to_save_the_model");
    if (diaGetCloseConfirmMode() == 1) return "forget";
    return ask("albl_Exit", model::Model_i::Get()->IsSaved() ? "albl_Do_you_want_to_save_the_model_before_you_exit_"
                                                             : "albl_Are_you_sure_you_want_to_exit_without_saving");
}

int diaAutosaveDialogCB(const char* dialog, const char*, const char* answer) {
    return cmdOpenModel_ci::cmdAutosaveDialog(dialog, answer ? answer : "");
}

}  // namespace

int diaConfirmedExitCB(const char* dialog, const char*, int, const char* answer) {
    diaSaveUsedCustomColors();
    std::string decision = answer ? answer : "";
    // Must be tested before closeDecision overwrites the answer.
    if (decision == "forget_viewer") applWriteViewSetup();
    if (decision.starts_with("forget")) decision = closeDecision();
    // An empty decision, from Cancel or a missing answer, skips the close and returns 0. The
    // dialog's state is looked at in either case.
    const bool isDone = !decision.empty() && cmdOpenModel_ci::cmdOpenModelCloseConfirm(dialog, decision);
    if (dialog && kit_dad_getdialogstate(dialog) == 3) kit_dad_deletedialog(dialog);
    return isDone;
}

bool diaShowOpenModelDialog() { return cmdOpenModel_ci::cmdConfirmCloseBeforeOpen("open") && cmdShowModelDialog("open"); }
int diaShowNewModelDialog() { return cmdOpenModel_ci::cmdConfirmCloseBeforeOpen("new") && cmdShowModelDialog("new"); }

DA_CALLBACK(diaConfirmedExitCB);
DA_CALLBACK(diaAutosaveDialogCB);
