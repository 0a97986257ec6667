#pragma once

#include <functional>

namespace model {

// Tells whether a view shows names, materials, finishes or phases of parts, or colours them by what they belong to. While it says no, parts
// that got others are left out of a redraw, and so are the members of a changed assembly or task.
void SetTextsShown(std::function<bool()>);

}  // namespace model
