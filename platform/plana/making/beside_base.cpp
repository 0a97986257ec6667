/*
 * Moves texts and shapes in the large views of bases along with their base. The constructor notes
 * their places before an update; Follow compares these with the places afterwards and makes up for
 * what is missing. It has to run once everything that moves by itself has done so, or that way
 * would be added twice.
 */
#include "plana/making/beside_base.h"

#include <cmath>

#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/making/making.h"
#include "plana/state.h"

namespace drawings {

namespace {

// Only the difference between two calls counts, so one point stands for a whole shape. What is
// neither a text nor a shape with points is at the origin both times.
Vector_c placeOf(int id) {
    const auto* text = state().current->store.Get<drText_s>(id);
    const auto* shape = state().current->store.Get<drGraphic_s>(id);
    return text ? text->position : shape && !shape->points.empty() ? shape->points.front().point : Vector_c();
}

bool tellsLevelOfWhatIsGone(int id, const drView_s& view) {
    const auto* text = state().current->store.Get<drText_s>(id);
    return text && text->category == GR_T_LEVEL_MARK && text->model && !all().GetDrawingObjectOf(text->model, view.world);
}

}  // namespace

BesideBases_c::BesideBases_c() {
    for (const int view : all().GetViews()) {
        if (state().current->ViewById(view)->view_type != GR_V_BOLT) continue;
        Base_s& base = before.emplace_back(Base_s{*state().current->ViewById(view), {}});
        for (const int type : {GR_O_TEXT, GR_O_GRAPHIC_OBJECT})
            for (const int id : all().GetObjectIds(type, base.view.world)) base.places.emplace(id, placeOf(id));
    }
}

void BesideBases_c::Follow() const {
    const auto middle = [](const drBox_s& box) { return (box.min + box.max) / 2; };
    // What has gone less than half the way counts as left behind and gets all of it: of 100, one
    // that went 20 moves 100 more. One that went 70 stays, unless the 30 between them exceed half
    // the view; then it moves by these 30.
    const auto left = [](double way, double own, double room) {
        if (std::abs(own) < std::abs(way) / 2) return way;
        return std::abs(own - way) > room ? way - own : 0;  // it has gone with the end of a slab, out of the view
    };
    for (const Base_s& base : before) {
        const drView_s* found = state().current->ViewById(base.view.id);
        if (!found) continue;
        const drView_s now = *found;
        const Vector_c way = middle(now.box) - middle(base.view.box), room = (now.box.max - now.box.min) / 2;
        for (const auto& [id, place] : base.places) {
            // The update may have deleted it.
            if (!state().current->store.Find(id)) continue;
            if (tellsLevelOfWhatIsGone(id, now)) {
                all().DeleteObjectById(id);
                continue;
            }
            const Vector_c own = placeOf(id) - place;
            const Vector_c rest{left(way.x, own.x, room.x), isFromAbove(now) ? left(way.y, own.y, room.y) : 0,
                                0};  // it stays as high as it is
            if (geometry::Length(rest) > 0.01) moveObject(id, {[rest](const Vector_c& p) { return p + rest; }, true});
        }
    }
}

}  // namespace drawings
