/*
 * Converts the parts that drawing records share, such as fonts, hatches and placing, between the
 * flat structures of .NET code and the library's objects. The tell functions read from an object,
 * and the take functions write into one or build a new part. Placing rests on placingOf, which
 * settles the type both for telling and for the leader line. Preferred placing goes through small
 * code tables, searched forwards for a kind and backwards for a code.
 */
#include "openapi/drawings/blocks.h"

#include <algorithm>
#include <optional>
#include <utility>

// --- Looks -------------------------------------------------------------------------------------------------

dotGrFont_t dotGrFontToDotNet(const drFont_c& font) {
    dotGrFont_t out{font.GetColour(), 0, std::max(font.GetHeight(), 1.0), "", font.IsItalic(), font.IsBold(), font.IsUnderlined()};
    dotWrite(out.name, font.GetName());
    return out;
}

drFont_c dotGrFontFromDotNet(const dotGrFont_t& from) {
    drFont_c font;
    // An empty name leaves the font the name that drFont_c starts with.
    if (const std::string name = dotRead(from.name); !name.empty()) font.SetName(name);
    font.SetHeight(from.height);
    font.SetColour(from.colour);
    font.SetBold(from.isBold == 1);
    font.SetItalic(from.isItalic == 1);
    font.SetUnderlined(from.isUnderlined == 1);
    return font;
}

dotGrHatch_t dotGrTellHatch(const drHatch_s& hatch) {
    dotGrHatch_t out{hatch.hatch_color,
                     hatch.HatchBackgroundColor,
                     hatch.hatch_angle,
                     hatch.hatch_factor_type,
                     0,
                     hatch.hatch_scale_x,
                     hatch.hatch_scale_y,
                     ""};
    dotWrite(out.name, hatch.hatch_name);
    return out;
}

void dotGrTakeHatch(const dotGrHatch_t& from, drHatch_s& hatch) {
    dotReadInto(hatch.hatch_name, from.name);
    hatch.hatch_color = from.colour;
    hatch.HatchBackgroundColor = from.backgroundColour;
    hatch.hatch_angle = from.angle;
    hatch.hatch_factor_type = from.factorType;
    hatch.hatch_scale_x = from.scaleX;
    hatch.hatch_scale_y = from.scaleY;
}

// --- Places ------------------------------------------------------------------------------------------------

dotGrPlacingAttributes_t dotGrTellPlacingAttributes(const grclaPlaceableAlongGeometry_c& object) {
    const grclaPlacingAttributes_c from = object.GetPlacingAttributes();
    return {from.free,
            0,
            from.distances.minimum,
            from.distances.margin,
            {from.quarters.first, from.quarters.second, from.quarters.third, from.quarters.fourth}};
}

grclaPlacingAttributes_c dotGrTakePlacingAttributes(const dotGrPlacingAttributes_t& from) {
    grclaPlacingAttributes_c out;
    out.free = from.isFree != 0;
    out.distances.minimum = from.minimum;
    out.distances.margin = from.margin;
    const auto& q = from.quarters;
    const bool isAny = q[0] || q[1] || q[2] || q[3];
    out.quarters = {q[0] || !isAny, q[1] != 0, q[2] != 0, q[3] != 0};
    return out;
}

namespace {

// Numbered as the type of dotGrPlacing_t. The order counts too: dotGrTellPlacing takes what is
// above LEADER_LINE for types with two points.
enum Placing_e { IN_PLACE = 1, LEADER_LINE, BASE_LINE, ALONG_LINE };
Placing_e placingOf(const grclaPlaceableAlongGeometry_c& object) {
    constexpr int libraryLeaderLine = 3, libraryAlongLine = 4, onBaseLine = 5;
    const auto* text = dynamic_cast<const drText_s*>(&object.Record());
    // A text on a base line is known by its own kind, so this is asked before the library's
    // placing kind, which could only give one of the other three.
    if (text && text->kind == onBaseLine) return BASE_LINE;
    const int kind = object.GetPlacingKind();
    return kind == libraryLeaderLine ? LEADER_LINE : kind == libraryAlongLine ? ALONG_LINE : IN_PLACE;
}

constexpr char invalidPlacing[] = "!\"Invalid PlacingType in Core -> Critical Error.\"";

}  // namespace

bool dotGrTellPlacing(const grclaPlaceableAlongGeometry_c& object, dotGrPlacing_t& out) {
    out.type = placingOf(object);
    if (out.type == LEADER_LINE) out.point = object.GetPlacingPoint(0);
    if (out.type > LEADER_LINE) {
        out.start = object.GetPlacingPoint(0);
        out.end = object.GetPlacingPoint(1);
    }
    return true;
}

bool dotGrTakePlacing(const dotGrPlacing_t& from, grclaPlaceableAlongGeometry_c& object) {
    Vector_c position;
    switch (from.type) {
        case IN_PLACE:
            // The points in the record are not used here: both placing points go to where the
            // object already stands.
            object.GetPosition(position);
            object.SetPlacingPoint(0, position);
            object.SetPlacingPoint(1, position);
            return true;
        case LEADER_LINE: return object.SetPlacingPoint(0, from.point);
        case BASE_LINE:
        case ALONG_LINE:
            object.SetPlacingPoint(0, from.start);
            object.SetPlacingPoint(1, from.end);
            return true;
        default: return qzAssert(false, invalidPlacing);
    }
}

