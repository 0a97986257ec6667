/*
 * Shows and changes the analysis properties of parts, with one dialog class for the different
 * kinds of part. Each kind has a stored record, the applied values, and a working record that the
 * fields are bound to; reading a part fills the working record, and Apply copies it to the stored
 * one. Modify first plans a change for each selected part, then asks the user where analysis
 * models disagree, and only then writes. Callbacks tick the value that was touched and run the
 * rules that show, hide or grey fields. The field helpers act on the current dialog, so callbacks
 * open a scope for theirs first.
 */
#include "analysis/dialogs/part_dialog.h"

#include <algorithm>
#include <set>

#include "analysis/design/design_tab.h"
#include "analysis/dialogs/analysis_objects.h"
#include "analysis/dialogs/part_defaults.h"
#include "analysis/dialogs/part_record.h"
#include "analysis/dialogs/restraints.h"
#include "analysis/loads/load_groups.h"
#include "analysis/manager/analysis_commands.h"
#include "analysis/manager/analysis_questions.h"
#include "analysis/manager/model_display.h"
#include "analysis/manager/model_manager.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/enter_key.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "calvix/analysis.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/field_callbacks.h"
#include "dialogs/object/object_openers.h"
#include "fundora/text.h"
#include "indexa/catalogs.h"
#include "view/selection/selection_table.h"

namespace {

using Record_t = dia_analysis_part_attr_t;

DA_RECORD(dia_analysis_part_attr_t);
DA_RECORD(dia_member_designpar_table_item_t);
// The list of fields is included here with macros that keep just the member and the field name.
// They are undefined afterwards, because setEnables includes the same list with another meaning.
// The empty entry closes the table.
constexpr da_field_t fields[] = {
#define TEXT(member, size, field) DA_FIELD(Record_t, field, member),
#define INTEGER(member, field, ...) DA_FIELD(Record_t, field, member),
#define REAL(member, field, ...) DA_FIELD(Record_t, field, member),
#define ENABLE(member, field) DA_FIELD(Record_t, field, member),
#include "analysis/dialogs/part_fields.inc"
#undef TEXT
#undef INTEGER
#undef REAL
#undef ENABLE
#define COLUMN(member) DA_FIELD(dia_member_designpar_table_item_t, #member, member)
    COLUMN(DesignParEnable),
    COLUMN(DesignParName),
    COLUMN(DesignParUseDefault),
    COLUMN(DesignParValue),
    COLUMN(DesignParUnit),
#undef COLUMN
    {}};
DA_DIALOG(analysis_part_dialog, fields);

constexpr char definition_[] = "analysis_part_dialog";

analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }

// Null while there is no model set, so callers test the result before they use it.
analysis::AnalysisModel_i* defaultsOfParts() { return library().GetModelSet() ? library().GetModelSet()->GetPartDefaults() : nullptr; }

// The analysis models that a part's properties are those of: the active one, else all that hold it.
std::vector<analysis::AnalysisModel_i*> modelsOf(int physical) {
    // The active model is returned without a look at whether it holds the part. Callers must still
    // select the part in it and cope with a failure.
    if (analysis::AnalysisModel_i* const active = analysisGetCurrentModel()) return {active};
    std::vector<analysis::AnalysisModel_i*> found;
    analysis::ModelSet_i* const all = library().GetModelSet();
    for (const int id : all ? all->GetIds() : Ids_t())
        if (analysis::AnalysisModel_i* const model = all->Get(id); model->FindPart(physical)) found.push_back(model);
    return found;
}

std::string listed(const std::vector<std::string>& names) {
    std::string text;
    for (const std::string& name : names) text += (text.empty() ? "" : ", ") + name;
    return text;
}

// "Model 1, Model 2 (different in Model 3)", as each analysis model may be a variant
std::string describe(const std::vector<analysis::AnalysisModel_i*>& models, int physical) {
    Record_t first{};
    // With every value enabled, the comparison below covers the whole record and not just what
    // happens to be ticked.
    adPartEnableAll(first);
    std::vector<std::string> same, others;
    for (analysis::AnalysisModel_i* const model : models) {
        const std::unique_ptr<coAnalysisPart_c> part = library().NewPart();
        if (!part->Select(model->GetId(), physical)) continue;
        // The first model in which the part is found sets the standard; models without the part
        // appear in neither list.
        if (same.empty()) adPartReadFields(part->Record(), first);
        (adPartHasFields(part->Record(), first) ? same : others).push_back(model->GetName());
    }
    return others.empty() ? listed(same)
                          : tools::FormatText(diaGetLabelText("albl_ad_part_differs"), listed(same).c_str(), listed(others).c_str());
}

