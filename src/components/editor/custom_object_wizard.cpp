/*
 * Runs a wizard that collects settings, objects and points for a custom component and then defines
 * it in the model. Everything reaches the dialog object as named commands through the dialog
 * manager: buttons, check boxes, the selection listener and the picking commands send them, and
 * the three OnCommand methods pass them on. The pages follow one order, and the component type
 * decides which is the last. Finish then sorts the collected objects, adds the welds between them
 * and creates the definition.
 */
#include "components/editor/custom_object_wizard.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "catalogs/components/element_catalog.h"
#include "components/editor/component_dialog_files.h"
#include "components/editor/component_names.h"
#include "components/editor/creation_settings.h"
#include "components/editor/editor_dialogs.h"
#include "components/editor/settings_layout.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/component_dialog_file.h"
#include "dialogs/object/connections/connection_dialog.h"
#include "dialogs/object/connections/connection_record.h"
#include "dialogs/object/current_user_joint.h"
#include "model/components/component_commands.h"
#include "model/operations/interaction.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

using Record = dia_custom_object_create_dialog_t;
constexpr const char* dialogName = "diaCustomObjectCreate";

// Ties each control to a member of the record. diaFieldGetValues must run before the record is
// used after a change in the dialog; the empty entry closes the table.
constexpr da_field_t fields[] = {DA_FIELD(Record, "Optionmenu_120", type),
                                 DA_FIELD(Record, "ConnectionName", name),
                                 DA_FIELD(Record, "ConnectionDescription", description),
                                 DA_FIELD(Record, "ConnectionNote", code),
                                 DA_FIELD(Record, "up_direction", up),
                                 DA_FIELD(Record, "up_angle1", angle1),
                                 DA_FIELD(Record, "up_angle2", angle2),
                                 DA_FIELD(Record, "PositionType", positionType),
                                 DA_FIELD(Record, "DetailType", detailType),
                                 DA_FIELD(Record, "DefinitionPoint", definitionPoint),
                                 DA_FIELD(Record, "SeamDefinitionPoint", seamDefinitionPoint),
                                 DA_FIELD(Record, "AllowMultipleInstancesCheckbutton", allowsMultiple),
                                 DA_FIELD(Record, "ExactPositionsCheckButton", exactPositions),
                                 {}};

// These values index the names in pages, so both lists must keep the same order.
enum Page_e { MainPage, ObjectsPage, PrimaryPage, SecondaryPage, PositionPage };
constexpr const char* pages[] = {"MainPage", "PartPage", "PrimaryPage", "SecondaryPage", "PositionPage"};
// A custom part ends on the primary page, a connection and a detail on the secondary page, and a
// seam goes on to the position page.
constexpr int stepCounts[] = {4, 4, 5, 3};  // by type

// What the user is asked for on a page.
struct Prompt_s {
    const char *text = nullptr, *heading = nullptr, *selection = nullptr;
    const char* command = nullptr;  // that picks positions; else objects are selected
};
// Indexed by the type of the record. The last entry is that of a custom part, which asks for
// positions here instead of a main part.
const Prompt_s primaryPrompts[] = {
    {"albl_custom_object_connection_primary_select", "albl_MAIN_PART", "albl_Main_part_selection"},
    {"albl_custom_object_detail_primary_select", "albl_MAIN_PART", "albl_Main_part_selection"},
    {"albl_custom_object_connection_primary_select", "albl_MAIN_PART", "albl_Main_part_selection"},
    {"albl_custom_object_12_positions_select", "albl_PART_POSITIONS", "albl_Positions_selection", "ailSelectCustomObjectPositions"}};
// There is no entry for a custom part, because it never needs this page; ShowSecondaryPage checks
// the size before it indexes.
const Prompt_s secondaryPrompts[] = {
    {"albl_custom_object_secondary_select", "albl_SECONDARY_PARTS", "albl_Secondaries_selection"},
    {"albl_PositionDetailBy", "albl_DETAIL_POSITION", "albl_Position_selection", "ailSelectCustomObjectPosition"},
    {"albl_custom_object_secondary_select", "albl_SECONDARY_PARTS", "albl_Secondaries_selection"}};

