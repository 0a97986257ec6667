/*
 * Turns a formula text into a tree once and then computes its value as often as wanted, with names
 * and functions supplied by the caller. Parse lets Parser_c descend through the operator levels to
 * single values; a syntax error is thrown inside and comes out as text. Evaluate lets Run_c walk
 * the tree. Values are numbers or texts, and Number and Text convert between them wherever an
 * operation needs the other kind. An unknown name does not stop the evaluation: it counts as 0,
 * and the first one is reported.
 */
#include "expression/expression.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <charconv>
#include <cmath>
#include <numbers>

#include "fundora/log.h"
#include "fundora/text_order.h"

namespace expression {
namespace {

using Arguments_t = std::span<const Value_t* const>;

double toRadians(double degrees) { return degrees * (std::numbers::pi / 180); }
double toDegrees(double radians) { return radians * (180 / std::numbers::pi); }
// The clamp keeps a rounding error such as 1.0000000001 from giving NaN.
double asin(double x) { return std::asin(std::clamp(x, -1.0, 1.0)); }
double acos(double x) { return std::acos(std::clamp(x, -1.0, 1.0)); }

// In UTF-8 the bytes after the first of a character have the form 10xxxxxx; all others begin one.
bool beginsCharacter(char c) { return (static_cast<unsigned char>(c) & 0xC0) != 0x80; }

// For "äb", 3 bytes long, and 1 character the loop passes "ä" with both its bytes and stops at
// "b", so the answer is 2. Zero or less gives 0, a fraction is cut off (1.5 counts as 1), and too
// large a number gives the whole length.
size_t bytesOf(std::string_view text, double characters) {  // that the first so many take
    size_t at = 0;
    for (; at < text.size(); ++at)
        if (beginsCharacter(text[at]) && characters-- < 1) break;
    return at;
}

// Positions count from 0: mid("abcd", 1, 2) is "bc". A start behind the end leaves an empty rest,
// since bytesOf does not exceed the length and substr therefore cannot throw.
std::string mid(const std::string& text, double from, double count) {
    const std::string_view rest = std::string_view(text).substr(bytesOf(text, from));
    return std::string(rest.substr(0, bytesOf(rest, count)));
}

// Inches in millimetres: imp(6), imp(3, 4) a fraction, imp(6, 3, 4) with whole inches, imp(1, 6, 3, 4) with feet
Value_t inches(Arguments_t a) {
    const size_t count = a.size();
    if (count == 1) return Number(*a[0]) * 25.4;
    // Arguments are read from the end: denominator, numerator, whole inches, feet. imp(1, 6, 3, 4)
    // is (12 + 6 + 0.75) * 25.4 = 476.25. A denominator of almost 0 drops the fraction instead of
    // dividing by it.
    const double below = Number(*a[count - 1]), fraction = std::fabs(below) > 0.001 ? Number(*a[count - 2]) / below : 0;
    const double whole = count > 2 ? Number(*a[count - 3]) : 0, feet = count > 3 ? Number(*a[0]) : 0;
    return (feet * 12 + whole + fraction) * 25.4;
}

// Each entry has either `math` or `call`; `degrees` may only accompany `math`. Run_c relies on
// this: it uses `call` whenever `math` is null.
struct BuiltIn_s {
    std::string_view name;
    size_t least, most;            // arguments
    double (*math)(double);        // of one number,
    double (*degrees)(double);     // the same with angles in degrees where that differs,
    Value_t (*call)(Arguments_t);  // or of any values
};
constexpr size_t any = static_cast<size_t>(-1);
const BuiltIn_s builtIns[] = {
    {"double", 1, 1, [](double x) { return x; }, nullptr, nullptr},
    {"int", 1, 1, [](double x) { return std::trunc(x); }, nullptr, nullptr},
    {"fabs", 1, 1, [](double x) { return std::fabs(x); }, nullptr, nullptr},
    {"abs", 1, 1, [](double x) { return std::fabs(x); }, nullptr, nullptr},
    {"sqrt", 1, 1, [](double x) { return x > 0 ? std::sqrt(x) : 0; }, nullptr, nullptr},
    {"floor", 1, 1, [](double x) { return std::floor(x); }, nullptr, nullptr},
    {"ceil", 1, 1, [](double x) { return std::ceil(x); }, nullptr, nullptr},
    {"sin", 1, 1, [](double x) { return std::sin(x); }, [](double x) { return std::sin(toRadians(x)); }, nullptr},
    {"cos", 1, 1, [](double x) { return std::cos(x); }, [](double x) { return std::cos(toRadians(x)); }, nullptr},
    {"tan", 1, 1, [](double x) { return std::tan(x); }, [](double x) { return std::tan(toRadians(x)); }, nullptr},
    {"asin", 1, 1, [](double x) { return asin(x); }, [](double x) { return toDegrees(asin(x)); }, nullptr},
    {"acos", 1, 1, [](double x) { return acos(x); }, [](double x) { return toDegrees(acos(x)); }, nullptr},
    {"atan", 1, 1, [](double x) { return std::atan(x); }, [](double x) { return toDegrees(std::atan(x)); }, nullptr},
    {"string", 1, 1, nullptr, nullptr, [](Arguments_t a) -> Value_t { return Text(*a[0]); }},
    {"length", 1, 1, nullptr, nullptr,
     [](Arguments_t a) -> Value_t { return static_cast<double>(std::ranges::count_if(Text(*a[0]), beginsCharacter)); }},
    {"mid", 2, 3, nullptr, nullptr,
     [](Arguments_t a) -> Value_t { return mid(Text(*a[0]), Number(*a[1]), a.size() == 3 ? Number(*a[2]) : 1e9); }},
    {"match", 2, 2, nullptr, nullptr,
     [](Arguments_t a) -> Value_t {
         const auto *text = std::get_if<std::string>(a[0]), *pattern = std::get_if<std::string>(a[1]);
         return static_cast<double>(tools::MatchesPattern(text ? *text : Text(*a[0]), pattern ? *pattern : Text(*a[1])));
     }},
    {"round", 1, 2, nullptr, nullptr,
     [](Arguments_t a) -> Value_t {
         // Rounds to a multiple of the step: round(7.3, 0.5) is round(14.6) * 0.5 = 7.5. The sign
         // of the step does not matter, and a step of 0 leaves the number as it is.
         const double x = Number(*a[0]), step = a.size() == 2 ? std::fabs(Number(*a[1])) : 1;
         return step > 0 ? std::round(x / step) * step : x;
     }},
    {"imp", 1, 4, nullptr, nullptr, inches},
    {"min", 1, any, nullptr, nullptr,
     [](Arguments_t a) -> Value_t {
         // The first argument exists because the table demands at least one.
         double best = Number(*a[0]);
         for (const Value_t* value : a) best = std::min(best, Number(*value));
         return best;
     }},
    {"max", 1, any, nullptr, nullptr,
     [](Arguments_t a) -> Value_t {
         double best = Number(*a[0]);
         for (const Value_t* value : a) best = std::max(best, Number(*value));
         return best;
     }},
};

// The order counts: Combine takes everything from Add onwards as arithmetic and the rest as
// comparisons. Or and And do not get that far, as Chain settles them.
enum Operator_e { Or, And, Equal, Different, LessEqual, GreaterEqual, Less, Greater, Add, Subtract, Multiply, Divide };
struct OperatorSign_s {
    std::string_view sign;
    Operator_e operation;
};
// Within a level the first sign that fits is taken, so "<=" must stand before "<"; otherwise
// "a<=b" would be split after "<" and fail at "=". A new operator goes into the level of its
// strength.
const std::vector<OperatorSign_s> operatorLevels[] = {
    // the loosest first
    {{"||", Or}},
    {{"&&", And}},
    {{"==", Equal}, {"!=", Different}, {"<=", LessEqual}, {">=", GreaterEqual}, {"<", Less}, {">", Greater}},
    {{"+", Add}, {"-", Subtract}},
    {{"*", Multiply}, {"/", Divide}},
};

// `kind` decides which of the other fields mean anything. A chain has one operator fewer than
// children: "1+2-3" has three children and the operators Add and Subtract.
struct Node_s {
    enum Kind_e { Constant, Name, Call, Function, If, Negative, Chain } kind = Constant;
    Value_t value;                     // of a constant
    std::string name;                  // of a name or of the caller's function
    double (*math)(double) = nullptr;  // of a built-in function of one number
    Value_t (*call)(Arguments_t) = nullptr;
    std::vector<Node_s> children;       // arguments; condition and both values; the links of a chain of equally strong operators
    std::vector<Operator_e> operators;  // of a chain: each stands before the child with the next number
    std::vector<Value_t> constants;     // the arguments of the caller's function when all are constant
};

bool isSpace(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }
bool isDigit(char c) { return c >= '0' && c <= '9'; }
// Every byte from 0x80 up counts as a letter, so names may hold any characters beyond ASCII in
// UTF-8.
bool beginsName(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || static_cast<unsigned char>(c) >= 0x80; }

struct SyntaxError_s {
    std::string text;
};

class Parser_c {
public:
    Parser_c(std::string_view text, Angles_e angles) : text(text), angles(angles) {}

