// Modify and Get in the properties of drawings.

#include "drawings/properties/drawing_modification.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "corpa/store/journal.h"
#include "corpa/store/store.h"
#include "dialogs/questions/questions.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/attributes/partial_sets.h"
#include "drawings/editor/background_drawing.h"
#include "drawings/editor/drawing_updater.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/panels/user_attributes_panel.h"
#include "drawings/production/classifier_dialog.h"
#include "drawings/production/classifier_use.h"
#include "drawings/production/drawing_filters.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/production/drawing_notes.h"
#include "drawings/properties/dimensions/dimension_sets.h"
#include "drawings/properties/drawing_attributes.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/layout_attributes.h"
#include "drawings/properties/marks/detail_marks.h"
#include "drawings/properties/marks/mark_sets.h"
#include "drawings/properties/marks/section_marks.h"
#include "drawings/properties/object_attributes.h"
#include "drawings/properties/open_drawing_attributes.h"
#include "drawings/properties/presentation_sets.h"
#include "drawings/properties/shared_subsets.h"
#include "drawings/properties/shown_sets.h"
#include "drawings/properties/views/view_creation.h"
#include "drawings/properties/views/view_filters.h"
#include "drawings/properties/views/view_modification.h"
#include "plana/cut_off.h"
#include "plana/drawings.h"
#include "plana/records.h"
#include "plana/trial.h"

