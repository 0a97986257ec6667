#pragma once

struct od_class_s;

struct od_class_symbol_t {  // by which 2-D views show a component
    int number = 0;         // in the library "qz_macro_sym"; 0 none
    double width = 0, height = 0, angle = 0, slant = 0;
};
od_class_symbol_t od_get_class_symbol(od_class_s**);  // of the dialog's current class
