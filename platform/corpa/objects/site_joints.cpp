/*
 * Decides which welds the workshop makes and which are left for the site, so that the pieces fit
 * on a lorry. PartAtWelds and PartAtBolts gather with Whole_c what welds hold together; takeApart
 * gives each part a piece, and makeWhere then puts welds between two pieces on site and those
 * within one into the workshop. Pieces are named by indexes of parts, which hold only for the
 * Whole_c that gave them. The attribute on a weld marks it as parted here, so that the next run
 * gathers the same whole again.
 */
#include "corpa/objects/site_joints.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <optional>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

#include "corpa/members/axes.h"
#include "corpa/members/railings.h"
#include "corpa/members/welded_frames.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bolted_where.h"
#include "corpa/objects/freight.h"
#include "corpa/objects/hanging_together.h"
#include "corpa/objects/next_in_line.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/runs.h"
#include "corpa/objects/smallest_cut.h"
#include "corpa/records/component.h"
#include "geometry/segments.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr const char* partedAttribute = "__parted";  // of a weld that the workshop would make, if a lorry carried the whole

// The weld has to exist, as the result of find is used without a check.
bool isOnSite(int weld) { return find(weld)->Attribute(partedAttribute); }

// What parting at a weld costs, against 1 for a plain one. One whose place is ordered outweighs
// hundreds of others in the sums, and one at a rail that has to be split holds nothing together.
constexpr double asOrdered = 1000, ofTooLong = 0;

struct Weld_s {
    int id;
    size_t other;  // part
    double cost;   // to make it on site
};

struct Splice_s {  // of two bars
    size_t one, other;
};

using Pieces_t = std::vector<size_t>;  // in which each part comes, by one of its parts

// All that the workshop would weld together
class Whole_c {
public:
    explicit Whole_c(int first) {
        Add(first);
        // parts is list and queue in one: Add appends to it while the loop runs, until no weld
        // leads to a new part.
        for (size_t i = 0; i < parts.size(); ++i)
            for (const int id : db().Referrers(parts[i], DB_WELDING)) {
                const db_weld_s& weld = *read<db_weld_s>(id);
                const int other = weld.main == parts[i] ? weld.secondary : weld.main;
                // Welds that an earlier run put on site still count by their mark; without that
                // the pieces would never be joined again.
                if (other == parts[i] || typeOf(other) != DB_PART || !(weld.connectAssemblies || isOnSite(id))) continue;
                // Add may enlarge welds and so move its elements, so it has to be done before
                // welds[i] is used.
                const size_t place = Add(other);
                // The loop meets each weld from both its parts, so it stands in two lists, and
                // sums over all the lists count it twice.
                welds[i].push_back({id, place, IsTooLong(i) || IsTooLong(place) ? ofTooLong : IsPlaceOrdered(id) ? asOrdered : 1});
            }
    }

    const Ids_t& Parts() const { return parts; }
    size_t Size() const { return parts.size(); }
    const std::vector<Weld_s>& WeldsOf(size_t part) const { return welds[part]; }
    bool IsTooLong(size_t part) const { return tooLong[part]; }  // a rail that has to be split first

    std::vector<Splice_s> Splices() const {
        std::vector<Splice_s> splices;
        // A group of bolts is met from each of its parts, but may give just one splice.
        std::set<int> seen;
        for (const int part : parts)
            for (const int id : db().Referrers(part, DB_SCREW)) {
                const db_bolt_s& bolts = *read<db_bolt_s>(id);
                if (!seen.insert(id).second || bolts.parts.size() < 2 || (bolts.assemblyType && IsPlaceOrdered(id))) continue;
                // Splices are mostly bolted through plates, so each plate is traced to the bar it
                // is welded to. A part outside this whole gives none.
                const auto one = BarOf(bolts.parts[0]), other = BarOf(bolts.parts[1]);
                if (one && other && AreEndToEnd(parts[*one], parts[*other])) splices.push_back({*one, *other});
            }
        return splices;
    }

    // Who moves a splice moves its bars one after the other. Until they meet again, all stays as it is.
    bool IsHalfWay() const {
        // Looks for a joint with a single secondary that is in line with its main part but whose
        // end does not meet it yet.
        return std::ranges::any_of(parts, [](int part) {
            return std::ranges::any_of(db().Referrers(part, DB_JOINT), [part](int id) {
                const auto& joint = *read<db_joint_c_tag>(id);
                return joint.main == part && joint.secondaries.size() == 1 && AreInLine(part, joint.secondaries[0]) &&
                       !AreEndToEnd(part, joint.secondaries[0]);
            });
        });
    }

