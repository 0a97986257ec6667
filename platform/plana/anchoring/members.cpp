// A drawing notes its members, and where they are.

#include "plana/anchoring/members.h"

#include <algorithm>
#include <iomanip>
#include <optional>
#include <sstream>
#include <string>
#include <variant>
#include <vector>

#include "corpa/model/model.h"
#include "indexa/catalogs.h"
#include "plana/making/making.h"
#include "plana/making/roles.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

// The objects that the drawing documents, each in its place: when they are gone, that tells who takes over from whom.
std::vector<Member_s> membersOf(int kind, int object) {
    const std::optional<drCoordinateSystem_s> own = ownSystem(object);
    // Without a system of its own the object yields no ids, so the list stays empty and `*own`
    // below is not reached.
    std::vector<int> ids = own ? objectsOf(kind, object) : std::vector<int>();
    // The loop runs over a copy because `ids` grows inside it; bolts and cuts go behind the parts,
    // and their own attachments are not looked up.
    for (const int part : std::vector(ids))  // dimensions are tied to bolts and cuts, too
        for (const Ids_t& others : {state().modelLibrary->GetBolts(part), state().modelLibrary->GetAttachedObjects(part, true)})
            for (const int other : others)
                if (!std::ranges::count(ids, other)) ids.push_back(other);
    std::vector<Member_s> members;
    // Middles are given in the object's own system, so they compare across a move of the whole
    // object.
    for (const int id : ids) members.push_back(memberByPoints(model(), id, systemOf(*own)));
    return members;
}

std::string metaText(const DrawingDb_c& db, const std::string& key) {
    // A value that is not text reads as empty, the same as an empty note.
    const model::store::Value_t stored = db.store.Meta(key, std::string());
    return std::holds_alternative<std::string>(stored) ? std::get<std::string>(stored) : "";
}
std::string placeKey(int object) { return "place of " + std::to_string(object); }

void noteMembers(DrawingDb_c& db, int kind, int object, const std::string& key) {
    std::ostringstream out;
    // `notedMembers` reads these fields back in the same order; the look is quoted because it may
    // hold spaces.
    for (const Member_s& m : membersOf(kind, object))
        out << std::setprecision(10) << m.id << ' ' << m.type << ' ' << std::quoted(m.look) << ' ' << m.middle.x << ' ' << m.middle.y << ' '
            << m.middle.z << ' ';
    // With no members the former note stays, so heirs can still be found from it; an unchanged
    // text is not written again.
    if (!out.str().empty() && out.str() != metaText(db, key)) db.store.SetMeta(key, out.str());
}

std::string markKey(int part) { return "mark of " + std::to_string(part); }

std::vector<Member_s> notedMembers(const DrawingDb_c& db, const std::string& key) {
    std::vector<Member_s> members;
    std::istringstream in(metaText(db, key));
    // Reading ends at the first incomplete entry, so an empty note gives an empty list.
    for (Member_s m; in >> m.id >> m.type >> std::quoted(m.look) >> m.middle.x >> m.middle.y >> m.middle.z;) members.push_back(m);
    return members;
}

std::optional<geoTransformation_t> notedSystem(const DrawingDb_c& db, int object) {
    std::istringstream in(metaText(db, placeKey(object)));
    drCoordinateSystem_s system;
    // `textOf` writes these three points first; what follows them is left unread, and fewer than
    // nine numbers give no system.
    for (Vector_c* p : {&system.origin, &system.xPoint, &system.yPoint}) in >> p->x >> p->y >> p->z;
    return in ? std::optional(systemOf(system)) : std::nullopt;
}

}  // namespace drawings
