#include "openapi/plugins/dotnet_host.h"

#include "base/plugins/refusals.h"
#include "dotnet/hosting.h"
#include "fenestra/services.h"

namespace {

class Host_c : public dotnet::Host_i {
public:
    bool Load(const std::string&) override { return true; }  // what the program has is there already
    std::optional<int> Call(const dotnet::Call_s& call) override {
        const int answer = function(call.cls.c_str(), call.method.c_str(), call.parameter.c_str());
        return answer < 0 ? std::nullopt : std::optional(answer);
    }
    dotHostCall_t function = nullptr;
};

}  // namespace

void vgSetDotNetHost(dotHostCall_t function) {
    static Host_c host;
    host.function = function;
    dotnet::SetHost(function ? &host : nullptr);
}

int vgProcessEvents(int milliseconds) { return dotCall_c(__func__).IsOnItsThread() ? das_processevents(milliseconds) : 0; }
