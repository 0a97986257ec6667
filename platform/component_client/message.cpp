/*
 * Packs calls and returns into the payload of a message and reads them back in the same order,
 * since an item carries its kind and size but no name. A return keeps the name of its call, and
 * its result comes behind the arguments. Writing appends at the end, while reading moves position
 * forward.
 */
#include "component_client/message.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstring>

namespace {

void append(RpcMessage_s& message, const void* data, size_t size) {
    const auto* bytes = static_cast<const std::byte*>(data);
    message.payload.insert(message.payload.end(), bytes, bytes + size);
}

bool unpackBytes(RpcMessage_s& message, void* to, size_t count) {
    // As long as position moves only by counts checked here, it can't pass the end, and this
    // difference can't wrap below zero.
    const size_t left = message.payload.size() - message.position;
    if (count > left) {
        rpc_Error("packet too short: expecting %d, seeing %d bytes", int(count), int(left));
        return false;
    }
    // Without a target the bytes are only skipped. A count of 0 must not index the payload, as
    // position may be its end.
    if (to && count) std::memcpy(to, &message.payload[message.position], count);
    message.position += count;
    return true;
}

}  // namespace

void rpc_Error(const char* format, ...) {
    char text[1024];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    std::fprintf(stderr, "RPC: %s\n", text);
}

void rpc_BeginCall(RpcMessage_s& message, std::string_view name) {
    message.type = MESSAGE_CALL;
    message.name = name.substr(0, RpcMessage_s::LongestName);
    message.payload.clear();
    message.position = 0;
}

void rpc_BeginReturn(RpcMessage_s& message) {
    message.type = MESSAGE_RETURN;
    message.payload.clear();
    message.position = 0;
}

void rpc_PackItem(RpcMessage_s& message, const RpcArgument_s& argument) {
    // An array of 24 bytes gets 0x02000018, so the reader compares kind and size at once.
    const uint32_t word = argument.item.Word();
    append(message, &word, sizeof word);
    append(message, argument.data, argument.item.size);
}

void rpc_PackResult(RpcMessage_s& message, int result) {
    int32_t words[2] = {result, 0};
    rpc_PackItem(message, {component::ResultItem, words});
}

bool rpc_UnpackItem(RpcMessage_s& message, const RpcArgument_s& argument) {
    uint32_t word = 0;
    if (!unpackBytes(message, &word, sizeof word)) return false;
    if (word != argument.item.Word()) {
        rpc_Error("wrong attributes: expecting %x, seeing %x", argument.item.Word(), word);
        return false;
    }
    return unpackBytes(message, argument.data, argument.item.size);
}

bool rpc_CheckPacketSize(const RpcMessage_s& message) {
    const size_t left = message.payload.size() - message.position;
    if (left) rpc_Error("incorrect packet size: %d %s bytes", int(left), "extra");
    return !left;
}

int rpc_UnpackReturn(RpcMessage_s& message, std::string_view name, std::span<const RpcArgument_s> arguments) {
    if (message.name != name) {
        rpc_Error("wrong return: expecting %s, seeing %s", std::string(name).c_str(), message.name.c_str());
        return 0;
    }
    int32_t result[2] = {};
    message.position = 0;
    // This pass has null targets for the arguments, so a mismatch even in the last item leaves the
    // caller's variables untouched.
    if (!std::ranges::all_of(arguments,
                             [&](const RpcArgument_s& one) {
                                 return rpc_UnpackItem(message, {one.item, nullptr});
                             }) ||
        !rpc_UnpackItem(message, {component::ResultItem, result}) || !rpc_CheckPacketSize(message))
        return 0;
    message.position = 0;
    // The same bytes have just passed the same checks, so these reads can't fail and their answers
    // aren't needed.
    for (const RpcArgument_s& argument : arguments) rpc_UnpackItem(message, argument);
    return result[0];
}
