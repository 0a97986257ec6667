#pragma once

// Expressions: parsed once, then evaluated as often as asked. Numbers, "texts", names, calls, || && == != < <= > >= + - * / ^, three kinds
// of brackets, comments, and "if a then b else c endif". Operators of one level work from left to right, also ^.
// Errors go to the error callback of the context, and evaluation goes on with 0.

#include <memory>

#include "base/expressions/stores.h"

class eqEquation_c {
public:
    virtual ~eqEquation_c() = default;
    // False only for an expression that could not be parsed: it tells its error again, and the result stays. `all` also evaluates what the
    // value does not depend on, so that all errors show.
    virtual bool Evaluate(toolTypedValue_c* result, intptr_t userData = 0, bool all = false) = 0;
    virtual const DString_c& GetText() const = 0;
};

std::unique_ptr<eqEquation_c> eqParse(const DString_c& text,
                                      const eqEquationInfo_c* info);  // without a context: nothing but numbers and texts

// Parsed expressions by their text, the least recently used ones dropped when there are more than the capacity.
class eqEquationFactory_c {
public:
    virtual ~eqEquationFactory_c() = default;
    virtual eqEquation_c* GetEquation(const DString_c& text, const eqEquationInfo_c* info) = 0;  // a known text keeps its first context
    virtual bool ReleaseEquation(eqEquation_c*& equation) = 0;  // once for each GetEquation; sets the pointer to null
};
std::unique_ptr<eqEquationFactory_c> eqCreateFactory(int capacity);

// The same behind handles
eqEquationFactory_c* eq_factory_create(int capacity);
int eq_factory_free(eqEquationFactory_c** factory);
eqEquation_c* eq_factory_get_equation(eqEquationFactory_c*, const char* text,
                                      const eqEquationInfo_c* info);  // without a factory: a new one
int eq_factory_release_equation(eqEquationFactory_c*, eqEquation_c** equation);
eqEquation_c* eq_equation_create(const char* text, const eqEquationInfo_c* info);
int eq_equation_free(eqEquation_c** equation);
int eq_equation_evaluate(eqEquation_c*, intptr_t userData, toolTypedValue_c* result);
