#include "base/tools/tool_dstring.h"
#include "dialogs/dialog_kit_helpers.h"
#include "dialogs/dialog_manager.h"
#include "dialogs/frame_placement.h"
#include "dialogs/help.h"
#include "dialogs/main_work_area.h"
#include "dialogs/message_log.h"
#include "dialogs/object_dialogs.h"
#include "dialogs/referencemodels/reference_model_services.h"
#include "dialogs/startup_dialog.h"
#include "fenestra/menus.h"
#include "fenestra/services.h"
#include "fundora/pending_call.h"

bool diaDialogManager_c::IsDialogDisplayed(const DString_c&) { return pendingCall("diaDialogManager_c::IsDialogDisplayed"), false; }
bool diaDialogManager_c::SendCommand(const DString_c&, const DString_c&) { return pendingCall("diaDialogManager_c::SendCommand"), false; }
diaDialogManager_c* diaGetDialogManager() { return pendingCall("diaGetDialogManager"), nullptr; }
od_object_dialog_t** od_current_object_dialog() {
    static od_object_dialog_t* none;
    return pendingCall("od_current_object_dialog"), &none;
}
bool od_select_object_dialog_for_dialog(const char*) { return pendingCall("od_select_object_dialog_for_dialog"), false; }
int od_find_class_and_apply(int, od_object_dialog_t**) { return pendingCall("od_find_class_and_apply"), 0; }
int od_set_dialog_fieldvalues_by_class(int, od_object_dialog_t**) { return pendingCall("od_set_dialog_fieldvalues_by_class"), 0; }
bool od_is_attribute_unmarked(const char*, const char*) { return pendingCall("od_is_attribute_unmarked"), false; }
int od_set_attribute_mark(const char*, const char*) { return pendingCall("od_set_attribute_mark"), 0; }
bool diaGetRegistryInt(const char* section, const char* prefix, const char* name, int* value) {
    return pendingCall("diaGetRegistryInt"),
           das_getregistryvalue(section, (std::string(prefix) + name).c_str(), 1, value, value) == FNK_ERROR_OK;
}
bool diaSetRegistryInt(const char* section, const char* prefix, const char* name, int value) {
    return pendingCall("diaSetRegistryInt"), das_setregistryvalue(section, (std::string(prefix) + name).c_str(), 1, &value) == FNK_ERROR_OK;
}
char* diaGetRegistryString(const char* section, const char* prefix, const char* name) {
    const char* text = nullptr;
    return pendingCall("diaGetRegistryString"),
           das_getregistryvalue(section, (std::string(prefix) + name).c_str(), 4, &text, nullptr) == FNK_ERROR_OK ? tool_strdup(text)
                                                                                                                  : nullptr;
}
bool diaSetRegistryString(const char* section, const char* prefix, const char* name, const char* text) {
    return pendingCall("diaSetRegistryString"),
           das_setregistryvalue(section, (std::string(prefix) + name).c_str(), 4, text) == FNK_ERROR_OK;
}
bool diaSetMenuCheckValue(const char* entry, int value) {
    return pendingCall("diaSetMenuCheckValue"), dam_setcheckvalue(entry, value) == FNK_ERROR_OK;
}
int diaShowStartupDialog() { return pendingCall("diaShowStartupDialog"), 0; }
int diaSetupMainWorkArea(const char*) { return pendingCall("diaSetupMainWorkArea"), 0; }
int diaInitHyperTooltips(int) { return pendingCall("diaInitHyperTooltips"), 1; }
int diaShowHelpTopic(const char*, const char*, const char*, const char*, const char*, const char*) {
    return pendingCall("diaShowHelpTopic"), 0;
}
bool diaCentreFrame(const char*, const char*) { return pendingCall("diaCentreFrame"), false; }
std::unique_ptr<rmuiReferenceModelsVisibilityHandler_c> rmuiCreateVisibilityHandler() {
    return pendingCall("rmuiCreateVisibilityHandler"), nullptr;
}
std::unique_ptr<rmuiReferenceModelCommandHandler_c> rmuiCreateCommandHandler() { return pendingCall("rmuiCreateCommandHandler"), nullptr; }
rmuiReferenceModelsCallbacks_c* rmuiGetCallbacks() { return pendingCall("rmuiGetCallbacks"), nullptr; }
std::unique_ptr<rmuiPositionPicker_c> rmuiCreatePositionPicker() { return pendingCall("rmuiCreatePositionPicker"), nullptr; }
std::unique_ptr<rmuiInsertReferenceModel_c> rmuiCreateInsertion() { return pendingCall("rmuiCreateInsertion"), nullptr; }
std::unique_ptr<rmuiReferenceModelsComparisonHandler_c> rmuiCreateComparisonHandler() {
    return pendingCall("rmuiCreateComparisonHandler"), nullptr;
}
std::unique_ptr<rmuiReferenceModelAttributeAndStringHandler_c> rmuiCreateAttributeHandler() {
    return pendingCall("rmuiCreateAttributeHandler"), nullptr;
}
std::unique_ptr<rmuiConfigurationAndApplicationStateInfoProvider_c> rmuiCreateUnitSettingsProvider() {
    return pendingCall("rmuiCreateUnitSettingsProvider"), nullptr;
}
void diaMessageLogPrintf(int, const char*, ...) { pendingCall("diaMessageLogPrintf"); }
