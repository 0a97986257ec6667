// Tubes are spliced, welded and carry others, however they rise.

#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>

#include "corpa/objects/connections.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/nc/nc_translate.h"
#include "fenestra/drive.h"
#include "fenestra/frames.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "openapi/model/core_interface.h"
#include "plana/drawings.h"
#include "scenarios/connected_steel.h"

using model::store::Db;

// Declared by hand, so this signature has to keep matching the exported function. The pop mark
// test calls it to compare a program's NC files with those of the dialog.
VG_EXPORT int dotExportCreateNC(dotNCRecord_s*);  // as programs call it

namespace {

// The base constructor saves the values of the part dialogs before LieInTheMiddle changes one, so
// the base destructor puts this back as well. A test that sets the depth to Behind or Front leaves
// it so for the parts drawn next, until LieInTheMiddle is called again, by Draw or by the test
// itself.
class ConnectedTubes : public ConnectedSteel {
protected:
    ConnectedTubes() { LieInTheMiddle(); }

    // Returns the highest upper z among the boxes of the parts with this name. It starts from 0,
    // so a name that isn't found, or parts that lie wholly below 0, give 0 as well.
    static double TopOf(const std::string& name) {
        double top = 0;
        for (const int id : Db().Ids(DB_PART)) {
            geometry::Extrema_c box;
            if (Db().Get<db_part_s>(id)->name == name && models().GetExtrema(id, 0, box)) top = std::max(top, box.max.z);
        }
        return top;
    }

    // One call of Beams. The positions are points "x,y,z" parted by blanks, and two of them make
    // one part, so "0,0,0 0,0,900 500,0,0 500,0,900" draws two posts. An empty text draws nothing.
    // name and profile are bare pointers and have to outlive the struct.
    struct Drawn_s {
        const char *name, *profile;
        std::string positions;
    };
    // Starts a new model and draws the entries in their order. Tests count on that order when they
    // pick a part by its place in Db().Ids(DB_PART): with two chords in the first entry, 0 and 1
    // are the chords and 2 is the first part of the second entry.
    void Draw(const std::string& what, const std::vector<Drawn_s>& parts) {
        system.NewModel(what);
        LieInTheMiddle();
        for (const auto& [name, profile, positions] : parts) Beams(name, profile, positions);
    }
    // Counts different assembly ids over every part in the model, added plates included. A part
    // that is joined to nothing counts by itself, so a missing shop weld shows as a higher number.
    static size_t Assemblies() {
        std::set<int> found;
        for (const int id : Db().Ids(DB_PART)) found.insert(models().GetAssemblyOf(id));
        return found.size();
    }
    // A text to compare two models by. The multiset sorts the pieces, so the order in which they
    // were made doesn't matter, and equal pieces stay separate lines. Lengths are rounded to whole
    // millimetres; where a part lies and how its ends are cut doesn't show.
    static std::string Steel() {  // what is bought, and how many bolts
        std::multiset<std::string> pieces;
        size_t bolts = 0;
        for (const int id : Db().Ids(DB_PART))
            pieces.insert(tools::FormatText("%s %.0f\n", Db().Get<db_part_s>(id)->profile.c_str(), models().GetLength(id)));
        for (const int id : Db().Ids(DB_SCREW)) bolts += Db().Get<db_bolt_s>(id)->positions.size();
        std::string all = std::to_string(bolts) + " bolts\n";
        for (const std::string& piece : pieces) all += piece;
        return all;
    }
};

}  // namespace

TEST_F(ConnectedTubes, OfATrussEndAtItsChordsWhichReachOverAllThatIsWeldedThere) {
    const std::string posts = "2000,0,0 2000,0,1300 4000,0,0 4000,0,1300 6000,0,0 6000,0,1300",
                      falling = "2000,0,1300 4000,0,0 4000,0,1300 6000,0,0", ends = "0,0,0 2000,0,1300 6000,0,1300 8000,0,0";
    const struct {
        const char* what;
        std::vector<Drawn_s> parts;  // the second one is the top chord
        // Expected length of the part at index 1. With flat end diagonals the chord is 4000 from
        // node to node. They rise 1300 in 2000, so at its underside, 80 below the axis, their
        // outer edge lies 123 + 147 = 270 farther out: 4000 + 2 * 270 = 4540. At upright round
        // posts it is 4000 + 88.9. With a camber one end alone has a post: 2000 + 80.
        double top;
    } trusses[] = {{"flat end diagonals",
                    {{"CHORD", "SHS160*8", "0,0,0 8000,0,0"},
                     {"CHORD", "SHS160*8", "2000,0,1300 6000,0,1300"},
                     {"END", "SHS160*8", ends},
                     {"WEB", "SHS80*5", "2000,0,1300 4000,0,0 4000,0,0 6000,0,1300"}},
                    4540},
                   {"and posts",
                    {{"CHORD", "SHS160*8", "0,0,0 8000,0,0"},
                     {"CHORD", "SHS160*8", "2000,0,1300 6000,0,1300"},
                     {"END", "SHS160*8", ends},
                     {"POST", "SHS80*5", posts},
                     {"WEB", "SHS80*5", falling}},
                    4540},
                   {"round",
                    {{"CHORD", "CHS139.7*8", "0,0,0 8000,0,0"},
                     {"CHORD", "CHS139.7*8", "2000,0,1300 6000,0,1300"},
                     {"END", "CHS114.3*6.3", ends},
                     {"POST", "CHS76.1*5", posts},
                     {"WEB", "CHS76.1*5", falling}},
                    4425},
                   {"diagonals at round end posts",
                    {{"CHORD", "CHS139.7*8", "0,0,0 4000,0,0"},
                     {"CHORD", "CHS139.7*8", "0,0,1000 4000,0,1000"},
                     {"END", "CHS88.9*5", "0,0,0 0,0,1000 4000,0,0 4000,0,1000"},
                     {"WEB", "CHS60.3*4", "0,0,1000 2000,0,0 2000,0,0 4000,0,1000"}},
                    4089},
                   {"with cross beams that are wider than its posts",
                    {{"CHORD", "SHS120*6.3", "0,0,1100 4500,0,1100 0,0,0 4500,0,0"},
                     {"POST", "SHS70*5", "0,0,0 0,0,1100 4500,0,0 4500,0,1100"},
                     {"WEB", "SHS60*5", "0,0,1100 4500,0,0"},
                     {"CROSS", "SHS100*5", "0,0,0 0,2000,0 4500,0,0 4500,2000,0"}},
                    4600},
                   {"with cross beams on its top chord",
                    {{"CHORD", "SHS120*6.3", "0,0,0 4500,0,0 0,0,1100 4500,0,1100"},
                     {"POST", "SHS70*5", "0,0,0 0,0,1100 4500,0,0 4500,0,1100"},
                     {"WEB", "SHS60*5", "0,0,1100 4500,0,0"},
                     {"CROSS", "SHS100*5", "0,0,1100 0,2000,1100 4500,0,1100 4500,2000,1100"}},
                    4600},
                   {"with a camber",
                    {{"CHORD", "SHS160*8", "0,0,0 2000,0,10"},
                     {"CHORD", "SHS160*8", "0,0,1300 2000,0,1310"},
                     {"END", "SHS160*8", "0,0,0 0,0,1300"},
                     {"WEB", "SHS80*5", "0,0,1300 2000,0,10"}},
                    2080}};
    for (const auto& [what, parts, top] : trusses) {
        Draw(what, parts);
        // Taken before Connect, while the index follows from the drawing. In the case with wide
        // cross beams this is the chord at z 0, where they lie: half of their 100 is more than
        // half of the posts' 70, so 4500 + 2 * 50 = 4600.
        const int chord = Db().Ids(DB_PART).at(1);
        Connect();
        EXPECT_EQ(Components().size(), 1u) << what;
        EXPECT_EQ(Db().Count(DB_SCREW), 0u) << what;
        EXPECT_EQ(Assemblies(), 1u) << what;
        EXPECT_NEAR(models().GetLength(chord), top, 1) << what;
        EXPECT_EQ(Clashes(), "") << what;
    }
}

TEST_F(ConnectedTubes, OfATrussAreWeldedAtItsRidgeWhereAPostStandsUnderIt) {
    // The top chord comes in two pieces that meet at 2000,0,1300, where the middle post ends as
    // well, so three members share that node. They have to be joined there by welds alone.
    Draw("truss", {{"CHORD", "SHS100*5", "0,0,0 4000,0,0 0,0,800 2000,0,1300 2000,0,1300 4000,0,800"},
                   {"POST", "SHS60*4", "0,0,0 0,0,800 2000,0,0 2000,0,1300 4000,0,0 4000,0,800"},
                   {"WEB", "SHS50*4", "0,0,800 2000,0,0 2000,0,0 4000,0,800"}});
    Connect();
    // Called for the check inside it, that no component reports a reason. Which numbers were used
    // is left open here.
    Components();
    EXPECT_EQ(Db().Count(DB_SCREW), 0u);
    EXPECT_EQ(Assemblies(), 1u);
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, OfTheEndOfATrussHangOnAGussetOfTheColumnWhetherItsTopChordRisesOrNot) {
    // The top chord climbs by rise over 5000, so at the web's node at x 2500 it is half of that
    // higher: 6800 + 500 / 2 = 7050 for the steepest. The web has to be drawn to there, or it
    // would miss the chord.
    for (const int rise : {0, 250, 500}) {
        Draw(std::to_string(rise), {{"CHORD", "SHS140*6.3", tools::FormatText("0,0,6000 5000,0,6000 0,0,6800 5000,0,%d", 6800 + rise)},
                                    {"WEB", "SHS80*4", tools::FormatText("0,0,6800 2500,0,6000 2500,0,6000 2500,0,%d", 6800 + rise / 2)}});
        Columns("HEA240", 0, 6900, "0,0");
        Connect();
        // operator[] gives 0 for a number that isn't in the map, so a missing component fails here
        // as 0 against 1.
        EXPECT_EQ(Components()[11], 1) << rise;
        EXPECT_EQ(Clashes(), "") << rise;
    }
}

TEST_F(ConnectedTubes, OfATrussThatGetsThinnerChordsAreCutAsIfItHadBeenDrawnWithThem) {
    const auto drawWith = [&](const char* chord) {
        Draw(chord, {{"CHORD", chord, "0,0,0 8000,0,0 2000,0,1300 6000,0,1300"},
                     {"END", "SHS160*8", "0,0,0 2000,0,1300 6000,0,1300 8000,0,0"},
                     {"POST", "SHS80*5", "2000,0,0 2000,0,1300 6000,0,0 6000,0,1300"},
                     {"WEB", "SHS80*5", "2000,0,1300 4000,0,0 6000,0,1300 4000,0,0"}});
        Connect();
    };
    // The chords are changed after the truss was connected, so the members between them have to be
    // cut anew for walls that lie 10 nearer to the axis. The second drawing gives the steel that
    // this must arrive at.
    drawWith("SHS160*8");
    const Ids_t parts = Db().Ids(DB_PART);
    Play(
        tools::FormatText("objects %d %d\naction acmd_display_selected_object_dialog\nset part_attrib profile SHS140*8\n"
                          "push part_attrib modify",
                          parts[0], parts[1]));
    Components();
    const std::string changed = Steel();
    drawWith("SHS140*8");
    EXPECT_EQ(changed, Steel());
}

TEST_F(ConnectedTubes, OfATrussThatNoLorryCarriesPartWhereItsChordsAreSpliced) {
    std::string diagonals, ties;
    // Six bays of 3000, each with a rising and a falling diagonal. The one that rises from the
    // lower chord at 9000 to the upper one at 10500 passes the splice at 9300 and so holds on to
    // both halves.
    for (int x = 0; x < 18000; x += 3000)
        diagonals += tools::FormatText("%d,0,0 %d,0,1000 %d,0,1000 %d,0,0 ", x, x + 1500, x + 1500, x + 3000);
    for (int x = 750; x < 18000; x += 1500) ties += tools::FormatText("%d,0,1000 %d,0,1900 ", x, x);
    const std::string halves = "0,0,%d 9300,0,%d 9300,0,%d 18000,0,%d ", top = tools::FormatText(halves.c_str(), 1000, 1000, 1000, 1000);
    const Drawn_s web{"WEB", "SHS70*5", diagonals};
    const struct {
        const char* what;
        std::vector<Drawn_s> parts;
        size_t assemblies;
        // The diagonal over the splice leaves one weld to the site, and the rail, which changes
        // pieces at 8250 instead of 9300, brings a second one. Where the bottom chord goes
        // through, nothing is parted.
        int onSite;  // welds
    } trusses[] = {{"diagonal over the splice", {{"CHORD", "SHS120*6.3", top + tools::FormatText(halves.c_str(), 0, 0, 0, 0)}, web}, 2, 1},
                   {"and a rail",
                    {{"CHORD", "SHS120*6.3", top + tools::FormatText(halves.c_str(), 0, 0, 0, 0)},
                     web,
                     {"POST", "SHS50*4", ties},
                     {"RAIL", "SHS50*4", "750,0,1900 8250,0,1900 8250,0,1900 17250,0,1900"}},
                    2,
                    2},
                   {"bottom chord in one piece", {{"CHORD", "SHS120*6.3", top + "0,0,0 18000,0,0"}, web}, 1, 0}};
    const auto welded = [] { return std::ranges::count_if(Db().Ids(DB_WELDING), [](int id) { return !Db().Get<db_weld_s>(id)->shop; }); };
    for (const auto& [what, parts, assemblies, onSite] : trusses) {
        Draw(what, parts);
        Connect();
        // The first round sets the profile that the two top pieces already have, the second a
        // thicker wall. After either one the truss has to part as before, with the same number of
        // site welds.
        for (const char* chord : {"SHS120*6.3", "SHS120*8"}) {  // its connections are made anew
            Play(
                tools::FormatText("objects %d %d\naction acmd_display_selected_object_dialog\nset part_attrib profile %s\n"
                                  "push part_attrib modify",
                                  Db().Ids(DB_PART)[0], Db().Ids(DB_PART)[1], chord));
            EXPECT_EQ(Assemblies(), assemblies) << what << ' ' << chord;
            EXPECT_EQ(welded(), onSite) << what << ' ' << chord;
            // assemblyType is expected true where the truss stays one assembly, and false where
            // the bolts hold two of them together.
            for (const int id : Db().Ids(DB_SCREW)) EXPECT_EQ(Db().Get<db_bolt_s>(id)->assemblyType, assemblies == 1) << what;
        }
    }
}

TEST_F(ConnectedTubes, OfATrussReachTheirChordsAfterItsSpliceHasMovedBesideThem) {
    const auto draw = [&](const char* what, int splice) {
        Draw(what, {{"CHORD", "SHS100*5", tools::FormatText("0,0,0 6000,0,0 0,0,1000 %d,0,1000 %d,0,1000 6000,0,1000", splice, splice)},
                    {"WEB", "SHS60*4", "0,0,1000 1500,0,0 1500,0,1000 3000,0,0 4500,0,1000 3000,0,0 6000,0,1000 4500,0,0"}});
        Connect();
    };
    draw("drawn there", 4300);
    const std::string expected = Steel();
    draw("moved", 3300);
    for (const int chord : {Db().Ids(DB_PART)[1], Db().Ids(DB_PART)[2]}) {
        const auto& ends = *Db().Get<db_part_s>(chord);
        // Of the left piece the end lies at 3300, of the right piece the start; the first axis
        // point tells which. Both are moved to 4300, close to the node at 4500, before one commit
        // takes them together.
        const int end = models().GetAxisPoints(chord)[0].x == 3300 ? ends.start : ends.end;
        auto point = *Db().Get<db_point_s>(end);
        point.p.x = 4300;
        ASSERT_TRUE(models().db_update_Interface(point));
    }
    models().CommitChanges();
    Components();
    EXPECT_EQ(Steel(), expected);

    std::set<double> lengths;  // of a diagonal on the bottom chord, with a splice under it and without
    for (const char* chord : {"0,0,0 4800,0,0", "0,0,0 3370,0,0 3370,0,0 4800,0,0"}) {
        Draw(chord, {{"CHORD", "SHS150*8", "0,0,800 4800,0,800 " + std::string(chord)},
                     {"WEB", "SHS80*5", "0,0,800 1200,0,0 1200,0,800 2400,0,0 3600,0,800 4800,0,0 2400,0,800 3600,0,0"}});
        // The last part drawn, from 2400,0,800 to 3600,0,0. It is looked up before Connect, which
        // may add parts behind it. In the second drawing the bottom chord is broken at 3370, 230
        // beside the foot of this diagonal, and that must not change its length.
        const int diagonal = Db().Ids(DB_PART).back();
        Connect();
        Components();
        lengths.insert(std::round(models().GetLength(diagonal)));
    }
    EXPECT_EQ(lengths.size(), 1u);
}

// Moves a splice past members that sit on the chord, so that they change from the right piece to
// the left one. In the truss it goes from 8200 to 9700, past the vertical at 9000; in the other
// frame from 2700 to 3700, past the cross beam and the brace at 3000.
TEST_F(ConnectedTubes, GoOverToTheNextChordWhenASpliceMovesPastThem) {
    std::string verticals, diagonals;
    for (int x = 0; x <= 15000; x += 1500) {
        verticals += tools::FormatText("%d,0,0 %d,0,1100 ", x, x);
        if (x < 15000) diagonals += tools::FormatText("%d,0,1100 %d,0,0 ", x, x + 1500);
    }
    // %1$d takes the first argument each time, so one splice position fills every place in the
    // text, also when bottom and top are put together.
    const std::string bottom = "0,0,0 %1$d,0,0 %1$d,0,0 15000,0,0 ", top = "0,0,1100 %1$d,0,1100 %1$d,0,1100 15000,0,1100";
    const auto mark = [](int id) {
        model::store::Value_t value;
        return models().GetReportValue(id, "ASSEMBLY_POS", value) ? std::get<std::string>(value) : std::string();
    };
    const struct {
        const char* what;
        std::string chords;  // whose splice lies at that place
        int from, to;
        std::vector<Drawn_s> others;
    } frames[] = {
        {"truss", bottom + top, 8200, 9700, {{"VERTICAL", "SHS60*4", verticals}, {"DIAGONAL", "SHS50*4", diagonals}}},
        {"with a wind brace",
         "0,0,0 %1$d,0,0 %1$d,0,0 6000,0,0 0,2000,0 6000,2000,0",
         2700,
         3700,
         {{"CROSS", "SHS80*5", "0,0,0 0,2000,0 1500,0,0 1500,2000,0 3000,0,0 3000,2000,0 4500,0,0 4500,2000,0 6000,0,0 6000,2000,0"},
          {"BRACE", "L50*50*5", "3000,0,0 4500,2000,0"}}}};
    for (const auto& [what, chords, from, to, others] : frames) {
        const auto draw = [&](const char* when, int splice) {
            std::vector<Drawn_s> parts{{"CHORD", "SHS100*5", tools::FormatText(chords.c_str(), splice)}};
            parts.insert(parts.end(), others.begin(), others.end());
            Draw(std::string(what) + when, parts);
            Connect();
        };
        draw(" drawn so", to);
        const std::string expected = Steel();
        for (const bool isShortenedFirst : {false, true}) {
            draw(isShortenedFirst ? " shortened first" : " made longer first", from);
            Play("action NumberModified");
            std::map<int, std::string> marks;  // of the chords
            std::vector<int> ends;             // at the splice
            for (const int id : Db().Ids(DB_PART)) {
                const auto& part = *Db().Get<db_part_s>(id);
                if (part.name != "CHORD") continue;
                marks[id] = mark(id);
                // Fills ends in the order of the chords: for each splice first the end of the left
                // piece, then the start of the right one. Points that lie elsewhere are left out.
                for (const int end : {part.start, part.end})
                    if (Db().Get<db_point_s>(end)->p.x == from) ends.push_back(end);
            }
            // Neighbouring entries belong to one splice. As to lies beyond from, moving the left
            // end first makes that piece longer and lets both overlap; with the pair swapped the
            // right piece is shortened first and a gap opens. The loop does nothing when
            // isShortenedFirst is false.
            for (size_t i = 0; i + 1 < ends.size() && isShortenedFirst; i += 2) std::swap(ends[i], ends[i + 1]);
            for (const int end : ends) {
                auto point = *Db().Get<db_point_s>(end);
                point.p.x = to;
                ASSERT_TRUE(models().db_update_Interface(point));
                // Committing after every single point makes the model pass through the state
                // between, with 1500 of overlap or gap in the truss. The result must not depend on
                // that.
                models().CommitChanges();
            }
            Components();
            EXPECT_EQ(Steel(), expected) << what;
            Play("action NumberModified");
            // The pieces have other lengths now than when they were first numbered, and still each
            // must carry the mark it had.
            for (const auto& [id, before] : marks) EXPECT_EQ(mark(id), before) << what;
        }
    }
}

