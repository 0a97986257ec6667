#pragma once

// The way between the system and one application: a block of shared memory, which all applications of that system use in turn, and an
// event for each direction. The two sides strictly alternate.

#include <optional>
#include <string>
#include <string_view>

#include "component_client/message.h"
#include "os/ipc.h"

namespace component {

std::string_view WithoutEnding(std::string_view program);  // up to its first ".exe"

class Channel_c {
public:
    enum Side_e { SystemSide, ApplicationSide };
    static std::optional<Channel_c> Open(std::string_view program, Side_e);  // its folder and ending don't count. Either may be first

    bool Send(const RpcMessage_s&);  // false: too long, which is told
    bool Wait(int ms) { return incoming.Wait(ms); }
    bool Receive(RpcMessage_s&);  // after Wait; false: its length or name is out of bounds, which is told
    bool HasPartner() { return !incoming.IsAlone(); }

private:
    Channel_c(os::SharedMemory_c block, os::Event_c outgoing, os::Event_c incoming)
        : block(std::move(block)), outgoing(std::move(outgoing)), incoming(std::move(incoming)) {}

    os::SharedMemory_c block;
    os::Event_c outgoing, incoming;
};

}  // namespace component
