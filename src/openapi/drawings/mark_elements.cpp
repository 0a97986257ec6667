#include "openapi/drawings/mark_elements.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "drawings/properties/marks/mark_catalogues.h"
#include "drawings/properties/marks/mark_contents.h"
#include "fundora/text.h"
#include "openapi/drawings/object_handler.h"
#include "plana/pullout.h"
#include "reports/content/content_attributes.h"

namespace {

constexpr int firstKind = 1, lastKind = 91;
bool isFrame(int kind) { return kind == MARK_FRAME_START || kind == MARK_FRAME_END; }
bool isText(int kind) { return kind == MARK_TEXT || kind == MARK_SYMBOL; }
bool isSign(int kind) { return kind == MARK_LINE_FEED || kind == MARK_BACK_SPACE || kind == MARK_SPACE; }
bool isMerge(int kind) { return kind >= MARK_BLOCK_PREFIX && kind <= MARK_GROUP_DISTANCES; }

// --- Pictures of bent bars ---------------------------------------------------------------------------------

using Words_t = decltype(drMarkElement_s::pullout);
constexpr std::pair<int, int> pictureTypes[] = {{0, 3}, {1, 0}, {2, 1}};  // .NET, library

void tellPicture(const drMarkElement_s& from, dotGrMarkElement_t& out) {
    const auto picture = std::bit_cast<drPullout_s>(from.pullout);
    out.scale = 1;
    out.isNaturalSize = picture.scaleType == PULLOUT_AS_IN_VIEW;
    if (picture.scaleType == PULLOUT_AS_IN_VIEW) out.scaleX = out.scaleY = 1;
    if (picture.scaleType == PULLOUT_SCALED) out.scaleX = out.scaleY = picture.scale;
    if (picture.scaleType == PULLOUT_SCALED_APART) {
        out.scaleX = picture.scaleX;
        out.scaleY = picture.scaleY;
    }
    const auto type = std::ranges::find(pictureTypes, picture.side, &std::pair<int, int>::second);
    out.pictureType = type == std::end(pictureTypes) ? picture.side : type->first;
    const int32_t values[] = {picture.exaggeration,  picture.endMarks,     picture.dimensions,
                              picture.bendingRadius, picture.bendingAngle, picture.gap2};
    std::ranges::copy(values, out.pictureValues);
    std::ranges::copy(picture.name, out.picture);
    out.font = dotGrFontToDotNet(drFont_c::Parse(from.font));
    out.font.colour = from.colour;
    out.font.height = from.height;
}

void takePicture(const dotGrMarkElement_t& from, drMarkElement_s& out) {
    const auto orOne = [](double scale) { return scale > 0.1 ? scale : 1.0; };
    drPullout_s picture{.scaleType = PULLOUT_AS_IN_VIEW, .side = from.pictureType};
    if (!from.isNaturalSize) {
        picture.scaleType = std::abs(from.scaleX - from.scaleY) <= 0.01 ? PULLOUT_SCALED : PULLOUT_SCALED_APART;
        if (picture.scaleType == PULLOUT_SCALED) picture.scale = orOne(from.scaleX);
        if (picture.scaleType == PULLOUT_SCALED_APART) {
            picture.scaleX = orOne(from.scaleX);
            picture.scaleY = orOne(from.scaleY);
        }
    }
    if (const auto type = std::ranges::find(pictureTypes, from.pictureType, &std::pair<int, int>::first); type != std::end(pictureTypes))
        picture.side = type->second;
    const auto& values = from.pictureValues;
    picture.exaggeration = values[0];
    picture.endMarks = values[1];
    picture.dimensions = values[2];
    picture.bendingRadius = values[3];
    picture.bendingAngle = values[4];
    picture.gap2 = values[5];
    dotWrite(picture.name, dotRead(from.picture));
    out.pullout = std::bit_cast<Words_t>(picture);
    out.font = dotGrFontFromDotNet(from.font).ToString();
}

// --- Elements ----------------------------------------------------------------------------------------------

bool isLength(const std::string& name) {
    std::string texts[3];
    int decimals = 0;
    return GetContentAttributeInfo(tools::AsciiUpper(name), texts, decimals) && texts[0] == "Length";
}

bool tellAttribute(const drMarkElement_s& from, dotGrMarkElement_t& out) {
    const std::string usual = GetMarkElementPropertyName(from.kind);
    const bool isJointName = from.kind == MARK_NAME && from.name == "JOINT_NAME";  // marks of connections offer it under that kind
    if (!from.name.empty() && from.name != usual && !isJointName) return false;
    const std::string name = isJointName ? from.name : usual;
    dotWrite(out.name, name);
    dotWrite(out.value, from.text);
    out.isLength = isLength(name);
    out.unit = from.unit;
    out.format = from.format;
    out.precision = from.precision;
    return true;
}

bool tell(const drMarkElement_s& from, dotGrMarkElement_t& out) {
    out.kind = from.kind;
    if (isSign(from.kind)) return true;
    if (from.kind == MARK_FRAME_END) {  // sent back without one, it would be left out
        out.frameType = from.frame_type;
        return true;
    }
    if (from.kind == MARK_FRAME_START) {
        out.frameType = from.frame_type;
        out.font.colour = from.colour;
        return true;
    }
    if (from.kind == MARK_TEMPLATE) {
        dotWrite(out.name, from.name);
        return true;
    }
    if (from.kind == MARK_PULLOUT) {
        tellPicture(from, out);
        return true;
    }
    out.font.colour = from.colour;
    out.font.height = from.height;
    dotWrite(out.font.name, from.font);
    if (isText(from.kind)) {
        dotWrite(out.text, from.text);
        return true;
    }
    if (from.kind == MARK_USER_ATTRIBUTE) {
        dotWrite(out.name, from.name);
        dotWrite(out.value, from.text);
        return true;
    }
    return tellAttribute(from, out);
}

class Reader_c {  // of a list of elements
public:
    explicit Reader_c(const std::string& before) : before(gr_mark_content_to_elements(before).value_or(grMarkElements_t())) {}