TEST_F(ConnectedTubes, OfATrussThatIsSplicedPartThoughItsHandRailIsInOnePiece) {
    std::string verticals, diagonals;
    for (int x = 0; x <= 18000; x += 3000) {
        verticals += tools::FormatText("%d,0,0 %d,0,1100 ", x, x);
        if (x < 18000) diagonals += tools::FormatText("%d,0,1100 %d,0,0 ", x, x + 3000);
    }
    // The rail lies at y 51.2, half of the verticals' 60 plus half of its own 42.4, so it touches
    // them from outside. It runs through for 18000 while the chords are broken at 9300, which
    // makes it the third assembly.
    Draw("truss", {{"CHORD", "SHS100*5", "0,0,0 9300,0,0 9300,0,0 18000,0,0 0,0,1100 9300,0,1100 9300,0,1100 18000,0,1100"},
                   {"VERTICAL", "SHS60*4", verticals},
                   {"DIAGONAL", "SHS50*4", diagonals},
                   {"HAND RAIL", "CHS42.4*3.2", "0,51.2,950 18000,51.2,950"}});
    system.TakeLog();
    Connect();
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "No lorry carries these rails: split them, and connect all again: HAND RAIL",
                        system.TakeLog());
    EXPECT_EQ(Assemblies(), 3u);
    for (const int id : Db().Ids(DB_SCREW)) EXPECT_FALSE(Db().Get<db_bolt_s>(id)->assemblyType);
}

TEST_F(ConnectedTubes, OfTwoPanelsOfARailingStayApart) {
    const std::string posts = "750,0,0 750,0,1235 2250,0,0 2250,0,1235 3750,0,0 3750,0,1235 5250,0,0 5250,0,1235";
    // The first panel ends at 2950 and the second begins 40 or 100 later, near enough to pass for
    // a splice. Two assemblies, and a first rail that keeps its 2950, show that they weren't taken
    // for one. Index 4 is that rail, after the four posts.
    for (const int gap : {40, 100}) {
        Draw(std::to_string(gap), {{"POST", "SHS50*4", posts},
                                   {"RAIL", "SHS50*4", tools::FormatText("0,0,1235 2950,0,1235 %d,0,1235 6000,0,1235", 2950 + gap)}});
        Connect();
        EXPECT_EQ(Assemblies(), 2u) << gap;
        EXPECT_NEAR(models().GetLength(Db().Ids(DB_PART)[4]), 2950, 0.1) << gap;
    }
}

TEST_F(ConnectedTubes, OfARailingThatEndFreeBesideColumnsStayAsLongAsTheyAre) {
    // Half of the 300 that both columns measure, so a rail from 150 to 4850 touches them. Touching
    // has to join them. With a gap of 50 nothing may, and the rail stays 5000 - 2 * 200 = 4600
    // long.
    constexpr double toFlange = 150;
    for (const char* const column : {"HEB300", "SHS300*10"})
        for (const int gap : {50, 0}) {
            Draw(tools::FormatText("%s %d", column, gap),
                 {{"COLUMN", column, "0,0,0 0,0,3000 5000,0,0 5000,0,3000"},
                  {"POST", "SHS50*4", "300,0,0 300,0,1075 2500,0,0 2500,0,1075 4700,0,0 4700,0,1075"},
                  {"RAIL", "SHS50*4", tools::FormatText("%g,0,1075 %g,0,1075", toFlange + gap, 5000 - toFlange - gap)}});
            Connect();
            const Ids_t parts = Db().Ids(DB_PART);
            const bool isJoined = !Db().Ids(DB_SCREW).empty() || !models().GetWelds(parts[0]).empty();
            EXPECT_EQ(isJoined, gap == 0) << column << ' ' << gap;
            if (!isJoined) {
                EXPECT_NEAR(models().GetLength(parts[5]), 5000 - 2 * (toFlange + gap), 0.1) << column;
            }
        }
}

TEST_F(ConnectedTubes, OfARailingEndFreeBeforeASteepRafter) {
    // The rail begins at x 300, level with the foot of the rafter. The rafter climbs 3700 in 2600,
    // so measured square to its axis the rail's end is 300 * 3700 / 4522 = 245 away. Still the
    // rafter must get no component.
    Draw("gallery under a roof", {{"RAFTER", "IPE300", "0,0,1000 2600,0,4700"},
                                  {"POST", "CHS42.4*3.2", "300,0,0 300,0,1000 1450,0,0 1450,0,1000"},
                                  {"RAIL", "CHS42.4*3.2", "300,0,1000 1450,0,1000"}});
    Connect();
    EXPECT_TRUE(models().GetComponents(Db().Ids(DB_PART).front()).empty());
    EXPECT_EQ(Db().Count(DB_WELDING), 2u);
}

TEST_F(ConnectedTubes, OfTwoRailingsThatEndBesideEachOtherStayApart) {  // that of a floor and that of its stair
    const std::string floor = "0,0,1000 2400,0,1000", posts = "200,0,0 200,0,1000 2300,0,0 2300,0,1000";
    const struct {
        const char* what;
        // At the corners the stair's rail begins 63 past the end of the floor's rail and 60 to the
        // side. The sloping one runs by at x 2470; at y 0 it is at 1000 - 1200 * 300 / 1800 = 800,
        // so it passes 70 away and 200 lower.
        std::string posts, stair;
    } railings[] = {{"corner", "", "2463,-60,1000 2463,-300,1000"},
                    {"corner of railings with posts", posts, "2463,-60,1000 2463,-300,1000"},
                    {"before the side of a sloping one", posts, "2470,300,1000 2470,-1500,-200"}};
    for (const auto& [what, posts, stair] : railings) {
        // The rails come before the posts, so parts[0] and parts[1] are rails whether the case has
        // posts or not.
        Draw(what, {{"RAIL", "CHS42.4*3.2", floor + ' ' + stair}});
        if (!posts.empty()) Beams("POST", "CHS42.4*3.2", posts);
        Connect();
        const Ids_t parts = Db().Ids(DB_PART);
        EXPECT_NE(models().GetAssemblyOf(parts[0]), models().GetAssemblyOf(parts[1])) << what;
        EXPECT_NEAR(models().GetLength(parts[0]), 2400, 0.1) << what;
        EXPECT_EQ(Db().Count(DB_WELDING), posts.empty() ? 0u : 2u) << what;
    }
}

TEST_F(ConnectedTubes, BetweenTwoColumnsComeAsOneFrame) {
    // The rails come in two pieces that meet at the middle post, on two levels. Post and rails
    // have to make one frame, the third assembly beside the two columns.
    Draw("window", {{"COLUMN", "HEA160", "0,0,0 0,0,3500 4000,0,0 4000,0,3500"},
                    {"POST", "SHS80*4", "2000,0,0 2000,0,3340"},
                    {"RAIL", "SHS80*4", "0,0,900 2000,0,900 2000,0,900 4000,0,900 0,0,2500 2000,0,2500 2000,0,2500 4000,0,2500"}});
    Connect();
    EXPECT_EQ(Assemblies(), 3u);
    EXPECT_EQ(Db().Count(DB_SCREW), 4u) << "a fin plate at the end of each rail";
}

TEST_F(ConnectedTubes, ThatBranchFromTheHeadOfATrunkAreWeldedAllAround) {
    const struct {
        const char *trunk, *branch;
        std::string branches;
        // A branch of 139.7 measures 439 around when it is cut square. Welds longer than 480 or
        // 500 therefore say that the slanted end is welded all around, though the branches meet at
        // one point.
        double around;
    } trees[] = {{"CHS323.9*10", "CHS139.7*6.3", "0,0,3000 1500,900,4900 0,0,3000 -1500,900,4900", 500},
                 {"CHS323.9*10", "CHS139.7*6.3", "0,0,3000 1500,0,4500 0,0,3000 -1500,0,4500", 500},
                 {"CHS323.9*10", "CHS139.7*6.3", "0,0,3000 1200,0,4200 0,0,3000 -800,900,3900 0,0,3000 -500,-1000,4500", 480},
                 {"CHS168.3*8", "CHS139.7*6.3", "0,0,3000 1000,600,4200 0,0,3000 -1000,600,4200", 500}};
    // Returns 1e9 when there are no welds, which would pass for long enough. In the loop the count
    // of welds is checked before it.
    const auto shortest = [] {
        double least = 1e9;
        for (const int id : Db().Ids(DB_WELDING)) {
            model::store::Value_t length;
            EXPECT_TRUE(models().GetReportValue(id, "LENGTH", length));
            least = std::min(least, std::get<double>(length));
        }
        return least;
    };
    for (const auto& [trunk, branch, branches, around] : trees) {
        Draw(branches, {{"TRUNK", trunk, "0,0,0 0,0,3000"}, {"BRANCH", branch, branches}});
        Connect();
        Components();
        EXPECT_EQ(Db().Count(DB_WELDING), Db().Count(DB_PART) - 1) << branches;
        EXPECT_GT(shortest(), around) << branches;
        EXPECT_EQ(Clashes(), "") << branches;
    }
    // Goes on with the last tree, which has two branches, so three welds are right afterwards. The
    // new branch comes to a node that is already cut and welded, and none of the three may lose a
    // part of its weld by that.
    Beams("LATE", "CHS139.7*6.3", "0,0,3000 0,-1500,4800");  // higher than the others
    Connect();
    Components();
    EXPECT_EQ(Db().Count(DB_WELDING), 3u);
    EXPECT_GT(shortest(), 500);
    Play("objects " + std::to_string(Db().Ids(DB_PART).back()) + "\naction DeleteSelected");
    Components();
    EXPECT_GT(shortest(), 500);
}

TEST_F(ConnectedTubes, ThatBraceADeckEndAtItsChordsNotTheseAtThem) {
    // Chords, cross beams and the wind brace meet in one corner. The brace has to be cut at the
    // chords; the other way round these would come out shorter than the 4000 they were drawn with.
    Draw("bridge", {{"CHORD", "CHS139.7*8", "0,0,600 4000,0,600 0,2600,600 4000,2600,600"},
                    {"CROSS", "HEA120", "0,0,613 0,2600,613 4000,0,613 4000,2600,613"},
                    {"WIND", "CHS60.3*4", "0,0,600 4000,2600,600"}});
    const Ids_t parts = Db().Ids(DB_PART);
    Connect();
    Components();
    for (const int chord : {parts[0], parts[1]}) EXPECT_NEAR(models().GetLength(chord), 4000, 0.1);
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, ThatGetLongerAtTheirFarEndLeaveTheGussetOfABraceAsItIs) {
    Beams("CHORD", "SHS120*6.3", "-60,0,0 6000,0,0 -60,2400,0 6000,2400,0");
    Beams("BRACE", "L60*60*6", "0,0,-20 1500,2400,-20");
    Connect();
    const Ids_t parts = Db().Ids(DB_PART);
    // Taken before the bearing is welded on and before the chord grows. A joint made differently
    // at the near end, for instance because of the bearing, would change this length.
    const double length = models().GetLength(parts[2]);
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");  // a bearing that is welded on afterwards
    Beams("BEARING", "PL20*300", "-35,0,-60 165,0,-60");
    db_weld_s weld;
    ASSERT_TRUE(models().CreateWeld(weld, parts[0], Db().Ids(DB_PART).back()));
    // Picking the chord's end at 6000 while the chord is selected limits the move to that end, so
    // dx 1000 makes the chord longer instead of shifting it.
    Play(
        tools::FormatText("view3d 0 0\nobjects %d\npick \"View_02 window_1\" 6000 0 0\naction MoveTranslate\npush Move dia_move_clear\n"
                          "set Move dx 1000\npush Move dia_move_apply\npush Move dia_move_ok\naction Interrupt",
                          parts[0]));
    EXPECT_NEAR(models().GetAxisPoints(parts[0]).back().x, 7000, 0.1);
    EXPECT_NEAR(models().GetLength(parts[2]), length, 0.1);
}

TEST_F(ConnectedTubes, OfARailingAreWeldedHoweverItRunsAndIsPieced) {
    const std::string posts = "0,0,0 0,0,1000 1500,0,0 1500,0,1000 3000,0,%d 3000,0,%d 4500,0,%d 4500,0,%d";
    const struct {
        const char *what, *post, *rail;
        // Added to foot and head of the third and the fourth post, so that they follow the rail.
        // On the stair this climbs from 1000 at x 2000 to 2562 at x 4500, which makes 625 more at
        // x 3000 and 1562 at x 4500.
        int third, last;  // how much higher these posts stand
        const char* rails;
    } railings[] = {{"of two pieces", "SHS50*4", "SHS50*4", 0, 0, "0,0,1000 2250,0,1000 2250,0,1000 4500,0,1000"},
                    {"of thick tubes, whose walls are flat between large corners", "SHS50*6.3", "SHS50*6.3", 0, 0, "0,0,1000 4500,0,1000"},
                    {"a round rail on square posts", "SHS50*4", "CHS48.3*3.2", 0, 0, "0,0,1000 4500,0,1000"},
                    {"of a ramp", "SHS50*4", "SHS50*4", -90, -180, "0,0,1000 1500,0,1000 1500,0,1000 4500,0,820"},
                    {"of a stair and its landing", "SHS50*4", "SHS50*4", 625, 1562, "0,0,1000 2000,0,1000 2000,0,1000 4500,0,2562"},
                    {"that bends over a post", "SHS50*4", "SHS50*4", 938, 1875, "1500,0,1000 4500,0,2875 0,0,1000 1500,0,1000"},
                    {"of round tubes there", "CHS48.3*3.2", "CHS48.3*3.2", 625, 1562, "0,0,1000 2000,0,1000 2000,0,1000 4500,0,2562"}};
    for (const auto& [what, post, rail, third, last, rails] : railings) {
        Draw(what, {{"POST", post, tools::FormatText(posts.c_str(), third, 1000 + third, last, 1000 + last)}, {"RAIL", rail, rails}});
        const size_t drawn = Db().Count(DB_PART);
        Connect();
        Components();
        EXPECT_EQ(Db().Count(DB_PART), drawn) << what << ": no plates";
        EXPECT_EQ(Assemblies(), 1u) << what;
        // The main part leads its assembly. For a railing this has to be the rail, though the
        // posts are drawn before it and are more in number.
        const int leader = models().GetMainPart(models().GetAssemblyOf(Db().Ids(DB_PART).front()));
        EXPECT_EQ(Db().Get<db_part_s>(leader)->name, "RAIL") << what << ": by which it is listed and drawn";
        EXPECT_EQ(Clashes(), "") << what;
    }
}

TEST_F(ConnectedTubes, OfALadderGoOnByAWeld) {
    std::string rungs;
    // Ten rungs from 300 to 5700. The rails are broken at 3000, between the rungs at 2700 and
    // 3300, and both splices have to be welds of the workshop: no bolts, one assembly.
    for (int z = 300; z < 6000; z += 600) rungs += tools::FormatText("0,0,%d 400,0,%d ", z, z);
    Draw("ladder", {{"RAIL", "SHS40*4", "0,0,0 0,0,3000 0,0,3000 0,0,6000 400,0,0 400,0,3000 400,0,3000 400,0,6000"},
                    {"RUNG", "CHS26.9*2.6", rungs}});
    Connect();
    EXPECT_EQ(Db().Count(DB_SCREW), 0u);
    EXPECT_EQ(Assemblies(), 1u);
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, AndChannelsAreMitredWhereTheFlightOfAStairGoesOnAsItsLanding) {
    for (const char* stringer : {"RHS200*100*8", "UPN200"}) {
        Draw(stringer, {{"STRINGER", stringer, "0,0,0 3000,0,1900 3000,0,1900 4200,0,1900"}});
        Connect();
        Components();
        EXPECT_EQ(Db().Count(DB_PART), 2u) << stringer << ": no plates";
        EXPECT_EQ(Assemblies(), 1u) << stringer;
        EXPECT_EQ(Clashes(), "") << stringer;
    }
}

TEST_F(ConnectedTubes, AreOneAssemblyWithTheirRailing) {
    std::string posts, trussPosts, diagonals, halves;
    for (const int x : {0, 4000, 7800, 8200, 12000, 16000}) halves += tools::FormatText("%d,0,0 %d,0,1300 ", x, x);
    for (const int y : {0, 1500})
        for (const int x : {60, 2000, 3940}) posts += tools::FormatText("%d,%d,0 %d,%d,1000 ", x, y, x, y);
    for (int x = 0; x <= 14000; x += 2000) trussPosts += tools::FormatText("%d,0,0 %d,0,1300 ", x, x);
    for (int x = 0; x < 14000; x += 2000) diagonals += tools::FormatText("%d,0,1300 %d,0,0 ", x, x + 2000);
    const struct {
        const char* what;
        // In the ramp the posts stand at z 0, the top of the stringers, whose axis lies 100 lower.
        // The rails of the trusses run at y 74.15 = 50 + 24.15, against the faces of the posts.
        std::vector<Drawn_s> parts;
        size_t assemblies = 1;
    } frames[] = {{"ramp",
                   {{"STRINGER", "RHS200*100*8", "0,0,-100 4000,0,-100 0,1500,-100 4000,1500,-100"},
                    {"CROSS", "RHS100*50*4", "60,0,-50 60,1500,-50 2000,0,-50 2000,1500,-50 3940,0,-50 3940,1500,-50"},
                    {"POST", "SHS50*4", posts},
                    {"RAIL", "SHS50*4", "60,0,1000 3940,0,1000 60,1500,1000 3940,1500,1000"}}},
                  {"truss of 14 m",
                   {{"CHORD", "SHS160*8", "0,0,0 14000,0,0 0,0,1300 14000,0,1300"},
                    {"POST", "SHS100*5", trussPosts},
                    {"WEB", "SHS80*5", diagonals},
                    {"RAIL", "CHS48.3*3.2", "-40,74.15,1000 14040,74.15,1000"}}},
                  {"two trusses that the site joins",
                   {{"CHORD", "SHS160*8", "0,0,0 8000,0,0 8000,0,0 16000,0,0 0,0,1300 8000,0,1300 8000,0,1300 16000,0,1300"},
                    {"POST", "SHS100*5", halves},
                    {"WEB", "SHS80*5", "0,0,1300 4000,0,0 16000,0,1300 12000,0,0"},
                    {"RAIL", "CHS48.3*3.2", "0,74.15,1000 8000,74.15,1000 8000,74.15,1000 16000,74.15,1000"}},
                   2}};
    for (const auto& [what, parts, assemblies] : frames) {
        Draw(what, parts);
        Connect();
        EXPECT_EQ(Assemblies(), assemblies) << what;
    }
}

