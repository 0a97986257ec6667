#include "shell/settings/option_listeners.h"

#include <utility>

#include "analysis/manager/result_view.h"
#include "base/options/opt_options.h"
#include "components/commands/environment_queries.h"
#include "drawings/editor/colour_mode.h"
#include "drawings/editor/drawing_window.h"
#include "fabrication/nc/nc_profile_names.h"
#include "fundora/conversion.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "groups/object_colors.h"
#include "lineara/lineara.h"
#include "plana/drawings.h"
#include "view/dgl/view_colors.h"
#include "view/libio/draw_views.h"
#include "view/scene/scene_startup.h"
#include "view/scene/scene_tables.h"
#include "view/table/view_table.h"
#include "view/windows/view_windows.h"
#include "voluma/chords.h"
#include "voluma/query_interface.h"

namespace {

bool areShapesOld = false;  // in views

void rebuildShapes() {
    solids::GetQueryInterface()->DropSolids();
    glRefreshWindowsOfCurrentWorld();  // also what no view shows now
    areShapesOld = !applGetOpenViewIds().empty();
}

void takeChords(double) {
    const auto read = [](const char* option) { return optOptions_c::Get().GetDouble(option); };
    const solids::Chords_s chords{.tube = read("QZ_CHORD_TOLERANCE_FOR_TUBE_SEGMENTS"),
                                  .smallTube = read("QZ_CHORD_TOLERANCE_FOR_SMALL_TUBE_SEGMENTS"),
                                  .smallTubeSize = read("QZ_CHORD_TOLERANCE_SMALL_TUBE_SIZE_LIMIT"),
                                  .polybeam = read("QZ_POLYBEAM_CHORD_TOLERANCE"),
                                  .polybeamAngle = read("QZ_POLYBEAM_MAX_ANGLE_BETWEEN_CS"),
                                  .curvedBeam = read("QZ_MAX_DEVIATION_FOR_CURVED_PART_EDGES")};
    if (chords == solids::GetChords()) return;
    solids::SetChords(chords);
    rebuildShapes();
}

void takeHatchColour(int) {
    constexpr int special = 120;  // pen
    const auto share = [](const char* option) { return optOptions_c::Get().GetInt(option) / 255.0; };
    dxw_definecolor_rgb(special, share("QZ_HATCH_SPECIAL_COLOR_R"), share("QZ_HATCH_SPECIAL_COLOR_G"), share("QZ_HATCH_SPECIAL_COLOR_B"));
}

void takeColourMode(const std::string& text) {  // empty: as the user chose it in the menu
    if (text.empty()) return;
    enum Mode_e { BLACK_AND_WHITE = 1, COLOUR = 3 };
    drawings::Drawings_i::Get()->SetColourMode(tools::EqualIgnoringCase(text, "FALSE") ? BLACK_AND_WHITE : COLOUR);
    gr_update_color_mode_toggles();
}

}  // namespace

void applRegisterOptionListeners() {
    optOptions_c& options = optOptions_c::Get();
    options.AddListener("QZ_USE_EIGHT_COLORS_IN_MODELING_VIEWS", diaReprMakeEightColorsListener());
    options.AddListener("QZ_USE_EIGHT_COLORS_IN_MODELING_VIEWS", dglMakeEightColorsListener());
    options.AddListener("QZ_USE_FLAT_DESIGNATION", ncMakeFlatDesignationListener());
    const auto rebuildSolids = [](double) { rebuildShapes(); };
    for (const char* option : {"QZ_BOLT_LENGTH_EPSILON", "QZ_WARP_MAX_ANGLE_BETWEEN_CS"})
        options.AddListener(option, std::function<void(double)>(rebuildSolids));
    for (const char* option :
         {"QZ_CHORD_TOLERANCE_FOR_TUBE_SEGMENTS", "QZ_CHORD_TOLERANCE_FOR_SMALL_TUBE_SEGMENTS", "QZ_CHORD_TOLERANCE_SMALL_TUBE_SIZE_LIMIT",
          "QZ_POLYBEAM_CHORD_TOLERANCE", "QZ_POLYBEAM_MAX_ANGLE_BETWEEN_CS", "QZ_MAX_DEVIATION_FOR_CURVED_PART_EDGES"})
        options.AddListener(option, std::function<void(double)>(takeChords));
    const auto rebuildAll = [](bool) { rebuildShapes(); };
    for (const char* option : {"QZ_USE_ONLY_NOMINAL_REBAR_DIAMETER", "QZ_DO_NOT_DISPLAY_CHAMFERS"})
        options.AddListener(option, std::function<void(bool)>(rebuildAll));
    for (const char* option : {"QZ_HATCH_SPECIAL_COLOR_R", "QZ_HATCH_SPECIAL_COLOR_G", "QZ_HATCH_SPECIAL_COLOR_B"})
        options.AddListener(option, std::function<void(int)>(takeHatchColour));
    const auto showResultsAnew = [](int) { analysisRefreshResultView(); };  // those that are open
    for (const char* quantity : {"LENGTH", "DEFORMATION", "FORCE", "MOMENT", "REINFORCEMENTAREA", "REINFORCEMAREA"})
        for (const char* kind : {"QZ_UNIT_OUTPUT_", "QZ_UNITDECIMALS_OUTPUT_"})
            options.AddListener(std::string(kind) + quantity, std::function<void(int)>(showResultsAnew));
    options.AddListener("QZ_USE_COLOR_DRAWINGS", std::function<void(const std::string&)>(takeColourMode));
    options.AddListener("QZ_IMPERIAL_INPUT", std::function(ucmd_set_imperial_unit_used));
    options.AddListener("QZ_DISPLAY_ZERO_INCHES", std::function(conversion::SetDisplayZeroInches));
    options.AddListener("QZ_MAX_FRACTIONS_IN_MODEL_DIMENSION", std::function(conversion::SetMaxFractionsInModelDimension));
    options.AddListener("QZ_PROFILE_DISPLAY_INCH_MARK_AFTER_FRACTIONS_IN_REPORTS",
                        std::function(conversion::EnableDisplayInchMarkAfterFractions));
    const auto colourViews = [](const std::string&) { glFollowColourOptions(); };
    for (const char* option : {"QZ_BACKGROUND_COLOR1", "QZ_BACKGROUND_COLOR2", "QZ_BACKGROUND_COLOR3", "QZ_BACKGROUND_COLOR4",
                               "QZ_GRID_COLOR", "QZ_GRID_COLOR_FOR_WORK_PLANE"})
        options.AddListener(option, std::function<void(const std::string&)>(colourViews));
    options.AddListener("QZ_RENDERED_CURSOR_LINE_WIDTH", std::function<void(int)>(glSetCursorLineWidth));
    const auto searchInProject = [](const std::string& folder) { sysSystemDirectories_c::SetProjectDirectory(folder); };
    options.AddListener("QZ_PROJECT", std::function<void(const std::string&)>(searchInProject));
}

void applShowChangedOptions() {
    if (std::exchange(areShapesOld, false)) io_redraw_model();
    drawings::Drawings_i::Get()->DisplayChanged();
    if (drawings::Drawings_i::Get()->gr_get_drawing_visibility()) gr_show_line_widths();
    gr_redraw_drawing_window();
}
