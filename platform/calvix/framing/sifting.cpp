/*
 * Decides which contacts between bars count as joints. A first test sets apart those that neither
 * touch nor have an end that still needs a hold; two passes then take out contacts that other ones
 * make superfluous, and these are erased at the end. The passes read the isApart flags that were
 * set before them, so their order matters. Throughout, a contact names two bars by index, and the
 * list of contacts by bar leads from one contact to its neighbours.
 */
#include "calvix/framing/builder.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>
#include <set>
#include <utility>
#include <vector>

#include "calvix/connectivity.h"
#include "geometry/vector_math.h"

// Of the places where two bars touch those at which they are joined.

namespace analysis::framing {

void Builder_c::Sift(std::vector<Contact_s>& contacts) const {
    std::vector<std::vector<size_t>> of(frame.bars.size());  // by bar
    // These lists hold positions in contacts, so nothing may be erased before the very end.
    for (size_t i = 0; i < contacts.size(); ++i)
        for (const size_t bar : contacts[i].bar) of[bar].push_back(i);
    const auto hasArrived = [&](const Contact_s& contact, size_t k) {  // its end touches one that may hold it
        const Bar_s& bar = frame.bars[contact.bar[k]];
        return std::ranges::any_of(of[contact.bar[k]], [&](size_t i) {
            const Contact_s& other = contacts[i];
            // n is the side on which our bar stands in the other contact, and 1 - n that of its
            // partner. The same pattern returns in the functions below.
            const size_t n = other.bar[1] == contact.bar[k];
            const Bar_s& holder = frame.bars[other.bar[1 - n]];
            return other.touches && holder.part != bar.part && EndOf(other, n) == EndOf(contact, k) &&
                   (holder.reach >= bar.reach || staysFor(bar, holder));
        });
    };
    // Bars that don't touch stay joined if one of them points at the other with an end that has no
    // hold elsewhere. The test reads touches and not isApart, so the order of the contacts doesn't
    // matter here.
    for (Contact_s& contact : contacts)
        contact.isApart =
            !contact.touches && !(contact.points[0] && !hasArrived(contact, 0)) && !(contact.points[1] && !hasArrived(contact, 1));
    // Nearer means by more than merged. Without that margin three bars that meet in one place
    // could each lose their contact because of the other two.
    const auto meetsNearer = [&](const Contact_s& contact, size_t k, size_t third) {  // its end the third one
        return std::ranges::any_of(of[contact.bar[k]], [&](size_t i) {
            const Contact_s& other = contacts[i];
            const size_t n = other.bar[1] == contact.bar[k];
            return !other.isApart && other.bar[1 - n] == third && EndOf(other, n) == EndOf(contact, k) &&
                   other.distance + merged < contact.distance;
        });
    };
    const auto isJoinedByAnother = [&](const Contact_s& contact) {  // as a girder and a brace by the column at which both end
        return EndOf(contact, 0) >= 0 && EndOf(contact, 1) >= 0 && !isAskedFor(contact.join) &&
               std::ranges::any_of(of[contact.bar[0]], [&](size_t i) {
                   // The partner of our bar: index 1 if ours is the first of the contact, else 0.
                   const size_t third = contacts[i].bar[contacts[i].bar[0] == contact.bar[0]];
                   return third != contact.bar[1] && meetsNearer(contact, 0, third) && meetsNearer(contact, 1, third);
               });
    };
    // A brace that begins in the axis of a beam, at their column, only leaves the beam's top beside that.
    const auto leavesNode = [&](const Contact_s& contact) {
        const Bar_s &s = frame.bars[contact.bar[0]], &t = frame.bars[contact.bar[1]];
        constexpr double level = 0.2, least = 0.34;
        const auto [flat, steep] = std::minmax({steepnessOf(s), steepnessOf(t)});
        if (flat > level || steep < least || isUpright(s) || isUpright(t) || isAskedFor(contact.join) || areTied(s.part, t.part))
            return false;
        // Two bars that cross at a slant overlap along their axes for longer than they are wide.
        // With reaches of 150 and 100 and a sine of 0.5 the contact may lie up to 500 from the
        // end.
        const double sine = geometry::Length(geometry::Cross(geometry::Normalised(s.b - s.a), geometry::Normalised(t.b - t.a))),
                     near = (std::max(s.reach, 0.0) + std::max(t.reach, 0.0)) / sine;
        const auto touchesWithEnd = [&](size_t k, size_t column) {
            const Bar_s& bar = frame.bars[contact.bar[k]];
            // The end nearer to the contact, 1 for the second half of the bar. The column has to
            // be met at this same end.
            const int end = contact.place[k] > 0.5;
            return geometry::Distance(bar.At(contact.place[k]), end ? bar.b : bar.a) < near &&
                   std::ranges::any_of(of[contact.bar[k]], [&](size_t i) {
                       const Contact_s& other = contacts[i];
                       const size_t n = other.bar[1] == contact.bar[k];
                       return !other.isApart && other.bar[1 - n] == column && EndOf(other, n) == end;
                   });
        };
        return std::ranges::any_of(of[contact.bar[0]], [&](size_t i) {
            const size_t column = contacts[i].bar[contacts[i].bar[0] == contact.bar[0]];
            return isUpright(frame.bars[column]) && touchesWithEnd(0, column) && touchesWithEnd(1, column);
        });
    };
    // Both columns of a step are entered, each with the other, so that either can be looked up.
    std::map<size_t, std::set<size_t>> besideAxis;  // column → those below or on it
    for (const Contact_s& contact : contacts)
        if (!contact.isApart && IsStep(contact))
            for (const size_t k : {0u, 1u}) besideAxis[contact.bar[k]].insert(contact.bar[1 - k]);
    const auto isAtStep = [&](const Contact_s& contact) {  // and ends nearer to the other column: by both it would clamp them together
        // If the first bar is a column at a step, k is 1 and the guest is the second bar;
        // otherwise the roles are the other way round. A contact between two such columns is not
        // judged here.
        const size_t k = besideAxis.contains(contact.bar[0]), column = contact.bar[1 - k], guest = contact.bar[k];
        const auto found = besideAxis.find(column);
        const int end = EndOf(contact, k);
        if (found == besideAxis.end() || besideAxis.contains(guest) || end < 0 || isAskedFor(contact.join)) return false;
        const Vector_c at = end ? frame.bars[guest].b : frame.bars[guest].a;
        // Measured in plan, as the columns stand one above the other.
        const auto away = [&](size_t bar) { return std::hypot(frame.bars[bar].a.x - at.x, frame.bars[bar].a.y - at.y); };
        return std::ranges::any_of(of[guest], [&](size_t i) {
            const Contact_s& other = contacts[i];
            const size_t third = other.bar[other.bar[0] == guest];
            // The index breaks a tie: at 150.2 and 149.8 both distances round to 150, and the
            // column with the lower index keeps the guest. Without it the guest could lose both.
            return !other.isApart && found->second.contains(third) &&
                   std::pair(std::round(away(third)), third) < std::pair(std::round(away(column)), column);
        });
    };
    std::set<size_t> twice;
    // First finds, then marks, so that all contacts of one pass are judged by the same flags.
    const auto leaveOut = [&](const auto& isTwice) {
        std::vector<size_t> found;
        for (size_t i = 0; i < contacts.size(); ++i)
            if (!contacts[i].isApart && isTwice(contacts[i])) found.push_back(i);
        for (const size_t i : found) contacts[i].isApart = true;
        twice.insert(found.begin(), found.end());
    };
    // These must be gone before the next pass, which would otherwise take them for joints that
    // hold a bar.
    leaveOut([&](const Contact_s& contact) { return leavesNode(contact) || isAtStep(contact); });
    leaveOut([&](const Contact_s& contact) {  // by others that are still there
        return isJoinedByAnother(contact) || (contact.touches && IsHeldBeside(contact, contacts, of));
    });
    // Erased from the back, so that the positions still to come stay valid. Contacts that only the
    // first test set apart remain in the list with their flag.
    for (const size_t i : std::views::reverse(twice)) contacts.erase(contacts.begin() + static_cast<std::ptrdiff_t>(i));
}

// A beam that lies on a girder beside its column, or ends at it there, is held by the girder: by both it would clamp them together.
bool Builder_c::IsHeldBeside(const Contact_s& contact, const std::vector<Contact_s>& contacts,
                             const std::vector<std::vector<size_t>>& of) const {
    // If the first bar is upright, k is 1 and the column is the first bar. Where both or neither
    // are upright, the next line ends the matter.
    const size_t k = isUpright(frame.bars[contact.bar[0]]), column = contact.bar[1 - k], beam = contact.bar[k];
    if (!isUpright(frame.bars[column]) || isUpright(frame.bars[beam]) || isAskedFor(contact.join)) return false;
    // The gap in plan between the two axes at the contact; the height doesn't count.
    const auto aside = [this](const Contact_s& at) {
        const Vector_c between = frame.bars[at.bar[0]].At(at.place[0]) - frame.bars[at.bar[1]].At(at.place[1]);
        return std::hypot(between.x, between.y);
    };
    // The girder must come closer to the column than the beam does, by more than merged. This
    // keeps a girder and a beam from being held by each other.
    const auto holds = [&](size_t girder) {  // the column it
        return std::ranges::any_of(of[girder], [&](size_t i) {
            const Contact_s& other = contacts[i];
            return !other.isApart && (other.bar[0] == column || other.bar[1] == column) && aside(other) + merged < aside(contact);
        });
    };
    const bool isHeld = std::ranges::any_of(of[beam], [&](size_t i) {
        const Contact_s& other = contacts[i];
        // Here n is the side of the girder and 1 - n that of the beam.
        const size_t n = other.bar[0] == beam, girder = other.bar[n];
        const Bar_s &s = frame.bars[other.bar[0]], &t = frame.bars[other.bar[1]];
        if (other.isApart || !other.touches || s.part == t.part || isUpright(frame.bars[girder])) return false;
        // The beam has to end at a place where the girder runs through.
        const bool endsThere = EndOf(other, 1 - n) >= 0 && EndOf(other, n) < 0;
        // Heights are compared at the middle of the sections, so that of two crossing bars the
        // upper one is the beam that lies on the other.
        const auto heightOf = [&](size_t k) { return (frame.bars[other.bar[k]].At(other.place[k]) + frame.bars[other.bar[k]].toMiddle).z; };
        const bool liesThere = heightOf(1 - n) > heightOf(n) && !areAskew(s, t) && lieOnEachOther(s, t, other.place[0], other.place[1]);
        return (endsThere || liesThere) && holds(girder);
    });
    // Parts that are tied keep their joint even if a girder holds the beam.
    return isHeld && !areTied(frame.bars[beam].part, frame.bars[column].part);
}

}  // namespace analysis::framing
