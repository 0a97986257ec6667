/*
 * Carries the settings of marks, of their placing and of a drawing's protection between the sets
 * that dialogs edit and the records of the drawing library. Reading and writing a whole mark
 * ignore the enable switches; modifying takes only the fields whose switch is on and tells whether
 * the record really changed. The functions for drawings choose the record and the kind of mark,
 * and turn that answer into numbered bits of one change mask. Contents and presentations are kept
 * as ids of stored texts in the records, but as the texts themselves in the sets.
 */
#include "drawings/properties/marks/mark_sets.h"

#include <array>
#include <cstddef>
#include <cstring>
#include <utility>

#include "drawings/properties/field_transfer.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/shared_subsets.h"
#include "plana/drawings.h"

namespace {

// The one must be 64 bits wide before the shift, as numbers up to 55 are in use.
constexpr uint64_t bit(int number) { return uint64_t(1) << number; }
drawings::Drawings_i& library() { return *drawings::Drawings_i::Get(); }

// Contents
// ---------------------------------------------------------------------------------------------------------------------------------

using Content_t = char (gr_mark_at_t::*)[4096];
constexpr Content_t contents[] = {&gr_mark_at_t::ContentString1, &gr_mark_at_t::ContentString2, &gr_mark_at_t::ContentString3,
                                  &gr_mark_at_t::ContentString4};

// Contents beyond this count are not written for the kind, though gr_mark_from_library reads all
// of them.
size_t countContents(grMarkKind_e kind) {
    switch (kind) {
        case grMarkKind_e::connection:
        case grMarkKind_e::surfacing: return 1;
        case grMarkKind_e::neighbourPart:
        case grMarkKind_e::bolt: return 2;
        default: return std::size(contents);
    }
}

bool writeContents(const gr_mark_at_t& set, drMarkSet_s& record, grMarkKind_e kind) {
    bool isChanged = false;
    for (size_t i = 0; i < countContents(kind); ++i) {
        const char* text = set.*contents[i];
        // The record holds an id, so the texts are compared. An equal text keeps its id and counts
        // as no change.
        if (library().GetStoredText(record.content[i]) == text) continue;
        record.content[i] = library().StoreText(record.content[i], text);
        isChanged = true;
    }
    return isChanged;
}

bool writePresentation(const gr_mark_at_t& set, drMarkSet_s& record) {
    if (library().GetStoredText(record.presentation) == set.aCustomPresentation) return false;
    record.presentation = library().StoreText(0, set.aCustomPresentation);
    return true;
}

// Who gives parts a content of their own wants their marks. Without one they say what is usual.
void createWhereThereIsContent(drMarkSet_s& record, const std::array<int32_t, 4>& before, grMarkKind_e kind) {
    // In the order of the contents: a new content[1] turns on for_sec. Neighbour parts use the
    // first two flags only, and kinds other than these two none.
    int* const isFor[] = {&record.for_main, &record.for_sec, &record.ForSubassMain, &record.ForSubassSecondary};
    const size_t count = kind == grMarkKind_e::part ? 4 : kind == grMarkKind_e::neighbourPart ? 2 : 0;
    // A content that was emptied to id 0 or kept its id leaves its flag alone; no flag is ever
    // turned off here.
    for (size_t i = 0; i < count; ++i)
        if (record.content[i] && record.content[i] != before[i]) *isFor[i] = 1;
    // Needs no comparison with the ids before: connections have one content, and the caller comes
    // here only after a content was written.
    if (kind == grMarkKind_e::connection && record.content[0]) record.create = 1;
}

// Drawings that begin without such marks have no size for them.
double heightOf(const drMarkSet_s& record) { return record.height > 0 ? record.height : drMarkSet_s().height; }

// What the two sides name apart
// ---------------------------------------------------------------------------------------------------------------

struct Switch_s {
    int gr_mark_at_t::*value;
    bool drMarkSet_s::*inRecord;
    int gr_mark_at_t::*enable;
};
// One table serves reading, writing and modifying. The set has these values as int and the record
// as bool, which is why modifying compares them with 0 first.
constexpr Switch_s switches[] = {
    {&gr_mark_at_t::mark_use_part_end, &drMarkSet_s::use_part_end, &gr_mark_at_t::use_part_end_en},
    {&gr_mark_at_t::OutOfPlane, &drMarkSet_s::out_of_plane, &gr_mark_at_t::OutOfPlane_en},
    {&gr_mark_at_t::MergeMarks, &drMarkSet_s::merge, &gr_mark_at_t::MergeMarks_en},
    {&gr_mark_at_t::UseHiddenLines, &drMarkSet_s::hidden_lines, &gr_mark_at_t::UseHiddenLines_en},
};

struct LocationField_s {
    int gr_mark_location_at_t::*value;
    int drMarkLocation_s::*inRecord;
    int gr_mark_location_at_t::*enable;  // null: is never written back
};
// Both leader line rows hang on the same switch, so they are modified together. The row without a
// switch is passed over by modifyLocation, while gr_mark_to_library copies it like the others.
constexpr LocationField_s locationFields[] = {
    {&gr_mark_location_at_t::LeaderLineDesired, &drMarkLocation_s::leader_desired, &gr_mark_location_at_t::LeaderLineDesired_enable},
    {&gr_mark_location_at_t::LeaderLineInUse, &drMarkLocation_s::leader_in_use, &gr_mark_location_at_t::LeaderLineDesired_enable},
    {&gr_mark_location_at_t::DesiredLocationOnPart, &drMarkLocation_s::desired_location,
     &gr_mark_location_at_t::DesiredLocationOnPart_enable},
    {&gr_mark_location_at_t::LocationOnPart, &drMarkLocation_s::location, nullptr},
    {&gr_mark_location_at_t::AngleRelativeTo, &drMarkLocation_s::angle_relative_to, &gr_mark_location_at_t::Orientation_enable},
    {&gr_mark_location_at_t::Alignment, &drMarkLocation_s::alignment, &gr_mark_location_at_t::Alignment_enable},
    {&gr_mark_location_at_t::PlacingFallback, &drMarkLocation_s::fallback, &gr_mark_location_at_t::PlacingFallback_enable},
};

// Assigns only if the field is enabled and differs, and returns whether it did. Callers add up
// these results, so setting a field to the value that it has already is not reported.
template <class To, class From>
bool take(bool isEnabled, To& to, const From& from) {
    if (!isEnabled || to == from) return false;
    to = from;
    return true;
}

bool modifyLocation(const gr_mark_at_t& set, drMarkLocation_s& record) {
    const gr_mark_location_at_t& location = set.LocationAttributes;
    bool isChanged = false;
    for (const LocationField_s& row : locationFields)
        if (row.enable) isChanged |= take(location.*row.enable, record.*row.inRecord, location.*row.value);
    // The angle lies in the mark's set and not in its location, but the switch for it is that of
    // the orientation.
    isChanged |= take(location.Orientation_enable, record.angle, set.Angle);
    isChanged |= take(location.Offset_enable, record.offset, location.Offset);
    // The smallest scale shares the switch of the fallback. The single | matters: with || the last
    // field would not be written once another had changed.
    return isChanged | take(location.PlacingFallback_enable, record.min_scale, location.MinimumMarkScale);
}

// Without a number for views, leaving the other views is not reported.
void report(uint64_t& changes, const grMarkChanges_s& written, int mark, int placing, int views = -1) {
    if (written.mark) changes |= bit(mark);
    if (written.placing) changes |= bit(placing);
    if (written.leavesOtherViews && views >= 0) changes |= bit(views);
}

// The protection is copied as plain bytes from this field to the end of the set. The assertion
// catches a difference in size, but not fields in another order, so both sides have to be changed
// together.
constexpr size_t protectionStart = offsetof(gr_dpro_at_t, corn_prot_text);
static_assert(sizeof(gr_dpro_at_t) - protectionStart == sizeof(drDrawing_s::protection));

}  // namespace

