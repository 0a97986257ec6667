/*
 * Decides how two parts of an analysis model are to be joined, and whether they are fastened to
 * each other in the structure. Joins_c first gathers the single connections, the attributes of the
 * parts and the rules. Of then lays these over one another for a pair, the more specific last, to
 * give status, distance and hinges. Filters are answered by a callback, and the answers are kept
 * in the object. Apart from it, areTied follows bolts, welds and joints.
 */
#include "calvix/connectivity.h"

#include <algorithm>
#include <iterator>
#include <ranges>

#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/records/component.h"

namespace analysis {

namespace {

// Makes a pair the same whichever part is named first, as the keys of own, wanted and refused
// require.
std::pair<int, int> ordered(int a, int b) { return std::minmax(a, b); }

template <class T>
T attributeOf(int part, const char* name) {
    // A missing part, a missing attribute and a value of another type all give the default, such
    // as 0 or an empty text.
    const model::store::Object_s* const row = db().Find(part);
    const model::store::Value_t* const value = row ? row->Attribute(name) : nullptr;
    return value && std::holds_alternative<T>(*value) ? std::get<T>(*value) : T();
}

// The long gusset of a brace is also welded to the beam beside it. The brace still meets the column.
bool isOfPlateBeside(int weld, const Ids_t& parts) {
    const model::store::Object_s* const row = db().Find(weld);
    const auto* const joint = row && row->father ? db().Get<db_joint_c_tag>(row->father) : nullptr;
    // A part is made by the joint if it has the same father as the weld.
    const auto isMade = [&](int part) { return db().Find(part) && db().Find(part)->father == row->father; };
    const auto isBeside = [&](int part) { return part != joint->main && !std::ranges::count(joint->secondaries, part) && !isMade(part); };
    return joint && std::ranges::any_of(parts, isMade) && std::ranges::any_of(parts, isBeside);
}

Ids_t heldWith(int part) {
    model::Model_i& library = *state().model;
    Ids_t held;
    for (const int bolts : library.GetBolts(part)) std::ranges::copy(library.GetConnection(bolts).parts, std::back_inserter(held));
    for (const int weld : library.GetWelds(part))
        if (const Ids_t parts = library.GetConnection(weld).parts; !isOfPlateBeside(weld, parts))
            std::ranges::copy(parts, std::back_inserter(held));
    // A main part is held with all its secondaries, but a secondary only with the main part, not
    // with the other secondaries.
    for (const int id : db().Referrers(part, DB_JOINT)) {
        const auto* joint = db().Get<db_joint_c_tag>(id);
        if (joint && joint->main == part) std::ranges::copy(joint->secondaries, std::back_inserter(held));
        if (joint && joint->main != part) held.push_back(joint->main);
    }
    std::erase(held, part);
    return held;
}

}  // namespace

bool areTied(int part, int other) {
    constexpr double longestFitting = 500;
    const Ids_t held = heldWith(part), others = heldWith(other);
    // Two parts are tied directly, or through a part that both are held with, if that is shorter
    // than 500. A plate of 300 ties them; a column of 3000 that both meet does not.
    return std::ranges::count(held, other) > 0 || std::ranges::any_of(held, [&](int id) {
               return std::ranges::count(others, id) > 0 && state().model->GetLength(id) < longestFitting;
           });
}

Joins_c::Joins_c(const db_analysis_model_s& of) : model(of) {
    for (const PartConnection_s& connection : model.connections) {
        own[ordered(connection.a, connection.b)] = &connection;
        if (connection.status == CONNECTION_ALWAYS) wanted.insert(ordered(connection.a, connection.b));
    }
    for (const int part : model.parts) {
        if (attributeOf<int>(part, onlyThoseAttribute)) exclusive.insert(part);
        // Positive identifiers ask for a join and negative ones refuse it: 40 on part 12 wants the
        // pair 12 and 40, -40 refuses it. A pair with a connection of its own ignores the
        // attribute.
        for (const int other : ReadConnectedParts(attributeOf<std::string>(part, connectedPartsAttribute)))
            if (const auto pair = ordered(part, std::abs(other)); !own.contains(pair)) (other > 0 ? wanted : refused).insert(pair);
    }
    for (const ConnectivityRule_s& rule : model.connectivityRules) farthest = std::max(farthest, rule.distance);
    hasAny = !own.empty() || !wanted.empty() || !refused.empty() || !exclusive.empty() || !model.connectivityRules.empty();
}

bool Joins_c::Passes(const std::string& filter, int part) {
    const auto [known, isNew] = passes.try_emplace({filter, part}, false);
    // Without the callback no part passes, so no rule with a filter applies.
    if (isNew) known->second = state().callbacks.passesFilter && state().callbacks.passesFilter(filter, part);
    return known->second;
}

std::vector<const ConnectivityRule_s*> Joins_c::RulesFor(int part, int other) {
    std::vector<const ConnectivityRule_s*> matching;
    // A rule fits either way round. The order of the model is kept, as the last match wins in Of.
    for (const ConnectivityRule_s& rule : model.connectivityRules)
        if ((Passes(rule.group1, part) && Passes(rule.group2, other)) || (Passes(rule.group1, other) && Passes(rule.group2, part)))
            matching.push_back(&rule);
    return matching;
}

const PriorityRule_s* Joins_c::PriorityOf(int part) {
    for (const PriorityRule_s& rule : std::views::reverse(model.priorityRules))
        if (part && Passes(rule.group, part)) return &rule;
    return nullptr;
}

Join_s Joins_c::Of(int part, int other) {
    Join_s join;
    if (!hasAny || !part || !other || part == other) return join;
    // Index 0 of hinges is for part and 1 for other. isTurned says that the source names them the
    // other way round, so LINKAGE_PIN_1 then sets index 1. Values outside the range change
    // nothing.
    const auto link = [&join](int linkage, bool isTurned) {
        if (linkage < LINKAGE_MERGE || linkage > LINKAGE_BOTH_PINS) return;
        join.isMerged |= linkage == LINKAGE_MERGE;
        join.isLinked |= linkage != LINKAGE_MERGE;
        join.hinges[isTurned] |= linkage == LINKAGE_PIN_1 || linkage == LINKAGE_BOTH_PINS;
        join.hinges[!isTurned] |= linkage == LINKAGE_PIN_2 || linkage == LINKAGE_BOTH_PINS;
    };
    const auto pair = ordered(part, other);
    const auto found = own.find(pair);
    const PartConnection_s* const connection = found == own.end() ? nullptr : found->second;
    if (connection) {
        link(connection->linkageA, connection->a != part);
        link(connection->linkageB, connection->a != part);
    }
    if (const auto rules = RulesFor(part, other); !rules.empty()) {
        const ConnectivityRule_s& rule = *rules.back();
        join.status = rule.status;
        join.distance = std::max(rule.distance, 0.0);
        const bool isTurned = !(Passes(rule.group1, part) && Passes(rule.group2, other));
        // The linkage of a rule counts only where the connection itself gave none.
        if (!join.isMerged && !join.isLinked) {
            link(rule.linkage1, isTurned);
            link(rule.linkage2, isTurned);
        }
    }
    // Later lines outrank earlier ones: rule, exclusive part, refusal, wish, then the pair's own
    // connection unless it is automatic. If part 12 lists 40 and part 40 lists -12, the wish wins.
    if (exclusive.contains(part) || exclusive.contains(other)) join.status = CONNECTION_NEVER;
    if (refused.contains(pair)) join.status = CONNECTION_NEVER;
    if (wanted.contains(pair)) join.status = CONNECTION_ALWAYS;
    if (connection && connection->status != CONNECTION_AUTOMATIC) join.status = connection->status;
    // A link excludes merging, so where both were asked for, the link stays.
    join.isMerged &= !join.isLinked;
    return join;
}

}  // namespace analysis
