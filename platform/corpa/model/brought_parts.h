#pragma once

// Parts that files have brought, as they came, once somebody has changed them here, and their cuts. Who has sent the file may have a copy
// of this model: on that state both have agreed. Only for the sources of this folder.

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>

#include "corpa/records/types.h"
#include "corpa/store/store.h"

namespace model {

bool IsBrought(const store::Object_s& part);                   // and not only a copy of one that was
void TakeGuid(store::Store_c&, int id, const store::Guid_s&);  // which is no change of it: the next file knows it all the same
constexpr int kindsOfCuts[] = {DB_FITTING, DB_CUT, DB_ANTIMATERIAL};

using Brought_t = std::map<int, std::shared_ptr<const store::Record_s>>;  // parts, their points and cuts

void noteBrought(std::span<const store::Change_s>);  // of a commit
const Brought_t& broughtHere();
Brought_t broughtIn(const store::Store_c& copy);

void readBrought();           // out of the store
std::string broughtAsText();  // as it is now
constexpr const char* broughtBlock = "brought";

}  // namespace model
