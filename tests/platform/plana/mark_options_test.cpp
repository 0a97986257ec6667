/*
 * Sets options by name, has marks, dimensions and whole drawings made under them, and compares the
 * words and objects that result. The fixture puts its own option table in place for the drawing
 * code, and Choose refills it before a case, so that no case inherits from the one before. Short
 * checks ask for the text of a single mark element; the others make a drawing, open it, collect
 * what it says and often delete it again. Lambdas given to Set hold references to local variables,
 * so a test can change these between two drawings. The last tests clone or copy drawings and
 * compare them with ones made directly.
 */
#include <map>
#include <string>
#include <tuple>

#include "corpa/model/hooks.h"
#include "corpa/objects/seams.h"
#include "corpa/records/component.h"
#include "fundora/cancel.h"
#include "fundora/conversion.h"
#include "plana/contents.h"
#include "plana/making/features.h"
#include "plana/state.h"
#include "usual_options.h"
#include "workshop_fixture.h"

namespace {

using Values_t = std::map<std::string, std::string, std::less<>>;

// Owns the option table that the drawing code reads through a global pointer while a test runs.
struct MarkOptions : WorkshopDrawings {
    MarkOptions() {
        options.values.insert(usualOptions().begin(), usualOptions().end());
        drawings::options::SetInstance(&options);
    }
    // The pointer leads to a member of this fixture, so it has to be cleared before that member
    // goes; otherwise it would dangle into the next test.
    ~MarkOptions() override { drawings::options::SetInstance(nullptr); }

    // Starts from the usual options each time and drops whatever an earlier call had set. The
    // prefix "M" is put in first, so a case can still replace it, even by an empty text.
    void Choose(const Values_t& values) {
        options.values = usualOptions();
        options.values["QZ_BOLT_MARK_DIAMETER_PREFIX"] = "M";
        for (const auto& [name, value] : values) options.values[name] = value;
    }
    // Builds mark content of one element, stores it and has it written out for the given object.
    // World 0 stands for no particular view; a view's world lets the text depend on the kind of
    // drawing.
    std::string Text(int kind, const std::string& name, int object, int world = 0) {
        drMarkElement_s element;
        element.kind = kind;
        element.name = name;
        const int content = all.StoreText(0, all.BuildMarkContent({element}));
        return drawings::plainText(content, {object, world, 0, {}});
    }
    // Two bolts, at 500 and 570, through both parts. The record is edited afterwards to tell shop
    // from site and to give slots; the tests pass structure 1 where they want bare holes without
    // bolts.
    int Bolted(int a, int b, bool inShop, double slot = 0, int structure = 6) {
        const int id = Bolts({a, b}, {500, 0, 0}, {600, 0, 0}, "70");
        Edit<db_bolt_s>(id, [&](db_bolt_s& bolts) {
            bolts.assemblyType = inShop;
            bolts.structure = structure;
            bolts.slotX = slot;
            bolts.slots = slot > 0 ? 3 : 0;
        });
        return id;
    }
};

}  // namespace

