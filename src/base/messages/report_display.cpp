/*
 * Shows files, lines and lists of objects in list dialogs, and hands pages and PDFs to other
 * programs. A list is always built in two steps: OpenList deletes the dialog, forgets the objects
 * of its lines and shows it anew, then ShowInList breaks the lines and fills it. The objects that
 * belong to lines are kept by dialog name and line number for qzObjectsOfListLine. Separately from
 * this, lines named by warnings are collected in a list that its receiver owns.
 */
#include "base/messages/report_display.h"

#include <functional>
#include <map>
#include <numeric>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/misc.h"
#include "fundora/process.h"
#include "os/text.h"

namespace {

constexpr size_t longestItem = 255;

std::map<std::string, std::vector<Ids_t>, std::less<>>& objectsOfLines() {  // by their dialog
    static std::map<std::string, std::vector<Ids_t>, std::less<>> all;
    return all;
}

// Weak, so that the collecting ends by itself when the last holder lets go of the list.
std::weak_ptr<std::vector<qzListLine_s>> named;

bool ShowInList(const std::vector<std::string>& all, bool selectLast) {
    std::vector<std::string> lines;
    // The loop runs at least once for each line, so an empty one still gives an item.
    for (std::string_view line : all) do {
            std::string item = tools::CutUtf8(line, longestItem);
            // Only a line that was cut is broken at a blank, which stays at the end of the upper
            // item. With 300 bytes and the last blank of the cut part at index 250, the items have
            // 251 and 49 bytes. Without a blank the hard cut stands.
            if (const size_t blank = item.rfind(' '); item.size() < line.size() && blank != item.npos) item.resize(blank + 1);
            lines.push_back(std::move(item));
            // At least one byte goes each time, even if the item came out empty; otherwise the
            // loop would not end.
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

// What one deed has to tell stands in one list, the last report first.
std::vector<std::string> linesOfDeed(const std::string& path) {
    static std::vector<std::pair<std::string, std::vector<std::string>>> reports;  // by their files
    static int deed = 0;
    // Reports of an earlier deed, or of a list that has been closed, are dropped. Once OpenList
    // has shown the dialog again, the closing could no longer be noticed here.
    if (std::exchange(deed, diaDeedCount()) != diaDeedCount() || !diaIsDialogDisplayed("qz_report")) reports.clear();
    // A file that is reported again replaces its older report and moves to the front.
    std::erase_if(reports, [&path](const auto& report) { return report.first == path; });
    reports.emplace(reports.begin(), path, tool_read_lines(path.c_str()));
    std::vector<std::string> all;
    for (const auto& [file, lines] : reports) {
        if (!all.empty()) all.emplace_back();
        all.insert(all.end(), lines.begin(), lines.end());
    }
    return all;
}

bool OpenList(const char* dialog, const char* description) {
    diaDeleteKitDialog(dialog);
    // Otherwise the new lines would be answered with the objects of the old ones.
    objectsOfLines().erase(dialog);
    diaSetMinMaxButtons(1);
    const bool isShown = diaShowKitDialog(dialog, description, nullptr);
    diaSetMinMaxButtons(0);
    return isShown;
}

}  // namespace

bool qzShowFileInListDialog(const char* dialog, const char* path, bool selectLast) {
    // Only the bare file name matches; with a folder in front of it the file gets the common list.
    // The path must not be null.
    return OpenList(dialog, std::string_view(path) == "numberingresults.txt" ? "qz_numberingresults" : "qz_list") &&
           ShowInList(tool_read_lines(path), selectLast);
}

bool qzShowLinesInListDialog(const std::vector<std::string>& lines) { return OpenList("qz_report", "qz_list") && ShowInList(lines, false); }

bool qzShowObjectsInListDialog(const char* dialog, const char* titleLabel, const std::vector<qzListLine_s>& lines) {
    const diaCurrentDialogScope_c scope;
    if (lines.empty()) return diaDeleteKitDialog(dialog);
    std::vector<std::string> texts;
    std::vector<Ids_t> objects;
    for (const qzListLine_s& line : lines) {
        // Cut here so that ShowInList has nothing to break: one line stays one item, and item i
        // belongs to objects[i].
        texts.push_back(tools::CutUtf8(line.text, longestItem));
        objects.push_back(line.objects);
    }
    if (!OpenList(dialog, "qz_list") || !ShowInList(texts, false)) return false;
    // Only after OpenList, which erases the entry of this dialog.
    objectsOfLines()[dialog] = std::move(objects);
    return diaSetFrameTitle(dialog, diaGetLabelText(titleLabel));
}

Ids_t qzObjectsOfListLine(const char* dialog, int line) {
    const auto known = objectsOfLines().find(std::string_view(dialog));
    // An unknown dialog and a line outside its list both give empty ids.
    return known == objectsOfLines().end() || line < 0 || line >= std::ssize(known->second) ? Ids_t() : known->second[size_t(line)];
}

std::shared_ptr<const std::vector<qzListLine_s>> qzCollectNamedObjects() {
    const auto lines = std::make_shared<std::vector<qzListLine_s>>();
    // From now on only this collection grows; an earlier one that is still held gets nothing more.
    named = lines;
    return lines;
}

void qzNameObjects(const std::vector<qzListLine_s>& lines) {
    if (const auto all = named.lock()) all->insert(all->end(), lines.begin(), lines.end());
}

std::string qzHeadingOfNamed(const char* message) {
    // "Not moved: %s." becomes "Not moved: ", and the next line makes "Not moved:" of it, so the
    // heading has one colon whether or not the text had one. Without "%s" the whole text is taken.
    const std::string text = msgGetText("info", message), before = text.substr(0, text.rfind("%s"));
    return before.substr(0, before.find_last_not_of(" :") + 1) + ':';
}

bool qzShowReportFileInListDialog(const char* path, bool selectLast) { return qzShowFileInListDialog("qz_report", path, selectLast); }

bool qzShowReportInListDialog(const char* path) {
    if (!path || !*path) return false;
    const diaCurrentDialogScope_c scope;
    const std::vector<std::string> lines = linesOfDeed(path);  // before the list is opened anew
    if (OpenList("qz_report", "qz_list")) ShowInList(lines, false);
    kit_daf_refreshframe("qz_report");
    return true;
}

bool qzNeedsViewer(const std::string& path) {
    const std::string extension = os::ToLower(tools::GetFileNameExtension(path));
    return extension == ".html" || extension == ".htm" || extension == ".pdf";
}

bool qzOpenReportFile(const char* path, int showMode) {
    const bool needsViewer = qzNeedsViewer(path);
    // If no program opens the file, a text file still goes to the list below, while for a page or
    // a PDF only the info is left.
    if ((showMode == 1 || needsViewer) && tools::OpenDocument(path)) return true;
    if (!needsViewer) return qzShowReportInListDialog(path);
    msgShowInfoText("info", "nothing_opens_this", path);
    return false;
}