    // Between a beam and a post that leads away from it: to the floor below a stair, or to a roof above that.
    bool IsAtLeg(size_t part, const Weld_s& weld) const {
        // A weld can be met from the beam or from the post, so both ways round are tried.
        return weld.cost < asOrdered && (IsLegOf(weld.other, part) || IsLegOf(part, weld.other));
    }

    // A column, or a part that is no tube. Tubes alone have been parted before they were joined.
    bool IsMember(size_t part) const { return IsTube(parts[part]) ? IsColumnOfSite(part) : bool(Bar_c(parts[part])); }
    bool HasRailingOnOthers() const {
        if (std::ranges::none_of(parts, BelongsToRailing)) return false;
        for (size_t i = 0; i < parts.size(); ++i)
            if (IsMember(i)) return true;
        return false;
    }
    bool IsColumnOfSite(size_t part) const {  // of tube, to which beams are bolted
        const int id = parts[part];
        PartAxes_s column;
        const auto isBeam = [](int other) {
            PartAxes_s beam;
            return IsBar(other, beam) && !IsColumn(beam);
        };
        const auto isBolts = [](int child) { return typeOf(child) == DB_SCREW; };
        // The tube has to be the main part of a joint that has a beam among its secondaries and
        // bolts among its children.
        return IsTube(id) && IsBar(id, column) && IsColumn(column) && !BelongsToRailing(id) &&
               std::ranges::any_of(db().Referrers(id, DB_JOINT), [&](int joint) {
                   const auto& record = *read<db_joint_c_tag>(joint);
                   return record.main == id && std::ranges::any_of(record.secondaries, isBeam) &&
                          std::ranges::any_of(db().Children(joint), isBolts);
               });
    }
    // Compares directions in plan only, so a sloping rail that goes on level is in line. Below
    // 0.98, at more than about 11 degrees, it is a corner. Posts have none.
    bool IsCorner(size_t one, size_t other) const {
        constexpr double inLine = 0.98;
        PartAxes_s a, b;
        if (!IsBar(parts[one], a) || !IsBar(parts[other], b) || IsColumn(a) || IsColumn(b)) return false;
        const auto inPlan = [](const PartAxes_s& bar) { return geometry::Normalised({bar.frame.x.x, bar.frame.x.y, 0}); };
        return std::abs(Dot(inPlan(a), inPlan(b))) < inLine;
    }

    // What holds together without these welds
    Pieces_t Without(const std::function<bool(size_t, const Weld_s&)>& isLeftOut) const {
        // Parts that still hang together get the same number. Each weld is asked about from both
        // its parts, so the answer of isLeftOut must not depend on which one comes first.
        return HangingTogether(parts.size(), [&](size_t part, const auto& reach) {
            for (const Weld_s& weld : welds[part])
                if (!isLeftOut(part, weld)) reach(weld.other);
        });
    }

    std::vector<Freight_s> Freight(const std::function<bool(size_t)>& isLoaded) const {
        std::vector<Freight_s> freight;
        // Rails that are too long are left out of the load, as they get split anyway, and so is
        // what is no bar.
        for (size_t i = 0; i < parts.size(); ++i)
            if (const Bar_c bar(isLoaded(i) && !IsTooLong(i) ? parts[i] : 0); bar) freight.push_back({bar.Line(), {}});
        return freight;
    }

