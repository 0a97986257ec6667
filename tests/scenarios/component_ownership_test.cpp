// A component owns what it has made, and nothing else; and it travels whole.

#include <gtest/gtest.h>

#include <sstream>

#include "base/model_library.h"
#include "components/rpc/rpclib.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/store/store.h"
#include "dialogs/parts/part_values.h"
#include "fenestra/drive.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "model/components/component_commands.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;
using model::store::Db;

namespace {

// Each test gets a new model and works on it much as a user would: Play runs script lines that
// fill dialogs, press buttons and pick points, while Part and JoinByEndPlate call the model
// directly. Both ways end in the same store, which Db then reads for counts, members and records.
// Values in the part dialogs and the collection shown in the catalog are shared by the tests, so
// the constructor saves the first and the destructor puts both back.
class Ownership : public testing::Test {
protected:
    Ownership() {
        // Copied before anything runs, since tests press apply and ok in the part dialogs and
        // would otherwise hand their profiles on to the next test.
        for (const auto& one : dia_part_dialogs()) applied.push_back(one.values);
        system.NewModel();
    }
    ~Ownership() override {
        // Some tests leave the catalog at the collection Custom. It can be set back only while its
        // dialog is open, hence the action first.
        if (drive::RunAction("ComponentCatalog")) drive::Choose("ElementCatalogDialog", "optMnuCollections", "Basic components");
        // Matched by position: applied[i] belongs to the i-th dialog, so the list of dialogs must
        // keep its order during a test.
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
        rpc_CloseAllConnections();
    }

    static void Play(const std::string& script) {
        std::istringstream lines(script);
        // std::ws skips indentation and blank lines alike, which lets the scripts below be
        // indented as raw strings. A line that fails is reported with its text, and the lines
        // after it still run.
        for (std::string line; std::getline(lines >> std::ws, line);) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    }
    // Makes a part from a to b and commits it at once, so that the store and the scripts that
    // follow can use the returned id.
    static int Part(const char* name, const char* profile, const char* material, Vector_c a, Vector_c b) {
        db_part_s part;
        part.name = name;
        part.profile = profile;
        part.material = material;
        part.group = "3";
        part.place.rotation = 1;
        const int id = models().CreateBeam(part, a, b);
        models().CommitChanges();
        return id;
    }
    struct Joined_s {
        int column, beam, component;
    };
    // The column is the main part and the beam, which meets it at half its height of 4000, the
    // secondary one. What the component makes, a plate, a weld and a bolt group, is found
    // afterwards as its children.
    static Joined_s JoinByEndPlate() {
        const int column = Part("COLUMN", "HEA300", "S235JR", {0, 0, 0}, {0, 0, 4000}),
                  beam = Part("BEAM", "IPE300", "S235JR", {0, 0, 2000}, {4000, 0, 2000});
        db_joint_c_tag joint;
        joint.joint_no = 101;
        const int component = models().InsertComponent(joint, column, {beam}, {});
        models().CommitChanges();
        return {column, beam, component};
    }
    // Ticks one field of its properties and modifies that.
    static void Change(int id, const std::string& action, const std::string& dialog, const std::string& field, const std::string& value) {
        // The order matters: the object is selected before its dialog opens, get fills the dialog
        // from it, and the tick for the field comes after all_values so that this button cannot
        // undo it. Then modify writes the value and cancel closes the dialog.
        Play("objects " + std::to_string(id) + "\naction " + action + "\npush " + dialog + " get\npush " + dialog + " all_values\nset " +
             dialog + ' ' + field + "_enable 1\nset " + dialog + ' ' + field + ' ' + value + "\npush " + dialog + " modify\npush " +
             dialog + " cancel");
    }
    static void ChangePart(int id, const std::string& field, const std::string& value) {
        Change(id, "PartProperties", "part_attrib", field, value);
    }
    // By the wizard: a detail or a seam of one object.
    static void Define(const std::string& kind, const std::string& name, int object, int main, const std::string& positions) {
        // Follows the pages of the wizard: kind and name, then the objects it is made of, then the
        // main part, then the positions, with Next between them. A seam has one page more, hence
        // the extra Next. Positions are whole keyin lines, parted by line breaks. The selection is
        // cleared at the end so that the next command doesn't start with it.
        Play("action DefineCustomComponent\nset diaCustomObjectCreate Optionmenu_120 " + kind +
             "\nset diaCustomObjectCreate ConnectionName " + name + "\npush diaCustomObjectCreate NextButton\nobjects " +
             std::to_string(object) + "\npush diaCustomObjectCreate NextButton\nobjects " + std::to_string(main) +
             "\npush diaCustomObjectCreate NextButton\n" + (kind == "Seam" ? "push diaCustomObjectCreate NextButton\n" : "") + positions +
             "\npush diaCustomObjectCreate FinishButton\naction UnselectAll");
    }
    // The component is chosen first because the command itself gets no name, just the picks. The
    // id returned is that of the newest joint, so it means the placed one only if the command made
    // it.
    int Place(const char* name, const std::vector<std::string>& picks) {
        EXPECT_TRUE(jointSelectUserComponent(name));
        system.Run("acmd_create_user_joint", "", picks);
        return models().db_last_object_id(DB_JOINT);
    }
    // Fails the test unless there is exactly one such child. It still returns a value, 0 for none
    // and the first of several, so that the caller can go on.
    static int Only(int component, int type = DB_PART) {  // the member of that type
        Ids_t ids = Db().Children(component);
        std::erase_if(ids, [&](int id) { return Db().Find(id)->type != type; });
        EXPECT_EQ(ids.size(), 1u);
        return ids.empty() ? 0 : ids[0];
    }
    // Gives the extent in x and then in z, rounded to whole millimetres; y is left out. The scope
    // makes the vertices global, whatever work plane a script has set.
    static std::string Box(int part) {
        const geometry::SystemScope global({});
        geometry::Extrema_c box;
        for (const Vector_c& p : models().GetVertices(part)) box.Add(p);
        return tools::FormatText("%.0f..%.0f, %.0f..%.0f", box.min.x, box.max.x, box.min.z, box.max.z);
    }

