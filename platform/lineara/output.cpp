/*
 * Puts worlds on paper and on rasters through cairo. An output owns its surface, the cairo context
 * of the open page and its windows; a window joins a part of a world to a place on the page, and
 * drawing it turns the two into a Sheet_s for PaintWorld. A raster has its surface from creation
 * on, so starting and ending a document do nothing there. For a printer or a file, the start of
 * the document makes a surface that writes into a file beside the wanted one, and the end moves
 * that file into place or prints it.
 */
#include "lineara/output.h"

#include <cairo-pdf.h>
#include <cairo-ps.h>
#include <cairo-svg.h>

#include <filesystem>
#include <numeric>

#include "lineara/paint.h"
#include "lineara/paper_file.h"
#include "os/new_file.h"
#include "os/path.h"
#include "os/printer.h"

using namespace lineara;

// Position and size are millimetres on paper and relative units on a raster. The world is not
// owned and may go first, so nt_drawwindow checks it again.
struct ntwindow_s {
    ntoutput_s* output;
    double x, y, width, height;
    dxkworld_s* world = nullptr;
    Box_s area;
};

struct ntoutput_s {
    NtDevice_s device;
    std::string title, fileName;
    // As long as this is not empty, the destructor deletes the file it names.
    std::string beside;  // what is being written
    std::unique_ptr<PaperFile_c> file;
    cairo_surface_t* surface = nullptr;
    cairo_t* cairo = nullptr;      // of the page
    double width = 0, height = 0;  // of the page in user space: pixels, or points of 1/72 inch
    double perMillimetre = 72 / 25.4;
    double lineWidthScale = 1;
    bool isRaster = false;
    Inks_t inks = ScreenInks();
    std::array<int, 256> mapped;  // the index whose colour is printed
    std::vector<std::unique_ptr<ntwindow_s>> windows;

    ntoutput_s() { std::iota(mapped.begin(), mapped.end(), 0); }
    // The surface goes first, since finishing it still writes into the file that is then removed.
    ~ntoutput_s() {
        CloseSurface();
        std::error_code ignored;
        if (!beside.empty()) std::filesystem::remove(beside, ignored);
    }
    // The order matters: the context lets go of the surface, finishing sends the last bytes to the
    // file, and only then is the file closed. The status is read before the surface is destroyed.
    // Without a surface the answer is false, so a document cannot be ended twice.
    bool CloseSurface() {  // true when all was written
        if (cairo) cairo_destroy(std::exchange(cairo, nullptr));
        if (!surface) return false;
        cairo_surface_finish(surface);
        const bool good = cairo_surface_status(surface) == CAIRO_STATUS_SUCCESS;
        cairo_surface_destroy(std::exchange(surface, nullptr));
        const bool isWhole = !file || file->Close();
        file.reset();
        return good && isWhole;
    }
};

struct ripoutput_s {
    ntoutput_s* output;
};