TEST_F(ConnectedTubes, AndBeamsAreJoinedAsWhenTheyAreDrawnThereAfterTheirSupportHasMovedFar) {
    for (const char* chord : {"SHS160*8", "CHS168.3*8", "HEA200"})
        for (const char* beam : {"HEA120", "SHS100*5"}) {
            const auto drawAt = [&](int y) {
                const std::string at = "," + std::to_string(y) + ",600 ";
                Draw(std::string(chord) + ' ' + beam + at.substr(1, 4),
                     {{"CHORD", chord, "0,0,600 6000,0,600 0" + at + "6000" + at}, {"CROSS", beam, "3000,0,600 3000" + at}});
                Connect();
            };
            drawAt(2600);
            // Index 1 is the second chord. It is moved alone, by 900 from 2600 to 3500, and the
            // beam has to follow it and be joined as if drawn at that length.
            Play("objects " + std::to_string(Db().Ids(DB_PART).at(1)) +
                 "\naction MoveTranslate\npush Move dia_move_clear\nset Move dy 900\npush Move dia_move_apply\npush Move dia_move_ok");
            const std::string moved = Steel();
            drawAt(3500);
            EXPECT_EQ(moved, Steel()) << chord << ' ' << beam;
        }
}

TEST_F(ConnectedTubes, ThatTouchTheCornerOfAPostKeepTheirSawAnglesInTheirNCFiles) {
    Draw("truss", {{"CHORD", "SHS160*8", "0,0,0 6000,0,0 0,0,1300 6000,0,1300"},
                   {"POST", "SHS100*5", "2000,0,0 2000,0,1300 4000,0,0 4000,0,1300"},
                   {"WEB", "SHS80*5", "2000,0,1300 4000,0,0"}});
    Connect();
    Play("action NumberModified\naction SelectAll\naction CreateNCFiles\npush diaNCFilesDialog create\npush diaNCFilesDialog close");
    const std::string file = readFile(db_get_project_directory_name() + "/DSTV_Profiles/P_3.nc1");
    // The web runs 2000 along and 1300 down, so against a square cut its saw angle is atan(2000 /
    // 1300) = 56.976 degrees. It has to be in the file as it is, though the end of the web also
    // touches the corner of a post.
    EXPECT_NE(file.find(" 56.976"), file.npos) << file;
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, TheHandRailOfAStairGoesOnOverItsLowerPost) {
    // Stringer and rail rise alike, 2700 in 3500 and 1930 in 2500. The rail ends on the axes of
    // the posts, so the four components are the feet and the heads of the two posts.
    Beams("STRINGER", "RHS200*100*6", "0,0,100 3500,0,2800");
    Beams("POST", "CHS48.3*3.2", "500,0,590 500,0,1500 3000,0,2520 3000,0,3430");
    Beams("RAIL", "CHS48.3*3.2", "500,0,1500 3000,0,3430");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{146, 4}}));
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, MakeOneAssemblyOfALadderHoweverLongItIs) {
    std::string rungs;
    for (int x = 280; x < 16000; x += 2800) rungs += tools::FormatText("%d,0,100 %d,400,100 ", x, x);
    for (const char* rung : {"CHS26.9*2.6", "D20"}) {
        Draw(rung, {{"LADDER RAIL", "SHS40*4", "0,0,100 16100,0,100 0,400,100 16100,400,100"}, {"RUNG", rung, rungs}});
        Connect();
        EXPECT_EQ(Assemblies(), 1u) << rung;
    }
}

TEST_F(ConnectedTubes, OfAStairsRailingAreNoBracesThoughTheyRise) {
    const struct {
        // All but the diagonals fall about 2 in 3, as the stringer does, steep enough to pass for
        // braces. The one beside its posts lies at y 41 = 24.15 + 16.85 and touches them from
        // outside.
        const char *what, *rail, *positions;
    } kneeRails[] = {{"between its posts", "CHS33.7*2.6", "200,0,2347 1300,0,1613 1300,0,1613 2400,0,880"},
                     {"through its posts", "CHS33.7*2.6", "0,0,2480 2600,0,747"},
                     {"an angle between its posts", "L40*40*4", "200,0,2347 1300,0,1613 1300,0,1613 2400,0,880"},
                     {"that ends right behind them", "CHS33.7*2.6", "150,0,2380 2450,0,847"},
                     {"beside its posts", "CHS33.7*2.6", "0,41,2480 2600,41,747"},
                     {"a rod through its posts", "D16", "0,0,2480 2600,0,747"},
                     {"a rail right over the stringer", "CHS33.7*2.6", "200,0,2017 1300,0,1283 1300,0,1283 2400,0,550"},
                     {"diagonals", "CHS33.7*2.6", "200,0,2000 1300,0,1900 1300,0,1300 2400,0,1100"}};
    for (const char* stringer : {"UPN200", "RHS200*100*6"})
        for (const auto& [what, rail, positions] : kneeRails) {
            Draw(std::string(stringer) + ' ' + what,
                 {{"STRINGER", stringer, "0,0,1880 3000,0,-120"},
                  {"POST", "CHS48.3*3.2", "200,0,1867 200,0,2817 1300,0,1133 1300,0,2083 2400,0,400 2400,0,1350"},
                  {"HAND RAIL", "CHS48.3*3.2", "0,0,2950 2600,0,1217"},
                  {"KNEE RAIL", rail, positions}});
            const size_t drawn = Db().Count(DB_PART);
            Connect();
            Components();
            EXPECT_EQ(Db().Count(DB_PART), drawn) << stringer << ", " << what << ": no gussets";
            EXPECT_EQ(Assemblies(), 1u) << stringer << ", " << what;
            EXPECT_EQ(Clashes(), "") << stringer << ", " << what;
        }
}

TEST_F(ConnectedTubes, OfATrussInALongerBayAreNotSaidToStandApartWhereItsWebsLieALittleFartherFromEachOther) {
    // The chords end on the grid lines at 0 and 12000. With the magnetic option on they go along
    // when the second line is moved to 13500 further down, and the truss has to be stretched with
    // them.
    Play(
        "action SelectAll\naction CreateGrid\nset dia_grid_dialog chkbutMagnetic_1 1\nset dia_grid_dialog dia_grid_xcoord \"0 12000\"\n"
        "answer \"New coordinates\" 1\npush dia_grid_dialog grid_modify");
    LieInTheMiddle();
    Beams("CHORD", "SHS120*5", "0,0,4440 12000,0,4440 0,0,5940 12000,0,5940");
    std::string posts, diagonals;
    for (int x = 2000; x < 12000; x += 2000) {
        posts += tools::FormatText("%d,0,4440 %d,0,5940 ", x, x);
        diagonals += tools::FormatText("%d,0,5940 %d,0,4440 ", x <= 6000 ? x - 2000 : x + 2000, x);
    }
    Beams("POST", "SHS60*4", posts);
    Beams("DIAGONAL", "SHS60*4", diagonals);
    Connect();
    // The lambda below captures nothing and can use told because it is static. A static keeps its
    // text when the test runs again in the same process, hence the clear().
    static std::string told;
    told.clear();
    for (const char* line :
         {"set dia_grid_dialog dia_grid_xcoord \"0 13500\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"})
        EXPECT_TRUE(vgRunScriptLine(line, [](const char* text) { told += text; })) << line;
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "stand apart", told);
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, AKneeRailHasPlayInTheOpeningsOfItsPosts) {
    Draw("knee rail", {{"POST", "CHS48.3*3.2", "0,0,0 0,0,1100 1500,0,0 1500,0,1100"},
                       {"RAIL", "CHS48.3*3.2", "-100,0,1124 1600,0,1124"},
                       {"KNEE RAIL", "CHS33.7*2.6", "-100,0,600 1600,0,600"}});
    Connect();
    Play(
        "action NumberModified\naction CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create\npush "
        "diaNCFilesDialog close");
    std::istringstream file(readFile(db_get_project_directory_name() + "/DSTV_Profiles/P_1.nc1"));
    double low = 1e9, high = 0;
    bool isInside = false;
    for (std::string line; std::getline(file, line);) {
        // A line that doesn't begin with a blank opens a new block, so isInside holds for the
        // lines of the IK blocks, the inner contours, until another block begins.
        if (!line.starts_with(' ')) isInside = line.starts_with("IK");
        double x = 0;
        // Skips blanks and the letter v before the first number, which is x. sscanf doesn't count
        // what it skips, so 1 means that x was read; other lines are left out.
        if (!isInside || sscanf(line.c_str(), "%*[ v]%lf", &x) != 1) continue;
        low = std::min(low, x);
        high = std::max(high, x);
    }
    // The hole for the rail of 33.7 has to be between 34.7 and 35.8 long in x. Had no inner
    // contour been found, high - low would be negative and fail here.
    EXPECT_GT(high - low, 33.7 + 1);
    EXPECT_LT(high - low, 33.7 + 2.1);
    EXPECT_EQ(Clashes(), "");
}

// A machine cuts the walls square, whichever way the rail runs through them.
TEST_F(ConnectedTubes, ARailOfAStairGoesThroughThePostsAsTheyAreCut) {
    constexpr double diameter = 26.9, wall = 4, play = 2;
    for (const double slope : {0.0, 0.35, 0.68}) {
        const auto at = [slope](double y) { return tools::FormatText("0,%g,%g", y, 500 + slope * y); };
        Draw("stair " + std::to_string(slope),
             {{"POST", "SHS40*4", "0,0,0 0,0,1000"}, {"KNEE RAIL", "CHS26.9*2.6", at(-500) + ' ' + at(500)}});
        Connect();
        Play(
            "action NumberModified\naction CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create\n"
            "push diaNCFilesDialog close");
        ncPartFile_t file;
        ASSERT_TRUE(NcParsePartFile(readFile(db_get_project_directory_name() + "/DSTV_Profiles/P_1.nc1"), file));
        int openings = 0;
        for (const ncBlock_t& block : file.blocks) {
            if (block.code != "IK") continue;
            const auto [low, high] = std::ranges::minmax(block.lines, {}, &ncBlockLine_t::x);
            // A sloping rail needs more than its diameter: 26.9 * hypot(1, slope) for the oblique
            // section, and wall * slope more, as the rail goes on rising within the wall while the
            // hole is cut square. For 0.68 that is 32.53 + 2.72 = 35.25, so the hole has to be
            // between 36.25 and 38.25 long.
            const double needed = diameter * std::hypot(1, slope) + wall * slope;
            EXPECT_GT(high.x - low.x, needed + play / 2) << slope;
            EXPECT_LT(high.x - low.x, needed + play * 1.5) << slope;
            ++openings;
        }
        // One opening in each of the two walls that the rail passes. Without this the loop could
        // find no block and check nothing.
        EXPECT_EQ(openings, 2) << slope;
    }
}

TEST_F(ConnectedTubes, BelowALowPlatformAreBracedByGussets) {
    for (const auto& [edge, hasGussets] : {std::pair("IPE120", true), {"SHS80*4", false}}) {  // the other one is a frame for a machine
        Draw(edge, {{"EDGE", edge, hasGussets ? "0,0,1260 2000,0,1260" : "0,0,1200 2000,0,1200"},
                    {"ROD", "D16", hasGussets ? "0,0,0 2000,0,1200" : "0,0,100 2000,0,1000"}});
        Columns("SHS80*4", 0, 1200, "0,0 2000,0");
        Connect();
        const auto isGusset = [](int id) { return Db().Get<db_part_s>(id)->name == "GUSSET"; };
        EXPECT_EQ(std::ranges::count_if(Db().Ids(DB_PART), isGusset), hasGussets ? 2 : 0) << edge;
    }
}

// A lorry carries none of these towers as a whole.
TEST_F(ConnectedTubes, BraceTheLegsOfTowersByGussetsHoweverTheseLean) {
    const struct {
        // The legs lean 300 in 5000, so at 4800 they are 288 nearer to the middle: the single
        // brace ends on the axis of the right leg at 6000 - 288 = 5712. At 400 the left axis is at
        // 24, and the braces start at 25.
        const char *what, *leg, *brace, *legs, *beam, *braces;
    } towers[] = {
        {"K", "SHS180*8", "SHS100*5", "0,0,0 300,0,5000 6000,0,0 5700,0,5000", "300,0,4800 5700,0,4800",
         "25,0,400 3000,0,4800 5975,0,400 3000,0,4800"},
        {"round legs", "CHS168.3*8", "SHS100*5", "0,0,0 300,0,5000 6000,0,0 5700,0,5000", "300,0,4800 5700,0,4800",
         "25,0,400 3000,0,4800 5975,0,400 3000,0,4800"},
        {"single brace", "SHS180*8", "SHS100*5", "0,0,0 300,0,5000 6000,0,0 5700,0,5000", "300,0,4800 5700,0,4800", "25,0,400 5712,0,4800"},
        {"flat brace on round legs", "CHS168.3*8", "CHS88.9*5", "0,0,0 300,0,5000 6000,0,0 5700,0,5000", "300,0,4800 5700,0,4800",
         "25,0,400 5712,0,4800"},
        {"steep brace", "SHS180*8", "L100*100*10", "0,0,0 0,0,5500 1800,0,0 1800,0,5500", "0,0,5000 1800,0,5000", "0,0,400 1800,0,5000"},
        {"steep brace on H-sections", "HEB200", "L100*100*10", "0,0,0 0,0,5500 1500,0,0 1500,0,5500", "0,0,5000 1500,0,5000",
         "0,0,400 1500,0,5000"}};
    for (const auto& [what, leg, brace, legs, beam, braces] : towers) {
        Draw(what, {{"LEG", leg, legs}, {"BEAM", "IPE240", beam}, {"BRACE", brace, braces}});
        const size_t drawn = Db().Count(DB_PART);
        Connect();
        EXPECT_EQ(Components()[11], 2) << what;
        // As many assemblies as drawn parts: the gussets go with one of these, and no brace is
        // welded to a leg in the workshop.
        EXPECT_EQ(Assemblies(), drawn) << what << ": each comes alone";
        EXPECT_EQ(Clashes(), "") << what;
    }
}

TEST_F(ConnectedTubes, AreWeldedInBothHalvesOfAnUprightFrameThatTheSiteSplices) {
    Play("action SelectAll\naction CreateGrid\nset dia_grid_dialog dia_grid_zcoord \"0 21000\"\nanswer \"New coordinates\" 1");
    Play("push dia_grid_dialog grid_modify\npush dia_grid_dialog grid_close\naction FitWorkArea");
    Beams("UPRIGHT", "SHS120*5", "0,0,0 0,0,7000 1400,0,0 1400,0,7000 0,0,7000 0,0,14000 1400,0,7000 1400,0,14000");
    Beams("STRUT", "SHS60*4", "0,0,300 1400,0,300 0,0,2340 1400,0,2340 0,0,9000 1400,0,9000 0,0,11040 1400,0,11040");
    Beams("DIAGONAL", "SHS50*4", "0,0,420 1400,0,2220 0,0,9120 1400,0,10920");
    Connect();
    std::set<std::string> names;
    for (const int id : Db().Ids(DB_PART)) names.insert(Db().Get<db_part_s>(id)->name);
    EXPECT_EQ(names, (std::set<std::string>{"DIAGONAL", "SPLICE PLATE", "STRUT", "UPRIGHT"}));
    EXPECT_EQ(Db().Count(DB_SCREW), 2u) << "at the splices";
    EXPECT_EQ(Assemblies(), 2u);
}

TEST_F(ConnectedTubes, LoseTheirWeldToAGussetThatIsMadeByHand) {
    // The legs lean 165 in 2200, which puts their axes at 30 and 1470 at the height of 400, and at
    // 150 and 1350 at 2000: there the braces and the beam end.
    Draw("Trestle", {{"LEG", "SHS100*5", "0,0,0 165,0,2200 1500,0,0 1335,0,2200"},
                     {"BEAM", "SHS80*4", "150,0,2000 1350,0,2000"},
                     {"BRACE", "SHS60*4", "30,0,400 750,0,2000 1470,0,400 750,0,2000"}});
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{146, 6}})) << "a lorry carries it as a whole";
    const auto first = [](const char* name) {
        const auto parts = Db().Ids(DB_PART);
        return "obj#" + std::to_string(*std::ranges::find(parts, name, [](int id) { return Db().Get<db_part_s>(id)->name; }));
    };
    Play("action \"Joint 11\"");
    system.Run("acmd_create_joint", "", {first("LEG"), first("BRACE")});
    Play("action Interrupt");
    // The joint made by hand takes the place of one weld. Of the six components, two at the beam
    // and four at the braces, five are left; with all six the brace would be held twice at that
    // leg.
    EXPECT_EQ(Components(), (std::map<int, int>{{11, 1}, {146, 5}}));
}

TEST_F(ConnectedTubes, LieOnHeadsOfColumnsAndCarryBeamsThere) {
    const struct {
        const char *column, *beam;
        double height;
        size_t plates, bolts;
    } cases[] = {{"HEA200", "SHS100*5", 100, 2, 0}, {"IPE240", "RHS200*100*6", 200, 2, 0}, {"SHS150*5", "SHS100*5", 100, 2, 0},
                 {"SHS60*4", "SHS40*4", 40, 2, 0},  {"CHS168.3*5", "IPE300", 300, 2, 8},   {"SHS150*5", "HEA200", 190, 2, 8}};
    for (const auto& [column, beam, height, plates, bolts] : cases)
        for (const double beyond : {0.0, 150.0}) {  // drawn to the axes, or over them
            system.NewModel(std::string(column) + ' ' + beam + (beyond ? " beyond" : ""));
            LieInTheMiddle();
            // The columns end at the underside of the beam, whose axis is at 4000: at 3950 for a
            // beam 100 high, at 3905 for the HEA200, which is 190 high. The text begins with the
            // comma before y, so it can be put right behind x.
            const std::string top = tools::FormatText(",0,%g ", 4000 - height / 2);
            Beams("COLUMN", column, "0,0,0 0" + top + "3000,0,0 3000" + top);
            Beams("BEAM", beam, tools::FormatText("%g,0,4000 %g,0,4000", -beyond, 3000 + beyond));
            Connect();
            Components();  // expects no warnings
            size_t made = 0;
            for (const int group : Db().Ids(DB_SCREW)) made += Db().Get<db_bolt_s>(group)->positions.size();
            EXPECT_EQ(Db().Count(DB_PART) - 3, plates) << column << ' ' << beam << ' ' << beyond;
            EXPECT_EQ(made, bolts) << column << ' ' << beam << ' ' << beyond;
            EXPECT_EQ(Clashes(), "") << column << ' ' << beam << ' ' << beyond;
        }
}

TEST_F(ConnectedTubes, AreBoltedBesideThemselvesAtAColumnThatEndsWithThem) {
    const struct {
        const char *column, *beam, *end;
        double height;
        size_t bolts;
    } cases[] = {
        {"HEA300", "SHS100*5", "3000,0", 100, 8}, {"IPE240", "RHS200*100*6", "3000,0", 200, 8}, {"HEA200", "SHS60*4", "0,3000", 60, 4}};
    for (const auto& [column, beam, end, height, bolts] : cases) {
        system.NewModel(column);
        LieInTheMiddle();
        // The column reaches to the top of the beam: 3000 + 100 / 2 = 3050. to is x,y of the
        // second column, so the beam runs along x in the first two cases and along y in the third.
        const std::string to = end, top = tools::FormatText(",%g ", 3000 + height / 2);
        Beams("COLUMN", column, "0,0,0 0,0" + top + to + ",0 " + to + top);
        Beams("BEAM", beam, "0,0,3000 " + to + ",3000");
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{101, 2}})) << column;
        size_t made = 0;
        for (const int group : Db().Ids(DB_SCREW)) made += Db().Get<db_bolt_s>(group)->positions.size();
        EXPECT_EQ(made, bolts) << column;
        EXPECT_EQ(Clashes(), "") << column;
    }
}

