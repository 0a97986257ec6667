#pragma once

// With which sizes and values a model was saved. Catalogs of other offices may have entries of the same names.

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "indexa/files.h"

namespace model {

namespace store {
class Store_c;
}

struct OtherEntries_s {  // what the open catalogs have otherwise
    std::vector<catalogs::OtherSize_s> sizes;
    std::vector<std::string> names;  // materials, bolts, and bars by size and grade
};
OtherEntries_s EntriesOtherThanSaved();   // when the open model was saved last
OtherEntries_s EntriesOtherThanInCopy();  // in the model from which was imported or copied last

// These have got other sizes: connections of their parts, which were made for the old ones, are made anew.
void FollowProfiles(const std::set<std::string>& profiles);

void BuildFailed();  // components: the catalogs have what they may have lacked for it

class EntriesFirst_c {  // while it lives, `bring` learns what objects of another model use, before they come: the catalogs may lack it
public:
    using Bring_t = std::function<void(const catalogs::EntryNames_s&)>;
    explicit EntriesFirst_c(Bring_t bring);
    ~EntriesFirst_c();
    EntriesFirst_c(const EntriesFirst_c&) = delete;
    EntriesFirst_c& operator=(const EntriesFirst_c&) = delete;
};

// ---- For the library's own sources

void bringEntries(const catalogs::EntryNames_s&);
void noteEntriesOfCopy(const store::Store_c& copy);  // that is being imported

}  // namespace model
