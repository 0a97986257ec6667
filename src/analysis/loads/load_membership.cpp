/*
 * Moves loads between groups, selects the loads of given groups, tests a part against a named
 * filter, and keeps the preset group. The move does not commit, which is left to the caller.
 */
#include "analysis/loads/load_membership.h"

#include "analysis/loads/load_groups.h"
#include "base/model_library.h"
#include "corpa/objects/co_objects.h"
#include "dialogs/frame/status_bar.h"
#include "view/selection/filters/filter_classes.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {
// Kept for the program's run, not in the model; 0 until one is set.
int preset = 0;
}

bool diaMoveLoadToGroup(int id, int group) {
    coLoad_c load;
    // False means that nothing was changed: no such group, no such load, or a load that is in the
    // group already.
    if (!loadmReadGroup(group) || !load.Select(id) || load.Record().loadGroup == group) return false;
    load.Record().loadGroup = group;
    return load.Modify();
}

int diaSelectLoadsOfGroups(std::span<const int> groups) {
    selt_unselect_all();
    for (const int group : groups)
        for (const int load : models().GetLoadsOfGroup(group)) selt_select_object(SELT_ADD, load, 0, sel_get_object_select_type(load));
    // The listeners are told once, after the whole selection has been made.
    sel_notify_listeners();
    diaSetSelectedCountStatus(0);
    return 1;
}

bool loadmPassesFilter(const std::string& filter, int part) {
    return filter.empty() || selSelectFilter_c(filter).PassesFilter(part, false);
}

int diaGetPresetLoadGroup() { return preset; }
void diaSetPresetLoadGroup(int group) { preset = group; }
