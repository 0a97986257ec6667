// Bolts, welds and marks of secondary parts and of sub-assemblies can be set apart only where a drawing shows whole assemblies.

#include <initializer_list>
#include <string>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/view_table.h"
#include "drawings/panels/dialog_panels.h"

namespace {

bool areOfAssemblies() {  // the views that the dialog of views is about
    enum DrawingType_e { ASSEMBLY = 3, CAST_UNIT = 5, CAST_UNIT_ALONE = 6 };
    const int type = gratGetViewPropertiesDrawingType();
    return type == ASSEMBLY || type == CAST_UNIT || type == CAST_UNIT_ALONE;
}

void setVisible(const std::string& place, std::initializer_list<const char*> fields, bool isOn) {  // place: of the fields in a panel
    for (const char* field : fields) diaSetFieldAttributeFlag((place + field).c_str(), diaFieldVisible, isOn);
}

constexpr std::initializer_list<const char*> ofBolts = {"optMnuSubassembly", "chkButSubass_en", "gr_ds_sec", "gr_ds_sec_en"};

int gr_ds_dialog_filled(gr_attr_dialog_t* row) {
    const std::string_view dialog = row->pDialogName;
    const diaCurrentDialogScope_c scope{row->pDialogName};
    setVisible("", ofBolts, dialog == "ads_dial" || dialog == "cuds_dial" || (dialog == "vs_dial" && areOfAssemblies()));
    return 1;
}

void showPanel(grPanel_s& panel) {
    const std::string_view name = panel.node.content;
    const bool isOn = areOfAssemblies();
    if (name == "PanelBolt") setVisible("vs.", ofBolts, isOn);
    if (name == "PanelPartMark")
        setVisible("vpm.", {"ForSubassMain", "ForSubassMain_en", "ForSubassSecondary", "ForSubassSecondary_en"}, isOn);
    if (name == "PanelWeldMark") setVisible("vwel.", {"Subassembly", "Subassembly_en"}, isOn);
    if (name == "PanelWeld") setVisible("ViewWeld.", {"Subassembly", "Subassembly_en"}, isOn);
}

[[maybe_unused]] const bool areHooked =
    grAddDialogHooks({.pDisplayCB = gr_ds_dialog_filled}, {"gr_ds_attrib"}) &&
    grAddPanelSteps({.refresh = showPanel, .show = showPanel}, {"PanelBolt", "PanelPartMark", "PanelWeldMark", "PanelWeld"});

}  // namespace
