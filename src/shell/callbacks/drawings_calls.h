/*
 * Generates one forwarding function template per operation, through a macro that is undefined
 * again at the end. A call fetches the drawing library's interface with Get(0) and passes its
 * arguments on, so nothing is kept here between calls.
 */
#pragma once

// Operations of the drawing library, by the numbers that some code knows them under. New code calls them by name.

#include <utility>

#include "plana/drawings.h"

// Arguments keep their value category, and trailing ones may be left out where the operation has
// defaults for them. The return type is plain auto, so a reference returned by the operation comes
// back as a copy.
#define DRAWINGS_CALL(function, operation)                                                       \
    template <class... Arguments_t>                                                              \
    auto function(Arguments_t&&... arguments) {                                                  \
        return drawings::Drawings_i::Get(0)->operation(std::forward<Arguments_t>(arguments)...); \
    }

// The number in the first name can differ from that of the operation: drawingsCall131 leads to
// DrawingsOp41.
DRAWINGS_CALL(drawingsCallOp26, DrawingsOp26)
DRAWINGS_CALL(drawingsCallOp27, DrawingsOp27)
DRAWINGS_CALL(drawingsCallOp28, DrawingsOp28)
DRAWINGS_CALL(drawingsCallOp29, DrawingsOp29)
DRAWINGS_CALL(drawingsCallOp30, DrawingsOp30)
DRAWINGS_CALL(drawingsCallOp31, DrawingsOp31)
DRAWINGS_CALL(drawingsCallOp32, DrawingsOp32)
DRAWINGS_CALL(drawingsCallOp33, DrawingsOp33)
DRAWINGS_CALL(drawingsCallOp34, DrawingsOp34)
DRAWINGS_CALL(drawingsCallOp35, DrawingsOp35)
DRAWINGS_CALL(drawingsCallOp36, DrawingsOp36)
DRAWINGS_CALL(drawingsCallOp37, DrawingsOp37)
DRAWINGS_CALL(drawingsCallOp38, DrawingsOp38)
DRAWINGS_CALL(drawingsCallOp39, DrawingsOp39)
DRAWINGS_CALL(drawingsCallOp40, DrawingsOp40)
DRAWINGS_CALL(drawingsCall131, DrawingsOp41)
DRAWINGS_CALL(drawingsCallOp42, DrawingsOp42)
DRAWINGS_CALL(drawingsCallOp43, DrawingsOp43)
DRAWINGS_CALL(drawingsCallOp44, DrawingsOp44)
DRAWINGS_CALL(drawingsCallOp45, DrawingsOp45)
DRAWINGS_CALL(drawingsCallOp46, DrawingsOp46)
DRAWINGS_CALL(drawingsCallOp54, DrawingsOp54)
DRAWINGS_CALL(drawingsCallOp61, DrawingsOp61)
DRAWINGS_CALL(drawingsCallOp72, DrawingsOp72)
DRAWINGS_CALL(drawingsCallOp73, DrawingsOp73)

#undef DRAWINGS_CALL
