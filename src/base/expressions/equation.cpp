/*
 * Turns an expression's text into a tree of nodes once, then walks that tree for each evaluation.
 * The root strips comments and brackets conditions; each node then tries a condition, the operator
 * levels, a call, and at last a text, number or name, and makes child nodes of the pieces. This
 * order matters, as each step relies on the earlier ones having found nothing outside brackets. On
 * evaluation a node asks its children, down to leaves that get values from the shared context. A
 * parse error stays in its own node, so the tree around it still gives a value.
 */
#include "base/expressions/equation.h"

#include <charconv>
#include <cmath>
#include <numbers>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "fundora/text.h"

namespace {

constexpr int deepestNesting = 150;  // an expression in an expression in …; more ends as a syntax error, not on the stack's floor
constexpr size_t none = std::string_view::npos;
constexpr std::string_view blanks = " \t\r\n", separators = "&|!=><+-*/^,";

bool isBlank(char c) { return c && blanks.find(c) != none; }
bool isDigit(char c) { return c >= '0' && c <= '9'; }
bool isOneOf(char c, std::string_view set) { return c && set.find(c) != none; }
// '\0' stands for "outside the text". It is in none of the character sets, so callers can look
// past an edge without a bounds test.
char at(std::string_view text, size_t i) { return i < text.size() ? text[i] : '\0'; }
char before(std::string_view text, size_t i) { return i > 0 ? text[i - 1] : '\0'; }
// i may be at most text.size(), as substr throws beyond that. A word cut off by the end simply
// does not match.
bool isAt(std::string_view text, size_t i, std::string_view word) { return text.substr(i, word.size()) == word; }

// A quote right after a backslash does not close. The search starts behind the opening quote, so
// "" ends at once.
size_t literalEnd(std::string_view text, size_t quote) {  // its closing quote
    for (size_t i = quote + 1; i < text.size(); ++i)
        if (text[i] == '"' && text[i - 1] != '\\') return i;
    return none;
}

// "if" and "endif" as words of their own
bool opensPart(char c) { return isBlank(c) || isOneOf(c, "([{"); }
bool closesPart(char c) { return isBlank(c) || isOneOf(c, ")]}"); }

// The neighbours decide: "2*if (a)" holds the word, "gif (a)" and "iffy" do not. An operator may
// touch it in front, but not behind.
bool isIfAt(std::string_view text, size_t i) {
    return isAt(text, i, "if") && (i == 0 || opensPart(text[i - 1]) || isOneOf(text[i - 1], separators)) &&
           (i + 2 == text.size() || opensPart(text[i + 2]));
}

// Here an operator may touch it behind, as in "endif*2", but not in front. At index 0 it does not
// count, since before() gives '\0' there.
bool isEndifAt(std::string_view text, size_t i) {
    return isAt(text, i, "endif") && closesPart(before(text, i)) &&
           (i + 5 == text.size() || closesPart(text[i + 5]) || isOneOf(text[i + 5], separators));
}

// Without comments, and with each if … endif in brackets, so that no operator is looked for inside. Nothing: a literal or comment never
// ends.
std::optional<std::string> prepared(std::string_view text) {
    // "1 + if a then b else c endif * 2" becomes "1 + (if a then b else c endif) * 2", and Skips_c
    // can then jump over the condition. Only the root may run this: a second pass would add the
    // brackets again.
    std::string out;
    out.reserve(text.size() + 2);
    for (size_t i = 0; i < text.size();) {
        if (isAt(text, i, "//")) {
            // Without a newline, find gives npos; min brings that down to the last index, so i
            // lands on text.size() and the loop ends.
            i = std::min(text.find('\n', i), text.size() - 1) + 1;
        } else if (isAt(text, i, "/*")) {
            int depth = 0;
            do {
                if (i >= text.size()) return std::nullopt;
                const int step = isAt(text, i, "/*") ? 1 : isAt(text, i, "*/") ? -1 : 0;
                depth += step;
                i += step ? 2 : 1;
            } while (depth > 0);
        } else if (text[i] == '"') {
            // Literals are copied whole, so that "//" or the word if inside a text stays as
            // written.
            const size_t end = literalEnd(text, i);
            if (end == none) return std::nullopt;
            out += text.substr(i, end - i + 1);
            i = end + 1;
        } else if (isIfAt(text, i)) {
            out += "(if";
            i += 2;
        } else if (isEndifAt(text, i)) {
            out += "endif)";
            i += 5;
        } else {
            out += text[i++];
        }
    }
    return out;
}

// Where each bracket and literal of a text ends: what stands inside them is passed over.
class Skips_c {
public:
    // One stack for each kind of bracket, so a closer pairs with the latest open bracket of its
    // own kind. A closer with nothing open is ignored; an opener without a closer keeps none.
    explicit Skips_c(std::string_view text) : end(text.size(), none) {
        std::vector<size_t> open[3];
        constexpr std::string_view openers = "([{", closers = ")]}";
        for (size_t i = 0; i < text.size(); ++i) {
            if (text[i] == '"') {
                const size_t close = literalEnd(text, i);
                // Going on from the closing quote keeps brackets inside the literal out of the
                // stacks.
                if (close != none) i = end[i] = close;
            } else if (const size_t kind = openers.find(text[i]); kind != none) {
                open[kind].push_back(i);
            } else if (const size_t closed = closers.find(text[i]); closed != none && !open[closed].empty()) {
                end[open[closed].back()] = i;
                open[closed].pop_back();
            }
        }
    }
    size_t End(size_t i) const { return end[i]; }
    // The step for scans at the current level: in "(a+b)*c" Next(0) is 5, the '*', so the '+' is
    // not seen.
    size_t Next(size_t i) const { return (end[i] == none ? i : end[i]) + 1; }

private:
    std::vector<size_t> end;
};

enum class Op_e : uint8_t { None, Or, And, Equal, Unequal, Less, LessEqual, Greater, GreaterEqual, Plus, Minus, Times, Divide, Power };

// Kind None means that no operator stands here; length is how far ParseChain moves to reach the
// next operand.
struct Operator_s {
    Op_e kind = Op_e::None;
    size_t length = 0;
};
using Level_t = Operator_s (*)(std::string_view text, size_t i, size_t operand);  // the operator at i, when one of this level stands there

Operator_s doubled(std::string_view text, size_t i, char c, Op_e kind) {
    return text[i] == c && at(text, i + 1) == c ? Operator_s{kind, 2} : Operator_s{};
}

Operator_s orOperator(std::string_view text, size_t i, size_t) { return doubled(text, i, '|', Op_e::Or); }
Operator_s andOperator(std::string_view text, size_t i, size_t) { return doubled(text, i, '&', Op_e::And); }

// A single '=' is no operator. "<=" is left to relation, since its first character is neither '='
// nor '!'.
Operator_s equality(std::string_view text, size_t i, size_t) {
    if (at(text, i + 1) != '=' || (text[i] != '=' && text[i] != '!')) return {};
    return {text[i] == '=' ? Op_e::Equal : Op_e::Unequal, 2};
}

Operator_s relation(std::string_view text, size_t i, size_t) {
    const bool withEqual = at(text, i + 1) == '=';
    if (text[i] == '<') return withEqual ? Operator_s{Op_e::LessEqual, 2} : Operator_s{Op_e::Less, 1};
    if (text[i] == '>') return withEqual ? Operator_s{Op_e::GreaterEqual, 2} : Operator_s{Op_e::Greater, 1};
    return {};
}

// operand is where the current piece starts, and what lies between it and i tells a sign from an
// operator. In "4 - -3" the first '-' has 4 on its left and splits; the second has nothing there
// and stays with the 3.
Operator_s addition(std::string_view text, size_t i, size_t operand) {
    if (text[i] != '+' && text[i] != '-') return {};
    const std::string_view left = tools::Trimmed(text.substr(operand, i - operand));
    if (left.empty() || isOneOf(left.back(), "*/^")) return {};  // a sign: -3, 2 * -3
    const char next = at(text, i + 1);
    // Keeps "1.5e-3" in one piece, while the blank in "2e - 3" makes that a subtraction. The
    // distance of 2 keeps text[i - 2] inside the current operand.
    const bool isExponent =
        i - operand >= 2 && isOneOf(text[i - 1], "eE") && (isDigit(text[i - 2]) || text[i - 2] == '.') && (isDigit(next) || next == '.');
    return isExponent ? Operator_s{} : Operator_s{text[i] == '+' ? Op_e::Plus : Op_e::Minus, 1};
}

Operator_s multiplication(std::string_view text, size_t i, size_t) {
    return text[i] == '*' ? Operator_s{Op_e::Times, 1} : text[i] == '/' ? Operator_s{Op_e::Divide, 1} : Operator_s{};
}

Operator_s power(std::string_view text, size_t i, size_t) { return text[i] == '^' ? Operator_s{Op_e::Power, 1} : Operator_s{}; }

// Parse splits at the first level found outside brackets: "1 + 2 * 3" becomes "1" and "2 * 3",
// which gives 7. Moving an entry changes precedence. A leading sign is not split off here, so it
// binds tighter than '^': "-2 ^ 2" gives 4.
constexpr Level_t levels[] = {orOperator, andOperator, equality, relation, addition, multiplication, power};  // loosest first

// Numbers: 12  1.5e3  0x1f  and angles in radians: d90 (degrees)  g100 (grads)  r1.5
std::optional<toolTypedValue_c> number(std::string_view text) {
    const char* const end = text.data() + text.size();
    const char first = at(text, 0), second = at(text, 1);
    if (first == '0' && isOneOf(second, "xX")) {
        // Read as unsigned so that all 32 bits can be used; 0xffffffff comes out as -1.
        uint32_t value = 0;
        std::from_chars(text.data() + 2, end, value, 16);
        return static_cast<int>(value);
    }
    // The second character tells "d90" from a name such as "dx". The recursion goes one level
    // deep, since the rest starts with a digit or '.'. "g100" gives 100 * 0.9 * pi / 180, the same
    // quarter turn as "d90".
    if ((isDigit(second) || second == '.') && isOneOf(first, "dDgGrR")) {
        const auto angle = number(text.substr(1));
        if (!angle || isOneOf(first, "rR")) return angle;
        return angle->AsDouble() * (isOneOf(first, "gG") ? 90.0 / 100 : 1) * std::numbers::pi / 180;
    }
    if (!isDigit(first) && !isOneOf(first, ".+-")) return std::nullopt;
    bool isWhole = true;
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        // A sign counts only in front or right after an exponent letter.
        const bool isSign = isOneOf(c, "+-") && (i == 0 || isOneOf(text[i - 1], "eE"));
        if (!isDigit(c) && !isOneOf(c, ".eE") && !isSign) return std::nullopt;
        isWhole &= !isOneOf(c, ".eE");
    }
    // from_chars accepts a leading '-' but no '+', so the plus is stepped over.
    const char* const begin = text.data() + (first == '+');
    // Whole numbers stay int while they fit. With a 32-bit int, 3000000000 is out of range and is
    // read as a double below.
    if (int value = 0; isWhole && std::from_chars(begin, end, value).ec != std::errc::result_out_of_range) return value;
    double value = 0;
    // from_chars reports out_of_range in both directions and leaves value at 0. A '-' behind the
    // first character belongs to the exponent: "1e999" gives HUGE_VAL, "1e-999" gives 0.
    if (std::from_chars(begin, end, value).ec == std::errc::result_out_of_range && text.find('-', 1) == none)  // too large, not too small
        return first == '-' ? -HUGE_VAL : HUGE_VAL;
    return value;
}