namespace {

using Creation_t = drawings::DrawingCreation_i;
// Asks for the library instance at each use instead of keeping a pointer to it.
drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// Which dialog is for which drawings
// --------------------------------------------------------------------------------------------------------------------

enum DialogType_e { SINGLE_PART_OR_ASSEMBLY = 1, GENERAL = 2, CAST_UNIT = 86 };
// The values of ObjectType in the rows of the dialog table. They also decide which struct lies
// behind a row's set, see isOfSheets.
enum Family_e { OF_SINGLE_PARTS = 1, OF_ASSEMBLIES = 2, OF_MODELS = 3, OF_DRAWINGS = 4, OF_CAST_UNITS = 32 };

// Tells whether a drawing of this kind may be read or modified through the row's dialog. Cast
// units are the one family with two kinds, because the bound type can turn one into the other. A
// row of another family matches no drawing.
bool isFor(const gr_attr_dialog_t& row, int kind) {
    switch (row.ObjectType) {
        case OF_SINGLE_PARTS: return kind == drawings::KIND_SINGLE_PART;
        case OF_ASSEMBLIES: return kind == drawings::KIND_ASSEMBLY;
        case OF_MODELS: return kind == drawings::KIND_GENERAL;
        case OF_DRAWINGS: return kind == drawings::KIND_MULTI;
        case OF_CAST_UNITS: return kind == drawings::KIND_CAST_UNIT || kind == drawings::KIND_CAST_UNIT_ALONE;
        default: return false;
    }
}

// What differs
// -------------------------------------------------------------------------------------------------------------------------------------------

struct Changes_s {
    // Collects the bits of the comparisons and is handed to ModifyDrawing at the end. Zero means
    // that nothing has to be redrawn or made anew.
    unsigned what = 0;  // DrawingCreation_i::Modify_e
    // Raised by name, titles, style and a new identity. It makes Apply go on even when no bit of
    // what is set.
    bool texts = false;
    // Empty means no change is wanted. Empty rows inside it are a change: they take the
    // object-level settings away.
    std::optional<gratRows_t> objectSettings;  // others than it has
    // Runs a comparison that raises bits, and notes what has to follow.
    template <class Compare>
    void Of(int isEnabled, unsigned follows, const Compare& compare) {
        // The comparisons write the wanted values into the drawing's record while they compare, so
        // a subset that isn't ticked must not be run at all. Whichever bits one raises, the same
        // follow-up is noted; a comparison that needs finer distinctions raises more bits of
        // changes itself.
        uint64_t bits = 0;
        if (isEnabled) compare(bits);
        if (bits) what |= follows;
    }
};

// Takes the text over and notes it when it is ticked and differs. An empty wanted text counts as a
// text and clears the old one.
void compareText(Changes_s& changes, int isEnabled, std::string& text, const char* wanted) {
    if (!isEnabled || text == wanted) return;
    text = wanted;
    changes.texts = true;
}

// Splits the result of the view comparison by its bits. A result of 2 gives look and scale; a
// result of 1 gives look, and also views when the drawing is made for an object. The last case is
// what later leads to the question whether the drawing may be made anew.
void compareViews(Changes_s& changes, int isEnabled, drDrawing_s& d, const gr_dv_at_t& views) {
    constexpr uint64_t anew = 1, scale = 2;
    uint64_t bits = 0;
    if (isEnabled) gr_dv_modify_drawing(bits, d, views);
    if (bits) changes.what |= Creation_t::MODIFY_LOOK;
    if (bits & scale) changes.what |= Creation_t::MODIFY_SCALE;
    if (bits & anew && d.object) changes.what |= Creation_t::MODIFY_VIEWS;  // others show what the user has chosen
}

// The two sets spell this flag differently. The overloads let compareSheet stay one template for
// both.
int takesStyle(const gr_wdr_at_t& set) { return set.Stylename_en; }
int takesStyle(const gr_gdr_at_t& set) { return set.StyleName_en; }

// Compares what belongs to the sheet itself: style, name, titles, layout and protected areas. For
// drawings of drawings this is the whole comparison, so nothing about views or parts may be added
// here.
template <class Set>
void compareSheet(Changes_s& changes, drDrawing_s& d, const Set& set) {
    compareText(changes, takesStyle(set), d.style, set.StyleName);
    compareText(changes, set.description_en, d.name, set.description);
    compareText(changes, set.title_en, d.titles[0], set.title_1);
    compareText(changes, set.title2_en, d.titles[1], set.title_2);
    compareText(changes, set.title3_en, d.titles[2], set.title_3);
    changes.Of(set.dl_en, Creation_t::MODIFY_LAYOUT, [&](uint64_t& bits) {
        constexpr uint64_t singleParts = 1 << 16;
        // Has to be read before the layout is applied, because that call overwrites the field in
        // d.
        const int hadThem = d.layout.include_single_parts;
        ApplyLayoutAttributesToDrawing(bits, d, set.dl);
        // Going from included to not included matters as much as the other way round, so either
        // state is enough. An assembly drawing without single parts before and after gets no such
        // bit, even if the layout comparison raised its own.
        if (bits & singleParts && d.kind == drawings::KIND_ASSEMBLY && (hadThem || d.layout.include_single_parts))
            changes.what |= Creation_t::MODIFY_SINGLE_PARTS;
    });
    changes.Of(set.dprot_en, Creation_t::MODIFY_LOOK, [&](uint64_t& bits) { gr_dpro_to_flat(bits, d, set.dpro); });
}

// Writes the ticked fields only; the caller finds out by comparing with a copy whether something
// changed. The presentation is kept in the record as a reference to a stored text, so the texts
// are compared first and a new one is stored only when they differ.
void compareWelds(const gr_weld_at_t& set, drWelds_s& welds) {
    if (set.Create_en) welds.create.value = set.Create;
    if (set.Subassembly_en) welds.Subassembly.value = set.Subassembly;
    if (set.SizeLimit_en) welds.size_limit.value = set.SizeLimit;
    if (set.Colour_en) welds.Colour.value = set.Colour;
    if (set.PresentationType_en) welds.PresentationType.value = set.PresentationType;
    if (set.CustomPresentation_en && plana().GetStoredText(welds.presentation) != set.aCustomPresentation)
        welds.presentation = plana().StoreText(welds.presentation, set.aCustomPresentation);
}

// Wraps the comparisons that share the signature bits, drawing, subset and have no further effect
// than a redraw.
template <class Modify, class Part>
void compareLook(Changes_s& changes, drDrawing_s& d, int isEnabled, const Modify& modify, const Part& part) {
    changes.Of(isEnabled, Creation_t::MODIFY_LOOK, [&](uint64_t& bits) { modify(bits, d, part); });
}

// Goes through the form of the dialog: the drawing's marks are taken into a set, the ticked fields
// are laid over it, and the result is put back into the marks. Fields that aren't ticked so return
// with the drawing's own values. True when the marks differ from the copy made at the start.
bool compareWeldMarks(const grat_weld_mark_at_t& set, drWeldMarks_s& marks) {
    const drWeldMarks_s before = marks;
    const auto merged = std::make_unique<grat_weld_mark_at_t>();
    shared_subsets::weldMarks(shared_subsets::Take_s(), *merged, marks);
    gr_merge_enabled(set, *merged);
    // The placing has flags of its own, which count only while the flag above them is ticked.
    if (set.place_en) gr_merge_enabled(set.weldpl, merged->weldpl);
    shared_subsets::weldMarks(shared_subsets::Put_s(), *merged, marks);
    return !(marks == before);
}

// Holds what both sets have under the same member names. Subsets whose names differ between the
// two are in the overloads of compare below.
template <class Set>
void compareCommon(Changes_s& changes, drDrawing_s& d, const Set& set) {
    compareSheet(changes, d, set);
    compareLook(changes, d, set.dpm_en, gr_dpm_to_flat, set.dpm);
    compareLook(changes, d, set.dnpm_en, gr_dnpm_to_flat, set.dnpm);
    compareLook(changes, d, set.dsm_en, gr_dsm_to_flat, set.dsm);
    compareLook(changes, d, set.djm_en, gr_djm_to_flat, set.djm);
    compareLook(changes, d, set.NeighborRebarMark_en, gr_neighbor_rebar_mark_to_flat, set.NeighborRebarMark);
    compareLook(changes, d, set.NeighborRebar_en, gr_dnrebar_modify_drawing_record, set.NeighborRebar);
    compareLook(changes, d, set.part_en, gr_dp_modify_drawing_record, set.dp);
    changes.Of(set.dwel_en, Creation_t::MODIFY_LOOK, [&](uint64_t& bits) { bits |= compareWeldMarks(set.dwel, d.weld_marks); });
    changes.Of(set.dd_en, Creation_t::MODIFY_LOOK, [&](uint64_t& bits) { gr_dd_modify_drawing(bits, d, set.dd); });
    changes.Of(set.DrawingWeld_en, Creation_t::MODIFY_LOOK, [&](uint64_t& bits) {
        // compareWelds reports nothing, so the record from before is kept to compare with.
        const drWelds_s before = d.welds;
        compareWelds(set.DrawingWeld, d.welds);
        bits |= !(d.welds == before);
    });
    changes.Of(set.DetailLabel_en, Creation_t::MODIFY_LOOK,
               [&](uint64_t& bits) { bits |= gr_detail_modify_drawing(set.DetailLabel, d.detail); });
    changes.Of(set.PourBreaks_en, Creation_t::MODIFY_LOOK,
               [&](uint64_t& bits) { bits |= !gr_modify_library(set.PourBreaks, d.pour_breaks).empty(); });
    changes.Of(set.ds_en, Creation_t::MODIFY_LOOK, [&](uint64_t& bits) {
        // The list names the fields that follow a flag not named after them: sym_en stands for
        // both sym_hole and sym_axis. An empty result means no difference.
        bits |= !gr_modify_library(set.ds, d.bolts, 0, {{"sym_en", {"sym_hole", "sym_axis"}}}).empty();
    });
}

// Unlike the other comparisons this one changes nothing in the drawing. It reads the rows of the
// library's current drawing and only notes the wanted ones, because the user may still refuse
// them; Apply puts them in after the question.
void compareObjectSettings(Changes_s& changes, const drDrawing_s& d, const gratRows_t& wanted) {
    gratRows_t now;
    gratReadDrawingClassifierRows(d.kind, now);
    if (now == wanted) return;
    changes.objectSettings = wanted;
    // In a drawing made for an object the views follow from these settings and are made anew;
    // elsewhere a redraw is enough.
    changes.what |= d.object ? Creation_t::MODIFY_VIEWS : Creation_t::MODIFY_LOOK;
}

// What stands beside the set: filters, and what looks otherwise than the drawing says.
template <class Set>
void compareObjectsShown(Changes_s& changes, drDrawing_s& d, const Set& set, const char* dialog, int isFilterOn, int isNeighbourFilterOn) {
    // With the switch ticked but off, empty rows are wanted, so a drawing that has object-level
    // settings loses them. With the switch not ticked the drawing keeps what it has.
    if (set.UseDetailedObjectLevelSettings_en)
        compareObjectSettings(
            changes, d, set.UseDetailedObjectLevelSettings ? gratGetClassifierDialogDataByName(dialog).GetDialogRows() : gratRows_t());
    // The rules come from the filter texts kept for the dialog, not from the set. Setting the
    // filter also tells whether it was another one, so the call must stay behind the check of
    // isOn.
    const auto compareFilter = [&](int isOn, gratPartType_e type) {
        const std::string& rules = gratFilterTexts(gratFilterTypeOfDrawingDialog(dialog, type)).dialog;
        if (isOn && gr_drawing_set_filter(rules, type == GRAT_NEIGHBOR_PART, d)) changes.what |= Creation_t::MODIFY_LOOK;
    };
    compareFilter(isFilterOn, GRAT_PART);
    compareFilter(isNeighbourFilterOn, GRAT_NEIGHBOR_PART);
}

// Compares the whole grid record with a copy at the end, because several steps below write into it
// and only the sum of them counts.
template <class Grid>
void compareGrid(Changes_s& changes, int isEnabled, drDrawing_s& d, const Grid& grid, int isShownEnabled, int isShown) {
    changes.Of(isEnabled, Creation_t::MODIFY_LOOK, [&](uint64_t& bits) {
        const drGridSet_s before = d.grid;
        gr_modify_library(grid, d.grid);
        // The general copying above may have written this field, so it is decided again here: by
        // the dialog's own switch if that is ticked, else back to the value from before.
        d.grid.grid_on = isShownEnabled ? isShown : before.grid_on;  // drawings of objects and of models have a switch each
        // One bit for each side: bottom 1, left 2, top 4, right 8. Bottom and top ticked give 1 +
        // 4 = 5. The four boxes share one flag, so a side that isn't ticked is taken away.
        if (grid.text_place_en)
            d.grid.places = (grid.text_place_bottom ? 1 : 0) | (grid.text_place_left ? 2 : 0) | (grid.text_place_top ? 4 : 0) |
                            (grid.text_place_right ? 8 : 0);
        if (grid.CustomPresentation_en && plana().GetStoredText(d.grid.presentation) != grid.aCustomPresentation)
            d.grid.presentation = plana().StoreText(d.grid.presentation, grid.aCustomPresentation);
        bits |= !(d.grid == before);
    });
}

// For drawings of single parts, assemblies and cast units. The order of the calls matters little,
// as they write to different parts of the record and add up their bits; the dialog's name is
// needed for what isn't in the set.
void compare(Changes_s& changes, drDrawing_s& d, const gr_wdr_at_t& set, const char* dialog) {
    compareCommon(changes, d, set);
    compareObjectsShown(changes, d, set, dialog, set.DrawingFilter_en, set.DrawingNeighborPartFilter_en);
    compareViews(changes, set.dv_en, d, set.dv);
    compareLook(changes, d, set.npart_en, gr_dnp_modify_drawing_record, set.dnp);
    compareLook(changes, d, set.rebar_en, gr_drebar_modify_drawing_record, set.drebar);
    compareLook(changes, d, set.rmark_en, gr_drm_to_flat, set.drmark);
    compareLook(changes, d, set.surf_en, gr_dsurf_modify_drawing_record, set.dsurf);
    compareLook(changes, d, set.surfmark_en, gr_dsurfm_to_flat, set.dsurfmark);
    compareGrid(changes, set.grid_en, d, set.grid, set.grid.drawing_grid_on_en, set.grid.drawing_grid_on);
    changes.Of(set.dcd_en, Creation_t::MODIFY_DIMENSIONS, [&](uint64_t& bits) { gr_dcd_modify_drawing(bits, d, set.dcd); });
    // The section settings are compared in two steps with different costs: depth and extent of the
    // cuts make the views anew, while the section mark below needs just a redraw. A single flag
    // covers both.
    changes.Of(set.dc_en, Creation_t::MODIFY_VIEWS, [&](uint64_t& bits) {
        bits |= !gr_modify_library(set.dc, d.cut, grSeenDifference,
                                   {{"cut_depth_en", {"cut_depth_plus", "cut_depth_minus"}},
                                    {"cut_param_en", {"cut_on", "cut_length", "cut_min_dist", "cut_skew_parts"}}})
                     .empty();
    });
    changes.Of(set.dc_en, Creation_t::MODIFY_LOOK, [&](uint64_t& bits) { bits |= gr_csym_modify_drawing(set.dc.SectionMark, d.cut); });
}

// The rules are compared by their text, since the record holds a reference to a stored one. They
// are looked at whenever the dimensioning as a whole is ticked.
bool compareDimensioning(const gr_gdcd_at_t& set, drObjectDimensioning_s& dimensioning) {  // its rules have no check box
    bool isChanged = !gr_modify_library(set, dimensioning, 0).empty();
    if (plana().GetStoredText(dimensioning.rules) != set.ObjectGroupDimensioningRules) {
        dimensioning.rules = plana().StoreText(dimensioning.rules, set.ObjectGroupDimensioningRules);
        isChanged = true;
    }
    return isChanged;
}

// The counterpart for general arrangement drawings. It does the same with the names of the other
// set, and adds reference objects and the dimensioning of object groups.
void compare(Changes_s& changes, drDrawing_s& d, const gr_gdr_at_t& set, const char* dialog) {
    compareCommon(changes, d, set);
    compareObjectsShown(changes, d, set, dialog, set.dfilter_en, set.dnp_filter_en);
    compareViews(changes, set.dview_en, d, set.dview);
    compareGrid(changes, set.dgrid_en, d, set.dgrid, set.dgrid.grid_on_en, set.dgrid.grid_on);
    compareLook(changes, d, set.dnpart_en, gr_dnp_modify_drawing_record, set.dnpart);
    compareLook(changes, d, set.drebar_en, gr_drebar_modify_drawing_record, set.drebar);
    compareLook(changes, d, set.drebar_mark_en, gr_drm_to_flat, set.drebar_mark);
    compareLook(changes, d, set.dsurf_en, gr_dsurf_modify_drawing_record, set.dsurf);
    compareLook(changes, d, set.dsurf_mark_en, gr_dsurfm_to_flat, set.dsurf_mark);
    changes.Of(set.ref_en, Creation_t::MODIFY_LOOK,
               [&](uint64_t& bits) { bits |= shared_subsets::modifyReferences(set.drefobj, d.references); });
    changes.Of(set.Dimensioning_en, Creation_t::MODIFY_DIMENSIONS,
               [&](uint64_t& bits) { bits |= compareDimensioning(set.Dimensioning, d.object_dimensioning); });
}

// Decides the type behind a row's untyped set: gr_gdr_at_t where this is true, gr_wdr_at_t
// otherwise. Casts of a set have to follow it.
bool isOfSheets(const gr_attr_dialog_t& row) { return row.ObjectType == OF_MODELS || row.ObjectType == OF_DRAWINGS; }

// The check of the row's kind comes first, because the cast holds just for the other rows.
bool givesAttributes(const gr_attr_dialog_t& row) {
    return !isOfSheets(row) && static_cast<const gr_wdr_at_t*>(row.pCurrentAttributes)->more_en;
}

// Loading a setting ticks every check box. Those of a panel whose row isn't ticked give nothing to drawings.
template <auto... flags>
void clearFlags(grPanel_s& panel, bool isOn) {
    auto& set = *static_cast<gr_wdr_at_t*>(panel.OwnerRow()->pCurrentAttributes);
    if (!isOn) ((set.*flags = 0), ...);
}

using Set_t = gr_wdr_at_t;
// Registered while the program starts. A flag added to one of these panels has to be added to its
// list too, else it stays ticked after its panel has been switched off.
[[maybe_unused]] const bool hasSteps =
    grAddPanelSteps({.enable = clearFlags<&Set_t::bound_en, &Set_t::sheet_en, &Set_t::description_en, &Set_t::title_en, &Set_t::title2_en,
                                          &Set_t::title3_en>},
                    {"PanelContentTitles"}) &&
    grAddPanelSteps(
        {.enable = clearFlags<&Set_t::part_en, &Set_t::npart_en, &Set_t::ds_en, &Set_t::grid_en, &Set_t::dd_en, &Set_t::dcd_en,
                              &Set_t::DrawingWeld_en, &Set_t::PourBreaks_en, &Set_t::surf_en, &Set_t::rebar_en, &Set_t::NeighborRebar_en,
                              &Set_t::dpm_en, &Set_t::dnpm_en, &Set_t::dsm_en, &Set_t::djm_en, &Set_t::dwel_en, &Set_t::rmark_en,
                              &Set_t::NeighborRebarMark_en, &Set_t::surfmark_en, &Set_t::Stylename_en, &Set_t::DrawingFilter_en,
                              &Set_t::DrawingNeighborPartFilter_en, &Set_t::UseDetailedObjectLevelSettings_en>},
        {"PanelContentViewCreation"});

// One drawing, the current one of the library
// -----------------------------------------------------------------------------------------------------------

// What a drawing is made for is part of its name. It keeps the old one while another drawing has the new one.
struct Identity_s {
    std::string key;
    int kind, sheet;
};
// Gives the new identity if one is wanted and possible. Nothing comes back when the entry can't be
// read, nothing differs or the change is refused; the caller then goes on with the other changes.
// Drawings of single parts are left out from the start.
std::optional<Identity_s> otherIdentity(int drawing, const gr_wdr_at_t& set) {
    db_drawing_c_tag entry;
    if (!plana().ReadDrawingEntry(drawing, entry) || entry.kind == drawings::KIND_SINGLE_PART) return {};
    Identity_s wanted{"", entry.kind, entry.sheet};
    // Sheet numbers below 1 are taken as no wish.
    if (set.sheet_en && set.sheet_number > 0) wanted.sheet = set.sheet_number;
    // Only cast units get here with a choice of bound type: 2 is the cast unit alone, other values
    // the plain kind. A drawing of sheet 1 with sheet 3 and type 2 wanted changes both at once,
    // under one new key.
    if (set.bound_en && entry.kind != drawings::KIND_ASSEMBLY)
        wanted.kind = set.bound_type == 2 ? drawings::KIND_CAST_UNIT_ALONE : drawings::KIND_CAST_UNIT;
    if (wanted.kind == entry.kind && wanted.sheet == entry.sheet) return {};
    const char* refusal = nullptr;
    // An open drawing is refused before a name is even made. If both sheet and kind differ, the
    // message about the name is shown.
    if (plana().gr_get_drawing_visibility()) {
        refusal = wanted.sheet != entry.sheet ? "cant_change_open_drawing_name" : "cant_change_open_drawing_type";
    } else {
        if (!plana().GetDrawingName(wanted.kind, entry.object, wanted.sheet, wanted.key)) return {};
        // Finding the drawing itself under the new name is no conflict.
        const int other = plana().FindDrawing(wanted.key);
        if (other && other != drawing) refusal = "sheet_number_taken";
    }
    if (refusal) {
        msgShowMessageDialog("drawing", refusal);
        return std::nullopt;
    }
    return wanted;
}

// Puts the name into the drawing's entry and the titles into numbered user properties, counted
// from 1. An entry that can't be read leaves the titles unwritten as well.
void storeTexts(int drawing, const drDrawing_s& d) {  // also in the list
    db_drawing_c_tag entry;
    if (!plana().ReadDrawingEntry(drawing, entry)) return;
    entry.name = d.name;
    plana().WriteDrawingEntry(entry);
    for (size_t i = 0; i < d.titles.size(); ++i)
        plana().SetModelUserProperty(drawing, "__drawing title " + std::to_string(i + 1), d.titles[i]);
}

// The set must be of the type that belongs to the row.
void readProperties(const gr_attr_dialog_t& row, void* set, const drDrawing_s& drawing) {
    isOfSheets(row) ? gr_fill_gdrawing_attribute_subsets(*static_cast<gr_gdr_at_t*>(set), drawing)
                    : gr_fill_drawing_attribute_subsets(*static_cast<gr_wdr_at_t*>(set), drawing);
}

// Carries one press of Modify through one or more drawings. It either compares with the dialog's
// set or, if a change is given, runs that instead; name, identity and user attributes are then
// left out. The row is held by reference and has to outlive it. The answer of the user is kept in
// the object, so the same one must be used for the whole selection.
class Modification_c {  // its question is asked once
public:
    explicit Modification_c(const gr_attr_dialog_t& row, std::function<void(Changes_s&, drDrawing_s&)> change = {})
        : row(row), set(grSetToModify(row)), change(std::move(change)) {}

