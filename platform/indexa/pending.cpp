// Operations whose module is not built yet.
#include "fundora/pending_call.h"
#include "indexa/bolts.h"
#include "indexa/callbacks.h"
#include "indexa/catalogs.h"
#include "indexa/files.h"
#include "indexa/materials.h"
#include "indexa/profile_items.h"
#include "indexa/profile_manager.h"
#include "indexa/reinforcement.h"

// clang-format off
namespace catalogs {
// The comma operator finishes pendingCall before the value after it is formed, so the caller gets
// nullptr once that call returns. The text passed is the bare method name: this Get and those of
// ProfileCatalogs_i and MaterialCatalog_i hand over the same word, so it alone doesn't tell the
// class.
BoltCatalog_i* BoltCatalog_i::Get() { return pendingCall("Get"), nullptr; }
// The result type is spelled out because a plain {} can't stand as an operand of the comma
// operator. The caller gets an empty vector, so a loop over it runs zero times, but front() or [0]
// may not be used on it.
std::vector<double> BoltCatalog_i::GetSizes(const std::string&) { return pendingCall("GetSizes"), std::vector<double>(); }
std::vector<double> BoltCatalog_i::GetLengths(const std::string&, double) { return pendingCall("GetLengths"), std::vector<double>(); }
bool BoltCatalog_i::IsStudStandard(const std::string&) { return pendingCall("IsStudStandard"), false; }
// The double& has no name here and so can't be written. After the false result it holds what the
// caller put there, which means it must be initialised before the call if it is read later
// regardless of the result.
bool BoltCatalog_i::GetStudSize(const std::string&, double&) { return pendingCall("GetStudSize"), false; }
bool BoltCatalog_i::GetStudLength(const std::string&, double, double&) { return pendingCall("GetStudLength"), false; }
// The result is an int, not a bool, and the Assembly_s& keeps the caller's contents. Judge by the
// 0 and not by whether the record looks filled.
int BoltCatalog_i::GetAssemblyByName(Assembly_s&) { return pendingCall("GetAssemblyByName"), 0; }
int BoltCatalog_i::GetAssembly(Assembly_s&, const std::string&, bool) { return pendingCall("GetAssembly"), 0; }
bool BoltCatalog_i::FindScrew(Screw_s&, double, const std::string&, double) { return pendingCall("FindScrew"), false; }
bool BoltCatalog_i::GetScrew(const std::string&, Screw_s&) { return pendingCall("GetScrew"), false; }
bool BoltCatalog_i::GetScrewOfStandard(Screw_s&, int) { return pendingCall("GetScrewOfStandard"), false; }
// The vector isn't cleared: names from an earlier search stay in it although the count returned is
// 0. The feedback object isn't called either, so no message reaches the user through it.
int BoltCatalog_i::FindScrews(std::vector<std::string>&, const std::string&, const std::string&, common::MessageFeedback_i&) { return pendingCall("FindScrews"), 0; }
int BoltCatalog_i::FindAssemblies(std::vector<std::string>&, const std::string&, common::MessageFeedback_i&) { return pendingCall("FindAssemblies"), 0; }
// StandardLists_s() needs a default constructor. If the struct ever loses it, this line stops
// compiling together with the other lines that build their result in this way.
StandardLists_s BoltCatalog_i::GetStandardLists() { return pendingCall("GetStandardLists"), StandardLists_s(); }
// A false from a yes-or-no question like this one can't be told from a real "no" by the caller;
// the result has no third state.
bool BoltCatalog_i::HasNoNutsOrWashers(const std::string&) { return pendingCall("HasNoNutsOrWashers"), false; }
bool BoltCatalog_i::InsertScrew(const Screw_s&) { return pendingCall("InsertScrew"), false; }
bool BoltCatalog_i::InsertAssembly(const Assembly_s&) { return pendingCall("InsertAssembly"), false; }
// The record comes as const void*, so the compiler can't check what a caller passes. Nothing is
// read through the pointer here.
bool BoltCatalog_i::UpdateRecord(int, const void*) { return pendingCall("UpdateRecord"), false; }
bool BoltCatalog_i::DeleteRecord(int, const std::string&) { return pendingCall("DeleteRecord"), false; }
// The two trailing int& are results too and stay as they were, so a caller may use them only after
// a true, which doesn't come from this body.
bool BoltCatalog_i::SetAdditionalDistance(const std::string&, double, double, int, double, int&, int&) { return pendingCall("SetAdditionalDistance"), false; }
// The exports and imports return void, so a caller can't learn from the result that no record was
// written or read.
void BoltCatalog_i::ExportScrews(const std::vector<std::string>&, const std::string&) { pendingCall("ExportScrews"); }
void BoltCatalog_i::ExportAssemblies(const std::vector<std::string>&, const std::string&, bool) { pendingCall("ExportAssemblies"); }
void BoltCatalog_i::ImportScrews(const std::string&) { pendingCall("ImportScrews"); }
void BoltCatalog_i::ImportAssemblies(const std::string&) { pendingCall("ImportAssemblies"); }
int BoltCatalog_i::ListScrewsToFile(const std::string&) { return pendingCall("ListScrewsToFile"), 0; }
// There are two numbers to watch: the returned 0 and the int&, which keeps its old value. They
// need not agree after this call.
int BoltCatalog_i::ImportScrewsFromList(const std::string&, int&, common::MessageFeedback_i&) { return pendingCall("ImportScrewsFromList"), 0; }
bool BoltCatalog_i::ScrewsSavable() { return pendingCall("ScrewsSavable"), false; }
bool BoltCatalog_i::AssembliesSavable() { return pendingCall("AssembliesSavable"), false; }
bool BoltCatalog_i::SaveDatabase(const std::string&, const std::string&, int, int, common::MessageFeedback_i&) { return pendingCall("SaveDatabase"), false; }
// The pointer is dropped, not stored: no callback can arrive through it afterwards, and the caller
// still owns the object.
bool ProfileCatalogsCB_i::RegisterProfileCatalogsCB(ProfileCatalogsCB_i*) { return pendingCall("RegisterProfileCatalogsCB"), false; }
ProfileCatalogs_i* ProfileCatalogs_i::Get() { return pendingCall("Get"), nullptr; }
// Chains such as Get()->GetProfileManager()-> need a test at each step, because both links yield
// nullptr here.
ProfileManager_i* ProfileCatalogs_i::GetProfileManager() { return pendingCall("GetProfileManager"), nullptr; }
// The answer is a constant false, so code that polls until the catalogs are ready would wait
// without end.
bool ProfileCatalogs_i::IsReady() { return pendingCall("IsReady"), false; }
void ProfileCatalogs_i::ModelSavedAs() { pendingCall("ModelSavedAs"); }
bool ProfileCatalogs_i::IsFormula(const std::string&) { return pendingCall("IsFormula"), false; }
// This test and the float and integer ones below all say false for the same number. A caller that
// asks them in turn needs a branch for "none of these".
bool ProfileCatalogs_i::IsTextType(int) { return pendingCall("IsTextType"), false; }
bool ProfileCatalogs_i::IsFloatType(int) { return pendingCall("IsFloatType"), false; }
bool ProfileCatalogs_i::IsIntegerType(int) { return pendingCall("IsIntegerType"), false; }
MaterialCatalog_i* MaterialCatalog_i::Get() { return pendingCall("Get"), nullptr; }
mdbMaterialManager_i* MaterialCatalog_i::GetMaterialManager() { return pendingCall("GetMaterialManager"), nullptr; }
bool MaterialCatalog_i::IsReady() { return pendingCall("IsReady"), false; }
bool MaterialCatalog_i::GetMaterialType(const std::string&, int&) { return pendingCall("GetMaterialType"), false; }
// A density of 0.0 makes a weight multiplied by it 0 as well, and a division by it gives infinity
// or NaN. The number carries no sign of failure, unlike the bool results of GetProperty.
double MaterialCatalog_i::GetDensity(const std::string&, bool) { return pendingCall("GetDensity"), 0.0; }
// The type of the caller's variable picks the overload: a double& binds only to a double, so
// passing an int variable selects the next one instead of converting. The four overloads pass the
// same name to pendingCall.
bool MaterialCatalog_i::GetProperty(const std::string&, const std::string&, double&) { return pendingCall("GetProperty"), false; }
bool MaterialCatalog_i::GetProperty(const std::string&, const std::string&, int&) { return pendingCall("GetProperty"), false; }
bool MaterialCatalog_i::GetProperty(const std::string&, const std::string&, bool&) { return pendingCall("GetProperty"), false; }
bool MaterialCatalog_i::GetProperty(const std::string&, const std::string&, std::string&) { return pendingCall("GetProperty"), false; }
// Because the result is false, callers must not go on to use the catalogs as if they were open.
// CloseCatalogs below may still be called, as it has no state of its own to undo.
bool OpenCatalogs(const std::string&) { return pendingCall("OpenCatalogs"), false; }
void CloseCatalogs() { pendingCall("CloseCatalogs"); }
// The pointer isn't put into the state. sketchOutline in profile_data.cpp takes its source from
// TheState().sketches and gives an empty outline when that is null, so this call doesn't make
// sketched profiles drawable.
void SetSketchSource(SketchSource_i*) { pendingCall("SetSketchSource"); }
// Neither the outlines nor the double enter the result. sectionValues in profile_data.cpp would
// cache this default value like a computed one, and analysisValue treats an area of 0 or less as
// "no value".
SectionValues_s ComputeSectionValues(const Outlines_t&, double) { return pendingCall("ComputeSectionValues"), SectionValues_s(); }
// HasRules and FirstRule agree with each other, false and nullptr, so a walk that starts at
// FirstRule must accept an empty tree.
bool RuleTree_c::HasRules() { return pendingCall("HasRules"), false; }
const pdbProfileTreeRule_t* RuleTree_c::FirstRule() { return pendingCall("FirstRule"), nullptr; }
// The tree isn't copied or kept, so the caller's pointer remains the caller's to free and
// FirstRule doesn't return it afterwards.
bool RuleTree_c::SetTree(const pdbProfileTreeRule_t*) { return pendingCall("SetTree"), false; }
bool ProfileManager_i::IsLibraryProfile(const std::string&) { return pendingCall("IsLibraryProfile"), false; }
// The int* isn't dereferenced, so it makes no difference here whether the caller passes null or a
// variable.
bool ProfileManager_i::IsParametricProfile(const std::string&, int*) { return pendingCall("IsParametricProfile"), false; }
bool ProfileManager_i::IsSketchedProfile(const std::string&) { return pendingCall("IsSketchedProfile"), false; }
bool ProfileManager_i::IsMultiCSProfile(const std::string&) { return pendingCall("IsMultiCSProfile"), false; }
bool ProfileManager_i::IsParametricProfileName(const std::string&) { return pendingCall("IsParametricProfileName"), false; }
bool ProfileManager_i::IsValidProfileName(const std::string&) { return pendingCall("IsValidProfileName"), false; }
// With a constant false, a loop that counts up names until one is free would not end; such loops
// need a limit of their own.
bool ProfileManager_i::IsNameFree(const std::string&) { return pendingCall("IsNameFree"), false; }
int ProfileManager_i::GetDefinitionKind(const std::string&) { return pendingCall("GetDefinitionKind"), 0; }
bool ProfileManager_i::GetProfileType(const std::string&, int&) { return pendingCall("GetProfileType"), false; }
bool ProfileManager_i::GetProfileTypeAndSubType(const std::string&, int, int&, int&) { return pendingCall("GetProfileTypeAndSubType"), false; }
// The result is an empty string and not the name handed in. Code that assigns it back to its own
// variable loses the original text, so keep the input until the result has been checked. The two
// conversions below behave alike.
std::string ProfileManager_i::ConvertProfileName(const std::string&) { return pendingCall("ConvertProfileName"), std::string(); }
std::string ProfileManager_i::ProfileToInternal(const std::string&) { return pendingCall("ProfileToInternal"), std::string(); }
std::string ProfileManager_i::ProfileToCurrent(const std::string&) { return pendingCall("ProfileToCurrent"), std::string(); }
// All three outputs, the string and both vectors, keep their old contents, so parts of a name
// split earlier may still be in them.
bool ProfileManager_i::SplitProfileName(const std::string&, std::string&, std::vector<std::string>&, std::vector<std::string>&) { return pendingCall("SplitProfileName"), false; }
bool ProfileManager_i::ParseParametricName(const std::string&, const std::string&, std::vector<pdbProfileValue_t>&) { return pendingCall("ParseParametricName"), false; }
bool ProfileManager_i::GetNameTemplate(int, int, std::string&) { return pendingCall("GetNameTemplate"), false; }
bool ProfileManager_i::GetParametricPrefixes(std::vector<std::string>&, int, int) { return pendingCall("GetParametricPrefixes"), false; }
std::string ProfileManager_i::GetParametricProfilePrefix(const std::string&) { return pendingCall("GetParametricProfilePrefix"), std::string(); }
std::string ProfileManager_i::GetParametricProfilePrefix(int) { return pendingCall("GetParametricProfilePrefix"), std::string(); }
// The elements are pairs of name and unsigned number. An empty list here looks the same as a
// catalog without profiles.
std::vector<std::pair<std::string, unsigned>> ProfileManager_i::ListProfiles(int) { return pendingCall("ListProfiles"), std::vector<std::pair<std::string, unsigned>>(); }
std::vector<std::string> ProfileManager_i::GetMultiCSProfileNames() { return pendingCall("GetMultiCSProfileNames"), std::vector<std::string>(); }
// profile_data.cpp has a body for this signature as well, as it has for the property, sub type and
// cross section queries. C++ allows one definition of a non-inline method in a program, so only
// one of the two bodies may be linked in.
bool ProfileManager_i::GetProfileData(const std::string&, ProfileData_s&) { return pendingCall("GetProfileData"), false; }
// As with the materials, the caller's variable type selects among four overloads. The last int is
// the cross section, which profile_data.cpp counts from 1.
bool ProfileManager_i::GetProfileProperty(const std::string&, const std::string&, double&, int) { return pendingCall("GetProfileProperty"), false; }
bool ProfileManager_i::GetProfileProperty(const std::string&, const std::string&, int&, int) { return pendingCall("GetProfileProperty"), false; }
bool ProfileManager_i::GetProfileProperty(const std::string&, const std::string&, bool&, int) { return pendingCall("GetProfileProperty"), false; }
bool ProfileManager_i::GetProfileProperty(const std::string&, const std::string&, std::string&, int) { return pendingCall("GetProfileProperty"), false; }
bool ProfileManager_i::GetProfileProperties(int, const std::string&, int, std::vector<pdbProfileParameter_t>&) { return pendingCall("GetProfileProperties"), false; }
bool ProfileManager_i::GetDefaultProperties(int, int, std::vector<pdbProfileParameter_t>&) { return pendingCall("GetDefaultProperties"), false; }
// GetSubTypeDescription in profile_data.cpp searches this list, so with an empty one it would find
// no text for any number.
std::vector<SubType_s> ProfileManager_i::GetSubTypes(int) { return pendingCall("GetSubTypes"), std::vector<SubType_s>(); }
std::string ProfileManager_i::GetSubTypeBitmap(int, int) { return pendingCall("GetSubTypeBitmap"), std::string(); }
std::string ProfileManager_i::GetSubTypeDescription(int, int) { return pendingCall("GetSubTypeDescription"), std::string(); }
// 0.0 is also what profile_data.cpp returns for a text it can't resolve, so callers that already
// treat 0 as "unknown profile" need no further case.
double ProfileManager_i::GetCrossSectionArea(const std::string&, int) { return pendingCall("GetCrossSectionArea"), 0.0; }
// The vector isn't cleared on this false result, so places from an earlier profile may still stand
// in it.
bool ProfileManager_i::GetCrossSectionLocations(const std::string&, std::vector<double>&) { return pendingCall("GetCrossSectionLocations"), false; }
bool ProfileManager_i::GetCrossSections(const std::string&, double, int, double, Outlines_t&) { return pendingCall("GetCrossSections"), false; }
// The pointer returned is empty, and the caller has to test it before the first use. The factory
// for several cross sections below gives the same.
std::unique_ptr<pdbProfileItem_c> ProfileManager_i::CreateProfileItem() { return pendingCall("CreateProfileItem"), std::unique_ptr<pdbProfileItem_c>(); }
std::unique_ptr<pdbProfileItem_c> ProfileManager_i::CreateMultiCSProfileItem() { return pendingCall("CreateMultiCSProfileItem"), std::unique_ptr<pdbProfileItem_c>(); }
// This one fills an item the caller already owns and reports by bool, while GetProfileByName below
// hands over a new item and reports by an empty pointer.
bool ProfileManager_i::GetProfileItem(pdbProfileItem_c&, const std::string&) { return pendingCall("GetProfileItem"), false; }
std::unique_ptr<pdbProfileItem_c> ProfileManager_i::GetProfileByName(const std::string&) { return pendingCall("GetProfileByName"), std::unique_ptr<pdbProfileItem_c>(); }
std::unique_ptr<pdbProfileItem_c> ProfileManager_i::GetMultiCSProfileItem(const std::string&) { return pendingCall("GetMultiCSProfileItem"), std::unique_ptr<pdbProfileItem_c>(); }
bool ProfileManager_i::AddProfile(const pdbProfileItem_c&) { return pendingCall("AddProfile"), false; }
bool ProfileManager_i::UpdateProfile(const pdbProfileItem_c&) { return pendingCall("UpdateProfile"), false; }
bool ProfileManager_i::DeleteProfile(const std::string&) { return pendingCall("DeleteProfile"), false; }
// The trailing std::string& stays unchanged. It must not be shown or used as a name unless the
// call returned true.
bool ProfileManager_i::AddProfileItem(const std::string&, int, int, std::string&) { return pendingCall("AddProfileItem"), false; }
bool ProfileManager_i::AddProfileItemFrom(const std::string&, const std::string&, int, int, std::string&) { return pendingCall("AddProfileItemFrom"), false; }
bool ProfileManager_i::MakeCopyName(const std::string&, const std::string&, std::string&) { return pendingCall("MakeCopyName"), false; }
bool ProfileManager_i::CopyProfileItem(const std::string&, const std::string&) { return pendingCall("CopyProfileItem"), false; }
bool ProfileManager_i::AddCrossSection(const std::string&, int) { return pendingCall("AddCrossSection"), false; }
bool ProfileManager_i::DeleteCrossSection(const std::string&, int) { return pendingCall("DeleteCrossSection"), false; }
// A span only points at the caller's entries. They aren't read or kept here, so the array may go
// as soon as the call returns.
bool ProfileManager_i::InsertProfiles(std::span<const ProfileEntry_s>) { return pendingCall("InsertProfiles"), false; }
std::vector<PropertyDefinition> ProfileManager_i::GetPropertyDefinitions() { return pendingCall("GetPropertyDefinitions"), std::vector<PropertyDefinition>(); }
bool ProfileManager_i::FindPropertyDefinition(const std::string&, PropertyDefinition&) { return pendingCall("FindPropertyDefinition"), false; }
// The definition is taken by non-const reference, in contrast to OverwritePropertyDefinition, so
// the signature allows a change to the caller's object; this body makes none.
bool ProfileManager_i::AddPropertyDefinition(PropertyDefinition&) { return pendingCall("AddPropertyDefinition"), false; }
bool ProfileManager_i::OverwritePropertyDefinition(const PropertyDefinition&) { return pendingCall("OverwritePropertyDefinition"), false; }
bool ProfileManager_i::DeletePropertyDefinition(int) { return pendingCall("DeletePropertyDefinition"), false; }
// The result is a shared_ptr and not a unique_ptr as for the profile items, so several holders may
// keep one section. Here it is empty.
std::shared_ptr<pdbUserCrossSection_c> ProfileManager_i::CreateUserCrossSection() { return pendingCall("CreateUserCrossSection"), std::shared_ptr<pdbUserCrossSection_c>(); }
bool ProfileManager_i::FindUserCrossSectionId(const std::string&, int&) { return pendingCall("FindUserCrossSectionId"), false; }
// The result is a number, not a bool. Don't file a section under the 0 that comes back, since
// nothing has been added for it.
int ProfileManager_i::AddUserCrossSection(const std::string&, const pdbUserCrossSection_c&) { return pendingCall("AddUserCrossSection"), 0; }
bool ProfileManager_i::DeleteUserCrossSection(const std::string&) { return pendingCall("DeleteUserCrossSection"), false; }
std::vector<std::pair<int, std::string>> ProfileManager_i::ListUserCrossSections(const std::string&) { return pendingCall("ListUserCrossSections"), std::vector<std::pair<int, std::string>>(); }
std::vector<int> ProfileManager_i::GetPointNumbers(const std::string&) { return pendingCall("GetPointNumbers"), std::vector<int>(); }
bool ProfileManager_i::GetPoint(const std::string&, int, CrossSectionPoint&) { return pendingCall("GetPoint"), false; }
bool ProfileManager_i::UpdatePoint(const CrossSectionPoint&) { return pendingCall("UpdatePoint"), false; }
bool ProfileManager_i::GetUserCrossSectionDescription(int, int, std::string&) { return pendingCall("GetUserCrossSectionDescription"), false; }
bool ProfileManager_i::HasUserCrossSection(const std::string&, int, int&) { return pendingCall("HasUserCrossSection"), false; }
// The same 0 comes back each time. Code that adds one to find the next number would get 1 again
// and again.
int ProfileManager_i::GetLastUserProfileNumber() { return pendingCall("GetLastUserProfileNumber"), 0; }
bool ProfileManager_i::UserProfileExists(const std::string&) { return pendingCall("UserProfileExists"), false; }
bool ProfileManager_i::AddUserProfilePoint(const CrossSectionPoint&) { return pendingCall("AddUserProfilePoint"), false; }
bool ProfileManager_i::UpdateUserProfile(int) { return pendingCall("UpdateUserProfile"), false; }
bool ProfileManager_i::UpdateUserProfiles() { return pendingCall("UpdateUserProfiles"), false; }
// Two numbers are handed out by reference, and neither is set, so both need the true result before
// they are used.
bool ProfileManager_i::FindSketch(const std::string&, int&, int&) { return pendingCall("FindSketch"), false; }
bool ProfileManager_i::AddSketchAsCrossSection(int, const std::string&) { return pendingCall("AddSketchAsCrossSection"), false; }
bool ProfileManager_i::ReplaceCrossSectionWithSketch(int, const std::string&) { return pendingCall("ReplaceCrossSectionWithSketch"), false; }
bool ProfileManager_i::RemoveCrossSection(const std::string&, bool) { return pendingCall("RemoveCrossSection"), false; }
void ProfileManager_i::PrepareSketchStore() { pendingCall("PrepareSketchStore"); }
bool ProfileManager_i::GetParametricCrossSectionName(int, std::string&) { return pendingCall("GetParametricCrossSectionName"), false; }
bool ProfileManager_i::FindParametricCrossSection(const std::string&, int&) { return pendingCall("FindParametricCrossSection"), false; }
std::unique_ptr<ProfileTree_c> ProfileManager_i::GetProfileTree(const std::string&, bool) { return pendingCall("GetProfileTree"), std::unique_ptr<ProfileTree_c>(); }
std::unique_ptr<RuleTree_c> ProfileManager_i::GetRuleTree() { return pendingCall("GetRuleTree"), std::unique_ptr<RuleTree_c>(); }
// The stream isn't touched: its read position and error flags are those from before the call.
std::unique_ptr<pdbProfileTreeRule_t> ProfileManager_i::ReadRuleItems(std::istream&) { return pendingCall("ReadRuleItems"), std::unique_ptr<pdbProfileTreeRule_t>(); }
// The tree comes in by value, so a caller must move it in and gives it up for good. The
// parameter's destructor frees it, and what comes back is an empty pointer, not the tree that was
// passed.
std::unique_ptr<pdbProfileTreeRule_t> ProfileManager_i::PrepareRuleTree(std::unique_ptr<pdbProfileTreeRule_t>) { return pendingCall("PrepareRuleTree"), std::unique_ptr<pdbProfileTreeRule_t>(); }
// Nothing is stored, so ReleaseCatalogState below has nothing to give back. Code that brackets a
// change with the two must check this result before it relies on a way back.
bool ProfileManager_i::StoreCatalogState() { return pendingCall("StoreCatalogState"), false; }
bool ProfileManager_i::ReleaseCatalogState() { return pendingCall("ReleaseCatalogState"), false; }
bool ProfileManager_i::NotifySaved() { return pendingCall("NotifySaved"), false; }
// False tells a caller that asks before closing that there is nothing to save, although that
// hasn't been looked up.
bool ProfileManager_i::HasUnsavedChanges() { return pendingCall("HasUnsavedChanges"), false; }
// The literal 0 becomes a uint64_t. Two calls give equal numbers, so a caller that compares
// revisions to notice changes will see none.
uint64_t ProfileManager_i::Revision() { return pendingCall("Revision"), 0; }
bool ProfileManager_i::MayImport() { return pendingCall("MayImport"), false; }
bool ProfileManager_i::SaveToFile(const std::string&) { return pendingCall("SaveToFile"), false; }
bool ProfileManager_i::RegisterParametricProfile(const ClbItem_s&) { return pendingCall("RegisterParametricProfile"), false; }
bool ProfileManager_i::MarkParametricProfile(const std::string&, int) { return pendingCall("MarkParametricProfile"), false; }
bool ProfileManager_i::GetClbProfileExportInfo(const std::string&, ClbProfileExportInfo_s&) { return pendingCall("GetClbProfileExportInfo"), false; }
// A reference is returned, so the empty vector has to outlive the call. The static is built on the
// first call and lasts to the end of the program; a temporary would leave the caller with a
// dangling reference. The comma expression passes none on as the object itself, not as a copy.
const std::vector<Rebar_s>& RebarCatalog_i::All() { static const std::vector<Rebar_s> none; return pendingCall("All"), none; }
// The pointer result has no owner to free it; nullptr means that no such bar was found.
const Rebar_s* RebarCatalog_i::Find(const std::string&, const std::string&, int, double) { return pendingCall("Find"), nullptr; }
std::unique_ptr<CatalogTree_s> RebarCatalog_i::BuildTree() { return pendingCall("BuildTree"), std::unique_ptr<CatalogTree_s>(); }
bool RebarCatalog_i::GetBendingRadius(const std::string&, const std::string&, int, double&) { return pendingCall("GetBendingRadius"), false; }
// The span has a fixed extent of six, so an array of another length is turned down by the
// compiler. The values aren't read here.
int RebarCatalog_i::GetUsage(const std::string&, const std::string&, double, std::span<const double, 6>) { return pendingCall("GetUsage"), 0; }
// A reference to an array of exactly three doubles: a pointer or a shorter array doesn't compile.
// The three numbers keep the caller's values after false.
bool RebarCatalog_i::GetHookValues(int, const Rebar_s&, double (&)[3]) { return pendingCall("GetHookValues"), false; }
// The element type differs from that of the bars, so this needs a static vector of its own, with
// the same lifetime rule.
const std::vector<Mesh_s>& MeshCatalog_i::All() { static const std::vector<Mesh_s> none; return pendingCall("All"), none; }
const Mesh_s* MeshCatalog_i::Find(const std::string&, const std::string&) { return pendingCall("Find"), nullptr; }
std::unique_ptr<CatalogTree_s> MeshCatalog_i::BuildTree() { return pendingCall("BuildTree"), std::unique_ptr<CatalogTree_s>(); }
bool MeshCatalog_i::Equals(const Mesh_s&) { return pendingCall("Equals"), false; }
bool MeshCatalog_i::Exists(const std::string&, const std::string&) { return pendingCall("Exists"), false; }
// Free functions give access to the bars and meshes, and both return nullptr, so a caller must
// test the pointer before it reaches for All or Find.
RebarCatalog_i* GetRebarCatalog() { return pendingCall("GetRebarCatalog"), nullptr; }
MeshCatalog_i* GetMeshCatalog() { return pendingCall("GetMeshCatalog"), nullptr; }
}  // namespace catalogs
namespace catalogs::options {
// The option object isn't kept, so its owner may destroy it without telling this namespace.
bool SetInstance(common::Option_i*) { return pendingCall("SetInstance"), false; }
}  // namespace catalogs::options
namespace model::catalogs {
// An empty vector is also what a file without profiles would suggest; the signature has no way to
// tell the two apart.
std::vector<std::string> LoadClbProfilesFromFile(const std::string&) { return pendingCall("LoadClbProfilesFromFile"), std::vector<std::string>(); }
void WriteClbProfileToFile(const ClbProfileExportInfo_s&, const std::string&) { pendingCall("WriteClbProfileToFile"); }
void WriteClbProfilesToFile(std::span<const ClbProfileExportInfo_s>, const std::string&) { pendingCall("WriteClbProfilesToFile"); }
std::unique_ptr<ClbReader_i> CreateClbReader() { return pendingCall("CreateClbReader"), std::unique_ptr<ClbReader_i>(); }
// Neither a result nor an output parameter exists, so a caller that needs to know whether bars
// were loaded must ask the catalog itself.
void LoadRebarDatabaseFromFile(const std::string&) { pendingCall("LoadRebarDatabaseFromFile"); }
void WriteRebarDatabaseToFile(const std::string&) { pendingCall("WriteRebarDatabaseToFile"); }
void WriteRebarDataItemToFile(const std::string&, const std::string&, int, const std::string&) { pendingCall("WriteRebarDataItemToFile"); }
void WriteRebarDefinitionToFolder(const std::string&, const std::string&, const std::string&) { pendingCall("WriteRebarDefinitionToFolder"); }
// The bool& keeps the value it had, so set it before the call; otherwise reading it afterwards is
// undefined.
void AppendRebarDefinitionsFromFolder(const std::string&, bool&) { pendingCall("AppendRebarDefinitionsFromFolder"); }
void LoadMeshDatabaseFromFile(const std::string&) { pendingCall("LoadMeshDatabaseFromFile"); }
void WriteMeshDatabaseToFile(const std::string&) { pendingCall("WriteMeshDatabaseToFile"); }
void WriteMeshDataItemToFile(const std::string&, const std::string&, const std::string&) { pendingCall("WriteMeshDataItemToFile"); }
// The leading :: is needed: inside model::catalogs the plain name catalogs means this inner
// namespace, and Mesh_s would be looked up there instead of in the outer one.
void WriteMeshDataItemsToFile(std::span<const ::catalogs::Mesh_s>, const std::string&) { pendingCall("WriteMeshDataItemsToFile"); }
}  // namespace model::catalogs
// From here on the code is outside both namespaces, so their types need the prefix catalogs::, as
// in Value_t further down. The empty pointer has to be tested before use.
std::unique_ptr<mdbMaterialItem_i> mdbMaterialManager_i::GetMaterialItem(const std::string&) { return pendingCall("GetMaterialItem"), std::unique_ptr<mdbMaterialItem_i>(); }
std::unique_ptr<mdbMaterialItem_i> mdbMaterialManager_i::CreateMaterialItem() { return pendingCall("CreateMaterialItem"), std::unique_ptr<mdbMaterialItem_i>(); }
// The items are shared_ptr, so a caller may keep one beyond the list it came in. The list is empty
// here.
std::vector<std::shared_ptr<mdbMaterialItem_i>> mdbMaterialManager_i::GetMaterialItems() { return pendingCall("GetMaterialItems"), std::vector<std::shared_ptr<mdbMaterialItem_i>>(); }
// The found name would come through the second string; after false it still holds the caller's
// text and not a corrected spelling.
bool mdbMaterialManager_i::FindMaterialName(const std::string&, std::string&) { return pendingCall("FindMaterialName"), false; }
bool mdbMaterialManager_i::AddMaterialItem(const std::string&, int, std::string&) { return pendingCall("AddMaterialItem"), false; }
bool mdbMaterialManager_i::InsertMaterialItem(const mdbMaterialItem_i&) { return pendingCall("InsertMaterialItem"), false; }
bool mdbMaterialManager_i::UpdateMaterialItem(const mdbMaterialItem_i&) { return pendingCall("UpdateMaterialItem"), false; }
bool mdbMaterialManager_i::RemoveMaterialItem(const mdbMaterialItem_i&) { return pendingCall("RemoveMaterialItem"), false; }
bool mdbMaterialManager_i::DeleteMaterialItem(const std::string&) { return pendingCall("DeleteMaterialItem"), false; }
bool mdbMaterialManager_i::RenameMaterialItem(const std::string&, const std::string&) { return pendingCall("RenameMaterialItem"), false; }
bool mdbMaterialManager_i::CopyMaterialItem(const std::string&, const std::string&) { return pendingCall("CopyMaterialItem"), false; }
bool mdbMaterialManager_i::MaterialExists(const std::string&) { return pendingCall("MaterialExists"), false; }
bool mdbMaterialManager_i::IsMaterialNameOk(const std::string&) { return pendingCall("IsMaterialNameOk"), false; }
bool mdbMaterialManager_i::GetMaterialPropertyNames(const std::string&, std::vector<std::string>&) { return pendingCall("GetMaterialPropertyNames"), false; }
std::vector<mdbPropertyDefinition_t> mdbMaterialManager_i::GetPropertyDefinitions() { return pendingCall("GetPropertyDefinitions"), std::vector<mdbPropertyDefinition_t>(); }
bool mdbMaterialManager_i::GetPropertyDefinition(const std::string&, mdbPropertyDefinition_t&) { return pendingCall("GetPropertyDefinition"), false; }
bool mdbMaterialManager_i::AddPropertyDefinition(mdbPropertyDefinition_t&) { return pendingCall("AddPropertyDefinition"), false; }
bool mdbMaterialManager_i::UpdatePropertyDefinition(const mdbPropertyDefinition_t&) { return pendingCall("UpdatePropertyDefinition"), false; }
bool mdbMaterialManager_i::DeletePropertyDefinition(int) { return pendingCall("DeletePropertyDefinition"), false; }
// This result is an int, whereas SaveDatabase of the bolts returns a bool. Don't test both with
// the same condition without knowing what 0 means to the caller.
int mdbMaterialManager_i::SaveDatabase(const std::string&) { return pendingCall("SaveDatabase"), 0; }
// Begin, Restore and End each return false and keep no state between them, so changes made after
// this call can't be rolled back by RestoreMaterialEditing. The same goes for the three calls for
// property definitions below.
bool mdbMaterialManager_i::BeginMaterialEditing() { return pendingCall("BeginMaterialEditing"), false; }
bool mdbMaterialManager_i::RestoreMaterialEditing() { return pendingCall("RestoreMaterialEditing"), false; }
bool mdbMaterialManager_i::EndMaterialEditing() { return pendingCall("EndMaterialEditing"), false; }
bool mdbMaterialManager_i::BeginPropertyDefinitionEditing() { return pendingCall("BeginPropertyDefinitionEditing"), false; }
bool mdbMaterialManager_i::RestorePropertyDefinitions() { return pendingCall("RestorePropertyDefinitions"), false; }
bool mdbMaterialManager_i::CommitPropertyDefinitions() { return pendingCall("CommitPropertyDefinitions"), false; }
// SectionSymbols_c::Get in profile_data.cpp takes nullptr as "not stored" and falls back to the
// family's default. With this body, sizes kept in a section therefore have no effect on outlines.
const catalogs::Value_t* pdbCrossSection_c::Find(const std::string&) const { return pendingCall("Find"), nullptr; }
bool pdbCrossSection_c::GetUserCrossSectionName(int, std::string&) const { return pendingCall("GetUserCrossSectionName"), false; }
bool pdbProfileItem_c::SetType(int, int) { return pendingCall("SetType"), false; }
bool pdbProfileItem_c::GetType(int, int&, int&) const { return pendingCall("GetType"), false; }
bool pdbProfileItem_c::SetCoordinate(double, int) { return pendingCall("SetCoordinate"), false; }
// placeOf in profile_data.cpp uses this number as the place along the part, so with 0.0 each cross
// section of an item would be measured at the start.
double pdbProfileItem_c::GetCoordinate(int) const { return pendingCall("GetCoordinate"), 0.0; }
// The setters leave the item as it was, so a value written through SetNumber or SetText isn't
// found again by GetProperty.
bool pdbProfileItem_c::SetProperty(const std::string&, int, const catalogs::Value_t&) { return pendingCall("SetProperty"), false; }
bool pdbProfileItem_c::SetText(const std::string&, int, const std::string&) { return pendingCall("SetText"), false; }
bool pdbProfileItem_c::SetNumber(const std::string&, int, double) { return pendingCall("SetNumber"), false; }
bool pdbProfileItem_c::SetInteger(const std::string&, int, int) { return pendingCall("SetInteger"), false; }
bool pdbProfileItem_c::SetFlag(const std::string&, int, bool) { return pendingCall("SetFlag"), false; }
// Value_t is a variant, and a default one holds its first alternative. It can't say "absent", so a
// caller has to find that out in another way.
catalogs::Value_t pdbProfileItem_c::GetProperty(const std::string&, int) const { return pendingCall("GetProperty"), catalogs::Value_t(); }
bool pdbProfileItem_c::GetPropertyKind(const std::string&, int, int&) const { return pendingCall("GetPropertyKind"), false; }
bool pdbProfileItem_c::GetParameters(int, int, std::vector<pdbProfileParameter_t>&) const { return pendingCall("GetParameters"), false; }
