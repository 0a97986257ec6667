/*
 * Exercises the wrappers around fonts, input, printers, libraries and the machine against what the
 * system really offers. The tests don't depend on each other; those that need files make a
 * temporary folder and compare what the wrapper wrote or found there. Fonts are checked by
 * geometry instead of stored pictures, so that the result doesn't hang on the exact shape of a
 * letter.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "os/font.h"
#include "os/input.h"
#include "os/library.h"
#include "os/machine.h"
#include "os/picture.h"
#include "os/printer.h"
#include "os/registry.h"
#include "support/folders.h"

namespace {

// Adds up the signed triangles between the origin and each edge; the modulo joins the last point
// to the first. The square (0,0), (1,0), (1,1), (0,1) gives 0 + 0.5 + 0.5 + 0 = 1, and -1 when its
// points run backwards. An empty contour gives 0.
double area(const std::vector<os::OutlinePoint_s>& contour) {  // above 0: counter-clockwise
    double sum = 0;
    for (size_t i = 0; i < contour.size(); ++i) {
        const auto &a = contour[i], &b = contour[(i + 1) % contour.size()];
        sum += (a.x * b.y - b.x * a.y) / 2;
    }
    return sum;
}

}  // namespace

TEST(Font, GivesOutlinesAndPictures) {
    const auto font = os::Font_c::Open({.face = "Arial", .height = -100});
    if (!font) GTEST_SKIP() << "no font is installed";
    const os::Outline_t letter = font->Outline('O', 0.05);
    ASSERT_EQ(letter.size(), 2u);
    // The order of the two contours is left open, so the signs tell them apart: the larger area is
    // the outside, the smaller one the hole.
    const double outer = std::max(area(letter[0]), area(letter[1])), hole = std::min(area(letter[0]), area(letter[1]));
    EXPECT_GT(outer, 0);
    EXPECT_LT(hole, 0) << "the hole runs the other way";
    // The second argument sets how coarse the outline may be: 0.05 must give more points than 5.
    EXPECT_GT(letter[0].size(), font->Outline('O', 5)[0].size());

    // The picture holds as much ink as the outline has area.
    const os::Gray_s picture = font->Render('O', 120, 130);
    double ink = 0;
    for (const uint8_t pixel : picture.pixels) ink += pixel / 255.0;
    // The hole's area is negative, so adding it takes the hole away from the letter. Two percent
    // are allowed for the rounding at the pixels' edges.
    EXPECT_NEAR(ink, outer + hole, 0.02 * ink);
    EXPECT_TRUE(font->Outline(' ', 1).empty());
    EXPECT_GT(font->Advance('W'), font->Advance('i'));

    // A positive height is that of the whole cell, so ascent and descent must add up to it.
    const auto cell = os::Font_c::Open({.face = "Arial", .height = 100});
    EXPECT_NEAR(cell->Metrics().ascent + cell->Metrics().descent, 100, 0.1);

    EXPECT_TRUE(std::filesystem::exists(os::FontFile("DejaVu Sans")));
    const std::string bold = os::FontFile("DejaVu Sans Bold");
    EXPECT_TRUE(std::filesystem::exists(bold) && bold != os::FontFile("DejaVu Sans"));
}

TEST(Input, KeysHaveTwinsAndControllersPlayBack) {
    os::SetKeyState(160, true);
    // Codes 160 and 16 are coupled both ways: pressing 160 shows at 16, and releasing 16 releases
    // 160.
    EXPECT_TRUE(os::GetKeyState(16));
    os::SetKeyState(16, false);
    EXPECT_FALSE(os::GetKeyState(160));
    // A code out of range is ignored and reads as not pressed.
    os::SetKeyState(-1, true);
    EXPECT_FALSE(os::GetKeyState(-1));

    const TemporaryFolder folder;
    // A line is one state: six axes, then the numbers of pressed buttons. Of 3, 127 and 500 the
    // test expects two to count.
    writeFile(folder / "states", "0 0 0 0 0 0\n1000 -5 0 0 0 7 3 127 500\n");
    setenv("QZT_CONTROLLER_FILE", (folder / "states").c_str(), 1);
    auto controller = os::Controller_c::Open();
    // Unset before the first Poll, so that Open alone has to take in the file's name and later
    // tests don't get this controller.
    unsetenv("QZT_CONTROLLER_FILE");
    ASSERT_TRUE(controller);
    os::ControllerState_s state;
    // The file has two states but is polled three times. The last poll must give the second line
    // again, so playback holds at the end and doesn't start over.
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(controller->Poll(state));
    EXPECT_EQ(state.axes, (std::array{1000, -5, 0, 0, 0, 7}));
    EXPECT_EQ(std::ranges::count(state.buttons, true), 2);
}

TEST(Printer, AFileCanAlwaysBePrinted) {
    const auto printers = os::ListPrinters();
    // Printing to a file comes last in the list; the settings below rely on that place.
    ASSERT_EQ(printers.back().port, "FILE:");
    auto settings = os::GetSettings(printers.back().name);
    ASSERT_TRUE(settings);
    const TemporaryFolder folder;
    // The file name holds the characters ; % and =, which the text form has to keep apart from its
    // own separators for the round trip to work.
    settings->options = {{"file", folder / "out;50%=x.pdf"}, {"unknown", "1"}};
    settings->orientation = 2;
    EXPECT_EQ(os::PrinterSettings_s::FromText(settings->ToText()), settings) << settings->ToText();
    EXPECT_EQ(os::PrinterSettings_s::FromText("printer=x;copies=many"), std::nullopt);
    EXPECT_TRUE(os::Validate(*settings));
    // Validate changes the settings it is given: the option that the printer doesn't know is gone,
    // the file name stays.
    EXPECT_EQ(settings->options.size(), 1u);
    writeFile(folder / "in.pdf", "%PDF");
    EXPECT_TRUE(os::PrintFile(*settings, folder / "in.pdf", "Title"));
    EXPECT_EQ(readFile(folder / "out;50%=x.pdf"), "%PDF");
    os::PrinterSettings_s unknown{.printer = "no such printer"};
    EXPECT_FALSE(os::Validate(unknown));
}

TEST(Library, IsFoundUnderItsForeignName) {
    void* module = os::LoadModule("libz.so.1");
    ASSERT_TRUE(module);
    EXPECT_TRUE(os::FindFunction(module, "zlibVersion"));
    EXPECT_FALSE(os::FindFunction(module, "noSuchFunction"));
    os::FreeModule(module);
    EXPECT_TRUE(os::FindModule("libz.so.1").ends_with("/libz.so.1"));

    const TemporaryFolder folder;
    std::filesystem::copy_file(os::FindModule("libz.so.1"), folder / "libPacker.so");
    // The foreign name packer.DLL leads to libPacker.so: the ending is exchanged, lib is put in
    // front and the case of the letters doesn't matter.
    EXPECT_EQ(os::FindModule(folder / "packer.DLL"), folder / "libPacker.so");
    std::string error;
    for (const char* name : {"kernel32.dll", "", "/"}) EXPECT_FALSE(os::LoadModule(name, &error)) << name;
    EXPECT_NE(error, "");
    writeFile(folder / "libbroken.so", "no library");
    EXPECT_FALSE(os::LoadModule(folder / "broken.dll", &error));
    // The message names the file that was found and couldn't be loaded, not the name that was
    // asked for.
    EXPECT_NE(error.find("libbroken.so"), std::string::npos) << error;
}

TEST(Machine, IsDescribed) {
    const auto machine = os::DescribeMachine();
    EXPECT_TRUE(machine.memoryBytes > 0 && !machine.system.empty());
    os::SetClipboardPicture(2, 1, {1, 2, 3, 4, 5, 6});
    int width = 0, height = 0;
    std::vector<uint8_t> rgb;
    EXPECT_TRUE(os::GetClipboardPicture(width, height, rgb) && width == 2 && rgb.size() == 6);
    // This size needs 1000 * 1000 * 3 = 3,000,000 bytes and gets 3, so no picture may come back.
    os::SetClipboardPicture(1000, 1000, {1, 2, 3});
    EXPECT_FALSE(os::GetClipboardPicture(width, height, rgb)) << "a size that the pixels don't fill";
}
