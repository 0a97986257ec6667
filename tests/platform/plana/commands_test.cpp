/*
 * Runs the commands of the drawing editor on a real drawing and checks what they leave behind. The
 * fixture builds a small model, numbers it, makes its drawing and opens it; commands then get
 * their objects either as arguments or from the selection that the registered application hands
 * out. Results are read back as records, as drawn text or as the whole content of the store.
 * Finish() closes a step of the journal, which the tests of undoing rely on, and tests with a
 * second drawing look at it as it is stored.
 */
#include "corpa/store/body.h"
#include "object_drawings_fixture.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/trees/tree.h"

namespace {

// Stands in for the host program: a command opens the cursor and then fetches one row per call
// until it gets 0.
struct Application_s : drawings::DrawingsCB_i {  // with a selection
    drSelection_t selected;
    // Position of the cursor in selected. Opening rewinds it, so several commands in a row can
    // read the same selection; after the selection is changed, the cursor has to be opened again
    // before a fetch.
    size_t next = 0;
    int PutDrawingAttributesToObject(drDrawing_c&, const void*, int) override { return 1; }  // as made: without marks
    int OpenAllRecordsCursor() override {
        next = 0;
        return 1;
    }
    int FetchCursorObject(int, int* id, int* sub, int* type) override {
        if (next == selected.size()) return 0;
        *id = selected[next].id;
        *sub = selected[next].sub;
        *type = selected[next].type;
        ++next;
        return 1;
    }
};

struct Commands : ObjectDrawings {  // the drawing of a beam with two bolts, open in the editor
    Commands() {
        drawings::Register(application);
        // The application is shared by the tests of this fixture, so the selection of the previous
        // one would still be there.
        application.selected.clear();
        beam = Beam({0, 0, 0}, {3000, 0, 0});
        Bolts({beam}, {500, 50, 0}, {1000, 50, 0}, "200");
        Number();
        drawing = MakeDrawing(drawings::KIND_SINGLE_PART, beam);
        // EXPECT rather than ASSERT: the ASSERT macros return from the function they stand in,
        // which doesn't compile in a constructor or in a helper that returns a value.
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        view = all.GetWorldOfView(all.GetViews().front());
        // Fills part with the beam as it stands in this view. part.id is an object of the drawing,
        // while beam is the identifier in the model; commands on the drawing want the former.
        all.ReadPartRecord(beam, view, part);
    }
    ~Commands() override {
        // Puts a plain callback object in the place of the application, so tests that run later
        // don't meet this selection. It is static so that it outlives the destructor, as Register
        // takes it by reference.
        static drawings::DrawingsCB_i none;
        drawings::Register(none);
    }

    // Looks up the current drawing at each call, so it needs an open one and follows a change of
    // drawing.
    model::store::Store_c& Store() { return drawings::state().current->store; }
    // Writes out the records of the open drawing by identifier. Two such maps are equal just when
    // the same objects exist with the same bodies, which makes them a complete "before" and
    // "after" for undoing and for refused commands.
    std::map<int, std::string> Content() {
        std::map<int, std::string> content;
        for (const int id : Store().Ids()) model::store::WriteBody(*Store().Find(id)->record, content[id]);
        return content;
    }
    // Updating comes before the commit so that whatever it changes falls into the same step as the
    // command; otherwise one undo would take back just a part.
    void Finish() {
        all.Update();
        Store().Journal().Commit();
    }
    // Replaces the selection. A view is entered by its world and other objects by their
    // identifier, but the type is looked up by identifier in both cases.
    void Select(std::initializer_list<int> ids) {
        application.selected.clear();
        for (const int id : ids)
            application.selected.push_back(
                {all.GetObjectType(id) == GR_O_DRAWING_VIEWS ? all.GetWorldOfView(id) : id, 0, all.GetObjectType(id)});
    }
    // Makes the list that commands take as an argument. Unlike Select() it enters views by their
    // identifier too, and it leaves the application's selection as it is.
    drSelection_t Objects(std::initializer_list<int> ids) {
        drSelection_t chosen;
        for (const int id : ids) chosen.push_back({id, 0, all.GetObjectType(id)});
        return chosen;
    }
    std::vector<Vector_c> Points(int graphic) {
        drGraphic_s record;
        all.ReadRecord(graphic, record);
        std::vector<Vector_c> points;
        for (const drVertex_s& v : record.points) points.push_back(v.point);
        return points;
    }

    // Draws the dimension afresh and joins the texts among its pieces, so it shows what a reader
    // of the drawing sees and not a stored value. Lines and arcs are skipped by the cast.
    std::string Told(int dimension) {  // as it is drawn
        std::string text;
        grprForEach(*drawings::drawDimension(*all.GetObjectById(dimension)), [&](const grprPrimitive_c& piece, auto*) {
            if (const auto* own = dynamic_cast<const grprTextPrimitive_ci*>(&piece)) text += own->m_Text;
        });
        return text;
    }

    // One object for the whole fixture class, while the members below are made anew for each test.
    inline static Application_s application;
    // view holds the world of the first view, the number by which objects are placed in it.
    // GetIdentifierOfWorld() leads from there to the identifier of the view's own record.
    int beam = 0, drawing = 0, view = 0;
    drPart_s part;
};

// For points that come out of turning or intersecting, where rounding rules out an exact
// comparison.
bool near(const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) < 1e-6; }

}  // namespace

TEST_F(Commands, AnglesAreDrawnWhateverTheyAre) {
    // The legs stand at 0, 45, 90 and 180 degrees to the first one. At 0 and 180 the two
    // directions lie on one line, where dividing by a sine or intersecting the legs would break
    // down.
    for (const int kind : {1, 3})  // an arc, a triangle of slope
        for (const Vector_c& leg : {Vector_c{200, 0, 0}, {200, 200, 0}, {0, 200, 0}, {-200, 0, 0}}) {
            const int set = all.CreateDimension(view, {{0, 0, 0}, {100, 0, 0}, leg, {150, 0, 0}}, "angle");
            // CreateDimension returns the set, not the dimension in it. The newest object is
            // listed last, which is how these tests find what a command has just made.
            const int angle = all.GetObjectIds(GR_O_DIMENSION, view).back();
            ASSERT_TRUE(set && angle);
            drDimension_s record;
            ASSERT_TRUE(all.ReadRecord(angle, record));
            // The kind is changed in the stored record after creation, so the drawing code has to
            // cope with it without help from the command.
            record.sub_type.Take(kind);
            ASSERT_TRUE(all.WriteRecord(record));
            const auto tree = drawings::drawDimension(*all.GetObjectById(angle));
            ASSERT_TRUE(tree);
            const geometry::Extrema_c box = grprGetExtrema(*tree);
            EXPECT_LT(geometry::Distance(box.min, box.max), 200) << kind << ": " << leg.x << ", " << leg.y;
            grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                const auto* arc = dynamic_cast<const grprArcSegmentPrimitive_ci*>(&piece);
                EXPECT_TRUE(!arc || std::abs(arc->m_ArcValue) < 10) << "no full circle from a point to itself";
            });
        }
}

