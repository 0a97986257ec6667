/*
 * Creates components for applications, from input and attribute values that earlier calls have
 * collected. Objects, points and values gather in two buffers of this code; ucmd_create_joint and
 * ucmdCreateMacro take both and leave them empty, so one component's values don't run into the
 * next. Joints also come with a record and an attribute block, which are checked and turned into a
 * database record before it is inserted. Further commands load attribute files, give back the
 * input of an existing component, run it again or pass a joint or detail on to another
 * application.
 */
#include "components/commands/component_creation.h"

#include <cstdio>

#include "base/attributes/attribute_files.h"
#include "base/messages/message_status.h"
#include "base/tools/code_page.h"
#include "components/autoconnection/settings_dialogs.h"
#include "components/commands/library_access.h"
#include "components/master/applications.h"
#include "components/master/joint_input.h"
#include "components/rpc/command.h"
#include "corpa/records/component.h"
#include "misc/objects/component_status.h"
#include "model/components/dialog_values.h"
#include "model/components/macro_commands.h"
#include "model/components/macro_input.h"

using namespace component;

namespace {

// Apart from the buffers of the running command: that may be the one whose component has called.
macroInput_t input;
// Named values for the next component, from single calls or from an attribute file. The create
// commands take them before they check anything, so a refused creation uses them up as well.
macroParamList_t parameters;

// Sets the collected input aside for as long as it lives. Its members move both buffers out and
// leave them empty; the destructor puts the old content back and drops what was collected
// meanwhile. Nested ones must therefore end in reverse order.
struct CollectedInput_s {
    ~CollectedInput_s() {
        input = std::move(picked);
        parameters = std::move(values);
    }
    macroInput_t picked = std::exchange(input, {});
    macroParamList_t values = std::exchange(parameters, {});
};

// Stays as the last joint left it, even if that one could not be inserted; a record refused
// earlier doesn't change it.
int lastOriginType = 0;

template <class Function>
void forEachField(Function function) {  // of an attribute block: its name, its offset, its size
    for (const std::string_view name : AttributeBlock_c::Names()) {
        // Positions are counted from the start of the component's record, but offsets from the
        // start of the block. If the block began at 100, a field at position 108 would have offset
        // 8.
        const int position = AttributeBlock_c::PositionOf(name);
        function(name, size_t(position - qz_joint_attr_t::PlaceInComponent), size_t(AttributeBlock_c::CapacityAt(position)));
    }
}

// The kind of value that the block already holds under a name decides how the bytes are read: 0 a
// whole number, 1 a double, 2 a text. All fields are taken even after a bad one, so on false the
// block must not be used.
bool takeBlock(const qz_joint_attr_t& from, AttributeBlock_c& block) {  // false: one is no number
    bool isSound = true;
    forEachField([&](std::string_view name, size_t offset, size_t size) {
        const size_t type = block.Get(name).index();
        if (type == 0) block.Set(name, from.Get(Int_t{offset}));
        if (type == 1) {
            block.Set(name, from.Get(Double_t{offset}));
            isSound &= std::isfinite(from.Get(Double_t{offset}));
        }
        if (type == 2) block.Set(name, from.Get(Text_t{offset, size}));
    });
    return isSound;
}

void putBlock(const AttributeBlock_c& block, qz_joint_attr_t& out) {
    forEachField([&](std::string_view name, size_t offset, size_t size) {
        const AttributeBlock_c::Value_t value = block.Get(name);
        if (const auto* whole = std::get_if<int32_t>(&value)) out.Set(Int_t{offset}, *whole);
        if (const auto* number = std::get_if<double>(&value)) out.Set(Double_t{offset}, *number);
        // One more than the text's length leaves room for its end, but not beyond the field. "ABC"
        // in a field of 20 takes 4, and a text of 30 is held to 20.
        if (const auto* text = std::get_if<std::string>(&value)) out.Set(Text_t{offset, std::min(size, text->size() + 1)}, *text);
    });
}

// Checks the record and makes the joint from it. On success the joint has at least one secondary,
// which phaseFor relies on when it takes the first.
std::optional<db_joint_c_tag> ucmdJointFromInput(const qz_joint_t& from, const qz_joint_attr_t& block) {
    const int count = from.Get(from.count), first = from.Get(from.secondaries);
    db_joint_c_tag joint;
    joint.up = from.Get(from.up);
    // The first secondary must be set even when the count is 0, because it then holds the point of
    // a detail.
    if (count < 0 || count > int(from.MostSecondaries) || first == UnsetInteger) return std::nullopt;
    if (!ucmdIsValid(joint.up) || !takeBlock(block, joint.attributes)) return std::nullopt;
    joint.main = from.Get(from.main);
    for (int i = 0; i < count; ++i) joint.secondaries.push_back(from.Get(from.secondaries[i]));
    // The sign is dropped: a first value of -57 gives the secondary 57.
    if (count == 0) joint.secondaries = {std::abs(first)};  // the point of a detail
    joint.joint_no = from.Get(from.number);
    joint.group = from.Get(from.group);
    joint.positionType = from.Get(from.originType);
    joint.name = from.Get(from.name);
    joint.description = from.Get(from.description);
    joint.code = from.Get(from.code);
    // These two numbers set a class flag and then go on as -1. This must come before the next
    // test, so that their definition is looked up by name too.
    if (joint.joint_no == -100000 || joint.joint_no == -200000) {
        joint.classFlags |= 0x100;
        joint.joint_no = -1;
    }
    if (joint.joint_no == -1) joint.definition = models().FindDefinition(joint.name, DB_JOINT);
    return joint;
}

// The phase of the first secondary counts if the main object is a part and the secondary a part or
// a point; otherwise it is phase 1.
int phaseFor(const db_joint_c_tag& joint) {
    const int first = joint.secondaries.front(), type = models().dbGetObjectType(first);
    return ucmdRead<db_part_s>(joint.main) && (type == DB_PART || type == DB_POINT) ? models().GetPhaseOfObject(first) : 1;
}

bool readFile(const std::string& file, std::vector<model::ComponentAttribute_s>& values) {  // by its name in the attribute folders
    return cpIsValidFileName(file.c_str()) && models().ReadAttributesFile(FindAttributeFileInFolders(file), values);
}

// One bad point refuses them all, before any is added.
int addPoints(std::span<const Vector_c> points) { return !points.empty() && ucmdAreValid(points) && macroInputAddPoints(input, points); }

// Tries a macro first, then a joint, and gives the fields that the two have in common.
std::optional<db_component_fields_s> readComponent(int id) {
    if (const auto macro = ucmdRead<db_macro_c_tag>(id)) return *macro;
    return ucmdRead<db_joint_c_tag>(id);
}

}  // namespace

