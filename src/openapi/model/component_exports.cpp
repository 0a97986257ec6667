/*
 * Creates, changes and reads connections, details, custom parts and other components for .NET
 * code. Attributes and inputs arrive one at a time and collect in two lists that the whole file
 * shares; the next creation or change takes both and leaves them empty, even if it then refuses.
 * So a caller adds first and creates or modifies afterwards. On the way, values from files and
 * dialogs are overlaid with the added ones, checked, and handed to the path for the record's type.
 * Selecting a component or reading its attributes and inputs doesn't touch the lists.
 */
#include "openapi/model/component_exports.h"

#include <optional>

#include "base/attributes/attribute_files.h"
#include "base/plugins/plugin_manager.h"
#include "base/tools/code_page.h"
#include "components/autoconnection/component_catalog.h"
#include "components/autoconnection/setup_dialogs.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/connections.h"
#include "corpa/records/component.h"
#include "dialogs/frame/help.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/connections/connection_dialog.h"
#include "dialogs/object/engine/records.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "model/components/component_commands.h"
#include "model/components/dialog_values.h"
#include "model/components/macro_commands.h"
#include "model/components/macro_input.h"
#include "openapi/plugins/dialog_events.h"

namespace {

// These marks stand in the record's number for components made by plug-ins. Both are negative, so
// a test for a number below 0, which means a component known by its name, holds for them too
// unless isPlugin is asked as well.
constexpr int pluginComponent = -100000, pluginConnection = -200000;
// With these marks a caller leaves the up direction or the group as it is; setConnection then
// skips the field.
constexpr int asItIs = 99, groupAsItIs = -100;
// Points no farther apart than this count as one, so coordinates that come back slightly rounded
// don't cause a change.
constexpr double samePoint = 0.1;
constexpr size_t mostInputs = 10;

// Types 0 to 2 use the points, types 3 and 4 the objects; the other list stays empty, and later
// steps rely on that to tell them apart.
struct Input_s {  // its points become objects of the model when a component is created
    int type;
    std::vector<Vector_c> points;
    Ids_t objects;
};

macroParamList_t addedValues;
std::vector<Input_s> addedInputs;

bool isPlugin(int number) { return number == pluginComponent || number == pluginConnection; }
bool isMacro(int type) { return type == DOT_COMPONENT || type == DOT_CUSTOM_PART; }
bool isKnown(const std::string& name, int type) { return IsPluginName(name) || models().FindDefinition(name, type); }
// The points are looked at as one run of doubles from the first x on, three to a point, which
// holds only while Vector_c is made of just x, y and z. An empty list passes before its first
// element would be touched.
bool arePoints(std::span<const Vector_c> points) { return points.empty() || dotAreNumbers({&points[0].x, 3 * points.size()}); }

// --- What is added before ----------------------------------------------------------------------------------

int addAttribute(const dotComponentAttribute_s& record) {
    const std::string name = dotRead(record.name);
    switch (record.type) {
        case 0: return macroParamListSetInt(addedValues, name, record.integer);
        case 1: return dotAreNumbers({&record.number, 1}) && macroParamListSetDouble(addedValues, name, record.number);
        case 2: return macroParamListSetString(addedValues, name, dotRead(record.text));
        default: logText(1, "Erroneous attribute type encountered when adding component attributes\n"); return 0;
    }
}

int addInput(const dotComponentInputRecord_s& record) {
    Input_s input{record.type, dotReadPoints(record.pointCount, record.points), {}};
    const auto objects = dotPart(record.objects, record.objectCount);
    // The number of points is made to fit the type. Of three points given for type 1 the first two
    // remain; if none is given for type 0, one default point is put in. Type 2 keeps as many as
    // were read.
    switch (record.type) {
        case 0: input.points.resize(1); break;
        case 1: input.points.resize(2); break;
        case 2: break;
        case 3:
            input.points.clear();
            // The count isn't asked here: the first place of the array is taken, whatever
            // objectCount says.
            input.objects = {record.objects[0]};
            break;
        case 4:
            input.points.clear();
            input.objects.assign(objects.begin(), objects.end());
            break;
        default: logText(1, "Erroneous input type encountered when adding component input objects\n"); return 0;
    }
    // Tested before the input joins the list, so a refused one leaves the earlier inputs as they
    // were.
    if (!arePoints(input.points)) return 0;
    addedInputs.push_back(std::move(input));
    return 1;
}

// Turns the inputs into the form the macro commands take. From here on their points are objects of
// the model although the component doesn't exist yet, so whoever calls this has to hand the result
// to forgetPoints if nothing is made.
macroInput_t storeInputs(const std::vector<Input_s>& inputs) {
    macroInput_t stored;
    for (const Input_s& input : inputs) switch (input.type) {
            case 0: macroInputAddPoint(stored, input.points[0]); break;
            case 1:
            case 2: macroInputAddPoints(stored, input.points); break;
            case 3: macroInputAddOneItem(stored, input.objects[0], 0); break;
            case 4: macroInputRecordSet(stored, input.objects, {}, 5); break;
        }
    return stored;
}

void forgetPoints(const macroInput_t& input) {  // of a component that was not made
    // Both tests have to hold, that of the object's type and that of the record's kind. A part
    // that the caller gave as an input is no point and so stays in the model.
    for (const macroInputRecord_t& record : input.records)
        for (const int id : record.first)
            if (models().dbGetObjectType(id) == DB_POINT && record.kind <= 3) models().DeleteObject(id);
}

// Settles the type under which each value goes to the model. For a field that is a whole number,
// the text "12" becomes the number 12 and the real number 2.7 becomes 2, as the cast drops the
// fraction. The text "abc" can't be read as a number and stays a text.
std::vector<model::ComponentAttribute_s> attributesOf(const macroParamList_t& values) {
    std::vector<model::ComponentAttribute_s> attributes;
    for (const macroParam_t& one : values.entries) {
        // A number is what the component's field of this name is, whatever the caller took it for.
        const int field = AttributeBlock_c::TypeAt(AttributeBlock_c::PositionOf(one.name)),
                  type = field >= 0 && field < 2 && (one.type < 2 || tools::ReadNumber(one.text)) ? field : one.type;
        const double number = one.type < 2 ? one.number : tools::ReadNumber(one.text).value_or(0);
        model::ComponentAttribute_s& attribute = attributes.emplace_back();
        attribute.name = one.name;
        attribute.type = type;
        if (type == 0) attribute.value = int32_t(number);
        if (type == 1) attribute.value = number;
        if (type == 2) attribute.value = one.text;
    }
    return attributes;
}

// Lays one list over another. The old entry of the same name is taken out first, so the value from
// the first list wins and the name stands there once; if that list has a name twice, its later
// value holds.
void addAll(const macroParamList_t& from, macroParamList_t& to) {
    for (const macroParam_t& one : from.entries) {
        std::erase_if(to.entries, [&](const macroParam_t& old) { return old.name == one.name; });
        to.entries.push_back(one);
    }
}

bool isKnownNumber(const std::string& kind, int number) {  // 0: that which the user has chosen
    const jointDialogScope_c scope;
    return !number || jointSelectDialogClass(kind, number);
}

// Begins with the values of three layers of the dialog and lays the given ones over them, so what
// the caller has set wins. If the dialog can't be selected, the given values come back alone.
macroParamList_t withDialogValues(const std::string& dialog, int number, const macroParamList_t& values) {
    const jointDialogScope_c scope;
    macroParamList_t all;
    if (jointSelectDialogClass(dialog, number))
        for (const int layer : {1, 2, 3}) jointAddCurrentDialogValues(layer, all);
    addAll(values, all);
    return all;
}

// The position of a custom part travels as six ordinary attributes. selectComponent reads them
// back under the same names, so a name changed here has to change there too.
void addPosition(const dotComponentRecord_s& record, macroParamList_t& values) {
    macroParamListSetInt(values, "OnPlane", record.plane);
    macroParamListSetDouble(values, "OnPlaneValue", record.planeOffset);
    macroParamListSetInt(values, "AtDepth", record.depth);
    macroParamListSetDouble(values, "AtDepthValue", record.depthOffset);
    macroParamListSetInt(values, "Rotation", record.rotation);
    macroParamListSetDouble(values, "RotationValue", record.rotationOffset);
}

// Checks three doubles in one go from planeOffset on, which holds only while depthOffset and
// rotationOffset follow it directly in the record's memory.
bool isPositionSound(const dotComponentRecord_s& record) { return dotAreNumbers({&record.planeOffset, 3}); }

// A text that is no number would count as 0. What the component doesn't know is told, and the default holds in its place.
bool areValues(const macroParamList_t& given, int definition, const char* dialog = nullptr, int number = 0) {
    const std::vector<model::ParameterRecord_s> variables =
        definition ? models().GetParameterRecords(definition) : std::vector<model::ParameterRecord_s>();
    // Has to last for the whole loop: od_find_attribute gets a name but no dialog, so it depends
    // on the one selected here.
    const jointDialogScope_c scope;
    const bool hasDialog = dialog && jointSelectDialogObject(dialog, number);
    for (const macroParam_t& one : given.entries) {
        const int field = AttributeBlock_c::TypeAt(AttributeBlock_c::PositionOf(one.name));
        const auto variable = std::ranges::find(variables, one.name, &model::ParameterRecord_s::name);
        const bool isVariable = variable != variables.end();
        if (field < 0 && !isVariable && !(hasDialog && od_find_attribute(one.name)))
            dotNotice("the component has no value " + dotQuoted(one.name));
        // A variable of the definition goes before a component field of the same name. If the
        // variable holds a text, a text is let through even where the field would be a number.
        const bool isNumber = isVariable ? !std::holds_alternative<std::string>(variable->value) : field == 0 || field == 1;
        if (isNumber && one.type == 2 && !tools::ReadNumber(one.text))
            return dotRefuse(dotQuoted(one.name) + " takes a number, not " + dotQuoted(one.text));
    }
    return true;
}

// Values for plug-ins pass without a check. A macro known by name is compared with the parameters
// of its definition; one known by number, or whose name has no definition, is compared with its
// dialog.
bool areValuesOfMacro(const macroParamList_t& given, const std::string& name, int number) {
    if (isPlugin(number) || IsPluginName(name)) return true;
    const int definition = number < 0 ? models().FindDefinition(name, DB_MACRO) : 0;
    return definition ? areValues(given, definition) : areValues(given, 0, "macro", number);
}

// Where there is neither a definition nor a dialog, there is nothing to compare with, and the
// values pass. So true doesn't mean that the connection exists; createConnection tests that
// separately.
bool areValuesOfConnection(const macroParamList_t& given, int definition, int number) {
    if (definition) return areValues(given, definition);
    return number < 0 || !isKnownNumber("joint", number) || areValues(given, 0, "joint", number);
}

// --- Saved values ------------------------------------------------------------------------------------------

bool readAttributeFile(const dotComponentRecord_s& record, macroParamList_t& values) {
    const std::string name = dotRead(record.name), file = dotRead(record.attributeFile);
    if (IsPluginName(name)) return dotdiaLoadAttributeFileToStack(jointDialogOfName(name), file, values);
    const std::string number = std::to_string(record.number);
    // The ending tells what the values belong to. For the file "standard" and the number 11 it
    // gives standard.m11 for a component and standard.j11 for a connection; a negative number
    // gives standard.p_ and then the name.
    const std::string ending = record.number < 0 ? ".p_" + name : (record.head.type == DOT_COMPONENT ? ".m" : ".j") + number;
    std::vector<model::ComponentAttribute_s> saved;
    if (!cpIsValidFileName((file + ending).c_str()) || !models().ReadAttributesFile(FindAttributeFileInFolders(file + ending), saved))
        return false;
    // Each value holds one of the three types, so just one of the three tests applies and the type
    // from the file is kept.
    for (const model::ComponentAttribute_s& one : saved) {
        if (const auto* whole = std::get_if<int32_t>(&one.value)) macroParamListSetInt(values, one.name, *whole);
        if (const auto* real = std::get_if<double>(&one.value)) macroParamListSetDouble(values, one.name, *real);
        if (const auto* text = std::get_if<std::string>(&one.value)) macroParamListSetString(values, one.name, *text);
    }
    return true;
}

// What the caller has added goes before what the file says, also when he has loaded it himself.
macroParamList_t withSavedValues(const dotComponentRecord_s& record, const macroParamList_t& added) {
    macroParamList_t values;
    const std::string file = dotRead(record.attributeFile);
    // Values that can't be read cause a notice but don't stop the creation, which goes on with
    // what the caller has added.
    if (!file.empty() && !readAttributeFile(record, values)) dotNotice("the component has no saved values " + dotQuoted(file));
    addAll(added, values);
    return values;
}

// --- Creating ----------------------------------------------------------------------------------------------

int createMacro(const dotComponentRecord_s& record, const std::vector<Input_s>& inputs, const macroParamList_t& given) {
    const std::string name = dotRead(record.name);
    if (inputs.empty() || inputs.size() > mostInputs) return dotRefuse("it takes 1 to 10 inputs, which are added before");
    if (record.number < 0 && !isPlugin(record.number)) {
        std::vector<Vector_c> points;
        // Takes the first point of each input. An input of objects has none, so the counts differ
        // and the next test ends the call; a second point within one input is not used.
        for (const Input_s& input : inputs)
            if (!input.points.empty()) points.push_back(input.points[0]);
        if (inputs.size() > 2 || points.size() != inputs.size()) return 0;
        if (!areValuesOfMacro(given, name, record.number)) return 0;
        const macroParamList_t values = withDialogValues(name, 1, given);
        return macroCreateUserMacroAtPoints(points, name, &values);
    }
    if (isPlugin(record.number) && !IsPluginName(name)) return dotRefuse("there is no plug-in of this name");
    if (!isPlugin(record.number) && !isKnownNumber("macro", record.number)) return dotRefuse("there is no component of this number");
    // Checked before storeInputs, because after it a refusal would leave points in the model.
    if (!areValuesOfMacro(given, name, record.number)) return 0;
    const macroInput_t stored = storeInputs(inputs);
    // The command works on this copy, so stored still lists the points as they were made if
    // forgetPoints needs them.
    macroInput_t input = stored;
    macroParamList_t values =
        isPlugin(record.number) ? withDialogValues(jointDialogOfName(name), 1, given) : withDialogValues("macro", record.number, given);
    const int made = isPlugin(record.number) ? macroRunPluginOrMacro(input, ("PLUGIN_" + name).c_str(), &values)
                                             : macroCreateCommonObject(record.number, input, &values, name.c_str());
    if (!made) forgetPoints(stored);
    return made;
}

int createCustomPart(const dotComponentRecord_s& record, macroParamList_t values) {
    const std::vector<Vector_c> points = dotReadPoints(record.pointCount, record.points);
    const std::string name = dotRead(record.name);
    // The record's count is tested beside the list, so a count above two is refused whatever
    // dotReadPoints makes of it.
    if (points.empty() || points.size() > 2 || record.pointCount > 2 || !arePoints(points) || !isPositionSound(record))
        return dotRefuse("a custom part takes one or two points, and numbers for its position");
    // -1 sends the check to the definition of this name, whatever number the record carries.
    if (!areValuesOfMacro(values, name, -1)) return 0;
    values = withDialogValues(name, 1, values);
    addPosition(record, values);
    return macroCreateUserMacroAtPoints(points, name, &values);
}

// Carries the record over into the fields of a connection, for new and changed ones alike. False
// comes back only if the up direction is no proper number, and then no field has been touched yet.
bool setConnection(const dotComponentRecord_s& record, db_component_fields_s& joint) {
    if (!dotAreNumbers({&record.up.x, 3})) return false;
    if (record.upType != asItIs) {
        joint.up = record.up;
        joint.attributes.Set("autodir_type", record.upType);
        // Type 0 means that the given direction itself counts, so the automatic choice is switched
        // off; any other type switches it on.
        joint.attributes.Set("zdir_auto", int32_t(record.upType != 0));
    }
    // This one text means that the code stays as it is. An empty code, in contrast, is written and
    // clears the old one.
    if (const std::string code = dotRead(record.code); code != "CodeFromAttrFile") joint.code = code;
    // For a numbered component an empty name means that none was given, and the present one stays.
    // One that goes by its name takes what the record says, even if that is empty.
    if (const std::string name = dotRead(record.name); !name.empty() || record.number < 0) joint.name = name;
    if (record.group != groupAsItIs) joint.group = record.group;
    if (record.head.type != DOT_SEAM) joint.positionType = record.positionType;
    if (record.head.type == DOT_SEAM) joint.attributes.Set("exact_positions", record.hasExactPositions);
    if (record.head.type == DOT_DETAIL) {
        // The detail type is kept twice, as a field and as an attribute. selectComponent reads the
        // field first and lets the attribute override it, so both have to be set together.
        joint.detailType = record.detailType;
        joint.attributes.Set("detail_type", record.detailType);
    }
    return true;
}

// Tests parts, points, name and values first and opens the bracket only after that, so a refusal
// leaves no stored point behind. The values start from construct_joint for a numbered connection
// and from the dialog for a named one; the given ones are laid over either.
int createConnection(const dotComponentRecord_s& record, const macroParamList_t& given) {
    const std::string name = dotRead(record.name);
    std::vector<Vector_c> points = dotReadPoints(record.pointCount, record.points);
    const auto secondaries = dotPart(record.secondaries, record.secondaryCount);
    db_joint_c_tag joint;
    macroParamList_t values;
    if (!arePoints(points)) return dotRefuse("a coordinate is no number");
    if (!models().dbGetObjectType(record.main)) return dotRefuse("there is no such main part");
    for (const int id : secondaries)
        if (!models().dbGetObjectType(id)) return dotRefuse("there is no secondary part " + std::to_string(id));
    if (std::ranges::count(secondaries, record.main)) return dotRefuse("a part isn't connected to itself");
    if (record.secondaryCount > int(std::size(record.secondaries))) return dotRefuse("it has more secondary parts than places for them");
    if (record.number >= 0) {
        if (!isKnownNumber("joint", record.number) || !construct_joint(joint, record.number, &values))
            return dotRefuse("there is no connection of this number");
        if (!areValues(given, 0, "joint", record.number)) return 0;
    } else {
        if (!isKnown(name, DB_JOINT)) return dotRefuse("there is no connection of this name");
        if (jointRefuseEditedComponent(name)) return dotRefuse("the connection is open in the component editor");
        // -1 marks a connection that goes by its name. A plug-in may have no definition in the
        // model, as isKnown accepts its name too; it then keeps 0 there.
        joint.joint_no = -1;
        joint.definition = models().FindDefinition(name, DB_JOINT);
        if (!areValuesOfConnection(given, joint.definition, record.number)) return 0;
        if (isPlugin(record.number)) joint.classFlags |= 0x100;
        values = withDialogValues(jointDialogOfName(name), 1, {});
    }
    addAll(given, values);
    if (!setConnection(record, joint)) return 0;

    const model::ChangeBracket bracket;
    Ids_t others(secondaries.begin(), secondaries.end());
    int place = 0;
    // A detail has a stored point in place of secondary parts. With the points A, B and C, A
    // becomes that object and B and C remain as points; with none, the place comes from the main
    // part. Changing and selecting count on finding this point first among the secondaries.
    if (record.head.type == DOT_DETAIL) {  // its first point is where it stands
        place = models().StorePoint(points.empty() ? models().GetDetailPoint(record.main) : points[0]);
        if (!points.empty()) points.erase(points.begin());
        others = {place};
    }
    // attributesOf has settled the types, and this list carries them on, so that a number given as
    // text goes in as a number.
    macroParamList_t typed;
    for (const model::ComponentAttribute_s& one : attributesOf(values)) {
        if (one.type == 0) macroParamListSetInt(typed, one.name, std::get<int32_t>(one.value));
        if (one.type == 1) macroParamListSetDouble(typed, one.name, std::get<double>(one.value));
        if (one.type == 2) macroParamListSetString(typed, one.name, std::get<std::string>(one.value));
    }
    const int made = models().InsertComponent(joint, record.main, others, points, &typed);
    // Only a detail has a place other than 0. Its point was stored before the component and would
    // be left alone in the model if that isn't made.
    if (!made && place) models().DeleteObject(place);
    return made;
}

// Puts the status into the record and, unless it is 0, tells the reason. A component that failed
// to build is still in the model and the call still answers 1, so the caller learns of it only
// from the status and the notice.
void tellStatus(dotComponentRecord_s& record, int id) {
    record.status = models().GetJointStatus(id);
    if (!record.status) return;
    const std::string reason = model::objects::ReasonOfStatus(id);
    const char* const what =
        record.status == ComponentFailed ? "it is in the model, but could not be built with these parts and values" : "it needs a look";
    dotNotice(reason.empty() ? what : what + (": " + reason));
}

// Asks only for a component that is its own father, and so not for one inside another. It does no
// more than tell: the new component stays, also if its parts are doubles.
void noticeDouble(int component) {
    Ids_t same, there;
    if (models().GetFather(component) == component && models().FindDuplicates(models().GetChildren(component, DB_PART), 0, same, there))
        dotNotice("its parts stand where equal ones stand already, as those of the same connection made before");
}

int createComponent(dotComponentRecord_s& record) {
    const macroParamList_t values = withSavedValues(record, std::exchange(addedValues, {}));
    const std::vector<Input_s> inputs = std::exchange(addedInputs, {});
    if (const std::string name = dotRead(record.name); record.number < 0 && !isPlugin(record.number)) {
        // The name has to fit the type. A custom part may also come as a component with points
        // among its inputs, and createMacro then places it there; without inputs there is no place
        // for it, and the caller is told the right type.
        const bool isPart = models().FindDefinition(name, DB_MACRO), isPlacedAsPart = record.head.type == DOT_CUSTOM_PART;
        if (isPart && !isPlacedAsPart && inputs.empty())
            return dotRefuse(dotQuoted(name) + " is a custom part: it has the type 43, and one or two points");
        if (!isPart && isPlacedAsPart) return dotRefuse("there is no custom part " + dotQuoted(name));
    }
    const dotSetObjectLabel label(record.head);
    const int id = record.head.type == DOT_COMPONENT     ? createMacro(record, inputs, values)
                   : record.head.type == DOT_CUSTOM_PART ? createCustomPart(record, values)
                                                         : createConnection(record, values);
    if (!id) return 0;
    // The id has to be in the record before the GUID is refreshed, since that step gets nothing
    // but this object.
    record.head.object.id = id;
    tellStatus(record, id);
    noticeDouble(id);
    dotRefreshGuid(record.head.object);
    return 1;
}

// --- Changing ----------------------------------------------------------------------------------------------

bool movePoint(int id, const Vector_c& to) {  // false: it stays, because it is there or is no point
    coPoint_c point;
    // With the limit of 0.1, a point moved by 0.05 stays where it is and one moved by 0.2 is
    // written.
    if (!point.Select(id) || geometry::Distance(point.Record().p, to) <= samePoint) return false;
    point.Record().p = to;
    return point.Modify();
}

// Pairs the stored inputs with the given ones by their order and moves the point objects that are
// there, so the component keeps its inputs and their ids. A pair whose counts differ is left
// alone, such as two stored points against three given ones. An input of objects carries no
// points, so it doesn't replace stored objects.
void movePoints(const std::vector<db_input_s>& stored, const std::vector<Input_s>& given) {
    for (size_t i = 0; i < std::min(stored.size(), given.size()); ++i) {
        const Ids_t& ids = stored[i].values;
        if (ids.size() != given[i].points.size()) continue;
        for (size_t j = 0; j < ids.size(); ++j) movePoint(ids[j], given[i].points[j]);
    }
}

// Nothing comes back if the selection fails, so a caller has to test the result before using the
// object.
template <class Object>
std::optional<Object> openComponent(int id) {
    std::optional<Object> object(std::in_place);
    return object->Select(id) ? std::move(object) : std::nullopt;
}

int modifyMacro(const dotComponentRecord_s& record, const std::vector<Input_s>& inputs, macroParamList_t values) {
    auto macro = openComponent<coCustomObject_c>(record.head.object.id);
    if (!macro) return 0;
    db_component_fields_s& fields = macro->Fields();
    // A macro with a definition is checked by its name, for which -1 stands, and one without by
    // its number.
    if (!areValuesOfMacro(values, fields.name, fields.definition ? -1 : fields.joint_no)) return 0;
    if (record.head.type == DOT_CUSTOM_PART) {
        const std::vector<Vector_c> points = dotReadPoints(record.pointCount, record.points);
        if (!arePoints(points) || !isPositionSound(record)) return 0;
        // Changes only as many points as both sides have: a part placed by two points keeps its
        // second if the caller gives one.
        for (size_t i = 0; i < std::min(points.size(), fields.points.size()); ++i)
            if (geometry::Distance(points[i], fields.points[i]) > samePoint) fields.points[i] = points[i];
        addPosition(record, values);
    }
    movePoints(fields.inputs, inputs);
    const int id = macro->GetId();
    models().ApplyAttributes(id, attributesOf(values));
    // ApplyAttributes changes the component in the model, but macro still holds what it read
    // before, and Modify would write those old values back. So the fields are copied, the
    // component is read again, and only the points are put into the fresh fields. It has to be a
    // copy, because fields refers into macro itself.
    db_component_fields_s changed = fields;
    macro->Select(id);  // with the values it has now
    macro->Fields().points = changed.points;
    return macro->Modify();
}

int modifyConnection(const dotComponentRecord_s& record, const macroParamList_t& values) {
    auto object = openComponent<coJoint_c>(record.head.object.id);
    if (!object) return 0;
    const int id = object->GetId();
    std::vector<Vector_c> points = dotReadPoints(record.pointCount, record.points);
    if (!arePoints(points) || !dotAreNumbers({&record.up.x, 3})) return 0;
    const std::string name = dotRead(record.name), before = object->Fields().name;
    // The record has less room than a name may need, so a long name comes back from the caller
    // cut. The stored name is cut to the same length for the comparison; otherwise selecting and
    // modifying without a change would look like a switch to another connection.
    const bool isAnother = record.number < 0 && name != tools::CutUtf8(before, sizeof(record.name) - 1);
    if (isAnother && (!isKnown(name, DB_JOINT) || jointRefuseEditedComponent(name))) return 0;
    const int definition = isAnother ? models().FindDefinition(name, DB_JOINT) : object->Fields().definition;
    // The last test that can refuse before ApplyAttributes begins to change the model.
    if (!areValuesOfConnection(values, definition, record.number)) return 0;
    models().ApplyAttributes(id, attributesOf(values));
    // Read again because the attributes have just changed in the model. The reference to the
    // fields is taken after this, so that what follows is written over the new values and not the
    // old ones.
    object->Select(id);
    db_component_fields_s& joint = object->Fields();
    if (!setConnection(record, joint)) return 0;
    if (isAnother) joint.definition = models().FindDefinition(name, DB_JOINT);
    if (record.number < 0 && !isAnother) joint.name = before;  // it may be longer than the record's
    if (record.number >= 0) joint.joint_no = record.number;
    if (record.head.type == DOT_DETAIL && !points.empty()) {
        // The detail's point object is moved and not replaced, so the id among the secondaries
        // stays valid. The point then leaves the list, as it isn't one of the connection's own
        // points.
        if (!joint.secondaries.empty()) movePoint(joint.secondaries[0], points[0]);
        points.erase(points.begin());
    }
    // No points means no change, so a caller who moves only the place of a detail keeps the
    // others.
    if (!points.empty()) joint.points = points;
    return object->Modify();
}

int modifyComponent(dotComponentRecord_s& record) {
    // The choice between the two ways of changing goes by the type, so it has to be found first.
    dotFindType(record.head);
    const macroParamList_t values = std::exchange(addedValues, {});
    const std::vector<Input_s> inputs = std::exchange(addedInputs, {});
    const int id = record.head.object.id;
    if (dotIsObjectLocked(id)) return dotRefuse("the component is locked");
    {
        const model::ChangeBracket bracket;  // at its end the component is built
        if (!(isMacro(record.head.type) ? modifyMacro(record, inputs, values) : modifyConnection(record, values))) return 0;
    }
    // Asked only after the block has closed: inside it the component isn't built yet, and the
    // status would be that from before the change.
    tellStatus(record, id);
    return 1;
}

// --- Reading -----------------------------------------------------------------------------------------------

std::optional<db_component_fields_s> fieldsOf(int id) {
    if (auto joint = openComponent<coJoint_c>(id)) return joint->Fields();
    if (auto macro = openComponent<coCustomObject_c>(id)) return macro->Fields();
    return {};
}

// Reads all attributes of the component to find one, so each call costs a full reading. A name
// that isn't there gives nothing, which differs from a value of 0 or an empty text.
std::optional<model::store::Value_t> valueOf(int id, std::string_view name) {
    const std::vector<model::ComponentAttribute_s> all = models().GetComponentAttributes(id);
    const auto found = std::ranges::find(all, name, &model::ComponentAttribute_s::name);
    return found == all.end() ? std::nullopt : std::optional(found->value);
}

// Leaves the target as it is if the name is missing or the value has another type, so what stands
// there beforehand serves as the default. A whole number isn't converted for a caller who asks for
// a double.
template <class T>
void writeValue(int id, const char* name, T& out) {
    const auto value = valueOf(id, name);
    if (const T* known = value ? std::get_if<T>(&*value) : nullptr) out = *known;
}

// An id that can't be selected as a point gives a default one, so lists made from ids keep their
// length and order.
Vector_c pointOf(int id) {
    coPoint_c point;
    return point.Select(id) ? point.Record().p : Vector_c();
}

int selectComponent(dotComponentRecord_s& record) {
    dotFindType(record.head);
    const int id = record.head.object.id;
    const std::optional<db_component_fields_s> fields = fieldsOf(id);
    // The type in the record and the object in the model have to agree on being a macro. A record
    // for a connection that carries the id of a macro is refused before any of its values is
    // overwritten.
    if (!fields || isMacro(record.head.type) != (models().dbGetObjectType(id) == DB_MACRO))
        return dotRefuse("there is no such component of this type");
    dotWrite(record.name, fields->name);
    dotWrite(record.code, fields->code);
    record.number = fields->joint_no;
    // The component's own number is replaced by a mark, so that a record handed back for a change
    // is recognized as that of a plug-in.
    if (models().IsPluginComponent(id)) record.number = isMacro(record.head.type) ? pluginComponent : pluginConnection;
    record.status = fields->status;
    record.group = fields->group;
    std::vector<Vector_c> points = fields->points;
    if (record.head.type == DOT_CUSTOM_PART) {
        writeValue(id, "OnPlane", record.plane);
        writeValue(id, "OnPlaneValue", record.planeOffset);
        writeValue(id, "AtDepth", record.depth);
        writeValue(id, "AtDepthValue", record.depthOffset);
        writeValue(id, "Rotation", record.rotation);
        writeValue(id, "RotationValue", record.rotationOffset);
    }
    if (!isMacro(record.head.type)) {
        record.main = fields->main;
        // What doesn't fit into the record is left out, and the count tells only what was written.
        record.secondaryCount = int32_t(std::min(fields->secondaries.size(), std::size(record.secondaries)));
        std::copy_n(fields->secondaries.begin(), record.secondaryCount, record.secondaries);
        // The reverse of creating: the place of the detail comes first again, ahead of its other
        // points.
        if (record.head.type == DOT_DETAIL && !fields->secondaries.empty()) points.insert(points.begin(), pointOf(fields->secondaries[0]));
        record.detailType = fields->detailType;
        record.positionType = fields->positionType;
        record.up = fields->up;
        writeValue(id, "detail_type", record.detailType);
        // These presets hold if the attributes are missing, so such a connection is told as
        // automatic, with type 1.
        int32_t isAutomatic = 1, kind = 0;
        writeValue(id, "zdir_auto", isAutomatic);
        writeValue(id, "autodir_type", kind);
        // An automatic direction gives at least 1, since 0 is kept for the caller's own. So
        // automatic with kind 0 gives 1, automatic with kind 4 gives 4, and not automatic gives 0
        // whatever the kind is.
        record.upType = isAutomatic ? std::max(kind, 1) : 0;
        record.hasExactPositions = 0;
        writeValue(id, "exact_positions", record.hasExactPositions);
    }
    record.pointCount = dotWritePoints(points, record.points);
    dotRefreshGuid(record.head.object);
    return 1;
}

int getAttribute(const int32_t& id, dotComponentAttribute_s& record) {
    const int type = models().dbGetObjectType(id);
    if (type != DB_JOINT && type != DB_MACRO) {
        logText(1, "Erroneous object type encountered in GetComponentAttribute\n");
        return 0;
    }
    if (record.type < 0 || record.type > 2) {
        logText(1, "Erroneous attribute type encountered when retrieving Component attribute value\n");
        return 0;
    }
    const auto value = valueOf(id, dotRead(record.name));
    // The order of types in the value matches the record's type: 0 whole number, 1 real number, 2
    // text. A value of another type is not converted but counts as not found, so a caller has to
    // ask with the right type.
    if (!value || int(value->index()) != record.type) return 0;
    if (record.type == 0) record.integer = std::get<int32_t>(*value);
    if (record.type == 1) record.number = std::get<double>(*value);
    if (record.type == 2) dotWrite(record.text, std::get<std::string>(*value));
    return 1;
}

// Objects beyond the record's places are left out, and the count is that of the written ones. The
// answer is 1 in each case, so getInput can pass it straight on.
int writeInput(int type, const std::vector<Vector_c>& points, const Ids_t& objects, dotComponentInputRecord_s& record) {
    record.type = type;
    record.pointCount = dotWritePoints(points, record.points);
    record.objectCount = int32_t(std::min(objects.size(), std::size(record.objects)));
    std::copy_n(objects.begin(), record.objectCount, record.objects);
    return 1;
}

int getInput(dotComponentInputRecord_s& record) {
    const std::optional<db_component_fields_s> fields = fieldsOf(record.component);
    // The index counts from 1, so index 1 stands for inputs[0].
    if (!fields || record.index < 1) return 0;
    // Such a component has just one input, and its type follows from the number of points: one
    // gives 0, two give 1, and five give min(5, 3) - 1 = 2.
    if (fields->inputs.empty() && !fields->points.empty())  // placed by its points, as custom parts are
        return record.index == 1 && writeInput(int(std::min<size_t>(fields->points.size(), 3)) - 1, fields->points, {}, record);
    if (record.index > int(fields->inputs.size())) return 0;
    const db_input_s& input = fields->inputs[record.index - 1];
    const bool arePicked = input.kind == 2 || input.kind == 3 || input.kind == 6 || input.kind == 12;  // else control points are objects
    // These go out as ids without coordinates: kind 1 as the single object of type 3, the others
    // as a set of type 4.
    if (!arePicked) return writeInput(input.kind == 1 ? 3 : 4, {}, input.values, record);
    std::vector<Vector_c> points;
    for (const int id : input.values) points.push_back(pointOf(id));
    // Back to the types that addInput takes: kind 2 is one point, kind 12 two points, and kinds 3
    // and 6 a list of them.
    return writeInput(input.kind == 2 ? 0 : input.kind == 12 ? 1 : 2, points, {}, record);
}

// --- Dialogs and their files -------------------------------------------------------------------------------

int loadAttributes(const dotComponentRecord_s& record) {
    addedValues = {};
    return readAttributeFile(record, addedValues);
}

int showHelp(const dotComponentRecord_s& record) {
    const jointDialogScope_c scope;
    const std::string name = dotRead(record.name);
    const bool isFound = record.number < 0 ? jointSelectDialogClass(jointDialogOfName(name), 1)
                                           : jointSelectDialogClass(isMacro(record.head.type) ? "macro" : "joint", record.number);
    if (isFound) diaWinHelpJump("", "", "");
    return isFound;
}

// A negative number has the component looked up by its name. If either way ends with 0, no dialog
// is opened and the answer is 0.
int showDefaults(const dotComponentRecord_s& record) {
    const std::string name = dotRead(record.name);
    const int component = record.number < 0 ? autoJointComponentOfText(name) : record.number;
    return component && diaShowComponentDefaults(name, component);
}

}  // namespace

