// Operations of the service side that are not built yet.

#include "corpa/history/history.h"
#include "corpa/model/analysis_callbacks.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/model_services.h"
#include "corpa/model/nc_settings.h"
#include "corpa/records/component_input.h"
#include "fundora/pending_call.h"

namespace model::options {
void SetInstance(common::Option_i*) { pendingCall("SetInstance"); }
common::Option_i* Instance() { return pendingCall("Instance"), nullptr; }
}  // namespace model::options
namespace model {
struct EvaluatedObject_c::Cache_s {};
void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i>) { pendingCall("ResetGlobalTransformationsCallbackInterface"); }
void ModelHooks_i::SetProfileCatalogs(::catalogs::ProfileCatalogs_i*) { pendingCall("SetProfileCatalogs"); }
void ModelHooks_i::SetMaterialCatalog(::catalogs::MaterialCatalog_i*) { pendingCall("SetMaterialCatalog"); }
void ModelHooks_i::SetBoltCatalog(::catalogs::BoltCatalog_i*) { pendingCall("SetBoltCatalog"); }
::catalogs::ProfileCatalogs_i* ModelHooks_i::GetProfileCatalogs() { return pendingCall("GetProfileCatalogs"), nullptr; }
::catalogs::MaterialCatalog_i* ModelHooks_i::GetMaterialCatalog() { return pendingCall("GetMaterialCatalog"), nullptr; }
::catalogs::BoltCatalog_i* ModelHooks_i::GetBoltCatalog() { return pendingCall("GetBoltCatalog"), nullptr; }
bool ModelHooks_i::SetIdleFunctions(bool (*)(int (*)(), int), bool (*)(int (*)())) { return pendingCall("SetIdleFunctions"), false; }
void ModelHooks_i::InstallHooks() { pendingCall("InstallHooks"); }
void ModelHooks_i::SetSessionItemHandler(std::function<void(const std::string& path)>) { pendingCall("SetSessionItemHandler"); }
void ModelHooks_i::SetPrintFunctions(PrintFn_t, PrintFn_t) { pendingCall("SetPrintFunctions"); }
void ModelHooks_i::SetViewLog(int) { pendingCall("SetViewLog"); }
void ModelHooks_i::SetSolidErrorHandler(std::function<int(int count)>, int) { pendingCall("SetSolidErrorHandler"); }
void ModelHooks_i::SetProcessControl(std::unique_ptr<cdbProcessControl_i>) { pendingCall("SetProcessControl"); }
void ModelHooks_i::SetErrorFeedback(std::unique_ptr<common::ErrorFeedback_i>) { pendingCall("SetErrorFeedback"); }
void ModelHooks_i::SetModelForwarders(Forward2_t, Forward1_t, Forward0_t) { pendingCall("SetModelForwarders"); }
void ModelHooks_i::SetPhaseStatusHandler(std::function<int()>) { pendingCall("SetPhaseStatusHandler"); }
void ModelHooks_i::SetMarkPointHandlers(MarkPoints_t, MarkPoints_t) { pendingCall("SetMarkPointHandlers"); }
int ModelHooks_i::GetPopMarkPoints(int, std::vector<Vector_c>&) { return pendingCall("GetPopMarkPoints"), 0; }
int ModelHooks_i::GetScribingPoints(int, std::vector<Vector_c>&) { return pendingCall("GetScribingPoints"), 0; }
bool ModelCB_i::RegisterModelCB(ModelCB_i*) { return pendingCall("RegisterModelCB"), false; }
bool ModelCB_i::IsRegistered() { return pendingCall("IsRegistered"), false; }
macroInput_t& ModelCB_i::MacroInputBuffer() { pendingCall("MacroInputBuffer"); static macroInput_t none; return none; }
macroInput_t& ModelCB_i::MacroInputClear() { pendingCall("MacroInputClear"); static macroInput_t none; return none; }
macroParamList_t& ModelCB_i::MacroParamListFree() { pendingCall("MacroParamListFree"); static macroParamList_t none; return none; }
ModelCB_i& callbacks() { pendingCall("callbacks"); static ModelCB_i none; return none; }
bool ModelAnalysisCB_i::RegisterModelAnalysisCB(ModelAnalysisCB_i*) { return pendingCall("RegisterModelAnalysisCB"), false; }
ModelAnalysisCB_i& analysisCallbacks() { pendingCall("analysisCallbacks"); static ModelAnalysisCB_i none; return none; }
int ModelUsers_i::CheckLock(const std::string&) { return pendingCall("CheckLock"), 0; }
void ModelUsers_i::ReleaseLock(const std::string&, int) { pendingCall("ReleaseLock"); }
std::string ModelUsers_i::GetCurrentUser() { return pendingCall("GetCurrentUser"), std::string{}; }
int ModelUsers_i::GetUserId(const std::string&) { return pendingCall("GetUserId"), 0; }
std::string ModelUsers_i::GetUserName(int) { return pendingCall("GetUserName"), std::string{}; }
int ModelUsers_i::GetOwnerId(int) { return pendingCall("GetOwnerId"), 0; }
int ModelUsers_i::GetPrivilege(int, const std::string&) { return pendingCall("GetPrivilege"), 0; }
void ModelUsers_i::SetPrivileges(bool) { pendingCall("SetPrivileges"); }
void ModelUsers_i::LoadPrivileges() { pendingCall("LoadPrivileges"); }
void ModelUsers_i::RefreshPrivileges() { pendingCall("RefreshPrivileges"); }
bool ModelUsers_i::LockObject(int) { return pendingCall("LockObject"), false; }
bool ModelUsers_i::UnlockObject(int) { return pendingCall("UnlockObject"), false; }
bool ModelUsers_i::IsObjectLocked(int, bool&) { return pendingCall("IsObjectLocked"), false; }
void ModelUsers_i::SetServerClient(std::unique_ptr<ServerClient_i>) { pendingCall("SetServerClient"); }
bool ModelUsers_i::IsMultiUser() { return pendingCall("IsMultiUser"), false; }
void ModelUsers_i::SetMultiUser(bool) { pendingCall("SetMultiUser"); }
std::string ModelUsers_i::GetServerName() { return pendingCall("GetServerName"), std::string{}; }
void ModelUsers_i::SetServerName(const std::string&) { pendingCall("SetServerName"); }
bool ModelUsers_i::ConnectServer() { return pendingCall("ConnectServer"), false; }
void ModelUsers_i::DisconnectServer() { pendingCall("DisconnectServer"); }
bool ModelUsers_i::IsMultiUserFolder(const std::string&) { return pendingCall("IsMultiUserFolder"), false; }
bool ModelUsers_i::BelongsToServer(const std::string&) { return pendingCall("BelongsToServer"), false; }
bool ModelUsers_i::GetModelServer(const std::string&, std::string&, std::string&) { return pendingCall("GetModelServer"), false; }
bool ModelUsers_i::AcceptOtherServer(const std::string&, int, int) { return pendingCall("AcceptOtherServer"), false; }
void ModelUsers_i::RefreshModelServer(const std::string&) { pendingCall("RefreshModelServer"); }
bool ModelUsers_i::MakeMultiUser(const std::string&) { return pendingCall("MakeMultiUser"), false; }
bool ModelUsers_i::RevertToSingleUser(const std::string&) { return pendingCall("RevertToSingleUser"), false; }
double ModelUsers_i::GetServerVersion() { return pendingCall("GetServerVersion"), 0.0; }
std::string ModelUsers_i::GetServerVersionText() { return pendingCall("GetServerVersionText"), std::string{}; }
int ModelUsers_i::GetServerRetryCount() { return pendingCall("GetServerRetryCount"), 0; }
bool ModelUsers_i::GetNextClient(const std::string&, ServerClient_s&) { return pendingCall("GetNextClient"), false; }
bool ModelUsers_i::DisconnectClient(const std::string&, const std::string&) { return pendingCall("DisconnectClient"), false; }
bool ModelUsers_i::GetDrawingLock(const std::string&, const std::string&, int, int, DrawingLock_s&) { return pendingCall("GetDrawingLock"), false; }
bool ModelSave_c::Commit(const std::function<bool()>&) { return pendingCall("Commit"), false; }
bool ModelSave_c::Refuse(std::shared_ptr<db::ModelSaveResult_s>, const std::string&) { return pendingCall("Refuse"), false; }
int ModelFile_i::OpenDatabase(const OpenRequest_s&, int&, const LockRetry_t&) { return pendingCall("OpenDatabase"), 0; }
bool ModelFile_i::IsModelOpen() { return pendingCall("IsModelOpen"), false; }
void ModelFile_i::BeginOpen() { pendingCall("BeginOpen"); }
int ModelFile_i::SetUpNewModel() { return pendingCall("SetUpNewModel"), 0; }
void ModelFile_i::SetNewModelName(const std::string&) { pendingCall("SetNewModelName"); }
void ModelFile_i::SetOpenedModelName(const std::string&) { pendingCall("SetOpenedModelName"); }
void ModelFile_i::SetOpenedModelFolder(const std::string&) { pendingCall("SetOpenedModelFolder"); }
std::string ModelFile_i::GetModelName() { return pendingCall("GetModelName"), std::string{}; }
void ModelFile_i::LogModelInformation() { pendingCall("LogModelInformation"); }
std::string ModelFile_i::GetModelGuid() { return pendingCall("GetModelGuid"), std::string{}; }
std::string ModelFile_i::GetCreatorName() { return pendingCall("GetCreatorName"), std::string{}; }
int ModelFile_i::GetModelObject() { return pendingCall("GetModelObject"), 0; }
bool ModelFile_i::HasUnsavedChanges() { return pendingCall("HasUnsavedChanges"), false; }
int ModelFile_i::IsSaved() { return pendingCall("IsSaved"), 0; }
bool ModelFile_i::IsPerUser() { return pendingCall("IsPerUser"), false; }
bool ModelFile_i::IsAutosaveOn() { return pendingCall("IsAutosaveOn"), false; }
void ModelFile_i::SetAutosave(bool) { pendingCall("SetAutosave"); }
bool ModelFile_i::IsAutosaveQuestionHandled() { return pendingCall("IsAutosaveQuestionHandled"), false; }
void ModelFile_i::SetAutosaveQuestionHandled(bool) { pendingCall("SetAutosaveQuestionHandled"); }
bool ModelFile_i::IsAutosaveRefused() { return pendingCall("IsAutosaveRefused"), false; }
void ModelFile_i::PrepareSave() { pendingCall("PrepareSave"); }
std::unique_ptr<ModelSave_c> ModelFile_i::SaveModel(bool, bool, int, bool, int, db::ModelSaveCallbacks_i*) { return pendingCall("SaveModel"), std::unique_ptr<ModelSave_c>{}; }
bool ModelFile_i::GetDatabaseVersions(const std::string&, int&, int&) { return pendingCall("GetDatabaseVersions"), false; }
int ModelFile_i::GetDatabaseVersion() { return pendingCall("GetDatabaseVersion"), 0; }
bool ModelFile_i::ReadDatabaseVersion(const std::string&, int&, int&) { return pendingCall("ReadDatabaseVersion"), false; }
bool ModelFile_i::NeedsSaveComment(const std::string&, const std::string&) { return pendingCall("NeedsSaveComment"), false; }
void ModelFile_i::SetSaveComment(const std::string&, const std::string&) { pendingCall("SetSaveComment"); }
bool ModelFile_i::CanSaveAs() { return pendingCall("CanSaveAs"), false; }
bool ModelFile_i::PrepareSaveAs(bool, int) { return pendingCall("PrepareSaveAs"), false; }
void ModelFile_i::SetSaveAsMode(int) { pendingCall("SetSaveAsMode"); }
void ModelFile_i::ResetFolderState(int) { pendingCall("ResetFolderState"); }
void ModelFile_i::ResetPathCaches(int) { pendingCall("ResetPathCaches"); }
void ModelFile_i::RefreshFolder() { pendingCall("RefreshFolder"); }
void ModelFile_i::PrepareClose() { pendingCall("PrepareClose"); }
void ModelFile_i::CloseModelData() { pendingCall("CloseModelData"); }
void ModelFile_i::ClosePlotData(bool) { pendingCall("ClosePlotData"); }
void ModelFile_i::ResetViewData() { pendingCall("ResetViewData"); }
void ModelFile_i::CloseDatabase(const std::string&, int, bool) { pendingCall("CloseDatabase"); }
void ModelFile_i::Shutdown() { pendingCall("Shutdown"); }
void ModelFile_i::ReleaseRemaining() { pendingCall("ReleaseRemaining"); }
int ModelChanges_i::GetCurrentDatabase() { return pendingCall("GetCurrentDatabase"), 0; }
int ModelChanges_i::SetCurrentDatabase(int) { return pendingCall("SetCurrentDatabase"), 0; }
bool ModelChanges_i::CommitChanges(const char*) { return pendingCall("CommitChanges"), false; }
int ModelChanges_i::GetCommitState() { return pendingCall("GetCommitState"), 0; }
void ModelChanges_i::SetCommitMode(bool) { pendingCall("SetCommitMode"); }
void ModelChanges_i::FinishCommit() { pendingCall("FinishCommit"); }
void ModelChanges_i::BeforeUndo(const dbv::LogInfo_s&) { pendingCall("BeforeUndo"); }
void ModelChanges_i::BeforeRedo(const dbv::LogInfo_s&) { pendingCall("BeforeRedo"); }
void ModelChanges_i::SetUndoMode(int) { pendingCall("SetUndoMode"); }
void ModelChanges_i::AfterUndo() { pendingCall("AfterUndo"); }
void ModelChanges_i::FinishUndo() { pendingCall("FinishUndo"); }
void ModelChanges_i::RefreshAfterUndo(int) { pendingCall("RefreshAfterUndo"); }
void ModelChanges_i::UpdateAfterUndo() { pendingCall("UpdateAfterUndo"); }
bool ModelChanges_i::ClearUndoLog() { return pendingCall("ClearUndoLog"), false; }
int ModelChanges_i::CreateSavepoint() { return pendingCall("CreateSavepoint"), 0; }
int ModelChanges_i::RollbackToSavepoint(int) { return pendingCall("RollbackToSavepoint"), 0; }
int ModelChanges_i::DeleteSavepoint(int&) { return pendingCall("DeleteSavepoint"), 0; }
int ModelChanges_i::NextObjectId() { return pendingCall("NextObjectId"), 0; }
int ModelChanges_i::PeekNextObjectId() { return pendingCall("PeekNextObjectId"), 0; }
int ModelChanges_i::GetChangeStamp() { return pendingCall("GetChangeStamp"), 0; }
bool ModelChanges_i::ChangedAfter(int, int, int) { return pendingCall("ChangedAfter"), false; }
std::vector<StampEntry_s> ModelChanges_i::ListDeletedSince(int, int) { return pendingCall("ListDeletedSince"), std::vector<StampEntry_s>{}; }
int ModelChanges_i::GetStampTimeId(const std::string&) { return pendingCall("GetStampTimeId"), 0; }
void ModelChanges_i::GetModificationStamps(int&, int&) { pendingCall("GetModificationStamps"); }
std::string ModelChanges_i::GetModificationStampGuid() { return pendingCall("GetModificationStampGuid"), std::string{}; }
std::string ModelChanges_i::GetWriteOutStampGuid() { return pendingCall("GetWriteOutStampGuid"), std::string{}; }
bool ModelChanges_i::SetStamp(const std::string&, const std::string&) { return pendingCall("SetStamp"), false; }
std::string ModelChanges_i::GetStamp(const std::string&) { return pendingCall("GetStamp"), std::string{}; }
void ModelChanges_i::SetBufferComponents(int) { pendingCall("SetBufferComponents"); }
void ModelChanges_i::SetKeepDisabled(int) { pendingCall("SetKeepDisabled"); }
int ModelChanges_i::GetKeepStatus() { return pendingCall("GetKeepStatus"), 0; }
void ModelChanges_i::SetKeepStatus(int) { pendingCall("SetKeepStatus"); }
void ModelChanges_i::AddCommitListener(std::function<int()>) { pendingCall("AddCommitListener"); }
void ModelChanges_i::RegisterModelObserver(std::shared_ptr<ModelObserver_i>) { pendingCall("RegisterModelObserver"); }
void ModelChanges_i::RemoveModelObserver(ModelObserver_i*) { pendingCall("RemoveModelObserver"); }
void ModelChanges_i::AddAttributeObserver(std::function<void(int id, const std::string& name)>) { pendingCall("AddAttributeObserver"); }
void ModelChanges_i::SetDrawingChangeListener(std::function<void(int event, int id, int type)>) { pendingCall("SetDrawingChangeListener"); }
void ModelChanges_i::SetDrawingListHandler(std::function<int(const store::Record_s* now, const store::Record_s* old)>) { pendingCall("SetDrawingListHandler"); }
void ModelChanges_i::SetDrawingForwarder(std::function<void(int event, int id, int type)>) { pendingCall("SetDrawingForwarder"); }
void ModelChanges_i::NotifyDrawingEditor(int) { pendingCall("NotifyDrawingEditor"); }
bool ModelChanges_i::IsDrawingEditorOpen() { return pendingCall("IsDrawingEditorOpen"), false; }
void ModelChanges_i::RegisterDialogCloser(const std::string&, std::function<void()>) { pendingCall("RegisterDialogCloser"); }
void ModelChanges_i::UnregisterDialogCloser(const std::string&) { pendingCall("UnregisterDialogCloser"); }
bool ModelChanges_i::IsOwnObject(int, int) { return pendingCall("IsOwnObject"), false; }
bool ModelViews_i::ReadView(int, applView_t&) { return pendingCall("ReadView"), false; }
bool ModelViews_i::InsertView(applView_t&) { return pendingCall("InsertView"), false; }
bool ModelViews_i::UpdateView(const applView_t&) { return pendingCall("UpdateView"), false; }
bool ModelViews_i::DeleteView(int) { return pendingCall("DeleteView"), false; }
bool ModelViews_i::UpdateViewQuietly(const applView_t&) { return pendingCall("UpdateViewQuietly"), false; }
db::Table_c<applView_t> ModelViews_i::ListModelViews() { return pendingCall("ListModelViews"), db::Table_c<applView_t>([] { return db::Iterator_c<applView_t>(); }); }
db::Table_c<db_applwindow_s> ModelViews_i::Windows(int) { return pendingCall("Windows"), db::Table_c<db_applwindow_s>([] { return db::Iterator_c<db_applwindow_s>(); }); }
bool ModelViews_i::InsertWindow(db_applwindow_s&) { return pendingCall("InsertWindow"), false; }
bool ModelViews_i::DeleteWindow(int) { return pendingCall("DeleteWindow"), false; }
std::vector<int> ModelViews_i::GetViewIds() { return pendingCall("GetViewIds"), std::vector<int>{}; }
int ModelViews_i::SetViewUpdateSwitch(int) { return pendingCall("SetViewUpdateSwitch"), 0; }
void ModelViews_i::BeginViewChange(int) { pendingCall("BeginViewChange"); }
void ModelViews_i::FinishViewChange(int) { pendingCall("FinishViewChange"); }
bool ModelViews_i::NeedsViewReload(const std::function<void()>&) { return pendingCall("NeedsViewReload"), false; }
bool ModelViews_i::SetViewRepresentation(int, const std::string&) { return pendingCall("SetViewRepresentation"), false; }
int ModelViews_i::CreateViewHandle(const geometry::Extrema_c&) { return pendingCall("CreateViewHandle"), 0; }
bool ModelViews_i::SelectViewHandle(int) { return pendingCall("SelectViewHandle"), false; }
void ModelViews_i::ReleaseViewHandle(int) { pendingCall("ReleaseViewHandle"); }
int ModelViews_i::CreateDrawContext(const double[11], int) { return pendingCall("CreateDrawContext"), 0; }
bool ModelViews_i::SelectDrawContext(int) { return pendingCall("SelectDrawContext"), false; }
void ModelViews_i::ReleaseDrawContext(int) { pendingCall("ReleaseDrawContext"); }
int ModelViews_i::GetContextState(int) { return pendingCall("GetContextState"), 0; }
int ModelViews_i::GetPresentationState() { return pendingCall("GetPresentationState"), 0; }
bool ModelViews_i::SetPresentationState(int) { return pendingCall("SetPresentationState"), false; }
int ModelViews_i::GetPresentationKind(int) { return pendingCall("GetPresentationKind"), 0; }
bool ModelViews_i::ToPresentation(std::span<Vector_c>) { return pendingCall("ToPresentation"), false; }
int ModelViews_i::CreatePresentationState() { return pendingCall("CreatePresentationState"), 0; }
bool ModelViews_i::AddUndeformed(int, const UndeformedRequest_s&) { return pendingCall("AddUndeformed"), false; }
bool ModelViews_i::AddUnfolded(int, int) { return pendingCall("AddUnfolded"), false; }
int ModelViews_i::GetImaginaryState(int) { return pendingCall("GetImaginaryState"), 0; }
void ModelViews_i::KeepPresentationState(int) { pendingCall("KeepPresentationState"); }
int ModelViews_i::GetShownShape(int, int) { return pendingCall("GetShownShape"), 0; }
bool ModelViews_i::GetUndeformedRequest(int, UndeformedRequest_s&) { return pendingCall("GetUndeformedRequest"), false; }
bool ModelViews_i::MakeUndeformedRequest(const Vector_c[3], UndeformedRequest_s&) { return pendingCall("MakeUndeformedRequest"), false; }
bool ModelViews_i::CreateGridViews(int, const GridViewRequest_s&) { return pendingCall("CreateGridViews"), false; }
void ModelViews_i::NotifyViewClosed(int) { pendingCall("NotifyViewClosed"); }
void ModelViews_i::NotifyGridLabels(int) { pendingCall("NotifyGridLabels"); }
void ModelViews_i::EndDrawing() { pendingCall("EndDrawing"); }
void ModelViews_i::ResetView(int) { pendingCall("ResetView"); }
bool ModelViews_i::ComputeHiddenLines(int, std::span<const int>, int, int) { return pendingCall("ComputeHiddenLines"), false; }
int ModelViews_i::GetDisplayMode() { return pendingCall("GetDisplayMode"), 0; }
bool ModelViews_i::GetLoadLimits(double[20]) { return pendingCall("GetLoadLimits"), false; }
void ModelViews_i::SetLoadLimits(const double[20]) { pendingCall("SetLoadLimits"); }
int ModelPlanes_i::GetWorkPlane() { return pendingCall("GetWorkPlane"), 0; }
bool ModelPlanes_i::SetWorkPlane(int) { return pendingCall("SetWorkPlane"), false; }
int ModelPlanes_i::CreateWorkPlane(const WorkPlane_s&) { return pendingCall("CreateWorkPlane"), 0; }
void ModelPlanes_i::ReleaseWorkPlane(int) { pendingCall("ReleaseWorkPlane"); }
int ModelPlanes_i::GetBasePlane(int, bool&) { return pendingCall("GetBasePlane"), 0; }
int ModelPlanes_i::GetGlobalPlane(bool&) { return pendingCall("GetGlobalPlane"), 0; }
bool ModelPlanes_i::SetPlaneByPoints(int, const Vector_c&, const Vector_c&, const Vector_c&) { return pendingCall("SetPlaneByPoints"), false; }
geoTransformation_t ModelPlanes_i::GetPlaneTransformation(int) { return pendingCall("GetPlaneTransformation"), geoTransformation_t{}; }
void ModelPlanes_i::ResetWorkPlanes(const std::string&) { pendingCall("ResetWorkPlanes"); }
int ModelPlanes_i::GetEditContext() { return pendingCall("GetEditContext"), 0; }
int ModelPlanes_i::SetEditContext(int) { return pendingCall("SetEditContext"), 0; }
int ModelPlanes_i::GetActiveEditorObject() { return pendingCall("GetActiveEditorObject"), 0; }
bool ModelPlanes_i::SetUcsOrigin(const Vector_c&, int) { return pendingCall("SetUcsOrigin"), false; }
bool ModelPlanes_i::SetUcsByPoints(const Vector_c&, const Vector_c&, int) { return pendingCall("SetUcsByPoints"), false; }
bool ModelPlanes_i::ToggleUcs(int) { return pendingCall("ToggleUcs"), false; }
bool ModelPlanes_i::ResetUcs(int) { return pendingCall("ResetUcs"), false; }
bool ModelPlanes_i::IsUcsSet(int) { return pendingCall("IsUcsSet"), false; }
bool ModelPlanes_i::IsUcsActive() { return pendingCall("IsUcsActive"), false; }
bool ModelPlanes_i::IsUcsChanging() { return pendingCall("IsUcsChanging"), false; }
bool ModelPlanes_i::SetUcsCursor(int, const Vector_c&) { return pendingCall("SetUcsCursor"), false; }
bool ModelPlanes_i::SetUcsTwoPointCursor(int, const Vector_c&) { return pendingCall("SetUcsTwoPointCursor"), false; }
bool ModelPlanes_i::ToSnapSystem(std::span<Vector_c>) { return pendingCall("ToSnapSystem"), false; }
int ModelPlanes_i::GetSnapContext() { return pendingCall("GetSnapContext"), 0; }
void ModelPlanes_i::SetCursorView(int) { pendingCall("SetCursorView"); }
int ModelPlanes_i::EndCursorFeedback() { return pendingCall("EndCursorFeedback"), 0; }
void ModelPlanes_i::EndCommand() { pendingCall("EndCommand"); }
void ModelPlanes_i::SetPickPoint(int, const Vector_c&) { pendingCall("SetPickPoint"); }
int ModelPlanes_i::FindFace(const Vector_c&, const Vector_c&, int, int, int, bool, FacePolygon_s&) { return pendingCall("FindFace"), 0; }
int ModelPlanes_i::FindFaceThrough(const Vector_c[4], FacePolygon_s&) { return pendingCall("FindFaceThrough"), 0; }
void ModelPlanes_i::AddFaceCandidate(int, const Vector_c&) { pendingCall("AddFaceCandidate"); }
void ModelPlanes_i::ResetFaceTracking() { pendingCall("ResetFaceTracking"); }
bool ModelPlanes_i::IsFaceTracking() { return pendingCall("IsFaceTracking"), false; }
bool ModelPlanes_i::RemoveShownFace(int) { return pendingCall("RemoveShownFace"), false; }
BasePlaneScope::BasePlaneScope(int) { pendingCall("BasePlaneScope"); }
BasePlaneScope::~BasePlaneScope() { pendingCall("~BasePlaneScope"); }
bool PhaseHandler_c::SetCurrent(int) { return pendingCall("SetCurrent"), false; }
int PhaseHandler_c::GetCurrent() { return pendingCall("GetCurrent"), 0; }
std::vector<Phase_s> PhaseHandler_c::All(std::span<const AttributeField_s>) { return pendingCall("All"), std::vector<Phase_s>{}; }
std::vector<Phase_s> PhaseHandler_c::One(int, std::span<const AttributeField_s>) { return pendingCall("One"), std::vector<Phase_s>{}; }
bool PhaseHandler_c::OfSelection(std::vector<int>&) { return pendingCall("OfSelection"), false; }
bool PhaseHandler_c::MoveSelection(int) { return pendingCall("MoveSelection"), false; }
Ids_t PhaseHandler_c::Objects(std::span<const int>, bool) { return pendingCall("Objects"), Ids_t{}; }
int PhaseHandler_c::Add() { return pendingCall("Add"), 0; }
bool PhaseHandler_c::Delete(int) { return pendingCall("Delete"), false; }
int PhaseHandler_c::ChangeNumber(int, int, int&) { return pendingCall("ChangeNumber"), 0; }
bool PhaseHandler_c::Rename(int, const std::string&) { return pendingCall("Rename"), false; }
bool PhaseHandler_c::SetAttribute(int, const std::string&, int, const std::string&) { return pendingCall("SetAttribute"), false; }
bool PhaseHandler_c::Commit() { return pendingCall("Commit"), false; }
Ids_t TaskService_c::TasksOf(int) { return pendingCall("TasksOf"), Ids_t{}; }
Ids_t TaskService_c::ObjectsOf(int) { return pendingCall("ObjectsOf"), Ids_t{}; }
bool TaskService_c::Attach(int, const Ids_t&) { return pendingCall("Attach"), false; }
bool TaskService_c::Detach(int, const Ids_t&) { return pendingCall("Detach"), false; }
bool TaskService_c::IsListed(int) { return pendingCall("IsListed"), false; }
int TaskService_c::AddDependency(int, int, int, double) { return pendingCall("AddDependency"), 0; }
bool ModelLists_i::GetProject(db_project_c_tag&) { return pendingCall("GetProject"), false; }
std::unique_ptr<PhaseHandler_c> ModelLists_i::CreatePhaseHandler() { return pendingCall("CreatePhaseHandler"), std::unique_ptr<PhaseHandler_c>{}; }
int ModelLists_i::GetCurrentPhase() { return pendingCall("GetCurrentPhase"), 0; }
void ModelLists_i::SetCurrentPhase(int) { pendingCall("SetCurrentPhase"); }
bool ModelLists_i::HasPhase(int) { return pendingCall("HasPhase"), false; }
std::string ModelLists_i::GetPhaseName(int) { return pendingCall("GetPhaseName"), std::string{}; }
int ModelLists_i::GetPhaseOfObject(int) { return pendingCall("GetPhaseOfObject"), 0; }
bool ModelLists_i::KindHasPhase(int) { return pendingCall("KindHasPhase"), false; }
std::vector<int> ModelLists_i::GetPhaseNumbers() { return pendingCall("GetPhaseNumbers"), std::vector<int>{}; }
bool ModelLists_i::GetPhaseAttribute(int, const std::string&, Value_t&) { return pendingCall("GetPhaseAttribute"), false; }
int ModelLists_i::FindLot(int) { return pendingCall("FindLot"), 0; }
db::Table_c<db_lot_c_tag> ModelLists_i::Lots() { return pendingCall("Lots"), db::Table_c<db_lot_c_tag>([] { return db::Iterator_c<db_lot_c_tag>(); }); }
Ids_t ModelLists_i::LotAssemblies(int) { return pendingCall("LotAssemblies"), Ids_t{}; }
int ModelLists_i::GetNewLotNumber() { return pendingCall("GetNewLotNumber"), 0; }
int ModelLists_i::GetLotNumberOfObject(int) { return pendingCall("GetLotNumberOfObject"), 0; }
void ModelLists_i::SetFillingLot(int) { pendingCall("SetFillingLot"); }
bool ModelLists_i::GetLotWithSelection(int, double&, int&, bool&) { return pendingCall("GetLotWithSelection"), false; }
int ModelLists_i::GetRevisionCount(int) { return pendingCall("GetRevisionCount"), 0; }
int ModelLists_i::GetLastRevision(int) { return pendingCall("GetLastRevision"), 0; }
bool ModelLists_i::GetRevision(int, int, db_revision_c_tag&) { return pendingCall("GetRevision"), false; }
int ModelLists_i::FindDrawingByFile(const std::string&) { return pendingCall("FindDrawingByFile"), 0; }
int ModelLists_i::GetNextSequenceNumber(const std::string&, int) { return pendingCall("GetNextSequenceNumber"), 0; }
bool ModelLists_i::SetSequenceNumber(const Sequence_s&, bool) { return pendingCall("SetSequenceNumber"), false; }
int ModelLists_i::GetHighestSequenceNumber(const std::string&) { return pendingCall("GetHighestSequenceNumber"), 0; }
bool ModelLists_i::ClearSequence(const std::string&) { return pendingCall("ClearSequence"), false; }
bool ModelLists_i::DropSequence(const std::string&) { return pendingCall("DropSequence"), false; }
db::Table_c<Sequence_s> ModelLists_i::Sequences() { return pendingCall("Sequences"), db::Table_c<Sequence_s>([] { return db::Iterator_c<Sequence_s>(); }); }
std::unique_ptr<TaskService_c> ModelLists_i::CreateTaskService() { return pendingCall("CreateTaskService"), std::unique_ptr<TaskService_c>{}; }
std::shared_ptr<numbering::DatabaseHelper_i> ModelNumbering_i::GetNumberingDatabase() { return pendingCall("GetNumberingDatabase"), std::shared_ptr<numbering::DatabaseHelper_i>{}; }
std::unique_ptr<numbering::Numberer_c> ModelNumbering_i::CreateNumberer(std::function<void(int done, int all)>) { return pendingCall("CreateNumberer"), std::unique_ptr<numbering::Numberer_c>{}; }
unsigned ModelNumbering_i::WriteNumbering(std::shared_ptr<numbering::Lock_s>, const LockRetry_t&) { return pendingCall("WriteNumbering"), 0; }
void ModelNumbering_i::EndNumbering(int, int) { pendingCall("EndNumbering"); }
void ModelNumbering_i::AfterNumbering() { pendingCall("AfterNumbering"); }
int ModelNumbering_i::GetNumberingState() { return pendingCall("GetNumberingState"), 0; }
bool ModelNumbering_i::IsNumberingAvailable() { return pendingCall("IsNumberingAvailable"), false; }
void ModelNumbering_i::MarkForNumbering(int, int) { pendingCall("MarkForNumbering"); }
void ModelNumbering_i::MarkForNumbering(std::span<const int>) { pendingCall("MarkForNumbering"); }
bool ModelNumbering_i::IsMarkedForNumbering() { return pendingCall("IsMarkedForNumbering"), false; }
bool ModelNumbering_i::AreAssembliesMarked() { return pendingCall("AreAssembliesMarked"), false; }
Ids_t ModelNumbering_i::ChooseForNumbering(std::span<const int>, bool) { return pendingCall("ChooseForNumbering"), Ids_t{}; }
bool ModelNumbering_i::IsNumbered(int) { return pendingCall("IsNumbered"), false; }
bool ModelNumbering_i::AreNumbered(std::span<const int>) { return pendingCall("AreNumbered"), false; }
int ModelNumbering_i::IsNotNumbered(int) { return pendingCall("IsNotNumbered"), 0; }
bool ModelNumbering_i::GetPosition(int, Position_s&) { return pendingCall("GetPosition"), false; }
Ids_t ModelNumbering_i::ObjectsAtPosition(const Position_s&) { return pendingCall("ObjectsAtPosition"), Ids_t{}; }
bool ModelNumbering_i::GetAssignedNumber(int, std::span<const int>, std::string&, int&, int&) { return pendingCall("GetAssignedNumber"), false; }
std::string ModelNumbering_i::FormatPosition(int, const std::string&, int, int) { return pendingCall("FormatPosition"), std::string{}; }
int ModelNumbering_i::AssignNumber(const numbering::Settings_s&, int, const std::string&, int, int, std::span<const int>, bool, common::MessageFeedback_i*) { return pendingCall("AssignNumber"), 0; }
int ModelNumbering_i::AssignRebarNumber(const numbering::Settings_s&, std::span<const int>, const std::string&, int, int) { return pendingCall("AssignRebarNumber"), 0; }
int ModelNumbering_i::CompareRebars(const numbering::Settings_s&, int, int) { return pendingCall("CompareRebars"), 0; }
bool ModelNumbering_i::CompareObjects(numbering::Settings_s&, std::span<const int>, numComparisonResult_s&) { return pendingCall("CompareObjects"), false; }
Ids_t ModelNumbering_i::ToSearchList(std::span<const int>, bool) { return pendingCall("ToSearchList"), Ids_t{}; }
bool ModelNumbering_i::ClearNumbers(std::span<const int>) { return pendingCall("ClearNumbers"), false; }
int ModelNumbering_i::GivePreliminaryMark(int) { return pendingCall("GivePreliminaryMark"), 0; }
int ModelNumbering_i::NumberWelds(int, bool, bool, bool, bool) { return pendingCall("NumberWelds"), 0; }
int ModelNumbering_i::GetWeldStartNumber() { return pendingCall("GetWeldStartNumber"), 0; }
int ModelNumbering_i::BeginSeries(db::ModelSaveCallbacks_i*, bool) { return pendingCall("BeginSeries"), 0; }
unsigned ModelNumbering_i::EndSeries() { return pendingCall("EndSeries"), 0; }
bool ModelNumbering_i::GetSeries(std::vector<Series_s>&) { return pendingCall("GetSeries"), false; }
int ModelNumbering_i::StoreSeries(const std::vector<Series_s>&, db::ModelSaveCallbacks_i*, bool, unsigned&) { return pendingCall("StoreSeries"), 0; }
void ModelNumbering_i::SetNumberingListener(std::function<void()>) { pendingCall("SetNumberingListener"); }
EvaluatedObject_c::EvaluatedObject_c(int) { pendingCall("EvaluatedObject_c"); }
EvaluatedObject_c::~EvaluatedObject_c() { pendingCall("~EvaluatedObject_c"); }
int EvaluatedObject_c::GetId() const { return pendingCall("GetId"), 0; }
const Value_t& EvaluatedObject_c::Property(const std::string&, const std::string&) { pendingCall("Property"); static Value_t none; return none; }
int ModelFilters_i::CreateFilter(int) { return pendingCall("CreateFilter"), 0; }
void ModelFilters_i::DeleteFilter(int) { pendingCall("DeleteFilter"); }
bool ModelFilters_i::SetFilterExpression(int, const std::string&) { return pendingCall("SetFilterExpression"), false; }
std::string ModelFilters_i::GetFilterExpression(int) { return pendingCall("GetFilterExpression"), std::string{}; }
bool ModelFilters_i::PrepareFilter(int, int&, int&) { return pendingCall("PrepareFilter"), false; }
bool ModelFilters_i::RegisterFilterFunction(int, const std::string&, int, FilterFunction_t) { return pendingCall("RegisterFilterFunction"), false; }
bool ModelFilters_i::EvaluateFilter(int, void*, Value_t&) { return pendingCall("EvaluateFilter"), false; }
bool ModelFilters_i::EvaluateFilterOn(int, EvaluatedObject_c&, Value_t&) { return pendingCall("EvaluateFilterOn"), false; }
std::unique_ptr<EvaluatedObject_c> ModelFilters_i::CreateEvaluated(int) { return pendingCall("CreateEvaluated"), std::unique_ptr<EvaluatedObject_c>{}; }
int ModelFilters_i::StoreFilterText(const std::string&) { return pendingCall("StoreFilterText"), 0; }
std::string ModelFilters_i::GetFilterText(int) { return pendingCall("GetFilterText"), std::string{}; }
std::string ModelFilters_i::GetViewFilterText(int) { return pendingCall("GetViewFilterText"), std::string{}; }
int ModelFilters_i::StoreText(const std::string&) { return pendingCall("StoreText"), 0; }
std::string ModelFilters_i::GetText(int, int) { return pendingCall("GetText"), std::string{}; }
bool ModelFilters_i::ListProperties(const std::string&, std::vector<PropertyName_s>&) { return pendingCall("ListProperties"), false; }
std::vector<ColourAttribute_s> ModelFilters_i::GetColourAttributes() { return pendingCall("GetColourAttributes"), std::vector<ColourAttribute_s>{}; }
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
int ModelDefinitions_i::DefineComponent(db_joint_c_tag&, int, const Ids_t&, const std::vector<Vector_c>&) { return pendingCall("DefineComponent"), 0; }
int ModelDefinitions_i::DefineCustomPart(const std::string&, const std::string&, const Ids_t&, const std::vector<Vector_c>&, bool) { return pendingCall("DefineCustomPart"), 0; }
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
bool ModelDefinitions_i::StoreDefinition(int, const std::string&, const geoTransformation_t&) { return pendingCall("StoreDefinition"), false; }
bool ModelDefinitions_i::UpdateInstance(int) { return pendingCall("UpdateInstance"), false; }
bool ModelDefinitions_i::RefreshParameters(int) { return pendingCall("RefreshParameters"), false; }
bool ModelDefinitions_i::HasPassword(const std::string&) { return pendingCall("HasPassword"), false; }
bool ModelDefinitions_i::CheckPassword(const std::string&, const std::string&) { return pendingCall("CheckPassword"), false; }
bool ModelDefinitions_i::SetPassword(const std::string&, const std::string&) { return pendingCall("SetPassword"), false; }
std::vector<ParameterRecord_s> ModelDefinitions_i::GetParameterRecords(int, int) { return pendingCall("GetParameterRecords"), std::vector<ParameterRecord_s>{}; }
bool ModelDefinitions_i::HasParameter(int, const std::string&) { return pendingCall("HasParameter"), false; }
int ModelDefinitions_i::GetNextParameterNumber(int, int) { return pendingCall("GetNextParameterNumber"), 0; }
bool ModelDefinitions_i::FindConstant(const std::string&, Value_t&) { return pendingCall("FindConstant"), false; }
bool ModelDefinitions_i::CreateDistances(int, int, int) { return pendingCall("CreateDistances"), false; }
int ModelDefinitions_i::CheckDefinition(int, std::string&) { return pendingCall("CheckDefinition"), 0; }
int ModelDefinitions_i::GetCurrentSketch() { return pendingCall("GetCurrentSketch"), 0; }
void ModelDefinitions_i::SetCurrentSketch(int) { pendingCall("SetCurrentSketch"); }
void ModelDefinitions_i::NotifyCrossSectionEditor(bool) { pendingCall("NotifyCrossSectionEditor"); }
bool ModelDefinitions_i::CopySketchBetweenStores(int, int, int) { return pendingCall("CopySketchBetweenStores"), false; }
SketchService_c& ModelDefinitions_i::Sketches() { pendingCall("Sketches"); static SketchService_c none; return none; }
int ModelDefinitions_i::StartPlugin(const std::string&, const PluginArguments_s&, int) { return pendingCall("StartPlugin"), 0; }
bool ModelDefinitions_i::IsPluginRunning() { return pendingCall("IsPluginRunning"), false; }
bool ModelDefinitions_i::ToPluginArgument(const macroParam_t&, PluginArguments_s&) { return pendingCall("ToPluginArgument"), false; }
bool ModelDefinitions_i::SetPluginArguments(const std::string&, const PluginArguments_s&) { return pendingCall("SetPluginArguments"), false; }
bool SharingHandler_c::Start(const std::string&) { return pendingCall("Start"), false; }
bool SharingHandler_c::Exclude() { return pendingCall("Exclude"), false; }
SharingResult_s SharingHandler_c::WriteOut(int, const std::string&, const std::string&) { return pendingCall("WriteOut"), SharingResult_s{}; }
SharingResult_s SharingHandler_c::CommitWriteOut(int, bool, const std::string&) { return pendingCall("CommitWriteOut"), SharingResult_s{}; }
SharingResult_s SharingHandler_c::ReadIn(int, const std::string&, ObjectCallback_t, ProfileCallback_t) { return pendingCall("ReadIn"), SharingResult_s{}; }
void SharingHandler_c::PrepareReadIn() { pendingCall("PrepareReadIn"); }
void SharingHandler_c::CommitReadIn(bool) { pendingCall("CommitReadIn"); }
bool SharingHandler_c::CreateBackup(const std::string&) { return pendingCall("CreateBackup"), false; }
bool SharingHandler_c::RestoreBackup(const std::string&) { return pendingCall("RestoreBackup"), false; }
bool SharingHandler_c::TakeText(const std::string&) { return pendingCall("TakeText"), false; }
bool SharingHandler_c::GiveText(std::string&) { return pendingCall("GiveText"), false; }
int PlanService_c::Find(const std::string&, int) { return pendingCall("Find"), 0; }
int PlanService_c::Create(const std::string&, int) { return pendingCall("Create"), 0; }
bool PlanService_c::Select(int) { return pendingCall("Select"), false; }
bool PlanService_c::Open(int) { return pendingCall("Open"), false; }
bool PlanService_c::Import(const std::string&) { return pendingCall("Import"), false; }
int PlanService_c::Execute(int) { return pendingCall("Execute"), 0; }
void PlanService_c::End(int) { pendingCall("End"); }
bool PlanService_c::Close(bool) { return pendingCall("Close"), false; }
int PlanService_c::Count(const PlanActions_t&) { return pendingCall("Count"), 0; }
bool PlanService_c::Accept(int, const PlanActions_t&) { return pendingCall("Accept"), false; }
int PlanService_c::AcceptAll(const PlanActions_t&) { return pendingCall("AcceptAll"), 0; }
bool PlanService_c::Reject(int) { return pendingCall("Reject"), false; }
int PlanService_c::RejectAll() { return pendingCall("RejectAll"), 0; }
bool PlanService_c::Ignore(int) { return pendingCall("Ignore"), false; }
bool PlanService_c::Unignore(int) { return pendingCall("Unignore"), false; }
unsigned PlanService_c::GetStatus(int) { return pendingCall("GetStatus"), 0; }
int PlanService_c::GetOpenPlan() const { return pendingCall("GetOpenPlan"), 0; }
std::unique_ptr<SharingHandler_c> ModelExchange_i::CreateSharingHandler() { return pendingCall("CreateSharingHandler"), std::unique_ptr<SharingHandler_c>{}; }
bool ModelExchange_i::GetSharingVersions(const std::string&, int&, int&) { return pendingCall("GetSharingVersions"), false; }
bool ModelExchange_i::IsShared() { return pendingCall("IsShared"), false; }
bool ModelExchange_i::HasRuntimeIds() { return pendingCall("HasRuntimeIds"), false; }
bool ModelExchange_i::CheckModel(const std::string&) { return pendingCall("CheckModel"), false; }
bool ModelExchange_i::ConvertToRuntimeIds() { return pendingCall("ConvertToRuntimeIds"), false; }
void ModelExchange_i::RefreshDerivedData() { pendingCall("RefreshDerivedData"); }
void ModelExchange_i::RefreshCatalogs() { pendingCall("RefreshCatalogs"); }
void ModelExchange_i::ResetCaches(int) { pendingCall("ResetCaches"); }
int ModelExchange_i::ImportModel(const std::string&, const std::function<bool(int definition)>&, unsigned&) { return pendingCall("ImportModel"), 0; }
int ModelExchange_i::CopyFromModel(const std::string&, const std::string&, bool, Ids_t&) { return pendingCall("CopyFromModel"), 0; }
bool ModelExchange_i::LoadComparison(const std::string&) { return pendingCall("LoadComparison"), false; }
void ModelExchange_i::CloseComparison() { pendingCall("CloseComparison"); }
unsigned ModelExchange_i::GetChangeFlags(int) { return pendingCall("GetChangeFlags"), 0; }
bool ModelExchange_i::IsKnownObject(int) { return pendingCall("IsKnownObject"), false; }
int ModelExchange_i::CompareDatabases(int, int) { return pendingCall("CompareDatabases"), 0; }
PlanService_c& ModelExchange_i::Plans() { pendingCall("Plans"); static PlanService_c none; return none; }
int ModelChecks_i::TestCollision(int, int, bool, int) { return pendingCall("TestCollision"), 0; }
bool ModelChecks_i::IsClashExempt(int, int) { return pendingCall("IsClashExempt"), false; }
bool ModelChecks_i::TestDistance(int, int, int, double) { return pendingCall("TestDistance"), false; }
void ModelChecks_i::SetBoltExtras(bool, double, bool, double) { pendingCall("SetBoltExtras"); }
void ModelChecks_i::FinishClashCheck() { pendingCall("FinishClashCheck"); }
bool ModelChecks_i::GetRequiredCover(int, double[6]) { return pendingCall("GetRequiredCover"), false; }
bool ModelChecks_i::FindDuplicates(std::span<const int>, int, Ids_t&, Ids_t&) { return pendingCall("FindDuplicates"), false; }
bool ModelChecks_i::WriteDistantObjects(const std::string&) { return pendingCall("WriteDistantObjects"), false; }
bool ModelChecks_i::MatchContent(std::span<const int>, std::span<const int>, ContentMatch_s&) { return pendingCall("MatchContent"), false; }
bool ModelChecks_i::AreRebarsValid() { return pendingCall("AreRebarsValid"), false; }
bool ModelChecks_i::IsRebarValid(int) { return pendingCall("IsRebarValid"), false; }
int RestraintValues_c::GetType(int, int) const { return pendingCall("GetType"), 0; }
void RestraintValues_c::SetType(int, int, int) { pendingCall("SetType"); }
double RestraintValues_c::GetSpring(int, int) const { return pendingCall("GetSpring"), 0.0; }
void RestraintValues_c::SetSpring(int, int, double) { pendingCall("SetSpring"); }
int RestraintValues_c::GetSupport(int) const { return pendingCall("GetSupport"), 0; }
void RestraintValues_c::SetSupport(int, int) { pendingCall("SetSupport"); }
Value_t RestraintValues_c::ToValue(const std::string&, const Value_t&, int) const { return pendingCall("ToValue"), Value_t{}; }
Value_t RestraintValues_c::ToText(const std::string&, const Value_t&, int) const { return pendingCall("ToText"), Value_t{}; }
bool ModelSettings_i::ParseList(const std::string&, std::vector<double>&, int, int) { return pendingCall("ParseList"), false; }
std::string ModelSettings_i::FormatList(std::span<const double>, int, int) { return pendingCall("FormatList"), std::string{}; }
std::string ModelSettings_i::ProfileToInternal(const std::string&) { return pendingCall("ProfileToInternal"), std::string{}; }
std::string ModelSettings_i::ProfileToCurrent(const std::string&) { return pendingCall("ProfileToCurrent"), std::string{}; }
std::string ModelSettings_i::ConvertProfileName(const std::string&) { return pendingCall("ConvertProfileName"), std::string{}; }
bool ModelSettings_i::NamedListExists(const std::string&) { return pendingCall("NamedListExists"), false; }
std::vector<std::string> ModelSettings_i::GetNamedList(const std::string&) { return pendingCall("GetNamedList"), std::vector<std::string>{}; }
bool ModelSettings_i::StoreNamedList(const std::string&, const std::vector<std::string>&) { return pendingCall("StoreNamedList"), false; }
std::string ModelSettings_i::GetListString(int) { return pendingCall("GetListString"), std::string{}; }
int ModelSettings_i::AddListString(const std::string&) { return pendingCall("AddListString"), 0; }
std::map<std::string, SurfacePattern_s> ModelSettings_i::GetSurfacePatterns() { return pendingCall("GetSurfacePatterns"), std::map<std::string, SurfacePattern_s>{}; }
bool ModelSettings_i::StoreSurfacePattern(const SurfacePattern_s&) { return pendingCall("StoreSurfacePattern"), false; }
void ModelSettings_i::GetColourRgb(int, int[3]) { pendingCall("GetColourRgb"); }
bool ModelSettings_i::DeleteStoredEntry(int, const std::string&) { return pendingCall("DeleteStoredEntry"), false; }
int ModelSettings_i::FindStoredEntry(int, const std::string&) { return pendingCall("FindStoredEntry"), 0; }
void ModelSettings_i::SetDefaultAdaptivity(int) { pendingCall("SetDefaultAdaptivity"); }
int ModelSettings_i::GetDefaultAdaptivity() { return pendingCall("GetDefaultAdaptivity"), 0; }
RestraintValues_c& ModelSettings_i::Restraints() { pendingCall("Restraints"); static RestraintValues_c none; return none; }
void ModelSettings_i::SetPoursShown(bool) { pendingCall("SetPoursShown"); }
bool ModelSettings_i::ArePoursShown() { return pendingCall("ArePoursShown"), false; }
int ModelSettings_i::GetImaginarySwitch() { return pendingCall("GetImaginarySwitch"), 0; }
int ModelSettings_i::SetImaginarySwitch(int) { return pendingCall("SetImaginarySwitch"), 0; }
bool ModelSettings_i::WriteUserSetup(std::ostream&) { return pendingCall("WriteUserSetup"), false; }
void ModelSettings_i::BeginUserSetup(int) { pendingCall("BeginUserSetup"); }
int ModelSettings_i::FindSetupName(const std::string&) { return pendingCall("FindSetupName"), 0; }
void ModelSettings_i::AddSetupReference(int, int) { pendingCall("AddSetupReference"); }
void ModelSettings_i::SetLoadCombinationDefaults(LoadCombinationDefaults_t) { pendingCall("SetLoadCombinationDefaults"); }
const LoadCombinationDefaults_t& ModelSettings_i::GetLoadCombinationDefaults() { pendingCall("GetLoadCombinationDefaults"); static LoadCombinationDefaults_t none; return none; }
std::string ReferenceService_c::NormaliseFile(const std::string&) { return pendingCall("NormaliseFile"), std::string{}; }
bool ReferenceService_c::WriteAttributes(int, const std::vector<std::pair<std::string, std::string>>&, const std::vector<std::pair<std::string, int>>&, const std::vector<std::pair<std::string, double>>&) { return pendingCall("WriteAttributes"), false; }
std::vector<ReferenceAttributes_s> ReferenceService_c::GetAttributes(std::span<const int>) { return pendingCall("GetAttributes"), std::vector<ReferenceAttributes_s>{}; }
bool ReferenceService_c::Compare(int, const std::string&, const bool[4]) { return pendingCall("Compare"), false; }
bool ReferenceService_c::SetState(int, const std::string&, int) { return pendingCall("SetState"), false; }
Ids_t ReferenceService_c::Named(std::span<const int>) { return pendingCall("Named"), Ids_t{}; }
bool ReferenceService_c::Update(int, int&, int) { return pendingCall("Update"), false; }
bool ReferenceService_c::Load(int) { return pendingCall("Load"), false; }
std::vector<Revision_s> RevisionService_c::Get(int) { return pendingCall("Get"), std::vector<Revision_s>{}; }
bool RevisionService_c::Add(int, const Revision_s&) { return pendingCall("Add"), false; }
bool RevisionService_c::Remove(int, const std::string&) { return pendingCall("Remove"), false; }
bool RevisionService_c::MakeCurrent(int, const std::string&) { return pendingCall("MakeCurrent"), false; }
Ids_t HierarchyService_c::GetChildren(int) { return pendingCall("GetChildren"), Ids_t{}; }
int HierarchyService_c::GetParent(int) { return pendingCall("GetParent"), 0; }
Ids_t ModelReferences_i::GetReferenceModels() { return pendingCall("GetReferenceModels"), Ids_t{}; }
Ids_t ModelReferences_i::GetReferenceModelsOf(const std::string&) { return pendingCall("GetReferenceModelsOf"), Ids_t{}; }
Ids_t ModelReferences_i::GetReferenceObjects(int) { return pendingCall("GetReferenceObjects"), Ids_t{}; }
std::unique_ptr<ReferenceService_c> ModelReferences_i::CreateReferenceService() { return pendingCall("CreateReferenceService"), std::unique_ptr<ReferenceService_c>{}; }
std::shared_ptr<const Intakor::ReferenceFile> ModelReferences_i::GetContent(int) { return pendingCall("GetContent"), std::shared_ptr<const Intakor::ReferenceFile>{}; }
bool ModelReferences_i::SetComparison(int, int, const std::string&) { return pendingCall("SetComparison"), false; }
void ModelReferences_i::RefreshReferences() { pendingCall("RefreshReferences"); }
void ModelReferences_i::RefreshReferenceViews() { pendingCall("RefreshReferenceViews"); }
void ModelReferences_i::LoadReferenceCache() { pendingCall("LoadReferenceCache"); }
std::unique_ptr<RevisionService_c> ModelReferences_i::CreateReferenceRevisions() { return pendingCall("CreateReferenceRevisions"), std::unique_ptr<RevisionService_c>{}; }
std::unique_ptr<HierarchyService_c> ModelReferences_i::CreateReferenceHierarchy() { return pendingCall("CreateReferenceHierarchy"), std::unique_ptr<HierarchyService_c>{}; }
void ModelTest_i::Set(const std::string&, int) { pendingCall("Set"); }
int ModelTest_i::Get(const std::string&) { return pendingCall("Get"), 0; }
void ModelTest_i::PrintCacheStatistics() { pendingCall("PrintCacheStatistics"); }
void ModelTest_i::DumpCacheStatistics() { pendingCall("DumpCacheStatistics"); }
void ModelTest_i::ClearCacheStatistics() { pendingCall("ClearCacheStatistics"); }
void ModelTest_i::ClearCache() { pendingCall("ClearCache"); }
bool ModelDiagnostics_i::CheckDatabase(const char*, int&, int&) { return pendingCall("CheckDatabase"), false; }
int ModelDiagnostics_i::CountProblems(int, int, int) { return pendingCall("CountProblems"), 0; }
bool ModelDiagnostics_i::WriteDump(const std::string&) { return pendingCall("WriteDump"), false; }
bool ModelDiagnostics_i::ReadDump() { return pendingCall("ReadDump"), false; }
bool ModelDiagnostics_i::CompactIds(int&, int&, int&, int&) { return pendingCall("CompactIds"), false; }
int ModelDiagnostics_i::AddCompactionCallback(const std::string&, IdMapCallback_t, int) { return pendingCall("AddCompactionCallback"), 0; }
bool ModelDiagnostics_i::RemoveCompactionCallback(int, const std::string&) { return pendingCall("RemoveCompactionCallback"), false; }
void ModelDiagnostics_i::PrintTables() { pendingCall("PrintTables"); }
void ModelDiagnostics_i::DropSolids() { pendingCall("DropSolids"); }
void ModelDiagnostics_i::PrintAdjacency(int) { pendingCall("PrintAdjacency"); }
void ModelDiagnostics_i::PrintUnfolding(int) { pendingCall("PrintUnfolding"); }
bool ModelDiagnostics_i::ClearHistory() { return pendingCall("ClearHistory"), false; }
int ModelDiagnostics_i::FindLargestIdBelow(int, bool) { return pendingCall("FindLargestIdBelow"), 0; }
int ModelDiagnostics_i::SetTestOrganisation(int) { return pendingCall("SetTestOrganisation"), 0; }
ModelTest_i* ModelDiagnostics_i::GetModelTestInterface() { return pendingCall("GetModelTestInterface"), nullptr; }
void ModelDiagnostics_i::SetPrintMessages(bool) { pendingCall("SetPrintMessages"); }
void ModelDiagnostics_i::SetSolidDebugType(int) { pendingCall("SetSolidDebugType"); }
int ModelDiagnostics_i::GetSolidDebugType() { return pendingCall("GetSolidDebugType"), 0; }
bool ModelDiagnostics_i::TestReadDifferences(int) { return pendingCall("TestReadDifferences"), false; }
bool ModelDiagnostics_i::TestReadFullFile(int) { return pendingCall("TestReadFullFile"), false; }
std::vector<FailedComponent_s> ModelDiagnostics_i::TakeFailedComponents() { return pendingCall("TakeFailedComponents"), std::vector<FailedComponent_s>{}; }
Ids_t ModelDiagnostics_i::TakeModifiedLocked() { return pendingCall("TakeModifiedLocked"), Ids_t{}; }
void ModelDiagnostics_i::ReportFailedComponent(const FailedComponent_s&) { pendingCall("ReportFailedComponent"); }
void ModelDiagnostics_i::ReportModifiedLocked(int) { pendingCall("ReportModifiedLocked"); }
void ModelDiagnostics_i::SetOperationReport(std::function<void()>) { pendingCall("SetOperationReport"); }
}  // namespace model
namespace db {
void Message_c::Post(int, int, int) { pendingCall("Post"); }
void Message_c::SetHandler(Handler_t) { pendingCall("SetHandler"); }
}  // namespace db
namespace numbering {
Lock_s::~Lock_s() { pendingCall("~Lock_s"); }
bool Numberer_c::Run(Settings_s&, std::span<const int>, std::shared_ptr<Lock_s>, NumbererFeedback_i*, const model::LockRetry_t&) { return pendingCall("Run"), false; }
}  // namespace numbering
bool SketchHistory_c::Undo() { return pendingCall("Undo"), false; }
bool SketchHistory_c::Redo() { return pendingCall("Redo"), false; }
void SketchHistory_c::Clear() { pendingCall("Clear"); }
Ids_t PositioningPlanes_c::Get() const { return pendingCall("Get"), Ids_t{}; }
bool PositioningPlanes_c::Create(int, double) { return pendingCall("Create"), false; }
bool PositioningPlanes_c::Remove(int) { return pendingCall("Remove"), false; }
void SketchService_c::UseDatabase(int) { pendingCall("UseDatabase"); }
void SketchService_c::RememberDatabase(int) { pendingCall("RememberDatabase"); }
void SketchService_c::RestoreDatabase(int) { pendingCall("RestoreDatabase"); }
std::shared_ptr<coSketchItem_c> SketchService_c::Find(int, int) { return pendingCall("Find"), std::shared_ptr<coSketchItem_c>{}; }
int SketchService_c::GetItemType(int) { return pendingCall("GetItemType"), 0; }
std::shared_ptr<coSketchItem_c> SketchService_c::Create(const std::string&) { return pendingCall("Create"), std::shared_ptr<coSketchItem_c>{}; }
bool SketchService_c::Insert(coSketchItem_c&, int) { return pendingCall("Insert"), false; }
bool SketchService_c::Remove(coSketchItem_c&, int) { return pendingCall("Remove"), false; }
bool SketchService_c::ItemChanged(coSketchItem_c&, int) { return pendingCall("ItemChanged"), false; }
void SketchService_c::AddObserver(std::shared_ptr<SketchObserver_i>) { pendingCall("AddObserver"); }
void SketchService_c::RemoveObserver(const std::string&) { pendingCall("RemoveObserver"); }
int SketchService_c::Classify(int) { return pendingCall("Classify"), 0; }
bool SketchService_c::Execute(coSketchItem_c&, int) { return pendingCall("Execute"), false; }
SketchHistory_c& SketchService_c::History(int) { pendingCall("History"); static SketchHistory_c none(0); return none; }
Ids_t SketchService_c::Copy(const Ids_t&, const Vector_c&) { return pendingCall("Copy"), Ids_t{}; }
bool SketchService_c::Move(const Ids_t&, const Vector_c&) { return pendingCall("Move"), false; }
bool SketchService_c::Rotate(const Ids_t&, const Vector_c&, double) { return pendingCall("Rotate"), false; }
Ids_t SketchService_c::Mirror(const Ids_t&, const Vector_c&, const Vector_c&) { return pendingCall("Mirror"), Ids_t{}; }
PositioningPlanes_c& SketchService_c::Planes(int) { pendingCall("Planes"); static PositioningPlanes_c none(0); return none; }
funCommandValidator_c* funCommandValidator_c::CreateInstance() { return pendingCall("CreateInstance"), nullptr; }
void funCommandValidator_c::DeleteInstance(funCommandValidator_c*) { pendingCall("DeleteInstance"); }
void funCommandValidator_c::Validate(std::span<const int>, int, int&, std::set<int>&) { pendingCall("Validate"); }
model::store::Value_t NcSettings_c::Get(const std::string&) const { return pendingCall("Get"), Value_t{}; }
void NcSettings_c::Set(const std::string&, const Value_t&) { pendingCall("Set"); }
const std::vector<std::string>& NcSettings_c::Lines(const std::string&) const { pendingCall("Lines"); static std::vector<std::string> none; return none; }
void NcSettings_c::SetLines(const std::string&, std::vector<std::string>) { pendingCall("SetLines"); }
void NcSettingsFiles_c::SetExtension(const std::string&) { pendingCall("SetExtension"); }
std::vector<std::string> NcSettingsFiles_c::List() const { return pendingCall("List"), std::vector<std::string>{}; }
bool NcSettingsFiles_c::Exists(const std::string&) const { return pendingCall("Exists"), false; }
bool NcSettingsFiles_c::Read(const std::string&, NcSettings_c&) const { return pendingCall("Read"), false; }
bool NcSettingsFiles_c::Write(const std::string&, NcSettings_c&) const { return pendingCall("Write"), false; }
bool NcSettingsFiles_c::Delete(const std::string&) const { return pendingCall("Delete"), false; }
namespace model::catalogs::welds::crosssection {
bool LoadFromFile(const std::string&) { return pendingCall("LoadFromFile"), false; }
bool WriteToFile(const std::string&) { return pendingCall("WriteToFile"), false; }
std::vector<std::string> Names() { return pendingCall("Names"), std::vector<std::string>{}; }
std::string Find(const std::string&) { return pendingCall("Find"), std::string{}; }
bool Store(const std::string&, const std::string&) { return pendingCall("Store"), false; }
}  // namespace model::catalogs::welds::crosssection
namespace libhistory {
void HistoryData_c::SetGuid(const std::string&) { pendingCall("SetGuid"); }
std::optional<int> HistoryData_c::GetModifyIndex() const { return pendingCall("GetModifyIndex"), std::optional<int>{}; }
std::string HistoryData_c::GetOwner() const { return pendingCall("GetOwner"), std::string{}; }
std::shared_ptr<HistoryManager_c> HistoryManager_c::GetInstance() { return pendingCall("GetInstance"), std::shared_ptr<HistoryManager_c>{}; }
void HistoryManager_c::SetModel(const std::string&, const unsigned*) { pendingCall("SetModel"); }
void HistoryManager_c::SetFolder(const std::string&) { pendingCall("SetFolder"); }
bool HistoryManager_c::Load(HistoryData_c&) { return pendingCall("Load"), false; }
int HistoryManager_c::GetIndex(const HistoryData_c&) { return pendingCall("GetIndex"), 0; }
bool HistoryManager_c::Clear() { return pendingCall("Clear"), false; }
bool HistoryManager_c::Append(const std::vector<Entry_s>&) { return pendingCall("Append"), false; }
}  // namespace libhistory
