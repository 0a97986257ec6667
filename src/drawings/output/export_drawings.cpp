#include "drawings/output/export_drawings.h"

#include <cmath>
#include <optional>

#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "drawings/output/cad_texts.h"
#include "drawings/output/drawing_writer.h"
#include "drawings/output/export_segments.h"
#include "drawings/output/former_prints.h"
#include "drawings/output/plot_devices.h"
#include "drawings/output/plot_file_names.h"
#include "drawings/output/plot_run.h"
#include "drawings/output/plot_sheets.h"
#include "drawings/production/drawing_notes.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "lineara/lineara.h"
#include "plana/drawings.h"
#include "plana/plan_zero.h"
#include "plana/whole_views.h"

namespace {

constexpr const char* layoutName = "VGLayout";

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// Who makes inches of the sheet's millimetres wants a file in inches: the views at full size, too.
constexpr double toInches = 1 / 25.4;
bool isInInches(double scale) {
    constexpr double rounded = 0.02;  // as in 0.0394 and 0.04
    return std::abs(scale / toInches - 1) < rounded;
}

struct Rectangle_s {
    double x = 0, y = 0, width = 0, height = 0;
};

class CadFile_c {
public:
    CadFile_c(const std::string& path, const expDrawingSettings_t& settings) : output(dwgdirect_createoutput(path.c_str())) {
        const bool isDwg = settings.FileType == 1;
        isReady = output && dwgdirect_setversion(output, 1) == 0 && dwgdirect_setformat(output, isDwg ? 0 : 1) == 0;
        if (output && !isReady) msgShowMessageDialog("plotdip", "no_dwg_converter");
        if (!isReady) return;
        plot_set_codepage(output);  // its message tells when the usual one is taken
        dwgdirect_setlinetypescale(output, settings.LineTypeScale < 0.001 ? 1 : settings.LineTypeScale);
        dwgdirect_setsoftlinetypemode(output, settings.SoftlineTypeMode);
        dwgdirect_setinsunits(output, isInInches(settings.DrawingScale));
        dwgdirect_setmeasurement(output, !isInInches(settings.DrawingScale));
        plot_set_text_factors(output);
        plot_set_default_font(output);
        dwgdirect_setblockusage(output, settings.UseGrouping);
        const std::string fill = tools::AsciiLower(optOptions_c::Get().GetString("QZ_EXPORT_FILLMODE"));
        dwgdirect_setfillmode(output, fill == "hatch" ? 3 : fill == "fill" ? 2 : fill == "border" ? 1 : 0);
        for (const auto& [pen, isPrinted] : plot_help_pens()) dwgdirect_setcolor_visibility(output, 1, pen, isPrinted);
    }
    ~CadFile_c() { dwgdirect_deleteoutput(output); }
    CadFile_c(const CadFile_c&) = delete;
    CadFile_c& operator=(const CadFile_c&) = delete;

    bool Begin() { return isReady && dwgdirect_startdocument(output) == 0 && dwgdirect_startpage(output) == 0; }
    bool End() { return dwgdirect_endpage(output) == 0 && dwgdirect_enddocument(output) == 0; }
    bool Draw(const Rectangle_s& place, const Rectangle_s& area, double turn = 0) {  // a part of the sheet into the current space
        dxkworld_s* const world = dxw_findworld(plana().GetDrawingWorldName().c_str());
        dwgwindow_s* const window = dwgdirect_createwindow(output, "plot_window", place.x, place.y, place.width, place.height);
        const bool isDrawn = window &&
                             dwgdirect_connectworldarea(window, world, area.x, area.y, area.x + area.width, area.y + area.height) == 0 &&
                             dwgdirect_turnwindow(window, turn) == 0 && dwgdirect_drawwindow(window) == 0;
        dwgdirect_deletewindow(window);
        return isDrawn;
    }
    dwgoutput_s* Output() { return output; }

private:
    dwgoutput_s* output;
    bool isReady;
};

Rectangle_s placeOf(const drExtents_s& sheet, double scale) {
    double x = 0, y = 0;
    if (optOptions_c::Get().GetBool("QZ_EXPORT_DRAWING_TRY_TO_KEEP_LOCATION")) plana().GetSheetLocation(x, y);
    return {-x * scale + optOptions_c::Get().GetInt("QZ_PLOT_ORIGIN_MOVE_X"),
            -y * scale + optOptions_c::Get().GetInt("QZ_PLOT_ORIGIN_MOVE_Y"), sheet.width * scale, sheet.height * scale};
}

Rectangle_s areaOf(const drViewport_s& view) {  // with its dimensions and marks, that stand around its frame
    const drawings::ViewScope scope(view.world);
    double x0, y0, x1, y1;
    if (!scope || dxw_getsegmentgroupbox(dxw_getcurrentsegmentgroup(), &x0, &y0, &x1, &y1) != 0) return {};
    constexpr double margin = 1;
    return {x0 - margin, y0 - margin, x1 - x0 + 2 * margin, y1 - y0 + 2 * margin};
}

void showView(const drViewport_s& view, bool on) {
    if (const drawings::ViewScope scope(view.world); scope) dxw_setsegmentgroupvisibility(dxw_getcurrentsegmentgroup(), on);
}

Vector_c turned(const Vector_c& p, double by) {
    const double c = std::cos(by), s = std::sin(by);
    return {c * p.x - s * p.y, s * p.x + c * p.y, 0};
}

struct FullSize_s {  // a view in the model; plans have north up there, however they lie on the sheet
    drViewport_s view;
    Rectangle_s onSheet;
    std::optional<drawings::PlanZero_s> zero;
    double turn = 0;             // about its corner
    geometry::Extrema_c room{};  // that it takes around this corner

