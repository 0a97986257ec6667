// What views remember goes with them: to further sheets, into drawings of several, and to the drawings of other objects.

#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "usual_options.h"
#include "workshop_fixture.h"

using namespace drawings;

namespace {

// Checks that a drawing derived from another, whether a further sheet, a clone or a drawing of
// several, shows what its source does or what a drawing made directly for its object would. The
// tests model parts, number and commit them, make a drawing and derive others from it, in part
// after changes by hand. Told reduces a drawing to sets of words and figures, so that two can be
// compared whole. Several tests then edit the model, commit, call Update and compare again, as
// copied views must go on following the model.
struct CopiedViews : WorkshopDrawings {
    CopiedViews() {
        // The two iterators come from two calls, so usualOptions has to hand out one lasting table
        // and not a copy. insert leaves entries that are there already as they are, while the
        // assignments below replace them.
        options.values.insert(usualOptions().begin(), usualOptions().end());
        for (const char* completed : {"QZ_INTELLIGENT_CLONING_ADD_DIMENSIONS", "QZ_CREATE_MISSING_MARKS_IN_INTELLIGENT_CLONING"})
            options.values[completed] = "TRUE";  // as the program ships
        drawings::options::SetInstance(&options);
    }
    ~CopiedViews() override { drawings::options::SetInstance(nullptr); }

    struct Told_s {
        Lines_t chains, marks, welds, grid, levels;
        bool operator==(const Told_s&) const = default;
    };
    // Opens the drawing, reads what it tells and closes it without saving, so it can be called
    // repeatedly on one drawing. Given a picture name it also checks legibility, which has to
    // happen while the drawing is open. The checks are EXPECT, as ASSERT works only in functions
    // that return nothing.
    Told_s Told(int drawing, const std::string& picture = "") {
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        if (!picture.empty()) ExpectLegible(picture);
        const Told_s told{Chains(), Words(GR_O_MARK), Words(GR_O_WELD), Words(GR_O_GRID_LINE), Words(GR_O_TEXT)};
        EXPECT_TRUE(all.CloseDrawing("no"));
        return told;
    }
    // Expects exactly one clone and then finds it by object and kind, not by an id from the
    // cloner. Tests that made a drawing of the same object for comparison therefore delete it
    // first, or it could be found instead.
    int Clone(int pattern, int object, int kind) {
        EXPECT_EQ(all.GetCloner("drawing_cloning.log")->CloneForObjects({}, {object}, kind, pattern, nullptr), 1);
        return all.GetDrawingOfObject(object, kind);
    }
};

// GoogleTest finds this by the namespace of its argument, so it has to stay beside CopiedViews in
// the unnamed one. A failed comparison then shows the five sets, one a line, in place of raw
// bytes.
void PrintTo(const CopiedViews::Told_s& told, std::ostream* out) {
    for (const auto* lines : {&told.chains, &told.marks, &told.welds, &told.grid, &told.levels})
        *out << testing::PrintToString(*lines) << '\n';
}

}  // namespace

