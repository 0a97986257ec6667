// Operations whose module is not built yet.
#include "fundora/pending_call.h"
#include "plana/callbacks.h"
#include "plana/drawer.h"
#include "plana/drawings.h"
#include "plana/presentation_factory.h"
#include "plana/presentation_file.h"
#include "plana/presentation_model.h"

// clang-format off
bool DrawingCloneBook_c::Begin(const std::vector<int>&) { return pendingCall("Begin"), false; }
// The comma drops whatever pendingCall gives and answers false. The int passed by reference isn't
// written, so the caller keeps its old value.
bool DrawingCloneBook_c::TakesPart(int, const std::string&, int&) { return pendingCall("TakesPart"), false; }
bool DrawingCloneBook_c::IsChanged(int) { return pendingCall("IsChanged"), false; }
bool DrawingCloneBook_c::Accept(int, int) { return pendingCall("Accept"), false; }
// The string stays as the caller passed it.
bool DrawingCloneBook_c::Report(int, int, std::string&) { return pendingCall("Report"), false; }
bool DrawingCloneBook_c::Test(int) { return pendingCall("Test"), false; }
// The pointer is empty, so test it before use.
auto drawings::DrawingCreation_i::CreateMultiDrawing(const void*) -> std::unique_ptr<drMultiDrawing_c> { return pendingCall("CreateMultiDrawing"), std::unique_ptr<drMultiDrawing_c>{}; }
auto drawings::DrawingCreation_i::GetCloner(const std::string&) -> std::unique_ptr<DrawingCloner_i> { return pendingCall("GetCloner"), std::unique_ptr<DrawingCloner_i>{}; }
// Answers 0 whatever the options are, and the feedback object isn't called.
int drawings::DrawingCreation_i::CloneDrawing(int, int, const DrawingCloningOptions&, DrawingCloningFeedback_i*) { return pendingCall("CloneDrawing"), 0; }
// A reference needs an object that outlives the call, hence the static one. All callers share it,
// and its methods above answer false in turn.
auto drawings::DrawingCreation_i::CloneBook() -> DrawingCloneBook_c& { static DrawingCloneBook_c none{}; return pendingCall("CloneBook"), none; }
