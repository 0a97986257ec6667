/*
 * Gives expressions their named constants, named functions and callbacks. Each part is an abstract
 * class with an implementation, and eq_ functions reach it through plain pointers. Both stores
 * fill themselves with built-ins when constructed, after which callers add and remove entries by
 * name. An info object then ties one function store, one constant store and the callbacks
 * together; as it only points to them, they have to stay alive while it is in use.
 */
#pragma once

// What an expression may use: constants and functions by name, and where its variables and errors go ("equation.h" is the expression).

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/expressions/typed_value.h"

// The numbers leave as plain ints through callbacks and code pointers, so callers may compare
// against them. The function store itself reports only 16 and 128.
enum eqError_e {  // one code for each report, with a text
    EQ_ERROR_MEMORY = 1,
    EQ_ERROR_DIVIDE_BY_ZERO = 2,
    EQ_ERROR_UNKNOWN_VARIABLE = 8,
    EQ_ERROR_UNKNOWN_FUNCTION = 16,
    EQ_ERROR_INVALID_OPERATOR = 64,
    EQ_ERROR_ARGUMENT_COUNT = 128,
    EQ_ERROR_SYNTAX = 256,
    EQ_ERROR_RECURSION = 1024
};

using eqErrorCallback_t = void (*)(int code, const DString_c& text);
using eqErrorCallbackC_t = void (*)(int code, const char* text);
// True when it has dealt with the name; code EQ_ERROR_UNKNOWN_VARIABLE lets the name be read as a number.
using eqVariableCallback_t = bool (*)(toolTypedValue_c* result, const DString_c& name, intptr_t userData, int* code, DString_c* errorText);
using eqVariableCallbackC_t = int (*)(const char* name, intptr_t userData, int* code, toolTypedValue_c* result);
using eqFunctionPointer_t = bool (*)(toolTypedValue_c* result, int count, const toolTypedValue_c* arguments, intptr_t userData);
using eqCFunctionPointer_t = int (*)(toolTypedValue_c* result, int count, toolTypedValue_c** arguments, intptr_t userData);

// Works only together with std::equal_to<> in the table types: is_transparent in both lets find
// take a string_view, where otherwise a std::string would be needed for the lookup.
struct eqTextHash_t {  // finds by any kind of text without making a copy
    using is_transparent = void;
    // A stored std::string converts to string_view too, so a key and a searched text of equal
    // characters get the same hash.
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};

// Constants -----------------------------------------------------------------------------------------------------------------------------

class eqConstantStore_c {
public:
    static eqConstantStore_c* Create();  // with the built-in constants; the caller deletes it
    // Has to be virtual, since eq_constant_store_delete destroys the store through this base.
    virtual ~eqConstantStore_c() = default;
    virtual bool AddConstant(const DString_c& name, const toolTypedValue_c& value) = 0;  // false for "" and for a name that it has
    virtual bool RemoveConstant(const DString_c& name) = 0;
    virtual bool GetConstant(const DString_c& name, toolTypedValue_c& value) const = 0;  // false: the value stays
};

// The same name may stand in both tables, and the value in first wins. With x as 1 in second and 2
// in first, GetConstant gives 2; after RemoveConstant it gives 1.
class eqConstantStore_ci : public eqConstantStore_c {
public:
    // The class is named because a virtual call in a constructor does not reach an override in a
    // derived class. A class that overrides AddBuiltinConstants has to call its own version
    // itself.
    eqConstantStore_ci() { eqConstantStore_ci::AddBuiltinConstants(); }
    bool AddConstant(const DString_c& name, const toolTypedValue_c& value) override;
    bool RemoveConstant(const DString_c& name) override;
    bool GetConstant(const DString_c& name, toolTypedValue_c& value) const override;
    virtual int AddBuiltinConstants();                                                        // how many were added
    // Not part of the base class, so it needs a pointer to this one. RemoveConstant does not reach
    // what it adds.
    virtual bool AddSecondaryConstant(const DString_c& name, const toolTypedValue_c& value);  // found when no other has the name

private:
    using Table_t = std::unordered_map<std::string, toolTypedValue_c, eqTextHash_t, std::equal_to<>>;
    Table_t first, second;
};

// The same behind handles: 1 or 0, and 0 for null arguments. No store function prints or reports.
eqConstantStore_c* eq_constant_store_create();
int eq_constant_store_delete(eqConstantStore_c** store);  // sets the handle to null
// The value is a reference and cannot be null; eq_constant_store_add is the form for a pointer and
// tests it.
int eq_constant_store_add_value(eqConstantStore_c*, const char* name, const toolTypedValue_c& value);
int eq_constant_store_add_int(eqConstantStore_c*, const char* name, int value);
int eq_constant_store_add_double(eqConstantStore_c*, const char* name, double value);
int eq_constant_store_add_string(eqConstantStore_c*, const char* name, const char* value);  // null: the empty text
int eq_constant_store_remove(eqConstantStore_c*, const char* name);
int eq_constant_store_get_value(const eqConstantStore_c*, const char* name, toolTypedValue_c* value);
inline int eq_constant_store_free(eqConstantStore_c** store) { return eq_constant_store_delete(store); }
inline int eq_constant_store_add(eqConstantStore_c* store, const char* name, const toolTypedValue_c* value) {
    return value ? eq_constant_store_add_value(store, name, *value) : 0;
}
inline int eq_constant_store_get(const eqConstantStore_c* store, const char* name, toolTypedValue_c* value) {
    return eq_constant_store_get_value(store, name, value);
}

