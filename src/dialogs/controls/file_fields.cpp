/*
 * Browses for a file and puts the choice into a field of the current dialog. A browse splits its
 * specification, keeps the field's name in fileField and shows the box; the default callback then
 * checks the path's length, stores it and ticks the check box. The default start folder and the
 * check box's name come from fileField too, so they belong to the latest browse.
 */
#include "dialogs/controls/file_fields.h"

#include <cctype>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/questions/questions.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "os/text.h"

namespace {

constexpr size_t longestPath = 255, longestInAttributeFiles = 80;
std::string fileField = "file_name";
bool isTaken = false;  // the file that was chosen last

// Gives five items whatever the text holds: "a, b" becomes "a", "b" and three empty ones, and what
// follows a fifth comma is dropped.
std::vector<std::string> itemsOf(std::string_view specification) {
    std::vector<std::string> items(5);
    for (std::string& item : items) {
        const size_t end = std::min(specification.find(','), specification.size());
        item = tools::Trimmed(specification.substr(0, end));
        specification.remove_prefix(std::min(end + 1, specification.size()));
    }
    return items;
}

std::string comparable(const std::string& folder) {
    std::string text = os::ToLower(NormalizePathSeparators(folder));
    if (text.ends_with('/')) text.pop_back();
    return text;
}

bool isInMacroDialog() {
    const char* dialog = kit_dad_getcurrentdialog();
    return dialog && std::string_view(dialog).starts_with("macro");
}

int dia_browse_file_cb(const char*, const char* button, const char* specification) { return diaBrowseFile(button, specification); }

}  // namespace

int diaBrowseFile(const char* button, const char* specification, const char* startFolder, int (*selected)(const char*)) {
    const std::vector<std::string> items = itemsOf(specification ? specification : "");
    fileField = items[0].empty() ? "file_name" : items[0];
    const std::string title = msgGetTextOrDefault(items[1], items[2], items[2]);
    std::string filter =
        items[3] == "by_button_name" ? diaFileTypeFilterOfButton(button) : msgGetTextOrDefault(items[3], items[4], items[4]);
    diaCompleteFilter(true, filter);
    // fileField must be set by now, as the default folder comes from that field's value.
    const std::string folder = startFolder ? startFolder : diaFolderOfFileField();

    diaFileSelection box;
    // An empty title yields the terminating null here and so ends as "Browse". Unsigned, because
    // isupper is undefined for negative values.
    const unsigned char first = title[0];
    box.title = std::isupper(first) || first > 127 ? title : "Browse";  // beyond ASCII it is a translation, and no id
    box.folder = folder.empty() ? "." : folder;
    box.filter = filter;
    box.Show(selected ? selected : diaFileSelectedCB);
    return 0;
}

// The specification is just the button's name up to the first "_btn": "plan_btn" browses for
// "plan". The flag field is set only if this browse stored a path, which is why isTaken is cleared
// first.
bool diaBrowseForField(const char* dialog, const char* button, const char* flagField) {
    const std::string name = button ? button : "";
    const size_t end = name.find("_btn");
    if (end == name.npos) return false;
    const diaCurrentDialogScope_c scope(dialog);
    isTaken = false;
    diaBrowseFile(button, name.substr(0, end).c_str());
    if (flagField && isTaken) diaFieldSetInt(flagField, 1);
    return true;
}

int diaFileSelectedCB(const char* path) {
    if (!path) return 0;
    const std::string text = fileField.find("conv") != fileField.npos ? diaMakePathRelative(path) : path;
    // The full path must fit 255 bytes even where a shorter text is stored. The text may have 80,
    // so a long path into the model's folder can still pass as ".\x" in a field with "conv" in its
    // name. Dialogs named "macro…" skip this second limit.
    if (std::string_view(path).size() > longestPath || (text.size() > longestInAttributeFiles && !isInMacroDialog())) {
        diaAskQuestionRemembered(diaGetLabelText("albl_Warning"), nullptr, nullptr, diaGetLabelText("albl_FailsFileNamePathTooLong"),
                                 {diaGetLabelText("albl_Close")}, nullptr);
        return 0;
    }
    diaFieldSetString(fileField, text);
    diaFieldSetInt(diaFileFieldEnableName(), 1);
    isTaken = true;
    return 0;
}

// "C:\data\a.txt" gives "C:\data", an existing folder comes back whole, and a bare "a.txt" gives
// an empty text, for which diaBrowseFile takes ".".
std::string diaFolderOfFileField() {
    std::string value;
    if (!diaFieldGetString(fileField, value) || value.empty() || tool_exist_directory(value)) return value;
    const size_t end = value.find_last_of("\\/");
    return value.substr(0, end == value.npos ? 0 : end);
}

std::string diaFileFieldEnableName() { return fileField + "_enable"; }

std::string diaFileTypeFilterOfButton(const char* button) {
    int type = 0;
    if (button && button == std::string_view("fo_browse")) diaFieldGetValue("file_type", &type);
    if (type == 2) return diaGetLabelText("albl_Text_files") + std::string(" (*.txt)|*.txt");
    if (type == 3) return diaGetLabelText("albl_Autocad_files") + std::string(" (*.dwg;*.dxf)|*.dwg;*.dxf");
    return "(*.*)|*.*";
}

void diaCompleteFilter(bool addAllFiles, std::string& filter) {
    for (size_t at; (at = filter.find("||")) != filter.npos;) filter.erase(at, 1);
    if (filter.starts_with('|')) filter.erase(0, 1);
    // Cuts at the all-files entry, which is added anew below. The form with brackets comes first
    // so that its bracket goes too. "Text|*.txt|All (*.*)|*.*" becomes "Text|*.txt|All ", gets a
    // bar, and NormaliseFileFilter then drops the odd "All |".
    for (const char* everything : {"(*.*)", "*.*", "*|"})
        if (const size_t at = filter.find(everything); at != filter.npos) {
            filter.resize(at);
            break;
        }
    if (!filter.empty() && !filter.ends_with('|')) filter += '|';
    NormaliseFileFilter(filter);
    if (const std::string all = diaGetLabelText("albl_All_files"); addAllFiles)
        filter += (filter.find(all) == filter.npos ? all : "") + ' ';
    filter += "(*.*)|*.*||";
}

bool diaCheckFileFieldExists(const char* dialog, const char* field) {
    if (!dialog || !field) return false;
    std::string file;
    if (diaFieldGetString(field, file) && tool_exist_file(file)) return true;
    logPrintf(1, "File does not exist: %s\n", file.c_str());
    msgShowPromptText("info", "file_does_not_exist", file);
    return false;
}

std::string diaMakePathRelative(const std::string& path) {
    const size_t end = path.find_last_of("\\/");
    // Without a separator end + 1 wraps to 0, so name is the whole path and folder stays empty.
    const std::string folder = end == path.npos ? "" : comparable(path.substr(0, end)), name = path.substr(end + 1);
    if (folder.empty()) return path;
    if (folder == comparable(sysSystemDirectories_c::GetModelDirectory())) return ".\\" + name;
    // Files in a subfolder don't match and keep their full path. Nor can an option with an empty
    // text match, because folder isn't empty here.
    for (const std::string option : {"QZ_PROJECT", "QZ_FIRM", "QZ_PROFDB"})
        if (folder == comparable(optOptions_c::Get().GetString(option))) return '%' + option + "%\\" + name;
    return path;
}

DA_CALLBACK(dia_browse_file_cb);
