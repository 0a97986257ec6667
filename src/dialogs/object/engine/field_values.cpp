/*
 * Carries values between kit fields and the dialog layer of attributes, in both directions.
 * Reading goes from od_read_sub_dialog_fields through od_field_value, which picks a reader by the
 * attribute's value type; showing goes from od_set_dialog_fieldvalues through od_show_value to
 * write, where the state also decides whether a field is greyed or hidden. Each conversion on
 * reading has its counterpart on showing: the default text, the menu offset, profile names and
 * restraints. Restraint fields also depend on the shared current section, which must be taken
 * before they are read or shown. Menus are filled before their value is set, because a menu can
 * refuse an entry that it lacks.
 */
#include "dialogs/object/engine/field_values.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/tools/tool_dstring.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/connections/bolt_field_names.h"
#include "dialogs/object/connections/catalog_fields.h"
#include "dialogs/object/connections/restraints.h"
#include "dialogs/object/engine/field_rules.h"
#include "dialogs/parts/bolt_attributes.h"
#include "fundora/conversion.h"

using model::store::Value_t;

namespace {

bool exists(const std::string& field) { return kit_dad_existfield(field.c_str()); }
std::string defaultText() { return diaGetLabelText("albl_Default"); }

bool isSpecial(std::string_view field) {  // of the dialog itself: never shifted, never cleared
    constexpr std::string_view names[] = {"ad_root",     "get_menu",   "zsuunta",  "name_enable", "detail_type",
                                          "saveas_file", "joint_code", "group_no", "ac_root"};
    return std::ranges::count(names, field);
}

bool isStandard(const od_attribute_s& field) { return field.unitKind == OD_UNIT_BOLT_STANDARD || field.unitKind == OD_UNIT_STUD_STANDARD; }
bool isRestraint(const od_attribute_s& field) { return field.unitKind == OD_UNIT_ANALYSIS_RESTRAINT; }
// These two hold for the whole set of restraints, so their values bypass the conversion by the
// current section.
bool isOfAllSections(const od_attribute_s& field) { return field.name == "use_restraints" || field.name == "restraints_sec"; }

// Profile names are converted only while input is in imperial units. Reading and showing must both
// ask this, or a name would be converted one way only.
bool convertsProfile(const od_attribute_s& field, const std::string& text) {
    return field.fieldCallback.parameter == "profile" && !text.empty() && conversion::get_use_imperial_units_input();
}

template <class Number>
void readNumber(const std::string& field, Number& value) {
    const std::optional<std::string> text = od_read_text_field(field);
    if (!text) return;
    const size_t first = text->find_first_not_of(' ');
    // A blank field means unset, unlike a text that isn't a number, which leaves the value alone.
    if (first == text->npos) return void(value = OD_UNSET_INTEGER);
    Number read = value;
    // from_chars accepts no leading plus, so one is stepped over: " +12" gives 12. It stops at the
    // first character that doesn't fit, so "12 mm" gives 12 too, and on failure or overflow read
    // keeps the old value.
    std::from_chars(text->data() + first + ((*text)[first] == '+'), text->data() + text->size(), read);
    // For a double from_chars also accepts "inf" and "nan"; these are refused here.
    if (std::isfinite(double(read))) value = read;
}

// The one place through which od_write_field sets a value. It also sets the sensitivity by the
// state, so any greying done before a write is lost.
bool write(const std::string& field, const void* value, od_state_e state) {
    if (!exists(field)) return false;
    // With differing values there is no single one to show: the field is hidden, its content
    // stays, and the answer is true because nothing was refused.
    if (state == OD_VALUES_DIFFER) {
        od_set_field_attribute(field, diaFieldVisible, 0);
        return true;
    }
    // The two position fields keep the sensitivity they have; the toggles stand for them.
    if (field != "horizontal_position" && field != "vertical_position")
        od_set_field_attribute(field, diaFieldSensitive, state == OD_ONE_VALUE);
    return diaSetFieldValue(field.c_str(), value);
}

// --- Reading

Value_t readText(const od_attribute_s& field) {
    const std::string text = od_read_text_field(field.name).value_or("");
    // The default entry of a standard menu is stored as an empty text, and showText turns it back.
    if (isStandard(field) && text == defaultText()) return "";
    if (isRestraint(field)) return od_restraints().ToValue(field.name, text, od_current_restraint_section);
    return convertsProfile(field, text) ? models().ProfileToInternal(text) : text;
}

int readRestraintOption(const od_attribute_s& field) {
    od_value_s value = field.dialog;
    if (const std::optional<int> shown = od_read_field(field.name))
        value.Set(OD_KIND_INTEGER,
                  isOfAllSections(field) ? *shown : od_restraints().ToValue(field.name, *shown, od_current_restraint_section));
    // With nothing usable in the field or the dialog layer, the applied value is taken, so that an
    // unset option isn't carried on.
    return value.integer == OD_UNSET_INTEGER ? field.applied.integer : value.integer;
}

// An empty field and the default entry both mean unset. Other texts are looked up among the sizes
// offered for this kind of field.
double readSize(const od_attribute_s& field) {
    const std::string text = od_read_text_field(field.name).value_or("");
    if (text.empty() || text == defaultText()) return OD_UNSET_DOUBLE;
    return dia_screw_read_value(od_offered_sizes(field.unitKind, field.name), text);
}

// --- Showing

const char* currentDialog() { return kit_dad_getcurrentdialog(); }

bool showText(const od_attribute_s& field, std::string text) {
    if (convertsProfile(field, text)) text = models().ProfileToCurrent(text);
    // The menu must have its entries before the text is set, or the kit can't find the one to
    // select.
    if (field.unitKind == OD_UNIT_BOLT_STANDARD) dia_od_fill_bolt_standard_menu(currentDialog(), field.name.c_str());
    if (field.unitKind == OD_UNIT_STUD_STANDARD) dia_od_fill_stud_standard_menu(currentDialog(), field.name.c_str());
    if (isStandard(field) && text.empty()) text = defaultText();
    if (isRestraint(field)) {
        const Value_t shown = od_restraints().ToText(field.name, text, od_current_restraint_section);
        if (const auto* number = std::get_if<double>(&shown)) text = tool_ftoa_trimmed(0, 6, *number);
        if (const auto* entry = std::get_if<std::string>(&shown)) text = *entry;
    }
    // get_menu isn't written at all. An empty text counts as shown even when the kit refuses it; a
    // false answer would make od_set_dialog_fieldvalues untick the field's box.
    return field.name == "get_menu" || od_write_field(field.name, text, field.dialog.state) || text.empty();
}

bool showRestraintOption(const od_attribute_s& field, int value) {
    if (isOfAllSections(field)) {
        const bool isShown = od_write_option_field(field.name, value, field.DefaultValue(), field.optionOffset, field.dialog.state);
        // Switching the restraints off disables their fields as well, but only after this field
        // has been written.
        if (field.name == "use_restraints" && value == 0) od_enable_restraint_fields(false);
        return isShown;
    }
    // The stored value is converted for the current section first, so the entry shown can differ
    // from it; the combination is applied by what is shown.
    od_value_s shown;
    shown.Set(OD_KIND_INTEGER, od_restraints().ToText(field.name, value, od_current_restraint_section));
    const bool isShown = od_write_field(field.name, shown.integer, field.dialog.state);
    if (field.name == "restraint_comb") od_apply_restraint_combination(shown.integer);
    return isShown;
}

bool showOption(const od_attribute_s& field, int value) {
    if (isRestraint(field)) return showRestraintOption(field, value);
    if (field.unitKind == OD_UNIT_HOLE_TYPE) dia_od_fill_slot_type_menu(currentDialog(), field.name.c_str());
    if (field.unitKind == OD_UNIT_BOLT_TYPE) dia_od_fill_site_workshop_menu(currentDialog(), field.name.c_str());
    const bool isShown = od_write_option_field(field.name, value, field.DefaultValue(), field.optionOffset, field.dialog.state);
    // The direction menu gets the name of the type field, not its value, so the type must already
    // be written when it is filled.
    if (field.unitKind == OD_UNIT_HOLE_TYPE) dia_od_fill_slot_direction_menu(currentDialog(), field.name.c_str());
    // An unset value counts as shown, whatever the menu answered.
    return isShown || value == OD_UNSET_INTEGER;
}

// The field whose choice decides which sizes a menu offers. Empty: none.
std::string fieldAbove(const od_attribute_s& size) {
    // The chains are bolt standard to bolt size, and stud standard to stud size to stud length.
    // Menus of other kinds have no field above them.
    if (size.value_type != OD_OPTION_FLOAT) return "";
    if (size.unitKind == OD_UNIT_BOLT_SIZE) return odGetBoltFieldNameByFieldType(OD_UNIT_BOLT_STANDARD, size.name);
    if (size.unitKind == OD_UNIT_STUD_SIZE) return odGetStudFieldNameByFieldType(OD_UNIT_STUD_STANDARD, size.name);
    return size.unitKind == OD_UNIT_STUD_LENGTH ? odGetStudFieldNameByFieldType(OD_UNIT_STUD_SIZE, size.name) : "";
}

bool showSize(const od_attribute_s& field, double value) {
    const bool isOfCatalog =
        field.unitKind == OD_UNIT_BOLT_SIZE || field.unitKind == OD_UNIT_STUD_SIZE || field.unitKind == OD_UNIT_STUD_LENGTH;
    if (field.value_type == OD_OPTION_FLOAT && isOfCatalog) {
        const auto fill = field.unitKind == OD_UNIT_BOLT_SIZE   ? dia_od_fill_bolt_size_menu
                          : field.unitKind == OD_UNIT_STUD_SIZE ? dia_od_fill_stud_size_menu
                                                                : dia_od_fill_stud_length_menu;
        // Without a field above, the size field's own name is passed in its place.
        const std::string above = fieldAbove(field);  // a component's variables need not have one
        fill(currentDialog(), (above.empty() ? field.name : above).c_str(), field.name.c_str());
    }
    // Answers true even if the default text is refused, so an unset size never unticks its check
    // box.
    if (value == OD_UNSET_DOUBLE) {
        od_write_field(field.name, defaultText(), field.dialog.state);
        return true;
    }
    const std::string text = field.unitKind == OD_UNIT_STUD_LENGTH ? dia_screw_format_value(value) : dia_screw_format_size(value);
    return od_write_field(field.name, text, field.dialog.state);
}

}  // namespace

