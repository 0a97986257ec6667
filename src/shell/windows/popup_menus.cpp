/*
 * Decides what a request for a popup menu leads to, by where it was made. Content lists of marks,
 * other dialogs and the picture list of the element catalog are told to deal with it themselves,
 * while drawing and model views get a menu attached. In a view the click may first select what
 * lies under it. A selection changed that way is also recorded as a gesture for macros.
 */
#include "shell/windows/popup_menus.h"

#include <array>
#include <string_view>
#include <vector>

#include "commands/acmd_command_stack.h"
#include "commands/acmd_pick.h"
#include "dialogs/framework/dialog_manager.h"
#include "drawings/editor/command_groups.h"
#include "drawings/editor/popup_menus.h"
#include "drawings/properties/marks/mark_content_lists.h"
#include "drawings/selection/ui_selector.h"
#include "fenestra/gestures.h"
#include "fenestra/menus.h"
#include "fundora/process.h"
#include "model/operations/check_options.h"
#include "plana/drawings.h"
#include "view/manipulation/notices.h"
#include "view/mouse3d/mouse_events.h"
#include "view/selection/model_selection.h"
#include "view/selection/pick_state.h"
#include "view/selection/selection_table.h"
#include "view/selection/view_switches.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/windows/view_windows.h"

namespace {

constexpr int shiftKey = 16, ctrlKey = 17, altKey = 18;

// Dereferences x and y, so the caller must have found both of them not null.
void selectInDrawing(const fnk_popup_event_t& event) {  // what is selected already stays
    fnk_event_t click{};
    click.workarea = event.workarea;
    click.world = event.world;
    click.count = 1;
    click.x = event.x;
    click.y = event.y;
    grseUISelector_ci::Instance()->SelectAtPoint(acmd_world_at_position(click), {*event.x, *event.y}, false,
                                                 tools::getasynckeystate(shiftKey), tools::getasynckeystate(ctrlKey), true,
                                                 10 * selt_get_workarea_pixel_size(event.workarea), tools::getasynckeystate(altKey));
}

std::array<std::vector<int>, 3> selectedRows() {
    std::array<std::vector<int>, 3> rows;
    selt_get_selected_arrays(rows[0], rows[1], rows[2]);
    return rows;
}

// For macros: a click of the first button that selects the same. What it found selected stays, and needs none.
template <class Select>
void recordSelection(const fnk_popup_event_t& event, Select select) {
    // The old selection and the point are both taken before select() runs; afterwards there would
    // be nothing left to compare with.
    const auto before = selectedRows();
    const Vector_c point = glHasWindowForDrawingView(event.workarea) ? glGetCursorPoint() : Vector_c{*event.x, *event.y, 0};
    select();
    // Shift counts 4 and Ctrl 8, so both together give 12. Alt, which also goes into the selection
    // in a drawing, is not recorded.
    const int keys = (tools::getasynckeystate(shiftKey) ? 4 : 0) | (tools::getasynckeystate(ctrlKey) ? 8 : 0);
    if (selectedRows() != before) fenestra::drive::RecordGesture("pick", event.workarea, {{point.x, point.y, point.z}}, 1, keys);
}

}  // namespace

int PopupMenuCallback(fnk_popup_event_t* event) {  // x and y are null unless a pointer has clicked
    constexpr std::string_view pictureList = "kbs workarea";
    if (!event) return 0;
    // Comes before the general dialog case, which would otherwise take these controls too, as they
    // lie in a dialog.
    if (event->dialog && event->control && gr_mark_is_content_list(event->control)) {
        gr_mark_set_content_popup(event->dialog, event->control);
        return 0;
    }
    // An empty dialog name falls through to the work area.
    if (event->dialog && *event->dialog) {
        diaSendCommandToDialog(event->dialog, "SELECT_POPUP_MENU", nullptr);
        return 0;
    }
    if (!event->workarea) return 0;
    // A prefix test, so longer names that begin this way match as well; none of them gets as far
    // as the view number.
    if (std::string_view(event->workarea).starts_with(pictureList)) {
        diaSendCommandToDialog("ElementCatalogDialog", "SELECT_POPUP_MENU", nullptr);
        return 0;
    }
    const int view = applGetViewNumberFromName(event->workarea);
    if (view < 1) return 0;
    if (!applIsModelViewIndex(view)) {
        if (event->x && event->y && sel_get_popup_select() && !acmd_get_context_depth())
            recordSelection(*event, [&] { selectInDrawing(*event); });
        // While the context depth is not zero, the click has selected nothing and the snap
        // override menu is used. Otherwise the name is fetched after the selection, so it can
        // follow what is selected now.
        const char* menu = acmd_get_context_depth() ? "gr_snap_override_popup" : gr_get_drawing_popup_menu_name();
        dau_attachpopupmenu(event->workarea, menu);
        return 0;
    }
    // A true result ends the request here, with neither a selection nor a menu.
    if (dmNotifyPopupMenuRequested()) return 0;
    if (acmd_get_context_depth()) {
        dau_attachpopupmenu(event->workarea, "mdl_snap_override_popup");
        return 0;
    }
    // In the drawing editor the selection holds objects of the drawing.
    if (event->x && event->y && sel_get_popup_select() && drawings::Drawings_i::Get()->GetEditorMode() != drawings::EDITOR_DRAWING)
        recordSelection(*event,
                        [&] { selt_model_click(event->world ? event->world : event->workarea, event->workarea, *event->x, *event->y); });
    UpdateAdaptivityCheckOptions();
    dau_attachpopupmenu(event->workarea, gr_get_model_popup_menu_name());
    return 0;
}
