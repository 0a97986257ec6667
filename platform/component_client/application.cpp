#include "component_client/application.h"

#include <signal.h>
#include <sys/prctl.h>

namespace component {

std::span<char> Arguments_c::Text(size_t size) {
    if (!rpc_UnpackItem(call, {{Array, size}, nullptr})) throw Malformed_s();
    return {reinterpret_cast<char*>(call.payload.data()) + call.position - size, size};
}

int Application_c::Run() {
    prctl(PR_SET_PDEATHSIG, SIGKILL);  // while it computes, it doesn't see that the system has been killed
    if (!channel) {
        rpc_Error("the channel to the system does not open");
        return 1;
    }
    try {
        for (RpcMessage_s message;;) {
            Receive(message);
            if (message.type == MESSAGE_CALL) Serve(message);
        }
    } catch (const Closed_s&) {
        return 0;
    }
}

void Application_c::Receive(RpcMessage_s& message) {
    constexpr int lookEveryMs = 2000;
    while (!channel->Wait(lookEveryMs))
        if (!channel->HasPartner()) throw Closed_s();
    if (!channel->Receive(message) || message.type == MESSAGE_EXIT) throw Closed_s();
}

void Application_c::Serve(RpcMessage_s& call) {
    int result = 0;
    try {
        Arguments_c arguments(call);
        if (const auto found = answers.find(call.name); found != answers.end()) result = found->second(arguments);
    } catch (const Malformed_s&) {  // it was told where it was found
    }
    call.type = MESSAGE_RETURN;
    rpc_PackResult(call, result);
    if (!channel->Send(call)) throw Closed_s();
}

int Application_c::Exchange(std::string_view command, std::span<const RpcArgument_s> arguments) {
    RpcMessage_s message;
    rpc_BeginCall(message, command);
    for (const RpcArgument_s& argument : arguments) rpc_PackItem(message, argument);
    if (!channel || !channel->Send(message)) return 0;
    for (;;) {
        Receive(message);
        if (message.type == MESSAGE_RETURN) return rpc_UnpackReturn(message, command, arguments);
        if (message.type != MESSAGE_CALL || message.name == command) return 0;  // an unknown command comes back as it went
        Serve(message);                                                         // the command has made a component that is one of ours, too
    }
}

}  // namespace component
