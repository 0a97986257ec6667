// Operations whose module is not built yet.
#include "fundora/pending_call.h"
#include "mensura/chains.h"

// clang-format off
namespace dimensioning {
// Each function here reports its name to pendingCall and, unless it is void, then answers a
// default-made value. An empty list from SortAlong therefore does not tell that there were no
// points to sort.
std::vector<int> SortAlong(std::span<const Vector_c>, const Vector_c&, double) { return pendingCall("SortAlong"), std::vector<int>(); }
Chain_s MakeChain(std::span<const Vector_c>, const Vector_c&, double, bool) { return pendingCall("MakeChain"), Chain_s(); }
std::vector<Chain_s> Merge(std::vector<Chain_s>) { return pendingCall("Merge"), std::vector<Chain_s>(); }
void Stack(std::vector<Chain_s>&, const Box2_s&, double, double) { pendingCall("Stack"); }
TextPlace_s PlaceText(double, double, double, int) { return pendingCall("PlaceText"), TextPlace_s(); }
}  // namespace dimensioning