// --- One field, by its name

std::optional<int> od_read_field(const std::string& field) {
    int32_t value = 0;
    // The size test keeps the kit from copying a longer field, such as a text, into these four
    // bytes.
    if (!exists(field) || dad_getfieldsize(field.c_str()) != sizeof value || !diaGetFieldValue(field.c_str(), &value)) return {};
    return value;
}

std::optional<std::string> od_read_text_field(const std::string& field) {
    std::string text;
    if (!exists(field) || !diaFieldGetString(field.c_str(), text)) return {};
    return text;
}

void od_read_int_field(const std::string& field, int& value) { readNumber(field, value); }
void od_read_double_field(const std::string& field, double& value) { readNumber(field, value); }

// Undoes the shift of od_write_option_field. With offset 1, entry 3 reads as 2, and entry 0 stands
// for no choice and reads as unset. A field that can't be read leaves the value as it was.
void od_read_option_field(const std::string& field, int& value, int offset) {
    if (const std::optional<int> shown = od_read_field(field))
        value = offset != 1 || isSpecial(field) ? *shown : *shown > 0 ? *shown - 1 : OD_UNSET_INTEGER;
}

bool od_write_field(const std::string& field, int value, od_state_e state) { return write(field, &value, state); }
bool od_write_field(const std::string& field, const std::string& text, od_state_e state) { return write(field, text.c_str(), state); }

