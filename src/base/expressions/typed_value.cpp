/*
 * Converts, compares, prints and combines values that are an integer, a double, a text or an
 * error. The type tells which field counts. When two values meet, ResultType picks the common
 * form; Compare reads both sides in it, while Apply converts its own value for good and only reads
 * the right side. The tool_ functions at the end offer the same through pointers.
 */
#include "base/expressions/typed_value.h"

#include <cmath>
#include <cstdio>
#include <limits>
#include <string>
#include <utility>

#include "base/tools/tool_dstring.h"

namespace {

int truncated(double value) {
    constexpr double end = 2147483648.0;
    // Casting a double that does not fit is undefined, so the range is tested first, by what is
    // left after truncation: -2147483648.5 still gives -2147483648, and 2147483647.9 gives
    // 2147483647. NaN fails the comparisons and gives the lowest integer.
    return value > -end - 1 && value < end ? static_cast<int>(value) : std::numeric_limits<int>::min();
}

}  // namespace

bool toolTypedValue_c::GetInt(int& value) const {
    if (type != Integer) return false;
    value = integer;
    return true;
}
bool toolTypedValue_c::GetDouble(double& value) const {
    if (type != Double) return false;
    value = number;
    return true;
}
bool toolTypedValue_c::GetString(DString_c& value) const {
    if (type != String) return false;
    value = text;
    return true;
}

int toolTypedValue_c::AsInt() const {
    switch (type) {
        case Integer: return integer;
        case Double: return truncated(number);
        case String: return text.ToInt();
        default: return 0;
    }
}

double toolTypedValue_c::AsDouble() const {
    switch (type) {
        case Integer: return integer;
        case Double: return number;
        case String: return text.ToDouble();
        default: return 0;
    }
}

DString_c toolTypedValue_c::AsString(int minimumDecimals, int maximumDecimals) const {
    switch (type) {
        case Integer: return DString_c(integer);
        case String: return text;
        case Double: {
            DString_c shown;
            // A maximum below the minimum is raised to it, so AsString(2), with its maximum of -1,
            // asks for exactly 2 decimals.
            if (minimumDecimals < 0)
                shown.SetDouble(number);
            else
                shown.SetDouble(number, minimumDecimals, std::max(minimumDecimals, maximumDecimals));
            return shown;
        }
        default: return {};
    }
}

int toolTypedValue_c::ConvertTo(int newType) {
    switch (newType) {
        // The whole value is replaced, so the fields of the old form are reset: the double 3.7
        // becomes the integer 3, and number goes back to 0.
        case Integer: *this = AsInt(); break;
        case Double: *this = AsDouble(); break;
        case String:
            if (type != String) *this = AsString();
            break;
        // Only the mark changes. The fields keep their contents, but the As functions no longer
        // read them.
        case Error: type = Error; break;
        default: break;
    }
    return type;
}

int toolTypedValue_c::ResultType(int otherType) const {
    // An error is neither text nor double and so counts as an integer: an error += 5 gives the
    // integer 5.
    if (type == String || otherType == String) return String;
    return type == Double || otherType == Double ? Double : Integer;
}

void toolTypedValue_c::Print(const char* before, const char* after) const {
    if (before) std::fputs(before, stdout);
    switch (type) {
        case Integer: std::printf("%d", integer); break;
        case Double: std::fputs(DString_c(number, "%f"), stdout); break;
        // An unassigned text prints without quotes, which sets it apart from an assigned empty
        // one.
        case String: text.IsAssigned() ? std::printf("'%s'", text.String().c_str()) : std::printf("(nullptr)"); break;
        default: std::fputs("*Error*", stdout);
    }
    if (after) std::fputs(after, stdout);
}

int toolTypedValue_c::Compare(const toolTypedValue_c& other) const {
    const int form = ResultType(other.type);
    // Two texts are compared in place, without the copies that AsString would make.
    if (form == String) return type == String && other.type == String ? text.Compare(other.text) : AsString().Compare(other.AsString());
    if (form == Double) {
        const double a = AsDouble(), b = other.AsDouble();
        // The tolerance does not carry over: 0 equals 0.0008 and 0.0008 equals 0.0016, yet 0 is
        // less than 0.0016. Sorting doubles cannot rely on this order.
        return std::fabs(a - b) > 0.001 ? (a > b ? 1 : -1) : 0;
    }
    const int a = AsInt(), b = other.AsInt();
    // Subtracting could overflow; the two tests give -1, 0 or 1 for any pair.
    return (a > b) - (a < b);
}

