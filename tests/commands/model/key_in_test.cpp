/*
 * Follows a typed position from the key that opens the dialog to the point that reaches the
 * waiting command. The tests start a command, give it clicks where a last pick matters, and hand
 * their text to the dialog. The outcome is then read from the last pick, the created objects or
 * the state of the dialog. Where a loop starts the command anew for a text or key, it ends the
 * round with INTERRUPT, so that no picks carry over inside a running command.
 */
#include <string>

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "commands/model/model_view.h"
#include "fenestra/inside/actions.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "geometry/vector_math.h"

// Positions that the user types while a command waits for a pick.

namespace drive = fenestra::drive;

namespace {

class KeyIn : public ModelView {
protected:
    // Opens the dialog with the first character alone, as a key press would, and then enters the
    // whole text. The entry has to replace that character: were it kept, "10,20" would read
    // 110,20. An empty text works too, since substr(0, 1) of it is empty.
    void Type(const std::string& text) {
        system.Run("acmdKeyInCB", text.substr(0, 1));
        EXPECT_TRUE(drive::Type("KeyIn", "LocationTF", text));
        system.Press("KeyIn", "keyin_ok");
    }
    // Rounds to whole units, so that small errors of the transformations stay out of the compared
    // text.
    static std::string LastPick() {
        Vector_c p;
        return acmd_stack_get_last_pick(p) ? tools::FormatText("%g,%g,%g", std::round(p.x), std::round(p.y), std::round(p.z)) : "none";
    }
};

}  // namespace

TEST_F(KeyIn, TextsBecomePicks) {
    struct Case {
        const char *text, *picked;  // global, after a pick at 1000,1000
    };
    for (const auto& [text, picked] : {
             // Plain numbers and $ count in the work plane, whose origin is at 100,0,0: 10 becomes
             // 110. With @ they count from the last pick, 1000 + 10, and with ! from the global
             // origin. 500<90 is a length and an angle, so 0,500 in the plane and 100,500
             // globally. A second angle rises out of the plane: 500<0<90 ends 500 above the
             // origin.
             Case{"10,20", "110,20,0"},
             Case{"10,20,30", "110,20,30"},
             Case{"$10,20", "110,20,0"},
             Case{"@10,20", "1010,1020,0"},
             Case{"!10,20", "10,20,0"},
             Case{"500<90", "100,500,0"},
             Case{"@500<90", "1000,1500,0"},
             Case{"500<0<90", "100,0,500"},
             Case{"!500<90", "0,500,0"},
         }) {
        ASSERT_EQ(das_startcommand("ail_create_vertex_point", ""), 0);
        Pick("1000,1000");
        // Comes after the pick, which thus still counts in the plane from before the move. The
        // name hides the fixture's system in this body only; Type goes on using the member.
        const geometry::SystemScope system(geometry::Current());
        geo_set_transformation_by_three_points({100, 0, 0}, {1100, 0, 0}, {100, 1000, 0});  // a work plane that begins elsewhere
        Type(text);
        EXPECT_EQ(LastPick(), picked) << text;
        das_sendmessage("INTERRUPT");
    }
}

TEST_F(KeyIn, OpensWithTheFirstKeyOfAPosition) {
    // The string_view leaves out the closing null, which a loop over the bare literal would send
    // as a tenth key.
    for (const char key : std::string_view("09-.@$#!*")) {
        ASSERT_EQ(das_startcommand("ail_create_vertex_point", ""), 0);
        drive::Key(std::isdigit(key) ? key : fenestra::SignKeys + key, true);
        EXPECT_EQ(drive::Text("KeyIn", "LocationTF"), std::string(1, key));
        system.Press("KeyIn", "keyin_cancel");
        das_sendmessage("INTERRUPT");
    }
}

