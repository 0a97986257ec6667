/*
 * Fills the menus of bolt, stud and hole fields in component dialogs and keeps dependent fields in
 * step. Each fill function makes the field's dialog current through FieldScope_c, then offers
 * entries from the bolt catalog or a fixed list while holding on to the present value where it
 * can. Sizes depend on the standard and stud lengths on both, so menus are filled in that order,
 * and a partner field that isn't named is found by its name pattern.
 */
#include "dialogs/object/connections/catalog_fields.h"

#include <optional>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/option_menus.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "catalogs/components/catalog_callbacks.h"
#include "dialogs/object/connections/bolt_field_names.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/field_values.h"
#include "dialogs/parts/bolt_attributes.h"
#include "indexa/bolts.h"

namespace {

constexpr int bolts = 0, studs = 1;

class FieldScope_c {  // the dialog of a field is the current one, as kit dialog and as dialog object
public:
    FieldScope_c(const char* dialog, const char* field) : kitDialog(dialog), exists(kitDialog && field && kit_dad_existfield(field)) {
        if (exists) od_select_class_of_kit_dialog(dialog);
    }
    explicit operator bool() const { return exists; }

private:
    // Members are set up in the order of declaration and go in reverse. This one comes first, so
    // it exists before the constructor selects another dialog object and is the last to go.
    jointCurrentScope_c restoring;
    // Must stay in front of exists, whose value is worked out with this dialog as the current one.
    diaCurrentDialogScope_c kitDialog;
    bool exists;
};

catalogs::BoltCatalog_i& catalog() { return *catalogs::BoltCatalog_i::Get(); }

// A field that can't be read, an empty one and one showing the default label all count as no
// choice.
std::optional<std::string> choiceOf(const std::string& field) {  // nothing: the default
    const std::string text = od_read_text_field(field).value_or("");
    return text.empty() || text == diaGetLabelText("albl_Default") ? std::nullopt : std::optional(text);
}

void fill(const std::string& field, std::vector<std::string> items) {
    // Read before the menu is replaced, to be put back afterwards. A field that can't be read is
    // left alone.
    const std::optional<std::string> before = od_read_text_field(field);
    if (!before) return;
    items.insert(items.begin(), diaGetLabelText("albl_Default"));
    diaSetOptionMenuTexts(field, items);
    // If the old text can't be set, for instance as the new standard lacks that size, the field
    // falls back to the default entry.
    if (!diaSetFieldValue(field.c_str(), before->c_str())) diaSetFieldValue(field.c_str(), items[0].c_str());
}

void fillSizes(const std::string& field, int unitKind) {
    std::vector<std::string> items;
    // Lengths and sizes are written by different formatters.
    for (const double size : od_offered_sizes(unitKind, field))
        items.push_back(unitKind == OD_UNIT_STUD_LENGTH ? dia_screw_format_value(size) : dia_screw_format_size(size));
    fill(field, items);
}

void fillChoices(const std::string& field, std::initializer_list<std::pair<int, const char*>> choices) {
    const std::optional<int> before = od_read_field(field);
    if (!before) return;
    std::vector<int> values;
    std::vector<const char*> labels;
    for (const auto& [value, key] : choices) {
        values.push_back(value);
        labels.push_back(diaGetLabelText(key));
    }
    diaSetOptionMenuInts(field.c_str(), labels.data(), values.data(), int(values.size()));
    // The value is put back without a fallback, unlike in fill: these lists are fixed and don't
    // vary with other fields.
    diaSetFieldValue(field.c_str(), &*before);
}

// The default standard of studs comes from the catalog, that of bolts from an option, as
// od_offered_sizes shows.
std::string studStandardOf(const std::string& field) {
    std::string first;
    catalog().GetStudStandard(first, studs);
    return choiceOf(field).value_or(first);
}

void enableWithCheckBox(const std::string& field, bool on) {
    const od_attribute_s* attribute = od_find_attribute(field);
    if (!attribute || attribute->toggleName.empty()) return;
    od_set_field_attribute(field, diaFieldSensitive, on);
    // A check box that the field doesn't own keeps its state. A field without one is not touched
    // at all.
    if (attribute->OwnsToggle()) od_set_field_attribute(attribute->toggleName, diaFieldSensitive, on);
}

// Null and "" both mean that the caller leaves the field to be looked up.
bool isGiven(const char* field) { return field && *field; }

}  // namespace