TEST_F(CopiedViews, FurtherSheetsFollowTheModelAsTheFirstOneDoes) {
    Grid({"0 6000 6000", "0 5000", "0"}, {"1 2 3", "A B"});
    int last = 0;
    for (const double x : {0, 3000, 6000, 12000}) last = Beam({x, 0, 0}, {x, 5000, 0}, "IPE200");
    Number();
    Set([&](drDrawing_s& d) {
        d.object_dimensioning.GridLineDims = 1;
        d.object_dimensioning.rules = all.StoreText(0, all.FormatObjectGroupRules({{"BEAM", 1, 0, 0, ""}}));
    });
    const int plan = MakePlan(50);
    Commit();
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    // A mark removed and a dimension added by hand are what making the drawing anew would not
    // give, so the copy has to carry both. The points come out of order along x: 3000, 6000, then
    // 0.
    ASSERT_TRUE(all.DeleteObjectById(all.GetObjectIds(GR_O_MARK).front()));
    ASSERT_TRUE(all.CreateDimension(all.GetWorldOfView(all.GetViews().front()), {{3000, 1000, 0}, {6000, 1000, 0}, {0, 2000, 0}}, "x"));
    all.CloseDrawing("save");
    ASSERT_EQ(all.GetCloner("drawing_cloning.log")->CopyToNewSheet({}, plan, nullptr), 1);
    const int copy = all.GetAllDrawingIds().back();
    EXPECT_EQ(Told(copy, "copy"), Told(plan));

    MoveEnds(last, {-500, 0, 0}, {-500, 0, 0});
    for (const int id : model::store::Db(1).Ids(DB_PLANE))
        Edit<db_plane_s>(id, [](db_plane_s& plane) {
            for (Vector_c& p : plane.p) p.x += plane.name == "2" ? 200 : 0;
        });
    Commit();
    ASSERT_TRUE(Update(plan) && Update(copy));
    EXPECT_EQ(Told(copy, "updated copy"), Told(plan, "updated"));
    Told(plan);
    // Hands the drawing its own settings back unchanged, so that only the remaking of its
    // dimensions is tested. It is closed and saved only if that worked, and Told then reads it as
    // stored.
    const auto setAnew = [&](int drawing) {
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        drDrawing_s d = all.GetDrawing()->Fields();
        EXPECT_TRUE(all.ModifyDrawing(d, DrawingCreation_i::MODIFY_DIMENSIONS) && all.CloseDrawing("save"));
        return Told(drawing);
    };
    EXPECT_EQ(setAnew(copy), setAnew(plan)) << "what was made by hand stays";
}

// The second beam lies on grid line B, 300 higher and 500 shorter than the first, so a clone that
// kept the words or figures of its pattern would differ from the drawing made directly for that
// beam.
TEST_F(CopiedViews, ClonesNameTheGridAndTheHeightsOfTheirOwnPart) {
    Grid({"0 6000", "0 5000", "0"}, {"1 2", "A B"});
    const int first = Beam({0, 0, 0}, {6000, 0, 0}), second = Beam({0, 5000, 300}, {5500, 5000, 300});
    Commit();
    Number();
    Commit();
    Set([](drDrawing_s& d) {
        d.grid.grid_on = d.dimensioning.create_elevation_dims = 1;
        d.views.cre_top_view = 2;
    });
    const int pattern = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(first)), assembly = library->GetAssemblyOf(second),
              own = MakeDrawing(KIND_ASSEMBLY, assembly);
    const Told_s expected = Told(own);
    // Guards the comparison: with equal grid names, or no heights at all, a clone that copied
    // blindly could pass.
    EXPECT_NE(Told(pattern).grid, expected.grid);
    EXPECT_FALSE(expected.levels.empty());
    all.DeleteDrawing(own);
    Commit();
    const int clone = Clone(pattern, assembly, KIND_ASSEMBLY);
    EXPECT_EQ(Told(clone, "clone"), expected);
    ASSERT_TRUE(Update(clone));
    EXPECT_EQ(Told(clone), expected);
}

TEST_F(CopiedViews, DrawingsOfSeveralTellWhatTheirSourcesDo) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    for (const double x : {1000, 1200, 1400})
        Weld(beam, Plate("PL10", {{x, -139.3, 3.55}, {x, -139.3, 70}, {x, 139.3, 70}, {x, 139.3, 3.55}}), 4, false);
    Commit();
    Number();
    Commit();
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    ASSERT_TRUE(all.DeleteObjectById(all.GetObjectIds(GR_O_MARK).front()) && all.DeleteObjectById(all.GetObjectIds(GR_O_DIM_SET).front()));
    all.CloseDrawing("save");
    struct Listed_s : DrawingSettings_s {
        int drawing = 0;
        int GetDrawingListSelection(std::vector<int>& selected) override {
            selected = {drawing};
            return 1;
        }
    } list;
    list.drawing = drawing;
    // list is local, so the fixture's settings are registered again at the end. Up to there the
    // checks are EXPECT only: a failing ASSERT would leave the test early with list still
    // registered.
    drawings::Register(list);
    EXPECT_EQ(all.CreateMultiDrawing(nullptr)->Fill(""), 1);
    const int copy = all.FindDrawing("M   [1]");
    EXPECT_EQ(Told(copy, "several"), Told(drawing, "source"));
    Holes(beam, {2000, 0, 0}, {1, 0, 0}, {0, 1, 0}, "70", "0", 22);
    Commit();
    EXPECT_TRUE(Update(drawing) && Update(copy));
    EXPECT_EQ(Told(copy, "updated several"), Told(drawing, "updated source"));
    drawings::Register(settings);
}

