/*
 * Keeps two forms of one choice in step: the table of views to create, held as text in
 * aDrawingViews, and the older switches and labels beside it. Showing or loading a dialog fills
 * the switches from the table, while applying or saving writes them back into its rows. Apart from
 * these hooks, the scale and cut values can be checked, and a record from old settings can have
 * its table built from the switches.
 */
#include "drawings/properties/view_creation.h"

#include <algorithm>

#include "base/options/opt_options.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/record_layouts.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& library() { return *drawings::Drawings_i::Get(); }

gr_dv_at_t& shownSet(gr_attr_dialog_t* row) { return *static_cast<gr_dv_at_t*>(row->pCurrentAttributes); }
int showSwitches(gr_attr_dialog_t* row) { return gr_dv_classic_from_table(shownSet(row)), 0; }
int takeSwitches(gr_attr_dialog_t* row) { return gr_dv_table_from_switches(shownSet(row)), 0; }

[[maybe_unused]] const bool isHooked =
    grAddDialogHooks({.pDisplayCB = showSwitches, .pApplyCB = takeSwitches, .pSaveCB = takeSwitches, .pLoadCB = showSwitches},
                     {"wdv_dial", "adv_dial", "cudv_dial"});

}  // namespace

void gr_dv_classic_from_table(gr_dv_at_t& set) {
    drClassicViews_s views;
    library().SplitClassicViews(set.aDrawingViews, views);
    set.cre_front_view = views.front;
    set.cre_top_view = views.top;
    set.cre_back_view = views.back;
    set.cre_bottom_view = views.bottom;
    set.cre_cuts = views.cuts;
    set.cre_end_views = views.end;
    set.Create3dView = views.three_d;
    // The labels come in the order front, back, top, bottom, unlike the switches above.
    // UpdateViewRowsFromOldSettings has to pass them in the same order.
    grSetText(set.aLabelFrontView, views.labels[0]);
    grSetText(set.aLabelBackView, views.labels[1]);
    grSetText(set.aLabelTopView, views.labels[2]);
    grSetText(set.aLabelBottomView, views.labels[3]);
    grSetText(set.aCreate3dViewAttrib, views.file_3d);
}

// Only the creation value of existing rows changes. Rows of the same type all get the same value,
// other types keep theirs, and a switch whose type has no row adds none. Labels aren't written
// back.
void gr_dv_table_from_switches(gr_dv_at_t& set) {
    std::vector<grclaDrawingViewCreationRow_ci> rows = library().ParseViewRows(set.aDrawingViews);
    for (auto& row : rows) switch (row.viewType) {
            case GR_V_FRONT: row.creation = set.cre_front_view; break;
            case GR_V_UP: row.creation = set.cre_top_view; break;
            case GR_V_BACK: row.creation = set.cre_back_view; break;
            case GR_V_DOWN: row.creation = set.cre_bottom_view; break;
            case GR_V_SECTION: row.creation = set.cre_cuts; break;
            case GR_V_SIDE: row.creation = set.cre_end_views; break;
            case GR_V_3D: row.creation = set.Create3dView; break;
        }
    grSetText(set.aDrawingViews, library().FormatViewRows(rows));
}

// Gives the key of a message, or null if all is well. Taking the smaller of the scale and its
// inverse allows 1e-7 to 1e7 with one test. The negated comparisons make zero, negative and NaN
// scales fail too.
const char* gr_dv_check_attributes(const gr_dv_at_t& set, bool onlyEnabled) {
    constexpr double smallest = 1e-7;
    if ((set.main_scale_en || !onlyEnabled) && !(std::min(set.main_scale, 1 / set.main_scale) >= smallest)) return "dv_err_scale";
    if (!set.cut_param_en && onlyEnabled) return nullptr;
    if (!(set.cut_length >= 0.09)) return "dv_err_cut_length";
    return set.cut_min_dist >= 1 ? nullptr : "dv_err_min_dist";
}

// True unless a row other than the 3D one names a file. An empty table needs conversion, and so
// does one where only the 3D row has a file.
bool DrawingViewsNeedConversion(const std::string& rows) {
    constexpr int view3d = 16;
    return std::ranges::none_of(drawings::Drawings_i::Get()->ParseViewRows(rows),
                                [](const auto& row) { return row.viewType != view3d && !row.file.empty(); });
}

void UpdateViewRowsFromOldSettings(const char*, void* record) {
    gr_dv_at_t& set = *static_cast<gr_dv_at_t*>(record);
    if (!DrawingViewsNeedConversion(set.aDrawingViews) && !optOptions_c::Get().GetBool("QZ_USE_OLD_DRAWING_CREATION_SETTINGS")) return;
    // In the old text the character 1 stands for a line break.
    const auto text = [](std::string old) {
        std::ranges::replace(old, '\x01', '\n');
        return old;
    };
    // The table is built anew from the switches, so rows it had before don't survive.
    grSetText(set.aDrawingViews,
              drawings::Drawings_i::Get()->FormatClassicViews(
                  {.front = set.cre_front_view,
                   .top = set.cre_top_view,
                   .back = set.cre_back_view,
                   .bottom = set.cre_bottom_view,
                   .cuts = set.cre_cuts,
                   .end = set.cre_end_views,
                   .three_d = set.Create3dView,
                   .labels = {text(set.aLabelFrontView), text(set.aLabelBackView), text(set.aLabelTopView), text(set.aLabelBottomView)},
                   .file_3d = text(set.aCreate3dViewAttrib)}));
}
