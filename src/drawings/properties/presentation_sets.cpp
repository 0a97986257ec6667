/*
 * Moves presentation settings between dialog sets and the records of drawings and views, in three
 * ways: read into a set, write every value, or write only what is ticked. Most fields go through
 * the generic field transfer; class switches, stored texts and hatches need the helpers at the
 * top, because the library keeps them in another form. Drawing functions work on the record in
 * place and report changes as bits. View functions take a copy from the view, change it and set it
 * back. Own and neighbour parts share the same code, told apart by areNeighbours.
 */
#include "drawings/properties/presentation_sets.h"

#include <cmath>

#include "drawings/attributes/attribute_sets.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/record_layouts.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"

namespace {

// The shift has to be done in 64 bits, since numbers such as 32 and 39 lie beyond a 32-bit
// integer.
constexpr uint64_t bit(int number) { return uint64_t(1) << number; }

// Switches of parts that the library keeps as bits, some for each class of parts
// --------------------------------------------------------------

struct ClassSwitch_s {
    // One row ties an integer field of the set to one bit in the flags of one class of parts.
    // enable is the check box that lets a modification write it. With isInverted the bit means the
    // opposite of the field.
    int gr_dp_at_t::*value;
    size_t partClass;
    uint32_t flag;
    int gr_dp_at_t::*enable;
    bool isInverted = false;
};
// The first twelve rows are two switches for six classes each, under one check box per switch:
// ticking cl_en writes all six cl_ values. The remaining switches are kept in class 0 alone. A new
// row is picked up by reading, writing and modifying alike, as all three walk this table.
constexpr ClassSwitch_s classSwitches[] = {
    {&gr_dp_at_t::cl_main_beam, 0, 1, &gr_dp_at_t::cl_en},
    {&gr_dp_at_t::cl_second_beam, 1, 1, &gr_dp_at_t::cl_en},
    {&gr_dp_at_t::cl_main_plate, 2, 1, &gr_dp_at_t::cl_en},
    {&gr_dp_at_t::cl_second_plate, 3, 1, &gr_dp_at_t::cl_en},
    {&gr_dp_at_t::cl_main_polygon, 4, 1, &gr_dp_at_t::cl_en},
    {&gr_dp_at_t::cl_second_polygon, 5, 1, &gr_dp_at_t::cl_en},
    {&gr_dp_at_t::rl_main_beam, 0, 4, &gr_dp_at_t::rl_en},
    {&gr_dp_at_t::rl_second_beam, 1, 4, &gr_dp_at_t::rl_en},
    {&gr_dp_at_t::rl_main_plate, 2, 4, &gr_dp_at_t::rl_en},
    {&gr_dp_at_t::rl_second_plate, 3, 4, &gr_dp_at_t::rl_en},
    {&gr_dp_at_t::rl_main_polygon, 4, 4, &gr_dp_at_t::rl_en},
    {&gr_dp_at_t::rl_second_polygon, 5, 4, &gr_dp_at_t::rl_en},
    {&gr_dp_at_t::draw_north_mark, 0, 2, &gr_dp_at_t::draw_north_mark_en},
    {&gr_dp_at_t::connecting_side_mark, 0, 8, &gr_dp_at_t::connecting_side_mark_en},
    {&gr_dp_at_t::inner_contours, 0, 0x40, &gr_dp_at_t::inner_contours_en, true},
    {&gr_dp_at_t::AddPopMarks, 0, 0x2000, &gr_dp_at_t::AddPopMarks_en},
    {&gr_dp_at_t::AddChamfers, 0, 0x4000, &gr_dp_at_t::AddChamfers_en},
};

// With onlyEnabled false the check boxes are ignored. The result tells whether some bit really
// changed, not whether a box was ticked.
bool writeClassSwitches(const gr_dp_at_t& set, drPartClass_s& record, bool onlyEnabled) {
    const drPartClass_s before = record;
    for (const ClassSwitch_s& row : classSwitches) {
        if (onlyEnabled && !(set.*row.enable)) continue;
        uint32_t& flags = record.classes[row.partClass];
        // Sets the bit when the field and isInverted differ, otherwise clears it. For
        // inner_contours, which is inverted, 1 gives true != true, so 0x40 is cleared, and 0 sets
        // it. The other bits of the class are kept.
        flags = (set.*row.value != 0) != row.isInverted ? flags | row.flag : flags & ~row.flag;
    }
    return record != before;
}

// Texts that the two sides name apart
// -----------------------------------------------------------------------------------------------------------

bool writeText(int& stored, const char* text) {
    // The record holds a number that stands for the text, so the texts are compared, not the
    // numbers. StoreText gets the old number and returns the one to keep; an equal text leaves the
    // record alone and gives false.
    drawings::Drawings_i& library = *drawings::Drawings_i::Get();
    if (library.GetStoredText(stored) == text) return false;
    stored = library.StoreText(stored, text);
    return true;
}

// Hatches
// ------------------------------------------------------------------------------------------------------------------------------------------

template <class Hatch>
void writeHatch(const Hatch& hatch, Hatch gr_part_at_t::*ofDialog, drHatch_s& record) {
    // A hatch counts only with a name, a colour other than 0 and both scales beyond 0.01 in size;
    // a scale of -1 passes, as the sign is dropped.
    const auto isTiny = [](double scale) { return std::abs(scale) <= 0.01; };
    if (*hatch.hatch_name && hatch.hatch_color && !isTiny(hatch.hatch_scale_x) && !isTiny(hatch.hatch_scale_y))
        return gr_values_to_library(hatch, record);
    // The hatch comes from the part attributes instead, and ofDialog picks the same one of the
    // two, part or section. If they can't be had, the record keeps its hatch.
    gr_part_at_t part;  // settings of old releases have no hatches
    if (gr_copy_part_attrib(&part)) gr_values_to_library(part.*ofDialog, record);
}

// Parts
// ----------------------------------------------------------------------------------------------------------------------------------------------

void readParts(gr_dp_at_t& set, const drParts_s& record, bool areNeighbours) {
    // Clears the check boxes and everything that the transfer below doesn't fill, so nothing of an
    // earlier object stays in the set.
    grClearRecord(set);
    gr_values_from_library(set, record);
    // Reverses writeClassSwitches: a clear 0x40 bit reads as inner_contours 1.
    for (const ClassSwitch_s& row : classSwitches)
        set.*row.value = ((record.classes.classes[row.partClass] & row.flag) != 0) != row.isInverted;
    drawings::Drawings_i& library = *drawings::Drawings_i::Get();
    // The record has only numbers for these two texts. grSetText cuts a text that is longer than
    // the field.
    grSetText(set.DotNETScriptNames, library.GetStoredText(record.scripts));
    grSetText(set.aCustomPresentation, library.GetStoredText(record.presentation));
    if (areNeighbours) return;
    // The transfer above also brought these values, which mean something for neighbour parts only.
    // They are zeroed for own parts; modifyParts likewise keeps them out of the record.
    set.np_collect_by = set.np_which = set.np_use_skew = set.np_use_bolts = set.BoltDrawAs = set.bolt_colour = set.bolt_axis =
        set.bolt_hole = 0;
    gr_values_from_library(set.PartHatch, record.part);
    gr_values_from_library(set.SectionHatch, record.section);
}

// Writes all values whatever the check boxes say, so the set has to be complete, as after
// readParts. Hatches are left out for neighbours, for which readParts doesn't fill them either.
void writeParts(const gr_dp_at_t& set, drParts_s& record, bool areNeighbours) {
    gr_values_to_library(set, record);
    writeClassSwitches(set, record.classes, false);
    writeText(record.scripts, set.DotNETScriptNames);
    writeText(record.presentation, set.aCustomPresentation);
    if (areNeighbours) return;
    writeHatch(set.PartHatch, &gr_part_at_t::PartHatch, record.part);
    writeHatch(set.SectionHatch, &gr_part_at_t::SectionHatch, record.section);
}

// Returns the names of what changed, empty if the record ends up as it was. The caller's record is
// changed in place. Custom presentation isn't handled here: modifyViewParts writes it itself.
grChanges_t modifyParts(const gr_dp_at_t& set, drParts_s& record, bool areNeighbours) {
    const drParts_s before = record;
    grChanges_t changes = gr_modify_library(set, record, grSeenDifference, {{"BoltSymbol_en", {"bolt_hole", "bolt_axis"}}});
    // The switches aren't fields of their own in the record, so they are reported together under
    // one name.
    if (writeClassSwitches(set, record.classes, true)) changes.insert("classes");
    if (areNeighbours) return changes;
    // What only neighbour parts have, a set of parts doesn't show.
    record.np_collect_by = before.np_collect_by;
    // Put back from the copy made at the start, since the transfer may have written them when
    // their boxes were ticked.
    record.np_which = before.np_which;
    record.np_use_skew = before.np_use_skew;
    record.np_use_bolts = before.np_use_bolts;
    record.BoltDrawAs = before.BoltDrawAs;
    record.bolt_colour = before.bolt_colour;
    record.bolt_axis = before.bolt_axis;
    record.bolt_hole = before.bolt_hole;
    // The single | is deliberate: || would skip the section hatch whenever the part hatch had
    // changed.
    if (!gr_modify_library(set.PartHatch, record.part).empty() | !gr_modify_library(set.SectionHatch, record.section).empty())
        changes.insert("hatches");
    // The names were gathered before the neighbour values were put back. If those were all that
    // differed, the record equals the copy again and no change may be reported.
    return record == before ? grChanges_t() : changes;
}

// Works on a copy of the parts, and stores it and asks for a redraw only if something differs. The
// update numbers are 1 for own parts and 2 for neighbours.
void modifyViewParts(grclaView_c& view, const gr_dp_at_t& set, bool areNeighbours) {
    drParts_s parts = areNeighbours ? view.GetNeighbours() : view.GetParts();
    const bool isChanged = !modifyParts(set, parts, areNeighbours).empty();
    // writeText stands before isChanged so that a ticked presentation is written even when other
    // values changed too. With the operands swapped, && would skip it in that case and the text
    // would be lost.
    if (!(set.CustomPresentation_en && writeText(parts.presentation, set.aCustomPresentation)) && !isChanged) return;
    areNeighbours ? view.SetNeighbours(parts) : view.SetParts(parts);
    view.RequestUpdate(areNeighbours ? 2 : 1);
}

// Reinforcement
// ----------------------------------------------------------------------------------------------------------------------------------------

bool modifyReinforcement(const gr_vrebar_at_t& set, drBars_s& bars, drMesh_s& meshes) {
    // Both transfers have to run, hence | and not ||: with || a change of the bars would leave the
    // meshes unwritten.
    return !gr_modify_library(set.BarAttr, bars).empty() | !gr_modify_library(set.MeshAttr, meshes).empty();
}

}  // namespace

