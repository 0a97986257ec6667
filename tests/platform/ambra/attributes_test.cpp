/*
 * Exercises a store of attribute definitions that is reached through one shared pointer,
 * Attributes(). InitializeAttributes sets the store up and FinalizeAttributes takes it down, after
 * which the pointer is null. The first test edits the store in memory, saves it, closes it and
 * opens the same file again to compare. The second opens a file that cannot be read. Both finish
 * with FinalizeAttributes, since a store left open would be carried into the next test.
 */
#include "ambra/attributes.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "support/folders.h"

using environment::Attributes;

namespace {

environment::ObjectIntAttribute_c makeInt(const std::string& name, int value) {
    environment::ObjectIntAttribute_c definition;
    definition.name = name;
    definition.label = "albl_" + name;
    definition.defaultValue = value;
    definition.options = {1, 2};
    definition.optionLabels = {"no", "yes"};
    definition.numbering = true;
    return definition;
}

environment::ObjectStringAttribute_c makeText(const std::string& name) {
    environment::ObjectStringAttribute_c definition;
    definition.name = name;
    return definition;
}

}  // namespace

TEST(AmbraAttributes, DefinitionsKeepTheirLinksAndComeBack) {
    const TemporaryFolder folder;
    const std::string place = folder.path().string();
    ASSERT_TRUE(environment::InitializeAttributes(place, "environment.db", false)) << "a new model has no file";
    EXPECT_TRUE(Attributes()->Insert(makeInt("painted", 1)));
    EXPECT_FALSE(Attributes()->Insert(makeText("painted"))) << "one name, one definition";
    EXPECT_FALSE(Attributes()->Insert(makeText("")));
    // The length of a name is limited: these 20 characters are refused, while the seven of
    // "painted" pass.
    EXPECT_FALSE(Attributes()->Insert(makeText("a_name_of_20_letters")));
    EXPECT_FALSE(Attributes()->Modify(makeText("painted"))) << "of another type";
    // A link needs a known object type, so this one fails until AddObjectType has run; making the
    // same link twice is no error.
    EXPECT_FALSE(Attributes()->Link("painted", "part"));
    EXPECT_TRUE(Attributes()->AddObjectType("part"));
    EXPECT_TRUE(Attributes()->Link("painted", "part"));
    EXPECT_TRUE(Attributes()->Link("painted", "part"));

    EXPECT_TRUE(Attributes()->Replace(makeText("painted")));
    EXPECT_EQ(Attributes()->StringNames("part"), std::vector<std::string>{"painted"}) << "a change of type keeps the links";
    EXPECT_FALSE(Attributes()->SelectInt("painted").found);
    EXPECT_TRUE(Attributes()->Replace(makeInt("painted", 2)));
    ASSERT_TRUE(Attributes()->Save(place, "environment.db", false, true, false));
    // Closing first makes the next call build the store from the file, so the checks below see
    // what was saved and not what was in memory.
    environment::FinalizeAttributes();
    EXPECT_EQ(Attributes(), nullptr);

    ASSERT_TRUE(environment::InitializeAttributes(place, "environment.db", false));
    const auto read = Attributes()->SelectInt("painted");
    EXPECT_TRUE(read.found && read.numbering && Attributes()->IsNumbering("painted"));
    EXPECT_EQ(std::tuple(read.label, read.defaultValue, read.options, read.optionLabels),
              std::tuple("albl_painted", 2, std::vector{1, 2}, std::vector<std::string>{"no", "yes"}));
    EXPECT_EQ(Attributes()->ObjectTypes("painted"), std::vector<std::string>{"part"});
    EXPECT_TRUE(Attributes()->Delete("painted"));
    EXPECT_TRUE(Attributes()->IntNames("part").empty());
    environment::FinalizeAttributes();
}

TEST(AmbraAttributes, ADamagedFileIsSetAside) {
    const TemporaryFolder folder;
    writeFile(folder / "environment.db", "SQLite format 3 but no more");
    std::string log;
    environment::Initialize([&](int, const std::string& text) { log += text; }, {});
    EXPECT_FALSE(environment::InitializeAttributes(folder.path().string(), "environment.db", false));
    // The callback holds a reference to the local log and has to be taken out before the test
    // ends.
    environment::Initialize({}, {});
    ASSERT_TRUE(Attributes()) << "the model opens all the same";
    EXPECT_TRUE(Attributes()->Insert(makeInt("painted", 1)));
    EXPECT_NE(log.find("is damaged, it is kept as"), std::string::npos) << log;
    // Takes whichever entry the folder lists first, which works only while the renamed file is
    // alone there; the new store has not been saved.
    const auto kept = std::filesystem::directory_iterator(folder.path())->path();
    EXPECT_EQ(readFile(kept), "SQLite format 3 but no more");
    environment::FinalizeAttributes();
}
