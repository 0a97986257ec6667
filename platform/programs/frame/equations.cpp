/*
 * Solves the equations of a frame by a sparse factorisation that is made once and then used for
 * many right-hand sides. The constructor picks an order of elimination, keeps the upper triangle
 * in that order, and factorises it row by row. Solving goes forwards through the columns, scales
 * by `softness`, and goes backwards, where the values return to the caller's numbering. Unknowns
 * without a usable pivot get a softness of 0, which the solving and the search for free movements
 * both build on.
 */
#include "equations.h"

#include <Eigen/OrderingMethods>
#include <algorithm>
#include <cmath>
#include <ranges>
#include <utility>

namespace frame {

namespace {

constexpr Real_t noPivot = 1e-14, noEnergy = 1e-17;  // of the scale

Real_t uneven(int i) { return 1 + std::fmod(i * 0.6180339887, 1.0); }  // amounts that cancel in no symmetric frame

}  // namespace

Equations_c::Equations_c(const std::vector<Eigen::Triplet<Real_t>>& entries, Values_t scaleOfUnknowns, const Progress_t& progress)
    : scale(std::move(scaleOfUnknowns)) {
    const int count = static_cast<int>(scale.size());
    if (count == 0) return;
    Eigen::SparseMatrix<Real_t> matrix(count, count);
    matrix.setFromTriplets(entries.begin(), entries.end());
    Eigen::PermutationMatrix<Eigen::Dynamic> order;
    // A good order keeps the factor sparse. unknownAt leads from a turn to its unknown and turnOf
    // back: {2, 0, 1} has the inverse {1, 2, 0}.
    Eigen::AMDOrdering<int>()(matrix, order);
    unknownAt.assign(order.indices().data(), order.indices().data() + count);

    std::vector<int> turnOf(count);
    for (int turn = 0; turn < count; ++turn) turnOf[unknownAt[turn]] = turn;
    std::vector<Eigen::Triplet<Real_t>> upper;
    for (const auto& entry : entries)
        if (turnOf[entry.row()] <= turnOf[entry.col()]) upper.emplace_back(turnOf[entry.row()], turnOf[entry.col()], entry.value());
    matrix.setFromTriplets(upper.begin(), upper.end());
    Factorise(matrix, progress);
}

namespace {

// The columns in which a row has entries are found by climbing the tree of elimination from those of the matrix.
class Rows_c {
public:
    explicit Rows_c(const Eigen::SparseMatrix<Real_t>& upper) : upper(upper), parent(upper.cols(), -1), seenIn(upper.cols(), -1) {}

