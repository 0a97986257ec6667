// What a hard stamp is put together from: the rows of its tables, and the dialogs that ask for a text, an attribute or a symbol.

#include <algorithm>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fabrication/dialogs/nc_tables.h"
#include "fabrication/nc/nc_run_record.h"
#include "fundora/text.h"

// One record serves all three prompts; the field lists below choose which of its members a dialog
// shows.
struct dia_nc_stamp_value_t {
    char txtText[256] = "";
    char symbol_io[80] = "bramix";
    int32_t symbol_number = 1;
};

namespace {

constexpr char settingsDialog[] = "diaNCFileSettingsDialog";

struct Element_s {
    int kind;
    const char* label;
};
// The order here is the order in which NcStampElements offers the kinds. NcStampRow finds its
// label by kind, so the order may change without harm to it.
constexpr Element_s elements[] = {{NC_STAMP_PROJECT, "albl_Project_number"},
                                  {NC_STAMP_LOT, "albl_Lot_number"},
                                  {NC_STAMP_PHASE, "albl_Phase"},
                                  {NC_STAMP_PART_POS, "albl_Part_position"},
                                  {NC_STAMP_ASSEMBLY_POS, "albl_Assembly_position"},
                                  {NC_STAMP_MATERIAL, "albl_Material"},
                                  {NC_STAMP_FINISH, "albl_Finish"},
                                  {NC_STAMP_ATTRIBUTE, "albl_User_defined_attribute"},
                                  {NC_STAMP_TEXT, "albl_Text"},
                                  {NC_STAMP_SYMBOL, "albl_Symbol"}};

#define VALUE_FIELD(name) DA_FIELD(dia_nc_stamp_value_t, #name, name)
// The first list serves two dialogs, since a free text and the name of an attribute are both typed
// into txtText.
constexpr da_field_t textFields[] = {VALUE_FIELD(txtText), {}}, symbolFields[] = {VALUE_FIELD(symbol_io), VALUE_FIELD(symbol_number), {}};

// Asks for the value of one stamp element. The row arrives through OnCommandData, is shown in the
// fields, and goes back to the settings dialog by Ok as a new element or by COMMAND_MODIFY as a
// changed one. A derived dialog overrides ShowRow and ValueOfRow, which must convert in opposite
// directions.
class diaHardStampPromptDialog_ci : public diaCommonDialog_ci {
public:
    diaHardStampPromptDialog_ci(const DString_c& dialog, const DString_c& definition) : diaCommonDialog_ci(dialog, definition) {
        Display(&value);
    }

    bool OnCommandData(const DString_c& command, void* data) override {
        // The command tells both what is to be done and which button is shown: OK for a new
        // element, Modify for one that is there already.
        const bool isNew = command == "SET_OK_VISIBLE";
        if (!data || (!isNew && command != "SET_OK_INVISIBLE")) return false;
        // The row is copied, so the sender's data need not outlive this call.
        row = *static_cast<dia_hardstamp_content_t*>(data);
        // Resetting first clears what an earlier use left behind and gives ShowRow its defaults to
        // fall back on.
        value = {};
        ShowRow();
        diaFieldSetValues();
        return diaFieldSetAttribute1("pushButtonOk", isNew) && diaFieldSetAttribute1("pushButtonModify", !isNew);
    }
    bool Ok() override { return Send("COMMAND_ADD_STAMP_ELEMENT"); }
    bool OnCommand(const DString_c& command) override {
        // The result reaches diaModifyValueBCB, which closes the dialog only on success.
        return command == "COMMAND_MODIFY" ? Send("COMMAND_CHANGE_STAMP_ELEMENT") : diaCommonDialog_ci::OnCommand(command);
    }

protected:
    virtual void ShowRow() { tools::CopyUtf8(value.txtText, row.value); }
    virtual std::string ValueOfRow() const { return value.txtText; }

