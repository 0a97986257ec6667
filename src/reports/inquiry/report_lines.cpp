/*
 * Builds the text lines that the inquiry reports are made of, each a label padded to a fixed
 * column, a colon and a value. The label keys are translated on the way, and quantity lines add
 * the unit to the label before padding, so the colons still line up. Area and weight lines are
 * quantity lines with a fixed quantity, and every adder appends one line to the caller's list.
 */
#include "reports/inquiry/report_lines.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/unit_settings.h"
#include "fundora/text.h"
#include "reports/inquiry/inquiry_texts.h"

std::string io_inquire_pad_label(const std::string& text, int width) {
    // Counts letters instead of bytes by skipping UTF-8 continuation bytes, so accented labels
    // align too. "Länge" has 6 bytes but 5 letters: at width 31 it gets 25 spaces and the colon
    // lands in column 31. A label that is too long gets no padding and pushes its colon to the
    // right.
    const int letters = int(std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; }));
    return text + std::string(std::max(width - 1 - letters, 0), ' ') + ": ";
}

std::string io_inquire_unit_suffix(int quantity, bool inBrackets) {
    const std::string unit(tools::Trimmed(untGetUnitLabel(quantity)));
    // A unit that is blank after trimming gives no suffix at all, which avoids empty brackets.
    return unit.empty() ? "" : inBrackets ? " [" + unit + "]" : " " + unit;
}

void io_inquire_add_labelled_text(io_inquire_lines_t& lines, const char* key, const std::string& text) {
    lines.push_back(io_inquire_pad_label(diaGetLabelText(key)) + text);
}

void io_inquire_add_quantity_line(io_inquire_lines_t& lines, const char* key, int quantity, double value, bool trimmed) {
    const std::string label = diaGetLabelText(key);
    lines.push_back(io_inquire_pad_label(label + io_inquire_unit_suffix(quantity)) + untFormatUnitValue(quantity, value, trimmed));
}

void io_inquire_add_area_line(io_inquire_lines_t& lines, const char* key, double value) {
    io_inquire_add_quantity_line(lines, key, IO_AREA, value, false);
}

void io_inquire_add_weight_line(io_inquire_lines_t& lines, const char* key, double value, bool trimmed) {
    io_inquire_add_quantity_line(lines, key, IO_WEIGHT, value, trimmed);
}

void io_inquire_add_coordinates_line(io_inquire_lines_t& lines, const std::string& label, bool withUnit, const Vector_c& p, int width,
                                     bool trimmed) {
    // Pads each number on the left to 10 characters, so that x, y and z stand in columns across
    // successive lines.
    const auto column = [=](double value) { return io_pad_left(untFormatUnitValue(IO_LENGTH, value, trimmed), 10); };
    lines.push_back(io_inquire_pad_label(withUnit ? label + io_inquire_unit_suffix(IO_LENGTH) : label, width) + "x = " + column(p.x) +
                    " y = " + column(p.y) + " z = " + column(p.z));
}