// Drawings
// -----------------------------------------------------------------------------------------------------------------------------------------------

void gr_dp_from_drawing_record(gr_dp_at_t& set, const drDrawing_s& drawing) { readParts(set, drawing.parts, false); }
void gr_dnp_from_drawing_record(gr_dp_at_t& set, const drDrawing_s& drawing) { readParts(set, drawing.neighbours, true); }
void gr_dsurf_from_drawing_record(gr_vsurfacing_at_t& set, const drDrawing_s& drawing) {
    grClearRecord(set);
    gr_values_from_library(set, drawing.surfacing);
}
// The set has one part for bars and one for meshes, which the drawing keeps as two records.
// Neighbours have another pair, handled in the same way below.
void gr_drebar_from_drawing_record(gr_vrebar_at_t& set, const drDrawing_s& drawing) {
    gr_values_from_library(set.BarAttr, drawing.bars);
    gr_values_from_library(set.MeshAttr, drawing.meshes);
}
void gr_dnrebar_from_drawing_record(gr_vrebar_at_t& set, const drDrawing_s& drawing) {
    gr_values_from_library(set.BarAttr, drawing.neighbour_bars);
    gr_values_from_library(set.MeshAttr, drawing.neighbour_meshes);
}

void gr_dp_to_drawing_record(drDrawing_s& drawing, const gr_dp_at_t& set) { writeParts(set, drawing.parts, false); }
void gr_dnp_to_drawing_record(drDrawing_s& drawing, const gr_dp_at_t& set) { writeParts(set, drawing.neighbours, true); }
void gr_dsurf_to_drawing_record(drDrawing_s& drawing, const gr_vsurfacing_at_t& set) { gr_values_to_library(set, drawing.surfacing); }
void gr_drebar_to_drawing_record(drDrawing_s& drawing, const gr_vrebar_at_t& set) {
    gr_values_to_library(set.BarAttr, drawing.bars);
    gr_values_to_library(set.MeshAttr, drawing.meshes);
}
void gr_dnrebar_to_drawing_record(drDrawing_s& drawing, const gr_vrebar_at_t& set) {
    gr_values_to_library(set.BarAttr, drawing.neighbour_bars);
    gr_values_to_library(set.MeshAttr, drawing.neighbour_meshes);
}

