/*
 * Checks how a part gets its place and its section before a solid is built. Position codes go
 * through `PlacePart`, whose frame supplies the path and the up direction of a body; profile names
 * go through `SetSection`, which fills in the outlines. `Build` then makes the solid, and its box
 * or volume is compared with known sizes or with the areas of the catalog. The profile tests share
 * the delivered catalogs through their fixture, and a body there needs its path as well as its
 * section before it is built.
 */
#include "voluma/frame.h"

#include <gtest/gtest.h>

#include "fundora/common.h"
#include "geometry/vector_math.h"
#include "platform/indexa/catalog_fixture.h"
#include "voluma/queries.h"

using namespace solids;

// Where the section of a beam 200 high and 100 wide stands, for the codes of the part dialogs. The beam runs along x, its plane looks up.
TEST(PartFrame, FollowsThePositionCodes) {
    struct Case_s {
        Placement_s placement;
        Vector_c min, max;  // of the section, in y and z
    };
    const auto at = [](int plane, int rotation, int depth, double planeOffset = 0, double depthOffset = 0) {
        Placement_s p;
        p.plane = plane;
        p.rotation = rotation;
        p.depth = depth;
        p.planeOffset = planeOffset;
        p.depthOffset = depthOffset;
        return p;
    };
    // The section is centred with codes of 0. Rotation 1 exchanges 200 and 100; plane 1 puts the
    // part at positive y and plane 2 at negative y. An offset moves it farther to the same side:
    // with plane 2 the range -200 to 0 becomes -210 to -10, and with depth 2 the range -100 to 0
    // becomes -105 to -5.
    for (const auto& [placement, min, max] : {Case_s{at(0, 0, 0), {0, -100, -50}, {0, 100, 50}},
                                              {at(0, 1, 0), {0, -50, -100}, {0, 50, 100}},
                                              {at(1, 0, 0), {0, 0, -50}, {0, 200, 50}},
                                              {at(2, 0, 0, 10), {0, -210, -50}, {0, -10, 50}},
                                              {at(0, 1, 1), {0, -50, 0}, {0, 50, 200}},
                                              {at(0, 0, 2, 0, 5), {0, -100, -105}, {0, 100, -5}}}) {
        const PartFrame_s frame = PlacePart({0, 0, 0}, {1000, 0, 0}, {0, 0, 1}, placement, 200, 100);
        Body_s body;
        // The outline stays the same for all codes. A shift can come only from the ends of the
        // frame, and a rotation only from its up direction.
        body.start = {{{{-100, -50}, {100, -50}, {100, 50}, {-100, 50}}}};
        body.path = {{frame.start}, {frame.end}};
        body.up = frame.z;
        const Solid_t s = Build(body);
        ASSERT_TRUE(s);
        EXPECT_LT(geometry::Distance(s->box.min, min), 1e-6)
            << placement.plane << placement.rotation << placement.depth << " " << s->box.min.y << " " << s->box.min.z;
        // With the length taken off, the x of both corners must be 0, so this also shows that the
        // part did not move along its own axis.
        EXPECT_LT(geometry::Distance(s->box.max - Vector_c{1000, 0, 0}, max), 1e-6);
    }
}

