/*
 * Picks from the devices of a run the one that suits a drawing best, and works out how the paper
 * lies, the scale, the window and its origin in millimetres. plotdip_choose_device looks up the
 * devices, measures the drawing and lets either the single-sheet or the tiled search fill the
 * choice, from which it then derives paper and window. The number of sheets isn't part of the
 * choice: the searches hand it to the printing module, and it is read back from there, so a search
 * must run first. The rest turns a device's pens into tables by colour, for paper and for the
 * screen.
 */
#include "drawings/output/device_choice.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "base/options/opt_options.h"
#include "drawings/output/drawing_writer.h"
#include "drawings/output/plot_settings.h"
#include "drawings/output/printing.h"
#include "fundora/text.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

bool fail(const char* key) {
    ShowMessageByKey("plotdip", key, true);
    return false;
}

// Size that the drawing takes on paper, with a given scale already applied. Empty if it can't be
// found or a side isn't positive, so the callers may divide by it.
std::optional<plotPaper_s> plotdip_drawing_size(int drawing, const plotSettings_s& settings) {
    plotPaper_s size;
    if (settings.isVisibleArea) {
        plotRectangle_s area;
        if (!plotdip_visible_area(area)) return {};
        size = {area.x1 - area.x0, area.y1 - area.y0};
    } else if (!plana().GetPaperSize(drawing, size.width, size.height)) {
        return {};
    }
    if (settings.isScaleGiven) {
        size.width *= settings.scale;
        size.height *= settings.scale;
    }
    return size.width > 0 && size.height > 0 ? std::optional(size) : std::nullopt;
}

// An empty paper is passed as own size, so a width of 0 comes back just when neither the paper
// code nor the device gives a size.
bool isOwnSize(const PlotDeviceEntry& device) { return plotdip_paper_size(device, {}).width <= 0; }

struct Fit_s {
    double factor;
    bool isPortrait;
};

// Factor by which the drawing would fill the paper, and whether the paper stays as its size tells.
// A drawing of 420 x 297 on paper of 297 x 420 fits straight at 0.71 and turned at 1; with
// PLOT_AS_IT_FITS it is turned, as one is wide and the other high. A square drawing or paper stays
// straight.
Fit_s fitOn(const PlotDeviceEntry& device, plotPaper_s own, plotPaper_s drawing, int orientation) {
    const auto [w, h] = plotdip_paper_size(device, own);
    const double straight = std::min(w / drawing.width, h / drawing.height), turned = std::min(w / drawing.height, h / drawing.width);
    if (isOwnSize(device)) return {straight, true};  // the paper lies as the drawing does
    if (orientation == PLOT_LANDSCAPE) return {std::min(h / drawing.width, w / drawing.height), false};
    const bool liesOtherwise = (drawing.width > drawing.height && h > w) || (drawing.height > drawing.width && w > h);
    return orientation == PLOT_AS_IT_FITS && liesOtherwise ? Fit_s{turned, false} : Fit_s{straight, true};
}

// The smallest paper that holds the drawing at full size, else the one that holds it largest.
void plotdip_best_single_sheet_device(const std::vector<PlotDeviceEntry>& rows, plotPaper_s own, plotPaper_s drawing, int orientation,
                                      plotChoice_s& choice) {
    // A little below 1, so that a factor of 0.9995 still counts as full size.
    constexpr double fullSize = 0.999;
    double best = 0;
    for (const PlotDeviceEntry& row : rows) {
        const auto [factor, isPortrait] = fitOn(row, own, drawing, orientation);
        // A row is taken if there is none yet, if it is larger while the best is below full size,
        // or if it is smaller but still full size. Factors 0.7, 1.41, 1 and 0.9 are taken, taken,
        // taken and skipped: the result is 1. Of equal ones the first stays.
        if (best >= 0.01 && !(factor > best && best < fullSize) && !(factor >= fullSize && best > factor)) continue;
        best = factor;
        choice.device = row;
        choice.isPortrait = isPortrait;
        choice.scale = factor;
    }
    // Replaces the counts of an earlier run on several sheets, which plotdip_choose_device would
    // otherwise read.
    ntprn_set_sheet_counts({1, 1});
}

struct Layout_s {
    bool isPortrait;
    ntprnSheets_s sheets;
    // As double, because each count can reach a million and the product would overflow an int.
    double Count() const { return double(sheets.x) * sheets.y; }
};

