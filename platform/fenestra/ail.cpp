/*
 * Turns the text of a description file into a tree of objects, expanding defined patterns while it
 * reads. Parse sets up a library and a parser; the parser pulls tokens from its lexer, descends by
 * recursion through the braces and throws on a failure, which Parse turns into false and a
 * message. A definition is stored with placeholders $(name), and a use fills copies of it with its
 * arguments. An included file gets a parser of its own but shares the library, so its definitions
 * reach the including file. Uses are expanded on the spot, hence a definition has to be complete
 * before it is used.
 */
#include "fenestra/ail.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>

namespace fenestra::ail {
namespace {

// For these classes Object reads a bare word of capitals after the class as an attribute; for
// others it is the name.
constexpr std::array nameless{"row", "container", "maincontainer", "bulletinboard", "tabbedwindow", "separator"};
// Bounds the recursion from Statement through Block and Objects: statements at depths 0 to 99
// pass, one at depth 100 fails.
constexpr int deepest = 100;

struct Token_s {
    enum Kind_e { Word, Quoted, Open, Close, End, File } kind = File;  // End: of the line, or ';'
    std::string text;
    int line = 0;
};

// Keeps a view of the text, which has to outlive the lexer, and one token of lookahead. Advance
// overwrites that token, so whoever needs its text afterwards copies it first.
class Lexer_c {
public:
    explicit Lexer_c(std::string_view text) : text(text) {
        if (this->text.starts_with("\xEF\xBB\xBF")) this->text.remove_prefix(3);
    }

    const Token_s& Next() const { return next; }
    int Line() const { return next.line; }
    const std::string& Error() const { return error; }

    void Advance() {
        while (at < text.size() && (text[at] == ' ' || text[at] == '\t' || text[at] == '\r' || IsContinued()))
            if (text[at++] == '\\') {
                // IsContinued has already seen the line feed, so find cannot miss here. The line
                // still counts, though no End token comes of it.
                at = text.find('\n', at) + 1;
                ++line;
            }
        // Taken before a line feed is counted below, so an End token carries the number of the
        // line that it ends.
        next.line = line;
        next.text.clear();
        if (at == text.size()) {
            next.kind = Token_s::File;
            return;
        }
        switch (const char c = text[at]) {
            // Stops at the line feed, not behind it, so a statement followed by a comment still
            // gets its End. A '#' inside a word is part of it: a#b is one word.
            case '#': at = std::min(text.find('\n', at), text.size()); return Advance();
            case '\n': ++line; [[fallthrough]];
            case ';': next.kind = Token_s::End; break;
            case '{': next.kind = Token_s::Open; break;
            case '}': next.kind = Token_s::Close; break;
            case '"': return Quoted();
            default:
                (void)c;
                next.kind = Token_s::Word;
                // A quote ends a word, so enable="x y" arrives as the word enable= and a quoted
                // text, which TakeNamedValue joins again. A backslash does not end one, so after a
                // word it continues the line only with a blank before it.
                const size_t end = std::min(text.find_first_of(" \t\r\n;{}\"", at), text.size());
                next.text = text.substr(at, end - at);
                at = end;
                return;
        }
        ++at;
    }

private:
    bool IsContinued() const {  // a backslash at the end of the line
        return text[at] == '\\' && (text.substr(at).starts_with("\\\n") || text.substr(at).starts_with("\\\r\n"));
    }

    // Starts on the opening quote. After a backslash n and t become line feed and tab, another
    // character stands for itself.
    void Quoted() {
        next.kind = Token_s::Quoted;
        for (++at; at < text.size() && text[at] != '"' && text[at] != '\n'; ++at) {
            if (text[at] == '\\' && at + 1 < text.size()) {
                const char c = text[++at];
                next.text += c == 'n' ? '\n' : c == 't' ? '\t' : c;
            } else {
                next.text += text[at];
            }
        }
        // Only noted here, as the lexer does not throw; the parser finds it in its next round in
        // Objects or in Fail.
        if (at == text.size() || text[at] != '"') error = "a text has no closing quote";
        ++at;
        // At the end of the text the step over the closing quote would go one too far, and Advance
        // compares with the size for equality.
        at = std::min(at, text.size());
    }

