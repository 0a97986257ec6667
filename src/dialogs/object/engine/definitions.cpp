/*
 * Builds object dialogs in memory: a dialog gets objects, an object gets attributes, and an
 * attribute gets options, callbacks and values. Order matters, because the calls work on what
 * earlier ones left current: the selected dialog, its object and *od_current_attribute(). Tab,
 * flags, text length and inserted rows wait in one shared record and are stamped on attributes at
 * creation, so they have to be set first. Common tabs are kept apart from the dialogs, in a map of
 * their own.
 */
#include "dialogs/object/engine/definitions.h"

#include <algorithm>
#include <set>
#include <utility>

#include "base/messages/message.h"
#include "dialogs/object/engine/definition_check.h"
#include "dialogs/object/engine/unit_kinds.h"
#include "dialogs/object/object_dialog_scope.h"
#include "fundora/log.h"

using model::store::Value_t;

namespace {

constexpr int userTabMode = 5;

// Creating an attribute reads these but does not reset them, so a setting holds for later
// attributes, even in another object, until it is set again.
struct Settings_s {  // of the attributes to come
    int textLength = 19, flagA = 0, flagB = 0, tab = 0, insertedRows = 0;
} next;

std::map<std::string, std::vector<od_common_tab_entry_s>> commonTabs;
std::string currentCommonTab;

std::string translated(const std::string& key) { return key.empty() ? key : msgGetTextOrDefault("j_d", key, key); }
// Names that agree once they are cut share one tab. Storing and looking up both go through here,
// or a long name would not be found again.
std::string commonTabKey(const std::string& name) { return od_cut_text(name, 39); }

od_value_type_e plainType(int type) {
    switch (type) {
        case OD_INTEGER_NO_TOGGLE: return OD_INTEGER;
        case OD_FLOAT_NO_TOGGLE: return OD_FLOAT;
        case OD_STRING_NO_TOGGLE:
        case OD_STRING_NOT_MODIFIABLE: return OD_STRING;
        case OD_TOGGLE_NO_TOGGLE: return OD_TOGGLE;
        default: return od_is_label_type(type) ? OD_LABEL : od_value_type_e(type);
    }
}

od_attribute_s makeAttribute(const od_field_s& field, const std::string& name) {
    const int type = field.valueType;
    od_attribute_s made;
    made.name = name;
    made.label = translated(field.label);
    made.labelWidth = field.labelWidth;
    made.toggleName = field.toggleName;
    made.value_type = plainType(type);
    // value_type equals type only where plainType had nothing to fold, so OD_FLOAT keeps its
    // toggle while OD_FLOAT_NO_TOGGLE loses it even if the field asks for one.
    made.hasToggle = field.hasToggle && !field.toggleName.empty() && (made.value_type == type || od_is_label_type(type));
    made.isReadOnly = field.isReadOnly || type == OD_STRING_NOT_MODIFIABLE;
    made.unitKind = od_unit_kind_e(field.unitKind);
    made.subDialog = field.subDialog;
    made.flagA = next.flagA;
    made.flagB = next.flagB;
    made.tab = next.tab;
    made.textLength = next.textLength;
    made.x = field.x;
    made.y = field.y;
    made.width = made.value_type == OD_TOGGLE ? 24 : field.width;
    made.height = field.height;
    // With two inserted rows a field at y 144 lands at 212, while one at 143 stays where it is.
    if (field.subDialog == 1 && field.y >= 144) made.y += 34 * next.insertedRows;
    // Only labels of width 354 with a label width and a text of 1 to 23 bytes are narrowed. Ten
    // bytes give 10 * 354 / 31 = 114 for OD_LABEL, 86 for OD_LABEL_2 and 69 otherwise. The
    // translated text counts, so the width can differ between languages.
    if (const int length = int(made.label.size());
        od_is_label_type(type) && field.labelWidth && field.width == 354 && length && length < 24)
        made.labelWidth = made.width = length * 354 / (type == OD_LABEL ? 31 : type == OD_LABEL_2 ? 41 : 51);
    return made;
}

template <class Change>
int changeCurrent(Change change) {
    od_attribute_s* attribute = *od_current_attribute();
    if (!attribute) return 0;
    change(*attribute);
    return 1;
}

void setCallback(od_callback_s& callback, da_handler_t function, const char* parameter) {
    callback.function = function;
    if (parameter) callback.parameter = parameter;
}

// The target has to be the current attribute, because value, toggle offset and formatter are set
// through od_current_attribute(). Both layers start from the template's applied values, so what is
// merely pending in its dialog is not carried over.
void copyFromTemplate(const od_attribute_s& from, od_attribute_s& to) {
    to.applied = to.dialog = from.applied;
    // Has to come after the values are copied, or the copy would overwrite the 1.
    if (to.value_type == OD_TOGGLE && (to.name == "bolt_or_hole" || to.name == "wash3" || to.name == "nut1")) od_set_attribute_value(1);
    if (to.value_type == OD_TOGGLE && to.name == "bolt_or_hole") od_set_toggle_offset(-96, 70);
    to.textLength = od_is_long_text_field(to.name) || to.unitKind == OD_UNIT_TEXT_LIST_DISTANCE ? 79 : from.textLength;
    od_set_attribute_formatter_by_unit_kind(to.value_type, to.unitKind);
    to.options = from.options;
    to.optionOffset = from.optionOffset;
    to.defaultOption = from.defaultOption;
    to.fieldCallback = from.fieldCallback;
}

// A stored number plus optionOffset gives the value in the option list. With options 0, 1, 2 and
// offset 1, a stored -1 means option 0; if its label now stands at value 2 with offset 0, the
// number becomes 2. Unless both lists have the label, the number stays.
void keepChoice(const od_attribute_s& before, const od_attribute_s& now, int& value) {  // whatever number the text has now
    if (before.value_type != OD_OPTION || now.value_type != OD_OPTION) return;
    const auto chosen = std::ranges::find(before.options, value + before.optionOffset, &od_option_s::value);
    if (chosen == before.options.end()) return;
    const auto found = std::ranges::find(now.options, chosen->label, &od_option_s::label);
    if (found != now.options.end()) value = found->value - now.optionOffset;
}

}  // namespace

