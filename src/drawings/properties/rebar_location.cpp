/*
 * Moves the shown bar of a selected reinforcement group to where the user points. The first
 * selected reinforcement object leads to its model record, from which the bars are made; the point
 * is then measured between the first and last bar as the view shows them. This gives one position
 * for the longitudinal and one for the cross bars, and both are stored with the object.
 */
#include "drawings/properties/rebar_location.h"

#include <algorithm>
#include <string_view>

#include "corpa/objects/bars.h"
#include "corpa/records/rebar.h"
#include "corpa/store/store.h"
#include "drawings/selection/selection_info.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// The mean of the bar's points, or the untouched start value for a bar without points, which
// avoids dividing by 0.
Vector_c middleOf(const reinforcement::Bar_s& bar) {
    Vector_c sum;
    for (const Vector_c& p : bar.points) sum += p;
    return bar.points.empty() ? sum : sum / double(bar.points.size());
}

// Where the point of the view lies between the first and the last bar, as it shows them: from 0 to 1.
double placeBetween(const std::vector<reinforcement::Bar_s>& bars, const Vector_c& point, const drCoordinateSystem_s& system) {
    if (bars.size() < 2) return 0.5;
    const auto seen = [&system](const reinforcement::Bar_s& bar) {
        const Vector_c at = middleOf(bar) - system.origin;
        // xPoint and yPoint are points, not directions, so the origin is taken off before they are
        // normalised. Depth is dropped, as the view doesn't show it.
        const auto along = [&](const Vector_c& axis) { return geometry::Dot(at, geometry::Normalised(axis - system.origin)); };
        return Vector_c{along(system.xPoint), along(system.yPoint), 0};
    };
    const Vector_c first = seen(bars.front()), way = seen(bars.back()) - first, to = Vector_c{point.x, point.y, 0} - first;
    const double length = way.x * way.x + way.y * way.y;
    constexpr double nothing = 0.01;
    // Projects the point onto the way from first to last bar. With the bars at x 0 and 1000 and
    // the point at 250 this is 250000 / 1000000 = 0.25; points beyond the ends are clamped. length
    // is a square, so bars less than 0.1 apart in the view count as one place and give 0.5.
    return length > nothing ? std::clamp((to.x * way.x + to.y * way.y) / length, 0.0, 1.0) : 0.5;
}

}  // namespace

// 0 means that no usable reinforcement is selected or the view couldn't be read. Commands other
// than "CLICK", a null one included, only learn whether there is some.
int gr_customize_rebar_location(const Vector_c& point, const char* command) {
    const auto isBars = [](const drSelected_s& item) { return plana().GetModelObjectKind(plana().GetModelObject(item.id)) == GR_K_REBAR; };
    const drSelection_t selected = grseSelectionInfo_c().Items();
    const auto found = std::ranges::find_if(selected, isBars);
    const auto shown = found == selected.end() ? nullptr : plana().GetRebar(found->id);
    const auto* record = shown ? model::store::Db().Get<db_rebar_s>(shown->Fields().model) : nullptr;
    if (!record) return 0;
    constexpr int asField = 4;  // without bars
    const bool isMesh = model::objects::IsMesh(*record);
    if (std::string_view(command ? command : "") != "CLICK" || (isMesh && shown->Fields().mesh.value.representation == asField)) return 1;
    const model::objects::Bars_s bars = model::objects::MakeBars(*record);
    drView_s view;
    // The view is read for its coordinate system, without which the bars can't be compared with
    // the point.
    if (!plana().ReadRecord(plana().GetIdentifierOfWorld(shown->GetViewId()), view)) return 0;
    shown->SetGroupPosition(placeBetween(bars.longitudinal, point, view.system), placeBetween(bars.cross, point, view.system));
    return shown->Modify();
}
