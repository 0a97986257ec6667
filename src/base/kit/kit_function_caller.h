#pragma once

#include <functional>

// Calls a function of a kit, or what a test or another front end has put in its place:
//     kit_das_getstring = translate;  …  kit_das_getstring = das_getstring;
// Without a function the call throws std::bad_function_call.
template <class Function>
class kitFunctionCaller_c {
public:
    constexpr kitFunctionCaller_c(Function* target) : function(target) {}
    operator Function*() const { return function ? function : throw std::bad_function_call(); }

private:
    Function* function;
};