// The selection calls a plain function that knows no dialog object, so the news travels through
// the manager by the dialog's name. Without a manager it is dropped.
int diaCustomObjectSelectionCB() {
    if (diaDialogManager_c* const manager = diaGetDialogManager()) manager->SendCommand(dialogName, "COMMAND_CHECKSELECTION");
    return 0;
}

void selectionChanged() { diaCustomObjectSelectionCB(); }

class Listener_c {  // to the selection, while a page selects objects
public:
    ~Listener_c() { Listen(false); }
    void Listen(bool on) {
        // Acts on a change alone: turning it on twice adds one listener, and one removal takes it
        // away again.
        if (on != listens) on ? sel_add_listener(selectionChanged) : sel_remove_listener(selectionChanged);
        listens = on;
    }

private:
    bool listens = false;
};

bool has(const Ids_t& ids, int id) { return std::ranges::find(ids, id) != ids.end(); }

// The list must not change while it is walked. Members are therefore passed as copies, since
// selecting may call the listener, whose handlers rewrite them.
void select(const Ids_t& objects) {
    for (const int id : objects) selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
}

// Assemblies, rasters, foreign objects and grid planes are kept out of a component, as is an id
// whose object type is 0.
bool isAdmitted(int id) {
    switch (models().dbGetObjectType(id)) {
        case 0:
        case DB_ASSEMBLY:
        case DB_RASTER:
        case DB_FOREIGN_OBJECT: return false;
        default: return !sel_is_grid_plane(id);
    }
}

// Ends a running pick, so that it doesn't send points to a page which no longer expects them.
void endInteraction() {
    ResetInteractiveState();
    das_sendmessage("INTERRUPT");
}

class diaCustomObjectCreate_ci : public diaCommonDialog_ci {
public:
    diaCustomObjectCreate_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        Display(&record);
    }

    bool OnCommand(const DString_c& command) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommandData(const DString_c& command, void* data) override;

private:
    // Pages
    bool Show(int shown, std::initializer_list<std::pair<const char*, bool>> buttons = {});
    void SetTitle(const char* selectionKey = nullptr);
    bool ShowMainPage();
    bool ShowObjectsPage();
    bool ShowPrimaryPage();
    bool ShowSecondaryPage();
    bool ShowPositionPage();
    bool Next();
    bool Back();
    bool EnableButton();
    bool CheckName(const std::string& name);
    bool SetLayout();
    bool DetailSelectionChanged();
    void SetDetailPositionFields();

    // Selection
    bool CheckSelection();
    bool CollectObjects();
    bool CollectMainPart();
    bool CollectSecondaries();
    void CheckSecondaryPage();

    // Creation
    bool Finish();
    bool Arrange();
    void AddWelds(int part);
    bool IsJoined(const db_weld_s&) const;
    int Create();

    bool IsOfType(int type) const { return record.type == type; }

    Record record;
    // Decides what a selection change, Next and Back mean, so it must match the page on view.
    int page = MainPage;
    // The objects that make up the component, and the secondary parts in picking order.
    Ids_t objects, secondaries;
    // The id of the main part; 0 while none is chosen.
    int main = 0;
    // The point picked for a detail. It stays stored when the user switches to the part's own
    // position, and Create ignores it then.
    std::optional<Vector_c> detailPosition;
    // At most two points, first and second; a custom part may have none.
    std::vector<Vector_c> positions;
    Listener_c listener;
};

// --- Pages

bool diaCustomObjectCreate_ci::Show(int shown, std::initializer_list<std::pair<const char*, bool>> buttons) {
    // Set first, because the title and the selection handlers that follow depend on it. If a page
    // can't be switched, the function stops and leaves the buttons as they were.
    page = shown;
    for (int i = 0; i < std::ssize(pages); ++i)
        if (!diaFieldSetAttribute1(pages[i], i == shown)) return false;
    return std::ranges::all_of(buttons, [](const auto& button) { return diaFieldSetAttribute0(button.first, button.second); });
}

