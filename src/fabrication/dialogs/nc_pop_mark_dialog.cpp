// What becomes of the marks at which studs and secondary parts are welded.

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/nc/nc_hole_changes.h"

namespace {

constexpr char dialogName[] = "diaPopMarkSettingsDialog";

dia_pop_mark_settings_t record;

#define MARK_FIELD(name) DA_FIELD(dia_pop_mark_settings_t, #name, name)
constexpr da_field_t fields[] = {MARK_FIELD(AdvancedOptionForPopMarksCheckButton),
                                 MARK_FIELD(AdvancedPopMarkRotateOption),
                                 MARK_FIELD(HoleDiameterText),
                                 MARK_FIELD(checkbutton_721),
                                 MARK_FIELD(checkbutton_722),
                                 MARK_FIELD(get_menu),
                                 MARK_FIELD(saveas_file),
                                 {}};

void apply() {
    ncMarkSettings_t& marks = NcMarkSettings();
    marks.rotate = record.AdvancedOptionForPopMarksCheckButton ? record.AdvancedPopMarkRotateOption : 0;
    marks.holeDiameter = record.HoleDiameterText;
    marks.deletesOverlapping = record.checkbutton_721;
    marks.marksHoles = record.checkbutton_722;
}

int send(const char* command) { return diaGetDialogManager()->SendCommand(dialogName, command) ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }

class diaPopMarkSettings_ci : public diaCommonDialog_ci {
public:
    diaPopMarkSettings_ci(const DString_c& dialog, const DString_c& definition) : diaCommonDialog_ci(dialog, definition) {
        if (!Display(&record)) return;
        FillAttributeFileOptionMenu("get_menu", ".ncp");
        UpdateFields();
    }

    bool OnCommand(const DString_c& command) override {
        if (command == "COMMAND_OK") return diaFieldGetValues() && (apply(), diaCloseDialogByName(m_Name));
        if (command == "COMMAND_CANCEL") return diaCloseDialogByName(m_Name);
        return (command == "COMMAND_SET_ADVANCED_OPTION_FOR_POP_MARKS_SENSITIVITY" || command == "COMMAND_INITIALIZE_POP_MARKS") &&
               UpdateFields();
    }

private:
    static bool UpdateFields() {
        const bool isOn = diaIsCheckBoxOn("AdvancedOptionForPopMarksCheckButton");
        for (const char* field : {"AdvancedPopMarkRotateOption", "HoleDiameterText", "checkbutton_721"}) diaFieldSetAttribute0(field, isOn);
        return true;
    }
};

int diaPopMarkCB(const char*) { return diaShowDialogByName(dialogName) ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }
int diaAdvOptForPopMarksCheckBoxCB(const char*) { return send("COMMAND_SET_ADVANCED_OPTION_FOR_POP_MARKS_SENSITIVITY"); }

}  // namespace

dia_pop_mark_settings_t* diaGetPopMarkRecord() { return &record; }
gr_resource_t diaPopMarkLayout() {
    static constexpr gr_resource_field_t layout[] = {
        GR_FIELD(dia_pop_mark_settings_t, AdvancedOptionForPopMarksCheckButton),
        GR_FIELD(dia_pop_mark_settings_t, AdvancedPopMarkRotateOption), GR_FIELD(dia_pop_mark_settings_t, HoleDiameterText),
        GR_FIELD(dia_pop_mark_settings_t, checkbutton_721), GR_FIELD(dia_pop_mark_settings_t, checkbutton_722)};
    return {"dia_pop_mark_settings_t", layout};
}

bool diaInitializePopMarks() {
    apply();
    return send("COMMAND_INITIALIZE_POP_MARKS") == FNK_ERROR_OK;
}

DA_RECORD(dia_pop_mark_settings_t);
DA_DIALOG(diaPopMarkSettingsDialog, fields);
DIA_FACTORY(diaPopMarkSettings_ci);
DA_CALLBACK(diaPopMarkCB);
DA_CALLBACK(diaAdvOptForPopMarksCheckBoxCB);
