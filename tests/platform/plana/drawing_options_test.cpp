// What a firm sets for all of its drawings.

#include <gtest/gtest.h>

#include <tuple>

#include "corpa/model/hooks.h"
#include "corpa/records/rebar.h"
#include "indexa/bolts.h"
#include "plana/contents.h"
#include "plana/making/making.h"
#include "plana/startup.h"
#include "plana/state.h"
#include "plana/view_bits.h"
#include "support/option_table.h"
#include "usual_options.h"
#include "workshop_fixture.h"

using namespace drawings;

namespace {

// Checks that the options a firm sets change what is drawn, and in the way wanted. The fixture
// registers its table firm by pointer, so a change of firm.values holds without registering it
// again. SetOnly goes back to the usual options and sets one, which keeps the effects apart.
// Picture turns what is drawn into text, and the tests compare such text, or chains, names and
// counts, with what the usual options give or with fixed results. Where an option acts while a
// drawing is made, the drawing has to be made or updated again.
struct DrawingOptions : WorkshopDrawings {
    DrawingOptions() {
        firm.values = usualOptions();
        drawings::options::SetInstance(&firm);
    }
    // firm is a member and is destroyed after this body, so the pointer has to be taken back here.
    ~DrawingOptions() override { drawings::options::SetInstance(nullptr); }
    // Drops whatever was set before. A test that needs two options must therefore write the second
    // into firm.values after this call.
    void SetOnly(const std::string& name, const std::string& value) {
        firm.values = usualOptions();
        firm.values[name] = value;
    }

    // Everything that is drawn, one piece a line
    std::string Picture(int id) {
        // Stays empty if there is no object or no presentation for it, so a check for a wanted
        // piece then fails instead of crashing.
        std::string picture;
        const auto object = all.GetObjectById(id);
        const auto tree = object ? all.CreatePresentation(*object) : nullptr;
        if (!tree) return picture;
        grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci* group) {
            const geometry::Extrema_c box = grprGetExtrema(piece);
            const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece);
            const auto* symbol = dynamic_cast<const grprSymbolPrimitive_ci*>(&piece);
            // Gives for example 0.0 1.0 0.0 21.5 type 1 width 1: the box, then line type and
            // width, both 0 without a group. Texts add their words in quotes and the font. Shifts
            // too small for one decimal are not seen. The tables below search for parts of such
            // lines, so a change of this format breaks them.
            char line[160];
            std::snprintf(line, sizeof line, "%.1f %.1f %.1f %.1f type %d width %d", box.min.x, box.min.y, box.max.x, box.max.y,
                          group ? group->m_LineType : 0, group ? group->m_LineWidth : 0);
            picture += line + (text ? " \"" + text->m_Text + "\" " + text->m_Font : symbol ? " symbol" : std::string()) + '\n';
        });
        return picture;
    }
    OptionTable_c firm;
};

// Counts without overlap, as the search goes on behind each find. piece must not be empty: the
// position would then not advance and the loop not end.
int count(const std::string& text, const std::string& piece) {
    int found = 0;
    for (size_t at = 0; (at = text.find(piece, at)) != std::string::npos; at += piece.size()) ++found;
    return found;
}

}  // namespace

TEST_F(DrawingOptions, WriteNumbersAsTheFirmWants) {
    constexpr int millimetres = 1, feetAndInches = 4, inches = 5;
    // Lengths are in millimetres whatever the units: 15 * 25.4 is 15 inches or 1'-3", and 25.4 / 4
    // is a quarter inch. Each row gives the text under the usual options and the one with the
    // option set.
    const struct {
        const char *option, *value;
        int units;
        double length;
        const char *otherwise, *wanted;
    } cases[] = {
        {"QZ_DIMENSION_DECIMAL_SEPARATOR", ",", millimetres, 1234567.5, "1 234 567.5", "1 234 567,5"},
        {"QZ_DIMENSION_DIGIT_GROUPING_CHARACTER", "'", millimetres, 1234567.5, "1 234 567.5", "1'234'567.5"},
        {"QZ_DIMENSION_DIGIT_GROUPING_COUNT", "4", millimetres, 1234567.5, "1 234 567.5", "123 4567.5"},
        {"QZ_ALLOW_INCH_MARK_IN_DIMENSIONS", "FALSE", feetAndInches, 15 * 25.4, "1'-3\"", "1'-3"},
        {"QZ_DISPLAY_ZERO_INCHES", "TRUE", feetAndInches, 25.4 / 4, "1/4\"", "0 1/4\""},
        {"QZ_INCH_SIGN_ALWAYS", "TRUE", inches, 15 * 25.4, "15", "15\""},
    };
    for (const auto& c : cases) {
        drDimension_s d;
        d.units = c.units;
        d.grouping = true;
        firm.values = usualOptions();
        // Checking the usual text first shows that it is the option, and not the default, that
        // brings about the other.
        EXPECT_EQ(all.FormatDimension(d, c.length), c.otherwise) << c.option;
        SetOnly(c.option, c.value);
        EXPECT_EQ(all.FormatDimension(d, c.length), c.wanted) << c.option;
    }
    SetOnly("QZ_DRAWING_SCALE_SEPARATOR_CHAR", "/");
    EXPECT_EQ(all.FormatScale(20), "1/20");
}

