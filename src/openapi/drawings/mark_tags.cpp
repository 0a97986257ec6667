/*
 * Carries the five tags of a mark or view label between the client's records and the core's
 * drContent_s, in both directions. Attributes go field by field through the converters, which
 * shift a code or look it up in a table and assert when it is unknown. Texts travel as lists of
 * elements, one list for each tag, and are built from the tag's text or merged into it. Index 0 is
 * A1 on both sides, so the arrays must keep the same order.
 */
#include "openapi/drawings/mark_tags.h"

#include <algorithm>
#include <utility>

#include "openapi/drawings/object_handler.h"

// --- Codes -------------------------------------------------------------------------------------------------

namespace {

// none marks a place where a type has no symbol. It must stay negative, as the search by symbol
// leaves negative numbers out.
constexpr int none = -1, unset = 255;

struct Symbol_s {
    int type, symbols[4];  // by place
    const char* problem = "!\"dotGrConvertViewMarkSymbolTypeToCore: Unknown enumerator.\"";
};
// The four numbers follow the order of dotGrSymbolPlace_e: type 101 is 184 at the start of a
// section, 183 at its end and nothing elsewhere. Rows without a text of their own keep the general
// one.
constexpr Symbol_s symbols[] = {
    {1, {0, 0, 0, 0}},
    {2, {161, none, none, 145}, "!\"ConvertCircularSymbolToCore: Unknown enumerator.\""},
    {3, {162, none, none, 146}, "!\"ConvertSlashedCircularSymbolToCore: Unknown enumerator.\""},
    {4, {1000, 1000, 1000, 1000}},
    {101, {none, 184, 183, none}, "!\"ConvertSectionMarkTrianglesShapeToCore: Unknown enumerator.\""},
    {102, {185, 185, 185, 185}},
    {103, {none, 180, 179, none}, "!\"ConvertSectionMarkHalfArrowShapeToCore: Unknown enumerator.\""},
    {104, {none, 182, 181, none}, "!\"ConvertSectionMarkFlatConnectorShapeToCore: Unknown enumerator.\""},
    {105, {178, 178, 178, 178}},
    {106, {177, 177, 177, 177}},
    {107, {186, 186, 186, 186}},
    {108, {187, 187, 187, 187}},
};

// The bounds belong to the side the code comes from, as it is tested before it is shifted:
// location 6 becomes 5, while 7 raises the assertion and gives otherwise.
int shifted(int code, int first, int last, int by, int otherwise, const char* problem) {
    return qzAssert(code >= first && code <= last, problem) ? code + by : otherwise;
}

}  // namespace

int dotGrConvertViewMarkSymbolTypeToCore(int type, dotGrSymbolPlace_e place) {
    const auto found = std::ranges::find(symbols, type, &Symbol_s::type);
    const bool isKnown = found != std::end(symbols) && found->symbols[place] != none;
    // A type that isn't in the table has no row to take a text from, so the first row lends the
    // general one. Both failures give 0, which is also the symbol of type 1.
    return qzAssert(isKnown, found == std::end(symbols) ? symbols[0].problem : found->problem) ? found->symbols[place] : 0;
}
int dotGrConvertViewMarkSymbolTypeToDotNet(int symbol) {
    // Without the test for negative numbers, -1 would match the empty places and be told as type
    // 2. The place is lost on this way: 183 and 184 both become 101.
    const auto found =
        std::ranges::find_if(symbols, [=](const Symbol_s& each) { return symbol >= 0 && std::ranges::count(each.symbols, symbol); });
    const bool isKnown = qzAssert(found != std::end(symbols), "!\"dotGrConvertViewMarkSymbolTypeToDotNet: Unknown enumerator.\"");
    return isKnown ? found->type : 0;
}

int dotGrConvertViewMarkTagLocationToCore(int code) {
    return shifted(code, 1, 6, -1, 0, "!\"dotGrConvertViewMarkTagLocationToCore: Unknown enumerator.\"");
}
// The fallback 0 lies outside the client's 1 to 6, unlike those of rotation and showOn, which fall
// back to the valid code 1.
int dotGrConvertViewMarkTagLocationToDotNet(int code) {
    return shifted(code, 0, 5, 1, 0, "!\"dotGrConvertViewMarkTagLocationToDotNet: Unknown enumerator.\"");
}
int dotGrConvertViewMarkTagRotationToCore(int code) {
    return shifted(code, 1, 4, -1, 0, "!\"dotGrConvertViewMarkTagRotationToCore: Unknown enumerator.\"");
}
int dotGrConvertViewMarkTagRotationToDotNet(int code) {
    return shifted(code, 0, 3, 1, 1, "!\"dotGrConvertViewMarkTagRotationToDotNet: Unknown enumerator.\"");
}
int dotGrConvertViewMarkTagShowOnToCore(int code) {
    return shifted(code, 1, 3, -1, 0, "!\"dotGrConvertViewMarkTagShowOnToCore: Unknown enumerator.\"");
}
int dotGrConvertViewMarkTagShowOnToDotNet(int code) {
    return shifted(code, 0, 2, 1, 1, "!\"dotGrConvertViewMarkTagShowOnToDotNet: Unknown enumerator.\"");
}
int ConvertTextAlignmentToCore(int code) { return shifted(code, 0, 2, 0, unset, "!\"ConvertTextAlignmentToCore: Unknown enumerator.\""); }
int ConvertTextAlignmentToDotNet(int code) { return shifted(code, 0, 2, 0, 1, "!\"ConvertTextAlignmentToDotNet: Unknown enumerator.\""); }