TEST_F(Commands, AnAngleIsToldWhereItsLineIsPut) {
    // The legs lie at 0 and 45 degrees. (200, 80) is at about 22 degrees, between them, and gives
    // 45; (-200, 0) is at 180, outside, and gives the rest of the circle, 360 - 45 = 315. The
    // order of the legs makes no difference.
    const Vector_c level{100, 0, 0}, slanting{100, 100, 0}, between{200, 80, 0}, beyond{-200, 0, 0};
    const struct {
        Vector_c first, second, place;
        const char* told;
    } cases[] = {{level, slanting, between, "45°"}, {slanting, level, between, "45°"}, {slanting, level, beyond, "315°"}};
    for (const auto& c : cases) {
        ASSERT_TRUE(all.CreateDimension(view, {{0, 0, 0}, c.first, c.second, c.place}, "angle"));
        EXPECT_EQ(Told(all.GetObjectIds(GR_O_DIMENSION, view).back()), c.told);
    }
}

TEST_F(Commands, AnAngleStaysAsLargeInAMirror) {
    const auto last = [&] { return all.GetObjectIds(GR_O_DIMENSION).back(); };
    // Sets or clears the flag of the view itself and stores it, leaving its other flags untouched.
    const auto reflect = [&](bool on) {
        const auto handle = all.GetViewObject(all.GetIdentifierOfWorld(view), 0);
        constexpr uint32_t bit = DR_VIEW_REFLECTED;
        uint32_t& flags = handle->Fields().flags;
        flags = on ? flags | bit : flags & ~bit;
        EXPECT_TRUE(handle->Modify());
    };
    const int plain = AddView();
    for (const bool isReflected : {false, true}) {
        SCOPED_TRACE(isReflected);
        reflect(isReflected);
        // Seen from (0, 900) the legs go to (100, 0) and (100, 100) and the line is put at (200,
        // 80), so the angle is 45 degrees with its line between the legs.
        const int set = all.CreateDimension(view, {{0, 900, 0}, {100, 900, 0}, {100, 1000, 0}, {200, 980, 0}}, "angle"), own = last();
        ASSERT_EQ(Told(own), "45°");
        Select({set});
        // With 2 the selected objects stay and a mirrored copy is added, so the newest dimension
        // is looked at; with 1, below, the selected ones are changed themselves. The last argument
        // is the direction of the axis in degrees.
        ASSERT_TRUE(all.MirrorSelected(2, {100, 100, 0}, 30));
        EXPECT_EQ(Told(last()), "45°") << "its mirrored copy";
        ASSERT_TRUE(all.MirrorSelected(1, {100, 100, 0}, 90));
        EXPECT_EQ(Told(own), "45°");
        ASSERT_TRUE(all.CopyObjects(Objects({set}), {0, 0, 0}, view, {50, 70, 0}, plain));
        EXPECT_EQ(Told(last()), "45°") << "its copy in another view";
        // Turns the flag over beneath a dimension that exists already. Reflection swaps the sense
        // of rotation, and a text that didn't take this into account would tell 315.
        reflect(!isReflected);
        EXPECT_EQ(Told(own), "45°") << "in the reflected view";
    }
    // The last round of the loop ends with reflect(false), so the flag found below can only come
    // from the properties of the drawing.
    drDrawing_s d = drawings::state().current->Properties();
    d.views.Reflected = 1;
    ASSERT_TRUE(all.ModifyDrawing(d, drawings::DrawingCreation_i::MODIFY_LOOK));
    EXPECT_TRUE(all.GetViewObject(all.GetIdentifierOfWorld(view), 0)->Fields().flags & DR_VIEW_REFLECTED);
    EXPECT_EQ(Told(all.GetObjectIds(GR_O_DIMENSION, view).back()), "45°") << "reflected by the properties of the drawing";
}

TEST_F(Commands, ACopiedLevelMarkTellsTheLevelWhereItStands) {
    grclaView_c elevation;
    // The y axis of the view runs along z of the model, so moving something up in this view
    // changes its level.
    elevation.Fields().system.yPoint = {0, 0, 1};
    ASSERT_TRUE(elevation.Insert());
    view = elevation.GetWorld();
    const auto mark = all.GetText(0, view);
    mark->Fields().category = GR_T_LEVEL_MARK;
    mark->Fields().kind = 16;
    mark->SetLevel(0, 0);
    ASSERT_TRUE(mark->Insert());
    // The mark tells level 0 and its copy goes 3000 up, so the copy has to work out its level
    // again instead of carrying the 0 along. The 200 sideways has no influence.
    ASSERT_TRUE(all.CopyObjects(Objects({mark->GetId()}), {0, 0, 0}, view, {200, 3000, 0}, view));
    EXPECT_NEAR(all.GetText(all.GetObjectIds(GR_O_TEXT).back())->Fields().level, 3000, 0.01);
}

TEST_F(Commands, ACopiedChainStaysWhenTheDrawingIsDimensionedAnew) {
    // This set was made together with the drawing. Dimensioning anew replaces such sets, whereas a
    // copy counts as the user's own work and has to survive. GetObjectType() gives 0 for an
    // identifier that is gone.
    const int set = all.GetObjectIds(GR_O_DIM_SET, view).front();
    ASSERT_TRUE(all.CopyObjects(Objects({set}), {0, 0, 0}, view, {0, 700, 0}, view));
    const int copy = all.GetObjectIds(GR_O_DIM_SET, view).back();
    all.RedimensionDrawing();
    EXPECT_FALSE(all.GetObjectType(set));
    EXPECT_TRUE(all.GetObjectType(copy));
}

