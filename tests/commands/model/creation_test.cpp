/*
 * Runs the creating commands as a user would, by actions, clicks, keys and pick lists, and
 * compares what the model then holds with what is expected. Parts are compared as one line of text
 * each, connections and cuts by their count and the parts they join, and views by the segments
 * drawn in them. The table-driven tests delete what a case made and commit before the next case,
 * since the counts cover the whole model. Message boxes are answered in advance, so an answer has
 * to be set before the command that asks.
 */
#include <set>
#include <string>

#include "commands/model/model_view.h"
#include "fundora/text.h"
#include "lineara/presenter.h"
#include "lineara/worlds.h"
#include "view/world/current_world.h"

// The user starts a command, picks, and finds the new object in the model.

namespace drive = fenestra::drive;

namespace {

constexpr int escape = 27, enter = 13;

class Creation : public ModelView {
protected:
    // The points come from the contour if the part has one and from the axis otherwise, so a
    // polygon beam lists its three corners and a plain beam its two ends. %g keeps six significant
    // digits: 3000.0001 reads as 3000, and tiny deviations do not show.
    static std::string describe(int part) {  // "COLUMN HEA400 S235JR 13: 3000,4000,0 3000,4000,3600"
        const db_part_s record = read<db_part_s>(part);
        std::string text = record.name + ' ' + record.profile + ' ' + record.material + ' ' + record.group + ':';
        std::vector<Vector_c> points;
        for (const db_corner_s& corner : library().GetContour(part)) points.push_back(corner.p);
        for (const Vector_c& p : points.empty() ? library().GetAxisPoints(part) : points)
            text += tools::FormatText(" %g,%g,%g", p.x, p.y, p.z);
        return text;
    }
    // A multiset makes the comparison independent of the drawing order, yet still notices a
    // segment that is drawn twice.
    static std::multiset<std::string> drawnInView() {
        EXPECT_TRUE(wrld_set_current_world(1));
        const std::string all = lineara::Dump(dxw_getcurrentworld());
        std::multiset<std::string> segments;
        for (size_t at = 0, next; at < all.size(); at = next) {
            // Each piece ends with the line break before the next "segment". When none is left,
            // find returns npos, min turns that into size - 1, and next becomes size, which ends
            // the loop. "hdr\nsegment A\n" gives "hdr\n" and "segment A\n", so text ahead of the
            // first segment counts as a piece too.
            next = std::min(all.find("\nsegment", at), all.size() - 1) + 1;
            segments.insert(all.substr(at, next - at));
        }
        return segments;
    }
};

}  // namespace

TEST_F(Creation, ColumnByAPick) {
    ASSERT_TRUE(drive::RunAction("CreateColumn"));
    EXPECT_TRUE(drive::Click(view, 3000, 4000));
    ASSERT_EQ(all(DB_PART).size(), 1u);
    EXPECT_EQ(describe(all(DB_PART)[0]), "COLUMN HEA400 S235JR 13: 3000,4000,0 3000,4000,3600");

    drive::Key(escape, true);
    EXPECT_EQ(acmd_get_context_depth(), 0);
    drive::Key(enter, true);
    EXPECT_STREQ(acmd_stack_get_command_name(), "ail_create_column") << "the last command, once more";
    EXPECT_TRUE(drive::Click(view, 9000, 4000));
    EXPECT_EQ(all(DB_PART).size(), 2u);
    // Each column is a step of its own, so one undo leaves the first one standing.
    system.Run("acmd_undo");
    EXPECT_EQ(all(DB_PART).size(), 1u);
}

