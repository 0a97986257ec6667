/*
 * Builds small concrete models and compares the number of clashes found in a list of objects with
 * a count worked out by hand. A host beam comes first, since bars are inserted under its id;
 * plates and wall layers are beams of their own, joined to a unit through AssemblyAdder_c. The
 * same objects are then checked again with an option, a unit or one more bar changed, so that the
 * difference in the count shows the rule.
 */
#include "model/operations/clash_check.h"

#include <gtest/gtest.h>

#include <memory>

#include "base/options/opt_options.h"
#include "corpa/objects/assemblies.h"
#include "corpa/objects/co_creator.h"
#include "corpa/records/part.h"
#include "support/model_support.h"
#include "support/system.h"

namespace {

int bar(int host, const Vector_c& a, const Vector_c& b) {  // 20 mm thick
    const auto rebar = std::make_unique<coRebar_c>();
    // The chain stops at the first setter that fails, so a bar with half its values is never
    // inserted.
    EXPECT_TRUE(rebar->SetFather(host) && rebar->SetSize("20") && rebar->SetGrade("A500HW") && rebar->SetPolygon(1, {a, b}) &&
                rebar->SetFromPlaneOffset(-10) && rebar->Insert());
    return rebar->GetId();
}

int clashes(std::vector<int> ids, bool allPairs) {
    std::vector<model::ClashRecord_s> records;
    return ClashCheckObjectList(ids, 0x210DF, false, allPairs, records);
}

}  // namespace

TEST(ClashCheckOfBars, FindsThoseThatCrossButNotTheirConcrete) {
    System system;
    system.NewModel();
    db_part_s beam;
    beam.kind = 30;
    beam.profile = "400*400";
    beam.material = "C25/30";
    beam.place.rotation = 1;
    const int host = models().CreateBeam(beam, {0, 0, 0}, {6000, 0, 0});
    // The first two meet at (3000, 0, -200). The third runs 100 mm above them, which leaves 80 mm
    // clear between bars 20 mm thick.
    const int along = bar(host, {100, 0, -200}, {5900, 0, -200}), across = bar(host, {3000, -150, -200}, {3000, 150, -200}),
              beside = bar(host, {100, 0, -100}, {5900, 0, -100});
    EXPECT_EQ(clashes({host, along, beside}, true), 0);
    EXPECT_EQ(clashes({host, along, across, beside}, false), 1);
    // The same four objects now give 0, so the one clash before was between two bars.
    optOptions_c::Get().SetBool("QZ_CLASH_CHECK_BETWEEN_REINFORCING_BARS", false);
    EXPECT_EQ(clashes({host, along, across, beside}, true), 0);
    optOptions_c::Get().ResetToDefault("QZ_CLASH_CHECK_BETWEEN_REINFORCING_BARS");

    optOptions_c::Get().SetBool("QZ_CLASH_CHECK_REBAR_COVER_THICKNESS_ENABLE", true);
    const int inside = bar(host, {1000, 0, 0}, {5000, 0, 0});  // about 190 mm deep
    // At a depth of about 190 mm the bar has the 150 mm of cover asked for first, but not the 220
    // mm.
    for (const auto& [cover, found] : {std::pair(150.0, 0), {220.0, 1}}) {
        optOptions_c::Get().SetDouble("QZ_CLASH_CHECK_REBAR_COVER_THICKNESS", cover);
        EXPECT_EQ(clashes({host, inside}, true), found) << cover;
    }
    for (const char* option : {"QZ_CLASH_CHECK_REBAR_COVER_THICKNESS_ENABLE", "QZ_CLASH_CHECK_REBAR_COVER_THICKNESS"})
        optOptions_c::Get().ResetToDefault(option);
}

TEST(ClashCheckOfEmbeds, LeavesOutWhatIsCastIntoItsOwnUnit) {
    System system;
    system.NewModel();
    db_part_s concrete, steel;
    concrete.kind = 30;
    concrete.profile = "400*400";
    concrete.material = "C25/30";
    steel.profile = "PL20*200";
    steel.material = "S235JR";
    const int host = models().CreateBeam(concrete, {0, 0, 0}, {6000, 0, 0});
    const auto plate = [&](double x) { return models().CreateBeam(steel, {x, 0, 0}, {x, 0, 300}); };
    const int embed = plate(1000), across = models().CreateBeam(steel, {900, 0, 100}, {1100, 0, 100}), foreign = plate(3000);
    // The three steel parts each meet the concrete, and embed crosses the one at z = 100: 3 + 1 =
    // 4. Joining two of them to the host takes away their two clashes with it.
    EXPECT_EQ(clashes({host, embed, across, foreign}, true), 4);
    unsigned flags = 0;
    ASSERT_TRUE(model::AssemblyAdder_c().AddObjects(host, {embed, across}, true, flags));
    EXPECT_EQ(clashes({host, embed, across, foreign}, true), 2) << "one embed meets the other, and a plate of no unit the concrete";
}

TEST(ClashCheckOfSandwichWalls, FindsBarsThatLieInTheInsulation) {
    System system;
    system.NewModel();
    const auto leaf = [](const char* profile, const char* material, double y) {
        db_part_s part;
        part.kind = 30;
        part.profile = profile;
        part.material = material;
        return models().CreateBeam(part, {0, y, 0}, {6000, y, 0});
    };
    // Across the wall the layers reach from -100 to 100, from 100 to 200 and from 200 to 400, so
    // they touch without overlapping.
    const int inner = leaf("200*400", "C25/30", 0), insulation = leaf("100*400", "Misc_Undefined", 150),
              facing = leaf("200*400", "C25/30", 300);
    unsigned flags = 0;
    ASSERT_TRUE(model::AssemblyAdder_c().AddObjects(inner, {insulation, facing}, true, flags));
    // The tie passes through the insulation but ends in both leaves. The lost bar stays at y =
    // 150, in the middle of the insulation, over its whole length.
    const int tie = bar(inner, {1000, 0, 0}, {1000, 300, 0}), lost = bar(inner, {2000, 150, -100}, {2000, 150, 100});
    EXPECT_EQ(clashes({inner, insulation, facing, tie}, true), 0);
    EXPECT_EQ(clashes({inner, insulation, facing, tie, lost}, true), 1);
}
