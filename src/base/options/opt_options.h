#pragma once

// The option registry of the process. Every configurable behaviour is an option: a name, a type, a level and a default, known from the
// tables of opt_tables.h or made by the first setter of a new name. Reading by name takes some 40 ns: ask at each use, keep no copy.
//
// - Model and drawings options exist while a model is open; otherwise they read as their defaults.
// - Role-model options (options_role_model.lst) take their value from the system level, where the role's settings put it, unless the open
//   model has a value of its own.
// - Settings files are read between BeginSettingsLoad and End…SettingsLoad. Listeners hear of the result once, at the end.
// - With DISABLE_ENVOPTIONSDB in the environment, values live in the property store of Fundora instead of the option store.

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "ambra/options.h"
#include "base/options/opt_tables.h"
#include "fundora/common.h"

class OptionsDbf_c;
class optOptionsEnvInterface_c;
struct optOptionMapItem_t;

enum optFileKind_e {     // which options a file may set:
    optModelFile = 0,    // system options until the model is closed, model and drawings options
    optUserFile = 1,     // user options; compressed
    optLoginFile = 2,    // of the system, firm or project, at login: system and user options
    optOpenFile = 3,     // the same of the system or project when a model is opened: model and drawings options
    optFirmOpenFile = 4  // and of the firm
};

class optOptions_c final : public common::Option_i {
public:
    static optOptions_c& Get();

    // Values by name. A name that is no option reads as "", false, 0.
    std::string GetString(std::string_view name) override;  // the text form of any type
    bool GetBool(std::string_view name) override;
    int GetInt(std::string_view name) override;
    double GetDouble(std::string_view name) override;
    bool IsImperialDate() override;
    bool IsImperialTime() override;

    // They tell the listeners, also of an unchanged value. A name that is no option becomes one, at the system level. True when it is
    // stored.
    bool SetString(std::string_view name, const std::string& value);
    bool SetBool(std::string_view name, bool value);
    bool SetInt(std::string_view name, int value);
    bool SetDouble(std::string_view name, double value);
    void ResetToDefault(std::string_view name);  // of a user option; others are only read again
    void RefreshOption(std::string_view name);   // for a value that was changed in the store: reads it and tells the listeners
    const std::set<std::string, std::less<>>& GetRefreshedOptions() const { return refreshed; }
    void ClearRefreshedOptions() { refreshed.clear(); }

    // What an option is. Nothing or false for a name that is no option.
    std::optional<optType_e> GetOptionType(std::string_view name) const;
    std::optional<optLevel_e> GetOptionLevel(std::string_view name) const;
    std::optional<std::string> GetOptionDescription(std::string_view name) const;  // the key of the text
    bool IsLevel4Option(std::string_view name) const;                              // a user option
    bool IsScope2Option(std::string_view name) const;                              // takes effect when the model is opened again
    bool IsScope3Option(std::string_view name) const;                              // at the next start
    bool GetOptionFlag(std::string_view name) const;                               // affects numbering
    bool IsIntegerDefined(std::string_view name) override;                         // false for -1 where that means no value
    bool IsDoubleDefined(std::string_view name) override;
    std::optional<int> GetUndefinedInt(std::string_view name) const;  // -1, where that means no value
    std::optional<double> GetUndefinedDouble(std::string_view name) const;

    // Listeners stay for the life of the process.
    void AddAllOptionsListener(std::function<void(const std::string&, double)>) override;
    void AddAllOptionsListener(std::function<void(const std::string&, const std::string&)>) override;
    void AddAllOptionsListener(std::function<void(const std::string&, bool)>) override;
    void AddAllOptionsListener(std::function<void(const std::string&, int)>) override;
    void AddListener(const std::string& name, std::function<void(double)>) override;
    void AddListener(const std::string& name, std::function<void(const std::string&)>) override;
    void AddListener(const std::string& name, std::function<void(bool)>) override;
    void AddListener(const std::string& name, std::function<void(int)>) override;

    // The lists of the advanced options dialog
    std::vector<std::string> GetCategoryLabels() const;                                           // label keys
    std::optional<std::vector<std::string>> GetCategoryOptions(std::string_view labelKey) const;  // without hidden ones
    bool IsOptionInAnyCategory(std::string_view name) const;

