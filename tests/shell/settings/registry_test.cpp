/*
 * Checks which window settings are kept in the registry and which are ignored or answered with a
 * fixed value. Values go in and out through the kit's own functions, while the os functions look
 * at the keys behind them and prepare them. The list of the user's toolbars isn't stored as a
 * value but made from the names of such keys.
 */
#include "shell/settings/appl_registry.h"

#include <gtest/gtest.h>

#include "fenestra/services.h"
#include "os/registry.h"
#include "support/system.h"

TEST(KitRegistry, SomeWindowsAlwaysStandWhereTheyAreMeantTo) {
    System system;
    const struct {
        const char *section, *name;
        int read;  // after 7 was stored, with 3 as the standard
    } cases[] = {
        {"Workareas\\View_0", "X", 3},         {"Workareas\\Zoom 2", "X", 3},         {"Workareas\\Zoomed", "X", 7},
        {"Dialogs\\dia_login", "X", 3},        {"Dialogs\\dia_column", "X", 7},       {"Dialogs\\dia_column", "maximized", 3},
        {"Toolbars\\CCToolbar", "VISIBLE", 2}, {"Toolbars\\CCToolbar", "ATTACH", 42}, {"Toolbars\\CCToolbar", "X", 7},
    };
    for (const auto& [section, name, read] : cases) {
        const int stored = 7, standard = 3;
        // 0 is neither the stored value nor the standard, so a read that leaves it alone would
        // show.
        int value = 0;
        das_setregistryvalue(section, name, 1, &stored);
        das_getregistryvalue(section, name, 1, &value, &standard);
        EXPECT_EQ(value, read) << section << ' ' << name;
    }
    // The value was dropped when it was written, not just passed over when it was read.
    EXPECT_FALSE(os::RegGetInt(1, "Software\\Vorsk\\Girdex\\21.0\\Workareas\\View_0", "X"));

    // The user's own toolbars are listed from their keys.
    const std::string toolbars = "Software\\Vorsk\\Girdex\\21.0\\Toolbars";
    os::RegDelete(1, toolbars);
    const auto list = [] {
        const char* text = nullptr;
        das_getregistryvalue("Frames\\main_frame", "Toolbars", 4, &text, "none");
        return std::string(text);
    };
    for (const char* name : {"daz_zoom", "ZoomToolbar"}) os::RegSetInt(1, toolbars + '\\' + name, "X", 1);
    // Keys of other toolbars don't count, so the caller's standard text comes back.
    EXPECT_EQ(list(), "none");
    for (const char* name : {"UserToolbar 1", "UserToolbar 2"}) os::RegSetInt(1, toolbars + '\\' + name, "X", 1);
    EXPECT_EQ(list(), "UserToolbar 1,UserToolbar 2");
    os::RegDelete(1, toolbars);
}