// A change of draw_as sets two bits: bit 4 as for any change and bit 0 besides, together 17. Bits
// already set by earlier calls stay, so one variable can collect the changes of several sets.
void gr_dp_modify_drawing_record(uint64_t& changes, drDrawing_s& drawing, const gr_dp_at_t& set) {
    const grChanges_t written = modifyParts(set, drawing.parts, false);
    if (!written.empty()) changes |= bit(4);
    if (written.contains("draw_as")) changes |= bit(0);
}
void gr_dnp_modify_drawing_record(uint64_t& changes, drDrawing_s& drawing, const gr_dp_at_t& set) {
    if (!modifyParts(set, drawing.neighbours, true).empty()) changes |= bit(19);
}
void gr_dsurf_modify_drawing_record(uint64_t& changes, drDrawing_s& drawing, const gr_vsurfacing_at_t& set) {
    if (!gr_modify_library(set, drawing.surfacing).empty()) changes |= bit(39);
}
int gr_drebar_modify_drawing_record(uint64_t& changes, drDrawing_s& drawing, const gr_vrebar_at_t& set) {
    const bool isChanged = modifyReinforcement(set, drawing.bars, drawing.meshes);
    if (isChanged) changes |= bit(29);
    return isChanged;
}
int gr_dnrebar_modify_drawing_record(uint64_t& changes, drDrawing_s& drawing, const gr_vrebar_at_t& set) {
    const bool isChanged = modifyReinforcement(set, drawing.neighbour_bars, drawing.neighbour_meshes);
    if (isChanged) changes |= bit(32);
    return isChanged;
}

