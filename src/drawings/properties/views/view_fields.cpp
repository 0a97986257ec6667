// Which fields of the properties of views can be edited: that depends on other fields, on the kind of the drawing and on what is selected.

#include "drawings/properties/views/view_fields.h"

#include <algorithm>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/attributes/enable_fields.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/selection/selection_info.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"

namespace {

// The fetch is repeated at each call, so nothing here holds on to a drawings object between two
// callbacks.
drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

using Fields_t = std::initializer_list<const char*>;
// This and setVisible pass no dialog name: they work on whichever dialog is current. Code that
// runs outside a dialog's own handling, as selectionChanged does, has to open a scope first.
void setSensitive(Fields_t fields, bool isOn) {
    for (const char* field : fields) diaSetFieldAttributeFlag(field, diaFieldSensitive, isOn);
}
void setVisible(Fields_t fields, bool isOn) {
    for (const char* field : fields) diaSetFieldAttributeFlag(field, diaFieldVisible, isOn);
}

// Fields that are there only where another one has a certain value; without that one they stay as they are.
template <class Test>
bool follow(const char* field, Fields_t dependent, const Test& test) {
    int32_t value = 0;
    // Without this return the initial 0 would be tested as if the dialog had said it, and the
    // dependent fields would be greyed by a field that could not be read.
    if (!diaGetFieldValue(field, &value)) return false;
    setSensitive(dependent, test(value));
    return true;
}
bool isSet(int32_t value) { return value != 0; }

// Mode 1 greys the four extents and the two depths; with 0 or any other mode they can be typed in.
// Their values are not touched, so they are still there when the mode is changed back.
void followSize() {
    follow("gr_view_size_mode",
           {"gr_view_x_min", "gr_view_x_max", "gr_view_y_min", "gr_view_y_max", "gr_view_depth_neg", "gr_view_depth_pos"},
           [](int32_t mode) { return mode != 1; });
}
void followShortening() { follow("gr_view_cut_on", {"gr_view_cut_skew_parts", "gr_view_cut_min_dist", "gr_view_cut_length"}, isSet); }
// With the switch at 0 the datum is greyed. In the dialog of views showDatumOfView then fills the
// greyed field with the height of the selected view.
bool followDatum() { return follow("optElevationDatumSwitch", {"chkButElevationDatum_en", "txtElevationDatum"}, isSet); }
void followLabelLine() {
    follow("optViewLabelLineLengthType", {"fldViewLabelCustomLength"}, [](int32_t type) { return type == 1; });
}

// Compared with what GetOpenDrawingType returns. Other numbers occur in the tests too:
// showDeformation has a case of its own for 0.
enum EditorType_e { GENERAL = 1, SINGLE_PART = 2, ASSEMBLY = 3 };

// Keeps the order of the selection, which followViews needs because the last view decides there. A
// selected id that yields no view object is left out, so the list can be shorter than the
// selection, or empty.
std::vector<std::unique_ptr<grclaView_c>> selectedViews() {
    std::vector<std::unique_ptr<grclaView_c>> views;
    for (const drSelected_s& item : grseSelectionInfo_c().Items())
        if (auto view = item.type == GR_O_DRAWING_VIEWS ? plana().GetViewObject(item.id, 0) : nullptr) views.push_back(std::move(view));
    return views;
}

// The test for an empty list is needed because all_of is true of no views at all: in a drawing of
// an assembly with nothing selected, unfolding would otherwise be offered. In a drawing of a
// single part the selection does not matter.
bool canUnfold(const std::vector<std::unique_ptr<grclaView_c>>& views) {  // only single parts can be, also in drawings of assemblies
    return plana().GetOpenDrawingType() == SINGLE_PART ||
           (!views.empty() && std::ranges::all_of(views, [](const auto& view) { return view->IsKind(DR_VIEW_SINGLE_PART_2); }));
}

// Unfolded and unwarped exclude each other, in views ("gr_view_…") as in the settings of drawings ("gr_dv_…").
void followDeformation(const std::string& edited) {
    // Splits the name behind its last underscore, so that one function serves both prefixes:
    // "gr_view_unfolded" gives "gr_view_" and "unfolded", hence the other field
    // "gr_view_unwarped"; "gr_dv_unwarped" gives "gr_dv_unfolded". In a name without an underscore
    // rfind returns npos, and npos + 1 is 0, so substr stays in range.
    const size_t kind = edited.rfind('_') + 1;
    const std::string other = edited.substr(0, kind) + (edited.substr(kind) == "unfolded" ? "unwarped" : "unfolded");
    int32_t value = 0;
    const int32_t off = 0;
    if (!diaGetFieldValue(edited.c_str(), &value)) return;
    // When unwarping is switched off, unfolding must not become editable for views that cannot be
    // unfolded. That needs a look at the selection in one case only, the views of an assembly
    // drawing; the settings of drawings and the unwarped field are offered at once.
    const bool isOffered = other != "gr_view_unfolded" || plana().GetOpenDrawingType() != ASSEMBLY || canUnfold(selectedViews());
    // The joined "_en" name is a temporary that lives until the end of this statement, long enough
    // for the call but not for a list kept in a variable.
    setSensitive({other.c_str(), (other + "_en").c_str()}, !value && isOffered);
    // Greying alone would leave both values at 1, and a greyed value is still a value of the
    // dialog. The check box of the other field keeps its state.
    if (value == 1) diaSetFieldValue(other.c_str(), &off);
}
// Works on visibility, while followDeformation and followViews work on sensitivity, so the order
// among them is free. Type 1 hides everything here, and 0, 2 and 3 show everything; any further
// type, say 4, shows unwarping but not unfolding.
void showDeformation() {
    const int type = plana().GetOpenDrawingType();
    setVisible({"contDeformedObjects"}, type != GENERAL);
    setVisible({"gr_view_unwarped", "gr_view_unwarped_en"}, type != GENERAL);
    setVisible({"gr_view_unfolded", "gr_view_unfolded_en"}, !type || type == SINGLE_PART || type == ASSEMBLY);
}

// While levels count from the plane of the one selected view, its height is shown.
void showDatumOfView() {
    // The height is written only if exactly one view is selected and the switch was read as 0.
    // With the switch on the field holds the user's own datum, which must not be overwritten. A
    // view that cannot be fetched shows as 0.
    int32_t isOwn = 0;
    std::vector<int> views;
    for (const drSelected_s& item : grseSelectionInfo_c().Items())
        if (item.type == GR_O_DRAWING_VIEWS) views.push_back(item.id);
    if (views.size() != 1 || !diaGetFieldValue("optElevationDatumSwitch", &isOwn) || isOwn) return;
    const auto view = plana().GetViewObject(views.front(), 0);
    const double height = view ? view->GetCoordinateSystem().origin.z : 0;
    diaSetFieldValue("txtElevationDatum", &height);
}

// Needs a part that the view belongs to: with part_id 0 the answer is false whatever the kind.
bool looksFromBeside(const grclaView_c& view) {  // front views can tell from where
    const int kind = view.GetKind();
    return view.GetRecord().part_id && kind != GR_V_FRONT && kind != GR_V_3D;
}

// Only 3-D views can be turned, only others dimensioned: the last selected one decides.
void followViews(const std::vector<std::unique_ptr<grclaView_c>>& views) {
    // Unlike the other fields, which the last view decides, marks need every selected view to
    // qualify: one front view among three sections greys them. The empty list is tested first
    // since all_of would accept it.
    const bool canBeMarked = !views.empty() && std::ranges::all_of(views, [](const auto& view) { return looksFromBeside(*view); });
    setSensitive({"optShowMarks", "chkShowMarks", "txtDirMarkHeight", "chkDirMarkHeight"}, canBeMarked);
    // Without views the fields below stay as they were, whereas the direction marks have just been
    // greyed.
    if (views.empty()) return;
    const bool is3D = views.back()->GetKind() == GR_V_3D;
    setSensitive({"txtFldRotation3dX", "txtFldRotation3dY", "chkButRotation3dX_en", "chkButRotation3dY_en"}, is3D);
    setSensitive({"table_RuleTable", "btnAddRule"}, !is3D);  // it has no dimensions
    setSensitive({"gr_view_unfolded", "gr_view_unfolded_en"}, canUnfold(views));
    setSensitive({"gr_view_unwarped", "gr_view_unwarped_en"}, true);
    // Has to come after the two calls above, which make both fields editable again without regard
    // to each other. Should both values be 1, unfolding wins: it comes first and clears unwarping,
    // whose value is then 0 and is not followed.
    for (const char* field : {"gr_view_unfolded", "gr_view_unwarped"})
        if (int32_t value = 0; diaGetFieldValue(field, &value) && value) followDeformation(field);
}

// Runs on changes of the selection, outside any callback of the dialog, so the scope makes the
// dialog current before fields are read or set. Size, shortening and label line are left out
// because they depend on values of the dialog, not on the selection.
void selectionChanged(int type, int, int, int) {
    const diaCurrentDialogScope_c scope{type == GR_O_DRAWING_VIEWS ? "view_dial" : nullptr};
    if (!scope) return;
    followViews(selectedViews());
    showDatumOfView();
}

void followAll(grPanel_s&) {
    // A static local is initialised once, at the first call. As followAll runs at each refresh and
    // each showing, a plain call here would add the listener again every time. The variable itself
    // is not read.
    [[maybe_unused]] static const bool isListening = selt_add_change_listener(selectionChanged);
    showDeformation();
    followSize();
    followShortening();
    followDatum();
    followLabelLine();
    followViews(selectedViews());
    showDatumOfView();
}

// Clears the check boxes in the record, not in the dialog, and leaves the values alone.
// gr_view_modify_view takes over only what is ticked there, so a field added to the panel needs
// its flag in this list too; otherwise views would still get it after the panel is switched off.
void clearFlags(grPanel_s& panel, bool isOn) {  // its fields are the view's own: without the panel none of them is given to views
    if (isOn) return;
    auto& set = *static_cast<gr_view_at_t*>(panel.OwnerRow()->pCurrentAttributes);
    for (int gr_view_at_t::*flag : {&gr_view_at_t::scale_en,
                                    &gr_view_at_t::cut_param_en,
                                    &gr_view_at_t::size_mode_en,
                                    &gr_view_at_t::extreme_en,
                                    &gr_view_at_t::np_extrema_size_en,
                                    &gr_view_at_t::Unfolded_en,
                                    &gr_view_at_t::Reflected_en,
                                    &gr_view_at_t::HoleSymbol_en,
                                    &gr_view_at_t::Unwarped_en,
                                    &gr_view_at_t::Elevation_datum_point_en,
                                    &gr_view_at_t::ElevationDatumSwitch_en,
                                    &gr_view_at_t::ViewPlace_en,
                                    &gr_view_at_t::label_position_en,
                                    &gr_view_at_t::label_colour_en,
                                    &gr_view_at_t::ViewLabelHorizontalPosition_en,
                                    &gr_view_at_t::ViewLabelMarkSymbolIndex_en,
                                    &gr_view_at_t::ViewLabelMarkSymbolSize_en,
                                    &gr_view_at_t::ViewLabelLineLength_en,
                                    &gr_view_at_t::ViewLabelMarkA1_en,
                                    &gr_view_at_t::ViewLabelMarkA2_en,
                                    &gr_view_at_t::ViewLabelMarkA3_en,
                                    &gr_view_at_t::ViewLabelMarkA4_en,
                                    &gr_view_at_t::ViewLabelMarkA5_en,
                                    &gr_view_at_t::DirectionMarks_en,
                                    &gr_view_at_t::DirectionMarkHeight_en,
                                    &gr_view_at_t::Rotation3dX_en,
                                    &gr_view_at_t::Rotation3dY_en,
                                    &gr_view_at_t::DimensionCreationMethod_en,
                                    &gr_view_at_t::ViewLabelMarkSymbolPosition_en,
                                    &gr_view_at_t::UseDetailedObjectLevelSettings_en})
        set.*flag = 0;
}

// Nobody reads this constant: it exists so that its initialiser registers the steps when the
// program starts.
[[maybe_unused]] const bool hasSteps =
    grAddPanelSteps({.refresh = followAll, .show = followAll, .enable = clearFlags}, {"PanelAttributes"});

// Settings of drawings for their views
// -------------------------------------------------------------------------------------------------------------

void follow3D() {
    // Only the value 2 frees the attributes of the 3-D view; 0 and 1 grey them.
    constexpr int32_t created = 2;
    follow("optMnuCreate3dView", {"optMnu3dViewAttrib", "But3dViewAttributes_en"}, [](int32_t value) { return value == created; });
}

void followAnchorPlan() {  // a drawing that is open remains what it is
    setSensitive({"optMnuIsAnchorPlanDrawing", "optMnuIsAnchorPlanDrawing_en"}, !plana().gr_get_drawing_visibility());
    // Both start at 0, so a field that cannot be read counts as off. The switch for details is
    // read only for an anchor plan: with isPlan 0 and details at 1, hasDetails stays 0 and the
    // detail scale is greyed along with the switch it depends on.
    int32_t isPlan = 0, hasDetails = 0;
    diaGetFieldValue("optMnuIsAnchorPlanDrawing", &isPlan);
    if (isPlan) diaGetFieldValue("optMnuCreateDetailViews", &hasDetails);
    setSensitive({"txtFldEnlargedPartViewScale", "txtFldEnlargedPartViewScale_en", "optMnuCreateDetailViews", "optMnuCreateDetailViews_en"},
                 isPlan);
    setSensitive({"txtFldDetailViewScale", "txtFldDetailViewScale_en"}, hasDetails);
}

// Callbacks: dialog, field, its check box
// -------------------------------------------------------------------------------------------------------------

template <class Follow>
int edited(const char* dialog, const char* field, const char* enable, const Follow& follow) {
    // The scope comes first because the follow functions name fields but no dialog. The result of
    // the callback is that of diaEnableOnCB, which deals with the check box of the edited field.
    const diaCurrentDialogScope_c scope{dialog};
    follow();
    return diaEnableOnCB(dialog, field, enable);
}

int grDrawingViewSizeTypeChangedCB(const char* dialog, const char* field, const char* enable) {
    return edited(dialog, field, enable, followSize);
}
int grDrawingViewShorteningCB(const char* dialog, const char* field, const char* enable) {
    return edited(dialog, field, enable, followShortening);
}
int grSymbolLineLengthTypeChangedCB(const char* dialog, const char* field, const char* enable) {
    return edited(dialog, field, enable, followLabelLine);
}
int grIncluded3dAttribChanged(const char* dialog, const char* field, const char* enable) { return edited(dialog, field, enable, follow3D); }
int grAnchorPlanOnChangeCB(const char* dialog, const char* field, const char* enable) {
    return edited(dialog, field, enable, followAnchorPlan);
}
int grDrawingViewElevationDatumSwitchCB(const char* dialog, const char* field, const char* enable) {
    return edited(dialog, field, enable, followDatum);
}
int grViewElevationDatumSwitchCB(const char* dialog, const char* field, const char* enable) {
    // The dialog of views needs the second step as well: switching back to 0 greys the datum, and
    // the field should then show the height of the view instead of the number typed before.
    return edited(dialog, field, enable, [] {
        followDatum();
        showDatumOfView();
    });
}
int grViewWarpingUnfoldingModifyCB(const char* dialog, const char* field, const char* enable) {
    // A null name becomes an empty one, since a std::string must not be built from a null pointer.
    return edited(dialog, field, enable, [=] { followDeformation(field ? field : ""); });
}

// The same rule as followShortening, for a dialog whose fields carry the prefix "gr_dc_"; the next
// callback does so for followLabelLine.
int gratDcDrawingViewShorteningCB(const char* dialog, const char* field, const char* enable) {
    return edited(dialog, field, enable, [] {
        follow("gr_dc_view_cut_on", {"gr_dc_view_cut_skew_parts", "gr_dc_view_cut_min_dist", "gr_dc_view_cut_length"}, isSet);
    });
}
int gratDcSymbolLineLengthTypeChangedCB(const char* dialog, const char* field, const char* enable) {
    return edited(dialog, field, enable,
                  [] { follow("optDcViewLabelLineLengthType", {"fldDcViewLabelCustomLength"}, [](int32_t type) { return type == 1; }); });
}

int gr_display_dr_pmark_attr(const char* dialog, const char* field) {
    // Comparing needs a valid string, so a null name becomes an empty one, which matches neither
    // button and leaves the definition null.
    const std::string_view button = field ? field : "";
    const char* definition = button == "gr_wdraw_pmark" ? "gr_wpm_attrib" : button == "gr_adraw_pmark" ? "gr_apm_attrib" : nullptr;
    if (const char* marks = FindChildAttributeDialog(dialog, definition)) gr_fill_attr_dialog(marks);
    return 0;
}

}  // namespace