// --- Dialog objects

od_object_s* od_find_dialog_object(int number, const std::string& name) {
    const od_class_s* dialog = *od_current_object_dialog();
    if (!dialog) return nullptr;
    const bool goesByName = dialog->name == "tab";
    for (const auto& object : dialog->objects)
        if (goesByName ? object->name == name : object->number == number) return object.get();
    return nullptr;
}

od_object_s* od_create_object(int number, const std::string& name, int mode) {
    od_class_s* dialog = *od_current_object_dialog();
    if (!dialog) return nullptr;
    if (od_object_s* old = mode ? od_find_dialog_object(number, name) : nullptr) {
        // In mode 5 of "tab" the old page only gives up its name, and control runs on to make a
        // fresh object. Otherwise the existing one is reused with its attributes.
        if (mode != userTabMode || dialog->name != "tab") return dialog->current = old;
        old->name = od_cut_text(old->name + "[UD]");
        od_create_common_tab(old->name);
    }
    od_object_s& object = *dialog->objects.emplace_back(std::make_unique<od_object_s>());
    object.objectDialog = dialog;
    object.number = number;
    object.name = od_cut_text(translated(name), 81);
    return dialog->current = &object;
}

int od_add_input_step(int commandType, int count) {
    if (od_object_s* object = od_current_object()) object->inputSteps.emplace_back(commandType, count);
    return 0;
}

int od_free_tab_number() {
    // Gaps are filled: with 5, 6 and 8 taken the answer is 7.
    std::set<int> taken;
    for (const od_attribute_s* attribute : od_attributes()) taken.insert(attribute->tab);
    int tab = 5;
    while (taken.contains(tab)) ++tab;
    return tab;
}

int od_shift_tabs_up() {
    // Tab 5 becomes 105, and the test keeps a second call from moving it again.
    for (od_attribute_s* attribute : od_attributes())
        if (attribute->tab < 100) attribute->tab += 100;
    return 1;
}

// --- What attributes get that are made from now on

int od_set_default_text_length(int length) { return std::exchange(next.textLength, length > 0 ? length : 19); }
void od_set_new_attribute_flag_a(int value) { next.flagA = value; }
void od_set_new_attribute_flag_b(int value) { next.flagB = value; }

