// Which lines the header of the NC files has, in which order, and its free texts.

#include <optional>
#include <sstream>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/dialogs/nc_tables.h"
#include "fabrication/nc/nc_settings.h"
#include "fundora/text.h"

namespace {

// Lets the user order the lines of the NC file header and enter its four free texts. The order
// travels as text: codesOf turns record.lines into codes for the table, and Take writes the codes
// of the table back. Changes made in the table touch nothing else until OK or Save calls Take and
// then apply, which copies the record into the settings that NcHeaderSettings returns. That order
// matters, because apply reads the record and not the table.
constexpr char dialogName[] = "diaNcHeaderSettingsDialog", tableName[] = "NcHeaderSettingsTable";

dia_nc_header_settings_t record;

#define HEADER_FIELD(name) DA_FIELD(dia_nc_header_settings_t, #name, name)
constexpr da_field_t fields[] = {HEADER_FIELD(aTextInfoOneOnPiece),
                                 HEADER_FIELD(aTextInfoTwoOnPiece),
                                 HEADER_FIELD(aTextInfoThreeOnPiece),
                                 HEADER_FIELD(aTextInfoFourOnPiece),
                                 HEADER_FIELD(get_menu),
                                 HEADER_FIELD(saveas_file),
                                 DA_FIELD(dia_nc_header_settings_table_t, "colSelectedElement", label),
                                 {}};

// Reads whole numbers parted by blanks and stops at the first word that is none: "3 1 2 " gives 3,
// 1, 2, while "3 x 2" gives 3 alone. If nothing can be read, the default order is returned, so the
// result follows the defaults for an empty record.
std::vector<int> codesOf(const char* text) {
    std::istringstream words(text);
    std::vector<int> codes{std::istream_iterator<int>(words), {}};
    return codes.empty() ? ncHeaderSettings_t().lines : codes;
}

void apply() {
    NcHeaderSettings().lines = codesOf(record.lines);
    // The place in the list decides which text is which, so the four must stay in this order.
    NcHeaderSettings().texts = {record.aTextInfoOneOnPiece, record.aTextInfoTwoOnPiece, record.aTextInfoThreeOnPiece,
                                record.aTextInfoFourOnPiece};
}

int send(const char* command) { return diaGetDialogManager()->SendCommand(dialogName, command) ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }

class diaNcHeaderSettings_ci : public diaCommonDialog_ci {
public:
    diaNcHeaderSettings_ci(const DString_c& dialog, const DString_c& definition) : diaCommonDialog_ci(dialog, definition) {
        if (!Display(&record)) return;
        FillAttributeFileOptionMenu("get_menu", ".nch");
        table.emplace(tableName, m_FrameObject);
        table->Fill(codesOf(record.lines));
    }

    bool OnCommand(const DString_c& command) override {
        if (!table) return false;
        // The record is taken over and put in force before the dialog closes, while its fields can
        // still be read.
        if (command == "COMMAND_OK") {
            if (!Take()) return false;
            apply();
            return diaCloseDialogByName(m_Name);
        }
        // Closes without Take, so the order in the table is dropped and record.lines stays as it
        // was.
        if (command == "COMMAND_CANCEL") return diaCloseDialogByName(m_Name);
        if (command == "COMMAND_DEFAULT_VALUES") {
            // Fills the table only; the record and the settings in force keep their old order
            // until OK or Save.
            table->Fill(ncHeaderSettings_t().lines);
            return true;
        }
        if (command == "COMMAND_MOVE_UP") return table->MoveSelected(-1);
        if (command == "COMMAND_MOVE_DOWN") return table->MoveSelected(1);
        if (command == "COMMAND_INITIALIZE_NC_HEADER") {
            table->Fill(codesOf(record.lines));
            return true;
        }
        // Both an unknown command and a failed Take end here with false.
        if (command != "COMMAND_SAVE_NC_HEADER" || !Take()) return false;
        apply();  // in force, as after Load
        return true;
    }

private:
    bool Take() {
        diaFieldGetValues();
        std::string text;
        // Each code is followed by a blank, the form that codesOf reads. A table without codes
        // gives an empty text, which codesOf later turns into the default order.
        for (const int code : table->GetCodes()) text += std::to_string(code) + ' ';
        tools::CopyUtf8(record.lines, text);
        return true;
    }

    std::optional<diaNcHeaderSettingsTableControl_ci> table;
};

int diaDefaultValuesCB(const char*) { return send("COMMAND_DEFAULT_VALUES"); }
int diaMoveHeaderUpCB(const char*) { return send("COMMAND_MOVE_UP"); }
int diaMoveHeaderDownCB(const char*) { return send("COMMAND_MOVE_DOWN"); }

}  // namespace

dia_nc_header_settings_t* diaGetNcHeaderRecord() { return &record; }

gr_resource_t diaNcHeaderLayout() {
    static constexpr gr_resource_field_t layout[] = {
        GR_FIELD(dia_nc_header_settings_t, lines), GR_FIELD(dia_nc_header_settings_t, aTextInfoOneOnPiece),
        GR_FIELD(dia_nc_header_settings_t, aTextInfoTwoOnPiece), GR_FIELD(dia_nc_header_settings_t, aTextInfoThreeOnPiece),
        GR_FIELD(dia_nc_header_settings_t, aTextInfoFourOnPiece)};
    return {"dia_nc_header_settings_t", layout};
}

// Puts the record in force first, so the header settings are renewed even if the dialog does not
// take the command. The result tells only whether it did.
bool diaInitializeNcHeaders() {
    apply();
    return send("COMMAND_INITIALIZE_NC_HEADER") == FNK_ERROR_OK;
}

DA_RECORD(dia_nc_header_settings_t);
DA_DIALOG(diaNcHeaderSettingsDialog, fields);
DIA_FACTORY(diaNcHeaderSettings_ci);
DA_CALLBACK(diaDefaultValuesCB);
DA_CALLBACK(diaMoveHeaderUpCB);
DA_CALLBACK(diaMoveHeaderDownCB);
