/*
 * Answers template fields for a bolt group, seen as bolts, nuts, washers, holes or studs, all
 * under the id of the group. Each class answers the names it knows and hands the others to the
 * bolts, whose table reads the group's values or asks the related assembly and parts. Nuts and
 * washers go through AnswerOfItem, which turns a digit at the end of a name into an index for the
 * model. GetKinds sorts them by standard, and an object made with one of these kinds then answers
 * for that kind alone.
 */
#include "reports/content/objects/tpl_bolt.h"

#include <algorithm>

#include "base/model_library.h"
#include "corpa/inquire/content_value.h"
#include "corpa/objects/co_bolt.h"
#include "corpa/records/connectors.h"
#include "corpa/store/store.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "indexa/bolts.h"

namespace {

using Q = const tplQuestion_s&;

tplAnswer_t valueOf(Q q, std::string_view name, int index = 0) { return model::GetContentValue("BOLT", q.id, name, index); }
int related(Q q, std::string_view name, int index = 0) { return tplTypedValueToInt(valueOf(q, name, index).value_or(0)); }

// A distance that the model doesn't have is shown as 0, not as a missing value.
tplAnswer_t edgeDistance(Q q) { return valueOf(q, q.name).value_or(0.0); }
tplAnswer_t ofAssembly(Q q) { return tplAskContent("ASSEMBLY", related(q, "ASSEMBLY"), q.name); }

// The example gives the head "SECONDARY_2" and index 2. A head without a readable number falls
// back to index 0.
tplAnswer_t secondary(Q q) {  // "SECONDARY_2.WEIGHT"
    const std::string_view head = q.name.substr(0, q.name.find('.'));
    return tplAskContent("PART", related(q, "SECONDARY", tools::ReadInteger(head.substr(head.find('_') + 1)).value_or(0)), q.rest);
}

// The hole, nut and washer fields pass on the same id, as these are views of one group. ofAssembly
// hands over the whole name, since the assembly itself reads the phase between the brackets.
const tplFields_c fields{
    {"ASSEMBLY_POS", ofAssembly},
    {"EDGE_DISTANCE", edgeDistance},
    {"EDGE_DISTANCE_MIN", edgeDistance},
    {"BOLT_EDGE_DISTANCE", edgeDistance},
    {"BOLT_EDGE_DISTANCE_MIN", edgeDistance},
    {"BOLT_FULL_NAME", [](Q q) { return valueOf(q, "NAME_FULL"); }},
    {"SCREW_NAME_SHORT", [](Q q) { return valueOf(q, "NAME_FULL"); }},
    {"BOLT_SHORT_NAME", [](Q q) { return valueOf(q, "NAME_SHORT"); }},
    {"OBJECT_LOCKED", tplField::AttributeText},
    {"OWNER", tplField::History},
    {"PROFILE*", [](Q q) { return valueOf(q, "PROFILE"); }},
    {"HOLE.*", [](Q q) { return tplAskContent("HOLE", q.id, q.rest); }},
    {"NUT.*", [](Q q) { return tplAskContent("NUT", q.id, q.rest); }},
    {"WASHER.*", [](Q q) { return tplAskContent("WASHER", q.id, q.rest); }},
    {"ASSEMBLY.*", [](Q q) { return tplAskContent("ASSEMBLY", related(q, "ASSEMBLY"), q.rest); }},
    {"SECONDARY_*", secondary},
    {"MAIN_PART.*", [](Q q) { return tplAskContent("PART", related(q, "MAIN_PART"), q.rest); }},
    {"USERDEFINED.*", tplField::UserDefined},
    {"NUMBER_IN_PHASE(*", ofAssembly},
};

std::string_view without(std::string_view prefix, std::string_view name) {
    return name.starts_with(prefix) ? name.substr(prefix.size()) : name;
}
bool isAmong(std::string_view name, std::initializer_list<std::string_view> names) { return std::ranges::count(names, name); }

}  // namespace

tplAnswer_t tplBolt_c::Answer(std::string_view name) {
    if (name.starts_with("SCREW_HOLE_DIAMETER") || name.starts_with("SCREW_DIAMETER"))
        logPrintf(1, "Deprecated report field : %s\n", std::string(name).c_str());
    // tplHole_c answers these three names without coming back to the bolts, so the question can't
    // go round in circles.
    if (isAmong(name, {"SCREW_HOLE_DIAMETER", "SCREW_HOLE_DIAMETER_X", "SCREW_HOLE_DIAMETER_Y"}))
        return tplAskContent("HOLE", GetId(), name);
    return Lookup(fields, "BOLT", name);
}

// The class is named to avoid the virtual call: for nuts and washers that would lead back to
// AnswerOfItem and never end.
tplAnswer_t tplBolt_c::AnswerOfBolts(std::string_view name) { return tplBolt_c::Answer(without("BOLT.", name)); }