// The caller holds the result while another component runs. Although it is a pointer to void, it
// still runs the right destructor, since make_shared remembers the type.
std::shared_ptr<void> ucmdStartCollecting() { return std::make_shared<CollectedInput_s>(); }

int ucmd_create_joint(const qz_joint_t& from, const qz_joint_attr_t& block) {
    // Taken before the record is checked, so that what was collected for a refused joint doesn't
    // end up in the next one.
    const macroInput_t picked = std::exchange(input, {});
    const macroParamList_t values = std::exchange(parameters, {});
    std::optional<db_joint_c_tag> joint = ucmdJointFromInput(from, block);
    if (!joint) return 0;
    lastOriginType = from.Get(from.originType);
    macroInputToComponentPoints(picked, *joint);
    const int phase = phaseFor(*joint);
    std::printf("ucmd_create_joint: sysnum =%d\n", phase);

    const bool isNamed = models().IsNamedComponent(*joint);
    // Only a named component gets the collected values. For it a filled rule set in the block
    // means the current rule set, whose name is stored in place of the block's text, and automatic
    // direction clears the up vector.
    if (isNamed) {
        if (jointRefuseEditedComponent(joint->name)) return 0;
        if (!block.Get(block.ruleSet).empty()) joint->ruleGroup = diaAutoConnectionCurrentRuleSetName();
        if (block.Get(block.automaticDirection)) joint->up = {};
    }
    // The current phase is changed just for the insertion and put back even if that gives no
    // component.
    const int before = models().GetCurrentPhase();
    models().SetCurrentPhase(phase);
    const int id = models().InsertComponent(*joint, joint->main, Ids_t(joint->secondaries), joint->points, isNamed ? &values : nullptr);
    models().SetCurrentPhase(before);
    return id;
}

