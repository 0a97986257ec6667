// What takes the place of a member that is gone: its marks and dimensions go on with that one.

#include "plana/anchoring/members.h"

#include <algorithm>
#include <map>
#include <memory>
#include <set>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/digests/answers.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/own_chains.h"
#include "plana/making/roles.h"
#include "plana/making/shapes.h"
#include "plana/object_fields.h"
#include "plana/state.h"

namespace drawings {

// `part`: only in the views that show this one by itself
void passRecords(DrawingDb_c& db, const std::map<int, int>& roles, int part) {
    std::set<int> worlds;
    for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS))
        if (const drView_s& view = *db.ViewById(id); !part || view.part_id == part) worlds.insert({id, view.world});
    std::map<int, int> cuts;
    for (const auto& [old, now] : roles) cuts[firstCornerOf(old)] = firstCornerOf(now);
    DrawingDb_c* const before = std::exchange(state().current, &db);
    const std::vector<int> untouched = viewsDimensionedByProgram();
    passNotes(db, roles, part);
    for (const int id : db.store.Ids()) {
        const std::shared_ptr<model::store::Record_s> record = db.store.Find(id)->record->Clone();
        if (part && !worlds.contains(db.ViewById(id) ? id : viewOf(*record))) continue;
        bool isOther = false;
        visitModelObjects(*record, [&](int32_t& object) {
            const auto role = roles.find(object);
            if (role == roles.end() || role->second == object) return;
            object = role->second;
            isOther = true;
        });
        if (auto* dimension = dynamic_cast<drDimension_s*>(record.get()))
            for (auto& base : dimension->bases) base.word = wordOfOther(base.word, cuts);
        if (isOther) db.store.Update(*record);
    }
    for (const auto& keyOf : {placeKey, neededViews, markKey}) {  // the views follow from the old one to the new one
        std::map<int, std::string> notes;
        for (const auto& [old, now] : roles) notes[now] = metaText(db, keyOf(old));
        for (const auto& [now, note] : notes)
            if (!note.empty()) db.store.SetMeta(keyOf(now), note);
    }
    noteDimensioned(untouched);  // the lines are tied to others now, but not by the user
    state().current = before;
}

// Equal parts of an assembly share the views that its drawing has of one of them. When that is gone, the next one takes over.
void passSingleParts(DrawingDb_c& db, const drDrawing_s& d) {
    std::set<int> shown, gone;
    for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS))
        if (const drView_s& view = *db.ViewById(id); view.part_id && view.placement & DR_VIEW_SINGLE_PART)
            (model().Find(view.part_id) ? shown : gone).insert(view.part_id);
    const std::vector<int> parts = gone.empty() ? std::vector<int>() : objectsOf(d.kind, d.object);
    const auto whole = notedSystem(db, d.object);
    for (const int old : gone) {
        const std::string mark = metaText(db, markKey(old));
        const auto isEqual = [&](int part) {
            return !mark.empty() && model().Get<db_part_s>(part) && !shown.contains(part) && all().GetPositionText(part, 2) == mark;
        };
        const auto heir = std::ranges::find_if(parts, isEqual);
        if (heir == parts.end()) continue;
        shown.insert(*heir);
        std::map<int, int> roles{{old, *heir}};
        const auto own = notedSystem(db, old);
        const std::vector<Member_s> its = membersOf(KIND_SINGLE_PART, *heir);
        for (const Member_s& m : whole&& own ? notedMembers(db) : std::vector<Member_s>()) {  // holes and cuts that lie alike in both
            const Vector_c middle = geometry::TransformPoint(own->toLocal, geometry::TransformPoint(whole->toGlobal, m.middle));
            const auto like = std::ranges::find_if(its, [&](const Member_s& other) {
                return other.id != *heir && other.type == m.type && other.look == m.look && geometry::Distance(other.middle, middle) < 1;
            });
            if (m.id != old && like != its.end()) roles[m.id] = like->id;
        }
        passRecords(db, roles, old);
    }
}

// What is made anew in its old place, as the bolts of a connection are, keeps its marks and dimensions.
void passToReplacements(DrawingDb_c& db, const drDrawing_s& d) {
    constexpr double samePlace = 1;
    const std::vector<Member_s> noted = notedMembers(db);
    if (std::ranges::all_of(noted, [](const Member_s& member) { return model().Find(member.id) != nullptr; })) return;
    std::vector<Member_s> now = membersOf(d.kind, d.object);
    if (now.empty() || now.front().id != noted.front().id) return;  // the drawing has just been passed on as a whole
    const auto isInPlaceOf = [](const Member_s& was, const Member_s& member) {
        return member.type == was.type && member.look == was.look && geometry::Distance(member.middle, was.middle) < samePlace;
    };
    std::map<int, int> roles;
    for (const Member_s& was : noted) {
        const auto own = std::ranges::find(now, was.id, &Member_s::id);
        const auto isHeir = [&](const Member_s& member) { return !member.taken && isInPlaceOf(was, member); };
        const auto heir = own != now.end() && isInPlaceOf(was, *own) ? own : std::ranges::find_if(now, isHeir);
        if (heir == now.end()) continue;
        heir->taken = true;
        if (heir != own) roles[was.id] = heir->id;
    }
    // A connection may have come to the other end. What it left there needs an heir, too; else it keeps what is its own.
    const auto keepsItsOwn = [&](const auto& role) {
        return std::ranges::count(noted, role.second, &Member_s::id) != 0 && !roles.contains(role.second);
    };
    while (std::erase_if(roles, keepsItsOwn) != 0) {
    }
    if (!roles.empty()) passRecords(db, roles);
}

// A sheet of several pieces shows one of each mark. When that is gone or called differently, another one that has the mark takes over.
void passPieces(DrawingDb_c& db) {
    const auto keyOf = [](int piece) { return "mark of piece " + std::to_string(piece); };
    const auto membersOfPiece = [](int piece) { return "members of " + std::to_string(piece); };
    const auto kindOf = [](int type) { return type == DB_PART ? KIND_SINGLE_PART : KIND_ASSEMBLY; };
    const auto pieces = [&db] {
        std::set<int> shown;
        for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS))
            if (const int piece = db.ViewById(id)->part_id) shown.insert(piece);
        return shown;
    };
    std::set<int> shown = pieces();
    for (const int old : std::set(shown)) {
        std::istringstream in(metaText(db, keyOf(old)));
        int type = 0, number = 0;
        std::string prefix;
        in >> type >> number >> std::quoted(prefix);
        const auto equals = positions().find({type, prefix, number});
        if (!number || equals == positions().end() || std::ranges::count(equals->second, old)) continue;
        const auto heir = std::ranges::find_if(equals->second, [&shown](int equal) { return !shown.contains(equal); });
        if (heir == equals->second.end()) continue;
        shown.insert(*heir);
        passRecords(db, matchMembers(old, notedMembers(db, membersOfPiece(old)), *heir, membersOf(kindOf(type), *heir)), old);
    }
    for (const int piece : pieces()) {
        const db_number_s* const number = numberOf(piece);
        if (!number || !number->number) continue;
        const int type = model().Find(piece)->type;
        std::ostringstream mark;
        mark << type << ' ' << number->number << ' ' << std::quoted(number->prefix);
        if (mark.str() != metaText(db, keyOf(piece))) db.store.SetMeta(keyOf(piece), mark.str());
        noteMembers(db, kindOf(type), piece, membersOfPiece(piece));
    }
}

}  // namespace drawings
