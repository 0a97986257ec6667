#include "expression/expression.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

#include "fundora/text_order.h"

namespace expression {

struct Expression_c::Node_s {
    enum Kind_e {
        Constant,
        Name,
        Call,
        If,
        Negative,
        Add,
        Subtract,
        Multiply,
        Divide,
        Equal,
        Different,
        Less,
        LessEqual,
        Greater,
        GreaterEqual,
        And,
        Or
    } kind;
    Value_t value;     // constant
    std::string name;  // name, function
    Angles_e angles = Radians;
    std::vector<std::shared_ptr<const Node_s>> children;
};

namespace {

using Node_s = Expression_c::Node_s;
using NodePointer_t = std::shared_ptr<const Node_s>;

struct SyntaxError_s {
    std::string text;
};

bool isSpace(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }
bool isDigit(char c) { return c >= '0' && c <= '9'; }
bool beginsName(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || static_cast<unsigned char>(c) >= 0x80; }

class Parser_c {
public:
    Parser_c(std::string_view text, Angles_e angles) : text(text), angles(angles) {}

    NodePointer_t Whole() {
        const NodePointer_t result = binary(0);
        skipSpace();
        if (at < text.size()) fail("unexpected text");
        return result;
    }

private:
    [[noreturn]] void fail(const std::string& what) { throw SyntaxError_s{what + " at character " + std::to_string(at + 1)}; }

    void skipSpace() {
        while (at < text.size() && isSpace(text[at])) ++at;
    }
    bool take(std::string_view sign) {
        skipSpace();
        if (!text.substr(at).starts_with(sign)) return false;
        at += sign.size();
        return true;
    }
    bool takeWord(std::string_view word) {
        skipSpace();
        const size_t end = at + word.size();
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

    NodePointer_t make(Node_s::Kind_e kind, std::vector<NodePointer_t> children, std::string name = {}) {
        auto node = std::make_shared<Node_s>();
        node->kind = kind;
        node->name = std::move(name);
        node->angles = angles;
        node->children = std::move(children);
        return node;
    }

    // Binary operators by how tightly they bind, the loosest first; equal ones run from left to right.
    NodePointer_t binary(size_t level) {
        struct Operator_s {
            std::string_view sign;
            Node_s::Kind_e kind;
        };
        static const std::vector<std::vector<Operator_s>> levels{
            {{"||", Node_s::Or}},
            {{"&&", Node_s::And}},
            {{"==", Node_s::Equal},
             {"!=", Node_s::Different},
             {"<=", Node_s::LessEqual},
             {">=", Node_s::GreaterEqual},
             {"<", Node_s::Less},
             {">", Node_s::Greater}},
            {{"+", Node_s::Add}, {"-", Node_s::Subtract}},
            {{"*", Node_s::Multiply}, {"/", Node_s::Divide}},
        };
        if (level == levels.size()) return unary();
        NodePointer_t left = binary(level + 1);
        for (;;) {
            const auto found = std::ranges::find_if(levels[level], [&](const Operator_s& o) { return take(o.sign); });
            if (found == levels[level].end()) return left;
            NodePointer_t right = binary(level + 1);
            left = make(found->kind, {std::move(left), std::move(right)});
            if (++operators > 2000) fail("too long an expression");
        }
    }

    NodePointer_t unary() {
        if (++depth > 200) fail("too deeply nested");  // outside texts must not exhaust the stack
        NodePointer_t result = take("-") ? make(Node_s::Negative, {unary()}) : primary();
        --depth;
        return result;
    }

    NodePointer_t primary() {
        skipSpace();
        if (at == text.size()) fail("the expression ends too early");
        if (take("(")) {
            NodePointer_t inner = binary(0);
            expect(")");
            return inner;
        }
        const char c = text[at];
        if (c == '"') {
            const size_t end = text.find('"', at + 1);
            if (end == std::string_view::npos) fail("the text has no end");
            auto node = std::make_shared<Node_s>();
            node->kind = Node_s::Constant;
            node->value = std::string(text.substr(at + 1, end - at - 1));
            at = end + 1;
            return node;
        }
        if (isDigit(c) || c == '.') {
            double number = 0;
            const auto [end, error] = std::from_chars(text.data() + at, text.data() + text.size(), number);
            if (error != std::errc()) fail("no number");
            at = size_t(end - text.data());
            auto node = std::make_shared<Node_s>();
            node->kind = Node_s::Constant;
            node->value = number;
            return node;
        }
        if (!beginsName(c)) fail("unexpected '" + std::string(1, c) + "'");
        if (takeWord("if")) {
            NodePointer_t condition = binary(0);
            expectWord("then");
            NodePointer_t yes = binary(0);
            expectWord("else");
            NodePointer_t no = binary(0);
            expectWord("endif");
            return make(Node_s::If, {std::move(condition), std::move(yes), std::move(no)});
        }
        const size_t first = at;
        while (at < text.size() && (beginsName(text[at]) || isDigit(text[at]) || text[at] == '.')) ++at;
        std::string name(text.substr(first, at - first));
        if (!take("(")) return make(Node_s::Name, {}, std::move(name));
        std::vector<NodePointer_t> arguments;
        if (!take(")")) {
            do arguments.push_back(binary(0));
            while (take(","));
            expect(")");
        }
        return make(Node_s::Call, std::move(arguments), std::move(name));
    }

    std::string_view text;
    Angles_e angles;
    size_t at = 0;
    int depth = 0, operators = 0;
};

// Pattern of match() and of comparisons: three pilcrow signs stand for the empty text.
const std::string& meant(const std::string& text) {
    static const std::string empty, sign = "\u00b6\u00b6\u00b6";
    return text == sign ? empty : text;
}

std::optional<Value_t> callBuiltIn(const Node_s& node, std::span<const Value_t> a) {
    const std::string& f = node.name;
    const double unit = node.angles == Degrees ? std::numbers::pi / 180 : 1;
    const double x = a.empty() ? 0 : Number(a[0]);
    if (a.size() == 1) {
        if (f == "double") return x;
        if (f == "int") return std::trunc(x);
        if (f == "string") return Text(a[0]);
        if (f == "fabs" || f == "abs") return std::fabs(x);
        if (f == "sqrt") return x > 0 ? std::sqrt(x) : 0;
        if (f == "sin") return std::sin(x * unit);
        if (f == "cos") return std::cos(x * unit);
        if (f == "tan") return std::tan(x * unit);
        if (f == "asin") return std::asin(std::clamp(x, -1.0, 1.0)) / unit;
        if (f == "acos") return std::acos(std::clamp(x, -1.0, 1.0)) / unit;
        if (f == "atan") return std::atan(x) / unit;
        if (f == "floor") return std::floor(x);
        if (f == "ceil") return std::ceil(x);
        if (f == "length") return double(Text(a[0]).size());
    }
    if (f == "round" && (a.size() == 1 || a.size() == 2)) {  // to a multiple of the second argument
        const double step = a.size() == 2 ? std::fabs(Number(a[1])) : 1;
        return step > 0 ? std::round(x / step) * step : x;
    }
    if ((f == "min" || f == "max") && !a.empty()) {
        double best = x;
        for (const Value_t& value : a) best = f == "min" ? std::min(best, Number(value)) : std::max(best, Number(value));
        return best;
    }
    if (f == "match" && a.size() == 2) return double(tools::MatchesPattern(Text(a[0]), meant(Text(a[1]))));
    if (f == "mid" && (a.size() == 2 || a.size() == 3)) {  // from a place counted from 0
        const std::string text = Text(a[0]);
        const double first = std::clamp(Number(a[1]), 0.0, double(text.size()));
        const double count = a.size() == 3 ? std::clamp(Number(a[2]), 0.0, double(text.size())) : double(text.size());
        return text.substr(size_t(first), size_t(count));
    }
    return {};
}

struct Run_s {
    Names_i* names;
    std::string* unknown;

