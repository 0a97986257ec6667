// Login, model open, model close, logout: how the registry is filled and emptied.

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>

#include "ambra/packets.h"
#include "base/messages/message_dialogs.h"
#include "base/options/opt_defaults.h"
#include "base/options/opt_model_files.h"
#include "base/options/opt_options.h"
#include "base/options/opt_options_dbf.h"
#include "base/options/opt_options_env_interface.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/property.h"
#include "fundora/text.h"

namespace {

// A variable that is set but empty counts as well.
std::string firstValueOf(const optOptionEntry_t& row) {  // an environment variable replaces the default
    const char* const variable = std::getenv(row.pVariable);
    return variable ? variable : row.defaultText;
}

// The default already includes the environment, so comparing with defaultText means comparing with
// what this session started from, not with the table.
optOptionMapItem_t itemOf(const optOptionEntry_t& row, bool isOfDialogTable) {
    return {.type = row.type,
            .level = row.level,
            .defaultText = firstValueOf(row),
            .descriptionKey = std::string("desc_") + row.pVariable,
            .scope = row.scope,
            .isHidden = (row.flags & optHidden) != 0,
            .affectsNumbering = (row.flags & optNumbering) != 0,
            .undefinedMode = row.undefinedMode,
            .isOfDialogTable = isOfDialogTable};
}

// Models that were saved before these had an effect hold the program's own values, which nobody has chosen: what the environment says
// counts in their place. Later ones are marked.
#define LATE_OPTION(name) #name,
// Each LATE_OPTION(X) in the included list expands to the string "X" and a comma.
constexpr const char* lateOptions[] = {
#include "base/options/opt_late_options.inc"
};
#undef LATE_OPTION
// Name of a marker option that RegisterLevelRows adds to each model level. LoadLevelFile takes a
// store without it for one that was saved before late options counted.
constexpr char lateOptionsCount[] = "__late options count";

// Compares with the table's default and not with firstValueOf, as the table's value is what nobody
// has chosen. With a default of 0 and 1 in the environment, a stored 0 is removed and
// RegisterLevelRows adds 1; a stored 2 stays.
void forgetLateOptions(optOptionsEnvInterface_c& store, optLevel_e level) {
    for (const optOptionEntry_t& row : optMainTable()) {
        if (row.level != level || !std::ranges::count(lateOptions, std::string_view(row.pVariable)) ||
            !store.IsDefined(row.pVariable, level))
            continue;
        const auto value = store.Get(row.pVariable, level, row.type);
        if (optIsSameValue(value, optValueOf(row.type, row.defaultText))) store.RemoveOption(row.pVariable, level);
    }
}

// Removes entries that must not count, and RegisterLevelRows then fills the gaps with first
// values. It therefore has to run between loading and registering.
void refuseStoredValues(optOptionsEnvInterface_c& store, optLevel_e level) {
    for (const auto table : {optMainTable(), optDialogTable()})
        for (const optOptionEntry_t& row : table) {
            if (row.level != level || !store.IsDefined(row.pVariable, level)) continue;
            const auto value = store.Get(row.pVariable, level, row.type);
            const double* const number = std::get_if<double>(&value);
            // Text never yields an infinite double or NaN, but a loaded store can hold one.
            if ((number && !std::isfinite(*number)) || optIsRefused(row.pVariable, optTextOf(value)))
                store.RemoveOption(row.pVariable, level);
        }
}

// The constructor swaps the refused values in and the destructor puts the counting ones back, also
// when saving fails and SaveLevel returns early. The store must outlive the object.
class WithRefusedValues_c {  // the store holds them while it is saved
public:
    WithRefusedValues_c(optOptionsEnvInterface_c& store, optLevel_e level) : store(store), level(level) {
        const environment::WithoutNotes_c scope;
        for (const auto& [name, text] : optRefusedValues()) {
            const optOptions_c& options = optOptions_c::Get();
            const auto type = options.GetOptionType(name);
            // Only entries that exist at this level are exchanged, so saving adds no option to the
            // store.
            if (!type || options.GetOptionLevel(name) != level || !store.IsDefined(name, level)) continue;
            // The counting value must be read before Set overwrites it.
            counting.emplace(name, store.Get(name, level, *type));
            store.Set(name, level, optValueOf(*type, text));
        }
    }
    ~WithRefusedValues_c() {
        const environment::WithoutNotes_c scope;
        for (const auto& [name, value] : counting) store.Set(name, level, value);
    }
    // A copy would write the old values back a second time.
    WithRefusedValues_c(const WithRefusedValues_c&) = delete;
    WithRefusedValues_c& operator=(const WithRefusedValues_c&) = delete;

private:
    optOptionsEnvInterface_c& store;
    const optLevel_e level;
    // Values in effect during the session, by name, for the destructor to restore.
    std::map<std::string, environment::OptionValue_t> counting;
};

// Used when the environment stores are off. The property handler gets one level for both model and
// drawings options.
bool registerProperty(const std::string& name, const optOptionMapItem_t& item) {
    const int level = item.level == optSystem ? sysSystem : item.level == optUser ? sysUser : sysModel;
    return sysPropertyHandler_c::CreateInstance()->Register({.name = name,
                                                             .type = item.type,
                                                             .level = level,
                                                             .scope = item.scope,
                                                             .defaultValue = item.defaultText,
                                                             .labelKey = "albl_" + name,
                                                             .descriptionKey = item.descriptionKey});
}

}  // namespace

