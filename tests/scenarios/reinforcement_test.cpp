/*
 * Plays the part of a user who reinforces concrete: values go into a dialog, apply or ok hands
 * them to the creating command, picks place the bars, and the result is read back from the model.
 * A shared fixture gives the tests a beam from x 0 to 6000 and remembers which dialog is in use,
 * so a dialog has to be opened before its fields are set or its buttons pressed. Results are
 * mostly compared as short texts about geometry or stored values. Later steps change, undo, copy,
 * move, split or reload what was made and compare again.
 */
#include <map>
#include <sstream>

#include "armora/bars.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/error_listener.h"
#include "base/model_library.h"
#include "commands/model/model_view.h"
#include "components/commands/model_changes.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/store/store.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "openapi/model/core_interface.h"
#include "plana/records/list_entry.h"
#include "shell/startup/appl_script.h"
#include "view/selection/filters/view_filters.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

// A concrete beam is reinforced with the values of the dialogs, which then change what was made.

namespace drive = fenestra::drive;

namespace {

class Reinforcement : public ModelView {
protected:
    using Fields_t = std::vector<std::pair<std::string, std::string>>;

    // The picks and expected numbers below rest on this beam: it runs along x from 0 to 6000, and
    // the y values of the results show its sides at -200 and 200. Another length or profile here
    // changes nearly all the expected texts.
    Reinforcement() { Do("ail_create_part_by_two_points", "concrete_beam", "0,0 6000,0"); }

    // The name is kept only once the action has succeeded. ASSERT_TRUE returns from this helper
    // and not from the test, so after a failure the steps that follow still address the dialog
    // opened before.
    void Open(const char* action, const char* name) {
        ASSERT_TRUE(drive::RunAction(action));
        dialog = name;
    }
    // Fields are filled in the order given, which matters where one field changes another, as a
    // size does with the bending radius. A text is typed first, and chosen from a menu only if
    // typing is refused, so one list can hold both kinds of field.
    void Set(const Fields_t& fields) {
        for (const auto& [field, text] : fields)
            EXPECT_TRUE(drive::Type(dialog, field, text) || drive::Choose(dialog, field, text)) << dialog << ' ' << field << ' ' << text;
    }
    void Press(const char* button) { system.Press(dialog, button); }
    // Clears the selection and then selects the last object that all() lists for the type, so that
    // Get and Modify work on that one alone. With no such object the id is 0, which callers can
    // test for.
    int SelectLast(int type = DB_REBAR) {
        const int id = all(type).empty() ? 0 : all(type).back();
        selt_clear_table();
        selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
        return id;
    }
    // Tests call this after Get and before they set the one field they want to change. Modify is
    // then expected to write that field and leave the other values of the object as they were.
    void AllOff(const char* toggle) {  // by one press, whatever other dialogs have been told before
        Press("all_values");
        ASSERT_EQ(drive::Text(dialog, toggle), "0");
    }
    // Ids taken before this are used again after it, so the tests also rely on objects keeping
    // their ids through saving and loading.
    void Reopen() {
        ASSERT_TRUE(system.SaveModel());
        system.CloseModel();
        ASSERT_TRUE(system.OpenModel());
    }

    // How many bars, how thick, how long each, and the box around them
    static std::string Bars(int id) {
        // The text starts from the finished geometry and not from the stored values, so it shows
        // covers, hooks and spacing as they turned out. An object that can't be opened gives
        // "none", one without geometry "no bars", and a test then fails on a readable text.
        const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(id));
        if (!rebar) return "none";
        const std::vector<BarLine_s> lines = rebar->GetBarPolylines();
        if (lines.empty()) return "no bars";
        geometry::Extrema_c box;
        double length = 0;
        for (const BarLine_s& line : lines) {
            // The bends go in as well, so the length follows the curve. A bar of 12 with cover 25
            // and a 90° hook of radius 60 has its corner at x 31: 5944 straight, plus 66 + 120 for
            // the hook, less about 28 saved by the bend, gives the 6102 expected further down.
            const reinforcement::Bar_s bar{line.points, line.bends, line.diameter};
            const geometry::Extrema_c its = reinforcement::Box(bar);
            box.Add(its.min);
            box.Add(its.max);
            // Adds up to the mean. The tapered group below has bars from 1070 to 1830 long, which
            // comes out as 1450.
            length += reinforcement::Length(bar) / double(lines.size());
        }
        // Height is not part of this text, so two bars that differ only in z read the same; tests
        // that care about z look at the points themselves. The diameter is that of the first bar.
        return tools::FormatText("%zu of %g, long %.0f, x %.0f to %.0f, y %.0f to %.0f", lines.size(), lines[0].diameter, length, box.min.x,
                                 box.max.x, box.min.y, box.max.y);
    }

    // Joins stored values with the geometry of Bars, so a change that leaves the shape alone, such
    // as another grade or class, still makes the text differ.
    static std::string Stored(int id) {  // the whole record
        std::ostringstream text;
        const auto rebar = read<db_rebar_s>(id);
        for (const double value :
             {double(rebar.spacingType), rebar.fromPlaneOffset, rebar.secondFromPlaneOffset, rebar.startOffset, rebar.endOffset,
              double(rebar.startOffsetType), double(rebar.endOffsetType), rebar.length, rebar.width, rebar.tension, double(rebar.form),
              double(rebar.startHook.shape), double(rebar.group), double(rebar.excludeType)})
            text << value << ' ';
        // The stroke after each list keeps the lists apart: a value that moved from the end of one
        // to the start of the next would otherwise give the same text. An empty list leaves just
        // the stroke.
        for (const auto* list : {&rebar.spacings, &rebar.crossSpacings, &rebar.bendingRadii, &rebar.onPlaneOffsets}) {
            for (const double value : *list) text << value << ' ';
            text << "| ";
        }
        return text.str() + rebar.name + ' ' + rebar.size + ' ' + rebar.grade + ' ' + rebar.crossSize + ' ' + rebar.catalogName + ' ' +
               Bars(id);
    }

    // Set by Open and used by Set and Press. Windows that open from a dialog, such as catalogs,
    // are addressed by their own names and leave this one unchanged.
    std::string dialog;
};

}  // namespace

TEST_F(Reinforcement, TellsWhenAPickHasMissedTheConcrete) {
    Do("ail_create_part_by_two_points", "beam", "0,2000 6000,2000");
    std::string told;
    // The listener writes into a local string, so the former one has to be put back before the
    // test ends. What comes in between is checked with EXPECT, which lets the test run on to that
    // line.
    const msgErrorListener_t before = msgSetWarningListener([&](const std::string& text) { told += text; });
    Do("ail_create_rebar_group", "", "3000,0 0,-200 6000,-200 0,0+ 0,-200 0,200");
    EXPECT_EQ(told, "");
    // The same picks moved by 2000 in y, onto the steel beam. The bars are still made, which is
    // why two groups are counted, and the warning is all that tells of the miss.
    Do("ail_create_rebar_group", "", "3000,2000 0,1800 6000,1800 0,0+ 0,1800 0,2200");
    EXPECT_EQ(all(DB_REBAR).size(), 2u) << "steel may be filled with concrete";
    EXPECT_NE(told.find("isn't of concrete"), std::string::npos) << told;
    msgSetWarningListener(before);
}

