#pragma once

#include "commands/model/picks.h"
#include "plana/drawings.h"

// The drawing is shown anew when the change answers that there was one. Else the user learns why nothing happened.
template <class Change_t>
int acmd_gr_change(Picks_c& picks, Change_t change) {
    return picks.Try([&] {
        const bool isChanged = static_cast<bool>(change());
        if (isChanged) drawings::Drawings_i::Get()->Update();
        return isChanged;
    });
}