bool dotGrHasLeaderLine(const grclaPlaceableAlongGeometry_c& object) { return placingOf(object) == LEADER_LINE; }

void dotGrAlignLeaderLine(grclaHasLeaderLineContainer_c& object, const Vector_c& before) {
    const bool isWanted = dotGrHasLeaderLine(object);
    const Vector_c target = object.GetPlacingPoint(0);
    Vector_c position;
    object.GetPosition(position);
    drLeaderLines_c lines = object.GetLeaderLineContainer();
    // Prepare comes before the loop reads the count, so the loop also reaches a line that it adds.
    if (isWanted && !lines.Count()) lines.Prepare();
    // Goes from the last to the first, so a deletion can't shift the lines that are still to be
    // visited.
    for (int i = lines.Count(); i-- > 0;) {
        const std::unique_ptr<drLeaderLine_c> line = lines.Get(i);
        if (!line) continue;
        std::vector<Vector_c> points = line->GetPoints();
        // With fewer than two points there is no start and end to set apart, so such a line goes
        // even when one is wanted.
        if (!isWanted || points.size() < 2) {
            line->Delete();
            continue;
        }
        points.front() = position;
        // The end is set only when the target moved, as from (0, 0, 0) to (5, 0, 0). Points
        // between the two ends stay as they are.
        if (!(target == before)) points.back() = target;
        line->SetPoints(points);
        line->Modify();
    }
}

// --- Preferred placing -------------------------------------------------------------------------------------

namespace {

using Codes_t = std::span<const std::pair<int, int>>;

// Pairs of a code and a kind. Codes 5 and 4 share kind 5, and the way back takes the first pair
// found, so 5 must stay ahead of 4 for kind 5 to be told as 5.
constexpr std::pair<int, int> texts[] = {{1, 0}, {2, 1}, {5, 5}, {4, 5}, {6, 3}, {10, 2}};
constexpr std::pair<int, int> notes[] = {{1, 10001}, {2, 10002}, {10, 10003}};
constexpr std::pair<int, int> symbols[] = {{1, 8192}, {2, 8193}, {10, 8194}};

bool convert(Codes_t codes, int code, int& out) {
    const auto found = std::ranges::find(codes, code, &std::pair<int, int>::first);
    if (found == codes.end()) return false;
    out = found->second;
    return true;
}

// The flags choose negative values in place of the usual ones: code 10 gives 7, or -2 with flag1.
// Codes without an entry, such as 3, give nothing.
std::optional<int> longTable(int code, bool flag1, bool flag2) {
    switch (code) {
        case 2: return 1;
        case 10: return flag1 ? -2 : 7;
        case 11: return flag2 ? -1 : 2;
        case 20: return flag1 ? -5 : 13;
        case 21: return 11;
        case 22: return flag2 ? -3 : 9;
        case 23: return 10;
        case 24: return flag2 ? -4 : 8;
        default: return std::nullopt;
    }
}

std::optional<int> shortTable(int code, bool flag2) {
    switch (code) {
        case 2: return 1;
        case 3: return 12;
        case 10: return 7;
        case 11: return flag2 ? -1 : 2;
        case 12: return 14;
        default: return std::nullopt;
    }
}

}  // namespace

// Passing means only that the code exists, not that each table has it: 3 passes, yet
// dotGrPreferredPlacingToText returns false for it.
bool dotGrCheckPreferredPlacing(int code) {
    const bool isSound = (code >= 1 && code <= 6) || (code >= 10 && code <= 12) || (code >= 20 && code <= 24);
    return qzAssert(isSound, "!\"Invalid Preferred Placing Type in CORE -> Critical Error.\"");
}

bool dotGrPreferredPlacingToText(int code, int& kind) { return convert(texts, code, kind); }
bool dotGrPreferredPlacingToNote(int code, int& kind) { return convert(notes, code, kind); }
bool dotGrPreferredPlacingToSymbol(int code, int& kind) { return convert(symbols, code, kind); }

int dotGrPreferredPlacingOf(const drText_s& text) {
    // The three tables have no kind in common, so the first hit settles the code: 8193 is found
    // among the symbols and gives 2.
    for (const Codes_t codes : {Codes_t(texts), Codes_t(notes), Codes_t(symbols)})
        if (const auto found = std::ranges::find(codes, text.kind, &std::pair<int, int>::second); found != codes.end()) return found->first;
    // Kind 4 stands in none of the tables and is its own code; 0 means that no code was found.
    return text.kind == 4 ? 4 : 0;
}

bool dotGrPreferredPlacingToMark(int kind, int code, bool flag1, bool flag2, int& out) {
    std::optional<int> found;
    switch (kind) {
        // Here out is 1 even when the result is false; the other kinds leave it alone then.
        case 1: out = 1; return code == 2;
        case 2: found = code == 2 ? std::optional(1) : code == 11 ? std::optional(-1) : std::nullopt; break;
        case 4: found = shortTable(code, flag2); break;
        default: found = longTable(code, flag1, flag2);
    }
    if (!found) return false;
    out = *found;
    return true;
}
