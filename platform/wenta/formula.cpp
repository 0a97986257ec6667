/*
 * Turns the text of a formula into a tree of constant nodes and works that tree out against the
 * names a caller supplies. The parser descends from the loosest operator to the tightest, one
 * token ahead, and keeps the first error it meets; with an error there is no tree. Evaluation
 * walks the tree recursively and changes nothing in it, so copies of a formula share one root.
 * Functions over rows evaluate their argument anew in each row, with that row's own names, while
 * the others get their arguments worked out first.
 */
#include "wenta/formula.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "fundora/text.h"
#include "fundora/text_order.h"
#include "os/text.h"

namespace Wenta {

struct Node_s {
    enum Kind_e { Constant, Name, Operator, Condition, Function } kind = Constant;
    Held_t constant;
    std::string text;  // of a name, an operator, a function
    // An operator has one or two, a condition three: the test, the value for true, the value for
    // false.
    std::vector<std::shared_ptr<const Node_s>> arguments;
};

namespace {

using Node_t = std::shared_ptr<const Node_s>;
// The first limits nesting, the second the links of one chain such as 1+1+1. A chain is read in a
// loop, but its tree leans to the left and grows a level deeper with each link, and evaluate
// descends all of them.
constexpr int deepest = 100, longest = 2000;  // what is worked out must not exhaust the stack

bool isEmpty(const Held_t& value) { return value.index() == 0; }
bool isText(const Held_t& value) { return std::holds_alternative<std::string>(value); }

// Splits UTF-8 into characters: a byte of the form 10xxxxxx continues the piece before it, so "aé"
// (three bytes) gives two pieces. Positions and lengths in formulas count these pieces, not bytes.
std::vector<std::string> characters(const std::string& text) {
    std::vector<std::string> all;
    for (const char c : text)
        if ((static_cast<unsigned char>(c) & 0xC0) == 0x80 && !all.empty())
            all.back() += c;
        else
            all.emplace_back(1, c);
    return all;
}

std::string joined(const std::vector<std::string>& pieces, size_t from, size_t count) {
    std::string text;
    // Comparing i - from with the count, not i with from + count, keeps a very large count from
    // overflowing. A start behind the end gives an empty text.
    for (size_t i = from; i < pieces.size() && i - from < count; ++i) text += pieces[i];
    return text;
}

std::string replaced(std::string text, const std::string& from, const std::string& to) {
    // The search goes on behind what was put in, so replacing "a" by "aa" comes to an end. An
    // empty pattern would be found everywhere and leaves the text as it is.
    for (size_t at = 0; !from.empty() && (at = text.find(from, at)) != std::string::npos; at += to.size())
        text.replace(at, from.size(), to);
    return text;
}

struct Function_s {
    const char* name;
    size_t least, most;
};
// The parser checks the number of arguments against this table, so call may use a[1] and a[2]
// without asking. Names stand here in lower case, as call compares them.
constexpr std::array functions{
    Function_s{"sum", 1, 1},   Function_s{"count", 1, 1}, Function_s{"min", 1, 9},   Function_s{"max", 1, 9},  Function_s{"avg", 1, 1},
    Function_s{"copy", 1, 1},  Function_s{"upper", 1, 1}, Function_s{"lower", 1, 1}, Function_s{"trim", 1, 1}, Function_s{"left", 2, 2},
    Function_s{"right", 2, 2}, Function_s{"mid", 2, 3},   Function_s{"len", 1, 1},   Function_s{"find", 2, 2}, Function_s{"replace", 3, 3},
    Function_s{"round", 1, 2}, Function_s{"int", 1, 1},   Function_s{"abs", 1, 1},   Function_s{"sqrt", 1, 1}, Function_s{"format", 2, 2},
    Function_s{"match", 2, 2}, Function_s{"quote", 1, 1}};

class Parser_c {
public:
    // Keeps a reference, so the text must outlive the parser. The first token is read here because
    // the parsing methods expect one to be waiting.
    explicit Parser_c(const std::string& text) : text(text) { Next(); }

    Node_t Whole() {
        Node_t root = Any();
        // A complete expression may still leave something over: in "1 2" the 1 is parsed and the 2
        // is reported.
        if (error.empty() && token != End) Fail("unexpected " + word);
        return error.empty() ? root : nullptr;
    }
    std::string error;

private:
    enum Token_e { End, Number, Text, Word, Sign } token = End;
    std::string word;  // as written; of a text its content
    const std::string& text;
    size_t at = 0;
    int depth = 0;

    // Setting the token to End makes the loops and Take calls stop, so the recursion unwinds by
    // itself. Callers get an empty constant rather than null and can build it into a node without
    // a check; Whole discards that tree.
    Node_t Fail(const std::string& what) {
        if (error.empty()) error = what;
        token = End;
        return std::make_shared<Node_s>();
    }