    void Add(const dotGrMarkElement_t& from) {
        if (isFrame(from.kind) && !from.frameType) return;
        drMarkElement_s& out = elements.emplace_back();
        out.kind = from.kind;
        const bool isKnown = from.kind >= firstKind && from.kind <= lastKind;
        if (!qzAssert(isKnown, "!\"ConvertFromDotElementsToMarkElements(): Illegal element type.\"") || isSign(from.kind)) return;
        if (from.kind == MARK_FRAME_END) return CloseFrame(out);
        out.colour = from.font.colour;
        if (from.kind == MARK_FRAME_START) {
            out.frame_type = from.frameType;
            out.pair = int(elements.size());
            frames.push_back(elements.size() - 1);
            return;
        }
        out.height = from.font.height;
        if (const std::string font = dotRead(from.font.name); !font.empty()) out.font = font;
        if (isText(from.kind)) out.text = dotRead(from.text);
        if (from.kind == MARK_PULLOUT) takePicture(from, out);
        if (isText(from.kind) || from.kind == MARK_PULLOUT) return;
        out.name = dotRead(from.name);
        if (from.kind == MARK_TEMPLATE || from.kind == MARK_USER_ATTRIBUTE) return;
        if (out.name.empty() || out.name == GetMarkElementPropertyName(from.kind)) out.name = gr_mark_element_property(from.kind);
        out.unit = from.unit;
        out.format = from.format;
        out.precision = from.precision;
        if (const auto old = std::ranges::find(before, from.kind, &drMarkElement_s::kind); isMerge(from.kind) && old != before.end())
            out.merge = old->merge;
    }

    grMarkElements_t elements;

private:
    void CloseFrame(drMarkElement_s& end) {
        if (!qzAssert(!frames.empty(), "Mark Content Frame End - Stack was empty.")) return;
        const drMarkElement_s& begin = elements[frames.back()];
        end.frame_type = begin.frame_type;
        end.colour = begin.colour;
        end.pair = begin.pair;
        frames.pop_back();
    }

    const grMarkElements_t before;
    std::vector<size_t> frames;  // that are open
};

}  // namespace

std::vector<dotGrMarkElement_t> dotGrMarkContentToElements(const std::string& content) {
    std::vector<dotGrMarkElement_t> told;
    for (const drMarkElement_s& element : gr_mark_content_to_elements(content).value_or(grMarkElements_t()))
        if (dotGrMarkElement_t out{}; tell(element, out)) told.push_back(out);
    return told;
}

std::vector<dotGrMarkElement_t> dotGrMarkContentOf(int object, const std::string& stored) {
    std::string resolved;
    return dotGrMarkContentToElements(dotGrLibrary().PrepareContentText(object, resolved) && !resolved.empty() ? resolved : stored);
}

bool dotGrElementsToMarkContent(const std::vector<dotGrMarkElement_t>& list, std::string& content, std::string* name) {
    constexpr size_t capacity = 8192;
    Reader_c reader(content);
    for (const dotGrMarkElement_t& element : list) {
        if (!dotAreNumbers({&element.font.height, 1}) || !dotAreNumbers({&element.scaleX, 2})) return false;
        reader.Add(element);
    }
    const bool isValue = list.size() == 1 && list[0].kind == MARK_TEXT && dotRead(list[0].text) == "DIMENSION";
    const bool isEmpty = reader.elements.empty();
    for (drMarkElement_s& element : reader.elements) element.kind = gr_library_element_kind(element.kind);
    const std::string built = isEmpty ? std::string() : dotGrLibrary().BuildMarkContent(reader.elements, capacity);
    if (built.empty() && !isEmpty) return false;
    content = built;
    if (name) *name = isEmpty ? "" : isValue ? "DIMENSION" : "albl__Mark__";
    return true;
}
