/*
 * Writes a drawing, or one sheet of it, to a printer or to a DXF or DWG file. plotdip_setup_device
 * and plot_set_area_mode leave the device, the colour mode and the kind of area in `current`, and
 * plot_out_drawing reads them, so they have to be called before it. That function turns the choice
 * into a window on the paper and the area of the drawing seen in it, then hands both to an
 * Output_i. An output object writes one document with one page and is gone afterwards.
 */
#include "drawings/output/drawing_writer.h"

#include <cmath>
#include <memory>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/options/opt_options.h"
#include "drawings/output/cad_texts.h"
#include "drawings/output/plot_file_names.h"
#include "drawings/output/printing.h"
#include "fundora/text.h"
#include "lineara/lineara.h"
#include "plana/drawings.h"

namespace {

// Colour index that stands for black: setColours gives it 0, 0, 0 and points other colours to it.
constexpr int black = 13;

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// Stays from one call to the next, so all sheets of a run share it until the next setup.
struct Current_s {
    PlotDeviceEntry device{};
    int colours = PRDB_BLACK;
    bool isVisibleArea = false;
} current;

bool isDevice(const char* name) { return tools::AsciiLower(current.device.device) == name; }

struct Window_s {
    double x, y, width, height;  // millimetres on the paper
    plotRectangle_s area;
    // Paper millimetres for each unit of the drawing, the smaller of both directions: 200 x 100
    // for an area of 400 x 400 gives 0.25. The area must not be empty.
    double Scale() const { return std::min(width / (area.x1 - area.x0), height / (area.y1 - area.y0)); }
};

class Output_i {
public:
    virtual ~Output_i() = default;
    virtual bool Write(dxkworld_s*, const Window_s&, const plotPens_t&, const std::string& title) = 0;
};

class Printer_c : public Output_i {
public:
    explicit Printer_c(const std::string& file) : device(ntprn_create_dc()), output(device ? nt_createoutput(device.get()) : nullptr) {
        if (ntprn_file_output_allowed()) nt_setoutputfilename(output, file.c_str());
    }
    ~Printer_c() override { nt_deleteoutput(output); }

    // The nt_ calls return 0 on success. The page is ended even if drawing failed, but the
    // document just when both went well.
    bool Write(dxkworld_s* world, const Window_s& w, const plotPens_t& pens, const std::string& title) override {
        nt_setdocumentname(output, title.c_str());
        if (nt_startdocument(output) || nt_startpage(output)) return false;
        ntwindow_s* const window = nt_createwindow(output, "plot_window", w.x, w.y, w.width, w.height);
        if (!window || nt_connectworldarea(window, world, w.area.x0, w.area.y0, w.area.x1, w.area.y1)) return false;
        setColours(pens, w.Scale());
        const bool isDrawn = nt_drawwindow(window) == 0;
        nt_deletewindow(window);
        return nt_endpage(output) == 0 && isDrawn && nt_enddocument(output) == 0;
    }

private:
    void setColours(const plotPens_t& pens, double scale) {
        double base = optOptions_c::Get().GetDouble("QZ_BASE_LINE_WIDTH");
        if (base < 0.01) base = 0.1;
        // Widths follow the scale, so a reduced drawing gets finer lines. A base of 0.25 mm and a
        // scale of 0.5 give 1.25, and pen 2 then gets a factor of 2.5. Without a base the 0.1
        // makes the factor equal to the pen at full size.
        const double thickness = base * 10 * (std::abs(scale) < 0.01 ? 1 : scale);
        for (int colour = 0; colour < 256; ++colour) {
            // The two shades keep a width of 2 at any scale and their own colour in black print.
            const bool isShade = colour == 120 || colour == 121;
            double red = 0, green = 0, blue = 0;
            if (colour != black) dxw_getcolor(colour, &red, &green, &blue);
            nt_setcolor_rgb(output, 1, colour, red, green, blue);
            nt_setcolor_linewidthfactor(output, 1, colour, isShade ? 2 : pens[colour] * thickness);
            // In black print all but the shades use the black index; in the other modes just 153
            // does.
            const bool isBlack = current.colours == PRDB_BLACK ? !isShade : colour == 153;
            nt_setcolor_index(output, 1, colour, isBlack ? black : colour);
        }
        // These override what the loop has set for 182 and 152, so they must stay behind it.
        nt_setcolor_index(output, 1, 182, 0);
        nt_setcolor_linewidthfactor(output, 1, 182, 1);
        nt_setcolor_linewidthfactor(output, 1, 152, 5);
        for (const auto& [pen, isPrinted] : plot_help_pens()) nt_setcolor_visibility(output, 1, pen, isPrinted);
    }

