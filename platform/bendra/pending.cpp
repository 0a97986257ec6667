// Operations whose module is not built yet.
#include "bendra/rebar_shapes.h"
#include "fundora/pending_call.h"

// clang-format off
void InitializeRebarShapeEvaluatorContainer() { pendingCall("InitializeRebarShapeEvaluatorContainer"); }
void ClearRebarShapeEvaluatorContainer() { pendingCall("ClearRebarShapeEvaluatorContainer"); }
// pendingCall runs first, then the comma operator yields false, so a caller that gets control back
// learns that no rule file was taken on.
bool AddRebarShapeEvaluator(const std::string&) { return pendingCall("AddRebarShapeEvaluator"), false; }
bool UpdateRebarShapeEvaluators() { return pendingCall("UpdateRebarShapeEvaluators"), false; }
namespace bendra {
BarShape_s MakeBarShape(std::span<const Vector_c>, std::span<const double>, double, double) { return pendingCall("MakeBarShape"), BarShape_s(); }
// An empty optional rather than 0, because 0 would read as a measured value.
std::optional<double> Evaluate(const BarShape_s&, std::string_view) { return pendingCall("Evaluate"), std::optional<double>(); }
std::optional<double> EvaluateGroup(std::span<const BarShape_s>, std::string_view) { return pendingCall("EvaluateGroup"), std::optional<double>(); }
// The string is empty, which differs from a code such as "A" that names a shape.
std::string ShapeCode(const BarShape_s&) { return pendingCall("ShapeCode"), std::string(); }
std::string InternalShape(const BarShape_s&) { return pendingCall("InternalShape"), std::string(); }
}  // namespace bendra