    // Must be called once for each k, from 0 upwards, since each call extends the tree for the
    // next. If row 3 has entries in columns 0 and 1, both with parent 2, the result is {2, 0, 1};
    // read in reverse, each column comes before its ancestors. The next call overwrites the list.
    const std::vector<int>& Reach(int k) {  // one row after the other; the last column comes first
        reached.clear();
        seenIn[k] = k;
        for (Eigen::SparseMatrix<Real_t>::InnerIterator entry(upper, k); entry; ++entry) {
            for (int i = entry.index(); seenIn[i] != k; i = parent[i]) {
                if (parent[i] < 0) parent[i] = k;
                seenIn[i] = k;
                path.push_back(i);
            }
            reached.insert(reached.end(), path.rbegin(), path.rend());
            path.clear();
        }
        return reached;
    }

private:
    const Eigen::SparseMatrix<Real_t>& upper;
    std::vector<int> parent, seenIn, reached, path;
};

double workOf(const Eigen::SparseMatrix<Real_t>& upper) {  // entries that rows touch in the columns which they reach
    Rows_c rows(upper);
    std::vector<int> heights(upper.cols());
    double work = 0;
    for (int k = 0; k < upper.cols(); ++k)
        for (const int i : rows.Reach(k)) work += ++heights[i];
    return work;
}

}  // namespace

void Equations_c::Factorise(const Eigen::SparseMatrix<Real_t>& upper, const Progress_t& progress) {
    const int count = static_cast<int>(scale.size());
    columns.resize(count);
    softness.resize(count);
    const double all = progress ? workOf(upper) : 0;
    double done = 0, told = 0;
    Rows_c rows(upper);
    Values_t row(count);
    // `row` is all zeros between turns, as each value is taken out when used. For the matrix 4, 2,
    // 2, 3 the second turn has value 2, factor 0.5 and pivot 3 - 1 = 2.
    for (int k = 0; k < count; ++k) {
        for (Eigen::SparseMatrix<Real_t>::InnerIterator entry(upper, k); entry; ++entry) row[entry.index()] = entry.value();
        Real_t pivot = std::exchange(row[k], 0);
        for (const int i : rows.Reach(k) | std::views::reverse) {
            const Real_t value = std::exchange(row[i], 0), factor = value * softness[i];
            done += static_cast<double>(columns[i].size()) + 1;
            // Also drops what couples to a held unknown. Its column thus stays empty, which keeps
            // it at exactly zero in Backwards.
            if (factor == 0) continue;
            for (const Entry_s& below : columns[i]) row[below.row] -= below.value * value;
            pivot -= factor * value;
            columns[i].push_back({k, factor});
        }
        // A pivot that is tiny beside its scale is rounding left over from a cancellation;
        // dividing by it would give huge, meaningless movements.
        softness[k] = pivot > noPivot * scale[unknownAt[k]] ? 1 / pivot : 0;
        if (progress && done > told + all / 100) {
            told = done;
            progress(done / all);
        }
    }
}

Equations_c::Values_t Equations_c::Backwards(Values_t ordered) const {
    Values_t values(ordered.size());
    for (size_t k = ordered.size(); k-- > 0;) {
        // Rows below k come later in the order, so their values are final by now.
        for (const Entry_s& below : columns[k]) ordered[k] -= below.value * ordered[below.row];
        values[unknownAt[k]] = ordered[k];
    }
    return values;
}

Equations_c::Values_t Equations_c::Solve(const Values_t& forces) const {
    Values_t ordered;
    for (const int unknown : unknownAt) ordered.push_back(forces[unknown]);
    for (size_t k = 0; k < ordered.size(); ++k) {
        // The later rows need the value before it is scaled, so the two steps cannot change
        // places.
        for (const Entry_s& below : columns[k]) ordered[below.row] -= below.value * ordered[k];
        ordered[k] *= softness[k];
    }
    return Backwards(std::move(ordered));
}

Equations_c::Values_t Equations_c::SolveFor(const std::vector<char>& isAsked, const Values_t& forces) const {
    // Up to a quarter of the unknowns goes the short way: 25 of 100 do, 26 do not. Only asked
    // values may be read from the result, as the short way leaves the others at zero.
    if (4 * std::ranges::count(isAsked, true) > std::ssize(isAsked)) return Solve(forces);
    // The method is const and may run in several threads at once, so the helper is built under a
    // once_flag.
    std::call_once(isSomethingNearAsked, [this] { nearby.emplace(columns, softness); });
    std::vector<double> ordered;
    std::vector<char> isOrderedAsked;
    for (const int unknown : unknownAt) {
        ordered.push_back(static_cast<double>(forces[unknown]));
        isOrderedAsked.push_back(isAsked[unknown]);
    }
    const std::vector<double> moved = nearby->Solve(isOrderedAsked, std::move(ordered));
    Values_t values(forces.size());
    for (size_t k = 0; k < moved.size(); ++k)
        if (isOrderedAsked[k]) values[unknownAt[k]] = moved[k];
    return values;
}

Equations_c::Values_t Equations_c::FreeMovement() const {
    Values_t ordered(scale.size());
    // No force acts: the held unknowns are given amounts, and going backwards yields how the
    // others follow.
    for (size_t k = 0; k < ordered.size(); ++k)
        if (softness[k] == 0) ordered[k] = uneven(static_cast<int>(k));
    return Backwards(std::move(ordered));
}

// Long levers can magnify rounding until it passes for a pivot. Under any push, such a movement outgrows all others and takes no work.
Equations_c::Values_t Equations_c::HiddenMovement() const {
    Values_t push(scale.size());
    // The root of the scale makes unknowns of different units comparable. For a single unknown,
    // work / size then comes to its stiffness divided by its scale, which is what noEnergy limits.
    for (size_t i = 0; i < push.size(); ++i) push[i] = uneven(static_cast<int>(i)) * std::sqrt(scale[i]);
    const Values_t moved = Solve(push);
    Real_t work = 0, size = 0;
    for (size_t i = 0; i < push.size(); ++i) {
        work += push[i] * moved[i];
        size += scale[i] * moved[i] * moved[i];
    }
    return work < noEnergy * size ? moved : Values_t(scale.size());
}

}  // namespace frame