    Node_s Whole() {
        // A leading "=" is optional. What remains after the expression is an error: "1 2" fails at
        // character 3.
        take("=");
        Node_s result = Operators(0);
        skipSpace();
        if (at < text.size()) fail("unexpected text");
        return result;
    }

private:
    // The position counts bytes from 1, so it runs ahead of the visible characters after an "ä".
    [[noreturn]] void fail(const std::string& what) { throw SyntaxError_s{what + " at character " + std::to_string(at + 1)}; }

    void skipSpace() {
        while (at < text.size() && isSpace(text[at])) ++at;
    }
    // Space is skipped even when the sign is not there; apart from that, a failed attempt leaves
    // the position alone.
    bool take(std::string_view sign) {
        skipSpace();
        if (!text.substr(at).starts_with(sign)) return false;
        at += sign.size();
        return true;
    }
    bool takeWord(std::string_view word) {
        skipSpace();
        const size_t end = at + word.size();
        // The word must end here: "iffy" is a name and does not begin with the keyword "if".
        if (!text.substr(at).starts_with(word) || (end < text.size() && (beginsName(text[end]) || isDigit(text[end])))) return false;
        at = end;
        return true;
    }
    void expect(std::string_view sign) {
        if (!take(sign)) fail("'" + std::string(sign) + "' expected");
    }
    void expectWord(std::string_view word) {
        if (!takeWord(word)) fail("'" + std::string(word) + "' expected");
    }

