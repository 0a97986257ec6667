/*
 * Compares parts as they stood with how they stand now, and names those that have left a place on
 * a straight member where they met another. Both states are paired by id, and a box index finds
 * what stood near a member. The places where neighbours touched it are noted as marks, before and
 * after; marks that lay together and no longer do become distances between two ids. Once the
 * members are gone through, these pairs are thinned out to a short list. Bodies and marks point
 * into the caller's two vectors, which must stay unchanged meanwhile.
 */
#include "corpa/objects/meeting_places.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <unordered_map>
#include <utility>

#include "corpa/objects/contacts.h"
#include "corpa/objects/straight_member.h"
#include "geometry/geo_box_index.h"
#include "geometry/vector_math.h"
#include "voluma/measured_pairs.h"

using geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

// Between the two lies a margin: a pair 0.4 apart before has met, and at 15 apart now it is not
// yet reported.
constexpr double together = 1, parted = 20;  // along a member. What gets steeper shifts by less, as its ends lie beside the axis

struct Line_s {
    explicit Line_s(const std::vector<Vector_c>& ends) : at(ends[0]), x(Normalised(ends[1] - ends[0])) {
        constexpr double steep = 0.7;
        // On a rafter at 30 degrees, what lies 200 square above a place is 0 from it along x but
        // 100 along level; what lies 200 plumb below it is 100 along x but 0 along level. Between
        // takes the lesser. For steep members the vertical stands in, as little of x is left in
        // plan.
        level = std::abs(x.z) > steep ? Vector_c{0, 0, 1} : Normalised({x.x, x.y, 0});
    }
    Vector_c Off(const Vector_c& p) const { return p - at - x * Dot(p - at, x); }
    // A purlin lies square above its place on a rafter, a post plumb below it.
    double Between(const Vector_c& p, const Vector_c& q) const { return std::min(std::abs(Dot(p - q, x)), std::abs(Dot(p - q, level))); }

    Vector_c at, x, level;
};

struct Body_s {  // of a part before and after
    const StandingPart_s *then = nullptr, *now = nullptr;
    double reach = 0;             // from its axis, or the plane of its corners
    std::optional<Vector_c> way;  // that it has gone whole
    geometry::Extrema_c box;

    bool IsStraight() const { return then->points.size() == 2 && then->radius == 0; }
    // More than two points are the corners of a closed outline, so the last side leads back to the
    // first corner.
    size_t Sides() const { return then->points.size() == 2 ? 1 : then->points.size(); }
};

// Reads two points unasked: bodiesOf must have checked their number before.
double reachOf(const StandingPart_s& part) {
    const std::vector<Vector_c>& p = part.points;
    const Vector_c x = Normalised(p[1] - p[0]), normal = p.size() > 2 ? Normalised(geometry::Cross(p[1] - p[0], p[2] - p[0])) : Vector_c();
    double reach = 0;
    for (const Vector_c& vertex : part.solid.solid->vertices) {
        const Vector_c out = vertex + part.solid.by - p[0];
        reach = std::max(reach, p.size() > 2 ? std::abs(Dot(out, normal)) : geometry::Length(out - x * Dot(out, x)));
    }
    return reach;
}

std::vector<Body_s> bodiesOf(const std::vector<StandingPart_s>& then, const std::vector<StandingPart_s>& now) {
    std::unordered_map<int, const StandingPart_s*> byId;
    for (const StandingPart_s& part : now) byId.emplace(part.id, &part);
    std::vector<Body_s> bodies;
    for (const StandingPart_s& part : then) {
        const auto same = byId.find(part.id);
        // Points are compared one by one below, so both states need the same number of them.
        if (part.component || part.points.size() < 2 || same == byId.end() || same->second->points.size() != part.points.size()) continue;
        Body_s& body = bodies.emplace_back(&part, same->second, reachOf(part));
        const std::vector<Vector_c>&from = part.points, &to = same->second->points;
        const Vector_c way = to[0] - from[0];
        const auto goesSo = [&](size_t i) { return geometry::Distance(to[i] - from[i], way) < together; };
        // A part that was turned or stretched gets no way, as its points went differently.
        if (std::ranges::all_of(std::views::iota(size_t(0), from.size()), goesSo)) body.way = way;
        // The box is that of the old place, since meeting places are looked for where things stood
        // before.
        for (const Vector_c& p : from) body.box.Add(p);
        body.box.Grow(body.reach);
    }
    return bodies;
}

struct Mark_s {  // where one touches a member
    const StandingPart_s* of;
    Vector_c then, now;
};

// A brace is drawn to the axis, though its body ends at a gusset before that.
bool meets(const Mark_s& mark, const StandingPart_s& member) {
    return geometry::Length(Line_s(member.points).Off(mark.then)) < together ||
           solids::GapBetween({mark.of->solid, mark.of->form}, {member.solid, member.form}) < Joint;
}

// Where a side of a part comes nearest to a line, as a share of it. None: it runs along it.
std::optional<double> nearestTo(const Line_s& line, const Vector_c& a, const Vector_c& b) {
    constexpr double flattest = 0.15;  // sine
    const Vector_c off = line.Off(a), across = line.Off(b) - off;
    const double square = Dot(across, across);
    // The test for 0 catches a side whose ends coincide: there both sides of the comparison are 0,
    // and the division below would fail.
    if (square < flattest * flattest * Dot(b - a, b - a) || square == 0) return std::nullopt;
    // With a 300 off the line on one side and b 100 off on the other, the share is 300 / 400 =
    // 0.75. It is not clamped: below 0 or above 1 the place lies beyond an end.
    return -Dot(off, across) / square;
}

