/*
 * Lets two stores that began from the same state exchange their changes through packet files.
 * WriteOut puts the changes since the last common state into a packet and fills the item with the
 * marks before and after; CommitWriteOut then tells the sender whether the packet got through.
 * ReadIn applies a packet on the other side and reports the changes to a callback and an XML file.
 * Options and attribute definitions follow the same order of calls.
 */
#include <gtest/gtest.h>

#include "ambra/attributes.h"
#include "ambra/options.h"
#include "fundora/common.h"
#include "support/folders.h"

using environment::envOptions_c;
using environment::Model;

TEST(AmbraSharing, TwoModelsExchangeWhatChanged) {
    const TemporaryFolder folder;
    const std::string place = folder.path().string();
    common::SharingItem_s item;
    envOptions_c first(Model), second(Model);
    EXPECT_FALSE(first.Collect(item)) << "not shared yet";
    for (const char* name : {"QZ_A", "QZ_B", "QZ_C"}) first.Add(environment::OptionIntItem_c(name, 1));
    // Sharing starts before the save, so that the file the second store loads carries the common
    // state, in which all three values are 1.
    ASSERT_TRUE(first.StartSharing());
    ASSERT_TRUE(first.Save(place, "model.db", false, false, false));
    ASSERT_TRUE(second.Load(place, "model.db", false));  // the second user joins with a copy

    first.SetInt("QZ_A", 2);
    first.Remove("QZ_B");
    first.Add(environment::OptionStringItem_c("QZ_D", "new"));
    first.SetInt("QZ_C", 3);
    // QZ_C is now 3 in one store and 4 in the other, against the common 1, which makes it the one
    // conflict.
    second.SetInt("QZ_C", 4);
    ASSERT_TRUE(first.WriteOut(item, place, "packet"));
    EXPECT_EQ(item.name, "EnvModelOptions");
    EXPECT_TRUE(!item.before.empty() && !item.after.empty() && item.before != item.after);
    // A failed commit leaves the common state as it was, so the next packet still holds the
    // changes to all four names, not just the new value of QZ_A.
    EXPECT_TRUE(first.CommitWriteOut(item, false));
    first.SetInt("QZ_A", 5);
    ASSERT_TRUE(first.WriteOut(item, place, "packet")) << "after a failure all is written again";
    // The packet holds 5, so the commit below must take 5 as the common state and leave 6 as a
    // change yet to be sent. The last check of this test relies on it: the packet that comes back
    // does not overwrite the 6.
    first.SetInt("QZ_A", 6);  // while the packet is on its way
    EXPECT_TRUE(first.CommitWriteOut(item, true));

    std::string trace;
    const auto listen = [&](const std::string& name, environment::ObjectOperation_e operation) {
        trace += name + std::to_string(operation) + ' ';
        return true;
    };
    ASSERT_TRUE(second.ReadIn(item, place, "packet", folder / "ModelSharing/Changes", "options.xml", listen));
    EXPECT_NE(item.before, item.after);
    // The digit after each name is the operation: 1 added, 2 changed, 3 removed.
    EXPECT_EQ(trace, "QZ_A2 QZ_B3 QZ_C0 QZ_D1 ") << "0: it is kept, and the user can be told";
    EXPECT_EQ(second.GetInt("QZ_A"), 5);
    EXPECT_EQ(second.GetInt("QZ_C"), 4) << "changed on both sides: the own value stays";
    EXPECT_NE(readFile(folder / "ModelSharing/Changes/options.xml").find("<Change name=\"QZ_B\" operation=\"3\"/>"), std::string::npos);
    EXPECT_FALSE(second.ReadIn(item, place, "packet", place, "x.xml", listen)) << "the same packet a second time";
    writeFile(folder / "broken", "{\"store\":");
    EXPECT_FALSE(second.ReadIn(item, place, "broken", place, "x.xml", listen));

    // The way back carries the 4 that won in the second store, and the first, which has sent its 3
    // already, accepts it.
    ASSERT_TRUE(second.WriteOut(item, place, "back"));
    ASSERT_TRUE(second.CommitWriteOut(item, true));
    ASSERT_TRUE(first.ReadIn(item, place, "back", place, "x.xml", {}));
    EXPECT_EQ(first.GetInt("QZ_C"), 4);
    EXPECT_EQ(first.GetInt("QZ_A"), 6);
}

TEST(AmbraSharing, DefinitionsTravelWithTheirLinks) {
    const TemporaryFolder folder;
    const std::string place = folder.path().string();
    environment::envAttributes_c first, second;
    first.StartSharing();
    first.Save(place, "environment.db", false, false, false);
    environment::ObjectFloatAttribute_c definition;
    definition.name = "load";
    definition.options = {0.1, 2.5};
    first.Insert(definition);
    first.AddObjectType("beam");
    first.Link("load", "beam");
    common::SharingItem_s item;
    ASSERT_TRUE(first.WriteOut(item, place, "env.db"));
    ASSERT_TRUE(second.ReadIn(item, place, "env.db", place, "changes.xml", {})) << "a store without a baseline takes the packet's";
    EXPECT_EQ(second.SelectFloat("load").options, definition.options);
    EXPECT_EQ(second.FloatNames("beam"), std::vector<std::string>{"load"});
    // Collect works although StartSharing was not called on this store: reading the packet was
    // enough.
    EXPECT_TRUE(second.Collect(item));
}