    // Outlives the body of the destructor above, which still needs the running program for the
    // catalog.
    System system;
    std::vector<dia_part_attr_t> applied;
};

}  // namespace

// The detail consists of the plate alone, with the beam as its main part. The bars belong to the
// beam, so deleting the detail must not take them along.
TEST_F(Ownership, ADetailLeavesTheBarsOfItsPartAlone) {
    const int beam = Part("BEAM", "600*300", "C25/30", {0, 0, 0}, {6000, 0, 0});
    // Entering 6000,-150,-300 twice ends the shape of the bar. The two points after it give the
    // range over which the bars are spread, from y -150 to 150.
    Play(R"(
        action RebarGroupProperties
        set rebar_group txtFldSize 16
        set rebar_group txtFldGrade B500B
        push rebar_group ok
        action CreateRebarGroup
        pick "View_01 window_1" 3000 0 0
        keyin 0,-150,-300
        keyin 6000,-150,-300
        keyin 6000,-150,-300
        keyin 0,-150,-300
        keyin 0,150,-300
        action Interrupt)");
    const size_t bars = Db().Count(DB_REBAR);
    // With no bars at all the comparison at the end would hold without proving anything.
    ASSERT_GT(bars, 0u);
    const int plate = Part("EMBED", "PL20*200", "S235JR", {900, 0, -290}, {1100, 0, -290});
    Define("Detail", "Embed", plate, beam, "keyin 1000,0,-290");
    ASSERT_EQ(Db().Count(DB_JOINT), 1u);
    models().DeleteObject(Db().Ids(DB_JOINT)[0]);
    models().CommitChanges();
    EXPECT_EQ(Db().Count(DB_REBAR), bars);
}

// The second definition uses a stiffener that already serves the first one. Neither the
// definitions nor a later rebuild may leave a copy in its place.
TEST_F(Ownership, AStiffenerDefinedTwiceIsMadeOnceAndFitsOtherBeamsBothTimes) {
    const int low = Part("BEAM", "IPE300", "S235JR", {0, 0, 0}, {6000, 0, 0}),
              high = Part("BEAM", "IPE500", "S235JR", {0, 5000, 0}, {6000, 5000, 0});
    const int stiffener = Part("STIFFENER", "PL10*100", "S235JR", {1000, 0, -140}, {1000, 0, 140});
    for (const char* name : {"First", "Second"}) {
        Define("Detail", name, stiffener, low, "keyin 1000,0,0");
        const int placed = Place(name, {"obj#" + std::to_string(high), "pos#2000:5000:0"});
        // The stiffener keeps its distance to the beam, not its length. On the IPE300 it ends at
        // 140 of 150, 10 short of the edge; on the IPE500 that gives 250 - 10 = 240. Placed at
        // 2000 and 10 thick, it runs from 1995 to 2005 in x.
        EXPECT_EQ(Box(Only(placed)), "1995..2005, -240..240") << name;
        models().DeleteObject(placed);
    }
    // Moving the beam makes what hangs on it follow. Three parts are then right: two beams and the
    // one stiffener, as the placed ones were deleted in the loop.
    ASSERT_TRUE(models().MoveObjects({low}, {0, 0, 100}) && models().CommitChanges());
    EXPECT_EQ(Db().Count(DB_PART), 3u) << "no second stiffener in the place of the first";
}

