// A copy in a mirror is the mirror image of its original, with all that connections and users have put to one side.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <sstream>

#include "base/model_library.h"
#include "components/autoconnection/connection_dialog.h"
#include "components/master/repeated_runs.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "geometry/vector_math.h"
#include "scenarios/connected_steel.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

using model::store::Db;

namespace {

// Bodies are compared by how far they reach in a fixed set of directions, not vertex by vertex.
// The originals are reflected by calculation first, then the command makes its copies, and each
// expected body must find a copy of its own.
class MirroredCopies : public ConnectedSteel {
protected:
    // Only writes the script and plays nothing, so the cases of a test can be a table of texts.
    // Positions are parted by blanks and each becomes one keyed point; a beam takes two of them.
    static std::string Bars(const std::string& command, const std::string& profile, const std::string& positions) {
        std::string script =
            "action PartProperties\nset part_attrib profile " + profile + "\npush part_attrib ok\naction " + command + "\n";
        std::istringstream each(positions);
        for (std::string position; each >> position;) script += "keyin " + position + '\n';
        return script + "action Interrupt\n";
    }

    // How far a body reaches to all sides. Round ones have corners, which needn't lie alike in the image.
    struct Body_s {
        int id = 0;
        // One value for each direction, in the order of Ways(). Two bodies can only be compared
        // because both keep it.
        std::vector<double> reach;
    };
    static std::vector<Vector_c> Ways() {
        std::vector<Vector_c> ways;
        // Counts through a cube of 3 by 3 by 3 steps, for example 5 gives (-1, 0, 1). The middle
        // one, 13, would be (0, 0, 0), which has no direction, so 26 remain.
        for (int i = 0; i < 27; ++i)
            if (i != 13) ways.push_back(geometry::Normalised({i / 9 - 1.0, i / 3 % 3 - 1.0, i % 3 - 1.0}));
        return ways;
    }
    // The image is applied to the vertices before they are measured, so originals and copies are
    // measured along the same directions. Objects in except and those without vertices are left
    // out.
    template <class Image>
    static std::vector<Body_s> Bodies(const Ids_t& except, Image image) {
        std::vector<Body_s> bodies;
        for (const int type : {DB_PART, DB_SCREW, DB_WELDING, DB_REBAR})
            for (const int id : Db().Ids(type)) {
                std::vector<Vector_c> vertices = models().GetVertices(id);
                if (std::ranges::count(except, id) || vertices.empty()) continue;
                std::ranges::transform(vertices, vertices.begin(), image);
                Body_s& body = bodies.emplace_back(Body_s{id, {}});
                for (const Vector_c& way : Ways()) {
                    double farthest = -1e12;
                    for (const Vector_c& p : vertices) farthest = std::max(farthest, geometry::Dot(p, way));
                    body.reach.push_back(farthest);
                }
            }
        return bodies;
    }

    static void ExpectImage(const std::string& what) {
        // Once along an axis and once askew, where mixed-up signs of x and y can't cancel out.
        for (const double degrees : {90.0, 25.0}) {
            const double angle = degrees * std::numbers::pi / 180;
            // The normal is square to the mirror's line in plan, so heights stay as they are. At
            // 90 degrees the mirror is the plane x = -60000, and a point at x 6000 goes to
            // -126000. The point on the line must be the same as x0 and y0 in the script below.
            const Vector_c normal{-std::sin(angle), std::cos(angle), 0}, on{-60000, 500, 0};  // no image stands in the hall
            const auto image = [&](const Vector_c& p) { return p - normal * (2 * geometry::Dot(p - on, normal)); };
            // Both the ids and the expected bodies are taken before the command, or the copies
            // would count as originals.
            const Ids_t before = Db().Ids();
            const std::vector<Body_s> expected = Bodies({}, image);
            const int runs = jntmCountRuns();
            Play("action SelectAll\naction CopyMirror\nset Copy/mirror x0 -60000\nset Copy/mirror y0 500\nset Copy/mirror angle " +
                 std::to_string(degrees) +
                 "\nanswer \"Objects outside\" 1\npush Copy/mirror dia_copy_mirror_apply\npush Copy/mirror dia_copy_mirror_ok");
            EXPECT_EQ(jntmCountRuns(), runs) << what << ": a terminal would wait for thousands";
            // The copies already stand in their place, so they are measured as they are.
            std::vector<Body_s> copies = Bodies(before, [](const Vector_c& p) { return p; });
            EXPECT_EQ(copies.size(), expected.size()) << what;
            for (const Body_s& one : expected) {
                // The largest difference over all directions, so one side that reaches too far is
                // enough to tell two bodies apart.
                const auto off = [&](const Body_s& copy) {
                    double most = 0;
                    for (size_t i = 0; i < one.reach.size(); ++i) most = std::max(most, std::abs(copy.reach[i] - one.reach[i]));
                    return most;
                };
                const auto nearest = std::ranges::min_element(copies, {}, off);
                ASSERT_NE(nearest, copies.end()) << what;
                const double corners = models().dbGetObjectType(one.id) == DB_WELDING ? 6 : 1;  // of round bars
                EXPECT_LT(off(*nearest), corners)
                    << what << ", " << degrees << " degrees: " << models().GetDescription(one.id) << ' ' << one.id;
                // A copy that has been matched is taken out, so two originals can't share one.
                copies.erase(nearest);
            }
            // The next angle must find the originals alone.
            Play("action Undo");
        }
    }
};

}  // namespace

