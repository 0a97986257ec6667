#pragma once

// What the Eurocodes ask of whole parts: flexural buckling of steel, reinforcement of rectangular concrete. Metres and newtons.

#include <array>
#include <span>
#include <vector>

#include "solver.h"

namespace frame {

using Pair_t = std::array<double, 2>;  // about y, about z

struct Strut_s {               // a steel part that can buckle
    std::vector<int> members;  // indexes
    Pair_t length{}, inertia{}, imperfection{};
    double yield = 0;  // characteristic; the material has the design strength
};

struct Buckling_s {
    double utility = 0;
    size_t axis = 0;  // about which it is nearer to giving way
};

// EN 1993-1-1, 6.3.1, and with bending 6.3.3 with the upper bounds of its interaction factors for elastic sections. Neither
// lateral-torsional buckling nor that of thin walls. `forces` are those of all members; 0 where nothing presses
Buckling_s BucklingUtility(const Model_s&, const Strut_s&, std::span<const Forces_t> forces, std::span<const std::vector<double>> at);

struct Span_s {                     // of a part, from where it is held to where it is held next
    std::vector<int> members;       // indexes, one after the other
    bool isHeld[2] = {true, true};  // at its start and end
    double most = 0;                // by which it may bend
};

double Deflection(const Span_s&, const Model_s&, const Result_s&);  // from the line between the places that hold it, by what it may be

struct ConcretePart_s {
    std::vector<int> members;  // indexes
    double height = 0, width = 0;
    Pair_t edge{};    // from the surface to the middle of the bars that resist bending about that axis
    Pair_t length{};  // of buckling
    double fck = 0, fcd = 0, fyk = 0, fyd = 0;
    bool isColumn = false;
};

// EN 1992-1-1, 6.1, 5.8.8 and 9: the least longitudinal steel, half of it at each of two opposite faces, in the corners where it bends both
// ways. It is at least `area`.
double Reinforcement(const ConcretePart_s&, std::span<const Forces_t> forces, double area);
double LeastReinforcement(const ConcretePart_s&);

}  // namespace frame