TEST_F(DeliveredCatalogs, ProfilesBecomeBodies) {
    struct Case_s {
        const char* profile;
        double height, width;  // along global y and z
    };
    // The height is the size along y, whatever the order in the name: PL20*300 stands 300 high.
    // Some sizes are sums, such as the 700 of the last one: 400 and twice 150.
    for (const Case_s& c : {Case_s{"HEA300", 290, 300},
                            {"UPN200", 200, 75},
                            {"L200*100*10", 200, 100},
                            {"RHS200*100*10", 200, 100},
                            {"CHS219.1*8", 219.1, 219.1},
                            {"PL20*300", 300, 20},
                            {"600*300", 600, 300},
                            {"D20", 20, 20},
                            {"CC200*70*20*2", 200, 70},
                            {"PD200*100*8", 200, 200},
                            {"RCDL800*400-200*150", 800, 700}}) {
        Body_s body;
        body.accuracy = -1;
        body.path = {{{0, 0, 0}}, {{1000, 0, 0}}};
        ASSERT_TRUE(SetSection(body, c.profile)) << c.profile;
        std::string error;
        const Solid_t s = Build(body, &error);
        ASSERT_TRUE(s && IsClosed(*s)) << c.profile << " " << error;
        EXPECT_NEAR(s->box.max.y - s->box.min.y, c.height, 1e-6) << c.profile;
        EXPECT_NEAR(s->box.max.z - s->box.min.z, c.width, 1e-6) << c.profile;
        // PD200*100*8 changes from one end to the other. For a wall of constant thickness the area
        // changes evenly with the diameter, so the mean of both ends is that of the whole length.
        const double area = (profiles->GetCrossSectionArea(c.profile, 0) + profiles->GetCrossSectionArea(c.profile, 1)) / 2;
        EXPECT_NEAR(GetMass(s).volume / 1000 / area, 1, 0.01) << c.profile;
    }
    Body_s tapered;
    tapered.path = {{{0, 0, 0}}, {{1000, 0, 0}}};
    ASSERT_TRUE(SetSection(tapered, "HI300-600-10-20*200"));
    const Solid_t s = Build(tapered);
    ASSERT_TRUE(s && IsClosed(*s));
    // The mean height is 450, which leaves 410 for the web between flanges of 20: 8000 + 4100 =
    // 12100 for the area, over a length of 1000.
    EXPECT_NEAR(GetMass(s).volume, 1000 * (2 * 20 * 200 + 410 * 10), 200);
    EXPECT_FALSE(SetSection(tapered, "nothing"));
    EXPECT_FALSE(SetSection(tapered, "PL20")) << "a thickness alone is no section";
}

TEST_F(DeliveredCatalogs, FineBodiesWeighWhatTheirSectionsSay) {
    std::vector<std::string> names{"D8", "D20", "D500"};
    for (const auto& [name, flags] : profiles->ListProfiles(0)) names.push_back(name);
    for (int type = 1; type < 110; ++type)  // each family, with the sizes of a new profile
        for (const catalogs::SubType_s& subType : profiles->GetSubTypes(type)) {
            std::vector<std::string> prefixes;
            std::vector<pdbProfileParameter_t> sizes;
            std::string form;
            if (!profiles->GetNameTemplate(type, subType.id, form) || !profiles->GetParametricPrefixes(prefixes, type, subType.id))
                continue;
            profiles->GetDefaultProperties(type, subType.id, sizes);
            // Puts the default sizes where the form has their symbols in brackets. The numbers are
            // cut to whole ones, and a size without a positive default becomes 300, so that the
            // name can be read as a profile.
            for (const pdbProfileParameter_t& p : sizes)
                if (const size_t at = form.find("[" + p.symbol + "]"); at != std::string::npos)
                    form.replace(at, p.symbol.size() + 2, std::to_string(int(p.value > 0 ? p.value : 300)));
            for (const std::string& prefix : prefixes) names.push_back(prefix + form);
        }
    // Guards against a catalog that yields little or nothing, with which the loop below would pass
    // without a test.
    ASSERT_GT(names.size(), 300u);
    for (const std::string& name : names) {
        const auto area = [&](double place) {
            catalogs::Outlines_t outline;
            profiles->GetCrossSections(name, place, -1, 1, outline);
            return catalogs::ComputeSectionValues(outline).area;
        };
        Body_s body;
        body.accuracy = -1;
        body.path = {{{0, 0, 0}}, {{1000, 0, 0}}};
        ASSERT_TRUE(SetSection(body, name)) << name;
        // A section without an end outline is constant. Otherwise the area may change with the
        // square of the place, and the mean of both ends would be wrong, so five places are
        // weighted by Simpson's rule. A square growing from 100 to 200 gives 23333, as it should;
        // its ends alone would give 25000.
        const double mean = body.end.loops.empty() ? profiles->GetCrossSectionArea(name, 0)
                                                   : (area(0) + 4 * area(0.25) + 2 * area(0.5) + 4 * area(0.75) + area(1)) / 12;
        const Solid_t s = Build(body);
        EXPECT_TRUE(s && IsClosed(*s)) << name;
        // The volume over the length of 1000 is the mean area of the solid. Straight facets in
        // place of curves may cost up to 0.7 percent of it.
        EXPECT_NEAR(GetMass(s).volume / 1000 / mean, 1, 0.007) << name;
    }
}
