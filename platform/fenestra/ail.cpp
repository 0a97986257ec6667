#include "fenestra/ail.h"

#include <algorithm>
#include <array>

namespace fenestra::ail {
namespace {

constexpr std::array nameless{"row", "container", "maincontainer", "bulletinboard", "tabbedwindow", "separator"};
constexpr int deepest = 100;

struct Token_s {
    enum Kind_e { Word, Quoted, Open, Close, End, File } kind = File;  // End: of the line, or ';'
    std::string text;
    int line = 0;
};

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
            if (text[at++] == '\\') at = text.find('\n', at) + 1, ++line;
        next.line = line;
        next.text.clear();
        if (at == text.size()) {
            next.kind = Token_s::File;
            return;
        }
        switch (const char c = text[at]) {
            case '#': at = std::min(text.find('\n', at), text.size()); return Advance();
            case '\n': ++line; [[fallthrough]];
            case ';': next.kind = Token_s::End; break;
            case '{': next.kind = Token_s::Open; break;
            case '}': next.kind = Token_s::Close; break;
            case '"': return Quoted();
            default:
                (void)c;
                next.kind = Token_s::Word;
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
        if (at == text.size() || text[at] != '"') error = "a text has no closing quote";
        ++at;
        at = std::min(at, text.size());
    }

    std::string_view text;
    size_t at = 0;
    int line = 1;
    Token_s next;
    std::string error;
};

bool IsAttributeName(std::string_view word) {
    return !word.empty() && word[0] >= 'A' && word[0] <= 'Z' &&
           std::ranges::all_of(word, [](char c) { return (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_'; });
}

class Parser_c {
public:
    explicit Parser_c(std::string_view text) : lexer(text) { lexer.Advance(); }

    // Objects up to a closing brace, or to the end of the file.
    bool Objects(std::vector<Object_s>& objects, int depth) {
        while (true) {
            if (!lexer.Error().empty()) return Fail(lexer.Error());
            switch (lexer.Next().kind) {
                case Token_s::End: lexer.Advance(); break;
                case Token_s::Close: return depth ? true : Fail("'}' without '{'");
                case Token_s::File: return depth ? Fail("'}' is missing") : true;
                case Token_s::Word:
                    if (depth == deepest) return Fail("nested too deep");
                    if (!Object(objects.emplace_back(), depth)) return false;
                    break;
                default: return Fail("a class name is missing");
            }
        }
    }

    const std::string& Error() const { return error; }

private:
    bool Fail(const std::string& what) {
        error = std::to_string(lexer.Line()) + ": " + what;
        return false;
    }

    bool IsText() const { return lexer.Next().kind == Token_s::Word || lexer.Next().kind == Token_s::Quoted; }
    bool IsAttribute() const { return lexer.Next().kind == Token_s::Word && IsAttributeName(lexer.Next().text); }

    std::string Take() {
        std::string text = lexer.Next().text == "$parameter" ? std::string(parameterMark) : lexer.Next().text;
        lexer.Advance();
        return text;
    }

    bool Object(Object_s& object, int depth) {
        object.line = lexer.Line();
        object.cls = Take();
        const bool mayBeNameless = std::ranges::count(nameless, object.cls) != 0;
        if (IsText() && !(mayBeNameless && IsAttribute())) {
            const bool isQuoted = lexer.Next().kind == Token_s::Quoted;
            object.name = Take();
            if (IsText() && !IsAttribute())
                object.attributes.emplace_back("LABEL", Take());
            else if (isQuoted)
                object.attributes.emplace_back("LABEL", object.name);
        }
        while (IsText()) {
            if (!IsAttribute()) return Fail("'" + lexer.Next().text + "' belongs to no attribute");
            const std::string attribute = Take();
            if (!IsText()) return Fail(attribute + " has no value");
            do object.attributes.emplace_back(attribute, Take());
            while (IsText() && !IsAttribute());
        }
        if (lexer.Next().kind != Token_s::Open) return true;
        lexer.Advance();
        if (!Objects(object.children, depth + 1)) return false;
        lexer.Advance();
        return true;
    }

    Lexer_c lexer;
    std::string error;
};

}  // namespace

const std::string* Object_s::Find(std::string_view attribute) const {
    const auto found = std::ranges::find(attributes, attribute, &std::pair<std::string, std::string>::first);
    return found != attributes.end() ? &found->second : nullptr;
}

bool Parse(std::string_view text, std::vector<Object_s>& objects, std::string& error) {
    Parser_c parser(text);
    std::vector<Object_s> read;
    if (!parser.Objects(read, 0)) {
        error = parser.Error();
        return false;
    }
    if (objects.empty())
        objects = std::move(read);
    else
        std::ranges::move(read, std::back_inserter(objects));
    return true;
}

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
