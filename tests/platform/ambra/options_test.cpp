/*
 * Exercises a set of named options of several kinds, first through the set registered for a level
 * and then through two free-standing objects. The registered set has to be created before
 * Options() returns anything and is destructed at the end of its test. The second test passes
 * values from one object to the other through a saved file, and checks that loading either
 * replaces the whole content or leaves it alone.
 */
#include "ambra/options.h"

#include <gtest/gtest.h>

#include "support/folders.h"

using environment::Model;
using environment::Options;

TEST(AmbraOptions, KeepValuesByKindAndLevel) {
    EXPECT_EQ(Options(Model), nullptr);
    EXPECT_FALSE(environment::DestructOptions(Model));
    // The cast makes a level outside the accepted ones, which has to be refused.
    EXPECT_FALSE(environment::CreateOptions(static_cast<environment::OptionLevelEnum>(5)));
    ASSERT_TRUE(environment::CreateOptions(Model));
    auto& options = *Options(Model);
    EXPECT_TRUE(options.Add(environment::OptionIntItem_c("QZ_A", 5)));
    EXPECT_FALSE(options.Add(environment::OptionFloatItem_c("QZ_A", 5.5))) << "one name, one option";
    EXPECT_TRUE(options.HasInt("QZ_A"));
    EXPECT_FALSE(options.HasDouble("QZ_A"));
    EXPECT_FALSE(options.SetDouble("QZ_A", 2.5));
    EXPECT_TRUE(options.SetInt("QZ_A", 7));
    EXPECT_EQ(options.GetInt("QZ_A"), 7);
    // SetInt changes the current value only: it is 7 now, while initial still holds the 5 from
    // Add.
    EXPECT_EQ(options.FindInt("QZ_A")->initial, environment::OptionValue_t(5));
    EXPECT_FALSE(options.FindString("QZ_A"));
    // An unknown name reads as 0, so GetInt alone cannot tell it from an option set to 0; HasInt
    // can.
    EXPECT_EQ(options.GetInt("qz_a"), 0) << "names compare exactly";
    EXPECT_TRUE(options.Remove("QZ_A"));
    EXPECT_FALSE(options.Remove("QZ_A"));
    // Creating a level that exists succeeds too. The reference taken above is not used from here
    // on; the set is fetched again.
    EXPECT_TRUE(environment::CreateOptions(Model));
    EXPECT_TRUE(Options(Model)->Names().empty());
    EXPECT_TRUE(environment::DestructOptions(Model));
}

TEST(AmbraOptions, ComeBackFromTheirFile) {
    const TemporaryFolder folder;
    environment::envOptions_c written(Model), read(Model);
    environment::OptionItem_c text = environment::OptionStringItem_c("QZ_TEXT", "Stütze \"1\"\n;");
    text.hidden = text.extra = true;
    text.scope = 3;
    // The list copies text, so its flags and scope have to be set before this line.
    for (const auto& item : {text, environment::OptionFloatItem_c("QZ_REAL", 0.1), environment::OptionBoolItem_c("QZ_FLAG", true)})
        written.Add(item);
    // A third has no short decimal form, so the exact comparison after loading shows that no
    // digits are lost.
    written.SetDouble("QZ_REAL", 1 / 3.0);
    ASSERT_TRUE(written.Save(folder.path().string(), "options_model.db.tmp", true, false, false));
    ASSERT_TRUE(written.Save(folder.path().string(), "options_model.db.tmp", true, false, false)) << "over an older file";
    EXPECT_FALSE(written.Save(folder / "missing", "options_model.db.tmp", true, false, false));

    read.Add(environment::OptionIntItem_c("QZ_OLD", 1));
    // The cut has to fall inside the file; were the file shorter than 9000 bytes, the copy would
    // be whole and would load.
    writeFile(folder / "damaged.db", readFile(folder / "options_model.db.tmp").substr(0, 9000));
    EXPECT_FALSE(read.Load(folder.path().string(), "damaged.db", false));
    EXPECT_FALSE(read.Load(folder.path().string(), "missing.db", false));
    EXPECT_EQ(read.Names(), std::vector<std::string>{"QZ_OLD"}) << "a failed load changes nothing";
    EXPECT_TRUE(read.Load(folder.path().string(), "options_model.db.tmp", false));
    // QZ_OLD is gone, as a load replaces the content, and the names come sorted, not in the order
    // of Add.
    EXPECT_EQ(read.Names(), (std::vector<std::string>{"QZ_FLAG", "QZ_REAL", "QZ_TEXT"}));
    EXPECT_EQ(read.GetDouble("QZ_REAL"), 1 / 3.0);
    const auto found = read.FindString("QZ_TEXT");
    ASSERT_TRUE(found);
    EXPECT_EQ(std::tuple(found->value, found->hidden, found->scope, found->extra), std::tuple(text.value, true, 3, true));
    EXPECT_TRUE(read.GetBool("QZ_FLAG"));
}
