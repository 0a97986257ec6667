/*
 * Checks the symbols that views draw for objects, markers and selections by the size of what
 * changes in a picture. Most tests go through Seen, which sets the camera, takes a picture, runs
 * an action, commits it and returns the difference; lengths divided by the millimetres per pixel
 * give the expected numbers. Change alters the settings of the view and redraws it, and Part and
 * Bar put objects around a common middle. Since actions leave their results in the model, later
 * steps of a test build on earlier ones.
 */
#include "view/dgl/symbols.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "base/model_library.h"
#include "calvix/records.h"
#include "corpa/objects/co_objects.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/rules.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "dialogs/views/view_settings.h"
#include "geometry/vector_math.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/dgl/analysis_markers.h"
#include "view/dgl/handle_symbols.h"
#include "view/dgl/object_highlight.h"
#include "view/dgl/snap_symbols.h"
#include "view/drawers3d/reference_drawer.h"
#include "view/libio/draw_views.h"
#include "view/scene/scene_tables.h"
#include "view/selection/rollover.h"
#include "view/selection/selection_table.h"
#include "view/space/view_state.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"

namespace {

using Seen_t = ViewPicture::Difference_s;
// Lies well inside the work area that the fixture opens, so that figures around it are not cut
// off.
constexpr Vector_c middle{5000, 5000, 2000}, fromAbove{0, 0, -1}, fromFront{0, 1, 0}, oblique{1, 2, -1};

class Symbols : public testing::Test {
protected:
    Symbols() {
        system.NewModel();
        view = openShadedView([](dia_view1_dialog_t& s) {
            s.work_area_min = {-1000, -1000, -1000};
            s.work_area_max = {11000, 11000, 6000};
        });
        // The two masks keep bits 0x4080 and 0x20000000 off. The test of the pours switches the
        // latter on again as 1u << 29.
        Change([](applView_t& record) { record.flags_a = record.flags_b = ~0x4080u & ~0x20000000u; });  // all but grids and pours
    }

    // The whole record is read first, so a change touches only the fields it names. The view is
    // made the current world again afterwards, because later drawing calls rely on that.
    void Change(const std::function<void(applView_t&)>& change) const {
        applView_t record;
        applGetViewRecord(record, view);
        change(record);
        applUpdateViewRowAndRedraw(record);
        wrld_set_current_world(view);
    }
    // The camera is set before the first picture, so only the action can cause a difference. The
    // commit after it lets actions create or delete objects without committing themselves. What
    // was left uncommitted before the call would be counted as well.
    Seen_t Seen(const Vector_c& direction, double millimetresPerPixel, const std::function<void()>& act) const {  // what that changes
        lookAt(view, middle, direction, millimetresPerPixel);
        const ViewPicture before(view);
        act();
        models().CommitChanges();
        return ViewPicture(view).From(before);
    }
    // Both ends are given relative to middle. A part cast in situ differs in its material, its
    // kind and its cast unit type.
    static int Part(const char* profile, const Vector_c& a, const Vector_c& b, bool isInSitu = false) {
        db_part_s part;
        part.profile = profile;
        part.group = "8";
        part.material = isInSitu ? "C30/37" : "S235JR";
        if (isInSitu) {
            part.kind = 70;
            part.castUnitType = 1;
        }
        const int id = models().CreateBeam(part, middle + a, middle + b);
        models().CommitChanges();
        return id;
    }
    // The points come by value because they are shifted to middle here. The insertion is checked
    // with EXPECT_TRUE, since the ASSERT macros cannot be used in a function that returns a value.
    static int Bar(int host, std::vector<Vector_c> points) {
        for (Vector_c& point : points) point += middle;
        coRebar_c bar;
        bar.SetFather(host);
        bar.SetSize("20");
        bar.SetClass(2);
        bar.SetBendingRadii({60});
        bar.SetPolygonCount(1);
        bar.SetPolygon(1, points);
        EXPECT_TRUE(bar.Insert());
        return bar.GetId();
    }

    System system;
    int view = 0;
};

}  // namespace

