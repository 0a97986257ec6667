// Which parts belong to the active analysis model, and how near they must be to meet. What is confirmed here also begins new models.

#include "analysis/dialogs/model_dialog.h"

#include <algorithm>

#include "analysis/dialogs/model_rules.h"
#include "analysis/manager/analysis_commands.h"
#include "analysis/manager/model_manager.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/text.h"
#include "groups/object_group_files.h"

namespace {

constexpr char dialog_[] = "analysis_model_dialog", rules[] = "analysis_model_rules_dialog";

// clang-format off
#define MODEL_MEMBERS(TEXT, INTEGER, REAL) \
    TEXT(aInFile, "get_menu") \
    TEXT(aOutFile, "saveas_file") \
    INTEGER(TypeEnable, "type_enable", 1) \
    INTEGER(Type, "type", 1) \
    INTEGER(FilterNameEnable, "filter_enable", 1) \
    TEXT(aFilterName, "filter") \
    INTEGER(ExactConnectivityEnable, "exact_connectivity_enable", 1) \
    INTEGER(ExactConnectivity, "exact_connectivity", 0) \
    INTEGER(RigidLinkLimitEnable, "rigid_link_limit_enable", 1) \
    REAL(RigidLinkLimit, "rigid_link_limit", 0) \
    INTEGER(BeamMergeDistanceEnable, "beam_merge_distance_enable", 1) \
    REAL(BeamMergeDistance, "beam_merge_distance", 0) \
    INTEGER(PlateMergeDistanceEnable, "plate_merge_distance_enable", 1) \
    REAL(PlateMergeDistance, "plate_merge_distance", 300) \
    INTEGER(JointRestraintsEnable, "joint_restraints_enable", 1) \
    INTEGER(JointRestraints, "joint_restraints", 0) \
    INTEGER(ToleranceEnable, "tolerance_enable", 1) \
    REAL(Tolerance, "tolerance", 1) \
    INTEGER(PlateExtrasEnable, "plate_extras_enable", 1) \
    INTEGER(PlateExtras, "plate_extras", 1)
// clang-format on

struct dia_analysis_model_dialog_t {
// The struct, the field table and the layout below are all expanded from MODEL_MEMBERS, so a new
// row reaches the three of them together. The quoted name is that of the dialog field and may
// differ from the member, as with aFilterName and "filter".
#define TEXT(member, field) char member[81] = "";
#define INTEGER(member, field, value) int member = value;
#define REAL(member, field, value) double member = value;
    MODEL_MEMBERS(TEXT, INTEGER, REAL)
#undef TEXT
#undef INTEGER
#undef REAL
};
using Record_t = dia_analysis_model_dialog_t;
DA_RECORD(dia_analysis_model_dialog_t);
#define TEXT(member, field) DA_FIELD(Record_t, field, member),
// Whole and real numbers share one macro here, because the table needs neither the default value
// nor a distinction of type.
#define NUMBER(member, field, value) DA_FIELD(Record_t, field, member),
// The empty braces after the last row add an empty closing entry; the layout further down has
// none.
constexpr da_field_t fields[] = {MODEL_MEMBERS(TEXT, NUMBER, NUMBER){}};
#undef TEXT
#undef NUMBER
DA_DIALOG(analysis_model_dialog, fields);

// The dialog edits record, while confirmed changes only in CanModify. New models take their
// defaults from confirmed, so values typed but not confirmed don't reach them. Before the first
// confirmation it holds the defaults of MODEL_MEMBERS, such as a beam merge distance of 0.
Record_t record, confirmed;

class diaAnalysisModel_ci : public diaCommonDialog_ci {
public:
    diaAnalysisModel_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        if (!Display(&record)) return;
        // The menu gets its entries before the model is read, so that the model's filter name
        // meets a list that can contain it.
        FillFilterMenu();
        GetAndNote(analysisGetCurrentModelId());  // once more after each change, such as an undo
        FillAttributeFileOptionMenu("get_menu", ".adgeom");
    }
    // The dialog of rules is opened from this one and doesn't outlive it.
    ~diaAnalysisModel_ci() override { diaCloseDialogByName(rules); }
    bool OnCommand(const DString_c& command) override {
        if (command == "COMMAND_OK" || command == "COMMAND_APPLY") return Modify();
        if (command == "Rules") return diaShowDialogByName(rules);
        // Both buttons use the same method with the two lists swapped.
        if (command == "AddParts") return Take(added, removed);
        if (command == "RemoveParts") return Take(removed, added);
        return diaCommonDialog_ci::OnCommand(command);
    }
    bool CanModify() override;
    bool GetFromObject(const int*) override;  // the active model

private:
    // Keeps a part in at most one of the lists, and once at most. If part 7 is added and then
    // removed, it leaves added and goes into removed, so the last button pressed decides.
    bool Take(Ids_t& into, Ids_t& from) {  // the selected parts; they wait for OK
        for (const int id : analysisCollectSelectedParts()) {
            if (!std::ranges::count(into, id)) into.push_back(id);
            std::erase(from, id);
        }
        ShowWaiting();
        return true;
    }
    void ShowWaiting() {
        diaFieldSetLabelText("waiting_parts", added.empty() && removed.empty()
                                                  ? ""
                                                  : tools::FormatText(diaGetLabelText("albl_ad_waiting_parts"),
                                                                      static_cast<int>(added.size()), static_cast<int>(removed.size())));
    }
    void FillFilterMenu() {
        std::vector<std::string> names;
        diaListAttributeFiles(".SObjGrp", true, nullptr, names);
        diaListAttributeFiles(".ObjGroup", true, "----------------", names);
        diaListAttributeFiles(".msf", false, "-----------------", names);
        // The first entry pairs an empty value with the label for none. The others point into the
        // strings of names, which must stay unchanged until the menu has been set.
        std::vector<const char*> values{""}, labels{diaGetLabelText("albl_None")};
        for (const std::string& name : names) {
            values.push_back(name.c_str());
            labels.push_back(name.c_str());
        }
        diaSetOptionMenuStrings("filter", labels.data(), values.data(), static_cast<int>(values.size()));
    }

