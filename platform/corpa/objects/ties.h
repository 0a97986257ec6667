#pragma once

// What ties an object to others, and what becomes of it when they go. All of this follows from the roles of its references.

#include <functional>
#include <optional>

#include "corpa/records/object.h"
#include "corpa/records/roles.h"

namespace model::objects {

constexpr Roles_c connecting{Role_e::Joins, Role_e::Bolts};                                                 // welds, bolts, components
constexpr Roles_c shaping{Role_e::LivesOn, Role_e::Bolts};                                                  // cuts and holes
constexpr Roles_c hanging{Role_e::LivesOn, Role_e::LiesIn, Role_e::IsAbout, Role_e::Joins, Role_e::Bolts};  // on a part
constexpr Roles_c listing{Role_e::Lists, Role_e::Contains};                                                 // each object once

Ids_t TiedTo(const store::Record_s&, Roles_c any);                     // those to which it refers in one of these roles, in its own order
std::optional<int> FirstTie(const store::Record_s&, Roles_c any);      // 0: it refers to none. Nothing: its kind never does
int CarrierOf(int id);                                                 // the object with which it is moved and copied unasked. 0 none
Roles_c RolesTowards(const store::Record_s&, int other, Roles_c any);  // those of them in which it refers to this one

void EachList(store::Record_s&, Roles_c any, const std::function<void(Ids_t&)>& change);  // that refers to others in one of these roles

bool IsLost(const store::Record_s&, const std::function<bool(int)>& isGone);  // has it no meaning any more when these go?
bool IsWhole(const store::Record_s& copy, const store::Record_s& original);   // or has it lost what it cannot be without?

}  // namespace model::objects
