/*
 * Gathers the names of catalog entries that objects use. One collector takes the objects one by
 * one and sorts their names into sets, so duplicates fall away. It is fed with what has changed
 * since the baseline, with the objects of the naming types in the databases of the packets, or
 * with a given list of identifiers.
 */
#include "corpa/model/catalog_names.h"

#include "corpa/model/baseline.h"
#include "corpa/model/packet_files.h"
#include "corpa/model/state.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/pour.h"
#include "corpa/records/rebar.h"
#include "corpa/store/walk.h"

namespace model {

namespace {

// CatalogNamesInUse walks these types alone, so a type that Add learns to read has to be listed
// here as well.
constexpr int namingTypes[] = {DB_PART,  DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT,
                               DB_SCREW, DB_REBAR,        DB_SURFACING,   DB_POUR_OBJECT};  // which name entries of catalogs

class NamesOfObjects_c {
public:
    void Add(const store::Store_c& store, int id) {
        if (const auto* part = store.Get<db_part_s>(id)) {
            add(names.profiles, part->profile, profile);
            add(names.materials, part->material, material);
        } else if (const auto* bolts = store.Get<db_bolt_s>(id)) {
            add(names.boltAssemblies, bolts->standard, standard);
        } else if (const auto* bars = store.Get<db_rebar_s>(id)) {
            // An empty grade is kept; only bars without a size are left out.
            if (!bars->size.empty()) names.bars.emplace(bars->size, bars->grade);
        } else if (const auto* surface = store.Get<db_surface_s>(id)) {
            add(names.materials, surface->material, material);
        } else if (const auto* pour = store.Get<db_pour_s>(id)) {
            add(names.materials, pour->material, material);
        }
    }
    CatalogNames_s names;

private:
    // Only the previous name is remembered: A, A, B, A makes three insertions, and the set drops
    // the last A.
    static void add(std::set<std::string>& to, const std::string& name, std::string& last) {  // neighbours mostly have the same
        if (name.empty() || name == last) return;
        to.insert(name);
        last = name;
    }
    std::string profile, material, standard;
};

}  // namespace

CatalogNames_s CatalogNamesOfChanges() {
    NamesOfObjects_c all;
    for (const Packet_s& packet : packets)
        for (const int id : changedSince(stampOfBaseline(), db(packet.database))) all.Add(db(packet.database), id);
    return all.names;
}

CatalogNames_s CatalogNamesInUse() {
    NamesOfObjects_c all;
    for (const Packet_s& packet : packets)
        for (const int type : namingTypes) {
            const store::Store_c& store = db(packet.database);
            store::Walk(store, store.Ids(type), [&](int id) { all.Add(store, id); });
        }
    return all.names;
}

catalogs::EntryNames_s entriesOf(const store::Store_c& model, const Ids_t& objects) {
    NamesOfObjects_c all;
    for (const int id : objects) all.Add(model, id);
    // The bars that Add has gathered are not passed on.
    return {all.names.profiles, all.names.materials, all.names.boltAssemblies};
}

}  // namespace model
