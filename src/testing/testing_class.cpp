/*
 * Describes QzTestingApi as a class that programs outside can call by method name and a list of
 * values. For each method a template reads the parameter types of the member function and makes
 * both the parameter descriptions and a function that unpacks the values, calls the member and
 * packs the results. One Slot_s per argument does the converting, and its destructor brings back
 * arrays and text. Every client object is an Object_s, which pairs the api with the client's
 * record. The two methods about macros get a further wrapper, which reads that record.
 */
#include "testing/testing_class.h"

#include <array>
#include <chrono>
#include <memory>
#include <utility>

#include "fenestra/services.h"
#include "scriva/macro.h"
#include "testing/outside_call.h"
#include "testing/testing_api.h"

namespace {

// These numbers go into the parameter descriptions as the type, so they are part of what the
// outside sees and can't be renumbered freely.
enum Type_e { Integer = 0, Number = 2, Text = 3 };
using Values_t = std::span<cmrValue_t>;

// How a value of a call becomes an argument of a member function; its end hands over what came back.
template <class Argument>
struct Slot_s;

// The primary template has no body, so a member with a parameter type that has no Slot_s doesn't
// compile. Each Describe must fit its constructor, which takes the value out with std::get for
// exactly one type and throws on another.
template <>
struct Slot_s<int> {
    static cmrParameter_s Describe(const char* name, int) { return {name, Integer, false, 0}; }
    Slot_s(Values_t values, size_t at) : value(std::get<int32_t>(values[at])) {}
    operator int() const { return value; }
    int value;
};
template <>
struct Slot_s<double> {
    static cmrParameter_s Describe(const char* name, int) { return {name, Number, false, 0}; }
    Slot_s(Values_t values, size_t at) : value(std::get<double>(values[at])) {}
    operator double() const { return value; }
    double value;
};
// The pointer leads into the string inside `values`, so it holds only while that value is neither
// changed nor destroyed.
template <>
struct Slot_s<const char*> {
    static cmrParameter_s Describe(const char* name, int) { return {name, Text, false, 0}; }
    Slot_s(Values_t values, size_t at) : text(std::get<std::string>(values[at]).c_str()) {}
    operator const char*() const { return text; }
    const char* text;
};
// The last field of the description ties the list to its count. In Copy the list has index 5 and
// the field becomes -5; the count just before it is the fifth parameter, counted from 1.
template <>
struct Slot_s<const int*> {  // a list, behind its length
    static cmrParameter_s Describe(const char* name, int at) { return {name, Integer, false, -at}; }
    Slot_s(Values_t values, size_t at) : list(std::get<std::vector<int32_t>>(values[at]).data()) {}
    operator const int*() const { return list; }
    const int* list;
};
// The member writes straight into the caller's value, so nothing is left for a destructor to do.
// Before the call the variable holds whatever came in with `values`.
template <>
struct Slot_s<int*> {
    static cmrParameter_s Describe(const char* name, int) { return {name, Integer, true, 0}; }
    Slot_s(Values_t values, size_t at) : value(&std::get<int32_t>(values[at])) {}
    operator int*() const { return value; }
    int* value;
};
// For members that allocate an array. The count must be the parameter directly before it, as it is
// read from `at - 1`.
template <>
struct Slot_s<int**> {
    static cmrParameter_s Describe(const char* name, int at) { return {name, Integer, true, -at}; }
    Slot_s(Values_t values, size_t at) : count(std::get<int32_t>(values[at - 1])), list(std::get<std::vector<int32_t>>(values[at])) {}
    // Runs after the member has returned. If two ids were found, the member has set the count to 2
    // and `memory` to its block; both ids are copied into the list and the block is released.
    // Without a block the list stays as it came in.
    ~Slot_s() {
        if (memory) list.assign(memory, memory + count);
        cmr_free(memory);
    }
    operator int**() { return &memory; }
    // A reference, not a copy: the slot before this one lets the member write the count into the
    // same value, and the destructor needs the number from after the call.
    const int32_t& count;
    std::vector<int32_t>& list;
    int* memory = nullptr;
};
// Works as the slot for arrays does, but the end of the text is found by its closing zero, so it
// needs no count.
template <>
struct Slot_s<char**> {
    static cmrParameter_s Describe(const char* name, int) { return {name, Text, true, 0}; }
    Slot_s(Values_t values, size_t at) : text(std::get<std::string>(values[at])) {}
    ~Slot_s() {
        if (memory) text = memory;
        cmr_free(memory);
    }
    operator char**() { return &memory; }
    std::string& text;
    char* memory = nullptr;
};

// The functions below get it as a void pointer and cast it back, so what the class's create
// function returns must be exactly this type. The client record is shared with each
// qztOutsideCall_c.
struct Object_s {  // what a client has of the class
    QzTestingApi api;
    std::shared_ptr<qztClient_s> client = std::make_shared<qztClient_s>();
};

// Arguments and Place are unfolded together, so that argument n takes value n and name n. `name`
// is kept as a bare pointer and must outlive the method; the literals in the table do.
template <class... Arguments, size_t... Place>
cmrMethod_s make(const char* name, const std::array<const char*, sizeof...(Arguments)>& names, int (*function)(QzTestingApi&, Arguments...),
                 std::index_sequence<Place...>) {
    const auto run = [name, function](void* object, [[maybe_unused]] Values_t values) {
        Object_s& ours = *static_cast<Object_s*>(object);
        qztOutsideCall_c call(name, ours.client);
        // The slots are temporaries and last until the end of this statement. Their destructors
        // have thus filled the lists and texts before anything is told and before the status goes
        // back.
        const int status = function(ours.api, Slot_s<Arguments>(values, Place)...);
        cmr_tell(status ? call.WhyNot() : call.Told());
        return status;
    };
    return {name, {Slot_s<Arguments>::Describe(names[Place], int(Place))...}, run};
}

template <class... Arguments>
cmrMethod_s method(const char* name, const std::array<const char*, sizeof...(Arguments)>& names,
                   int (*function)(QzTestingApi&, Arguments...)) {
    return make(name, names, function, std::index_sequence_for<Arguments...>());
}

// Turns a member function into a plain function that takes the object first. Members and
// handwritten lambdas can then go through the same `method`.
template <auto Member>
struct Member_s;
template <class... Arguments, int (QzTestingApi::*Member)(Arguments...)>
struct Member_s<Member> {
    static int Call(QzTestingApi& api, Arguments... arguments) { return (api.*Member)(arguments...); }
};

// A macro runs by itself when the call that has started it is over; why it has broken off, and what it has told, is the answer to the next
// question about it.
cmrMethod_s aboutMacro(cmrMethod_s method, std::chrono::seconds patience) {
    // The old function is copied into `ask` before the assignment replaces it. It runs to its end
    // first, so the outputs are already written when the waiting begins, and its failure is
    // returned without waiting.
    method.function = [ask = method.function, patience](void* object, Values_t values) {
        if (const int status = ask(object, values)) return status;
        // The macro needs events to get on, so they are processed while waiting. With a patience
        // of 0 the loop body doesn't run, and a macro still running gives 0 at once without a
        // message.
        const auto end = std::chrono::steady_clock::now() + patience;
        while (MacroIsRunning() && std::chrono::steady_clock::now() < end) das_processevents(10);
        if (MacroIsRunning()) {
            if (patience.count() > 0) cmr_tell("the macro is still running; MacroIsRunning tells of its end");
            return 0;
        }
        // Here no macro is running any more. The status is 1 if the client's record says that the
        // macro failed, even though the question itself was answered well.
        const qztClient_s& client = *static_cast<Object_s*>(object)->client;
        if (!client.macroTold.empty()) cmr_tell(client.macroTold);
        return int(client.hasMacroFailed);
    };
    return method;
}

// Takes the types from the member, so only the names are written by hand. Too many names don't
// compile, but too few do and leave null pointers as names.
#define METHOD(name, ...) method(#name, {__VA_ARGS__}, Member_s<&QzTestingApi::name>::Call)

}  // namespace