    // One node for a whole chain, so that a filter over thousands of names is as flat as its text.
    Node_s Operators(size_t level) {
        // Below the strongest level come the single values. In "1+2*3" the level of "+" asks the
        // level of "*" for its right side and gets 2*3 as one node.
        if (level == std::size(operatorLevels)) return Sign();
        Node_s first = Operators(level + 1);
        Node_s chain;
        for (;;) {
            const auto& signs = operatorLevels[level];
            const auto found = std::ranges::find_if(signs, [&](const OperatorSign_s& o) { return take(o.sign); });
            if (found == signs.end()) break;
            // The first operand moves into the chain only once an operator follows; a lone operand
            // is returned as it is, without a chain around it.
            if (chain.children.empty()) {
                chain.kind = Node_s::Chain;
                chain.children.push_back(std::move(first));
            }
            chain.operators.push_back(found->operation);
            // The right side comes from the next stronger level, so equally strong operators stay
            // in this chain and are computed from the left: 8-3-2 is 3, not 7.
            chain.children.push_back(Operators(level + 1));
        }
        return chain.children.empty() ? first : chain;
    }

    Node_s Sign() {
        // Brackets, arguments, the parts of an "if" and repeated minus signs all pass through
        // here, so this one counter limits every kind of nesting. It need not be lowered on
        // failure, because the exception ends the parser's work.
        if (++depth > 200) fail("too deeply nested");  // outside texts must not exhaust the stack
        Node_s result;
        if (take("-")) {
            result.kind = Node_s::Negative;
            // The minus binds more strongly than any operator: -2*3 is (-2)*3. Calling itself
            // allows "--2".
            result.children.push_back(Sign());
        } else {
            result = Primary();
        }
        --depth;
        return result;
    }