bool toolTypedValue_c::IsTrue() const {
    switch (type) {
        case Integer: return integer != 0;
        // There is no tolerance here: 0.0005 is true, although Compare finds it equal to 0.
        case Double: return number != 0;
        case String: return text.IsAssigned();
        default: return false;
    }
}

toolTypedValue_c& toolTypedValue_c::Apply(char operation, const toolTypedValue_c& right) {
    // An operand that is this same value is copied first, so that changing the left side cannot
    // change the right one midway.
    if (&right == this) return Apply(operation, toolTypedValue_c(right));
    // The left side takes the common form before the operation: the integer 12 += "a" becomes "12"
    // and then "12a".
    const int form = ConvertTo(ResultType(right.type));
    if (form == Integer) {
        // 64 bits hold any result of two ints, even the lowest divided by -1. So 2147483647 + 1 is
        // exact, is found too large for an int and is stored as the double 2147483648.
        const int64_t own = integer, other = right.AsInt();
        int64_t exact = 0;
        switch (operation) {
            case '+': exact = own + other; break;
            case '-': exact = own - other; break;
            case '*': exact = own * other; break;
            // Cuts towards zero: 7 / 2 gives 3 and -7 / 2 gives -3.
            default: exact = other ? own / other : 0;
        }
        *this = std::in_range<int>(exact) ? toolTypedValue_c(static_cast<int>(exact)) : toolTypedValue_c(static_cast<double>(exact));
    } else if (form == Double) {
        const double other = right.AsDouble();
        switch (operation) {
            case '+': number += other; break;
            case '-': number -= other; break;
            case '*': number *= other; break;
            default: number /= other;
        }
    } else {
        switch (operation) {
            case '+': text += right.AsString(); break;
            case '-': text -= right.AsString(); break;
            // Repeating and dividing a text need a count, so the right side is read as an integer,
            // by way of its text form even when it is a number.
            case '*': text *= right.AsString().ToInt(); break;
            default: text /= right.AsString().ToInt();
        }
    }
    return *this;
}

// Handles -------------------------------------------------------------------------------------------------------------------------------

toolTypedValue_c* tool_typed_value_new(const toolTypedValue_c* source) {
    return source ? new toolTypedValue_c(*source) : new toolTypedValue_c;
}
toolTypedValue_c* tool_typed_value_new_int(int value) { return new toolTypedValue_c(value); }
toolTypedValue_c* tool_typed_value_new_double(double value) { return new toolTypedValue_c(value); }
toolTypedValue_c* tool_typed_value_new_string(const char* value) { return new toolTypedValue_c(value); }

int tool_typed_value_free(toolTypedValue_c** value) {
    if (value) delete std::exchange(*value, nullptr);
    return 0;
}

int tool_typed_value_copy(toolTypedValue_c* to, const toolTypedValue_c* from) {
    if (!to || !from) return 0;
    *to = *from;
    return 1;
}
int tool_typed_value_set_int(toolTypedValue_c* to, int value) { return to && to->SetInt(value); }
int tool_typed_value_set_double(toolTypedValue_c* to, double value) { return to && to->SetDouble(value); }
int tool_typed_value_set_string(toolTypedValue_c* to, const char* value) { return to && to->SetString(value); }
int tool_typed_value_get_int(const toolTypedValue_c* value) { return value ? value->AsInt() : 0; }
double tool_typed_value_get_double(const toolTypedValue_c* value) { return value ? value->AsDouble() : 0; }

const char* tool_typed_value_get_string(const toolTypedValue_c* value) {
    // One buffer for each thread keeps the text alive after the temporary is gone. Two results
    // used in one expression share it, so the first has to be copied before the second is fetched.
    thread_local std::string kept;
    return value ? (kept = value->AsString().String()).c_str() : nullptr;
}

// A null side gives the same 0 as equal values; a caller that must tell them apart tests for null
// itself.
int tool_typed_value_compare(const toolTypedValue_c* a, const toolTypedValue_c* b) { return a && b ? a->Compare(*b) : 0; }
// The int becomes a typed value first, so against a text it is compared as a text.
int tool_typed_value_compare_int(const toolTypedValue_c* a, int b) { return a ? a->Compare(b) : 0; }
int tool_typed_value_compare_double(const toolTypedValue_c* a, double b) { return a ? a->Compare(b) : 0; }
int tool_typed_value_compare_string(const toolTypedValue_c* a, const char* b) { return a ? a->Compare(b) : 0; }
