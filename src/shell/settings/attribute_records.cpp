/*
 * Gives code that handles attribute files two things: the layouts of the dialogs concerned, as one
 * table, and the record that holds a dialog's values, found by the dialog's name. The two
 * functions share no state and are not linked by an index, so a new dialog has to be considered in
 * both. Where a dialog keeps shown and applied values apart, the lookup chooses by whether the
 * dialog is displayed at that moment.
 */
#include "shell/settings/attribute_records.h"

#include "analysis/attributes/model_attributes.h"
#include "analysis/dialogs/analysis_objects.h"
#include "analysis/dialogs/load_dialogs.h"
#include "analysis/dialogs/model_dialog.h"
#include "analysis/dialogs/model_rules.h"
#include "analysis/dialogs/part_record.h"
#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/model/project_properties.h"
#include "dialogs/numbering/numbering_settings.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/options/drawing_frames.h"
#include "dialogs/options/option_records.h"
#include "dialogs/parts/bolt_attributes.h"
#include "dialogs/parts/edge_chamfer.h"
#include "dialogs/parts/part_attributes.h"
#include "dialogs/parts/weld_attributes.h"
#include "dialogs/referencemodels/reference_attributes.h"
#include "dialogs/reinforcement/rebar_attributes.h"
#include "dialogs/surfacing/surfacing_attributes.h"
#include "dialogs/views/construction_dialogs.h"
#include "dialogs/views/grid_dialogs.h"
#include "dialogs/views/grid_views_dialog.h"
#include "dialogs/views/view_settings.h"
#include "drawings/production/revision_dialog.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "groups/schedule_date.h"
#include "reports/creators/report_dialog.h"
#include "view/selection/filters/legacy_filters.h"

// A dialog whose values go into attribute files adds its layout and its record here.

std::span<const gr_resource_t> diaRecordLayouts() {
    // Filled at the first call and kept for the process, so each layout function runs for this
    // table just once and must be ready by then. Load dialogs and options are taken by fixed
    // index, five and four of them; a further one needs its own line here.
    static const gr_resource_t layouts[] = {diaGridDialogLayout(),
                                            diaGridPlaneDialogLayout(),
                                            diaViewDialogLayout(),
                                            diaGridViewsLayout(),
                                            diaNumberingSettingsLayout(),
                                            diaPartDialogLayout(),
                                            diaDrawingFrameLayout(),
                                            diaLayerLayout(),
                                            diaReferenceLayout(),
                                            dia4DToolLayout(),
                                            selSelectFilterLayout(),
                                            diaBoltDialogLayout(),
                                            diaWeldDialogLayout(),
                                            diaEdgeChamferLayout(),
                                            qzReportDialogLayout(),
                                            diaProjectDialogLayout(),
                                            diaNcFilesLayout(),
                                            diaNcHeaderLayout(),
                                            diaPopMarkLayout(),
                                            diaScribingLayout(),
                                            diaRebarLayout(),
                                            diaRebarMeshLayout(),
                                            diaStrandPatternLayout(),
                                            diaRebarSpliceLayout(),
                                            loadDialogLayouts()[0],
                                            loadDialogLayouts()[1],
                                            loadDialogLayouts()[2],
                                            loadDialogLayouts()[3],
                                            loadDialogLayouts()[4],
                                            diaOptionLayouts()[0],
                                            diaOptionLayouts()[1],
                                            diaOptionLayouts()[2],
                                            diaOptionLayouts()[3],
                                            analysisModelAttributesLayout(),
                                            adPartLayout(),
                                            adModelDialogLayout(),
                                            adModelRulesLayout(),
                                            adNodeLayout(),
                                            adNodeLinkLayout(),
                                            diaConstructionLayout(),
                                            diaRevisionLayout(),
                                            diaSurfacingLayout()};
    // The span only refers to the array, which is why that has to be static.
    return layouts;
}

