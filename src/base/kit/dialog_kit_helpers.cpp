/*
 * Wraps the dialog kit's calls so that null names and missing fields or objects give false, 0 or
 * null instead of reaching the kit, and its status codes mostly become bool. Functions for fields
 * work on the current dialog, so callers make theirs current first. Displaying goes through
 * displayOrRaise, which brings a dialog that is open already to the front. Lookups of objects go
 * step by step from the root and pass 0 on when a step fails. Strings returned as char* are copies
 * that the caller frees.
 */
#include "base/kit/dialog_kit_helpers.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/enter_key.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/field_listener.h"
#include "base/kit/touched_fields.h"
#include "base/options/opt_options.h"
#include "base/process/appl_idlehandler.h"
#include "base/process/appl_single_byte.h"
#include "base/tools/dstring.h"
#include "base/tools/tool_dstring.h"
#include "fenestra/drive.h"

namespace {

constexpr int root = 1, displayed = 3;
constexpr int registryInt = 1, registryText = 4;
constexpr const char* mainFrame = "main_frame";

// True from a request for the focus until focusWhenIdle has run.
bool isFocusWaiting = false;

// Null counts as empty, and nothing is put between the parts: "bar" and "Visible" give
// "barVisible".
std::string joined(const char* first, const char* second) { return std::string(first ? first : "") + (second ? second : ""); }

bool hasField(const char* field) { return field && kit_dad_existfield(field); }

// Takes the result of a lookup directly: object 0, for not found, gives false.
bool setAttribute(int object, const char* attribute, const char* text) {
    return object && text && kit_dao_setattributes(object, attribute, text) == FNK_ERROR_OK;
}

bool setManaged(const char* dialog, const char* child, const char* value) {
    const int parent = dialog && child ? kit_dao_findobject(root, "dialog", dialog, 3) : 0;
    return parent && setAttribute(kit_dao_findobject(parent, nullptr, child, 2), "MANAGED", value);
}

int findTextLabel(const char* dialog, const char* textLabel) {
    const int parent = textLabel ? diaFindDialogObject(dialog) : 0;
    return parent ? kit_dao_findobject(parent, "textlabel", textLabel, 3) : 0;
}

// Flushes only after the attributes were accepted. The lookup starts at the root, as parent 0
// stands for it.
bool place(const char* name, std::initializer_list<da_attr> attributes) {
    const int object = diaFindKitObject(0, name);
    return object && kit_dao_setattributes(object, attributes) == FNK_ERROR_OK && diaFlush();
}

// Of dialogs that serve both new objects and those of the model.
struct PropertyButtons_s {
    const char *ok, *modify;
};
// chooseDefaultButton looks only for the modify button of a row, so a dialog with an ok button
// alone keeps the default it has.
constexpr PropertyButtons_s propertyButtons[] = {{"ok", "modify"},
                                                 {"OK_button", "modify_button"},  // of components
                                                 {"plane_ok", "plane_modify"},
                                                 {"line_ok", "line_modify"},
                                                 {"circle_ok", "circle_modify"},
                                                 {"grid_create", "grid_modify"},
                                                 {"v1_ok", "v1_modify"}};

// The field calls work on the current dialog, hence the scope; if it can't be made current,
// nothing is changed. The loop doesn't stop at a match, so with several pairs the last one in the
// table decides.
void chooseDefaultButton(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope) return;
    for (const auto& [ok, modify] : propertyButtons)
        if (kit_dad_existfield(modify)) kit_dad_setdefaultbutton(diaEnterModifies_c::IsMeant() ? modify : ok);
}

// For a dialog that is shown already, display isn't called: definition and records of the new call
// are not used, and the fields are filled again from what the dialog was displayed with. The
// status is then that of raising. Otherwise it is that of display, whatever the steps after it
// give.
template <class Display>
int displayOrRaise(const char* dialog, Display display) {
    if (diaIsDialogDisplayed(dialog)) {
        const int status = diaRaiseKitDialog(dialog);
        if (diaSetCurrentDialog(dialog)) diaSetFieldValues();
        return status;
    }
    const int status = display();
    diaRestoreIconicDialog(dialog);
    chooseDefaultButton(dialog);
    return status;
}

