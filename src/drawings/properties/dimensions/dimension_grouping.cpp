/*
 * Fills the table of grouped kinds in the dimensioning dialogs and writes it back to their
 * attribute sets. Each of the four fixed kinds has a switch, shown as a row, and a least number.
 * One field serves all four numbers, so they are buffered for each dialog, and the field is copied
 * to the buffer before another kind is shown or the set is written. Display, refresh and load run
 * from the set to the table; apply and save run the other way.
 */
#include "drawings/properties/dimensions/dimension_grouping.h"

#include <algorithm>
#include <array>
#include <map>
#include <string>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/attributes/rule_tables.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/dimensions/dimension_sets.h"
#include "drawings/properties/marks/mark_content_lists.h"
#include "drawings/properties/record_layouts.h"

namespace {

struct gr_dim_grouping_row_t {  // a row of the kit
    int32_t isOn, kind;
    char label[64];
};
using Row_t = gr_dim_grouping_row_t;
using Set_t = gr_dcd_at_t;

constexpr char table[] = "grTableDimensionGrouping", leastField[] = "grOptionMinNumber";

struct Kind_s {
    const char *label, *title;
    int Set_t::*isOn;
    int Set_t::*least;
};
// The index in this array is the number that a row carries as its kind, that indexes the buffered
// numbers and that callers of the select and get functions use. A new order here changes what
// those numbers mean.
constexpr std::array<Kind_s, 4> kinds{{
    {"albl_Parts", "albl_PART_grouping_properties", &Set_t::ActivatePartGrouping, &Set_t::MinNumberForParts},
    {"albl_Bolts", "albl_BOLT_grouping_properties", &Set_t::ActivateBoltGrouping, &Set_t::MinNumberForBolts},
    {"albl_Components", "albl_COMPONENT_grouping_properties", &Set_t::ActivateComponentGrouping, &Set_t::MinNumberForComponents},
    {"albl_Cuts_Shapes", "albl_CUTS_SHAPES_grouping_properties", &Set_t::ActivateCutsShapesGrouping, &Set_t::MinNumberForCutsShapes},
}};

// One field shows the number of the selected kind; those of the others are kept here.
struct Numbers_s {
    std::array<int32_t, 4> least{};
    size_t current = 0;
};
std::map<std::string, Numbers_s, std::less<>> numbers;  // by dialog

// The cast is unchecked, so the hooks below may only name dialogs whose attributes are a Set_t.
Set_t& setOf(const gr_attr_dialog_t& row) { return *static_cast<Set_t*>(row.pCurrentAttributes); }

void showKind(const char* dialog) {  // in the current dialog
    Numbers_s& own = numbers[dialog];
    // Keeps the index inside the array: 5 becomes 3, and a negative number, huge once it is
    // unsigned, becomes 3 as well.
    own.current = std::min<size_t>(size_t(gr_mark_current_table(dialog)), kinds.size() - 1);
    const int container = diaFindKitObject(diaFindDialogObject(dialog), "grContainerCurrentItem");
    if (container) kit_dao_setattributes(container, {{"LABEL", diaGetLabelText(kinds[own.current].title)}});
    diaSetFieldValue(leastField, &own.least[own.current]);
}

// Must run while current still names the kind whose number is in the field; after showKind the
// field belongs to another one.
void keepNumber(Numbers_s& own) { diaGetFieldValue(leastField, &own.least[own.current]); }

int showGrouping(gr_attr_dialog_t* row) {
    const diaCurrentDialogScope_c scope{row->pDialogName};
    if (!scope) return 0;
    const Set_t& set = setOf(*row);
    diaTableDeleteAllRows(table);
    Numbers_s& own = numbers[row->pDialogName];
    for (size_t kind = 0; kind < kinds.size(); ++kind) {
        // The row carries its kind, so takeGrouping can assign the switches without relying on the
        // order of the rows.
        Row_t shown{set.*kinds[kind].isOn, int32_t(kind), {}};
        grSetText(shown.label, diaGetLabelText(kinds[kind].label));
        diaTableInsertRowAt(table, 0, &shown);
        own.least[kind] = set.*kinds[kind].least;
    }
    gr_mark_show_content(row->pDialogName);  // of the kind that was the last one
    showKind(row->pDialogName);
    return 1;
}

int dialogFilled(gr_attr_dialog_t* row) {
    {
        // This scope ends with its block, before the calls below, and showGrouping opens one of
        // its own.
        const diaCurrentDialogScope_c scope{row->pDialogName};
        if (scope && !optOptions_c::Get().GetBool("QZ_USE_OLD_DRAWING_CREATION_SETTINGS"))
            gr_offer_attribute_files({"gr_dcd_straight_dimensions", "gr_dcd_angle_dimensions", "gr_dcd_check_dimensions"}, ".dim");
    }
    gr_dcd_update_dependent_fields(row->pDialogName);
    return showGrouping(row);
}
int dialogRefreshed(const char* dialog) {
    gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    return row ? showGrouping(row) : 0;
}

int takeGrouping(gr_attr_dialog_t* row) {
    Set_t& set = setOf(*row);
    // With grouping disabled the set stays as it is and the apply still counts as done.
    if (!set.DimensionGrouping_en) return 1;
    const diaCurrentDialogScope_c scope{row->pDialogName};
    if (!scope) return 0;
    Numbers_s& own = numbers[row->pDialogName];
    // The number typed last is only in the field so far; without this the old buffered one would
    // go to the set.
    keepNumber(own);
    for (size_t kind = 0; kind < kinds.size(); ++kind) set.*kinds[kind].least = own.least[kind];
    size_t found = 0;
    for (const Row_t& shown : grat_ordered_table_read_rows<Row_t>(table))
        if (shown.kind >= 0 && size_t(shown.kind) < kinds.size()) {
            set.*kinds[size_t(shown.kind)].isOn = shown.isOn;
            ++found;
        }
    gr_mark_content_to_set(*row);
    // Four rows with a valid kind must have been read, otherwise the apply or save reports
    // failure.
    return found == kinds.size();
}

const bool isHooked = grAddDialogHooks(
    {.pRefreshCB = dialogRefreshed, .pDisplayCB = dialogFilled, .pApplyCB = takeGrouping, .pSaveCB = takeGrouping, .pLoadCB = showGrouping},
    {"wdcd_dial", "adcd_dial", "cudcd_dial"});

int grDimGroupingTableSelectCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope) return 0;
    // The order matters: the number is saved under the old kind, then the table changes, and only
    // then does showKind overwrite the field.
    keepNumber(numbers[dialog]);
    gr_mark_change_table(dialog);
    showKind(dialog);
    return 0;
}

constexpr da_field_t columns[] = {DA_FIELD(Row_t, "col_IsGrouped", isOn), DA_FIELD(Row_t, "col_GroupedKind", label)};

}  // namespace

DA_RECORD(gr_dim_grouping_row_t);
DA_CALLBACK(grDimGroupingTableSelectCB);

std::span<const da_field_t> gr_dimension_grouping_columns() { return columns; }

bool gr_dim_grouping_select_number(const char* dialog, int kind) {
    const diaCurrentDialogScope_c scope{dialog};
    // Kinds count from 0 but rows from 1, so bolts, kind 1, are row 2.
    return scope && kind >= 0 && size_t(kind) < kinds.size() && diaTableSelectRow(table, 0, kind + 1, 0, true);
}

int gr_dim_grouping_get_number(const char* dialog, int ifNone) {
    const diaCurrentDialogScope_c scope{dialog};
    const auto selected = grat_selected_rule<Row_t>(table);
    return selected.key ? selected.row.kind : ifNone;
}