tplAnswer_t tplBolt_c::AnswerOfItem(std::string_view name, std::initializer_list<int> selectors) {
    // "WEIGHT2" gives 1, the second selector: 4 for washers, 1 for nuts. A last character other
    // than a digit in range, '0' included, gives a number beyond the selectors, and the name then
    // stays whole.
    const size_t digit = name.empty() ? selectors.size() : size_t(name.back() - '1');
    const bool isChosen = digit < selectors.size();
    // The result points into `name`, not into the temporary prefix, so it stays valid after this
    // line. "NUT_WEIGHT2" becomes "WEIGHT".
    const std::string_view own = without(std::string(GetContentType()) + '_', name.substr(0, name.size() - isChosen));
    const bool isText = isAmong(own, {"NAME", "NAME_SHORT", "TYPE"});
    if (!isText && !isAmong(own, {"NUMBER", "DIAMETER", "INNER_DIAMETER", "OUTER_DIAMETER", "THICKNESS", "WEIGHT"}))
        return AnswerOfBolts(name);
    const tplAnswer_t value = model::GetContentValue(GetContentType(), GetId(), own, isChosen ? selectors.begin()[digit] : 0);
    // A missing text becomes an empty one, while a missing number stays unanswered.
    return value || !isText ? value : std::string();
}

// A thickness of 0 or less means that nothing is in that place. The word in front keeps the result
// from being empty when the item is there but its type has no name.
std::string tplBoltItem_c::StandardOf(int which) {
    const std::string digit = std::to_string(which);
    if (tplTypedValueToDouble(AnswerOfItem("THICKNESS" + digit, selectors).value_or(0.0)) <= 0) return {};
    return "standard " + tplTypedValueToString(AnswerOfItem("TYPE" + digit, selectors).value_or(""));
}

// Washers of standards A, B and A give two kinds: item 1 with alike 2, and item 2 with alike 1,
// both with all 3. The total is known only after the loop and is filled in last.
std::vector<tplItemKind_s> tplBoltItem_c::GetKinds() {
    std::vector<tplItemKind_s> kinds;
    std::vector<std::string> standards;  // of each
    int all = 0;
    for (int which = 1; which <= int(selectors.size()); ++which) {
        const std::string standard = StandardOf(which);
        if (standard.empty()) continue;
        ++all;
        const auto known = std::ranges::find(standards, standard);
        if (known == standards.end()) {
            standards.push_back(standard);
            kinds.push_back({which, 1});
        } else {
            ++kinds[size_t(known - standards.begin())].alike;
        }
    }
    for (tplItemKind_s& one : kinds) one.all = all;
    return kinds;
}

tplAnswer_t tplBoltItem_c::Answer(std::string_view name) {
    // A digit in the name takes precedence over the kind.
    if (!kind.item || (!name.empty() && name.back() >= '1' && name.back() <= '9')) return AnswerOfItem(name, selectors);
    // With 24 washers in 3 places, 2 of them alike, this gives 24 / 3 * 2 = 16. A kind with an
    // item must have `all` above 0, as those from GetKinds do.
    if (name == "NUMBER") return tplTypedValueToInt(AnswerOfItem(name, selectors).value_or(0)) / kind.all * kind.alike;
    // For item 2, "WEIGHT" is tried as "WEIGHT2" first, then as it was written, which serves the
    // names that only the bolts know.
    const std::string own = std::string(name) + std::to_string(kind.item);
    const tplAnswer_t value = AnswerOfItem(own, selectors);
    return value ? value : AnswerOfItem(name, selectors);
}

tplAnswer_t tplHole_c::Answer(std::string_view name) {
    if (name == "SCREW_HOLE_TOLERANCE") name = "HOLE_TOLERANCE";
    // Slots are in some of the bolted parts: below another one the holes are round.
    if (model::Hole_s hole; models().GetHole(GetId(), GetParentId(), hole) && !hole.slotted) {
        if (isAmong(name, {"LONG_HOLE_X", "LONG_HOLE_Y", "LONGHOLE_MAX", "LONGHOLE_MIN"})) return 0.0;
        // Both prefixes are taken off in turn, so "SCREW_HOLE_DIAMETER", "HOLE_DIAMETER" and
        // "DIAMETER" all give the diameter found for this part.
        if (isAmong(without("HOLE_", without("SCREW_HOLE_", name)), {"DIAMETER", "DIAMETER_X", "DIAMETER_Y"})) return hole.diameter;
    }
    const bool isOwn = isAmong(without("SCREW_HOLE_", name), {"DIAMETER", "DIAMETER_X", "DIAMETER_Y"}) ||
                       isAmong(name, {"HOLE_DIAMETER", "HOLE_DIAMETER_X", "HOLE_TOLERANCE"});
    return isOwn ? model::GetContentValue("HOLE", GetId(), name) : AnswerOfBolts(name);
}

// The prefix is dropped only for the stud's own values. The bolts get the name as it was written.
tplAnswer_t tplStud_c::Answer(std::string_view name) {
    const std::string_view own = without("STUD_", name);
    return isAmong(own, {"GRADE", "NAME", "NAME_SHORT", "LENGTH", "DIAMETER", "HEAD_DIAMETER", "HEAD_THICKNESS", "WEIGHT", "SITE_WORKSHOP"})
               ? model::GetContentValue("STUD", GetId(), own)
               : tplBolt_c::Answer(name);
}

tplBoltKind_e tplGetBoltKind(int id) {
    const auto* group = model::store::Db().Get<db_bolt_s>(id);
    if (!group) return tplBoltKind_e::None;
    constexpr int holesOnly = 6;
    // Tested before the standard, so a group of holes alone counts as such even if its standard is
    // one for studs.
    if (coBolt_c::TestStructure(group->structure, holesOnly)) return tplBoltKind_e::HolesOnly;
    return catalogs::BoltCatalog_i::Get()->IsStudStandard(group->standard) ? tplBoltKind_e::Studs : tplBoltKind_e::Bolts;
}
