/*
 * Answers lookups of constants and calls of functions by name, each from two tables: the second is
 * asked only when the first lacks the name. Functions of one name are stacked, and the newest is
 * the one called. A call through the handle function has its arguments copied there; the store
 * then picks the function, and the function object checks the count and adapts the arguments to
 * its kind of pointer. Null pointers are caught in the handle functions, before a name becomes a
 * reference for the classes.
 */
#include "base/expressions/stores.h"

#include <utility>

namespace {

// Each limit is lifted by -1 on its own: 2 and -1 accept 2 or more, -1 and 2 accept at most 2.
bool fits(int count, int minimum, int maximum) { return (minimum == -1 || count >= minimum) && (maximum == -1 || count <= maximum); }

// Returns false so that a check can report and leave in one return statement.
bool fail(int* code, int error) {
    if (code) *code = error;
    return false;
}

template <class T>
int freeHandle(T** handle) {
    if (!handle) return 0;
    // The handle is null before the destructor runs. One that was null already still gives 1.
    delete std::exchange(*handle, nullptr);
    return 1;
}

}  // namespace

// Constants -----------------------------------------------------------------------------------------------------------------------------

eqConstantStore_c* eqConstantStore_c::Create() { return new eqConstantStore_ci; }

bool eqConstantStore_ci::AddConstant(const DString_c& name, const toolTypedValue_c& value) {
    // emplace keeps the old value of a known name, so changing a constant takes RemoveConstant
    // first. Only the first table is tested; a name that stands in the second may be added.
    return name.HasText() && first.emplace(name.String(), value).second;
}

bool eqConstantStore_ci::AddSecondaryConstant(const DString_c& name, const toolTypedValue_c& value) {
    return name.HasText() && second.emplace(name.String(), value).second;
}

bool eqConstantStore_ci::RemoveConstant(const DString_c& name) { return first.erase(name.String()) > 0; }

bool eqConstantStore_ci::GetConstant(const DString_c& name, toolTypedValue_c& value) const {
    for (const Table_t* table : {&first, &second})
        if (const auto found = table->find(name.String()); found != table->end()) {
            value = found->second;
            return true;
        }
    return false;
}

eqConstantStore_c* eq_constant_store_create() { return eqConstantStore_c::Create(); }
int eq_constant_store_delete(eqConstantStore_c** store) { return freeHandle(store); }

int eq_constant_store_add_value(eqConstantStore_c* store, const char* name, const toolTypedValue_c& value) {
    return store && name && store->AddConstant(name, value);
}

int eq_constant_store_add_int(eqConstantStore_c* store, const char* name, int value) {
    return eq_constant_store_add_value(store, name, value);
}

int eq_constant_store_add_double(eqConstantStore_c* store, const char* name, double value) {
    return eq_constant_store_add_value(store, name, value);
}

int eq_constant_store_add_string(eqConstantStore_c* store, const char* name, const char* value) {
    return eq_constant_store_add_value(store, name, value ? value : "");
}

int eq_constant_store_remove(eqConstantStore_c* store, const char* name) { return store && name && store->RemoveConstant(name); }

int eq_constant_store_get_value(const eqConstantStore_c* store, const char* name, toolTypedValue_c* value) {
    return store && name && value && store->GetConstant(name, *value);
}

// Functions -----------------------------------------------------------------------------------------------------------------------------

template <class Pointer>
bool eqFunction_ci<Pointer>::Call(toolTypedValue_c* result, int count, const toolTypedValue_c* arguments, int* code,
                                  intptr_t userData) const {
    // The count is tested first, so a null function called with a wrong count reports 128, not 16.
    // When the function itself returns false, code stays untouched.
    if (!fits(count, minimum, maximum)) return fail(code, EQ_ERROR_ARGUMENT_COUNT);
    if (!function) return fail(code, EQ_ERROR_UNKNOWN_FUNCTION);
    if constexpr (std::is_same_v<Pointer, eqFunctionPointer_t>) {
        return function(result, count, arguments, userData);
    } else {  // it gets copies of its own
        // The C form receives pointers through which it may change the values; the copies keep the
        // caller's arguments as they are.
        std::vector<toolTypedValue_c> copies(arguments, arguments + count);
        std::vector<toolTypedValue_c*> handles;
        // The handles point into copies, which therefore must not grow from here on.
        for (toolTypedValue_c& copy : copies) handles.push_back(&copy);
        return function(result, count, handles.data(), userData) != 0;
    }
}

// The body of Call stands here and not in the header, so other files can link only the forms
// instantiated in these lines; a further pointer type needs its own.
template class eqFunction_ci<eqFunctionPointer_t>;
template class eqFunction_ci<eqCFunctionPointer_t>;