    // How long the one to which a part is welded gets with it; then the lower one. So equal trusses have equal halves.
    using Order_t = std::tuple<double, double, double, double>;
    // Tuples compare from left to right, so height and place decide only between equal lengths.
    // Rounding keeps tiny differences from deciding first.
    Order_t With(size_t part, size_t other) const {
        const auto ends = [this](size_t one) {
            const db_part_s& record = *read<db_part_s>(parts[one]);
            return std::pair(pointAt(record.start), pointAt(record.end));
        };
        const auto [a, b] = ends(part);
        const auto [from, to] = ends(other);
        const Vector_c x = geometry::Normalised(to - from), middle = (from + to) / 2;
        // If the other runs from 0 to 6000 and the part from 5900 to 7500 along it, low is 0 and
        // high 7500, so the length is 7500.
        const auto [low, high] = std::minmax({0.0, Distance(from, to), Dot(a - from, x), Dot(b - from, x)});
        return {std::round(high - low), std::round(middle.z), std::round(middle.x), std::round(middle.y)};
    }

private:
    // parts, tooLong and welds grow together, so that one index serves for all three. A known part
    // gives back its old index.
    size_t Add(int part) {
        const auto [place, isNew] = places.emplace(part, parts.size());
        if (isNew) {
            parts.push_back(part);
            tooLong.push_back(IsRailTooLarge(part));
            welds.emplace_back();
        }
        return place->second;
    }
    // Answers from the welds gathered by the constructor, so it is of use only after that.
    std::optional<size_t> BarOf(int part) const {  // of a plate, that to which it is welded
        PartAxes_s axes;
        const auto place = places.find(part);
        if (place == places.end()) return {};
        if (IsBar(part, axes)) return place->second;
        for (const Weld_s& weld : welds[place->second])
            if (IsBar(parts[weld.other], axes)) return weld.other;
        return {};
    }
    // The post may carry no second beam, since it then ties two chords together, and parting there
    // would take a truss to pieces.
    bool IsLegOf(size_t beam, size_t post) const {
        PartAxes_s carried, own;
        if (!IsBar(parts[post], own) || !IsColumn(own) || !IsBar(parts[beam], carried) || IsColumn(carried) || IsTube(parts[beam]))
            return false;
        const auto isOtherBeam = [&](const Weld_s& weld) {  // as the other chord of a truss
            PartAxes_s next;
            return weld.other != beam && IsBar(parts[weld.other], next) && !IsColumn(next) && !IsTube(parts[weld.other]);
        };
        return std::ranges::none_of(welds[post], isOtherBeam) && !BelongsToRailing(parts[post]);
    }
    static bool AreEndToEnd(int one, int other) {
        // Both directions point from the joint into their bars. Bars in one line give -1, a right
        // angle 0, so a bend of up to 60 degrees still passes.
        constexpr double most = -0.5;  // cosine of the angle between them
        PartAxes_s a, b;
        if (one == other || !IsBar(one, a) || !IsBar(other, b)) return false;
        for (const bool atEnd : {false, true}) {
            const Vector_c &end = atEnd ? a.frame.end : a.frame.start, &next = EndNear(b, end);
            // Comparing addresses tells which end of b was found; this needs EndNear to return a
            // reference into b, not a copy.
            const Vector_c inwards = atEnd ? -a.frame.x : a.frame.x, beyond = &next == &b.frame.start ? b.frame.x : -b.frame.x;
            if (Distance(end, next) < 2 * EndGap && Dot(inwards, beyond) < most) return true;
        }
        return false;
    }

    Ids_t parts;
    std::vector<bool> tooLong;
    std::vector<std::vector<Weld_s>> welds;  // of each part
    std::unordered_map<int, size_t> places;
};

// Each part goes with the spliced bar that is nearest to it.
Pieces_t nearestOf(const Whole_c& whole, const std::vector<Splice_s>& splices) {
    constexpr size_t none = size_t(-1);
    Pieces_t pieces(whole.Size(), none);
    std::vector<size_t> order;
    // Each spliced bar starts a piece of its own. exchange gives the value before, so a bar in two
    // splices enters the queue once.
    for (const Splice_s& splice : splices)
        for (const size_t bar : {splice.one, splice.other})
            if (std::exchange(pieces[bar], bar) == none) order.push_back(bar);
    // Spreads from all spliced bars at once, so nearest means the fewest welds away, not the
    // shortest distance. As welds connect the whole, no part is left without a piece.
    for (size_t i = 0; i < order.size(); ++i)
        for (const Weld_s& weld : whole.WeldsOf(order[i]))
            if (pieces[weld.other] == none) {
                pieces[weld.other] = pieces[order[i]];
                order.push_back(weld.other);
            }
    return pieces;
}

// Those between which most is welded come together, unless they are spliced with each other.
void joinPieces(Pieces_t& pieces, const Whole_c& whole, const std::vector<Splice_s>& splices) {
    // With chords spliced as 0-1 and 2-3, and struts that weld 0 to 2 and 1 to 3, the pieces
    // become 0 with 2 and 1 with 3. Each round removes one piece, so the loop ends.
    while (true) {
        std::map<std::pair<size_t, size_t>, double> between;
        for (size_t i = 0; i < whole.Size(); ++i)
            for (const Weld_s& weld : whole.WeldsOf(i)) between[std::minmax(pieces[i], pieces[weld.other])] += weld.cost;
        // Done anew in each round, since a piece takes over the splices of the one that was joined
        // to it.
        for (const Splice_s& splice : splices) between.erase(std::minmax(pieces[splice.one], pieces[splice.other]));
        std::erase_if(between, [](const auto& one) { return one.first.first == one.first.second; });
        if (between.empty()) return;
        const auto [joined, other] = std::ranges::max_element(between, {}, [](const auto& one) { return one.second; })->first;
        std::ranges::replace(pieces, other, joined);
    }
}