TEST_F(Symbols, EveryMarkerCanBeReadAndADamagedOneIsACross) {
    const std::string damaged = system / "damaged.dwg";
    std::ofstream(damaged) << "0\nSECTION\n2\nENTI\x01\xff";
    // Empties the log, so that the check after the loop sees only what reading the symbols adds.
    system.TakeLog();
    const auto object = glNewObject(-99, 0, 0, 0, 1, view, GL_LAYER_VIEW_SYMBOLS | GL_LAYER_VIEW_LIBRARY);
    int count = 0;
    Seen(fromFront, 5, [&] {
        // The set sorts the files, which gives each symbol the same place in every run whatever
        // order the folder is listed in.
        for (const auto& entry : std::set<std::filesystem::path>(std::filesystem::directory_iterator(dglGetSymbolPath()), {})) {
            const std::string file = entry.filename();
            if (!file.ends_with(".dwg") || file.starts_with("origo")) continue;
            const bool isBody = file.find("odel") != file.npos || file.starts_with("joint") || file.starts_with("conceptual_joint");
            const double scale = file.starts_with("hittype") || file.find("support") != file.npos ? 3 : 1;
            // Twelve symbols to a row, 250 mm apart, with rows 380 mm apart going down: the one
            // with count 13 stands in the second column of the second row, at x = -1150 and z =
            // 420.
            const Vector_c at = middle + Vector_c(count % 12 * 250 - 1400, 0, 800 - count / 12 * 380);
            ++count;
            EXPECT_TRUE(
                dglAddSymbol(*object, count, isBody ? GL_LAYER_VIEW_LIBRARY : GL_LAYER_VIEW_SYMBOLS, {1, count, file, scale}, {at}));
        }
    });
    // Guards against a folder that is empty or almost so, with which the loop would pass without
    // testing much.
    EXPECT_GT(count, 60);
    EXPECT_EQ(system.TakeLog(), "");

    glDeleteObjectFromWorlds(-99, 0, 0, view);
    // Symbols are named relative to their folder, so a file elsewhere needs a path that leads out
    // of it.
    const std::string file = std::filesystem::relative(damaged, dglGetSymbolPath());
    const Seen_t cross = Seen(fromFront, 5, [&] {
        for (const int variant : {1, 2}) dglAddSymbol(*object, variant, GL_LAYER_VIEW_SYMBOLS, {2, variant, file}, {middle});
    });
    EXPECT_NEAR(cross.width, 32, 2);
    // Two variants of the same damaged file are drawn, but the complaint may appear in the log
    // only once.
    EXPECT_EQ(std::ranges::count(system.TakeLog(), '\n'), 1);
    // A position as far away as 2e11 is refused, whatever the file is like.
    EXPECT_FALSE(dglAddSymbol(*object, 3, GL_LAYER_VIEW_SYMBOLS, {2, 1, file}, {{2e11, 0, 0}}));
}

TEST_F(Symbols, PointsHaveTheSizeThatTheViewAsksFor) {
    // With inModel 0 the size sets pixels, about a tenth of it, whatever the scale; with 1 it is
    // in millimetres, so 100 at 2 mm per pixel gives 50.
    for (const auto& [inModel, size, pixels] : {std::tuple{0, 100, 11}, {0, 200, 21}, {1, 100, 50}, {1, 200, 100}}) {
        Change([&](applView_t& record) {
            record.point_type = inModel;
            record.text_value = size;
        });
        int point = 0;
        EXPECT_NEAR(Seen(fromFront, 2, [&] { point = models().CreatePoint(middle); }).width, pixels, 2) << inModel << ' ' << size;
        EXPECT_GT(Seen(fromFront, 2, [&] { dglHighlightObjectInWorld(point, 0, 3, DGL_SELECTED, view); }).pixels, 20);
        // Deleting must change as wide an area as creating did, which shows that the highlighted
        // point goes as well.
        EXPECT_NEAR(Seen(fromFront, 2, [&] { models().DeleteObject(point); }).width, pixels, 2);
    }
}

