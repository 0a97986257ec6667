#pragma once

// What a record is to those that it refers to. From this follows what becomes of it when they are deleted, copied, moved or shared
// ("corpa/objects/ties.h"). It is told once, in the table of roles.cpp: each reference field of the model's records has its row there.

#include <cstdint>
#include <initializer_list>
#include <string_view>

namespace model {

enum class Role_e : uint8_t {
    // It stays without the other one, and the reference is emptied.
    Knows,      // a load and its group: a copy knows the same one
    Lists,      // a task and its objects: each stands there once, and when one is divided, both pieces do
    BelongsTo,  // a part and its assembly: a copy belongs to the copy of that one, or to none
    IsUnder,    // an assembly and the one above it
    LiesIn,     // a bar and the part around it, with which it moves

    // It goes with the other one.
    StandsAt,  // a part and its end points, which it takes along wherever it goes
    LivesOn,   // a cut and its part, with which it moves and is copied, and to whose shape it belongs
    IsAbout,   // a formula and its object. Of a list, it goes with any
    Contains,  // a pour and its parts: it goes with the last of them
    Joins,     // a weld and its parts: it moves and is copied when all of them do. Of a list, it goes with the last
    Bolts,     // a bolt group and its parts: the same with holes, and two of a list must be left
};

class Roles_c {  // one or several
public:
    constexpr Roles_c(Role_e role) : bits(1u << static_cast<unsigned>(role)) {}
    constexpr Roles_c(std::initializer_list<Role_e> roles) {
        for (const Role_e role : roles) Add(role);
    }
    static constexpr Roles_c All() {
        Roles_c all{};
        all.bits = ~0u;
        return all;
    }
    constexpr void Add(Roles_c others) { bits |= others.bits; }
    constexpr bool Has(Roles_c any) const { return bits & any.bits; }
    constexpr Roles_c operator|(Roles_c others) const {
        others.Add(*this);
        return others;
    }

private:
    uint32_t bits = 0;
};

bool HasRole(int type, std::string_view field);    // is it in the table?
Roles_c RoleOf(int type, std::string_view field);  // Knows, where other libraries tell themselves what becomes of their records
Roles_c RolesOf(int type);                         // of all its fields

// Does the field list objects, each once and in any order? Other libraries tell it of their records.
bool ListsObjects(int type, std::string_view field);
bool HasLists(int type);
void RegisterList(int type, std::string_view field);  // a text that lasts

}  // namespace model
