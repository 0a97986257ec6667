#pragma once

#include <string>

#include "fenestra/inside/tree.h"

namespace fenestra {

void NoteOpened(const Object_s& frame);       // by the guest, when it is his turn
bool IsKeptFromGuest(const Object_s* frame);  // the user has this dialog open, and it is the guest's turn

// For each operation of a guest. What he has reached for is out of reach for the rest of it.
void BeginGuestOperation();
bool RefuseToGuest(const Object_s* frame);  // true when it is kept from him
bool IsRefusedToGuest(const Object_s& frame);
std::string WhyGuestWasRefused();  // "" when he was not

}  // namespace fenestra