TEST_F(MirroredCopies, OfEachKindOfConnection) {
    // Middle puts the axes of the profiles on the keyed points, which the heights in the cases
    // count on. The tabs script changes a setting of the dialog that would outlast its case.
    const std::string middle = "action PartProperties\nset part_attrib position_depth Middle\npush part_attrib ok\n",
                      connect = "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\n",
                      tabs =
                          "action AutoConnection\nset diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"\n"
                          "push diaAutoConnection close\n";
    // The heights make the members touch. The sloping beam rises 2797.8 over 6000, which is 25
    // degrees; at x 5000 its axis is at about 2399, and half its height, 250 / cos 25 = 276,
    // brings its top to 2675, where the post begins. The purlins lie at 3000 + 150 + 70 = 3220.
    const struct {
        const char* name;
        std::string script;
    } cases[] = {
        {"end plates", Bars("CreateBeam", "HEA300", "0,0,0 0,0,4000") +
                           Bars("CreateBeam", "IPE240", "0,0,3000 5000,0,3000 0,0,3000 0,4000,3000") +
                           Bars("CreateBeam", "IPE200", "3000,0,3000 4200,3000,3000")},
        {"fin plates", tabs + Bars("CreateBeam", "HEB300", "0,0,3000 0,8000,3000") +
                           Bars("CreateBeam", "IPE200", "0,4000,3000 4000,4000,3000") +
                           Bars("CreateBeam", "UPE200", "0,6000,3000 4000,7000,3000")},
        {"a post on a sloping beam",
         Bars("CreateBeam", "HEB500", "2000,0,1000 8000,0,3797.8") + Bars("CreateBeam", "HEB160", "5000,0,2675 5000,0,2875")},
        {"braces", Bars("CreateBeam", "HEA200", "0,0,0 0,0,4000 6000,0,0 6000,0,4000") +
                       Bars("CreateBeam", "L80*80*8", "0,0,300 6000,0,3700") + Bars("CreateBeam", "D20", "0,0,3700 6000,0,300")},
        {"tubes", Bars("CreateBeam", "SHS100*5", "0,0,0 0,0,4000") +
                      Bars("CreateBeam", "UPE100", "0,0,3000 3000,0,3000 0,0,2000 0,3000,2000") +
                      Bars("CreateBeam", "IPE100", "0,0,1000 3000,1000,1000")},
        {"a splice", Bars("CreateBeam", "IPE300", "0,0,3000 3000,0,3000 3000,0,3000 6000,0,3000")},
        {"feet", Bars("CreateBeam", "HEA200", "0,0,0 0,0,4000") + Bars("CreateBeam", "UPE200", "3000,0,0 3500,0,4000") +
                     "action \"Detail 1101\"\npick \"View_01 window_1\" 0 0 2000\nkeyin 0,0,0\n"
                     "pick \"View_01 window_1\" 3250 0 2000\nkeyin 3000,0,0\naction Interrupt\n"},
        {"purlins", Bars("CreateBeam", "IPE300", "0,-3000,3000 0,3000,3000") + Bars("CreateBeam", "UPE140", "-3000,0,3220 3000,0,3220")},
    };
    for (const auto& [name, script] : cases) {
        system.NewModel(name);
        Play(middle + script + connect);
        // Without a joint the case would compare bare members and say nothing about connections.
        EXPECT_GT(Db().Count(DB_JOINT), 0u) << name;
        ExpectImage(name);
        // Back to the defaults, or the fin plates chosen in one case would be used in all that
        // follow.
        diaAutoConnectionSettings() = {};
    }
}

// Gussets, bolts and welds by hand, bars and a mesh
TEST_F(MirroredCopies, OfAHallWithItsFootings) {
    std::istringstream script(readFile(runFolder() + "/examples/hall.txt"));
    std::string lines;
    // Plays the example only up to the line that tells of no clashes, without its messages and
    // empty lines.
    for (std::string line; std::getline(script, line) && !line.starts_with("say Nothing clashes");)
        if (!line.starts_with("say") && !line.empty()) lines += line + '\n';
    // Whatever comes before the first action is left out. If there is none, substr throws and the
    // test fails here.
    Play(lines.substr(lines.find("action ")));
    ExpectImage("hall");
}