TEST_F(DrawingOptions, ChangeHowDimensionsAndGridLinesLook) {
    Draw("G   [1]", [&] {
        const int view = AddView({0, 0, 0}, 10);
        drDimension_s pattern;
        pattern.short_extension = false;
        const int line = all.GetMembers(tiedSet(view, {{0, 0, {0, 0, 0}}, {0, 0, {1000, 0, 0}}}, {0, 1, 0}, 20, pattern)).front();
        pattern.short_extension = true;
        const int shortLine = all.GetMembers(tiedSet(view, {{0, 0, {0, 0, 0}}, {0, 0, {1000, 0, 0}}}, {0, 1, 0}, 20, pattern)).front();
        drDimension_s changed;
        ASSERT_TRUE(all.ReadRecord(line, changed));
        // With id and set cleared the copy goes in as a dimension of its own, outside the set it
        // was read from. Its cloud is what the highlight options below act on.
        changed.id = changed.set = 0;
        changed.clouds = {{0, 0, 0}};
        const int moved = state().current->Insert(changed);
        drDimension_s corner;
        corner.view = view;
        corner.main_type = 3;
        // Points at 500 on both axes make the right angle that is read as 90° below.
        corner.points = {{500, 0, 0}, {0, 500, 0}};
        corner.distance = 40;
        const int angle = state().current->Insert(corner);
        drGridLine_s axis;
        axis.view = view;
        axis.text = "A";
        axis.points = {Vector_c{0, 0, 0}, {0, 500, 0}};
        axis.places.Take(16 + GRID_SHOWN);
        axis.text_frame.Take(2);
        axis.offset.Take(10);
        const int grid = state().current->Insert(axis);
        drSectionMark_s cut;
        cut.view = view;
        cut.label_text = "A";
        cut.start = {500, 300, 0};
        cut.end = {500, 0, 0};
        const int section = state().current->Insert(cut);
        drWeldMark_s seam;
        seam.view = view;
        seam.above.type = 10;
        // With the length below, 6.35 and 914.4 are 1/4 inch and 36 inches, or 3'-0, as the rows
        // for firms that work in inches expect.
        seam.above.size = 6.35;
        seam.above.length = 914.4;
        seam.above.angle = 45;
        const int weld = state().current->Insert(seam);
        // Adds a view, changes a copy of its record and writes that back under the same id. Both
        // views made this way have the same part and differ in their up direction, so the
        // direction mark for the top view can appear in the picture of the front one.
        const auto viewOfBeam = [&](int type, const char* name, const Vector_c& up, int placement) {
            drView_s record = *state().current->View(AddView({0, 0, 0}, 10));
            record.part_id = 1;
            record.view_type = type;
            record.name = name;
            record.placement |= placement;
            record.label.value = {};
            record.system = record.display_system = {{0, 0, 0}, {1, 0, 0}, up};
            EXPECT_TRUE(state().current->store.Update(record));
            return record.id;
        };
        const int front = viewOfBeam(GR_V_FRONT, "Front", {0, 1, 0}, 0);
        viewOfBeam(GR_V_UP, "Top", {0, 0, -1}, DR_VIEW_DIRECTION_MARKS);

        constexpr const char* arcOfCloud = "44.6 19.1 46.8 20.2";  // around the figure
        // The set lies 20 from its points. Its extension line ends at 21.5, which is 1.5 beyond;
        // away factor 2 makes that 3 and the end 23.0. The short one starts 4 before the dimension
        // line, at 16.0; toward factor 2 makes that 8 and the start 12.0. A frame width of 16
        // gives an edge from -8.0 to 8.0.
        const struct {
            const char *option, *value;
            int object;
            const char *otherwise, *wanted;
        } cases[] = {
            {"QZ_DIMENSION_EXTENSION_LINE_ORIGIN_OFFSET", "3", line, "0.0 1.0 0.0 21.5", "0.0 3.0 0.0 21.5"},
            {"QZ_DIMENSION_EXTENSION_LINE_AWAY_FACTOR", "2", line, "0.0 1.0 0.0 21.5", "0.0 1.0 0.0 23.0"},
            {"QZ_DIMENSION_EXTENSION_LINE_TOWARD_FACTOR", "2", shortLine, "0.0 16.0 0.0 21.5", "0.0 12.0 0.0 21.5"},
            {"QZ_DIMENSION_FONT", "fixfont", line, "\"1000\" romsim", "\"1000\" fixfont"},
            {"QZ_ANGLE_DEGREE_SIGN", " deg", angle, "\"90°\"", "\"90 deg\""},
            {"QZ_HIGHLIGHT_ASSOCIATIVE_DIMENSION_CHANGES", "FALSE", moved, arcOfCloud, ""},
            {"QZ_ASSOCIATIVE_CHANGE_HIGHLIGHT_SIZE", "10", moved, arcOfCloud, "44.6 18.4 48.2 20.2"},
            {"QZ_ASSOCIATIVE_CHANGE_HIGHLIGHT_SYMBOL", "bramix@12", moved, arcOfCloud, "symbol"},
            {"QZ_SECTION_SYMBOL_LEFT_ARROW_SYMBOL", "bramix@12", section, "", "symbol"},
            {"QZ_CUT_SYMBOL_FONT", "fixfont", section, "\"A\" romsim", "\"A\" fixfont"},
            {"QZ_VIEW_TITLE_FONT", "fixfont", front, "\"Front\" romsim", "\"Front\" fixfont"},
            {"QZ_DRAWING_VIEW_DIRECTION_MARK_SYMBOL_TOP", "bramix@12", front, "", "symbol"},
            {"QZ_WELD_FONT", "fixfont", weld, "\"6.35\" romsim", "\"6.35\" fixfont"},
            {"QZ_ANGLE_DEGREE_SIGN", "d", weld, "\"45°\"", "\"45d\""},
            {"QZ_GRID_TEXT_FONT", "fixfont", grid, "\"A\" romsim", "\"A\" fixfont"},
            {"QZ_DRAWING_GRID_LABEL_FRAME_FIXED_WIDTH", "16", grid, "", "-8.0 -15.5 8.0 -15.5"},
            {"QZ_DRAWING_GRID_LABEL_FRAME_LINE_WIDTH_FACTOR", "3", grid, "type 1 width 1", "type 1 width 3"},
        };
        for (const auto& c : cases) {
            firm.values = usualOptions();
            const std::string before = Picture(c.object);
            EXPECT_TRUE(before.find(c.otherwise) != before.npos) << c.option << '\n' << before;
            SetOnly(c.option, c.value);
            const std::string after = Picture(c.object);
            // An empty text is found in every picture, so such a row rests on the other half:
            // where wanted is empty the old text must be gone, where otherwise is empty the new
            // one must be there.
            EXPECT_TRUE(after.find(c.wanted) != after.npos && (!*c.otherwise || after.find(c.otherwise) == after.npos)) << c.option << '\n'
                                                                                                                        << after;
        }

        // The record has been inserted once already; cleared of id and state it goes in as a
        // second dimension.
        corner.id = corner.state = 0;
        corner.points[1] = {400, 250, 0};
        corner.sub_type = 3;
        const int slope = state().current->Insert(corner);
        // Leans by 50 in 1000, about 2.9 degrees from upright, so whether it counts as upright
        // depends on the epsilon.
        const int leaning = all.GetMembers(tiedSet(view, {{0, 0, {0, 0, 0}}, {0, 0, {-50, 1000, 0}}}, {1, 0.05, 0}, 20, pattern)).front();
        const std::tuple<const char*, const char*, int> changes[] = {{"QZ_ANGLE_DIMENSION_SYMBOL_SIZE_FACTOR", "2", angle},
                                                                     {"QZ_IMPERIAL_TRIANGLES", "TRUE", slope},
                                                                     {"QZ_TEXT_ORIENTATION_EPSILON", "10", leaning}};
        // Here any difference will do, as no certain text is expected.
        for (const auto& [option, value, object] : changes) {
            firm.values = usualOptions();
            const std::string before = Picture(object);
            SetOnly(option, value);
            EXPECT_NE(Picture(object), before) << option;
        }

        const struct {  // welds of firms that work in inches
            const char *option, *value, *size, *length;
        } inInches[] = {{"", "", "1/4", "36"},
                        {"QZ_ALLOW_INCH_MARK_IN_WELD_SYMBOLS", "TRUE", "1/4\"", "36\""},
                        {"QZ_USE_ONLY_INCHES_IN_WELD_LENGTH", "FALSE", "1/4", "3'-0"}};
        for (const auto& c : inInches) {
            SetOnly(c.option, c.value);
            // Has to follow SetOnly, which would drop it again.
            firm.values["QZ_IMPERIAL"] = "TRUE";
            const std::string picture = Picture(weld);
            // The closing quote and the space after it keep 1/4 from being found in 1/4", where
            // another quote comes before the space.
            for (const std::string text : {c.size, c.length})
                EXPECT_TRUE(picture.find('"' + text + "\" ") != picture.npos) << text << " in\n" << picture;
        }
    });
}