class eqEquation_ci : public eqEquation_c {
public:
    // Only the pointer to the context is kept, and evaluation uses it again, so the context must
    // outlive the equation. depth grows with each operand, but not with brackets around a whole
    // text, which Parse peels off in a loop.
    eqEquation_ci(DString_c source, const eqEquationInfo_c* info, int depth) : source(std::move(source)), info(info), depth(depth) {
        const std::string& given = this->source.String();  // of an operand: prepared with the whole
        if (const auto text = depth == 0 ? prepared(given) : given; !text)
            Fail(given);
        else if (depth > deepestNesting)
            Fail(*text);
        else
            Parse(*text);
    }

    bool Evaluate(toolTypedValue_c* result, intptr_t userData, bool all) override;
    const DString_c& GetText() const override { return source; }

private:
    enum class Kind_e : uint8_t { Empty, Condition, Chain, Call, Text, Name };
    struct Operand_s {
        std::unique_ptr<eqEquation_ci> value;
        Op_e operation;  // between the operand before and this one
    };

    void Report(int code, std::string_view text) const;
    // Code and text are kept because Evaluate reports them again on each call.
    void Fail(std::string_view text) {
        error = EQ_ERROR_SYNTAX;
        working = DString_c(text);
        Report(error, text);
    }
    // The child parses in its constructor, so its errors show while the parent is still parsing.
    // The parent's own error stays 0.
    void AddOperand(std::string_view text, Op_e operation = Op_e::None) {
        operands.push_back({std::make_unique<eqEquation_ci>(DString_c(text), info, depth + 1), operation});
    }

