/*
 * Connects the cancel library to the dialog kit, so that the progress it reports appears in a
 * dialog of the main frame. The small functions here are its callbacks and give the kit's answers
 * as 1 or 0; applInitCancelLibrary hands them over.
 */
#include "shell/startup/appl_progress.h"

#include <unistd.h>

#include <cstring>

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "fenestra/questions.h"
#include "fundora/cancel.h"

namespace {

int isDone(fnk_error answer) { return answer == FNK_ERROR_OK; }

// Neither message nor progressText may be null, for both are read here. An empty message gets a
// general label instead.
int applProgressDisplay(const char* message, const char* title, const char* option, const char* progressText, int bars) {
    const char* const detail = std::strcmp(progressText, message) == 0 ? "" : progressText;  // nobody reads it twice
    return isDone(dad_displayprogressdialog(*message ? message : "albl_This_takes_a_while", "main_frame", title, option, detail, bars));
}

int applProgressDelete() { return isDone(dad_deleteprogressdialog()); }

int applProgressSetText(int line, const char* text) {
    dad_setprogresstext(line, text);
    return 1;
}

int applProgressSetPosition(int bar, int percent) { return isDone(dad_setprogresspos(bar, percent)); }
int applProgressGetStatus() { return dad_getprogressdialogstatus() != 0; }

}  // namespace

int applInitCancelLibrary() {
    cncl_initialize_cancel_library("Vorsk Girdex");
    cnclRegisterTranslationCB([](const std::string& key) { return std::string(kit_das_getstring(key.c_str())); });
    cnclRegisterProgressDialogCallbacks(applProgressDisplay, applProgressDelete, applProgressSetText, applProgressSetPosition,
                                        applProgressGetStatus);
    // QZBIN has to be known by now: vgDoLogin calls this after the settings are loaded.
    const std::string programs = optOptions_c::Get().GetString("QZBIN");
    cnclSetProcessCreationData(applJoinPath(programs, "qz_cancel.exe"), applJoinPath(programs, "qz_cancel.aid"),
                               "PID=" + std::to_string(getpid()));
    return 1;
}
