#pragma once

// The work of two sides in one model: the open one beside another one, of which one takes over what one wants. Only for the sources of this
// folder.

#include <functional>
#include <map>
#include <set>
#include <string>
#include <unordered_set>

#include "corpa/model/transfer.h"
#include "corpa/records/object.h"
#include "corpa/records/service_records.h"

namespace model {

bool isOwnBusiness(int type);                       // belongs to a model itself, and not to what stands in it
bool isPlaceOfComponent(const std::string& field);  // where a connection stands follows from its parts
std::unordered_set<store::Guid_s> deletedIn(const store::Store_c&);
bool hasComeBack(const db_deleted_s&);  // by an import or a plan; not what has become material of another part

// The other model becomes database 3. An object that both have carries the same number in both, and no other does.
bool loadComparison(const std::string& database);

// What the other model has done with an object of the current database, and four bits higher how it lies beside the open one. What only the
// user has made, changed or deleted is no difference.
enum State_e : unsigned { NEW = 1, CHANGED = 2, DELETED = 4, EQUAL = 8 };
constexpr unsigned noDifference = EQUAL | EQUAL << 4;
unsigned difference(int id);
std::string lastCommitThere();  // its GUID; empty when both models never were one

// Objects of the other model, with what they need and what is not refused.
bool takeOver(const Ids_t& objects, const std::function<bool(const store::Guid_s&)>& isRefused);

// Connections and the like of which both sides have changed something. Nobody has built them from all of it yet, and each side may have
// added the same pieces.
Ids_t componentsOfBoth(const std::set<int>& changedByOthers, const std::function<bool(int)>& isOurs);

// Connections that both have made on the two sides of one web: one of them takes both beams, as its bolts go through both plates. To be
// called in a ChangeBracket.
void joinBehindWebs(const std::set<int>& madeByOthers, const std::function<bool(int)>& isMadeHere);

// The next numbering looks at what came with another mark than it had here.
void noteNumbersOf(
    const Transfer_s&, const std::map<int, std::string>& marksBefore,
    const std::function<bool(int)>& isNumberedThere = [](int) { return true; });

}  // namespace model