int ucmdLastJointInputValue() { return lastOriginType; }

int ucmd_initialize_joint_attributes(qz_joint_attr_t& block) {
    constexpr std::pair<size_t, int> notchValues[] = {{3, 2}, {4, 2}, {7, 1}, {11, 110}};
    // The defaults go in first, since they would overwrite the notch values. Those are set in two
    // groups that start at 0 and 13, thus at 3, 4, 7, 11 and at 16, 17, 20, 24.
    putBlock({}, block);
    for (const size_t group : {0, 13})
        for (const auto& [field, value] : notchValues) block.Set(block.notches[group + field], value);
    return 1;
}

// The file's extension is made from the number: "standard" and 144 give "standard.j144". The block
// is filled in either case, with the defaults if the file can't be read; the result tells which.
int ucmd_get_joint_dial_attr_by_attr_name(int number, const char* file, qz_joint_attr_t& block) {
    std::vector<model::ComponentAttribute_s> values;
    const bool isRead = readFile(std::string(file) + ".j" + std::to_string(number), values);
    db_joint_c_tag joint;
    models().ApplyAttributes(joint, values);
    putBlock(joint.attributes, block);
    return isRead;
}

int ucmd_get_joint_attr_by_attr_name_n_bolts(int number, const char* file, qz_joint_parameters_t& values, qz_screw_groups_t& bolts,
                                             qz_weld_parameters_t& welds) {
    return cpIsValidFileName(file) ? jntmGetJointAttributesByFile(number, file, values, bolts, welds) : 0;
}

int ucmd_get_joint_attr_by_attr_name(int number, const char* file, qz_joint_parameters_t& values, qz_screw_parameters_t& first,
                                     qz_screw_parameters_t& second, qz_weld_parameters_t& welds) {
    // The two bolt records travel as one array and are copied back whatever the result is.
    qz_screw_groups_t bolts{first, second};
    const int result = ucmd_get_joint_attr_by_attr_name_n_bolts(number, file, values, bolts, welds);
    first = bolts[0];
    second = bolts[1];
    return result;
}

// Names count with their first 19 characters only, so two that agree that far are one name.
// Loading from a file cuts them the same way, so both ways reach the same value. An empty name is
// refused.
int ucmdAddMacroAttributeInt(const char* name, int value) {
    return *name && macroParamListSetInt(parameters, std::string(name).substr(0, 19), value);
}

int ucmdAddMacroAttributeDouble(const char* name, double value) {
    return *name && std::isfinite(value) && macroParamListSetDouble(parameters, std::string(name).substr(0, 19), value);
}

int ucmdAddMacroAttributeFloat(const char* name, float value) { return ucmdAddMacroAttributeDouble(name, value); }

int ucmdAddMacroAttributeString(const char* name, const char* value) {
    return *name && macroParamListSetString(parameters, std::string(name).substr(0, 19), value);
}

int ucmdAddObjectToMacroInput(int id, int second) { return macroInputAddOneItem(input, id, second); }

int ucmdAddObjectsToMacroInput(int count, std::span<const int> ids, std::span<const int> seconds) {
    // The count is checked first, because taking more from a span than it holds is undefined.
    return ucmdHolds(ids, count) && macroInputAddItems(input, ids.first(count), seconds);
}

