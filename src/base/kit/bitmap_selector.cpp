/*
 * Shows a grid of labelled pictures in a scrolling work area and keeps track of the selected
 * cells. Create builds the world, work area and map, and has to succeed before SetBitmaps has any
 * effect. Labels and frames are segments of the world; pictures are entries of the map, asked of
 * the handler once ScrollTo brings their rows near. The free functions at the end take the kit's
 * events, find the selector by its work area name in one shared table and pass the event on.
 * Clicks become cells through FindPlace and CellAt, change the selection and are then told to the
 * handler.
 */
#include "base/kit/bitmap_selector.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string_view>

#include "base/kit/fenestra_interface.h"
#include "base/kit/groups.h"
#include "fundora/log.h"
#include "pixela/map.h"
#include "pixela/raster.h"

namespace {

// Units of the work area are pixels. The upper edge of the first row is at 0, everything else below it.
constexpr int textSize = 9;
// Create adds these to the picture size and PlaceBitmap takes them off again, so both must use the
// same ones: pictures of 100 x 100 give cells of 120 x 140.
constexpr int marginX = 10, marginTop = 20, marginBottom = 20;  // around a picture
constexpr int black = 0, white = 1;

// Counts up until the kit knows no object of that type and name, so several selectors can be open
// at once.
std::string unusedName(const char* type, const std::string& base) {
    for (int n = 1;; ++n)
        if (std::string name = base + " #" + std::to_string(n); !kit_dao_findobject(1, type, name.c_str(), 0)) return name;
}

// Bytes of the form 10xxxxxx continue a UTF-8 character. Skipping them keeps Shortened and LinesOf
// from cutting a character in two.
size_t afterCharacter(std::string_view text, size_t at) {
    for (++at; at < text.size() && (text[at] & 0xc0) == 0x80;) ++at;
    return at;
}

// Filled by Create and emptied by Destroy. The transparent comparison lets findSelector look up a
// string_view without making a string.
auto& selectors() {
    static std::map<std::string, IKitBitmapSelector*, std::less<>> byWorkArea;
    return byWorkArea;
}

IKitBitmapSelector* findSelector(const char* workarea) {
    const auto found = selectors().find(std::string_view(workarea ? workarea : ""));
    return found == selectors().end() ? nullptr : found->second;
}

// The shared table holds a plain pointer to this object from Create to Destroy, so it must keep
// its address in between. An empty workarea name means that nothing is built.
class CKitBitmapSelector : public IKitBitmapSelector {
public:
    ~CKitBitmapSelector() override { Destroy(); }

    bool Create(const char* frame, const char* subframe, int bitmapWidth, int bitmapHeight, const char* labelFont) override;
    void SetHandler(IKitBitmapSelectorHandler* newHandler) override { handler = newHandler; }
    void SetBitmaps(std::vector<kitLabelledBitmap_t>) override;
    const std::string& GetWorldName() const override { return world; }
    const std::string& GetWorkAreaName() const override { return workarea; }
    const std::vector<int>& GetSelection() const override { return selection; }
    void SetSelection(std::span<const int>) override;
    void SelectAt(const fnk_event_t&) override;
    int HandleEvent(const fnk_event_t&) override;
    void HandleScrollEvent(const fnk_event_t&) override;
    void OnScroll(int reason) override;
    void OnResize(int reason) override;

private:
    // What the pointers refer to is released by FreeCells, not by a destructor: erasing a cell
    // directly would leave its segments and map entry behind.
    struct Cell_s {
        int id = 0;
        std::string label, shortLabel;
        dxksegment_s *text = nullptr, *frame = nullptr;  // the frame: while it is selected
        ras_image_s* raster = nullptr;
        pxlentry_s* place = nullptr;  // of the picture, once it was near
        int offsetX = 0, offsetY = 0;
    };
    struct Size_s {
        int width = 0, height = 0;
    };

    void Destroy();
    void FreeCells();

