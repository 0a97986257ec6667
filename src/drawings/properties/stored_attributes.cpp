/*
 * Fills a record of the drawing library from the attribute set stored for a dialog, with the
 * values of a file laid over it when one is named. gr_stored_attributes_to_record finds the type
 * of the record and calls the fill for it, which picks the dialog and the type of its set. setOf
 * then loads a private copy, and the values are moved from there into the record. Views first try
 * an object level file, and whole drawings load their set by a route of their own. The answer is 0
 * when nothing could be loaded or the kind is unknown.
 */
#include "drawings/properties/stored_attributes.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <memory>
#include <numbers>
#include <string_view>

#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/drawing_settings.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/dimensions/dimension_marks.h"
#include "drawings/properties/dimensions/dimension_sets.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/marks/mark_sets.h"
#include "drawings/properties/note_values.h"
#include "drawings/properties/object_kinds.h"
#include "drawings/properties/object_level_files.h"
#include "drawings/properties/shared_subsets.h"
#include "drawings/properties/views/view_attributes.h"
#include "plana/classes/detail_shape.h"
#include "plana/classes/dimensions.h"
#include "plana/classes/view.h"

namespace {

using namespace shared_subsets;

// The stored set of the dialog, and what the file says differently; null: there is no such file.
template <class Set>
std::unique_ptr<Set> setOf(const char* dialog, const std::string& file) {
    // A copy of its own, so that the file and later changes, such as the ticks set for grids,
    // don't reach the set that the dialog keeps.
    auto set = std::make_unique<Set>();
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (!row) return nullptr;
    // Nothing checks the size here: each caller must name the type that this dialog really stores,
    // and the type must bear being copied as plain bytes.
    std::memcpy(static_cast<void*>(set.get()), row->pStoredAttributes, sizeof(Set));
    // An empty name means the stored set as it is. A name that can't be loaded gives null rather
    // than the stored values, so the caller can tell the two apart.
    return file.empty() || LoadAttributeFileInto(dialog, set.get(), file.c_str()) ? std::move(set) : nullptr;
}

bool fill(drDimension_s& dimension, int, const std::string& file) {
    const auto set = setOf<gr_dim_at_t>("dim_dial", file);
    if (set) {
        // No owner is passed: the record comes alone, while gr_dimension_file_to_dimension below
        // hands on the one it is given.
        gr_dim_to_dimension(*set, dimension, nullptr, false);
        gr_dimension_marks_to_dimension(*set, dimension, false);
    }
    return set != nullptr;
}

// Serves sets that differ in their fields. The parts under "requires" are compiled only where the
// set has the field: gr_revision_at_t has neither level formats nor a custom presentation, so both
// steps drop out for it.
template <class Set>
bool fillText(drText_s& text, const char* dialog, const std::string& file) {
    const auto set = setOf<Set>(dialog, file);
    if (!set) return false;
    const int type = text.text_type;  // in the set this is the kind of text, which the command knows
    gr_values_to_library(*set, text);
    text.text_type = type;
    // The set holds degrees, the record radians: 90 becomes about 1.571.
    text.angle = set->angle * std::numbers::pi / 180;
    text.font = {set->font_name, set->text_colour, set->height};
    text.arrow.type = set->arrow_type;
    text.arrow.height = set->arrow_height;
    text.arrow.width = set->arrow_width;
    gr_placing_to_library(set->txpl, text.placing);
    if constexpr (requires { set->LevelMarkPrecision; }) shared_subsets::levels(shared_subsets::Put_s(), *set, text);
    if constexpr (requires { set->aCustomPresentation; })
        text.presentation = drawings::Drawings_i::Get()->StoreText(0, set->aCustomPresentation);
    text.alignment = set->Alignment;

    text.text = set->text_io;
    // The last @ counts, so "a@b@5" gives the library "a@b" and the symbol 5. Without an @ the
    // whole text stays and the symbol number isn't touched.
    const size_t at = text.text.rfind('@');  // "library@number"
    if (std::string_view(dialog) != "symbol_dial" || at == std::string::npos) return true;
    // Has to run before the resize, which cuts off the digits. If no number follows the @,
    // from_chars leaves the symbol as it was, but the name is still cut.
    std::from_chars(text.text.data() + at + 1, text.text.data() + text.text.size(), text.symbol);
    text.text.resize(at);
    return true;
}

bool fill(drText_s& text, int category, const std::string& file) {
    switch (category) {
        case 0: return fillText<gr_text_at_t>(text, "text_dial", file);
        case 1: return fillText<gr_text_at_t>(text, "level_dial", file);
        case 2: return fillText<gr_revision_at_t>(text, "revision_dial", file);
        case 3: return fillText<gr_text_at_t>(text, "symbol_dial", file);
        // Any category other than 0 to 3 is filled as a note, from a mark set instead of a text
        // set.
        default: {
            const auto set = setOf<gr_mark_at_t>("note_dial", file);
            if (set) gr_note_attr_put(text, *set, true);
            return set != nullptr;
        }
    }
}

template <class Set>
bool fillShape(drGraphic_s& graphic, const char* dialog, const std::string& file) {
    const auto set = setOf<Set>(dialog, file);
    if (!set) return false;
    gr_values_to_library(*set, graphic);
    // One point carries the bulge and replaces the list that the graphic had, so the real points
    // have to be set after this call.
    if constexpr (requires { set->bulge; }) graphic.points = {{{}, set->bulge}};  // of all edges
    // A set with a hatch takes this branch alone: an arrow is copied only for sets without
    // hatch_name.
    if constexpr (requires { set->hatch_name; })
        gr_values_to_library(*set, graphic.hatch);
    else if constexpr (requires { set->arrow_type; })
        graphic.arrow = {set->arrow, set->arrow_type, set->arrow_height, set->arrow_width};
    return true;
}

bool fill(drGraphic_s& graphic, int shape, const std::string& file) {
    switch (shape) {
        case 1: return fillShape<gr_go_line_at_t>(graphic, "go_line_dial", file);
        case 2: return fillShape<gr_go_circle_at_t>(graphic, "go_circle_dial", file);
        case 3: return fillShape<gr_go_rectangle_at_t>(graphic, "go_rectangle_dial", file);
        case 4:
        case 11: return fillShape<gr_go_polygon_at_t>(graphic, "go_polygon_dial", file);
        case 5: return fillShape<gr_go_polyline_at_t>(graphic, "go_polyline_dial", file);
        case 6: return fillShape<gr_go_arc_at_t>(graphic, "go_arc_dial", file);
        // From here on the shapes hold a foreign object. This call fills only the graphic around
        // it; what is inside has its own record and goes through the fill for drForeignObject_s,
        // which picks the same dialogs.
        case GR_S_LINK: return fillShape<gr_fo_link_at_t>(graphic, "fo_link_dial", file);
        case GR_S_TEXT_FILE: return fillShape<gr_fo_asc_at_t>(graphic, "fo_asc_dial", file);
        case GR_S_DWG: return fillShape<gr_fo_dwg_at_t>(graphic, "fo_dwg_dial", file);
        case GR_S_DRAWING_LINK: return fillShape<gr_fo_link_at_t>(graphic, "link_drawing_dial", file);
        default: return false;
    }
}

template <class Set>
bool fillForeign(drForeignObject_s& inside, const char* dialog, int fileType, const std::string& file) {
    const auto set = setOf<Set>(dialog, file);
    if (!set) return false;
    gr_values_to_library(*set, inside);
    // Set after the values are copied, so that the type chosen by the shape holds whatever the set
    // brought along.
    inside.file_type = fileType;
    if constexpr (requires { set->TextEffect; }) inside.effects = set->TextEffect;
    return true;
}

bool fill(drForeignObject_s& inside, int shape, const std::string& file) {
    // Counted from 1, so LINKED_DRAWING is 4. Hyperlinks and linked drawings share one type of
    // set; only the dialog and this number tell them apart.
    enum FileType_e { HYPERLINK = 1, TEXT_FILE, DWG_FILE, LINKED_DRAWING };
    switch (shape) {
        case GR_S_LINK: return fillForeign<gr_fo_link_at_t>(inside, "fo_link_dial", HYPERLINK, file);
        case GR_S_TEXT_FILE: return fillForeign<gr_fo_asc_at_t>(inside, "fo_asc_dial", TEXT_FILE, file);
        case GR_S_DWG: return fillForeign<gr_fo_dwg_at_t>(inside, "fo_dwg_dial", DWG_FILE, file);
        case GR_S_DRAWING_LINK: return fillForeign<gr_fo_link_at_t>(inside, "link_drawing_dial", LINKED_DRAWING, file);
        default: return false;
    }
}

// What a part of the model looks like in a drawing
// ---------------------------------------------------------------------------------------------------------------------

template <class Set>
void putLines(const Set& set, drPart_s& part) {
    // Surfacing calls this too, without the rest of what ordinary parts get, so only fields that
    // both kinds should take belong here.
    part.draw_as = set.draw_as;
    part.draw_hidden = set.draw_hidden;
    part.draw_own = set.draw_own;
    part.visible_colour = set.visible_colour;
    part.hidden_colour = set.hidden_colour;
    part.visible_linetype = set.visible_linetype;
    part.hidden_linetype = set.hidden_linetype;
}

void put(const gr_part_at_t& set, drPart_s& part) {
    putLines(set, part);
    part.reference_colour = set.reference_colour;
    part.reference_linetype = set.reference_linetype;
    part.offset = set.offset;
    // Each pair joins a condition with its bit. inner_contours is the other way round: its bit is
    // set when the value is 0. With draw_cl and connecting_side_mark on and the rest off, the
    // result is 1 | 8 = 9 if inner_contours is 1, and 0x49 if it is 0.
    const std::pair<bool, uint32_t> switches[] = {{set.draw_cl != 0, 1},
                                                  {set.draw_rl != 0, 4},
                                                  {set.connecting_side_mark != 0, 8},
                                                  {set.draw_north_mark != 0, 0x10},
                                                  {set.inner_contours == 0, 0x40},
                                                  {set.AddPopMarks != 0, 0x2000},
                                                  {set.AddChamfers != 0, 0x4000}};
    // Built from 0, so a bit without an entry in the list is cleared in the part, unlike for
    // surfacing, where the other bits stay.
    uint32_t flags = 0;
    for (const auto& [isOn, flag] : switches) flags |= isOn ? flag : 0;
    part.switches = flags;
    // Filled on copies that start from the part's present hatches: what gr_values_to_library
    // doesn't set keeps its value when the copies are assigned back.
    drHatch_s hatch = part.hatch, section = part.section_hatch;
    gr_values_to_library(set.PartHatch, hatch);
    gr_values_to_library(set.SectionHatch, section);
    part.hatch = hatch;
    part.section_hatch = section;
    part.presentation = drawings::Drawings_i::Get()->StoreText(0, set.aCustomPresentation);
}
void put(const gr_scrw_at_t& set, drPart_s& part) {
    part.draw_as = set.draw_as;
    part.sym_hole = set.sym_hole;
    part.sym_axis = set.sym_axis;
    part.line_colour = set.line_colour;
}
void put(const gr_weld_at_t& set, drPart_s& part) {
    // weldObjects serves both directions and is shared with the view sets; Put_s picks the one
    // from the set to the drawing.
    drWelds_s weld = part.weld;
    weldObjects(Put_s(), set, weld);
    part.weld = weld;
}
void put(const gr_refobj_at_t& set, drPart_s& part) {
    part.draw_as = set.DrawAs;
    part.draw_hidden = set.Hidden;
    part.visible_colour = set.Colour;
    part.visible_linetype = set.Linetype;
    part.hidden_colour = set.HiddenColour;
    part.hidden_linetype = set.HiddenLinetype;
}
void put(const gr_chamfer_at_t& set, drPart_s& part) {
    // Only the visible lines are set here; the hidden ones of the part stay as they were.
    part.visible_colour = set.LineColor;
    part.visible_linetype = set.LineType;
}
void put(const grat_pour_break_at_t& set, drPart_s& part) {
    part.draw_hidden = set.HiddenLines;
    part.visible_colour = set.VisibleLineColor;
    part.visible_linetype = set.VisibleLineType;
    part.hidden_colour = set.HiddenLineColor;
    part.hidden_linetype = set.HiddenLineType;
}
void put(const gr_rebar_at_t& set, drPart_s& part) {
    drBars_s bars = part.bars;
    gr_values_to_library(set, bars);
    part.bars = bars;
}
void put(const gr_rebar_mesh_at_t& set, drPart_s& part) {
    drMesh_s mesh = part.mesh;
    gr_values_to_library(set, mesh);
    part.mesh = mesh;
}

// The type of the set picks the put that is called, so a new type of set needs its own put above
// this template. Without a set the part isn't touched.
template <class Set>
bool fillPart(drPart_s& part, const char* dialog, const std::string& file) {
    const auto set = setOf<Set>(dialog, file);
    if (set) put(*set, part);
    return set != nullptr;
}

bool fill(drPart_s& part, int kind, const std::string& file) {
    switch (kind) {
        case GR_K_BOLT: return fillPart<gr_scrw_at_t>(part, "screw_dial", file);
        case GR_K_WELD: return fillPart<gr_weld_at_t>(part, "weldobject_dial", file);
        case GR_K_REFERENCE: return fillPart<gr_refobj_at_t>(part, "refobj_dial", file);
        case GR_K_CHAMFER: return fillPart<gr_chamfer_at_t>(part, "edge_chamfer_dial", file);
        case GR_K_POUR_BREAK: return fillPart<grat_pour_break_at_t>(part, "pour_break_dial", file);
        case GR_K_REBAR:  // bars and meshes have files of their own
            // The single | is meant: both calls must run, where || would skip the meshes once the
            // bars are filled. One success is enough, so a file that exists for only one of the
            // two fills that half and leaves the other alone.
            return fillPart<gr_rebar_at_t>(part, "rebar_dial", file) | fillPart<gr_rebar_mesh_at_t>(part, "rebar_mesh_dial", file);
        case GR_K_SURFACING: {
            const auto set = setOf<gr_part_at_t>("surfacing_dial", file);
            if (set) {
                putLines(*set, part);
                // Replaces bit 1 and keeps the others: switches of 0xC become 0xD with draw_cl on,
                // and 0xD goes back to 0xC with it off.
                part.switches = (part.switches & ~1u) | (set->draw_cl != 0);  // the pattern is shown
            }
            return set != nullptr;
        }
        // Any kind not named above counts as an ordinary part.
        default: return fillPart<gr_part_at_t>(part, "part_dial", file);
    }
}

// Marks
// -----------------------------------------------------------------------------------------------------------------------------------------------

bool fill(drMark_s& mark, int kind, const std::string& file) {
    struct Dialog_s {
        int kind;
        const char* name;
        grMarkKind_e marks;
    };
    // pmark_dial stands here twice, for neighbour parts and for parts; only the last column tells
    // gr_mark_to_library which marks are meant. Kinds missing from the list, such as 5 and 6, are
    // refused and leave the mark as it was.
    constexpr Dialog_s dialogs[] = {{1, "smark_dial", grMarkKind_e::bolt},          {2, "jmark_dial", grMarkKind_e::connection},
                                    {3, "pmark_dial", grMarkKind_e::neighbourPart}, {4, "rebar_mark_dial", grMarkKind_e::reinforcement},
                                    {7, "surf_mark_dial", grMarkKind_e::surfacing}, {0, "pmark_dial", grMarkKind_e::part}};
    const Dialog_s* dialog = std::ranges::find(dialogs, kind, &Dialog_s::kind);
    if (dialog == std::end(dialogs)) return false;
    const auto set = setOf<gr_mark_at_t>(dialog->name, file);
    if (!set) return false;
    // Starts from the present set of the mark, so what neither the dialog nor the lines below
    // replace is kept.
    drMarkSet_s marks = mark.set;
    marks.content = {};  // its texts are still those of the view
    gr_mark_to_library(*set, marks, dialog->marks);
    marks.create = true;  // who has settings for a mark wants it
    mark.set = marks;
    return true;
}

bool fill(drWeldMark_s& mark, const std::string& file) {
    // A mark that belongs to a weld takes the settings for weld marks; one without takes a set
    // that also holds the weld's own values.
    if (mark.weld) {
        const auto set = setOf<grat_weld_mark_at_t>("weld_dial", file);
        if (!set) return false;
        drWeldMarks_s marks;
        // Goes through the record that weldMarks fills, so contents and placing are worked out as
        // for the other weld marks. Only what a single mark has is then taken over, partly under
        // other names: text_height becomes wheight. Settings such as create, number and min_filter
        // end here.
        weldMarks(Put_s(), *set, marks);
        mark.line_colour = marks.line_colour;
        mark.weld_colour = marks.text_colour;
        mark.line_shape = marks.line_shape;
        mark.wheight = marks.text_height;
        mark.FontName = marks.FontName;
        mark.placing = marks.placing;
        mark.contents = marks.contents;
        mark.presentation = marks.presentation;
        // weldMarks doesn't move the arrow, so it comes straight from the set.
        mark.arrow.type = set->arrow_type;
        mark.arrow.height = set->arrow_height;
        mark.arrow.width = set->arrow_width;
        return true;
    }
    const auto set = setOf<gr_wld_at_t>("wld_dial", file);  // drawn by hand: also what it says
    if (!set) return false;
    mark.line_colour = set->line_colour;
    mark.weld_colour = set->weld_colour;
    mark.line_shape = set->line_shape;
    mark.wheight = set->wheight;
    mark.FontName = std::string(set->FontName);
    mark.arrow.type = set->arrow_type;
    mark.arrow.height = set->arrow_height;
    mark.arrow.width = set->arrow_width;
    // Filled by position: the order must follow the members of the record, and a value put in or
    // left out shifts those after it.
    mark.above = {set->PrefixAboveLine,
                  set->w_size,
                  set->w_type,
                  set->w_ftype,
                  set->w_finish,
                  set->w_angle,
                  set->w_length,
                  set->w_Stitch,
                  set->w_cc,
                  set->w_RootOpeningAbove,
                  set->w_EffectiveThroatAbove};
    // The same order as above the line. The set has a single w_Stitch, which goes to both sides.
    mark.below = {set->PrefixBelowLine,
                  set->w_size2,
                  set->w_type2,
                  set->w_ftype2,
                  set->w_finish2,
                  set->w_angle2,
                  set->w_length2,
                  set->w_Stitch,
                  set->w_cc2,
                  set->w_RootOpeningBelow,
                  set->w_EffectiveThroatBelow};
    mark.w_around = set->w_around;
    mark.w_workshop = set->w_workshop;
    mark.reference = set->w_weld;
    // Derived from the reference just copied, so it has to come after it: an empty text means
    // false.
    mark.w_weld = !mark.reference.empty();
    mark.presentation = drawings::Drawings_i::Get()->StoreText(0, set->aCustomPresentation);
    // The ticked quarters become bits: the first and the third give 1 | 4 = 5. With none ticked
    // the result is 1, so that some place is left.
    weldPlacing(Put_s(), set->wldpl, mark.placing);
    return true;
}

// Section and detail marks
// ------------------------------------------------------------------------------------------------------------------------

template <class Set, class Label>
void putLabel(const Set& set, Label& label) {  // of the view that the mark makes
    // The tags aren't copied here, because the two sets name them differently: ViewLabelMarkA1 for
    // sections, ViewMarkA1 for details. Each caller adds them with putTags.
    label.symbol_colour = set.ViewLabelMarkSymbolColor;
    label.position = set.ViewLabelPosition;
    label.symbol_index = set.ViewLabelMarkSymbolIndex;
    label.symbol_size = set.ViewLabelMarkSymbolSize;
    label.symbol_x = set.ViewLabelMarkSymbolPositionX;
    label.symbol_y = set.ViewLabelMarkSymbolPositionY;
    label.custom_length = set.ViewLabelCustomLength;
    label.line_length_type = set.ViewLabelLineLengthType;
    label.horizontal_position = set.ViewLabelHorizontalPosition;
}

using Tag_t = gr_view_ref_mark_content_at_t;
void putTags(std::array<drContent_s, 5>& tags, std::initializer_list<const Tag_t*> from) {
    // Needs at least five pointers, since the loop counts the tags and not the list. A tag packs
    // its choices into one number: TextPosition 3, ShowOn 1 and Alignment 2 give 3 | 0x20 | 0x80 =
    // 0xA3.
    for (size_t i = 0; i < tags.size(); ++i) tag(Put_s(), *from.begin()[i], tags[i]);
}

bool fill(drSectionMark_s& mark, const std::string& file) {
    const auto set = setOf<gr_csym_at_t>("csym_dial", file);
    if (!set) return false;
    const gr_csym_at_t& s = *set;
    mark.label_text = s.label_text;
    mark.WidthOffset1 = s.WidthOffset1;
    mark.WidthOffset2 = s.WidthOffset2;
    mark.LengthOffset = s.LengthOffset;
    mark.ArrowLength = s.ArrowLength;
    mark.ArrowWidth = s.ArrowWidth;
    mark.CutLineSide = s.CutLineSide;
    mark.line_colour = s.line_colour;
    mark.text_colour = s.text_colour;
    mark.symbol_colour = s.SectionMarkSymbolColor;
    // Changed as copies and assigned back whole, so that members not named here keep the values of
    // the mark.
    drSectionSymbol_s left = mark.left, right = mark.right;
    left.index = s.SectionMarkLeftSymbolIndex;
    left.size = s.SectionMarkLeftSymbolSize;
    left.x = s.SectionMarkLeftSymbolPositionX;
    left.y = s.SectionMarkLeftSymbolPositionY;
    right.index = s.SectionMarkRightSymbolIndex;
    right.size = s.SectionMarkRightSymbolSize;
    right.x = s.SectionMarkRightSymbolPositionX;
    right.y = s.SectionMarkRightSymbolPositionY;
    mark.left = left;
    mark.right = right;
    putTags(mark.tags, {&s.SectionMarkA1, &s.SectionMarkA2, &s.SectionMarkA3, &s.SectionMarkA4, &s.SectionMarkA5});
    putLabel(s, mark.label);
    putTags(mark.label.tags, {&s.ViewLabelMarkA1, &s.ViewLabelMarkA2, &s.ViewLabelMarkA3, &s.ViewLabelMarkA4, &s.ViewLabelMarkA5});
    return true;
}

bool fill(drDetailMark_s& mark, const std::string& file) {
    const auto set = setOf<gr_detail_at_t>("detail_dial", file);
    if (!set) return false;
    const gr_detail_at_t& s = *set;
    mark.text = s.aIndexText;
    mark.shape = s.SymbolShape;
    mark.SymbolColor = s.SymbolColor;
    mark.LineType = s.LineType;
    mark.DetailMarkSymbolColor = s.DetailMarkSymbolColor;
    mark.DetailMarkSymbolIndex = s.DetailMarkSymbolIndex;
    putTags(mark.tags, {&s.DetailMarkA1, &s.DetailMarkA2, &s.DetailMarkA3, &s.DetailMarkA4, &s.DetailMarkA5});
    drSetLabelHeight(mark, s.DetailMarkSymbolSize);
    putLabel(s, mark.label);
    putTags(mark.label.tags, {&s.ViewMarkA1, &s.ViewMarkA2, &s.ViewMarkA3, &s.ViewMarkA4, &s.ViewMarkA5});
    return true;
}

// Grids and single grid lines share the set but have dialogs of their own, hence the name as a
// parameter.
template <class Grid>
bool fill(Grid& grid, const char* dialog, const std::string& file) {
    const auto set = setOf<gr_grid_at_t>(dialog, file);
    if (!set) return false;
    // The boxes say which values a change is to carry. Here the record is to get the whole set, so
    // they are ticked in the copy, whatever the dialog or the file left in them. A new value with
    // a box of its own has to join this list.
    for (int gr_grid_at_t::*check :
         {&gr_grid_at_t::line_type_en, &gr_grid_at_t::line_colour_en, &gr_grid_at_t::text_frame_en, &gr_grid_at_t::text_colour_en,
          &gr_grid_at_t::text_height_en, &gr_grid_at_t::offset_en, &gr_grid_at_t::offset2_en, &gr_grid_at_t::text_place_en,
          &gr_grid_at_t::FontName_en, &gr_grid_at_t::CustomPresentation_en, &gr_grid_at_t::GridObjectGridOnEn})
        (*set).*check = 1;
    return gr_grid_set_to_record(*set, grid);
}

// Whole views, and which dimensions a drawing gets
// --------------------------------------------------------------------------------------------------

std::unique_ptr<grclaView_c> firstPlan() {
    drawings::Drawings_i& plana = *drawings::Drawings_i::Get();
    for (const int id : plana.GetViews())
        if (auto view = plana.GetViewObject(id, 0); view && view->Fields().view_type == GR_V_MODEL) return view;
    return nullptr;
}

bool fill(drView_s& view, const std::string& file) {
    // A negative answer means that the file is none of this sort, and the search goes on below.
    // Otherwise the answer is the result itself, so 0 ends here as a failure.
    if (const int isDone = gr_object_level_file_to_settings(file, view); isDone >= 0) return isDone;
    const auto set = setOf<gr_view_at_t>("view_dial", file);
    if (set && !view.part_id) {
        // Marks and grid are taken from an existing plan only when no file was named, so that a
        // named file keeps its say. Views of a part skip this block.
        if (const auto plan = file.empty() ? firstPlan() : nullptr) {  // the usual ones are for workshops: each bolt and weld
            gr_view_take_marks(*set, *plan);
            gr_view_take_grid(*set, *plan);
        }
        set->vpm.for_sec = view.part_mark.value.for_sec;  // plans tell each assembly once
    }
    // gr_view_attrib_to_view works on a view, not on a record: the record is put into a temporary
    // one and taken back only on success, so a failure here leaves it as it came.
    grclaView_c handle;
    handle.Fields().Assign(view);
    if (!set || !gr_view_attrib_to_view(handle, set.get(), 1, 0)) return false;
    view = handle.Fields();
    return true;
}

bool fill(drDrawing_s& drawing, int kind, const std::string& file) {
    enum DialogKind_e { SINGLE_PART = 2, ASSEMBLY = 3, CAST_UNIT = 5 };
    // Whatever is neither a single part nor an assembly drawing is loaded as a cast unit.
    const int type = kind == drawings::KIND_SINGLE_PART ? SINGLE_PART : kind == drawings::KIND_ASSEMBLY ? ASSEMBLY : CAST_UNIT;
    const auto set = std::make_unique<gr_dcd_at_t>();
    if (!gr_dcd_load_applied_attributes(file.c_str(), type, *set)) return false;
    gr_dcd_put_to_drawing(*set, drawing);
    return true;
}

}  // namespace

