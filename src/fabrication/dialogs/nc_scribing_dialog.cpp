// The rules of scribing: which parts are drawn onto which.

#include <optional>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/dialogs/nc_tables.h"
#include "fabrication/nc/scribing.h"
#include "fundora/text.h"

// One row of the scribing table, in a dialog that edits which parts are scribed onto which and
// how. Fill parses record.rules into such rows, and Take turns the rows back into one text. On OK
// and Save the text is stored first and NcResetScribingSettings called afterwards, so that the new
// rules come into force. Closing with Cancel skips both steps.
struct dia_scribing_settings_table_t {
    int32_t row = 0;
    // The defaults are what a newly added row shows. The arrays count the closing zero: two bytes
    // are left for a profile type and 79 for a name.
    char column_main_part_profile_type[3] = "*", column_main_part_name[80] = "*";
    char column_sec_part_profile_type[3] = "*", column_sec_part_name[80] = "*";
    // The flags are int32_t here but bool in the rule, so Take compares them with 0; the kind is
    // passed on as the number it is.
    int32_t column_secondary_scribings = 0, column_punch_or_powder_scribings = NC_SCRIBE_PUNCH;
    int32_t column_scribing_hardstamp = 0, column_scribing_parts_welded = 0;
};

namespace {

constexpr char dialogName[] = "diaScribingSettingsDialog";

dia_scribing_settings_t record;

#define RULE_FIELD(name) DA_FIELD(dia_scribing_settings_table_t, #name, name)
// Only the file menu and the save name come from the record; the other names are columns of the
// row type above.
constexpr da_field_t fields[] = {DA_FIELD(dia_scribing_settings_t, "get_menu", get_menu),
                                 DA_FIELD(dia_scribing_settings_t, "saveas_file", saveas_file),
                                 RULE_FIELD(column_main_part_profile_type),
                                 RULE_FIELD(column_main_part_name),
                                 RULE_FIELD(column_sec_part_profile_type),
                                 RULE_FIELD(column_sec_part_name),
                                 RULE_FIELD(column_secondary_scribings),
                                 RULE_FIELD(column_punch_or_powder_scribings),
                                 RULE_FIELD(column_scribing_hardstamp),
                                 RULE_FIELD(column_scribing_parts_welded),
                                 {}};

int send(const char* command) { return diaGetDialogManager()->SendCommand(dialogName, command) ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }

class diaScribingSettings_ci : public diaCommonDialog_ci {
public:
    diaScribingSettings_ci(const DString_c& dialog, const DString_c& definition) : diaCommonDialog_ci(dialog, definition) {
        // If this fails the table is never made, and OnCommand refuses whatever arrives.
        if (!Display(&record)) return;
        FillAttributeFileOptionMenu("get_menu", ".ncs");
        table.emplace("tableScribingSettings", m_FrameObject);
        Fill();
    }

    bool OnCommand(const DString_c& command) override {
        if (!table) return false;
        if (command == "COMMAND_OK") {
            // A refused Take keeps the dialog open with the user's rows, and the settings in force
            // are not reset.
            if (!Take()) return false;
            NcResetScribingSettings();
            msgShowInfoLabel("albl_Scribing_settings_affect_numbering");
            return diaCloseDialogByName(m_Name);
        }
        if (command == "COMMAND_CANCEL") return diaCloseDialogByName(m_Name);
        // Adds a row of defaults to the table; it reaches the record with the next OK or Save.
        if (command == "COMMAND_ADD_SCRIBING_SETTINGS") return table->AddRow({});
        if (command == "COMMAND_DELETE_SCRIBING_SETTINGS") return table->DeleteSelectedRows();
        if (command == "COMMAND_SAVE_SCRIBINGS") {
            if (!Take()) return false;
            NcResetScribingSettings();  // in force, as after Load
            return true;
        }
        // Fill returns true even for an empty list of rules, so the result is false only for a
        // command that is not known here.
        return command == "COMMAND_INITIALIZE_SCRIBINGS" && Fill();
    }

private:
    bool Fill() {
        // The table is rebuilt from the record, so rows not yet taken over are lost and none
        // appears twice.
        table->Clear();
        for (const ncScribingRule_t& rule : NcParseScribingRules(record.rules)) {
            dia_scribing_settings_table_t row;
            tools::CopyUtf8(row.column_main_part_profile_type, rule.mainCode);
            tools::CopyUtf8(row.column_main_part_name, rule.mainName);
            tools::CopyUtf8(row.column_sec_part_profile_type, rule.secondaryCode);
            tools::CopyUtf8(row.column_sec_part_name, rule.secondaryName);
            row.column_secondary_scribings = rule.onSecondary;
            // Stored as a number, unlike the three flags around it.
            row.column_punch_or_powder_scribings = rule.kind;
            row.column_scribing_hardstamp = rule.hasStamp;
            row.column_scribing_parts_welded = rule.atSite;
            table->AddRow(row);
        }
        return true;
    }

    bool Take() {
        if (!diaFieldGetValues()) return false;
        std::string rules;
        for (const dia_scribing_settings_table_t& row : table->GetRows())
            rules +=
                NcScribingRuleText({row.column_main_part_profile_type, row.column_main_part_name, row.column_sec_part_profile_type,
                                    row.column_sec_part_name, row.column_secondary_scribings != 0, row.column_punch_or_powder_scribings,
                                    row.column_scribing_hardstamp != 0, row.column_scribing_parts_welded != 0}) +
                ";";
        // Equal size is already too long, because the closing zero needs a byte. The check comes
        // before the copy, so a refusal leaves the former rules untouched.
        if (rules.size() >= sizeof record.rules) return false;
        tools::CopyUtf8(record.rules, rules);
        return true;
    }

    std::optional<ncRulesTable_c<dia_scribing_settings_table_t>> table;
};

int diaScribingCB(const char*) { return diaShowDialogByName(dialogName) ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }
int diaAddScribingCB(const char*) { return send("COMMAND_ADD_SCRIBING_SETTINGS"); }
int diaDeleteScribingCB(const char*) { return send("COMMAND_DELETE_SCRIBING_SETTINGS"); }

}  // namespace

dia_scribing_settings_t* diaGetScribingRecord() { return &record; }
gr_resource_t diaScribingLayout() {
    // The whole table is covered by this one text, so a new column needs no entry here but has to
    // pass through both NcScribingRuleText and NcParseScribingRules.
    static constexpr gr_resource_field_t layout[] = {GR_FIELD(dia_scribing_settings_t, rules)};
    return {"dia_scribing_settings_t", layout};
}

// Resets before sending, so that the rules now in the record count even if the dialog does not
// answer; false means only that it did not take the command.
bool diaInitializeScribings() {
    NcResetScribingSettings();
    return send("COMMAND_INITIALIZE_SCRIBINGS") == FNK_ERROR_OK;
}

DA_RECORD(dia_scribing_settings_t);
DA_RECORD(dia_scribing_settings_table_t);
DA_DIALOG(diaScribingSettingsDialog, fields);
DIA_FACTORY(diaScribingSettings_ci);
DA_CALLBACK(diaScribingCB);
DA_CALLBACK(diaAddScribingCB);
DA_CALLBACK(diaDeleteScribingCB);
