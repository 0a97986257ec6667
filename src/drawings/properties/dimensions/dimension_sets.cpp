/*
 * Moves the settings of dimensions between dialog records, drawings and single dimensions, and
 * checks them and keeps dependent dialog fields in step. Three sets are handled: which dimensions
 * a drawing gets, how they look, and one dimension with its placing. Editing a drawing writes only
 * ticked values and gathers bits of what changed; gr_dd_update_drawing_dimensions then uses those
 * bits to pass the new look or placing on to the existing dimensions. For single dimensions,
 * shared lists of member pointers serve reading, comparing and writing, so the three treat the
 * same fields.
 */
#include "drawings/properties/dimensions/dimension_sets.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_sets.h"
#include "drawings/attributes/drawing_settings.h"
#include "drawings/attributes/enable_fields.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/marks/mark_sets.h"
#include "drawings/properties/record_layouts.h"
#include "fundora/log.h"
#include "plana/classes/dimensions.h"
#include "plana/drawings.h"

namespace {

// The 64-bit one matters, as the masks of changes are uint64_t and an int would overflow from bit
// 31 on.
constexpr uint64_t bit(int number) { return uint64_t(1) << number; }

// A value equal to least passes. The message is the one returned if the value is too small, and
// enable is the check box of the value.
struct Limit_s {
    double value, least;
    int enable;
    const char* message;
};
template <size_t N>
const char* firstBelow(const Limit_s (&limits)[N], bool onlyEnabled) {
    // Written as "not at least" so that a NaN, for which each comparison is false, is refused as
    // well. Without onlyEnabled the check boxes don't matter and each value must pass.
    const auto failed =
        std::ranges::find_if(limits, [=](const Limit_s& limit) { return !(limit.value >= limit.least) && (limit.enable || !onlyEnabled); });
    return failed == std::end(limits) ? nullptr : failed->message;
}

// Fields of the dimensioning dialogs that depend on others
// -----------------------------------------------------------------------------------

struct Rule_s {
    // The field whose value decides. It must hold an integer, since applyRule reads it into an
    // int.
    const char* field;
    bool (*allows)(int value);
    std::initializer_list<const char*> dependents;  // each with its check box, whose name ends with "_en"
};
bool isOn(int value) { return value != 0; }
bool isOne(int value) { return value == 1; }
bool isOneOrTwo(int value) { return value == 1 || value == 2; }

// Two rules form a chain: adcd_pos_sec governs adcd_sec_part_dim_dir, which governs
// adcd_position_from. The rule of adcd_pos_sec must stay behind the other, because
// gr_dcd_update_dependent_fields goes through them in this order and the later one has the last
// word.
const Rule_s rules[] = {
    {"adcd_extreme_bolts", isOneOrTwo, {"adcd_bolts_to_work_points"}},
    {"adcd_screw_main_internal", isOn, {"adcd_main_skewed_bolt"}},
    {"adcd_screw_sec_internal", isOn, {"adcd_sec_skewed_bolt"}},
    {"wdcd_screw_internal", isOn, {"wdcd_bolt_dim_dir"}},
    {"adcd_main_part_shape", isOn, {"adcd_main_part_radius_dims", "adcd_main_part_bevel", "adcd_main_part_bevel_angle"}},
    {"wdcd_main_part_shape", isOn, {"wdcd_main_part_radius_dims", "wdcd_main_part_bevel", "wdcd_main_part_bevel_angle"}},
    {"adcd_sec_part_dim_dir", isOne, {"adcd_position_from"}},
    {"adcd_pos_sec", isOne, {"adcd_sec_part_dim_dir"}},
    {"RebarDimensioningOn", isOn, {"contRebarDimensionsOn"}},
};

// The field and its check box are switched together, as with "adcd_position_from" and
// "adcd_position_from_en"; a ticked box beside a dead field would mislead.
void setSensitive(const char* field, int isSensitive) {
    kit_dad_setfieldattribute(field, 0, &isSensitive);
    kit_dad_setfieldattribute((std::string(field) + "_en").c_str(), 0, &isSensitive);
}

// Tells whether a rule was found and its field could be read. On false no dependent field has been
// touched.
bool applyRule(const char* dialog, std::string_view field) {
    const auto rule = std::ranges::find(rules, field, &Rule_s::field);
    int value = 0;
    // The order of the tests counts: the rule must exist before its field is named, and the dialog
    // must be current before the value is read.
    if (!dialog || rule == std::end(rules) || kit_dad_setcurrentdialog(dialog) != FNK_ERROR_OK ||
        kit_dad_getfieldvalue(rule->field, &value) != FNK_ERROR_OK)
        return false;
    const bool isSensitive = rule->allows(value);
    for (const char* dependent : rule->dependents) setSensitive(dependent, isSensitive);
    // The dependent of this field governs another one. If it is allowed, its own value decides
    // about adcd_position_from; if not, adcd_position_from goes off with it, whatever that value
    // is. With adcd_pos_sec 1 and adcd_sec_part_dim_dir 2, the direction can be edited and the
    // position can't.
    if (field == "adcd_pos_sec") {
        if (isSensitive) return applyRule(dialog, "adcd_sec_part_dim_dir");
        setSensitive("adcd_position_from", false);
    }
    return true;
}

// Returns 0 when a rule was applied and 1 when none was, the reverse of applyRule. The check box
// is ticked in both cases, as the user has changed the field.
int dimensioningFieldChanged(const char* dialog, const char* field, const char* enable) {
    const bool isDone = field && applyRule(dialog, field);
    if (enable) gr_switch_on_enable_field(dialog, field, enable);
    return !isDone;
}
// For fields whose callbacks must not report that no rule was applied.
int dimensioningFieldChangedQuietly(const char* dialog, const char* field, const char* enable) {
    dimensioningFieldChanged(dialog, field, enable);
    return 0;
}

// Single dimensions
// ----------------------------------------------------------------------------------------------------------------------------

// Calls visit(value of the set, value of the dimension, check box) for all that both keep alike.
template <class Visitor>
void visitAlike(Visitor&& visit) {
    using S = gr_dim_at_t;
    using D = drDimension_s;
    // The visitor gets pointers to members and not values, so it can join them with whichever set
    // and dimension it holds. A field added here is at once read, compared and written. The types
    // on both sides may differ but must convert both ways.
    visit(&S::dim_frame, &D::frame, &S::dim_frame_en);
    visit(&S::dim_line_colour, &D::line_colour, &S::dim_line_en);
    visit(&S::dim_text_colour, &D::text_colour, &S::dim_text_en);
    visit(&S::dim_text_height, &D::text_height, &S::dim_height_en);
    visit(&S::dim_precision, &D::precision, &S::dim_precision_en);
    visit(&S::dim_format, &D::format, &S::dim_format_en);
    visit(&S::dim_units, &D::units, &S::dim_units_en);
    visit(&S::dim_arrow_height, &D::arrow_height, &S::dim_arrow_height_en);
    visit(&S::dim_arrow_width, &D::arrow_width, &S::dim_arrow_width_en);
    visit(&S::dim_text_on_line, &D::text_on_line, &S::dim_text_on_line_en);
    visit(&S::dim_arrow_shape, &D::arrow_shape, &S::dim_arrow_shape_en);
    visit(&S::TriangleBaseLength, &D::triangle, &S::TriangleBaseLength_en);
    visit(&S::DimLineSpacing, &D::spacing, &S::DimLineSpacing_en);
    visit(&S::CombineDims, &D::combine, &S::CombineDims_en);
    visit(&S::MinNumToCombine, &D::min_combine, &S::MinNumToCombine_en);
    visit(&S::DimensionTextHidden, &D::text_hidden, &S::DimText_en);
    visit(&S::UseDigitGrouping, &D::grouping, &S::UseDigitGrouping_en);
    visit(&S::PlateSideMarkType, &D::side_mark, &S::PlateSideMarkType_en);
    visit(&S::PlateSideMarkSymbol1, &D::side_symbol1, &S::PlateSideMarkSymbol1_en);
    visit(&S::PlateSideMarkSymbol2, &D::side_symbol2, &S::PlateSideMarkSymbol2_en);
    visit(&S::PlateSideMarkColor, &D::side_colour, &S::PlateSideMarkColor_en);
    visit(&S::PlateSideMarkSize, &D::side_size, &S::PlateSideMarkSize_en);
    visit(&S::PlateSideMarkOffset, &D::side_offset, &S::PlateSideMarkOffset_en);
    visit(&S::Exaggeration, &D::exaggeration, &S::Exaggeration_en);
    visit(&S::ExaggerationDirection, &D::exaggeration_direction, &S::ExaggerationDirection_en);
    visit(&S::ExaggerationOrigin, &D::exaggeration_origin, &S::ExaggerationOrigin_en);
    visit(&S::ExaggerationWidth, &D::exaggeration_width, &S::ExaggerationWidth_en);
    visit(&S::ExaggerationPosition, &D::exaggeration_position, &S::ExaggerationPosition_en);
    visit(&S::ExaggerationHeight, &D::exaggeration_height, &S::ExaggerationHeight_en);
}

// Calls visit(text of the set, text of the dimension, check box) for the texts around the value.
template <class Dimension, class Visitor>
void visitTags(Dimension& dimension, Visitor&& visit) {
    using S = gr_dim_at_t;
    // The tags run from the upper left down, through the lower middle and up again on the right.
    // The indices must match the tag numbers of the places in dimension_marks.cpp, or a text and
    // its mark would land on different tags.
    visit(&S::aPrefix, dimension.prefix, &S::Prefix_en);
    visit(&S::aPostfix, dimension.postfix, &S::Postfix_en);
    visit(&S::aLeftUpperTag, dimension.tags[0], &S::LeftUpperTag_en);
    visit(&S::aLeftMiddleTag, dimension.tags[1], &S::LeftMiddleTag_en);
    visit(&S::aLeftLowerTag, dimension.tags[2], &S::LeftLowerTag_en);
    visit(&S::aMiddleLowerTag, dimension.tags[3], &S::MiddleLowerTag_en);
    visit(&S::aRightLowerTag, dimension.tags[4], &S::RightLowerTag_en);
    visit(&S::aRightMiddleTag, dimension.tags[5], &S::RightMiddleTag_en);
    visit(&S::aRightUpperTag, dimension.tags[6], &S::RightUpperTag_en);
}

// Kinds above this one hold mark contents, and 0 is a tag with nothing.
constexpr int plainText = 1;  // kind of a tag

// The main type decides how sub_type is read and which field of the set it belongs to, so a
// sub-type means nothing without it.
enum MainType_e { straight = 1, straight2 = 2, angle = 3, radius = 4, curved = 5 };

int hideCheckDimensions(gr_attr_dialog_t* row) {  // only drawings of assemblies have them
    const diaCurrentDialogScope_c scope{row->pDialogName};
    diaSetFieldAttributeFlag("conCheckDimensions", diaFieldVisible, false);
    return 1;
}
const bool isHooked = grAddDialogHooks({.pDisplayCB = hideCheckDimensions}, {"wdd_dial", "cudd_dial", "gdd_dial"});

}  // namespace

