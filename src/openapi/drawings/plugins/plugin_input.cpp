#include "openapi/drawings/plugins/plugin_input.h"

#include <algorithm>
#include <map>

#include "openapi/drawings/object_handler.h"
#include "openapi/drawings/type_conversions.h"

namespace {

std::map<dotClientId_t, dotClientId_t> clients;  // inserting, plug-in
dotClientId_t inserting{};                       // the last one

const dotClientId_t* inserterOf(const dotClientId_t& plugin) {
    const auto found = std::ranges::find_if(clients, [&](const auto& pair) { return pair.second == plugin; });
    return found == clients.end() ? nullptr : &found->first;
}

bool answers(int code, int pick) {
    using Input_t = dotGrPickerInput_t;
    switch (pick) {
        case DOT_GR_PICK_POSITION: return code == Input_t::POINT;
        case DOT_GR_PICK_TWO_POSITIONS: return code == Input_t::TWO_POINTS;
        case DOT_GR_PICK_THREE_POSITIONS: return code == Input_t::THREE_POINTS;
        case DOT_GR_PICK_N_POSITIONS:
        case DOT_GR_PICK_POLYGON: return code == Input_t::POINTS;
        case DOT_GR_PICK_OBJECT_WITH_TYPES: return code == Input_t::OBJECT || code == Input_t::OBJECT_AND_POINT;
        default: return qzAssert(false, "!\"Invalid PickerType\"");
    }
}

void handOverObjects(Ids_t objects) {  // of the types that the plug-in wants
    std::vector<int32_t> types;
    dotGrPopIntList(types);
    std::erase_if(objects, [&](int id) {
        return !types.empty() && !std::ranges::count(types, GetDotTypeOfObject(id, dotGrLibrary().GetObjectType(id)));
    });
    dotGrPickerBeginPick(objects);
}

}  // namespace

bool dotGrPluginInput_c::TakeNextInput(dotGrPickerRecord& record) {
    if (inputs.empty()) {
        hasFailed = true;
        return false;
    }
    const dotGrPickerInput_t input = std::move(inputs.front());
    inputs.pop_front();
    const bool isNothing = input.code == dotGrPickerInput_t::NOTHING;
    if (!isNothing && !answers(input.code, record.type)) {
        hasFailed = true;
        return false;
    }
    record.isInterrupted = isNothing;
    record.view = input.world ? dotGrWorldToViewId(input.world) : 0;
    if (isNothing) return true;
    dotGrSetPointList(input.points);
    if (record.type == DOT_GR_PICK_OBJECT_WITH_TYPES) handOverObjects(input.objects);
    return true;
}

void dotGrBeginPluginInput(const dotClientId_t& client, std::shared_ptr<dotGrPluginInput_c> input) {
    inserting = client;
    dotGrClientData().SetPluginInputs(client, std::move(input));
}

bool dotGrRegisterPluginClient(const dotClientId_t& plugin) {
    if (!dotGrClientData().HasPluginInputs(inserting)) return false;  // the user gives the input
    clients[inserting] = plugin;
    return true;
}

bool dotGrEndPluginInput(const dotClientId_t& plugin) {
    const dotClientId_t* const found = inserterOf(plugin);
    if (!found) return true;  // the user has given the input
    const dotClientId_t client = *found;
    clients.erase(client);
    const auto input = dotGrClientData().HasPluginInputs(client) ? dotGrClientData().GetPluginInputs(client) : nullptr;
    dotGrClientData().RemovePluginInputs(client);
    return !input || (input->inputs.empty() && !input->hasFailed);
}

// --- For the picker ----------------------------------------------------------------------------------------

bool dotGrIsPluginInputClient(const dotClientId_t& client) {
    const dotClientId_t* const inserting = inserterOf(client);
    return inserting && dotGrClientData().HasPluginInputs(*inserting);  // a start that failed has left none
}

bool dotGrAnswerPickFromScriptedPicks(dotGrPickerRecord& record) {
    const dotClientId_t* const client = inserterOf(record.client);
    const auto input = client && dotGrClientData().HasPluginInputs(*client) ? dotGrClientData().GetPluginInputs(*client) : nullptr;
    return input && input->TakeNextInput(record);
}