int od_set_new_attribute_tab(int tab) {
    next.tab = tab;
    return 1;
}

void od_set_inserted_rows(int count) { next.insertedRows = count; }
int od_get_inserted_rows() { return next.insertedRows; }

// --- Attributes

int od_create_attribute(const od_field_s& field) {
    od_object_s* object = od_current_object();
    if (!object || (!od_is_label_type(field.valueType) && od_find_attribute(field.name))) return 0;
    const std::string name = field.name.empty() ? "Empty_Attribute" : field.name;
    *od_current_attribute() = nullptr;
    // The lookup above used the name as given, so a nameless field can still collide here as
    // Empty_Attribute. The answer is then 1 with no current attribute, and setters that follow
    // change nothing instead of altering the previous attribute.
    if (!od_attribute_name_is_free(field.valueType, name)) return 1;
    od_attribute_s* attribute = object->attributes.emplace_back(std::make_unique<od_attribute_s>(makeAttribute(field, name))).get();
    // try_emplace keeps the first entry, so among labels that share a name byName leads to the one
    // created first.
    object->byName.try_emplace(name, attribute);
    if (attribute->OwnsToggle()) object->byToggleName.try_emplace(attribute->toggleName, attribute);
    *od_current_attribute() = attribute;
    return 1;
}

// The page that grows is the one with the number given to od_set_new_attribute_tab, so that call
// has to come first; without such a page no height changes.
int od_create_field(od_field_s field) {
    const std::vector<od_attribute_s*> all = od_attributes();
    const auto page = std::ranges::find_if(all, [](const auto* one) { return one->value_type == OD_TAB_PAGE && one->tab == next.tab; });
    if (page != all.end()) (*page)->height += field.height;
    field.isReadOnly = false;
    return od_create_attribute(field);
}

bool od_attribute_name_is_free(int valueType, const std::string& name) {
    return od_is_label_type(valueType) || !od_current_object() || !od_current_object()->byName.contains(name);
}

bool od_is_long_text_field(const std::string& name) {
    constexpr std::string_view names[] = {"prof",    "lprof",   "cprof",   "lcon",    "lwd",     "lbd",     "acon",    "bcon",     "ccon",
                                          "astring", "bstring", "cstring", "dstring", "estring", "ad_root", "ac_root", "dstv_type"};
    return std::ranges::count(names, std::string_view(name));
}

int od_add_option_value(const std::string& label, int value) {
    return changeCurrent([&](od_attribute_s& attribute) { attribute.options.push_back({translated(label), value, ""}); });
}

int od_add_option_text(const std::string& label, const std::string& value) {
    od_attribute_s* attribute = *od_current_attribute();
    if (!attribute || !qzAssert(attribute->value_type == OD_STRING_OPTION, "current_attribute->value_type == 4")) return 0;
    attribute->options.push_back({translated(label), 0, value});
    return 1;
}

int od_set_attribute_default_option(int index) {
    return changeCurrent([=](od_attribute_s& attribute) { attribute.defaultOption = index; });
}

int od_set_attribute_option_offset(int offset) {
    return changeCurrent([=](od_attribute_s& attribute) { attribute.optionOffset = offset; });
}

int od_set_field_callback(da_handler_t function, const char* parameter) {
    return changeCurrent([=](od_attribute_s& attribute) { setCallback(attribute.fieldCallback, function, parameter); });
}

int od_set_format_callback(da_handler_t function, const char* parameter) {
    return changeCurrent([=](od_attribute_s& attribute) { setCallback(attribute.formatCallback, function, parameter); });
}

int od_set_text_length(int length) {
    changeCurrent([=](od_attribute_s& attribute) { attribute.textLength = length; });
    return 1;
}

int od_set_toggle_offset(int dx, int dy) {
    return changeCurrent([=](od_attribute_s& attribute) {
        attribute.toggleDx = dx;
        attribute.toggleDy = dy;
    });
}

int od_set_attribute_value(const Value_t& value) {
    // In both layers: a dialog that is applied before it was ever shown must not hand zeros to new objects.
    return changeCurrent([&](od_attribute_s& attribute) {
        attribute.applied.Set(attribute.Kind(), value);
        attribute.dialog.Set(attribute.Kind(), value);
    });
}

// --- Later changes