    Size_s VisibleSize() const;
    void ScrollTo(double left, double top);  // as far as there is something to see
    void SetColumns(int);
    // Rounds up, so an incomplete last row counts: 7 cells in 3 columns make (7 + 2) / 3 = 3 rows.
    // No cells make 0 rows.
    int RowsOf(int cells, int inColumns) const { return (cells + inColumns - 1) / inColumns; }
    int Count() const { return static_cast<int>(cells.size()); }
    int LeftOf(int index) const { return cell.width * (index % columns); }
    // The y axis points up, so with cells 140 high the third row starts at -280.
    int TopOf(int index) const { return -cell.height * (index / columns); }
    int CellAt(int column, int row) const;  // -1: none
    bool FindPlace(const fnk_event_t&, int point, int& column, int& row) const;

    void PlaceNearBitmaps();
    void PlaceBitmap(int index);
    double LengthOf(const std::string& text) const;
    std::string Shortened(const std::string& label) const;
    std::vector<std::string> LinesOf(const std::string& label) const;
    void DrawLabel(int index, bool isWhole);
    void DrawFrame(int index);

    void Select(int index, bool isFocus);
    void Deselect(int index);
    void ClearSelection();
    void TellHandler() {
        if (handler) handler->OnSelectionChanged();
    }

