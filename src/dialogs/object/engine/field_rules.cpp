/*
 * Makes the fields of a dialog act on one another: rule strings grey, hide or tick other fields by
 * the value of a driving field, and twelve toggles stand for one pair of position numbers. Rules
 * run through the callback stored with an attribute, and again for the whole dialog object in
 * od_run_rules once its fields are filled. Both work on the current kit dialog and the current
 * dialog object, so these must be selected first; od_field_changed_cb selects the object from the
 * kit dialog's name. Writing a field through od_write_field also sets its sensitivity, so greying
 * has to follow writing.
 */
#include "dialogs/object/engine/field_rules.h"

#include <algorithm>
#include <ranges>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/tools/tool_dstring.h"
#include "corpa/objects/connections.h"
#include "corpa/records/types.h"
#include "dialogs/object/engine/definitions.h"
#include "dialogs/object/engine/field_values.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/object_dialog_scope.h"

namespace {

struct Position_s {
    const char* toggle;
    int vertical, horizontal;
};
// The order matters: od_position_of_toggle takes an index into this table and falls back to entry
// 0. Vertical grows upwards from -1 to 2, while horizontal is 1 on the left and -1 on the right.
// UpMiddleMiddle is the one entry with a horizontal 2.
constexpr Position_s positions[] = {{"MiddleMiddle", 0, 0},  {"TopLeft", 1, 1},      {"TopMiddle", 1, 0},      {"TopRight", 1, -1},
                                    {"MiddleLeft", 0, 1},    {"MiddleRight", 0, -1}, {"BottomLeft", -1, 1},    {"BottomMiddle", -1, 0},
                                    {"BottomRight", -1, -1}, {"UpMiddleLeft", 2, 1}, {"UpMiddleMiddle", 2, 2}, {"UpMiddleRight", 2, -1}};

// Empty pieces are dropped, so "a;;b;" gives a and b, and an empty text gives no pieces.
std::vector<std::string> split(std::string_view text, char separator) {
    std::vector<std::string> pieces;
    for (const auto piece : std::views::split(text, separator))
        if (!piece.empty()) pieces.emplace_back(piece.begin(), piece.end());
    return pieces;
}

// Applies one rule for the value that the driving field holds. The "!" is taken off first, so that
// the name and the "enable=" test see the bare rule.
void applyRule(const char* dialog, std::string rule, int driving) {
    const bool hides = rule.starts_with('!');
    rule.erase(0, hides);
    const size_t equals = rule.find('=');
    const std::string name = rule.substr(0, equals), rest = equals == rule.npos ? "" : rule.substr(equals + 1);
    if (rule.starts_with("enable=")) {
        // The rule may name a field that has its own check box, and then that box is ticked;
        // otherwise the text itself is taken as the name of the check box.
        const od_attribute_s* target = od_label_attribute(rest);
        diaEnableOnCB(dialog, "", (target && target->OwnsToggle() ? target->toggleName : rest).c_str());
        if (target) od_note_touched(*target);
        return;
    }
    const bool isListed =
        std::ranges::any_of(split(rest, ','), [=](const std::string& item) { return tool_atoi(item.c_str()) == driving; });
    // The attribute value is 1 for usable or visible and 0 for greyed or hidden. With "plate=1,2"
    // a driving 2 is listed and gives 0, a driving 3 gives 1. Without "=" the driving value is
    // passed on as it is, so 0 greys the field.
    od_set_field_attribute_by_rule(name, equals == rule.npos ? driving : !isListed, hides ? diaFieldVisible : diaFieldSensitive);
}

int applyRules(const char* dialog, const char* field, const char* rules) {
    if (!field || !rules || !kit_dad_existfield(field)) return 0;
    const od_attribute_s* attribute = od_find_attribute(field);
    const bool holdsInteger = !attribute || attribute->value_type == OD_OPTION || attribute->value_type == OD_TOGGLE;
    // A field without an attribute is tried as an integer too. od_read_field refuses fields of
    // another size, and then the text is converted instead.
    std::optional<int> driving = holdsInteger ? od_read_field(field) : std::nullopt;
    if (!driving) driving = tool_atoi(od_read_text_field(field).value_or("").c_str());
    for (const std::string& rule : split(rules, ';')) applyRule(dialog, rule, *driving);
    return 0;
}

// A missing attribute, or a number outside -1 to 2, counts as 0, the middle.
int positionValue(const char* name) {
    const od_attribute_s* attribute = od_find_attribute(name);
    return attribute && attribute->dialog.integer >= -1 && attribute->dialog.integer <= 2 ? attribute->dialog.integer : 0;
}

// A custom component stands in its main part as it was defined, which its own dialog shows. Empty: the current dialog is of another kind.
std::string componentPlacedByDefinition() {
    const od_object_s* object = od_current_object();
    if (!object || object->objectDialog->name == "joint" || (object->flags & OD_PLUGIN_DIALOG) || !od_find_attribute("DefinitionAxis"))
        return "";
    // Each test rules out a kind of dialog: "joint" itself, plug-ins, and dialogs without a
    // DefinitionAxis attribute. What is left must also have a definition in the model library
    // under the dialog's name.
    return models().FindDefinition(object->objectDialog->name, DB_JOINT) ? object->objectDialog->name : "";
}

// Shows the place from the definition instead of the attributes and locks the fields for it. The
// kind of component is told by the fields that its dialog has: exact_positions for a seam,
// detail_type for a detail.
void showDefinedPlace(const std::string& component) {
    const auto defined = [&](const char* name) { return model::objects::DefinedPlace(component, name); };
    const int vertical = defined("vertical_position"), horizontal = defined("horizontal_position");
    const bool isSeam = kit_dad_existfield("exact_positions"), isDetail = kit_dad_existfield("detail_type");
    const bool isExact = isSeam && defined("exact_positions");
    for (const Position_s& position : positions) {
        // An exact seam matches none of the twelve positions, so all toggles go off then.
        od_write_field(position.toggle, int(!isExact && position.vertical == vertical && position.horizontal == horizontal));
        // od_write_field has just made the toggle sensitive, so the greying must come after it;
        // the same holds for the fields greyed below.
        od_set_field_attribute(position.toggle, diaFieldSensitive, false);
    }
    if (isSeam) od_write_field("exact_positions", int(isExact));
    if (isDetail) od_write_field("detail_type", defined("detail_type"));
    for (const char* field : {"exact_positions", "detail_type", "DefinitionAxis_en", "detail_type_en"})
        od_set_field_attribute(field, diaFieldSensitive, false);
    // Offsets stay open for a detail, and for a seam unless its positions are exact. The suffixes
    // reach the field, its check box and its label.
    for (const std::string offset : {"vertical_offset", "horizontal_offset"})
        for (const char* suffix : {"", "_en", "_lb"})
            od_set_field_attribute(offset + suffix, diaFieldSensitive, isDetail || (isSeam && !isExact));
}

}  // namespace

