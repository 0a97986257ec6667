#pragma once

// Another model comes into this one: as a copy of it that has gone on apart, or as objects of their own. `ModelExchange_i` starts both;
// here is what the last of them has brought.

#include <functional>
#include <string>
#include <vector>

#include "corpa/store/store.h"

namespace model {

// False: both have parts, and nothing in common. Somebody may have chosen the wrong folder.
bool IsOfThisModel(const std::string& folder);
const std::string& WhyNotImported();  // the last copy, whose file can't be read. Empty: it could

// Files may have gone to and fro beside a copy of this model, and each has given its own GUID to what the other one has drawn. Who knows
// such files tells which parts are one.
class SameParts_c {  // while one lives
public:
    struct Part_s {
        store::Guid_s here, there;
        bool isPiece;  // of a connection here, which the other one has got without that
    };
    using Parts_t = std::vector<Part_s>;
    using Find_t = std::function<Parts_t(const store::Store_c& copy)>;
    explicit SameParts_c(Find_t);
    ~SameParts_c();
    SameParts_c(const SameParts_c&) = delete;
    SameParts_c& operator=(const SameParts_c&) = delete;
};

// What the last import or copy of a model has brought, with definitions: new objects, and those in place of what was here.
const std::vector<int>& Arrivals();
const std::vector<int>& ArrivalsGoneHere();  // that this model had when the copy was made, and has deleted or undone since
bool AreArrivalsFromACopy();                 // of the open model, which still has some of its parts: they are here twice now

// What a copy of this model, imported last, has deleted since both went on apart. It stays here; pieces of connections don't count.
const std::vector<int>& DeletedInCopy();
bool IsLastOfTwo(int id);                          // of these: in its place that one has another part, which was deleted here
bool IsDeletedAndChanged(int id);                  // by that import: one model has deleted it, the other one has changed it since
const std::vector<std::string>& DrawingsOfCopy();  // new or changed there since: each model keeps its own. By key and name

}  // namespace model
