/*
 * Carries values between the fields of a reinforcement dialog, its record and the objects of the
 * model. Apply and Modify go from the fields through the record to what was applied last or to the
 * selected objects; Get goes the other way. Work that depends on the layout is left to virtual
 * methods of the derived dialogs, such as Read, Write and Keep. Showing the record refills the
 * fields, so commands that change a part of it read the fields first, or typed values would be
 * lost.
 */
#include "dialogs/reinforcement/rebar_dialog.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <set>

#include "base/attributes/attribute_lists.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "corpa/model/checks.h"
#include "corpa/objects/co_creator.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/other_objects.h"
#include "dialogs/object/rebar_warnings.h"
#include "dialogs/object/user_attributes.h"
#include "dialogs/options/unit_change.h"
#include "dialogs/questions/question.h"
#include "dialogs/reinforcement/rebar_attributes.h"
#include "dialogs/reinforcement/rebar_selection.h"
#include "fundora/conversion.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "indexa/reinforcement.h"
#include "model/copy_move/bars_in_openings.h"
#include "model/operations/interaction.h"
#include "model/operations/splice_laps.h"
#include "view/selection/selection_table.h"

namespace {

constexpr const char* objectDialog = "rebar";  // of the user-defined attributes

// Gives null for ids up to 10, for objects of another type and when the cast fails, so callers
// must test it. Ownership moves to the returned pointer just when the cast succeeds; otherwise
// object deletes what it holds.
std::unique_ptr<coRebar_c> rebarOf(int id) {
    if (id <= 10 || models().dbGetObjectType(id) != DB_REBAR) return nullptr;
    std::unique_ptr<coCommonObject_c> object(model::GetCoCreatorInterface()->CreateFromObject(id));
    auto* const rebar = dynamic_cast<coRebar_c*>(object.get());
    if (rebar) object.release();
    return std::unique_ptr<coRebar_c>(rebar);
}

double numberOf(const char* field) {
    double number = 0;
    diaGetFieldValue(field, &number);
    return number;
}

// Called inside the change bracket of CanModify, so that the user-defined attributes belong to the
// same step to undo as the bars.
void modifyUserAttributes(const std::string& dialog, const Ids_t& ids) {
    const diaObjectDialogScope_c scope{objectDialog};
    if (!scope || !od_select_rebar_object(dialog)) return;
    if (const diaCurrentDialogScope_c isShown{od_current_kit_dialog().c_str()}) od_find_class_and_apply(1, od_current_object_dialog());
    const od_without_untouched_c othersKeepTheirs(ids);
    for (const int id : ids) ModifyObjectFromDialog(1, id, 0, DB_REBAR);
}

}  // namespace

// --- Commands

bool diaRebarCommon_ci::OnCommand(const DString_c& command) {
    if (command == "COMMAND_OK") {
        if (!Apply()) return false;
        CloseCompanions();
        return true;
    }
    if (command == "COMMAND_CANCEL") {
        CloseCompanions();
        return true;
    }
    if (command == "COMMAND_USER_ATTRIBUTES") {
        od_load_dialog_values(m_Name, objectDialog);
        return true;
    }
    if (command == "SELECT_SIZE_GRADE_AND_RADIUS") return SelectSizeGradeAndRadius();
    if (command == "VALUES_LOADED") {
        // The fields are not read here: the record already has the loaded values, and those on the
        // screen would overwrite them.
        ShowRecord();
        return true;
    }
    if (command == "GET_HOOK_DATA") {
        if (!diaGetFieldValues()) return false;
        ShowHook(Start);
        ShowHook(End);
        return true;
    }
    return diaCommonDialog_ci::OnCommand(command);
}

// The catalog dialog sends grade, size and radius one by one, and takes a false answer as a sign
// to write into the fields itself.
bool diaRebarCommon_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "SET_GRADE") return SetAndEnable("txtFldGrade", "chkButRebarGradeEnable", value);
    if (command == "SET_SIZE") return SetAndEnable("txtFldSize", "chkButRebarSizeEnable", value);
    if (command == "SET_RADIUS") {
        // The radius comes last, when the fields already have the new grade and size, so this bar
        // becomes the one that the next typed change is compared with.
        RememberBar();
        return SetAndEnable("txtFldBendingRadius", "chkButBendingRadiusEnable", value);
    }
    if (command == "FROM_PLANE_OFFSET_CHANGED") return LimitFromPlaneOffsets();
    if (command == "BAR_TYPED") {
        diaEnableOnCB(m_Name, value, value == "txtFldGrade" ? "chkButRebarGradeEnable" : "chkButRebarSizeEnable");
        TakeBendingRadius();
        const bool isWhole = diaIsRebarInCatalog(diaFieldText("txtFldGrade"), diaFieldText("txtFldSize"));
        return !isWhole || OnCommand("GET_HOOK_DATA");  // standard hooks are as long as the size wants
    }
    if (command != "HOOK_CHANGED" || !HookOf(Start) || !diaGetFieldValues()) return false;
    ShowHook(value == "End" ? End : Start, true);
    return true;
}

