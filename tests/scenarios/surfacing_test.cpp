/*
 * Runs the surfacing dialog and the creation commands against a concrete beam, then compares what
 * was stored, drawn and selected with expected values. A test opens the dialog, fills its fields
 * and applies them before it creates a surface, because the command takes its values from the
 * dialog. The new surface is then selected, which is what the dialog's modify acts on, and read
 * back as one line of text or as a count of symbols, tiles or hatched primitives. Later steps in a
 * test build on the state left by earlier ones, so their order matters.
 */
#include "base/model_library.h"
#include "commands/model/model_view.h"
#include "corpa/objects/tiles.h"
#include "drawings/selection/selection_info.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "plana/presentation.h"
#include "shell/startup/appl_script.h"
#include "view/libio/draw_views.h"
#include "view/libio/plot_buffer.h"
#include "view/scene/scene_tables.h"
#include "view/selection/selection_table.h"
#include "view/table/application_view.h"
#include "view/table/e3_view.h"
#include "voluma/query_interface.h"

// A concrete beam is tiled and painted with the values of the dialog, which then changes what was made.

namespace drive = fenestra::drive;

namespace {

constexpr const char* dialog = "surfacing_dialog";

// GoogleTest builds a fresh fixture for each test, so the beam from the constructor is there
// before the body runs. It is 6000 long, which makes the point 3000,0 used below its middle.
class Surfacing : public ModelView {
protected:
    using Fields_t = std::vector<std::pair<std::string, std::string>>;

    Surfacing() { Do("ail_create_part_by_two_points", "concrete_beam", "0,0 6000,0"); }

    // Fields are filled in the order given. Typing is tried first and choosing from a list only if
    // that fails, so callers need not know which kind of control a field is.
    void Set(const Fields_t& fields) {
        for (const auto& [field, text] : fields)
            EXPECT_TRUE(drive::Type(dialog, field, text) || drive::Choose(dialog, field, text)) << field << ' ' << text;
    }
    void Press(const char* button) { system.Press(dialog, button); }
    static int SelectLast() {
        // The last id listed is taken as the newest surface. The check for an empty list keeps
        // back() from being called on nothing; the id is then 0.
        const int id = all(DB_SURFACING).empty() ? 0 : all(DB_SURFACING).back();
        selt_clear_table();
        selt_select_object(SELT_ADD, id, 0, DB_SURFACING);
        return id;
    }
    static std::string Told(int id) {  // what a report would tell
        const auto surface = read<db_surface_s>(id);
        solids::Mass_s mass;
        models().GetMassProperties(id, mass);
        // Volume is divided by 1e6 to turn cubic millimetres into litres: 1000 x 200 x 20 gives
        // 4000000, shown as 4.0 l.
        return tools::FormatText("%d %s %s %s, %.1f thick, %.1f l, %s", surface.treatment, surface.code.c_str(),
                                 surface.surfacingName.c_str(), surface.material.c_str(), surface.thickness, mass.volume / 1e6,
                                 surface.pattern.c_str());
    }
};

}  // namespace

