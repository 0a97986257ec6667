#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "armora/bars.h"

struct drPart_s;
struct drView_s;

namespace drawings {

// How many bars of a group a view shows, if only a piece of each. None: there is no such view, or the object is no group of bars.
std::optional<int> CountVisibleBars(int bars, int view);

enum EqualBars_e { ALL_BARS = 1, FIRST_BAR = 2, FIRST_AND_LAST_BAR = 3, MIDDLE_BAR = 4 };
// Which of equal bars are drawn, by their numbers: of those that the view shows, so that a section has one, too. `place`: of one that the
// user chose, from 0 to 1
std::vector<size_t> DrawnOf(const std::vector<reinforcement::Bar_s>&, const drView_s&, int howMany, std::optional<double> place);
// Those of a group or mesh when others are left out, on the lines of their axes. Empty: all are drawn
std::vector<std::vector<Vector_c>> DrawnOfSome(const drPart_s&, const drView_s&);

}  // namespace drawings
