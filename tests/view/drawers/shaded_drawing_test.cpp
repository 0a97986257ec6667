/*
 * Checks what shaded views draw by reading their pixels, the tables of drawn rows and the text of
 * the solid dump. A test starts from a new model, creates and commits its objects, opens one or
 * more views and aims them with lookAt. Many then take a picture before and after some change and
 * count the pixels that differ, which works just for pictures from the same camera.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <set>
#include <sstream>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "catalogs/sketch/sketch_editor.h"
#include "corpa/records/crud.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/views/view_settings.h"
#include "fundora/cancel.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "groups/applied_representation.h"
#include "support/coloured_model.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/dgl/object_highlight.h"
#include "view/dgl/temporary_materials.h"
#include "view/dgl/view_colors.h"
#include "view/drawers/colour_by.h"
#include "view/drawers/draw_solids.h"
#include "view/drawers/solid_dump.h"
#include "view/drawers/visibility_status.h"
#include "view/libio/draw_views.h"
#include "view/scene/materials.h"
#include "view/scene/scene_tables.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"
#include "view/world/view_worlds.h"
#include "view/world/work_planes.h"

namespace {

class Drawers : public testing::Test {
protected:
    Drawers() { system.NewModel(); }
    // The colour mode is no part of the model, so a test that changes it would pass it on to the
    // next one.
    ~Drawers() override { drSetColorByClass(); }

    static db_part_s Record(const char* profile, int colour = 3) {
        db_part_s part;
        part.profile = profile;
        part.group = std::to_string(colour);
        part.material = "S235JR";
        return part;
    }
    static int Beam(const char* profile, const Vector_c& a, const Vector_c& b, int colour = 3) {
        db_part_s part = Record(profile, colour);
        return Committed(models().CreateBeam(part, a, b));
    }
    // The object is created while the argument is evaluated, so the commit in here comes after it
    // and covers it.
    static int Committed(int id) {
        models().CommitChanges();
        return id;
    }
    static bool IsShown(int part, int view) { return dglIsObjectShown(part, 0, 4, view); }
    static void Change(int view, const std::function<void(applView_t&)>& change) {
        applView_t record;
        applGetViewRecord(record, view);
        change(record);
        applUpdateViewRowAndRedraw(record);
    }
    static char Hue(int view) {  // in the middle: 'r', 'g' or 'b', or '-' for a grey
        const auto pixel = ViewPicture(view).Middle();
        const auto [low, high] = std::ranges::minmax_element(pixel);
        // The spread between the strongest and the weakest channel decides: {40, 160, 40} has 120
        // and gives 'g', while {90, 100, 110} has 20 and counts as grey. Of two equal strongest
        // channels the later one wins.
        return *high - *low < 50 ? '-' : "rgb"[high - pixel.begin()];
    }

    System system;
};

std::vector<std::string> linesOfDump() { return tool_read_lines("model.zsol"); }

}  // namespace

TEST_F(Drawers, ColoursGoByClassOrByAnAttribute) {
    for (const auto& [objectClass, colour] : {std::pair{1, 1}, {7, 7}, {9, 59}, {14, 64}, {15, 1}, {0, 2}})
        EXPECT_EQ(drComputeModeColour(0, objectClass), colour) << objectClass;
    optOptions_c::Get().SetBool("QZ_USE_EIGHT_COLORS_IN_MODELING_VIEWS", true);
    EXPECT_EQ(drComputeModeColour(0, 8), 1);
    optOptions_c::Get().SetBool("QZ_USE_EIGHT_COLORS_IN_MODELING_VIEWS", false);

    const int beam = Beam("IPE200", {}, {3000, 0, 0});
    // A match with the wanted value gives colour 3 and a mismatch colour 1. Numbers are compared
    // as numbers with some tolerance: "0x10" equals 16, and 1.0005 passes for 1.0 but 1.002 does
    // not. Texts must agree in case as well.
    const struct {
        model::Value_t has;
        const char* wanted;
        int colour;
    } cases[] = {{16, "0x10", 3},   {1.0005, "1.0", 3}, {1.002, "1.0", 1}, {1.0, "1.5", 1}, {"red", "red", 3},
                 {"red", "Red", 1}, {0, "", 2},         {13, "", 2},       {7.9, "", 59},   {"A", "", 2}};
    for (const auto& [has, wanted, colour] : cases) {
        models().SetAttribute(beam, "PAINT", has);
        drSetColorByUserAttribute("PAINT", wanted);
        EXPECT_EQ(drComputeModeColour(beam, 5), colour) << wanted;
    }
    drSetColorByUserAttribute(nullptr, nullptr);
    EXPECT_EQ(drComputeModeColour(beam, 5), 5);

    optOptions_c::Get().SetString("QZ_VIEW_FAST_BOLT_COLOR", "0.99 0.5");
    // Each share is multiplied by ten and cut, not rounded: 0.99 becomes 9. The missing third
    // number counts as 0.
    EXPECT_EQ(dglReadColorOption("QZ_VIEW_FAST_BOLT_COLOR"), (glColour_t{9, 5, 0}));
    optOptions_c::Get().SetString("QZ_VIEW_FAST_BOLT_COLOR", "");
}

TEST_F(Drawers, APartChangesItsColourWithoutBeingBuiltAgain) {
    const int beam = Beam("PL400*400", {-1000, 0, 0}, {1000, 0, 0}), view = openShadedView();
    lookAt(view, {}, {0.2, 1, -0.1}, 5);
    const int compiled = glSelectObjectRow(*glSelectLayerRow(GL_LAYER_OBJECTS, 0), beam, 0, 0)->GlId;
    EXPECT_EQ(Hue(view), 'g');

    EXPECT_TRUE(dglSetTemporaryMaterial(beam, 0, 3, 10));
    EXPECT_EQ(Hue(view), 'r');
    EXPECT_TRUE(dglSetTemporaryMaterial(beam, 0, 7, 10));
    EXPECT_EQ(Hue(view), 'b');
    EXPECT_TRUE(dglClearTemporaryMaterial(beam, 0));
    EXPECT_EQ(Hue(view), 'g') << "its own, not the first temporary one";
    EXPECT_FALSE(dglClearTemporaryMaterial(beam, 0));

    // The temporary material is still set while the representation changes, so clearing it must
    // reveal the red of the new one, not the green that it covered at first.
    dglSetTemporaryMaterial(beam, 0, 4, 3);
    diaSetAppliedRepresentation({colourRow("All", 2)}, "");
    io_refresh_all_views(1);
    dglClearTemporaryMaterial(beam, 0);
    EXPECT_EQ(Hue(view), 'r') << "the colours of before are over";

    drSetColorModeCBOB();
    diaClearAppliedRepresentation();  // its rows come first
    io_redraw_model();
    EXPECT_EQ(Hue(view), '-');
    EXPECT_EQ(glSelectObjectRow(*glSelectLayerRow(GL_LAYER_OBJECTS, 0), beam, 0, 0)->GlId, compiled);
}

TEST_F(Drawers, AConstructionLineTellsWhetherItLiesInTheWorkPlane) {
    db_construction_s record;
    record.p = {Vector_c{-3000, 0, 0}, {3000, 0, 0}, {}};
    record.group = 0;  // no colour of its own
    const int line = Committed(models().CreateConstructionLine(record)), view = openShadedView();
    // Looks the row up anew on each call and gives 0 when the line has none in this view, which is
    // why the first result is asserted before others are compared with it.
    const auto material = [&] {
        GlLayerRow* layer = glSelectLayerRow(GL_LAYER_VIEW_OBJECTS, view);
        const ObjectRow* row = layer ? glSelectObjectRow(*layer, line, 0, 0) : nullptr;
        return row ? glGetObjectRowMaterial(*layer, *row) : 0;
    };
    const int inPlane = material();
    ASSERT_TRUE(inPlane);
    ASSERT_TRUE(wrld_set_work_plane_by_points({{0, 0, 500}, {1000, 0, 500}, {0, 1000, 500}}));
    EXPECT_NE(material(), inPlane);
    ASSERT_TRUE(edobStartNewCrossSectionSketch());  // it has a work plane of its own
    EXPECT_EQ(material(), inPlane);
    EXPECT_TRUE(edobCloseCrossSectionEditor() && !edobIsCrossSectionEditorActive());
    EXPECT_NE(material(), inPlane);
    // Closing the sketch has brought back the plane from before, whose origin is the global point
    // that the local zero stands for.
    EXPECT_EQ(geometry::ToGlobal({}), (Vector_c{0, 0, 500}));
    ASSERT_TRUE(wrld_set_work_plane_by_points({{0, 0, 0}, {1000, 0, 0}, {0, 1000, 0}}));
    EXPECT_EQ(material(), inPlane);
}

TEST_F(Drawers, AViewShowsWhatReachesIntoItsDepthHoweverItIsTurned) {
    // Its plane runs from (0, 0) to (1, 1): the corners of this beam's box with the least and the greatest coordinates both lie in it.
    const auto diagonal = [](dia_view1_dialog_t& s) {
        s.plane[1] = {1000, 1000, 0};
        s.plane[2] = {0, 0, 1000};
        s.v1_depth_up = s.v1_depth_down = 500;
        s.work_area_min = {-9000, -9000, -9000};
        s.work_area_max = {9000, 9000, 9000};
    };
    const int early = openShadedView(diagonal);
    // Distances from the plane are (x - y) / √2. The first beam runs from 2121 mm on one side to
    // 3536 mm on the other and so crosses it, though the corners (-1000, 0) and (3000, 4000) of
    // its box both lie 707 mm off on the same side, beyond the depth of 500. The second beam
    // starts in the plane itself.
    const int through = Beam("IPE200", {3000, 0, 0}, {-1000, 4000, 0}), reaching = Beam("IPE200", {2000, 2000, 0}, {6000, 0, 0});
    const int before = Beam("IPE200", {3000, 0, 0}, {6000, 0, 0}), behind = Beam("IPE200", {0, 3000, 0}, {0, 6000, 0});
    // The late view opens under a turned and shifted work plane, which must not turn its own
    // plane; the early view met the beams as changes instead.
    const geometry::SystemScope workPlane(geometry::CoordinateSystem({5, 6, 7}, {0, 1, 0}, {0, 0, 1}));
    const int late = openShadedView(diagonal);
    for (const int view : {early, late}) {
        EXPECT_TRUE(IsShown(through, view) && IsShown(reaching, view)) << view;
        EXPECT_FALSE(IsShown(before, view) || IsShown(behind, view)) << view;
    }

    wrld_set_current_world(early);
    io_redraw_model();
    EXPECT_EQ(wrld_get_current_world(), early);
    EXPECT_EQ(geometry::ToGlobal({}), (Vector_c{5, 6, 7}));
}

TEST_F(Drawers, ClassesAndFormsAreEachViewsOwn) {
    const int beam = Beam("HEA300", {-1000, 0, 0}, {1000, 0, 0}), first = openShadedView(), second = openShadedView();
    for (const int view : {first, second}) lookAt(view, {}, {1, 2, -1}, 5);
    const ViewPicture solid(first);

    Change(first, [](applView_t& view) { view.flags_a &= ~2u; });
    lookAt(first, {}, {1, 2, -1}, 5);
    const ViewPicture empty(first);
    EXPECT_TRUE(!IsShown(beam, first) && IsShown(beam, second));
    EXPECT_FALSE(IsShown(Beam("HEA300", {0, 9000, 0}, {1000, 9000, 0}), first)) << "nor does a change bring one";

    Change(first, [](applView_t& view) {
        view.flags_a |= 2;
        // The two lowest bits are cleared and 0x200 is set to get the form of a line; further down
        // the reverse, with the lowest bit set, brings the solid back to the pixel.
        view.flags_c = (view.flags_c & ~3u) | 0x200;
    });
    lookAt(first, {}, {1, 2, -1}, 5);
    // At 5 mm per pixel the 2000 mm beam is at most 400 pixels long, so a thin line stays between
    // 100 and 900 changed pixels, where a solid would change thousands.
    EXPECT_NEAR(ViewPicture(first).From(empty).pixels, 500, 400) << "a line";
    EXPECT_EQ(ViewPicture(second).From(solid).pixels, 0);

    Change(first, [](applView_t& view) { view.flags_c = (view.flags_c & ~0x200u) | 1; });
    lookAt(first, {}, {1, 2, -1}, 5);
    EXPECT_EQ(ViewPicture(first).From(solid).pixels, 0);
}

TEST_F(Drawers, ACutIsSeenThroughAlsoWhereViewsDrawQuickly) {
    db_part_s plate = Record("PL20"), hole = Record("PL100");
    const int id = Committed(models().CreatePlate(plate, {{-500, -500, 0}, {500, -500, 0}, {500, 500, 0}, {-500, 500, 0}}));
    const int view = openShadedView();
    lookAt(view, {}, {0.1, 0.2, -1}, 3);
    const ViewPicture whole(view);
    const int cut =
        Committed(models().CreatePolygonCut(hole, id, {{-100, -100, 0}, {100, -100, 0}, {100, 100, 0}, {-100, 100, 0}}, 0, 100));
    EXPECT_TRUE(dglIsObjectShown(cut, 0, 64, view));
    for (const int corner : {1, 2, 3, 4}) EXPECT_TRUE(glSelectObjectRow(*glSelectLayerRow(GL_LAYER_OBJECTS, 0), id, corner, 0)) << corner;
    const ViewPicture quick(view);
    // The hole is 200 mm square and a pixel covers 3 mm by 3 mm, so 40000 / 9 gives 4444 pixels.
    // The tolerance leaves room for the outline and the slight slant.
    EXPECT_NEAR(quick.From(whole).pixels, 200 * 200 / 9, 1000) << "with the outline of the cut";
    EXPECT_EQ(drDrawSolidsInView({}, view), 1);
    EXPECT_LT(ViewPicture(view).From(quick).pixels, 500);
}

TEST_F(Drawers, WhatChangesWhileNoViewShowsItIsNotShownAsItWas) {
    const int beam = Beam("PL400*400", {-1000, 0, 0}, {1000, 0, 0});
    wrld_delete_modelling_world(openShadedView());
    wrld_delete_modelling_world(1);
    models().MoveObjects({beam}, {0, 0, 700});
    models().CommitChanges();
    const int view = openShadedView();
    // The move of 700 mm exceeds the 400 mm section, so the old place and the new one do not
    // overlap and the middle pixel tells them apart.
    lookAt(view, {0, 0, 700}, {0, 1, 0}, 5);
    EXPECT_EQ(Hue(view), 'g');
}

TEST_F(Drawers, APartOfAnUnknownProfileIsALine) {
    const int view = openShadedView();
    lookAt(view, {}, {0, 1, 0}, 5);
    const ViewPicture empty(view);
    db_part_s part = *model::store::Db().Get<db_part_s>(Beam("HEA300", {-500, 0, 0}, {500, 0, 0}));
    part.profile = "NO SUCH";
    model::store::Db().Update(part);
    models().CommitChanges();
    const auto line = ViewPicture(view).From(empty);
    EXPECT_NEAR(line.width, 200, 2);
    EXPECT_LE(line.height, 2);
}

TEST_F(Drawers, ConstructionObjectsHaveTheirSizes) {
    const int view = openShadedView();
    lookAt(view, {}, {0, 0, -1}, 10);
    const ViewPicture empty(view);
    db_construction_s line, circle;
    line.p = {{{0, -500, 0}, {0, 500, 0}}};
    line.extension = 1000;
    circle.type = DB_CIRCLE;
    // The first point is the centre and the second sets the radius of 1000, which makes 2000 mm or
    // 200 pixels across. The line is 1000 mm long with 1000 more at either end, which makes 300.
    circle.p = {{{}, {1000, 0, 0}, {500, 500, 0}}};
    Committed(models().CreateConstructionLine(line));
    Committed(models().CreateConstructionCircle(circle));
    const auto drawn = ViewPicture(view).From(empty);
    EXPECT_NEAR(drawn.width, 200, 2);
    EXPECT_NEAR(drawn.height, 300, 7) << "it ends with a gap";
}

TEST_F(Drawers, ACancelledDrawingLeavesAViewThatWorks) {
    const int beam = Beam("HEA300", {}, {1000, 0, 0}), view = openShadedView();
    // Cancel is pressed before the refresh begins, so the refresh ends without the beam; the next
    // one, with the dialog gone, has to bring it back.
    cncl_display_cancel_dialog(0);
    cnclPressForTest();
    io_refresh_view(view, 0);
    cncl_delete_cancel_dialog();
    EXPECT_FALSE(cncl_is_displayed());
    EXPECT_FALSE(IsShown(beam, view));
    io_refresh_view(view, 0);
    EXPECT_TRUE(IsShown(beam, view));
}

TEST_F(Drawers, DrawingOneViewLeavesWhatIsHiddenInAnother) {
    const int first = openShadedView(), second = openShadedView();
    // Object 20 is listed twice but counts once, hence the 2 in the message.
    const drObjectPiece_t hidden[] = {{20, 0}, {20, 0}, {21, 1}};
    drVisibilityStatusObjectsHidden(first, hidden);
    io_refresh_view(second, 0);
    system.TakeLog();
    drVisibilityStatusObjectShown(first, 21, 0);
    drVisibilityStatusObjectShown(first, 20, 0);
    EXPECT_NE(system.TakeLog().find("2 objects are hidden for the time being"), std::string::npos);
}

TEST_F(Drawers, TheSolidDumpHasWholeBlocksOrTellsThatItFailed) {
    const int beam = Beam("HEA240", {100, 200, 300}, {3100, 4200, 300});
    db_surface_s paint;
    paint.thickness = 5;
    paint.kind = 2;
    Committed(models().CreateSurface(paint, beam, {{100, 200, 300}, {400, 600, 300}, {100, 300, 300}}));
    const std::filesystem::path before = std::filesystem::current_path();
    // The dump goes to the current directory, which the whole process shares; it is therefore set
    // back at the end.
    std::filesystem::current_path(system / "");
    glExportSolidDump("write_to_file");
    EXPECT_TRUE(linesOfDump().empty()) << "nothing is selected";
    glExportSolidDump("write_to_file_all");
    const std::vector<std::string> lines = linesOfDump();
    for (const char* word : {"BO", "BS", "ES", "EO"}) EXPECT_EQ(std::ranges::count(lines, word), 2) << word;

    // The corners of the faces lie on the section, mirrored back, or at the end of its vector.
    const auto point = [&](size_t line) {
        Vector_c p;
        std::istringstream(lines.at(line)) >> p.x >> p.y >> p.z;
        return p;
    };
    // After CP come the count, that many points, one more line and then the vector. With 12 points
    // and CP at line s, the points are s + 2 to s + 13 and the vector is s + 15.
    const size_t section = std::ranges::find(lines, "CP") - lines.begin(), count = std::stoul(lines.at(section + 1));
    ASSERT_GE(count, 12u);
    const Vector_c along = point(section + count + 3);
    EXPECT_LT(geometry::Distance(along, {3000, -4000, 0}), 0.01);
    for (size_t line = 0; line < section; ++line) {
        if (lines[line] != "BL") continue;
        // The faces have y with the opposite sign to the section and its vector, so it is negated
        // before the two are compared.
        const Vector_c corner = point(line + 1), mirrored{corner.x, -corner.y, corner.z};
        double nearest = 1e9;
        // Even i takes a section point itself and odd i the same point moved to the far end: i = 5
        // is point 2 plus the vector.
        for (size_t i = 0; i < 2 * count; ++i)
            nearest = std::min(nearest, geometry::Distance(point(section + 2 + i / 2) + along * (i % 2), mirrored));
        EXPECT_LT(nearest, 1) << lines[line + 1];
    }

    std::filesystem::remove("model.zsol");
    std::filesystem::create_directories("model.zsol/in the way");
    glExportSolidDump("_all");
    EXPECT_TRUE(fenestra::drive::Text("Message 1 dialog", "message_text").find("model.zsol could not be written") != std::string::npos);
    std::filesystem::current_path(before);
}

TEST_F(Drawers, InSituConcreteGivesWayToItsPoursAndComesBack) {
    db_part_s part = Record("400*400", 1);
    part.material = "C30/37";
    part.kind = 70;
    part.castUnitType = 1;
    // The halves run from -1000 to 0 and from 0 to 1000, so they meet at x = 0 and belong to one
    // pour.
    for (const double x : {-1000, 0}) {
        db_part_s half = part;
        Committed(models().CreateBeam(half, {x, 0, 0}, {x + 1000, 0, 0}));
    }
    models().UpdatePours(0);
    models().CommitChanges();
    const int view = openShadedView();
    const Ids_t pours = productmodel::Structural().ObjectIds(DB_POUR_OBJECT);
    ASSERT_EQ(pours.size(), 1u);
    const int half = models().GetPourMembers(pours[0]).at(0);
    lookAt(view, {0, -100, 200}, {0, 0.01, -1}, 0.5);
    const ViewPicture joint(view);
    std::set<ViewPicture::Pixel_t> across;
    // Eleven pixels at 0.5 mm each cross the joint, and a set of one colour means that no edge is
    // drawn there.
    for (int x = -5; x <= 5; ++x) across.insert(joint.At(joint.width / 2 + x, joint.height / 2));
    EXPECT_EQ(across.size(), 1u) << "no seam where the halves meet";

    for (const bool showsPours : {true, false}) {
        Change(view, [](applView_t& record) {
            // Both bits are flipped, so the first round shows the pours and hides the halves, and
            // the second round restores the view.
            record.flags_a ^= 1u << 29;
            record.flags_c ^= 1u << 28;
        });
        EXPECT_NE(IsShown(half, view), showsPours);
    }
}

TEST_F(Drawers, APartHasALabelAndNothingIsLeftOfAHiddenOne) {
    const auto opened = [](int labels) {
        const int view = openShadedView([=](dia_view1_dialog_t& settings) {
            settings.sd_profile_text = labels;
            settings.sd_part_centerline = settings.PartReferenceLine = 1;
        });
        lookAt(view, {3500, 3500, 0}, {1, 2, -2}, 4);
        return view;
    };
    const int plain = opened(0), labelled = opened(1);
    const ViewPicture empty(labelled);
    system.Run("acmd_create_polygon_plate", "", {"posc#3000:3000:0;4000:3000:0;4000:4000:0;3000:4000:0"});
    ASSERT_GT(ViewPicture(plain).From(empty).pixels, 10000);
    EXPECT_GT(ViewPicture(labelled).From(ViewPicture(plain)).pixels, 40);

    // The 0 hides the parts, and their labels, centre lines and reference lines have to go with
    // them.
    diaSetAppliedRepresentation({colourRow("All", diaColorByClass, 0)}, "");
    io_refresh_all_views(1);
    EXPECT_EQ(ViewPicture(labelled).From(empty).pixels, 0);
}