int materialClassOf(int physical) {  // 1 steel, 2 concrete, 5 timber; 0 others
    // If the record can't be read or the catalog doesn't know the material, the result is 0, and
    // callers then leave the design tab alone.
    db_part_s part;
    int material = 0;
    return models().ReadObjectRecord(physical, DB_PART, part) && models().GetMaterialCatalog()->GetMaterialType(part.material, material)
               ? material
               : 0;
}

using Kept_t = std::vector<da_field_t>;

// The plan for one physical part, made before anything is written, so that the question about
// variants can be asked once for the whole selection.
struct Change_s {
    int part = 0;
    Record_t values{};
    Kept_t kept;                                               // of which the part has its own value in each analysis model
    // The pointers are borrowed from the library. A model is in one of the two lists, until
    // CanModify appends the variants to the models on the user's yes.
    std::vector<analysis::AnalysisModel_i*> models, variants;  // that get it; that have been given something else there
};

// Replaces the kept fields by what this part has in this model. The record is read only if some
// field is kept; otherwise own equals values and nothing changes. It works on its own copy, so the
// plan can be used again for the next model.
Record_t valuesFor(const db_analysis_part_s& part, Record_t values, const Kept_t& kept) {
    Record_t own = values;
    if (!kept.empty()) adPartReadFields(part, own);
    diaPutOwnValues(kept, &values, &own);
    return values;
}

// While no analysis model is active, a change counts for new ones, too.
Change_s changeOf(int physical, const Record_t& wanted, const Kept_t& kept) {
    Change_s change{physical, wanted, kept, modelsOf(physical), {}};
    const std::unique_ptr<coAnalysisPart_c> part = library().NewPart();
    // With one model or none there is nothing to compare, and the wanted values go through as they
    // are.
    if (auto& models = change.models; models.size() > 1 && part->Select(models.front()->GetId(), physical)) {
        change.values = valuesFor(part->Record(), wanted, kept);
        // Only real changes should decide what a variant is. If nothing differs from the first
        // model, the full wanted values are used, so that the other models are still compared and
        // written.
        if (!adPartKeepChanges(part->Record(), change.values)) change.values = wanted;
        // The copy brings along which values are enabled; the part's present values are then
        // filled in. This must come before the partition, which selects the part in other models.
        Record_t before = change.values;
        adPartReadFields(part->Record(), before);
        // A model is ordinary if its part has the old values or already the new ones. Say the
        // profile is P1 in models A and B, P2 in C, and P3 is wanted: A and B are ordinary, C is a
        // variant. Had C held P3, it would be ordinary, too.
        const auto variants = std::ranges::stable_partition(models, [&](analysis::AnalysisModel_i* model) {
            return part->Select(model->GetId(), physical) &&
                   (adPartHasFields(part->Record(), before) || adPartHasFields(part->Record(), change.values));
        });
        // Copied before the erase, as the range points into the very vector that is shortened.
        change.variants.assign(variants.begin(), variants.end());
        models.erase(variants.begin(), variants.end());
    }
    // This also covers a part that is in no analysis model yet: the defaults are then the only
    // place that gets the change.
    if (!analysisGetCurrentModel() && defaultsOfParts()) change.models.push_back(defaultsOfParts());
    return change;
}

bool write(const Change_s& change, analysis::AnalysisModel_i& model) {  // false: the part isn't in it
    const std::unique_ptr<coAnalysisPart_c> part = library().NewPart();
    const auto select = [&] { return part->Select(model.GetId(), change.part); };
    // A part missing from the defaults is added there and selected again. In other models it isn't
    // added, which is why takeIn has to run before this.
    if (!select() && !(&model == defaultsOfParts() && model.AddObjects({change.part}, false) && select())) return false;
    // The kept fields are looked up anew for each model, since the part may have different values
    // of its own in each.
    adPartWriteFields(valuesFor(part->Record(), change.values, change.kept), true, part->Record());
    if (const int material = materialClassOf(change.part)) vamDesignTabApplyToObject(part.get(), true, material);
    return part->Modify();
}

int32_t integer(const std::string& field) {
    int32_t value = 0;
    diaGetFieldValue(field.c_str(), &value);
    return value;
}
void setInteger(const std::string& field, int32_t value) { diaSetFieldValue(field.c_str(), &value); }

