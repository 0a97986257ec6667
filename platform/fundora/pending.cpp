#include "fundora/cancel.h"
#include "fundora/common.h"
#include "fundora/conversion.h"
#include "fundora/misc.h"
#include "fundora/pending_call.h"
#include "fundora/process.h"
#include "fundora/property.h"
#include "fundora/search_tree.h"
#include "fundora/units.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

bool cncl_display_cancel_dialog(int delayMs, std::string_view message, std::string_view title, std::string_view option,
                                std::string_view progressText, int bars) {
    return pendingCall("cncl_display_cancel_dialog"), bool{};
}
bool cncl_delete_cancel_dialog() { return pendingCall("cncl_delete_cancel_dialog"), bool{}; }
bool cncl_is_displayed() { return pendingCall("cncl_is_displayed"), bool{}; }
bool cncl_cancel_pressed() { return pendingCall("cncl_cancel_pressed"), bool{}; }
void cncl_set_progress_pos(int bar, int percent) { pendingCall("cncl_set_progress_pos"); }
void cncl_set_progress_text(int line, std::string_view key) { pendingCall("cncl_set_progress_text"); }
int cncl_display_cancel_dialog_n(int delayMs, std::string_view message, std::string_view title, std::string_view button) {
    return pendingCall("cncl_display_cancel_dialog_n"), int{};
}
bool cncl_cancel_pressed_n(int handle) { return pendingCall("cncl_cancel_pressed_n"), bool{}; }
void cncl_delete_cancel_dialog_n(int handle) { pendingCall("cncl_delete_cancel_dialog_n"); }
void cncl_initialize_cancel_library(std::string_view product) { pendingCall("cncl_initialize_cancel_library"); }
void cnclRegisterTranslationCB(std::function<std::string(const std::string& key)>) { pendingCall("cnclRegisterTranslationCB"); }
void cnclSetProcessCreationData(std::string_view program, std::string_view description, std::string_view argument) {
    pendingCall("cnclSetProcessCreationData");
}
void cnclEnableProgressDialog(bool) { pendingCall("cnclEnableProgressDialog"); }
void cnclRegisterProgressDialogCallbacks(
    std::function<int(const char* message, const char* title, const char* option, const char* progressText, int bars)> display,
    std::function<int()> remove, std::function<int(int line, const char* text)> setText,
    std::function<int(int bar, int percent)> setPosition, std::function<int()> getStatus) {
    pendingCall("cnclRegisterProgressDialogCallbacks");
}
void cnclPressForTest() { pendingCall("cnclPressForTest"); }
namespace common {
bool Register(CommonCB_c&) { return pendingCall("common::Register"), bool{}; }
}  // namespace common
namespace common {
bool SetPropertyNameTranslator(PropertyNameTranslator_t) { return pendingCall("common::SetPropertyNameTranslator"), bool{}; }
}  // namespace common
namespace common {
const PropertyNameTranslator_t& PropertyNameTranslator() {
    static PropertyNameTranslator_t value;
    return pendingCall("common::PropertyNameTranslator"), value;
}
}  // namespace common
namespace common {
void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i>) {
    pendingCall("common::ResetGlobalTransformationsCallbackInterface");
}
}  // namespace common
namespace conversion {
int get_units() { return pendingCall("conversion::get_units"), int{}; }
}  // namespace conversion
namespace conversion {
void set_units(int) { pendingCall("conversion::set_units"); }
}  // namespace conversion
namespace conversion {
bool get_use_imperial_units() { return pendingCall("conversion::get_use_imperial_units"), bool{}; }
}  // namespace conversion
namespace conversion {
void set_use_imperial_units(bool) { pendingCall("conversion::set_use_imperial_units"); }
}  // namespace conversion
namespace conversion {
bool get_use_imperial_units_input() { return pendingCall("conversion::get_use_imperial_units_input"), bool{}; }
}  // namespace conversion
namespace conversion {
void set_use_imperial_units_input(bool) { pendingCall("conversion::set_use_imperial_units_input"); }
}  // namespace conversion
namespace conversion {
int get_input_units() { return pendingCall("conversion::get_input_units"), int{}; }
}  // namespace conversion
namespace conversion {
bool getenv_imperial() { return pendingCall("conversion::getenv_imperial"), bool{}; }
}  // namespace conversion
namespace conversion {
void SetEnvImperial(bool) { pendingCall("conversion::SetEnvImperial"); }
}  // namespace conversion
namespace conversion {
void SetEnvImperialInput(bool) { pendingCall("conversion::SetEnvImperialInput"); }
}  // namespace conversion
namespace conversion {
int get_max_fractions() { return pendingCall("conversion::get_max_fractions"), int{}; }
}  // namespace conversion
namespace conversion {
void set_max_fractions(int) { pendingCall("conversion::set_max_fractions"); }
}  // namespace conversion
namespace conversion {
int GetMaxFractionsInModelDimension() { return pendingCall("conversion::GetMaxFractionsInModelDimension"), int{}; }
}  // namespace conversion
namespace conversion {
void SetMaxFractionsInModelDimension(int) { pendingCall("conversion::SetMaxFractionsInModelDimension"); }
}  // namespace conversion
namespace conversion {
int get_input_case() { return pendingCall("conversion::get_input_case"), int{}; }
}  // namespace conversion
namespace conversion {
void set_input_case(int) { pendingCall("conversion::set_input_case"); }
}  // namespace conversion
namespace conversion {
bool get_use_only_inches() { return pendingCall("conversion::get_use_only_inches"), bool{}; }
}  // namespace conversion
namespace conversion {
void set_use_only_inches(bool) { pendingCall("conversion::set_use_only_inches"); }
}  // namespace conversion
namespace conversion {
void SetDisplayZeroInches(bool) { pendingCall("conversion::SetDisplayZeroInches"); }
}  // namespace conversion
namespace conversion {
void EnableDisplayInchMarkAfterFractions(bool) { pendingCall("conversion::EnableDisplayInchMarkAfterFractions"); }
}  // namespace conversion
namespace conversion {
void set_no_of_input(int) { pendingCall("conversion::set_no_of_input"); }
}  // namespace conversion
namespace conversion {
std::string auto_create_value_text(int kind, double mm, int decimals, int width) {
    return pendingCall("conversion::auto_create_value_text"), std::string{};
}
}  // namespace conversion
namespace conversion {
std::string create_value_text(int kind, double mm, int maxFractions, bool inchMark, int unused1, int unused2) {
    return pendingCall("conversion::create_value_text"), std::string{};
}
}  // namespace conversion
namespace conversion {
std::string CreateValueTextForReport(int kind, double mm, int accuracy, const ValueFormatSettings_t&) {
    return pendingCall("conversion::CreateValueTextForReport"), std::string{};
}
}  // namespace conversion
namespace conversion {
int sprintf(char* buffer, size_t size, const char* format, double) { return pendingCall("conversion::sprintf"), int{}; }
}  // namespace conversion
namespace conversion {
std::string Format(const char* format, double) { return pendingCall("conversion::Format"), std::string{}; }
}  // namespace conversion
namespace conversion {
bool split_imperial(double mm, int& feet, int& inches, int& numerator, int& denominator) {
    return pendingCall("conversion::split_imperial"), bool{};
}
}  // namespace conversion
namespace conversion {
std::optional<double> ParseLength(std::string_view) { return pendingCall("conversion::ParseLength"), std::optional<double>{}; }
}  // namespace conversion
namespace conversion {
double convert_input_length_value(std::string_view) { return pendingCall("conversion::convert_input_length_value"), double{}; }
}  // namespace conversion
namespace conversion {
int check_length_list_value(std::string_view list, std::string& cleaned) {
    return pendingCall("conversion::check_length_list_value"), int{};
}
}  // namespace conversion
namespace conversion {
int sscanf(std::string_view text, const char* format, double& out) { return pendingCall("conversion::sscanf"), int{}; }
}  // namespace conversion
namespace conversion {
double GetLengthUnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetLengthUnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetAngleUnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetAngleUnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetAreaUnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetAreaUnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetAreaPerLengthUnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetAreaPerLengthUnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetVolumeUnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetVolumeUnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetMassUnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetMassUnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetMassPerLengthUnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetMassPerLengthUnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetMassPerLength3UnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetMassPerLength3UnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetLength2UnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetLength2UnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetLength4UnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetLength4UnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetLength6UnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetLength6UnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetForceUnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetForceUnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetForcePerLengthUnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetForcePerLengthUnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetForceLengthUnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetForceLengthUnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetForceLengthPerLengthUnitConversionFactorByName(std::string_view unit) {
    return pendingCall("conversion::GetForceLengthPerLengthUnitConversionFactorByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetForcePerLengthUnitConversionFactor2ByName(std::string_view unit) {
    return pendingCall("conversion::GetForcePerLengthUnitConversionFactor2ByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetForcePerLength2UnitConversionFactor2ByName(std::string_view unit) {
    return pendingCall("conversion::GetForcePerLength2UnitConversionFactor2ByName"), double{};
}
}  // namespace conversion
namespace conversion {
double GetOldForceUnitConversionFactor(std::string_view unit) {
    return pendingCall("conversion::GetOldForceUnitConversionFactor"), double{};
}
}  // namespace conversion
std::string unx_get_version_text() { return pendingCall("unx_get_version_text"), std::string{}; }
std::string unx_get_version_label_text() { return pendingCall("unx_get_version_label_text"), std::string{}; }
std::string unx_get_build_number_text() { return pendingCall("unx_get_build_number_text"), std::string{}; }
std::string unx_get_revision_date_text() { return pendingCall("unx_get_revision_date_text"), std::string{}; }
double tool_vector_angle(const Vector_c&, int plane) { return pendingCall("tool_vector_angle"), double{}; }
double tool_rad_to_deg(double radians) { return pendingCall("tool_rad_to_deg"), double{}; }
double tool_deg_to_grad(double degrees) { return pendingCall("tool_deg_to_grad"), double{}; }
namespace tools {
std::string CutUtf8(std::string_view text, size_t bytes) { return pendingCall("tools::CutUtf8"), std::string{}; }
}  // namespace tools
namespace tools {
int ParseAttributeLine(std::string_view line, std::string& name, int& i, double& d, std::string& text) {
    return pendingCall("tools::ParseAttributeLine"), int{};
}
}  // namespace tools
namespace tools {
void add_int_to_table(inttable_s&, int) { pendingCall("tools::add_int_to_table"); }
}  // namespace tools
namespace tools {
void free_inttable(inttable_s&) { pendingCall("tools::free_inttable"); }
}  // namespace tools
namespace tools {
ShellHandle_t shellexecute(std::string_view verb, std::string_view file, std::string_view parameters, std::string_view folder,
                           int showCommand, bool expand, std::function<std::string(const std::string&)> lookup) {
    return pendingCall("tools::shellexecute"), ShellHandle_t{};
}
}  // namespace tools
namespace tools {
bool is_valid_shell(const ShellHandle_t&) { return pendingCall("tools::is_valid_shell"), bool{}; }
}  // namespace tools
namespace tools {
int wait_shell(ShellHandle_t&, int timeoutMs) { return pendingCall("tools::wait_shell"), int{}; }
}  // namespace tools
namespace tools {
bool kill_process(ShellHandle_t&) { return pendingCall("tools::kill_process"), bool{}; }
}  // namespace tools
namespace tools {
ShellHandle_t start_panora_process(std::string_view program, std::string_view commandLine) {
    return pendingCall("tools::start_panora_process"), ShellHandle_t{};
}
}  // namespace tools
namespace tools {
bool LaunchAppAndWait(std::string_view commandLine, std::string_view unused, bool hidden, int* exitCode) {
    return pendingCall("tools::LaunchAppAndWait"), bool{};
}
}  // namespace tools
namespace tools {
bool getasynckeystate(int virtualKey, int mask) { return pendingCall("tools::getasynckeystate"), bool{}; }
}  // namespace tools
namespace tools {
bool IsRemoteSession() { return pendingCall("tools::IsRemoteSession"), bool{}; }
}  // namespace tools
namespace tools {
bool MailTo(std::string_view subject, std::string_view body, std::string_view attachment, std::string_view recipient) {
    return pendingCall("tools::MailTo"), bool{};
}
}  // namespace tools
std::string sysGetProperty(std::string_view name) { return pendingCall("sysGetProperty"), std::string{}; }
bool sysGetPropertyBool(std::string_view name) { return pendingCall("sysGetPropertyBool"), bool{}; }
int sysGetPropertyInt(std::string_view name) { return pendingCall("sysGetPropertyInt"), int{}; }
double sysGetPropertyDouble(std::string_view name) { return pendingCall("sysGetPropertyDouble"), double{}; }
bool sysSetProperty(std::string_view name, std::string_view text) { return pendingCall("sysSetProperty"), bool{}; }
bool sysSetPropertyBool(std::string_view name, bool) { return pendingCall("sysSetPropertyBool"), bool{}; }
bool sysSetPropertyInt(std::string_view name, int) { return pendingCall("sysSetPropertyInt"), bool{}; }
bool sysSetPropertyDouble(std::string_view name, double) { return pendingCall("sysSetPropertyDouble"), bool{}; }
void sysSetPropertyValuesAsDefault(int level) { pendingCall("sysSetPropertyValuesAsDefault"); }
void sysSetIniFile(int level, std::string_view path) { pendingCall("sysSetIniFile"); }
bool sysLoadProperties(int level) { return pendingCall("sysLoadProperties"), bool{}; }
void sysSetFilePropertyFileNamesCB(std::function<std::string(int level)>) { pendingCall("sysSetFilePropertyFileNamesCB"); }
bool srchCreateSearchTree(int tree) { return pendingCall("srchCreateSearchTree"), bool{}; }
bool srchDeleteSearchTree(int tree) { return pendingCall("srchDeleteSearchTree"), bool{}; }
bool srchSetCurrentSearchTree(int tree) { return pendingCall("srchSetCurrentSearchTree"), bool{}; }
int srchGetCurrentSearchTree() { return pendingCall("srchGetCurrentSearchTree"), int{}; }
bool srchClearSearchTree(int tree) { return pendingCall("srchClearSearchTree"), bool{}; }
void srchSetBoxProvider(int tree, std::function<bool(int id, int& kind, geometry::Extrema_c&)>) { pendingCall("srchSetBoxProvider"); }
void srchMarkChanged(int tree, int id) { pendingCall("srchMarkChanged"); }
bool insert_new_leaf(int id, int kind, const geometry::Extrema_c&) { return pendingCall("insert_new_leaf"), bool{}; }
bool delete_new_leaf(int id) { return pendingCall("delete_new_leaf"), bool{}; }
SearchCursor_t srchStartSearch(int kindMask, const geometry::Extrema_c&) { return pendingCall("srchStartSearch"), SearchCursor_t{}; }
int nextleaf(SearchCursor_t&) { return pendingCall("nextleaf"), int{}; }
int srchLeafCount(const SearchCursor_t&) { return pendingCall("srchLeafCount"), int{}; }
void srchStopSearch(SearchCursor_t&) { pendingCall("srchStopSearch"); }
bool srchGetObjectsFromSearchTree(const geometry::Extrema_c&, std::vector<int>& ids, int kindMask) {
    return pendingCall("srchGetObjectsFromSearchTree"), bool{};
}
bool gettreeminmax(geometry::Extrema_c&) { return pendingCall("gettreeminmax"), bool{}; }
void srch_calculate_tree_minmax() { pendingCall("srch_calculate_tree_minmax"); }
bool srch_set_search_tree_transformation(std::span<const double, 12> toLocal) {
    return pendingCall("srch_set_search_tree_transformation"), bool{};
}
bool srchUpdateSearchTreeAfterCompactingCB(const IdMap_t&) { return pendingCall("srchUpdateSearchTreeAfterCompactingCB"), bool{}; }
namespace units {
std::shared_ptr<UnitSettings_c> CreateSettingsInstance(common::Option_i*) {
    return pendingCall("units::CreateSettingsInstance"), std::shared_ptr<UnitSettings_c>{};
}
}  // namespace units
namespace units {
std::string GetLabel(const UnitSettings_c&, int quantity) { return pendingCall("units::GetLabel"), std::string{}; }
}  // namespace units
namespace units {
double GetConversionFactor(const UnitSettings_c&, int quantity) { return pendingCall("units::GetConversionFactor"), double{}; }
}  // namespace units
namespace units {
std::string FormatUnitValue(const UnitSettings_c&, int quantity, int precision, double internal) {
    return pendingCall("units::FormatUnitValue"), std::string{};
}
}  // namespace units
namespace units {
double ParseUnitValue(const UnitSettings_c&, int quantity, std::string_view shown) {
    return pendingCall("units::ParseUnitValue"), double{};
}
}  // namespace units
namespace units {
std::string ConvertDoubleValueToString(const UnitSettings_c&, int quantity, double internal) {
    return pendingCall("units::ConvertDoubleValueToString"), std::string{};
}
}  // namespace units
namespace units {
double DefaultParseMetricValue(const UnitSettings_c&, std::string_view shown, int quantity) {
    return pendingCall("units::DefaultParseMetricValue"), double{};
}
}  // namespace units
