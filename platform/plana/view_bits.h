#pragma once

// Settings of a view that stand in its placement, above drViewPlacement_e.

#include <cstdint>

constexpr uint32_t DR_VIEW_OWN_SIZE = 0x200000;         // its box is the user's, whatever becomes of its parts
constexpr uint32_t DR_VIEW_DIRECTION_MARKS = 0x400000;  // the front view beside it tells where this one looks from
constexpr uint32_t DR_VIEW_PLACED_BY_HAND = 0x800000;   // it stays near there while the drawing follows its model
constexpr uint32_t DR_VIEW_OBLIQUE = 0x1000000;         // a detail of a 3-D view: what it shows is foreshortened and can't be measured
constexpr uint32_t DR_VIEW_OF_SECTION = 0x2000000;      // a detail of a section: the same plane cuts what it shows
