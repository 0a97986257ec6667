/*
 * Calculates frames by the displacement method: the stiffness of members and springs goes into one
 * set of equations, which then serves all load cases. Frame_c joins linked nodes into bodies,
 * takes from each body the movements that its supports hold, and numbers the rest as unknowns; its
 * other methods go by that numbering. Solve first refuses a frame that moves freely, then has each
 * case turned into movements, member forces and reactions, which must balance the loads. The
 * functions after it add stiff links to a model and judge the stresses in sections.
 */
#include "solver.h"

#include <Eigen/QR>
#include <algorithm>
#include <cmath>
#include <numeric>
#include <stdexcept>

#include "element.h"
#include "equations.h"

namespace frame {

namespace {

using Values_t = Equations_c::Values_t;

// Nodes that rigid links join move as one body; most bodies are one node. Its unknowns are the movements that its supports leave.
struct Body_s {
    Matrix6_t ways = Matrix6_t::Identity();  // a column for each unknown: how it moves the body's first node. Zero where none is left
    // By column of ways; -1 where the supports leave nothing to move.
    std::array<int, 6> unknown{-1, -1, -1, -1, -1, -1};
    // True for springs as well: what is left on such a body goes to the ground.
    bool isSupported = false;

    // Takes one direction out of what the body can still do. The column that moves most along it
    // is given up, and the others get as much of it as stops them: if two columns move 1 and 0.5
    // along the direction, the second loses half of the first, and the first becomes zero.
    void Fix(const Vector6_t& direction) {
        const Vector6_t moves = ways.transpose() * direction;
        int most = 0;
        if (moves.cwiseAbs().maxCoeff(&most) < 1e-9) return;  // other supports hold it already
        ways -= Vector6_t(ways.col(most) / moves(most)) * moves.transpose();
        // The subtraction may leave traces of rounding, and NumberUnknowns takes only an exact
        // zero for held.
        ways.col(most).setZero();
    }
};

// Keeps a reference to the model, which must outlive it and stay as it is: elements, bodies and
// numbering are worked out once, in the constructor.
class Frame_c {
public:
    explicit Frame_c(const Model_s& of) : model(of), bodies(of.nodes.size()), firstNode(of.nodes.size()) {
        elements.reserve(model.members.size());
        for (const Member_s& member : model.members) elements.emplace_back(model, member);
        for (const Case_s& loadCase : model.cases)
            for (const Load_s& load : loadCase.loads)
                if (load.member >= 0) elements[load.member].Watch(load);
        // Bodies come first: until the links are joined, firstNode is 0 throughout, and every
        // support would be put on the body of node 0.
        JoinLinkedNodes();
        NumberUnknowns();
    }

    // Each member gives four blocks of 6 × 6, one for each pair of its ends. Members that meet at
    // a body give entries for the same row and column, which stand for their sum.
    Equations_c Assemble(const Progress_t& progress) const {
        std::vector<Eigen::Triplet<Real_t>> entries;
        Values_t scale(unknowns);
        const auto add = [&](int a, int b, const Matrix6_t& stiffness) {
            // From the right, Ways turns unknowns into movements of node b; from the left,
            // transposed, it turns the forces at node a into forces on unknowns.
            const Matrix6_t k = Ways(a).transpose() * stiffness * Ways(b);
            for (int i = 0; i < 6; ++i)
                for (int j = 0; j < 6; ++j)
                    if (const int row = BodyOf(a).unknown[i], column = BodyOf(b).unknown[j]; row >= 0 && column >= 0)
                        entries.emplace_back(row, column, k(i, j));
        };
        for (size_t n = 0; n < elements.size(); ++n) {
            // The second order puts the axial force of its previous turn into pulled. Whatever is
            // added here must also be added to the end forces in Calculate, or the balance fails
            // there.
            const Matrix12_t k =
                model.members[n].pulled != 0 ? Matrix12_t(elements[n].Stiffness() + elements[n].Sway()) : elements[n].Stiffness();
            const Vector12_t diagonal = elements[n].Scale();
            const int* node = model.members[n].node;
            for (int a = 0; a < 2; ++a) {
                for (int b = 0; b < 2; ++b) add(node[a], node[b], k.block<6, 6>(6 * a, 6 * b));
                // This is the diagonal of Wᵀ·S·W, where W is Ways and S has the scale of the
                // member on its diagonal. Squares can't cancel each other.
                AddTo(scale, node[a], Ways(node[a]).cwiseAbs2().transpose() * diagonal.segment<6>(6 * a));
            }
        }
        for (int node = 0; node < NodeCount(); ++node) add(node, node, Springs(node));
        return {entries, std::move(scale), progress};
    }

