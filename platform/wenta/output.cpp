// One run of a template: pages, and what is written on them.

#include "wenta/output.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <set>

#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "wenta/engine.h"
#include "wenta/rows.h"
#include "wenta/spreadsheet.h"

namespace Wenta {

namespace {

constexpr size_t longestReport = 500'000'000;  // bytes: nobody reads that, but a few wide fields in many rows come to it

size_t lengthOf(const std::string& text) {  // characters
    // Counts the bytes that begin a UTF-8 character and skips those that continue one: "é" has two
    // bytes and counts once.
    return static_cast<size_t>(std::ranges::count_if(text, [](char c) { return (static_cast<unsigned char>(c) & 0xC0) != 0x80; }));
}

// Brings a value to the width of its field: numbers that don't fit become a row of #, texts are
// cut, shorter values are padded. Width 0 leaves the value alone. Centring "abc" in 6 puts (6 - 3)
// / 2 = 1 blank before it and 2 behind.
std::string fitted(const std::string& text, const Format_s& format, bool number) {
    const size_t width = static_cast<size_t>(format.width), length = lengthOf(text);
    if (width == 0) return text;
    if (length > width) {
        if (number) return std::string(width, '#');  // a number that lost a digit would be another one
        std::string cut;
        size_t characters = 0;
        for (const char c : text) {
            // The count rises at the first byte of a character, and the loop ends before that byte
            // is copied. The last character kept therefore has all its bytes.
            characters += (static_cast<unsigned char>(c) & 0xC0) != 0x80;
            if (characters > width) break;
            cut += c;
        }
        return cut;
    }
    const char align = format.align ? format.align : number ? '>' : '<';
    const size_t left = align == '>' ? width - length : align == '^' ? (width - length) / 2 : 0;
    return std::string(left, ' ') + text + std::string(width - length - left, ' ');
}

struct Block_s {  // a component that is printed somewhere
    Component_c* component;
    Row_s* row;             // null: a header, a footer, or an empty row
    double x = 0, top = 0;  // from the upper left corner of the whole
    // Noted while placing, because the writers run later and set the template's row number from it
    // before they print the block.
    int rowInPage = 0;
};
struct Page_s {
    std::vector<Block_s> blocks;
};

// Places components one below the other and begins a new page where the next one doesn't fit.
class PageMaker_c {
public:
    // The footer is measured beforehand, since IsFull keeps room for it on each page. Either
    // component may be null if the template has none.
    explicit PageMaker_c(Template_c& t) : t(t), header(t.Find(DT_PAGE_HEADER)), footer(t.Find(DT_PAGE_FOOTER)) {
        footerHeight = footer ? HeightOf(*footer) : 0;
    }

    // Places everything in reading order: report header, page header, the rows of one component
    // after another, report footer, page footer. The first row counts among all top rows, not
    // within one component, and a negative one means 0.
    void Make(const std::vector<Row_s*>& printed, int firstRow) {
        Put(t.Find(DT_REPORT_HEADER), nullptr);
        Put(header, nullptr);
        for (const auto& component : t.components) {
            if (!component->IsRow() || component->hidden) continue;
            std::vector<Row_s*> group;
            for (size_t i = static_cast<size_t>(std::max(firstRow, 0)); i < printed.size(); ++i)
                if (printed[i]->component == component.get()) group.push_back(printed[i]);
            // Missing rows are filled up with null, which prints as a blank row: a minimum of 5
            // with 3 rows adds 2.
            if (const auto least = static_cast<size_t>(std::max(component->minRows, 0)); group.size() < least) group.resize(least);
            // Turned round after filling up, so the blank rows stand on top.
            if (component->fill == "up") std::ranges::reverse(group);
            if (component->columns > 1 || component->fill == "right")
                PutSideBySide(*component, group);
            else
                PutBelow(*component, group);
        }
        Component_c* const last = t.Find(DT_REPORT_FOOTER);
        if (last && IsFull(HeightOf(*last))) TurnPage();
        Put(last, nullptr);
        const bool hasFooter = footer && (!footer->lines.empty() || !footer->elements.empty());
        // With a page height of 60 and a footer of 3 it stands at 57. A page height of 0 means one
        // endless page, where the footer follows the last block.
        if (hasFooter && t.pageHeight > 0) y = pageTop + t.pageHeight - footerHeight;  // at the bottom, as on the pages before
        Put(footer, nullptr);
    }

