#include "openapi/drawings/dimension_records.h"

#include <algorithm>
#include <ranges>

#include "base/attributes/attribute_lists.h"
#include "base/kit/dialog_kit_helpers.h"
#include "openapi/drawings/mark_elements.h"

namespace {

template <class T>
void setPositive(double value, drOwn<T>& own) {  // a height of nothing is none
    if (value > 0) dotGrSetOwn(value, own);
}

}  // namespace

// --- Looks -------------------------------------------------------------------------------------------------

void dotGrTellDimensionLooks(const drDimension_s& d, dotGrDimensionLooks_t& out) {
    constexpr int bothEnds = 3;
    out.arrow = {bothEnds, d.arrow_shape, d.arrow_height, d.arrow_width};
    out.lineColour = d.line_colour;
    out.precision = d.precision;
    out.format = d.format;
    out.units = d.units;
    out.groupsDigits = d.grouping;
    out.placingMode = d.placing.mode;
    out.sides = d.sides;
    out.margin = d.placing.margin;
    out.minimum = d.placing.min;
    out.font = dotGrFontToDotNet(drFont_c(drFont_s{d.font, d.text_colour, d.text_height}));
    out.frame = d.frame;
    out.textOnLine = d.text_on_line;
}

bool dotGrTakeDimensionLooks(const dotGrDimensionLooks_t& from, drDimension_s& d) {
    const double numbers[] = {from.arrow.height, from.arrow.width, from.margin, from.minimum, from.font.height};
    if (!dotAreNumbers(numbers)) return false;
    constexpr int arrows = 7;
    dotGrSetOwn(from.arrow.type >= 0 && from.arrow.type < arrows ? from.arrow.type : 0, d.arrow_shape);
    setPositive(from.arrow.height, d.arrow_height);
    setPositive(from.arrow.width, d.arrow_width);
    dotGrSetOwn(from.lineColour, d.line_colour);
    dotGrSetOwn(from.precision, d.precision);
    dotGrSetOwn(from.format, d.format);
    dotGrSetOwn(from.units, d.units);
    d.grouping = from.groupsDigits != 0;
    d.placing.mode = from.placingMode;
    d.sides = from.sides;
    d.placing.margin = from.margin;
    d.placing.min = from.minimum;
    dotGrSetOwn(from.font.colour, d.text_colour);
    setPositive(from.font.height, d.text_height);
    if (from.font.name[0]) dotGrSetOwn(dotGrFontFromDotNet(from.font).Record().FontName, d.font);
    dotGrSetOwn(from.frame, d.frame);
    dotGrSetOwn(from.textOnLine, d.text_on_line);
    return true;
}

void dotGrReadDimensionAttributes(const drDimension_s& d, dotGrDimensionAttributes_t& out) {
    dotGrTellDimensionLooks(d, out);
    out.minimumToCombine = d.min_combine;
    out.combine = d.combine;
    out.type = d.sub_type;
    out.shortExtensions = !d.short_extension ? 0 : d.short_extension2 ? 2 : 1;
    out.isShort = d.short_dimension;
    out.updatesGrouping = d.update_grouping;
    const std::string filter = dotGrLibrary().GetStoredText(d.exclude_filter);
    dotWrite(out.excludeFilter, filter.empty() ? std::string(diaGetLabelText("albl_None")) : filter);
    out.exaggeration = dotGrReadExaggeration(d);
}

bool dotGrWriteDimensionAttributes(const dotGrDimensionAttributes_t& from, drDimension_s& d) {
    if (!dotAreNumbers({&from.exaggeration.width, 3}) || !dotGrTakeDimensionLooks(from, d)) return false;
    d.min_combine = from.minimumToCombine;
    d.combine = from.combine == 1 || from.combine == 2 ? from.combine : 0;
    dotGrSetOwn(from.type, d.sub_type);
    d.short_extension = from.shortExtensions == 1 || from.shortExtensions == 2;
    d.short_extension2 = from.shortExtensions == 2;
    d.short_dimension = from.isShort != 0;
    d.update_grouping = from.updatesGrouping != 0;
    return dotGrWriteExaggeration(from.exaggeration, d);
}

void dotGrGiveLooks(grclaDimensionSetBase_c& set, const std::string& file, const drDimension_s& looks) {
    if (drStraightDimension_c unused; !file.empty()) dotGrLibrary().GetDimensionCreator()->LoadAttributes(file, unused, &set);
    set.SetSubType(looks.sub_type);
    set.Modify();
    for (const int id : set.GetDimensions())
        if (const auto dimension = dotGrLibrary().GetDimension(id)) {
            dimension->SetAttributes(looks);
            dimension->Modify();
        }
}

