/*
 * Holds what both bolt dialogs share: filling the list, messages, files of bolts and assemblies,
 * and saving. Each change is noted in a set of unsaved tables, and closing a dialog leads to the
 * save dialog only when that set is not empty. An import first copies the catalog, then reads the
 * file, then lets the user put the replaced entries back, and only then refreshes the dialogs. The
 * catalog can also be written to and read from a list in the model folder.
 */
#include <algorithm>
#include <array>
#include <cstdint>
#include <exception>
#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/replace_question.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/dstring.h"
#include "catalogs/bolts/bolt_catalog.h"
#include "catalogs/bolts/bolt_dialogs.h"
#include "catalogs/components/catalog_messages.h"
#include "catalogs/own_files.h"
#include "corpa/model/saved_entries.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/common.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "view/libio/draw_views.h"
#include "view/scene/scene_tables.h"

using catalogs::BoltCatalog_i;

struct scdb_savedb_dialog_t {
    int32_t choice = 2;  // 1 the firm's folder, 2 the model's, 0 not at all
};

namespace {

constexpr char saveDialog[] = "scdb_savedb_dialog", list[] = "component_list", listing[] = "screwdb.lis";

// Outlives the save dialog, so that the folder chosen last is offered again.
scdb_savedb_dialog_t saveRecord;
// The model folder is compared on each call, and a new one empties the set. Call this each time
// instead of keeping the reference, which would miss the change of model.
std::set<catalogs::BoltTable_e>& unsaved() {  // with another model the catalogs were read anew
    static std::set<catalogs::BoltTable_e> tables;
    static std::string model;
    if (std::string now = sysSystemDirectories_c::GetModelDirectory(); now != model) {
        model = std::move(now);
        tables.clear();
    }
    return tables;
}

class dmoMessageFeedbackHandler_c : public common::MessageFeedback_i {
public:
    void Message(const std::string& text) override { msgShowByMode("prdb", text, msgPromptAndBell); }
};

// --- Files of bolts and of assemblies

struct Kind_s {
    const char *extension, *exportTitle, *importTitle;
};
constexpr Kind_s screws{"bolts", "albl_Export_bolts", "albl_Import_bolts"};
constexpr Kind_s assemblies{"bass", "albl_Export_bolt_assemblies", "albl_Import_bolt_assemblies"};

// Turns an exception of the catalog into a warning with its text, so none gets out into the dialog
// code that made the call. The steps of the work after the one that threw are skipped.
int orTell(const std::function<void()>& work) {
    try {
        work();
    } catch (const std::exception& error) {
        msgShowMessage1Dialog("prdb", "invalid_file", error.what(), msgWarning);
    }
    return 0;
}

// "list" becomes "list.bolts", while "list.bolts" stays. The comparison heeds case, so
// "list.BOLTS" gets the ending as well.
std::string named(const char* path, const Kind_s& kind) {
    const std::string name = path ? path : "", extension = std::string(".") + kind.extension;
    return name.ends_with(extension) ? name : name + extension;
}

int exportScrews(const char* path) {
    const std::string file = named(path, screws);
    // Asked with the completed name, since that is the file to be written.
    if (!diaMayReplaceFile(file, diaGetLabelText(screws.exportTitle))) return 0;
    return orTell([&] { BoltCatalog_i::Get()->ExportScrews(scdb_selected_names(), file); });
}

int exportAssemblies(const char* path) {
    const std::string file = named(path, assemblies);
    if (!diaMayReplaceFile(file, diaGetLabelText(assemblies.exportTitle))) return 0;
    return orTell([&] { BoltCatalog_i::Get()->ExportAssemblies(scdb_selected_names(), file, true); });
}

// The name is left out, as both records were read by the same one. Texts are compared as views up
// to their end, so leftover characters behind it make no difference.
bool isSame(const catalogs::Screw_s& a, const catalogs::Screw_s& b) {
    const auto values = [](const catalogs::Screw_s& s) {
        return std::tuple(std::string_view(s.standard), s.type, s.diameter, s.length, s.weight, s.p1, s.p2, s.p3, s.p4, s.p5, s.p6);
    };
    return values(a) == values(b);
}
bool isSame(const catalogs::Assembly_s& a, const catalogs::Assembly_s& b) {
    const auto values = [](const catalogs::Assembly_s& row) {
        return std::array<std::string_view, 12>{row.din,     row.screw,    row.nut1,        row.nut2,  row.washer1,    row.washer2,
                                                row.washer3, row.material, row.surf_finish, row.grade, row.short_name, row.prod_grade};
    };
    return values(a) == values(b);
}

// What a file changes in the catalog, so that it can be put back.
class Replaced_c {
public:
    // Has to be built before the file is read: it copies the bolts and assemblies that the catalog
    // finds now, and later comparisons rest on these copies.
    Replaced_c() {
        std::vector<std::string> names;
        BoltCatalog_i::Get()->FindScrews(names, "", "", scdb_feedback());
        for (const std::string& name : names) BoltCatalog_i::Get()->GetScrew(name, screws.emplace_back());
        names.clear();
        BoltCatalog_i::Get()->FindAssemblies(names, "", scdb_feedback());
        for (const std::string& name : names) BoltCatalog_i::Get()->GetAssembly(rows.emplace_back(), name, false);
    }
    void AskAfterImport() {
        // Leaves only the entries that the file has altered, or that can no longer be read. New
        // ones were never copied: if a file alters 2 bolts and adds 5, the question says 2, and a
        // no puts those 2 back while the 5 stay.
        std::erase_if(screws, [](const catalogs::Screw_s& screw) {
            catalogs::Screw_s now;
            return BoltCatalog_i::Get()->GetScrew(screw.name, now) && isSame(screw, now);
        });
        std::erase_if(rows, [](const catalogs::Assembly_s& row) {
            catalogs::Assembly_s now;
            return BoltCatalog_i::Get()->GetAssembly(now, row.ass_din, false) == 1 && isSame(row, now);
        });
        const size_t count = screws.size() + rows.size();
        std::string question = diaGetLabelText("albl_Imported_bolts_replace_entries");
        StdStringReplaceAll(question, "[VALUE1]", std::to_string(count));
        // No question when nothing was replaced; a yes keeps what the file brought.
        if (!count || catalogAskYesNo(diaGetLabelText("albl_Import_bolts"), question)) return;
        for (const catalogs::Screw_s& screw : screws) BoltCatalog_i::Get()->UpdateRecord(catalogs::ScrewTable, &screw);
        for (const catalogs::Assembly_s& row : rows) BoltCatalog_i::Get()->UpdateRecord(catalogs::AssemblyTable, &row);
    }

private:
    std::vector<catalogs::Screw_s> screws;
    std::vector<catalogs::Assembly_s> rows;
};

int importScrews(const char* path) {
    return orTell([=] {
        Replaced_c replaced;
        BoltCatalog_i::Get()->ImportScrews(path);
        // Before the refreshes, so that the list and the menus show the entries as the answer
        // leaves them.
        replaced.AskAfterImport();
        scdb_refresh_screw_list();
        scdb_catalog_changed(catalogs::ScrewTable);
    });
}

int importAssemblies(const char* path) {  // and the bolts that stand in the same file
    return orTell([=] {
        Replaced_c replaced;
        BoltCatalog_i::Get()->ImportAssemblies(path);
        // Bolts may have changed too, so both lists are refreshed and both tables are noted for
        // saving.
        replaced.AskAfterImport();
        scdb_refresh_screw_list();
        scdb_catalog_changed(catalogs::ScrewTable);
        scdb_refresh_ass_list();
        scdb_catalog_changed(catalogs::AssemblyTable);
    });
}

int choose(std::string_view entry, const Kind_s& kind, int (*exportTo)(const char*), int (*importFrom)(const char*)) {
    const bool isExport = entry == "EXPORT";
    // The menu may send other entries, which are ignored here.
    if (!isExport && entry != "IMPORT") return 0;
    // For bolts the filter becomes "*.bolts|*.bolts|*.*|*.*||", pairs of a label and a pattern.
    const std::string pattern = std::string("*.") + kind.extension;
    diaFileSelection box;
    box.SetTitleKey(isExport ? kind.exportTitle : kind.importTitle);
    box.SetFolder(sysSystemDirectories_c::GetModelDirectory().c_str());
    box.filter = (pattern + "|" + pattern + "|*.*|*.*||").c_str();
    box.Show(isExport ? exportTo : importFrom);
    return 0;
}

int scdb_dialog_component_list_popup_cb(const char*, const char*, const char* entry) {
    return choose(entry ? entry : "", screws, exportScrews, importScrews);
}

int scdb_ass_dialog_component_list_popup_cb(const char*, const char*, const char* entry) {
    return choose(entry ? entry : "", assemblies, exportAssemblies, importAssemblies);
}

// --- Saving

int scdb_ok_savedb() {
    diaGetFieldValues();
    const auto save = [](catalogs::BoltTable_e table) {
        const char* const file = table == catalogs::ScrewTable ? "screwdb.db" : "assdb.db";
        return BoltCatalog_i::Get()->SaveDatabase("QZ_PROFDB", file, table, saveRecord.choice, scdb_feedback());
    };
    // Saves each table and drops it from the set once that has succeeded. If only the assemblies
    // fail, they alone remain, and the next press of the button does not save the bolts again.
    std::erase_if(unsaved(), save);
    catalogNoteOwnFiles();
    // The dialog stays open, so that the user can choose another folder; the model is redrawn only
    // when nothing is left to save.
    if (!unsaved().empty()) return 8;
    diaDeleteKitDialog(saveDialog);
    models().DropSolids();  // bolts that stand already may have other sizes now
    model::BuildFailed();
    models().CommitChanges();
    glRefreshWindowsOfCurrentWorld();
    io_redraw_model();
    return 0;
}

// --- Text fields

int upperCase(const char*, const char* field) {
    std::string text;
    // The text is changed in place, hence the local copy that may be written to.
    if (diaFieldGetString(field, text)) diaFieldSetString(field, diaUpperCaseIfOption(text.data()));
    return 0;
}

constexpr da_field_t fields[] = {DA_FIELD(scdb_savedb_dialog_t, "save_choice", choice), {}};

}  // namespace

