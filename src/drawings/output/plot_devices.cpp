/*
 * Keeps the plot devices in one table in memory, reads it from the first folder that has a file,
 * and writes it back for the model or for all models. Questions and changes go through
 * loadedTable, which reads the file at the first use. Files of two older layouts are read into
 * tables of their own and converted at once, so the rest of the code sees the current layout. The
 * names of changed rows are collected, because saving for all models merges them into the shared
 * file as it is by then.
 */
#include "drawings/output/plot_devices.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <optional>
#include <set>

#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "tables/lexo.h"

namespace {

// These numbers are also the first four bytes of the file: writeTable writes the current one, and
// readTable picks the table to fill by them.
constexpr int currentLayout = 216, layoutWithoutOffsets = 215, layoutOfEightPens = 204;
constexpr const char *fileName = "plotdev.bin", *byName = "command";
// The code of the paper takes bytes 0 to 7 and byte 8 stays 0, so these two are the last of the
// eleven.
constexpr int colourSign = 9, colourDigit = 10;  // in plottype

// Says that reading was tried, not that it worked: without a file the table stays empty and the
// folders are not searched again at each question.
bool hasLoadRun = false;            // for the open model
std::set<std::string> editedNames;  // since the table was loaded or saved for all models

// Order and sizes have to follow PlotDeviceEntry, because rows are fetched and inserted through
// pointers to that struct. The older layouts lack fields at its end, so their rows fill its
// beginning.
TableDefinition_s definition(const char* name, int pens, bool withOffsets) {
    constexpr int text = 3, integer = 0, bytes = 7;  // the colours stand behind the end of the paper's text
    TableDefinition_s table{name, {}, {{byName, {"command_string"}}}};
    table.fields = {{"command_string", text, 61}, {"device", text, 61},   {"plottype", bytes, 11}, {"orientation", integer, 4},
                    {"size_h", integer, 4},       {"size_b", integer, 4}, {"extension", text, 11}};
    for (int pen = 1; pen <= pens; ++pen) table.fields.push_back({"pen" + std::to_string(pen), integer, 4});
    if (withOffsets) table.fields.insert(table.fields.end(), {{"xoffset", integer, 4}, {"yoffset", integer, 4}});
    return table;
}

// All rows, in the layout that the table has.
template <class Use>
void eachRow(int layout, Use use) {
    Cursor_t* cursor = dbf_opencursor_all(dbd_gettable(layout));
    // The row is zeroed before each fetch, so fields that an older layout lacks are 0 and not left
    // from the row before.
    for (PlotDeviceEntry row{}; dbf_fetch(cursor, &row) == tabra::Ok; row = {}) use(row);
    dbf_closecursor(cursor);
}

void convertOlder(int layout) {
    const int x = optOptions_c::Get().GetInt("QZ_PLOT_ORIGIN_MOVE_X"), y = optOptions_c::Get().GetInt("QZ_PLOT_ORIGIN_MOVE_Y");
    eachRow(layout, [&](PlotDeviceEntry row) {
        // Pens 3 to 8 are repeated as pens 9 to 14: indexes 2 to 7 go to 8 to 13, which do not
        // overlap.
        if (layout == layoutOfEightPens) std::copy_n(row.pens + 2, 6, row.pens + 8);
        // Older files have no offsets of their own, so each row gets the two values of the
        // options.
        row.xoffset = x;
        row.yoffset = y;
        dbf_insert(dbd_gettable(currentLayout), &row);
    });
    // Emptied after the move, so that a later file of this layout does not bring these rows in
    // again.
    dbf_cleartable(dbd_gettable(layout));
}

// Of all models: where the firm or project has settings of its own they win, and the installation stays as it is.
std::vector<std::string> sharedFolders() {
    std::vector<std::string> folders;
    for (const char* option : {"QZ_PROJECT", "QZ_FIRM", "QZ_DRIVER"})
        if (std::string folder = optOptions_c::Get().GetString(option); !folder.empty()) folders.push_back(std::move(folder));
    return folders;
}

std::string findFile() {
    std::vector<std::string> folders = sharedFolders();
    // The model's folder goes in front, so its own table wins over the shared ones.
    if (std::string model = sysSystemDirectories_c::GetModelDirectory(); !model.empty()) folders.insert(folders.begin(), std::move(model));
    return tools::CachedFileSystem_c::GetFileFullPath(folders, fileName);
}

// Where saving for all models goes, which can differ from the order of reading: the project counts
// just when it has the file already. With a project folder without the file and a firm folder, the
// file goes to the firm. Empty when no folder is set.
std::string fileOfAllModels() {
    const std::string project = optOptions_c::Get().GetString("QZ_PROJECT"), firm = optOptions_c::Get().GetString("QZ_FIRM");
    if (!project.empty() && tool_exist_file_in_directory(project, fileName)) return applJoinPath(project, fileName);
    const std::string folder = firm.empty() ? optOptions_c::Get().GetString("QZ_DRIVER") : firm;
    return folder.empty() ? "" : applJoinPath(folder, fileName);
}

Table_t* loadedTable() {
    if (!hasLoadRun) prdb_load_db();
    return dbd_gettable(currentLayout);
}

int refuse(const char* reason) {
    ShowMessageByKey("prdb", reason, true);
    return 0;
}

// Only changes that succeeded are noted, deletions among them: the name of a deleted row is what
// later takes it out of the shared file.
int answer(int result, const PlotDeviceEntry& row, const char* failure) {
    if (result != tabra::Ok) return refuse(failure);
    editedNames.insert(row.command_string);
    return 1;
}

bool readTable(const std::string& path) {
    const ToolFilePtr file = path.empty() ? nullptr : tool_open(path, "rb");
    if (!file) {
        logPrintf(1, "Database file QZ_DRIVER %s open failed\n", fileName);
        return false;
    }
    logPrintf(1, "Plotdip DB-file in use: %s\n", path.c_str());
    int32_t layout = 0;
    const size_t length = tool_fread(reinterpret_cast<char*>(&layout), sizeof layout, file.get());
    if (length == 0) logPrintf(1, "Warning: Database file QZ_DRIVER %s is empty !\n", fileName);
    // A file of fewer than four bytes fails here too, as its number is incomplete.
    const bool isKnown =
        length == sizeof layout && (layout == currentLayout || layout == layoutWithoutOffsets || layout == layoutOfEightPens);
    if (!isKnown || dbv_readtableinmode(file.get(), dbd_gettable(layout), 1) != 0) {
        logPrintf(2, "Error in reading Database file QZ_DRIVER %s!\n", fileName);
        return false;
    }
    if (layout != currentLayout) convertOlder(layout);
    return true;
}

using Rows_t = std::vector<PlotDeviceEntry>;

Rows_t allRows() {
    Rows_t rows;
    eachRow(currentLayout, [&](const PlotDeviceEntry& row) { rows.push_back(row); });
    return rows;
}

// Replaces the whole table, so rows that are to survive must be in the list.
void setRows(const Rows_t& rows) {
    dbf_cleartable(dbd_gettable(currentLayout));
    for (const PlotDeviceEntry& row : rows) dbf_insert(dbd_gettable(currentLayout), &row);
}

// Somebody else may have changed the file meanwhile: it gets what was changed here, and from a model with a table of its own also what all
// others lack.
void addToTableOfAllModels(const Rows_t& mine, bool isOwnTable) {
    // The shared file is read into the same table that held the model's rows, so the caller must
    // have copied them into "mine" before.
    dbf_cleartable(dbd_gettable(currentLayout));
    Rows_t rows;
    const bool isRead = readTable(tools::CachedFileSystem_c::GetFileFullPath(sharedFolders(), fileName));
    if (isRead) rows = allRows();
    // With A, B and C in the file, B changed here and C deleted, A stays, B comes back from "mine"
    // below, and C is gone since "mine" lacks it.
    std::erase_if(rows, [](const PlotDeviceEntry& row) { return editedNames.contains(row.command_string); });
    std::set<std::string> names;
    for (const PlotDeviceEntry& row : rows) names.insert(row.command_string);
    // A row that was not edited here and is missing in the file was removed by somebody else and
    // stays away, unless the file could not be read or the model has its own table.
    for (const PlotDeviceEntry& row : mine)
        if (!names.contains(row.command_string) && (isOwnTable || !isRead || editedNames.contains(row.command_string))) rows.push_back(row);
    setRows(rows);
}

bool writeTable(const std::string& path) {
    ToolFilePtr file(gr_fopen(path, "wb", false));
    if (!file) {
        ShowMessageByKey("prdb", "openfail", true);
        return false;
    }
    const int32_t layout = currentLayout;
    const bool isWritten = tool_fwrite({reinterpret_cast<const char*>(&layout), sizeof layout}, file.get()) &&
                           dbv_writetable(file.get(), dbd_gettable(currentLayout)) == 0;
    // The smart pointer gives the file up, so that it is closed once and the result of closing can
    // be checked.
    ToolFile_c* open = file.release();
    // Closing stands first in the condition, so it also happens after a failed write. Only a file
    // that was written and closed without error gets to gr_fmove.
    if (!gr_fclose(&open) || !isWritten) {
        gr_fdrop(path);
        ShowMessageByKey("prdb", "savingfail", true);
        return false;
    }
    if (gr_fmove(path)) return true;
    ShowMessageByKey("prdb", "syscomfail", true);
    return false;
}

}  // namespace