// Functions -----------------------------------------------------------------------------------------------------------------------------

class eqFunction_c {
public:
    // The caller owns the copy. AddFunctionObject puts it into a unique_ptr at once, so the store
    // shares no object with whoever passed the original.
    virtual eqFunction_c* Clone() const = 0;
    virtual ~eqFunction_c() = default;
    // The store copies this text as its key when the function goes in; a name that changed later
    // would leave the function under the old one.
    virtual const char* GetName() const = 0;
    virtual int GetMinArgs() const = 0;  // -1: no limit
    virtual int GetMaxArgs() const = 0;
    // The array has to hold count values, as nothing else tells its length.
    virtual bool Call(toolTypedValue_c* result, int count, const toolTypedValue_c* arguments, int* code, intptr_t userData) const = 0;
};

template <class Pointer>
class eqFunction_ci : public eqFunction_c {
public:
    // The limits are not checked against each other: minimum 3 with maximum 2 makes a function
    // that no count fits.
    eqFunction_ci(DString_c name, int minimum, int maximum, Pointer function)
        : name(std::move(name)), minimum(minimum), maximum(maximum), function(function) {}
    // The name is copied, while the function pointer is shared, which needs no ownership because
    // it points to code.
    eqFunction_c* Clone() const override { return new eqFunction_ci(*this); }
    const char* GetName() const override { return name; }
    int GetMinArgs() const override { return minimum; }
    int GetMaxArgs() const override { return maximum; }
    bool Call(toolTypedValue_c* result, int count, const toolTypedValue_c* arguments, int* code, intptr_t userData) const override;

private:
    DString_c name;
    int minimum, maximum;
    // Its type decides at compile time how Call hands over the arguments: as one const array or as
    // an array of pointers.
    Pointer function;
};
using eqCFunction_ci = eqFunction_ci<eqCFunctionPointer_t>;
using eqCppFunction_ci = eqFunction_ci<eqFunctionPointer_t>;

// Functions of one name form a stack, so code that adds one for a while can restore the former
// state with one RemoveFunction, provided that removals run in the reverse order of additions.
class eqFunctionStore_c {
public:
    virtual ~eqFunctionStore_c() = default;
    // A function of a name that exists hides the older one until it is removed.
    virtual bool AddCFunction(const DString_c& name, int minimum, int maximum, eqCFunctionPointer_t) = 0;
    // The limits are only stored here and take effect at the call.
    virtual bool AddFunction(const DString_c& name, int minimum, int maximum, eqFunctionPointer_t) = 0;
    virtual bool AddFunctionObject(const eqFunction_c*) = 0;  // a copy of it; not for a name that exists
    virtual bool RemoveFunction(const DString_c& name) = 0;
    // False with code 16 for an unknown name, 128 for a wrong number of arguments
    virtual bool CallFunction(toolTypedValue_c* result, const DString_c& name, int count, const toolTypedValue_c* arguments, int* code,
                              intptr_t userData) const = 0;
};

// AddCFunction, AddFunction, AddBuiltinFunction and AddFunctionObject all end in InsertFunction,
// so overriding that one is enough to see or refuse what they add.
class eqFunctionStore_ci : public eqFunctionStore_c {
public:
    // While this runs, the virtual calls inside it also stay in this class, because the derived
    // part does not exist yet.
    eqFunctionStore_ci() { eqFunctionStore_ci::AddBuiltinFunctions(); }
    bool AddCFunction(const DString_c& name, int minimum, int maximum, eqCFunctionPointer_t) override;
    bool AddFunction(const DString_c& name, int minimum, int maximum, eqFunctionPointer_t) override;
    bool AddFunctionObject(const eqFunction_c*) override;
    bool RemoveFunction(const DString_c& name) override;
    bool CallFunction(toolTypedValue_c* result, const DString_c& name, int count, const toolTypedValue_c* arguments, int* code,
                      intptr_t userData) const override;
    virtual int AddBuiltinFunctions();  // how many were added
    // Goes onto the same stacks as AddFunction, so RemoveFunction can take a built-in off, unlike
    // a secondary function.
    virtual bool AddBuiltinFunction(const DString_c& name, int minimum, int maximum, eqFunctionPointer_t);
    // Ownership passes in with the argument; false means that it was null.
    virtual bool InsertFunction(std::unique_ptr<eqFunction_c>);
    // RemoveFunction and AddFunctionObject do not look at these.
    virtual bool InsertSecondaryFunction(std::unique_ptr<eqFunction_c>);  // found when no other has the name

private:
    using Table_t = std::unordered_map<std::string, std::vector<std::unique_ptr<eqFunction_c>>, eqTextHash_t, std::equal_to<>>;
    static bool Insert(Table_t&, std::unique_ptr<eqFunction_c>);
    Table_t first, second;  // the newest function of a name stands last
};

