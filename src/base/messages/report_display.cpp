#include "base/messages/report_display.h"

#include <numeric>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/misc.h"
#include "fundora/process.h"
#include "os/text.h"

namespace {

bool ShowInList(const std::vector<std::string>& all, bool selectLast) {
    constexpr size_t longestItem = 255;
    std::vector<std::string> lines;
    for (std::string_view line : all) do {
            std::string item = tools::CutUtf8(line, longestItem);
            if (const size_t blank = item.rfind(' '); item.size() < line.size() && blank != item.npos) item.resize(blank + 1);
            lines.push_back(std::move(item));
            line.remove_prefix(std::min(std::max<size_t>(lines.back().size(), 1), line.size()));
        } while (!line.empty());
    const int count = static_cast<int>(lines.size());
    std::vector<const char*> texts;
    for (const std::string& line : lines) texts.push_back(line.c_str());
    std::vector<int> keys(lines.size());
    std::iota(keys.begin(), keys.end(), 0);
    if (lines.empty() || kit_dad_listsetitems("list_list", texts.data(), keys.data(), count) != FNK_ERROR_OK) return false;
    if (selectLast) kit_dad_listselectpos("list_list", count, 1);
    return true;
}

bool OpenList(const char* dialog, const char* description) {
    diaDeleteKitDialog(dialog);
    diaSetMinMaxButtons(1);
    const bool isShown = diaShowKitDialog(dialog, description, nullptr);
    diaSetMinMaxButtons(0);
    return isShown;
}

}  // namespace

bool qzShowFileInListDialog(const char* dialog, const char* path, bool selectLast) {
    return OpenList(dialog, std::string_view(path) == "numberingresults.txt" ? "qz_numberingresults" : "qz_list") &&
           ShowInList(tool_read_lines(path), selectLast);
}

bool qzShowLinesInListDialog(const std::vector<std::string>& lines) { return OpenList("qz_report", "qz_list") && ShowInList(lines, false); }

bool qzShowReportFileInListDialog(const char* path, bool selectLast) { return qzShowFileInListDialog("qz_report", path, selectLast); }

bool qzShowReportInListDialog(const char* path) {
    if (!path || !*path) return false;
    const diaCurrentDialogScope_c scope;
    qzShowReportFileInListDialog(path, false);
    kit_daf_refreshframe("qz_report");
    return true;
}

bool qzNeedsViewer(const std::string& path) {
    const std::string extension = os::ToLower(tools::GetFileNameExtension(path));
    return extension == ".html" || extension == ".htm" || extension == ".pdf";
}

bool qzOpenReportFile(const char* path, int showMode) {
    const bool needsViewer = qzNeedsViewer(path);
    if ((showMode == 1 || needsViewer) && tools::OpenDocument(path)) return true;
    if (!needsViewer) return qzShowReportInListDialog(path);
    msgShowInfoText("info", "nothing_opens_this", path);
    return false;
}