TEST_F(Commands, TurnedMarksGoOnPointingToTheirPart) {
    ASSERT_TRUE(all.CreateMarks({part.id}, ""));
    const int mark = all.GetObjectIds(GR_O_MARK, view).front();
    drMark_s before, after;
    ASSERT_TRUE(all.ReadRecord(mark, before));
    const int line = all.GetAttachedRows(mark, GR_O_LEADERLINE).front();
    // Reads the leader line again at each call, so the same expression serves before and after the
    // turn. Its first point lies at the mark, its last one at the part.
    const auto points = [&] {
        drLeaderLine_s leader;
        all.ReadRecord(line, leader);
        return leader.points;
    };
    const Vector_c there = points().back();
    Select({mark});
    ASSERT_TRUE(all.RotateSelected(1, {100, 100, 0}, 90, 1));
    ASSERT_TRUE(all.ReadRecord(mark, after));
    EXPECT_FALSE(near(before.position, after.position));
    // The mark itself moves, but its base and the far end of its leader line belong to the part,
    // which was not turned.
    EXPECT_TRUE(near(after.base.point, before.base.point) && near(points().back(), there));
    EXPECT_TRUE(near(points().front(), after.position)) << "where the user finds its handle";
}

TEST_F(Commands, DimensionsTurnToTheOtherSideOfTheirPartButNotOffIt) {
    const int set = all.CreateDimension(view, {{0, -150, 0}, {3000, -150, 0}, {0, -900, 0}}, "x");
    const auto before = Values(view);
    // Commits what is pending first, so that the comparison below sees changes made by the refused
    // command and nothing else.
    Finish();
    const auto content = Content();
    Select({set});
    // A quarter turn would take the measured points away from the beam. A refusal must leave the
    // drawing exactly as it was, with nothing half done.
    EXPECT_FALSE(all.RotateSelected(1, {100, 100, 0}, 90, 1));
    EXPECT_EQ(Content(), content);
    ASSERT_TRUE(all.MirrorSelected(1, all.GetViewReferencePoint(view), 0));  // about the axis of the beam
    EXPECT_EQ(Values(view), before);
    // The points were at y = -150. Mirroring about y = 0 brings them to the opposite edge while
    // the measured lengths stay equal.
    EXPECT_GT(all.GetDimension(all.GetMembers(set).front())->Dimension().points[0].y, 0);
}

TEST_F(Commands, TextsTurnAboutTheirMiddle) {
    const auto text = all.GetText(0, view);
    text->SetText("A long text beside the beam");
    text->SetPosition({500, 400, 0});
    const int weld = all.CreateWeldMark(view, {{1500, 0, 0}, {1800, 600, 0}});
    drWeldMark_s filled;
    ASSERT_TRUE(text->Insert() && all.ReadRecord(weld, filled));
    filled.above.type = 10;
    filled.above.size = 5;
    ASSERT_TRUE(all.WriteRecord(filled));
    // The middle of the box around the texts of an object, leaving its lines out. front() needs an
    // object that draws at least one text.
    const auto middleOf = [&](int id) {  // on the sheet
        drawings::Rect_s own = drawings::textsOf(id).front();
        for (const drawings::Rect_s& other : drawings::textsOf(id)) own = own.With(other);
        return all.GetViewReferencePoint(view) + Vector_c{(own.x0 + own.x1) / 2, (own.y0 + own.y1) / 2, 0};
    };
    for (const auto& [id, most] : {std::pair(text->GetId(), 0.01), {weld, 4.0}}) {  // its line goes on beside the words
        Select({id});
        const Vector_c before = middleOf(id), about{200, 150, 0};
        ASSERT_TRUE(all.RotateSelected(1, about, 180, 1));
        // Half a turn about (200, 150) takes (x, y) to (400 - x, 300 - y). Mirroring that about
        // the level line through the same point brings y back, so (400 - x, y) is expected in the
        // end.
        EXPECT_LT(geometry::Distance(middleOf(id), about * 2 - before), most);
        ASSERT_TRUE(all.MirrorSelected(1, about, 0));
        EXPECT_LT(geometry::Distance(middleOf(id), {2 * about.x - before.x, before.y, 0}), most);
    }
}

TEST_F(Commands, APlugInGoesOnFromWhereItsDrawingWasMoved) {
    grclaPlugin_c plugin;
    drPluginInput_s input;
    // The input and the plug-in have to name the same view; both are checked or changed when it is
    // copied to another one.
    input.view = plugin.Fields().view = view;
    input.points = {{100, 900, 0}};
    plugin.SetName("North arrow");
    plugin.AddInput(grclaPluginInput_c(input));
    plugin.Fields().children = {AddLine(view, {100, 900, 0}, {100, 1000, 0})};
    ASSERT_TRUE(plugin.Insert());
    const auto inputOf = [&](int id) {
        drPlugin_s record;
        all.ReadRecord(id, record);
        return record.inputs.at(0);
    };
    ASSERT_TRUE(all.MoveObjects(Objects({plugin.GetId()}), {0, 0, 0}, view, {50, 70, 0}, view));
    // The stored input has to go along with the line drawn from it: (100, 900) moved by (50, 70)
    // is (150, 970). The copy is taken from there, 100 further on, hence (250, 970).
    EXPECT_TRUE(near(inputOf(plugin.GetId()).points[0], {150, 970, 0}));
    const int other = AddView();
    ASSERT_TRUE(all.CopyObjects(Objects({plugin.GetId()}), {0, 0, 0}, view, {100, 0, 0}, other));
    const drPluginInput_s copied = inputOf(all.GetObjectIds(GR_O_PLUGIN).back());
    EXPECT_TRUE(near(copied.points[0], {250, 970, 0}));
    EXPECT_EQ(copied.view, other);
}

TEST_F(Commands, EqualDimensionsThatAreToldAsOneAreDeletedAsOne) {
    // Gives the lengths 110, 110, 110 and 170. The first three are equal and reach min_combine, so
    // they are drawn as the one text "3x110=330" at the first of them.
    const int set = all.CreateDimension(view, {{0, 900, 0}, {110, 900, 0}, {220, 900, 0}, {330, 900, 0}, {500, 900, 0}, {0, 990, 0}}, "x");
    Ids_t members = all.GetMembers(set);
    for (const int id : members)
        if (drDimension_s d; all.ReadRecord(id, d)) {
            d.combine = 2;
            d.min_combine = 3;
            all.WriteRecord(d);
        }
    ASSERT_EQ(Told(members[0]), "3x110=330");
    ASSERT_TRUE(all.DeleteObjects(Objects({members[0]})));
    // The user sees one dimension and deletes one, so the two that are hidden behind it have to go
    // as well. The 170 was not part of it and stays.
    EXPECT_EQ(all.GetMembers(set), Ids_t{members[3]});
}