// The options replace the device's offsets as a pair: with 5 and 0 the origin is (5, 0), and
// yoffset isn't used.
plotOrigin_s plotdip_origin(const PlotDeviceEntry& device) {  // where the lower left corner of a drawing lies on the paper
    const int x = optOptions_c::Get().GetInt("QZ_PLOT_ORIGIN_MOVE_X"), y = optOptions_c::Get().GetInt("QZ_PLOT_ORIGIN_MOVE_Y");
    return x || y ? plotOrigin_s{double(x), double(y)} : plotOrigin_s{double(device.xoffset), double(device.yoffset)};
}

// One of several sheets: a printer leaves the same margin at all edges, and what is lost there must lie on the next sheet. Files have none.
struct Piece_s {
    plotOrigin_s origin;
    plotPaper_s size;
};
// Paper of 210 x 297 with an origin of (5, 5) leaves 200 x 287. For files, negative origins or
// margins that use up the paper, the piece is the whole paper from (0, 0).
Piece_s pieceOn(const PlotDeviceEntry& device, plotPaper_s paper) {
    const plotOrigin_s origin = plotdip_origin(device);
    const plotPaper_s size{paper.width - 2 * origin.x, paper.height - 2 * origin.y};
    const bool hasMargin = !ntprn_writes_file(device.device) && std::min(origin.x, origin.y) >= 0 && size.width > 0 && size.height > 0;
    return hasMargin ? Piece_s{origin, size} : Piece_s{{}, paper};
}

Layout_s plotdip_sheet_layout(int orientation, plotPaper_s drawing, const PlotDeviceEntry& device, plotPaper_s paper,
                              ntprnBorder_s border) {
    // The overlap is taken once from the length and from each sheet. For a length of 1000, sheets
    // of 200 and a border of 10 that is 980 / 180 = 5.4, so 6 sheets. If the overlap would use up
    // a sheet it is dropped; plot_sheet_area needs the same rule, or the sheets wouldn't join.
    const auto sheetsOn = [&](double paperWidth, double paperHeight) {  // each shows the border of its neighbour once more
        const auto [width, height] = pieceOn(device, {paperWidth, paperHeight}).size;
        const auto count = [](double length, double paperLength, double border) {
            const double twice = 2 * border < paperLength ? 2 * border : 0;
            return plotdip_sheet_count(length - twice, paperLength - twice);
        };
        return ntprnSheets_s{count(drawing.width, width, border.x), count(drawing.height, height, border.y)};
    };
    const Layout_s straight{true, sheetsOn(paper.width, paper.height)}, turned{false, sheetsOn(paper.height, paper.width)};
    if (orientation != PLOT_AS_IT_FITS) return orientation == PLOT_LANDSCAPE ? turned : straight;
    // Fewer sheets win; at the same number the paper is turned just for drawings that are wider
    // than high.
    const bool isStraightBetter =
        turned.Count() > straight.Count() || (turned.Count() == straight.Count() && drawing.width <= drawing.height);
    return isStraightBetter ? straight : turned;
}

void plotdip_best_tiled_device(const std::vector<PlotDeviceEntry>& rows, plotPaper_s own, plotPaper_s drawing, int orientation,
                               double scale, plotChoice_s& choice) {
    // The border is in units of the drawing, while the drawing's size passed in is already scaled,
    // so the border is scaled too.
    const auto [x, y] = ntprn_multisheet_border();
    double fewest = 0;
    for (const PlotDeviceEntry& row : rows) {
        // Paper as large as the drawing already lies as the drawing does, so it is never turned.
        const int turn = isOwnSize(row) ? PLOT_PORTRAIT : orientation;
        const Layout_s layout = plotdip_sheet_layout(turn, drawing, row, plotdip_paper_size(row, own), {x * scale, y * scale});
        // Zero means that no row was taken yet. At equal counts the earlier device stays.
        if (fewest && layout.Count() >= fewest) continue;
        fewest = layout.Count();
        choice.device = row;
        choice.isPortrait = layout.isPortrait;
        choice.scale = 1;
        ntprn_set_sheet_counts(layout.sheets);
    }
}

