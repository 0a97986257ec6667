// Operations whose module is not built yet.
#include "fundora/pending_call.h"
#include "plana/callbacks.h"
#include "plana/drawer.h"
#include "plana/drawings.h"
#include "plana/presentation_factory.h"
#include "plana/presentation_file.h"
#include "plana/presentation_model.h"

// clang-format off
void drawings::ModelAdapter_c::Register(model::Model_i*, model::ModelCoCreator_i*, solids::Query_i*, productmodel::DbStructCrud_i*, productmodel::StructuralPM_i*) { pendingCall("Register"); }
void drawings::BoltCatalogAdapter_c::RegisterBoltCatalog(catalogs::BoltCatalog_i*) { pendingCall("RegisterBoltCatalog"); }
void drawings::ProfileCatalogAdatapter_c::RegisterProfileCatalog(catalogs::ProfileCatalogs_i*) { pendingCall("RegisterProfileCatalog"); }
void drawings::options::SetInstance(common::Option_i*) { pendingCall("SetInstance"); }
void drawings::DrawingStartup_i::InitialiseServices() { pendingCall("InitialiseServices"); }
void drawings::DrawingStartup_i::InitialiseTables() { pendingCall("InitialiseTables"); }
void drawings::DrawingStartup_i::SetSnapshotHandler(std::function<int(const char* option, const char* file)>) { pendingCall("SetSnapshotHandler"); }
void drawings::DrawingStartup_i::SetModelNotifier(std::function<void(int id, int type)>) { pendingCall("SetModelNotifier"); }
void drawings::DrawingStartup_i::SetFrameSizeQuery(std::function<bool(int& width, int& height)>) { pendingCall("SetFrameSizeQuery"); }
void drawings::DrawingStartup_i::SetStatusBarFeedback(std::unique_ptr<DrawingsStatusBarFeedback_i>) { pendingCall("SetStatusBarFeedback"); }
void drawings::DrawingStartup_i::SetPresentationDrawer(grprDrawer_c*) { pendingCall("SetPresentationDrawer"); }
void drawings::DrawingStartup_i::SetDrawingPresentationPluginCaller(grprPresentationPluginCaller_c*) { pendingCall("SetDrawingPresentationPluginCaller"); }
void drawings::DrawingStartup_i::PrepareDrawingSide() { pendingCall("PrepareDrawingSide"); }
void drawings::DrawingStartup_i::FinishDrawingSide() { pendingCall("FinishDrawingSide"); }
void drawings::DrawingStartup_i::ModelOpenBegin() { pendingCall("ModelOpenBegin"); }
void drawings::DrawingStartup_i::SetOpenMode(int) { pendingCall("SetOpenMode"); }
void drawings::DrawingStartup_i::LoadSurfacingSchema() { pendingCall("LoadSurfacingSchema"); }
void drawings::DrawingStartup_i::LoadAttributeDefinitions() { pendingCall("LoadAttributeDefinitions"); }
void drawings::DrawingStartup_i::LoadDrawingList() { pendingCall("LoadDrawingList"); }
void drawings::DrawingStartup_i::ModelOpenEnd() { pendingCall("ModelOpenEnd"); }
void drawings::DrawingStartup_i::RefreshModelData() { pendingCall("RefreshModelData"); }
bool drawings::DrawingDatabase_i::EnterDatabase(const char*) { return pendingCall("EnterDatabase"), false; }
void drawings::DrawingDatabase_i::LeaveDatabase() { pendingCall("LeaveDatabase"); }
std::string drawings::DrawingDatabase_i::GetCurrentDatabaseName() { return pendingCall("GetCurrentDatabaseName"), std::string(); }
int drawings::DrawingDatabase_i::GetActiveDrawingId() { return pendingCall("GetActiveDrawingId"), 0; }
bool drawings::DrawingDatabase_i::gr_get_drawing_visibility() { return pendingCall("gr_get_drawing_visibility"), false; }
std::string drawings::DrawingDatabase_i::GetDrawingDatabaseName() { return pendingCall("GetDrawingDatabaseName"), std::string(); }
void drawings::DrawingDatabase_i::SetDrawingDatabaseName(const std::string&) { pendingCall("SetDrawingDatabaseName"); }
std::string drawings::DrawingDatabase_i::GetDatabaseNameOfDrawing(int) { return pendingCall("GetDatabaseNameOfDrawing"), std::string(); }
bool drawings::DrawingDatabase_i::SaveDrawingDatabaseHandle(int&) { return pendingCall("SaveDrawingDatabaseHandle"), false; }
bool drawings::DrawingDatabase_i::NewDrawingDatabase() { return pendingCall("NewDrawingDatabase"), false; }
void drawings::DrawingDatabase_i::CloseDrawingDatabase() { pendingCall("CloseDrawingDatabase"); }
void drawings::DrawingDatabase_i::RestoreDrawingDatabaseHandle(int) { pendingCall("RestoreDrawingDatabaseHandle"); }
bool drawings::DrawingDatabase_i::OpenDrawing(int, int, DrawingOpenFeedback_i*) { return pendingCall("OpenDrawing"), false; }
bool drawings::DrawingDatabase_i::CloseDrawing(const std::string&, bool) { return pendingCall("CloseDrawing"), false; }
void drawings::DrawingDatabase_i::CloseBackgroundDrawing() { pendingCall("CloseBackgroundDrawing"); }
void drawings::DrawingDatabase_i::AfterBackgroundOpen() { pendingCall("AfterBackgroundOpen"); }
bool drawings::DrawingDatabase_i::SaveDrawing(int, int) { return pendingCall("SaveDrawing"), false; }
void drawings::DrawingDatabase_i::FinishPendingEdits(int) { pendingCall("FinishPendingEdits"); }
void drawings::DrawingDatabase_i::FlushEdits() { pendingCall("FlushEdits"); }
bool drawings::DrawingDatabase_i::HasUnsavedChanges() { return pendingCall("HasUnsavedChanges"), false; }
bool drawings::DrawingDatabase_i::ReserveDrawing(int, int) { return pendingCall("ReserveDrawing"), false; }
bool drawings::DrawingDatabase_i::DeleteDrawing(int) { return pendingCall("DeleteDrawing"), false; }
int drawings::DrawingDatabase_i::FindDrawing(const std::string&) { return pendingCall("FindDrawing"), 0; }
bool drawings::DrawingDatabase_i::FindDrawingBy(int, int, std::string&) { return pendingCall("FindDrawingBy"), false; }
auto drawings::DrawingDatabase_i::GetAllDrawingIds() -> Ids_t { return pendingCall("GetAllDrawingIds"), Ids_t{}; }
bool drawings::DrawingDatabase_i::ReadDrawingEntry(int, db_drawing_c_tag&) { return pendingCall("ReadDrawingEntry"), false; }
bool drawings::DrawingDatabase_i::ReadDrawingEntry(const std::string&, db_drawing_c_tag&) { return pendingCall("ReadDrawingEntry"), false; }
bool drawings::DrawingDatabase_i::WriteDrawingEntry(const db_drawing_c_tag&) { return pendingCall("WriteDrawingEntry"), false; }
unsigned drawings::DrawingDatabase_i::GetDrawingStatus(int) { return pendingCall("GetDrawingStatus"), 0u; }
unsigned drawings::DrawingDatabase_i::GetDrawingStatus(const db_drawing_c_tag&) { return pendingCall("GetDrawingStatus"), 0u; }
void drawings::DrawingDatabase_i::SetDrawingLocks(int, int) { pendingCall("SetDrawingLocks"); }
void drawings::DrawingDatabase_i::SetDrawingIssued(int, bool) { pendingCall("SetDrawingIssued"); }
void drawings::DrawingDatabase_i::SetDrawingFlag(int, int, bool) { pendingCall("SetDrawingFlag"); }
bool drawings::DrawingDatabase_i::IsDrawingFrozen(int) { return pendingCall("IsDrawingFrozen"), false; }
bool drawings::DrawingDatabase_i::IsDrawingEditable(const std::string&) { return pendingCall("IsDrawingEditable"), false; }
int drawings::DrawingDatabase_i::GetDrawingKind(int) { return pendingCall("GetDrawingKind"), 0; }
int drawings::DrawingDatabase_i::GetDrawingKind(const std::string&) { return pendingCall("GetDrawingKind"), 0; }
int drawings::DrawingDatabase_i::GetOpenDrawingType() { return pendingCall("GetOpenDrawingType"), 0; }
std::string drawings::DrawingDatabase_i::GetDrawingTitle(int) { return pendingCall("GetDrawingTitle"), std::string(); }
std::string drawings::DrawingDatabase_i::GetDrawingMark(const std::string&) { return pendingCall("GetDrawingMark"), std::string(); }
std::string drawings::DrawingDatabase_i::GetSecondKey(const std::string&) { return pendingCall("GetSecondKey"), std::string(); }
bool drawings::DrawingDatabase_i::HasPreview(const std::string&, const std::string&) { return pendingCall("HasPreview"), false; }
std::string drawings::DrawingDatabase_i::GetPreviewFile(const std::string&, const std::string&) { return pendingCall("GetPreviewFile"), std::string(); }
std::string drawings::DrawingDatabase_i::GetSnapshotName(int) { return pendingCall("GetSnapshotName"), std::string(); }
bool drawings::DrawingDatabase_i::GetPaperSize(int, double&, double&) { return pendingCall("GetPaperSize"), false; }
bool drawings::DrawingDatabase_i::GetDrawingExtents(drExtents_s&) { return pendingCall("GetDrawingExtents"), false; }
bool drawings::DrawingDatabase_i::IsStoredSizeKept() { return pendingCall("IsStoredSizeKept"), false; }
void drawings::DrawingDatabase_i::ReRegisterDrawing(int, const std::string&, int) { pendingCall("ReRegisterDrawing"); }
void drawings::DrawingDatabase_i::SetSheetNumber(int, int) { pendingCall("SetSheetNumber"); }
int drawings::DrawingDatabase_i::GetSheetNumber(int) { return pendingCall("GetSheetNumber"), 0; }
int drawings::DrawingDatabase_i::GetModelObjectOfDrawing(int) { return pendingCall("GetModelObjectOfDrawing"), 0; }
int drawings::DrawingDatabase_i::GetDrawingOfObject(int, int) { return pendingCall("GetDrawingOfObject"), 0; }
std::string drawings::DrawingDatabase_i::GetDrawingNameOfObject(int, int, int) { return pendingCall("GetDrawingNameOfObject"), std::string(); }
auto drawings::DrawingDatabase_i::GetModelObjects(int) -> Ids_t { return pendingCall("GetModelObjects"), Ids_t{}; }
auto drawings::DrawingDatabase_i::GetDrawingLinks(int, int) -> std::vector<DrawingLink_s> { return pendingCall("GetDrawingLinks"), std::vector<DrawingLink_s>{}; }
int drawings::DrawingDatabase_i::GetEditorMode() { return pendingCall("GetEditorMode"), 0; }
void drawings::DrawingDatabase_i::SetEditorMode(int) { pendingCall("SetEditorMode"); }
int drawings::DrawingDatabase_i::ExchangeEditorState(int) { return pendingCall("ExchangeEditorState"), 0; }
void drawings::DrawingDatabase_i::ActivateEditor(bool) { pendingCall("ActivateEditor"); }
bool drawings::DrawingDatabase_i::IsEditorActive() { return pendingCall("IsEditorActive"), false; }
auto drawings::DrawingDatabase_i::EditorSettings() -> DrawingEditorSettings_s& { static DrawingEditorSettings_s none{}; return pendingCall("EditorSettings"), none; }
void drawings::DrawingDatabase_i::EnterEditor() { pendingCall("EnterEditor"); }
void drawings::DrawingDatabase_i::LeaveEditor() { pendingCall("LeaveEditor"); }
void drawings::DrawingDatabase_i::PrepareEditor() { pendingCall("PrepareEditor"); }
void drawings::DrawingDatabase_i::AfterLoad() { pendingCall("AfterLoad"); }
int drawings::DrawingDatabase_i::AfterOpen() { return pendingCall("AfterOpen"), 0; }
void drawings::DrawingDatabase_i::SetOpenNotification(int) { pendingCall("SetOpenNotification"); }
void drawings::DrawingDatabase_i::NotifyDrawingRestored() { pendingCall("NotifyDrawingRestored"); }
void drawings::DrawingDatabase_i::NotifyDrawingDatabaseRestored() { pendingCall("NotifyDrawingDatabaseRestored"); }
bool drawings::DrawingDatabase_i::IsSilentMode() { return pendingCall("IsSilentMode"), false; }
void drawings::DrawingDatabase_i::SetSilentMode(bool) { pendingCall("SetSilentMode"); }
bool drawings::DrawingDatabase_i::RepairInvalidStrings() { return pendingCall("RepairInvalidStrings"), false; }
bool drawings::DrawingDatabase_i::WritePresentationData(const std::string&) { return pendingCall("WritePresentationData"), false; }
int drawings::DrawingDatabase_i::GetRowCount(int) { return pendingCall("GetRowCount"), 0; }
std::string drawings::DrawingDatabase_i::GetTableName(int) { return pendingCall("GetTableName"), std::string(); }
std::string drawings::DrawingDatabase_i::GetTypeName(int) { return pendingCall("GetTypeName"), std::string(); }
void drawings::DrawingDatabase_i::ReportDatabase() { pendingCall("ReportDatabase"); }
auto drawings::DrawingDatabase_i::GetZeroPoints(const std::vector<Vector_c>&) -> std::vector<Vector_c> { return pendingCall("GetZeroPoints"), std::vector<Vector_c>{}; }
bool drawings::DrawingDatabase_i::GetContainerDrawings(int, int&, int (&)[2]) { return pendingCall("GetContainerDrawings"), false; }
auto drawings::DrawingDatabase_i::GetDrawingSearchList() -> Ids_t { return pendingCall("GetDrawingSearchList"), Ids_t{}; }
bool drawings::DrawingDatabase_i::CheckSearchList(const Ids_t&) { return pendingCall("CheckSearchList"), false; }
void drawings::DrawingEvents_i::PostEvent(int, int, int, int, int, void*) { pendingCall("PostEvent"); }
void drawings::DrawingEvents_i::PostEvent(int, int, int, int, int, void*, const EventDataOps_s&) { pendingCall("PostEvent"); }
void drawings::DrawingEvents_i::DispatchEvents() { pendingCall("DispatchEvents"); }
void drawings::DrawingEvents_i::RefreshDrawingsAfterChange() { pendingCall("RefreshDrawingsAfterChange"); }
bool drawings::DrawingEvents_i::IsCommitDeferred() { return pendingCall("IsCommitDeferred"), false; }
void drawings::DrawingEvents_i::BeginEventScope() { pendingCall("BeginEventScope"); }
void drawings::DrawingEvents_i::SetEventMode(int, int) { pendingCall("SetEventMode"); }
void drawings::DrawingEvents_i::SetEventMode(int, int, int) { pendingCall("SetEventMode"); }
void drawings::DrawingEvents_i::EndEventScope() { pendingCall("EndEventScope"); }
int drawings::DrawingEvents_i::GetUpdateCode(int) { return pendingCall("GetUpdateCode"), 0; }
void drawings::DrawingEvents_i::RunAfterNumbering(std::function<void()>) { pendingCall("RunAfterNumbering"); }
int drawings::DrawingEvents_i::NumberingCancelled() { return pendingCall("NumberingCancelled"), 0; }
void drawings::DrawingEvents_i::AfterNumbering() { pendingCall("AfterNumbering"); }
void drawings::DrawingEvents_i::AfterUndo() { pendingCall("AfterUndo"); }
void drawings::DrawingEvents_i::ShiftModelReferences(int, int) { pendingCall("ShiftModelReferences"); }
void drawings::DrawingEvents_i::ModelEvent(int, int, int) { pendingCall("ModelEvent"); }
void drawings::DrawingEvents_i::AddDrawingLoadedListener(std::function<void()>) { pendingCall("AddDrawingLoadedListener"); }
void drawings::DrawingEvents_i::AddEditorOpenedListener(std::function<void()>) { pendingCall("AddEditorOpenedListener"); }
void drawings::DrawingEvents_i::AddEditorClosedListener(std::function<void()>) { pendingCall("AddEditorClosedListener"); }
void drawings::DrawingEvents_i::NotifyObjectChange(int) { pendingCall("NotifyObjectChange"); }
void drawings::DrawingEvents_i::ReportMessage(int, const std::string&) { pendingCall("ReportMessage"); }
void drawings::DrawingEvents_i::FiltersChanged() { pendingCall("FiltersChanged"); }
void drawings::DrawingEvents_i::DisplayChanged() { pendingCall("DisplayChanged"); }
auto grdbRelation_c::GetIDsOfChildren(int, int) -> std::vector<int> { return pendingCall("GetIDsOfChildren"), std::vector<int>{}; }
auto grdbRelation_c::GetIDsOfFathers(int, int) -> std::vector<int> { return pendingCall("GetIDsOfFathers"), std::vector<int>{}; }
void drawings::DrawingObjects_i::BeginActiveDrawingWork() { pendingCall("BeginActiveDrawingWork"); }
bool drawings::DrawingObjects_i::SetWorkingView(int) { return pendingCall("SetWorkingView"), false; }
void drawings::DrawingObjects_i::EndActiveDrawingWork() { pendingCall("EndActiveDrawingWork"); }
int drawings::DrawingObjects_i::GetWorkingView() { return pendingCall("GetWorkingView"), 0; }
int drawings::DrawingObjects_i::GetIdentifierOfWorld(int) { return pendingCall("GetIdentifierOfWorld"), 0; }
int drawings::DrawingObjects_i::GetWorldOfView(int) { return pendingCall("GetWorldOfView"), 0; }
int drawings::DrawingObjects_i::GetHighestWorld() { return pendingCall("GetHighestWorld"), 0; }
int drawings::DrawingObjects_i::GetViewAtPoint(double, double) { return pendingCall("GetViewAtPoint"), 0; }
std::string drawings::DrawingObjects_i::GetDrawingWindowName() { return pendingCall("GetDrawingWindowName"), std::string(); }
std::string drawings::DrawingObjects_i::GetDrawingWorldName() { return pendingCall("GetDrawingWorldName"), std::string(); }
double drawings::DrawingObjects_i::GetViewScale(int) { return pendingCall("GetViewScale"), 0.0; }
double drawings::DrawingObjects_i::GetDistanceFactor(int, int) { return pendingCall("GetDistanceFactor"), 0.0; }
auto drawings::DrawingObjects_i::GetViewReferencePoint(int) -> Vector_c { return pendingCall("GetViewReferencePoint"), Vector_c{}; }
auto drawings::DrawingObjects_i::GetViewFrame(int) -> drFrame_s { return pendingCall("GetViewFrame"), drFrame_s{}; }
auto drawings::DrawingObjects_i::GetViewRectangles(int) -> std::vector<drRect_s> { return pendingCall("GetViewRectangles"), std::vector<drRect_s>{}; }
auto drawings::DrawingObjects_i::GetViewSegments(int) -> std::vector<drSegment_s> { return pendingCall("GetViewSegments"), std::vector<drSegment_s>{}; }
auto drawings::DrawingObjects_i::GetViews(bool) -> Ids_t { return pendingCall("GetViews"), Ids_t{}; }
auto drawings::DrawingObjects_i::GetChildViews(int) -> Ids_t { return pendingCall("GetChildViews"), Ids_t{}; }
int drawings::DrawingObjects_i::GetFatherDrawing(int) { return pendingCall("GetFatherDrawing"), 0; }
void drawings::DrawingObjects_i::RemoveWorld(int) { pendingCall("RemoveWorld"); }
auto drawings::DrawingObjects_i::DefaultViewGeometry(int, const drCoordinateSystem_s&, const drCoordinateSystem_s&, const geometry::Extrema_c&) -> drViewGeometry_s { return pendingCall("DefaultViewGeometry"), drViewGeometry_s{}; }
void drawings::DrawingObjects_i::AddObjectToView(int, int, int) { pendingCall("AddObjectToView"); }
void drawings::DrawingObjects_i::ViewMoved(grclaView_c&, double, double, int) { pendingCall("ViewMoved"); }
void drawings::DrawingObjects_i::PointToView(Vector_c&) { pendingCall("PointToView"); }
void drawings::DrawingObjects_i::PointFromView(Vector_c&) { pendingCall("PointFromView"); }
void drawings::DrawingObjects_i::VectorToView(Vector_c&) { pendingCall("VectorToView"); }
void drawings::DrawingObjects_i::VectorFromView(Vector_c&) { pendingCall("VectorFromView"); }
auto drawings::DrawingObjects_i::SheetToGroup(Vector_c) -> Vector_c { return pendingCall("SheetToGroup"), Vector_c{}; }
auto drawings::DrawingObjects_i::GroupToSheet(Vector_c) -> Vector_c { return pendingCall("GroupToSheet"), Vector_c{}; }
void drawings::DrawingObjects_i::ConvertPoint(int, int, Vector_c&) { pendingCall("ConvertPoint"); }
auto drawings::DrawingObjects_i::ToCorePoint(int, Vector_c) -> Vector_c { return pendingCall("ToCorePoint"), Vector_c{}; }
auto drawings::DrawingObjects_i::FromCorePoint(int, Vector_c) -> Vector_c { return pendingCall("FromCorePoint"), Vector_c{}; }
bool drawings::DrawingObjects_i::IsViewInfoAvailable(int) { return pendingCall("IsViewInfoAvailable"), false; }
int drawings::DrawingObjects_i::GetViewDisplayKind(int) { return pendingCall("GetViewDisplayKind"), 0; }
int drawings::DrawingObjects_i::CreateViewData(int) { return pendingCall("CreateViewData"), 0; }
int drawings::DrawingObjects_i::CreateViewHandle(int) { return pendingCall("CreateViewHandle"), 0; }
bool drawings::DrawingObjects_i::SelectViewHandle(int) { return pendingCall("SelectViewHandle"), false; }
bool drawings::DrawingObjects_i::SelectViewData(int) { return pendingCall("SelectViewData"), false; }
void drawings::DrawingObjects_i::ReleaseViewData(int) { pendingCall("ReleaseViewData"); }
void drawings::DrawingObjects_i::ReleaseViewHandle(int) { pendingCall("ReleaseViewHandle"); }
void drawings::DrawingObjects_i::SetUpView(const geometry::Extrema_c&, double, double) { pendingCall("SetUpView"); }
auto drawings::DrawingObjects_i::GetObjectById(int, int) -> std::unique_ptr<drObject_c> { return pendingCall("GetObjectById"), std::unique_ptr<drObject_c>{}; }
auto drawings::DrawingObjects_i::GetViewObject(int, int, const char*) -> std::unique_ptr<grclaView_c> { return pendingCall("GetViewObject"), std::unique_ptr<grclaView_c>{}; }
auto drawings::DrawingObjects_i::GetText(int, int) -> std::unique_ptr<grclaText_c> { return pendingCall("GetText"), std::unique_ptr<grclaText_c>{}; }
auto drawings::DrawingObjects_i::GetMark(int, int) -> std::unique_ptr<grclaMark_c> { return pendingCall("GetMark"), std::unique_ptr<grclaMark_c>{}; }
auto drawings::DrawingObjects_i::GetWeldMark(int, int) -> std::unique_ptr<grclaWeldMark_c> { return pendingCall("GetWeldMark"), std::unique_ptr<grclaWeldMark_c>{}; }
auto drawings::DrawingObjects_i::GetWeldObject(int, int) -> std::unique_ptr<grclaWeld_c> { return pendingCall("GetWeldObject"), std::unique_ptr<grclaWeld_c>{}; }
auto drawings::DrawingObjects_i::GetSymbol(int, int) -> std::unique_ptr<grclaSymbol_c> { return pendingCall("GetSymbol"), std::unique_ptr<grclaSymbol_c>{}; }
auto drawings::DrawingObjects_i::GetPart(int, int) -> std::unique_ptr<grclaPart_c> { return pendingCall("GetPart"), std::unique_ptr<grclaPart_c>{}; }
auto drawings::DrawingObjects_i::GetBolt(int, int) -> std::unique_ptr<grclaBolt_c> { return pendingCall("GetBolt"), std::unique_ptr<grclaBolt_c>{}; }
auto drawings::DrawingObjects_i::GetSurfacing(int, int) -> std::unique_ptr<grclaSurfacing_c> { return pendingCall("GetSurfacing"), std::unique_ptr<grclaSurfacing_c>{}; }
auto drawings::DrawingObjects_i::GetChamfer(int, int) -> std::unique_ptr<grclaChamfer_c> { return pendingCall("GetChamfer"), std::unique_ptr<grclaChamfer_c>{}; }
auto drawings::DrawingObjects_i::GetRebar(int, int) -> std::unique_ptr<drRebar_c> { return pendingCall("GetRebar"), std::unique_ptr<drRebar_c>{}; }
auto drawings::DrawingObjects_i::GetPourBreak(int, int) -> std::unique_ptr<grclaPourBreak_c> { return pendingCall("GetPourBreak"), std::unique_ptr<grclaPourBreak_c>{}; }
auto drawings::DrawingObjects_i::GetReferenceModel(int, int) -> std::unique_ptr<grclaReferenceModel_c> { return pendingCall("GetReferenceModel"), std::unique_ptr<grclaReferenceModel_c>{}; }
auto drawings::DrawingObjects_i::GetGrid(int, int) -> std::unique_ptr<grclaGrid_c> { return pendingCall("GetGrid"), std::unique_ptr<grclaGrid_c>{}; }
auto drawings::DrawingObjects_i::GetGridLine(int, int) -> std::unique_ptr<grclaGridLine_c> { return pendingCall("GetGridLine"), std::unique_ptr<grclaGridLine_c>{}; }
auto drawings::DrawingObjects_i::GetDetailMark(int, int) -> std::unique_ptr<grclaDetailMark_c> { return pendingCall("GetDetailMark"), std::unique_ptr<grclaDetailMark_c>{}; }
auto drawings::DrawingObjects_i::GetSectionMark(int, int) -> std::unique_ptr<grclaSectionMark_c> { return pendingCall("GetSectionMark"), std::unique_ptr<grclaSectionMark_c>{}; }
auto drawings::DrawingObjects_i::GetDimension(int, int) -> std::unique_ptr<drDimensionBase_c> { return pendingCall("GetDimension"), std::unique_ptr<drDimensionBase_c>{}; }
auto drawings::DrawingObjects_i::GetStraightDimension(int, int) -> std::unique_ptr<drStraightDimension_c> { return pendingCall("GetStraightDimension"), std::unique_ptr<drStraightDimension_c>{}; }
auto drawings::DrawingObjects_i::GetAngleDimension(int, int) -> std::unique_ptr<drAngleDimension_c> { return pendingCall("GetAngleDimension"), std::unique_ptr<drAngleDimension_c>{}; }
auto drawings::DrawingObjects_i::GetRadiusDimension(int, int) -> std::unique_ptr<drRadiusDimension_c> { return pendingCall("GetRadiusDimension"), std::unique_ptr<drRadiusDimension_c>{}; }
auto drawings::DrawingObjects_i::GetCurvedDimension(int, int) -> std::unique_ptr<drDimensionBase_c> { return pendingCall("GetCurvedDimension"), std::unique_ptr<drDimensionBase_c>{}; }
auto drawings::DrawingObjects_i::GetDimensionSet(int, int) -> std::unique_ptr<grclaDimensionSetBase_c> { return pendingCall("GetDimensionSet"), std::unique_ptr<grclaDimensionSetBase_c>{}; }
auto drawings::DrawingObjects_i::GetStraightDimensionSet(int, int) -> std::unique_ptr<grclaStraightDimensionSet_c> { return pendingCall("GetStraightDimensionSet"), std::unique_ptr<grclaStraightDimensionSet_c>{}; }
auto drawings::DrawingObjects_i::GetDimensionLink(int, int) -> std::unique_ptr<grclaDimensionLink_c> { return pendingCall("GetDimensionLink"), std::unique_ptr<grclaDimensionLink_c>{}; }
auto drawings::DrawingObjects_i::GetLine(int, int) -> std::unique_ptr<drLine_c> { return pendingCall("GetLine"), std::unique_ptr<drLine_c>{}; }
auto drawings::DrawingObjects_i::GetArc(int, int) -> std::unique_ptr<grclaArc_c> { return pendingCall("GetArc"), std::unique_ptr<grclaArc_c>{}; }
auto drawings::DrawingObjects_i::GetCircle(int, int) -> std::unique_ptr<grclaCircle_c> { return pendingCall("GetCircle"), std::unique_ptr<grclaCircle_c>{}; }
auto drawings::DrawingObjects_i::GetRectangle(int, int) -> std::unique_ptr<drRectangle_c> { return pendingCall("GetRectangle"), std::unique_ptr<drRectangle_c>{}; }
auto drawings::DrawingObjects_i::GetPolygon(int, int) -> std::unique_ptr<drPolygon_c> { return pendingCall("GetPolygon"), std::unique_ptr<drPolygon_c>{}; }
auto drawings::DrawingObjects_i::GetPolyline(int, int) -> std::unique_ptr<drPolyline_c> { return pendingCall("GetPolyline"), std::unique_ptr<drPolyline_c>{}; }
auto drawings::DrawingObjects_i::GetCloud(int, int) -> std::unique_ptr<grclaCloud_c> { return pendingCall("GetCloud"), std::unique_ptr<grclaCloud_c>{}; }
auto drawings::DrawingObjects_i::GetTextFile(int, int) -> std::unique_ptr<grclaTextFile_c> { return pendingCall("GetTextFile"), std::unique_ptr<grclaTextFile_c>{}; }
auto drawings::DrawingObjects_i::GetDrawingLink(int, int) -> std::unique_ptr<grclaDrawingLink_c> { return pendingCall("GetDrawingLink"), std::unique_ptr<grclaDrawingLink_c>{}; }
auto drawings::DrawingObjects_i::GetEmbeddedObject(int, int) -> std::unique_ptr<grclaEmbeddedObject_c> { return pendingCall("GetEmbeddedObject"), std::unique_ptr<grclaEmbeddedObject_c>{}; }
auto drawings::DrawingObjects_i::GetLink(int, int) -> std::unique_ptr<grclaLink_c> { return pendingCall("GetLink"), std::unique_ptr<grclaLink_c>{}; }
auto drawings::DrawingObjects_i::GetRevisionMark(int, int) -> std::unique_ptr<grclaRevisionMark_c> { return pendingCall("GetRevisionMark"), std::unique_ptr<grclaRevisionMark_c>{}; }
auto drawings::DrawingObjects_i::GetPlugin(int, int, std::vector<grclaPluginInput_c>*) -> std::unique_ptr<grclaPlugin_c> { return pendingCall("GetPlugin"), std::unique_ptr<grclaPlugin_c>{}; }
auto drawings::DrawingObjects_i::GetDrawing(int, int) -> std::unique_ptr<drDrawing_c> { return pendingCall("GetDrawing"), std::unique_ptr<drDrawing_c>{}; }
auto drawings::DrawingObjects_i::GetObjectIds(int) -> Ids_t { return pendingCall("GetObjectIds"), Ids_t{}; }
auto drawings::DrawingObjects_i::GetObjectIds(int, int) -> Ids_t { return pendingCall("GetObjectIds"), Ids_t{}; }
int drawings::DrawingObjects_i::GetObjectType(int) { return pendingCall("GetObjectType"), 0; }
int drawings::DrawingObjects_i::GetViewOfObject(int, int, int) { return pendingCall("GetViewOfObject"), 0; }
bool drawings::DrawingObjects_i::IsValidObject(int) { return pendingCall("IsValidObject"), false; }
auto drawings::DrawingObjects_i::GetModelRelations(int, int) -> Ids_t { return pendingCall("GetModelRelations"), Ids_t{}; }
int drawings::DrawingObjects_i::GetModelObject(int, int) { return pendingCall("GetModelObject"), 0; }
int drawings::DrawingObjects_i::GetModelObjectKind(int) { return pendingCall("GetModelObjectKind"), 0; }
int drawings::DrawingObjects_i::GetDrawingObjectOf(int, int) { return pendingCall("GetDrawingObjectOf"), 0; }
int drawings::DrawingObjects_i::GetOwner(int) { return pendingCall("GetOwner"), 0; }
int drawings::DrawingObjects_i::GetDimensionSetOf(int) { return pendingCall("GetDimensionSetOf"), 0; }
auto drawings::DrawingObjects_i::GetMembers(int) -> Ids_t { return pendingCall("GetMembers"), Ids_t{}; }
int drawings::DrawingObjects_i::GetAssociatedObject(int) { return pendingCall("GetAssociatedObject"), 0; }
auto drawings::DrawingObjects_i::GetRelatedObjects(int) -> Ids_t { return pendingCall("GetRelatedObjects"), Ids_t{}; }
bool drawings::DrawingObjects_i::ReadRecord(int, model::store::Record_s&) { return pendingCall("ReadRecord"), false; }
bool drawings::DrawingObjects_i::WriteRecord(const model::store::Record_s&) { return pendingCall("WriteRecord"), false; }
bool drawings::DrawingObjects_i::ReadPartRecord(int, int, drPart_s&) { return pendingCall("ReadPartRecord"), false; }
bool drawings::DrawingObjects_i::GetForeignObject(int, drForeignObject_s&) { return pendingCall("GetForeignObject"), false; }
bool drawings::DrawingObjects_i::SetForeignObject(int, const drForeignObject_s&) { return pendingCall("SetForeignObject"), false; }
int drawings::DrawingObjects_i::OpenObjectIterator(int, const char*, int) { return pendingCall("OpenObjectIterator"), 0; }
bool drawings::DrawingObjects_i::NextRecord(int, model::store::Record_s&) { return pendingCall("NextRecord"), false; }
bool drawings::DrawingObjects_i::NextPluginRecord(int, drPlugin_s&) { return pendingCall("NextPluginRecord"), false; }
void drawings::DrawingObjects_i::CloseObjectIterator(int) { pendingCall("CloseObjectIterator"); }
bool drawings::DrawingObjects_i::GetPluginRecord(int, drPlugin_s&) { return pendingCall("GetPluginRecord"), false; }
auto drawings::DrawingObjects_i::GetPluginAttribute(int, int, const std::string&) -> std::unique_ptr<PluginAttribute_i> { return pendingCall("GetPluginAttribute"), std::unique_ptr<PluginAttribute_i>{}; }
int drawings::DrawingObjects_i::SetCurrentPluginObject(int) { return pendingCall("SetCurrentPluginObject"), 0; }
bool drawings::DrawingObjects_i::DeleteObjectById(int) { return pendingCall("DeleteObjectById"), false; }
int drawings::DrawingObjects_i::NewTableId() { return pendingCall("NewTableId"), 0; }
bool drawings::DrawingObjects_i::AttachRow(int, int, int) { return pendingCall("AttachRow"), false; }
auto drawings::DrawingObjects_i::GetAttachedRows(int, int) -> Ids_t { return pendingCall("GetAttachedRows"), Ids_t{}; }
bool drawings::DrawingObjects_i::GetObjectStringProperty(int, const char*, std::string&) { return pendingCall("GetObjectStringProperty"), false; }
void drawings::DrawingObjects_i::SetObjectStringProperty(int, const char*, const std::string&) { pendingCall("SetObjectStringProperty"); }
bool drawings::DrawingObjects_i::SelectDimensionSet(int) { return pendingCall("SelectDimensionSet"), false; }
bool drawings::DrawingObjects_i::UnselectDimensionSet(int) { return pendingCall("UnselectDimensionSet"), false; }
int drawings::DrawingObjects_i::GetDimensionSelectionLevel() { return pendingCall("GetDimensionSelectionLevel"), 0; }
int drawings::DrawingObjects_i::GetGridSelectionLevel() { return pendingCall("GetGridSelectionLevel"), 0; }
void drawings::DrawingObjects_i::SetSelectSwitches(const grseSelectSwitches_s&) { pendingCall("SetSelectSwitches"); }
bool drawings::DrawingObjects_i::HighlightObject(int, int, int, bool) { return pendingCall("HighlightObject"), false; }
bool drawings::DrawingObjects_i::IsExcludedFromSelectAll(int, int) { return pendingCall("IsExcludedFromSelectAll"), false; }
int drawings::DrawingObjects_i::GetMarkKind(int) { return pendingCall("GetMarkKind"), 0; }
int drawings::DrawingObjects_i::GetTextKind(int) { return pendingCall("GetTextKind"), 0; }
int drawings::DrawingObjects_i::GetGraphicKind(int) { return pendingCall("GetGraphicKind"), 0; }
int drawings::DrawingObjects_i::GetRebarGroupKind(int) { return pendingCall("GetRebarGroupKind"), 0; }
bool drawings::DrawingObjects_i::IsTextMark(int) { return pendingCall("IsTextMark"), false; }
bool drawings::DrawingObjects_i::IsMergedMark(int) { return pendingCall("IsMergedMark"), false; }
bool drawings::DrawingObjects_i::IsGroupMark(int) { return pendingCall("IsGroupMark"), false; }
bool drawings::DrawingObjects_i::IsLevelMark(int) { return pendingCall("IsLevelMark"), false; }
bool drawings::DrawingObjects_i::IsNote(int) { return pendingCall("IsNote"), false; }
bool drawings::DrawingObjects_i::IsSurfacingPresentation(int) { return pendingCall("IsSurfacingPresentation"), false; }
bool drawings::DrawingObjects_i::IsPluginObject(int) { return pendingCall("IsPluginObject"), false; }
bool drawings::DrawingObjects_i::IsDimensionSetLinkable(const Ids_t&) { return pendingCall("IsDimensionSetLinkable"), false; }
bool drawings::DrawingObjects_i::AreDimensionSetsLinked(const Ids_t&) { return pendingCall("AreDimensionSetsLinked"), false; }
bool drawings::DrawingObjects_i::AreDimensionSetsParallel(const Ids_t&) { return pendingCall("AreDimensionSetsParallel"), false; }
bool drawings::DrawingObjects_i::CanCarryNote(int) { return pendingCall("CanCarryNote"), false; }
bool drawings::DrawingObjects_i::IsAutomaticText(int) { return pendingCall("IsAutomaticText"), false; }
bool drawings::DrawingObjects_i::IsViewRotatable(int) { return pendingCall("IsViewRotatable"), false; }
bool grclaDimensionCreator_c::LoadAttributes(const std::string&, drDimensionBase_c&, grclaDimensionSetBase_c*) { return pendingCall("LoadAttributes"), false; }
auto grclaDimensionCreator_c::CreateStraight(int, const std::vector<Vector_c>&, const Vector_c&, double, const std::string&, const drDimension_s*, bool) -> std::unique_ptr<grclaDimensionSetBase_c> { return pendingCall("CreateStraight"), std::unique_ptr<grclaDimensionSetBase_c>{}; }
auto grclaDimensionCreator_c::CreateAngle(int, const std::array<Vector_c, 3>&, double, const std::string&) -> std::unique_ptr<grclaDimensionSetBase_c> { return pendingCall("CreateAngle"), std::unique_ptr<grclaDimensionSetBase_c>{}; }
auto grclaDimensionCreator_c::CreateRadius(int, const std::array<Vector_c, 3>&, double, const std::string&) -> std::unique_ptr<grclaDimensionSetBase_c> { return pendingCall("CreateRadius"), std::unique_ptr<grclaDimensionSetBase_c>{}; }
auto grclaDimensionCreator_c::CreateCurved(int, const std::array<Vector_c, 3>&, const std::vector<Vector_c>&, double, const std::string&, bool) -> std::unique_ptr<grclaDimensionSetBase_c> { return pendingCall("CreateCurved"), std::unique_ptr<grclaDimensionSetBase_c>{}; }
auto grclaDimensionCreator_c::CreateCurvedSet(int, const std::array<Vector_c, 3>&, const std::vector<Vector_c>&, double, const std::string&, bool) -> std::unique_ptr<grclaDimensionSetBase_c> { return pendingCall("CreateCurvedSet"), std::unique_ptr<grclaDimensionSetBase_c>{}; }
bool grclaDimensionCreator_c::DeleteSet(int) { return pendingCall("DeleteSet"), false; }
int drawings::DrawingCommands_i::CreateLine(int, const Vector_c&, const Vector_c&) { return pendingCall("CreateLine"), 0; }
int drawings::DrawingCommands_i::CreatePolyline(int, const std::vector<Vector_c>&) { return pendingCall("CreatePolyline"), 0; }
int drawings::DrawingCommands_i::CreatePolygon(int, const std::vector<Vector_c>&) { return pendingCall("CreatePolygon"), 0; }
int drawings::DrawingCommands_i::CreateCloud(int, const std::vector<Vector_c>&) { return pendingCall("CreateCloud"), 0; }
int drawings::DrawingCommands_i::CreateRectangle(int, const Vector_c&, const Vector_c&, const char*) { return pendingCall("CreateRectangle"), 0; }
int drawings::DrawingCommands_i::CreateArc(int, const Vector_c&, const Vector_c&, const Vector_c&) { return pendingCall("CreateArc"), 0; }
int drawings::DrawingCommands_i::CreateCircle(int, const Vector_c&, const Vector_c&) { return pendingCall("CreateCircle"), 0; }
void drawings::DrawingCommands_i::DrawObject(drObject_c&) { pendingCall("DrawObject"); }
void drawings::DrawingCommands_i::EraseObject(drObject_c&) { pendingCall("EraseObject"); }
auto drawings::DrawingCommands_i::GetCloudOutline(int, const std::vector<Vector_c>&, double&) -> grclaPolygon_c { return pendingCall("GetCloudOutline"), grclaPolygon_c{}; }
auto drawings::DrawingCommands_i::CreateTextFile(grclaView_c&, const Vector_c&, const std::string&, const drSize_s&, int) -> std::unique_ptr<grclaTextFile_c> { return pendingCall("CreateTextFile"), std::unique_ptr<grclaTextFile_c>{}; }
auto drawings::DrawingCommands_i::CreateDrawingLink(grclaView_c&, const Vector_c&, int, const std::string&, const drSize_s&, int) -> std::unique_ptr<grclaDrawingLink_c> { return pendingCall("CreateDrawingLink"), std::unique_ptr<grclaDrawingLink_c>{}; }
auto drawings::DrawingCommands_i::CreateEmbeddedObject(grclaView_c&, const Vector_c&, const std::string&, double, double) -> std::unique_ptr<grclaEmbeddedObject_c> { return pendingCall("CreateEmbeddedObject"), std::unique_ptr<grclaEmbeddedObject_c>{}; }
auto drawings::DrawingCommands_i::CreateLinkObject(grclaView_c&, const Vector_c&, const std::string&, const std::string&, double, double, int) -> std::unique_ptr<grclaLink_c> { return pendingCall("CreateLinkObject"), std::unique_ptr<grclaLink_c>{}; }
int drawings::DrawingCommands_i::CreateSymbol(int, const Vector_c&, const std::string&, int) { return pendingCall("CreateSymbol"), 0; }
int drawings::DrawingCommands_i::GetPointCount(const char*) { return pendingCall("GetPointCount"), 0; }
int drawings::DrawingCommands_i::CreateDimension(int, const std::vector<Vector_c>&, const char*) { return pendingCall("CreateDimension"), 0; }
void drawings::DrawingCommands_i::PrepareDimensionPoints(int, std::vector<Vector_c>&) { pendingCall("PrepareDimensionPoints"); }
int drawings::DrawingCommands_i::CreateAngleDimension(int, const std::array<Vector_c, 4>&, const char*) { return pendingCall("CreateAngleDimension"), 0; }
int drawings::DrawingCommands_i::CreateRadiusDimension(int, const std::array<Vector_c, 4>&, const char*) { return pendingCall("CreateRadiusDimension"), 0; }
void drawings::DrawingCommands_i::SetDimensionArc(const Vector_c&, const Vector_c&, const Vector_c&) { pendingCall("SetDimensionArc"); }
int drawings::DrawingCommands_i::CreateCurvedDimension(int, const std::vector<Vector_c>&, const char*) { return pendingCall("CreateCurvedDimension"), 0; }
bool drawings::DrawingCommands_i::CreateGridDimensions(int) { return pendingCall("CreateGridDimensions"), false; }
bool drawings::DrawingCommands_i::IsCurveValid(const Vector_c&, const Vector_c&, const Vector_c&) { return pendingCall("IsCurveValid"), false; }
bool drawings::DrawingCommands_i::AddDimensionPoint(int, const Vector_c&) { return pendingCall("AddDimensionPoint"), false; }
bool drawings::DrawingCommands_i::RemoveDimensionPoint(int, const Vector_c&, int) { return pendingCall("RemoveDimensionPoint"), false; }
bool drawings::DrawingCommands_i::SetDimensionZeroPoint(int, const Vector_c&) { return pendingCall("SetDimensionZeroPoint"), false; }
void drawings::DrawingCommands_i::SetDimensionDirection(const Vector_c&, const Vector_c&) { pendingCall("SetDimensionDirection"); }
bool drawings::DrawingCommands_i::FlipDimension(int) { return pendingCall("FlipDimension"), false; }
bool drawings::DrawingCommands_i::FlipDimensionSet(int, int*) { return pendingCall("FlipDimensionSet"), false; }
bool drawings::DrawingCommands_i::LinkDimensions() { return pendingCall("LinkDimensions"), false; }
bool drawings::DrawingCommands_i::UnlinkDimensions() { return pendingCall("UnlinkDimensions"), false; }
bool drawings::DrawingCommands_i::CombineDimensions() { return pendingCall("CombineDimensions"), false; }
int drawings::DrawingCommands_i::JoinDimensionSets(const std::vector<int>&) { return pendingCall("JoinDimensionSets"), 0; }
void drawings::DrawingCommands_i::PreviewDimension(const char*, const std::vector<Vector_c>&) { pendingCall("PreviewDimension"); }
auto drawings::DrawingCommands_i::GetDimensionCreator() -> std::unique_ptr<grclaDimensionCreator_c> { return pendingCall("GetDimensionCreator"), std::unique_ptr<grclaDimensionCreator_c>{}; }
auto drawings::DrawingCommands_i::CreateDimensionLink(int, int) -> std::unique_ptr<drObject_c> { return pendingCall("CreateDimensionLink"), std::unique_ptr<drObject_c>{}; }
void drawings::DrawingCommands_i::RedimensionDrawing(int) { pendingCall("RedimensionDrawing"); }
bool drawings::DrawingCommands_i::DimensionPartsToGrid(const std::vector<int>&, int) { return pendingCall("DimensionPartsToGrid"), false; }
bool drawings::DrawingCommands_i::CreateMarks(const std::vector<int>&, const char*) { return pendingCall("CreateMarks"), false; }
bool drawings::DrawingCommands_i::CreateAllMarks() { return pendingCall("CreateAllMarks"), false; }
bool drawings::DrawingCommands_i::UpdateMarks(int) { return pendingCall("UpdateMarks"), false; }
bool drawings::DrawingCommands_i::UpdateSelectedMarks() { return pendingCall("UpdateSelectedMarks"), false; }
bool drawings::DrawingCommands_i::UpdateMarksInDrawings(const std::vector<int>&) { return pendingCall("UpdateMarksInDrawings"), false; }
bool drawings::DrawingCommands_i::UpdateDrawingWelds() { return pendingCall("UpdateDrawingWelds"), false; }
bool drawings::DrawingCommands_i::MergeMarks(const drSelection_t&) { return pendingCall("MergeMarks"), false; }
bool drawings::DrawingCommands_i::SplitMarks(const drSelection_t&) { return pendingCall("SplitMarks"), false; }
int drawings::DrawingCommands_i::CreateWeldMark(int, const std::vector<Vector_c>&) { return pendingCall("CreateWeldMark"), 0; }
bool drawings::DrawingCommands_i::RefreshWeldMark(int) { return pendingCall("RefreshWeldMark"), false; }
bool drawings::DrawingCommands_i::IsWeldInView(int, int, const void*) { return pendingCall("IsWeldInView"), false; }
bool drawings::DrawingCommands_i::RefreshWeldMarks(int) { return pendingCall("RefreshWeldMarks"), false; }
bool drawings::DrawingCommands_i::GetLevelValues(const Vector_c&, int, int, double&, double&) { return pendingCall("GetLevelValues"), false; }
bool drawings::DrawingCommands_i::RemoveChangeSymbol(int) { return pendingCall("RemoveChangeSymbol"), false; }
int drawings::DrawingCommands_i::RemoveAllChangeSymbols(int) { return pendingCall("RemoveAllChangeSymbols"), 0; }
bool drawings::DrawingCommands_i::RemoveDimensionPointCloud(int, const Vector_c&) { return pendingCall("RemoveDimensionPointCloud"), false; }
int drawings::DrawingCommands_i::RemoveAllDimensionPointClouds() { return pendingCall("RemoveAllDimensionPointClouds"), 0; }
int drawings::DrawingCommands_i::CreateViewFromModel(int, int, const Vector_c&, const Vector_c&) { return pendingCall("CreateViewFromModel"), 0; }
bool drawings::DrawingCommands_i::InsertSectionView(grclaView_c&, grclaSectionMark_c&) { return pendingCall("InsertSectionView"), false; }
bool drawings::DrawingCommands_i::CreateDetailView(const Vector_c&, grclaView_c&, grclaDetailMark_c&) { return pendingCall("CreateDetailView"), false; }
bool drawings::DrawingCommands_i::InsertDetailMark(grclaDetailMark_c&, int) { return pendingCall("InsertDetailMark"), false; }
bool drawings::DrawingCommands_i::CreateViewFromArea(const Vector_c&, grclaView_c&, grclaDetailMark_c&) { return pendingCall("CreateViewFromArea"), false; }
bool drawings::DrawingCommands_i::CreateSectionArrows(int, const Vector_c&, const Vector_c&) { return pendingCall("CreateSectionArrows"), false; }
bool drawings::DrawingCommands_i::AddNamedView(const char*, int, const void*, const void*, int, int, const Vector_c*, int&) { return pendingCall("AddNamedView"), false; }
bool drawings::DrawingCommands_i::AlignViews(int, const Vector_c&, int, const Vector_c&, int) { return pendingCall("AlignViews"), false; }
bool drawings::DrawingCommands_i::PlaceViews() { return pendingCall("PlaceViews"), false; }
bool drawings::DrawingCommands_i::PlaceView(int) { return pendingCall("PlaceView"), false; }
bool drawings::DrawingCommands_i::RotateViews(const std::vector<int>&, double) { return pendingCall("RotateViews"), false; }
bool drawings::DrawingCommands_i::MoveViewToDrawing(drView_s&, int, bool&) { return pendingCall("MoveViewToDrawing"), false; }
bool drawings::DrawingCommands_i::IncludeViews(const char*) { return pendingCall("IncludeViews"), false; }
void drawings::DrawingCommands_i::RefreshLinks(int) { pendingCall("RefreshLinks"); }
bool drawings::DrawingCommands_i::MoveObjects(const drSelection_t&, const Vector_c&, int, const Vector_c&, int) { return pendingCall("MoveObjects"), false; }
bool drawings::DrawingCommands_i::CopyObjects(const drSelection_t&, const Vector_c&, int, const Vector_c&, int) { return pendingCall("CopyObjects"), false; }
bool drawings::DrawingCommands_i::MoveDragged(const Vector_c&, const Vector_c&, int, const drSelection_t&) { return pendingCall("MoveDragged"), false; }
bool drawings::DrawingCommands_i::ResizeDragged(const Vector_c&, const Vector_c&, int, const drSelection_t&) { return pendingCall("ResizeDragged"), false; }
bool drawings::DrawingCommands_i::RotateDragged(const Vector_c&, const Vector_c&, int, const drSelection_t&) { return pendingCall("RotateDragged"), false; }
bool drawings::DrawingCommands_i::MirrorSelected(int, const Vector_c&, double) { return pendingCall("MirrorSelected"), false; }
bool drawings::DrawingCommands_i::RotateSelected(int, const Vector_c&, double, int) { return pendingCall("RotateSelected"), false; }
bool drawings::DrawingCommands_i::HasCopyable() { return pendingCall("HasCopyable"), false; }
bool drawings::DrawingCommands_i::HasMovable() { return pendingCall("HasMovable"), false; }
bool drawings::DrawingCommands_i::HasDividable() { return pendingCall("HasDividable"), false; }
bool drawings::DrawingCommands_i::HasSplittable() { return pendingCall("HasSplittable"), false; }
bool drawings::DrawingCommands_i::DivideSelected(int) { return pendingCall("DivideSelected"), false; }
bool drawings::DrawingCommands_i::SplitObject(int, const Vector_c&) { return pendingCall("SplitObject"), false; }
bool drawings::DrawingCommands_i::TrimObject(int, const Vector_c&, const std::vector<int>&) { return pendingCall("TrimObject"), false; }
auto drawings::DrawingCommands_i::CreatePatch(int, const Vector_c&, const Vector_c&) -> std::unique_ptr<drObject_c> { return pendingCall("CreatePatch"), std::unique_ptr<drObject_c>{}; }
bool drawings::DrawingCommands_i::DeleteObjects(const drSelection_t&) { return pendingCall("DeleteObjects"), false; }
bool drawings::DrawingCommands_i::FreePlace(bool, const drSelection_t&) { return pendingCall("FreePlace"), false; }
bool drawings::DrawingCommands_i::HideInView(const drSelection_t&) { return pendingCall("HideInView"), false; }
bool drawings::DrawingCommands_i::ShowInView(const drSelection_t&) { return pendingCall("ShowInView"), false; }
bool drawings::DrawingCommands_i::HideInDrawing(const drSelection_t&) { return pendingCall("HideInDrawing"), false; }
bool drawings::DrawingCommands_i::ShowInDrawing(const drSelection_t&) { return pendingCall("ShowInDrawing"), false; }
void drawings::DrawingCommands_i::SetAssociativity(bool, bool, bool) { pendingCall("SetAssociativity"); }
void drawings::DrawingCommands_i::RefreshAssociativity() { pendingCall("RefreshAssociativity"); }
bool drawings::DrawingCommands_i::SetAssociativityRules(int, const drAssociativityRule_s&) { return pendingCall("SetAssociativityRules"), false; }
bool drawings::DrawingCommands_i::DeleteAssociativityRules(int) { return pendingCall("DeleteAssociativityRules"), false; }
auto drawings::DrawingCommands_i::GetAssociativityRules(int) -> std::vector<drAssociativityRule_s> { return pendingCall("GetAssociativityRules"), std::vector<drAssociativityRule_s>{}; }
auto drawings::DrawingCommands_i::NearestPointOnMarked(int, const Vector_c&) -> Vector_c { return pendingCall("NearestPointOnMarked"), Vector_c{}; }
auto drawings::DrawingCommands_i::NearestPointOnAssociated(int, const Vector_c&) -> Vector_c { return pendingCall("NearestPointOnAssociated"), Vector_c{}; }
bool drawings::DrawingCommands_i::NearestPointOnRebar(int, int, Vector_c&) { return pendingCall("NearestPointOnRebar"), false; }
auto drawings::DrawingCommands_i::GetWeldLine(int) -> std::vector<Vector_c> { return pendingCall("GetWeldLine"), std::vector<Vector_c>{}; }
auto drawings::DrawingCommands_i::GetPlacingPoint(int, int, const Vector_c&) -> Vector_c { return pendingCall("GetPlacingPoint"), Vector_c{}; }
bool drawings::DrawingCommands_i::RepairLinks(int) { return pendingCall("RepairLinks"), false; }
auto drawings::DrawingCommands_i::GetLinkedObjects(int) -> std::vector<int> { return pendingCall("GetLinkedObjects"), std::vector<int>{}; }
bool drawings::DrawingCommands_i::RemoveLink(int) { return pendingCall("RemoveLink"), false; }
std::string drawings::DrawingCommands_i::GetCutGroupText(int) { return pendingCall("GetCutGroupText"), std::string(); }
bool DrawingCloneBook_c::Begin(const std::vector<int>&) { return pendingCall("Begin"), false; }
bool DrawingCloneBook_c::TakesPart(int, const std::string&, int&) { return pendingCall("TakesPart"), false; }
bool DrawingCloneBook_c::IsChanged(int) { return pendingCall("IsChanged"), false; }
bool DrawingCloneBook_c::Accept(int, int) { return pendingCall("Accept"), false; }
bool DrawingCloneBook_c::Report(int, int, std::string&) { return pendingCall("Report"), false; }
bool DrawingCloneBook_c::Test(int) { return pendingCall("Test"), false; }
bool drawings::DrawingCreation_i::CanCreate(int) { return pendingCall("CanCreate"), false; }
bool drawings::DrawingCreation_i::CanHaveDrawing(int, int) { return pendingCall("CanHaveDrawing"), false; }
void drawings::DrawingCreation_i::BeginCreationScope() { pendingCall("BeginCreationScope"); }
void drawings::DrawingCreation_i::EndCreationScope() { pendingCall("EndCreationScope"); }
bool drawings::DrawingCreation_i::GetDrawingName(int, int, int, std::string&) { return pendingCall("GetDrawingName"), false; }
void drawings::DrawingCreation_i::ResetCreationState() { pendingCall("ResetCreationState"); }
void drawings::DrawingCreation_i::BeginCreation() { pendingCall("BeginCreation"); }
void drawings::DrawingCreation_i::EndCreation() { pendingCall("EndCreation"); }
void drawings::DrawingCreation_i::CleanUpAfterDrawing() { pendingCall("CleanUpAfterDrawing"); }
void drawings::DrawingCreation_i::SetBatchMode(int, int) { pendingCall("SetBatchMode"); }
void drawings::DrawingCreation_i::OpenTables(int) { pendingCall("OpenTables"); }
void drawings::DrawingCreation_i::CloseTables() { pendingCall("CloseTables"); }
int drawings::DrawingCreation_i::PrepareObject(int, int, const void*) { return pendingCall("PrepareObject"), 0; }
bool drawings::DrawingCreation_i::CreateDrawing(const std::string&, int, int, const std::string&, const std::string (&)[4]) { return pendingCall("CreateDrawing"), false; }
bool drawings::DrawingCreation_i::NeedsPostCreation(int, const void*, int) { return pendingCall("NeedsPostCreation"), false; }
bool drawings::DrawingCreation_i::PostCreation(bool) { return pendingCall("PostCreation"), false; }
void drawings::DrawingCreation_i::FinishContent() { pendingCall("FinishContent"); }
void drawings::DrawingCreation_i::PlaceContent() { pendingCall("PlaceContent"); }
int drawings::DrawingCreation_i::StoreDrawing(const std::string&, int, int, int, const std::string (&)[4], int) { return pendingCall("StoreDrawing"), 0; }
std::string drawings::DrawingCreation_i::CreateGADrawing(const std::string (&)[4]) { return pendingCall("CreateGADrawing"), std::string(); }
void drawings::DrawingCreation_i::PrepareGAView(grclaView_c&) { pendingCall("PrepareGAView"); }
bool drawings::DrawingCreation_i::AddModelViews(const std::vector<int>&, grclaView_c&) { return pendingCall("AddModelViews"), false; }
std::string drawings::DrawingCreation_i::GetViewName(int) { return pendingCall("GetViewName"), std::string(); }
int drawings::DrawingCreation_i::CompareNames(const char*, const char*) { return pendingCall("CompareNames"), 0; }
auto drawings::DrawingCreation_i::CreateMultiDrawing(const void*) -> std::unique_ptr<drMultiDrawing_c> { return pendingCall("CreateMultiDrawing"), std::unique_ptr<drMultiDrawing_c>{}; }
int drawings::DrawingCreation_i::ExchangeCreationMode(int) { return pendingCall("ExchangeCreationMode"), 0; }
int drawings::DrawingCreation_i::GetCreationMode() { return pendingCall("GetCreationMode"), 0; }
bool drawings::DrawingCreation_i::ExchangeDefaultClassifiers(bool) { return pendingCall("ExchangeDefaultClassifiers"), false; }
void drawings::DrawingCreation_i::AfterWizard() { pendingCall("AfterWizard"); }
bool drawings::DrawingCreation_i::IsNumberingUpToDate(const std::vector<int>&) { return pendingCall("IsNumberingUpToDate"), false; }
bool drawings::DrawingCreation_i::IsNumberingUpToDate(int) { return pendingCall("IsNumberingUpToDate"), false; }
void drawings::DrawingCreation_i::BeginUpdateRun() { pendingCall("BeginUpdateRun"); }
void drawings::DrawingCreation_i::EndUpdateRun() { pendingCall("EndUpdateRun"); }
void drawings::DrawingCreation_i::BeginDrawingUpdate(int) { pendingCall("BeginDrawingUpdate"); }
void drawings::DrawingCreation_i::EndDrawingUpdate(int) { pendingCall("EndDrawingUpdate"); }
int drawings::DrawingCreation_i::ExchangeUpdateRequest(int) { return pendingCall("ExchangeUpdateRequest"), 0; }
bool drawings::DrawingCreation_i::NeedsRecreation(unsigned, int) { return pendingCall("NeedsRecreation"), false; }
bool drawings::DrawingCreation_i::UpdateDrawing(int, int, int&) { return pendingCall("UpdateDrawing"), false; }
bool drawings::DrawingCreation_i::RefreshDrawing(int, bool) { return pendingCall("RefreshDrawing"), false; }
bool drawings::DrawingCreation_i::RebuildDrawing(int) { return pendingCall("RebuildDrawing"), false; }
bool drawings::DrawingCreation_i::FinishUpdate(int, int) { return pendingCall("FinishUpdate"), false; }
bool drawings::DrawingCreation_i::GetCreationData(int, drCreationData_s&) { return pendingCall("GetCreationData"), false; }
auto drawings::DrawingCreation_i::GetRelatedDrawings(int) -> std::vector<int> { return pendingCall("GetRelatedDrawings"), std::vector<int>{}; }
int drawings::DrawingCreation_i::GetDrawingsSinceAutosave() { return pendingCall("GetDrawingsSinceAutosave"), 0; }
void drawings::DrawingCreation_i::ResetAutosaveCount() { pendingCall("ResetAutosaveCount"); }
auto drawings::DrawingCreation_i::GetCloner(const std::string&) -> std::unique_ptr<DrawingCloner_i> { return pendingCall("GetCloner"), std::unique_ptr<DrawingCloner_i>{}; }
int drawings::DrawingCreation_i::CloneDrawing(int, int, const DrawingCloningOptions&, DrawingCloningFeedback_i*) { return pendingCall("CloneDrawing"), 0; }
auto drawings::DrawingCreation_i::CloneBook() -> DrawingCloneBook_c& { static DrawingCloneBook_c none{}; return pendingCall("CloneBook"), none; }
int drawings::DrawingCreation_i::SetCurrentViewDrawingType(int) { return pendingCall("SetCurrentViewDrawingType"), 0; }
bool drawings::DrawingCreation_i::ApplyLayout(const std::string&) { return pendingCall("ApplyLayout"), false; }
void drawings::DrawingCreation_i::SetLayoutChanged(bool) { pendingCall("SetLayoutChanged"); }
void drawings::DrawingCreation_i::SetListHiddenObjects(bool) { pendingCall("SetListHiddenObjects"); }
bool drawings::DrawingCreation_i::GetListHiddenObjects() { return pendingCall("GetListHiddenObjects"), false; }
void drawings::DrawingCreation_i::SetScales(const std::string&, const std::string&) { pendingCall("SetScales"); }
void drawings::DrawingCreation_i::SetMinimumCutDistance(double) { pendingCall("SetMinimumCutDistance"); }
int drawings::DrawingCreation_i::ConvertDrawings(const std::vector<int>&) { return pendingCall("ConvertDrawings"), 0; }
void drawings::DrawingCreation_i::MarkNotConverted() { pendingCall("MarkNotConverted"); }
bool drawings::DrawingCreation_i::IsReadyForSaveAs() { return pendingCall("IsReadyForSaveAs"), false; }
bool drawings::DrawingCreation_i::ConversionResult() { return pendingCall("ConversionResult"), false; }
int drawings::DrawingTexts_i::StoreText(int, const std::string&) { return pendingCall("StoreText"), 0; }
std::string drawings::DrawingTexts_i::GetStoredText(int) { return pendingCall("GetStoredText"), std::string(); }
int drawings::DrawingTexts_i::CopyText(int) { return pendingCall("CopyText"), 0; }
void drawings::DrawingTexts_i::ReleaseText(int) { pendingCall("ReleaseText"); }
bool drawings::DrawingTexts_i::ParseMarkContent(const std::string&, double, std::vector<drMarkElement_s>&) { return pendingCall("ParseMarkContent"), false; }
std::string drawings::DrawingTexts_i::BuildMarkContent(const std::vector<drMarkElement_s>&, size_t) { return pendingCall("BuildMarkContent"), std::string(); }
void drawings::DrawingTexts_i::AdjustLineSpace(std::string&, double) { pendingCall("AdjustLineSpace"); }
int drawings::DrawingTexts_i::ConvertColour(int) { return pendingCall("ConvertColour"), 0; }
bool drawings::DrawingTexts_i::PrepareContentText(int, std::string&) { return pendingCall("PrepareContentText"), false; }
bool drawings::DrawingTexts_i::PrepareObjectContentText(int, std::string&) { return pendingCall("PrepareObjectContentText"), false; }
double drawings::DrawingTexts_i::GetTextWidth(const std::string&, const drFont_c&) { return pendingCall("GetTextWidth"), 0.0; }
void drawings::DrawingTexts_i::GetContentSize(drObject_c&, int&, double&) { pendingCall("GetContentSize"); }
void drawings::DrawingTexts_i::GetFrameSize(drObject_c&, int, double&, double&) { pendingCall("GetFrameSize"); }
void drawings::DrawingTexts_i::MoveFramePoint(int, double, double, double, Vector_c&) { pendingCall("MoveFramePoint"); }
auto drawings::DrawingTexts_i::GetTextFileSize(const std::string&, const drFont_c&) -> drSize_s { return pendingCall("GetTextFileSize"), drSize_s{}; }
auto drawings::DrawingTexts_i::GetEmbeddedObjectSize(const std::string&, double, double) -> drSize_s { return pendingCall("GetEmbeddedObjectSize"), drSize_s{}; }
bool drawings::DrawingTexts_i::CheckFont(std::string&) { return pendingCall("CheckFont"), false; }
std::string drawings::DrawingTexts_i::FormatDimension(const drDimension_s&, double) { return pendingCall("FormatDimension"), std::string(); }
std::string drawings::DrawingTexts_i::FormatScale(double) { return pendingCall("FormatScale"), std::string(); }
bool drawings::DrawingTexts_i::PresentNumber(std::string&, bool) { return pendingCall("PresentNumber"), false; }
bool drawings::DrawingTexts_i::HasLeftTags(int, int) { return pendingCall("HasLeftTags"), false; }
bool drawings::DrawingTexts_i::HasRightTags(int, int) { return pendingCall("HasRightTags"), false; }
int drawings::DrawingTexts_i::GetNeighbourDimension(int, int) { return pendingCall("GetNeighbourDimension"), 0; }
bool drawings::DrawingTexts_i::IsWholeSetSelected(int) { return pendingCall("IsWholeSetSelected"), false; }
bool drawings::DrawingTexts_i::HasAutomaticSideMarks() { return pendingCall("HasAutomaticSideMarks"), false; }
bool drawings::DrawingTexts_i::IsMarkKey(const char*) { return pendingCall("IsMarkKey"), false; }
int drawings::DrawingTexts_i::GetAngleFlag(int) { return pendingCall("GetAngleFlag"), 0; }
void drawings::DrawingTexts_i::SetMarkDimensionFormat(const void*) { pendingCall("SetMarkDimensionFormat"); }
void drawings::DrawingTexts_i::SetRebarDimensionMark(const std::string&, int, double, const std::string&) { pendingCall("SetRebarDimensionMark"); }
void drawings::DrawingTexts_i::ClearFollowFlags(drDimension_s&, unsigned) { pendingCall("ClearFollowFlags"); }
std::string drawings::DrawingTexts_i::GetPositionText(int, int, int) { return pendingCall("GetPositionText"), std::string(); }
bool drawings::DrawingTexts_i::GetPositionTexts(int, std::string&, std::string&) { return pendingCall("GetPositionTexts"), false; }
std::string drawings::DrawingTexts_i::GetPartInfoText(int, int) { return pendingCall("GetPartInfoText"), std::string(); }
double drawings::DrawingTexts_i::GetNetLength(int) { return pendingCall("GetNetLength"), 0.0; }
double drawings::DrawingTexts_i::GetGrossLength(int) { return pendingCall("GetGrossLength"), 0.0; }
double drawings::DrawingTexts_i::GetWidth(int) { return pendingCall("GetWidth"), 0.0; }
double drawings::DrawingTexts_i::GetHeight(int) { return pendingCall("GetHeight"), 0.0; }
double drawings::DrawingTexts_i::GetPartDimension(int, int) { return pendingCall("GetPartDimension"), 0.0; }
double drawings::DrawingTexts_i::GetVolume(int, int) { return pendingCall("GetVolume"), 0.0; }
double drawings::DrawingTexts_i::GetArea(int, int) { return pendingCall("GetArea"), 0.0; }
double drawings::DrawingTexts_i::GetSurfaceArea(int, int) { return pendingCall("GetSurfaceArea"), 0.0; }
double drawings::DrawingTexts_i::GetWeight(int, int, int) { return pendingCall("GetWeight"), 0.0; }
double drawings::DrawingTexts_i::GetNetWeight(int, int, int) { return pendingCall("GetNetWeight"), 0.0; }
double drawings::DrawingTexts_i::GetGrossWeight(int, int, int) { return pendingCall("GetGrossWeight"), 0.0; }
bool drawings::DrawingTexts_i::IsPlateTurned(int) { return pendingCall("IsPlateTurned"), false; }
double drawings::DrawingTexts_i::GetFlatTolerance() { return pendingCall("GetFlatTolerance"), 0.0; }
bool drawings::DrawingTexts_i::FindFlat(const std::string&, double, double) { return pendingCall("FindFlat"), false; }
bool drawings::DrawingTexts_i::FindFlatBar(const std::string&, double&, double&, std::string&) { return pendingCall("FindFlatBar"), false; }
std::string drawings::DrawingTexts_i::GetFlatName() { return pendingCall("GetFlatName"), std::string(); }
bool drawings::DrawingTexts_i::IsFlatBar(const std::string&, double&, double&) { return pendingCall("IsFlatBar"), false; }
bool drawings::DrawingTexts_i::GetReportProperty(const std::string&, int, int&) { return pendingCall("GetReportProperty"), false; }
bool drawings::DrawingTexts_i::GetReportProperty(const std::string&, int, double&) { return pendingCall("GetReportProperty"), false; }
bool drawings::DrawingTexts_i::GetReportProperty(const std::string&, int, std::string&) { return pendingCall("GetReportProperty"), false; }
bool drawings::DrawingTexts_i::IsNumericTemplateAttribute(const std::string&) { return pendingCall("IsNumericTemplateAttribute"), false; }
bool drawings::DrawingTexts_i::IsTextTemplateAttribute(const std::string&) { return pendingCall("IsTextTemplateAttribute"), false; }
bool drawings::DrawingTexts_i::GetUserProperty(int, const std::string&, PropertyValue_t&) { return pendingCall("GetUserProperty"), false; }
bool drawings::DrawingTexts_i::SetUserProperty(int, const std::string&, const PropertyValue_t&) { return pendingCall("SetUserProperty"), false; }
bool drawings::DrawingTexts_i::GetModelUserProperty(int, const std::string&, PropertyValue_t&) { return pendingCall("GetModelUserProperty"), false; }
bool drawings::DrawingTexts_i::SetModelUserProperty(int, const std::string&, const PropertyValue_t&) { return pendingCall("SetModelUserProperty"), false; }
std::string drawings::DrawingTexts_i::GetWeldText(int, int) { return pendingCall("GetWeldText"), std::string(); }
bool drawings::DrawingTexts_i::ComposeLabel(lblDrawer_c&, int, const std::string&, const Vector_c&, const Vector_c&, int, int, int, int, int) { return pendingCall("ComposeLabel"), false; }
auto drawings::DrawingTexts_i::GetOrientationMark(int) -> std::vector<Vector_c> { return pendingCall("GetOrientationMark"), std::vector<Vector_c>{}; }
auto drawings::DrawingTexts_i::GetMeasures(int, int) -> std::vector<drMeasure_s> { return pendingCall("GetMeasures"), std::vector<drMeasure_s>{}; }
auto drawings::DrawingResources_i::GetCurrentLayout() -> drLayout_c* { return pendingCall("GetCurrentLayout"), nullptr; }
int drawings::DrawingResources_i::SetCurrentLayout(drLayout_c*) { return pendingCall("SetCurrentLayout"), 0; }
int drawings::DrawingResources_i::CloseCurrentLayout() { return pendingCall("CloseCurrentLayout"), 0; }
auto drawings::DrawingResources_i::CreateLayout(const char*) -> drLayout_c* { return pendingCall("CreateLayout"), nullptr; }
auto drawings::DrawingResources_i::OpenLayout(const char*) -> drLayout_c* { return pendingCall("OpenLayout"), nullptr; }
int drawings::DrawingResources_i::DeleteLayout(const char*) { return pendingCall("DeleteLayout"), 0; }
int drawings::DrawingResources_i::SaveLayout(drLayout_c*) { return pendingCall("SaveLayout"), 0; }
bool drawings::DrawingResources_i::IsLayoutModified(drLayout_c*) { return pendingCall("IsLayoutModified"), false; }
std::string drawings::DrawingResources_i::GetLayoutName(drLayout_c*) { return pendingCall("GetLayoutName"), std::string(); }
auto drawings::DrawingResources_i::CopyLayout(drLayout_c*, const char*) -> drLayout_c* { return pendingCall("CopyLayout"), nullptr; }
auto drawings::DrawingResources_i::ListLayouts() -> std::vector<std::string> { return pendingCall("ListLayouts"), std::vector<std::string>{}; }
auto drawings::DrawingResources_i::ListSheets(drLayout_c*) -> std::vector<gr_layout_sheet_t> { return pendingCall("ListSheets"), std::vector<gr_layout_sheet_t>{}; }
auto drawings::DrawingResources_i::ListTables(drLayout_c*, int) -> std::vector<gr_layout_table_t> { return pendingCall("ListTables"), std::vector<gr_layout_table_t>{}; }
auto drawings::DrawingResources_i::ListFixedSizes(drLayout_c*) -> std::vector<gr_layout_size_t> { return pendingCall("ListFixedSizes"), std::vector<gr_layout_size_t>{}; }
int drawings::DrawingResources_i::GetCalculatedSize(drLayout_c*, gr_layout_size_t&) { return pendingCall("GetCalculatedSize"), 0; }
int drawings::DrawingResources_i::InsertFixedSize(drLayout_c*, gr_layout_size_t&) { return pendingCall("InsertFixedSize"), 0; }
int drawings::DrawingResources_i::InsertCalculatedSize(drLayout_c*, gr_layout_size_t&) { return pendingCall("InsertCalculatedSize"), 0; }
int drawings::DrawingResources_i::InsertSheet(drLayout_c*, gr_layout_sheet_t&) { return pendingCall("InsertSheet"), 0; }
int drawings::DrawingResources_i::InsertTable(drLayout_c*, gr_layout_table_t&) { return pendingCall("InsertTable"), 0; }
int drawings::DrawingResources_i::DeleteSize(drLayout_c*, int) { return pendingCall("DeleteSize"), 0; }
int drawings::DrawingResources_i::DeleteSheet(drLayout_c*, int) { return pendingCall("DeleteSheet"), 0; }
int drawings::DrawingResources_i::DeleteTable(drLayout_c*, int) { return pendingCall("DeleteTable"), 0; }
int drawings::DrawingResources_i::ModifySize(drLayout_c*, const gr_layout_size_t&) { return pendingCall("ModifySize"), 0; }
int drawings::DrawingResources_i::ModifySheet(drLayout_c*, const gr_layout_sheet_t&) { return pendingCall("ModifySheet"), 0; }
int drawings::DrawingResources_i::ModifyTable(drLayout_c*, const gr_layout_table_t&) { return pendingCall("ModifyTable"), 0; }
int drawings::DrawingResources_i::RegisterLayoutCallback(drLayout_c*, drLayoutCallback_t) { return pendingCall("RegisterLayoutCallback"), 0; }
int drawings::DrawingResources_i::DecodeLayoutChange(drLayout_c*, int, int, void*) { return pendingCall("DecodeLayoutChange"), 0; }
std::string drawings::DrawingResources_i::FindAttributeFile(const std::string&, const char*, const char*) { return pendingCall("FindAttributeFile"), std::string(); }
std::string drawings::DrawingResources_i::FindAttributeFile(const std::string&, const char*, const char*, const std::string&) { return pendingCall("FindAttributeFile"), std::string(); }
std::string drawings::DrawingResources_i::GetLastAttributeFileName() { return pendingCall("GetLastAttributeFileName"), std::string(); }
bool drawings::DrawingResources_i::LoadPropertySet(int, const char*, const std::string&, size_t) { return pendingCall("LoadPropertySet"), false; }
bool drawings::DrawingResources_i::StorePropertySet(int, const char*, const std::string&, size_t) { return pendingCall("StorePropertySet"), false; }
auto drawings::DrawingResources_i::GetMarkTemplates() -> std::vector<drNamedFile_s> { return pendingCall("GetMarkTemplates"), std::vector<drNamedFile_s>{}; }
auto drawings::DrawingResources_i::GetPromptTemplates() -> std::vector<drNamedFile_s> { return pendingCall("GetPromptTemplates"), std::vector<drNamedFile_s>{}; }
bool drawings::DrawingResources_i::GetSymbolFiles(std::vector<std::string>&) { return pendingCall("GetSymbolFiles"), false; }
std::string drawings::DrawingResources_i::ResolveLink(const std::string&) { return pendingCall("ResolveLink"), std::string(); }
auto drawings::DrawingResources_i::GetHatchNames() -> std::vector<std::string> { return pendingCall("GetHatchNames"), std::vector<std::string>{}; }
int drawings::DrawingResources_i::GetHatchCode(const std::string&) { return pendingCall("GetHatchCode"), 0; }
std::string drawings::DrawingResources_i::GetHatchName(int) { return pendingCall("GetHatchName"), std::string(); }
int drawings::DrawingResources_i::AddHatchName(const std::string&) { return pendingCall("AddHatchName"), 0; }
void drawings::DrawingResources_i::DrawBuiltInHatch(int, const Vector_c (&)[4], int) { pendingCall("DrawBuiltInHatch"); }
void drawings::DrawingResources_i::DrawHatchSample(int, const Vector_c (&)[4], int, double, double, double, double) { pendingCall("DrawHatchSample"); }
auto drawings::DrawingResources_i::ParseViewRows(const std::string&) -> std::vector<grclaDrawingViewCreationRow_ci> { return pendingCall("ParseViewRows"), std::vector<grclaDrawingViewCreationRow_ci>{}; }
std::string drawings::DrawingResources_i::FormatViewRows(const std::vector<grclaDrawingViewCreationRow_ci>&) { return pendingCall("FormatViewRows"), std::string(); }
std::string drawings::DrawingResources_i::FormatClassicViews(const drClassicViews_s&) { return pendingCall("FormatClassicViews"), std::string(); }
void drawings::DrawingResources_i::SplitClassicViews(const std::string&, drClassicViews_s&) { pendingCall("SplitClassicViews"); }
auto drawings::DrawingResources_i::CompareViewRows(const std::string&, const std::string&) -> drViewRowChange_s { return pendingCall("CompareViewRows"), drViewRowChange_s{}; }
auto drawings::DrawingResources_i::ParseDimensioningRules(const std::string&) -> std::vector<grclaViewSetDimensioningRow_c> { return pendingCall("ParseDimensioningRules"), std::vector<grclaViewSetDimensioningRow_c>{}; }
std::string drawings::DrawingResources_i::FormatDimensioningRules(const std::vector<grclaViewSetDimensioningRow_c>&) { return pendingCall("FormatDimensioningRules"), std::string(); }
auto drawings::DrawingResources_i::DimensioningRules() -> drRuleRegistry_c& { static drRuleRegistry_c none{}; return pendingCall("DimensioningRules"), none; }
auto drawings::DrawingResources_i::ParseObjectGroupRules(const std::string&) -> std::vector<drObjectGroupRule_s> { return pendingCall("ParseObjectGroupRules"), std::vector<drObjectGroupRule_s>{}; }
std::string drawings::DrawingResources_i::FormatObjectGroupRules(const std::vector<drObjectGroupRule_s>&) { return pendingCall("FormatObjectGroupRules"), std::string(); }
void drawings::DrawingResources_i::ClearClassifier(int) { pendingCall("ClearClassifier"); }
bool drawings::DrawingResources_i::AddClassifierRow(int, int, const std::string&, const std::string&) { return pendingCall("AddClassifierRow"), false; }
bool drawings::DrawingResources_i::GetClassifierRows(int, std::vector<int>&, std::vector<std::string>&, std::vector<std::string>&) { return pendingCall("GetClassifierRows"), false; }
int drawings::DrawingResources_i::GetClassifierId() { return pendingCall("GetClassifierId"), 0; }
std::string drawings::DrawingResources_i::GetClassifierText(int) { return pendingCall("GetClassifierText"), std::string(); }
void drawings::DrawingResources_i::ResetClassifier() { pendingCall("ResetClassifier"); }
int drawings::DrawingResources_i::StoreFilter(int, const std::string&) { return pendingCall("StoreFilter"), 0; }
std::string drawings::DrawingResources_i::GetFilterText(int) { return pendingCall("GetFilterText"), std::string(); }
bool drawings::DrawingResources_i::ConvertFilter(const void*, drViewFilter_s&) { return pendingCall("ConvertFilter"), false; }
bool drawings::DrawingResources_i::GetCachedFilter(const std::string&, int, std::string&) { return pendingCall("GetCachedFilter"), false; }
void drawings::DrawingResources_i::CacheFilter(const std::string&, int, const std::string&) { pendingCall("CacheFilter"); }
auto drawings::DrawingResources_i::CreateLayerStore() -> std::unique_ptr<lmgLayerStore_c> { return pendingCall("CreateLayerStore"), std::unique_ptr<lmgLayerStore_c>{}; }
auto drawings::DrawingResources_i::GetSheet() -> std::unique_ptr<drSheet_c> { return pendingCall("GetSheet"), std::unique_ptr<drSheet_c>{}; }
auto drawings::DrawingResources_i::GetPlacedTemplates() -> std::vector<std::string> { return pendingCall("GetPlacedTemplates"), std::vector<std::string>{}; }
bool drawings::DrawingResources_i::GetTemplateName(int, std::string&) { return pendingCall("GetTemplateName"), false; }
bool drawings::DrawingResources_i::SetDrawingFrames(const drFrames_s&) { return pendingCall("SetDrawingFrames"), false; }
int drawings::DrawingGraphics_i::SetPenColour(int) { return pendingCall("SetPenColour"), 0; }
int drawings::DrawingGraphics_i::SetPenLineType(int) { return pendingCall("SetPenLineType"), 0; }
int drawings::DrawingGraphics_i::SetPenFill(int, int) { return pendingCall("SetPenFill"), 0; }
void drawings::DrawingGraphics_i::SetPen(int, int, int) { pendingCall("SetPen"); }
void drawings::DrawingGraphics_i::ResetPen() { pendingCall("ResetPen"); }
void drawings::DrawingGraphics_i::BeginTemporaryGraphics(int) { pendingCall("BeginTemporaryGraphics"); }
bool drawings::DrawingGraphics_i::OpenSegment(int, int, int) { return pendingCall("OpenSegment"), false; }
void drawings::DrawingGraphics_i::CloseSegment() { pendingCall("CloseSegment"); }
bool drawings::DrawingGraphics_i::DeleteSegment(int, int) { return pendingCall("DeleteSegment"), false; }
auto drawings::DrawingGraphics_i::CreatePresentation(drObject_c&) -> std::unique_ptr<grprPrimitiveGroup_c> { return pendingCall("CreatePresentation"), std::unique_ptr<grprPrimitiveGroup_c>{}; }
int drawings::DrawingGraphics_i::SaveSegmentGroup() { return pendingCall("SaveSegmentGroup"), 0; }
bool drawings::DrawingGraphics_i::SetSegmentGroup(int) { return pendingCall("SetSegmentGroup"), false; }
void drawings::DrawingGraphics_i::RestoreSegmentGroup(int) { pendingCall("RestoreSegmentGroup"); }
auto drawings::DrawingGraphics_i::SnapOutlines(const Hits_t&, bool, bool, int, int) -> std::vector<drSnapLine_s> { return pendingCall("SnapOutlines"), std::vector<drSnapLine_s>{}; }
auto drawings::DrawingGraphics_i::SnapSymbols(const Hits_t&, bool, bool) -> std::vector<drSnapLine_s> { return pendingCall("SnapSymbols"), std::vector<drSnapLine_s>{}; }
auto drawings::DrawingGraphics_i::SnapReferenceLines(const Hits_t&, bool, bool, bool, int) -> std::vector<drSnapLine_s> { return pendingCall("SnapReferenceLines"), std::vector<drSnapLine_s>{}; }
auto drawings::DrawingGraphics_i::SnapGridLines(const Hits_t&, int) -> std::vector<drSnapLine_s> { return pendingCall("SnapGridLines"), std::vector<drSnapLine_s>{}; }
auto drawings::DrawingGraphics_i::SnapGraphics(const Hits_t&, int) -> std::vector<drSnapLine_s> { return pendingCall("SnapGraphics"), std::vector<drSnapLine_s>{}; }
auto drawings::DrawingGraphics_i::SnapAxes(const Hits_t&, bool, bool, int) -> std::vector<drSnapLine_s> { return pendingCall("SnapAxes"), std::vector<drSnapLine_s>{}; }
auto drawings::DrawingGraphics_i::SnapPoints(const Hits_t&, int) -> std::vector<drSnapPoint_s> { return pendingCall("SnapPoints"), std::vector<drSnapPoint_s>{}; }
auto drawings::DrawingGraphics_i::SnapPartPoints(const Hits_t&, bool, bool) -> std::vector<drSnapPoint_s> { return pendingCall("SnapPartPoints"), std::vector<drSnapPoint_s>{}; }
auto drawings::DrawingGraphics_i::Visualisation() -> drVisualisation_c& { static drVisualisation_c none{}; return pendingCall("Visualisation"), none; }
int drawings::DrawingGraphics_i::GetColourMode() { return pendingCall("GetColourMode"), 0; }
void drawings::DrawingGraphics_i::SetColourMode(int) { pendingCall("SetColourMode"); }
bool drawings::DrawingGraphics_i::IsBlackAndWhite() { return pendingCall("IsBlackAndWhite"), false; }
bool drawings::DrawingGraphics_i::IsGreyScale() { return pendingCall("IsGreyScale"), false; }
void drawings::DrawingGraphics_i::PrintBlackAndWhite() { pendingCall("PrintBlackAndWhite"); }
void drawings::DrawingGraphics_i::PrintGreyScale() { pendingCall("PrintGreyScale"); }
void drawings::DrawingGraphics_i::BeginPictureColours() { pendingCall("BeginPictureColours"); }
void drawings::DrawingGraphics_i::EndPictureColours() { pendingCall("EndPictureColours"); }
int drawings::DrawingGraphics_i::ExchangePresentationState(int) { return pendingCall("ExchangePresentationState"), 0; }
void drawings::DrawingGraphics_i::PrepareLineClip() { pendingCall("PrepareLineClip"); }
void drawings::DrawingGraphics_i::SetLineClip(int) { pendingCall("SetLineClip"); }
int drawings::DrawingGraphics_i::ClipLine(double*, double*, double*, double*, dxksegment_s*) { return pendingCall("ClipLine"), 0; }
void drawings::DrawingGraphics_i::BeginRun() { pendingCall("BeginRun"); }
void drawings::DrawingGraphics_i::EndRun() { pendingCall("EndRun"); }
void drawings::DrawingGraphics_i::AfterSheets(int) { pendingCall("AfterSheets"); }
void drawings::DrawingGraphics_i::ShowViewFrames(bool) { pendingCall("ShowViewFrames"); }
auto drawings::DrawingGraphics_i::SymbolRecorder() -> drSymbolRecorder_c& { static drSymbolRecorder_c none{}; return pendingCall("SymbolRecorder"), none; }
void drawings::DrawingGraphics_i::ShiftTextColour(dxksegment_s*, int) { pendingCall("ShiftTextColour"); }
bool drawings::DrawingGraphics_i::GetGridLabelGeometry(grclaGridLine_c&, const Vector_c (&)[2], const Vector_c (&)[2], const bool (&)[2], drGridLabel_s (&)[2]) { return pendingCall("GetGridLabelGeometry"), false; }
auto drawings::DrawingGraphics_i::GetViewports() -> std::vector<drViewport_s> { return pendingCall("GetViewports"), std::vector<drViewport_s>{}; }
bool drawings::DrawingGraphics_i::GetSheetLocation(double&, double&) { return pendingCall("GetSheetLocation"), false; }
void drawings::DrawingGraphics_i::ReportMissing(const std::string&, int) { pendingCall("ReportMissing"); }
void drawings::DrawingGraphics_i::SetProtectDrawing(int) { pendingCall("SetProtectDrawing"); }
int drawings::DrawingGraphics_i::GetProtectDrawing() { return pendingCall("GetProtectDrawing"), 0; }
void drawings::DrawingGraphics_i::SetFreePlacing(bool) { pendingCall("SetFreePlacing"); }
void drawings::DrawingGraphics_i::SetUsePartCuts(bool) { pendingCall("SetUsePartCuts"); }
void drawings::DrawingGraphics_i::StartDebugLog(const std::string&) { pendingCall("StartDebugLog"); }
void drawings::DrawingGraphics_i::SetMessageLog(bool, const std::string&) { pendingCall("SetMessageLog"); }
void drawings::DrawingGraphics_i::SaveMessageLog() { pendingCall("SaveMessageLog"); }
void drawings::DrawingGraphics_i::CreatePreview(const char*) { pendingCall("CreatePreview"); }
void drawings::DrawingGraphics_i::PrintIntelligence() { pendingCall("PrintIntelligence"); }
void drawings::DrawingGraphics_i::RefreshIntelligence() { pendingCall("RefreshIntelligence"); }
auto grprGraphicalPresentationFactory_ci::CreatePresentation(const drObject_c&) -> std::unique_ptr<grprPrimitiveGroup_c> { return pendingCall("CreatePresentation"), std::unique_ptr<grprPrimitiveGroup_c>{}; }
auto grprGraphicalPresentationFactory_ci::CreateHandles(const drObject_c&) -> std::unique_ptr<grprPrimitiveGroup_c> { return pendingCall("CreateHandles"), std::unique_ptr<grprPrimitiveGroup_c>{}; }
void grprGraphicalPresentationFactory_ci::Register(int, Builder_t) { pendingCall("Register"); }
bool grprBinarySerializer_c::SerializeHeader(const grprBinaryHeader_s&) { return pendingCall("SerializeHeader"), false; }
bool grprBinarySerializer_c::Serialize(const grprPrimitive_c&) { return pendingCall("Serialize"), false; }
auto grprBinarySerializer_c::DeserializeHeader() -> grprBinaryHeader_s { return pendingCall("DeserializeHeader"), grprBinaryHeader_s{}; }
auto grprBinarySerializer_c::Deserialize() -> std::unique_ptr<grprPrimitive_c> { return pendingCall("Deserialize"), std::unique_ptr<grprPrimitive_c>{}; }
bool grprBinarySerializer_c::ExplodeSymbol(const grprSymbolPrimitive_ci&, grprGraphicalPrimitiveGroup_ci&, const std::string&) { return pendingCall("ExplodeSymbol"), false; }
bool grprWriteFile(const std::string&, const std::function<bool(grprBinarySerializer_c&)>&) { return pendingCall("grprWriteFile"), false; }
bool drObject_c::Select() { return pendingCall("Select"), false; }
bool drObject_c::Select(int) { return pendingCall("Select"), false; }
bool drObject_c::Insert() { return pendingCall("Insert"), false; }
bool drObject_c::Modify() { return pendingCall("Modify"), false; }
bool drObject_c::Delete() { return pendingCall("Delete"), false; }
bool drObject_c::IsValid() const { return pendingCall("IsValid"), false; }
int drObject_c::GetViewId() const { return pendingCall("GetViewId"), 0; }
bool drObject_c::SetView(int) { return pendingCall("SetView"), false; }
bool drObject_c::IsHidden(int) const { return pendingCall("IsHidden"), false; }
auto expLineTypeCollection_c::GetInstance() -> expLineTypeCollection_c* { return pendingCall("GetInstance"), nullptr; }
auto expLineTypeCollection_c::Records() -> const std::vector<drLineType_s>& { static const std::vector<drLineType_s> none{}; return pendingCall("Records"), none; }
auto expLineTypeCollection_c::Find(int) -> const drLineType_s* { return pendingCall("Find"), nullptr; }
void expLineTypeCollection_c::Reload() { pendingCall("Reload"); }
bool grdrDrawingName_c::GetDrawingName(int, int, int, std::string&) { return pendingCall("GetDrawingName"), false; }
bool grdrDrawingName_c::GetDrawingNameWithoutPrefix(int, int, int, std::string&) { return pendingCall("GetDrawingNameWithoutPrefix"), false; }
bool grclaPlaceable_c::SetPosition(const Vector_c&) { return pendingCall("SetPosition"), false; }
bool grclaPlaceable_c::GetPosition(Vector_c&) const { return pendingCall("GetPosition"), false; }
bool grclaPlaceable_c::SetPlacingFixed(bool, bool) { return pendingCall("SetPlacingFixed"), false; }
int grclaPlaceableAlongGeometry_c::GetPlacingKind() const { return pendingCall("GetPlacingKind"), 0; }
auto grclaPlaceableAlongGeometry_c::GetPlacingPoint(int) const -> Vector_c { return pendingCall("GetPlacingPoint"), Vector_c{}; }
bool grclaPlaceableAlongGeometry_c::SetPlacingPoint(int, const Vector_c&) { return pendingCall("SetPlacingPoint"), false; }
auto grclaPlaceableAlongGeometry_c::GetPlacingAttributes() const -> grclaPlacingAttributes_c { return pendingCall("GetPlacingAttributes"), grclaPlacingAttributes_c{}; }
bool grclaPlaceableAlongGeometry_c::SetPlacingAttributes(const grclaPlacingAttributes_c&) { return pendingCall("SetPlacingAttributes"), false; }
bool drLeaderLine_c::SetPoints(const std::vector<Vector_c>&) { return pendingCall("SetPoints"), false; }
auto drLeaderLine_c::GetReferenceVector() const -> Vector_c { return pendingCall("GetReferenceVector"), Vector_c{}; }
int drLeaderLines_c::Count() { return pendingCall("Count"), 0; }
auto drLeaderLines_c::Get(int) -> std::unique_ptr<drLeaderLine_c> { return pendingCall("Get"), std::unique_ptr<drLeaderLine_c>{}; }
bool drLeaderLines_c::Prepare() { return pendingCall("Prepare"), false; }
bool drLeaderLines_c::MoveAnchor(const Vector_c&, const Vector_c&, bool, Vector_c&) { return pendingCall("MoveAnchor"), false; }
auto grclaHasLeaderLineContainer_c::GetBasePoint() const -> grclaBasePoint_c { return pendingCall("GetBasePoint"), grclaBasePoint_c{}; }
bool grclaHasLeaderLineContainer_c::SetBasePoint(const grclaBasePoint_c&) { return pendingCall("SetBasePoint"), false; }
bool grclaHasLeaderLineContainer_c::GetAssociatedObject(drObject_c*&) { return pendingCall("GetAssociatedObject"), false; }
bool grclaHasLeaderLineContainer_c::GetCandidatePoints(std::vector<Vector_c>&) { return pendingCall("GetCandidatePoints"), false; }
bool grclaText_c::Modify() { return pendingCall("Modify"), false; }
bool grclaText_c::SetText(const std::string&) { return pendingCall("SetText"), false; }
bool grclaText_c::SetAttributes(const drText_s&) { return pendingCall("SetAttributes"), false; }
bool grclaText_c::SetLevel(double, double) { return pendingCall("SetLevel"), false; }
bool grclaText_c::SetFont(const drFont_c&, int) { return pendingCall("SetFont"), false; }
auto grclaText_c::Places() -> Place_s { return pendingCall("Places"), Place_s{}; }
grclaSymbol_c::grclaSymbol_c() : grclaText_c(3) {}
bool grclaMark_c::SetAttributes(const drMark_s&) { return pendingCall("SetAttributes"), false; }
std::string grclaMark_c::GetContent() const { return pendingCall("GetContent"), std::string(); }
bool grclaMark_c::SetContent(const std::string&, int) { return pendingCall("SetContent"), false; }
bool grclaMark_c::PrepareDelete() { return pendingCall("PrepareDelete"), false; }
auto grclaMark_c::GetFont() const -> drFont_c { return pendingCall("GetFont"), drFont_c{}; }
bool grclaMark_c::SetFont(const drFont_c&, int) { return pendingCall("SetFont"), false; }
bool grclaMark_c::SetFrame(const drFrameSet_s&, int) { return pendingCall("SetFrame"), false; }
auto grclaMark_c::Places() -> Place_s { return pendingCall("Places"), Place_s{}; }
bool grclaWeldMark_c::SetAttributes(const drWeldMark_s&) { return pendingCall("SetAttributes"), false; }
auto grclaWeldMark_c::Places() -> Place_s { return pendingCall("Places"), Place_s{}; }
bool drModelObject_c::SetPresentation(const drPart_s&) { return pendingCall("SetPresentation"), false; }
bool drModelObject_c::SetHatch(const drModelObjectHatch_c&, int) { return pendingCall("SetHatch"), false; }
bool drModelObject_c::SetSectionHatch(const drModelObjectHatch_c&, int) { return pendingCall("SetSectionHatch"), false; }
std::string drModelObject_c::GetCustomPresentation() const { return pendingCall("GetCustomPresentation"), std::string(); }
bool drModelObject_c::SetCustomPresentation(const std::string&, int) { return pendingCall("SetCustomPresentation"), false; }
bool grclaWeld_c::SetColour(int, int) { return pendingCall("SetColour"), false; }
bool grclaWeld_c::SetPresentationType(int, int) { return pendingCall("SetPresentationType"), false; }
int drRebar_c::GetKind() const { return pendingCall("GetKind"), 0; }
bool drRebar_c::GetPresentation(drBars_s&, drMesh_s&) const { return pendingCall("GetPresentation"), false; }
bool drRebar_c::SetPresentation(const drBars_s&, const drMesh_s&, int) { return pendingCall("SetPresentation"), false; }
bool drRebar_c::GetGroupPosition(double&, double&) const { return pendingCall("GetGroupPosition"), false; }
bool drRebar_c::SetGroupPosition(double, double) { return pendingCall("SetGroupPosition"), false; }
bool drDimensionBase_c::SetAttributes(const drDimension_s&) { return pendingCall("SetAttributes"), false; }
auto drDimensionBase_c::GetReferencePoint() const -> Vector_c { return pendingCall("GetReferencePoint"), Vector_c{}; }
bool drDimensionBase_c::SetDistance(double) { return pendingCall("SetDistance"), false; }
auto drDimensionBase_c::GetTag(int) const -> drTag_s { return pendingCall("GetTag"), drTag_s{}; }
bool drDimensionBase_c::SetTag(int, const drTag_s&) { return pendingCall("SetTag"), false; }
auto drStraightDimension_c::GetLineDirection() const -> Vector_c { return pendingCall("GetLineDirection"), Vector_c{}; }
auto drStraightDimension_c::GetStartPoint() const -> Vector_c { return pendingCall("GetStartPoint"), Vector_c{}; }
auto drStraightDimension_c::GetEndPoint() const -> Vector_c { return pendingCall("GetEndPoint"), Vector_c{}; }
auto drStraightDimension_c::GetAnchorPoint() const -> Vector_c { return pendingCall("GetAnchorPoint"), Vector_c{}; }
bool drStraightDimension_c::SetAnchorPoint(const Vector_c&) { return pendingCall("SetAnchorPoint"), false; }
double drStraightDimension_c::GetEndReach(int) const { return pendingCall("GetEndReach"), 0.0; }
bool drStraightDimension_c::SetEndReach(double, int) { return pendingCall("SetEndReach"), false; }
double drRadiusDimension_c::GetRadius() const { return pendingCall("GetRadius"), 0.0; }
double drCurvedDimensionRadial_c::GetRadius() const { return pendingCall("GetRadius"), 0.0; }
bool drLine_c::GetPoints(Vector_c&, Vector_c&) const { return pendingCall("GetPoints"), false; }
bool drLine_c::SetPoints(const Vector_c&, const Vector_c&) { return pendingCall("SetPoints"), false; }
bool drLine_c::SetPointsAndBulge(const Vector_c&, const Vector_c&, double) { return pendingCall("SetPointsAndBulge"), false; }
double drLine_c::GetBulge() const { return pendingCall("GetBulge"), 0.0; }
bool grclaArc_c::GetArcEndPoints(Vector_c&, Vector_c&) const { return pendingCall("GetArcEndPoints"), false; }
bool grclaArc_c::SetArcEndPoints(const Vector_c&, const Vector_c&) { return pendingCall("SetArcEndPoints"), false; }
bool grclaArc_c::GetArcPoints(Vector_c&, Vector_c&, Vector_c&) const { return pendingCall("GetArcPoints"), false; }
bool grclaArc_c::SetArcPoints(const Vector_c&, const Vector_c&, double) { return pendingCall("SetArcPoints"), false; }
bool grclaArc_c::SetArcRadius(double) { return pendingCall("SetArcRadius"), false; }
auto grclaArc_c::GetCoordinateSystem() const -> drCoordinateSystem_s { return pendingCall("GetCoordinateSystem"), drCoordinateSystem_s{}; }
double grclaArc_c::GetArcHeight() const { return pendingCall("GetArcHeight"), 0.0; }
auto grclaCircle_c::GetCentre() const -> Vector_c { return pendingCall("GetCentre"), Vector_c{}; }
bool grclaCircle_c::SetCentre(const Vector_c&) { return pendingCall("SetCentre"), false; }
double grclaCircle_c::GetRadius() const { return pendingCall("GetRadius"), 0.0; }
bool grclaCircle_c::SetRadius(double) { return pendingCall("SetRadius"), false; }
auto drRectangle_c::GetCorners() const -> std::vector<Vector_c> { return pendingCall("GetCorners"), std::vector<Vector_c>{}; }
bool drRectangle_c::GetPoints(Vector_c&, Vector_c&) const { return pendingCall("GetPoints"), false; }
bool drRectangle_c::SetPoints(const Vector_c&, const Vector_c&) { return pendingCall("SetPoints"), false; }
bool drPolygon_c::GetPolygon(grclaPolygon_c&, double&) const { return pendingCall("GetPolygon"), false; }
bool drPolygon_c::SetPolygon(const grclaPolygon_c&) { return pendingCall("SetPolygon"), false; }
bool drPolyline_c::GetPolylinePolygon(grclaPolygon_c&, double&) const { return pendingCall("GetPolylinePolygon"), false; }
bool drPolyline_c::SetPolylinePolygon(const grclaPolygon_c&) { return pendingCall("SetPolylinePolygon"), false; }
bool grclaCloud_c::GetCloudPolygon(grclaPolygon_c&, double&) const { return pendingCall("GetCloudPolygon"), false; }
bool grclaCloud_c::SetCloudPolygon(const grclaPolygon_c&, double) { return pendingCall("SetCloudPolygon"), false; }
bool drForeignGraphic_c::Insert() { return pendingCall("Insert"), false; }
bool drForeignGraphic_c::Modify() { return pendingCall("Modify"), false; }
bool drForeignGraphic_c::GetSize(double&, double&) const { return pendingCall("GetSize"), false; }
bool drForeignGraphic_c::SetSize(double, double) { return pendingCall("SetSize"), false; }
auto drForeignGraphic_c::GetFont() const -> drFont_c { return pendingCall("GetFont"), drFont_c{}; }
bool drForeignGraphic_c::SetFont(const drFont_c&, int) { return pendingCall("SetFont"), false; }
auto drForeignGraphic_c::Places() -> Place_s { return pendingCall("Places"), Place_s{}; }
int grclaDrawingLink_c::GetLinkedDrawing() const { return pendingCall("GetLinkedDrawing"), 0; }
bool grclaDrawingLink_c::SetLinkedDrawing(int) { return pendingCall("SetLinkedDrawing"), false; }
bool grclaPlugin_c::SetName(const std::string&) { return pendingCall("SetName"), false; }
bool grclaPlugin_c::Explode() { return pendingCall("Explode"), false; }
int grclaPlugin_c::IsPluginChild(int, int, int) { return pendingCall("IsPluginChild"), 0; }
bool grclaGrid_c::SetAttributes(const drGrid_s&) { return pendingCall("SetAttributes"), false; }
bool grclaGridLine_c::SetAttributes(const drGridLine_s&) { return pendingCall("SetAttributes"), false; }
bool grclaGridLine_c::GetEndPoints(Vector_c&, Vector_c&) const { return pendingCall("GetEndPoints"), false; }
auto grgrGridLinePointsCalculator_c::CreateNewInstance(const grclaGridLine_c&) -> std::unique_ptr<grgrGridLinePointsCalculator_c> { return pendingCall("CreateNewInstance"), std::unique_ptr<grgrGridLinePointsCalculator_c>{}; }
bool grgrGridLinePointsCalculator_c::IsOnLine(const Vector_c&, double) const { return pendingCall("IsOnLine"), false; }
double grgrGridLinePointsCalculator_c::GetExtension(const Vector_c&, const Vector_c&, const Vector_c&) const { return pendingCall("GetExtension"), 0.0; }
bool grclaDetailMark_c::SetCircleBoundary(const Vector_c&, const Vector_c&) { return pendingCall("SetCircleBoundary"), false; }
bool grclaDetailMark_c::SetBoxBoundary(const Vector_c&, const Vector_c&) { return pendingCall("SetBoxBoundary"), false; }
auto grclaDetailMark_c::GetMinimum() const -> Vector_c { return pendingCall("GetMinimum"), Vector_c{}; }
auto grclaDetailMark_c::GetMaximum() const -> Vector_c { return pendingCall("GetMaximum"), Vector_c{}; }
bool grclaView_c::Insert() { return pendingCall("Insert"), false; }
bool grclaView_c::Modify() { return pendingCall("Modify"), false; }
bool grclaView_c::Delete() { return pendingCall("Delete"), false; }
bool grclaView_c::SetRecord(const drView_s&) { return pendingCall("SetRecord"), false; }
auto grclaView_c::GetAttributes() const -> drViewAttributes_s { return pendingCall("GetAttributes"), drViewAttributes_s{}; }
bool grclaView_c::SetAttributes(const drViewAttributes_s&, int) { return pendingCall("SetAttributes"), false; }
bool grclaView_c::SetScale(double, int) { return pendingCall("SetScale"), false; }
bool grclaView_c::IsContainer() const { return pendingCall("IsContainer"), false; }
bool grclaView_c::IsSectionView() const { return pendingCall("IsSectionView"), false; }
bool grclaView_c::ForbidsSectionViews() const { return pendingCall("ForbidsSectionViews"), false; }
bool grclaView_c::IsDragTarget() const { return pendingCall("IsDragTarget"), false; }
auto grclaView_c::GetExtendedBox() const -> drBox_s { return pendingCall("GetExtendedBox"), drBox_s{}; }
int grclaView_c::GetSegmentParent(bool) const { return pendingCall("GetSegmentParent"), 0; }
void grclaView_c::RequestUpdate(int) { pendingCall("RequestUpdate"); }
auto grclaView_c::CreateLinePatch(const Vector_c&, const Vector_c&) -> std::unique_ptr<drObject_c> { return pendingCall("CreateLinePatch"), std::unique_ptr<drObject_c>{}; }
bool drDrawing_c::SetProperties(const drDrawing_s&) { return pendingCall("SetProperties"), false; }
bool drDrawing_c::SetTitle(int, const std::string&) { return pendingCall("SetTitle"), false; }
std::string drDrawing_c::GetFilterText(bool) const { return pendingCall("GetFilterText"), std::string(); }
bool drDrawing_c::SetFilterText(bool, const std::string&) { return pendingCall("SetFilterText"), false; }
std::string drDrawing_c::GetClassifierText() const { return pendingCall("GetClassifierText"), std::string(); }
bool drDrawing_c::SetClassifierText(const std::string&) { return pendingCall("SetClassifierText"), false; }
auto drDrawing_c::GetObjects() const -> std::vector<int> { return pendingCall("GetObjects"), std::vector<int>{}; }
