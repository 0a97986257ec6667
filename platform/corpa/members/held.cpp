/*
 * Answers whether two parts of the model are already connected, and through what. The evidence
 * comes from the components that both parts share and from the parts that their bolts and welds
 * name. AreJoined asks the components first, then direct bolts and welds, and last looks for
 * pieces held by both near the bar's end. The HangTogether functions follow the same links from
 * part to part through Chain_c, until they meet the other part or run out. No state is kept
 * between calls.
 */
#include "corpa/members/held.h"

#include <algorithm>
#include <functional>
#include <unordered_set>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/co_bolt.h"
#include "corpa/records/component.h"

using geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

// Of the pieces that hold a bar and its support at the bar's end, those that join them. A bar that leans against its support is a brace:
// its gusset does. A beam's end plate or cleat is about as high as the beam. What lies above it, below it or flat at its side holds others.
bool joins(const geometry::Extrema_c& piece, const PartAxes_s& bar, const Vector_c& end, bool mayLieFlat) {
    // The whole box of the piece has to stay within Reach of the end in all six directions, so its
    // size counts as well as its distance.
    constexpr double Reach = 10 * EndGap;  // a floor that lies on both joins neither
    const Vector_c low = piece.min - end, high = piece.max - end, &x = bar.frame.x;
    if (std::max({-low.x, -low.y, -low.z, high.x, high.y, high.z}) >= Reach) return false;
    if (mayLieFlat) return true;
    // The bar fills a band of its half depth above and below its axis, taken at the middle of the
    // piece, as a sloping bar is higher or lower there. The shared height must be a quarter of the
    // depth: with a level bar 200 deep, a cleat from 70 below to 70 above shares 140 and passes
    // the 50 needed, while a plate on top, from 100 to 110, shares 0.
    const double half = HalfDepth(bar, {0, 0, 1}), axis = Dot((low + high) * 0.5, x) * x.z;  // above the end, where the piece is
    return std::min(high.z, axis + half) - std::max(low.z, axis - half) >= half / 2;
}

bool isPlateHeldBy(int id, const Ids_t& others) {  // as a lug by a gusset
    const auto isPlate = [](int part) { return Model_i::Get()->IsPlate(part); };
    return isPlate(id) && std::ranges::any_of(HeldWith(id), [&](int other) { return has(others, other) && isPlate(other); });
}

// Of a plate that lies flat: it holds nothing else, and is bolted. One welded to both may wait for a brace.
bool isCleatBetween(int id, int one, int other) {
    // Exactly these two may hang on it by hand. With a third part the size is 3, and the height
    // test of joins applies again.
    const Ids_t held = HeldByHand(id);
    return Model_i::Get()->IsPlate(id) && !db().Referrers(id, DB_SCREW).empty() && held.size() == 2 && has(held, one) && has(held, other);
}

// By a plate there that somebody has joined to another bar: a brace needs but one gusset.
bool hasOwnGusset(int brace, const PartAxes_s& own, const Vector_c& end) {
    return std::ranges::any_of(HeldByHand(brace), [&](int plate) {
        geometry::Extrema_c box;
        const auto isOtherBar = [brace](int id) {
            PartAxes_s bar;
            return id != brace && IsBar(id, bar);
        };
        return Model_i::Get()->IsPlate(plate) && Model_i::Get()->GetExtrema(plate, 3, box) && joins(box, own, end, true) &&
               std::ranges::any_of(HeldByHand(plate), isOtherBar);
    });
}

Ids_t heldBy(int part, const std::function<bool(int)>& counts) {  // by those of its bolts and welds
    Ids_t held;
    for (const int type : {DB_SCREW, DB_WELDING})
        for (const int connector : db().Referrers(part, type))
            for (const int other : counts(connector) ? Model_i::Get()->GetConnection(connector).parts : Ids_t())
                if (other != part && (type == DB_WELDING || MayJoin(connector, part, other))) addOnce(held, other);
    return held;
}

