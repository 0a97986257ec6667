/*
 * Tests how drawings are put into words and files: mark contents, lengths, rule tables, layouts
 * and layers are written, read back and compared with what went in or with fixed results. Where a
 * test needs an open drawing, it works in the callback given to Draw: it inserts a text or changes
 * the drawing's properties, then asks for clipped lines, presentations, classifier rows or
 * margins. Layout tests build a layout in memory, save it and open it again by its name. The room
 * test needs no drawing and checks a search for free space against an exhaustive one.
 */
#include <algorithm>
#include <cmath>

#include "drawings_fixture.h"
#include "plana/making/room.h"
#include "plana/making/sheet.h"
#include "plana/presentation_factory.h"
#include "plana/records/layout_tables.h"
#include "plana/state.h"

TEST_F(Drawings, MarkContentsSurviveTheirText) {
    std::vector<drMarkElement_s> elements;
    // The order matters, since later lines pick elements by index: 5 is kind 22, 6 is kind 53 and
    // 7 is kind 60.
    for (const int kind : {1, 2, 3, 5, 16, 22, 53, 60, 89, 6}) {
        drMarkElement_s& e = elements.emplace_back();
        e.kind = kind;
        // Holds the characters that markup has to escape, and a no-break space, which must come
        // out as an entity and return as the same character.
        e.text = "a & b < \"c\" > d\u00a0e" + std::to_string(kind);
        e.name = kind == 1 ? "" : "N&AME";
        e.font = "Arial";
        e.colour = 160;
        // 3.125 is 25/8, exact in binary and short in decimal, so the comparison of whole elements
        // below can be exact.
        e.height = 3.125;
        e.pair = kind == 5 || kind == 6;
    }
    elements[5].precision = 2;
    elements[6].merge.BlockPrefixMulti = "x<y";
    elements[7].pullout[35] = -4;
    const std::string content = all.BuildMarkContent(elements);
    EXPECT_NE(content.find("&nbsp;"), std::string::npos);
    std::vector<drMarkElement_s> read;
    ASSERT_TRUE(all.ParseMarkContent(content, 1, read));
    EXPECT_EQ(read, elements);
    // Writing what was read must give the same text again, so repeated saving does not change a
    // mark.
    EXPECT_EQ(all.BuildMarkContent(read), content);

    // The limit has to exceed the length by one. With a limit equal to the length the result is
    // empty rather than a shortened content, which could not be parsed any more.
    EXPECT_EQ(all.BuildMarkContent(elements, content.size()), "") << "never cut";
    EXPECT_EQ(all.BuildMarkContent(elements, content.size() + 1), content);
    EXPECT_FALSE(all.ParseMarkContent("no content", 1, read));
    // Results are ignored here, because some beginnings may be readable. What counts is that each
    // call returns.
    for (size_t i = 0; i < content.size(); ++i) all.ParseMarkContent(content.substr(0, i), 1, read);  // broken texts end cleanly
}

TEST_F(Drawings, WriteLengthsAsTheirDimensionsSay) {
    // One record serves all calls: the lambda sets three fields each time, and whatever else is
    // changed, such as the grouping further down, stays for the calls that follow.
    drDimension_s d;
    const auto text = [&](double length, int units, int precision, int format) {
        d.units = units;
        d.precision = precision;
        d.format = format;
        return all.FormatDimension(d, length);
    };
    // A precision of n leaves n - 1 decimals: 1 gives none, 3 gives two. The half in 1234.5 is not
    // rounded up here, while 12345.6 below does become 12346.
    EXPECT_EQ(text(1234.5, 1, 1, 0), "1234");
    EXPECT_EQ(text(1234.5, 1, 3, 0), "1234.50");
    // Format 1 drops the zeros at the end that format 0 keeps, so 1234.50 becomes 1234.5.
    EXPECT_EQ(text(1234.5, 1, 3, 1), "1234.5");
    EXPECT_EQ(text(1234.5, 3, 4, 0), "1.234") << "metres";
    // One decimal turns -0.001 into minus zero, which must be written without its sign.
    EXPECT_EQ(text(-0.001, 1, 2, 1), "0");
    // 14.75 inches are one foot and 2 3/4 inches.
    EXPECT_EQ(text(14.75 * 25.4, 4, 4, 0), "1'-2 3/4\"");
    // 11.999 inches round to 12, which must become a whole foot and not 0'-12".
    EXPECT_EQ(text(11.999 * 25.4, 4, 4, 0), "1'-0\"") << "carried over";
    EXPECT_EQ(text(12345.6, 1, 1, 0), "12346");
    d.grouping = true;
    EXPECT_EQ(text(1234567, 1, 1, 0), "1 234 567");
    EXPECT_EQ(all.FormatScale(10), "1:10");
    // A scale below one is an enlargement and is written the other way round: 1 / 0.5 = 2.
    EXPECT_EQ(all.FormatScale(0.5), "2:1");
}

