#include "element.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace frame {

namespace {

// What a force and a moment at x do to the ends of a clamped member, in its own axes
Vector12_t atPlace(Real_t x, Real_t l, const Vector_t& force, const Vector_t& moment) {
    const Real_t t = x / l, h1 = 1 - 3 * t * t + 2 * t * t * t, h2 = x * (1 - t) * (1 - t), h3 = 1 - h1, h4 = x * t * (t - 1);
    const Real_t d1 = (-6 * t + 6 * t * t) / l, d2 = 1 - 4 * t + 3 * t * t, d4 = 3 * t * t - 2 * t;
    Vector12_t f;
    f(0) = force.x() * (1 - t);
    f(6) = force.x() * t;
    f(3) = moment.x() * (1 - t);
    f(9) = moment.x() * t;
    f(1) = force.y() * h1 + moment.z() * d1;
    f(5) = force.y() * h2 + moment.z() * d2;
    f(7) = force.y() * h3 - moment.z() * d1;
    f(11) = force.y() * h4 + moment.z() * d4;
    f(2) = force.z() * h1 - moment.y() * d1;
    f(4) = -force.z() * h2 + moment.y() * d2;
    f(8) = force.z() * h3 + moment.y() * d1;
    f(10) = -force.z() * h4 + moment.y() * d4;
    return f;
}

bool isSpread(const Load_s& load) { return load.to > load.from; }

// Single forces that stand for a spread load up to a place, exactly for all that it bends
template <class Use>
void alongLoad(const Load_s& load, Real_t upTo, Use use) {
    constexpr Real_t outer = 0.774596669241483377036L, gauss[3][2] = {{-outer, 5.0L / 9}, {0, 8.0L / 9}, {outer, 5.0L / 9}};
    const Real_t half = (std::min<Real_t>(load.to, upTo) - load.from) / 2;
    if (half <= 0) return;
    for (const auto& [place, weight] : gauss) {
        const Real_t x = load.from + half * (1 + place), t = (x - load.from) / (load.to - load.from);
        use(x, Vector_t((load.force * (1 - t) + load.forceTo * t) * (half * weight)));
    }
}

}  // namespace

Matrix6_t Lever(const Vector_t& arm) {
    Matrix6_t lever = Matrix6_t::Identity();
    lever.topRightCorner<3, 3>() << 0, arm.z(), -arm.y(), -arm.z(), 0, arm.x(), arm.y(), -arm.x(), 0;
    return lever;
}

Element_c::Element_c(const Model_s& model, const Member_s& of)
    : member(of), section(model.sections[of.section]), material(model.materials[of.material]), startId(model.nodes[of.node[0]].id) {
    const Vector_t along = (model.nodes[of.node[1]].at - model.nodes[of.node[0]].at) + (of.offset[1] - of.offset[0]);
    length = along.norm();
    if (!(length > 1e-9)) throw std::runtime_error("a member at NODE$" + std::to_string(startId) + " has no length");
    if (!(material.e > 0) || !(section.area > 0))
        throw std::runtime_error("a member at NODE$" + std::to_string(startId) + " has no area or no modulus of elasticity");
    SetAxes(along / length);
    SetStiffness();
    for (int i = 0; i < 12; ++i)
        if (const Freedom_s& end = of.release[i / 6]; end.code[i % 6]) Release(i, end.code[i % 6] == 2 ? end.spring[i % 6] : 0);
    for (int i = 0; i < places; ++i) watched.push_back({length * i / (places - 1), i == places - 1});
}

void Element_c::SetAxes(const Vector_t& x) {
    Vector_t z = member.up - x * x.dot(member.up);
    if (z.norm() < 1e-6) z = Vector_t::UnitX() - x * x.x();
    if (z.norm() < 1e-6) z = Vector_t::UnitY() - x * x.y();
    z.normalize();
    axes.row(0) = x;
    axes.row(1) = z.cross(x);
    axes.row(2) = z;

    Matrix6_t turned = Matrix6_t::Zero();
    turned.topLeftCorner<3, 3>() = turned.bottomRightCorner<3, 3>() = axes;
    toOwn.setZero();
    for (int end = 0; end < 2; ++end) toOwn.block<6, 6>(6 * end, 6 * end) = turned * Lever(member.offset[end]);
}

void Element_c::SetStiffness() {
    const Real_t l = length, e = material.e;
    Matrix12_t& k = stiffness;
    k.setZero();
    const auto pair = [&k](int i, Real_t value) {
        k(i, i) = k(i + 6, i + 6) = value;
        k(i, i + 6) = k(i + 6, i) = -value;
    };
    const auto bend = [&](int way, int turn, Real_t ei, Real_t sign) {  // in the plane of `way`, about `turn`
        const Real_t coupled = sign * 6 * ei / (l * l);
        pair(way, 12 * ei / (l * l * l));
        k(turn, turn) = k(turn + 6, turn + 6) = 4 * ei / l;
        k(turn, turn + 6) = k(turn + 6, turn) = 2 * ei / l;
        k(way, turn) = k(turn, way) = k(way, turn + 6) = k(turn + 6, way) = coupled;
        k(way + 6, turn) = k(turn, way + 6) = k(way + 6, turn + 6) = k(turn + 6, way + 6) = -coupled;
    };
    pair(0, e * section.area / l);
    pair(3, e / (2 * (1 + material.poisson)) * section.torsion / l);
    bend(1, 5, e * section.Iz, 1);
    bend(2, 4, e * section.Iy, -1);
    if (const Real_t ei = e * section.product; ei != 0) {  // it gives way to the side as well
        const Real_t force = 12 * ei / (l * l * l), arm = 6 * ei / (l * l), far = 2 * ei / l;
        const Real_t bent[4][4] = {
            {force, -arm, -force, -arm}, {arm, -2 * far, -arm, -far}, {-force, arm, force, arm}, {arm, -far, -arm, -2 * far}};
        constexpr int alongY[] = {1, 5, 7, 11}, alongZ[] = {2, 4, 8, 10};
        for (int i = 0; i < 4; ++i)
            for (int j = 0; j < 4; ++j) k(alongY[i], alongZ[j]) = k(alongZ[j], alongY[i]) = bent[i][j];
    }
    unreleased = k.diagonal();
}