// Equal plates share the views of one of them. When that one is deleted the other has to take the
// views over, and a plate of another profile gets its own.
TEST_F(CopiedViews, AssembliesShowEachSortOfTheirPartsHoweverTheyChange) {
    const auto addPlate = [&](double x, const char* profile) {
        const int plate = Plate(profile, {{x, -139.3, 3.55}, {x, -139.3, 70}, {x, 139.3, 70}, {x, 139.3, 3.55}});
        Weld(beam, plate, 4, false);
        Holes(plate, {x, -60, 40}, {0, 1, 0}, {0, 0, 1}, "120", "0", 18);
        return plate;
    };
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    const int first = addPlate(1000, "PL10"), second = addPlate(1500, "PL10");
    Commit();
    Number();
    Commit();
    Set([](drDrawing_s& d) { d.layout.include_single_parts = 1; });
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    // Collects the dimension values of the views whose part_id is this part, rounded to whole
    // numbers. The result is empty if no view shows the part by itself.
    const auto chainsOf = [&](int part) {  // in the views that show it by itself
        Lines_t chains;
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        for (const int id : all.GetViews())
            if (const drView_s& view = *state().current->ViewById(id); view.part_id == part)
                for (const double value : Values(view.world)) chains.insert(std::to_string(std::lround(value)));
        EXPECT_TRUE(all.CloseDrawing("save"));
        return chains;
    };
    const Lines_t expected = chainsOf(first);
    EXPECT_GT(expected.size(), 3u);
    EXPECT_EQ(chainsOf(second), Lines_t());
    library->DeleteObject(first);
    const int other = addPlate(2000, "PL15");
    Commit();
    Number();
    Commit();
    // The second round updates with nothing changed in the model: the views must neither double
    // nor vanish.
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(Update(drawing));
        EXPECT_EQ(chainsOf(second), expected) << "it takes over";
        // Only the number of values is compared, since this plate is 15 thick and not 10, so its
        // figures may differ.
        EXPECT_EQ(chainsOf(other).size(), expected.size()) << "it is new";
        ASSERT_TRUE(all.OpenDrawing(drawing, 0));
        ExpectLegible("single parts");
        for (const int id : all.GetViews()) EXPECT_FALSE(all.GetObjectIds(GR_O_DRAWING_PART, all.GetWorldOfView(id)).empty());
        EXPECT_EQ(Words(GR_O_MARK).count("P/1") + Words(GR_O_MARK).count("P/2"), 2u);
        all.CloseDrawing("no");
    }

    const int whole = Beam({0, 3000, 0}, {3000, 3000, 0});
    Weld(whole, Plate("PL20", {{1000, 2860.7, 3.55}, {1000, 2860.7, 70}, {1000, 3139.3, 70}, {1000, 3139.3, 3.55}}), 4, false);
    Commit();
    Number();
    Commit();
    const int clone = Clone(drawing, library->GetAssemblyOf(whole), KIND_ASSEMBLY);
    ASSERT_TRUE(all.OpenDrawing(clone, 0));
    ExpectLegible("clone with single parts");
    size_t ofSingles = 0;
    for (const int id : all.GetViews()) {
        const drView_s& view = *state().current->ViewById(id);
        EXPECT_FALSE(all.GetObjectIds(GR_O_DRAWING_PART, view.world).empty());
        ofSingles += (view.placement & DR_VIEW_SINGLE_PART) != 0;
    }
    EXPECT_EQ(ofSingles, 2u);
}

