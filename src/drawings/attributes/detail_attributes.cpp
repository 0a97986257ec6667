/*
 * Empties the label fields of the detail dialog when the selection changes, and tells from the
 * stored set which shape a new boundary has. The hook is added during static initialisation, and
 * the selection listener only when the dialog is filled for the first time.
 */
#include "drawings/attributes/detail_attributes.h"

#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/selection/selection_info.h"

namespace {

void grDetailDialogSelectionCB() { detail_dial_clear_label_fields(); }

int dialogFilled(gr_attr_dialog_t*) {
    // A static local, so the listener is added once however often the dialog is displayed.
    static const bool isListening = grseAddSelectionChangeListener(grDetailDialogSelectionCB);
    return isListening;
}
const bool isHooked = grAddDialogHooks({.pDisplayCB = dialogFilled}, {"detail_dial"});

}  // namespace

bool gratIsDetailBoundaryRectangle() {
    const gr_attr_dialog_t* row = FindAttributeDialog("detail_dial");
    return row && static_cast<const gr_detail_at_t*>(row->pStoredAttributes)->SymbolShape == 1;
}

bool detail_dial_clear_label_fields() {
    if (!diaIsDialogDisplayed("detail_dial")) return false;
    const diaCurrentDialogScope_c scope{"detail_dial"};
    constexpr int32_t off = 0;
    return diaSetFieldValue("aIndexText", "") && diaSetFieldValue("IndexText_en", &off);
}