// --- Rules of the current dialog

void updateEnd(const std::string& end) {
    // The end is "1" or "2" and becomes part of the field names, as in support1 or
    // container_rotations2.
    const bool isSupport = integer("support" + end) != 0;
    adUpdateRestraintFields(end, isSupport);
    for (const std::string& field : {"support" + end + "_rotation_enable", "optionmenu_rotated" + end, "pb_set_support" + end + "_rotation",
                                     "container_rotations" + end})
        diaSetFieldAttributeFlag(field, diaFieldVisible, isSupport);
    if (isSupport) adUpdateRotatedOption(end);
}

void updateComposite() {
    const int composite = integer("CompositeBeam");
    constexpr int slabAbove = 2;
    const auto sensitive = [](const char* field, bool on) { diaSetFieldAttributeFlag(field, diaFieldSensitive, on); };
    sensitive("ContainerCompositeBeam2", composite != 0);
    double divisor = 0;
    constexpr double least = 0.0001, usual = 8;
    diaGetFieldValue("CBDiv", &divisor);
    // Corrects the divisor only where it contradicts the choice: composite with 0 gives 8, not
    // composite with 8 gives 0. A divisor of 5 on a composite beam stays 5.
    if ((composite != 0) != (divisor >= least)) divisor = composite ? usual : 0;
    diaSetFieldValue("CBDiv", &divisor);
    diaSetFieldValue("CBDiv2", &divisor);
    // The container was made insensitive above, so its single fields need no rules now.
    if (!composite) return;
    const bool isLeftTyped = integer("CBWidthModeLeft") == 0, isRightTyped = integer("CBWidthModeRight") == 0;
    // The divisor is of use as long as at least one side has its width worked out. CBDiv2 merely
    // repeats it and can't be edited.
    sensitive("CBDiv", !isLeftTyped || !isRightTyped);
    sensitive("CBDiv2", false);
    sensitive("CBWidthLeft", isLeftTyped);
    sensitive("CBWidthRight", isRightTyped);
    for (const char* field : {"cb_material", "CBSelectMaterial", "cb_slab_thickness"}) sensitive(field, composite != slabAbove);
}

void updateTabs() {
    // The class decides between the bar and the area tabs. These starting values count only if the
    // call below leaves them alone; class 2 then gives the bar tabs.
    int analysisClass = 2, analysisType = 8;
    const int code = integer("analysis_class_type");
    adPartClassOfTypeCode(code, analysisClass, analysisType);
    const bool isBar = analysisClass == 1 || analysisClass == 2 || analysisClass == 99;
    for (const char* tab : {"tabReleases1", "tabReleases2", "tabComposite", "tabbeditem_bar_attributes", "ContainerBarPosition"})
        diaSetFieldAttributeFlag(tab, diaFieldVisible, isBar);
    for (const char* item : {"tabSpanning", "tabbeditem_area_attributes", "ContainerAreaLoads"})
        diaSetFieldAttributeFlag(item, diaFieldVisible, !isBar);
    constexpr int rigidSlab = 19, rigidPlate = 27;
    // The two codes are the diaphragm entries of the slab and the contour plate in fillClassMenu
    // and must change together with them.
    diaSetFieldAttributeFlag("rigid_diaph_properties", diaFieldVisible, code == rigidSlab || code == rigidPlate);
    if (isBar) updateComposite();
    for (const char* end : {"1", "2"}) {
        updateEnd(end);
        // An offset can be typed only with offset type 0; in the same way an axis coordinate below
        // needs modifier 1.
        diaSetFieldAttributeFlag(std::string("offset_x") + end, diaFieldSensitive, integer(std::string("offset_type") + end) == 0);
    }
    for (const char* axis : {"x", "y", "z"})
        diaSetFieldAttributeFlag(std::string("axis_coord_") + axis, diaFieldSensitive, integer(std::string("axis_modifier_") + axis) == 1);
}

