#pragma once

// One member, ready to calculate with. Twelve directions: ways and turns of its start, then of its end.

#include <span>
#include <vector>

#include "solver.h"

namespace frame {

using Matrix3_t = Eigen::Matrix<Real_t, 3, 3>;
using Vector6_t = Eigen::Matrix<Real_t, 6, 1>;
using Matrix6_t = Eigen::Matrix<Real_t, 6, 6>;
using Vector12_t = Eigen::Matrix<Real_t, 12, 1>;
using Matrix12_t = Eigen::Matrix<Real_t, 12, 12>;

// From the movement of a rigid body's origin to that of its point at `arm`. Transposed, it takes a force there to the origin.
Matrix6_t Lever(const Vector_t& arm);

class Element_c {
public:
    using Loads_t = std::span<const Load_s* const>;

    Element_c(const Model_s&, const Member_s&);

    void Watch(const Load_s&);  // adds the places where this load can cause a peak

    // At its nodes, global
    Matrix12_t Stiffness() const { return toOwn.transpose().lazyProduct(stiffness).eval().lazyProduct(toOwn); }
    Matrix12_t Sway() const;   // what its axial force adds to that, once its ends go aside: pressed, it pushes them on
    Matrix12_t Bow() const;    // the same, with what it bows between them
    Vector12_t Scale() const;  // the diagonal that the stiffness would have without releases, roughly
    Vector12_t ToNodes(const Vector12_t& own) const { return toOwn.transpose() * own; }
    Vector6_t Resultant(Loads_t) const;  // about the start node

    // In its own axes
    Vector12_t EndLoads(Loads_t) const;  // on its nodes, were they held; throws where the releases leave a load without support
    Vector12_t EndForces(const Vector12_t& nodesMoved, const Vector12_t& endLoads) const;  // that the nodes exert on it
    Forces_t ForcesAlong(const Vector12_t& endForces, Loads_t) const;
    std::vector<Three_t> MovedAlong(const Vector12_t& nodesMoved, const Forces_t&, Loads_t) const;  // at the same places, global
    std::vector<double> Places() const;  // of these, from 0 to 1. Behind a single force is a little further on

private:
    struct Place_s {
        Real_t x;
        bool isBehind;  // a single force at x has acted
    };

    void SetAxes(const Vector_t& along);
    void SetStiffness();
    double Shear(Real_t inertia, double ownArea) const;  // 0: the shear area of the section
    std::array<double, 2> Curvatures(const Six_t& forces) const;
    void Release(int direction, Real_t spring);
    Vector12_t OnClampedEnds(const Load_s&) const;
    Vector12_t OnClampedEnds(Loads_t) const;
    Vector12_t EndsMoved(const Vector12_t& nodesMoved, Loads_t) const;  // in its own axes: beside its nodes where it may slide
    Vector6_t Sum(Loads_t, Place_s upTo) const;                         // about that place, in its own axes

    const Member_s& member;
    const Section_s& section;
    const Material_s& material;
    int startId;
    Real_t length;
    double shear[2] = {};  // how much softer it bends in each plane for its shear: 12 EI / GAl², along y and z
    Matrix3_t axes;
    Matrix12_t toOwn, stiffness;
    Vector12_t unreleased;                       // the diagonal of the stiffness
    Matrix12_t passed = Matrix12_t::Identity();  // what the releases make of loads on clamped ends
    std::vector<Vector12_t> loose;               // ways to move between its releases; no load may push along one
    struct Gap_s {
        Vector12_t way;  // of its ends, for 1 at the release
        Real_t stiffness;
    };
    std::vector<Gap_s> gaps;  // between its nodes and its ends, of a member that may slide
    std::vector<Place_s> watched;
};

}  // namespace frame