TEST_F(MarkOptions, TellTheSizeOfBoltsAndHolesAsAFirmWritesIt) {
    const int beam = Beam({0, 0, 0}, {2000, 0, 0}), other = Beam({0, 0, 8}, {2000, 0, 8});
    // Bolts of 20 have holes of 22 here. A slot of 18 makes these 40 long (22 + 18), and the
    // oversized ones get 26 (22 + 4).
    const int shop = Bolted(beam, other, true), site = Bolted(beam, other, false), holes = Bolted(beam, other, true, 0, 1),
              slots = Bolted(beam, other, false, 18, 1), oversized = Bolted(beam, other, false, 4, 1),
              across = Bolted(beam, other, false, 18, 1);
    // With the values swapped the slot runs along the other axis, yet the text has to stay the
    // same, length first.
    Edit<db_bolt_s>(across, [](db_bolt_s& bolts) { std::swap(bolts.slotX, bolts.slotY); });
    Edit<db_bolt_s>(oversized, [](db_bolt_s& bolts) { bolts.slotType = 1; });
    Draw("G   [1]", [&] {
        const int plan = AddView();
        // Both groups are entered in the plan as bolts, so that a text asked for with its world is
        // worked out as for a general arrangement. The other cases pass 0 instead.
        for (const int bolts : {shop, site}) {
            drPart_s part;
            part.view = plan;
            part.model = bolts;
            part.kind = GR_K_BOLT;
            drawings::state().current->Insert(part);
        }
        const std::string each = "%BOLT_NUMBER%xD%BOLT_DIAMETER%";
        // The cases go from the general option to the special ones: a text for shop or site bolts
        // beats the one for all, holes and slots go by options of their own, and plans heed just
        // the names that end in IN_GA. The 22 mm hole becomes 7/8 of an inch, which is 22.225 mm.
        const struct {
            const char* what;
            Values_t values;
            int bolts, world;
            std::string text;
        } cases[] = {
            {"as always", {}, shop, 0, "M20"},
            {"another letter", {{"QZ_BOLT_MARK_DIAMETER_PREFIX", "D"}}, shop, 0, "D20"},
            {"none", {{"QZ_BOLT_MARK_DIAMETER_PREFIX", ""}}, shop, 0, "20"},
            {"a text for all", {{"QZ_BOLT_MARK_STRING_FOR_SIZE", each}}, site, 0, "2xD20"},
            {"percent signs may be doubled", {{"QZ_BOLT_MARK_STRING_FOR_SIZE", "%%BOLT_NUMBER%% no."}}, site, 0, "2 no."},
            {"the one for the place counts more",
             {{"QZ_BOLT_MARK_STRING_FOR_SIZE", each}, {"QZ_SHOP_BOLT_MARK_STRING_FOR_SIZE", "shop"}},
             shop,
             0,
             "shop"},
            {"and says nothing of others",
             {{"QZ_SITE_BOLT_MARK_STRING_FOR_SIZE", "site"}, {"QZ_SITE_HOLE_MARK_STRING_FOR_SIZE", "hole"}},
             shop,
             0,
             "M20"},
            {"holes have no bolts", {}, holes, 0, "Ø22"},
            {"in inches", {{"QZ_IMPERIAL", "TRUE"}}, holes, 0, "Ø7/8\""},
            {"nor have slots", {}, slots, 0, "Ø40x22"},
            {"which tell their length first", {}, across, 0, "Ø40x22"},
            {"oversized holes stay round", {{"QZ_LONGHOLE_MARK_STRING_FOR_SIZE", "slot"}}, oversized, 0, "Ø26"},
            {"plans have their own", {{"QZ_BOLT_MARK_STRING_FOR_SIZE", each}}, shop, plan, "M20"},
            {"in a plan", {{"QZ_SITE_BOLT_MARK_STRING_FOR_SIZE_IN_GA", "M%BOLT_DIAMETER%"}}, site, plan, "M20"},
            {"holes",
             {{"QZ_BOLT_MARK_STRING_FOR_SIZE", each}, {"QZ_SHOP_HOLE_MARK_STRING_FOR_SIZE", "%BOLT_NUMBER% holes"}},
             holes,
             0,
             "2 holes"},
            {"slots",
             {{"QZ_HOLE_MARK_STRING_FOR_SIZE", "hole"}, {"QZ_LONGHOLE_MARK_STRING_FOR_SIZE", "%BOLT_NUMBER% by %LONG_HOLE_X%"}},
             slots,
             0,
             "2 by 18"},
        };
        for (const auto& c : cases) {
            Choose(c.values);
            EXPECT_EQ(Text(47, "", c.bolts, c.world), c.text) << c.what;
        }
        Choose({{"QZ_IMPERIAL", "TRUE"}});
        // This setting lives outside the option table, so Choose does not take it back; it has to
        // be switched off again at the end, or it would leak into later tests.
        conversion::SetEnvImperial(true);
        // 19.05 mm is exactly 3/4 of an inch. The shop bolts keep their 20 mm, which matches no
        // such size, and so stay metric even under imperial settings.
        Edit<db_bolt_s>(site, [](db_bolt_s& bolts) { bolts.size = 19.05; });
        EXPECT_EQ(Text(47, "", site) + ' ' + Text(47, "", shop), "3/4\" M20");
        EXPECT_EQ(Text(16, "BOLT_DIAMETER", site) + ' ' + Text(16, "BOLT_DIAMETER", shop), "3/4\" 20");
        EXPECT_EQ(all.GetPartInfoText(site, 13).substr(0, 5), "3/4\"*");
        conversion::SetEnvImperial(false);
    });
}

TEST_F(MarkOptions, TellPartsAsAFirmWritesThem) {
    const int column = Beam({0, 0, 0}, {0, 0, 3000}, "PL20*200"), plate = Plate("PL20", {{0, 0, -20}, {200, 0, -20}, {200, 200, -20}});
    Weld(column, plate, 5, true);
    Commit();
    // The levels come from these fixed texts, so the cases check which one is asked for and not
    // how it is computed. The plate lies around z = -20 and is 20 thick, which puts the bottom of
    // the assembly 30 mm below that of the column.
    settings.texts = {{"ASSEMBLY_BOTTOM_LEVEL", "-0.030"}, {"BOTTOM_LEVEL", "+0.000"}, {"TOP_LEVEL", "+3.000"}};
    // Dropping zero levels must touch "+0.000" and leave "+3.000". With levels taken from the main
    // part, the assembly's -0.030 turns into the column's own +0.000, but the option for cast
    // units must not do so for a steel assembly.
    const struct {
        const char* what;
        Values_t values;
        int kind;
        const char* name;
        std::string text;
    } cases[] = {
        {"as always", {}, 24, "PROFILE", "PL20*200"},
        {"another sign", {{"QZ_CHANGE_MARK_ASTERISK_TO", " x "}}, 24, "PROFILE", "PL20 x 200"},
        {"a level", {}, 16, "BOTTOM_LEVEL", "+0.000"},
        {"no zero", {{"QZ_DRAWING_IGNORE_ZERO_LEVELS_IN_PART_MARKS", "TRUE"}}, 16, "BOTTOM_LEVEL", ""},
        {"other levels stay", {{"QZ_DRAWING_IGNORE_ZERO_LEVELS_IN_PART_MARKS", "TRUE"}}, 16, "TOP_LEVEL", "+3.000"},
        {"of the assembly", {}, 16, "ASSEMBLY_BOTTOM_LEVEL", "-0.030"},
        {"of its main part", {{"QZ_GET_ASSEMBLY_LEVELS_FROM_ASSEMBLY_MAIN_PART", "TRUE"}}, 16, "ASSEMBLY_BOTTOM_LEVEL", "+0.000"},
        {"that is for steel", {{"QZ_GET_CAST_UNIT_LEVELS_FROM_CAST_UNIT_MAIN_PART", "TRUE"}}, 16, "ASSEMBLY_BOTTOM_LEVEL", "-0.030"},
    };
    for (const auto& c : cases) {
        Choose(c.values);
        EXPECT_EQ(Text(c.kind, c.name, column), c.text) << c.what;
    }
}

