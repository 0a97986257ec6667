/*
 * Scans C texts for wildcard patterns, natural order, tokens, brackets, variables and numbers.
 * Most work is done by moving a pointer or view through the text, with small helpers that step
 * over a character, a run of digits or a quoted part. tool_strtok_r and tool_strsep cut the
 * caller's text itself, whereas the token functions with a callback hand out copies and leave it
 * alone. The variable functions for C callers wrap their callbacks and end in toolExpandVariables,
 * which does the replacing.
 */
#include "base/tools/tool_scan.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "base/tools/tool_dstring.h"
#include "os/text.h"

namespace {

// Only compared, not read through. It differs from null so that a cursor set to null can begin a
// run.
char* const endOfRun = reinterpret_cast<char*>(0xDEADBEEF);  // what a cursor holds behind the last token

char upper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }

// Steps over UTF-8 continuation bytes, which have the top bits 10. The text must not be at its
// end, because the first step is taken without looking.
const char* behindCharacter(const char* text) {  // of one to four bytes
    for (++text; (*text & 0xC0) == 0x80;) ++text;
    return text;
}

// The place behind the first character of the text when the pattern's first item fits it, else null. `pattern` moves behind its item.
const char* matchOne(const char*& pattern, const char* text, bool ignoreCase) {
    const auto fits = [&](const char* listed) {  // a set means just the characters in it, also when case is ignored
        return std::strncmp(listed, text, static_cast<size_t>(behindCharacter(listed) - listed)) == 0;
    };
    if (!*pattern || !*text) return nullptr;
    if (*pattern == '?' || *pattern == '$') {
        ++pattern;
        return behindCharacter(text);
    }
    // A '[' without a ']' is an ordinary character. There are no ranges: [a-c] fits a, - and c.
    // The empty set [] fits nothing.
    if (const char* const end = *pattern == '[' ? std::strchr(pattern, ']') : nullptr) {
        bool found = false;
        for (const char* c = pattern + 1; !found && c < end; c = behindCharacter(c)) found = fits(c);
        pattern = end + 1;
        return found ? behindCharacter(text) : nullptr;
    }
    // Ordinary characters go byte by byte, so one of two bytes takes two calls, unlike a set or
    // '?', which takes it whole.
    if (ignoreCase ? upper(*pattern) != upper(*text) : *pattern != *text) return nullptr;
    ++pattern;
    return text + 1;
}

struct Run_s {  // digits at the beginning of a text
    long long value;
    int digits;
};
// Stops at ten digits, so the value cannot overflow; a count of 10 therefore means ten or more.
// The minus sign is not counted.
Run_s readRun(const char* text) {
    const bool isNegative = *text == '-';
    if (isNegative) ++text;
    Run_s run{0, 0};
    for (; run.digits < 10 && tool_isdigit(text[run.digits]); ++run.digits) run.value = run.value * 10 + (text[run.digits] - '0');
    if (isNegative) run.value = -run.value;
    return run;
}

int compare(long long a, long long b) { return (a > b) - (a < b); }

// Writes a NUL over the delimiter, so the text must be writable, and reads that character first to
// hand it out. "a,b" cut at ',' gives "a", the delimiter ',' and a cursor at "b"; the last token
// gives the delimiter 0 and endOfRun.
char* cutToken(char* position, const char* delimiters, char** cursor, char* delimiter) {
    char* const end = position + std::strcspn(position, delimiters);
    if (delimiter) *delimiter = *end;
    *cursor = *end ? end + 1 : endOfRun;
    *end = 0;
    return position;
}

// The cursor is read here before anything is written to it, so the caller must initialise it
// before the first call. Where the scan starts is decided by the position alone; to go on, the
// caller passes the cursor as position.
bool canTokenize(const char* position, const char* delimiters, char* const* cursor) {
    return position && position != endOfRun && delimiters && cursor && *cursor != endOfRun;
}

