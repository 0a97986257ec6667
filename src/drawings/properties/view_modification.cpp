/*
 * Carries settings between the view dialog and the views of a drawing. To modify a view, its
 * present settings are read into a set, the ticked values of the dialog are laid over them, and
 * the result is written back; parts, marks, bolts and filters follow in steps of their own. The
 * view is stored only if something came out different. gr_view_modify_selected does this for the
 * selected views and updates the drawing once, and gr_view_fill_dialog goes the other way, from a
 * view into the dialog.
 */
#include "drawings/properties/view_modification.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <memory>
#include <string>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/production/classifier_dialog.h"
#include "drawings/production/classifier_use.h"
#include "drawings/production/drawing_filters.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/mark_sets.h"
#include "drawings/properties/presentation_sets.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/view_attributes.h"
#include "drawings/properties/view_filters.h"
#include "drawings/selection/selection_info.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"
#include "plana/view_filters.h"

namespace {

using Set_t = gr_view_at_t;
drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// Which check box a value has, where their names don't tell
constexpr struct {
    // These pairs are tried before the names are compared. If a layout lacks the check box given
    // here, isOn goes on with the name.
    std::string_view value, enable;
} sharedEnables[] = {
    {"view_scale", "scale_en"},
    {"cut_on", "cut_param_en"},
    {"cut_length", "cut_param_en"},
    {"cut_min_dist", "cut_param_en"},
    {"cut_skew_parts", "cut_param_en"},
    {"xmin", "size_mode_en"},
    {"xmax", "size_mode_en"},
    {"ymin", "size_mode_en"},
    {"ymax", "size_mode_en"},
    {"depth_neg", "size_mode_en"},
    {"depth_pos", "size_mode_en"},
    {"ContentString", "Content_en"},
    {"aLevelMarkPostfix", "LevelMarkPostfix_en"},
    {"quarter_1", "weld_quarter_en"},
    {"quarter_2", "weld_quarter_en"},
    {"quarter_3", "weld_quarter_en"},
    {"quarter_4", "weld_quarter_en"},
    {"ViewLabelCustomLength", "ViewLabelLineLength_en"},
    {"ViewLabelLineLengthType", "ViewLabelLineLength_en"},
    {"ViewLabelMarkSymbolPositionX", "ViewLabelMarkSymbolPosition_en"},
    {"ViewLabelMarkSymbolPositionY", "ViewLabelMarkSymbolPosition_en"},
};

// The name has to be one of the layouts, as the result of the search is used at once.
const gr_resource_t& layoutNamed(std::string_view name) { return *std::ranges::find(grDrawingRecordLayouts(), name, &gr_resource_t::name); }

// Parts are cut off the end until a check box fits: for text_place_top, text_place_top_en and
// text_place_top_enable are tried first, then text_place_en. The longest match wins, so a value's
// own box goes before that of its group. A value without a box counts as off and is never merged.
bool isOn(const gr_resource_t& layout, const char* set, std::string value) {  // text_place_top has the check box text_place_en
    const auto find = [&](std::string_view name) { return std::ranges::find(layout.fields, name, &gr_resource_field_t::name); };
    const auto read = [&](auto field) { return *reinterpret_cast<const int*>(set + field->offset) != 0; };
    const auto shared = std::ranges::find(sharedEnables, value, [](const auto& row) { return row.value; });
    if (shared != std::end(sharedEnables))
        if (const auto field = find(shared->enable); field != layout.fields.end()) return read(field);
    for (size_t end = value.size(); end != value.npos; end = value.rfind('_')) {
        value.resize(end);
        for (const char* ending : {"_en", "_enable"})
            if (const auto field = find(value + ending); field != layout.fields.end()) return read(field);
    }
    return false;
}

template <class Part>
void mergePart(int isEnabled, const Part& edited, Part& merged) {
    if (isEnabled) gr_merge_enabled(edited, merged);
}

// Marks and bolts that follow their drawing do so until they differ from it.
template <class T, class Change>
bool changeOwn(drOwn<T>& setting, const Change& change) {
    // The change is tried on a copy, so a setting that comes out equal isn't assigned and goes on
    // following the drawing.
    T changed = setting.value;
    change(changed);
    if (changed == setting.value) return false;
    setting = changed;
    return true;
}

// gr_view_modify_view compares two such sets byte by byte, so they have to be made in the same
// way.
std::unique_ptr<Set_t> setOf(const grclaView_c& view) {
    auto set = std::make_unique<Set_t>();
    gr_view_attrib_from_view(*set, view);
    return set;
}

std::unique_ptr<grclaView_c> viewOf(int id) { return id ? plana().GetViewObject(id, 0) : nullptr; }

std::vector<int> selectedViews() {
    std::vector<int> views;
    for (const drSelected_s& item : grseSelectionInfo_c().Items())
        if (item.type == GR_O_DRAWING_VIEWS) views.push_back(item.id);
    return views;
}

}  // namespace

