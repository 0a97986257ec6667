/*
 * Runs modelling commands through menu actions, picks and answered prompts, then checks the tree
 * of assemblies that results, written as a short text. The fixture lists the ids of the parts in
 * the order they were made, and a part's place there is its letter, so a test that deletes a part
 * has to keep the list in step before it compares. Selection is a shared table that is refilled
 * for an action, and an answer is given before the action that asks. Tests further down read the
 * status bar after numbering instead.
 */
#include <map>

#include "base/model_library.h"
#include "commands/model/model_view.h"
#include "corpa/records/assembly.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "fenestra/frames.h"
#include "geometry/vector_math.h"
#include "misc/objects/assembly_commands.h"
#include "misc/objects/cast_unit_commands.h"
#include "shell/startup/appl_script.h"
#include "view/selection/highlight_sets.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

// Parts are put together as assemblies and cast units, and taken apart again, from the menu.

namespace drive = fenestra::drive;

namespace {

class Assemblies : public ModelView {
protected:
    // Takes the part with the last id in the model as the one just made, so the command has to
    // make its part, or the former last one would be listed twice.
    int Part(const char* command, const char* parameter, const char* picks) {
        Do(command, parameter, picks);
        parts.push_back(all(DB_PART).back());
        return parts.back();
    }
    int Column() { return Part("ail_create_column", "column", "1000,1000"); }
    // The plate is a square of 500 with x as its left edge: 3000 gives the points 3000,0 3500,0
    // 3500,500 3000,500 and 3000,0 again, which closes the outline.
    int Plate(int x) {
        const std::string left = std::to_string(x), right = std::to_string(x + 500);
        return Part("ail_create_contour_plate", "", (left + ",0 " + right + ",0 " + right + ",500 " + left + ",0").c_str());
    }
    int Concrete(const char* picks) { return Part("ail_create_part_by_two_points", "concrete_beam", picks); }
    // The first part leads: with connectAssemblies set, the second one joins its assembly. The
    // commit closes the weld as an undo step of its own, so a test takes back a beam and its weld
    // with two Undo.
    static void Weld(int main, int secondary) {
        db_weld_s weld;
        weld.connectAssemblies = 1;
        ASSERT_TRUE(models().CreateWeld(weld, main, secondary));
        models().CommitChanges();
    }

    // The ids become the whole selection, in the order given, and may be parts and assemblies
    // mixed, as the kind is asked for each. An empty list, as for Undo, just clears the table.
    static void Run(const char* action, const Ids_t& selected) {
        selt_clear_table();
        for (const int id : selected) selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
        EXPECT_TRUE(drive::RunAction(action)) << action;
    }

    // Parts are a, b, c … as they were made, main parts in capitals: "(Ab(C))(D)".
    std::string Shape(int above = 0) const {
        // One call writes one level of the tree: the assemblies whose parent is above, 0 being the
        // top. An assembly without parts still comes out as "()", so one that an action leaves
        // behind spoils the comparison.
        std::map<std::string, std::string> sorted;
        for (const int id : all(DB_ASSEMBLY)) {
            const auto assembly = read<db_assembly_s>(id);
            if (assembly.parent != above) continue;
            std::string text, key;
            // Reads the listed parts from the model, so the id of a deleted part must be gone from
            // the list by now. The index gives the letter: the third part is c, or C where it
            // leads.
            for (size_t i = 0; i < parts.size(); ++i)
                if (read<db_part_s>(parts[i]).assembly == id) text += char((assembly.mainObject == parts[i] ? 'A' : 'a') + i);
            text += Shape(id);
            // Sorting goes by small letters, as capitals come first in the character set: "aB" and
            // "C" would else come out as "(C)(aB)". So a change of main part doesn't reorder the
            // text.
            for (const char letter : text) key += char(std::tolower(letter));
            sorted[key] += '(' + text + ')';
        }
        std::string shape;
        for (const auto& [key, text] : sorted) shape += text;
        return shape;
    }

    Ids_t parts;
};

}  // namespace