// --- Rules

int od_apply_enable_rules(const char* dialog, const char* field, const char* rules) { return applyRules(dialog, field, rules); }
int od_apply_field_rules(const char* dialog, const char* field, const char* rules) { return applyRules(dialog, field, rules); }
int od_enable_rules_cb(const char* dialog, const char* field, const char* rules) { return od_apply_enable_rules(dialog, field, rules); }
int od_value_rules_cb(const char* dialog, const char* field, const char* rules) { return od_apply_field_rules(dialog, field, rules); }
DA_CALLBACK_AS(dia_enable_field_ocb, od_enable_rules_cb);  // for fields of descriptions

// The name is looked up among the attributes first; one that isn't found is used directly as a
// field name. The check box gets the same value, so that a greyed field can't be ticked.
void od_set_field_attribute_by_rule(const std::string& name, int value, int attribute) {
    const od_attribute_s* target = od_label_attribute(name);
    od_set_field_attribute(target ? target->name : name, attribute, value);
    if (target && target->OwnsToggle()) od_set_field_attribute(target->toggleName, attribute, value);
}

void od_run_rules() {
    const std::string dialog = kit_dad_getcurrentdialog() ? kit_dad_getcurrentdialog() : "";
    // The callback's identity marks which attributes carry rules, so both callbacks must stay
    // distinct although they do the same work. The enable rules of all fields run before the first
    // value rule; where both act on one field, the value rule wins.
    for (const da_handler_t kind : {da_bind<od_enable_rules_cb>, da_bind<od_value_rules_cb>})
        for (const od_attribute_s* field : od_attributes())
            if (field->fieldCallback.function == kind)
                applyRules(dialog.c_str(), field->name.c_str(), field->fieldCallback.parameter.c_str());
}

// --- Callbacks of fields

int od_field_changed_cb(const char* dialog, const char* field, const char*) {
    const diaObjectDialogScope_c restoring(nullptr);
    const od_attribute_s* attribute = field && od_select_class_of_kit_dialog(dialog) ? od_find_attribute(field) : nullptr;
    if (!attribute) return 0;
    od_note_touched(*attribute);
    // Compares the kit field with the dialog layer, which still has the value from the last
    // reading or filling. This comes before the field's own callback, which therefore sees the box
    // already ticked.
    if (!attribute->toggleName.empty() && od_field_changed(*attribute)) od_write_field(attribute->toggleName, 1, attribute->dialog.state);
    const auto& [function, parameter] = attribute->fieldCallback;
    da_call(function, DA_FIELD, {intptr_t(dialog), intptr_t(field), 0, intptr_t(parameter.c_str())});
    return 0;
}

