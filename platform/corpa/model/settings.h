#pragma once

// Distance lists and profile texts in the user's units, and settings that are kept in the model.

#include <functional>
#include <map>
#include <ostream>
#include <span>
#include <string>
#include <vector>

#include "corpa/store/record.h"

namespace model {

using store::Value_t;

struct SurfacePattern_s {  // tiles or a mix of a surface treatment
    std::string name;
    int type = 0;                    // 0 tiles, 1 mix
    std::vector<std::string> lines;  // as in the pattern's file
};

// Analysis restraints of a connection, by the names of the dialog fields ("ux_type", "ux_spring", "support_condition" …). A field holds the
// values of all sections, 0 the main part and i the i-th secondary: options as the digits of one number, others as texts between ';'.
// Shown is the value of one section: an integer, for "AD_profile" a double, else a text. A working copy.
class RestraintValues_c {
public:
    Value_t ToValue(const std::string& field, const Value_t& shown, int section);  // the whole field with this section's value changed
    Value_t ToText(const std::string& field, const Value_t& value, int section);   // what to show of the whole field
    int GetType(int section, int component) const;                                 // components 1 to 6: ux uy uz rx ry rz
    void SetType(int section, int component, int type);
    void SetSpring(int section, int component, double value);
    void SetSupport(int section, int value);
    void Clear() { *this = {}; }

private:
    std::string Digits(const Value_t&);
    std::map<std::string, Value_t> fields;
    size_t sections = 1;  // seen so far: a number tells nothing of the zeros before it
};

using LoadCombinationDefaults_t = std::function<bool(const std::string& code, std::vector<double>&)>;

class ModelSettings_i {
public:
    // Distances by blanks; n*d repeats, ';' stands for a blank. Flag 1 = units of the user, 0 = mm. False: something is unreadable; the
    // rest is given.
    bool ParseList(const std::string&, std::vector<double>&, int flag = 0);
    std::string FormatList(std::span<const double>, int flag = 0);

    std::string ProfileToInternal(const std::string&);  // dimensions inside a parametric profile text
    std::string ProfileToCurrent(const std::string&);
    std::string ConvertProfileName(const std::string&);

    std::vector<std::string> GetNamedList(const std::string& key);
    bool StoreNamedList(const std::string& key, const std::vector<std::string>&);

    std::map<std::string, SurfacePattern_s> GetSurfacePatterns();
    bool StoreSurfacePattern(const SurfacePattern_s&);

    void SetDefaultAdaptivity(int mode);  // 0 to 2
    int GetDefaultAdaptivity();
    RestraintValues_c& Restraints();
    void SetPoursShown(bool);
    bool ArePoursShown();
    int GetImaginarySwitch();
    int SetImaginarySwitch(int);  // the previous value

    bool WriteUserSetup(std::ostream&);  // lines "REFE name number": the reference models that are shown
    void BeginUserSetup(int);
    int FindSetupName(const std::string&);
    void AddSetupReference(int id, int value);

    void SetLoadCombinationDefaults(const LoadCombinationDefaults_t&) {}  // nothing here asks for them
};

namespace catalogs::welds::crosssection {  // user-defined cross sections of welds; a missing file is an empty catalog
bool LoadFromFile(const std::string& path);
bool WriteToFile(const std::string& path);  // where there is none yet: into the copy of a model
}  // namespace catalogs::welds::crosssection

}  // namespace model