bool od_set_int_field(const std::string& field, int value, od_state_e state) {
    return od_write_field(field, value == OD_UNSET_INTEGER ? "" : std::to_string(value), state);
}

bool od_set_double_field(const std::string& field, double value, od_state_e state) {
    return od_write_field(field, value == OD_UNSET_DOUBLE ? "" : od_cut_text(tool_ftoa_trimmed(1, 10, value)), state);
}

bool od_write_option_field(const std::string& field, int value, int standard, int offset, od_state_e state) {
    // An unset value selects the standard entry when the menu has no offset and a standard other
    // than -1, else entry 0.
    if (value == OD_UNSET_INTEGER) return od_write_field(field, !offset && standard != -1 ? standard : 0, state);
    // With offset 1 the value 2 becomes entry 3, as entry 0 is kept for unset. The largest integer
    // isn't shifted, because adding 1 would overflow.
    return od_write_field(field, offset == 1 && !isSpecial(field) && value < INT32_MAX ? value + 1 : value, state);
}

void od_set_field_attribute(const std::string& field, int attribute, int value) {
    if (exists(field)) diaSetFieldAttribute(field.c_str(), attribute, &value);
}

// --- One attribute

od_value_s od_field_value(const od_attribute_s& field) {
    // Starts from a copy of the dialog layer, so a missing field, an unreadable one or an unknown
    // type keeps its value and state. The attribute itself isn't changed, which od_field_changed
    // relies on.
    od_value_s value = field.dialog;
    if (!exists(field.name)) return value;
    switch (field.value_type) {
        case OD_INTEGER: od_read_int_field(field.name, value.integer); break;
        case OD_FLOAT: od_read_double_field(field.name, value.real); break;
        case OD_STRING:
        case OD_STRING_OPTION: value.Set(OD_KIND_TEXT, readText(field)); break;
        case OD_TOGGLE: value.integer = od_read_field(field.name).value_or(value.integer); break;
        case OD_OPTION_FLOAT: value.real = readSize(field); break;
        case OD_OPTION:
            isRestraint(field) ? void(value.integer = readRestraintOption(field))
                               : od_read_option_field(field.name, value.integer, field.optionOffset);
            break;
        default: break;
    }
    return value;
}

