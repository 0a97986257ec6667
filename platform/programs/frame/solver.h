#pragma once

// Linear analysis of frames in space. Metres, newtons, radians. Each member has its own axes: x along it, z as its `up` says, y across.

#include <Eigen/Dense>
#include <array>
#include <string>
#include <vector>

namespace frame {

using Vector_t = Eigen::Vector3d;
using Vector12_t = Eigen::Matrix<double, 12, 1>;
using Matrix12_t = Eigen::Matrix<double, 12, 12>;

struct Freedom_s {  // of six directions: 0 fixed, 1 free, 2 spring
    std::array<int, 6> code{};
    std::array<double, 6> spring{};
};

struct Node_s {
    int id = 0;
    Vector_t at;
    Freedom_s support{{1, 1, 1, 1, 1, 1}, {}};
};
struct Section_s {
    double area = 0, shearArea = 0, torsion = 0, Iy = 0, Iz = 0, Wy = 0, Wz = 0, height = 0, width = 0;
};
struct Material_s {
    double e = 0, poisson = 0.3, thermal = 0, strength = 0;
};
struct Member_s {
    int id = 0;
    int node[2] = {}, section = 0, material = 0;  // indexes
    Vector_t up{0, 0, 1};
    Freedom_s release[2];
    Vector_t offset[2] = {Vector_t::Zero(), Vector_t::Zero()};  // from the nodes to the ends of its axis
};

struct Load_s {  // on a node, or along a member from its start; equal places: a single force
    int node = -1, member = -1;
    double from = 0, to = 0;
    Vector_t force = Vector_t::Zero(), forceTo = Vector_t::Zero(), moment = Vector_t::Zero();  // global
    double change = 0, acrossY = 0, acrossZ = 0, strain = 0;                                   // of temperature
};
struct Case_s {
    int id = 0;
    std::vector<Load_s> loads;
};

struct Model_s {
    std::vector<Node_s> nodes;
    std::vector<Member_s> members;
    std::vector<std::array<int, 2>> links;  // rigid
    std::vector<Section_s> sections;
    std::vector<Material_s> materials;
    std::vector<Case_s> cases;
};

constexpr int places = 11;  // along each member
struct Forces_s {           // axial, shear y, shear z, torsion, bending about y, about z
    std::array<std::array<double, 6>, places> at{};
};
struct Result_s {
    int id = 0;                                        // of the case
    std::vector<std::array<double, 6>> displacements;  // of the nodes: ways, turns
    std::vector<Forces_s> forces;                      // of the members
};

// Empty, and `error` says why, when a part of the frame can move freely.
std::vector<Result_s> Solve(const Model_s&, std::string& error);

double Utility(const Model_s&, const Member_s&, const Forces_s&);  // the greatest stress by the strength

}  // namespace frame
