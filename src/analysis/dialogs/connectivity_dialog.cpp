/*
 * Lets the user edit which parts count as connected or disconnected in the analysis, and makes the
 * same change directly for a pair of selected parts. A relation is a signed part id in a list that
 * either part may hold: 30 means connected to part 30, -30 disconnected from it. Load gathers the
 * relations of the edited part from the lists of all parts, the user changes the two dialog lists,
 * and Apply_ writes them back. Apply_ relies on the file-level state that Load leaves behind, so
 * Load has to run first.
 */
#include "analysis/dialogs/connectivity_dialog.h"

#include <algorithm>
#include <map>
#include <string_view>
#include <utility>

#include "analysis/manager/analysis_commands.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "calvix/connectivity.h"
#include "corpa/objects/co_part.h"
#include "corpa/records/crud.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

// The list names are also commands and parts of button names: "Remove" + "Connected" gives
// "RemoveConnected", which OnCommand compares as a literal. A changed name must be changed there,
// too.
constexpr char dialog_[] = "analysis_connectivity_dialog", connected[] = "Connected", disconnected[] = "Disconnected";

int edited = 0;                        // part
// Keyed by the part that holds the list. Load fills it with each list that mentions the edited
// part, with either sign, and Apply_ uses it up to find entries that have to go.
std::map<int, Ids_t> listsThatNameIt;  // of other parts

Ids_t readList(int part) {
    std::string text;
    return models().GetAttribute(part, analysis::connectedPartsAttribute, text) ? analysis::ReadConnectedParts(text) : Ids_t();
}

// An empty list is stored as no attribute at all, which readList turns back into an empty list.
void writeList(int part, const Ids_t& list) {
    if (const std::string text = analysis::WriteConnectedParts(list); !text.empty())
        models().SetAttribute(part, analysis::connectedPartsAttribute, text);
    else
        models().RemoveAttribute(part, analysis::connectedPartsAttribute);
}

bool removeFirst(Ids_t& ids, int id) {
    const auto found = std::ranges::find(ids, id);
    if (found == ids.end()) return false;
    ids.erase(found);
    return true;
}

// The attributes are committed before the analysis model is told to update. Without a current
// model the change is still stored.
void commit(int part) {
    models().CommitChanges();
    if (analysis::AnalysisModel_i* const model = analysisGetCurrentModel()) model->UpdateParts({part});
}

std::string textOf(int id) {
    coPart_c part;
    return part.Select(id) ? part.GetText() + ' ' + std::to_string(id) : std::to_string(id);
}

void setList(const char* list, const Ids_t& ids) {
    std::vector<std::string> texts;
    std::vector<const char*> shown;
    for (const int id : ids) texts.push_back(textOf(id));
    // The pointers are taken in a second loop, after the last push_back: a growing vector moves
    // its strings, and pointers taken earlier could dangle.
    for (const std::string& text : texts) shown.push_back(text.c_str());
    kit_dad_listclearitems(list);
    // The part ids go along as item ids, so that listed and the selection of the list give back
    // ids and no texts have to be parsed.
    if (!ids.empty()) kit_dad_listsetitems(list, shown.data(), ids.data(), static_cast<int>(ids.size()));
}

Ids_t listed(const char* list) {
    Ids_t ids;
    kit_dad_listgetitems(list, &ids);
    return ids;
}

class diaAnalysisConnectivity_ci : public diaCommonDialog_ci {
public:
    diaAnalysisConnectivity_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        // The edited part outlives a dialog object. With 0 here, OK and Apply do nothing until a
        // part has been read.
        edited = 0;
        DisplayDirect();
    }
    bool OnCommand(const DString_c& command) override;
    // Accepts a part or an analysis part, which is traded for its physical part because the lists
    // belong to those. A null id counts as type 0 and is refused.
    bool GetFromObject(const int* id) override {
        const int type = id ? models().GetObjectType(*id) : 0;
        if (type != DB_PART && type != DB_ANALYSIS_PART) return false;
        const int before = std::exchange(edited, type == DB_PART ? *id : analysis::Analysis_i::Get()->GetPhysicalPartOf(*id));
        // Pending list changes survive a second read of the same part but are dropped when another
        // one is read, as they would otherwise be applied to the wrong part.
        areListsChanged &= edited == before;
        Load();
        return true;
    }

private:
    void Load();
    void Apply_();
    void Add(const char* list, const char* other);
    void Remove(const char* list);
    void UpdateMode();
    void UpdateButtons() {
        for (const char* list : {connected, disconnected})
            diaSetFieldAttributeFlag("Remove" + std::string(list), diaFieldSensitive, !diaListGetSelectedItemVector(list).empty());
    }

    bool areListsChanged = false;  // by the user, who hasn't applied that yet: they stay when the part is read again
};

