/*
 * Moves records between the store and their handles and resolves property names on the way. Code
 * that needs coordinates goes through Data, which brings the record into the current system first.
 * A name is looked up among the record's properties; when setting, other names become user
 * attributes that wait in a map until Insert or Modify has written the record. A position that
 * belongs to a separate point object is the exception, as setting it updates the store at once.
 * Drawing starts from the identifier, so unsaved changes do not show.
 */
#include "corpa/objects/co_object.h"

#include <algorithm>

#include "corpa/model/callbacks.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/classes.h"
#include "corpa/objects/co_visitor.h"
#include "corpa/objects/field_access.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/line_figures.h"
#include "corpa/objects/properties.h"
#include "corpa/objects/rules.h"
#include "geometry/current_system.h"
#include "voluma/query_interface.h"

using namespace model;
using namespace model::objects;

namespace {

PropertyValue_s toProperty(const Value_t& value) {
    PropertyValue_s property;
    // The variant's index becomes the kind, so the alternatives of Value_t must stay in the order
    // whole number, double, text.
    property.kind = int(value.index());
    if (const auto* text = std::get_if<std::string>(&value))
        SetText(property, *text);
    else if (const auto* whole = std::get_if<int32_t>(&value))
        SetInteger(property, *whole);
    else
        SetNumber(property, std::get<double>(value));
    return property;
}

// "proPOSITION-2": the second corner or point.
std::string withoutNumber(const std::string& name, int& number) {
    // Only the last dash counts, and a digit must follow it: "A-3-x" stays whole and leaves number
    // at the caller's default.
    const size_t dash = name.rfind('-');
    if (dash == std::string::npos || dash + 1 >= name.size() || !std::isdigit(static_cast<unsigned char>(name[dash + 1]))) return name;
    number = std::atoi(name.c_str() + dash + 1);
    return name.substr(0, dash);
}

int drawObject(int id, int type, int world) {
    const solids::Solid_t solid = type == DB_PLANE ? nullptr : solids::GetQueryInterface()->sol_create(id);
    DrawnObject_s object;
    object.id = id;
    object.type = type;
    object.world = world;
    if (solid) object.solids.push_back(solid);
    // From here to the return the current system is the global one, so conversions in the calls
    // below do not depend on the user's work plane.
    const geometry::SystemScope global{geoTransformation_t()};
    if (!solid && !AddFigure(object)) {  // lines, grids, points
        const std::vector<Vector_c> line = Model_i::Get()->GetReferenceLine(id);
        for (size_t i = 1; i < line.size(); ++i) object.lines.push_back({line[i - 1], line[i]});
        for (const GridLine_s& one : read<db_grid_s>(id) ? LinesOf(*read<db_grid_s>(id)) : std::vector<GridLine_s>()) {
            object.lines.push_back({one.a, one.b, 1, one.number});
            object.texts.push_back({one.b, 0, one.label});
        }
        if (const db_point_s* point = read<db_point_s>(id)) object.symbols.push_back({point->p, 0});
    }
    // Texts alone do not count as something to draw.
    if (object.solids.empty() && object.lines.empty() && object.symbols.empty()) return 0;
    return callbacks().DrawObject(object) > 0;
}

}  // namespace

coCommonObject_c::coCommonObject_c() : record(std::make_shared<db_object_s>()), system(geometry::Current()) {}
coCommonObject_c::~coCommonObject_c() = default;

store::Record_s& coCommonObject_c::Data() const {
    // The way leads through global coordinates: out with the old system, in with the new one. The
    // record is changed in place, so a reference from an earlier call stays good until SetData
    // replaces the record.
    if (const geoTransformation_t now = geometry::Current(); !(now.toGlobal == system.toGlobal)) {
        productmodel::Transform(*record, system.toGlobal);
        productmodel::Transform(*record, now.toLocal);
        system = now;
    }
    return *record;
}

// Nothing is converted here; the data must already be in the current system, which is why Select
// calls ToLocal first.
void coCommonObject_c::SetData(std::shared_ptr<store::Record_s> data) {
    record = std::move(data);
    system = geometry::Current();
}

bool coCommonObject_c::Select(int id) {
    const store::Object_s* row = find(id);
    // The types must match exactly, a derived record is refused too. The static_cast in
    // coRecordObject_c::Record depends on this.
    if (!row || typeid(*record) != typeid(*row->record)) return false;
    const std::shared_ptr<store::Record_s> copy = row->record->Clone();
    productmodel::ToLocal(*copy);
    SetData(copy);
    attributes.clear();
    subObject = 0;
    return true;
}

bool coCommonObject_c::InitFromRecord(const store::Record_s& from) {
    if (typeid(*record) != typeid(from)) return false;
    SetData(from.Clone());
    return true;
}

