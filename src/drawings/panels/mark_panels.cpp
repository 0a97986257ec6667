// The panels with the marks of a view: what they say is edited as in the dialogs of marks.

#include "base/kit/callback.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/properties/marks/mark_content_lists.h"

namespace {

void show(grPanel_s& panel) { gr_mark_show_content(panel.OwnRow()->pDialogName); }
void store(grPanel_s& panel) { gr_mark_content_to_set(*panel.OwnRow()); }

[[maybe_unused]] const bool hasSteps = grAddPanelSteps(
    {.refresh = show, .store = store}, {"PanelPartMark", "PanelBoltMark", "PanelNeighborPartMark", "PanelSurfaceTreatmentMark",
                                        "PanelConnectionMark", "PanelReinforcementMark", "PanelNeighborReinforcementMark"});

// Where the marks go has a dialog of its own. The check box of its button has the button's name and "_en".
int showPlacing(const char* dialog, const char* button, const char* placing) {
    if (button) gratSwitchEnableOnCB(dialog, button, (std::string(button) + "_en").c_str());
    return gr_show_attr_dialog_cb(placing);
}

}  // namespace

#define PLACING_CALLBACK(mark, placing)                                                                                               \
    static int grShow##mark##PlacingDialogCB(const char* dialog, const char* button) { return showPlacing(dialog, button, placing); } \
    DA_CALLBACK(grShow##mark##PlacingDialogCB)
PLACING_CALLBACK(PartMark, "vppl_dial");
PLACING_CALLBACK(BoltMark, "vspl_dial");
PLACING_CALLBACK(NeighborPartMark, "vnppl_dial");
PLACING_CALLBACK(SurfaceTreatmentMark, "vsurfpl_dial");
PLACING_CALLBACK(ConnectionMark, "vjpl_dial");
PLACING_CALLBACK(WeldMark, "vwpl_dial");
PLACING_CALLBACK(ReinforcementMark, "vrpl_dial");
PLACING_CALLBACK(NeighborReinforcementMark, "vnrmpl_dial");
