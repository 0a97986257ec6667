// A frame that is moved part by part gets its connections back: between two steps its parts stand askew to each other.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <sstream>

#include "base/model_library.h"
#include "corpa/objects/connections.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "scenarios/connected_steel.h"
#include "shell/startup/appl_script.h"
#include "support/ends_by_program.h"
#include "support/system.h"

using model::store::Db;

namespace {

// Builds small steel frames by script, shifts their parts one after another, and compares the
// bodies with those taken before. Build draws the parts from a short text and keeps their ids in
// that order, so the tests pick parts by their place in it. The parts then go by the Move dialog,
// or by export calls that read a part, shift it and write it back until dotExportCommitChanges
// closes the change. Bodies turns the whole model into sorted text with a given height taken off,
// so a raised frame can be compared with the one first built.
class PartByPart : public ConnectedSteel {
protected:
    // "IPE300 0,0,3000 6000,0,3000; …", all joined by the rules
    void Build(const std::string& beams, bool isAllJoined = true) {
        // A model of its own for each frame, because Bodies and the counts of screws and joints
        // ask the whole store and would otherwise take in the frame before. The name is kept so
        // that a test can open the same model again.
        system.NewModel(name = "frame " + std::to_string(++frames));
        std::istringstream each(beams);
        for (std::string beam; std::getline(each >> std::ws, beam, ';');) {
            std::istringstream words(beam);
            std::string profile, start, end, depth;
            words >> profile >> start >> end;
            // The fourth word may be left out. The depth is then sent as Middle all the same, or a
            // Front or Behind of the beam before could stay in the dialog.
            if (!(words >> depth)) depth = "Middle";
            Play("action PartProperties\nset part_attrib position_depth " + depth + "\nset part_attrib profile " + profile +
                 "\npush part_attrib ok\naction CreateBeam\nkeyin " + start + "\nkeyin " + end + "\naction Interrupt");
            // Appended, not replaced: a test that builds several frames has to clear parts first,
            // or its places would point at ids of the last model.
            parts.push_back(models().db_last_object_id(DB_PART));
        }
        Play("action SelectAll\naction AutoConnection");
        // The line runs whatever isAllJoined says, as it stands left of the ||. With false its
        // result isn't looked at, for frames in which some pairs may get no connection.
        EXPECT_TRUE(vgRunScriptLine("push diaAutoConnection connect", nullptr) || !isAllJoined) << beams;
        Play("push diaAutoConnection close");
    }
    static void Move(const Ids_t& ids, int dx, int dy) {
        std::string selected = "objects";
        for (const int id : ids) selected += ' ' + std::to_string(id);
        Play(selected + "\naction MoveTranslate\nset Move dx " + std::to_string(dx) + "\nset Move dy " + std::to_string(dy));
        vgRunScriptLine("push Move dia_move_apply", nullptr);  // false where a connection can't be made for the moment
        Play("push Move dia_move_ok");
    }
    static std::vector<std::string> Bodies(double up = 0) {  // how long, and where, seen from that height
        std::vector<std::string> bodies;
        for (const int type : {DB_PART, DB_SCREW})
            for (const int id : Db().Ids(type)) {
                geometry::Extrema_c box;
                models().GetExtrema(id, 0, box);
                constexpr Vector_c noHalves{0.13, 0.13, 0.13};  // which the last digits would round up or down
                // With up = 200 a middle at height 3200 is listed as 3000, just as before the
                // frame was raised. As for the 0.13: 1650.4999 and 1650.5001 would be printed as
                // 1650 and 1651, but with it both become 1651.
                const Vector_c middle = (box.min + box.max) * 0.5 + noHalves - Vector_c{0, 0, up}, size = box.max - box.min + noHalves;
                bodies.push_back(tools::FormatText("%s %.0f %.0f %.0f at %.0f %.0f %.0f", models().GetDescription(id).c_str(), size.x,
                                                   size.y, size.z, middle.x, middle.y, middle.z));
            }
        // Bodies that are made anew may come in another order of ids, so the order is taken out
        // before lists are compared. Equal bodies stay separate lines, so a doubled or missing
        // bolt still shows.
        std::ranges::sort(bodies);
        return bodies;
    }