TEST_F(ConnectedTubes, AreSplicedWhereverOneGoesOnAsTheOther) {
    const struct {
        const char *profile, *direction;
        std::vector<double> slopes;
    } lines[] = {{"SHS100*5", "level, in a plane that rises", {9, 9, 9, 9}},
                 {"CHS101.6*5", "askew", {9, 9, 9, 9}},
                 {"SHS100*5", "bent", {0, 5, 5, 5}},
                 {"SHS100*5", "over a ridge", {15, 15, -15, -15}}};
    for (const auto& [profile, direction, slopes] : lines) {
        system.NewModel(direction);
        LieInTheMiddle();
        double x = 0, z = 3000;
        std::string positions;
        for (const double slope : slopes) {
            // x is the run along the ground; the factors 0.8 and 0.6 turn it away from both axes
            // and keep its length, as 0.64 + 0.36 = 1. Each piece is 2500 long and at 9 degrees
            // runs 2469 and climbs 391.
            const double angle = slope * std::numbers::pi / 180;
            const std::string from = tools::FormatText("%.6f,%.6f,%.6f ", 0.8 * x, 0.6 * x, z);
            x += 2500 * std::cos(angle);
            z += 2500 * std::sin(angle);
            // from was formed before x and z moved on, so it repeats the end of the piece before
            // it to the last digit. The four pieces thus meet in three places, one component each.
            positions += from + tools::FormatText("%.6f,%.6f,%.6f ", 0.8 * x, 0.6 * x, z);
        }
        Beams("TUBE", profile, positions);
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{33, 3}})) << direction;
    }
}

TEST_F(ConnectedTubes, RaftersAreWeldedToTheHeadsOfTheirColumnsWhichReachToTheirTop) {
    for (const int rise : {0, 365, 1400}) {  // over 3 m
        system.NewModel("house " + std::to_string(rise));
        LieInTheMiddle();
        Columns("SHS80*4", 0, 3000, "0,0 6000,0 0,3000 6000,3000");
        Beams("EAVES", "SHS60*3.2", "0,0,3000 0,3000,3000 6000,0,3000 6000,3000,3000");
        // The %d stays in this text to be filled with y later, when rise is already written in. At
        // each y two rafters come from the eaves and end at the ridge.
        const std::string ridge = "3000,%d," + std::to_string(3000 + rise) + " ";
        std::string rafters;
        for (const int y : {0, 3000})
            rafters += tools::FormatText("0,%d,3000 ", y) + tools::FormatText(ridge.c_str(), y) + tools::FormatText("6000,%d,3000 ", y) +
                       tools::FormatText(ridge.c_str(), y);
        Beams("RAFTER", "SHS60*3.2", rafters);
        Connect();
        const std::map<int, int> made = Components();
        EXPECT_EQ(made.at(33), 2) << rise;
        EXPECT_EQ(Db().Count(DB_WELDING), 8u + 4u) << "of columns, and of splice plates";
        // The column has to reach the upper side of the rafter at its inner face, 40 from the
        // axis. That is 40 * tan(slope) above the rafter's axis at the column, plus 30 /
        // cos(slope) for half of its height. For 1400: 3000 + 33.1 + 18.7 = 3051.8; for 0 it is
        // 3030.
        const double slope = std::atan2(rise, 3000), top = 3000 + 30 / std::cos(slope) + 40 * std::tan(slope);
        EXPECT_NEAR(TopOf("COLUMN"), top, 0.1) << rise;
        EXPECT_EQ(Clashes(), "") << rise;
    }
}

TEST_F(ConnectedTubes, ThatMeetOnANarrowColumnAreCutAlongEachOther) {
    Columns("CHS114.3*5", 0, 4000, "3000,3000");
    // Three beams come from three sides to a column hardly wider than they are, 114.3 against
    // 88.9, so their ends would run into each other. One weld for each and no clash mean that they
    // give way to their neighbours.
    Beams("BEAM", "CHS88.9*4", "3000,3000,3000 6000,3000,3000 3000,3000,3000 3000,6000,3000 3000,3000,3000 0,3000,3000");
    Connect();
    EXPECT_EQ(Db().Count(DB_WELDING), 3u);
    Components();
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, FlatDiagonalsAreWeldedToTheirChords) {
    Beams("CHORD", "SHS100*5", "0,0,3000 6000,0,3000 0,0,3900 6000,0,3900");
    Beams("POST", "SHS60*4", "0,0,3000 0,0,3900 3000,0,3000 3000,0,3900 6000,0,3000 6000,0,3900");
    Beams("DIAGONAL", "SHS60*4", "0,0,3000 3000,0,3900 6000,0,3000 3000,0,3900");
    Connect();
    // Six ends of posts, the two lower ends of the diagonals, and one for both upper ends, which
    // meet at 3000,0,3900: nine. The welds count those two ends apart: 6 + 4 = 10.
    EXPECT_EQ(Components(), (std::map<int, int>{{146, 9}})) << "one for the two that come from both sides";
    EXPECT_EQ(Db().Count(DB_WELDING), 10u);
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, ThatLeanMoreOrLessHoldEqualStaysByEqualWelds) {
    Beams("BEAM", "HEA160", "0,5000,3000 6000,5000,3000");
    // The tubes lean by 5 and by 15 degrees. At 3000, the level of the stays, their axes are near
    // y 3237 and 2696, where the stays begin. One site weld for each stay is right in spite of the
    // different angles.
    Beams("TUBE", "SHS100*5", "1000,3500,0 1000,3224,3150 4000,3500,0 4000,2656,3150");
    Beams("STAY", "SHS80*4", "1000,3237.5,3000 1000,5000,3000 4000,2696.2,3000 4000,5000,3000");
    Connect();
    size_t onSite = 0;
    for (const int id : Db().Ids(DB_WELDING)) onSite += !Db().Get<db_weld_s>(id)->shop;
    EXPECT_EQ(onSite, 2u);
}

TEST_F(ConnectedTubes, CarryBeamsAndOtherTubesAlsoWhereTheyAreRound) {
    Beams("GIRDER", "CHS355.6*10", "3000,0,3000 3000,5000,3000");
    Beams("JOIST", "IPE160", "3000,1000,3000 6000,1000,3000 3000,2500,3000 6000,3100,3000");
    Beams("JOIST", "SHS100*5", "3000,4000,3000 6000,4000,3000 3000,4000,3000 0,4000,3200");
    Columns("CHS323.9*8", 0, 5000, "9000,0");
    Beams("BEAM", "SHS160*8", "9000,0,3000 12000,0,3000 9000,0,3000 9040,3000,3000");
    Connect();
    EXPECT_EQ(Db().Count(DB_SCREW), 2u);
    EXPECT_EQ(Db().Count(DB_WELDING), 6u);
    Components();
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, AndBeamsHoldAShortPieceAcrossThemOnce) {
    Beams("BEAM", "SHS80*5", "0,0,2560 2000,0,2560");
    Beams("BEAM", "IPE200", "0,3000,2560 2000,3000,2560");
    // With the depth at Front the pieces lie above their line, so 2600 and 2660 put them on top of
    // the beams: 2560 + 40 and 2560 + 100. Each crosses its beam in the middle with both ends
    // free, and still gets one weld or one bolt group, not two.
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("CLEAT", "L80*80*8", "1000,-100,2600 1000,100,2600 1000,2900,2660 1000,3100,2660");
    Connect();
    EXPECT_EQ(Db().Count(DB_WELDING), 1u);
    EXPECT_EQ(Db().Count(DB_SCREW), 1u);
}

TEST_F(ConnectedTubes, AsAPostAndItsArmComeAsOneThoughAPurlinLiesOnTheArm) {
    Beams("POST", "SHS100*5", "3000,3000,0 3000,3000,2600");
    Beams("ARM", "SHS80*5", "3000,3000,2560 3000,4500,2560");
    // The underside of the purlin is at 2600 = 2560 + 40, on the arm. It is the second assembly;
    // post and arm have to stay the first one whatever lies on them.
    Beams("PURLIN", "L60*60*6", "2900,4400,2630 3100,4400,2630");
    Connect();
    EXPECT_EQ(Assemblies(), 2u);
}

TEST_F(ConnectedTubes, HoldABeamThoughTheOneOnTheirOtherSideFindsNoWall) {
    Beams("GIRDER", "SHS150*8", "3000,0,3000 3000,5000,3000");
    Beams("JOIST", "IPE120", "3000,2500,3000 6000,2500,3000");
    // A tube of 200 finds no room on the wall of a girder of 150. Its component has to keep the
    // reason, while the joist that meets the same point from the other side is bolted all the
    // same.
    Beams("TOO WIDE", "SHS200*8", "3000,2500,3000 0,2500,3000");
    Play("action SelectAll\naction AutoConnection");
    EXPECT_FALSE(vgRunScriptLine("push diaAutoConnection connect", nullptr)) << "it is told";
    EXPECT_EQ(Db().Count(DB_SCREW), 1u);
    std::multiset<std::string> reasons;
    // Cut to 25 characters, the length of the text compared below, so the rest of the message may
    // change.
    for (const int id : Db().Ids(DB_JOINT)) reasons.insert(model::objects::ReasonOfStatus(id).substr(0, 25));
    EXPECT_EQ(reasons, (std::multiset<std::string>{"", "Where the two parts meet,"}));
}

TEST_F(ConnectedTubes, HoldThePostsOfARailingHoweverSteepTheStair) {
    for (const char* profile : {"CHS48.3*4", "SHS50*4"})
        for (const int rise : {1000, 2400, 3500}) {  // over 3 m
            system.NewModel(tools::FormatText("%s up %d", profile, rise));
            LieInTheMiddle();
            const int stringer = 1000, rail = stringer + 1100 + rise / 2;
            // The height of the stringer's upper side at x 1500. From the axis it is 100 square to
            // the slope, which measures 100 * hypot(1, rise / 3000.0) upright. For 2400: 800 +
            // 1200 + 128 = 2128. The 3000.0 keeps the division from dropping its fraction.
            const double foot = stringer - 200 + rise / 2 + 100 * std::hypot(1, rise / 3000.0);  // on its flange
            Beams("STRINGER", "UPE200", tools::FormatText("0,0,%d 3000,0,%d", stringer - 200, stringer - 200 + rise));
            Beams("RAIL", profile, tools::FormatText("0,0,%d 3000,0,%d", stringer + 1100, stringer + 1100 + rise));
            Beams("POST", profile, tools::FormatText("1500,0,%.2f 1500,0,%d", foot, rail));
            Play("action SelectAll\naction AutoConnection");
            vgRunScriptLine("push diaAutoConnection connect", nullptr);
            Play("push diaAutoConnection close");
            const int post = Db().Ids(DB_PART).back();
            std::set<int> held;
            for (const int id : Db().Ids(DB_WELDING))
                for (const int part : models().GetConnection(id).parts) held.insert(part);
            EXPECT_TRUE(held.contains(post)) << profile << " up " << rise;
            EXPECT_EQ(Db().Count(DB_SCREW), 1u) << "on the stringer, " << profile << " up " << rise;
        }
}

TEST_F(ConnectedTubes, PostsOfOpenSectionsStandOnThemAndUnderThemByPlates) {
    Beams("RAIL", "SHS150*6.3", "0,0,3000 6000,0,3000");
    // Heads and feet are drawn to the faces of the rails: 3000 - 75 = 2925 and 3000 + 75 = 3075 at
    // the square one. The underside of the round one is at 2915.85, and its post ends at 2915,
    // just short of it.
    Columns("HEA120", 0, 2925, "1000,0 5000,0");
    Columns("IPE160", 3075, 4500, "3000,0");
    Beams("RAIL", "CHS168.3*8", "0,3000,3000 6000,3000,3000");
    Columns("HEA120", 0, 2915, "3000,3000");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{146, 4}}));
    EXPECT_EQ(Db().Count(DB_WELDING), 7u);
    EXPECT_EQ(Db().Count(DB_SCREW), 1u) << "a fin plate on the round one";
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, ThatAreClosedAndGalvanisedAreNamedUntilTheyHaveAHole) {
    const auto numbered = [] {
        Play("action NumberModified");
        return std::string(daf_getstatusbartext("main_frame", "status_text_1"));
    };
    Beams("CHORD", "SHS100*5", "0,0,3000 6000,0,3000 0,2500,3000 6000,2500,3000");
    // The finish set here goes to the posts drawn next, so the model has chords without it, one
    // post with HDG and a painted one. The warning has to name the HDG one alone, and just after
    // Connect, when the welds have closed its ends.
    Play("action PartProperties\nset part_attrib finish HDG\npush part_attrib ok");
    Beams("POST", "SHS80*5", "3000,0,3000 3000,2500,3000");
    Play("action PartProperties\nset part_attrib finish painted\npush part_attrib ok");
    Beams("POST", "SHS60*5", "4500,0,3000 4500,2500,3000");
    EXPECT_EQ(numbered(), "Numbering finished.");
    Connect();
    const std::string told = numbered();
    constexpr char warning[] = "Closed tubes that burst in the zinc bath without vent holes: P\\2";
    EXPECT_TRUE(told.starts_with(std::string("Numbering finished. ") + warning)) << told;
    EXPECT_PRED_FORMAT2(testing::IsSubstring, warning, readFile(db_get_project_directory_name() + "/numberingresults.txt"));
    Play("action BoltProperties\nset screw_attrib sp_disty 0\npush screw_attrib ok");
    // The bolts are put at z 3040, the upper wall of the post: 3000 + 80 / 2. Their holes count as
    // vents, so the warning has to vanish; lifted by 500 below, they are clear of the tube and it
    // comes back.
    Play("action CreateBolts\npick \"View_01 window_1\" 3000 1250 3040\npick \"View_01 window_1\" 0 0 0 2\nkeyin 3000,150,3040");
    Play("keyin 3000,2350,3040\naction Interrupt");
    ASSERT_EQ(Db().Count(DB_SCREW), 1u);
    EXPECT_EQ(numbered().find("zinc"), std::string::npos);
    models().MoveObjects(Db().Ids(DB_SCREW), {0, 0, 500});
    EXPECT_NE(numbered().find("zinc"), std::string::npos) << "they are above it";

    system.NewModel("girder");  // an assembly hangs in the bath as a whole
    LieInTheMiddle();
    Play("action PartProperties\nset part_attrib finish HDG\npush part_attrib ok");
    Beams("CHORD", "HEA120", "0,0,0 6000,0,0 0,0,900 6000,0,900");
    // The posts have no finish of their own here. They are still named, as they are welded between
    // chords that have HDG.
    Play("action PartProperties\nset part_attrib finish \"\"\npush part_attrib ok");
    Beams("POST", "SHS60*4", "1000,0,0 1000,0,900 3000,0,0 3000,0,900 5000,0,0 5000,0,900");
    Connect();
    EXPECT_NE(numbered().find("zinc"), std::string::npos);
}

TEST_F(ConnectedTubes, KeepTheirVentsAtTheirEndsInAnotherBay) {
    // Types new distances for the grid lines and answers the question about them with 1. With the
    // magnetic option on, a part whose end lies on a line is stretched when the line moves, which
    // is how the brace gets longer.
    const auto type = [](const char* bays) {
        Play(
            tools::FormatText("action SelectAll\naction CreateGrid\nset dia_grid_dialog dia_grid_xcoord \"%s\"\n"
                              "set dia_grid_dialog chkbutMagnetic_1 1\nanswer \"New coordinates\" 1\n"
                              "push dia_grid_dialog grid_modify\npush dia_grid_dialog grid_close\naction UnselectAll",
                              bays));
    };
    type("0 3000");
    Beams("BRACE", "SHS60*4", "0,0,0 3000,2000,0");
    const int brace = Db().Ids(DB_PART)[0];
    // The brace is hypot(3000, 2000) = 3605.55 long. Two holes 3205.55 apart, the first 200 from
    // the start, leave 200 at the other end as well.
    Play(
        "action BoltProperties\nset screw_attrib sp_distx 3205.55\nset screw_attrib sp_disty 0\nset screw_attrib sp_dx1 200\n"
        "push screw_attrib ok\naction CreateBolts\npick \"View_01 window_1\" 1500 1000 30\npick \"View_01 window_1\" 0 0 0 2\n"
        "keyin 0,0,30\nkeyin 3000,2000,30\naction Interrupt");
    const auto fromEnds = [brace] {
        const std::vector<Vector_c> axis = models().GetAxisPoints(brace);
        std::string told;
        for (const auto& hole : models().GetBoltPositions(Db().Ids(DB_SCREW).at(0)))
            told += tools::FormatText("%.0f %.0f ", geometry::Distance(hole.at, axis.front()), geometry::Distance(hole.at, axis.back()));
        return told;
    };
    const std::string before = fromEnds();
    // Each hole gives its distance from the start and from the end of the axis. The holes are 30
    // above it, so hypot(200, 30) = 202 and hypot(3405.55, 30) = 3406. In a bay of 4000 the brace
    // is 4472 long and 4272 takes the place of 3406, while 202 stays.
    EXPECT_EQ(before, "202 3406 3406 202 ");
    type("0 4000");
    EXPECT_EQ(fromEnds(), "202 4272 4272 202 ");
    type("0 3000");
    EXPECT_EQ(fromEnds(), before);

    system.NewModel("over more bays");  // a hole beside the second line, and chords that meet before the third one
    LieInTheMiddle();
    type("0 3*3000");
    Beams("RAIL", "SHS60*4", "0,0,0 9000,0,0 0,500,0 5700,500,0 5700,500,0 9000,500,0");
    Beams("POST", "SHS60*4", "0,500,0 0,500,900 3000,500,0 3000,500,900 6000,500,0 6000,500,900 9000,500,0 9000,500,900");
    Play(
        "action BoltProperties\nset screw_attrib sp_distx 0\nset screw_attrib sp_dx1 0\npush screw_attrib ok\naction CreateBolts\n"
        "pick \"View_01 window_1\" 1500 0 30\npick \"View_01 window_1\" 0 0 0 2\nkeyin 3100,0,30\nkeyin 3200,0,30\naction Interrupt");
    // The lines go from 0, 3000, 6000, 9000 to 0, 3500, 7000, 10500. The hole at 3100, 100 past
    // the second line, has to come to 3600; the chords that meet at 5700, 300 before the third
    // line, to 6700.
    type("0 3*3500");
    EXPECT_NEAR(models().GetBoltPositions(Db().Ids(DB_SCREW).at(0)).at(0).at.x, 3600, 0.1);
    EXPECT_NEAR(models().GetAxisPoints(Db().Ids(DB_PART)[1]).back().x, 6700, 0.1);
    EXPECT_NEAR(models().GetAxisPoints(Db().Ids(DB_PART)[2]).front().x, 6700, 0.1);
}