TEST_F(Commands, LinkedDimensionLinesStayInOneLine) {
    // With 0 the dimension line is put at y = 1200, with 1000 at y = 1400, so the two are apart
    // before they are linked.
    const auto make = [&](double from) {
        return all.CreateDimension(view, {{from, 900, 0}, {from + 300, 900 + from / 10, 0}, {from, 1200 + from / 5, 0}}, "x");
    };
    const int one = make(0), two = make(1000);
    // The distance is kept in the size of the sheet and is multiplied by the scale to get back to
    // the view. The sum is compared because sets with different reference points need different
    // distances to share one line.
    const auto levelOf = [&](int set) {
        const drDimension_s d = all.GetDimension(all.GetMembers(set).front())->Dimension();
        return d.reference.y + d.distance * all.GetViewScale(view);
    };
    Select({one, two});
    ASSERT_TRUE(all.LinkDimensions());
    const double before = levelOf(one);
    EXPECT_NEAR(levelOf(two), before, 0.01);
    ASSERT_TRUE(all.MoveObjects(Objects({two}), {0, 0, 0}, view, {0, 200, 0}, view));
    EXPECT_NEAR(levelOf(two), before + 200, 0.01);
    EXPECT_NEAR(levelOf(one), before + 200, 0.01);
    // Both linked sets are in the list here. If each also pulled the other along, they would end
    // at +400 instead of +300.
    ASSERT_TRUE(all.MoveObjects(Objects({one, two}), {0, 0, 0}, view, {0, 100, 0}, view));
    EXPECT_NEAR(levelOf(two), before + 300, 0.01) << "each moves once";
    EXPECT_NEAR(levelOf(one), before + 300, 0.01);
}

// Runs each command from the same starting state, and demands that one step back restores the
// drawing exactly and one step forward repeats it exactly, identifiers included.
TEST_F(Commands, EachCanBeUndoneAndRepeated) {
    const int line = AddLine(view, {0, 400, 0}, {1000, 400, 0}), wall = AddLine(view, {300, 0, 0}, {300, 800, 0});
    const int set = all.CreateDimension(view, {{0, -150, 0}, {500, -150, 0}, {3000, -150, 0}, {0, -900, 0}}, "x");
    const int other = all.CreateDimension(view, {{0, 150, 0}, {700, 150, 0}, {0, 900, 0}}, "x");
    ASSERT_TRUE(set && other);
    ASSERT_TRUE(all.CreateMarks({part.id}, ""));
    const int mark = all.GetObjectIds(GR_O_MARK, view).front();
    // Commits the preparations, so that the first undo takes back the first command and not what
    // it works on.
    Finish();
    int made = 0;
    // The commands hold the identifiers of the objects made above. They stay usable from one entry
    // to the next because undoing brings deleted objects back under their old identifiers.
    const std::vector<std::pair<const char*, std::function<bool()>>> commands{
        {"circle",
         [&] {
             return all.CreateCircle(view, {0, 0, 0}, {100, 0, 0}) != 0;
         }},
        {"cloud",
         [&] {
             return all.CreateCloud(view, {{0, 0, 0}, {500, 0, 0}, {500, 500, 0}}) != 0;
         }},
        {"angle",
         [&] {
             return all.CreateDimension(view, {{0, 0, 0}, {100, 0, 0}, {0, 100, 0}, {200, 200, 0}}, "angle") != 0;
         }},
        {"add a point",
         [&] {
             Select({set});
             return all.AddDimensionPoint(view, {1500, -150, 0});
         }},
        {"take a point",
         [&] {
             Select({set});
             return all.RemoveDimensionPoint(view, {500, -150, 0}, 0);
         }},
        {"flip", [&] { return all.FlipDimensionSet(set, nullptr); }},
        {"join",
         [&] {
             return all.JoinDimensionSets({set, other}) == set;
         }},
        {"link",
         [&] {
             Select({set, other});
             return all.LinkDimensions();
         }},
        {"dimension anew",
         [&] {
             // This command returns nothing. That it did something is shown by the comparison of
             // the contents further down.
             all.RedimensionDrawing();
             return true;
         }},
        {"move",
         [&] {
             return all.MoveObjects(Objects({line, mark, set}), {0, 0, 0}, view, {50, 70, 0}, view);
         }},
        {"copy",
         [&] {
             return all.CopyObjects(Objects({line, set}), {0, 0, 0}, view, {50, 70, 0}, view);
         }},
        {"copy a view",
         [&] {
             return all.CopyObjects(Objects({all.GetViews().front()}), {0, 0, 0}, 10, {50, 70, 0}, 10);
         }},
        {"mirror",
         [&] {
             Select({line, set});
             return all.MirrorSelected(2, {100, 100, 0}, 30);
         }},
        {"turn views", [&] { return all.RotateViews({all.GetViews().front()}, 90); }},
        {"divide",
         [&] {
             Select({line});
             return all.DivideSelected(3);
         }},
        {"split",
         [&] {
             return all.SplitObject(view, {200, 400, 0});
         }},
        {"trim",
         [&] {
             return all.TrimObject(line, {900, 400, 0}, {wall});
         }},
        {"hide", [&] { return all.HideInDrawing(Objects({part.id})); }},
        {"delete",
         [&] {
             return all.DeleteObjects(Objects({mark, set, line}));
         }},
        {"detail",
         [&] {
             const auto detail = all.GetDetailMark(0, view);
             detail->SetBoxBoundary({400, -150, 0}, {800, 150, 0});
             grclaView_c fresh;
             // Two calls that the user sees as one action. Finish() runs once after both, so a
             // single undo removes the view and its mark.
             return all.CreateDetailView({50, 50, 0}, fresh, *detail) && all.InsertDetailMark(*detail, fresh.GetWorld());
         }},
        {"up", [&] { return all.AddNamedView("up", drawing, nullptr, nullptr, 1, 0, nullptr, made) && made; }},
    };
    for (const auto& [name, run] : commands) {
        SCOPED_TRACE(name);
        const auto before = Content();
        EXPECT_TRUE(run());
        Finish();
        const auto after = Content();
        // Without a difference the checks of undoing would pass for a command that does nothing.
        EXPECT_NE(before, after);
        EXPECT_EQ(Store().Journal().Step(0), 0);
        EXPECT_EQ(Content(), before);
        EXPECT_EQ(Store().Journal().Step(1), 0);
        EXPECT_EQ(Content(), after);
        // Leaves the drawing as the next command expects it; the redo just checked had put the
        // change back.
        Store().Journal().Step(0);
    }
}