    void Parse(std::string_view text);
    bool ParseCondition(std::string_view text, const Skips_c&);
    bool ParseChain(std::string_view text, const Skips_c&, Level_t);
    bool ParseCall(std::string_view text, const Skips_c&);
    void ParsePrimary(std::string_view text);

    void EvaluateChain(toolTypedValue_c& result, intptr_t userData, bool all) const;
    void EvaluateCall(toolTypedValue_c& result, intptr_t userData, bool all) const;
    void EvaluateName(toolTypedValue_c& result, intptr_t userData) const;
    void Combine(toolTypedValue_c& left, Op_e operation, const toolTypedValue_c& right) const;

    DString_c source, working;  // as given; as parsed, which is what reports show
    const eqEquationInfo_c* info;
    int depth;
    int error = 0;
    Kind_e kind = Kind_e::Empty;
    bool isNegative = false;                   // of a name
    DString_c name;                            // of a function or variable; the content of a text
    std::optional<toolTypedValue_c> constant;  // the name read as a number
    std::vector<Operand_s> operands;           // or arguments, or condition and both answers
};

// The C callback is used only when there is no C++ one. Its string lives just until the call
// returns, so it must copy what it wants to keep.
void eqEquation_ci::Report(int code, std::string_view text) const {
    if (!info) return;
    if (const auto callback = info->GetErrorCallback())
        callback(code, DString_c(text));
    else if (const auto callbackC = info->GetErrorCallbackC())
        callbackC(code, std::string(text).c_str());
}