    // Throws where the movement takes the end of a member along. Mere turning does no harm.
    void RefuseMechanism(const Values_t& movement) const {
        // A free movement has no size of its own, so only the ratio of shift to turning counts:
        // 1e-7 beside a turn of 1 passes as rounding, 0.001 doesn't. A movement of zeros passes,
        // as 0 > 0 is false.
        Real_t farthest = 0, mostTurned = 0;
        int where = 0, direction = 0;
        for (const Member_s& member : model.members)
            for (const int node : member.node) {
                const Vector6_t moved = Moved(node, movement).cwiseAbs();
                mostTurned = std::max(mostTurned, moved.tail<3>().maxCoeff());
                if (moved.head<3>().maxCoeff() > farthest) {
                    farthest = moved.head<3>().maxCoeff(&direction);
                    where = node;
                }
            }
        if (farthest > 1e-6 * mostTurned) Fail("the frame moves freely", direction, where);
    }

    // Index of the member end that goes furthest along the third axis, up or down, or -1 where
    // that is nothing beside the rest of the movement.
    int FindLowered(const Values_t& movement) const {
        Real_t most = 0, lowest = 0;
        int lowered = -1;
        for (const Member_s& member : model.members)
            for (const int node : member.node) {
                const Vector6_t moved = Moved(node, movement).cwiseAbs();
                most = std::max(most, moved.maxCoeff());
                if (moved(2) <= lowest) continue;
                lowest = moved(2);
                lowered = node;
            }
        return lowest > 1e-6 * most ? lowered : -1;
    }

    // The loads must all be on nodes, as load.node is taken as an index unchecked. The movements
    // come back in the order of the nodes asked for.
    std::vector<Six_t> Push(const std::vector<Load_s>& loads, const std::vector<int>& nodes, const Equations_c& equations) const {
        Values_t forces(unknowns);
        std::vector<char> isAsked(unknowns);
        for (const Load_s& load : loads) {
            const Vector6_t force = (Vector6_t() << load.force, load.moment).finished();
            AddTo(forces, load.node, Ways(load.node).transpose() * force);
        }
        // Only these unknowns may be read from the solution, and Moved reads just those of the
        // body of its node.
        for (const int node : nodes)
            for (const int unknown : BodyOf(node).unknown)
                if (unknown >= 0) isAsked[unknown] = true;
        const Values_t movement = equations.SolveFor(isAsked, forces);
        std::vector<Six_t> moved;
        for (const int node : nodes) {
            const Vector6_t by = Moved(node, movement);
            Six_t& one = moved.emplace_back();
            for (int i = 0; i < 6; ++i) one[i] = static_cast<double>(by(i));
        }
        return moved;
    }