    // Works on the current drawing of the library, which must be the one with this number. It
    // compares first, on a copy, and asks and refuses before the record is written. Without an
    // open drawing or with one of another kind it returns false.
    bool Apply(int drawing) {  // true: there was something to change
        const auto properties = plana().GetDrawing();
        if (!properties || !isFor(row, properties->Fields().kind)) return false;
        // Two copies: old stays as it was for comparison, d takes the wanted values while the
        // comparisons run.
        drDrawing_s old = properties->Fields(), d = old;
        drawings::Trial_c trial(d);
        Changes_s changes;
        // Has to live until the comparisons are done, as they read it through a cast pointer. With
        // a change given there is no set to compare, and it stays empty.
        const std::vector<char> given = change ? std::vector<char>() : SetFor(old);
        if (change)
            change(changes, d);
        else if (row.ObjectType == OF_MODELS)
            compare(changes, d, *reinterpret_cast<const gr_gdr_at_t*>(given.data()), grTopDialog(row).pDialogName);
        else if (row.ObjectType == OF_DRAWINGS)  // their views belong to other drawings
            compareSheet(changes, d, *reinterpret_cast<const gr_gdr_at_t*>(given.data()));
        else
            compare(changes, d, *reinterpret_cast<const gr_wdr_at_t*>(given.data()), grTopDialog(row).pDialogName);
        // Taken from the user's own set. Rows of sheets have another type behind them, so they
        // must not reach the cast.
        const auto identity =
            change || isOfSheets(row) ? std::nullopt : otherIdentity(drawing, *static_cast<const gr_wdr_at_t*>(set.get()));
        if (identity) {
            d.kind = identity->kind;
            d.sheet = identity->sheet;
            changes.texts = true;
        }
        // The last call does the work and is reached only if the checks before it hold. It comes
        // before the way out below, so that a drawing with nothing but new user attributes still
        // counts as changed and is saved.
        const bool hasNewAttributes =
            IsDialogWithPanels(row.pDialogName) && !change && givesAttributes(row) && grGiveUserAttributesToDrawing(row, drawing);
        if (!changes.what && !changes.texts) return hasNewAttributes;

        // Made anew, views and dimensions lose what was done to them by hand.
        unsigned losesEdits = Creation_t::MODIFY_VIEWS | Creation_t::MODIFY_DIMENSIONS;
        // Single parts can lose edits only if they were already in the drawing. Including them for
        // the first time adds views and needs no question.
        if (old.layout.include_single_parts) losesEdits |= Creation_t::MODIFY_SINGLE_PARTS;
        // A frozen drawing isn't asked about but gives up the changes that would make it anew.
        // Texts and looks still go through. With views and look wanted, for instance, the look
        // remains and Apply goes on; with the views alone it ends here.
        if (changes.what & losesEdits && plana().IsDrawingFrozen(drawing)) {
            changes.what &= ~losesEdits;
            changes.objectSettings.reset();
            msgShowByMode("drawing", "cant_recreate_frozen_drawings", msgPrompt);
            if (!changes.what && !changes.texts) return hasNewAttributes;
            KeepContent(d, old);
        }
        // The last point where the modification can be called off. Registration, classifier and
        // stored texts follow, so nothing of that kind may move above this line.
        if (changes.what & losesEdits && !MayMakeAnew(changes, d.kind)) return false;
        if (changes.objectSettings) {
            // The classifier is made for the current drawing first, then its number is taken into
            // d, since d is what ModifyDrawing gets. Number 0 means there are no object-level
            // settings, and the switch goes off with it.
            gratApplyClassifierRowsToDrawing(d.kind, *changes.objectSettings);
            d.classifier = plana().GetClassifierId();
            d.detailed_settings = d.classifier != 0;
        }
        if (identity) {
            // The key is already known to be free. Name and sheet number are registered before the
            // drawing is redrawn.
            plana().ReRegisterDrawing(drawing, identity->key, identity->kind);
            plana().SetSheetNumber(drawing, identity->sheet);
        }
        // From here on there is no other way out than success.
        trial.Keep(old);
        if (changes.texts) storeTexts(drawing, d);  // the title block reads them
        // Read before the drawing is modified, so that the notes afterwards can tell what is new.
        // The same goes for the scale below.
        const std::vector<std::string> withoutMarks = drawings::ViewsWithoutSmallMarks();
        const bool isScaleChosen = d.views.main_scale != old.views.main_scale || d.views.main_scale_chosen > old.views.main_scale_chosen;
        const double scale = grScaleOfMainView();
        plana().ModifyDrawing(d, changes.what);
        grNoteMarksLeftOut(drawing, withoutMarks);
        // A scale the user has chosen is itself the one to measure by; otherwise the scale the
        // main view had before.
        grNoteSmallerScale(drawing, isScaleChosen ? d.views.main_scale : scale);
        // Only these changes can move views or alter their size, so a mere redraw isn't checked.
        if (changes.what & (Creation_t::MODIFY_SCALE | Creation_t::MODIFY_LAYOUT | Creation_t::MODIFY_VIEWS))
            grNoteViewsBeyondSheet(drawing);
        return true;
    }

private:
    // Merges the dialog's set with the drawing's values, so that for several drawings each one is
    // compared with its own. The second buffer starts as a copy of the set, so a field that the
    // drawing doesn't fill shows no difference.
    std::vector<char> SetFor(const drDrawing_s& drawing) const {  // with its own values beside those that the user has changed
        // A copy of the row is pointed at the kept set. The table's row and the dialog's current
        // attributes stay untouched.
        gr_attr_dialog_t top = grTopDialog(row);
        top.pCurrentAttributes = const_cast<void*>(set.get());
        const char* const begin = static_cast<const char*>(set.get());
        std::vector<char> given(begin, begin + top.AttributesSize), own = given;
        readProperties(top, own.data(), drawing);
        grKeepOwnValues(top, given.data(), own.data());
        return given;
    }
    // For a frozen drawing. The four groups go back to what the drawing has, and the swap leaves
    // the wanted values in old. From there scale, reflected views and hole symbols are taken over
    // after all, because they apply to existing views.
    static void KeepContent(drDrawing_s& d, drDrawing_s& old) {  // but for what redraws the views that are there
        std::swap(d.views, old.views);
        std::swap(d.cut, old.cut);
        std::swap(d.dimensioning, old.dimensioning);
        std::swap(d.object_dimensioning, old.object_dimensioning);
        const drViews_s& views = old.views;  // as they were wanted
        d.views.main_scale = views.main_scale;
        d.views.Reflected = views.Reflected;
        d.views.HoleSymbol = views.HoleSymbol;
    }
    // Asks at the first drawing that needs it and gives the same answer for the rest, also when it
    // was no. Which question is shown depends on that first drawing: the one about object-level
    // settings if those differ, else the general one.
    bool MayMakeAnew(const Changes_s& changes, int kind) {
        if (!isAsked && changes.objectSettings)
            mayMakeAnew = gratConfirmClassifierChange(kind);
        else if (!isAsked)
            mayMakeAnew = diaAskWithButtonSet("albl_View_creation_settings_changed_", "albl_Drawing_will_be_recreated_confirm_message",
                                              diaButtonsYesNo, nullptr, "warning") == diaAnswerYes;
        isAsked = true;
        return mayMakeAnew;
    }

