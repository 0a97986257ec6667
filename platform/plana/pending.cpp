// Operations whose module is not built yet.
#include "fundora/pending_call.h"
#include "plana/callbacks.h"
#include "plana/drawer.h"
#include "plana/drawings.h"
#include "plana/presentation_factory.h"
#include "plana/presentation_file.h"
#include "plana/presentation_model.h"

// clang-format off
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
auto drawings::DrawingCreation_i::CreateMultiDrawing(const void*) -> std::unique_ptr<drMultiDrawing_c> { return pendingCall("CreateMultiDrawing"), std::unique_ptr<drMultiDrawing_c>{}; }
auto drawings::DrawingCreation_i::GetCloner(const std::string&) -> std::unique_ptr<DrawingCloner_i> { return pendingCall("GetCloner"), std::unique_ptr<DrawingCloner_i>{}; }
int drawings::DrawingCreation_i::CloneDrawing(int, int, const DrawingCloningOptions&, DrawingCloningFeedback_i*) { return pendingCall("CloneDrawing"), 0; }
auto drawings::DrawingCreation_i::CloneBook() -> DrawingCloneBook_c& { static DrawingCloneBook_c none{}; return pendingCall("CloneBook"), none; }
auto drawings::DrawingTexts_i::GetTextFileSize(const std::string&, const drFont_c&) -> drSize_s { return pendingCall("GetTextFileSize"), drSize_s{}; }
auto drawings::DrawingTexts_i::GetEmbeddedObjectSize(const std::string&, double, double) -> drSize_s { return pendingCall("GetEmbeddedObjectSize"), drSize_s{}; }
bool drawings::DrawingTexts_i::CheckFont(std::string&) { return pendingCall("CheckFont"), false; }
bool drawings::DrawingTexts_i::HasAutomaticSideMarks() { return pendingCall("HasAutomaticSideMarks"), false; }
bool drawings::DrawingTexts_i::IsMarkKey(const char*) { return pendingCall("IsMarkKey"), false; }
int drawings::DrawingTexts_i::GetAngleFlag(int) { return pendingCall("GetAngleFlag"), 0; }
void drawings::DrawingTexts_i::SetMarkDimensionFormat(const void*) { pendingCall("SetMarkDimensionFormat"); }
void drawings::DrawingTexts_i::SetRebarDimensionMark(const std::string&, int, double, const std::string&) { pendingCall("SetRebarDimensionMark"); }
void drawings::DrawingTexts_i::ClearFollowFlags(drDimension_s&, unsigned) { pendingCall("ClearFollowFlags"); }
void drawings::DrawingResources_i::DrawBuiltInHatch(int, const Vector_c (&)[4], int) { pendingCall("DrawBuiltInHatch"); }
void drawings::DrawingResources_i::DrawHatchSample(int, const Vector_c (&)[4], int, double, double, double, double) { pendingCall("DrawHatchSample"); }
bool drawings::DrawingGraphics_i::GetGridLabelGeometry(grclaGridLine_c&, const Vector_c (&)[2], const Vector_c (&)[2], const bool (&)[2], drGridLabel_s (&)[2]) { return pendingCall("GetGridLabelGeometry"), false; }
void drawings::DrawingGraphics_i::StartDebugLog(const std::string&) { pendingCall("StartDebugLog"); }
void drawings::DrawingGraphics_i::SetMessageLog(bool, const std::string&) { pendingCall("SetMessageLog"); }
void drawings::DrawingGraphics_i::SaveMessageLog() { pendingCall("SaveMessageLog"); }
void drawings::DrawingGraphics_i::CreatePreview(const char*) { pendingCall("CreatePreview"); }