TEST_F(ConnectedTubes, KeepTheirVentsAtTheirEndsWhereTheirChordMovesAway) {
    Beams("CHORD", "SHS100*5", "0,0,0 3000,0,0 0,1200,0 3000,1200,0");
    Beams("POST", "SHS60*4", "1500,0,0 1500,1200,0");
    Connect();
    Play(
        "action BoltProperties\nset screw_attrib sp_distx 0\nset screw_attrib sp_disty 0\nset screw_attrib sp_dx1 0\n"
        "push screw_attrib ok\naction CreateBolts\npick \"View_01 window_1\" 1500 600 30\npick \"View_01 window_1\" 0 0 0 2\n"
        "keyin 1500,1100,30\nkeyin 1500,1000,30\naction Interrupt");
    // The hole lies at y 1100, 100 before the axis of the second chord. When that goes from 1200
    // to 1500 the post follows it, and the hole has to stay 100 from that end: 1400.
    ASSERT_TRUE(models().MoveObjects({Db().Ids(DB_PART)[1]}, {0, 300, 0}) && models().CommitChanges());
    EXPECT_NEAR(models().GetBoltPositions(Db().Ids(DB_SCREW).at(0)).at(0).at.y, 1400, 0.1);
}

TEST_F(ConnectedTubes, ThatAreLoweredShortenThePostsUnderThem) {
    for (const char* profile : {"HEB160", "SHS80*5", "CHS76.1*5"}) {
        Draw(profile, {{"CHORD", "SHS160*8", "0,0,3000 6000,0,3000"}, {"POST", profile, "2000,0,0 2000,0,2920"}});
        Connect();
        const int post = Db().Ids(DB_PART)[1];
        const double length = models().GetLength(post);
        // The post is drawn up to the underside of the chord, 3000 - 80 = 2920. The chord is
        // lowered alone, so the post has to become 300 shorter or it would stand in the chord.
        ASSERT_TRUE(models().MoveObjects({Db().Ids(DB_PART)[0]}, {0, 0, -300}) && models().CommitChanges());
        EXPECT_NEAR(models().GetLength(post), length - 300, 0.1) << profile;
        EXPECT_EQ(Clashes(), "") << profile;
    }
}

TEST_F(ConnectedTubes, ThatAreSplicedOverAPostAreNotSaidToBeLooseBesideIt) {
    // The pieces of the chord meet at 3000 while the post stands at 2000. Index 2 is the post;
    // moved by 1000 it comes right under the splice, at the very end of both pieces.
    Draw("splice", {{"CHORD", "SHS160*8", "0,0,3000 3000,0,3000 3000,0,3000 6000,0,3000"}, {"POST", "HEB160", "2000,0,0 2000,0,2920"}});
    Connect();
    vgRunScriptLine(("objects " + std::to_string(Db().Ids(DB_PART)[2])).c_str(), nullptr);
    models().MoveObjects({Db().Ids(DB_PART)[2]}, {1000, 0, 0});
    models().CommitChanges();
    // Called after the move, so that told holds what the second AutoConnection says. One message
    // about the end of the other part has to do; the post must not be listed as unconnected
    // besides.
    system.TakeLog();
    Play("action SelectAll\naction AutoConnection");
    vgRunScriptLine("push diaAutoConnection connect", nullptr);
    const std::string told = system.TakeLog();
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "points at the very end of the other one", told);
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "Not connected, though", told);
}

TEST_F(ConnectedTubes, ThatTheirBoltsMissAreNamedAtOnce) {
    Beams("RAIL", "SHS60*4", "0,0,0 3000,0,0 0,500,0 3000,500,0");
    // Both rails are picked, but the bolts are keyed in at y 0, on the first one. The second rail,
    // 500 away, gets no hole and has to be named in the status bar with its id.
    Play(
        "action BoltProperties\nset screw_attrib sp_distx 0\nset screw_attrib sp_disty 0\npush screw_attrib ok\naction CreateBolts\n"
        "pick \"View_01 window_1\" 1500 0 30\npick \"View_01 window_1\" 1500 500 30\npick \"View_01 window_1\" 0 0 0 2\n"
        "keyin 1000,0,30\nkeyin 1100,0,30");
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, tools::FormatText("RAIL %d", Db().Ids(DB_PART)[1]), told);
}

TEST_F(ConnectedTubes, LoseTheirWeldAndItsCutWhereTheyCanBeWeldedNoMore) {
    Beams("CHORD", "SHS80*4", "3000,0,3000 3000,4000,3000");
    Beams("TIE", "SHS60*4", "3000,2000,3000 6000,2000,3000");
    const int tie = models().db_last_object_id(DB_PART);
    Connect();
    // Moves the tie up or down and returns its extent in x. Applying the move isn't put through
    // Play, which would expect it to succeed.
    const auto lengthAfterMoveBy = [tie](int up) {
        Play("objects " + std::to_string(tie) + "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz " + std::to_string(up));
        vgRunScriptLine("push Move dia_move_apply", nullptr);  // false where the joint can't be made
        Play("push Move dia_move_ok");
        geometry::Extrema_c box;
        return models().GetExtrema(tie, 0, box) ? box.max.x - box.min.x : 0;
    };
    // Raised by 35 the tie reaches from 3005 to 3065, past the chord's top at 3040, and can't be
    // welded to its wall. It gets back the 3000 it was drawn with. Lowered again it ends at the
    // wall, 40 from the axis: 2960, with its one weld.
    EXPECT_NEAR(lengthAfterMoveBy(35), 3000, 0.1);
    EXPECT_EQ(Db().Count(DB_WELDING), 0u);
    EXPECT_NEAR(lengthAfterMoveBy(-35), 2960, 0.1);
    EXPECT_EQ(Db().Count(DB_WELDING), 1u);
}

TEST_F(ConnectedTubes, ShallowBracesGetNCFilesWithoutAWarning) {
    Beams("CHORD", "SHS120*5", "0,0,0 6000,0,0");
    Beams("BRACE", "SHS60*4", "1000,0,0 3000,0,1000");
    Connect();
    for (const char* line : {"action NumberModified", "action SelectAll", "action CreateNCFiles", "push diaNCFilesDialog create"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
}

TEST_F(ConnectedTubes, GetTheSamePopMarksFromTheDialogAndFromAProgram) {
    Beams("CHORD", "SHS120*5", "0,0,0 6000,0,0");
    Beams("POST", "SHS60*4", "2000,0,0 2000,0,1000");
    Connect();
    const std::string create = "action CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create\n",
                      close = "push diaNCFilesDialog close";
    Play("action CreateNCFiles\ncell diaNCFilesDialog tableNCFileSettings 1 \"Pop marks\" 1\n" + close);
    Play("action NumberModified\n" + create + close);
    const std::string file = db_get_project_directory_name() + "/DSTV_Profiles/P_1.nc1", made = readFile(file);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "\nBO\n", made);
    // The order that a program gives: zeroed but for the list type and the name of the settings.
    // The export has to write the same file as the dialog did, pop marks included.
    dotNCRecord_s order{};
    order.listType = -1;
    dotWrite(order.settings, "DSTV files");
    EXPECT_EQ(dotExportCreateNC(&order), 1);
    EXPECT_EQ(readFile(file), made);

    *diaGetNcFilesRecord() = {};  // as when the model is opened again
    EXPECT_EQ(dotExportCreateNC(&order), 1);
    EXPECT_EQ(readFile(file), made);
    // Runs the dialog once more after its record was reset and must still get the same file. The
    // record is reset again at the end, so that later tests don't find what this one left in it.
    Play(create + close);
    EXPECT_EQ(readFile(file), made);
    *diaGetNcFilesRecord() = {};
}

TEST_F(ConnectedTubes, ThatOverlapOnAChordAreWeldedWhereOneGetsAtThem) {
    Beams("CHORD", "SHS140*6.3", "0,0,0 6000,0,0");
    Beams("BRACE", "SHS120*5", "3000,0,0 1500,0,1500 3000,0,0 4500,0,1500");
    Connect();
    std::vector<double> lengths;
    for (const int id : Db().Ids(DB_WELDING)) {
        model::store::Value_t length;
        if (models().GetReportValue(id, "LENGTH", length)) lengths.push_back(std::get<double>(length));
    }
    // The shorter weld comes first, whichever brace was cut. A brace of 120 at 45 degrees has an
    // outline of 120 / sin(45) = 170 by 120 on the chord, so welded all around it gets 580. The
    // one that is cut along it has 400.
    std::ranges::sort(lengths);
    ASSERT_EQ(lengths.size(), 2u);
    EXPECT_NEAR(lengths[0], 140 + 120 + 140, 20) << "cut off along the other one; corners are round";
    EXPECT_NEAR(lengths[1], 2 * (170 + 120), 20);
}

TEST_F(ConnectedTubes, OfEqualTrussesAreEqualWhicheverWayTheseWereDrawn) {
    std::vector<int> lower;
    for (const std::string y : {"0", "3000"}) {
        const bool isTurned = y != "0";
        // The second truss is the first one turned round: x becomes 9000 - x, so the node at 1000
        // lies at 8000. Its upper chord is drawn first, and its diagonals are drawn from the other
        // end.
        const auto place = [&](int x, int z) { return std::to_string(isTurned ? 9000 - x : x) + ',' + y + ',' + std::to_string(z) + ' '; };
        Beams("CHORD", "SHS120*5", place(0, isTurned ? 1500 : 0) + place(9000, isTurned ? 1500 : 0));
        Beams("CHORD", "SHS120*5", place(0, isTurned ? 0 : 1500) + place(9000, isTurned ? 0 : 1500));
        const Ids_t all = Db().Ids(DB_PART);
        // The lower chord is drawn last in the turned truss and last but one in the other.
        lower.push_back(all.at(all.size() - (isTurned ? 1 : 2)));
        std::vector<std::pair<int, int>> nodes{{1000, 2500}, {4000, 2500}, {4000, 5500}, {7200, 5500}, {7200, 8600}};
        if (isTurned) std::ranges::reverse(nodes);
        std::string diagonals;
        for (const auto& [low, high] : nodes) diagonals += isTurned ? place(high, 1500) + place(low, 0) : place(low, 0) + place(high, 1500);
        Beams("DIAGONAL", "SHS70*4", diagonals);
    }
    Connect();
    for (const int chord : lower) EXPECT_EQ(models().GetMainPart(models().GetAssemblyOf(chord)), chord) << "the lower chord leads";
    // With pop marks the chords carry the places of their diagonals, so the NC run asks to number
    // the parts again, and numbering_run agrees. Both lower chords have to get one mark, as one is
    // the other turned round.
    Play(
        "action NumberModified\naction SelectAll\naction CreateNCFiles\ncell diaNCFilesDialog tableNCFileSettings 1 \"Pop marks\" 1\n"
        "push diaNCFilesDialog create\npush run_numbering_selected numbering_run");
    const auto markOf = [](int part) { return drawings::Drawings_i::Get()->GetPositionText(part, 2); };
    EXPECT_EQ(markOf(lower.at(0)), markOf(lower.at(1)));
    // Turns the setting off again, so that tests after this one don't find it on.
    Play("push diaNCFilesDialog create\ncell diaNCFilesDialog tableNCFileSettings 1 \"Pop marks\" 0\npush diaNCFilesDialog close");
}

TEST_F(ConnectedTubes, CrossBeamsThatComeLaterStayWholeBesideThinBracing) {
    LieInTheMiddle();
    Beams("CHORD", "SHS120*6.3", "0,0,0 4000,0,0 0,2200,0 4000,2200,0 0,0,1200 4000,0,1200 0,2200,1200 4000,2200,1200");
    for (const char* x : {"0", "2000", "4000"})
        for (const char* y : {",0", ",2200"}) Beams("POST", "SHS80*5", std::string(x) + y + ",0 " + x + y + ",1200");
    Beams("BRACE", "SHS50*5", "0,0,0 2000,2200,0 2000,2200,0 4000,0,0");
    Connect();
    // The cross beams come to nodes that already hold the thin braces. They have to stay whole and
    // get one mark, so the braces have to give way when Connect runs again.
    Beams("CROSS", "SHS100*5", "0,0,0 0,2200,0 2000,0,0 2000,2200,0 4000,0,0 4000,2200,0");
    Connect();
    Play("action NumberModified");
    std::set<std::string> marks;
    std::multiset<long> ends;  // of the chords
    for (const int id : model::store::Db().Ids(DB_PART)) {
        const std::string name = model::store::Db().Get<db_part_s>(id)->name;
        geometry::Extrema_c box;
        if (name == "CROSS") marks.insert(drawings::Drawings_i::Get()->GetPositionText(id, 2));
        if (name == "CHORD" && models().GetExtrema(id, 0, box)) ends.insert(std::lround(box.min.x));
    }
    EXPECT_EQ(marks.size(), 1u) << "none is notched for them";
    // The lower chords reach over the cross beams, half of 100, the upper ones over the posts,
    // half of 80. The axes begin at x 0, so the boxes begin at -50 and -40.
    EXPECT_EQ(ends, (std::multiset<long>{-50, -50, -40, -40})) << "the lower ones reach over the cross beams";
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, ThatGoOnAStepHigherAreNamed) {
    // The second piece lies 150 higher than the first, less than their height of 200, so the ends
    // touch without going on as one. The pair named LAP is 210 apart for a width of 200 and
    // doesn't touch.
    Beams("BEAM", "SHS200*8", "0,0,3000 3000,0,3000 3000,0,3150 6000,0,3150");
    Beams("LAP", "SHS200*8", "0,3000,3000 3000,3000,3000 3000,3210,3000 6000,3210,3000");  // side by side, as purlins
    Columns("HEA300", 0, 6000, "0,6000");
    Beams("EDGE", "IPE300", "0,6000,3000 3000,6000,3000");
    LieInTheMiddle();
    Beams("POST", "CHS48.3*3.2", "300,6000,3000 300,6000,4100 2000,6000,3000 2000,6000,4100");
    Beams("FREE", "CHS48.3*3.2", "215,6000,4100 2300,6000,4100");  // 70 mm beside the column
    system.TakeLog();
    Connect();
    const std::string log = system.TakeLog();
    EXPECT_NE(log.find("No connection is known for how these stand on others"), log.npos) << log;
    for (const char* name : {"LAP", "FREE"}) EXPECT_EQ(log.find(name), log.npos) << log;
}

TEST_F(ConnectedTubes, ThatAreEqualGetEqualPopMarksAndWhoseDifferIsToldBeforeTheyAreNumbered) {
    Beams("CHORD", "SHS120*5", "0,0,0 6000,0,0 0,3000,0 6000,3000,0 0,6000,0 6000,6000,0");
    const Ids_t chords = Db().Ids(DB_PART);
    // The posts stand at 2000, 4000 and 3300 on chords of 6000. Seen from its other end the second
    // is at 2000 like the first; the third would be at 2700 and stays different. Without pop marks
    // this doesn't count, and the three chords share one mark.
    Beams("POST", "SHS60*4", "2000,0,0 2000,0,1000 4000,3000,0 4000,3000,1000 3300,6000,0 3300,6000,1000");
    Connect();
    const auto marks = [&chords] {
        std::string all;
        for (const int id : chords) all += drawings::Drawings_i::Get()->GetPositionText(id, 2) + ' ';
        return all;
    };
    Play("action NumberModified");
    EXPECT_EQ(marks(), "P\\1 P\\1 P\\1 ");
    Play(
        "action SelectAll\naction CreateNCFiles\ncell diaNCFilesDialog tableNCFileSettings 1 \"Pop marks\" 1\npush diaNCFilesDialog "
        "create");
    // Reads the question before it is answered. It has to say which mark is split and into how
    // many numbers; the push after it then numbers the parts.
    const std::string question = fenestra::drive::Dump("run_numbering_selected");
    EXPECT_NE(question.find("P\\1 (3 parts get 2 numbers)"), question.npos) << question;
    Play("push run_numbering_selected numbering_run");
    EXPECT_EQ(marks(), "P\\1 P\\1 P\\3 ") << "the first two are one piece, turned round";
    Play("push diaNCFilesDialog create\ncell diaNCFilesDialog tableNCFileSettings 1 \"Pop marks\" 0\npush diaNCFilesDialog close");
}

TEST_F(ConnectedTubes, AreScribedOntoMirroredGirdersWhoseChordsKeepOneMark) {
    for (const int way : {1, -1}) {  // from the trestle between them
        // With way 1 the girder runs from 6010 to 12140, with -1 from 5990 to -140, its mirror
        // image. The diagonals of the second are drawn backwards, so in both girders they go from
        // left to right.
        const auto place = [&](int x, int z) { return tools::FormatText("%d,0,%d ", 6000 + way * x, z); };
        Beams("CHORD", "HEA180", place(10, 0) + place(6140, 0));
        Beams("CHORD", "HEA160", place(10, 2500) + place(6140, 2500));
        Beams("POST", "SHS80*5", place(80, 0) + place(80, 2500) + place(3000, 0) + place(3000, 2500) + place(6000, 0) + place(6000, 2500));
        const std::string near = place(80, 2500) + place(3000, 0), far = place(3000, 0) + place(6000, 2500);
        Beams("DIAGONAL", "SHS70*5", way > 0 ? near + far : place(6000, 2500) + place(3000, 0) + place(3000, 0) + place(80, 2500));
    }
    Connect();
    Play(
        "action NumberModified\naction SelectAll\naction CreateNCFiles\ncell diaNCFilesDialog tableNCFileSettings 1 Scribing Yes\n"
        "push diaNCFilesDialog create");
    // An empty dump means that no question about new numbers came up: the chords of both girders
    // keep the mark they share, also with scribing on.
    EXPECT_EQ(fenestra::drive::Dump("run_numbering_selected"), "");
    Play("cell diaNCFilesDialog tableNCFileSettings 1 Scribing No\npush diaNCFilesDialog close");
}

TEST_F(ConnectedTubes, AreScribedByTheOutsideOfTheirWallAlone) {
    Beams("CHORD", "SHS120*5", "0,0,0 4000,0,0");
    Beams("POST", "SHS80*5", "2000,0,0 2000,0,1000");
    Connect();
    Play(
        "action NumberModified\naction SelectAll\naction CreateNCFiles\ncell diaNCFilesDialog tableNCFileSettings 1 Scribing Yes\n"
        "push diaNCFilesDialog create\ncell diaNCFilesDialog tableNCFileSettings 1 Scribing No\npush diaNCFilesDialog close");
    const std::string file = readFile(db_get_project_directory_name() + "/DSTV_Profiles/P_1.nc1");
    // There has to be a KO block at all, else find and rfind would agree on npos. Equal places
    // then mean a single one, without a second contour for the inside of the post's wall.
    ASSERT_NE(file.find("\nKO"), file.npos);
    EXPECT_EQ(file.find("\nKO"), file.rfind("\nKO")) << file;
}

TEST_F(ConnectedTubes, AreWeldedInTheLastNodeOfATrussThoughTheChordEndsThere) {
    // The lower chord begins at y 1500, exactly where both diagonals come together, so on one side
    // of the node there is no chord. Still each diagonal has to be welded at both ends, four welds
    // in all.
    Beams("CHORD", "SHS100*5", "0,0,4000 0,9000,4000 0,1500,2800 0,7500,2800");
    Beams("DIAGONAL", "CHS60.3*5", "0,150,4000 0,1500,2800 0,1500,2800 0,3000,4000");
    Connect();
    EXPECT_EQ(Db().Count(DB_SCREW), 0u);
    EXPECT_EQ(Db().Count(DB_WELDING), 4u);
    EXPECT_EQ(Components().begin()->first, 146);
}

TEST_F(ConnectedTubes, OfARailingThatEndOverTheMiddleOfAPostLieOnIt) {
    const struct {
        const char *post, *rail;
        int height;  // of the rail's axis, over posts of 1 m
        // How far the rail has to reach beyond the axis of the first post, to which it was drawn:
        // half of the post's width, 40 / 2 or 42.4 / 2, whether the rail lies on the posts, has
        // its axis at their heads or its top level with them.
        double reach;
    } railings[] = {{"SHS40*4", "SHS40*4", 1020, 20},
                    {"SHS40*4", "SHS60*4", 1000, 20},
                    {"SHS40*4", "SHS40*4", 980, 20},  // the posts reach up to its top
                    {"SHS40*4", "CHS48.3*3.2", 1000, 20},
                    {"CHS42.4*2.6", "CHS48.3*3.2", 1000, 21.2}};
    for (const auto& [post, rail, height, reach] : railings) {
        system.NewModel(std::string(rail) + " on " + post + " at " + std::to_string(height));
        LieInTheMiddle();
        Beams("POST", post, "0,0,0 0,0,1000 1200,0,0 1200,0,1000 2400,0,0 2400,0,1000 2400,1200,0 2400,1200,1000");
        Beams("RAIL", rail, tools::FormatText("0,0,%d 2400,0,%d 2400,0,%d 2400,1200,%d", height, height, height, height));
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{33, 1}, {146, 4}})) << rail << " on " << post;
        geometry::Extrema_c box;
        ASSERT_TRUE(models().GetExtrema(Db().Ids(DB_PART)[4], 0, box));
        EXPECT_NEAR(box.min.x, -reach, 0.1) << rail << " on " << post;
        EXPECT_EQ(Clashes(), "") << rail << " on " << post;
    }
}