// --- Messages

int ShowMessageByKey(std::string_view group, std::string_view key, bool isError) {
    return msgShowByMode(group, key, isError ? msgPromptAndBell : msgInfo);
}

void msgClearPromptAndInfo() {
    msgClearPrompt();
    msgClearInfo();
}

// --- Rows

int prdb_paper_code(const PlotDeviceEntry& row) { return std::atoi(std::string(row.plottype, strnlen(row.plottype, 8)).c_str()); }

// A row without the sign, or with another digit, counts as black.
int prdb_colour_mode(const PlotDeviceEntry& row) {
    const char digit = row.plottype[colourSign] == '=' ? row.plottype[colourDigit] : '0';
    return digit == '1' ? PRDB_COLOURS : digit == '2' ? PRDB_GREY : PRDB_BLACK;
}

void prdb_set_paper(PlotDeviceEntry& row, std::string_view code, int colours) {
    // Zeroing everything first ends the text even for a code of eight characters. Code "12" in
    // grey gives "12", seven zeros, "=" and "2".
    std::ranges::fill(row.plottype, '\0');
    std::ranges::copy(code.substr(0, 8), row.plottype);
    row.plottype[colourSign] = '=';
    row.plottype[colourDigit] = colours == PRDB_BLACK ? '0' : colours == PRDB_COLOURS ? '1' : '2';
}

