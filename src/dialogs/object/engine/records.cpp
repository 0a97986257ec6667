/*
 * Keeps the registry of object dialogs, the pointers to the current dialog, object and attribute,
 * and a table of the kit dialogs built from them. Many operations take no object but mean the
 * current one, so a caller selects first and looks up afterwards. Lookups of attributes pass
 * through loadedObject, which has the file "standard" read at first need. The registry owns the
 * object dialogs, these own their objects, and those their attributes; the current pointers own
 * nothing and must be reset before their targets go.
 */
#include "dialogs/object/engine/records.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "base/plugins/plugin_manager.h"
#include "base/tools/tool_dstring.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/kit_dialogs.h"
#include "dialogs/object/engine/object_files.h"

namespace {

struct KitDialog_s {
    int handle;
    std::string objectDialog;
    int number;
};

// Never destroyed: at the end of the process the kit may be gone before the records that would take their dialogs out of it.
auto& registry = *new std::map<std::string, std::unique_ptr<od_class_s>>;
// By kit dialog name. An entry can outlive its dialog in the kit, so take handles from
// od_created_kit_dialog, which checks them.
std::map<std::string, KitDialog_s> kitDialogs;
od_class_s* current = nullptr;
od_attribute_s* currentAttribute = nullptr;

od_attribute_s* lookUp(const std::unordered_map<std::string, od_attribute_s*>& index, const std::string& name) {
    const auto found = index.find(name);
    return found == index.end() ? nullptr : found->second;
}

od_object_s* loadedObject() {
    od_object_s* object = od_current_object();
    if (object) od_load_object_values(*object);
    return object;
}

// For "joint" and number 12, sub-dialog 1 gives "joint_12" and 2 gives "joint_12_bolt". With a
// fixed kitDialogName the number is left out, but the base is still the object dialog's name.
std::string kitName(const od_class_s& dialog, int subDialog, int number) {
    const char* const suffixes[] = {"", "_bolt", "_weld"};
    if (subDialog < 1 || subDialog > 3) return "";
    return od_kit_dialog_name(dialog.name, number, dialog.kitDialogName.empty()) + suffixes[subDialog - 1];
}

std::string mainDialogOf(std::string name) {
    for (const char* suffix : {"_weld", "_bolt"})
        if (name.ends_with(suffix)) name.resize(name.size() - 5);
    return name;
}

}  // namespace

// The names are formed from objectDialog, so it must outlive its objects. The attributes still
// exist while this body runs, so currentAttribute can be compared with them and cleared.
od_object_s::~od_object_s() {
    for (const int subDialog : {2, 3, 1}) od_forget_kit_dialog(kitName(*objectDialog, subDialog, number));
    if (std::ranges::any_of(attributes, [](const auto& own) { return own.get() == currentAttribute; })) currentAttribute = nullptr;
}

// --- The registry

const std::map<std::string, std::unique_ptr<od_class_s>>& od_object_dialogs() { return registry; }

od_class_s* od_find_object_dialog(const std::string& name) {
    const auto found = registry.find(name);
    return found == registry.end() ? nullptr : found->second.get();
}

bool od_object_dialog_exists(const std::string& name) { return registry.contains(name); }

// An existing dialog keeps its extension and kit dialog name; the arguments count only for a new
// one. Either way it becomes current.
od_class_s* od_find_or_create_object_dialog(const std::string& name, const std::string& extension, const std::string& kitDialogName) {
    std::unique_ptr<od_class_s>& dialog = registry[name];
    if (!dialog) dialog = std::make_unique<od_class_s>(od_class_s{name, extension, kitDialogName, {}});
    return current = dialog.get();
}

int od_delete_object_dialog(const std::string& name) {
    od_class_s* const dialog = od_find_object_dialog(name);
    if (!dialog) return 0;
    od_class_s* const before = std::exchange(current, dialog);
    od_close_object_kit_dialogs();
    const bool wasCurrent = before == dialog;
    // Cleared first so that it doesn't dangle while the objects are destroyed. They go before the
    // registry entry because their destructors read the dialog's name.
    dialog->current = nullptr;
    dialog->objects.clear();
    registry.erase(registry.find(name));
    current = !wasCurrent ? before : registry.empty() ? nullptr : registry.begin()->second.get();
    return 1;
}