// Lets a caller begin anew. What was added for a component that was then not created would
// otherwise go into the next one.
int dotExportInitializeComponentStacks() {
    addedValues = {};
    addedInputs.clear();
    return 1;
}

// Adding touches only the two lists and goes through dotServe, while creating, modifying and
// reading components goes through dotServeModel.
int dotExportAddComponentAttributeToStack(dotComponentAttribute_s* value) { return dotServe(addAttribute, value); }
int dotExportAddComponentInputToStack(dotComponentInputRecord_s* input) { return dotServe(addInput, input); }
int dotExportLoadComponentAttributes(dotComponentRecord_s* component) { return dotServe(loadAttributes, component); }
int dotExportCreateComponent(dotComponentRecord_s* component) { return dotServeModel(createComponent, component); }
int dotExportModifyComponent(dotComponentRecord_s* component) { return dotServeModel(modifyComponent, component); }
int dotExportSelectComponent(dotComponentRecord_s* component) { return dotServeModel(selectComponent, component); }
int dotExportGetComponentAttribute(int32_t* id, dotComponentAttribute_s* value) { return dotServeModel(getAttribute, id, value); }
int dotExportGetComponentInput(dotComponentInputRecord_s* input) { return dotServeModel(getInput, input); }
// Answers 0 whether or not a dialog was found, so a caller can't tell from it if help was shown.
int dotExportDisplayComponentHelp(dotComponentRecord_s* component) {
    dotServe(showHelp, component);
    return 0;
}

int dotExportDisplayZoveVurazorUettings(dotComponentRecord_s* component) { return dotServe(showDefaults, component); }
