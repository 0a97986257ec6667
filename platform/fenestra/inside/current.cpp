/*
 * Keeps which frame and which dialog's frame are current, and finds fields by name from there.
 * Both are kept as ids and looked up at each use, so no pointer stays behind to an object that has
 * been removed. MakeCurrentDialog sets both; AddressDialog and DialogScope set the dialog alone,
 * so that field functions can work on one dialog while the user stays in another frame.
 */
#include "fenestra/inside/current.h"

#include <algorithm>

#include "fenestra/inside/callbacks.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/guests.h"

namespace fenestra {
namespace {

int currentFrame = 0, currentDialog = 0;  // frames

}  // namespace

int FieldScope::running = 0;

Object_s* CurrentFrame() { return FindObject(currentFrame); }
Object_s* CurrentDialogFrame() { return FindObject(currentDialog); }

Object_s* CurrentDialog() {
    // A guest gets null for a dialog that is refused to him, so FindField finds nothing in it
    // either.
    const Object_s* frame = CurrentDialogFrame();
    return frame && !IsRefusedToGuest(*frame) ? FindDialog(frame->Name()) : nullptr;
}

void MakeCurrentFrame(std::string_view name) {
    if (const Object_s* frame = FindFrame(name)) currentFrame = frame->id;
}

void MakeCurrentDialog(const Object_s& frame) { currentDialog = currentFrame = frame.id; }

void AddressDialog(const Object_s& frame) { currentDialog = frame.id; }

void ForgetDialog(int frame) {
    if (currentDialog == frame) currentDialog = 0;
    if (currentFrame == frame) currentFrame = 0;
}

bool IsManaged(const Object_s& field, const Object_s& dialog) {
    // The walk stops at dialog, whose own MANAGED is not asked. field must stand below dialog, or
    // the walk would leave the tree at its top.
    for (const Object_s* above = &field; above != &dialog; above = above->parent)
        if (!above->Switch("MANAGED", true)) return false;
    return true;
}

Object_s* FieldOf(Object_s& dialog, std::string_view name) {
    if (name.empty()) return nullptr;
    Object_s* field = SearchObject(dialog, {}, name);
    if (!field || IsManaged(*field, dialog)) return field;
    // Another one of that name may take the place of one that is left out.
    for (Object_s* other : field->name->objects)
        if (IsBelow(*other, dialog) && IsManaged(*other, dialog)) return other;
    return nullptr;
}

Object_s* FindField(const char* name) {
    Object_s* dialog = CurrentDialog();
    return dialog && name ? FieldOf(*dialog, name) : nullptr;
}

Object_s* DialogOf(const Object_s& field) {
    for (Object_s* above = field.parent; above; above = above->parent)
        if (above->Is("dialog")) return above->parent->Is("frame") ? above : nullptr;
    return nullptr;
}

DialogScope::DialogScope(const Object_s* frame) : previous(currentDialog) {
    if (frame) currentDialog = frame->id;
}
// The earlier dialog may have gone while the scope lasted; its id then becomes 0.
DialogScope::~DialogScope() { currentDialog = FindObject(previous) ? previous : 0; }

intptr_t RunDialogCallback(const std::string& frame, const Object_s& dialog, std::string_view attribute) {
    const std::string parameter = ParameterOf(dialog, attribute);
    return da_call(FindHandler(dialog, attribute), DA_FIELD, {Place(frame), 0, 0, Place(parameter)});
}

}  // namespace fenestra
