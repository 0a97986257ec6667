/*
 * Connects attribute dialogs with the selected objects of a drawing. A table names for each dialog
 * which objects it is for, how to read one into the dialog's set, how to write the set to one, and
 * how to write the set of a dialog below it. Filling reads one object, unticks what differs among
 * the selected ones and refreshes the open dialogs; modifying goes through the selection, writes
 * to the objects that fit and updates the drawing once at the end. Readers fill values and writers
 * follow the check boxes, so an unticked value stays as the object has it.
 */
#include "drawings/properties/object_attributes.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>
#include <memory>
#include <numbers>
#include <set>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/attributes/custom_presentations.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/dimensions/dimension_marks.h"
#include "drawings/properties/dimensions/dimension_sets.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/marks/mark_catalogues.h"
#include "drawings/properties/marks/mark_contents.h"
#include "drawings/properties/marks/mark_sets.h"
#include "drawings/properties/marks/view_mark_content.h"
#include "drawings/properties/marks/weld_mark_values.h"
#include "drawings/properties/object_kinds.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/shared_subsets.h"
#include "drawings/properties/shown_sets.h"
#include "drawings/properties/tool_sets.h"
#include "drawings/properties/views/view_modification.h"
#include "drawings/selection/selection_info.h"
#include "geometry/vector_math.h"
#include "plana/classes/detail_shape.h"
#include "plana/classes/placeable.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

constexpr double degree = std::numbers::pi / 180;  // texts and marks are turned by radians

// Marks
// --------------------------------------------------------------------------------------------------------------------------------------------------------

template <int kind>
bool isMark(drObject_c& object) {
    // The cast comes first, as a mark kind is asked only of marks. writeMark and its relatives
    // rely on this check when they cast without one.
    return dynamic_cast<grclaMark_c*>(&object) && plana().GetMarkKind(object.GetId()) == kind;
}
// Marks of kinds 0 and 3 share one dialog.
bool isPartMark(drObject_c& object) { return isMark<0>(object) || isMark<3>(object); }

void readMark(void* to, const drObject_c& object) {
    auto& set = *static_cast<gr_mark_at_t*>(to);
    const auto& mark = static_cast<const drMark_s&>(object.Record());
    gr_mark_from_library(set, mark.set);
    const std::string content = gr_mark_content_without_block_prefix(plana().GetStoredText(mark.content));
    // The mark has a single content, while the set has a text for several kinds of objects. All
    // four get the same, so whichever the dialog shows is right; writeMark takes back the first.
    for (auto* text : {&set.ContentString1, &set.ContentString2, &set.ContentString3, &set.ContentString4}) grSetText(*text, content);
    // The record has radians and the dialog degrees: a quarter turn, pi / 2, is shown as 90.
    set.Angle = mark.angle / degree;
}

void writeMark(const void* from, drObject_c& object) {
    const auto& set = *static_cast<const gr_mark_at_t*>(from);
    auto& mark = static_cast<grclaMark_c&>(object);
    // A copy, because the set is const and a check box has to be cleared. The original still tells
    // below whether the content was ticked.
    const auto look = std::make_unique<gr_mark_at_t>(set);
    look->content_en = 0;  // the mark has one of its own
    // The changes are made to a copy of the settings, which goes back only if a look or placing
    // value really changed. An untouched mark keeps the settings it has.
    drMarkSet_s settings = mark.Fields().set;
    const grMarkChanges_s changes = gr_mark_modify_library(*look, settings, grMarkKind_e::part);
    if (changes.mark || changes.placing) mark.Fields().set = settings;
    if (set.Angle_en) mark.Fields().angle = set.Angle * degree;
    const std::string content = set.ContentString1;
    // An empty content is passed over, so a mark can't lose its content here. One that is the same
    // isn't set again.
    if (set.content_en && !content.empty() && content != mark.GetContent()) mark.SetContent(content);
}

// Here the set is that of the placing dialog alone, not of the whole mark, hence the other cast.
// The rest of the settings goes back as it was.
void writeMarkPlace(const void* from, drObject_c& object) {
    auto& mark = static_cast<grclaMark_c&>(object);
    drMarkSet_s settings = mark.Fields().set;
    if (gr_placing_modify_library(*static_cast<const gr_txpl_at_t*>(from), settings.placing)) mark.Fields().set = settings;
}

// What a mark says that stands for several groups of bars is put together from what each of them says.
bool isMergedMark(drObject_c& object) { return isMark<4>(object) && plana().IsMergedMark(object.GetId()); }

constexpr size_t mergedContent = 2;                        // among those of the settings
// Both elements take font, colour and height from the set, so readMark has to fill it first. The
// result is shown for a merged mark that has no content of its own stored.
std::string usualMergedContent(const gr_mark_at_t& set) {  // "3x" and the content
    grMarkElements_t elements(2);
    elements[0].kind = MARK_BLOCK_PREFIX;
    elements[0].merge.BlockPrefixMulti = "%NUMBER%x";
    elements[0].merge.BlockPrefixSingle = "1x";
    elements[1].kind = MARK_SINGLE_CONTENT;
    for (drMarkElement_s& element : elements) {
        element.font = set.FontAttr.font_name;
        element.colour = set.FontAttr.text_colour;
        element.height = set.FontAttr.height;
    }
    return gr_elements_to_mark_content(std::move(elements));
}

void readMergedMark(void* to, const drObject_c& object) {
    readMark(to, object);
    auto& set = *static_cast<gr_mark_at_t*>(to);
    // readMark has put the content of the mark itself into ContentString3 too. It has to run
    // before this, or it would overwrite the merged content.
    const std::string content = plana().GetStoredText(static_cast<const drMark_s&>(object.Record()).set.value.content[mergedContent]);
    grSetText(set.ContentString3, content.empty() ? usualMergedContent(set) : content);
}

void writeMergedMark(const void* from, drObject_c& object) {
    const auto& set = *static_cast<const gr_mark_at_t*>(from);
    const auto look = std::make_unique<gr_mark_at_t>(set);
    // Keeps writeMark from storing ContentString1 as the content of the mark; what was edited is
    // ContentString3.
    look->content_en = 0;
    writeMark(look.get(), object);
    auto& mark = static_cast<grclaMark_c&>(object).Fields();
    // Taken only after writeMark, which may have put new settings into the mark. A copy from
    // before would undo them when it is written back below.
    drMarkSet_s settings = mark.set;
    if (!set.content_en || plana().GetStoredText(settings.content[mergedContent]) == set.ContentString3) return;
    settings.content[mergedContent] = plana().StoreText(0, set.ContentString3);
    mark.set = settings;
}

// Texts, symbols, levels, revisions
// ----------------------------------------------------------------------------------------------------------------------------

template <int category>
bool isText(drObject_c& object) {
    // The type is checked first, so the kind of a text is asked only of texts.
    return object.GetType() == GR_O_TEXT && plana().GetTextKind(object.GetId()) == category;
}