// Then all but the spliced bars go where that leaves the fewest welds for the site: of two such pieces with the one that stays shorter.
void moveToNeighbours(Pieces_t& pieces, const Whole_c& whole, const std::vector<Splice_s>& splices) {
    constexpr int mostRounds = 10;
    std::set<size_t> spliced;
    for (const Splice_s& splice : splices) spliced.insert({splice.one, splice.other});
    bool hasMoved = true;
    // A part that moves changes what counts for its neighbours, so rounds repeat until nothing
    // moves. The limit ends it if parts keep changing places.
    for (int round = 0; hasMoved && round < mostRounds; ++round) {
        hasMoved = false;
        for (size_t i = 0; i < whole.Size(); ++i) {
            std::map<size_t, std::pair<double, Whole_c::Order_t>> beside;  // by piece: less its welds, and how long it gets there
            // Spliced bars get an empty list here and so stay where they are, as anchors of their
            // pieces.
            for (const Weld_s& weld : spliced.contains(i) ? std::vector<Weld_s>() : whole.WeldsOf(i)) {
                const auto place = whole.With(i, weld.other);
                const auto [piece, isNew] = beside.try_emplace(pieces[weld.other], 0, place);
                // Costs count negative, so that the smallest pair is the piece with the most
                // welds: two plain ones give -2 and win over -1. On a tie the smaller With
                // decides.
                piece->second.first -= weld.cost;
                piece->second.second = std::min(piece->second.second, place);
            }
            if (beside.empty()) continue;
            const size_t best = std::ranges::min_element(beside, {}, [](const auto& one) { return one.second; })->first;
            hasMoved |= std::exchange(pieces[i], best) != best;
        }
    }
}

// Measured along the global axes, so a slanting bar counts with its extent on each of them.
double longestSide(const std::vector<Freight_s>& bars) {
    geometry::Extrema_c box;
    for (const Freight_s& bar : bars)
        for (const Vector_c& p : bar.line) box.Add(p);
    const Vector_c size = box.max - box.min;
    return std::max({size.x, size.y, size.z});
}

Pieces_t partedAtSplices(const Whole_c& whole, const std::vector<Freight_s>& all) {
    constexpr double shorter = 0.9;
    // All zeros: everything belongs to one piece.
    const Pieces_t asOne(whole.Size());
    const std::vector<Splice_s> splices = whole.Splices();
    if (splices.empty()) return asOne;
    Pieces_t pieces = nearestOf(whole, splices);
    joinPieces(pieces, whole, splices);
    moveToNeighbours(pieces, whole, splices);
    // Taken before the rails that are too long become pieces of their own, so those do not enter
    // the check below.
    std::set<size_t> parted(pieces.begin(), pieces.end());
    for (size_t i = 0; i < whole.Size(); ++i)
        if (whole.IsTooLong(i)) pieces[i] = i;
    const double longest = longestSide(all);
    // Of a whole 20000 long each piece has to stay within 18000; if one does not, all the cuts are
    // given up.
    for (const size_t piece : parted)  // where a chord goes through, nothing is gained
        if (longestSide(whole.Freight([&](size_t part) { return pieces[part] == piece; })) > shorter * longest) return asOne;
    return pieces;
}

// A rail that does not belong to a railing itself still counts if it is welded to one, unless
// beams are bolted to it as a column.
std::vector<bool> railsAmong(const Whole_c& whole) {
    std::vector<bool> isOfRailing;
    for (size_t i = 0; i < whole.Size(); ++i) {
        PartAxes_s rail;
        const auto goesOn = [&](const Weld_s& weld) { return BelongsToRailing(whole.Parts()[weld.other]); };  // round a landing
        isOfRailing.push_back(BelongsToRailing(whole.Parts()[i]) ||
                              (IsBar(whole.Parts()[i], rail) && IsRail(whole.Parts()[i], rail) &&
                               std::ranges::any_of(whole.WeldsOf(i), goesOn) && !whole.IsColumnOfSite(i)));
    }
    return isOfRailing;
}

// Two pieces that a railing joins part where that takes the fewest welds on site, at its corners if it can be there. A flight stays in its
// piece; of a railing alone it is the far end that does.
class RailsBetween_c {
public:
    // Keeps references to whole and isOfRailing, so both have to outlive this object.
    RailsBetween_c(const Whole_c& whole, const Pieces_t& wholes, const std::vector<bool>& isOfRailing)
        : whole(whole), isOfRailing(isOfRailing) {
        // One cut in line weighs as much as two at corners. A weld that must not part weighs so
        // much that plain ones hardly add up to it.
        constexpr int inLine = 2, corner = 1, never = 1'000'000;
        for (size_t i = 0; i < whole.Size(); ++i)
            for (const Weld_s& weld : whole.WeldsOf(i)) {
                const bool mayPart = isOfRailing[i] && isOfRailing[weld.other] && weld.cost < asOrdered;
                if (wholes[i] == wholes[weld.other])
                    strengths[{i, weld.other}] += !mayPart ? never : whole.IsCorner(i, weld.other) ? corner : inLine;
            }
    }