    // One page exists from the start because Put appends to the last one.
    std::vector<Page_s> pages{1};
    double y = 0;  // where the next one comes

private:
    // A graphical template has its heights in its own units, a text template in lines; the rest of
    // the class works with either.
    double HeightOf(const Component_c& c) const { return t.graphical ? c.height : static_cast<double>(c.lines.size()); }
    double HeightWithRows(const Row_s& row) const {
        double height = HeightOf(*row.component);
        for (const Row_s* child : row.printed) height += HeightWithRows(*child);
        return height;
    }
    // A row that must stay together asks for the room of all rows below it, at every depth;
    // another asks just for its own.
    double RoomFor(const Row_s& row) const { return row.component->keepTogether ? HeightWithRows(row) : HeightOf(*row.component); }
    // The tolerance keeps a page that is filled exactly from counting as too full through
    // rounding. With height 60 and footer 3, a block of 1 still fits at 56 but not at 57.
    bool IsFull(double next) const { return t.pageHeight > 0 && y + next + footerHeight > pageTop + t.pageHeight + 1e-6; }

    void Put(Component_c* component, Row_s* row, double x = 0) {
        if (!component) return;
        pages.back().blocks.push_back({component, row, x, y, rowInPage});
        y += HeightOf(*component);
    }

    void TurnPage() {
        // Without this a block taller than the page would leave a page behind with nothing but
        // headers. Callers turn pages only when the page height is above 0.
        if (isFresh) return;
        // Jumps down so that the footer ends with the page. Vertical positions run on through all
        // pages: the second begins at one page height, not at 0.
        y = pageTop + t.pageHeight - footerHeight;
        Put(footer, nullptr);
        pageTop += t.pageHeight;
        y = pageTop;
        pages.emplace_back();
        rowInPage = 0;
        isFresh = true;
        Put(header, nullptr);
    }

    // Places a row, then the rows below it. Each of them may turn the page by itself, and the page
    // header is repeated there but the parent row is not.
    void PutWithRows(Row_s* row) {
        if (row->component->newPage && t.pageHeight > 0) TurnPage();
        if (IsFull(RoomFor(*row))) TurnPage();
        Put(row->component, row);
        isFresh = false;
        for (Row_s* child : row->printed) PutWithRows(child);
    }

    void PutBelow(Component_c& component, const std::vector<Row_s*>& group) {
        for (Row_s* row : group) {
            // The same tests follow in PutWithRows, but the turn has to happen here, before the
            // counter rises: it resets the counter, and the first row of a new page must be number
            // 1. The second test then meets a fresh page and does nothing.
            if (row && ((component.newPage && t.pageHeight > 0) || IsFull(RoomFor(*row)))) TurnPage();  // before it is counted
            // Counts top rows and blank ones, not the rows below them. Blank rows just fill the
            // room that is left and don't begin a page.
            ++rowInPage;
            if (row)
                PutWithRows(row);
            else if (!IsFull(HeightOf(component)))
                Put(&component, nullptr);
        }
    }

    // Places rows as a grid on the current page, without the rows below them. "right" fills line
    // by line, otherwise column by column.
    void PutSideBySide(Component_c& component, const std::vector<Row_s*>& group) {
        const bool isRight = component.fill == "right";  // along the lines, not down the columns
        const size_t columns =
            isRight && component.columns == 1 ? std::max<size_t>(group.size(), 1) : static_cast<size_t>(component.columns);
        // Rounded up: 7 rows in 3 columns need (7 + 2) / 3 = 3 lines. The column count is at least
        // 1 for "right", even with an empty group, so the division holds.
        const size_t lines = (group.size() + columns - 1) / columns;
        const double first = y;
        for (size_t i = 0; i < group.size(); ++i) {
            const size_t line = isRight ? i / columns : i % lines, column = isRight ? i % columns : i / lines;
            // Set anew for each row, because Put moves the position down after every block.
            y = first + static_cast<double>(line) * HeightOf(component);
            ++rowInPage;
            Put(&component, group[i], static_cast<double>(column) * component.width);
        }
        y = first + static_cast<double>(lines) * HeightOf(component);
        // An empty group has put nothing on the page, so it leaves a fresh page fresh.
        isFresh = isFresh && group.empty();
    }