TEST_F(ConnectedTubes, OfARailingCoverThePostUnderTheirMitreOnAllSides) {
    constexpr double radius = 24.15, wall = 3.2;
    for (const int rise : {0, 600, -600}) {
        Draw("Second rail rises by " + std::to_string(rise),
             {{"POST", "CHS48.3*3.2", "0,0,0 0,0,1200"},
              {"RAIL", "CHS48.3*3.2", "0,0,1200 1000,0,1200 0,0,1200 0,1000," + std::to_string(1200 + rise)}});
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{33, 1}, {146, 1}})) << rise;
        const std::vector<int> parts = Db().Ids(DB_PART);
        for (int angle = 0; angle < 360; angle += 15) {  // solids of round tubes have flats
            const double turn = angle * std::numbers::pi / 180;
            // A plumb line through the middle of the post's wall, 24.15 - 1.6 = 22.55 from its
            // axis, between z 1000 and 2000. It is tried at 24 angles around the post.
            const Vector_c place = Vector_c{std::cos(turn), std::sin(turn), 0} * (radius - wall / 2), high{0, 0, 2000}, low{0, 0, 1000};
            double top = 0, bottom = 2000;
            for (const int part : parts) {
                std::vector<Vector_c> met;
                models().IntersectLine(part, place + low, place + high, met);
                // Of the post, index 0, the highest point counts, of the rails the lowest. Both
                // have to agree within 5, so there is neither a gap under the mitre nor a rail
                // inside the post. A line that meets nothing leaves top at 0 or bottom at 2000 and
                // fails.
                for (const Vector_c& p : met) part == parts[0] ? top = std::max(top, p.z) : bottom = std::min(bottom, p.z);
            }
            EXPECT_NEAR(bottom, top, 5) << rise << ", at " << angle << " degrees";
        }
        EXPECT_EQ(Clashes(), "") << rise;
    }
}

TEST_F(ConnectedTubes, AndOtherRailsAreWeldedSquarelyToTheirReturnBends) {
    for (const char* const profile : {"CHS48.3*3.2", "SHS40*4", "L50*50*5"})
        for (const int radius : {300, 60}) {
            const std::string what = profile + (" " + std::to_string(radius)), lower = std::to_string(1200 - 2 * radius);
            Draw(what, {{"RAIL", profile, "-1000,0,1200 0,0,1200 -1000,0," + lower + " 0,0," + lower}});
            // The bend takes its profile from the dialog, where Draw has set that of the rails. It
            // goes from the end of the upper rail over a point radius farther out to the end of
            // the lower one: half a circle, pi * 300 = 942 long for the larger radius.
            Play("action CreateCurvedBeam");
            Type(tools::FormatText("0,0,1200 %d,0,%d 0,0,%s", radius, 1200 - radius, lower.c_str()));
            Connect();
            EXPECT_EQ(Components(), (std::map<int, int>{{33, 2}})) << what;
            const std::vector<int> parts = Db().Ids(DB_PART);
            ASSERT_EQ(parts.size(), 3u) << what << ": no plates";
            EXPECT_EQ(models().GetWelds(parts[2]).size(), 2u) << what;
            for (const int rail : {parts[0], parts[1]}) EXPECT_NEAR(models().GetLength(rail), 1000, 0.1) << what;
            EXPECT_NEAR(models().GetLength(parts[2]), std::numbers::pi * radius, 1) << what;
            EXPECT_EQ(Clashes(), "") << what;
        }
}

TEST_F(ConnectedTubes, OfARailingThatWereDrawnTooShortMeetOverTheirPost) {
    const struct {
        // In the first two cases each rail stops 12 or 20 before the corner at 1200,0; in the
        // third a gap of 30 lies over the middle of the post. They have to be run on until they
        // meet, and be welded to the post as well.
        const char *post, *rail, *rails;
    } railings[] = {{"CHS42.4*3.2", "CHS42.4*3.2", "0,0,1021 1188,0,1021 1200,12,1021 1200,1200,1021"},
                    {"CHS42.4*3.2", "CHS42.4*3.2", "0,0,1021 1180,0,1021 1200,20,1021 1200,1200,1021"},
                    {"HEA100", "SHS50*5", "0,0,1025 1185,0,1025 1215,0,1025 2400,0,1025"}};
    for (int number = 0; const auto& [post, rail, rails] : railings) {
        system.NewModel("Railing " + std::to_string(++number));
        LieInTheMiddle();
        Beams("POST", post, "1200,0,0 1200,0,1000");
        const int middle = models().db_last_object_id(DB_PART);
        Beams("RAIL", rail, rails);
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{33, 1}, {146, 1}})) << rails;
        EXPECT_FALSE(models().GetWelds(middle).empty()) << rails;
        EXPECT_EQ(Clashes(), "") << rails;
    }
}

TEST_F(ConnectedTubes, ThatALorryCanCarryLeaveTheWorkshopAsOneAssembly) {
    const struct {
        const char *what, *profile, *posts, *rails;
        // The axes of gate and posts are 80 apart for a width of 60, so 20 stay free: two posts
        // and the leaf make three. The frame of a building gives eight, its columns and rails. The
        // rest come as one each.
        size_t assemblies;
    } frames[] = {
        {"railing", "CHS48.3*3.2", "0,0,0 0,0,1050 1200,0,0 1200,0,1050 2400,0,0 2400,0,1050",
         "0,0,1050 2400,0,1050 0,0,500 1200,0,500 1200,0,500 2400,0,500", 1},
        {"railing of a piece for each bay", "CHS48.3*3.2", "0,0,0 0,0,1000 1500,0,0 1500,0,1000 3000,0,0 3000,0,1000",
         "0,0,1024 1500,0,1024 1500,0,1024 3000,0,1024", 1},
        {"door", "SHS60*4", "0,1000,100 0,1000,3100 0,5000,100 0,5000,3100",
         "0,1000,130 0,5000,130 0,1000,1600 0,5000,1600 0,1000,3070 0,5000,3070", 1},
        {"door whose stiles stand past its rails", "SHS60*4", "1000,0,60 1000,0,3160 5000,0,60 5000,0,3160",
         "1000,0,210 5000,0,210 1000,0,3010 5000,0,3010 1000,0,2100 5000,0,2100", 1},
        {"leaf that no lorry carries", "SHS80*4", "40,0,40 40,0,4960 3960,0,40 3960,0,4960",
         "40,0,40 3960,0,40 40,0,2500 3960,0,2500 40,0,4960 3960,0,4960", 1},
        {"gate that hangs 20 mm beside its posts", "SHS60*4",
         "0,0,0 0,0,2200 80,0,100 80,0,2000 2000,0,130 2000,0,1970 2080,0,0 2080,0,2200", "80,0,130 2000,0,130 80,0,1970 2000,0,1970", 3},
        {"frame of a building", "SHS80*4", "0,0,0 0,0,3100 4000,0,0 4000,0,3100 0,4000,0 0,4000,3100 4000,4000,0 4000,4000,3100",
         "0,0,2800 4000,0,2800 4000,0,2800 4000,4000,2800 4000,4000,2800 0,4000,2800 0,4000,2800 0,0,2800", 8}};
    for (const auto& [what, profile, posts, rails, assemblies] : frames) {
        system.NewModel(what);
        LieInTheMiddle();
        Beams("POST", profile, posts);
        Beams("RAIL", profile, rails);
        Connect();
        std::set<int> found;
        for (const int id : Db().Ids(DB_PART)) found.insert(models().GetAssemblyOf(id));
        EXPECT_EQ(found.size(), assemblies) << what;
        EXPECT_EQ(Clashes(), "") << what;
    }
}

TEST_F(ConnectedTubes, BraceATowerThatALorryCarriesByWeldsAndColumnsOfABuildingByGussets) {
    const struct {
        const char *what, *legs, *beam, *beams, *braces;
        // The two towers come as one and their braces are welded, without a component 11. The bay
        // of a building comes as two legs, beam and brace, four pieces, and there 11 is expected
        // twice.
        size_t assemblies;
    } frames[] = {{"hose tower", "0,0,0 0,0,5600 2400,0,0 2400,0,5600 0,2400,0 0,2400,5600 2400,2400,0 2400,2400,5600", "SHS60*4",
                   "0,0,2750 2400,0,2750 0,2400,2750 2400,2400,2750 0,0,2750 0,2400,2750 2400,0,2750 2400,2400,2750 "
                   "0,0,5500 2400,0,5500 0,2400,5500 2400,2400,5500 0,0,5500 0,2400,5500 2400,0,5500 2400,2400,5500",
                   "0,0,150 2400,0,2700 0,2400,150 2400,2400,2700 2400,0,2800 0,0,5450 2400,2400,2800 0,2400,5450", 1},
                  {"one storey", "0,0,0 0,0,2600 2400,0,0 2400,0,2600 0,2400,0 0,2400,2600 2400,2400,0 2400,2400,2600", "SHS60*4",
                   "0,0,2550 2400,0,2550 0,2400,2550 2400,2400,2550 0,0,2550 0,2400,2550 2400,0,2550 2400,2400,2550",
                   "0,0,100 2400,0,2550 0,2400,100 2400,2400,2550 0,0,100 0,2400,2550 2400,0,100 2400,2400,2550", 1},
                  {"bay of a building", "0,0,0 0,0,3000 3000,0,0 3000,0,3000", "IPE200", "0,0,2800 3000,0,2800", "0,0,150 3000,0,2800", 4}};
    for (const auto& [what, legs, beam, beams, braces, assemblies] : frames) {
        Draw(what, {{"LEG", "SHS100*5", legs}, {"BEAM", beam, beams}, {"BRACE", "SHS50*4", braces}});
        Connect();
        EXPECT_EQ(Assemblies(), assemblies) << what;
        EXPECT_EQ(Components()[11], assemblies == 1 ? 0 : 2) << what;
        EXPECT_EQ(Clashes(), "") << what;
    }
}

TEST_F(ConnectedTubes, ThatNoLorryCarriesTogetherPartWhereThatTakesTheFewestSiteWelds) {
    std::string crosses, posts, highPosts, rails;
    for (int x = 0; x <= 12000; x += 2400) crosses += tools::FormatText("%d,0,0 %d,1800,0 ", x, x);
    for (int x = 0; x <= 18000; x += 3000) highPosts += tools::FormatText("%d,0,0 %d,0,2400 ", x, x);
    for (int x = 0; x < 18000; x += 3000) rails += tools::FormatText("%d,0,1200 %d,0,1200 %d,0,2400 %d,0,2400 ", x, x + 3000, x, x + 3000);
    for (int x = 0; x <= 24000; x += 1500) posts += tools::FormatText("%d,0,0 %d,0,1100 ", x, x);
    const Drawn_s chords{"CHORD", "SHS100*5", "0,0,0 12000,0,0 0,1800,0 12000,1800,0"}, deck{"CROSS", "SHS80*4", crosses};
    const struct {
        const char* what;
        std::vector<Drawn_s> parts;
        // Site welds where the frame is parted in two. The ramps hang on by two members, a cut
        // between two posts of the screen passes its two rails, and the railing has a single rail
        // to cut.
        int onSite;
    } frames[] = {
        {"deck with a ramp",
         {chords,
          deck,
          {"RAMP", "SHS80*4", "12000,150,0 18000,150,-300 12000,1650,0 18000,1650,-300"},
          {"RAMP CROSS", "SHS60*4", "14000,150,-100 14000,1650,-100 17800,150,-290 17800,1650,-290"}},
         2},
        {"deck with a ramp at its side",
         {chords,
          deck,
          {"RAMP", "SHS80*4", "10000,1800,0 10000,8000,0 11500,1800,0 11500,8000,0"},
          {"RAMP CROSS", "SHS60*4", "10000,4000,0 11500,4000,0 10000,7800,0 11500,7800,0"}},
         2},
        {"screen of 18 m", {{"POST", "SHS100*5", highPosts}, {"RAIL", "SHS100*5", rails}}, 2},
        {"railing of 24 m",
         {{"POST", "CHS42.4*3.2", posts},
          {"RAIL", "CHS42.4*3.2", "0,0,1100 6000,0,1100 6000,0,1100 12000,0,1100 12000,0,1100 18000,0,1100 18000,0,1100 24000,0,1100"}},
         1}};
    for (const auto& [what, parts, onSite] : frames) {
        Draw(what, parts);
        Connect();
        EXPECT_EQ(Assemblies(), 2u) << what;
        EXPECT_EQ(std::ranges::count_if(Db().Ids(DB_WELDING), [](int id) { return !Db().Get<db_weld_s>(id)->shop; }), onSite) << what;
        EXPECT_EQ(Clashes(), "") << what;
    }
}

TEST_F(ConnectedTubes, OfAFrameThatNoLorryCarriesAreNamedLyingOrStanding) {
    constexpr double across = 4200, rise = 5000;
    std::string ring, spire;
    const auto at = [](double turns, double out, double z) {
        const double angle = turns * std::numbers::pi / 4;
        return tools::FormatText("%.1f,%.1f,%.0f ", 3000 + out * std::cos(angle), 3000 + out * std::sin(angle), z);
    };
    for (int i = 0; i < 8; ++i) {
        // The ring has eight sides and is 4200 wide from side to side. Its corners lie farther out
        // than the middles of its sides: 2100 / cos(22.5 degrees) = 2273.
        const double toCorner = across / 2 / std::cos(std::numbers::pi / 8);
        ring += at(i, toCorner, 0) + at(i + 1, toCorner, 0);
        // Every second side gets a bar from its middle, half a step between two corners, up to the
        // tip at 5000. With these the frame is high as well as wide, so neither lying nor standing
        // makes it small.
        if (i % 2) spire += at(i + 0.5, across / 2, 0) + at(0, 0, rise);
    }
    for (const std::string& above : {std::string(), spire}) {
        Draw("ring" + std::to_string(above.size()), {{"RING", "RHS100*6", ring}, {"SPIRE", "CHS88.9*5", above}});
        system.TakeLog();
        Connect();
        EXPECT_EQ(Assemblies(), 1u);
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "No lorry carries this frame", system.TakeLog());
    }
}

TEST_F(ConnectedTubes, BetweenTheChordsOfAClimbingTrussLieOnTheLorryAlongThese) {
    std::string posts;
    const auto at = [](double x, double above) {
        // The chords climb by 12 degrees, pi / 15. Over the 7825 of the truss that is 1663, so as
        // it stands it is more than 4 m high, but square to its chords about 2.5 m. That smaller
        // size has to decide.
        return tools::FormatText("%.0f,0,%.1f ", x, 3000 + above + x * std::tan(std::numbers::pi / 15));
    };
    for (const double x : {150, 1565, 3130, 4695, 6260, 7675}) posts += at(x, 0) + at(x, 2500);
    Draw("truss", {{"CHORD", "HEA160", at(0, 0) + at(7825, 0) + at(0, 2500) + at(7825, 2500)}, {"POST", "SHS80*5", posts}});
    system.TakeLog();
    Connect();
    EXPECT_EQ(Assemblies(), 1u);
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "No lorry", system.TakeLog());
}

TEST_F(ConnectedTubes, AndOtherRailsPartAtTheCornersOfWhatNoLorryCarriesThoughNoPostIsWeldedToThem) {
    // The ring of 7300 by 9100 has to part at its corners into four rails; that of 1200 by 900
    // stays whole. An empty text for the posts draws none, so the rails alone have to show where
    // to part.
    const std::string large = "0,0,3000 7300,0,3000 7300,0,3000 7300,9100,3000 7300,9100,3000 0,9100,3000 0,9100,3000 0,0,3000",
                      small = "0,0,3000 1200,0,3000 1200,0,3000 1200,900,3000 1200,900,3000 0,900,3000 0,900,3000 0,0,3000";
    const struct {
        const char *what, *profile;
        std::string rails, posts;
        size_t assemblies;
    } rings[] = {
        {"ring of tubes", "SHS50*4", large, "", 4},
        {"with posts at two sides", "SHS50*4", large, "2000,0,2000 2000,0,3000 5000,0,2000 5000,0,3000 0,4000,2000 0,4000,3000", 4},
        {"ring of angles", "L100*100*10", large, "", 4},
        {"small ring of tubes", "SHS50*4", small, "", 1},
        {"small ring of angles", "L100*100*10", small, "", 1}};
    for (const auto& [what, profile, rails, posts, assemblies] : rings) {
        Draw(what, {{"RAIL", profile, rails}, {"POST", profile, posts}});
        Connect();
        EXPECT_EQ(Assemblies(), assemblies) << what;
        EXPECT_FALSE(Components().empty()) << what;
    }
}

TEST_F(ConnectedTubes, ThatLeanAgainstABeamOrColumnAreBoltedWithFinPlatesToo) {
    const std::string braces = "0,0,0 3000,0,4850 6000,0,0 3000,0,4850", higher = "0,0,0 3000,0,4900 6000,0,0 3000,0,4900";
    const struct {
        const char* what;
        std::vector<Drawn_s> parts;
        size_t bolted;
    } frames[] = {{"chevron", {{"GIRDER", "IPE300", "0,0,5000 6000,0,5000"}, {"BRACE", "SHS100*5", braces}}, 2},
                  {"chevron under a tube", {{"GIRDER", "SHS200*8", "0,0,5000 6000,0,5000"}, {"BRACE", "SHS100*5", higher}}, 2},
                  {"rafter", {{"COLUMN", "HEA200", "0,0,0 0,0,5000"}, {"RAFTER", "RHS200*100*8", "0,0,4500 8000,0,7000"}}, 1}};
    for (const auto& [what, parts, bolted] : frames) {
        Draw(what, parts);
        // Switches to fin plates and sets the choice back to End plates before the dialog closes,
        // so that what follows finds the usual kind.
        Play(
            "action SelectAll\naction AutoConnection\nset diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"\n"
            "push diaAutoConnection connect\nset diaAutoConnection optConnectionTypeRoot \"End plates\"\npush diaAutoConnection close");
        EXPECT_EQ(Assemblies(), bolted + 1) << what;
        EXPECT_EQ(Db().Count(DB_SCREW), bolted) << what;
        EXPECT_EQ(Clashes(), "") << what;
    }
}

