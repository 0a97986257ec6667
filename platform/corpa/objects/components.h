#pragma once

// Connections, details and other components: objects that make objects.

#include <string>
#include <vector>

#include "corpa/records/component.h"

struct macroInput_t;  // "corpa/records/component_input.h"
struct macroParamList_t;

namespace model {

using store::Value_t;

struct ComponentAttribute_s {
    std::string name, prompt;
    int type = 0;  // 0 integer 1 double 2 text
    Value_t value;
    bool shown = true;
};

struct RuleInfo_s {
    std::string group, rule;  // rule group and rule that chose the component; empty: none
    int connection = 0, parameters = 0;
};

struct AutoSettings_s {  // of the automatic connection, for the six framing conditions
    int first = -2;
    int type[6] = {-1, -1, -1, -1, -1, -1};  // -1 by the rules, -2 none, else the number of a component
    int parameters[6] = {1, 1, 1, 1, 1, 1};  // 1: automatic defaults
};

// While it lives, new objects get the component as father. Runs nest.
class ComponentRun {
public:
    explicit ComponentRun(int id);
    ~ComponentRun();
    ComponentRun(const ComponentRun&) = delete;
    ComponentRun& operator=(const ComponentRun&) = delete;

private:
    int id;
};

class ObjectComponents_i {
public:
    // Stores the record, sets its frame and runs it. A stored point as only secondary is the point of a detail.
    int InsertComponent(db_joint_c_tag&, int main, const Ids_t& secondaries, const std::vector<Vector_c>& points,
                        const macroParamList_t* = nullptr);
    int InsertMacro(db_macro_c_tag&, const macroInput_t&, const macroParamList_t* = nullptr);
    void EndInsert() {}
    Vector_c GetDetailPoint(int part);  // for a detail without a picked point: the part's start

    bool RunComponent(int id);  // makes its objects anew; the old ones come back when the run fails
    bool parUpdateComponent_Interface(int id) { return RunComponent(id); }
    int GetCurrentComponent();  // the one that is running; 0 none

    bool ExplodeComponent(int id);                                 // its objects stay, without it
    bool ChangeComponentType(int id, const std::string& to = {});  // number or name; empty: the one chosen in the dialog
    bool ReadAttributesFile(const std::string& file, std::vector<ComponentAttribute_s>&);
    bool ApplyAttributes(int id, const std::vector<ComponentAttribute_s>&);
    bool ApplyAttributes(db_joint_c_tag&, const std::vector<ComponentAttribute_s>&);
    int GetJointStatus(int id);  // 0 ok 1 warning 2 error
    bool IsConceptual(int id);
    std::vector<ComponentAttribute_s> GetComponentAttributes(int id);
    RuleInfo_s GetRuleInfo(const db_joint_c_tag&);

    // First roots ("corpa/records/rule_trees.h"), read in place until the next call.
    void SetRuleTrees(const void* connections, const void* defaults);
    void SetCurrentRuleSets(const std::string& defaults, const std::string& connections);  // names of roots; empty: the first one
    bool IsRuleSetUsed();
    void SetAutoSettings(const AutoSettings_s&);
    Ids_t ConnectAutomatically(const Ids_t& parts);  // components made
    int SwitchAutoConnection(int on);                // answers the previous value
};

}  // namespace model
