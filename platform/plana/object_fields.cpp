/*
 * Finds a field that several record structs have: the type code picks the struct, and a generic
 * lambda then takes the address of the field in it. Both functions answer a pointer into the
 * record itself, so callers can write through it, or null where the kind has no such field. A
 * further kind that stands in a view needs its case in the switch, else it counts as standing in
 * none.
 */
#include "plana/object_fields.h"

namespace drawings {

namespace {

// Calls use(record in its own struct) for the kinds that stand in a view.
template <class Use>
auto* withStruct(model::store::Record_s& record, Use use) {
    decltype(use(static_cast<drPart_s&>(record))) none = nullptr;
    // A raw record may bear one of these type codes without being the struct for it, so the casts
    // below must not see it.
    if (typeid(record) == typeid(model::store::RawRecord_s)) return none;
    switch (record.type) {
        case GR_O_DRAWING_PART:
        case GR_O_DRAWING_PART_WELD: return use(static_cast<drPart_s&>(record));
        case GR_O_TEXT: return use(static_cast<drText_s&>(record));
        case GR_O_MARK: return use(static_cast<drMark_s&>(record));
        case GR_O_WELD: return use(static_cast<drWeldMark_s&>(record));
        case GR_O_DIMENSION: return use(static_cast<drDimension_s&>(record));
        case GR_O_DIM_SET: return use(static_cast<drDimensionSet_s&>(record));
        case GR_O_GRAPHIC_OBJECT: return use(static_cast<drGraphic_s&>(record));
        case GR_O_PLUGIN: return use(static_cast<drPlugin_s&>(record));
        case GR_O_GRID: return use(static_cast<drGrid_s&>(record));
        case GR_O_GRID_LINE: return use(static_cast<drGridLine_s&>(record));
        case GR_O_SECTION_MARK: return use(static_cast<drSectionMark_s&>(record));
        case GR_O_DETAIL_MARK: return use(static_cast<drDetailMark_s&>(record));
        default: return none;
    }
}

}  // namespace

int* viewField(model::store::Record_s& record) {
    return withStruct(record, [](auto& r) -> int* { return &r.view; });
}

uint32_t* hiddenField(model::store::Record_s& record) {
    return withStruct(record, [](auto& r) -> uint32_t* {
        // Decided when compiling, for each struct by itself: one without the field gets the branch
        // with null.
        if constexpr (requires { r.hidden; })
            return &r.hidden;
        else
            return nullptr;
    });
}

}  // namespace drawings