TEST_F(KeyIn, APrefixMayBeAnyCharacter) {
    // The second text is a backslash followed by 167, the decimal code of §, so both settings must
    // give the same prefix.
    for (const char* option : {"§", "\\167"}) {
        optOptions_c::Get().SetString("QZ_KEYIN_RELATIVE_PREFIX", option);
        ASSERT_EQ(das_startcommand("ail_create_vertex_point", ""), 0);
        Pick("1000,1000");
        system.Run("acmdKeyInCB", "@");
        EXPECT_EQ(drive::Text("KeyIn", "LocationTF"), "§");
        EXPECT_TRUE(drive::Type("KeyIn", "LocationTF", "§10,20"));
        system.Press("KeyIn", "keyin_ok");
        EXPECT_EQ(LastPick(), "1010,1020,0") << option;
        das_sendmessage("INTERRUPT");
    }
    optOptions_c::Get().SetString("QZ_KEYIN_RELATIVE_PREFIX", "");
}

TEST_F(KeyIn, DistancesRunTowardsThePointer) {
    for (const char* text : {"500", "#500", "#300,400"}) {
        ASSERT_EQ(das_startcommand("ail_create_part_by_two_points", "beam"), 0);
        Pick("1000,1000");
        drive::PointerInput_s move;
        move.x = 1;
        move.y = 1;
        drive::Pointer(view, move);
        // Asks where the pointer lies in the model, so the expected direction needs no knowledge
        // of the window's size or scale.
        dia_snap_numeric_values_t shown;
        diaNumericSnapGetValues(&shown);
        const Vector_c first{1000, 1000, 0}, way = Vector_c{shown.x, shown.y, 0} - first;
        Type(text);
        ASSERT_EQ(all(DB_PART).size(), 1u) << text;
        const Vector_c beam = library().GetAxisPoints(all(DB_PART)[0])[1] - first;
        EXPECT_NEAR(geometry::Length(beam), 500, 0.01) << text;
        const bool isAside = std::string(text) == "#300,400";
        // The dot product is the share of the beam that runs along the pointer's direction. For
        // "#300,400" this is 300, with 400 to the side, and the length is still 500.
        EXPECT_NEAR(geometry::Dot(beam, geometry::Normalised(way)), isAside ? 300 : 500, 0.01) << text;
        das_sendmessage("INTERRUPT");
        // The next round expects exactly one part, so this one must go.
        library().DeleteObjects(all(DB_PART));
        library().CommitChanges();
    }

    // In a polyline from its last corner; not from nowhere, nor without a direction.
    const auto isRefused = [&] {
        Type("500");
        // Read between OK and Cancel, because Cancel closes the dialog whatever OK has done.
        const bool isOpen = kit_dad_getdialogstate("KeyIn") == 3;
        system.Press("KeyIn", "keyin_cancel");
        return isOpen;
    };
    // Without this the last beam's pick would serve as a start, and the first refusal would not
    // come.
    acmd_forget_last_pick_point();
    ASSERT_EQ(das_startcommand("ail_create_polygon_profile", "beam"), 0);
    EXPECT_TRUE(isRefused());
    Pick("0,0 3000,4000");
    EXPECT_TRUE(isRefused());
    drive::PointerInput_s away;
    away.x = away.y = 1;
    drive::Pointer(view, away);
    Type("500");
    Vector_c corner;
    ASSERT_TRUE(acmd_stack_get_last_pick(corner));
    EXPECT_NEAR(geometry::Distance(corner, {3000, 4000, 0}), 500, 0.01);
}

TEST_F(KeyIn, SlipsWaitForTheirCorrection) {
    ASSERT_EQ(das_startcommand("ail_create_vertex_point", ""), 0);
    // A letter o in place of a zero, a word, one number too many, a prefix without numbers, and
    // nothing at all.
    for (const char* text : {"60o0,0", "abc", "1,2,3,4", "@", ""}) {
        Type(text);
        EXPECT_EQ(kit_dad_getdialogstate("KeyIn"), 3) << text;
        EXPECT_TRUE(all(DB_POINT).empty()) << text;
    }
    // An empty place between commas is accepted. The single point also shows that the slips before
    // it left none behind.
    Type("6000,,0");
    EXPECT_NE(kit_dad_getdialogstate("KeyIn"), 3);
    EXPECT_EQ(all(DB_POINT).size(), 1u);
}