TEST_F(Reinforcement, BarsThatAreSelectedTogetherKeepTheirSizes) {
    Ids_t bars;
    for (const auto& [size, grade, y] : {std::tuple{"12", "B500B", "-100"}, {"16", "B500B", "0"}, {"25", "A500HW", "100"}}) {
        Open("SingleRebarProperties", "single_rebar");
        Set({{"txtFldSize", size}, {"txtFldGrade", grade}, {"optMnuStartHook", "0"}});
        Press("ok");
        // A std::string, since the picks are joined with + and two plain character pointers can't
        // be added.
        const std::string at = y;
        Do("ail_create_single_rebar", "", "3000,0 0," + at + " 6000," + at + " 0,0+");
        bars.push_back(SelectLast());
        // The comment holds the size a bar was made with. It stays when the size changes, so "12:
        // 20 B500B" further down reads as the bar that was 12 and is now 20.
        models().SetAttribute(bars.back(), "comment", std::string(size));
        models().CommitChanges();
    }
    // Collects what differs from bar to bar: size, grade, first bending radius and start hook.
    // Equal texts before and after mean that Modify didn't spread the values of one bar over the
    // others.
    const auto told = [&] {
        std::string all;
        for (const int id : bars) {
            for (const model::AttributeRow_s& row : models().GetAttributes(id))
                if (row.name == "comment") all += row.text + ": ";
            const db_rebar_s& bar = read<db_rebar_s>(id);
            all += tools::FormatText("%s %s r%g h%d %g, ", bar.size.c_str(), bar.grade.c_str(), bar.bendingRadii.at(0), bar.startHook.shape,
                                     bar.startHook.length);
        }
        return all;
    };
    // Selects the bars before the dialog opens, as the action shows the dialog that belongs to the
    // selection.
    const auto openAll = [&] {
        selt_clear_table();
        for (const int id : bars) selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
        Open("acmd_display_selected_object_dialog", "single_rebar");
    };
    const std::string before = told();
    openAll();
    Set({{"txtFldOffsetXY", "45"}});
    Press("modify");
    EXPECT_EQ(told(), before);
    for (const int id : bars) EXPECT_EQ(read<db_rebar_s>(id).onPlaneOffsets, std::vector{45.0});
    // One Undo has to take the offset back from all three bars, so Modify must store them as a
    // single step.
    ASSERT_TRUE(drive::RunAction("Undo"));
    for (const int id : bars) EXPECT_NE(read<db_rebar_s>(id).onPlaneOffsets, std::vector{45.0});

    openAll();
    Set({{"optMnuStartHook", "1"}});
    Press("modify");
    // The hook takes its measures from the size of its own bar: the radius is 5 times and the
    // length 10 times the diameter, so 12 gives 60 and 120, and 25 gives 125 and 250.
    EXPECT_EQ(told(), "12: 12 B500B r60 h1 120, 16: 16 B500B r80 h1 160, 25: 25 A500HW r125 h1 250, ") << "standard hooks";
    // A size that is typed does go to all three, and radius and hook follow it: 20 gives 100 and
    // 200. The grades were not touched and still differ.
    Set({{"txtFldSize", "20"}});
    Press("modify");
    EXPECT_EQ(told(), "12: 20 B500B r100 h1 200, 16: 20 B500B r100 h1 200, 25: 20 A500HW r100 h1 200, ");
}

TEST_F(Reinforcement, ABarGroupTakesAndChangesItsValues) {
    Open("RebarGroupProperties", "rebar_group");
    Set({{"txtFldSize", "16"}, {"txtFldGrade", "B500B"}, {"txtFldOffsetXY", "30"}, {"txtFldOffsetZ", "40"}});
    Set({{"optMnuRebarMethod", "1"}, {"txtFldTargetSpacing", "100"}});
    Press("apply");
    Do("ail_create_rebar_group", "", "3000,0 0,-200 6000,-200 0,0+ 0,-200 0,200");
    const int id = SelectLast();
    // The sides at -200 and 200 less 40 leave y -160 to 160, so the outer axes lie 304 apart.
    // Spaces of at most 100 need four of them, hence 5 bars. The length is 6000 less 25 at both
    // ends, and the box adds half a diameter there: 25 - 8 = 17.
    EXPECT_EQ(Bars(id), "5 of 16, long 5950, x 17 to 5983, y -160 to 160");

    Press("get");
    AllOff("chkButRebarSizeEnable");
    Set({{"txtFldSize", "20"}});
    Press("modify");
    // With 20 the outer axes lie only 300 apart, which is exactly three spaces of 100, so one bar
    // fewer is needed.
    EXPECT_EQ(Bars(id), "4 of 20, long 5950, x 15 to 5985, y -160 to 160");
    const std::string changed = Bars(id);
    // Nothing is edited between Get and Modify, so this must leave no step behind. The Undo below
    // would otherwise take back the empty step and still show bars of 20.
    Press("get");
    Press("modify");
    EXPECT_EQ(Bars(id), changed);
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Bars(id), "5 of 16, long 5950, x 17 to 5983, y -160 to 160") << "one step, and none for Get and Modify";
    ASSERT_TRUE(drive::RunAction("Redo"));

    const int beam = read<db_rebar_s>(id).part;  // it gets longer, and its bars with it
    // Moves the end of the beam by 1000, which has to lengthen the bars from 5950 to 6950 while
    // their covers stay.
    ASSERT_TRUE(models().MoveSubObject(beam, models().GetHandleNumber(beam, 2), 0, {1000, 0, 0}));
    models().CommitChanges();
    EXPECT_EQ(Bars(id), "4 of 20, long 6950, x 15 to 6985, y -160 to 160");
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Bars(id), changed);
    SelectLast(DB_PART);
    Open("ConcreteBeamProperties", "diaConcreteBeam");
    Press("get");
    Set({{"profile", "600*500"}});
    Press("modify");
    // The sides are now at -300 and 300, so the outer axes lie 500 apart: five spaces of 100 and 6
    // bars. The number is worked out again from the target spacing and not kept from before.
    EXPECT_EQ(Bars(id), "6 of 20, long 5950, x 15 to 5985, y -260 to 260") << "100 wider on each side";
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Bars(id), changed);

    Reopen();
    SelectLast();
    Open("RebarGroupProperties", "rebar_group");
    // Get has to bring back the values as they were entered, here from the loaded model. The
    // target spacing of 100 must come back too, though the number of bars follows from it.
    Press("get");
    std::string shown;
    for (const char* field : {"txtFldSize", "txtFldGrade", "txtFldOffsetXY", "txtFldOffsetZ", "txtFldTargetSpacing"})
        shown += drive::Text(dialog, field) + '|';
    EXPECT_EQ(shown, "20|B500B|30|40|100.00|");
    ASSERT_TRUE(models().MoveSubObject(beam, models().GetHandleNumber(beam, 2), 0, {1000, 0, 0}));
    models().CommitChanges();
    EXPECT_EQ(Bars(id), "4 of 20, long 6950, x 15 to 6985, y -160 to 160") << "bars also follow on the next day";
}