od_class_s** od_current_object_dialog() { return &current; }
od_object_s* od_current_object() { return current ? current->current : nullptr; }
od_object_s* od_get_current_object_ptr(od_class_s** dialog) { return dialog && *dialog ? (*dialog)->current : nullptr; }
od_attribute_s** od_current_attribute() { return &currentAttribute; }

int od_make_object_current(od_object_s* object) {
    if (object) (current = object->objectDialog)->current = object;
    return 1;
}

// --- The current object dialog

od_object_s* od_object_by_number(int number) {
    if (!current) return nullptr;
    // Two passes, so an exact number wins wherever it stands. With objects 0 and 12, asking for 12
    // gives 12 and asking for 7 gives 0.
    for (const int wanted : {number, 0})
        for (const auto& object : current->objects)
            if (object->number == wanted) return object.get();
    return nullptr;
}

// The assignment happens even when nothing is found, so a failure loses the earlier selection.
int od_select_object(int number) { return current && (current->current = od_object_by_number(number)); }

// Without a remembered dialog the number is read after the last underscore: 12 from
// "joint_12_bolt", while "beam" has none and counts as 1. Only the current object dialog is
// searched.
int od_select_object_by_kit_name(const std::string& kitDialog) {
    if (const auto built = kitDialogs.find(kitDialog); built != kitDialogs.end()) return od_select_object(built->second.number);
    const std::string name = mainDialogOf(kitDialog);
    const size_t last = name.rfind('_');
    const int number = last == name.npos ? 0 : tool_atoi(name.c_str() + last + 1);
    return od_select_object(number ? number : 1);
}

int od_get_current_object_index() { return od_current_object() ? od_current_object()->number : 0; }

std::string od_get_attribute_file_extension() {
    if (!od_current_object()) return "";
    const std::string& name = current->name;
    const int number = current->current->number;
    if (od_is_assembly_dialog_name(name) || name == "pour_object" || name == "pour_break") return current->extension;
    // With the extension ".x", "beam" number 1 gives ".xbeam" and number 2 gives ".x2", but
    // "joint" number 1 gives ".x1".
    return current->extension + (number == 1 && name != "joint" && name != "macro" ? name : std::to_string(number));
}

// --- Its current dialog object

void od_take_defined_values(od_object_s& object) {
    // Values belong to attributes by position, so attributes may be appended later but not
    // reordered. At the first call this loop does nothing and the next learns them all; later that
    // one learns only what was added since.
    for (size_t i = 0; i < std::min(object.defined.size(), object.attributes.size()); ++i)
        std::tie(object.attributes[i]->applied, object.attributes[i]->dialog) = object.defined[i];
    for (size_t i = object.defined.size(); i < object.attributes.size(); ++i)
        object.defined.emplace_back(object.attributes[i]->applied, object.attributes[i]->dialog);
}

void od_load_object_values(od_object_s& object) {
    // The flag is set before the reading, since an attribute lookup during it would come back here
    // through loadedObject and start again.
    if (std::exchange(object.valuesLoaded, true)) return;
    object.restraints.Clear();
    od_take_defined_values(object);  // what the file doesn't name is not as the last model left it
    // The reader is given no object, so both levels are switched to this one and put back
    // afterwards.
    od_class_s* const dialog = std::exchange(current, object.objectDialog);
    od_object_s* const before = std::exchange(current->current, &object);
    od_load_named_attribute_file("standard");
    object.objectDialog->current = before;
    current = dialog;
}

std::vector<od_attribute_s*> od_attributes(int subDialog) {
    std::vector<od_attribute_s*> result;
    if (const od_object_s* object = loadedObject()) {
        result.reserve(object->attributes.size());
        for (const auto& attribute : object->attributes)
            if (!subDialog || attribute->subDialog == subDialog) result.push_back(attribute.get());
    }
    return result;
}

// The exact name wins. Otherwise "size" in joint 12 is tried as "j12_size", and accepted only if
// od_attribute_has_menu_alias allows it.
od_attribute_s* od_find_attribute(const std::string& name) {
    const od_object_s* object = loadedObject();
    if (!object) return nullptr;
    if (od_attribute_s* exact = lookUp(object->byName, name)) return exact;
    od_attribute_s* alias = lookUp(object->byName, od_decorated_name(name));
    return alias && od_attribute_has_menu_alias(alias->value_type, alias->subDialog, name) ? alias : nullptr;
}

