/*
 * Lays straight bars in a 6000 mm concrete beam of 400 by 400 and checks which faces the cover
 * check calls short, when it lets a bar leave the concrete, and which pairs it answers for.
 * Results come back as a return value and as text in a log in the model folder. The beam, the
 * selection and the log outlive a single call, so the helpers delete each bar and remove the log
 * before the next case is laid.
 */
#include "model/components/cover_check.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>

#include "corpa/objects/co_creator.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "support/model_support.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace {

// The box is an output: it receives the measured extent of the beam, and tests place bars from its
// corners instead of assuming how the section sits on its axis.
int concreteBeam(geometry::Extrema_c& box) {
    db_part_s beam;
    beam.kind = 30;
    beam.profile = "400*400";
    beam.material = "C25/30";
    beam.place.rotation = 1;                // upright
    // The long faces need 25 and the two ends 50, which sets the limits that the tests probe from
    // both sides.
    beam.cover = {25, 25, 25, 25, 50, 50};  // right, left, bottom, top, end, start
    const int id = models().CreateBeam(beam, {0, 0, 0}, {6000, 0, 0});
    EXPECT_TRUE(models().GetSolidExtrema(id, box));
    return id;
}

int bar(int part, const Vector_c& a, const Vector_c& b) {  // 20 mm thick
    const auto rebar = std::make_unique<coRebar_c>();
    // The chain stops at the first setter that fails, so Insert runs only on a fully described
    // bar. The offset of -10 is half the thickness, and the expected results fit a bar whose
    // centre runs through the given points.
    EXPECT_TRUE(rebar->SetFather(part) && rebar->SetSize("20") && rebar->SetGrade("A500HW") && rebar->SetPolygon(1, {a, b}) &&
                rebar->SetFromPlaneOffset(-10) && rebar->Insert());
    return rebar->GetId();
}

}  // namespace

TEST(CoverCheck, ReportsBarsThatLieTooNearToAFace) {
    System system;
    system.NewModel();
    geometry::Extrema_c box;
    const int part = concreteBeam(box);
    const std::string log = system / "hall/CoverThicknessCheck.log";

    // Returns the first letters of the faces reported as short, in the order of the side numbers 1
    // to 6, or an empty string if the check passes. Only one bar exists during each call, and the
    // log is removed so that no old text is matched.
    const auto shortSides = [&](double start, double end, double y, double z) {  // of a bar that lies so far from the box
        const int id = bar(part, {box.min.x + start, box.min.y + y, box.min.z + z}, {box.max.x - end, box.min.y + y, box.min.z + z});
        const bool isShort = coverCheckPart(part);
        models().DeleteObject(id);
        const std::string text = isShort ? readFile(log) : "";
        std::string sides;
        for (int side = 1; side <= 6; ++side)
            if (text.find(std::string(coverCheckSideName(side)) + " - ") != std::string::npos) sides += coverCheckSideName(side)[0];
        std::remove(log.c_str());
        return sides;
    };
    EXPECT_EQ(shortSides(100, 100, 200, 200), "");
    EXPECT_EQ(shortSides(100, 100, 200, 35), "") << "just enough";
    // The cover is measured from the surface of the bar: 35 - 10 = 25 just passes, while 34.9 - 10
    // = 24.9 fails.
    EXPECT_EQ(shortSides(100, 100, 200, 34.9), "B");
    EXPECT_EQ(shortSides(100, 100, 200, 370), "T");
    // No radius comes off at the ends, so 50 is enough and 49.9 is not.
    EXPECT_EQ(shortSides(50, 50, 200, 200), "") << "its ends are flat";
    EXPECT_EQ(shortSides(49.9, 100, 200, 200), "S");
    EXPECT_EQ(shortSides(100, 49.9, 200, 200), "E");
    EXPECT_EQ(shortSides(100, 100, 200, 5), "B") << "through the face";
    EXPECT_EQ(shortSides(100, 100, 30, 200), "R") << "seen from the start";
    EXPECT_EQ(shortSides(100, 100, 370, 200), "L");
    // Three faces fail at once: 49 is under 50 at the start, 30 - 10 = 20 at the right, and 400 -
    // 370 - 10 = 20 at the top.
    EXPECT_EQ(shortSides(49, 100, 30, 370), "SRT");
}

