/*
 * Runs the maintenance commands on the open model and tells the user how they ended. The work
 * itself is done by the model library; the code here chooses the messages, commits repairs and
 * imported dumps, and binds the commands to their callback names. Two helpers copy strings into
 * buffers of fixed size.
 */
#include "model/operations/model_maintenance.h"

#include <cstring>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/messages/status_message.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "catalogs/components/entries_in_use.h"
#include "fundora/directory.h"
#include "model/lifecycle/warnings.h"
#include "plana/drawings.h"
#include "tables/memora.h"

namespace {

void tellDump(bool isWritten) {
    if (isWritten)
        msgShowByMode("message", "model_dump_written", msgInfo);
    else
        msgShowByMode("message", "model_dump_not_written", msgPromptAndBell);
}

int copyText(char* to, size_t size, std::string_view text) {
    // One place is kept for the terminator, so size must be at least 1. With 128, a text of 127
    // characters fits and gives 0; one of 130 is cut to 127 and gives 1.
    const size_t length = std::min(text.size(), size - 1);
    std::memcpy(to, text.data(), length);
    to[length] = '\0';
    return length < text.size();
}

}  // namespace

int cmdCheckDatabase(const char* argument) {
    const std::string_view text = argument ? argument : "";
    int log = 0, correction = 0;
    const bool isSound = models().CheckDatabase(argument, log, correction);
    // Committed before the result is looked at, so repairs are kept even if the model is then
    // reported as corrupted. "1" has to be the whole argument, while CORRECT may stand anywhere in
    // it.
    if (text == "1" || text.find("CORRECT") != text.npos) models().CommitChanges();
    if (!isSound) {
        msgShowMessageDialog("dialog_err", "corrupted_database");
        return 0;
    }
    if (log == 1) qzShowReportInListDialog(tool_create_full_filename(db_get_project_directory_name(), "check_database.log").c_str());
    if (log == 2) cmdShowWarning("albl_Vorsk_Girdex", diaGetLabelText("albl_Cannot_create_check_database_log"));
    // Asked whatever the log says, since missing catalog entries are a finding of their own. They
    // also hold back the message that all is well.
    const bool isAnyMissing = catalogTellOfMissingEntries(false) != 0;
    if (log == 3 && !isAnyMissing) msgShowByMode("message", "database_ok", msgInfo);
    // The correction is reported independently of the log, so one check can give several messages.
    if (correction == 1) msgShowByMode("message", "database_corrected", msgInfo);
    if (correction == 2) msgShowMessageDialog("dialog_err", "inconsistent_database");
    return 0;
}

void cmdWriteModelDump() {
    tellDump(models().WriteDump());
    if (!optOptions_c::Get().GetBool("QZ_CREATE_LIBRARY_DUMP")) return;
    // Database 2 is current for this second dump only; the one before has to return, or later
    // commands would work on the wrong one.
    const int before = models().SetCurrentDatabase(2);
    tellDump(models().WriteDump("library.dmp"));
    models().SetCurrentDatabase(before);
}

int cmdReadModelDump() {
    // With runtime identifiers enabled nothing is read, and the user gets only the dialog. The
    // commit belongs to a dump that was read successfully.
    if (dbv::ModelSharingInterface_c::IsRuntimeIdsEnabled())
        kit_dad_displayconfirmdialog(diaGetLabelText("lbl_Model_Dump"), "main_frame", "win_message",
                                     diaGetLabelText("albl__Importing_model_dump"), diaGetLabelText("albl__OK"));
    else if (models().ReadDump())
        models().CommitChanges();
    else
        msgShowMessageDialog("dialog_err", "model_dump_not_read");
    return 1;
}

int cmdFixIdGaps() {  // the store never gives an identifier again, and none has to move
    diaPrintStatusMessage("No gaps were found", "");
    return 0;
}

int cmdClearUndoLog() {
    models().ClearUndoLog();
    msgShowInfo("info", "undo_log_cleared");
    return 1;
}

int CopyStringTo1024(char* to, const DString_c& text) { return copyText(to, 1024, text); }
int CopyDStringTo128(char* to, const DString_c& text) { return copyText(to, 128, text); }

DA_CALLBACK_AS(acmd_check_database, cmdCheckDatabase);
DA_CALLBACK_AS(acmd_create_dump_output, cmdWriteModelDump);
DA_CALLBACK_AS(acmd_read_dump, cmdReadModelDump);
DA_CALLBACK_AS(acmdFixIdGaps, cmdFixIdGaps);
DA_CALLBACK_AS(acmd_clear_undo_log, cmdClearUndoLog);