    void Next() {
        while (at < text.size() && std::isspace(static_cast<unsigned char>(text[at]))) ++at;
        word.clear();
        if (at >= text.size()) {
            token = End;
            return;
        }
        const char c = text[at];
        const auto take = [&](auto belongs) {
            while (at < text.size() && belongs(text[at])) word += text[at++];
        };
        const auto isDigit = [](char d) { return d >= '0' && d <= '9'; };
        // A point begins a number only before a digit: ".5" is a number, a lone "." a sign.
        if (isDigit(c) || (c == '.' && at + 1 < text.size() && isDigit(text[at + 1]))) {
            token = Number;
            take([&](char d) { return isDigit(d) || d == '.'; });
        } else if (std::isalpha(static_cast<unsigned char>(c)) || c == '_' || static_cast<unsigned char>(c) > 127) {
            token = Word;
            take([](char d) {
                return std::isalnum(static_cast<unsigned char>(d)) || d == '_' || d == '.' || static_cast<unsigned char>(d) > 127;
            });
        } else if (c == '"' || c == '[') {
            // There is no escape character: the text or name ends at the next closing sign.
            const char close = c == '"' ? '"' : ']';
            token = c == '"' ? Text : Word;
            const size_t end = text.find(close, at + 1);
            if (end == std::string::npos) {
                Fail(c == '"' ? "a text has no end" : "a name has no end");
                return;
            }
            word = text.substr(at + 1, end - at - 1);
            at = end + 1;
            bracketed = c == '[';
            return;
        } else {
            token = Sign;
            word = c;
            ++at;
            // Only == != <= >= are read as two characters. A single = or ! becomes a sign that no
            // rule accepts.
            if (at < text.size() && text[at] == '=' && (c == '=' || c == '!' || c == '<' || c == '>')) word += text[at++];
        }
        bracketed = false;
    }
    bool bracketed = false;

    // Keywords match in either case, but a bracketed name doesn't count as one: [if] is a field
    // called "if".
    bool Is(const char* expected) const {
        return (token == Sign && word == expected) || (token == Word && !bracketed && os::CompareNoCase(word, expected) == 0);
    }
    bool Take(const char* expected) {
        if (!Is(expected)) return false;
        Next();
        return true;
    }
    static Node_t Make(Node_s::Kind_e kind, std::string text, std::vector<Node_t> arguments) {
        auto node = std::make_shared<Node_s>();
        node->kind = kind;
        node->text = std::move(text);
        node->arguments = std::move(arguments);
        return node;
    }

    // Operators, the loosest first
    Node_t Any() { return Binary(0); }
    // Reads one level of operators, with the next tighter level as operands. The loop hangs the
    // tree so far under the new node on the left: 8 - 3 - 2 becomes (8 - 3) - 2, which is 3.
    Node_t Binary(size_t level) {
        static const std::vector<std::vector<const char*>> levels{{"or"}, {"and"},    {"==", "!=", "<", "<=", ">", ">="},
                                                                  {"&"},  {"+", "-"}, {"*", "/"}};
        if (level == levels.size()) return Unary();
        // Taken at the level of comparisons, "not a == b" means not (a == b), while "and" still
        // binds looser. It counts the depth itself, since a row of nots recurses without passing
        // Unary.
        if (level == 2 && Is("not")) {
            if (++depth > deepest) return Fail("too deep");
            Next();
            const Node_t operand = Binary(2);
            --depth;
            return Make(Node_s::Operator, "not", {operand});
        }
        Node_t left = Binary(level + 1);
        for (int links = 0;; ++links) {
            const auto sign = std::ranges::find_if(levels[level], [this](const char* s) { return Is(s); });
            if (sign == levels[level].end()) return left;
            if (links == longest) return Fail("too long");
            Next();
            left = Make(Node_s::Operator, *sign, {left, Binary(level + 1)});
        }
    }

    Node_t Unary() {
        // Parentheses, arguments and conditions all come through here on their way down, so one
        // counter covers their nesting.
        if (++depth > deepest) return Fail("too deep");
        Node_t node = Take("-") ? Make(Node_s::Operator, "negative", {Unary()}) : Operand();
        --depth;
        return node;
    }

