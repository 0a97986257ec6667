#pragma once

// Objects on their way from one store to another. An object keeps its GUID, its owner and its times; identifiers are given anew, and
// everything that holds one is adapted. Only for the sources of this folder.

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "corpa/records/object.h"
#include "corpa/store/store.h"

namespace model {

struct Transfer_s {
    const store::Store_c& from;
    store::Store_c& to;
    std::function<bool(const store::Object_s& present, const store::Object_s& incoming)> replaces;  // none: always
    std::function<int(int foreign)>
        outside;         // an object that does not travel along; none: found by its GUID, else the reference is dropped
    bool asNew = false;  // as objects of their own, with new GUIDs
    std::function<void(store::Record_s&)> change;  // each record before it goes in

    std::map<int, int> ids;   // foreign -> here; may hold some before the start
    Ids_t inserted, updated;  // here

    bool mergesTwins = false;                   // a phase or lot takes over what another one with its number says; else it stays as it is
    std::function<int(int foreign)> heir = {};  // an object here that takes its place, and keeps what users gave it; 0 none. Fathers first
    std::function<void(int here, store::Attributes_t&)> changeAttributes = {};  // of each object that takes the place of one here
    std::function<int(int foreign)> number = {};  // the identifier of a new object, reserved; none: the next one
};

// False: something was refused, and the store is as it was.
bool transfer(Transfer_s&, const Ids_t& foreign);

// With other identifiers; what gets 0 is left out.
std::shared_ptr<store::Record_s> renumbered(const store::Record_s&, const std::function<int(int)>& newId);

int twinOf(const store::Store_c& to, const store::Record_s&);  // phases and lots are the same when their numbers are; 0 for all others

// Two rows of different stores hold the same, identifiers apart.
bool sameContent(const store::Store_c& a, const store::Object_s&, const store::Store_c& b, const store::Object_s&);
bool sameButMark(const store::Store_c& a, const store::Object_s&, const store::Store_c& b, const store::Object_s&);  // at most

}  // namespace model