TEST_F(Reinforcement, BarsOfAnotherCatalogKeepTheirSize) {
    Do("ail_create_single_rebar", "", "3000,0 0,-200 6000,-200 0,0+");
    const int id = SelectLast();
    auto foreign = read<db_rebar_s>(id);
    foreign.size = "#7x";
    // Written straight into the store, because the dialog asks about a size it doesn't know, as
    // the end of this test shows.
    ASSERT_TRUE(model::store::Db().Update(foreign));
    library().CommitChanges();
    Open("SingleRebarProperties", "single_rebar");
    Press("get");
    // Changing only the class must leave the unknown size alone. The dialog may object to a size
    // the user typed, but not to one that was already in the model.
    Set({{"txtFldRebarClass", "9"}});
    Press("modify");
    EXPECT_EQ(read<db_rebar_s>(id).group, 9);
    EXPECT_EQ(read<db_rebar_s>(id).size, "#7x");
    Set({{"txtFldSize", "#8x"}});
    // The answer is given ahead, since the question comes up while the button is being pressed.
    // The refused size must leave the stored one as it is.
    system.Answer("no bar of this grade and size", 1);
    Press("modify");
    EXPECT_EQ(read<db_rebar_s>(id).size, "#7x");
}

TEST_F(Reinforcement, ATaperedGroupAmongOthersGetsAllButTheirForm) {
    Open("RebarGroupProperties", "rebar_group");
    Set({{"txtFldSize", "16"}, {"optMnuRebarMethod", "0"}, {"txtFldNumberOfBars", "4"}, {"optmnuRebarGroupType", "1"}});
    Press("apply");
    // A tapered group takes two rows of points, one for its first and one for its last bar, where
    // the plain group below takes one row and then two points for its range.
    Do("ail_create_rebar_group", "", "3000,0 0,-200 1000,-200 0,0+ 0,200 2000,200 0,0+");
    const int tapered = all(DB_REBAR).back();
    Set({{"optmnuRebarGroupType", "0"}});
    Press("apply");
    Do("ail_create_rebar_group", "", "3000,0 0,-200 6000,-200 0,0+ 0,-200 0,200");
    const int plain = SelectLast();
    Press("get");
    // Added only after Get, so the dialog holds the values of the plain group while both are
    // selected for Modify.
    selt_select_object(SELT_ADD, tapered, 0, sel_get_object_select_type(tapered));
    Set({{"txtFldSize", "20"}, {"optmnuRebarGroupType", "0"}});
    // The form can't be passed on to the tapered group, and the user is told so. The size has to
    // reach both groups all the same, and the form stays 1.
    system.Answer("kept their form", 1);
    Press("modify");
    for (const int id : {tapered, plain}) EXPECT_EQ(read<db_rebar_s>(id).size, "20");
    EXPECT_EQ(read<db_rebar_s>(tapered).form, 1);
}

TEST_F(Reinforcement, ALongListOfBarsGetsASheetWithRoomForIt) {
    Open("RebarGroupProperties", "rebar_group");
    Set({{"txtFldSize", "8"}, {"optMnuRebarMethod", "0"}, {"txtFldNumberOfBars", "50"}, {"optmnuRebarGroupType", "3"}});
    Press("apply");
    // The three rows are 1000, 3000 and 2000 long, so the lengths vary over the 50 bars and the
    // list on the drawing has many entries.
    Do("ail_create_rebar_group", "", "3000,0 0,-200 1000,-200 0,0+ 0,0 3000,0 0,0+ 0,200 2000,200 0,0+");
    ASSERT_TRUE(drive::RunAction("NumberModified"));
    SelectLast(DB_PART);
    ASSERT_TRUE(drive::RunAction("CreateCastUnitDrawings"));
    ASSERT_EQ(all(DB_DRAWING).size(), 1u);
    EXPECT_EQ(read<db_drawing_c_tag>(all(DB_DRAWING)[0]).height, 410) << "on a smaller one it would run into the title block";
}

