#pragma once

// Bolt groups and welds.

#include "corpa/records/object.h"

struct db_bolt_s : ObjectOf<db_bolt_s, DB_SCREW> {
    Ids_t parts;             // → [0] bolted to, [1] to be bolted, then the others
    int start = 0, end = 0;  // → points
    Vector_c up{0, 0, 1};    // normal of the plane it was placed in
    db_place_s place;
    std::string standard;  // at most 31 characters; "bolt text"
    std::string group;
    double size = 0, hole = 0, length = 0, perfLength = 0, extraLength = 0, cutLength = 0, slotX = 0, slotY = 0;
    int slotDirection = 0, slotType = 0;
    int slots = 0;         // bit i: slotted in part i + 1; not 0 is the "hole flag", "hole mode"
    int structure = 0;     // bits: holes only, washers, nuts
    int assemblyType = 0;  // "bolt type": 0 site 1 shop
    int threadIn = 0, connectAssemblies = 0, shape = 0;
    std::string distX, distY;
    std::vector<Vector_c> positions;  // in the group's own system, at most 100
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_seam_s {
    std::string prefix, section;
    int type = 0, contour = 0, finish = 0, intermittent = 0, increments = 0;
    double size = 0, size2 = 0, angle = 0, length = 0, pitch = 0, rootFace = 0, rootOpening = 0, throat = 0;
    void Visit(model::store::FieldVisitor_i&);
};

struct db_weld_s : ObjectOf<db_weld_s, DB_WELDING> {
    int main = 0, secondary = 0;     // → parts
    std::array<db_seam_s, 4> seams;  // above, below, two user-defined sections
    std::vector<Vector_c> polygon;
    Vector_c direction;
    std::string reference;
    int around = 0, shop = 0, process = 0, electrodeClass = 0, inspection = 0, connectAssemblies = 0, number = 0;
    int logical = 0;  // → weld that joins several
    double electrodeStrength = 0, electrodeCoefficient = 0;
    void Visit(model::store::FieldVisitor_i&) override;
};