    explicit FullSize_s(const drViewport_s& shown) : view(shown), onSheet(areaOf(shown)), zero(drawings::zeroOnSheet(shown.id)) {
        if (zero) turn = -zero->angle;
        const double width = view.scale * onSheet.width, height = view.scale * onSheet.height;
        for (const Vector_c& corner : {Vector_c{0, 0, 0}, {width, 0, 0}, {width, height, 0}, {0, height, 0}})
            room.Add(turned(corner, turn));
    }
    Vector_c CornerInModel() const {  // of a plan
        return turned(Vector_c{onSheet.x - zero->at.x, onSheet.y - zero->at.y, 0} * view.scale, turn);
    }
};

// The views at full size one beside the other, and the sheet as a layout that looks at them. The first plan has the coordinates of the
// model. What the sheet shows shortened is whole there, and the layout has a picture of its own.
bool writeWithLayout(CadFile_c& file, const Rectangle_s& place, const drExtents_s& sheet, double scale) {
    const double unit = isInInches(scale) ? scale : 1, gap = 5 * unit;
    constexpr int staysOnSheet = 0x101;
    dwgoutput_s* const output = file.Output();
    double offsetX = 0, offsetY = 0;
    if (dwgdirect_addlayout(output, layoutName, place.width, place.height, &offsetX, &offsetY) != 0) return false;
    std::optional<drawings::WholeViews_c> whole(std::in_place);
    std::vector<FullSize_s> views;
    for (drViewport_s view : plana().GetViewports()) {
        if (view.flags & staysOnSheet) continue;
        view.scale *= unit;
        views.emplace_back(view);
    }
    Vector_c low{place.x, place.y, 0};
    double before = 0;
    for (const FullSize_s& view : views) {
        if (view.zero) {
            const Vector_c corner = view.CornerInModel() + view.room.min;
            low.x += corner.x - before;
            low.y += corner.y;
            break;
        }
        if (view.onSheet.width > 0) before += view.room.max.x - view.room.min.x + gap;
    }
    std::vector<drViewport_s> moved;
    const drViewport_s sheetItself{.world = 10};
    for (const FullSize_s& view : views) {
        const Rectangle_s& onSheet = view.onSheet;
        const Rectangle_s inModel{low.x - view.room.min.x, low.y - view.room.min.y, view.view.scale * onSheet.width,
                                  view.view.scale * onSheet.height};
        // A view that is whole lies over what stands beside it on the sheet.
        for (const FullSize_s& other : views) showView(other.view, &other == &view);
        showView(sheetItself, !whole->Shortened().contains(view.view.id));
        if (!file.Draw(inModel, onSheet, view.turn)) continue;
        low.x += view.room.max.x - view.room.min.x + gap;
        if (whole->Shortened().contains(view.view.id)) continue;
        dwgdirect_activatelayout(output, layoutName);
        dwgdirect_addviewport(output, onSheet.x * scale, onSheet.y * scale, onSheet.width * scale, onSheet.height * scale, inModel.x,
                              inModel.y, inModel.x + inModel.width, inModel.y + inModel.height, view.turn);
        dwgdirect_activatemodelspace(output);
        moved.push_back(view.view);
    }
    for (const FullSize_s& view : views) showView(view.view, true);
    showView(sheetItself, true);
    whole.reset();
    for (const drViewport_s& view : moved) showView(view, false);
    dwgdirect_activatelayout(output, layoutName);
    const bool isDrawn = file.Draw({0, 0, place.width, place.height}, {0, 0, sheet.width, sheet.height});
    dwgdirect_activatemodelspace(output);
    for (const drViewport_s& view : moved) showView(view, true);
    return isDrawn;
}

bool writeOpenDrawing(const std::string& path, const expDrawingSettings_t& settings, expLayerRules_c& rules,
                      const expLineTypeMapper_c* mapping) {
    drExtents_s sheet;
    CadFile_c file(path, settings);
    if (!plana().GetDrawingExtents(sheet) || !file.Begin()) return false;
    const drawings::ViewScope onSheet(10);
    const expSegmentSettings_s looks{settings.ObjectPropertiesByLayer, settings.SoftlineTypeMode, settings.IncludeEmptyLayers, mapping,
                                     tool_get_dir_from_filename(path)};
    const expSegments_c segments(file.Output(), rules, looks);
    const plotTextStyles_c styles(file.Output());
    const double scale = isInInches(settings.DrawingScale) ? toInches : settings.DrawingScale;
    const Rectangle_s place = placeOf(sheet, scale);
    const bool isDrawn =
        settings.UsePaperSpace ? writeWithLayout(file, place, sheet, scale) : file.Draw(place, {0, 0, sheet.width, sheet.height});
    return isDrawn && file.End();
}

}  // namespace

