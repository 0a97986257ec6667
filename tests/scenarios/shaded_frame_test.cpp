/*
 * Compares pictures of rendered views before and after changes to the model, to see that the views
 * follow commits, undo, profile updates and the analysis model. The tests build parts with Part or
 * Frame, commit, and count the pixels in which a new ViewPicture differs from an earlier one. The
 * camera has to stay the same between two compared pictures, or the difference would tell of the
 * camera instead of the model.
 */
#include <gtest/gtest.h>

#include "base/model_library.h"
#include "catalogs/profiles/catalog_files.h"
#include "corpa/objects/rules.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "indexa/profile_manager.h"
#include "shell/lifecycle/undo_redo.h"
#include "shell/startup/appl_script.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/dgl/object_highlight.h"
#include "view/scene/scene_tables.h"

// The frame of the demonstration, seen in rendered views while it changes.

namespace {

class ShadedFrame : public testing::Test {
protected:
    ShadedFrame() { system.NewModel(); }

    // Ends at equal height make a beam, others a column. A column stands at a and takes just the
    // height from b, so the x and y of b have no effect on it.
    static int Part(const char* profile, const char* colour, const Vector_c& a, const Vector_c& b) {
        db_part_s part;
        part.profile = profile;
        part.group = colour;
        part.material = "S235JR";
        if (a.z == b.z) {
            part.place.rotation = 1;
            part.place.depth = 2;  // upright, below its line
        }
        return a.z == b.z ? models().CreateBeam(part, a, b) : models().CreateColumn(part, a, {0, 0, 1}, a.z, b.z);
    }
    // Three lines with two columns and a girder each make 9 parts, and the four beams between the
    // lines make 13. The first id belongs to the column at 0, 0.
    static Ids_t Frame() {
        for (const double y : {0, 6000, 12000}) {
            for (const double x : {0, 7200}) Part("HEA240", "7", {x, y, 0}, {x, y, 3600});
            Part("IPE400", "3", {0, y, 3600}, {7200, y, 3600});
        }
        for (const double y : {0, 6000})
            for (const double x : {0, 7200}) Part("IPE200", "4", {x, y, 3600}, {x, y + 6000, 3600});
        models().CommitChanges();
        return productmodel::Structural().ObjectIds(DB_PART);
    }
    // Comparing two of these maps shows which parts were built anew, since a rebuilt part gets
    // another object. Rows without a positive id belong to no part and are skipped.
    static std::map<int, int> Compiled() {  // the kit's object of each part
        std::map<int, int> objects;
        glSelectLayerRow(GL_LAYER_OBJECTS, 0)->objects.Each([&](int glId, const ObjectRow& row) {
            if (row.Id > 0) objects[row.Id] = glId;
        });
        return objects;
    }

    System system;
};

}  // namespace

TEST_F(ShadedFrame, AllPartsAreSeenAndFollowEachChangeAndItsUndo) {
    const int early = openShadedView();
    const Ids_t parts = Frame();
    ASSERT_EQ(parts.size(), 13u);
    const std::map<int, int> built = Compiled();
    const int late = openShadedView();
    EXPECT_EQ(Compiled(), built) << "the second view shares what the first has built";
    for (const int view : {early, late}) {
        lookAt(view, {3600, 6000, 1800}, {1, 2, -1}, 30);
        for (const int part : parts) EXPECT_TRUE(dglIsObjectShown(part, 0, 4, view)) << part << " in " << view;
    }
    const ViewPicture whole(late);

    models().MoveObjects({parts[0]}, {-1500, 0, 0});
    models().CommitChanges();
    EXPECT_GT(ViewPicture(late).From(whole).pixels, 1000);
    // Moving one column must rebuild that column alone; the other twelve keep their objects.
    EXPECT_EQ(std::ranges::count_if(Compiled(), [&](const auto& now) { return built.at(now.first) != now.second; }), 1);
    cmdPerformUndo();
    EXPECT_EQ(ViewPicture(late).From(whole).pixels, 0);

    for (const int part : parts) {
        const ViewPicture before(early);
        models().DeleteObject(part);
        models().CommitChanges();
        EXPECT_GT(ViewPicture(early).From(before).pixels, 300) << part << " was to be seen";
    }
    EXPECT_TRUE(Compiled().empty());
    // Each deletion was committed by itself, so it takes as many steps of undo as there are parts.
    for (size_t i = 0; i < parts.size(); ++i) cmdPerformUndo();
    EXPECT_LT(ViewPicture(late).From(whole).pixels, 40) << "but for which of two faces in one plane wins";
}

