// Properties of drawings: what a drawing is once made for can't be chosen while it is open.

#include <string>

#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "plana/drawings.h"

namespace {

// Shows or hides a button together with its check box, whose name is the button's plus "_en". The
// caller has to make the dialog current first, since the fields are named without it.
void showPourBreaks(const char* button) {
    const bool isOn = optOptions_c::Get().GetBool("QZ_ENABLE_POUR_MANAGEMENT");
    for (const std::string& field : {std::string(button), std::string(button) + "_en"})
        diaSetFieldAttributeFlag(field.c_str(), diaFieldVisible, isOn);
}

// Sheet number and bound type go into the key a drawing is registered by, so these fields take
// input while no drawing is open and are greyed otherwise.
int dialogFilled(gr_attr_dialog_t* row) {
    const diaCurrentDialogScope_c scope{row->pDialogName};
    const bool isForNewOnes = !drawings::Drawings_i::Get()->gr_get_drawing_visibility();
    for (const char* field : {"txtFldSheetNumber", "txtFldSheetNumber_en", "gr_cudraw_sheet_number", "gr_cudraw_sheet_number_en",
                              "optionmenu_3950", "gr_cudraw_bound_type_en"})
        diaSetFieldAttributeFlag(field, diaFieldSensitive, isForNewOnes);
    showPourBreaks("gr_adraw_pourbreaks");
    return 1;
}
int generalFilled(gr_attr_dialog_t* row) {
    const diaCurrentDialogScope_c scope{row->pDialogName};
    showPourBreaks("gr_gdraw_pourbreaks");
    return 1;
}
// Initialising this constant registers the hooks at program start; nothing reads its value.
[[maybe_unused]] const bool isHooked = grAddDialogHooks({.pDisplayCB = dialogFilled}, {"adraw_dial", "cudraw_dial"}) &&
                                       grAddDialogHooks({.pDisplayCB = generalFilled}, {"gdraw_dial"});

}  // namespace