    Template_c& t;
    Component_c *const header, *const footer;
    double footerHeight = 0, pageTop = 0;
    int rowInPage = 0;
    bool isFresh = true;  // nothing but headers stands on the page
};

class Output_c final : public DtOutput {
public:
    int SetSettings(const DtOutputSettings_s& s) override {
        settings = s;
        // The target is copied, so the caller's string needn't outlive this call.
        target = s.target ? s.target : "";
        return 0;
    }
    int SetDrawer(DtDrawerInterface* d) override {
        drawer = d;
        return 0;
    }
    int SetXsltCommand(const char*) override { return 0; }
    int SetTransparent(int) override { return 0; }
    int SetFirstPage(int) override { return 0; }
    int SetColours(int) override { return 0; }
    // Plain text is appended to what is there, so runs without this call in between add up in one
    // output. HTML and spreadsheets start their text afresh.
    int Begin() override {
        text.clear();
        return 0;
    }

    int Layout(DtTemplate*, int firstRow, double scale, bool dynamicWidth, double* width, double* height) override;
    int Run(DtTemplate* t, int firstRow, double scale) override { return Run(t, firstRow, scale, scale); }
    int Run(DtTemplate*, int firstRow, double xScale, double yScale) override;
    int Finish(int) override {
        // Refused until a run has succeeded. With destination 2 no file is written and this alone
        // counts as success.
        if (!done) return 1;
        return settings.destination == 2 || tools::SaveFile(target, text) ? 0 : 1;
    }

private:
    void LayOut(int firstRow);
    void Widen();
    // If a field ending at 50 grew by 4, everything from 50 on moves right by 4. The tolerance
    // includes a neighbour that begins exactly at that end.
    double Moved(double x) const {  // behind fields that grew
        double by = 0;
        for (const auto& [from, extra] : grown)
            if (x >= from - 1e-6) by += extra;
        return x + by;
    }

    void WriteText();
    void WriteSpreadsheet(const Spreadsheet_c&);
    std::vector<Cell_s> CellsOfLine(const Block_s&, const Line_t&);
    std::map<double, std::vector<Cell_s>> CellsOfElements(const Block_s&);
    void WriteHtml();
    void WriteHtmlLine(const Block_s&, std::vector<Element_c*>& cells, const std::set<double>& columns);
    std::string MakePicture(const Block_s&, const Element_c& field);
    void Draw(double xScale, double yScale);
    void DrawBlock(const Block_s&, double x, double y, double xScale, double yScale);
    void DrawString(const Element_c&, const std::string&, double x, double y, double width, double scale, char align, bool isHalf = false);

