// The dialog of the standard joint types: a profile, one of its types, and what that can carry. The type fills the component's dialog.

#include "misc/dstv_dialog.h"

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/option_menus.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/object/connections/standard_types.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/object_dialogs.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "misc/dstv_types.h"

// Each text holds up to 14 characters and the closing null. The callbacks read their fields into
// buffers of the same size.
struct dia_dstv_t {
    char filter_string[15] = "*", st_filter[15] = "DSTV";
    char dstv_type[15] = "", st[15] = "";
    char mh_plus[15] = "", mhz_plus[15] = "", mh_minus[15] = "", mhz_minus[15] = "", qh[15] = "", qhz[15] = "";
};

namespace {

constexpr char instance[] = "Dstv joint attributes", profileList[] = "dstv_list";

// The member's name is also the name of the field in the dialog, so the two can only be renamed
// together.
#define DSTV_FIELD(name) DA_FIELD(dia_dstv_t, #name, name)
constexpr da_field_t fields[] = {DSTV_FIELD(filter_string),
                                 DSTV_FIELD(st_filter),
                                 DSTV_FIELD(dstv_type),
                                 DSTV_FIELD(st),
                                 DSTV_FIELD(mh_plus),
                                 DSTV_FIELD(mhz_plus),
                                 DSTV_FIELD(mh_minus),
                                 DSTV_FIELD(mhz_minus),
                                 DSTV_FIELD(qh),
                                 DSTV_FIELD(qhz),
                                 {}};
// Of the chosen type, beside its keyword
constexpr std::pair<const char*, const char*> shown[] = {
    {"st", "ST"}, {"mh_plus", "MH+"}, {"mhz_plus", "MHZ+"}, {"mh_minus", "MH-"}, {"mhz_minus", "MHZ-"}, {"qh", "QH"}, {"qhz", "QHZ"}};

// The filter callback keeps both filters here, and the lists are built from this record, not from
// the fields.
dia_dstv_t record;
std::string component;  // the dialog that the type is for
// profiles holds what the file has for the chosen standards; listed holds those that pass the name
// filter, in the order of the list on screen. The keys of that list are indices into listed, so
// both have to be filled together.
std::vector<std::string> profiles, listed;
std::vector<dstvType_t> types;
// The filter of the last read, kept to tell whether the file must be read again.
std::string standards;  // of the profiles

// Looks for the file in the folders of QZ_INP, which are divided by semicolons. A file that is not
// found and one that does not load end the same way: log, bell and no text.
std::optional<std::string> readList() {
    const std::string path = applFindInFolders(applSplitAtSeparator(optOptions_c::Get().GetString("QZ_INP"), ';'), "dstv.lis");
    std::optional<std::string> text = path.empty() ? std::nullopt : tools::LoadFile(path);
    if (!text) {
        logPrintf(1, "Dstv-file QZ_INP/dstv.lis open failed\n");
        msgBell();
    }
    return text;
}

const dstvType_t* chosenType() {
    char name[15] = "";
    diaFieldGetValue("dstv_type", name);
    const auto found = std::ranges::find_if(types, [&](const dstvType_t& type) { return type[DSTV_NAME] == std::string_view(name); });
    // Points into types, so it is valid only until that is refilled or cleared. Null when the menu
    // shows no known type.
    return found == types.end() ? nullptr : &*found;
}

void showType() {
    const dstvType_t* type = chosenType();
    // Without a type all these fields are blanked, so no values of an earlier choice stay behind.
    for (const auto& [field, keyword] : shown) diaFieldSetString(field, type ? dstvValue(*type, keyword) : "");
}

void showTypes() {  // patterns stand for no type of their own
    std::vector<std::string> names;
    for (const dstvType_t& type : types)
        if (type[DSTV_NAME].find('*') == std::string::npos) names.push_back(type[DSTV_NAME]);
    std::ranges::stable_sort(names, dstvIsBefore);
    // Keeps one blank item in the menu when there is no type to offer. It matches no type, so
    // showType then clears the values.
    if (names.empty()) names.push_back(std::string(10, ' '));
    diaSetOptionMenuTexts("dstv_type", names);
    // Must be set before showType, which reads the type back from this field.
    diaFieldSetString("dstv_type", names[0]);
    showType();
}

void showProfiles() {
    listed.clear();
    // An empty filter lets everything through, like "*".
    const std::string filter = *record.filter_string ? record.filter_string : "*";
    for (const std::string& profile : profiles)
        if (dstvMatches(filter, profile)) listed.push_back(profile);
    kit_dad_listclearitems(profileList);
    for (int key = 0; key < std::ssize(listed); ++key) {
        const char* const text = listed[size_t(key)].c_str();
        kit_dad_listinsertitems(profileList, &text, &key, 1, 0);
    }
    // The types belonged to a profile chosen in the old list. Clearing them also blanks the menu
    // and the values through showTypes.
    types.clear();
    showTypes();
}

void readProfiles() {
    standards = record.st_filter;
    const std::optional<std::string> text = readList();
    profiles = text ? dstvReadProfiles(*text, standards) : std::vector<std::string>();
    showProfiles();
}

void close() {
    profiles.clear();
    listed.clear();
    types.clear();
    diaDeleteKitDialog(instance);
}

int dia_dstv_filter_cb(const char* dialog, const char* field) {
    const diaCurrentDialogScope_c scope(dialog);
    char text[15] = "";
    if (!scope || !diaFieldGetValue(field, text)) return 0;
    diaFieldSetString(field, diaUpperCaseIfOption(text));
    // Serves both filter fields and tells them apart by name. The lists stay as they are until the
    // select callback runs.
    tools::CopyUtf8(field == std::string_view("filter_string") ? record.filter_string : record.st_filter, text);
    return 0;
}

int dia_dstv_select_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope(dialog);
    // A new standard needs the file again; a new name filter only sorts out the profiles already
    // read.
    if (scope) standards != record.st_filter ? readProfiles() : showProfiles();
    return 0;
}

