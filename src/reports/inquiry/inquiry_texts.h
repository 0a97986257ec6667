#pragma once

// Pieces of the lines of an inquiry.

#include <string>
#include <vector>

#include "geometry/plain.h"
#include "reports/inquiry/reference_attributes.h"

struct PropertyValue_s;

bool io_reference_set_units_mode(bool on);  // on: numbers in the user's units, which labels name. The value before
bool io_reference_units_mode();

std::string io_pad_left(const std::string& text, int width);  // never cut
int io_point_text_width(const Vector_c&);                     // of its longest coordinate
std::string io_point_text(const Vector_c&, int width);        // "x =   1 y = 300 z =  20"
std::string io_label_with_unit(const char* labelKey);         // of angles

// These append lines. A group without a title has no heading, an empty one no lines at all.
void io_attribute_group_heading(int group, std::vector<std::string>& lines);
void io_attribute_group_lines(const io_reference_group_map&, std::vector<std::string>& lines);
void io_reference_attribute_lines(int id, std::vector<std::string>& lines);  // of an object in a reference model, with units

struct io_inquire_value_t {
    int type = 0;  // 0 none, 1 integer, 2 double, 3 text, 5 list, 6 a length, 7 and 8 doubles with units of their own
    int integer = 0;
    double number = 0;
    std::string text;          // at most 511 bytes, never empty
    std::vector<double> list;  // at most 512
};
void io_property_value_to_record(const PropertyValue_s&, io_inquire_value_t&);  // a point leaves the record as it is
