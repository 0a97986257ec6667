#pragma once

// Results of a calculation, kept beside the model in analysis/<name>/results.sqlite.

#include <array>
#include <functional>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"

struct MemberGraph_s {  // a curve of forces or stresses along a member
    std::vector<double> positions, values;
    std::vector<double> least;  // of all combinations: what they give lies between these and `values`; of one load case it is empty
    std::string text;           // the load case; of all combinations the one with the extreme
};
struct StatusEntry_s {
    int id = 0, status = 0, reason = 0;
};
struct LostLoad_s {
    int id = 0;
    double carried = 0, whole = 0;  // N; 0 of 0: a load without forces, as of temperature
    bool isOutside = false;         // it acts on the parts of the analysis model, but was drawn later and isn't in it
};
struct Result_s {  // asked by the first five, answered by the rest
    int type = 0, object = 0, loadCase = 0;
    double position = 0;
    int valueType = 0;
    Vector_c point;
    double value = 0;
    std::string guid;
};

// What a calculation gave for one load case. Forces in newtons, moments in Nmm, ways in mm, turns in radians; global axes
struct NodeResult_s {
    int id = 0, number = 0;
    Vector_c at;
    std::array<double, 6> moved{}, reaction{};
    bool supported = false;
};
struct MemberResult_s {  // extremes along it: axial force, shear along y and z, torsion, bending about y and z
    int id = 0, number = 0, part = 0;
    std::array<double, 6> least{}, most{};
    std::array<double, 3> moved{};  // the farthest along each axis, also between its nodes
    double utility = 0;
    enum Cause_e { UNKNOWN, STRESS, BUCKLING_Y, BUCKLING_Z } cause = UNKNOWN;  // of that utilisation
    double bucklingLength = 0;
};

struct ImportedMember_s {  // metres
    int key = 0;
    Vector_c start, end, orientation;
    std::string profile, material;
    Vector_c startOffset, endOffset;
    std::string cardinalPoint;
    std::array<bool, 2> isHinged{};  // its ends
    std::string name{};              // of the part; empty: the file doesn't tell it
};

namespace analysis {

using PositionCallback_t = std::function<bool(int member, double position)>;

}  // namespace analysis
