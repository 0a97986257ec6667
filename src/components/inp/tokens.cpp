#include "components/inp/tokens.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdarg>

#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "os/text.h"

namespace {

constexpr size_t longestToken = 20478;
constexpr int endOfFile = -1;

struct Context_s {
    std::string name, text, firstFault{};
    InpPosition_s at{0, 1};
    bool isOpen = false, endedInAWord = false;
} context;

int peek() { return context.at.offset < context.text.size() ? static_cast<unsigned char>(context.text[context.at.offset]) : endOfFile; }

int take() {
    const int character = peek();
    if (character != endOfFile) ++context.at.offset;
    if (character == '\n') ++context.at.line;
    return character;
}

int takeOutsideComments() {
    int character = take();
    while (character == '/' && peek() == '*') {
        take();
        do character = take();
        while (character != endOfFile && !(character == '*' && peek() == '/'));
        if (character == endOfFile) {
            context.endedInAWord = true;
            return endOfFile;
        }
        take();
        character = take();
    }
    return character;
}

bool closeFile(bool isInAWord) {
    context.isOpen = false;
    context.endedInAWord |= isInAWord;
    return false;
}

// Behind white space and a plus sign, as the C library reads numbers, but the same in every locale.
template <class Number>
bool scan(std::string_view text, Number& value) {
    text = tools::Trimmed(text);
    if (text.starts_with('+')) text.remove_prefix(1);
    return std::from_chars(text.data(), text.data() + text.size(), value).ec == std::errc() && std::isfinite(double(value));
}

template <class Number>
bool readNonnegative(Number& value, char separator, const char* illegal) {
    InpToken_s token;
    Number read = -1;
    if (!inp_read_token(token)) return false;
    if (!scan(token.text, read) || read < 0) return inp_reject("%s '%s'\n", illegal, token.text.c_str());
    if (token.delimiter != separator)
        return inp_reject("%s : '%s %c'\n", separator == ',' ? "Missing comma" : "Missing bracket )", token.text.c_str(), token.delimiter);
    value = read;
    return true;
}

}  // namespace

int InpToken_s::Integer() const { return text.empty() ? 0 : atoi_or_unset(text); }

int InpToken_s::Place() const {
    constexpr int farthest = 100000;
    return std::clamp(Integer(), -farthest, farthest);
}

InpFile_c::InpFile_c(const std::string& path) {
    std::optional<std::string> text = tool_exist_file(path) ? tools::LoadFile(path) : std::nullopt;
    exists = text.has_value();
    context = {.name = path, .text = std::move(text).value_or(""), .isOpen = exists};
    context.text = os::ReadAsUtf8(context.text, os::AnsiCodePage());
}

InpFile_c::~InpFile_c() {
    context.isOpen = false;
    context.text = std::string();
}

bool inp_read_token(InpToken_s& token) {
    if (!context.isOpen) return false;
    token = {};
    for (bool isQuoted = false;;) {
        int character = takeOutsideComments();
        if (character == endOfFile) return closeFile(isQuoted || !token.text.empty());
        if (character == '"' && !isQuoted) {
            if (!token.text.empty()) return false;
            isQuoted = true;
            continue;
        }
        if (character == '"' && peek() == '"') {
            take();
        } else if (character == '"') {
            do character = takeOutsideComments();
            while (character == ' ');
            if (character == endOfFile) return closeFile(true);
            token.delimiter = char(character);
            return true;
        } else if (character < (isQuoted ? 32 : 33)) {
            continue;
        } else if (!isQuoted && std::string_view(",(){}").find(char(character)) != std::string_view::npos) {
            token.delimiter = char(character);
            return true;
        }
        token.text += char(character);
        if (token.text.size() > longestToken) return inp_reject("Name too long '%s'\n", token.text.c_str());
    }
}

bool inp_read_keyword(InpToken_s& token) {
    while (context.isOpen)
        if (inp_read_token(token)) return true;
    return false;
}

