/*
 * Turns the straight edges that a solid has along its curved faces back into circles and arcs in
 * one view. The constructor gathers the circles of the part and the edges that lie on them, Take
 * marks an edge that it is asked for, and Draw groups the marked ones by circle and draws each
 * unbroken stretch, or the plain chords where a circle meets a gap of the view. The edges are kept
 * flat, in the coordinates of the view, and sorted by x, which Take relies on. Draw clears the
 * marks, so that Take and Draw can follow each other repeatedly.
 */
#include "plana/trees/round_lines.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/arcs.h"
#include "plana/making/plan_detail.h"

namespace drawings {

namespace {

constexpr double same = 0.01;  // millimetres of the model

// Positive within the circle, zero on it, negative outside; z plays no part.
double below(const Round_s& round, const Vector_c& p) { return round.radius - std::hypot(p.x - round.centre.x, p.y - round.centre.y); }

bool isOn(const Round_s& round, const Vector_c& p) { return std::abs(below(round, p)) < same + 1e-4 * round.radius; }

// Where another face cuts off a chord, its corner lies inside of the circle.
bool isOnChord(const Round_s& round, const Vector_c& p) {
    // Up to a radius of 1100 this allows 1.1, beyond that a thousandth of the radius. Points
    // outside of the circle get only the narrow tolerance of isOn.
    const double ofFacets = std::max(1.1, 1e-3 * round.radius);
    return isOn(round, p) || (below(round, p) > 0 && below(round, p) < ofFacets);
}

bool isSame(const Vector_c& a, const Vector_c& b) { return std::abs(a.x - b.x) < same && std::abs(a.y - b.y) < same; }

// One direction is enough: a centre at 100 with radius 20 spans 80 to 120, which meets a gap from
// 110 to 300.
bool isInGap(const Round_s& round, const drView_s& view) {
    const auto meets = [&round](const std::vector<drGap_s>& gaps, double centre) {
        return std::ranges::any_of(gaps,
                                   [&](const drGap_s& gap) { return centre + round.radius > gap.from && centre - round.radius < gap.to; });
    };
    return meets(view.cuts_x, round.centre.x) || meets(view.cuts_y, round.centre.y);
}

}  // namespace

RoundLines_c::RoundLines_c(int part, const drView_s& view, const solids::Like_s& like) {
    const solids::Solid_c& solid = *like.solid;
    const geoTransformation_t system = geometry::Current();
    const Vector_c sight = geometry::TransformDirection(system.toGlobal, {0, 0, 1});
    const auto isEdgeOn = [&](const solids::Face_s& face) { return face.surface && std::abs(geometry::Dot(face.normal, sight)) < 1e-3; };
    // After an early return rounds and chords stay empty, so Take answers false to everything and
    // Draw puts out nothing.
    if (view.view_type == GR_V_3D || std::ranges::none_of(solid.faces, isEdgeOn)) return;
    rounds = roundsOf(part, view.system, solids::ModeUsual & solidModeIn(view));
    if (rounds.empty()) return;
    for (const solids::Edge_s& edge : solid.edges) {
        const int left = solid.faces[size_t(edge.left)].surface, right = solid.faces[size_t(edge.right)].surface;
        // Edges between facets of one surface are skipped, and so are those between two faces that
        // both have no surface number.
        if (left == right) continue;
        Vector_c a = geometry::TransformPoint(system.toLocal, solid.vertices[size_t(edge.a)] + like.by),
                 b = geometry::TransformPoint(system.toLocal, solid.vertices[size_t(edge.b)] + like.by);
        // Without their depth, edges at the front and back of a hole fall on one another, and an
        // edge along the line of sight shrinks to a point, which isSame drops below.
        a.z = b.z = 0;
        // The narrow test goes first: with radii 50 and 51 about one centre, a chord of the
        // smaller circle would also pass isOnChord for the larger one.
        auto round = std::ranges::find_if(rounds, [&](const Round_s& one) { return isOn(one, a) && isOn(one, b); });
        if (round == rounds.end())
            round = std::ranges::find_if(rounds, [&](const Round_s& one) { return isOnChord(one, a) && isOnChord(one, b); });
        if (round != rounds.end() && !isSame(a, b)) chords.push_back({a, b, (a + b) / 2, size_t(round - rounds.begin())});
    }
    std::ranges::sort(chords, {}, [](const Chord_s& chord) { return chord.middle.x; });
}

bool RoundLines_c::Take(const Vector_c& a, const Vector_c& b) {
    const double middle = (a.x + b.x) / 2;
    const auto xOf = [](const Chord_s& chord) { return chord.middle.x; };
    // The search starts just below the middle and ends just above it, so it needs the order by x.
    // An edge matches in either direction, and asking for it twice does no more than asking once.
    for (auto chord = std::ranges::lower_bound(chords, middle - same, {}, xOf); chord != chords.end() && xOf(*chord) < middle + same;
         ++chord)
        if ((isSame(chord->a, a) && isSame(chord->b, b)) || (isSame(chord->a, b) && isSame(chord->b, a))) {
            chord->isTaken = true;
            return true;
        }
    return false;
}

void RoundLines_c::Draw(Tree_c& tree, const drView_s& view) {
    std::vector<std::vector<const Chord_s*>> taken(rounds.size());
    for (const Chord_s& chord : chords)
        if (chord.isTaken) taken[chord.round].push_back(&chord);
    // A circle without taken chords draws nothing in either branch.
    for (size_t i = 0; i < rounds.size(); ++i)
        if (!isInGap(rounds[i], view))
            DrawRound(tree, rounds[i], taken[i]);
        else
            for (const Chord_s* chord : taken[i]) drawOutsideGaps(tree, view, chord->a, chord->b);
    for (Chord_s& chord : chords) chord.isTaken = false;
}

void RoundLines_c::DrawRound(Tree_c& tree, const Round_s& round, std::vector<const Chord_s*> taken) const {
    constexpr double whole = 2 * std::numbers::pi, gap = 1e-3;
    struct Stretch_s {
        double from, to;  // counter-clockwise
        Vector_c first, last;
    };
    std::vector<Stretch_s> stretches;
    for (const Chord_s* chord : taken) {
        const auto angleOf = [&round](const Vector_c& p) { return std::atan2(p.y - round.centre.y, p.x - round.centre.x); };
        Vector_c first = chord->a, last = chord->b;
        // The remainder lies within half a turn, so each chord runs the short way,
        // counter-clockwise: from 170 to -170 degrees it keeps its order and becomes 170 to 190.
        if (std::remainder(angleOf(last) - angleOf(first), whole) < 0) std::swap(first, last);
        const double from = angleOf(first), to = angleOf(last);
        stretches.push_back({from, to < from ? to + whole : to, first, last});
    }
    std::ranges::sort(stretches, {}, &Stretch_s::from);
    std::vector<Stretch_s> joined;
    // Sorted by their beginnings, the stretches join in one pass; one that lies within the stretch
    // before it adds nothing.
    for (const Stretch_s& next : stretches)
        if (joined.empty() || next.from > joined.back().to + gap)
            joined.push_back(next);
        else if (next.to > joined.back().to) {
            joined.back().to = next.to;
            joined.back().last = next.last;
        }
    // Stretches from -170 to -90 and from 100 to 190 degrees touch, as 190 is -170 again; they
    // become one from -260 to -90.
    if (joined.size() > 1 && joined.back().to - whole > joined.front().from - gap) {  // over the seam
        joined.front().from = joined.back().from - whole;
        joined.front().first = joined.back().first;
        joined.pop_back();
    }
    const auto out = [](double angle) { return Vector_c{std::cos(angle), std::sin(angle), 0}; };
    const auto at = [&](double angle) { return round.centre + out(angle) * round.radius; };
    for (const auto& [from, to, first, last] : joined) {
        const Vector_c centre = tree.map.ToPaper(round.centre);
        if (to - from > whole - gap) return tree.Circle(centre, geometry::Distance(centre, tree.map.ToPaper(at(0))));
        // Half a turn gives one piece, as the small deduction absorbs rounding; 270 degrees give
        // two of 135.
        const int pieces = int(std::ceil((to - from) / std::numbers::pi - gap));  // none over more than half a turn
        for (int i = 0; i < pieces; ++i) {
            const double start = from + (to - from) * i / pieces, end = from + (to - from) * (i + 1) / pieces;
            // It begins and ends where the lines beside it do, so that the outline is closed, and has its radius between them.
            const Vector_c a = i == 0 && !isOn(round, first) ? first : at(start),
                           b = i + 1 == pieces && !isOn(round, last) ? last : at(end);
            // The height of the arc over its chord: radius 50 and half a chord of 30 give 50 - 40
            // = 10. The 0.0 keeps the root from a negative number when rounding makes the chord
            // longer than the diameter.
            const double half = geometry::Distance(a, b) / 2,
                         height = round.radius - std::sqrt(std::max(round.radius * round.radius - half * half, 0.0));
            const Vector_c middle = (a + b) / 2 + out((start + end) / 2) * height;
            // The bulge is worked out from the three points on paper, so it fits whatever the map
            // does to them.
            tree.Arc(tree.map.ToPaper(a), tree.map.ToPaper(b), BulgeOf(tree.map.ToPaper(a), tree.map.ToPaper(middle), tree.map.ToPaper(b)));
        }
    }
}

}  // namespace drawings
