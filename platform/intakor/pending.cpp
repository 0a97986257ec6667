// Operations whose module is not built yet.
#include "fundora/pending_call.h"
#include "intakor/foreign_object.h"

// clang-format off
auto Intakor::ReferenceFile::Open(const std::string&, const ImportOptions_s&, const Progress_t&, std::string*) -> std::shared_ptr<const ReferenceFile> { return pendingCall("Open"), std::shared_ptr<const ReferenceFile>{}; }
// The comma operator runs pendingCall first and then yields the value behind it, so one expression
// makes that call and still gives a result. Null is also the answer for an identifier that belongs
// to no open file.
auto Intakor::ReferenceFile::Find(int) -> std::shared_ptr<const ReferenceFile> { return pendingCall("Find"), std::shared_ptr<const ReferenceFile>{}; }
void Intakor::ReferenceFile::RemoveOldCache(uint64_t) { pendingCall("RemoveOldCache"); }
// The result is a reference, so it needs an object that outlives the call. A static inside a
// function is made once, on the first call, even when several threads arrive together.
auto Intakor::ReferenceFile::GetPath() const -> const std::string& { static const std::string none{}; return pendingCall("GetPath"), none; }
int Intakor::ReferenceFile::GetFormat() const { return pendingCall("GetFormat"), 0; }
auto Intakor::ReferenceFile::GetHeader() const -> const Header_s& { static const Header_s none{}; return pendingCall("GetHeader"), none; }
int Intakor::ReferenceFile::getObjectCountByClassIndexCount() const { return pendingCall("getObjectCountByClassIndexCount"), 0; }
auto Intakor::ReferenceFile::getClassOfObjectCountByClass(int) const -> Intaka::ReferenceObjectClass { return pendingCall("getClassOfObjectCountByClass"), Intaka::ReferenceObjectClass{}; }
int Intakor::ReferenceFile::getCountOfObjectCountByClass(int) const { return pendingCall("getCountOfObjectCountByClass"), 0; }
auto Intakor::ReferenceFile::GetLayers() const -> std::vector<Layer_s> { return pendingCall("GetLayers"), std::vector<Layer_s>{}; }
auto Intakor::ReferenceFile::GetBox() const -> const geometry::Extrema_c& { static const geometry::Extrema_c none{}; return pendingCall("GetBox"), none; }
int Intakor::ReferenceFile::GetCount() const { return pendingCall("GetCount"), 0; }
int Intakor::ReferenceFile::GetFirst() const { return pendingCall("GetFirst"), 0; }
auto Intakor::ReferenceFile::Compare(const ReferenceFile&, const bool (&)[4]) const -> Comparison_t { return pendingCall("Compare"), Comparison_t{}; }
// A default object has -1 as its id, parent, layer, mesh, colour and class, so whoever follows
// these finds none of them.
auto Intakor::ReferenceFile::GetObject(int) const -> const Object_s& { static const Object_s none{}; return pendingCall("GetObject"), none; }
int Intakor::ReferenceFile::FindByGuid(std::span<const uint8_t, 16>) const { return pendingCall("FindByGuid"), 0; }
// With an empty span a loop over the children has no pass, and a walk down the tree ends here.
auto Intakor::ReferenceFile::GetChildren(int) const -> std::span<const int> { return pendingCall("GetChildren"), std::span<const int>{}; }
int Intakor::ReferenceFile::GetLevel(int) const { return pendingCall("GetLevel"), 0; }
int Intakor::ReferenceFile::GetDepth() const { return pendingCall("GetDepth"), 0; }
int Intakor::ReferenceFile::GetAtLevel(int, int) const { return pendingCall("GetAtLevel"), 0; }
auto Intakor::ReferenceFile::GetMesh(int) const -> const Mesh_s& { static const Mesh_s none{}; return pendingCall("GetMesh"), none; }
auto Intakor::ReferenceFile::GetPlacement(int) const -> const geoMatrix4x3_t& { static const geoMatrix4x3_t none{}; return pendingCall("GetPlacement"), none; }
auto Intakor::ReferenceFile::GetColour(int) const -> Colour_s { return pendingCall("GetColour"), Colour_s{}; }
bool Intakor::ReferenceFile::FillRow(int, AttributeTableRow&) const { return pendingCall("FillRow"), false; }
auto Intakor::ReferenceFile::GetIfcEntityName(int) const -> const char* { return pendingCall("GetIfcEntityName"), nullptr; }
// Empty, but complete before the destructor and constructor below: a unique_ptr can only delete a
// type whose definition is known at that place.
struct Intakor::ReferenceFile::Content_s {};
Intakor::ReferenceFile::~ReferenceFile() {}
// The parameter has no name and is not moved on, so the content handed over is destroyed when the
// call ends.
Intakor::ReferenceFile::ReferenceFile(std::unique_ptr<Content_s>) {}
// False, so a loop that runs while fetch() succeeds ends before its first pass.
bool Intakor::ForeignObjectCursor::fetch() { return pendingCall("fetch"), false; }
auto Intakor::ForeignObjectCursor::getReferenceObjectClass() const -> Intaka::ReferenceObjectClass { return pendingCall("getReferenceObjectClass"), Intaka::ReferenceObjectClass{}; }
// Writes nothing: the six numbers stay as the caller left them.
void Intakor::ForeignObjectCursor::getBoundingBox(double (&)[6]) const { pendingCall("getBoundingBox"); }
bool Intakor::SolidCursor::fetch() { return pendingCall("fetch"), false; }