    // Parts waiting for OK or Apply. They live as long as the dialog, so closing it without
    // confirming drops them.
    Ids_t added, removed;
};

// Ignores the id, since the active model is the source. Four members come from the model; the
// others keep what the record already held. Without an active model nothing is touched and the
// result is false.
bool diaAnalysisModel_ci::GetFromObject(const int*) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model) return false;
    tools::CopyUtf8(record.aFilterName, model->GetModelFilter());
    record.ExactConnectivity = model->GetExactConnectivity();
    record.RigidLinkLimit = model->GetRigidLinkLimit();
    record.BeamMergeDistance = model->GetMergeDistance();
    ShowWaiting();
    constexpr int full = 1, byFilter = 2;  // only these look for parts; a full one has them all
    const int method = model->GetCreationMethod();
    // Method 1 leaves the filter usable and blocks adding and removing; method 2 allows all of it;
    // any other method, say 3, blocks the filter but allows adding and removing.
    diaSetFieldAttributeFlag("filter", diaFieldSensitive, method == full || method == byFilter);
    for (const char* button : {"add", "remove"}) diaSetFieldAttributeFlag(button, diaFieldSensitive, method != full);
    return diaSetFieldValues();
}

// Works in two stages: the settings are put on the model and committed, then the waiting parts are
// removed and added, and last the model is refreshed with both in place.
bool diaAnalysisModel_ci::CanModify() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model || !diaGetFieldValues()) return false;
    model->SetModelFilter(record.aFilterName);
    model->SetExactConnectivity(record.ExactConnectivity != 0);
    model->SetRigidLinkLimit(record.RigidLinkLimit);
    model->SetMergeDistance(record.BeamMergeDistance);
    confirmed = record;
    // Leaving here keeps both lists, so the waiting parts are still there for another attempt.
    if (!model->Commit()) return false;
    if (!removed.empty()) model->RemoveObjects(removed, false);
    if (!added.empty()) model->AddObjects(added, false);
    // Cleared once handed over; otherwise the next Apply would remove and add the same parts
    // again.
    added.clear();
    removed.clear();
    model->Refresh();
    ShowWaiting();
    return true;
}

// Ignores which dialog raised the command and always addresses the model dialog.
int diaAnalysisModelCB(const char*, const char*, const char* command) {
    diaSendCommandToDialog(dialog_, command, nullptr);
    return 1;
}

int diaAnalysisModelVCB() { return 0; }  // its values wait for OK

}  // namespace

DIA_FACTORY(diaAnalysisModel_ci);
DA_CALLBACK(diaAnalysisModelCB);
DA_CALLBACK(diaAnalysisModelVCB);

void* adModelDialogRecord() { return &record; }

// Describes the members of the record that adModelDialogRecord hands out, so the two belong
// together. The table is static so that it still exists after the return.
gr_resource_t adModelDialogLayout() {
#define TEXT(member, field) GR_FIELD(Record_t, member),
#define NUMBER(member, field, value) GR_FIELD(Record_t, member),
    static constexpr gr_resource_field_t layout[] = {MODEL_MEMBERS(TEXT, NUMBER, NUMBER)};
#undef TEXT
#undef NUMBER
    return {"dia_analysis_model_dialog_t", layout};
}

// Joins two sources: the numbers last confirmed in this dialog and the rules in the file named
// standard, which is read anew on each call. If that file isn't found, both lists of rules stay
// empty and the result is still true.
bool analysisGetGeometryDefaults(GeometryDefaults_s& defaults) {
    adPriorityRules_t priorities;
    adConnectivityRules_t connectivity;
    adReadModelRulesFile("standard", priorities, connectivity);
    // The values are matched by position, so their order must follow the members of
    // GeometryDefaults_s.
    defaults = {confirmed.ExactConnectivity != 0, confirmed.RigidLinkLimit, confirmed.BeamMergeDistance, adPrioritiesForLibrary(priorities),
                adRulesForLibrary(connectivity)};
    return true;
}