    Value_t miss(const std::string& name) const {
        if (unknown && unknown->empty()) *unknown = name;
        return 0.0;
    }

    Value_t operator()(const Node_s& node) const {
        const auto child = [&](size_t i) { return (*this)(*node.children[i]); };
        const auto number = [&](size_t i) { return Number(child(i)); };
        switch (node.kind) {
            case Node_s::Constant: return node.value;
            case Node_s::Name:
                if (names)
                    if (auto value = names->Get(node.name)) return *std::move(value);
                return miss(node.name);
            case Node_s::Call: {
                std::vector<Value_t> arguments;
                for (const NodePointer_t& argument : node.children) arguments.push_back((*this)(*argument));
                if (names)
                    if (auto value = names->Call(node.name, arguments)) return *std::move(value);
                if (auto value = callBuiltIn(node, arguments)) return *std::move(value);
                return miss(node.name);
            }
            case Node_s::If: return child(number(0) != 0 ? 1 : 2);
            case Node_s::Negative: return -number(0);
            case Node_s::Add: {
                const Value_t a = child(0), b = child(1);
                if (a.index() == 1 && b.index() == 1) return std::get<1>(a) + std::get<1>(b);
                return Number(a) + Number(b);
            }
            case Node_s::Subtract: return number(0) - number(1);
            case Node_s::Multiply: return number(0) * number(1);
            case Node_s::Divide: {
                const double a = number(0), b = number(1);
                return b != 0 ? a / b : 0;
            }
            case Node_s::And: return double(number(0) != 0 && number(1) != 0);
            case Node_s::Or: return double(number(0) != 0 || number(1) != 0);
            default: break;
        }
        const Value_t a = child(0), b = child(1);
        int order;
        if (a.index() == 1 && b.index() == 1) {
            order = meant(std::get<1>(a)).compare(meant(std::get<1>(b)));
        } else {
            const double x = Number(a), y = Number(b);
            order = x < y ? -1 : x > y ? 1 : 0;
        }
        switch (node.kind) {
            case Node_s::Equal: return double(order == 0);
            case Node_s::Different: return double(order != 0);
            case Node_s::Less: return double(order < 0);
            case Node_s::LessEqual: return double(order <= 0);
            case Node_s::Greater: return double(order > 0);
            default: return double(order >= 0);
        }
    }
};

}  // namespace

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
    return {buffer, std::to_chars(buffer, buffer + sizeof buffer, std::get<double>(value) + 0.0).ptr};
}

std::optional<Expression_c> Expression_c::Parse(std::string_view text, std::string* error, Angles_e angles) {
    try {
        Expression_c result;
        result.root = Parser_c(text, angles).Whole();
        return result;
    } catch (const SyntaxError_s& e) {
        if (error) *error = e.text;
        return {};
    }
}

Value_t Expression_c::Evaluate(Names_i* names, std::string* unknown) const { return Run_s{names, unknown}(*root); }

std::vector<std::string> Expression_c::GetNames() const {
    std::vector<std::string> result;
    const auto collect = [&](const auto& self, const Node_s& node) -> void {
        if (node.kind == Node_s::Name && std::ranges::find(result, node.name) == result.end()) result.push_back(node.name);
        for (const NodePointer_t& child : node.children) self(self, *child);
    };
    collect(collect, *root);
    return result;
}

}  // namespace expression
