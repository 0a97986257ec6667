#pragma once

// The connections to component applications. The system calls one and serves its commands until it returns; at no other time does
// anybody listen. An application that dies, stays silent or sends what can't be read is ended, and started anew when it is next needed.

#include <functional>
#include <memory>
#include <string>

struct RpcMessage_s;
namespace os {
class Process_c;
}

// All answer 0 for success and -1 for failure.

// Makes the program the current target. When it doesn't run, `start` starts it, opens its connection and answers non-zero.
int rpc_Connect(const std::string& program, const std::function<int(const std::string&)>& start);

// To a program that was just started; -1 also when it ends without having come. Without a process it is taken as gone when it lets go.
int rpc_OpenConnection(const std::string& program, std::shared_ptr<os::Process_c> process);

int rpc_CallSend(RpcMessage_s&);  // the call, to the current target; then it holds the return

int rpc_CloseAllConnections();  // at exit: the applications end