// Serves texts, levels, symbols and revisions. Their sets differ in some fields, and the requires
// branches leave out at compile time what a set doesn't have.
template <class Set>
void readText(void* to, const drObject_c& object) {
    auto& set = *static_cast<Set*>(to);
    const auto& text = static_cast<const drText_s&>(object.Record());
    gr_values_from_library(set, text);
    std::string said = text.text;
    // A text with a stored content shows that one, turned into plain text, in place of the text in
    // its record.
    if (text.content) gr_mark_content_to_text(plana().GetStoredText(text.content), said);
    // A symbol is shown as library and number in one text: library "arrows" with number 7 becomes
    // "arrows@7". splitSymbol takes it apart again.
    if (text.category == GR_T_SYMBOL) said += '@' + std::to_string(text.symbol);
    set.symbol_number = text.symbol;
    set.angle = text.angle / degree;
    grSetText(set.text_io, said);
    grSetText(set.font_name, text.font.FontName);
    set.arrow_type = text.arrow.type;
    set.arrow_height = text.arrow.height;
    set.arrow_width = text.arrow.width;
    gr_placing_from_library(set.txpl, text.placing);
    if constexpr (requires { set.LevelMarkPrecision; }) shared_subsets::levels(shared_subsets::Take_s(), set, text);
    set.Alignment = text.alignment;
    if constexpr (requires { set.aCustomPresentation; }) grSetText(set.aCustomPresentation, plana().GetStoredText(text.presentation));
}

void splitSymbol(drText_s& text) {  // "library@number"
    const size_t at = text.text.rfind('@');
    if (text.category != GR_T_SYMBOL || at == std::string::npos) return;
    // The number has to be read before the text is cut, since its digits stand behind the @.
    // "arrows@7" leaves 7 in symbol and "arrows" in text; if no number follows the @, from_chars
    // leaves the old one. The last @ counts, so the name of a library may contain others.
    std::from_chars(text.text.data() + at + 1, text.text.data() + text.text.size(), text.symbol);
    text.text.resize(at);
}

// Asks for the size without a frame, so that a change of frame alone doesn't count as growth of
// the text.
double widthOf(drObject_c& text) {  // as it is written
    constexpr int withoutFrame = 0;
    double width = 0, height = 0;
    plana().GetFrameSize(text, withoutFrame, width, height);
    return width;
}

template <class Set>
void writeText(const void* from, drObject_c& object) {
    const auto& set = *static_cast<const Set*>(from);
    auto& text = static_cast<drText_s&>(object.Record());
    // Has to be measured before anything is written: the difference from the width at the end
    // tells how far an aligned text must be moved.
    const double before = widthOf(object);
    // The angle is left out here as well, because the set has degrees and the record radians; it
    // is converted below. The fields from here on are those that the general transfer by name
    // doesn't reach in the record.
    gr_modify_library(set, text, 0, {{"frame_enable", {"frame_type"}}, {"", {"text_type", "angle"}}});  // which kind of text it is remains
    // An empty field would leave nothing to see of a text, so it is ignored. A level mark still
    // shows its number and may have its text emptied.
    if (set.text_enable && (*set.text_io || text.category == GR_T_LEVEL_MARK)) {  // there it's only what stands before the number
        text.text = set.text_io;
        // readText prefers a stored content to the plain text, so the content is replaced along
        // with it. Otherwise the dialog could go on showing the old one.
        text.content = plana().StoreText(text.content, "");
        splitSymbol(text);
    }
    if (set.angle_enable) text.angle = set.angle * degree;
    if (set.font_enable) text.font.FontName = set.font_name;
    if (set.text_colour_enable) text.font.text_colour = set.text_colour;
    if (set.height_enable) text.font.height = set.height;
    if (set.arrow_type_enable) text.arrow.type = set.arrow_type;
    if (set.arrow_height_enable) text.arrow.height = set.arrow_height;
    if (set.arrow_width_enable) text.arrow.width = set.arrow_width;
    if (set.text_place_enable) gr_placing_modify_library(set.txpl, text.placing);
    if constexpr (requires { set.LevelMarkPrecision; }) {
        // The transfer of levels moves its fields without looking at check boxes. So the present
        // values are taken from the text, the ticked ones of the set are laid over them, and the
        // whole is put back; what isn't ticked returns unchanged.
        const auto levels = std::make_unique<Set>();
        shared_subsets::levels(shared_subsets::Take_s(), *levels, text);
        gr_merge_enabled(set, *levels);
        shared_subsets::levels(shared_subsets::Put_s(), *levels, text);
    }
    if constexpr (requires { set.aCustomPresentation; })
        if (set.CustomPresentation_en) text.presentation = plana().StoreText(text.presentation, set.aCustomPresentation);
    // The value is used as a factor below, so it is kept between 0 for the left, 1 for the middle
    // and 2 for the right.
    if (set.Alignment_enable) text.alignment = std::clamp(set.Alignment, 0, 2);
    // Texts begin at their place; a centred one stays in its middle, one on the right at its end.
    const double growth = widthOf(object) - before;
    // A text on the left keeps its beginning anyway, and without growth there is nothing to make
    // up for. Symbols keep their place whatever their width.
    if (text.category == GR_T_SYMBOL || !text.alignment || growth == 0) return;
    const drawings::ViewScope scope(text.view);
    const Vector_c along{std::cos(text.angle), std::sin(text.angle), 0};
    // The place moves back along the direction of the text by growth * alignment / 2. If the width
    // goes from 20 to 30, a centred text moves by 5 and one on the right by 10; a text that got
    // shorter moves forward. The shift is made on the projected point, in the view of the text,
    // and then turned back.
    text.position = plana().UnprojectPoint(plana().ProjectPoint(text.position) - along * (growth * text.alignment / 2));
}

void writeTextPlace(const void* from, drObject_c& object) {
    gr_placing_modify_library(*static_cast<const gr_txpl_at_t*>(from), static_cast<drText_s&>(object.Record()).placing);
}

// Dimensions
// ---------------------------------------------------------------------------------------------------------------------------------------------------

bool isDimension(drObject_c& object) { return dynamic_cast<drDimensionBase_c*>(&object); }
// The records are copies, in the order in which the set gives its members. A member that can't be
// read is left out.
std::vector<drDimension_s> selectedLine(const drDimension_s& dimension) {  // empty unless its whole line is selected
    std::vector<drDimension_s> line;
    if (!plana().IsWholeSetSelected(dimension.set)) return line;
    for (const int member : plana().GetMembers(dimension.set))
        if (drDimension_s one; plana().ReadRecord(member, one)) line.push_back(one);
    return line;
}

void readDimension(void* to, const drObject_c& object) {
    // A copy, since the tags of other dimensions may be put into it for the dialog; the object
    // itself must not change by being read.
    auto dimension = static_cast<const drDimension_s&>(object.Record());
    if (const std::vector<drDimension_s> line = selectedLine(dimension); !line.empty()) {  // the tags stand at both ends of the line
        // The first three tags come from the first dimension of the line, those at 4 to 6 from the
        // last one. The tag at 3 stays that of the dimension being read.
        std::copy_n(line.front().tags.begin(), 3, dimension.tags.begin());
        std::copy_n(line.back().tags.begin() + 4, 3, dimension.tags.begin() + 4);
    }
    const auto set = plana().GetDimensionSet(dimension.set);
    gr_dim_from_dimension(*static_cast<gr_dim_at_t*>(to), dimension, set.get());
    gr_dimension_marks_from_dimension(*static_cast<gr_dim_at_t*>(to), dimension);
}

