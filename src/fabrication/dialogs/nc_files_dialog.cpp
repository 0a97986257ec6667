// The dialog from which NC files are made: which entries of the settings, for which parts.

#include <algorithm>
#include <optional>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "corpa/model/marks.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/dialogs/nc_tables.h"
#include "fabrication/nc/nc_run.h"
#include "fabrication/nc/nc_settings.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "model/numbering/numbering_check.h"
#include "os/inside.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"

namespace {

// Lets the user tick entries of NC file settings and makes the NC files of the ticked ones, for
// the selected parts or for all. The dialog works on one static record that outlives it: Fill
// builds the table from record.settings, Save writes the table back, and Create runs over the
// ticked rows after a Save. Button callbacks reach the dialog by sending named commands, which
// OnCommand shares out. The functions after the class read the same saved text, so the wanted
// marks can be asked for while no dialog is open.
constexpr char dialogName[] = "diaNCFilesDialog", settingsDialog[] = "diaNCFileSettingsDialog", tableName[] = "tableNCFileSettings";

dia_nc_files_t record;
bool isForWantOfSelection = false;  // "All parts" stands there only since nothing was selected

// Ties names of the dialog definition to members, first of the record and then of a table row. The
// two may differ, as ColCheckMark does for create; the empty entry ends the list.
constexpr da_field_t fields[] = {DA_FIELD(dia_nc_files_t, "PartsOption", PartsOption),
                                 DA_FIELD(dia_nc_files_t, "get_menu", get_menu),
                                 DA_FIELD(dia_nc_files_t, "saveas_file", saveas_file),
                                 DA_FIELD(dia_nc_file_settings_table_t, "ColCheckMark", create),
                                 DA_FIELD(dia_nc_file_settings_table_t, "ColPopMarks", pop_marks),
                                 DA_FIELD(dia_nc_file_settings_table_t, "ColScribing", scribing),
                                 DA_FIELD(dia_nc_file_settings_table_t, "ColSettingsName", settings_name),
                                 {}};

int send(const char* dialog, const char* command) {
    return diaGetDialogManager()->SendCommand(dialog, command) ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

int show(const char* dialog) { return diaShowDialogByName(dialog) ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }

// Turns the two tick columns into one set of bits: pop_marks 1 with scribing 0 gives
// model::POP_MARKS alone, neither gives 0.
int marksOf(const dia_nc_file_settings_table_t& row) {
    return (row.pop_marks ? model::POP_MARKS : 0) | (row.scribing ? model::SCRIBING_LINES : 0);
}

class diaNCFiles_ci : public diaCommonDialog_ci {
public:
    diaNCFiles_ci(const DString_c& dialog, const DString_c& definition) : diaCommonDialog_ci(dialog, definition) {
        // Must run before Display, which shows the record. With nothing selected, option 1 falls
        // back to 0 and the flag notes it; the next opening with a selection turns 0 into 1 again.
        // A 0 that the user chose has no flag and stays, whatever is selected.
        if (const bool hasSelection = selt_count_selected(false) > 0; hasSelection ? isForWantOfSelection : record.PartsOption == 1) {
            record.PartsOption = hasSelection;
            isForWantOfSelection = !hasSelection;
        }
        if (!Display(&record)) return;
        FillAttributeFileOptionMenu("get_menu", ".ncf");
        table.emplace(tableName, m_FrameObject);
        Fill();
    }

    bool OnCommand(const DString_c& command) override {
        // The table exists only after Display has succeeded, so a dialog that was not displayed
        // refuses each command here.
        if (!table) return false;
        // Cancel goes the same way as OK: Leave saves the ticks in both cases.
        if (command == "COMMAND_OK" || command == "COMMAND_CANCEL") return Leave();
        if (command == "COMMAND_ADD_SETTINGS") return Edit(table->NewSettingsName());
        if (command == "COMMAND_EDIT_SETTINGS") return Edit(table->GetSelectedName());
        if (command == "COMMAND_DELETE_SETTINGS") return Delete();
        if (command == "COMMAND_CREATE_NC_FILE") return Create();
        if (command == "COMMAND_SAVE_SETTINGS") return Save();
        if (command == "COMMAND_INITIALIZE_NC_SETTINGS") return Fill();
        if (command == "COMMAND_POPMARK_CB_UPDATE" || command == "COMMAND_SCRIBING_CB_UPDATE") return table->UpdateMarkedRow();
        return command == "Update buttons" && UpdateButtons();
    }

    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command != "COMMAND_ADD_NAME_TO_TABLE" || !table) return false;
        table->AddName(value.String());
        // Saved at once, so that a later Fill, which starts from record.settings, knows the new
        // row and its place.
        return Save() && UpdateButtons();
    }

private:
    bool Fill() {  // the entries that there are, marked as they were saved
        table->Clear();
        ncSettingsName_ci saved;
        const bool isSaved = saved.ParseText(record.settings);
        std::vector<std::string> names = NcListFileSettings();
        // The sort key is the position in the saved rows; a name not found there gets the position
        // past the last. With B, A saved and A, B, C listed, the keys are 1, 0, 2 and the table
        // shows B, A, C. Being stable, the sort leaves several new names in their listed order.
        if (isSaved)  // each stays in the row where the user has seen it last
            std::ranges::stable_sort(names, {}, [rows = saved.GetRows()](const std::string& name) {
                return std::ranges::find(rows, name, [](const auto& row) { return std::string(row.settings_name); }) - rows.begin();
            });
        for (const std::string& name : names) table->AddName(name);
        if (isSaved) {
            table->ApplyRows(saved.GetRows());
        } else {  // nobody has chosen yet: the only ones, or the first that have not come with the model
            ncSettingsRows_t rows = table->GetRows();
            // A single row passes without being read. Otherwise the entry must be readable and its
            // file must lie outside the model directory.
            const auto isUsual = [&](const dia_nc_file_settings_table_t& row) {
                ncFileSettings_t entry;
                return rows.size() == 1 || (NcReadFileSettings(row.settings_name, entry) &&
                                            !os::LiesInside(sysSystemDirectories_c::GetModelDirectory(), entry.path));
            };
            // While record.settings is empty both defaults come from the marks of numbering. If it
            // holds text that cannot be parsed, there are no saved rows and both become 0.
            for (dia_nc_file_settings_table_t& row : rows) {
                row.pop_marks = diaMakesPopMarks();
                row.scribing = diaMakesScribing();
            }
            if (const auto usual = std::ranges::find_if(rows, isUsual); usual != rows.end()) usual->create = 1;
            table->ApplyRows(rows);
        }
        return UpdateButtons();
    }