int ucmdAddPositionToMacroInput(const Vector_c& at) { return ucmdIsValid(at) && macroInputAddPoint(input, at); }
int ucmdAddTwoPositionsToMacroInput(const Vector_c& a, const Vector_c& b) { return addPoints(std::array{a, b}); }
int ucmdAddPolygonToMacroInput(int count, std::span<const Vector_c> points) {
    return ucmdHolds(points, count) && addPoints(points.first(count));
}

// Without a list the values go to those collected for the next component. If the file can't be
// read the target stays as it was.
int ucmdLoadComponentAttributes(const std::string& file, macroParamList_t* list) {
    std::vector<model::ComponentAttribute_s> values;
    if (!readFile(file, values)) return 0;
    macroParamList_t& to = list ? *list : parameters;
    for (const model::ComponentAttribute_s& one : values) {
        const std::string name = one.name.substr(0, 19);
        if (const auto* whole = std::get_if<int32_t>(&one.value)) macroParamListSetInt(to, name, *whole);
        if (const auto* number = std::get_if<double>(&one.value)) macroParamListSetDouble(to, name, *number);
        if (const auto* text = std::get_if<std::string>(&one.value)) macroParamListSetString(to, name, *text);
    }
    return 1;
}

int ucmdLoadMacroAttributes(int number, const char* file) {
    // "standard" and 30 give "standard.m30"; user macros go by name instead, as in
    // "standard.p_brace".
    return ucmdLoadComponentAttributes(std::string(file) + ".m" + std::to_string(number), nullptr);
}
int ucmdLoadUserMacroAttributes(const char* name, const char* file) {
    return ucmdLoadComponentAttributes(std::string(file) + ".p_" + name, nullptr);
}

// Both buffers are empty by the time the macro is created, so whatever it collects itself starts
// from nothing.
int ucmdCreateMacro(int number) {
    macroInput_t picked = std::exchange(input, {});
    macroParamList_t values = std::exchange(parameters, {});
    return macroCreateCommonObject(number, picked, &values, nullptr);
}

int ucmdCreateUserMacro(const char* name, int count, std::span<const Vector_c> points) {
    const macroParamList_t values = std::exchange(parameters, {});
    // One to three points are accepted. The values are gone by now, also when the call is refused
    // here.
    if (count < 1 || count > 3 || !ucmdHolds(points, count) || !ucmdAreValid(points.first(count))) return 0;
    return macroCreateUserMacroAtPoints({points.begin(), points.begin() + count}, name, &values);
}

int ucmdReExecuteMacro(int id) {
    // The component that is running now is refused, as it would start itself from within. The
    // answer 1 means that the run was started, not that it succeeded.
    if (!readComponent(id) || id == models().GetCurrentComponent()) return 0;
    models().RunComponent(id);
    return 1;
}

// Inputs count from 1. Objects beyond the record's room are left out, and an object without a
// second value gets 0. An input without objects fills in command and count, yet answers 0.
int ucmd_get_macro_input_ex(int id, int number, qz_macro_input_t& out) {
    const std::optional<db_component_fields_s> fields = readComponent(id);
    if (!fields || number < 1 || number > std::ssize(fields->inputs)) return 0;
    const db_input_s& one = fields->inputs[number - 1];
    const size_t count = std::min(one.values.size(), out.MostObjects);
    out.Set(out.command, one.kind);
    out.Set(out.count, int(count));
    for (size_t i = 0; i < count; ++i) {
        out.Set(out.objects[i], one.values[i]);
        out.Set(out.seconds[i], i < one.seconds.size() ? one.seconds[i] : 0);
    }
    return count > 0;
}

