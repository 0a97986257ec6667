/*
 * Checks that a controller's settings file is created, read and turned into actions. A text file
 * stands for the device: each poll takes its next line, and the test follows the status text and a
 * counter that the bound action raises.
 */
#include "shell/windows/input_device.h"

#include <gtest/gtest.h>

#include "base/options/opt_options.h"
#include "corpa/model/model.h"
#include "fenestra/frames.h"
#include "fenestra/objects.h"
#include "plana/drawings.h"
#include "support/system.h"
#include "view/table/application_view.h"
#include "view/world/view_worlds.h"

namespace {

// Never set back to 0, so the expected 1 counts from the start of the program.
int pressed = 0;
void countPress() { ++pressed; }
const da_userfunc_entry_t callbacks[] = {{"test_count_press", da_bind<countPress>}, {nullptr, nullptr}};

}  // namespace

TEST(InputDevice, StartsWhatItsFileSays) {
    System system;
    optOptions_c::Get().SetString("QZ_DIRECTINPUT_CONFIG", system / "DirectInput.cfg");
    EXPECT_TRUE(applDirectInputReadConfig());
    expectSameFile(system / "DirectInput.cfg", runFolder() + "/environments/common/DirectInput.cfg");
    EXPECT_EQ(std::remove((system / "DirectInput.cfg").c_str()), 0);
    optOptions_c::Get().SetString("QZ_DIRECTINPUT_CONFIG_DEFAULT", "");
    EXPECT_FALSE(applDirectInputInit()) << "without the file";
    writeFile(system / "DirectInput.cfg", "ACTION \"TestPress\" 4\nACTION broken 5\nnonsense\nBUTTON_INFO 0\nAXIS_PAN_X 99 1 1\n");
    // Six axis values come first, then the buttons that are down. Buttons 5 and 7 have no usable
    // action and are reported in the status text. Button 4 starts TestPress, and as it is still
    // down in the fourth line, that must not start it again.
    writeFile(system / "states", "0 0 0 0 0 0\n0 0 0 0 0 0 5 7\n0 0 0 0 0 0 4\n0 0 0 0 0 0 4\n");
    setenv("QZT_CONTROLLER_FILE", (system / "states").c_str(), 1);
    da_addcallbacks(callbacks);
    dao_createobject(1, "action", "TestPress", 0, {{"CALLBACK", "test_count_press"}});
    system.NewModel();
    applDeleteAllViews();
    applCreateModelView(1);
    drawings::Drawings_i::Get()->DispatchEvents();
    ASSERT_TRUE(wrld_open_view_window(1, 1) && applDirectInputInit());
    EXPECT_NE(system.TakeLog().find("DirectInput: Z-rotate found\n"), std::string::npos);

    const auto status = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_1")); };
    applDirectInputPoll();
    applDirectInputPoll();
    EXPECT_EQ(status(), "DirectInput device button(s) down: 5 7");
    applDirectInputPoll();
    EXPECT_EQ(std::pair(pressed, status()), std::pair(1, std::string()));
    applDirectInputPoll();
    EXPECT_EQ(pressed, 1) << "held for a moment only";

    applDirectInputRelease();
    applDirectInputPoll();
    // The variable belongs to the whole process and would otherwise reach later tests.
    unsetenv("QZT_CONTROLLER_FILE");
    applDeleteAllViews();
    drawings::Drawings_i::Get()->DispatchEvents();
}
