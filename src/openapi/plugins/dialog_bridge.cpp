#include "openapi/plugins/dialog_bridge.h"

#include "base/attributes/attribute_files.h"
#include "base/kit/callback.h"
#include "base/kit/host_callbacks.h"
#include "base/plugins/dotnet_calls.h"
#include "base/plugins/plugin_manager.h"
#include "base/tools/unit_settings.h"
#include "dialogs/controls/profile_format.h"
#include "dialogs/frame/help_viewer.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/connections/component_dialogs.h"
#include "dialogs/object/engine/buttons.h"
#include "dialogs/object/engine/definitions.h"
#include "dialogs/object/engine/field_values.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"
#include "fundora/directory.h"
#include "model/components/macro_input.h"
#include "openapi/plugins/dialog_events.h"
#include "openapi/plugins/plugin_dialogs.h"
#include "shell/startup/appl_language.h"

namespace {

constexpr size_t longestName = 1023;
constexpr int lengthInput = 10;  // as units are listed

std::string activeDialog, attributeFile;  // what .NET code asks for when it is called
macroParamList_t* stack = nullptr;        // takes the values of a file while that is loaded

int call(const char* method) { return CallDotNetStaticMethod(dotDialogAssembly, method); }

void activate(const std::string& dialog) { activeDialog = tools::CutUtf8(dialog, longestName); }

void setAttributeFile(const std::string& file) {  // "beam1" of "beam1.myDialog.xml"
    const std::string ending = "." + activeDialog + ".xml";
    attributeFile = tools::CutUtf8(file.ends_with(ending) ? file.substr(0, file.size() - ending.size()) : file, longestName);
}

int copyName(const std::string& name, char& out) {
    dotCopyText(out, longestName + 1, name);
    return 1;
}

// --- Values ------------------------------------------------------------------------------------------------

int addToStack(const char& name, const dotDialogValue_s& value) {
    if (!stack) return 0;
    switch (value.type) {
        case 0: return macroParamListSetInt(*stack, &name, value.integer);
        case 1: return macroParamListSetDouble(*stack, &name, value.number);
        case 2: return macroParamListSetString(*stack, &name, dotRead(value.text));
        default: return 0;
    }
}

int getValue(const char& name, dotDialogValue_s& record) {
    const diaObjectDialogScope_c scope(activeDialog.c_str());
    const od_attribute_s* attribute = scope ? od_find_attribute(&name) : nullptr;
    if (!attribute || record.type < 0 || record.type > 2) return 0;
    const od_value_s& value = attribute->dialog;
    if (record.type == 0) record.integer = value.integer;
    if (record.type == 1) record.number = value.real;
    if (record.type == 2) dotWrite(record.text, value.text);
    return 1;
}

bool setValue(const std::string& name, const dotDialogValue_s& record) {
    const diaObjectDialogScope_c scope(dotRead(record.dialog).c_str());
    od_attribute_s* attribute = scope ? od_find_attribute(name) : nullptr;
    if (!attribute || record.type < 0 || record.type > 2 || (record.type == 1 && !dotAreNumbers({&record.number, 1}))) return false;
    const model::store::Value_t value = record.type == 0   ? model::store::Value_t(record.integer)
                                        : record.type == 1 ? model::store::Value_t(record.number)
                                                           : model::store::Value_t(dotRead(record.text));
    if (!od_set_dialog_typed_value_by_name(name, value)) return false;
    od_show_value(*attribute, attribute->dialog);  // where its field is open
    return true;
}

int setValueOrTell(const char& name, const dotDialogValue_s& record) {
    if (setValue(&name, record)) return 1;
    logPrintf(2, "Error: Setting dialog value failed for dialog %s while setting %s, this may be caused by incorrectly created plugin\n",
              dotRead(record.dialog).c_str(), &name);
    return 0;
}

// --- Dialogs -----------------------------------------------------------------------------------------------

int addAttribute(const dotDialogAttribute_s& record) {
    const diaObjectDialogScope_c scope(dotRead(record.dialog).c_str());
    const std::string name = dotRead(record.name);
    if (!scope || name.empty() || od_find_attribute(name)) return 0;
    od_field_s field;
    field.valueType = record.valueType;
    field.unitKind = record.unitKind;
    field.name = name;
    field.label = dotRead(record.label);
    field.hasToggle = true;
    field.toggleName = name + "_en";
    if (!od_create_attribute(field)) return 0;
    od_attribute_s* attribute = od_find_attribute(name);
    if (!attribute) return 0;
    attribute->applied.Unset();
    attribute->dialog.Unset();
    attribute->applied.toggle = attribute->dialog.toggle = 1;
    return 1;
}

int registerDialog(const char& first) {
    const std::string name = &first;
    if (name.empty() || od_object_dialog_exists(name)) return 0;
    const diaObjectDialogScope_c restoring(nullptr);
    if (!od_find_or_create_object_dialog(name, "", name) || !od_select_object_dialog(name)) return 0;
    od_object_s* object = od_create_object(1, name, 0);
    if (!object) return 0;
    object->flags |= OD_PLUGIN_DIALOG | (IsPluginName(name) ? 0x10 : 0);
    return od_select_object(1);
}

int setToggles(int toggle) {
    const diaObjectDialogScope_c scope(activeDialog.c_str());
    return scope && od_set_toggles_to_applied_and_dial_attr(1, toggle);
}

int storeValues(const char& dialog) {
    const diaObjectDialogScope_c scope(&dialog);
    return scope && od_dial_attr_to_applied_attr(1, od_current_object_dialog());
}

int modifyObjects() {
    const diaObjectDialogScope_c scope(activeDialog.c_str());
    if (!scope) return 0;
    const std::string dialog = activeDialog;  // the plug-in may open others
    const bool hasComponents = GetPluginRecordFlag(PluginOfDialog(dialog));
    return (hasComponents ? od_modify_cb(dialog.c_str(), "", "") : diaComponentModifyCB(dialog.c_str())) == 0;
}

int loadFile(const char* file, const char* dialog, const char* method) {
    if (dialog) activate(dialog);
    setAttributeFile(file);
    call(method);
    return 1;
}

bool prepareDialog(const char* dialog) {  // it shows what was applied last
    const diaObjectDialogScope_c scope(dialog);
    return scope && od_select_current_class(1, od_current_object_dialog()) && od_applied_attr_to_dial_attr(1, od_current_object_dialog());
}

int openDialog(const char* dialog) {
    if (!prepareDialog(dialog)) return 0;
    return dotdiaOpenPluginDialog(dialog);
}

int convert(char& text, bool isFromCurrent) {
    const diaFormatParamProfString_c format;
    const std::string given(&text, strnlen(&text, longestName));
    DString_c stored;
    std::string shown;
    const bool isDone =
        isFromCurrent ? format.ConvertFromCurrentUnits(given.c_str(), stored) : format.ConvertToCurrentUnits(given.c_str(), shown);
    return isDone && copyName(isFromCurrent ? std::string(stored.String()) : shown, text);
}

}  // namespace

