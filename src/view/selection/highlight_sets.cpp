/*
 * Remembers the highlights that exist beside the selection, in three sets: group, singles and
 * picked. Since an object can be in several of them, a release takes the entry out of its set,
 * removes the highlight from the views and then draws again what the selection and the sets still
 * ask for. Members that lost their highlight along with it are restored too, level by level.
 */
#include "view/selection/highlight_sets.h"

#include <map>
#include <utility>

#include "view/selection/highlight_views.h"
#include "view/selection/hit_lists.h"
#include "view/selection/object_kinds.h"
#include "view/selection/pick_state.h"
#include "view/selection/selection_scopes.h"
#include "view/selection/selection_table.h"

namespace {

struct Entry_s {
    int type, colour = -1;
};
using Set_t = std::map<std::pair<int, int>, Entry_s>;  // by object and piece
Set_t group, singles, picked;

void drawInColour(int id, int sub, const Entry_s& entry) {
    sel_set_highlight_mode(entry.colour);
    sel_highlight_in_views(id, sub, entry.type);
    // Back to no colour, or the next highlight would be drawn in this one.
    sel_set_highlight_mode(-1);
}

void restoreFromSets(int id, int sub) {
    // The first set that knows the piece decides: group before singles before picked.
    if (const auto entry = group.find({id, sub}); entry != group.end()) return drawInColour(id, sub, entry->second);
    if (const auto entry = singles.find({id, sub}); entry != singles.end()) return sel_highlight_in_views(id, sub, entry->second.type);
    if (const auto entry = picked.find({id, sub}); entry != picked.end()) sel_highlight_without_handles(id, sub, entry->second.type);
}

void restoreMembers(int id, int type) {
    for (const int member : sel_get_highlighted_members(id, type)) {
        sel_restore_highlight(member);
        restoreMembers(member, sel_get_object_select_type(member));
    }
}

void release(Set_t& set, int id, int sub, int type) {
    // The entry must go first, since the release draws again whatever the sets still hold.
    if (set.erase({id, sub})) sel_release_highlight(id, sub, type);
}

int releaseAll(Set_t& set) {
    if (set.empty()) return 0;
    const seltSharedContexts_c contexts;
    // Emptied before the first release for the same reason: objects still listed would be drawn
    // again while others are released.
    const Set_t released = std::exchange(set, {});
    for (const auto& [key, entry] : released) sel_release_highlight(key.first, key.second, entry.type);
    return static_cast<int>(released.size());
}

}  // namespace

// A later call replaces type and colour, whereas the other two sets keep the type they got first.
void sel_highlight_group_object(int id, int sub, int type, int colour) { drawInColour(id, sub, group[{id, sub}] = {type, colour}); }
void sel_unhighlight_group_object(int id, int sub, int type) { release(group, id, sub, type); }
int sel_unhighlight_group() { return releaseAll(group); }

void sel_highlight_single_object(int id, int sub, int type) {
    singles.try_emplace({id, sub}, Entry_s{type});
    sel_highlight_in_views(id, sub, type);
}
void sel_unhighlight_single_object(int id, int sub, int type) { release(singles, id, sub, type); }
int sel_unhighlight_singles() { return releaseAll(singles); }

void sel_highlight_picker_object(int id, int sub, int type) {
    picked.try_emplace({id, sub}, Entry_s{type});
    sel_highlight_without_handles(id, sub, type);
}
void sel_unhighlight_picker_object(int id, int sub, int type) { release(picked, id, sub, type); }
int sel_unhighlight_picker_set() { return releaseAll(picked); }

bool sel_register_picker_highlight() {
    selt_set_hit_action([](const seltHit_t& hit) { sel_highlight_picker_object(hit.id, hit.sub, hit.type); });
    selt_set_hit_action2([](const seltHit_t& hit) { sel_unhighlight_picker_object(hit.id, hit.sub, hit.type); });
    return true;
}

// The picker's set isn't asked, so an object that is only in there counts as not highlighted.
bool sel_is_highlighted(int id, int sub) {
    return selt_is_object_selected(id, sub, 0) || singles.contains({id, sub}) || group.contains({id, sub});
}

void sel_restore_highlight(int id) {
    // The weaker highlight comes first, so that the object's own rows and the sets are drawn after
    // it.
    if (selt_is_held_by_selected(id)) sel_highlight_without_handles(id, 0, sel_get_object_select_type(id));
    for (const drSelected_s& row : selt_get_object_rows(id)) sel_highlight_in_views(id, row.sub, row.type);
    restoreFromSets(id, 0);
}

void sel_release_highlight(int id, int sub, int type) {
    sel_unhighlight_in_views(id, sub, type);
    sel_restore_highlight(id);
    // sel_restore_highlight() asks the sets only about the whole object, so a piece needs its own
    // look.
    if (sub) restoreFromSets(id, sub);
    // With nothing highlighted any more, the walk through the members is spared.
    if (selt_has_rows() || !group.empty() || !singles.empty() || !picked.empty()) restoreMembers(id, type);
}

// Only the sets are emptied; the views aren't touched.
void sel_forget_highlights() {
    group.clear();
    singles.clear();
    picked.clear();
}