// Defined over 1000 mm, from 1000 to 2000, and then placed over 3000 mm on another beam. The strip
// must stretch to the picked points instead of keeping the length it was defined with.
TEST_F(Ownership, ASeamIsAsLongAsItIsPicked) {
    const int beam = Part("BEAM", "HEA300", "S235JR", {0, 0, 0}, {6000, 0, 0});
    // Its id isn't kept, because the script below picks this beam by its position.
    Part("BEAM", "HEA300", "S235JR", {0, 5000, 0}, {6000, 5000, 0});
    Define("Seam", "Strip", Part("STRIP", "PL10*100", "S235JR", {1000, 0, 150}, {2000, 0, 150}), beam,
           "keyin 1000,0,145\nkeyin 2000,0,145");
    Play(R"(
        action ComponentCatalog
        set ElementCatalogDialog optMnuCollections Custom
        select ElementCatalogDialog tableElements 1
        pick "View_01 window_1" 3000 5000 0
        keyin 2000,5000,145
        keyin 5000,5000,145
        action Interrupt)");
    const int strip = Only(models().db_last_object_id(DB_JOINT));
    EXPECT_TRUE(Box(strip).starts_with("2000..5000, ")) << Box(strip);
}

// Just the assembly of the beam is locked, the column stays free, and yet that is enough to stop
// the component. Each call of connect inserts a new component; status 2 comes with no new part,
// status 0 with one plate.
TEST_F(Ownership, ALockedAssemblyGetsNoPlates) {
    const int column = Part("COLUMN", "HEA240", "S235JR", {0, 0, -2000}, {0, 0, 2000}),
              beam = Part("BEAM", "IPE300", "S235JR", {0, 0, 0}, {6000, 0, 0});
    const auto connect = [&] {
        db_joint_c_tag joint;
        joint.joint_no = 101;
        const int id = models().InsertComponent(joint, column, {beam}, {});
        models().CommitChanges();
        return models().GetJointStatus(id);
    };
    const int assembly = models().GetAssemblyOf(beam);
    ASSERT_TRUE(models().SetAttribute(assembly, "OBJECT_LOCKED", 1));
    EXPECT_EQ(connect(), 2);
    EXPECT_EQ(Db().Count(DB_PART), 2u);
    ASSERT_TRUE(models().SetAttribute(assembly, "OBJECT_LOCKED", 0));
    EXPECT_EQ(connect(), 0);
    // Two parts and one plate. The component that was refused has not added a plate of its own
    // after the unlocking.
    EXPECT_EQ(Db().Count(DB_PART), 3u);
}

TEST_F(Ownership, ACopyHasNoValuesThatAreMeantForOneObject) {
    const int beam = Part("BEAM", "IPE300", "S235JR", {0, 0, 0}, {6000, 0, 0});
    for (const char* name : {"PRELIM_MARK", "USER_FIELD_1"}) ASSERT_TRUE(models().SetAttribute(beam, name, std::string("C-17")));
    models().CommitChanges();
    Play("objects " + std::to_string(beam) + "\naction CopyTranslate\nset Copy dy 6000\npush Copy dia_copy_apply\npush Copy dia_copy_ok");
    const int copy = models().db_last_object_id(DB_PART);
    ASSERT_NE(copy, beam);
    std::string mark, field;
    // The result of the call is not looked at: mark starts empty and has to stay so. The other
    // field must be found and keep its value, which shows that the copy did take attributes along.
    models().GetAttribute(copy, "PRELIM_MARK", mark);
    EXPECT_EQ(mark, "");
    EXPECT_TRUE(models().GetAttribute(copy, "USER_FIELD_1", field) && field == "C-17");
}