// Puts a spring, or nothing, between the node and the member's end, and takes the end's own movement out of the equations.
void Element_c::Release(int i, Real_t spring) {
    const Real_t both = stiffness(i, i) + spring;
    Vector12_t share = stiffness.col(i) / both;  // of a force on that end, what the other directions take over
    if (!(both > 1e-12 * unreleased(i))) {
        loose.push_back(passed.row(i));
        share = Vector12_t::Unit(i);
    }
    const Vector12_t row = stiffness.row(i), rowPassed = passed.row(i);
    stiffness -= share * row.transpose();
    passed -= share * rowPassed.transpose();
    stiffness.row(i) = stiffness.col(i) = share * spring;
}

void Element_c::Watch(const Load_s& load) {
    constexpr int pieces = 16;
    if (!isSpread(load))
        watched.insert(watched.end(), {{load.from, false}, {load.from, true}});
    else
        for (int i = 0; i <= pieces; ++i) {
            const Real_t x = load.from + (load.to - load.from) * i / pieces;
            if (std::ranges::none_of(watched, [x](const Place_s& place) { return place.x == x; })) watched.push_back({x, false});
        }
}

Vector12_t Element_c::Scale() const { return toOwn.cwiseAbs2().transpose() * unreleased; }

Vector12_t Element_c::OnClampedEnds(const Load_s& load) const {
    Vector12_t f = Vector12_t::Zero();
    if (isSpread(load))
        alongLoad(load, load.to, [&](Real_t x, const Vector_t& force) { f += atPlace(x, length, axes * force, Vector_t::Zero()); });
    else
        f = atPlace(load.from, length, axes * load.force, axes * load.moment);

    const auto stretch = [&f](int i, Real_t force) {
        f(i) -= force;
        f(i + 6) += force;
    };
    const Real_t perDegree = material.e * material.thermal;
    stretch(0, section.area * (perDegree * load.change + material.e * load.strain));
    const double alongY = section.width > 0 ? load.acrossY / section.width : 0,
                 alongZ = section.height > 0 ? load.acrossZ / section.height : 0;
    stretch(5, -perDegree * (section.Iz * alongY + section.product * alongZ));  // the warm side is the outer one
    stretch(4, perDegree * (section.Iy * alongZ + section.product * alongY));
    return f;
}

Vector12_t Element_c::EndLoads(Loads_t loads) const {
    Vector12_t clamped = Vector12_t::Zero();
    for (const Load_s* load : loads) clamped += OnClampedEnds(*load);
    for (const Vector12_t& way : loose)
        if (std::abs(way.dot(clamped)) > 1e-7 * clamped.norm())
            throw std::runtime_error("the releases of a member at NODE$" + std::to_string(startId) + " let it move freely under its load");
    return passed * clamped;
}

Vector12_t Element_c::EndForces(const Vector12_t& nodesMoved, const Vector12_t& endLoads) const {
    return stiffness * (toOwn * nodesMoved) - endLoads;
}

Vector6_t Element_c::Sum(Loads_t loads, Place_s upTo) const {
    Vector6_t sum = Vector6_t::Zero();
    const auto take = [&](Real_t at, const Vector_t& force) {
        sum.head<3>() += axes * force;
        sum.tail<3>() += Vector_t(at - upTo.x, 0, 0).cross(axes * force);
    };
    for (const Load_s* load : loads)
        if (isSpread(*load)) {
            alongLoad(*load, upTo.x, take);
        } else if (load->from < upTo.x + (upTo.isBehind ? 1e-9 : -1e-9)) {
            take(load->from, load->force);
            sum.tail<3>() += axes * load->moment;
        }
    return sum;
}

Vector6_t Element_c::Resultant(Loads_t loads) const {
    const Real_t beyond = 2 * length;
    return toOwn.topLeftCorner<6, 6>().transpose() * (Lever({beyond, 0, 0}).transpose() * Sum(loads, {beyond, true}));
}

std::vector<double> Element_c::Places() const {
    constexpr Real_t aLittle = 1e-9;
    std::vector<double> all;
    for (const auto& [x, isBehind] : watched) all.push_back(static_cast<double>(std::min<Real_t>(x / length + isBehind * aLittle, 1)));
    return all;
}

Forces_t Element_c::ForcesAlong(const Vector12_t& endForces, Loads_t loads) const {
    Forces_t forces(watched.size());
    for (size_t i = 0; i < watched.size(); ++i) {
        const Vector6_t onPiece = Lever({-watched[i].x, 0, 0}).transpose() * endForces.head<6>() + Sum(loads, watched[i]);
        for (int k = 0; k < 6; ++k) forces[i][k] = static_cast<double>(-onPiece(k));
    }
    return forces;
}

}  // namespace frame