bool expCheckSettings(const expDrawingSettings_t& settings, std::vector<std::string>& errors) {
    if (settings.DrawingScale >= 0.001) return true;
    errors.emplace_back("Export_DrawingScaleInvalid");
    return false;
}

bool expExportDrawings(const expDrawingSettings_t& settings) {
    const std::string& layers = settings.LayerRuleFilename;
    const std::string layerFile = layers.empty() ? "" : plana().FindAttributeFile(layers + ".ldb", nullptr, "r");
    if (!layers.empty() && layerFile.empty()) {
        ShowMessageByKey("export", "layers_not_found", true);
        return false;
    }
    expLayerRules_c rules(lmgReadLayerSet(layerFile));
    const plotRun_c run;
    gr_drawing_list_t list;
    plotGetChosenDrawings(list, settings.IsOfList);
    const int count = plotdip_check_drawings(list);
    if (!count) {
        ShowMessageByKey("export", "nodrawings", true);
        return false;
    }

    std::string target = settings.Filename;
    if (count > 1 && !plotfile_make_folder(target)) {
        ShowMessageByKey("export", "no_folder", true);
        return false;
    }

    const grDrawingNotesScope_c notes;
    cncl_display_cancel_dialog(1);
    int exported = 0;
    std::vector<int> shown;
    plotWritten_s written;  // for several drawings a typed file name tells nothing, and they may stand elsewhere
    for (const gr_drawing_list_table_t& row : list) {
        if (cncl_cancel_pressed()) break;
        const std::string name = plotfile_make_name(row.id, row.key, target, settings.AddRevisionToFilename, count == 1, true);
        const std::string path = plotfile_take(plotfile_add_extension(name, settings.FileType == 1 ? "dwg" : "dxf"), row.key);
        if (!plotfile_may_write(path)) break;
        expLineTypeMapper_c mapper;  // read for each drawing, so that the user can change it meanwhile
        const std::string& mapping = settings.LineTypeMappingFilename;
        const bool isMapped =
            settings.UseLineTypeMapping && mapper.Load(expFindLineTypeMapping(mapping.empty() ? "LineTypeMapping.xml" : mapping));
        const plotFormerPrint_c former(path, row.key);
        const bool isDone = plotWithOpenDrawing(row.id, settings.UseLineClip,
                                                [&] { return writeOpenDrawing(path, settings, rules, isMapped ? &mapper : nullptr); });
        plana().AfterSheets();
        if (isDone) {
            plot_set_plot_date(row.id);
            ++exported;
            shown.push_back(row.id);
            if (settings.FileType != 1) plotTellDrawing(path, row.key);
            former.KeepIfOther();
            written.Add(row.id, row.key, path);
        } else if (!cncl_cancel_pressed()) {
            msgShowTextByMode("plotdip", "makedrfail", row.key, msgPromptAndBell);
        }
        cncl_set_progress_pos(1, exported * 100 / count);
    }
    if (cncl_cancel_pressed()) msgShowMessage1Dialog("cancel", "export_canceled", std::to_string(exported), msgMessage);
    cncl_delete_cancel_dialog();
    if (exported && exported == count)
        msgShowInfoText("drawing", "drawings_written_to", written.Text());
    else if (exported)
        ShowMessageByKey("export", "exportsucceed", false);
    plotWarnOfSameRevision(shown);
    return true;
}
