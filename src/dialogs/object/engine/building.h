#pragma once

// The kit's description of a dialog, made from the attributes of the current dialog object when it is first shown.

#include <string>

#include "fenestra/binding.h"

int od_build_object_kit_dialog(const std::string& name, int subDialog);  // unless it was built before; 1 when it exists afterwards
void od_build_object_pages_into(int container, da_handler_t onChange);   // of sub-dialog 1, into a dialog of somebody else

// The right and lower edge of the fields, in the units of definitions; outputs may be null. 1 when the dialog object has attributes.
int od_sub_dialog_extent(int subDialog, int* width, int* height);
bool od_bitmap_size(const std::string& name, int* width, int* height, bool withMargin);  // pixels; false: there is no such picture

class odResourceScope_c {  // the pictures of the application that the current dialog object is a component of
public:
    odResourceScope_c();
    ~odResourceScope_c();
    odResourceScope_c(const odResourceScope_c&) = delete;
    odResourceScope_c& operator=(const odResourceScope_c&) = delete;

private:
    bool isSet = false;
};
