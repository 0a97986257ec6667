#include "corpa/members/welded_frames.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/members/railings.h"
#include "corpa/members/supports.h"
#include "corpa/members/trusses.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/freight.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/rules.h"
#include "geometry/segments.h"

using geometry::Cross, geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

using Pieces_t = std::unordered_map<int, FramePiece_s>;  // in which piece each tube comes

std::array<Pieces_t, 3>* knownPieces = nullptr;  // while many joints are made

bool touch(const Bar_c& a, const Bar_c& b) {
    constexpr double touching = 10;
    const auto size = [](const Bar_c& bar) { return std::max(bar.Chord().height, bar.Chord().width); };
    const double near = (size(a) + size(b)) / 2 + touching;
    const std::vector<Vector_c> one = a.Line(), next = b.Line();
    for (size_t i = 1; i < one.size(); ++i)
        for (size_t k = 1; k < next.size(); ++k)
            if (geometry::DistanceOfSegments(one[i - 1], one[i], next[k - 1], next[k]) < near) return true;
    return false;
}

// The tubes between which a rod is welded, as a rung is between the rails of its ladder
Ids_t tubesJoinedBy(int rod) {
    constexpr double touching = 10;
    const Bar_c bar(rod);
    if (!bar) return {};
    geometry::Extrema_c around = bar.Box();
    around.Grow(bar.Chord().height / 2 + touching);
    Ids_t tubes = Model_i::Get()->ObjectsInBox(around);
    std::erase_if(tubes, [&](int id) {
        const Bar_c tube(IsTube(id) ? id : 0);
        return !tube || !touch(bar, tube) || LeansAgainst(rod, id);
    });
    return tubes;
}

// A rail without posts of its own, or of angles, as along a parapet, parts at its corners like a railing.
bool isLooseRail(int id) {
    constexpr double level = 0.02;
    PartAxes_s rail;
    return IsBar(id, rail) && !IsColumn(rail) &&
           (IsTube(id) ? IsHandRail(id, rail) : TypeOfProfile(id) == AngleProfile && std::abs(rail.frame.x.z) < level);
}

bool comesAsRailing(int id) { return BelongsToRailing(id) || isLooseRail(id); }

bool areInOneLine(int one, int other) {  // end to end, where the site splices them anyway
    constexpr double parallel = 0.02;
    PartAxes_s a, b;
    return IsBar(one, a) && IsBar(other, b) && geometry::Length(Cross(a.frame.x, b.frame.x)) < parallel &&
           std::min(Distance(a.frame.start, EndNear(b, a.frame.start)), Distance(a.frame.end, EndNear(b, a.frame.end))) < EndGap;
}

// The leaf of a gate or door, or a frame like it: flat, and closed all round. Posts of a building end free at their feet.
bool isLeaf(const Ids_t& tubes) {
    constexpr double longest = 9000, flat = 10, parallel = 0.1, touching = 10;
    std::vector<Bar_c> bars;
    for (const int id : tubes) {
        const Bar_c& bar = bars.emplace_back(id);
        if (!bar || bar.Line().size() != 2 || !IsRail(id, bar.Chord())) return false;
    }
    const Vector_c from = bars[0].Line()[0], x = bars[0].Chord().frame.x;
    const auto leadsAway = [&](const Bar_c& bar) { return geometry::Length(Cross(x, bar.Chord().frame.x)) > parallel; };
    const auto other = std::ranges::find_if(bars, leadsAway);
    if (other == bars.end()) return false;
    const Vector_c normal = geometry::Normalised(Cross(x, other->Chord().frame.x));
    const auto size = [](const Bar_c& bar) { return std::max(bar.Chord().height, bar.Chord().width); };
    return std::ranges::all_of(bars, [&](const Bar_c& bar) {
        return std::ranges::all_of(bar.Line(), [&](const Vector_c& end) {
            return std::abs(Dot(end - from, normal)) < flat && Distance(end, from) < longest &&
                   std::ranges::any_of(bars, [&](const Bar_c& next) {
                       return &next != &bar && geometry::DistanceOfSegments(end, end, next.Line()[0], next.Line()[1]) <
                                                   (size(bar) + size(next)) / 2 + touching;
                   });
        });
    });
}