// Of what it holds, step by step; with a place only by what holds it there
class Chain_c {
public:
    // found is both the result and the queue: what lies before next has been followed, the rest
    // still waits. known holds the same parts for quick lookup. The place is kept as a pointer, so
    // it must outlive the chain.
    explicit Chain_c(int first, const geometry::Extrema_c* place = nullptr) : found{first}, known{first}, place(place) {}
    bool IsAtEnd() const { return next == found.size(); }
    size_t Size() const { return found.size(); }
    bool Has(int part) const { return known.contains(part); }
    void GoOn() {
        // A copy, not a reference: take appends to found and may move its storage.
        const int part = found[next++];
        for (const int other : heldBy(part, [this](int connector) { return isThere(connector); })) take(other);
        for (const int component : Model_i::Get()->GetComponents(part)) {
            const auto* joint = HasFailed(component) ? nullptr : read<db_joint_c_tag>(component);
            if (!joint || !isThere(component)) continue;
            take(joint->main);
            for (const int other : joint->secondaries) take(other);
        }
    }

private:
    // Without a place every connector and component counts. With one, the holder's own box must
    // overlap it, however far its parts reach, and bolts that are holes only hold nothing.
    bool isThere(int holder) const {
        constexpr int globalWithMembers = 5, holesOnly = 6;
        geometry::Extrema_c box;
        const auto* const bolts = place ? read<db_bolt_s>(holder) : nullptr;
        if (bolts && coBolt_c::TestStructure(bolts->structure, holesOnly)) return false;
        return !place || (Model_i::Get()->GetExtrema(holder, globalWithMembers, box) && box.Overlaps(*place));
    }
    // A part enters the queue only once, which ends the walk even where connections form a ring.
    void take(int part) {
        if (typeOf(part) == DB_PART && known.insert(part).second) found.push_back(part);
    }
    Ids_t found;
    std::unordered_set<int> known;
    const geometry::Extrema_c* place;
    size_t next = 0;
};

}  // namespace

Ids_t HeldWith(int part) {
    return heldBy(part, [](int) { return true; });
}

bool IsOutdated(int component) {
    const auto* joint = read<db_joint_c_tag>(component);
    if (!joint || joint->joint_no <= 0 || joint->definition || joint->status == 0) return false;
    const auto entersMain = [&](int id) {
        const db_bolt_s* bolts = read<db_bolt_s>(id);
        return bolts && has(bolts->parts, joint->main);
    };
    // ComponentFailed is enough here even if the component has left objects behind, a case in
    // which HasFailed says no. So callers ask both.
    return joint->status == ComponentFailed || (IsTube(joint->main) && std::ranges::any_of(db().Children(component), entersMain));
}

bool AreJoined(int a, const PartAxes_s& own, const Vector_c& end, int b) {
    const Ids_t ofA = Model_i::Get()->GetComponents(a), ofB = Model_i::Get()->GetComponents(b);
    bool isOld = false;
    for (const int id : ofA) {
        if (!has(ofB, id) || HasFailed(id)) continue;
        if (!IsOutdated(id)) return true;
        isOld = true;
    }
    // Has to come before the bolts and welds: HeldWith would count those that the outdated
    // component still has and report a joint.
    if (isOld) return false;
    const Ids_t heldByA = HeldWith(a);
    if (has(heldByA, b)) return true;
    PartAxes_s support;
    if (heldByA.empty() || !IsBarAt(b, end, support)) return false;
    const bool leans = Leans(a, own, b, support);
    if (leans && hasOwnGusset(a, own, end)) return true;
    const Ids_t heldByB = HeldWith(b);
    // The piece must hang on both sides, directly or through a second plate, and sit at this end.
    // A part that holds both elsewhere proves nothing here.
    return std::ranges::any_of(heldByA, [&](int id) {
        geometry::Extrema_c box;
        return (has(heldByB, id) || isPlateHeldBy(id, heldByB)) && Model_i::Get()->GetExtrema(id, 3, box) &&
               joins(box, own, end, leans || isCleatBetween(id, a, b));
    });
}

bool IsCarriedAt(int id, const PartAxes_s& own, bool atEnd) {
    return std::ranges::any_of(Model_i::Get()->GetComponents(id), [&](int component) {
        const auto* joint = read<db_joint_c_tag>(component);
        PartAxes_s main;
        if (!joint || !has(joint->secondaries, id) || HasFailed(component) || IsOutdated(component) ||
            !IsBarAt(joint->main, atEnd ? own.frame.end : own.frame.start, main))
            return false;
        // The member must meet the main part with the end asked for, and that must be the nearer
        // one. If both are equally far away, neither counts; a member that crosses the main part
        // doesn't end there.
        const double atStart = Outside(own.frame.start, main), there = Outside(own.frame.end, main);
        const bool isThisEnd = atEnd ? there < atStart : atStart < there;
        return isThisEnd && std::min(atStart, there) < 2 * EndGap && !CrossingOf(own, main, main.width / 2 + EndGap);
    });
}