// Full size where that lies on the paper: people measure on prints. Else it keeps the same distance from both edges. `fills`: what is seen
// of a view is as large as the paper allows.
double sizeOnPaper(const PlotDeviceEntry& device, plotPaper_s paper, plotPaper_s drawing, bool fills) {
    // The result is the final scale of the drawing, not a correction of the one found by the
    // search. Paper as large as the drawing needs no fitting.
    if (isOwnSize(device)) return 1;
    plotPaper_s reach = paper;  // of the printer, where the device tells it
    if (device.size_b > 0 && device.size_h > 0) reach = {double(device.size_b), double(device.size_h)};
    // The paper may have been turned already, while the device tells its reach as it is; both must
    // lie alike before sides are compared.
    if ((reach.width > reach.height) != (paper.width > paper.height)) std::swap(reach.width, reach.height);
    const auto [x, y] = plotdip_origin(device);
    // With paper 420, reach 410 and origin 5, a length of 400 stays at 1, while 420 gets 410 / 420
    // = 0.98. If the origin leaves no room the result is 1, which also avoids a zero or negative
    // scale.
    const auto along = [fills](double length, double paper, double reach, double from) {
        const double within = std::min(reach, paper - 2 * from);
        if (fills && within > 0) return within / length;
        return (length <= reach && from + length <= paper) || within <= 0 ? 1 : within / length;
    };
    // Both directions share the smaller factor, so proportions are kept; the last value stops
    // enlargement unless the view is to fill the paper.
    return std::min({along(drawing.width, paper.width, reach.width, x), along(drawing.height, paper.height, reach.height, y),
                     fills ? std::numeric_limits<double>::max() : 1.0});
}

// The sheet of paper that a drawing is made for: it has the same margin at all edges. Else as large as the drawing
plotPaper_s sheetAround(plotPaper_s drawing) {
    constexpr plotPaper_s sheets[] = {{210, 297},     {297, 420},     {420, 594},     {594, 841},      {841, 1189},    {215.9, 279.4},
                                      {279.4, 431.8}, {431.8, 558.8}, {558.8, 863.6}, {863.6, 1117.6}, {228.6, 304.8}, {304.8, 457.2},
                                      {457.2, 609.6}, {609.6, 914.4}, {762, 1066.8},  {914.4, 1219.2}};
    constexpr double widest = 30, same = 1;
    // A sheet matches if it is at most 30 mm wider and the height leaves the same rest, to within
    // 1 mm. A drawing of 400 x 277 leaves 20 and 20 on 420 x 297, so it gets that sheet. The first
    // match wins.
    for (const auto& [shorter, longer] : sheets) {
        const plotPaper_s sheet = drawing.width > drawing.height ? plotPaper_s{longer, shorter} : plotPaper_s{shorter, longer};
        const double aside = sheet.width - drawing.width, above = sheet.height - drawing.height;
        if (aside >= 0 && aside <= widest && std::abs(aside - above) < same) return sheet;
    }
    return drawing;
}

}  // namespace

int plotdip_sheet_count(double length, double paperLength) {
    // The limit keeps the later cast to int in range, even for a paper length of 0.
    const double ratio = std::min(length / paperLength, 1e6), whole = std::floor(ratio);
    // Also catches NaN and negative lengths, which arise when the overlap is longer than the
    // drawing.
    if (!(ratio >= 0.01)) return 1;
    // Less than a hundredth of a sheet gets no sheet of its own: 601 / 200 = 3.005 gives 3, but
    // 603 / 200 = 3.015 gives 4.
    return static_cast<int>(whole > 0 && ratio - whole < 0.01 ? whole : std::ceil(ratio));
}

// The size known for the paper code goes before the one in the device's entry.
plotPaper_s plotdip_paper_size(const PlotDeviceEntry& device, plotPaper_s own) {
    if (int width, height; ntprn_paper_size_mm(prdb_paper_code(device), width, height)) return {double(width), double(height)};
    return device.size_b > 0 && device.size_h > 0 ? plotPaper_s{double(device.size_b), double(device.size_h)} : own;
}

