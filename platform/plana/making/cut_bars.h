#pragma once

// Bars where a section cuts them. For the library's own sources.

#include "geometry/plain.h"

struct drView_s;

namespace drawings {

// Where the cover of a group is measured: of bars that lead away from their faces behind the section, or get higher there, its plane alone
// tells. Empty: all that the view shows of the group lies alike.
geometry::Extrema_c barsAtCut(int group, const drView_s&);

}  // namespace drawings
