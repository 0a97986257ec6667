#pragma once

// The words of input definition files, and the messages about them. One file is read at a time.

#include <string>
#include <string_view>

class ToolFile_c;

struct InpToken_s {
    std::string text;     // may be empty
    char delimiter = 0;   // , ( ) { }; behind a quoted text whatever follows its blanks
    int Integer() const;  // of its leading digits, else 0
    int Place() const;    // the same, no farther out than a dialog could reach
};

// The file is the current one for the length of a scope.
class InpFile_c {
public:
    explicit InpFile_c(const std::string& path);
    ~InpFile_c();
    InpFile_c(const InpFile_c&) = delete;
    InpFile_c& operator=(const InpFile_c&) = delete;
    explicit operator bool() const { return exists; }

private:
    bool exists = false;
};

// False at the end of the file, which closes it; also for a quote inside a word and for a word that is too long, which do not.
bool inp_read_token(InpToken_s&);
bool inp_read_keyword(InpToken_s&);  // reads on behind such faults: false only at the end
bool inp_file_is_open();
bool inp_file_ended_in_a_word();  // or in a quoted text or a comment
const std::string& inp_current_file_name();
int inp_current_line();

struct InpPosition_s {
    size_t offset;
    int line;
};
InpPosition_s inp_position();
void inp_return_to(InpPosition_s);

bool inp_read_line(ToolFile_c*, std::string& line);  // of a list file: the next that is neither empty nor a comment

// --- Messages: "file (line): text" in the session log

bool inp_reject(const char* format, ...) __attribute__((format(printf, 1, 2)));  // always false
const std::string& inp_first_fault();                                            // of the file that was opened last

enum class InpMissing_e { Comma, CommaAfter, Bracket, BracketAfter, SpacedBracketAfter, BracketOrCommaAfter, OpeningBracket, Brace };
bool inp_expect(const InpToken_s&, InpMissing_e);  // true when the token ends in what must not be missing; "After" quotes the token
bool inp_read_item(InpToken_s&, InpMissing_e);     // reads it first
bool inp_read_opening_brace();

// --- Numbers

constexpr int INP_UNSET = -2147483647 - 1;
bool inp_scan_integer(std::string_view text, int& value);  // false without leading digits
int atoi_or_unset(std::string_view text);                  // unset for the empty text
double atof_or_unset(std::string_view text);

// False when the file ended or the line is refused with one of the two messages. The value is stored only when it is accepted.
bool read_nonnegative_int(int& value, char separator, const char* illegal);
bool read_nonnegative_double(double& value, char separator, const char* illegal);
bool read_count_and_bracket(int& count, const char* illegal);
bool read_position_pair(int& x, int& y);
