// Prints trees of primitives (.dpm) as PDF: reports with graphics, and drawings.
// Arguments: dpm:"file" out:"file" printer:pdf multiSheet:true selectPaperSizeForReport:true openFileWhenFinished:true pageHeight:mm

#include <array>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <vector>

#include "lineara/lineara.h"
#include "os/path.h"
#include "os/process.h"
#include "plana/kit_painter.h"
#include "plana/presentation_file.h"

namespace {

// Turns a stream of serialized primitive trees into a PDF. The arguments are collected in a map
// and checked before the input is opened. The trees are then painted one after another into a
// single world, and each sheet is a window onto a horizontal strip of that world, from the top
// down. The header gives the size of the whole picture, from which paper size and number of sheets
// follow. The world must be current before anything is painted, and it is deleted after the output
// whose windows show it.
enum Result_e { DONE = 0, FAILED = 1, WRONG_ARGUMENTS = 2 };

struct Paper_s {
    double width, height;
};

// The smallest sheet that is as wide as the report and divides its height into whole pages; else a page of the report's own width.
Paper_s paperFor(double width, double height) {
    // The first match wins, so the order counts: a report of 297 x 420 gets the sheet of 297 x
    // 210, twice. The width may be 5 mm off, the number of pages 0.05. A very low report rounds to
    // 0 pages and matches too, which is why main prints at least one sheet.
    for (const Paper_s& p :
         {Paper_s{210, 297}, {297, 210}, {297, 420}, {420, 297}, {420, 594}, {594, 420}, {215.9, 279.4}, {215.9, 355.6}}) {
        const double pages = height / p.height;
        if (std::abs(p.width - width) <= 5 && std::abs(pages - std::round(pages)) < 0.05) return p;
    }
    return {width, width * std::sqrt(2.0)};
}

void setUpFolders(const std::string& program) {  // where fonts and symbols stand, when nobody has told
    // Five levels above the program's folder: for /a/b/c/d/e/f/presso that is /a. The dots are
    // resolved in the text alone, without a look at the disk.
    const std::filesystem::path run = std::filesystem::path(program).parent_path() / "../../../../..";
    for (const auto& [name, folder] : {std::pair("GRK_FONTPATH", "fonts"), std::pair("GRK_SYMBOLPATH", "symbols")})
        setenv(name, (run / folder).lexically_normal().c_str(), 0);
}

}  // namespace

int main(int count, char** arguments) {
    std::map<std::string, std::string> values;
    for (int i = 1; i < count; ++i) {
        std::string text = arguments[i];
        if (text == "--version") {
            std::cout << "PressoCommand 21.0\n";
            return DONE;
        }
        // Only the first colon divides, so a value may contain more of them.
        const size_t colon = text.find(':');
        if (colon == std::string::npos) {
            std::cerr << "name:value expected, not " << text << '\n';
            return WRONG_ARGUMENTS;
        }
        std::string value = text.substr(colon + 1);
        // A single quotation mark is both front and back; the size check leaves it as it is.
        if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
        values[text.substr(0, colon)] = value;
    }
    if (values.contains("dialog")) {
        std::cerr << "there is no print dialog: plot from the drawing list\n";
        return WRONG_ARGUMENTS;
    }
    if (values["dpm"].empty() || values["out"].empty()) {
        std::cerr << "dpm:\"file\" and out:\"file\" are needed\n";
        return WRONG_ARGUMENTS;
    }
    if (!values["printer"].empty() && values["printer"] != "pdf") {
        std::cerr << "the only printer is pdf\n";
        return WRONG_ARGUMENTS;
    }
    setUpFolders(std::filesystem::read_symlink("/proc/self/exe"));

    // A path that isn't found stays as given, so that the messages below can name it.
    const std::string input = os::FindPath(values["dpm"]).value_or(values["dpm"]), output = os::NativePath(values["out"]);
    std::ifstream stream(input, std::ios::binary);
    grprBinarySerializer_c file(static_cast<std::istream&>(stream));
    const grprBinaryHeader_s header = file.DeserializeHeader();
    // The comparison is negated so that sizes that are not numbers are refused too.
    if (header.version == 0 || !(header.width > 0 && header.height > 0)) {
        std::cerr << input << ": no picture\n";
        return FAILED;
    }

    dxkworld_s* world = dxw_createworld("print");
    dxw_setcurrentworld(world);
    dxg_setvisiblerange(-1, -1);
    geometry::Extrema_c drawn;
    while (const auto tree = file.Deserialize()) {
        grprPaint(*tree);
        drawn.Add(grprGetExtrema(*tree));
    }
    // The loop above ends at damage as it does at the end of the file; only this tells them apart.
    if (!file.Good()) {
        std::cerr << input << ": the picture is damaged\n";
        return FAILED;
    }

    const bool pages = values["multiSheet"] == "true";
    Paper_s paper = values["selectPaperSizeForReport"] == "true" ? paperFor(header.width, header.height)
                    : pages                                      ? Paper_s{header.width, header.width * std::sqrt(2.0)}
                                                                 : Paper_s{header.width, header.height};
    if (const double given = std::atof(values["pageHeight"].c_str()); given >= 1 && std::abs(given - paper.height) > 0.01)
        paper = {header.width, given};  // sheets end where the report's pages do
    NtDevice_s device;
    device.paperWidth = paper.width;
    device.paperHeight = paper.height;
    ntoutput_s* out = nt_createoutput(&device);
    for (const int white : {1, 153}) nt_setcolor_rgb(out, 0, white, 0, 0, 0);  // the usual inks on a black screen
    nt_setdocumentname(out, header.drawingName.c_str());
    nt_setoutputfilename(out, output.c_str());
    nt_startdocument(out);
    // Rounded, so that a small excess makes no extra sheet: 900 / 297 = 3.03 gives 3.
    const int sheets = pages ? std::max(1, static_cast<int>(std::lround(header.height / paper.height))) : 1;
    for (int i = 0; i < sheets; ++i) {
        // The world's y axis points up. A picture 594 high on sheets of 297 shows 594 to 297
        // first, then 297 to 0.
        const double top = header.height - i * paper.height, bottom = top - paper.height;
        if (i > 0 && (drawn.IsEmpty() || drawn.min.y > top - 1e-6)) break;  // nothing stands here or below
        nt_startpage(out);
        ntwindow_s* window = nt_createwindow(out, "page", 0, 0, paper.width, paper.height);
        nt_connectworldarea(window, world, 0, bottom, paper.width, top);
        nt_drawwindow(window);
        nt_deletewindow(window);
        nt_endpage(out);
    }
    const bool failed = nt_enddocument(out) != 0;
    nt_deleteoutput(out);
    dxw_deleteworld(world);
    if (failed) {
        std::cerr << output << " cannot be written\n";
        return FAILED;
    }
    std::error_code ignored;
    // Reached only after success: a failed run leaves the input where it is.
    if (values["keep"] != "true") std::filesystem::remove(input, ignored);
    if (values["openFileWhenFinished"] == "true" && (getenv("DISPLAY") || getenv("WAYLAND_DISPLAY"))) os::Start("xdg-open", {output});
    return DONE;
}