TEST_F(Drawings, LeaveOutLinesBehindTextsAndNotBehindTheirLeaderLines) {
    Draw("G   [1]", [&] {
        const auto text = all.GetText(0, 10);
        text->SetText("here");
        text->SetPosition({100, 100, 0});
        text->SetPlacingPoint(0, {20, 20, 0});
        text->SetKind(1);
        text->SetArrow({0, 1, 2, 3});
        // The text has to be inserted and its leader line prepared before the clip is, or there
        // would be nothing to clip against. A failed ASSERT leaves only this lambda, not the whole
        // test.
        ASSERT_TRUE(text->Insert() && text->GetLeaderLineContainer().Prepare());
        all.PrepareLineClip();
        // The first line runs from above the diagonal to below it, so it crosses the way from the
        // placing point at (20, 20) to the text at (100, 100). The second lies wholly within the
        // letters.
        double beside[]{30, 40, 60, 50}, behind[]{101, 101, 102, 102};
        EXPECT_EQ(all.ClipLine(&beside[0], &beside[1], &beside[2], &beside[3], nullptr), 0);
        // The ends are passed by pointer and could be shortened, so a result of 0 alone would not
        // show that the line stayed whole.
        EXPECT_EQ(beside[2], 60);
        EXPECT_EQ(all.ClipLine(&behind[0], &behind[1], &behind[2], &behind[3], nullptr), 1);
    });
}

TEST_F(Drawings, LeaderLinesDoNotCrossTheirText) {
    Draw("G   [1]", [&] {
        for (const int frame : {1, 2, 4, 7})
            for (const Vector_c& tip :
                 {Vector_c{110, 96, 0}, {125, 95, 0}, {118, 112, 0}, {105, 109, 0}, {95, 90, 0}, {170, 101, 0}, {120, 20, 0}}) {
                const auto text = all.GetText(0, 10);
                text->SetText("here, or below");
                text->SetPosition({100, 100, 0});
                text->SetPlacingPoint(0, tip);
                text->SetKind(1);
                text->SetFrame(frame);
                ASSERT_TRUE(text->Insert() && text->GetLeaderLineContainer().Prepare());
                const auto tree = all.CreatePresentation(*text);
                ASSERT_TRUE(tree);
                double width = 0, height = 0;
                all.GetFrameSize(*text, 1, width, height);
                // The text's position is its lower left corner, so the frame size is added to the
                // right and upwards.
                const drawings::Rect_s letters{100, 100, 100 + width, 100 + height};
                bool isDrawn = false;
                grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) {
                    const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece);
                    // Other lines, such as those of the frame, are passed over: the leader line is
                    // the one that ends exactly at the tip.
                    if (!line || !(line->m_End == tip)) return;
                    isDrawn = true;
                    EXPECT_FALSE(letters.IsCrossedBy(line->m_Start, tip)) << "frame " << frame << ", to " << tip.x << ' ' << tip.y;
                });
                // Without this the test would also pass if no leader line were found, since the
                // check above would never run.
                EXPECT_TRUE(isDrawn);
            }
    });
}