TEST_F(Commands, CutLinesWhereOthersCross) {
    // The upright crosses at x = 300 and the circle, of radius 100 around 700, at x = 600 and 800.
    // The pick at 450 lies between 300 and 600, so that stretch goes: the line keeps 0 to 300 and
    // a new one starts at 600.
    const int line = AddLine(view, {0, 0, 0}, {1000, 0, 0}), left = AddLine(view, {300, -10, 0}, {300, 10, 0});
    const int circle = all.CreateCircle(view, {700, 0, 0}, {800, 0, 0});
    ASSERT_TRUE(all.TrimObject(line, {450, 5, 0}, {left, circle}));  // between the line and the circle
    EXPECT_EQ(Points(line), (std::vector<Vector_c>{{0, 0, 0}, {300, 0, 0}}));
    const int rest = all.GetObjectIds(GR_O_GRAPHIC_OBJECT).back();
    EXPECT_TRUE(near(Points(rest)[0], {600, 0, 0})) << "the other piece begins at the circle";

    // The remaining line runs along the diameter and cuts the circle at 600 and 800. The half with
    // the pick is removed, so the arc that stays has its middle at the bottom, (700, -100).
    ASSERT_TRUE(all.TrimObject(circle, {700, 90, 0}, {rest}));  // its upper half
    const auto arc = all.GetArc(circle);
    ASSERT_TRUE(arc);
    Vector_c from, middle, to;
    arc->GetArcPoints(from, middle, to);
    EXPECT_TRUE(near(middle, {700, -100, 0}));
    EXPECT_FALSE(all.TrimObject(left, {300, 5, 0}, {circle})) << "nothing crosses it";

    Select({line});
    drGraphic_s whole;
    ASSERT_TRUE(all.ReadRecord(line, whole));
    whole.arrow.position = 2;  // at its end
    // The line is 300 long by now, so dividing by three gives pieces of 100. It keeps its
    // identifier for the first piece, and the two newest objects are the others.
    ASSERT_TRUE(all.WriteRecord(whole) && all.DivideSelected(3));
    EXPECT_TRUE(near(Points(line)[1], {100, 0, 0}));
    const Ids_t lines = all.GetObjectIds(GR_O_GRAPHIC_OBJECT);
    // Dividing must not copy the arrow to the pieces: it belongs to the old end, which is now the
    // end of the last one.
    for (const auto& [id, arrow] : {std::pair(line, 0), {lines[lines.size() - 2], 0}, {lines.back(), 2}}) {
        ASSERT_TRUE(all.ReadRecord(id, whole));
        EXPECT_EQ(whole.arrow.position, arrow) << "no arrow stands at a cut";
    }
}

TEST_F(Commands, ArcsLieOnTheSheetHoweverDeepTheirPicksAre) {
    // The picks differ in depth by thousands, but the arc has to lie at z = 0. In the second call
    // the ends differ in depth alone, so they are one point on the sheet and no arc is made.
    const auto arc = all.GetArc(all.CreateArc(view, {100, 0, -5000}, {0, 100, 70}, {0, 0, 0}));
    ASSERT_TRUE(arc);
    Vector_c from, middle, to;
    arc->GetArcPoints(from, middle, to);
    EXPECT_TRUE(near(from, {100, 0, 0}) && near(to, {0, 100, 0}));
    EXPECT_FALSE(all.CreateArc(view, {100, 0, 0}, {100, 0, -5000}, {0, 0, 0})) << "its ends meet";
}

TEST_F(Commands, SectionsShowWhatLiesBetweenTheirTwoDepths) {
    // Two parallel beams on either side of the section line at x = 1500. The depths reach from
    // 1500 to 2500, which takes in the beam at 2000 and leaves out the one at 1000.
    const int first = Beam({1000, 400, 0}, {1000, 2000, 0}), second = Beam({2000, 400, 0}, {2000, 2000, 0});
    grclaView_c plan;  // of the whole model
    plan.Fields().box.min = {-100, -500, -500};
    plan.Fields().box.max = {3500, 2500, 500};
    plan.Fields().view_type = GR_V_MODEL;
    ASSERT_TRUE(plan.Insert());
    const auto mark = all.GetSectionMark(0, plan.GetWorld());
    mark->SetSectionStart({1500, 2000, 0});
    mark->SetSectionEnd({1500, 300, 0});  // downwards: one looks to the right
    grclaView_c section;
    drBox_s depth;
    depth.min = {1500, 0, 0};
    depth.max = {2500, 0, 0};
    section.SetExtrema(depth);
    ASSERT_TRUE(all.InsertSectionView(section, *mark));
    EXPECT_TRUE(all.GetDrawingObjectOf(second, section.GetWorld()));
    EXPECT_FALSE(all.GetDrawingObjectOf(first, section.GetWorld())) << "it lies behind the one who looks";
    EXPECT_EQ(mark->GetLabelText(), "A");
    EXPECT_EQ(all.GetObjectById(mark->GetId())->GetViewId(), plan.GetWorld());

    drPart_s shown;
    ASSERT_TRUE(all.ReadPartRecord(second, section.GetWorld(), shown));
    const drBox_s box = section.GetExtrema();
    // The beam shown runs from y = 400 to 2000, which makes 1600. The section line itself is 1700
    // long, so the box has been fitted to the content, and it lies evenly about the origin.
    EXPECT_NEAR(box.max.x - box.min.x, 1600, 2) << "as wide as what it shows";
    EXPECT_NEAR(box.max.x + box.min.x, 0, 1e-6) << "around its origin";

    // A middle point off the straight line between start and end bends the section, and the view
    // made from it is marked as curved.
    const auto curved = all.GetSectionMark(0, plan.GetWorld());
    curved->SetSectionStart({0, 0, 0});
    curved->SetSectionMiddle({500, 100, 0});
    curved->SetSectionEnd({1000, 0, 0});
    grclaView_c flat;
    ASSERT_TRUE(all.InsertSectionView(flat, *curved));
    EXPECT_TRUE(flat.IsCurved());
    EXPECT_FALSE(all.InsertSectionView(flat, *all.GetSectionMark(0, flat.GetWorld()))) << "no section of a curved one";
}