    DtOutputSettings_s settings;
    std::string target, text;
    DtDrawerInterface* drawer = nullptr;
    Template_c* current = nullptr;
    // The template's change counter at the last layout. When it differs, Run lays out again.
    int changes = -1;
    std::optional<Rows_c> rows;
    std::vector<Page_s> pages;
    std::vector<std::pair<double, double>> grown;  // right ends of fields, and by how much each is wider
    double height = 0;
    bool done = false;
};

// Pages
// -----------------------------------------------------------------------------------------------------------------------------------------

int Output_c::Layout(DtTemplate* which, int firstRow, double scale, bool dynamicWidth, double* width, double* laidOut) {
    if (!which) return 1;
    current = static_cast<Template_c*>(which);
    changes = current->changes;
    rows.emplace(*current);
    grown.clear();
    // Only a drawer can measure text, so fields keep their width without one.
    if (dynamicWidth && drawer && current->graphical) Widen();
    LayOut(firstRow);
    // The right edge lies behind the fields that grew, so it moves by the sum of their growth.
    if (width) *width = Moved(current->width) * scale;
    if (laidOut) *laidOut = height * scale;
    return 0;
}

// Finds for each right end the largest excess of the values that end there. Fields of one column
// share the entry: excesses of 3 and 5 at the same end make it 5 wider. Only the values of printed
// rows are measured, not those of headers and footers.
void Output_c::Widen() {
    std::map<double, double> extra;
    const std::function<void(const std::vector<Row_s*>&)> look = [&](const std::vector<Row_s*>& list) {
        for (Row_s* row : list) {
            for (const auto& element : row->component->elements) {
                if (element->kind != DT_VALUE || element->width <= 0) continue;
                drawer->SetGraphicText(element->Text("font", "romsim").c_str(), 0, 1, 0, 0, element->height > 0 ? element->height : 2.5, 0);
                const double more = drawer->TextLength(rows->Print(*element, row).c_str()) - element->width;
                if (more > 0) extra[element->x + element->width] = std::max(extra[element->x + element->width], more);
            }
            look(row->printed);
        }
    };
    look(rows->Printed());
    grown.assign(extra.begin(), extra.end());
}

void Output_c::LayOut(int firstRow) {
    PageMaker_c maker(*current);
    const std::vector<Row_s*>& printed = rows->Printed();
    // A template that needs rows but has none to show gets a single empty page, without headers.
    if (!current->needsRows || std::ranges::any_of(printed, [](const Row_s* row) { return !row->component->hidden; }))
        maker.Make(printed, firstRow);
    pages = std::move(maker.pages);
    height = current->laidOutHeight = maker.y;
    // Known only now that all blocks are placed, and set before the writers print them.
    rows->pageCount = static_cast<int>(pages.size());
}

// Run
// -------------------------------------------------------------------------------------------------------------------------------------------

int Output_c::Run(DtTemplate* which, int firstRow, double xScale, double yScale) {
    if (!which) return 1;
    auto* wanted = static_cast<Template_c*>(which);
    // A layout that still fits the template is used as it stands, with the first row and the
    // widened fields it was made with; the first row given here then has no effect.
    if (wanted != current || wanted->changes != changes || !rows)
        if (const int fault = Layout(which, firstRow, 1, false, nullptr, nullptr)) return fault;
    if (!current->handler) return 1;
    const bool graphics = settings.format == 1;
    // Graphics go to the drawer and not to a file, so they need a drawer, a graphical template and
    // destination 2.
    if (graphics && (!drawer || !current->graphical || settings.destination != 2)) return 1;
    // The handler is told of the beginning before any value is printed, and of the end even if the
    // text became too long.
    current->handler->HandleEvent(1, current, 0, 0, 0, 1, nullptr);
    if (graphics)
        Draw(xScale, yScale);
    else if (settings.format == 4)
        WriteHtml();
    else
        WriteText();
    current->handler->HandleEvent(4, current, 0, 0, 0, 1, nullptr);
    done = text.size() <= longestReport;
    return done ? 0 : 1;
}

void Output_c::WriteText() {
    if (tools::AsciiLower(target).ends_with(".csv"))
        if (const Spreadsheet_c columns(*current); !columns.HasOwnSeparators()) return WriteSpreadsheet(columns);
    for (const Page_s& page : pages) {
        current->handler->HandleEvent(2, current, 0, 0, 0, 1, nullptr);
        // Positions run through all pages, so each page counts its lines from the top of its first
        // block.
        const double first = page.blocks.empty() ? 0 : page.blocks.front().top;
        double y = first;
        for (const Block_s& block : page.blocks) {
            current->rowInPage = block.rowInPage;
            for (; y < block.top; ++y) text += '\n';  // down to the footer
            for (const Line_t& line : block.component->lines) {
                std::string written;
                for (const Piece_s& piece : line) {
                    bool number = false;
                    // A blank row keeps its fixed texts, and its fields become blanks of their
                    // full width, so the columns stay in place.
                    const bool blank = block.component->IsRow() && !block.row;
                    const std::string value = !piece.field ? piece.text
                                              : blank      ? std::string()
                                                           : rows->Print(*piece.field, block.row, &number);
                    written += piece.field ? fitted(value, piece.field->format, number) : value;
                }
                // For a line of blanks the search finds nothing, and npos + 1 is 0: the whole line
                // is cleared.
                written.erase(written.find_last_not_of(' ') + 1);
                text += written + '\n';
                ++y;
            }
            // Stops before the event for the page's end; Run then reports the failure from the
            // length of the text.
            if (text.size() > longestReport) return;
        }
        current->handler->HandleEvent(3, current, 0, 0, 0, 1, nullptr);
    }
}

// HTML
// ------------------------------------------------------------------------------------------------------------------------------------------

namespace {

// Serves for cell contents as well as for attribute values in double quotes.
std::string escaped(const std::string& text) {
    std::string out;
    for (const char c : text) switch (c) {
            case '&': out += "&amp;"; break;
            case '<': out += "&lt;"; break;
            case '>': out += "&gt;"; break;
            case '"': out += "&quot;"; break;
            case '\n': out += "<br>"; break;
            default: out += c;
        }
    return out;
}

bool isText(const Element_c& e) { return e.kind == DT_VALUE || e.kind == DT_TEXT; }
bool isCell(const Element_c& e) { return isText(e) || e.kind == DT_PICTURE || e.kind == DT_BITMAP; }

double lineOf(const Element_c& e) {  // a picture stands in the line of the texts beside it
    if (!isText(e))
        for (const auto& other : e.component->elements)
            if (isText(*other) && other->y >= e.y && other->y < e.y + e.height) return other->y;
    return e.y;
}

}  // namespace

void Output_c::WriteHtml() {
    std::set<double> columns;  // one table for all, so that headings and sums stand over and under their values
    for (const Element_c* element : current->allElements)
        if (isCell(*element)) columns.insert(element->x);
    text =
        "<!DOCTYPE html>\n<html><head><meta charset=\"utf-8\"><style>\n"
        "body{font:10pt sans-serif}table{border-collapse:collapse}td{padding:2px 10px;border-bottom:1px solid #ccc}\n"
        "td.n{text-align:right}tr.text td{font-weight:bold;border:0}\n"
        "</style></head><body>\n<table>\n";
    for (const Page_s& page : pages) {
        current->handler->HandleEvent(2, current, 0, 0, 0, 1, nullptr);
        for (const Block_s& block : page.blocks) {
            current->rowInPage = block.rowInPage;
            // The key is the negated y: y points upwards, and the map sorts ascending, so the
            // topmost line comes first.
            std::map<double, std::vector<Element_c*>> lines;  // from the top
            for (const auto& element : block.component->elements)
                if (isCell(*element)) lines[-lineOf(*element)].push_back(element.get());
            for (auto& [y, cells] : lines) WriteHtmlLine(block, cells, columns);
            if (text.size() > longestReport) return;
        }
        current->handler->HandleEvent(3, current, 0, 0, 0, 1, nullptr);
    }
    text += "</table>\n</body></html>\n";
}

void Output_c::WriteHtmlLine(const Block_s& block, std::vector<Element_c*>& cells, const std::set<double>& columns) {
    Component_c& c = *block.component;
    // Counts the columns that begin between the two places. With columns at 0, 10, 30 and 60, a
    // cell from 10 to 60 covers those at 10 and 30 and spans 2.
    const auto spanning = [&](double from, double to) {
        const auto count = std::distance(columns.lower_bound(from), columns.lower_bound(to));
        return count > 1 ? " colspan=\"" + std::to_string(count) + '"' : std::string();
    };
    std::ranges::stable_sort(cells, {}, &Element_c::x);
    text += "<tr class=\"" + escaped(c.IsRow() ? c.content : "text") + "\">";
    // An empty cell fills the space before a line that begins further right. There is at least one
    // cell, as a line comes into being with its first.
    if (cells[0]->x > *columns.begin()) text += "<td" + spanning(*columns.begin(), cells[0]->x) + "></td>";
    for (size_t i = 0; i < cells.size(); ++i) {
        Element_c& cell = *cells[i];
        bool number = false;
        std::string content = escaped(cell.text);
        // A blank row shows nothing here, while headers and footers print their values with a null
        // row.
        if (cell.kind == DT_VALUE) content = block.row || !c.IsRow() ? escaped(rows->Print(cell, block.row, &number)) : "";
        if (cell.kind == DT_PICTURE || cell.kind == DT_BITMAP) {
            const std::string file = cell.kind == DT_PICTURE ? MakePicture(block, cell) : cell.Text("file");
            content = file.empty() ? "" : "<img src=\"" + escaped(file) + "\">";
        }
        const bool right = cell.format.align ? cell.format.align == '>' : number;
        // The last cell reaches to the end of the table, whatever its own width.
        text += "<td" + spanning(cell.x, i + 1 < cells.size() ? cells[i + 1]->x : HUGE_VAL) + (right ? " class=\"n\">" : ">");
        text += content + "</td>";
    }
    text += "</tr>\n";
}

std::string Output_c::MakePicture(const Block_s& block, const Element_c& field) {  // the handler makes it, then tells its name
    const DtOrigin_s origin{0, 0, block.row ? block.row->key : 0};
    const int component = block.component->id;
    // The event must come before the question for the name. A component without a row uses key 0
    // and parent key -1.
    current->handler->HandleEvent(5, current, component, field.id, origin.key, 1, &origin);
    Value_c name;
    current->handler->GetFieldValue(current, component, field.id, origin.key, block.row ? block.row->parentKey : -1, "FILENAME", &name);
    return TextOf(name.value);
}

// Spreadsheets
// -----------------------------------------------------------------------------------------------------------------------------------

std::vector<Cell_s> Output_c::CellsOfLine(const Block_s& block, const Line_t& line) {
    std::vector<Cell_s> cells;
    size_t place = 0;
    for (const Piece_s& piece : line) {
        Cell_s cell{.begin = place, .end = place, .text = piece.text};
        if (piece.field) cell.text = rows->Print(*piece.field, block.row, &cell.isNumber);
        // The padded form serves only to find where the value stands; the cell keeps the whole
        // value, even where the text output would cut it or print #. For 42 right-aligned in a
        // field of 8 at place 10, six blanks come first: the cell runs from 16 to 18.
        const std::string seen = piece.field ? fitted(cell.text, piece.field->format, cell.isNumber) : cell.text;
        cell.isHeading = !piece.field || (!block.component->IsRow() && piece.field->format.width == 0);
        // The minimum covers a value of blanks alone, for which the search returns npos.
        if (!cell.isHeading) cell.begin += std::min(seen.find_first_not_of(' '), seen.size());
        cell.end = cell.begin + lengthOf(cell.text);
        place += piece.field ? size_t(piece.field->format.width) : lengthOf(cell.text);
        cells.push_back(std::move(cell));
    }
    return cells;
}

// The counterpart for graphical templates: texts and values with the same y form a line, sorted
// from the top by the negated y.
std::map<double, std::vector<Cell_s>> Output_c::CellsOfElements(const Block_s& block) {
    std::map<double, std::vector<Cell_s>> lines;  // from the top
    for (const auto& element : block.component->elements) {
        if (!isText(*element)) continue;
        const auto [begin, end] = Spreadsheet_c::PlaceOf(*element);
        Cell_s cell{.begin = begin, .end = end, .text = element->text};
        if (element->kind == DT_VALUE) cell.text = rows->Print(*element, block.row, &cell.isNumber);
        lines[-element->y].push_back(std::move(cell));
    }
    return lines;
}

void Output_c::WriteSpreadsheet(const Spreadsheet_c& columns) {
    text = Spreadsheet_c::byteOrderMark;
    const auto write = [&](const std::vector<Cell_s>& cells) {
        // Lines that come out empty are left out, so spacing in the template makes no rows in the
        // spreadsheet.
        if (const std::string written = columns.Line(cells); !written.empty()) text += written + "\r\n";
    };
    for (const Page_s& page : pages) {
        current->handler->HandleEvent(2, current, 0, 0, 0, 1, nullptr);
        for (const Block_s& block : page.blocks) {
            current->rowInPage = block.rowInPage;
            // Blank rows only fill a printed page and are dropped here.
            if (block.component->IsRow() && !block.row) continue;
            for (const Line_t& line : block.component->lines) write(CellsOfLine(block, line));
            if (current->graphical)
                for (const auto& [y, cells] : CellsOfElements(block)) write(cells);
            if (text.size() > longestReport) return;
        }
        current->handler->HandleEvent(3, current, 0, 0, 0, 1, nullptr);
    }
}

// Graphics
// --------------------------------------------------------------------------------------------------------------------------------------

void Output_c::Draw(double xScale, double yScale) {
    for (const Page_s& page : pages) {
        current->handler->HandleEvent(2, current, 0, 0, 0, yScale, nullptr);
        for (const Block_s& block : page.blocks) {
            current->rowInPage = block.rowInPage;
            // Blocks are placed from the top downwards, but the drawer's y points up, so the lower
            // edge is computed: in a total height of 100, a block of 5 at 20 stands at 100 - 20 -
            // 5 = 75. All pages go into one drawing, one below the other.
            DrawBlock(block, settings.x + block.x * xScale, settings.y + (height - block.top - block.component->height) * yScale, xScale,
                      yScale);
        }
        current->handler->HandleEvent(3, current, 0, 0, 0, yScale, nullptr);
    }
}

namespace {

// Two lines, as alike in length as its words allow. None: there is no place to break.
std::optional<std::pair<std::string, std::string>> inTwoLines(const std::string& text) {
    std::optional<std::pair<std::string, std::string>> best;
    const auto longer = [](const auto& lines) { return std::max(lengthOf(lines.first), lengthOf(lines.second)); };
    // Tries each blank as the break and keeps the one whose longer line is shortest: "one two
    // three" gives "one two" and "three" (7), not "one" and "two three" (9). The first wins a tie.
    for (size_t blank = text.find(' '); blank != std::string::npos; blank = text.find(' ', blank + 1)) {
        const std::pair lines{text.substr(0, blank), text.substr(blank + 1)};
        if (!best || longer(lines) < longer(*best)) best = lines;
    }
    return best;
}

}  // namespace

// Draws one string in its field: perhaps in two lines, perhaps with narrower letters, then
// aligned. Position and width are already scaled; only the letter size is multiplied by the scale
// here.
void Output_c::DrawString(const Element_c& e, const std::string& string, double x, double y, double width, double scale, char align,
                          bool isHalf) {
    if (string.empty()) return;
    const std::string font = e.Text("font", "romsim");
    const double size = e.Number("size", e.height > 0 ? e.height : 2.5) * scale, ratio = e.Number("ratio", 0);
    const int colour = static_cast<int>(e.Number("colour", 1));
    // These fonts are set, measured and drawn as graphic text, others by the second set of calls.
    // The three steps must agree, or the length wouldn't belong to what is drawn.
    const bool strokes = font == "romsim" || font == "romsim8" || font == "romco" || font == "fixfont";
    // Measuring also sets the letter width in the drawer, so the last call decides how the string
    // is drawn.
    const auto lengthWith = [&](double letter) {  // 0: as wide as the font has them
        if (strokes)
            drawer->SetGraphicText(font.c_str(), colour, 1, 0, letter, size, 0);
        else
            drawer->SetText(font.c_str(), letter, size, colour, 0);
        return strokes ? drawer->TextLength(string.c_str()) : drawer->TextLength2(string.c_str());
    };
    double length = lengthWith(size * ratio);
    constexpr double legible = 0.7;  // of their own width
    // Breaks only where one line would need letters narrower than 0.7 of their width: a length of
    // 30 in a width of 20 does (21), one of 28 doesn't (19.6). The halves aren't broken again.
    if (!isHalf && e.Number("lines", 1) > 1 && width > 0 && length * legible > width)
        if (const auto halves = inTwoLines(string)) {  // a little smaller, above and below where the one would stand
            constexpr double smaller = 0.76, up = 0.68, down = 0.3;
            // The offsets come from the full size, not the smaller one: at size 10 the lines stand
            // 6.8 above and 3 below the original place.
            DrawString(e, halves->first, x, y + up * size, width, scale * smaller, align, true);
            DrawString(e, halves->second, x, y - down * size, width, scale * smaller, align, true);
            return;
        }
    // Measures with letters as wide as they are high and scales from there: size 3, a length of 40
    // and a width of 20 give letters 1.5 wide.
    if (e.kind == DT_VALUE && width > 0 && length > width)  // it stays in its column, with narrower letters
        if (const double square = lengthWith(size); square > 0) length = lengthWith(size * width / square);
    // Comes after the narrowing, which changes the length. In a field without width the text ends
    // at x, or is centred on it.
    if (align == '>') x += width - length;
    if (align == '^') x += (width - length) / 2;
    const double angle = e.Number("angle", 0) * std::numbers::pi / 180;
    if (strokes)
        drawer->Text(x, y, angle, string.c_str());
    else
        drawer->Text2(x, y, angle, string.c_str());
}

void Output_c::DrawBlock(const Block_s& block, double x0, double y0, double xScale, double yScale) {
    const DtOrigin_s origin{x0, y0, block.row ? block.row->key : 0};
    const bool blank = block.component->IsRow() && !block.row;
    for (const auto& element : block.component->elements) {
        const Element_c& e = *element;
        const auto atX = [&](double x) { return x0 + Moved(x) * xScale; };
        const auto atY = [&](double y) { return y0 + y * yScale; };
        // Taken between the two moved edges, so a field that grew gets its new width: from 30 to
        // 50 with 4 more is 24 at scale 1.
        const double x = atX(e.x), y = atY(e.y), width = atX(e.x + e.width) - x, height = e.height * yScale;
        if (e.kind != DT_TEXT && e.kind != DT_VALUE) {
            drawer->SetColour(static_cast<int>(e.Number("colour", 1)));
            drawer->SetLineType(static_cast<int>(e.Number("lineType", 1)));
            drawer->SetLineWidth(static_cast<int>(e.Number("lineWidth", 1)));
        }
        const int fill = static_cast<int>(e.Number("fill", 0));
        // Fills first, so that the outline lies on top.
        const auto polygon = [&](const std::vector<double>& px, const std::vector<double>& py) {
            const size_t n = px.size();
            if (n < 2) return;
            if (fill) {
                drawer->SetFill(static_cast<int>(e.Number("fillColour", e.Number("colour", 1))), fill);
                drawer->FillPolygon(static_cast<int>(n), px.data(), py.data(), nullptr);
            }
            drawer->MoveTo(px[0], py[0]);
            // Runs one step past the last point, and the remainder leads back to the first: the
            // outline is closed.
            for (size_t i = 1; i <= n; ++i) drawer->LineTo(px[i % n], py[i % n]);
        };
        switch (e.kind) {
            case DT_TEXT: DrawString(e, e.text, x, y, width, yScale, e.format.align); break;
            case DT_VALUE: {
                bool number = false;
                // A blank row prints no values, but its lines, frames and fixed texts are still
                // drawn.
                const std::string value = blank ? std::string() : rows->Print(*element, block.row, &number);
                DrawString(e, value, x, y, width, yScale, e.format.align ? e.format.align : number && width > 0 ? '>' : '<');
                break;
            }
            case DT_LINE:
                drawer->MoveTo(x, y);
                drawer->LineTo(atX(e.Number("x2", e.x)), atY(e.Number("y2", e.y)));
                break;
            case DT_RECTANGLE: polygon({x, x + width, x + width, x}, {y, y, y + height, y + height}); break;
            case DT_POLYGON: {
                std::vector<double> px, py;
                if (e.source.contains("points"))
                    for (const auto& point : e.source.at("points"))
                        if (point.is_array() && point.size() == 2 && point[0].is_number() && point[1].is_number()) {
                            px.push_back(atX(point[0]));
                            py.push_back(atY(point[1]));
                        }
                polygon(px, py);
                break;
            }
            case DT_CIRCLE: {  // around (x, y); with "from" and "to" in degrees an arc, counter-clockwise
                // Scaled by yScale alone, so a circle stays round when the scales differ.
                const double radius = e.Number("radius", e.width / 2) * yScale;
                if (!e.source.contains("from")) {
                    drawer->MoveTo(x, y);
                    drawer->Circle(radius);
                    break;
                }
                const double from = e.Number("from") * std::numbers::pi / 180, to = e.Number("to") * std::numbers::pi / 180;
                // Brings the sweep to a positive angle, counter-clockwise: from 350 to 10 degrees
                // gives 20, from 0 to 270 gives first -90, then 270.
                double sweep = std::remainder(to - from, 2 * std::numbers::pi);
                if (sweep <= 0) sweep += 2 * std::numbers::pi;
                drawer->MoveTo(x + radius * std::cos(from), y + radius * std::sin(from));
                // The last argument is the height of the arc divided by its chord: for a half
                // circle tan(45°) / 2 = 0.5.
                drawer->ArcTo(x + radius * std::cos(to), y + radius * std::sin(to), std::tan(sweep / 4) / 2);
                break;
            }
            default: {
                const bool isChosen = e.kind == DT_SYMBOL && !e.formula.IsEmpty();
                const int symbol = isChosen ? std::atoi(rows->Print(*element, block.row).c_str()) : static_cast<int>(e.Number("number"));
                // A formula that yields 0, or a text that is no number, means no symbol, and the
                // handler isn't asked either.
                if (isChosen && symbol == 0) break;
                // The handler may draw the element itself by answering 0. Otherwise the engine
                // steps in for symbols alone; pictures are left to the handler.
                const int handled = current->handler->HandleEvent(5, current, block.component->id, e.id, origin.key, yScale, &origin);
                if (e.kind == DT_SYMBOL && handled != 0)
                    drawer->Symbol(symbol, x, y, static_cast<int>(e.Number("colour", 1)), height, width,
                                   e.Number("angle") * std::numbers::pi / 180, 0);
            }
        }
    }
}

}  // namespace

DtOutput* MakeOutput() { return new Output_c; }
// The cast isn't checked, so the pointer must come from MakeOutput.
void DeleteOutput(DtOutput* output) { delete static_cast<Output_c*>(output); }

}  // namespace Wenta
