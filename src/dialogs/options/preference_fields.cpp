/*
 * Fills and checks fields that several dialogs have in common, working on whichever dialog is
 * current. For bolts the order is standard menu, standard, size menu, size, because the sizes
 * depend on the standard that the field shows. The angle callbacks correct what was typed and
 * write it back, or refuse it. The switch for direct modification is kept in step across check
 * box, toolbar and options.
 */
#include "dialogs/options/preference_fields.h"

#include <algorithm>
#include <cmath>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/option_menus.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/parts/bolt_fields.h"
#include "fundora/conversion.h"
#include "indexa/bolts.h"

namespace {

constexpr int refused = 12;

int write(const char* field, double value) { return kit_dad_setfieldvalue(field, &value); }

int diaJointboltStandardCB() {
    diaFillBoltSizeMenu();
    return 0;
}

// Not every dialog with a bolt size has studs, hence the test for the field.
int diaJointboltSizeCB() {
    if (kit_dad_existfield("optMnuStudLength")) dia_screw_fill_stud_length_menu();
    return 0;
}

int diaPreferenceDialogCancelBCB() {
    diaCloseDialogByName("diaSelectMaterialDialog");
    return 0;
}

}  // namespace

// --- Bolts

int diaFillBoltStandardMenu() {
    dia_screw_fill_standard_menu();
    // The bolt dialog has the same menu. It is made current for this block, and what it showed is
    // written back, since refilling the menu would lose the choice.
    if (const diaCurrentDialogScope_c scope{diaBoltDialog}) {
        const dia_screw_attr_t shown = dia_screw_read_fields();
        dia_screw_fill_standard_menu();
        dia_screw_write_fields(shown);
    }
    return 1;
}

int diaFillBoltSizeMenu() {
    std::string standard;
    if (!diaFieldGetString("sp_standard", standard)) return 0;
    std::vector<std::string> sizes = dia_screw_format_size_list(catalogs::BoltCatalog_i::Get()->GetSizes(standard));
    // "Default" comes before the catalogue's sizes and is there even when the standard has none.
    sizes.insert(sizes.begin(), diaGetLabelText("albl_Default"));
    diaSetOptionMenuTexts("sp_size", sizes);
    return diaSetBoltSizeField();
}

int diaSetBoltSizeField() {
    // The option holds millimetres or a word. Under imperial input 20 is looked for as "M20"; a
    // text without a positive number is set as it is.
    std::string size = optOptions_c::Get().GetString("QZ_BOLT_SIZE");
    if (const double diameter = DString_c(size).ToDouble(); diameter > 0 && conversion::get_use_imperial_units_input())
        size = dia_screw_format_size(diameter);  // as the menu has it
    diaFieldSetString("sp_size", size);
    return 1;
}

int diaSetBoltStandardField(const char* standard) {
    // Stops at the first step that fails. The standard can be chosen once its menu is filled, and
    // the size menu reads it from the field.
    return standard && diaFillBoltStandardMenu() && diaFieldSetString("sp_standard", standard) && diaFillBoltSizeMenu();
}

// --- Angles

int diaFormatProjectNorthValueCB(const char* dialog, const char* field) {
    double angle = 0;
    if (!dialog || !field || !diaGetFieldValue(field, &angle) || !std::isfinite(angle)) return refused;
    // 450 becomes 90 and -450 becomes -90, then 270. Exactly 360 stays, while -360 turns into 0.
    if (std::abs(angle) > 360) angle = std::fmod(angle, 360);
    return write(field, angle < 0 ? angle + 360 : std::abs(angle));  // never -0
}

int diaFormatSkewLimitValueCB(const char* dialog, const char* field) {
    constexpr std::string_view beams = "BeamSkewLimit", columns = "ColumnSkewLimit";
    if (!dialog || !field || (field != beams && field != columns)) return refused;
    const char* const other = (field == beams ? columns : beams).data();
    double limit = 0, otherLimit = 0;
    // Written as a negation so that NaN is refused, too.
    if (!diaGetFieldValue(field, &limit) || !(limit >= 0 && limit <= 90) || !diaGetFieldValue(other, &otherLimit)) return refused;
    // The limit just typed wins and the other gives way: beams at 40 raise columns from 30 to 40,
    // columns at 20 lower beams from 30 to 20.
    return (field == beams ? limit > otherLimit : limit < otherLimit) ? write(other, limit) : 0;
}

// --- Direct modification

bool diaGetDirectModificationSwitch() {
    // The toolbar button tells the state; if the kit can't read it, the switch counts as off.
    int32_t on = 0;
    return kit_daf_gettooloptionvalue("main_frame", "DirectModificationButton", &on) == FNK_ERROR_OK && on;
}

void diaSetDirectModificationSwitch(bool on) {
    const int32_t value = on;
    diaSetCheckValue("DirectModificationOption", value);
    kit_daf_settooloptionvalue("main_frame", "DirectModificationButton", &value);
    for (const char* option : {"QZ_ENABLE_DIRECT_MANIPULATION_MODIFICATION_ON_SELECTION", "QZ_ENABLE_PLACING_TOOL"})
        optOptions_c::Get().SetBool(option, on);
}

DA_CALLBACK(diaJointboltStandardCB);
DA_CALLBACK(diaJointboltSizeCB);
DA_CALLBACK(diaFormatProjectNorthValueCB);
DA_CALLBACK(diaFormatSkewLimitValueCB);
DA_CALLBACK(diaPreferenceDialogCancelBCB);
