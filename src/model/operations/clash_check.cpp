/*
 * Finds clashing pairs in a list of objects: a search tree of their boxes gives the neighbours,
 * and a closer test decides on each pair. ClashCheckObjectList sets up global coordinates, a tree
 * and the bolt extras for the length of the call, inserts the objects that have a box, and then
 * searches around one after another. findClash drops the pairs that don't count and chooses the
 * test: distance for bars, solids for the rest, and concrete cover as a second look.
 */
#include "model/operations/clash_check.h"

#include <algorithm>
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "base/messages/message_log.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/model/checks.h"
#include "corpa/model/thin_clashes.h"
#include "corpa/records/connectors.h"
#include "corpa/store/store.h"
#include "fundora/cancel.h"
#include "fundora/search_tree.h"
#include "geometry/current_system.h"
#include "model/components/cover_check.h"

namespace {

using Boxes_t = std::unordered_map<int, geometry::Extrema_c>;

struct Settings_s {
    int solidOptions;
    bool isExact, areBarsTested, isCoverTested, areBoltedPartsTested;
    double barTolerance, cover;
};

Settings_s settingsOf(int solidOptions) {
    optOptions_c& options = optOptions_c::Get();
    // A value whose switch is off becomes 0, whatever number is stored for it.
    const auto valueIf = [&](const char* isOn, const char* value) { return options.GetBool(isOn) ? options.GetDouble(value) : 0; };
    return {.solidOptions = solidOptions,
            .isExact = options.GetBool("QZ_USE_EXACT_SOLID_FOR_CLASH_CHECK"),
            .areBarsTested = options.GetBool("QZ_CLASH_CHECK_BETWEEN_REINFORCING_BARS"),
            .isCoverTested = options.GetBool("QZ_CLASH_CHECK_REBAR_COVER_THICKNESS_ENABLE"),
            .areBoltedPartsTested = options.GetBool("QZ_CLASH_CHECK_BETWEEN_BOLT_AND_BOLTED_PART"),
            .barTolerance = valueIf("QZ_CLASH_CHECK_REBAR_TOLERANCE_ENABLE", "QZ_CLASH_CHECK_REBAR_TOLERANCE"),
            .cover = valueIf("QZ_CLASH_CHECK_REBAR_COVER_THICKNESS_ENABLE", "QZ_CLASH_CHECK_REBAR_COVER_THICKNESS")};
}

// The tree that was current is put back before ours is deleted, so the current tree is not the one
// being deleted. The number is fixed, so two of these must not live at once; a copy would delete
// the same tree twice.
class SearchTree_c {  // one of our own, for the length of a scope
public:
    SearchTree_c() : before(srchGetCurrentSearchTree()) {
        srchCreateSearchTree(number);
        srchSetCurrentSearchTree(number);
    }
    ~SearchTree_c() {
        srchSetCurrentSearchTree(before);
        srchDeleteSearchTree(number);
    }
    SearchTree_c(const SearchTree_c&) = delete;
    SearchTree_c& operator=(const SearchTree_c&) = delete;

private:
    static constexpr int number = 5;
    int before;
};

class BoltExtras_c {  // bolts are this much larger while it lives
public:
    BoltExtras_c() {
        optOptions_c& options = optOptions_c::Get();
        models().SetBoltExtras(
            options.GetBool("QZ_BOLT_CLASH_CHECK_DIAM_EXTRA_ENABLE"), options.GetDouble("QZ_BOLT_CLASH_CHECK_DIAM_EXTRA"),
            options.GetBool("QZ_BOLT_CLASH_CHECK_LENGTH_EXTRA_ENABLE"), options.GetDouble("QZ_BOLT_CLASH_CHECK_LENGTH_EXTRA"));
    }
    ~BoltExtras_c() { models().FinishClashCheck(); }
    BoltExtras_c(const BoltExtras_c&) = delete;
    BoltExtras_c& operator=(const BoltExtras_c&) = delete;
};

constexpr int leafKind = 2;

// An object without a box gets into neither the tree nor the map, so it is not found as a
// neighbour and starts no search. Cancelling returns what has been inserted so far.
Boxes_t insertLeaves(std::span<const int> ids) {
    Boxes_t boxes;
    for (const int id : ids) {
        if (cncl_cancel_pressed()) break;
        geometry::Extrema_c box;
        const int type = models().dbGetObjectType(id);
        // A bar for which the cover check gives no extent falls back to GetExtrema, like other
        // objects.
        const bool isBar = type == DB_REBAR && coverCheckRebarExtent(id, box);
        if (!isBar && !models().GetExtrema(id, 3, box)) continue;
        // The box must cover the enlarged bolt, or the tree would miss neighbours that only the
        // extras reach. Extras of 10 in length and 4 in diameter grow it by 14.
        if (type == DB_SCREW) box.Grow(models().GetBoltExtras().length + models().GetBoltExtras().diameter);
        insert_new_leaf(id, leafKind, box);
        boxes.emplace(id, box);
    }
    return boxes;
}

bool isBarOf(int a, int b) {
    const auto owns = [](int host, int bar) { return std::ranges::count(models().GetRebars(host), bar) > 0; };
    return owns(a, b) || owns(b, a);
}

bool isBoltedBy(int part, int bolt) {
    const auto* group = model::store::Db().Get<db_bolt_s>(bolt);
    return group && std::ranges::count(group->parts, part) > 0;
}

int testPair(int a, int b, const Settings_s& settings, bool hasBar) {
    // Settled before any geometry is computed. Either of the two may be the bolt, so both orders
    // are asked.
    if (!settings.areBoltedPartsTested && (isBoltedBy(a, b) || isBoltedBy(b, a))) return model::APART;
    if (hasBar) {
        // Bars go by distance within the tolerance instead of solids. Only a positive answer is a
        // clash; zero and negative ones count as apart.
        const int isNear = coverCheckPairDistance(a, b, 0, settings.barTolerance, 0, false);
        return isNear > 0 ? model::COLLIDE : model::APART;
    }
    return model::FindClash(a, b, settings.isExact, settings.solidOptions);
}

std::optional<model::ClashRecord_s> findClash(int a, int b, const Settings_s& settings, bool allPairs) {
    const int typeA = models().dbGetObjectType(a), typeB = models().dbGetObjectType(b);
    const bool isBarA = typeA == DB_REBAR, isBarB = typeB == DB_REBAR, hasBar = isBarA || isBarB;
    // Without allPairs, two plain parts are dropped here, while a part with a bolt or a bar goes
    // on.
    if (!allPairs && !hasBar && typeA != DB_SCREW && typeB != DB_SCREW) return {};
    if (isBarA && isBarB && !settings.areBarsTested) return {};
    int code = model::APART;
    // These names hold only when exactly one of the two is a bar, which the cover test below
    // checks before it uses them.
    const int bar = isBarA ? a : b, other = isBarA ? b : a;
    const bool isOwn = isBarA != isBarB && isBarOf(a, b);
    // A bar in its own host and an exempt pair skip the test but keep APART, so they can still
    // reach the cover test.
    if (!isOwn && !models().IsClashExempt(a, b)) code = testPair(a, b, settings, hasBar);
    // Only a pair that the first test left apart gets here. Cover that is too thin is then
    // reported as an overlap, even if the two don't touch.
    if (code == model::APART && settings.isCoverTested && isBarA != isBarB && coverCheckIsConcretePart(other))
        code = coverCheckIsNearer(bar, other, settings.cover) ? model::COLLIDE : model::APART;
    switch (code) {
        case model::COLLIDE: return model::ClashRecord_s{.first = a, .second = b, .kind = ClashOverlap};
        case model::A_IN_B: return model::ClashRecord_s{.first = a, .second = b, .kind = ClashInside};
        // The inner object must stand first in a ClashInside record, hence the swap.
        case model::B_IN_A: return model::ClashRecord_s{.first = b, .second = a, .kind = ClashInside};
        default: return {};
    }
}

}  // namespace

