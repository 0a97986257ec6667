/*
 * Feeds small definition texts to the readers of components and object dialogs, then inspects the
 * dialogs, fields and messages that result. The fixture writes each text to one file that is
 * overwritten every time, and a successful read leaves the component just read as the current
 * object. The helpers that look up fields and tabs work on that current object, so a test that
 * wants another one selects it first. Later tests go through whole files: those found beside a
 * model when it opens, and those of an application that is listed, loaded and reloaded.
 */
#include <gtest/gtest.h>

#include "components/inp/definition_files.h"
#include "components/inp/input_definitions.h"
#include "components/inp/tokens.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/records.h"
#include "support/system.h"

namespace {

class Definitions : public testing::Test {
protected:
    System system;

    std::string File(const std::string& text) {
        writeFile(system / "test.inp", text);
        // Emptying the log here means that what a test takes from it later comes from the reading
        // of this text.
        system.TakeLog();
        return system / "test.inp";
    }
    bool ReadComponents(const std::string& text, int group = 0) {
        int pages = 0;
        const std::string path = File(text);
        return applReadInputParameters({path, path, group}, pages);
    }
    bool ReadJoint(const std::string& body, const std::string& word = "joint") {
        // The number goes on over all tests of a run, so no body is read under a number that this
        // helper has used before.
        static int number = 500;
        return ReadComponents("page(p) { " + word + "(" + std::to_string(++number) + ", J) { " + body + " } }");
    }

    static const od_attribute_s& Field(const std::string& name) {
        // A missing field fails the test by name and yields this empty one, so the checks that
        // follow can go on without a null pointer.
        static const od_attribute_s none;
        const od_attribute_s* field = od_find_attribute(name);
        EXPECT_TRUE(field) << name;
        return field ? *field : none;
    }
    // Gives the tab, then x, y and width, as in "4: 374 224 280", so that one comparison covers
    // the whole position.
    static std::string Place(const std::string& name) {
        const od_attribute_s& field = Field(name);
        return std::to_string(field.tab) + ": " + std::to_string(field.x) + " " + std::to_string(field.y) + " " +
               std::to_string(field.width);
    }
    // Names come in the order of the attributes, each followed by a space, the last one too.
    static std::string Tabs() {
        std::string names;
        for (const auto& field : od_current_object()->attributes)
            if (field->value_type == OD_TAB_PAGE) names += field->name + ' ';
        return names;
    }
    static bool Select(const char* dialog, int number) { return od_select_object_dialog(dialog) && od_select_object(number); }
};

}  // namespace

TEST_F(Definitions, Tokens) {
    // Blanks and line ends outside quotes vanish, while a delimiter inside quotes is text and a
    // doubled quote stands for one. Comments are removed even within quotes, which is why the
    // third text ends in xy. A quote in the middle of a word spoils that token, and so does a
    // length of 20479; reading then goes on behind the fault. The byte FC arrives as a UTF-8 u
    // umlaut.
    const std::pair<std::string, std::string> cases[] = {
        {"a b\n c(x,)", "abc( x, ) "},
        {"\"a\"\"b, (c)\"  ,\"\")", "a\"b, (c), ) "},
        {"a/* , *//**/b//c{\"x/* \" */y\"}", "ab//c{ xy} "},
        {"ab\"c,", "? c, "},
        {"\"gr\xFC\" ,", "grü, "},
        {std::string(20479, 'x') + ",", "? , "},
    };
    for (const auto& [text, expected] : cases) {
        // The reading functions take no file: they use the one opened here, so this object has to
        // outlive the loop.
        const InpFile_c file(File(text));
        std::string read;
        // The reader closes the file at its end, and that ends the loop. A failed read therefore
        // means a bad token, written as a question mark, if the file is still open, and the end if
        // it is not.
        for (InpToken_s token; inp_file_is_open();)
            read += inp_read_token(token) ? token.text + token.delimiter + ' ' : inp_file_is_open() ? "? " : "";
        EXPECT_EQ(read, expected);
    }
}