TEST_F(Reinforcement, EachKindStaysAsItIsAfterGetAndModify) {
    // One case is a way through a dialog: the values applied, the command with its picks, the text
    // expected from Bars, then one change and the toggle that belongs to the changed field.
    struct Case_s {
        const char *action, *dialog;
        Fields_t fields;
        const char *command, *picks, *bars;
        Fields_t change;
        const char* toggle;
    };
    // The expected texts can be worked out. The curved bars follow a half circle of radius 1000,
    // less 25 cover and half of 12, so the axis has radius 969: π × 969 = 3044, less 25 at both
    // ends, is 2994. The circular ones go round in full: 2π × 969 = 6088. Strands have no end
    // cover, so they keep the 6000 and the box passes the beam by half of 12.5.
    const Case_s cases[] = {
        {"SingleRebarProperties",
         "single_rebar",
         {{"optMnuStartHook", "1"}},
         "ail_create_single_rebar",
         "3000,0 0,-200 6000,-200 0,0+",
         "1 of 12, long 6102, x 25 to 5981, y -175 to -163",
         {{"txtFldSize", "20"}},
         "chkButRebarSizeEnable"},
        {"CurvedRebarProperties",
         "rebar_curve",
         {{"txtFldNumberOfBars", "3"}},
         "ail_create_curved_rebar",
         "3000,0 0,0 1000,1000 2000,0 0,0 0,400",
         "3 of 12, long 2994, x 25 to 1975, y 50 to 1344",
         {{"txtFldNumberOfBars", "5"}},
         "chkButSpacingsEnable"},
        {"CircularRebarProperties",
         "rebar_circle",
         {{"txtFldNumberOfBars", "3"}},
         "ail_create_circular_rebar",
         "3000,0 0,0 1000,1000 2000,0 0,0 0,400",
         "3 of 12, long 6088, x 25 to 1975, y -944 to 1344",
         {{"txtFldNumberOfBars", "5"}},
         "chkButSpacingsEnable"},
        {"RebarMeshProperties",
         "rebar_mesh",
         {{"optMnuMeshForm", "1"}, {"txtLongitudinalDiameter", "8"}, {"txtLongitudinalPitching", "100"}},
         "ail_create_rebar_mesh",
         "3000,0 0,-200 6000,-200",
         "24 of 8, long 1842, x 21 to 2629, y -178 to 1028",
         {{"txtLongitudinalPitching", "200"}},
         "chkButMeshPitchingEnable"},
        {"RebarMeshProperties",
         "rebar_mesh",
         {{"optMnuMeshForm", "0"}, {"txtLongitudinalDiameter", "8"}, {"txtLongitudinalPitching", "100"}},
         "ail_create_rebar_mesh",
         "3000,0 0,-200 2000,-200 2000,800 0,800 0,-200 0,0 1000,0",
         "19 of 8, long 1424, x 21 to 1979, y -178 to 778",
         {{"txtLongitudinalPitching", "200"}},
         "chkButMeshPitchingEnable"},
        {"RebarMeshProperties",
         "rebar_mesh",
         {{"optMnuMeshForm", "2"}, {"txtLongitudinalDiameter", "8"}, {"txtLongitudinalPitching", "100"}},
         "ail_create_rebar_mesh",
         "3000,0 0,-200 2000,-200 2000,800 0,0+ 0,0,0 0,0,1000",
         "23 of 8, long 1694, x 21 to 1975, y -175 to 779",
         {{"txtLongitudinalPitching", "200"}},
         "chkButMeshPitchingEnable"},
        {"RebarGroupProperties",
         "rebar_group",
         {{"txtFldSize", "16"},
          {"txtFldOffsetXY", "30"},
          {"txtFldOffsetZ", "40"},
          {"optmnuRebarGroupType", "1"},
          {"optMnuRebarMethod", "0"},
          {"txtFldNumberOfBars", "4"}},
         "ail_create_rebar_group",
         "3000,0 0,-200 1000,-200 0,0+ 0,200 2000,200 0,0+",
         "4 of 16, long 1450, x 17 to 1863, y -160 to 160",
         {{"txtFldNumberOfBars", "5"}},
         "chkButSpacingsEnable"},
        {"StrandProperties",
         "rebar_strand_pattern",
         {{"txtFldPullForce", "100"}},
         "ail_create_strand_rebar",
         "3000,0 0,-100 0,100 0,0+ 0,0 6000,0",
         "2 of 12.5, long 6000, x -6 to 6006, y -106 to 106",
         {{"txtFldSize", "15.2"}},
         "chkButRebarSizeEnable"},
    };
    for (const Case_s& c : cases) {
        SCOPED_TRACE(c.dialog);
        Open(c.action, c.dialog);
        Set(c.fields);
        Press("apply");
        const size_t before = all(DB_REBAR).size();
        ASSERT_EQ(das_startcommand(c.command, ""), 0);
        std::istringstream picks(c.picks);
        // Picks with two numbers go through Pick and lie in the plane of the view. Those with a
        // third number go through keyin, which takes a full point.
        for (std::string pick; picks >> pick;)  // places with a height are typed
            std::ranges::count(pick, ',') == 2 ? void(vgRunScriptLine(("keyin " + pick).c_str(), nullptr)) : Pick(pick);
        das_sendmessage("INTERRUPT");
        EXPECT_EQ(all(DB_REBAR).size(), before + 1);
        // Without a new object the steps below would select and change the one of the case before.
        // The failure is already recorded, so the other cases can still run.
        if (all(DB_REBAR).size() == before) continue;
        const int id = SelectLast();
        const std::string made = Bars(id);
        EXPECT_EQ(made, c.bars);
        const std::string stored = Stored(id);
        // Get followed by Modify must give back the whole record, including values that don't show
        // in the geometry.
        Press("get");
        Press("modify");
        EXPECT_EQ(Stored(id), stored);
        AllOff(c.toggle);
        Set(c.change);
        Press("modify");
        EXPECT_NE(Bars(id), made);
        // Takes back the change alone. If the Get and Modify above or the change itself had left
        // more than one step, the record would differ here.
        ASSERT_TRUE(drive::RunAction("Undo"));
        EXPECT_EQ(Stored(id), stored) << "one step";
        // Several cases use the mesh dialog in turn, so it is closed before the next case opens it
        // with its own values.
        Press("cancel");
    }
}

TEST_F(Reinforcement, ASizeBringsItsBendingRadius) {
    Open("SingleRebarProperties", "single_rebar");
    // The steps build on each other, and the radius is typed before the size. 87.5 is 3.5 × 25, a
    // radius that belongs to the size of the step before, so 10 brings its own counterpart, 20.
    // 300 belongs to no size and is kept as the user's own value.
    const std::pair<Fields_t, const char*> steps[] = {{{{"txtFldSize", "25"}}, "125"},
                                                      {{{"txtFldBendingRadius", "87.5"}, {"txtFldSize", "10"}}, "20"},  // as stirrups
                                                      {{{"txtFldBendingRadius", "300"}, {"txtFldSize", "16"}}, "300"}};
    for (const auto& [fields, radius] : steps) {
        Set(fields);
        EXPECT_EQ(drive::Text(dialog, "txtFldBendingRadius"), radius);
    }
}

TEST_F(Reinforcement, SavingKeepsToTheSetThatWasLoaded) {
    const std::pair<const char*, const char*> dialogs[] = {{"SingleRebarProperties", "single_rebar"},
                                                           {"RebarMeshProperties", "rebar_mesh"},
                                                           {"StrandProperties", "rebar_strand_pattern"},
                                                           {"RebarSpliceProperties", "rebar_splice"}};
    for (const auto& [action, name] : dialogs) {
        Open(action, name);
        // Saving under a new name and then loading must leave that name in the menu; if it fell
        // back to another set, the next load would bring other values.
        Set({{"saveas_file", "mine"}});
        Press("save_as");
        Press("load");
        EXPECT_EQ(drive::Text(dialog, "get_menu"), "mine") << name;
    }
}

TEST_F(Reinforcement, AnotherGroupTypeBeginsTheCommandAnew) {
    Open("RebarGroupProperties", "rebar_group");
    Press("apply");
    ASSERT_TRUE(drive::RunAction("CreateRebarGroup"));
    // The command is already running when the type changes, and a tapered group needs a second row
    // of points. Unless applying starts the command again, it would take the picks below as those
    // of the former type.
    Set({{"optmnuRebarGroupType", "Tapered"}, {"optMnuRebarMethod", "0"}, {"txtFldNumberOfBars", "3"}});
    Press("apply");
    Pick("3000,0 0,-200 1000,-200 0,0+ 0,200 2000,200 0,0+");
    das_sendmessage("INTERRUPT");
    // Compares just the number, as this test sets no size and the diameter is whatever the dialog
    // holds.
    EXPECT_EQ(Bars(SelectLast()).substr(0, 5), "3 of ");
}

