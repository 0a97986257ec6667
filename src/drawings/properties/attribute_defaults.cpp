/*
 * Fills a caller's attribute set with the values its dialog starts from. gr_set_defaults first has
 * grBeginRecord set up the record of the dialog's layout, then looks the dialog up in a table and
 * runs the one function listed for it, which changes fields on top. These functions are layered: a
 * general one runs first and a more specific one overwrites some of what it set, so the order of
 * the calls decides the result. The contents of marks are built once for each kind, kept, and
 * copied into the fixed text fields.
 */
#include "drawings/properties/attribute_defaults.h"

#include <algorithm>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "drawings/attributes/drawing_resources.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/record_layouts.h"
#include "plana/drawings.h"

namespace {

// What marks say --------------------------------------------------------------------------------------------------------------------------

using Elements_t = std::vector<drMarkElement_s>;
using Merge_t = drMarkElement_s::Merge_s;

drMarkElement_s element(int kind, double height) {
    drMarkElement_s made;
    made.kind = kind;
    made.font = "Arial";
    made.height = height;
    return made;
}
drMarkElement_s property(const char* name, int kind, double height = 2.5) {
    drMarkElement_s made = element(kind, height);
    made.name = name;
    return made;
}
// Literal words are kind 1 and go into text, where property() fills name.
drMarkElement_s text(const char* text, double height = 2.5) {
    drMarkElement_s made = element(1, height);
    made.text = text;
    return made;
}
// Takes pointers to members, so that a block lists just the values it changes: mergeBlock(56,
// {{&Merge_t::BlockSeparator, " & "}}) writes one member and leaves the rest as declared. Font and
// height are not set here, unlike in element().
drMarkElement_s mergeBlock(int kind, std::initializer_list<std::pair<std::string Merge_t::*, const char*>> values) {
    drMarkElement_s made;
    made.kind = kind;
    for (const auto& [member, value] : values) made.merge.*member = value;
    return made;
}

// Also the keys under which say() keeps the built texts. A new value needs a case in elementsOf,
// or its content is built from an empty list.
enum Content_e {
    partPosition,
    assemblyPosition,
    holeDiameter,
    material,
    pourBreak,
    chamferName,
    rebarCount,
    rebarDescription,
    rebarMerging,
    viewName,
    sectionName,
    sectionPair,
    sourceDrawing,
    detailShort,
    detailLong
};

// The order of the elements is the order in which they are handed to BuildMarkContent.
Elements_t elementsOf(Content_e content) {
    switch (content) {
        case partPosition: return {property("PART_POS", 23)};
        case assemblyPosition: return {property("ASSEMBLY_POS", 22)};
        case holeDiameter: return {property("SCREW_HOLE_DIAMETER", 9)};
        case material: return {property("MATERIAL", 10)};
        case pourBreak: return {text("POUR BREAK")};
        case chamferName: return {property("NAME", 25)};
        case rebarCount: return {property("", 43)};
        case rebarDescription:
            // All eight are given height 3 in place of the default 2.5, the literal texts between
            // the properties too.
            return {property("", 43, 3), property("", 41, 3), text("@", 3),    property("", 37, 3),
                    text("cc", 3),       property("", 45, 3), text(", L=", 3), property("", 40, 3)};
        case rebarMerging:
            return {mergeBlock(53, {{&Merge_t::BlockPrefixMulti, "%NUMBER%"}, {&Merge_t::BlockPrefixSingle, "1 pcs"}}), mergeBlock(54, {}),
                    mergeBlock(55, {{&Merge_t::CCPrefix, " c/c "}, {&Merge_t::CCSeparator, "/"}, {&Merge_t::CCShowAlways, "1"}}),
                    mergeBlock(56, {{&Merge_t::BlockSeparator, " & "}})};
        case viewName: return {property("NAME", 82)};
        case sectionName: return {property("NAME", 81)};
        case sectionPair: return {property("NAME", 81), text(" - "), property("NAME", 81)};
        case sourceDrawing: return {property("SOURCE_DRAWING_NAME_WHEN_MOVED", 85)};
        case detailShort: return {text("DET "), property("NAME", 80)};
        case detailLong: return {text("DETAIL "), property("NAME", 80)};
    }
    return {};
}

// Builds a content at its first use and copies it from the map after that, so one text serves many
// fields and BuildMarkContent runs once for each content. The parameter type admits only fields of
// exactly 4096 characters.
void say(Content_e content, std::initializer_list<char (*)[4096]> fields) {
    static std::map<Content_e, std::string> texts;
    // try_emplace puts in an empty string for a new key, and isNew tells that it still has to be
    // filled.
    const auto [entry, isNew] = texts.try_emplace(content);
    if (isNew) entry->second = drawings::Drawings_i::Get()->BuildMarkContent(elementsOf(content));
    // copy() adds no terminator but returns how many characters it wrote, which is where the 0
    // goes. A text of 5000 characters is cut to 4095 and ends at index 4095, the last of the
    // field.
    for (char(*field)[4096] : fields) (*field)[entry->second.copy(*field, sizeof *field - 1)] = 0;
}

// Marks -----------------------------------------------------------------------------------------------------------------------------------

void anyMark(gr_mark_at_t& m) {
    say(material, {&m.PourContentString});
    say(pourBreak, {&m.PourBreakContentString});
}

// Clears the ticks (_en) as well as the values listed. create and for_main themselves are not
// touched, only their ticks, and the pour contents are still filled through anyMark.
void disabledMark(gr_mark_at_t& m) {
    anyMark(m);
    m.for_sec = m.OutOfPlane = m.text_type = m.text_colour = m.frame_type = m.line_colour = m.merge_dir = m.ForSubassMain =
        m.ForSubassSecondary = 0;
    m.ArrowHeight = m.ArrowLength = m.height = 0;
    m.create_en = m.for_main_en = m.for_sec_en = m.for_which_parts_en = m.in_all_views_en = m.OutOfPlane_en = m.text_type_en =
        m.text_colour_en = m.frame_en = m.line_colour_en = m.Angle_en = m.ArrowType_en = m.ArrowHeight_en = m.ArrowLength_en = m.height_en =
            m.content_en = m.place_en = m.default_size_en = m.mark_nsfs_en = m.use_part_end_en = m.leader_line_type_en = m.merge_dir_en =
                m.MergeMarks_en = m.ForSubassMain_en = m.ForSubassSecondary_en = m.UseHiddenLines_en = m.Rotation_en = 0;
}

// The given number goes to for_which_parts: 0 unless told otherwise, 3 for reinforcement.
void createdMark(gr_mark_at_t& m, int which = 0) {
    anyMark(m);
    m.create = m.for_main = 1;
    m.for_which_parts = which;
}

// Leaves create as the record begins with it, unlike createdMark; who needs it on sets it
// afterwards, as singleBoltMark does.
void objectMark(gr_mark_at_t& m) {  // of the dialogs of single marks
    anyMark(m);
    m.for_main = m.for_which_parts = 1;
}

// Fills the first two contents only. anyObjectDrawing adds the third and fourth for its own parts.
void positionMark(gr_mark_at_t& m, Content_e position) {
    createdMark(m);
    say(position, {&m.ContentString1, &m.ContentString2});
}

void boltMark(gr_mark_at_t& m, int colour) {
    createdMark(m);
    m.text_type = 0;
    m.text_colour = m.line_colour = colour;
    say(holeDiameter, {&m.ContentString1, &m.ContentString2});
}

// Here the four contents are not alike: the first is the count, the second and fourth the
// description, the third the rules for merging.
void rebarContent(gr_mark_at_t& m) {
    say(rebarCount, {&m.ContentString1});
    say(rebarDescription, {&m.ContentString2, &m.ContentString4});
    say(rebarMerging, {&m.ContentString3});
}

void rebarMark(gr_mark_at_t& m) {
    createdMark(m, 3);
    m.line_colour = 153;
    rebarContent(m);
}

void surfacingMark(gr_mark_at_t& m) {
    objectMark(m);
    m.in_all_views = 1;
}

// Labels: five lines each
// ------------------------------------------------------------------------------------------------------------------

using Line_t = gr_view_ref_mark_content_at_t;

// Expects exactly five lines, in order, and does not check it. Only the first gets a content here;
// callers write the second afterwards if it has one. TextPosition of the first line stays as it
// begins, the second gets 1, and the others get 3, 4 and 5, so 2 is skipped.
void labelLines(std::initializer_list<Line_t*> lines, Content_e first, int firstRotation, int secondRotation) {
    Line_t* const* line = lines.begin();
    say(first, {&line[0]->ContentString});
    line[0]->TextRotation = firstRotation;
    line[1]->TextRotation = secondRotation;
    line[1]->TextPosition = 1;
    for (int i = 2; i < 5; ++i) {
        line[i]->TextRotation = 0;
        line[i]->TextPosition = i + 1;
    }
    line[4]->HorizontalOffset = -10;
}
// The five lines are separate fields, not an array, so their names are pasted together:
// FIVE_LINES(set, DetailMarkA) lists &set.DetailMarkA1 to &set.DetailMarkA5.
#define FIVE_LINES(of, name) \
    { &(of).name##1, &(of).name##2, &(of).name##3, &(of).name##4, &(of).name##5 }

// A template, because the label sits in the records of views and also in the view parts of both
// drawing records. It needs no more than fields ViewLabelMarkA1 to ViewLabelMarkA5.
void viewLabel(auto& set) { labelLines(FIVE_LINES(set, ViewLabelMarkA), viewName, 1, 0); }

// Two labels in one record: the section mark shows one name, the label of the view the pair with a
// dash between.
void sectionMark(gr_csym_at_t& set) {
    labelLines(FIVE_LINES(set, SectionMarkA), sectionName, 0, 0);
    labelLines(FIVE_LINES(set, ViewLabelMarkA), sectionPair, 1, 1);
    say(sourceDrawing, {&set.SectionMarkA2.ContentString, &set.ViewLabelMarkA2.ContentString});
    // Only the mark gets this; the second line of the view label keeps its own ShowOn.
    set.SectionMarkA2.ShowOn = 1;
}

// The same as detailMark but for another record, where the long form stands in ViewLabelMarkA and
// not in ViewMarkA.
void detailLabel(gr_detail_label_at_t& set) {
    labelLines(FIVE_LINES(set, DetailMarkA), detailShort, 1, 1);
    labelLines(FIVE_LINES(set, ViewLabelMarkA), detailLong, 1, 1);
    say(sourceDrawing, {&set.DetailMarkA2.ContentString, &set.ViewLabelMarkA2.ContentString});
}
void detailMark(gr_detail_at_t& set) {
    labelLines(FIVE_LINES(set, DetailMarkA), detailShort, 1, 1);
    labelLines(FIVE_LINES(set, ViewMarkA), detailLong, 1, 1);
    say(sourceDrawing, {&set.DetailMarkA2.ContentString, &set.ViewMarkA2.ContentString});
}

// Drawings and views
// ------------------------------------------------------------------------------------------------------------------------

void neighbourParts(gr_dp_at_t& set) { set.bolt_hole = set.bolt_axis = 1; }

void neighbourReinforcement(gr_vrebar_at_t& set) {
    set.BarAttr.line_colour = 159;
    set.MeshAttr.line_colour = 162;
}

void noReinforcement(gr_vrebar_at_t& set) {
    grClearRecord(set.BarAttr);
    grClearRecord(set.MeshAttr);
}

// The common base, to be called before anything specific: castUnitDrawing takes back in_all_views
// of dsurfmark, and assemblyDrawing replaces the SizeLimit of 0.
void anyObjectDrawing(gr_wdr_at_t& set) {  // of a single part, an assembly or a cast unit
    neighbourParts(set.dnp);
    positionMark(set.dpm, partPosition);
    say(partPosition, {&set.dpm.ContentString3, &set.dpm.ContentString4});
    positionMark(set.dnpm, partPosition);
    disabledMark(set.dcd.RebarDimensionMark);
    surfacingMark(set.dsurfmark);
    viewLabel(set.dv);
    sectionMark(set.dc.SectionMark);
    detailLabel(set.DetailLabel);
    set.DrawingWeld.SizeLimit = 0;
}

// What single parts and assemblies share: no reinforcement, neither their own nor that of
// neighbours, and no marks for it.
void steelDrawing(gr_wdr_at_t& set) {
    anyObjectDrawing(set);
    noReinforcement(set.drebar);
    noReinforcement(set.NeighborRebar);
    boltMark(set.dsm, 158);
    createdMark(set.djm);
    disabledMark(set.drmark);
}

void singlePartDrawing(gr_wdr_at_t& set) {
    steelDrawing(set);
    grSetText(set.dl.layout, "Workshop");
    set.dl.ListHiddenObjectsInReports = 0;
    disabledMark(set.NeighborRebarMark);
    set.dwel.min_filter = 0;
}

// SizeLimit becomes 6.5 here after anyObjectDrawing made it 0, so steelDrawing has to run first.
void assemblyDrawing(gr_wdr_at_t& set) {
    steelDrawing(set);
    grSetText(set.dl.layout, "assembly");
    grClearRecord(set.NeighborRebarMark);
    set.dcd.SubassemblySecondaryParts = set.dcd.SubassemblyPosition = 1;
    set.dcd.min_bolts_num_to_combine_en = set.dcd.EmbeddedObjects_en = 1;
    set.DrawingWeld.SizeLimit = 6.5;
}

// Builds on anyObjectDrawing and not on steelDrawing, which would clear the reinforcement that
// matters here.
void castUnitDrawing(gr_wdr_at_t& set) {
    anyObjectDrawing(set);
    set.rebar_en = set.NeighborRebar_en = set.rmark_en = set.NeighborRebarMark_en = set.dc_en = set.description_en = 1;
    // The bolt marks are still filled in below, though their part of the set is not ticked.
    set.ds_en = set.dsm_en = set.djm_en = set.bound_en = 0;
    set.bound_type = set.sheet_number = 1;
    set.dp.draw_north_mark = set.dnp.draw_north_mark = 0;
    neighbourReinforcement(set.NeighborRebar);
    rebarMark(set.drmark);
    rebarMark(set.NeighborRebarMark);
    set.dsurfmark.create = 1;  // the table tells what they are, the mark which face gets it
    // surfacingMark turned this on within anyObjectDrawing, so it can only be turned off after
    // that call.
    set.dsurfmark.in_all_views = 0;
    boltMark(set.dsm, 158);  // of the holes for what is bolted to the concrete
    disabledMark(set.djm);
    // Clearing comes first, or it would take sym_hole with it.
    grClearRecord(set.ds);
    set.ds.sym_hole = 1;

    gr_dcd_at_t& dimensioning = set.dcd;
    dimensioning.main_part_shape = 1;
    dimensioning.main_part_radius_dims = dimensioning.screw_sec_internal = 0;

    grat_weld_mark_at_t& weld = set.dwel;  // cast units have hardly any
    weld.text_colour = weld.line_colour = 0;
    weld.text_height = weld.min_filter = weld.arrow_height = weld.arrow_width = 0;
    *weld.FontName = 0;
    gr_wldpl_at_t& place = weld.weldpl;
    place.quarter_1 = place.quarter_2 = place.quarter_3 = place.quarter_4 = 0;
    place.weld_freepl_min = place.weld_freepl_margin = 0;
}

void anyGeneralDrawing(gr_gdr_at_t& set) {
    neighbourParts(set.dnpart);
    set.dview.ViewShorteningOn = 0;
    viewLabel(set.dview);
    detailLabel(set.DetailLabel);
    gr_dpro_at_t& protection = set.dpro;
    protection.corn_prot_text = protection.corn_prot_dimc = protection.corn_prot_diml = protection.corn_prot_dimt = 0;
    set.dgrid.line_colour = 154;
    set.dgrid.text_frame = 3;
    surfacingMark(set.dsurf_mark);
}

// The contents of parts and neighbours differ: the assembly position for dpm, the part position
// for dnpm.
void generalDrawing(gr_gdr_at_t& set) {
    anyGeneralDrawing(set);
    neighbourReinforcement(set.NeighborRebar);
    positionMark(set.dpm, assemblyPosition);
    positionMark(set.dnpm, partPosition);
    boltMark(set.dsm, 155);
    createdMark(set.djm);
    rebarMark(set.drebar_mark);
    rebarMark(set.NeighborRebarMark);
    // boltMark and rebarMark set create to 1 through createdMark, so this must follow them.
    // Contents and colours stay filled in. The marks of djm remain created.
    set.dsm.create = set.drebar_mark.create = set.NeighborRebarMark.create = 0;  // on a plan they would hide everything else
    set.dpm.in_all_views = 1;                                                    // each is read on its own
}

// Leaves out what generalDrawing adds: marks and reinforcement are switched off, and so are
// dimensions.
void multiDrawing(gr_gdr_at_t& set) {
    anyGeneralDrawing(set);
    set.dd_en = set.Dimensioning_en = 0;
    *set.StyleName = 0;
    noReinforcement(set.NeighborRebar);
    for (gr_mark_at_t* mark : {&set.dpm, &set.dnpm, &set.dsm, &set.djm, &set.drebar_mark}) disabledMark(*mark);
    grClearRecord(set.NeighborRebarMark);
}

// The helpers called here set for_main to 1; the lines that clear it for vpm and vjm have to come
// after them. vsm keeps it.
void view(gr_view_at_t& set) {
    neighbourParts(set.vnp);
    neighbourReinforcement(set.NeighborRebar);
    viewLabel(set);
    *set.ViewDimensioning.aDimensioningPlugins = 0;
    set.vwel.text_colour = set.vwel.line_colour = 154;
    set.vwel.text_height = 3;

    positionMark(set.vpm, assemblyPosition);
    set.vpm.for_main = set.vpm.for_sec = set.vpm.ForSubassMain = set.vpm.ForSubassSecondary = 0;
    positionMark(set.vnpm, partPosition);
    createdMark(set.vjm);
    set.vjm.for_main = set.vjm.for_sec = 0;
    // Not boltMark, which would also set text_type to 0 and fill the second content.
    createdMark(set.vsm);
    set.vsm.OutOfPlane = 0;
    set.vsm.text_colour = set.vsm.line_colour = 158;
    say(holeDiameter, {&set.vsm.ContentString1});
    rebarMark(set.vrm);
    rebarMark(set.NeighborRebarMark);
    surfacingMark(set.vsurfm);
}

// Single objects
// ----------------------------------------------------------------------------------------------------------------------------

void partMark(gr_mark_at_t& m) {
    objectMark(m);
    say(partPosition, {&m.ContentString1, &m.ContentString2});
}
// Differs from boltMark in for_which_parts, which is 1 and not 0, and in leaving text_type alone.
void singleBoltMark(gr_mark_at_t& m) {
    objectMark(m);
    m.create = 1;
    m.text_colour = m.line_colour = 158;
    say(holeDiameter, {&m.ContentString1, &m.ContentString2});
}
void note(gr_mark_at_t& m) {
    objectMark(m);
    m.text_type = 10002;
    say(partPosition, {&m.ContentString1});
    say(chamferName, {&m.ChamferContentString});
}
// surfacingMark is used for its flags alone: for_main, for_which_parts and in_all_views become 1.
void singleRebarMark(gr_mark_at_t& m) {
    surfacingMark(m);
    rebarContent(m);
}
void mergedRebarMark(gr_mark_at_t& m) {
    singleRebarMark(m);
    m.line_colour = 153;
    m.leader_line_type = 3;
}

// The marks before, after and around the number start with their ticks off.
void dimension(gr_dim_at_t& set) {
    for (gr_mark_at_t* mark : {&set.PrefixMark, &set.PostfixMark, &set.LeftUpperTagMark, &set.LeftMiddleTagMark, &set.LeftLowerTagMark,
                               &set.MiddleLowerTagMark, &set.RightUpperTagMark, &set.RightMiddleTagMark, &set.RightLowerTagMark})
        disabledMark(*mark);
}

void bolt(gr_scrw_at_t& set) { set.main = set.sec = set.Subassembly = 0; }
void surfacing(gr_part_at_t& set) { set.draw_hidden = set.draw_own = set.draw_cl = set.draw_north_mark = 0; }
void weldObject(gr_weld_at_t& set) { set.SizeLimit = 0; }

void plainText(gr_text_at_t& set) { set.CustomPresentation_en = 1; }
// Texts, symbols and level marks share one record. type is 3 for a symbol and 1 for a level mark,
// while plainText leaves it as it begins.
void symbol(gr_text_at_t& set) {
    grSetText(set.text_io, "bramix@0");
    set.type = 3;
    set.text_type = 8192;
    set.arrow_type = 0;
}
void levelMark(gr_text_at_t& set) {
    *set.text_io = 0;
    set.type = set.mark_type = set.arrow_type = 1;
    set.text_type = 32;
}

void weldMark(grat_weld_mark_at_t& set) {
    set.create = set.Subassembly = 1;
    set.text_colour = set.line_colour = 154;
    set.text_height = 3;
    set.min_filter = 1;
}

// Turns a function that takes a certain record into one that takes void*, so that all of them fit
// into one table.
template <auto Fill>
struct Filler_s;
// The record type is deduced from the function itself: for bolt, Set is gr_scrw_at_t.
template <class Set, void (*Fill)(Set&)>
struct Filler_s<Fill> {
    // The cast is unchecked: the caller has to pass a record of exactly this type.
    static void Call(void* set) { Fill(*static_cast<Set*>(set)); }
};
#define FILL(function) Filler_s<function>::Call

// Only the name ties a function to a record, so the record type of each function must be that of
// the dialog's layout. Dialogs that need no changes are simply not listed.
const std::map<std::string_view, void (*)(void*)> differences = {
    {"wdraw_dial", FILL(singlePartDrawing)},
    {"adraw_dial", FILL(assemblyDrawing)},
    {"cudraw_dial", FILL(castUnitDrawing)},
    {"gdraw_dial", FILL(generalDrawing)},
    {"mdraw_dial", FILL(multiDrawing)},
    {"view_dial", FILL(view)},
    {"pmark_dial", FILL(partMark)},
    {"jmark_dial", FILL(objectMark)},
    {"smark_dial", FILL(singleBoltMark)},
    {"note_dial", FILL(note)},
    {"rebar_mark_dial", FILL(singleRebarMark)},
    {"mrm_dial", FILL(mergedRebarMark)},
    {"surf_mark_dial", FILL(surfacingMark)},
    {"dim_dial", FILL(dimension)},
    {"csym_dial", FILL(sectionMark)},
    {"detail_dial", FILL(detailMark)},
    {"screw_dial", FILL(bolt)},
    {"surfacing_dial", FILL(surfacing)},
    {"weldobject_dial", FILL(weldObject)},
    {"text_dial", FILL(plainText)},
    {"symbol_dial", FILL(symbol)},
    {"level_dial", FILL(levelMark)},
    {"weld_dial", FILL(weldMark)},
};

}  // namespace

// set must point to a record of the layout that belongs to the dialog; nothing here can check
// that. If grBeginRecord fails, no differences are applied.
bool gr_set_defaults(std::string_view dialog, void* set) {
    if (!grBeginRecord(gr_get_dialog_layout_name(dialog), set)) return false;
    // Has to come after grBeginRecord, whose start values would otherwise replace the differences.
    // A dialog without an entry still counts as success.
    if (const auto found = differences.find(dialog); found != differences.end()) found->second(set);
    return true;
}