void diaCustomObjectCreate_ci::SetTitle(const char* selectionKey) {
    std::string title = diaGetLabelText("albl_Custom_element_wizard");
    // Page 1 of a connection reads "2/4", as pages count from 0. A type outside the table gets a
    // title without steps.
    if (record.type >= 0 && record.type < std::ssize(stepCounts))
        title += " - " + std::to_string(page + 1) + "/" + std::to_string(stepCounts[record.type]);
    if (selectionKey) title += std::string(" - ") + diaGetLabelText(selectionKey);
    diaSetFrameTitle(dialogName, title.c_str());
}

bool diaCustomObjectCreate_ci::ShowMainPage() {
    endInteraction();
    const bool isShown = Show(MainPage, {{"BackButton", false}});
    // Comes after Show, because it builds the title from the current page and turns Next on or off
    // by the name.
    SetLayout();
    return isShown;
}

bool diaCustomObjectCreate_ci::ShowObjectsPage() {
    // A custom part comes back here from the page where it picks positions, so that pick must end
    // before objects can be selected.
    if (IsOfType(CustomPart)) endInteraction();
    const bool isShown = Show(ObjectsPage, {{"BackButton", true}, {"NextButton", false}, {"FinishButton", false}});
    SetTitle("albl_Objects_selection");
    // With nothing stored yet, what the user selected before this page is taken over. Otherwise
    // the stored objects are selected again and Next is enabled.
    if (objects.empty()) {
        CollectObjects();
        return isShown;
    }
    select(Ids_t(objects));
    return diaFieldSetAttribute0("NextButton", true) && isShown;
}

void showPrompt(const std::string& page, const Prompt_s& prompt) {
    diaFieldSetLabelText(page + "Text", diaGetLabelText(prompt.text));
    diaFieldSetLabelText(page + "Title", diaGetLabelText(prompt.heading));
}

bool diaCustomObjectCreate_ci::ShowPrimaryPage() {
    if (record.type < 0 || record.type >= std::ssize(primaryPrompts)) return false;
    const Prompt_s& prompt = primaryPrompts[record.type];
    if (IsOfType(CustomDetail)) endInteraction();
    const bool isShown = Show(PrimaryPage, {{"NextButton", false}, {"FinishButton", false}});
    showPrompt("PrimaryPage", prompt);
    SetTitle(prompt.selection);
    // Positions are picked by a command, so listening to the selection stops. Finish is enabled at
    // once when points remain from an earlier visit.
    if (prompt.command) {
        listener.Listen(false);
        kit_das_startcommand(prompt.command, "");
        if (!positions.empty()) diaFieldSetAttribute0("FinishButton", true);
    } else if (main) {
        select({main});
        diaFieldSetAttribute0("NextButton", true);
    }
    return isShown;
}

int32_t detailSelection() {  // 1 by a picked point, 2 by the part's own
    // Stays 0 if the field gives no value, which is neither of the two choices.
    int32_t value = 0;
    diaFieldGetValue("DetailSelectionRadioBox", &value);
    return value;
}

bool diaCustomObjectCreate_ci::ShowSecondaryPage() {
    if (record.type >= 0 && record.type < std::ssize(secondaryPrompts)) {
        const Prompt_s& prompt = secondaryPrompts[record.type];
        // The title needs the new page number, and Show sets it further down, after the title is
        // made.
        page = SecondaryPage;
        showPrompt("SecondaryPage", prompt);
        SetTitle(prompt.selection);
        if (prompt.command) {
            listener.Listen(false);
            // The part's own position needs no point, so no pick is started for it.
            if (detailSelection() != 2) kit_das_startcommand(prompt.command, "");
        }
    }
    // Turns both buttons off, so it must run before CheckSecondaryPage, which turns on those that
    // already have what they need.
    if (!Show(SecondaryPage, {{"NextButton", false}, {"FinishButton", false}})) return false;
    SetDetailPositionFields();
    CheckSecondaryPage();
    return true;
}

bool diaCustomObjectCreate_ci::ShowPositionPage() {
    // Finish needs both points; they can be there already when the user returns to this page.
    const bool isShown = Show(PositionPage, {{"NextButton", false}, {"FinishButton", positions.size() == 2}});
    SetTitle(IsOfType(CustomSeam) ? "albl_Positions_selection" : "albl_Objects_selection");
    if (IsOfType(CustomSeam)) {
        listener.Listen(false);
        showPrompt("PositionPage", {"albl_custom_object_two_positions_select", "albl_SEAM_POSITIONS"});
        kit_das_startcommand("ailSelectCustomObjectTwoPositions", "");
    }
    return isShown;
}