    bool Save() {
        // Brings the fields into the record first, so that PartsOption is up to date for Create as
        // well.
        diaFieldGetValues();
        ncSettingsName_ci rows;
        if (!rows.MakeText("NCFileSettings", table->GetRows())) return false;
        // Text that does not fit with its closing zero is stored as empty rather than cut, since
        // half a text would lose rows. Empty puts the record back to the state in which nobody has
        // chosen.
        tools::CopyUtf8(record.settings, rows.GetText().size() < sizeof record.settings ? rows.GetText() : "");
        return true;
    }

    // Closes the dialogs of detail settings along with this one, whichever of them the user had
    // opened.
    bool Leave() {
        Save();
        for (const char* other : {settingsDialog, "diaPopMarkSettingsDialog", "diaScribingSettingsDialog", "diaNcHeaderSettingsDialog"})
            diaCloseDialogByName(other);
        return diaCloseDialogByName(m_Name);
    }

    bool UpdateButtons() {
        const bool isSelected = !table->GetSelectedName().empty();
        for (const char* button : {"nc_files_pushbutton_edit", "nc_files_pushbutton_delete"}) diaFieldSetAttribute0(button, isSelected);
        return true;
    }

    // The settings dialog has to be shown before it can take the name; an empty name, as when no
    // row is selected, stops before that.
    bool Edit(const std::string& name) {
        return !name.empty() && diaShowDialogByName(settingsDialog) &&
               diaGetDialogManager()->SendCommandValue(settingsDialog, "COMMAND_SET_DIALOG_FIELDS", name);
    }

    bool Delete() {
        const std::string name = table->GetSelectedName();
        if (name.empty()) return false;
        if (!NcDeleteFileSettings(name)) {  // those of the firm are not the model's to delete
            msgShowMessage1Dialog("dstv", "dstv_settings_not_deleted", name, msgWarning);
            return false;
        }
        // Fill rebuilds the table from the record, so ticks not yet saved would be lost without
        // this.
        Save();
        return Fill();
    }

    bool Create() {
        Save();
        const ncSettingsRows_t chosen = table->CheckedRows();
        if (chosen.empty()) {
            msgShowMessageDialog("dstv", "dstv_nothing_chosen");
            return false;
        }
        const bool all = record.PartsOption == 0;
        // Stays the result if each chosen row is skipped below. A skipped row does not change the
        // result of an earlier one: the first done and the second unreadable still ends as
        // NC_DONE.
        ncRunResult_e result = NC_NO_SETTINGS;
        // Emptied before the loop and not within it, so that the list spans the runs of all chosen
        // rows until NcTellWritten has used it.
        NcResetWrittenList();
        for (const dia_nc_file_settings_table_t& row : chosen) {
            ncFileSettings_t entry;
            if (!NcReadFileSettings(row.settings_name, entry)) {
                msgShowMessage1Dialog("dstv", "dstv_settings_not_read", row.settings_name, msgError);
                continue;
            }
            if (!NcMayWrite(entry)) continue;
            const ncRunRecord_t run = NcRunOf(entry, marksOf(row));
            result = all ? NcCreateAll(run) : NcCreateSelected(run);
            // The first run that is not done ends the loop, and its result decides what is told
            // and whether numbering is offered.
            if (result != NC_DONE) break;
        }
        NcTellWritten(result);
        NcResetWrittenList();
        // The repeat goes through the dialog's name and captures nothing, so it does not depend on
        // this object still being alive. It starts Create anew, from the first chosen row.
        if (result == NC_NOT_NUMBERED && numCheckNumberingBeforeDrawing(!all, 0, NcReasonToNumber()))
            drawings::Drawings_i::Get()->RunAfterNumbering([] { send(dialogName, "COMMAND_CREATE_NC_FILE"); });
        return result == NC_DONE;
    }