TEST_F(DrawingOptions, SayWhichLinesOfPartsAreDrawn) {
    beam = Beam({0, 0, 0}, {6000, 0, 0});
    const int plate = Plate("PL10", {{1000, -100, 8.6}, {1000, 100, 8.6}, {1200, 100, 8.6}, {1200, -100, 8.6}});
    Weld(beam, plate, 4, false);
    const int bolts = Bolts({beam, plate}, {1050, 0, 0}, {1150, 0, 0}, "80");
    Edit<db_bolt_s>(bolts, [](db_bolt_s& b) {
        b.structure = 0x3e;
        b.cutLength = 60;
    });
    Number();
    Set([](drDrawing_s& d) {
        d.views.ViewShorteningOn = 1;
        d.views.cre_front_view = d.views.cre_top_view = d.views.Create3dView = 2;
        d.parts.classes.classes[0] = 4;
    });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    // Joins the pictures of the object from the views that contain it, so a change in one view is
    // enough to be noticed.
    const auto drawn = [&](int object) {  // in all views
        std::string picture;
        for (const int view : all.GetViews())
            if (drPart_s part; all.ReadPartRecord(object, all.GetWorldOfView(view), part)) picture += Picture(part.id);
        return picture;
    };
    // The base for the comparisons below. The drawing stays open and is not made again, so the
    // options have to take effect when the presentation is created.
    const std::string plainBeam = drawn(beam), plainBolts = drawn(bolts);
    // Picture ends each piece with a line break, so this is the number of pieces.
    const auto lines = [](const std::string& picture) { return count(picture, "\n"); };
    SetOnly("QZ_SHORTENING_SYMBOL_WITH_ZIGZAG", "FALSE");
    EXPECT_LT(lines(drawn(beam)), lines(plainBeam));
    SetOnly("QZ_SHORTENING_SYMBOL_LINE_TYPE", "5");
    EXPECT_GT(count(drawn(beam), "type 5"), count(plainBeam, "type 5"));
    SetOnly("QZ_DRAWING_PART_REFERENCE_LINE_TYPE", "6");
    EXPECT_GT(count(drawn(beam), "type 6"), count(plainBeam, "type 6"));
    // Lines that coincide are now kept, hence more pieces.
    SetOnly("QZ_HIDDEN_REMOVE_DOUBLE_LINES", "FALSE");
    EXPECT_GT(lines(drawn(beam)), lines(plainBeam));
    SetOnly("QZ_DRAW_BOLT_HIDDEN_LINES_IN_ASSEMBLY_DRAWINGS", "FALSE");
    EXPECT_LT(lines(drawn(bolts)), lines(plainBolts));
    SetOnly("QZ_DRAW_BOLT_OWN_HIDDEN_LINES_IN_ASSEMBLY_DRAWINGS", "TRUE");
    EXPECT_GT(lines(drawn(bolts)), lines(plainBolts));
}