    void Part(Pieces_t& pieces, const auto& fit) const {
        std::set<std::pair<size_t, size_t>> meeting;
        // The pairs are gathered beforehand, since the loop below replaces pieces.
        for (const auto& [pair, strength] : strengths)
            if (pieces[pair.first] != pieces[pair.second]) meeting.insert(std::minmax(pieces[pair.first], pieces[pair.second]));
        for (const auto& [one, other] : meeting) {
            // These parts are bound to their side of the cut. Where either side has none, the pair
            // stays as it is.
            const Pieces_t ofOne = endsOf(pieces, one, other), ofOther = endsOf(pieces, other, one);
            if (ofOne.empty() || ofOther.empty()) continue;
            Strengths_t between = strengths;
            // Only joints with both parts in these two pieces are left, so the cut cannot reach
            // into a third one.
            std::erase_if(between, [&, one = one, other = other](const auto& joint) {
                const size_t a = pieces[joint.first.first], b = pieces[joint.first.second];
                return (a != one && a != other) || (b != one && b != other);
            });
            const std::vector<bool> stays = StayWithFirst(whole.Size(), std::move(between), ofOne, {ofOther.begin(), ofOther.end()});
            Pieces_t parted = pieces;
            for (size_t i = 0; i < parted.size(); ++i)
                if (parted[i] == one || parted[i] == other) parted[i] = stays[i] ? one : other;
            // The new division has to save welds on site and leave both pieces fit for a lorry,
            // else the old one stays.
            if (onSite(parted) < onSite(pieces) && fit(parted, one) && fit(parted, other)) pieces = std::move(parted);
        }
    }

private:
    // All the bars of a flight are its fixed ends. A piece of rails alone gives the one rail
    // farthest from the middle of the other flight, and nothing if that other piece has no flight.
    Pieces_t endsOf(const Pieces_t& pieces, size_t piece, size_t other) const {
        Pieces_t flight, rails;
        for (size_t i = 0; i < whole.Size(); ++i)
            if (pieces[i] == piece && isBar(i)) (isOfRailing[i] ? rails : flight).push_back(i);
        if (!flight.empty()) return flight;
        geometry::Extrema_c there;
        for (size_t i = 0; i < whole.Size(); ++i)
            if (pieces[i] == other && !isOfRailing[i] && isBar(i)) there.Add(middleOf(i));
        if (there.IsEmpty() || rails.empty()) return {};
        const Vector_c from = (there.min + there.max) / 2;
        return {*std::ranges::max_element(rails, {}, [&](size_t rail) { return Distance(middleOf(rail), from); })};
    }
    bool isBar(size_t part) const {  // and no plate at the foot of a post
        PartAxes_s axes;
        return IsBar(whole.Parts()[part], axes);
    }
    Vector_c middleOf(size_t part) const {
        const db_part_s& record = *read<db_part_s>(whole.Parts()[part]);
        return (pointAt(record.start) + pointAt(record.end)) / 2;
    }
    // Pairs stand in strengths both ways round, so this is twice the weight of the cuts, which
    // does not matter for comparing.
    int onSite(const Pieces_t& pieces) const {
        int all = 0;
        for (const auto& [pair, strength] : strengths) all += pieces[pair.first] == pieces[pair.second] ? 0 : strength;
        return all;
    }

    const Whole_c& whole;
    const std::vector<bool>& isOfRailing;
    Strengths_t strengths;
};