    const gr_attr_dialog_t& row;
    const std::shared_ptr<const void> set;
    const std::function<void(Changes_s&, drDrawing_s&)> change;  // none: by the dialog's set
    bool isAsked = false, mayMakeAnew = false;
};

// A save changes the list without a step to undo. Here the step leads back to the content as it was.
bool saveUndoably(int drawing) {
    db_drawing_c_tag before, after;
    plana().ReadDrawingEntry(drawing, before);
    if (!plana().SaveDrawing(drawing) || !plana().ReadDrawingEntry(drawing, after)) return false;
    model::store::Journal_c& journal = model::store::Db(model::store::DB_MODEL).Journal();
    db_drawing_c_tag old = after;
    old.file = before.file;
    old.objects = before.objects;
    old.width = before.width;
    old.height = before.height;
    // Logging must be on again before the second write, or there would be no step to undo.
    journal.SetLogging(false);
    plana().WriteDrawingEntry(old);
    journal.SetLogging(true);
    return plana().WriteDrawingEntry(after);
}

// Zero stands for no open drawing, and callers use it as a condition.
int openDrawing() { return plana().gr_get_drawing_visibility() ? plana().GetActiveDrawingId() : 0; }

// Locked drawings don't count, as they are skipped later with a message of their own.
bool isOutdated(int drawing) {
    const unsigned status = plana().GetDrawingStatus(drawing);
    return status & drawings::STATUS_NEEDS_UPDATE && !(status & drawings::STATUS_LOCKED);
}

// Their views show what the model was. Who doesn't want them updated has them left out.
bool leavesOutOutdated(std::vector<int>& wanted) {
    if (std::ranges::none_of(wanted, isOutdated)) return false;
    const std::vector<std::string> buttons{"albl__Yes_for_all", "albl__Cancel"};
    if (diaAskWithButtonSet("albl_Confirm_drawing_update", "albl_Drawing_has_to_be_updated_Do_you_want_to_do_it_", diaButtonsOwn, &buttons,
                            "warning") == 1) {
        gr_update_drawings(0);
        return false;
    }
    return std::erase_if(wanted, isOutdated) != 0;
}

// Opens the selected drawings one after another in the background, modifies and saves them.
// Problems are collected and told once at the end, so one bad drawing doesn't stop the others.
// True if at least one was changed and saved.
bool modifySelected(const gr_attr_dialog_t& row, Modification_c& modification) {
    std::vector<int> wanted;
    gr_get_selected_drawings(wanted);
    if (wanted.empty()) {
        msgShowNumbered(msgSelectDrawingsFirst, msgPromptAndBell);
        return false;
    }
    // General arrangement drawings are modified without the question about updating.
    const bool isDeclined = row.ObjectType != OF_MODELS && leavesOutOutdated(wanted);
    const grDrawingListHold_c hold;
    bool isLocked = false, isUnreadable = false, isChanged = false;
    for (const int drawing : wanted) {
        // Checked before opening, so a locked drawing isn't loaded for nothing.
        if (plana().GetDrawingStatus(drawing) & drawings::STATUS_LOCKED) {
            isLocked = true;
            continue;
        }
        const grBackgroundDrawing_c open(drawing, false);
        if (!open) {
            isUnreadable = true;
        } else if (modification.Apply(drawing)) {
            // A failed save is reported with the drawings that couldn't be loaded. A drawing
            // without changes isn't saved at all.
            const bool isSaved = saveUndoably(drawing);
            (isSaved ? isChanged : isUnreadable) = true;
        }
    }
    // One commit after the loop, so the whole selection makes up one change.
    models().CommitChanges();
    if (isLocked) msgShowMessageDialog("drawing", "cant_edit_locked");
    if (isDeclined) msgShowMessageDialog("drawing", "cant_edit_outdated");
    if (isUnreadable) msgShowMessageDialog("drawing", "cant_load_for_update");
    return isChanged;
}

// Name first, then the titles. An empty list means that no drawing is open; an open one without
// texts gives a list of empty strings, which keeps the two cases apart.
std::vector<std::string> textsOfOpenDrawing() {
    const auto drawing = openDrawing() ? plana().GetDrawing() : nullptr;
    if (!drawing) return {};
    const drDrawing_s& d = drawing->Fields();
    std::vector<std::string> texts{d.name};
    texts.insert(texts.end(), std::begin(d.titles), std::end(d.titles));
    return texts;
}

// Callbacks
// --------------------------------------------------------------------------------------------------------------------------------------------

bool modify(const gr_attr_dialog_t& row, Modification_c modification) {
    const int drawing = openDrawing();
    const grDrawingNotesScope_c notes;
    if (!drawing) return modifySelected(row, modification);
    const bool isChanged = modification.Apply(drawing);
    models().CommitChanges();  // the list shows its titles
    return isChanged;
}

// The Get button of the dialogs. View properties have a filling of their own, object dialogs read
// the selected objects, and the rest read the drawing. An unknown dialog ends in the last one,
// which does nothing without a row.
int gr_set_from_select_cb(const char* dialog) {
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (row && std::string_view(dialog) == "view_dial") {
        gr_view_fill_dialog(dialog, 0);
        return 0;
    }
    const bool isOfObjects = row && gr_is_object_dialog(*row);
    (isOfObjects ? gr_fill_attr_dialog_from_selection : GetDrawingPropertiesIntoDialog)(dialog);
    return 0;
}

// What stands beside the set, of the current drawing
struct Beside_s {
    std::string filters[2];
    gratRows_t objectSettings;
    explicit Beside_s(const drDrawing_c& drawing) : filters{drawing.GetFilterText(false), drawing.GetFilterText(true)} {
        gratReadDrawingClassifierRows(drawing.Fields().kind, objectSettings);
    }
};

// The first of several drawings fills the dialog. Its name, its filters and whatever else the others have otherwise stay its own.
void untickWhereOthersDiffer(const gr_attr_dialog_t& row, const std::vector<int>& drawings, const Beside_s& first) {
    auto& set = *static_cast<gr_gdr_at_t*>(row.pCurrentAttributes);
    for (const int drawing : drawings) {
        // Drawings of another kind can't be modified through this dialog and have no say.
        if (drawing == drawings.front() || !isFor(row, plana().GetDrawingKind(drawing))) continue;
        const grBackgroundDrawing_c open(drawing, false);
        const auto properties = open ? plana().GetDrawing() : nullptr;
        if (!properties) continue;
        // Starts as a copy, so that what a drawing doesn't fill in compares as equal.
        const auto its = std::make_unique<gr_gdr_at_t>(set);
        *its->description = 0;  // it may have none
        gr_fill_gdrawing_attribute_subsets(*its, properties->Fields());
        gr_untick_where_different(gr_gdr_at_t::layout_name, &set, its.get());
        const Beside_s beside(*properties);
        if (beside.filters[0] != first.filters[0]) set.dfilter_en = 0;
        if (beside.filters[1] != first.filters[1]) set.dnp_filter_en = 0;
        if (beside.objectSettings != first.objectSettings) set.UseDetailedObjectLevelSettings_en = 0;
    }
}

}  // namespace

