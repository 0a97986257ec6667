#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "fundora/pending_call.h"

#define P pendingCall(__func__)

std::span<const optOptionEntry_t> optMainTable() { return P, std::span<const optOptionEntry_t>(); }
std::span<const optOptionEntry_t> optDialogTable() { return P, std::span<const optOptionEntry_t>(); }
optOptions_c::optOptions_c() = default;
optOptions_c::~optOptions_c() = default;
optOptions_c& optOptions_c::Get() {
    static optOptions_c options;
    return P, options;
}
std::string optOptions_c::GetString(std::string_view) { return P, std::string(); }
bool optOptions_c::GetBool(std::string_view) { return P, false; }
int optOptions_c::GetInt(std::string_view) { return P, 0; }
double optOptions_c::GetDouble(std::string_view) { return P, 0; }
bool optOptions_c::IsImperialDate() { return P, false; }
bool optOptions_c::IsImperialTime() { return P, false; }
bool optOptions_c::SetString(std::string_view, const std::string&) { return P, false; }
bool optOptions_c::SetBool(std::string_view, bool) { return P, false; }
bool optOptions_c::SetInt(std::string_view, int) { return P, false; }
bool optOptions_c::SetDouble(std::string_view, double) { return P, false; }
void optOptions_c::ResetToDefault(std::string_view) { P; }
void optOptions_c::RefreshOption(std::string_view) { P; }
std::optional<optType_e> optOptions_c::GetOptionType(std::string_view) const { return P, std::nullopt; }
std::optional<optLevel_e> optOptions_c::GetOptionLevel(std::string_view) const { return P, std::nullopt; }
std::optional<std::string> optOptions_c::GetOptionDescription(std::string_view) const { return P, std::nullopt; }
bool optOptions_c::IsLevel4Option(std::string_view) const { return P, false; }
bool optOptions_c::IsScope2Option(std::string_view) const { return P, false; }
bool optOptions_c::IsScope3Option(std::string_view) const { return P, false; }
bool optOptions_c::GetOptionFlag(std::string_view) const { return P, false; }
bool optOptions_c::IsIntegerDefined(std::string_view) { return P, false; }
bool optOptions_c::IsDoubleDefined(std::string_view) { return P, false; }
std::optional<int> optOptions_c::GetUndefinedInt(std::string_view) const { return P, std::nullopt; }
std::optional<double> optOptions_c::GetUndefinedDouble(std::string_view) const { return P, std::nullopt; }
void optOptions_c::AddAllOptionsListener(std::function<void(const std::string&, double)>) { P; }
void optOptions_c::AddAllOptionsListener(std::function<void(const std::string&, const std::string&)>) { P; }
void optOptions_c::AddAllOptionsListener(std::function<void(const std::string&, bool)>) { P; }
void optOptions_c::AddAllOptionsListener(std::function<void(const std::string&, int)>) { P; }
void optOptions_c::AddListener(const std::string&, std::function<void(double)>) { P; }
void optOptions_c::AddListener(const std::string&, std::function<void(const std::string&)>) { P; }
void optOptions_c::AddListener(const std::string&, std::function<void(bool)>) { P; }
void optOptions_c::AddListener(const std::string&, std::function<void(int)>) { P; }
std::vector<std::string> optOptions_c::GetCategoryLabels() const { return P, std::vector<std::string>(); }
std::optional<std::vector<std::string>> optOptions_c::GetCategoryOptions(std::string_view) const { return P, std::nullopt; }
bool optOptions_c::IsOptionInAnyCategory(std::string_view) const { return P, false; }
void optOptions_c::Initialise(std::string_view) { P; }
bool optOptions_c::CloseOptions() { return P, false; }
void optOptions_c::EndLoginSettingsLoad() { P; }
void optOptions_c::MakeUserValuesDefault() { P; }
void optOptions_c::OpenModelOptions(std::string_view) { P; }
bool optOptions_c::LoadLevelFile(optLevel_e, std::string_view, bool) { return P, false; }
void optOptions_c::EndModelSettingsLoad(bool) { P; }
bool optOptions_c::SaveLevel(optLevel_e, std::string_view, bool, bool, bool) { return P, false; }
bool optOptions_c::CloseModelOptions() { return P, true; }
std::optional<optOptions_c::RoleValue_s> optOptions_c::GetRoleValue(std::string_view) const { return P, std::nullopt; }
bool optOptions_c::RemoveRoleOverride(std::string_view) { return P, false; }
bool optOptions_c::ReadOptionsFile(std::string_view, optFileKind_e) { return P, false; }
bool optOptions_c::WriteOptionsFile(std::string_view, optFileKind_e) { return P, false; }
std::optional<std::string> optOptions_c::GetSavedValue(std::string_view) const { return P, std::nullopt; }
void optOptions_c::RestoreSavedValue(std::string_view) { P; }
bool optOptions_c::DumpToFile(bool, bool, bool, std::string_view, bool) { return P, false; }
void optOptions_c::WriteUsageStatistics() { P; }
bool optStringToBool(std::string_view text) { return text == "TRUE" || text == "1" || text == "YES"; }
bool optValuesEqual(std::string_view a, std::string_view b, optType_e) { return P, a == b; }
bool optIsEnvironmentStoreEnabled() { return P, true; }
std::string optLevelName(optLevel_e, bool) { return P, std::string(); }
char* optGetStringCopy(const char* name) { return P, tool_strdup(name); }

