/*
 * Checks what is lit in the view when objects are selected, highlighted or picked, and which
 * objects a pick returns for the kinds asked for. The fixture builds two beams, a plate and bolts,
 * commits them so that they are drawn, and the tests then read the highlight from the segments of
 * world 1. Selection, highlights and picks can hold the same object at once, so a test has to
 * release what it lit before it expects the object to be dark.
 */
#include "view/libio/highlight.h"

#include <gtest/gtest.h>

#include "base/model_library.h"
#include "commands/acmd_command_stack.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "fenestra/commands.h"
#include "lineara/content.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/libio/pick_objects.h"
#include "view/selection/highlight_sets.h"
#include "view/selection/hit_lists.h"
#include "view/selection/selection_table.h"
#include "view/world/current_world.h"
#include "view/world/segment_hash.h"

namespace {

// Two beams side by side, and a plate under them that is bolted and welded to the first.
class Pointing : public testing::Test {
protected:
    Pointing() {
        system.NewModel();
        db_part_s part;
        part.profile = "HEA200";
        first = models().CreateBeam(part, {1000, 2000, 0}, {5000, 2000, 0});
        second = models().CreateBeam(part, {1000, 4000, 0}, {5000, 4000, 0});
        part.profile = "PL20";
        // Reaches from y = 1000 to 3000, across the first beam at 2000 and clear of the second at
        // 4000.
        plate = models().CreatePlate(part, {{2000, 1000, -100}, {4000, 1000, -100}, {4000, 3000, -100}, {2000, 3000, -100}});
        db_bolt_s group;
        group.standard = "7990";
        group.size = 20;
        group.hole = 22;
        group.cutLength = 400;
        // Offsets from the first point given below, so the bolts sit at x = 2700 and 3300.
        group.positions = {{0, 0, 0}, {600, 0, 0}};
        models().CreateBolts(group, {first, plate}, {2700, 2000, 0}, {3700, 2000, 0});
        bolts = productmodel::Structural().ObjectIds(DB_SCREW).at(0);
        models().CommitChanges();
    }
    // The last pick point is kept outside the fixture and would reach the next test.
    ~Pointing() override { acmd_forget_last_pick_point(); }

    // An object is lit when it has a segment whose highlight is neither 1 nor 2; without a segment
    // it is not lit. The world is set first, because the search uses the current one.
    static bool IsLit(int id) {
        wrld_set_current_world(1);
        const dxksegment_s* segment = wrld_segment_hash_find(id, 0);
        return segment && segment->highlight != 1 && segment->highlight != 2;
    }
    static size_t Marks(int id) {
        wrld_set_current_world(1);
        return wrld_segment_hash_pieces(id).size();
    }
    // Two numbers in at are one point, which then serves as both corners; four numbers are two
    // corners of a window, in the order in which they are dragged.
    static ioPickedObjects_t Pick(std::vector<int> types, std::vector<double> at) {
        ioPickedObjects_t picked;
        io_pick_objects(types, "View_01", "View_01 window_1", at.size() / 2, at[0], at[1], at[at.size() - 2], at.back(), FNK_EVENT_CLICK1,
                        picked);
        return picked;
    }

    System system;
    int first, second, plate, bolts;
};

}  // namespace

TEST_F(Pointing, AnObjectIsLitAsLongAsAnythingHoldsIt) {
    const int assembly = models().GetAssemblyOf(second);
    using Holder_t = std::function<void(bool)>;
    // Five ways to light the second beam. The two that toggle ignore their argument, so they work
    // only if on and off strictly alternate, as the loops below do.
    const Holder_t holders[] = {
        [&](bool) { selt_select_object(FNK_EVENT_TOGGLE, second, 0, SEL_PART); },
        [&](bool on) {
            io_highlight_objects({&second, 1}, on, IO_MAIN_PART);
        },
        [&](bool on) { io_highlight_object(second, on); },
        [&](bool on) { (on ? sel_highlight_picker_object : sel_unhighlight_picker_object)(second, 0, 4); },
        [&](bool) { selt_select_object(FNK_EVENT_TOGGLE, assembly, 0, SEL_ASSEMBLY); },
    };
    for (const Holder_t& one : holders)
        for (const Holder_t& other : holders) {
            if (&one == &other) continue;
            SCOPED_TRACE(testing::Message() << &one - holders << " goes, " << &other - holders << " stays");
            one(true);
            other(true);
            one(false);
            EXPECT_TRUE(IsLit(second));
            // A move makes the beam be drawn anew, and the new segment has to take over the light
            // from the holder that is left.
            models().MoveObjects({second}, {0, 1, 0});
            models().CommitChanges();
            EXPECT_TRUE(IsLit(second)) << "drawn anew";
            other(false);
            EXPECT_FALSE(IsLit(second));
            // Once the last holder lets go, no marks may stay behind either.
            EXPECT_EQ(Marks(second), 0u);
        }
}

