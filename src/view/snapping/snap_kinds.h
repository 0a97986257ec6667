#pragma once

// To what a pick can snap: the one table that the toolbars, the search and the signs at the pointer share. How a kind is found on a line
// stands in snap_engine.cpp.

#include <algorithm>
#include <cstdint>

enum HitType_e : uint32_t {  // bits, both of a mask of what is allowed and of a result; of two kinds at one place, the lower bit counts
    GR_HIT_TYPE_NONE = 0,
    GR_HIT_FREE = 0x1,
    GR_HIT_GRID = 0x2,
    GR_HIT_GEOMETRY = 0x4,
    GR_HIT_REFERENCE = 0x8,
    GR_HIT_POINT = 0x10,
    GR_HIT_END = 0x20,
    GR_HIT_CENTER = 0x40,
    GR_HIT_MIDDLE = 0x80,
    GR_HIT_INTERSECTION = 0x100,
    GR_HIT_PERPENDICULAR = 0x200,
    GR_HIT_NEAR = 0x400,
    GR_HIT_OBJECT = 0x1000,     // of an object by itself
    GR_HIT_COMPONENT = 0x2000,  // of an object inside a component
    GR_HIT_EXTENSION = 0x4000,
    GR_HIT_CORRECTED = 0x8000,  // a free point moved into a right angle
    GR_HIT_LINE = 0x10000,
    GR_HIT_CLIPPED = 0x40000,  // where a clip plane cuts an object
    GR_HIT_BASE = 0x80000,     // in every mask of model views
};

enum diaSnapDepth_e { diaSnapOnPlane = 1, diaSnapAutoDepth = 2, diaSnapInSpace = 3, diaSnapViewDepth = 5 };
enum diaSnapPlane_e { diaSnapViewPlane = 1, diaSnapWorkPlane = 4 };

struct diaSnapSettings_t {  // the buttons and choices of the toolbar
    int reference_tb = 1, geometry_tb = 0, end_tb = 1, center_tb = 1, mid_tb = 0, intersection_tb = 1, perpendicular_tb = 1, near_tb = 0;
    int extension_tb = 0, line_tb = 0, free_tb = 0, points_tb = 1;
    int depth_position_om = diaSnapAutoDepth, type_plane = diaSnapViewPlane;
    unsigned override = 0, commandOverride = 0;  // bits of HitType_e: for the next pick by the user, and by a command
    unsigned commandAddition = 0;                // what the running command needs in 3-D views, whatever is switched on
};

enum snapPlace_e {
    snapFrom,     // no kind of point: of what they are taken
    snapAtPoint,  // that an object has, wherever the pointer is
    snapAlong,    // an object, where the pointer or the last pick tells
    snapBeside    // all objects
};

struct snapMarker_t {  // hittype_NAME.dwg, and another one for objects inside components
    const char *name = nullptr, *inComponent = nullptr;
    int number = 0, clippedNumber = 0;  // of the symbol: the small one, then the large one, then both inside a component; and the grey one
};

struct snapKind_t {
    HitType_e bit;
    snapPlace_e place;
    const char* button;  // of the toolbar; with "gr_" before it that of drawings, with "or_" that for the next pick alone
    int diaSnapSettings_t::*isOn;
    int packed;           // its bit in diaGetSnapSettingsBits
    int sign;             // in 2-D views: a symbol of the library "bramix"; 0: none of its own
    snapMarker_t marker;  // in 3-D views
};

#define SNAP_BUTTON(name) #name, &diaSnapSettings_t::name
inline constexpr snapKind_t snapKinds[] = {
    {GR_HIT_REFERENCE, snapFrom, SNAP_BUTTON(reference_tb), 0x1, 0, {}},
    {GR_HIT_GEOMETRY, snapFrom, SNAP_BUTTON(geometry_tb), 0x2, 0, {}},
    {GR_HIT_POINT, snapAtPoint, SNAP_BUTTON(points_tb), 0x800, 0, {}},  // has the signs of an end and of a crossing
    {GR_HIT_END, snapAtPoint, SNAP_BUTTON(end_tb), 0x4, 65, {"end", "end_joint", 20, 45}},
    {GR_HIT_CENTER, snapAtPoint, SNAP_BUTTON(center_tb), 0x8, 68, {"center", "center", 24, 46}},
    {GR_HIT_MIDDLE, snapAtPoint, SNAP_BUTTON(mid_tb), 0x10, 66, {"mid", "mid_joint", 28, 47}},
    {GR_HIT_INTERSECTION, snapAtPoint, SNAP_BUTTON(intersection_tb), 0x20, 69, {"intersection", "intersection_joint", 32, 48}},
    {GR_HIT_PERPENDICULAR, snapAlong, SNAP_BUTTON(perpendicular_tb), 0x40, 70, {"perpendicular", "perpendicular_joint", 36, 49}},
    {GR_HIT_EXTENSION, snapBeside, SNAP_BUTTON(extension_tb), 0x1000, 67, {}},
    {GR_HIT_NEAR, snapAlong, SNAP_BUTTON(near_tb), 0x80, 67, {"near", "near_joint", 40, 50}},
    {GR_HIT_LINE, snapAlong, SNAP_BUTTON(line_tb), 0x4000, 0, {}},
    {GR_HIT_FREE, snapBeside, SNAP_BUTTON(free_tb), 0x100, 64, {}},
};
#undef SNAP_BUTTON

constexpr uint32_t snapKindsAt(snapPlace_e place) {
    uint32_t bits = 0;
    for (const snapKind_t& kind : snapKinds)
        if (kind.place == place) bits |= kind.bit;
    return bits;
}
inline constexpr uint32_t snapPoints = snapKindsAt(snapAtPoint), snapsOnObjects = snapPoints | snapKindsAt(snapAlong);
inline constexpr uint32_t snapSources = GR_HIT_FREE | GR_HIT_GRID | GR_HIT_GEOMETRY | GR_HIT_REFERENCE;
inline constexpr uint32_t snapOwners = GR_HIT_OBJECT | GR_HIT_COMPONENT;

static_assert(std::ranges::all_of(snapKinds, [](const snapKind_t& kind) {
    return std::ranges::count(snapKinds, kind.bit, &snapKind_t::bit) == 1 &&
           std::ranges::count(snapKinds, kind.packed, &snapKind_t::packed) == 1;
}));
