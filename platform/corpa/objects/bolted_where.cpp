/*
 * Decides whether bolts of connections are put in in the workshop or on site. While connections
 * are made, new bolts, parts with new welds and parts that changed their assembly are noted in
 * three static sets. PlaceBolts empties these and writes the place to the groups for which none is
 * ordered. It compares the assemblies as they are when it runs, so it has to come after the
 * connections are made.
 */
#include "corpa/objects/bolted_where.h"

#include <algorithm>
#include <set>
#include <utility>

#include "corpa/members/railings.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/own_values.h"
#include "corpa/objects/site_joints.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"

namespace model::objects {

namespace {

std::set<int> regrouped, welded, unplaced;  // parts, those with new welds, and groups of bolts

int assemblyOf(int part) {
    const db_part_s* one = read<db_part_s>(part);
    return one ? one->assembly : 0;
}

void takeRegrouped() {
    // Emptied before the loop, so that the set walked through can't change meanwhile.
    for (const int part : std::exchange(regrouped, {}))
        for (const int id : db().Referrers(part, DB_SCREW)) unplaced.insert(id);
}

}  // namespace

// Splices are made for the workshop unless the user says otherwise: that orders nothing for the rails of a railing.
static bool isUsualOfRails(const db_joint_c_tag& joint, int place) {
    constexpr int splice = 33, workshop = 1;
    return joint.joint_no == splice && place == workshop &&
           (BelongsToRailing(joint.main) || std::ranges::any_of(joint.secondaries, BelongsToRailing));
}

static bool isPlaceOrdered(int father, bool isWeld, const store::Object_s* connector) {
    const store::Object_s* component = find(father);
    const auto* joint = component ? dynamic_cast<const db_joint_c_tag*>(component->record.get()) : nullptr;
    if (!joint || joint->joint_no <= 0 || joint->definition) return true;  // drawn by hand, or not our component
    const store::Value_t ordered = joint->attributes.Get(isWeld ? "w1_wtype" : "assembly_type");
    const auto* place = std::get_if<int32_t>(&ordered);
    // An unset number is no order, nor is the usual value for the splice of a rail. A field that
    // the connector itself holds counts, too; a weld yet to be built has no row to ask.
    const bool isGiven = place && *place != AttributeBlock_c::UnsetInteger && !(isWeld && isUsualOfRails(*joint, *place));
    return isGiven || (connector && OwnFields(connector->attributes.get()).contains(isWeld ? "shop" : "assemblyType"));
}

bool IsPlaceOrdered(int connector) {
    const store::Object_s& row = *find(connector);
    return isPlaceOrdered(row.father, row.type == DB_WELDING, &row);
}

bool IsWeldOrdered(int component, int weld) { return isPlaceOrdered(component, true, find(weld)); }

void NoteNewBolts(int component) {
    for (const int id : db().Children(component))
        if (typeOf(id) == DB_SCREW)
            unplaced.insert(id);
        else if (const db_weld_s* weld = read<db_weld_s>(id))
            welded.insert(weld->main);
}

void NoteRegrouped(int part) { regrouped.insert(part); }
bool HasUnplacedBolts() { return !regrouped.empty() || !welded.empty() || !unplaced.empty(); }

void ForgetUnplacedBolts() {
    regrouped.clear();
    welded.clear();
    unplaced.clear();
}

void PlaceBolts() {
    // Regrouped parts have their welds looked at as well. They also stay in their own set, from
    // which takeRegrouped gets their bolts.
    welded.insert(regrouped.begin(), regrouped.end());
    PartAtWelds(std::exchange(welded, {}));
    takeRegrouped();
    PartAtBolts(unplaced);
    // Again, for parts noted as regrouped since the first time.
    takeRegrouped();
    for (const int id : std::exchange(unplaced, {})) {
        const db_bolt_s* bolts = read<db_bolt_s>(id);
        if (!bolts || bolts->parts.size() < 2 || AreAnchors(*bolts) || IsPlaceOrdered(id)) continue;
        const int first = assemblyOf(bolts->parts[0]);
        // One assembly has to hold all parts. A part without any gives 0, so a group whose first
        // part has none goes on site.
        const bool isInShop = first && std::ranges::all_of(bolts->parts, [&](int part) { return assemblyOf(part) == first; });
        if (bool(bolts->assemblyType) == isInShop) continue;
        db_bolt_s placed = *bolts;
        placed.assemblyType = isInShop;
        db().Update(placed);
    }
}

}  // namespace model::objects