TEST_F(DrawingOptions, ChangeTheDrawingOfAnAssembly) {
    MakeReferenceBeam();
    Set([](drDrawing_s& d) {
        d.views.ViewShorteningOn = d.views.HoleSymbol = 1;
        d.views.cre_front_view = d.views.cre_top_view = 2;
        d.parts.classes.classes[0] = 1;
        d.dimensioning.PartPositionTo = 3;
        d.part_mark.ArrowType = d.bolt_mark.ArrowType = 2;
    });
    // Makes the drawing anew each time, since an option may act while it is made, and deletes it
    // so that the next one starts from nothing.
    const auto draw = [&] {
        const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        std::string picture;
        for (const int id : all.GetObjectIds(0)) picture += Picture(id);
        for (const int id : all.GetViews()) picture += Picture(id);
        all.CloseDrawing("no");
        all.DeleteDrawing(drawing);
        return picture;
    };
    const std::string usual = draw();
    // Shows that making is repeatable; if two pictures under equal options differed, the
    // inequalities below would prove nothing.
    EXPECT_TRUE(draw() == usual);
    const std::pair<const char*, const char*> changes[] = {
        {"QZ_USE_CROSS_FOR_OPENING_SYMBOL", "FALSE"},
        {"QZ_USE_OPENING_SYMBOL_IN_CORNER_HOLES", "TRUE"},
        {"QZ_DRAW_HORIZONTAL_VIEW_SHORTENING_SYMBOLS_TO_PARTS", "FALSE"},
        {"QZ_CENTER_LINE_TYPE", "6"},
        {"QZ_ASSEMBLY_DRAWING_VIEW_TITLE", "Beam"},
        {"QZ_PART_POSITION_TO_LEADING_EDGE", "TRUE"},
        {"QZ_DO_NOT_EXTEND_DIMENSION_LINES_THROUGH_ALL_HOLES", "FALSE"},
        {"QZ_MARK_LEADER_LINE_ARROW_LENGTH", "5"},
        {"QZ_MARK_LEADER_LINE_ARROW_HEIGHT", "5"},
        {"QZ_MARK_LEADER_LINE_EXTENSION_LENGTH", "1"},
        {"QZ_MIN_WELD_LINE_LENGTH", "60"},
        {"QZ_MARK_ELEMENT_SPACE_FACTOR", "2"},
    };
    for (const auto& [option, value] : changes) {
        SetOnly(option, value);
        EXPECT_TRUE(draw() != usual) << option;
    }
}