std::string msgBuildKey(std::string_view group, std::string_view id) { return P, std::string(group) + "_" + std::string(id); }
const char* msgLookupTranslation(std::string_view, std::string_view) { return P, nullptr; }
std::string msgGetText(std::string_view group, std::string_view id) { return msgBuildKey(group, id); }
std::string msgGetTextOrDefault(std::string_view, std::string_view, std::string_view otherwise) { return P, std::string(otherwise); }
void msgLoadMessageFiles() { P; }
bool msgShowDialogText(const std::string&, const std::string&, int) { return P, false; }
void msgShowMessageDialog(std::string_view, std::string_view) { P; }
void msgShowWarningDialog(const std::string&, std::string_view, std::string_view) { P; }
void msgShowInfoDialog(const std::string&, std::string_view, std::string_view) { P; }
void msgShowMessageListDialog(std::string_view, std::span<const std::string>) { P; }
void msgShowMessageDialogWithArgument(const std::string&, std::string_view, std::string_view, std::string_view, int) { P; }
void msgShowMessage1Dialog(std::string_view, std::string_view, std::string_view, int) { P; }
void msgShowMessage2Dialog(std::string_view, std::string_view, std::string_view, std::string_view, int) { P; }
int gr_display_the_warning(const char*, const char*, int, const char* const*, int, const char* const*, int) { return P, 0; }
std::string msgExpandLabel(const char* labelKey, const std::function<std::optional<std::string>(const std::string&)>&) {
    return P, labelKey;
}
msgDatabaseFatalError_c::msgDatabaseFatalError_c(std::string_view) { pendingCall("msgDatabaseFatalError_c"); }
msgDatabaseFatalError_c::~msgDatabaseFatalError_c() = default;
void msgRegisterAssertExitCallback() { P; }
void msgShowPrompt(std::string_view, std::string_view) { P; }
void msgShowInfo(std::string_view, std::string_view) { P; }
void msgShowPromptText(std::string_view, std::string_view, std::string_view) { P; }
void msgShowInfoText(std::string_view, std::string_view, std::string_view) { P; }
void msgShowNumberedPrompt(int) { P; }
void msgShowInfoLabel(const char*) { P; }
void msgShowInfoRaw(std::string_view) { P; }
int msgShowByMode(std::string_view, std::string_view, int) { return P, 1; }
int msgShowTextByMode(std::string_view, std::string_view, std::string_view, int) { return P, 1; }
int msgShowNumbered(int, int) { return P, 1; }
void msgClearPrompt() { P; }
void msgClearInfo() { P; }
void msgClearStatusPart(int) { P; }
int msgResetInfo() { return P, 1; }
int msgBell() { return P, 1; }
bool msgSetBellEnabled(bool) { return P, true; }
bool msgSetBellDeferred(bool) { return P, false; }
int msgShowPercentCompleted(int) { return P, 1; }
int msgShowDimensionInfo(char, const std::array<double, 7>&) { return P, 1; }
int msgShowArcDimensionInfo(double, double) { return P, 1; }
void msgShowAngleInfo(double) { P; }
