// Properties of drawings: what a drawing is once made for can't be chosen while it is open.

#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "plana/drawings.h"

namespace {

int dialogFilled(gr_attr_dialog_t* row) {
    const diaCurrentDialogScope_c scope{row->pDialogName};
    const bool isForNewOnes = !drawings::Drawings_i::Get()->gr_get_drawing_visibility();
    for (const char* field : {"txtFldSheetNumber", "txtFldSheetNumber_en", "gr_cudraw_sheet_number", "gr_cudraw_sheet_number_en",
                              "optionmenu_3950", "gr_cudraw_bound_type_en"})
        diaSetFieldAttributeFlag(field, diaFieldSensitive, isForNewOnes);
    return 1;
}
[[maybe_unused]] const bool isHooked = grAddDialogHooks({.pDisplayCB = dialogFilled}, {"adraw_dial", "cudraw_dial"});

}  // namespace
