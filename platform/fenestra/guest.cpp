/*
 * While a GuestScope lives, keeps its guest from dialogs that it did not open, and remembers what
 * was refused and why. NoteOpened fills the set that RefuseToGuest checks. Without a scope nothing
 * is refused.
 */
#include "fenestra/guest.h"

#include <utility>

#include "fenestra/drive.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/guests.h"
#include "fenestra/overview.h"

namespace fenestra {

struct Guest_s {
    // The caller's own set, which must outlive the scope.
    std::set<int>& opened;
    std::set<int> refused = {};  // by the operation that runs
    std::string reason = {};
};

namespace {

Guest_s* guest = nullptr;

}  // namespace

// Scopes nest: the inner one hides the outer, which returns when it ends.
GuestScope::GuestScope(std::set<int>& opened) : previous(std::exchange(guest, new Guest_s{opened})) {}
GuestScope::~GuestScope() { delete std::exchange(guest, previous); }

bool RefuseGuest(const std::string& reason) {
    if (guest) guest->reason = reason;
    return guest != nullptr;
}

void CloseDialogsOf(const std::set<int>& opened) {
    // Frames already gone are skipped.
    for (const int id : opened)
        if (const Object_s* frame = FindObject(id)) drive::CloseFrame(std::string(frame->Name()));
}

void NoteOpened(const Object_s& frame) {
    if (guest) guest->opened.insert(frame.id);
}

// Only a displayed dialog can be kept back. Those with a notice or question pass, whoever opened
// them.
bool IsKeptFromGuest(const Object_s* frame) {
    const Frame_s* state = FrameState(frame);
    if (!guest || !state || state->kind != Frame_s::Dialog || guest->opened.contains(frame->id)) return false;
    return !drive::NoticeIn(frame->Name()) && !drive::QuestionIn(frame->Name());
}

void BeginGuestOperation() {
    if (!guest) return;
    guest->refused.clear();
    guest->reason.clear();
}

bool RefuseToGuest(const Object_s* frame) {
    if (!IsKeptFromGuest(frame)) return false;
    // Noted by id, so that IsRefusedToGuest still knows it until the next operation begins.
    guest->refused.insert(frame->id);
    guest->reason = "the user has the dialog \"" + frame->Text("TITLE") + "\" open (" + std::string(frame->Name()) + ")";
    return true;
}

bool IsRefusedToGuest(const Object_s& frame) { return guest && guest->refused.contains(frame.id); }
std::string WhyGuestWasRefused() { return guest ? guest->reason : std::string(); }

}  // namespace fenestra