bool diaRebarCommon_ci::SetAndEnable(const char* field, const char* checkBox, const DString_c& text) {
    diaEnableOnCB(m_Name, field, checkBox);  // of a mesh some have other names
    return diaFieldSetString(field, text);
}

// Several radii, as in "40 60", are left alone, and so is a bar that the catalog doesn't have.
// Then barBefore stays as well: on the way from size 12 to 16 the text may be an unknown 1, and
// the comparison must still be with 12.
void diaRebarCommon_ci::TakeBendingRadius() {
    const std::vector<double> radii = diaRebarDistances(diaFieldText("txtFldBendingRadius"));
    const diaBar_t now{diaFieldText("txtFldGrade"), diaFieldText("txtFldSize")};
    if (radii.size() != 1 || !diaIsRebarInCatalog(now.first, now.second)) return;  // half of it may be typed
    // Must be worked out before RememberBar, which overwrites the bar that it compares with.
    const std::optional<double> radius = diaBendingRadiusFor(now, barBefore, radii);
    RememberBar();
    if (!radius) return;
    diaFieldSetInt("chkButBendingRadiusEnable", 1);  // not touched: each selected bar gets that of its own size
    diaFieldSetString("txtFldBendingRadius", tools::FormatText("%.10g", *radius));
}

void diaRebarCommon_ci::RememberBar() { barBefore = {diaFieldText("txtFldGrade"), diaFieldText("txtFldSize")}; }

// --- Opening and showing

void diaRebarCommon_ci::Open(void* record, const char* titleKey, const char* extension) {
    // Must run from the constructor of the derived class: SetEnables, HookOf and FollowValues are
    // virtual, and a call during the base constructor wouldn't reach the derived versions.
    if (!Display(record)) return;
    m_Title = diaGetLabelText(titleKey);
    UpdateFrameTitle();
    FillAttributeFileOptionMenu("get_menu", extension);
    untRefreshUnitLabels(m_FrameObject, "textlabel");
    SetEnables(diaGetDialogEnableState());
    ShowRecord();
}

// The fields are filled first because RememberBar reads grade and size back from them.
// FollowValues comes after the hooks have their standard values.
void diaRebarCommon_ci::ShowRecord() {
    diaSetFieldValues();
    ShowHook(Start);
    ShowHook(End);
    FollowValues();
    RememberBar();
}

bool diaRebarCommon_ci::SetAllEnables(const int* state) {
    diaGetFieldValues();
    SetEnables(*state);
    return diaSetFieldValues();
}

// --- Hooks: 0 none, 1 to 3 standard ones of the catalog, 4 as typed

void diaRebarCommon_ci::ShowHook(End_e end, bool isChosen) {
    constexpr int custom = 4;
    // Hook_s holds references, so assigning through it changes the record itself. It is empty for
    // dialogs without hooks.
    const std::optional<Hook_s> hook = HookOf(end);
    if (!hook) return;
    if (hook->shape != custom) {
        // Shape 0 doesn't ask the catalog and gets angle, radius and length 0. Shapes 1 to 3 get
        // what GetStandardHook fills in.
        double values[3] = {};
        if (hook->shape) GetStandardHook(hook->shape, values);
        hook->angle = values[0];
        hook->radius = values[1];
        hook->length = values[2];
    }
    diaSetFieldValues();
    const std::string name = end == Start ? "StartHook" : "EndHook";
    for (const char* value : {"Angle", "Radius", "Length"}) {
        const std::string checkBox = "chkBut" + name + value + "Enable";
        // A standard shape decides all three values, so choosing one ticks them too, and Modify
        // gives them along with the shape.
        if (isChosen && hook->shape != custom) Tick(checkBox);
        diaFieldSetAttribute0(checkBox.c_str(), hook->shape == custom);
        diaFieldSetAttribute0(("txtFld" + name + value).c_str(), hook->shape == custom);
    }
    // The check box of the shape goes by one of two names, such as chkButStartHookEnable or
    // chkButHookStartEnable; Tick passes over a missing one.
    if (isChosen)
        for (const std::string& checkBox :
             {name + "Enable", std::string(end == Start ? "HookStart" : "HookEnd") + "Enable"})  // that of a mesh
            Tick("chkBut" + checkBox);
}

