/*
 * Carries attributes between the record behind the view dialog and the views themselves. The
 * generic functions find fields through layout tables that give name, type, offset and size, and
 * read and write the records as raw bytes, so a layout has to match its struct. They pair each
 * value with the check box that governs it; merging, comparing and unticking all rest on that
 * pairing. To change views, gr_view_modify_selected prepares a copy of the dialog's record for
 * each selected view and gr_view_modify_view merges what is ticked and stores the view if it
 * differs. gr_view_fill_dialog goes the other way, from a view into the dialog.
 */
#include "drawings/properties/views/view_modification.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/production/classifier_dialog.h"
#include "drawings/production/classifier_use.h"
#include "drawings/production/drawing_filters.h"
#include "drawings/production/drawing_notes.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/marks/mark_sets.h"
#include "drawings/properties/presentation_sets.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/shown_sets.h"
#include "drawings/properties/views/view_attributes.h"
#include "drawings/properties/views/view_filters.h"
#include "drawings/selection/selection_info.h"
#include "plana/classes/view.h"
#include "plana/cut_off.h"
#include "plana/drawings.h"
#include "plana/keep_on_sheet.h"
#include "plana/view_filters.h"

namespace {

using Set_t = gr_view_at_t;
drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// Which check box a value has, where their names don't tell
constexpr struct {
    // A value may be listed more than once, as quarter_1 is for welds and for texts: enableOf
    // takes the first row whose check box exists in the layout at hand.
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
    {"quarter_1", "weld_quarter_en"},
    {"quarter_2", "weld_quarter_en"},
    {"quarter_3", "weld_quarter_en"},
    {"quarter_4", "weld_quarter_en"},
    {"quarter_1", "text_quarter_en"},
    {"quarter_2", "text_quarter_en"},
    {"quarter_3", "text_quarter_en"},
    {"quarter_4", "text_quarter_en"},
    {"text_placing_mode", "text_place_en"},
    {"size_searching_mode", "size_search_en"},
    {"width", "size_en"},
    {"height", "size_en"},
    {"als_width", "autoscale_low_size_en"},
    {"als_height", "autoscale_low_size_en"},
    {"title_2", "title2_en"},
    {"title_3", "title3_en"},
    {"mark_use_part_end", "use_part_end_en"},
    {"ContentString1", "content_en"},
    {"ContentString2", "content_en"},
    {"ContentString3", "content_en"},
    {"ContentString4", "content_en"},
    {"w_around", "edge_around_enable"},
    {"w_workshop", "workshop_site_enable"},
    {"weld_placing_mode", "weld_place_en"},
    {"negative", "dim_direct_en"},
    {"positive", "dim_direct_en"},
    {"fo_attr", "foreign_object_en"},
    {"ViewLabelCustomLength", "ViewLabelLineLength_en"},
    {"ViewLabelLineLengthType", "ViewLabelLineLength_en"},
    {"ViewLabelMarkSymbolPositionX", "ViewLabelMarkSymbolPosition_en"},
    {"ViewLabelMarkSymbolPositionY", "ViewLabelMarkSymbolPosition_en"},
};

// The name has to be one of the table, as the result of the search is dereferenced without a test.
// For nested sets the type of the field serves as the name.
const gr_resource_t& layoutNamed(std::string_view name) { return *std::ranges::find(grDrawingRecordLayouts(), name, &gr_resource_t::name); }

// The check box of a value: text_place_top has text_place_en, and aCustomPresentation CustomPresentation_en. Null: it has none.
const gr_resource_field_t* enableOf(const gr_resource_t& layout, std::string value) {
    // Returns a pointer into the layout itself. Equal pointers therefore mean the same check box,
    // which the sets of check boxes further down rely on.
    const auto find = [&](std::string_view name) {
        const auto field = std::ranges::find(layout.fields, name, &gr_resource_field_t::name);
        return field == layout.fields.end() ? nullptr : &*field;
    };
    // The table goes before the rule of names. A row whose check box this layout lacks is passed
    // over, and the name is still tried below.
    for (const auto& shared : sharedEnables)
        if (shared.value == value)
            if (const gr_resource_field_t* field = find(shared.enable)) return field;
    // Drops the prefix only before a capital: aCustomPresentation loses its first letter,
    // als_width keeps it.
    if (value.size() > 1 && value[0] == 'a' && value[1] >= 'A' && value[1] <= 'Z') value.erase(0, 1);
    // The first round tries the whole name, each further one drops the last part: text_place_top,
    // then text_place, then text. So a check box of the value's own is found before one that it
    // shares with a group. The loop ends when no underscore is left.
    for (size_t end = value.size(); end != value.npos; end = value.rfind('_')) {
        value.resize(end);
        for (const char* ending : {"_en", "_enable"})
            if (const gr_resource_field_t* field = find(value + ending)) return field;
    }
    return nullptr;
}

// A value without a check box counts as off, so gr_merge_enabled does not copy it.
bool isOn(const gr_resource_t& layout, const char* set, const std::string& value) {
    const gr_resource_field_t* enable = enableOf(layout, value);
    return enable && *reinterpret_cast<const int*>(set + enable->offset) != 0;
}

bool isValue(const gr_resource_field_t& field) {
    const bool isCheckBox = field.name.ends_with("_en") || field.name.ends_with("_enable");
    return !isCheckBox && (field.type == "int" || field.type == "double" || field.type == "str");
}

// In contrast to isValue this lets nested sets through, which the comparing functions enter by
// calling themselves.
bool isContent(const gr_resource_field_t& field) {  // and no check box, nor what the dialog has for itself
    constexpr std::string_view ofDialog[] = {
        "in_file", "out_file", "aInFile", "aOutFile", "InFile", "OutFile", "CurrentContentTableNumber"};
    return !std::ranges::count(ofDialog, field.name) && !field.name.ends_with("_en") && !field.name.ends_with("_enable");
}

// Compared and copied as one block of bytes; its type is not looked up as a layout.
bool isLink(const gr_resource_field_t& field) { return field.name == "fo_attr"; }
bool isWhole(const gr_resource_field_t& field) { return isValue(field) || isLink(field); }  // no set with check boxes of its own

bool isAlike(const gr_resource_field_t& field, const char* a, const char* b) {
    if (isLink(field)) return std::memcmp(a, b, size_t(field.size)) == 0;
    // Compares up to the end of the text, so leftovers behind the terminating zero make no
    // difference. The field size bounds it for a text that fills the field.
    if (field.type == "str") return std::strncmp(a, b, size_t(field.size)) == 0;
    if (field.type == "int") return std::memcmp(a, b, sizeof(int)) == 0;
    // Numbers that went through a conversion may differ in the last digits: 12.0 and 12.0000005
    // are alike, 12.0 and 12.00001 are not.
    return std::abs(*reinterpret_cast<const double*>(a) - *reinterpret_cast<const double*>(b)) < 1e-6;
}

// For a set inside a set two ticks are needed: that of the set itself, passed here, and that of
// each value in it. The merge of the outer record does not reach inside, since it copies plain
// numbers and texts only.
template <class Part>
void mergePart(int isEnabled, const Part& edited, Part& merged) {
    if (isEnabled) gr_merge_enabled(edited, merged);
}

// Marks and bolts that follow their drawing do so until they differ from it.
template <class T, class Change>
bool changeOwn(drOwn<T>& setting, const Change& change) {
    // The change is tried on a copy because the assignment below is what makes the setting the
    // view's own; a view given the values that it already has goes on following its drawing.
    T changed = setting.value;
    change(changed);
    if (changed == setting.value) return false;
    setting = changed;
    return true;
}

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

// Ticks are read from the edited record alone, and neither the check boxes of the merged one nor
// its nested sets are touched.
void gr_merge_enabled(std::string_view name, const void* edited, void* merged) {
    const gr_resource_t& layout = layoutNamed(name);
    const char* from = static_cast<const char*>(edited);
    char* to = static_cast<char*>(merged);
    for (const gr_resource_field_t& field : layout.fields)
        if (isValue(field) && isOn(layout, from, std::string(field.name)))
            std::memcpy(to + field.offset, from + field.offset, size_t(field.size));
}

bool gr_untick_where_different(std::string_view name, void* set, const void* other) {
    const gr_resource_t& layout = layoutNamed(name);
    char* own = static_cast<char*>(set);
    const char* its = static_cast<const char*>(other);
    // Stays true as long as each difference found a check box to clear, so true does not mean that
    // all boxes are still ticked. It becomes false when a differing value has none here; the
    // caller one level up then clears the check box of the whole set, or passes the false on if
    // there is none either.
    bool areAllTicked = true;
    for (const gr_resource_field_t& field : layout.fields) {
        if (!isContent(field)) continue;
        char* const value = own + field.offset;
        const char* const itsValue = its + field.offset;
        // A nested set clears its own check boxes where it can, and in that case the one of the
        // set as a whole stays ticked.
        const bool isDone = isWhole(field) ? isAlike(field, value, itsValue) : gr_untick_where_different(field.type, value, itsValue);
        if (isDone) continue;
        const gr_resource_field_t* enable = enableOf(layout, std::string(field.name));
        enable ? void(*reinterpret_cast<int*>(own + enable->offset) = 0) : void(areAllTicked = false);
    }
    return areAllTicked;
}

// Does not tick by itself: where a value differs, its check box gets the state that it has in the
// record passed as ticked. Check boxes without a differing value stay as they are in the set. The
// result tells of any difference, also of one in a value without a check box.
bool gr_tick_where_different(std::string_view name, void* set, const void* other, const void* ticked) {
    const gr_resource_t& layout = layoutNamed(name);
    const auto at = [](const void* of, const gr_resource_field_t& field) { return static_cast<const char*>(of) + field.offset; };
    bool isAnyDifferent = false;
    for (const gr_resource_field_t& field : layout.fields) {
        if (!isContent(field)) continue;
        char* const value = static_cast<char*>(set) + field.offset;
        const bool isDifferent = isWhole(field) ? !isAlike(field, value, at(other, field))
                                                : gr_tick_where_different(field.type, value, at(other, field), at(ticked, field));
        // A difference deep in a nested set comes up as the result of the call above, so the check
        // box of the set is restored along with the one inside it.
        const gr_resource_field_t* enable = isDifferent ? enableOf(layout, std::string(field.name)) : nullptr;
        if (enable) std::memcpy(static_cast<char*>(set) + enable->offset, at(ticked, *enable), sizeof(int));
        isAnyDifferent |= isDifferent;
    }
    return isAnyDifferent;
}

void gr_take_unchanged(std::string_view name, void* set, const void* before, const void* its, gr_unchanged_e which) {
    const gr_resource_t& layout = layoutNamed(name);
    const auto at = [](const void* of, const gr_resource_field_t& field) { return static_cast<const char*>(of) + field.offset; };
    const auto isUnchanged = [&](const gr_resource_field_t& field) { return isAlike(field, at(set, field), at(before, field)); };
    // Values are sorted into both lists before any is copied, since the changed one of a group may
    // stand behind the unchanged ones in the layout.
    std::set<const gr_resource_field_t*> changed;  // by their check boxes
    std::vector<const gr_resource_field_t*> unchanged;
    for (const gr_resource_field_t& field : layout.fields) {
        if (!isContent(field)) continue;
        char* const value = static_cast<char*>(set) + field.offset;
        if (!isWhole(field))
            gr_take_unchanged(field.type, value, at(before, field), at(its, field), which);
        else if (isUnchanged(field))
            unchanged.push_back(&field);
        else
            changed.insert(enableOf(layout, std::string(field.name)));
    }
    // A ticked check box gives all its values to the view, also those the user left alone. If
    // cut_on was changed and cut_length was not, both belong to cut_param_en, so cut_length is
    // taken from the other record and the view keeps its length. With gr_all_unchanged every
    // unchanged value is taken, whether or not its group has a change.
    for (const gr_resource_field_t* field : unchanged)
        if (which == gr_all_unchanged || changed.contains(enableOf(layout, std::string(field->name))))
            std::memcpy(static_cast<char*>(set) + field->offset, at(its, *field), size_t(field->size));
}

bool gr_untick_given_before(std::string_view name, void* set, const void* before) {
    const gr_resource_t& layout = layoutNamed(name);
    const auto at = [](const void* of, const gr_resource_field_t& field) { return static_cast<const char*>(of) + field.offset; };
    const auto isOnIn = [&](const void* of, const gr_resource_field_t& check) { return *reinterpret_cast<const int*>(at(of, check)) != 0; };
    std::set<const gr_resource_field_t*> changed, unchanged;  // check boxes
    for (const gr_resource_field_t& field : layout.fields) {
        if (!isContent(field)) continue;
        char* const value = static_cast<char*>(set) + field.offset;
        // With the set passed as its own source of ticks the call leaves the check boxes as they
        // are and serves just to compare.
        const bool isChanged = isWhole(field) ? !isAlike(field, value, at(before, field))
                                              : gr_tick_where_different(field.type, value, at(before, field), value);
        // Of nested sets only changed ones are noted; an unchanged one keeps its check box ticked.
        if (isChanged || isWhole(field)) (isChanged ? changed : unchanged).insert(enableOf(layout, std::string(field.name)));
    }
    // Leaves the check boxes that are ticked now though none of their values changed. One shared
    // with a changed value is still needed and drops out, as do null entries.
    std::erase_if(unchanged, [&](const auto* check) { return !check || changed.contains(check) || !isOnIn(set, *check); });
    // A check box that is on now and was off before was ticked by hand, without a change of its
    // values: the user is choosing what to give, so no tick is taken away.
    const bool isTickedByUser = !std::ranges::all_of(unchanged, [&](const auto* check) { return isOnIn(before, *check); });
    if (changed.empty() || isTickedByUser) return false;
    // Example: view_scale was changed, and scale_en and size_mode_en were on before and are on
    // now. Then size_mode_en is cleared and the extents are no longer given. Had size_mode_en been
    // off before, both would stay.
    for (const gr_resource_field_t* check : unchanged) *reinterpret_cast<int*>(static_cast<char*>(set) + check->offset) = 0;
    return !unchanged.empty();
}

bool gr_view_modify_view(grclaView_c& view, const Set_t& edited) {
    // Read twice because one copy takes the edits while the other stays as it was, for the
    // comparison further down.
    const auto before = setOf(view), merged = setOf(view);
    gr_merge_enabled(edited, *merged);
    mergePart(edited.ViewLabelMarkA1_en, edited.ViewLabelMarkA1, merged->ViewLabelMarkA1);
    mergePart(edited.ViewLabelMarkA2_en, edited.ViewLabelMarkA2, merged->ViewLabelMarkA2);
    mergePart(edited.ViewLabelMarkA3_en, edited.ViewLabelMarkA3, merged->ViewLabelMarkA3);
    mergePart(edited.ViewLabelMarkA4_en, edited.ViewLabelMarkA4, merged->ViewLabelMarkA4);
    mergePart(edited.ViewLabelMarkA5_en, edited.ViewLabelMarkA5, merged->ViewLabelMarkA5);
    mergePart(edited.grid_en, edited.vg, merged->vg);
    mergePart(edited.weld_en, edited.vwel, merged->vwel);
    // The placing lies in the set of welds, so its own check box counts only if that of the welds
    // is ticked as well.
    if (edited.weld_en) mergePart(edited.vwel.place_en, edited.vwel.weldpl, merged->vwel.weldpl);
    mergePart(edited.ViewWeld_en, edited.ViewWeld, merged->ViewWeld);
    mergePart(edited.ref_en, edited.vref, merged->vref);
    mergePart(edited.PourBreaks_en, edited.PourBreaks, merged->PourBreaks);
    if (edited.ViewDimensioning_en) merged->ViewDimensioning = edited.ViewDimensioning;
    // Values that are not ticked come from the view itself in the merged record, so writing all of
    // it back leaves them as they were.
    gr_view_attrib_to_view(view, merged.get(), 0, 1);

    if (edited.part_en) gr_vp_modify_view(view, edited.vp);
    if (edited.npart_en) gr_vnp_modify_view(view, edited.vnp);
    if (edited.rebars_en) gr_vrebar_modify_view(view, edited.vrebar);
    if (edited.NeighborRebar_en) gr_vnrebar_modify_view(view, edited.NeighborRebar);
    if (edited.surf_en) gr_vsurf_modify_view(view, edited.vsurf);
    // A copy, to be taken after the calls above: SetRecord puts the whole record back, and an
    // earlier copy would undo what they have written to it.
    drView_s v = view.GetRecord();
    // The references lead into the copy v, so the changes reach the view only with SetRecord.
    // Marks of reinforcement appear twice with the same kind, once for the view's own and once for
    // that of neighbours.
    const struct {
        int isEnabled;
        grMarkKind_e kind;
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
    if (edited.screw_en)
        changeOwn(v.bolts, [&](drBolts_s& d) { gr_modify_library(edited.vs, d, 0, {{"sym_en", {"sym_hole", "sym_axis"}}}); });
    view.SetRecord(v);
    // The view is read anew and compared as a whole, so ticked values that equal the old ones do
    // not count as a change. The filters are added separately below.
    bool isChanged = std::memcmp(setOf(view).get(), before.get(), sizeof *before) != 0;
    // The rules are taken from the view dialog, not from the edited record, which holds no more
    // than their check boxes.
    const auto filter = [&](int partType) { return gratFilterTexts(gratFilterTypeOfDrawingDialog("view_dial", partType)).dialog; };
    if (edited.filter_en) isChanged |= gr_view_set_filter(filter(GRAT_PART), false, false, view);
    if (edited.np_filter_en) isChanged |= gr_view_set_filter(filter(GRAT_NEIGHBOR_PART), true, false, view);
    // A view without changes is not stored, and one whose storing fails does not count as
    // modified.
    const bool isStored = isChanged && view.Modify();
    // Applied whether or not the view was stored. With the switch off the view is given an empty
    // table, which is not the same as leaving the check box unticked: then its rows stay.
    if (edited.UseDetailedObjectLevelSettings_en)
        gratApplyClassifierRowsToView(
            view.GetWorld(), edited.UseDetailedObjectLevelSettings ? gratGetClassifierDialogData(GRAT_VIEW).GetDialogRows() : gratRows_t());
    return isStored;
}

int gr_view_modify_selected(const gr_attr_dialog_t& row) {
    const grDrawingNotesScope_c notes;
    // Has to be taken before the views change, as grNoteMarksLeftOut is given this earlier state
    // afterwards.
    const std::vector<std::string> withoutMarks = drawings::ViewsWithoutSmallMarks();
    int count = 0;
    // Without a record to read from, the list stays empty; nothing is modified and the result is
    // 0.
    const std::vector<int> views = row.pCurrentAttributes ? selectedViews() : std::vector<int>();
    const auto modify = [&] {
        for (const int id : views) {
            const auto view = viewOf(id);
            if (!view) continue;
            const auto own = setOf(*view);
            // Each view gets a fresh copy, because grKeepOwnValues may put the values of this one
            // view into it; the next view has to start from the dialog again.
            const auto given = std::make_unique<Set_t>(*static_cast<const Set_t*>(row.pCurrentAttributes));
            if (given->size_mode == own->size_mode)
                grKeepOwnValues(row, given.get(), own.get());  // else it gets the extents that are shown
            count += gr_view_modify_view(*view, *given);
        }
    };
    // The changes run inside this call, which therefore wraps all views at once; count is captured
    // by reference and is complete when it returns. The drawing is updated once, after the last
    // view.
    if (!views.empty()) drawings::KeepViewsOnSheet(modify);
    grNoteMarksLeftOut(plana().GetActiveDrawingId(), withoutMarks);
    if (count) plana().Update();
    return count;
}

int gr_view_fill_dialog(const char* dialog, int id) {
    gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    // An id of 0 stands for the selection, of which the first view is shown.
    const std::vector<int> selected = id ? std::vector{id} : selectedViews();
    const auto view = row && !selected.empty() ? viewOf(selected.front()) : nullptr;
    if (!view) return 0;
    const diaCurrentDialogScope_c scope{dialog};
    // The record is filled first, since the calls that follow bring it into the fields. The
    // refresh callback comes after diaSetFieldValues because which fields are editable is decided
    // from the values shown.
    gr_view_attrib_from_view(*static_cast<Set_t*>(row->pCurrentAttributes), *view);
    gratShowFilters(dialog, drawings::filterOf(*view, false), drawings::filterOf(*view, true));
    gratLoadViewClassifier(view->GetWorld());
    SetDrawingDialogEnables(dialog, IsDialogWithPanels(dialog) ? 0 : diaGetDialogEnableState());
    diaSetFieldValues();
    gratUpdateObjectLevelSettingsSwitch(dialog, GRAT_SWITCH_TELLS_WHAT_IS);
    if (row->pRefreshCB) row->pRefreshCB(dialog);
    RefreshOpenChildDialogs(dialog);
    // The view object ends with this function, so the id is kept and the view fetched again at
    // each call. The result is false if it no longer exists, and the set is then left untouched.
    grShowSetOf(*row, [id = view->GetId()](void* set) {
        const auto now = viewOf(id);
        if (now) gr_view_attrib_from_view(*static_cast<Set_t*>(set), *now);
        return now != nullptr;
    });
    return 1;
}
