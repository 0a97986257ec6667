/*
 * Reads the placing mode from the stored set of a dialog, whose name decides as which record the
 * set is read; a dialog without a stored set gives 0.
 */
#include "drawings/attributes/placing_mode.h"

#include <string_view>

#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/properties/attribute_records.h"

namespace {

template <class Set>
const Set& storedIn(const gr_attr_dialog_t& row) {
    return *static_cast<const Set*>(row.pStoredAttributes);
}

}  // namespace

int gratGetPlacingMode(const char* dialog) {
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (!row || !row->pStoredAttributes) return 0;
    const std::string_view name = dialog;
    if (name == "wld_dial") return storedIn<gr_wld_at_t>(*row).wldpl.weld_placing_mode;
    // Names not mentioned here are read as gr_text_at_t, so they have to be dialogs with that
    // record.
    return name == "note_dial" ? storedIn<gr_mark_at_t>(*row).txpl.text_placing_mode : storedIn<gr_text_at_t>(*row).txpl.text_placing_mode;
}