TEST_F(Reinforcement, CopiedBarsFitTheirNewPart) {
    Do("ail_create_single_rebar", "", "3000,0 0,-200 6000,-200 0,0+");
    const int bar = SelectLast(), beam = read<db_rebar_s>(bar).part;
    db_part_s longer = read<db_part_s>(beam);
    // With id 0 the record is no longer that of the first beam, so a second one is created with
    // the same values.
    longer.id = 0;
    const int other = models().CreateBeam(longer, {0, 3000, 0}, {8000, 3000, 0});
    const Ids_t copies = models().CopyBetween(beam, other, {bar}, true);
    ASSERT_EQ(copies.size(), 1u);
    // The new part runs from 0 to 8000, and 8000 less 25 at both ends is 7950. The comparison
    // stops before the position, which differs from that of the first bar.
    EXPECT_EQ(Bars(copies[0]).substr(0, 21), "1 of 12, long 7950, x") << "cover stays at both ends";
}

TEST_F(Reinforcement, GoesWithACopyOfItsPart) {
    Do("ail_create_single_rebar", "", "3000,0 0,-200 6000,-200 0,0+");
    const int bar = SelectLast(), beam = read<db_rebar_s>(bar).part;
    const auto play = [](const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; };
    // Runs once with the part alone and once with its bar selected too. In the second round the
    // bar must not be copied twice, once by itself and once with its part.
    for (const bool isBarSelected : {false, true}) {
        play("objects " + std::to_string(beam) + (isBarSelected ? ' ' + std::to_string(bar) : ""));
        for (const char* line : {"action CopyTranslate", "set Copy dy 3000", "set Copy no_of_copies 2", "push Copy dia_copy_apply"})
            play(line);
        std::map<int, int> bars;
        for (const int id : all(DB_REBAR)) ++bars[read<db_rebar_s>(id).part];
        EXPECT_EQ(bars.size(), 3u);
        for (const auto& [part, count] : bars) EXPECT_EQ(count, 1) << part;
        // The second copy lies 2 × 3000 away, so the sides of the bar at -175 and -163 come to
        // 5825 and 5837.
        EXPECT_EQ(Bars(all(DB_REBAR).back()), "1 of 12, long 5950, x 19 to 5981, y 5825 to 5837");
        // Both copies are one step, and undoing it brings the model back to a single bar for the
        // next round.
        play("action Undo");
        EXPECT_EQ(all(DB_REBAR).size(), 1u);
    }
}

TEST_F(Reinforcement, IsCoveredByTheFaceToWhichItIsBrought) {
    const int beam = all(DB_PART)[0];
    geometry::Extrema_c concrete;
    ASSERT_TRUE(models().GetExtrema(beam, 3, concrete));
    const Vector_c size = concrete.max - concrete.min;
    Open("SingleRebarProperties", "single_rebar");
    Set({{"txtFldSize", "12"}, {"optMnuStartHook", "1"}, {"optMnuEndHook", "1"}});
    Press("ok");
    ASSERT_EQ(das_startcommand("ail_create_single_rebar", ""), 0);
    Pick("3000,0");
    // The bar is keyed in right on an edge of the beam, so its cover has to come from the offsets.
    // The repeated end point closes the row.
    for (const double x : {0, 6000, 6000})
        EXPECT_TRUE(vgRunScriptLine(tools::FormatText("keyin %g,%g,%g", x, concrete.min.y, concrete.max.z).c_str(), nullptr));
    das_sendmessage("INTERRUPT");
    const int bar = all(DB_REBAR).back();
    // The points lie on the axis, so a cover of 25 and half of 12 make 31; 30.9 leaves room for
    // rounding. The ends in x are left out, as the shifts here go across the beam.
    const auto expectInside = [&](int id) {
        const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(id));
        for (const BarLine_s& line : rebar->GetBarPolylines())
            for (const Vector_c& p : line.points)
                for (const double cover : {p.y - concrete.min.y, concrete.max.y - p.y, p.z - concrete.min.z, concrete.max.z - p.z})
                    EXPECT_GT(cover, 30.9) << id;
    };
    // Shifts by the full height, the full width and both, which bring the bar from one edge to the
    // others. A cover that simply moved along would then point out of the concrete, so it has to
    // turn to the new face.
    for (const Vector_c& by : {Vector_c{0, 0, -size.z}, Vector_c{0, size.y, 0}, Vector_c{0, size.y, -size.z}}) {
        const Ids_t copies = models().CopyObjects({bar}, by);
        ASSERT_EQ(copies.size(), 1u);
        expectInside(copies[0]);
    }
    const std::string before = Bars(bar);
    // There and back: the cover turns twice and the bar must end where it was. Bars says nothing
    // about height, so the height is checked by expectInside.
    ASSERT_TRUE(models().MoveObjects({bar}, {0, 0, -size.z}));
    expectInside(bar);
    ASSERT_TRUE(models().MoveObjects({bar}, {0, 0, size.z}));
    expectInside(bar);
    EXPECT_EQ(Bars(bar), before);
}

TEST_F(Reinforcement, CoversWiderThanTheSlabLeaveNoRoomForAMesh) {
    Open("RebarMeshProperties", "rebar_mesh");
    Set({{"optMnuMeshForm", "0"}});
    // The slab measures 2000 by 1000. A cover of 100 leaves 1800 by 800, while 1500 on both sides
    // is more than there is. The first mesh stays in the model, so the count is 1 in all three
    // rounds.
    for (const char* cover : {"100", "1500", "10000000"}) {
        Set({{"txtFldOffsetXY", cover}});
        Press("apply");
        Do("ail_create_rebar_mesh", "", "3000,0 0,-200 2000,-200 2000,800 0,800 0,-200 0,0 1000,0");
        EXPECT_EQ(all(DB_REBAR).size(), 1u) << "only that of 100 mm: " << cover;
    }
}

TEST_F(Reinforcement, AMeshHasTheBarsThatItsNameTells) {
    Open("RebarMeshProperties", "rebar_mesh");
    Set({{"txtMeshCatalogType", "A393"}});
    const auto shown = [&](const char* field) { return drive::Text(dialog, field); };
    EXPECT_EQ(shown("txtLongitudinalDiameter") + ' ' + shown("txtCrossPitching") + ' ' + shown("txtFldGrade"), "10 200 B500A");
    // The name follows the values as well as the other way round: 8 in both directions with the
    // spacing of 200 is A252. A cross spacing of 150 matches no catalog mesh, and the name turns
    // to the label for a custom one.
    Set({{"txtLongitudinalDiameter", "8"}, {"txtCrossDiameter", "8"}});
    EXPECT_EQ(shown("txtMeshCatalogType"), "A252");
    Set({{"txtCrossPitching", "150"}});
    EXPECT_EQ(shown("txtMeshCatalogType"), diaGetLabelText("albl_Custom_Mesh"));
}