TEST_F(Symbols, HandlesSnapMarkersAndSupportsComeAndGo) {
    const int beam = Part("IPE200", {}, {1000, 0, 0});
    lookAt(view, middle, oblique, 5);
    const ViewPicture bare(view);
    EXPECT_NEAR(Seen(oblique, 5, [&] { dglDrawHandle(beam, 1, 4, false, middle, 6); }).width, 10, 1);
    EXPECT_NEAR(Seen(oblique, 5, [&] { dglDrawHandle(beam, 1, 4, true, middle, 6); }).width, 10, 1);
    EXPECT_EQ(dglEraseHandle(beam, 1, 4), 1) << "the second took the place of the first";
    // The last pair is a hit for which no symbol is drawn.
    for (const auto& [hit, pixels] : {std::pair{0x1020, 14}, {0x1028, 23}, {0x1, 18}, {0x20, 0}}) {
        EXPECT_NEAR(Seen(oblique, 5, [&] { dglDrawSnapSymbol(hit, middle, nullptr, view); }).width, pixels, 2) << hit;
        // Cleared before the next round, whose first picture would otherwise still show this
        // symbol.
        dglClearSnapSymbol(view);
    }
    int counter = 0;
    EXPECT_NEAR(Seen(fromFront, 5, [&] { dglDrawBarSupports(middle, middle + Vector_c{900, 0, 0}, 2, 2, counter); }).width, 100 + 10, 2);
    dglRemoveAnalysisMarkers();
    lookAt(view, middle, oblique, 5);
    // The earlier camera is set again, so that any handle, snap symbol or support left over would
    // show as a difference.
    EXPECT_EQ(ViewPicture(view).From(bare).pixels, 0);
}

TEST_F(Symbols, BoltsAndHolesInEachForm) {
    db_part_s plate;
    plate.profile = "PL20";
    plate.group = "8";
    plate.material = "S235JR";
    models().CreatePlate(plate, {middle + Vector_c{-200, -200, 0}, middle + Vector_c{200, -200, 0}, middle + Vector_c{0, 200, 0}});
    models().CommitChanges();
    const struct {
        unsigned forms;
        int slotType, width, height;
    } cases[] = {{0x14, 0, 22 + 40, 22 + 10}, {0x14, 1, 62, 62}, {0x44, 0, 62, 32}, {0x44, 1, 62, 62}};
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 20;
    bolts.hole = 22;
    bolts.cutLength = 100;
    bolts.positions = {{}};
    // At 1 mm per pixel a slotted hole measures its diameter plus the slot: 22 + 40 = 62 by 22 +
    // 10 = 32. With slotType 1 it takes 62 both ways.
    for (const auto& [forms, slotType, width, height] : cases) {
        Change([&](applView_t& record) {
            record.flags_c = (record.flags_c & ~0x7Cu) | forms;
            // Assigned from right to left: the bit is cleared in flags_a, and the result then
            // replaces all of flags_b.
            record.flags_b = record.flags_a &= ~2u;
        });
        // A fresh copy for each case, so that bolts stays without slots for the checks after the
        // loop.
        db_bolt_s holes = bolts;
        holes.structure = 1;
        holes.slots = 1;
        holes.slotType = slotType;
        holes.slotX = 40;
        holes.slotY = 10;
        const Seen_t seen = Seen(fromAbove, 1, [&] { models().CreateBolts(holes, {plate.id}, middle, middle + Vector_c{100, 0, 0}); });
        EXPECT_NEAR(seen.width, width, 2) << forms << ' ' << slotType;
        EXPECT_NEAR(seen.height, height, 2) << forms << ' ' << slotType;
        models().DeleteObject(holes.id);
        models().CommitChanges();
    }

    Change([&](applView_t& record) { record.flags_c = (record.flags_c & ~0x7Cu) | 0x18; });
    lookAt(view, middle, fromFront, 0.5);
    const ViewPicture bare(view);
    const Seen_t bolt = Seen(fromFront, 0.5, [&] { models().CreateBolts(bolts, {plate.id}, middle, middle + Vector_c{100, 0, 0}); });
    // Half a millimetre per pixel, hence the division by 2. The range reaches from about 30 to
    // 34.8, so the head passes whichever way it is turned.
    EXPECT_NEAR(bolt.width / 2.0, 32.3, 2.5) << "an M20 has 30 across its flats, 34.6 across its corners";
    const ViewPicture picture(view);
    const auto isHead = [&](int above) {
        // The probe is 26 pixels or 13 mm from the axis, outside the shank with its radius of 10
        // but inside the head. At 16 mm above the middle it must hit something, at 16 mm below it
        // must not.
        return picture.At(bare.width / 2 + 26, bare.height / 2 - above) != bare.At(bare.width / 2 + 26, bare.height / 2 - above);
    };
    EXPECT_TRUE(isHead(32) && !isHead(-32));

    Change([](applView_t& record) { record.flags_a &= ~0x20000u; });
    // The bolts are made again, so that they are drawn for the first time under the changed flags.
    models().DeleteObject(bolts.id);
    models().CreateBolts(bolts, {plate.id}, middle, middle + Vector_c{100, 0, 0});
    models().CommitChanges();
    EXPECT_TRUE(glIsObjectShown(bolts.id, 1, 1, 65, view));
    EXPECT_FALSE(glIsObjectShown(bolts.id, 1, 2, 65, view)) << "a view without holes stays so";
}

