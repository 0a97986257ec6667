/*
 * Gives each option one current value and tells listeners when it changes. A read takes the cached
 * value of the item, or else determines it from the default, the option store or the property
 * store, depending on level, open model and environment. A write goes to the store first, then
 * empties the cache and at last notifies, so that a listener who reads the option gets the new
 * value. While settings files load, isLoading holds back the listeners, and together with
 * isReadingModelOptions it decides which level a value lands on.
 */
#include "base/options/opt_options.h"

#include <cmath>
#include <cstdlib>

#include "base/options/opt_defaults.h"
#include "base/options/opt_model_files.h"
#include "base/options/opt_options_dbf.h"
#include "base/options/opt_options_env_interface.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/unit_settings.h"
#include "fundora/conversion.h"
#include "fundora/log.h"
#include "fundora/property.h"
#include "os/environment.h"

namespace {

bool isOfModel(optLevel_e level) { return level == optModel || level == optDrawings; }

}  // namespace

// ---- The registry

optOptions_c& optOptions_c::Get() {
    static optOptions_c options;
    return options;
}

optOptions_c::optOptions_c() : items(std::make_unique<OptionsDbf_c>()), store(std::make_unique<optOptionsEnvInterface_c>()) {
    optIsEnvironmentStoreEnabled();  // decided once, now
    AddAllOptionsListener(untMakeUnitOptionListener1());
    AddAllOptionsListener(untMakeUnitOptionListener2());
    // std::function takes its signature from the function given, and this picks the overload of
    // AddListener. A bare function pointer would fit several of them, as int, bool and double
    // convert to each other.
    AddListener("QZ_MAX_ASSERT_NUMBER", std::function(mainSetMaxAssertCount));
    AddListener("QZ_IMPERIAL", std::function(conversion::SetEnvImperial));
    AddListener("QZ_IMPERIAL_INPUT", std::function(conversion::SetEnvImperialInput));
}

optOptions_c::~optOptions_c() = default;

const optOptionMapItem_t* optOptions_c::Find(std::string_view name) const { return items->Find(name); }

void optOptions_c::AddOptionMapItem(const std::string& name, optOptionMapItem_t item) {
    // The insertion itself happens inside the assertion, so its argument must be evaluated in
    // every build.
    qzAssert(items->Insert(name, std::move(item)), "AddOptionMapItem failed");
}

// ---- Reading

template <class T>
T optOptions_c::Read(std::string_view name) {
    // The cache holds one value in the type last asked for. GetString after GetInt on the same
    // option therefore misses once and replaces the int by the text.
    optOptionMapItem_t* const item = items->Find(name);
    if (!item) return {};
    if (const T* cached = std::get_if<T>(&item->cached)) return *cached;
    // Only a cache miss gets here, so this counts determinations and not reads.
    if (usageThreshold != 0) ++item->usageCount;
    const std::string key(name);
    if constexpr (std::is_same_v<T, std::string>) {
        std::string text = GetText(key, *item);
        // Such an option reads as "" instead of "FALSE", so that a test for empty text works as a
        // test for false.
        if (item->type == optBool && item->undefinedMode == optEmptyUnlessTrue && !optStringToBool(text)) text.clear();
        item->cached = text;
        return text;
    } else {
        const environment::OptionValue_t value = GetValue(key, *item);
        // No conversion between types: GetInt on a double option gives 0, and this 0 is cached as
        // well. Only GetString works for all types.
        const T* const typed = std::get_if<T>(&value);
        item->cached = typed ? *typed : T();
        return typed ? *typed : T();
    }
}

environment::OptionValue_t optOptions_c::GetValue(const std::string& name, const optOptionMapItem_t& item) const {
    // Without a model there is nothing in the store to ask for these levels, so the default
    // answers.
    if (isOfModel(item.level) && modelFolder.empty())
        return item.type == optBool ? item.defaultText == "TRUE" : optValueOf(item.type, item.defaultText);
    if (!optIsEnvironmentStoreEnabled())
        return item.type == optBool ? sysGetPropertyBool(name) : optValueOf(item.type, sysGetProperty(name));
    // A role-model option is looked up at its own level first. If the model has no value there,
    // the system level answers, where the role's settings were put.
    return store->Get(name, roleModelOptions.contains(name) && !store->IsDefined(name, item.level) ? optSystem : item.level, item.type);
}

