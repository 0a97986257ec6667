// Operations of the service side that are not built yet.

#include "corpa/model/reference_shapes.h"
#include "corpa/model/references.h"
#include "fundora/pending_call.h"

// Hands the operation's name to pendingCall and then answers with nothing, a null pointer or an
// empty optional, whatever the arguments are, so a caller has to test the result.
std::shared_ptr<const Intakor::ReferenceFile> model::ModelReferences_i::GetContent(int) {
    return pendingCall("GetContent"), std::shared_ptr<const Intakor::ReferenceFile>{};
}
std::optional<model::ReferenceShape_s> model::GetReferenceShape(int) { return pendingCall("GetReferenceShape"), std::nullopt; }
std::optional<model::ReferencePick_s> model::GetReferencePick(int, int, int, bool) { return pendingCall("GetReferencePick"), std::nullopt; }