DA_CALLBACK_AS(grExtremeBoltsChangeCB, dimensioningFieldChangedQuietly);
DA_CALLBACK_AS(grPartInternalDimDirChangeCB, dimensioningFieldChangedQuietly);
DA_CALLBACK_AS(grMainPartShapeDimChangeCB, dimensioningFieldChanged);
DA_CALLBACK_AS(grSecondaryPartDimDirChangeCB, dimensioningFieldChanged);
DA_CALLBACK_AS(grSecondaryPartDimPosChangeCB, dimensioningFieldChanged);
DA_CALLBACK_AS(grRebarDimensionsNeededCB, dimensioningFieldChangedQuietly);

void gr_dcd_update_dependent_fields(const char* dialog) {
    // Dialogs share this table but don't have all the fields, so rules for absent fields are
    // passed over.
    for (const Rule_s& rule : rules)
        if (kit_dad_existfield(rule.field)) applyRule(dialog, rule.field);
}

// Which dimensions a drawing gets
// ----------------------------------------------------------------------------------------------------------------

const char* gratGetDimensioningAttributesDialogName(int drawingType) {
    // Types 5 and 6 share one dialog. Types 0 and 4 have none, so asking for them is reported and
    // gives null, which a caller must be ready for.
    switch (drawingType) {
        case 1: return "gdcd_dial";
        case 2: return "wdcd_dial";
        case 3: return "adcd_dial";
        case 5:
        case 6: return "cudcd_dial";
        case 0:
        case 4:
            mainReportAssert("Call to gratGetDimensioningAttributesDialogName with invalid type of drawing", "grat_dcd", __LINE__);
            return nullptr;
        default:
            mainReportAssert("Out of enum value used in gratGetDimensioningAttributesDialogName switch", "grat_dcd", __LINE__);
            return nullptr;
    }
}

