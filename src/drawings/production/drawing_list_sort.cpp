/*
 * Puts the rows of a drawing list in order by a primary and a secondary column, and turns column
 * numbers into field names and row texts. One sort setting, shared by all functions here, is read
 * from the registry, changed by a click on a header and written back at once. Sorting compares
 * rows with that setting, and the column decides whether values compare as numbers, dates, marks
 * or text. Until the settings are read, the defaults apply: mark, then name, both ascending.
 */
#include "drawings/production/drawing_list_sort.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <compare>
#include <cstring>
#include <string_view>

#include "base/options/opt_options.h"
#include "base/tools/tool_scan.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/registry.h"

namespace {

// The index is the column number, so the order must follow gr_drawing_column_e. Place 0 only fills
// the gap, as columns begin at 1.
constexpr std::array<const char*, GR_COLUMN_UDA_1> fields{
    "",         "issue", "lock", "freeze", "preview", "MasterDrawing", "uptodate", "changes", "create_date", "modify_date",
    "revision", "size",  "type", "mark",   "name",    "lockedby",      "title_1",  "title_2", "title_3"};

gr_drawing_sort_t settings;

// Day and month stand at the places 0 and 3, the year behind them.
std::array<int, 3> yearMonthDay(std::string_view text, bool isMonthFirst) {
    // A text too short for a date becomes {0, 0, 0}, which is older than a real one. With the day
    // first, "05.03.2024" gives {2024, 3, 5}, as from_chars stops at the first character that is
    // no digit.
    if (text.size() < 8) return {};
    const auto number = [&](size_t place) {
        int value = 0;
        std::from_chars(text.data() + place, text.data() + text.size(), value);
        return value;
    };
    return isMonthFirst ? std::array{number(6), number(0), number(3)} : std::array{number(6), number(3), number(0)};
}

int newestFirst(const char* a, const char* b) {
    const bool isMonthFirst = optOptions_c::Get().IsImperialDate();
    // b stands before a, so an ascending sort puts the latest date on top and rows without a date
    // at the end.
    const auto order = yearMonthDay(b, isMonthFirst) <=> yearMonthDay(a, isMonthFirst);
    return order < 0 ? -1 : order > 0 ? 1 : 0;
}

int compareMarks(std::string_view a, std::string_view b) {
    const auto inside = [](std::string_view mark) {
        // "[P1]" is compared as "P1". For a mark that is empty or all brackets the search gives
        // npos; min keeps the prefix within the text.
        mark.remove_prefix(std::min(mark.find_first_not_of('['), mark.size()));
        return std::string(mark.substr(0, mark.find_last_not_of(']') + 1));
    };
    return tool_strcmp_natural(inside(a).c_str(), inside(b).c_str());
}

int compareBy(int column, const gr_drawing_list_table_t& a, const gr_drawing_list_table_t& b) {
    const char *first = gr_drawing_column_text(a, column), *second = gr_drawing_column_text(b, column);
    if (!first) return 0;
    switch (column) {
        case GR_COLUMN_ISSUE: return a.issue_flags - b.issue_flags;
        case GR_COLUMN_UP_TO_DATE: return a.status - b.status;
        case GR_COLUMN_LOCK:
        case GR_COLUMN_FREEZE:
        case GR_COLUMN_PREVIEW:
        case GR_COLUMN_MASTER:
        case GR_COLUMN_CHANGES: return std::strcmp(first, second);
        case GR_COLUMN_CREATED:
        case GR_COLUMN_MODIFIED: return newestFirst(first, second);
        case GR_COLUMN_MARK: return compareMarks(first, second);
        // Rows count as equal here, so the next criterion decides.
        case GR_COLUMN_LOCKED_BY: return 0;
        default: return tool_strcmp_natural(first, second);
    }
}

// --- The registry

struct Value_s {
    const char* name;
    int gr_drawing_sort_t::*member;
};
// Reading and writing both walk this table, so an entry added here is kept in the registry without
// further code.
constexpr Value_s values[] = {{"DrawingList.SortColumn", &gr_drawing_sort_t::column},
                              {"DrawingList.SortType", &gr_drawing_sort_t::direction},
                              {"DrawingList.SortColumnSecondary", &gr_drawing_sort_t::secondaryColumn},
                              {"DrawingList.SortTypeSecondary", &gr_drawing_sort_t::secondaryDirection}};

std::string registryKey() { return "SOFTWARE\\Vorsk\\Girdex\\" + unx_get_version_text() + "\\Common"; }

}  // namespace