// Where only its railing joins one flight of a stair with the next, that parts between them: each rail comes with the flight to which most
// holds it, and the others beside it as far as a lorry carries them.
Pieces_t partedAtRails(Pieces_t pieces, const Whole_c& whole) {
    // Corners count half in the sums below, so rails in line are joined first, and what stays
    // parted tends to part at corners.
    constexpr double corner = 0.5;  // of a joint in line
    const std::vector<bool> isOfRailing = railsAmong(whole);
    // Takes one piece or several, and then asks whether they fit together.
    const auto fit = [&](const Pieces_t& among, auto... piece) {
        return FitOnLorry(whole.Freight([&](size_t part) { return ((among[part] == piece) || ...); }));
    };
    const auto isOnlyRails = [&](const Pieces_t& among, size_t piece) {
        for (size_t i = 0; i < whole.Size(); ++i)
            if (among[i] == piece && !isOfRailing[i]) return false;
        return true;
    };
    std::set<size_t> tooLarge;
    for (size_t i = 0; i < whole.Size(); ++i)
        if (isOfRailing[i] && !tooLarge.contains(pieces[i]) && !fit(pieces, pieces[i])) tooLarge.insert(pieces[i]);
    if (tooLarge.empty()) return pieces;
    const auto isAtRail = [&](size_t part, const Weld_s& weld) {
        return isOfRailing[part] && isOfRailing[weld.other] && weld.cost < asOrdered;
    };
    // Former cuts stay. In pieces that are too large all welds between rails open at first, but
    // for those whose place is ordered, and the loop below closes again what fits.
    Pieces_t parted = whole.Without([&](size_t part, const Weld_s& weld) {
        return pieces[part] != pieces[weld.other] || (tooLarge.contains(pieces[part]) && isAtRail(part, weld));
    });
    // Without this the strongest pair that does not fit would be chosen again and again. Now each
    // round either joins two pieces or refuses a pair, so the loop ends.
    std::set<std::pair<size_t, size_t>> refused;
    while (true) {
        std::map<std::pair<size_t, size_t>, double> between;
        for (size_t i = 0; i < whole.Size(); ++i)
            for (const Weld_s& weld : whole.WeldsOf(i))
                if (parted[i] != parted[weld.other] && pieces[i] == pieces[weld.other])
                    between[std::minmax(parted[i], parted[weld.other])] += whole.IsCorner(i, weld.other) ? corner : 1;
        std::erase_if(between, [&](const auto& one) { return refused.contains(one.first); });
        if (between.empty()) break;
        const auto [joined, other] = std::ranges::max_element(between, {}, [](const auto& one) { return one.second; })->first;
        const auto isSplitAnyway = [&](size_t flight, size_t rails) {  // by the user, and its railing with it
            return isOnlyRails(parted, rails) && !fit(parted, flight);
        };
        if (fit(parted, joined, other) || isSplitAnyway(joined, other) || isSplitAnyway(other, joined))
            std::ranges::replace(parted, other, joined);
        else
            refused.emplace(joined, other);
    }
    // Joining one pair after another need not find the best cuts, so they are moved once more
    // between each two neighbours.
    RailsBetween_c(whole, pieces, isOfRailing).Part(parted, fit);
    return parted;
}

// A railing holds no beams together that the site bolts to their columns, and comes with none of these columns. Where its rails end between
// two of these beams it comes with them, else by itself.
class RailingOnMembers_c {
public:
    explicit RailingOnMembers_c(const Whole_c& whole)
        : whole(whole),
          isOfRailing(railsAmong(whole)),
          memberOf(whole.Without([this](size_t part, const Weld_s& weld) { return isOfRailing[part] || isOfRailing[weld.other]; })) {
        // members holds the groups that contain a real member once the railing is taken away;
        // these are what the site bolts to its columns.
        for (size_t i = 0; i < whole.Size(); ++i) {
            isColumn.push_back(whole.IsColumnOfSite(i));
            if (!isOfRailing[i] && whole.IsMember(i)) members.insert(memberOf[i]);
        }
    }

