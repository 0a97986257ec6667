/*
 * Carries settings between the attribute set of the view dialog and the record of a view. Reading
 * fills a set from a copy of the record. Writing reads a second set from the view as it stands,
 * compares the two and passes on the sub-sets that differ, so that confirming a dialog unchanged
 * doesn't cut a view loose from its drawing. Saved files go both ways: the view is read into a
 * set, the file is loaded over it, and the result is written back. The take functions only blend
 * values of a drawing or another view into a set.
 */
#include "drawings/properties/views/view_attributes.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <memory>
#include <string_view>

#include "base/attributes/attribute_files.h"
#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_sets.h"
#include "drawings/attributes/drawing_settings.h"
#include "drawings/production/drawing_filters.h"
#include "drawings/production/drawing_notes.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/marks/mark_sets.h"
#include "drawings/properties/presentation_sets.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/shared_subsets.h"
#include "drawings/properties/views/view_filters.h"
#include "fundora/directory.h"
#include "plana/classes/view.h"
#include "plana/view_bits.h"

namespace {

using namespace shared_subsets;
using Set_t = gr_view_at_t;

// Ties an int of the set to its bit in the view's flags. A row in the table below is enough for a
// flag to travel in both directions, as values() loops over it.
struct Flag_s {
    int Set_t::*value;
    uint32_t bit;
};
constexpr Flag_s flags[] = {{&Set_t::Unfolded, DR_VIEW_UNFOLDED},
                            {&Set_t::Reflected, DR_VIEW_REFLECTED},
                            {&Set_t::HoleSymbol, DR_VIEW_HOLE_SYMBOL},
                            {&Set_t::Unwarped, DR_VIEW_UNWARPED}};

// One kind of mark, with its place in the view and in the set. The kind is needed for writing
// only, where gr_mark_to_library asks for it; bars and neighbour bars share one kind and differ
// just in their places.
struct Marks_s {
    grMarkKind_e kind;
    drOwn<drMarkSet_s> drView_s::*ofView;
    gr_mark_at_t Set_t::*ofSet;
};
constexpr Marks_s marks[] = {{grMarkKind_e::part, &drView_s::part_mark, &Set_t::vpm},
                             {grMarkKind_e::neighbourPart, &drView_s::neighbour_mark, &Set_t::vnpm},
                             {grMarkKind_e::bolt, &drView_s::bolt_mark, &Set_t::vsm},
                             {grMarkKind_e::connection, &drView_s::connection_mark, &Set_t::vjm},
                             {grMarkKind_e::reinforcement, &drView_s::rebar_mark, &Set_t::vrm},
                             {grMarkKind_e::reinforcement, &drView_s::neighbour_rebar_mark, &Set_t::NeighborRebarMark},
                             {grMarkKind_e::surfacing, &drView_s::surfacing_mark, &Set_t::vsurfm}};

constexpr int fitsToParts = 1;  // size_mode: its extents are those of what it shows

// The plain values, once for both directions.
template <class Move, class Set, class View>
void values(Move move, Set& set, View& v) {
    // Move is Take_s to fill the set or Put_s to fill the record. The set's field comes first in
    // either case, so a new line here serves both directions at once.
    move(set.cut_on, v.cut_on);
    move(set.cut_length, v.cut_length);
    move(set.cut_min_dist, v.cut_min_dist);
    move(set.cut_skew_parts, v.cut_skew_parts);
    move(set.np_extrema_size, v.np_extrema_size);
    move(set.Elevation_datum_point, v.elevation_datum);
    move(set.ElevationDatumSwitch, v.datum_switch);
    move(set.UseDetailedObjectLevelSettings, v.detailed_settings);
    // This bit lies in placement, not in flags, so it can't join the table of flags.
    move.Bit(set.DirectionMarks, v.placement, DR_VIEW_DIRECTION_MARKS);
    move(set.DirectionMarkHeight, v.direction_mark_height);
    for (const Flag_s& flag : flags) move.Bit(set.*flag.value, v.flags, flag.bit);
}

template <class Move, class Set, class Label>
void label(Move move, Set& set, Label& d) {
    move(set.label_colour, d.symbol_colour);
    move(set.label_position, d.position);
    labelSymbol(move, set, d);
}

void showMarkTexts(Set_t& set) {  // beside the buttons that open the contents
    const auto show = [](char(&text)[80], const gr_view_ref_mark_content_at_t& content) {
        // An empty content leaves the text blank, so the dialog shows which of the five marks have
        // one.
        grSetText(text, *content.ContentString ? std::string(diaGetLabelText("albl__Mark__")) : std::string());
    };
    show(set.aViewLabelMarkA1, set.ViewLabelMarkA1);
    show(set.aViewLabelMarkA2, set.ViewLabelMarkA2);
    show(set.aViewLabelMarkA3, set.ViewLabelMarkA3);
    show(set.aViewLabelMarkA4, set.ViewLabelMarkA4);
    show(set.aViewLabelMarkA5, set.ViewLabelMarkA5);
}

// A setting that follows the drawing goes on doing so while it says the same.
template <class T, class Change>
void own(drOwn<T>& setting, const Change& change) {
    // The change is tried on a copy, because assigning to the setting is what ends its following
    // of the drawing. Equal values therefore return without any assignment.
    T changed = setting.value;
    change(changed);
    if (!(changed == setting.value)) setting = changed;
}

// The sub-sets that another one has differently
class Changes_c {
public:
    // Both sets are held by reference and must outlive this object.
    Changes_c(const Set_t& set, const Set_t& before) : set(set), before(before) {}
    template <class T, class Put>
    void Each(T Set_t::*part, const Put& put) const {
        // Compares bytes, so padding or leftovers behind the end of a text can count as a
        // difference too. Where put goes through own(), the values themselves are compared once
        // more and such a false alarm changes nothing.
        if (std::memcmp(&(set.*part), &(before.*part), sizeof(T)) != 0) put(set.*part);
    }

private:
    const Set_t &set, &before;
};

bool sayTheSame(const gr_mark_at_t& a, const gr_mark_at_t& b, grMarkKind_e kind) {  // whatever else their dialog has noted
    const auto record = [kind](const gr_mark_at_t& set) {
        // The texts are blanked in a copy, since they are compared separately below; what is left
        // is converted into a fresh record. Fields that the conversion doesn't carry over thus
        // have no say in the result.
        const auto plain = std::make_unique<gr_mark_at_t>(set);
        for (char* text : {plain->ContentString1, plain->ContentString2, plain->ContentString3, plain->ContentString4}) *text = 0;
        *plain->aCustomPresentation = 0;
        drMarkSet_s marks;
        gr_mark_to_library(*plain, marks, kind);
        return marks;
    };
    const auto texts = [](const gr_mark_at_t& set) {
        // As string views these end at the terminator, so bytes behind it don't matter, unlike in
        // a comparison of the raw arrays.
        return std::array<std::string_view, 5>{set.ContentString1, set.ContentString2, set.ContentString3, set.ContentString4,
                                               set.aCustomPresentation};
    };
    return texts(a) == texts(b) && record(a) == record(b);
}

std::unique_ptr<Set_t> setOf(const grclaView_c& view) {
    // Starts from zeros, so a field that the view doesn't fill reads as 0 or as an empty text.
    auto set = std::make_unique<Set_t>();
    gr_view_attrib_from_view(*set, view);
    return set;
}

int putFile(const std::string& file, grclaView_c& view, int withPlace) {
    // The view's present values go in first and the file is loaded over them. What the file
    // doesn't name then equals the view and isn't written as a change.
    const auto set = setOf(view);
    // No name is no error: it returns 0 without the note that a file which can't be loaded gets.
    if (file.empty()) return 0;
    if (!LoadAttributeFileInto("view_dial", set.get(), file.c_str())) {
        grNoteMissingViewSettings(file);
        return 0;
    }
    for (const int partType : {GRAT_PART, GRAT_NEIGHBOR_PART}) {  // they lie beside it
        const int type = gratFilterTypeOfDrawingDialog("view_dial", partType);
        // Rules saved beside the file come first. If there are none, the old filter field of the
        // set is turned into rules; if that gives nothing either, the view keeps the filter it
        // has.
        std::string rules = gratReadFilterOfSetting(type, SanitizeAttributeFileName(".vi", file));
        if (rules.empty()) rules = gratTextOfOldFilter(partType == GRAT_PART ? set->vfilter : set->vnp_filter);
        if (!rules.empty()) gr_view_set_filter(rules, partType == GRAT_NEIGHBOR_PART, false, view);
    }
    // The style is stored as well, and the place only for a new view.
    return gr_view_attrib_to_view(view, set.get(), 1, withPlace);
}

// Drawings begin with "standard" for each of their views. As it ships, it says nothing against what they say themselves.
bool isShippedStandard(const std::string& file) {
    // The name is completed first, so it is the file's full name that has to match.
    const std::string name = SanitizeAttributeFileName(".vi", file);
    if (name != "standard.vi") return false;
    const std::string path = FindAttributeFileInFolders(name);
    using Folders = sysSystemDirectories_c;
    const std::string own[] = {Folders::GetModelDirectory(), Folders::GetProjectDirectory(), Folders::GetFirmDirectory()};
    // The slash keeps a folder from matching its namesakes: /m/job1 is no prefix of
    // /m/job10/standard.vi once it ends in one. An empty folder is left out, as it would become
    // "/" and match every absolute path. A path in none of the three counts as shipped.
    return std::ranges::none_of(own, [&](const std::string& folder) { return !folder.empty() && path.starts_with(folder + '/'); });
}

}  // namespace