// Built on first use, so a value can be noted even while other static objects are still being
// initialised. std::less<> allows lookup by string_view without a copy.
static std::map<std::string, std::string, std::less<>>& notedValues() {
    static std::map<std::string, std::string, std::less<>> values;
    return values;
}
void optNoteFirstValue(const std::string& option, const std::string& text) { notedValues()[option] = text; }

// A noted value goes before the tables and holds for any level. Without one, system options and
// unknown names give nothing, and for the rest the environment is asked again at each call.
std::optional<std::string> optFirstValue(std::string_view option) {
    if (const auto noted = notedValues().find(option); noted != notedValues().end()) return noted->second;
    for (const auto table : {optMainTable(), optDialogTable()})
        for (const optOptionEntry_t& row : table)
            if (row.pVariable == option) return row.level == optSystem ? std::nullopt : std::optional(firstValueOf(row));
    return {};
}

// ---- Login and logout

void optOptions_c::Initialise(std::string_view settingsFolder) {
    // The stores must exist before the tables are registered, since AddOption refuses to write to
    // a missing one.
    if (optIsEnvironmentStoreEnabled()) store->CreateSystemAndUserLevels();
    // Filled before the tables are registered, because RegisterTable looks here to decide which
    // options go to the system store.
    roleModelOptions.clear();
    for (const std::string& line : tool_read_lines(tool_create_full_filename(settingsFolder, "options_role_model.lst")))
        if (const std::string_view name = tools::Trimmed(line); !name.empty()) roleModelOptions.emplace(name);
    items->Clear();
    notedValues().clear();
    RegisterTable(optMainTable(), false);
    RegisterTable(optDialogTable(), true);
    // Has to follow the registration, which creates this option.
    if (optIsEnvironmentStoreEnabled()) SetBool("QZ_TEMPORARY_USE_ENVOPTIONSDB", true);
}