// Empty tokens are skipped. The callback gets a terminated temporary copy that is gone after the
// call, so it must not keep the pointer.
template <class Function>
void forEachToken(std::string_view text, std::string_view delimiters, Function function) {
    for (size_t begin; (begin = text.find_first_not_of(delimiters)) != std::string_view::npos;) {
        text.remove_prefix(begin);
        const std::string_view token = text.substr(0, text.find_first_of(delimiters));
        function(std::string(token).c_str());
        text.remove_prefix(token.size());
    }
}

const char* behindQuotes(const char* quote) {  // null when the text ends first
    do quote = std::strchr(quote + 1, '"');
    while (quote && quote[-1] == '\\');
    return quote ? quote + 1 : nullptr;
}

}  // namespace

int tool_match_wildcard(const char* pattern, const char* text, int ignoreCase) {
    if (!text) return 0;
    if (!pattern) return 1;
    // Remembering one star is enough to go back. For "*ab" and "aab", the star first takes
    // nothing, 'a' fits and 'b' fails against the second 'a'; then the star takes one 'a' and the
    // rest fits to the end.
    const char *starPattern = nullptr, *starText = nullptr;  // behind the last star, and where its text ends so far
    while (true) {
        if (*pattern == '*' || *pattern == '%') {
            if (!*++pattern) return 1;
            if (!*text) return 0;
            starPattern = pattern;
            starText = text;
            continue;
        }
        if (!*pattern && !*text) return 1;
        const char* rest = pattern;
        if (const char* const behind = matchOne(rest, text, ignoreCase != 0)) {
            pattern = rest;
            text = behind;
            continue;
        }
        // The last star takes one character more. Those before it need not: they would only leave it less.
        if (!starPattern || !*(starText = behindCharacter(starText))) return 0;
        pattern = starPattern;
        text = starText;
    }
}

// Natural order
// -----------------------------------------------------------------------------------------------------------------------------

int tool_strcmp_natural(const char* a, const char* b) {
    if (!a || !b) return tool_strcmp(a, b);
    // Digits on both sides are compared as numbers, so "a2" comes before "a10", where bytes would
    // put '1' first. Equal runs are not jumped over; the loop goes on one character at a time.
    for (; *a && *b; ++a, ++b) {
        const int order = tool_isdigit(*a) && tool_isdigit(*b) ? tool_compare_number_runs(a, b)
                                                               : compare(static_cast<unsigned char>(*a), static_cast<unsigned char>(*b));
        if (order != 0) return order;
    }
    return (*a != 0) - (*b != 0);
}

int tool_stricmp_natural(const char* a, const char* b) {
    if (!a || !b) return tool_strcmp(a, b);
    // Works on copies because tool_strlwr changes its text in place.
    std::string x(a), y(b);
    return tool_strcmp_natural(tool_strlwr(x.data()), tool_strlwr(y.data()));
}

int tool_compare_number_runs(const char* a, const char* b) {
    if (!a || !b) return tool_strcmp(a, b);
    const Run_s x = readRun(a), y = readRun(b);
    if (x.digits < 10 && y.digits < 10) return compare(x.value, y.value);
    return x.digits == y.digits ? tool_strcmp(a, b) : compare(x.digits, y.digits);
}

// Tokens
// ------------------------------------------------------------------------------------------------------------------------------------

char* tool_strtok_r(char* position, const char* delimiters, char** cursor, char* delimiter) {
    if (!canTokenize(position, delimiters, cursor)) return nullptr;
    // Leading delimiters are skipped, so no token is empty: "a,,b" gives a and b. When nothing
    // else is left, the run ends without a token.
    position += std::strspn(position, delimiters);
    if (*position) return cutToken(position, delimiters, cursor, delimiter);
    *cursor = endOfRun;
    return nullptr;
}