// The single part drawing is of the first plate, while the assembly contains the second, equal
// one. Views taken from there bear the id of a plate outside the assembly, and an update must
// recognise them and not add others.
TEST_F(CopiedViews, AssembliesThatTookTheViewsOfAnEqualPartElsewhereHaveThemOnce) {
    options.values["QZ_USE_EXISTING_SINGLE_PART_DRAWINGS_IN_ASSEMBLY_DRAWINGS"] = "TRUE";
    std::vector<int> plates;
    // y also lengthens the beam, to 3000 and 6000, so the assemblies differ while their plates are
    // equal. beam ends up as the second one.
    for (const double y : {0, 3000}) {
        beam = Beam({0, y, 0}, {3000 + y, y, 0});
        plates.push_back(Plate("PL10", {{1000, y - 139.3, 3.55}, {1000, y - 139.3, 70}, {1000, y + 139.3, 70}, {1000, y + 139.3, 3.55}}));
        Weld(beam, plates.back(), 4, false);
    }
    Commit();
    Number();
    Commit();
    ASSERT_TRUE(MakeDrawing(KIND_SINGLE_PART, plates[0]));
    Set([](drDrawing_s& d) { d.layout.include_single_parts = 1; });
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    const auto taken = [&] {
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        const std::vector<int> views = all.GetViews();
        // Saved without the note, so the update below has to manage from the views alone.
        state().current->store.SetMeta(neededViews(plates[1]), std::nullopt);  // drawings of before have no such note
        const auto count = std::ranges::count(views, plates[0], [](int id) { return state().current->ViewById(id)->part_id; });
        EXPECT_TRUE(all.CloseDrawing("save"));
        return count;
    };
    const auto before = taken();
    EXPECT_GT(before, 0);
    Holes(beam, {2000, 3000, 0}, {1, 0, 0}, {0, 1, 0}, "70", "0", 22);
    Commit();
    ASSERT_TRUE(Update(drawing));
    EXPECT_EQ(taken(), before);
}

TEST_F(CopiedViews, ClonesHaveTheWeldMarksOfTheirPatternOrNone) {
    // The lengths 3000, 3200 and 3400 keep the three girders from being equal, so each has an
    // assembly, and thus a drawing, of its own.
    const auto girder = [&](double y, double length) {
        const int whole = Beam({0, y, 0}, {length, y, 0});
        for (const double x : {500, 2500})
            Weld(whole, Plate("PL10", {{x, y - 139.3, 3.55}, {x, y - 139.3, 70}, {x, y + 139.3, 70}, {x, y + 139.3, 3.55}}), 4, false);
        return library->GetAssemblyOf(whole);
    };
    const int first = girder(0, 3000), second = girder(2000, 3200), third = girder(4000, 3400);
    Commit();
    Number();
    Commit();
    const int pattern = MakeDrawing(KIND_ASSEMBLY, first);
    ASSERT_TRUE(all.OpenDrawing(pattern, 0));
    ASSERT_EQ(all.GetObjectIds(GR_O_WELD).size(), 2u);
    all.DeleteObjectById(all.GetObjectIds(GR_O_WELD).front());
    all.CloseDrawing("save");
    DrawingCloningOptions none;
    none.modellingWelds = 0;
    for (const auto& [object, options, marks] : {std::tuple(second, DrawingCloningOptions(), 1u), std::tuple(third, none, 0u)}) {
        ASSERT_EQ(all.GetCloner("drawing_cloning.log")->CloneForObjects(options, {object}, KIND_ASSEMBLY, pattern, nullptr), 1);
        const int clone = all.GetDrawingOfObject(object, KIND_ASSEMBLY);
        // The first pass looks at the clone as made, the second after an update, which must
        // neither bring back the mark removed from the pattern nor add those that were switched
        // off.
        for (const bool isUpdated : {false, true}) {
            ASSERT_TRUE(!isUpdated || Update(clone));
            ASSERT_TRUE(all.OpenDrawing(clone, 0));
            EXPECT_EQ(all.GetObjectIds(GR_O_WELD).size(), marks) << isUpdated;
            all.CloseDrawing("no");
        }
    }
}