void gr_view_attrib_from_view(Set_t& set, const grclaView_c& view) {
    const drView_s v = view.GetRecord();
    set.view_scale = v.scale;
    values(Take_s(), set, v);
    // Method 2 sets both bits when it is written, so its own bit has to be tested first; the other
    // way round it would be read back as 1.
    set.DimensionCreationMethod = v.flags & DR_VIEW_DIMENSIONING_2 ? 2 : v.flags & DR_VIEW_OWN_DIMENSIONING ? 1 : 0;
    set.Rotation3dX = v.turn_x;
    set.Rotation3dY = v.turn_y;
    set.size_mode = v.placement & DR_VIEW_OWN_SIZE ? 0 : fitsToParts;
    set.xmin = v.box.min.x;
    set.xmax = v.box.max.x;
    set.ymin = v.box.min.y;
    set.ymax = v.box.max.y;
    // The set gives the depth below the view plane as a positive number: a box from z -200 to 500
    // shows as depth_neg 200 and depth_pos 500.
    set.depth_neg = -v.box.min.z;
    set.depth_pos = v.box.max.z;
    set.ViewPlace = (v.placement & DR_VIEW_KEEPS_PLACE) != 0;

    label(Take_s(), set, v.label.value);
    // Works on the contents in the set, so it has to follow whatever fills them.
    showMarkTexts(set);
    gr_vp_from_view_record(set.vp, v);
    gr_vnp_from_view_record(set.vnp, v);
    gr_vrebar_from_view_record(set.vrebar, v);
    gr_vnrebar_from_view_record(set.NeighborRebar, v);
    gr_vsurf_from_view_record(set.vsurf, v);
    // From here on, value is read whether the view has a setting of its own or follows its
    // drawing; the set doesn't keep that difference.
    gr_values_from_library(set.vs, v.bolts.value);
    gr_values_from_library(set.PourBreaks, v.pour_breaks.value);
    for (const Marks_s& each : marks) gr_mark_from_library(set.*each.ofSet, (v.*each.ofView).value);
    weldMarks(Take_s(), set.vwel, v.weld_marks.value);
    // The set made for comparison when writing goes through here too, so this substitute doesn't
    // count as a change by itself.
    if (set.vwel.text_height <= 0) set.vwel.text_height = drWeldMarks_s().text_height;  // as they are drawn
    weldObjects(Take_s(), set.ViewWeld, v.welds.value);
    grids(Take_s(), set.vg, v.grid.value, set.vg.grid_on);
    references(Take_s(), set.vref, v.references.value);
    // The record keeps only a reference to the stored text; the dialog needs the text itself.
    grSetText(set.ViewDimensioning.aDimensioningPlugins, drawings::Drawings_i::Get()->GetStoredText(v.dimensioning_rules));
    for (char(*text)[81] : {&set.StyleName, &set.in_file, &set.out_file}) grSetText(*text, v.style);
}

