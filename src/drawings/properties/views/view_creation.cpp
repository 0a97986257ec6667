/*
 * Handles the settings that say which views a drawing gets and how they look. The list of views
 * exists twice in a set: as rows in one text, and as classic switches with one value for each kind
 * of view. Dialog hooks keep the two in step when a dialog is shown, applied, saved or loaded, and
 * an option decides which one the user edits. Applied settings go into the drawing record, which
 * collects bits for what has changed; checks and the conversion of old settings work on the set
 * alone.
 */
#include "drawings/properties/views/view_creation.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/attributes/view_table.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/marks/view_mark_content.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/views/view_fields.h"
#include "fundora/log.h"
#include "plana/drawings.h"
#include "plana/records/drawing.h"

namespace {

drawings::Drawings_i& library() { return *drawings::Drawings_i::Get(); }

// The row must point to a set of this type; refresh() sees to that for panels of a larger dialog.
gr_dv_at_t& shownSet(gr_attr_dialog_t* row) { return *static_cast<gr_dv_at_t*>(row->pCurrentAttributes); }
bool hasSwitches() { return optOptions_c::Get().GetBool("QZ_USE_OLD_DRAWING_CREATION_SETTINGS"); }  // in place of the list

int showViews(gr_attr_dialog_t* row) {
    constexpr int ofSingleParts = 1;
    gr_dv_at_t& set = shownSet(row);
    // The switches are derived from the text at each display, so whatever they held before is
    // lost.
    gr_dv_classic_from_table(set);
    gr_dv_tell_contents(set);
    if (hasSwitches()) {
        // The menu gets its entries before the value is set, so that there is an entry to select.
        FillAttributeFileOptionMenu("optMnu3dViewAttrib", ".vi");
        diaSetFieldValue("optMnu3dViewAttrib", set.aCreate3dViewAttrib);
    } else {
        grat_views_table_fill_from_text(row->pDialogName, set.aDrawingViews);
    }
    gr_dv_follow_fields(row->ObjectType == ofSingleParts);
    return 0;
}

// Leaves both the table and the switches alone, which is why this dialog has no hook for applying
// or saving either.
int showGeneralViews(gr_attr_dialog_t* row) {  // of general arrangement drawings, which the user chooses in the model
    gr_dv_tell_contents(shownSet(row));
    gr_dv_follow_fields(false);
    return 0;
}

// Turns a display function that wants a table row into a refresh callback that gets just the
// dialog's name.
template <int (*show)(gr_attr_dialog_t*)>
int refresh(const char* dialog) {  // also a panel of the dialog above
    // A copy, because the pointer in it may be redirected below; the registered row must keep its
    // own.
    gr_attr_dialog_t row = *FindAttributeDialog(dialog);
    // In the dialog for a whole drawing the current set is the large one, and the display
    // functions would misread it. They get its view settings instead.
    if (gr_get_dialog_layout_name(dialog) == std::string_view(gr_wdr_at_t::layout_name))
        row.pCurrentAttributes = &static_cast<gr_wdr_at_t*>(row.pCurrentAttributes)->dv;
    // The display functions set fields without naming a dialog, so this one has to be current
    // while they run.
    const diaCurrentDialogScope_c scope{dialog};
    return show(&row);
}

// Applying and saving both come through here. With switches the text follows them; otherwise the
// text is read from the table and the switches follow it. Either way the two agree afterwards.
int takeViews(gr_attr_dialog_t* row) {
    gr_dv_at_t& set = shownSet(row);
    if (hasSwitches()) {
        gr_dv_table_from_switches(set);
        return 0;
    }
    grSetText(set.aDrawingViews, grat_views_table_to_text(row->pDialogName));
    gr_dv_classic_from_table(set);
    return 0;
}

void modifyLabel(uint64_t& changes, drLabel_s& label, const gr_dv_at_t& set) {
    // Kept to compare the whole label once at the end, so fields ticked but left at the same value
    // report no change.
    const drLabel_s before = label;
    gr_label_modify(set, label);
    if (set.label_position_en) label.position = set.label_position;
    if (set.label_colour_en) label.symbol_colour = set.label_colour;
    // The same bit as look in gr_dv_modify_drawing().
    if (!(label == before)) changes |= 4;
}

using Rows_t = std::vector<grclaDrawingViewCreationRow_ci>;

// Changes rows that are there and adds none: a switch for a view without a row has no effect. With
// onlyTicked false the tick boxes are ignored and each switch counts.
void takeSwitches(const gr_dv_at_t& set, Rows_t& rows, bool onlyTicked) {
    const auto take = [onlyTicked](int isTicked, auto& value, const auto& wanted) {
        if (isTicked || !onlyTicked) value = wanted;
    };
    const auto takeView = [&](auto& row, int isTicked, int creation, int isLabelTicked, const char* label) {
        // Creation and label have separate ticks, so one can be taken over while the other stays.
        take(isTicked, row.creation, creation);
        take(isLabelTicked, row.label, label);
    };
    for (auto& row : rows) switch (row.viewType) {
            case GR_V_FRONT: takeView(row, set.cre_front_view_en, set.cre_front_view, set.LabelFrontView_en, set.aLabelFrontView); break;
            case GR_V_UP: takeView(row, set.cre_top_view_en, set.cre_top_view, set.LabelTopView_en, set.aLabelTopView); break;
            case GR_V_BACK: takeView(row, set.cre_back_view_en, set.cre_back_view, set.LabelBackView_en, set.aLabelBackView); break;
            case GR_V_DOWN: takeView(row, set.cre_bottom_view_en, set.cre_bottom_view, set.LabelBottomView_en, set.aLabelBottomView); break;
            // The single value goes to each section row, however many there are; the labels of
            // sections and end views aren't touched.
            case GR_V_SECTION: take(set.cre_cuts_en, row.creation, set.cre_cuts); break;
            case GR_V_SIDE: take(set.cre_end_views_en, row.creation, set.cre_end_views); break;
            case GR_V_3D:
                take(set.Create3dView_en, row.creation, set.Create3dView);
                // Only a 3D row takes an attribute file from the switches; files of other rows
                // survive.
                take(set.Create3dViewAttrib_en, row.file, set.aCreate3dViewAttrib);
                break;
        }
}

int switchValue(int value) {
    // Lets 0, 1 and 2 pass. Anything else, such as 3 or -1, asserts and becomes 0.
    if (value >= 0 && value <= 2) return value;
    qzAssert(false, "Unsupported value in SetGrDrawingOnOffFlag()");
    return 0;
}

int grScaleOfPlansCB(const char* dialog, const char* field, const char* enable) {
    // A plain comparison can't see that the user picked the present scale again. The count can:
    // gr_dv_modify_drawing() takes the scale when the count exceeds the one in the drawing.
    if (gr_attr_dialog_t* row = FindAttributeDialog(dialog)) ++shownSet(row).main_scale_chosen;  // also when it is the same once more
    return diaEnableOnCB(dialog, field, enable);
}

// Exists for its side effect: the hooks are registered while static objects are initialised, and
// the second group only if the first call returned true.
[[maybe_unused]] const bool isHooked =
    grAddDialogHooks(
        {.pRefreshCB = refresh<showViews>, .pDisplayCB = showViews, .pApplyCB = takeViews, .pSaveCB = takeViews, .pLoadCB = showViews},
        {"wdv_dial", "adv_dial", "cudv_dial"}) &&
    grAddDialogHooks({.pRefreshCB = refresh<showGeneralViews>, .pDisplayCB = showGeneralViews, .pLoadCB = showGeneralViews}, {"gdv_dial"});

}  // namespace