int dia_dstv_list_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope(dialog);
    const std::vector<int> chosen = diaListGetSelectedItemVector(profileList);
    // The key is checked against listed before it is used as an index.
    if (!scope || chosen.empty() || chosen[0] < 0 || chosen[0] >= std::ssize(listed)) return 0;
    if (const std::optional<std::string> text = readList()) {
        // The first read kept only the names of the profiles, so the types are read from the file
        // when one is chosen.
        types = dstvReadTypes(*text, listed[size_t(chosen[0])]);
        showTypes();
    }
    return 0;
}

int dia_dstv_om_cb(const char* dialog) {
    if (const diaCurrentDialogScope_c scope{dialog}) showType();
    return 0;
}

int dia_dstv_apply_cb(const char* dialog, const char*, const char* staysOpen) {
    const dstvType_t* type = nullptr;
    // The scope ends with this statement, so the dialog is the current one only while the type is
    // looked up.
    if (const diaCurrentDialogScope_c scope{dialog}) type = chosenType();
    // The component's dialog has to be selected before the type is turned into its attributes, and
    // its fields are set only if both steps succeed.
    if (!type)
        logPrintf(1, "Warning: dstv not selected\n");
    else if (od_select_class_of_kit_dialog(component.c_str()) && od_dstv_attr_to_dial_attr(*type))
        for (const int number : {1, 2, 3}) od_set_dialog_fieldvalues_by_class(number, od_current_object_dialog());
    // Null or an empty text closes the dialog, even when no type was chosen. This comes last
    // because close clears types, into which type points.
    if (!staysOpen || !*staysOpen) close();
    return 0;
}

int dia_dstv_cancel_cb(const char*) {
    close();
    return 0;
}

}  // namespace

int dia_show_dstv_dialog(const char* componentDialog) {
    // Set before the test below, so that a dialog that is already open serves the component that
    // asked last.
    component = componentDialog ? componentDialog : "";
    if (diaIsDialogDisplayed(instance)) {
        diaRaiseKitDialog(instance);
        return 0;
    }
    if (diaDisplayKitDialog(instance, "dstv_dialog", &record) != FNK_ERROR_OK) return 0;
    // Only after the dialog is displayed, because reading the profiles also fills its list and its
    // menu.
    if (const diaCurrentDialogScope_c scope{instance}) readProfiles();
    return 0;
}

DA_RECORD(dia_dstv_t);
DA_DIALOG(dstv_dialog, fields);
DA_CALLBACK(dia_dstv_filter_cb);
DA_CALLBACK(dia_dstv_select_cb);
DA_CALLBACK(dia_dstv_om_cb);
DA_CALLBACK(dia_dstv_list_cb);
DA_CALLBACK(dia_dstv_apply_cb);
DA_CALLBACK(dia_dstv_cancel_cb);