bool TryGetAppliedDimensioningAttributes(int drawingType, gr_dcd_at_t& set) {
    switch (drawingType) {
        case 2: return gr_copy_wdcd_attrib(&set);
        case 3: return gr_copy_adcd_attrib(&set);
        case 5:
        case 6: return gr_copy_cudcd_attrib(&set);
        // No applied set exists for these types, and this is an ordinary answer without a report.
        // Type 1 is among them although it has a dialog name.
        case 0:
        case 1:
        case 4: return false;
        default: return mainReportAssert("Out of enum value used in TryGetAppliedDimensioningAttributes switch", "grat_dcd", __LINE__);
    }
}

bool gr_dcd_load_applied_attributes(const char* file, int drawingType, gr_dcd_at_t& set) {
    // The applied values come first and the file is loaded over them, so the order can't be turned
    // round. Types 0, 1 and 4 stop at the first call, before the dialog name is asked for. A false
    // result may leave the set already changed.
    return file && TryGetAppliedDimensioningAttributes(drawingType, set) &&
           LoadAttributeFileInto(gratGetDimensioningAttributesDialogName(drawingType), &set, file);
}

const char* gr_dcd_check_attributes(const gr_dcd_at_t& set, bool onlyEnabled) {
    // The order of the lines is the order of the messages, since only the first failure is
    // returned. With subgroup_length 0.5 and its box ticked, the answer is
    // "dcd_err_subgroup_length"; with the box off and onlyEnabled set, the check goes on to the
    // next limit.
    const Limit_s limits[] = {{set.subgroup_length, 1, set.subgroup_length_en, "dcd_err_subgroup_length"},
                              {set.subgroup_distance, 1, set.subgroup_distance_en, "dcd_err_subgroup_distance"},
                              {set.base_forward_offset, 1, set.base_forward_offset_en, "dcd_err_base_forward_offset"},
                              {set.recogn_dist, 1, set.recogn_dist_en, "dcd_err_recogn_dist"}};
    return firstBelow(limits, onlyEnabled);
}