namespace {

constexpr int largestSide = 32767;
// In bytes, four for each pixel: 16384 x 16384 is just allowed, 32767 x 32767 is not.
constexpr int64_t largestRaster = int64_t(1) << 30;

LineClip_t* lineClip = nullptr;

ntoutput_s* newOutput(const NtDevice_s& device) {
    auto* output = new ntoutput_s;
    output->device = device;
    for (const int help : {152, 190}) output->inks[help].visible = false;  // construction helps are never printed
    Kit().handles.insert(output);
    return output;
}

Ink_s* inkOf(ntoutput_s* output, int index) { return IsLive(output) && index >= 0 && index < 256 ? &output->inks[index] : nullptr; }

// The ending is taken from the name asked for, not from the file being written, and its case
// counts. Any other name, or none when printing, gives PDF.
cairo_surface_t* createSurface(PaperFile_c& file, const std::string& asked, double width, double height) {
    if (asked.ends_with(".svg")) return cairo_svg_surface_create_for_stream(PaperFile_c::Write, &file, width, height);
    if (!asked.ends_with(".ps") && !asked.ends_with(".eps"))
        return cairo_pdf_surface_create_for_stream(PaperFile_c::Write, &file, width, height);
    cairo_surface_t* surface = cairo_ps_surface_create_for_stream(PaperFile_c::Write, &file, width, height);
    cairo_ps_surface_set_eps(surface, asked.ends_with(".eps"));
    return surface;
}

// On paper without colour, everything is as dark as its colour.
Inks_t inksOf(const ntoutput_s& output) {
    // Only the colour comes from the mapped index; visibility and width factor stay those of the
    // index itself. Colours are read from the output and not from the copy, so mappings do not
    // chain: with 1 to 2 and 2 to 3, index 1 prints in the colour of 2.
    Inks_t inks = output.inks;
    for (size_t i = 0; i < inks.size(); ++i) {
        const Ink_s& colour = output.inks[output.mapped[i]];
        inks[i].red = colour.red;
        inks[i].green = colour.green;
        inks[i].blue = colour.blue;
    }
    // The weights add up to 1, so white stays white; pure yellow becomes 0.886 and pure blue
    // 0.114.
    if (!output.device.colour)
        for (Ink_s& ink : inks) ink.red = ink.green = ink.blue = 0.299 * ink.red + 0.587 * ink.green + 0.114 * ink.blue;
    return inks;
}

}  // namespace

ripoutput_s* rip_createoutput(double red, double green, double blue, int width, int height, int resolution) {
    if (std::min({width, height, resolution}) < 1 || std::max(width, height) > largestSide || int64_t(width) * height * 4 > largestRaster)
        return nullptr;
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height);
    // Cairo answers a failure with a surface in an error state, not with null, and that one has to
    // be destroyed too.
    if (cairo_surface_status(surface) != CAIRO_STATUS_SUCCESS) {
        cairo_surface_destroy(surface);
        return nullptr;
    }
    ntoutput_s* output = newOutput({});
    output->surface = surface;
    output->isRaster = true;
    output->width = width;
    output->height = height;
    output->perMillimetre = resolution / 25.4;
    cairo_t* cairo = cairo_create(surface);
    cairo_set_source_rgb(cairo, red, green, blue);
    cairo_paint(cairo);
    cairo_destroy(cairo);
    auto* raster = new ripoutput_s{output};
    Kit().handles.insert(raster);
    return raster;
}

ntoutput_s* rip_getntoutput(ripoutput_s* raster) { return IsLive(raster) ? raster->output : nullptr; }

ras_image_s* rip_getrasimage(ripoutput_s* raster) {
    return IsLive(raster) && IsLive(raster->output) ? ToRaster(raster->output->surface) : nullptr;
}

int rip_deleteoutput(ripoutput_s* raster) {
    if (!IsLive(raster)) return 1;
    nt_deleteoutput(raster->output);
    Kit().handles.erase(raster);
    delete raster;
    return 0;
}

ntoutput_s* nt_createoutput(NtDevice_s* device) {
    if (!device || !(device->paperWidth > 0) || !(device->paperHeight > 0)) return nullptr;
    return newOutput(*device);
}

// Windows go while the output is still whole, because nt_deletewindow takes each out of the
// output's list. The destructor then closes what is open and removes an unfinished file.
int nt_deleteoutput(ntoutput_s* output) {
    if (!IsLive(output)) return 1;
    while (!output->windows.empty()) nt_deletewindow(output->windows.back().get());
    Kit().handles.erase(output);
    delete output;
    return 0;
}

int nt_setdocumentname(ntoutput_s* output, const char* name) {
    if (!IsLive(output) || !name) return 1;
    output->title = name;
    return 0;
}
int nt_setoutputfilename(ntoutput_s* output, const char* name) {
    if (!IsLive(output) || !name) return 1;
    output->fileName = name;
    return 0;
}

