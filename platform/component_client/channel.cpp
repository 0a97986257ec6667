/*
 * Carries one message at a time through the shared block: a header with type, length and name, and
 * the payload behind it. Send fills the block and then sets the event on which the partner waits.
 * Receive copies the header, checks it and only then takes the payload. Open gives both sides the
 * same two events in opposite roles.
 */
#include "component_client/channel.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "component_client/record.h"

namespace component {

namespace {

constexpr size_t blockSize = 102'400, payloadOffset = 272;

struct Header_s : Record_s<264> {
    static constexpr Int_t type{0}, length{4};
    static constexpr Text_t name{8, 256};
};

}  // namespace

std::string_view WithoutEnding(std::string_view program) { return program.substr(0, program.find(".exe")); }

// For "/bin/frame.exe" the events are called after "frame": "frame_send" and "frame_receive".
std::optional<Channel_c> Channel_c::Open(std::string_view program, Side_e side) {
    const std::string name(WithoutEnding(program.substr(program.find_last_of("/\\") + 1)));
    // Before the first FamilyName, as the names below are built with it.
    if (side == SystemSide) os::FoundFamily();
    auto block = os::SharedMemory_c::Open(os::FamilyName("qz_mapping_object"), blockSize);
    auto send = os::Event_c::Open(os::FamilyName(name + "_send")), receive = os::Event_c::Open(os::FamilyName(name + "_receive"));
    if (name.empty() || !block || !send || !receive) return std::nullopt;
    // The names are as the system sees them: what it sends on is what the application waits for.
    if (side == ApplicationSide) std::swap(send, receive);
    return Channel_c(std::move(*block), std::move(*send), std::move(*receive));
}

bool Channel_c::Send(const RpcMessage_s& message) {
    if (message.payload.size() > RpcMessage_s::LongestPayload) {
        std::printf("Error: Too big stack size for rpclib !!\n");
        return false;
    }
    Header_s header;
    header.Set(header.type, message.type);
    header.Set(header.length, message.payload.size());
    header.Set(header.name, message.name);
    std::memcpy(block.Data(), &header, sizeof header);
    std::ranges::copy(message.payload, block.Data() + payloadOffset);
    // Last, because the partner may read the block as soon as it wakes.
    outgoing.Set();
    return true;
}

bool Channel_c::Receive(RpcMessage_s& message) {
    Header_s header;  // a copy: the partner could change the block between the check and the use
    std::memcpy(header.bytes.data(), block.Data(), sizeof header);
    const int length = header.Get(header.length);
    if (length < 0 || size_t(length) > RpcMessage_s::LongestPayload) {
        rpc_Error("illegal payload length %d", length);
        return false;
    }
    if (!std::memchr(&header.bytes[header.name.offset], 0, header.name.size)) {
        rpc_Error("function name without end");
        return false;
    }
    message.type = header.Get(header.type);
    message.name = header.Get(header.name);
    message.payload.assign(block.Data() + payloadOffset, block.Data() + payloadOffset + length);
    message.position = 0;
    return true;
}

}  // namespace component