void gr_dcd_get_from_drawing(gr_dcd_at_t& set, const drDrawing_s& drawing) {
    // Clearing first means that members which the library has no value for don't keep those of an
    // earlier drawing.
    grClearRecord(set);
    gr_values_from_library(set, drawing.dimensioning);
    gr_mark_at_t& mark = set.RebarDimensionMark;  // looks as the dimensions do
    const drDimensionSettings_s& dimensions = drawing.dimensions;
    // Index 3 of the stored contents belongs to ContentString4, the content for bars. The library
    // record holds only a number for it, which is turned into text here.
    grSetText(mark.ContentString4, drawings::Drawings_i::Get()->GetStoredText(drawing.dimensioning.RebarDimensionMark.content[3]));
    grSetText(mark.FontAttr.font_name, dimensions.FontName);
    mark.FontAttr.height = dimensions.dim_text_height;
    mark.FontAttr.text_colour = mark.FrameAttr.line_colour = dimensions.dim_text_colour;
    // A drawing with frame 0 is shown as frame type 1, as the dialog has no 0.
    mark.FrameAttr.frame_type = dimensions.dim_frame ? dimensions.dim_frame : 1;
    // Frame type and line colour are held twice in the mark, so both copies must get the same
    // values.
    mark.frame_type = mark.FrameAttr.frame_type;
    mark.line_colour = mark.FrameAttr.line_colour;
}

void gr_dcd_put_to_drawing(const gr_dcd_at_t& set, drDrawing_s& drawing) {
    gr_values_to_library(set, drawing.dimensioning);
    // The mark needs its own transfer, because its contents are texts in the set but numbers in
    // the drawing.
    gr_mark_to_library(set.RebarDimensionMark, drawing.dimensioning.RebarDimensionMark, grMarkKind_e::reinforcement);
}

void gr_dcd_modify_drawing(uint64_t& changes, drDrawing_s& drawing, const gr_dcd_at_t& edited) {
    drPartDimensioning_s& dimensioning = drawing.dimensioning;
    // Each pair names a check box and the fields that go with it, needed where the names don't
    // match one to one: DimensionGrouping_en stands for twelve fields. A result that isn't empty
    // means that at least one value changed.
    bool isChanged =
        !gr_modify_library(edited, dimensioning, 0,
                           {{"RebarDimTagMarkLocation_en", {"RebarDimensionTagMarkLocation"}},
                            {"CloseDimOnBindingGeometry_en", {"CloseRebarDimMarkToFather"}},
                            {"AutomaticTagging_en", {"DisplayTags", "IncludePartCountInTag", "DontDisplayMarksForGroupedItems"}},
                            {"DimensionGrouping_en",
                             {"ActivatePartGrouping", "ActivateBoltGrouping", "ActivateComponentGrouping", "ActivateCutsShapesGrouping",
                              "aPartGroupingElements", "aBoltGroupingElements", "aComponentGroupingElements", "aCutsShapesGroupingElements",
                              "MinNumberForParts", "MinNumberForBolts", "MinNumberForComponents", "MinNumberForCutsShapes"}},
                            {"StraightDimensionsAttribute_en", {"aStraightDimensionsAttributeName"}},
                            {"AngleDimensionsAttribute_en", {"aAngleDimensionsAttributeName"}},
                            {"CheckDimensionsAttribute_en", {"aCheckDimensionsAttributeName"}},
                            {"", {"DimTypeInXDirection", "USAbsoluteArrowShape", "LevelArrowShape"}}})  // only new drawings take them
             .empty();
    int32_t& content = dimensioning.RebarDimensionMark.content[3];
    drawings::Drawings_i& library = *drawings::Drawings_i::Get();
    // The mark content is compared as text, because the drawing holds just its number. An equal
    // text is not stored again and doesn't count as a change.
    if (edited.RebarDimensionMark_en && library.GetStoredText(content) != edited.RebarDimensionMark.ContentString4) {
        content = library.StoreText(content, edited.RebarDimensionMark.ContentString4);
        isChanged = true;
    }
    // Bits are only added, so changes found by earlier calls with the same mask are kept.
    if (isChanged) changes |= bit(0);
}

