#pragma once

// Analysis models that were made apart under one name: by two users of a shared model, or in another model.

namespace analysis {

// The model gets a name of its own, and a folder, when others have them, too. True: it has changed.
bool TellApart(int model, bool hasResults);  // the results in that folder are its own, and go along

}  // namespace analysis