bool diaCustomObjectCreate_ci::Next() {
    // On the main page the selection is left alone, since the objects page can start from it.
    if (page != MainPage) selt_unselect_all();
    switch (page) {
        case MainPage:
            // The name is read from the dialog first, so the check sees what the user typed last.
            diaFieldGetValues();
            if (!diaIsValidCustomComponentName(record.name)) return false;
            listener.Listen(true);
            return ShowObjectsPage();
        // The order of pages is the same for every type. A type stops at its last page because
        // Next stays disabled there, not through a test here.
        case ObjectsPage: return ShowPrimaryPage();
        case PrimaryPage: return ShowSecondaryPage();
        case SecondaryPage: return ShowPositionPage();
        default: return false;
    }
}

bool diaCustomObjectCreate_ci::Back() {
    selt_unselect_all();
    switch (page) {
        // The main page selects nothing, so listening ends here and Next starts it again.
        case ObjectsPage: listener.Listen(false); return ShowMainPage();
        case PrimaryPage: listener.Listen(true); return ShowObjectsPage();
        case SecondaryPage:
            // A detail leaves a page that picks a point for one that selects a part: the pick must
            // end and listening must resume.
            if (IsOfType(CustomDetail)) {
                endInteraction();
                listener.Listen(true);
            }
            return ShowPrimaryPage();
        case PositionPage:
            // Picking the seam points had stopped the listener; the secondary page needs it again.
            endInteraction();
            listener.Listen(true);
            return ShowSecondaryPage();
        default: return false;
    }
}

// Enables the button that leads on from the current page. On the primary page that is Next for a
// connection or a detail and Finish for a custom part; on the secondary page a detail gets Finish.
// In the remaining cases nothing is enabled and the answer is false.
bool diaCustomObjectCreate_ci::EnableButton() {
    if (page == MainPage) diaFieldGetValues();
    const bool isNext = page == MainPage || page == ObjectsPage
                            ? !IsOfType(CustomSeam)
                            : page == PrimaryPage && (IsOfType(CustomConnection) || IsOfType(CustomDetail));
    if (isNext) return diaFieldSetAttribute0("NextButton", true);
    const bool isLast = (page == PrimaryPage && IsOfType(CustomPart)) || (page == SecondaryPage && IsOfType(CustomDetail));
    return isLast && diaFieldSetAttribute0("FinishButton", true);
}

bool diaCustomObjectCreate_ci::CheckName(const std::string& name) {
    const bool isValid = diaIsValidCustomComponentName(name);
    // An empty name disables Next without a message, because the user may not have typed one yet.
    if (!isValid && !name.empty()) msgShowInfoLabel("albl_Component_name_not_possible");
    return diaFieldSetAttribute0("NextButton", isValid);
}

bool diaCustomObjectCreate_ci::SetLayout() {
    endInteraction();
    // The layout depends on the type and the exact positions, so the fields are read before it.
    // CheckName comes last because Next was turned off above and a valid name must turn it on
    // again.
    diaFieldGetValues();
    diaFieldSetAttribute0("NextButton", false);
    diaFieldSetAttribute0("FinishButton", false);
    const bool isLaidOut = customSettingsLayOut(record.type, record.exactPositions);
    SetTitle();
    CheckName(record.name);
    return isLaidOut;
}

bool diaCustomObjectCreate_ci::DetailSelectionChanged() {
    const int kind = detailSelection();
    diaFieldSetAttribute1("DetailPositionTextField", kind == 1);
    if (kind == 1) kit_das_startcommand("ailSelectCustomObjectPosition", "");
    if (kind == 2) endInteraction();
    // The choice decides whether Finish is allowed: the part's own position is enough by itself, a
    // picked one needs its point.
    CheckSecondaryPage();
    return true;
}