// How dimensions look
// ------------------------------------------------------------------------------------------------------------------------------

const char* gr_dd_check_attributes(const gr_dd_at_t& set, bool onlyEnabled, const char* parentDialog) {
    // The least values differ: a text height of 0.5 is refused, while an arrow of 0.5 passes, as
    // its limit is 0.1.
    const Limit_s limits[] = {{set.dim_text_height, 1, set.dim_height_en, "dd_err_dim_text_height"},
                              {set.dim_arrow_height, 0.1, set.dim_arrow_height_en, "err_arrow_height"},
                              {set.dim_arrow_width, 0.1, set.dim_arrow_width_en, "err_arrow_width"}};
    const Limit_s sideMark[] = {{set.PlateSideMarkSize, 0.001, set.PlateSideMarkSize_en, "PlateSideMarkSizeIsNegative"}};
    const char* message = firstBelow(limits, onlyEnabled);
    // The side mark isn't checked under "gdraw_dial". Without a parent dialog it is checked.
    const bool hasSideMarks = !parentDialog || std::string_view(parentDialog) != "gdraw_dial";
    // A message found earlier wins. If there is none and side marks don't count, the null message
    // is returned as it is.
    return message || !hasSideMarks ? message : firstBelow(sideMark, onlyEnabled);
}

const char* gr_ddpl_check_attributes(const gr_ddpl_at_t& set, bool onlyEnabled) {
    const Limit_s limits[] = {{set.dim_freepl_min, 1, set.dim_freepl_min_en, "dd_err_dim_freepl_min"}};
    return firstBelow(limits, onlyEnabled);
}

void gr_dd_get_from_drawing(gr_dd_at_t& set, const drDrawing_s& drawing) {
    // These are put aside because the transfer below may overwrite them, while the drawing has no
    // say in them; they are put back right after it.
    const int types[] = {set.radius_dim_type, set.curved_radial_dim_type, set.MainType};  // of the dialog alone
    gr_values_from_library(set, drawing.dimensions);
    set.radius_dim_type = types[0];
    set.curved_radial_dim_type = types[1];
    set.MainType = types[2];
    // The placing lies in a record of its own within the set and is filled separately.
    gr_ddpl_get_from_drawing(set.dimpl, drawing);
}

void gr_ddpl_get_from_drawing(gr_ddpl_at_t& set, const drDrawing_s& drawing) {
    set.dim_freepl_min = drawing.dimensions.placing.min;
    set.dim_freepl_margin = drawing.dimensions.placing.margin;
}

void gr_dd_put_to_drawing(const gr_dd_at_t& set, drDrawing_s& drawing) {
    gr_values_to_library(set, drawing.dimensions);
    // The two distances have other names and another nesting in the drawing, so they are copied by
    // hand, the reverse of gr_ddpl_get_from_drawing.
    drawing.dimensions.placing.min = set.dimpl.dim_freepl_min;
    drawing.dimensions.placing.margin = set.dimpl.dim_freepl_margin;
}

void gr_dd_modify_drawing(uint64_t& changes, drDrawing_s& drawing, const gr_dd_at_t& edited) {
    // Changes of these names set bit 0, the bit that gr_dcd_modify_drawing uses too. Other names
    // set bit 10, on which the existing dimensions are given the new look.
    constexpr std::string_view ofDrawing[] = {"dim_type", "dim_type_x", "ReferenceDimensionColor", "ReferenceTextColor",
                                              "ReferenceTextHeight"};
    for (const std::string_view name : gr_modify_library(edited, drawing.dimensions, grSeenDifference,
                                                         {{"dim_line_en", {"dim_line_colour"}},
                                                          {"dim_text_en", {"dim_text_colour"}},
                                                          {"dim_height_en", {"dim_text_height"}},
                                                          {"", {"radius_dim_type", "curved_radial_dim_type", "MainType"}}}))
        changes |= bit(std::ranges::count(ofDrawing, name) ? 0 : 10);
    // Placing passes two gates: this box for the whole group, then the boxes of the single
    // distances inside.
    if (edited.dim_place_en) gr_ddpl_modify_drawing(changes, drawing, edited.dimpl);
}

