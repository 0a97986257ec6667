#include "model/operations/selection_commands.h"

#include <algorithm>

#include "base/messages/message_status.h"
#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "model/components/validation_answers.h"
#include "model/lifecycle/command_validator.h"
#include "view/selection/selection_table.h"

namespace {

constexpr int grid = 54, bolt = 81, gridPlane = 92, assembly = 97, neverDeleted = 251;  // selection types; in components + 100

model::Model_i& library() { return *model::Model_i::Get(); }
bool isThere(int id) { return library().dbGetObjectType(id) != 0; }

struct Deletion_s {
    Ids_t objects, grids;  // a grid goes only when nothing else was selected: it is easily caught with the rest
    drSelection_t bolts;   // single ones, of groups that stay
};

Deletion_s sort(const drSelection_t& selected) {
    Deletion_s deletion;
    for (const drSelected_s& entry : selected) {
        const int type = entry.type % 100;
        if (entry.id <= 10 || entry.type == neverDeleted) continue;
        if (type == grid || (type == gridPlane && library().GetPlaneOwner(entry.id))) {
            if (!entry.sub) deletion.grids.push_back(entry.id);
        } else if (type == bolt && entry.sub && !library().IsWholeGroup(entry.id, entry.sub)) {
            deletion.bolts.push_back(entry);
        } else if (type == assembly) {
            const Ids_t members = library().GetAssemblyService()->GetAssemblyObjectsAll(entry.id);
            deletion.objects.insert(deletion.objects.end(), members.begin(), members.end());
        } else {
            deletion.objects.push_back(entry.id);
        }
    }
    std::ranges::sort(deletion.bolts, std::greater(), &drSelected_s::sub);  // the numbers of the others stay
    return deletion;
}

int deleteAll(const Ids_t& objects) {
    library().DeleteObjects(objects);
    return static_cast<int>(std::ranges::count_if(objects, [](int id) { return !isThere(id); }));
}

}  // namespace

int e3SelectAll() { return selt_select_all_selectable(); }

int DeleteSelectedObjects() {
    drSelection_t selected;
    selt_get_selected_list(selected);
    Ids_t ids;
    for (const drSelected_s& entry : selected) ids.push_back(entry.id);
    int code = -1;
    if (ids.empty()) return 0;
    if (!int_command_validator_Validate(funCommandValidator_c::DELETE_OBJECTS, ids, code)) return cmdCheckEditableObjects(code), 0;

    const auto [objects, grids, bolts] = sort(selected);
    const model::ChangeBracket bracket;
    int count = deleteAll(objects);
    for (const drSelected_s& entry : bolts) count += library().RemoveBolt(entry.id, entry.sub);
    if (objects.empty() && bolts.empty())
        count += deleteAll(grids);
    else if (!grids.empty())
        msgShowByMode("info", "grids_or_gridplanes_not_deleted", msgInfo);
    for (const drSelected_s& entry : selected)
        if (!isThere(entry.id)) selt_unselect_object(entry.id, entry.sub);
    return count;
}