DA_RECORD(scdb_savedb_dialog_t);
DA_DIALOG(scdb_savedb_dialog, fields);

common::MessageFeedback_i& scdb_feedback() {
    // Lives until the program ends, so the reference given out stays valid after the call.
    static dmoMessageFeedbackHandler_c handler;
    return handler;
}

void scdb_refuse(const char* message) { msgShowByMode("prdb", message, msgPromptAndBell); }

std::string scdb_fill_list(const std::vector<std::string>& names, const std::string& wanted) {
    diaCommonListControl_ci control(list);
    control.Clear();
    int id = 0;
    // Numbered from 1, one more than the position in the names.
    for (const std::string& name : names) control.AddEntry(name.c_str(), ++id);
    control.UpdateList();
    const auto found = std::ranges::find(names, wanted);
    // Comes before the test for an empty list: an entry just inserted is still shown, and no
    // message says that nothing was found.
    if (!wanted.empty() && found == names.end()) return wanted;  // the filter leaves it out
    if (names.empty()) {
        msgShowInfo("prdb", "notfnd");
        return std::string();
    }
    // For names A, B, C and a wanted B the position is 1 and the number 2, and names[2 - 1] gives
    // B back. With nothing wanted the first is taken.
    const int selected = found == names.end() ? 1 : int(found - names.begin()) + 1;
    control.SelectItems(&selected, 1);
    return names[selected - 1];
}