TEST_F(Surfacing, TilesAreLaidChangedAndKept) {
    ASSERT_TRUE(drive::RunAction("SurfacingProperties"));
    Set({{"type_menu", "3"}});
    // The answer has to be in place before the press that raises the question.
    system.Answer("Choose the material", 1);
    Press("apply");  // without one
    // The minus sign is dropped on the way: -20 is read back below as 20.0 thick.
    Set({{"thickness", "-20"}, {"material", "Clay_brick"}, {"PatternTypeMenu", "Stack bond"}});
    Press("apply");
    // The last five points are a closed outline of 1000 x 200 that ends on the corner where it
    // began.
    Do("ail_create_surfacing", "co_polygon_surface", "3000,0 0,-100 1000,-100 1000,100 0,100 0,-100");
    const int id = SelectLast();
    const std::string tiled = Told(id);
    EXPECT_EQ(tiled,
              "3 TS Tile surface Clay_brick, 20.0 thick, 4.0 l, Stack bond;tile_length=300;tile_height=300;joint_width=5;"
              "tile_color=14211288;joint_color=9211020");
    // Reading the surface into the dialog and writing it straight back must change nothing.
    Press("get");
    Press("modify");
    EXPECT_EQ(Told(id), tiled);

    // One value of the pattern, and a part among the selected objects
    EXPECT_TRUE(drive::EditCell(dialog, "PatternDefinitionTable", 1, "ValueColumn", "150"));
    // Rows count from 1 in the order of the pattern text, so row 4 is tile_color. The colour is
    // stored as one number with red in the high byte: 255 x 65536 = 16711680.
    EXPECT_TRUE(drive::EditCell(dialog, "PatternDefinitionTable", 4, "ValueColumn", "255 0 0"));
    selt_select_object(SELT_ADD, all(DB_PART).back(), 0, DB_PART);
    Press("modify");
    const std::string changed =
        "3 TS Tile surface Clay_brick, 20.0 thick, 4.0 l, Stack bond;tile_length=150;tile_height=300;joint_width=5;"
        "tile_color=16711680;joint_color=9211020";
    EXPECT_EQ(Told(id), changed);
    // Both cell edits went in with one modify, so a single undo has to take both back.
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Told(id), tiled);
    ASSERT_TRUE(drive::RunAction("Redo"));

    // Saved properties bring the pattern's values along.
    Set({{"saveas_file", "red"}});
    Press("save_as");
    // Another pattern is chosen first, so that finding Stack bond after the load proves that the
    // file brought it back.
    Set({{"PatternTypeMenu", "Herringbone"}, {"get_menu", "red"}});
    Press("load");
    EXPECT_EQ(drive::Text(dialog, "PatternTypeMenu"), "Stack bond");
    Press("modify");
    EXPECT_EQ(Told(id), changed);

    // A finish has neither material nor pattern; both are there again when the type goes back.
    Set({{"type_menu", "1"}});
    Press("modify");
    // The empty material leaves the space before the comma, and the empty pattern the one at the
    // end. At a thickness of 1 the same outline holds 1000 x 200 x 1, or 0.2 l.
    EXPECT_EQ(Told(id), "1 CF Concrete finish , 1.0 thick, 0.2 l, ");
    Set({{"type_menu", "3"}});
    EXPECT_EQ(drive::Text(dialog, "material"), "Clay_brick");
}

TEST_F(Surfacing, CoversAFaceOrAPart) {
    ASSERT_TRUE(drive::RunAction("SurfacingProperties"));
    Set({{"type_menu", "4"}, {"thickness", "10"}, {"material", "S235JR"}});
    Press("ok");
    Do("ail_create_surfacing_by_part", "co_part_surface", "3000,0");
    // The faces add up to 2 x (3.6 + 1.8 + 0.18) = 11.16 square metres, which at 10 mm is 111.6 l.
    // The single face below is 6000 x 300, or 1.8 square metres, hence 18.0 l.
    EXPECT_EQ(Told(SelectLast()), "4 SF Steel finish S235JR, 10.0 thick, 111.6 l, ") << "six faces of 6000 x 600 x 300";
    Do("ail_create_surfacing_by_face", "co_face_surface", "3000,0");
    EXPECT_EQ(Told(SelectLast()), "4 SF Steel finish S235JR, 10.0 thick, 18.0 l, ") << "the upper one";
}

