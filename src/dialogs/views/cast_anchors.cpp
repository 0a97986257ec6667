#include "dialogs/views/cast_anchors.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "base/messages/error_listener.h"
#include "base/model_library.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/place.h"
#include "corpa/records/connectors.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "geometry/vector_math.h"
#include "model/components/selected_parts.h"

namespace {

using Places_t = std::map<int, std::vector<Vector_c>>;  // by group

Places_t anchorsNow() {
    Places_t places;
    for (const int id : model::store::Db().Ids(DB_SCREW))
        if (const auto* group = model::store::Db().Get<db_bolt_s>(id); group && model::objects::AreAnchors(*group))
            places[id] = model::objects::BoltPoints(*group);
    return places;
}

bool haveParted(const std::vector<Vector_c>& before, const std::vector<Vector_c>& now) {
    constexpr double play = 1;
    for (size_t i = 1; i < std::min(before.size(), now.size()); ++i)
        if (std::abs(geometry::Distance(before[i], before[0]) - geometry::Distance(now[i], now[0])) > play) return true;
    return before.size() != now.size();
}

}  // namespace

std::function<void()> diaWatchAnchors() {
    return [before = anchorsNow()] {
        Ids_t members;
        for (const auto& [group, places] : anchorsNow()) {
            const auto was = before.find(group);
            if (was == before.end() || !haveParted(was->second, places)) continue;
            const Ids_t held = models().GetConnection(models().GetFather(group)).parts;
            if (!held.empty() && !std::ranges::count(members, held[0])) members.push_back(held[0]);
        }
        if (!members.empty()) msgShowWarning("anchors_parted", jointNamesOf(members));
    };
}
