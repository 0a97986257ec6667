#pragma once

// A view that shows its part unfolded or straight from now on, or no longer. For the library's own sources.

#include "plana/records/view.h"

namespace drawings {

bool showsOtherForm(const drView_s& before, const drView_s& now);
void takeOtherForm(int viewId);  // its size and its dimensions

}  // namespace drawings