void diaCustomObjectCreate_ci::SetDetailPositionFields() {
    if (IsOfType(CustomPart)) return;
    diaFieldSetAttribute1("DetailSelectionRadioBox", IsOfType(CustomDetail));
    // The field for a picked point makes no sense with the part's own position, so it is off for
    // choice 2.
    diaFieldSetAttribute1("DetailPositionTextField", IsOfType(CustomDetail) && detailSelection() != 2);
}

// --- What is selected

bool diaCustomObjectCreate_ci::CheckSelection() {
    // A custom part picks points on the primary page and a detail on the secondary page, so there
    // a selection change is accepted but collects nothing.
    switch (page) {
        case ObjectsPage: return CollectObjects();
        case PrimaryPage: return IsOfType(CustomPart) || CollectMainPart();
        case SecondaryPage: return IsOfType(CustomDetail) || (!IsOfType(CustomPart) && CollectSecondaries());
        default: return false;
    }
}

bool diaCustomObjectCreate_ci::CollectObjects() {
    objects = selt_get_selected_ids();
    // Objects that can't belong to a component are dropped silently; Next depends on whether
    // something is left.
    std::erase_if(objects, [](int id) { return !isAdmitted(id); });
    const bool isAny = !objects.empty() && page == ObjectsPage;
    diaFieldSetAttribute0("NextButton", isAny);
    return isAny;
}

Ids_t selectedParts() {
    Ids_t parts = selt_get_selected_ids();
    std::erase_if(parts, [](int id) { return models().dbGetObjectType(id) != DB_PART; });
    return parts;
}

bool diaCustomObjectCreate_ci::CollectMainPart() {
    const Ids_t parts = selectedParts();
    // Both counts are needed: a part selected together with a bolt leaves one part in the list but
    // two selected ids, and is refused. An earlier main part is then kept.
    const bool isOne = parts.size() == 1 && selt_get_selected_ids().size() == 1;
    if (isOne) main = parts[0];
    diaFieldSetAttribute0("NextButton", isOne);
    return isOne;
}

// In the order in which they are picked one by one.
bool diaCustomObjectCreate_ci::CollectSecondaries() {
    const Ids_t selected = selectedParts();
    bool isChanged = false;
    // A single part starts the list afresh.
    if (selected.size() == 1) {
        secondaries = selected;
        isChanged = true;
    } else if (selected.size() > secondaries.size()) {  // a rectangle brings several
        const size_t before = secondaries.size();
        // New parts go to the end, so the picking order holds: with 5 stored and 3, 5 and 9
        // selected, the list becomes 5, 3, 9.
        for (const int id : selected)
            if (!has(secondaries, id)) secondaries.push_back(id);
        isChanged = secondaries.size() > before;
    } else if (!selected.empty() && selected.size() < secondaries.size()) {
        // With fewer selected than stored, the parts no longer selected are taken out and the
        // others keep their order.
        isChanged = std::erase_if(secondaries, [&](int id) { return !has(selected, id); }) > 0;
    }
    diaFieldSetAttribute0(isChanged && IsOfType(CustomSeam) ? "NextButton" : "FinishButton", isChanged);
    return isChanged;
}

void diaCustomObjectCreate_ci::CheckSecondaryPage() {
    // A detail can finish with the part's own position or with a point that was picked, even on an
    // earlier visit.
    if (IsOfType(CustomDetail)) diaFieldSetAttribute0("FinishButton", detailSelection() == 2 || detailPosition.has_value());
    if (IsOfType(CustomPart) || IsOfType(CustomDetail)) return;
    select(Ids_t(secondaries));
    // A seam may go on without secondary parts; Arrange demands them for a connection alone.
    if (IsOfType(CustomSeam)) diaFieldSetAttribute0("NextButton", true);
    if (IsOfType(CustomConnection) && !secondaries.empty()) diaFieldSetAttribute0("FinishButton", true);
}

// --- Creation