    // Loads on members are first replaced by forces on their nodes. Once the movements are known,
    // the end forces of the members are taken off the node loads, and what is left on a node must
    // be what its support takes.
    Result_s Calculate(const Case_s& loadCase, const Equations_c& equations) const {
        std::vector<std::vector<const Load_s*>> onMember(elements.size());
        std::vector<Vector6_t> left(model.nodes.size(), Vector6_t::Zero());  // on each node: in the end, what the members don't carry
        for (const Load_s& load : loadCase.loads)
            if (load.member >= 0) {
                onMember[load.member].push_back(&load);
            } else if (load.node >= 0) {
                left[load.node].head<3>() += load.force;
                left[load.node].tail<3>() += load.moment;
            }

        Values_t forces(unknowns);
        Vector6_t total = Vector6_t::Zero();
        Real_t size = 0;
        const auto push = [&](int node, const Vector6_t& force) {
            AddTo(forces, node, Ways(node).transpose() * force);
            // Forces on held directions count here too, so that the tolerance follows all of the
            // loads.
            size += force.norm();
        };
        for (int node = 0; node < NodeCount(); ++node) {
            push(node, left[node]);
            total += AboutOrigin(node, left[node]);
        }
        std::vector<Vector12_t> endLoads;
        for (size_t n = 0; n < elements.size(); ++n) {
            // EndForces needs the same end loads again after the equations are solved, so they are
            // kept by member.
            const Vector12_t onNodes = elements[n].ToNodes(endLoads.emplace_back(elements[n].EndLoads(onMember[n])));
            const auto [start, end] = model.members[n].node;
            push(start, onNodes.head<6>());
            push(end, onNodes.tail<6>());
            // The total comes from the loads themselves, not from onNodes, so the check of the
            // balance covers the end loads as well.
            total += AboutOrigin(start, elements[n].Resultant(onMember[n]));
        }
        const Values_t movement = equations.Solve(forces);

        Result_s result{loadCase.id, std::vector<Six_t>(model.nodes.size()), {}, {}, {}, {}};
        std::vector<Vector6_t> moved;
        for (int node = 0; node < NodeCount(); ++node) {
            moved.push_back(Moved(node, movement));
            for (int i = 0; i < 6; ++i) result.displacements[node][i] = static_cast<double>(moved[node](i));
        }
        for (size_t n = 0; n < elements.size(); ++n) {
            const auto [start, end] = model.members[n].node;
            const Vector12_t nodesMoved = (Vector12_t() << moved[start], moved[end]).finished();
            const Vector12_t ends = elements[n].EndForces(nodesMoved, endLoads[n]);
            Vector12_t fromNodes = elements[n].ToNodes(ends);
            // The equations held Sway, so the nodes are in balance only with its forces. Their
            // moments about the places before the movement don't cancel, so the total must lose
            // them too.
            if (model.members[n].pulled != 0) {
                const Vector12_t swayed = elements[n].Sway() * nodesMoved;
                total -= AboutOrigin(start, swayed.head<6>()) + AboutOrigin(end, swayed.tail<6>());
                fromNodes += swayed;
            }
            left[start] -= fromNodes.head<6>();
            left[end] -= fromNodes.tail<6>();
            result.forces.push_back(elements[n].ForcesAlong(ends, onMember[n]));
            result.at.push_back(elements[n].Places());
            result.moved.push_back(elements[n].MovedAlong(nodesMoved, result.forces.back(), onMember[n]));
        }
        // With forces of 2000 in sum the tolerance is 0.002001. The fixed part lets a case without
        // loads pass.
        CheckBalance(left, moved, total, 1e-6 * size + 1e-6);
        result.reactions = Reactions(left, moved);
        return result;
    }

private:
    int NodeCount() const { return static_cast<int>(model.nodes.size()); }
    const Body_s& BodyOf(int node) const { return bodies[firstNode[node]]; }
    // Lever takes the movement of one point of a rigid body to another point of it. Transposed, it
    // brings a force back the other way, with its moment: 10 across a distance of 3 arrives as 10
    // and a moment of 30.
    Matrix6_t FromFirst(int node) const { return Lever(model.nodes[node].at - model.nodes[firstNode[node]].at); }
    Matrix6_t Ways(int node) const { return firstNode[node] == node ? bodies[node].ways : FromFirst(node) * BodyOf(node).ways; }
    // The origin is node 0, from which CheckBalance measures the extent as well.
    Vector6_t AboutOrigin(int node, const Vector6_t& force) const {
        return Lever(model.nodes[node].at - model.nodes[0].at).transpose() * force;
    }

