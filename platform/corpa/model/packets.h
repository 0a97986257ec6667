#pragma once

// Packets of shared models, beside the handler of "corpa/model/exchange.h". Each leads from one baseline to the next, by name, and is read
// in by a model that stands at the first.

#include <functional>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace model {

namespace store {
class Store_c;
}

struct PacketState_s {
    std::string before, after;  // both empty: no packet, or not shared
};
PacketState_s StateOfPacket(const std::string& folder);
PacketState_s StateOfModel();                          // after: of a write-out that isn't committed
std::string BaselineOf(const std::string& modelFile);  // of a closed model; empty: not shared

void AwaitNextPacket();        // before the commit of a read-in: another one follows at once, and what all of them touch waits for that
bool HasCome(int id);          // with the packet that is being read in
std::string WriterOfPacket();  // that is being read in; empty: none is

// Custom components that the last read-in, or import of a model, has given other names, as there were two of one name: by definition.
const std::map<int, std::string>& FormerNames();

// What the last import or copy of a model has brought, with definitions: new objects, and those in place of what was here.
const std::vector<int>& Arrivals();
const std::vector<int>& ArrivalsGoneHere();  // that this model had when the copy was made, and has deleted or undone since

// False: both have parts, and nothing in common. Somebody may have chosen the wrong folder.
bool IsOfThisModel(const std::string& folder);

// What a copy of this model, imported last, has deleted since both went on apart. It stays here; pieces of connections don't count.
const std::vector<int>& DeletedInCopy();
const std::string& WhyNotImported();               // the last copy, whose file can't be read. Empty: it could
const std::vector<std::string>& DrawingsOfCopy();  // new or changed there since: each model keeps its own. By key and name
bool IsDeletedAndChanged(int id);                  // by that import: one model has deleted it, the other one has changed it since
bool AreArrivalsFromACopy();                       // of the open model, which still has some of its parts: they are here twice now

// Fills the selected import plan. `adapt` may change what has come before it is compared with the plan's last state.
bool ImportPlan(const std::string& modelPath, const std::function<void(store::Store_c&)>& adapt);

// Packets that the model holds, the last one first, are lost to the others. What they brought counts as changed here, since before them.
bool TakeBackPackets(const std::vector<std::string>& folders);

int CheckPacket(const std::string& folder);  // what a read-in would answer as its error; changes nothing

struct CatalogNames_s {
    std::set<std::string> profiles, materials, boltAssemblies;
    std::set<std::pair<std::string, std::string>> bars;  // size and grade
};
CatalogNames_s CatalogNamesOfChanges();  // named by what the next packet brings
CatalogNames_s CatalogNamesInUse();      // by the whole model

}  // namespace model