// The input parts come last. What is attached to them alone makes no component.
bool diaCustomObjectCreate_ci::Arrange() {
    if (objects.empty() || record.type < CustomConnection || record.type > CustomPart) return false;
    // A custom part has no input parts, so its objects stay as they were collected.
    if (IsOfType(CustomPart)) return true;
    if (IsOfType(CustomDetail)) secondaries.clear();  // picked before the type was changed
    // An input part can have one role: the main part must not be among the secondaries.
    if (!main || (IsOfType(CustomConnection) && secondaries.empty()) || has(secondaries, main)) return false;
    Ids_t inputs = secondaries, attached;
    inputs.push_back(main);
    for (const int input : inputs)
        for (const int id : models().GetAttachedObjects(input, true)) attached.push_back(id);
    // The inputs are taken out here and put back at the end in a fixed order, main part first.
    // With objects 1, 2 and 7, inputs 1 and 2, and 7 attached to 1, just 7 remains and the
    // component is refused. If nothing remains, it is refused too, as all_of holds for an empty
    // list.
    std::erase_if(objects, [&](int id) { return has(inputs, id); });
    if (std::ranges::all_of(objects, [&](int id) { return has(attached, id); })) return false;
    objects.push_back(main);
    if (IsOfType(CustomConnection)) objects.insert(objects.end(), secondaries.begin(), secondaries.end());
    return true;
}

bool diaCustomObjectCreate_ci::IsJoined(const db_weld_s& weld) const {
    // The test for 0 comes first because main is 0 while no main part is chosen, and a missing end
    // of a weld must not match it.
    const auto isChosen = [&](int id) { return id && (id == main || has(objects, id) || has(secondaries, id)); };
    const bool first = isChosen(weld.main), second = isChosen(weld.secondary);
    if (!weld.main || !weld.secondary || !(first || second)) return false;
    return (first && second) || isChosen(models().GetTopFather(first ? weld.main : weld.secondary));
}

void diaCustomObjectCreate_ci::AddWelds(int part) {
    // A weld can be found from both of its parts; the look into objects keeps it from being added
    // twice.
    for (const int id : models().GetWelds(part))
        if (db_weld_s weld; !has(objects, id) && models().ReadObjectRecord(id, DB_WELDING, weld) && IsJoined(weld)) objects.push_back(id);
}

int diaCustomObjectCreate_ci::Create() {
    dia_set_current_user_joint_name(record.name);
    // The last argument has the opposite sense of the check box: exact positions on passes false.
    if (IsOfType(CustomPart)) return models().DefineCustomPart(record.name, record.description, objects, positions, !record.exactPositions);
    std::vector<Vector_c> places;
    if (IsOfType(CustomSeam)) places = positions;
    if (IsOfType(CustomDetail)) {
        // Set before the joint is created, so that diaGetCustomObjectSeamData hands out the
        // changed value from then on.
        record.allowsMultiple = 1;
        // Without a place the list stays empty, which is the case for the part's own position.
        if (detailSelection() != 2 && detailPosition) places = {*detailPosition};
    }
    db_joint_c_tag joint;
    const bool isBuilt = dia_create_custom_joint(joint, int(secondaries.size()), false);
    // A detail passes no secondaries. A joint that can't be built gives 0, which Finish takes as
    // failure.
    return isBuilt ? models().DefineComponent(joint, main, IsOfType(CustomDetail) ? Ids_t() : secondaries, places) : 0;
}

bool diaCustomObjectCreate_ci::Finish() {
    das_sendmessage("FINISHBUTTON");
    endInteraction();
    // Listening ends before the selection is cleared; otherwise the handlers could take the empty
    // selection for the user's and change the lists.
    listener.Listen(false);
    selt_unselect_all();
    int made = 0;
    if (Arrange()) {
        if (main) AddWelds(main);
        for (const int part : secondaries) AddWelds(part);
        // Runs by index because AddWelds appends to the same list, which would break iterators.
        // The new entries are welds, not parts, so they bring in no more and the loop ends.
        for (size_t i = 0; i < objects.size(); ++i)  // welds join them
            if (models().dbGetObjectType(objects[i]) == DB_PART) AddWelds(objects[i]);
        select(Ids_t(objects));
        made = Create();
        selt_unselect_all();
    }
    if (!made) {
        // The dialog stays open after a failure. Listening resumes where the page selects objects,
        // not where it picks points.
        listener.Listen(!IsOfType(CustomPart) && !IsOfType(CustomDetail) && page != PositionPage);
        msgShowInfoLabel("albl_User_defined_custom_component_is_invalid");
        return false;
    }
    select({made});
    // From here the definition exists. A dialog file of that name is put aside before the dialog
    // is defined anew, and the commit follows the updates, so a failed attempt never reaches it.
    componentPutDialogFileAside(record.name);
    diaRefreshCustomComponentDialog(models().FindDefinition(record.name));
    jointSelectUserComponent(record.name);  // what the user will want to place next
    catalogRefreshComponentCatalog();
    models().CommitChanges();
    return diaCloseDialogByName(dialogName);
}

