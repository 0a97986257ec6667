#pragma once

// Which object is it? Types, kinds, names, GUIDs, sub-objects.

#include <cstdint>
#include <string>

#include "corpa/objects/co_object.h"

struct db_bolt_s;
struct db_object_s;

namespace model {

class ObjectIdentity_i {
public:
    int dbGetObjectType(int id);                             // type code, 0 unknown
    int GetObjectType(int id, bool* inComponent = nullptr);  // the same; `inComponent`: a component made it
    bool GetKind(int id, int& kind, int& sub);               // type code and sub kind; false: unknown object, both 0
    int GetSubType(int id);
    std::string GetClassName(int id);  // "co_part", "CoRebar.Mesh" …; empty when unknown

    coCommonObject_c* GetObject(int id);  // a new handle that the caller deletes; null when unknown

    bool ReadObjectRecord(int id, int type, store::Record_s&);
    bool CompleteRecord(store::Record_s&);  // fills derived fields of a record that a caller built

    int GetObjectByGuid(const std::string& guid);  // 36 characters, also with a leading "ID"
    std::string GetGuidText(int id);
    bool SetGuid(int id, const std::string& guid);  // false: unknown object, ill-formed text, or the GUID of another object

    std::string GetIdentificationText(int id);  // for logs: "Part id: 1234 HEA300"
    std::string GetDescription(int id);         // for reports: "Beam (B/12)"
    int GetSystemNumber(const db_object_s&);    // number among the objects of its type, by order of creation, from 1
    int64_t GetCreationTime(int id);            // seconds since 1970, UTC; 0 unknown
    int64_t GetModificationTime(int id);
    // Changed (flags 1: created) at most `window` seconds before `now`, by the user with this id or name (below 1 and empty: anybody).
    bool PassesDateTest(int id, int64_t now, int64_t window, int user, int flags, const std::string& owner);

    // Walk down the identifiers of a type; 0 ends it. The second pair walks the members of a component.
    int db_last_object_id(int type);
    int db_previous_object_id(int type, int id);
    int db_last_joint_object_id(int component, int type);
    int db_previous_joint_object_id(int component, int type, int id);

    // A sub-object is a grid line, an object inside a reference model, or a handle of a bolt group.
    bool HasSubObject(int id, int sub);
    int GetSubObject(int id, int sub);                  // the object that stands for it; 0 when there is none
    int CreateSubObject(int id, int sub);               // makes the one of a reference model when it has none
    int TranslateSubObject(const db_bolt_s&, int sub);  // number of the bolt, from 1; 0: a handle of the group as a whole

    Ids_t MapSelection(const Ids_t&);  // a member of a locked group pulls the whole group in
};

}  // namespace model
