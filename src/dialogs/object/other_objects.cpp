/*
 * Counts the selected parts, bars, bolts and welds that a Modify did not change, and shows the
 * counts in one message. Nothing is shown when no object was modified or none is left over.
 */
#include "dialogs/object/other_objects.h"

#include <string>
#include <unordered_set>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "corpa/records/types.h"
#include "view/selection/selection_table.h"

void diaTellOtherObjects(const Ids_t& modified) {
    struct Kind_s {
        int type;
        const char* label;
        int count = 0;
    } kinds[]{{DB_PART, "albl_Parts"}, {DB_REBAR, "albl_Bars"}, {DB_SCREW, "albl_Bolts"}, {DB_WELDING, "albl_Welds"}};
    if (modified.empty()) return;
    // Starting with the modified ids keeps them out of the counts, and each id inserted later is
    // counted once even if the mapped selection repeats it.
    std::unordered_set<int> seen(modified.begin(), modified.end());
    for (const int id : models().MapSelection(selt_get_selected_ids()))
        for (Kind_s& kind : kinds) kind.count += models().dbGetObjectType(id) == kind.type && seen.insert(id).second;
    std::string others;
    // Three bars and two bolts give the label of bars with 3, a comma, then that of bolts with 2.
    for (const Kind_s& kind : kinds)
        if (kind.count)
            others += (others.empty() ? "" : ", ") + std::string(diaGetLabelText(kind.label)) + ' ' + std::to_string(kind.count);
    if (!others.empty()) msgShowTextByMode("info", "others_are_as_they_were", others, msgInfo);
}
