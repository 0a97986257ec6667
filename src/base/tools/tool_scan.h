#pragma once

// Looking inside texts: wildcards, tokens, brackets and quotes, variables between markers, natural order.

#include <functional>
#include <optional>
#include <string>
#include <string_view>

// 1 when the whole text fits. '*' and '%' stand for any characters, '?' and '$' for one, "[abc]" for one of these.
// A star that is not the last character of the pattern leaves at least one character to the rest of it. A null pattern fits every text.
int tool_match_wildcard(const char* pattern, const char* text, int ignoreCase);

// Natural order: digits by the value of their number, so that a2 comes before a10. -1, 0 or 1; null first.
int tool_strcmp_natural(const char* a, const char* b);
int tool_stricmp_natural(const char* a, const char* b);
int tool_compare_number_runs(const char* a, const char* b);  // the numbers at the beginning, with their sign

// Tokens ----------------------------------------------------------------------------------------------------------------------------------

// The next token, cut out in place. The first call gets the text, each further one the cursor's value; null ends the run.
// `delimiter` receives the character that ended the token.
char* tool_strtok_r(char* position, const char* delimiters, char** cursor, char* delimiter = nullptr);  // without empty tokens
char* tool_strsep(char* position, const char* delimiters, char** cursor, char* delimiter = nullptr);    // with them

using toolTokenFunction_t = int (*)(const char* token, void* data);
using toolTokenText_t = char* (*)(const char* token, void* data);
using toolFreeText_t = int (*)(char** text);  // tool_free_string, or null for texts that stay

int tool_foreach_token(const char* text, const char* delimiters, toolTokenFunction_t, void* data);  // not for empty tokens; 1 when it ran
char* tool_map_tokens(const char* text, const char* delimiters, toolTokenText_t, toolFreeText_t,
                      void* data);  // the answers joined, or null

// Brackets and quotes
// -----------------------------------------------------------------------------------------------------------------------

int tool_brace_direction(char c);                                                    // 1 for ( [ {, -1 for ) ] }, else 0
char tool_matching_brace(char c);                                                    // 0 for other characters
const char* tool_find_closing_brace(char open, char close, const char* text);        // for a text that begins with `open`
bool tool_find_brace_pair(const char* text, const char** open, const char** close);  // the first pair; prints a missing closer
const char* tool_find_unquoted(const char* text, const char* set);  // the first character of the set outside brackets and double quotes

// Variables
// ---------------------------------------------------------------------------------------------------------------------------------

// The text with each name between two markers replaced by what lookup answers; a name without an answer stays as it is written.
std::string toolExpandVariables(std::string_view text, std::string_view open, std::string_view close,
                                const std::function<std::optional<std::string>(const std::string& name)>& lookup);

using toolLookup_t = char* (*)(const char* name);
using toolLookupData_t = char* (*)(const char* name, void* data);
char* tool_expand_variables(const char* text, const char* open, const char* close, toolLookupData_t, toolFreeText_t, void* data);
char* tool_expand_percent_variables(const char* text, toolLookup_t, toolFreeText_t);  // %NAME%

// The value behind `key =`, wherever the key stands in the line: up to the next double quote when it begins with one, else up to a
// separator. False when there is none or it is empty.
bool tool_get_key_value(std::string_view line, std::string_view key, std::string& value, std::string_view separators = " ;");

// Numbers and characters
// --------------------------------------------------------------------------------------------------------------------

int tool_char_from_name(const char* name, int otherwise);  // "phi", "\65", "unicode 8960", or the first character; otherwise for "none"
// Each run of characters of the set, read as a number: its first four characters count. Returns the runs, however many fit into `values`.
int tool_extract_numbers(const char* text, const char* set, int maximum, int* values);