TEST_F(Commands, DetailsFollowWhatIsChangedInTheirDrawing) {
    drDrawing_s settings = drawings::state().current->Properties();
    settings.detail.aIndexText = "3";
    ASSERT_TRUE(all.ModifyDrawing(settings, 0));
    const auto detail = all.GetDetailMark(0, view);
    detail->SetBoxBoundary({400, -150, 0}, {800, 150, 0});
    // Gives the mark a colour of its own, to be told apart later from settings that it took from
    // the drawing.
    detail->SetColour(160);
    grclaView_c made, area;
    ASSERT_TRUE(all.CreateViewFromArea({}, area, *detail)) << "which has no mark, and so no number";
    ASSERT_TRUE(all.CreateDetailView({50, 50, 0}, made, *detail) && all.InsertDetailMark(*detail, made.GetWorld()));

    // Changes the drawing's settings after the mark exists. The mark and the label of its view
    // have to take over what changed, while the colour, which differs from the settings but wasn't
    // changed there, has to stay.
    settings.detail.LineType = 5;
    settings.detail.label.symbol_size = 7;
    ASSERT_TRUE(all.ModifyDrawing(settings, 0));
    drDetailMark_s mark;
    ASSERT_TRUE(all.ReadRecord(detail->GetId(), mark));
    EXPECT_EQ(mark.text, "3");
    EXPECT_EQ(mark.LineType, 5);
    EXPECT_EQ(mark.SymbolColor, 160) << "its own, and nobody changed that";
    drView_s detailView;
    ASSERT_TRUE(all.ReadRecord(all.GetViews().back(), detailView));
    EXPECT_EQ(detailView.label.value.symbol_size, 7);
}

TEST_F(Commands, AViewMovesToAnotherDrawingWithAllThatStandsInIt) {
    const int line = AddLine(view, {0, 400, 0}, {1000, 400, 0});
    ASSERT_TRUE(line);
    const size_t objects = all.GetObjectIds(0, view).size();
    const int target = Draw("G   [1]", [] {});
    ASSERT_TRUE(target);
    ASSERT_EQ(all.GetActiveDrawingId(), drawing);
    drView_s moved;
    all.ReadRecord(all.GetIdentifierOfWorld(view), moved);
    // Starts as true so that the check below proves that a successful move clears it.
    bool stop = true;
    EXPECT_FALSE(all.MoveViewToDrawing(moved, drawing, stop)) << "it is there already";
    ASSERT_TRUE(all.MoveViewToDrawing(moved, target, stop));
    EXPECT_FALSE(stop);
    // The view gets into the other drawing when this one is saved, not at the move itself. Saving
    // must also leave this drawing as the active one.
    ASSERT_TRUE(all.SaveDrawing(drawing));
    EXPECT_EQ(all.GetActiveDrawingId(), drawing);
    const auto links = all.GetDrawingLinks(target, 1);
    ASSERT_EQ(links.size(), 1u);
    EXPECT_EQ(links[0].source, drawing);

    ASSERT_TRUE(all.OpenDrawing(target, 4));
    const Ids_t views = all.GetViews();
    ASSERT_EQ(views.size(), 1u);
    const int world = all.GetWorldOfView(views[0]);
    EXPECT_EQ(all.GetObjectIds(0, world).size(), objects);
    EXPECT_TRUE(all.GetDrawingObjectOf(beam, world));
    // Dimensions refer to their set by identifier, so these references have to lead to the sets in
    // the new drawing.
    for (const int id : all.GetObjectIds(GR_O_DIMENSION, world)) EXPECT_EQ(all.GetObjectType(all.GetDimensionSetOf(id)), GR_O_DIM_SET);
    all.CloseBackgroundDrawing();
}

TEST_F(Commands, ALinkLeadsToItsDrawingWhateverThatIsCalled) {
    // The names are looked up when the links are set: the first two both mean the second drawing,
    // the last one means none.
    const int first = Draw("G   [2]", [] {}), second = Draw("G   [3]", [] {});
    Ids_t links;
    for (const char* name : {"G   [3]", "3", "a page that isn't there"}) {  // the key, the mark as users type it
        drForeignObject_s link;
        link.file_type = 4;
        link.identifier = name;
        links.push_back(all.CreateCircle(view, {0, 900, 0}, {100, 900, 0}));
        ASSERT_TRUE(all.SetForeignObject(links.back(), link));
    }
    const auto names = [&] {
        std::vector<std::string> names;
        for (const int id : links)
            if (drForeignObject_s link; all.GetForeignObject(id, link)) names.push_back(link.identifier);
        return names;
    };
    EXPECT_EQ(names(), (std::vector<std::string>{"G   [3]", "3", "a page that isn't there"}));
    // The first drawing gives up [2] before the second takes it, and then a new drawing gets the
    // old name [3]. Links that went by name would now lead to that one; those bound to the drawing
    // tell [2], and the one without a drawing keeps its text.
    all.ReRegisterDrawing(first, "G   [1]", drawings::KIND_GENERAL);
    all.ReRegisterDrawing(second, "G   [2]", drawings::KIND_GENERAL);
    Draw("G   [3]", [] {});
    EXPECT_EQ(names(), (std::vector<std::string>{"G   [2]", "G   [2]", "a page that isn't there"}));
}

