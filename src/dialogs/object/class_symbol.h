#pragma once

#include <optional>

struct od_class_symbol_t {  // by which 2-D views show a component
    int number = 0;         // in the library "qz_macro_sym"; 0 none
    double width = 0, height = 0, angle = 0, slant = 0;
};
std::optional<od_class_symbol_t> od_find_macro_symbol(int number);  // nothing: no such macro is defined. Nothing becomes current