DA_CALLBACK(grDrawingViewSizeTypeChangedCB);
DA_CALLBACK(grDrawingViewShorteningCB);
DA_CALLBACK(grSymbolLineLengthTypeChangedCB);
DA_CALLBACK(grIncluded3dAttribChanged);
DA_CALLBACK(grAnchorPlanOnChangeCB);
DA_CALLBACK(grDrawingViewElevationDatumSwitchCB);
DA_CALLBACK(grViewElevationDatumSwitchCB);
DA_CALLBACK(grViewWarpingUnfoldingModifyCB);
DA_CALLBACK(gratDcDrawingViewShorteningCB);
DA_CALLBACK(gratDcSymbolLineLengthTypeChangedCB);
DA_CALLBACK(gr_display_dr_pmark_attr);

// The same in a panel, whose row every check box that is ticked ticks too.
DA_CALLBACK_AS(gratPanelDrawingViewSizeTypeChangedCB, grDrawingViewSizeTypeChangedCB);
DA_CALLBACK_AS(gratPanelDrawingViewShorteningCB, grDrawingViewShorteningCB);
DA_CALLBACK_AS(gratPanelSymbolLineLengthTypeChangedCB, grSymbolLineLengthTypeChangedCB);
DA_CALLBACK_AS(gratPanelViewElevationDatumSwitchCB, grViewElevationDatumSwitchCB);
DA_CALLBACK_AS(gratPanelViewWarpingUnfoldingModifyCB, grViewWarpingUnfoldingModifyCB);
// One function can serve the settings of drawings and of views because followDeformation takes the
// prefix from the name of the edited field.
DA_CALLBACK_AS(grDvWarpingUnfoldingModifyCB, grViewWarpingUnfoldingModifyCB);
DA_CALLBACK_AS(gratPanelWarpingUnfoldingChangedCB, grViewWarpingUnfoldingModifyCB);
DA_CALLBACK_AS(gratDrawingViewsAttributesChangedCB, gr_switch_on_enable_field);

void gr_dv_follow_fields(bool canUnfold) {
    setVisible({"gr_dv_unfolded", "gr_dv_unfolded_en"}, canUnfold);
    // Both are followed whatever their values. With unfolding at 1, unwarping is greyed and set to
    // 0; following that 0 then keeps unfolding editable, so the user can switch it off again. With
    // both at 0 each frees the other.
    for (const char* field : {"gr_dv_unfolded", "gr_dv_unwarped"}) followDeformation(field);
    followShortening();
    followDatum();
    followLabelLine();
    follow3D();
    followAnchorPlan();
}
