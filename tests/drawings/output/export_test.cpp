/*
 * Checks how exported objects get their layers and line types. Layer rules form a tree that is
 * stored through the one layer manager and flattened into the order in which rules are tried,
 * refinements before the rule they refine. Line type mappings are read from an XML file, and a
 * lookup then answers from what was last loaded.
 */
#include <gtest/gtest.h>

#include "drawings/output/export_layers.h"
#include "drawings/output/export_segments.h"
#include "drawings/output/line_type_mapping.h"
#include "support/system.h"

TEST(ExportLayers, RulesAreKeptAndTriedFromTheLeaves) {
    System system;
    system.NewModel();
    lmgLayerManager_c& manager = lmgLayerManager_c::Instance();
    lmgRuleTree_t tree, read;
    ASSERT_TRUE(manager.GetRuleTree(tree)) << "the standard rules";
    ASSERT_EQ(tree.size(), 13u);
    EXPECT_EQ(tree[0].refinements.size(), 3u);
    EXPECT_EQ(manager.GetLayers().size(), 25u);
    const std::vector<lmgLayerRule_t> order = lmgInOrderOfUse(tree);
    EXPECT_EQ(order.front().ObjectType, LMG_PART);
    EXPECT_EQ(order.back().ObjectType, LMG_MODEL_OBJECT) << "what none of its refinements has taken";

    // Swapping the first two rules shows that the order of the tree is stored as given: the rule
    // with three refinements comes back second, still with all three.
    std::swap(tree[0], tree[1]);
    ASSERT_TRUE(manager.SetRuleTree(tree) && manager.GetRuleTree(read));
    ASSERT_EQ(read.size(), 13u);
    EXPECT_EQ(read[1].rule.Name, "albl_Model_object");
    EXPECT_EQ(read[1].refinements.size(), 3u);

    lmgLayer_t first, second;
    ASSERT_TRUE(manager.CreateLayer(first) && manager.CreateLayer(second));
    EXPECT_NE(first.LayerName, second.LayerName);
}

TEST(LineTypeMapping, TheEntryOfTheLayerWins) {
    const TemporaryFolder folder;
    const std::string path = folder / "map.xml";
    const auto file = [](const std::string& version) {
        return "<Mapper Version=\"" + version + R"("><a><From LineType="X"/><To LineType="Y" Weight="-7" Color="300"/></a>
            <b LayerName="Part"><From LineType="X"/><To LayerName="Thin" Weight="ByLayer"/></b><c><To LineType="Z"/></c></Mapper>)";
    };
    expLineTypeMapper_c mapper;
    // In version 1.0 the first entry is taken, with weight -7 brought to -3 and colour 300 to 256.
    // In 1.1 the entry for layer Part goes before it: the line type stays X, and ByLayer and the
    // colour that is not given both become -1.
    for (const auto& [version, layer, lineType, weight, colour] :
         {std::tuple("1.0", "Part", "Y", -3, 256), std::tuple("1.1", "Thin", "X", -1, -1)}) {
        writeFile(path, file(version));
        ASSERT_TRUE(mapper.Load(path));
        const auto target = mapper.Map("Part", "X");
        ASSERT_TRUE(target);
        EXPECT_EQ(std::tuple(target->layer, target->lineType, target->weight, target->colour),
                  std::tuple(std::string(layer), std::string(lineType), weight, colour))
            << version;
    }
    // No entry starts from Z, and the one without a From does not catch it either.
    EXPECT_FALSE(mapper.Map("Part", "Z"));
    // The mapper still holds a good table when the first damaged file comes, so a failed load must
    // also drop what was loaded before.
    for (const std::string& damaged : {file("2.0"), file("1.1").substr(0, 60), std::string()}) {
        writeFile(path, damaged);
        EXPECT_FALSE(mapper.Load(path));
        EXPECT_FALSE(mapper.Map("Part", "X"));
    }
}
