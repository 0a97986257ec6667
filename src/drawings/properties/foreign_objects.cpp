// Files and links that a drawing shows: their frame is a graphic object, which carries a record of what is inside.

#include "drawings/properties/attribute_records.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/object_kinds.h"
#include "plana/drawings.h"

namespace {

// A type of 0, also used for an object that is no foreign graphic, matches nothing. With one
// argument, second repeats the first.
template <int first, int second = first>
bool isForeign(drObject_c& object) {
    const auto* graphic = dynamic_cast<const drForeignGraphic_c*>(&object);
    const int type = graphic ? graphic->GetForeignObject().file_type : 0;
    return type && (type == first || type == second);
}

// to has to point to a Set and the object must have passed isForeign, as neither cast is checked.
// The inside is read after the frame, so its value wins where both have the same name.
template <class Set>
void read(void* to, const drObject_c& object) {
    auto& set = *static_cast<Set*>(to);
    const drForeignObject_s& inside = static_cast<const drForeignGraphic_c&>(object).GetForeignObject();
    gr_values_from_library(set, static_cast<const drGraphic_s&>(object.Record()));
    gr_values_from_library(set, inside);
    // The transfer by name passes over this inner struct, so it is copied whole.
    if constexpr (requires { set.TextEffect; }) set.TextEffect = inside.effects;
}

template <class Set>
void write(const void* from, drObject_c& object) {
    const auto& set = *static_cast<const Set*>(from);
    auto& graphic = static_cast<drForeignGraphic_c&>(object);
    gr_modify_library(set, static_cast<drGraphic_s&>(object.Record()), 0);
    // The frame's record is changed in place, but the inside as a copy, which SetForeignObject
    // gives back at the end.
    drForeignObject_s inside = graphic.GetForeignObject();
    gr_modify_library(set, inside, 0);
    if constexpr (requires { set.TextEffect; })
        if (set.TextEffect_en) inside.effects = set.TextEffect;
    graphic.SetForeignObject(inside);
}

// Starts at 1, which leaves 0 free for isForeign to refuse.
enum FileType_e { HYPERLINK = 1, TEXT_FILE, DWG_FILE, LINKED_DRAWING };
constexpr grObjectKind_s kinds[] = {
    {"fo_asc_dial", isForeign<TEXT_FILE>, read<gr_fo_asc_at_t>, write<gr_fo_asc_at_t>},
    {"fo_dwg_dial", isForeign<DWG_FILE>, read<gr_fo_dwg_at_t>, write<gr_fo_dwg_at_t>},
    {"fo_link_dial", isForeign<HYPERLINK, LINKED_DRAWING>, read<gr_fo_link_at_t>, write<gr_fo_link_at_t>},
    {"link_drawing_dial", isForeign<HYPERLINK, LINKED_DRAWING>, read<gr_fo_link_at_t>, write<gr_fo_link_at_t>},
};

}  // namespace

std::span<const grObjectKind_s> gr_foreign_kinds() { return kinds; }