TEST_F(Assemblies, PlatesJoinAColumnAndEachStepIsUndone) {
    const int column = Column(), first = Plate(3000), second = Plate(5000);
    // The selected plates wait for the pick that tells where they go; 1000,1000 is where Column()
    // stands.
    Run("AddToAssembly", {first, second});
    Pick("1000,1000");
    EXPECT_EQ(Shape(), "(Abc)");
    EXPECT_TRUE(sel_is_highlighted(column, 0));
    Run("ChangeMainObject", {first});
    EXPECT_EQ(Shape(), "(aBc)");
    Run("ExplodeAssembly", {second});
    EXPECT_EQ(Shape(), "(A)(B)(C)");

    // Going back, each Undo takes one action: the explosion, then the change of main part, then
    // the joining. The parts stay, as they were made before these three steps.
    for (const char* before : {"(aBc)", "(Abc)", "(A)(B)(C)"}) {
        Run("Undo", {});
        EXPECT_EQ(Shape(), before);
    }
    EXPECT_EQ(all(DB_PART).size(), 3u);
}

TEST_F(Assemblies, WeldsGoOnlyWhenTheUserAgrees) {
    const int column = Column(), welded = Plate(3000), loose = Plate(5000);
    Weld(column, welded);
    // This plate joins without a weld, so the model holds a single weld, while exploding by the
    // loose plate still concerns it.
    ASSERT_EQ(cmdAddToAssembly(loose, column), 1);
    // Answer 2 refuses. The three cases start from a welded part, from a part without a weld and
    // from the assembly's own id. After each the shape and the one weld must be untouched, so the
    // next case starts from the same state.
    for (const auto& [action, selected] :
         {std::pair{"RemoveFromAssembly", welded}, {"ExplodeAssembly", loose}, {"ExplodeAssembly", models().GetAssemblyOf(column)}}) {
        system.Answer("delete those welds", 2);
        Run(action, {selected});
        EXPECT_EQ(Shape(), "(Abc)") << action;
        EXPECT_EQ(all(DB_WELDING).size(), 1u);
    }
    // Answer 1 agrees: the welded plate leaves together with its weld, while the loose one stays
    // with the column.
    system.Answer("delete those welds", 1);
    Run("RemoveFromAssembly", {welded});
    EXPECT_EQ(Shape(), "(Ac)(B)");
    EXPECT_TRUE(all(DB_WELDING).empty());
    EXPECT_EQ(models().GetAssemblyService()->GetEditMode(), 0);
}

TEST_F(Assemblies, WhatIsWeldedTogetherInTheShopIsOneWhateverWasPickedFirst) {
    const auto beam = [this](const char* picks) { return Part("ail_create_part_by_two_points", "beam", picks); };
    const auto weld = [this](const char* picks) { Do("ail_create_welding", "", picks); };
    // Letters: a and b are the chords at y 1000 and 4000, c and d the posts at x 2000 and 5000.
    // Welds are picked by points, so 4000,1000 means a and 2000,2000 means c.
    for (const char* picks : {"1000,1000 7000,1000", "1000,4000 7000,4000", "2000,1000 2000,4000"}) beam(picks);
    beam("5000,1000 5000,4000");
    weld("4000,1000 2000,2000");
    weld("4000,1000 5000,2000");
    ASSERT_EQ(Shape(), "(Acd)(B)");
    // Here b is picked first, yet a still leads, since c already belongs to the assembly of a.
    weld("4000,4000 2000,2000");
    EXPECT_EQ(Shape(), "(Abcd)") << "the second chord has got the post, and all that is on it";
    Run("Undo", {});
    EXPECT_EQ(Shape(), "(Acd)(B)");
    weld("5000,2000 4000,4000");
    EXPECT_EQ(Shape(), "(Abcd)");

    Run("DeleteSelected", {all(DB_WELDING).back()});
    EXPECT_EQ(Shape(), "(Acd)(B)");
    beam("1000,6000 4000,6000");
    beam("2000,6000 2000,6500");
    weld("3000,6000 2000,6400");
    // Ties c to f and so merges two groups that had main parts of their own, a and e. Taking it
    // away must give e its lead back.
    weld("2000,2000 2000,6400");  // by mistake
    EXPECT_EQ(Shape(), "(Acdef)(B)");
    Run("DeleteSelected", {all(DB_WELDING).back()});
    EXPECT_EQ(Shape(), "(Acd)(B)(Ef)") << "with the main part that it had";
    Run("DeleteSelected", {parts[0]});
    // With a gone from the list, b to f become a to e, so "(De)" is the pair that was e and f.
    parts.erase(parts.begin());
    EXPECT_EQ(Shape(), "(A)(B)(C)(De)") << "nothing holds the two posts together any more";
}

