#pragma once

#include "commands/model/picks.h"
#include "drawings/selection/ui_selector.h"
#include "plana/drawings.h"
#include "plana/trial.h"

// The change answers whether there was one. Else what it did halfway is taken back: it would be a step to undo, and wait to be saved.
template <class Change_t>
bool acmd_gr_try(Change_t change) {
    drawings::Attempt_c attempt;
    const bool isChanged = static_cast<bool>(change());
    if (isChanged) attempt.Keep();
    return isChanged;
}

// The same for what was picked. The drawing is shown anew, or the user learns why nothing happened.
template <class Change_t>
int acmd_gr_change(Picks_c& picks, Change_t change) {
    return picks.Try([&] {
        const grseHighlightPause_c pause;
        const bool isChanged = acmd_gr_try(change);
        isChanged ? drawings::Drawings_i::Get()->Update() : drawings::Drawings_i::Get()->DispatchEvents();
        return isChanged;
    });
}
