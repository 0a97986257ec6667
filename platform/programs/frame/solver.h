#pragma once

// Linear analysis of frames in space. Metres, newtons, radians. Each member has its own axes: x along it, z as its `up` says, y across.

#include <Eigen/Core>
#include <Eigen/Geometry>
#include <array>
#include <functional>
#include <string>
#include <vector>

namespace frame {

// A stub of 50 mm is 10^12 times as stiff as a slender mast. The extra digits tell such a frame from one that moves freely.
using Real_t = long double;
using Vector_t = Eigen::Matrix<Real_t, 3, 1>;

struct Freedom_s {  // of six directions: 0 fixed, 1 free, 2 spring
    std::array<int, 6> code{};
    std::array<double, 6> spring{};
};

struct Node_s {
    int id = 0;
    Vector_t at;
    Freedom_s support{{1, 1, 1, 1, 1, 1}, {}};
    Eigen::Matrix<Real_t, 3, 3> axes = Eigen::Matrix<Real_t, 3, 3>::Identity();  // of the support: its x, y and z, a row each
};
struct Section_s {
    double area = 0, shearArea = 0, torsion = 0, Iy = 0, Iz = 0, Wy = 0, Wz = 0, height = 0, width = 0;
    double product = 0;                          // of inertia: an angle bends about neither axis alone
    std::vector<std::array<double, 2>> corners;  // y and z of such a section's outline, from its centre
    double webArea = 0;                          // where it carries shear along z; 0: the shear area
    double inWeb = 1, inWebAside = 0;            // of the greatest bending stresses about y and z, how much there is in the web
    double acrossArea = 0;                       // where it carries shear along y; 0: the shear area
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
    int onlyCarries = 0;                                        // 1 tension, -1 compression, 0 both
    int ends[2] = {-1, -1};                                     // of a tapered one: the sections there, which count for stresses
    double pulled = 0;                                          // its axial force, where that counts once its ends have gone aside
    double tautness = 1;                                        // a slack one keeps only this share of its axial stiffness
};

struct Load_s {  // on a node, or along a member from its start; equal places: a single force
    int node = -1, member = -1;
    double from = 0, to = 0;
    Vector_t force = Vector_t::Zero(), forceTo = Vector_t::Zero(), moment = Vector_t::Zero();  // global
    double change = 0, acrossY = 0, acrossZ = 0;  // of temperature; across: how much warmer the side is to which that axis points
    double strain = 0;
};
struct Case_s {
    int id = 0;
    std::vector<Load_s> loads;
    std::vector<std::pair<size_t, double>> sumOf{};  // earlier cases of the model, with their factors; these are the same loads
};

struct Model_s {
    std::vector<Node_s> nodes;
    std::vector<Member_s> members;
    std::vector<std::array<int, 2>> links;  // rigid
    std::vector<Section_s> sections;
    std::vector<Material_s> materials;
    std::vector<Case_s> cases;
};

inline constexpr std::array directions{"along x", "along y", "along z", "about x", "about y", "about z"};

using Three_t = std::array<double, 3>;
using Six_t = std::array<double, 6>;

constexpr int places = 11;  // evenly along each member
// Axial force, shear along y and z, torsion, bending about y and z. First at the `places`, then wherever else a load of any case can
// cause a peak.
using Forces_t = std::vector<Six_t>;
inline double axialOf(const Forces_t& forces) { return (forces.front()[0] + forces[places - 1][0]) / 2; }

struct Result_s {
    int id = 0;                               // of the case
    std::vector<Six_t> displacements;         // of the nodes: ways, turns
    std::vector<Forces_t> forces;             // of the members
    std::vector<std::vector<double>> at;      // the places of those forces, from 0 to 1
    std::vector<std::vector<Three_t>> moved;  // how far the members go there
    std::vector<Six_t> reactions;             // of the nodes: what their supports give, forces and moments

    void Add(const Result_s&, double factor);  // combinations are sums, for the frame is linear
};

using Progress_t = std::function<void(double done)>;                                                          // 0 to 1
using Push_t = std::function<std::vector<Six_t>(const std::vector<Load_s>&, const std::vector<int>& nodes)>;  // how far these nodes go

// One result for each case, in which every node is in balance and the reactions balance the loads. Otherwise std::runtime_error, which
// names a node as NODE$id. A node may turn freely, as in a truss, as long as that moves nothing and no load turns it.
// In the end `ask` may push the frame once more, and add to the results.
using Ask_t = std::function<void(const Push_t&, std::vector<Result_s>&)>;
std::vector<Result_s> Solve(const Model_s&, const Progress_t& = {}, const Ask_t& ask = {});

// The node that can go down without any resistance, or -1
int FindLoose(const Model_s&);

// The same where members carry only tension or only compression: for each case those that it would load the other way are slack. Then the
// frame isn't linear, and each combination is a case. `problems` tells which cases have no result, and why; these stay empty.
constexpr const char* unsettled = "the members that carry only tension or only compression do not settle";
std::vector<Result_s> SolveOneWay(const Model_s&, std::vector<std::string>& problems, const Progress_t& = {});

// The same by the second order, as P-delta: axial forces act where the ends of their members have gone. How members bow between these
// doesn't count. Each case is solved until no node moves by more than `accuracy` of the greatest way, `most` times at most.
std::vector<Result_s> SolveSwayed(const Model_s&, int most, double accuracy, std::vector<std::string>& problems, const Progress_t& = {});

// Joins two nodes almost rigidly, but for what its ends leave free. Nothing asks for its forces, so it comes behind all other members.
// evenly: how stiff it is in the plane across its `up`, in any direction and however long it is; 0: as a thick bar
void AddHingedLink(Model_s&, Member_s, double evenly = 0);

std::array<double, 2> BendingStresses(const Section_s&, double aboutY, double aboutZ);  // their greatest sum, in one part or in two
Section_s SectionAt(const Model_s&, const Member_s&, double place);                     // from 0 to 1
double Utility(const Model_s&, const Member_s&, const Forces_t&, const std::vector<double>& at);  // the greatest stress by the strength

}  // namespace frame
