// What becomes of the marks at which studs and secondary parts are welded.

#include <optional>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/dialogs/nc_tables.h"
#include "fabrication/nc/pop_marks.h"
#include "fundora/text.h"

namespace {

// Edits the rules for pop marks and the advanced options beside them. The rules are kept as one
// text in the record: Fill parses it into table rows, and Take joins the rows into text again. OK
// and Save call Take first and NcResetPopMarkRules after it, so that the reset finds the new text
// in the record. The advanced fields are switched on and off by their check box, through commands
// that the callbacks send.
constexpr char dialogName[] = "diaPopMarkSettingsDialog";

dia_pop_mark_settings_t record;

#define MARK_FIELD(name) DA_FIELD(dia_pop_mark_settings_t, #name, name)
#define RULE_FIELD(name) DA_FIELD(dia_pop_mark_settings_table_t, #name, name)
// The first group binds fields of the record, the second the columns of a table row; the empty
// entry ends the list.
constexpr da_field_t fields[] = {MARK_FIELD(AdvancedOptionForPopMarksCheckButton),
                                 MARK_FIELD(AdvancedPopMarkRotateOption),
                                 MARK_FIELD(HoleDiameterText),
                                 MARK_FIELD(checkbutton_721),
                                 MARK_FIELD(checkbutton_722),
                                 MARK_FIELD(checkbutton_723),
                                 MARK_FIELD(get_menu),
                                 MARK_FIELD(saveas_file),
                                 RULE_FIELD(column_main_part_profile_type),
                                 RULE_FIELD(column_main_part_name),
                                 RULE_FIELD(column_sec_part_profile_type),
                                 RULE_FIELD(column_sec_part_name),
                                 RULE_FIELD(column_pop_mark_location),
                                 RULE_FIELD(column_move_to_flange),
                                 RULE_FIELD(column_edge_distance),
                                 RULE_FIELD(column_secondary_pop_marks),
                                 {}};

int send(const char* command) { return diaGetDialogManager()->SendCommand(dialogName, command) ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }

class diaPopMarkSettings_ci : public diaCommonDialog_ci {
public:
    diaPopMarkSettings_ci(const DString_c& dialog, const DString_c& definition) : diaCommonDialog_ci(dialog, definition) {
        if (!Display(&record)) return;
        FillAttributeFileOptionMenu("get_menu", ".ncp");
        table.emplace("tablePopMarkSettings", m_FrameObject);
        // Needs the table made just before; UpdateFields then reads the check box that Display has
        // set from the record.
        Fill();
        UpdateFields();
    }

    bool OnCommand(const DString_c& command) override {
        if (!table) return false;
        if (command == "COMMAND_OK") {
            // If the rules do not fit, the dialog stays open with its rows, and neither the reset
            // nor the message happens.
            if (!Take()) return false;
            NcResetPopMarkRules();
            msgShowInfoLabel("albl_Pop_mark_settings_affect_numbering");
            return diaCloseDialogByName(m_Name);
        }
        // The rows are dropped with the dialog, and record.rules keeps the text of the last OK,
        // Save or load.
        if (command == "COMMAND_CANCEL") return diaCloseDialogByName(m_Name);
        // An empty initialiser gives a row with the default values of its type.
        if (command == "COMMAND_ADD_POP_MARK_SETTINGS") return table->AddRow({});
        if (command == "COMMAND_DELETE_POP_MARK_SETTINGS") return table->DeleteSelectedRows();
        if (command == "COMMAND_SAVE_POP_MARKS") {
            if (!Take()) return false;
            NcResetPopMarkRules();  // in force, as after Load
            return true;
        }
        // Does not return here: the command appears again in the condition below, because the
        // check box may have changed as well and the fields must follow it. The two sensitivity
        // commands skip Fill, so rows being edited are not replaced.
        if (command == "COMMAND_INITIALIZE_POP_MARKS") Fill();
        return (command == "COMMAND_SET_ADVANCED_OPTION_FOR_POP_MARKS_SENSITIVITY" || command == "COMMAND_INITIALIZE_POP_MARKS" ||
                command == "COMMAND_SET_POP_MARKS_HOLE_DIAMETER_SENSITIVITY") &&
               UpdateFields();
    }

private:
    void Fill() {
        // Without clearing, the rows would be appended to those already shown, and a second load
        // would double them.
        table->Clear();
        for (const ncPopMarkRule_t& rule : NcParsePopMarkRules(record.rules)) {
            dia_pop_mark_settings_table_t row;
            tools::CopyUtf8(row.column_main_part_profile_type, rule.mainCode);
            tools::CopyUtf8(row.column_main_part_name, rule.mainName);
            tools::CopyUtf8(row.column_sec_part_profile_type, rule.secondaryCode);
            tools::CopyUtf8(row.column_sec_part_name, rule.secondaryName);
            row.column_pop_mark_location = rule.position;
            row.column_move_to_flange = rule.flange;
            row.column_edge_distance = rule.edgeDistance;
            row.column_secondary_pop_marks = rule.forSecondary;
            table->AddRow(row);
        }
    }