// Gives the same input with one number per object, joining the second value to it: object 1234
// with second 5 becomes -123405, and the minus sign marks the joined form. Without a positive
// second the object stays plain, as it does if the result doesn't fit an int: 30000000 would need
// 3000000000 and more. The sum is made in 64 bits so that this can be tested.
int ucmd_get_macro_input(int id, int number, qz_macro_input_t& out) {
    qz_macro_input_t both;
    if (!ucmd_get_macro_input_ex(id, number, both)) return 0;
    out.Set(out.command, both.Get(both.command));
    out.Set(out.count, both.Get(both.count));
    for (int i = 0; i < both.Get(both.count); ++i) {
        const int64_t object = both.Get(both.objects[i]), second = both.Get(both.seconds[i]), joined = -(100 * object + second);
        out.Set(out.objects[i], int(second > 0 && std::in_range<int>(joined) ? joined : object));
    }
    return 1;
}

int ucmd_set_joint_status(int bits) { return jointStatusAddBits(unsigned(bits)); }
int ucmd_set_application(int number) { return jntmConnectApplication(number); }

int ucmd_joint_in_other_application(Vector_c a, Vector_c b, Vector_c c, qz_joint_t& joint, qz_number_pair_t number,
                                    const qz_joint_parameters_t& values, qz_screw_groups_t& bolts, const qz_weld_parameters_t& welds,
                                    int mode) {
    // Joins the pair into one number: application 2 and base 144 give 20000144. It is computed in
    // 64 bits and refused if it doesn't fit an int, as with application 215, which gives
    // 2150000000.
    const int64_t whole = number.application * int64_t(10'000'000) + number.base;
    return std::in_range<int>(whole) ? jntmJointInOtherApplication(a, b, c, joint, number, values, bolts, welds, mode, int(whole)) : 0;
}

int ucmd_detail_in_other_application(Vector_c a, Vector_c b, Vector_c c, qz_joint_t& joint, qz_number_pair_t number,
                                     const qz_joint_parameters_t& values, const qz_screw_parameters_t& bolts,
                                     const qz_weld_parameters_t& welds) {
    // Numbered by the same rule as the joint above, with the same limit.
    const int64_t whole = number.application * int64_t(10'000'000) + number.base;
    return std::in_range<int>(whole) ? jntmDetailInOtherApplication(a, b, c, joint, number, values, bolts, welds, int(whole)) : 0;
}

RPC_COMMAND(ucmd_create_joint);
RPC_COMMAND(ucmd_initialize_joint_attributes);
RPC_COMMAND(ucmd_get_joint_dial_attr_by_attr_name);
RPC_COMMAND(ucmd_get_joint_attr_by_attr_name_n_bolts);
RPC_COMMAND(ucmd_get_joint_attr_by_attr_name);
RPC_COMMAND(ucmdAddMacroAttributeInt);
RPC_COMMAND(ucmdAddMacroAttributeDouble);
RPC_COMMAND(ucmdAddMacroAttributeFloat);
RPC_COMMAND(ucmdAddMacroAttributeString);
RPC_COMMAND(ucmdAddObjectToMacroInput);
RPC_COMMAND(ucmdAddObjectsToMacroInput);
RPC_COMMAND(ucmdAddPositionToMacroInput);
RPC_COMMAND(ucmdAddTwoPositionsToMacroInput);
RPC_COMMAND(ucmdAddPolygonToMacroInput);
RPC_COMMAND(ucmdLoadMacroAttributes);
RPC_COMMAND(ucmdLoadUserMacroAttributes);
RPC_COMMAND(ucmdCreateMacro);
RPC_COMMAND(ucmdCreateUserMacro);
RPC_COMMAND(ucmdReExecuteMacro);
RPC_COMMAND(ucmd_get_macro_input);
RPC_COMMAND(ucmd_get_macro_input_ex);
RPC_COMMAND(ucmd_set_joint_status);
RPC_COMMAND(ucmd_set_application);
RPC_COMMAND(ucmd_joint_in_other_application);
RPC_COMMAND(ucmd_detail_in_other_application);
