#pragma once

// What a component is inserted from: the points and objects that the user picked, and named values. Read in place by the library and
// by the application's component commands. Points are stored objects, so that both are lists of identifiers.

#include <string>
#include <vector>

struct macroInputRecord_t {
    // 1 one point, 2 two points, 3 polygon, 4 objects with a second value each, 5 several objects, 6 any number of points, 7 8 9 planes,
    // 10 fitting, 11 position point, 12 three points, 13 unreadable, 14 reference point
    int kind = 0;
    int reserved = 0;
    std::vector<int> first, second;  // equally long, at most 100; second is 0 where none was given
};

struct macroInput_t {
    std::vector<macroInputRecord_t> records;  // at most 10
};

struct macroParam_t {
    std::string name;   // at most 19 characters, compared exactly
    int type = 0;       // 0 integer, 1 double, 2 text
    std::string text;   // at most 255 characters; empty for numbers
    double number = 0;  // 0 for texts
};

struct macroParamList_t {
    std::vector<macroParam_t> entries;  // the first entry of a name counts
};