TEST_F(CopiedViews, ClonesMarkWhatIsLeftOfSeveralEqualParts) {
    const auto girder = [&](double y, const std::vector<double>& places) {
        const int whole = Beam({0, y, 0}, {3000, y, 0});
        for (const double x : places)
            Weld(whole, Plate("PL10", {{x, y - 139.3, 3.55}, {x, y - 139.3, 70}, {x, y + 139.3, 70}, {x, y + 139.3, 3.55}}), 4, false);
        return library->GetAssemblyOf(whole);
    };
    const int all3 = girder(0, {1000, 1200, 1400});
    // Against the pattern's 1000, 1200 and 1400 the first lacks the plate at the start, the second
    // the one at the end, and the last keeps only the middle one.
    const int others[] = {girder(2000, {1200, 1400}), girder(4000, {1000, 1200}), girder(6000, {1200})};
    Commit();
    Number();
    Commit();
    Set([](drDrawing_s& d) {
        d.part_mark.merge = 1;
        d.views.cre_cuts = 0;
    });
    const int pattern = MakeDrawing(KIND_ASSEMBLY, all3);
    EXPECT_EQ(Told(pattern, "three").marks.count("3x"), 1u);
    for (const int other : others) {
        const int own = MakeDrawing(KIND_ASSEMBLY, other);
        const Told_s expected = Told(own, "own");
        all.DeleteDrawing(own);
        Commit();
        const int clone = Clone(pattern, other, KIND_ASSEMBLY);
        EXPECT_EQ(Told(clone, "left" + std::to_string(other)), expected);
        ASSERT_TRUE(all.OpenDrawing(clone, 0));
        for (const int line : all.GetObjectIds(GR_O_LEADERLINE)) {
            drLeaderLine_s leader;
            drMark_s mark;
            if (!all.ReadRecord(line, leader) || !all.ReadRecord(leader.owner, mark)) continue;
            const double x = leader.points.back().x;
            // The plates are 10 thick, so a leader that touches a face ends 5 from the middle, and
            // the limit of 6 leaves 1 to spare. Plates are 200 apart, so a leader still pointing
            // to a missing one is noticed.
            EXPECT_TRUE(std::ranges::any_of(all.GetObjectIds(GR_O_DRAWING_PART, mark.view), [&](int part) {
                geometry::Extrema_c box;
                return extentIn(*state().current->View(mark.view), all.GetModelObject(part), box) &&
                       std::abs((box.min.x + box.max.x) / 2 - x) < 6;
            })) << x;
        }
        all.CloseDrawing("no");
    }
}

