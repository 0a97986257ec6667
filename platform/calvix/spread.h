#pragma once

// Loads as they act on the bars of an analysis model. For the library's own sources.

#include <vector>

#include "calvix/frame.h"

namespace analysis {

enum LoadKind_e {
    LOAD_SELF_WEIGHT = 1,
    LOAD_NODE = 2,
    LOAD_TEMPERATURE = 3,
    LOAD_BAR = 4,
    LOAD_MEMBER = 5,
    LOAD_AREA = 6,
    LOAD_SURFACE = 7,
    LOAD_GROUND = 8,  // what a wall takes into the ground
    // nothing; they tell that
    LOAD_HANGING = 9,         // a wall hangs on columns
    LOAD_OF_SLAB_ABOVE = 10,  // a part carries a slab that doesn't touch it
    LOAD_SPANNED = 11,        // or carries none of it
};

struct Load_s {
    int kind = LOAD_BAR;
    int group = 0, load = 0;  // records of the model; load 0: the weight of the parts
    int object = 0;           // index of the node or bar; of the last kinds, from the ground on: the part
    double from = 0, to = 1;  // along the bar; equal: a force at one place
    Vector_c force, forceTo;  // newtons, of spread ones newtons for each mm
    Vector_c moment;
    double change = 0, acrossY = 0, acrossZ = 0, strain = 0;  // of temperature
    std::vector<Vector_c> polygon;                            // of a surface load, before it was spread; its middle on a wall
    double aside = 0;                                         // how far it, or a force that twists no beam, lies beside its carriers
    double farthest = 0;                                      // and at most
    double away = 0;                                          // how far it went to get onto them, above or below
    Ids_t passed;                                             // and the beams under it that get nothing of it

    bool OnlyTells() const { return kind >= LOAD_HANGING; }
    bool ActsOnFrame() const { return kind != LOAD_SURFACE && kind != LOAD_GROUND && !OnlyTells(); }
};

std::vector<Load_s> spreadLoads(const Frame_s&, const Ids_t& loads, int weightGroup);
Ids_t loadsOn(const Frame_s&, const Ids_t& loads);  // those of them that the frame would carry

}  // namespace analysis
