#pragma once

// Lists for a spreadsheet. Templates have their columns by the place of texts; here they are told apart by separators.

#include <cstddef>
#include <string>
#include <utility>
#include <vector>

#include "wenta/content.h"

namespace Wenta {

struct Cell_s {
    size_t begin, end;  // in the line of the text
    std::string text;
    bool isNumber = false;
    bool isHeading = false;  // of several columns, perhaps: "No.  Profile     Length mm"
};

class Spreadsheet_c {
public:
    explicit Spreadsheet_c(const Template_c&);

    bool HasOwnSeparators() const { return hasOwnSeparators; }  // the template is written for a spreadsheet: its lines stay as they are
    std::string Line(const std::vector<Cell_s>&) const;         // empty for a rule of dashes

    static std::pair<size_t, size_t> PlaceOf(const Element_c&);  // of a graphic template, as of characters

    static constexpr const char* byteOrderMark = "\xEF\xBB\xBF";  // else a spreadsheet takes "ä" for two letters

private:
    struct Column_s {
        size_t begin, end;
    };

    static std::vector<Column_s> ColumnsOf(const Line_t&);
    static std::vector<Column_s> ColumnsOf(const Component_c&);  // of a graphic template
    size_t ColumnOf(size_t begin, size_t end) const;
    std::string Written(const std::string& text, bool isNumber) const;

    std::vector<Column_s> columns;
    bool hasOwnSeparators = false;
    char separator = ',', decimalSign = '.';
};

}  // namespace Wenta
