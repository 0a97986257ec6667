#include "exchange/api/outcome.h"

#include "base/messages/message_status.h"
#include "fundora/log.h"

int qz_joint_message(int number, int mode) { return msgShowByMode("joint", "joint_msg_" + std::to_string(number), mode); }

bool qzFail(qzFailure_e failure) {
    qz_joint_message(failure, msgPromptAndBell);
    return false;
}

bool qzFailToRead(const std::string& path, const std::string& why) {
    logPrintf(1, "Error: %s: %s\n", path.c_str(), why.c_str());
    return qzFail(qzUnreadable);
}

bool qzFailWithoutSelection() {
    msgShowByMode("info", "select_parts_to_export", msgPromptAndBell);
    return false;
}

bool qzFinishExport(bool isWhole) {
    constexpr int exported = 556;
    if (!isWhole) return qzFail(qzPartsMissing);
    qz_joint_message(exported, msgInfo);
    return true;
}

bool qzFinishImport(bool isWhole) { return isWhole || qzFail(qzPartsMissing); }
