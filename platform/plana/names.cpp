// Name keys of drawings: "W [P/1]", "A [A/1 - 2]", "G   [3]".

#include "corpa/model/model.h"
#include "plana/state.h"

namespace {

// Holds for the bracketed name and again for the key with letter and blanks; a longer one is
// refused with false, not cut.
constexpr size_t longestKey = 79;

char letterOf(int kind) {
    switch (kind) {
        case drawings::KIND_SINGLE_PART: return 'W';
        case drawings::KIND_ASSEMBLY: return 'A';
        case drawings::KIND_GENERAL: return 'G';
        case drawings::KIND_MULTI: return 'M';
        case drawings::KIND_CAST_UNIT:
        case drawings::KIND_CAST_UNIT_ALONE: return 'C';
        default: return 0;
    }
}

}  // namespace

bool grdrDrawingName_c::GetDrawingNameWithoutPrefix(int kind, int object, int sheet, std::string& name) {
    std::string mark;
    switch (kind) {
        case drawings::KIND_GENERAL:
        // Numbered by the sheet alone, whatever the object is; sheet 0 or less answers false.
        case drawings::KIND_MULTI: name = '[' + std::to_string(sheet) + ']'; return sheet > 0;
        // Bears the id instead of a mark: object 57 gives ID57. Without an object the mark stays
        // empty and is refused below.
        case drawings::KIND_CAST_UNIT_ALONE: mark = object > 0 ? "ID" + std::to_string(object) : ""; break;
        default: mark = drawings::all().GetPositionText(object, kind == drawings::KIND_SINGLE_PART ? 2 : 1);
    }
    if (mark.empty()) return false;
    // Mark P/1 gives "[P/1]" for sheet 0 or 1 and "[P/1 - 2]" for sheet 2.
    name = '[' + mark + (sheet > 1 ? " - " + std::to_string(sheet) : "") + ']';
    return name.size() <= longestKey;
}

bool grdrDrawingName_c::GetDrawingName(int kind, int object, int sheet, std::string& nameKey) {
    std::string name;
    const char letter = letterOf(kind);
    if (!letter || !GetDrawingNameWithoutPrefix(kind, object, sheet, name)) return false;
    const bool numbered = kind == drawings::KIND_GENERAL || kind == drawings::KIND_MULTI;
    nameKey = letter + std::string(numbered ? 3 : 1, ' ') + name;
    return nameKey.size() <= longestKey;
}
