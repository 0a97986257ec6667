#include "dialogs/status_bar.h"

#include <string>

#include "commands/kit/fenestra_interface.h"
#include "dialogs/message_log.h"

int diaPrintStatusMessage(const char* prompt, const char* info) {
    static std::string parts[2];
    for (const auto& [part, text] : {std::pair(&parts[0], prompt), std::pair(&parts[1], info)}) {
        if (!text) continue;
        *part = text;
        if (!part->empty()) diaMessageLogPrintf(5, "%s%s", text, part->ends_with('\n') ? "" : "\n");
    }
    const std::string shown = parts[0] + (parts[0].empty() || parts[1].empty() ? "" : " -- ") + parts[1];
    return kit_daf_setstatusbartext("main_frame", "status_text_1", shown.c_str());
}
