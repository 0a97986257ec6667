/*
 * Drives the attribute dialogs as a user would and compares the result with what the model stores.
 * Each test starts from a new model with three parallel beams, opens the dialogs through named
 * actions and button presses, then reads the attributes back as one string. The dialogs work on
 * the current selection, so selecting comes before opening and modifying.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "fenestra/commands.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

// Three beams get a comment and a lock in the dialog of their user-defined attributes.

namespace drive = fenestra::drive;

namespace {

constexpr char dialog[] = "beam_1";

class UserAttributes : public testing::Test {
protected:
    UserAttributes() {
        system.NewModel();
        for (const std::string y : {"0", "2000", "4000"}) AddBeam(y);
    }
    // Runs before the member system is destroyed, so the message is sent while that object still
    // exists.
    ~UserAttributes() override { das_sendmessage("INTERRUPT"); }

    // Beams run along x from 0 to 6000 at the given y; the lock test relies on that start at x =
    // 0.
    void AddBeam(const std::string& y) {
        system.Run("acmd_create_part_by_two_points", "beam", {"pos#0:" + y + ":0", "pos#6000:" + y + ":0"});
    }
    void OpenForAll() {
        EXPECT_TRUE(drive::RunAction("SelectAll"));
        EXPECT_TRUE(drive::RunAction("PartProperties"));
        system.Press("part_attrib", "more");
    }
    static Ids_t Beams() { return productmodel::Structural().ObjectIds(DB_PART); }
    // Each part ends in a bar, even without attributes, so three bare beams give "|||" and a value
    // can be traced to its part by position. Columns are listed too, since the query asks for
    // parts of any kind.
    static std::string Stored() {
        std::string all;
        for (const int beam : Beams()) {
            for (const model::AttributeRow_s& row : models().GetAttributes(beam)) all += row.name + '=' + row.text + ' ';
            all += '|';
        }
        return all;
    }

    System system;
};

}  // namespace

TEST_F(UserAttributes, ACommentReachesAllSelectedAndNothingElseChanges) {
    EXPECT_EQ(Stored(), "|||") << "new parts have none";
    // The middle beam stays without a value, so a modify that also wrote the untouched field would
    // show up in the comparison.
    models().SetAttribute(Beams()[0], "USER_FIELD_1", "one");
    models().SetAttribute(Beams()[2], "USER_FIELD_1", "three");
    models().CommitChanges();
    const std::string before = Stored(), after = "USER_FIELD_1=one comment=check |comment=check |USER_FIELD_1=three comment=check |";

    OpenForAll();
    ASSERT_TRUE(drive::Type(dialog, "comment", "check"));
    system.Press(dialog, "modify_button");
    EXPECT_EQ(Stored(), after);
    // A single Undo has to take the comment off all three beams and leave both USER_FIELD_1
    // values.
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Stored(), before);
    ASSERT_TRUE(drive::RunAction("Redo"));

    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(Stored(), after);
    OpenForAll();
    // Emptied first, so that "check" can only come back from the model and not from text left in
    // the field.
    drive::Type(dialog, "comment", "");
    system.Press(dialog, "get_button");
    EXPECT_EQ(drive::Text(dialog, "comment"), "check");
}

TEST_F(UserAttributes, OfColumnsReachNoBeam) {
    system.Run("acmd_create_column", "", {"pos#0:8000:0"});
    ASSERT_TRUE(drive::RunAction("SelectAll"));
    ASSERT_TRUE(drive::RunAction("ColumnProperties"));
    system.Press("column_attrib", "more");
    ASSERT_TRUE(drive::Type("column_1", "comment", "check"));
    system.Press("column_attrib", "modify");
    EXPECT_EQ(Stored(), "|||comment=check |");
    ASSERT_TRUE(drive::Type("column_1", "comment", "own button"));
    system.Press("column_1", "modify_button");
    EXPECT_EQ(Stored(), "|||comment=own button |");
}

TEST_F(UserAttributes, OfOneSavedSetAreNotThoseOfTheNext) {
    OpenForAll();
    ASSERT_TRUE(drive::Type(dialog, "comment", "fire60"));
    system.Press(dialog, "OK_button");
    for (const char* set : {"fire", "plain"}) {
        ASSERT_TRUE(drive::Type("part_attrib", "saveas_file", set));
        system.Press("part_attrib", "save_as");
    }
    ASSERT_TRUE(std::filesystem::remove(system / "hall/attributes/plain.prt.more"));  // as made by hand
    const auto newBeam = [&](const char* set, const std::string& y) {
        EXPECT_TRUE(drive::Choose("part_attrib", "get_menu", set));
        system.Press("part_attrib", "load");
        system.Press("part_attrib", "apply");
        AddBeam(y);
    };
    newBeam("fire", "6000");
    // Loaded straight after "fire", so a leftover fire60 would appear on the fifth part, whose
    // place must be empty.
    newBeam("plain", "8000");
    EXPECT_EQ(Stored(), "|||comment=fire60 ||");
}

TEST_F(UserAttributes, LockedPartsDoNotMove) {
    OpenForAll();
    // The selection carries over both passes. A lock that failed would show as 500 in the first
    // pass instead of 0.
    for (const auto& [locked, x] : {std::pair("Yes", 0.0), std::pair("No", 500.0)}) {
        ASSERT_TRUE(drive::Choose(dialog, "OBJECT_LOCKED", locked));
        system.Press(dialog, "modify_button");
        ASSERT_TRUE(drive::RunAction("MoveTranslate"));
        ASSERT_TRUE(drive::Type("Move", "dx", "500"));
        system.Press("Move", "dia_move_apply");
        for (const int beam : Beams()) EXPECT_NEAR(models().GetAxisPoints(beam)[0].x, x, 1e-6) << locked;
    }
}

TEST_F(UserAttributes, NewPartsGetWhatWasApplied) {
    OpenForAll();
    ASSERT_TRUE(drive::Type(dialog, "comment", "new"));
    system.Press(dialog, "OK_button");
    EXPECT_EQ(drive::Dump(dialog), "");
    // Only the beam created after this gets the comment; the three selected ones stay bare because
    // modify was never pressed.
    system.Press("part_attrib", "apply");
    AddBeam("6000");
    EXPECT_EQ(Stored(), "|||comment=new |");
}