DA_CALLBACK(grScaleOfPlansCB);

void gr_dv_tell_contents(gr_dv_at_t& set) {
    const auto tell = [](char(&text)[80], const gr_view_ref_mark_content_at_t& content) {
        grSetText(text, *content.ContentString ? diaGetLabelText("albl__Mark__") : "");
    };
    tell(set.aViewMarkA1, set.ViewLabelMarkA1);
    tell(set.aViewMarkA2, set.ViewLabelMarkA2);
    tell(set.aViewMarkA3, set.ViewLabelMarkA3);
    tell(set.aViewMarkA4, set.ViewLabelMarkA4);
    tell(set.aViewMarkA5, set.ViewLabelMarkA5);
}

// Goes from text to switches, and gr_dv_table_from_switches() goes back. Call it whenever the text
// was changed, or the switches will be out of date.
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
    // The labels come in the order front, back, top, bottom, which isn't the order of the switches
    // above.
    grSetText(set.aLabelFrontView, views.labels[0]);
    grSetText(set.aLabelBackView, views.labels[1]);
    grSetText(set.aLabelTopView, views.labels[2]);
    grSetText(set.aLabelBottomView, views.labels[3]);
    grSetText(set.aCreate3dViewAttrib, views.file_3d);
}

void gr_dv_table_from_switches(gr_dv_at_t& set) {
    // The old rows are parsed and altered rather than built anew, so what the switches don't cover
    // stays in them.
    Rows_t rows = library().ParseViewRows(set.aDrawingViews);
    takeSwitches(set, rows, false);
    grSetText(set.aDrawingViews, library().FormatViewRows(rows));
}

