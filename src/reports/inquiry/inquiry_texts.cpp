/*
 * Builds the padded text of coordinates, angle labels and attribute groups, and copies property
 * values into a flat record. One switch for the whole file decides whether coordinates and angle
 * labels follow the user's units, so it must stand the same way while widths are measured and
 * while text is written. To line up several points, a caller takes the largest io_point_text_width
 * and passes it to io_point_text. Widths count letters, not bytes.
 */
#include "reports/inquiry/inquiry_texts.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/unit_settings.h"
#include "corpa/objects/co_object.h"
#include "fundora/text.h"

namespace {

bool withUnits = false;

// In UTF-8 the bytes after the first of a letter have the form 10xxxxxx. A two-byte letter thus
// has one such byte, and lettersOf counts 2 - 1 = 1.
bool continuesLetter(char byte) { return (byte & 0xC0) == 0x80; }
int lettersOf(const std::string& text) { return static_cast<int>(text.size() - std::ranges::count_if(text, continuesLetter)); }
// The lower bound of 0 matters: a text wider than the column would otherwise turn a negative
// number into a huge length.
std::string blanksUpTo(int width, const std::string& text) { return std::string(std::max(width - lettersOf(text), 0), ' '); }

std::string coordinateText(double value) {
    constexpr int length = 10;
    if (withUnits) return untFormatUnitValue(length, value, 0);
    // The largest double has 309 digits before the point; sign, point and six decimals bring it to
    // 317.
    char digits[400];  // enough for any double
    return {digits, std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, 6).ptr};
}

}  // namespace

// Hands back the former value so that a caller can restore it afterwards.
bool io_reference_set_units_mode(bool on) { return std::exchange(withUnits, on); }
bool io_reference_units_mode() { return withUnits; }

std::string io_pad_left(const std::string& text, int width) { return blanksUpTo(width, text) + text; }

int io_point_text_width(const Vector_c& p) {
    return std::max({lettersOf(coordinateText(p.x)), lettersOf(coordinateText(p.y)), lettersOf(coordinateText(p.z))});
}

std::string io_point_text(const Vector_c& p, int width) {
    const auto padded = [=](double value) { return io_pad_left(coordinateText(value), width); };
    return "x = " + padded(p.x) + " y = " + padded(p.y) + " z = " + padded(p.z);
}

std::string io_label_with_unit(const char* labelKey) {
    constexpr int angle = 5;
    const std::string label = diaGetLabelText(labelKey);
    return withUnits ? label + " [" + std::string(tools::Trimmed(untGetUnitLabel(angle))) + "]" : label;
}

void io_attribute_group_heading(int group, std::vector<std::string>& lines) {
    static const std::map<int, const char*> titles{
#include "reports/inquiry/reference_group_titles.inc"
    };
    if (const auto title = titles.find(group); title != titles.end())
        lines.insert(lines.end(), {"", "", diaGetLabelText(title->second), ""});
}

void io_attribute_group_lines(const io_reference_group_map& groups, std::vector<std::string>& lines) {
    constexpr int labelWidth = 30;
    for (const auto& [group, pairs] : groups) {
        if (!pairs.empty()) io_attribute_group_heading(group, lines);
        // A name of 4 letters gets 26 blanks before the colon. One longer than 30 isn't cut and
        // pushes the colon to the right.
        for (const auto& [name, value] : pairs) lines.push_back(name + blanksUpTo(labelWidth, name) + ": " + value);
    }
}

void io_reference_attribute_lines(int id, std::vector<std::string>& lines) {
    // Units stay on while the groups are fetched and written, and the caller's setting comes back
    // at the end.
    const bool before = io_reference_set_units_mode(true);
    io_attribute_group_lines(io_reference_get_row_groups(id), lines);
    io_reference_set_units_mode(before);
}

// The kinds of the value and the types of the record are numbered differently: 0 becomes 1, 1
// becomes 2, 2 becomes 3, and 3 becomes 6. Only the field that belongs to the type is written, so
// a reused record can hold old data in the others; read it by its type.
void io_property_value_to_record(const PropertyValue_s& value, io_inquire_value_t& record) {
    constexpr size_t longestText = 511, longestList = 512;
    switch (value.kind) {
        case 0:
            record.type = 1;
            record.integer = value.integer;
            break;
        case 1:
            record.type = 2;
            record.number = value.number;
            break;
        case 3:
            record.type = 6;
            record.number = value.number;
            break;
        case 7:
        case 8:
            record.type = value.kind;
            record.number = value.number;
            break;
        case 2: {
            // The cut steps back to the start of a letter. If a two-byte letter fills bytes 510
            // and 511, byte 511 is a continuation, so size drops to 510 and the letter goes as a
            // whole. For a shorter text the byte at size is the terminating zero, which ends the
            // loop at once.
            size_t size = std::min(value.text.size(), longestText);
            while (size && continuesLetter(value.text[size])) --size;
            record.type = 3;
            // An empty text is stored as one blank.
            record.text = size ? value.text.substr(0, size) : " ";
            break;
        }
        case 5:
            record.type = 5;
            record.list.assign(value.list.begin(), value.list.begin() + std::min(value.list.size(), longestList));
            break;
    }
}