TEST_F(Symbols, AConnectionShowsItsStateAndItsSelection) {
    db_joint_c_tag joint;
    joint.main = Part("IPE200", {-500, 0, 0}, {500, 0, 0});
    joint.frame = {middle, middle + Vector_c{1000, 0, 0}, middle + Vector_c{0, 0, 1000}};
    int id = 0;
    EXPECT_NEAR(Seen(fromFront, 4, [&] { id = model::objects::Insert(joint); }).width, 35, 2);
    // Wider than the 35 pixels of the normal symbol, because a selected connection gets a larger
    // one.
    EXPECT_NEAR(Seen(fromFront, 4, [&] { dglHighlightObjectInWorld(id, 0, 5, DGL_SELECTED, view); }).width, 50, 2);
    EXPECT_EQ(dglJointSymbolName(true, 2, true).file, "conceptual_joint_warning_select.dwg");
    EXPECT_EQ(dglJointSymbolName(true, 2, true).number, 10);
}

TEST_F(Symbols, AMovedWorkPlaneHasItsArrows) {
    const auto widthFor = [&](const geoTransformation_t& plane) {
        return Seen(fromAbove, 10,
                    [&] {
                        wrld_set_work_plane(plane);
                        io_draw_axis_symbol(view);
                    })
            .width;
    };
    // The arrows appear at the moved plane, and going back to the default plane must clear the
    // same 130 pixels.
    EXPECT_NEAR(widthFor(geometry::CoordinateSystem(middle, {1, 0, 0}, {0, 1, 0})), 130, 2);
    EXPECT_NEAR(widthFor({}), 130, 2) << "they are gone";
}

TEST_F(Symbols, AWeldAndItsAssemblyShowThatTheyAreSelected) {
    const int main = Part("PL200*200", {-500, 0, 0}, {0, 0, 0}), secondary = Part("PL100*100", {}, {400, 0, 0});
    db_weld_s weld;
    weld.seams[0].type = 10;
    weld.seams[0].size = 8;
    weld.around = 1;
    int id = 0;
    EXPECT_NEAR(Seen(oblique, 3, [&] { id = models().CreateWeld(weld, main, secondary); }).width, 41, 2) << "its symbol alone";
    // Both forms of drawing a weld lie within the mask 0x180 and are tried in turn. In each,
    // selecting has to change the picture and the return to normal has to restore it exactly.
    for (const unsigned form : {0x80, 0x100}) {
        Change([&](applView_t& record) { record.flags_c = (record.flags_c & ~0x180u) | form; });
        lookAt(view, middle, oblique, 3);
        const ViewPicture normal(view);
        EXPECT_GT(Seen(oblique, 3, [&] { dglHighlightObjectInWorld(id, 0, 13, DGL_SELECTED, view); }).pixels, 100) << form;
        dglHighlightObjectInWorld(id, 0, 13, DGL_NORMAL, view);
        EXPECT_EQ(ViewPicture(view).From(normal).pixels, 0) << form;
    }

    const int assembly = models().GetAssemblyOf(main);
    for (const int mode : {DGL_SELECTED, DGL_NORMAL}) {
        Seen(oblique, 3, [&] { dglHighlightObjectInWorld(assembly, 0, 97, mode, view); });
        // Type 1098 with subnumber 1 is the box of the assembly, which exists in the scene only
        // while the assembly is selected.
        EXPECT_EQ(glIsObjectShown(assembly, 0, 1, 1098, view), mode == DGL_SELECTED) << "its box";
    }
}