    Matrix6_t ToSupport(int node) const {  // from global directions to those of its support
        Matrix6_t turned = Matrix6_t::Zero();
        turned.topLeftCorner<3, 3>() = turned.bottomRightCorner<3, 3>() = model.nodes[node].axes;
        return turned;
    }
    // The code of a support is 0 where it holds a direction, 1 where it leaves it free and 2 where
    // a spring acts. Springs lie along the support's own axes and are turned into global
    // directions here.
    Matrix6_t Springs(int node) const {
        const Freedom_s& support = model.nodes[node].support;
        if (std::ranges::none_of(support.code, [](int code) { return code == 2; })) return Matrix6_t::Zero();
        Vector6_t springs;
        for (int i = 0; i < 6; ++i) springs(i) = support.code[i] == 2 ? support.spring[i] : 0;
        const Matrix6_t turned = ToSupport(node);
        return turned.transpose() * springs.asDiagonal() * turned;
    }

    void AddTo(Values_t& values, int node, const Vector6_t& ofBody) const {
        for (int i = 0; i < 6; ++i)
            if (const int unknown = BodyOf(node).unknown[i]; unknown >= 0) values[unknown] += ofBody(i);
    }

    // Held ways read as 0, so the product with Ways is the whole movement.
    Vector6_t OfBody(int node, const Values_t& values) const {
        Vector6_t own = Vector6_t::Zero();
        for (int i = 0; i < 6; ++i)
            if (const int unknown = BodyOf(node).unknown[i]; unknown >= 0) own(i) = values[unknown];
        return own;
    }
    Vector6_t Moved(int node, const Values_t& movement) const { return Ways(node) * OfBody(node, movement); }

    [[noreturn]] void Fail(const std::string& what, int direction, int node) const {
        throw std::runtime_error(what + ' ' + directions[direction] + " at NODE$" + std::to_string(model.nodes[node].id));
    }

    void JoinLinkedNodes() {
        std::iota(firstNode.begin(), firstNode.end(), 0);
        // Follows the links to the node that stands for the body, and shortens the path as it
        // goes. That node need not have the lowest index: links 0–1 and then 2–1 make node 2 the
        // first of all three.
        const auto first = [&](int node) {
            while (firstNode[node] != node) node = firstNode[node] = firstNode[firstNode[node]];
            return node;
        };
        for (const auto& [a, b] : model.links) {
            const int kept = first(a);
            firstNode[first(b)] = kept;
        }
        // After this each node points straight at its first one, as BodyOf takes just one step.
        for (int node = 0; node < NodeCount(); ++node) firstNode[node] = first(node);
    }

    void NumberUnknowns() {
        for (int node = 0; node < NodeCount(); ++node)
            for (int i = 0; i < 6; ++i) {
                Body_s& body = bodies[firstNode[node]];
                const int code = model.nodes[node].support.code[i];
                // The row tells how far this node goes in the held direction for each movement of
                // the body's first node.
                if (code == 0) body.Fix((ToSupport(node) * FromFirst(node)).row(i));
                body.isSupported |= code != 1;
            }
        // This needs a pass of its own: a support on a later node of the same body can still take
        // a way from it.
        for (int node = 0; node < NodeCount(); ++node)
            for (int i = 0; i < 6; ++i)
                if (firstNode[node] == node && !bodies[node].ways.col(i).isZero(0)) bodies[node].unknown[i] = unknowns++;
    }

    // What is left on nodes that are linked rigidly goes into those of them that have a support.
    std::vector<Six_t> Reactions(const std::vector<Vector6_t>& left, const std::vector<Vector6_t>& moved) const {
        std::vector<std::vector<int>> supported(model.nodes.size());
        const auto hasSupport = [](const Node_s& node) {
            return std::ranges::any_of(node.support.code, [](int code) { return code != 1; });
        };
        for (int node = 0; node < NodeCount(); ++node)
            if (hasSupport(model.nodes[node])) supported[firstNode[node]].push_back(node);
        // Forces of one body can only be added at one point, so each brings its moment about the
        // first support along.
        std::vector<Vector6_t> rest(model.nodes.size(), Vector6_t::Zero());  // of each body, at the first of its supports
        for (int node = 0; node < NodeCount(); ++node)
            if (const std::vector<int>& feet = supported[firstNode[node]]; !feet.empty())
                rest[firstNode[node]] += Lever(model.nodes[node].at - model.nodes[feet[0]].at).transpose() * left[node];
        std::vector<Six_t> reactions(model.nodes.size(), Six_t{});
        for (int body = 0; body < NodeCount(); ++body) {
            const std::vector<int>& feet = supported[body];
            // A lone support takes everything. Nodes that aren't the first of a body have no feet
            // and get nothing here.
            const std::vector<Vector6_t> taken = feet.size() > 1 ? Shares(feet, left, moved, rest[body]) : std::vector{rest[body]};
            // A reaction is what the support gives back: -10 left on a supported node makes a
            // reaction of 10.
            for (size_t n = 0; n < feet.size(); ++n)
                for (int i = 0; i < 6; ++i) reactions[feet[n]][i] -= static_cast<double>(taken[n](i));
        }
        return reactions;
    }

