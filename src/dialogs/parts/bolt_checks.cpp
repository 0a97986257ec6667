/*
 * Turns what the model knows of bolt groups into warnings for the user. One entry point looks at a
 * single group and stops at its first finding; the other goes through a list of groups and gathers
 * the parts concerned, so that a kind of finding gives one message however many groups have it.
 * Both work in the global system, set by a scope object for the length of the call.
 */
#include "dialogs/parts/bolt_checks.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <string>

#include "base/messages/error_listener.h"
#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "corpa/inquire/content_value.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/misfits.h"
#include "corpa/objects/place.h"
#include "corpa/records/crud.h"
#include "geometry/current_system.h"
#include "model/components/selected_parts.h"

namespace {

// The result is true whatever happens, so that a caller can return the call itself as its answer
// that the user was told.
bool tell(const char* message, const std::string& argument) {
    msgShowWarning(message, argument);
    return true;
}

// "WALL 126 (121), WALL 130 (201)": those in which the bolts end, and how long a cut takes them through. Anchors and studs are turned
// round.
std::string cutLengthsThrough(const db_bolt_s& bolts, const Ids_t& parts) {
    constexpr int lengthQuantity = 10;
    std::string all;
    if (const auto& sizes = model::objects::SizesOf(bolts, 0); sizes.rod || sizes.stud) return all;
    for (const int part : parts) {
        // Rounded up with 1 to spare: 71.2 gives 73, and 71 gives 72. Parts for which the present
        // cut length suffices are left out; if that leaves none, the text is empty and the caller
        // falls back on a more general message.
        const double needed = std::ceil(model::objects::CutLengthThrough(bolts, part) + 1);
        if (needed <= model::objects::CutLengthOf(bolts)) continue;
        all += (all.empty() ? "" : ", ") + jointNamesOf({part}) + " (" + untFormatUnitValue(lengthQuantity, needed, 1) + ')';
    }
    return all;
}

bool tellIfNotMade(int id) {
    const auto answer = model::GetContentValue("BOLT", id, "NAME_FULL");
    const std::string* const name = answer ? std::get_if<std::string>(&*answer) : nullptr;
    // A full name that ends in a question mark marks the group as one to tell of. Without an
    // answer, or with one that isn't a text, nothing is told.
    return name && name->ends_with('?') && tell("bolts_not_in_catalog", *name);
}

}  // namespace

bool dia_screw_tell_if_useless(int id) {
    const geometry::SystemScope global{geoTransformation_t()};
    db_bolt_s group;
    if (!models().ReadObjectRecord(id, DB_SCREW, group)) return false;
    const auto missing = std::ranges::count_if(model::objects::BoltPoints(group),
                                               [&](const Vector_c& at) { return !model::objects::StackOf(group, at).parts; });
    if (missing) return tell("bolts_through_nothing", std::to_string(missing));
    const Ids_t missed = model::objects::PartsMissedBy(id);
    if (missed.empty()) return tellIfNotMade(id);
    // The message with lengths goes first, as it says what to change; only without any length does
    // the plain list of missed parts follow.
    if (const std::string lengths = cutLengthsThrough(group, missed); !lengths.empty()) return tell("bolts_end_inside", lengths);
    const bool isOfConcrete = std::ranges::any_of(missed, [](int part) { return models().IsConcrete(part); });
    return tell(isOfConcrete ? "bolts_miss_concrete" : "bolts_miss_parts", jointNamesOf(missed));
}

void dia_screw_tell_of_steel(const Ids_t& groups) {
    const geometry::SystemScope global{geoTransformation_t()};
    std::set<int> nearEdge, sloping;
    for (const int id : groups) {
        const Ids_t held = models().GetConnection(id).parts;
        // One concrete part is enough to pass over the whole group, for edges and slopes alike.
        if (std::ranges::any_of(held, [](int part) { return models().IsConcrete(part); })) continue;
        if (model::objects::AreNearEdges(id)) nearEdge.insert(held.begin(), held.end());
        if (model::objects::LieFlatOnSlopes(id)) sloping.insert(held.begin(), held.end());
    }
    const auto tellOf = [](const char* message, const std::set<int>& parts) {
        // Sets name a part once even if several groups hold it. Three parts give "3. " and then
        // their names.
        if (!parts.empty()) tell(message, std::to_string(parts.size()) + ". " + jointNamesOf({parts.begin(), parts.end()}));
    };
    tellOf("bolts_near_edge", nearEdge);
    tellOf("bolts_lie_flat", sloping);
}