TEST_F(Ownership, AComponentReachesAnotherModelWithItsVariables) {
    const int post = Part("POST", "HEA300", "S235JR", {0, 0, 0}, {0, 0, 3000});
    const std::string package = system / "post.uel";
    // Answers and file names come before the action that asks for them, since it asks while it
    // runs. The variable is added without a name; the dialog in the other model is searched for it
    // as P1.
    Play(R"(
        action DefineCustomComponent
        set diaCustomObjectCreate Optionmenu_120 Part
        set diaCustomObjectCreate ConnectionName Post
        push diaCustomObjectCreate NextButton
        objects )" +
         std::to_string(post) + R"(
        push diaCustomObjectCreate NextButton
        keyin 0,0,0
        push diaCustomObjectCreate FinishButton
        action EditLibraryConnection
        action ComponentVariables
        push diaParameterTable add
        push diaParameterTable close
        answer "Save confirmation" 1
        action SaveComponent
        answer "Close the component editor" 2
        action CloseComponentEditor
        action ComponentCatalog
        set ElementCatalogDialog optMnuCollections Custom
        select ElementCatalogDialog tableElements 1
        file Export )" +
         package + R"(
        action ExportComponents
        close ElementCatalogDialog)");
    ASSERT_TRUE(system.SaveModel());
    // From here on the component can come only through the exported file, as the new model has
    // never seen its definition.
    system.NewModel("another");
    Play("file Import " + package + "\naction ImportComponents\naction ComponentCatalog");
    Play("set ElementCatalogDialog optMnuCollections Custom\nactivate ElementCatalogDialog tableElements 1");
    EXPECT_NE(drive::Dump("Post_1").find("text P1"), std::string::npos) << drive::Dump("Post_1");
}

// The smaller beam starts at the middle of the girder, and the automatic connection adds the third
// part, the plate. A larger girder profile makes the connection build anew, and the plate must
// come out as the same object.
TEST_F(Ownership, ACopedBeamKeepsItsEndPlateWhenTheGirderChanges) {
    Play(R"(
        action PartProperties
        set part_attrib profile IPE240
        push part_attrib apply
        action CreateBeam
        keyin 0,0,3000
        keyin 6000,0,3000
        action Interrupt
        set part_attrib profile IPE160
        push part_attrib ok
        action CreateBeam
        keyin 3000,0,3000
        keyin 3000,4000,3000
        action Interrupt
        action SelectAll
        action AutoConnection
        push diaAutoConnection connect
        push diaAutoConnection close)");
    // Relies on ids in order of creation: the girder first, the beam second, the plate last.
    const Ids_t parts = Db().Ids(DB_PART);
    ASSERT_EQ(parts.size(), 3u);
    ChangePart(parts[2], "material", "S355JR");
    ChangePart(parts[0], "profile", "IPE300");
    const auto* plate = Db().Get<db_part_s>(parts[2]);
    ASSERT_TRUE(plate) << "marks, drawings and attributes hold on to it";
    EXPECT_EQ(plate->material, "S355JR");
}

TEST_F(Ownership, WhatTheUserChangesOnItsObjectsStaysWhileItFits) {
    const auto [column, beam, component] = JoinByEndPlate();
    ASSERT_EQ(Db().Ids(DB_SCREW).size(), 1u);
    const int bolts = Db().Ids(DB_SCREW).front();
    // Read again at each call, so that it shows the plate after the latest rebuild. Without a
    // plate it returns an empty part, and the comparisons fail instead of the program.
    const auto plate = [&] {
        for (const int id : Db().Children(component))
            if (const auto* part = Db().Get<db_part_s>(id)) return *part;
        return db_part_s();
    };
    Change(bolts, "BoltProperties", "screw_attrib", "sp_tolerance", "5");
    ChangePart(plate().id, "name", "OURS");
    ChangePart(plate().id, "profile", "PL15*150");

    // An IPE300 is 150 wide and an IPE270 135. A new column therefore leaves the plate as it is,
    // while the new beam narrows it to 135 and keeps the 15 that was set by hand.
    const struct {
        int part;
        const char *profile, *plate;
    } cases[] = {{column, "HEB300", "PL15*150"}, {beam, "IPE270", "PL15*135"}};  // as wide as its beam, and as thick as the user wants
    for (const auto& c : cases) {
        ChangePart(c.part, "profile", c.profile);
        const auto& now = *Db().Get<db_bolt_s>(bolts);
        EXPECT_NEAR(now.hole - now.size, 5, 1e-6) << c.profile;
        EXPECT_EQ(plate().name, "OURS") << c.profile;
        EXPECT_EQ(plate().profile, c.plate);
        EXPECT_EQ(models().GetJointStatus(component), 0) << c.profile;
    }
}