void gr_placing_from_library(gr_txpl_at_t& set, const drPlacing_s& record) {
    grClearRecord(set);
    // quarters has one bit for each quarter: 5 turns on the first and the third.
    set.text_placing_mode = record.mode;
    set.quarter_1 = record.quarters & 1;
    set.quarter_2 = record.quarters & 2;
    set.quarter_3 = record.quarters & 4;
    set.quarter_4 = record.quarters & 8;
    set.text_freepl_min = record.min;
    set.TextFreeplaceMaxSearchDistance = record.max_search;
    set.text_freepl_margin = record.margin;
}

void gr_placing_to_library(const gr_txpl_at_t& set, drPlacing_s& record) {
    // The values must stand in the order of the record's members. The whole record is replaced,
    // whatever the switches say.
    record = {set.text_placing_mode, shared_subsets::quartersOf(set), set.text_freepl_min, set.TextFreeplaceMaxSearchDistance,
              set.text_freepl_margin};
}

bool gr_placing_modify_library(const gr_txpl_at_t& set, drPlacing_s& record) {
    // Builds the complete placing first, so that the quarters can be compared as one number, then
    // takes the enabled parts. Each take has to run, hence | and not ||, which would stop at the
    // first change.
    drPlacing_s wanted;
    gr_placing_to_library(set, wanted);
    return take(set.text_place_en, record.mode, wanted.mode) | take(set.text_quarter_en, record.quarters, wanted.quarters) |
           take(set.text_freepl_min_en, record.min, wanted.min) |
           take(set.TextFreeplaceMaxSearchDistance_en, record.max_search, wanted.max_search) |
           take(set.text_freepl_margin_en, record.margin, wanted.margin);
}