// Copies the values whose check box is ticked in edited and leaves the rest of merged alone. The
// check boxes themselves aren't copied. Both pointers must be to records of the named layout, as
// fields are reached by offset and size.
void gr_merge_enabled(std::string_view name, const void* edited, void* merged) {
    const gr_resource_t& layout = layoutNamed(name);
    const char* from = static_cast<const char*>(edited);
    char* to = static_cast<char*>(merged);
    for (const gr_resource_field_t& field : layout.fields) {
        // Nested records are of other types and are passed over here, which is why
        // gr_view_modify_view merges them one by one.
        const bool isValue = field.type == "int" || field.type == "double" || field.type == "str";
        const bool isCheckBox = field.name.ends_with("_en") || field.name.ends_with("_enable");
        if (isValue && !isCheckBox && isOn(layout, from, std::string(field.name)))
            std::memcpy(to + field.offset, from + field.offset, size_t(field.size));
    }
}

bool gr_view_modify_view(grclaView_c& view, const Set_t& edited) {
    const auto before = setOf(view), merged = setOf(view);
    gr_merge_enabled(edited, *merged);
    mergePart(edited.ViewLabelMarkA1_en, edited.ViewLabelMarkA1, merged->ViewLabelMarkA1);
    mergePart(edited.ViewLabelMarkA2_en, edited.ViewLabelMarkA2, merged->ViewLabelMarkA2);
    mergePart(edited.ViewLabelMarkA3_en, edited.ViewLabelMarkA3, merged->ViewLabelMarkA3);
    mergePart(edited.ViewLabelMarkA4_en, edited.ViewLabelMarkA4, merged->ViewLabelMarkA4);
    mergePart(edited.ViewLabelMarkA5_en, edited.ViewLabelMarkA5, merged->ViewLabelMarkA5);
    mergePart(edited.grid_en, edited.vg, merged->vg);
    mergePart(edited.weld_en, edited.vwel, merged->vwel);
    // The placement needs two ticks, that of the weld marks and its own inside them.
    if (edited.weld_en) mergePart(edited.vwel.place_en, edited.vwel.weldpl, merged->vwel.weldpl);
    mergePart(edited.ViewWeld_en, edited.ViewWeld, merged->ViewWeld);
    mergePart(edited.ref_en, edited.vref, merged->vref);
    mergePart(edited.PourBreaks_en, edited.PourBreaks, merged->PourBreaks);
    if (edited.ViewDimensioning_en) merged->ViewDimensioning = edited.ViewDimensioning;
    gr_view_attrib_to_view(view, merged.get(), 0, 1);

    if (edited.part_en) gr_vp_modify_view(view, edited.vp);
    if (edited.npart_en) gr_vnp_modify_view(view, edited.vnp);
    if (edited.rebars_en) gr_vrebar_modify_view(view, edited.vrebar);
    if (edited.NeighborRebar_en) gr_vnrebar_modify_view(view, edited.NeighborRebar);
    if (edited.surf_en) gr_vsurf_modify_view(view, edited.vsurf);
    // Read only after the calls above, since SetRecord puts the whole copy back and an older one
    // would undo what they changed in the record.
    drView_s v = view.GetRecord();
    const struct {
        int isEnabled;
        grMarkKind_e kind;
        // Refers into v, so changing a row of this table changes the record that is set below.
        drOwn<drMarkSet_s>& ofView;
        const gr_mark_at_t& ofSet;
    } marks[] = {{edited.pmark_en, grMarkKind_e::part, v.part_mark, edited.vpm},
                 {edited.npmark_en, grMarkKind_e::neighbourPart, v.neighbour_mark, edited.vnpm},
                 {edited.smark_en, grMarkKind_e::bolt, v.bolt_mark, edited.vsm},
                 {edited.jmark_en, grMarkKind_e::connection, v.connection_mark, edited.vjm},
                 {edited.rebar_mark_en, grMarkKind_e::reinforcement, v.rebar_mark, edited.vrm},
                 {edited.NeighborRebarMark_en, grMarkKind_e::reinforcement, v.neighbour_rebar_mark, edited.NeighborRebarMark},
                 {edited.surf_mark_en, grMarkKind_e::surfacing, v.surfacing_mark, edited.vsurfm}};
    for (const auto& each : marks)
        if (each.isEnabled) changeOwn(each.ofView, [&](drMarkSet_s& d) { gr_mark_modify_library(each.ofSet, d, each.kind); });
    // The one check box sym_en stands for both sym_hole and sym_axis, which their names alone
    // wouldn't tell.
    if (edited.screw_en)
        changeOwn(v.bolts, [&](drBolts_s& d) { gr_modify_library(edited.vs, d, 0, {{"sym_en", {"sym_hole", "sym_axis"}}}); });
    view.SetRecord(v);
    // What counts is the outcome, not the ticks: a ticked scale of 10 on a view that has 10
    // already is no change.
    bool isChanged = std::memcmp(setOf(view).get(), before.get(), sizeof *before) != 0;
    const auto filter = [&](int partType) { return gratFilterTexts(gratFilterTypeOfDrawingDialog("view_dial", partType)).dialog; };
    // The filters come from the dialog and not from the set, so the comparison above can't see
    // them. With |= the call is made even if isChanged is already true.
    if (edited.filter_en) isChanged |= gr_view_set_filter(filter(GRAT_PART), false, false, view);
    if (edited.np_filter_en) isChanged |= gr_view_set_filter(filter(GRAT_NEIGHBOR_PART), true, false, view);
    // An unchanged view isn't stored, so false can mean either that nothing differed or that
    // Modify failed.
    const bool isStored = isChanged && view.Modify();
    // Applied whether or not the view was stored, and without a say in the result. If the setting
    // is ticked but switched off, the view gets an empty list of rows.
    if (edited.UseDetailedObjectLevelSettings_en)
        gratApplyClassifierRowsToView(
            view.GetWorld(), edited.UseDetailedObjectLevelSettings ? gratGetClassifierDialogData(GRAT_VIEW).GetDialogRows() : gratRows_t());
    return isStored;
}