// Do they come in one piece? All that touches them is looked at, up to a number beyond which only what a lorry takes whole is one: a grille
// has hundreds of bars. Nothing: the whole is too large, and can't be parted. The workshop welds a leaf all the same.
enum Parting_e { Anyhow, AsAWhole };
std::optional<bool> comeTogether(const Ids_t& tubes, Load_e kind, Parting_e how = Anyhow) {
    constexpr double touching = 10, longest = 14'100;  // across the corners of a load
    constexpr int unparted = 0;
    Pieces_t ofCall, &pieces = knownPieces ? (*knownPieces)[kind] : ofCall;
    const auto areInOne = [&]() -> std::optional<bool> {
        if (std::ranges::any_of(tubes, [&](int id) { return pieces.at(id).first == unparted; }))
            return how == Anyhow && pieces.at(tubes[0]).isWhole ? std::optional(true) : std::nullopt;
        return std::ranges::all_of(
            tubes, [&](int id) { return pieces.at(id).first == pieces.at(tubes[0]).first && (how == Anyhow || pieces.at(id).isWhole); });
    };
    if (std::ranges::all_of(tubes, [&](int id) { return pieces.contains(id); })) return areInOne();
    Ids_t found = tubes;
    std::unordered_map<int, size_t> places;
    for (size_t i = 0; i < found.size(); ++i) places.emplace(found[i], i);
    std::vector<Freight_s> freight;
    Touching_t touches;
    geometry::Extrema_c whole;
    const auto isTooLarge = [&] { return found.size() > MostFreight && Distance(whole.min, whole.max) > longest; };
    for (size_t i = 0; i < found.size() && !isTooLarge(); ++i) {
        const Bar_c bar(found[i]);
        for (const Vector_c& p : bar.Line()) whole.Add(p);
        freight.push_back({bar.Line(), read<db_part_s>(found[i])->assemblyNumber.prefix, Model_i::Get()->GetAssemblyOf(found[i])});
        geometry::Extrema_c around = bar.Box();
        around.Grow(std::max(bar.Chord().height, bar.Chord().width) / 2 + touching);
        const auto addNext = [&](int id) {
            const auto known = places.find(id);
            if (known != places.end() && known->second <= i) return;
            if (known == places.end()) found.push_back(id);
            touches.emplace_back(i, places.emplace(id, found.size() - 1).first->second);
        };
        for (const int id : Model_i::Get()->ObjectsInBox(around)) {
            if (kind == RAILING) {
                if (const Bar_c next(comesAsRailing(id) ? id : 0); next && touch(bar, next)) addNext(id);
            } else if (IsRod(id)) {
                const Ids_t joined = tubesJoinedBy(id);
                if (has(joined, found[i])) std::ranges::for_each(joined, addNext);
            } else if (IsTube(id)) {
                if (const Bar_c next(id); next && touch(bar, next)) addNext(id);
            }
        }
    }
    std::vector<size_t> parted = isTooLarge() ? std::vector<size_t>() : PiecesForLorry(freight, touches, kind);
    const bool isParted = std::ranges::adjacent_find(parted, std::not_equal_to()) != parted.end();
    if (kind == FRAME && isParted && std::ranges::all_of(found, comesAsRailing)) parted.clear();  // which has its own way to part
    std::set<size_t> torn;                                                                        // not only at splices
    for (const auto& [one, other] : parted.empty() ? Touching_t() : touches)
        if (parted[one] != parted[other] && !areInOneLine(found[one], found[other])) torn.insert({parted[one], parted[other]});
    const bool isOneLeaf = parted.empty() && kind != RAILING && !isTooLarge() && isLeaf(found);
    for (size_t i = 0; i < found.size(); ++i)
        pieces.insert_or_assign(
            found[i], parted.empty() ? FramePiece_s{unparted, isOneLeaf} : FramePiece_s{found[parted[i]], !torn.contains(parted[i])});
    return areInOne();
}

