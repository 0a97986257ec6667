#pragma once

// C texts. A dynamic string is a char* variable of the caller's that is null (no text) or a heap block; operations that may replace the
// block take its address, the "slot". Null arguments never fail: each operation answers them with a neutral result.
// Numbers read and write '.' whatever the locale. Results in scratch buffers hold until the next call of the same function.
// New code uses std::string; these are for interfaces that hand out heap texts.

#include <cstdarg>
#include <cstddef>

// Copies and assignment: they return the slot's new text ------------------------------------------------------------------------------

char* tool_strdup(const char* text);
char* tool_strcpy(char** to, const char* from);  // null `from` frees the slot
char* tool_strcat(char** to, const char* from);
char* tool_strncpy(char** to, const char* from, int count);  // a negative count: the whole of `from`
char* tool_strncat(char** to, const char* from, int count);
int tool_free_string(char** text);  // 0 only for a null address
void* tool_memdup(const void* block, int size);

char* tool_sprintf(char** to, const char* format, va_list) __attribute__((format(printf, 2, 0)));
char* tool_strprintf(char** to, const char* format, ...) __attribute__((format(printf, 2, 3)));

// Comparing and searching -------------------------------------------------------------------------------------------------------------

int tool_strcmp(const char* a, const char* b);              // -1, 0 or 1 by bytes; null sorts before any text, also before ""
int tool_stricmp(const char* a, const char* b);             // ignores the case of the letters A to Z
int tool_strncmp(const char* a, const char* b, int count);  // a negative count: the length of a
int tool_strnicmp(const char* a, const char* b, int count);
int tool_strlen(const char* text);

const char* tool_strchr(const char* text, char c);
const char* tool_strrchr(const char* text, char c);
const char* tool_strstr(const char* text, const char* part);
const char* tool_strpbrk(const char* text, const char* set);   // the first character that is in the set
const char* tool_strrpbrk(const char* text, const char* set);  // the last one
inline char* tool_strchr(char* text, char c) { return const_cast<char*>(tool_strchr(const_cast<const char*>(text), c)); }
inline char* tool_strrchr(char* text, char c) { return const_cast<char*>(tool_strrchr(const_cast<const char*>(text), c)); }
inline char* tool_strstr(char* text, const char* part) { return const_cast<char*>(tool_strstr(const_cast<const char*>(text), part)); }
inline char* tool_strpbrk(char* text, const char* set) { return const_cast<char*>(tool_strpbrk(const_cast<const char*>(text), set)); }
inline char* tool_strrpbrk(char* text, const char* set) { return const_cast<char*>(tool_strrpbrk(const_cast<const char*>(text), set)); }

int tool_count_char(char c, const char* text);         // 1 for NUL
bool tool_char_in_set(char c, const char* set);        // true for NUL, unless the set is empty
bool tool_isdigit(char c);                             // '0' to '9' only
char tool_char_at(const char* text, int index);        // a negative index counts from the end; 0 outside
bool tool_set_char_at(char* text, int index, char c);  // NUL cuts the text there

// Editing in place: they return the text ----------------------------------------------------------------------------------------------

char* tool_strupr(char* text);  // the letters a to z only, as all case operations here
char* tool_strlwr(char* text);
char* tool_strrev(char* text);
char* tool_rot13(char* text);
char* tool_replace_char(char* text, char from, char to);
char* tool_remove_char(char* text, char c);
char* tool_slashes_to_backslashes(char* text);
char* tool_backslashes_to_slashes(char* text);
char* tool_str_cut_head(char* text, int count);  // unchanged when the text is shorter
char* tool_str_cut_tail(char* text, int count);  // empty when the text is shorter
char* tool_strip_leading(char* text, char c);
char* tool_strip_trailing(char* text, char c);
char* tool_squeeze_repeats(char* text, char c);  // runs of c become one c; NUL: runs of any character

char* tool_str_replace(char** text, const char* find, const char* replacement);  // null deletes what is found
char* tool_collapse_backslashes(char** text);                                    // doubled ones, except at the very beginning

// New heap texts ------------------------------------------------------------------------------------------------------------------------

char* tool_double_backslashes(const char* text);
char* tool_escape(const char* text);  // only letters stay; the rest as \n, \r, \\ or \ and the code in three digits
char* tool_unescape(const char* text);
int tool_change_tabulators_to_spaces(const char* text, char** out);  // stops every 8 columns; 1 when it is done

// Numbers -------------------------------------------------------------------------------------------------------------------------------

int tool_atoi(const char* text);  // the number at the beginning, 0 without one; 0x1F hexadecimal, o17 octal
double tool_atof(const char* text);
const char* tool_itoa(int value);
const char* tool_itoa_format(const char* format, int value);                            // null: "%d"
const char* tool_ftoa(const char* format, double value);                                // a format without 'f': "%.3f"
const char* tool_ftoa_trimmed(int minimumDecimals, int maximumDecimals, double value);  // (0, 12, 2.5) gives 2.5, (1, 12, 2) gives 2.0

// Buffers and blocks ----------------------------------------------------------------------------------------------------------------------

int tool_strncpy_safe(char* buffer, const char* text,
                      int size);  // always terminated, never with half a UTF-8 character; 0 without a buffer
int tool_strncat_safe(char* buffer, const char* text, int size);
void* tool_memcpy(void* to, const void* from, size_t size);
void* tool_memmove(void* to, const void* from, size_t size);
int tool_memcmp(const void* a, const void* b, size_t size);  // -1, 0 or 1
void tool_memswap(void* a, void* b, size_t size);
void tool_print_bits(const char* label, int count, const void* bits);  // to standard output, bit 0 of byte 0 first
void tool_reverse_bits(int count, void* bits);
