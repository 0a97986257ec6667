#pragma once

// The way to the option stores, one for each level. A missing store (no model is open) refuses writes and reads as false, 0, "".

#include <set>
#include <string>

#include "ambra/options.h"
#include "base/options/opt_options_dbf.h"

class optOptionsEnvInterface_c {
public:
    bool CreateSystemAndUserLevels();
    bool DestroySystemAndUserLevels();
    bool RecreateModelLevels();
    bool DestroyModelLevels();

    // Adds an option with this value and default. One that the store has already keeps its value and counts as predefined; one of another
    // type is in the way, unless it may be replaced.
    bool AddOption(const std::string& name, optLevel_e, const optOptionMapItem_t&, const std::string& text, bool replace);
    bool RemoveOption(const std::string& name, optLevel_e);
    bool IsDefined(const std::string& name, optLevel_e) const;
    bool WasPredefined(const std::string& name) const { return predefined.contains(name); }
    void ForgetPredefined() { predefined.clear(); }

    bool Set(const std::string& name, optLevel_e, const environment::OptionValue_t&);
    environment::OptionValue_t Get(const std::string& name, optLevel_e, optType_e) const;

    bool LoadStoreLevel(optLevel_e, const std::string& path, bool perUser);
    bool SaveStoreLevel(optLevel_e, const std::string& path, bool unsavedChanges, bool systemSave, bool perUser) const;

private:
    std::set<std::string> predefined;
};

bool optTakesText(optType_e, const std::string& text);  // false: an option of numbers, and the text begins with none, such as 2,5
environment::OptionValue_t optValueOf(optType_e, const std::string& text);  // a number at the beginning of the text, else 0
std::string optTextOf(const environment::OptionValue_t&, int significantDigits = 10);
bool optIsSameValue(const environment::OptionValue_t&, const environment::OptionValue_t&);
void optPutIntoEnvironment(const std::string& name, const std::string& text);  // of system options, for other programs
