// Marks of bars: only those that are merged have a direction in which they are.

#include <string>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "drawings/panels/dialog_panels.h"

namespace {

// A leader_line_type other than 0 means merged, and only then can merge_dir and its check box
// merge_dir_en be used. If the field can't be read, both are left as they are, so the 0 set above
// is not mistaken for a real type.
void followLeader(const std::string& place) {  // what stands before the names of the fields
    int32_t areMerged = 0;
    if (!diaGetFieldValue((place + "leader_line_type").c_str(), &areMerged)) return;
    for (const char* field : {"merge_dir", "merge_dir_en"}) diaSetFieldAttributeFlag(place + field, diaFieldSensitive, areMerged != 0);
}

void showPanel(grPanel_s& panel) {
    followLeader(panel.node.content == std::string("PanelReinforcementMark") ? "vrm." : "NeighborRebarMark.");
}
[[maybe_unused]] const bool hasSteps =
    grAddPanelSteps({.refresh = showPanel, .show = showPanel}, {"PanelReinforcementMark", "PanelNeighborReinforcementMark"});

// The prefix comes from the name of the changed field, so one function serves all three registered
// names: "vrm.leader_line_type" gives "vrm.". A name without a dot gives an empty prefix, since
// npos + 1 wraps to 0.
int grLeaderLineTypeChangedCB(const char* dialog, const char* field, const char* enable) {
    if (!dialog || !field) return 0;
    {
        const diaCurrentDialogScope_c scope{dialog};
        const std::string name = field;
        followLeader(name.substr(0, name.rfind('.') + 1));
    }
    diaEnableOnCB(dialog, field, enable);
    return 0;
}

}  // namespace

DA_CALLBACK(grLeaderLineTypeChangedCB);
DA_CALLBACK_AS(grRebarMarkLeaderLineTypeChangedCB, grLeaderLineTypeChangedCB);
DA_CALLBACK_AS(grNeighborRebarMarkLeaderLineTypeChangedCB, grLeaderLineTypeChangedCB);
