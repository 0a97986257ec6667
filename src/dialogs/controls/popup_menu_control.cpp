/*
 * Finds a popup menu by name and adds items and separators to it or empties it. An item gets its
 * callback through an action object, which is created once and shared by later items with the same
 * callback name and parameter.
 */
#include "dialogs/controls/popup_menu_control.h"

#include "base/kit/fenestra_interface.h"
#include "fundora/log.h"

namespace {
constexpr int root = 1;
}

diaCommonPopupMenuControl_ci::diaCommonPopupMenuControl_ci(const DString_c& popupName)
    : popup(kit_dao_findobject(root, "popupmenu", popupName, 0)) {}

bool diaCommonPopupMenuControl_ci::SetItemLabelKey(const DString_c& labelKey) { return SetItemLabel(kit_das_getstring(labelKey)); }

int diaCommonPopupMenuControl_ci::AddItem(da_handler_t callback, const char* callbackName) {
    if (!callback || !callbackName) return 0;
    const int item = dao_createobject(popup, "suboption", name, 0, {{"LABEL", label.String()}});
    // The parameter is part of the action's name: "open" with "1" and with "2" makes the actions
    // "open1" and "open2".
    const std::string action = callbackName + parameter.String();  // one for all items that do the same
    if (!kit_dao_findobject(root, "action", action.c_str(), 0))
        dao_createobject(root, "action", action.c_str(), 0, {{"PCALLBACK", callback}, {"CALLBACKPARAMETER", parameter.String()}});
    if (kit_dao_setattributes(item, "ACTION", action) != FNK_ERROR_OK) logPrintf(1, "Error: AddSubOption cannot add action to suboption\n");
    return item;
}

bool diaCommonPopupMenuControl_ci::AddSeparator(int position) { return dao_createobject(popup, "separator", "separator", position, {}); }

bool diaCommonPopupMenuControl_ci::Clear() {
    while (const int item = popup ? kit_dao_findobject(popup, nullptr, nullptr, 0) : 0)
        if (kit_dao_deleteobject(item) != FNK_ERROR_OK) break;
    return true;
}