int od_get_dialog_fieldvalues(od_attribute_s* field) {
    if (!field) return 0;
    field->dialog = od_field_value(*field);
    return 1;
}
// Compares only the kind of value that the attribute's type uses; the other members may hold
// anything.
bool od_field_changed(const od_attribute_s& field) { return od_field_value(field).Get(field.Kind()) != field.dialog.Get(field.Kind()); }

// The value comes from the caller, but the state comes from the attribute's dialog layer, so a
// value of another layer is shown greyed or hidden just as the dialog value would be.
bool od_show_value(const od_attribute_s& field, const od_value_s& value) {
    switch (field.value_type) {
        case OD_INTEGER: return od_set_int_field(field.name, value.integer, field.dialog.state);
        case OD_FLOAT: return od_set_double_field(field.name, value.real, field.dialog.state);
        case OD_STRING:
        case OD_STRING_OPTION: return showText(field, value.text);
        case OD_TOGGLE: return od_write_field(field.name, value.integer == OD_UNSET_INTEGER ? 0 : value.integer, field.dialog.state);
        case OD_OPTION: return showOption(field, value.integer);
        case OD_OPTION_FLOAT: return showSize(field, value.real);
        default: return true;
    }
}

// --- A sub-dialog

int od_read_sub_dialog_fields(const std::string& kitDialog, int subDialog) {
    const diaCurrentDialogScope_c scope{kitDialog.c_str()};
    if (!scope) return 0;
    od_take_restraint_section();  // another dialog may have been filled since
    for (od_attribute_s* field : od_attributes(subDialog)) {
        od_get_dialog_fieldvalues(field);
        // A check box that can't be read keeps its last dialog value.
        if (field->OwnsToggle()) field->dialog.toggle = od_read_field(field->toggleName).value_or(field->dialog.toggle);
    }
    // Asks for the attributes of the whole dialog object, so the answer is 1 even when this
    // sub-dialog has none.
    return !od_attributes().empty();
}