TEST_F(Commands, ALockedDrawingGetsNoViewAndAnIssuedOneSaysThatItIsChanged) {
    const int target = Draw("G   [1]", [] {}), id = all.GetIdentifierOfWorld(view);
    const auto views = [&] {
        EXPECT_TRUE(all.OpenDrawing(target, 3));
        const size_t count = all.GetViews().size();
        all.CloseBackgroundDrawing();
        return count;
    };
    // The view is deleted here just when the move has been accepted, so a refusal leaves it where
    // it was. stop tells the caller whether to give up.
    const auto move = [&](bool& stop) {
        drView_s record;
        return all.ReadRecord(id, record) && all.MoveViewToDrawing(record, target, stop) && all.DeleteObjectById(id);
    };
    bool stop = false;
    all.SetDrawingIssued(target, true);
    all.SetDrawingLocks(target, 1);
    EXPECT_FALSE(move(stop));
    EXPECT_TRUE(stop);
    all.SetDrawingLocks(target, 0);
    Finish();
    ASSERT_TRUE(move(stop));
    Finish();
    // The move was accepted while the target was open to changes, so the lock is met only at the
    // save. The target then gets neither the view nor the sign that it was changed after its
    // issue.
    all.SetDrawingLocks(target, 1);  // before this one is saved: the view comes back
    all.SaveDrawing(drawing);
    EXPECT_EQ(views(), 0u);
    EXPECT_FALSE(all.GetDrawingStatus(target) & drawings::STATUS_CHANGED_AFTER_ISSUE);
    all.SetDrawingLocks(target, 0);
    // The view that came back is looked up again, as the newest one, instead of trusting the old
    // identifier.
    const Ids_t back = all.GetViews();
    drView_s record;
    ASSERT_TRUE(all.ReadRecord(back.back(), record) && all.MoveViewToDrawing(record, target, stop) && all.DeleteObjectById(record.id));
    Finish();
    ASSERT_TRUE(all.SaveDrawing(drawing));
    EXPECT_EQ(views(), 1u);
    db_drawing_c_tag entry;
    ASSERT_TRUE(all.ReadDrawingEntry(target, entry));
    EXPECT_TRUE(entry.issue & drawings::STATUS_CHANGED_AFTER_ISSUE);
}

TEST_F(Commands, AMovedViewStandsInOneDrawingWhateverIsUndone) {
    const int target = Draw("G   [1]", [] {}), id = all.GetIdentifierOfWorld(view);
    // Counts the views as they were last saved, by opening the drawing in the background. Changes
    // in the editor that aren't saved yet don't show here.
    const auto stored = [&](int of) {
        EXPECT_TRUE(all.OpenDrawing(of, 3));
        const size_t views = all.GetViews().size();
        all.CloseBackgroundDrawing();
        return views;
    };
    const size_t before = stored(drawing);
    const auto move = [&] {
        drView_s record;
        bool stop = false;
        return all.ReadRecord(id, record) && all.MoveViewToDrawing(record, target, stop) && all.DeleteObjectById(id);
    };
    Finish();
    ASSERT_TRUE(move());
    Finish();
    enum Step_e { NONE = -1, UNDO, REDO };
    // The states alternate, so before each save the target still holds the opposite of what is
    // expected after it. The journal goes on across the saves: undoing a move that has been saved
    // has to take the view out of the target again at the next save.
    for (const auto& [step, isMoved] : {std::pair(NONE, 1u), {UNDO, 0u}, {REDO, 1u}, {UNDO, 0u}}) {
        if (step != NONE) {
            EXPECT_EQ(Store().Journal().Step(step), 0);
        }
        EXPECT_NE(stored(target), isMoved) << "before it is saved";
        ASSERT_TRUE(all.SaveDrawing(drawing));
        EXPECT_EQ(stored(drawing), before - isMoved);
        EXPECT_EQ(stored(target), isMoved);
        EXPECT_EQ(all.GetDrawingLinks(target, 1).size(), isMoved);
    }
    // The last round undid the move, so the view is here again. Closing without saving drops the
    // new move, and both drawings stay as they are stored.
    ASSERT_TRUE(move());
    ASSERT_TRUE(all.CloseDrawing("no"));
    EXPECT_EQ(stored(drawing), before);
    EXPECT_EQ(stored(target), 0u);

    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    ASSERT_TRUE(move());
    // The target disappears between the move and the save. The view must then stay in this
    // drawing, or it would be lost.
    ASSERT_TRUE(all.DeleteDrawing(target));
    ASSERT_TRUE(all.CloseDrawing("save"));
    EXPECT_EQ(stored(drawing), before) << "it had nowhere to go";
}

TEST_F(Commands, TheLabelOfAMovedDetailSaysWhatItsMarkSays) {  // also of two that are called alike
    std::vector<int> marks;
    const int target = Draw("G   [1]", [] {});
    for (const double x : {400.0, 1400.0}) {
        const auto mark = all.GetDetailMark(0, view);
        mark->SetBoxBoundary({x, -150, 0}, {x + 400, 150, 0});
        grclaView_c made;
        ASSERT_TRUE(all.CreateDetailView({x / 10, 50, 0}, made, *mark));
        drView_s record = made.GetRecord();
        // Both views get the same name, so a label can be matched to its mark by identifier but
        // not by name.
        record.name = "like the other";
        made.SetRecord(record);
        made.Modify();
        ASSERT_TRUE(all.InsertDetailMark(*mark, made.GetWorld()));
        bool stop = false;
        ASSERT_TRUE(all.MoveViewToDrawing(record, target, stop));
        marks.push_back(mark->GetId());
    }
    const auto say = [&](int id, const char* text) {
        const auto mark = all.GetDetailMark(id);
        int& content = mark->Fields().label.tags[0].content;
        // content is the number of a stored text and not the text itself, so the number that
        // StoreText returns has to be written back.
        content = all.StoreText(content, text);
        EXPECT_TRUE(mark->Modify());
        Finish();
    };
    const auto labels = [&] {  // as the other drawing is stored
        EXPECT_TRUE(all.OpenDrawing(target, 3));
        std::string told;
        for (const int id : all.GetViews())
            if (drView_s moved; all.ReadRecord(id, moved)) told += all.GetStoredText(moved.label.value.tags[0].content) + '|';
        all.CloseBackgroundDrawing();
        return told;
    };
    // Keeps the preparations out of the steps that are undone at the end; each say() then makes a
    // step of its own.
    Finish();
    say(marks[1], "first");
    ASSERT_TRUE(all.SaveDrawing(drawing));
    EXPECT_EQ(labels(), "|first|") << "it changed before the view arrived";
    say(marks[0], "second");
    EXPECT_EQ(labels(), "|first|") << "the user may still take it back";
    ASSERT_TRUE(all.SaveDrawing(drawing));
    EXPECT_EQ(labels(), "second|first|");
    // One step back empties the label of the first view, two steps back empty both. Each reaches
    // the other drawing with the save that follows it.
    for (const char* undone : {"|first|", "||"}) {
        ASSERT_EQ(Store().Journal().Step(0), 0);
        ASSERT_TRUE(all.SaveDrawing(drawing));
        EXPECT_EQ(labels(), undone);
    }
}

