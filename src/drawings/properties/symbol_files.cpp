// The list of symbol libraries, from which a symbol and an element of a mark take theirs, and the list of templates for marks.

#include "drawings/properties/symbol_files.h"

#include <algorithm>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "components/rpc/launch.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/properties/marks/mark_content_lists.h"
#include "drawings/properties/record_layouts.h"
#include "fundora/directory.h"
#include "plana/drawings.h"

namespace {

// Both dialogs name their table alike, so the same functions serve either one, as long as the
// right dialog is current.
constexpr char chooser[] = "gr_symbol_file", templates[] = "gr_mark_template", table[] = "tableFiles", field[] = "symbol_io";
// Set when the chooser is asked for and read when a row is chosen. There is one such name, so a
// second request replaces the first.
std::string asking;  // the dialog that gets the choice

struct gr_symbol_file_row_t {  // a row of the kit
    char name[256];
};

std::vector<std::string> symbolFiles() {
    std::vector<std::string> files;
    drawings::Drawings_i::Get()->GetSymbolFiles(files);
    return files;
}

std::vector<std::string> templateFiles() {
    std::vector<std::string> files;
    for (const drNamedFile_s& file : drawings::Drawings_i::Get()->GetMarkTemplates()) files.push_back(file.name);
    return files;
}

// Works on the table of the current dialog. Paths are cut to their stems, so "a/bolts.sym" and
// "b/bolts.sym" give the one row "bolts", and whoever needs the file must look it up again by that
// name.
void fill(const std::vector<std::string>& files, const std::string& current) {  // with their names alone
    std::vector<std::string> names;
    for (const std::string& file : files)
        if (const std::string name = std::filesystem::path(file).stem().string(); !std::ranges::count(names, name)) names.push_back(name);
    diaTableDeleteAllRows(table);
    // Positions count from 1, which leaves 0 to say that no name equals current; then no row gets
    // selected here.
    int position = 0, selected = 0;
    for (const std::string& name : names) {
        gr_symbol_file_row_t row{};
        grSetText(row.name, name);
        diaTableInsertRowAt(table, 0, &row);
        ++position;
        if (name == current) selected = position;
    }
    if (selected) diaTableSelectRow(table, 0, selected, 0, true);
}

// The row counts only if the table reports a selected one, so an empty string means none.
std::string selectedName() {
    gr_symbol_file_row_t row{};
    int key = FNK_ALL, position = 1;
    return diaTableGetSelectedRows(table, &key, &position, &row) ? row.name : "";
}

int gratDisplaySymbolFileDialogCB(const char* dialog) {
    char value[256] = "";
    {
        // This scope ends before the chooser opens, as the value has to be read while the asking
        // dialog is the current one.
        const diaCurrentDialogScope_c scope{dialog};
        if (!scope) return 0;
        diaGetFieldValue(field, value);
    }
    asking = dialog;
    if (!diaShowKitDialog(chooser, chooser, nullptr)) return 0;
    const diaCurrentDialogScope_c scope{chooser};
    const std::string_view reference = value;
    // The reference may go on after the file's name: "bolts@12" selects "bolts". Without an "@"
    // find gives npos and substr keeps the whole text.
    fill(symbolFiles(), std::string(reference.substr(0, reference.find('@'))));
    return 0;
}

int gratRefreshFileTableCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    // The selected name is read before fill empties the table, so the selection outlives the
    // refresh if its file is still listed.
    fill(dialog == std::string_view(templates) ? templateFiles() : symbolFiles(), selectedName());
    return 0;
}

// In the symbol chooser the bare name replaces the text of the asking dialog's field, along with
// what stood after an "@". With no row selected the field stays as it was, but the chooser closes
// all the same.
int gratFileTableDoubleClickCB(const char* dialog) {
    if (dialog == std::string_view(templates)) return gr_mark_finish_prompt(dialog);
    std::string name;
    {
        const diaCurrentDialogScope_c scope{dialog};
        name = selectedName();
    }
    if (const diaCurrentDialogScope_c scope{asking.c_str()}; scope && !name.empty()) {
        diaSetFieldValue(field, name.c_str());
        diaEnableOnCB(asking.c_str(), field, "text_enable");
    }
    diaDeleteKitDialog(dialog);
    return 0;
}

// The editors are programs of their own. "NEW" starts them with nothing, else they get the selected file.

std::string selectedIn(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    const std::string name = scope ? selectedName() : "";
    if (name.empty()) msgShowInfo("info", "select_a_file_first");
    return name;
}

// A null command counts as not new, so the selected file is opened.
bool isNew(const char* command) { return command && command == std::string_view("NEW"); }

int gratStartSymbolEditorCB(const char* dialog, const char*, const char* command) {
    if (isNew(command)) {
        LaunchSymbolEditor(nullptr);
        return 0;
    }
    const std::string name = selectedIn(dialog);
    if (name.empty()) return 0;
    // Rows carry no extension, so "bolts" is looked up as "bolts.sym" along the symbol path. If it
    // isn't found, the editor isn't started.
    const std::string path = tools::LocateFile(optOptions_c::Get().GetString("GRK_SYMBOLPATH"), name + ".sym");
    if (!path.empty()) LaunchSymbolEditor(path.c_str());
    return 0;
}

int gratStartTemplateEditorCB(const char* dialog, const char*, const char* command) {
    if (isNew(command)) {
        const std::string folder =
            tool_create_full_filename(db_get_project_directory_name(), optOptions_c::Get().GetString("QZ_TEMPLATE_MARK_SUB_DIRECTORY"));
        tool_mkdir(folder);
        LaunchTemplateEditor(nullptr, folder.c_str());
        return 0;
    }
    const std::string name = selectedIn(dialog);
    // The first template with this stem is taken, the same one whose name fill kept if several
    // share it.
    for (const drNamedFile_s& file : drawings::Drawings_i::Get()->GetMarkTemplates())
        if (std::filesystem::path(file.name).stem() == name) {
            LaunchTemplateEditor(file.path.c_str(), nullptr);
            return 0;
        }
    return 0;
}

constexpr da_field_t fields[] = {DA_FIELD(gr_symbol_file_row_t, "file_name", name), {}};

}  // namespace

void gr_mark_template_fill(const std::string& current) { fill(templateFiles(), current); }
std::string gr_mark_template_selected() { return selectedName(); }

DA_RECORD(gr_symbol_file_row_t);
DA_DIALOG(gr_symbol_file, fields);
DA_DIALOG(gr_mark_template, fields);
DA_CALLBACK(gratDisplaySymbolFileDialogCB);
DA_CALLBACK(gratRefreshFileTableCB);
DA_CALLBACK(gratFileTableDoubleClickCB);
DA_CALLBACK_AS(gratSymbolFilePromptOkCB, gratFileTableDoubleClickCB);
DA_CALLBACK(gratStartSymbolEditorCB);
DA_CALLBACK(gratStartTemplateEditorCB);
