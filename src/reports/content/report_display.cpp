/*
 * Shows the lines of a text file as items of a list in the dialog "qz_report". An old dialog of
 * that name is removed first, then the new one is opened and filled from the file; the entry point
 * for reports adds a check of the path and a refresh.
 */
#include "reports/content/report_display.h"

#include <numeric>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "fundora/file.h"

namespace {

bool ShowFileInList(const char* path, bool selectLast) {
    const std::vector<std::string> lines = tool_read_lines(path);
    const int count = static_cast<int>(lines.size());
    std::vector<const char*> texts;
    for (const std::string& line : lines) texts.push_back(line.c_str());
    std::vector<int> keys(lines.size());
    // The keys are line indexes from 0, whereas the position selected below counts from 1: five
    // lines have the keys 0 to 4, and the last is at position 5.
    std::iota(keys.begin(), keys.end(), 0);
    if (lines.empty() || kit_dad_listsetitems("list_list", texts.data(), keys.data(), count) != FNK_ERROR_OK) return false;
    if (selectLast) kit_dad_listselectpos("list_list", count, 1);
    return true;
}

}  // namespace

bool qzShowReportFileInListDialog(const char* path, bool selectLast) {
    diaDeleteKitDialog("qz_report");
    // Switched on for the creation of this dialog and off right after it, so that later dialogs
    // don't inherit the setting.
    diaSetMinMaxButtons(1);
    const bool isShown =
        diaShowKitDialog("qz_report", std::string_view(path) == "numberingresults.txt" ? "qz_numberingresults" : "qz_list", nullptr);
    diaSetMinMaxButtons(0);
    return isShown && ShowFileInList(path, selectLast);
}

bool qzShowReportInListDialog(const char* path) {
    if (!path || !*path) return false;
    const diaCurrentDialogScope_c scope;
    qzShowReportFileInListDialog(path, false);
    kit_daf_refreshframe("qz_report");
    return true;
}