    Node_t Operand() {
        auto constant = std::make_shared<Node_s>();
        // A copy, because Next overwrites the word.
        const std::string name = word;
        if (token == Number) {
            const auto number = tools::ReadNumber(name);
            if (!number) return Fail(name + " is no number");
            constant->constant = *number;
            Next();
            return constant;
        }
        if (token == Text) {
            constant->constant = name;
            Next();
            return constant;
        }
        if (Take("(")) {
            Node_t inside = Any();
            return Take(")") ? inside : Fail(") is missing");
        }
        if (Take("if")) {
            Node_t condition = Any();
            if (!Take("then")) return Fail("then is missing");
            Node_t yes = Any();
            if (!Take("else")) return Fail("else is missing");
            // The last part takes a whole expression, as far as it reaches: "if a then 1 else 2 +
            // 3" is 1 or 5.
            return Make(Node_s::Condition, {}, {condition, yes, Any()});
        }
        if (token != Word) return Fail(token == End ? "something is missing at the end" : "unexpected " + name);
        // Must be kept before Next, which sets the flag for the following token.
        const bool quoted = bracketed;
        Next();
        if (quoted || !Take("(")) return Make(Node_s::Name, name, {});
        std::vector<Node_t> arguments;
        if (!Is(")")) do
                arguments.push_back(Any());
            while (Take(","));
        if (!Take(")")) return Fail(") is missing");
        const auto function = std::ranges::find_if(functions, [&](const Function_s& f) { return os::CompareNoCase(name, f.name) == 0; });
        if (function == functions.end()) return Fail("unknown function " + name);
        if (arguments.size() < function->least || arguments.size() > function->most) return Fail("wrong number of arguments of " + name);
        // The table's spelling goes into the node, so SUM and sum reach call alike.
        return Make(Node_s::Function, function->name, std::move(arguments));
    }
};

// Searches depth first from the left. In sum(price * amount) it finds "price", and that name
// decides which rows are run over.
const std::string* firstName(const Node_s& node) {
    if (node.kind == Node_s::Name) return &node.text;
    for (const Node_t& argument : node.arguments)
        if (const std::string* name = firstName(*argument)) return name;
    return nullptr;
}

Held_t evaluate(const Node_s&, Names_i&);

// Runs over the rows that the first name of the argument stands for. With the values 4, empty and
// 6 the sum is 10, the average 5 and the smallest 4; count gives 3 if the name stands for rows,
// otherwise 2. Without values the sum is 0 and the others but count are empty.
Held_t overRows(const std::string& function, const Node_s& argument, Names_i& names) {
    const std::string* name = firstName(argument);
    const bool countsAll = !name || names.AreRows(*name);
    double sum = 0;
    int rows = 0, values = 0;
    Held_t least, largest;
    names.ForEachRow(name ? *name : std::string(), [&](Names_i& row) {
        if (function == "count" && countsAll) {
            ++rows;
            return;
        }
        const Held_t value = evaluate(argument, row);
        if (isEmpty(value)) return;
        ++values;
        sum += NumberOf(value);
        if (isEmpty(least) || Less(value, least)) least = value;
        if (isEmpty(largest) || Less(largest, value)) largest = value;
    });
    if (function == "count") return countsAll ? rows : values;
    if (function == "sum") return sum;
    if (function == "min") return least;
    if (function == "max") return largest;
    return values ? Held_t(sum / values) : Held_t();
}

Held_t call(const Node_s& node, Names_i& names) {
    const std::string& f = node.text;
    // Must come before the arguments are worked out: these need their argument unevaluated, once
    // per row. With two or more arguments min and max compare those instead.
    if (f == "sum" || f == "count" || f == "avg" || ((f == "min" || f == "max") && node.arguments.size() == 1))
        return overRows(f, *node.arguments[0], names);
    std::vector<Held_t> a;
    for (const Node_t& argument : node.arguments) a.push_back(evaluate(*argument, names));
    if (f == "copy") return names.Copy(TextOf(a[0]));
    if (f == "min") return *std::ranges::min_element(a, Less);
    if (f == "max") return *std::ranges::max_element(a, Less);
    if (f == "len") return static_cast<int>(characters(TextOf(a[0])).size());
    // From here on an empty first argument gives an empty result; copy, len and the comparing min
    // and max have already answered.
    if (isEmpty(a[0])) return {};
    const std::string text = TextOf(a[0]);
    const double number = NumberOf(a[0]);
    // Limited before the conversion, because a negative or huge double doesn't fit size_t.
    const auto natural = [&](size_t i) { return static_cast<size_t>(std::clamp(NumberOf(a[i]), 0.0, 1e6)); };
    if (f == "upper") return os::ToUpper(text);
    if (f == "lower") return os::ToLower(text);
    if (f == "trim") return std::string(tools::Trimmed(text));
    if (f == "left") return joined(characters(text), 0, natural(1));
    if (f == "right") {
        const std::vector<std::string> all = characters(text);
        // Of "abcd" the right 3 begin at 4 - 3 = 1; asking for more than there is begins at 0.
        return joined(all, all.size() - std::min(all.size(), natural(1)), all.size());
    }
    // Counts from 0: mid("abcdef", 2, 3) is "cde". Without a length the number of bytes serves, as
    // there are never more characters than that.
    if (f == "mid") return joined(characters(text), natural(1), a.size() > 2 ? natural(2) : text.size());
    if (f == "find") {
        const size_t found = text.find(TextOf(a[1]));
        // The byte offset becomes a count of characters, so that it suits mid and left.
        return found == std::string::npos ? -1 : static_cast<int>(characters(text.substr(0, found)).size());
    }
    if (f == "replace") return replaced(text, TextOf(a[1]), TextOf(a[2]));
    if (f == "quote") return '"' + replaced(text, "\"", "\"\"") + '"';
    if (f == "round") {
        // The second argument is a step, not a number of digits: round(7.3, 0.5) takes 14.6 to 15
        // and gives 7.5.
        const double step = a.size() > 1 ? NumberOf(a[1]) : 1;
        return step > 0 ? Held_t(std::round(number / step) * step) : Held_t();
    }
    if (f == "int") return static_cast<int>(std::clamp(std::trunc(number), -2e9, 2e9));
    if (f == "abs") return std::abs(number);
    if (f == "sqrt") return number < 0 ? Held_t() : Held_t(std::sqrt(number));
    if (f == "format") return tools::FormatText("%.*f", static_cast<int>(std::min<size_t>(natural(1), 15)), number);
    return static_cast<int>(tools::MatchesPattern(text, TextOf(a[1])));  // match
}

Held_t evaluate(const Node_s& node, Names_i& names) {
    switch (node.kind) {
        case Node_s::Constant: return node.constant;
        case Node_s::Name: return names.Get(node.text);
        // Only the chosen branch is worked out.
        case Node_s::Condition: return evaluate(*node.arguments[IsTrue(evaluate(*node.arguments[0], names)) ? 1 : 2], names);
        case Node_s::Function: return call(node, names);
        case Node_s::Operator: break;
    }
    const std::string& sign = node.text;
    const Held_t a = evaluate(*node.arguments[0], names);
    if (sign == "not") return static_cast<int>(!IsTrue(a));
    if (sign == "negative") return isEmpty(a) ? Held_t() : Held_t(-NumberOf(a));
    // The right side isn't evaluated when the left one decides.
    if (sign == "and" && !IsTrue(a)) return 0;
    if (sign == "or" && IsTrue(a)) return 1;
    const Held_t b = evaluate(*node.arguments[1], names);
    if (sign == "and" || sign == "or") return static_cast<int>(IsTrue(b));
    if (sign == "&") return TextOf(a) + TextOf(b);
    // Equal means that neither is less, so == follows the rules of Less for mixed kinds.
    // Comparisons and & come before the test for empty values and therefore always have a result.
    const bool less = Less(a, b), more = Less(b, a);
    if (sign == "==") return static_cast<int>(!less && !more);
    if (sign == "!=") return static_cast<int>(less || more);
    if (sign == "<") return static_cast<int>(less);
    if (sign == "<=") return static_cast<int>(!more);
    if (sign == ">") return static_cast<int>(more);
    if (sign == ">=") return static_cast<int>(!less);
    if (isEmpty(a) || isEmpty(b)) return {};
    const double x = NumberOf(a), y = NumberOf(b);
    const auto whole = [&](double result) {  // integers stay integers
        // Computed in double, so two integers can't overflow: 1500000000 + 1500000000 comes out as
        // a double.
        return a.index() == 1 && b.index() == 1 && std::abs(result) < 2e9 ? Held_t(static_cast<int>(result)) : Held_t(result);
    };
    if (sign == "+") return whole(x + y);
    if (sign == "-") return whole(x - y);
    if (sign == "*") return whole(x * y);
    // A quotient is a double even for 6 / 3; division by zero is empty.
    return y == 0 ? Held_t() : Held_t(x / y);
}

}  // namespace

// A text is true when it has any character, so the text "0" is true and the number 0 is not.
bool IsTrue(const Held_t& value) { return isText(value) ? !std::get<std::string>(value).empty() : NumberOf(value) != 0; }

bool Less(const Held_t& a, const Held_t& b) {
    // Sorted as texts if both are, or if one is and the other is empty. A text against a number is
    // compared by its numeric value.
    const bool texts = isText(a) ? isText(b) || isEmpty(b) : isEmpty(a) && isText(b);
    return texts ? tools::NaturalLess(TextOf(a), TextOf(b)) : NumberOf(a) < NumberOf(b);
}

std::optional<Formula_c> Formula_c::Parse(const std::string& text, std::string& error) {
    Parser_c parser(text);
    Formula_c formula;
    formula.root = parser.Whole();
    error = parser.error;
    return formula.root ? std::optional(formula) : std::nullopt;
}

Held_t Formula_c::Evaluate(Names_i& names) const { return root ? evaluate(*root, names) : Held_t(); }
bool Formula_c::IsName() const { return root && root->kind == Node_s::Name; }

}  // namespace Wenta
