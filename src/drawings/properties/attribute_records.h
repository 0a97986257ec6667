#pragma once

// The records behind the dialogs of drawings, of views and of the objects in them: their attribute sets. records/*.inc declares each field
// once, with the value it begins with. From that come these structs and their layouts, by which attribute files are read and written
// (attributes/drawing_resources.h). They are large, a whole drawing takes 390 KB: keep them off the stack.

#include <string_view>

#define GR_RECORD(record) \
    struct record {       \
        static constexpr std::string_view layout_name = #record;
#define GR_INT(field, start) int field = start;
#define GR_REAL(field, start) double field = start;
#define GR_TEXT(field, size, start) char field[size] = start;
#define GR_NEST(field, record) record field;
#define GR_END \
    }          \
    ;
#include "drawings/properties/records/all.inc"

struct gr_object_select_dialog_t {  // has no files
    int diaIsDrawingId = 1;
    char diaIdString[257] = "";
};
