/*
 * Finds parts that stand twice, once as a brought copy and once drawn, and leaves the drawn one.
 * LeaveDrawnOfBoth sorts the two sets it gets into copies and drawn parts, and findPairs matches
 * them one to one by box, content and cuts. What hangs on a copy is then redirected to its drawn
 * partner before the copy is erased. The helpers look ids up without checking them, so they rely
 * on the filters at the start of LeaveDrawnOfBoth.
 */
#include "corpa/model/brought_and_drawn.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "corpa/model/brought_parts.h"
#include "corpa/model/state.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/records/part.h"
#include "geometry/geo_box_index.h"
#include "geometry/vector_math.h"

namespace model {

namespace {

// A part with a father is left out, so a piece of a component isn't taken for a copy that may go.
bool isBroughtPart(int id) {
    const store::Object_s* const row = db().Find(id);
    return row && row->type == DB_PART && !row->father && IsBrought(*row);
}

bool isDrawnPart(int id) {  // or made by a connection
    const store::Object_s* const row = db().Find(id);
    return row && row->type == DB_PART && !IsBrought(*row);
}

// Compares beginnings: attributes with such names may differ or be missing on the drawn part, and
// the two still match.
bool isOfFiles(std::string_view attribute) {
    static constexpr std::string_view names[]{"__", "SDNF_", "CONN_CODE_END", "CONNECTION_AT_END_", "REVISION_NUMBER", "UNIVERSAL_ID"};
    return std::ranges::any_of(names, [attribute](std::string_view name) { return attribute.starts_with(name); });
}

// Files tell the planes at which connections end members, and holes of plates alone. What is more, its receiver has cut.
bool isCutSince(int brought, int drawn) {
    // Fittings and cuts count together: 2 fittings and 1 cut on the copy are covered by 3 planes
    // of either kind on the drawn part, but not by 2.
    const auto planes = [](int part) { return db().Referrers(part, DB_FITTING).size() + db().Referrers(part, DB_CUT).size(); };
    const auto holes = [](int part) { return db().Referrers(part, DB_ANTIMATERIAL).size(); };
    // For anything but a plate the allowance is 0, so a single hole in the copy already makes it a
    // part of its own.
    const size_t known = objects::isPlate(*db().Get<db_part_s>(drawn)) ? holes(drawn) : 0;
    return planes(brought) > planes(drawn) || holes(brought) > known;
}

// Who has got it has made nothing else of it.
bool isAsDrawn(int brought, int drawn) {
    const store::Object_s &its = *db().Find(brought), &own = *db().Find(drawn);
    const auto &copy = *db().Get<db_part_s>(brought), &part = *db().Get<db_part_s>(drawn);
    const bool isPlate = objects::isPlate(part);
    if (isPlate != objects::isPlate(copy) || copy.material != part.material || copy.name != part.name) return false;
    // Profiles of plates are not compared; their size shows in the boxes instead.
    if (!isPlate && copy.profile != part.profile) return false;
    // An empty finish on the copy is taken as not told and matches whatever the drawn part has.
    if ((!copy.finish.empty() && copy.finish != part.finish) || isCutSince(brought, drawn)) return false;
    // Goes one way: what the copy carries must be on the drawn part with the same value, while the
    // drawn part may carry more.
    const auto isKnown = [&own](const auto& attribute) {
        const std::string& name = attribute.first;
        const store::Value_t* const known = own.Attribute(name);
        return isOfFiles(name) || (known && *known == attribute.second);
    };
    return !its.attributes || std::ranges::all_of(*its.attributes, isKnown);
}

bool fillTheSame(int brought, int drawn) {  // but for their cuts
    const geometry::Extrema_c one = objects::BoxOf(brought), other = objects::BoxOf(drawn);
    // The limit holds for the distance between corners: ends 6 apart still match for a beam, but
    // not for a plate.
    const double tolerance = objects::isPlate(*db().Get<db_part_s>(drawn)) ? 2 : 10;  // files may tell the ends of members a little shorter
    return geometry::Distance(one.min, other.min) < tolerance && geometry::Distance(one.max, other.max) < tolerance;
}

// The first drawn part that fits is taken, not the nearest. The result maps the copy to the drawn
// part.
std::map<int, int> findPairs(const Ids_t& brought, const Ids_t& drawn) {
    std::vector<geometry::Extrema_c> boxes;
    // Boxes go in the order of `drawn`, so an index found is also the place in `drawn`. Without
    // copies no box is computed.
    for (const int id : brought.empty() ? Ids_t() : drawn) boxes.push_back(objects::BoxOf(id));
    const geoBoxIndex_c index(std::move(boxes));
    std::map<int, int> pairs;
    std::set<int> taken;
    for (const int copy : brought)
        for (const uint32_t i : index.Find(objects::BoxOf(copy)))
            if (!taken.contains(drawn[i]) && isAsDrawn(copy, drawn[i]) && fillTheSame(copy, drawn[i])) {
                // A drawn part serves one copy; two copies in the same place need two drawn parts,
                // or the second one stays.
                taken.insert(drawn[i]);
                pairs.emplace(copy, drawn[i]);
                break;
            }
    return pairs;
}

// But for what the file had told as cuts of the part: its own are there.
void handOver(int from, int to) {
    for (const int user : db().Referrers(from)) {
        const store::Object_s& row = *db().Find(user);
        // Cuts with a father belong to a component and do move over, unlike those without one.
        // Assemblies keep their reference to the copy.
        const bool isCutOfFile = !row.father && std::ranges::count(kindsOfCuts, row.type);
        if (row.type != DB_ASSEMBLY && !isCutOfFile) objects::Redirect(user, from, to);
    }
}

}  // namespace

std::set<int> LeaveDrawnOfBoth(const Ids_t& madeHere, const std::set<int>& madeThere) {
    std::set<int> gone;
    const auto leave = [&gone](const auto& brought, const auto& drawn) {
        Ids_t copies, parts;
        std::ranges::copy_if(brought, std::back_inserter(copies), isBroughtPart);
        std::ranges::copy_if(drawn, std::back_inserter(parts), isDrawnPart);
        const std::map<int, int> pairs = findPairs(copies, parts);
        if (pairs.empty()) return;
        const ChangeBracket bracket;
        for (const auto& [copy, part] : pairs) {
            // Must come before the erasing, so that the referrers already point to the drawn part
            // when the copy goes.
            handOver(copy, part);
            objects::Erase(copy);
            gone.insert(copy);
        }
    };
    // Either side may hold the copy, hence both ways round. Ids erased by the first pass are
    // looked up again in the second and drop out at the filters.
    leave(madeHere, madeThere);
    leave(madeThere, madeHere);
    return gone;
}

}  // namespace model