int ClashCheckObjectList(std::span<const int> ids, int solidOptions, bool showProgress, bool allPairs,
                         std::vector<model::ClashRecord_s>& records) {
    // These three are undone in reverse order on return. The extras must be set before
    // insertLeaves, which reads them for the boxes of bolts.
    const geometry::SystemScope global{geoTransformation_t()};
    const SearchTree_c tree;
    const BoltExtras_c extras;
    const Settings_s settings = settingsOf(solidOptions);
    const Boxes_t boxes = insertLeaves(ids);
    const size_t before = records.size();
    std::unordered_set<int> done;
    for (size_t i = 0; i < ids.size() && !cncl_cancel_pressed(); ++i) {
        const int a = ids[i];
        // The position is the share of objects already searched: with 250 of them, i = 100 gives
        // 40 and the last one 99.
        if (showProgress && allPairs) cncl_set_progress_pos(1, static_cast<int>(100 * i / ids.size()));
        const auto box = boxes.find(a);
        // An object is marked as done before its search, so it doesn't meet itself, and later
        // objects don't repeat its pairs: if 7 has found 8, the search of 8 skips 7. An identifier
        // that is repeated in the list isn't searched again.
        if (box == boxes.end() || !done.insert(a).second) continue;
        // QZ_CLASH_CHECK_SEARCH_TOLERANCE would only find more of those whose boxes are apart.
        SearchCursor_t near = srchStartSearch(leafKind, box->second);
        while (const int b = nextleaf(near)) {
            // This leaves the inner loop only, so the search is still stopped below; the outer
            // loop then asks for itself.
            if (cncl_cancel_pressed()) break;
            if (done.contains(b)) continue;
            if (const auto clash = findClash(a, b, settings, allPairs)) records.push_back(*clash);
        }
        srchStopSearch(near);
    }
    // The records may hold those of earlier calls, so only the growth is counted.
    return static_cast<int>(records.size() - before);
}

// Numbers outside 0 to 6 become 6: both -1 and 7 give 6, while 3 stays 3.
int GetClashColour() {
    const int colour = optOptions_c::Get().GetInt("QZ_CLASH_CHECK_COLOR");
    return colour < 0 || colour >= 7 ? 6 : colour;
}
