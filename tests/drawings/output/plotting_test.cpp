/*
 * Checks what lies between a drawing and its plot: the table of plot devices, paper and sheets,
 * pens, printers, file names and fonts. The device table is kept in memory once read, so tests
 * that write its file clear it first to force a new read, and clear it again at the end. Options
 * and the table outlive a single test, which is why changed values are put back.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "base/options/opt_options.h"
#include "drawings/output/cad_texts.h"
#include "drawings/output/device_choice.h"
#include "drawings/output/drawing_writer.h"
#include "drawings/output/plot_file_names.h"
#include "drawings/output/printing.h"
#include "drawings/output/report_pages.h"
#include "lineara/output.h"
#include "support/system.h"

namespace {

// The destructor restores the former value, also when a failed ASSERT leaves the test early. The
// name is kept as a pointer only, so pass a literal or something that lives as long.
class Option_c {  // for the length of a scope
public:
    Option_c(const char* name, const std::string& value) : name(name), before(optOptions_c::Get().GetString(name)) {
        optOptions_c::Get().SetString(name, value);
    }
    ~Option_c() { optOptions_c::Get().SetString(name, before); }

private:
    const char* name;
    std::string before;
};

// The length is given because the bytes contain zeros, which would end a plain C string. The bytes
// are copied as they lie in memory, so 204 is CC 00 00 00 on a little-endian machine.
std::string littleEndian(int32_t value) { return {reinterpret_cast<const char*>(&value), sizeof value}; }

}  // namespace

// The file starts with three numbers, the last two being the count and the size of the rows. An
// older row is the first 192 bytes of today's record, and reading fills in what it lacks: pens 9
// to 14 repeat pens 3 to 8, and the x offset comes from the option set to 7.
TEST(PlotDevices, OlderTablesAreRead) {
    System system;
    const Option_c driver("QZ_DRIVER", system / "driver");
    optOptions_c::Get().SetInt("QZ_PLOT_ORIGIN_MOVE_X", 7);
    PlotDeviceEntry old{};
    std::strcpy(old.command_string, "Old");
    std::strcpy(old.device, "DXF");
    for (int i = 0; i < 8; ++i) old.pens[i] = i + 1;
    constexpr size_t size = 192;
    const std::string row(reinterpret_cast<const char*>(&old), size), file = system / "driver/plotdev.bin";
    const auto load = [&](const std::string& content) {
        writeFile(file, content);
        // Without this the names would come from the table already in memory and not from the file
        // just written.
        prdb_clear_table();
        return prdb_device_names().size();
    };
    ASSERT_EQ(load(littleEndian(204) + littleEndian(1) + littleEndian(size) + row), 1u);
    PlotDeviceEntry read;
    ASSERT_TRUE(prdb_find("Old", read));
    EXPECT_EQ(std::vector(read.pens, read.pens + 14), (std::vector{1, 2, 3, 4, 5, 6, 7, 8, 3, 4, 5, 6, 7, 8}));
    EXPECT_EQ(read.xoffset, 7);

    // Saved, it has today's layout. A damaged one is no table, and is left alone.
    prdb_set_paper(read, "9", PRDB_COLOURS);
    EXPECT_EQ(prdb_update(read), 1);
    EXPECT_EQ(prdb_save_to_folder(PRDB_DRIVER_FOLDER), 1);
    const std::string saved = readFile(file);
    EXPECT_EQ(load(saved), 1u);
    EXPECT_TRUE(prdb_find("Old", read) && prdb_colour_mode(read) == PRDB_COLOURS);
    // One byte too few, an unknown leading number and an empty file are each refused as a whole,
    // with no rows taken from them.
    EXPECT_EQ(load(saved.substr(0, saved.size() - 1)), 0u);
    EXPECT_EQ(load(littleEndian(217) + saved.substr(4)), 0u);
    EXPECT_EQ(load(""), 0u);
    prdb_clear_table();
    optOptions_c::Get().SetInt("QZ_PLOT_ORIGIN_MOVE_X", 0);
}

// Saving applies one's own changes to the file as it is now, not to the copy read earlier. Read
// were A, B and C; mine was added and A deleted. Meanwhile the file became A, B, theirs. The
// result is B, mine, theirs: C does not come back and theirs is not lost.
TEST(PlotDevices, WhatOthersSaveForAllModelsStays) {
    System system;
    const Option_c driver("QZ_DRIVER", system / "driver");
    const std::string file = system / "driver/plotdev.bin";
    const auto named = [](const char* name) {
        PlotDeviceEntry row{};
        std::strcpy(row.command_string, name);
        return row;
    };
    const auto writeTable = [&](std::initializer_list<const char*> names) {
        std::string bytes = littleEndian(216) + littleEndian(int(names.size())) + littleEndian(sizeof(PlotDeviceEntry));
        for (const char* name : names) {
            const PlotDeviceEntry row = named(name);
            bytes.append(reinterpret_cast<const char*>(&row), sizeof row);
        }
        writeFile(file, bytes);
    };
    writeTable({"A", "B", "C"});
    prdb_clear_table();
    // Each call returns 1 when it succeeds, so a sum of 2 means that both did.
    EXPECT_EQ(prdb_insert(named("mine")) + prdb_delete(named("A")), 2);
    writeTable({"A", "B", "theirs"});  // somebody else has deleted one, too
    EXPECT_EQ(prdb_save_to_folder(PRDB_MODEL_FOLDER), 0) << "no model is open";
    EXPECT_EQ(prdb_save_to_folder(PRDB_DRIVER_FOLDER), 1);
    prdb_clear_table();
    EXPECT_EQ(prdb_device_names(), (std::vector<std::string>{"B", "mine", "theirs"}));
    prdb_clear_table();
}

TEST(PlotDevices, PaperAndSheets) {
    System system;
    system.NewModel();
    PlotDeviceEntry device{};
    prdb_set_paper(device, "19", PRDB_GREY);
    device.size_b = 287;
    device.size_h = 200;
    EXPECT_EQ(plotdip_paper_size(device, {}).width, 287) << "a code without a size here";
    EXPECT_EQ(prdb_colour_mode(device), PRDB_GREY);
    // The paper is set as 300 by 400, and the other orientation swaps the sides to 400 by 300.
    EXPECT_TRUE(ntprn_set_custom_paper(300, 400) && ntprn_set_orientation(false));
    double width, height;
    EXPECT_TRUE(ntprn_get_paper_size(width, height));
    EXPECT_EQ(std::pair(width, height), std::pair(400.0, 300.0));

    // 1000 on paper of 400 is two and a half sheets and takes 3, but 801 stays at 2, since a
    // remainder of 1 gets no sheet of its own. However short the drawing, there is one sheet.
    for (const auto& [length, paper, count] : {std::tuple(1000, 400, 3), {800, 400, 2}, {801, 400, 2}, {3, 400, 1}, {100, 400, 1}})
        EXPECT_EQ(plotdip_sheet_count(length, paper), count) << length;

    // Sheets overlap by the border of both, and leave no gap.
    const Option_c border("QZ_PRINT_MULTISHEET_BORDER", "5,2");
    // These are sheets 1 and 2 of a row of three, counted from 0. With a border of 5 on each,
    // neighbours share a strip of 2 * 5 = 10, while each sheet keeps its full width of 420.
    const plotRectangle_s second = plot_sheet_area({}, {3, 1, 1, 0}, 420, 297), third = plot_sheet_area({}, {3, 1, 2, 0}, 420, 297);
    EXPECT_EQ(second.x1 - third.x0, 10);
    EXPECT_EQ(third.x1 - third.x0, 420);
}

// Pens grow with the base line width: from 0.1 to 0.3 makes pen 153 three times as wide, while pen
// 120 stays at 2. With the second option off the pens are as before, although the width is still
// 0.3. The last two lines put both options back for later tests.
TEST(PlotDevices, TheScreenHasTheLineWidthsOfThePaper) {
    System system;
    system.NewModel();
    optOptions_c& options = optOptions_c::Get();
    const plotPens_t thin = plotdip_screen_pens();
    options.SetDouble("QZ_BASE_LINE_WIDTH", 0.3);
    EXPECT_EQ(plotdip_screen_pens()[153], 3 * thin[153]);
    EXPECT_EQ(plotdip_screen_pens()[120], 2) << "the special colour of hatches";
    options.SetBool("QZ_BASE_LINE_WIDTH_AFFECTS_SCREEN", false);
    EXPECT_EQ(plotdip_screen_pens(), thin);
    options.SetDouble("QZ_BASE_LINE_WIDTH", 0.1);
    options.SetBool("QZ_BASE_LINE_WIDTH_AFFECTS_SCREEN", true);
}

TEST(PlotDevices, NoOtherPrinterStandsInForOneThatIsGone) {
    System system;
    ASSERT_TRUE(ntprn_select_printer());
    EXPECT_FALSE(ntprn_select_printer("The plotter of the other office"));
    // Selecting without a name must still work after the failure, and leaves a printer selected
    // for whatever runs next.
    EXPECT_TRUE(ntprn_select_printer());
}

// The columns follow the longest line, but are at least 80 and at most 160. The umlaut takes two
// bytes in UTF-8, so the line of 94 letters has 95 bytes and would give 95 columns if bytes were
// counted.
TEST(PrintedReports, RowsOfWideListsStayWhole) {
    const System system;
    for (const auto& [letters, columns] : {std::pair(60, 80), {94, 94}, {500, 160}})
        EXPECT_EQ(GetPrintReportGrid({}, "Ü\r\n" + std::string(size_t(letters) - 1, 'x') + "Ü\r\n").columns, columns);
}

// The name comes from the mark in brackets, or from the whole key where there are none. Dots,
// slashes and blanks become underscores, so ../../x turns into six underscores and an x and cannot
// lead into another folder.
TEST(PlotFiles, AreNamedByMarksAndTemplates) {
    System system;
    const struct {
        const char *key, *name, *inTokens;
    } cases[] = {{"A [B.12]", "B_12", "B_12"},          {"M [M3]", "MM3", "M3"},
                 {"W 1001", "W_1001", "W_1001"},        {"W [P/1]", "P_1", "P_1"},
                 {"W [../../x]", "______x", "______x"}, {"", "", ""}};
    for (const auto& [key, name, inTokens] : cases) {
        EXPECT_EQ(plotfile_default_name(key, true, true), name);
        EXPECT_EQ(plotfile_default_name(key, false, false), inTokens);
    }
    // Starts an empty list of names taken. All three keys ask for P_1.pdf: the first gets it, the
    // second gets _assembly added, and the third a number as well.
    plotfile_begin_run();
    for (const auto& [key, name] : {std::pair("W [P/1]", "P_1.pdf"), {"A [P/1]", "P_1_assembly.pdf"}, {"A [P.1]", "P_1_assembly2.pdf"}})
        EXPECT_EQ(plotfile_take("P_1.pdf", key), name) << "no run writes over its own files";
    // Only the last part of the path counts, so the dot in the folder's name is no extension. One
    // that is there already is recognised in either case, and may be given with or without its
    // dot.
    EXPECT_EQ(plotfile_add_extension("plots.dxf/A1", "dxf"), "plots.dxf/A1.dxf");
    EXPECT_EQ(plotfile_add_extension("A1.DXF", ".dxf"), "A1.DXF");

    // The name replaces %s in a template and is appended to a folder. A plain file name is used as
    // it stands, but only for a single drawing, as several would all go into that one file.
    EXPECT_EQ(plotfile_make_name(0, "W [P/1]", "plot_%s.plt", false, true, true), "plot_P_1.plt");
    EXPECT_EQ(plotfile_make_name(0, "W [P/1]", system / "", false, false, true), system / "P_1");
    EXPECT_EQ(plotfile_make_name(0, "W [P/1]", system / "single", false, true, true), system / "single");
    EXPECT_EQ(plotfile_make_name(0, "W [P/1]", system / "single", false, false, false), "P_1") << "not for several drawings";
}

// The first line for Arial names no file and is passed over, so 1.2 counts and not 1.5. The height
// factor 0.005 of Small is not accepted and becomes 1, while its width factor 0.9 is kept. Font
// names are compared with their case, so arial gets the fallback. Files come out in capitals.
TEST(CadTexts, FontsAreMapped) {
    System system;
    system.NewModel();
    writeFile(system / "fonts.cnv", "Arial =  * 1.5\nArial = arial.ttf * 1.2\nSmall = s.shx * 0.005 * 0.9\n");
    const Option_c file("QZ_DXF_FONT_CONVERSION_FILE", system / "fonts.cnv"), fallback("QZ_DXF_FONT_NAME", "txt.shx");
    const struct {
        const char *font, *file;
        double height, width;
    } cases[] = {{"Arial", "ARIAL.TTF", 1.2, 1}, {"Small", "S.SHX", 1, 0.9}, {"arial", "TXT.SHX", 1, 1}};
    for (const auto& [font, name, height, width] : cases) {
        const plotCadFont_s found = plot_find_dxf_font(font);
        EXPECT_EQ(found.file, name);
        EXPECT_EQ(std::pair(found.heightFactor, found.widthFactor), std::pair(height, width)) << font;
    }
    EXPECT_EQ(plot_codepage_number("ANSI_1251"), 29);
    EXPECT_EQ(plot_codepage_number("latin"), 0);
}
