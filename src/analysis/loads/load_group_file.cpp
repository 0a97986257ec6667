/*
 * Writes chosen load groups to a text file, reads such files back into the model, and gives a new
 * model its first groups. The two callbacks open a file selection, which hands the path to
 * exportTo or importFrom; these report failures to the user. Import parses the lines into records,
 * makes their names unique and inserts them through loadmInsertGroup. Committing and refreshing
 * the dialogs is left to the callers of the import.
 */
#include "analysis/loads/load_group_file.h"

#include <charconv>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <vector>

#include "analysis/dialogs/load_dialogs.h"
#include "analysis/loads/current_load_group.h"
#include "analysis/loads/load_groups.h"
#include "analysis/loads/load_groups_dialog.h"
#include "analysis/loads/load_types.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/replace_question.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/controls/table_control.h"
#include "fundora/directory.h"
#include "fundora/file.h"

namespace {

// The key that begins a group: the export writes it first, and readGroups starts a new record
// wherever it meets it.
constexpr const char *firstKey = "pOutFile", *exportTitle = "albl_Export_load_groups";

std::string withEnding(std::string path) { return path.ends_with(".lgr") ? path : path + ".lgr"; }

// Reads decimal, hexadecimal after "0x" and octal after "o": "0x10" gives 16, "o17" gives 15. Text
// without a leading number, or with one too large for an int, gives 0, because from_chars then
// leaves the value alone.
int toInteger(std::string_view text) {
    int base = 10;
    if (text.starts_with("0x") || text.starts_with("0X")) {
        base = 16;
        text.remove_prefix(2);
    }
    if (text.starts_with('o') || text.starts_with('O')) {
        base = 8;
        text.remove_prefix(1);
    }
    int value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value, base);
    return value;
}

// Keys that are not named here are passed over, so the lines that the export writes only as
// fillers do no harm. NOT_SET leaves the member at its default.
void take(db_loadgroup_s& group, std::string_view key, std::string_view value) {
    // With its terminator, a name of this length just fits the 128 bytes of a row in the dialog's
    // table.
    constexpr size_t longestName = 127;
    if (value == "NOT_SET") return;
    if (key == "pGroupNameInputField") group.name = std::string(value.substr(0, longestName));
    if (key == "Compatible") group.compatible = toInteger(value);
    if (key == "InCompatible") group.incompatible = toInteger(value);
    if (key == "Color") group.colour = toInteger(value);
    if (key == "LoadType") group.kind = toInteger(value);
    if (key == "LoadDir") group.direction = toInteger(value);
}

std::vector<db_loadgroup_s> readGroups(const std::string& path) {
    std::vector<db_loadgroup_s> groups;
    for (const std::string& line : tool_read_lines(path)) {
        const size_t tab = line.find('\t');
        // A line without a tab is no pair of key and value.
        if (tab == line.npos) continue;
        const std::string_view key = std::string_view(line).substr(0, tab);
        // A file that does not begin with the first key still gets a record for its first pair, so
        // groups.back() always exists below.
        if (key == firstKey || groups.empty()) groups.emplace_back();
        take(groups.back(), key, std::string_view(line).substr(tab + 1));
    }
    std::erase_if(groups, [](const db_loadgroup_s& group) { return group.name.empty() && !group.kind; });  // of another kind of file
    return groups;
}

// An empty name is written as NOT_SET, which take() skips, so it comes back empty.
std::string text(const std::string& value) { return value.empty() ? "NOT_SET" : value; }

int exportTo(const char* chosen) {
    // The ending is added before the question, so that the user is asked about the very file that
    // gets written.
    const std::string path = withEnding(chosen);
    if (!diaMayReplaceFile(path, diaGetLabelText(exportTitle))) return 0;
    std::vector<int> rows, positions;
    const diaCurrentDialogScope_c scope{loadGroupsDialog};
    if (scope && diaTableGetSelection(loadGroupsTable, rows, positions) && !diaLoadMExportLoadGroups(path, rows))
        msgShowMessage1Dialog("dialog_err", "load_groups_not_exported", path, msgWarning);
    return 0;
}