void gr_ddpl_modify_drawing(uint64_t& changes, drDrawing_s& drawing, const gr_ddpl_at_t& edited) {
    drPlacing_s& placing = drawing.dimensions.placing;
    // The old values are kept for comparison, so a ticked box with an unchanged distance doesn't
    // set bit 11 and so doesn't cause all dimensions to be placed anew.
    const drPlacing_s before = placing;
    if (edited.dim_freepl_min_en) placing.min = edited.dim_freepl_min;
    if (edited.dim_freepl_margin_en) placing.margin = edited.dim_freepl_margin;
    if (placing != before) changes |= bit(11);
}

void gr_dd_update_drawing_dimensions(uint64_t changes, const drDimensionSettings_s& settings) {
    // Bits other than 10 and 11 don't concern existing dimensions, so the walk through the drawing
    // is spared.
    if (!(changes & (bit(10) | bit(11)))) return;
    drawings::Drawings_i& library = *drawings::Drawings_i::Get();
    constexpr int dimensions = 256;
    for (const int id : library.GetObjectIds(dimensions)) {
        // Must stay alive for the whole round, because the pointer to the dimension is taken from
        // it.
        const auto object = library.GetObjectById(id);
        auto* dimension = dynamic_cast<drDimensionBase_c*>(object.get());
        // Objects that aren't dimensions give null in the cast and are skipped, as are dimensions
        // that are no longer valid.
        if (!dimension || !dimension->IsValid()) continue;
        drDimension_s& d = dimension->Dimension();
        if (changes & bit(10)) {
            // Angles have a precision and format of their own in the settings; the other types
            // share the general ones.
            const bool isAngle = d.main_type == angle;
            d.line_colour.Take(settings.dim_line_colour);
            d.text_colour.Take(settings.dim_text_colour);
            d.text_height.Take(settings.dim_text_height);
            d.precision.Take(isAngle ? settings.AnglePrecision : settings.dim_precision);
            d.format.Take(isAngle ? settings.AngleFormat : settings.dim_format);
            d.units.Take(settings.dim_units);
            d.frame.Take(settings.dim_frame);
            d.text_on_line.Take(settings.dim_text_on_line);
            d.arrow_shape.Take(settings.dim_arrow_shape);
            d.arrow_height.Take(settings.dim_arrow_height);
            d.arrow_width.Take(settings.dim_arrow_width);
            d.font.Take(settings.FontName);
            // Only angles take their sub-type from the settings. The other dimensions keep theirs.
            if (isAngle) d.sub_type.Take(settings.angle_dim_type);
            d.triangle = settings.TriangleBaseLength;
            d.spacing = settings.DimensionLinesSpacing;
            d.short_dimension = settings.short_dim_type == 1;
            d.grouping = settings.UseDigitGrouping != 0;
            // One setting becomes two flags: 0 sets neither, 1 the first only and 2 both.
            // gr_dim_from_dimension puts them together again.
            d.short_extension = settings.ShortExtensionLine == 1 || settings.ShortExtensionLine == 2;
            d.short_extension2 = settings.ShortExtensionLine == 2;
            d.side_mark = settings.PlateSideMarkType;
            d.side_colour = settings.PlateSideMarkColor;
            d.side_size = settings.PlateSideMarkSize;
            d.side_offset = settings.PlateSideMarkOffset;
            d.exaggeration = settings.Exaggeration;
            d.exaggeration_direction = settings.ExaggerationDirection;
            d.exaggeration_origin = settings.ExaggerationOrigin;
            d.exaggeration_width = settings.ExaggerationWidth;
            d.exaggeration_position = settings.ExaggerationPosition;
            d.exaggeration_height = settings.ExaggerationHeight;
        }
        // Independent of the look above: with bit 11 alone only the two distances change and
        // colours or heights set by hand stay.
        if (changes & bit(11)) {
            d.placing.min = settings.placing.min;
            d.placing.margin = settings.placing.margin;
        }
        // Called once after both parts, so a dimension with changes of look and placing is
        // modified a single time.
        dimension->Modify();
    }
    constexpr int sets = 257;
    // Comes after the loop, so that places are sought when each dimension already has its new
    // distances. A change of look alone doesn't move anything.
    if (changes & bit(11)) library.FreePlace(false, {{0, 0, sets}});
}

// Single dimensions
// -----------------------------------------------------------------------------------------------------------------------------------

