#pragma once

#include <span>

// Analysis models that were made apart under one name: by two users of a shared model, or in another model.

namespace analysis {

// The model gets a name of its own, and a folder, when others have them, too. True: it has changed.
bool TellApart(int model, bool hasResults);  // the results in that folder are its own, and go along

// Objects that have come from another model, perhaps with models among them. What was set for its parts in advance joins what stands here.
void TakeIn(std::span<const int> arrivals);
void DropEmptied(std::span<const int> arrivals);  // models whose parts and loads stood here already, and were not wanted twice

}  // namespace analysis
