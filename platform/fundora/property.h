#pragma once

// The property store: named values at five levels, the highest that has one wins. It holds process properties such as QZBIN, and the
// options when the option store is switched off. Files are texts with lines NAME=value.

#include <functional>
#include <memory>
#include <string>
#include <string_view>

enum sysPropertyLevel_e { sysSystem = 0, sysFirm = 1, sysProject = 2, sysModel = 3, sysUser = 4 };

// The value of the highest level that has one (model, project, firm, user, system), then the environment variable, then the default.
std::string sysGetProperty(std::string_view name);
bool sysGetPropertyBool(std::string_view name);

// False for an unknown name or a value that does not fit its type. Values of the system level also go into the environment.
bool sysSetProperty(std::string_view name, std::string_view text);
bool sysSetPropertyBool(std::string_view name, bool);
bool sysSetPropertyInt(std::string_view name, int);
bool sysSetPropertyDouble(std::string_view name, double);

void sysSetPropertyValuesAsDefault(int level);
void sysSetIniFile(int level, std::string_view path);  // where the level is kept
using sysMayBeSet_t = std::function<bool(std::string_view name, std::string_view text)>;
bool sysLoadProperties(int level, const sysMayBeSet_t& = {});               // that file, and the one that the callback names
void sysSetFilePropertyFileNamesCB(std::function<std::string(int level)>);  // path of a level's "EnvironmentVariables.txt", empty: none

struct PropertyDefinition_s {
    std::string name{};
    int type = 4;           // 1 bool, 2 int, 3 double, 4 string
    int level = sysSystem;  // where a new value goes
    int scope = 0;
    std::string defaultValue{}, labelKey{}, descriptionKey{};
};

class sysPropertyHandler_c {
public:
    static sysPropertyHandler_c* CreateInstance();  // the one instance
    static void DeleteInstance();

    bool Register(const PropertyDefinition_s&);  // false when the name is taken or the definition makes no sense
    bool IsKnown(std::string_view name) const;
    bool LoadFile(int level, std::string_view path, const sysMayBeSet_t& = {});  // without a function: all of it
    bool Save(int level, bool onlyChanged);
    void ResetLevel(int level);
    bool Close(bool save);

    ~sysPropertyHandler_c();
    struct State_s;
    State_s& State() { return *state; }  // for the functions above

private:
    sysPropertyHandler_c();
    std::unique_ptr<State_s> state;
};