int coCommonObject_c::GetId() const { return record->id; }
void coCommonObject_c::SetId(int id) { record->id = id; }
std::string coCommonObject_c::GetGuid() const { return Model_i::Get()->GetGuidText(GetId()); }
int coCommonObject_c::GetType() const { return record->type; }
int coCommonObject_c::GetSubType() const { return SubKind(*record); }

std::string coCommonObject_c::GetKindName() const {
    const Class_s* found = ClassOf(GetType(), GetSubType());
    return found ? found->name : "";
}

bool coCommonObject_c::Insert() {
    ChangeBracket bracket;
    // With the identifier cleared, a handle on a stored object inserts a second object and leaves
    // the first alone.
    record->id = 0;
    const int id = InsertRecord();
    if (!id) return false;
    for (const auto& [name, value] : attributes) Model_i::Get()->SetAttribute(id, name, value);
    // Reading the object back picks up what storing it has changed, and drops the pending
    // attributes now that they are written.
    return Select(id);
}

bool coCommonObject_c::Modify() {
    if (!find(GetId()) || productmodel::RefuseLocked(GetId())) return false;
    ChangeBracket bracket;
    // After a failure the attributes stay pending, so a later Modify can still write them.
    if (!ModifyRecord()) return false;
    for (const auto& [name, value] : attributes) Model_i::Get()->SetAttribute(GetId(), name, value);
    attributes.clear();
    return true;
}

bool coCommonObject_c::Delete() { return Model_i::Get()->DeleteObject(GetId()); }

bool coCommonObject_c::IsModifiable() const {
    const store::Object_s* row = find(GetId());
    const Value_t* locked = row ? row->Attribute("OBJECT_LOCKED") : nullptr;
    // Only the whole number 1 locks: variants of different alternatives are unequal, so a text "1"
    // or a double 1.0 does not.
    return row && !(locked && *locked == Value_t(1));
}

int coCommonObject_c::InsertRecord() {
    const std::unique_ptr<productmodel::DbStructCrud_i> crud(productmodel::CrudObject_c::CreateDbStructCrud());
    // The record itself is handed over, not a copy, because the new identifier is read from it
    // afterwards.
    return crud->Insert(Data()) ? record->id : 0;
}

bool coCommonObject_c::ModifyRecord() {
    const std::unique_ptr<productmodel::DbStructCrud_i> crud(productmodel::CrudObject_c::CreateDbStructCrud());
    return crud->Update(Data());
}

bool coCommonObject_c::GetProperty(const std::string& given, PropertyValue_s& value, int context) const {
    // A number in the name wins over context, and context wins over SetSubObject.
    int sub = context ? context : subObject;
    std::string name = withoutNumber(given, sub);
    store::Record_s& data = Data();
    // Parts take the number through sub; for other records it becomes part of the name, so
    // "proPOSITION-2" is looked up as "proPOSITION2".
    if (name == "proPOSITION" && sub && !dynamic_cast<const db_part_s*>(&data)) name += std::to_string(sub);
    if (const Property_s* property = FindProperty(data, name)) return ReadProperty(data, *property, sub, value);
    // Attributes go by the full given name, so one called "MARK-2" keeps its number. A pending
    // value hides the stored one.
    if (const auto set = attributes.find(given); set != attributes.end()) {
        value = toProperty(set->second);
        return true;
    }
    if (const store::Object_s* row = find(GetId()); row && row->Attribute(given)) {
        value = toProperty(*row->Attribute(given));
        return true;
    }
    Value_t reported;
    if (!GetId() || !Model_i::Get()->GetReportValue(GetId(), given, reported)) return false;
    value = toProperty(reported);
    return true;
}

bool coCommonObject_c::GetProperty(const std::string& name, int& out) const {
    PropertyValue_s value;
    // Text without any digit is not a number: the call fails and leaves out as it was.
    if (!GetProperty(name, value) || (value.kind == 2 && value.text.find_first_of("0123456789") == std::string::npos)) return false;
    out = value.integer;
    return true;
}

bool coCommonObject_c::GetProperty(const std::string& name, double& out) const {
    PropertyValue_s value;
    if (!GetProperty(name, value) || (value.kind == 2 && value.text.find_first_of("0123456789") == std::string::npos)) return false;
    out = value.number;
    return true;
}

bool coCommonObject_c::GetProperty(const std::string& name, std::string& out) const {
    PropertyValue_s value;
    if (!GetProperty(name, value)) return false;
    out = value.text;
    return true;
}

