// What has changed since a copy of the model was made, say for the last issue.

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "base/tools/progress.h"
#include "corpa/model/conflicts.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "sharing/conflict_list.h"

namespace {

// Asks for the folder of a copy, compares the open model with it and shows the differences as a
// report. The text is written to logs/changes.log in the model's folder and displayed from there.
// Cancelling, an unreadable copy and a copy without differences each end in a message instead.
int acmdChangesSinceCopyCB() {
    char folder[1024] = "";
    const std::string start = tool_get_dir_from_filename(db_get_project_directory_name());
    const char* const title = diaGetLabelText("albl_Choose_copy_of_model");
    if (kit_dad_directorybrowser(title, start.c_str(), folder, sizeof folder) != 1 || !*folder) return 0;

    // No value means that the copy could not be read; a value that yields no text means that
    // nothing has changed.
    std::optional<std::vector<model::Conflict_s>> changes;
    bool isCancelled = false;
    {
        Progress_c progress({});
        changes = model::ChangesSince(folder, [&progress](size_t done, size_t count) { return progress.Reach(done, count); });
        isCancelled = Progress_c::IsCancelled();
    }
    // Tested before `changes`, so that a cancelled comparison is not reported as an unreadable
    // copy.
    if (isCancelled) {
        msgShowByMode("info", "operation_canceled", msgPrompt);
        return 0;
    }
    if (!changes) {
        msgShowMessageDialog("dialog_err", "copy_not_readable");
        return 0;
    }
    const std::string text = shrDescribeConflicts(*changes), list = applJoinPath(db_get_project_directory_name(), "logs/changes.log");
    if (text.empty())
        msgShowInfo("info", "nothing_changed_since_copy");
    else if (tools::SaveFile(list, text))
        qzShowReportInListDialog(list.c_str());
    return 0;
}

}  // namespace

DA_CALLBACK(acmdChangesSinceCopyCB);