TEST_F(DrawingOptions, NameTheViewsOfPlansAndTellWhetherEmptyOnesStay) {
    for (const bool stay : {true, false}) {
        // Comes before the other option, which it would otherwise wipe out.
        SetOnly("QZ_GA_DRAWING_VIEW_TITLE", "Plan");
        firm.values["QZ_INTELLIGENCE_DO_NOT_REMOVE_OBSOLETE_VIEWS_IN_GA"] = stay ? "TRUE" : "FALSE";
        Beam({0, 0, 0}, {3000, 0, 0}, "HEA300");
        const int upper = Beam({0, 0, 4000}, {3000, 0, 4000}, "HEA200");
        std::vector<int> levels;
        for (const double z : {0, 4000}) {
            applView_t level;
            level.name = z > 0 ? "+4000" : "+0";
            // Each view reaches 500 up and down, so the beam at 4000 is in the upper one alone,
            // and that view is empty once the beam is deleted.
            level.depth_up = level.depth_down = 500;
            level.view_system = level.display_system = geometry::CoordinateSystem({0, 0, z}, {1, 0, 0}, {0, 1, 0});
            model::store::Db(1).Insert(level);
            levels.push_back(level.id);
        }
        const int drawing = Draw("G   [1]", [&] {
            all.CreateDrawing("G   [1]", 0, drawings::KIND_GENERAL, "", {"Plan", "", "", ""});
            grclaView_c pattern;
            all.PrepareGAView(pattern);
            pattern.Fields().scale = 50;
            EXPECT_TRUE(all.AddModelViews(levels, pattern));
        });
        const auto names = [&] {
            EXPECT_TRUE(all.OpenDrawing(drawing, 0));
            Lines_t names;
            for (const int id : all.GetViews()) names.insert(state().current->ViewById(id)->name);
            all.CloseDrawing("no");
            return names;
        };
        // The title from the option is put before the name of the level, which tells the two views
        // apart.
        EXPECT_EQ(names(), (Lines_t{"Plan +0", "Plan +4000"}));
        library->DeleteObject(upper);
        Commit();
        EXPECT_TRUE(Update(drawing));
        EXPECT_EQ(names(), stay ? (Lines_t{"Plan +0", "Plan +4000"}) : Lines_t{"Plan +0"});
        all.DeleteDrawing(drawing);
    }
}

