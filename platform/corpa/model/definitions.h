#pragma once

// Kinds of components: numbers and names, custom components defined in the model, their editing, cross-section sketches, plug-in starts.
// Definitions live in database 2; the components themselves are objects.

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "corpa/model/sketches.h"
#include "corpa/records/object.h"
#include "corpa/store/record.h"
#include "geometry/plain.h"

struct db_joint_c_tag;
struct db_macro_c_tag;
struct macroParam_t;

namespace model {

using store::Value_t;

struct DefinitionRow_s {
    int id = 0, type = 0;  // 3 connection, detail or seam; 4 macro or custom part
    std::string name, description, owner;
};
struct SeamLine_s {
    std::vector<std::pair<Vector_c, Vector_c>> edges;
    int groups = 0;
    Ids_t parts;
};
struct Segment_s {
    Vector_c a, b;
};
struct Placement_s {  // where an instance stands and what it was given
    geoTransformation_t frame;
    int component = 0, main = 0;
    Ids_t secondaries;
    std::vector<Vector_c> points;
};
struct ParameterRecord_s {  // a parameter or a distance
    int id = 0, type = 0;   // 64 parameter, 58 distance
    std::string name, label, formula;
    Value_t value;
    int valueType = 0, visible = 0;
};
struct PluginArguments_s {  // named values handed to a plug-in
    std::vector<std::pair<std::string, int>> integers;
    std::vector<std::pair<std::string, double>> doubles;
    std::vector<std::pair<std::string, std::string>> texts;
    int component = 0;
};

class ModelDefinitions_i {
public:
    // Numbers. developer * 10,000,000 + number belongs to an add-on developer; 1,000,000,000 + identifier is a custom component.
    int GetComponentNumber(int number);    // without its developer; below 1,000 connection, from 1,000,000 macro, else detail
    int GetApplicationNumber(int number);  // with the next one it names a built-in component
    int GetBaseNumber(int number);
    int GetDetailBaseNumber(int number);  // 0: a connection
    bool HasMacroOffset(int number);

    bool IsNamedComponent(const db_joint_c_tag&);  // identified by its name
    bool IsNamedComponent(const db_macro_c_tag&);
    bool IsCustomComponent(const db_joint_c_tag&);  // its definition stands in the model
    bool IsCustomComponent(const db_macro_c_tag&);
    bool IsCustomComponent(int id);
    bool IsPluginComponent(const db_joint_c_tag&);
    bool IsPluginComponent(const db_macro_c_tag&);
    bool IsPluginComponent(int id);
    bool IsExternalComponent(const db_joint_c_tag&);
    bool IsExternalComponent(const db_macro_c_tag&);
    bool GetCustomComponentName(int number, std::string&);  // number = identifier + 1,000,000,000
    int GetCustomComponentId(const std::string& name);      // 0 unknown

    // Definitions. Names are unique without regard to case.
    int FindDefinition(const std::string& name, int type = 0);
    bool IsDefinition(int id);
    int GetDefinitionCode(int id);
    std::vector<DefinitionRow_s> GetDefinitions();   // connections first
    bool DeleteDefinition(const std::string& name);  // refused while instances exist
    Ids_t GetInstances(const std::string& name, int type, int except = 0);
    // New definitions from model objects, which move into the definition; an instance takes their place and is answered. 0: nothing
    // changed.
    int DefineComponent(db_joint_c_tag&, int main, const Ids_t& secondaries, const std::vector<Vector_c>& points);
    int DefineCustomPart(const std::string& name, const std::string& description, const Ids_t& members, const std::vector<Vector_c>& points,
                         bool exact);  // exact false: the origin lies in the middle of the box
    int RecogniseSeam(int part, const Ids_t& parts, const std::string& name, int mode, SeamLine_s&);  // 1 found
    bool OrganizeSeamPoints(const std::string& name, Vector_c p[2], int mode);
    int GetPointCount(const std::string& name);
    bool GetInputKinds(const std::string& name, int& main, std::vector<int>& secondaries);
    int GetMaxSecondaries(const std::string& name);  // 0 detail, 1 a component for each, more: one for all
    int GetPlacingMode(const std::string& name);     // 1 one point, 2 two points
    bool IsSeam(const std::string& name);
    bool IsAreaAllowed(const std::string& name);
    bool GetPlacement(int component, int definition, Placement_s&);
    bool ApplyDefinition(const Placement_s&, int definition, int component, Ids_t& made);  // false: the old members stay
    std::vector<Segment_s> GetMemberEdges(int member);                                     // database 2 is current
    bool GetDefinitionExtrema(int definition, geometry::Extrema_c&);

    // Editing. The editor works on an instance made for it.
    int CreateEditInstance(int definition, const geoTransformation_t&);  // 0: nothing is left behind
    bool DeleteEditInstance(int instance);
    void SetEditedComponent(int instance);
    int GetEditedComponentId();
    void EndEditing();
    int GetVersionState(int instance);  // 0 unmarked, 1 current, 6 made by a newer program
    void MarkVersion(int instance);
    bool IsOlderThanDefinition(int instance);
    int GetVersion(int id);
    void SetVersion(int id, int version);
    void SetEditedName(const std::string&);
    bool NameComponent(int context, const std::string& name);  // false: not a legal name, or taken
    bool UpdateContext(int context);
    bool StoreDefinition(int context, const std::string& name, const geoTransformation_t&);  // one step; false: the old definition stays
    bool UpdateInstance(int instance);  // to the new version, with the values that the user set
    bool RefreshParameters(int instance);
    bool HasPassword(const std::string& name);
    bool CheckPassword(const std::string& name, const std::string& text);
    bool SetPassword(const std::string& name, const std::string& text);  // empty: none any more

    std::vector<ParameterRecord_s> GetParameterRecords(int id, int type = 0);  // of a component, the model (0) or a sketch
    bool HasParameter(int id, const std::string& name);
    int GetNextParameterNumber(int category, int editorObject);
    bool FindConstant(const std::string& name, Value_t&);
    int CheckDefinition(int component, std::string& error);  // 0 fine, 10 a circle of dependencies, 11 a missing object

    int GetCurrentSketch();
    void SetCurrentSketch(int);
    bool CopySketchBetweenStores(int sketch, int from, int to);  // 1 model, 2 definitions; replaces one of the same name
    SketchService_c& Sketches();

    int StartPlugin(const std::string& name, const PluginArguments_s&, int);
    bool IsPluginRunning();
    bool ToPluginArgument(const macroParam_t&, PluginArguments_s&);
};

}  // namespace model