int nt_startdocument(ntoutput_s* output) {
    if (!IsLive(output)) return 1;
    if (output->isRaster) return 0;
    if (output->surface) return 1;
    if (output->fileName.empty() && !os::GetSettings(output->device.printer)) return 1;
    output->beside = output->fileName.empty() ? os::TemporaryFile("print", ".pdf") : os::MakeBeside(output->fileName);
    constexpr double pointsPerMillimetre = 72 / 25.4;
    output->width = output->device.paperWidth * pointsPerMillimetre;
    output->height = output->device.paperHeight * pointsPerMillimetre;
    // Made before the surface, which writes through this object until it is finished.
    output->file = std::make_unique<PaperFile_c>(output->beside);
    output->surface = createSurface(*output->file, output->fileName, output->width, output->height);
    if (cairo_surface_status(output->surface) != CAIRO_STATUS_SUCCESS) {
        output->CloseSurface();
        return 1;
    }
    if (cairo_surface_get_type(output->surface) == CAIRO_SURFACE_TYPE_PDF)
        cairo_pdf_surface_set_metadata(output->surface, CAIRO_PDF_METADATA_TITLE, output->title.c_str());
    return 0;
}

int nt_startpage(ntoutput_s* output) {
    if (!IsLive(output) || !output->surface || output->cairo) return 1;
    output->cairo = cairo_create(output->surface);
    // Cairo's y runs downwards, so scaling alone would pull the page to the upper left. At 50
    // percent and a height of 842 the origin moves down by 421, and the lower edge lands on 421 +
    // 842 / 2 = 842 again.
    if (const double scale = output->device.scalePercent / 100.0; scale > 0 && scale != 1) {  // the lower left corner stays
        cairo_translate(output->cairo, 0, output->height * (1 - scale));
        cairo_scale(output->cairo, scale, scale);
    }
    return 0;
}

int nt_endpage(ntoutput_s* output) {
    if (!IsLive(output) || !output->cairo) return 1;
    if (!output->isRaster) cairo_show_page(output->cairo);
    // Read before the context goes. The context is given up even after an error, as nt_startpage
    // refuses while one is open.
    const bool good = cairo_status(output->cairo) == CAIRO_STATUS_SUCCESS;
    cairo_destroy(std::exchange(output->cairo, nullptr));
    return good ? 0 : 1;
}

int nt_enddocument(ntoutput_s* output) {
    if (!IsLive(output)) return 1;
    if (output->isRaster) return 0;
    if (!output->CloseSurface()) return 1;
    if (!output->fileName.empty()) {
        if (!os::ReplaceFile(output->beside, output->fileName)) return 1;
        // The file now bears its final name, so the destructor has nothing to remove. After a
        // failure or a print the name stays set, and the file goes with the output.
        output->beside.clear();
        return 0;
    }
    os::PrinterSettings_s settings = os::GetSettings(output->device.printer).value_or(os::PrinterSettings_s{});
    settings.printer = output->device.printer;
    settings.orientation = output->device.orientation;
    settings.copies = output->device.copies;
    for (const auto& [name, value] : output->device.options) settings.options[name] = value;
    // Tenths of a millimetre, the shorter side first whatever the orientation: 297 x 210 gives
    // 2100 and 2970.
    settings.paperWidth = int(std::lround(10 * std::min(output->device.paperWidth, output->device.paperHeight)));
    settings.paperLength = int(std::lround(10 * std::max(output->device.paperWidth, output->device.paperHeight)));
    return os::PrintFile(settings, output->beside, output->title) ? 0 : 1;
}

ntwindow_s* nt_createwindow(ntoutput_s* output, const char*, double x, double y, double width, double height) {
    if (!IsLive(output) || !(width > 0) || !(height > 0)) return nullptr;
    // Held by pointer, so that a window's address, which is its handle, stays the same while the
    // list grows.
    output->windows.push_back(std::make_unique<ntwindow_s>(ntwindow_s{output, x, y, width, height, nullptr, {}}));
    Kit().handles.insert(output->windows.back().get());
    return output->windows.back().get();
}

int nt_deletewindow(ntwindow_s* window) {
    if (!IsLive(window)) return 1;
    Kit().handles.erase(window);
    std::erase_if(window->output->windows, [window](const auto& w) { return w.get() == window; });
    return 0;
}