// One dimension of a line can differ from the others in these; all else belongs to the line.
bool isOfSingleDimension(std::string_view checkBox) {
    // Compared with the beginning of a check box's name: PlateSideMarkType_en begins with
    // "PlateSide" and so belongs to the single dimension.
    constexpr std::string_view own[] = {"Left", "Middle", "Right", "Prefix", "Postfix", "DimText", "PlateSide", "Exaggeration"};
    return std::ranges::any_of(own, [=](std::string_view name) { return checkBox.starts_with(name); });
}
// Clears the check boxes whose names isKept refuses; the values stay but are no longer written.
// They are found through the layout of the record, as int fields whose names end in "_en", so a
// new field of that form is covered without a change here. The set has to be a copy, and its
// layout must be among the known ones.
void keepCheckBoxes(gr_dim_at_t& set, bool (*isKept)(std::string_view)) {
    const auto layout = std::ranges::find(grDrawingRecordLayouts(), gr_dim_at_t::layout_name, &gr_resource_t::name);
    for (const gr_resource_field_t& field : layout->fields)
        if (field.type == "int" && std::string_view(field.name).ends_with("_en") && !isKept(field.name))
            *reinterpret_cast<int*>(reinterpret_cast<char*>(&set) + field.offset) = 0;
}

// Neighbours in a line meet in a point, whose side mark is that of both.
void passOnSideMarks(const drDimension_s& dimension) {
    // The start of this dimension is the end of the one before, so its first symbol becomes the
    // second of that neighbour; for the one behind it's the other way round. At the end of a line
    // no record can be read and that side is skipped.
    for (const int isBefore : {1, 0}) {
        drDimension_s other;
        if (!plana().ReadRecord(plana().GetNeighbourDimension(dimension.id, isBefore), other)) continue;
        const int symbol = isBefore ? dimension.side_symbol1 : dimension.side_symbol2;
        (isBefore ? other.side_symbol2 : other.side_symbol1) = dimension.side_mark ? symbol : -1;
        if (dimension.side_mark && !other.side_mark) other.side_mark = dimension.side_mark;
        plana().WriteRecord(other);
    }
}

void writeDimension(const void* from, drObject_c& object) {
    auto& dimension = static_cast<drDimension_s&>(object.Record());
    // The check boxes are thinned out for this one dimension, so it works on a copy. The next
    // selected dimension starts again from what the user ticked.
    const auto edited = std::make_unique<gr_dim_at_t>(*static_cast<const gr_dim_at_t*>(from));
    const bool isAlone = !plana().IsWholeSetSelected(dimension.set);
    // If only some dimensions of a line are selected, what belongs to the line as a whole must not
    // be written, as it would change the others too.
    if (isAlone) keepCheckBoxes(*edited, isOfSingleDimension);
    // Tags to the left or right are written only where this dimension has them. These steps only
    // clear check boxes, so their order doesn't matter, but they must come before the transfer.
    if (!plana().HasLeftTags(dimension.id, dimension.set))
        keepCheckBoxes(*edited, [](std::string_view name) { return !name.starts_with("Left"); });
    if (!plana().HasRightTags(dimension.id, dimension.set))
        keepCheckBoxes(*edited, [](std::string_view name) { return !name.starts_with("Right"); });
    const auto set = plana().GetDimensionSet(dimension.set);
    gr_dim_to_dimension(*edited, dimension, set.get(), true);
    gr_dimension_marks_to_dimension(*edited, dimension, true);
    // With the whole line selected, the neighbours are written themselves and need nothing passed
    // on. The copy is asked, not the original, so only check boxes that survived count.
    if (isAlone && (edited->PlateSideMarkType_en || edited->PlateSideMarkSymbol1_en || edited->PlateSideMarkSymbol2_en))
        passOnSideMarks(dimension);
    // The transfer was given the set as well as the dimension, so a change there has to be
    // announced too. There may be no set.
    if (set) set->Modify();
}
void writeDimensionPlace(const void* from, drObject_c& object) {
    gr_dimpl_to_dimension(*static_cast<const gr_dimpl_at_t*>(from), static_cast<drDimension_s&>(object.Record()), true);
}

// Lines and areas
// ----------------------------------------------------------------------------------------------------------------------------------------------

template <int first, int second = first>
bool isShape(drObject_c& object) {
    // Objects that aren't graphics count as shape 0. The second parameter lets one dialog serve
    // two shapes, as polygons and clouds do; left out, it repeats the first.
    const int shape = object.GetType() == GR_O_GRAPHIC_OBJECT ? plana().GetGraphicKind(object.GetId()) : 0;
    return shape == first || shape == second;
}
// For an arc, base is the chord and height the rise above it, and the radius is (c * c / 4 + h *
// h) / (2 * h). Chord 8 and height 2 give (16 + 4) / 4 = 5. A rise of at most a hundredth of the
// chord gives 0, which also keeps the division away from a height of zero.
double radiusOf(const drGraphic_s& graphic) {  // of a circle or an arc; 0 when it is nearly straight
    if (graphic.shape == GR_S_CIRCLE) return graphic.base / 2;
    const double chord = graphic.base, height = std::abs(graphic.height);
    return chord > 0 && height / chord > 0.01 ? (chord * chord / 4 + height * height) / (2 * height) : 0;
}
// The corners of areas and polylines are rounded alike; a line becomes an arc.
void setBulge(drGraphic_s& graphic, double bulge) {
    // The bulge belongs to the edge that begins at a point. A line has two points but one edge, so
    // the last one gets 0 again below.
    for (drVertex_s& vertex : graphic.points) vertex.bulge = bulge;
    if (graphic.shape != GR_S_LINE || graphic.points.size() != 2) return;
    graphic.points.back().bulge = 0;
    // The rise of the arc is kept in the record next to the points and has to agree with them:
    // bulge 0.25 on a base of 8 gives height 2.
    graphic.height = bulge * graphic.base;
}

// A link to a drawing, which a double click opens. An empty name takes it away.
constexpr int drawingLink = 4;
// An object may have a link of another type; the dialog then shows none.
void readLink(gr_foreign_object_at_t& set, int id) {
    drForeignObject_s link;
    grSetText(set.identifier, plana().GetForeignObject(id, link) && link.file_type == drawingLink ? link.identifier : "");
}
void writeLink(const void* from, drObject_c& object) {
    const std::string drawing = static_cast<const gr_foreign_object_at_t*>(from)->identifier;
    drForeignObject_s link;
    // What is there is read first, so that an existing link keeps its other fields when it gets a
    // new name. isThere also tells below whether there is something to take away.
    const bool isThere = plana().GetForeignObject(object.GetId(), link);
    link.file_type = drawingLink;
    link.identifier = drawing;
    if (!drawing.empty())
        plana().SetForeignObject(object.GetId(), link);
    else if (isThere)
        plana().DeleteObjectById(link.id);
}