// Fills the fields in a fixed order: values with their check boxes, then the rules, restraints and
// positions, which depend on the values already shown.
int od_set_dialog_fieldvalues(const std::string& kitDialog, int subDialog) {
    const diaCurrentDialogScope_c scope{kitDialog.c_str()};
    if (!scope) return 0;
    const std::vector<od_attribute_s*> fields = od_attributes(subDialog);
    if (od_find_attribute("restraints_sec")) od_take_restraint_section();
    for (od_attribute_s* field : fields) {
        // The menu of sizes is built from the field above it, so that one is shown first, and once
        // more on its own turn.
        if (const od_attribute_s* above = od_find_attribute(fieldAbove(*field))) od_show_value(*above, above->dialog);  // it may come later
        if (field->value_type == OD_OPTION && isRestraint(*field) && field->dialog.integer == OD_UNSET_INTEGER)
            field->dialog.integer = field->applied.integer;
        // A menu that can't show the value shows another one, which Modify must not write unasked.
        if (!od_show_value(*field, field->dialog) && exists(field->name) && field->OwnsToggle()) field->dialog.toggle = 0;
        if (field->OwnsToggle()) od_write_field(field->toggleName, field->dialog.toggle, field->dialog.state);
        // Must follow the writing, which makes the field sensitive again.
        if (field->isReadOnly) od_set_field_attribute(field->name, diaFieldSensitive, 0);
    }
    // The rules read their driving fields from the kit, so every field has to be filled first.
    // They also grey fields that the writing has just opened.
    od_run_rules();
    od_refresh_restraint_fields();
    od_sync_position_toggles();
    // Last, so that its sensitivity for the positions and offsets stands over that of the rules.
    od_exact_positions_cb();
    return !od_attributes().empty();
}

// Works without a displayed dialog too: then only the dialog layer is unset, and for sub-dialog 1
// nothing changes.
void od_clear_sub_dialog_fields(const std::string& kitDialog, int subDialog) {
    const diaCurrentDialogScope_c isShown{kitDialog.c_str()};
    for (od_attribute_s* field : od_attributes(subDialog)) {
        const std::string& name = field->name;
        const od_value_type_e type = field->value_type;
        const od_state_e state = field->dialog.state;
        // This field and zsuunta count as special and are skipped below, so they are reset before
        // that test.
        if (isShown && name == "joint_code") od_write_field(name, "", state);
        if (isShown && name == "zsuunta" && type == OD_OPTION) od_write_field(name, 7, state);
        if (isSpecial(name) || (isRestraint(*field) && (type == OD_STRING || type == OD_OPTION))) continue;
        // The dialog layer of sub-dialog 1 is kept and only its fields are blanked. In the others,
        // option and text option attributes keep their dialog values too.
        if (subDialog != 1 && type != OD_OPTION && type != OD_STRING_OPTION) field->dialog.Unset();
        if (!isShown) continue;
        if (type == OD_INTEGER || type == OD_FLOAT || type == OD_STRING) od_write_field(name, "", state);
        if (type == OD_TOGGLE) od_write_field(name, 0, state);
        if (type == OD_OPTION) od_write_option_field(name, OD_UNSET_INTEGER, field->DefaultValue(), field->optionOffset, state);
        if (type == OD_STRING_OPTION || type == OD_OPTION_FLOAT) od_write_field(name, defaultText(), state);
    }
}

// Takes the first check box that can be read, in attribute order, and answers 0 when there is
// none.
int od_first_toggle_value(int subDialog) {
    for (const od_attribute_s* field : od_attributes(subDialog))
        if (const auto value = field->OwnsToggle() ? od_read_field(field->toggleName) : std::nullopt) return *value;
    return 0;
}

// Writes one value to all check boxes of the sub-dialog. The answer tells whether there is a
// current object, not whether a box was written.
int od_set_row_toggle_fields(int subDialog, int value, od_class_s**) {
    for (const od_attribute_s* field : od_attributes(subDialog))
        if (field->OwnsToggle()) od_write_field(field->toggleName, value, field->dialog.state);
    return od_current_object() != nullptr;
}

int od_find_class_and_apply(int subDialog, od_class_s**) { return od_read_sub_dialog_fields(od_current_kit_dialog(subDialog), subDialog); }

int od_set_dialog_fieldvalues_by_class(int subDialog, od_class_s**) {
    return od_set_dialog_fieldvalues(od_current_kit_dialog(subDialog), subDialog);
}
