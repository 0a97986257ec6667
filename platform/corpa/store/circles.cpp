/*
 * Finds circles, and ways that grow too long, in the graph of which object leads to which, and
 * cuts them. One depth-first walk, followAll, serves three graphs: fathers, the collected ways up,
 * and definitions used inside definitions. Each caller says where an object leads and what to do
 * with a step that must not be. MendCircles only gathers cuts while it walks and changes the rows
 * afterwards. It climbs fathers without a limit, so these must already be free of circles, which
 * FindOwnAncestor can tell.
 */
#include "corpa/store/circles.h"

#include <map>
#include <unordered_map>
#include <unordered_set>

#include "corpa/records/types.h"
#include "corpa/store/new_row.h"
#include "fundora/log.h"

namespace model::store {

namespace {

// Bounds both the steps on the current way and the known length beyond a step.
constexpr int longest = 1000;

class Definition_c : public FieldVisitor_i {  // of a component
public:
    int32_t id = 0;

private:
    void Reference(std::string_view name, int32_t& definition) override {
        if (name == "definition") id = definition;
    }
};

// Of all objects. Most lead to one that leads nowhere: only the others need to be followed.
class Ways_c {
public:
    // Needs `waysUp` ascending by its first id, since equal ids must stand together and the
    // lookups are binary searches. If 3 and 5 have referrers, the pairs (3,7), (3,9), (5,7) give
    // ids {3,5}, all {7,9,7}, begins {0,2,3}.
    explicit Ways_c(const Rows_s& rows) {
        for (const auto& [from, to] : *rows.waysUp) {
            if (rows.Find(from)->referrers.Empty()) continue;  // it closes no circle
            if (ids.empty() || ids.back() != from) {
                ids.push_back(from);
                begins.push_back(all.size());
            }
            all.push_back(to);
        }
        // One end more than there are ids, so that begins[place + 1] exists for the last id, too.
        begins.push_back(all.size());
    }
    std::vector<int32_t> From(int32_t id) const {
        const auto place = static_cast<size_t>(std::ranges::lower_bound(ids, id) - ids.begin());
        if (place == ids.size() || ids[place] != id) return {};
        return {all.begin() + static_cast<ptrdiff_t>(begins[place]), all.begin() + static_cast<ptrdiff_t>(begins[place + 1])};
    }
    // In a circle each object leads to another that has ways of its own, so those that lead only
    // to dead ends need no start.
    std::vector<int32_t> Starts() const {
        std::vector<int32_t> starts;
        for (size_t i = 0; i < ids.size(); ++i)
            if (std::any_of(all.begin() + static_cast<ptrdiff_t>(begins[i]), all.begin() + static_cast<ptrdiff_t>(begins[i + 1]),
                            [&](int32_t to) { return std::ranges::binary_search(ids, to); }))
                starts.push_back(ids[i]);
        return starts;
    }

private:
    std::vector<int32_t> ids, all;  // ascending; where they lead, one behind the other
    std::vector<size_t> begins;     // in `all`
};

// Goes every way once. `upOf` answers where it leads on from an object, `cut` hears of each step that must not be.
template <class UpOf, class Cut>
void followAll(const std::vector<int32_t>& starts, UpOf upOf, Cut cut) {
    constexpr int onTheWay = -1;
    struct Stop_s {
        int32_t id;
        std::vector<int32_t> up;
        size_t next = 0;
        int length = 0;
    };
    std::unordered_map<int32_t, int> lengths;  // of the longest way from there
    std::vector<Stop_s> way;
    const auto enter = [&](int32_t id) {
        std::vector<int32_t> up = upOf(id);
        // A dead end gets no entry in `lengths`: it counts as new whenever it is met, and is asked
        // again.
        if (up.empty()) return;
        lengths[id] = onTheWay;
        way.push_back({id, std::move(up)});
    };
    for (const int32_t start : starts) {
        if (!lengths.contains(start)) enter(start);
        while (!way.empty()) {
            Stop_s& last = way.back();
            if (last.next == last.up.size()) {
                // With 1 to 2 to 3, and 3 a dead end, 2 gets length 1 and then 1 gets length 2.
                // The length is copied because pop_back destroys `last`.
                const int length = lengths[last.id] = last.length + 1;
                way.pop_back();
                if (!way.empty()) way.back().length = std::max(way.back().length, length);
                continue;
            }
            // Advanced before `enter`, whose push_back may move the stops and leave `last`
            // dangling.
            const int32_t to = last.up[last.next++];
            const auto known = lengths.find(to);
            const bool isNew = known == lengths.end();
            // A target still on the way closes a circle. A step that is cut is neither followed
            // nor counted in the length.
            if (isNew ? way.size() >= longest : known->second == onTheWay || known->second >= longest)
                cut(last.id, to);
            else if (isNew)
                enter(to);
            else
                last.length = std::max(last.length, known->second);
        }
    }
}

// 0 also for an id without an object, so a climb ends there.
int32_t fatherOf(const Rows_s& rows, int32_t id) {
    const std::shared_ptr<const Object_s> object = rows.Object(id);
    return object ? object->father : 0;
}

void tell(int32_t id, int32_t to) {
    logPrintf(2, "Warning: object %d no longer refers to object %d: from there the way leads back, or without end\n", id, to);
}

}  // namespace

// Those that only name another one may lead back: a part its assembly, and that its parts.
bool LeadsUp(std::string_view name) {
    static const std::unordered_set<std::string_view> names{"children",   "deformingAxis", "first", "graphic", "grid",        "main",
                                                            "mainObject", "members",       "model", "object",  "owner",       "parent",
                                                            "part",       "parts",         "plane", "second",  "secondaries", "secondary"};
    // Other names answer false, "definition" among them: MendCircles follows definitions by a walk
    // of their own.
    return names.contains(name);
}

// Changes nothing. With 4 in 6 and 6 in 4, a walk from 4 reports 6, whose step leads back; of
// several finds the last one stays.
int32_t FindOwnAncestor(const Rows_s& rows) {
    std::vector<int32_t> members;
    rows.EachRow([&](int32_t id, const Rows_s::Row_s& row) {
        // Whatever stands in a circle of fathers has both a father and a child.
        if (row.object && row.object->father && !row.children.Empty()) members.push_back(id);
    });
    int32_t found = 0;
    const auto up = [&](int32_t id) {
        const int32_t father = fatherOf(rows, id);
        return father ? std::vector<int32_t>{father} : std::vector<int32_t>();
    };
    followAll(members, up, [&](int32_t id, int32_t) { found = id; });
    return found;
}

void MendCircles(Rows_s& rows) {
    std::vector<std::pair<int32_t, int32_t>> cuts;
    const auto note = [&](int32_t id, int32_t to) { cuts.emplace_back(id, to); };

    const Ways_c ways(rows);
    followAll(
        ways.Starts(), [&](int32_t id) { return ways.From(id); }, note);

    // What a definition holds may have a definition, too.
    std::unordered_map<int32_t, std::vector<int32_t>> usedIn;
    std::map<std::pair<int32_t, int32_t>, std::vector<int32_t>> components;  // by the outermost one around them, and their definition
    rows.EachRow([&](int32_t id, const Rows_s::Row_s& row) {
        if (!row.object || !row.object->father || !IsComponentType(row.object->type)) return;
        Definition_c visitor;
        // Visit takes its fields by writable reference; this visitor only copies an id out, so the
        // shared record stays as it is.
        const_cast<Record_s&>(*row.object->record).Visit(visitor);
        if (!visitor.id) return;
        // A definition is entered by its own id, so what it holds at any depth must be booked
        // under the outermost object for the walk to go on from there.
        int32_t outermost = id;
        while (const int32_t father = fatherOf(rows, outermost)) outermost = father;
        usedIn[outermost].push_back(visitor.id);
        components[{outermost, visitor.id}].push_back(id);
    });
    std::vector<int32_t> definitions;
    for (const auto& [id, used] : usedIn) definitions.push_back(id);
    const auto usedBy = [&](int32_t id) {
        const auto found = usedIn.find(id);
        return found == usedIn.end() ? std::vector<int32_t>() : found->second;
    };
    // If 10 holds component 12 of definition 20, and 20 holds component 22 of definition 10, a
    // walk from 10 cuts 20 to 10, and component 22 loses its definition.
    followAll(definitions, usedBy, [&](int32_t outermost, int32_t definition) {
        for (const int32_t id : components[{outermost, definition}]) note(id, definition);
    });

    for (const auto& [id, to] : cuts) {
        // Fetched anew for each cut, so that a second cut of the same object keeps the first.
        // Object and record are shared as const, hence the copies.
        auto changed = NewRow(*rows.Object(id));
        const std::shared_ptr<Record_s> record = changed->record->Clone();
        MapReferences(*record, [&](int32_t other) { return other == to ? 0 : other; });
        changed->record = record;
        rows.Put(id, std::move(changed));
        tell(id, to);
    }
}

}  // namespace model::store
