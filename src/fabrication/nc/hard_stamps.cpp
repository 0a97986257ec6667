/*
 * Builds the SI block of a hard stamp: a text from the elements of the settings and a place for it
 * on one face of the part. NcWriteHardStamp leads. It gets the text from NcHardStampText, then
 * either goes by the orientation mark or tries positions until one is clear of holes and lies
 * within the outlines. Without a text or a place it returns an empty string. Mode, NcIsStamped and
 * NcStampVariant tell which parts are stamped and which values set their stamps apart.
 */
#include "fabrication/nc/hard_stamps.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "fabrication/nc/nc_header.h"
#include "fabrication/nc/nc_log.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "os/text.h"
#include "plana/drawings.h"

using geometry::Cross, geometry::Distance;

namespace {

const char* nameOf(const ncStampElement_t& element) {
    switch (element.kind) {
        case NC_STAMP_FINISH: return "FINISH";
        case NC_STAMP_PROJECT: return "PROJECT.NUMBER";
        case NC_STAMP_LOT: return "ASSEMBLY.LOT_NUMBER";
        case NC_STAMP_PHASE: return "PHASE";
        case NC_STAMP_PART_POS: return "PART_POS";
        case NC_STAMP_ASSEMBLY_POS: return "ASSEMBLY_POS";
        case NC_STAMP_MATERIAL: return "MATERIAL";
        // For an attribute the text is itself the name of the property. The pointer leads into the
        // element and is good no longer than that.
        default: return element.text.c_str();
    }
}

bool isCrossing(const Vector_c& a, const Vector_c& b, const Vector_c& p, const Vector_c& q) {
    const auto side = [](const Vector_c& from, const Vector_c& to, const Vector_c& at) { return Cross(to - from, at - from).z; };
    // The signs must differ strictly. Lines that merely touch or run along each other give 0 and
    // don't count as crossing.
    return side(a, b, p) * side(a, b, q) < 0 && side(p, q, a) * side(p, q, b) < 0;
}

bool isInside(const Vector_c& at, const std::vector<ncOutline_t>& outlines) {
    // Even-odd rule over all outlines together: from a point in an opening the ray meets the
    // opening's edge and the outer edge, which makes it outside again.
    bool isIn = false;
    for (const ncOutline_t& outline : outlines)
        for (size_t i = 0; i < outline.points.size(); ++i) {
            const Vector_c &a = outline.points[i], &b = outline.points[(i + 1) % outline.points.size()];
            // Comparing both ends with > leaves out level edges, which would divide by 0, and
            // counts a corner shared by two edges just once when the outline passes through it.
            if ((a.y > at.y) != (b.y > at.y) && at.x < a.x + (at.y - a.y) / (b.y - a.y) * (b.x - a.x)) isIn = !isIn;
        }
    return isIn;
}

bool isOverHole(const std::vector<ncHoleRecord_t>& holes, char face, const Vector_c& low, double length, double height) {
    return std::ranges::any_of(holes, [&](const ncHoleRecord_t& hole) {
        // The gap between the hole's centre and the text's rectangle, 0 in a direction where the
        // centre is within its span. With a size of 20 the text must stay 12 away from the centre.
        const double x = std::max({low.x - hole.x, hole.x - low.x - length, 0.0}),
                     y = std::max({low.y - hole.y, hole.y - low.y - height, 0.0});
        return hole.face == face && std::hypot(x, y) < 0.6 * hole.size;
    });
}

}  // namespace

int ncStampSettings_t::Mode() const {
    const auto has = [&](int kind) { return std::ranges::find(elements, kind, &ncStampElement_t::kind) != elements.end(); };
    const bool part = has(NC_STAMP_PART_POS), assembly = has(NC_STAMP_ASSEMBLY_POS);
    if (elements.empty()) return NC_STAMP_NONE;
    // The two positions decide the mode. Other elements beside them don't change it.
    return part && assembly ? NC_STAMP_BOTH : part ? NC_STAMP_PART : assembly ? NC_STAMP_ASSEMBLY : NC_STAMP_OTHER;
}

bool NcIsStamped(int part, int mode) {  // main parts are; without the assembly in the stamp their secondary twins share the file
    const auto isMain = [](int id) { return models().GetMainPart(models().GetAssemblyOf(id)) == id; };
    if (mode == NC_STAMP_NONE) return false;
    return isMain(part) || optOptions_c::Get().GetBool("QZ_SECONDARY_PART_HARDSTAMP") ||
           (!NcStampsAssembly(mode) && std::ranges::any_of(NcAlike(part), isMain));
}