    // Declared before `output` because the constructor creates the output from it. It is also
    // released later: the destructor's body deletes the output first.
    std::unique_ptr<NtDevice_s> device;
    ntoutput_s* output;
};

// Sorts what is drawn into layers by the class of its segment. A missing segment counts as class
// 0, and classes that aren't listed return null instead of a name.
const char* plot_layer_name_cb(dxksegment_s* segment, int) {
    switch (segment ? dxs_getsegmentclass(segment) : 0) {
        case GR_O_MODEL_VIEW:
        case GR_O_DRAWING_VIEWS:
        case -GR_O_DRAWING_VIEWS: return "view";
        case GR_O_TEXT: return "text";
        case GR_O_DIMENSION:
        case GR_O_DIM_SET: return "dimension";
        case GR_O_DRAWING_PART:
        case GR_O_DRAWING_PART_WELD: return "part1";
        case GR_O_MARK: return "mark";
        case GR_O_SHEET: return "sheet";
        case GR_O_DRAWING:
        case GR_O_SECTION_MARK: return "cut";
        case GR_O_WELD: return "weld";
        case GR_O_GRAPHIC_OBJECT: return "line";
        case GR_O_GRID_LINE: return "grid";
        default: return nullptr;
    }
}

class CadFile_c : public Output_i {
public:
    CadFile_c(const std::string& file, bool isDwg) : output(dwgdirect_createoutput(file.c_str())) {
        // The chain stops at the first refusal, and Write then returns at once. The message
        // appears just if the output exists but doesn't accept the version or format.
        isReady = output && dwgdirect_setversion(output, 1) == 0 && dwgdirect_setformat(output, isDwg ? 0 : 1) == 0;
        if (output && !isReady) msgShowMessageDialog("plotdip", "no_dwg_converter");
    }
    ~CadFile_c() override { dwgdirect_deleteoutput(output); }

    bool Write(dxkworld_s* world, const Window_s& w, const plotPens_t& pens, const std::string&) override {
        // The order matters: `||` stops at the first step that fails, so the page isn't started
        // unless the document is open and its code page is set.
        if (!isReady || dwgdirect_startdocument(output) || !plot_set_codepage(output) || dwgdirect_setblockusage(output, 0) ||
            dwgdirect_startpage(output) || dwgdirect_setlayernamecallback(output, plot_layer_name_cb))
            return false;
        plot_set_text_factors(output);
        plot_set_default_font(output);
        // Needs a name, as a temporary would be gone at the end of the line; the style names it
        // keeps are handed out while the window is drawn.
        const plotTextStyles_c styles(output);
        dwgwindow_s* const window = dwgdirect_createwindow(output, "plot_window", w.x, w.y, w.width, w.height);
        if (!window || dwgdirect_connectworldarea(window, world, w.area.x0, w.area.y0, w.area.x1, w.area.y1)) return false;
        // Here a colour is mapped to its pen number as colour index, whereas the printer takes the
        // pen as line width.
        for (int colour = 0; colour < 256; ++colour) dwgdirect_setcolor_index(output, 1, colour, pens[colour]);
        dwgdirect_setcolor_index(output, 1, 182, 0);
        for (const auto& [pen, isPrinted] : plot_help_pens()) dwgdirect_setcolor_visibility(output, 1, pen, isPrinted);
        const bool isDrawn = dwgdirect_drawwindow(window) == 0;
        dwgdirect_deletewindow(window);
        return isDrawn && dwgdirect_endpage(output) == 0 && dwgdirect_enddocument(output) == 0;
    }

private:
    dwgoutput_s* output;
    bool isReady;
};

class ColourMode_c {  // what the drawing library shows in, for the length of a page
public:
    // Black changes nothing here; it is reached through the colour indexes in Printer_c.
    explicit ColourMode_c(int colours) {
        constexpr int inColour = 3;
        if (colours == PRDB_GREY) plana().PrintGreyScale();
        if (colours == PRDB_COLOURS) plana().SetColourMode(inColour);
    }
    ~ColourMode_c() { plana().SetColourMode(before); }

private:
    // Initialised before the constructor's body runs, so it holds the mode from before the change;
    // the destructor restores it on early returns too.
    const int before = plana().GetColourMode();
};

// With the option on, the plot file name replaces the title built from the key; a fixed text
// stands in if the result is empty.
std::string titleOf(int drawing, const std::string& nameKey) {
    std::string title = std::string(plotTitleStart) + nameKey;
    if (optOptions_c::Get().GetBool("QZ_USE_DRAWING_NAME_AS_PLOT_TITLE"))
        title = plotdip_make_plot_file_name(drawing, nameKey, false, false);
    return title.empty() ? "Vorsk Girdex drawing" : title;
}

}  // namespace