TEST_F(Definitions, FaultyLinesAreToldWithTheirPlace) {
    const std::pair<const char*, const char*> cases[] = {
        {"\n\nfoo(1)", "test.inp (3): Unknown token 'foo'"},
        {"attribute(a, A, integer, %d, no)", "Missing comma ,"},
        {"attribute(a, A, Float, %d, no, none, 0, 0)", "Unknown attribute value type 'Float'"},
        {"attribute(a, A, integer, %d, no, none, 0, 0) modify(1)", "Missing bracket {"},
        {"attribute(a, A, integer, %d, no, none, 0, 0) { value(1,0) value(2,0) value(3,0) }", "More than 1 value lines"},
        {"tab_page(t, T, 4) { parameter(P, p, distance, number) }", "Illegal(=reserved) tab definition number 4"},
        {"command(object)", "Missing comma : 'object )'"},
        {"draw(1, 1.5, 1.0, -90, 0)", "Illegal rotation value '-90'"},
        {"max_secondaries(-1)", "Illegal number of secondaries: '-1'"},
        {"icon(0, 3, a.bmp, x)", "Illegal icon number'0'"},
        {"screws(standard, 20, 30, 40)", "Missing bracket ): '30 ,'"},
        {"screws(Standard)", "Unknown screw type 'Standard'"},
        {"welding(1,2,3,4,5,6,t,8,9,10)", "Error in welding definitions"},
        {"notch(11)", "Unknown notch type '11'"},
        {"part(Plate)", "Missing comma ,"},
    };
    for (const auto& [body, message] : cases) {
        EXPECT_FALSE(ReadJoint(body)) << body;
        const std::string log = system.TakeLog();
        EXPECT_NE(log.find(message), std::string::npos) << log;
    }
    // The third value counts tens of millions: 215 * 10,000,000 + 1 is beyond the 2,147,483,647
    // that an int can hold.
    EXPECT_FALSE(ReadComponents("page(p) { joint(1, J, 215) { } }")) << "its number has no room";
}

TEST_F(Definitions, AFileThatIsCutOffAnywhereHasFailed) {
    // A complete page stands in front, so a cut in the next one must fail the whole read although
    // a component was already read well.
    const std::string first = "page(a) { joint(400, A) { } }";
    const std::string second = R"(page("b") { joint(401, "B") { /* c */ tab_page(t, T, 1) { attribute(a, A, option, %d, no, none, 0, 0) {
        value(x, 1) } part(P, t, , , pos, mat) } welding(1,2,3,4,5,6,t,8,9) screws(standard, 1, 2) } joint(402, C) { } })";
    EXPECT_TRUE(ReadComponents(first + second));
    // The loop leaves out both ends: length 0 would leave the first page alone, and the full
    // length is the text accepted above.
    for (size_t length = 1; length < second.size(); ++length) ASSERT_FALSE(ReadComponents(first + second.substr(0, length))) << length;

    // The same for the reader of object dialogs: a whole block followed by a part of itself has to
    // fail, wherever the cut falls.
    const std::string block = R"(cut.x(0, "B") { attribute(a, A, string, %s, no, none, 0, 0) { value("v", 0) } })";
    for (size_t length = 1; length < block.size(); ++length)
        ASSERT_FALSE(appl_read_object_parameters(File(block + block.substr(0, length)), 1)) << length;
}

TEST_F(Definitions, NumbersAndSettingsOfComponents) {
    // The group of 2 puts the numbers at 20,000,000 and up, unless the line names its own group,
    // as the joint does with 5. A detail adds 1000 and a macro 1,000,000, while a usermacro adds
    // nothing: detail 1 becomes 20,001,001 and macro 12 becomes 21,000,012.
    ASSERT_TRUE(ReadComponents(R"(page("P", "Logo.BMP") {
        joint(1, "J", 5) { max_secondaries(2) origin_type(jscollision) icon(2, 3, Pic.BMP, Tip) }
        detail(1, "D") { }
        macro(12, "M") { command(polygon) command(object_sequence, part) }
        usermacro(13, "U") { } })",
                               2));
    // The page's own picture is at index 0, so the joint's icon follows at 1. Bitmap names are
    // kept without their extension.
    const od_component_entry_s& icon = inp_pages().back().icons.at(1);
    EXPECT_EQ(std::tie(icon.number, icon.secondaries, icon.bitmap), std::tuple(50'000'001, 2, "Pic"));
    EXPECT_EQ(inp_pages().back().icons[0].bitmap, "Logo");

    ASSERT_TRUE(Select("joint", 50'000'001));
    EXPECT_EQ(od_current_object()->originType, 4);
    EXPECT_EQ(Tabs(), "jointtab4 tab32 tab1 ");
    EXPECT_EQ(Field("restraint_comb").applied.integer, 244);
    EXPECT_EQ(Field("rz_spring").applied.text, "0.0;0.0;0.0");
    EXPECT_EQ(Place("ac_root"), "4: 374 224 280");

    ASSERT_TRUE(Select("joint", 20'001'001));
    EXPECT_EQ(Place("detail_type"), "4: 374 392 280");
    EXPECT_EQ(Field("MiddleMiddle").dialog.integer, 1);
    EXPECT_FALSE(od_find_attribute("ac_root"));

    ASSERT_TRUE(Select("macro", 21'000'012));
    // Each command line adds one step, in the order of the file; the second number of a step comes
    // from the word after the comma.
    EXPECT_EQ(od_current_object()->inputSteps, (std::vector<std::pair<int, int>>{{3, 0}, {5, 2}}));
    EXPECT_FALSE(od_find_attribute("create_button")) << "it is made by picks";
    ASSERT_TRUE(Select("macro", 20'000'013));
    EXPECT_TRUE(od_find_attribute("create_button"));
}

