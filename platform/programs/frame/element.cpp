/*
 * Works out one member of a frame: its stiffness between two nodes, what loads on it do to those
 * nodes, and the forces and movements along it. The constructor sets the axes, then the stiffness,
 * then eliminates the releases one by one, each on what the former left. For a result, EndLoads
 * feeds EndForces, that feeds ForcesAlong, and that feeds MovedAlong. The last two and Places go
 * by the same list of watched places, so Watch has to be called before them.
 */
#include "element.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <stdexcept>
#include <tuple>

namespace frame {

namespace {

// How far a clamped member goes and turns at the place t, from 0 to 1, when one of its ends goes by 1 or turns by 1
struct Shape_s {
    // h1 to h4 are movements across the member, for a movement and a turn of its start, then of
    // its end; d1, d2 and d4 are turns. The missing d3 is -d1, so atPlace subtracts d1 at the far
    // end.
    Real_t h1, h2, h3, h4, d1, d2, d4;
    Shape_s(Real_t t, Real_t l, Real_t shear) {
        // Halfway along, h2 is l / 8 whatever the shear: `sag` adds shear / 8 to the 1 / 8, and
        // `share` divides by 1 + shear.
        const Real_t share = 1 / (1 + shear), sag = shear / 2 * t * (1 - t);
        h1 = share * (1 - 3 * t * t + 2 * t * t * t + shear * (1 - t));
        h2 = share * l * (t * (1 - t) * (1 - t) + sag);
        h3 = 1 - h1;
        h4 = share * l * (t * t * (t - 1) - sag);
        d1 = share * 6 * t * (t - 1) / l;
        d2 = share * (1 - 4 * t + 3 * t * t + shear * (1 - t));
        d4 = share * (3 * t * t - 2 * t + shear * t);
    }
};

// What a force and a moment at x do to the ends of a clamped member, in its own axes
Vector12_t atPlace(Real_t x, Real_t l, const double (&shear)[2], const Vector_t& force, const Vector_t& moment) {
    // By reciprocity, the shape that carries an end's unit movement to x also tells what that end
    // receives of a force at x. With l = 4, no shear and a force of 10 along y in the middle, the
    // ends get 5 each and moments of 5 and -5.
    const Real_t t = x / l;
    const Shape_s y(t, l, shear[0]), z(t, l, shear[1]);
    Vector12_t f;
    f(0) = force.x() * (1 - t);
    f(6) = force.x() * t;
    f(3) = moment.x() * (1 - t);
    f(9) = moment.x() * t;
    f(1) = force.y() * y.h1 + moment.z() * y.d1;
    f(5) = force.y() * y.h2 + moment.z() * y.d2;
    f(7) = force.y() * y.h3 - moment.z() * y.d1;
    f(11) = force.y() * y.h4 + moment.z() * y.d4;
    // A positive turn about y moves the member towards negative z, so the coupling terms change
    // their signs against those of the other plane.
    f(2) = force.z() * z.h1 - moment.y() * z.d1;
    f(4) = -force.z() * z.h2 + moment.y() * z.d2;
    f(8) = force.z() * z.h3 + moment.y() * z.d1;
    f(10) = -force.z() * z.h4 + moment.y() * z.d4;
    return f;
}

bool slides(const Member_s& member) {
    return std::ranges::any_of(member.release, [](const Freedom_s& end) { return end.code[0] || end.code[1] || end.code[2]; });
}

bool isSpread(const Load_s& load) { return load.to > load.from; }

// Single forces that stand for a spread load up to a place, exactly for all that it bends
template <class Use>
void alongLoad(const Load_s& load, Real_t upTo, Use use) {
    // Three Gauss points are exact up to the fifth degree; a linear load times a cubic shape has
    // only the fourth.
    constexpr Real_t outer = 0.774596669241483377036L, gauss[3][2] = {{-outer, 5.0L / 9}, {0, 8.0L / 9}, {outer, 5.0L / 9}};
    const Real_t half = (std::min<Real_t>(load.to, upTo) - load.from) / 2;
    if (half <= 0) return;
    for (const auto& [place, weight] : gauss) {
        // t runs over the whole load even where it is cut off. For a load from 2 to 6 taken up to
        // 4, the middle point lies at x = 3 and has t = 0.25.
        const Real_t x = load.from + half * (1 + place), t = (x - load.from) / (load.to - load.from);
        use(x, Vector_t((load.force * (1 - t) + load.forceTo * t) * (half * weight)));
    }
}

}  // namespace

// The block is the cross product of a turn with the arm: with an arm of (2, 0, 0), a turn of 1
// about z moves the point by 2 along y.
Matrix6_t Lever(const Vector_t& arm) {
    Matrix6_t lever = Matrix6_t::Identity();
    lever.topRightCorner<3, 3>() << 0, arm.z(), -arm.y(), -arm.z(), 0, arm.x(), arm.y(), -arm.x(), 0;
    return lever;
}

Element_c::Element_c(const Model_s& model, const Member_s& of)
    : member(of), section(model.sections[of.section]), material(model.materials[of.material]), startId(model.nodes[of.node[0]].id) {
    const Vector_t along = (model.nodes[of.node[1]].at - model.nodes[of.node[0]].at) + (of.offset[1] - of.offset[0]);
    length = along.norm();
    // Negated so that a length that is not a number is refused as well, before anything is divided
    // by it.
    if (!(length > 1e-9)) throw std::runtime_error("a member at NODE$" + std::to_string(startId) + " has no length");
    if (!(material.e > 0) || !(section.area > 0))
        throw std::runtime_error("a member at NODE$" + std::to_string(startId) + " has no area or no modulus of elasticity");
    SetAxes(along / length);
    SetStiffness();
    // Code 2 is a spring, any other code but 0 lets go entirely. i = 11 is the turn about z at the
    // member's end.
    for (int i = 0; i < 12; ++i)
        if (const Freedom_s& end = of.release[i / 6]; end.code[i % 6]) Release(i, end.code[i % 6] == 2 ? end.spring[i % 6] : 0);
    // The last place counts as behind, so that a single load right at the end is still part of the
    // sum there.
    for (int i = 0; i < places; ++i) watched.push_back({length * i / (places - 1), i == places - 1});
}

void Element_c::SetAxes(const Vector_t& x) {
    Vector_t z = member.up - x * x.dot(member.up);
    // A member along `up` leaves nothing of it across the member; then global x serves, or y if
    // the member runs along x itself.
    if (z.norm() < 1e-6) z = Vector_t::UnitX() - x * x.x();
    if (z.norm() < 1e-6) z = Vector_t::UnitY() - x * x.y();
    z.normalize();
    axes.row(0) = x;
    axes.row(1) = z.cross(x);
    axes.row(2) = z;

    Matrix6_t turned = Matrix6_t::Zero();
    turned.topLeftCorner<3, 3>() = turned.bottomRightCorner<3, 3>() = axes;
    toOwn.setZero();
    // The offset is in global axes, so the lever acts first and the turning into own axes after
    // it.
    for (int end = 0; end < 2; ++end) toOwn.block<6, 6>(6 * end, 6 * end) = turned * Lever(member.offset[end]);
}

// Skew sections are those of slender angles.
double Element_c::Shear(Real_t inertia, double ownArea) const {
    const double area = ownArea > 0 ? ownArea : section.shearArea;
    // Without a shear area of the section there is no shear softness, even if ownArea is given.
    // SetStiffness relies on the 0 for skew sections: its coupling terms have no shear in them.
    if (!(section.shearArea > 0) || section.product != 0) return 0;
    const double perShear = 2 * (1 + material.poisson) / area;
    return static_cast<double>(12 * inertia * perShear / (length * length));
}

Matrix12_t Element_c::Sway() const {
    Matrix12_t own = Matrix12_t::Zero();
    for (const int way : {1, 2}) {
        // Positive `pulled` straightens the member, negative drives it aside: -100 on a length of
        // 4 gives -25 for each unit that one end goes aside.
        own(way, way) = own(way + 6, way + 6) = member.pulled / length;
        own(way, way + 6) = own(way + 6, way) = -member.pulled / length;
    }
    return toOwn.transpose() * own * toOwn;
}

Matrix12_t Element_c::Bow() const {
    const Real_t l = length;
    const Eigen::Matrix<Real_t, 4, 4> bowed{{36, 3 * l, -36, 3 * l},  // goes and turns of its start, then of its end
                                            {3 * l, 4 * l * l, -3 * l, -l * l},
                                            {-36, -3 * l, 36, -3 * l},
                                            {3 * l, -l * l, -3 * l, 4 * l * l}};
    Matrix12_t own = Matrix12_t::Zero();
    for (const auto& [way, turn, sign] : {std::tuple(1, 5, 1), {2, 4, -1}}) {
        const int at[] = {way, turn, way + 6, turn + 6}, signs[] = {1, sign, 1, sign};
        for (int i = 0; i < 4; ++i)
            for (int k = 0; k < 4; ++k) own(at[i], at[k]) = signs[i] * signs[k] * member.pulled / (30 * l) * bowed(i, k);
    }
    // The transpose of `passed` turns movements of the nodes into those of the released ends, and
    // it is the ends that the axial force acts on.
    return toOwn.transpose() * passed * own * passed.transpose() * toOwn;
}

void Element_c::SetStiffness() {
    shear[0] = Shear(section.Iz, section.acrossArea);
    shear[1] = Shear(section.Iy, section.webArea);
    const Real_t l = length, e = material.e;
    Matrix12_t& k = stiffness;
    k.setZero();
    const auto pair = [&k](int i, Real_t value) {
        k(i, i) = k(i + 6, i + 6) = value;
        k(i, i + 6) = k(i + 6, i) = -value;
    };
    const auto bend = [&](int way, int turn, Real_t inertia, Real_t sign) {  // in the plane of `way`, about `turn`
        // Shear weakens the hold of one end on the turn of the other faster than that on its own:
        // at soft = 2 the far term is 0, the near one 2 EI / l.
        const Real_t soft = shear[way - 1], ei = e * inertia / (1 + soft), coupled = sign * 6 * ei / (l * l);
        pair(way, 12 * ei / (l * l * l));
        k(turn, turn) = k(turn + 6, turn + 6) = (4 + soft) * ei / l;
        k(turn, turn + 6) = k(turn + 6, turn) = (2 - soft) * ei / l;
        k(way, turn) = k(turn, way) = k(way, turn + 6) = k(turn + 6, way) = coupled;
        k(way + 6, turn) = k(turn, way + 6) = k(way + 6, turn + 6) = k(turn + 6, way + 6) = -coupled;
    };
    pair(0, e * section.area / l);
    pair(3, e / (2 * (1 + material.poisson)) * section.torsion / l);
    bend(1, 5, section.Iz, 1);
    bend(2, 4, section.Iy, -1);
    if (const Real_t ei = e * section.product; ei != 0) {  // it gives way to the side as well
        const Real_t force = 12 * ei / (l * l * l), arm = 6 * ei / (l * l), far = 2 * ei / l;
        const Real_t bent[4][4] = {
            {force, -arm, -force, -arm}, {arm, -2 * far, -arm, -far}, {-force, arm, force, arm}, {arm, -far, -arm, -2 * far}};
        constexpr int alongY[] = {1, 5, 7, 11}, alongZ[] = {2, 4, 8, 10};
        for (int i = 0; i < 4; ++i)
            for (int j = 0; j < 4; ++j) k(alongY[i], alongZ[j]) = k(alongZ[j], alongY[i]) = bent[i][j];
    }
    // Taken before `tautness` lowers the axial term, so that Release and Scale judge rounding by
    // the full stiffness even where a slack member has none left.
    unreleased = k.diagonal();
    pair(0, member.tautness * e * section.area / l);
}

// Puts a spring, or nothing, between the node and the member's end, and takes the end's own movement out of the equations.
void Element_c::Release(int i, Real_t spring) {
    // Spring and member act in series: with 4 in each, `both` is 8, the share is 0.5, and 2
    // remains between node and member.
    const Real_t both = stiffness(i, i) + spring;
    Vector12_t share = stiffness.col(i) / both;  // of a force on that end, what the other directions take over
    // Earlier releases may have used up the resistance. If both ends are free to twist, the first
    // release takes all torsional stiffness, and the second finds only rounding: the row of
    // `passed` is then both ends twisting together. The quotient above is useless in that case and
    // gets replaced.
    if (!(both > 1e-12 * unreleased(i))) {
        loose.push_back(passed.row(i));
        share = Vector12_t::Unit(i);
    } else if (slides(member)) {
        gaps.push_back({passed.row(i), both});
    }
    const Vector12_t row = stiffness.row(i), rowPassed = passed.row(i);
    stiffness -= share * row.transpose();
    passed -= share * rowPassed.transpose();
    stiffness.row(i) = stiffness.col(i) = share * spring;
}

void Element_c::Watch(const Load_s& load) {
    constexpr int pieces = 16;
    // Forces jump at a single load, so its place is watched twice, before and behind the jump.
    if (!isSpread(load))
        watched.insert(watched.end(), {{load.from, false}, {load.from, true}});
    else
        for (int i = 0; i <= pieces; ++i) {
            const Real_t x = load.from + (load.to - load.from) * i / pieces;
            if (std::ranges::none_of(watched, [x](const Place_s& place) { return place.x == x; })) watched.push_back({x, false});
        }
}

// The diagonal of the turned stiffness, if its own directions were not coupled; hence squares
// instead of the full product.
Vector12_t Element_c::Scale() const { return toOwn.cwiseAbs2().transpose() * unreleased; }

Vector12_t Element_c::OnClampedEnds(const Load_s& load) const {
    Vector12_t f = Vector12_t::Zero();
    if (isSpread(load))
        alongLoad(load, load.to, [&](Real_t x, const Vector_t& force) { f += atPlace(x, length, shear, axes * force, Vector_t::Zero()); });
    else
        f = atPlace(load.from, length, shear, axes * load.force, axes * load.moment);

    const auto stretch = [&f](int i, Real_t force) {
        f(i) -= force;
        f(i + 6) += force;
    };
    const Real_t perDegree = material.e * material.thermal;
    // Warmth and strain work alike: 0.00001 per degree times 20 degrees equals a strain of 0.0002.
    // A member that wants to lengthen pushes its start back and its end forward.
    stretch(0, member.tautness * section.area * (perDegree * load.change + material.e * load.strain));
    // A section without width or height ignores uneven warmth in that direction. MovedAlong has to
    // keep the same rule, or movements and forces would disagree.
    const double alongY = section.width > 0 ? load.acrossY / section.width : 0,
                 alongZ = section.height > 0 ? load.acrossZ / section.height : 0;
    stretch(5, -perDegree * (section.Iz * alongY + section.product * alongZ));  // the warm side is the outer one
    stretch(4, perDegree * (section.Iy * alongZ + section.product * alongY));
    return f;
}

Vector12_t Element_c::OnClampedEnds(Loads_t loads) const {
    Vector12_t sum = Vector12_t::Zero();
    for (const Load_s* load : loads) sum += OnClampedEnds(*load);
    return sum;
}

Vector12_t Element_c::EndLoads(Loads_t loads) const {
    const Vector12_t clamped = OnClampedEnds(loads);
    // The product is the work of the loads along a way that nothing resists. A torque on a member
    // free to twist at both ends shows up here, while loads that cancel along the way pass.
    for (const Vector12_t& way : loose)
        if (std::abs(way.dot(clamped)) > 1e-7 * clamped.norm())
            throw std::runtime_error("the releases of a member at NODE$" + std::to_string(startId) + " let it move freely under its load");
    return passed * clamped;
}

Vector12_t Element_c::EndForces(const Vector12_t& nodesMoved, const Vector12_t& endLoads) const {
    return stiffness * (toOwn * nodesMoved) - endLoads;
}

Vector12_t Element_c::EndsMoved(const Vector12_t& nodesMoved, Loads_t loads) const {
    const Vector12_t nodes = toOwn * nodesMoved;
    // MovedAlong reads only the ways of the ends, not their turns, so a member with hinges alone
    // can take the nodes as they are.
    if (!slides(member)) return nodes;
    const Vector12_t clamped = OnClampedEnds(loads);
    Vector12_t ends = passed.transpose() * nodes;
    for (const auto& [way, stiffness] : gaps) ends += way * (way.dot(clamped) / stiffness);
    for (const Vector12_t& way : loose) ends += way * (way.dot(nodes - ends) / way.squaredNorm());  // nothing holds it: it goes along
    return ends;
}

Vector6_t Element_c::Sum(Loads_t loads, Place_s upTo) const {
    Vector6_t sum = Vector6_t::Zero();
    const auto take = [&](Real_t at, const Vector_t& force) {
        sum.head<3>() += axes * force;
        // The arm points back from the place to the load: 10 along y at x = 1, seen from x = 3,
        // gives -20 about z.
        sum.tail<3>() += Vector_t(at - upTo.x, 0, 0).cross(axes * force);
    };
    for (const Load_s* load : loads)
        if (isSpread(*load)) {
            // The tolerance decides for a load exactly at this place: counted if the place is
            // behind it, left out otherwise.
            alongLoad(*load, upTo.x, take);
        } else if (load->from < upTo.x + (upTo.isBehind ? 1e-9 : -1e-9)) {
            take(load->from, load->force);
            sum.tail<3>() += axes * load->moment;
        }
    return sum;
}

Vector6_t Element_c::Resultant(Loads_t loads) const {
    // Far enough past the end that no load on the member is left out; the lever then brings the
    // sum back to the start.
    const Real_t beyond = 2 * length;
    return toOwn.topLeftCorner<6, 6>().transpose() * (Lever({beyond, 0, 0}).transpose() * Sum(loads, {beyond, true}));
}

std::vector<double> Element_c::Places() const {
    constexpr Real_t aLittle = 1e-9;
    std::vector<double> all;
    // The small addition keeps the two places at a single load apart and in order; at the very end
    // both become 1.
    for (const auto& [x, isBehind] : watched) all.push_back(static_cast<double>(std::min<Real_t>(x / length + isBehind * aLittle, 1)));
    return all;
}

Forces_t Element_c::ForcesAlong(const Vector12_t& endForces, Loads_t loads) const {
    Forces_t forces(watched.size());
    for (size_t i = 0; i < watched.size(); ++i) {
        // Equilibrium of the piece from the start to this place. What the rest exerts on it is the
        // opposite: pulled with 10, the start has -10 and the result is 10.
        const Vector6_t onPiece = Lever({-watched[i].x, 0, 0}).transpose() * endForces.head<6>() + Sum(loads, watched[i]);
        for (int k = 0; k < 6; ++k) forces[i][k] = static_cast<double>(-onPiece(k));
    }
    return forces;
}

std::array<double, 2> Element_c::Curvatures(const Six_t& forces) const {  // of the axis as it goes along y and along z
    const double y = forces[4], z = forces[5];
    const auto by = [this](double moment, double inertia) { return inertia > 0 ? moment / (material.e * inertia) : 0; };
    if (section.product == 0) return {by(z, section.Iz), by(-y, section.Iy)};
    // Solves both bending equations together, as `product` makes each moment bend the member in
    // both planes.
    const double both = material.e * (section.Iy * section.Iz - section.product * section.product);
    return {(z * section.Iy + y * section.product) / both, -(y * section.Iz + z * section.product) / both};
}

// Between its ends it bends as its forces say: from each place to the next the curvature goes along a cubic curve.
std::vector<Three_t> Element_c::MovedAlong(const Vector12_t& nodesMoved, const Forces_t& forces, Loads_t loads) const {
    double warm[2] = {};  // curvature by temperature
    for (const Load_s* load : loads) {
        if (section.width > 0) warm[0] -= material.thermal * load->acrossY / section.width;
        if (section.height > 0) warm[1] -= material.thermal * load->acrossZ / section.height;
    }
    std::vector<size_t> order(watched.size());
    std::iota(order.begin(), order.end(), size_t(0));
    // Watch appends places in any order, but the integration goes from start to end. The place
    // before a single load must precede the one behind it; a step of no length adds nothing.
    std::ranges::sort(order, {}, [this](size_t i) { return std::pair(watched[i].x, watched[i].isBehind); });

    const double l = static_cast<double>(length);
    std::vector<std::array<double, 2>> bent(watched.size());  // from a tangent at its start
    double slope[2] = {};
    for (size_t n = 1; n < order.size(); ++n) {
        const size_t from = order[n - 1], to = order[n];
        const Six_t &a = forces[from], &b = forces[to];
        const double h = static_cast<double>(watched[to].x - watched[from].x);
        const auto atA = Curvatures(a), atB = Curvatures(b);
        // The moments change along the member as the shear forces say, which gives the curve its
        // slopes at both ends of a step.
        const auto changeAtA = Curvatures({0, 0, 0, 0, a[2], -a[1]}), changeAtB = Curvatures({0, 0, 0, 0, b[2], -b[1]});
        const double inertia[] = {section.Iz, section.Iy};
        for (size_t k = 0; k < 2; ++k) {
            const double turned = h * (atA[k] + atB[k]) / 2 + h * h * (changeAtA[k] - changeAtB[k]) / 12 + h * warm[k];
            // Undoes the formula in Shear to get the softness 1 / GA. Sliding by shear moves the
            // axis but does not turn the section, so `slope` leaves it out.
            const double sheared = shear[k] > 0 ? h * (a[1 + k] + b[1 + k]) / 2 * shear[k] * l * l / (12 * material.e * inertia[k]) : 0;
            bent[to][k] = bent[from][k] + slope[k] * h + sheared + h * h * warm[k] / 2 + h * h * (7 * atA[k] + 3 * atB[k]) / 20 +
                          h * h * h * (changeAtA[k] / 20 - changeAtB[k] / 30);
            slope[k] += turned;
        }
    }

    const Vector12_t ends = EndsMoved(nodesMoved, loads);
    const Vector_t start = ends.head<3>(), end = ends.segment<3>(6);
    const std::array<double, 2> last = order.empty() ? std::array<double, 2>() : bent[order.back()];
    std::vector<Three_t> moved(watched.size());
    for (size_t i = 0; i < watched.size(); ++i) {
        const Real_t t = watched[i].x / length;
        Vector_t own = start * (1 - t) + end * t;
        // The tangent at the start was assumed to be level. Taking off t times the last value
        // makes the curve meet the true ends: nothing at t = 0, all of it at t = 1.
        own.y() += bent[i][0] - t * last[0];
        own.z() += bent[i][1] - t * last[1];
        const Vector_t global = axes.transpose() * own;
        for (int k = 0; k < 3; ++k) moved[i][static_cast<size_t>(k)] = static_cast<double>(global(k));
    }
    return moved;
}

}  // namespace frame
