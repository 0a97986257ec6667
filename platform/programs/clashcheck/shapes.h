#pragma once

// What the clash engine reads: bodies with their groups, and the groups that aren't tested against each other. Lengths in millimetres here,
// in metres in the files.

#include <cstdint>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "geometry/plain.h"

struct Shape_s {
    int32_t id = 0, group = 0;
    geometry::PolymeshData_s mesh;  // in its place
    geometry::Extrema_c box;
    bool isSurface = false;  // it isn't said to be closed
    std::string fault;       // why it can't be tested
};

struct Input_s {
    double tolerance = 0;  // pieces in common that are thinner are no clash
    std::vector<Shape_s> shapes;
    std::set<std::pair<int32_t, int32_t>> rules;  // the smaller group first

    bool IsTested(int32_t groupA, int32_t groupB) const { return !rules.contains(std::minmax(groupA, groupB)); }
};

bool ReadInput(const char* dataFile, const char* rulesFile, Input_s&);  // false when they are no such files, or cut off