TEST_F(Definitions, AttributesAndParameters) {
    ASSERT_TRUE(ReadJoint(R"(
        attribute(count, Count, integer, %d, yes, none, 0, 0) { value(4, 0) value(5.5, 0) }
        attribute(none, N, option, %d, no, none, 0, 0) { value(a, 2) value(b, 0) value(c, 1) }
        attribute(count, Again, option, %d, no, none, 0, 0) { value(x, 1) }
        tab_page("", Sizes, 2) {
            unique_attribute(second, S, option, %d, no, none, 0, 0, 3) { value(a, 0) value(b, 1) }
            parameter("", low, distance, number, 31)
            parameter(P, lbd2, distance_list_no_toggle, number, 1)
            parameter(M, grade, material, text, 374, 100, 90, "toggle_field:low=1")
        })"));
    // The later of the two values wins and loses its fraction, so 5.5 becomes 5. The second line
    // named count leaves the field as it is.
    EXPECT_EQ(Field("count").applied.integer, 5);
    // The weights tell the four flags apart in one number: 3 = 1 + 2 means that only count has its
    // flagA, from the yes in its line, and only second its flagB, from unique_attribute.
    EXPECT_EQ(Field("count").flagA + 2 * Field("second").flagB + 4 * Field("none").flagA + 8 * Field("low").flagB, 3);
    EXPECT_EQ(Place("none"), "3: 374 28 160");
    // The repeated count line comes right after this attribute, so its value x would show up here
    // as a fourth option if it were not dropped.
    EXPECT_EQ(std::tuple(Field("none").applied.integer, Field("none").defaultOption, Field("none").options.size()),
              std::tuple(OD_UNSET_INTEGER, 1, 3u))
        << "the values of a line whose name is taken go nowhere";
    EXPECT_EQ(Field("second").applied.integer, 1);
    // Rows are 28 apart. The 3 at the end of the line asks for the third row, which lies 2 * 28 =
    // 56 down.
    EXPECT_EQ(Place("second"), "2: 374 56 160");
    EXPECT_EQ(Place("low"), "2: 44 0 60");
    EXPECT_EQ(Field("low").applied.real, OD_UNSET_DOUBLE);
    EXPECT_EQ(std::tuple(Field("lbd2").toggleName, Field("lbd2").textLength), std::tuple("nb2_en", 79));
    EXPECT_EQ(Field("grade").fieldCallback.parameter, "low=1");
    // A material field brings its own button, placed where the field ends: 374 + 90 = 464.
    EXPECT_EQ(Place("grade_btn"), "2: 464 104 24");
    EXPECT_EQ(Tabs(), "jointtab4 tab32 tab1 jointtab2 jointtab3 ");
}

TEST_F(Definitions, RowsOfPartsAndGroupsOfFields) {
    ASSERT_TRUE(ReadJoint(R"(
        part(Plate, , b, h, pos, mat, assembly, name)
        profile(Angle, prof, pos2, mat2)
        part(Shim, t, , , , , , 7)
        tab_page("", Holes, 6) { slotted_hole(10, 20) bolt_structure(0, 0) toggle_group(20, 40, one, 100, 0, 1, two, 130, 0, 0) })"));
    // The first column is left empty, so the label moves on to b. The toggle of b then switches h
    // as well, which gets none of its own.
    EXPECT_EQ(std::tuple(Field("b").label, Field("b").labelWidth, Field("h").toggleName, Field("h").hasToggle),
              std::tuple("Plate", 202, "b_en", false));
    // Rows are 24 high. Plate needs two because its assembly goes below at 48, so Angle starts at
    // 72 and its button lies 4 lower. The 7 that ends Shim puts it at 7 * 24 = 168. Fields of a
    // toggle group are offset from its origin: two is at 20 + 130 = 150.
    const std::pair<const char*, const char*> places[] = {
        {"startno_pos", "2: 439 24 50"}, {"prefix_assembly", "2: 398 48 40"}, {"name", "2: 683 24 120"}, {"prof_btn", "2: 334 76 24"},
        {"t", "2: 166 168 56"},          {"holetype", "6: 135 120 80"},       {"nut2", "6: 137 65 24"},  {"two", "6: 150 40 24"}};
    for (const auto& [name, place] : places) EXPECT_EQ(Place(name), place) << name;
    EXPECT_EQ(std::tuple(Field("one").applied.integer, Field("one").toggleDx, Field("two").toggleName), std::tuple(1, -100, "one_en"));
    // There is no tab_page line for tab 2: the part rows bring it along.
    EXPECT_TRUE(od_find_attribute("tab2"));
}

TEST_F(Definitions, BoltDialogsHaveTheAttributesThatApplicationsRead) {
    const std::string two =
        "diameter diameter2 screwdin tolerance tolerance2 assembly_type assembly_type2 nw lwd nw2 lwd2 nb lbd nb2 lbd2 ";
    const std::string one = "diameter screwdin tolerance assembly_type ";
    const std::string picture = "bolt_or_hole wash1 wash2 wash3 nut1 nut2 thread_in extralen longholex longholey ";
    const std::string rest = picture + "holetype holedirection stagger_type ";
    // The expected names are compared as one string, so their order counts as well as their
    // presence. The lists above hold what several kinds of screws share.
    const std::pair<std::string, std::string> cases[] = {
        {"standard", one + "nw nb lwd lbd lwa lba rw1 rw2 rb1 lwtyp lbtyp " + rest},
        {"doppel, 2", one + "assembly_type2 nw lwd nw2 lwd2 nb lbd lwa lwa2 lba rw1 rw2 rb1 lbtyp " + rest},
        {"haunch", one + "assembly_type2 nw lwd nb lbd nb2 lbd2 lwa lba lba2 rw1 rw2 rb1 rb21 lwtyp lbtyp lbtyp2 " + rest},
        {"double", two + "lwa lwa2 lba lba2 rw1 rw2 rw21 rw22 rb1 rb21 " + rest},
        {"tukilevy", two + "lwa lwa2 lba lba2 rw1 rw2 rb1 " + rest},
        {"fin_plate", two + "lwa lwa2 lba lba2 rw1 rw2 rw21 rw22 rb1 rb21 " + picture + "stagger_type "},
        {"boomerang", two + "rw1 rw2 rw21 rw22 rb1 rb21 " + picture + "stagger_type "},
        {"n_bolts", ""},
    };
    for (const auto& [screws, expected] : cases) {
        ASSERT_TRUE(ReadJoint("screws(" + screws + ")"));
        std::string names;
        // Labels and buttons hold no value that an application could read, so they are left out.
        for (const od_attribute_s* field : od_attributes(2))
            if (field->value_type != OD_LABEL && field->value_type != OD_PUSHBUTTON) names += field->name + ' ';
        EXPECT_EQ(names, expected) << screws;
        EXPECT_EQ(od_find_attribute("screws") && od_find_attribute("bolt_OK_button"), !expected.empty());
    }
}

TEST_F(Definitions, WeldingLinesGiveTheDefaultsOfTheirWelds) {
    // Most numbers equal their own place in the line, so the 19 found in w1_root_face_thck2 shows
    // that it comes from the 19th value. The text of 26 letters is cut to 23.
    std::string lines = "welding(, 27, 3, 4, 5, 2, abcdefghijklmnopqrstuvwxyz, 1, 1, 10, 3, 12, 4, 14, 2, 16, 17, 18, 19, 20, 21, 22, 2)";
    // These lines stop after nine values, which is allowed, and bring the number of welds to ten.
    // One more makes the read fail.
    for (int weld = 2; weld <= 10; ++weld) lines += "welding(6, 10, 0, 0, 0, 0, , 0, 0)";
    ASSERT_TRUE(ReadJoint(lines));
    EXPECT_EQ(Field("w1_size").applied.real, OD_UNSET_DOUBLE);
    EXPECT_EQ(Field("w1_type").applied.integer, 10) << "there is no type 27";
    EXPECT_EQ(Field("w1_text").applied.text.size(), 23u);
    EXPECT_EQ(Field("w1_root_face_thck2").applied.real, 19);
    EXPECT_EQ(Field("w1_placement").applied.integer, 2);
    EXPECT_EQ(Place("w10_effective_throa"), "1005: 450 576 54");
    EXPECT_TRUE(od_find_attribute("welds") && od_find_attribute("weld_OK_button"));
    EXPECT_FALSE(ReadJoint(lines + "welding(6, 10, 0, 0, 0, 0, , 0, 0)"));
}

TEST_F(Definitions, TheModelsOwnFileAddsToThoseThatShipUntilItIsClosed) {
    system.NewModel();
    system.SaveModel();
    system.CloseModel();
    // The model is opened only after this file is written, because opening is what reads it. The
    // first block adds its field to all six existing kinds and the second becomes kind 7. The tab
    // Site is filled before a later line gives it the number 5.
    writeFile(system / "hall/objects.inp", R"(
        rebar(0, Bars) { tab_page("Site") { attribute(crew, Crew, string, %s, no, none, 0, 0) { value(north, 0) } }
                         tab_page("Site", "Site", 5) }
        rebar(0, Seventh) { })");
    ASSERT_TRUE(system.OpenModel());
    for (int kind = 1; kind <= 6; ++kind) {
        ASSERT_TRUE(Select("rebar", kind));
        EXPECT_EQ(Field("crew").tab, 5);
        EXPECT_EQ(Field("comment").tab, 6) << "the tab that ships gives way";
    }
    EXPECT_TRUE(Select("rebar", 7));

    ASSERT_TRUE(Select("beam", 1));
    const od_attribute_s& locked = Field("OBJECT_LOCKED");
    // Option values are stored with an offset added; without it Yes is 1, No is 0 and any other
    // label is -1.
    for (const od_option_s& option : locked.options)
        EXPECT_EQ(option.value - locked.optionOffset, option.label == "Yes" ? 1 : option.label == "No" ? 0 : -1);
    system.CloseModel();
    // Closing the model takes the object dialogs away, while the components stay.
    EXPECT_FALSE(od_object_dialog_exists("beam"));
    EXPECT_TRUE(Select("joint", 101) && Select("joint", 1101));

    writeFile(system / "hall/objects.inp", "beam(0, Beam) {\n tab_page(Site) ");
    ASSERT_TRUE(system.OpenModel());
    // A faulty file does not keep the model from opening. The user is told in a message dialog,
    // with the file and the line where the text ends.
    const std::string told = fenestra::drive::Dump("Message 1 dialog");
    EXPECT_NE(told.find("hall/objects.inp (2): Unexpected end"), std::string::npos) << told;
}

TEST_F(Definitions, ApplicationsAreListedAndReadAgain) {
    // An entry is a program with its number, then its definition file. The 25 puts joint 7 at 25 *
    // 10,000,000 + 7 = 250,000,007.
    writeFile(system / "more/application.inp", "// comment\n\"tool.exe\" 25\n  tool.inp\n");
    writeFile(system / "more/tool.inp", "page(p) { joint(7, J) { parameter(A, before, distance, number) } }");
    ASSERT_TRUE(appl_read_application_file(system / "more"));
    EXPECT_TRUE(LoadInputDefinitionFiles());
    EXPECT_NE(system.TakeLog().find("Reading 'tool.inp' by 2..."), std::string::npos);
    InpApplication_s application;
    EXPECT_TRUE(appl_find_application(250'000'007, application) && application.group == "tool.exe");
    EXPECT_TRUE(appl_find_application(1101, application) && application.group == "basic_joints.exe");
    EXPECT_FALSE(appl_find_application(30'000'001, application));

    // The dialog is open while its file changes, since the reload is asked for by that dialog's
    // name and has to rebuild it with the new field.
    ASSERT_TRUE(Select("joint", 250'000'007) && od_open_object_dialog(1));
    writeFile(system / "more/tool.inp", "page(p) { joint(7, J) { parameter(A, after, distance, number) } }");
    EXPECT_TRUE(appl_reload_input_definitions(od_sub_dialog_kit_name(1)));
    EXPECT_TRUE(od_find_attribute("after") && !od_find_attribute("before"));
    EXPECT_TRUE(fenestra::drive::Type(od_sub_dialog_kit_name(1), "after", "12"));

    // The parameter before the fault is valid, so a reader that applied lines as it went would
    // already have replaced the old fields.
    writeFile(system / "more/tool.inp", "page(p) { joint(7, J) { parameter(B, later, distance, number) nonsense( } }");
    appl_reload_input_definitions(od_sub_dialog_kit_name(1));
    EXPECT_TRUE(od_find_attribute("after") && !od_find_attribute("later")) << "a broken file leaves the component as it was";
    appl_read_applications_list();
}