TEST_F(Reinforcement, CoversLeadIntoTheConcreteFromEveryEdgeAndInBothDirections) {
    geometry::Extrema_c concrete;
    ASSERT_TRUE(models().GetExtrema(all(DB_PART)[0], 3, concrete));
    Open("SingleRebarProperties", "single_rebar");
    Set({{"optMnuStartHook", "0"}, {"txtFldSize", "12"}});
    Press("ok");
    const auto keyIn = [](double x, double y, double z) {
        EXPECT_TRUE(vgRunScriptLine(tools::FormatText("keyin %g,%g,%g", x, y, z).c_str(), nullptr));
    };
    // Four edges and two directions give eight bars. The direction matters because the side on
    // which an offset lies usually turns with the direction in which points are given.
    for (const double y : {concrete.min.y, concrete.max.y})
        for (const double z : {concrete.min.z, concrete.max.z})
            for (const bool isForward : {true, false}) {
                ASSERT_EQ(das_startcommand("ail_create_single_rebar", ""), 0);
                Pick("3000,0");
                for (const double x : {isForward ? 0 : 6000, isForward ? 6000 : 0, isForward ? 6000 : 0}) keyIn(x, y, z);  // the end twice
                das_sendmessage("INTERRUPT");
                const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(all(DB_REBAR).back()));
                const std::vector<BarLine_s> lines = rebar->GetBarPolylines();
                ASSERT_EQ(lines.size(), 1u);
                ASSERT_EQ(lines[0].points.size(), 2u);
                constexpr double toAxis = 25 + 6;
                for (const Vector_c& p : lines[0].points) {
                    // The axis must lie 31 inside the face on which the points were keyed in:
                    // added at the lower face, taken off at the upper one.
                    EXPECT_NEAR(p.y, y == concrete.min.y ? y + toAxis : y - toAxis, 0.1) << z << isForward;
                    EXPECT_NEAR(p.z, z == concrete.min.z ? z + toAxis : z - toAxis, 0.1) << y << isForward;
                }
            }
}

TEST_F(Reinforcement, HooksAndLegsStayInTheConcreteBesideEveryFace) {
    const int beam = all(DB_PART)[0];
    geometry::Extrema_c concrete;
    ASSERT_TRUE(models().GetExtrema(beam, 3, concrete));
    const double top = concrete.max.z, bottom = concrete.min.z, side = concrete.min.y;
    // Corners are given as x and z, since these bars lie in the side face of the beam. They are
    // keyed in on its very edges, where a leg or hook turned the wrong way would leave the
    // concrete.
    struct Case_s {
        const char *what, *hooks;
        std::vector<std::pair<double, double>> corners;  // x, z
    };
    const Case_s cases[] = {
        {"top", "1", {{0, top}, {6000, top}}},
        {"bottom", "1", {{0, bottom}, {6000, bottom}}},
        {"upright at the end", "1", {{6000, bottom}, {6000, top}}},
        {"upright at the start", "1", {{0, top}, {0, bottom}}},
        {"bent up", "0", {{0, top}, {1000, top}, {1400, bottom}, {4600, bottom}, {5000, top}, {6000, top}}},
        {"bent up at one end", "0", {{0, bottom}, {2800, bottom}, {3200, top}, {6000, top}}},
        {"bent down", "0", {{0, bottom}, {1000, bottom}, {1400, top}, {4600, top}, {5000, bottom}, {6000, bottom}}},
    };
    const auto expectInside = [&](int bar, const std::string& what) {
        const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(bar));
        const std::vector<BarLine_s> lines = rebar->GetBarPolylines();
        ASSERT_EQ(lines.size(), 1u);
        // Read anew at each call, because the beam is made longer further down and the old box
        // would no longer fit.
        ASSERT_TRUE(models().GetExtrema(beam, 3, concrete));
        const geometry::Extrema_c box = reinforcement::Box({lines[0].points, lines[0].bends, lines[0].diameter});
        const double roundEnd = lines[0].diameter / 2;  // the box has one at each end of a bar
        // In x the half diameter that the box adds beyond the end of a bar is taken off again, as
        // cover is measured to the end itself. Across the beam the box already gives the surface
        // of the bar, hence 25 less 0.1 for rounding.
        for (const double cover : {box.min.x + roundEnd - concrete.min.x, concrete.max.x - box.max.x + roundEnd, box.min.y - concrete.min.y,
                                   concrete.max.y - box.max.y, box.min.z - concrete.min.z, concrete.max.z - box.max.z})
            EXPECT_GT(cover, 24.9) << what;
    };
    std::vector<int> bars;
    for (const Case_s& c : cases) {
        Open("SingleRebarProperties", "single_rebar");
        Set({{"txtFldSize", "12"}, {"optMnuStartHook", c.hooks}, {"optMnuEndHook", c.hooks}});
        Press("ok");
        ASSERT_EQ(das_startcommand("ail_create_single_rebar", ""), 0);
        Pick("3000,0");
        for (const auto& [x, z] : c.corners) EXPECT_TRUE(vgRunScriptLine(tools::FormatText("keyin %g,%g,%g", x, side, z).c_str(), nullptr));
        EXPECT_TRUE(
            vgRunScriptLine(tools::FormatText("keyin %g,%g,%g", c.corners.back().first, side, c.corners.back().second).c_str(), nullptr));
        das_sendmessage("INTERRUPT");
        // Kept in the order of the cases, as the loop after reopening uses the same index for
        // both.
        bars.push_back(all(DB_REBAR).back());
        expectInside(bars.back(), c.what);
    }
    Reopen();
    ASSERT_TRUE(models().MoveSubObject(beam, models().GetHandleNumber(beam, 2), 0, {1000, 0, 0}));
    models().CommitChanges();
    for (size_t i = 0; i < bars.size(); ++i) expectInside(bars[i], std::string(cases[i].what) + " of a longer beam on the next day");

    // The cut at 3500 goes through the long bars, and their pieces become bars of their own, so
    // there must be more than before.
    ASSERT_GT(models().Split(beam, {3500, 0, 0}), 0);
    models().CommitChanges();
    EXPECT_GT(all(DB_REBAR).size(), bars.size());
    for (const int id : all(DB_REBAR)) {
        const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(id));
        EXPECT_EQ(rebar->GetOnPlaneOffsets(), std::vector<double>{25}) << "as the dialog shows it";
        for (const BarLine_s& line : rebar->GetBarPolylines())
            for (const Vector_c& p : line.points)
                EXPECT_LT(std::fabs(p.z - (top + bottom) / 2), (top - bottom) / 2 - 30.9) << "piece of a bar";
    }
}