// Removes itself first, so it runs once for each request. Clearing the flag lets
// diaFocusWorkAreaLater queue it again.
void focusWhenIdle() {
    applRemoveIdleFunction(focusWhenIdle);
    isFocusWaiting = false;
    diaFocusActiveWorkArea();
}

}  // namespace

const char* diaGetLabelText(const char* labelKey) { return kit_das_getstring(labelKey); }

const char* diaGetProductName() { return "Vorsk Girdex"; }

// --- The current dialog

char* diaSaveCurrentDialog() { return tool_strdup(kit_dad_getcurrentdialog()); }

// Takes over the string from diaSaveCurrentDialog and frees it even if the dialog can't be made
// current any more, so each saved name is good for one call.
bool diaRestoreCurrentDialog(char** name) {
    if (!name || !*name) return false;
    const bool isCurrent = diaSetCurrentDialog(*name);
    tool_free_string(name);
    return isCurrent;
}

bool diaSetCurrentDialog(const char* dialog) { return dialog && kit_dad_setcurrentdialog(dialog) == FNK_ERROR_OK; }

bool diaIsDialogDisplayed(const char* dialog) { return dialog && kit_dad_getdialogstate(dialog) == displayed; }
bool diaIsDialogDisplayed(const std::string& dialog) { return diaIsDialogDisplayed(dialog.c_str()); }

// Takes "dialog:field". Without a field the dialog only becomes current; if that fails, no field
// is selected, as the name could belong to another dialog.
int diaSelectDialogField(const char* dialogAndField) {
    const auto names = StdStringSplit(dialogAndField ? dialogAndField : "", ':', false);
    if (!names.empty() && diaSetCurrentDialog(names[0].c_str()) && names.size() > 1) kit_dad_selectfield(names[1].c_str());
    return 0;
}

// --- Its fields

bool diaGetFieldValue(const char* field, void* value) {
    return value && hasField(field) && kit_dad_getfieldvalue(field, value) == FNK_ERROR_OK;
}

bool diaSetFieldValue(const char* field, const void* value) {
    return value && hasField(field) && kit_dad_setfieldvalue(field, value) == FNK_ERROR_OK;
}

// Unlike diaGetFieldValue, true only says that the field exists, not that it was read. Give value
// a default beforehand; it must not be null.
bool diaReadFieldIfExists(const char* field, void* value) {
    if (!hasField(field)) return false;
    kit_dad_getfieldvalue(field, value);
    return true;
}

bool diaGetFieldValues() { return kit_dad_getfieldvalues() == FNK_ERROR_OK; }
bool diaSetFieldValues() { return kit_dad_setfieldvalues() == FNK_ERROR_OK; }

bool diaIsCheckBoxOn(const char* field) {
    int32_t value = 0;
    return diaGetFieldValue(field, &value) && value > 0;  // ticked, some stand for 2, 4 or 8
}

bool diaGetFieldAttribute(const char* field, int attribute, int32_t* value) {
    return field && value && kit_dad_getfieldattribute(field, attribute, value) == FNK_ERROR_OK;
}

bool diaSetFieldAttribute(const char* field, int attribute, const int32_t* value) {
    return field && value && kit_dad_setfieldattribute(field, attribute, value) == FNK_ERROR_OK;
}

// An empty name counts as success, so callers can pass optional fields. Returns the kit's status,
// not a bool.
int diaSetFieldAttributeFlag(const std::string& field, int attribute, bool on) {
    const int32_t value = on;
    return field.empty() ? FNK_ERROR_OK : kit_dad_setfieldattribute(field.c_str(), attribute, &value);
}

