// Operations whose module is not built yet.
#include "corpa/objects/reference_content.h"
#include "fundora/pending_call.h"

// clang-format off
std::string model::objects::ContentGuid(int, int) { return pendingCall("ContentGuid"), std::string(); }
