/*
 * Numbers three columns by picking them in the Sequencer dialog and checks the stored SEQ
 * attribute together with what the dialog shows. The fixture starts the command, Pick clicks a
 * column by its x, and Numbers reads the result back from the model rather than from the dialog.
 * The command stays active between picks until it is interrupted.
 */
#include <gtest/gtest.h>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "dialogs/model/sequencer_dialog.h"
#include "fenestra/commands.h"
#include "support/system.h"
#include "view/table/application_window.h"

// Three columns get the numbers of their erection.

namespace drive = fenestra::drive;

namespace {

constexpr char dialog[] = "Sequencer attributes";

class Sequencer : public testing::Test {
protected:
    Sequencer() {
        system.NewModel();
        for (const char* place : {"pos#1000:1000:0", "pos#4000:1000:0", "pos#7000:1000:0"}) system.Run("acmd_create_column", "", {place});
        EXPECT_TRUE(drive::RunAction("Sequencer"));
    }
    ~Sequencer() override { das_sendmessage("INTERRUPT"); }

    static void Pick(double x) { EXPECT_TRUE(drive::Pick(applGetViewFirstWindowName(1), x, 1000, 0)); }
    // Gives one number per part in the order of the ids, which is from left to right here, with a
    // dash where the attribute is missing.
    static std::string Numbers() {
        std::string numbers;
        for (const int part : productmodel::Structural().ObjectIds(DB_PART)) {
            int number = 0;
            numbers += models().GetAttribute(part, "SEQ", number) ? std::to_string(number) : "-";
        }
        return numbers;
    }

    System system;
};

}  // namespace

TEST_F(Sequencer, NumbersPickedPartsKeepsThemAndClearsThemInOneStep) {
    ASSERT_TRUE(drive::Type(dialog, "attribute_name", "  SEQ"));
    // The middle column gets 1, the right one 2 and the left one 3, which reads "312" from left to
    // right. The blanks typed before the name are not part of the attribute's name.
    for (const double x : {4000, 7000, 1000}) Pick(x);
    EXPECT_EQ(Numbers(), "312");
    for (const auto& [action, highest] : {std::pair("Undo", "2"), std::pair("Redo", "3")}) {
        ASSERT_TRUE(drive::RunAction(action));
        EXPECT_EQ(drive::Text(dialog, "attribute_max_number"), highest);
    }
    system.Press(dialog, "ok");
    das_sendmessage("INTERRUPT");

    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    ASSERT_TRUE(drive::RunAction("Sequencer"));
    EXPECT_EQ(drive::Text(dialog, "attribute_max_number"), "3");
    drive::Type(dialog, "attribute_name", "OTHER");
    EXPECT_EQ(drive::Text(dialog, "attribute_max_number"), "0");
    ASSERT_TRUE(drive::SelectRows(dialog, "sequencer_attr_list", {1}));
    EXPECT_EQ(drive::Text(dialog, "attribute_name") + drive::Text(dialog, "attribute_max_number"), "SEQ3");

    for (const auto& [answer, numbers] : {std::pair("no", "312"), std::pair("yes", "---")}) {
        system.Press(dialog, "clear");
        system.Press("close_sequencer_clear_dialog", answer);
        EXPECT_EQ(Numbers(), numbers);
    }
    // Clearing touched three parts, yet a single Undo has to bring back all their numbers.
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Numbers(), "312");
    EXPECT_EQ(models().GetHighestSequenceNumber("SEQ"), 3);
}

TEST_F(Sequencer, WantsANameAndAsksBeforeItOverrides) {
    drive::Type(dialog, "attribute_name", " ");
    Pick(1000);
    EXPECT_EQ(Numbers(), "---");
    drive::Type(dialog, "attribute_name", "SEQ");
    Pick(1000);
    // Cancelling keeps the 1; overriding gives the next number after the highest, 2, rather than 1
    // again.
    for (const auto& [answer, numbers] : {std::pair("cancel", "1--"), std::pair("override", "2--")}) {
        Pick(1000);
        system.Press("close_sequencer_override_dialog", answer);
        EXPECT_EQ(Numbers(), numbers);
    }
}

// Checks every pair both ways, and each name against itself, as sorting needs a strict order.
// Numbers go by value, 2 before 10. INFO and NAN must count as words, though strtod would read a
// number from their beginnings.
TEST(SequenceNames, HaveOneOrder) {
    const char* const names[] = {"2", "9 b", "10", "!", "A", "B", "INFO", "NAN"};
    for (int a = 0; a < std::ssize(names); ++a)
        for (int b = 0; b < std::ssize(names); ++b) EXPECT_EQ(diaSequencerCompareNames(names[a], names[b]) < 0, a < b) << a << ' ' << b;
}
