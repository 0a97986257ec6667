/*
 * Learns what a group of like forms has in common and tells whether further forms belong to it.
 * The first Take stores the spots of one form, sorted; later ones go through Match, which moves
 * the spots by a place and pairs them with the known ones, and then widen the reach of the paired
 * points. Holds asks the same question without learning.
 */
#include "corpa/model/forms.h"

#include <algorithm>
#include <ranges>
#include <tuple>

#include "geometry/vector_math.h"

namespace model {

namespace {

bool isTiny(const Spot_s& spot) {  // what a cut leaves of an edge
    // A single point is never tiny; only spots of two or more points can be remains of an edge.
    return spot.points.size() > 1 &&
           std::ranges::all_of(spot.points, [&](const Vector_c& p) { return geometry::Distance(p, spot.points.front()) < spot.tolerance; });
}

bool isWithin(double value, double least, double most, double tolerance) {
    const double room = tolerance * 0.999;  // what differs by the tolerance itself is another one
    // The whole spread, with the new value, must stay below the tolerance, so a likeness cannot
    // drift. For a reach of 10 to 10.4 and tolerance 1, values between 9.401 and 10.999 fit.
    return value > most - room && value < least + room;
}
bool isWithin(const Vector_c& p, const geometry::Extrema_c& reach, double tolerance) {
    return isWithin(p.x, reach.min.x, reach.max.x, tolerance) && isWithin(p.y, reach.min.y, reach.max.y, tolerance) &&
           isWithin(p.z, reach.min.z, reach.max.z, tolerance);
}

}  // namespace

std::optional<Likeness_c::Matches_t> Likeness_c::Match(const Form_s& form, const geoMatrix4x3_t& place) const {
    Matches_t matches;
    std::vector<bool> isMet(known.size());
    const auto order = [](const Known_s& one) { return std::tuple(one.what, one.at); };
    for (const Spot_s& spot : form.spots) {
        std::vector<Vector_c> points;
        for (const Vector_c& p : spot.points) points.push_back(geometry::TransformPoint(place, p));
        std::optional<Match_s> nearest;
        double distance = 0;
        // An edge may run the other way in another form, so it is read in both directions.
        for (int reading = 0; reading < (points.size() > 1 ? 2 : 1); ++reading) {
            if (reading) std::ranges::reverse(points);
            const double x = points.front().x;
            // The sort key keeps the first x even after the reach has grown. It still lies inside
            // the reach, so a fitting value is at most one tolerance away from it.
            auto one = std::ranges::lower_bound(known, std::tuple(spot.what, x - spot.tolerance), {}, order);
            for (; one != known.end() && one->what == spot.what && one->at <= x + spot.tolerance; ++one) {
                const auto isNear = [&](size_t i) { return isWithin(points[i], one->reach[i], spot.tolerance); };
                // The sizes are compared first, as isNear indexes the reach by the spot's points.
                if (one->reach.size() != points.size() || !std::ranges::all_of(std::views::iota(size_t{0}, points.size()), isNear))
                    continue;
                const auto at = static_cast<size_t>(one - known.begin());
                // Every known spot that fits counts as met, though only the nearest is later
                // widened.
                isMet[at] = true;
                double far = 0;
                for (size_t i = 0; i < points.size(); ++i) far += geometry::Distance(points[i], one->reach[i].min);
                if (!nearest || far < distance) {
                    // The points are kept in the direction that fitted, so Take adds each to its
                    // own reach.
                    nearest = Match_s{at, points};
                    distance = far;
                }
            }
        }
        if (nearest)
            matches.push_back(std::move(*nearest));
        else if (!isTiny(spot))
            return std::nullopt;
    }
    // The other direction: a known spot that the form lacks also rules it out, unless it is tiny.
    for (size_t i = 0; i < known.size(); ++i)
        if (!isMet[i] && !known[i].isTiny) return std::nullopt;
    return matches;
}

std::optional<Likeness_c::Matches_t> Likeness_c::Match(const std::vector<Form_s>& forms) const {
    for (const Form_s& form : forms) {
        if (form.what != what) continue;
        for (const geoMatrix4x3_t& place : form.places)
            if (std::optional<Matches_t> matches = Match(form, place)) return matches;
    }
    return std::nullopt;
}

bool Likeness_c::Holds(const std::vector<Form_s>& forms) const { return Match(forms).has_value(); }

bool Likeness_c::Take(const std::vector<Form_s>& forms) {
    if (forms.empty() || forms.front().places.empty()) return false;
    if (isEmpty) {
        // The first place of the first form fixes the coordinates in which everything later is
        // compared.
        const Form_s& first = forms.front();
        what = first.what;
        for (const Spot_s& spot : first.spots) {
            Known_s one{spot.what, 0, {}, spot.tolerance, isTiny(spot)};
            for (const Vector_c& p : spot.points) one.reach.emplace_back().Add(geometry::TransformPoint(first.places.front(), p));
            one.at = one.reach.front().min.x;
            known.push_back(std::move(one));
        }
        // lower_bound in Match depends on this order.
        std::ranges::sort(known, {}, [](const Known_s& one) { return std::tuple(one.what, one.at); });
        isEmpty = false;
        return true;
    }
    // Nothing is widened before a complete match is found, so a refused form leaves the likeness
    // unchanged.
    const std::optional<Matches_t> matches = Match(forms);
    if (!matches) return false;
    for (const Match_s& match : *matches)
        for (size_t i = 0; i < match.points.size(); ++i) known[match.known].reach[i].Add(match.points[i]);
    return true;
}

}  // namespace model
