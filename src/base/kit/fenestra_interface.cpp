#include "base/kit/fenestra_interface.h"

#include <numeric>
#include <string>
#include <vector>

#include "base/kit/host_callbacks.h"
#include "base/kit/unexpected_dialogs.h"

namespace {

constexpr int displayed = 3;
constexpr fnk_error nothingGiven = static_cast<fnk_error>(-1);

const kitHostCallbacks_t& host = kitHostCallbacks;

bool isMissing(const char* name) { return !name || !*name; }

// The host's answer, before the kit is asked.
template <class... A, class... B>
bool isHandled(vgHandled_t (*callback)(A...), B... arguments) {
    return callback && callback(arguments...);
}

template <class... A, class... B>
void tell(void (*callback)(A...), B... arguments) {
    if (callback) callback(arguments...);
}

}  // namespace

// --- Dialogs

fnk_error kit_dad_displaydialog(const char* dialog, const char* definition, void* record) {
    tell(host.dialogDisplayed, definition, dialog, record);
    return kit_dad_displaydialog_direct(dialog, definition, record);
}

int kit_dad_getdialogstate(const char* dialog) { return isMissing(dialog) ? 1 : kit_calls::dad_getdialogstate(dialog); }

fnk_error kit_dad_setcurrentdialog(const char* dialog) {
    const bool isPossible = !isMissing(dialog) && kit_calls::dad_getdialogstate(dialog) == displayed;
    return isPossible ? kit_calls::dad_setcurrentdialog(dialog) : FNK_ERROR_REFUSED;
}

fnk_error kit_dad_settabbeditem(const char* item) { return item ? dad_settabbeditem(item) : nothingGiven; }

// --- Questions

int kit_dad_displayconfirmdialog(const char* title, const char* frame, const char* bitmap, const char* message, const char* button) {
    return kit_is_dialog_answered(message) ? 1 : dad_displayconfirmdialog(title, frame, bitmap, message, button);
}

int kit_dad_displayquestiondialog(const char* title, const char* frame, const char* bitmap, const char* message, const char* button1,
                                  const char* button2, const char* button3, const char* button4, const char* button5, const char* button6) {
    if (kit_is_dialog_answered(message)) return 1;
    vgQuestionDialogCallback_t ask = host.question;
    if (!ask) ask = kit_calls::dad_displayquestiondialog;
    return ask(title, frame, bitmap, message, button1, button2, button3, button4, button5, button6);
}

int kit_dad_displayquestiondialog_ex(const char* title, const char* frame, const char* bitmap, const char* message,
                                     const char* const* buttons, int count, const char* check, int* checked) {
    return kit_is_dialog_answered(message) ? 1
                                           : dad_displayquestiondialog_ex(title, frame, bitmap, message, buttons, count, check, checked);
}

int kit_dad_directorybrowser(const char* title, const char* start, char* folder, int size) {
    static bool isOpen = false;
    if (isOpen) return FNK_ERROR_REFUSED;
    isOpen = true;
    const int result = dad_directorybrowser(title, start, folder, size);
    isOpen = false;
    return result;
}

// --- Fields

fnk_error kit_dad_getfieldvalue(const char* field, void* value) {
    if (isMissing(field)) return FNK_ERROR_REFUSED;
    if (isHandled(host.getFieldValue, kit_dad_getcurrentdialog(), field, value)) return FNK_ERROR_OK;
    return kit_calls::dad_getfieldvalue(field, value);
}

fnk_error kit_dad_setfieldvalue(const char* field, const void* value) {
    if (isMissing(field)) return FNK_ERROR_REFUSED;
    if (isHandled(host.setFieldValue, kit_dad_getcurrentdialog(), field, value)) return FNK_ERROR_OK;
    return kit_calls::dad_setfieldvalue(field, value);
}

fnk_error kit_dad_getfieldvalues() {
    return isHandled(host.getValues, kit_dad_getcurrentdialog()) ? FNK_ERROR_OK : kit_calls::dad_getfieldvalues();
}

fnk_error kit_dad_setfieldvalues() {
    return isHandled(host.setValues, kit_dad_getcurrentdialog()) ? FNK_ERROR_OK : kit_calls::dad_setfieldvalues();
}

fnk_error kit_dad_getfieldattribute(const char* field, int number, void* value) {
    return isMissing(field) ? FNK_ERROR_REFUSED : kit_calls::dad_getfieldattribute(field, number, value);
}

fnk_error kit_dad_setfieldattribute(const char* field, int number, const void* value) {
    return isMissing(field) ? FNK_ERROR_REFUSED : kit_calls::dad_setfieldattribute(field, number, value);
}

fnk_error kit_dad_setfieldvisible(const char* field, int visible) {
    return isMissing(field) ? FNK_ERROR_REFUSED : kit_calls::dad_setfieldvisible(field, visible);
}

fnk_error kit_dad_setoptionmenulist(const char* field, const char* const* labels, const int* values, int count) {
    return kit_dad_setoptionmenulistint(field, nullptr, labels, values, count);
}

fnk_error kit_dad_setoptionmenulistint(const char* field, const char* const* bitmaps, const char* const* labels, const int* values,
                                       int count) {
    tell(host.optionMenuInt, kit_dad_getcurrentdialog(), field, bitmaps, labels, values, count);
    return kit_calls::dad_setoptionmenulistint(field, bitmaps, labels, values, count);
}