void optOptions_c::RegisterTable(std::span<const optOptionEntry_t> table, bool isDialogTable) {
    for (const optOptionEntry_t& row : table) {
        const std::string name = row.pVariable;
        optOptionMapItem_t item = itemOf(row, isDialogTable);
        if (!optIsEnvironmentStoreEnabled()) {
            // Changes the registry's item too, so without the environment stores no option has the
            // drawings level.
            if (item.level == optDrawings) item.level = optModel;
            // A role option is put into the system store while its item keeps its own level;
            // GetRoleValue relies on the two being different. Other model and drawings options get
            // no store entry until a model is opened.
            registerProperty(name, item);
        } else if (const optLevel_e level = roleModelOptions.contains(name) ? optSystem : item.level;
                   level == optSystem || level == optUser) {
            store->AddOption(name, level, item, item.defaultText, false);
            if (level == optSystem) optPutIntoEnvironment(name, item.defaultText);
        }
        // Comes last, as the item is moved away and its texts are used above.
        AddOptionMapItem(name, std::move(item));
    }
}

// The flag is lowered first, so listeners find the load already finished. Role options are
// included, as their values lie at the system level.
void optOptions_c::EndLoginSettingsLoad() {
    isLoading = false;
    NotifyAll([this](const std::string& name, const optOptionMapItem_t& item) {
        return item.level == optSystem || item.level == optUser || roleModelOptions.contains(name);
    });
}

// The current user values become the defaults, both in the registry and for optFirstValue, which
// looks at noted values first.
void optOptions_c::MakeUserValuesDefault() {
    if (!optIsEnvironmentStoreEnabled()) return sysSetPropertyValuesAsDefault(sysUser);
    for (const auto& [name, item] : *items)
        if (item.level == optUser) optNoteFirstValue(name, item.defaultText = GetString(name));
}

bool optOptions_c::CloseOptions() {
    // Must run first: the counts are lost with the registry, and the target folder is itself an
    // option.
    if (usageThreshold != 0) WriteUsageStatistics();
    bool result = false;
    if (optIsEnvironmentStoreEnabled()) {
        store->DestroySystemAndUserLevels();
    } else {
        result = sysPropertyHandler_c::CreateInstance()->Close(true);
        sysPropertyHandler_c::DeleteInstance();
    }
    items->Clear();
    return result;
}

// ---- Model

void optOptions_c::OpenModelOptions(std::string_view folder) {
    modelFolder = folder;
    optForgetModelFiles();
    // 0 turns the statistics off; any other number is the least count an option needs to be
    // listed.
    usageThreshold = GetInt("QZT_COLLECT_OPTION_STATISTICS");
    if (usageThreshold != 0) countedModels.push_back(modelFolder);
    if (optIsEnvironmentStoreEnabled()) {
        store->RecreateModelLevels();
        RegisterLevelRows(optModel, false);
        RegisterLevelRows(optDrawings, false);
        // Only names found in files should count as predefined, not those met while the first
        // values were registered.
        store->ForgetPredefined();
    }
    ClearCachedValues();  // defaults that were read without a model
}

// Role options are left out, so that an entry for one in a model store always means an override.
// With replace, a loaded entry of the wrong type gives way to the first value, while one of the
// right type stays.
void optOptions_c::RegisterLevelRows(optLevel_e level, bool replace) {
    for (const bool isDialogTable : {false, true})
        for (const optOptionEntry_t& row : isDialogTable ? optDialogTable() : optMainTable())
            if (row.level == level && !roleModelOptions.contains(row.pVariable)) {
                const optOptionMapItem_t item = itemOf(row, isDialogTable);
                store->AddOption(row.pVariable, level, item, item.defaultText, replace);
            }
    // Added after the rows; LoadLevelFile must look for the marker before it calls this.
    store->AddOption(lateOptionsCount, level, {.type = optBool, .defaultText = "TRUE", .descriptionKey = "", .isHidden = true}, "TRUE",
                     false);
}