// kind means something different for each record: the kind of object for parts and marks, the
// category for texts, the shape for graphics and foreign objects. The first cast that fits
// decides, so a type derived from another one in this list would have to stand before it.
int gr_stored_attributes_to_record(int, int kind, const std::string& file, model::store::Record_s& record) {
    if (auto* part = dynamic_cast<drPart_s*>(&record)) return fill(*part, kind, file);
    if (auto* mark = dynamic_cast<drMark_s*>(&record)) return fill(*mark, kind, file);
    if (auto* mark = dynamic_cast<drWeldMark_s*>(&record)) return fill(*mark, file);
    if (auto* mark = dynamic_cast<drSectionMark_s*>(&record)) return fill(*mark, file);
    if (auto* mark = dynamic_cast<drDetailMark_s*>(&record)) return fill(*mark, file);
    if (auto* view = dynamic_cast<drView_s*>(&record)) return fill(*view, file);
    if (auto* drawing = dynamic_cast<drDrawing_s*>(&record)) return fill(*drawing, kind, file);
    if (auto* dimension = dynamic_cast<drDimension_s*>(&record)) return fill(*dimension, kind, file);
    if (auto* text = dynamic_cast<drText_s*>(&record)) return fill(*text, kind, file);
    if (auto* graphic = dynamic_cast<drGraphic_s*>(&record)) return fill(*graphic, kind, file);
    if (auto* inside = dynamic_cast<drForeignObject_s*>(&record)) return fill(*inside, kind, file);
    if (auto* grid = dynamic_cast<drGrid_s*>(&record)) return fill(*grid, "grid_dial", file);
    if (auto* line = dynamic_cast<drGridLine_s*>(&record)) return fill(*line, "grid_line_dial", file);
    return 0;
}

int gr_dimension_file_to_dimension(const std::string& file, drDimensionBase_c& dimension, grclaDimensionSetBase_c* owner) {
    // Unlike in setOf, an empty name is refused here: the dimension then stays as it is instead of
    // taking the stored values.
    const auto set = file.empty() ? nullptr : setOf<gr_dim_at_t>("dim_dial", file);
    if (!set) return 0;
    gr_dim_to_dimension(*set, dimension.Dimension(), owner, false);
    gr_dimension_marks_to_dimension(*set, dimension.Dimension(), false);
    return 1;
}