bool diaRebarCommon_ci::Tick(const std::string& checkBox) const {
    if (kit_dad_existfield(checkBox.c_str())) diaEnableOnCB(m_Name, nullptr, checkBox.c_str());
    return true;
}

bool diaRebarCommon_ci::LimitFromPlaneOffsets() {
    // With one offset allowed, "2*30" is read as 30 30 and cut to 30. Text that gives no numbers
    // becomes a single 0.
    std::vector<double> offsets = diaRebarDistances(diaFieldText("txtFldOffsetZ"));
    if (!offsets.empty() && offsets.size() <= MostPlaneOffsets()) return true;
    offsets.resize(offsets.empty() ? 1 : MostPlaneOffsets());
    return diaFieldSetString("txtFldOffsetZ", models().FormatList(offsets).c_str());
}

bool diaRebarCommon_ci::SelectSizeGradeAndRadius() {
    const std::vector<double> radii = diaRebarDistances(diaFieldText("txtFldBendingRadius"));
    diaRebarBranch_t branch{diaFieldText("txtFldSize"), diaFieldText("txtFldGrade"), radii.empty() ? 0 : radii[0]};
    const char* const hooks[] = {"txtFldStartHookAngle", "txtFldStartHookRadius", "txtFldStartHookLength",
                                 "txtFldEndHookAngle",   "txtFldEndHookRadius",   "txtFldEndHookLength"};
    if (HookOf(Start))
        for (size_t i = 0; i < std::size(hooks); ++i) branch.hooks[i] = numberOf(hooks[i]);
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager || !manager->ShowDialogByName("diaRebarSelection") ||
        !manager->SendCommandValue("diaRebarSelection", "SET_PARENT_DIALOG_NAME", m_Name))
        return false;
    // The answer is ignored: for a bar that the catalog doesn't have no row is selected, and the
    // user can still choose one.
    manager->SendCommandData("diaRebarSelection", "SELECT_TREE_BRANCH", &branch);
    return true;
}

// --- Apply, Modify, Get

bool diaRebarCommon_ci::Apply() {
    // The checks come before Keep, so a refusal leaves what was applied last as it was.
    if (!diaGetFieldValues()) return false;
    if (!IsRebarInDatabase()) {
        ShowMessage(RebarNotFound);
        return false;
    }
    if (!AreValuesFine(true)) return false;
    ShowHook(Start);  // of the size as it is now
    ShowHook(End);
    Keep();
    if (const diaObjectDialogScope_c scope{objectDialog}; scope && od_select_rebar_object(m_Name.String()))
        od_dial_attr_to_applied_attr(1, od_current_object_dialog());
    return true;
}

