// Operations whose module is not built yet.
#include "armora/bars.h"
#include "fundora/pending_call.h"

// clang-format off
namespace reinforcement {
// The comma operator runs pendingCall first, with the operation's name, and then yields a
// value-initialised result, so a caller that gets control back holds a default Problem_e that says
// nothing about the bar.
Problem_e Check(const Bar_s&) { return pendingCall("Check"), Problem_e(); }
std::vector<Vector_c> CentreLine(const Bar_s&, double) { return pendingCall("CentreLine"), std::vector<Vector_c>(); }
double Length(const Bar_s&) { return pendingCall("Length"), 0.0; }
geometry::Extrema_c Box(const Bar_s&) { return pendingCall("Box"), geometry::Extrema_c(); }
// Empty here means that nothing was worked out, not that the spacing has no room for bars.
std::vector<double> Distribute(const Spacing_s&, double) { return pendingCall("Distribute"), std::vector<double>(); }
std::vector<Bar_s> MakeGroup(const GroupRequest_s&) { return pendingCall("MakeGroup"), std::vector<Bar_s>(); }
std::vector<Bar_s> MakeCurvedGroup(const GroupRequest_s&, const Vector_c&, const Vector_c&, const Vector_c&) { return pendingCall("MakeCurvedGroup"), std::vector<Bar_s>(); }
std::vector<Bar_s> MakeCircularGroup(const GroupRequest_s&, const Vector_c&, const Vector_c&, const Vector_c&) { return pendingCall("MakeCircularGroup"), std::vector<Bar_s>(); }
Mesh_s MakeMesh(const MeshRequest_s&) { return pendingCall("MakeMesh"), Mesh_s(); }
std::vector<Bar_s> MakeStrands(const StrandRequest_s&) { return pendingCall("MakeStrands"), std::vector<Bar_s>(); }
// With no result to return, the call just passes on its name; the vector of points is left as the
// caller gave it.
void OffsetFromFaces(std::vector<Vector_c>&, std::span<const double>, double) { pendingCall("OffsetFromFaces"); }
}  // namespace reinforcement
