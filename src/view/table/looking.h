#pragma once

#include <optional>

#include "corpa/model/unsaved_changes.h"

// Where a view looks from is kept in its row and saved with it, but is none of the user's work: what is written while one of these lives
// is not undone, leaves what can be redone, and raises no question about saving. In the middle of a change it belongs to that change.
class applLookingScope_c {
public:
    applLookingScope_c();
    ~applLookingScope_c();

private:
    std::optional<model::NoUnsavedChangesScope_c> apart;
};
