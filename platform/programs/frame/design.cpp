/*
 * Judges whole parts from the forces and movements the solver found: how far a span bends, how
 * near a steel strut is to buckling, and how much steel a concrete part needs. The first two give
 * a ratio, where 1 is the limit. Reinforcement instead searches for the smallest area that
 * `carries` accepts, which asks Rectangle_s about each axis and then combines the two.
 */
#include "design.h"

#include <algorithm>
#include <cmath>

namespace frame {

namespace {

constexpr double pi = 3.14159265358979323846;

// The part of its strength that a strut keeps when it may buckle. Slenderness 1 with imperfection
// 0.34 gives phi = 1.136 and 1 / (1.136 + 0.539) = 0.60.
double reductionOf(double slenderness, double imperfection) {
    if (slenderness <= 0.2) return 1;
    const double phi = (1 + imperfection * (slenderness - 0.2) + slenderness * slenderness) / 2;
    return std::min(1 / (phi + std::sqrt(phi * phi - slenderness * slenderness)), 1.0);
}

// A rectangle with half of its steel near each of the two edges that bending presses and pulls
struct Rectangle_s {
    // `height` is measured across the bending axis, so the same part has its sides swapped for the
    // other axis.
    double height, width, edge;
    const ConcretePart_s& part;

    // What it can bend under a pressure (a pull is negative); less than 0 where that alone is too much
    double Moment(double pressure, double steel) const {
        constexpr double modulus = 200e9;
        const double fck = part.fck / 1e6, beyond = std::max(fck - 50, 0.0);  // high strengths are brittle
        const double most = fck <= 50 ? 0.0035 : 0.0026 + 0.035 * std::pow((90 - fck) / 100, 4), evenly = 0.00175 + 0.00055 * beyond / 40;
        const double depth = 0.8 - beyond / 400, strength = part.fcd * (1 - beyond / 200);
        // Once the whole section is pressed, the strain at this depth stays at `evenly`. Up to fck
        // 50 that is half the height.
        const double pivot = (1 - evenly / most) * height;
        const auto stress = [&](double neutral, double at) {
            // Both formulas agree where `neutral` equals `height`, so the forces don't jump there
            // and the search below can cross it.
            const double strain = neutral <= height ? most * (neutral - at) / neutral : evenly * (neutral - at) / (neutral - pivot);
            return std::clamp(modulus * strain, -part.fyd, part.fyd);
        };
        struct Forces_s {
            double concrete, middle, near, far;
        };
        const auto forces = [&](double neutral) {
            const double pressed = std::min(depth * neutral, height);
            return Forces_s{strength * width * pressed, (height - pressed) / 2, steel / 2 * stress(neutral, edge),
                            steel / 2 * stress(neutral, height - edge)};
        };
        // The force carried grows with the depth of the neutral axis, so halving finds the depth
        // that balances the pressure. The range spans nine powers of ten; hence the geometric
        // mean, which starts at about 0.03 of the height.
        double low = 1e-6 * height, high = 1e3 * height;
        const auto carried = [&](double neutral) {
            const Forces_s f = forces(neutral);
            return f.concrete + f.near + f.far;
        };
        // At the lowest depth the concrete still carries a little, up to 0.8e-6 of its full force.
        // The allowance keeps a part without steel or pressure from being refused for that.
        if (pressure < carried(low) - 1e-6 * part.fcd * height * width || pressure > carried(high)) return -1;
        for (int i = 0; i < 60; ++i) {
            const double middle = std::sqrt(low * high);
            (carried(middle) < pressure ? low : high) = middle;
        }
        const Forces_s f = forces(high);
        // Moments are taken about the middle of the height. Steel pulled at the far edge has a
        // negative force, so subtracting it adds to the resistance.
        return f.concrete * f.middle + (f.near - f.far) * (height / 2 - edge);
    }