// Parsing -------------------------------------------------------------------------------------------------------------------------------

void eqEquation_ci::Parse(std::string_view text) {
    text = tools::Trimmed(text);
    Skips_c skips(text);
    // Peels brackets that enclose the whole text, as in "((a))". In "(a) + (b)" the first one
    // closes before the end, so the loop stops and the chain levels take over.
    while (!text.empty() && isOneOf(text[0], "([{")) {
        const size_t end = skips.End(0);
        if (end == none) return Fail(text);
        if (end + 1 != text.size()) break;
        text = tools::Trimmed(text.substr(1, text.size() - 2));
        // The positions have shifted with the cut, so the old table no longer fits.
        skips = Skips_c(text);
    }
    working = DString_c(text);
    // The kind stays Empty: such a node evaluates to true and leaves the result as it was.
    if (text.empty()) return;
    if (ParseCondition(text, skips) || error) return;
    // False from a step can mean "not this form" or "failed"; error tells the two apart and stops
    // further tries.
    for (const Level_t level : levels)
        if (ParseChain(text, skips, level) || error) return;
    // Must come before ParseCall, which would take "-sin" as the function's name. "-sin(x)"
    // becomes 0 - sin(x).
    if (text[0] == '-' && text.find('(') != none) {  // -(a + b), -sin(x)
        AddOperand("0");
        AddOperand(text.substr(1), Op_e::Minus);
        kind = Kind_e::Chain;
    } else if (!ParseCall(text, skips) && !error) {
        ParsePrimary(text);
    }
}

bool eqEquation_ci::ParseCondition(std::string_view text, const Skips_c& skips) {
    if (!isIfAt(text, 0)) return false;
    // Brackets separate words as well as blanks do, so "if(a)then(b)else(c)endif" works, while a
    // name like "thenX" is passed over.
    const auto isWordAt = [&](size_t i, std::string_view word) {
        return isAt(text, i, word) && closesPart(before(text, i)) && opensPart(at(text, i + word.size()));
    };
    size_t thenAt = 0, elseAt = 0, endAt = 0;
    for (size_t i = 2; i < text.size() && !endAt; i = skips.Next(i)) {  // inner conditions stand in brackets
        if (isEndifAt(text, i)) endAt = i;
        if (!thenAt && isWordAt(i, "then")) thenAt = i;
        if (thenAt && !elseAt && isWordAt(i, "else")) elseAt = i;
    }
    if (!thenAt || !elseAt || !endAt) {
        Report(EQ_ERROR_SYNTAX, text);
        return false;
    }
    kind = Kind_e::Condition;
    // The offsets 2 and 4 are the lengths of "if" and of "then" and "else". Blanks around the
    // pieces are trimmed when the child parses.
    AddOperand(text.substr(2, thenAt - 2));
    AddOperand(text.substr(thenAt + 4, elseAt - thenAt - 4));
    AddOperand(text.substr(elseAt + 4, endAt - elseAt - 4));
    return true;
}

