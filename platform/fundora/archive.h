#pragma once

// A text file of named, nested sections with typed values: object groups, representations, colours, surface patterns.
//   SECTION_X { version 1.04  12 0.5 word "two words" }

#include <memory>
#include <string>
#include <string_view>

class Archive_c {
public:
    enum Mode_e { Store = 1, Load = 2 };

    Archive_c();
    ~Archive_c();  // closes
    Archive_c(const Archive_c&) = delete;
    Archive_c& operator=(const Archive_c&) = delete;

    bool Open(std::string_view path, int mode);
    bool Close();  // storing: false when it was not stored; the old file is then whole
    bool IsStoring() const;
    bool IsLoading() const;

    bool WriteSectionBegin(std::string_view name);
    bool WriteSectionEnd();
    bool WriteVersionNumber(std::string_view text);
    bool ReadSectionBegin(std::string_view name);  // false, and nothing consumed, when the next item is another: optional sections
    bool ReadSectionEnd();                         // skips what is unread of the section; false when there was some or the file ended
    bool ReadVersionNumber(std::string& text);

    Archive_c& operator<<(int);
    Archive_c& operator<<(double);
    Archive_c& operator<<(std::string_view);  // the text "\n" writes a line break, which is never read back
    Archive_c& operator>>(int&);
    Archive_c& operator>>(double&);
    Archive_c& operator>>(std::string&);
    bool Good() const;  // false after a read that found another kind of item, or none; the variable is then unchanged

private:
    struct State_s;
    std::unique_ptr<State_s> state;
};
