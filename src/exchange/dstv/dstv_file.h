#pragma once

// The five versions of DSTV-PSS files. All are STEP physical files: 0 has a frame of its own, 0 and 1 write "!" before the names of
// entities, and from 2 on elements and members have names and their coordinates stand in vertices.

#include <string_view>

constexpr int dstvFormat = 8;  // of conversion files
constexpr int lastDstvVersion = 4;

struct DstvPosition_s {  // of a member location
    std::string_view word;
    int depth, plane;
};
constexpr DstvPosition_s dstvPositions[] = {{"M", 0, 0},    {"NY", 0, 1}, {"PY", 0, 2},   {"PZ", 1, 0},  {"NYPZ", 1, 1},
                                            {"PYPZ", 1, 2}, {"NZ", 2, 0}, {"NYNZ", 2, 1}, {"PYNZ", 2, 2}};