TEST_F(DrawingOptions, SayWhatIsDimensioned) {
    const auto make = [&](const std::string& profile) {  // with a skewed end and two groups of holes
        const int part = Beam({0, 0, 0}, {2000, 0, 0}, profile);
        db_part_s cut;
        cut.profile = "PL400";
        // One edge of the cut runs from x 1900 at y -160 to x 2000 at y 160, which makes the end
        // skewed. The cut reaches past the part, 300 high, on both sides and beyond its end at
        // 2000.
        library->CreatePolygonCut(cut, part, {{1900, -160, 0}, {2100, -160, 0}, {2100, 160, 0}, {2000, 160, 0}});
        Holes(part, {300, 0, 0}, {1, 0, 0}, {0, 1, 0}, "80", "0", 22);
        Holes(part, {1000, 0, 0}, {1, 0, 0}, {0, 1, 0}, "90", "0", 22);
        return part;
    };
    beam = make("IPE300");
    const int plate = make("PL10*300");
    Number();
    Set([](drDrawing_s& d) { d.dimensioning.main_part_bevel = 2; });
    const auto chains = [&](int part) {
        EXPECT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, part), 0));
        const Lines_t found = Chains();
        all.CloseDrawing("no");
        return found;
    };
    const Lines_t plainBeam = chains(beam), plainPlate = chains(plate);
    SetOnly("QZ_DIMENSION_ALL_BOLT_GROUPS_SEPARATELY", "TRUE");
    // There are two groups of holes; dimensioned separately they take one chain more.
    EXPECT_EQ(chains(beam).size(), plainBeam.size() + 1);
    SetOnly("QZ_BEVEL_DIMENSIONS_FOR_PROFILES_ONLY", "TRUE");
    // The plate loses the chain of its skewed end while the beam keeps it. As SetOnly dropped the
    // former option, the beam's chains are the usual ones again.
    EXPECT_EQ(chains(plate).size(), plainPlate.size() - 1);
    EXPECT_EQ(chains(beam), plainBeam);
}

TEST_F(DrawingOptions, FilterWhatAnchorPlansShow) {
    // Takes the modelling as a function and names the part afterwards; the names are what the
    // filters below go by.
    const auto make = [&](const char* name, const auto& create) {
        const int part = create();
        Edit<db_part_s>(part, [&](db_part_s& p) { p.name = name; });
        return part;
    };
    std::map<std::string, int> parts;
    for (const double x : {0, 3000}) {
        const std::string number = x > 0 ? "2" : "1";
        const int column = parts["COLUMN" + number] = make(("COLUMN" + number).c_str(), [&] {
            return Beam({x, 0, 0}, {x, 0, 4000}, "HEA200");
        });
        const int base = parts["BASE" + number] = make(("BASE" + number).c_str(), [&] {
            return Plate("PL30", {{x - 200, -200, -15}, {x + 200, -200, -15}, {x + 200, 200, -15}, {x - 200, 200, -15}});
        });
        Weld(column, base, 8, true);
        Holes(base, {x - 150, 0, -15}, {1, 0, 0}, {0, 1, 0}, "300", "300", 30);
    }
    parts["TIE"] = make("TIE", [&] { return Beam({0, 1000, 0}, {3000, 1000, 0}); });
    Number();
    Set([](drDrawing_s& d) { d.views.IsAnchorPlanDrawing = 1; });
    // Passes all parts and bolts together and gives the names of the parts that were kept. Bolts
    // do not show in the result, as the map of names has no entry for them.
    const auto shown = [&] {
        std::set<std::string> names;
        const std::vector<int> ids = model::store::Db(1).Ids(DB_PART);
        std::vector<int> objects(ids.begin(), ids.end());
        for (const int bolts : model::store::Db(1).Ids(DB_SCREW)) objects.push_back(bolts);
        const std::vector<int> kept = ofAnchorPlan(objects);
        for (const auto& [name, part] : parts)
            if (std::ranges::count(kept, part)) names.insert(name);
        return names;
    };
    using Names_t = std::set<std::string>;
    EXPECT_EQ(shown(), (Names_t{"COLUMN1", "BASE1", "COLUMN2", "BASE2"}));
    SetOnly("QZ_ANCHOR_BOLT_PLAN_COLUMN_FILTER", "COLUMN2");
    // A base goes with its column: with COLUMN1 filtered out BASE1 is gone too. The filter for
    // bases, in contrast, leaves both columns.
    EXPECT_EQ(shown(), (Names_t{"COLUMN2", "BASE2"}));
    SetOnly("QZ_ANCHOR_BOLT_PLAN_BASEPLATE_FILTER", "BASE1");
    EXPECT_EQ(shown(), (Names_t{"COLUMN1", "BASE1", "COLUMN2"}));
    SetOnly("QZ_ANCHOR_BOLT_PLAN_ADDITIONAL_PARTS_FILTER", "TIE");
    EXPECT_EQ(shown(), (Names_t{"COLUMN1", "BASE1", "COLUMN2", "BASE2", "TIE"}));
}