bool coCommonObject_c::SetProperty(const std::string& given, const PropertyValue_s& value, int* status) {
    int ignored = 0;
    int& result = status ? *status : ignored;
    int sub = subObject;
    const std::string name = withoutNumber(given, sub);
    store::Record_s& data = Data();
    if ((name == "proPOSITION" || name == "proPOSITION1" || name == "proPOSITION2") && value.kind == 4) {
        // "proPOSITION2" gives 2 from its last character, and "proPOSITION-2" gives 2 through sub.
        // Anything but 2 means the start.
        const int end = name == "proPOSITION" ? sub : name.back() - '0';
        const auto* part = dynamic_cast<const db_part_s*>(&data);
        const auto* bolt = dynamic_cast<const db_bolt_s*>(&data);
        // A part with two or more contour points has no single start or end to move, so point
        // stays 0 and the property table below handles the name.
        const int point = part && part->contour.size() < 2 ? (end == 2 ? part->end : part->start)
                          : bolt                           ? (end == 2 ? bolt->end : bolt->start)
                                                           : 0;
        if (point) {  // the definition point is an object of its own
            db_point_s moved;
            if (!read<db_point_s>(point)) {
                result = PROPERTY_REFUSED;
                return false;
            }
            moved = *read<db_point_s>(point);
            // Points are stored in global coordinates. This write does not wait for Modify, so the
            // lock of the part or bolt is tested here.
            moved.p = geometry::ToGlobal(value.point);
            const bool done = IsModifiable() && Update(moved);
            result = done ? PROPERTY_DONE : PROPERTY_REFUSED;
            return done;
        }
    }
    if (const Property_s* property = FindProperty(data, name)) {
        result = WriteProperty(data, *property, sub, value);
        return result == PROPERTY_DONE;
    }
    // A name with this prefix never becomes an attribute, so a misspelt property is reported and
    // not stored.
    if (given.empty() || given.starts_with("pro")) {
        result = PROPERTY_UNKNOWN;
        return false;
    }
    // Kinds other than text and whole number are reduced to their number field.
    attributes[given] = value.kind == 2 ? Value_t(value.text) : value.kind == 0 ? Value_t(int32_t(value.integer)) : Value_t(value.number);
    result = PROPERTY_DONE;
    return true;
}

bool coCommonObject_c::SetProperty(const std::string& name, int v, int* status) {
    PropertyValue_s value;
    value.kind = 0;
    SetInteger(value, v);
    return SetProperty(name, value, status);
}

bool coCommonObject_c::SetProperty(const std::string& name, double v, int* status) {
    PropertyValue_s value;
    value.kind = 1;
    SetNumber(value, v);
    return SetProperty(name, value, status);
}

bool coCommonObject_c::SetProperty(const std::string& name, const std::string& v, int* status) {
    PropertyValue_s value;
    value.kind = 2;
    SetText(value, v);
    return SetProperty(name, value, status);
}

std::vector<PropertyEntry_s> coCommonObject_c::GetProperties(int group) const { return PropertiesOf(*record, group); }
void coCommonObject_c::SetSubObject(int sub) { subObject = sub; }

bool coCommonObject_c::StartUserAttributes() {
    // The list is a fresh copy of the stored attributes, read from the beginning; values set on
    // the handle appear only once they are written.
    EndUserAttributes();
    const store::Object_s* row = find(GetId());
    if (row && row->attributes)
        for (const auto& [name, value] : *row->attributes) userAttributes.emplace_back(name.Text(), toProperty(value));
    return !userAttributes.empty();
}

bool coCommonObject_c::NextUserAttribute(std::string& name, PropertyValue_s& value) {
    if (nextUserAttribute >= userAttributes.size()) return false;
    std::tie(name, value) = userAttributes[nextUserAttribute++];
    return true;
}

void coCommonObject_c::EndUserAttributes() {
    userAttributes.clear();
    nextUserAttribute = 0;
}

bool coCommonObject_c::Accept(coVisitor_c& visitor) { return visitor.VisitExternalObject(this); }

int coCommonObject_c::Draw() {
    if (GetType() != DB_SURFACING) return drawObject(GetId(), GetType(), 0);
    DrawnObject_s named;  // the application draws it as it draws parts, and asks for what it needs
    named.id = GetId();
    named.type = DB_SURFACING;
    return callbacks().DrawObject(named) > 0;
}

int coCommonObject_c::Draw(int world) { return drawObject(GetId(), GetType(), world); }

int coCommonObject_c::GetColour() const {
    PropertyValue_s value;
    // The class number is used only when no colour can be read.
    return GetProperty("proColor", value) || GetProperty("proCLASS", value) ? value.integer : 0;
}

int coCommonObject_c::SetInput(int, const Ids_t&) { return 0; }
int coCommonObject_c::SetInput(int, const std::vector<Vector_c>&) { return 0; }
Ids_t coCommonObject_c::GetTargets() const { return Model_i::Get()->GetConnection(GetId()).parts; }
// Insert ends by selecting the new object, so GetId already answers its identifier.
int coCommonObject_c::CreateObject() { return Insert() ? GetId() : 0; }