TEST_F(Ownership, AllThatTheUserSetsOnItsObjectsOutlivesEachWayToBuildItAnew) {
    const Joined_s joined = JoinByEndPlate();
    const int column = joined.column, component = joined.component;
    const std::string plate = std::to_string(Only(component));
    // The ids are taken once, before any change. Since shown selects by them after each rebuild,
    // the test also demands that the rebuilt weld, bolts and plate keep their ids.
    const struct {
        std::string id, action, dialog;
        std::vector<std::string> fields;
    } objects[] = {{std::to_string(Only(component, DB_WELDING)),
                    "WeldProperties",
                    "welding_attrib",
                    {"txtFldSize 4", "Optionmenu_1 Flush", "txtFldLength 50", "Text_352 OURS", "Optionmenu_422 Site", "optionmenu_4988 No",
                     "optionmenu_5988 1", "electrode_strength 400", "welding_process_type 1", "optMnuPosition 1"}},
                   {std::to_string(Only(component, DB_SCREW)),
                    "BoltProperties",
                    "screw_attrib",
                    {"sp_distx 100", "sp_disty 70", "sp_perflen 200", "sp_assemblytype Workshop", "sp_connect_assemblies Yes",
                     "sp_longhole1 1", "sp_longholex 10", "sp_tolerance 3"}},
                   {plate,
                    "PartProperties",
                    "part_attrib",
                    {"part_number_prefix X", "assembly_number_start_no 9", "finish PAINT", "material S355JR", "value_position_plane 3"}}};
    // Loads each object into its own dialog and joins the dumps, so one comparison of strings
    // covers the fields of all three dialogs, including those not set here.
    const auto shown = [&] {
        std::string all;
        for (const auto& one : objects) {
            Play("objects " + one.id + "\naction " + one.action + "\npush " + one.dialog + " get");
            all += drive::Dump(one.dialog);
        }
        return all;
    };
    const std::string asMade = shown();
    for (const auto& one : objects) {
        Play("objects " + one.id + "\naction " + one.action + "\npush " + one.dialog + " get");
        for (const std::string& field : one.fields) Play("set " + one.dialog + ' ' + field);
        Play("push " + one.dialog + " modify");
    }
    const std::string users = shown();
    // Guards the loop below: if the changes had not been taken, equal dumps would mean nothing.
    ASSERT_NE(users, asMade);
    const auto assembliesOf = [&] { return models().GetAssemblyOf(std::stoi(plate)) == models().GetAssemblyOf(column); };
    ASSERT_TRUE(assembliesOf()) << "bolted to the column in the workshop, welded to the beam on site";

    const auto move = [](int id, const std::string& way) {
        Play("objects " + std::to_string(id) + "\naction MoveTranslate\nset Move " + way +
             "\npush Move dia_move_apply\npush Move dia_move_ok");
    };
    // The ways build on one another and are not undone. The column goes from x 0 to 10, then to
    // -10, and after the model is reopened to -5, by then with another profile.
    const std::pair<const char*, std::function<void()>> ways[] = {{"its main part moves", [&] { move(column, "dx 10"); }},
                                                                  {"again", [&] { move(column, "dx -20"); }},
                                                                  {"another profile", [&] { ChangePart(column, "profile", "HEB300"); }},
                                                                  {"its own dialog", [&] { models().RunComponent(component); }},
                                                                  {"the next session", [&] {
                                                                       ASSERT_TRUE(system.SaveModel());
                                                                       system.CloseModel();
                                                                       ASSERT_TRUE(system.OpenModel());
                                                                       move(column, "dx 5");
                                                                   }}};
    for (const auto& [name, build] : ways) {
        build();
        models().CommitChanges();
        EXPECT_EQ(shown(), users) << name;
        EXPECT_TRUE(assembliesOf()) << name;
    }
}
