// Drawing wizards: how a script is read, and what its faults are told as.

#include <gtest/gtest.h>

#include "drawings/production/wizard_script.h"
#include "fundora/file.h"
#include "support/system.h"

// Each script runs with a log of its own, and both the result and the log are compared. The two
// are independent: an attribute file that is not found is told, yet the script is good if another
// one named after it exists. Blanks and remarks between signs do not count, but the case of key
// words does: Single is unknown.
TEST(DrawingWizard, ChecksAScriptBeforeItMakesAnything) {
    System system;
    system.NewModel();
    // The longest name that is still read. With 254 letters it gets as far as the check of the
    // type and fails there; one letter more is refused for its length.
    const std::string name254(254, 'x');
    // The second text need only occur somewhere in the log. An empty one is found in any log, so
    // for the first two scripts just the result counts.
    const struct {
        std::string script, told;
        bool isGood;
    } cases[] = {
        {"", "", true},
        {"/* only a remark */\n", "", true},
        {"set_drawing_type ( sin gle )", "set_drawing_type(single)", true},
        {"set_drawing_type(Single)", "Unknown drawing type 'Single'", false},
        {"set_drawing_type/* here, too */(single)", "set_drawing_type(single)", true},
        {"set_drawing_type(single", "Unexpected end of file", false},
        {"set_drawing_type(single) create_drawings", "Unexpected end of file", false},
        {"set_drawing_type(single) /* not closed", "Unexpected end of file", false},
        {"make_coffee()", "Unknown key word 'make_coffee'", false},
        {"set_drawing_type(single) x\"y\"", "Illegal syntax 'x \"'", false},
        {"set_drawing_type(single) create_drawings(parts)", "Nothing selected!", false},
        {"set_drawing_type(multi_single) set_drawing_attributes(a, b)", "Illegal syntax 'a ,'", false},
        {"set_drawing_type(single) set_drawing_attributes(\"no such\", standard)", "'no such' not found", true},
        {"set_drawing_type(single) set_drawing_attributes(\"no such\")", "'no such' not found", false},
        {"set_filter(\"no such\")", "set_filter: filter not found 'no such'", false},
        {"set_template_drawing(\"C:\\models\\hall\" : \"W [\"\"1\"\"]\")", "set_template_drawing(\"C:\\models\\hall\" : \"W [\"1\"]\")",
         true},
        {"set_cloning_option(texts : clone)", "set_cloning_option(\"texts\" : \"clone\")", true},
        {"set_cloning_option(Texts : Ignor)", "Illegal cloning option value Ignor for option Texts", false},
        {"set_classifier(part, steel, thick)", "set_classifier(part, steel, thick)", true},
        {"set_classifier(Girder, steel, thick)", "Illegal classifier type: Girder", false},
        {"set_drawing_type(" + name254 + ")", "Unknown drawing type", false},
        {"set_drawing_type(" + name254 + "x)", "Name too long", false},
    };
    for (const auto& [script, told, isGood] : cases) {
        const dia_auto_drawings_t record;
        WizardPass_s pass;
        {
            // The inner block ends the log before its file is read below; otherwise lines might
            // not have been written yet.
            WizardLog_c log(record);
            EXPECT_EQ(DrawingWizardDispatch(script, log, pass), isGood) << script;
        }
        // A log that can't be read counts as empty, so the check below fails and shows the script
        // instead of stopping the test.
        const std::string log = tools::LoadFile(WizardLogPath(record)).value_or("");
        EXPECT_NE(log.find(told), log.npos) << script << '\n' << log;
    }
}