TEST_F(ConnectedTubes, AndAnglesThatBraceABayFlatlyHangOnItsGirderToo) {  // their gussets reach far out from the column
    const struct {
        const char *what, *profile, *brace;
        int onSite;
    } bays[] = {{"flat tube", "SHS100*5", "0,0,0 6000,0,2800", 1},
                {"flat angle", "L80*80*8", "0,0,0 6000,0,2800", 1},
                {"which falls", "L80*80*8", "6000,0,0 0,0,2800", 1},
                {"steep tube", "SHS100*5", "4000,0,0 6000,0,2500", 0}};
    for (const auto& [what, profile, brace, onSite] : bays) {
        Draw(what, {{"COLUMN", "HEA200", "0,0,0 0,0,3000 6000,0,0 6000,0,3000"}, {"GIRDER", "IPE300", "0,0,2800 6000,0,2800"}});
        Beams("BRACE", profile, brace);
        Connect();
        int found = 0;
        for (const int id : Db().Ids(DB_WELDING)) {
            const auto nameOf = [](int part) { return Db().Get<db_part_s>(part)->name; };
            const db_weld_s& weld = *Db().Get<db_weld_s>(id);
            // Counts the site welds between a gusset and the girder. The flat braces, at 25
            // degrees, need one, where their gusset reaches along the girder; the steep one, at 51
            // degrees, has none.
            found += !weld.shop && nameOf(weld.main) == "GIRDER" && nameOf(weld.secondary) == "GUSSET";
        }
        EXPECT_EQ(found, onSite) << what;
        EXPECT_EQ(Clashes(), "") << what;
    }
}

TEST_F(ConnectedTubes, TheGussetOfABranchThatRakesInBothDirectionsReachesTheGirderAboveIt) {
    const struct {
        const char *girder, *branch, *line;
        // axis - underside is half the depth of the girder: 145 for the HEA300, 120 for the
        // HEB240. The branch is drawn to the underside, and the top of its gusset has to reach
        // just there.
        int axis, underside;
    } trees[] = {{"HEA300", "CHS139.7*6.3", "2000,1000,2000 4000,0,4710", 4855, 4710},
                 {"HEA300", "CHS114.3*5", "1500,-1500,1210 4000,0,4710", 4855, 4710},
                 {"HEB240", "SHS100*5", "5500,2000,1260 4000,0,4760", 4880, 4760}};
    for (const auto& [girder, branch, line, axis, underside] : trees) {
        const std::string level = std::to_string(axis);
        Draw(branch, {{"GIRDER", girder, "0,0," + level + " 8000,0," + level}, {"BRANCH", branch, line}});
        Connect();
        EXPECT_EQ(Components().size(), 1u) << branch;
        double top = 0;
        for (const int id : Db().Ids(DB_PART))
            if (geometry::Extrema_c box; Db().Get<db_part_s>(id)->name == "GUSSET" && models().GetExtrema(id, 0, box)) top = box.max.z;
        EXPECT_NEAR(top, underside, 0.5) << branch;
        EXPECT_EQ(Clashes(), "") << branch;
    }
}

TEST_F(ConnectedTubes, OfTwinTrussesComeAlikeWhateverMarksTheirRoofBowsAreToHave) {
    std::string posts, webs, bows;
    for (const int y : {0, 2500}) {
        for (const int x : {100, 3000, 6000, 9000, 11870, 12130, 15000, 18000, 21000, 23900})
            posts += tools::FormatText("%d,%d,0 %d,%d,2400 ", x, y, x, y);
        for (const auto& [from, to] : {std::pair(100, 3000), {6000, 3000}, {6000, 9000}, {15000, 12130}, {15000, 18000}, {21000, 18000}})
            webs += tools::FormatText("%d,%d,0 %d,%d,2400 ", from, y, to, y);
    }
    for (const int x : {100, 3000, 6000, 9000, 11870, 12130, 15000, 18000, 21000, 23900})
        bows += tools::FormatText("%d,0,2400 %d,1250,2800 %d,1250,2800 %d,2500,2400 ", x, x, x, x);
    std::string chords;
    for (const char* place : {"0,0", "0,2400", "2500,0", "2500,2400"})
        chords += tools::FormatText("0,%s 12000,%s 12000,%s 24000,%s ", place, place, place, place);
    Draw("gallery", {{"CHORD", "SHS120*6.3", chords}, {"POST", "SHS80*5", posts}, {"WEB", "SHS60*4", webs}});
    // From here on parts get the assembly prefix R, which the bows have and the trusses don't.
    // That must not matter: two trusses in two halves each make four assemblies, and no weld is
    // left to the site.
    Play("action PartProperties\nset part_attrib assembly_number_prefix R\npush part_attrib ok");
    Beams("BOW", "SHS60*4", bows);
    Connect();
    EXPECT_EQ(Assemblies(), 4u);
    EXPECT_TRUE(std::ranges::all_of(Db().Ids(DB_WELDING), [](int id) { return Db().Get<db_weld_s>(id)->shop; }));
}

TEST_F(ConnectedTubes, UnderAStairComeAloneWhereNoLorryCarriesItWithThem) {
    const Drawn_s stringer{"STRINGER", "UPE200",
                           "0,0,-60 2700,0,1740 2700,0,1740 3700,0,1740 3700,0,1740 6400,0,3540 6400,0,3540 7400,0,3540"},
        posts{"STAIR POST", "SHS80*5", "3200,0,0 3200,0,1640 6900,0,0 6900,0,3440"},
        railPosts{"POST", "CHS42.4*3.2", "3200,0,1840 3200,0,2800 4300,0,2260 4300,0,3200 6900,0,3640 6900,0,4600"},
        rail{"RAIL", "CHS42.4*3.2", "2700,0,2800 3700,0,2800 3700,0,2800 6400,0,4600 6400,0,4600 7400,0,4600"};
    const auto onSite = [] { return std::ranges::count_if(Db().Ids(DB_WELDING), [](int id) { return !Db().Get<db_weld_s>(id)->shop; }); };
    // With its railing the stair has to leave its two posts behind, each with one site weld;
    // without the railing all of it is one assembly. The third part adds the railing to the stair
    // that is already connected, which has to give up its posts then.
    Draw("with its railing", {stringer, posts, railPosts, rail});
    Connect();
    EXPECT_EQ(Assemblies(), 3u);
    EXPECT_EQ(onSite(), 2);
    Draw("without", {stringer, posts});
    Connect();
    EXPECT_EQ(Assemblies(), 1u);
    EXPECT_EQ(onSite(), 0);
    for (const Drawn_s& one : {railPosts, rail}) Beams(one.name, one.profile, one.positions);
    Connect();
    EXPECT_EQ(Assemblies(), 3u) << "when it gets its railing later";
}

TEST_F(ConnectedTubes, OfARailingKeepTheirMarkWhenOneIsMovedAfterTheOther) {
    Draw("railing", {{"RAIL", "CHS48.3*3.2", "0,0,1000 1500,0,1000 1500,0,1000 6000,0,1270"},
                     {"POST", "CHS48.3*3.2", "0,0,0 0,0,1000 1300,0,0 1300,0,1000 1800,0,18 1800,0,1018 6000,0,270 6000,0,1270"}});
    Connect();
    Play("action NumberModified");
    const Ids_t parts = Db().Ids(DB_PART);
    const auto mark = [&](int id) {
        model::store::Value_t value;
        EXPECT_TRUE(models().GetReportValue(id, "ASSEMBLY_POS", value));
        return std::get<std::string>(value);
    };
    const std::string before = mark(parts[0]);
    const std::string move = "\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 500\n";
    // Moves the second rail with the two posts under it, indices 4 and 5, by 500. The first rail
    // still ends at 1500, so until it is made longer there is a gap and two assemblies.
    Play(tools::FormatText("objects %d %d %d", parts[1], parts[4], parts[5]) + move);
    vgRunScriptLine("push Move dia_move_apply", nullptr);  // false: tells that the two rails are apart now
    EXPECT_EQ(Assemblies(), 2u);
    // A copy of the end point is changed and handed back to the model. Longer by the same 500, the
    // first rail meets the second at 2000, and the railing has to be one assembly again with the
    // mark it had.
    auto end = *Db().Get<db_point_s>(Db().Get<db_part_s>(parts[0])->end);
    end.p.x += 500;
    ASSERT_TRUE(models().db_update_Interface(end));
    models().CommitChanges();
    EXPECT_EQ(Assemblies(), 1u);
    Play("action NumberModified");
    for (const int id : parts) EXPECT_EQ(mark(id), before);
}

TEST_F(ConnectedTubes, OfARailingPartAtTheCornersOfItsPlatform) {
    const std::string posts =
                          "0,0,0 0,0,1100 2000,0,0 2000,0,1100 4000,0,0 4000,0,1100 4000,2000,0 4000,2000,1100 "
                          "4000,4000,0 4000,4000,1100 2000,4000,0 2000,4000,1100 0,4000,0 0,4000,1100 ",
                      fourth = "0,2000,0 0,2000,1100";
    const auto rails = [](int z, bool isClosed) {
        std::string text = tools::FormatText("0,0,%d 4000,0,%d 4000,0,%d 4000,4000,%d 4000,4000,%d 0,4000,%d ", z, z, z, z, z, z);
        return isClosed ? text + tools::FormatText("0,4000,%d 0,0,%d", z, z) : text;
    };
    const struct {
        const char* what;
        std::vector<Drawn_s> parts;
        size_t assemblies;
        // One weld for each rail at a corner that is parted: two corners when open, four when
        // closed, and with knee rails two corners of two rails each.
        int onSite;
    } railings[] = {
        {"open", {{"POST", "CHS48.3*3.2", posts}, {"RAIL", "CHS48.3*3.2", rails(1100, false)}}, 3, 2},
        {"closed, rails first", {{"RAIL", "CHS48.3*3.2", rails(1100, true)}, {"POST", "CHS48.3*3.2", posts + fourth}}, 4, 4},
        {"with knee rails",
         {{"POST", "CHS48.3*3.2", posts}, {"RAIL", "CHS48.3*3.2", rails(1100, false)}, {"KNEE RAIL", "CHS33.7*2.6", rails(550, false)}},
         3,
         4}};
    for (const auto& [what, parts, assemblies, onSite] : railings) {
        Draw(what, parts);
        Connect();
        Components();
        EXPECT_EQ(Assemblies(), assemblies) << what;
        EXPECT_EQ(std::ranges::count_if(Db().Ids(DB_WELDING), [](int id) { return !Db().Get<db_weld_s>(id)->shop; }), onSite) << what;
    }
    // A straight rail of 20 m has neither a corner nor a splice to part at, so it has to be told
    // of instead.
    Draw("of 20 m", {{"POST", "CHS48.3*3.2", "0,0,0 0,0,1100 20000,0,0 20000,0,1100"}, {"RAIL", "CHS48.3*3.2", "0,0,1100 20000,0,1100"}});
    system.TakeLog();
    Connect();
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "No lorry carries these rails", system.TakeLog());
}

TEST_F(ConnectedTubes, OfARailingHoldNoBeamsTogetherThatTheSiteBoltsToTheirColumn) {
    const std::string posts =
        "500,-61.2,2820 500,-61.2,4100 3500,-61.2,2820 3500,-61.2,4100 "
        "4500,-61.2,2820 4500,-61.2,4100 7500,-61.2,2820 7500,-61.2,4100";
    const struct {
        const char *what, *rails, *beams;
        size_t assemblies;
        // Three columns, two beams and the long rail make six, with its four posts welded on site.
        // With a rail for each beam the railing goes with the beams, and on one beam everything
        // but the two columns is one piece.
        int onSite;  // welds
    } railings[] = {
        {"a rail past the column comes by itself", "300,-61.2,4100 7700,-61.2,4100", "0,0,3000 4000,0,3000 4000,0,3000 8000,0,3000", 6, 4},
        {"two rails come with their beams", "300,-61.2,4100 4000,-61.2,4100 4000,-61.2,4100 7700,-61.2,4100",
         "0,0,3000 4000,0,3000 4000,0,3000 8000,0,3000", 5, 1},
        {"on one beam", "300,-61.2,4100 7700,-61.2,4100", "0,0,3000 8000,0,3000", 3, 0}};
    for (const auto& [what, rails, beams, assemblies, onSite] : railings) {
        SCOPED_TRACE(what);
        system.NewModel(what);
        LieInTheMiddle();
        // The text for a single beam is 20 characters long and the other ones are longer, so this
        // tells whether a middle column at 4000 is needed. Other positions have to keep to that.
        Columns("HEA160", 0, 3000, std::string(beams).size() > 20 ? "0,0 4000,0 8000,0" : "0,0 8000,0");
        Beams("POST", "CHS42.4*3.2", posts);
        Beams("RAIL", "CHS42.4*3.2", rails);
        Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
        Beams("BEAM", "UPE200", beams);
        Connect();
        Components();
        EXPECT_EQ(Assemblies(), assemblies);
        EXPECT_EQ(std::ranges::count_if(Db().Ids(DB_WELDING), [](int id) { return !Db().Get<db_weld_s>(id)->shop; }), onSite);
    }
}

TEST_F(ConnectedTubes, OfARailingAreOnePieceWithIt) {  // also the first post behind a gap, on a beam that the rail before it spans, too
    Columns("HEA160", 0, 3000, "0,0 3600,0 7200,0 10800,0 14400,0");
    std::string posts;
    // Twelve posts from 600 to 13800. The rail is broken between 5970 and 6030, so the post at
    // 6600 is the first under the second rail, though it stands on the beam from 3600 to 7200,
    // which the first rail spans, too.
    for (int x = 600; x < 14400; x += 1200) posts += tools::FormatText("%d,-61.2,2820 %d,-61.2,4100 ", x, x);
    Beams("POST", "CHS42.4*3.2", posts);
    Beams("RAIL", "CHS42.4*3.2", "300,-61.2,4100 5970,-61.2,4100 6030,-61.2,4100 14100,-61.2,4100");
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("BEAM", "UPE200", "0,0,3000 3600,0,3000 3600,0,3000 7200,0,3000 7200,0,3000 10800,0,3000 10800,0,3000 14400,0,3000");
    Connect();
    Components();
    // Five columns, four beams and two rails, each rail with its posts.
    EXPECT_EQ(Assemblies(), 5 + 4 + 2u);
}

TEST_F(ConnectedTubes, OfARailingAreNamedWhereTheyTouchTheEdgesOfFlangesAlone) {
    for (const std::string side : {"Below", "Top"}) {  // the web of the channel, or the tips of its flanges
        system.NewModel(side);
        LieInTheMiddle();
        // 56.65 is half of the 65 that the channel is wide plus half of the post's 48.3, so the
        // posts just touch it. What they touch depends on the rotation set below.
        Beams("POST", "CHS48.3*3.2", "600,56.65,3060 600,56.65,4300 3000,56.65,3060 3000,56.65,4300");
        Beams("RAIL", "CHS48.3*3.2", "300,56.65,4300 3300,56.65,4300");
        Play("action PartProperties\nset part_attrib rotation " + side + "\npush part_attrib ok");
        Beams("BEAM", "UPN160", "0,0,3120 3600,0,3120");
        Connect();
        // Puts the rotation back, as the next round draws its posts and its rail before it sets
        // one.
        Play("action PartProperties\nset part_attrib rotation Top\npush part_attrib ok");
        const auto isNamed = [](int id) { return model::objects::ReasonOfStatus(id).starts_with("Only the edges of its flanges"); };
        EXPECT_EQ(std::ranges::count_if(Db().Ids(DB_JOINT), isNamed), side == "Top" ? 2 : 0);
    }
}

TEST_F(ConnectedTubes, OfARailingBetweenColumnsLeaveTheseToComeByThemselves) {
    const struct {
        std::string column, beam;
        // The top of the beam, where the posts begin: 3300 + 130 for the UPN260 and 3300 + 50 for
        // the IPE100. Columns draws them from there to the rail at 4430.
        int top;
        size_t assemblies;
    } landings[] = {{"SHS150*8", "UPN260", 3430, 4}, {"SHS100*5", "UPN260", 3430, 4}, {"SHS150*8", "IPE100", 3350, 3}};
    for (const auto& [column, beam, top, assemblies] : landings) {  // the posts are welded to the last beam
        SCOPED_TRACE(column + " " + beam);
        system.NewModel(column + " " + beam);
        LieInTheMiddle();
        Columns(column, 0, 7200, "0,0 0,2600");
        Beams("BEAM", beam, "0,0,3300 0,2600,3300");
        Beams("RAIL", "CHS42.4*3.2", "0,0,4430 0,2600,4430");
        Columns("SHS40*4", top, 4430, "0,900 0,1700");
        Connect();
        Components();
        EXPECT_EQ(Assemblies(), assemblies);
    }
}

TEST_F(ConnectedTubes, OfARailingHoldItsBarsByWeldsThatFitTheirWalls) {
    Beams("RAIL", "CHS42.4*3.2", "0,0,1000 1000,0,1000");
    Beams("RAIL", "CHS26.9*2.6", "0,0,120 1000,0,120");
    Columns("SHS40*4", 0, 1000, "0,0 1000,0");
    Columns("D12", 120, 1000, "400,0 600,0");
    Connect();
    Components();
    std::multiset<double> sizes;
    for (const int id : Db().Ids(DB_WELDING)) sizes.insert(Db().Get<db_weld_s>(id)->seams[0].size);
    // Two rails and two bars with two ends each make eight welds. The multiset sorts the sizes, so
    // the order of the welds doesn't matter.
    EXPECT_EQ(sizes, (std::multiset<double>{3, 3, 3, 3, 3, 3, 4, 4}));
}

TEST_F(ConnectedTubes, OfAStairsRailingPassTheEdgeBeamBesideThem) {
    for (const int top : {4025, 3525}) {  // steep and flat
        SCOPED_TRACE(top);
        system.NewModel(std::to_string(top));
        LieInTheMiddle();
        Beams("BEAM", "UPN260", "0,2600,3140 4840,2600,3140");
        Columns("SHS40*4", 1887, 2925, "3200,2500");
        Columns("SHS40*4", top - 1038, top, "1640,2500");
        Beams("RAIL", "CHS42.4*3.2", "3200,2500,2925 1640,2500," + std::to_string(top));
        const int rail = Db().Ids(DB_PART).back();
        const double length = models().GetLength(rail);
        Connect();
        Components();
        // The rail runs by at 100 from the axis of the beam, rising 1100 or 600 over 1560. Its
        // ends may be fitted to the posts, which changes the length a little, but nothing may tie
        // it to the beam.
        EXPECT_NEAR(models().GetLength(rail), length, 100);
        EXPECT_EQ(Db().Ids(DB_PART).size(), 4u) << "no gusset";
    }
}

TEST_F(ConnectedTubes, OfARailingThatIsDrawnSideBySideEndAsIfItHadBeenDrawnAtOnce) {
    const std::vector<Drawn_s> first{{"POST", "CHS48.3*3.2", "0,0,0 0,0,1100 2000,0,0 2000,0,1100"},
                                     {"RAIL", "CHS48.3*3.2", "0,0,1100 2000,0,1100"}},
        second{{"POST", "CHS48.3*3.2", "2000,2000,0 2000,2000,1100"}, {"RAIL", "CHS48.3*3.2", "2000,0,1100 2000,2000,1100"}};
    Draw("at once", first);
    // Drawn on without a Connect between. This gives the steel that the second way has to reach,
    // where the first side is already connected, with a rail that ends over the corner post, when
    // the other side is drawn.
    for (const auto& [name, profile, positions] : second) Beams(name, profile, positions);
    Connect();
    const std::string steel = Steel();
    Draw("side by side", first);
    Connect();
    for (const auto& [name, profile, positions] : second) Beams(name, profile, positions);
    Connect();
    Components();
    EXPECT_EQ(Steel(), steel);
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, OfARailingKeepTheirPlatesWhenTheyMoveThoughAKneeRailPassesThem) {
    Beams("POST", "CHS48.3*3.2", "500,0,0 500,0,1100 1500,0,0 1500,0,1100 2500,0,0 2500,0,1100");
    Beams("RAIL", "CHS48.3*3.2", "500,0,1100 2500,0,1100");
    Beams("KNEE RAIL", "CHS33.7*2.6", "500,0,550 2500,0,550");
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("GIRDER", "IPE270", "0,0,0 3000,0,0");
    Connect();
    const std::string steel = Steel();
    EXPECT_EQ(Components()[146], 6);
    // Everything moves together by 600, so nothing changes between the parts, and plates and
    // lengths have to come out the same.
    Play(
        "action SelectAll\naction MoveTranslate\npush Move dia_move_clear\nset Move dy 600\npush Move dia_move_apply\npush Move "
        "dia_move_ok");
    EXPECT_EQ(Steel(), steel);
}

