#pragma once

// Objects go back to what all who share the model had agreed on. Only for the sources of this folder.

#include <map>

#include "corpa/model/agreed.h"
#include "corpa/store/store.h"

namespace model {

bool isContentChangedHere(int id);  // since then, and not only its number

bool bringBack(int id, const store::Guid_s&, const Agreed_s& as);  // one that is gone, alone; false: its number is taken

class BackToAgreed_c {
public:
    using Deleted_t = std::map<int, store::Guid_s>;  // here, since then
    BackToAgreed_c();

    const Deleted_t& Deleted() const { return deleted; }
    void Put(int id);    // that is there; one that is new stays as it is
    void Bring(int id);  // that was deleted, with what it needs, and what went with it

private:
    Deleted_t deleted;
};

}  // namespace model