DA_CALLBACK(gr_set_from_select_cb);

// Remembers the texts of the open drawing as they are when the object is made; Follow compares
// with them later.
grOpenDrawingTexts_c::grOpenDrawingTexts_c() : before(textsOfOpenDrawing()) {}

// Brings changed texts of the open drawing into the list and has its sheet drawn again. Nothing
// happens if no drawing was open at the start or the texts are as they were.
void grOpenDrawingTexts_c::Follow() const {
    if (before.empty() || textsOfOpenDrawing() == before) return;
    model::store::Journal_c& journal = model::store::Db(model::store::DB_MODEL).Journal();
    // Has to be asked before the texts are written. If changes are pending, whoever made them
    // commits, and these texts go along.
    const bool isAlone = !journal.HasOpenChanges();
    {
        // The block ends the unlogged scope before the commit below.
        const model::store::UnloggedScope_c isPartOfTheStep(journal);
        storeTexts(openDrawing(), plana().GetDrawing()->Fields());
    }
    if (isAlone) journal.Commit();  // the list hears of it now, not with the next change
    // Tells the sheets that their properties have changed, then updates what is shown.
    for (const int sheet : plana().GetObjectIds(GR_O_SHEET)) plana().PostEvent(GR_E_PROPERTIES, 0, sheet, 0, GR_O_SHEET);
    plana().Update();
}