// Where the frame on which a railing stands can't be parted with it, the railing comes alone.
bool comeInOnePiece(int one, int other) {
    const bool isRailing = comesAsRailing(one) && comesAsRailing(other);
    const std::optional<bool> whole = IsTube(one) && IsTube(other) ? comeTogether({one, other}, FRAME) : std::nullopt;
    return whole || !isRailing ? whole.value_or(true) : comeTogether({one, other}, RAILING).value_or(true);
}

bool goesOnBeyond(int id, const PartAxes_s& bar, const Vector_c& near) {
    const bool atEnd = &EndNear(bar, near) == &bar.frame.start;
    const Vector_c &far = atEnd ? bar.frame.end : bar.frame.start, outward = atEnd ? bar.frame.x : -bar.frame.x;
    geometry::Extrema_c around;
    around.Add(far);
    around.Grow(EndGap);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int next) {
        PartAxes_s axes;
        return next != id && IsTube(next) && IsBarAt(next, far, axes) && GoesOnAs(bar, outward, axes);
    });
}

// Splice plates would stand in the post under the ridge of a truss. The site joins one that is too long for a lorry where its chord is
// drawn in more pieces.
bool isRidgeOverPost(int one, const PartAxes_s& a, int other, const PartAxes_s& b, const Vector_c& ridge) {
    constexpr double near = 20;
    if (!IsTube(one) || !IsTube(other)) return false;
    geometry::Extrema_c around;
    around.Add(ridge);
    around.Grow(near);
    const bool hasPost = std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        PartAxes_s post;
        return id != one && id != other && IsTube(id) && IsBar(id, post) && IsColumn(post) &&
               Distance(EndNear(post, ridge), ridge) < near && IsOfTruss(one, id);
    });
    return hasPost && (goesOnBeyond(one, a, ridge) || goesOnBeyond(other, b, ridge) || comeTogether({one, other}, FRAME).value_or(false));
}

// As a rail along a truss does. At a chord they end.
bool runsPastWebs(int id, const PartAxes_s& own) {
    constexpr double touching = 20;
    if (!IsRail(id, own) || IsColumn(own) || !ChordAlong(id, own)) return false;
    geometry::Extrema_c around;
    around.Add(own.frame.start);
    around.Add(own.frame.end);
    around.Grow(own.width);
    return std::ranges::none_of(Model_i::Get()->ObjectsInBox(around), [&](int other) {
        PartAxes_s web;
        if (other == id || !IsBar(other, web) || geometry::Length(Cross(web.frame.x, own.frame.x)) < 0.1) return false;
        return std::min(Outside(web.frame.start, own), Outside(web.frame.end, own)) < touching;
    });
}

// The bend of a rail of whatever section, which goes on in that: plates would stand in it.
bool isBendOfRail(int one, int other) {
    constexpr double widest = 110;
    const Bar_c a(one), b(other);
    const bool isBend = (a.Line().size() > 2) != (b.Line().size() > 2);
    return isBend && std::max(a.Chord().height, a.Chord().width) < widest &&
           read<db_part_s>(one)->profile == read<db_part_s>(other)->profile;
}