int od_bolt_or_hole_cb(const char* dialog, const char*, const char* checkBox) {
    constexpr const char* pieces[] = {"wash1", "wash2", "wash3", "nut1", "nut2"};
    // Without a bolt there are no washers or nuts. With one, a choice already made stays, and only
    // an empty set gets the default of wash3 and nut1.
    if (!diaIsCheckBoxOn("bolt_or_hole")) {
        for (const char* piece : pieces) od_write_field(piece, 0);
    } else if (std::ranges::none_of(pieces, diaIsCheckBoxOn)) {
        od_write_field("wash3", 1);
        od_write_field("nut1", 1);
    }
    return diaEnableOnCB(dialog, nullptr, checkBox);  // with those pieces
}

int od_trim_field_cb(const char*, const char* field) {
    std::optional<std::string> text = field ? od_read_text_field(field) : std::nullopt;
    if (!text) return 0;
    // Cuts the end, then the start: "  A1 " becomes "  A1", then "A1". A text of blanks becomes
    // empty, since npos + 1 is 0.
    text->erase(text->find_last_not_of(' ') + 1).erase(0, text->find_first_not_of(' '));
    diaSetFieldValue(field, text->c_str());
    return 0;
}

int od_tab_changed_cb(const char* dialog) {
    od_select_object_dialog_for_dialog(dialog);
    return 0;
}

// --- Positions

int od_position_toggle_cb(const char*, const char* field) {
    const auto chosen = std::ranges::find(positions, std::string_view(field ? field : ""), &Position_s::toggle);
    if (chosen == std::end(positions)) return 0;
    // Ticking one toggle clears the others, as one pair of numbers can't match two. They are set
    // directly in the kit, which leaves their sensitivity as it is.
    if (const int32_t off = 0; diaIsCheckBoxOn(field))
        for (const Position_s& other : positions)
            if (&other != chosen && kit_dad_existfield(other.toggle)) diaSetFieldValue(other.toggle, &off);
    // The pair goes into the dialog layer and into the two hidden fields. Both are needed, because
    // the next reading of the sub-dialog takes the dialog values from the fields.
    od_set_position(chosen->vertical, chosen->horizontal);
    od_set_int_field("vertical_position", chosen->vertical);
    od_set_int_field("horizontal_position", chosen->horizontal);
    return 0;
}

int od_exact_positions_cb() {
    if (const std::string component = componentPlacedByDefinition(); !component.empty()) {
        showDefinedPlace(component);
        return 0;
    }
    // A dialog without exact_positions counts as free, so its toggles and offsets stay usable.
    const bool isFree = !od_read_field("exact_positions").value_or(0);
    for (const Position_s& position : positions) od_set_field_attribute(position.toggle, diaFieldSensitive, isFree);
    for (const std::string offset : {"vertical_offset", "horizontal_offset"})
        for (const char* suffix : {"", "_en", "_lb"}) od_set_field_attribute(offset + suffix, diaFieldSensitive, isFree);
    return 0;
}

// At most one toggle gets 1. A pair that the table lacks, such as vertical 2 with horizontal 0,
// leaves them all at 0. Only dialog values change here; the fields show them at the next filling.
void od_sync_position_toggles() {
    const int vertical = positionValue("vertical_position"), horizontal = positionValue("horizontal_position");
    for (const Position_s& position : positions)
        od_set_dialog_value_by_name(position.toggle, int(position.vertical == vertical && position.horizontal == horizontal));
}

// An index outside the table gives the middle, 0 and 0. Index 3 gives 1 and -1. Nothing is written
// unless both pointers are given, but the answer is 1 either way.
int od_position_of_toggle(int* vertical, int* horizontal, int index) {
    const Position_s& position = positions[index >= 0 && index < std::ssize(positions) ? index : 0];
    if (vertical && horizontal) {
        *vertical = position.vertical;
        *horizontal = position.horizontal;
    }
    return 1;
}

void od_set_position(int vertical, int horizontal) {
    od_set_dialog_value_by_name("vertical_position", vertical);
    od_set_dialog_value_by_name("horizontal_position", horizontal);
}

int od_hide_position_fields() {
    for (const char* field : {"horizontal_position", "vertical_position"}) od_set_field_attribute(field, diaFieldVisible, 0);
    return 1;
}