// Leading numbers decide first, so "2 x" comes before "10 a", and names with a number come before
// those without. Equal numbers, as in "1" and "1.0", are settled by the characters, so different
// names do not compare as equal there.
int prdb_compare_names(const char* a, const char* b) {
    const auto numberOf = [](const char* text) -> std::optional<float> {
        char* end = nullptr;
        const float number = std::strtof(text, &end);
        return end == text ? std::nullopt : std::optional(number);
    };
    const auto first = numberOf(a), second = numberOf(b);
    if (first && second && *first != *second) return *first < *second ? -1 : 1;
    if (first.has_value() != second.has_value()) return first ? -1 : 1;
    const int order = std::strcmp(a, b);
    return order < 0 ? -1 : order > 0;
}

// --- The table

int prdb_create_tables() {
    // The older tables are needed for reading files of their layouts; definitions come before the
    // tables that are created from them by name.
    dbd_definevirtualtable(definition("plotdev", 14, true));
    dbd_definevirtualtable(definition("old_plotdev_639", 14, false));
    dbd_definevirtualtable(definition("old_plotdev_638", 8, false));
    dbv::CreateVirtualTable("old_plotdev_638", layoutOfEightPens, 1, 1, 1);
    dbv::CreateVirtualTable("old_plotdev_639", layoutWithoutOffsets, 1, 1, 1);
    dbv::CreateVirtualTable("plotdev", currentLayout, 1, 1, 1);
    return 1;
}