bool diaSetOptionMenuInts(const char* field, const char* const* labels, const int* values, int count) {
    return field && labels && kit_dad_setoptionmenulist(field, labels, values, count) == FNK_ERROR_OK;
}

bool diaSetOptionMenuStrings(const char* field, const char* const* labels, const char* const* values, int count) {
    return field && labels && kit_dad_setoptionmenuliststring(field, labels, values, count) == FNK_ERROR_OK;
}

// One slot for the whole program, returned by reference so that it can be assigned. A new listener
// replaces the former one; null means that nobody is told.
diaFieldEnabled_t& diaFieldEnabledListener() {
    static diaFieldEnabled_t listener = nullptr;
    return listener;
}

// Switches the check box on when the user works in the field it belongs to. Only a value of 0 is
// replaced by 1; a box that stands for 4 keeps its 4. Without a dialog name the current dialog is
// meant. The touch is noted and the listener told even if the box was on before.
int diaEnableOnCB(const char* dialog, const char* field, const char* checkBox) {
    if (!checkBox || !*checkBox) return 0;
    const diaCurrentDialogScope_c scope(dialog);
    if (dialog && !scope) return 0;  // another dialog may have a field of that name
    if (int32_t isOn = 0; diaGetFieldValue(checkBox, &isOn) && !isOn) diaSetFieldValue(checkBox, &(isOn = 1));
    const char* const current = kit_dad_getcurrentdialog();
    if (current) diaNoteTouchedField(current, checkBox, field ? field : "");
    if (const auto tell = diaFieldEnabledListener()) tell(current, checkBox);
    return 0;
}

// Drops the field's name, so the touch is noted with an empty one.
static int diaEnableWholeCB(const char* dialog, const char*, const char* checkBox) { return diaEnableOnCB(dialog, nullptr, checkBox); }

DA_CALLBACK(diaEnableOnCB);
DA_CALLBACK(diaEnableWholeCB);

// Changes the caller's buffer, which therefore has to be writable. In languages that aren't
// single-byte the text stays as it is.
char* diaUpperCaseIfOption(char* text) {
    if (text && applIsSingleByteLanguage()) std::strcpy(text, DString_c(text).Upper());
    return text;
}

// "size" gives "size_btn". The caller frees the result with tool_free_string, as with
// diaMakeEnableName.
char* diaMakeButtonName(const char* field) { return field ? tool_strdup(joined(field, "_btn").c_str()) : nullptr; }
char* diaMakeEnableName(const char* field) { return field ? tool_strdup(joined(field, "_en").c_str()) : nullptr; }

int diaGetDialogEnableState() {
    // Read at the first call and kept, so a later change of the option has no effect in the
    // running program.
    static const bool state = optOptions_c::Get().GetBool("QZ_DIALOG_ENABLE_STATE");
    return state;
}

// --- Dialogs and frames

int diaDisplayKitDialog(const char* dialog, const char* definition, void* record) {
    return displayOrRaise(dialog, [&] { return kit_dad_displaydialog(dialog, definition, record); });
}

// The kit's call for several records is used for 2 to 5 of them; a single one takes the plain way,
// and other numbers are refused before anything is shown.
int diaDisplayKitDialog(const char* dialog, const char* definition, std::initializer_list<void*> records) {
    if (records.size() < 1 || records.size() > 5) return FNK_ERROR_REFUSED;
    if (records.size() == 1) return diaDisplayKitDialog(dialog, definition, *records.begin());
    return displayOrRaise(dialog,
                          [&] { return dad_displaydialogrecords(dialog, definition, records.begin(), static_cast<int>(records.size())); });
}

bool diaShowKitDialog(const char* dialog, const char* definition, void* record) {
    return dialog && definition && diaDisplayKitDialog(dialog, definition, record) == FNK_ERROR_OK;
}

bool diaShowKitDialog(const char* dialog, const char* definition, std::initializer_list<void*> records) {
    return dialog && definition && diaDisplayKitDialog(dialog, definition, records) == FNK_ERROR_OK;
}

