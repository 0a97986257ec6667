#pragma once

// The expression language of filters, component formulas, rebar shape rules and parametric profiles.
//   numbers, texts in double quotes, names; + - * /, unary minus; == != < <= > >=, && ||; parentheses;
//   if (a) then (b) else (c) endif
// Two texts compare as texts, everything else as numbers; a text that is no number counts 0. Functions: match double int string fabs abs
// sqrt sin cos tan asin acos atan min max round floor ceil length mid, and those that the caller's Names_i answers.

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
std::string Text(const Value_t&);  // numbers in their shortest form

class Names_i {  // what an expression may speak of
public:
    virtual ~Names_i() = default;
    virtual std::optional<Value_t> Get(const std::string& /*name*/) { return {}; }
    virtual std::optional<Value_t> Call(const std::string& /*function*/, std::span<const Value_t>) {
        return {};
    }  // before the built-in ones
};

enum Angles_e { Radians, Degrees };

class Expression_c {  // parsed once; copies share the tree
public:
    static std::optional<Expression_c> Parse(std::string_view text, std::string* error = nullptr, Angles_e angles = Radians);

    // An unknown name or function counts 0; `unknown`, when given, takes the first of them.
    Value_t Evaluate(Names_i* names = nullptr, std::string* unknown = nullptr) const;
    std::vector<std::string> GetNames() const;  // the names that it reads, each once

    struct Node_s;

private:
    std::shared_ptr<const Node_s> root;
};

}  // namespace expression