TEST_F(Drawings, KeepTablesOfRulesAsTexts) {
    // The first row holds a separator, a real line break and a backslash followed by n, which must
    // not be mixed up when read back. The second has empty texts, which must not shift the fields
    // after them.
    const std::vector<grclaDrawingViewCreationRow_ci> rows{{1, 2, "A;B\nC\\n", "standard"}, {16, 0, "", ""}};
    const std::string text = all.FormatViewRows(rows);
    EXPECT_EQ(all.ParseViewRows(text), rows);
    // Each field is followed by a comma, the last one too, and an empty field leaves just its
    // comma.
    EXPECT_EQ(all.FormatDimensioningRules({{"", "albl_General", "standard"}}), ",albl_General,standard,");

    Draw("G   [1]", [&] {
        ASSERT_TRUE(all.AddClassifierRow(0, 3, "steel.gdf", "steel, red.gdp"));
        ASSERT_TRUE(all.AddClassifierRow(0, 18, "all.gdf", "all.gdsrf"));
        // An unknown type is refused and leaves no trace: the text below has the two earlier rows
        // only.
        EXPECT_FALSE(all.AddClassifierRow(0, 99, "x", "y"));
        // The comma within the file name is stored as U+201A, a low quotation mark that looks like
        // it, so that it does not split the field. Reading the rows below turns it back into a
        // comma.
        EXPECT_EQ(all.GetClassifierText(), "DefaultDisabled,Part,steel.gdf,steel\u201A red.gdp,Surface,all.gdf,all.gdsrf");
        std::vector<int> types;
        std::vector<std::string> filters, files;
        ASSERT_TRUE(all.GetClassifierRows(0, types, filters, files));
        EXPECT_EQ(types, (std::vector{3, 18}));
        EXPECT_EQ(files, (std::vector<std::string>{"steel, red.gdp", "all.gdsrf"}));
    });
}

TEST_F(Drawings, KeepLayoutsAndLayersInFiles) {
    drLayout_c* layout = all.CreateLayout("A1");
    gr_layout_size_t size;
    size.width = 841;
    size.height = 594;
    size.sheets[0] = 3;
    ASSERT_TRUE(all.InsertFixedSize(layout, size));
    gr_layout_sheet_t sheet;
    sheet.margin_x = 10;
    ASSERT_TRUE(all.InsertSheet(layout, sheet));
    gr_layout_table_t table;
    // The identifier is read after InsertSheet and ties the table to its sheet, both for listing
    // and for deletion.
    table.sheet = sheet.identifier;
    std::snprintf(table.file, sizeof table.file, "title");
    ASSERT_TRUE(all.InsertTable(layout, table));
    ASSERT_TRUE(all.SaveLayout(layout));
    drLayout_c* read = all.OpenLayout("A1");
    ASSERT_TRUE(read);
    EXPECT_EQ(all.ListFixedSizes(read)[0].width, 841);
    EXPECT_EQ(all.ListFixedSizes(read)[0].sheets[0], 3);
    EXPECT_STREQ(all.ListTables(read, sheet.identifier)[0].file, "title");
    EXPECT_EQ(all.ListLayouts(), std::vector<std::string>{"A1"});
    // Deleting a sheet takes its tables along, so none is left pointing to a sheet that is gone.
    ASSERT_TRUE(all.DeleteSheet(layout, sheet.identifier));
    EXPECT_TRUE(all.ListTables(layout, sheet.identifier).empty());
    // A name that leads out of the folder opens nothing, although A1 itself exists.
    EXPECT_EQ(all.OpenLayout("../A1"), nullptr);
    // Well-formed JSON with incomplete contents gives null, not a layout that is half filled.
    writeFile(folder / "attributes/broken.lay", "{\"sizes\": [{}]}");
    EXPECT_EQ(all.OpenLayout("broken"), nullptr);
    EXPECT_TRUE(all.DeleteLayout("A1"));

    const auto layers = all.CreateLayerStore();
    // The copy is made before the first Insert, so it is still a new layer when it is refused.
    lmgLayer_t steel{0, 3, 1, 0.25, "Steel"}, again = steel;
    ASSERT_TRUE(layers->Insert(steel));
    EXPECT_FALSE(layers->Insert(again)) << "the name is taken";
    lmgLayerRule_t rule;
    rule.LayerId = steel.LayerId;
    rule.Name = "beams";
    ASSERT_TRUE(layers->Insert(rule));
    ASSERT_TRUE(layers->SaveFile(folder / "export.ldb"));
    ASSERT_TRUE(layers->DeleteLayer(steel.LayerId));
    // The rule goes with its layer. Loading the export brings both back, and the rule then gives
    // the layer's name, which this test never set.
    EXPECT_FALSE(layers->Get(rule.RuleId, rule));
    ASSERT_TRUE(layers->LoadFile(folder / "export.ldb"));
    const int cursor = layers->OpenCursor(226);
    ASSERT_TRUE(layers->Next(cursor, rule));
    EXPECT_EQ(rule.LayerName, "Steel");
}

