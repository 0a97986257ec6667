/*
 * Opens, recognises and deletes the view in which a cross section is drawn. The view is known by
 * its name alone, which is built from a label; deletion goes through the open views and compares
 * names. Creation derives the visible area, the depth and the work area from the extent of the
 * sketch, writes them into the shared view settings and opens the view from them.
 */
#include "catalogs/sketch/editor_view.h"

#include <algorithm>
#include <cstring>
#include <string>

#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/frame/toolbars.h"
#include "dialogs/views/view_settings.h"
#include "geometry/vector_math.h"
#include "view/drawers/sketch_drawers.h"
#include "view/table/view_table.h"
#include "view/world/view_worlds.h"

namespace {

constexpr double margin = 5000;

// Nothing but the sketch is shown.
void hideObjects(dia_view1_dialog_t& view) {
    for (int* shown = &view.SdEnableDisableAll; shown <= &view.display_flag_2; ++shown) *shown = 0;
    for (int* shown = &view.SdEnableDisableComponents; shown <= &view.joint_surfacing; ++shown) *shown = 0;
}

}  // namespace

const char* edobGetEditorViewName() {
    // Built at the first call and then kept, so the pointer handed out stays valid and later
    // comparisons see the same text.
    static const std::string name = "(" + std::string(diaGetLabelText("albl_Sketch_Crossection_editor_view")) + ")";
    return name.c_str();
}
bool edobIsEditorViewName(const char* name) { return name && !std::strcmp(name, edobGetEditorViewName()); }

bool edobCreateEditorView(const geometry::Extrema_c& sketch) {
    const Vector_c size = sketch.max - sketch.min, centre = (sketch.min + sketch.max) / 2;
    // The addition equals reach itself between 50 and 5000: a sketch 10000 wide gets half = 5000 +
    // 5000, one 20 wide gets 10 + 50, one 40000 wide gets 20000 + 5000.
    const double reach = std::max(size.x, size.y) / 2,
                 half = reach + std::clamp(reach, 50.0, margin);  // a small sketch fills the view, too
    const double around = std::max(350.0, 0.08 * std::max({size.x, size.y, size.z}));
    const Vector_c border{around, around, around};

    const diaViewSettingsScope_c restored;
    diaLoadAllAttributes("dia_view_dialog", "crossection_editor_view");
    dia_view1_dialog_t view = diaSharedViewSettings();
    hideObjects(view);
    // copy writes no terminator but returns the number of characters copied, which is where the 0
    // goes; one byte is held back for it.
    view.v1_name[std::string_view(edobGetEditorViewName()).copy(view.v1_name, sizeof view.v1_name - 1)] = 0;
    view.v1_perspective = view.v1_view_type = 0;
    // Both depths count away from z = 0, so a flat sketch at 0 gets 5000 each way, and a lowest z
    // of -100 makes the depth down 5100.
    view.v1_depth_up = std::max(sketch.min.z, sketch.max.z) + margin;
    view.v1_depth_down = margin - std::min(sketch.min.z, sketch.max.z);
    view.plane[0] = {0, 0, 0};
    view.plane[1] = {1000, 0, 0};
    view.plane[2] = {0, 1000, 0};
    view.work_area_min = sketch.min - border;
    view.work_area_max = sketch.max + border;
    diaSharedViewSettings() = view;
    const double area[4] = {centre.x - half, centre.y - half, centre.x + half, centre.y + half};
    std::string largeIcons;
    const int window = diaGetGlobalsAttribute("LARGEICONS", &largeIcons) && largeIcons == "TRUE" ? 750 : 570;
    if (!wrld_open_basic_view(view, 1, area, window, window, "qz_sketching_toolbar")) return false;
    // Registered after the view is open, so a failed opening leaves no drawer behind.
    drRegisterSketchDrawer();
    return true;
}

void edobDeleteEditorViews() {
    for (const int view : applGetOpenViewIds())
        if (edobIsEditorViewName(applGetViewName(view).c_str())) wrld_delete_modelling_world(view);
}