TEST_F(DrawingOptions, TellWhereAFlatPartIsBent) {
    db_part_s part;
    part.profile = "PL10*150";
    part.material = "S235JR";
    part.name = "BENT";
    const int plate = library->CreatePolybeam(part, {{0, 0, 0}, {300, 0, 0}, {300, 0, 400}});
    Number();
    // Kept outside make, as the last drawing made is opened and updated further below.
    int drawing = 0;
    const auto make = [&](bool isFlat) {
        Set([isFlat](drDrawing_s& d) {
            d.views.Unfolded = isFlat;
            d.views.cre_front_view = d.views.cre_top_view = 2;
        });
        drawing = MakeDrawing(KIND_SINGLE_PART, plate);
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        ExpectLegible(isFlat ? "flat" : "bent");
        const Lines_t chains = Chains();
        all.CloseDrawing("no");
        return chains;
    };
    // The legs of 300 and 400 run along the middle of a plate 10 thick, so measured to the outside
    // they are 5 longer.
    EXPECT_EQ(make(false), (Lines_t{"305", "150", "405"}));
    // Laid flat, the legs add up to 700, and the 10 is the thickness.
    EXPECT_EQ(make(true), (Lines_t{"700", "150", "10"}));
    SetOnly("QZ_DRAW_BENDING_LINE_DIMENSIONS_IN_UNFOLDING", "TRUE");
    firm.values["QZ_DRAW_ANGLE_AND_RADIUS_INFO_IN_UNFOLDING"] = "TRUE";
    EXPECT_EQ(make(true), (Lines_t{"700", "150", "10", "300 400"}));
    all.OpenDrawing(drawing, 0);
    std::string pictures;
    for (const int id : all.GetViews())
        if (drPart_s drawn; all.ReadPartRecord(plate, all.GetWorldOfView(id), drawn)) pictures += Picture(drawn.id);
    all.CloseDrawing("no");
    // The leading quote asks for a text that begins with the angle; the one bend must be labelled
    // once over all views.
    EXPECT_EQ(count(pictures, "\"90° "), 1) << pictures;

    // The second leg grows from 400 to 500, so the flat length becomes 800 and the bending line
    // divides it into 300 and 500.
    Edit<db_part_s>(plate, [](db_part_s& p) { p.contour[2].p.z = 500; });
    ASSERT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
    EXPECT_EQ(Chains(), (Lines_t{"800", "150", "10", "300 500"}));
    all.CloseDrawing("no");

    firm.values["QZ_IMPERIAL"] = "TRUE";
    Edit<db_part_s>(plate, [](db_part_s& p) {
        p.contour[1].chamfer = 2;
        // This radius is that of the middle of the plate: less half the thickness, 5, the inner
        // one is 15.875, which is 5/8 inch.
        p.contour[1].x = 20.875;
    });
    ASSERT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
    std::string inInches;
    for (const int id : all.GetViews())
        if (drPart_s drawn; all.ReadPartRecord(plate, all.GetWorldOfView(id), drawn)) inInches += Picture(drawn.id);
    EXPECT_EQ(count(inInches, "R 5/8"), 1) << inInches;
}

TEST_F(DrawingOptions, LeaveOutTheLinesOfBendsAndShowStuds) {
    db_part_s part;
    part.profile = "PL10*150";
    part.material = "S235JR";
    part.name = "BENT";
    const int plate = library->CreatePolybeam(part, {{0, 0, 0}, {300, 0, 0}, {600, 0, 100}});
    beam = Beam({0, 1000, 0}, {600, 1000, 0});
    const int studs = Bolts({beam}, {200, 1000, 0}, {300, 1000, 0}, "80");
    Edit<db_bolt_s>(studs, [](db_bolt_s& b) { b.standard = "13918-SD1"; });
    BoltCatalogAdapter_c::RegisterBoltCatalog(catalogs::BoltCatalog_i::Get());
    Number();
    const auto draw = [&](int object) {
        EXPECT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, object), 0));
        std::pair<int, bool> found;  // lines of the part, and whether it has its studs
        for (const int id : all.GetViews())
            if (drPart_s drawn; all.ReadPartRecord(object, all.GetWorldOfView(id), drawn)) {
                found.first += count(Picture(drawn.id), "\n");
                // Gathered over the views, so one view that shows the studs is enough.
                found.second |= all.GetDrawingObjectOf(studs, all.GetWorldOfView(id)) != 0;
            }
        all.CloseDrawing("no");
        return found;
    };
    const int lines = draw(plate).first;
    EXPECT_FALSE(draw(beam).second);
    SetOnly("QZ_DONT_SHOW_POLYBEAM_MID_EDGES", "TRUE");
    EXPECT_LT(draw(plate).first, lines);
    SetOnly("QZ_SHOW_STUDS_IN_WORKSHOP_DRAWINGS", "TRUE");
    EXPECT_TRUE(draw(beam).second);

    // The model reads its options through an instance of its own, so firm is registered there too
    // and taken back at the end. The checks between are EXPECT, which do not leave the test early.
    model::options::SetInstance(&firm);
    // Shifts the plate off its reference line, so that the length along its middle differs from
    // the one along that line, which is 300 + 316.2 = 616.2.
    Edit<db_part_s>(plate, [](db_part_s& p) { p.place.planeOffset = p.place.depthOffset = 20; });
    const double alongMiddle = library->GetLength(plate);
    SetOnly("QZ_CALCULATE_POLYBEAM_LENGTH_ALONG_REFERENCE_LINE", "TRUE");
    EXPECT_NEAR(library->GetLength(plate), 300 + std::hypot(300, 100), 0.1);
    EXPECT_NE(library->GetLength(plate), alongMiddle);
    model::options::SetInstance(nullptr);
}