    enum Ends_e { BothEnds, LastEnd };
    // Reads the part and its two points by id, shifts the points and writes both back. It doesn't
    // commit: the caller does, after one part or after many, and that is where the tests differ.
    static void MoveByProgram(int id, const Vector_c& by, Ends_e ends = BothEnds) {
        dotContour_t points{};
        dotPart_t part{};
        part.head.object.id = id;
        EXPECT_EQ(dotExportSelectPart(&points, &part), 1);
        // The comparison gives 1 for LastEnd, so that just the second point is shifted and a
        // column gets longer while its foot stays. BothEnds starts at 0.
        for (int i = ends == LastEnd; i < 2; ++i) points.points.Set(i, points.points.Get(i) + by);
        EXPECT_EQ(dotExportModifyPart(&points, &part), 1);
    }

    std::string name;
    int frames = 0;
    Ids_t parts;
};

}  // namespace

TEST_F(PartByPart, EachConnectionComesBackWhenItsPartsMeetAgain) {
    const struct {
        const char* beams;
        // Places in parts, in the order in which they are moved: {2, 1, 0} begins with the beam
        // named last.
        std::vector<std::vector<size_t>> orders;
    } frames[] = {
        // Both beams share the bolts in the web of the column.
        {"HEA400 0,0,0 0,0,4000; IPE300 0,-3000,3000 0,0,3000; IPE300 0,0,3000 0,3000,3000",
         {{0, 1, 2}, {0, 2, 1}, {1, 0, 2}, {1, 2, 0}, {2, 1, 0}}},
        {"SHS80*4 0,0,0 0,0,4000; UPE100 0,-3000,3000 0,0,3000; UPE100 0,0,3000 0,3000,3000", {{0, 1, 2}, {1, 0, 2}, {2, 1, 0}}},
        // What is built in between may take the room of what has not come yet.
        {"HEB300 0,0,0 0,0,3000; HEB300 4000,0,0 4000,0,3000; IPE200 0,0,2800 4000,0,2800; IPE200 4000,0,2800 8000,0,2800; "
         "IPE200 4000,-3000,2800 4000,0,2800; IPE200 4000,3000,2800 4000,0,2800",
         {{4, 5, 2, 3, 0, 1}, {1, 0, 4, 2, 5, 3}}},
    };
    for (const auto& [beams, orders] : frames) {
        parts.clear();
        Build(beams);
        const std::vector<std::string> before = Bodies();
        // Moved as a whole first, there and back. That gives the bodies expected at the new place
        // and shows that the way back loses nothing, without which the orders below would have no
        // measure.
        Move(parts, 800, 300);
        const std::vector<std::string> moved = Bodies();
        Move(parts, -800, -300);
        ASSERT_EQ(Bodies(), before);
        for (const std::vector<size_t>& order : orders) {
            for (const size_t place : order) Move({parts[place]}, 800, 300);
            EXPECT_EQ(Bodies(), moved) << beams << testing::PrintToString(order);
            for (const int id : Db().Ids(DB_JOINT))
                EXPECT_EQ(models().GetJointStatus(id), 0) << model::objects::ReasonOfStatus(id) << beams << testing::PrintToString(order);
            for (const size_t place : order) {
                Move({parts[place]}, -800, -300);
                // The model is read again while some parts are back and others not. The ids in
                // parts must outlast that, as the next step selects by them.
                ASSERT_TRUE(system.SaveModel() && system.OpenModel(name));  // it is remembered with the model
            }
            EXPECT_EQ(Bodies(), before) << beams << testing::PrintToString(order);
        }
    }
}

