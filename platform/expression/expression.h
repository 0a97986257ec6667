#pragma once

// The expression language of filters, component formulas, rebar shape rules and parametric profiles. Parsed once, then fast.
//
//   numbers, texts in double quotes, names, function calls; -x; * /; + -; == != < <= > >=; &&; ||; parentheses;
//   if (a) then (b) else (c) endif
//
// - Operators bind in this order, equal ones from left to right. && and || stop as soon as the answer is known.
// - Two texts compare as texts, everything else as numbers; a text counts as the number it begins with, or 0. + joins when one side is a
// text.
// - In texts \" stands for a quote; the text of three pilcrow signs is the empty one.
// - Dividing by 0 and roots of negative numbers give 0.
// - Functions: match(text, pattern) regardless of case with * ? […], double int string fabs abs sqrt sin cos tan asin acos atan min max
//   round(x, step = 1) floor ceil length(text) mid(text, from 0, count), imp(feet, inches, 3, 4) in millimetres, of which the last one to
//   three may stand alone: imp(6) imp(3, 4) imp(6, 3, 4); besides them those that the caller's Names_i answers.
// - A leading "=" is left out.

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace expression {

using Value_t = std::variant<double, std::string>;

double Number(const Value_t&);
std::string Text(const Value_t&);  // numbers in their shortest form, at most 15 digits

class Names_i {  // what an expression may speak of
public:
    virtual ~Names_i() = default;
    virtual std::optional<Value_t> Get(const std::string& /*name*/) { return {}; }  // before the constants PI and e
    virtual std::optional<Value_t> Call(const std::string& /*function*/, std::span<const Value_t>) {
        return {};
    }  // behind the built-in ones
};

enum Angles_e { Radians, Degrees };

class Expression_c {  // parsed once; copies share the tree
public:
    static std::optional<Expression_c> Parse(std::string_view text, std::string* error = nullptr, Angles_e angles = Radians);

    // An unknown name or function counts 0; `unknown` takes the first of them. Without it the session log gets a line, once for each
    // expression. `isImpossible`: it divides by 0, or takes the root of a negative number.
    Value_t Evaluate(Names_i* names = nullptr, std::string* unknown = nullptr, bool* isImpossible = nullptr) const;
    std::vector<std::string> GetNames() const;  // the names that it reads, each once, in the order of the text
    std::vector<std::string> GetCalls() const;  // the same of functions that are not built in, or not with so many arguments

    struct Program_s;

private:
    std::shared_ptr<const Program_s> program;
};

std::optional<double> FindConstant(std::string_view name);
bool IsReservedName(std::string_view name);  // a keyword, function or constant of the language: no name for a parameter

}  // namespace expression
