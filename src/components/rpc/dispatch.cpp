#include "components/rpc/dispatch.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "base/plugins/refusals.h"
#include "component_client/message.h"
#include "component_client/records.h"
#include "components/rpc/witness.h"

#define COMMAND(name, arguments) std::optional<int> rpc_command_##name(rpc::Arguments_t);
#define PROCEDURE COMMAND
#include "components/rpc/command_catalogue.inc"
#undef PROCEDURE
#undef COMMAND

using namespace component;

namespace {

constexpr RpcCommand_s commands[] = {
#define COMMAND(name, arguments) {#name, arguments, rpc_command_##name, true},
#define PROCEDURE(name, arguments) {#name, arguments, rpc_command_##name, false},
#include "components/rpc/command_catalogue.inc"
#undef PROCEDURE
#undef COMMAND
};

const RpcCommand_s* findCommand(std::string_view name) {
    static const auto byName = [] {
        std::unordered_map<std::string_view, const RpcCommand_s*> index;
        for (const RpcCommand_s& command : commands) index[command.name] = &command;
        return index;
    }();
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

class Variables_c {  // one for each argument of a command, zero at first
public:
    explicit Variables_c(std::string_view codes) {
        const auto words = [](Item_s item) { return (item.size + sizeof(double) - 1) / sizeof(double); };
        size_t total = 0;
        for (std::string_view code; !(code = rpc::ArgumentCode(codes, items.size())).empty();) {
            items.push_back({rpc::ItemOfCode(code), nullptr});
            total += words(items.back().item);
        }
        memory.resize(total);
        for (double* next = memory.data(); RpcArgument_s & one : items) {
            one.data = next;
            bytes.emplace_back(reinterpret_cast<std::byte*>(next), one.item.size);
            next += words(one.item);
        }
    }

    std::vector<RpcArgument_s> items;
    std::vector<std::span<std::byte>> bytes;

private:
    std::vector<double> memory;
};

RpcWitness_c* witness = nullptr;

// What should have made or changed something, and hasn't, tells why.
std::optional<int> runTold(const RpcCommand_s& command, rpc::Arguments_t arguments) {
    const bool isOrder =
        command.hasResult && (command.name.find("_create_") != command.name.npos || command.name.find("_modify_") != command.name.npos);
    if (!isOrder) return command.function(arguments);
    dotCall_c call(command.name.data());
    const std::optional<int> result = command.function(arguments);
    if (result == 0) call.TellRefusal([] { return std::string(); });
    return result;
}

bool runCommand(const RpcCommand_s& command, RpcMessage_s& message) {
    const Variables_c variables(command.arguments);
    if (!std::ranges::all_of(variables.items, [&](const RpcArgument_s& one) { return rpc_UnpackItem(message, one); }) ||
        !rpc_CheckPacketSize(message))
        return false;
    RpcWitness_c* const hearing = witness;
    if (hearing) hearing->Before(command, variables.bytes);
    const std::optional<int> result = runTold(command, variables.bytes);
    if (hearing) hearing->After(command, result.value_or(0));
    if (!result) {
        rpc_Error("text without end in %s", message.name.c_str());
        return false;
    }
    rpc_BeginReturn(message);
    for (const RpcArgument_s& one : variables.items) rpc_PackItem(message, one);
    rpc_PackResult(message, command.hasResult ? *result : 0);
    return true;
}

// Object, count and as many names come; as many values go back.
bool getObjectValues(const RpcCommand_s& command, RpcMessage_s& message) {
    constexpr int mostNames = 10, nameSize = 80, tooMany = RpcMessage_s::LongestPayload / sizeof(qz_object_value_t);
    const Variables_c variables(command.arguments);
    if (!rpc_UnpackItem(message, variables.items[0]) || !rpc_UnpackItem(message, variables.items[1])) return false;
    const int count = *static_cast<const int32_t*>(variables.items[1].data);
    const bool runs = count >= 1 && count <= mostNames;
    for (int i = 0; runs && i < count; ++i) {
        std::byte* const name = &variables.bytes[2][i * nameSize];
        if (!rpc_UnpackItem(message, {{Array, nameSize}, name})) return false;
        if (!std::memchr(name, 0, nameSize)) {
            rpc_Error("text without end in %s", message.name.c_str());
            return false;
        }
    }
    if (witness) witness->Before(command, variables.bytes);
    const int result = runs ? command.function(variables.bytes).value_or(0) : 0;
    rpc_BeginReturn(message);
    qz_object_value_t none, *const values = static_cast<qz_object_value_t*>(variables.items[3].data);
    for (int i = 0; i < std::min(count, tooMany); ++i) rpc_PackItem(message, AsArray(runs ? values[i] : none));
    rpc_PackResult(message, result);
    return true;
}

}  // namespace

RpcWitness_c::RpcWitness_c() : before(witness) { witness = this; }
RpcWitness_c::~RpcWitness_c() { witness = before; }

std::span<const RpcCommand_s> RpcCommandTable() { return commands; }

bool RpcDispatchCommand(RpcMessage_s& message) {
    const RpcCommand_s* const command = findCommand(message.name);
    if (!command) {
        rpc_Error("unknown function %s", message.name.c_str());
        return true;
    }
    message.position = 0;
    return command->function == rpc_command_ucmd_get_object_values ? getObjectValues(*command, message) : runCommand(*command, message);
}
