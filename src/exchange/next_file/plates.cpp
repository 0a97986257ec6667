// Plates of files, and those of the connections that stand here.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <ranges>
#include <string>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/store/store.h"
#include "exchange/next_file/lines.h"
#include "geometry/geo_extrema.h"
#include "geometry/vector_math.h"

namespace next_file {

using model::store::Db;

// New plates that join a deleted member are deleted with it.
Ids_t Comparer_c::FindPlatesAt(const std::vector<Vector_c>& ends, const std::vector<std::pair<int, int>>& moved) const {
    constexpr double halfWeb = 12;  // fin plates lie beside that
    const auto isAtEnd = [&ends](int plate) {
        geometry::Extrema_c box;
        for (const Vector_c& p : cornersOf(plate)) box.Add(p);
        return std::ranges::any_of(ends, [&box](const Vector_c& p) { return geo_extrema_contains_point(p, box, halfWeb); });
    };
    Ids_t plates;
    for (const int part : ends.empty() ? Ids_t() : parts)
        if (models().IsPlate(part) && !std::ranges::count(std::views::keys(moved), part) && isAtEnd(part)) plates.push_back(part);
    return plates;
}

// New plates at the ends of such a part go along with it. Where its connection has one, that is it.
void Comparer_c::LeavePlatesAsHere(Comparison_s& all, const Comparison_s::Ends_t& some) {
    for (const auto& [his, earlier] : some) {
        const Line_t now = endsOf(earlier).at;
        for (size_t end = 0; end < std::min(his.size(), now.size()); ++end) {
            const Vector_c by = now[end] - his[end];
            const auto connectionWith = [&, part = earlier](int plate) {  // 0: none
                geometry::Extrema_c box;
                for (const Vector_c& p : cornersOf(plate)) box.Add(p + by);
                for (const int id : models().ObjectsInBox(box))
                    if (const int connection = Db().Find(id)->father; connection && models().IsPlate(id))
                        if (std::ranges::count(models().GetConnection(connection).parts, part)) return connection;
                return 0;
            };
            const Ids_t plates = FindPlatesAt({his[end]}, all.moved);
            Ids_t following;
            for (const int plate : plates) {
                const int connection = connectionWith(plate);
                if (!connection) {
                    following.push_back(plate);
                    continue;
                }
                all.ofConnections.emplace(plate, models().GetGuidText(connection));
                models().DeleteObject(plate);
            }
            if (geometry::Length(by) > samePiece && !following.empty()) models().MoveObjects(following, by);
            LeaveToConnections(all);
        }
    }
}

// What the other firm's connections have made, and ours have, too
void Comparer_c::LeaveToConnections(Comparison_s& all) {
    std::erase_if(parts, [&](int id) {
        if (Db().Find(id)) return false;
        all.equal.push_back(id);
        const auto one = all.told.find(id);
        if (one == all.told.end()) return true;
        for (const std::string& known : {one->second.content, one->second.line}) all.guids.erase(known);  // it was not deleted by the user
        if (const auto connection = all.ofConnections.find(id); connection != all.ofConnections.end())
            all.guids[one->second.content] = connection->second;
        all.told.erase(one);
        return true;
    });
}

}  // namespace next_file