TEST_F(Assemblies, TwoFlightsOfStairsAreEqualWhicheverStringerLeads) {
    Ids_t flights;
    for (const bool isTurned : {false, true}) {  // by 180 degrees on the plan
        const auto beam = [&](const char* profile, Vector_c a, Vector_c b) {
            db_part_s part;
            part.profile = profile;
            part.material = "S235JR";
            part.place.depth = 0;
            // Turning by 180 degrees maps each point through 4000,450: the end at 3000,0 goes to
            // 5000,900.
            if (isTurned) {
                a = Vector_c{8000, 900, 0} - a;
                b = Vector_c{8000, 900, 0} - b;
            }
            return models().CreateBeam(part, a, b);
        };
        const int left = beam("PL10*200", {0, 0, 0}, {3000, 0, 0}), right = beam("PL10*200", {0, 900, 0}, {3000, 900, 0}),
                  tread = beam("L80*80*8", {700, 5, 0}, {700, 895, 0});
        // The first weld decides which stringer leads, so the two flights get opposite ones, as
        // the check of the main part confirms.
        Weld(isTurned ? right : left, tread);
        Weld(isTurned ? left : right, tread);
        flights.push_back(models().GetAssemblyOf(tread));
        EXPECT_EQ(models().GetMainPart(flights.back()), isTurned ? right : left);
    }
    EXPECT_TRUE(drive::RunAction("NumberModified"));
    // Without this, two assemblies that got no number would count as equal with 0.
    EXPECT_GT(read<db_assembly_s>(flights[0]).number.number, 0);
    EXPECT_EQ(read<db_assembly_s>(flights[0]).number.number, read<db_assembly_s>(flights[1]).number.number);
}

TEST_F(Assemblies, ATreadThatNoLongerReachesTheWebOfItsTurnedStringerIsTold) {
    const auto play = [](const std::string& lines) {
        std::istringstream each(lines);
        for (std::string line; std::getline(each, line);) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    };
    // The first value needs no prefix, since it is put in after "set part_attrib "; further ones
    // bring their own line in the text. What isn't set keeps its value, such as the depth that is
    // set once for both beams.
    const auto draw = [&](const std::string& values, const std::string& ends) {
        play("action PartProperties\nset part_attrib " + values + "\npush part_attrib ok\nrun acmd_create_part_by_two_points beam pos#" +
             ends);
        return models().db_last_object_id(DB_PART);
    };
    play("action PartProperties\nset part_attrib position_depth Behind\nset part_attrib position_plane Right\npush part_attrib ok");
    const int stringer = draw("profile UPN200\nset part_attrib rotation Below", "0:0:1000;3000:0:1000"),
              tread =
                  draw("profile PL6*220\nset part_attrib rotation Front\nset part_attrib position_plane Middle", "500:0:900;500:900:900");
    Weld(stringer, tread);
    play("action NumberModified");
    // A plain ending here shows that the two touch before the stringer is turned.
    EXPECT_STREQ(daf_getstatusbartext("main_frame", "status_text_1"), "Numbering finished.");
    // Turns the stringer from Below to Top and leaves tread and weld as they were, so the contact
    // is lost by a change of one part alone.
    play("objects " + std::to_string(stringer) +
         "\naction acmd_display_selected_object_dialog\npush part_attrib all_values\nset part_attrib rotation_enable 1\n"
         "set part_attrib rotation Top\npush part_attrib modify\npush part_attrib cancel\naction NumberModified");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Welded, but too far apart to touch", daf_getstatusbartext("main_frame", "status_text_1"));
}

TEST_F(Assemblies, WeldedAcrossAGapAreToldOnceTheirWeldCountsNoLength) {
    const auto play = [](const std::string& lines) {
        std::istringstream each(lines);
        for (std::string line; std::getline(each, line);) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    };
    const auto draw = [&](const std::string& profile, const std::string& ends) {
        play("action PartProperties\nset part_attrib profile " + profile +
             "\nset part_attrib rotation Top\nset part_attrib position_plane Middle\nset part_attrib position_depth Middle\n"
             "push part_attrib ok\nrun acmd_create_part_by_two_points beam pos#" +
             ends);
        return models().db_last_object_id(DB_PART);
    };
    // Touching at the start: the shell reaches up to 95, half of 190, and the stiffener down to
    // 143 - 48 = 95.
    const int shell = draw("HEA200", "0:0:0;2000:0:0"), stiffener = draw("HEA100", "500:0:143;1500:0:143");  // 190 and 96 high
    Weld(shell, stiffener);
    // The moves add up: the first leaves a gap of 1, which still counts as contact, the second a
    // gap of 3. The weld's reported length has to turn 0 in the same step as the message comes.
    for (const auto& [up, isTold] : {std::pair("1", false), {"2", true}}) {
        play("objects " + std::to_string(stiffener) + "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz " + up +
             "\npush Move dia_move_apply\npush Move dia_move_ok\naction NumberModified");
        const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
        EXPECT_EQ(told.find("Welded, but too far apart to touch") != told.npos, isTold) << told;
        model::store::Value_t length = 0.0;
        EXPECT_TRUE(models().GetReportValue(all(DB_WELDING).front(), "LENGTH", length));
        EXPECT_EQ(std::get<double>(length) == 0, isTold);
    }
}

