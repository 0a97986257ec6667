#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Calls out to .NET by method name. No runtime is needed: a registry of handlers stands where the assemblies would. Who answers:
// the handler told with assembly and class, with class, by method alone; then the host; then the defaults of known_methods.inc.

namespace dotnet {

struct Call_s {
    std::string assembly, cls, method, parameter;  // short assembly name; "" where the caller gave none
};
using Handler_t = std::function<int(const Call_s&)>;  // 0 = done, anything else = failed

struct Host_i {
    virtual ~Host_i() = default;
    virtual bool Load(const std::string& fullName) = 0;
    virtual std::optional<int> Call(const Call_s&) = 0;  // nullopt: no such method
};

int RegisterAssembly(const char* fullName);           // 0 accepted; 8: null, empty, or the host cannot load it
int Invoke(const char* path, const char* parameter);  // "Method" or "Class.Method"; 0 ran, 8 failed or nobody there
void SetHandler(std::string_view path,
                Handler_t handler);  // "Assembly/Class.Method", "Class.Method" or "Method"; an empty handler removes it
void SetHost(Host_i* host);          // at most one; null detaches
bool HasHost();
std::vector<Call_s> TakeCalls();  // the last 1,000 calls, oldest first, and forgets them

class HandlerGuard {  // restores what was there
public:
    HandlerGuard(std::string_view path, Handler_t handler);
    ~HandlerGuard();
    HandlerGuard(const HandlerGuard&) = delete;
    HandlerGuard& operator=(const HandlerGuard&) = delete;

private:
    std::string path;
    Handler_t previous;
};

}  // namespace dotnet
