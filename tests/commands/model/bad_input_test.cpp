/*
 * Feeds the model deleted objects, empty pick lists, numbers that no double can hold and texts
 * that are no coordinates, and checks that nothing unusable gets stored. One test hands prepared
 * pick strings straight to the state callbacks, the other types into the KeyIn dialog while a
 * command is waiting. Both judge the stored points by the same bounds and send INTERRUPT in each
 * round, so that no command stays open into the next one.
 */
#include <cmath>

#include "commands/model/model_view.h"
#include "commands/state_callbacks.h"
#include "corpa/records/part.h"

// Scripts and typed texts may hold anything. The model takes no harm from them.

namespace drive = fenestra::drive;

namespace {

class BadInput : public ModelView {
protected:
    static bool AllPointsArePlaces() {
        // A comparison with NaN is false, so a NaN coordinate fails here just as an infinite one
        // or 1e300 does. With no points stored the check passes.
        return std::ranges::all_of(all(DB_POINT), [](int id) {
            const Vector_c p = read<db_point_s>(id).p;
            return std::abs(p.x) < 1e11 && std::abs(p.y) < 1e11 && std::abs(p.z) < 1e11;
        });
    }
};

}  // namespace

TEST_F(BadInput, ScriptsGiveEveryCallbackPicksThatItCannotUse) {
    Do("ail_create_part_by_two_points", "beam", "0,0 6000,0 0,2000 6000,2000");
    // Both names are built while the parts still exist. After the deletion below, gone is a
    // well-formed reference to an identifier without an object.
    const std::string beam = "obj#" + std::to_string(all(DB_PART)[0]), gone = "obj#" + std::to_string(all(DB_PART)[1]);
    library().DeleteObjects({all(DB_PART)[1]});
    library().CommitChanges();
    std::string endless = "posc#";
    for (int i = 0; i < 500; ++i) endless += "5:5:5;";

    const auto callbacks = CallbacksOfStates();
    EXPECT_GT(callbacks.size(), 200u);
    for (const auto& [callback, parameter] : callbacks) {
        // The eight lists run without an INTERRUPT between them, so a later list meets whatever
        // the earlier ones left behind. 1e999 overflows a double, while 1e300 is finite but its
        // square is not; 7:7:7 six times over gives a line or a plane no direction.
        for (const std::vector<std::string>& picks : std::vector<std::vector<std::string>>{
                 {gone},
                 {gone, gone, "pos#0:0:0;100:0:0;0:100:0"},
                 {beam, gone + ";-1;2147483647", "posc#0:0:0;100:0:0;0:100:0"},
                 {"obj#", "posc#", "poso#"},
                 {"posc#", "obj#"},
                 {"pos#nan:0:0;inf:0:0;1e300:-1e300:0;0:1e999:0;1e300:1e300:0;0:0:0"},
                 {"pos#7:7:7;7:7:7;7:7:7;7:7:7;7:7:7;7:7:7"},
                 {endless},
             })
            system.Run(callback, parameter, picks);
        das_sendmessage("INTERRUPT");
        ASSERT_TRUE(AllPointsArePlaces()) << callback;
    }
    EXPECT_TRUE(system.SaveModel());
}

TEST_F(BadInput, KeyInsThatAreNoCoordinates) {
    for (const std::string& text : std::vector<std::string>{"",
                                                            "abc",
                                                            "@",
                                                            "#",
                                                            "!",
                                                            ",",
                                                            ",,,,",
                                                            "<",
                                                            "5<<",
                                                            "1,2<3",
                                                            "3*",
                                                            "*",
                                                            "-",
                                                            "nan,nan",
                                                            "inf,0",
                                                            "1e999,0",
                                                            "1e300,1e300",
                                                            "#1e300",
                                                            "@1e300<1e300",
                                                            "1/0,0",
                                                            "\xff\xfe",
                                                            std::string(1000, '9') + ",0"}) {
        for (const char* command : {"ail_create_part_by_two_points", "ail_create_vertex_point"}) {
            ASSERT_EQ(das_startcommand(command, ""), 0);
            // For the two-point command this is the first end, so the typed text stands for the
            // second.
            Pick("1000,1000");
            system.Run("acmdKeyInCB", "1");
            drive::Type("KeyIn", "LocationTF", text);
            system.Press("KeyIn", "keyin_ok");
            ASSERT_TRUE(AllPointsArePlaces()) << text;
            // A text that came out as 1000,1000 again would give a beam without length, which must
            // not be stored.
            for (const int part : all(DB_PART)) EXPECT_NE(library().GetAxisPoints(part)[0], library().GetAxisPoints(part)[1]) << text;
            EXPECT_EQ(acmd_get_context_depth(), 1) << text << ": the command goes on";
            das_sendmessage("INTERRUPT");
        }
    }
}
