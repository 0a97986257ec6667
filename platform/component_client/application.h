#pragma once

// A component application: a program that the system starts and calls, and that calls the system's commands until it has answered.
//
//     component::Application_c application(argv[0]);
//     application.On("mcmd_inquire_object_info", [&](component::Arguments_c& arguments) {
//         const int id = arguments.Int(), type = arguments.Int();
//         ...
//         return application.Call("ucmd_add_info_text", component::AsArray(line));
//     });
//     return application.Run();

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "component_client/channel.h"
#include "component_client/record.h"

namespace component {

struct Closed_s {};     // the system has gone, or wants the application to end
struct Malformed_s {};  // an item is not the expected one; the call then answers 0

class Arguments_c {  // the items of one call, in order
public:
    explicit Arguments_c(RpcMessage_s& call) : call(call) {}

    template <class T>
    T Next(Kind_e kind) {
        T object{};
        if (!rpc_UnpackItem(call, AsItem(kind, object))) throw Malformed_s();
        return object;
    }
    int32_t Int() { return Next<int32_t>(Value); }
    double Double() { return Next<double>(Value); }
    Vector_c Point() { return Next<Vector_c>(Value); }
    std::span<char> Text(size_t size);  // in place: what is written there goes back

private:
    RpcMessage_s& call;
};

class Application_c {
public:
    explicit Application_c(std::string_view argv0) : channel(Channel_c::Open(argv0, Channel_c::ApplicationSide)) {}

    void On(std::string_view call, std::function<int(Arguments_c&)> answer) { answers[std::string(call)] = std::move(answer); }
    int Run();  // until the system says exit or is gone: 0; 1 without a channel

    // Only within a call. Arguments go by value, unless AsArray or AsReference. 0 also for a command that the system doesn't know.
    template <class... A>
    int Call(std::string_view command, A... arguments) {
        return Exchange(command, std::array<RpcArgument_s, sizeof...(A)>{Argument(arguments)...});
    }

private:
    static RpcArgument_s Argument(RpcArgument_s& argument) { return argument; }
    static RpcArgument_s Argument(auto& value) { return AsValue(value); }

    int Exchange(std::string_view command, std::span<const RpcArgument_s>);
    void Receive(RpcMessage_s&);
    void Serve(RpcMessage_s& call);

    std::optional<Channel_c> channel;
    std::map<std::string, std::function<int(Arguments_c&)>> answers;
};

}  // namespace component
