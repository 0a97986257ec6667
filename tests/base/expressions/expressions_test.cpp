/*
 * Checks the expression evaluator from the text typed to the typed value and the errors it
 * reports. The helper value parses a text with one shared context, evaluates it and writes kind,
 * value and errors into a single string, which the large table compares. Further tests feed it
 * random and deeply nested input, and cover the factory that shares equations by text, the stores
 * for functions and constants, and the value type itself. The context writes to the global errors,
 * so that string is cleared before each evaluation.
 */
#include "base/expressions/equation.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

#include "support/comma_locale.h"

namespace {

std::string errors;

void noteError(int code, const DString_c& text) { errors += std::to_string(code) + ":" + text.String() + ";"; }

// Knows only width, whose value is the number handed to Evaluate: value passes 300, so width/2 is
// 150. For another name it still returns true and reports the failure through code alone.
bool variable(toolTypedValue_c* result, const DString_c& name, intptr_t userData, int* code, DString_c*) {
    if (name == "width") {
        *result = static_cast<int>(userData);
        return true;
    }
    *code = EQ_ERROR_UNKNOWN_VARIABLE;
    return true;
}

eqFunctionStore_ci functions;
eqConstantStore_ci constants;
// Takes the addresses of both stores, which are therefore defined before it and live as long.
eqEquationInfo_ci info(noteError, variable, &functions, &constants);

// The value as its kind and text, then the errors
std::string value(const std::string& expression) {
    errors.clear();
    toolTypedValue_c result(0.0);
    eqParse(expression, &info)->Evaluate(&result, 300);
    // The kind is used as an index into the letters, so i, d and s stand for integer, double and
    // text and depend on the order of the kinds. An error follows as code and text: 1/0 gives
    // "d:0.0 2:1/0;".
    return std::string(1, "idse"[result.GetType()]) + ":" + result.AsString().String() + (errors.empty() ? "" : " " + errors);
}

}  // namespace