// Skips nothing, so neighbouring delimiters enclose an empty token: "a,,b" gives a, an empty text
// and b.
char* tool_strsep(char* position, const char* delimiters, char** cursor, char* delimiter) {
    return canTokenize(position, delimiters, cursor) ? cutToken(position, delimiters, cursor, delimiter) : nullptr;
}

int tool_foreach_token(const char* text, const char* delimiters, toolTokenFunction_t function, void* data) {
    if (!text || !delimiters || !function) return 0;
    forEachToken(text, delimiters, [&](const char* token) { function(token, data); });
    return 1;
}

// Joins the answers with nothing between them into a heap text for the caller, or null when there
// was nothing to join. An answer is released only after it has been appended; without a release
// function it stays with the callback.
char* tool_map_tokens(const char* text, const char* delimiters, toolTokenText_t function, toolFreeText_t release, void* data) {
    char* joined = nullptr;
    if (!text || !delimiters || !function) return joined;
    forEachToken(text, delimiters, [&](const char* token) {
        char* answer = function(token, data);
        tool_strcat(&joined, answer);
        if (answer && release) release(&answer);
    });
    return joined;
}

// Brackets and quotes
// -------------------------------------------------------------------------------------------------------------------------

int tool_brace_direction(char c) { return c == '(' || c == '[' || c == '{' ? 1 : c == ')' || c == ']' || c == '}' ? -1 : 0; }

char tool_matching_brace(char c) {
    static constexpr std::string_view braces = "()[]{}";
    const size_t place = braces.find(c);
    // Opening brackets stand at even places with their partners behind them, so flipping the
    // lowest bit finds the partner: '[' at 2 gives 3, ']' at 3 gives 2.
    return place == std::string_view::npos ? '\0' : braces[place ^ 1];
}

// The text must begin with the opening bracket, or the depth is still 0 after an ordinary first
// character and that one is returned. In "(a(b)c)" the depth goes 1, 1, 2, 2, 1, 1, 0 and the last
// character is the answer. Other kinds of brackets and quotes don't count.
const char* tool_find_closing_brace(char open, char close, const char* text) {
    for (int depth = 0; text && *text; ++text) {
        depth += (*text == open) - (*text == close);
        if (depth == 0) return text;
    }
    return nullptr;
}

bool tool_find_brace_pair(const char* text, const char** open, const char** close) {
    const char* const first = tool_strpbrk(text, "([{");
    const char* const last = first ? tool_find_closing_brace(*first, tool_matching_brace(*first), first) : nullptr;
    if (open) *open = first;
    if (close) *close = last;
    if (first && !last) std::printf("Syntax error (can not find matching brace): \n  '%s'\n", text);
    return last != nullptr;
}

// Skips bracketed groups and quoted parts whole: in "f(a,b),c" the first ',' found is the one
// behind the ')'. These tests come before the set, so an opening bracket in the set is not found.
// A group or quote that never closes ends the search with null.
const char* tool_find_unquoted(const char* text, const char* set) {
    if (!text || !set) return nullptr;
    for (const char* c = text; c && *c;) {
        if (tool_brace_direction(*c) == 1) {
            const char* const close = tool_find_closing_brace(*c, tool_matching_brace(*c), c);
            c = close ? close + 1 : nullptr;
        } else if (*c == '"' && (c == text || c[-1] != '\\')) {
            c = behindQuotes(c);
        } else if (std::strchr(set, *c)) {
            return c;
        } else {
            ++c;
        }
    }
    return nullptr;
}

// Variables
// -----------------------------------------------------------------------------------------------------------------------------------

