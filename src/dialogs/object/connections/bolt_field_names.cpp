/*
 * Finds the field that belongs with a given one, such as the size of a bolt standard, by swapping
 * a keyword in the field's name and looking the new name up in the current dialog object. Each
 * public function gives findSibling a table with one entry for each wanted unit kind; the slot
 * length has a rule of its own. The result is empty when nothing fits.
 */
#include "dialogs/object/connections/bolt_field_names.h"

#include <algorithm>

#include "dialogs/object/engine/records.h"
#include "fundora/log.h"

namespace {

struct Sibling_s {
    int unitKind;
    std::vector<std::string_view> keywords;  // the first of them in the name of the field at hand
    std::string_view replacement;
    bool ignoresRow;  // when there is none for the row, one without its digit serves
};

std::string failed(const char* function, const std::string& field) {
    logPrintf(1, "%s: Search failed '%s'\n", function, field.c_str());
    return "";
}

std::string nameOf(const std::string& wanted) {
    const od_attribute_s* attribute = od_find_attribute(wanted);
    return attribute ? attribute->name : "";
}

// A bolt standard wanted for "diameter2" gives "screwdin2", and if there is no such field,
// "screwdin". The keywords are tried in the order of the table, not by their place in the name.
std::string findSibling(const char* function, std::initializer_list<Sibling_s> siblings, int unitKind, const std::string& field) {
    const auto sibling = std::ranges::find(siblings, unitKind, &Sibling_s::unitKind);
    if (sibling == siblings.end()) {
        logPrintf(1, "%s: Illegal field type %d\n", function, unitKind);
        return "";
    }
    const auto keyword = std::ranges::find_if(sibling->keywords, [&](std::string_view word) { return field.find(word) != field.npos; });
    if (keyword == sibling->keywords.end()) return failed(function, field);

    std::string wanted = field;
    // Replaces each occurrence and goes on behind the new text, so a replacement is never searched
    // again.
    for (size_t at = 0; (at = wanted.find(*keyword, at)) != wanted.npos; at += sibling->replacement.size())
        wanted.replace(at, keyword->size(), sibling->replacement);
    // Without ignoresRow a missing field gives an empty name and no line in the log.
    if (std::string found = nameOf(wanted); !found.empty() || !sibling->ignoresRow) return found;
    // Takes off one character, so this serves rows of a single digit.
    wanted.pop_back();
    const std::string found = nameOf(wanted);
    return found.empty() ? failed(function, field) : found;
}

}  // namespace

std::string odGetBoltFieldNameByFieldType(int unitKind, const std::string& field) {
    return findSibling(__func__,
                       {{OD_UNIT_BOLT_STANDARD, {"diameter"}, "screwdin", true}, {OD_UNIT_BOLT_SIZE, {"screwdin"}, "diameter", false}},
                       unitKind, field);
}

std::string odGetHoleFieldNameByFieldType(int unitKind, const std::string& field) {
    return findSibling(
        __func__,
        {{OD_UNIT_HOLE_TYPE, {"holedirection"}, "holetype", false}, {OD_UNIT_HOLE_DIRECTION, {"holetype"}, "holedirection", true}},
        unitKind, field);
}

std::string odGetLongHoleFieldNameByFieldType(int unitKind, const std::string& field) {
    if (unitKind != OD_UNIT_DISTANCE) return "";
    constexpr std::string_view keyword = "holetype";
    const size_t at = field.find(keyword);
    // Only what follows the keyword is kept: "holetype3" becomes "longholey3", and text in front
    // of it would be dropped.
    return at == field.npos ? failed(__func__, field) : nameOf("longholey" + field.substr(at + keyword.size()));
}

std::string odGetStudFieldNameByFieldType(int unitKind, const std::string& field) {
    // The wanted kind picks the entry, and its keywords are the other two kinds, so the field at
    // hand may be either of them.
    return findSibling(__func__,
                       {{OD_UNIT_STUD_STANDARD, {"size", "length"}, "standard", true},
                        {OD_UNIT_STUD_SIZE, {"standard", "length"}, "size", false},
                        {OD_UNIT_STUD_LENGTH, {"standard", "size"}, "length", false}},
                       unitKind, field);
}