TEST(Expressions, HaveTheirValues) {
    const CommaLocale locale;  // must not matter
    // Some rules that the rows fix: powers group from the left, so 2^3^2 is 8^2 = 64. Division
    // gives a double even for 8/4/2, and an integer sum that overflows becomes one. Numbers 0.0005
    // apart count as equal. The right side of 0 && is not evaluated, so an unknown name there is
    // no error. Text positions start at 0, count back from the end when negative, and count
    // characters, not bytes: Träger has length 6 and its g is at 3, which gives 63.
    const struct {
        const char *expression, *value;
    } cases[] = {
        // Operators and levels
        {"1+2*3", "i:7"},
        {"(1+2)*3", "i:9"},
        {"2^3^2", "d:64.0"},
        {"7/2", "d:3.5"},
        {"8/4/2", "d:1.0"},
        {"1 < 2 == 1", "i:1"},
        {"-3 + 5", "i:2"},
        {"2 - -3", "i:5"},
        {"2*-3 + 10", "i:4"},
        {"2 ^ -1", "d:0.5"},
        {"1.5e-3 + 1", "d:1.0015"},
        {"[2*{3+1}]", "i:8"},
        {"0 || 5", "i:1"},
        {"3 && 0", "i:0"},
        {"0 && nothing", "i:0"},
        {"3 != 3.0005", "i:0"},
        {"2147483647 + 1", "d:2147483648.0"},
        {"sqrt(50000*50000 + 50000*50000)", "d:70710.67811865476"},
        {"99999999999", "d:99999999999.0"},
        {"1e999 > 1e308 && 1e-999 == 0", "i:1"},
        // Names and numbers
        {"width/2", "d:150.0"},
        {"-width", "i:-300"},
        {"0x1f", "i:31"},
        {"0500+100", "i:600"},
        {"08", "i:8"},
        {"d180 == PI", "i:1"},
        {"g100*2 == PI", "i:1"},
        // Texts
        {R"("a\"b")", "s:a\"b"},
        {R"("a\tb")", "s:a\\tb"},
        {R"("ab" + 1)", "s:ab1"},
        {R"("abcabc" - "bc")", "s:abca"},
        {R"("ab" * 3)", "s:ababab"},
        {"length(\")\")", "d:1.0"},
        // Conditions and comments
        {"if 1 then 2 else 3 endif + 1", "i:3"},
        {"if width > 400 then 1 else if width > 200 then 2 else 3 endif endif", "i:2"},
        {R"(if 0 then " else " else "then" endif)", "s:then"},
        {"if(1) then 2 else 3 endif + 1", "i:3"},
        {"if(0)then(2)else(3)endif*2", "i:6"},
        {"(if 1 then 2 else 3 endif + 1) * 2", "i:6"},
        {"max(1, if 1 then 5 else 0 endif)", "i:5"},
        {"// note\n1", "i:1"},
        {"1 /* a /* b */ c */ + 1", "i:2"},
        // Functions
        {"sin(PI/2)", "d:1.0"},
        {"min(1, 1.0005)", "d:1.0005"},
        {"max(2, \"10\")", "i:2"},
        {"sum(1, 2)", "i:3"},
        {"ave(1, 2)", "i:1"},
        {"ave(1.0, 2)", "d:1.5"},
        {"n!(5)", "i:120"},
        {"n!(-7)", "i:0"},
        {"n!(13)", "d:6227020800.0"},
        {"round(-2.5)", "d:-3.0"},
        {"round(8, 5)", "d:10.0"},
        {"imp(1, 1, 2)", "d:38.1"},
        {"vwu(2, \"FT\")", "d:609.6"},
        {R"(match("abc", "A*"))", "i:0"},
        {R"(match("abc", "A*", 1))", "i:1"},
        {R"(length("ab", 123))", "d:5.0"},
        {R"(mid("abcdef", 2, 3))", "s:cde"},
        {R"(getat("abc", -1))", "s:c"},
        {R"(getat("Träger", 2) + mid("Träger", 3, 2) + setat("Träger", -4, "ö"))", "s:ägeTröger"},
        {R"(length("Träger") * 10 + find("Träger", "g"))", "d:63.0"},
        {R"(setat("abc", 0, "X"))", "s:Xbc"},
        {"string(2.0, 2)", "s:2.00"},
        {"string(1/3, 0, 4)", "s:0.3333"},
        {"and(6, 3)", "i:2"},
        {"-(1+2) * 2 - -double(1)", "d:-5.0"},
        // Errors are told, and evaluation goes on with 0
        {"1/0", "d:0.0 2:1/0;"},
        {"5mm", "d:0.0 8:5mm;"},
        {"foo(1) + 2", "d:2.0 16:foo;"},
        {"sin(1, 2)", "d:0.0 128:sin;"},
        {"*2", "d:0.0 256:*2;256:*2;"},
        {"f(1) 2", "d:0.0 256:f(1) 2;256:f(1) 2;"},
        {"(1", "d:0.0 256:(1;256:(1;"},
        {"2*", "d:0.0"},
        {"\"a", "d:0.0 256:\"a;256:\"a;"},
        {"if 0 then 1 endif", "d:0.0 256:if 0 then 1 endif;8:if 0 then 1 endif;"},
    };
    for (const auto& [expression, expected] : cases) EXPECT_EQ(value(expression), expected) << expression;

    toolTypedValue_c alone(0.0);
    eqParse("1.5 * 2", nullptr)->Evaluate(&alone);
    EXPECT_EQ(alone, 3.0) << "numbers need no context";
}

TEST(Expressions, EndInAValueOrAnErrorWhateverIsTyped) {
    const std::string pieces[] = {"(",  ")",  "[", "}",    "\"",   "\\", "if ",   " then ", " else ", " endif",   "/*", "*/",
                                  "//", "1",  ".", "e",    "-",    "+",  "*",     "/",      "^",      "<",        "=",  "!",
                                  "&&", "||", ",", "sin(", "mid(", "PI", "width", " ",      "\n",     "\xC3\xA4", "0x", "d9"};
    // The fixed seed makes the same 3000 texts in each run, so a failure can be repeated. Nothing
    // is compared: the test passes if parsing and evaluation come to an end.
    std::mt19937 random(7);
    for (int i = 0; i < 3000; ++i) {
        std::string text;
        for (int length = random() % 25; length > 0; --length) text += pieces[random() % std::size(pieces)];
        value(text);
    }
    // With 20000 openings in a row, a parser that recursed without a limit would run out of stack.
    for (const char* piece : {"(", "(1+", "-", "a(", "if 1 then ", "1+", "[(", "/*"}) {
        std::string text;
        for (int n = 0; n < 20000; ++n) text += piece;
        value(text);
    }
}