// --- Commands

bool diaCustomObjectCreate_ci::OnCommand(const DString_c& command) {
    if (command == "COMMAND_NEXT") return Next();
    if (command == "COMMAND_BACK") return Back();
    if (command == "COMMAND_FINISH") return Finish();
    // Cancel ends the pick and the listening, then answers false like a command that was not
    // handled.
    if (command == "COMMAND_CANCEL") {
        endInteraction();
        listener.Listen(false);
        return false;
    }
    if (command == "COMMAND_SETDIALOGBYTYPE") return SetLayout();
    if (command == "COMMAND_ENABLEBUTTON") return EnableButton();
    if (command == "COMMAND_CHECKSELECTION") return CheckSelection();
    if (command == "COMMAND_FINISHBUTTONACTIVE") return diaFieldSetAttribute0("FinishButton", true);
    if (command == "COMMAND_DETAIL_SELECTION_TYPE_CHANGED") return DetailSelectionChanged();
    // Both commands read the fields again, so the record follows the check box; the answer is true
    // for a connection alone.
    if (command == "COMMAND_ENABLEALLOWMULTIPLE" || command == "COMMAND_DISABLEALLOWMULTIPLE") {
        diaFieldGetValues();
        return IsOfType(CustomConnection);
    }
    if (command == "COMMAND_ENABLEEXACTPOSITIONS" || command == "COMMAND_DISABLEEXACTPOSITIONS") {
        diaFieldGetValues();
        return customSettingsExactPositions(record.type, command == "COMMAND_ENABLEEXACTPOSITIONS");
    }
    return false;
}

bool diaCustomObjectCreate_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "COMMAND_CHECKNAME") return CheckName(value.String());
    if (command != "COMMAND_SHOWPAGE") return false;
    if (value == pages[MainPage]) return ShowMainPage();
    if (value == pages[ObjectsPage]) return ShowObjectsPage();
    if (value == pages[PrimaryPage]) return ShowPrimaryPage();
    // The position page can't be opened by this command, only through Next.
    return value == pages[SecondaryPage] && ShowSecondaryPage();
}

bool diaCustomObjectCreate_ci::OnCommandData(const DString_c& command, void* data) {
    if (!data) return false;
    // The data is a record for this command and a point for those below, so it must be handled
    // before the cast to a point. Senders must keep to these types, since nothing checks them.
    if (command == "COMMAND_GETDIALOGDATA") {
        *static_cast<Record*>(data) = record;
        return true;
    }
    const Vector_c& point = *static_cast<const Vector_c*>(data);
    if (command == "COMMAND_SAVEPOSITION") {
        detailPosition = point;
        return true;
    }
    if (command == "COMMAND_SAVEPOSITION_ONE") {
        // A new first point replaces the old one and leaves a second point in place.
        if (positions.empty())
            positions.push_back(point);
        else
            positions[0] = point;
        return true;
    }
    if (command != "COMMAND_SAVEPOSITION_TWO") return false;
    // A second point without a first is dropped, though the command still counts as handled. The
    // resize keeps the first point and makes room for the second.
    if (!positions.empty()) {
        positions.resize(2);
        positions[1] = point;
    }
    return true;
}

// The point is taken by value because the manager wants a pointer that is not const. It lives
// until the call returns, and OnCommandData copies it.
int sendPosition(const char* command, Vector_c point) {
    if (diaDialogManager_c* const manager = diaGetDialogManager()) manager->SendCommandData(dialogName, command, &point);
    return 0;
}