TEST_F(Reinforcement, HooksOfARowOfUprightsTurnIntoTheirColumn) {
    for (const char* line : {"action ConcreteColumnProperties",
                             "set diaConcreteColumn profile 400*400",
                             "push diaConcreteColumn ok",
                             "action CreateConcreteColumn",
                             "keyin !3000,3000",
                             "action Interrupt",
                             "action RebarGroupProperties",
                             "set rebar_group optMnuRebarMethod number",
                             "set rebar_group txtFldNumberOfBars 3",
                             "set rebar_group txtFldSize 12",
                             "set rebar_group optMnuStartHook \"Hook of 90°\"",
                             "push rebar_group ok",
                             "action CreateRebarGroup",
                             "pick \"View_01 window_1\" 3000 2800 3000",
                             "keyin !2800,2800,0",
                             "keyin !2800,2800,3600",
                             "keyin !2800,2800,3600",
                             "keyin !2800,2800,0",
                             "keyin !3200,2800,0",
                             "action Interrupt"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    // The column of 400 around 3000,3000 has its faces at 2800 and 3200, and the bars stand along
    // the one at y 2800.
    const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(all(DB_REBAR).back()));
    ASSERT_GT(rebar->GetBarPolylines().size(), 1u);
    for (const BarLine_s& line : rebar->GetBarPolylines()) {
        // Three points: the end of the hook, its corner and the far end of the bar. With equal x
        // and a larger y the hook points straight into the column, and it must stop short of the
        // cover at the opposite face.
        ASSERT_EQ(line.points.size(), 3u);
        EXPECT_NEAR(line.points[0].x, line.points[1].x, 0.1);
        EXPECT_GT(line.points[0].y, line.points[1].y + 50);
        EXPECT_LT(line.points[0].y, 3200 - 25);
    }
}

TEST_F(Reinforcement, AStirrupHasOneCoverAllAround) {  // whatever a bar that ends beside a face would have there
    geometry::Extrema_c concrete;
    ASSERT_TRUE(models().GetExtrema(all(DB_PART)[0], 3, concrete));
    const Vector_c low = concrete.min, high = concrete.max;
    Open("SingleRebarProperties", "single_rebar");
    // Three different covers, so a wrong one shows: the 40 has to hold on all four sides, and
    // neither the 25 nor the 60 for the ends may appear anywhere.
    Set({{"txtFldSize", "12"}, {"txtFldOffsetXY", "40"}, {"txtFldStartOffset", "25"}, {"txtFldEndOffset", "60"}});
    Set({{"optMnuStartHook", "2"}, {"optMnuEndHook", "2"}});
    Press("ok");
    ASSERT_EQ(das_startcommand("ail_create_single_rebar", ""), 0);
    Pick("3000,0");
    // Goes round the section and back to the first corner, which closes the stirrup; that corner
    // comes once more to end the row.
    for (const auto& [y, z] :
         {std::pair{low.y, high.z}, {high.y, high.z}, {high.y, low.z}, {low.y, low.z}, {low.y, high.z}, {low.y, high.z}})
        EXPECT_TRUE(vgRunScriptLine(tools::FormatText("keyin 1000,%g,%g", y, z).c_str(), nullptr));
    das_sendmessage("INTERRUPT");
    const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(all(DB_REBAR).back()));
    const std::vector<BarLine_s> lines = rebar->GetBarPolylines();
    ASSERT_EQ(lines.size(), 1u);
    const geometry::Extrema_c box = reinforcement::Box({lines[0].points, lines[0].bends, lines[0].diameter});
    for (const double cover : {box.min.y - low.y, high.y - box.max.y, box.min.z - low.z, high.z - box.max.z}) EXPECT_NEAR(cover, 40, 0.1);
}

TEST_F(Reinforcement, TheNextBarsAreForThePartThatShowsTheFirst) {  // it is transparent by then, and another one lies behind it
    const int beam = all(DB_PART).front();
    system.Answer("Objects outside work area", 2);
    // A second beam 3000 lower. Seen from above both lie under the same pick, so the pick alone
    // doesn't tell which of them is meant. The id of the first was taken before this one exists.
    ASSERT_TRUE(vgRunScriptLine("run acmd_create_part_by_two_points concrete_beam pos#0:0:-3000;6000:0:-3000", nullptr));
    ASSERT_TRUE(vgRunScriptLine("view3d 0 90", nullptr));
    for (const char* height : {"-100", "0", "100"}) {
        ASSERT_EQ(das_startcommand("ail_create_single_rebar", ""), 0);
        EXPECT_TRUE(drive::Pick("View_02 window_1", 1500, 70, 0));
        for (const char* x : {"0", "6000", "6000"})
            EXPECT_TRUE(vgRunScriptLine((std::string("keyin ") + x + ",0," + height).c_str(), nullptr));
        das_sendmessage("INTERRUPT");
        EXPECT_EQ(read<db_rebar_s>(all(DB_REBAR).back()).part, beam) << height;
    }
    EXPECT_EQ(all(DB_REBAR).size(), 3u);
}

TEST_F(Reinforcement, AFilterTakesAllBarsAndMeshesAlone) {
    Do("ail_create_rebar_group", "", "3000,0 0,-100 6000,-100 0,0+ 0,-100 0,100");
    ASSERT_TRUE(sel_load_select_filter("Reinforcement"));
    // Select All would take the beam too, so the comparison with the list of bars shows that the
    // filter held it back.
    EXPECT_TRUE(vgRunScriptLine("action SelectAll", nullptr));
    std::vector<int> ids, subs, types;
    selt_get_selected_arrays(ids, subs, types);
    EXPECT_EQ(ids, all(DB_REBAR));
    EXPECT_EQ(ids.size(), 1u);
    // The filter would stay in force for later selections, so the standard one is loaded again.
    EXPECT_TRUE(sel_load_select_filter("standard"));
}

TEST_F(Reinforcement, ABarNeedsTwoPointsThatLieApart) {
    Do("ail_create_single_rebar", "", "3000,0 0,-100 0,-100 0,0+");
    EXPECT_TRUE(all(DB_REBAR).empty());
}

