#pragma once

// When are two parts, bars or assemblies the same? Equal objects have equal keys. Only for the sources of this folder.
//
// A part is first described by its records, in its own system: that is cheap, and parts that were made in the same way agree. Parts that
// differ there may still have the same shape (drawn from the other end, or cut in another order); so each different description gets one
// solid, and solids are compared in a place and direction of their own.

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "corpa/model/numbering.h"
#include "corpa/records/part.h"
#include "geometry/plain.h"

namespace model {

using Hash_t = std::array<uint64_t, 2>;
struct HashOfHash_s {
    size_t operator()(const Hash_t& hash) const { return hash[0]; }
};
Hash_t hashOf(std::string_view bytes);
std::string textOfHash(const Hash_t&);  // 32 characters

class Comparer_c {  // for one run: what it has seen of the model must not change meanwhile
public:
    explicit Comparer_c(const numbering::Settings_s& settings) : settings(settings) {}

    Hash_t PartKey(int part);
    Hash_t BarKey(int bar);
    // By the numbers of the members, which `numberOf` tells, and by their places at the main part.
    Hash_t AssemblyKey(int assembly, const std::function<std::string(int member)>& numberOf);

    Hash_t Shape(int part);              // geometry alone
    std::string MemberText(int object);  // what it is, and where it lies at the main part of its assembly

private:
    struct Shape_s {
        Hash_t key{};
        std::vector<geoMatrix4x3_t> places;  // from the part's own system; several when the shape looks the same in each
    };
    struct Place_s {  // a part in the model
        geoTransformation_t system;
        const Shape_s* shape = nullptr;
    };
    Place_s Look(int part);
    Shape_s MakeShape(int part, const geoTransformation_t& system, const Hash_t& description);
    std::string PlaceOf(int member, const geoMatrix4x3_t& toMain);
    const std::string& ProfileName(const std::string& profile);
    std::string FreeAttributes(int object);

    const numbering::Settings_s& settings;
    std::unordered_map<Hash_t, Shape_s, HashOfHash_s> shapes;  // by description
    std::unordered_map<std::string, std::string> profiles;
};

Ids_t membersOf(int assembly);  // parts and bars

// A number that changes with everything that numbering looks at, and not with the object's place or other attributes. It is kept with the
// model: an object whose state is still the same needs no new number.
int stateOf(int object);
void setNumberedAttributes(const std::vector<numFreeODAttribute_s>&);  // which user attributes it looks at; kept with the model

}  // namespace model