std::string gr_drawing_column_field(int column) {
    if (column >= GR_COLUMN_UDA_1 && column <= GR_COLUMN_LAST) {
        // Column 19 is the first of these and gives "uda_01"; 28 gives "uda_10", 38 "uda_20".
        const int number = column - GR_COLUMN_UDA_1 + 1;
        return (number < 10 ? "uda_0" : "uda_") + std::to_string(number);
    }
    return qzAssert(column >= GR_COLUMN_ISSUE && column < GR_COLUMN_UDA_1, "Unknown field in drawing list sorting")
               ? fields[static_cast<size_t>(column)]
               : "mark";
}

int gr_drawing_column_of_field(const std::string& name) {
    for (int column = GR_COLUMN_ISSUE; column <= GR_COLUMN_LAST; ++column)
        if (gr_drawing_column_field(column) == name) return column;
    return 0;
}

const char* gr_drawing_column_text(const gr_drawing_list_table_t& row, int column) {
    const char* const texts[] = {nullptr,     row.issue,       row.lock,        row.freeze,   row.preview, row.MasterDrawing, row.uptodate,
                                 row.changes, row.create_date, row.modify_date, row.revision, row.size,    row.type,          row.mark,
                                 row.name,    row.lockedby,    row.title_1,     row.title_2,  row.title_3};
    // A column added to the enumeration before the user fields stops the build until it has its
    // text here.
    static_assert(std::size(texts) == GR_COLUMN_UDA_1);
    if (column >= GR_COLUMN_UDA_1 && column <= GR_COLUMN_LAST) return row.uda[column - GR_COLUMN_UDA_1];
    return column > 0 && column < GR_COLUMN_UDA_1 ? texts[column] : nullptr;
}

const gr_drawing_sort_t& gr_drawing_list_sort_settings() { return settings; }

void gr_drawing_list_read_sort_settings() {
    settings = {};
    // A value that is missing or 0 leaves the default. Columns outside 1 to 38 then go back to
    // their default too, and a direction keeps only its sign: -5 becomes -1.
    for (const auto& [name, member] : values)
        if (int value = 0; tool_reg_query_dword_value(1, registryKey(), name, value) && value) settings.*member = value;
    const auto isColumn = [](int column) { return column >= GR_COLUMN_ISSUE && column <= GR_COLUMN_LAST; };
    if (!isColumn(settings.column)) settings.column = GR_COLUMN_MARK;
    if (!isColumn(settings.secondaryColumn)) settings.secondaryColumn = GR_COLUMN_NAME;
    for (int* direction : {&settings.direction, &settings.secondaryDirection}) *direction = *direction < 0 ? -1 : 1;
}

int gr_drawing_list_sort_by_header(int clicked) {
    int dropped = 0;
    if (clicked == settings.column) {
        settings.direction = -settings.direction;
    } else {
        // With 13 before 14, a click on 9 gives 9 before 13 and returns 14. A click on 14 only
        // swaps the two and drops nothing. The new primary column keeps the direction of the old
        // one.
        if (settings.secondaryColumn != clicked) dropped = settings.secondaryColumn;
        settings.secondaryColumn = settings.column;
        settings.secondaryDirection = settings.direction;
        settings.column = clicked;
        // If both were 13, a click on 9 leaves 13 as the secondary one, so it has not been
        // dropped.
        if (dropped == settings.secondaryColumn) dropped = 0;
    }
    for (const auto& [name, member] : values) tool_reg_set_dword_value(1, registryKey(), name, settings.*member);
    return dropped;
}

int gr_compare_drawing_rows(const gr_drawing_list_table_t& a, const gr_drawing_list_table_t& b, const gr_drawing_sort_t& sort) {
    if (const int order = compareBy(sort.column, a, b) * sort.direction) return order;
    if (const int order = compareBy(sort.secondaryColumn, a, b) * sort.secondaryDirection) return order;
    const bool isByMark = sort.column == GR_COLUMN_MARK || sort.secondaryColumn == GR_COLUMN_MARK;
    if (const int order = isByMark ? 0 : compareMarks(a.mark, b.mark)) return order;
    // std::ranges::sort doesn't keep the order of equal rows; the identifier makes the result the
    // same each time.
    return a.id - b.id;
}

void gr_drawing_list_sort(gr_drawing_list_t& list) {
    std::vector<const gr_drawing_list_table_t*> order;  // the rows are long: each moves once
    order.reserve(list.size());
    for (const gr_drawing_list_table_t& row : list) order.push_back(&row);
    std::ranges::sort(order, [](const auto* a, const auto* b) { return gr_compare_drawing_rows(*a, *b, settings) < 0; });
    gr_drawing_list_t sorted;
    sorted.reserve(list.size());
    // The pointers lead into the old list, so it must stay untouched until all rows are copied.
    for (const gr_drawing_list_table_t* row : order) sorted.push_back(*row);
    list.swap(sorted);
}
