#pragma once

// What parts were like when the model was saved, if they have changed since: a copy that somebody has may still hold them so.

#include <functional>
#include <span>

#include "corpa/store/store.h"

namespace model {

// Calls `look` while the part stands as it did in a save since that commit, once for each that had it otherwise, the last one first. It
// gets the last commit in that save. false: none is known, as earlier versions noted nothing.
bool LookAsSaved(int part, int commit, const std::function<void(int save)>& look);

// ---- For the library's own sources

void noteSaved(std::span<const store::Change_s>);  // of a commit
void storeSaved();                                 // before a save

}  // namespace model
