#pragma once

// A sparse symmetric system of stiffnesses, factorised as L·D·Lᵀ. Unknowns that nothing resists are found on the way and held at zero.

#include <Eigen/SparseCore>
#include <vector>

#include "solver.h"

namespace frame {

class Equations_c {
public:
    using Values_t = std::vector<Real_t>;

    // Entries of both triangles; those at one place add up. `scale`: for each unknown, the stiffness beside which rounding is judged.
    Equations_c(const std::vector<Eigen::Triplet<Real_t>>& entries, Values_t scale, const Progress_t&);

    Values_t Solve(const Values_t& forces) const;
    Values_t SolveFor(const std::vector<char>& isAsked, const Values_t& forces) const;  // these unknowns; quick where few forces act

    Values_t FreeMovement() const;    // of all held unknowns at once, with what they take along; zeros where none is held
    Values_t HiddenMovement() const;  // a further one, which only rounding resists; zeros where there is none

private:
    struct Entry_s {
        int row;
        Real_t value;
    };

    void Factorise(const Eigen::SparseMatrix<Real_t>& ordered, const Progress_t&);
    Values_t Backwards(Values_t ordered) const;

    Values_t scale;
    std::vector<int> unknownAt;                 // in the order of elimination, as are the next two
    std::vector<std::vector<Entry_s>> columns;  // of L, below its diagonal
    Values_t softness;                          // 1/D; 0 where the unknown is held
};

}  // namespace frame