int prdb_load_db() {
    hasLoadRun = true;
    editedNames.clear();
    return readTable(findFile());
}

// The next question reads a file again, from the folders that are valid by then. Changes that were
// not saved are lost.
bool prdb_clear_table() {
    hasLoadRun = false;
    editedNames.clear();
    return qzAssert(dbf_cleartable(dbd_gettable(currentLayout)) == tabra::Ok, "!\"Unable to clear table\"");
}

std::vector<std::string> prdb_device_names() {
    loadedTable();
    std::vector<std::string> names;
    eachRow(currentLayout, [&](const PlotDeviceEntry& row) {
        if (*row.command_string) names.emplace_back(row.command_string);
    });
    std::ranges::sort(names, [](const auto& a, const auto& b) { return prdb_compare_names(a.c_str(), b.c_str()) < 0; });
    return names;
}

bool prdb_is_of_model() { return tool_exist_file_in_directory(sysSystemDirectories_c::GetModelDirectory(), fileName); }

bool prdb_find(std::string_view name, PlotDeviceEntry& row) {
    // An entry with nothing but the name serves as the key and receives the row that is found.
    PlotDeviceEntry found{};
    tools::CopyUtf8(found.command_string, name);
    if (!loadedTable() || dbf_select(dbd_getvirtualindexpointer(currentLayout, byName), &found) != tabra::Ok) return false;
    row = found;
    return true;
}

bool plotdip_device_fields(std::string_view name, PlotDeviceEntry& row) { return prdb_find(name, row); }

int prdb_insert(const PlotDeviceEntry& row) {
    if (!*row.command_string || *row.command_string == ' ') return refuse("invname");
    PlotDeviceEntry other;
    // A name that exists is turned into an error before the table is touched.
    return answer(prdb_find(row.command_string, other) ? int(tabra::DuplicateKey) : dbf_insert(loadedTable(), &row), row, "insfail");
}

int prdb_update(const PlotDeviceEntry& row) {
    loadedTable();
    return answer(dbf_update(dbd_getvirtualindexpointer(currentLayout, byName), &row), row, "updfail");
}

int prdb_delete(const PlotDeviceEntry& row) {
    loadedTable();
    return answer(dbf_delete(dbd_getvirtualindexpointer(currentLayout, byName), &row), row, "delfail");
}

int prdb_save_to_folder(int choice) {
    const std::string model = db_get_project_directory_name(), inModel = applJoinPath(model, fileName);
    // Without this an empty table, never read, could replace a good file.
    if (!hasLoadRun) return refuse("savefail");
    // The edited names are kept here, so a later save for all models still carries these changes.
    if (choice == PRDB_MODEL_FOLDER) return model.empty() ? refuse("nomodel") : writeTable(inModel);
    if (choice != PRDB_DRIVER_FOLDER) return 0;
    const std::string forAll = fileOfAllModels();
    if (forAll.empty()) return refuse("envnotfnd");

    const bool hasOwnTable = !model.empty() && tool_exist_file(inModel);  // which is found first
    const Rows_t mine = allRows();
    addToTableOfAllModels(mine, hasOwnTable);
    const bool isWritten = writeTable(forAll);
    // A model with its own table goes on with its own rows, not the merged ones. After a failure
    // the rows return as well, and as the edited names are kept, saving can be tried again.
    if (!isWritten || hasOwnTable) setRows(mine);
    if (!isWritten) return 0;
    editedNames.clear();
    // The model's own file would hide the shared one, so it gets the changes too.
    return !hasOwnTable || writeTable(inModel);
}