    std::string_view text;
    size_t at = 0;
    int line = 1;
    Token_s next;
    std::string error;
};

// TYPE and X_1 pass; Type, 1X and an empty word do not.
bool IsAttributeName(std::string_view word) {
    return !word.empty() && word[0] >= 'A' && word[0] <= 'Z' &&
           std::ranges::all_of(word, [](char c) { return (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_'; });
}

// ---- Definitions

constexpr std::string_view childrenMark = "$children";

// Serves for declared parameters and for the arguments of a use. Among arguments the value is
// always set, which Substitute relies on.
struct Parameter_s {
    std::string name;
    std::optional<std::string> value;  // in a definition the default
};
using Parameters_t = std::vector<Parameter_s>;

struct Definition_s {
    Parameters_t parameters;
    std::vector<Object_s> objects;  // its own uses are expanded, and each parameter is written $(name)
    bool takesChildren = false;
};

// One for each call of Parse, passed by reference to the parsers of included files.
struct Library_s {  // of one file and what it includes
    const Include_t& include;
    std::map<std::string, Definition_s> definitions = {};
    std::set<std::string> included = {};
};

// Inserted values are not searched again, so a $(name) inside an argument survives for the
// enclosing definition to fill later. Each placeholder must have its argument, as the result of
// find is used unchecked; Checked and Arguments see to that. With name = dx, "$(name)_enable"
// becomes "dx_enable".
std::string Substitute(std::string_view text, const Parameters_t& arguments) {
    std::string result;
    for (size_t at; (at = text.find("$(")) != text.npos;) {
        const size_t end = text.find(')', at);
        result += text.substr(0, at);
        result += *std::ranges::find(arguments, text.substr(at + 2, end - at - 2), &Parameter_s::name)->value;
        text.remove_prefix(end + 1);
    }
    return result += text;
}

struct Use_s {
    Parameters_t arguments;
    std::vector<Object_s> children;
    int line;

    void Expand(const std::vector<Object_s>& patterns, std::vector<Object_s>& objects) const {
        for (const Object_s& pattern : patterns) {
            if (pattern.cls == childrenMark) {
                // The children go in as they are: inside another definition they may hold its
                // placeholders or its own $children, which are filled when that one is used.
                objects.insert(objects.end(), children.begin(), children.end());
                continue;
            }
            Object_s& object = objects.emplace_back();
            object.cls = Substitute(pattern.cls, arguments);
            object.name = Substitute(pattern.name, arguments);
            // Objects of the definition get the line of the use, while children passed to it keep
            // their own.
            object.line = line;
            // A value that was written empty stays; one that only became empty through its
            // arguments drops the attribute.
            for (const auto& [attribute, written] : pattern.attributes)
                if (std::string value = Substitute(written, arguments); !value.empty() || written.empty())
                    object.attributes.emplace_back(attribute, std::move(value));
            Expand(pattern.children, object.children);
        }
    }
};

// ---- The grammar

struct Error_s {
    int line;
    std::string what;

    std::string Text() const { return std::to_string(line) + ": " + what; }
};

// Objects, Statement, Object and Block call each other, with the current token as their shared
// state. Each leaves it on the first token that it did not use.
class Parser_c {
public:
    Parser_c(std::string_view text, Library_s& library) : lexer(text), library(library) { lexer.Advance(); }

    // Objects up to a closing brace, or to the end of the file. Throws Error_s.
    void Objects(std::vector<Object_s>& objects, int depth) {
        while (true) {
            // Checked before the token is looked at, so that an unclosed quote at the very end of
            // the text is not passed over.
            if (!lexer.Error().empty()) Fail(lexer.Error());
            switch (lexer.Next().kind) {
                case Token_s::End: lexer.Advance(); break;
                // The brace is left standing for Block to consume.
                case Token_s::Close: return depth ? void() : Fail("'}' without '{'");
                case Token_s::File: return depth ? Fail("'}' is missing") : void();
                case Token_s::Word: Statement(objects, depth); break;
                default: Fail("a class name is missing");
            }
        }
    }

private:
    // The lexer's error goes first, since a missing quote is usually what upset the grammar behind
    // it.
    [[noreturn]] void Fail(const std::string& what) const { throw Error_s{lexer.Line(), lexer.Error().empty() ? what : lexer.Error()}; }

    bool IsText() const { return lexer.Next().kind == Token_s::Word || lexer.Next().kind == Token_s::Quoted; }
    bool IsAttribute() const { return lexer.Next().kind == Token_s::Word && IsAttributeName(lexer.Next().text); }
    bool IsParameter(std::string_view name) const { return defining && std::ranges::count(defining->parameters, name, &Parameter_s::name); }

    // Inside a definition each $name is checked and becomes $(name).
    std::string Checked(std::string_view text) const {
        // Tested even outside a definition, but only when it is the whole text. A parameter of
        // that name in the current definition wins and is treated like the others below.
        if (text == "$parameter" && !IsParameter("parameter")) return std::string(parameterMark);
        if (!defining) return std::string(text);
        std::string result;
        for (size_t at; (at = text.find('$')) != text.npos;) {
            result += text.substr(0, at);
            text.remove_prefix(at + 1);
            const bool isBracketed = text.starts_with('(');
            text.remove_prefix(isBracketed);
            // The name takes as many small letters, digits and underscores as follow: $name_enable
            // asks for a parameter name_enable, and $(name)_enable is needed for name. A lone $
            // gives an empty name and fails.
            const std::string name(text.substr(0, text.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_")));
            text.remove_prefix(name.size());
            if (isBracketed && !text.starts_with(')')) Fail("')' is missing after $(" + name);
            text.remove_prefix(isBracketed);
            if (!IsParameter(name)) Fail("$" + name + " is no parameter");
            result += "$(" + name + ")";
        }
        return result += text;
    }

    std::string Take() {
        std::string text = Checked(lexer.Next().text);
        lexer.Advance();
        return text;
    }

    std::string TakeName(const std::string& keyword) {
        lexer.Advance();
        if (!IsText()) Fail("a name is missing after " + keyword);
        return Take();
    }

    // Consumes nothing when it answers nullopt, so the caller can take the same token as a plain
    // value. A quoted "a=b" is such a plain value.
    std::optional<Parameter_s> TakeNamedValue() {  // name=value or name="value"
        const std::string word = lexer.Next().text;
        const size_t at = word.find('=');
        if (lexer.Next().kind != Token_s::Word || at == word.npos) return std::nullopt;
        Parameter_s named{word.substr(0, at), Checked(word.substr(at + 1))};
        lexer.Advance();
        // The split is at the first '=', so a=b=c gives a the value b=c. With nothing behind the
        // '=', the value must be the quoted text that follows.
        if (at + 1 < word.size()) return named;
        if (lexer.Next().kind != Token_s::Quoted) Fail(named.name + " has no value");
        named.value = Take();
        return named;
    }

    // Without a brace the object simply has no children. The brace must come before the End of the
    // line, or the statement is already over.
    void Block(std::vector<Object_s>& objects, int depth) {
        if (lexer.Next().kind != Token_s::Open) return;
        lexer.Advance();
        Objects(objects, depth + 1);
        lexer.Advance();
    }

    void Statement(std::vector<Object_s>& objects, int depth) {
        if (depth == deepest) Fail("nested too deep");
        // Refers to the lexer's own token, so it is valid only until the next Advance.
        const std::string& word = lexer.Next().text;
        if (depth && (word == "define" || word == "include")) Fail(word + " belongs at the top level");
        if (word == "define") return Define();
        if (word == "include") return Include();
        if (word == "use") return Use(objects, depth);
        // The reference to the new object stays valid, because what is read below it goes into its
        // own children and not into this list.
        if (word != childrenMark) return Object(objects.emplace_back(), depth);
        if (!defining) Fail("$children outside a definition");
        defining->takesChildren = true;
        objects.emplace_back().cls = childrenMark;
        lexer.Advance();
    }

    void Include() {
        const std::string name = TakeName("include");
        // Noted before reading, so files that include each other come to an end, and a second
        // include of the same name does nothing.
        if (!library.included.insert(name).second) return;
        const auto text = library.include ? library.include(name) : std::nullopt;
        if (!text) Fail(name + " cannot be read");
        try {
            std::vector<Object_s> ownObjects;  // they come when that file is read for itself
            Parser_c(*text, library).Objects(ownObjects, 0);
        } catch (const Error_s& error) {
            Fail("in " + name + ":" + error.Text());
        }
    }

    void Define() {
        const std::string name = TakeName("define");
        if (library.definitions.contains(name)) Fail(name + " is defined twice");
        // Set before the parameters are read, so that a default is checked against those already
        // listed and can speak only of earlier ones.
        defining.emplace();
        while (IsText()) {
            const auto withDefault = TakeNamedValue();
            const Parameter_s parameter = withDefault ? *withDefault : Parameter_s{Take(), std::nullopt};
            if (IsParameter(parameter.name)) Fail(parameter.name + " is named twice");
            defining->parameters.push_back(parameter);
        }
        if (lexer.Next().kind != Token_s::Open) Fail("'{' is missing");
        // Depth 0 here puts the body at depth 1, where Statement refuses define and include.
        Block(defining->objects, 0);
        // Stored only once the body is read, so a definition that uses itself fails as not defined
        // and expansion cannot run in circles.
        library.definitions[name] = *std::exchange(defining, std::nullopt);
    }

    void Use(std::vector<Object_s>& objects, int depth) {
        // Taken first, as the arguments may go on over continued lines.
        const int line = lexer.Line();
        const std::string name = TakeName("use");
        const auto found = library.definitions.find(name);
        if (found == library.definitions.end()) Fail(name + " is not defined");
        // Stays valid while the children are read: a map keeps its elements in place, and no
        // definition can be added inside braces.
        const Definition_s& definition = found->second;
        Use_s use{Arguments(name, definition.parameters), {}, line};
        if (lexer.Next().kind == Token_s::Open && !definition.takesChildren) Fail(name + " takes no children");
        Block(use.children, depth);
        use.Expand(definition.objects, objects);
    }

    // For parameters a, b and c=$(a)_x, the values 1 2 give a=1, b=2, c=1_x; the values 1 a=5 give
    // a=5, b=1, c=5_x. If a name is given twice, the last value counts.
    Parameters_t Arguments(const std::string& definition, const Parameters_t& parameters) {
        std::vector<std::string> inOrder;
        std::map<std::string, std::string> byName;
        while (IsText())
            if (const auto named = TakeNamedValue())
                byName[named->name] = *named->value;
            else
                inOrder.push_back(Take());

        Parameters_t arguments;
        auto next = inOrder.begin();
        // Arguments grow in the order of the parameters, so a default finds the earlier ones
        // filled in. extract takes out what is used, and what remains in byName is unknown to the
        // definition.
        for (const auto& [name, fallback] : parameters)
            if (const auto given = byName.extract(name))
                arguments.push_back({name, given.mapped()});
            else if (fallback)
                arguments.push_back({name, Substitute(*fallback, arguments)});
            else if (next != inOrder.end())
                arguments.push_back({name, *next++});
            else
                Fail(definition + " needs a value for " + name);
        if (!byName.empty()) Fail(definition + " has no parameter " + byName.begin()->first);
        if (next != inOrder.end()) Fail("'" + *next + "' is one value too many for " + definition);
        return arguments;
    }

    void Object(Object_s& object, int depth) {
        object.line = lexer.Line();
        object.cls = Take();
        const bool mayBeNameless = std::ranges::count(nameless, object.cls) != 0;
        // Settles name and label: text dx "Width" gives the name dx and the label Width,
        // pushbutton "OK" gives both from one text, and option dx has no label. A quoted text
        // never counts as an attribute, even in capitals.
        if (IsText() && !(mayBeNameless && IsAttribute())) {
            const bool isQuoted = lexer.Next().kind == Token_s::Quoted;
            object.name = Take();
            if (IsText() && !IsAttribute())
                object.attributes.emplace_back("LABEL", Take());
            else if (isQuoted)
                object.attributes.emplace_back("LABEL", object.name);
        }
        while (IsText()) {
            if (!IsAttribute()) Fail("'" + lexer.Next().text + "' belongs to no attribute");
            const std::string attribute = Take();
            if (!IsText()) Fail(attribute + " has no value");
            // The first value is taken whatever it looks like, so TYPE DOUBLE works. After it a
            // bare word of capitals begins the next attribute: ITEMS A "B" C 1 gives ITEMS twice,
            // A and B, and then C with 1.
            do object.attributes.emplace_back(attribute, Take());
            while (IsText() && !IsAttribute());
        }
        Block(object.children, depth);
    }

    Lexer_c lexer;
    Library_s& library;
    // Set only while Define is at work; its presence makes Checked look for parameters and allows
    // $children.
    std::optional<Definition_s> defining;
};

}  // namespace

// The pointer leads into attributes and holds until that list changes.
const std::string* Object_s::Find(std::string_view attribute) const {
    const auto found = std::ranges::find(attributes, attribute, &std::pair<std::string, std::string>::first);
    return found != attributes.end() ? &found->second : nullptr;
}

bool Parse(std::string_view text, std::vector<Object_s>& objects, std::string& error, const Include_t& include) {
    Library_s library{include};
    // Read into a list of its own, so an error halfway leaves the caller's objects untouched.
    std::vector<Object_s> read;
    try {
        Parser_c(text, library).Objects(read, 0);
    } catch (const Error_s& found) {
        error = found.Text();
        return false;
    }
    if (objects.empty())
        objects = std::move(read);
    else
        std::ranges::move(read, std::back_inserter(objects));
    return true;
}

// Compares exactly, with regard to case. Parse does not ask it and accepts other class names too.
bool IsKnownClass(std::string_view cls) {
    static constexpr std::array known{
        "string",     "string_utf8",  "action",        "group",        "menu",       "popupmenu", "toolbar",     "command", "subcommand",
        "input",      "world",        "workarea",      "frame",        "dialog",     "globals",   "option",      "bitmap",  "maincontainer",
        "container",  "row",          "bulletinboard", "tabbedwindow", "tabbeditem", "subframe",  "textlabel",   "text",    "checkbutton",
        "optionmenu", "optionbutton", "pushbutton",    "list",         "table",      "column",    "treecontrol", "scale",   "separator",
        "mainoption", "suboption",    "checkoption",   "toolbutton",   "state",      "case",      "on"};
    return std::ranges::count(known, cls) != 0;
}

}  // namespace fenestra::ail
