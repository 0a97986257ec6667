#include "corpa/objects/moved_bars.h"

#include <memory>

#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/co_creator.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "voluma/query_interface.h"

namespace model::objects {

namespace {

struct Length_s {
    double whole = 0, inConcrete = 0;
};

Length_s lengthOf(db_rebar_s bars, const solids::Solid_t& concrete) {  // of the first one, without its hooks
    bars.startHook = bars.endHook = {};
    const Bars_s made = MakeBars(bars);
    Length_s length;
    if (made.longitudinal.empty()) return length;
    const std::vector<Vector_c>& points = made.longitudinal[0].points;
    for (size_t i = 1; i < points.size(); ++i) {
        std::vector<Vector_c> crossings;
        double inside = 0;
        solids::IntersectLine(concrete, points[i - 1], points[i], crossings, &inside);
        length.whole += geometry::Distance(points[i - 1], points[i]);
        length.inConcrete += inside;
    }
    return length;
}

}  // namespace

void CoverWhereItHasCome(int id) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::unique_ptr<coRebar_c> bars(GetCoCreatorInterface()->OpenRebar(id));
    const solids::Solid_t concrete = bars ? solids::GetQueryInterface()->sol_create(bars->GetFather()) : solids::Solid_t();
    if (!concrete) return;
    constexpr double tolerance = 1;
    const Length_s before = lengthOf(bars->Record(), concrete);
    if (before.inConcrete > before.whole - tolerance) return;
    bars->Record().up = {};
    bars->CoverFromPicks();
    if (lengthOf(bars->Record(), concrete).inConcrete > before.inConcrete + tolerance) db().Update(bars->Record());
}

}  // namespace model::objects
