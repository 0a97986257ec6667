#include "base/kit/touched_fields.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <set>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "fenestra/binding.h"

namespace {

struct Shown_s {
    int object = 0;
    std::map<std::string, int32_t> toggles{};  // as they were when the fields were filled
    std::set<std::string> touched{};
};

std::map<std::string, Shown_s> shownObjects;  // by dialog
int checks = 0;                               // that are running

std::string currentDialog() {
    const char* const dialog = kit_dad_getcurrentdialog();
    return dialog ? dialog : "";
}

const da_field_t* fieldsOf(const std::string& dialog) {
    for (const da_dialog_t* row = DaDialogs; row->dialog; ++row)
        if (dialog == row->dialog) return row->fields;
    return nullptr;
}

bool isToggle(std::string_view field) {  // that of the user-defined attributes isn't meant: they have toggles of their own
    return !field.ends_with("more_enable") && (field.ends_with("nable") || field.starts_with("checkbutton_") || field.starts_with("sz"));
}

template <class Visit>
void forToggles(const std::string& dialog, Visit visit) {
    int32_t isOn = 0;
    for (const da_field_t* field = fieldsOf(dialog); field && field->name; ++field)
        if (field->size == sizeof isOn && isToggle(field->name) && diaGetFieldValue(field->name, &isOn)) visit(*field, isOn);
}

}  // namespace

void diaNoteShownObject(int id) {
    const std::string dialog = currentDialog();
    Shown_s shown{id};
    if (id) forToggles(dialog, [&](const da_field_t& field, int32_t isOn) { shown.toggles[field.name] = isOn; });
    shownObjects[dialog] = std::move(shown);
}

diaOnlyChecks_c::diaOnlyChecks_c() { ++checks; }
diaOnlyChecks_c::~diaOnlyChecks_c() { --checks; }

void diaNoteTouchedField(const std::string& dialog, const std::string& toggle) {
    if (checks) return;
    if (const auto found = shownObjects.find(dialog); found != shownObjects.end()) found->second.touched.insert(toggle);
}

bool diaLeaveOutUntouched(void* record, std::span<const int> objects) {
    const std::string dialog = currentDialog();
    const auto found = shownObjects.find(dialog);
    if (found == shownObjects.end() || objects.size() < 2 || std::ranges::find(objects, found->second.object) == objects.end())
        return false;
    const Shown_s& shown = found->second;
    bool hasOwnTicks = false;
    std::vector<int32_t> untouched;  // where they are in the record
    forToggles(dialog, [&](const da_field_t& field, int32_t isOn) {
        if (shown.touched.contains(field.name)) return;
        const auto before = shown.toggles.find(field.name);
        hasOwnTicks |= before != shown.toggles.end() && before->second != isOn;
        if (isOn) untouched.push_back(field.offset);
    });
    if (shown.touched.empty() || hasOwnTicks || untouched.empty()) return false;
    for (const int32_t offset : untouched) std::memset(static_cast<char*>(record) + offset, 0, sizeof(int32_t));
    return true;
}

void diaTellOfUntouched() { msgShowInfo("info", "others_keep_untouched_fields"); }
