#pragma once

// User-defined attributes, labels and equations. Identifier 7 stands for the project object in every call; it is made by the first write.

#include <map>
#include <string>
#include <vector>

#include "corpa/records/object.h"

namespace model {

using store::Value_t;

struct AttributeRow_s {
    std::string name;
    int type = 0;      // 0 integer 1 double 2 text
    std::string text;  // also of numbers, as they are shown
    double number = 0;
    int row = 0;     // place in the list, from 1
    int owner = 0;   // object
    int access = 4;  // privilege: 4 full
};

// The working list of the attribute dialogs: the values of several objects side by side, changed and written back as a whole.
class AttributeList_c {
public:
    int Load(const Ids_t&);  // number of different names
    bool GetValue(const std::string& name, Value_t&, int row = -1) const;
    bool Update(const std::string& name, const Value_t&);  // for all objects
    bool Remove(const std::string& name);
    bool Store(const Ids_t&);  // writes what was changed since Load
    void Clear();

private:
    struct Column_s;
    std::map<std::string, std::map<int, Value_t>> values;  // name → object → value
    std::map<std::string, bool> changed;                   // name → removed
    Ids_t objects;
};

class ObjectAttributes_i {
public:
    // Texts do not convert. `double&` takes any number, `int&` only whole ones: ask int, double, text in turn.
    bool GetAttribute(int id, const std::string& name, int&);
    bool GetAttribute(int id, const std::string& name, double&);
    bool GetAttribute(int id, const std::string& name, std::string&);
    int SetAttribute(int id, const std::string& name, const Value_t&);  // 1 changed 2 was already so 0 refused
    bool RemoveAttribute(int id, const std::string& name);
    std::vector<AttributeRow_s> GetAttributes(int id);  // sorted by name
    AttributeList_c& AttributeList();

    bool UpdateAttribute(const AttributeRow_s&);
    bool IsReservedName(const std::string& name);
    bool IsMainViewAttributeUsed(int id);  // "FixedMainView" matters to the object

    bool SetObjectLabel(const std::string&);  // for objects created next, until the commit
    std::string GetObjectLabel();
    bool PushConnectionLabel(int id);
    bool PopConnectionLabel();

    bool SetEquation(int id, int sub, const std::string& property, const std::string& text);
    Value_t EvaluateExpression(int id, const std::string& text, Ids_t* used = nullptr);
    std::string GetPropertyReferenceText(const std::string& name, int id);
};

}  // namespace model
