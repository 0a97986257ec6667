/*
 * Lists names in a kit dialog and hands the chosen one to a callback, after diaShowChoiceList has
 * returned. Names and callback wait in two variables of the module, so a second call replaces
 * those of the first.
 */
#include "dialogs/object/choice_list.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/controls/table_control.h"

namespace {

constexpr char dialog[] = "choice_list", list[] = "choices";
std::vector<std::string> offered;
std::function<void(const std::string&)> receiver;

int choose() {
    const std::vector<int> keys = diaListGetSelectedItemVector(list);
    if (keys.empty()) return 0;
    diaDeleteKitDialog(dialog);
    // The dialog is gone and the receiver emptied before the call, so the callback may itself show
    // a new list. It gets a copy of the name, since a new list replaces the offered ones. Keys
    // count from 1: key 3 is offered[2].
    std::exchange(receiver, {})(std::string(offered[keys[0] - 1]));
    return 0;
}

}  // namespace

int diaShowChoiceList(const char* titleKey, const std::vector<std::string>& names, const std::string& marked,
                      std::function<void(const std::string&)> onChoice) {
    if (!onChoice || !diaShowKitDialog(dialog, dialog, nullptr)) return 0;
    offered = names;
    receiver = std::move(onChoice);
    diaSetFrameTitle(dialog, diaGetLabelText(titleKey));
    kit_dao_setattributes(diaFindKitObject(diaFindDialogObject(dialog), "choose"), {{"PCALLBACK", da_bind<choose>}});
    kit_dao_setattributes(diaFindKitObject(diaFindDialogObject(dialog), list), {{"ACTIVATECALLBACK", da_bind<choose>}});

    std::vector<const char*> texts;
    for (const std::string& name : names) texts.push_back(name.c_str());
    std::vector<int> keys(names.size());
    std::iota(keys.begin(), keys.end(), 1);
    kit_dad_listsetitems(list, texts.data(), keys.data(), int(keys.size()));
    if (const auto found = std::ranges::find(names, marked); found != names.end())
        diaListSelectItems(list, 1, &keys[found - names.begin()]);
    return 1;
}
