/*
 * Joins the analysis library, the model library and the system through two classes of thin
 * overrides that run in opposite directions. One takes requests of the model library to the
 * analysis library, the other takes requests of the analysis library to dialogs, messages, the
 * selection, drawings and plug-ins. Neither class has data members, so what lasts between calls,
 * such as the position of the selection cursor, lives in the modules behind them. Where an
 * override does more than pass its arguments on, it adapts their order, drops one or filters the
 * result.
 */
#pragma once

// The roads between the analysis library, the model library and the system.

#include "analysis/design/optimisation_results.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/plugins/plugin_runs.h"
#include "calvix/analysis.h"
#include "catalogs/profiles/catalog_files.h"
#include "commands/kit/definition_files.h"
#include "corpa/model/analysis_callbacks.h"
#include "dialogs/questions/error_dialogs.h"
#include "model/operations/clash_logs.h"
#include "plana/drawings.h"
#include "plana/types.h"
#include "shell/settings/appl_log.h"
#include "view/selection/filters/filter_classes.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"

class ModelAnalysisCB_c final : public model::ModelAnalysisCB_i {  // what the model library asks of the analysis library
    // Fetched anew at each call and used without a test for null, so the analysis library must be
    // there before the model library makes its first request.
    static analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }

public:
    // Each numbered operation leads to the operation of the same number in the analysis library,
    // with arguments and result passed on as they are. A changed signature has to be changed on
    // both sides.
    int AnalysisOp01(int id) override { return library().AnalysisOp01(id); }
    bool AnalysisOp02(int kind, int part, double& value) override { return library().AnalysisOp02(kind, part, value); }
    std::string AnalysisOp03(int part) override { return library().AnalysisOp03(part); }
    Ids_t AnalysisOp04(int physicalPart) override { return library().AnalysisOp04(physicalPart); }
    int AnalysisOp05(int analysisPart) override { return library().AnalysisOp05(analysisPart); }
    bool AnalysisOp06(int fromPart, int toPart) override { return library().AnalysisOp06(fromPart, toPart); }
    bool AnalysisOp07(int kept, int gone) override { return library().AnalysisOp07(kept, gone); }
    Ids_t AnalysisOp08(int part) override { return library().AnalysisOp08(part); }
    Ids_t AnalysisOp09(int load) override { return library().AnalysisOp09(load); }
    std::vector<Vector_c> AnalysisOp10(int object) override { return library().AnalysisOp10(object); }
    bool AnalysisOp11() override { return library().AnalysisOp11(); }
    bool AnalysisOp12(int part, int model) override { return library().AnalysisOp12(part, model); }
    std::string AnalysisOp13(int model) override { return library().AnalysisOp13(model); }
    int AnalysisOp14() override { return library().AnalysisOp14(); }
    bool AnalysisOp15(int code) override { return library().AnalysisOp15(code); }
    bool AnalysisOp16(int object, const std::string& property, std::string& text) override {
        return library().AnalysisOp16(object, property, text);
    }
    // The span does not own the ids: the caller keeps them alive until the call returns.
    void AnalysisOp17(std::span<const int> ids) override { library().AnalysisOp17(ids); }
    void PartTurned(int part, const geoMatrix4x3_t& by, bool runsBack) override { library().PartTurned(part, by, runsBack); }
    void PartsCopied(std::span<const model::CopiedParts_s> copies) override { library().PartsCopied(copies); }
};

class AnalysisCB_c final : public analysis::AnalysisCB_i {  // what the analysis library asks of the system
    using Text_t = const std::string&;
    using Texts_t = const std::vector<std::string>&;

public:
    // release() gives up the ownership, so the caller has to delete the filter.
    selFilter_c* NewSelectFilter() override { return sel_create_select_filter().release(); }
    void ResetSelectCursor() override { selt_reset_select_cursor(); }
    // The order of the arguments differs: here the type comes before the sub number, in
    // selt_fetch_selected after it.
    int FetchNextSelected(int* id, int* type, int* sub) override {
        // Rows from GR_O_TEXT upwards are skipped, not taken as the end: with a part, a text and a
        // part selected, two calls return 1 and the third returns 0. Skipped rows are written to
        // the same variables, so after 0 these need not describe an object of the model.
        while (selt_fetch_selected(id, sub, type))
            if (*type < GR_O_TEXT) return 1;  // of the model
        return 0;
    }
    // The camera is that of the world current at the moment of the call; the library does not
    // choose it.
    int GetViewCamera(Vector_c& min, Vector_c& max) override { return applGetViewCamera(wrld_get_current_world(), min, max); }

    std::string GetLabelText(Text_t key) override { return kit_das_getstring(key.c_str()); }
    std::string GetCurrentLanguage() override { return kit_das_getcurrentlanguage(); }
    void ClearInfo() override { msgClearInfo(); }
    void ShowInfo(Text_t group, Text_t key) override { msgShowInfo(group, key); }
    void ShowInfoText(Text_t group, Text_t key, Text_t argument) override { msgShowInfoText(group, key, argument); }
    void ShowMessage1Dialog(Text_t group, Text_t key, Text_t argument, int kind) override {
        msgShowMessage1Dialog(group, key, argument, kind);
    }
    // The last number is not used. An empty text reaches the dialog as null.
    void ShowErrorDialog(int code, Text_t text, int) override;
    int DisplayQuestionDialog(const std::string (&texts)[10]) override;  // title, frame, picture, message, buttons; from 1
    int ReadAilFile(Text_t path, int) override { return kit_read_ail_file(path.c_str()); }
    int ShowLogFile(Text_t name, int scrollToEnd) override { return DisplayTextFile(name, scrollToEnd); }
    std::string GetUserName() override { return applGetUserName(); }

    analysis::AnalysisModel_i* GetCurrentAnalysisModel() override { return analysisGetCurrentModel(); }
    // The names of this and the next three operations say little about where they lead: all go to
    // the optimisation results. GetAnalysisModelValue in particular calls
    // vamOptimisationAddResult, so do not take it for a plain read.
    int SetAnalysisStateWord(int value) override { return vamOptimisationSetResultValue(value); }
    int GetAnalysisModelValue(int key, Text_t profile) override { return vamOptimisationAddResult(key, profile); }
    int ExportAnalysisModelObjects(const Ids_t& parts, Texts_t groups) override { return vamOptimisationShowCollected(parts, groups); }
    int CollectAnalysisObjects(const Ids_t& parts, Texts_t profiles, Texts_t groups) override {
        return vamOptimisationShowResults(parts, profiles, groups);
    }

    std::string DrawingsOp07(int object, int kind, int n) override { return drawings::Drawings_i::Get()->GetPositionText(object, kind, n); }
    bool DrawingsOp76(Text_t name, int object, std::string& text) override {
        return drawings::Drawings_i::Get()->GetReportProperty(name, object, text);
    }
    // The arguments change places: RunCurrentPlugin takes the object first and then the name.
    int RunPlugin(Text_t name, int object) override { return RunCurrentPlugin(object, name); }
    int CreatePartFromPoints(const Vector_c& a, const Vector_c& b, Text_t profile, Text_t material) override;
    bool CatalogFileAction(catalogs::ProfileManager_i* catalog, int kind) override { return diaCatalogFileActionForKind2(catalog, kind); }
};