TEST_F(Pointing, HandlesAreSelectedAndGoWithTheirObject) {
    // On the edge of the plate at y = 3000 and off its corners, so the plate itself is selected
    // and shows a mark for each of its four corners.
    fenestra::drive::Click("View_01 window_1", 2500, 3000);
    EXPECT_EQ(Marks(plate), 4u);
    // The third corner of the plate, hence handle 3, counted from 1.
    fenestra::drive::Click("View_01 window_1", 4000, 3000, 1, 8);
    EXPECT_TRUE(selt_is_object_selected(plate, 3, 0));
    selt_unselect_object(plate, 3);
    EXPECT_EQ(Marks(plate), 4u);
    models().DeleteObject(plate);
    models().CommitChanges();
    EXPECT_EQ(Marks(plate), 0u);
}

TEST_F(Pointing, BoltsAndWeldsShowWhatTheyJoinUntilTheNextCommand) {
    io_highlight_bolt_parts(bolts, true);
    EXPECT_TRUE(IsLit(first) && IsLit(plate) && IsLit(bolts) && !IsLit(second));
    // Starting a command is what ends the highlight; the interrupt just leaves no command running.
    vgRunScriptLine("action CreateColumn", nullptr);
    das_sendmessage("INTERRUPT");
    EXPECT_FALSE(IsLit(first) || IsLit(plate) || IsLit(bolts));

    db_weld_s weld;
    weld.seams[0].type = 10;
    weld.seams[0].size = 6;
    ASSERT_TRUE(models().CreatePolygonWeld(weld, first, plate, {{2000, 2100, -100}, {4000, 2100, -100}}));
    models().CommitChanges();
    io_highlight_part_welds(plate);
    EXPECT_TRUE(IsLit(first) && IsLit(plate));
    // The second beam has no welds, so it is lit alone, and the light of the call before goes out.
    io_highlight_part_welds(second);
    EXPECT_TRUE(IsLit(second) && !IsLit(first) && !IsLit(plate));
}

TEST_F(Pointing, ACommandGetsTheKindThatItAsksFor) {
    const int grid = productmodel::Structural().ObjectIds(DB_RASTER).at(0);
    // A window drawn to the right takes what is wholly inside: the one from y = 1500 leaves out
    // the plate, which begins at 1000. Drawn to the left, from 4500 to 3500, it also takes what it
    // crosses. Where both assembly and part are allowed, the part wins.
    const struct {
        std::vector<int> types;
        std::vector<double> at;
        Ids_t ids;
    } cases[] = {
        {{DB_PART}, {1500, 2100}, {first}},
        {{DB_PART}, {1500, 9000}, {}},
        {{DB_SCREW}, {2700, 2000}, {bolts}},
        {{DB_SCREW}, {2500, 1500, 3500, 2500}, {bolts}},
        {{DB_ASSEMBLY}, {1500, 4100}, {models().GetAssemblyOf(second)}},
        {{DB_ASSEMBLY, DB_PART}, {1500, 4100}, {second}},
        {{DB_RASTER}, {0, 3000}, {grid}},
        {{IO_ANY_OBJECT}, {500, 3500, 5500, 4500}, {second}},
        {{DB_PART}, {500, 1500, 5500, 4500}, {first, second}},
        {{DB_PART}, {4500, 1500, 3500, 2500}, {first, plate}},
        {{DB_JOINT}, {1500, 2100}, {}},
    };
    for (const auto& [types, at, ids] : cases) {
        Ids_t picked = Pick(types, at).ids;
        // The order of picked ids is not under test, so they are sorted to match the ascending
        // lists above.
        std::ranges::sort(picked);
        EXPECT_EQ(picked, ids) << "type " << types[0] << " at " << at[0] << ", " << at[1];
    }
    EXPECT_TRUE(IsLit(first));
    EXPECT_EQ(Pick({IO_POLYGON_CORNER}, {4000, 3000}).subIds, Ids_t{3});
    // The window holds the corners (4000, 1000) and (4000, 3000), the second and third of the
    // plate.
    EXPECT_EQ(Pick({IO_POLYGON_CORNER}, {3000, 0, 4900, 3900}).subIds, (Ids_t{2, 3}));
    // Limits picks to the first beam, so the corner of the plate no longer counts. Zero lifts the
    // limit, which would otherwise hold for later picks.
    io_set_pick_object_filter(first);
    EXPECT_EQ(Pick({IO_POLYGON_CORNER}, {4000, 3000}).ids, Ids_t{});
    io_set_pick_object_filter(0);

    model::FacePolygon_s face;
    // At y = 2800 the pick is clear of the beam above and meets the plate. It returns the id of a
    // face, which has to be resolved to learn its part.
    ASSERT_TRUE(models().GetShownFace(Pick({IO_FACE}, {3000, 2800}).ids.at(0), face));
    EXPECT_EQ(face.part, plate);
}

TEST(HitList, DepthCountsBeforeDistanceWithinAThousandth) {
    seltHitList_c hits;
    // 11 comes last in spite of its distance of 0, as its depth of -3 ranks after the others. The
    // depths -5.0005 and -5 are less than a thousandth apart, so that difference doesn't put 12
    // before 13. 13 is added twice but listed once.
    for (const seltHit_t& hit : {seltHit_t{{11}, 0, -3}, {{12}, 7, -5.0005}, {{13}, 2, -5}, {{13}, 0, -9}}) hits.Add(hit);
    hits.Sort();
    Ids_t order;
    for (const seltHit_t& hit : hits) order.push_back(hit.id);
    EXPECT_EQ(order, (Ids_t{13, 12, 11}));
}