    Pieces_t Part(Pieces_t pieces) const {
        // With fewer than two such groups and no railing at a column there is nothing to part.
        if (members.size() < 2 && !IsAtColumns()) return pieces;
        std::vector<bool> isSpanning(whole.Size()), isPostOfSpanning(whole.Size());
        for (size_t i = 0; i < whole.Size(); ++i) isSpanning[i] = IsSpanning(i);
        for (size_t i = 0; i < whole.Size(); ++i)
            for (const Weld_s& weld : whole.WeldsOf(i))
                if (isSpanning[i] && isOfRailing[weld.other] && !isSpanning[weld.other] && IsPost(weld.other)) {
                    isPostOfSpanning[weld.other] = true;
                    if (weld.cost < asOrdered)
                        pieces[weld.other] = pieces[i];  // not with the beam below it, which no lorry carries with all
                }
        Pieces_t parted = whole.Without([&](size_t part, const Weld_s& weld) {
            // A cut between two pieces stays in any case, and within one piece a weld whose place
            // is ordered is never opened.
            if (pieces[part] != pieces[weld.other] || weld.cost >= asOrdered) return pieces[part] != pieces[weld.other];
            if (IsAtColumn(part, weld)) return true;
            // A railing is cut from its beam only at posts that hold a spanning rail; other posts
            // stay on their beam.
            if (isOfRailing[part] != isOfRailing[weld.other]) return bool(isPostOfSpanning[isOfRailing[part] ? part : weld.other]);
            const bool isOfSpanning =
                (isSpanning[part] && isPostOfSpanning[weld.other]) || (isSpanning[weld.other] && isPostOfSpanning[part]);
            // Rails part where one ends at the other. A spanning rail keeps its posts, so that it
            // comes as one frame.
            return isOfRailing[part] && !isOfSpanning && (EndsAt(part, weld.other) || EndsAt(weld.other, part));
        });
        // Marks that cannot be an index: none for a piece that is still free, itself for a
        // spanning railing, which goes with no member.
        constexpr size_t none = size_t(-1), itself = size_t(-2);
        std::vector<size_t> comesWith(whole.Size(), none);  // of each piece
        for (size_t i = 0; i < whole.Size(); ++i)
            if (isSpanning[i]) comesWith[parted[i]] = itself;
        // Comes after the spanning rails, so that a piece with a member in it is counted to that
        // member.
        for (size_t i = 0; i < whole.Size(); ++i)
            if (members.contains(memberOf[i]) && !isOfRailing[i]) comesWith[parted[i]] = memberOf[i];
        while (true) {  // what ends at both goes where most holds it
            std::map<std::pair<size_t, size_t>, int> between;
            for (size_t i = 0; i < whole.Size(); ++i)
                for (const Weld_s& weld : whole.WeldsOf(i)) {
                    const auto pair = std::minmax(parted[i], parted[weld.other]);
                    const size_t one = comesWith[pair.first], other = comesWith[pair.second];
                    // Pieces of two different members never join, nor does one with a spanning
                    // railing; a free piece may go to either. Welds at columns do not count as a
                    // link.
                    const bool mayJoin = (one == other || one == none || other == none) && !IsAtColumn(i, weld);
                    if (pair.first != pair.second && pieces[i] == pieces[weld.other] && mayJoin) ++between[pair];
                }
            if (between.empty()) return parted;
            const auto [joined, other] = std::ranges::max_element(between, {}, [](const auto& one) { return one.second; })->first;
            // A free piece takes over where the other one belongs, or a later round could join it
            // to a second member.
            if (comesWith[joined] == none) comesWith[joined] = comesWith[other];
            std::ranges::replace(parted, other, joined);
        }
    }

private:
    bool IsPost(size_t part) const {
        PartAxes_s bar;
        return IsBar(whole.Parts()[part], bar) && IsColumn(bar);
    }
    bool EndsAt(size_t rail, size_t other) const {
        constexpr double touching = 10;
        PartAxes_s own, next;
        if (!IsBar(whole.Parts()[rail], own) || !IsBar(whole.Parts()[other], next) || IsColumn(own)) return false;
        // Two tubes of 50 touch if the end is within (50 + 50) / 2 + 10 = 60 of the other axis.
        // The larger side is taken, as the bar may be turned.
        const double near = (std::max(own.height, own.width) + std::max(next.height, next.width)) / 2 + touching;
        const auto isThere = [&](const Vector_c& end) {
            return geometry::DistanceOfSegments(end, end, next.frame.start, next.frame.end) < near;
        };
        return isThere(own.frame.start) || isThere(own.frame.end);
    }
    // Posts at which the rail ends do not count, only those it runs past. Two of them on different
    // members make it spanning.
    bool IsSpanning(size_t rail) const {  // past posts of two members
        std::set<size_t> carriers;
        for (const Weld_s& post : isOfRailing[rail] && !IsPost(rail) ? whole.WeldsOf(rail) : std::vector<Weld_s>())
            if (isOfRailing[post.other] && IsPost(post.other) && !EndsAt(rail, post.other))
                for (const Weld_s& foot : whole.WeldsOf(post.other))
                    if (!isOfRailing[foot.other] && members.contains(memberOf[foot.other])) carriers.insert(memberOf[foot.other]);
        return carriers.size() > 1;
    }

    // Holds both ways round, as each weld is met from either part.
    bool IsAtColumn(size_t part, const Weld_s& weld) const {
        return (isOfRailing[part] && isColumn[weld.other]) || (isColumn[part] && isOfRailing[weld.other]);
    }
    bool IsAtColumns() const {
        for (size_t i = 0; i < whole.Size(); ++i)
            if (isColumn[i] && std::ranges::any_of(whole.WeldsOf(i), [&](const Weld_s& weld) { return IsAtColumn(i, weld); })) return true;
        return false;
    }

    const Whole_c& whole;
    // Has to stand before memberOf, whose initialiser reads it: members are initialised in the
    // order of their declaration.
    const std::vector<bool> isOfRailing;
    const Pieces_t memberOf;
    std::vector<bool> isColumn;
    std::set<size_t> members;
};

