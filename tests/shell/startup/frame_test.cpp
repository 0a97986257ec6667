/*
 * Tests what the main frame and its helpers show: an icon that changes, the progress of a long
 * operation, and the resource library in use. The icon test builds an icon file byte by byte, has
 * it loaded, and reads the colour back from the bitmap that the frame names. The resource test
 * treats the libraries as a stack, where each reset takes back one set. Options and callbacks
 * outlive a test and are cleared again.
 */
#include <gtest/gtest.h>

#include "base/options/opt_options.h"
#include "base/process/appl_idlehandler.h"
#include "base/process/appl_resources.h"
#include "fenestra/objects.h"
#include "fenestra/observer.h"
#include "fenestra/services.h"
#include "fundora/cancel.h"
#include "shell/startup/appl_frame_icon.h"
#include "support/system.h"

namespace {

// Writes the lowest byte first and fills up with zeros: little(0x0101, 4) gives the bytes 1, 1, 0,
// 0.
std::string little(uint32_t value, int bytes) {
    std::string text;
    for (; bytes-- > 0; value >>= 8) text += static_cast<char>(value);
    return text;
}

// Icons of one pixel, 24 bits deep, each with its mask; an empty entry where the colour is 0.
std::string iconFile(const std::vector<uint32_t>& colours) {
    std::string entries, pictures;
    for (const uint32_t colour : colours) {
        // The header has 40 bytes, and its height is 2 because an icon counts the rows of colour
        // and mask together. Each row is filled up to 4 bytes, so a picture has 40 + 4 + 4 = 48.
        const std::string picture = colour ? little(40, 4) + little(1, 4) + little(2, 4) + little(1, 2) + little(24, 2) + little(0, 24) +
                                                 little(colour, 4) + little(0, 4)
                                           : "";
        // The last field is where the picture begins, after 6 bytes of file header and 16 for each
        // entry. With four entries the first begins at 70 and the second at 118; the empty third
        // adds nothing, so it and the fourth both give 166.
        entries += little(0x0101, 4) + little(1, 2) + little(24, 2) + little(picture.size(), 4) +
                   little(6 + 16 * colours.size() + pictures.size(), 4);
        pictures += picture;
    }
    return little(0, 2) + little(1, 2) + little(colours.size(), 2) + entries + pictures;
}

uint32_t shownColour() {
    std::string icon;
    // The frame holds just the name of its bitmap, so the pixels need a second search by that
    // name.
    dao_getattributes(dao_findobject(1, "frame", "main_frame", 3), {{"BITMAP", &icon}});
    const auto pixels = fenestra::PicturePixels(dao_findobject(1, "bitmap", icon.c_str(), 3));
    return pixels.empty() ? 0 : pixels[0];
}

std::string libraries;
// A question mark tells that the module handed over is the kit's own, as when no library could be
// loaded.
void hear(const char* name, applResourceModule_t module) { libraries += name + std::string(module == dau_gethinstance() ? "?;" : ";"); }

}  // namespace

TEST(MainFrame, IconsOfAFileTakeTurns) {
    System system;
    writeFile(system / "icons.ico", iconFile({0xFF0000, 0x00FF00, 0, 0x0000FF}));
    optOptions_c::Get().SetString("QZ_ANIMATION_ICON_FILE", system / "icons.ico");
    optOptions_c::Get().SetInt("QZ_ANIMATION_ICON_INTERVAL", 0);
    ASSERT_EQ(applInitAnimationIcon(), 1);
    std::vector<uint32_t> shown;
    // The fifth call goes past the four entries and must begin again with red.
    for (int i = 0; i < 5; ++i) {
        applAnimateFrameIcon();
        shown.push_back(shownColour());
    }
    EXPECT_EQ(shown, (std::vector<uint32_t>{0xFF0000, 0x00FF00, 0x00FF00, 0x0000FF, 0xFF0000}))
        << "an empty entry leaves the icon before it";
    // Keeps the animation out of the idle calls of later tests.
    applRemoveIdleFunction(applAnimateFrameIcon);

    for (const std::string& broken : {system / "nowhere.ico", std::string(300, 'x')}) {
        optOptions_c::Get().SetString("QZ_ANIMATION_ICON_FILE", broken);
        EXPECT_EQ(applInitAnimationIcon(), 0);
    }
    optOptions_c::Get().SetString("QZ_ANIMATION_ICON_FILE", "");
}

TEST(MainFrame, ShowsTheProgressOfLongOperations) {
    System system;
    cncl_display_cancel_dialog(0, "albl_Processing___", "albl_Copy");
    const auto isBarShown = [] { return fenestra::drive::Dump("progress_dialog").find("progress_bar_1") != std::string::npos; };
    EXPECT_FALSE(isBarShown());
    // The dialog opens without a bar; the first position brings it.
    cncl_set_progress_pos(1, 40);
    EXPECT_TRUE(isBarShown());
    EXPECT_EQ(fenestra::drive::Text("progress_dialog", "progress_bar_1"), "40");
    EXPECT_TRUE(fenestra::drive::Key(27, true)) << "Esc cancels";
    EXPECT_TRUE(cncl_cancel_pressed());
    cncl_delete_cancel_dialog();
}

TEST(ResourceLibraries, TheLastOneSetIsCurrentUntilItIsReset) {
    System system;
    // There is no plugin.dll itself; the folder of the same name without the ending supplies the
    // dialogs.
    writeFile(system / "plugin/dialogs/dia_plugin_test.ail", "dialog dia_plugin_test \"Plug-in\" { text name }\n");
    vgSetAddResourceDllCallback(hear);
    const std::string plugin = system / "plugin.dll";
    const applResourceModule_t own = grResourceModule();
    EXPECT_EQ(grSetResourceDLL(plugin.c_str()), 1);
    EXPECT_NE(grResourceModule(), own);
    EXPECT_NE(dao_findobject(1, "dialog", "dia_plugin_test", 3), 0) << "its dialogs are known";
    // A library that isn't found still counts as set and needs its own reset, or the ones below
    // would no longer match.
    EXPECT_EQ(grSetResourceDLL("missing.dll"), 1);
    EXPECT_EQ(grResourceModule(), dau_gethinstance());
    grResetResourceDLL();
    EXPECT_NE(grResourceModule(), dau_gethinstance());
    grSetResourceDLL(nullptr);
    EXPECT_EQ(grResourceModule(), dau_gethinstance()) << "no library: the kit's own resources";
    grResetResourceDLL();
    EXPECT_NE(grResourceModule(), dau_gethinstance());
    // Two sets have been taken back by now; this reset takes back the first and leads to the
    // module from the beginning.
    grResetResourceDLL();
    EXPECT_EQ(grResourceModule(), own);
    EXPECT_EQ(libraries, plugin + ";missing.dll?;?;");
    vgSetAddResourceDllCallback(nullptr);
}