// Bits are only added to changes, so the caller can collect those of several sets. A value counts
// if its tick is set and it really differs.
void gr_dv_modify_drawing(uint64_t& changes, drDrawing_s& drawing, const gr_dv_at_t& edited) {
    // scale is 2 and 4 together and so includes look. Bit 42 needs the wide type, as shifting a
    // plain int that far would overflow.
    constexpr uint64_t anew = 1, scale = 6, look = 4, datum = uint64_t(1) << 42;
    drViews_s& views = drawing.views;
    const auto take = [&](int isEnabled, auto& value, const auto& wanted, uint64_t bits, double tolerance = grSeenDifference) {
        // With tolerance 0 any difference counts, however small; the cut lengths and the rotation
        // about z use that.
        if (!isEnabled || std::abs(double(value) - double(wanted)) <= tolerance) return;
        value = wanted;
        changes |= bits;
    };
    // The tolerance grows with the scale: at 50 it is 0.00005, at 0.01 it is 0.00000001. A fixed
    // one would miss changes to very small scales.
    const bool isOther = std::abs(views.main_scale - edited.main_scale) > 1e-6 * views.main_scale;  // below 1 it enlarges
    if (edited.main_scale_en && (isOther || edited.main_scale_chosen > views.main_scale_chosen)) {
        views.main_scale = edited.main_scale;
        // Stored along with the scale, so that applying the same set again isn't taken for a new
        // choice.
        views.main_scale_chosen = edited.main_scale_chosen;
        changes |= scale;
    }
    take(edited.np_extrema_size_en, views.np_extrema_size, edited.np_extrema_size, look);
    take(edited.coord_sys_en, views.coord_sys, edited.coord_sys, anew);
    take(edited.coord_sys_x_rotate_en, views.coord_sys_x_rotate, edited.coord_sys_x_rotate, anew);
    take(edited.coord_sys_y_rotate_en, views.coord_sys_y_rotate, edited.coord_sys_y_rotate, anew);
    take(edited.coord_sys_z_rotate_en, views.coord_sys_z_rotate, edited.coord_sys_z_rotate, anew, 0);
    take(edited.Unfolded_en, views.Unfolded, edited.Unfolded, anew);
    take(edited.Unwarped_en, views.Unwarped, edited.Unwarped, anew);
    take(edited.Elevation_datum_point_en, views.Elevation_datum_point, edited.Elevation_datum_point, datum);
    take(edited.ElevationDatumSwitch_en, views.ElevationDatumSwitch, edited.ElevationDatumSwitch, datum);
    // One tick covers all four values for shortening.
    take(edited.cut_param_en, views.ViewShorteningOn, edited.ViewShorteningOn, look);
    take(edited.cut_param_en, views.cut_length, edited.cut_length, look, 0);
    take(edited.cut_param_en, views.cut_min_dist, edited.cut_min_dist, look, 0);
    take(edited.cut_param_en, views.cut_skew_parts, edited.cut_skew_parts, look);
    take(edited.EnlargedPartViewScale_en, views.EnlargedPartViewScale, edited.EnlargedPartViewScale, scale);
    take(edited.DetailViewScale_en, views.DetailViewScale, edited.DetailViewScale, scale);
    take(edited.CreateDetailViews_en, views.CreateDetailViews, edited.CreateDetailViews, look);
    modifyLabel(changes, views.label, edited);
    take(edited.Reflected_en, views.Reflected, edited.Reflected, look);
    take(edited.HoleSymbol_en, views.HoleSymbol, edited.HoleSymbol, look);

    const Rows_t before = library().ParseViewRows(library().GetStoredText(views.table));
    Rows_t wanted = before;
    // Switches alter only the rows the drawing already has. Without any rows, or without the
    // option, the whole list is replaced, provided that its tick is set.
    if (hasSwitches() && !before.empty())
        takeSwitches(edited, wanted, true);
    else if (edited.cre_front_view_en)  // that of the list
        wanted = library().ParseViewRows(edited.aDrawingViews);
    // Rows are compared, not texts, so a list merely written differently doesn't cause the views
    // to be created anew.
    if (wanted == before) return;
    views.table = library().StoreText(views.table, library().FormatViewRows(wanted));
    changes |= anew;
}

