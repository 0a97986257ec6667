/*
 * Holds the one record of dialog values that callers share by pointer, and lists its members in a
 * static table returned under the record's type name.
 */
#include "dialogs/referencemodels/reference_attributes.h"

dia_reference_attr_t* diaGetReferenceRecord() {
    // Lives until the program ends, so what one caller writes the next one reads.
    static dia_reference_attr_t values;
    return &values;
}

gr_resource_t diaReferenceLayout() {
    using R = dia_reference_attr_t;
    static constexpr gr_resource_field_t fields[] = {
        GR_FIELD(R, scale),          GR_FIELD(R, filename),         GR_FIELD(R, filename_old),
        GR_FIELD(R, ref_type),       GR_FIELD(R, filename_enable),  GR_FIELD(R, filename_old_enable),
        GR_FIELD(R, changes_enable), GR_FIELD(R, scale_enable),     GR_FIELD(R, out_file),
        GR_FIELD(R, in_file),        GR_FIELD(R, user_attr_enable), GR_FIELD(R, changes)};
    return {"dia_reference_attr_t", fields};
}