// Two methods are written out because their member's signature would describe them wrongly.
// AutoConnect takes an `int*`, which would pass for a single returned number, so a `const int*`
// makes it a list. DeleteSavepoint takes its number by value, and the 0 written back is dropped.
// The `+` turns the lambda into a function pointer, from which the template can deduce the types.
cmrClass_s qztMakeTestingClass() {
    std::vector<cmrMethod_s> methods{
        METHOD(Pick, "x", "y"),
        METHOD(OpenModel, "FileName"),
        METHOD(SaveModel, "FileName"),
        METHOD(ExitProgram, "SaveModel"),
        METHOD(Undo),
        method(
            "AutoConnect", {"nObjects", "Objects"},
            +[](QzTestingApi& api, int count, const int* ids) { return api.AutoConnect(count, const_cast<int*>(ids)); }),
        METHOD(Numbering, "FullNumbering", "RenumberAll"),
        METHOD(CreateNCFiles, "OnlySelected"),
        METHOD(GetSelectedObjects, "nObjects", "Objects"),
        METHOD(FreeSelectedObjects, "nObjects", "Objects"),
        METHOD(GetObjectType, "Id", "Type"),
        METHOD(SetObjectParameterInt, "Id", "ParameterName", "Value"),
        METHOD(SetObjectParameterDouble, "Id", "ParameterName", "Value"),
        METHOD(SetObjectParameterString, "Id", "ParameterName", "Value"),
        METHOD(CreateConnection, "Connection", "Primary", "nSecondaries", "Secondaries", "ConnectionId"),
        METHOD(GetConnectionStatus, "ConnectionId", "ConnectionStatus"),
        METHOD(GetConnectionTimedOutCount, "Count"),
        METHOD(CreateSavepoint, "Savepoint"),
        // The member needs the number that it takes away.
        method(
            "DeleteSavepoint", {"Savepoint"}, +[](QzTestingApi& api, int savepoint) { return api.DeleteSavepoint(&savepoint); }),
        METHOD(RollbackToSavepoint, "Savepoint"),
        METHOD(CreateDXFFiles, "FileName", "OnlySelected"),
        METHOD(CreateReport, "Template", "OnlySelected"),
        METHOD(ClashCheck, "nObjects", "Objects", "Status"),
        METHOD(SelectAllObjects, "Filter"),
        METHOD(Copy, "nCopies", "dx", "dy", "dz", "nObjects", "Objects"),
        METHOD(Move, "dX", "dY", "dZ", "nObjects", "Objects"),
        METHOD(GetConnectionChildren, "Id", "nObjects", "Objects"),
        METHOD(FreeConnectionChildren, "nObjects", "Objects"),
        METHOD(SetJointParameterDefault, "Id", "ParameterName"),
        aboutMacro(METHOD(RunMacro, "File", "RetValue"), std::chrono::seconds(5)),  // most end meanwhile
        aboutMacro(METHOD(MacroIsRunning, "RetValue"), std::chrono::seconds(0)),
        METHOD(UpdateAllDrawings, "RetValue"),
        METHOD(ExportAllDrawings, "Standard", "Format", "RetValue"),
        METHOD(CreateSinglePartDrawings, "RetValue"),
        METHOD(CreateAssemblyDrawings, "RetValue"),
        METHOD(CreateCastUnitDrawings, "RetValue"),
        METHOD(CreateGADrawings, "RetValue"),
        METHOD(SetActiveAnalysis, "Name", "RetValue"),
        METHOD(TouchObjects, "RetValue"),
        METHOD(SetValue, "Name", "Value", "RetValue"),
        METHOD(GetValue, "Name", "Value", "RetValue"),
        METHOD(SetValueString, "Name", "Value", "RetValue"),
        METHOD(GetValueString, "Name", "Value", "RetValue"),
        METHOD(ExtendedCommand, "Name", "Parameters", "RetValue"),
        METHOD(CreateReportEx, "Template", "RetValue"),
    };
    // Objects are created and deleted by this pair, so the delete sees the full type and the api
    // and client record are destroyed properly.
    return {"TestingApiVG210",
            {{"TestingApiVG210", std::move(methods)}},
            []() -> void* { return new Object_s; },
            [](void* object) { delete static_cast<Object_s*>(object); }};
}
