/*
 * Keeps the restraint fields of the current kit dialog in step with the restraint values of the
 * current dialog object. A change by the user enters through od_apply_support_rule, which hands it
 * to the function for that field; that one updates the values, the fields or both for the section
 * in od_current_restraint_section. Which fields are open follows from the combination and the
 * types, so the greying is done again after these have changed.
 */
#include "dialogs/object/connections/restraints.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/engine/field_values.h"

namespace {

constexpr int ownCombination = 4;

// Components count from 1 to 6, and the callers keep to that: 4 with "_type" gives "rx_type".
std::string fieldOf(int component, const char* suffix) {
    constexpr const char* axes[] = {"ux", "uy", "uz", "rx", "ry", "rz"};
    return axes[component - 1] + std::string(suffix);
}

// The name alone isn't enough: an attribute with another unit kind counts as missing.
od_attribute_s* restraint(const std::string& name) {
    od_attribute_s* attribute = od_find_attribute(name);
    return attribute && attribute->unitKind == OD_UNIT_ANALYSIS_RESTRAINT ? attribute : nullptr;
}

void setSensitive(const std::string& field, bool on) { od_set_field_attribute(field, diaFieldSensitive, on); }
// A spring is open to the user only beside the types 2 and 3.
void enableSpring(int component, int type) { setSensitive(fieldOf(component, "_spring"), type == 2 || type == 3); }

void showSupport(int condition) {
    if (condition != 0 && condition != 1) return;
    od_set_field_attribute("beam_end_connected", diaFieldVisible, condition == 0);
    od_set_field_attribute("beam_end_supported", diaFieldVisible, condition == 1);
}

void enableTypes(int combination) {
    for (int component = 1; component <= 6; ++component) {
        const std::string type = fieldOf(component, "_type");
        setSensitive(type, combination == ownCombination);
        // Outside the user's own combination 0 stands in for the type, which closes the spring
        // whatever the type field shows.
        enableSpring(component, combination == ownCombination ? od_read_field(type).value_or(0) : 0);
    }
}

// Older components began with the picture of a hinge beside types that are fixed, and the analysis takes the types.
void showCombinationOfTypes() {
    const int shown = od_read_field("restraint_comb").value_or(ownCombination);
    if (shown < 0 || shown >= ownCombination) return;
    int fixed = 0, pinned = 0;
    for (int component = 1; component <= 6; ++component) {
        const int type = od_read_field(fieldOf(component, "_type")).value_or(-1);
        fixed += type == 1;
        // Pinned means type 1 for the first three components and 0 for the others. The types 1 1 1
        // 0 0 0 give 6 pinned and 3 fixed. A missing field is -1 and counts for neither.
        pinned += type == (component <= 3);
    }
    const bool showsHinge = shown % 2;
    if ((showsHinge ? pinned : fixed) == 6) return;
    // Flipping the lowest bit changes between fixed and hinge within the same pair: 1 beside six
    // fixed types becomes 0, and 2 beside pinned ones becomes 3. Mixed types become 4.
    const int combination = (showsHinge ? fixed : pinned) == 6 ? shown ^ 1 : ownCombination;
    od_write_field("restraint_comb", combination);
    enableTypes(combination);
}

}  // namespace

// Without a current object the caller still gets a valid reference, but what it sets there belongs
// to no object.
model::RestraintValues_c& od_restraints() {
    static model::RestraintValues_c none;
    od_object_s* const object = od_current_object();
    return object ? object->restraints : none;
}

bool od_take_restraint_section() {
    const od_attribute_s* menu = restraint("restraints_sec");
    // A negative number in the menu selects section 0.
    if (menu) od_current_restraint_section = std::max(menu->dialog.integer, 0);
    return menu;
}

bool od_set_restraint_section(int section) {
    od_attribute_s* menu = restraint("restraints_sec");
    if (!menu) return false;
    od_read_sub_dialog_fields(od_current_kit_dialog(), 1);  // what the user has changed belongs to the section that was shown
    // The number may change only between the reading and the filling of the fields, as both
    // concern the section that is current at that moment.
    menu->dialog.integer = od_current_restraint_section = section;
    od_set_dialog_fieldvalues(od_current_kit_dialog(), 1);
    return true;
}

void od_enable_restraint_fields(bool on) {
    for (const od_attribute_s* field : od_attributes()) {
        const std::string& name = field->name;
        // The switch itself stays open, or the user couldn't turn the restraints on again.
        if (field->unitKind != OD_UNIT_ANALYSIS_RESTRAINT || name == "use_restraints") continue;
        if (on || (name != "AD_profile" && name != "AD_profile_len" && name != "analysis_offset_x")) setSensitive(name, on);
    }
    // Has to come after the loop, which has just opened types and springs that the combination may
    // keep closed.
    if (on) enableTypes(od_read_field("restraint_comb").value_or(ownCombination));
}

void od_apply_restraint_combination(int combination) {
    if (combination < 0 || combination > ownCombination) return;
    model::RestraintValues_c& values = od_restraints();
    for (int component = 1; component <= 6; ++component) {
        const bool isPinned = combination % 2 && component > 3;
        // Combination 3 sets ux, uy and uz to 1 and rx, ry and rz to 0. With 4 the stored types
        // remain and are only shown.
        if (combination != ownCombination) values.SetType(od_current_restraint_section, component, !isPinned);
        od_write_field(fieldOf(component, "_type"), values.GetType(od_current_restraint_section, component));
    }
    // Comes after the type fields are written, since with 4 the springs are opened by what those
    // fields show.
    enableTypes(combination);
}

// Numbers from 7 on are springs: 9 is component 3, with the field "uz_spring". Numbers outside 1
// to 12 do nothing.
void od_restraint_component_changed(int component, double value) {
    if (component >= 1 && component <= 6) {
        enableSpring(component, int(value));
        od_restraints().SetType(od_current_restraint_section, component, int(value));
    } else if (component >= 7 && component <= 12) {
        od_restraints().SetSpring(od_current_restraint_section, component - 6, value);
        od_get_dialog_fieldvalues(restraint(fieldOf(component - 6, "_spring")));
    }
}

void od_apply_support_condition(int condition) {
    showSupport(condition);
    if (restraint("support_condition")) od_restraints().SetSupport(od_current_restraint_section, condition);
}

void od_refresh_restraint_fields() {
    // Goes first because it may correct the combination, by which the next line opens the types.
    showCombinationOfTypes();
    if (const std::optional<int> isUsed = od_read_field("use_restraints")) od_enable_restraint_fields(*isUsed);
    if (const std::optional<int> condition = od_read_field("support_condition")) showSupport(*condition);
}

void od_apply_support_rule(odSupportField_e field, double value, int component) {
    switch (field) {
        case odSupportField_e::Condition: return od_apply_support_condition(int(value));
        case odSupportField_e::UseRestraints: return od_enable_restraint_fields(value != 0);
        case odSupportField_e::RestraintSection: return void(od_set_restraint_section(int(value)));
        case odSupportField_e::RestraintCombination: return od_apply_restraint_combination(int(value));
        case odSupportField_e::Restraint: return od_restraint_component_changed(component, value);
    }
}