// An edge beam, or the chord of a truss: webs end at it, and lead to the other chord. Another rail of the same frame is none.
bool mayCarryRail(int chord) {
    constexpr double near = 20;
    const Bar_c bar(chord);
    if (!bar || !IsRail(chord, bar.Chord())) return bool(bar);
    const PartAxes_s& axes = bar.Chord();
    geometry::Extrema_c around = bar.Box();
    around.Grow(near);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        PartAxes_s web;
        if (id == chord || !IsTube(id) || !IsBar(id, web)) return false;
        const auto endsAtIt = [&](const Vector_c& end) {
            const double along = Dot(end - axes.frame.start, axes.frame.x);
            return Outside(end, axes) < near && along > EndGap && along < Distance(axes.frame.start, axes.frame.end) - EndGap;
        };
        return (endsAtIt(web.frame.start) || endsAtIt(web.frame.end)) && IsOfTruss(chord, id);
    });
}

// That leads to another leg, as in a tower. Upright columns that only braces and other beams join stand in a building.
bool hasRail(int leg) {
    constexpr double level = 0.02;
    const Bar_c own(leg);
    geometry::Extrema_c around = own.Box();
    around.Grow(EndGap);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        PartAxes_s rail;
        if (id == leg || !IsTube(id) || !IsBar(id, rail) || std::abs(rail.frame.x.z) > level) return false;
        const auto ends = [&](const Vector_c& end, const Vector_c& outward) {
            const std::optional<Support_s> support = SupportOf(id, rail, end, outward);
            PartAxes_s other;
            return support && IsTube(support->id) && IsBar(support->id, other) && IsColumn(other) ? support->id : 0;
        };
        const int from = ends(rail.frame.start, -rail.frame.x), to = ends(rail.frame.end, rail.frame.x);
        return from && to && (from == leg || to == leg);
    });
}

}  // namespace

PartedFrames_c::PartedFrames_c() : outer(std::exchange(knownPieces, &pieces)) {}
PartedFrames_c::~PartedFrames_c() { knownPieces = outer; }

bool AreOfPortableFrame(int main, const Ids_t& secondaries, bool areEndToEnd) {
    constexpr double parallel = 0.01;
    PartAxes_s own, other;
    const auto mayBeWelded = [](int id) { return IsTube(id) || IsRod(id); };
    if (!IsTube(main) || secondaries.empty() || !std::ranges::all_of(secondaries, mayBeWelded)) return false;
    if (!IsBar(main, own) || !IsBar(secondaries[0], other)) return false;
    if (const int chord = IsColumn(own) && IsRail(secondaries[0], other) ? ChordAlong(secondaries[0], other) : 0;
        chord > 0 && mayCarryRail(chord))
        return true;  // it comes with its truss
    if (geometry::Length(Cross(own.frame.x, other.frame.x)) < parallel) return false;
    const auto isLink = [](int id) {  // to a beam, which is there already. Between columns the whole frame is put in
        PartAxes_s bar;
        if (!IsBar(id, bar)) return true;
        const auto endsAtOther = [&](const Vector_c& end, const Vector_c& outward) {
            const std::optional<Support_s> support = SupportOf(id, bar, end, outward);
            PartAxes_s other;
            if (!support || IsTube(support->id) || !IsBarAt(support->id, end, other)) return support && !IsTube(support->id);
            const double height = other.frame.start.z + other.frame.x.z * Dot(end - other.frame.start, other.frame.x);
            const bool liesOnIt = support->framing == BEAM_TO_BEAM_FLANGE && height > end.z;  // as a purlin, which comes later
            return !IsColumn(other) && !liesOnIt;
        };
        return endsAtOther(bar.frame.start, -bar.frame.x) || endsAtOther(bar.frame.end, bar.frame.x);
    };
    if (std::ranges::any_of(secondaries, isLink)) return false;
    Ids_t tubes{main};
    for (const int id : secondaries)
        for (const int tube : IsRod(id) ? tubesJoinedBy(id) : Ids_t{id}) addOnce(tubes, tube);
    return comeTogether(tubes, areEndToEnd ? FRAME : LADDER).value_or(false);  // nobody welds the rungs of a ladder on site
}