std::string NcStampVariant(int part, const ncStampSettings_t& settings) {
    std::string text;
    for (const ncStampElement_t& element : settings.elements) {
        const int kind = element.kind;
        // Part and assembly position, project, material, fixed text and symbols are passed over
        // here.
        if (kind != NC_STAMP_PHASE && kind != NC_STAMP_LOT && kind != NC_STAMP_FINISH && kind != NC_STAMP_ATTRIBUTE) continue;
        std::string value;
        // Without a part the phase counts as 1, the lot as 0, and finish and attributes as empty.
        if (part)
            drawings::Drawings_i::Get()->GetReportProperty(nameOf(element), part, value);
        else if (kind == NC_STAMP_PHASE || kind == NC_STAMP_LOT)
            value = kind == NC_STAMP_PHASE ? "1" : "0";
        // Each value gets its own line break, even an empty one, so phase 1 with lot 12 stays
        // apart from phase 11 with lot 2.
        text += "\n" + value;
    }
    return text;
}

std::string NcHardStampText(int part, const ncStampSettings_t& settings) {
    std::string text;
    for (const ncStampElement_t& element : settings.elements) {
        if (element.kind == NC_STAMP_SYMBOL) {
            NcLogFault("a hard stamp with a symbol can't be punched");
            return std::string();
        }
        std::string value = element.text;
        if (element.kind != NC_STAMP_TEXT) {
            value.clear();
            drawings::Drawings_i::Get()->GetReportProperty(nameOf(element), part, value);
        }
        // One value that is missing drops the whole stamp, so no text with a gap is punched.
        if (value.empty()) return {};
        text += value;
    }
    // A line break in a value would split the block's text line. The cast keeps bytes of UTF-8
    // letters, which can be negative as char, from being blanked as well.
    for (char& c : text)
        if (static_cast<unsigned char>(c) < ' ') c = ' ';
    return settings.letterCase == 1 ? os::ToLower(text) : settings.letterCase == 2 ? os::ToUpper(text) : text;
}

double NcStampTextLength(const std::string& text, double height) {  // letters of a machine are three quarters as wide as high
    // Bytes that continue a UTF-8 letter aren't counted. "B12" at height 20 is 0.75 * 20 * 3 = 45
    // long.
    return 0.75 * height * double(std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; }));
}

bool NcStampLiesOn(const std::vector<ncOutline_t>& outlines, const Vector_c& low, double length, double height) {
    const Vector_c corners[] = {low, low + Vector_c{length, 0, 0}, low + Vector_c{length, height, 0}, low + Vector_c{0, height, 0}};
    // Corners alone don't settle it: a notch can cut through a side whose two corners are both on
    // the face, hence the crossing test for each side.
    for (size_t i = 0; i < 4; ++i) {
        if (!isInside(corners[i], outlines)) return false;
        for (const ncOutline_t& outline : outlines)
            for (size_t k = 0; k < outline.points.size(); ++k)
                if (isCrossing(corners[i], corners[(i + 1) % 4], outline.points[k], outline.points[(k + 1) % outline.points.size()]))
                    return false;
    }
    return std::ranges::none_of(outlines, [&](const ncOutline_t& outline) {  // an opening within the text
        // One point will do, since no outline crosses the sides of the text by now. Each outline
        // needs at least one point.
        const Vector_c& p = outline.points[0];
        return p.x > low.x && p.x < low.x + length && p.y > low.y && p.y < low.y + height;
    });
}

std::string NcStampBlock(char face, char reference, const Vector_c& low, double height, const std::string& text) {
    // The height goes out as a whole number of three digits with its fraction cut off: 12.5 gives
    // 012.
    return tools::FormatText("SI\n  %c%8.2f%c%8.2f %7.2f %03d  %s\n", face, NcRound(low.x, 5), reference, NcRound(low.y, 5), 0.0,
                             int(height), text.c_str());
}