std::string optOptions_c::GetText(const std::string& name, const optOptionMapItem_t& item) const {
    if (isOfModel(item.level) && modelFolder.empty()) return item.defaultText;
    return optIsEnvironmentStoreEnabled() ? optTextOf(GetValue(name, item)) : sysGetProperty(name);
}

std::string optOptions_c::GetString(std::string_view name) { return Read<std::string>(name); }
bool optOptions_c::GetBool(std::string_view name) { return Read<bool>(name); }
int optOptions_c::GetInt(std::string_view name) { return Read<int>(name); }
double optOptions_c::GetDouble(std::string_view name) { return Read<double>(name); }
bool optOptions_c::IsImperialDate() { return GetBool("QZ_IMPERIAL_DATE"); }
bool optOptions_c::IsImperialTime() { return GetBool("QZ_IMPERIAL_TIME"); }

// ---- Writing

bool optOptions_c::Write(std::string_view name, const environment::OptionValue_t& value) {
    const std::string key(name);
    const bool isStored = Store(key, value);
    // Only changes made while a model is open and no files are loading count as the user's.
    // Otherwise values from settings files would end up in the user's file for the model.
    if (!modelFolder.empty() && !isLoading) optNoteOwnValue(key, optTextOf(value));
    // Looked up only now, since Store may just have added the item. The cache must be empty before
    // the listeners run, or they would read the old value.
    if (optOptionMapItem_t* item = items->Find(name)) item->cached = {};
    if (!isLoading) Notify(key, value);
    return isStored;
}

bool optOptions_c::Store(const std::string& name, const environment::OptionValue_t& value) {
    const optOptionMapItem_t* const item = Find(name);
    const std::string text = optTextOf(value, 6);
    if (!item) {
        // The type is derived from the position in the variant: index 0 becomes type 1, index 1
        // type 2. The alternatives of OptionValue_t and the enumerators of optType_e must
        // therefore keep the same order.
        const optOptionMapItem_t added{.type = static_cast<optType_e>(value.index() + 1), .defaultText = text, .descriptionKey = name};
        // Nothing is registered if the store refuses the new option, so a later setter of the name
        // tries again.
        if (!(optIsEnvironmentStoreEnabled() ? store->AddOption(name, optSystem, added, text, false) : sysSetProperty(name, text)))
            return false;
        AddOptionMapItem(name, added);
        optPutIntoEnvironment(name, text);
        return true;
    }
    // The property store knows no levels, so none of the rules for roles and models below apply to
    // it.
    if (!optIsEnvironmentStoreEnabled()) return sysSetProperty(name, optTextOf(value));

    // True for files of environment, role or firm. The model's options.ini also loads under
    // isLoading, but its values are the model's own and must not be taken for first values of new
    // models.
    const bool isOfSettings = isLoading && !isReadingModelOptions;
    optLevel_e level = item->level;
    // Noted before anything can return early, so that the first value is known even where the open
    // model keeps its own.
    if (isOfSettings && isOfModel(level)) optNoteFirstValue(name, optTextOf(value));
    // The same option lives at two levels. Settings files write the system level and leave the
    // model's value alone; any other setter first makes an entry at the option's own level, which
    // GetValue then prefers.
    if (roleModelOptions.contains(name)) {
        if (isOfSettings)
            level = optSystem;
        else
            store->AddOption(name, level, *item, item->defaultText, false);  // from now on the model has its own
    } else if (isOfModel(level) && isOfSettings && store->WasPredefined(name)) {
        return true;  // the model's own value wins over settings files
    }
    const bool isStored = store->Set(name, level, value);
    // Asks for the level of the item, not the local one: a role-model option that was sent to the
    // system level above is not put into the environment.
    if (item->level == optSystem) optPutIntoEnvironment(name, text);
    return isStored;
}

bool optOptions_c::SetString(std::string_view name, const std::string& value) { return Write(name, value); }
bool optOptions_c::SetBool(std::string_view name, bool value) { return qzAssert(Write(name, value), "Result"); }
bool optOptions_c::SetInt(std::string_view name, int value) { return Write(name, value); }
bool optOptions_c::SetDouble(std::string_view name, double value) { return Write(name, value); }

