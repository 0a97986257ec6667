// Operations whose module is not built yet.
#include "calvix/analysis.h"
#include "fundora/pending_call.h"

// clang-format off
std::string CombinationKindText(int) { return pendingCall("CombinationKindText"), std::string(); }
bool LoadCombination_c::IsValid() const { return pendingCall("IsValid"), false; }
bool LoadCombination_c::GetFactors(int, double&, double&, double&) const { return pendingCall("GetFactors"), false; }
bool LoadCombination_c::SetFactors(int, double, double, double) { return pendingCall("SetFactors"), false; }
bool LoadCombination_c::HasSameFactors(const LoadCombination_c&) const { return pendingCall("HasSameFactors"), false; }
auto analysis::AnalysisEngines_i::GetEngines() -> std::vector<Engine_s> { return pendingCall("GetEngines"), std::vector<Engine_s>{}; }
bool analysis::AnalysisEngines_i::GetEngineProperty(const std::string&, const std::string&, std::string&) { return pendingCall("GetEngineProperty"), false; }
void analysis::AnalysisEngines_i::SelectEngine(const std::string&) { pendingCall("SelectEngine"); }
void analysis::AnalysisEngines_i::EngineChanged(AnalysisModel_i&) { pendingCall("EngineChanged"); }
bool analysis::AnalysisEngines_i::GetDesignCodes(const std::string&, int, Ids_t&, std::vector<std::string>&) { return pendingCall("GetDesignCodes"), false; }
std::string analysis::AnalysisEngines_i::GetDesignCodeName(const std::string&, int, int) { return pendingCall("GetDesignCodeName"), std::string(); }
int analysis::AnalysisEngines_i::GetMaterialClassOfCode(const std::string&, const std::string&) { return pendingCall("GetMaterialClassOfCode"), 0; }
int analysis::AnalysisEngines_i::GetDefaultDesignCode(const std::string&, int) { return pendingCall("GetDefaultDesignCode"), 0; }
auto analysis::AnalysisEngines_i::GetDefaultFactors(const std::string&, int, int) -> DesignFactors_t { return pendingCall("GetDefaultFactors"), DesignFactors_t{}; }
auto analysis::AnalysisEngines_i::GetDesignParameters(const std::string&, const std::string&, int, int) -> Ids_t { return pendingCall("GetDesignParameters"), Ids_t{}; }
bool analysis::AnalysisEngines_i::GetParameterDescription(const std::string&, const std::string&, int, Parameter_s&) { return pendingCall("GetParameterDescription"), false; }
bool analysis::AnalysisEngines_i::GetParameterValue(const std::string&, int, int, double&, bool&, int&) { return pendingCall("GetParameterValue"), false; }
bool analysis::AnalysisEngines_i::SetCodeParameter(int, int, const Parameter_s&) { return pendingCall("SetCodeParameter"), false; }
auto analysis::AnalysisEngines_i::GetOptionList(const std::string&) -> std::vector<std::pair<std::string, int>> { return pendingCall("GetOptionList"), std::vector<std::pair<std::string, int>>{}; }
bool analysis::AnalysisModel_i::AddSelected(int) { return pendingCall("AddSelected"), false; }
bool analysis::AnalysisModel_i::CompleteAdd(int) { return pendingCall("CompleteAdd"), false; }
bool analysis::AnalysisModel_i::RemoveSelected() { return pendingCall("RemoveSelected"), false; }
bool analysis::AnalysisModel_i::CompleteRemove() { return pendingCall("CompleteRemove"), false; }
bool analysis::AnalysisModel_i::AddObjects(const Ids_t&, bool) { return pendingCall("AddObjects"), false; }
bool analysis::AnalysisModel_i::RemoveObjects(const Ids_t&, bool) { return pendingCall("RemoveObjects"), false; }
bool analysis::AnalysisModel_i::AddPart(int) { return pendingCall("AddPart"), false; }
bool analysis::AnalysisModel_i::UpdateParts(const Ids_t&) { return pendingCall("UpdateParts"), false; }
bool analysis::AnalysisModel_i::RecreateParts(const Ids_t&) { return pendingCall("RecreateParts"), false; }
void analysis::AnalysisModel_i::Reset() { pendingCall("Reset"); }
bool analysis::AnalysisModel_i::CompleteCreation() { return pendingCall("CompleteCreation"), false; }
bool analysis::AnalysisModel_i::Refresh() { return pendingCall("Refresh"), false; }
bool analysis::AnalysisModel_i::Update() { return pendingCall("Update"), false; }
bool analysis::AnalysisModel_i::Rebuild() { return pendingCall("Rebuild"), false; }
bool analysis::AnalysisModel_i::PrepareDrawing(int) { return pendingCall("PrepareDrawing"), false; }
auto analysis::AnalysisModel_i::GetMemberDrawing() -> std::vector<MemberDrawing_s> { return pendingCall("GetMemberDrawing"), std::vector<MemberDrawing_s>{}; }
void analysis::AnalysisModel_i::ShowWarnings() { pendingCall("ShowWarnings"); }
bool analysis::AnalysisModel_i::HasResults() { return pendingCall("HasResults"), false; }
bool analysis::AnalysisModel_i::AreResultsUpToDate() { return pendingCall("AreResultsUpToDate"), false; }
bool analysis::AnalysisModel_i::CheckStatus(int&) { return pendingCall("CheckStatus"), false; }
void analysis::AnalysisModel_i::RecheckStatus() { pendingCall("RecheckStatus"); }
bool analysis::AnalysisModel_i::UpdateStatus(int, int&) { return pendingCall("UpdateStatus"), false; }
bool analysis::AnalysisModel_i::GetCalculationStatus(int&) { return pendingCall("GetCalculationStatus"), false; }
bool analysis::AnalysisModel_i::GetCombinationStatus(int&) { return pendingCall("GetCombinationStatus"), false; }
bool analysis::AnalysisModel_i::GetAttributeStatus(int&) { return pendingCall("GetAttributeStatus"), false; }
bool analysis::AnalysisModel_i::GetPartsStatus(int&) { return pendingCall("GetPartsStatus"), false; }
bool analysis::AnalysisModel_i::GetLoadsStatus(int&) { return pendingCall("GetLoadsStatus"), false; }
bool analysis::AnalysisModel_i::GetLoadGroupsStatus(int&) { return pendingCall("GetLoadGroupsStatus"), false; }
auto analysis::AnalysisModel_i::PartsStatus() -> std::vector<StatusEntry_s> { return pendingCall("PartsStatus"), std::vector<StatusEntry_s>{}; }
auto analysis::AnalysisModel_i::LoadsStatus() -> std::vector<StatusEntry_s> { return pendingCall("LoadsStatus"), std::vector<StatusEntry_s>{}; }
auto analysis::AnalysisModel_i::LoadGroupsStatus() -> std::vector<StatusEntry_s> { return pendingCall("LoadGroupsStatus"), std::vector<StatusEntry_s>{}; }
bool analysis::AnalysisModel_i::ReapplySecondaryFilter() { return pendingCall("ReapplySecondaryFilter"), false; }
int analysis::AnalysisModel_i::FindPart(int) { return pendingCall("FindPart"), 0; }
auto analysis::AnalysisModel_i::GetAnalysisParts() -> Ids_t { return pendingCall("GetAnalysisParts"), Ids_t{}; }
bool analysis::AnalysisModel_i::InsertPart(coAnalysisPart_c&) { return pendingCall("InsertPart"), false; }
bool analysis::AnalysisModel_i::ModifyPart(coAnalysisPart_c&) { return pendingCall("ModifyPart"), false; }
bool analysis::AnalysisModel_i::DeletePart(coAnalysisPart_c&) { return pendingCall("DeletePart"), false; }
bool analysis::AnalysisModel_i::CreateDefaultsFor(int) { return pendingCall("CreateDefaultsFor"), false; }
auto analysis::AnalysisModel_i::GetBars(int) -> Ids_t { return pendingCall("GetBars"), Ids_t{}; }
auto analysis::AnalysisModel_i::GetAreas(int) -> Ids_t { return pendingCall("GetAreas"), Ids_t{}; }
auto analysis::AnalysisModel_i::GetMembers(int) -> Ids_t { return pendingCall("GetMembers"), Ids_t{}; }
auto analysis::AnalysisModel_i::GetNodes() -> Ids_t { return pendingCall("GetNodes"), Ids_t{}; }
auto analysis::AnalysisModel_i::GetNodeLinks() -> Ids_t { return pendingCall("GetNodeLinks"), Ids_t{}; }
auto analysis::AnalysisModel_i::GetDiaphragms() -> Ids_t { return pendingCall("GetDiaphragms"), Ids_t{}; }
bool analysis::AnalysisModel_i::GetBar(int, AnalysisBar_c&) { return pendingCall("GetBar"), false; }
bool analysis::AnalysisModel_i::GetMember(int, AnalysisMember_c&) { return pendingCall("GetMember"), false; }
bool analysis::AnalysisModel_i::GetArea(int, AnalysisArea_c&) { return pendingCall("GetArea"), false; }
int analysis::AnalysisModel_i::InsertBar(const AnalysisBar_c&) { return pendingCall("InsertBar"), 0; }
int analysis::AnalysisModel_i::InsertArea(const AnalysisArea_c&) { return pendingCall("InsertArea"), 0; }
bool analysis::AnalysisModel_i::ModifyMember(const AnalysisMember_c&) { return pendingCall("ModifyMember"), false; }
bool analysis::AnalysisModel_i::InsertBarNode(int, const AnalysisPosition_t&) { return pendingCall("InsertBarNode"), false; }
bool analysis::AnalysisModel_i::InsertAreaNode(int, int, const AnalysisPosition_t&) { return pendingCall("InsertAreaNode"), false; }
bool analysis::AnalysisModel_i::InsertInnerNode(int, const AnalysisPosition_t&) { return pendingCall("InsertInnerNode"), false; }
bool analysis::AnalysisModel_i::InsertEdgeNode(int, int, int, const AnalysisPosition_t&) { return pendingCall("InsertEdgeNode"), false; }
bool analysis::AnalysisModel_i::SetEdge(int, int, int, const AnalysisEdge_c&) { return pendingCall("SetEdge"), false; }
std::string analysis::AnalysisModel_i::GetBarMaterial(int, int) { return pendingCall("GetBarMaterial"), std::string(); }
std::string analysis::AnalysisModel_i::GetAreaMaterial(int, int) { return pendingCall("GetAreaMaterial"), std::string(); }
std::string analysis::AnalysisModel_i::GetMemberMaterial(int, int) { return pendingCall("GetMemberMaterial"), std::string(); }
bool analysis::AnalysisModel_i::GetBarTexts(int, std::string&, std::string&) { return pendingCall("GetBarTexts"), false; }
std::string analysis::AnalysisModel_i::GetBarText(int, int) { return pendingCall("GetBarText"), std::string(); }
std::string analysis::AnalysisModel_i::GetMemberText(int, int) { return pendingCall("GetMemberText"), std::string(); }
int analysis::AnalysisModel_i::InsertNode(coAnalysisNode_c&) { return pendingCall("InsertNode"), 0; }
bool analysis::AnalysisModel_i::ModifyNode(coAnalysisNode_c&) { return pendingCall("ModifyNode"), false; }
bool analysis::AnalysisModel_i::CreateNode(const Vector_c&) { return pendingCall("CreateNode"), false; }
int analysis::AnalysisModel_i::CreateNodeLink(int, int) { return pendingCall("CreateNodeLink"), 0; }
bool analysis::AnalysisModel_i::ModifyNodeLink(coAnalysisNodeLink_c&) { return pendingCall("ModifyNodeLink"), false; }
bool analysis::AnalysisModel_i::GetNodePosition(int, Vector_c&) { return pendingCall("GetNodePosition"), false; }
auto analysis::AnalysisModel_i::GetNodeParts(int) -> Ids_t { return pendingCall("GetNodeParts"), Ids_t{}; }
auto analysis::AnalysisModel_i::GetNodeBars(int) -> Ids_t { return pendingCall("GetNodeBars"), Ids_t{}; }
auto analysis::AnalysisModel_i::GetNodeAreas(int) -> Ids_t { return pendingCall("GetNodeAreas"), Ids_t{}; }
int analysis::AnalysisModel_i::GetMemberPart(int) { return pendingCall("GetMemberPart"), 0; }
auto analysis::AnalysisModel_i::GetMemberPoints(int) -> std::vector<Vector_c> { return pendingCall("GetMemberPoints"), std::vector<Vector_c>{}; }
auto analysis::AnalysisModel_i::GetPartMembers(int) -> Ids_t { return pendingCall("GetPartMembers"), Ids_t{}; }
auto analysis::AnalysisModel_i::GetPartNodes(int) -> Ids_t { return pendingCall("GetPartNodes"), Ids_t{}; }
bool analysis::AnalysisModel_i::GetMemberNodes(int, int&, int&) { return pendingCall("GetMemberNodes"), false; }
int analysis::AnalysisModel_i::GetMemberIdOfNumber(int) { return pendingCall("GetMemberIdOfNumber"), 0; }
bool analysis::AnalysisModel_i::CanMoveBarEnd(int, int, const Vector_c&) { return pendingCall("CanMoveBarEnd"), false; }
bool analysis::AnalysisModel_i::SetBarKeepAxis(int, bool) { return pendingCall("SetBarKeepAxis"), false; }
bool analysis::AnalysisModel_i::PrepareBarAtNode(int, int, int) { return pendingCall("PrepareBarAtNode"), false; }
bool analysis::AnalysisModel_i::PrepareAreaAtNode(int, int, int) { return pendingCall("PrepareAreaAtNode"), false; }
bool analysis::AnalysisModel_i::MoveBarEnd(int, int, const Vector_c&, bool) { return pendingCall("MoveBarEnd"), false; }
bool analysis::AnalysisModel_i::MoveAreaCorner(int, int, const Vector_c&, bool) { return pendingCall("MoveAreaCorner"), false; }
bool analysis::AnalysisModel_i::UpdateObjects(const Ids_t&) { return pendingCall("UpdateObjects"), false; }
int analysis::AnalysisModel_i::GetBarNodeOffsetType(int, int) { return pendingCall("GetBarNodeOffsetType"), 0; }
bool analysis::AnalysisModel_i::SetBarNodeOffsetType(int, int, int) { return pendingCall("SetBarNodeOffsetType"), false; }
bool analysis::AnalysisModel_i::GetBarNodeOffset(int, int, Vector_c&) { return pendingCall("GetBarNodeOffset"), false; }
bool analysis::AnalysisModel_i::SetBarNodeOffset(int, int, const Vector_c&) { return pendingCall("SetBarNodeOffset"), false; }
int analysis::AnalysisModel_i::GetAreaNodeOffsetType(int, int) { return pendingCall("GetAreaNodeOffsetType"), 0; }
bool analysis::AnalysisModel_i::SetAreaNodeOffsetType(int, int, int) { return pendingCall("SetAreaNodeOffsetType"), false; }
bool analysis::AnalysisModel_i::GetAreaNodeOffset(int, int, Vector_c&) { return pendingCall("GetAreaNodeOffset"), false; }
bool analysis::AnalysisModel_i::SetAreaNodeOffset(int, int, const Vector_c&) { return pendingCall("SetAreaNodeOffset"), false; }
int analysis::AnalysisModel_i::GetAreaEdgeOffsetType(int, int, int) { return pendingCall("GetAreaEdgeOffsetType"), 0; }
bool analysis::AnalysisModel_i::SetAreaEdgeOffsetType(int, int, int, int) { return pendingCall("SetAreaEdgeOffsetType"), false; }
bool analysis::AnalysisModel_i::GetAreaEdgeOffset(int, int, int, Vector_c&) { return pendingCall("GetAreaEdgeOffset"), false; }
bool analysis::AnalysisModel_i::SetAreaEdgeOffset(int, int, int, const Vector_c&) { return pendingCall("SetAreaEdgeOffset"), false; }
bool analysis::AnalysisModel_i::GetAreaEdgeOffsets(int, int, int, bool&, Vector_c&, Vector_c&) { return pendingCall("GetAreaEdgeOffsets"), false; }
bool analysis::AnalysisModel_i::GetEdgeSupport(int, int, int, Restraint_s&) { return pendingCall("GetEdgeSupport"), false; }
bool analysis::AnalysisModel_i::SetEdgeSupport(int, int, int, const Restraint_s&) { return pendingCall("SetEdgeSupport"), false; }
bool analysis::AnalysisModel_i::GetDiaphragm(int, Diaphragm_s&) { return pendingCall("GetDiaphragm"), false; }
auto analysis::AnalysisModel_i::GetPartConnections(int) -> std::vector<std::string> { return pendingCall("GetPartConnections"), std::vector<std::string>{}; }
bool analysis::AnalysisModel_i::GetTwin(int, int&, int&, double&, double&) { return pendingCall("GetTwin"), false; }
bool analysis::AnalysisModel_i::SelectObjects(const Ids_t&) { return pendingCall("SelectObjects"), false; }
bool analysis::AnalysisModel_i::GetMaterial(const std::string&, Material_s&) { return pendingCall("GetMaterial"), false; }
std::string analysis::AnalysisModel_i::GetMaterialName(int) { return pendingCall("GetMaterialName"), std::string(); }
bool analysis::AnalysisModel_i::GetCrossSection(const std::string&, CrossSection_s&) { return pendingCall("GetCrossSection"), false; }
std::string analysis::AnalysisModel_i::GetCrossSectionName(int) { return pendingCall("GetCrossSectionName"), std::string(); }
auto analysis::AnalysisModel_i::GetCrossSections() -> Ids_t { return pendingCall("GetCrossSections"), Ids_t{}; }
int analysis::AnalysisModel_i::InsertCrossSection(const vamCrossSection_c&, int) { return pendingCall("InsertCrossSection"), 0; }
bool analysis::AnalysisModel_i::DeleteCrossSection(int) { return pendingCall("DeleteCrossSection"), false; }
bool analysis::AnalysisModel_i::GetSubSection(int, int, SubSection_s&) { return pendingCall("GetSubSection"), false; }
int analysis::AnalysisModel_i::GetSubSectionCount(int) { return pendingCall("GetSubSectionCount"), 0; }
auto analysis::AnalysisModel_i::GetSectionMaterials(const std::string&) -> Ids_t { return pendingCall("GetSectionMaterials"), Ids_t{}; }
auto analysis::AnalysisModel_i::GetSectionData(const std::string&) -> SectionData_s { return pendingCall("GetSectionData"), SectionData_s{}; }
bool analysis::AnalysisModel_i::BeginLoadGroups() { return pendingCall("BeginLoadGroups"), false; }
int analysis::AnalysisModel_i::NextLoadGroup(vamLoadGroup_c&) { return pendingCall("NextLoadGroup"), 0; }
void analysis::AnalysisModel_i::EndLoadGroups() { pendingCall("EndLoadGroups"); }
bool analysis::AnalysisModel_i::GetLoadGroup(int, LoadGroup_s&) { return pendingCall("GetLoadGroup"), false; }
int analysis::AnalysisModel_i::GetCurrentLoadGroup() { return pendingCall("GetCurrentLoadGroup"), 0; }
bool analysis::AnalysisModel_i::SetCurrentLoadGroup(int) { return pendingCall("SetCurrentLoadGroup"), false; }
bool analysis::AnalysisModel_i::BeginCombinations() { return pendingCall("BeginCombinations"), false; }
int analysis::AnalysisModel_i::NextCombination(LoadCombination_c&) { return pendingCall("NextCombination"), 0; }
void analysis::AnalysisModel_i::EndCombinations() { pendingCall("EndCombinations"); }
bool analysis::AnalysisModel_i::GetCombination(int, LoadCombination_c&) { return pendingCall("GetCombination"), false; }
bool analysis::AnalysisModel_i::InsertCombination(const LoadCombination_c&, int) { return pendingCall("InsertCombination"), false; }
bool analysis::AnalysisModel_i::ReplaceCombination(const LoadCombination_c&) { return pendingCall("ReplaceCombination"), false; }
bool analysis::AnalysisModel_i::DeleteCombination(int) { return pendingCall("DeleteCombination"), false; }
bool analysis::AnalysisModel_i::HasEqualCombination(const LoadCombination_c&) { return pendingCall("HasEqualCombination"), false; }
int analysis::AnalysisModel_i::GetCurrentCombination() { return pendingCall("GetCurrentCombination"), 0; }
bool analysis::AnalysisModel_i::SetCurrentCombination(int) { return pendingCall("SetCurrentCombination"), false; }
bool analysis::AnalysisModel_i::BeginCombinationEditing() { return pendingCall("BeginCombinationEditing"), false; }
int analysis::AnalysisModel_i::GetCombinationCount() { return pendingCall("GetCombinationCount"), 0; }
bool analysis::AnalysisModel_i::MayRunWithoutCombinations() { return pendingCall("MayRunWithoutCombinations"), false; }
bool analysis::AnalysisModel_i::GenerateCombinations(const vamCombinationGenerationParameters_t&, std::span<const vamCombinationFactor_t>, int) { return pendingCall("GenerateCombinations"), false; }
bool analysis::AnalysisModel_i::SaveCombinations(const std::string&) { return pendingCall("SaveCombinations"), false; }
bool analysis::AnalysisModel_i::LoadCombinations(const std::string&) { return pendingCall("LoadCombinations"), false; }
auto analysis::AnalysisModel_i::GetDecomposedLoads(int) -> Ids_t { return pendingCall("GetDecomposedLoads"), Ids_t{}; }
bool analysis::AnalysisModel_i::GetNodeLoad(int, NodeLoad_s&) { return pendingCall("GetNodeLoad"), false; }
bool analysis::AnalysisModel_i::GetBarLoad(int, BarLoad_s&) { return pendingCall("GetBarLoad"), false; }
bool analysis::AnalysisModel_i::GetAreaLoad(int, AreaLoad_s&) { return pendingCall("GetAreaLoad"), false; }
bool analysis::AnalysisModel_i::GetTemperatureLoad(int, TemperatureLoad_s&) { return pendingCall("GetTemperatureLoad"), false; }
bool analysis::AnalysisModel_i::GetSelfWeightLoad(int, SelfWeightLoad_s&) { return pendingCall("GetSelfWeightLoad"), false; }
auto analysis::AnalysisModel_i::GetLoadItems(int) -> Ids_t { return pendingCall("GetLoadItems"), Ids_t{}; }
bool analysis::AnalysisModel_i::HoldsList(int) { return pendingCall("HoldsList"), false; }
auto analysis::AnalysisModel_i::GetPartList(int, int) -> std::vector<double> { return pendingCall("GetPartList"), std::vector<double>{}; }
bool analysis::AnalysisModel_i::StorePartValue(int, int, double) { return pendingCall("StorePartValue"), false; }
bool analysis::AnalysisModel_i::StoreObjectValue(int, int, double) { return pendingCall("StoreObjectValue"), false; }
bool analysis::AnalysisModel_i::GetPartDesignParameter(int, int, int, std::vector<std::pair<int, double>>&, std::string&) { return pendingCall("GetPartDesignParameter"), false; }
bool analysis::AnalysisModel_i::Run(int, bool&) { return pendingCall("Run"), false; }
bool analysis::AnalysisModel_i::Optimise(const Ids_t&, int) { return pendingCall("Optimise"), false; }
int analysis::AnalysisModel_i::GetOptimisationStatus(int&) { return pendingCall("GetOptimisationStatus"), 0; }
bool analysis::AnalysisModel_i::MayOptimiseSLS(int) { return pendingCall("MayOptimiseSLS"), false; }
bool analysis::AnalysisModel_i::ViewResults(int&) { return pendingCall("ViewResults"), false; }
bool analysis::AnalysisModel_i::ViewResultsForSelected() { return pendingCall("ViewResultsForSelected"), false; }
void analysis::AnalysisModel_i::ShowResults(bool) { pendingCall("ShowResults"); }
bool analysis::AnalysisModel_i::HideResults(int&) { return pendingCall("HideResults"), false; }
bool analysis::AnalysisModel_i::ShowMemberGraph(int, int, int, int&) { return pendingCall("ShowMemberGraph"), false; }
auto analysis::AnalysisModel_i::GetLastGraph() -> MemberGraph_s { return pendingCall("GetLastGraph"), MemberGraph_s{}; }
bool analysis::AnalysisModel_i::FetchResults(const Ids_t&, bool, int&) { return pendingCall("FetchResults"), false; }
bool analysis::AnalysisModel_i::GetResultValue(int, int, double&) { return pendingCall("GetResultValue"), false; }
bool analysis::AnalysisModel_i::Import() { return pendingCall("Import"), false; }
int analysis::AnalysisModel_i::Import(int, const std::string&, const Ids_t&) { return pendingCall("Import"), 0; }
bool analysis::AnalysisModel_i::Export(int, const std::string&) { return pendingCall("Export"), false; }
void analysis::Analysis_i::ReleaseCurrentModelData() { pendingCall("ReleaseCurrentModelData"); }
void analysis::Analysis_i::FlushResults(bool) { pendingCall("FlushResults"); }
auto analysis::Analysis_i::NewPart() -> std::unique_ptr<coAnalysisPart_c> { return pendingCall("NewPart"), std::unique_ptr<coAnalysisPart_c>{}; }
auto analysis::Analysis_i::NewNode() -> std::unique_ptr<coAnalysisNode_c> { return pendingCall("NewNode"), std::unique_ptr<coAnalysisNode_c>{}; }
auto analysis::Analysis_i::NewNodeLink() -> std::unique_ptr<coAnalysisNodeLink_c> { return pendingCall("NewNodeLink"), std::unique_ptr<coAnalysisNodeLink_c>{}; }
auto analysis::Analysis_i::NewLoadCombination() -> std::unique_ptr<LoadCombination_c> { return pendingCall("NewLoadCombination"), std::unique_ptr<LoadCombination_c>{}; }
void analysis::Analysis_i::SetPartDefaultsCallback(std::function<bool(int analysisPart, bool copyFromDefaults)>) { pendingCall("SetPartDefaultsCallback"); }
std::string analysis::Analysis_i::GetNextSection(const std::string&, bool) { return pendingCall("GetNextSection"), std::string(); }
bool analysis::Analysis_i::OpenTransfer(const AnalysisModel_i*, const std::string&, int, PositionCallback_t) { return pendingCall("OpenTransfer"), false; }
void analysis::Analysis_i::CloseTransfer() { pendingCall("CloseTransfer"); }
void analysis::Analysis_i::NotifyObject(int, int) { pendingCall("NotifyObject"); }
int analysis::Analysis_i::DeleteResults(int, int) { return pendingCall("DeleteResults"), 0; }
int analysis::Analysis_i::GetResultPositions(Result_s&, std::vector<double>&, int) { return pendingCall("GetResultPositions"), 0; }
int analysis::Analysis_i::QueryResult(Result_s&) { return pendingCall("QueryResult"), 0; }
int analysis::Analysis_i::InsertResult(int, int, const std::string&, int, double, double, double, double, int, double) { return pendingCall("InsertResult"), 0; }
bool analysis::Analysis_i::WriteDatabaseDump(int) { return pendingCall("WriteDatabaseDump"), false; }
bool analysis::Analysis_i::WriteGeometryDump(int) { return pendingCall("WriteGeometryDump"), false; }
bool analysis::Analysis_i::CompareGeometryDump(int, const std::string&) { return pendingCall("CompareGeometryDump"), false; }
bool analysis::Analysis_i::ModifyPartProperties(int, int, const AnalysisProperties_s&, const AnalysisProperties2_s&) { return pendingCall("ModifyPartProperties"), false; }
auto analysis::Analysis_i::CreateImporter() -> std::unique_ptr<Importer_i> { return pendingCall("CreateImporter"), std::unique_ptr<Importer_i>{}; }
int analysis::Analysis_i::InsertMemberEnd(int, int, const std::string&, int, int, int, double) { return pendingCall("InsertMemberEnd"), 0; }
void analysis::Analysis_i::ModelChosen(int) { pendingCall("ModelChosen"); }
int analysis::Analysis_i::GetObjectNumber(int) { return pendingCall("GetObjectNumber"), 0; }
bool analysis::Analysis_i::GetResultValue(int, int, double&) { return pendingCall("GetResultValue"), false; }
std::string analysis::Analysis_i::GetDesignGroup(int) { return pendingCall("GetDesignGroup"), std::string(); }
auto analysis::Analysis_i::GetAnalysisPartsOf(int) -> Ids_t { return pendingCall("GetAnalysisPartsOf"), Ids_t{}; }
int analysis::Analysis_i::GetPhysicalPartOf(int) { return pendingCall("GetPhysicalPartOf"), 0; }
bool analysis::Analysis_i::CopyProperties(int, int) { return pendingCall("CopyProperties"), false; }
bool analysis::Analysis_i::PartsCombined(int, int) { return pendingCall("PartsCombined"), false; }
auto analysis::Analysis_i::GetPartLoads(int) -> Ids_t { return pendingCall("GetPartLoads"), Ids_t{}; }
auto analysis::Analysis_i::GetLoadParts(int) -> Ids_t { return pendingCall("GetLoadParts"), Ids_t{}; }
auto analysis::Analysis_i::GetObjectPoints(int) -> std::vector<Vector_c> { return pendingCall("GetObjectPoints"), std::vector<Vector_c>{}; }
bool analysis::Analysis_i::HasModels() { return pendingCall("HasModels"), false; }
bool analysis::Analysis_i::IsInModel(int, int) { return pendingCall("IsInModel"), false; }
std::string analysis::Analysis_i::GetModelName(int) { return pendingCall("GetModelName"), std::string(); }
bool analysis::Analysis_i::GetText(int, const std::string&, std::string&) { return pendingCall("GetText"), false; }
void analysis::Analysis_i::MarkOutOfDate(std::span<const int>) { pendingCall("MarkOutOfDate"); }