namespace {

// Where drawings show the orientation mark, on the side of the part that is nearest to it
std::string stampAtMark(const ncPart_t& part, char reference, double height, const std::string& text) {
    const std::vector<Vector_c> mark = drawings::Drawings_i::Get()->GetOrientationMark(part.id);
    const Vector_c size = part.box.max - part.box.min;
    // Measured from the low corner of the part's box. Without a mark x becomes negative, so the
    // check below turns it away like a mark beside the part.
    const Vector_c at =
        mark.empty() ? size * -1.0 : geometry::TransformPoint(part.system.toLocal, geometry::ToGlobal(mark[0])) - part.box.min;
    if (at.x < 0 || at.x >= size.x) {
        NcLogFault("the orientation mark lies beside the part, so it has no hard stamp");
        return std::string();
    }
    const Vector_c off = at - size / 2;
    // Compares off.z / size.z with off.y / size.y, multiplied out so that nothing is divided. With
    // a size of 300 in y and 150 in z, offsets of 100 in y and 60 in z give 18000 against 15000,
    // so the mark belongs to the web.
    const bool isOnWeb = part.code == "B" || std::abs(off.z) * size.y > std::abs(off.y) * size.z;
    const char face = part.code == "B" ? 'v' : isOnWeb ? off.z > 0 ? 'v' : 'h' : off.y > 0 ? 'o' : 'u';
    const double y = isOnWeb ? at.y : at.z, width = isOnWeb ? size.y : size.z;
    // A mark outside the width of the face is moved to its middle. Holes and outlines have no say
    // on this way.
    return NcStampBlock(face, reference, {at.x, y > 0 && y < width ? y : width / 2, 0}, height, text);
}

}  // namespace

std::string NcWriteHardStamp(const ncPart_t& part, const ncStampSettings_t& settings, const std::vector<ncHoleRecord_t>& holes) {
    const std::string text = NcHardStampText(part.id, settings);
    // The front is needed even when another face is stamped: it lends the reference letter, and
    // also its outline where that face has no record.
    const std::optional<ncFace_t> front = NcFace(part, 'v');
    if (text.empty() || !front) return {};
    const double height = settings.height > 0 ? settings.height : 20, length = NcStampTextLength(text, height);
    if (optOptions_c::Get().GetBool("QZ_HARD_STAMP_BY_ORIENTATION_MARK")) return stampAtMark(part, front->reference, height, text);

    // Angles, channels and T profiles are stamped behind, where nothing stands out. What is not worked on there has the outline of the
    // front.
    const char code = part.code[0];
    const char letter = code == 'B' || code == 'R' ? 'v' : code == 'L' || code == 'U' || code == 'T' ? 'h' : 'u';
    const bool isWeb = letter != 'u';
    const std::optional<ncFace_t> own = NcFace(part, letter);
    const ncFace_t& face = own ? *own : *front;
    const double edge = optOptions_c::Get().GetDouble("QZ_NC_HARD_STAMP_DEPTH_EDGE_DISTANCE"), partLength = part.Length();
    // On the u face the width is the extent of the part's box in z.
    const double width = isWeb ? part.Width() : part.box.max.z - part.box.min.z;
    // Along the part, 0 starts at the edge distance, 1 centres the text and other values end it at
    // that distance from the far end. A text of 45 on a part of 1000 is centred at (1000 - 45) / 2
    // = 477.5.
    const Vector_c first{settings.along == 0   ? edge
                         : settings.along == 1 ? (partLength - length) / 2
                                               : partLength - edge - length,
                         settings.depth == 0   ? width - edge
                         : settings.depth == 1 ? (width + height) / 2
                                               : height + edge,
                         0};
    const std::vector<ncOutline_t> outlines = NcOutlines(part, face);
    // Steps are one text long or high. They run backwards from the far end when along is 2, and
    // down the face when depth is 0. A start that isn't above 0 ends this search at once and
    // leaves the choice to the grid below.
    const double along = settings.along == 2 ? -length : length, up = settings.depth == 0 ? -height : height;
    const auto fits = [&](const Vector_c& at) {
        // Holes and outlines must come from the same face, so the face's own letter is used here,
        // not the one that is written into the block.
        return !isOverHole(holes, face.letter, at, length, height) && NcStampLiesOn(outlines, at, length, height);
    };
    // Up or down the face first, then along the part
    for (Vector_c at = first; at.x > 0 && at.x < partLength; at.x += along, at.y = first.y)
        for (; at.y > 0 && at.y < width; at.y += up)
            if (fits(at)) return NcStampBlock(letter, front->reference, at, height, text);

    // Small parts have no room for that distance from their edges: the free place that is nearest to the wanted one.
    constexpr double leastEdge = 2;
    std::optional<Vector_c> nearest;
    // A quarter of the text is finer than the steps above, and the minimum of 1 keeps the loops
    // moving. A text 45 long and 20 high is tried every 11.25 along and every 5 up.
    for (double x = leastEdge; x + length + leastEdge <= partLength; x += std::max(length / 4, 1.0))
        for (double y = leastEdge; y + height + leastEdge <= width; y += std::max(height / 4, 1.0))
            if (const Vector_c at{x, y, 0}; (!nearest || Distance(at, first) < Distance(*nearest, first)) && fits(at)) nearest = at;
    if (nearest) return NcStampBlock(letter, front->reference, *nearest, height, text);
    NcLogFault("no room for the hard stamp");
    return {};
}
