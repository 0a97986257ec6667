#pragma once

#include <functional>

namespace model {

// Tells whether a view shows names, materials, finishes or phases of parts. While it says no, parts that got others are left out of a
// redraw.
void SetTextsShown(std::function<bool()>);

}  // namespace model
