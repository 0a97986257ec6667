#pragma once

// The parameters of an import or export: attributes of the macro object that runs it. And the files that it reads.

#include <optional>
#include <string>
#include <string_view>

#include "component_client/record.h"
#include "geometry/plain.h"

struct qz_attribute_value_t {  // as made: not given
    int integer = component::UnsetInteger;
    double number = component::UnsetDouble;
    std::string text{};
};

// Of any object. Names count to their 19th character. 0: there is no such attribute, and the value is not given; also for a blank text.
int get_attribute_value(std::string_view name, int object, qz_attribute_value_t&);
int qz_get_attribute_int(std::string_view name, int object, int&);
int qz_get_attribute_double(std::string_view name, int object, double&);
int qz_get_attribute_string(std::string_view name, int object, std::string&);  // without blanks on both sides

int qzIntParameter(std::string_view name, int object, int otherwise);
double qzDoubleParameter(std::string_view name, int object, double otherwise);
std::string qzTextParameter(std::string_view name, int object);

Vector_c qzOriginParameter(int object);  // of imports and exports

std::string qz_get_numbering_text(std::string_view prefix, std::string_view start, int object);  // "P\100" of two attributes
std::string qz_get_option_string(std::string_view option);
int qz_get_model_folder(std::string& folder, std::string& name);  // of the open model

int qz_locate_file(const std::string& name, std::string& path);  // in the folders of the model, the project, the firm and the system
// The whole file, as UTF-8: a bare name in the model's folder first, any name as it is then. The path is the one that was read or tried
// last.
std::optional<std::string> qz_open_model_file(const std::string& name, std::string& path);

// Lengths of typed sizes
double qz_imperial_step(double length);                   // the nearest of 1/32", 1/16" … 1", 2", 3" …
double qz_round_to_step(double value, double step);       // up to a multiple; down for a negative step
std::string qz_format_plate_thickness(double thickness);  // "12.5", by QZ_PLATE_ROUNDING_DECIMALS
