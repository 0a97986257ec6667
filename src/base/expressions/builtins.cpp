// The constants and functions that every expression has.

#include <algorithm>
#include <climits>
#include <cmath>
#include <numbers>
#include <numeric>

#include "base/expressions/stores.h"
#include "base/tools/tool_scan.h"

namespace {

using Value = toolTypedValue_c;
using Arguments = const toolTypedValue_c*;

template <double (*Function)(double)>
bool ofOne(Value* result, int, Arguments a, intptr_t) {
    return result->SetDouble(Function(a[0].AsDouble()));
}
template <double (*Function)(double, double)>
bool ofTwo(Value* result, int, Arguments a, intptr_t) {
    return result->SetDouble(Function(a[0].AsDouble(), a[1].AsDouble()));
}

// Of equal ones the last, in the form in which it was given
template <int Sign>
bool extreme(Value* result, int count, Arguments a, intptr_t) {
    if (count > 0) *result = a[0];
    for (int i = 1; i < count; ++i)
        if (result->Compare(a[i]) * Sign <= 0) *result = a[i];
    return true;
}

bool sum(Value* result, int count, Arguments a, intptr_t) {
    if (count > 0) *result = a[0];
    for (int i = 1; i < count; ++i) *result += a[i];
    return true;
}
bool average(Value* result, int count, Arguments a, intptr_t data) {
    sum(result, count, a, data);
    if (count > 0) *result /= count;
    return true;
}
double squares(int count, Arguments a) {
    double total = 0;
    for (int i = 0; i < count; ++i) total += a[i].AsDouble() * a[i].AsDouble();
    return total;
}
bool squareSum(Value* result, int count, Arguments a, intptr_t) { return result->SetDouble(squares(count, a)); }
bool squareAverage(Value* result, int count, Arguments a, intptr_t) { return result->SetDouble(count ? squares(count, a) / count : 0); }

bool bitAnd(Value* result, int, Arguments a, intptr_t) { return result->SetInt(a[0].AsInt() & a[1].AsInt()); }
bool bitOr(Value* result, int, Arguments a, intptr_t) { return result->SetInt(a[0].AsInt() | a[1].AsInt()); }

bool factorial(Value* result, int, Arguments a, intptr_t) {
    const int n = a[0].AsInt();
    if (n < 0) return result->SetInt(0);
    *result = 1;
    for (int i = 2; i <= std::min(n, 171); ++i) *result *= i;  // beyond it nothing is finite
    return true;
}

bool round(Value* result, int count, Arguments a, intptr_t) {
    double step = count > 1 ? a[1].AsDouble() : 1;
    if (std::fabs(step) < 0.001) step = 1;
    const double steps = a[0].AsDouble() / step;
    return result->SetDouble(step * std::trunc(steps + (steps < 0 ? -0.5 : 0.5)));
}

constexpr double inch = 25.4;

bool imperial(Value* result, int count, Arguments a, intptr_t) {
    const auto fraction = [a](int i) { return std::fabs(a[i + 1].AsDouble()) > 0.001 ? a[i].AsDouble() / a[i + 1].AsDouble() : 0; };
    switch (count) {
        case 1: return result->SetDouble(a[0].AsDouble() * inch);
        case 2: return result->SetDouble(fraction(0) * inch);
        case 3: return result->SetDouble((a[0].AsDouble() + fraction(1)) * inch);
        default: return result->SetDouble((a[0].AsDouble() * 12 + a[1].AsDouble() + fraction(2)) * inch);
    }
}

bool valueWithUnit(Value* result, int, Arguments a, intptr_t) {
    struct Unit_s {
        const char* name;
        double factor;  // to millimetres or degrees
    };
    static constexpr Unit_s units[] = {
        {"ft", 12 * inch}, {"feet", 12 * inch}, {"foot", 12 * inch}, {"in", inch}, {"inch", inch},
        {"inches", inch},  {"m", 1000},         {"cm", 10},          {"mm", 1},    {"rad", 180 / std::numbers::pi},
        {"deg", 1}};
    const DString_c unit = a[1].AsString();
    for (const auto& [name, factor] : units)
        if (unit.CompareNoCase(name) == 0) return result->SetDouble(a[0].AsDouble() * factor);
    return result->SetDouble(0);
}

bool match(Value* result, int count, Arguments a, intptr_t) {
    return result->SetInt(tool_match_wildcard(a[1].AsString(), a[0].AsString(), count > 2 ? a[2].AsInt() : 0) ? 1 : 0);
}

// Lengths and positions count characters, however many bytes they have.
using Characters_t = std::vector<std::string>;

Characters_t characters(const Value& value) {
    Characters_t all;
    for (const DString_c text = value.AsString(); const char byte : text.String()) {
        if (all.empty() || (byte & 0xC0) != 0x80) all.emplace_back();
        all.back() += byte;
    }
    return all;
}
int countOf(const Value& value) { return static_cast<int>(characters(value).size()); }

std::string* characterAt(Characters_t& text, int position) {  // a negative position counts from the end; null outside
    const auto place = position < 0 ? std::ssize(text) + position : position;
    return place >= 0 && place < std::ssize(text) ? &text[place] : nullptr;
}

bool length(Value* result, int count, Arguments a, intptr_t) {  // on top of what the result holds
    for (int i = 0; i < count; ++i) *result += countOf(a[i]);
    return true;
}
bool find(Value* result, int, Arguments a, intptr_t) {
    const DString_c text = a[0].AsString();
    const int byte = text.Find(a[1].AsString());
    return result->SetInt(byte < 0 ? -1 : countOf(text.Left(byte)));
}
bool getAt(Value* result, int, Arguments a, intptr_t) {
    Characters_t text = characters(a[0]);
    const std::string* const character = characterAt(text, a[1].AsInt());
    return result->SetString(character ? *character : "");
}
bool setAt(Value* result, int, Arguments a, intptr_t) {
    Characters_t text = characters(a[0]);
    const DString_c replacement = DStringLeftChars(a[2].AsString(), 1);
    if (std::string* const character = characterAt(text, a[1].AsInt()); character && replacement.HasText())
        *character = replacement.String();
    return result->SetString(std::accumulate(text.begin(), text.end(), std::string()));
}
bool reverse(Value* result, int, Arguments a, intptr_t) { return result->SetString(a[0].AsString().Reverse()); }
bool mid(Value* result, int count, Arguments a, intptr_t) {
    const DString_c text = a[0].AsString();
    const int position = a[1].AsInt(), most = count > 2 ? a[2].AsInt() : -1;
    const DString_c rest = position < 0 ? DString_c() : text.MidFrom(DStringLeftChars(text, position).Length());
    return result->SetString(most < 0 || rest.IsEmpty() ? rest : DStringLeftChars(rest, most));
}

bool toInteger(Value* result, int, Arguments a, intptr_t) { return result->SetInt(a[0].AsInt()); }
bool toDouble(Value* result, int, Arguments a, intptr_t) { return result->SetDouble(a[0].AsDouble()); }
bool toText(Value* result, int count, Arguments a, intptr_t) {
    const int minimum = count > 1 ? a[1].AsInt() : -1;
    return result->SetString(a[0].AsString(minimum, count > 2 ? a[2].AsInt() : minimum));
}

struct Function_s {
    const char* name;
    int minimum, maximum;  // number of arguments; -1: no limit
    eqFunctionPointer_t function;
};
constexpr Function_s functions[] = {
    {"sin", 1, 1, ofOne<std::sin>},
    {"asin", 1, 1, ofOne<std::asin>},
    {"sinh", 1, 1, ofOne<std::sinh>},
    {"cos", 1, 1, ofOne<std::cos>},
    {"acos", 1, 1, ofOne<std::acos>},
    {"cosh", 1, 1, ofOne<std::cosh>},
    {"tan", 1, 1, ofOne<std::tan>},
    {"atan", 1, 1, ofOne<std::atan>},
    {"tanh", 1, 1, ofOne<std::tanh>},
    {"atan2", 2, 2, ofTwo<std::atan2>},
    {"fabs", 1, 1, ofOne<std::fabs>},
    {"exp", 1, 1, ofOne<std::exp>},
    {"ln", 1, 1, ofOne<std::log>},
    {"log", 1, 1, ofOne<std::log10>},
    {"sqrt", 1, 1, ofOne<std::sqrt>},
    {"ceil", 1, 1, ofOne<std::ceil>},
    {"floor", 1, 1, ofOne<std::floor>},
    {"min", -1, -1, extreme<-1>},
    {"max", -1, -1, extreme<1>},
    {"sum", -1, -1, sum},
    {"sqsum", -1, -1, squareSum},
    {"ave", -1, -1, average},
    {"sqave", -1, -1, squareAverage},
    {"mod", 2, 2, ofTwo<std::fmod>},
    {"pow", 2, 2, ofTwo<std::pow>},
    {"hypot", 2, 2, ofTwo<std::hypot>},
    {"and", 2, 2, bitAnd},
    {"or", 2, 2, bitOr},
    {"n!", 1, 1, factorial},
    {"round", 1, 2, round},
    {"imp", 1, 4, imperial},
    {"vwu", 2, 2, valueWithUnit},
    {"VWU", 2, 2, valueWithUnit},
    {"ValueWithUnit", 2, 2, valueWithUnit},
    {"valuewithunit", 2, 2, valueWithUnit},
    {"match", 2, 3, match},
    {"length", -1, -1, length},
    {"find", 2, 2, find},
    {"getat", 2, 2, getAt},
    {"setat", 3, 3, setAt},
    {"reverse", 1, 1, reverse},
    {"mid", 2, 3, mid},
    {"int", 1, 1, toInteger},
    {"double", 1, 1, toDouble},
    {"string", 1, 3, toText},
};

}  // namespace

int eqFunctionStore_ci::AddBuiltinFunctions() {
    int added = 0;
    for (const auto& [name, minimum, maximum, function] : functions) added += AddBuiltinFunction(name, minimum, maximum, function);
    return added;
}

int eqConstantStore_ci::AddBuiltinConstants() {
    struct Constant_s {
        const char* name;
        toolTypedValue_c value;
    };
    const Constant_s constants[] = {{"PI", std::numbers::pi}, {"e", std::numbers::e}, {"EQLVersion", 1.15},     {"SCHAR_MIN", SCHAR_MIN},
                                    {"SCHAR_MAX", SCHAR_MAX}, {"CHAR_MIN", -128},     {"CHAR_MAX", 127},        {"UCHAR_MAX", UCHAR_MAX},
                                    {"SHRT_MIN", SHRT_MIN},   {"SHRT_MAX", SHRT_MAX}, {"USHRT_MAX", USHRT_MAX}, {"INT_MIN", INT_MIN},
                                    {"INT_MAX", INT_MAX}};
    int added = 0;
    for (const auto& [name, value] : constants) added += AddConstant(name, value);
    return added;
}