dotGrExaggeration_t dotGrReadExaggeration(const drDimension_s& d) {
    const bool isDirection = d.exaggeration_direction >= 0 && d.exaggeration_direction <= 2;
    const bool isOrigin = d.exaggeration_origin == 0 || d.exaggeration_origin == 1;
    qzAssert(isDirection, "!\"ConvertExaggerationDirectionToDotNet: Unexpected value encountered.\"");
    qzAssert(isOrigin, "!\"ConvertExaggerationOriginToDotNet: Unexpected value encountered.\"");
    return {d.exaggeration != 0,
            isDirection ? d.exaggeration_direction + 1 : 3,
            isOrigin ? d.exaggeration_origin + 1 : 1,
            0,
            d.exaggeration_width,
            d.exaggeration_position,
            d.exaggeration_height};
}

bool dotGrWriteExaggeration(const dotGrExaggeration_t& from, drDimension_s& d) {
    if (!dotAreNumbers({&from.width, 3})) return false;
    const bool isDirection = from.direction >= 1 && from.direction <= 3, isOrigin = from.origin == 1 || from.origin == 2;
    qzAssert(isDirection, "!\"ConvertExaggerationDirectionFromDotNet: Unexpected value encountered.\"");
    qzAssert(isOrigin, "!\"ConvertExaggerationOriginFromDotNet: Unexpected value encountered.\"");
    d.exaggeration = from.isOn != 0;
    d.exaggeration_direction = isDirection ? from.direction - 1 : 2;
    d.exaggeration_origin = isOrigin ? from.origin - 1 : 0;
    d.exaggeration_width = from.width;
    d.exaggeration_position = from.position;
    d.exaggeration_height = from.height;
    return true;
}

// --- Parts that a dimension leaves out ---------------------------------------------------------------------

std::vector<std::string> dotGrExcludeFilterNames() {
    std::vector<std::string> names = ListAttributeFilesToVector(".vf");
    std::erase_if(names, [](const std::string& name) { return name.find_first_not_of(' ') == name.npos; });
    names.insert(names.begin(), diaGetLabelText("albl_None"));
    return names;
}

void dotGrWriteExcludeFilter(const char (&field)[255], drDimension_s& d) {
    const std::vector<std::string> names = dotGrExcludeFilterNames();
    const std::string name = dotRead(field);
    const bool isChosen = std::find(names.begin() + 1, names.end(), name) != names.end();
    d.exclude_filter = dotGrLibrary().StoreText(d.exclude_filter, isChosen ? name : "");
}

// --- Tags --------------------------------------------------------------------------------------------------

namespace {
enum TagKind_e { NOTHING, PLAIN_TEXT, MARK };
}

std::vector<dotGrMarkElement_t> dotGrReadDimensionTag(const drDimensionBase_c& dimension, int place) {
    const drTag_s tag = dimension.GetTag(place);
    if (tag.kind != PLAIN_TEXT || tag.text.empty()) return dotGrMarkContentToElements(dotGrLibrary().GetStoredText(tag.content));
    const drDimension_s& d = dimension.Dimension();
    dotGrMarkElement_t element{};
    element.kind = 1;
    dotWrite(element.text, tag.text);
    element.font.colour = d.text_colour;
    element.font.height = d.text_height;
    dotWrite(element.font.name, d.font.value);
    return {element};
}

bool dotGrWriteDimensionTag(const std::vector<dotGrMarkElement_t>& elements, drDimensionBase_c& dimension, int place) {
    drTag_s tag = dimension.GetTag(place);
    const std::string before = dotGrLibrary().GetStoredText(tag.content);
    std::string content = before;
    if (!dotGrElementsToMarkContent(elements, content)) return false;
    if (tag.kind != PLAIN_TEXT && content == before) return true;  // those of other kinds stay what they are
    tag.content = dotGrLibrary().StoreText(tag.content, content);
    tag.text.clear();
    tag.kind = content.empty() ? NOTHING : MARK;
    return dimension.SetTag(place, tag);
}

bool dotGrPopTags(std::span<const int> order, dotGrDimensionTags_t& tags) {
    return std::ranges::all_of(order, [&](int place) { return dotGrPopMarkElementList(tags[size_t(place)]); });
}

void dotGrPushTags(std::span<const int> order, const dotGrDimensionTags_t& tags) {  // the list pushed last is fetched first
    for (const int place : order | std::views::reverse) dotGrPushMarkElementList(tags[size_t(place)]);
}
