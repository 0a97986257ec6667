/*
 * Declares the record behind the dialog's fields, in which *_enable switches stand beside the
 * values, and the access to its shared instance and layout.
 */
#pragma once

// The values of the dialog of reference models.

#include "base/attributes/attribute_resources.h"

struct dia_reference_attr_t {
    double scale = 1;
    char filename[256] = "", filename_old[256] = "";
    int ref_type = 0;
    int filename_enable = 1, filename_old_enable = 1, changes_enable = 1, scale_enable = 1;
    char out_file[81] = "", in_file[81] = "";
    int user_attr_enable = 1, changes = 0;
};
dia_reference_attr_t* diaGetReferenceRecord();
gr_resource_t diaReferenceLayout();
