#pragma once

#include <cstddef>
#include <functional>
#include <optional>
#include <vector>

namespace model {

// Tells whether a view shows names, materials, finishes or phases of parts, or colours them by what they belong to. While it says no, parts
// that got others are left out of a redraw, and so are the members of a changed assembly or task.
void SetTextsShown(std::function<bool()>);

// When a change of many objects is taken back: those that views have to erase and draw again. Nothing: all that had changed.
void SetShownSince(std::function<std::optional<std::vector<int>>()>);

}  // namespace model