void gr_dim_from_dimension(gr_dim_at_t& set, const drDimension_s& dimension, const grclaDimensionSetBase_c* owner) {
    visitAlike([&](auto inSet, auto inDimension, auto) {
        using Value_t = std::remove_reference_t<decltype(set.*inSet)>;
        // The explicit cast turns the dimension's type into that of the set, for instance a bool
        // into a number.
        set.*inSet = Value_t(dimension.*inDimension);
    });
    // The sub-type goes into the field of its main type: 3 fills angle_dim_type, 4
    // radius_dim_type, and 1, 2 and 5 fill dim_type. The other fields keep what they had.
    set.MainType = dimension.main_type;
    (dimension.main_type == angle    ? set.angle_dim_type
     : dimension.main_type == radius ? set.radius_dim_type
                                     : set.dim_type) = dimension.sub_type;
    if (dimension.main_type == curved) set.curved_radial_dim_type = dimension.radial;
    set.short_dim_type = dimension.short_dimension;
    // Gives 0 without short extensions, 1 with the first flag only and 2 with both. The second
    // flag alone counts as 0.
    set.ShortExtensionLine = dimension.short_extension ? 1 + dimension.short_extension2 : 0;
    grSetText(set.FontName, dimension.font.value);
    set.TagRotationFlags = int(dimension.tag_rotation);
    grSetText(set.aExcludePartsFilter, drawings::Drawings_i::Get()->GetStoredText(dimension.exclude_filter));
    // A tag with mark content gets an empty text here. So gr_dimension_marks_from_dimension has to
    // run after this function, or its label would be wiped out.
    visitTags(dimension, [&](auto inSet, const drTag_s& tag, auto) { grSetText(set.*inSet, tag.kind == plainText ? tag.text : ""); });
    if (owner) {
        // Grouping marks belong to the whole set but are shown in the place of the right upper
        // tag. This must follow visitTags, which would otherwise overwrite the label.
        if (owner->GetGroupingMark()) grSetText(set.aRightUpperTag, diaGetLabelText("albl__Grouping_mark__"));
        set.UpdateDimensionGrouping = owner->GetUpdateGrouping();
        set.EnableTagItemCount = owner->GetItemCount();
    }
    gr_dimpl_from_dimension(set.dimpl, dimension);
}

// Boxes are only cleared and never ticked, so the caller must start with those ticked that may
// stay so. An empty line or a single dimension changes nothing.
void gr_untick_where_dimensions_differ(gr_dim_at_t& set, std::span<const drDimension_s> line) {
    if (line.empty()) return;
    const drDimension_s& first = line.front();
    // Comparing with the first one is enough: if all equal it, they equal each other.
    for (const drDimension_s& other : line.subspan(1)) {
        visitAlike([&](auto, auto inDimension, auto enable) {
            if (other.*inDimension != first.*inDimension) set.*enable = 0;
        });
        if (other.prefix != first.prefix) set.Prefix_en = 0;
        if (other.postfix != first.postfix) set.Postfix_en = 0;
        // Of the seven tags only the lower middle one is compared. The left and right ones stand
        // at the ends of the set, so they may well differ within a line.
        if (other.tags[3] != first.tags[3]) set.MiddleLowerTag_en = 0;
    }
}