    // Springs take what their way makes them take, the other directions of each support what its own node leaves them. What remains, as
    // from nodes between, all supports share as evenly as their places let them.
    std::vector<Vector6_t> Shares(const std::vector<int>& feet, const std::vector<Vector6_t>& left, const std::vector<Vector6_t>& moved,
                                  Vector6_t rest) const {
        std::vector<Vector6_t> taken;
        Eigen::Matrix<Real_t, 6, Eigen::Dynamic> fixed(6, 6 * std::ssize(feet));  // each direction, at the first support
        fixed.setZero();
        for (size_t n = 0; n < feet.size(); ++n) {
            const Freedom_s& support = model.nodes[feet[n]].support;
            const Matrix6_t turned = ToSupport(feet[n]), toFirst = Lever(model.nodes[feet[n]].at - model.nodes[feet[0]].at).transpose();
            Vector6_t own = turned * left[feet[n]];
            // Free and sprung directions keep a zero column, so the solution below gives them no
            // share.
            for (int i = 0; i < 6; ++i)
                if (support.code[i] == 0)
                    fixed.col(6 * n + i) = toFirst * turned.row(i).transpose();
                else
                    own(i) = 0;
            // The moment of each part counts when it is taken off the rest, which is why toFirst
            // is applied below.
            taken.push_back(turned.transpose() * own + Springs(feet[n]) * moved[feet[n]]);
            rest -= toFirst * taken[n];
        }
        // Many shares can add up to the same rest; this decomposition gives those with the
        // smallest sum of squares. If 10 act midway between two supports that hold only that
        // direction, each takes 5.
        const Eigen::Matrix<Real_t, Eigen::Dynamic, 1> shares = fixed.completeOrthogonalDecomposition().solve(rest);
        for (size_t n = 0; n < feet.size(); ++n) taken[n] += ToSupport(feet[n]).transpose() * shares.segment<6>(6 * n);
        return taken;
    }

    // What is left on a node goes into its supports, and all that goes into supports is the sum of the loads.
    void CheckBalance(const std::vector<Vector6_t>& left, const std::vector<Vector6_t>& moved, Vector6_t loads, Real_t tolerance) const {
        // Springs are taken off first. What then still pushes along a way that the body is free to
        // go has nothing to hold it and must be nearly zero.
        Values_t unheld(unknowns);
        Real_t extent = 1;
        for (int node = 0; node < NodeCount(); ++node) {
            AddTo(unheld, node, Ways(node).transpose() * (left[node] - Springs(node) * moved[node]));
            if (BodyOf(node).isSupported) loads -= AboutOrigin(node, left[node]);
            extent = std::max(extent, (model.nodes[node].at - model.nodes[0].at).norm());
        }
        // Written as "not within" rather than "beyond", so that a result that is not a number
        // fails as well.
        for (int node = 0, direction = 0; node < NodeCount(); ++node)
            if (!(OfBody(node, unheld).cwiseAbs().maxCoeff(&direction) <= tolerance)) Fail("nothing carries the load", direction, node);
        // Moments grow with their arms, so their tolerance grows with the extent: 0.002 for forces
        // is 0.04 for moments in a frame that reaches 20 far.
        if (!(loads.head<3>().norm() <= tolerance && loads.tail<3>().norm() <= tolerance * extent))
            throw std::runtime_error("the reactions do not balance the loads");
    }