// --- Places ------------------------------------------------------------------------------------------------

namespace {

drContentItem_c item(const drContent_s& tag) { return drContentItem_c(const_cast<drContent_s*>(&tag)); }  // only to read

Vector_c offsetOf(const drContent_s& tag) { return {tag.HorizontalOffset, tag.VerticalOffset, 0}; }
void setOffset(const Vector_c& offset, drContentItem_c& tag) {
    // Reads x and y as two doubles in a row; z is not used. If they fail the check the tag keeps
    // its old offset, and the caller still writes its codes.
    if (dotAreNumbers({&offset.x, 2})) tag.SetOffsets(offset.x, offset.y);
}

}  // namespace

void dotGrReadMarkTagAttributes(const dotGrTags_t& tags, dotGrMarkTag_t (&out)[5]) {
    for (size_t i = 0; i < tags.size(); ++i) {
        const drContentItem_c tag = item(tags[i]);
        out[i].offset = offsetOf(tags[i]);
        out[i].location = dotGrConvertViewMarkTagLocationToDotNet(tag.GetPosition());
        out[i].showOn = dotGrConvertViewMarkTagShowOnToDotNet(tag.GetShowOn());
        out[i].rotation = dotGrConvertViewMarkTagRotationToDotNet(tag.GetRotation());
    }
}

void dotGrWriteMarkTagAttributes(const dotGrMarkTag_t (&from)[5], dotGrTags_t& tags) {
    for (size_t i = 0; i < tags.size(); ++i) {
        drContentItem_c tag(&tags[i]);
        setOffset(from[i].offset, tag);
        tag.SetPosition(dotGrConvertViewMarkTagLocationToCore(from[i].location));
        tag.SetShowOn(dotGrConvertViewMarkTagShowOnToCore(from[i].showOn));
        // The client's mark tag has no alignment to send, so whatever the tag had is replaced by
        // 255.
        tag.SetAlignment(unset);
        tag.SetRotation(dotGrConvertViewMarkTagRotationToCore(from[i].rotation));
    }
}

void dotGrReadViewTagAttributes(const dotGrTags_t& tags, dotGrViewTag_t (&out)[5]) {
    for (size_t i = 0; i < tags.size(); ++i) {
        const drContentItem_c tag = item(tags[i]);
        out[i].offset = offsetOf(tags[i]);
        out[i].location = dotGrConvertViewMarkTagLocationToDotNet(tag.GetPosition());
        out[i].alignment = ConvertTextAlignmentToDotNet(tag.GetAlignment());
    }
}

void dotGrWriteViewTagAttributes(const dotGrViewTag_t (&from)[5], dotGrTags_t& tags) {
    for (size_t i = 0; i < tags.size(); ++i) {
        drContentItem_c tag(&tags[i]);
        setOffset(from[i].offset, tag);
        tag.SetPosition(dotGrConvertViewMarkTagLocationToCore(from[i].location));
        // View tags have no showOn, so it is reset to 0, the core's code for both ends. Rotation
        // isn't in the record either, and is left as it was.
        tag.SetShowOn(0);
        tag.SetAlignment(ConvertTextAlignmentToCore(from[i].alignment));
    }
}

// --- Contents ----------------------------------------------------------------------------------------------

void dotGrReadMarkTagContents(int id, const dotGrTags_t& tags, dotGrMarkContent_t& out) {
    for (size_t i = 0; i < tags.size(); ++i) out[i] = dotGrMarkContentOf(id, item(tags[i]).GetText());
}

void dotGrWriteMarkTagContents(const dotGrMarkContent_t& from, dotGrTags_t& tags) {
    for (size_t i = 0; i < tags.size(); ++i) {
        drContentItem_c tag(&tags[i]);
        const std::string before = tag.GetText();
        // An empty list clears the text. Otherwise the conversion starts from the present text,
        // and if it fails this tag stays as it is while the others are still written.
        std::string content = from[i].empty() ? "" : before;
        if (!from[i].empty() && !dotGrElementsToMarkContent(from[i], content)) continue;
        if (content != before) tag.SetText(content);
    }
}

bool dotGrPopMarkContent(dotGrMarkContent_t& content) {
    bool areThere = true;
    // Goes from A5 back to A1, since the list sent last is popped first. The &= doesn't stop at a
    // missing list, so all five are popped.
    for (auto tag = content.rbegin(); tag != content.rend(); ++tag) areThere &= dotGrPopMarkElementList(*tag);
    return areThere;
}

void dotGrPushMarkContent(const dotGrMarkContent_t& content) {
    for (const auto& tag : content) dotGrPushMarkElementList(tag);
}