TEST_F(Drawings, KeyPlansFollowTheirDrawing) {
    const int plan = Draw("G   [2]", [] {});
    // No layout has been saved yet, so the folder may be absent; where it exists, this does
    // nothing.
    std::filesystem::create_directories(folder.path() / "attributes");
    writeFile(folder / "attributes/of before.lay",
              R"({"sizes": [], "sheets": [], "tables": [{"id": 1, "name": "Key plan : G   [2]", "flags": 2, "file": "G   [2]"}]})");
    drLayout_c* layout = all.CreateLayout("new");
    gr_layout_table_t table;
    table.flags = GR_TABLE_KEY_PLAN;
    std::snprintf(table.file, sizeof table.file, "G   [2]");
    std::snprintf(table.name, sizeof table.name, "Key plan : G   [2]");
    ASSERT_TRUE(all.InsertTable(layout, table) && all.SaveLayout(layout));

    // The plan changes its name and a new drawing takes the old one. Both layouts must follow the
    // plan to G [1] and not stay with the newcomer that is now G [2].
    all.ReRegisterDrawing(plan, "G   [1]", drawings::KIND_GENERAL);
    Draw("G   [2]", [] {});
    for (const char* name : {"of before", "new"}) {
        const std::vector<gr_layout_table_t> tables = all.ListTables(all.OpenLayout(name));
        ASSERT_EQ(tables.size(), 1u) << name;
        EXPECT_STREQ(tables[0].file, "G   [1]") << name;
        EXPECT_STREQ(tables[0].name, "Key plan : G   [1]") << name;
    }

    // Now the plan is gone and a new drawing gets its last name. A table that found it by that
    // name would show the wrong drawing, so the lookup must give 0.
    ASSERT_TRUE(all.DeleteDrawing(plan));
    Draw("G   [1]", [] {});
    // Checked once as things stand, and once after a commit and a fresh reading of the list, so
    // the answer must not rest on memory alone.
    for (const bool isReopened : {false, true}) {
        if (isReopened) {
            model::store::Db(1).Journal().Commit();
            all.LoadDrawingList();
        }
        for (const char* name : {"of before", "new"})
            EXPECT_EQ(all.FindDrawing(all.ListTables(all.OpenLayout(name)).at(0).file), 0) << name << ": that is another drawing";
    }
}

TEST_F(Drawings, HaveTheMarginsAndTablesOfTheirSize) {
    drLayout_c* layout = all.CreateLayout("firm");
    for (const double margin : {10.0, 25.0, 30.0}) {
        gr_layout_sheet_t sheet;
        sheet.margin_x = margin;
        ASSERT_TRUE(all.InsertSheet(layout, sheet));
        gr_layout_size_t size;
        // The margins 25 and 30 share one measure, 831 by 584, so width and height alone cannot
        // tell these two sizes apart.
        size.width = margin == 10 ? 287 : 831;
        size.height = margin == 10 ? 200 : 584;
        size.sheets[0] = sheet.identifier;
        std::snprintf(size.name, sizeof size.name, "%g", margin);
        ASSERT_TRUE(all.InsertFixedSize(layout, size));
    }
    ASSERT_TRUE(all.SaveLayout(layout));
    Draw("G   [1]", [&] {
        drSheet_s sheet;
        sheet.layout = "firm";
        // marginsOf gets only the sheet, so the chosen size has to reach it through the stored
        // properties of the open drawing, which are updated first.
        const auto margin = [&](double width, double height, int chosen) {
            drDrawing_s d = drawings::state().current->Properties();
            d.layout.size_searching_mode = 1;
            d.layout.sheet = chosen;
            drawings::state().current->store.Update(d);
            sheet.width = width;
            sheet.height = height;
            return drawings::marginsOf(sheet).x;
        };
        EXPECT_EQ(margin(287, 200, 0), 10);
        // Choice 0 is the size of 287 by 200 and does not fit, so the first one with equal
        // measures is taken.
        EXPECT_EQ(margin(831, 584, 0), 25);
        EXPECT_EQ(margin(831, 584, 2), 30) << "two sizes with equal measures: the one that was chosen by its name";
    });
}