// One reader for the graphic shapes. Which parts are compiled depends on the fields of the set:
// with hatch_name it has a hatch, with arrow_type an arrow, and either a bulge or a radius.
template <class Set>
void readShape(void* to, const drObject_c& object) {
    auto& set = *static_cast<Set*>(to);
    const auto& graphic = static_cast<const drGraphic_s&>(object.Record());
    gr_values_from_library(set, graphic);
    if constexpr (requires { set.hatch_name; }) gr_values_from_library(set, graphic.hatch);
    if constexpr (requires { set.arrow_type; }) {
        set.arrow = graphic.arrow.position;
        set.arrow_type = graphic.arrow.type;
        set.arrow_height = graphic.arrow.height;
        set.arrow_width = graphic.arrow.width;
    }
    // One value stands for all edges, taken from the first point, or 0 without points. Where the
    // others differ, untickWhereEdgesDiffer clears the check box, so that it isn't spread over
    // them by accident.
    if constexpr (requires { set.bulge; })
        set.bulge = graphic.points.empty() ? 0 : graphic.points.front().bulge;
    else
        set.radius = radiusOf(graphic);
    readLink(set.fo_attr, object.GetId());
}
template <class Set>
void writeShape(const void* from, drObject_c& object) {
    const auto& set = *static_cast<const Set*>(from);
    auto& graphic = static_cast<drGraphic_s&>(object.Record());
    gr_modify_library(set, graphic, 0);
    // The name of a hatch has no check box of its own and goes with the one of its type.
    if constexpr (requires { set.hatch_name; }) gr_modify_library(set, graphic.hatch, 0, {{"hatch_type_en", {"hatch_name"}}});
    if constexpr (requires { set.arrow_type; }) {
        if (set.arrow_en) graphic.arrow.position = set.arrow;
        if (set.arrow_type_en) graphic.arrow.type = set.arrow_type;
        if (set.arrow_height_en) graphic.arrow.height = set.arrow_height;
        if (set.arrow_width_en) graphic.arrow.width = set.arrow_width;
    }
    if constexpr (requires { set.bulge; }) {
        if (set.bulge_en) setBulge(graphic, set.bulge);
    } else if (set.radius_en) {
        // A radius is set through the object and not in the record, and circles and arcs have
        // different methods for it. Of the two casts the one that fits is used.
        if (auto* circle = dynamic_cast<grclaCircle_c*>(&object)) circle->SetRadius(set.radius);
        if (auto* arc = dynamic_cast<grclaArc_c*>(&object)) arc->SetArcRadius(set.radius);
    }
    // The link is written for this object at once, not with its record. The dialog of the link,
    // below this one, reaches the same function through the table.
    if (set.foreign_object_en) writeLink(&set.fo_attr, object);
}

// The dialog holds the roundness of the first edge, which all others would get.
template <class Set>
void untickWhereEdgesDiffer(const grObjectKind_s& kind, void* set, const drObject_c& object) {
    // Comparing the reader tells that the set is really of this type, which makes the cast below
    // valid. For other kinds the call does nothing, so the caller can try both types.
    if (kind.read != readShape<Set>) return;
    const auto& graphic = static_cast<const drGraphic_s&>(object.Record());
    const size_t isOpen = graphic.shape == GR_S_POLYLINE;  // no edge begins at its last point
    // Compares the later edges with the first. With four points a polygon has edges at 0 to 3, a
    // polyline only at 0 to 2. Adding isOpen on the left, instead of taking it from the unsigned
    // size, keeps the loop from running wild when there are no points.
    for (size_t i = 1; i + isOpen < graphic.points.size(); ++i)
        if (std::abs(graphic.points[i].bulge - graphic.points[0].bulge) > 1e-6) static_cast<Set*>(set)->bulge_en = 0;
}

// What the model shows
// -------------------------------------------------------------------------------------------------------------------------------------------

template <int kind>
bool isPart(drObject_c& object) {
    // The record is asked for its type, so graphics, texts and others give null and answer false.
    // The writers below cast without a check because of this.
    const auto* part = dynamic_cast<const drPart_s*>(&object.Record());
    return part && part->kind == kind;
}

// Ties a value of the dialog and its check box to one bit in the switches of a part. isOnWhenClear
// marks bits with the opposite sense, where a set bit means off.
struct Switch_s {
    int gr_part_at_t::*value;
    int gr_part_at_t::*enable;
    uint32_t flag;
    bool isOnWhenClear;
};
// Reading and writing both go through these rows, so another switch needs only a row here. The bit
// for inner contours is the one that is turned round.
constexpr Switch_s switches[] = {
    {&gr_part_at_t::draw_cl, &gr_part_at_t::draw_cl_en, 1, false},
    {&gr_part_at_t::draw_rl, &gr_part_at_t::draw_rl_en, 4, false},
    {&gr_part_at_t::connecting_side_mark, &gr_part_at_t::connecting_side_mark_en, 8, false},
    {&gr_part_at_t::draw_north_mark, &gr_part_at_t::draw_north_mark_en, 0x10, false},
    {&gr_part_at_t::inner_contours, &gr_part_at_t::inner_contours_en, 0x40, true},
    {&gr_part_at_t::AddPopMarks, &gr_part_at_t::AddPopMarks_en, 0x2000, false},
    {&gr_part_at_t::AddChamfers, &gr_part_at_t::AddChamfers_en, 0x4000, false},
};

void readPart(void* to, const drObject_c& object) {
    auto& set = *static_cast<gr_part_at_t*>(to);
    const auto& part = static_cast<const drPart_s&>(object.Record());
    gr_values_from_library(set, part);
    // The second != turns the bit round where needed. For inner_contours a clear bit 0x40 gives
    // false != true, shown as 1; for draw_cl a clear bit gives false != false, shown as 0.
    for (const Switch_s& row : switches) set.*row.value = ((part.switches & row.flag) != 0) != row.isOnWhenClear;
    gr_values_from_library(set.PartHatch, part.hatch.value);
    gr_values_from_library(set.SectionHatch, part.section_hatch.value);
    grSetText(set.aCustomPresentation, plana().GetStoredText(part.presentation));
}

// The hatch is changed in a copy and assigned only if the transfer reports a changed field. Parts
// that differ in nothing keep the hatch they have.
void modifyHatch(const auto& set, drOwn<drHatch_s>& hatch) {
    drHatch_s changed = hatch;
    if (!gr_modify_library(set, changed, 0).empty()) hatch = changed;
}

void writePart(const void* from, drObject_c& object) {
    const auto& set = *static_cast<const gr_part_at_t*>(from);
    auto& part = static_cast<drPart_s&>(object.Record());
    gr_modify_library(set, part, 0);
    uint32_t flags = part.switches;
    for (const Switch_s& row : switches)
        if (set.*row.enable) flags = (set.*row.value != 0) != row.isOnWhenClear ? flags | row.flag : flags & ~row.flag;
    if (flags != part.switches) part.switches = flags;
    modifyHatch(set.PartHatch, part.hatch);
    modifyHatch(set.SectionHatch, part.section_hatch);
    // The texts are compared, because the part holds only the number of a stored one; an equal
    // text isn't stored a second time.
    if (set.CustomPresentation_en && plana().GetStoredText(part.presentation) != set.aCustomPresentation)
        part.presentation = plana().StoreText(0, set.aCustomPresentation);
}