bool od_set_dialog_typed_value_by_name(const std::string& name, const Value_t& value) {
    od_attribute_s* attribute = od_find_attribute(name);
    if (attribute) attribute->dialog.Set(attribute->Kind(), value);
    return attribute;
}

bool od_set_dialog_value_by_name(const std::string& name, const Value_t& value) {
    if (!od_set_dialog_typed_value_by_name(name, value)) return false;
    if (!od_is_unset(value)) od_find_attribute(name)->dialog.in_use = 1;
    return true;
}

// The old list is cleared first, so an empty or mismatched new one leaves the attribute without
// options; the answer is true even then. Values win over texts when both are given.
bool od_set_attribute_options(od_attribute_s& attribute, const od_option_list_s& list) {
    attribute.options.clear();
    attribute.optionOffset = 0;
    attribute.defaultOption = -1;
    const bool hasValues = !list.values.empty();
    const int count = int(hasValues ? list.values.size() : list.texts.size());
    if (!count || !qzAssert(std::ssize(list.labels) == count, "Option label count does not match")) return true;
    if (!hasValues && !qzAssert(attribute.value_type == OD_STRING_OPTION, "current_attribute->value_type == 4")) return true;
    // A negative current value shifts the list by one: -1, 0, 1 are stored as 0, 1, 2, and no
    // default is marked. Otherwise defaultOption is a position, not a value: with values 0, 2, 5
    // and current value 2 it becomes 1. Of equal values the first counts.
    attribute.optionOffset = hasValues && list.currentValue < 0;
    for (int i = 0; i < count; ++i) {
        attribute.options.push_back(
            {translated(list.labels[i]), hasValues ? list.values[i] + attribute.optionOffset : 0, hasValues ? "" : list.texts[i]});
        const bool isDefault =
            hasValues ? !attribute.optionOffset && list.values[i] == list.currentValue : list.texts[i] == list.currentText;
        if (isDefault && attribute.defaultOption < 0) attribute.defaultOption = i;
    }
    return true;
}

bool od_redefine_attribute(const std::string& name, const std::string& prefix, const od_redefinition_s& to) {
    const diaObjectDialogScope_c restoring(nullptr);
    bool isFound = false;
    for (const auto& [dialogName, dialog] : od_object_dialogs()) {
        // Matches in both directions: the prefix "concrete" takes in concrete_beam, and
        // "beamortho" also takes in beam. An empty prefix fits every dialog.
        if (!dialogName.starts_with(prefix) && !prefix.starts_with(dialogName)) continue;
        od_select_object_dialog(dialogName);
        od_attribute_s* attribute = od_find_attribute(name);
        if (!attribute) continue;
        // Has to be compared while value_type is still the old one. Values stored as another kind
        // mean nothing under the new type, so both layers are emptied.
        if (attribute->Kind() != od_storage_kind(to.valueType)) {
            attribute->applied.Unset();
            attribute->dialog.Unset();
        }
        // Keeps the old type, options and offset, which are overwritten next but which keepChoice
        // needs to find the chosen label again.
        const od_attribute_s before = *attribute;
        attribute->label = to.label;
        attribute->value_type = od_value_type_e(to.valueType);
        attribute->unitKind = od_unit_kind_e(to.unitKind);
        attribute->flagA = to.flagA;
        attribute->flagB = to.flagB;
        od_set_attribute_options(*attribute, to.options);
        for (od_value_s* value : {&attribute->applied, &attribute->dialog}) keepChoice(before, *attribute, value->integer);

        // The formatter is set through od_current_attribute(), so this attribute stands there for
        // the moment and the former one is put back afterwards.
        od_attribute_s* const current = std::exchange(*od_current_attribute(), attribute);  // the old formatter would misread its values
        attribute->formatCallback = {};
        od_set_attribute_formatter_by_unit_kind(to.valueType, to.unitKind);
        *od_current_attribute() = current;

        od_forget_kit_dialog(od_sub_dialog_kit_name(1, od_get_current_object_index()));
        isFound = true;
    }
    return isFound;
}

// --- Tab pages that several dialogs share

bool od_common_tab_is_new(const std::string& name) { return !name.empty() && !commonTabs.contains(commonTabKey(name)); }