TEST_F(ShadedFrame, AColumnFromAboveIsItsSection) {
    const int view = openShadedView();
    lookAt(view, {1000, 2000, 0}, {0, 0, -1}, 1);
    const ViewPicture empty(view);
    Part("HEA240", "2", {1000, 2000, 0}, {1000, 2000, 3600});
    models().CommitChanges();
    // At 1 mm per pixel the differing pixels measure the section directly. Which side lies across
    // the picture is left open, hence the larger and the smaller of the two.
    const auto [area, width, height] = ViewPicture(view).From(empty);
    EXPECT_NEAR(std::max(width, height), 240, 2);
    EXPECT_NEAR(std::min(width, height), 230, 2);
    EXPECT_NEAR(area, 7680 + 650, 700) << "mm² from the steel tables, and half of its outline of 1,370";
}

TEST_F(ShadedFrame, ACorrectedProfileShowsOnPartsThatStandAlready) {
    const int view = openShadedView();
    lookAt(view, {1000, 2000, 0}, {0, 0, -1}, 1);
    const ViewPicture empty(view);
    const int column = Part("HEA240", "2", {1000, 2000, 0}, {1000, 2000, 3600});
    models().CommitChanges();
    const auto height = [&] {
        const auto seen = ViewPicture(view).From(empty);
        return std::max(seen.width, seen.height);
    };
    // Searches with boxes of no size at a distance from the axis, at a height of 1000 within the
    // column. It tries two directions, so the result doesn't depend on how the section is turned.
    const auto reaches = [&](double distance) {
        const geometry::Extrema_c right{{1000 + distance, 2000, 1000}, {1000 + distance, 2000, 1000}},
            behind{{1000, 2000 + distance, 1000}, {1000, 2000 + distance, 1000}};
        return std::ranges::count(models().ObjectsInBox(right), column) + std::ranges::count(models().ObjectsInBox(behind), column) > 0;
    };
    EXPECT_NEAR(height(), 240, 2);
    // At first the section reaches 120 mm from its axis at most along either side, short of 180.
    // With a height of 400 it reaches 200, and the search must find it.
    EXPECT_FALSE(reaches(180));

    catalogs::ProfileManager_i& profiles = *catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    const auto profile = profiles.GetProfileByName("HEA240");
    ASSERT_TRUE(profile && profile->SetNumber("HEIGHT", 1, 400) && profiles.UpdateProfile(*profile));
    // Updating the catalogue comes first; this call then brings the new size to the columns that
    // stand already.
    ASSERT_TRUE(diaUseNewProfiles());
    EXPECT_NEAR(height(), 400, 2);
    EXPECT_TRUE(reaches(180)) << "searches find it where it is now";
}

TEST_F(ShadedFrame, EqualPartsLookAlikeAndEachChangesAlone) {
    const int view = openShadedView();
    const auto at = [](int i) { return Vector_c{5000, 10000. * i, 1000}; };
    const auto picture = [&](int i) {
        lookAt(view, at(i) + Vector_c{1000, 0, 0}, {1, 2, -1}, 5);
        return ViewPicture(view);
    };
    // Each place is photographed while empty, so that seen(i) counts the pixels of beam i alone.
    // The camera aims at the middle of a beam 2000 mm long.
    const ViewPicture empty[] = {picture(0), picture(1), picture(2), picture(3)};
    const auto seen = [&](int i) { return picture(i).From(empty[i]).pixels; };
    const auto add = [&](int i) { return Part("IPE400", "3", at(i), at(i) + Vector_c{2000, 0, 0}); };
    const Ids_t beams = {add(0), add(1), add(2)};
    models().CommitChanges();
    const int whole = seen(0);
    EXPECT_GT(whole, 10000);
    for (const int i : {1, 2}) EXPECT_NEAR(seen(i), whole, 100) << i;

    models().DeleteObject(beams[0]);  // whose shape the others have taken over
    // The record is copied and the copy handed to Update, so the stored one is not changed behind
    // the model's back.
    db_part_s smaller = *model::store::Db().Get<db_part_s>(beams[1]);
    smaller.profile = "IPE200";
    model::objects::Update(smaller);
    add(3);
    models().CommitChanges();
    EXPECT_EQ(seen(0), 0);
    // An IPE200 is half as deep as an IPE400, so at the same length it covers about half the
    // pixels.
    EXPECT_NEAR(seen(1), whole / 2, whole / 10);
    for (const int i : {2, 3}) EXPECT_NEAR(seen(i), whole, 100) << i;
}

TEST_F(ShadedFrame, MembersOfTheAnalysisModelGoWithTheirParts) {
    const Ids_t parts = Frame();
    const auto play = [](const char* line) { EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line; };
    for (const char* line : {"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok", "action UnselectAll"})
        play(line);
    const int view = openShadedView();
    models().MoveObjects(parts, {0, 0, 900});
    models().CommitChanges();
    const ViewPicture followed(view);
    // A redraw draws the members where they belong now. If they had stayed behind when the parts
    // moved, this picture would differ from the one before.
    play("action RedrawViews");
    EXPECT_LT(ViewPicture(view).From(followed).pixels, 100) << "but for the order of lines that lie on each other";
}