template <class Set>
void readValues(void* to, const drObject_c& object) {
    gr_values_from_library(*static_cast<Set*>(to), static_cast<const drPart_s&>(object.Record()));
}
void writeBolts(const void* from, drObject_c& object) {
    gr_modify_library(*static_cast<const gr_scrw_at_t*>(from), static_cast<drPart_s&>(object.Record()), 0,
                      {{"sym_en", {"sym_hole", "sym_axis"}}});
}
// Reinforcement keeps its values together in one struct. A bar that was picked to stand for its group is shown until the user chooses
// others.
template <class Set, class Record, class Visitor>
void eachGroup(Set& set, Record& part, Visitor visit) {
    // A set for single bars has one visibility, for the bars in a group; a mesh has two, along and
    // across, each with a flag of its own in the part. The visitor gets value, check box and flag
    // of each.
    if constexpr (requires { set.visibility_in_groups; }) {
        visit(set.visibility_in_groups, set.visibility_in_groups_en, part.custom1);
    } else {
        visit(set.visibility_longitudinal, set.visibility_longitudinal_en, part.custom1);
        visit(set.visibility_crossing, set.visibility_crossing_en, part.custom2);
    }
}
constexpr int pickedOne = 5;  // a choice of the dialog alone
template <class Set, auto member>
void readBars(void* to, const drObject_c& object) {
    auto& set = *static_cast<Set*>(to);
    const auto& part = static_cast<const drPart_s&>(object.Record());
    gr_values_from_library(set, (part.*member).value);
    // The flag wins over the stored visibility, which stays in the record and comes back once the
    // flag is cleared.
    eachGroup(set, part, [](int& shown, int, bool isPicked) { shown = isPicked ? pickedOne : shown; });
}
template <class Set, auto member>
void writeBars(const void* from, drObject_c& object) {
    // A copy, because the check boxes are changed below before the general transfer sees them.
    Set set = *static_cast<const Set*>(from);
    auto& part = static_cast<drPart_s&>(object.Record());
    eachGroup(set, part, [](int shown, int& isEnabled, bool& isPicked) {
        // The picked bar is no visibility that the record knows, so choosing it must not be
        // written: its check box is cleared. The next line needs the new value of isEnabled. A
        // ticked 2 clears the flag and is written; a ticked 5, or nothing ticked, leaves both the
        // flag and the stored visibility. The flag is never switched on here.
        isEnabled = isEnabled && shown != pickedOne;
        isPicked = isPicked && !isEnabled;
    });
    // A copy of the value, which goes back only if a field changed.
    auto changed = (part.*member).value;
    if (!gr_modify_library(set, changed, 0).empty()) part.*member = changed;
}
template <bool mesh>
bool isReinforcement(drObject_c& object) {
    // Group kinds from 6 on are meshes, those below are bars. isPart has to come first, as the
    // cast needs the record of a part.
    return isPart<GR_K_REBAR>(object) && (plana().GetRebarGroupKind(static_cast<drPart_s&>(object.Record()).model) >= 6) == mesh;
}
void readChamfer(void* to, const drObject_c& object) {
    auto& set = *static_cast<gr_chamfer_at_t*>(to);
    const auto& part = static_cast<const drPart_s&>(object.Record());
    // A chamfer has its look in the fields for the visible lines of a part; there is no separate
    // record for it.
    set.LineColor = part.visible_colour;
    set.LineType = part.visible_linetype;
}
void writeChamfer(const void* from, drObject_c& object) {
    const auto& set = *static_cast<const gr_chamfer_at_t*>(from);
    auto& part = static_cast<drPart_s&>(object.Record());
    if (set.LineColor_en) part.visible_colour = set.LineColor;
    if (set.LineType_en) part.visible_linetype = set.LineType;
}

void readWeld(void* to, const drObject_c& object) {
    auto& set = *static_cast<gr_weld_at_t*>(to);
    // Colour and presentation of a weld are reached through the methods of its object, not through
    // the fields of the record as with other parts.
    const auto& weld = static_cast<const grclaWeld_c&>(object);
    set.Colour = weld.GetColour();
    set.PresentationType = weld.GetPresentationType();
    grSetText(set.aCustomPresentation, weld.GetCustomPresentation());
}
void writeWeld(const void* from, drObject_c& object) {  // whether there are welds is said in views
    const auto& set = *static_cast<const gr_weld_at_t*>(from);
    auto& weld = static_cast<grclaWeld_c&>(object);
    if (set.Colour_en) weld.SetColour(set.Colour);
    if (set.PresentationType_en) weld.SetPresentationType(set.PresentationType);
    if (set.CustomPresentation_en) weld.SetCustomPresentation(set.aCustomPresentation);
}
void readReference(void* to, const drObject_c& object) {
    shared_subsets::references(shared_subsets::Take_s(), *static_cast<gr_refobj_at_t*>(to), static_cast<const drPart_s&>(object.Record()));
}
void writeReference(const void* from, drObject_c& object) {
    shared_subsets::modifyReferences(*static_cast<const gr_refobj_at_t*>(from), static_cast<drPart_s&>(object.Record()));
}
void readPourBreak(void* to, const drObject_c& object) {  // its visibility is said in views
    auto& set = *static_cast<grat_pour_break_at_t*>(to);
    const auto& part = static_cast<const drPart_s&>(object.Record());
    set.VisibleLineColor = part.visible_colour;
    set.VisibleLineType = part.visible_linetype;
    set.HiddenLines = part.draw_hidden;
    set.HiddenLineColor = part.hidden_colour;
    set.HiddenLineType = part.hidden_linetype;
}
void writePourBreak(const void* from, drObject_c& object) {
    const auto& set = *static_cast<const grat_pour_break_at_t*>(from);
    auto& part = static_cast<drPart_s&>(object.Record());
    if (set.VisibleLineColor_en) part.visible_colour = set.VisibleLineColor;
    if (set.VisibleLineType_en) part.visible_linetype = set.VisibleLineType;
    if (set.HiddenLines_en) part.draw_hidden = set.HiddenLines;
    if (set.HiddenLineColor_en) part.hidden_colour = set.HiddenLineColor;
    if (set.HiddenLineType_en) part.hidden_linetype = set.HiddenLineType;
}

// Weld marks
// ---------------------------------------------------------------------------------------------------------------------------------------------------

template <bool ofModel>
bool isWeldMark(drObject_c& object) {
    const auto* mark = dynamic_cast<const drWeldMark_s*>(&object.Record());
    // A mark that names a weld belongs to the model's weld, one with 0 was drawn by hand. Each of
    // the two has its own dialog and set.
    return mark && (mark->weld != 0) == ofModel;
}
drWeldMark_s& weldMark(drObject_c& object) { return static_cast<drWeldMark_s&>(object.Record()); }
template <class Set, auto get>
void readWeldMark(void* to, const drObject_c& object) {
    get(*static_cast<Set*>(to), static_cast<const drWeldMark_s&>(object.Record()));
}
// Brings functions with typed parameters into the form that the table needs. Whether something
// changed is dropped here, since gr_modify_selected_objects reports every object it has written as
// modified.
template <class Set, auto apply>
void writeWeldMark(const void* from, drObject_c& object) {
    apply(weldMark(object), *static_cast<const Set*>(from));
}

// Detail marks
// ------------------------------------------------------------------------------------------------------------------------------------

bool isDetail(drObject_c& object) { return object.GetType() == GR_O_DETAIL_MARK; }

// Once a detail view is there, the label is that view's.
std::unique_ptr<grclaView_c> detailView(const drDetailMark_s& mark) {
    // Null if no view was made yet, and also if the view can't be had here. Callers have to expect
    // both.
    return mark.made_view ? plana().GetViewObject(mark.made_view, 0) : nullptr;
}