int sendToWizard(const char* command) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && manager->SendCommand(dialogName, command);
}

// These check boxes also stand in the settings of a component that is edited.
int reportCheck(const char* field, const char* on, const char* off) {
    char* const current = diaSaveCurrentDialog();
    // The name is copied before its buffer is freed, as it is still needed to address the command.
    const DString_c dialog = current;
    free(current);
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && manager->SendCommand(dialog, diaIsCheckBoxOn(field) ? on : off);
}

int diaSetCustomObjectDialogByType() { return sendToWizard("COMMAND_SETDIALOGBYTYPE"); }

int diaCustomDetailSelectionTypeCB() {
    sendToWizard("COMMAND_DETAIL_SELECTION_TYPE_CHANGED");
    return 0;
}

int diaAllowMultipleInstances() {
    return reportCheck("AllowMultipleInstancesCheckbutton", "COMMAND_ENABLEALLOWMULTIPLE", "COMMAND_DISABLEALLOWMULTIPLE");
}

int diaExactPositionsCB() {
    return reportCheck("ExactPositionsCheckButton", "COMMAND_ENABLEEXACTPOSITIONS", "COMMAND_DISABLEEXACTPOSITIONS");
}

// The public function returns nothing, while this wrapper gives the 0 that a callback answers.
int finishButtonActive() {
    diaSetCustomObjectFinishButtonActiveCallback();
    return 0;
}

}  // namespace

DA_RECORD(dia_custom_object_create_dialog_t);
DA_DIALOG(diaCustomObjectCreate, fields);
DIA_FACTORY(diaCustomObjectCreate_ci);
DA_CALLBACK(diaSetCustomObjectDialogByType);
DA_CALLBACK(diaCustomDetailSelectionTypeCB);
DA_CALLBACK(diaAllowMultipleInstances);
DA_CALLBACK(diaExactPositionsCB);
DA_CALLBACK_AS(diaSetCustomObjectFinishButtonActiveCallback, finishButtonActive);

int diaCustomObjectSavePosition(const Vector_c& point) {
    // The point is stored first, then the button that leads on is enabled; for a detail on the
    // secondary page that is Finish.
    sendPosition("COMMAND_SAVEPOSITION", point);
    sendToWizard("COMMAND_ENABLEBUTTON");
    return 0;
}

// The two points of a custom part or a seam are stored without touching the buttons. Finish is
// enabled by a command of its own.
int diaCustomObjectSavePositionOne(const Vector_c& point) { return sendPosition("COMMAND_SAVEPOSITION_ONE", point); }
int diaCustomObjectSavePositionTwo(const Vector_c& point) { return sendPosition("COMMAND_SAVEPOSITION_TWO", point); }
void diaSetCustomObjectFinishButtonActiveCallback() { sendToWizard("COMMAND_FINISHBUTTONACTIVE"); }

int diaDisplayCustomObjectCreateDialog() {
    diaDialogManager_c* const manager = diaGetDialogManager();
    // Starts at the main page each time the dialog could be shown.
    if (manager && manager->ShowDialogByName(dialogName)) manager->SendCommandValue(dialogName, "COMMAND_SHOWPAGE", pages[MainPage]);
    return 0;
}

bool diaGetCustomObjectSeamData(jointCustomHeader_s& header, jointUpDirection_s& up) {
    Record record;
    diaDialogManager_c* const manager = diaGetDialogManager();
    // The dialog copies its record into the local one. If that fails, both outputs are left
    // untouched.
    if (!manager || !manager->SendCommandData(dialogName, "COMMAND_GETDIALOGDATA", &record)) return false;
    // A seam has its own field for the definition point; the other types share one.
    header = {.name = record.name,
              .code = record.code,
              .description = record.description,
              .detailType = record.detailType,
              .positionType = record.positionType,
              .positionIndex = record.type == CustomSeam ? record.seamDefinitionPoint : record.definitionPoint,
              .allowsMultiple = record.allowsMultiple,
              .exactPositions = record.exactPositions,
              .verticalOffset = record.verticalOffset,
              .horizontalOffset = record.horizontalOffset};
    up = {record.up, record.angle1, record.angle2};
    return true;
}
