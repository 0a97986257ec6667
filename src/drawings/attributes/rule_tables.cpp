/*
 * Enables the rule buttons by the selected position, counted from 1: at 3 of 3 rows just
 * btnMoveDown is off, at 0 all four are.
 */
#include "drawings/attributes/rule_tables.h"

#include "base/kit/dialog_kit_helpers.h"

void grat_table_update_rule_buttons(int selected, int count) {
    diaSetFieldAttributeFlag("btnRemoveRule", diaFieldSensitive, selected > 0);
    diaSetFieldAttributeFlag("btnEditRule", diaFieldSensitive, selected > 0);
    diaSetFieldAttributeFlag("btnMoveUp", diaFieldSensitive, selected > 1);
    diaSetFieldAttributeFlag("btnMoveDown", diaFieldSensitive, selected > 0 && selected < count);
}
