#pragma once

// What the interfaces of the 3-D rendering kit have in common.
//
// Handles are ints above 0 and never used again; 0 is none. Operations answer 0 done, 10 invalid value (a null vector, not-a-number),
// 1 anything else, unless their comment says otherwise. Outputs come last and are untouched on failure. Lengths are metres, angles
// degrees; x right and y down on the screen, (0, 0) at the top left. Creations take the caller's file and line for the report of what is
// still alive at the end. User-interface thread only.

#include <span>

#include "geometry/plain.h"

using DxPoint_s = Vector_c;  // also directions

template <class T>
using DxSpan = std::span<T>;  // lists cross the library border as pointer and count

struct DxPlane_s {  // a x + b y + c z + d >= 0 is the side that stays
    double a = 0, b = 0, c = 0, d = 0;
    friend bool operator==(const DxPlane_s&, const DxPlane_s&) = default;
};

struct DxColour_s {
    unsigned char red = 0, green = 0, blue = 0, alpha = 255;
    friend bool operator==(const DxColour_s&, const DxColour_s&) = default;
};

struct DxRectangle_s {  // pixels
    int left = 0, top = 0, right = 0, bottom = 0;
};

struct IDxInterface {
    virtual int Version() = 0;  // equal to the kind it was asked by

protected:
    ~IDxInterface() = default;
};

struct IDxObject {
    virtual IDxInterface* GetInterface(int kind) = 0;  // null when it has none of that kind

protected:
    ~IDxObject() = default;
};
