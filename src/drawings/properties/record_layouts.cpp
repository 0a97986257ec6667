/*
 * Builds tables of the dialog records from one list, all.inc, which is included three times with
 * the macros defined differently. The first pass makes the field layouts, the second names them,
 * the third adds size and constructor for each. Lookups go from a name to its index in layouts and
 * from there to types.
 */
#include "drawings/properties/record_layouts.h"

#include <algorithm>
#include <new>

#include "drawings/properties/attribute_records.h"

namespace {

// Left undefined, so that a record without its own layout doesn't compile.
template <class T>
struct Layout_s;

#define GR_RECORD(record)        \
    template <>                  \
    struct Layout_s<record> {    \
        using Record_t = record; \
        static constexpr gr_resource_field_t fields[] = {
#define GR_INT(field, start) GR_FIELD(Record_t, field),
#define GR_REAL(field, start) GR_FIELD(Record_t, field),
#define GR_TEXT(field, size, start) GR_FIELD(Record_t, field),
#define GR_NEST(field, record) GR_NESTED(Record_t, field, record),
#define GR_END \
    }          \
    ;          \
    }          \
    ;
#include "drawings/properties/records/all.inc"

// Constructs a record in the caller's memory, which has to be large enough and aligned for T. What
// was there is overwritten without being destroyed.
template <class T>
void begin(void* record) {
    new (record) T{};
}

struct RecordType_s {
    size_t size;
    void (*begin)(void*);
};

constexpr gr_resource_t layouts[] = {
#define GR_RECORD(record) {#record, Layout_s<record>::fields},
#define GR_INT(field, start)
#define GR_REAL(field, start)
#define GR_TEXT(field, size, start)
#define GR_NEST(field, record)
#define GR_END
#include "drawings/properties/records/all.inc"
};

// findType uses the index of one table in the other, so both have to come from the same list.
constexpr RecordType_s types[] = {
// in the same order
#define GR_RECORD(record) {sizeof(record), begin<record>},
#define GR_INT(field, start)
#define GR_REAL(field, start)
#define GR_TEXT(field, size, start)
#define GR_NEST(field, record)
#define GR_END
#include "drawings/properties/records/all.inc"
};

const RecordType_s* findType(std::string_view layout) {
    const auto found = std::ranges::find(layouts, layout, &gr_resource_t::name);
    return found == std::end(layouts) ? nullptr : &types[found - std::begin(layouts)];
}

}  // namespace

std::span<const gr_resource_t> grDrawingRecordLayouts() { return layouts; }

size_t grRecordSize(std::string_view layout) {
    const RecordType_s* type = findType(layout);
    return type ? type->size : 0;
}

// For an unknown name the memory stays untouched and the result is false.
bool grBeginRecord(std::string_view layout, void* record) {
    const RecordType_s* type = findType(layout);
    if (type) type->begin(record);
    return type;
}
