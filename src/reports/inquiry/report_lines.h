#pragma once

// The forms of the lines of an inquiry. Keys are translated here; `trimmed`: numbers without zeros at their end.

#include <string>
#include <vector>

#include "geometry/plain.h"

using io_inquire_lines_t = std::vector<std::string>;  // without line ends

enum io_inquire_quantity_e { IO_LENGTH = 10, IO_AREA = 20, IO_VOLUME = 32, IO_WEIGHT = 102 };
constexpr int IO_LABEL_WIDTH = 31;  // the column of the colon

std::string io_inquire_pad_label(const std::string& text, int width = IO_LABEL_WIDTH);  // "Name      : "; never cut
std::string io_inquire_unit_suffix(int quantity, bool inBrackets = true);               // " [mm]"; empty when it has no unit
inline std::string io_inquire_rule(char sign, int n) { return std::string(n + 1, sign); }

inline void io_inquire_add_empty_line(io_inquire_lines_t& lines) { lines.emplace_back(); }
void io_inquire_add_labelled_text(io_inquire_lines_t&, const char* key, const std::string& text);
void io_inquire_add_quantity_line(io_inquire_lines_t&, const char* key, int quantity, double value, bool trimmed);
void io_inquire_add_area_line(io_inquire_lines_t&, const char* key, double value);
void io_inquire_add_weight_line(io_inquire_lines_t&, const char* key, double value, bool trimmed);
void io_inquire_add_coordinates_line(io_inquire_lines_t&, const std::string& label, bool withUnit, const Vector_c&, int width,
                                     bool trimmed);