void fillLoadGroups() {
    // Both lists grow in step, as the menu pairs them by position. Id 0 stands for no group and
    // comes first, so it is there even without load groups.
    std::vector<int> ids{0};
    std::vector<std::string> names{diaGetLabelText("albl_None")};
    for (const auto& [id, name] : loadmListGroups()) {
        ids.push_back(id);
        names.push_back(name);
    }
    std::vector<const char*> labels;
    // The pointers are taken once the names are complete; a later push_back could move the strings
    // and leave them dangling.
    for (const std::string& name : names) labels.push_back(name.c_str());
    constexpr int surfaceLoad = 120;
    for (const char* number : {"1", "2", "3", "4", "5", "6"}) {
        diaFieldSetLabelText((std::string("LoadUnit") + number).c_str(), untGetUnitLabel(surfaceLoad).c_str());
        diaSetOptionMenuInts((std::string("loadgen_group") + number).c_str(), labels.data(), ids.data(), static_cast<int>(ids.size()));
    }
}

void setEnables(int on) {
// Here only the ENABLE lines of the field list produce code, one setInteger for each tick box, so
// a value added to the list is covered without a change here.
#define TEXT(member, size, field)
#define INTEGER(member, field, ...)
#define REAL(member, field, ...)
#define ENABLE(member, field) setInteger(field, on);
#include "analysis/dialogs/part_fields.inc"
#undef TEXT
#undef INTEGER
#undef REAL
#undef ENABLE
    vamDesignTabSetEnables(on);
}

// How a part can be classed. What the engine can't calculate is told when the analysis runs.
void fillClassMenu(std::string_view dialog) {
    // Leaves the bare kind: analysis_part_beam_dialog becomes beam. The name must have both the
    // prefix and the suffix, because nothing checks its length before cutting.
    dialog.remove_prefix(std::string_view("analysis_part_").size());
    dialog.remove_suffix(std::string_view("_dialog").size());
    constexpr const char *truss = "albl_Vam_MemberAnalysisTypeTruss", *compression = "albl_Vam_MemberAnalysisTypeCompression",
                         *tension = "albl_Vam_MemberAnalysisTypeTension", *ignore = "albl_Vam_MemberAnalysisTypeIgnore",
                         *shell = "albl_Vam_MemberAnalysisTypeShell", *plate = "albl_Vam_MemberAnalysisTypePlate",
                         *membrane = "albl_Vam_MemberAnalysisTypeMembrane", *diaphragm = "albl_Vam_MemberAnalysisTypeRigidDiaph",
                         *shearWall = "albl_Vam_MemberAnalysisTypeShearWall", *mat = "albl_Vam_MemberAnalysisTypeMatFoundation";
    // The code goes to adPartClassOfTypeCode when the menu is read. Without a type the entry shows
    // the class label alone, as code 5 does for a beam; code 6 adds " - " and the truss label.
    struct Entry_s {
        int code;
        const char* type;
    };
    struct Class_s {
        const char* label;
        std::vector<Entry_s> entries;
    };
    const Class_s column{"albl_Column", {{1, nullptr}, {29, truss}, {2, compression}, {3, tension}, {4, ignore}}},
        secondaryColumn{"albl_Secondary", {{10, nullptr}, {12, compression}, {13, tension}, {14, ignore}}},
        beam{"albl_Beam", {{5, nullptr}, {6, truss}, {7, compression}, {8, tension}, {9, ignore}}},
        secondary{"albl_Secondary", {{10, nullptr}, {11, truss}, {12, compression}, {13, tension}, {14, ignore}}},
        plainSlab{"albl_ad_class_slab", {{15, shell}, {16, plate}}},
        wall{"albl_ad_class_wall", {{21, shell}, {22, shearWall}, {23, ignore}}},
        slab{"albl_ad_class_slab", {{15, shell}, {16, plate}, {17, membrane}, {18, mat}, {19, diaphragm}, {20, ignore}}},
        contour{"albl_Contour_plate", {{24, shell}, {25, plate}, {26, membrane}, {27, diaphragm}, {28, ignore}}};
    // Code 0 with an empty text is the entry for no choice.
    std::vector<std::string> texts{""};
    std::vector<int> codes{0};
    const auto add = [&](std::initializer_list<std::string_view> dialogs, std::initializer_list<const Class_s*> classes) {
        if (!std::ranges::count(dialogs, dialog)) return;
        for (const Class_s* each : classes)
            for (const auto& [code, type] : each->entries) {
                // Classes overlap, and a code may stand in the menu once. For xm_slab, plainSlab
                // has already brought 15 and 16 when slab comes, so slab adds only 17 to 20.
                if (std::ranges::count(codes, code)) continue;
                codes.push_back(code);
                texts.push_back(diaGetLabelText(each->label));
                if (type) texts.back() += std::string(" - ") + diaGetLabelText(type);
            }
    };
    // The order of these calls is the order in the menu. A dialog can be named in several of them
    // and collects the classes of each.
    add({"column", "xm_column", "xm_pad_footing", "xm_panel"}, {&column, &secondaryColumn});
    add({"beam", "xm_beam", "twin_profile", "beam_orthogonal", "xm_strip_footing", "contour_plate", "xm_slab"},
        {&beam, &secondary, &plainSlab});
    add({"xm_panel", "xm_column"}, {&wall});
    add({"xm_slab", "xm_beam"}, {&slab});
    add({"contour_plate", "beam", "column"}, {&contour});
    std::vector<const char*> labels;
    for (const std::string& text : texts) labels.push_back(text.c_str());
    diaSetOptionMenuInts("analysis_class_type", labels.data(), codes.data(), static_cast<int>(codes.size()));
}

