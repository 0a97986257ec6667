// Operations of the service side that are not built yet.

#include "corpa/history/history.h"
#include "corpa/model/analysis_callbacks.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/model_services.h"
#include "corpa/model/nc_settings.h"
#include "corpa/records/component_input.h"
#include "fundora/pending_call.h"

namespace model {
int ModelDefinitions_i::GetComponentNumber(int) { return pendingCall("GetComponentNumber"), 0; }
int ModelDefinitions_i::GetApplicationNumber(int) { return pendingCall("GetApplicationNumber"), 0; }
int ModelDefinitions_i::GetBaseNumber(int) { return pendingCall("GetBaseNumber"), 0; }
int ModelDefinitions_i::GetDetailBaseNumber(int) { return pendingCall("GetDetailBaseNumber"), 0; }
std::string ModelDefinitions_i::GetDeveloperCode(int) { return pendingCall("GetDeveloperCode"), std::string{}; }
bool ModelDefinitions_i::HasMacroOffset(int) { return pendingCall("HasMacroOffset"), false; }
bool ModelDefinitions_i::IsNamedComponent(const db_joint_c_tag&) { return pendingCall("IsNamedComponent"), false; }
bool ModelDefinitions_i::IsNamedComponent(const db_macro_c_tag&) { return pendingCall("IsNamedComponent"), false; }
bool ModelDefinitions_i::IsNamedComponent(int) { return pendingCall("IsNamedComponent"), false; }
bool ModelDefinitions_i::IsCustomComponent(const db_joint_c_tag&) { return pendingCall("IsCustomComponent"), false; }
bool ModelDefinitions_i::IsCustomComponent(const db_macro_c_tag&) { return pendingCall("IsCustomComponent"), false; }
bool ModelDefinitions_i::IsCustomComponent(int) { return pendingCall("IsCustomComponent"), false; }
bool ModelDefinitions_i::IsPluginComponent(const db_joint_c_tag&) { return pendingCall("IsPluginComponent"), false; }
bool ModelDefinitions_i::IsPluginComponent(const db_macro_c_tag&) { return pendingCall("IsPluginComponent"), false; }
bool ModelDefinitions_i::IsPluginComponent(int) { return pendingCall("IsPluginComponent"), false; }
bool ModelDefinitions_i::IsExternalComponent(const db_joint_c_tag&) { return pendingCall("IsExternalComponent"), false; }
bool ModelDefinitions_i::IsExternalComponent(const db_macro_c_tag&) { return pendingCall("IsExternalComponent"), false; }
bool ModelDefinitions_i::IsExternalComponent(int) { return pendingCall("IsExternalComponent"), false; }
bool ModelDefinitions_i::GetCustomComponentName(int, std::string&) { return pendingCall("GetCustomComponentName"), false; }
int ModelDefinitions_i::GetCustomComponentId(const std::string&) { return pendingCall("GetCustomComponentId"), 0; }
int ModelDefinitions_i::FindDefinition(const std::string&, int) { return pendingCall("FindDefinition"), 0; }
bool ModelDefinitions_i::IsDefinition(int) { return pendingCall("IsDefinition"), false; }
int ModelDefinitions_i::GetDefinitionCode(int) { return pendingCall("GetDefinitionCode"), 0; }
std::vector<DefinitionRow_s> ModelDefinitions_i::GetDefinitions() { return pendingCall("GetDefinitions"), std::vector<DefinitionRow_s>{}; }
bool ModelDefinitions_i::DeleteDefinition(const std::string&) { return pendingCall("DeleteDefinition"), false; }
Ids_t ModelDefinitions_i::GetInstances(const std::string&, int, int) { return pendingCall("GetInstances"), Ids_t{}; }
int ModelDefinitions_i::DefineComponent(db_joint_c_tag&, int, const Ids_t&, const std::vector<Vector_c>&) {
    return pendingCall("DefineComponent"), 0;
}
int ModelDefinitions_i::DefineCustomPart(const std::string&, const std::string&, const Ids_t&, const std::vector<Vector_c>&, bool) {
    return pendingCall("DefineCustomPart"), 0;
}
int ModelDefinitions_i::RecogniseSeam(int, const Ids_t&, const std::string&, int, SeamLine_s&) { return pendingCall("RecogniseSeam"), 0; }
bool ModelDefinitions_i::OrganizeSeamPoints(const std::string&, Vector_c[2], int) { return pendingCall("OrganizeSeamPoints"), false; }
int ModelDefinitions_i::GetPointCount(const std::string&) { return pendingCall("GetPointCount"), 0; }
bool ModelDefinitions_i::GetInputKinds(const std::string&, int&, std::vector<int>&) { return pendingCall("GetInputKinds"), false; }
int ModelDefinitions_i::GetMaxSecondaries(const std::string&) { return pendingCall("GetMaxSecondaries"), 0; }
int ModelDefinitions_i::GetPlacingMode(const std::string&) { return pendingCall("GetPlacingMode"), 0; }
bool ModelDefinitions_i::IsSeam(const std::string&) { return pendingCall("IsSeam"), false; }
bool ModelDefinitions_i::IsAreaAllowed(const std::string&) { return pendingCall("IsAreaAllowed"), false; }
bool ModelDefinitions_i::IsSingleOrigin(int) { return pendingCall("IsSingleOrigin"), false; }
bool ModelDefinitions_i::GetPlacement(int, int, Placement_s&) { return pendingCall("GetPlacement"), false; }
bool ModelDefinitions_i::ApplyDefinition(const Placement_s&, int, int, Ids_t&) { return pendingCall("ApplyDefinition"), false; }
std::vector<Segment_s> ModelDefinitions_i::GetMemberEdges(int) { return pendingCall("GetMemberEdges"), std::vector<Segment_s>{}; }
bool ModelDefinitions_i::GetDefinitionExtrema(int, geometry::Extrema_c&) { return pendingCall("GetDefinitionExtrema"), false; }
double ModelDefinitions_i::GetDefinitionHeight(int) { return pendingCall("GetDefinitionHeight"), 0.0; }
int ModelDefinitions_i::CreateEditInstance(int, const geoTransformation_t&) { return pendingCall("CreateEditInstance"), 0; }
bool ModelDefinitions_i::DeleteEditInstance(int) { return pendingCall("DeleteEditInstance"), false; }
void ModelDefinitions_i::NotifyComponentEditor(bool) { pendingCall("NotifyComponentEditor"); }
void ModelDefinitions_i::SetEditedComponent(int) { pendingCall("SetEditedComponent"); }
int ModelDefinitions_i::GetEditedComponentId() { return pendingCall("GetEditedComponentId"), 0; }
void ModelDefinitions_i::EndEditing() { pendingCall("EndEditing"); }
int ModelDefinitions_i::GetVersionState(int) { return pendingCall("GetVersionState"), 0; }
void ModelDefinitions_i::MarkVersion(int) { pendingCall("MarkVersion"); }
bool ModelDefinitions_i::IsOlderThanDefinition(int) { return pendingCall("IsOlderThanDefinition"), false; }
int ModelDefinitions_i::GetVersion(int) { return pendingCall("GetVersion"), 0; }
void ModelDefinitions_i::SetVersion(int, int) { pendingCall("SetVersion"); }
void ModelDefinitions_i::SetEditedName(const std::string&) { pendingCall("SetEditedName"); }
bool ModelDefinitions_i::NameComponent(int, const std::string&) { return pendingCall("NameComponent"), false; }
bool ModelDefinitions_i::UpdateContext(int) { return pendingCall("UpdateContext"), false; }
bool ModelDefinitions_i::StoreDefinition(int, const std::string&, const geoTransformation_t&) {
    return pendingCall("StoreDefinition"), false;
}
bool ModelDefinitions_i::UpdateInstance(int) { return pendingCall("UpdateInstance"), false; }
bool ModelDefinitions_i::RefreshParameters(int) { return pendingCall("RefreshParameters"), false; }
bool ModelDefinitions_i::HasPassword(const std::string&) { return pendingCall("HasPassword"), false; }
bool ModelDefinitions_i::CheckPassword(const std::string&, const std::string&) { return pendingCall("CheckPassword"), false; }
bool ModelDefinitions_i::SetPassword(const std::string&, const std::string&) { return pendingCall("SetPassword"), false; }
std::vector<ParameterRecord_s> ModelDefinitions_i::GetParameterRecords(int, int) {
    return pendingCall("GetParameterRecords"), std::vector<ParameterRecord_s>{};
}
bool ModelDefinitions_i::HasParameter(int, const std::string&) { return pendingCall("HasParameter"), false; }
int ModelDefinitions_i::GetNextParameterNumber(int, int) { return pendingCall("GetNextParameterNumber"), 0; }
bool ModelDefinitions_i::FindConstant(const std::string&, Value_t&) { return pendingCall("FindConstant"), false; }
bool ModelDefinitions_i::CreateDistances(int, int, int) { return pendingCall("CreateDistances"), false; }
int ModelDefinitions_i::CheckDefinition(int, std::string&) { return pendingCall("CheckDefinition"), 0; }
int ModelDefinitions_i::GetCurrentSketch() { return pendingCall("GetCurrentSketch"), 0; }
void ModelDefinitions_i::SetCurrentSketch(int) { pendingCall("SetCurrentSketch"); }
void ModelDefinitions_i::NotifyCrossSectionEditor(bool) { pendingCall("NotifyCrossSectionEditor"); }
int ModelDefinitions_i::StartPlugin(const std::string&, const PluginArguments_s&, int) { return pendingCall("StartPlugin"), 0; }
bool ModelDefinitions_i::IsPluginRunning() { return pendingCall("IsPluginRunning"), false; }
bool ModelDefinitions_i::ToPluginArgument(const macroParam_t&, PluginArguments_s&) { return pendingCall("ToPluginArgument"), false; }
bool ModelDefinitions_i::SetPluginArguments(const std::string&, const PluginArguments_s&) {
    return pendingCall("SetPluginArguments"), false;
}
std::shared_ptr<const Intakor::ReferenceFile> ModelReferences_i::GetContent(int) {
    return pendingCall("GetContent"), std::shared_ptr<const Intakor::ReferenceFile>{};
}
}  // namespace model