TEST_F(Symbols, TheBoxOfASelectedAssemblyFollowsIt) {
    const int part = Part("PL200*200", {-500, 0, 0}, {500, 0, 0}), assembly = models().GetAssemblyOf(part);
    lookAt(view, middle, fromFront, 10);
    const ViewPicture before(view);
    selt_select_object(SELT_ADD, assembly, 0, SEL_ASSEMBLY);
    const ViewPicture selected(view);
    ASSERT_GT(selected.From(before).pixels, 100);
    for (const double z : {1000, -1000}) {
        models().MoveObjects({part}, {0, 0, z});
        models().CommitChanges();
        // After the move upwards the picture differs. After the way back it must equal the first
        // one exactly, so neither part nor box may leave anything behind.
        EXPECT_EQ(ViewPicture(view) == selected, z < 0);
    }
    io_refresh_view(view, 0);
    EXPECT_TRUE(glIsObjectShown(assembly, 0, 1, 1098, view)) << "a view that is drawn anew has it, too";
    selt_unselect_all();
    EXPECT_FALSE(glIsObjectShown(assembly, 0, 1, 1098, view));
}

TEST_F(Symbols, ACircleKeepsItsHandlesUnderThePointer) {
    db_construction_s circle;
    circle.type = DB_CIRCLE;
    circle.p = {middle, middle + Vector_c{1000, 0, 0}, middle + Vector_c{0, 0, 1000}};
    const int id = models().CreateConstructionCircle(circle);
    models().CommitChanges();
    lookAt(view, middle, fromFront, 10);
    selt_select_object(SELT_ADD, id, 0, SEL_LINE);
    const ViewPicture selected(view);
    for (const int piece : {0, 1}) {
        // Asked again in the second round, so the handles must also have survived the highlighting
        // and clearing of the first.
        ASSERT_TRUE(glIsObjectShown(id, 1, 0, 14, view));
        selt_rollover_highlight(id, piece, 14);
        EXPECT_NE(ViewPicture(view), selected);
        selt_clear_rollover();
        EXPECT_EQ(ViewPicture(view), selected);
    }
}

TEST_F(Symbols, BarsAndTheirCoupling) {
    // The host lies 3000 mm below the bars and is created beforehand, so it does not count in what
    // Seen measures.
    const int host = Part("400*400", {-1000, 0, -3000}, {1000, 0, -3000}, true);
    coRebarSplice_c splice;
    const Seen_t bar = Seen(fromFront, 2, [&] { splice.Record().first = Bar(host, {{-500, 0, 300}, {-500, 0, 0}, {0, 0, 0}}); });
    // At 2 mm per pixel the legs of 500 and 300 mm give 250 and 150. Half the bar's thickness of
    // 20 mm adds 5 at the outside of the bend, while the free ends add nothing.
    EXPECT_NEAR(bar.width, 255, 8);
    EXPECT_NEAR(bar.height, 155, 8);
    splice.Record().second = Bar(host, {{500, 0, 0}, {0, 0, 0}});
    // Without this the second bar would be committed inside the next Seen and be measured together
    // with the coupling.
    models().CommitChanges();
    splice.SetJointType(3);
    EXPECT_NEAR(Seen(fromFront, 2, [&] { splice.Insert(); }).width, 60, 3);
    EXPECT_NEAR(Seen(fromFront, 2, [&] { splice.Delete(); }).width, 60, 3);
}

TEST_F(Symbols, APourBreakAndItsPours) {
    Part("400*400", {-1000, 0, 0}, {1000, 0, 0}, true);
    coPourBreak_c pourBreak;
    // A square of 800 mm across the beam, larger than its section of 400, so the break cuts right
    // through and leaves two pours.
    for (const auto& [y, z] : {std::pair{-400, -400}, {400, -400}, {400, 400}, {-400, 400}})
        pourBreak.Record().vertices.push_back(middle + Vector_c(0, y, z));
    pourBreak.Record().faces = {{{0, 1, 2, 3}}};
    EXPECT_GT(Seen(oblique, 5,
                   [&] {
                       pourBreak.Insert();
                       models().UpdatePours(pourBreak.GetId());
                   })
                  .pixels,
              5000);
    EXPECT_EQ(glListObjectRows(*glSelectLayerRow(GL_LAYER_VIEW_SYMBOLS, view), pourBreak.GetId()).size(), 4u);
    // Pours were switched off by the fixture; from here on the view draws them.
    Change([](applView_t& record) {
        record.flags_a |= 1u << 29;
        record.flags_c |= 1u << 28;
    });
    const Ids_t pours = productmodel::Structural().ObjectIds(DB_POUR_OBJECT);
    ASSERT_EQ(pours.size(), 2u);
    // Taking a pour out of the view must change many pixels, which proves that it was drawn
    // before.
    for (const int pour : pours) EXPECT_GT(Seen(oblique, 5, [&] { glDetachObject(pour, 0, 110, view); }).pixels, 5000);
}