TEST_F(ConnectedTubes, AndAnglesOfARailingOnPostsOfAnglesAreWeldedAsTheyLie) {
    const std::string posts = "0,0,0 0,0,1100 1500,0,0 1500,0,1100 3000,0,0 3000,0,1100";
    const struct {
        const char *what, *rail, *rails;
    } railings[] = {{"beside them", "L50*50*5", "-25,50,1075 3000,50,1075 -25,50,550 3000,50,550"},
                    {"a tube on their heads", "CHS42.4*3.2", "-25,0,1121 3000,0,1121"}};
    for (const auto& [what, rail, rails] : railings) {
        Draw(what, {{"POST", "L50*50*5", posts}, {"RAIL", rail, rails}});
        const size_t drawn = Db().Count(DB_PART);
        Connect();
        Components();
        EXPECT_EQ(Db().Count(DB_PART), drawn) << what << ": no plates";
        EXPECT_EQ(Assemblies(), 1u) << what;
        EXPECT_EQ(Clashes(), "") << what;
    }
}

TEST_F(ConnectedTubes, OfARailingHoldItsToeBoardsWhichPartWithIt) {
    // Looks for the option CONNECT_PLATE in all categories and sets it to TRUE. The cell line
    // writes to row 1, so it relies on the option being the first one found.
    Play(
        "action AdvancedOptions\nset diaEnvironmentVariableDialog FindString CONNECT_PLATE\n"
        "set diaEnvironmentVariableDialog AllCategoriesCheckButton 1\npush diaEnvironmentVariableDialog find\n"
        "cell diaEnvironmentVariableDialog tblEnvironmentVariables 1 Value TRUE\npush diaEnvironmentVariableDialog ok");
    Beams("POST", "CHS48.3*3.2",
          "0,0,0 0,0,1100 2000,0,0 2000,0,1100 4000,0,0 4000,0,1100 4000,2000,0 4000,2000,1100 4000,4000,0 4000,4000,1100 "
          "0,400,0 0,400,1100");
    Beams("RAIL", "CHS48.3*3.2", "0,0,1100 4000,0,1100 4000,0,1100 4000,4000,1100 0,0,1100 0,450,1100");
    // The boards stand against the posts: 26.65 = 24.15 + 2.5, half a post and half a board.
    Beams("TOE", "PL5*100", "22,26.65,65 3970,26.65,65 3973.35,24,65 3973.35,4000,65 26.65,29.15,65 26.65,450,65");
    system.TakeLog();
    Connect();
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "Not connected", system.TakeLog());
    Components();
    EXPECT_EQ(Assemblies(), 2u);
    for (const int id : Db().Ids(DB_WELDING)) {
        model::store::Value_t length;
        EXPECT_TRUE(models().GetReportValue(id, "LENGTH", length));
        EXPECT_GT(std::get<double>(length), 50) << id;
    }
}

TEST_F(ConnectedTubes, AsPostsOnAFlangeWithoutRoomForBoltsAreWelded) {
    for (const int rise : {0, 250})  // of a ramp, on 1000
        for (const std::string post : {"SHS40*4", "CHS42.4*3.2"}) {
            const std::string what = post + " on " + std::to_string(rise);
            system.NewModel(what);
            LieInTheMiddle();
            // Tilts the work plane about the y axis, by 250 in 1000 in the second round, so the
            // same coordinates draw the posts square to the ramp. The second use of this command
            // lays the plane level again.
            Play("action WorkPlaneByThreePoints\nkeyin !0,0,0\nkeyin !1000,0," + std::to_string(rise) + "\nkeyin !0,1000,0");
            Beams("POST", post, "500,0,0 500,0,1000 2000,0,0 2000,0,1000");
            Beams("RAIL", post, "500,0,1000 2000,0,1000");
            Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
            Beams("BEAM", "IPE100", "0,0,0 2500,0,0");
            Play("action WorkPlaneByThreePoints\nkeyin !0,0,0\nkeyin !1000,0,0\nkeyin !0,1000,0");
            Connect();
            Components();
            EXPECT_EQ(Assemblies(), 1u) << what;
            EXPECT_EQ(Db().Count(DB_SCREW), 0u) << what;
            EXPECT_EQ(Clashes(), "") << what;
        }
}

TEST_F(ConnectedTubes, OfARailingStandWhereTheFlightOfAStairGoesOnAsItsLanding) {
    for (const char* stringer : {"UPN200", "RHS200*80*6.3"}) {
        Draw(stringer,
             {{"POST", "CHS48.3*3.2", "1300,0,900 1300,0,1900 2600,0,1800 2600,0,2800 3800,0,1800 3800,0,2800 5100,0,2700 5100,0,3700"},
              {"RAIL", "CHS48.3*3.2", "1300,0,1900 2600,0,2800 2600,0,2800 3800,0,2800 3800,0,2800 5100,0,3700"}});
        Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
        // The flights rise 1800 in 2600, and the first post stands on that line: 900 at 1300. The
        // posts at 2600 and 3800 stand right where a flight and the landing meet, on the joint of
        // two pieces.
        Beams("STRINGER", stringer, "0,0,0 2600,0,1800 2600,0,1800 3800,0,1800 3800,0,1800 6400,0,3600");
        Connect();
        Components();
        EXPECT_EQ(Assemblies(), 1u) << stringer;
        EXPECT_EQ(Clashes(), "") << stringer;
    }
}

TEST_F(ConnectedTubes, ThatHoldTheCornersOfALandingStandOnItsChannels) {
    Beams("HANGER", "SHS60*5", "0,0,0 0,0,2700 2000,0,0 2000,0,2700 0,1500,0 0,1500,2700 2000,1500,0 2000,1500,2700");
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    // With Behind the channels lie under z 0, where the hangers end. Two of them meet at each
    // corner, and the hanger there has to stand on them.
    Beams("LANDING", "UPE160", "0,0,0 0,1500,0 2000,0,0 2000,1500,0 0,0,0 2000,0,0 0,1500,0 2000,1500,0");
    Connect();
    EXPECT_EQ(Components()[141], 4);
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, OfAGrilleAreWeldedInTheWorkshopHoweverManyBarsItHas) {
    Beams("SIDE", "SHS60*4", "0,0,0 12000,0,0 0,2400,0 12000,2400,0 0,0,0 0,2400,0 12000,0,0 12000,2400,0");
    std::string sides, bars;
    // Collected before the bars are drawn, so that the four sides alone are selected when the
    // frame is connected. The 413 bars are in the model but not among the chosen parts.
    for (const int id : Db().Ids(DB_PART)) sides += " " + std::to_string(id);
    for (int x = 30; x < 12000; x += 29) bars += tools::FormatText("%d,0,0 %d,2400,0 ", x, x);
    Beams("BAR", "CHS21.3*2.6", bars);
    Play("objects" + sides + "\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Db().Count(DB_WELDING), 4u);
    EXPECT_TRUE(std::ranges::all_of(Db().Ids(DB_WELDING), [](int id) { return Db().Get<db_weld_s>(id)->shop; }));
}

TEST_F(ConnectedTubes, ThatEndAtAPostBeforeTheyReachTheirChordAreWeldedToThat) {
    Beams("CHORD", "RHS140*80*5", "0,0,0 5600,0,0 0,0,900 5600,0,900");
    Beams("POST", "SHS50*6.3", "2950,0,0 2950,0,900");
    // The diagonal aims at the upper chord at 2800, but the post at 2950 is in its way: it crosses
    // the post's axis at 900 * 1250 / 1400 = 804, below the chord.
    Beams("DIAGONAL", "SHS50*6.3", "4200,0,0 2800,0,900");
    Connect();
    Components();
    for (const int id : Db().Ids(DB_WELDING)) {
        model::store::Value_t length;
        EXPECT_TRUE(models().GetReportValue(id, "LENGTH", length));
        EXPECT_GT(std::get<double>(length), 50) << id;
    }
}

TEST_F(ConnectedTubes, OfARailingPassThroughItsPostsWhereTheyAreThinner) {
    Beams("POST", "CHS48.3*3.2", "0,0,0 0,0,1100 1500,0,0 1500,0,1100 3000,0,0 3000,0,1100");
    Beams("HAND RAIL", "CHS48.3*3.2", "0,0,1100 3000,0,1100");
    Beams("KNEE RAIL", "CHS33.7*2.6", "0,0,550 3000,0,550");
    Connect();
    // Three posts with two rails each. The knee rail of 33.7 passes through posts of 48.3, while
    // the hand rail, as wide as they are, runs over their heads.
    EXPECT_EQ(Components(), (std::map<int, int>{{146, 6}}));
    EXPECT_EQ(Assemblies(), 1u);
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, OfARailingThatAreAsWideAsThePostsTheyPassAreToldToBeDrawnInPieces) {
    for (const char* rail : {"CHS42.4*3.2", "SHS40*4"}) {
        system.NewModel(rail);
        LieInTheMiddle();
        Beams("POST", rail, "0,0,0 0,0,1100 1500,0,0 1500,0,1100 3000,0,0 3000,0,1100 4500,0,0 4500,0,1100");
        Beams("KNEE RAIL", rail, "0,0,550 4500,0,550");
        // A knee rail as wide as its posts can't go through them. The expect line comes before the
        // push, whose message it waits for.
        Play("action SelectAll\naction AutoConnection\nexpect \"draw it in pieces from post to post\"\npush diaAutoConnection connect");
        Play("push diaAutoConnection close");
    }
    for (const int rise : {0, 900}) {  // the only one between its ends, also on a stair
        system.NewModel("one post " + std::to_string(rise));
        LieInTheMiddle();
        for (const int x : {0, 1500, 3000}) {
            // On the stair feet and rail rise alike, 900 in 1500, so the last post stands at 1800
            // and the rail ends at 550 + 1800.
            const int foot = x * rise / 1500;
            Beams("POST", "SHS40*4", tools::FormatText("%d,0,%d %d,0,%d", x, foot, x, foot + 1100));
        }
        Beams("KNEE RAIL", "SHS40*4", tools::FormatText("0,0,550 3000,0,%d", 550 + 2 * rise));
        Play("action SelectAll\naction AutoConnection\nexpect \"draw it in pieces from post to post\"\npush diaAutoConnection connect");
        Play("push diaAutoConnection close");
    }
}

TEST_F(ConnectedTubes, OfATrussCarryPurlinsOverItsNodes) {
    for (const char* x : {"0", "3000"}) {
        const std::string at(x);
        Beams("CHORD", "SHS80*5", at + ",0,0 " + at + ",3000,0 " + at + ",0,600 " + at + ",3000,600");
        Beams("WEB", "SHS50*4", at + ",0,0 " + at + ",1500,600 " + at + ",1500,600 " + at + ",3000,0");
    }
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    // The webs of each truss meet at y 1500 under the top chord. The purlin lies at 640 = 600 +
    // 40, on the chord right over that node.
    Beams("PURLIN", "UPE120", "0,1500,640 3000,1500,640");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{146, 8}}));
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedTubes, OfARailingAreMitredAndWeldedAtItsCorners) {
    for (const char* profile : {"CHS48.3*3.2", "SHS100*5"}) {
        system.NewModel(profile);
        LieInTheMiddle();
        Beams("RAIL", profile, "0,0,1000 1500,0,2000 1500,0,2000 3000,0,2000 3000,0,2000 3000,1500,2000");
        Connect();
        // Two corners, one where a slope goes on level and one in plan. No part is added to the
        // three rails, and one weld closes each mitre.
        EXPECT_EQ(Components(), (std::map<int, int>{{33, 2}})) << profile;
        EXPECT_EQ(Db().Count(DB_PART), 3u) << profile;
        EXPECT_EQ(Db().Count(DB_WELDING), 2u) << profile;
        EXPECT_EQ(Clashes(), "") << profile;
    }
    const int corner = Db().Ids(DB_JOINT).front();
    // Works on the last model, that of SHS100*5. A value for tpl1 and another run of the component
    // bring two plates, so three parts become five.
    models().ApplyAttributes(corner, {{"tpl1", "", 1, 10.0}});
    models().RunComponent(corner);
    EXPECT_EQ(Db().Count(DB_PART), 5u) << "who orders plates gets them";
}

TEST_F(ConnectedTubes, OfAFrameAreMitredWhereTheyAreEquallyWideElseTheSmallerEndsAtTheWallOfTheLarger) {
    const struct {
        const char *chord, *cross;
        // Equal widths are mitred and both run to the outer edge: 6000 + 2 * 50 and 1800 + 2 * 50.
        // With a smaller cross the chord covers it, 6000 + 2 * 40, and the cross ends at the wall,
        // 1800 - 2 * 50. With a larger one it is the other way round: 6000 - 2 * 50 and 1800 + 2 *
        // 40.
        double length, ofCross;  // over all
    } frames[] = {{"SHS100*5", "SHS100*5", 6100, 1900}, {"SHS100*5", "SHS80*4", 6080, 1700}, {"SHS80*4", "SHS100*5", 5900, 1880}};
    for (const auto& [chord, cross, length, ofCross] : frames) {
        const std::string what = std::string(cross) + " between " + chord;
        Draw(what, {{"CHORD", chord, "0,0,0 6000,0,0 0,1800,0 6000,1800,0"}, {"CROSS", cross, "0,0,0 0,1800,0 6000,0,0 6000,1800,0"}});
        Connect();
        for (const int id : Db().Ids(DB_PART))
            EXPECT_NEAR(models().GetLength(id), Db().Get<db_part_s>(id)->name == "CHORD" ? length : ofCross, 0.1) << what;
        EXPECT_EQ(Assemblies(), 1u) << what;
        ASSERT_EQ(Db().Count(DB_WELDING), 4u) << what;
        for (const int id : Db().Ids(DB_WELDING)) {
            model::store::Value_t around;
            EXPECT_TRUE(models().GetReportValue(id, "LENGTH", around));
            // The smaller tube measures about 320 around, so more than 250 means that the end is
            // welded on nearly all of its sides.
            EXPECT_GT(std::get<double>(around), 250) << what;
        }
        EXPECT_EQ(Clashes(), "") << what;
    }
    Draw("a gate",
         {{"STILE", "SHS60*4", "0,0,0 0,0,2000 1500,0,0 1500,0,2000"}, {"RAIL", "SHS40*4", "0,0,0 1500,0,0 0,0,2000 1500,0,2000"}});
    Connect();
    EXPECT_NEAR(models().GetLength(Db().Ids(DB_PART)[0]), 2040, 0.1) << "as far as the rails are wide";
    EXPECT_EQ(Assemblies(), 1u);
    EXPECT_EQ(Clashes(), "");
    // Two tubes of different size that go on at 45 degrees can't be mitred into each other. Their
    // component stays in the model and says why.
    Draw("a bend", {{"RAIL", "SHS100*5", "0,0,0 3000,0,0"}, {"NARROWER", "SHS80*4", "3000,0,0 5000,2000,0"}});
    Connect();
    ASSERT_EQ(Db().Count(DB_JOINT), 1u);
    EXPECT_NE(model::objects::ReasonOfStatus(Db().Ids(DB_JOINT)[0]).find("section differs"), std::string::npos);
}

TEST_F(ConnectedTubes, ATubeAndABeamOnBothSidesOfAWebEachHaveEnoughBoltsWhateverTheirLevels) {
    for (const char* root : {"End plates", "Fin plates (shear tabs)"})
        for (const int level : {3000, 2950, 2880, 2800, 2700}) {
            system.NewModel(tools::FormatText("%.1s %d", root, level));
            Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
            Columns("HEA240", 0, 4000, "0,0");
            Beams("BEAM", "IPE300", "0,0,3000 0,3000,3000");
            // The tube meets the column from the other side than the beam, at the same level first
            // and then up to 300 lower, so the bolts of both have to be fitted to each other anew
            // each time.
            Beams("CANOPY", "SHS100*5", tools::FormatText("0,0,%d 0,-1500,%d", level, level));
            Play(std::string("action SelectAll\naction AutoConnection\nset diaAutoConnection optConnectionTypeRoot \"") + root +
                 "\"\npush diaAutoConnection connect\npush diaAutoConnection close");
            EXPECT_EQ(Components().size(), 1u) << root << level;  // nothing is told of it
            size_t bolts = 0;
            for (const int id : Db().Ids(DB_SCREW)) bolts += Db().Get<db_bolt_s>(id)->positions.size();
            EXPECT_GE(bolts, 4u) << root << level;
            EXPECT_EQ(Clashes(), "") << root << level;
        }
}

TEST_F(ConnectedTubes, APipeThatLeavesAnotherIsWeldedToItAtAnyAngle) {
    // The branch leaves the pipe at 60 degrees, 577 by 1000, or in other cases at 45 degrees. With
    // opposite two of them start from the same point.
    const std::string pipe = "0,0,1000 4000,0,1000", opposite = "1000,0,1000 1577,1000,1000 1000,0,1000 1577,-1000,1000";
    const struct {
        const char* profile;
        std::string branches;
        size_t parts;
    } cases[] = {{"CHS219.1*6.3", "1000,0,1000 1577,1000,1000", 2},
                 {"CHS219.1*6.3", "1000,0,1000 2000,1000,1000", 2},
                 {"CHS219.1*6.3", "1000,0,1000 1700,0,1700", 2},
                 {"CHS219.1*6.3", opposite, 3},
                 {"SHS200*8", "1000,0,1000 1577,1000,1000", 2}};
    for (const auto& [profile, branches, parts] : cases) {
        // The first three letters of the profile keep the names of the models apart, as the first
        // and the last case have the same branch on a round and on a square pipe.
        Draw(std::string(profile, 3) + branches, {{"PIPE", profile, pipe}, {"BRANCH", "CHS139.7*5", branches}});
        Connect();
        EXPECT_EQ(Db().Count(DB_PART), parts) << branches << ": no gusset";
        EXPECT_EQ(Assemblies(), 1u) << branches;
        EXPECT_EQ(Clashes(), "") << branches;
    }
}

TEST_F(ConnectedTubes, ABraceBetweenPipesIsBoltedAlsoInTwoPieces) {
    // The same line once in one piece and once broken at 2000,0,2000. The splice must not bring a
    // gusset, so there are two in both cases.
    for (const char* brace : {"0,0,500 4000,0,3500", "0,0,500 2000,0,2000 2000,0,2000 4000,0,3500"}) {
        Draw(brace, {{"POST", "CHS219.1*6.3", "0,0,0 0,0,4000 4000,0,0 4000,0,4000"}, {"BRACE", "CHS114.3*5", brace}});
        Connect();
        EXPECT_EQ(std::ranges::count_if(Db().Ids(DB_PART), [](int id) { return Db().Get<db_part_s>(id)->name == "GUSSET"; }), 2) << brace;
    }
}
