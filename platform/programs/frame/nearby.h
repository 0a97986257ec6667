#pragma once

// How a frame goes where something pushes it, without a look at all the rest. Buckling lengths take thousands of such pushes.

#include <vector>

#include "solver.h"

namespace frame {

struct Entry_s {
    int row;
    Real_t value;
};
using Columns_t = std::vector<std::vector<Entry_s>>;  // of L, below its diagonal

// Of a system of equations that is factorised as L·D·Lᵀ. Its unknowns have the order of their elimination.
class Nearby_c {
public:
    Nearby_c(const Columns_t&, const std::vector<Real_t>& softness);  // 1/D; 0 where the unknown is held

    // What these forces move, of which few act. Only of the asked unknowns that is told; quick where all of them lie close together.
    std::vector<double> Solve(const std::vector<char>& isAsked, std::vector<double> forces) const;

private:
    int Next(int unknown) const { return start[unknown] < start[unknown + 1] ? rows[start[unknown]] : -1; }
    void FindGives();
    std::vector<double> Moved(const std::vector<int>& group, const std::vector<double>& forces, std::vector<int>& placeOf) const;

    std::vector<double> softness;
    std::vector<size_t> start;  // of each column among the next three, and the end of the last one
    std::vector<int> rows;      // all that the first one of a column leads to is in that column, too
    std::vector<double> lower;
    std::vector<double> gives, givesItself;  // how far an unknown goes under a force of 1 on each of its column, and on itself
};

}  // namespace frame
