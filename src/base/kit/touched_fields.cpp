#include "base/kit/touched_fields.h"

#include <algorithm>
#include <deque>
#include <set>
#include <string_view>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/enter_key.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/tool_fields.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "base/model_library.h"

namespace {

struct Shown_s {
    int object = 0;
    std::string tool{};  // whose values it shows in place of an object
    diaTicks_t ticks{};  // as they were when the fields were filled
    std::set<std::string> touched{}, taken{};
    bool isTouched = false;  // here or in another dialog that shows it, such as that of its user-defined attributes
    bool isTaken = false;
    bool isOpenedOn = false;  // the object, and not filled by "Get", which is for giving all of it to others

    bool IsBeside(const Shown_s& other) const { return object == other.object && tool == other.tool; }
};

std::map<std::string, Shown_s> shownObjects;  // by dialog
int checks = 0;                               // that are running
std::string touchedTool;                      // whose Modify runs: the dialog of its user-defined attributes may never have been open

std::string currentDialog() {
    const char* const dialog = kit_dad_getcurrentdialog();
    return dialog ? dialog : "";
}

bool isOfUserAttributes(std::string_view toggle) {  // these have check boxes of their own
    return std::ranges::any_of(std::to_array<std::string_view>({"more_enable", "MoreEnable", "dia_more", "UserDefined"}),
                               [=](std::string_view word) { return toggle.find(word) != toggle.npos; });
}

diaTicks_t ticksOf(const std::string& dialog) {
    diaTicks_t ticks;
    if (dialog.empty()) return ticks;
    int32_t isOn = 0;
    for (const std::string& toggle : diaCheckBoxesBesideFields(dialog.c_str(), dialog.c_str()))
        if (!isOfUserAttributes(toggle) && diaGetFieldValue(toggle.c_str(), &isOn)) ticks[toggle] = isOn;
    return ticks;
}

bool isOneOfSeveral(int id, std::span<const int> objects) {  // of its type
    const int type = models().dbGetObjectType(id);
    const auto isLike = [=](int other) { return other != id && models().dbGetObjectType(other) == type; };
    return std::ranges::count(objects, id) && std::ranges::any_of(objects, isLike);
}

bool isTouchedTool(const std::string& dialog) {
    const auto found = shownObjects.find(dialog);
    return found != shownObjects.end() && !found->second.tool.empty() && found->second.isTouched;
}

}  // namespace

void diaNoteShownObject(int id) {
    const std::string dialog = currentDialog();
    diaNoteShownObject(dialog, id, id ? ticksOf(dialog) : diaTicks_t());
}

void diaNoteShownObject(const std::string& dialog, int id, const diaTicks_t& ticks) {
    const bool isOfTool = id == diaNextObject;
    shownObjects[dialog] = {
        .object = isOfTool ? 0 : id, .tool = isOfTool ? dialog : "", .ticks = ticks, .isOpenedOn = diaEnterModifies_c::IsMeant()};
}

void diaNoteOpenedFrom(const std::string& dialog, const std::string& caller) {
    if (diaIsOfTool(caller)) shownObjects[dialog].tool = caller;
}

bool diaIsOfTool(const std::string& dialog) {
    const auto found = shownObjects.find(dialog);
    return found != shownObjects.end() && !found->second.tool.empty();
}

void diaNoteTakenFields(const std::string& dialog) {
    const auto found = shownObjects.find(dialog);
    if (found == shownObjects.end() || (found->second.tool.empty() && !found->second.isOpenedOn)) return;
    const Shown_s taken = found->second;
    for (auto& [name, shown] : shownObjects) shown.isTaken |= shown.IsBeside(taken);
}

diaOnlyChecks_c::diaOnlyChecks_c() { ++checks; }
diaOnlyChecks_c::~diaOnlyChecks_c() { --checks; }

void diaNoteTouchedField(const std::string& dialog, const std::string& toggle) {
    const auto found = shownObjects.find(dialog);
    if (checks || found == shownObjects.end() || (!found->second.object && found->second.tool.empty())) return;
    for (auto& [name, shown] : shownObjects) {
        if (!shown.IsBeside(found->second)) continue;
        if (std::exchange(shown.isTaken, false)) shown.taken.merge(std::exchange(shown.touched, {}));
        shown.isTouched = true;
    }
    found->second.touched.insert(toggle);
}

diaTicks_t diaUntouchedTicks(const std::string& dialog, const diaTicks_t& now, std::span<const int> objects) {
    const auto found = shownObjects.find(dialog);
    const Shown_s shown = found != shownObjects.end() ? found->second : Shown_s{.tool = dialog};
    const bool isOfTool = !shown.tool.empty() || (!touchedTool.empty() && shown.object);
    if (objects.empty() || !(shown.isTouched || (!touchedTool.empty() && isOfTool))) return {};
    bool hasOwnTicks = false;
    diaTicks_t untouched;
    for (const auto& [toggle, isOn] : now) {
        if (shown.touched.contains(toggle)) continue;
        const auto before = shown.ticks.find(toggle);
        hasOwnTicks |= before != shown.ticks.end() && before->second != isOn && !shown.taken.contains(toggle);
        if (isOn) untouched[toggle] = isOn;
    }
    const bool areOthers = shown.isOpenedOn && shown.object && !std::ranges::count(objects, shown.object);
    return !hasOwnTicks && (isOfTool || areOthers || isOneOfSeveral(shown.object, objects)) ? untouched : diaTicks_t();
}

diaWithoutUntouched_c::diaWithoutUntouched_c(std::span<const int> objects)
    : dialog(currentDialog()), off(diaUntouchedTicks(dialog, ticksOf(dialog), objects)) {
    if (isTouchedTool(dialog)) touchedTool = dialog;
    constexpr int32_t none = 0;
    for (const auto& [toggle, isOn] : off) diaSetFieldValue(toggle.c_str(), &none);
}

diaWithoutUntouched_c::~diaWithoutUntouched_c() {
    if (touchedTool == dialog) touchedTool.clear();
    const diaCurrentDialogScope_c isDisplayed{dialog.c_str()};
    if (!isDisplayed) return;
    for (const auto& [toggle, isOn] : off) diaSetFieldValue(toggle.c_str(), &isOn);
}

void diaTellOfUntouched() {
    diaNoteTakenFields(currentDialog());
    const std::string text = msgGetText("info", "others_keep_untouched_fields"), told = diaUnreadInfo();
    if (told.find(text) == told.npos) msgShowInfoRaw(told.empty() ? text : told + ' ' + text);
}

std::vector<std::string> diaCheckBoxesBesideFields(const char* dialog, const char* object) {
    const int displayed = diaFindDialogObject(dialog), top = displayed ? displayed : kit_dao_findobject(1, nullptr, dialog, 2);
    const bool isWhole = std::string_view(dialog) == object;
    std::vector<std::string> found;
    for (std::deque<int> rest{isWhole ? top : kit_dao_findobject(top, nullptr, object, 2)}; !rest.empty(); rest.pop_front()) {
        const int next = rest.front();
        std::string type, name, label;
        if (!next || dao_getobjecttype(next, &type) != FNK_ERROR_OK || type == "column") continue;
        if (type == "checkbutton") {
            dao_getobjectname(next, &name);
            if (dao_getattributes(next, {{"LABEL", &label}}) != FNK_ERROR_OK || label.empty()) found.push_back(name);
            continue;
        }
        for (int child = kit_dao_findobject(next, nullptr, nullptr, 3); child; child = kit_dao_findobject(next, nullptr, nullptr, child))
            if (dao_getobjectparent(child) == next) rest.push_back(child);
    }
    return found;
}