using Content_t = gr_view_ref_mark_content_at_t;
// One of five tags of a detail mark or its label: its content, its check box and the text that the
// dialog shows for it. The tables below let one loop serve all five.
struct DetailTag_s {
    Content_t gr_detail_at_t::*content;
    int gr_detail_at_t::*isOn;
    char (gr_detail_at_t::*text)[80];
};
using Detail_t = gr_detail_at_t;
// The order counts: row i goes with tag i in the record. The rows for the label differ only in the
// fields they name.
constexpr DetailTag_s detailTags[] = {{&Detail_t::DetailMarkA1, &Detail_t::DetailMarkA1_en, &Detail_t::aDetailMarkA1},
                                      {&Detail_t::DetailMarkA2, &Detail_t::DetailMarkA2_en, &Detail_t::aDetailMarkA2},
                                      {&Detail_t::DetailMarkA3, &Detail_t::DetailMarkA3_en, &Detail_t::aDetailMarkA3},
                                      {&Detail_t::DetailMarkA4, &Detail_t::DetailMarkA4_en, &Detail_t::aDetailMarkA4},
                                      {&Detail_t::DetailMarkA5, &Detail_t::DetailMarkA5_en, &Detail_t::aDetailMarkA5}};
constexpr DetailTag_s labelTags[] = {{&Detail_t::ViewMarkA1, &Detail_t::ViewMarkA1_en, &Detail_t::aViewMarkA1},
                                     {&Detail_t::ViewMarkA2, &Detail_t::ViewMarkA2_en, &Detail_t::aViewMarkA2},
                                     {&Detail_t::ViewMarkA3, &Detail_t::ViewMarkA3_en, &Detail_t::aViewMarkA3},
                                     {&Detail_t::ViewMarkA4, &Detail_t::ViewMarkA4_en, &Detail_t::aViewMarkA4},
                                     {&Detail_t::ViewMarkA5, &Detail_t::ViewMarkA5_en, &Detail_t::aViewMarkA5}};

void readTags(Detail_t& set, const DetailTag_s (&tags)[5], const std::array<drContent_s, 5>& from) {
    for (size_t i = 0; i < std::size(tags); ++i) {
        gr_mark_content_from_record(set.*tags[i].content, from[i]);
        // The dialog can't show a content as such, so the field only says that there is one, or
        // stays empty.
        grSetText(set.*tags[i].text, from[i].content ? diaGetLabelText("albl__Mark__") : "");
    }
}
void writeTags(const Detail_t& set, const DetailTag_s (&tags)[5], std::array<drContent_s, 5>& to) {
    for (size_t i = 0; i < std::size(tags); ++i)
        if (set.*tags[i].isOn) gr_mark_content_to_record(set.*tags[i].content, to[i]);
}

void writeDetailLabel(const Detail_t& set, drLabel_s& label) {
    if (set.ViewLabelMarkSymbolSize_en) label.symbol_size = set.ViewLabelMarkSymbolSize;
    if (set.ViewLabelMarkSymbolColor_en) label.symbol_colour = set.ViewLabelMarkSymbolColor;
    if (set.ViewLabelMarkSymbolIndex_en) label.symbol_index = set.ViewLabelMarkSymbolIndex;
    // One check box moves both coordinates, as one stands for length and kind of the line below.
    if (set.ViewLabelMarkSymbolPositionX_en) {
        label.symbol_x = set.ViewLabelMarkSymbolPositionX;
        label.symbol_y = set.ViewLabelMarkSymbolPositionY;
    }
    if (set.ViewLabelPosition_en) label.position = set.ViewLabelPosition;
    if (set.ViewLabelHorizontalPosition_en) label.horizontal_position = set.ViewLabelHorizontalPosition;
    if (set.ViewLabelLineLength_en) {
        label.custom_length = set.ViewLabelCustomLength;
        label.line_length_type = set.ViewLabelLineLengthType;
    }
    writeTags(set, labelTags, label.tags);
}

void readDetail(void* to, const drObject_c& object) {
    auto& set = *static_cast<gr_detail_at_t*>(to);
    const auto& mark = static_cast<const drDetailMark_s&>(object.Record());
    grSetText(set.aIndexText, mark.text);
    set.SymbolShape = mark.shape;
    set.SymbolColor = mark.SymbolColor;
    set.LineType = mark.LineType;
    set.DetailMarkSymbolColor = mark.DetailMarkSymbolColor;
    set.DetailMarkSymbolSize = mark.DetailMarkSymbolSize;
    set.DetailMarkSymbolIndex = mark.DetailMarkSymbolIndex;
    readTags(set, detailTags, mark.tags);
    const auto view = detailView(mark);
    // The label is copied from the view if there is one, as that is what the drawing shows; the
    // one in the mark counts only until then.
    const drLabel_s label = view ? view->GetRecord().label.value : mark.label;
    set.ViewLabelMarkSymbolSize = label.symbol_size;
    set.ViewLabelMarkSymbolColor = label.symbol_colour;
    set.ViewLabelMarkSymbolIndex = label.symbol_index;
    set.ViewLabelPosition = label.position;
    set.ViewLabelMarkSymbolPositionX = label.symbol_x;
    set.ViewLabelMarkSymbolPositionY = label.symbol_y;
    set.ViewLabelHorizontalPosition = label.horizontal_position;
    set.ViewLabelCustomLength = label.custom_length;
    set.ViewLabelLineLengthType = label.line_length_type;
    readTags(set, labelTags, label.tags);
}
void writeDetail(const void* from, drObject_c& object) {
    const auto& set = *static_cast<const gr_detail_at_t*>(from);
    auto& mark = static_cast<drDetailMark_s&>(object.Record());
    // The old name has to be kept from before the change, to tell below whether the view was
    // called the same.
    const std::string before = mark.text;
    if (set.IndexText_en && *set.aIndexText) mark.text = set.aIndexText;  // a detail is called something
    if (set.SymbolShape_en) drReshape(mark, set.SymbolShape);
    if (set.SymbolColor_en) mark.SymbolColor = set.SymbolColor;
    if (set.LineType_en) mark.LineType = set.LineType;
    if (set.DetailMarkSymbolColor_en) mark.DetailMarkSymbolColor = set.DetailMarkSymbolColor;
    if (set.DetailMarkSymbolIndex_en) mark.DetailMarkSymbolIndex = set.DetailMarkSymbolIndex;
    writeTags(set, detailTags, mark.tags);
    if (set.DetailMarkSymbolSize_en) drSetLabelHeight(mark, set.DetailMarkSymbolSize);
    // The label is written to the mark in any case, and to the view as well if it can be had. Both
    // start from their own values, so what isn't ticked can go on differing.
    writeDetailLabel(set, mark.label);
    const auto view = detailView(mark);
    if (!view) return;  // in another drawing it gets the label when this one is saved
    drView_s changed = view->GetRecord();
    drLabel_s label = changed.label;
    writeDetailLabel(set, label);
    // A view that still has the mark's old name follows it: if both are "A" and the mark becomes
    // "B", so does the view. One that was given another name keeps it.
    if (changed.name == before) changed.name = mark.text;  // both are called alike
    // Without this each change of the mark alone, such as its line type, would also modify the
    // view.
    if (label == changed.label.value && changed.name == view->GetRecord().name) return;
    changed.label = label;
    view->SetRecord(changed);
    view->Modify();
}

// Keeps the order of the ids and takes each once, even if two of the selected marks are linked
// with each other. The marks are found by their present text, so this has to be done before one of
// them is renamed. Ids that aren't detail marks are kept but bring no others.
Ids_t withLinkedDetails(const Ids_t& ids) {  // linked marks of one name stand for the same detail
    Ids_t all;
    const auto add = [&](int id) {
        if (!std::ranges::count(all, id)) all.push_back(id);
    };
    for (const int id : ids) {
        add(id);
        const auto mark = plana().GetDetailMark(id, 0);
        if (!mark || !mark->Fields().linked) continue;
        for (const int other : plana().GetObjectIds(GR_O_DETAIL_MARK))
            if (const auto same = plana().GetDetailMark(other, 0); same && same->Fields().linked && same->GetText() == mark->GetText())
                add(other);
    }
    return all;
}