// A program moves them in one commit. What joins a post below sees it as it will be, not as what holds it above has cut it before.
TEST_F(PartByPart, RailingsKeepTheirFeetWhenAProgramMovesThemUp) {
    const struct {
        const char *edge, *post, *rail;
    } railings[] = {{"HEA140", "SHS40*4", "CHS42.4*2.6"}, {"UPE140", "SHS40*4", "CHS42.4*2.6"}, {"HEA140", "CHS42.4*2.6", "CHS42.4*2.6"}};
    for (const auto& [edge, post, rail] : railings) {
        parts.clear();
        // The post ends at 4078.8, the rail's axis at 4100 less half its diameter of 42.4, so it
        // just touches the rail from below.
        Build(tools::FormatText("%s 0,0,2930 2000,0,2930; %s 0,0,4100 2000,0,4100; %s 1000,0,3000 1000,0,4078.8", edge, rail, post));
        const std::vector<std::string> before = Bodies();
        ASSERT_EQ(Db().Count(DB_SCREW), 1u) << edge << ' ' << post;
        int height = 0;
        // Heights above the first place, not steps: 1100 after 400 means another 700, and 700
        // after 1900 means 1200 down.
        for (const int to : {400, 1100, 1900, 700, 0, -3000}) {
            for (const int id : parts) MoveByProgram(id, {0, 0, double(to - height)});
            EXPECT_EQ(dotExportCommitChanges("storey"), 1);
            height = to;
            EXPECT_EQ(Bodies(to), before) << edge << ' ' << post << " at " << to;
        }
    }
}

// Each question lets the connections be built as the parts lie just then.
TEST_F(PartByPart, PurlinsStayBoltedWhenAProgramAsksBetweenItsMoves) {
    for (const std::vector<size_t>& order : std::vector<std::vector<size_t>>{{0, 1, 2, 3, 4}, {4, 3, 2, 1, 0}, {1, 3, 4, 0, 2}}) {
        parts.clear();
        Build(
            "IPE270 0,0,3800 0,6000,3800 Behind; IPE270 5000,0,3800 5000,6000,3800 Behind; "
            "IPE270 10000,0,3800 10000,6000,3800 Behind; IPE140 0,300,3800 5000,300,3800 Front; IPE140 5000,300,3800 10000,300,3800 Front");
        const std::vector<std::string> before = Bodies();
        // Two purlins with two ends each make four groups of bolts; on the middle beam each purlin
        // has its own.
        ASSERT_EQ(Db().Count(DB_SCREW), 4u);
        int height = 0;
        for (const int to : {200, 100, 700, 0, -3000}) {
            for (const size_t place : order) {
                Vector_c low, high;
                // Asked for its effect; the answer isn't compared. At this moment the parts
                // earlier in the order are already at the new height and the later ones aren't.
                EXPECT_EQ(dotExportGetPartExtrema(parts[place], &low, &high), 1);
                MoveByProgram(parts[place], {0, 0, double(to - height)});
            }
            EXPECT_EQ(dotExportCommitChanges("storey"), 1);
            height = to;
            EXPECT_EQ(Bodies(to), before) << testing::PrintToString(order) << " at " << to;
        }
    }
}

// Each question has the connection built, which is no reason to stop it.
TEST_F(PartByPart, AProgramMayChangeAPartOftenBeforeItCommits) {
    Build("HEA400 0,0,0 0,0,4000; IPE300 0,0,3000 3000,0,3000");
    const std::vector<std::string> before = Bodies();
    Vector_c low, high;
    for (int i = 0; i < 15; ++i) {
        MoveByProgram(parts[1], {0, 0, 10});
        EXPECT_EQ(dotExportGetPartExtrema(parts[1], &low, &high), 1);
    }
    // Fifteen steps of 10 have raised the beam by 150. The column follows last by the same 150, so
    // the two fit again at the commit.
    MoveByProgram(parts[0], {0, 0, 150});
    EXPECT_EQ(dotExportCommitChanges("many steps"), 1);
    EXPECT_EQ(Bodies(150), before);
}

