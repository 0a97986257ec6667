/*
 * Turns results into messages for the user, some with a line in the session log, and into the
 * answer of the whole run. The functions for failures return false, so that a caller can tell the
 * user and end in one statement. A writer's two flags become one outcome in qzOutcomeOf, which
 * qzFinishExport then shows and reduces to true or false.
 */
#include "exchange/api/outcome.h"

#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/text.h"

int qz_joint_message(int number, int mode) { return msgShowByMode("joint", "joint_msg_" + std::to_string(number), mode); }

bool qzFail(qzFailure_e failure) {
    qz_joint_message(failure, msgPromptAndBell);
    return false;
}

bool qzFailToRead(const std::string& path, const std::string& why) {
    logPrintf(1, "Error: %s: %s\n", path.c_str(), why.c_str());
    constexpr size_t longest = 120;  // of a line from the file
    std::string reason = tools::CutUtf8(why, longest);
    if (reason.ends_with('.')) reason.pop_back();  // the sentence has its own
    // Without a slash find_last_of gives npos, and npos + 1 wraps to 0, so the whole name stays.
    // After a slash at the end nothing is left, and the colon goes, too.
    const std::string file = path.substr(path.find_last_of("/\\") + 1);
    msgShowTextByMode("info", "nothing_imported", (file.empty() ? "" : file + ": ") + reason, msgPromptAndBell);
    return false;
}

bool qzFailToWrite(const std::string& path) {
    msgShowTextByMode("info", "nothing_exported", path, msgPromptAndBell);
    return false;
}

bool qzFailWithoutSelection() {
    msgShowByMode("info", "select_parts_to_export", msgPromptAndBell);
    return false;
}

void qzWarnOf(const std::string& what, const std::vector<int>& ids) {
    std::string listed;
    for (const int id : ids) listed += " " + std::to_string(id);
    if (!ids.empty()) logPrintf(1, "Warning: %s:%s\n", what.c_str(), listed.c_str());
}

// Missing parts outweigh simpler ones: with both, the answer is qzExportedInPart.
int qzOutcomeOf(bool isWhole, bool areSimpler) { return !isWhole ? qzExportedInPart : areSimpler ? qzExportedSimpler : qzExported; }

// Shows nothing for qzNothingExported, as the user has already read why. A simpler export also
// answers false.
bool qzFinishExport(int outcome, const std::string& leftOut) {
    if (outcome != qzNothingExported && !leftOut.empty()) logPrintf(1, "%s\n", std::string(tools::Trimmed(leftOut)).c_str());
    if (outcome == qzExported) msgShowTextByMode("joint", "joint_msg_556", leftOut, msgInfo);
    if (outcome == qzExportedSimpler) msgShowTextByMode("info", "exported_in_a_simpler_form", leftOut, msgPromptAndBell);
    if (outcome == qzExportedInPart) msgShowTextByMode("joint", "joint_msg_528", leftOut, msgPromptAndBell);
    return outcome == qzExported;
}

bool qzFinishImport(bool isWhole) { return isWhole || qzFail(qzPartsMissing); }
void qzWarnWithoutEnd() { msgShowMessageDialog("dialog_err", "file_without_end"); }
