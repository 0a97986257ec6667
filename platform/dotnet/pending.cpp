/*
 * Defines the hosting functions without any hosting: they pass their own name to pendingCall, and
 * RegisterAssembly and Invoke then answer 0, as on success. TakeCalls gives an empty list.
 */
#include "dotnet/hosting.h"
#include "fundora/pending_call.h"

namespace dotnet {
int RegisterAssembly(const char*) { return pendingCall("RegisterAssembly"), 0; }
int Invoke(const char*, const char*) { return pendingCall("Invoke"), 0; }
void SetHandler(std::string_view, Handler_t) { pendingCall("SetHandler"); }
void SetHost(Host_i*) { pendingCall("SetHost"); }
std::vector<Call_s> TakeCalls() { return pendingCall("TakeCalls"), std::vector<Call_s>(); }
}  // namespace dotnet
namespace dotnet {
HandlerGuard::HandlerGuard(std::string_view, Handler_t) { pendingCall("HandlerGuard"); }
HandlerGuard::~HandlerGuard() {}
}  // namespace dotnet