    std::string world, workarea, font;
    Size_s cell;
    int columns = 1;
    // Zero or negative. The left edge isn't kept here: HandleScrollEvent asks the work area for
    // it.
    double top = 0;  // of what is visible
    std::vector<Cell_s> cells;
    std::vector<int> selection;
    // The cell from which an extending click counts, or -1. It can be a cell that isn't selected,
    // after a toggle has switched it off.
    int focus = -1;
    IKitBitmapSelectorHandler* handler = nullptr;
    pxlmap_s* map = nullptr;
    pxllevel_s* level = nullptr;
    pxlmapset_s* mapSet = nullptr;
};

// --- Life

bool CKitBitmapSelector::Create(const char* frame, const char* subframe, int bitmapWidth, int bitmapHeight, const char* labelFont) {
    // Both lookups come before Destroy, so a call that fails leaves an existing work area as it
    // was.
    const int dialog = kit_dao_findobject(1, "frame", frame, 0);
    if (!dialog || !kit_dao_findobject(dialog, "subframe", subframe, 2)) return false;
    Destroy();
    font = labelFont ? labelFont : "";
    cell = {bitmapWidth + 2 * marginX, bitmapHeight + marginTop + marginBottom};

    world = unusedName("world", "kbs world");
    workarea = unusedName("workarea", "kbs workarea");
    dao_createobject(1, "world", world.c_str(), 4, {{"NOINPUT", "TRUE"}});
    dao_createobject(1, "workarea", workarea.c_str(), 4, {{"WORLD", world}, {"SCROLLBARS", "ON"}});
    selectors()[workarea] = this;
    daw_connectworkarea(frame, subframe, workarea.c_str(), 0);
    // The flush comes between connecting the work area and measuring it, as the number of columns
    // is derived from that size.
    kit_dad_flush();
    columns = std::max(1, VisibleSize().width / cell.width);
    // There are no cells yet, so this only sets the coordinates and scroll bars. PlaceBitmap isn't
    // reached, which matters because the map level is made further down.
    ScrollTo(0, 0);

    const std::string name = world + "_<TEMPORARY>";
    map = map_new(("kbs map_" + name).c_str());
    level = map_add_level(map);
    mapSet = dxm_createmapset(("kbs mapset_" + name).c_str(), map);
    mapset_setbgcolors(mapSet, 1, &white);
    dxm_addwindowtomapset(mapSet, kit_daw_getworkareapointer(workarea.c_str()), 1.0, 1.0);
    return true;
}

void CKitBitmapSelector::Destroy() {
    // Makes a second call harmless, such as that of the destructor after an explicit one, or that
    // of a first Create.
    if (workarea.empty()) return;
    // Has to come before map_delete, since it removes the entries of the pictures from that map.
    FreeCells();
    if (dam_existpopupmenu(world.c_str())) dam_detachpopupmenu(world.c_str());
    dxm_deletemapset(mapSet);
    map_delete(map);
    // From here on events for this name find no selector. The names are cleared last, because the
    // calls below still need them.
    selectors().erase(workarea);
    daw_deleteworkarea(workarea.c_str());
    for (const auto& [type, name] : {std::pair("workarea", &workarea), std::pair("world", &world)})
        if (const int object = kit_dao_findobject(1, type, name->c_str(), 0)) kit_dao_deleteobject(object);
    workarea.clear();
    world.clear();
}

// The map entry goes before the raster that it shows. The handler isn't told, though the selection
// becomes empty.
void CKitBitmapSelector::FreeCells() {
    for (const Cell_s& c : cells) {
        for (dxksegment_s* segment : {c.text, c.frame})
            if (segment) kit_dxs_deletesegment(segment, 1);
        if (c.place) map_remove_entry(c.place);
        ras_destroy(c.raster);
    }
    cells.clear();
    selection.clear();
    focus = -1;
}

// The handler should be set by now: without one PlaceBitmap does nothing, and the pictures have to
// wait for the next scrolling or resizing.
void CKitBitmapSelector::SetBitmaps(std::vector<kitLabelledBitmap_t> bitmaps) {
    if (workarea.empty()) return;
    const kitWorldScope_c scope(world.c_str());
    FreeCells();
    for (kitLabelledBitmap_t& bitmap : bitmaps) {
        Cell_s& made = cells.emplace_back();
        made.id = bitmap.id;
        // Must come before the label is moved away in the next step.
        made.shortLabel = Shortened(bitmap.label);
        made.label = std::move(bitmap.label);
    }
    for (int i = 0; i < Count(); ++i) DrawLabel(i, false);
    ScrollTo(0, 0);
    dxw_invalidateworld();
    daw_redrawworld(world.c_str());
}

// --- Layout

CKitBitmapSelector::Size_s CKitBitmapSelector::VisibleSize() const {
    Size_s size;
    kit_daw_getworkareasize(workarea.c_str(), &size.width, &size.height);
    return size;
}

// Expects a place inside the grid. The last row may have gaps: with 5 cells in 3 columns, column 2
// of row 1 gives index 5 and so -1.
int CKitBitmapSelector::CellAt(int column, int row) const {
    const int index = row * columns + column;
    return index < Count() ? index : -1;
}

// With cells of 120 x 140, the point (250, -150) is in column 2, row 1. For a point that the event
// has, column and row are set even when the result is false; the drag in HandleEvent relies on
// that and clamps them. True can still mean a gap in the last row.
bool CKitBitmapSelector::FindPlace(const fnk_event_t& event, int point, int& column, int& row) const {
    if (point >= event.count) return false;
    column = static_cast<int>(std::floor(event.x[point] / cell.width));
    row = static_cast<int>(std::floor(event.y[point] / -cell.height));
    return column >= 0 && column < columns && row >= 0 && row < RowsOf(Count(), columns);
}

// Moves what is drawn by the difference between old and new place instead of drawing it again.
// With cells of 120 x 140, cell 4 goes from column 1, row 1 of 3 columns to column 0, row 2 of 2
// columns: 120 to the left and 140 down.
void CKitBitmapSelector::SetColumns(int newColumns) {
    const int before = std::exchange(columns, newColumns);
    for (int i = 0; i < Count(); ++i) {
        const int right = (i % columns - i % before) * cell.width, up = (i / before - i / columns) * cell.height;
        if (!right && !up) continue;
        for (dxksegment_s* segment : {cells[i].text, cells[i].frame})
            if (segment) dxs_movesegment(segment, right, up);
        if (cells[i].place) map_move_entry(cells[i].place, cells[i].place->x + right, cells[i].place->y + up);
    }
    const kitWorldScope_c scope(world.c_str());
    dxw_invalidateworld();
    daw_redrawworld(world.c_str());
}

// All scrolling ends here, so that the coordinates, both scroll bars and the pictures agree. The
// content counts as at least as large as the visible part, which keeps the lower limit of each
// clamp from exceeding the upper one.
void CKitBitmapSelector::ScrollTo(double left, double newTop) {
    const auto [width, height] = VisibleSize();
    const int contentWidth = std::max(cell.width * columns, width);
    const int contentHeight = std::max(cell.height * RowsOf(Count(), columns), height);
    left = std::clamp<double>(left, 0, contentWidth - width);
    top = std::clamp<double>(newTop, height - contentHeight, 0);
    const double area[] = {left, top - height, left + width, top};
    kit_daw_setworkareacoordinates(workarea.c_str(), area);
    daw_sethorizontalscrollbar(workarea.c_str(), int(left), contentWidth, width, 0.0);
    // The bar counts from the bottom: with content 1400 high, of which 400 are visible, top 0
    // gives position 1000 and top -1000 gives position 0.
    daw_setverticalscrollbar(workarea.c_str(), int(top) - height + contentHeight, contentHeight, height, -contentHeight);
    PlaceNearBitmaps();
}

void CKitBitmapSelector::HandleScrollEvent(const fnk_event_t& event) {
    if (event.type != FNK_EVENT_WHEEL) return;
    double area[4];
    if (kit_daw_getworkareacoordinates(workarea.c_str(), area) != FNK_ERROR_OK) return;
    ScrollTo(area[0], top + event.delta);
}

void CKitBitmapSelector::OnScroll(int reason) {
    if (reason == 1) {
        int across = 0, acrossRange, acrossPage, down = 0, downRange, downPage;
        double left = 0, bottom = 0;
        if (daw_gethorizontalscrollbar(workarea.c_str(), &across, &acrossRange, &acrossPage, &left) != FNK_ERROR_OK) return;
        if (daw_getverticalscrollbar(workarea.c_str(), &down, &downRange, &downPage, &bottom) != FNK_ERROR_OK) return;
        const auto [width, height] = VisibleSize();
        // The position is converted from units of the bar to pixels by the ratio of visible size
        // to page. A page of 0 is left out to avoid dividing by it.
        if (acrossPage > 0) left += double(width) * across / acrossPage;
        if (downPage > 0) bottom += double(height) * down / downPage;
        // Turns the lower edge into the upper one. With the numbers of ScrollTo, position 1000
        // gives -1400 + 1000 + 400 = 0, the very top.
        ScrollTo(left, bottom + height);
    } else if (reason == 2) {
        ScrollTo(0, top);
    }
}

void CKitBitmapSelector::OnResize(int reason) {
    if (reason != 3) return;
    const int newColumns = std::max(1, VisibleSize().width / cell.width);
    if (newColumns != columns) {  // the first cell that was visible stays so
        // Takes the first row that starts at or below the upper edge. With cells 140 high, top
        // -150 and 3 columns that is row 2, so cell 6; in 2 columns it is in row 3, and top
        // becomes -420.
        const int firstCell = static_cast<int>(std::ceil(-top / cell.height)) * columns;
        top = -(RowsOf(firstCell + 1, newColumns) - 1) * cell.height;
        SetColumns(newColumns);
    }
    // Needed even with the same number of columns, since the limits and pages of the scroll bars
    // depend on the visible size. It follows SetColumns because it counts rows with the new
    // columns.
    ScrollTo(0, top);
}

// --- Pictures

void CKitBitmapSelector::PlaceNearBitmaps() {
    // One row more than is visible. With height 400, top -280 and cells 140 high, 680 / 140 gives
    // 4, so rows up to 5 are loaded, including earlier ones that a jump has passed over.
    const int lastRow = static_cast<int>((VisibleSize().height - top) / cell.height) + 1;
    for (int i = 0; i < std::min(Count(), (lastRow + 1) * columns); ++i)
        if (!cells[i].place) PlaceBitmap(i);
}

// A failed picture leaves raster null, so the handler is asked again at the next scrolling. The
// handler keeps its own bitmap; only rasters made here are destroyed.
void CKitBitmapSelector::PlaceBitmap(int index) {
    Cell_s& c = cells[index];
    if (c.raster || !handler) return;
    ras_image_s* bitmap = handler->GetBitmap(c.id);
    c.raster = bitmap ? ras_create_hbitmap(bitmap, nullptr, 0) : nullptr;
    if (!c.raster) {
        logPrintf(1, "LoadBitmap: Failed to get bitmap with id: %d\n", c.id);
        return;
    }
    const int roomX = cell.width - 2 * marginX, roomY = cell.height - marginTop - marginBottom;
    int width = ras_getwidth(c.raster), height = ras_getheight(c.raster);
    if (width > roomX || height > roomY) {
        // The larger ratio decides, which keeps the proportions: 300 x 150 in a room of 100 x 100
        // has factor 3 and becomes 100 x 50. The lower limit of 1 is for very flat pictures, where
        // 1000 x 5 would get height 0.
        const double factor = std::max(double(width) / roomX, double(height) / roomY);
        ras_image_s* scaled = ras_create(std::max(1, int(width / factor)), std::max(1, int(height / factor)), ras_getdepth(c.raster), 0);
        ras_scale(scaled, c.raster, 0, 0, width, height);
        ras_destroy(std::exchange(c.raster, scaled));
        width = ras_getwidth(scaled);
        height = ras_getheight(scaled);
    }
    const std::string name = "kbs file" + std::to_string(index);
    // Centres the picture in its room: one 50 high in a room of 100 starts 25 below the margin.
    // The raster is kept for as long as the entry.
    c.place = map_add_file(level, name.c_str(), c.raster, LeftOf(index) + marginX + (roomX - width) / 2,
                           TopOf(index) - marginTop - (roomY - height) / 2, 1.0);
}

// --- Labels

double CKitBitmapSelector::LengthOf(const std::string& text) const {
    kit_dxr_settext(font.c_str(), 0.0, textSize, black, 1);
    return kit_dxr_gettextlength(text.c_str());
}

// Tries prefixes from the longest down, cut only at ends of characters: "abcd" becomes "abc...",
// then "ab..." and so on. If nothing fits, the dots alone are returned, even when they are too
// wide.
std::string CKitBitmapSelector::Shortened(const std::string& label) const {
    const double room = cell.width - 12;
    if (LengthOf(label) <= room) return label;
    std::vector<size_t> ends{0};
    while (ends.back() < label.size()) ends.push_back(afterCharacter(label, ends.back()));
    for (size_t count = ends.size() - 1; count-- > 0;)
        if (const std::string shown = label.substr(0, ends[count]) + "..."; LengthOf(shown) <= room) return shown;
    return "...";
}

// Breaks between any two characters, not at words. A line takes its first character even if that
// is too wide, so the loop always advances. An empty label gives one empty line.
std::vector<std::string> CKitBitmapSelector::LinesOf(const std::string& label) const {
    std::vector<std::string> lines{""};
    for (size_t at = 0; at < label.size();) {
        const size_t end = afterCharacter(label, at);
        const std::string character = label.substr(at, end - at);
        if (!lines.back().empty() && LengthOf(lines.back() + character) > cell.width - 12) lines.emplace_back();
        lines.back() += character;
        at = end;
    }
    return lines;
}

// Replaces the label's segment, so it can be called again for each change of state. The world has
// to be current, which the callers see to with a kitWorldScope_c.
void CKitBitmapSelector::DrawLabel(int index, bool isWhole) {
    Cell_s& c = cells[index];
    if (c.text) kit_dxs_deletesegment(c.text, 1);
    c.text = kit_dxs_beginsegment(isWhole, 0, index);
    dxg_setfill(white, 1);
    kit_dxg_setcolor(black);  // of the text as well
    double y = TopOf(index) - cell.height;
    for (const std::string& line : isWhole ? LinesOf(c.label) : std::vector{c.shortLabel}) {
        const double length = LengthOf(line), x = LeftOf(index) + (cell.width - length) / 2;
        // The comparison is exact: y starts as this very expression and only gets smaller. The
        // first line gets a background just as wide as its text, later ones nearly the width of
        // the cell.
        const bool isFirst = y == TopOf(index) - cell.height;  // what follows covers the cell below
        const double left = isFirst ? x : LeftOf(index) + 2, right = isFirst ? x + length + 5 : LeftOf(index) + cell.width - 2;
        double cornersX[] = {left, right, right, left}, cornersY[] = {y - textSize, y - textSize, y + 2 * textSize, y + 2 * textSize};
        kit_dxg_fill(4, cornersX, cornersY, nullptr);
        kit_dxr_text(x, y, 0, line.c_str());
        y -= 2 * textSize;
    }
    kit_dxs_endsegment();
}

// Two rectangles, one pixel apart. At 5 from the sides and 15 from top and bottom they lie in the
// margins, outside the room of the picture. Call it only for a cell without a frame, or the
// pointer to the old segment is lost.
void CKitBitmapSelector::DrawFrame(int index) {
    Cell_s& c = cells[index];
    c.frame = kit_dxs_beginsegment(1, 1, 1);
    kit_dxg_setcolor(black);
    kit_dxg_setlinewidth(1);
    kit_dxg_setlinetype(1);
    for (const int inset : {0, 1}) {
        const double left = LeftOf(index) + 5 + inset, right = LeftOf(index) + cell.width - 5 - inset;
        const double upper = TopOf(index) - 15 - inset, lower = TopOf(index) - cell.height + 15 + inset;
        kit_dxg_move(left, upper);
        for (const auto& [x, y] : {std::pair(right, upper), std::pair(right, lower), std::pair(left, lower), std::pair(left, upper)})
            kit_dxg_line(x, y);
    }
    kit_dxs_endsegment();
}

// --- Selecting

void CKitBitmapSelector::Select(int index, bool isFocus) {
    const kitWorldScope_c scope(world.c_str());
    if (isFocus) focus = index;
    DrawLabel(index, isFocus);
    if (cells[index].frame) return;
    DrawFrame(index);
    selection.push_back(index);
}

// The index is taken by value on purpose: ClearSelection passes an element of the very vector that
// is erased from here.
void CKitBitmapSelector::Deselect(int index) {
    const kitWorldScope_c scope(world.c_str());
    kit_dxs_deletesegment(std::exchange(cells[index].frame, nullptr), 1);
    DrawLabel(index, false);
    std::erase(selection, index);
}

// Leaves focus alone, since an extending click clears the selection first and then counts from it.
void CKitBitmapSelector::ClearSelection() {
    while (!selection.empty()) Deselect(selection.back());
}

// The span must not refer to this object's own GetSelection(), which is emptied before the span is
// read. Indexes that aren't possible are skipped.
void CKitBitmapSelector::SetSelection(std::span<const int> indexes) {
    const auto isPossible = [&](int index) { return index > 0 && index < Count(); };
    ClearSelection();
    for (const int index : indexes)
        if (isPossible(index)) Select(index, false);
    if (!indexes.empty() && isPossible(indexes[0])) focus = indexes[0];
    TellHandler();
}

void CKitBitmapSelector::SelectAt(const fnk_event_t& event) {
    int column, row;
    const int index = FindPlace(event, 0, column, row) ? CellAt(column, row) : -1;
    // Keeps a selection of several cells when one of them is clicked, and doesn't tell the
    // handler, as nothing has changed.
    if (index >= 0 && cells[index].frame) return;
    ClearSelection();
    focus = -1;
    if (index >= 0) Select(index, true);
    TellHandler();
}

int CKitBitmapSelector::HandleEvent(const fnk_event_t& event) {
    constexpr int taken = -1;
    switch (event.type) {
        case FNK_EVENT_SELECT:
        case FNK_EVENT_MULTISELECT:
        case FNK_EVENT_EXTEND:
        case FNK_EVENT_TOGGLE:
        case FNK_EVENT_ACTIVATE: break;
        case FNK_EVENT_QUERYMOVE:
        case FNK_EVENT_QUERYRESIZE:
        case FNK_EVENT_QUERYROTATE: return taken;  // nothing here can be dragged: the kit draws a rectangle
        default: return 0;
    }
    int column, row;
    // Also ends every event on an empty grid, which has 0 rows. The clamping of rows further down
    // needs at least one.
    if (!FindPlace(event, 0, column, row)) return taken;
    const int index = CellAt(column, row);

    if (event.type == FNK_EVENT_ACTIVATE) {
        if (index >= 0 && handler) handler->OnActivated(cells[index].id);
        return taken;
    }
    if (event.type == FNK_EVENT_TOGGLE) {
        if (index < 0) return taken;
        cells[index].frame ? Deselect(index) : Select(index, true);
        // Also after deselecting, so that the next extending click starts from the cell clicked
        // last.
        focus = index;
    } else if (event.type == FNK_EVENT_EXTEND) {
        ClearSelection();
        // A gap after the last cell counts as the last cell. With focus 2 and a click on 5, cells
        // 2 to 5 are selected and focus stays at 2; without a focus the selection is only cleared.
        if (const int last = index < 0 ? Count() - 1 : index; focus >= 0)
            for (int i = std::min(focus, last); i <= std::max(focus, last); ++i) Select(i, false);
    } else if (event.count == 1) {
        if (index < 0) return taken;
        ClearSelection();
        Select(index, true);
    } else if (event.count == 2) {
        int lastColumn, lastRow;
        // The result is ignored: the second corner may lie outside the grid and is clamped to its
        // edge.
        FindPlace(event, 1, lastColumn, lastRow);
        // With the braces std::minmax returns values. With two plain arguments it would return
        // references, here to temporaries that are gone after this statement.
        const auto [left, right] = std::minmax({column, std::clamp(lastColumn, 0, columns - 1)});
        const auto [first, last] = std::minmax({row, std::clamp(lastRow, 0, RowsOf(Count(), columns) - 1)});
        ClearSelection();
        for (int i = first * columns; i < std::min(Count(), (last + 1) * columns); ++i)
            if (i % columns >= left && i % columns <= right) Select(i, false);
        focus = CellAt(left, first);
    } else {
        return taken;
    }
    TellHandler();
    return taken;
}

}  // namespace

