#include "dialogs/object/engine/layers.h"

#include <algorithm>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/tool_fields.h"
#include "base/options/opt_options.h"
#include "base/plugins/plugin_manager.h"
#include "base/plugins/plugin_runs.h"
#include "base/tools/unit_settings.h"
#include "dialogs/object/connections/restraints.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/field_values.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"
#include "fundora/log.h"
#include "indexa/catalogs.h"
#include "indexa/materials.h"
#include "model/components/macro_commands.h"
#include "openapi/plugins/plugin_dialogs.h"
#include "view/manipulation/direct_manipulation.h"

using model::store::Value_t;

namespace {

const std::string noExtra;

bool hasAttributes() { return od_current_object() && !od_current_object()->attributes.empty(); }
bool hasValue(const od_attribute_s& attribute) { return attribute.Kind() != OD_KIND_NONE; }
bool isChoice(const od_attribute_s& attribute) { return od_is_menu_type(attribute.value_type) || attribute.value_type == OD_TOGGLE; }

bool isEnabled(const od_attribute_s& attribute) {
    if (attribute.hasToggle) return attribute.dialog.toggle;
    const od_attribute_s* owner = od_attribute_by_toggle_name(attribute.toggleName);
    return !owner || owner->dialog.toggle;
}

// --- Of several selected objects

std::optional<diaTouched_t> given;  // and no more, of what is ticked

std::string tickOf(const od_attribute_s& attribute) { return attribute.toggleName.empty() ? attribute.name : attribute.toggleName; }

diaTicks_t ticksNow() {
    diaTicks_t ticks;
    for (const od_attribute_s* attribute : od_attributes())
        if (attribute->OwnsToggle() || (attribute->toggleName.empty() && hasValue(*attribute)))
            ticks[tickOf(*attribute)] = attribute->OwnsToggle() ? attribute->dialog.toggle : 1;
    return ticks;
}

bool isRestraint(const od_attribute_s& attribute) {  // a choice among them changes others
    constexpr std::string_view others[] = {"AD_profile", "AD_profile_len", "analysis_offset_x"};
    return attribute.unitKind == OD_UNIT_ANALYSIS_RESTRAINT && !std::ranges::count(others, attribute.name);
}

bool refusesMaterial(const od_attribute_s& attribute) {  // and tells the user
    if (attribute.subDialog != 1 || attribute.Kind() != OD_KIND_TEXT || attribute.name != "mat") return false;
    const std::string typed = attribute.dialog.text.empty() ? optOptions_c::Get().GetString("QZ_PART_MATERIAL") : attribute.dialog.text;
    mdbMaterialManager_i* materials = catalogs::MaterialCatalog_i::Get()->GetMaterialManager();
    if (std::string name; materials && materials->FindMaterialName(typed, name)) return false;
    const diaCurrentDialogScope_c restoring;
    diaShowKitDialog("dia_part_material_not_in_catalog", "dia_part_material_not_in_catalog", nullptr);
    return true;
}

void afterApply(const od_object_s& object) {
    if (!(object.flags & OD_PLUGIN_DIALOG)) return dmAfterDialogApply(object.name, object.number);
    const std::string& plugin = object.objectDialog->name;
    if (!IsPluginName(plugin)) return;
    GetPluginRecordFlag(plugin) ? void(od_start_dialog_plugin(plugin)) : dmAfterDialogApply(plugin, object.number);
}

od_value_setter_t setterOf(const std::function<void(const std::string&, const Value_t&)>& write) {
    return [&](const std::string& name, od_kind_e kind, const od_value_s& value, const std::string&) { write(name, value.Get(kind)); };
}

}  // namespace

// --- Between the layers

int od_applied_attr_to_dial_attr(int subDialog, od_class_s**) {
    od_object_s* object = od_current_object();
    if (!object) return 0;
    if (const std::string& name = object->objectDialog->name; !object->valuesLoaded && od_is_drawing_plugin_dialog(name)) {
        object->valuesLoaded = true;
        dotdiaLoadPluginDialogValues(name.c_str());
    }
    for (od_attribute_s* attribute : od_attributes(subDialog))
        if (hasValue(*attribute)) attribute->dialog = attribute->applied;
    od_note_shown_object(diaNextObject);
    return hasAttributes();
}