    // Collects the table into record.rules and returns false if the fields cannot be read or the
    // text is too long.
    bool Take() {
        if (!diaFieldGetValues()) return false;
        std::string rules;
        // The values stand in the order of the members of ncPopMarkRule_t, with the edge distance
        // before the flange, whereas the list of fields has them the other way round. Each rule
        // ends with a semicolon, the last one too; an empty table gives an empty text.
        for (const dia_pop_mark_settings_table_t& row : table->GetRows())
            rules += NcPopMarkRuleText({row.column_main_part_profile_type, row.column_main_part_name, row.column_sec_part_profile_type,
                                        row.column_sec_part_name, row.column_pop_mark_location, row.column_edge_distance,
                                        row.column_move_to_flange, row.column_secondary_pop_marks != 0}) +
                     ";";
        // One byte is kept for the closing zero: with room for N bytes, a text of N - 1 fits and
        // one of N is refused. Refusing leaves the old rules whole, where cutting could leave half
        // a rule at the end.
        if (rules.size() >= sizeof record.rules) return false;
        tools::CopyUtf8(record.rules, rules);
        return true;
    }

    static bool UpdateFields() {
        // Asks the field and not the record, since the record does not follow a click until Take
        // has run.
        const bool isOn = diaIsCheckBoxOn("AdvancedOptionForPopMarksCheckButton");
        // checkbutton_722 and checkbutton_723 do not depend on the box and are left alone.
        for (const char* field : {"AdvancedPopMarkRotateOption", "HoleDiameterText", "checkbutton_721"}) diaFieldSetAttribute0(field, isOn);
        return true;
    }

    std::optional<ncRulesTable_c<dia_pop_mark_settings_table_t>> table;
};

int diaAddPopMarkCB(const char*) { return send("COMMAND_ADD_POP_MARK_SETTINGS"); }
int diaDeletePopMarkCB(const char*) { return send("COMMAND_DELETE_POP_MARK_SETTINGS"); }
// Opens the dialog itself, so it cannot go through send, which addresses a dialog that is already
// there.
int diaPopMarkCB(const char*) { return diaShowDialogByName(dialogName) ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }
int diaAdvOptForPopMarksRadioButtonCB(const char*) { return send("COMMAND_SET_POP_MARKS_HOLE_DIAMETER_SENSITIVITY"); }
int diaAdvOptForPopMarksCheckBoxCB(const char*) { return send("COMMAND_SET_ADVANCED_OPTION_FOR_POP_MARKS_SENSITIVITY"); }

}  // namespace

dia_pop_mark_settings_t* diaGetPopMarkRecord() { return &record; }
gr_resource_t diaPopMarkLayout() {
    // The rows of the table are not listed, since they are held in the single text rules. A new
    // member of the record that is to be part of the layout has to be added here too.
    static constexpr gr_resource_field_t layout[] = {GR_FIELD(dia_pop_mark_settings_t, AdvancedOptionForPopMarksCheckButton),
                                                     GR_FIELD(dia_pop_mark_settings_t, AdvancedPopMarkRotateOption),
                                                     GR_FIELD(dia_pop_mark_settings_t, HoleDiameterText),
                                                     GR_FIELD(dia_pop_mark_settings_t, checkbutton_721),
                                                     GR_FIELD(dia_pop_mark_settings_t, checkbutton_722),
                                                     GR_FIELD(dia_pop_mark_settings_t, checkbutton_723),
                                                     GR_FIELD(dia_pop_mark_settings_t, rules)};
    return {"dia_pop_mark_settings_t", layout};
}

// The reset comes first and does not depend on the dialog, so rules loaded into the record count
// even when no dialog takes the command. The result speaks of the dialog alone.
bool diaInitializePopMarks() {
    NcResetPopMarkRules();
    return send("COMMAND_INITIALIZE_POP_MARKS") == FNK_ERROR_OK;
}

DA_RECORD(dia_pop_mark_settings_t);
DA_DIALOG(diaPopMarkSettingsDialog, fields);
DIA_FACTORY(diaPopMarkSettings_ci);
DA_CALLBACK(diaPopMarkCB);
DA_CALLBACK(diaAddPopMarkCB);
DA_CALLBACK(diaDeletePopMarkCB);
DA_CALLBACK(diaAdvOptForPopMarksCheckBoxCB);
DA_CALLBACK(diaAdvOptForPopMarksRadioButtonCB);