TEST_F(Reinforcement, SplicesJoinTwoBars) {
    for (const char* picks : {"3000,0 0,-100 3000,-100 0,0+", "3000,0 3000,-100 6000,-100 0,0+"}) Do("ail_create_single_rebar", "", picks);
    Open("RebarSpliceProperties", "rebar_splice");
    Set({{"TxtFldSpliceLapLength", "450"}});
    Press("apply");
    // Taken from the text of Bars and thus from rounded lengths, which lets the sums be compared
    // exactly.
    const auto length = [&] {
        double both = 0;
        for (const int bar : all(DB_REBAR)) both += std::atof(Bars(bar).substr(Bars(bar).find("long ") + 5).c_str());
        return both;
    };
    // The sum of both lengths less the stretch they cover together. Two bars of 2950 between 25
    // and 5975 give 5900 - 5950 = -50, a gap; once they overlap, the result is the overlap.
    const auto lap = [&] {  // the bars lie in one line
        geometry::Extrema_c box;
        for (const int bar : all(DB_REBAR)) {
            const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(bar));
            const std::vector<Vector_c> line = rebar->GetBarPolylines().at(0).points;
            for (const Vector_c& p : line) box.Add(p);
        }
        return length() - (box.max.x - box.min.x);
    };
    const double apart = length();
    EXPECT_LT(lap(), 0) << "each has its cover";
    ASSERT_TRUE(vgRunScriptLine("view3d 20 30", nullptr));  // flat views show no bars
    ASSERT_EQ(das_startcommand("ail_create_rebar_splice", ""), 0);
    for (const int bar : all(DB_REBAR)) {
        const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(bar));
        const std::vector<Vector_c> ends = rebar->GetBarPolylines().at(0).points;
        // Picked at mid-length, well away from the place where the two bars meet and a pick could
        // hit either.
        const Vector_c middle = (ends[0] + ends[1]) / 2;
        EXPECT_TRUE(drive::Pick("View_02 window_1", middle.x, middle.y, middle.z));
    }
    das_sendmessage("INTERRUPT");
    const int id = SelectLast(DB_REBAR_SPLICE);
    ASSERT_GT(id, 0);
    EXPECT_EQ(read<db_splice_s>(id).lapLength, 450);
    EXPECT_EQ(lap(), 450);
    const double lapped = length();
    // SelectLast left the splice selected, so this deletes the splice and not a bar. The bars must
    // then return to the lengths they had before.
    ASSERT_TRUE(drive::RunAction("DeleteSelected"));
    EXPECT_TRUE(all(DB_REBAR_SPLICE).empty());
    EXPECT_EQ(length(), apart);
    // Taken to be the bar that the splice made longer; the comparison after Undo confirms that its
    // text really differs.
    const int lengthened = all(DB_REBAR).back();
    const std::string alone = Bars(lengthened);
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(length(), lapped);
    EXPECT_NE(Bars(lengthened), alone);
    // Deleting through either programming interface must shorten the bars just as the command
    // does. The Undo at the end of a round brings the splice back for the next one.
    for (const bool byComponent : {true, false}) {  // programs delete, too
        dotIdentifier_t object{id, 0, {}};
        int failed = 0;
        EXPECT_TRUE(byComponent ? ucmd_delobj(id, failed) : dotPluginInterface_ci().DeleteObject(object));
        library().CommitChanges();
        EXPECT_EQ(length(), apart) << byComponent;
        ASSERT_TRUE(drive::RunAction("Undo"));
    }
    selt_clear_table();
    selt_select_object(SELT_ADD, all(DB_REBAR).front(), 0, sel_get_object_select_type(lengthened));
    ASSERT_TRUE(drive::RunAction("DeleteSelected"));
    EXPECT_EQ(all(DB_REBAR).size(), 1u);
    EXPECT_EQ(Bars(lengthened), alone) << "the splice goes with the other bar";
    ASSERT_TRUE(drive::RunAction("Undo"));
    SelectLast(DB_REBAR_SPLICE);
    AllOff("ChkButSpliceLapLength");
    Set({{"OptMenuSpliceJointType", "3"}});
    Press("modify");
    // The lap length stays stored while the joint type makes no use of it, so the geometry shows
    // no overlap although the record still says 450.
    EXPECT_EQ(read<db_splice_s>(id).jointType, 3);
    EXPECT_EQ(lap(), 0) << "a coupler needs no lap";
    EXPECT_EQ(read<db_splice_s>(id).lapLength, 450);
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(read<db_splice_s>(id).jointType, 0);
    EXPECT_EQ(length(), lapped);

    Press("more");
    // The second window has a name of its own, given in full here, because dialog still names the
    // main one.
    ASSERT_TRUE(drive::Type("rebar_splice_1", "comment", "on site"));
    system.Press("rebar_splice_1", "modify_button");
    std::string comment;
    EXPECT_TRUE(library().GetAttribute(id, "comment", comment));
    EXPECT_EQ(comment, "on site");
    // Emptied first, so the text that Get shows can only have come from the splice.
    drive::Type("rebar_splice_1", "comment", "");
    system.Press("rebar_splice_1", "get_button");
    EXPECT_EQ(drive::Text("rebar_splice_1", "comment"), "on site");
    selt_clear_table();
    for (const int one : {all(DB_REBAR).front(), id}) selt_select_object(SELT_ADD, one, 0, sel_get_object_select_type(one));
    drive::Type("rebar_splice_1", "comment", "of another splice");
    Press("get");
    EXPECT_EQ(drive::Text("rebar_splice_1", "comment"), "on site") << "also when a bar was selected first";

    // Applied in the second window but cancelled in the main one, which must drop the values of
    // both. Opening them again therefore shows an empty comment.
    system.Press("rebar_splice_1", "apply_button");
    Press("cancel");
    Open("RebarSpliceProperties", "rebar_splice");
    Press("more");
    EXPECT_EQ(drive::Text("rebar_splice_1", "comment"), "") << "it was part of what was cancelled";
}

TEST_F(Reinforcement, CatalogsGiveTheirValuesToTheDialog) {
    const auto shown = [&](std::initializer_list<const char*> fields) {
        std::string text;
        for (const char* field : fields) text += drive::Text(dialog, field) + '|';
        return text;
    };
    Open("RebarMeshProperties", "rebar_mesh");
    Press("select_mesh");
    ASSERT_TRUE(vgRunScriptLine("tree rebar_mesh_catalog treeMeshControl select B500A/A252", nullptr));
    system.Press("rebar_mesh_catalog", "ok");
    EXPECT_EQ(shown({"txtMeshCatalogType", "txtFldGrade", "txtLongitudinalDiameter", "txtCrossDiameter", "txtLongitudinalPitching"}),
              "A252|B500A|8|8|200|");
    Press("ok");
    // A closed dialog gives an empty text. That is also why reading 17 at the end of this test
    // proves that the other dialog is still open.
    EXPECT_EQ(drive::Text(dialog, "txtFldGrade"), "") << "it is closed";

    Open("RebarGroupProperties", "rebar_group");
    Press("select_bar");
    ASSERT_TRUE(vgRunScriptLine("tree diaRebarSelection treeRebars select \"B500B/16/32  Stirrup\"", nullptr));
    system.Press("diaRebarSelection", "butOk");
    EXPECT_EQ(shown({"txtFldGrade", "txtFldSize", "txtFldBendingRadius"}), "B500B|16|32|");
    Set({{"txtFldSize", "17"}});
    // No bar of 17 exists in the catalog, and the answer has to be ready before OK brings up the
    // message.
    system.Answer("Unknown bar", 1);
    Press("ok");
    EXPECT_EQ(drive::Text(dialog, "txtFldSize"), "17") << "it stays open, to be corrected";
    Press("cancel");
}