    Node_s Primary() {
        skipSpace();
        if (at == text.size()) fail("the expression ends too early");
        Node_s node;
        if (take("(")) {
            node = Operators(0);
            expect(")");
        } else if (text[at] == '"') {
            node.value = QuotedText();
        } else if (isDigit(text[at]) || text[at] == '.') {
            double number = 0;
            // Independent of the locale: the decimal sign is a point. Exponents are accepted, so
            // "1e3" is 1000, while a number too large for a double, such as "1e999", is an error.
            const auto [end, error] = std::from_chars(text.data() + at, text.data() + text.size(), number);
            if (error != std::errc()) fail("no number");
            at = static_cast<size_t>(end - text.data());
            node.value = number;
        } else if (!beginsName(text[at])) {
            fail("unexpected '" + std::string(1, text[at]) + "'");
        } else if (takeWord("if")) {
            node.kind = Node_s::If;
            // The parts need no brackets: "then", "else" and "endif" are no operator signs, so
            // each chain ends there by itself. The "else" part is obligatory, so an "if" has a
            // value in both cases.
            node.children.push_back(Operators(0));
            expectWord("then");
            node.children.push_back(Operators(0));
            expectWord("else");
            node.children.push_back(Operators(0));
            expectWord("endif");
        } else {
            // Dots belong to a name, so "a.b" is one name and reaches the caller undivided.
            const size_t first = at;
            while (at < text.size() && (beginsName(text[at]) || isDigit(text[at]) || text[at] == '.')) ++at;
            node.kind = Node_s::Name;
            node.name = text.substr(first, at - first);
            if (take("(")) Arguments(node);
        }
        return node;
    }

    std::string QuotedText() {
        std::string result;
        for (++at; at < text.size() && text[at] != '"'; ++at) {
            // Only \" is an escape. Any other backslash stays in the text, so "C:\dir" needs no
            // doubling.
            if (text[at] == '\\' && text.substr(at + 1).starts_with('"')) ++at;
            result += text[at];
        }
        if (at == text.size()) fail("the text has no end");
        ++at;
        // A text of exactly three pilcrow signs stands for the empty text.
        return result == "\u00b6\u00b6\u00b6" ? std::string() : result;
    }

    void Arguments(Node_s& node) {
        if (!take(")")) {
            do node.children.push_back(Operators(0));
            while (take(","));
            expect(")");
        }
        const size_t count = node.children.size();
        // Name and number of arguments must both fit. A built-in name with another count, such as
        // sqrt(1, 2), is no syntax error but becomes a function of the caller.
        const auto* builtIn = std::ranges::find_if(
            builtIns, [&](const BuiltIn_s& known) { return known.name == node.name && count >= known.least && count <= known.most; });
        if (builtIn != std::end(builtIns)) {
            node.kind = Node_s::Function;
            // The choice between degrees and radians is made here once; the tree carries the right
            // function and evaluation knows nothing of angles.
            node.math = angles == Degrees && builtIn->degrees ? builtIn->degrees : builtIn->math;
            node.call = builtIn->call;
            return;
        }
        node.kind = Node_s::Call;
        // Saves building the same arguments at each evaluation. A negative number does not count
        // as constant, because "-1" is a Negative node with a child.
        if (std::ranges::all_of(node.children, [](const Node_s& child) { return child.kind == Node_s::Constant; }))
            for (const Node_s& child : node.children) node.constants.push_back(child.value);
    }

    std::string_view text;
    Angles_e angles;
    size_t at = 0;
    int depth = 0;
};

class Run_c {
public:
    Run_c(Names_i* names, std::string& unknown) : names(names), unknown(unknown) {}
    bool isImpossible = false;

