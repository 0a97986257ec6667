#include "corpa/model/settled.h"

#include "corpa/model/rows.h"
#include "corpa/records/connectors.h"
#include "corpa/store/modelled.h"
#include "indexa/bolts.h"

namespace model {

namespace {

class Settled_c : public store::StoreListener_i {
public:
    Settled_c() { db().AddListener(this); }

    void Add(const Ids_t& ids, const Basis_s& now) {
        if (now != basis) {
            Forget();
            basis = now;
        }
        changes = 0;
        for (const int id : ids) {
            if (objects.size() <= size_t(id)) objects.resize(size_t(id) * 5 / 4 + 1);
            objects[size_t(id)] = true;
        }
    }
    bool Has(int id) const { return size_t(id) < objects.size() && objects[size_t(id)]; }
    bool IsFor(const Basis_s& now) const { return !objects.empty() && now == basis; }

private:
    void OnChange(const store::Change_s& change) override {
        if (objects.empty() || change.db != store::DB_MODEL || !store::IsModelled(change.type)) return;
        constexpr int mostChanges = 2000;  // a command that changes everything should not pay for this
        if (change.type == DB_NUMBERING_SERIES || ++changes > mostChanges)
            return Forget();  // a series holds what objects are compared with
        std::vector<int> reached;
        const auto reach = [&](int id) {
            if (std::ranges::find(reached, id) == reached.end()) reached.push_back(id);
        };
        const auto reachAll = [&](const store::Record_s& record) { std::ranges::for_each(store::ReferencesOf(record), reach); };
        reach(change.id);
        if (change.before) reachAll(*change.before->record);
        if (change.after && (!change.before || change.after->record != change.before->record)) reachAll(*change.after->record);
        if (change.type == DB_POINT) std::ranges::for_each(db().Referrers(change.id), reach);
        // On to what these belong to: a moved point moves a bolt, that one the holes of its parts, and these stand in assemblies.
        for (size_t i = 0; i < reached.size(); ++i) {
            constexpr size_t many = 500;
            if (reached.size() > many) return Forget();
            Unsettle(reached[i]);
            for (const int bars : db().Referrers(reached[i], DB_REBAR)) Unsettle(bars);  // openings are cut into its meshes, too
            if (basis.marks)                                                             // of what is welded to it
                for (const int weld : db().Referrers(reached[i], DB_WELDING)) reachAll(*db().Find(weld)->record);
            for (const int id : db().Referrers(reached[i], DB_SCREW))  // a countersink is in the part that lies under the head
                if (const auto* bolts = db().Get<db_bolt_s>(id); ::catalogs::BoltCatalog_i::Get()->IsCountersunkStandard(bolts->standard))
                    reachAll(*bolts);
            const store::Object_s* row = i ? db().Find(reached[i]) : nullptr;
            if (row && row->type != DB_POINT) reachAll(*row->record);
        }
    }
    void OnReload() override { Forget(); }
    void Forget() { objects.clear(); }
    void Unsettle(int id) {
        if (size_t(id) < objects.size()) objects[size_t(id)] = false;
    }

    std::vector<bool> objects;  // by identifier
    int changes = 0;            // since the last one was added
    Basis_s basis;
};

Settled_c& settled() {
    static Settled_c& all = *new Settled_c;  // outlives the store, which may still call it
    return all;
}

Settled_c& answered() {
    static Settled_c& all = *new Settled_c;
    return all;
}

}  // namespace

void noteUpToDate(int object, const Basis_s& basis) { answered().Add({object}, basis); }
bool isKnownUpToDate(int object, const Basis_s& basis) { return answered().Has(object) && answered().IsFor(basis); }

void settle(const Ids_t& objects, const Basis_s& basis) { settled().Add(objects, basis); }
bool isSettled(int object, const Basis_s& basis) { return settled().Has(object) && settled().IsFor(basis); }

Ids_t takeSettled(Ids_t& objects, const Basis_s& basis) {
    Ids_t taken;
    if (!settled().IsFor(basis)) return taken;
    std::erase_if(objects, [&](int id) {
        if (!settled().Has(id)) return false;
        taken.push_back(id);
        return true;
    });
    return taken;
}

}  // namespace model