int gr_view_attrib_to_view(grclaView_c& view, const void* given, int storeStyle, int withPlace) {
    if (!given) return 0;
    const auto& set = *static_cast<const Set_t*>(given);
    // What the view says now, read in the same way as the dialog was filled. It must be taken
    // before the setters below alter the view.
    const auto before = setOf(view);
    const Changes_c changes(set, *before);
    // These five sub-sets have setters that work on the view directly, not on a record.
    changes.Each(&Set_t::vp, [&](const auto& part) { gr_vp_set_view(view, part); });
    changes.Each(&Set_t::vnp, [&](const auto& part) { gr_vnp_set_view(view, part); });
    changes.Each(&Set_t::vrebar, [&](const auto& part) { gr_vrebar_set_view(view, part); });
    changes.Each(&Set_t::NeighborRebar, [&](const auto& part) { gr_vnrebar_set_view(view, part); });
    changes.Each(&Set_t::vsurf, [&](const auto& part) { gr_vsurf_set_view(view, part); });

    // Read only after those setters. A record fetched earlier would bring the old values back when
    // it is stored at the end.
    drView_s v = view.GetRecord();
    // A scale of 0 or less is ignored and the view keeps its own.
    if (set.view_scale > 0 && set.view_scale != before->view_scale) v.scale = set.view_scale;
    values(Put_s(), set, v);
    // Method 0 clears both bits, 1 sets the first, 2 sets both.
    Put_s().Bit(set.DimensionCreationMethod, v.flags, DR_VIEW_OWN_DIMENSIONING);
    Put_s().Bit(set.DimensionCreationMethod == 2, v.flags, DR_VIEW_DIMENSIONING_2);
    if (set.size_mode == fitsToParts) {
        // The box stays in the record as it was; only the bit goes.
        v.placement &= ~DR_VIEW_OWN_SIZE;
    } else if (set.xmin < set.xmax && set.ymin < set.ymax && set.depth_neg + set.depth_pos > 0) {
        // Only a box with some extent in all three directions is taken, otherwise size and bit
        // stay as they were. One depth may be negative: 200 and -150 add up to 50 and give a box
        // from z -200 to -150.
        v.placement |= DR_VIEW_OWN_SIZE;
        v.box.min = {set.xmin, set.ymin, -set.depth_neg};
        v.box.max = {set.xmax, set.ymax, set.depth_pos};
    }

    // Needs no comparison of sub-sets first, as own() compares the whole label before it assigns.
    own(v.label, [&](drLabel_s& d) { label(Put_s(), set, d); });
    own(v.bolts, [&](drBolts_s& d) { gr_values_to_library(set.vs, d); });
    own(v.pour_breaks, [&](drPourBreaks_s& d) { gr_values_to_library(set.PourBreaks, d); });
    for (const Marks_s& each : marks)
        changes.Each(each.ofSet, [&](const gr_mark_at_t& part) {
            // Two gates: the sub-set must differ from the view's, and so must the record made from
            // it. A mark that differs merely in what isn't converted goes on following the
            // drawing.
            own(v.*each.ofView, [&](drMarkSet_s& d) { gr_mark_to_library(part, d, each.kind); });
        });
    changes.Each(&Set_t::vwel, [&](const auto& part) { own(v.weld_marks, [&](drWeldMarks_s& d) { weldMarks(Put_s(), part, d); }); });
    changes.Each(&Set_t::ViewWeld, [&](const auto& part) { own(v.welds, [&](drWelds_s& d) { weldObjects(Put_s(), part, d); }); });
    changes.Each(&Set_t::vg, [&](const auto& part) { own(v.grid, [&](drGridSet_s& d) { grids(Put_s(), part, d, part.grid_on); }); });
    own(v.references, [&](drReference_s& d) { references(Put_s(), set.vref, d); });
    // Unless the text differs, the reference to the stored one stays untouched.
    changes.Each(&Set_t::ViewDimensioning, [&](const auto& part) {
        v.dimensioning_rules = drawings::Drawings_i::Get()->StoreText(v.dimensioning_rules, part.aDimensioningPlugins);
    });
    if (storeStyle) v.style = set.StyleName;
    // Without withPlace the bit stays as the view has it, whatever the set says.
    if (withPlace) Put_s().Bit(set.ViewPlace == 1, v.placement, DR_VIEW_KEEPS_PLACE);
    view.SetRecord(v);
    // v still holds the angles read before, as nothing above writes them. Turning comes after
    // SetRecord, which would otherwise put the old angles back.
    if (set.Rotation3dX != v.turn_x || set.Rotation3dY != v.turn_y) view.Turn(set.Rotation3dX, set.Rotation3dY);
    return 1;
}