// Which dialog is for which objects
// -------------------------------------------------------------------------------------------------------------------------------

constexpr grObjectKind_s kinds[] = {
    {"pmark_dial", isPartMark, readMark, writeMark, writeMarkPlace},
    {"smark_dial", isMark<1>, readMark, writeMark, writeMarkPlace},
    {"jmark_dial", isMark<2>, readMark, writeMark, writeMarkPlace},
    {"rebar_mark_dial", isMark<4>, readMark, writeMark, writeMarkPlace},
    {"mrm_dial", isMergedMark, readMergedMark, writeMergedMark, writeMarkPlace},
    {"surf_mark_dial", isMark<7>, readMark, writeMark, writeMarkPlace},
    {"text_dial", isText<GR_T_TEXT>, readText<gr_text_at_t>, writeText<gr_text_at_t>, writeTextPlace},
    {"level_dial", isText<GR_T_LEVEL_MARK>, readText<gr_text_at_t>, writeText<gr_text_at_t>, writeTextPlace},
    {"revision_dial", isText<GR_T_REVISION_MARK>, readText<gr_revision_at_t>, writeText<gr_revision_at_t>, writeTextPlace},
    {"symbol_dial", isText<GR_T_SYMBOL>, readText<gr_text_at_t>, writeText<gr_text_at_t>, writeTextPlace},
    {"dim_dial", isDimension, readDimension, writeDimension, writeDimensionPlace},
    {"go_line_dial", isShape<GR_S_LINE>, readShape<gr_go_line_at_t>, writeShape<gr_go_line_at_t>, writeLink},
    {"go_circle_dial", isShape<GR_S_CIRCLE>, readShape<gr_go_circle_at_t>, writeShape<gr_go_circle_at_t>, writeLink},
    {"go_rectangle_dial", isShape<GR_S_RECTANGLE>, readShape<gr_go_rectangle_at_t>, writeShape<gr_go_rectangle_at_t>},
    {"go_polygon_dial", isShape<GR_S_POLYGON, GR_S_CLOUD>, readShape<gr_go_polygon_at_t>, writeShape<gr_go_polygon_at_t>, writeLink},
    {"go_polyline_dial", isShape<GR_S_POLYLINE>, readShape<gr_go_polyline_at_t>, writeShape<gr_go_polyline_at_t>, writeLink},
    {"go_arc_dial", isShape<GR_S_ARC>, readShape<gr_go_arc_at_t>, writeShape<gr_go_arc_at_t>},
    {"part_dial", isPart<GR_K_PART>, readPart, writePart},
    {"surfacing_dial", isPart<GR_K_SURFACING>, readPart, writePart},
    {"screw_dial", isPart<GR_K_BOLT>, readValues<gr_scrw_at_t>, writeBolts},
    {"wld_dial", isWeldMark<false>, readWeldMark<gr_wld_at_t, gr_wld_attr_get>, writeWeldMark<gr_wld_at_t, gr_wld_attr_apply>,
     writeWeldMark<gr_wldpl_at_t, gr_weld_placing_apply>},
    {"weld_dial", isWeldMark<true>, readWeldMark<grat_weld_mark_at_t, gr_weld_mark_attr_get>,
     writeWeldMark<grat_weld_mark_at_t, gr_weld_mark_attr_apply>, writeWeldMark<gr_wldpl_at_t, gr_weld_placing_apply>},
    {"rebar_dial", isReinforcement<false>, readBars<gr_rebar_at_t, &drPart_s::bars>, writeBars<gr_rebar_at_t, &drPart_s::bars>},
    {"rebar_mesh_dial", isReinforcement<true>, readBars<gr_rebar_mesh_at_t, &drPart_s::mesh>,
     writeBars<gr_rebar_mesh_at_t, &drPart_s::mesh>},
    {"edge_chamfer_dial", isPart<GR_K_CHAMFER>, readChamfer, writeChamfer},
    {"weldobject_dial", isPart<GR_K_WELD>, readWeld, writeWeld},
    {"refobj_dial", isPart<GR_K_REFERENCE>, readReference, writeReference},
    {"pour_break_dial", isPart<GR_K_POUR_BREAK>, readPourBreak, writePourBreak},
    {"detail_dial", isDetail, readDetail, writeDetail},
};

// The row of the table and the dialog whose set it reads and writes. Without a fitting row both
// are null and it counts as false.
struct Dialog_s {
    const grObjectKind_s* kind = nullptr;
    const gr_attr_dialog_t* top = nullptr;  // whose set it is about
    explicit operator bool() const { return kind; }
};
Dialog_s find(const gr_attr_dialog_t& row) {
    const auto of = [](const gr_attr_dialog_t* top) -> Dialog_s {
        // The tables are searched in this order and the first row with the name of the dialog
        // wins. The pointer refers to the table itself, so it stays valid when the span is gone.
        for (const auto some : {std::span<const grObjectKind_s>(kinds), gr_label_kinds(), gr_foreign_kinds(), gr_dimension_mark_kinds()})
            if (const auto kind = std::ranges::find(some, std::string_view(top->pDialogName), &grObjectKind_s::dialog); kind != some.end())
                return {&*kind, top};
        return {};
    };
    const Dialog_s own = of(&row);
    // A dialog without a row of its own is one below another and works on the set of its parent.
    // Only one step up is made.
    return own || !*row.pParentName ? own : of(FindAttributeDialog(row.pParentName));
}

// A set of dimensions and one of its members can be selected together; seen then keeps the member
// from being written twice, while ids keeps the order of the selection.
Ids_t selectedObjects() {  // dimensions instead of their sets, each once
    Ids_t ids;
    std::set<int> seen;
    for (const drSelected_s& item : grseSelectionInfo_c().Items())
        for (const int id : item.type == GR_O_DIM_SET ? plana().GetMembers(item.id) : Ids_t{item.id})
            if (seen.insert(id).second) ids.push_back(id);
    return ids;
}

// Dialogs for a placing or a link have a small set of their own. They are told by the name of
// their definition and are written with writeBelow instead of write.
bool isBelow(const gr_attr_dialog_t& row) {
    constexpr std::string_view definitions[] = {"gr_markpl_attrib", "gr_textpl_attrib", "gr_sympl_attrib", "gr_levpl_attrib",
                                                "gr_revpl_attrib",  "gr_dim_placing",   "gr_wldpl_attrib", "gr_foreign_object_attrib"};
    return std::ranges::count(definitions, std::string_view(row.pDefinitionName));
}

}  // namespace

namespace {
// Other objects give an empty pair, which is the same before and after, so they never count as
// moved.
std::pair<drPlacing_s, int> placingOf(drObject_c& object) {  // of a dimension, and its sides
    if (!isDimension(object)) return {};
    const auto& dimension = static_cast<const drDimension_s&>(object.Record());
    return {dimension.placing, dimension.sides};
}
}  // namespace

bool gr_is_object_dialog(const gr_attr_dialog_t& row) { return bool(find(row)); }