eqFunctionStore_c* eq_function_store_create();
int eq_function_store_free(eqFunctionStore_c** store);  // 0 when the handle was null already
int eq_function_store_add(eqFunctionStore_c*, const char* name, int minimum, int maximum, eqCFunctionPointer_t);
int eq_function_store_remove(eqFunctionStore_c*, const char* name);
// The arguments come as pointers and are copied before the call, so the function cannot change the
// caller's values through them.
int eq_function_store_call(const eqFunctionStore_c*, toolTypedValue_c* result, const char* name, int count, toolTypedValue_c** arguments,
                           int* code, intptr_t userData);

// Context -------------------------------------------------------------------------------------------------------------------------------

class eqEquationInfo_c {  // owns nothing of what it names. The C forms are asked when the others are not set
public:
    virtual ~eqEquationInfo_c() = default;
    virtual bool SetErrorCallback(eqErrorCallback_t) = 0;
    virtual eqErrorCallback_t GetErrorCallback() const = 0;
    virtual bool SetVariableCallback(eqVariableCallback_t) = 0;
    virtual eqVariableCallback_t GetVariableCallback() const = 0;
    virtual bool SetErrorCallbackC(eqErrorCallbackC_t) = 0;
    virtual eqErrorCallbackC_t GetErrorCallbackC() const = 0;
    virtual bool SetVariableCallbackC(eqVariableCallbackC_t) = 0;
    virtual eqVariableCallbackC_t GetVariableCallbackC() const = 0;
    // Several infos may share a store, since none of them deletes it.
    virtual bool SetFunctionStore(eqFunctionStore_c*) = 0;
    virtual eqFunctionStore_c* GetFunctionStore() const = 0;
    virtual bool SetConstantStore(eqConstantStore_c*) = 0;
    virtual eqConstantStore_c* GetConstantStore() const = 0;
};

class eqEquationInfo_ci : public eqEquationInfo_c {
public:
    eqEquationInfo_ci() = default;
    // A literal nullptr for both callbacks fits this constructor and the next equally well and
    // does not compile; typed pointers, as in eq_info_create, settle it.
    eqEquationInfo_ci(eqErrorCallback_t error, eqVariableCallback_t variable, eqFunctionStore_c* functions, eqConstantStore_c* constants)
        : error(error), variable(variable), functions(functions), constants(constants) {}
    eqEquationInfo_ci(eqErrorCallbackC_t error, eqVariableCallbackC_t variable, eqFunctionStore_c* functions, eqConstantStore_c* constants)
        : errorC(error), variableC(variable), functions(functions), constants(constants) {}
    // The setters refuse nothing: null takes the callback off, and the answer is true either way.
    // The C form in errorC stays as it is, so both may be set at once.
    bool SetErrorCallback(eqErrorCallback_t callback) override {
        error = callback;
        return true;
    }
    eqErrorCallback_t GetErrorCallback() const override { return error; }
    bool SetVariableCallback(eqVariableCallback_t callback) override {
        variable = callback;
        return true;
    }
    eqVariableCallback_t GetVariableCallback() const override { return variable; }
    bool SetErrorCallbackC(eqErrorCallbackC_t callback) override {
        errorC = callback;
        return true;
    }
    eqErrorCallbackC_t GetErrorCallbackC() const override { return errorC; }
    bool SetVariableCallbackC(eqVariableCallbackC_t callback) override {
        variableC = callback;
        return true;
    }
    eqVariableCallbackC_t GetVariableCallbackC() const override { return variableC; }
    // The former store is only forgotten; whoever created it still has to free it.
    bool SetFunctionStore(eqFunctionStore_c* store) override {
        functions = store;
        return true;
    }
    eqFunctionStore_c* GetFunctionStore() const override { return functions; }
    bool SetConstantStore(eqConstantStore_c* store) override {
        constants = store;
        return true;
    }
    // Null until a store is given, so a reader has to test it.
    eqConstantStore_c* GetConstantStore() const override { return constants; }

private:
    // These defaults matter, because each constructor with arguments sets one pair of callbacks
    // and leaves the other pair to them.
    eqErrorCallback_t error = nullptr;
    eqVariableCallback_t variable = nullptr;
    eqErrorCallbackC_t errorC = nullptr;
    eqVariableCallbackC_t variableC = nullptr;
    eqFunctionStore_c* functions = nullptr;
    eqConstantStore_c* constants = nullptr;
};

// The caller owns the info and ends it with eq_info_free; the stores handed in are freed
// separately.
eqEquationInfo_c* eq_info_create(eqErrorCallback_t, eqVariableCallback_t, eqFunctionStore_c*, eqConstantStore_c*);
eqEquationInfo_c* eq_info_create_c(eqErrorCallbackC_t, eqVariableCallbackC_t, eqFunctionStore_c*, eqConstantStore_c*);
int eq_info_free(eqEquationInfo_c** info);  // sets the handle to null