std::unique_ptr<IKitBitmapSelector> CreateKitBitmapSelector() { return std::make_unique<CKitBitmapSelector>(); }

// Goes by the start of the name alone, so it has to match the name that Create passes to
// unusedName.
bool IsKitBitmapSelectorWorkArea(const char* name) { return name && std::string_view(name).starts_with("kbs workarea"); }

// The parameter only has to be there; its text isn't looked at.
int KitBitmapSelectorHandleEvent(const fnk_event_t* event, const char* parameter) {
    IKitBitmapSelector* selector = event && parameter ? findSelector(event->workarea) : nullptr;
    return selector ? selector->HandleEvent(*event) : 0;
}

// Returns 1 whenever the work area belongs to a selector, even if the event wasn't a turn of the
// wheel.
int KitBitmapSelectorHandleScroll(const fnk_event_t* event) {
    IKitBitmapSelector* selector = event ? findSelector(event->workarea) : nullptr;
    if (selector) selector->HandleScrollEvent(*event);
    return selector != nullptr;
}

void KitBitmapSelectorOnResize(const char* name, int reason) {
    if (IKitBitmapSelector* selector = findSelector(name)) selector->OnResize(reason);
}

void KitBitmapSelectorOnScroll(const char* name, int reason) {
    if (IKitBitmapSelector* selector = findSelector(name)) selector->OnScroll(reason);
}
