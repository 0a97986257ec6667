// Operations whose module is not built yet.
#include "corpa/objects/co_reference.h"
#include "corpa/objects/reference_content.h"
#include "fundora/pending_call.h"

// clang-format off
bool rmReferenceObjectAggregate_c::Subdivide(const std::function<bool(int, int)>&) { return pendingCall("Subdivide"), false; }
bool rmReferenceObjectAggregate_c::FillRow(int, Intakor::AttributeTableRow&) const { return pendingCall("FillRow"), false; }
std::string model::objects::ContentGuid(int, int) { return pendingCall("ContentGuid"), std::string(); }