bool gr_view_file_leaves_it_to_drawing(const std::string& file) { return isShippedStandard(file); }

// Whole sub-sets are copied first, then single values from the drawing's view settings. Fields not
// named here, such as the box, the label, the references and the way of dimensioning, stay as the
// set has them.
void gr_view_take_drawing(Set_t& set, const gr_wdr_at_t& drawing) {
    set.vp = drawing.dp;
    set.vnp = drawing.dnp;
    set.vs = drawing.ds;
    set.vpm = drawing.dpm;
    set.vnpm = drawing.dnpm;
    set.vsm = drawing.dsm;
    set.vjm = drawing.djm;
    set.vg = drawing.grid;
    set.vwel = drawing.dwel;
    set.vrebar = drawing.drebar;
    set.NeighborRebar = drawing.NeighborRebar;
    set.vrm = drawing.drmark;
    set.NeighborRebarMark = drawing.NeighborRebarMark;
    set.vsurf = drawing.dsurf;
    set.vsurfm = drawing.dsurfmark;
    set.PourBreaks = drawing.PourBreaks;
    set.ViewWeld = drawing.DrawingWeld;
    const gr_dv_at_t& views = drawing.dv;
    // The main scale of the drawing becomes the scale of the view.
    set.view_scale = views.main_scale;
    set.cut_on = views.ViewShorteningOn;
    set.cut_length = views.cut_length;
    set.cut_min_dist = views.cut_min_dist;
    set.cut_skew_parts = views.cut_skew_parts;
    set.np_extrema_size = views.np_extrema_size;
    set.Unfolded = views.Unfolded;
    set.Unwarped = views.Unwarped;
    set.Reflected = views.Reflected;
    set.HoleSymbol = views.HoleSymbol;
    set.Elevation_datum_point = views.Elevation_datum_point;
    set.ElevationDatumSwitch = views.ElevationDatumSwitch;
}