// --- What the system tells .NET code -----------------------------------------------------------------------

int dotdiaNotifySetSettings() {
    call("dotdiaSetSettings");
    return 1;
}

int dotdiaInitDotNetDialogs() {
    call("dotdiaSetSettings");
    call("dotdiaLoadDialogs");
    return 1;
}

int dotdiaReloadDotNetDialogs() {
    call("dotdiaSetSettings");
    return call("dotdiaReloadDialogs");
}

int dotdiaOpenPluginDialog(const char* dialog) {
    if (!dialog) return 1;
    activate(dialog);
    call("dotdiaOpenDialog");
    return 1;
}

int dotdiaOpenDialogAndGet(const char* dialog) {
    if (!dialog) return 1;
    activate(dialog);
    call("dotdiaOpenDialogAndGet");
    return 1;
}

int dotdiaLoadPluginDialogValues(const char* dialog) {
    const diaObjectDialogScope_c scope(dialog);
    if (!scope) return 0;
    if (od_object_s* object = od_current_object()) object->valuesLoaded = true;
    return loadFile("standard", dialog, "dotdiaLoadAttributeFileNameToDialogAndApply");
}

int dotdiaLoadAttributeFileToStack(const std::string& dialog, const std::string& file, macroParamList_t& values) {
    if (dialog.empty() || file.empty()) return 0;
    macroParamList_t loaded;
    macroParamList_t* const before = std::exchange(stack, &loaded);
    activate(dialog);
    setAttributeFile(file);
    call("dotdiaLoadAttributeFileToStack");
    stack = before;
    values = loaded;
    return !loaded.entries.empty();
}

