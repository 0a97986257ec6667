// Operations of the service side that are not built yet.

#include "corpa/model/references.h"
#include "fundora/pending_call.h"

std::shared_ptr<const Intakor::ReferenceFile> model::ModelReferences_i::GetContent(int) {
    return pendingCall("GetContent"), std::shared_ptr<const Intakor::ReferenceFile>{};
}