// --- The dialog

class diaAnalysisPart_ci : public diaCommonDialog_ci {
public:
    diaAnalysisPart_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        kind = adPartFindByDialog(std::string(name));
        if (!kind) return;
        // The record must hold values before Display binds the fields to it, and the class menu
        // must be filled before ShowStored selects an entry in it.
        kind->working = kind->stored;
        if (!Display(&kind->working)) return;
        fillClassMenu(kind->dialog);
        ShowStored();
    }
    bool OnCommand(const DString_c& command) override;
    bool CanModify() override;
    bool GetFromObject(const int* id) override;
    bool ToggleEnables() override {
        // Static, so the state is shared by the dialogs of this class; the first call clears the
        // ticks.
        static int on = 1;
        setEnables(on = !on);
        return true;
    }

private:
    void Show(const std::string& of) {
        // Menus are filled before the values are set, as a value can only select an entry that
        // exists. The rules come after that, because they read the fields.
        fillLoadGroups();
        dia_fill_object_group_menu(kind->working.RigidDiaphragmFilter, "rigid_diaphragm_filter");
        FillAttributeFileOptionMenu("get_menu", kind->extension);
        diaFieldSetValues();
        updateTabs();
        ShowTitle(of);
    }
    void ShowTitle(const std::string& of) {
        // Kept without the dialog's title, so that FollowActiveModel can compare it with a new
        // description.
        shownOf = of;
        const std::string title = diaGetLabelText(kind->title);
        diaSetFrameTitle(m_Name, (of.empty() ? title : title + " - " + of).c_str());
    }
    bool ShowStored() {
        shownPart = 0;
        kind->working = kind->stored;
        Show(diaGetLabelText("albl_ad_part_applied_values"));
        vamDesignTabShow(kind->extension, kind->name);
        return true;
    }
    void ShowPart(const coAnalysisPart_c& part) {
        // Needs shownPart and the working record to be set by the caller; the title and the fields
        // are taken from them.
        Show(describe(modelsOf(shownPart), shownPart));
        if (const int material = materialClassOf(shownPart)) vamDesignTabShowObject(&part, kind->name, material);
    }
    void FollowActiveModel();

    int shownPart = 0;  // physical; 0: the stored values
    // The part's record as last read, against which typed values are told from untouched ones.
    db_analysis_part_s shownAs;
    std::string shownOf;  // analysis models
    // Stays null for a dialog name that belongs to no kind, so the overrides that use it test it
    // first. The object isn't owned here: functions outside the class find the same one by name.
    adPartKind_t* kind = nullptr;
};

bool diaAnalysisPart_ci::OnCommand(const DString_c& command) {
    if (!kind) return false;
    if (command == "COMMAND_OK" || command == "COMMAND_APPLY") {
        // If the fields can't be read, the stored values stay as they were. No part is changed
        // here; that is the task of CanModify.
        if (diaFieldGetValues()) {
            kind->stored = kind->working;
            vamDesignTabStore(kind->extension);
        }
        return true;
    }
    if (command == "COMMAND_CANCEL") {
        analysisRefreshDisplay();
        return false;
    }
    if (command == "display_applied_values") return ShowStored();
    if (command == "ACTIVE_MODEL") {
        FollowActiveModel();
        return true;
    }
    return diaCommonDialog_ci::OnCommand(command);
}