// Tries the mildest way first: all in one piece, then parted at splices, and only if a piece of
// these is still too large, at legs and rails too.
Pieces_t piecesOf(const Whole_c& whole) {
    const std::vector<Freight_s> all = whole.Freight([](size_t) { return true; });
    if (FitOnLorry(all)) return Pieces_t(whole.Size());
    const Pieces_t pieces = partedAtSplices(whole, all);
    const bool areCarried = std::ranges::all_of(std::set(pieces.begin(), pieces.end()), [&](size_t piece) {
        return FitOnLorry(whole.Freight([&](size_t part) { return pieces[part] == piece; }));
    });
    if (areCarried) return pieces;
    return partedAtRails(
        whole.Without([&](size_t part, const Weld_s& weld) { return pieces[part] != pieces[weld.other] || whole.IsAtLeg(part, weld); }),
        whole);
}

void makeWhere(int id, bool isInShop) {
    // A copy, since the record changes below and Resettle needs it with the old connection.
    const db_weld_s before = *read<db_weld_s>(id);
    // Each weld is met from both its parts; the second time it ends here.
    if (bool(before.connectAssemblies) == isInShop) return;
    db_weld_s weld = before;
    weld.shop = weld.connectAssemblies = isInShop;
    // Only a weld put on site gets the mark, by which later runs know it as one that the workshop
    // could make.
    db().SetAttribute(id, partedAttribute, isInShop ? std::nullopt : std::optional<store::Value_t>(1));
    db().Update(weld);
    isInShop ? JoinNew({id}, [](int) { return false; }) : Resettle(before);
}

void takeApart(const Whole_c& whole) {
    // Parting now would divide by a splice that is about to close again.
    if (whole.IsHalfWay()) return;
    const Pieces_t pieces = RailingOnMembers_c(whole).Part(piecesOf(whole));
    // A weld whose place is ordered is passed over, also where the pieces say otherwise.
    for (const bool isInShop : {false, true})  // first apart: so pieces that there are keep their marks
        for (size_t i = 0; i < whole.Size(); ++i)
            for (const Weld_s& weld : whole.WeldsOf(i))
                if ((pieces[i] == pieces[weld.other]) == isInShop && !IsPlaceOrdered(weld.id)) makeWhere(weld.id, isInShop);
}

}  // namespace

void PartAtWelds(const std::set<int>& parts) {
    std::set<int> done;
    for (const int id : parts) {
        if (typeOf(id) != DB_PART || done.contains(id)) continue;
        const Whole_c whole(id);
        // Parts of the same whole need no second run.
        done.insert(whole.Parts().begin(), whole.Parts().end());
        // Wholes without a railing on members, a weld parted before or a leg are left alone, even
        // if they are too large for a lorry.
        bool mayPart = whole.HasRailingOnOthers();
        for (size_t i = 0; i < whole.Size() && !mayPart; ++i)
            mayPart =
                std::ranges::any_of(whole.WeldsOf(i), [&](const Weld_s& weld) { return isOnSite(weld.id) || whole.IsAtLeg(i, weld); });
        if (mayPart) takeApart(whole);
    }
}

void PartAtBolts(const std::set<int>& bolts) {
    // Filled before anything is parted in that whole, so it tells what belonged together whichever
    // bolts come later.
    std::unordered_map<int, int> wholeOf;  // each part, by the first that was met
    std::set<int> done;
    for (const int id : bolts) {
        const db_bolt_s* group = read<db_bolt_s>(id);
        if (!group || group->parts.size() < 2) continue;
        const int one = group->parts[0], other = group->parts[1];
        if (!wholeOf.contains(one)) {
            const Whole_c whole(one);
            for (const int part : whole.Parts()) wholeOf.emplace(part, one);
        }
        const auto there = wholeOf.find(other);
        // Bolts count only if their first two parts are in one whole, and each whole is taken
        // apart once, however many groups it has.
        if (there == wholeOf.end() || there->second != wholeOf.at(one) || !done.insert(there->second).second) continue;
        takeApart(Whole_c(one));
    }
}

// Changes just the record passed in, without storing it, and returns whether it did. Outside a
// running component nothing happens.
bool KeepOnSite(db_weld_s& weld) {
    const int component = RunningComponent();
    // A new weld has no stored record yet, so find guards isOnSite; then it counts if its two
    // parts are pieces of one.
    if (!component || !weld.connectAssemblies || !((find(weld.id) && isOnSite(weld.id)) || ArePiecesOfOne(weld.main, weld.secondary)))
        return false;
    if (IsWeldOrdered(component, weld.id)) return false;
    weld.shop = weld.connectAssemblies = 0;
    return true;
}

// KeepOnSite sets no mark, so a weld it has changed is known to later runs by this one.
void NoteOnSite(int weld) { db().SetAttribute(weld, partedAttribute, store::Value_t(1)); }

}  // namespace model::objects