int importFrom(const char* path) {
    if (!diaLoadMImportLoadGroups(path)) {
        msgShowMessage1Dialog("dialog_err", "load_groups_not_imported", path, msgWarning);
        return 0;
    }
    // The import only inserts; the commit and the refresh of table, lists and toolbars happen
    // here, once for the whole file.
    models().CommitChanges();
    diaLoadMRefreshLoadGroupTable();
    diaRefreshAllLoadGroupLists();
    diaLoadMRebuildLoadGroupToolbars();
    return 0;
}

int choose(const char* title, int (*chosen)(const char*)) {
    diaFileSelection selection;
    selection.SetTitleKey(title);
    selection.SetFolder(sysSystemDirectories_c::GetModelDirectory());
    selection.filter = "*.lgr|*.lgr||";
    selection.extension = "lgr";
    selection.Show(chosen);
    return 0;
}

int diaExportLoadGroupAttrCB() { return choose(exportTitle, exportTo); }
int diaImportLoadGroupAttrCB() { return choose("albl_Import_load_groups", importFrom); }

}  // namespace

DA_CALLBACK(diaExportLoadGroupAttrCB);
DA_CALLBACK(diaImportLoadGroupAttrCB);

bool diaLoadMExportLoadGroups(std::string path, std::span<const int> groups) {
    // Adding the ending again changes nothing for a path that has it, so other callers may pass
    // one without.
    path = withEnding(path);
    std::ostringstream file;
    for (const int id : groups) {
        const std::optional<db_loadgroup_s> group = loadmReadGroup(id);
        // An identifier without a group is left out; the export goes on with the others.
        if (!group) continue;
        for (const char* key : {firstKey, "pInFile", "pCurrentGroup", "pGroupName", "pGroupType"}) file << key << "\tNOT_SET\n";
        file << "pGroupNameInputField\t" << text(group->name) << "\nloadTypeCombo\t0\nloadDirCombo\t0\nCompatible\t" << group->compatible
             << "\nInCompatible\t" << group->incompatible << "\nColor\t" << group->colour << "\npGroupDir\tNOT_SET\nGroupID\t0\nLoadType\t"
             << group->kind << "\nLoadDir\t" << group->direction << '\n';
    }
    return tools::SaveFile(path, file.str());
}

// A name that is taken gets a number. With "Wind" in the model and twice in the file, the first
// becomes "Wind (2)" and the second "Wind (3)".
bool diaLoadMImportLoadGroups(const std::string& path) {
    std::set<std::string> taken;
    for (const loadmGroup_s& group : loadmListGroups()) taken.insert(group.name);
    std::map<std::string, int> count;  // of those that bear this name in the file or the model
    bool isAnyNew = false;
    for (db_loadgroup_s& group : readGroups(path)) {
        // The name as it stood in the file is kept, since each attempt is built from it and not
        // from the attempt before.
        const std::string name = group.name;
        int& number = count.try_emplace(name, 1).first->second;
        while (!taken.insert(group.name).second) group.name = name + " (" + std::to_string(++number) + ')';
        // The insertion is on the right of |=, so it runs for every group, even after one has
        // succeeded.
        isAnyNew |= loadmInsertGroup(std::move(group)) != 0;
    }
    return isAnyNew;
}

bool diaLoadMLoadDefaultLoadGroups() {
    // Must come first: loadmInsertGroup makes a group the current one only while there is none.
    diaLoadMClearCurrentLoadGroup();
    const std::string path = tools::LocateFile(optOptions_c::Get().GetString("QZ_SYSTEM"), "DefaultLoadGroups.lgr");
    if (path.empty() || !diaLoadMImportLoadGroups(path)) {
        db_loadgroup_s group;
        group.name = diaGetLabelText("albl_loadMDefaultLoadGroup");
        const int type = loadmDefaultLoadType();
        // The default type is 0 when the model's code is not in the table of codes; 1002 stands in
        // then.
        group.kind = type ? type : 1002;
        // 3 is the direction "z".
        group.direction = 3;
        group.colour = 5;
        loadmInsertGroup(std::move(group));
    }
    models().CommitChanges();
    return diaGetCurrentLoadGroup() != 0;
}