// An analysis part, or a part of the building. Others belong to the dialog of their own kind.
bool diaAnalysisPart_ci::GetFromObject(const int* id) {
    if (!kind || !id) return false;
    const int physical = models().GetObjectType(*id) == DB_ANALYSIS_PART ? library().GetPhysicalPartOf(*id) : *id;
    if (adPartKindOfPhysicalPart(physical) != kind) return false;
    const std::vector<analysis::AnalysisModel_i*> of = modelsOf(physical);
    // A part that is in no model is read from the defaults. If an active model lacks the part, the
    // selection fails and the stored values are shown instead.
    analysis::AnalysisModel_i* const model = of.empty() ? defaultsOfParts() : of.front();
    const std::unique_ptr<coAnalysisPart_c> part = library().NewPart();
    if (!model || !part->Select(model->GetId(), physical)) return ShowStored();
    adPartReadFields(part->Record(), kind->working);
    shownPart = physical;
    shownAs = part->Record();
    ShowPart(*part);
    setEnables(diaGetDialogEnableState());
    return true;
}

// What the user has typed and not yet given to a part stays; the rest is that of the analysis model which counts now.
void diaAnalysisPart_ci::FollowActiveModel() {
    const std::vector<analysis::AnalysisModel_i*> of = shownPart ? modelsOf(shownPart) : std::vector<analysis::AnalysisModel_i*>();
    const std::unique_ptr<coAnalysisPart_c> part = library().NewPart();
    // Nothing is done for the stored values, for an unchanged description, or if the fields can't
    // be read.
    if (of.empty() || describe(of, shownPart) == shownOf || !diaFieldGetValues()) return;
    // The model now active lacks the part: just the title changes, and the fields keep what they
    // show.
    if (!part->Select(of.front()->GetId(), shownPart)) return ShowTitle(of.front()->GetName());
    Record_t typed = kind->working;
    const bool isTyped = adPartKeepChanges(shownAs, typed);
    // Taken before the typed values go onto the record, so they still count as typed at the next
    // switch. If P1 was shown, P2 was typed and the new model has P3, then shownAs holds P3 while
    // the field shows P2.
    shownAs = part->Record();
    // Changes the record in memory only, as a way to merge typed and present values. Without a
    // Modify nothing is saved.
    if (isTyped) adPartWriteFields(typed, true, part->Record());
    adPartReadFields(part->Record(), kind->working);
    ShowPart(*part);
}

// What was drawn later gets the change, too, if it may join the active analysis model. False: it may not
bool takeIn(const std::vector<Change_s>& changes) {
    analysis::AnalysisModel_i* const active = analysisGetCurrentModel();
    Ids_t missing;
    for (const Change_s& change : changes)
        if (active && !active->FindPart(change.part)) missing.push_back(change.part);
    if (missing.empty()) return true;
    const std::string question =
        tools::FormatText(diaGetLabelText("albl_ad_parts_not_in_model_add"), int(missing.size()), int(changes.size()));
    // After a no the caller still changes those parts that are in the model; for the missing ones
    // write returns false.
    if (analysisAsk(question.c_str(), {"albl_Yes", "albl_No"}) != 1) return false;
    active->AddObjects(missing, true);
    return true;
}

bool diaAnalysisPart_ci::CanModify() {
    if (!kind || !diaFieldGetValues()) return false;
    // Nothing is written in this first loop, so each comparison sees the parts as they were before
    // the change.
    const Kept_t kept = diaKeptFields(m_Name, definition_);
    std::vector<Change_s> changes;
    std::vector<std::string> variants;
    for (const int id : analysisCollectSelectedParts()) {
        const adPartKind_t* const own = adPartKindOfPhysicalPart(id);
        // Columns that are selected along with beams take the values of the beam dialog, too; the
        // reverse doesn't hold.
        const bool isColumnAmongBeams =
            own && ((kind->name == std::string_view("beam") && own->name == std::string_view("column")) ||
                    (kind->name == std::string_view("concrete_beam") && own->name == std::string_view("concrete_column")));
        if (own != kind && !isColumnAmongBeams) continue;
        changes.push_back(changeOf(id, kind->working, kept));
        for (analysis::AnalysisModel_i* const variant : changes.back().variants)
            if (!std::ranges::count(variants, variant->GetName())) variants.push_back(variant->GetName());
    }
    // At most one of the two questions comes up: this one needs an active model, while variants
    // are looked for only when modelsOf gives several, which an active model rules out.
    const bool isRefused = !takeIn(changes);
    const bool takesVariants =
        !variants.empty() && analysisAsk(tools::FormatText(diaGetLabelText("albl_ad_part_of_variants"), listed(variants).c_str()).c_str(),
                                         {"albl_ad_part_change_variants", "albl_ad_part_keep_variants"}) == 1;
    Ids_t changed;
    for (Change_s& change : changes) {
        if (takesVariants) change.models.insert(change.models.end(), change.variants.begin(), change.variants.end());
        bool isWritten = false;
        // The |= operator doesn't short-circuit, so the part is written to each model even after a
        // success. One success is enough for it to count as changed.
        for (analysis::AnalysisModel_i* const model : change.models) isWritten |= write(change, *model);
        if (isWritten) changed.push_back(change.part);
    }
    if (analysis::AnalysisModel_i* const active = analysisGetCurrentModel(); active && !changed.empty()) active->UpdateParts(changed);
    // Silent after a refusal, as the user then knows why nothing happened.
    if (changed.empty() && !changes.empty() && !isRefused) msgShowInfo("info", "parts_not_in_analysis_model");
    // The shown part may be among those just written. Without a fresh record, values already given
    // to it would still count as typed.
    if (const std::vector<analysis::AnalysisModel_i*> of = modelsOf(shownPart); shownPart && !of.empty()) {
        if (coAnalysisPart_c part; part.Select(of.front()->GetId(), shownPart)) shownAs = part.Record();
        ShowTitle(describe(of, shownPart));
    }
    return true;
}