bool gr_modify_drawing(const gr_attr_dialog_t& row) { return modify(row, Modification_c(row)); }

// Runs a change of the caller's on the open drawing or the selected ones, with the same question,
// checks and saving as the dialogs. The change writes into the record it gets and returns the
// Modify_e bits that follow from it; 0 leaves the drawing as it is.
void gr_change_drawings(const char* dialog, const std::function<unsigned(drDrawing_s&)>& change) {
    if (const gr_attr_dialog_t* row = FindAttributeDialog(dialog))
        modify(*row, Modification_c(*row, [&](Changes_s& changes, drDrawing_s& d) { changes.what = change(d); }));
}

// Gives the drawings these rows, not those the dialog holds. A drawing that has the same rows
// already is left alone.
void gr_modify_object_level_settings(const char* dialog, const gratRows_t& rows) {
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (!row) return;
    modify(*row, Modification_c(*row, [&](Changes_s& changes, drDrawing_s& d) { compareObjectSettings(changes, d, rows); }));
}

namespace {
// Called at a later time than the dialog was filled, so the state is checked afresh: it declines
// if another drawing has been opened since or the kind no longer fits. If none is open, the
// drawing is loaded in the background for as long as it is read.
bool readPropertiesAgain(const std::string& dialog, int drawing, void* set) {
    const gr_attr_dialog_t* const row = FindAttributeDialog(dialog.c_str());
    if (!row || (openDrawing() && openDrawing() != drawing) || !isFor(*row, plana().GetDrawingKind(drawing))) return false;
    const auto background = openDrawing() ? nullptr : std::make_unique<grBackgroundDrawing_c>(drawing, false);
    const auto properties = plana().GetDrawing();
    if (properties) readProperties(*row, set, properties->Fields());
    return properties != nullptr;
}
}  // namespace