DA_CALLBACK_AS(dotdiaOpenDialog, openDialog);

// --- What .NET code asks -----------------------------------------------------------------------------------

int dotdiaSetActiveDialog(const char* name) {
    return dotServe(
        [](const char& first) {
            activate(&first);
            return 1;
        },
        name);
}

int dotdiaGetActiveDialog(char* out) {
    return dotServe([](char& first) { return copyName(activeDialog, first); }, out);
}

int dotdiaGetAttributeFileName(char* out) {
    return dotServe([](char& first) { return copyName(attributeFile, first); }, out);
}

int dotdiaAddAttributeToStack(const char* name, dotDialogValue_s* value) { return dotServe(addToStack, name, value); }
int dotdiaAddAttribute(dotDialogAttribute_s* attribute) { return dotServe(addAttribute, attribute); }
int dotdiaGetDialogValue(const char* name, dotDialogValue_s* value) { return dotServe(getValue, name, value); }
int dotdiaSetDialogValue(const char* name, dotDialogValue_s* value) { return dotServe(setValueOrTell, name, value); }
int dotdiaSetDialogToggles(int toggle) {
    return dotServe([=] { return setToggles(toggle); });
}
int dotdiaStoreAppliedValues(const char* dialog) { return dotServe(storeValues, dialog); }
int dotdiaGetCB() { return od_get_cb(activeDialog.c_str()); }
int dotdiaModifyCB() { return dotServe(modifyObjects); }
int dotdiaRegisterDialog(const char* dialog) { return dotServe(registerDialog, dialog); }

int dotdiaLoadAttributeFileNameToDialogAndApply(const char* file, const char* dialog) {
    return file && loadFile(file, dialog, "dotdiaLoadAttributeFileNameToDialogAndApply");
}

int dotdiaLoadAttributeFileNameToDialogAndModify(const char* file, const char* dialog) {
    return file && dialog && loadFile(file, dialog, "dotdiaLoadAttributeFileNameToDialogAndModify");
}

int dotdiaFindAttributeFile(const char* file, char* out) {
    const auto find = [](const char& name, char& path) {
        const std::string found = FindAttributeFileInFolders(&name);
        return !found.empty() && copyName(found, path);
    };
    return dotServe(find, file, out);
}

int dotdiaGetModelPath(char* out) {
    return dotServe([](char& first) { return copyName(db_get_jobname().folder, first); }, out);
}

int dotdiaGetMainFrameHandle(void** out) {
    return dotServe(
        [](void*& handle) {
            handle = dauGetMainFramePtr();
            return 1;
        },
        out);
}

int dotdiaGetSettings(dotDialogSettings_s* settings) {
    const auto get = [](dotDialogSettings_s& record) {
        const int unit = untGetUnitSettings().GetUnit(lengthInput) - 100 * lengthInput;
        record.unitSystem = unit >= 1 && unit <= 5 ? unit : 0;
        dotWrite(record.language, applLanguageCode(applGetLanguage().c_str()));
        return 1;
    };
    return dotServe(get, settings);
}

int dotdiaGetUnitDecimals() { return untGetUnitSettings().GetDecimals(lengthInput); }

int dotdiaConvertFromCurrentUnits(char* text) {
    return dotServe([](char& first) { return convert(first, true); }, text);
}

int dotdiaConvertToCurrentUnits(char* text) {
    return dotServe([](char& first) { return convert(first, false); }, text);
}

int dotdiaDisplayHtmlHelpTopic(const char* topic) {
    return dotServe(
        [](const char& first) {
            diaShowHelpViewerTopic(first ? &first : "cover");
            return 1;
        },
        topic);
}
