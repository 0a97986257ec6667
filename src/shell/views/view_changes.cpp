#include "shell/views/view_changes.h"

#include <cmath>

#include "view/table/appl_view.h"
#include "view/table/application_view.h"
#include "view/table/application_window.h"
#include "view/table/e3_view.h"
#include "view/table/view_map.h"

namespace {

void redraw(const applView_t& row) { applPostViewMessage(APPL_REDRAW_VIEW, row.view_number); }

// `isOrdinary`: no undo or redo, which bring the windows of the view back themselves.
void open(const applView_t& row, bool isOrdinary) {
    applShowView(row);  // its window needs a view that is there
    applPostOpenViewMessage(row.view_number, {isOrdinary});
}

void onChange(const applView_t& old, const applView_t& now, bool isOrdinary) {
    const bool is3d = old.view_type == 1 && now.view_type == 1;
    const bool isTurned =
        std::abs(old.rotate_z - now.rotate_z) > 0.1 || std::abs(old.rotate_x - now.rotate_x) > 0.1 || old.projection != now.projection;
    const bool isMoved = applViewSystemsDiffer(old.display_system, now.display_system);
    bool isOther = applViewGeometryDiffers(old, now) || applViewDisplayFlagsDiffer(old, now) || applViewRepresentationDiffers(old, now);

    if (applIsDrawingViewIndex(now.view_number)) {
        if (isOther || isMoved || isTurned) redraw(now);
        return;
    }
    if (old.name != now.name && now.view_number > 0) applSetViewWindowTitle(now.view_number, applGetViewWindowName(now.view_number));
    if (is3d) {  // its camera follows without drawing anything anew
        if ((old.flags_c ^ now.flags_c) & 0xf7800 || old.flags_e != now.flags_e)
            applPostViewMessage(APPL_UPDATE_REPRESENTATION, now.view_number);
        if (isTurned) applPostViewMessage(APPL_RECREATE_CAMERA, now.view_number);
    } else {
        isOther |= isMoved || isTurned;
    }

    if (old.visibility == now.visibility && !isOther) return;
    if (!now.visibility) return applHideView(now);
    if (!old.visibility) return open(now, isOrdinary);
    const applViewOpenData_t less = applCompareViewRecords(old, now);
    applPostOpenViewMessage(now.view_number, isOrdinary || less.reach ? less : applViewOpenData_t{});
}

}  // namespace

int applViewTableTrigger(const applView_t* old, const applView_t* now, int mode, int event) {
    applClearViewRecordCache();
    if (!applViewSwitches().trigger) return 0;
    const bool isOrdinary = mode == 2;
    switch (event) {
        case 1:
            if (!now) break;
            if (isOrdinary || applIsDrawingViewIndex(now->view_number))
                applShowView(*now);  // whoever has made it opens its window
            else if (now->view_number > 0)
                open(*now, false);
            break;
        case 2:
            if (old && now) onChange(*old, *now, isOrdinary);
            break;
        case 3:
            if (old) applHideView(*old);
            break;
    }
    return 0;
}