TEST_F(Symbols, LoadsPlanesAndAnalysisObjectsHaveFigures) {
    const Vector_c x{1000, 0, 0}, y{0, 1000, 0};
    const struct {
        int type;
        std::vector<Vector_c> points;
        int height;
    } loads[] = {{DB_POINT_LOAD, {middle}, 1000},
                 {DB_LINE_LOAD, {middle + x, middle + x * 3}, 600},
                 {DB_UNIFORM_LOAD, {middle - x * 3, middle - x, middle - x + y, middle - x * 3 + y}, 600},
                 {DB_TEMPERATURE_LOAD, {middle - x + Vector_c{0, 0, -800}, middle + x + Vector_c{0, 0, -800}}, 250}};
    // The loads stay in the model, so their points are spread out to keep each new figure clear of
    // the earlier ones. At 10 mm per pixel a height of 600 takes 60 pixels.
    for (const auto& [type, points, height] : loads) {
        coLoad_c load(type);
        load.Record().points = points;
        load.Record().magnitudes = {{{0, 0, -5000}, {0, 0, -2500}}};
        EXPECT_NEAR(Seen(fromFront, 10, [&] { load.Insert(); }).height, height / 10, 2) << type;
    }
    coPlane_c plane;
    plane.Record().p = {middle + y, middle + y + x * 2, middle + y * 2};
    // The points span 2000 mm in x and 1000 in y; seen from above the height is the latter, 100
    // pixels.
    EXPECT_NEAR(Seen(fromAbove, 10, [&] { plane.Insert(); }).height, 100, 2);

    db_analysis_part_s member;
    member.ownBars = {middle - y * 2, middle - y * 2 + x};
    EXPECT_NEAR(Seen(fromAbove, 10, [&] { model::objects::Insert(member); }).width, 100, 2);
    db_analysis_node_s node;
    node.position = middle - y * 2;
    node.supported = true;
    EXPECT_NEAR(Seen(fromAbove, 10, [&] { model::objects::Insert(node); }).width, 24, 2);
    // Here the action removes something, so the difference is the figure that was there until now.
    EXPECT_GT(Seen(oblique, 25, [&] { glDeleteObjectFromWorlds(-6, 0, 0, view); }).width, 300) << "the work area";
    EXPECT_GT(Seen(oblique, 25, [&] { glDeleteObjectFromWorlds(-2, 0, 0, view); }).pixels, 100) << "the origin";
}

TEST_F(Symbols, AReferenceObjectIsScaledAndPlaced) {
    model::ReferenceShape_s shape{
        .origin = {1, 0, 0}, .points = {-1, 0, 0, -0.5, 0, 0, -1, 0.25, 0}, .triangles = {0, 1, 2}, .lines = {}, .colour = {{255, 0, 0}}};
    shape.scale = 2;
    shape.place = geometry::CoordinateSystem(middle, {1, 0, 0}, {0, 1, 0});
    const Seen_t seen = Seen(fromAbove, 10, [&] { EXPECT_TRUE(dglDrawReferenceShape(9000, 88, shape, view)); });
    // The triangle is 0.5 by 0.25 m and the scale doubles it, which gives 1000 x 500 mm or 100 x
    // 50 pixels. Half of that rectangle is filled.
    EXPECT_NEAR(seen.width, 100, 2);
    EXPECT_NEAR(seen.pixels, 100 * 50 / 2, 150);
    shape.origin.z = 100;
    EXPECT_FALSE(dglDrawReferenceShape(9001, 88, shape, view)) << "outside the work area";
}