int od_dial_attr_to_applied_attr(int subDialog, od_class_s**) {
    const od_object_s* object = od_current_object();
    if (!object) return 0;
    bool isAccepted = true;
    for (od_attribute_s* attribute : od_attributes(subDialog)) {
        if (refusesMaterial(*attribute))
            isAccepted = false;
        else if (attribute->Kind() != OD_KIND_TEXT || !attribute->isReadOnly)
            attribute->applied = attribute->dialog;
        attribute->applied.toggle = attribute->dialog.toggle;
        attribute->applied.in_use = attribute->dialog.in_use;
        attribute->applied.state = OD_ONE_VALUE;
    }
    afterApply(*object);
    return isAccepted;
}

// --- From the model

int od_db_attr_to_applied_attr(int subDialog, const od_value_getter_t& get, bool onlyEnabled) {
    for (od_attribute_s* attribute : od_attributes(subDialog))
        if (hasValue(*attribute) && (!onlyEnabled || isEnabled(*attribute)))
            get(attribute->name, attribute->Kind(), attribute->applied, noExtra);
    return hasAttributes();
}

int od_db_attr_to_dial_attr(int subDialog, const od_value_getter_t& get, bool onlyEnabled) {
    for (od_attribute_s* attribute : od_attributes(subDialog)) {
        if (!hasValue(*attribute) || (onlyEnabled && !isEnabled(*attribute))) continue;
        get(attribute->name, attribute->Kind(), attribute->dialog, attribute->fieldCallback.parameter);
        if (attribute->unitKind == OD_UNIT_ANALYSIS_RESTRAINT && attribute->name == "restraints_sec") od_current_restraint_section = 0;
    }
    return hasAttributes();
}

int od_db_attr_to_dial_attr(int subDialog, const std::function<void(const std::string&, Value_t&)>& read, od_class_s**) {
    const auto get = [&](const std::string& name, od_kind_e kind, od_value_s& slot, const std::string&) {
        Value_t value = slot.Get(kind);
        read(name, value);
        slot.Set(kind, value);
    };
    return od_db_attr_to_dial_attr(subDialog, get, false);
}

// --- To the model

int od_applied_attr_to_db_attr(int subDialog, const od_value_setter_t& set, bool onlyEnabled) {
    if (const od_object_s* object = od_current_object(); object && (object->flags & OD_PLUGIN_DIALOG) && !object->valuesLoaded)
        if (const std::string& name = object->objectDialog->name; PluginNameIsSimple(name)) dotdiaLoadPluginDialogValues(name.c_str());
    for (od_attribute_s* attribute : od_attributes(subDialog)) {
        if (!hasValue(*attribute) || (onlyEnabled && !od_shared_toggle(attribute->name, attribute->toggleName))) continue;
        if (isChoice(*attribute)) attribute->applied.in_use = 1;
        set(attribute->name, attribute->Kind(), attribute->applied, noExtra);
    }
    return hasAttributes();
}

int od_applied_attr_to_db_attr(int subDialog, const std::function<void(const std::string&, const Value_t&)>& write, od_class_s**) {
    const auto writeIfSet = [&](const std::string& name, const Value_t& value) { od_is_unset(value) ? void() : write(name, value); };
    return od_applied_attr_to_db_attr(subDialog, setterOf(writeIfSet), false);
}

int od_dial_attr_to_db_attr(int subDialog, const od_value_setter_t& set, bool onlyEnabled) {
    if (!od_current_object()) return 0;
    bool isAccepted = true;
    for (od_attribute_s* attribute : od_attributes(subDialog)) {
        const od_kind_e kind = attribute->Kind();
        if (kind == OD_KIND_NONE || attribute->dialog.state == OD_VALUES_DIFFER || (onlyEnabled && !isEnabled(*attribute))) continue;
        if (onlyEnabled && given && !diaIsTouched(*given, tickOf(*attribute), attribute->name)) continue;
        if (isChoice(*attribute)) attribute->dialog.in_use = 1;
        if (refusesMaterial(*attribute))
            isAccepted = false;
        else if (kind == OD_KIND_DOUBLE)
            set(attribute->name, kind, attribute->dialog,
                std::to_string(untGetUnitSettings().GetUnit(od_unit_code(attribute->unitKind, OD_FLOAT))));
        else if (kind != OD_KIND_TEXT || !attribute->isReadOnly)
            set(attribute->name, kind, attribute->dialog, attribute->fieldCallback.parameter);
    }
    return isAccepted;
}

