#pragma once

// Between the dimension lines of a plan there is room for their figures. For the library's own sources.

#include "plana/records/view.h"

namespace drawings {

// Where figures stand upright, for want of length, the lines farther out and the labels of the grid make way, and come back when there is
// room again. Chains that were made or moved by hand stay, and the others keep off them.
void keepChainsApart(int viewId);
void closeUpChains(int viewId);  // as they were made, before the labels of the grid are placed anew

}  // namespace drawings