TEST_F(Creation, PartsByPicks) {
    struct Case {
        const char *command, *parameter, *steps;
        std::vector<std::string> made;
    };
    // Two equal points, or three in one line, make nothing. A contour is closed by picking its
    // first point again, and that point is not stored twice: four picks leave three corners. A
    // pick with a plus ends the folded plate and adds no corner. One pair of points makes two
    // diagonals that run in opposite directions.
    for (const auto& [command, parameter, steps, made] : {
             Case{"ail_create_part_by_two_points", "beam", "0,0 6000,0", {"BEAM HEA300 S235JR 10: 0,0,0 6000,0,0"}},
             Case{"ail_create_part_by_two_points", "concrete_beam", "0,0 6000,0", {"BEAM 600*300 C25/30 11: 0,0,0 6000,0,0"}},
             Case{"ail_create_part_by_two_points", "beam", "500,500 500,500", {}},
             Case{"ail_create_part_by_three_points", "", "0,0 3000,1000 6000,0", {"BEAM HEA300 S235JR 10: 0,0,0 6000,0,0"}},
             Case{"ail_create_part_by_three_points", "", "0,0 3000,0 6000,0", {}},
             Case{"ail_create_crosssect", "", "100,200", {"BEAM HEA300 S235JR 10: 100,200,-1000 100,200,1000"}},
             Case{"ail_create_polygon_profile",
                  "beam",
                  "0,0 3000,0 3000,3000 finish",
                  {"BEAM HEA300 S235JR 10: 0,0,0 3000,0,0 3000,3000,0"}},
             Case{"ail_create_contour_plate", "", "0,0 500,0 500,500 0,0", {"PLATE PL20 S235JR 6: 0,0,0 500,0,0 500,500,0"}},
             Case{"ail_create_concrete_slab", "", "0,0 500,0 500,500 0,0", {"SLAB 250 C25/30 1: 0,0,0 500,0,0 500,500,0"}},
             Case{"ail_create_folded_plate", "", "0,0 500,0 500,500 900,100+", {"PLATE FPL20*1000 S235JR 6: 0,0,0 500,0,0 500,500,0"}},
             Case{"ail_create_diagon",
                  "",
                  "0,0 6000,0",
                  {"DIAGON L200*100*10 S235JR 7: 0,0,0 6000,0,0", "DIAGON L200*100*10 S235JR 7: 6000,0,0 0,0,0"}},
         }) {
        Do(command, parameter, steps);
        std::vector<std::string> found;
        for (const int id : all(DB_PART)) found.push_back(describe(id));
        EXPECT_EQ(found, made) << command << ' ' << parameter << ": " << steps;
        library().DeleteObjects(all(DB_PART));
        library().CommitChanges();
    }
}

// The plates overlap from 800 to 1000 in x and from 100 to 300 in y. 100,100 hits just the first
// and 1500,200 just the second, while 850,200 and 950,200 lie in both.
TEST_F(Creation, WhatJoinsAndCutsPickedParts) {
    Do("ail_create_contour_plate", "", "0,0 1000,0 1000,500 0,500 0,0");
    Do("ail_create_contour_plate", "", "800,100 2000,100 2000,300 800,300 800,100");
    const Ids_t plates = all(DB_PART);
    ASSERT_EQ(plates.size(), 2u);

    struct Case {
        const char *command, *parameter, *steps;
        int type, made;
    };
    // The second bolt case gives the same point twice and so no direction; the second welding case
    // picks an empty place for the other part. Neither may leave anything behind.
    for (const auto& [command, parameter, steps, type, made] : {
             Case{"ail_create_bolt", "", "100,100 1500,200 100,100+ 850,200 950,200", DB_SCREW, 1},
             Case{"ail_create_bolt", "", "100,100 1500,200 100,100+ 850,200 850,200", DB_SCREW, 0},
             Case{"ail_create_welding", "", "100,100 1500,200", DB_WELDING, 1},
             Case{"ail_create_welding", "", "100,100 5000,5000", DB_WELDING, 0},
             Case{"ail_create_welding_with_polygon", "", "100,100 1500,200 800,100 800,300 finish", DB_WELDING, 1},
             Case{"ail_create_cut_with_polygon", "", "100,100 0,0 200,0 200,200 0,0", DB_ANTIMATERIAL, 1},
             Case{"ail_create_cut_with_part", "", "100,100 1500,200", DB_ANTIMATERIAL, 1},
             Case{"ail_create_plane_cut", "", "100,100 300,0 300,500 900,400", DB_CUT, 1},
             Case{"ail_create_fitting", "", "100,100 300,0 300,500", DB_FITTING, 1},
         }) {
        Do(command, parameter, steps);
        const Ids_t found = all(type);
        EXPECT_EQ(static_cast<int>(found.size()), made) << command << ' ' << parameter << ": " << steps;
        if (made && (type == DB_SCREW || type == DB_WELDING)) {
            // The order counts here as well: the part picked first comes first.
            EXPECT_EQ(library().GetConnection(found[0]).parts, plates) << command;
        }
        // The cut runs along x = 300 and the last pick, 900,400, lies beyond it, so a plate that
        // reached to 1000 must now end at 300.
        if (type == DB_CUT && made) {
            geometry::Extrema_c box;
            EXPECT_TRUE(library().GetExtrema(plates[0], 0, box));
            EXPECT_NEAR(box.max.x, 300, 1) << "the picked side went away";
        }
        library().DeleteObjects(found);
        library().CommitChanges();
        // The cases share the two plates, so a case that used one up, for instance as the cutting
        // part, would spoil those after it.
        ASSERT_EQ(all(DB_PART), plates) << command;
    }
}