bool showDialog(const adPartKind_t& kind) { return diaGetDialogManager() && diaGetDialogManager()->ShowDialog(kind.dialog, definition_); }

// --- Events. A change ticks the value, so that Modify gives it to the parts.

void tick(const char* enable) { diaEnableOnCB(nullptr, nullptr, enable); }

int diaAnalysisPartCB(const char* dialog, const char*, const char* command) {
    if (dialog && command) diaSendCommandToDialog(dialog, command, nullptr);
    return 1;
}
int onValue(const char* dialog, const char* field, const char* enable) {
    // Must live until the end of the function, since ticking and the rules below work on the
    // current dialog.
    const diaCurrentDialogScope_c scope{dialog};
    const std::string_view name = field ? field : "";
    if (!scope) return 0;
    tick(enable);
    if (name.starts_with("pb_set_support")) adSupportAxesFromPlane(name == "pb_set_support1_rotation" ? "1" : "2");
    if (name.starts_with("optionmenu_rotated")) {
        // The last character names the end: optionmenu_rotated2 gives "2". This branch leaves
        // without updateTabs.
        adSupportRotationChanged(std::string(name.substr(name.size() - 1)));
        return 0;
    }
    updateTabs();
    return 0;
}
int diaPartAnalysisTypeVCB(const char* dialog, const char*) { return onValue(dialog, nullptr, "analysis_class_type_enable"); }
int diaPartAnalysisOffsetTypeVCB(const char* dialog, const char* field) {
    return onValue(dialog, nullptr, std::string_view(field ? field : "") == "offset_type1" ? "offset1_enable" : "offset2_enable");
}
int diaRestraintTypeCB(const char* dialog, const char* field) {
    if (!field) return 0;
    onValue(dialog, field, (std::string(field) + "_enable").c_str());
    return 1;
}

int diaRestraintCombinationCB(const char* dialog, const char* field) {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope || !field) return 0;
    const std::string end = std::string_view(field) == "restraint_combination1" ? "1" : "2";
    // Only if the combination is taken over do the support and its rotation change, and then they
    // are ticked so that Modify writes them. The fields of the end are updated in either case.
    if (bool isSupport = false; adTakeRestraintCombination(end, integer(field), isSupport)) {
        setInteger("support" + end, isSupport);
        tick(("support" + end + "_enable").c_str());
        tick(("support" + end + "_rotation_enable").c_str());
    }
    updateEnd(end);
    return 1;
}

}  // namespace

DIA_FACTORY(diaAnalysisPart_ci);
DA_CALLBACK(diaAnalysisPartCB);
// Three callback names share one handler, because the tick box that belongs to the field comes in
// as an argument.
DA_CALLBACK_AS(diaAnalysisPartVCB, onValue);
DA_CALLBACK_AS(diaSupportConditionCB, onValue);
DA_CALLBACK_AS(diaCompositeBeamCB, onValue);
DA_CALLBACK(diaPartAnalysisTypeVCB);
DA_CALLBACK(diaPartAnalysisOffsetTypeVCB);
DA_CALLBACK(diaRestraintTypeCB);
DA_CALLBACK(diaRestraintCombinationCB);