TEST_F(DrawingOptions, SlopeTheDiagonalsOfMeshesAndEnlargeTheEndsOfBars) {
    db_rebar_s mesh;
    mesh.kind = 6;
    mesh.length = 500;
    mesh.width = 200;
    mesh.spacings = {150};
    mesh.crossSpacings = {200};
    mesh.grade = "A500HW";
    mesh.size = mesh.crossSize = "8";
    mesh.polygons = {{{{0, 0, 0}, {500, 0, 0}, {500, 200, 0}}}};
    db_rebar_s bar;
    bar.grade = "A500HW";
    bar.size = "16";
    bar.polygons = {{{{0, 0, 0}, {500, 0, 0}}}};
    // The order counts: models[0] is the mesh and models[1] the bar.
    const int models[] = {model::store::Db(1).Insert(mesh), model::store::Db(1).Insert(bar)};
    Draw("G   [1]", [&] {
        drPart_s part;
        part.view = AddView({0, 0, 0}, 10);
        part.kind = GR_K_REBAR;
        part.model = models[0];
        part.mesh = drMesh_s{.representation = 4};
        const int id = state().current->Insert(part);
        drMarkElement_s spacing;
        spacing.kind = 63;
        spacing.name = "proCC_LONG";  // as the catalogue of mesh marks has it
        // 150 is the spacing of the mesh in its first direction; the 200 of the cross bars must
        // not be taken.
        EXPECT_EQ(plainText(all.StoreText(0, all.BuildMarkContent({spacing})), {models[0], 0, 0, {}}), "150");
        drBars_s lines;
        lines.representation = 0;
        lines.straight_symbol = 1;
        part.model = models[1];
        part.bars = lines;
        const int barId = state().current->Insert(part);
        // Gives one sign for each line that runs more than 10 both ways. Lines along or across the
        // mesh have no extent in one direction and drop out, so only diagonals count: a slash if
        // they rise to the right, a backslash if they fall. As the whole string is compared, a
        // second diagonal would fail too.
        const auto slopes = [&] {
            std::string signs;
            const auto tree = all.CreatePresentation(*all.GetObjectById(id));
            grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) {
                const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece);
                const Vector_c way = line ? line->m_End - line->m_Start : Vector_c();
                if (std::abs(way.x) > 10 && std::abs(way.y) > 10) signs += way.x * way.y > 0 ? '/' : '\\';
            });
            return signs;
        };
        SetOnly("QZ_DRAW_MESH_OUTLINE_SYMBOL_FROM_BOTTOM_LEFT_TO_TOP_RIGHT", "TRUE");
        EXPECT_EQ(slopes(), "/");
        SetOnly("QZ_DRAW_MESH_OUTLINE_SYMBOL_FROM_BOTTOM_LEFT_TO_TOP_RIGHT", "FALSE");
        EXPECT_EQ(slopes(), "\\");

        // The option is a lower limit: 1 is no more than the symbol has anyway and changes
        // nothing, while 4 enlarges it.
        const std::string usual = Picture(barId);
        SetOnly("QZ_REBAR_END_SYMBOL_MIN_SIZE", "1");
        EXPECT_EQ(Picture(barId), usual);
        SetOnly("QZ_REBAR_END_SYMBOL_MIN_SIZE", "4");
        EXPECT_NE(Picture(barId), usual);
    });
}