// Printer and CAD files both take the visibility of these pens from here, so they agree. Just the
// view frames depend on an option.
std::array<plotHelpPen_s, 3> plot_help_pens() {
    constexpr int paper = 150, viewFrame = 152, reachOfViews = 190;
    return {{{paper, 2}, {viewFrame, optOptions_c::Get().GetBool("QZ_PLOT_VIEW_FRAMES")}, {reachOfViews, 0}}};
}

void plot_set_area_mode(bool isVisibleArea) { current.isVisibleArea = isVisibleArea; }

// Succeeds just if the active work area shows the world of the drawing and its corners span a real
// rectangle. The names are compared as text, since one side is a std::string.
bool plotdip_visible_area(plotRectangle_s& area) {
    const char* name = dau_getactiveworkareaname();
    const char* world = name ? kit_daw_getworkareaworld(name) : nullptr;
    double corners[4];
    if (!world || world != plana().GetDrawingWorldName() || kit_daw_getworkareacoordinates(name, corners)) return false;
    area = {corners[0], corners[1], corners[2], corners[3]};
    return area.x0 < area.x1 && area.y0 < area.y1;
}

bool plotdip_setup_device(const PlotDeviceEntry& device, plotPaper_s paper, int copies) {
    // Stored first because isDevice reads it. It stays set even if the printer can't be selected.
    current.device = device;
    const bool isFile = isDevice("dxf") || isDevice("dwg");
    if (!isFile && !ntprn_select_printer(device.device)) return false;
    current.colours = plotdip_colour_print_available() ? prdb_colour_mode(device) : PRDB_BLACK;
    if (isFile) return true;
    const auto [width, height] = plotdip_paper_size(device, paper);
    // The height goes before the width here.
    ntprn_set_paper(prdb_paper_code(device), height, width);
    ntprn_set_copies(copies);
    return true;
}

// Just the lower left corner of `whole` is used; the size comes from width and height. With a
// width of 200, a border of 10 and sheet.x = 2 the area starts 2 * 180 = 360 further right and
// ends at 560, sharing 20 with its neighbour.
plotRectangle_s plot_sheet_area(plotRectangle_s whole, const plotSheet_s& sheet, double width, double height) {
    if (sheet.columns * sheet.rows > 1) {  // the borders of neighbours lie over each other
        const ntprnBorder_s border = ntprn_multisheet_border();
        whole.x0 += sheet.x * (width - (2 * border.x < width ? 2 * border.x : 0));
        whole.y0 += sheet.y * (height - (2 * border.y < height ? 2 * border.y : 0));
    }
    return {whole.x0, whole.y0, whole.x0 + width, whole.y0 + height};
}

bool plot_out_drawing(int drawing, const std::string& nameKey, const std::string& file, const plotChoice_s& choice,
                      const plotSheet_s& sheet) {
    // The scale is a divisor below; written this way the test rejects NaN too.
    if (!(choice.scale > 0)) return false;
    const ColourMode_c colours(current.colours);
    const drawings::ViewScope onSheet(10);
    Window_s window{choice.origin.x, choice.origin.y, choice.window.width, choice.window.height, {}};
    if (current.isVisibleArea) plotdip_visible_area(window.area);
    // Paper divided by scale is what the sheet shows of the drawing: 200 mm at 0.5 show 400.
    // Unless a visible area is wanted, the corner is (0, 0).
    window.area = plot_sheet_area(window.area, sheet, choice.paper.width / choice.scale, choice.paper.height / choice.scale);
    dxkworld_s* const world = dxw_findworld(plana().GetDrawingWorldName().c_str());
    if (!world) return false;

    std::unique_ptr<Output_i> output;
    if (isDevice("dxf") || isDevice("dwg")) {
        output = std::make_unique<CadFile_c>(file, isDevice("dwg"));
    } else {
        // Set before Printer_c is made, because its constructor creates the device context. The
        // scale stays 1 here, as window and area already contain it.
        ntprn_set_orientation(choice.isPortrait);
        ntprn_set_scale(1);
        output = std::make_unique<Printer_c>(file);
    }
    return output->Write(world, window, plotdip_pen_table(current.device), titleOf(drawing, nameKey));
}
