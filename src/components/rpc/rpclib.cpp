#include "components/rpc/rpclib.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <map>
#include <optional>
#include <thread>

#include "base/messages/message.h"
#include "component_client/channel.h"
#include "components/rpc/dispatch.h"
#include "fenestra/refusals.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "misc/objects/component_status.h"
#include "os/environment.h"
#include "os/process.h"

using component::Channel_c;
using namespace std::chrono;

namespace {

constexpr int waitPeriods = 30, periodsUnattended = 2, lookEveryMs = 20, deepestCall = 32;

bool comesWithinASecond(const std::function<bool()>& condition) {
    for (const auto end = steady_clock::now() + 1s; !condition(); std::this_thread::sleep_for(500us))
        if (steady_clock::now() > end) return false;
    return true;
}

struct RpcConnection_s {
    std::optional<Channel_c> channel;  // none: abandoned
    std::shared_ptr<os::Process_c> process;

    ~RpcConnection_s() { Close(); }

    bool IsLive() { return channel && ((process && process->IsRunning()) || channel->HasPartner()); }

    void Abandon() {  // the program must not write into the block later, when it is another one's turn
        if (process) process->Stop(200);
        channel.reset();
    }

    bool Close() {
        const bool ended = !IsLive() || (channel->Send({}) && comesWithinASecond([this] { return !IsLive(); }));
        Abandon();
        return ended;
    }
};

std::map<std::string, std::shared_ptr<RpcConnection_s>> connections;  // a call holds its own: a nested one may replace it here
std::string currentTarget;

std::shared_ptr<RpcConnection_s> rpc_FindConnection(const std::string& program) {
    const auto found = connections.find(program);
    if (found != connections.end() && found->second->IsLive()) return found->second;
    if (found != connections.end()) {
        found->second->Abandon();
        connections.erase(found);
    }
    return nullptr;
}

int rpc_GetWaitTime() {
    static const int period = std::getenv("RPC_WAIT_TIME") ? std::max(std::atoi(os::GetEnv("RPC_WAIT_TIME").c_str()), 0) : 30'000;
    return period;
}

bool rpc_Wait(RpcConnection_s& connection) {
    const milliseconds period(rpc_GetWaitTime());
    const auto begin = steady_clock::now();
    const bool isAttended = fenestra::drive::IsAttended();  // else nobody presses the button: in scripts, and calls of other programs
    const int periods = isAttended ? waitPeriods : periodsUnattended;
    int dialog = -1;
    bool arrived = false;
    while (!(arrived = connection.channel->Wait(std::min(lookEveryMs, rpc_GetWaitTime())))) {
        const auto waited = steady_clock::now() - begin;
        if (isAttended && dialog < 0 && waited >= period)
            dialog = cncl_display_cancel_dialog_n(rpc_GetWaitTime() / 2, "albl_Other_process_not_responding___", "albl_Vorsk_RPC_Interface",
                                                  "albl_Close_connection");
        if (waited < period * periods && !cncl_cancel_pressed_n(dialog) && connection.IsLive()) continue;
        arrived = connection.channel && connection.channel->Wait(0);  // its last word
        break;
    }
    if (dialog >= 0) cncl_delete_cancel_dialog_n(dialog);
    return arrived;
}

bool serve(RpcConnection_s& connection, RpcMessage_s& message) {
    if (!RpcDispatchCommand(message) || !connection.channel) return false;
    if (connection.channel->Send(message)) return true;
    rpc_BeginReturn(message);
    rpc_PackResult(message, 0);
    return connection.channel->Send(message);
}

void tellFailure(const char* key, const std::string& program) {  // it is the reason why the component can't be built
    std::string text = msgGetText("info", key);
    size_t position = 0;
    msgPutArgument(text, position, tools::GetFileName(program));
    jointStatusSetReason(text);
    logText(1, "Warning: " + text + '\n');
}

int exchange(RpcConnection_s& connection, RpcMessage_s& message, const std::string& program) {
    if (!connection.channel->Send(message)) return -1;
    while (rpc_Wait(connection) && connection.channel->Receive(message)) {
        if (message.type == MESSAGE_RETURN) return 0;
        if (message.type == MESSAGE_EXIT) {
            rpc_Error("not expecting exit message");
            return -1;
        }
        if (message.type != MESSAGE_CALL) rpc_Error("unknown message type %d", int(message.type));
        if (message.type != MESSAGE_CALL || !serve(connection, message)) break;
    }
    const bool isSilent = connection.IsLive();
    connection.Abandon();
    tellFailure(isSilent ? "application_does_not_answer" : "application_has_broken_off", program);
    return -1;
}

struct Nesting_s {  // a component that makes itself, or hands itself on in a circle, would use up the stack
    static inline int depth = 0;
    Nesting_s() { ++depth; }
    ~Nesting_s() { --depth; }
};

}  // namespace

int rpc_Connect(const std::string& program, const std::function<int(const std::string&)>& start) {
    currentTarget = program;
    if (rpc_FindConnection(program)) return 0;
    if (!RpcConnection_s{Channel_c::Open(program, Channel_c::SystemSide), nullptr}.Close()) return -1;  // one that we have lost sight of
    return start && start(program) && rpc_FindConnection(program) ? 0 : -1;
}

int rpc_OpenConnection(const std::string& program, std::shared_ptr<os::Process_c> process) {
    connections.erase(program);
    const auto connection = std::make_shared<RpcConnection_s>();
    connection->channel = Channel_c::Open(program, Channel_c::SystemSide);
    connection->process = std::move(process);
    if (!connection->channel) return -1;
    // A slower one finds the first call waiting.
    comesWithinASecond([&] { return connection->channel->HasPartner() || (connection->process && !connection->process->IsRunning()); });
    if (!connection->IsLive()) return -1;
    connections[program] = connection;
    return 0;
}

int rpc_CallSend(RpcMessage_s& message) {
    const std::shared_ptr<RpcConnection_s> connection = rpc_FindConnection(currentTarget);
    if (!connection) {
        rpc_Error("inexistent target '%s'", currentTarget.c_str());
        return -1;
    }
    const Nesting_s nesting;
    if (nesting.depth > deepestCall) {
        rpc_Error("calls nested too deeply in %s", message.name.c_str());
        return -1;
    }
    return exchange(*connection, message, std::string(currentTarget));  // a call within it may have another one
}

int rpc_CloseAllConnections() {
    int result = 0;
    for (const auto& [program, connection] : std::exchange(connections, {})) result |= connection->Close() ? 0 : -1;
    return result;
}