bool inp_file_is_open() { return context.isOpen; }
bool inp_file_ended_in_a_word() { return context.endedInAWord; }
const std::string& inp_current_file_name() { return context.name; }
int inp_current_line() { return context.at.line; }
InpPosition_s inp_position() { return context.at; }

void inp_return_to(InpPosition_s position) {
    context.at = position;
    context.isOpen = true;
    context.endedInAWord = false;
}

bool inp_read_line(ToolFile_c* file, std::string& line) {
    while (tool_read_line(file, line)) {
        if (line.starts_with("\xEF\xBB\xBF")) line.erase(0, 3);
        line = std::string(tools::Trimmed(line));
        const bool isPath =
            line.starts_with("\"/") || (line.starts_with('/') && tool_exist_directory(line));  // no comment in spite of the slash
        if (!line.empty() && (isPath || line.substr(0, 2).find('/') == std::string::npos)) return true;
    }
    return false;
}

bool inp_reject(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string text = tools::FormatTextVA(format, arguments);
    va_end(arguments);
    const std::string fault = context.name + " (" + std::to_string(context.at.line) + "): " + text;
    logPrintf(1, "%s", fault.c_str());
    if (context.firstFault.empty()) context.firstFault = tools::Trimmed(fault);
    return false;
}

const std::string& inp_first_fault() { return context.firstFault; }

bool inp_expect(const InpToken_s& token, InpMissing_e missing) {
    using enum InpMissing_e;
    const char* text = token.text.c_str();
    const char found = token.delimiter;
    switch (missing) {
        case Comma: return found == ',' || inp_reject("Missing comma ,\n");
        case CommaAfter: return found == ',' || inp_reject("Missing comma : '%s %c'\n", text, found);
        case Bracket: return found == ')' || inp_reject("Missing bracket )\n");
        case BracketAfter: return found == ')' || inp_reject("Missing bracket ): '%s %c'\n", text, found);
        case SpacedBracketAfter: return found == ')' || inp_reject("Missing bracket ) : '%s %c'\n", text, found);
        case BracketOrCommaAfter: return found == ')' || found == ',' || inp_reject("Missing bracket ) or comma : '%s %c'\n", text, found);
        case OpeningBracket: return found == '(' || inp_reject("Missing bracket (: '%s %c'\n", text, found);
        case Brace: return found == '{' || inp_reject("Missing bracket {\n");
    }
    return false;
}

bool inp_read_item(InpToken_s& token, InpMissing_e missing) { return inp_read_token(token) && inp_expect(token, missing); }

bool inp_read_opening_brace() {
    InpToken_s token;
    return inp_read_item(token, InpMissing_e::Brace);
}

bool inp_scan_integer(std::string_view text, int& value) { return scan(text, value); }

int atoi_or_unset(std::string_view text) {
    int value = 0;
    return text.empty() ? INP_UNSET : scan(text, value) ? value : 0;
}

double atof_or_unset(std::string_view text) {
    double value = 0;
    return text.empty() ? INP_UNSET : scan(text, value) ? value : 0;
}

bool read_nonnegative_int(int& value, char separator, const char* illegal) { return readNonnegative(value, separator, illegal); }
bool read_nonnegative_double(double& value, char separator, const char* illegal) { return readNonnegative(value, separator, illegal); }

bool read_count_and_bracket(int& count, const char* illegal) {
    InpToken_s token;
    int read = 0;
    if (!inp_read_token(token)) return false;
    if (!scan(token.text, read) || read < 0) return inp_reject("%s: '%s'\n", illegal, token.text.c_str());
    if (token.delimiter != ')') return inp_reject("Missing closing bracket: '%s %c'\n", token.text.c_str(), token.delimiter);
    count = read;
    return true;
}

bool read_position_pair(int& x, int& y) {
    InpToken_s first, second;
    if (!inp_read_item(first, InpMissing_e::Comma) || !inp_read_item(second, InpMissing_e::BracketAfter)) return false;
    x = first.Place();
    y = second.Place();
    return true;
}