// Gives the key of the first message that applies, or null if there is nothing to object to. With
// onlyEnabled, values without a tick aren't checked.
const char* gr_dv_check_attributes(const gr_dv_at_t& set, bool onlyEnabled) {
    constexpr double smallest = 1e-7;
    // Taking the smaller of the scale and its inverse sets both limits at once: 100 gives 0.01 and
    // passes, 20000000 gives 0.00000005 and fails. Zero and negative scales fail too, and the
    // negated comparison also catches a NaN.
    if ((set.main_scale_en || !onlyEnabled) && !(std::min(set.main_scale, 1 / set.main_scale) >= smallest)) return "dv_err_scale";
    if (!set.cut_param_en && onlyEnabled) return nullptr;
    if (!(set.cut_length >= 0.09)) return "dv_err_cut_length";
    return set.cut_min_dist >= 1 ? nullptr : "dv_err_min_dist";
}

bool DrawingViewsNeedConversion(const std::string& rows) {
    constexpr int view3d = 16;
    // Old settings could name a file only for the 3D view, so a file on any other row shows that
    // the list is already of the new kind. An empty list needs conversion.
    return std::ranges::none_of(drawings::Drawings_i::Get()->ParseViewRows(rows),
                                [](const auto& row) { return row.viewType != view3d && !row.file.empty(); });
}

void UpdateViewRowsFromOldSettings(const char* dialog, void* record) {
    gr_dv_at_t& set = *static_cast<gr_dv_at_t*>(record);
    // With the option on, the text is rebuilt from the switches even if its rows need no
    // conversion.
    if (!DrawingViewsNeedConversion(set.aDrawingViews) && !optOptions_c::Get().GetBool("QZ_USE_OLD_DRAWING_CREATION_SETTINGS")) return;
    const auto text = [](std::string old) {
        // Old texts hold the character 1 where the rows have a line break.
        std::ranges::replace(old, '\x01', '\n');
        return old;
    };
    std::string file3d = text(set.aCreate3dViewAttrib);
    // The entry for the current file is a translated label, not a file name, so the default file
    // for this dialog takes its place.
    if (file3d == diaGetLabelText("albl_Current_attribute_file")) file3d = DefaultThreeDViewFile(dialog);
    // Replaces the old text as a whole. The labels must be given as front, back, top, bottom, the
    // order in which gr_dv_classic_from_table() reads them.
    grSetText(set.aDrawingViews,
              drawings::Drawings_i::Get()->FormatClassicViews(
                  {.front = switchValue(set.cre_front_view),
                   .top = switchValue(set.cre_top_view),
                   .back = switchValue(set.cre_back_view),
                   .bottom = switchValue(set.cre_bottom_view),
                   .cuts = switchValue(set.cre_cuts),
                   .end = switchValue(set.cre_end_views),
                   .three_d = switchValue(set.Create3dView),
                   .labels = {text(set.aLabelFrontView), text(set.aLabelBackView), text(set.aLabelTopView), text(set.aLabelBottomView)},
                   .file_3d = file3d}));
}
