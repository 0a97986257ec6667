#pragma once

// For the sources of this folder. Everything here is global: operations convert what they take and give at their own border.

#include <type_traits>

#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "geometry/vector_math.h"

namespace model::objects {

constexpr double PointTolerance = 0.1;  // points that are nearer are one
constexpr int GlobalBox = 3;            // the mode in which GetExtrema tells an object's own one

inline store::Store_c& db() { return store::Db(); }
inline const store::Object_s* find(int id) { return id > 10 ? db().Find(id) : nullptr; }
inline int typeOf(int id) {
    const store::Object_s* row = find(id);
    return row ? row->type : 0;
}
template <class R>
const R* read(int id) {  // null: unknown, or of another struct. Valid until the next change
    return id > 10 ? db().Get<R>(id) : nullptr;
}
template <class R, class Edit>
bool edit(int id, Edit&& change) {  // false: unknown, another struct or locked. An edit that answers false changes nothing
    const R* now = read<R>(id);
    if (!now || productmodel::RefuseLocked(id)) return false;
    R copy = *now;
    if constexpr (std::is_same_v<decltype(change(copy)), bool>) {
        if (!change(copy)) return false;
    } else {
        change(copy);
    }
    return db().Update(copy);
}

const db_object_s* common(int id);                            // what all model objects have; null for others
Vector_c pointAt(int point, const Vector_c& otherwise = {});  // of a stored point
std::vector<Vector_c> pointsOf(const std::vector<db_corner_s>& contour);
bool isPart(int type);  // records that are parts: 2, 11, 38, 39
bool isConcretePart(const db_part_s&);
inline bool has(const Ids_t& ids, int id) { return std::find(ids.begin(), ids.end(), id) != ids.end(); }
inline void addOnce(Ids_t& ids, int id) {
    if (id > 10 && !has(ids, id)) ids.push_back(id);
}

}  // namespace model::objects
