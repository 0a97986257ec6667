// Operations whose module is not built yet.
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_visitor.h"
#include "corpa/objects/model_objects.h"
#include "fundora/pending_call.h"

// clang-format off
model::ModelCoCreator_i* model::GetCoCreatorInterface() { static ModelCoCreator_i creator; return &creator; }
const model::ProfileSize_s& model::GetProfileSize(const std::string&) { static const ProfileSize_s none; return pendingCall("GetProfileSize"), none; }
bool model::AssemblyService_c::SetMainObject(int) { return pendingCall("SetMainObject"), false; }
int model::AssemblyService_c::GetSubAssemblies(int, Ids_t&, int) { return pendingCall("GetSubAssemblies"), 0; }
int model::AssemblyService_c::GetParentAssembly(int) { return pendingCall("GetParentAssembly"), 0; }
int model::AssemblyService_c::GetTopAssembly(int) { return pendingCall("GetTopAssembly"), 0; }
int model::AssemblyService_c::GetLevel(int) { return pendingCall("GetLevel"), 0; }
auto model::AssemblyService_c::GetAssemblyObjects(int, int, int, int) -> Ids_t { return pendingCall("GetAssemblyObjects"), Ids_t{}; }
auto model::AssemblyService_c::GetAssemblyObjectsAll(int) -> Ids_t { return pendingCall("GetAssemblyObjectsAll"), Ids_t{}; }
bool model::AssemblyService_c::CanMakeAssembly(const Ids_t&) { return pendingCall("CanMakeAssembly"), false; }
bool model::AssemblyService_c::CanMakeSubAssembly(const Ids_t&) { return pendingCall("CanMakeSubAssembly"), false; }
int model::AssemblyService_c::MakeAssembly(const Ids_t&) { return pendingCall("MakeAssembly"), 0; }
int model::AssemblyService_c::RemoveFromAssembly(const Ids_t&) { return pendingCall("RemoveFromAssembly"), 0; }
int model::AssemblyService_c::ExplodeAssembly(const Ids_t&) { return pendingCall("ExplodeAssembly"), 0; }
bool model::AssemblyService_c::ExplodeSubAssembly(int) { return pendingCall("ExplodeSubAssembly"), false; }
bool model::AssemblyAdder_c::HasIncompatibleParts(int, const Ids_t&) { return pendingCall("HasIncompatibleParts"), false; }
int model::AssemblyAdder_c::AddObjects(int, const Ids_t&, bool, unsigned&) { return pendingCall("AddObjects"), 0; }
int model::ObjectAssemblies_i::GetAssemblyOf(int) { return pendingCall("GetAssemblyOf"), 0; }
int model::ObjectAssemblies_i::GetAssemblyKind(int) { return pendingCall("GetAssemblyKind"), 0; }
int model::ObjectAssemblies_i::GetMainPart(int) { return pendingCall("GetMainPart"), 0; }
bool model::ObjectAssemblies_i::IsAssemblyConnector(int) { return pendingCall("IsAssemblyConnector"), false; }
auto model::ObjectAssemblies_i::GetAssemblyService() -> AssemblyService_c* { return pendingCall("GetAssemblyService"), nullptr; }
auto model::ObjectAssemblies_i::CreateAssemblyAdder() -> std::unique_ptr<AssemblyAdder_c> { return pendingCall("CreateAssemblyAdder"), std::unique_ptr<AssemblyAdder_c>{}; }
bool model::ObjectAssemblies_i::IsCastUnit(int) { return pendingCall("IsCastUnit"), false; }
bool model::ObjectAssemblies_i::IsConcrete(int) { return pendingCall("IsConcrete"), false; }
bool model::ObjectAssemblies_i::IsInCastUnit(int) { return pendingCall("IsInCastUnit"), false; }
auto model::ObjectAssemblies_i::GetCastUnitParts(int) -> Ids_t { return pendingCall("GetCastUnitParts"), Ids_t{}; }
auto model::ObjectAssemblies_i::GetCastUnitObjects(int) -> Ids_t { return pendingCall("GetCastUnitObjects"), Ids_t{}; }
auto model::ObjectAssemblies_i::GetConcreteObjects(int, int*) -> Ids_t { return pendingCall("GetConcreteObjects"), Ids_t{}; }
int model::ObjectAssemblies_i::CreateCastUnit(const Ids_t&, const std::function<void()>&) { return pendingCall("CreateCastUnit"), 0; }
int model::ObjectAssemblies_i::AddPartsToCastUnit(int, const Ids_t&, const std::function<void()>&) { return pendingCall("AddPartsToCastUnit"), 0; }
bool model::ObjectAssemblies_i::ExplodeCastUnit(int) { return pendingCall("ExplodeCastUnit"), false; }
bool model::ObjectAssemblies_i::RemoveFromCastUnit(int) { return pendingCall("RemoveFromCastUnit"), false; }
int model::AttributeList_c::Load(const Ids_t&) { return pendingCall("Load"), 0; }
int model::AttributeList_c::LoadAssembly(int) { return pendingCall("LoadAssembly"), 0; }
int model::AttributeList_c::GetState(const std::string&, int) const { return pendingCall("GetState"), 0; }
bool model::AttributeList_c::GetValue(const std::string&, Value_t&, int) const { return pendingCall("GetValue"), false; }
bool model::AttributeList_c::Update(const std::string&, const Value_t&) { return pendingCall("Update"), false; }
bool model::AttributeList_c::Remove(const std::string&) { return pendingCall("Remove"), false; }
bool model::AttributeList_c::Store(const Ids_t&) { return pendingCall("Store"), false; }
void model::AttributeList_c::Clear() { pendingCall("Clear"); }
auto model::AttributeList_c::GetNames() const -> std::vector<std::string> { return pendingCall("GetNames"), std::vector<std::string>{}; }
bool model::ObjectAttributes_i::GetAttribute(int, const std::string&, int&) { return pendingCall("GetAttribute"), false; }
bool model::ObjectAttributes_i::GetAttribute(int, const std::string&, double&) { return pendingCall("GetAttribute"), false; }
bool model::ObjectAttributes_i::GetAttribute(int, const std::string&, std::string&) { return pendingCall("GetAttribute"), false; }
int model::ObjectAttributes_i::SetAttribute(int, const std::string&, const Value_t&) { return pendingCall("SetAttribute"), 0; }
bool model::ObjectAttributes_i::RemoveAttribute(int, const std::string&) { return pendingCall("RemoveAttribute"), false; }
auto model::ObjectAttributes_i::GetAttributes(int) -> std::vector<AttributeRow_s> { return pendingCall("GetAttributes"), std::vector<AttributeRow_s>{}; }
auto model::ObjectAttributes_i::AttributeList() -> AttributeList_c& { static AttributeList_c list; return list; }
bool model::ObjectAttributes_i::InsertAttribute(AttributeRow_s&) { return pendingCall("InsertAttribute"), false; }
bool model::ObjectAttributes_i::UpdateAttribute(const AttributeRow_s&) { return pendingCall("UpdateAttribute"), false; }
bool model::ObjectAttributes_i::DeleteAttribute(const AttributeRow_s&) { return pendingCall("DeleteAttribute"), false; }
bool model::ObjectAttributes_i::HasValue(int, int) { return pendingCall("HasValue"), false; }
bool model::ObjectAttributes_i::IsReservedName(const std::string&) { return pendingCall("IsReservedName"), false; }
bool model::ObjectAttributes_i::IsMainViewAttributeUsed(int) { return pendingCall("IsMainViewAttributeUsed"), false; }
bool model::ObjectAttributes_i::SetObjectLabel(const std::string&) { return pendingCall("SetObjectLabel"), false; }
std::string model::ObjectAttributes_i::GetObjectLabel() { return pendingCall("GetObjectLabel"), std::string(); }
bool model::ObjectAttributes_i::PushConnectionLabel(int) { return pendingCall("PushConnectionLabel"), false; }
bool model::ObjectAttributes_i::PopConnectionLabel() { return pendingCall("PopConnectionLabel"), false; }
bool model::ObjectAttributes_i::HasEquation(int, int, const std::string&) { return pendingCall("HasEquation"), false; }
std::string model::ObjectAttributes_i::GetEquationText(int, int, const std::string&) { return pendingCall("GetEquationText"), std::string(); }
bool model::ObjectAttributes_i::SetEquation(int, int, const std::string&, const std::string&) { return pendingCall("SetEquation"), false; }
bool model::ObjectAttributes_i::RemoveEquation(int, int, const std::string&) { return pendingCall("RemoveEquation"), false; }
std::string model::ObjectAttributes_i::ToStoredEquation(int, int, const std::string&) { return pendingCall("ToStoredEquation"), std::string(); }
auto model::ObjectAttributes_i::EvaluateExpression(int, const std::string&, Ids_t*) -> Value_t { return pendingCall("EvaluateExpression"), Value_t{}; }
bool model::ObjectAttributes_i::HasCycle(int) { return pendingCall("HasCycle"), false; }
std::string model::ObjectAttributes_i::GetPropertyReferenceText(const std::string&, int) { return pendingCall("GetPropertyReferenceText"), std::string(); }
bool coBolt_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coBolt_c::SetParts(const Ids_t&) { return pendingCall("SetParts"), false; }
auto coBolt_c::GetParts() const -> Ids_t { return pendingCall("GetParts"), Ids_t{}; }
bool coBolt_c::SetPoints(const Vector_c&, const Vector_c&) { return pendingCall("SetPoints"), false; }
bool coBolt_c::GetPoints(Vector_c&, Vector_c&) const { return pendingCall("GetPoints"), false; }
bool coBolt_c::SetShape(int, const std::string&, const std::string&) { return pendingCall("SetShape"), false; }
bool coBolt_c::SetBoltItems(bool, const int [5]) { return pendingCall("SetBoltItems"), false; }
bool coBolt_c::GetBoltItems(bool&, int [5]) const { return pendingCall("GetBoltItems"), false; }
bool coBolt_c::SetHoles(const int [5]) { return pendingCall("SetHoles"), false; }
bool coBolt_c::GetHoles(int [5]) const { return pendingCall("GetHoles"), false; }
bool coBolt_c::IsHolesOnly() const { return pendingCall("IsHolesOnly"), false; }
bool coBolt_c::IsStud() const { return pendingCall("IsStud"), false; }
int coBolt_c::GetBoltStructureFromParameters(int, int, int, int, int, int) { return pendingCall("GetBoltStructureFromParameters"), 0; }
bool coBolt_c::TestStructure(int, int) { return pendingCall("TestStructure"), false; }
void coBolt_c::GetValuesFromBoltStructure(int, int&, int&, int&, int&, int&, int&) { pendingCall("GetValuesFromBoltStructure"); }
int coBolt_c::CalculateUnifiedLongHolesValue(int, int, int, int, int) { return pendingCall("CalculateUnifiedLongHolesValue"), 0; }
void coBolt_c::GetSeparateLongHoles(int, int&, int&, int&, int&, int&) { pendingCall("GetSeparateLongHoles"); }
int coBolt_c::SetInput(int, const Ids_t&) { return pendingCall("SetInput"), 0; }
int coBolt_c::SetInput(int, const std::vector<Vector_c>&) { return pendingCall("SetInput"), 0; }
bool coBolt_c::InsertRecord() { return pendingCall("InsertRecord"), false; }
bool coJoint_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
auto coJoint_c::GetInputObjects() const -> Ids_t { return pendingCall("GetInputObjects"), Ids_t{}; }
auto coJoint_c::GetHandles() const -> std::vector<Vector_c> { return pendingCall("GetHandles"), std::vector<Vector_c>{}; }
auto coJoint_c::GetAttributes() const -> std::vector<model::ComponentAttribute_s> { return pendingCall("GetAttributes"), std::vector<model::ComponentAttribute_s>{}; }
int coJoint_c::GetVersion() const { return pendingCall("GetVersion"), 0; }
bool coJoint_c::IsOlderThanDefinition() const { return pendingCall("IsOlderThanDefinition"), false; }
bool coJoint_c::Update() { return pendingCall("Update"), false; }
int coJoint_c::SetInput(int, const Ids_t&) { return pendingCall("SetInput"), 0; }
int coJoint_c::SetInput(int, const std::vector<Vector_c>&) { return pendingCall("SetInput"), 0; }
int coJoint_c::CreateObject() { return pendingCall("CreateObject"), 0; }
auto coJoint_c::NewRecord(int) const -> std::shared_ptr<model::store::Record_s> { return pendingCall("NewRecord"), std::shared_ptr<model::store::Record_s>{}; }
coCustomObject_c::coCustomObject_c() { pendingCall("coCustomObject_c"); }
bool coCustomObject_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coUserComponent_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool model::ObjectEnumerator_c::Begin() { return pendingCall("Begin"), false; }
bool model::ObjectEnumerator_c::Next(coCommonObject_c*&) { return pendingCall("Next"), false; }
auto model::ModelCoCreator_i::CreateTypeServer(const std::string&) -> coCommonObject_c* { return pendingCall("CreateTypeServer"), nullptr; }
auto model::ModelCoCreator_i::OpenGrid(int) -> grdGrid_c* { return pendingCall("OpenGrid"), nullptr; }
auto model::ModelCoCreator_i::CreateGrid() -> grdGrid_c* { return pendingCall("CreateGrid"), nullptr; }
auto model::ModelCoCreator_i::CreateAnalysisNode() -> coCommonObject_c* { return pendingCall("CreateAnalysisNode"), nullptr; }
auto model::ModelCoCreator_i::CreateAnalysisNodeLink() -> coCommonObject_c* { return pendingCall("CreateAnalysisNodeLink"), nullptr; }
auto model::ModelCoCreator_i::CreateAnalysisPart() -> coCommonObject_c* { return pendingCall("CreateAnalysisPart"), nullptr; }
auto model::ModelCoCreator_i::OpenObject(int) -> coCommonObject_c* { return pendingCall("OpenObject"), nullptr; }
auto model::ModelCoCreator_i::CreateBoltGroup() -> coBolt_c* { return pendingCall("CreateBoltGroup"), nullptr; }
auto model::ModelCoCreator_i::CreateChamfer() -> coChamfer_c* { return pendingCall("CreateChamfer"), nullptr; }
auto model::ModelCoCreator_i::OpenChamfer(int) -> coChamfer_c* { return pendingCall("OpenChamfer"), nullptr; }
auto model::ModelCoCreator_i::CreateConstructionCircle() -> coConstructionCircle_c* { return pendingCall("CreateConstructionCircle"), nullptr; }
auto model::ModelCoCreator_i::OpenConstructionCircle(int) -> coConstructionCircle_c* { return pendingCall("OpenConstructionCircle"), nullptr; }
auto model::ModelCoCreator_i::CreateConstructionLine() -> coConstructionLine_c* { return pendingCall("CreateConstructionLine"), nullptr; }
auto model::ModelCoCreator_i::OpenConstructionLine(int) -> coConstructionLine_c* { return pendingCall("OpenConstructionLine"), nullptr; }
auto model::ModelCoCreator_i::CreateDistanceCreator(int) -> coDistance_c* { return pendingCall("CreateDistanceCreator"), nullptr; }
auto model::ModelCoCreator_i::OpenDistance(int) -> coDistance_c* { return pendingCall("OpenDistance"), nullptr; }
auto model::ModelCoCreator_i::CreateHierarchicObject() -> coHierarchicObject_c* { return pendingCall("CreateHierarchicObject"), nullptr; }
auto model::ModelCoCreator_i::OpenHierarchicObject(int) -> coHierarchicObject_c* { return pendingCall("OpenHierarchicObject"), nullptr; }
auto model::ModelCoCreator_i::CreateByTypeId(int) -> coCommonObject_c* { return pendingCall("CreateByTypeId"), nullptr; }
auto model::ModelCoCreator_i::CreateLoad(int) -> coLoad_c* { return pendingCall("CreateLoad"), nullptr; }
auto model::ModelCoCreator_i::OpenParameter(int) -> coParameter_c* { return pendingCall("OpenParameter"), nullptr; }
auto model::ModelCoCreator_i::OpenPlane(int) -> coPlane_c* { return pendingCall("OpenPlane"), nullptr; }
auto model::ModelCoCreator_i::CreateSketchCreator() -> coSketch_c* { return pendingCall("CreateSketchCreator"), nullptr; }
auto model::ModelCoCreator_i::CreateRebarGroup(int) -> coRebarGroup_c* { return pendingCall("CreateRebarGroup"), nullptr; }
auto model::ModelCoCreator_i::CreateRebarMesh(int) -> coRebarMesh_c* { return pendingCall("CreateRebarMesh"), nullptr; }
auto model::ModelCoCreator_i::OpenRebarMesh(int) -> coRebarMesh_c* { return pendingCall("OpenRebarMesh"), nullptr; }
auto model::ModelCoCreator_i::CreateRebarSplice() -> coRebarSplice_c* { return pendingCall("CreateRebarSplice"), nullptr; }
auto model::ModelCoCreator_i::OpenRebarSplice(int) -> coRebarSplice_c* { return pendingCall("OpenRebarSplice"), nullptr; }
auto model::ModelCoCreator_i::OpenRebar(int) -> coRebar_c* { return pendingCall("OpenRebar"), nullptr; }
auto model::ModelCoCreator_i::CreateRebarStrand() -> coRebarStrand_c* { return pendingCall("CreateRebarStrand"), nullptr; }
auto model::ModelCoCreator_i::CreateSingleRebar(int) -> coRebar_c* { return pendingCall("CreateSingleRebar"), nullptr; }
auto model::ModelCoCreator_i::CreateFromObject(int) -> coCommonObject_c* { return pendingCall("CreateFromObject"), nullptr; }
auto model::ModelCoCreator_i::CreateLibraryPart() -> coPart_c* { return pendingCall("CreateLibraryPart"), nullptr; }
auto model::ModelCoCreator_i::CreateByName(const std::string&) -> coCommonObject_c* { return pendingCall("CreateByName"), nullptr; }
auto model::ModelCoCreator_i::CreateObjectEnumerator() -> ObjectEnumerator_c* { return pendingCall("CreateObjectEnumerator"), nullptr; }
auto model::ModelCoCreator_i::CreateWithMode(int) -> rmReferenceObjectAggregate_c* { return pendingCall("CreateWithMode"), nullptr; }
void model::ModelCoCreator_i::DeleteObject(coCommonObject_c*) { pendingCall("DeleteObject"); }
auto model::ModelCoCreator_i::OpenPourObject(int) -> coPourObject_c* { return pendingCall("OpenPourObject"), nullptr; }
auto model::ModelCoCreator_i::CreatePourBreak() -> coPourBreak_c* { return pendingCall("CreatePourBreak"), nullptr; }
auto model::ModelCoCreator_i::OpenPourBreak(int) -> coPourBreak_c* { return pendingCall("OpenPourBreak"), nullptr; }
auto model::ModelCoCreator_i::CreateWeld() -> std::shared_ptr<coWeld_c> { return pendingCall("CreateWeld"), std::shared_ptr<coWeld_c>{}; }
auto model::ModelCoCreator_i::CreateTask() -> std::shared_ptr<coTask_c> { return pendingCall("CreateTask"), std::shared_ptr<coTask_c>{}; }
auto model::ModelCoCreator_i::CreateObjectCursor(int) -> std::unique_ptr<ObjectEnumerator_c> { return pendingCall("CreateObjectCursor"), std::unique_ptr<ObjectEnumerator_c>{}; }
void model::ModelCoCreator_i::RegisterClass(int, Factory_t) { pendingCall("RegisterClass"); }
coCommonObject_c::coCommonObject_c() { pendingCall("coCommonObject_c"); }
coCommonObject_c::~coCommonObject_c() { pendingCall("coCommonObject_c"); }
bool coCommonObject_c::Select(int) { return pendingCall("Select"), false; }
bool coCommonObject_c::InitFromRecord(const model::store::Record_s&) { return pendingCall("InitFromRecord"), false; }
int coCommonObject_c::GetId() const { return pendingCall("GetId"), 0; }
void coCommonObject_c::SetId(int) { pendingCall("SetId"); }
std::string coCommonObject_c::GetGuid() const { return pendingCall("GetGuid"), std::string(); }
int coCommonObject_c::GetType() const { return pendingCall("GetType"), 0; }
int coCommonObject_c::GetSubType() const { return pendingCall("GetSubType"), 0; }
std::string coCommonObject_c::GetKindName(int) const { return pendingCall("GetKindName"), std::string(); }
std::string coCommonObject_c::GetDescription() const { return pendingCall("GetDescription"), std::string(); }
bool coCommonObject_c::Insert() { return pendingCall("Insert"), false; }
bool coCommonObject_c::Modify() { return pendingCall("Modify"), false; }
bool coCommonObject_c::Delete() { return pendingCall("Delete"), false; }
bool coCommonObject_c::IsModifiable() const { return pendingCall("IsModifiable"), false; }
bool coCommonObject_c::IsValid() const { return pendingCall("IsValid"), false; }
bool coCommonObject_c::GetProperty(const std::string&, PropertyValue_s&, int) const { return pendingCall("GetProperty"), false; }
bool coCommonObject_c::GetProperty(const std::string&, int&) const { return pendingCall("GetProperty"), false; }
bool coCommonObject_c::GetProperty(const std::string&, double&) const { return pendingCall("GetProperty"), false; }
bool coCommonObject_c::GetProperty(const std::string&, std::string&) const { return pendingCall("GetProperty"), false; }
bool coCommonObject_c::SetProperty(const std::string&, const PropertyValue_s&, int*) { return pendingCall("SetProperty"), false; }
bool coCommonObject_c::SetProperty(const std::string&, int, int*) { return pendingCall("SetProperty"), false; }
bool coCommonObject_c::SetProperty(const std::string&, double, int*) { return pendingCall("SetProperty"), false; }
bool coCommonObject_c::SetProperty(const std::string&, const std::string&, int*) { return pendingCall("SetProperty"), false; }
bool coCommonObject_c::SetProperty(const std::string&, const char*, int*) { return pendingCall("SetProperty"), false; }
auto coCommonObject_c::GetProperties(int) const -> std::vector<PropertyEntry_s> { return pendingCall("GetProperties"), std::vector<PropertyEntry_s>{}; }
void coCommonObject_c::SetSubObject(int) { pendingCall("SetSubObject"); }
bool coCommonObject_c::StartUserAttributes() { return pendingCall("StartUserAttributes"), false; }
bool coCommonObject_c::NextUserAttribute(std::string&, PropertyValue_s&) { return pendingCall("NextUserAttribute"), false; }
void coCommonObject_c::EndUserAttributes() { pendingCall("EndUserAttributes"); }
bool coCommonObject_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
int coCommonObject_c::Draw() { return pendingCall("Draw"), 0; }
int coCommonObject_c::Draw(int) { return pendingCall("Draw"), 0; }
int coCommonObject_c::GetColour() const { return pendingCall("GetColour"), 0; }
int coCommonObject_c::GetInputCount() const { return pendingCall("GetInputCount"), 0; }
int coCommonObject_c::SetInput(int, const Ids_t&) { return pendingCall("SetInput"), 0; }
int coCommonObject_c::SetInput(int, const std::vector<Vector_c>&) { return pendingCall("SetInput"), 0; }
auto coCommonObject_c::GetTargets() const -> Ids_t { return pendingCall("GetTargets"), Ids_t{}; }
int coCommonObject_c::CreateObject() { return pendingCall("CreateObject"), 0; }
auto coCommonObject_c::GetRecord() const -> const model::store::Record_s* { return pendingCall("GetRecord"), nullptr; }
auto coCommonObject_c::NewRecord(int) const -> std::shared_ptr<model::store::Record_s> { return pendingCall("NewRecord"), std::shared_ptr<model::store::Record_s>{}; }
bool coCommonObject_c::InsertRecord() { return pendingCall("InsertRecord"), false; }
bool coPoint_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
int coPoint_c::SetInput(int, const std::vector<Vector_c>&) { return pendingCall("SetInput"), 0; }
bool coPlane_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
int coPlane_c::SetInput(int, const std::vector<Vector_c>&) { return pendingCall("SetInput"), 0; }
bool grdGrid_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool grdGrid_c::FirstLine(GridLine_s&) { return pendingCall("FirstLine"), false; }
bool grdGrid_c::NextLine(GridLine_s&) { return pendingCall("NextLine"), false; }
auto grdGrid_c::GetLines() const -> std::vector<GridLine_s> { return pendingCall("GetLines"), std::vector<GridLine_s>{}; }
int grdGrid_c::SetInput(int, const std::vector<Vector_c>&) { return pendingCall("SetInput"), 0; }
bool coConstructionLine_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
int coConstructionLine_c::SetInput(int, const std::vector<Vector_c>&) { return pendingCall("SetInput"), 0; }
coConstructionCircle_c::coConstructionCircle_c() { pendingCall("coConstructionCircle_c"); }
bool coConstructionCircle_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
double coConstructionCircle_c::GetRadius() const { return pendingCall("GetRadius"), 0; }
int coConstructionCircle_c::SetInput(int, const std::vector<Vector_c>&) { return pendingCall("SetInput"), 0; }
bool coFitting_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coAssembly_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coSurface_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coChamfer_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coDistance_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coEquation_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coParameter_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
coLoad_c::coLoad_c(int) { pendingCall("coLoad_c"); }
bool coLoad_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coLoadGroup_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
void coLoadGroup_c::ForEach(const std::function<void(int id, const std::string& name)>&) const { pendingCall("ForEach"); }
bool coSketch_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coSketchItem_c::GetValue(double&) const { return pendingCall("GetValue"), false; }
bool coSketchItem_c::SetValue(double, int&) { return pendingCall("SetValue"), false; }
bool coUserSection_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coTask_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coWorkType_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coHierarchicObject_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coPourBreak_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coPourObject_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coPart_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coPart_c::SetPoints(const Vector_c&, const Vector_c&) { return pendingCall("SetPoints"), false; }
bool coPart_c::GetPoints(Vector_c&, Vector_c&) const { return pendingCall("GetPoints"), false; }
bool coPart_c::SetContour(const std::vector<Vector_c>&) { return pendingCall("SetContour"), false; }
auto coPart_c::GetContour() const -> std::vector<db_corner_s> { return pendingCall("GetContour"), std::vector<db_corner_s>{}; }
bool coPart_c::SetChamfer(int, const db_corner_s&) { return pendingCall("SetChamfer"), false; }
int coPart_c::GetPartCode() const { return pendingCall("GetPartCode"), 0; }
int coPart_c::GetGeometryClass() const { return pendingCall("GetGeometryClass"), 0; }
std::string coPart_c::GetProfile() const { return pendingCall("GetProfile"), std::string(); }
bool coPart_c::IsConcrete() const { return pendingCall("IsConcrete"), false; }
std::string coPart_c::GetText() const { return pendingCall("GetText"), std::string(); }
int coPart_c::FindFace(const std::string&, bool&) const { return pendingCall("FindFace"), 0; }
int coPart_c::SetInput(int, const std::vector<Vector_c>&) { return pendingCall("SetInput"), 0; }
auto coPart_c::NewRecord(int) const -> std::shared_ptr<model::store::Record_s> { return pendingCall("NewRecord"), std::shared_ptr<model::store::Record_s>{}; }
bool coPart_c::InsertRecord() { return pendingCall("InsertRecord"), false; }
coRebar_c::coRebar_c(int) { pendingCall("coRebar_c"); }
bool coRebar_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
int coRebar_c::GetKind() const { return pendingCall("GetKind"), 0; }
bool coRebar_c::SetFather(int) { return pendingCall("SetFather"), false; }
int coRebar_c::GetFather() const { return pendingCall("GetFather"), 0; }
bool coRebar_c::SetName(const std::string&) { return pendingCall("SetName"), false; }
std::string coRebar_c::GetName() const { return pendingCall("GetName"), std::string(); }
bool coRebar_c::SetSize(const std::string&) { return pendingCall("SetSize"), false; }
std::string coRebar_c::GetSize() const { return pendingCall("GetSize"), std::string(); }
bool coRebar_c::SetGrade(const std::string&) { return pendingCall("SetGrade"), false; }
std::string coRebar_c::GetGrade() const { return pendingCall("GetGrade"), std::string(); }
bool coRebar_c::SetSeries(const std::string&, int) { return pendingCall("SetSeries"), false; }
bool coRebar_c::GetSeries(std::string&, int&) const { return pendingCall("GetSeries"), false; }
bool coRebar_c::SetClass(int) { return pendingCall("SetClass"), false; }
int coRebar_c::GetClass() const { return pendingCall("GetClass"), 0; }
bool coRebar_c::SetStartHook(const db_hook_s&) { return pendingCall("SetStartHook"), false; }
auto coRebar_c::GetStartHook() const -> db_hook_s { return pendingCall("GetStartHook"), db_hook_s{}; }
bool coRebar_c::SetEndHook(const db_hook_s&) { return pendingCall("SetEndHook"), false; }
auto coRebar_c::GetEndHook() const -> db_hook_s { return pendingCall("GetEndHook"), db_hook_s{}; }
bool coRebar_c::SetBendingRadii(const std::vector<double>&) { return pendingCall("SetBendingRadii"), false; }
auto coRebar_c::GetBendingRadii() const -> std::vector<double> { return pendingCall("GetBendingRadii"), std::vector<double>{}; }
bool coRebar_c::SetOnPlaneOffsets(const std::vector<double>&) { return pendingCall("SetOnPlaneOffsets"), false; }
auto coRebar_c::GetOnPlaneOffsets() const -> std::vector<double> { return pendingCall("GetOnPlaneOffsets"), std::vector<double>{}; }
bool coRebar_c::SetFromPlaneOffset(double) { return pendingCall("SetFromPlaneOffset"), false; }
double coRebar_c::GetFromPlaneOffset() const { return pendingCall("GetFromPlaneOffset"), 0; }
bool coRebar_c::SetSecondFromPlaneOffset(double) { return pendingCall("SetSecondFromPlaneOffset"), false; }
double coRebar_c::GetSecondFromPlaneOffset() const { return pendingCall("GetSecondFromPlaneOffset"), 0; }
bool coRebar_c::SetStartOffsetType(int) { return pendingCall("SetStartOffsetType"), false; }
int coRebar_c::GetStartOffsetType() const { return pendingCall("GetStartOffsetType"), 0; }
bool coRebar_c::SetStartOffset(double) { return pendingCall("SetStartOffset"), false; }
double coRebar_c::GetStartOffset() const { return pendingCall("GetStartOffset"), 0; }
bool coRebar_c::SetEndOffsetType(int) { return pendingCall("SetEndOffsetType"), false; }
int coRebar_c::GetEndOffsetType() const { return pendingCall("GetEndOffsetType"), 0; }
bool coRebar_c::SetEndOffset(double) { return pendingCall("SetEndOffset"), false; }
double coRebar_c::GetEndOffset() const { return pendingCall("GetEndOffset"), 0; }
bool coRebar_c::SetCreationMethod(int) { return pendingCall("SetCreationMethod"), false; }
int coRebar_c::GetCreationMethod() const { return pendingCall("GetCreationMethod"), 0; }
bool coRebar_c::SetPolygonCount(int) { return pendingCall("SetPolygonCount"), false; }
int coRebar_c::GetPolygonCount() const { return pendingCall("GetPolygonCount"), 0; }
bool coRebar_c::SetPolygon(int, const std::vector<Vector_c>&) { return pendingCall("SetPolygon"), false; }
auto coRebar_c::GetPolygon(int) const -> std::vector<Vector_c> { return pendingCall("GetPolygon"), std::vector<Vector_c>{}; }
bool coRebar_c::GetDistribution(Vector_c&, Vector_c&) const { return pendingCall("GetDistribution"), false; }
bool coRebar_c::SetPolygonPoints(const std::vector<Vector_c>&) { return pendingCall("SetPolygonPoints"), false; }
auto coRebar_c::GetPolygonPoints() const -> std::vector<Vector_c> { return pendingCall("GetPolygonPoints"), std::vector<Vector_c>{}; }
auto coRebar_c::GetBarPolylines(int) const -> std::vector<BarLine_s> { return pendingCall("GetBarPolylines"), std::vector<BarLine_s>{}; }
int coRebar_c::SetInput(int, const Ids_t&) { return pendingCall("SetInput"), 0; }
int coRebar_c::SetInput(int, const std::vector<Vector_c>&) { return pendingCall("SetInput"), 0; }
bool coRebarGroup_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coRebarGroup_c::SetForm(int) { return pendingCall("SetForm"), false; }
int coRebarGroup_c::GetForm() const { return pendingCall("GetForm"), 0; }
bool coRebarGroup_c::SetSpacingType(int) { return pendingCall("SetSpacingType"), false; }
int coRebarGroup_c::GetSpacingType() const { return pendingCall("GetSpacingType"), 0; }
bool coRebarGroup_c::SetSpacings(const std::vector<double>&) { return pendingCall("SetSpacings"), false; }
auto coRebarGroup_c::GetSpacings() const -> std::vector<double> { return pendingCall("GetSpacings"), std::vector<double>{}; }
double coRebarGroup_c::GetTargetSpacing() const { return pendingCall("GetTargetSpacing"), 0; }
bool coRebarGroup_c::SetBarCount(int) { return pendingCall("SetBarCount"), false; }
int coRebarGroup_c::GetBarCount() const { return pendingCall("GetBarCount"), 0; }
bool coRebarGroup_c::SetExcludeType(int) { return pendingCall("SetExcludeType"), false; }
int coRebarGroup_c::GetExcludeType() const { return pendingCall("GetExcludeType"), 0; }
bool coRebarMesh_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
int coRebarMesh_c::GetMeshType() const { return pendingCall("GetMeshType"), 0; }
int coRebarMesh_c::MeshTypeOfForm(int) { return pendingCall("MeshTypeOfForm"), 0; }
bool coRebarMesh_c::SetSpacingType(int) { return pendingCall("SetSpacingType"), false; }
int coRebarMesh_c::GetSpacingType() const { return pendingCall("GetSpacingType"), 0; }
bool coRebarMesh_c::SetSpacings(const std::vector<double>&, int) { return pendingCall("SetSpacings"), false; }
auto coRebarMesh_c::GetSpacings(int) const -> std::vector<double> { return pendingCall("GetSpacings"), std::vector<double>{}; }
bool coRebarMesh_c::SetOverhangs(double, double, double, double) { return pendingCall("SetOverhangs"), false; }
bool coRebarMesh_c::GetOverhangs(double&, double&, double&, double&) const { return pendingCall("GetOverhangs"), false; }
bool coRebarMesh_c::SetSizeTexts(const std::string&, const std::string&) { return pendingCall("SetSizeTexts"), false; }
bool coRebarMesh_c::GetSizeTexts(std::string&, std::string&) const { return pendingCall("GetSizeTexts"), false; }
bool coRebarMesh_c::SetLengths(double, double) { return pendingCall("SetLengths"), false; }
bool coRebarMesh_c::GetLengths(double&, double&) const { return pendingCall("GetLengths"), false; }
bool coRebarMesh_c::SetCatalogName(const std::string&) { return pendingCall("SetCatalogName"), false; }
std::string coRebarMesh_c::GetCatalogName() const { return pendingCall("GetCatalogName"), std::string(); }
bool coRebarMesh_c::SetCrossBarLocation(int) { return pendingCall("SetCrossBarLocation"), false; }
int coRebarMesh_c::GetCrossBarLocation() const { return pendingCall("GetCrossBarLocation"), 0; }
bool coRebarMesh_c::SetCutByFatherCuts(int) { return pendingCall("SetCutByFatherCuts"), false; }
int coRebarMesh_c::GetCutByFatherCuts() const { return pendingCall("GetCutByFatherCuts"), 0; }
auto coRebarMesh_c::GetOutlines() const -> std::vector<std::vector<Vector_c>> { return pendingCall("GetOutlines"), std::vector<std::vector<Vector_c>>{}; }
auto coRebarMesh_c::GetCrossBars() const -> std::vector<BarLine_s> { return pendingCall("GetCrossBars"), std::vector<BarLine_s>{}; }
double coRebarMesh_c::GetLongitudinalDiameter() const { return pendingCall("GetLongitudinalDiameter"), 0; }
double coRebarMesh_c::GetCrossDiameter() const { return pendingCall("GetCrossDiameter"), 0; }
double coRebarMesh_c::GetBarLength(int) const { return pendingCall("GetBarLength"), 0; }
bool coRebarStrand_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coRebarStrand_c::SetTension(double) { return pendingCall("SetTension"), false; }
double coRebarStrand_c::GetTension() const { return pendingCall("GetTension"), 0; }
bool coRebarStrand_c::SetUnbonding(const std::vector<db_unbonding_s>&) { return pendingCall("SetUnbonding"), false; }
auto coRebarStrand_c::GetUnbonding() const -> std::vector<db_unbonding_s> { return pendingCall("GetUnbonding"), std::vector<db_unbonding_s>{}; }
bool coRebarSplice_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool coRebarSplice_c::SetJointType(int) { return pendingCall("SetJointType"), false; }
int coRebarSplice_c::GetJointType() const { return pendingCall("GetJointType"), 0; }
bool coRebarSplice_c::SetLapLength(double) { return pendingCall("SetLapLength"), false; }
double coRebarSplice_c::GetLapLength() const { return pendingCall("GetLapLength"), 0; }
bool coRebarSplice_c::SetOffset(double) { return pendingCall("SetOffset"), false; }
double coRebarSplice_c::GetOffset() const { return pendingCall("GetOffset"), 0; }
bool coRebarSplice_c::SetBarPositions(int) { return pendingCall("SetBarPositions"), false; }
int coRebarSplice_c::GetBarPositions() const { return pendingCall("GetBarPositions"), 0; }
bool coRebarSplice_c::SetClearance(double) { return pendingCall("SetClearance"), false; }
double coRebarSplice_c::GetClearance() const { return pendingCall("GetClearance"), 0; }
int coRebarSplice_c::SetInput(int, const Ids_t&) { return pendingCall("SetInput"), 0; }
rmReferenceObjectAggregate_c::rmReferenceObjectAggregate_c(int) { pendingCall("rmReferenceObjectAggregate_c"); }
bool rmReferenceObjectAggregate_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
bool rmReferenceObjectAggregate_c::SetPoints(const std::vector<Vector_c>&) { return pendingCall("SetPoints"), false; }
auto rmReferenceObjectAggregate_c::GetPoints() const -> std::vector<Vector_c> { return pendingCall("GetPoints"), std::vector<Vector_c>{}; }
bool rmReferenceObjectAggregate_c::SetFileName(const std::string&) { return pendingCall("SetFileName"), false; }
std::string rmReferenceObjectAggregate_c::GetFileName() const { return pendingCall("GetFileName"), std::string(); }
bool rmReferenceObjectAggregate_c::SetScale(double) { return pendingCall("SetScale"), false; }
double rmReferenceObjectAggregate_c::GetScale() const { return pendingCall("GetScale"), 0; }
bool rmReferenceObjectAggregate_c::SetDisplayState(int) { return pendingCall("SetDisplayState"), false; }
int rmReferenceObjectAggregate_c::GetDisplayState() const { return pendingCall("GetDisplayState"), 0; }
bool rmReferenceObjectAggregate_c::SetText(int, const std::string&) { return pendingCall("SetText"), false; }
std::string rmReferenceObjectAggregate_c::GetText(int) const { return pendingCall("GetText"), std::string(); }
int rmReferenceObjectAggregate_c::GetReferenceModel() const { return pendingCall("GetReferenceModel"), 0; }
auto rmReferenceObjectAggregate_c::GetSubObjects() const -> Ids_t { return pendingCall("GetSubObjects"), Ids_t{}; }
bool rmReferenceObjectAggregate_c::IsSubdivided() const { return pendingCall("IsSubdivided"), false; }
bool rmReferenceObjectAggregate_c::PrepareReload() { return pendingCall("PrepareReload"), false; }
void rmReferenceObjectAggregate_c::SetRefreshText(const std::string&) { pendingCall("SetRefreshText"); }
bool rmReferenceObjectAggregate_c::Refresh(const std::string&, const std::vector<std::string>&) { return pendingCall("Refresh"), false; }
bool rmReferenceObjectAggregate_c::FillRow(int, Intakor::AttributeTableRow&) const { return pendingCall("FillRow"), false; }
int rmReferenceObjectAggregate_c::SetInput(int, const std::vector<Vector_c>&) { return pendingCall("SetInput"), 0; }
bool coWeld_c::Accept(coVisitor_c&) { return pendingCall("Accept"), false; }
auto coWeld_c::GetSeam(int) const -> std::shared_ptr<coWeldSeam_i> { return pendingCall("GetSeam"), std::shared_ptr<coWeldSeam_i>{}; }
bool coWeld_c::SetSeam(int, const std::shared_ptr<coWeldSeam_i>&) { return pendingCall("SetSeam"), false; }
bool coWeld_c::SetFirstConnectedPart(int) { return pendingCall("SetFirstConnectedPart"), false; }
int coWeld_c::GetFirstConnectedPart() const { return pendingCall("GetFirstConnectedPart"), 0; }
bool coWeld_c::SetSecondConnectedPart(int) { return pendingCall("SetSecondConnectedPart"), false; }
int coWeld_c::GetSecondConnectedPart() const { return pendingCall("GetSecondConnectedPart"), 0; }
bool coWeld_c::MakePolygonWeld() { return pendingCall("MakePolygonWeld"), false; }
bool coWeld_c::IsPolygonWeld() const { return pendingCall("IsPolygonWeld"), false; }
auto coWeld_c::GetPolygon() const -> std::vector<Vector_c> { return pendingCall("GetPolygon"), std::vector<Vector_c>{}; }
bool coWeld_c::SetPolygon(const std::vector<Vector_c>&) { return pendingCall("SetPolygon"), false; }
bool coWeld_c::ResetPolygon() { return pendingCall("ResetPolygon"), false; }
auto coWeld_c::GetDirection() const -> Vector_c { return pendingCall("GetDirection"), Vector_c{}; }
bool coWeld_c::SetDirection(const Vector_c&) { return pendingCall("SetDirection"), false; }
auto coWeld_c::GetCoordinateSystem() const -> std::vector<Vector_c> { return pendingCall("GetCoordinateSystem"), std::vector<Vector_c>{}; }
auto coWeld_c::GetSolid() const -> solids::Solid_t { return pendingCall("GetSolid"), solids::Solid_t{}; }
int coWeld_c::SetInput(int, const Ids_t&) { return pendingCall("SetInput"), 0; }
int coWeld_c::SetInput(int, const std::vector<Vector_c>&) { return pendingCall("SetInput"), 0; }
bool coWeld_c::InsertRecord() { return pendingCall("InsertRecord"), false; }
model::ComponentRun::ComponentRun(int) { pendingCall("ComponentRun"); }
model::ComponentRun::~ComponentRun() { pendingCall("ComponentRun"); }
int model::ObjectComponents_i::InsertComponent(db_joint_c_tag&, int, const Ids_t&, const std::vector<Vector_c>&, const macroParamList_t*) { return pendingCall("InsertComponent"), 0; }
int model::ObjectComponents_i::InsertMacro(db_macro_c_tag&, const macroInput_t&, const macroParamList_t*) { return pendingCall("InsertMacro"), 0; }
auto model::ObjectComponents_i::GetDetailPoint(int) -> Vector_c { return pendingCall("GetDetailPoint"), Vector_c{}; }
bool model::ObjectComponents_i::RunComponent(int, int) { return pendingCall("RunComponent"), false; }
int model::ObjectComponents_i::GetCurrentComponent() { return pendingCall("GetCurrentComponent"), 0; }
bool model::ObjectComponents_i::SetCurrentObject(int, int) { return pendingCall("SetCurrentObject"), false; }
bool model::ObjectComponents_i::ExplodeComponent(int) { return pendingCall("ExplodeComponent"), false; }
bool model::ObjectComponents_i::ReadAttributesFile(const std::string&, std::vector<ComponentAttribute_s>&) { return pendingCall("ReadAttributesFile"), false; }
bool model::ObjectComponents_i::ApplyAttributes(int, const std::vector<ComponentAttribute_s>&) { return pendingCall("ApplyAttributes"), false; }
bool model::ObjectComponents_i::ApplyAttributes(db_joint_c_tag&, const std::vector<ComponentAttribute_s>&) { return pendingCall("ApplyAttributes"), false; }
int model::ObjectComponents_i::GetJointStatus(int) { return pendingCall("GetJointStatus"), 0; }
bool model::ObjectComponents_i::IsConceptual(int) { return pendingCall("IsConceptual"), false; }
auto model::ObjectComponents_i::GetComponentAttributes(int) -> std::vector<ComponentAttribute_s> { return pendingCall("GetComponentAttributes"), std::vector<ComponentAttribute_s>{}; }
auto model::ObjectComponents_i::GetRuleInfo(const db_joint_c_tag&) -> RuleInfo_s { return pendingCall("GetRuleInfo"), RuleInfo_s{}; }
void model::ObjectComponents_i::SetRuleTrees(const void*, const void*) { pendingCall("SetRuleTrees"); }
void model::ObjectComponents_i::SetCurrentRuleSets(int, int) { pendingCall("SetCurrentRuleSets"); }
bool model::ObjectComponents_i::IsRuleSetUsed() { return pendingCall("IsRuleSetUsed"), false; }
void model::ObjectComponents_i::SetAutoSettings(const AutoSettings_s&) { pendingCall("SetAutoSettings"); }
auto model::ObjectComponents_i::ConnectAutomatically(const Ids_t&) -> Ids_t { return pendingCall("ConnectAutomatically"), Ids_t{}; }
int model::ObjectComponents_i::SwitchAutoConnection(int) { return pendingCall("SwitchAutoConnection"), 0; }
int model::ObjectCreation_i::CreatePoint(const Vector_c&, int) { return pendingCall("CreatePoint"), 0; }
int model::ObjectCreation_i::StorePoint(const Vector_c&, int) { return pendingCall("StorePoint"), 0; }
int model::ObjectCreation_i::CreateBeam(db_part_s&, const Vector_c&, const Vector_c&) { return pendingCall("CreateBeam"), 0; }
int model::ObjectCreation_i::CreateColumn(db_part_s&, const Vector_c&, const Vector_c&, double, double) { return pendingCall("CreateColumn"), 0; }
int model::ObjectCreation_i::CreateCurvedBeam(db_part_s&, const Vector_c&, const Vector_c&, const Vector_c&) { return pendingCall("CreateCurvedBeam"), 0; }
int model::ObjectCreation_i::CreateCrossSectionBeam(db_part_s&, const Vector_c&, const Vector_c&) { return pendingCall("CreateCrossSectionBeam"), 0; }
int model::ObjectCreation_i::CreateTwinProfile(db_part_s&, const Vector_c&, const Vector_c&, double, double, int&) { return pendingCall("CreateTwinProfile"), 0; }
int model::ObjectCreation_i::CreatePolybeam(db_part_s&, const std::vector<Vector_c>&) { return pendingCall("CreatePolybeam"), 0; }
int model::ObjectCreation_i::CreatePlate(db_part_s&, const std::vector<Vector_c>&, int) { return pendingCall("CreatePlate"), 0; }
bool model::ObjectCreation_i::CheckContour(const std::vector<Vector_c>&, bool&) { return pendingCall("CheckContour"), false; }
int model::ObjectCreation_i::CreateSurface(db_surface_s&, int, const std::vector<Vector_c>&) { return pendingCall("CreateSurface"), 0; }
int model::ObjectCreation_i::CreateFitting(int, const Vector_c [3]) { return pendingCall("CreateFitting"), 0; }
int model::ObjectCreation_i::CreateLineCut(int, const Vector_c [3]) { return pendingCall("CreateLineCut"), 0; }
int model::ObjectCreation_i::CreatePolygonCut(db_part_s&, int, const std::vector<Vector_c>&, int, double) { return pendingCall("CreatePolygonCut"), 0; }
int model::ObjectCreation_i::CutPartWithPart(int, int, int) { return pendingCall("CutPartWithPart"), 0; }
int model::ObjectCreation_i::CreateWeldCut(int, int) { return pendingCall("CreateWeldCut"), 0; }
int model::ObjectCreation_i::CreateFittings(const Ids_t&) { return pendingCall("CreateFittings"), 0; }
int model::ObjectCreation_i::CreateBolts(db_bolt_s&, const Ids_t&, const Vector_c&, const Vector_c&) { return pendingCall("CreateBolts"), 0; }
bool model::ObjectCreation_i::SetBoltParts(int, const Ids_t&) { return pendingCall("SetBoltParts"), false; }
bool model::ObjectCreation_i::RemoveBolt(int, int) { return pendingCall("RemoveBolt"), false; }
bool model::ObjectCreation_i::MoveBolt(int, int, const Vector_c&) { return pendingCall("MoveBolt"), false; }
bool model::ObjectCreation_i::IsWholeGroup(int, int) { return pendingCall("IsWholeGroup"), false; }
int model::ObjectCreation_i::CreateWeld(db_weld_s&, int, int) { return pendingCall("CreateWeld"), 0; }
int model::ObjectCreation_i::CreatePolygonWeld(db_weld_s&, int, int, const std::vector<Vector_c>&) { return pendingCall("CreatePolygonWeld"), 0; }
bool model::ObjectCreation_i::SetWeldParts(int, int, int) { return pendingCall("SetWeldParts"), false; }
bool model::ObjectCreation_i::LinkWeld(int, int) { return pendingCall("LinkWeld"), false; }
bool model::ObjectCreation_i::UnlinkWeld(int, int) { return pendingCall("UnlinkWeld"), false; }
bool model::ObjectCreation_i::IsLogicalWeld(int) { return pendingCall("IsLogicalWeld"), false; }
bool model::ObjectCreation_i::IsPartOfLogicalWeld(int) { return pendingCall("IsPartOfLogicalWeld"), false; }
std::string model::ObjectCreation_i::MakeCustomCrossSectionText(const std::vector<Vector_c>&) { return pendingCall("MakeCustomCrossSectionText"), std::string(); }
int model::ObjectCreation_i::CreateConstructionLine(db_construction_s&) { return pendingCall("CreateConstructionLine"), 0; }
int model::ObjectCreation_i::CreateConstructionCircle(db_construction_s&) { return pendingCall("CreateConstructionCircle"), 0; }
int model::ObjectCreation_i::CreateArcPoints(const Vector_c&, const Vector_c&, double) { return pendingCall("CreateArcPoints"), 0; }
int model::ObjectCreation_i::CreateDividingPoints(const Vector_c&, const Vector_c&, int) { return pendingCall("CreateDividingPoints"), 0; }
int model::ObjectCreation_i::CreateExtensionPoint(const Vector_c&, const Vector_c&, double) { return pendingCall("CreateExtensionPoint"), 0; }
int model::ObjectCreation_i::CreateParallelPoints(const Vector_c&, const Vector_c&, double) { return pendingCall("CreateParallelPoints"), 0; }
int model::ObjectCreation_i::CreateProjectionPoint(const Vector_c&, const Vector_c&, const Vector_c&) { return pendingCall("CreateProjectionPoint"), 0; }
int model::ObjectCreation_i::CreateTangentPoint(const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&) { return pendingCall("CreateTangentPoint"), 0; }
int model::ObjectCreation_i::CreateLineIntersection(const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&) { return pendingCall("CreateLineIntersection"), 0; }
int model::ObjectCreation_i::CreateCircleIntersections(const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&) { return pendingCall("CreateCircleIntersections"), 0; }
int model::ObjectCreation_i::CreatePlaneIntersection(const Vector_c [3], const Vector_c&, const Vector_c&) { return pendingCall("CreatePlaneIntersection"), 0; }
int model::ObjectCreation_i::CreatePartIntersections(int, const Vector_c&, const Vector_c&) { return pendingCall("CreatePartIntersections"), 0; }
int model::ObjectCreation_i::CreateBoltPoints(int) { return pendingCall("CreateBoltPoints"), 0; }
double model::ObjectCreation_i::GetAngle(const Vector_c&, const Vector_c&, const Vector_c&) { return pendingCall("GetAngle"), 0; }
bool model::ObjectCreation_i::GetMeasure(const std::string&, const Vector_c&, const Vector_c&, double&, double&, double&) { return pendingCall("GetMeasure"), false; }
int model::ObjectCreation_i::i3d_part_plane_intersect(Vector_c [10], int&, int, const Vector_c&, const Vector_c&, const Vector_c&) { return pendingCall("i3d_part_plane_intersect"), 0; }
int model::ObjectCreation_i::mnc_check_screw_edge_distances(int, double, double&, double&, int&) { return pendingCall("mnc_check_screw_edge_distances"), 0; }
int model::ObjectCreation_i::jts_find_diagon(int&, int&, int&) { return pendingCall("jts_find_diagon"), 0; }
bool model::ObjectCreation_i::AttachRebar(int, int) { return pendingCall("AttachRebar"), false; }
bool model::ObjectCreation_i::DetachRebar(int) { return pendingCall("DetachRebar"), false; }
bool model::ObjectCreation_i::CreateRebarGroup(const Ids_t&, int&) { return pendingCall("CreateRebarGroup"), false; }
bool model::ObjectCreation_i::UngroupRebars(int, Ids_t&) { return pendingCall("UngroupRebars"), false; }
int model::ObjectCreation_i::SplitRebar(int, const Vector_c&, const Vector_c&) { return pendingCall("SplitRebar"), 0; }
int model::ObjectCreation_i::CombineRebars(int, int) { return pendingCall("CombineRebars"), 0; }
bool model::ObjectCreation_i::SetAdaptivity(int, int) { return pendingCall("SetAdaptivity"), false; }
bool model::ObjectCreation_i::SetAdaptivityToDefault(int) { return pendingCall("SetAdaptivityToDefault"), false; }
int model::ObjectExtras_i::GetLoadGroup(int) { return pendingCall("GetLoadGroup"), 0; }
auto model::ObjectExtras_i::GetLoadsOfGroup(int) -> Ids_t { return pendingCall("GetLoadsOfGroup"), Ids_t{}; }
int model::ObjectExtras_i::FindLoadGroup(const std::string&) { return pendingCall("FindLoadGroup"), 0; }
int model::ObjectExtras_i::GetWindLoadGroup(int, int) { return pendingCall("GetWindLoadGroup"), 0; }
auto model::ObjectExtras_i::GetPatterns() -> std::vector<PatternDefinition_s> { return pendingCall("GetPatterns"), std::vector<PatternDefinition_s>{}; }
bool model::ObjectExtras_i::StorePattern(const PatternDefinition_s&) { return pendingCall("StorePattern"), false; }
void model::ObjectExtras_i::GetColour(int, int&, int&, int&) { pendingCall("GetColour"); }
auto model::ObjectExtras_i::PreviewShape(int, const std::vector<Vector_c>&, const Vector_c&) -> std::vector<geometry::PolymeshData_s> { return pendingCall("PreviewShape"), std::vector<geometry::PolymeshData_s>{}; }
auto model::ObjectExtras_i::FinalShape(int, const geometry::PolymeshData_s&) -> geometry::PolymeshData_s { return pendingCall("FinalShape"), geometry::PolymeshData_s{}; }
bool model::ObjectGeometry_i::GetCoordinateSystem(int, Vector_c [3]) { return pendingCall("GetCoordinateSystem"), false; }
bool model::ObjectGeometry_i::MakeCurrent(int, int, int) { return pendingCall("MakeCurrent"), false; }
bool model::ObjectGeometry_i::GetSegmentSystem(int, int, int, Vector_c [3]) { return pendingCall("GetSegmentSystem"), false; }
bool model::ObjectGeometry_i::GetPoints(int, int, Vector_c [3]) { return pendingCall("GetPoints"), false; }
auto model::ObjectGeometry_i::GetPointIds(int) -> Ids_t { return pendingCall("GetPointIds"), Ids_t{}; }
int model::ObjectGeometry_i::GetHandleNumber(int, int) { return pendingCall("GetHandleNumber"), 0; }
auto model::ObjectGeometry_i::GetCornerNumbers(int) -> Ids_t { return pendingCall("GetCornerNumbers"), Ids_t{}; }
auto model::ObjectGeometry_i::GetCenterLine(int, bool, bool) -> std::vector<Vector_c> { return pendingCall("GetCenterLine"), std::vector<Vector_c>{}; }
auto model::ObjectGeometry_i::GetReferenceLine(int, bool, bool) -> std::vector<Vector_c> { return pendingCall("GetReferenceLine"), std::vector<Vector_c>{}; }
auto model::ObjectGeometry_i::GetAxisPoints(int) -> std::vector<Vector_c> { return pendingCall("GetAxisPoints"), std::vector<Vector_c>{}; }
auto model::ObjectGeometry_i::GetVertices(int) -> std::vector<Vector_c> { return pendingCall("GetVertices"), std::vector<Vector_c>{}; }
auto model::ObjectGeometry_i::GetEndPoints(int, double) -> std::vector<std::vector<Vector_c>> { return pendingCall("GetEndPoints"), std::vector<std::vector<Vector_c>>{}; }
auto model::ObjectGeometry_i::GetContour(int, bool) -> std::vector<db_corner_s> { return pendingCall("GetContour"), std::vector<db_corner_s>{}; }
auto model::ObjectGeometry_i::GetPolygon(int, int, int, int, int) -> std::vector<Vector_c> { return pendingCall("GetPolygon"), std::vector<Vector_c>{}; }
bool model::ObjectGeometry_i::SetCornerChamfer(int, int, const db_corner_s&) { return pendingCall("SetCornerChamfer"), false; }
int model::ObjectGeometry_i::GetCornerCount(int) { return pendingCall("GetCornerCount"), 0; }
bool model::ObjectGeometry_i::GetCurve(int, double&, int&, int&) { return pendingCall("GetCurve"), false; }
double model::ObjectGeometry_i::GetRadiusInPlane(int) { return pendingCall("GetRadiusInPlane"), 0; }
auto model::ObjectGeometry_i::GetBoltPositions(int, std::vector<HoleEntry_s>*) -> std::vector<BoltPlace_s> { return pendingCall("GetBoltPositions"), std::vector<BoltPlace_s>{}; }
bool model::ObjectGeometry_i::GetHole(int, int, Hole_s&) { return pendingCall("GetHole"), false; }
bool model::ObjectGeometry_i::AreSlotSizesSwapped(int, int) { return pendingCall("AreSlotSizesSwapped"), false; }
int model::ObjectGeometry_i::GetPartCode(int) { return pendingCall("GetPartCode"), 0; }
bool model::ObjectGeometry_i::IsColumn(int) { return pendingCall("IsColumn"), false; }
bool model::ObjectGeometry_i::IsPolybeam(int) { return pendingCall("IsPolybeam"), false; }
bool model::ObjectGeometry_i::IsContourPlate(int) { return pendingCall("IsContourPlate"), false; }
bool model::ObjectGeometry_i::IsCurvedBeam(int) { return pendingCall("IsCurvedBeam"), false; }
bool model::ObjectGeometry_i::IsPlate(int) { return pendingCall("IsPlate"), false; }
bool model::ObjectGeometry_i::IsItem(int) { return pendingCall("IsItem"), false; }
int model::ObjectGeometry_i::GetOffsetKind(int) { return pendingCall("GetOffsetKind"), 0; }
int model::ObjectGeometry_i::GetPartClassification(int) { return pendingCall("GetPartClassification"), 0; }
auto model::ObjectGeometry_i::GetProfileOutline(const std::string&) -> ProfileOutline_s { return pendingCall("GetProfileOutline"), ProfileOutline_s{}; }
bool model::ObjectGeometry_i::GetProfileProperties(const std::string&, std::vector<std::string>&, std::vector<std::string>&) { return pendingCall("GetProfileProperties"), false; }
auto model::ObjectGeometry_i::GetOutline(const OutlineRequest_s&) -> PenLines_s { return pendingCall("GetOutline"), PenLines_s{}; }
auto model::ObjectGeometry_i::GetEdgeLines(const OutlineRequest_s&, const BoltDisplay_s*) -> PenLines_s { return pendingCall("GetEdgeLines"), PenLines_s{}; }
void model::ObjectGeometry_i::AdjustOutline(const OutlineRequest_s&, PenLines_s&) { pendingCall("AdjustOutline"); }
bool model::ObjectGeometry_i::DrawExact(int, bool) { return pendingCall("DrawExact"), false; }
double model::ObjectGeometry_i::GetLength(int) { return pendingCall("GetLength"), 0; }
bool model::ObjectGeometry_i::GetMassProperties(int, solids::Mass_s&) { return pendingCall("GetMassProperties"), false; }
bool model::ObjectGeometry_i::GetEndAngles(int, double [6], double [4]) { return pendingCall("GetEndAngles"), false; }
auto model::ObjectGeometry_i::ConvertPoint(int, Vector_c) -> Vector_c { return pendingCall("ConvertPoint"), Vector_c{}; }
bool model::ObjectGeometry_i::HasOwnTransformation(int) { return pendingCall("HasOwnTransformation"), false; }
int model::ObjectGeometry_i::GetTopInFormFace(int, Vector_c [4]) { return pendingCall("GetTopInFormFace"), 0; }
bool model::ObjectGeometry_i::SetPartTopInFormFace(int, int) { return pendingCall("SetPartTopInFormFace"), false; }
int model::ObjectGeometry_i::GetPlaneOwner(int) { return pendingCall("GetPlaneOwner"), 0; }
auto model::ObjectGeometry_i::GetConnectedFaces(const std::string&, int) -> std::vector<std::string> { return pendingCall("GetConnectedFaces"), std::vector<std::string>{}; }
bool model::ObjectGeometry_i::SetConnectedFaces(const std::string&, int, const std::vector<std::string>&) { return pendingCall("SetConnectedFaces"), false; }
int model::ObjectGeometry_i::FindPickedFace(int, Vector_c, Vector_c) { return pendingCall("FindPickedFace"), 0; }
int model::ObjectGeometry_i::GetPourAt(int, Vector_c) { return pendingCall("GetPourAt"), 0; }
auto model::ObjectGeometry_i::GetPourMembers(int) -> Ids_t { return pendingCall("GetPourMembers"), Ids_t{}; }
void model::ObjectGeometry_i::UpdatePours(int, const geometry::PolymeshData_s*) { pendingCall("UpdatePours"); }
bool cmContinuousMaterialInfo_c::IsValid() const { return pendingCall("IsValid"), false; }
bool cmContinuousMaterialInfo_c::IsCastInPlacePart() const { return pendingCall("IsCastInPlacePart"), false; }
auto cmContinuousMaterialInfo_c::GetSolid(int) const -> solids::Solid_t { return pendingCall("GetSolid"), solids::Solid_t{}; }
int model::ObjectIdentity_i::dbGetObjectType(int) { return pendingCall("dbGetObjectType"), 0; }
int model::ObjectIdentity_i::GetObjectType(int, bool*) { return pendingCall("GetObjectType"), 0; }
bool model::ObjectIdentity_i::GetKind(int, int&, int&) { return pendingCall("GetKind"), false; }
int model::ObjectIdentity_i::GetSubType(int) { return pendingCall("GetSubType"), 0; }
std::string model::ObjectIdentity_i::GetClassName(int) { return pendingCall("GetClassName"), std::string(); }
auto model::ObjectIdentity_i::GetObject(int) -> coCommonObject_c* { return pendingCall("GetObject"), nullptr; }
bool model::ObjectIdentity_i::ReadObjectRecord(int, int, store::Record_s&) { return pendingCall("ReadObjectRecord"), false; }
bool model::ObjectIdentity_i::CompleteRecord(store::Record_s&) { return pendingCall("CompleteRecord"), false; }
int model::ObjectIdentity_i::GetObjectByGuid(const std::string&) { return pendingCall("GetObjectByGuid"), 0; }
std::string model::ObjectIdentity_i::GetGuidText(int) { return pendingCall("GetGuidText"), std::string(); }
auto model::ObjectIdentity_i::GetGuidBytes(int) -> std::array<uint8_t, 16> { return pendingCall("GetGuidBytes"), std::array<uint8_t, 16>{}; }
bool model::ObjectIdentity_i::SetGuid(int, const std::string&) { return pendingCall("SetGuid"), false; }
std::string model::ObjectIdentity_i::GetIdentificationText(int) { return pendingCall("GetIdentificationText"), std::string(); }
std::string model::ObjectIdentity_i::GetDescription(int) { return pendingCall("GetDescription"), std::string(); }
int model::ObjectIdentity_i::GetSystemNumber(const db_object_s&) { return pendingCall("GetSystemNumber"), 0; }
int64_t model::ObjectIdentity_i::GetCreationTime(int) { return pendingCall("GetCreationTime"), 0; }
int64_t model::ObjectIdentity_i::GetModificationTime(int) { return pendingCall("GetModificationTime"), 0; }
bool model::ObjectIdentity_i::PassesDateTest(int, int64_t, int64_t, int, int, const std::string&) { return pendingCall("PassesDateTest"), false; }
int model::ObjectIdentity_i::db_last_object_id(int) { return pendingCall("db_last_object_id"), 0; }
int model::ObjectIdentity_i::db_previous_object_id(int, int) { return pendingCall("db_previous_object_id"), 0; }
int model::ObjectIdentity_i::db_last_joint_object_id(int, int) { return pendingCall("db_last_joint_object_id"), 0; }
int model::ObjectIdentity_i::db_previous_joint_object_id(int, int, int) { return pendingCall("db_previous_joint_object_id"), 0; }
bool model::ObjectIdentity_i::HasSubObject(int, int) { return pendingCall("HasSubObject"), false; }
int model::ObjectIdentity_i::GetSubObject(int, int) { return pendingCall("GetSubObject"), 0; }
int model::ObjectIdentity_i::CreateSubObject(int, int) { return pendingCall("CreateSubObject"), 0; }
int model::ObjectIdentity_i::TranslateSubObject(const db_bolt_s&, int) { return pendingCall("TranslateSubObject"), 0; }
auto model::ObjectIdentity_i::MapSelection(const Ids_t&) -> Ids_t { return pendingCall("MapSelection"), Ids_t{}; }
model::ChangeBracket::ChangeBracket() { pendingCall("ChangeBracket"); }
model::ChangeBracket::~ChangeBracket() { pendingCall("ChangeBracket"); }
bool model::ObjectChanges_i::DeleteObject(int) { return pendingCall("DeleteObject"), false; }
bool model::ObjectChanges_i::DeleteObjects(const Ids_t&) { return pendingCall("DeleteObjects"), false; }
int model::ObjectChanges_i::RemoveGridPlane(int) { return pendingCall("RemoveGridPlane"), 0; }
auto model::ObjectChanges_i::CopyObjects(const Ids_t&, const Vector_c&, int) -> Ids_t { return pendingCall("CopyObjects"), Ids_t{}; }
bool model::ObjectChanges_i::MoveObjects(const Ids_t&, const Vector_c&) { return pendingCall("MoveObjects"), false; }
auto model::ObjectChanges_i::RotateCopy(const Ids_t&, const Vector_c&, const Vector_c&, double, double, int) -> Ids_t { return pendingCall("RotateCopy"), Ids_t{}; }
bool model::ObjectChanges_i::RotateMove(const Ids_t&, const Vector_c&, const Vector_c&, double, double) { return pendingCall("RotateMove"), false; }
auto model::ObjectChanges_i::Mirror(const Ids_t&, int, double, double, double) -> Ids_t { return pendingCall("Mirror"), Ids_t{}; }
auto model::ObjectChanges_i::CopyByPlanes(const Ids_t&, const Vector_c [6]) -> Ids_t { return pendingCall("CopyByPlanes"), Ids_t{}; }
bool model::ObjectChanges_i::MoveByPlanes(const Ids_t&, const Vector_c [6]) { return pendingCall("MoveByPlanes"), false; }
auto model::ObjectChanges_i::CopyBetween(int, int, const Ids_t&, bool) -> Ids_t { return pendingCall("CopyBetween"), Ids_t{}; }
bool model::ObjectChanges_i::CanMoveSubObject(int) { return pendingCall("CanMoveSubObject"), false; }
bool model::ObjectChanges_i::MoveSubObject(int, int, int, const Vector_c&) { return pendingCall("MoveSubObject"), false; }
bool model::ObjectChanges_i::ResizeObject(int, int, const Vector_c&, const Vector_c&) { return pendingCall("ResizeObject"), false; }
void model::ObjectChanges_i::FollowPlane(int) { pendingCall("FollowPlane"); }
void model::ObjectChanges_i::RecordMoving(const Ids_t&) { pendingCall("RecordMoving"); }
void model::ObjectChanges_i::UpdateDependant(int) { pendingCall("UpdateDependant"); }
int model::ObjectChanges_i::CheckCombine(int, int) { return pendingCall("CheckCombine"), 0; }
int model::ObjectChanges_i::Combine(int, int) { return pendingCall("Combine"), 0; }
int model::ObjectChanges_i::CombineAll(const Ids_t&, int&) { return pendingCall("CombineAll"), 0; }
int model::ObjectChanges_i::Split(int, const Vector_c&) { return pendingCall("Split"), 0; }
int model::ObjectChanges_i::SplitByPolygon(int, const std::vector<Vector_c>&) { return pendingCall("SplitByPolygon"), 0; }
bool model::ObjectChanges_i::SetDeformingAxis(int, const Vector_c&, const Vector_c&) { return pendingCall("SetDeformingAxis"), false; }
bool model::ObjectChanges_i::SetDeformingFather(int, int) { return pendingCall("SetDeformingFather"), false; }
bool model::ObjectChanges_i::AttachToPart(int, int) { return pendingCall("AttachToPart"), false; }
bool model::ObjectChanges_i::DetachFromPart(int) { return pendingCall("DetachFromPart"), false; }
bool model::ObjectChanges_i::ExplodePart(int) { return pendingCall("ExplodePart"), false; }
bool model::ObjectChanges_i::db_touch_object_Interface(int, int) { return pendingCall("db_touch_object_Interface"), false; }
bool model::ObjectChanges_i::db_update_Interface(store::Record_s&) { return pendingCall("db_update_Interface"), false; }
auto gdGeometryDataProvider_c::GetData(const std::string&) const -> gdGeometryResult_s { return pendingCall("GetData"), gdGeometryResult_s{}; }
int model::ObjectRelations_i::GetOwner(int, int) { return pendingCall("GetOwner"), 0; }
int model::ObjectRelations_i::GetFather(int, int*) { return pendingCall("GetFather"), 0; }
int model::ObjectRelations_i::GetTopFather(int) { return pendingCall("GetTopFather"), 0; }
auto model::ObjectRelations_i::GetChildren(int, int) -> Ids_t { return pendingCall("GetChildren"), Ids_t{}; }
auto model::ObjectRelations_i::GetRelated(int, int) -> Ids_t { return pendingCall("GetRelated"), Ids_t{}; }
int model::ObjectRelations_i::GetRelatedCount(int, int) { return pendingCall("GetRelatedCount"), 0; }
auto model::ObjectRelations_i::GetConnection(int, int) -> Connection_s { return pendingCall("GetConnection"), Connection_s{}; }
auto model::ObjectRelations_i::GetBolts(int) -> Ids_t { return pendingCall("GetBolts"), Ids_t{}; }
auto model::ObjectRelations_i::GetWelds(int) -> Ids_t { return pendingCall("GetWelds"), Ids_t{}; }
auto model::ObjectRelations_i::GetRebars(int) -> Ids_t { return pendingCall("GetRebars"), Ids_t{}; }
auto model::ObjectRelations_i::GetComponents(int, int*) -> Ids_t { return pendingCall("GetComponents"), Ids_t{}; }
auto model::ObjectRelations_i::GetAttachedObjects(int, bool) -> Ids_t { return pendingCall("GetAttachedObjects"), Ids_t{}; }
auto model::ObjectRelations_i::GetConnectedMasters(int, int) -> Ids_t { return pendingCall("GetConnectedMasters"), Ids_t{}; }
auto model::ObjectRelations_i::GetMasterConnections(int, int) -> Ids_t { return pendingCall("GetMasterConnections"), Ids_t{}; }
auto model::ObjectRelations_i::GetPointOwners(int) -> std::pair<int, int> { return pendingCall("GetPointOwners"), std::pair<int, int>{}; }
int model::ObjectRelations_i::GetTwin(int) { return pendingCall("GetTwin"), 0; }
auto model::ObjectRelations_i::Dependants(int) -> Ids_t { return pendingCall("Dependants"), Ids_t{}; }
bool model::ObjectRelations_i::HasDependants(int) { return pendingCall("HasDependants"), false; }
int model::ObjectRelations_i::DeletionOrder(int, int) { return pendingCall("DeletionOrder"), 0; }
bool model::ObjectRelations_i::GroupObjects(const Ids_t&) { return pendingCall("GroupObjects"), false; }
bool model::ObjectRelations_i::ReleaseGroup(const Ids_t&) { return pendingCall("ReleaseGroup"), false; }
bool model::ObjectSearch_i::GetExtrema(int, int, geometry::Extrema_c&) { return pendingCall("GetExtrema"), false; }
auto model::ObjectSearch_i::ObjectsInBox(const geometry::Extrema_c&, unsigned) -> Ids_t { return pendingCall("ObjectsInBox"), Ids_t{}; }
bool model::ObjectSearch_i::BoxesOverlap(const OrientedBox_s&, const OrientedBox_s&) { return pendingCall("BoxesOverlap"), false; }
int model::ObjectSearch_i::FindObjectAt(Vector_c, int) { return pendingCall("FindObjectAt"), 0; }
unsigned model::ObjectSolidSettings_i::GetSolidMode() { return pendingCall("GetSolidMode"), 0; }
void model::ObjectSolidSettings_i::SetSolidMode(unsigned) { pendingCall("SetSolidMode"); }
int model::ObjectSolidSettings_i::GetSectionMode() { return pendingCall("GetSectionMode"), 0; }
void model::ObjectSolidSettings_i::SetSectionMode(int) { pendingCall("SetSectionMode"); }
int model::ObjectSolidSettings_i::GetBoltDrawMode() { return pendingCall("GetBoltDrawMode"), 0; }
void model::ObjectSolidSettings_i::SetBoltDrawMode(int) { pendingCall("SetBoltDrawMode"); }
int model::ObjectSolidSettings_i::GetHoleDrawMode() { return pendingCall("GetHoleDrawMode"), 0; }
void model::ObjectSolidSettings_i::SetHoleDrawMode(int) { pendingCall("SetHoleDrawMode"); }
void model::ObjectSolidSettings_i::SetChamferDrawing(int) { pendingCall("SetChamferDrawing"); }
int model::ObjectSolidSettings_i::GetShape(int) { return pendingCall("GetShape"), 0; }
void model::ObjectSolidSettings_i::SelectShape(int) { pendingCall("SelectShape"); }
int model::ObjectSolidSettings_i::MakeUnfolded(int) { return pendingCall("MakeUnfolded"), 0; }
int model::ObjectSolidSettings_i::MakeUndeformed(int) { return pendingCall("MakeUndeformed"), 0; }
void model::ObjectSolidSettings_i::ReleaseShape(int) { pendingCall("ReleaseShape"); }
auto model::ObjectSolidSettings_i::GetUnfoldingLines(int, bool) -> std::vector<std::string> { return pendingCall("GetUnfoldingLines"), std::vector<std::string>{}; }
void model::ObjectSolidSettings_i::BeginGeometryBatch() { pendingCall("BeginGeometryBatch"); }
void model::ObjectSolidSettings_i::EndGeometryBatch() { pendingCall("EndGeometryBatch"); }
bool model::ObjectSolidSettings_i::SetInnerContoursExcluded(bool) { return pendingCall("SetInnerContoursExcluded"), false; }
bool model::ObjectSolidSettings_i::AreInnerContoursExcluded() { return pendingCall("AreInnerContoursExcluded"), false; }
void model::ObjectSolidSettings_i::SetHiddenLine(const solids::HiddenLine_s&) { pendingCall("SetHiddenLine"); }
auto model::ObjectSolidSettings_i::GetHiddenLine() -> solids::HiddenLine_s { return pendingCall("GetHiddenLine"), solids::HiddenLine_s{}; }
bool model::ObjectSolidSettings_i::SetObjectFilter(bool) { return pendingCall("SetObjectFilter"), false; }
bool model::ObjectSolidSettings_i::IsFilterOn() { return pendingCall("IsFilterOn"), false; }
bool model::ObjectSolidSettings_i::IsHidden(int, int) { return pendingCall("IsHidden"), false; }
bool model::ObjectSolids_i::GetSolidExtrema(int, geometry::Extrema_c&) { return pendingCall("GetSolidExtrema"), false; }
bool model::ObjectSolids_i::IntersectLine(int, const Vector_c&, const Vector_c&, std::vector<Vector_c>&, double*) { return pendingCall("IntersectLine"), false; }
auto model::ObjectSolids_i::IntersectPlane(int, const Vector_c [3]) -> solids::Section_s { return pendingCall("IntersectPlane"), solids::Section_s{}; }
auto model::ObjectSolids_i::FindTouching(int, int, double) -> std::vector<solids::Touch_s> { return pendingCall("FindTouching"), std::vector<solids::Touch_s>{}; }
auto model::ObjectSolids_i::ContactCurves(int, int) -> std::vector<std::vector<Vector_c>> { return pendingCall("ContactCurves"), std::vector<std::vector<Vector_c>>{}; }
int model::ObjectSolids_i::TestSolids(int, int) { return pendingCall("TestSolids"), 0; }
auto model::ObjectSolids_i::GetMass(int) -> solids::Mass_s { return pendingCall("GetMass"), solids::Mass_s{}; }
auto model::ObjectSolids_i::FacesToward(int, const Vector_c&, double, double) -> std::vector<const solids::Face_s*> { return pendingCall("FacesToward"), std::vector<const solids::Face_s*>{}; }
