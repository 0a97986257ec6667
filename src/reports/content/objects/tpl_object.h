#pragma once

// Content objects answer what a template asks of one object: "WEIGHT", "ASSEMBLY.MAINPART.PROFILE". Names are case-sensitive, values are
// in the units of the model. Nothing is kept between questions.
//
// To add a content type:
//  1. Most values come from its table in platform/corpa/inquire; add what is missing there.
//  2. Derive a class here whose Answer hands a tplFields_c to Lookup: only the names that differ from that table (tpl_part.cpp).
//  3. Name the class in tplCreateContent, and give it a creator that lists its rows (reports/creators/creator_factory.cpp).

#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "corpa/store/attributes.h"
#include "wenta/factory.h"

using tplTypedValue_s = model::store::Value_t;       // its index is the type: 0 integer, 1 double, 2 text
using tplAnswer_t = std::optional<tplTypedValue_s>;  // none: no value
using tplValueHolder = std::unique_ptr<Wenta::DtValue, Wenta::TplDeleter>;

int tplTypedValueToInt(const tplTypedValue_s&);
double tplTypedValueToDouble(const tplTypedValue_s&);
std::string tplTypedValueToString(const tplTypedValue_s&);       // doubles with three decimals
bool tplSetValueFromTyped(const tplAnswer_t&, Wenta::DtValue*);  // false without a value

class tplObject_c;

struct tplQuestion_s {
    tplObject_c& object;
    int id;
    std::string_view name;
    std::string_view rest;  // what follows the first point; the whole name without one
};

class tplFields_c {  // a name that ends with '*' stands for all that begin so. Whole names come first, then these in their order
public:
    using Get_t = tplAnswer_t (*)(const tplQuestion_s&);
    using Rows_t = std::initializer_list<std::pair<std::string_view, Get_t>>;
    tplFields_c(Rows_t rows) { Add(rows); }
    tplFields_c(std::initializer_list<Rows_t> groups) {
        for (const Rows_t& rows : groups) Add(rows);
    }
    Get_t Find(std::string_view name) const;  // null: not listed

private:
    void Add(Rows_t);
    std::unordered_map<std::string_view, Get_t> whole;
    std::vector<std::pair<std::string_view, Get_t>> prefixes;
};

class tplObject_c {
public:
    tplObject_c(int id, const char* contentType, int parent) : m_Id(id), m_ParentId(parent), m_ContentType(contentType) {}
    virtual ~tplObject_c() = default;

    virtual tplAnswer_t Answer(std::string_view name) = 0;  // the type's own values, then the common ones
    // What this is to its object, of another one with the same mark: that tells its sizes. Null: it has sizes of its own.
    virtual std::unique_ptr<tplObject_c> OfPiece(int piece);
    bool GetValue(std::string_view name, Wenta::DtValue* out) { return tplSetValueFromTyped(Answer(name), out); }
    tplValueHolder GetValueByName(std::string_view name);  // also when nobody answers: it is unset then

    // User-defined attributes. As a text, the value of an option menu is its label.
    virtual tplAnswer_t GetTypedAttribute(const std::string& name);
    bool GetStringValue(const std::string& name, std::string&);
    bool GetDoubleValue(const std::string& name, double&);
    bool GetIntValue(const std::string& name, int&);

    tplAnswer_t GetCommonValue(std::string_view name);  // dates, titles, "PROJECT.NAME" …
    bool GetHistoryValue(std::string_view name, std::string& text) const;

    int GetId() const { return m_Id; }
    int GetParentId() const { return m_ParentId; }  // under which it is listed; 0 none
    const char* GetContentType() const { return m_ContentType; }

protected:
    // The given fields, then the model library's table of that name (null: none), then the common values.
    tplAnswer_t Lookup(const tplFields_c&, const char* table, std::string_view name);

private:
    int m_Id, m_ParentId;
    const char* m_ContentType;
};

// A type without a class of its own answers as the model library's table does. `contentType` is a literal.
std::unique_ptr<tplObject_c> tplCreateContent(const char* contentType, int id, int parent = 0);
tplAnswer_t tplAskContent(const char* contentType, int id, std::string_view name);  // of a related object; none for identifier 0

tplAnswer_t tplGetHierarchicObjectValue(int id, std::string_view hierarchyType, std::string_view name);
bool tplGetUserAttributeType(int id, const std::string& name, int& type);  // as tplTypedValue_s; option menus are texts
bool tplGetUserAttributeValue(tplObject_c&, const std::string& name, Wenta::DtValue*);
// The whole order: the object's own value, a user-defined attribute, a "CUSTOM." one of the type 1 integer, 2 double, 3 text, 0 any.
bool tplLookUpValue(tplObject_c&, const std::string& name, int customType, Wenta::DtValue*);

// Fields that several types list

namespace tplField {
tplAnswer_t UserDefined(const tplQuestion_s&);    // named by what follows the last point
tplAnswer_t AttributeText(const tplQuestion_s&);  // the user-defined attribute of this name; empty without it
tplAnswer_t History(const tplQuestion_s&);        // empty without an entry
tplAnswer_t Level(const tplQuestion_s&);          // "TOP_LEVEL" and its like: "+3.600", with "_UNFORMATTED" the number
tplAnswer_t BuildingArea(const tplQuestion_s&);
tplAnswer_t ObjectType(const tplQuestion_s&);
tplAnswer_t Drawing(const tplQuestion_s&);
}  // namespace tplField
