#pragma once

#include <span>
#include <string_view>

#include "components/rpc/command.h"

struct RpcMessage_s;

struct RpcCommand_s {
    std::string_view name, arguments;  // as in command_catalogue.inc
    rpc::Command_t function;
    bool hasResult;
};
std::span<const RpcCommand_s> RpcCommandTable();

// Runs the command that a call names and leaves its return in the message; an unknown one is told and stays as it came.
// False: the arguments are not those of the command, and nothing has run.
bool RpcDispatchCommand(RpcMessage_s&);