bool plotdip_choose_device(int drawing, const plotSettings_s& settings, plotChoice_s& choice) {
    std::vector<PlotDeviceEntry> rows;
    // One unknown device ends the choice, even if others would do.
    for (const std::string& name : settings.devices)
        if (!prdb_find(name, rows.emplace_back())) return fail("devgone");
    if (rows.empty()) return false;
    const auto size = plotdip_drawing_size(drawing, settings);
    if (!size) return fail("sizefail");
    plotPaper_s own;
    if (!plana().GetPaperSize(drawing, own.width, own.height)) return fail("sizefail");
    // With a scale or a visible area, paper that follows the drawing must follow what is really
    // shown, not the drawing's own sheet.
    if (settings.isScaleGiven || settings.isVisibleArea) own = *size;

    if (settings.isMultisheet)
        plotdip_best_tiled_device(rows, own, *size, settings.orientation, settings.isScaleGiven ? settings.scale : 1, choice);
    else
        plotdip_best_single_sheet_device(rows, own, *size, settings.orientation, choice);
    constexpr double mostSheets = 1000;
    if (const auto [x, y] = ntprn_get_sheet_counts(); double(x) * y > mostSheets) return fail("toomanysheets");
    if (!*choice.device.device) return fail("devnotdef");
    if (!*choice.device.plottype) return fail("plottypenotdef");
    // A given scale replaces the factor of the search, which then served just to pick the device.
    if (settings.isScaleGiven) choice.scale = settings.scale;

    choice.paper = plotdip_paper_size(choice.device, own);
    // From here on the paper lies as it is printed. What follows relies on that, as the origin
    // isn't turned.
    if (!choice.isPortrait) std::swap(choice.paper.width, choice.paper.height);
    choice.origin = plotdip_origin(choice.device);
    if (settings.isMultisheet) {
        const Piece_s piece = pieceOn(choice.device, choice.paper);
        choice.origin = piece.origin;
        choice.paper = piece.size;
    }
    choice.window = choice.paper;
    // plot_out_drawing shows an area of paper / choice.scale, so a window of part * paper gives
    // the scale part * choice.scale, which is what sizeOnPaper returned. With a search factor of
    // 1.41 and full size wanted, part is 0.71 and the drawing comes out at 1.
    if (!settings.isScaleGiven && !settings.isMultisheet) {
        const double part = sizeOnPaper(choice.device, choice.paper, *size, settings.isVisibleArea) / choice.scale;
        choice.window = {part * choice.paper.width, part * choice.paper.height};
    }
    const std::string kind = tools::AsciiLower(choice.device.device);
    const bool isCad = kind == "dxf" || kind == "dwg";
    // For a whole drawing on paper of its own size, other than DXF and DWG, the page becomes the
    // sheet it was made for. A drawing of 400 x 277 gets 420 x 297 and an origin of (10, 10), so
    // it lies in the middle.
    if (isOwnSize(choice.device) && !isCad && !settings.isMultisheet && !settings.isScaleGiven && !settings.isVisibleArea) {
        choice.window = choice.paper = sheetAround(own);
        choice.origin = {(choice.paper.width - own.width) / 2, (choice.paper.height - own.height) / 2};
    }
    return true;
}

// --- Pens

plotPens_t plotdip_pen_table(const PlotDeviceEntry& device) {
    // The row is the index of the device's pen, the numbers in it are the colours drawn with it: 5
    // and 163 take pens[7]. Short rows are padded with zeros, so 0 counts as a colour just at the
    // very first place.
    static constexpr int coloursOfPens[14][4] = {{0, 151, 153}, {1, 150, 152}, {4, 162}, {2, 160}, {3, 161}, {6, 164}, {7, 165},
                                                 {5, 163},      {156},         {154},    {155},    {158},    {159},    {157}};
    plotPens_t pens;
    // For colours that no pen is assigned to.
    pens.fill(2);
    for (size_t pen = 0; pen < 14; ++pen)
        for (size_t i = 0; i < 4; ++i)
            if (const int colour = coloursOfPens[pen][i]; colour || (pen == 0 && i == 0)) pens[colour] = device.pens[pen];
    // Set after the loop, since these colours have fixed values whatever the device says.
    pens[9] = 9;
    pens[15] = 8;
    pens[120] = 120;
    pens[121] = 121;
    return pens;
}

// Without a usable first device each of its pens counts as 1.
plotPens_t plotdip_screen_pens() {
    const std::vector<std::string> names = prdb_device_names();
    PlotDeviceEntry device{};
    if (names.empty() || !prdb_find(names.front(), device)) std::ranges::fill(device.pens, 1);
    plotPens_t pens = plotdip_pen_table(device);
    for (const int help : {150, 152, 190}) pens[help] = 1;                    // isn't printed
    const double base = optOptions_c::Get().GetDouble("QZ_BASE_LINE_WIDTH");  // of a printer's pen, in millimetres
    // The 0.5 rounds to the nearest tenth: a base of 0.13 and pen 2 give 0.5 + 2.6 = 3.1, so 3.
    if (base >= 0.01 && optOptions_c::Get().GetBool("QZ_BASE_LINE_WIDTH_AFFECTS_SCREEN"))
        for (int& pen : pens) pen = static_cast<int>(0.5 + 10 * base * pen);
    // Must come after the scaling, which would change these two as well.
    for (const int shade : {120, 121}) pens[shade] = 2;  // as on paper
    return pens;
}

bool plotdip_colour_print_available() { return !plana().IsBlackAndWhite(); }