void optOptions_c::ResetToDefault(std::string_view name) {
    optOptionMapItem_t* const item = items->Find(name);
    if (!item) return;
    ++item->usageCount;
    // Write notifies and RefreshOption below does so again, so listeners hear of the reset of a
    // user option twice and must bear the repetition.
    if (item->level == optUser) Write(name, optValueOf(item->type, item->defaultText));
    RefreshOption(name);
}

void optOptions_c::RefreshOption(std::string_view name) {
    // The name is kept until ClearRefreshedOptions, even if it is no option.
    refreshed.emplace(name);
    if (optOptionMapItem_t* item = items->Find(name)) item->cached = {};
    NotifyListeners(std::string(name));
}

// ---- Listeners

void optOptions_c::Notify(const std::string& name, const environment::OptionValue_t& value) const {
    // typed is a const reference, so decltype gives const int& for an int, which is exactly the
    // parameter of Listeners_t<int>. Only the handler of the type held by the value is told.
    std::visit([&](const auto& typed) { std::get<common::OptionListenerHandler_c<decltype(typed)>>(listeners).Notify(name, typed); },
               value);
}

void optOptions_c::NotifyListeners(const std::string& name) {
    const optOptionMapItem_t* const item = Find(name);
    // Silent during loading, as values may still change with the next file.
    if (!item || isLoading) return;
    // Reads by the type of the option, so that the value arrives at the listeners of that type.
    // The read also fills the cache again.
    switch (item->type) {
        case optBool: return Notify(name, GetBool(name));
        case optInt: return Notify(name, GetInt(name));
        case optDouble: return Notify(name, GetDouble(name));
        case optString: return Notify(name, GetString(name));
    }
}

// The type of the parameter chooses the handler. Setters notify with their own type, so SetInt
// reaches the int listeners even if the option has another type in the table.
void optOptions_c::AddAllOptionsListener(std::function<void(const std::string&, double)> listener) {
    std::get<Listeners_t<double>>(listeners).AddAllOptionsListener(std::move(listener));
}
void optOptions_c::AddAllOptionsListener(std::function<void(const std::string&, const std::string&)> listener) {
    std::get<Listeners_t<std::string>>(listeners).AddAllOptionsListener(std::move(listener));
}
void optOptions_c::AddAllOptionsListener(std::function<void(const std::string&, bool)> listener) {
    std::get<Listeners_t<bool>>(listeners).AddAllOptionsListener(std::move(listener));
}
void optOptions_c::AddAllOptionsListener(std::function<void(const std::string&, int)> listener) {
    std::get<Listeners_t<int>>(listeners).AddAllOptionsListener(std::move(listener));
}
// The name isn't checked here, so a listener may be added before its option is registered. The
// constructor relies on this.
void optOptions_c::AddListener(const std::string& name, std::function<void(double)> listener) {
    std::get<Listeners_t<double>>(listeners).AddListener(name, std::move(listener));
}
void optOptions_c::AddListener(const std::string& name, std::function<void(const std::string&)> listener) {
    std::get<Listeners_t<std::string>>(listeners).AddListener(name, std::move(listener));
}
void optOptions_c::AddListener(const std::string& name, std::function<void(bool)> listener) {
    std::get<Listeners_t<bool>>(listeners).AddListener(name, std::move(listener));
}
void optOptions_c::AddListener(const std::string& name, std::function<void(int)> listener) {
    std::get<Listeners_t<int>>(listeners).AddListener(name, std::move(listener));
}

// ---- What an option is

std::optional<optType_e> optOptions_c::GetOptionType(std::string_view name) const {
    const optOptionMapItem_t* const item = Find(name);
    return item ? std::optional(item->type) : std::nullopt;
}

std::optional<optLevel_e> optOptions_c::GetOptionLevel(std::string_view name) const {
    const optOptionMapItem_t* const item = Find(name);
    return item ? std::optional(item->level) : std::nullopt;
}

std::optional<std::string> optOptions_c::GetOptionDescription(std::string_view name) const {
    const optOptionMapItem_t* const item = Find(name);
    return item ? std::optional(item->descriptionKey) : std::nullopt;
}

// An empty optional equals no level, so an unknown name gives false.
bool optOptions_c::IsLevel4Option(std::string_view name) const { return GetOptionLevel(name) == optUser; }