bool IsTrestle(int leg, int brace) {
    return AreOfPortableFrame(leg, {brace}) && IsTube(brace) && comeTogether({leg, brace}, FRAME, AsAWhole).value_or(false) &&
           (EndsAtLeaningColumn(brace, leg) || hasRail(leg));
}

bool ComeApart(int one, int other) { return comesAsRailing(one) && comesAsRailing(other) && !comeInOnePiece(one, other); }

bool AreTooLargeTogether(int one, int other) {
    const Bar_c a(one), b(other);
    return a && b && !FitOnLorry({{a.Line(), {}}, {b.Line(), {}}});
}

bool IsOfLargeLeaf(int id) {
    const Bar_c bar(IsTube(id) ? id : 0);
    if (!bar || !IsRail(id, bar.Chord())) return false;
    std::optional<PartedFrames_c> own;
    if (!knownPieces) own.emplace();
    comeTogether({id}, FRAME);
    const FramePiece_s& piece = (*knownPieces)[FRAME].at(id);
    return !piece.first && piece.isWhole;
}

bool IsOfLargeFrame(int id) {
    std::vector<Freight_s> tubes, all;  // a climbing truss lies on the lorry along its chords, tubes or not
    for (const int member : MembersOf(Model_i::Get()->GetAssemblyOf(id)))
        if (const Bar_c bar(member); bar) {
            all.push_back({bar.Line(), {}});
            if (IsTube(member)) tubes.push_back(all.back());
        }
    return tubes.size() > 1 && std::ranges::all_of(tubes, FitsOnLorry) && !FitOnLorry(tubes, LADDER) && !FitOnLorry(all, LADDER);
}

bool IsRailTooLarge(int id) {
    const Bar_c bar(id);
    return bar && !FitsOnLorry({bar.Line(), {}}) && (BelongsToRailing(id) || runsPastWebs(id, bar.Chord()));
}

EndToEnd_e AreWeldedEndToEnd(int one, int other) {
    constexpr double leastOfRail = 10 * M_PI / 180, least = M_PI / 180, level = 0.02;
    PartAxes_s a, b;
    if (!IsBar(one, a) || !IsBar(other, b)) return NOT_WELDED;
    const auto fromOther = [&b](const Vector_c& end) { return Distance(end, EndNear(b, end)); };
    const Vector_c& at = fromOther(a.frame.start) < fromOther(a.frame.end) ? a.frame.start : a.frame.end;
    const auto falls = [&at](const PartAxes_s& bar) {
        return (&EndNear(bar, at) == &bar.frame.start ? bar.frame.x.z : -bar.frame.x.z) < -level;
    };
    if (falls(a) && falls(b)) return isRidgeOverPost(one, a, other, b, at) ? WELDED_IN_SHOP : NOT_WELDED;
    const double turn = std::acos(std::min(std::abs(Dot(a.frame.x, b.frame.x)), 1.0));
    if (!IsTube(one) || !IsTube(other)) {
        if (isBendOfRail(one, other)) return AreTooLargeTogether(one, other) ? WELDED_ON_SITE : WELDED_IN_SHOP;
        return IsKneeOfStringer(one, a, other, b) ? WELDED_IN_SHOP : NOT_WELDED;
    }
    if (!IsRail(one, a) || !IsRail(other, b)) return turn > least && AreOfPortableFrame(one, {other}, true) ? WELDED_IN_SHOP : NOT_WELDED;
    if (IsRailOfLadder(one, a) && IsRailOfLadder(other, b)) return WELDED_IN_SHOP;
    if (turn <= leastOfRail) {
        if (!IsOverPost(at, a) && !(IsHandRail(one, a) && IsHandRail(other, b))) return NOT_WELDED;
        const int along = ChordAlong(one, a);
        if (along < 0 || along != ChordAlong(other, b)) return WELDED_ON_SITE;  // where the trusses are joined
    }
    return comeInOnePiece(one, other) ? WELDED_IN_SHOP : WELDED_ON_SITE;
}

}  // namespace model::objects