TEST_F(Commands, OnlyRunningDimensionsHaveAZeroPoint) {
    const int set = all.CreateDimension(view, {{0, -150, 0}, {500, -150, 0}, {3000, -150, 0}, {0, -900, 0}}, "x");
    const auto values = [&] {
        std::vector<double> found;
        for (const int id : all.GetMembers(set))
            if (drDimension_s d; all.ReadRecord(id, d)) found.push_back(d.points[1].x - d.points[0].x);
        return found;
    };
    Select({set});
    // In a chain each dimension starts where the last one ended, 500 and then 2500, so there is no
    // common zero to move. The refusal must leave these values alone.
    EXPECT_FALSE(all.SetDimensionZeroPoint(view, {3000, -150, 0}));
    EXPECT_EQ(values(), (std::vector<double>{500, 2500}));
    for (const int id : all.GetMembers(set))
        if (drDimension_s d; all.ReadRecord(id, d)) {
            d.sub_type = 2;
            all.WriteRecord(d);
        }
    EXPECT_TRUE(all.SetDimensionZeroPoint(view, {3000, -150, 0}));
    // Running dimensions share their first point. With the zero at 3000 the others lie at 0 - 3000
    // = -3000 and 500 - 3000 = -2500.
    EXPECT_EQ(values(), (std::vector<double>{-3000, -2500}));
}

TEST_F(Commands, AChainThatTheUserChangesGoesOnFollowingItsParts) {
    int set = 0;  // across the beam, from edge to edge
    drDimension_s d;
    for (const int id : all.GetObjectIds(GR_O_DIMENSION))
        if (all.ReadRecord(id, d) && d.bases[0].word == drawings::LOWER_EDGE) set = d.set;
    ASSERT_TRUE(set);
    // Gives the beam another profile in the model, lets the drawing follow and adds up the chain.
    // Measuring square to the stored direction keeps the sum right when the view has been turned.
    const auto heightAs = [&](const char* profile) {  // what the chain comes to
        db_part_s part = *model::store::Db(1).Get<db_part_s>(beam);
        part.profile = profile;
        EXPECT_TRUE(model::store::Db(1).Update(part));
        drawings::followModel();
        double sum = 0;
        for (const int id : all.GetMembers(set))
            if (all.ReadRecord(id, d)) sum += std::abs(geometry::Dot(d.points[1] - d.points[0], {d.direction.y, -d.direction.x, 0}));
        return sum;
    };
    Select({set});
    // Adding a point and taking the same one away rebuilds the chain by hand. Its ends must still
    // be tied to the edges of the beam afterwards, or the height wouldn't follow the profile.
    ASSERT_TRUE(all.AddDimensionPoint(view, {500, 100, 0}));
    EXPECT_EQ(all.GetMembers(set).size(), 3u);
    ASSERT_TRUE(all.RemoveDimensionPoint(view, {500, 100, 0}, 0));
    EXPECT_NEAR(heightAs("IPE400"), 400, 0.01);
    for (const double degrees : {180, 90}) {
        ASSERT_TRUE(all.RotateViews({all.GetViews().front()}, degrees));
        // The heights change with each call, from 400 to 300 and back, so a chain that stopped
        // following can't pass by standing still. The turns add up: 180 degrees first, then 270.
        EXPECT_NEAR(heightAs("IPE300"), 300, 0.01) << degrees;
        EXPECT_NEAR(heightAs("IPE400"), 400, 0.01) << degrees;
    }
}

TEST_F(Commands, AnotherBeamGetsADrawingAfterThePattern) {
    const auto text = all.GetText(0, view);
    text->SetText("Paint it red");
    text->SetPosition({100, 600, 0});
    ASSERT_TRUE(text->Insert());
    ASSERT_TRUE(all.CreateMarks({part.id}, ""));
    // The pattern has to be saved and closed before it is cloned, as its text was added after it
    // was opened. The new beams are numbered before they get drawings.
    ASSERT_TRUE(all.CloseDrawing("save"));
    const int bare = Beam({0, 5000, 0}, {0, 7000, 0}), drilled = Beam({0, 0, 3000}, {3600, 0, 3000});
    ASSERT_TRUE(Bolts({drilled}, {700, 50, 3000}, {1200, 50, 3000}, "300"));
    Number();
    const auto cloner = all.GetCloner("drawing_cloning.log");
    DrawingCloningOptions options;
    options.texts = 1;
    options.otherMarks = 0;
    EXPECT_EQ(cloner->CloneForObjects(options, {beam, drilled, bare}, 1, drawing, nullptr), 2) << "the pattern itself is left alone";
    EXPECT_FALSE(cloner->NeedsNumbering());
    EXPECT_EQ(all.GetActiveDrawingId(), 0);

    // Leaves the drawing open, because Values() below reads the same one; hence the
    // CloseDrawing("no") after each pair of checks. Marks must be missing, as otherMarks is 0.
    const auto texts = [&](int of) {
        std::vector<std::string> found;
        EXPECT_TRUE(all.OpenDrawing(all.GetDrawingOfObject(of), 0));
        for (const int id : all.GetObjectIds(GR_O_TEXT)) found.push_back(all.GetText(id)->GetText());
        EXPECT_TRUE(all.GetObjectIds(GR_O_MARK).empty());
        return found;
    };
    EXPECT_EQ(texts(drilled), std::vector<std::string>{"Paint it red"});
    // The clone is measured on its own beam: 700 + 300 + 2600 = 3600 along it and 100 + 200 = 300
    // across. Its view has the same world as that of the pattern, so view still fits.
    EXPECT_EQ(Values(view), (std::vector<double>{100, 200, 300, 300, 700, 2600, 3600}));
    all.CloseDrawing("no");
    EXPECT_EQ(texts(bare), std::vector<std::string>{"Paint it red"});
    EXPECT_EQ(Values(view), (std::vector<double>{300, 2000})) << "nothing stands for the bolts";
    all.CloseDrawing("no");

    // Filled directly, since these are parts of the model and no drawing is open in which Select()
    // could look up their types.
    application.selected = {{beam, 0, GR_K_PART}, {bare, 0, GR_K_PART}};
    ASSERT_EQ(all.CreateMultiDrawing(nullptr)->Fill("by_parts"), 1);
    const int multi = all.FindDrawing("M   [1]");
    ASSERT_TRUE(multi);
    EXPECT_EQ(all.GetRelatedDrawings(multi).size(), 2u);
    EXPECT_EQ(all.GetModelObjects(multi), (Ids_t{beam, bare}));
}