// The tests run from top to bottom and the first match wins: mostly exact names, then lookups that
// may answer null, and a general search at the end. The pointer carries no type, so the caller
// must know which record belongs to the name. For some dialogs the answer changes when they open
// or close; ask again rather than keep the pointer.
void* diaRecordOfDialog(std::string_view dialog) {
    if (dialog == "dia_grid_dialog") return diaGetGridDialogRecord();
    if (dialog == "dia_grid_plane_dialog") return diaGetGridPlaneDialogRecord();
    if (dialog == "dia_view_dialog") return diaGetViewDialogRecord();
    if (dialog == "dia_grid_views_dialog") return diaGetGridViewsRecord();
    if (dialog == "dia_drframe_dialog") return diaGetDrawingFrameRecord();
    if (dialog == "dia_layer_dialog") return diaGetLayerRecord();
    if (dialog == "reference_object_dialog") return diaGetReferenceRecord();
    if (dialog == "screw_attrib") return &dia_screw_get_attr();
    // These are the applied values, whether or not the dialog is open.
    if (dialog == "welding_attrib") return &dia_welding_get_applied_attr();
    // While the dialog is displayed its own values count. Once it is closed, "chamfer" falls
    // through to the next line and gets the standard ones, which "chamfer_temp" gets at any time.
    // The order of the two lines matters, as the second would also catch the displayed dialog.
    if (dialog == "chamfer" && diaIsDialogDisplayed("chamfer")) return &dia_chamfer_get_dialog_attr();
    if (dialog == "chamfer" || dialog == "chamfer_temp") return &dia_chamfer_get_standard_attr();
    // The same choice as for the chamfer: the dialog's record while it is displayed, otherwise the
    // attributes kept outside it.
    if (dialog == "surfacing_dialog")
        return diaIsDialogDisplayed("surfacing_dialog") ? &diaGetSurfacingDialogRecord() : &diaGetSurfacingAttributes();
    if (dialog == "dia_construction_line") return diaGetConstructionLineRecord();
    if (dialog == "dia_mod_revh_dialog") return dia_revision_record();
    if (dialog == "Tool4D") return diaGet4DToolRecord();
    if (dialog == "qz_report_dialog") return qzGetReportDialogRecord();
    if (dialog == "diaNCFilesDialog") return diaGetNcFilesRecord();
    if (dialog == "diaNcHeaderSettingsDialog") return diaGetNcHeaderRecord();
    if (dialog == "diaPopMarkSettingsDialog") return diaGetPopMarkRecord();
    if (dialog == "diaScribingSettingsDialog") return diaGetScribingRecord();
    // This name reaches only the general part of the option records.
    if (dialog == "dia_option_settings") return &diaOptionRecords().general;
    // Null means that the name belongs to no kind of part, and the search goes on. A kind that is
    // found gives its stored values without a look at whether the dialog is displayed.
    if (adPartKind_t* const kind = adPartFindByDialog(dialog)) return &kind->stored;
    if (dialog == "analysis_model_dialog") return adModelDialogRecord();
    if (dialog == "analysis_model_rules_dialog") return adGetModelRulesDialogRecord();
    // Null is not an answer here but passes the name on to the tests below; the reinforcement
    // lookup further down works the same way.
    if (void* const record = adObjectDialogRecord(dialog)) return record;
    // Only the beginning is compared, and the whole name is passed on, so that the ending can tell
    // such dialogs apart. Whatever comes back is final, null too.
    if (dialog.starts_with("diaAnalysisModelAttributes")) return analysisModelAttributesOf(dialog);
    if (dialog == "m3_dialog") return &m3_options;
    if (void* const record = diaRebarRecordOfDialog(dialog)) return record;
    // One entry holds both sets of values: shown while its dialog is displayed, applied otherwise.
    // The display test uses the entry's own dialog name.
    if (loadDialog_s* load = loadDialogNamed(dialog)) return diaIsDialogDisplayed(load->dialog) ? &load->shown : &load->applied;
    // Takes the names that nothing above has claimed, and its answer is final. The view need not
    // end in a zero character, so a string is built to supply one; it lives until the call has
    // returned.
    return dia_find_object_dialog_record(std::string(dialog).c_str());
}
