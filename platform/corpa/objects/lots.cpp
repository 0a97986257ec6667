/*
 * Works out what a lot weighs from the reported weights of its assemblies. WeightOfLot keeps its
 * results for each model and hands a miss to WeightInLot. That reduces the list with Outermost, so
 * that nothing counts twice, and lets weightIn go down through what is left.
 */
#include "corpa/objects/lots.h"

#include <algorithm>
#include <map>
#include <unordered_set>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/model/state.h"
#include "corpa/records/assembly.h"
#include "voluma/form.h"

namespace model::objects {

namespace {

AssemblyService_c& assemblies() { return *Model_i::Get()->GetAssemblyService(); }

double weightOf(int assembly) {
    Value_t value;
    const double* const weight = Model_i::Get()->GetReportValue(assembly, "WEIGHT", value) ? std::get_if<double>(&value) : nullptr;
    return weight ? *weight : 0;
}

int lotOf(int id) {
    const auto* assembly = store::Db().Get<db_assembly_s>(id);
    return assembly ? assembly->lot : 0;
}

double weightIn(int lot, int assembly) {  // without those in it that are in another lot and stay there
    double weight = weightOf(assembly);
    const int before = lotOf(assembly);
    Ids_t inside;
    assemblies().GetSubAssemblies(assembly, inside);
    for (const int below : inside) {
        const int own = lotOf(below);
        // An inner assembly that shares the former lot of the outer one comes along with it. Only
        // a lot that is neither the new nor the former one keeps it back.
        const bool stays = own && own != lot && own != before;
        // Takes out the whole inner weight and puts back what comes along: of 1000 with 200
        // inside, 800 is left if that stays, and 1000 if all of it comes.
        weight -= weightOf(below) - (stays ? 0 : weightIn(lot, below));
    }
    return weight;
}

}  // namespace

Ids_t Outermost(Ids_t ids) {
    std::ranges::sort(ids);
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    const std::unordered_set<int> all(ids.begin(), ids.end());
    std::erase_if(ids, [&](int assembly) {
        // An assembly that is its own parent is the top one and ends the climb.
        for (int above; (above = assemblies().GetParentAssembly(assembly)) != assembly; assembly = above)
            if (all.contains(above)) return true;
        return false;
    });
    return ids;
}

double WeightInLot(int lot, const Ids_t& ids) {
    double weight = 0;
    for (const int assembly : Outermost(ids)) weight += weightIn(lot, assembly);
    return weight;
}

double WeightOfLot(int lot) {
    struct Known_s {
        std::pair<uint64_t, uint64_t> revisions;  // of the model, and of profiles and settings
        std::map<int, double> weights;
    };
    Known_s& known = perModel<Known_s>();  // lists ask for each assembly
    // A change of either revision drops the weights of all lots.
    if (const std::pair now(store::Db().Revision(), solids::DropRevision()); known.revisions != now) known = {now, {}};
    const auto [found, isNew] = known.weights.try_emplace(lot);
    if (isNew) found->second = WeightInLot(lot, Model_i::Get()->LotAssemblies(lot));
    return found->second;
}

}  // namespace model::objects