std::vector<std::string> scdb_selected_names() {
    std::vector<std::string> names;
    // Both dialogs call their list by the same name, so the one that is meant must be the current
    // dialog.
    diaCommonListControl_ci(list).GetSelectedStrings(names);
    return names;
}

void scdb_catalog_changed(catalogs::BoltTable_e table) {
    unsaved().insert(table);
    scdb_refresh_bolt_properties_dialog();
    // The menus of the assembly dialog offer standards from the bolt table, so a change of
    // assemblies leaves them as they are.
    if (table == catalogs::ScrewTable) scdb_refresh_ass_dialog_menus();
}

void scdb_request_database_save() {
    if (unsaved().empty()) return;
    auto* const bolts = BoltCatalog_i::Get();
    // Bolts have to be savable in any case, assemblies only when they have changed.
    if (!bolts->ScrewsSavable() || (unsaved().contains(catalogs::AssemblyTable) && !bolts->AssembliesSavable()))
        return scdb_refuse("savefail");
    // A record left at 0 goes back to its default, the model's folder; 1 and 2 are kept for the
    // next time.
    if (!saveRecord.choice) saveRecord = {};  // not to save is a choice for once
    diaShowKitDialog(saveDialog, saveDialog, &saveRecord);
}

// --- The whole catalog as a list

int bolt_catalog_export() {
    const std::string path = tool_create_full_filename(sysSystemDirectories_c::GetModelDirectory(), listing);
    msgClearPrompt();
    const int result = BoltCatalog_i::Get()->ListScrewsToFile(listing);
    // 1 is success and 2 a failure to write; other results pass without a message. The full path
    // serves the messages only, as the catalog gets the bare file name.
    if (result == 1) msgShowInfoText("prdb", "dblisted", path);
    if (result == 2) msgShowPromptText("prdb", "dblistfail", path);
    return result == 1;
}

int bolt_catalog_import() {
    const std::string path = tool_create_full_filename(sysSystemDirectories_c::GetModelDirectory(), listing);
    int count = 0;
    msgClearPrompt();
    // Here 1 means failure, unlike in the export. Only when entries were read is the table marked
    // as changed and the user asked where to save it.
    if (BoltCatalog_i::Get()->ImportScrewsFromList(listing, count, scdb_feedback()) == 1) {
        msgShowPromptText("prdb", "dbreadfail", path);
    } else if (count > 0) {
        scdb_catalog_changed(catalogs::ScrewTable);
        scdb_request_database_save();
    }
    return count > 0;
}

DA_CALLBACK(scdb_dialog_component_list_popup_cb);
DA_CALLBACK(scdb_ass_dialog_component_list_popup_cb);
DA_CALLBACK(scdb_ok_savedb);
// One function serves four text fields, because each call brings the name of its field.
DA_CALLBACK_AS(scdb_screwfilterCB, upperCase);
DA_CALLBACK_AS(scdb_screwnameCB, upperCase);
DA_CALLBACK_AS(scdb_assfilterCB, upperCase);
DA_CALLBACK_AS(scdb_assdinCB, upperCase);
