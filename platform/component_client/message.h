#pragma once

// A message between the system and a component application, and how arguments are packed into it. Both sides use it.
// Whoever reads checks: what doesn't fit is told on the error stream, answers false, and nothing of it is copied.

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "component_client/item.h"

enum RpcMessageType_e : uint32_t { MESSAGE_CALL = 16, MESSAGE_RETURN = 32, MESSAGE_EXIT = 64 };

struct RpcMessage_s {
    static constexpr size_t LongestName = 255, LongestPayload = 102'123;

    uint32_t type = MESSAGE_EXIT;
    std::string name;
    std::vector<std::byte> payload;
    size_t position = 0;  // of the next item to read
};

struct RpcArgument_s {
    component::Item_s item;
    void* data;  // null: the item is only checked
};

namespace component {

template <class T>
RpcArgument_s AsItem(Kind_e kind, T& object) {
    static_assert(std::is_trivially_copyable_v<T> && !std::is_pointer_v<T> && !std::is_const_v<T>);
    return {{kind, sizeof object}, &object};
}
RpcArgument_s AsValue(auto& object) { return AsItem(Value, object); }
RpcArgument_s AsArray(auto& object) { return AsItem(Array, object); }
RpcArgument_s AsReference(auto& object) { return AsItem(Reference, object); }

}  // namespace component

[[gnu::format(printf, 1, 2)]] void rpc_Error(const char* format, ...);  // a line that begins with "RPC: "

void rpc_BeginCall(RpcMessage_s&, std::string_view name);
void rpc_BeginReturn(RpcMessage_s&);  // to the call that it holds
void rpc_PackItem(RpcMessage_s&, const RpcArgument_s&);
void rpc_PackResult(RpcMessage_s&, int result);

bool rpc_UnpackItem(RpcMessage_s&, const RpcArgument_s&);
bool rpc_CheckPacketSize(const RpcMessage_s&);  // all was read

// Takes the arguments and the result out of the return of this call. An unsound one answers 0 and leaves the arguments as they are;
// so does a bare result, which is how a call is refused.
int rpc_UnpackReturn(RpcMessage_s&, std::string_view name, std::span<const RpcArgument_s>);