// An iconic dialog is restored before it is raised. The default button is chosen anew, because
// whether Enter means modifying may have changed since the dialog was opened.
int diaRaiseKitDialog(const char* dialog) {
    if (!dialog) return 0;
    diaRestoreIconicDialog(dialog);
    chooseDefaultButton(dialog);
    return kit_daf_raiseframe(dialog);
}

// 1 only if the dialog was iconic and has been restored. 0 is therefore no error: it is also the
// answer for a dialog of normal size.
int diaRestoreIconicDialog(const char* dialog) { return dialog && daf_isiconic(dialog) && daf_restoreframe(dialog) == FNK_ERROR_OK; }

bool diaDeleteKitDialog(const char* dialog) { return dialog && kit_dad_deletedialog(dialog) == FNK_ERROR_OK; }

bool diaSetDialogUnmanaged(const char* dialog, const char* child) { return setManaged(dialog, child, "FALSE"); }
bool diaSetDialogManaged(const char* dialog, const char* child) { return setManaged(dialog, child, "TRUE"); }

bool diaSetDialogHelpUrl(const char* dialog, const char* address) {
    return dialog && setAttribute(kit_dao_findobject(root, "dialog", dialog, 3), "HELPURL", address);
}

bool diaSetTextLabelBitmap(const char* dialog, const char* textLabel, const char* bitmap) {
    return setAttribute(findTextLabel(dialog, textLabel), "BITMAP", bitmap);
}

bool diaSetTextLabelText(const char* dialog, const char* textLabel, const char* text) {
    return setAttribute(findTextLabel(dialog, textLabel), "LABEL", text);
}

bool diaSetObjectPosition(const char* object, int x, int y) { return place(object, {{"X", x}, {"Y", y}}); }
bool diaSetObjectSize(const char* object, int width, int height) { return place(object, {{"WIDTH", width}, {"HEIGHT", height}}); }

bool diaSetFrameTitle(const char* frame, const char* title) {
    return frame && title && kit_daf_setframetitle(frame, title) == FNK_ERROR_OK;
}

const char* diaGetFrameTitle(const char* frame) { return frame ? kit_daf_getframetitle(frame) : nullptr; }

bool diaGetMainFrameSize(int* width, int* height) { return kit_daf_getframesize(mainFrame, width, height) == FNK_ERROR_OK; }

// Only an object that was found is kept, so calls before the main frame exists return 0 and later
// ones look again.
int diaGetMainFrameObject() {
    static int object = 0;
    if (!object) object = kit_dao_findobject(root, "frame", mainFrame, 3);
    return object;
}

int diaFindKitObject(int parent, const char* name) { return name ? kit_dao_findobject(parent ? parent : root, nullptr, name, 3) : 0; }

// Looks up the frame of that name and then the dialog inside it, whose own name doesn't matter.
// setManaged instead looks for a dialog by name directly under the root.
int diaFindDialogObject(const char* dialog) {
    const int frame = dialog ? kit_dao_findobject(root, "frame", dialog, 0) : 0;
    return frame ? kit_dao_findobject(frame, "dialog", nullptr, 0) : 0;
}

// From dialog to table to column; the first step that finds nothing makes the result 0.
int diaFindTableColumn(const char* dialog, const char* table, const char* column) {
    int object = table && column ? diaFindDialogObject(dialog) : 0;
    if (object) object = kit_dao_findobject(object, "table", table, 2);
    return object ? kit_dao_findobject(object, "column", column, 3) : 0;
}

bool diaGetGlobalsAttribute(const char* attribute, da_out value) {
    const int globals = attribute ? kit_dao_findobject(root, "globals", "globals", 3) : 0;
    return globals && dao_getattributes(globals, {{attribute, value}}) == FNK_ERROR_OK;
}

int diaSetMinMaxButtons(int on) {
    kit_dau_setdlgminmaxbutton(on);
    return 1;
}

