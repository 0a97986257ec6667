/*
 * Compares the open model with a copy loaded from a folder and lists what is new, changed or gone
 * since. Objects are matched by guid. Find walks over the open model and then over the copy, and
 * what it finds is gathered in a map that holds one entry for each object, before it is sorted.
 */
#include <algorithm>
#include <map>
#include <ranges>

#include "corpa/model/conflicts.h"
#include "corpa/model/lock.h"
#include "corpa/model/model.h"
#include "corpa/model/rows.h"
#include "corpa/model/transfer.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"

namespace model {

namespace {

// These are not listed themselves but as a changed contour of the part that they work on.
bool isShaping(int type) { return type == DB_CUT || type == DB_FITTING || type == DB_ANTIMATERIAL; }

class Differences_c {
public:
    explicit Differences_c(const store::Store_c& former) : former(former) {}

    std::optional<std::vector<Conflict_s>> Find(const std::function<bool(size_t done, size_t count)>& goesOn) {
        const Ids_t ids = db().Ids();
        for (size_t i = 0; i < ids.size(); ++i) {
            // Asks on every 256th object, the first included. A refusal gives no list at all,
            // which differs from an empty one.
            if (i % 256 == 0 && !goesOn(i, ids.size())) return {};
            const store::Object_s& now = *db().Find(ids[i]);
            const store::Object_s* before = former.Find(now.guid);
            if (!before)
                Tell(db(), now, Conflict_s::New);
            else if (!sameContent(former, *before, db(), now))
                TellChange(*before, now);
        }
        for (const int id : former.Ids())
            if (const store::Object_s& before = *former.Find(id); !db().Find(before.guid)) Tell(former, before, Conflict_s::Gone);

        std::vector<Conflict_s> all;
        for (Conflict_s& change : changes | std::views::values) all.push_back(std::move(change));
        std::ranges::stable_sort(
            all, [](const Conflict_s& a, const Conflict_s& b) { return std::pair(a.what, a.object) < std::pair(b.what, b.object); });
        return all;
    }

private:
    void Add(Conflict_s change) {
        // A part with a new profile and a new cut gets one entry with the fields of both. New and
        // Gone stay as they are.
        const auto [known, isFirst] = changes.try_emplace(change.guid, change);
        if (isFirst || known->second.what != Conflict_s::Changed) return;
        std::ranges::copy(change.fields, std::back_inserter(known->second.fields));
    }

    void Tell(const store::Store_c& database, const store::Object_s& row, Conflict_s::What_e what) {
        if (isShaping(row.type)) return TellShape(database, row.id);
        if (Model_i::Get()->KindHasPhase(row.type)) Add(LostConflict(what, row));
    }

    void TellShape(const store::Store_c& database, int cut) {  // of the part that it cuts
        for (const int id : referencesIn(database, cut)) {
            const store::Object_s* part = database.Get<db_part_s>(id) ? db().Find(database.Find(id)->guid) : nullptr;
            // The part must be in both models: if it is new or gone, its own entry says enough.
            // The cut may come from the copy, so the part is looked up here by guid.
            if (!part || !former.Find(part->guid)) continue;
            Conflict_s change = LostConflict(Conflict_s::Changed, *part);
            change.fields = {{"contour", {}, {}}};
            return Add(std::move(change));
        }
    }

    void TellChange(const store::Object_s& before, const store::Object_s& now) {
        if (isShaping(now.type)) return TellShape(db(), now.id);
        if (now.type != DB_POINT && now.type != DB_PLANE && !Model_i::Get()->KindHasPhase(now.type)) return;
        // References are named by guid, as an identifier counts only within its own store.
        const auto nameIn = [](const store::Store_c& database) {
            return [&database](int id) { return database.Find(id) ? database.Find(id)->guid.Text() : std::string(); };
        };
        Conflict_s change = ReplacedConflict(former, before, nameIn(former), now, nameIn(db()), [](const std::string&) { return true; });
        // Add joins fields only to entries of this kind.
        change.what = Conflict_s::Changed;
        Add(std::move(change));
    }

    const store::Store_c& former;
    std::map<std::string, Conflict_s> changes;  // by object
};

}  // namespace

std::optional<std::vector<Conflict_s>> ChangesSince(const std::string& folderOfCopy,
                                                    const std::function<bool(size_t done, size_t count)>& goesOn) {
    // Must outlive the comparison, which keeps just a reference to it.
    store::Store_c former;
    if (!former.Load(databaseIn(folderOfCopy))) return {};
    return Differences_c(former).Find(goesOn);
}

}  // namespace model
