/*
 * Parses expressions, evaluates them against the names of a made-up bar and compares the results
 * as text. Bar_c supplies values and one function of its own; an empty answer means that it does
 * not know the name. The second test covers what the parser refuses, very long input and names
 * without a value.
 */
#include "expression/expression.h"

#include <gtest/gtest.h>

using expression::Expression_c;
using expression::Value_t;

namespace {

struct Bar_c : expression::Names_i {
    std::optional<Value_t> Get(const std::string& name) override {
        if (name == "L1") return 250.0;
        if (name == "profile") return "HEA300";
        return {};
    }
    std::optional<Value_t> Call(const std::string& function, std::span<const Value_t> arguments) override {
        // Reads the second argument without a check, so a call needs at least two.
        if (function == "fContPro") return expression::Text(arguments[1]) + "!";
        return {};
    }
};

}  // namespace

TEST(Expression, TableOfValues) {
    Bar_c bar;
    // Two texts compare as text, so "10" is less than "9", but against the number 9 it counts as
    // 10. The inches 6, 3/4, 6 3/4 and 1 foot 6 3/4 add up to 32.25, times 25.4 is 819.15.
    const std::pair<const char*, const char*> cases[] = {
        {"1 + 2 * 3 - 4 / 2", "5"},
        {"-(2 - 5) * -2", "-6"},
        {"2 - 3 - 4", "-5"},
        {"L1/2 + max(1, 7, 3)", "132"},
        {"profile == \"HEA300\" && L1 > 200 || 1/0", "1"},
        {"0 && 0 || 1 && 1", "1"},
        {"\"10\" < \"9\"", "1"},
        {"\"10\" < 9", "0"},
        {"match(profile, \"hea*\") + match(\"\", \"\u00b6\u00b6\u00b6\")", "2"},
        {"if (L1 >= 250) then (if L1 == 1 then 2 else 3 endif) else (4) endif", "3"},
        {"round(sin(30) * 100, 5) + round(acos(0))", "140"},
        {"imp(6) + imp(3, 4) + imp(6, 3, 4) + imp(1, 6, 3, 4)", "819.15"},
        {"mid(profile, 3, 1) + \"x\"", "3x"},
        {"fContPro(\"co_part\", \"proNAME\")", "proNAME!"},
        {"mid(\"Stütze\", 2, 2) + length(\"Stütze\")", "üt6"},
        {"sqrt(-4) + length(\"abc\") + int(\"12.9kg\")", "15"},
        {"1e3 + .5", "1000.5"},
        {"=\"PL\" + L1 / 10 + \"*\" + 12", "PL25*12"},
        {"0.1 + 0.2", "0.3"},
        {"1 < 2 == 1", "1"},
        {"PI > 3.14", "1"},
        {"\"a\\\"b\\c\"", "a\"b\\c"},
        {"\"\" == \"\u00b6\u00b6\u00b6\"", "1"},
    };
    for (const auto& [text, value] : cases) {
        std::string error;
        // The table needs degrees: sin(30) * 100 gives 50 and acos(0) 90, together 140.
        const auto parsed = Expression_c::Parse(text, &error, expression::Degrees);
        ASSERT_TRUE(parsed) << text << ": " << error;
        EXPECT_EQ(expression::Text(parsed->Evaluate(&bar)), value) << text;
    }
}

TEST(Expression, RefusesWhatItCannotRead) {
    // The last two nest 100000 deep and must end in an error, not in an exhausted stack.
    for (const std::string& text :
         {std::string(), std::string("1 +"), std::string("(1"), std::string("1 2"), std::string("\"a"), std::string("f(1,"),
          std::string("if 1 then 2 endif"), std::string("a # b"), std::string(100000, '('), std::string(100000, '-')}) {
        std::string error;
        EXPECT_FALSE(Expression_c::Parse(text, &error)) << text.substr(0, 20);
        EXPECT_FALSE(error.empty());
    }
    std::string filter = "match(profile,\"x\")==1";
    // The comparison with HEA300 is the one that holds, deep inside a chain of 3001 parts.
    for (int i = 0; i < 3000; i++) filter += "||match(profile,\"HEA" + std::to_string(i) + "\")==1";
    Bar_c bar;
    EXPECT_EQ(Expression_c::Parse(filter)->Evaluate(&bar), Value_t(1.0)) << "long lists are no nesting";
    for (const char* name : {"if", "match", "PI"}) EXPECT_TRUE(expression::IsReservedName(name)) << name;
    EXPECT_FALSE(expression::IsReservedName("L1"));

    std::string unknown;
    const auto parsed = Expression_c::Parse("L1 + width * height");
    EXPECT_EQ(parsed->GetNames(), (std::vector<std::string>{"L1", "width", "height"}));
    // Without a source of names the result counts as 0, and the first unknown name is reported.
    EXPECT_EQ(expression::Number(parsed->Evaluate(nullptr, &unknown)), 0);
    EXPECT_EQ(unknown, "L1");
}