    // Login to logout. An environment variable of an option's name replaces its default.
    void Initialise(std::string_view settingsFolder);
    bool CloseOptions();  // true: the property store was saved
    void BeginSettingsLoad() { isLoading = true; }
    void EndLoginSettingsLoad();
    void MakeUserValuesDefault();  // so that the user's file keeps only what the user changes from now on

    // An open model
    void OpenModelOptions(std::string_view modelFolder);
    bool LoadLevelFile(optLevel_e level, std::string_view path, bool perUser);  // a missing file is true
    void EndModelSettingsLoad(bool clearCache);
    // Writes a level to a file, and with the model level also options.ini beside it. The flags are noted in the file (see ambra/store.h);
    // perUser adds the user's name to options.ini.
    bool SaveLevel(optLevel_e level, std::string_view path, bool unsavedChanges, bool systemSave, bool perUser);
    bool CloseModelOptions();  // true

    struct RoleValue_s {
        optLevel_e level;  // where it is defined: the system, or the model's own level
        std::string text;  // what the role says
    };
    std::optional<RoleValue_s> GetRoleValue(std::string_view name) const;  // of role-model options
    bool RemoveRoleOverride(std::string_view name);                        // the model's own value; true for role-model options

    // Files of lines NAME=value
    bool ReadOptionsFile(std::string_view path, optFileKind_e kind);        // false when it can't be opened
    bool WriteOptionsFile(std::string_view path, optFileKind_e kind);       // of the model or the user
    std::optional<std::string> GetSavedValue(std::string_view name) const;  // of a system option, before the model's file changed it
    void SaveValue(std::string_view name);                                  // the next one is the model's own
    void RestoreSavedValue(std::string_view name);

    // Lines NAME=value [LEVEL] of the chosen levels by name; `open` shows the file afterwards.
    bool DumpToFile(bool system, bool modelAndDrawings, bool user, std::string_view path, bool open);
    void WriteUsageStatistics();  // how often values had to be determined, below QZ_RUNPATH

private:
    optOptions_c();
    ~optOptions_c() override;

    template <class T>
    T Read(std::string_view name);
    environment::OptionValue_t GetValue(const std::string& name, const optOptionMapItem_t&) const;  // as it is stored now
    std::string GetText(const std::string& name, const optOptionMapItem_t&) const;                  // also "FALSE" where GetString is empty
    bool Write(std::string_view name, const environment::OptionValue_t&);
    bool Store(const std::string& name, const environment::OptionValue_t&);
    void ClearCachedValues();

    void Notify(const std::string& name, const environment::OptionValue_t&) const;
    void NotifyListeners(const std::string& name);  // of the current value
    void NotifyAll(const std::function<bool(const std::string& name, const optOptionMapItem_t&)>& isMeant);

    const optOptionMapItem_t* Find(std::string_view name) const;
    void AddOptionMapItem(const std::string& name, optOptionMapItem_t);
    void RegisterTable(std::span<const optOptionEntry_t>, bool isDialogTable);
    void RegisterLevelRows(optLevel_e, bool replace);

    void ApplyTextValue(const std::string& name, const std::string& text);  // sets nothing when it is the value already
    void RestoreAllSavedValues();
    bool WriteModelOptionsFile(const std::string& path) const;

    std::unique_ptr<OptionsDbf_c> items;
    std::unique_ptr<optOptionsEnvInterface_c> store;
    template <class T>
    using Listeners_t = common::OptionListenerHandler_c<const T&>;
    std::tuple<Listeners_t<int>, Listeners_t<bool>, Listeners_t<double>, Listeners_t<std::string>> listeners;

    bool isLoading = false;              // settings files: listeners wait
    bool isReadingModelOptions = false;  // the model's options.ini
    std::string modelFolder;             // empty without a model
    std::set<std::string, std::less<>> roleModelOptions;
    std::set<std::string, std::less<>> refreshed;
    std::map<std::string, std::string, std::less<>> savedValues;  // of system options, before the model's options.ini changed them
    int usageThreshold = 0;                                       // 0: nobody counts
    std::vector<std::string> countedModels;
};

bool optStringToBool(std::string_view text);  // true for exactly "TRUE", "1", "YES"
bool optValuesEqual(const std::string& a, const std::string& b, optType_e type);
bool optIsEnvironmentStoreEnabled();
std::string optLevelName(optLevel_e level, bool isRole);  // "SYSTEM", "USER(ROLE)"
char* optGetStringCopy(const char* name);  // heap copy of the value, else of the environment variable, else of the name; null for null