    // The value of a node: a constant itself, everything else in `place`.
    const Value_t& Value(const Node_s& node, Value_t& place) {
        // The result refers to the tree or to `place`, so the caller must keep both alive while
        // using it. This spares copying constant texts.
        switch (node.kind) {
            case Node_s::Constant: return node.value;
            case Node_s::Name: {
                // The caller's names come first, so it can define a PI or e of its own; the
                // built-in constants only fill gaps.
                std::optional<Value_t> value = names ? names->Get(node.name) : std::nullopt;
                if (!value) value = FindConstant(node.name);
                return place = value ? *std::move(value) : Miss(node.name);
            }
            case Node_s::Call: {
                std::vector<Value_t> made;
                if (node.constants.empty())
                    for (const Node_s& child : node.children) {
                        Value_t argument;
                        made.push_back(Value(child, argument));
                    }
                std::optional<Value_t> value;
                // `made` is empty when the constants are ready or when there are no arguments at
                // all; in the second case `constants` is empty too, so the choice is right for
                // both.
                if (names) value = names->Call(node.name, made.empty() ? node.constants : made);
                return place = value ? *std::move(value) : Miss(node.name);
            }
            case Node_s::Function: {
                if (node.math) {
                    const double x = Real(node.children[0]);
                    // The function itself answers 0 for a negative number; the flag lets the
                    // caller tell this from a true 0.
                    isImpossible |= x < 0 && node.name == "sqrt";
                    return place = node.math(x);
                }
                const size_t count = node.children.size();
                // Up to three arguments, enough for most built-ins, do without vectors. Each needs
                // a place of its own, since its value may live there until the call is over.
                std::array<Value_t, 3> few;
                std::array<const Value_t*, 3> fewArguments;
                if (count <= few.size()) {
                    for (size_t i = 0; i < count; i++) fewArguments[i] = &Value(node.children[i], few[i]);
                    return place = node.call({fewArguments.data(), count});
                }
                std::vector<Value_t> many(count);
                std::vector<const Value_t*> arguments(count);
                for (size_t i = 0; i < count; i++) arguments[i] = &Value(node.children[i], many[i]);
                return place = node.call(arguments);
            }
            // Only the chosen part is evaluated: an unknown name or a division by 0 in the other
            // one goes unnoticed. This makes "if x != 0 then 1 / x else 0 endif" work.
            case Node_s::If: return Value(node.children[IsTrue(node.children[0]) ? 1 : 2], place);
            case Node_s::Negative: return place = -Real(node.children[0]);
            case Node_s::Chain: return Chain(node, place);
        }
        return place = 0.0;
    }

private:
    double Real(const Node_s& node) {
        Value_t place;
        return Number(Value(node, place));
    }
    bool IsTrue(const Node_s& node) { return Real(node) != 0; }

    Value_t Miss(const std::string& name) {
        // Keeps the first miss only; later ones do not replace it.
        if (unknown.empty()) unknown = name;
        return 0.0;
    }

    const Value_t& Chain(const Node_s& node, Value_t& place) {
        // Or and And each have a level to themselves, so the first operator speaks for the whole
        // chain. The first child that settles the result ends the loop: in "1 || x" the 1 is true,
        // the answer is 1 and x is not evaluated. The result is 1 or 0, not the value of a child.
        if (const Operator_e first = node.operators[0]; first == Or || first == And) {
            for (const Node_s& child : node.children)
                if (IsTrue(child) == (first == Or)) return place = static_cast<double>(first == Or);
            return place = static_cast<double>(first == And);
        }
        Value_t left, right;
        const Value_t* a = &Value(node.children[0], left);
        // Computes from the left: for 8-3-2 `left` becomes 5 and then 3. `a` may point into the
        // tree at first and moves to `left` after the first step; Combine returns a new value, so
        // assigning it to `left` does not disturb its own operand.
        for (size_t i = 0; i < node.operators.size(); i++) {
            left = Combine(*a, node.operators[i], Value(node.children[i + 1], right));
            a = &left;
        }
        return place = std::move(left);
    }

    Value_t Combine(const Value_t& a, Operator_e operation, const Value_t& b) {
        const auto *textA = std::get_if<std::string>(&a), *textB = std::get_if<std::string>(&b);
        constexpr size_t longestText = 1'000'000;  // formulas that double each other's texts fill the memory in forty steps
        // One text is enough to turn "+" into joining, and the order shows: 1 + 2 + "a" is "3a",
        // but "a" + 1 + 2 is "a12".
        if (operation == Add && (textA || textB)) return (Text(a) + Text(b)).substr(0, longestText);
        if (operation >= Add) {
            const double x = Number(a), y = Number(b);
            if (operation == Add) return x + y;
            if (operation == Subtract) return x - y;
            if (operation == Multiply) return x * y;
            // A division by 0 gives 0 and raises the flag, so no infinity arises from it.
            isImpossible |= y == 0;
            return y != 0 ? x / y : 0;
        }
        // Two texts are compared byte by byte, anything else as numbers: "10" < "9" is true, but
        // "10" < 9 is false.
        const double difference = textA && textB ? textA->compare(*textB) : Number(a) - Number(b);
        switch (operation) {
            case Equal: return static_cast<double>(difference == 0);
            case Different: return static_cast<double>(difference != 0);
            case Less: return static_cast<double>(difference < 0);
            case LessEqual: return static_cast<double>(difference <= 0);
            case Greater: return static_cast<double>(difference > 0);
            default: return static_cast<double>(difference >= 0);
        }
    }

