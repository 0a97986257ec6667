#include "dialogs/frame/main_work_area.h"

#include <utility>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "view/selection/selection_table.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"

int diaSetupMainWorkArea(const char* popupMenu) {
    constexpr char name[] = "main_world";
    constexpr int notThere = 1, displayed = 3, place[] = {0, 0, 50, 50};
    constexpr double area[] = {0, 0, 100, 100};
    static bool isAtWork = false;  // displaying calls back
    if (std::exchange(isAtWork, true)) return 0;
    const int state = kit_calls::daw_getworkareastate(name);
    if (state == notThere) kit_daw_createworkarea(name, "FNK_MDI_PARENT", place, name, "Debug");
    if (state != displayed) kit_daw_displayworkarea(name, area);
    if (dam_existpopupmenu(name)) dam_detachpopupmenu(name);
    dam_attachpopupmenu(name, popupMenu ? popupMenu : "debug_menu");
    isAtWork = false;
    return 0;
}

bool diaPourRepresentation() {
    constexpr unsigned poursA = 1u << 29, poursC = 1u << 28;
    applView_t view;
    if (const int world = wrld_get_current_world(); !world || !applGetViewRecord(view, world)) return false;
    const bool isOn = view.flags_c & poursC;
    view.flags_a = isOn ? view.flags_a & ~poursA : view.flags_a | poursA;
    view.flags_c ^= poursC;
    selt_unselect_all();
    if (!isOn) models().UpdatePours(0);
    if (!applUpdateViewRowAndRedraw(view)) return false;
    models().CommitChanges();
    return true;
}

DA_CALLBACK(diaPourRepresentation);