TEST_F(Drawings, ReadWhatTheEnvironmentBrings) {
    const std::filesystem::path shipped = std::filesystem::path(runFolder()) / "environments/common/system";
    // Copying throws if a file is already there, so the folder must not hold these names' files
    // beforehand.
    for (const char* name : {"hatches", "attributes"})
        std::filesystem::copy(shipped / name, folder.path() / name, std::filesystem::copy_options::recursive);
    all.ModelOpenBegin();
    const std::vector<std::string> hatches = all.GetHatchNames();
    for (const char* name : {"steel", "concrete", "insulation", "earth", "wood", "diagonal 45", "cross"})
        EXPECT_TRUE(std::ranges::count(hatches, name)) << name;
    drLayout_c* layout = all.OpenLayout("standard");
    ASSERT_TRUE(layout);
    EXPECT_EQ(all.ListFixedSizes(layout).size(), 5u);
    // A table names its template without folder or ending; a misspelt one would show up here.
    for (const gr_layout_table_t& table : all.ListTables(layout, 0))
        EXPECT_TRUE(std::filesystem::exists(std::filesystem::path(runFolder()) / "templates" / (std::string(table.file) + ".tpl")))
            << table.file;
    all.SetCurrentLayout(layout);
    all.CloseCurrentLayout();
}

TEST(Room, TheNearestFreePlaceAmongManyTextsIsFound) {
    using drawings::Rect_s;
    constexpr double width = 7, height = 3, reach = 40;
    const Rect_s inside{0, 0, 100, 100};
    unsigned state = 1;
    // A fixed start and unsigned wrap-around give the same numbers in each run, so a failing round
    // can be repeated. The division drops the low bits, which vary least in such a generator.
    const auto any = [&state](unsigned below) { return double((state = state * 1664525u + 1013904223u) / 65536 % below); };
    int full = 0;
    for (int round = 0; round < 60; ++round) {
        std::vector<Rect_s> taken;
        // From 40 texts in the first round to 3580 in the last, so that the sheet goes from mostly
        // free to crowded.
        for (int i = 0; i < 40 + 60 * round; ++i) {
            const double x = any(96), y = any(98);
            taken.push_back({x, y, x + 4 + any(5), y + 2});
        }
        const Vector_c wanted{any(93), any(97), 0};
        // Starting beyond the reach means that no place was found: only a place within 40 can
        // replace 41.
        double nearest = reach + 1;  // all texts stand on whole millimetres: so does the nearest place
        // 93 and 97 are the last positions at which 7 by 3 still fits into 100 by 100.
        for (int x = 0; x <= 93; ++x)
            for (int y = 0; y <= 97; ++y)
                if (const double away = std::hypot(x - wanted.x, y - wanted.y);
                    away <= reach && away < nearest && std::ranges::none_of(taken, [&](const Rect_s& r) {
                        return r.Touches({x + 0., y + 0., x + width, y + height});
                    }))
                    nearest = away;
        const auto found = drawings::findRoom(width, height, wanted, inside, taken, reach);
        ASSERT_EQ(found.has_value(), nearest <= reach) << round;
        full += !found;
        if (!found) continue;
        // Several places can be equally near, so distances are compared and not positions.
        EXPECT_NEAR(std::hypot(found->x - wanted.x, found->y - wanted.y), nearest, 1e-6) << round;
        const Rect_s own{found->x, found->y, found->x + width, found->y + height};
        EXPECT_TRUE(std::ranges::none_of(taken, [&](const Rect_s& r) { return r.Touches(own); })) << round;
    }
    // Both outcomes must have occurred, or one half of the comparison would have tested nothing.
    EXPECT_GT(full, 0);
    EXPECT_LT(full, 60);
}
