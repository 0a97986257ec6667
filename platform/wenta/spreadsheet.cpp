/*
 * Turns cells of printed rows into separated lines for a spreadsheet. The constructor takes the
 * columns from the template row that has the most of them, and picks separator and decimal sign by
 * region. Line then puts cells into the column they overlap best and has Written quote what a
 * spreadsheet would misread. Cells and columns must share one scale: characters for text
 * templates, the units of PlaceOf for graphic ones.
 */
#include "wenta/spreadsheet.h"

#include <langinfo.h>
#include <locale.h>

#include <algorithm>
#include <limits>
#include <string_view>

namespace Wenta {

namespace {

// Half of the range is also the greatest ptrdiff_t, so ColumnOf can convert this end to a signed
// number without overflow.
constexpr size_t endless = std::numeric_limits<size_t>::max() / 2;

// A sign other than a comma counts as a point, also when the locale can't be made.
char decimalSignOfRegion() {  // the user's, as spreadsheets read it; the process itself always writes points
    const locale_t region = newlocale(LC_NUMERIC_MASK, "", nullptr);
    if (!region) return '.';
    const char sign = *nl_langinfo_l(RADIXCHAR, region);
    freelocale(region);
    return sign == ',' ? ',' : '.';
}

bool isOnlyDigits(std::string_view text) { return !text.empty() && text.find_first_not_of("0123456789") == text.npos; }

// Digits are needed on both sides of a point: "-12.50" passes, while ".5", "5." and "-" don't.
bool isPlainNumber(std::string_view text) {  // -12.50
    if (text.starts_with('-')) text.remove_prefix(1);
    const size_t point = text.find('.');
    return isOnlyDigits(text.substr(0, point)) && (point == text.npos || isOnlyDigits(text.substr(point + 1)));
}

// A grade 10.9 is no date, a shape 00 isn't 0, and what begins like a formula isn't one.
bool wouldBeMistaken(std::string_view text) {
    // An empty cell needs no protection.
    if (text.empty()) return false;
    if (std::string_view("=+-@\t").find(text[0]) != text.npos) return true;
    // The first sign splits the text, and digits alone on both sides make it suspicious: "10.9",
    // "1/2" and "1e5" are, "1.2.3" isn't, as its second part has a point. Without a sign, "007" is
    // suspicious and "0" isn't.
    const size_t sign = text.find_first_of("./eE-");
    if (sign == text.npos) return text.size() > 1 && text[0] == '0' && isOnlyDigits(text);
    return isOnlyDigits(text.substr(0, sign)) && isOnlyDigits(text.substr(sign + 1));
}

// Two blanks or more keep headings apart.
std::vector<Cell_s> pieces(const Cell_s& cell) {
    std::vector<Cell_s> found;
    for (size_t from = cell.text.find_first_not_of(' '); from != std::string::npos;) {
        // A piece ends at the next two blanks or behind the last letter. "No.  Profile" gives 0 to
        // 3 and 5 to 12; single blanks stay inside a piece.
        const size_t to = std::min(cell.text.find("  ", from), cell.text.find_last_not_of(' ') + 1);
        found.push_back({cell.begin + from, cell.begin + to, cell.text.substr(from, to - from)});
        from = cell.text.find_first_not_of(' ', to);
    }
    return found;
}

}  // namespace

Spreadsheet_c::Spreadsheet_c(const Template_c& t) : decimalSign(decimalSignOfRegion()) {
    // A decimal comma can't separate cells as well.
    if (decimalSign == ',') separator = ';';
    for (const Component_c* const component : t.allComponents) {
        if (!component->IsRow() || component->hidden) continue;
        // A row replaces the columns found so far just when it has more, so the first of equals
        // stays.
        if (std::vector<Column_s> own = ColumnsOf(*component); t.graphical && own.size() > columns.size()) columns = std::move(own);
        for (const Line_t& line : component->lines) {
            for (const Piece_s& piece : line) hasOwnSeparators |= !piece.field && piece.text.find_first_of(";,\t") != std::string::npos;
            if (std::vector<Column_s> own = ColumnsOf(line); own.size() > columns.size()) columns = std::move(own);
        }
    }
}

std::vector<Spreadsheet_c::Column_s> Spreadsheet_c::ColumnsOf(const Line_t& line) {
    constexpr size_t mark = 1;  // such as a "?" beside a length: no column of its own
    const auto widthOf = [](const Piece_s& piece) { return piece.field ? size_t(piece.field->format.width) : piece.text.size(); };
    std::vector<Column_s> found;
    size_t place = 0;
    for (auto piece = line.begin(); piece != line.end(); place += widthOf(*piece++)) {
        const auto hasWidth = [&](const Piece_s& other) { return other.field && widthOf(other) > 0; };
        // Neither this field nor one behind it has a width, so it takes the rest of the line as
        // one column.
        if (piece->field && std::none_of(piece, line.end(), hasWidth)) {  // the rest is as long as it is
            found.push_back({place, endless});
            break;
        }
        // A field of 10, two blanks and a field of 6 give the columns 0 to 10 and 12 to 18.
        if (piece->field ? widthOf(*piece) > mark : piece->text.find_first_not_of(' ') != std::string::npos)
            found.push_back({place, place + widthOf(*piece)});
    }
    return found;
}

std::pair<size_t, size_t> Spreadsheet_c::PlaceOf(const Element_c& element) {
    constexpr double steps = 100;  // in a millimetre
    // A negative place would not fit the unsigned result. An x of 12.5 with a width of 20 gives
    // 1250 to 3250.
    const double begin = std::max(element.x, 0.0) * steps;
    return {size_t(begin), size_t(begin + std::max(element.width, 1.0) * steps)};
}

std::vector<Spreadsheet_c::Column_s> Spreadsheet_c::ColumnsOf(const Component_c& component) {
    std::vector<Column_s> found;
    for (const auto& element : component.elements)
        if (element->kind == DT_VALUE || element->kind == DT_TEXT) {
            const auto [begin, end] = PlaceOf(*element);
            found.push_back({begin, end});
        }
    // Elements may stand in any order in the template, but cells are written from left to right.
    std::ranges::sort(found, {}, &Column_s::begin);
    return found;
}

// Without overlap the shared length is negative, so the nearest column wins: a cell from 11 to 14
// shares -1 with 0 to 10 and 2 with 12 to 18. There must be at least one column, which Line
// checks.
size_t Spreadsheet_c::ColumnOf(size_t begin, size_t end) const {  // with which it shares most
    const auto shared = [&](const Column_s& column) {
        return std::ptrdiff_t(std::min(end, column.end)) - std::ptrdiff_t(std::max(begin, column.begin));
    };
    return size_t(std::ranges::max_element(columns, {}, shared) - columns.begin());
}

std::string Spreadsheet_c::Written(const std::string& text, bool isNumber) const {
    if (isNumber && isPlainNumber(text)) {
        std::string own = text;
        std::ranges::replace(own, '.', decimalSign);
        return own;
    }
    const auto quoted = [](const std::string& what) {
        std::string result = "\"";
        for (const char c : what) result += c == '"' ? "\"\"" : std::string(1, c);
        return result + '"';
    };
    // A formula that yields the text keeps it as text: 10.9 is written as "=""10.9""".
    if (wouldBeMistaken(text)) return quoted('=' + quoted(text));
    return text.find_first_of("\";,\n\r") == std::string::npos ? text : quoted(text);
}

std::string Spreadsheet_c::Line(const std::vector<Cell_s>& cells) const {
    if (columns.empty()) return {};
    std::vector<Cell_s> row(columns.size());
    bool hasText = false;
    const auto put = [&](const Cell_s& cell) {
        hasText |= cell.text.find_first_not_of("- ") != std::string::npos;
        Cell_s& into = row[ColumnOf(cell.begin, cell.end)];
        // Must stand before the text is added: a second cell in the same column makes the joined
        // content text, even if both are numbers.
        into.isNumber = cell.isNumber && into.text.empty();
        into.text += (into.text.empty() ? "" : " ") + cell.text;
    };
    for (const Cell_s& cell : cells) {
        if (cell.isHeading)
            std::ranges::for_each(pieces(cell), put);
        else if (cell.text.find_first_not_of(' ') != std::string::npos)
            put(cell);
    }
    if (!hasText) return {};
    std::string line;
    for (const Cell_s& cell : row) line += (&cell == &row.front() ? "" : std::string(1, separator)) + Written(cell.text, cell.isNumber);
    return line;
}

}  // namespace Wenta