int analysisShowPartProperties(const char*) {
    Ids_t parts = analysisCollectSelectedParts();
    // Parts without a kind are dropped first, so the kind looked up for the chosen part further
    // down can be dereferenced.
    std::erase_if(parts, [](int id) { return !adPartKindOfPhysicalPart(id); });
    if (parts.empty()) return 0;
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    // Prefers a part that the active model holds. Without an active model the first part matches
    // at once, so a failed search means that the model exists and AddObjects can be called on it.
    const auto known = std::ranges::find_if(parts, [model](int id) { return !model || model->FindPart(id); });
    int part = known == parts.end() ? parts.front() : *known;
    if (known == parts.end()) {
        if (analysisAsk("albl_ad_part_not_in_model_add", {"albl_Yes", "albl_No"}) != 1) return 0;
        model->AddObjects({part}, true);
        models().CommitChanges();
    }
    const adPartKind_t& kind = *adPartKindOfPhysicalPart(part);
    const diaEnterModifies_c enterModifies;
    // The dialog has to be open before it can receive the command that reads the part.
    if (!showDialog(kind) || !diaGetDialogManager()->SendCommandData(kind.dialog, "COMMAND_GET", &part)) return 0;
    return 1;
}

int dia_set_dialog_from_analysis_object(int id, int sub) {  // sub: a node or an edge that was picked on a part
    const int type = models().GetObjectType(id);
    if (type == DB_ANALYSIS_NODE) return diaShowAnalysisNodeDialogFor(id);
    if (type == DB_ANALYSIS_NODELINK) return diaShowAnalysisNodeLinkDialogFor(id);
    coAnalysisPart_c part;
    if (!part.Select(id)) return 0;
    enum Element_e { BAR_NODE = 1, AREA_NODE, AREA_EDGE };
    // If sub names no element, the whole part is meant. Nodes need one index; an edge needs both.
    if (int element = 0, i = 0, j = 0; part.GetElement(sub, element, i, j)) {
        if (element == BAR_NODE) return diaShowAnalysisBarNodeDialogFor(part.GetPartId(), i);
        if (element == AREA_NODE) return diaShowAnalysisAreaNodeDialogFor(part.GetPartId(), i);
        return diaShowAnalysisAreaEdgeDialogFor(part.GetPartId(), i, j);
    }
    const adPartKind_t* const kind = adPartKindOfPhysicalPart(part.GetPartId());
    // Here the id is that of the analysis part; GetFromObject turns it into the physical one.
    return kind && showDialog(*kind) && diaGetDialogManager()->SendCommandData(kind->dialog, "COMMAND_GET", &id);
}

bool adPartShowStoredValues(const char* name) {
    const adPartKind_t* const kind = adPartFindByName(name ? name : "");
    return kind && showDialog(*kind) && diaGetDialogManager()->SendCommand(kind->dialog, "display_applied_values");
}

void adPartRefreshLoadGroups() {
    for (const dia_attr_dialog_t& row : diaAttributeDialogs())
        if (adPartFindByDialog(row.dialog))
            if (const diaCurrentDialogScope_c scope{row.dialog}) fillLoadGroups();
}

void adPartFollowActiveModel() {
    for (const dia_attr_dialog_t& row : diaAttributeDialogs())
        if (adPartFindByDialog(row.dialog) && diaIsDialogDisplayed(row.dialog)) diaSendCommandToDialog(row.dialog, "ACTIVE_MODEL", nullptr);
}

// --- Attribute sets: their files hold the stored record.

int diaAnalysisPartSyncFromRecord(const char* dialog) {
    adPartKind_t* const kind = adPartFindByDialog(dialog ? dialog : "");
    const diaCurrentDialogScope_c scope{dialog};
    if (!kind || !scope) return 0;
    // The fields are bound to the working record, so a freshly loaded stored record has to be
    // copied there before they are set.
    kind->working = kind->stored;
    diaFieldSetValues();
    updateTabs();
    return 1;
}
int diaAnalysisPartSyncFromDialog(const char* dialog) {
    adPartKind_t* const kind = adPartFindByDialog(dialog ? dialog : "");
    const diaCurrentDialogScope_c scope{dialog};
    // The fields are read last, once the scope has made this dialog the current one. If that
    // fails, the stored record stays untouched.
    if (!kind || !scope || !diaFieldGetValues()) return 0;
    kind->stored = kind->working;
    return 1;
}
void diaAnalysisPartRefreshDialog(const dia_attr_dialog_t& row) { diaAnalysisPartSyncFromRecord(row.dialog); }
