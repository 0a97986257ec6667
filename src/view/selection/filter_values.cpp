/*
 * Splits the text of a filter field into values at the user's separator. The text is first cut at
 * every separator, and pieces between an opening and a closing quote are then joined again.
 */
#include "view/selection/filter_values.h"

#include <algorithm>

#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "fundora/text.h"

namespace {

// Steps over quotes that have a backslash before them; npos when no other is left.
size_t findQuote(std::string_view text, size_t from) {
    while ((from = text.find('"', from)) != text.npos && from > 0 && text[from - 1] == '\\') ++from;
    return from;
}

bool endsInQuote(std::string_view text) { return !text.empty() && findQuote(text, text.size() - 1) != text.npos; }

bool hasBalancedQuotes(std::string_view text) {
    bool isBalanced = true;
    for (size_t at = 0; (at = findQuote(text, at)) != text.npos; ++at) isBalanced = !isBalanced;
    return isBalanced;
}

}  // namespace

char sel_get_filter_separator() {
    const std::string choice = tools::AsciiLower(optOptions_c::Get().GetString("QZ_FILTER_SEPARATOR_CHAR"));
    if (choice.empty() || choice == "none" || choice == "space") return ' ';
    // The number starts behind "unicode:" or the backslash, so "unicode:44" gives a comma. Other
    // choices count by their first character, and a zero falls back to a blank.
    const size_t code = choice.size() > 8 && choice.starts_with("unicode") ? 8 : choice[0] == '\\' ? 1 : 0;  // unicode:44, \44, \0x2c
    const char separator = code ? static_cast<char>(tool_atoi(choice.c_str() + code)) : choice[0];
    return separator ? separator : ' ';
}

void sel_split_filter_values(std::string_view text, std::vector<std::string>& values, bool removeQuotes) {
    const char separator = sel_get_filter_separator();
    const bool isBalanced = hasBalancedQuotes(text);  // otherwise quotes are characters like others
    bool isOpen = false;                              // the last value goes on
    for (size_t begin = 0, end = 0; end < text.size(); begin = end + 1) {
        end = std::min(text.find(separator, begin), text.size());
        if (end == begin) continue;
        std::string_view piece = tools::Trimmed(text.substr(begin, end - begin));
        // With blanks as separators, "with blanks" arrives as two pieces: the first opens the
        // value, the second ends in a quote and closes it.
        if (isOpen) {
            std::string& value = values.back() += separator;
            value += piece;
            if (!endsInQuote(value)) continue;
            isOpen = false;
            if (removeQuotes) value.pop_back();
        } else if (isBalanced && piece.starts_with('"')) {
            const size_t close = findQuote(piece, 1);
            isOpen = close == piece.npos;
            if (!isOpen && !endsInQuote(piece)) continue;  // "a"b is no value
            if (removeQuotes) piece = piece.substr(1, piece.size() - (isOpen ? 1 : 2));
            values.emplace_back(piece);
        } else {
            values.emplace_back(piece);
        }
    }
    // Backslashes go last, as findQuote needs them until all pieces are split.
    for (std::string& value : values)
        for (size_t at = 0; (at = value.find("\\\"", at)) != value.npos; ++at) value.erase(at, 1);
}
