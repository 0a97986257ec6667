/*
 * Runs the print command on a small presentation file and checks how hatch lines are cut to an
 * area. The print test writes its own input, starts the program and judges it by the exit code,
 * the PDF and whether the input is still there. A successful print removes the input, so it has to
 * be written again before the damaged file can be tried.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "os/process.h"
#include "plana/kit_painter.h"
#include "plana/presentation_file.h"
#include "support/folders.h"

// A report of two pages whose text fills the last one exactly: the height in the header has one page more.
TEST(PresentationPrinter, LeavesOutTheEmptyPage) {
    const TemporaryFolder folder;
    const std::string program = runFolder() + "/bin/applications/vorsk/model/Presso/PressoCommand";
    // The stream is local, so it is closed when the lambda returns and the program finds a whole
    // file.
    const auto write = [&] {
        std::ofstream stream(folder / "a b.dpm", std::ios::binary);
        grprBinarySerializer_c file(static_cast<std::ostream&>(stream));
        grprBinaryHeader_s header;
        header.width = 210;
        header.height = 3 * 297;
        file.SerializeHeader(header);
        grprGraphicalPrimitiveGroup_ci group(1, 1, 1, {});
        // The line covers y from 300 to 881, so the strip from 0 to 297 holds nothing and two of
        // three pages remain.
        group.Add(new grprLineSegmentPrimitive_ci({10, 300, 0}, {200, 3 * 297 - 10, 0}));
        file.Serialize(group);
    };
    const auto print = [&](std::vector<std::string> arguments) {
        auto process = os::Start(program, arguments, {.output = "/dev/null"});
        return process ? process->Wait() : -1;
    };
    write();
    const std::string in = "dpm:\"" + (folder / "a b.dpm") + '"', out = "out:\"" + (folder / "a b.pdf") + '"';
    EXPECT_EQ(print({"printer:pdf", in, out, "multiSheet:true", "selectPaperSizeForReport:true"}), 0);
    EXPECT_FALSE(std::filesystem::exists(folder / "a b.dpm"));
    const std::string pdf = readFile(folder / "a b.pdf");
    EXPECT_NE(pdf.find("/Count 2"), std::string::npos);
    EXPECT_EQ(print({in, out}), 1) << "no input";
    // The input is missing here too, yet the code is 2 and not 1: the dialog argument decides
    // first.
    EXPECT_EQ(print({"dialog:wpf", in}), 2);
    write();
    std::filesystem::resize_file(folder / "a b.dpm", std::filesystem::file_size(folder / "a b.dpm") - 1);
    EXPECT_EQ(print({in, out}), 1) << "damaged";
    EXPECT_TRUE(std::filesystem::exists(folder / "a b.dpm"));
}

TEST(Hatches, StayInTheirArea) {
    grprBrush_c brush;
    brush.families = {{0, 0, 0, 0, 1, {}}};
    const grprLoops_t loops{{{0, 0.5, 0}, {10, 0.5, 0}, {10, 3.5, 0}, {0, 3.5, 0}}, {{4, 1.5, 0}, {4, 2.5, 0}, {6, 2.5, 0}, {6, 1.5, 0}}};
    const auto lines = grprHatchLines(loops, brush);
    ASSERT_EQ(lines.size(), 4u) << "at 1, twice at 2 beside the hole, at 3";
    double length = 0;
    for (const auto& [a, b] : lines) length += b.x - a.x;
    // The lines at 1 and 3 are 10 long and the one at 2 leaves 4 + 4 beside the hole.
    EXPECT_NEAR(length, 28, 1e-9);
    brush.families[0].dashes = {1, -1};
    length = 0;
    for (const auto& [a, b] : grprHatchLines(loops, brush)) length += b.x - a.x;
    // One on and one off halves each piece: 5 + 2 + 2 + 5.
    EXPECT_NEAR(length, 14, 1e-9);
    brush.spacing = {0.01, 0.01, 0};
    EXPECT_TRUE(grprHatchLines(loops, brush).empty());
}
