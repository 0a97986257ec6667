#pragma once

#include <cstdio>
#include <string_view>

// The lines of a file that hold something: not empty, and without a "/" in front or behind the first character. Leading blanks are gone.
class SignificantLines_c {
public:
    explicit SignificantLines_c(std::string_view content) : rest(content) {}

    bool Next(std::string_view& line) {
        constexpr size_t longest = 511;
        while (!rest.empty() && !isCut) {
            const size_t end = std::min(rest.find('\n'), rest.size());
            line = rest.substr(0, end);
            rest.remove_prefix(std::min(end + 1, rest.size()));
            if (end > longest) {
                std::puts("Max line length exceeded.");
                isCut = true;
                return false;
            }
            line.remove_prefix(std::min(line.find_first_not_of(" \t\r\v\f"), line.size()));
            if (line.ends_with('\r')) line.remove_suffix(1);
            if (!line.empty() && line.substr(0, 2).find('/') == line.npos) return true;
        }
        return false;
    }
    bool IsCut() const { return isCut; }  // a line was too long; what follows is not read

private:
    std::string_view rest;
    bool isCut = false;
};