TEST_F(Assemblies, WhatTurnsBackTooSharplyToBeMadeIsToldByNumbering) {
    // The second leg runs back from 4000,0 to 1000,300, so just under 6 degrees lie between the
    // two legs of a flat that is 300 wide. Numbering still finishes, and names the part by its
    // mark.
    for (const char* line : {"action PartProperties", "set part_attrib profile FL300*12", "set part_attrib rotation Top",
                             "push part_attrib ok", "action CreatePolybeam", "keyin 1000,0", "keyin 4000,0", "keyin 1000,300",
                             "keyin 1000,300", "action Interrupt", "action NumberModified"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    EXPECT_STREQ(daf_getstatusbartext("main_frame", "status_text_1"),
                 "Numbering finished. Their shape can't be made as it was drawn: P\\1");
}

TEST_F(Assemblies, WhatHoldsNothingIsTold) {
    const auto play = [](const char* line) { EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line; };
    Part("ail_create_part_by_two_points", "beam", "1000,3000 7000,3000");
    Part("ail_create_part_by_two_points", "beam", "1000,5000 7000,5000");
    Do("ail_create_welding", "", "4000,3000 4000,5000");
    EXPECT_TRUE(std::string_view(daf_getstatusbartext("main_frame", "status_text_1")).starts_with("The weld has no length"));
    play("action NumberModified");
    EXPECT_STREQ(daf_getstatusbartext("main_frame", "status_text_1"), "Numbering finished. Welded, but too far apart to touch: A\\1");
    // The first point picks the beam at y 3000; the other two give a line at y 4000, parallel to
    // it, which doesn't cross it.
    Do("ail_create_fitting", "", "4000,3000 1000,4000 7000,4000");
    EXPECT_TRUE(all(DB_FITTING).empty()) << "a line along the beam";

    for (const char* line : {"action CreateColumn", "keyin 0,0", "action Interrupt", "action \"Detail 1101\""}) play(line);
    // The first round finds nothing there and prepares no answer. In the second, answer 2 keeps
    // the count at 1; in the third, answer 1 adds another, which makes 2. Joints and macros are
    // added up, so it doesn't matter as which of them the detail is stored.
    for (const int wanted : {1, 1, 2}) {
        const size_t before = all(DB_JOINT).size() + all(DB_MACRO).size();
        if (before) system.Answer("Similar objects", wanted == 1 ? 2 : 1);
        for (const char* line : {"pick \"View_01 window_1\" 0 0 2000", "keyin 0,0,0"}) play(line);
        EXPECT_EQ(all(DB_JOINT).size() + all(DB_MACRO).size(), static_cast<size_t>(wanted)) << "base plates on one foot";
    }
}

TEST_F(Assemblies, BoltsThatAChangeLeftBehindAreTold) {
    const auto play = [](std::initializer_list<const char*> lines) {
        for (const char* line : lines) EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    };
    const auto told = [&play] {
        play({"action NumberModified"});
        return std::string(daf_getstatusbartext("main_frame", "status_text_1"));
    };
    const int beam = Part("ail_create_part_by_two_points", "beam", "1000,250 7000,250");
    Part("ail_create_contour_plate", "", "4000,0 4500,0 4500,500 4000,500 4000,0");
    // Both plates cover the bolts at y 250. This one reaches down to y -300 as well, so the pick
    // at 4450,-250 hits it alone.
    const int lower = Part("ail_create_contour_plate", "", "4000,-300 4500,-300 4500,500 4000,500 4000,-300");
    play({"action CreateBolts", "pick \"View_01 window_1\" 2000 250 0", "pick \"View_01 window_1\" 4450 450 0",
          "pick \"View_01 window_1\" 4450 -250 0", "pick \"View_01 window_1\" 0 0 0 2", "keyin 4150,250,0", "keyin 4400,250,0",
          "action Interrupt"});
    ASSERT_EQ(all(DB_SCREW).size(), 1u);
    EXPECT_EQ(told(), "Numbering finished.");
    // The moves add up. The lower plate goes to y 700 and beyond, off the bolts at 250, and is
    // missed alone. When the beam has gone to 1250 as well, the marks of all three are named.
    for (const auto& [part, missed] :
         {std::pair(lower, "A\\3"), {beam, "A\\1, A\\2, A\\3"}}) {  // then each bolt is alone in the other plate
        selt_clear_table();
        selt_select_object(SELT_ADD, part, 0, SEL_PART);
        play({"action MoveTranslate", "push Move dia_move_clear", "set Move dy 1000", "push Move dia_move_apply", "push Move dia_move_ok"});
        EXPECT_TRUE(told().starts_with(std::string("Numbering finished. Bolted, but the bolts miss a part: ") + missed + ". ")) << missed;
    }
}

TEST_F(Assemblies, BoltsThatHangInTheAirAreTold) {
    Part("ail_create_part_by_two_points", "beam", "1000,250 7000,250");
    const auto play = [](std::initializer_list<std::string> lines) {
        for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
        EXPECT_TRUE(vgRunScriptLine("action NumberModified", nullptr));
        return std::string(daf_getstatusbartext("main_frame", "status_text_1"));
    };
    EXPECT_EQ(play({"action CreateBolts", "pick \"View_01 window_1\" 2000 250 0", "pick \"View_01 window_1\" 0 0 0 2", "keyin 6000,250,0",
                    "keyin 6300,250,0", "action Interrupt"}),
              "Numbering finished.");
    ASSERT_EQ(all(DB_SCREW).size(), 1u);
    // From y 250 the bolts go to 1750, clear of the only beam. The empty list below then runs
    // numbering alone.
    ASSERT_TRUE(models().MoveObjects(all(DB_SCREW), {0, 1500, 0}) && models().CommitChanges());
    const std::string told = play({});
    EXPECT_TRUE(told.starts_with("Numbering finished. Bolted, but the bolts miss a part: A\\1. ")) << told;
}

TEST_F(Assemblies, NestAndLeaveNoEmptyOnes) {
    const int a = Column(), b = Plate(3000), c = Plate(5000), d = Plate(7000);
    Run("MakeAssembly", {a, b, c});
    EXPECT_EQ(Shape(), "(Abc)(D)");
    Run("MakeAssembly", {b, d});
    EXPECT_EQ(Shape(), "(Abc)(D)") << "neither loose nor of one assembly";

    // With answer 2 the two parts of one assembly become a subassembly there, led by b, while the
    // assembly of d is left out.
    system.Answer("Whole assemblies", 2);
    Run("MakeAssembly", {b, c, models().GetAssemblyOf(d)});
    EXPECT_EQ(Shape(), "(A(Bc))(D)");
    Run("ExplodeSubassembly", {c});
    EXPECT_EQ(Shape(), "(Abc)(D)");

    // Two whole assemblies get a parent with no parts of its own, hence the double bracket.
    Run("MakeAssembly", {models().GetAssemblyOf(a), models().GetAssemblyOf(d)});
    EXPECT_EQ(Shape(), "((Abc)(D))");
    // The id is taken now, since after the removal a is no longer below it. What remains in the
    // parent is d, which must then be its main part, and exploding the parent must leave no empty
    // "()".
    const int top = models().GetAssemblyService()->GetTopAssembly(a);
    Run("RemoveFromAssembly", {models().GetAssemblyOf(a)});
    EXPECT_EQ(models().GetMainPart(top), d);
    Run("ExplodeAssembly", {top});
    EXPECT_EQ(Shape(), "(Abc)(D)");
}

TEST_F(Assemblies, ThatCantBeMadeNameThePartThatHasOne) {
    const int column = Column(), welded = Plate(3000), loose = Plate(5000);
    Weld(column, welded);
    // The callback has no capture, so that it converts to a plain function pointer, and told has
    // to be static for it to write there. Being static, it is cleared at each call. The action's
    // own result isn't checked, as it may be refused.
    const auto make = [](const Ids_t& selected) {
        static std::string told;
        told.clear();
        std::string line = "objects";
        for (const int id : selected) line += ' ' + std::to_string(id);
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr));
        vgRunScriptLine("action MakeAssembly", [](const char* text) { told = text; });
        return told;
    };
    const std::string told = make({loose, column});
    EXPECT_NE(told.find("COLUMN " + std::to_string(column) + " belongs to an assembly already"), told.npos) << told;
    EXPECT_EQ(Shape(), "(Ab)(C)");
    // Given as a whole assembly, the welded pair is nested below the loose plate, which leads.
    EXPECT_EQ(make({models().GetAssemblyOf(column), loose}), "");
    EXPECT_EQ(Shape(), "(C(Ab))");
}