// Does the whole of Modify, not just a test of whether it is possible: checks the selection,
// writes the objects, then tells what followed. True if at least one object was modified.
bool diaRebarCommon_ci::CanModify() {
    const diaCurrentDialogScope_c dialog{m_Name};
    if (!dialog || !diaGetFieldValues()) return false;
    m_Kept = diaKeptFields(m_Name, m_DefinitionName);
    const Ids_t selected = models().MapSelection(selt_get_selected_ids());
    const auto getsOtherBars = [this](int id) {
        const std::unique_ptr<coRebar_c> rebar = rebarOf(id);
        return rebar && IsOfKind(*rebar) && GivesOtherBars(*rebar);
    };
    const bool haveOtherBars = std::ranges::any_of(selected, getsOtherBars);
    // getsOtherBars has to come first, as it makes sure that rebarOf gives an object to
    // dereference. One bar that would become unknown stops Modify for the whole selection, before
    // anything is written.
    const auto isUnknownThen = [&](int id) { return getsOtherBars(id) && !WouldBeInDatabase(*rebarOf(id)); };
    if (std::ranges::any_of(selected, isUnknownThen)) {  // bars of another catalog keep theirs
        ShowMessage(RebarNotFound);
        return false;
    }
    if (!AreValuesFine(false)) return false;
    Ids_t modified;
    bool areValid = true, keepsLaps = false;
    const cmdChangedBars_c bars(selected);
    {
        const geometry::SystemScope global{geoTransformation_t()};
        const model::ChangeBracket bracket;
        for (const int id : selected) {
            const std::unique_ptr<coRebar_c> rebar = rebarOf(id);
            if (!rebar || !IsOfKind(*rebar)) continue;
            // Has to see the bar before Write changes it. Keep follows between Write and Modify,
            // so that what it does to the bar is stored too.
            const mopSplicedEnds_c splicedEnds(*rebar);
            if (!Write(*rebar)) continue;
            keepsLaps |= splicedEnds.Keep(*rebar);
            if (!rebar->Modify()) continue;
            modified.push_back(id);
            areValid = areValid && models().IsRebarValid(id);
            diaTellWideBends(*rebar);
            diaTellTightBends(*rebar);
            diaTellWideBendsOfLinks(*rebar);
            diaTellLostBars(*rebar);
            diaTellLongBars(*rebar);
            diaTellRingsWithoutLap(*rebar);
        }
        if (HasUserAttributesOn()) modifyUserAttributes(m_Name.String(), modified);
    }
    diaTellOtherObjects(modified);
    bars.Tell();
    // Two modified bars may share a splice, which then turns up twice; the set has it told once.
    std::set<int> splices;
    // haveOtherBars was found before the writing, while the old grades and sizes could still be
    // compared with the new ones.
    for (const int id : haveOtherBars ? modified : Ids_t())
        for (const int splice : models().GetRelated(id, DB_REBAR_SPLICE)) splices.insert(splice);
    for (const int id : splices)
        if (coRebarSplice_c splice; splice.Select(id)) diaTellShortLap(splice);
    if (keepsLaps) msgShowInfo("info", "spliced_ends_keep_laps");
    if (!areValid) dia_warn_invalid_rebar_geometry();
    return !modified.empty();
}

bool diaRebarCommon_ci::GetFromObject(const int* id) {
    const geometry::SystemScope global{geoTransformation_t()};
    // A null id becomes 0, for which rebarOf gives null, so *id below is reached just with a real
    // pointer.
    const std::unique_ptr<coRebar_c> rebar = rebarOf(id ? *id : 0);
    if (!rebar || !diaGetFieldValues() || !Read(*rebar)) return false;
    SetEnables(diaGetDialogEnableState());
    ShowRecord();
    od_update_user_attribute_dialog(objectDialog, *id);
    return true;
}

// --- Others

bool diaRebarCommon_ci::ShowMessage(diaRebarMessage_e message) {
    // The rows follow diaRebarMessage_e, which starts at 1: RebarOverhangSmall is 4 and takes row
    // 3. A new message needs its row at the same place.
    constexpr const char* keys[][2] = {{"albl_MeshType", "albl_Can_not_change_mesh_type"},
                                       {"albl_InvalidRebar", "albl_RebarNotFoundFromRebarDatabaseInpFile"},
                                       {"albl_Vorsk_Girdex", "albl_Incorrect_spacing_values_and_type_combination"},
                                       {"albl_Vorsk_Girdex", "albl_Overhang_values_must_be_more_than"},
                                       {"albl_Vorsk_Girdex", "albl_Rebar_groups_kept_form"}};
    const auto [title, key] = keys[message - RebarTypeIsFixed];
    std::string text = diaGetLabelText(key);
    if (message == RebarOverhangSmall)
        text += conversion::get_use_imperial_units_input()
                    ? " " + conversion::create_value_text(1, diaLeastMeshOverhang, conversion::get_max_fractions(), false) + " in."
                    : tools::FormatText(" %.2f mm.", diaLeastMeshOverhang);
    diaQuestion_c question;
    question.SetTitle(title);
    question.SetMessage(text.c_str());
    question.SetThirdText("warning");
    question.SetButton1("albl__OK", 1);
    return question.Ask() == 1;
}

void diaRebarCommon_ci::RestartCreation(const char* command, const char* type) const {
    const char* const running = das_getcommandparameter();  // of the command itself, also while a pick of it waits
    // A creation command that runs with another type, or none at all, is left alone.
    if (!running || std::string_view(running) != type) return;
    ResetInteractiveState();
    das_sendmessage("INTERRUPT");
    kit_das_startcommand(command, type);
}

void diaRebarCommon_ci::CloseCompanions() const {
    for (const char* catalog : {"diaRebarSelection", "rebar_mesh_catalog"}) diaCloseDialogByName(catalog);
    if (const diaObjectDialogScope_c scope{objectDialog}; scope && od_select_rebar_object(m_Name.String()))
        dia_close_object_dialog(objectDialog);
}