std::string toolExpandVariables(std::string_view text, std::string_view open, std::string_view close,
                                const std::function<std::optional<std::string>(const std::string& name)>& lookup) {
    std::string expanded;
    // Values go straight to the result and are not searched again, so marks inside a value stay as
    // they are. An empty mark would be found everywhere without progress, so the text then stays
    // unchanged.
    while (!open.empty() && !close.empty()) {
        const size_t begin = text.find(open), name = begin + open.size();
        const size_t end = begin == std::string_view::npos ? begin : text.find(close, name);
        if (end == std::string_view::npos) break;
        const auto value = lookup(std::string(text.substr(name, end - name)));
        // An unknown name keeps its text and opening mark, while an empty value counts as known
        // and removes the variable.
        expanded.append(text.substr(0, value ? begin : end)).append(value.value_or(""));
        text.remove_prefix(value ? end + close.size() : end);  // that mark may open the next name: "50%">%TITLE%"
    }
    return expanded.append(text);
}

char* tool_expand_variables(const char* text, const char* open, const char* close, toolLookupData_t lookup, toolFreeText_t release,
                            void* data) {
    if (!text || !open || !close || !lookup) return nullptr;
    const auto find = [&](const std::string& name) {
        char* answer = lookup(name.c_str(), data);
        // Copied before the release, as the answer may be gone afterwards. Null means an unknown
        // name.
        const auto value = answer ? std::optional<std::string>(answer) : std::nullopt;
        if (answer && release) release(&answer);
        return value;
    };
    return tool_strdup(toolExpandVariables(text, open, close, find).c_str());
}

char* tool_expand_percent_variables(const char* text, toolLookup_t lookup, toolFreeText_t release) {
    // The lookup function travels as the address of the parameter, which lives until the expansion
    // is done.
    const auto find = [](const char* name, void* data) { return (*static_cast<toolLookup_t*>(data))(name); };
    return lookup ? tool_expand_variables(text, "%", "%", find, release, &lookup) : nullptr;
}

// False goes with an empty value, be it for a missing key, no '=', an unclosed quote or nothing
// behind the '='. Separators end only an unquoted value. The line and key must not be views of the
// value, which is cleared first.
bool tool_get_key_value(std::string_view line, std::string_view key, std::string& value, std::string_view separators) {
    value.clear();
    const size_t place = line.find(key);
    if (place == std::string_view::npos) return false;
    const auto skipBlanks = [&] { line.remove_prefix(std::min(line.find_first_not_of(' '), line.size())); };
    line.remove_prefix(place + key.size());
    skipBlanks();
    if (!line.starts_with('=')) return false;
    line.remove_prefix(1);
    skipBlanks();
    if (!line.starts_with('"')) {
        value = line.substr(0, line.find_first_of(separators));
    } else if (const size_t end = line.find('"', 1); end != std::string_view::npos) {
        value = line.substr(1, end - 1);
    }
    return !value.empty();
}

// Numbers and characters
// ------------------------------------------------------------------------------------------------------------------------

int tool_char_from_name(const char* name, int otherwise) {
    // The words come before the general case, where "phi" would give just the code of 'p'. One
    // character of any kind stands between "unicode" and its number: both "unicode 65" and "\65"
    // give 65, as does "A".
    if (!name || tool_stricmp(name, "none") == 0) return otherwise;
    if (tool_strcmp(name, "phi") == 0) return 248;
    if (tool_strcmp(name, "PHI") == 0) return 216;
    if (tool_strlen(name) > 8 && tool_strnicmp(name, "unicode", 7) == 0) return tool_atoi(name + 8);
    if (*name == '\\') return tool_atoi(name + 1);
    return *name ? static_cast<int>(os::ToUtf32(std::string_view(name, behindCharacter(name))).front()) : 0;
}

// Runs beyond the maximum are counted but not stored, so the result can exceed the number of
// values written. Only the first four characters of a run are read: with the digits as set, "12,
// 34567" gives 12 and 3456.
int tool_extract_numbers(const char* text, const char* set, int maximum, int* values) {
    int runs = 0;
    if (!text || !set || !values) return runs;
    while (*(text += std::strcspn(text, set))) {
        const size_t length = std::strspn(text, set);
        if (runs < maximum) values[runs] = std::atoi(std::string(text, std::min<size_t>(length, 4)).c_str());
        ++runs;
        text += length;
    }
    return runs;
}
