/*
 * Decides for which concrete parts the pour phase can be entered, and reads from the options how
 * new concrete parts are numbered.
 */
#include "dialogs/parts/concrete_parts.h"

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"

bool dia_pour_phase_allowed(int castUnitType) {
    // Type 1 has it in any case, type 0 only with the option on, and any other number never.
    return castUnitType == 1 || (castUnitType == 0 && optOptions_c::Get().GetBool("QZ_ENABLE_PRECAST_CONTINUOUS_CONCRETE"));
}

void dia_set_pour_phase_sensitivity(int castUnitType) {
    for (const char* field : {"checkbutton_pour_phase", "pour_phase"})
        diaSetFieldAttributeFlag(field, diaFieldSensitive, dia_pour_phase_allowed(castUnitType));
}

int diaCastUnitTypeCB(const char* dialog, const char* field, const char* toggle) {
    if (int32_t type = 0; diaGetFieldValue("optionmenu_cast_unit_type", &type)) dia_set_pour_phase_sensitivity(type);
    return diaEnableOnCB(dialog, field, toggle);
}
DA_CALLBACK(diaCastUnitTypeCB);

std::string dia_concrete_part_prefix() {
    const std::string prefix = optOptions_c::Get().GetString("QZ_CONCRETE_PART_NUMBERING_PREFIX");
    // An option left empty gives the label text of the dialogs' language file instead.
    return prefix.empty() ? diaGetLabelText("albl_Concrete") : prefix;
}

int dia_concrete_part_start_number() { return optOptions_c::Get().GetInt("QZ_CONCRETE_PART_NUMBERING_START_NUMBER"); }