void addMarks(const Body_s& member, const Body_s& other, std::vector<Mark_s>& marks) {
    const Line_s then(member.then->points), now(member.now->points);
    const double length = geometry::Distance(member.then->points[0], member.then->points[1]), reach = member.reach + other.reach + together;
    const auto touches = [&](const Vector_c& p) {
        const double along = Dot(p - then.at, then.x);
        return along > -reach && along < length + reach && geometry::Length(then.Off(p)) < reach;
    };
    const std::vector<Vector_c>&from = other.then->points, &to = other.now->points;
    const auto add = [&](const Vector_c& was, const Vector_c& is) {
        if (touches(was)) marks.push_back({other.then, was, is});
    };
    for (size_t i = 0; i < other.Sides(); ++i) {
        const size_t next = (i + 1) % from.size();
        const std::optional<double> share = nearestTo(then, from[i], from[next]), is = nearestTo(now, to[i], to[next]);
        // Along the member there is no single crossing, so the ends of the side serve as marks.
        // One state is enough for that, as a mark needs both places found in the same manner.
        if (!share || !is) {
            add(from[i], to[i]);
            add(from[next], to[next]);
            continue;
        }
        // Negative within the side. A share of 1.1 on a side of 1000 gives 100: it stops that far
        // short of its nearest place, which still counts if the member reaches farther. The place
        // now comes from its own share, as the crossing may have wandered along the side.
        const double beyond = std::max(-*share, *share - 1) * geometry::Distance(from[i], from[next]);
        if (beyond < member.reach) add(from[i] + (from[next] - from[i]) * *share, to[i] + (to[next] - to[i]) * *is);
    }
}

using Partings_t = std::map<int, std::map<int, double>>;  // how far one is from another that it has met

void addPartings(const Body_s& member, std::vector<Mark_s> marks, Partings_t& partings) {
    const Line_s then(member.then->points), now(member.now->points);
    // With its ends as marks of its own, the member itself can be what another part has left.
    for (size_t end = 0; end < 2; ++end) marks.push_back({member.then, member.then->points[end], member.now->points[end]});
    for (size_t i = 0; i < marks.size(); ++i)
        for (size_t k = 0; k < i; ++k) {
            const Mark_s &a = marks[i], &b = marks[k];
            if (a.of == b.of || then.Between(a.then, b.then) >= together) continue;
            const double by = now.Between(a.now, b.now);
            if (by < parted || !meets(a, *member.then) || !meets(b, *member.then)) continue;
            // Entered both ways, so that fewestOf can count the partners of either.
            partings[a.of->id][b.of->id] = partings[b.of->id][a.of->id] = by;
        }
}

std::vector<Strayed_s> fewestOf(const Partings_t& partings, const std::set<int>& told) {
    std::vector<int> order;
    for (const int id : partings | std::views::keys) order.push_back(id);
    // Who has left the most others comes first; equals keep the ascending order of their ids.
    std::ranges::stable_sort(order, std::greater(), [&](int id) { return partings.at(id).size(); });
    std::vector<Strayed_s> strayed;
    std::set<int> known;
    for (const int id : order) {
        Strayed_s farthest{id, 0, 0};
        // If 5 has parted from 1, 2 and 3, it comes first and is reported with the farthest. The
        // others then find only 5, which is known, and are not reported.
        for (const auto& [other, by] : partings.at(id))
            if (!known.contains(other) && by > farthest.by) farthest = {id, other, by};
        // An id of 0 in `from` means that no partner was left to name.
        if (farthest.from && !(told.contains(id) && told.contains(farthest.from))) strayed.push_back(farthest);
        known.insert(id);
    }
    return strayed;
}

}  // namespace

std::vector<Strayed_s> StrayedFromMeetingPlaces(const std::vector<StandingPart_s>& then, const std::vector<StandingPart_s>& now,
                                                const std::set<int>& told) {
    const std::vector<Body_s> bodies = bodiesOf(then, now);
    std::vector<geometry::Extrema_c> boxes;
    // In the order of the bodies, as what the index finds is used to number them.
    for (const Body_s& body : bodies) boxes.push_back(body.box);
    const geoBoxIndex_c index(std::move(boxes));
    Partings_t partings;
    for (const Body_s& member : bodies) {
        if (!member.IsStraight()) continue;
        const std::vector<uint32_t> near = index.Find(member.box);
        const auto goesAlong = [&](uint32_t i) {
            return member.way && bodies[i].way && geometry::Distance(*member.way, *bodies[i].way) < together;
        };
        // Where all went the same way, nothing has shifted between them.
        if (std::ranges::all_of(near, goesAlong)) continue;
        std::vector<Mark_s> marks;
        for (const uint32_t i : near)
            if (&bodies[i] != &member) addMarks(member, bodies[i], marks);
        addPartings(member, std::move(marks), partings);
    }
    return fewestOf(partings, told);
}

}  // namespace model::objects
