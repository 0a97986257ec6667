/*
 * Drives the damping dialog against a small parent dialog defined here and checks which lists come
 * out of it. The parent copies the lists it is sent into variables shared by both tests, and
 * answers a request for the modal values with a table of two ratios. A test registers and shows
 * the parent, shows the damping dialog and gives it the parent's name before it presses a button,
 * as the lists find their way back by that name.
 */
#include "analysis/attributes/damping_dialog.h"

#include <gtest/gtest.h>

#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_manager.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

constexpr char damping[] = "diaAnalysisModelDampingDialog", parentName[] = "damping_parent";

// Kept outside the parent, because the dialog manager makes that object through a factory and the
// tests hold no pointer to it.
std::vector<double> sentRatios, sentX;
std::vector<int> sentPoints;

class Parent_c : public diaCommonDialog_ci {  // as the dialog of the analysis model answers
public:
    explicit Parent_c(const DString_c& name) : diaCommonDialog_ci(name, "choice_list") { DisplayDirect(); }
    // The command's name decides to which type the pointer is cast, so each name must stay paired
    // with the vector type that is sent under it. Other commands are answered with true as well,
    // but nothing of them is kept.
    bool OnCommandData(const DString_c& command, void* data) override {
        if (command == "SET_MODAL_DAMPING_TABLE_RATIO") sentRatios = *static_cast<std::vector<double>*>(data);
        if (command == "SET_COMPOSITE_DAMPING_TABLE_POINT") sentPoints = *static_cast<std::vector<int>*>(data);
        if (command == "SET_COMPOSITE_DAMPING_TABLE_RATIO_X") sentX = *static_cast<std::vector<double>*>(data);
        return true;
    }
    // The answer travels inside the request: the table is sent to the damping dialog before this
    // returns, so the local vector lives long enough. Any other command gives false.
    bool OnCommand(const DString_c& command) override {
        std::vector<double> stored{0.05, 0.07};
        return command == "LOAD_MODAL_DAMPING_TABLE_VALUES" &&
               diaGetDialogManager()->SendCommandData(damping, "SET_MODAL_DAMPING_TABLE", &stored);
    }
};

}  // namespace

TEST(Damping, TravelsBetweenItsDialogAndThatOfTheAnalysisModel) {
    System system;
    diaDialogManager_c& manager = *diaGetDialogManager();
    manager.RegisterFactory(parentName, [](const std::string& name, const DString_c&) { return new Parent_c(DString_c(name)); });
    ASSERT_TRUE(manager.ShowDialogByName(parentName) && manager.ShowDialogByName(damping));
    int modes = 5;
    dia_damping_dialog_t data{0, 0.02, 0.06};
    std::vector<double> ratios{0.05, 0.07};
    std::vector<dia_composite_ratio_table_t> points{{41, 0.1, 0.2, 0.3}};
    ASSERT_TRUE(manager.SendCommandValue(damping, "SET_PARENT_DIALOG_NAME", parentName));
    ASSERT_TRUE(manager.SendCommandData(damping, "SET_DAMPING_MODE_COUNT", &modes));
    ASSERT_TRUE(manager.SendCommandData(damping, "SET_DAMPING_DIALOG_DATA", &data));
    ASSERT_TRUE(manager.SendCommandData(damping, "SET_MODAL_DAMPING_TABLE", &ratios));
    ASSERT_TRUE(manager.SendCommandData(damping, "SET_COMPOSITE_DAMPING_TABLE", &points));
    ASSERT_TRUE(manager.SendCommand(damping, "SET_MODAL_TABLE_EDITABILITY"));
    // Point 41 is in the table already, 42 is not and is picked twice. One new row must come of
    // it, with 0 as its X ratio, so that {41, 42} and {0.1, 0.0} are sent.
    for (const int picked : {42, 41, 42}) diaSendCompositePointSave(picked);

    system.Press(damping, "apply");
    EXPECT_EQ(sentRatios, ratios) << "two of a hundred rows";
    EXPECT_EQ(sentPoints, (std::vector{41, 42}));
    EXPECT_EQ(sentX, (std::vector{0.1, 0.0}));

    // While the box is ticked the table shows calculated ratios, from 0.020 in the first row to
    // 0.060 in the fifth, and refuses typing. The two typed ones are kept behind it and return
    // when the tick is taken away.
    ASSERT_TRUE(drive::SetCheck(damping, "checkbuttonModalRatioEnable", true));
    const std::string shown = drive::Dump(damping);
    for (const char* row : {"1 | 0.020", "2 | 0.020", "3 | 0.040", "4 | 0.050", "5 | 0.060"})
        EXPECT_NE(shown.find(row), shown.npos) << shown;
    EXPECT_FALSE(drive::EditCell(damping, "ModalTable", 1, "ColumnRatio", "0.5"));
    ASSERT_TRUE(drive::SetCheck(damping, "checkbuttonModalRatioEnable", false));
    system.Press(damping, "ok");
    EXPECT_EQ(sentRatios, ratios) << "as they were typed before";
}

TEST(Damping, KeepsEachRatioWithItsMode) {
    System system;
    diaDialogManager_c& manager = *diaGetDialogManager();
    manager.RegisterFactory(parentName, [](const std::string& name, const DString_c&) { return new Parent_c(DString_c(name)); });
    ASSERT_TRUE(manager.ShowDialogByName(parentName) && manager.ShowDialogByName(damping));
    std::vector<double> ratios{0.0125, 0.07, 0.08};
    ASSERT_TRUE(manager.SendCommandValue(damping, "SET_PARENT_DIALOG_NAME", parentName));
    ASSERT_TRUE(manager.SendCommandData(damping, "SET_MODAL_DAMPING_TABLE", &ratios));
    // An emptied row has to send 0 and keep its place, or 0.08 would slip from mode 3 to mode 2.
    // Row 4 lies beyond the three given ratios and lengthens the list; its comma is read as a
    // decimal point.
    ASSERT_TRUE(drive::EditCell(damping, "ModalTable", 2, "ColumnRatio", ""));
    ASSERT_TRUE(drive::EditCell(damping, "ModalTable", 4, "ColumnRatio", "0,05"));
    system.Press(damping, "apply");
    EXPECT_EQ(sentRatios, (std::vector{0.0125, 0.0, 0.08, 0.05}));
}