// It may know nothing of what goes along, and raise that itself.
TEST_F(PartByPart, WhatHasGoneAlongStaysWhenAProgramThenMovesItByAsMuch) {
    const struct {
        const char* frame;
        size_t carriers;
        Ends_e ends;
    } frames[] = {{"IPE270 0,0,3800 0,6000,3800 Behind; IPE270 5000,0,3800 5000,6000,3800 Behind; IPE140 0,300,3800 5000,300,3800 Front", 2,
                   BothEnds},
                  {"HEA200 0,0,0 0,0,3800; HEA200 5000,0,0 5000,0,3800; IPE270 0,0,3800 5000,0,3800 Front", 2, LastEnd}};
    for (const auto& [frame, carriers, ends] : frames) {
        parts.clear();
        Build(frame);
        const auto height = [&] { return models().GetReferenceLine(parts.back()).front().z; };
        for (const int to : {200, 400}) {
            // The carriers alone go up by 200, and the part on them has to follow: to 4000 in the
            // first round.
            for (size_t i = 0; i < carriers; ++i) MoveByProgram(parts[i], {0, 0, 200}, ends);
            EXPECT_EQ(dotExportCommitChanges("carriers"), 1);
            EXPECT_NEAR(height(), 3800 + to, 0.1) << frame;
            // The program now asks for the same 200 for the part that has already gone along. It
            // has to stay at 4000, not go on to 4200.
            MoveByProgram(parts.back(), {0, 0, 200});
            EXPECT_EQ(dotExportCommitChanges("what lies on them"), 1);
            EXPECT_NEAR(height(), 3800 + to, 0.1) << frame;
        }
        // Carriers and load in one commit: from 4200 to 4400, not by twice the step to 4600.
        for (size_t i = 0; i < parts.size(); ++i) MoveByProgram(parts[i], {0, 0, 200}, i < carriers ? ends : BothEnds);
        EXPECT_EQ(dotExportCommitChanges("all"), 1);
        EXPECT_NEAR(height(), 4400, 0.1) << frame;
        for (const int id : Db().Ids(DB_JOINT)) EXPECT_EQ(model::objects::ReasonOfStatus(id), "") << frame;
    }
}

// Some joints can be made half way only, when the column has moved and its beam hasn't.
TEST_F(PartByPart, FramesAreAsBeforeWhenAProgramCommitsEachMove) {
    for (const char* const frame :
         {"HEA200 0,0,0 0,0,4000; HEA200 10000,0,0 10000,0,4000; IPE300 0,0,3900 5000,0,4900; IPE300 5000,0,4900 10000,0,3900",
          "HEA200 0,0,0 0,0,4000; HEA200 0,0,4000 0,0,8000; IPE270 0,0,3900 5000,0,3900; HEA200 5000,0,0 5000,0,8000"})
        for (const bool isReversed : {false, true}) {
            parts.clear();
            Build(frame, false);
            const std::vector<std::string> before = Bodies();
            if (isReversed) std::ranges::reverse(parts);
            int height = 0;
            for (const int to : {200, 1300, 0}) {
                for (const int id : parts) {
                    MoveByProgram(id, {0, 0, double(to - height)});
                    EXPECT_EQ(dotExportCommitChanges("one"), 1);
                }
                height = to;
                EXPECT_EQ(Bodies(to), before) << frame << " at " << to << (isReversed ? ", the last one first" : "");
            }
        }
}

// Each brace ends now at the column where its other end was.
TEST_F(PartByPart, GussetsComeToRestWhenAProgramMovesZigzagBracingAndMakesItsColumnsHigher) {
    Build(
        "HEB240 0,0,0 0,0,7000; HEB240 7500,0,0 7500,0,7000; HEB240 15000,0,0 15000,0,7000; IPE270 0,0,4865 7500,0,4865; "
        "IPE270 7500,0,4865 15000,0,4865; L90*90*9 7500,0,150 15000,0,4745; L90*90*9 15000,0,4745 7500,0,6880");
    // Places 0 to 2 are the columns: their tops go from 7000 to 9000, their feet stay.
    for (size_t i = 0; i < 3; ++i) MoveByProgram(parts[i], {0, 0, 2000}, LastEnd);
    // Places 5 and 6 are the braces. Shifted by one bay, the first runs from x 0 to 7500 instead
    // of from 7500 to 15000.
    for (size_t i = 5; i < 7; ++i) MoveByProgram(parts[i], {-7500, 0, 0});
    EXPECT_EQ(dotExportCommitChanges("next day"), 1);
    const std::string told = readFile(db_get_project_directory_name() + "/logs/failed_plugins_" + db_get_username() + ".qzr");
    EXPECT_EQ(std::ranges::count(told, '\n'), 2) << told;
    size_t failed = 0;
    for (const int id : Db().Ids(DB_JOINT)) failed += models().GetJointStatus(id) != 0;
    EXPECT_EQ(failed, 2u) << "of the bay that has no bracing now";
}