TEST(Expressions, AreKeptByTheirText) {
    const auto factory = eqCreateFactory(10);
    eqEquation_c* held = factory->GetEquation("width + 0", &info);
    // The text alone is the key: the same equation comes back although no context is given this
    // time. Each GetEquation needs its own release, which also sets the caller's pointer to null,
    // so held stays valid after again is released.
    eqEquation_c* again = factory->GetEquation("width + 0", nullptr);
    EXPECT_EQ(held, again);
    EXPECT_TRUE(factory->ReleaseEquation(again));
    EXPECT_EQ(again, nullptr);
    for (int i = 0; i < 40; ++i) {
        // Counting from 1 keeps "width + 0" out of these texts, so held is not asked for again in
        // the loop.
        eqEquation_c* other = factory->GetEquation(("width + " + std::to_string(i + 1)).c_str(), &info);
        factory->ReleaseEquation(other);
    }
    toolTypedValue_c result;
    held->Evaluate(&result, 5);
    EXPECT_EQ(result, 5) << "one that is held outlives the others";
    // Made outside the factory with a text the factory also holds. The release has to go by the
    // pointer, not by the text, or it would give up held, which is released after it.
    eqEquation_c* own = eq_equation_create("width + 0", &info);
    EXPECT_TRUE(factory->ReleaseEquation(own)) << "deleted, though the factory holds another one of this text";
    EXPECT_TRUE(factory->ReleaseEquation(held));
}

TEST(Expressions, FindTheNewestFunctionAndKeepConstants) {
    eqFunctionStore_ci store;
    store.AddFunction("sin", 0, 0, [](toolTypedValue_c* result, int, const toolTypedValue_c*, intptr_t) { return result->SetInt(7); });
    toolTypedValue_c result;
    int code = 0;
    EXPECT_TRUE(store.CallFunction(&result, "sin", 0, nullptr, &code, 0) && result == 7);
    // Removing takes away only the added sin that gives 7. The next call without arguments reaches
    // the built-in one, which refuses that count.
    EXPECT_TRUE(store.RemoveFunction("sin"));
    EXPECT_FALSE(store.CallFunction(&result, "sin", 0, nullptr, &code, 0));
    EXPECT_EQ(code, EQ_ERROR_ARGUMENT_COUNT) << "the built-in one is back";

    eqConstantStore_c* handle = eq_constant_store_create();
    // A name that is taken, as PI is from the start, is refused until it is removed. Names are
    // case sensitive and may not be empty, a null text is stored as a string, and deleting clears
    // the handle so that a second call does no harm.
    EXPECT_FALSE(eq_constant_store_add_double(handle, "PI", 3));
    EXPECT_TRUE(eq_constant_store_remove(handle, "PI") && eq_constant_store_add_string(handle, "PI", nullptr));
    EXPECT_TRUE(eq_constant_store_get_value(handle, "PI", &result) && result.GetType() == toolTypedValue_c::String);
    EXPECT_FALSE(eq_constant_store_add_int(handle, "", 1) || eq_constant_store_get_value(handle, "pi", &result));
    EXPECT_TRUE(eq_constant_store_delete(&handle) && !handle && eq_constant_store_delete(&handle));
}

TEST(TypedValue, ChoosesTheFormOfItsResults) {
    using Value = toolTypedValue_c;
    EXPECT_EQ((Value(7) += 0.5).AsDouble(), 7.5);
    EXPECT_EQ((Value("a") += 0.5).AsString(), "a0.500");
    // Unlike the / of an expression, where 7/2 is 3.5, the assigning form keeps an integer an
    // integer. Applied to a text it leaves the first half.
    EXPECT_EQ((Value(7) /= 2).AsInt(), 3);
    EXPECT_EQ((Value("abcdef") /= 2).AsString(), "abc");
    EXPECT_EQ(Value(-2147483647 - 1) / -1, 2147483648.0) << "no trap";
    EXPECT_EQ(Value(5) / 0, 0);
    // Two texts compare as text, so "10" is before "9", but a text and a number compare as
    // numbers. Between numbers, 0.0005 is within the tolerance and 0.002 is not.
    EXPECT_TRUE(Value("10") < "9" && Value("10") == 10 && Value(1) == 1.0005 && Value(1) < 1.002);
    EXPECT_EQ(Value(1e10).AsInt(), -2147483647 - 1);
    EXPECT_EQ(Value("0x1F").AsInt(), 31);
    EXPECT_TRUE(Value("").IsTrue() && Value(DString_c()).IsFalse() && !(Value(1) && 0.0005) && (Value(0.0005) && Value(1)));
    int number = 3;
    // A value with a fraction is refused and the caller's variable is left as it was.
    EXPECT_FALSE(Value(2.5).GetInt(number));
    EXPECT_EQ(number, 3);
}
