// Operations whose module is not built yet.
#include "fundora/pending_call.h"
#include "plugra/importer.h"

// clang-format off
bool Plugra::ImporterComponent_c::CanRead(const std::string&) const { return pendingCall("CanRead"), false; }
int Plugra::ImporterComponent_c::ReadBodies(const std::string&, std::vector<Body_s>&, std::string&) { return pendingCall("ReadBodies"), 0; }
