#pragma once

// The classes of component objects: their names, which objects belong to them, and how a handle of each is made.

#include <string_view>

class coCommonObject_c;
namespace model::store {
struct Record_s;
}

namespace model::objects {

struct Class_s {
    const char* name;
    int type, sub;  // sub kind as ObjectIdentity_i::GetKind answers it; -1: any other
    coCommonObject_c* (*make)();
};

const Class_s* ClassOf(int type, int sub);  // null: no class
const Class_s* ClassNamed(std::string_view name);
int SubKind(const store::Record_s&);
int SubKind(int id);

}  // namespace model::objects
