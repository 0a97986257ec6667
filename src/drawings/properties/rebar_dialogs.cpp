// Which settings of bars and meshes count depends on what they are drawn as.

#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/panels/dialog_panels.h"

namespace {

// Turns fields on or off by the value of the representation field that stands behind the same
// prefix. False means that there is no such field to read; nothing is changed then, so callers can
// simply try prefixes.
bool followRepresentation(const std::string& place) {  // what stands before the names of the fields
    int32_t drawnAs = 0;
    if (!diaGetFieldValue((place + "representation").c_str(), &drawnAs)) return false;
    constexpr int lines = 0, field = 4;
    const auto set = [&](const char* name, bool isOn) {
        // The check box of a field, named with _en, follows the field.
        for (const char* ending : {"", "_en"}) diaSetFieldAttributeFlag((place + name + ending).c_str(), diaFieldSensitive, isOn);
    };
    // With 0 the symbols and the hidden line fields are on, with 4 only symbol number and size.
    // Any other value, such as 2, leaves just the hidden line fields on.
    for (const char* name : {"straight_symbol", "hooked_symbol"}) set(name, drawnAs == lines);
    for (const char* name : {"symbol_number", "symbol_size"}) set(name, drawnAs == field);
    for (const char* name : {"visibility_longitudinal", "visibility_crossing", "DrawHiddenLinesHiddenByPart",
                             "DrawHiddenLinesHiddenByRebar", "HiddenLineColour", "HiddenLineType"})
        set(name, drawnAs != field);
    return true;
}

// Tries all three prefixes because the four hooked dialogs differ in which they have; those that
// don't fit return false and do nothing. The scope makes the field calls act on this dialog.
int dialogFilled(gr_attr_dialog_t* row) {
    const diaCurrentDialogScope_c scope{row->pDialogName};
    for (const char* place : {"", "BarAttr.", "MeshAttr."}) followRepresentation(place);  // of one object, or of both kinds
    return 1;
}
void showPanel(grPanel_s& panel) {
    const std::string place = std::string_view(panel.node.content) == "PanelReinforcement" ? "vrebar." : "NeighborRebar.";
    for (const char* kind : {"BarAttr.", "MeshAttr."}) followRepresentation(place + kind);
}
// Runs when the program starts, as the initial value of a constant that nobody reads. The panel
// steps are added only if adding the dialog hooks gave true.
[[maybe_unused]] const bool areHooked =
    grAddDialogHooks({.pDisplayCB = dialogFilled}, {"gr_rebar_attrib", "gr_rebar_mesh_attrib", "gr_vrebar_attrib", "gr_vnrebar_attrib"}) &&
    grAddPanelSteps({.refresh = showPanel, .show = showPanel}, {"PanelReinforcement", "PanelNeighborReinforcement"});

// The prefix is cut from the name of the changed field: "BarAttr.representation" gives "BarAttr.".
// Without a dot, rfind's npos plus 1 is 0 and the prefix is empty.
int grRebarRepChangedCB(const char* dialog, const char* field, const char* enable) {
    const diaCurrentDialogScope_c scope{dialog};
    const std::string_view name = field ? field : "";
    if (!scope || !followRepresentation(std::string(name.substr(0, name.rfind('.') + 1)))) return 1;
    return enable && *enable ? diaEnableOnCB(dialog, field, enable) : 0;
}

}  // namespace

// One function can serve all these names, since the field's own name tells which settings to
// follow.
DA_CALLBACK(grRebarRepChangedCB);
DA_CALLBACK_AS(grRebarMeshRepChangedCB, grRebarRepChangedCB);
DA_CALLBACK_AS(grViewRebarRepChangedCB, grRebarRepChangedCB);
DA_CALLBACK_AS(grViewRebarMeshRepChangedCB, grRebarRepChangedCB);
DA_CALLBACK_AS(gratRebarRepresentationChangeCB, grRebarRepChangedCB);
DA_CALLBACK_AS(gratRebarMeshRepresentationChangeCB, grRebarRepChangedCB);
DA_CALLBACK_AS(gratViewNeighborRebarRepresentationChangedCB, grRebarRepChangedCB);
DA_CALLBACK_AS(gratViewNeighborMeshRepresentationChangedCB, grRebarRepChangedCB);