// pending is the operator in front of the current piece. "10 - 4 + 1" stores 10 with None, 4 with
// Minus and 1 with Plus, which evaluates from left to right to 7. Without an operator of this
// level nothing is stored, and the next level can try.
bool eqEquation_ci::ParseChain(std::string_view text, const Skips_c& skips, Level_t level) {
    Op_e pending = Op_e::None;
    size_t operand = 0;
    for (size_t i = 0; i < text.size();) {
        const auto [operation, length] = level(text, i, operand);
        if (operation == Op_e::None) {
            i = skips.Next(i);
            continue;
        }
        const std::string_view piece = text.substr(operand, i - operand);
        // An operator with nothing on its left, as in "* 3" or "2 * * 3", is a syntax error.
        if (tools::Trimmed(piece).empty()) {
            Fail(text.substr(operand));
            return false;
        }
        AddOperand(piece, pending);
        pending = operation;
        operand = i += length;
    }
    if (pending == Op_e::None) return false;
    AddOperand(text.substr(operand), pending);
    kind = Kind_e::Chain;
    return true;
}

bool eqEquation_ci::ParseCall(std::string_view text, const Skips_c& skips) {
    const size_t open = text.find('(');
    if (open == 0 || open == none || text[0] == '"') return false;
    // The first bracket must close at the very end; "f(x)y" is an error.
    if (skips.End(open) != text.size() - 1) {
        Fail(text);
        return false;
    }
    kind = Kind_e::Call;
    name = DString_c(text.substr(0, open));
    size_t begin = open + 1;
    // Commas in inner brackets or literals are jumped over: "max(a, g(1,2))" has two arguments.
    // The closing bracket ends the last one.
    for (size_t i = begin; i < text.size(); i = skips.Next(i))
        if (text[i] == ',' || i + 1 == text.size()) {
            // Blank arguments are left out, so "f()" has none and "f(1,,2)" has two.
            if (const std::string_view piece = text.substr(begin, i - begin); !tools::Trimmed(piece).empty()) AddOperand(piece);
            begin = i + 1;
        }
    return true;
}

void eqEquation_ci::ParsePrimary(std::string_view text) {
    if (text.size() > 1 && text.front() == '"' && text.back() == '"') {
        std::string content;
        for (size_t i = 1; i + 1 < text.size(); ++i) {
            // Only \n and \" are escapes; other backslashes stay in the text. The bound keeps the
            // closing quote from being taken as part of an escape.
            const bool isEscape = text[i] == '\\' && i + 2 < text.size() && isOneOf(text[i + 1], "n\"");
            if (isEscape) ++i;
            content += isEscape && text[i] == 'n' ? '\n' : text[i];
        }
        kind = Kind_e::Text;
        name = content;
        return;
    }
    kind = Kind_e::Name;
    // The sign is kept apart so that "-x" looks up "x"; EvaluateName applies it at the end.
    isNegative = text[0] == '-';
    name = DString_c(text.substr(isNegative));
    constant = number(name.String());
}

// Evaluating ----------------------------------------------------------------------------------------------------------------------------

bool eqEquation_ci::Evaluate(toolTypedValue_c* result, intptr_t userData, bool all) {
    if (error) {
        Report(error, working.String());
        return false;
    }
    switch (kind) {
        case Kind_e::Condition: {
            // Starts at 0, which counts if the condition failed to parse, as the return values of
            // children are not looked at.
            toolTypedValue_c condition(0.0);
            operands[0].value->Evaluate(&condition, userData, all);
            const int chosen = condition.IsTrue() ? 1 : 2;
            operands[chosen].value->Evaluate(result, userData, all);
            // Runs only for its error reports; the value goes into condition, which is no longer
            // needed by now.
            if (all) operands[3 - chosen].value->Evaluate(&condition, userData, all);
            break;
        }
        case Kind_e::Chain: EvaluateChain(*result, userData, all); break;
        case Kind_e::Call: EvaluateCall(*result, userData, all); break;
        case Kind_e::Text: *result = name; break;
        case Kind_e::Name: EvaluateName(*result, userData); break;
        case Kind_e::Empty: break;
    }
    return true;
}

