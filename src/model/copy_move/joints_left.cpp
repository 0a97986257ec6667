/*
 * Tells which parts are cast in fewer pours after a move than before it. The constructor counts
 * the pours of parts that share one with a moving part, and Tell counts them again after the move.
 */
#include "model/copy_move/joints_left.h"

#include "base/messages/error_listener.h"
#include "base/model_library.h"
#include "corpa/records/types.h"
#include "model/components/selected_parts.h"

static size_t poursOf(int part) { return models().GetRelated(part, DB_POUR_OBJECT).size(); }

cmdJointsLeft_c::cmdJointsLeft_c(const drSelection_t& moving) {
    for (const drSelected_s& entry : moving)
        for (const int pour : models().dbGetObjectType(entry.id) == DB_PART ? models().GetRelated(entry.id, DB_POUR_OBJECT) : Ids_t())
            for (const int part : models().GetPourMembers(pour))
                if (const size_t pours = poursOf(part); pours > 1) before.emplace(part, pours);
}

void cmdJointsLeft_c::Tell() const {
    if (before.empty()) return;
    // Brings the pours up to date first, as the counts below would else be the old ones.
    models().UpdatePours(0);
    Ids_t joined;
    for (const auto& [part, pours] : before)
        if (poursOf(part) < pours) joined.push_back(part);
    if (!joined.empty()) msgShowWarning("joint_beside_concrete", jointNamesOf(joined));
}
