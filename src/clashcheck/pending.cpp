#include "clashcheck/clash_objects.h"
#include "fundora/pending_call.h"

void expClashCheckWriteReferences(ClashCheckInputWriter&, const drSelection_t&, clashReferenceIds_t&, bool, bool) {
    pendingCall("expClashCheckWriteReferences");
}