TEST_F(Assemblies, ConcretePartsBecomeOneCastUnitWithEmbeddedSteel) {
    const int a = Concrete("0,3000 4000,3000"), b = Concrete("0,5000 4000,5000"), plate = Plate(3000);
    Run("CreateCastUnit", {plate});
    EXPECT_NE(system.TakeLog().find("because no parts were selected"), std::string::npos);
    // The part a leads, though b comes first in the selection.
    Run("CreateCastUnit", {b, a});
    EXPECT_EQ(Shape(), "(Ab)(C)");
    EXPECT_TRUE(models().IsCastUnit(models().GetAssemblyOf(b)));

    // Answer 1 accepts a part that differs from the unit. The pick at 2000,3000 lies on a, and the
    // plate goes in as a subassembly of its own.
    system.Answer("differ from the cast unit", 1);
    Run("AddToCastUnit", {plate});
    Pick("2000,3000");
    EXPECT_EQ(Shape(), "(Ab(C))");
    Weld(Part("ail_create_part_by_two_points", "beam", "6000,3000 9000,3000"), plate);
    EXPECT_EQ(Shape(), "(Ab(Cd))") << "the beam joins the embedded plate";
    // One Undo is for the weld, one for the beam. The beam's id has to leave the list too, or
    // Shape would read a part that is gone.
    Run("Undo", {});
    Run("Undo", {});
    parts.pop_back();
    Run("RemoveFromCastUnit", {plate});
    EXPECT_EQ(Shape(), "(Ab)(C)");
    Run("Undo", {});
    Run("ExplodeCastUnit", {a, b});
    EXPECT_EQ(Shape(), "(A)(B)(C)");
    EXPECT_TRUE(sel_is_highlighted(plate, 0));
    // The removal was taken back before the explosion, so it is missing here: what is undone is
    // the explosion, then the adding of the plate, then the making of the unit.
    for (const char* before : {"(Ab(C))", "(Ab)(C)", "(A)(B)(C)"}) {
        Run("Undo", {});
        EXPECT_EQ(Shape(), before);
    }

    Do("ail_create_single_rebar", "", "1000,3000 0,3000 4000,3000 0,0+");
    const Ids_t bars = all(DB_REBAR);
    ASSERT_EQ(bars.size(), 1u);
    EXPECT_EQ(AddToCastUnit(b, {a, bars[0]}, {}), models().GetAssemblyOf(b)) << "a bar follows its part, and is no failure";
    // Answer 2 declines the plate, and 0 comes back although a is in the unit already. This unit
    // was built up around b, so b leads.
    system.Answer("differ from the cast unit", 2);
    EXPECT_EQ(AddToCastUnit(b, {a, plate}, {}), 0) << "the plate was not wanted";
    EXPECT_EQ(Shape(), "(aB)(C)");
}

TEST_F(Assemblies, EmbeddedSteelGoesWithItsConcreteIntoAnotherUnit) {
    const int a = Concrete("0,3000 4000,3000"), b = Concrete("0,5000 4000,5000"), plate = Plate(3000);
    system.Answer("differ from the cast unit", 1);
    Run("AddToCastUnit", {plate});
    Pick("2000,5000");
    ASSERT_EQ(Shape(), "(A)(B(C))");
    // The plate isn't selected, yet it comes along, still nested. The same is expected after the
    // Undo, when a new unit is made of the two concrete parts.
    Run("AddToCastUnit", {b});
    Pick("2000,3000");
    EXPECT_EQ(Shape(), "(Ab(C))");
    Run("Undo", {});
    Run("CreateCastUnit", {a, b});
    EXPECT_EQ(Shape(), "(Ab(C))");
}