TEST(CoverCheck, LetsBarsGoOnIntoConcreteThatIsCastWithTheirs) {
    System system;
    system.NewModel();
    geometry::Extrema_c box;
    const int part = concreteBeam(box);
    db_part_s next = *model::store::Db().Get<db_part_s>(part);
    // A copy with id 0 becomes a beam of its own, and it adjoins the first one at x = 6000. The
    // bar runs on to 8000, 2000 past that joint.
    next.id = 0;
    const int other = models().CreateBeam(next, {6000, 0, 0}, {9000, 0, 0});
    bar(part, {100, 0, box.min.z + 200}, {8000, 0, box.min.z + 200});
    EXPECT_TRUE(coverCheckPart(part)) << "a precast beam";
    for (const int id : {part, other}) {
        db_part_s inPlace = *model::store::Db().Get<db_part_s>(id);
        inPlace.castUnitType = 1;
        ASSERT_TRUE(model::store::Db().Update(inPlace));
    }
    EXPECT_FALSE(coverCheckPart(part));
}

TEST(CoverCheck, TellsStartersApartFromBarsThatStickOut) {
    System system;
    system.NewModel();
    geometry::Extrema_c box;
    const int part = concreteBeam(box);
    // Positive values lie outside the beam and negative ones inside, so -100 starts the bar 100
    // within it. Only the text counts here, hence the unused result of the check.
    const auto told = [&](double start, double end) {  // how far a bar goes on beyond the ends
        const int id = bar(part, {box.min.x - start, 0, box.min.z + 200}, {box.max.x + end, 0, box.min.z + 200});
        coverCheckPart(part);
        models().DeleteObject(id);
        const std::string log = system / "hall/CoverThicknessCheck.log", text = readFile(log);
        std::remove(log.c_str());
        return text;
    };
    EXPECT_TRUE(told(-100, 700).starts_with("Starter")) << "it will be lapped there";
    // With both ends outside, by 25 and by 700, the bar no longer passes as a starter, and the log
    // gives both lengths.
    const std::string both = told(25, 700);
    EXPECT_TRUE(both.starts_with("Failing") && both.find("- 25.0 and 700.0 outside") != both.npos) << both;
}

TEST(CoverCheck, ChecksWhatIsSelected) {
    System system;
    system.NewModel();
    geometry::Extrema_c box;
    const int part = concreteBeam(box), steel = addBeam(5000);
    bar(part, {100, 0, 175}, {5900, 0, 175});
    EXPECT_EQ(coverCheckRun(), 0);
    selt_select_object(SELT_ADD, steel, 0, SEL_PART);
    EXPECT_EQ(coverCheckRun(), 0);
    const std::string log = system / "hall/CoverThicknessCheck.log", history = system / "hall/CoverThicknessCheck.history";
    // The selected steel beam still yields a log of 3 lines. The history then reaches 7 because it
    // keeps those lines and gains 4 from the second run.
    EXPECT_EQ(std::ranges::count(readFile(log), '\n'), 3) << readFile(log);
    selt_select_object(SELT_ADD, part, 0, SEL_PART);
    system.Run("acmdCheckCoverThickness");
    EXPECT_NE(readFile(log).find(" TOP - "), std::string::npos) << readFile(log);
    EXPECT_EQ(std::ranges::count(readFile(history), '\n'), 7) << "both runs";
    selt_unselect_all();
}

TEST(CoverCheck, ServesTheClashCheck) {
    System system;
    system.NewModel();
    geometry::Extrema_c box, extent;
    const int part = concreteBeam(box), steel = addBeam(5000), rebar = bar(part, {100, 0, -200}, {5900, 0, -200});
    EXPECT_TRUE(coverCheckIsConcretePart(part));
    EXPECT_FALSE(coverCheckIsConcretePart(steel));
    // A result of -1 cannot be a distance: it marks a pair that gets no answer here, whereas the 0
    // for steel and bar is a real one.
    EXPECT_EQ(coverCheckPairDistance(part, rebar, 0, 10, 10, false), -1) << "a bar lies in concrete";
    EXPECT_EQ(coverCheckPairDistance(part, steel, 0, 10, 10, true), -1) << "no bar";
    EXPECT_EQ(coverCheckPairDistance(steel, rebar, 0, 10, 10, true), 0);
    EXPECT_TRUE(coverCheckRebarExtent(rebar, extent));
    EXPECT_FALSE(coverCheckRebarExtent(1, extent));
}
