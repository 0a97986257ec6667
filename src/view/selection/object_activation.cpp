#include "view/selection/object_activation.h"

#include <algorithm>

#include "dialogs/object/dialog_dispatch.h"
#include "fenestra/commands.h"
#include "view/selection/selection_table.h"

void sel_update_object_dialog_cb(int id, int sub, int type, const Vector_c&) {
    constexpr int withDialog[] = {3,  4,  5,  6,   13,  14,  51,  52,  53,  54,  55,  63,  64,  65,  86,  87,  88,  91,  92,  93,  95,
                                  96, 97, 98, 104, 105, 106, 113, 114, 154, 163, 164, 165, 186, 187, 191, 192, 193, 196, 197, 198, 900011};
    constexpr int pourBreak = 59, pourObject = 110;
    const bool hasDialog = std::ranges::find(withDialog, type) != std::end(withDialog);
    if (hasDialog && sub) selt_select_object(FNK_EVENT_SELECT, id, sub, type);
    if (hasDialog || type == pourBreak || type == pourObject) dia_set_dialog_from_object(id, sub, type, "");
}