bool HangTogether(int one, int other) {
    Chain_c chains[] = {Chain_c(one), Chain_c(other)};
    // A chain that has run out holds all that its start can reach, so it answers for both, and the
    // longer one need not be finished.
    while (!chains[0].IsAtEnd() && !chains[1].IsAtEnd()) {  // the shorter one first: what is loose has few parts
        const bool isSecond = chains[1].Size() < chains[0].Size();
        chains[isSecond].GoOn();
        if (chains[0].Has(other) || chains[1].Has(one)) return true;
    }
    return false;
}

bool HangTogetherIn(const geometry::Extrema_c& place, int one, int other) {
    Chain_c chain(one, &place);
    while (!chain.IsAtEnd() && !chain.Has(other)) chain.GoOn();
    return chain.Has(other);
}

bool AreHeldByPost(int one, int other, const Vector_c& end) {
    const Ids_t held = HeldWith(other);
    return std::ranges::any_of(HeldWith(one), [&](int post) {
        PartAxes_s axes;
        return has(held, post) && IsBarAt(post, end, axes) && IsColumn(axes) && Outside(end, axes) < EndGap;
    });
}

bool AreSplicedAt(const Vector_c& at, double near, int one, int other) {
    // Cosine of 120 degrees, between the directions away from the place: beams in line give -1 and
    // pass, a right-angled corner gives 0 and doesn't.
    constexpr double opposite = -0.5;
    PartAxes_s a, b;
    if (!IsBar(one, a) || !IsBar(other, b)) return false;
    if (Distance(EndNear(a, at), at) > near || Distance(EndNear(b, at), at) > near) return false;
    const auto away = [&at](const PartAxes_s& bar) { return Normalised((bar.frame.start + bar.frame.end) * 0.5 - at); };
    const Ids_t ofOther = Model_i::Get()->GetComponents(other);
    // Where both are secondaries of a third member, as two beams framed to one column, they are
    // joined to that member and not to each other.
    const bool isByThird = std::ranges::any_of(Model_i::Get()->GetComponents(one), [&](int id) {
        const auto* joint = read<db_joint_c_tag>(id);
        return joint && has(ofOther, id) && joint->main != one && joint->main != other;
    });
    return !isByThird && Dot(away(a), away(b)) < opposite && AreJoined(one, a, at, other);
}

Ids_t HeldByHand(int part) {
    Ids_t held;
    // Connectors with a father were made by a component and are left out. Unlike in heldBy,
    // MayJoin isn't asked for bolts.
    for (const int type : {DB_SCREW, DB_WELDING})
        for (const int connector : db().Referrers(part, type))
            for (const int other : find(connector)->father ? Ids_t() : Model_i::Get()->GetConnection(connector).parts)
                if (other != part) addOnce(held, other);
    return held;
}

Ids_t JoinedBeside(int part, int exceptBy, int beside, ByHand_e byHand) {
    constexpr int global = 3;
    constexpr double touching = 10;
    geometry::Extrema_c around;
    if (!Model_i::Get()->GetExtrema(beside, global, around)) return {};
    around.Grow(touching);
    const Ids_t inReach = Model_i::Get()->ObjectsInBox(around);
    const std::unordered_set<int> near(inReach.begin(), inReach.end());
    Ids_t joined;
    // Doesn't look for duplicates: a part that two components have in common is listed twice. The
    // steps by hand below check first.
    const auto take = [&](int id) {
        if (id != part && near.contains(id) && typeOf(id) == DB_PART) joined.push_back(id);
    };
    for (const int component : Model_i::Get()->GetComponents(part)) {
        if (component == exceptBy) continue;
        if (const auto* joint = read<db_joint_c_tag>(component)) {
            take(joint->main);
            for (const int id : joint->secondaries) take(id);
        }
        for (const int id : db().Children(component)) take(id);
    }
    if (byHand == ByComponentsAlone) return joined;
    const auto takeHeldBy = [&](int holder) {
        for (const int id : HeldByHand(holder))
            if (!has(joined, id)) take(id);
    };
    takeHeldBy(part);
    // Over a copy, since take appends to joined. It also keeps the search to one step: plates that
    // this loop adds aren't followed in turn.
    for (const int id : Ids_t(joined))
        if (Model_i::Get()->IsPlate(id)) takeHeldBy(id);
    return joined;
}

bool HasFailed(int component) { return Model_i::Get()->GetJointStatus(component) == ComponentFailed && db().Children(component).empty(); }

}  // namespace model::objects