// Reads the partner fields of the current dialog object, so the right one must be selected
// beforehand, as FieldScope_c does here.
std::vector<double> od_offered_sizes(int unitKind, const std::string& field) {
    if (unitKind == OD_UNIT_BOLT_SIZE) {
        const auto standard = choiceOf(odGetBoltFieldNameByFieldType(OD_UNIT_BOLT_STANDARD, field));
        return catalog().GetSizes(standard.value_or(optOptions_c::Get().GetString("QZ_BOLT_STANDARD")));
    }
    // For a length the way goes over the size to the standard: "length2" leads to "size2", and
    // that to "standard2" or else "standard".
    const std::string sizeField = unitKind == OD_UNIT_STUD_SIZE ? field : odGetStudFieldNameByFieldType(OD_UNIT_STUD_SIZE, field);
    const std::string standard = studStandardOf(odGetStudFieldNameByFieldType(OD_UNIT_STUD_STANDARD, sizeField));
    const std::vector<double> sizes = catalog().GetSizes(standard);
    if (unitKind != OD_UNIT_STUD_LENGTH) return sizes;
    double size = 0;
    // A chosen size is read back from its text with the help of the offered sizes; the default one
    // is asked of the catalog for this standard.
    if (const std::optional<std::string> text = choiceOf(sizeField))
        size = dia_screw_read_value(sizes, *text);
    else
        catalog().GetStudSize(standard, size);
    return catalog().GetLengths(standard, size);
}

int dia_od_fill_bolt_standard_menu(const char* dialog, const char* field) {
    if (const FieldScope_c scope{dialog, field}) {
        fill(field, catalog().GetStandards(bolts));
        // Looked at after the fill, which may itself have put the field back to the default. The
        // sizes then have to follow the default standard.
        if (!choiceOf(field)) dia_od_fill_bolt_size_menu(dialog, field, nullptr);
    }
    return 0;
}

int dia_od_fill_bolt_size_menu(const char* dialog, const char* standardField, const char* sizeField) {
    if (const FieldScope_c scope{dialog, standardField})
        fillSizes(isGiven(sizeField) ? sizeField : odGetBoltFieldNameByFieldType(OD_UNIT_BOLT_SIZE, standardField), OD_UNIT_BOLT_SIZE);
    return 0;
}

int dia_od_fill_stud_standard_menu(const char* dialog, const char* field) {
    if (const FieldScope_c scope{dialog, field}) fill(field, catalog().GetStandards(studs));
    return 0;
}

int dia_od_fill_stud_size_menu(const char* dialog, const char* standardField, const char* sizeField) {
    if (const FieldScope_c scope{dialog, standardField}) {
        const std::string field = isGiven(sizeField) ? sizeField : odGetStudFieldNameByFieldType(OD_UNIT_STUD_SIZE, standardField);
        fillSizes(field, OD_UNIT_STUD_SIZE);
        // Comes after the sizes, because the lengths are worked out from the size field as the
        // fill has left it.
        dia_od_fill_stud_length_menu(dialog, field.c_str(), nullptr);
    }
    return 0;
}

int dia_od_fill_stud_length_menu(const char* dialog, const char* sizeField, const char* lengthField) {
    if (const FieldScope_c scope{dialog, sizeField})
        fillSizes(isGiven(lengthField) ? lengthField : odGetStudFieldNameByFieldType(OD_UNIT_STUD_LENGTH, sizeField), OD_UNIT_STUD_LENGTH);
    return 0;
}

int dia_od_fill_site_workshop_menu(const char* dialog, const char* field) {
    if (const FieldScope_c scope{dialog, field}) fillChoices(field, {{0, "albl_Site"}, {1, "albl_Workshop"}});
    return 0;
}

int dia_od_fill_slot_type_menu(const char* dialog, const char* field) {
    if (const FieldScope_c scope{dialog, field})
        fillChoices(field, {{OD_UNSET_INTEGER, "albl_Default"}, {0, "albl_Slotted"}, {1, "albl_Oversized"}});
    return 0;
}

int dia_od_fill_slot_direction_menu(const char* dialog, const char* typeField) {
    const FieldScope_c scope{dialog, typeField};
    if (!scope) return 0;
    const int type = od_read_field(typeField).value_or(OD_UNSET_INTEGER);
    // The default counts as a slot, so direction and slot length stay open for it; an oversized
    // hole, type 1, closes both.
    const bool isSlot = type == 0 || type == OD_UNSET_INTEGER;
    const std::string direction = odGetHoleFieldNameByFieldType(OD_UNIT_HOLE_DIRECTION, typeField);
    fillChoices(direction, {{OD_UNSET_INTEGER, "albl_Default"}, {1, "albl_Odd"}, {2, "albl_Even"}, {0, "albl_Parallel"}});
    // Has to follow fillChoices, which writes the earlier direction back. An oversized hole thus
    // ends at 0, the parallel entry.
    if (type == 1) od_write_field(direction, 0);
    enableWithCheckBox(direction, isSlot);
    enableWithCheckBox(odGetLongHoleFieldNameByFieldType(OD_UNIT_DISTANCE, typeField), isSlot);
    return 0;
}

// Gives 0 without a dialog or field, otherwise 1 or 0 as the browser call succeeds or not.
int dia_select_component_cb(const char* dialog, const char*, const char* field) {
    return dialog && field && catalogOpenElementCatalogBrowserForField(dialog, field);
}