od_attribute_s* od_label_attribute(const std::string& field) {
    for (const char* suffix : {"", ".xbm_lb", "_lb"})
        if (od_attribute_s* found = od_find_attribute(field + suffix)) return found;
    return nullptr;
}

od_attribute_s* od_attribute_by_toggle_name(const std::string& name) {
    const od_object_s* object = loadedObject();
    return object ? lookUp(object->byToggleName, name) : nullptr;
}

// A name that contains the prefix anywhere stays as it is, so decorating twice changes nothing
// more. The extension ".abc" gives "fa_abc_"; one shorter than two characters gives no prefix, and
// the name comes back unchanged.
std::string od_decorated_name(const std::string& name) {
    if (!od_current_object()) return name;
    std::string prefix;
    if (current->name == "macro" || current->name == "joint")
        prefix = current->name[0] + std::to_string(current->current->number) + '_';
    else if (current->extension.size() >= 2)
        prefix = "fa_" + current->extension.substr(1) + '_';
    return name.find(prefix) == name.npos ? prefix + name : name;
}

bool od_attribute_has_menu_alias(int valueType, int subDialog, const std::string& name) {
    constexpr std::string_view plain[] = {"ad_root", "ac_root", "get_menu", "zsuunta", "name_enable", "detail_type"};
    return (od_is_menu_type(valueType) || od_is_label_type(valueType)) && subDialog != 2 && subDialog != 3 &&
           !std::ranges::count(plain, std::string_view(name));
}

int od_count_tab_fields(int subDialog, int tab) {
    const auto liesOnIt = [=](const od_attribute_s* attribute) { return attribute->tab == tab && attribute->value_type != OD_TAB_PAGE; };
    return tab ? static_cast<int>(std::ranges::count_if(od_attributes(subDialog), liesOnIt)) : 0;
}

// --- Names of kit dialogs

std::string od_kit_dialog_name(const std::string& base, int number, bool isNumbered) {
    return isNumbered ? base + '_' + std::to_string(number == -1 ? 1 : number) : base;
}

std::string od_object_kit_dialog_name(int number) {
    if (!current) return "";
    return current->kitDialogName.empty() ? kitName(*current, 1, number) : current->kitDialogName;
}

std::string od_sub_dialog_kit_name(int subDialog) { return current ? kitName(*current, subDialog, current->shownNumber) : ""; }
std::string od_sub_dialog_kit_name(int subDialog, int number) { return current ? kitName(*current, subDialog, number) : ""; }

std::string od_get_object_dialog_name(const std::string& kitDialog) {
    if (const auto built = kitDialogs.find(kitDialog); built != kitDialogs.end()) return built->second.objectDialog;
    const std::string name = mainDialogOf(kitDialog);
    const size_t last = name.find_last_not_of("0123456789");
    // Only digits after an underscore are cut off: "joint_12" gives "joint", while "beam", "ab12"
    // and a name of digits alone stay whole.
    if (last == name.npos || last + 1 == name.size() || name[last] != '_') return name;
    return optOptions_c::Get().GetBool("QZ_DYNAMIC_INPUT_FILE") && IsPluginName(name) ? name : name.substr(0, last);
}

// --- Kit dialogs that were built from attributes

void od_remember_kit_dialog(const std::string& name, int handle) {
    // Object dialog and number come from what is current, so call this while the object the dialog
    // was built for is still selected.
    kitDialogs[name] = {handle, current ? current->name : "", od_get_current_object_index()};
}

// A handle alone could by now belong to something else in the kit, so the name found under it must
// agree as well.
int od_created_kit_dialog(const std::string& name) {
    const auto found = kitDialogs.find(name);
    std::string ofKit;  // others may have deleted it there
    const bool exists = found != kitDialogs.end() && dao_getobjectname(found->second.handle, &ofKit) == FNK_ERROR_OK && ofKit == name;
    return exists ? found->second.handle : -1;
}

// The entry is erased even when the kit no longer has the dialog, so the result tells of the
// entry, not of a deletion.
int od_forget_kit_dialog(const std::string& name) {
    if (const int handle = od_created_kit_dialog(name); handle > 0) {
        if (diaIsDialogDisplayed(name)) diaDeleteKitDialog(name.c_str());
        kit_dao_deleteobject(handle);
    }
    return static_cast<int>(kitDialogs.erase(name));
}