    dia_nc_stamp_value_t value;
    dia_hardstamp_content_t row;

private:
    bool Send(const char* command) {  // without a value the dialog stays
        if (!diaFieldGetValues() || ValueOfRow().empty()) return false;
        // Kind and row number are kept from the row received, so that a changed element can be
        // matched to its line; the shown text is built anew from the new value.
        row = NcStampRow(row.kind, ValueOfRow(), row.row);
        return diaGetDialogManager()->SendCommandData(settingsDialog, command, &row);
    }
};

using diaHardStampText_ci = diaHardStampPromptDialog_ci;
using diaHardStampUserDefined_ci = diaHardStampPromptDialog_ci;

class diaHardStampSymbol_ci : public diaHardStampPromptDialog_ci {  // "bramix@12"
public:
    using diaHardStampPromptDialog_ci::diaHardStampPromptDialog_ci;

protected:
    void ShowRow() override {
        const std::string symbol = row.value;
        // The last '@' divides the two, so a name may hold one itself: "a@b@12" gives "a@b" and
        // 12.
        const size_t at = symbol.rfind('@');
        // A row without '@', such as a new one with an empty value, keeps the default symbol and
        // number.
        if (at == symbol.npos) return;
        tools::CopyUtf8(value.symbol_io, symbol.substr(0, at));
        // A number that can't be read becomes 1.
        value.symbol_number = tools::ReadInteger(symbol.substr(at + 1)).value_or(1);
    }
    std::string ValueOfRow() const override {
        // An empty name gives an empty value, whatever the number, and Send then refuses it.
        return *value.symbol_io ? std::string(value.symbol_io) + "@" + std::to_string(value.symbol_number) : "";
    }
};

// Has the dialog send its change first and closes it after that, as the fields are still needed
// for the sending. If the change is refused, the dialog stays open with what the user typed.
int diaModifyValueBCB(const char* dialog) {
    const bool isDone = diaGetDialogManager()->SendCommand(dialog, "COMMAND_MODIFY");
    if (isDone) diaCloseDialogByName(dialog);
    return isDone ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

}  // namespace

// Builds the row along with the text that the table shows. A text "ABC" is shown as it is, an
// attribute "ABC" as "<< ABC >>", and a kind that needs no value as its label between the same
// marks.
dia_hardstamp_content_t NcStampRow(int kind, const std::string& value, int number) {
    dia_hardstamp_content_t row;
    row.row = number;
    row.kind = kind;
    tools::CopyUtf8(row.value, value);
    std::string shown = value;
    const auto element = std::ranges::find(elements, kind, &Element_s::kind);
    // Kinds with a dialog show their value; the label stands in only where there is none to ask
    // for. A kind missing from the list keeps the value too.
    if (!NcStampDialog(kind) && element != std::end(elements)) shown = diaGetLabelText(element->label);
    if (kind != NC_STAMP_TEXT && kind != NC_STAMP_SYMBOL) shown = "<< " + shown + " >>";
    tools::CopyUtf8(row.shown, shown);
    return row;
}

// These rows are choices, not finished elements: value is empty, row is 0, and the label stands
// without the "<< >>" that NcStampRow adds.
std::vector<dia_hardstamp_content_t> NcStampElements() {
    std::vector<dia_hardstamp_content_t> rows;
    for (const Element_s& element : elements) {
        dia_hardstamp_content_t& row = rows.emplace_back();
        row.kind = element.kind;
        tools::CopyUtf8(row.shown, diaGetLabelText(element.label));
    }
    return rows;
}

// NcStampRow also relies on the null result, to tell the kinds that are shown by their label.
const char* NcStampDialog(int kind) {
    return kind == NC_STAMP_TEXT        ? "dia_nc_text"
           : kind == NC_STAMP_ATTRIBUTE ? "dia_nc_user_defined"
           : kind == NC_STAMP_SYMBOL    ? "dia_nc_symbol"
                                        : nullptr;
}

DA_RECORD(dia_nc_stamp_value_t);
DA_DIALOG(dia_nc_text, textFields);
DA_DIALOG(dia_nc_user_defined, textFields);
DA_DIALOG(dia_nc_symbol, symbolFields);
DIA_FACTORY(diaHardStampText_ci);
DIA_FACTORY(diaHardStampUserDefined_ci);
DIA_FACTORY(diaHardStampSymbol_ci);
DA_CALLBACK(diaModifyValueBCB);