int od_dial_attr_to_db_attr(int subDialog, const std::function<void(const std::string&, const Value_t&)>& write, od_class_s**) {
    return od_dial_attr_to_db_attr(subDialog, setterOf(write), true);
}

// --- Of several selected objects

void od_note_shown_object(int id, diaReadAgain_t readAgain) {
    const std::string dialog = od_current_kit_dialog();
    const auto readIntoIt = [=] {
        const diaObjectDialogScope_c restoring(nullptr);
        if (od_select_class_of_kit_dialog(dialog.c_str())) readAgain();
    };
    diaNoteShownObject(dialog, id, ticksNow(), readAgain ? readIntoIt : diaReadAgain_t());
}

void od_note_ticks() { diaNoteTicks(od_current_kit_dialog(), ticksNow()); }

void od_note_touched(const od_attribute_s& changed) {
    for (const od_attribute_s* attribute : od_attributes())
        if (attribute == &changed || (isRestraint(changed) && isRestraint(*attribute)))
            diaNoteTouchedField(od_current_kit_dialog(), tickOf(*attribute), attribute->name);
}

od_without_untouched_c::od_without_untouched_c(std::span<const int> objects)
    : before(std::exchange(given, diaOnlyTouched(od_current_kit_dialog(), ticksNow(), objects))) {}
od_without_untouched_c::~od_without_untouched_c() { given = before; }
od_without_untouched_c::operator bool() const {
    return given && std::ranges::any_of(ticksNow(), [](const auto& tick) { return tick.second && !given->contains(tick.first); });
}

// --- Single values and toggles

int od_set_toggles_to_applied_and_dial_attr(int subDialog, int toggle) {
    const std::vector<od_attribute_s*> attributes = od_attributes(subDialog);
    for (od_attribute_s* attribute : attributes) attribute->dialog.toggle = attribute->applied.toggle = toggle;
    return !attributes.empty();
}

int od_set_dial_or_applied_attr(const od_value_s& source, const std::string& name, int layer, int subDialog, bool enable) {
    od_attribute_s* attribute = od_find_attribute(name);
    if (!attribute || attribute->name != name || attribute->subDialog != subDialog) return 0;
    if (layer == OD_DIALOG_LAYER || layer == OD_APPLIED_LAYER) {
        od_value_s& slot = layer == OD_DIALOG_LAYER ? attribute->dialog : attribute->applied;
        slot.Set(attribute->Kind(), source.Get(attribute->Kind()));
        if (enable) slot.toggle = 1;
    } else {
        logPrintf(1, "od_set_dial_or_applied_attr: wrong type = %d\n", layer);
    }
    attribute->applied.in_use = source.in_use;
    return 1;
}

int od_set_dial_toggle_by_name(const std::string& name, int toggle) {
    od_attribute_s* attribute = od_find_attribute(name);
    if (!attribute) return 0;
    attribute->dialog.toggle = toggle;
    return 1;
}

int od_shared_toggle(const std::string& name, const std::string& toggleName) {
    const od_attribute_s* owner = od_attribute_by_toggle_name(toggleName);
    return name == "dstv_type" ? 1 : owner ? owner->applied.toggle : 0;
}

// --- Apply

int od_take_dialog_values(const std::string& kitDialog) {
    if (!od_select_class_of_kit_dialog(kitDialog.c_str())) return 0;
    od_read_sub_dialog_fields(kitDialog, 1);
    const od_object_s& object = *od_current_object();
    const std::string& name = object.objectDialog->name;
    const auto apply = [](int subDialog) { return od_dial_attr_to_applied_attr(subDialog, od_current_object_dialog()); };
    if (name == "pour_break") return apply(1);
    if (od_is_model_object_dialog(name) || name == "item" || name == "concrete_item" || name == "rebar_splice")
        return 1;  // the object's own dialog applies them
    if (!apply(1)) return 0;
    apply(2);
    apply(3);
    diaNoteAppliedFields(kitDialog);
    return object.flags & OD_PLUGIN_DIALOG ? od_start_dialog_plugin(name) : 1;
}

int od_start_dialog_plugin(const std::string& plugin) {
    return plugin == GetCurrentPluginName() && GetPluginRecordFlag(plugin) ? macroStartPluginWithInput(plugin.c_str(), true) : 1;
}
