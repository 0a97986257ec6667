#pragma once

// A component object is a handle with a private copy of one record. Select reads it, setters change the copy, Insert and Modify write
// it; two handles do not see each other's unsaved changes. Points are in the current coordinate system.

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"

class coVisitor_c;

struct PropertyValue_s {
    int kind = 1;  // 0 integer 1 double 2 text 3 single length 4 point 5 list 7, 8 single values with a unit of their own
    double number = 0;
    int integer = 0;
    std::string text;
    Vector_c point;
    std::vector<double> list;
    std::vector<std::pair<std::string, Vector_c>> positions;
    std::string text2;
    double tolerance = 1e-6;
};

struct PropertyEntry_s {
    std::string name, label;  // "proPROFILE"; the key of its translation
    int kind = 0;             // as in PropertyValue_s
};

enum PropertyStatus_e { PROPERTY_DONE = 0, PROPERTY_UNKNOWN = 1, PROPERTY_WRONG_KIND = 2, PROPERTY_REFUSED = 3 };

class coCommonObject_c {
public:
    coCommonObject_c();
    virtual ~coCommonObject_c();

    bool Select(int id);                                 // false leaves the handle as it was: unknown object, or one of another class
    bool InitFromRecord(const model::store::Record_s&);  // a copy of a record that need not be stored
    int GetId() const;
    void SetId(int id);
    std::string GetGuid() const;  // empty before the object is stored
    int GetType() const;
    int GetSubType() const;
    std::string GetKindName() const;  // "co_part", "CoRebar.Group" …

    bool Insert();
    bool Modify();
    bool Delete();
    bool IsModifiable() const;

    // Properties, then user attributes, then report values; only the first two can be set. Status: PropertyStatus_e.
    bool GetProperty(const std::string& name, PropertyValue_s&, int context = 0) const;
    bool GetProperty(const std::string& name, int&) const;
    bool GetProperty(const std::string& name, double&) const;
    bool GetProperty(const std::string& name, std::string&) const;
    bool SetProperty(const std::string& name, const PropertyValue_s&, int* status = nullptr);
    bool SetProperty(const std::string& name, int, int* status = nullptr);
    bool SetProperty(const std::string& name, double, int* status = nullptr);
    bool SetProperty(const std::string& name, const std::string&, int* status = nullptr);
    bool SetProperty(const std::string& name, const char* text, int* status = nullptr) {
        return SetProperty(name, std::string(text), status);
    }
    std::vector<PropertyEntry_s> GetProperties(int group = 0) const;  // group 1: properties of the group as a whole
    void SetSubObject(int sub);                                       // corner or bolt that the next calls mean; 0 the object

    bool StartUserAttributes();
    bool NextUserAttribute(std::string& name, PropertyValue_s&);
    void EndUserAttributes();

    virtual bool Accept(coVisitor_c&);  // calls the visit operation of the object's class
    int Draw();                         // in the 2-D view being drawn; 1 = drawn
    int Draw(int world);                // in a 3-D view
    int GetColour() const;

    // Interactive creation: each call hands over the next input and answers 1 when it is accepted.
    virtual int SetInput(int index, const Ids_t&);
    virtual int SetInput(int index, const std::vector<Vector_c>&);
    virtual Ids_t GetTargets() const;
    virtual int CreateObject();  // identifier of the new object; 0 when inputs are missing or unfit

protected:
    virtual int InsertRecord();  // identifier
    virtual bool ModifyRecord();

    // The record is in the current coordinate system, also after that has changed.
    model::store::Record_s& Data() const;
    void SetData(std::shared_ptr<model::store::Record_s>);
    int subObject = 0;

private:
    std::shared_ptr<model::store::Record_s> record;
    mutable geoTransformation_t system;                       // in which the record stands
    std::map<std::string, model::store::Value_t> attributes;  // set, and not yet written
    std::vector<std::pair<std::string, PropertyValue_s>> userAttributes;
    size_t nextUserAttribute = 0;
};

// The class of objects whose record tells everything: `object->Record().name` reads and sets its fields.
template <class R>
class coRecordObject_c : public coCommonObject_c {
public:
    coRecordObject_c() { SetData(std::make_shared<R>()); }
    R& Record() { return static_cast<R&>(Data()); }
    const R& Record() const { return static_cast<const R&>(Data()); }
};