TEST_F(Creation, AsksAboutPartsThatStandTwice) {
    // The values are the answers handed to the message box, in this order from 0.
    enum { Closed, Keep, Delete, Cancel };
    for (const auto& [command, picks, parts] : {std::tuple("ail_create_column", "3000,4000", 1u),
                                                {"ail_create_crosssect", "1000,2000", 1u},
                                                {"ail_create_diagon", "0,0 6000,0", 2u}}) {
        Do(command, "", picks);
        // Keep has to come last. The other three answers leave the count as it was, whereas Keep
        // doubles it, and the undo behind the loop takes back just that step: for the diagonals 2,
        // then 4, then 2 again.
        for (const int answer : {Delete, Cancel, Closed, Keep}) {
            system.Answer("Similar objects", answer);
            Do(command, "", picks);
            EXPECT_EQ(all(DB_PART).size(), answer == Keep ? 2 * parts : parts) << command << answer;
        }
        system.Run("acmd_undo");
        EXPECT_EQ(all(DB_PART).size(), parts) << command;
        library().DeleteObjects(all(DB_PART));
        library().CommitChanges();
    }
}

TEST_F(Creation, AsksBeforePartsAreOutOfSight) {
    applView_t row;
    ASSERT_TRUE(applGetViewRecord(row, 1));
    row.box_min = {-1000, -1000, -2000};
    row.box_max = {5000, 5000, 2000};
    row.depth_up = row.depth_down = 2000;
    ASSERT_TRUE(library().UpdateView(row));
    Do("ail_create_column", "", "3000,4000");
    // The refusal goes first, while the box still ends at 5000. The column at 8000 must leave it
    // so, and the one at 9000 must then push it beyond 9000. The column made before the loop lies
    // inside and needs no answer.
    for (const int answer : {2, 1}) {
        system.Answer("outside work area", answer);
        Do("ail_create_column", "", answer == 1 ? "9000,4000" : "8000,4000");
        ASSERT_TRUE(applGetViewRecord(row, 1));
        EXPECT_EQ(row.box_max.x > 9000, answer == 1);
    }
}

TEST_F(Creation, AnEnlargedViewLooksLikeOneThatIsDrawnAnew) {
    applView_t row;
    ASSERT_TRUE(applGetViewRecord(row, 1));
    row.box_min = {-1000, -1000, -2000};
    row.box_max = {5000, 5000, 2000};
    row.depth_up = row.depth_down = 2000;
    ASSERT_TRUE(library().UpdateView(row));
    db_part_s beam;
    beam.profile = "IPE300";
    beam.material = "S235JR";
    // At x = 6000 the beam lies outside the box, which ends at 5000, so the count taken below does
    // not include it. The column at 9000 widens the view past both.
    const int hidden = library().CreateBeam(beam, {6000, 1000, 0}, {6000, 3000, 0});
    const Vector_c cut[3] = {{6000, 2800, 0}, {6000, 2800, 100}, {6100, 2900, 0}};
    library().CreateLineCut(hidden, cut);
    library().CommitChanges();
    ASSERT_TRUE(wrld_open_view_window(1, 0));
    const size_t before = drawnInView().size();

    system.Answer("outside work area", 1);
    Do("ail_create_column", "", "9000,4000");
    // This must be read before the view is opened again, because it holds what was added to the
    // existing drawing; the same view drawn afresh has to give equal segments.
    const std::multiset<std::string> enlarged = drawnInView();
    EXPECT_GE(enlarged.size(), before + 2) << "the new column, and the beam that lay outside";
    ASSERT_TRUE(wrld_open_view_window(1, 0));
    EXPECT_EQ(enlarged, drawnInView());

    // Undo has to shrink the view along with removing the column. The count is compared with the
    // one from the start, the segments with another fresh drawing.
    ASSERT_TRUE(drive::RunAction("Undo"));
    const std::multiset<std::string> reduced = drawnInView();
    EXPECT_EQ(reduced.size(), before);
    ASSERT_TRUE(wrld_open_view_window(1, 0));
    EXPECT_EQ(reduced, drawnInView()) << "nothing is left of what lies outside again";
}