    // Beyond the deformation that the first order knows: half the curvature at which the steel yields, and what creep adds
    double SecondOrder(double pressure, double length) const {
        const double slenderness = length / (height / std::sqrt(12.0)), relative = pressure / (height * width * part.fcd);
        // Stocky parts get nothing extra. At a quarter of the concrete's strength the limit is
        // 10.78 / 0.5 = 21.6; a height of 0.3 and a length of 3 give 34.6, so the part counts as
        // slender. Testing the pressure first keeps the root from zero and negative values.
        if (pressure <= 0 || slenderness <= 20 * 0.7 * 1.1 * 0.7 / std::sqrt(relative)) return 0;
        constexpr double creep = 2;
        const double creeping = std::max(1 + (0.35 + part.fck / 200e6 - slenderness / 150) * creep, 1.0);
        return creeping * part.fyd / 200e9 / (0.45 * (height - edge)) * length * length / 10;
    }
};

bool carries(const ConcretePart_s& part, const Six_t& forces, double steel) {
    // Forces are positive in tension, so the sign turns here. A pull still counts in Moment but
    // adds no eccentricity.
    const double pressure = -forces[0], pressed = std::max(pressure, 0.0);
    const Rectangle_s sides[] = {{part.height, part.width, part.edge[0], part}, {part.width, part.height, part.edge[1], part}};
    Pair_t resistance, bending, crooked, least;  // crooked: as the part may have been built
    for (size_t i = 0; i < 2; ++i) {
        resistance[i] = sides[i].Moment(pressure, steel);
        if (resistance[i] < 0) return false;
        const double later = pressed * sides[i].SecondOrder(pressure, part.length[i]);
        bending[i] = std::abs(forces[4 + i]) + later;
        // The crookedness is applied about one axis at a time, which is why `bending` is kept
        // without it.
        crooked[i] = bending[i] + pressed * part.length[i] / 400;
        // An eccentricity of a thirtieth of the height, but at least 20 mm: 0.3 gives 20 mm, 0.9
        // gives 30 mm.
        least[i] = pressed * std::max(sides[i].height / 30, 0.02) + later;
    }
    const auto isEnough = [&](double aboutY, double aboutZ) {  // the true limit bulges beyond this straight one
        // Half the resistance about one axis and 0.6 about the other make 1.1, too much. A moment
        // of zero is left out, as the resistance may be zero too and 0 / 0 would fail the test.
        return (aboutY > 0 ? aboutY / resistance[0] : 0) + (aboutZ > 0 ? aboutZ / resistance[1] : 0) <= 1;
    };
    return isEnough(crooked[0], bending[1]) && isEnough(bending[0], crooked[1]) && isEnough(least[0], 0) && isEnough(0, least[1]);
}

}  // namespace

// Needs at least one member, and all of them must run from the span's start to its end, as the
// places are added up in that order.
double Deflection(const Span_s& span, const Model_s& model, const Result_s& result) {
    const auto lengthOf = [&model](int member) {
        const Member_s& m = model.members[static_cast<size_t>(member)];
        return static_cast<double>(
            (model.nodes[static_cast<size_t>(m.node[1])].at - model.nodes[static_cast<size_t>(m.node[0])].at).norm());
    };
    double whole = 0;
    for (const int member : span.members) whole += lengthOf(member);
    const Three_t& start = result.moved[static_cast<size_t>(span.members.front())].front();
    const Three_t& end = result.moved[static_cast<size_t>(span.members.back())][places - 1];
    // With only one end held, both become that end, and the movement is measured against it alone.
    // With both held, ends that moved 2 and 4 mm expect 3 in the middle; 8 there counts as 5.
    const Three_t &from = span.isHeld[0] ? start : end, &to = span.isHeld[1] ? end : start;
    double farthest = 0, before = 0;
    for (const int member : span.members) {
        const std::vector<Three_t>& moved = result.moved[static_cast<size_t>(member)];
        const double length = lengthOf(member);
        for (size_t i = 0; i < moved.size(); ++i) {
            const double place = (before + result.at[static_cast<size_t>(member)][i] * length) / whole;
            double square = 0;
            for (size_t axis = 0; axis < 3; ++axis) square += std::pow(moved[i][axis] - std::lerp(from[axis], to[axis], place), 2);
            farthest = std::max(farthest, std::sqrt(square));
        }
        before += length;
    }
    return farthest / span.most;
}

Buckling_s BucklingUtility(const Model_s& model, const Strut_s& strut, std::span<const Forces_t> forces,
                           std::span<const std::vector<double>> at) {
    // The smallest area, the greatest pressure and the greatest bending are combined even if they
    // occur at different places, which can only raise the utility.
    double pressure = 0, area = 1e300;
    Pair_t bending{};  // as stress; the members of a tapered part have sections of their own
    for (const int index : strut.members) {
        const Member_s& member = model.members[index];
        Section_s section = SectionAt(model, member, 0);
        for (size_t place = 0; place < forces[index].size(); ++place) {
            const Six_t& f = forces[index][place];
            // Only a tapered member needs a section for each place; otherwise the one taken at 0
            // serves throughout.
            if (member.ends[0] >= 0) section = SectionAt(model, member, at[index][place]);
            area = std::min(area, section.area);
            pressure = std::max(pressure, -f[0]);
            const Pair_t stresses = BendingStresses(section, f[4], f[5]);
            for (size_t i = 0; i < 2; ++i) bending[i] = std::max(bending[i], stresses[i]);
        }
    }
    const Material_s& material = model.materials[model.members[strut.members.front()].material];
    // A pull or a trace of pressure gives utility 0. Written as a negation, it also returns when
    // the comparison meets a NaN.
    if (!(pressure > 1e-6 * area * strut.yield)) return {};
    double most = 0, sum = 0;
    size_t axis = 0;
    for (size_t i = 0; i < 2; ++i) {
        // The force at which an ideal strut would buckle. For e = 210e9, inertia 1e-5 and length 5
        // it is 829 kN; an area of 0.005 with yield 235e6 then has slenderness 1.19.
        const double critical = pi * pi * material.e * strut.inertia[i] / (strut.length[i] * strut.length[i]);
        const double slenderness = std::sqrt(area * strut.yield / critical);
        const double share = pressure / (reductionOf(slenderness, strut.imperfection[i]) * area * material.strength);
        if (share > most) axis = i;
        most = std::max(most, share);
        // Pressure enlarges bending: a share of 0.5 makes it count 1.3 times. Bending about both
        // axes adds up, while only the greater share of the pressure is added to it.
        sum += (1 + 0.6 * share) * bending[i] / material.strength;
    }
    return {most + sum, axis};
}

double LeastReinforcement(const ConcretePart_s& part) {
    if (part.isColumn) return 0.002 * part.height * part.width;
    const double fck = part.fck / 1e6, tension = fck <= 50 ? 0.3 * std::pow(fck, 2.0 / 3) : 2.12 * std::log(1 + (fck + 8) / 10);
    // Doubled because the result covers both faces. With fck 30e6, fyk 500e6, width 0.3, height
    // 0.5 and edge 0.05 it is 2 * 0.0015 * 0.3 * 0.45, about 407 mm².
    return 2 * std::max(0.26 * tension * 1e6 / part.fyk, 0.0013) * part.width * (part.height - part.edge[0]);  // either face may be pulled
}

// `area` only grows from one force to the next, so each search starts from what the earlier ones
// needed.
double Reinforcement(const ConcretePart_s& part, std::span<const Forces_t> forces, double area) {
    const double whole = part.height * part.width;
    for (const int member : part.members)
        for (const Six_t& f : forces[member]) {
            // In a column the bars take at least a tenth of the pressure: 1 MN with fyd 435e6 asks
            // for 230 mm².
            if (part.isColumn) area = std::max(area, std::min(0.1 * -f[0] / part.fyd, whole));
            if (area >= whole || carries(part, f, area)) continue;
            double low = area, high = whole;  // which is more than anyone can place
            while (high - low > 1e-7) {       // 0.1 mm²
                const double middle = (low + high) / 2;
                (carries(part, f, middle) ? high : low) = middle;
            }
            // The upper bound is the one that was found to carry. If no area does, it is still the
            // whole section, and that is returned.
            area = high;
        }
    return area;
}

}  // namespace frame
