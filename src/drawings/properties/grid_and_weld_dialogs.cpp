// Grids and welds have one description each, for whole drawings, for views and for single ones in a drawing: what doesn't apply is hidden.

#include <initializer_list>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/panels/dialog_panels.h"
#include "plana/drawings.h"

namespace {

using Fields_t = std::initializer_list<const char*>;
void setVisible(Fields_t fields, bool on) {
    for (const char* field : fields) diaSetFieldAttributeFlag(field, diaFieldVisible, on);
}
void showButtons(const gr_attr_dialog_t& row) {  // a dialog below another gives its values to that one
    setVisible({"modify", "get"}, !*row.pParentName);
}

// Grids
// --------------------------------------------------------------------------------------------------------------------------------------------------

// Which switch a dialog has: of a view or a plan, of a drawing of single objects, or of a grid that is there.
const char* switchOf(std::string_view dialog) {
    // The two view dialogs are tested first, then the two for single grids; a name outside these
    // four gets the drawing's switch.
    if (dialog == "vg_dial" || dialog == "gdgrid_dial") return "gr_view_grid_on";
    return dialog == "grid_dial" || dialog == "grid_line_dial" ? "grGridObjectGridOn" : "gr_drawing_grid_on";
}

// Makes the fields usable or greys them out after the switch, and answers 0; if the switch can't
// be read, it touches nothing and answers 1. With a place, the switch is the view's, and place
// goes before each name, as in "vg.gr_view_grid_on".
int followSwitch(const char* dialog, const std::string& place = "") {  // place: of the fields in a panel
    constexpr int32_t notShown = 1;                                    // of grids that are there
    const char* itsSwitch = place.empty() ? switchOf(dialog) : "gr_view_grid_on";
    const bool isOfObject = itsSwitch == std::string_view("grGridObjectGridOn");
    int32_t value = 0;
    if (!diaGetFieldValue((place + itsSwitch).c_str(), &value)) return 1;
    // 0 is off everywhere, but 1 is off only for a grid's own dialog: it disables the fields in
    // grid_dial and leaves them usable in vg_dial, while 2 enables them in both.
    const bool isOn = value && !(isOfObject && value == notShown);
    for (const char* field :
         {"gr_text_place_en", "gr_top_middle", "gr_middle_left", "gr_middle_right", "gr_bottom_middle", "gr_grid_line_colour_en",
          "gr_grid_line_colour", "gr_grid_line_type_en", "gr_grid_line_type", "gr_grid_text_colour_en", "gr_grid_text_colour",
          "gr_grid_text_height_en", "gr_grid_text_height", "gr_grid_font_name_enable", "gr_grid_font_name", "gr_grid_text_frame_en",
          "gr_grid_text_frame", "gr_grid_offset_en", "gr_grid_offset"})
        diaSetFieldAttributeFlag((place + field).c_str(), diaFieldSensitive, isOn);
    return 0;
}

void showPanel(grPanel_s&) { followSwitch("vg_dial", "vg."); }

int showGrid(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    // Turns followSwitch's 0 for done into a 1 for the hook, and its 1 into 0.
    return followSwitch(dialog) == 0;
}

int gr_grid_dialog_enables(gr_attr_dialog_t* row) {
    const std::string_view dialog = row->pDialogName, itsSwitch = switchOf(row->pDialogName);
    const bool isLine = dialog == "grid_line_dial";
    {
        // This scope closes before showGrid opens its own for the same dialog.
        const diaCurrentDialogScope_c scope{row->pDialogName};
        setVisible({"gr_view_grid_on", "gr_view_grid_on_en"}, itsSwitch == "gr_view_grid_on");
        setVisible({"gr_drawing_grid_on", "gr_drawing_grid_on_en"}, itsSwitch == "gr_drawing_grid_on");
        setVisible({"grGridObjectGridOn", "grGridObjectGridOnEn"}, itsSwitch == "grGridObjectGridOn");
        setVisible({"gr_grid_offset2", "gr_grid_offset2_en"}, isLine);
        setVisible({"gr_middle_left", "gr_middle_right"}, !isLine);
        showButtons(*row);
        diaSetFieldValues();
    }
    // The enables come after diaSetFieldValues, as they depend on the switch's value in the
    // dialog.
    return showGrid(row->pDialogName);
}

int grGridOnChangeCB(const char* dialog, const char* field, const char* enable) {
    const diaCurrentDialogScope_c scope{dialog};
    const std::string_view name = field ? field : "";
    // Keeps a panel's prefix with its dot: "vg.gr_view_grid_on" gives "vg.". Without a dot, find
    // answers npos, and npos + 1 wraps to 0, so the place is empty.
    const int result = followSwitch(dialog, std::string(name.substr(0, name.find('.') + 1)));
    if (enable && *enable) diaEnableOnCB(dialog, field, enable);
    return result;
}

// Welds
// --------------------------------------------------------------------------------------------------------------------------------------------------

int weldDialogFilled(gr_attr_dialog_t* row) {
    constexpr int assemblyDrawing = 3;
    const std::string_view dialog = row->pDialogName;
    // For a view's welds the answer depends on the open drawing, so its type is asked for each
    // time the dialog is filled; there only type 3 shows the subassembly fields.
    const bool hasSubassemblies = dialog == "adweldobject_dial" ||
                                  (dialog == "vweldobject_dial" && drawings::Drawings_i::Get()->GetOpenDrawingType() == assemblyDrawing);
    const diaCurrentDialogScope_c scope{row->pDialogName};
    setVisible({"optMnuWeldsInSubassembly", "Subassembly_enable"}, hasSubassemblies);
    setVisible({"Create", "Create_en", "SizeLimit", "SizeLimit_en"}, dialog != "weldobject_dial");  // welds that are there are there
    showButtons(*row);
    return 1;
}

// The chain puts the registrations into one constant, and stops at the first that answers false. A
// refresh of the grid dialogs only follows the switch, while display sets the visible fields
// first.
const bool areHooked = grAddDialogHooks({.pRefreshCB = showGrid, .pDisplayCB = gr_grid_dialog_enables}, {"gr_grid_attrib"}) &&
                       grAddDialogHooks({.pDisplayCB = weldDialogFilled}, {"gr_weld_attrib"}) &&
                       grAddPanelSteps({.refresh = showPanel, .show = showPanel}, {"PanelGrid"});

}  // namespace

DA_CALLBACK(grGridOnChangeCB);
// A second callback name for the same handler, so fields that use either name behave alike.
DA_CALLBACK_AS(gratSwitchGridEnablesOnChangeCB, grGridOnChangeCB);