int nt_connectworldarea(ntwindow_s* window, dxkworld_s* world, double x0, double y0, double x1, double y1) {
    // An empty area is refused here because drawing divides by its sides.
    if (!IsLive(window) || !IsLive(world) || !(x0 < x1) || !(y0 < y1)) return 1;
    window->world = world;
    window->area = {x0, y0, x1, y1};
    return 0;
}

int nt_drawwindow(ntwindow_s* window) {
    if (!IsLive(window) || !IsLive(window->world) || !window->output->cairo) return 1;
    ntoutput_s& output = *window->output;
    // Units of the window in user space: a raster is stretched over its margins and the window.
    const double unitX = output.isRaster ? output.width / (2 * window->x + window->width) : output.perMillimetre;
    // With y 10 and height 180 there are 200 units; on a raster 100 pixels high each is half a
    // pixel, and the window lies between 5 and 95.
    const double unitY = output.isRaster ? output.height / (2 * window->y + window->height) : output.perMillimetre;
    if (!(unitX > 0) || !(unitY > 0)) return 1;
    const double left = window->x * unitX, bottom = output.height - window->y * unitY;
    const double width = window->width * unitX, height = window->height * unitY;
    const Box_s& area = window->area;
    // The smaller scale keeps the picture whole and undistorted: an area of 100 x 50 in a window
    // of 200 x 200 gets scale 2 and fills the lower half.
    const double scale = std::min(width / area.Width(), height / area.Height());

    const Inks_t inks = inksOf(output);
    // The lower left corner of the area lands on left and bottom, and the negative scale turns the
    // world's y upwards. On paper a pen width of 5 is 0.5 millimetres before any factor.
    const Sheet_s sheet{.cairo = output.cairo,
                        .place = {scale, 0, 0, -scale, left - area.x0 * scale, bottom + area.y0 * scale},
                        .area = area,
                        .pixelsPerMillimetre = output.perMillimetre,
                        .lineWidth = 0.1 * output.lineWidthScale * output.perMillimetre,
                        .screen = false,
                        .inks = &inks,
                        .lineClip = output.isRaster ? nullptr : lineClip};
    // The clip is undone afterwards, or the next window of the page would be cut by this one.
    cairo_save(output.cairo);
    cairo_rectangle(output.cairo, left, bottom - area.Height() * scale, area.Width() * scale, area.Height() * scale);
    cairo_clip(output.cairo);
    PaintWorld(window->world, sheet);
    cairo_restore(output.cairo);
    return cairo_status(output.cairo) == CAIRO_STATUS_SUCCESS ? 0 : 1;
}

int nt_setlinewidthscale(ntoutput_s* output, double scale) {
    if (!(IsLive(output) && scale > 0)) return 1;
    output->lineWidthScale = scale;
    return 0;
}

int nt_setcolor_rgb(ntoutput_s* output, int, int index, double red, double green, double blue) {
    Ink_s* ink = inkOf(output, index);
    if (!ink) return 1;
    ink->red = std::clamp(red, 0.0, 1.0);
    ink->green = std::clamp(green, 0.0, 1.0);
    ink->blue = std::clamp(blue, 0.0, 1.0);
    return 0;
}

int nt_setcolor_index(ntoutput_s* output, int, int index, int mapped) {
    if (!inkOf(output, index) || mapped < 0 || mapped > 255) return 1;
    output->mapped[index] = mapped;
    return 0;
}

int nt_setcolor_visibility(ntoutput_s* output, int, int index, int visible) {
    Ink_s* ink = inkOf(output, index);
    if (!ink) return 1;
    ink->visible = visible == 1;
    ink->covers = visible == 2;
    return 0;
}

int nt_setcolor_linewidthfactor(ntoutput_s* output, int, int index, double factor) {
    Ink_s* ink = inkOf(output, index);
    if (!(ink && factor > 0)) return 1;
    ink->widthFactor = factor;
    return 0;
}

LineClip_t* lineara::UserLineClip() { return lineClip; }

int ziv_out_setuserlineclip(LineClip_t* clip) {
    lineClip = clip;
    return 0;
}
