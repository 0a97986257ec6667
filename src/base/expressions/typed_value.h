#pragma once

// A value whose kind is known only when the program runs: integer, double or text. It converts when asked, and its operators choose the
// form of their result: text before double before integer.

#include "base/tools/dstring.h"

class toolTypedValue_c {
public:
    enum Type_e { Integer = 0, Double = 1, String = 2, Error = 3 };  // an error reads as 0 and as an empty text

    toolTypedValue_c() = default;  // the integer 0
    toolTypedValue_c(int value) : integer(value) {}
    toolTypedValue_c(double value) : type(Double), number(value) {}
    toolTypedValue_c(DString_c value) : type(String), text(std::move(value)) {}
    toolTypedValue_c(const char* value) : type(String), text(value) {}

    bool SetInt(int value) {
        *this = toolTypedValue_c(value);
        return true;
    }
    bool SetDouble(double value) {
        *this = toolTypedValue_c(value);
        return true;
    }
    bool SetString(const DString_c& value) {
        *this = toolTypedValue_c(value);
        return true;
    }
    void ReleaseText() { text.Clear(); }

    int GetType() const { return type; }
    // Only when the value has just this form; else false, and the argument stays.
    bool GetInt(int& value) const;
    bool GetDouble(double& value) const;
    bool GetString(DString_c& value) const;

    int AsInt() const;  // towards zero; the lowest integer for doubles that fit into none
    double AsDouble() const;
    // A double with at least and at most so many decimals; without a minimum 1 to 12
    DString_c AsString(int minimumDecimals = -1, int maximumDecimals = -1) const;
    int ConvertTo(int newType);  // other types change nothing; the type afterwards
    int ResultType(int otherType) const;
    void Print(const char* before, const char* after) const;  // to standard output

    int Compare(const toolTypedValue_c& other) const;  // as texts when one is a text; doubles are equal within 0.001
    bool IsTrue() const;                               // not 0; a text that was assigned, be it empty
    bool IsFalse() const { return !IsTrue(); }
    explicit operator bool() const { return IsTrue(); }

    // On texts: append; take this ending off; repeat so many times; keep the first part of so many.
    // A plain double becomes a text with three decimals there. Integers divide as integers; 0 as divisor gives 0. What is too large for an
    // integer becomes a double.
    toolTypedValue_c& operator+=(const toolTypedValue_c& right) { return Apply('+', right); }
    toolTypedValue_c& operator-=(const toolTypedValue_c& right) { return Apply('-', right); }
    toolTypedValue_c& operator*=(const toolTypedValue_c& right) { return Apply('*', right); }
    toolTypedValue_c& operator/=(const toolTypedValue_c& right) { return Apply('/', right); }
    toolTypedValue_c& operator+=(double right) { return Apply('+', Plain(right)); }
    toolTypedValue_c& operator-=(double right) { return Apply('-', Plain(right)); }
    toolTypedValue_c& operator*=(double right) { return Apply('*', Plain(right)); }
    toolTypedValue_c& operator/=(double right) { return Apply('/', Plain(right)); }
    toolTypedValue_c& operator+=(int right) { return Apply('+', right); }
    toolTypedValue_c& operator-=(int right) { return Apply('-', right); }
    toolTypedValue_c& operator*=(int right) { return Apply('*', right); }
    toolTypedValue_c& operator/=(int right) { return Apply('/', right); }

private:
    toolTypedValue_c& Apply(char operation, const toolTypedValue_c& right);
    toolTypedValue_c Plain(double value) const { return type == String ? toolTypedValue_c(DString_c(value)) : toolTypedValue_c(value); }

    int type = Integer;
    int integer = 0;
    double number = 0;
    DString_c text;
};

inline bool operator==(const toolTypedValue_c& a, const toolTypedValue_c& b) { return a.Compare(b) == 0; }
inline bool operator!=(const toolTypedValue_c& a, const toolTypedValue_c& b) { return a.Compare(b) != 0; }
inline bool operator<(const toolTypedValue_c& a, const toolTypedValue_c& b) { return a.Compare(b) < 0; }
inline bool operator>(const toolTypedValue_c& a, const toolTypedValue_c& b) { return a.Compare(b) > 0; }
inline bool operator<=(const toolTypedValue_c& a, const toolTypedValue_c& b) { return a.Compare(b) <= 0; }
inline bool operator>=(const toolTypedValue_c& a, const toolTypedValue_c& b) { return a.Compare(b) >= 0; }

template <class Right>
toolTypedValue_c operator+(toolTypedValue_c a, const Right& b) {
    return a += b;
}
template <class Right>
toolTypedValue_c operator-(toolTypedValue_c a, const Right& b) {
    return a -= b;
}
template <class Right>
toolTypedValue_c operator*(toolTypedValue_c a, const Right& b) {
    return a *= b;
}
template <class Right>
toolTypedValue_c operator/(toolTypedValue_c a, const Right& b) {
    return a /= b;
}

// Typed values and switches combine as everywhere. A plain double counts when it exceeds 0.001, a plain text when it holds something.
inline bool operator&&(const toolTypedValue_c& a, double b) { return a.IsTrue() && (b > 0.001 || b < -0.001); }
inline bool operator&&(double a, const toolTypedValue_c& b) { return b && a; }
inline bool operator&&(const toolTypedValue_c& a, const DString_c& b) { return a.IsTrue() && b.HasText(); }
inline bool operator&&(const DString_c& a, const toolTypedValue_c& b) { return b && a; }
inline bool operator||(const toolTypedValue_c& a, double b) { return a.IsTrue() || b > 0.001 || b < -0.001; }
inline bool operator||(double a, const toolTypedValue_c& b) { return b || a; }
inline bool operator||(const toolTypedValue_c& a, const DString_c& b) { return a.IsTrue() || b.HasText(); }
inline bool operator||(const DString_c& a, const toolTypedValue_c& b) { return b || a; }

// The same values behind handles, for functions of the C interface. Null handles are tolerated and answer 0.
toolTypedValue_c* tool_typed_value_new(const toolTypedValue_c* source);  // the integer 0 without a source
toolTypedValue_c* tool_typed_value_new_int(int value);
toolTypedValue_c* tool_typed_value_new_double(double value);
toolTypedValue_c* tool_typed_value_new_string(const char* value);
int tool_typed_value_free(toolTypedValue_c** value);  // sets the handle to null
int tool_typed_value_copy(toolTypedValue_c* to, const toolTypedValue_c* from);
int tool_typed_value_set_int(toolTypedValue_c*, int value);
int tool_typed_value_set_double(toolTypedValue_c*, double value);
int tool_typed_value_set_string(toolTypedValue_c*, const char* value);
int tool_typed_value_get_int(const toolTypedValue_c*);
double tool_typed_value_get_double(const toolTypedValue_c*);
const char* tool_typed_value_get_string(const toolTypedValue_c*);  // valid until the next call
int tool_typed_value_compare(const toolTypedValue_c*, const toolTypedValue_c*);
int tool_typed_value_compare_int(const toolTypedValue_c*, int);
int tool_typed_value_compare_double(const toolTypedValue_c*, double);
int tool_typed_value_compare_string(const toolTypedValue_c*, const char*);