bool optOptions_c::LoadLevelFile(optLevel_e level, std::string_view path, bool perUser) {
    if (!optIsEnvironmentStoreEnabled()) return false;
    // A missing file is no error: the level keeps the values registered when the model was opened.
    if (!tool_exist_file(path)) return true;
    const msgDatabaseFatalError_c guard(path);
    const bool isLoaded = store->LoadStoreLevel(level, std::string(path), perUser);
    const environment::WithoutNotes_c scope;
    if (isLoaded && !store->IsDefined(lateOptionsCount, level)) forgetLateOptions(*store, level);
    // This and the registration run even after a failed load, so the level ends up with an entry
    // for each of its options.
    refuseStoredValues(*store, level);
    RegisterLevelRows(level, true);
    // Loading changes the stores directly, and cached values would go on answering with the old
    // state.
    ClearCachedValues();
    return qzAssert(isLoaded, "Result");
}

// System options that the model's file has changed are announced too, though they belong to no
// model level.
void optOptions_c::EndModelSettingsLoad(bool clearCache) {
    isLoading = false;
    if (clearCache) ClearCachedValues();
    store->ForgetPredefined();
    NotifyAll([this](const std::string& name, const optOptionMapItem_t& item) {
        return item.level == optModel || item.level == optDrawings || savedValues.contains(name);
    });
}

bool optOptions_c::SaveLevel(optLevel_e level, std::string_view path, bool unsavedChanges, bool systemSave, bool perUser) {
    if (!optIsEnvironmentStoreEnabled()) return false;
    const std::string file(path);
    {
        // The block ends the exchange before WriteModelOptionsFile runs, which must see the values
        // that count.
        const WithRefusedValues_c refused(*store, level);
        if (!qzAssert(store->SaveStoreLevel(level, file, unsavedChanges, systemSave, perUser), "Result")) return false;
    }
    if (level != optModel) return true;
    // For a user "abc" the file is "options.ini_abc".
    const std::string name = perUser ? "options.ini_" + db_get_username() : "options.ini";
    return WriteModelOptionsFile(tool_create_full_filename(tool_get_dir_from_filename(file), name));
}

// The model's stores go first, then the system options get back what they had before the model.
// The caches are cleared last, so no value read on the way survives.
bool optOptions_c::CloseModelOptions() {
    if (optIsEnvironmentStoreEnabled()) store->DestroyModelLevels();
    modelFolder.clear();
    RestoreAllSavedValues();
    ClearCachedValues();
    return true;
}

void optOptions_c::ClearCachedValues() {
    // Sets the variant back to its empty state; the usage counts stay.
    for (const auto& [name, item] : *items) item.cached = {};
}

// Listeners may add options, so the names are collected first.
void optOptions_c::NotifyAll(const std::function<bool(const std::string&, const optOptionMapItem_t&)>& isMeant) {
    std::vector<std::string> names;
    for (const auto& [name, item] : *items)
        if (isMeant(name, item)) names.push_back(name);
    // Options that a listener adds are not announced in this round.
    for (const std::string& name : names) NotifyListeners(name);
}

// ---- Role-model options

std::optional<optOptions_c::RoleValue_s> optOptions_c::GetRoleValue(std::string_view name) const {
    // The level tells where the counting value comes from, but the text is always the role's own
    // value: with 5 in the role and 7 in the model, the result is the model level and "5".
    const optOptionMapItem_t* const item = Find(name);
    if (!item || !roleModelOptions.contains(name)) return {};
    const std::string key(name);
    const bool isOverridden = (item->level == optModel || item->level == optDrawings) && store->IsDefined(key, item->level);
    return RoleValue_s{isOverridden ? item->level : optSystem, optTextOf(store->Get(key, optSystem, item->type))};
}

// Once the model's entry is gone, the system store's value is what remains. The cache must be
// emptied with it, or the override would still be returned. True means that the option is a role
// option, not that an override existed.
bool optOptions_c::RemoveRoleOverride(std::string_view name) {
    if (!roleModelOptions.contains(name)) return false;
    if (optOptionMapItem_t* item = items->Find(name); item && (item->level == optModel || item->level == optDrawings)) {
        store->RemoveOption(std::string(name), item->level);
        item->cached = {};
    }
    optForgetOwnValue(name);
    return true;
}