void gr_mark_from_library(gr_mark_at_t& set, const drMarkSet_s& record) {
    // Has to come first, as it would wipe out what the following lines fill in.
    grClearRecord(set);
    gr_values_from_library(set, record);
    for (const Switch_s& row : switches) set.*row.value = record.*row.inRecord;
    for (size_t i = 0; i < std::size(contents); ++i) grSetText(set.*contents[i], library().GetStoredText(record.content[i]));
    set.RebarGroupMarkAttributes.LineType = record.group_line_type;
    for (const LocationField_s& row : locationFields) set.LocationAttributes.*row.value = record.place.*row.inRecord;
    set.LocationAttributes.Offset = record.place.offset;
    set.Angle = record.place.angle;
    set.LocationAttributes.MinimumMarkScale = record.place.min_scale;
    grSetText(set.aCustomPresentation, library().GetStoredText(record.presentation));

    grSetText(set.FontAttr.font_name, record.FontName);
    set.FontAttr.text_colour = record.text_colour;
    // Both heights get the same value, and a record with a height of 0 or less shows the default
    // one.
    set.height = set.FontAttr.height = heightOf(record);
    set.FrameAttr.frame_type = record.frame_type;
    set.FrameAttr.line_colour = record.line_colour;
    gr_placing_from_library(set.txpl, record.placing);
}

void gr_mark_to_library(const gr_mark_at_t& set, drMarkSet_s& record, grMarkKind_e kind) {
    gr_values_to_library(set, record);
    for (const Switch_s& row : switches) record.*row.inRecord = set.*row.value;
    // Only as many contents as the kind has; the record keeps its other ids.
    writeContents(set, record, kind);
    record.group_line_type = set.RebarGroupMarkAttributes.LineType;
    for (const LocationField_s& row : locationFields) record.place.*row.inRecord = set.LocationAttributes.*row.value;
    record.place.angle = set.Angle;
    record.place.offset = set.LocationAttributes.Offset;
    record.place.min_scale = set.LocationAttributes.MinimumMarkScale;
    writePresentation(set, record);

    record.FontName = set.FontAttr.font_name;
    record.text_colour = set.FontAttr.text_colour;
    // The height of the font counts here, whatever the height of the set itself is.
    record.height = set.FontAttr.height;
    // A frame type or line colour that the record has by now goes before the one in FrameAttr,
    // which only fills a 0.
    if (!record.frame_type) record.frame_type = set.FrameAttr.frame_type;  // 0: none was chosen
    if (!record.line_colour) record.line_colour = set.FrameAttr.line_colour;
    gr_placing_to_library(set.txpl, record.placing);
}

grMarkChanges_s gr_mark_modify_library(const gr_mark_at_t& set, drMarkSet_s& record, grMarkKind_e kind) {
    grMarkChanges_s changes;
    // Needed twice: to put back the colour and height of the text, and to tell which contents are
    // new.
    const drMarkSet_s before = record;
    grChanges_t written = gr_modify_library(set, record, 0, {{"frame_en", {"frame_type"}}});
    // The general pass may have written these two fields under other switches. They are put back
    // and struck off the list of changes, then taken again below only if the content is enabled.
    // Without this, editing something else could alter the font of the content.
    record.text_colour = before.text_colour;  // these belong to the content
    record.height = before.height;
    written.erase("text_colour");
    written.erase("height");
    if (set.content_en) {
        changes.mark |= take(true, record.FontName, set.FontAttr.font_name);
        changes.mark |= take(true, record.text_colour, set.FontAttr.text_colour);
        changes.mark |= take(true, record.height, set.FontAttr.height);
    }
    // Comes after the font has been taken, so that a height of 0 from there is replaced as well
    // when the mark is to be created.
    if (record.create) record.height = heightOf(record);
    changes.mark |= !written.empty();
    // Only switching this off counts, and only if this call did it.
    changes.leavesOtherViews = written.contains("in_all_views") && !record.in_all_views;
    // Without the comparison with 0, a value of 2 would differ from true and be reported as a
    // change each time.
    for (const Switch_s& row : switches) changes.mark |= take(set.*row.enable, record.*row.inRecord, set.*row.value != 0);
    // The order of the conditions keeps the contents from being written while their switch is off.
    // The ids from before the change then show which parts got a content of their own.
    if (set.content_en && writeContents(set, record, kind)) {
        changes.mark = true;
        createWhereThereIsContent(record, before.content, kind);
    }
    changes.mark |= take(set.RebarGroupMarkAttributes.LineType_en, record.group_line_type, set.RebarGroupMarkAttributes.LineType);
    changes.mark |= modifyLocation(set, record.place);
    // The presentation is written only if its switch is on, since && stops before the call.
    changes.mark |= set.CustomPresentation_en && writePresentation(set, record);
    // Kept apart from the change of the mark, as most callers report it under a bit of its own.
    if (set.place_en) changes.placing = gr_placing_modify_library(set.txpl, record.placing);
    return changes;
}