void gr_view_take_marks(Set_t& set, const grclaView_c& from) {
    // The set as the dialog starts out with it. What still equals it counts as untouched, even if
    // the user chose that very value.
    const auto begun = std::make_unique<Set_t>();
    gr_begin_dialog_set(*FindAttributeDialog("view_dial"), begun.get());
    const auto shown = setOf(from);
    for (const Marks_s& each : marks)
        if (sayTheSame(set.*each.ofSet, (*begun).*each.ofSet, each.kind)) set.*each.ofSet = (*shown).*each.ofSet;
    // Weld marks have a record type of their own, so they can't go through sayTheSame(). They are
    // compared as records in the same spirit.
    const auto record = [](const auto& ofSet) {
        drWeldMarks_s welds;
        weldMarks(Put_s(), ofSet, welds);
        return welds;
    };
    // A custom presentation on either side rules out the exchange, as the records aren't asked
    // about it.
    if (!*set.vwel.aCustomPresentation && !*begun->vwel.aCustomPresentation && record(set.vwel) == record(begun->vwel))
        set.vwel = shown->vwel;
}

void gr_view_take_grid(Set_t& set, const grclaView_c& from) {
    const auto begun = std::make_unique<Set_t>();
    gr_begin_dialog_set(*FindAttributeDialog("view_dial"), begun.get());
    const auto record = [](const Set_t& set) {
        static constexpr int withoutFrame = 1;
        drGridSet_s grid;
        grids(Put_s(), set.vg, grid, set.vg.grid_on);
        // Both sides are raised alike: a 0 in the starting set and the 1 that OK leaves behind
        // become equal, and the grid still counts as untouched.
        grid.text_frame = std::max(grid.text_frame, withoutFrame);  // OK in the dialog turns 0 into that
        return grid;
    };
    const bool isUntouched = !*set.vg.aCustomPresentation && !*begun->vg.aCustomPresentation && record(set) == record(*begun);
    if (isUntouched) set.vg = setOf(from)->vg;
}

void gr_view_take_visibility_of_bars(Set_t& set, const grclaView_c& from) {
    const auto begun = std::make_unique<Set_t>();
    gr_begin_dialog_set(*FindAttributeDialog("view_dial"), begun.get());
    const auto shown = setOf(from);
    // Decides on visibility alone; the other values of bars and meshes stay as they are in the
    // set, whether touched or not.
    const auto take = [](auto& wanted, const auto& usual, const auto& ofSource) {
        if (wanted.visibility == usual.visibility) wanted.visibility = ofSource.visibility;
    };
    take(set.vrebar.BarAttr, begun->vrebar.BarAttr, shown->vrebar.BarAttr);
    take(set.vrebar.MeshAttr, begun->vrebar.MeshAttr, shown->vrebar.MeshAttr);
}

int gr_view_file_to_view(const std::string& file, grclaView_c& view) { return putFile(file, view, 0); }
int gr_view_file_of_drawing_to_view(const std::string& file, grclaView_c& view) {
    // For the shipped standard file this gives 0 before anything is loaded, and the view isn't
    // touched.
    return !isShippedStandard(file) && gr_view_file_to_view(file, view);
}
int gr_view_file_to_new_view(const std::string& file, grclaView_c& view) { return putFile(file, view, 1); }

std::string gr_view_file_dimensioning_plugins(const std::string& file) {
    const auto set = std::make_unique<Set_t>();
    // Begins empty instead of with a view's values, so the text returned can come only from the
    // file.
    grClearRecord(*set);
    return LoadAttributeFileInto("view_dial", set.get(), file.c_str()) ? set->ViewDimensioning.aDimensioningPlugins : "";
}