TEST_F(Surfacing, AClickOnATileMeansTheWholeSurface) {
    ASSERT_TRUE(drive::RunAction("SurfacingProperties"));
    Set({{"type_menu", "3"}, {"thickness", "20"}, {"material", "Clay_brick"}, {"PatternTypeMenu", "Stack bond"}});
    Press("ok");
    Do("ail_create_surfacing_by_part", "co_part_surface", "3000,0");
    for (const char* line : {"action UnselectAll", "view3d 20 30", "pick \"View_02 window_1\" 3000 0 20"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    drSelection_t picked;
    selt_get_selected_list(picked);
    // The whole list is compared, so a second entry, such as the beam or a separate tile, would
    // fail here.
    EXPECT_EQ(picked, (drSelection_t{{all(DB_SURFACING).back(), 0, 96}}));

    constexpr int view = 2;
    // Looks the row up again on each call, so no pointer is held across a redraw. A missing layer
    // counts as 0, which is why the first count must be above 0 before others are compared with
    // it.
    const auto shownTiles = [] {
        const GlLayerRow* layer = glSelectLayerRow(GL_LAYER_VIEW_LIBRARY, view);
        return layer ? layer->symbols.size() : 0;
    };
    const size_t tiles = shownTiles();
    EXPECT_GT(tiles, 0u);
    io_replot_object(all(DB_SURFACING).back());
    PlotBufferFlush();
    EXPECT_EQ(shownTiles(), tiles) << "a surface that is drawn anew leaves no old tiles behind";
    glRefreshWindowsOfCurrentWorld();
    io_redraw_model();
    EXPECT_EQ(shownTiles(), tiles);

    const size_t others = 1;  // what the view itself has
    applView_t row;
    ASSERT_TRUE(applGetViewRecord(row, view));
    const Vector_c low = row.box_min, high = row.box_max, away{0, 0, 50000};
    // The first pass lifts the work area by 50000, clear of the tiles; the second puts it back.
    // Both start from the saved low and high, so the shifts don't add up.
    for (const auto& [by, shown] : {std::pair(away, others), {Vector_c(), tiles}}) {
        ASSERT_TRUE(applGetViewRecord(row, view));
        row.box_min = low + by;
        row.box_max = high + by;
        ASSERT_TRUE(applUpdateViewRowAndRedraw(row));
        EXPECT_EQ(shownTiles(), shown) << "in a work area " << by.z << " above";
    }
}

// The two cells differ by a factor of a hundred million, and the number of tiles must not grow
// with it. Each pass adds another surface to the same beam, and SelectLast picks the one just
// made.
TEST_F(Surfacing, ATileOfAbsurdLengthDoesNotFillTheMemory) {
    for (const char* pattern : {"Basket weave", "Herringbone"}) {
        ASSERT_TRUE(drive::RunAction("SurfacingProperties"));
        Set({{"type_menu", "3"}, {"thickness", "20"}, {"material", "Clay_brick"}, {"PatternTypeMenu", pattern}});
        EXPECT_TRUE(drive::EditCell(dialog, "PatternDefinitionTable", 1, "ValueColumn", "100000000"));
        EXPECT_TRUE(drive::EditCell(dialog, "PatternDefinitionTable", 2, "ValueColumn", "1"));
        Press("ok");
        Do("ail_create_surfacing_by_part", "co_part_surface", "3000,0");
        const auto tiles = model::objects::TilesOf(read<db_surface_s>(SelectLast()));
        ASSERT_TRUE(tiles) << pattern;
        EXPECT_LT(tiles->tiles.size(), 1000u) << pattern;
    }
}

TEST_F(Surfacing, TilesAreDrawnOnTheSheet) {
    drive::RunAction("SurfacingProperties");
    Set({{"type_menu", "3"}, {"thickness", "20"}, {"material", "Clay_brick"}, {"PatternTypeMenu", "Running bond"}});
    Press("apply");
    Do("ail_create_surfacing", "co_polygon_surface", "3000,0 0,-100 1000,-100 1000,100 0,100 0,-100");
    const int tiles = SelectLast();
    // Each line relies on the ones before it, such as the selection that the drawings are made
    // from, so the first failure ends the test.
    for (const char* line : {"action NumberModified", "action SelectAll", "action CreateCastUnitDrawings", "action DrawingList",
                             "activate Drawing_selection dia_draw_select_list 1", "action DrawingViewProperties"})
        ASSERT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    drawings::Drawings_i& plana = *drawings::Drawings_i::Get();
    // Counts the primitives of the tiled surface whose brush has four line families, over all
    // views of the drawing. Views that don't show the surface are skipped. The presentation is
    // built anew on each call, so a later count sees changed attributes.
    const auto countPatterns = [&] {
        int patterns = 0;
        for (const int view : plana.GetViews())
            if (const int shown = plana.GetDrawingObjectOf(tiles, plana.GetWorldOfView(view)))
                if (const auto picture = plana.CreatePresentation(*plana.GetObjectById(shown)))
                    grprForEach(*picture, [&](const grprPrimitive_c&, const grprGraphicalPrimitiveGroup_ci* state) {
                        patterns +=
                            state && state->m_DrawState.brush.families.size() == 4;  // two courses, each with level and upright joints
                    });
        return patterns;
    };
    // The zero here ties the patterns found at the end to the show_pattern setting.
    EXPECT_EQ(countPatterns(), 0);
    // The views are selected first because modify in the view dialog is meant for them.
    for (const int view : plana.GetViews()) grseSelectObjectById(view);
    // A position in the attribute tree, so it has to follow any change in the order of the rows
    // there.
    constexpr int treatments = 19;
    ASSERT_TRUE(drive::SelectTreeRow("view_dial", "gratCastUnitDrawingAttributesMenuTree", treatments));
    ASSERT_TRUE(drive::Choose("view_dial", "vsurf.show_pattern", "Yes")) << drive::Dump("view_dial");
    system.Press("view_dial", "modify");
    EXPECT_GT(countPatterns(), 0);
}