// Views
// --------------------------------------------------------------------------------------------------------------------------------------------------

void gr_vp_from_view_record(gr_dp_at_t& set, const drView_s& view) { readParts(set, view.parts, false); }
void gr_vnp_from_view_record(gr_dp_at_t& set, const drView_s& view) { readParts(set, view.neighbours, true); }
void gr_vsurf_from_view_record(gr_vsurfacing_at_t& set, const drView_s& view) { gr_values_from_library(set, view.surfacing.value); }
// In a view, unlike in a drawing, bars and meshes are wrapped, and the settings are in value.
void gr_vrebar_from_view_record(gr_vrebar_at_t& set, const drView_s& view) {
    gr_values_from_library(set.BarAttr, view.bars.value);
    gr_values_from_library(set.MeshAttr, view.meshes.value);
}
void gr_vnrebar_from_view_record(gr_vrebar_at_t& set, const drView_s& view) {
    gr_values_from_library(set.BarAttr, view.neighbour_bars.value);
    gr_values_from_library(set.MeshAttr, view.neighbour_meshes.value);
}

// Starts from the parts that the view has, so that what the set doesn't cover survives. Unlike
// gr_vp_modify_view this stores them without comparing and requests no update.
void gr_vp_set_view(grclaView_c& view, const gr_dp_at_t& set) {
    drParts_s parts = view.GetParts();
    writeParts(set, parts, false);
    view.SetParts(parts);
}
void gr_vnp_set_view(grclaView_c& view, const gr_dp_at_t& set) {
    drParts_s parts = view.GetNeighbours();
    writeParts(set, parts, true);
    view.SetNeighbours(parts);
}
void gr_vsurf_set_view(grclaView_c& view, const gr_vsurfacing_at_t& set) {
    drSurfacing_s surfacing = view.GetSurfacing();
    gr_values_to_library(set, surfacing);
    view.SetSurfacing(surfacing);
}
// Both records are read before either is stored, and both are stored, whatever differs.
void gr_vrebar_set_view(grclaView_c& view, const gr_vrebar_at_t& set) {
    drBars_s bars = view.GetBars();
    drMesh_s meshes = view.GetMeshes();
    gr_values_to_library(set.BarAttr, bars);
    gr_values_to_library(set.MeshAttr, meshes);
    view.SetBars(bars);
    view.SetMeshes(meshes);
}
void gr_vnrebar_set_view(grclaView_c& view, const gr_vrebar_at_t& set) {
    drBars_s bars = view.GetNeighbourBars();
    drMesh_s meshes = view.GetNeighbourMeshes();
    gr_values_to_library(set.BarAttr, bars);
    gr_values_to_library(set.MeshAttr, meshes);
    view.SetNeighbourBars(bars);
    view.SetNeighbourMeshes(meshes);
}

void gr_vp_modify_view(grclaView_c& view, const gr_dp_at_t& set) { modifyViewParts(view, set, false); }
void gr_vnp_modify_view(grclaView_c& view, const gr_dp_at_t& set) { modifyViewParts(view, set, true); }
void gr_vsurf_modify_view(grclaView_c& view, const gr_vsurfacing_at_t& set) {
    drSurfacing_s surfacing = view.GetSurfacing();
    if (!gr_modify_library(set, surfacing).empty()) view.SetSurfacing(surfacing);
}
// One change is enough to store both records; the unchanged one goes back as it was read. Without
// a change the view is neither touched nor asked to update.
void gr_vrebar_modify_view(grclaView_c& view, const gr_vrebar_at_t& set) {
    drBars_s bars = view.GetBars();
    drMesh_s meshes = view.GetMeshes();
    if (!modifyReinforcement(set, bars, meshes)) return;
    view.SetBars(bars);
    view.SetMeshes(meshes);
    view.RequestUpdate(4);
}
void gr_vnrebar_modify_view(grclaView_c& view, const gr_vrebar_at_t& set) {
    drBars_s bars = view.GetNeighbourBars();
    drMesh_s meshes = view.GetNeighbourMeshes();
    if (!modifyReinforcement(set, bars, meshes)) return;
    view.SetNeighbourBars(bars);
    view.SetNeighbourMeshes(meshes);
    // Neighbour reinforcement has its own update number, 0x400, where own reinforcement uses 4.
    view.RequestUpdate(0x400);
}
