/*
 * Builds the set that Modify works with in a dialog below another. The dialog's working values are
 * laid into a copy of its parent's working set, where only the check box that covers them is left
 * on, and this is repeated upwards to the top. Where a child belongs in its parent follows from
 * addresses: its stored set has to lie within the parent's working set. A dialog without a parent
 * gets its live working set and no copy.
 */
#include "drawings/attributes/partial_sets.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <initializer_list>
#include <string>

#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/record_layouts.h"

namespace {

// Check boxes of sub-sets that are not named after them
struct Shared_s {
    std::string_view enable;
    std::initializer_list<std::string_view> sets;
};
const Shared_s sharedChecks[] = {
    {"part_en", {"vp", "dp"}},
    {"npart_en", {"vnp", "dnp"}},
    {"screw_en", {"vs"}},
    {"pmark_en", {"vpm"}},
    {"npmark_en", {"vnpm"}},
    {"smark_en", {"vsm"}},
    {"jmark_en", {"vjm"}},
    {"weld_en", {"vwel"}},
    {"grid_en", {"vg"}},
    {"filter_en", {"vfilter"}},
    {"np_filter_en", {"vnp_filter"}},
    {"rebars_en", {"vrebar"}},
    {"rebar_en", {"drebar"}},
    {"rebar_mark_en", {"vrm"}},
    {"rmark_en", {"drmark"}},
    {"surf_en", {"vsurf", "dsurf"}},
    {"surf_mark_en", {"vsurfm"}},
    {"surfmark_en", {"dsurfmark"}},
    {"ref_en", {"vref", "drefobj"}},
    {"dprot_en", {"dpro"}},
};

// The name has to be that of a known layout, as the result of the search is used without a test.
const gr_resource_t& layoutNamed(std::string_view name) { return *std::ranges::find(grDrawingRecordLayouts(), name, &gr_resource_t::name); }

const gr_resource_field_t* find(const gr_resource_t& layout, std::string_view name) {
    const auto field = std::ranges::find(layout.fields, name, &gr_resource_field_t::name);
    return field == layout.fields.end() ? nullptr : &*field;
}

// A check box named after the value comes first: for "vp" these are "vp_en" and "vp_enable". Then
// the table is asked, which leads to "part_en". A shared check box that this layout doesn't have
// is passed over.
const gr_resource_field_t* checkOf(const gr_resource_t& layout, std::string_view value) {
    for (const char* ending : {"_en", "_enable"})
        if (const auto* check = find(layout, std::string(value) + ending)) return check;
    for (const Shared_s& shared : sharedChecks)
        if (std::ranges::count(shared.sets, value))
            if (const auto* check = find(layout, shared.enable)) return check;
    return nullptr;
}

bool isPlain(const gr_resource_field_t& field) { return field.type == "int" || field.type == "double" || field.type == "str"; }
bool isCheck(const gr_resource_field_t& field) {
    const std::string_view name = field.name;
    return field.type == "int" && (name.ends_with("_en") || name.ends_with("_enable"));
}

int& number(char* set, const gr_resource_field_t& field) { return *reinterpret_cast<int*>(set + field.offset); }

}  // namespace

const gr_attr_dialog_t& grTopDialog(const gr_attr_dialog_t& row) {
    const gr_attr_dialog_t* top = &row;
    while (*top->pParentName) {
        const gr_attr_dialog_t* parent = FindAttributeDialog(top->pParentName);
        // A parent name without a row ends the climb, and the last dialog found is the top.
        if (!parent) break;
        top = parent;
    }
    return *top;
}

std::shared_ptr<const void> grSetToModify(const gr_attr_dialog_t& row) {
    const gr_attr_dialog_t* parent = *row.pParentName ? FindAttributeDialog(row.pParentName) : nullptr;
    // The pointer shares an empty owner, so it never frees the working set it points to.
    if (!parent) return {std::shared_ptr<void>(), row.pCurrentAttributes};

    // What the dialog applies has its place in the working set of the one above.
    const auto place = static_cast<const char*>(row.pStoredAttributes) - static_cast<const char*>(parent->pCurrentAttributes);
    // Without a place in the parent the values can't be laid into it, and the answer is what the
    // parent itself would give. A child of 100 bytes at place 400 would end at 500 and doesn't fit
    // into a parent of 480.
    if (place < 0 || size_t(place) + row.AttributesSize > parent->AttributesSize) return grSetToModify(*parent);
    const std::shared_ptr<char> set(static_cast<char*>(std::malloc(parent->AttributesSize)), &std::free);
    std::memcpy(set.get(), parent->pCurrentAttributes, parent->AttributesSize);
    std::memcpy(set.get() + place, row.pCurrentAttributes, row.AttributesSize);

    const gr_resource_t& layout = layoutNamed(gr_get_dialog_layout_name(parent->pDialogName));
    // Only the parent's own check boxes go off. Those inside nested records aren't fields of this
    // layout, so what was ticked in the child dialog is kept.
    for (const gr_resource_field_t& field : layout.fields)
        if (isCheck(field)) number(set.get(), field) = 0;
    // The nested record that begins exactly where the child's values were laid is the part to
    // modify, so its check box goes on again.
    for (const gr_resource_field_t& field : layout.fields)
        if (field.offset == place && !isPlain(field))
            if (const gr_resource_field_t* check = checkOf(layout, field.name)) number(set.get(), *check) = 1;
    if (!*parent->pParentName) return set;

    // Below two others: up once more.
    gr_attr_dialog_t between = *parent;
    // Only the working values are exchanged for the copy. The stored address stays the parent's,
    // because the next round finds the place in the dialog above from it.
    between.pCurrentAttributes = set.get();
    return grSetToModify(between);
}
