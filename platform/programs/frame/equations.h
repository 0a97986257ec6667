#pragma once

// A sparse symmetric system of stiffnesses, factorised as L·D·Lᵀ. Unknowns that nothing resists are found on the way and held at zero.

#include <Eigen/SparseCore>
#include <mutex>
#include <optional>
#include <vector>

#include "nearby.h"

namespace frame {

class Equations_c {
public:
    using Values_t = std::vector<Real_t>;

    // Entries of both triangles; those at one place add up. `scale`: for each unknown, the stiffness beside which rounding is judged.
    Equations_c(const std::vector<Eigen::Triplet<Real_t>>& entries, Values_t scale, const Progress_t&);

    Values_t Solve(const Values_t& forces) const;
    Values_t SolveFor(const std::vector<char>& isAsked, const Values_t& forces) const;  // these unknowns; quick where few of them

    Values_t FreeMovement() const;    // of all held unknowns at once, with what they take along; zeros where none is held
    Values_t HiddenMovement() const;  // a further one, which only rounding resists; zeros where there is none

private:
    void Factorise(const Eigen::SparseMatrix<Real_t>& ordered, const Progress_t&);
    Values_t Backwards(Values_t ordered) const;

    Values_t scale;
    std::vector<int> unknownAt;  // in the order of elimination, as are the next two
    Columns_t columns;
    Values_t softness;  // 1/D; 0 where the unknown is held

    mutable std::once_flag isSomethingNearAsked;
    mutable std::optional<Nearby_c> nearby;
};

}  // namespace frame
