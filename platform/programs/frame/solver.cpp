#include "solver.h"

#include <Eigen/Sparse>
#include <algorithm>
#include <cmath>

namespace frame {

namespace {

struct Element_s {  // a member, ready to calculate with
    double length = 0;
    Matrix12_t stiffness;   // in its own axes, without releases
    Matrix12_t toOwn;       // from the movements of its nodes to those of its ends, in its own axes
    std::vector<int> free;  // released directions
    Eigen::VectorXd spring;

    // Takes the released directions out: what they leave of stiffness and loads.
    void Condense(Matrix12_t& k, Vector12_t* load) const {
        if (free.empty()) return;
        const auto count = static_cast<Eigen::Index>(free.size());
        Eigen::MatrixXd inner(count, count), across(12, count);
        for (Eigen::Index i = 0; i < count; ++i) {
            across.col(i) = k.col(free[static_cast<size_t>(i)]);
            for (Eigen::Index j = 0; j < count; ++j) inner(i, j) = k(free[static_cast<size_t>(i)], free[static_cast<size_t>(j)]);
            inner(i, i) += spring(i) + 1e-9 * k.diagonal().maxCoeff();
        }
        // Outside of a released direction only its spring is left.
        Eigen::MatrixXd outer = Eigen::MatrixXd::Zero(12, count);
        for (Eigen::Index i = 0; i < count; ++i) {
            outer.col(i) = across.col(i);
            for (const int released : free) outer(released, i) = 0;
            outer(free[static_cast<size_t>(i)], i) = -spring(i);
        }
        Matrix12_t rest = k;
        for (Eigen::Index i = 0; i < count; ++i) {
            const int released = free[static_cast<size_t>(i)];
            rest.row(released).setZero(), rest.col(released).setZero();
            rest(released, released) = spring(i);
        }
        const auto solver = inner.ldlt();
        if (load) {
            Eigen::VectorXd own(count);
            for (Eigen::Index i = 0; i < count; ++i)
                own(i) = (*load)(free[static_cast<size_t>(i)]), (*load)(free[static_cast<size_t>(i)]) = 0;
            *load -= outer * solver.solve(own);
        }
        k = rest - outer * solver.solve(outer.transpose());
    }
};

Element_s elementOf(const Model_s& model, const Member_s& member) {
    Element_s element;
    const Vector_t a = model.nodes[static_cast<size_t>(member.node[0])].at + member.offset[0],
                   b = model.nodes[static_cast<size_t>(member.node[1])].at + member.offset[1];
    const double l = element.length = (b - a).norm();
    const Vector_t x = (b - a) / l;
    Vector_t z = member.up - x * x.dot(member.up);
    if (z.norm() < 1e-6) z = Vector_t::UnitX() - x * x.x();
    if (z.norm() < 1e-6) z = Vector_t::UnitY() - x * x.y();
    z.normalize();
    Eigen::Matrix3d axes;
    axes.row(0) = x, axes.row(1) = z.cross(x), axes.row(2) = z;

    element.toOwn.setZero();
    for (int end = 0; end < 2; ++end) {
        const Vector_t& r = member.offset[end];
        Eigen::Matrix3d arm;  // ways that turning the node gives the end
        arm << 0, r.z(), -r.y(), -r.z(), 0, r.x(), r.y(), -r.x(), 0;
        element.toOwn.block<3, 3>(6 * end, 6 * end) = axes;
        element.toOwn.block<3, 3>(6 * end, 6 * end + 3) = axes * arm;
        element.toOwn.block<3, 3>(6 * end + 3, 6 * end + 3) = axes;
    }

    const Section_s& s = model.sections[static_cast<size_t>(member.section)];
    const Material_s& m = model.materials[static_cast<size_t>(member.material)];
    const double ea = m.e * s.area / l, gj = m.e / (2 * (1 + m.poisson)) * s.torsion / l;
    Matrix12_t& k = element.stiffness;
    k.setZero();
    const auto pair = [&k](int i, double value) { k(i, i) = k(i + 6, i + 6) = value, k(i, i + 6) = k(i + 6, i) = -value; };
    pair(0, ea), pair(3, gj);
    const auto bend = [&](int way, int turn, double ei, double sign) {  // in the plane of `way`, about `turn`
        const double a12 = 12 * ei / (l * l * l), a6 = sign * 6 * ei / (l * l), a4 = 4 * ei / l, a2 = 2 * ei / l;
        pair(way, a12);
        k(turn, turn) = k(turn + 6, turn + 6) = a4, k(turn, turn + 6) = k(turn + 6, turn) = a2;
        k(way, turn) = k(turn, way) = k(way, turn + 6) = k(turn + 6, way) = a6;
        k(way + 6, turn) = k(turn, way + 6) = k(way + 6, turn + 6) = k(turn + 6, way + 6) = -a6;
    };
    bend(1, 5, m.e * s.Iz, 1), bend(2, 4, m.e * s.Iy, -1);

    std::vector<double> springs;
    for (int end = 0; end < 2; ++end)
        for (int i = 0; i < 6; ++i)
            if (const int code = member.release[end].code[static_cast<size_t>(i)]) {
                element.free.push_back(6 * end + i);
                springs.push_back(code == 1 ? 0 : member.release[end].spring[static_cast<size_t>(i)]);
            }
    element.spring = Eigen::Map<Eigen::VectorXd>(springs.data(), static_cast<Eigen::Index>(springs.size()));
    return element;
}

// What a force or moment at x does to the ends of a fixed member, in its own axes
Vector12_t atPlace(double x, double l, const Vector_t& force, const Vector_t& moment) {
    const double t = x / l, h1 = 1 - 3 * t * t + 2 * t * t * t, h2 = x * (1 - t) * (1 - t), h3 = 1 - h1, h4 = x * t * (t - 1);
    const double d1 = (-6 * t + 6 * t * t) / l, d2 = 1 - 4 * t + 3 * t * t, d4 = 3 * t * t - 2 * t;
    Vector12_t f = Vector12_t::Zero();
    f(0) = force.x() * (1 - t), f(6) = force.x() * t;
    f(3) = moment.x() * (1 - t), f(9) = moment.x() * t;
    f(1) = force.y() * h1 + moment.z() * d1, f(5) = force.y() * h2 + moment.z() * d2;
    f(7) = force.y() * h3 - moment.z() * d1, f(11) = force.y() * h4 + moment.z() * d4;
    f(2) = force.z() * h1 - moment.y() * d1, f(4) = -force.z() * h2 + moment.y() * d2;
    f(8) = force.z() * h3 + moment.y() * d1, f(10) = -force.z() * h4 + moment.y() * d4;
    return f;
}

constexpr double gauss[4][2] = {{-0.8611363115940526, 0.3478548451374538},
                                {-0.3399810435848563, 0.6521451548625461},
                                {0.3399810435848563, 0.6521451548625461},
                                {0.8611363115940526, 0.3478548451374538}};

template <class Use>
void alongLoad(const Load_s& load, double upTo, Use use) {  // pieces of a spread load, exact for what is bent by it
    const double end = std::min(load.to, upTo), half = (end - load.from) / 2;
    if (half <= 0) return;
    for (const auto& [place, weight] : gauss) {
        const double x = load.from + half * (1 + place), t = (x - load.from) / (load.to - load.from);
        use(x, Vector_t((load.force * (1 - t) + load.forceTo * t) * (half * weight)));
    }
}

Vector12_t loadOn(const Model_s& model, const Member_s& member, const Element_s& element, const Load_s& load) {
    const Eigen::Matrix3d axes = element.toOwn.block<3, 3>(0, 0);
    Vector12_t f = Vector12_t::Zero();
    if (load.to > load.from)
        alongLoad(load, load.to, [&](double x, const Vector_t& force) { f += atPlace(x, element.length, axes * force, Vector_t::Zero()); });
    else
        f += atPlace(load.from, element.length, axes * load.force, axes * load.moment);
    const Section_s& s = model.sections[static_cast<size_t>(member.section)];
    const Material_s& m = model.materials[static_cast<size_t>(member.material)];
    const double axial = m.e * s.area * (m.thermal * load.change + load.strain);
    f(0) -= axial, f(6) += axial;
    if (s.width > 0 && load.acrossY != 0) {
        const double moment = m.e * s.Iz * m.thermal * load.acrossY / s.width;
        f(5) -= moment, f(11) += moment;
    }
    if (s.height > 0 && load.acrossZ != 0) {
        const double moment = m.e * s.Iy * m.thermal * load.acrossZ / s.height;
        f(4) -= moment, f(10) += moment;
    }
    return f;
}

}  // namespace

std::vector<Result_s> Solve(const Model_s& model, std::string& error) {
    std::vector<Element_s> elements;
    for (const Member_s& member : model.members) elements.push_back(elementOf(model, member));

    // Numbers of the directions that can move
    const auto size = model.nodes.size() * 6;
    std::vector<int> number(size, -1);
    int count = 0;
    std::vector<bool> used(model.nodes.size());
    for (const Member_s& member : model.members)
        used[static_cast<size_t>(member.node[0])] = used[static_cast<size_t>(member.node[1])] = true;
    for (size_t i = 0; i < size; ++i)
        if (used[i / 6] && model.nodes[i / 6].support.code[i % 6] != 0) number[i] = count++;
    if (count == 0) return {};

    std::vector<Eigen::Triplet<double>> entries;
    double stiffest = 0;
    const auto add = [&](size_t row, size_t column, double value) {
        if (number[row] >= 0 && number[column] >= 0 && value != 0) entries.emplace_back(number[row], number[column], value);
    };
    const auto place = [](const Member_s& member, int i) {
        return static_cast<size_t>(member.node[i / 6]) * 6 + static_cast<size_t>(i % 6);
    };
    for (size_t n = 0; n < elements.size(); ++n) {
        Matrix12_t k = elements[n].stiffness;
        elements[n].Condense(k, nullptr);
        k = elements[n].toOwn.transpose() * k * elements[n].toOwn;
        stiffest = std::max(stiffest, k.diagonal().maxCoeff());
        for (int i = 0; i < 12; ++i)
            for (int j = 0; j < 12; ++j) add(place(model.members[n], i), place(model.members[n], j), k(i, j));
    }
    for (const auto& [a, b] : model.links) {  // much stiffer than everything else
        const Vector_t r = model.nodes[static_cast<size_t>(b)].at - model.nodes[static_cast<size_t>(a)].at;
        Eigen::Matrix<double, 6, 12> apart = Eigen::Matrix<double, 6, 12>::Zero();
        apart.block<6, 6>(0, 6).setIdentity();
        apart.block<6, 6>(0, 0) = -Eigen::Matrix<double, 6, 6>::Identity();
        apart.block<3, 3>(0, 3) << 0, -r.z(), r.y(), r.z(), 0, -r.x(), -r.y(), r.x(), 0;
        const Matrix12_t k = 1e4 * stiffest * apart.transpose() * apart;
        for (int i = 0; i < 12; ++i)
            for (int j = 0; j < 12; ++j)
                add(static_cast<size_t>(i < 6 ? a : b) * 6 + static_cast<size_t>(i % 6),
                    static_cast<size_t>(j < 6 ? a : b) * 6 + static_cast<size_t>(j % 6), k(i, j));
    }
    for (size_t i = 0; i < size; ++i)
        if (model.nodes[i / 6].support.code[i % 6] == 2) add(i, i, model.nodes[i / 6].support.spring[i % 6]);

    Eigen::SparseMatrix<double> stiffness(count, count);
    stiffness.setFromTriplets(entries.begin(), entries.end());
    Eigen::SimplicialLDLT<Eigen::SparseMatrix<double>> solver;
    solver.setShift(1e-12 * stiffest);  // so that what moves freely is found, not only stumbled over
    solver.compute(stiffness);
    const auto freely = [&](Eigen::Index at) {  // the direction in which something moves without resistance
        const auto found = std::ranges::find(number, static_cast<int>(solver.permutationPinv().indices()(at)));
        const size_t i = static_cast<size_t>(found - number.begin());
        constexpr const char* ways[] = {"along x", "along y", "along z", "about x", "about y", "about z"};
        error = "the frame moves freely " + std::string(ways[i % 6]) + " at NODE$" + std::to_string(model.nodes[i / 6].id);
    };
    if (solver.info() != Eigen::Success) return error = "the stiffness of the frame cannot be computed", std::vector<Result_s>();
    const Eigen::VectorXd pivots = solver.vectorD();
    for (Eigen::Index i = 0; i < pivots.size(); ++i)
        if (!(pivots(i) > 1e-10 * stiffest)) return freely(i), std::vector<Result_s>();

    std::vector<Result_s> results;
    for (const Case_s& loads : model.cases) {
        std::vector<Vector12_t> fixed(elements.size(), Vector12_t::Zero());  // in the axes of the members
        Eigen::VectorXd forces = Eigen::VectorXd::Zero(count);
        const auto push = [&](size_t direction, double value) {
            if (number[direction] >= 0) forces(number[direction]) += value;
        };
        for (const Load_s& load : loads.loads) {
            if (load.member >= 0)
                fixed[static_cast<size_t>(load.member)] +=
                    loadOn(model, model.members[static_cast<size_t>(load.member)], elements[static_cast<size_t>(load.member)], load);
            else if (load.node >= 0)
                for (int i = 0; i < 3; ++i) {
                    push(static_cast<size_t>(load.node) * 6 + static_cast<size_t>(i), load.force(i));
                    push(static_cast<size_t>(load.node) * 6 + static_cast<size_t>(i) + 3, load.moment(i));
                }
        }
        for (size_t n = 0; n < elements.size(); ++n) {
            Matrix12_t k = elements[n].stiffness;
            Vector12_t f = fixed[n];
            elements[n].Condense(k, &f);
            f = elements[n].toOwn.transpose() * f;
            for (int i = 0; i < 12; ++i) push(place(model.members[n], i), f(i));
        }
        const Eigen::VectorXd moved = solver.solve(forces);

        Result_s result;
        result.id = loads.id;
        result.displacements.resize(model.nodes.size());
        for (size_t i = 0; i < size; ++i) result.displacements[i / 6][i % 6] = number[i] < 0 ? 0 : moved(number[i]);
        for (size_t n = 0; n < elements.size(); ++n) {
            const Element_s& element = elements[n];
            Vector12_t u;
            for (int i = 0; i < 12; ++i) u(i) = result.displacements[place(model.members[n], i) / 6][static_cast<size_t>(i % 6)];
            Matrix12_t k = element.stiffness;
            Vector12_t f = fixed[n];
            element.Condense(k, &f);
            const Vector12_t ends = k * (element.toOwn * u) - f;  // that the nodes exert on the member
            const Eigen::Matrix3d axes = element.toOwn.block<3, 3>(0, 0);
            Forces_s& along = result.forces.emplace_back();
            for (int i = 0; i < places; ++i) {
                const double x = element.length * i / (places - 1);
                Vector_t force = ends.segment<3>(0), moment = ends.segment<3>(3);  // on the piece from the start to x
                moment += Vector_t(-x, 0, 0).cross(force);
                const auto take = [&](double at, const Vector_t& f2, const Vector_t& m2) {
                    force += f2, moment += m2 + Vector_t(at - x, 0, 0).cross(f2);
                };
                for (const Load_s& load : loads.loads) {
                    if (load.member != static_cast<int>(n)) continue;
                    if (load.to > load.from)
                        alongLoad(load, x, [&](double at, const Vector_t& f2) { take(at, axes * f2, Vector_t::Zero()); });
                    else if (load.from < x || (load.from == x && i == places - 1))
                        take(load.from, axes * load.force, axes * load.moment);
                }
                along.at[static_cast<size_t>(i)] = {-force.x(), -force.y(), -force.z(), -moment.x(), -moment.y(), -moment.z()};
            }
        }
        results.push_back(std::move(result));
    }
    return results;
}

double Utility(const Model_s& model, const Member_s& member, const Forces_s& forces) {
    const Section_s& s = model.sections[static_cast<size_t>(member.section)];
    const Material_s& m = model.materials[static_cast<size_t>(member.material)];
    if (!(m.strength > 0) || !(s.area > 0)) return 0;
    double most = 0;
    for (const auto& [axial, shearY, shearZ, torsion, aboutY, aboutZ] : forces.at) {
        const double normal =
            std::abs(axial) / s.area + (s.Wy > 0 ? std::abs(aboutY) / s.Wy : 0) + (s.Wz > 0 ? std::abs(aboutZ) / s.Wz : 0);
        const double shear = s.shearArea > 0 ? std::hypot(shearY, shearZ) / s.shearArea : 0;
        most = std::max(most, std::sqrt(normal * normal + 3 * shear * shear) / m.strength);
    }
    return most;
}

}  // namespace frame