bool diaAnalysisConnectivity_ci::OnCommand(const DString_c& command) {
    const std::string text(command);
    if (text == "COMMAND_OK" || text == "COMMAND_APPLY") {
        if (edited) Apply_();
        // Apply_ has used up listsThatNameIt and changed the stored lists, so both are read again
        // for the next Apply.
        if (edited && text == "COMMAND_APPLY") Load();
    } else if (text == "ConnectionMode") {
        UpdateMode();
    } else if (text == connected || text == disconnected) {
        // Rows picked in a list replace the selection in the view. The parts can then be moved to
        // the opposite list with its Add button, which works on the selected parts.
        selt_unselect_all();
        for (const int id : diaListGetSelectedItemVector(text.c_str())) selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
        UpdateButtons();
    } else if (text == "AddConnected") {
        Add(connected, disconnected);
    } else if (text == "AddDisconnected") {
        Add(disconnected, connected);
    } else if (text == "RemoveConnected") {
        Remove(connected);
    } else if (text == "RemoveDisconnected") {
        Remove(disconnected);
    } else {
        // COMMAND_GET discards changes that were not applied, so that the next Load refills both
        // lists; other commands leave the flag as it is.
        areListsChanged &= text != "COMMAND_GET";
        return diaCommonDialog_ci::OnCommand(command);
    }
    return true;
}

void diaAnalysisConnectivity_ci::Load() {
    listsThatNameIt.clear();
    Ids_t wanted, refused;
    const auto take = [](Ids_t& ids, int id) {
        if (!std::ranges::count(ids, id)) ids.push_back(id);
    };
    // The whole model is searched because a relation may stand in the list of the other part
    // alone. With part 12 edited, its own list {30, -41} and the list {-12} of part 57 give wanted
    // {30} and refused {41, 57}.
    for (const int part : productmodel::Structural().ObjectIds(DB_PART)) {
        const Ids_t list = readList(part);
        for (const int entry : list) {
            // In the list of the edited part each entry names the other part; in a foreign list an
            // entry counts if it names the edited part, and then the owner of the list is the
            // other. 0 means that the entry is about neither.
            const int other = part == edited ? std::abs(entry) : std::abs(entry) == edited ? part : 0;
            if (other) take(entry > 0 ? wanted : refused, other);
        }
        if (part != edited && (std::ranges::count(list, edited) || std::ranges::count(list, -edited))) listsThatNameIt[part] = list;
    }
    if (!areListsChanged) {
        setList(connected, wanted);
        setList(disconnected, refused);
    }
    // Stays 0 for a part without the attribute, as Apply_ removes it for any mode but 1.
    int isExclusive = 0;
    models().GetAttribute(edited, analysis::onlyThoseAttribute, isExclusive);
    diaFieldSetInt("ConnectionMode", isExclusive != 0);
    diaSetFrameTitle(m_Name, (std::string(diaGetLabelText("albl_Connections_in_the_analysis")) + " - " + textOf(edited)).c_str());
    UpdateMode();
    UpdateButtons();
}

void diaAnalysisConnectivity_ci::UpdateMode() {
    int32_t mode = 0;
    diaGetFieldValue("ConnectionMode", &mode);
    // Mode 1 hides the disconnected parts: if the listed connections are the sole ones, there are
    // no automatic ones to refuse. Apply_ leaves that list out in this mode, too.
    diaSetFieldAttributeFlag("ContainerDisable", diaFieldVisible, mode != 1);
    diaFieldSetLabelText("ContainerEnable",
                         diaGetLabelText(mode == 1 ? "albl_ad_enabled_connectivity" : "albl_ad_connectivity_in_addition_to_automatic"));
}

// A part that enters one list leaves the other, so that no pair is both connected and
// disconnected. The edited part itself and parts already listed are passed over.
void diaAnalysisConnectivity_ci::Add(const char* list, const char* other) {
    Ids_t ids = listed(list), others = listed(other);
    const size_t before = ids.size();
    for (const int part : analysisCollectSelectedParts()) {
        if (part == edited || std::ranges::count(ids, part)) continue;
        ids.push_back(part);
        removeFirst(others, part);
    }
    if (ids.size() == before) msgShowInfo("info", "select_other_parts");
    setList(list, ids);
    setList(other, others);
    areListsChanged = true;
    UpdateButtons();
}