namespace {

// What was dragged is fixed, but its placing settings don't say so yet. Null: it has none.
grclaPlaceableAlongGeometry_c* syncPlacing(drObject_c& object) {
    auto* const placed = dynamic_cast<grclaPlaceableAlongGeometry_c*>(&object);
    if (placed) placed->SetPlacingFixed(placed->IsFixed());
    // The pointer is returned only if the settings now agree with the object, that is if free is
    // the opposite of fixed. Otherwise the caller gets null and must not draw conclusions from the
    // settings after writing.
    return placed && placed->GetPlacingAttributes().free != placed->IsFixed() ? placed : nullptr;
}

// A text with a leader line that the program has placed: longer, it may lie on others.
double widthOfLedText(drObject_c& object) {
    auto* const text = dynamic_cast<grclaText_c*>(&object);
    // 0 for all other objects, before as well as after, so that comparing the two widths tells
    // nothing for them. Fixed texts are among these, as they must stay where the user has put
    // them.
    const bool isPlaced = text && text->Fields().category == GR_T_TEXT && !text->IsFixed() && text->GetLeaderLineContainer().Count();
    return isPlaced ? widthOf(object) : 0;
}

}  // namespace

// Answers how many objects were written, 0 also if the dialog belongs to no kind of object.
// Objects in the selection that the dialog isn't for are passed over.
int gr_modify_selected_objects(const gr_attr_dialog_t& row) {
    const auto [kind, top] = find(row);
    if (!kind) return 0;
    // The writer and the set have to be chosen by the same question: a writer for a placing casts
    // to the small set of its dialog, not to that of the parent.
    const auto write = isBelow(row) ? kind->writeBelow : kind->write;
    const void* set = isBelow(row) ? row.pCurrentAttributes : top->pCurrentAttributes;
    int count = 0;
    drSelection_t placedAnew;
    const bool areDetails = kind->isOne == isDetail;
    // Some kinds have no writeBelow; the list is then empty and nothing happens. The linked
    // details are collected here, before the loop renames the first of them.
    const Ids_t selected = !write ? Ids_t() : areDetails ? withLinkedDetails(selectedObjects()) : selectedObjects();
    std::vector<char> given;
    for (const int id : selected) {
        const auto object = plana().GetObjectById(id);
        if (!object || !kind->isOne(*object)) continue;
        // Both measures are taken before writing and compared with new ones afterwards.
        const auto placing = placingOf(*object);
        const double width = widthOfLedText(*object);
        // Done before the object is read below, so that a placing that was fixed by dragging is
        // also read as fixed.
        auto* const placed = syncPlacing(*object);
        if (!isBelow(row)) {
            given.assign(static_cast<const char*>(set), static_cast<const char*>(set) + top->AttributesSize);
            // Starts as a copy of the dialog's set, so that what read doesn't fill is the same in
            // both and isn't taken for a difference. It is done anew for each object, as each has
            // its own values to keep.
            std::vector<char> own = given;
            kind->read(own.data(), *object);
            grKeepOwnValues(*top, given.data(), own.data());
        }
        // given stays empty for the dialogs below, whose small set goes to the writer directly.
        write(given.empty() ? set : given.data(), *object);
        // Now the other way round: the settings may have been changed between free and fixed, and
        // the object follows them. This has to come before Modify.
        if (placed) placed->SetPlacingFixed(!placed->GetPlacingAttributes().free);
        object->Modify();
        ++count;
        // A dimension whose placing or sides have changed is to be placed again, as is a led text
        // further down whose width has changed.
        if (placing != placingOf(*object)) placedAnew.push_back({id, 0, GR_O_DIMENSION});
        if (width != widthOfLedText(*object)) placedAnew.push_back({id, 0, GR_O_TEXT});
    }
    // Once for all, after the loop, so that the objects are placed among neighbours that already
    // have their new look.
    if (!placedAnew.empty()) plana().FreePlace(false, placedAnew);
    if (count && write == writeMark) plana().UpdateSelectedMarks();  // their leader lines may end elsewhere now
    if (count) plana().Update();
    return count;
}

namespace {
// Of several selected objects the first one fills the dialog. What it has for itself doesn't go to the others unasked.
void untickWhereOthersDiffer(const grObjectKind_s& kind, const gr_attr_dialog_t& top, int id) {
    const Ids_t selected = selectedObjects();
    // Needs a second object to compare with. If the one shown isn't itself selected, the selection
    // says nothing about it.
    if (selected.size() < 2 || !std::ranges::count(selected, id)) return;
    char* set = static_cast<char*>(top.pCurrentAttributes);
    for (const int other : selected) {
        const auto object = other == id ? nullptr : plana().GetObjectById(other);
        if (!object || !kind.isOne(*object)) continue;
        // A copy of the shown set, so that fields which read leaves alone don't count as
        // different.
        std::vector<char> its(set, set + top.AttributesSize);
        syncPlacing(*object);
        kind.read(its.data(), *object);
        gr_untick_where_different(gr_get_dialog_layout_name(top.pDialogName), set, its.data());
    }
}
}  // namespace

// Answers 1 if the object fits the dialog, else 0 with the set untouched. The order matters: first
// the values, then the check boxes as the dialog has them, then unticking what differs, and only
// then the fields on the screen.
int gr_fill_attr_dialog_from_object(const char* dialog, int id) {
    gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    const auto [kind, top] = row ? find(*row) : Dialog_s();
    const auto object = kind ? plana().GetObjectById(id) : nullptr;
    if (!object || !kind->isOne(*object)) return 0;
    syncPlacing(*object);
    kind->read(top->pCurrentAttributes, *object);
    // Has to come before the functions that untick, as it sets the check boxes and would undo
    // their work.
    SetDrawingDialogEnables(top->pDialogName, diaGetDialogEnableState());
    // Only a line that is selected as a whole gives dimensions to compare; otherwise the list is
    // empty.
    if (kind->read == readDimension)
        gr_untick_where_dimensions_differ(*static_cast<gr_dim_at_t*>(top->pCurrentAttributes),
                                          selectedLine(static_cast<const drDimension_s&>(object->Record())));
    untickWhereEdgesDiffer<gr_go_polygon_at_t>(*kind, top->pCurrentAttributes, *object);
    untickWhereEdgesDiffer<gr_go_polyline_at_t>(*kind, top->pCurrentAttributes, *object);
    untickWhereOthersDiffer(*kind, *top, id);
    // Fields are set and the dialog's own refresh is called only if it can be made the current
    // one. The set has been filled in either case.
    if (const diaCurrentDialogScope_c scope{top->pDialogName}) {
        diaSetFieldValues();
        if (top->pRefreshCB) top->pRefreshCB(top->pDialogName);
        grDescribeCustomPresentations(top->pDialogName);
    }
    RefreshOpenChildDialogs(top->pDialogName);
    grNoteSetOfObject(*top, id);
    // The function is kept for later and reads the object into a set on request. It holds the id
    // and not the object, which may be gone by then or no longer fit the dialog; it then answers
    // false and leaves the set alone.
    grShowSetOf(*top, [id, kind = kind](void* set) {
        const auto now = plana().GetObjectById(id);
        if (!now || !kind->isOne(*now)) return false;
        syncPlacing(*now);
        kind->read(set, *now);
        return true;
    });
    return 1;
}

int gr_fill_attr_dialog_from_selection(const char* dialog) {
    // Objects that the dialog isn't for are tried and passed over, so in a mixed selection the
    // first that fits fills it. The others are compared with it inside that call.
    for (const int id : selectedObjects())
        if (gr_fill_attr_dialog_from_object(dialog, id)) return 1;
    return 0;
}