// Fills the dialog from the open drawing or else from the first selected one, and returns 1 if it
// did. The set is filled first, then what stands beside it, then the ticks are settled, and last
// the fields are shown from the set.
int GetDrawingPropertiesIntoDialog(const char* dialog) {
    gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    int drawing = openDrawing();
    std::vector<int> selected;
    if (!drawing && gr_get_selected_drawings(selected) && !selected.empty()) drawing = selected.front();
    if (!row || !drawing || !isFor(*row, plana().GetDrawingKind(drawing))) return 0;

    // Has to stay open while the properties, filters and classifier are read below.
    std::unique_ptr<grBackgroundDrawing_c> background = openDrawing() ? nullptr : std::make_unique<grBackgroundDrawing_c>(drawing, false);
    const auto properties = plana().GetDrawing();
    if (!properties) return 0;
    readProperties(*row, row->pCurrentAttributes, properties->Fields());
    gr_note_drawing_in_dialog(*row);
    // Drawings of drawings show no objects of the model themselves, so they have neither filters
    // nor object-level settings here.
    if (row->ObjectType != OF_DRAWINGS) {
        gratShowFilters(dialog, properties->GetFilterText(false), properties->GetFilterText(true));
        gratLoadCurrentDrawingClassifier(properties->Fields().kind);
    }
    SetDrawingDialogEnables(dialog, IsDialogWithPanels(dialog) ? 0 : diaGetDialogEnableState());
    // The selection is read only when no drawing is open, so several entries mean that the first
    // one is in the background.
    if (isOfSheets(*row) && selected.size() > 1) {
        // Taken before the first drawing is closed, as the next line makes way for the others.
        const Beside_s beside(*properties);
        background.reset();
        untickWhereOthersDiffer(*row, selected, beside);
    }
    const diaCurrentDialogScope_c scope{dialog};
    // Comes after the unticking, so that the check boxes show its result.
    diaSetFieldValues();
    if (row->ObjectType != OF_DRAWINGS) gratUpdateObjectLevelSettingsSwitch(dialog, GRAT_SWITCH_TELLS_WHAT_IS);
    if (IsDialogWithPanels(dialog)) grShowUserAttributesOfDrawing(*row, drawing);
    if (row->pRefreshCB) row->pRefreshCB(dialog);
    RefreshOpenChildDialogs(dialog);
    // The function is kept for later, so it holds the name as a string and the number by value
    // instead of the caller's pointer.
    grShowSetOf(*row, [name = std::string(dialog), drawing](void* set) { return readPropertiesAgain(name, drawing, set); });
    return 1;
}
