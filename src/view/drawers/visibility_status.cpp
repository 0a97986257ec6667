/*
 * Remembers for each view what is not shown in it and why, and logs the numbers by reason. Hiding
 * and showing pieces updates a set, from whose size the count is taken. Beside that, a view may
 * have a filter, kept as the first id that counts as new, with the id ranges that imports brought
 * and the objects asked for since. Plain questions look a view up without creating it; most
 * setters create it when needed.
 */
#include "view/drawers/visibility_status.h"

#include <algorithm>
#include <array>
#include <climits>
#include <map>
#include <memory_resource>
#include <set>
#include <string>
#include <unordered_set>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "fundora/log.h"

namespace {

// Indexes both counts and labels, so the labels must keep this order; REASONS is their number.
enum Reason_e { FILTERED_OUT, HIDDEN_BY_REPRESENTATION, TEMPORARILY_HIDDEN, REASONS };

constexpr const char* labels[REASONS] = {"albl_Objects_have_been_filtered_out_of_the_view",
                                         "albl_Objects_have_been_hidden_by_object_representation",
                                         "albl_Objects_have_been_temporarily_hidden"};

struct Status_s {
    std::array<int, REASONS> counts{};
    // Must stay declared before hidden, which takes its memory from here and has to be destroyed
    // first.
    std::pmr::unsynchronized_pool_resource memory;  // for all that a large model may hide at once
    // A multiset: a piece hidden twice is held and counted twice, and needs to be shown twice
    // before it is gone.
    std::pmr::multiset<drObjectPiece_t> hidden{&memory};
    std::unordered_set<int> shadows, askedFor;
    int firstNew = 0;
    std::vector<std::pair<int, int>> brought;  // by imports since: first, end
};
std::map<int, Status_s> views;

void reportHidden(int world) {
    drVisibilityStatusSetTemporarilyHiddenCount(world, static_cast<int>(views[world].hidden.size()));
    drVisibilityStatusLog(world);
}

}  // namespace

bool drVisibilityStatusIsEnabled() { return true; }  // no setting turns it off

bool drVisibilityStatusObjectsHidden(int world, std::span<const drObjectPiece_t> objects) {
    views[world].hidden.insert(objects.begin(), objects.end());
    reportHidden(world);
    return true;
}

bool drVisibilityStatusObjectShown(int world, int id, int sub) {
    // Extract takes out one entry of the piece, not all equal ones. Nothing is logged when it was
    // not hidden.
    if (const auto view = views.find(world); view != views.end() && view->second.hidden.extract({id, sub})) reportHidden(world);
    return true;
}

bool drVisibilityStatusIsHidden(int world, int id, int piece) {
    const auto view = views.find(world);
    return view != views.end() && view->second.hidden.contains({id, piece});
}

void drVisibilityStatusSetShadow(int world, int id, bool on) {
    if (on)
        views[world].shadows.insert(id);
    else if (const auto view = views.find(world); view != views.end())
        view->second.shadows.erase(id);
}

bool drVisibilityStatusIsShadow(int world, int id) {
    const auto view = views.find(world);
    return view != views.end() && view->second.shadows.contains(id);
}

void drVisibilityStatusForget(int id) {
    for (auto& [world, status] : views) {
        // The extreme piece numbers enclose all pieces of the object. This needs pieces to be
        // ordered by id first.
        const auto from = status.hidden.lower_bound({id, INT_MIN}), to = status.hidden.upper_bound({id, INT_MAX});
        if (from != to) {
            status.hidden.erase(from, to);
            // The count is brought up to date without a log line, unlike in reportHidden.
            status.counts[TEMPORARILY_HIDDEN] = static_cast<int>(status.hidden.size());
        }
        status.shadows.erase(id);
    }
}

// The object is no longer hidden in any view, but it is noted as asked for only where a filter is
// set.
void drVisibilityStatusAskFor(int id) {
    drVisibilityStatusForget(id);
    for (auto& [world, status] : views)
        if (status.firstNew) status.askedFor.insert(id);
}

// A firstNew of 0 means no filter. Ranges of earlier imports are dropped, while askedFor stays
// until the view is cleared.
void drVisibilityStatusSetFiltered(int world, int firstNew) {
    views[world].firstNew = firstNew;
    views[world].brought.clear();
}

// Noted in each view known so far; a view created later does not learn of this import.
void drVisibilityStatusBrought(int first, int end) {
    for (auto& [world, status] : views) status.brought.emplace_back(first, end);
}

bool drVisibilityStatusIsFiltered(int world) {
    const auto view = views.find(world);
    return view != views.end() && view->second.firstNew;
}

// With firstNew 500 and an import of 600 to 650, ids 499 and 610 are not new, but 500 and 650 are,
// as the end is not part of the range.
bool drVisibilityStatusIsNew(int world, int id) {
    const auto view = views.find(world);
    return view != views.end() && id >= view->second.firstNew &&
           std::ranges::none_of(view->second.brought, [&](const auto& ids) { return id >= ids.first && id < ids.second; });
}

bool drVisibilityStatusWasAskedFor(int world, int id) {
    const auto view = views.find(world);
    return view != views.end() && view->second.askedFor.contains(id);
}

void drVisibilityStatusClear(int world) { views.erase(world); }
void drVisibilityStatusClearAll() { views.clear(); }
void drVisibilityStatusSetFilteredCount(int world, int count) { views[world].counts[FILTERED_OUT] = count; }
// Adds to the count, where the two other setters replace it, so it grows until the view is
// cleared.
void drVisibilityStatusAddHiddenByRepresentationCount(int world, int count) { views[world].counts[HIDDEN_BY_REPRESENTATION] += count; }
void drVisibilityStatusSetTemporarilyHiddenCount(int world, int count) { views[world].counts[TEMPORARILY_HIDDEN] = count; }

bool drVisibilityStatusLog(int world) {
    const auto view = views.find(world);
    if (view == views.end()) return false;
    constexpr std::string_view place = "[COUNT]";
    for (int reason = 0; reason < REASONS; ++reason) {
        std::string line = diaGetLabelText(labels[reason]);
        // Only the first placeholder is replaced; a label without one is logged as it is.
        if (const size_t at = line.find(place); at != line.npos)
            line.replace(at, place.size(), std::to_string(view->second.counts[reason]));
        logPrintf(1, "%s\n", line.c_str());
    }
    return true;
}