void eqEquation_ci::EvaluateChain(toolTypedValue_c& result, intptr_t userData, bool all) const {
    result = 0.0;
    // A chain has at least two operands, so operands[1] exists, and the first operand is the one
    // with None.
    for (const auto& [operand, operation] : operands) {
        toolTypedValue_c value(0.0);
        operand->Evaluate(&value, userData, all);
        if (operation != Op_e::None) {
            Combine(result, operation, value);
            continue;
        }
        // The first one may already decide.
        const Op_e next = operands[1].operation;
        // Only the first operand can end the chain early. In "a || b || c" a true b does not stop
        // c from being evaluated, though the result stays 1.
        const bool isDecided = (next == Op_e::Or && value.IsTrue()) || (next == Op_e::And && value.IsFalse());
        // A decided chain gives 1 or 0, not the operand itself: "5 || x" gives 1.
        result = isDecided ? toolTypedValue_c(next == Op_e::Or ? 1 : 0) : value;
        if (isDecided && !all) return;
    }
}

void eqEquation_ci::Combine(toolTypedValue_c& left, Op_e operation, const toolTypedValue_c& right) const {
    switch (operation) {
        case Op_e::Or: left = left.IsTrue() || right.IsTrue() ? 1 : 0; break;
        case Op_e::And: left = left.IsTrue() && right.IsTrue() ? 1 : 0; break;
        case Op_e::Equal: left = left == right ? 1 : 0; break;
        case Op_e::Unequal: left = left != right ? 1 : 0; break;
        case Op_e::Less: left = left < right ? 1 : 0; break;
        case Op_e::LessEqual: left = left <= right ? 1 : 0; break;
        case Op_e::Greater: left = left > right ? 1 : 0; break;
        case Op_e::GreaterEqual: left = left >= right ? 1 : 0; break;
        case Op_e::Plus: left += right; break;
        case Op_e::Minus: left -= right; break;
        case Op_e::Times: left *= right; break;
        case Op_e::Divide:
            if (right.AsDouble() == 0) {
                Report(EQ_ERROR_DIVIDE_BY_ZERO, working.String());
                left = 0.0;
            } else {
                // Made a double first, so that 7 / 2 is not a division of two whole numbers.
                left = left.AsDouble();
                left /= right;
            }
            break;
        case Op_e::Power: left = std::pow(left.AsDouble(), right.AsDouble()); break;
        case Op_e::None: break;
    }
}

void eqEquation_ci::EvaluateCall(toolTypedValue_c& result, intptr_t userData, bool all) const {
    // The arguments are evaluated before the store is asked, so their errors show even when the
    // function is unknown.
    std::vector<toolTypedValue_c> arguments(operands.size());
    for (size_t i = 0; i < operands.size(); ++i) operands[i].value->Evaluate(&arguments[i], userData, all);
    // Stands when there is no function store; the result then keeps what the caller put there.
    int code = EQ_ERROR_UNKNOWN_FUNCTION;
    if (const eqFunctionStore_c* functions = info ? info->GetFunctionStore() : nullptr) {
        code = 0;
        functions->CallFunction(&result, name, static_cast<int>(arguments.size()), arguments.data(), &code, userData);
    }
    if (code) Report(code, name.String());
}

void eqEquation_ci::EvaluateName(toolTypedValue_c& result, intptr_t userData) const {
    // A lambda, so that its early returns still lead to the sign step below.
    const auto resolve = [&] {
        result = 0.0;
        const eqConstantStore_c* constants = info ? info->GetConstantStore() : nullptr;
        // Constants and variables are asked even for a name like "12" or "d90"; its reading as a
        // number counts only when neither knows it.
        if (constants && constants->GetConstant(name, result)) return;
        int code = 0;
        DString_c text;
        bool isKnown = false;
        if (const auto callback = info ? info->GetVariableCallback() : nullptr)
            isKnown = callback(&result, name, userData, &code, &text);
        else if (const auto callbackC = info ? info->GetVariableCallbackC() : nullptr)
            isKnown = callbackC(name, userData, &code, &result);
        if (isKnown && !code) return;
        // The number steps in when the callback gave no code or just "unknown variable". Another
        // code wins over it and is reported, with the callback's own text if it has one. Without
        // number or code the name passes without a report.
        if (constant && (!code || code == EQ_ERROR_UNKNOWN_VARIABLE))
            result = *constant;
        else if (code)
            Report(code, (text.HasText() ? text : name).String());
    };
    resolve();
    if (isNegative) result = toolTypedValue_c(0) - result;
}

}  // namespace

// Depth 0 marks the root, the one node that runs prepared(). The result is not null even for a
// faulty text; its Evaluate then returns false.
std::unique_ptr<eqEquation_c> eqParse(const DString_c& text, const eqEquationInfo_c* info) {
    return std::make_unique<eqEquation_ci>(text, info, 0);
}
