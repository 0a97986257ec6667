#pragma once

// Engines: programs that calculate, with the design codes that they know. Each is described by a file in data/analysis/engines.

#include <string>
#include <utility>
#include <vector>

#include "calvix/settings.h"
#include "corpa/records/object.h"

struct Engine_s {
    std::string name, displayName;
};
struct Parameter_s {  // of a design code; identifiers 0 to 98
    int id = 0;
    std::string nameKey, optionKey;
    int kind = 0;   // 1 number, 2 length in m, 3 factor, 4 coded text, 5 strength, 6 to 8 lists
    int flags = 0;  // 0x200 hidden, 0x02 to 0x20 kinds of parts
    double defaultValue = 0;
};

namespace analysis {

class AnalysisModel_i;

// Material classes: 1 steel, 2 concrete, 5 timber.
class AnalysisEngines_i {
public:
    std::vector<Engine_s> GetEngines();
    // "Import", "FEMimport", "FileExtension", "Category", "RunCheckProcessName"
    bool GetEngineProperty(const std::string& engine, const std::string& property, std::string&);
    void SelectEngine(const std::string& name);
    void EngineChanged(AnalysisModel_i&);  // takes the design codes of its new engine

    bool GetDesignCodes(const std::string& engine, int cls, Ids_t& ids, std::vector<std::string>& names);  // false: none
    std::string GetDesignCodeName(const std::string& engine, int cls, int code);
    int GetMaterialClassOfCode(const std::string& engine, const std::string& codeName);
    int GetDefaultDesignCode(const std::string& engine, int cls);
    DesignFactors_t GetDefaultFactors(const std::string& engine, int cls, int code);
    Ids_t GetDesignParameters(const std::string& engine, const std::string& codeName, int, int cls);
    bool GetParameterDescription(const std::string& engine, const std::string& codeName, int id, Parameter_s&);
    bool GetParameterValue(const std::string& engine, int cls, int id, double& value, bool& isDefault, int& kind);  // -999: the default
    bool SetCodeParameter(int model, int cls, const Parameter_s&);
    std::vector<std::pair<std::string, int>> GetOptionList(const std::string& key);
};

}  // namespace analysis
