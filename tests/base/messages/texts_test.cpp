// The texts that ship: made from the keys in the code, or written in data/messages/enu/texts.ail.

#include <gtest/gtest.h>

#include <cstdlib>
#include <map>
#include <regex>

#include "base/messages/message.h"
#include "base/options/borrowed_options.h"
#include "base/options/opt_options.h"
#include "fenestra/services.h"
#include "support/folders.h"

namespace {

// Each test loads the texts anew. The options are open only while msgLoadMessageFiles runs, and
// the tests look texts up after they are closed.
class ShippedTexts : public testing::Test {
    // Made before the constructor body runs, so it notes whether the store was open before this
    // fixture calls Initialise.
    BorrowedOptions borrowed;

protected:
    ShippedTexts() {
        optOptions_c& options = optOptions_c::Get();
        options.Initialise("");
        options.SetString("QZ_MESSAGES", folder);
        msgLoadMessageFiles();
        options.CloseOptions();
        // A variable left in the environment would replace the default at the next Initialise, and
        // later fixtures in this process would inherit this folder.
        unsetenv("QZ_MESSAGES");
    }
    // Set before the constructor body runs, although it stands below it. File names are appended
    // directly, so the slash at the end is needed.
    const std::string folder = runFolder() + "/messages/enu/";
};

}  // namespace

TEST_F(ShippedTexts, AreComplete) {
    EXPECT_EQ(readFile(folder + "missing.txt"), "") << "write these into data/messages/enu/texts.ail";
    EXPECT_EQ(readFile(folder + "generated.ail").find(" \"\"\n"), std::string::npos) << "an empty text";
}

TEST_F(ShippedTexts, ReadAsAPersonWouldWriteThem) {
    // Underscores are not treated alike: in the units key one becomes a raised dot and Per a
    // slash, while an option's name after albl_ keeps its own.
    const std::map<std::string, std::string> texts{
        {"albl_category_Drawing_properties", "Drawing properties"},
        {"albl_WindLoad", "Wind load"},
        {"albl_LoadMRoofLiveLoadAI", "Roof live load"},
        {"albl_Units_mm", "mm"},
        {"albl_Units_kN_m_Per_m", "kN·m/m"},
        {"albl_QZ_DSTV_NET_LENGTH", "QZ_DSTV_NET_LENGTH"},
        {"desc_QZ_DSTV_NET_LENGTH", "DSTV net length. Boolean, model."},
        {"dialog_err_error_dialog_title", "Error"},
        {"by_number_msg_no_400", "Model saved."},
        {"albl__Mark__", "<< Mark >>"},
    };
    for (const auto& [key, text] : texts) EXPECT_EQ(das_getstring(key.c_str()), text) << key;
}

TEST_F(ShippedTexts, HoldPlacesForWhatCodePutsIn) {  // a number in the place of a text would end the program
    const std::map<std::string, std::string> places{
        {"albl_Model_name_already_exists", "%s"},
        {"albl_Model_is_in_use_and_locked_by", "%s%s"},
        {"albl_Analysis_model_is_in_use_and_locked_by", "%s%s"},
        {"albl_Active_multiusers_on_server", "%s"},
        {"albl_EnvironmentVariablesWarning3", "%s"},
        {"albl_Server_not_responding_after_trying", "%d"},
        {"albl_phase_not_deleted_because_in_use", "%d"},
        {"albl_LayerN", "%d"},
        {"albl_ad_Twin_data", "%d%s"},
        {"info_arc_dimension", "%s%s"},
        {"albl_Autosave_after_every_xx_modeling_commands", " [NUMBER] "},
        {"albl_Pick_next_secondary_part", "[VALUE1][VALUE2]"},
        {"albl_Overwrite_confirm_question", "[MODEL][DATE1][DATE2]"},
        {"albl_PROGRAM___MODEL", "%PROGRAM_NAME%%MODEL_NAME%"},
    };
    for (const auto& [key, expected] : places) {
        const std::string text = das_getstring(key.c_str());
        std::string found;
        const std::regex place("%[A-Z_]+%|%[a-z]| ?\\[NUMBER\\] ?|\\[[A-Z0-9]+\\]");
        // Joining the matches in the order found checks both their number and their order. For
        // NUMBER the pattern also takes the blanks around it, so the expected text demands them.
        for (std::sregex_iterator match(text.begin(), text.end(), place), end; match != end; ++match) found += match->str();
        EXPECT_EQ(found, expected) << key << ": " << text;
    }
}