bool eqFunctionStore_ci::Insert(Table_t& table, std::unique_ptr<eqFunction_c> function) {
    if (!function) return false;
    // The key is read from the function before push_back moves the pointer away.
    table[function->GetName()].push_back(std::move(function));
    return true;
}

bool eqFunctionStore_ci::InsertFunction(std::unique_ptr<eqFunction_c> function) { return Insert(first, std::move(function)); }
bool eqFunctionStore_ci::InsertSecondaryFunction(std::unique_ptr<eqFunction_c> function) { return Insert(second, std::move(function)); }

bool eqFunctionStore_ci::AddCFunction(const DString_c& name, int minimum, int maximum, eqCFunctionPointer_t function) {
    return InsertFunction(std::make_unique<eqCFunction_ci>(name, minimum, maximum, function));
}

bool eqFunctionStore_ci::AddFunction(const DString_c& name, int minimum, int maximum, eqFunctionPointer_t function) {
    return InsertFunction(std::make_unique<eqCppFunction_ci>(name, minimum, maximum, function));
}

bool eqFunctionStore_ci::AddBuiltinFunction(const DString_c& name, int minimum, int maximum, eqFunctionPointer_t function) {
    return AddFunction(name, minimum, maximum, function);
}

bool eqFunctionStore_ci::AddFunctionObject(const eqFunction_c* function) {
    // The name is tested before Clone, so a refusal makes no copy. A name that stands only in the
    // second table does not stop the addition.
    return function && !first.contains(std::string_view(function->GetName())) &&
           InsertFunction(std::unique_ptr<eqFunction_c>(function->Clone()));
}

bool eqFunctionStore_ci::RemoveFunction(const DString_c& name) {
    const auto found = first.find(name.String());
    if (found == first.end()) return false;
    found->second.pop_back();
    // A name leaves with its last function, because CallFunction takes back() without testing for
    // an empty vector. After adding f twice, the first removal uncovers the older f and the second
    // removes the name.
    if (found->second.empty()) first.erase(found);
    return true;
}

bool eqFunctionStore_ci::CallFunction(toolTypedValue_c* result, const DString_c& name, int count, const toolTypedValue_c* arguments,
                                      int* code, intptr_t userData) const {
    // The first table with the name decides. If its newest function takes 2 arguments and gets 3,
    // the call fails with 128, and no older or secondary function is tried.
    for (const Table_t* table : {&first, &second})
        if (const auto found = table->find(name.String()); found != table->end())
            return found->second.back()->Call(result, count, arguments, code, userData);
    return fail(code, EQ_ERROR_UNKNOWN_FUNCTION);
}

eqFunctionStore_c* eq_function_store_create() { return new eqFunctionStore_ci; }
int eq_function_store_free(eqFunctionStore_c** store) { return store && *store && freeHandle(store); }

int eq_function_store_add(eqFunctionStore_c* store, const char* name, int minimum, int maximum, eqCFunctionPointer_t function) {
    // A null function is refused here at once; AddCFunction would accept it, and the call would
    // fail with 16.
    return store && name && function && store->AddCFunction(name, minimum, maximum, function);
}

int eq_function_store_remove(eqFunctionStore_c* store, const char* name) { return store && name && store->RemoveFunction(name); }

int eq_function_store_call(const eqFunctionStore_c* store, toolTypedValue_c* result, const char* name, int count,
                           toolTypedValue_c** arguments, int* code, intptr_t userData) {
    if (!store || !name || count < 0 || (count > 0 && !arguments)) return 0;
    std::vector<toolTypedValue_c> values(count);
    // A null among the arguments copies nothing and leaves the integer 0 in its place.
    for (int i = 0; i < count; ++i) tool_typed_value_copy(&values[i], arguments[i]);
    // The function writes into a local value, so the caller's result changes only when the call
    // succeeds.
    toolTypedValue_c answer;
    int error = 0;
    const bool done = store->CallFunction(&answer, name, count, values.data(), &error, userData);
    // Becomes 0 when no error was reported; the early return above does not write it.
    if (code) *code = error;
    return done && tool_typed_value_copy(result, &answer);
}

// Context -------------------------------------------------------------------------------------------------------------------------------

eqEquationInfo_c* eq_info_create(eqErrorCallback_t error, eqVariableCallback_t variable, eqFunctionStore_c* functions,
                                 eqConstantStore_c* constants) {
    // The types of the callbacks choose the constructor: here the C pair stays null, in
    // eq_info_create_c the other pair.
    return new eqEquationInfo_ci(error, variable, functions, constants);
}

eqEquationInfo_c* eq_info_create_c(eqErrorCallbackC_t error, eqVariableCallbackC_t variable, eqFunctionStore_c* functions,
                                   eqConstantStore_c* constants) {
    return new eqEquationInfo_ci(error, variable, functions, constants);
}

int eq_info_free(eqEquationInfo_c** info) { return freeHandle(info); }