    Names_i* names;
    std::string& unknown;
};

// Names come in the order of their first appearance, without repeats. Both parts of an "if" are
// searched, so the list may hold names that an evaluation does not ask for. The lambda receives
// itself as an argument because it cannot call itself by name.
std::vector<std::string> namesIn(const Node_s& root, Node_s::Kind_e kind) {
    std::vector<std::string> names;
    const auto collect = [&](const auto& self, const Node_s& node) -> void {
        if (node.kind == kind && std::ranges::find(names, node.name) == names.end()) names.push_back(node.name);
        for (const Node_s& child : node.children) self(self, child);
    };
    collect(collect, root);
    return names;
}

constexpr std::pair<std::string_view, double> constants[] = {{"PI", std::numbers::pi}, {"e", std::numbers::e}};

}  // namespace

// `isReported` is mutable so that the const Evaluate can set it, and atomic so that its exchange
// lets just one caller write the warning.
struct Expression_c::Program_s {
    Node_s root;
    std::string text;
    mutable std::atomic<bool> isReported = false;
};

// Reads a text as far as it is a number: " +12 mm" gives 12 and "abc" gives 0. The plus is skipped
// by hand because from_chars does not accept one. Texts such as "inf" or "nan" also give 0.
double Number(const Value_t& value) {
    if (const double* number = std::get_if<double>(&value)) return *number;
    const std::string& text = std::get<std::string>(value);
    const char *begin = text.data(), *end = begin + text.size();
    while (begin < end && isSpace(*begin)) ++begin;
    if (begin < end && *begin == '+') ++begin;
    double number = 0;
    std::from_chars(begin, end, number);
    return std::isfinite(number) ? number : 0;
}

std::string Text(const Value_t& value) {
    if (const std::string* text = std::get_if<std::string>(&value)) return *text;
    char buffer[32];
    // 15 significant digits hide binary rounding: 0.1 + 0.2 becomes "0.3". Large numbers get an
    // exponent, as in "1e+20".
    const double number = std::get<double>(value) + 0.0;  // no -0
    return {buffer, std::to_chars(buffer, buffer + sizeof buffer, number, std::chars_format::general, 15).ptr};
}

std::optional<Expression_c> Expression_c::Parse(std::string_view text, std::string* error, Angles_e angles) {
    try {
        auto program = std::make_shared<Program_s>();
        program->root = Parser_c(text, angles).Whole();
        program->text = text;
        Expression_c result;
        result.program = std::move(program);
        return result;
    } catch (const SyntaxError_s& e) {
        // `error` is written on failure only; after a success it keeps what it held.
        if (error) *error = e.text;
        return {};
    }
}

Value_t Expression_c::Evaluate(Names_i* names, std::string* unknown, bool* isImpossible) const {
    std::string missing;
    Value_t place;
    Run_c run(names, missing);
    // Copied, since the reference may point to `place`, which ends with this function.
    Value_t result = run.Value(program->root, place);
    if (isImpossible) *isImpossible = run.isImpossible;
    if (missing.empty()) return result;
    // A caller that passes `unknown` gets the name and nothing is logged; otherwise the warning
    // appears once per parsed expression, however often it is evaluated. `unknown` stays untouched
    // when nothing was missing.
    if (unknown)
        *unknown = std::move(missing);
    else if (!program->isReported.exchange(true))
        logPrintf(2, "Warning: \"%s\" is unknown in the expression %s\n", missing.c_str(), program->text.c_str());
    return result;
}

std::vector<std::string> Expression_c::GetNames() const { return namesIn(program->root, Node_s::Name); }
std::vector<std::string> Expression_c::GetCalls() const { return namesIn(program->root, Node_s::Call); }

std::optional<double> FindConstant(std::string_view name) {
    const auto* found = std::ranges::find(constants, name, &std::pair<std::string_view, double>::first);
    return found == std::end(constants) ? std::nullopt : std::optional(found->second);
}

// Covers constants, keywords and built-in functions, the last by name alone, whatever the number
// of arguments. The comparison respects case: "PI" is reserved, "pi" is not.
bool IsReservedName(std::string_view name) {
    static constexpr std::string_view keywords[] = {"if", "then", "else", "endif"};
    return FindConstant(name) || std::ranges::find(keywords, name) != std::end(keywords) ||
           std::ranges::find(builtIns, name, &BuiltIn_s::name) != std::end(builtIns);
}

}  // namespace expression