// Drawings
// ---------------------------------------------------------------------------------------------------------------------------------------

void gr_dpm_from_flat(gr_mark_at_t& set, const drDrawing_s& drawing) { gr_mark_from_library(set, drawing.part_mark); }
void gr_dnpm_from_flat(gr_mark_at_t& set, const drDrawing_s& drawing) { gr_mark_from_library(set, drawing.neighbour_mark); }
void gr_dsm_from_flat(gr_mark_at_t& set, const drDrawing_s& drawing) { gr_mark_from_library(set, drawing.bolt_mark); }
void gr_djm_from_flat(gr_mark_at_t& set, const drDrawing_s& drawing) { gr_mark_from_library(set, drawing.connection_mark); }

// Sets bit 6 for the mark, 7 for its placing and 22 if it was taken out of the other views.
void gr_dpm_to_flat(uint64_t& changes, drDrawing_s& drawing, const gr_mark_at_t& edited) {
    report(changes, gr_mark_modify_library(edited, drawing.part_mark, grMarkKind_e::part), 6, 7, 22);
}
void gr_dnpm_to_flat(uint64_t& changes, drDrawing_s& drawing, const gr_mark_at_t& edited) {
    report(changes, gr_mark_modify_library(edited, drawing.neighbour_mark, grMarkKind_e::neighbourPart), 20, 21);
}
void gr_dsm_to_flat(uint64_t& changes, drDrawing_s& drawing, const gr_mark_at_t& edited) {
    report(changes, gr_mark_modify_library(edited, drawing.bolt_mark, grMarkKind_e::bolt), 8, 9, 23);
    // Follows from the flags after the change: 1 for main, 2 for secondary, 3 for both. It is set
    // on each call, so it agrees with the record even if nothing was modified.
    drawing.which = (drawing.bolt_mark.for_main ? 1 : 0) | (drawing.bolt_mark.for_sec ? 2 : 0);
}
void gr_djm_to_flat(uint64_t& changes, drDrawing_s& drawing, const gr_mark_at_t& edited) {
    report(changes, gr_mark_modify_library(edited, drawing.connection_mark, grMarkKind_e::connection), 17, 18);
}
void gr_drm_to_flat(uint64_t& changes, drDrawing_s& drawing, const gr_mark_at_t& edited) {
    grMarkChanges_s written = gr_mark_modify_library(edited, drawing.rebar_mark, grMarkKind_e::reinforcement);
    // A change of the placing counts as one of the mark too: moving alone sets both bits 31 and
    // 33.
    written.mark |= written.placing;
    report(changes, written, 31, 33);
}
int gr_neighbor_rebar_mark_to_flat(uint64_t& changes, drDrawing_s& drawing, const gr_mark_at_t& edited) {
    grMarkChanges_s written = gr_mark_modify_library(edited, drawing.neighbour_rebar_mark, grMarkKind_e::reinforcement);
    written.mark |= written.placing;
    report(changes, written, 34, 55);
    // 1 if the mark or its placing changed, otherwise 0.
    return written.mark;
}
void gr_dsurfm_to_flat(uint64_t& changes, drDrawing_s& drawing, const gr_mark_at_t& edited) {
    report(changes, gr_mark_modify_library(edited, drawing.surfacing_mark, grMarkKind_e::surfacing), 40, 41);
}

void gr_dpro_from_flat(gr_dpro_at_t& set, const drDrawing_s& drawing) {
    // The fields of the set in front of the protection stay as they are; nothing is cleared here.
    std::memcpy(reinterpret_cast<char*>(&set) + protectionStart, drawing.protection.data(), sizeof drawing.protection);
}
void gr_dpro_put_flat(drDrawing_s& drawing, const gr_dpro_at_t& set) {
    std::memcpy(drawing.protection.data(), reinterpret_cast<const char*>(&set) + protectionStart, sizeof drawing.protection);
}
void gr_dpro_to_flat(uint64_t& changes, drDrawing_s& drawing, const gr_dpro_at_t& edited) {
    // The protection has no switches for single fields in this path: all of it is written, and
    // comparing it with this copy decides about bit 52.
    const auto before = drawing.protection;
    gr_dpro_put_flat(drawing, edited);
    if (drawing.protection != before) changes |= bit(52);
}