bool optOptions_c::IsScope2Option(std::string_view name) const {
    const optOptionMapItem_t* const item = Find(name);
    return item && item->scope == 2;
}

bool optOptions_c::IsScope3Option(std::string_view name) const {
    const optOptionMapItem_t* const item = Find(name);
    return item && item->scope == 3;
}

bool optOptions_c::GetOptionFlag(std::string_view name) const {
    const optOptionMapItem_t* const item = Find(name);
    return item && item->affectsNumbering;
}

// Callers test whether there is a result, not its number: -1 is returned only where it stands for
// no value.
std::optional<int> optOptions_c::GetUndefinedInt(std::string_view name) const {
    const optOptionMapItem_t* const item = Find(name);
    return item && item->type == optInt && item->undefinedMode == optUndefinedIfMinusOne ? std::optional(-1) : std::nullopt;
}

std::optional<double> optOptions_c::GetUndefinedDouble(std::string_view name) const {
    const optOptionMapItem_t* const item = Find(name);
    return item && item->type == optDouble && item->undefinedMode == optUndefinedIfMinusOne ? std::optional(-1.0) : std::nullopt;
}

bool optOptions_c::IsIntegerDefined(std::string_view name) {
    // With optUndefinedIfMinusOne a value of -1 gives false. Without that mode -1 is an ordinary
    // number and gives true.
    return GetOptionType(name) == optInt && !(GetUndefinedInt(name) && GetInt(name) == -1);
}

bool optOptions_c::IsDoubleDefined(std::string_view name) {
    // Compared with a tolerance: -1.00005 still counts as undefined, -0.999 is a value.
    return GetOptionType(name) == optDouble && !(GetUndefinedDouble(name) && std::abs(GetDouble(name) + 1) <= 0.0001);
}

// ---- Categories

std::vector<std::string> optOptions_c::GetCategoryLabels() const {
    std::vector<std::string> labels;
    // Compares with the last label only, so the rows of a category must stand together. Rows A, A,
    // B, A would give A, B, A.
    for (const optOptionCategory_t& row : optCategories())
        if (labels.empty() || labels.back() != row.labelKey) labels.push_back(row.labelKey);
    return labels;
}

std::optional<std::vector<std::string>> optOptions_c::GetCategoryOptions(std::string_view labelKey) const {
    // Stays without a value if no row has the label. A category whose options are all hidden gives
    // an empty list instead.
    std::optional<std::vector<std::string>> names;
    for (const optOptionCategory_t& row : optCategories()) {
        if (row.labelKey != labelKey) continue;
        if (!names) names.emplace();
        const optOptionMapItem_t* const item = Find(row.option);
        // A name that is not registered is listed too; only a registered option can be hidden.
        if (!item || !item->isHidden) names->push_back(row.option);
    }
    return names;
}

bool optOptions_c::IsOptionInAnyCategory(std::string_view name) const {
    // Collected once at the first call. The views point to the names in the category rows, which
    // must stay in place for the life of the process.
    static const auto names = [] {
        std::set<std::string_view> all;
        for (const optOptionCategory_t& row : optCategories()) all.insert(row.option);
        return all;
    }();
    return names.contains(name);
}

// ---- Helpers of the option code

bool optStringToBool(std::string_view text) { return text == "TRUE" || text == "1" || text == "YES"; }

bool optValuesEqual(const std::string& a, const std::string& b, optType_e type) {
    // Both texts are converted first, so that it is the values that are compared and not their
    // spelling.
    return optIsSameValue(optValueOf(type, a), optValueOf(type, b));
}

bool optIsEnvironmentStoreEnabled() {
    // Only the presence of the variable counts, so "0" disables the store too. The answer is fixed
    // at the first call, because a change midway would split the values between two stores.
    static const bool isEnabled = !std::getenv("DISABLE_ENVOPTIONSDB");
    return isEnabled;
}

char* optGetStringCopy(const char* name) {
    if (!name) return nullptr;
    std::string text = optOptions_c::Get().GetString(name);
    // An empty value is treated like a missing one. A bool option that reads as "" when false thus
    // yields the environment variable or, without one, its own name. The caller owns the copy.
    if (text.empty()) text = os::GetEnv(name);
    return tool_strdup(text.empty() ? name : text.c_str());
}