// The owner may be null for a dimension without a set; what belongs to the whole set is then left
// out. Without onlyEnabled all check boxes count as ticked.
void gr_dim_to_dimension(const gr_dim_at_t& set, drDimension_s& dimension, grclaDimensionSetBase_c* owner, bool onlyEnabled) {
    const auto isWanted = [onlyEnabled](int enable) { return enable || !onlyEnabled; };
    if (isWanted(set.dim_place_en)) gr_dimpl_to_dimension(set.dimpl, dimension, onlyEnabled);

    // A sub-type with this bit is not replaced: 0x81 stays while 0x01 takes the value of the set.
    // The owner isn't changed then either, so both stay in agreement.
    constexpr int keepsType = 0x80;
    switch (dimension.main_type) {
        case straight:
        case straight2:
            if (!isWanted(set.dim_type_en) || dimension.sub_type & keepsType) break;
            dimension.sub_type = set.dim_type;
            if (owner) owner->SetSubType(set.dim_type);
            break;
        case angle:
            if (isWanted(set.angle_dim_type_en)) dimension.sub_type = set.angle_dim_type;
            break;
        case radius:
            if (isWanted(set.radius_dim_type_en)) dimension.sub_type = set.radius_dim_type;
            break;
        case curved:
            // Either box is enough to write the sub-type, since a curved dimension is described by
            // dim_type and the radial switch together.
            if (isWanted(set.dim_type_en) || isWanted(set.curved_radial_dim_type_en)) dimension.sub_type = set.dim_type;
            if (isWanted(set.curved_radial_dim_type_en)) dimension.radial = set.curved_radial_dim_type == 1;
            break;
    }
    visitAlike([&](auto inSet, auto inDimension, auto enable) {
        if (isWanted(set.*enable)) dimension.*inDimension = set.*inSet;
    });
    const std::string_view groupingMark = diaGetLabelText("albl__Grouping_mark__");  // a switch of the whole set, no text
    // The label turns the grouping mark on, and a different text in a wanted field turns it off.
    if (owner && isWanted(set.RightUpperTag_en)) owner->SetGroupingMark(set.aRightUpperTag == groupingMark);
    visitTags(dimension, [&](auto inSet, drTag_s& tag, auto enable) {
        // The label of the grouping mark must not become the text of a tag, and a mark content is
        // not replaced by text. Turning a mark back into text is the work of
        // gr_dimension_marks_to_dimension.
        if (!isWanted(set.*enable) || tag.kind > plainText || set.*inSet == groupingMark) return;  // mark contents stay
        tag.text = set.*inSet;
        // An empty text sets the kind back to 0, so no empty plain text is kept.
        tag.kind = tag.text.empty() ? 0 : plainText;
    });
    if (isWanted(set.ExcludePartsFilter_en)) {
        const std::string_view filter = set.aExcludePartsFilter;
        // The dialog shows a translated word where there is no filter. It is stored as an empty
        // text, so the drawing doesn't depend on the language in which it was edited.
        const bool isNone = filter == diaGetLabelText("albl_None");
        dimension.exclude_filter =
            drawings::Drawings_i::Get()->StoreText(dimension.exclude_filter, isNone ? std::string() : std::string(filter));
    }
    if (isWanted(set.short_dim_type_en)) dimension.short_dimension = set.short_dim_type == 1;
    if (isWanted(set.FontName_en)) dimension.font = std::string(set.FontName);
    if (isWanted(set.ShortExtensionLine_en)) {
        // Splits the number again: 2 sets both flags, 1 the first only, and other values clear
        // both.
        dimension.short_extension = set.ShortExtensionLine == 1 || set.ShortExtensionLine == 2;
        dimension.short_extension2 = set.ShortExtensionLine == 2;
    }
    if (!owner) return;
    if (isWanted(set.UpdateDimensionGrouping_en)) {
        // Kept both in the dimension and in its set, and written together so that they don't drift
        // apart.
        dimension.update_grouping = set.UpdateDimensionGrouping != 0;
        owner->SetUpdateGrouping(dimension.update_grouping);
    }
    if (isWanted(set.EnableTagItemCount_en)) owner->SetItemCount(set.EnableTagItemCount != 0);
}

void gr_dimpl_from_dimension(gr_dimpl_at_t& set, const drDimension_s& dimension) {
    // Either a placing mode or the fixed flag makes the dialog show fixed placing, so a mode other
    // than 0 and 1 comes out as 1.
    set.dim_placing_mode = dimension.placing.mode || dimension.fixed;
    // Bit 1 of sides is the positive side and bit 2 the negative one; sides of 3 tick both. The
    // negative field gets the masked bit, so it must be tested for not being zero and not for
    // being 1.
    set.negative = dimension.sides & 2;
    set.positive = dimension.sides & 1;
    set.dim_freepl_min = dimension.placing.min;
    set.dim_freepl_margin = dimension.placing.margin;
}

void gr_dimpl_to_dimension(const gr_dimpl_at_t& set, drDimension_s& dimension, bool onlyEnabled) {
    const auto isWanted = [onlyEnabled](int enable) { return enable || !onlyEnabled; };
    if (isWanted(set.dim_placing_en)) {
        // A curved dimension gets mode 1 whatever the dialog says. The fixed flag follows from the
        // mode and must be set after it.
        dimension.placing.mode = dimension.main_type == curved ? 1 : set.dim_placing_mode;
        dimension.fixed = dimension.placing.mode != 0;
    }
    // A positive of 3 already means both sides and needs no negative. Otherwise the two are
    // joined: positive 1 with negative 0 gives 1, positive 0 with negative 2 gives 2, and both
    // give 3.
    if (isWanted(set.dim_direct_en)) dimension.sides = set.positive == 3 ? 3 : (set.positive ? 1 : 0) | (set.negative ? 2 : 0);
    if (isWanted(set.dim_freepl_min_en)) dimension.placing.min = set.dim_freepl_min;
    if (isWanted(set.dim_freepl_margin_en)) dimension.placing.margin = set.dim_freepl_margin;
}