void diaAnalysisConnectivity_ci::Remove(const char* list) {
    Ids_t ids = listed(list);
    for (const int id : diaListGetSelectedItemVector(list)) removeFirst(ids, id);
    setList(list, ids);
    areListsChanged = true;
    UpdateButtons();
}

// A relation that stands in the list of the other part stays there; one that was removed goes from there, too.
void diaAnalysisConnectivity_ci::Apply_() {
    areListsChanged = false;
    int32_t mode = 0;
    diaGetFieldValue("ConnectionMode", &mode);
    if (mode == 1)
        models().SetAttribute(edited, analysis::onlyThoseAttribute, 1);
    else
        models().RemoveAttribute(edited, analysis::onlyThoseAttribute);
    Ids_t own;
    const auto take = [&](const char* list, int sign) {
        // If the other part already states the relation with this sign, its list is taken out of
        // the map and so stays untouched. Otherwise the relation goes to the edited part, and the
        // foreign list remains in the map for the loop below. With 12 edited and -12 in the list
        // of 57, moving 57 to connected puts 57 into the list of 12 and takes -12 out of that of
        // 57.
        for (const int id : listed(list)) {
            const auto found = listsThatNameIt.find(id);
            if (found != listsThatNameIt.end() && std::ranges::count(found->second, sign * edited))
                listsThatNameIt.erase(found);
            else
                own.push_back(sign * id);
        }
    };
    take(connected, 1);
    if (mode != 1) take(disconnected, -1);
    for (auto& [part, list] : listsThatNameIt) {
        // Entries about other parts are kept; just those about the edited part go, whichever sign
        // they have.
        std::erase_if(list, [](int id) { return std::abs(id) == edited; });
        writeList(part, list);
    }
    writeList(edited, own);
    commit(edited);
}

// The sign is 1 to connect and -1 to disconnect. The opposite relation is removed from both lists,
// then the new one is added to the first part unless either list already has it. For parts 5 and 9
// with sign 1, a list {-9} of part 5 becomes {9}; if part 9 already lists 5, part 5 just loses its
// -9.
bool setPair(int part, int other, int sign) {
    Ids_t ofPart = readList(part), ofOther = readList(other);
    bool isPartChanged = removeFirst(ofPart, -sign * other);
    if (removeFirst(ofOther, -sign * part)) writeList(other, ofOther);
    if (!std::ranges::count(ofPart, sign * other) && !std::ranges::count(ofOther, sign * part)) {
        ofPart.push_back(sign * other);
        isPartChanged = true;
    }
    if (isPartChanged) writeList(part, ofPart);
    commit(part);
    return true;
}

int onCommand(const char* dialog, const char*, const char* command) {
    diaSendCommandToDialog(dialog, command, nullptr);
    return 1;
}

}  // namespace

DIA_FACTORY(diaAnalysisConnectivity_ci);
DA_CALLBACK_AS(diaAnalysisConnectivityCB, onCommand);
DA_CALLBACK_AS(diaAnalysisConnectivitySCB, onCommand);
DA_CALLBACK_AS(diaAnalysisConnectivityVCB, onCommand);

bool adConnOpenForPart(int part) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    // The dialog has to be open before it can take the part, hence the order of the two calls.
    return manager && manager->ShowDialogByName(dialog_) && manager->SendCommandData(dialog_, "COMMAND_GET", &part);
}

bool adConnConnectParts(int part, int other) { return setPair(part, other, 1); }
bool adConnDisconnectParts(int part, int other) { return setPair(part, other, -1); }

int analysisConnectParts(const char*) {
    const Ids_t parts = analysisCollectSelectedParts();
    // Any selection but exactly two parts changes nothing and gives 0.
    return parts.size() == 2 && adConnConnectParts(parts[0], parts[1]);
}

int analysisDisconnectParts(const char*) {
    const Ids_t parts = analysisCollectSelectedParts();
    return parts.size() == 2 && adConnDisconnectParts(parts[0], parts[1]);
}

int analysisShowConnectivity(const char*) {
    const Ids_t parts = analysisCollectSelectedParts();
    if (parts.size() == 1) return adConnOpenForPart(parts.front());
    // Without exactly one selected part the user is asked to pick one.
    kit_das_startcommand("ail_pick_analysis_connectivity_part", "");
    return 0;
}

void analysisSetConnectivityPart(int part) {
    // The selection is replaced first because analysisShowConnectivity takes its part from there.
    selt_unselect_all();
    selt_select_object(SELT_ADD, part, 0, sel_get_object_select_type(part));
    analysisShowConnectivity("");
}