int diaFlush() {
    kit_dad_flush();
    return 1;
}

int diaBringMainFrameToFront() {
    kit_daf_raiseframe(mainFrame);
    return 1;
}

int diaFocusActiveWorkArea() {
    const char* const active = dau_getactiveworkareaname();
    // The name is copied before the call, so that it doesn't depend on the kit's own string while
    // the focus changes. The main frame gets the focus if there is no active work area or it
    // refuses.
    if (!active || daf_focusframe(std::string(active).c_str()) != FNK_ERROR_OK) daf_focusframe(mainFrame);
    return 1;
}

// Several calls before the program is idle add only one idle function: the exchange returns false
// just for the first of them.
int diaFocusWorkAreaLater() {
    if (!std::exchange(isFocusWaiting, true)) applAddIdleFunction(1, focusWhenIdle);
    return 1;
}

int diaSendF2Key() {
    constexpr int f2 = 113;
    fenestra::drive::Key(f2, true);
    fenestra::drive::Key(f2, false);
    return 1;
}

// --- Switches, colours, registry

bool diaGetCheckValue(const char* entry, int* value) { return entry && value && kit_dam_getcheckvalue(entry, value) == FNK_ERROR_OK; }
bool diaSetCheckValue(const char* entry, int value) { return entry && kit_dam_setcheckvalue(entry, value) == FNK_ERROR_OK; }

// Red is in the lowest byte, blue in the third: 255, 128, 0 gives 255 + 128 * 256 = 33023. Only
// the low 8 bits of each value count, so 256 becomes 0.
bool diaPackColour(int red, int green, int blue, uint32_t* colour) {
    if (!colour) return false;
    *colour = (red & 255) | (green & 255) << 8 | (blue & 255) << 16;
    return true;
}

// The reverse of diaPackColour; 33023 gives 255, 128, 0 again. Bits above the third byte are
// ignored.
bool diaUnpackColour(uint32_t colour, int* red, int* green, int* blue) {
    if (!red || !green || !blue) return false;
    *red = colour & 255;
    *green = colour >> 8 & 255;
    *blue = colour >> 16 & 255;
    return true;
}

// Prefix and name form one key, and only if both are empty is the call refused. Reading and
// writing must split or join them to the same text.
bool diaGetRegistryInt(const char* section, const char* prefix, const char* name, int* value) {
    const std::string full = joined(prefix, name);
    return value && !full.empty() && kit_das_getregistryvalue(section, full.c_str(), registryInt, value, value) == FNK_ERROR_OK;
}

bool diaSetRegistryInt(const char* section, const char* prefix, const char* name, int value) {
    const std::string full = joined(prefix, name);
    return !full.empty() && kit_das_setregistryvalue(section, full.c_str(), registryInt, &value) == FNK_ERROR_OK;
}

// Null when the entry isn't there. Otherwise a copy that the caller frees with tool_free_string.
char* diaGetRegistryString(const char* section, const char* prefix, const char* name) {
    const std::string full = joined(prefix, name);
    const char* text = nullptr;
    const bool isThere = !full.empty() && kit_das_getregistryvalue(section, full.c_str(), registryText, &text, nullptr) == FNK_ERROR_OK;
    return isThere ? tool_strdup(text) : nullptr;
}

// Frees the copy itself, at the price that a missing entry and an empty one look the same.
std::string diaGetRegistryText(const char* section, const char* prefix, const char* name) {
    char* copy = diaGetRegistryString(section, prefix, name);
    std::string text = copy ? copy : "";
    tool_free_string(&copy);
    return text;
}

// Null is refused, while an empty text is passed on to be stored.
bool diaSetRegistryString(const char* section, const char* prefix, const char* name, const char* text) {
    const std::string full = joined(prefix, name);
    return text && !full.empty() && kit_das_setregistryvalue(section, full.c_str(), registryText, text) == FNK_ERROR_OK;
}