TEST_F(CopiedViews, SectionsOfClonesShowTheirOwnPlates) {
    const auto girder = [&](double y, const std::array<double, 3>& places) {  // of its stiffeners; 0: it has none there
        const int part = Beam({0, y, 0}, {6000, y, 0});
        // The third plate has a negative edge and so lies on the other side of the web, from z
        // -3.55 to -46; root follows the sign of the edge.
        const std::array edges{70.0, 58.0, -46.0};
        for (size_t i = 0; i < places.size(); ++i) {
            const double x = places[i], root = edges[i] > 0 ? 3.55 : -3.55;
            if (!x) continue;
            const int plate =
                Plate("PL10", {{x, y - 139.3, root}, {x, y - 139.3, edges[i]}, {x, y + 139.3, edges[i]}, {x, y + 139.3, root}});
            Weld(part, plate, 4, false);
            Holes(plate, {x, y - 50, edges[i] > 0 ? 30.0 : -30.0}, {0, 1, 0}, {0, 0, 1}, "100", "0", 14);
        }
        return library->GetAssemblyOf(part);
    };
    struct Case_s {
        std::array<double, 3> places;
        size_t sections;
        int assembly = 0;
    };
    // The pattern has plates at 1500, 4000 and 4000, hence two sections, the second through two
    // plates. In these cases the first plate moves, the third joins the first, only the first is
    // left, the first is missing, and none is left.
    std::vector<Case_s> cases{{{1800, 4000, 4000}, 2}, {{1500, 4000, 1500}, 2}, {{1500, 0, 0}, 1}, {{0, 4000, 4000}, 1}, {{0, 0, 0}, 0}};
    const int first = girder(0, {1500, 4000, 4000});
    for (double y = 3000; Case_s & other : cases) {
        other.assembly = girder(y, other.places);
        y += 3000;
    }
    Commit();
    Number();
    Commit();
    Set([](drDrawing_s& d) { d.views.cre_cuts = 1; });
    const int pattern = MakeDrawing(KIND_ASSEMBLY, first);
    for (const Case_s& other : cases) {
        const int own = MakeDrawing(KIND_ASSEMBLY, other.assembly);
        const Told_s expected = Told(own);
        all.DeleteDrawing(own);
        Commit();
        const int clone = Clone(pattern, other.assembly, KIND_ASSEMBLY);
        ASSERT_TRUE(all.OpenDrawing(clone, 0));
        EXPECT_EQ(all.GetViews().size(), 1 + other.sections);
        EXPECT_EQ(all.GetObjectIds(GR_O_SECTION_MARK).size(), other.sections);
        all.CloseDrawing("no");
        const Told_s told = Told(clone, "clone with a plate at " + std::to_string(int(other.places[0])));
        EXPECT_EQ(told.marks, expected.marks);
        // Here the clone may have other chains than a drawing made directly, so a single one is
        // looked for. It adds up to 150: 75 + 3.55 to the far face of the web, 46 - 3.55 for the
        // plate and 75 - 46 = 29 beyond it, the first two rounded to 78.5 and 42.5. The second
        // condition keeps out the case without plates, where 0 equals 0.
        if (other.places[2] == other.places[0] && other.places[0])  // in a section that had one of them
            EXPECT_TRUE(told.chains.contains("78.5 42.5 29")) << testing::PrintToString(told.chains);
        else
            EXPECT_EQ(told.chains, expected.chains);
        ASSERT_TRUE(Update(clone));
        EXPECT_EQ(Told(clone), told);
    }
}

TEST_F(CopiedViews, SectionsFromATemplateModelGoWhereTheirOwnPlatesLie) {
    std::vector<int> beams, plates;
    for (const auto& [y, x] : {std::pair(0.0, 1500.0), {3000.0, 4000.0}}) {
        beams.push_back(Beam({0, y, 0}, {6000, y, 0}));
        plates.push_back(Plate("PL10", {{x, y - 139.3, 3.55}, {x, y - 139.3, 70}, {x, y + 139.3, 70}, {x, y + 139.3, 3.55}}));
        Weld(beams.back(), plates.back(), 4, false);
        Holes(plates.back(), {x, y - 50, 30}, {0, 1, 0}, {0, 0, 1}, "100", "0", 14);
    }
    Number();
    Set([](drDrawing_s& d) { d.views.cre_cuts = 1; });
    const int pattern = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beams[0]));
    Commit();
    const std::filesystem::path templates = folder.path() / "template";
    std::filesystem::create_directories(templates);
    // Copies what is on disk, so the drawing has to be written by then. The template holds the
    // same ids as this model, which is why pattern can be passed on unchanged.
    std::filesystem::copy(folder.path() / "drawings", templates / "drawings", std::filesystem::copy_options::recursive);
    ASSERT_TRUE(model::store::Db(1).Save(templates / "template.db1"));

    const auto cloner = all.GetCloner("drawing_cloning.log");
    ASSERT_TRUE(cloner->OpenTemplateModel(templates.string()));
    DrawingCloningOptions options;
    options.source = 2;
    const int girder = library->GetAssemblyOf(beams[1]);
    EXPECT_EQ(cloner->CloneForObjects(options, {girder}, KIND_ASSEMBLY, pattern, nullptr), 1);
    cloner->CloseTemplateModel();
    ASSERT_TRUE(all.OpenDrawing(all.GetDrawingOfObject(girder, KIND_ASSEMBLY), 0));
    // Counted, because a clone without sections would otherwise pass the loop unchecked.
    int sections = 0;
    for (const int id : all.GetViews())
        if (const drView_s& view = *state().current->ViewById(id); view.view_type == GR_V_SECTION) {
            ++sections;
            EXPECT_TRUE(all.GetDrawingObjectOf(plates[1], view.world)) << "it is cut elsewhere";
        }
    EXPECT_EQ(sections, 1);
}
