#pragma once

// Bodies that cuts have left in several pieces.

#include <functional>
#include <vector>

#include "voluma/solid.h"

namespace solids {

int CountPieces(const Solid_t&);
std::vector<Solid_t> PiecesOf(const Solid_t&);  // each by itself. One with a cavity isn't taken apart
// Without the pieces that lie there with all their corners (global). The solid itself where that would take none of them, or all.
Solid_t WithoutPieces(const Solid_t&, const std::function<bool(const Vector_c&)>& isThere);

}  // namespace solids