// Gives the number of views that were stored. Without a record no view is touched, and the drawing
// is updated once at the end, not at all for a count of 0.
int gr_view_modify_selected(const gr_attr_dialog_t& row) {
    int count = 0;
    for (const int id : row.pCurrentAttributes ? selectedViews() : std::vector<int>())
        if (const auto view = viewOf(id)) count += gr_view_modify_view(*view, *static_cast<const Set_t*>(row.pCurrentAttributes));
    if (count) plana().Update();
    return count;
}

int gr_view_fill_dialog(const char* dialog, int id) {
    gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    // An id of 0 means the selection, of which the first view alone is shown.
    const std::vector<int> selected = id ? std::vector{id} : selectedViews();
    const auto view = row && !selected.empty() ? viewOf(selected.front()) : nullptr;
    if (!view) return 0;
    const diaCurrentDialogScope_c scope{dialog};
    // The record is filled first, because diaSetFieldValues below shows what it holds. The open
    // child dialogs are refreshed last, once their parent is up to date.
    gr_view_attrib_from_view(*static_cast<Set_t*>(row->pCurrentAttributes), *view);
    gratShowFilters(dialog, drawings::filterOf(*view, false), drawings::filterOf(*view, true));
    gratLoadViewClassifier(view->GetWorld());
    SetDrawingDialogEnables(dialog, IsDialogWithPanels(dialog) ? 0 : diaGetDialogEnableState());
    diaSetFieldValues();
    gratUpdateObjectLevelSettingsSwitch(dialog, false);
    if (row->pRefreshCB) row->pRefreshCB(dialog);
    RefreshOpenChildDialogs(dialog);
    return 1;
}
