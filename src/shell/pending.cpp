#include "fundora/pending_call.h"
#include "shell/settings/appl_frame_callbacks.h"
#include "shell/settings/appl_hooks.h"
#include "shell/settings/appl_locale_init.h"
#include "shell/settings/appl_log.h"
#include "shell/settings/appl_macro.h"
#include "shell/settings/appl_plugin_files.h"
#include "shell/settings/appl_property.h"
#include "shell/settings/appl_registry.h"
#include "shell/settings/appl_siblings.h"
#include "shell/settings/appl_start_up.h"
#include "shell/settings/appl_transformation.h"
#include "shell/settings/appl_usage_log.h"

void applInitialiseOptions() { pendingCall("applInitialiseOptions"); }
int applLoadLoginSettings() { return pendingCall("applLoadLoginSettings"), 1; }
int applLoadModelSettings(const char*, bool) { return pendingCall("applLoadModelSettings"), 1; }
bool applResetModelSettings() { return pendingCall("applResetModelSettings"), true; }
std::string applLocateEnvironmentVariablesFile(int) { return pendingCall("applLocateEnvironmentVariablesFile"), std::string(); }
std::string applGetCurrentEnvironmentName() { return pendingCall("applGetCurrentEnvironmentName"), std::string(); }
void applSaveUserSettings() { pendingCall("applSaveUserSettings"); }
bool applCloseOptions() { return pendingCall("applCloseOptions"), true; }
void applStartUp(int) { pendingCall("applStartUp"); }
int applPrepareComponentToolbars() { return pendingCall("applPrepareComponentToolbars"), 1; }
std::string applGetMacroDirectory() { return pendingCall("applGetMacroDirectory"), std::string(); }
int applGetStartupLocale() { return pendingCall("applGetStartupLocale"), 0; }
void applSetStartupLocale(int) { pendingCall("applSetStartupLocale"); }
void applCheckThreadLocale() { pendingCall("applCheckThreadLocale"); }
const char* applGetLogFilePath(const char*) { return pendingCall("applGetLogFilePath"), ""; }
const char* applGetUserName() { return pendingCall("applGetUserName"), ""; }
int applSetUpLogger() { return pendingCall("applSetUpLogger"), 0; }
int applRunMacros(const char*, int) { return pendingCall("applRunMacros"), 1; }
int applStartMacroAction(const char*) { return pendingCall("applStartMacroAction"), 0; }
bool applGetMacroResult(int*) { return pendingCall("applGetMacroResult"), false; }
int applStartDotNetProxies() { return pendingCall("applStartDotNetProxies"), 1; }
void applInstallModelHooks() { pendingCall("applInstallModelHooks"); }
void applWritePluginInputFiles() { pendingCall("applWritePluginInputFiles"); }
void applWriteUsageLine(const char*) { pendingCall("applWriteUsageLine"); }
int applRegistryReadOverride(const char*, const char*, int, void*, const void*) { return pendingCall("applRegistryReadOverride"), 0; }
int applRegistryWriteFilter(const char*) { return pendingCall("applRegistryWriteFilter"), 0; }
int applResetOldToolbars() { return pendingCall("applResetOldToolbars"), 0; }
void applInstallTransformationCallbacks() { pendingCall("applInstallTransformationCallbacks"); }
bool applAddTransformationListener(void (*)(const geoTransformation_t*)) { return pendingCall("applAddTransformationListener"), true; }
int frame_deleted_cb(const char*) { return pendingCall("frame_deleted_cb"), 0; }
int applAddFrameCallback(const char*, applFrameCallback_t) { return pendingCall("applAddFrameCallback"), 1; }
int applRemoveFrameCallback(const char*, applFrameCallback_t) { return pendingCall("applRemoveFrameCallback"), 0; }