// currentCommonTab is assigned only for a new name. For an empty or known one the answer is false,
// and entries keep going to the tab chosen before.
bool od_create_common_tab(const std::string& name) {
    return od_common_tab_is_new(name) && commonTabs.try_emplace(currentCommonTab = commonTabKey(name)).second;
}

int od_add_common_tab_entry(const std::string& name, int mode, std::array<int, 4> words) {
    const auto tab = commonTabs.find(currentCommonTab);
    if (mode != 1 || tab == commonTabs.end()) return 0;
    tab->second.push_back({commonTabKey(name), words});
    return 1;
}

std::vector<od_common_tab_entry_s> od_get_common_tab_entries(const std::string& name) {
    const auto tab = commonTabs.find(commonTabKey(name));
    return tab == commonTabs.end() ? std::vector<od_common_tab_entry_s>() : tab->second;
}

void od_free_common_tabs() { commonTabs.clear(); }

int od_mark_user_tab_definition(int mode, const std::string& name) {
    if (mode != userTabMode) return 0;
    // Moving the map node keeps the entries and frees the old name, which od_common_tab_is_new
    // then accepts again. currentCommonTab is not renamed, so if it held the old name, entries are
    // refused until that tab is created anew.
    auto tab = commonTabs.extract(commonTabKey(name));
    if (!tab) return 0;
    tab.key() = commonTabKey(name + "[UD]");
    commonTabs.insert(std::move(tab));
    if (od_object_s* object = od_find_dialog_object(0, name)) object->name = od_cut_text(name + "[UD]", 81);
    return 1;
}

// tab comes in as the wanted number and goes out as the one to use. Say 5 is wanted while 5 and 6
// are taken: page 5 with another label moves it to 7, and if page 6 then proves to have the label,
// it becomes 6.
int od_place_definition_tab(int mode, const std::string& newLabel, const std::string& labelKey, int& tab) {
    const std::string label = translated(labelKey);
    for (od_attribute_s* page : od_attributes()) {
        if (page->value_type != OD_TAB_PAGE || !page->name.starts_with("tab")) continue;
        if (page->label != label) {
            if (page->tab == tab) tab = od_free_tab_number();
        } else if (mode != userTabMode) {
            tab = page->tab;
        } else {
            // byName is keyed by the page's name, so the old key goes before the renaming and the
            // new one is added after it. The new definition then gets a free number beside the
            // renamed page.
            od_current_object()->byName.erase(page->name);
            page->label += "[UD]";
            page->name = newLabel + "[UD]";
            od_current_object()->byName.try_emplace(page->name, page);
            tab = od_free_tab_number();
            return 1;
        }
    }
    return 0;
}

int od_insert_template_tab(const std::string& name, int tab, int kind) {
    const od_class_s* templates = od_find_object_dialog(kind >= 1 && kind <= 5 ? "tab" : "jointtab");
    if (!templates || !od_current_object()) return 0;
    const auto found = std::ranges::find(templates->objects, name, &od_object_s::name);
    if (found == templates->objects.end()) return 0;
    od_object_s& page = **found;
    od_load_object_values(page);
    next.tab = tab;
    // Taken after the tab is set, so the tab number stays in force after the return, while the two
    // flags go back to what they were.
    const Settings_s before = next;
    // Labels may repeat, so with a live count a page copied into itself would grow without end.
    // References to its attributes survive the growth because each is held by a unique_ptr.
    for (size_t i = 0, count = page.attributes.size(); i < count; ++i) {  // a template may be put into itself
        const od_attribute_s& from = *page.attributes[i];
        next.flagA = from.flagA;
        next.flagB = from.flagB;
        const od_field_s field{from.value_type, from.unitKind, from.subDialog, from.name,  from.label,  from.labelWidth, from.hasToggle,
                               from.toggleName, from.x,        from.y,         from.width, from.height, from.isReadOnly};
        // Both tests are needed: 0 can leave the previous attribute current, and 1 can leave none.
        // The attribute that already has the name is kept, and the rest of the page is still
        // copied.
        if (!od_create_attribute(field) || !*od_current_attribute()) continue;
        copyFromTemplate(from, **od_current_attribute());
        od_check_attribute_definition(from, kind, (*od_current_object_dialog())->name, page.name);
    }
    next = before;
    return 1;
}