    const Model_s& model;
    std::vector<Element_c> elements;
    std::vector<Body_s> bodies;  // by their first nodes
    std::vector<int> firstNode;  // of the body of each node
    int unknowns = 0;
};

// The shear stress of free torsion is torque × arm / torsion constant. The arm is estimated: of an open section it is the thickness of the
// walls, of a hollow or round one the enclosed area by half the circumference.
double torsionArm(const Section_s& s) {
    // A round bar counts as closed too, as it fills 0.785 of its square: with a diameter of 0.1
    // the arm is 0.01 / 0.2 = 0.05, its radius. For a thin strip of width b and thickness t the
    // torsion constant is b·t³/3, and the root gives t.
    const bool isClosed = s.area < 0.8 * s.height * s.width && s.torsion > 0.5 * std::min(s.Iy, s.Iz);
    return isClosed ? s.height * s.width / (s.height + s.width) : std::sqrt(3 * s.torsion / s.area);
}

}  // namespace

// Both results must be of the same model and have the same places along the members, as the loops
// go by the sizes of this one. To scale a copy by 1.35, its original is added with 0.35.
void Result_s::Add(const Result_s& other, double factor) {
    const auto add = [factor](auto& sums, const auto& values) {
        for (size_t i = 0; i < sums.size(); ++i)
            for (size_t k = 0; k < sums[i].size(); ++k) sums[i][k] += factor * values[i][k];
    };
    add(displacements, other.displacements);
    add(reactions, other.reactions);
    for (size_t n = 0; n < forces.size(); ++n) {
        add(forces[n], other.forces[n]);
        add(moved[n], other.moved[n]);
    }
}

std::vector<Result_s> Solve(const Model_s& model, const Progress_t& progress, const Ask_t& ask) {
    constexpr double ofEquations = 0.8;
    const auto tell = [&](double done) {
        if (progress) progress(done);
    };
    const Frame_c frame(model);
    const Equations_c equations = frame.Assemble([&](double done) { tell(ofEquations * done); });
    // Both come before the first case, as equations of a frame that can move freely have no single
    // answer.
    frame.RefuseMechanism(equations.FreeMovement());
    frame.RefuseMechanism(equations.HiddenMovement());
    std::vector<Result_s> results;
    for (const Case_s& loadCase : model.cases) {
        results.push_back(frame.Calculate(loadCase, equations));
        // With four cases the first one ends at 0.8 + 0.2 / 4 = 0.85.
        tell(ofEquations + (1 - ofEquations) * static_cast<double>(results.size()) / static_cast<double>(model.cases.size()));
    }
    // The function that ask gets refers to frame and equations in here, so it must not be kept for
    // use after Solve has returned.
    if (ask) ask([&](const auto& loads, const auto& nodes) { return frame.Push(loads, nodes, equations); }, results);
    return results;
}

// Tells the index of a node, or -1, where Solve would throw. No load case is calculated for it.
int FindLoose(const Model_s& model) {
    const Frame_c frame(model);
    return frame.FindLowered(frame.Assemble({}).FreeMovement());
}

void AddHingedLink(Model_s& model, Member_s link, double evenly) {
    const Real_t length = (model.nodes[link.node[1]].at + link.offset[1] - model.nodes[link.node[0]].at - link.offset[0]).norm();
    Section_s section;
    section.area = 1;  // a square metre: against that any member is soft
    section.torsion = section.Iy = section.Iz = static_cast<double>(1 + length * length);
    if (evenly > 0) {
        // Makes the link as stiff along itself, E·A/L, as across with one end hinged, 3·E·Iz/L³:
        // both are E · evenly, whatever the length. With evenly 0.5 and length 2 the area is 1 and
        // Iz 4/3.
        section.area = static_cast<double>(evenly * length);
        section.Iz = static_cast<double>(evenly * length * length * length / 3);
    }
    Material_s material;
    // Second order calculations leave out the push of members with an id below 0.
    link.id = -1;
    // Earlier links have the id -1 too and are passed over; otherwise each new link would be 100
    // times as stiff as the one before.
    for (const Member_s& other : model.members)
        if (other.id != link.id) material.e = std::max(material.e, 100 * model.materials[other.material].e);
    // The indexes are those that the section and material get when they are appended below.
    link.section = static_cast<int>(model.sections.size());
    link.material = static_cast<int>(model.materials.size());
    model.members.push_back(link);
    model.sections.push_back(section);
    model.materials.push_back(material);
}

// Gives two stresses for the caller to add. Where the axes aren't the principal ones, both moments
// act together on each corner, so the first value holds the worst corner and the second is 0.
std::array<double, 2> BendingStresses(const Section_s& s, double aboutY, double aboutZ) {
    const auto stress = [](double moment, double resistance) { return moment != 0 && resistance > 0 ? std::abs(moment) / resistance : 0; };
    if (s.product == 0) return {stress(aboutY, s.Wy), stress(aboutZ, s.Wz)};
    double most = 0;
    for (const auto& [y, z] : s.corners)
        most = std::max(most, std::abs((aboutY * s.Iz + aboutZ * s.product) * z - (aboutZ * s.Iy + aboutY * s.product) * y));
    return {most / (s.Iy * s.Iz - s.product * s.product), 0};
}

// place runs from 0 at the first end to 1 at the other: heights of 0.2 and 0.4 give 0.25 at 0.25.
// Values that aren't in the list, such as product and corners, stay those of the first end.
Section_s SectionAt(const Model_s& model, const Member_s& member, double place) {
    if (member.ends[0] < 0) return model.sections[member.section];
    Section_s section = model.sections[member.ends[0]];
    const Section_s& end = model.sections[member.ends[1]];
    for (double Section_s::*value :
         {&Section_s::area, &Section_s::shearArea, &Section_s::torsion, &Section_s::Iy, &Section_s::Iz, &Section_s::Wy, &Section_s::Wz,
          &Section_s::height, &Section_s::width, &Section_s::webArea, &Section_s::inWeb, &Section_s::inWebAside, &Section_s::acrossArea})
        section.*value = std::lerp(section.*value, end.*value, place);
    return section;
}

// The greatest equivalent stress along the member as a share of its strength; 0 where the material
// has none. For a tapered member, at must have a place for each entry of forces.
double Utility(const Model_s& model, const Member_s& member, const Forces_t& forces, const std::vector<double>& at) {
    const double strength = model.materials[member.material].strength;
    if (!(strength > 0)) return 0;
    const auto stress = [](double force, double resistance) { return resistance > 0 ? std::abs(force) / resistance : 0; };
    double most = 0;
    Section_s s = SectionAt(model, member, 0);
    for (size_t i = 0; i < forces.size(); ++i) {
        const auto& [axial, shearY, shearZ, torsion, aboutY, aboutZ] = forces[i];
        if (member.ends[0] >= 0) s = SectionAt(model, member, at[i]);
        const double arm = torsionArm(s);
        const auto [first, second] = BendingStresses(s, aboutY, aboutZ);
        const double pulled = stress(axial, s.area), twisted = stress(torsion * arm, s.torsion);
        const auto together = [&](double bending, double shear) {
            // This is the yield condition of von Mises, with amounts added so that signs can't
            // cancel: 80 along and 34.64 in shear give the root of 80² + 60², which is 100, or 0.5
            // of a strength of 200.
            return std::hypot(pulled + bending, std::sqrt(3) * (shear + twisted)) / strength;
        };
        // With a web, two places are checked: one has the full bending with the shear along y, the
        // other only its part of the bending, but the shear along z.
        if (s.webArea > 0)
            most = std::max({most, together(first + second, stress(shearY, s.acrossArea > 0 ? s.acrossArea : s.shearArea)),
                             together(first * s.inWeb + second * s.inWebAside, stress(shearZ, s.webArea))});
        else
            most = std::max(most, together(first + second, stress(std::hypot(shearY, shearZ), s.shearArea)));
    }
    return most;
}

}  // namespace frame
