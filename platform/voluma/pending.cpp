// Operations whose module is not built yet.
#include "fundora/pending_call.h"
#include "voluma/queries.h"

namespace solids {
std::vector<HiddenEdge_s> HiddenLines(std::span<const Solid_t>, const geoTransformation_t&, const HiddenLine_s&,
                                      const std::function<bool()>&) {
    return pendingCall("HiddenLines"), std::vector<HiddenEdge_s>();
}
}  // namespace solids