// A beam between two cleats whose legs stand out from its web, and ribs on both sides.
TEST_F(MarkOptions, TellOnWhichSidePartsLieAndWhereLegsAreDrilled) {
    const int beam = Beam({0, 0, 0}, {2000, 0, 0}), near = Beam({0, -100, 55}, {0, 100, 55}, "L100*100*10"),
              column = Beam({9000, 0, 0}, {9000, 0, 3000}, "HEA200"), far = Beam({0, 100, -55}, {0, -100, -55}, "L100*100*10");
    std::vector<int> parts{near, far};
    // The two ribs mirror each other across the web, each beginning 3.55 from its middle plane.
    // They end up as parts[2] on the near side and parts[3] on the far one, which the cases below
    // rely on.
    for (const double side : {1.0, -1.0})
        parts.push_back(
            Plate("PL10", {{1000, -139.3, 3.55 * side}, {1000, -139.3, 70 * side}, {1000, 139.3, 70 * side}, {1000, 139.3, 3.55 * side}}));
    for (const int part : parts) Weld(beam, part, 4, true);
    Edit<db_part_s>(beam, [](db_part_s& part) { part.cambering = 12; });
    Edit<db_part_s>(near, [](db_part_s& part) { part.place.rotation = 2; });  // its heel lies at the web, too
    // The cleat is 100 wide around z = 55, so its heel is at 5 and the holes at 65 are 60 away
    // from it. The same holes in the other cleat are at -65, which makes 130 from one leg to the
    // other.
    Holes(near, {0, -35, 65}, {0, 1, 0}, {0, 0, 1}, "70", "0", 22);
    Holes(far, {0, -35, -65}, {0, 1, 0}, {0, 0, 1}, "70", "0", 22);
    Commit();
    Number();
    Commit();
    // Secondary parts have to get marks and equal ones have to be merged, or no postfix for near
    // and far side would appear.
    Set([](drDrawing_s& d) { d.part_mark.for_sec = d.part_mark.merge = 1; });
    Choose({{"QZ_NS_POSTFIX_FOR_MERGED_PART_MARK", " N/S"},
            {"QZ_FS_POSTFIX_FOR_MERGED_PART_MARK", " F/S"},
            {"QZ_NSFS_POSTFIX_FOR_MERGED_PART_MARK", " N/S F/S"}});
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(drawings::KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    int front = 0;
    // Sides are told as seen from a view, so the texts below need the world of the front view.
    for (const int id : all.GetViews())
        if (drView_s view; all.ReadRecord(id, view) && view.view_type == GR_V_FRONT) front = view.world;
    // An empty text is expected where a question does not apply: the beam lies on neither side of
    // itself and has no drilled leg, and of beam and column just the upright column gets an "N".
    const struct {
        int kind, object;
        std::string text;
    } cases[] = {{27, beam, "12"},      {28, beam, "300"},     {28, near, "100*100*10"}, {29, beam, ""},
                 {29, parts[2], "N/S"}, {29, parts[3], "F/S"}, {48, near, "60"},         {49, near, "130"},
                 {48, beam, ""},        {57, beam, ""},        {57, column, "N"}};
    for (const auto& c : cases) EXPECT_EQ(Text(c.kind, "", c.object, front), c.text) << c.kind;
    const Lines_t words = Words(GR_O_MARK);
    EXPECT_EQ(words.count(" N/S F/S"), 2u) << "one mark tells both cleats, another one both ribs";
    EXPECT_FALSE(words.contains("2*")) << "one on each side";
    all.CloseDrawing("no");
}

TEST_F(MarkOptions, ThatNeedHiddenLinesLeaveADrawingAsItWasWhenTheseAreCancelled) {
    const int beam = Beam({0, 0, 0}, {2000, 0, 0});
    Number();
    Commit();
    Choose({{"QZ_OMIT_MARKS_OF_HIDDEN_PARTS_IN_GA_DRAWINGS", "TRUE"}});
    // Presses cancel before the work begins, so the work meets the request at its first check. The
    // dialog has to be deleted afterwards, or the request would also stop the next piece of work.
    const auto cancelled = [](const auto& work) {
        cncl_display_cancel_dialog(0);
        cnclPressForTest();
        const bool result = work();
        cncl_delete_cancel_dialog();
        return result;
    };
    // A cancelled plan must return no id and leave no entry behind; the same call without
    // cancelling then succeeds.
    EXPECT_FALSE(cancelled([&] { return MakePlan(50) != 0; }));
    EXPECT_TRUE(all.GetAllDrawingIds().empty());
    const int drawing = MakePlan(50);
    ASSERT_TRUE(drawing);

    // The name of the stored file serves as a sign of saving: it stays the same through cancelled
    // updates and is another one after the update that goes through.
    const auto file = [&] {
        db_drawing_c_tag entry;
        return all.ReadDrawingEntry(drawing, entry) ? entry.file : "";
    };
    const std::string before = file();
    // A moved beam and a new one give the update real work; without them an unchanged file would
    // prove nothing.
    MoveEnds(beam, {}, {500, 0, 0});
    Beam({0, 1000, 0}, {2000, 1000, 0});
    Number();
    Commit();
    // First the drawing is closed and then open, since a cancelled update must neither write the
    // stored file nor leave half of its changes in the open drawing.
    for (const bool isOpen : {false, true}) {
        ASSERT_TRUE(!isOpen || all.OpenDrawing(drawing, 0));
        EXPECT_FALSE(cancelled([&] { return Update(drawing); }));
        EXPECT_EQ(file(), before);
    }
    EXPECT_FALSE(all.HasUnsavedChanges());
    EXPECT_EQ(all.GetObjectIds(GR_O_DRAWING_PART).size(), 1u) << "without the new beam";
    EXPECT_TRUE(Update(drawing));
    EXPECT_NE(file(), before);
}

TEST_F(MarkOptions, LeaveOutMarksThatAFirmDoesNotWant) {
    const int beam = Beam({0, 0, 0}, {2000, 0, 0}), column = Beam({3000, 0, -900}, {3000, 0, 300}, "HEA200"),
              sloping = Beam({4000, 0, 0}, {6000, 0, 200}), below = Beam({500, 0, -450}, {1500, 0, -450}, "IPE80");
    const int twins[] = {Beam({0, 2000, 0}, {2000, 2000, 0}), Beam({0, 4000, 0}, {2000, 4000, 0})};
    Commit();
    Number();
    Commit();
    // The lambda below reads both by reference each time settings are applied, so setting them
    // later affects the plans made from then on.
    bool outOfPlane = true, merge = false;
    Set([&](drDrawing_s& d) {
        d.part_mark.out_of_plane = outOfPlane;
        d.part_mark.merge = merge;
    });
    // Makes a new plan, notes which model object each mark belongs to, and deletes the plan again,
    // so the next call starts from nothing. A multiset also shows when an object is marked twice.
    const auto marked = [&] {
        std::multiset<int> objects;
        const int drawing = MakePlan(50);
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        for (const int id : all.GetObjectIds(GR_O_MARK)) objects.insert(all.GetModelObject(id));
        all.CloseDrawing("no");
        all.DeleteDrawing(drawing);
        return objects;
    };
    Choose({});
    EXPECT_EQ(marked(), (std::multiset{beam, column, sloping, below, twins[0], twins[1]}));
    Choose({{"QZ_OMIT_MARKS_OF_HIDDEN_PARTS_IN_GA_DRAWINGS", "TRUE"}});
    EXPECT_EQ(marked(), (std::multiset{beam, column, sloping, twins[0], twins[1]})) << "the beam hides what lies below it";
    // Without marks for parts out of the view plane the upright column loses its own, while the
    // slightly sloping beam keeps it until a limit angle is set.
    outOfPlane = false;
    Choose({});
    EXPECT_EQ(marked(), (std::multiset{beam, sloping, below, twins[0], twins[1]}));
    // The beam rises 200 over 2000, which is about 5.7 degrees and thus beyond the limit of 3.
    Choose({{"QZ_OMIT_MARKS_OF_PARTS_OUT_OF_VIEW_PLANE_LIMIT_ANGLE", "3"}});
    EXPECT_EQ(marked(), (std::multiset{beam, below, twins[0], twins[1]})) << "it slopes by 6 degrees";
    merge = true;
    EXPECT_EQ(marked().size(), 4u) << "three beams are equal, but too far apart for one mark";
    // Choose drops the limit angle, so there are five candidates: three equal beams at y = 0, 2000
    // and 4000, the sloping one and the lower one. A reach of 2000 joins two beams and leaves 4
    // marks, 4000 joins three and leaves 3. If neighbours may be just 1000 apart, or a group needs
    // four parts, nothing merges and all 5 stay.
    const struct {
        const char *vertical, *between, *least;
        size_t marks;
    } cases[] = {{"2000", "2000", "2", 4}, {"4000", "4000", "2", 3}, {"4000", "1000", "2", 5}, {"4000", "4000", "4", 5}};
    for (const auto& c : cases) {
        Choose({{"QZ_MAX_MERGE_DISTANCE_IN_HORIZONTAL", "1000"},
                {"QZ_MAX_MERGE_DISTANCE_IN_VERTICAL", c.vertical},
                {"QZ_PART_MERGE_MAX_DISTANCE", c.between},
                {"QZ_MIN_MERGE_PART_COUNT", c.least}});
        EXPECT_EQ(marked().size(), c.marks) << c.vertical << ' ' << c.between << ' ' << c.least;
    }
}

TEST_F(MarkOptions, PlansMarkConnectionsThatSaySomethingAndEachAssemblyOnce) {
    const int column = Beam({0, 0, -400}, {0, 0, 400}, "HEA200"), frameBeam = Beam({120, 0, 0}, {4000, 0, 0}),
              plate = Plate("PL20", {{110, -100, -150}, {110, 100, -150}, {110, 100, 150}, {110, -100, 150}});
    Weld(frameBeam, plate, 6, true);
    db_joint_c_tag joint;
    joint.main = column;
    joint.secondaries = {frameBeam};
    ASSERT_TRUE(model::store::Db(1).Insert(joint));
    // With the joint as its father the plate belongs to the connection, while the weld makes it
    // part of the beam's assembly.
    ASSERT_TRUE(model::store::Db(1).SetHeader(plate, {.father = joint.id}));
    Commit();
    Number();
    Commit();
    Choose({});
    settings.texts["CONNECTION_CODE"] = "M1";
    // Stays 0 for the first two plans, which keeps the usual content of connection marks; the
    // third plan gets a content of its own through the reference held below.
    int content = 0;
    Set([&](drDrawing_s& d) {
        d.part_mark.for_sec = 0;
        d.connection_mark.create = 1;
        d.connection_mark.content[0] = content;
    });
    const auto marked = [&] {
        std::multiset<int> objects;
        for (const int id : all.GetObjectIds(GR_O_MARK)) objects.insert(all.GetModelObject(id));
        return objects;
    };
    ASSERT_TRUE(all.OpenDrawing(MakePlan(20), 0));
    EXPECT_EQ(marked(), (std::multiset{column, frameBeam}));
    // The call returns true just when it adds something. It does nothing while the marks are
    // complete, and brings back the one that is deleted next.
    EXPECT_FALSE(all.CreateAllMarks()) << "the plate belongs to the beam, which has its mark";
    EXPECT_TRUE(all.DeleteObjectById(all.GetObjectIds(GR_O_MARK).front()));
    EXPECT_TRUE(all.CreateAllMarks());
    EXPECT_EQ(marked(), (std::multiset{column, frameBeam}));
    all.CloseDrawing("no");

    // Up to here the joint had no code, so its mark would have been blank and was left out. Once
    // the record holds one, the mark appears.
    Edit<db_joint_c_tag>(joint.id, [](db_joint_c_tag& j) { j.code = "M1"; });
    Commit();
    ASSERT_TRUE(all.OpenDrawing(MakePlan(20), 0));
    EXPECT_EQ(marked(), (std::multiset{column, frameBeam, joint.id})) << "the usual mark tells its code";
    all.CloseDrawing("no");

    drMarkElement_s code;
    code.kind = 16;
    code.name = "CONNECTION_CODE";
    content = all.StoreText(0, all.BuildMarkContent({code}));
    const int drawing = MakePlan(20);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(marked(), (std::multiset{column, frameBeam, joint.id}));
    for (const int id : all.GetObjectIds(GR_O_MARK)) {
        const bool isOfConnection = all.GetModelObject(id) == joint.id;
        EXPECT_TRUE(!isOfConnection || std::abs(all.GetMark(id)->Fields().base.point.x - 110) < 0.1) << "it points to the plate";
    }
    EXPECT_TRUE(Words(GR_O_MARK).contains("M1"));
    // The status compares the model with the stored drawing, so it has to be saved first. After
    // that a new code alone must count as a change of parts, since a mark tells it.
    all.CloseDrawing("save");
    EXPECT_EQ(Status(drawing), drawings::CHANGE_NONE);
    Edit<db_joint_c_tag>(joint.id, [](db_joint_c_tag& j) { j.code = "M2"; });
    Commit();
    EXPECT_EQ(Status(drawing), drawings::CHANGE_PARTS);
}

TEST_F(MarkOptions, MergedMarksFindRoomForWhatTheySay) {
    // Two equal beams whose marks can merge; the third has another profile and just lends its mark
    // as an obstacle.
    for (const double y : {0, 300}) Beam({0, y, 0}, {2000, y, 0}, "IPE80");
    const int other = Beam({0, -300, 0}, {1900, -300, 0}, "IPE100");
    Commit();
    Number();
    Commit();
    Choose({});
    ASSERT_TRUE(all.OpenDrawing(MakePlan(20), 0));
    drSelection_t equal;
    std::unique_ptr<grclaMark_c> neighbour;
    for (const int id : all.GetObjectIds(GR_O_MARK)) {
        if (all.GetModelObject(id) == other)
            neighbour = all.GetMark(id);
        else
            equal.push_back({.id = id, .type = GR_O_MARK});
    }
    ASSERT_TRUE(neighbour && equal.size() == 2);
    double width = 0, height = 0;
    const auto first = all.GetMark(equal.front().id);
    all.GetFrameSize(*first, 1, width, height);
    // Puts the neighbour's mark right beside the first one. The frame is measured on paper and the
    // plan is at 1:20, so (width + 1) * 20 leaves about 1 mm between them, too little for a longer
    // merged text that stays where it is.
    ASSERT_TRUE(neighbour->SetPosition(first->Fields().position + Vector_c{(width + 1) * 20, 0, 0}) && neighbour->Modify());
    ASSERT_TRUE(all.MergeMarks(equal));
    ExpectLegible("merged");
}

TEST_F(MarkOptions, AMarkOfSeveralBarsTellsHowManyAndLeavesTheirOwnMarkAlone) {
    const int beam = Beam({0, 0, 0}, {2000, 0, 0});
    Commit();
    Choose({});
    ASSERT_TRUE(all.OpenDrawing(MakePlan(20), 0));
    drMark_s mark = all.GetMark(all.GetObjectIds(GR_O_MARK).front())->Fields();
    mark.kind = 4;  // as of bars
    // Two merged entries besides the mark's own object make three bars.
    mark.merged = {beam, beam};
    constexpr int text = 1, number = 41;
    // The element for the number gives a bare "3". With plain text the count goes in front as a
    // word of its own, and the "1" stays as it was written.
    for (const auto& [kind, told] : {std::pair(number, Lines_t{"3"}), {text, Lines_t{"3x", "1"}}}) {
        drMarkElement_s element;
        element.kind = kind;
        element.text = "1";
        mark.content = all.StoreText(0, all.BuildMarkContent({element}));
        // Writes the record straight to the store of the open drawing, past the mark class, so
        // nothing rebuilds the content before its words are read.
        ASSERT_TRUE(drawings::state().current->store.Update(mark));
        EXPECT_EQ(Words(GR_O_MARK), told);
    }
}

TEST_F(MarkOptions, ShowSinglePartsInTheirAssemblyAsAFirmDoes) {
    MakeReferenceBeam();
    // Empty at first, so the single parts follow the options. The lambda reads it again for each
    // drawing, which lets the last check name a settings file.
    std::string file;
    Set([&](drDrawing_s& d) {
        d.layout.include_single_parts = 1;
        d.layout.autoscale = 0;
        d.layout.single_attrib_file = file;
        d.views.cre_end_views = 2;
    });
    // These are the settings a single part gets when a file is named: they turn off the dimensions
    // of holes, and so make it visible whether they were used.
    settings.singleParts = [](drDrawing_s& d) { d.dimensioning.screw_main_internal = 0; };
    struct Shown_s {
        double scale = 0;
        bool hasGaps = false, hasEnds = false, tellsHoles = false;
        bool operator==(const Shown_s&) const = default;
    };
    // Makes an assembly drawing and looks just at the views that show the given object, the
    // assembly itself or one part in it. A spacing of 70 among the dimensions tells that the holes
    // were measured, and cuts along x that the front view is shortened.
    const auto shown = [&](int object) {
        Shown_s found;
        const int drawing = MakeDrawing(drawings::KIND_ASSEMBLY, library->GetAssemblyOf(beam));
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        for (const int id : all.GetViews()) {
            drView_s view;
            all.ReadRecord(id, view);
            if (view.part_id != object) continue;
            if (view.view_type == GR_V_FRONT) {
                found.scale = view.scale;
                found.hasGaps = !view.cuts_x.empty();
            }
            found.tellsHoles |= std::ranges::count(Values(view.world), 70) > 0;
            found.hasEnds |= view.view_type == GR_V_LEFT || view.view_type == GR_V_RIGHT;
        }
        all.CloseDrawing("no");
        all.DeleteDrawing(drawing);
        return found;
    };
    Choose({});
    const Shown_s usual{10, true, true, true};
    EXPECT_EQ(shown(beam), usual);
    // Each option must change exactly one member of the usual result, so a side effect on the
    // others fails as well.
    const struct {
        const char* option;
        std::string value;
        Shown_s then;
    } cases[] = {
        {"QZ_SINGLE_SCALE", "20", {20, true, true, true}},
        {"QZ_SINGLE_NO_SHORTEN", "TRUE", {10, false, true, true}},
        {"QZ_NO_END_VIEWS_TO_INCLUDED_SINGLE_DRAWINGS", "TRUE", {10, true, false, true}},
        {"QZ_SINGLE_SCREW_INTERNAL", "0", {10, true, true, false}},
    };
    for (const auto& c : cases) {
        Choose({{c.option, c.value}});
        EXPECT_EQ(shown(beam), c.then) << c.option;
        EXPECT_EQ(shown(library->GetAssemblyOf(beam)).scale, 10) << "the assembly stays as it was";
    }
    Choose({});
    file = "any";
    EXPECT_EQ(shown(beam), (Shown_s{10, true, true, false})) << "their own set of settings counts for dimensions, too";
}

TEST_F(MarkOptions, TellWeldsAsAFirmDoes) {
    // The rib begins at 3.55, right at the web, while the other plate begins at 6.55 and leaves a
    // gap of 3.
    const int main = Beam({0, 0, 0}, {2000, 0, 0}),
              rib = Plate("PL10", {{500, -139.3, 3.55}, {500, -139.3, 70}, {500, 139.3, 70}, {500, 139.3, 3.55}}),
              apart = Plate("PL10", {{900, -100, 6.55}, {900, -100, 70}, {900, 100, 70}, {900, 100, 6.55}});
    Edit<db_weld_s>(Weld(main, rib, 4, true), [](db_weld_s& weld) {
        weld.seams[0].length = 50;
        weld.seams[0].pitch = 150;
    });
    Commit();
    Number();
    Commit();
    const auto words = [&](const Values_t& values) {
        Choose(values);
        const int drawing = MakeDrawing(drawings::KIND_ASSEMBLY, library->GetAssemblyOf(main));
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        const Lines_t found = Words(GR_O_WELD);
        all.CloseDrawing("no");
        all.DeleteDrawing(drawing);
        return found;
    };
    EXPECT_EQ(words({}), (Lines_t{"4", "50-150"}));
    EXPECT_EQ(words({{"QZ_WELD_LENGTH_CC_SEPARATOR_CHAR", "@"}}), (Lines_t{"4", "50@150"}));
    // Type 9 is not that of this weld, so its words remain; type 10 is, and all of them go.
    EXPECT_EQ(words({{"QZ_OMITTED_WELD_TYPE", "9"}}), (Lines_t{"4", "50-150"}));
    EXPECT_EQ(words({{"QZ_OMITTED_WELD_TYPE", "10"}}), Lines_t());

    // Added after the drawings were read, so this weld does not disturb their words. The record is
    // copied, and its seam is worked out anew below under each pair of tolerances.
    const db_weld_s wide = *model::store::Db(1).Get<db_weld_s>(Weld(main, apart, 4, true));
    // Seams are found by the model code, which has an option pointer of its own; it is cleared
    // after the loop for the same reason as the fixture's.
    model::options::SetInstance(&options);
    // The gap of 3 is bridged with a tolerance of 4 but not of 2. The plate is 200 wide, so when
    // 500 is the shortest length allowed its seam is dropped although it touches.
    for (const auto& [touch, shortest, runs] : {std::tuple("2.0", "1.0", 0), {"4.0", "1.0", 1}, {"4.0", "500.0", 0}}) {
        Choose({{"QZ_WELDING_TOUCH_TOLERANCE", touch}, {"QZ_WELDING_LENGTH_TOLERANCE", shortest}});
        EXPECT_EQ(!model::objects::SeamOf(wide, 1).empty(), runs) << touch << ' ' << shortest;
    }
    model::options::SetInstance(nullptr);
}

TEST_F(MarkOptions, CompleteTheMarksOfClonedDrawings) {
    const int plain = Beam({0, 0, 0}, {2000, 0, 0}), drilled = Beam({0, 3000, 0}, {2000, 3000, 0});
    Holes(drilled, {500, 3000, 0}, {1, 0, 0}, {0, 1, 0}, "70", "0", 22);
    Commit();
    Number();
    Commit();
    const int pattern = MakeDrawing(drawings::KIND_SINGLE_PART, plain);
    DrawingCloningOptions cloning;
    cloning.otherMarks = 1;
    // The pattern has no holes and thus no mark that could be carried over. The two holes of the
    // drilled beam are told just when missing marks may be added.
    for (const char* complete : {"FALSE", "TRUE"}) {
        Choose({{"QZ_CREATE_MISSING_MARKS_IN_INTELLIGENT_CLONING", complete}});
        ASSERT_EQ(all.GetCloner("drawing_cloning.log")->CloneForObjects(cloning, {drilled}, drawings::KIND_SINGLE_PART, pattern, nullptr),
                  1);
        ASSERT_TRUE(all.OpenDrawing(all.GetDrawingOfObject(drilled), 0));
        EXPECT_EQ(Words(GR_O_MARK).count("2 Ø22"), complete == std::string("TRUE"));
        all.CloseDrawing("no");
    }
}

TEST_F(MarkOptions, ClonesTellWhatTheirPatternLacks) {
    const int plain = Beam({0, 0, 0}, {2000, 0, 0}), shod = Beam({0, 3000, 0}, {2000, 3000, 0}),
              plate = Beam({2010, 2900, 0}, {2010, 3100, 0}, "PL20*300");
    Weld(shod, plate, 4, true);
    Commit();
    Number();
    Commit();
    Choose({{"QZ_CREATE_MISSING_MARKS_IN_INTELLIGENT_CLONING", "TRUE"}, {"QZ_INTELLIGENT_CLONING_ADD_DIMENSIONS", "TRUE"}});
    const int assembly = library->GetAssemblyOf(shod), pattern = MakeDrawing(drawings::KIND_ASSEMBLY, library->GetAssemblyOf(plain));
    const auto told = [&](int drawing) {
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        const std::pair words(Words(GR_O_DIMENSION), Words(GR_O_MARK));
        all.CloseDrawing("no");
        return words;
    };
    // A drawing made directly for the same assembly gives the yardstick, and the clone has to tell
    // the same lengths and marks, although its pattern lacks the plate.
    const auto [lengths, marks] = told(MakeDrawing(drawings::KIND_ASSEMBLY, assembly));
    EXPECT_FALSE(lengths.empty());
    ASSERT_EQ(all.GetCloner("drawing_cloning.log")->CloneForObjects({}, {shod}, drawings::KIND_ASSEMBLY, pattern, nullptr), 1);
    const int clone = all.GetDrawingOfObject(assembly, drawings::KIND_ASSEMBLY);
    EXPECT_EQ(told(clone), std::pair(lengths, marks));
    int keep = 0;
    ASSERT_TRUE(all.UpdateDrawing(clone, drawings::KIND_ASSEMBLY, keep));
    EXPECT_EQ(told(clone), std::pair(lengths, marks)) << "an update adds nothing twice";
    // Without the plate, the dimensions that were added for it lose their object. They must not
    // fall back onto the beam and repeat a length that is told already.
    ASSERT_TRUE(library->DeleteObject(plate));
    Commit();
    ASSERT_TRUE(all.UpdateDrawing(clone, drawings::KIND_ASSEMBLY, keep));
    EXPECT_EQ(told(clone).first, (Lines_t{"150", "2000", "300"})) << "no length is told twice when the part has gone";
}

TEST_F(MarkOptions, ClonesTellTheCutsAndHolesThatTheirPatternLacks) {
    const int plain = Beam({0, 0, 0}, {3000, 0, 0}), coped = Beam({0, 3000, 0}, {3000, 3000, 0});
    // Both beams get the same cut at the right end and holes from 500 on, but the second has three
    // columns of holes instead of two, and a further cut at its left end.
    for (const int part : {plain, coped}) {
        const double y = part == plain ? 0 : 3000;
        Cut(part, 2900, y + 100, 3100, y + 200);
        Holes(part, {500, y, 0}, {1, 0, 0}, {0, 1, 0}, part == plain ? "70" : "70 70", "80", 22);
    }
    Cut(coped, -100, 3090, 120, 3200);
    Commit();
    Number();
    Commit();
    Choose({{"QZ_INTELLIGENT_CLONING_ADD_DIMENSIONS", "TRUE"}});
    const int pattern = MakeDrawing(drawings::KIND_SINGLE_PART, plain);
    ASSERT_TRUE(all.OpenDrawing(pattern, 0));
    // Taken before the dimension is deleted, so it holds all that the pattern would say. Removing
    // "300" from it then states that the clone must respect the deletion.
    Lines_t expected = Chains();
    ASSERT_TRUE(all.DeleteObjectById(all.GetObjectIds(GR_O_DIM_SET).back()));
    ASSERT_TRUE(expected.erase("300")) << "the user wants none there";
    all.CloseDrawing("save");
    ASSERT_EQ(all.GetCloner("drawing_cloning.log")->CloneForObjects({}, {coped}, drawings::KIND_SINGLE_PART, pattern, nullptr), 1);
    ASSERT_TRUE(all.OpenDrawing(all.GetDrawingOfObject(coped), 0));
    ExpectLegible("clone");
    // What the clone has to add: the left cut ends at 120, leaving 2880 of 3000; it begins at 3090
    // on a beam from 2850 to 3150, which splits the depth into 240 and 60; the last holes are at
    // 640, leaving 2360.
    expected.insert({"120 2880", "240 60", "640 2360"});
    EXPECT_EQ(Chains(), expected);
}

TEST_F(MarkOptions, AFurtherSheetTellsWhatTheFirstOneDoes) {  // also of neighbours
    MakeReferenceBeam();
    const int column = Beam({-130, -1500, 0}, {-130, 1500, 0}, "HEA240");
    // Bolting the end plate to the column makes the column a neighbour of the assembly, which the
    // settings below then show and mark.
    Edit<db_bolt_s>(library->GetBolts(endPlate).front(), [&](db_bolt_s& b) {
        b.parts = {endPlate, column};
        b.structure = 0;
    });
    Commit();
    Number();
    Commit();
    Set([](drDrawing_s& d) {
        d.neighbours.np_which = 4;
        d.neighbour_mark.create = 1;
    });
    const int drawing = MakeDrawing(drawings::KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    const drView_s view = *drawings::state().current->ViewById(all.GetViews().front());
    // One end hangs on the neighbour and the other on the beam itself, so this dimension tests
    // whether the copy finds parts outside its own assembly.
    const auto from = drawings::featureAt(column, 1, view), to = drawings::featureAt(beam, 2, view);
    ASSERT_TRUE(from && to && all.CreateDimension(view.world, {*from, *to, {0, -400, 0}}, "x"));
    const std::pair told(Words(GR_O_DIMENSION), Words(GR_O_MARK));
    // Makes sure that the new dimension is really among the words; otherwise two sheets that both
    // lack it would pass as equal.
    EXPECT_EQ(told.first.count(std::to_string(std::lround(to->x - from->x))), 1u) << testing::PrintToString(told.first);
    all.CloseDrawing("save");
    ASSERT_EQ(all.GetCloner("drawing_cloning.log")->CopyToNewSheet({}, drawing, nullptr), 1);
    ASSERT_TRUE(all.OpenDrawing(all.GetAllDrawingIds().back(), 0));
    EXPECT_EQ(std::pair(Words(GR_O_DIMENSION), Words(GR_O_MARK)), told);
    all.CloseDrawing("no");
}

TEST_F(MarkOptions, ClonesTellNothingOfWhatOnlyTheirPatternHas) {
    const int plain = Beam({0, 0, 0}, {5000, 0, 0}), shod = Beam({0, 3000, 0}, {5000, 3000, 0}),
              cleat = Beam({1000, 3000, 110}, {1300, 3000, 110}, "PL20*100");
    Weld(shod, cleat, 4, true);
    ASSERT_TRUE(Bolts({plain}, {4000, 0, 0}, {4200, 0, 0}, "70") && Bolts({shod}, {4000, 3000, 0}, {4200, 3000, 0}, "70"));
    Commit();
    Number();
    Commit();
    // Here the pattern has more than its clone: a welded cleat, whose weld, marks and dimensions
    // have nothing to refer to on the plain beam.
    const int pattern = MakeDrawing(drawings::KIND_ASSEMBLY, library->GetAssemblyOf(shod)), assembly = library->GetAssemblyOf(plain);
    const auto told = [&](int drawing) {
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        const std::tuple words(Words(GR_O_DIMENSION), Words(GR_O_MARK), all.GetObjectIds(GR_O_WELD).size());
        all.CloseDrawing("no");
        return words;
    };
    const int own = MakeDrawing(drawings::KIND_ASSEMBLY, assembly);
    const auto expected = told(own);
    // The yardstick is deleted before cloning, so that the drawing found for the assembly
    // afterwards is the clone.
    all.DeleteDrawing(own);
    // The pattern must tell a weld in the first place, or its absence from the clone would prove
    // nothing.
    EXPECT_GT(std::get<2>(told(pattern)), 0u);
    ASSERT_EQ(all.GetCloner("drawing_cloning.log")->CloneForObjects({}, {plain}, drawings::KIND_ASSEMBLY, pattern, nullptr), 1);
    EXPECT_EQ(told(all.GetDrawingOfObject(assembly, drawings::KIND_ASSEMBLY)), expected);
}

TEST_F(MarkOptions, LeaveOutBoltsOfTheSiteButNoHoles) {
    // The cleat is welded to the beam and belongs to its assembly. The third beam does not, so of
    // the bolts that join it the drawing shows just the holes.
    const int main = Beam({0, 0, 0}, {2000, 0, 0}), cleat = Beam({400, 0, 8}, {700, 0, 8}, "PL10*100"),
              other = Beam({0, 0, 30}, {2000, 0, 30});
    Weld(main, cleat, 4, true);
    Bolted(main, cleat, false);
    ASSERT_TRUE(Bolts({main, other}, {1200, 0, 0}, {1300, 0, 0}, "70"));
    Commit();
    Number();
    Commit();
    // An empty value leaves out nothing. The site bolts go when their place, their type or their
    // diameter of 20 is named, and stay when "Workshop" or 24 is.
    const std::tuple<const char*, const char*, size_t> cases[] = {
        {"QZ_OMITTED_BOLT_ASSEMBLY_TYPE", "", 1},     {"QZ_OMITTED_BOLT_ASSEMBLY_TYPE", "Workshop", 1},
        {"QZ_OMITTED_BOLT_ASSEMBLY_TYPE", "site", 0}, {"QZ_OMITTED_BOLT_TYPE", "7990", 0},
        {"QZ_OMITTED_DIAMETER_TYPE", "20", 0},        {"QZ_OMITTED_DIAMETER_TYPE", "24", 1}};
    for (const auto& [option, omitted, marks] : cases) {
        Choose({{option, omitted}});
        const int drawing = MakeDrawing(drawings::KIND_ASSEMBLY, library->GetAssemblyOf(main));
        ASSERT_TRUE(all.OpenDrawing(drawing, 0));
        size_t ofBolts = 0, ofHoles = 0;
        for (const int id : all.GetObjectIds(GR_O_MARK)) {
            drMark_s mark;
            all.ReadRecord(id, mark);
            // Bolts and holes share this kind of mark. They differ in whether the group has an
            // object in the view of the mark: drawn bolts have one, mere holes do not.
            if (mark.kind == 1) ++(all.GetDrawingObjectOf(mark.model, mark.view) ? ofBolts : ofHoles);
        }
        EXPECT_EQ(ofBolts, marks) << option << ' ' << omitted;
        // Holes have to be drilled wherever the bolts are put in, so none of the options may take
        // their mark away.
        EXPECT_EQ(ofHoles, 1u) << omitted;
        all.CloseDrawing("no");
        all.DeleteDrawing(drawing);
    }
}