fnk_error kit_dad_setoptionmenuliststring(const char* field, const char* const* labels, const char* const* values, int count) {
    tell(host.optionMenuString, kit_dad_getcurrentdialog(), field, nullptr, labels, values, count);
    return kit_calls::dad_setoptionmenuliststring(field, nullptr, labels, values, count);
}

fnk_error kit_dad_listinsertitems(const char* field, const char* const* texts, const int* keys, int count, int position) {
    if (!field || !texts || count < 1) return nothingGiven;
    if (keys) return dad_listinsertitems(field, texts, keys, count, position);
    std::vector<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), 0);
    return dad_listinsertitems(field, texts, numbers.data(), count, position);
}

// --- Menus and toolbars

fnk_error kit_dam_enableaction(const char* action) {
    tell(host.actionEnabled, action, "Enabled");
    return dam_enableaction(action);
}

fnk_error kit_dam_disableaction(const char* action) {
    tell(host.actionEnabled, action, "Disabled");
    return dam_disableaction(action);
}

fnk_error kit_dam_setactionenabled(const char* action, int enabled) {
    return (enabled ? kit_dam_enableaction : kit_dam_disableaction)(action);
}

fnk_error kit_dam_setcheckvalue(const char* entry, int value) {
    const fnk_error error = dam_setcheckvalue(entry, value);
    tell(host.toggled, entry);
    return error;
}

fnk_error kit_dam_changemenu(const char* frame, const char* menu) {
    const fnk_error error = dam_changemenu(frame, menu);
    tell(host.menuChanged, frame, menu);
    return error;
}

fnk_error kit_dam_showtoolbars(const char* frame) {
    return isHandled(host.toolbar, frame, nullptr, vgShowToolbars) ? FNK_ERROR_OK : dam_showtoolbars(frame);
}

fnk_error kit_dam_hidetoolbars(const char* frame) {
    return isHandled(host.toolbar, frame, nullptr, vgHideToolbars) ? FNK_ERROR_OK : dam_hidetoolbars(frame);
}

fnk_error kit_dam_settoolbarvisible(const char* toolbar, int visible) {
    return isHandled(host.toolbar, nullptr, toolbar, visible) ? FNK_ERROR_OK : dam_settoolbarvisible(toolbar, visible);
}

fnk_error kit_dam_updatetoolbar(const char* frame, const char* toolbar) {
    return isHandled(host.toolbar, nullptr, toolbar, vgUpdateToolbar) ? FNK_ERROR_OK : dam_updatetoolbar(frame, toolbar);
}

// --- Frames

fnk_error kit_daf_setframetitle(const char* frame, const char* title) {
    const fnk_error error = daf_setframetitle(frame, title);
    tell(host.titleChanged, frame, title);
    return error;
}

fnk_error kit_daf_setstatusbartext(const char* frame, const char* field, const char* text) {
    const fnk_error error = daf_setstatusbartext(frame, field, text);
    tell(host.statusTextChanged, text, field);
    return error;
}

fnk_error kit_daf_refreshframe(const char* frame) {
    const kitWorldScope_c keeps(nullptr);
    return daf_refreshframe(frame);
}

// --- Work areas

fnk_error kit_daw_clearworld(const char* world) { return world ? daw_clearworld(world) : FNK_ERROR_REFUSED; }
fnk_error kit_daw_setcurrentworld(const char* world) { return world ? daw_setcurrentworld(world) : FNK_ERROR_REFUSED; }

int kit_daw_createworkarea(const char* name, const char* parent, const int place[4], const char* world, const char* title) {
    return daw_createworkarea(name, parent, place, world, title ? title : "");
}

int kit_daw_getworkareastate(const char* name) { return kit_calls::daw_getworkareastate(name) == displayed; }

fnk_error kit_daw_getworkareacoordinates(const char* name, double area[4]) {
    return name && area ? daw_getworkareacoordinates(name, area) : FNK_ERROR_REFUSED;
}

fnk_error kit_daw_getworkareasize(const char* name, int* width, int* height) {
    return name && width && height ? daw_getworkareasize(name, width, height) : FNK_ERROR_REFUSED;
}

dxkwindow_s* kit_daw_getworkareapointer(const char* name) { return name ? daw_getworkareapointer(name) : nullptr; }
dxkworld_s* kit_daw_getworldpointer(const char* world) { return world ? daw_getworldpointer(world) : nullptr; }

kitWorldScope_c::kitWorldScope_c(const char* world) {
    if (const char* current = kit_daw_getcurrentworld()) before = current;
    isCurrent = kit_daw_setcurrentworld(world) == FNK_ERROR_OK;
}
kitWorldScope_c::~kitWorldScope_c() {
    if (!before.empty()) kit_daw_setcurrentworld(before.c_str());
}

// --- Objects

fnk_error kit_dao_setattributes(int object, std::initializer_list<da_attr> attributes) { return dao_setattributes(object, attributes); }

fnk_error kit_dao_setattributes(int object, const char* attribute, da_value value) {
    return dao_setattributes(object, {{attribute, std::move(value)}});
}