    std::optional<diaNCSettingsNameTableControl_ci> table;
};

int diaNCFilesTableCB(const char* dialog) { return send(dialog, "Update buttons"); }
int diaAddNCFileSettingsCB(const char*) { return send(dialogName, "COMMAND_ADD_SETTINGS"); }
int diaEditNCFileSettingsCB(const char*) { return send(dialogName, "COMMAND_EDIT_SETTINGS"); }
int diaEditNCFileSettingsActivateCB(const char*) { return send(dialogName, "COMMAND_EDIT_SETTINGS"); }
int diaDeleteNCFileSettingsCB(const char*) { return send(dialogName, "COMMAND_DELETE_SETTINGS"); }

// Reports OK even if Create returned false, unlike the callbacks above, which pass a refusal on.
int diaCreateNCFileCB(const char*) {
    send(dialogName, "COMMAND_CREATE_NC_FILE");
    return FNK_ERROR_OK;
}

int diaNcHeaderCB(const char*) { return show("diaNcHeaderSettingsDialog"); }

}  // namespace

dia_nc_files_t* diaGetNcFilesRecord() { return &record; }

namespace {

// Parses again only when the text has changed since the last call. The reference stays valid, but
// its rows are replaced by the first call after a change, so don't keep it across a Save.
const ncSettingsRows_t& savedRows() {  // numbering asks for each part
    static std::string read;
    static ncSettingsRows_t rows;
    if (read != record.settings) {
        ncSettingsName_ci saved;
        read = record.settings;
        // Text that cannot be parsed counts as no rows, and is not tried again until it changes.
        rows = saved.ParseText(read) ? saved.GetRows() : ncSettingsRows_t();
    }
    return rows;
}

bool hasNobodyChosen() { return !*record.settings; }  // since the model was opened

// Looks at the given column in each saved row, whether or not the row is ticked for creation.
// Before any choice the bit from numbering decides instead.
bool makes(int32_t dia_nc_file_settings_table_t::*marks, int numbered) {
    return hasNobodyChosen() ? model::MarksOfNumbering() & numbered : std::ranges::any_of(savedRows(), marks);
}

}  // namespace

bool diaMakesPopMarks() { return makes(&dia_nc_file_settings_table_t::pop_marks, model::POP_MARKS); }
bool diaMakesScribing() { return makes(&dia_nc_file_settings_table_t::scribing, model::SCRIBING_LINES); }

// Gives the marks of one named entry, where the two functions above ask about all. A name that is
// not among the saved rows gets 0, but only once something has been chosen.
int diaMarksOf(const std::string& settings) {
    if (hasNobodyChosen()) return model::MarksOfNumbering();
    const ncSettingsRows_t& rows = savedRows();
    const auto row = std::ranges::find(rows, settings, [](const auto& one) { return std::string(one.settings_name); });
    return row == rows.end() ? 0 : marksOf(*row);
}

// Lists just the option and the settings text; the file menu and the save name are left out of the
// layout.
gr_resource_t diaNcFilesLayout() {
    static constexpr gr_resource_field_t layout[] = {GR_FIELD(dia_nc_files_t, PartsOption), GR_FIELD(dia_nc_files_t, settings)};
    return {"dia_nc_files_t", layout};
}

int diaShowNcDialog() { return diaShowDialogByName(dialogName); }
bool diaInitializeNcFileSettings() { return diaGetDialogManager()->SendCommand(dialogName, "COMMAND_INITIALIZE_NC_SETTINGS"); }

DA_RECORD(dia_nc_files_t);
DA_DIALOG(diaNCFilesDialog, fields);
DIA_FACTORY(diaNCFiles_ci);
DA_CALLBACK(diaNCFilesTableCB);
DA_CALLBACK(diaAddNCFileSettingsCB);
DA_CALLBACK(diaEditNCFileSettingsCB);
DA_CALLBACK(diaEditNCFileSettingsActivateCB);
DA_CALLBACK(diaDeleteNCFileSettingsCB);
DA_CALLBACK(diaCreateNCFileCB);
DA_CALLBACK(diaNcHeaderCB);
