/*
 * Keeps the input of a component in its handle and runs the component whenever its record is
 * written. SetInput fills the main part, secondaries and points that both record types share
 * through Fields. Insert and Modify of the base class then call the two overrides here, which
 * store the record first and run the component from its identifier.
 */
#include "corpa/objects/co_component.h"

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/co_visitor.h"
#include "corpa/objects/rules.h"
#include "geometry/current_system.h"

using namespace model;
using namespace model::objects;

coJoint_c::coJoint_c() { SetData(std::make_shared<db_joint_c_tag>()); }
// The base constructor has already set a joint record; this replaces it, and Select compares
// record types, so it decides which stored objects the handle accepts.
coCustomObject_c::coCustomObject_c() { SetData(std::make_shared<db_macro_c_tag>()); }

bool coJoint_c::Accept(coVisitor_c& visitor) { return visitor.VisitJoint(this); }
bool coCustomObject_c::Accept(coVisitor_c& visitor) { return visitor.VisitComponent(this); }
bool coUserComponent_c::Accept(coVisitor_c& visitor) { return visitor.VisitUserComponent(this); }

db_component_fields_s& coJoint_c::Fields() { return dynamic_cast<db_component_fields_s&>(Data()); }
const db_component_fields_s& coJoint_c::Fields() const { return dynamic_cast<const db_component_fields_s&>(Data()); }

std::vector<Vector_c> coJoint_c::GetHandles() const {
    std::vector<Vector_c> handles = Fields().points;
    // The record's points are already in the current system, whereas points of related objects
    // must be converted.
    for (const int id : Model_i::Get()->GetRelated(GetId(), INPUT_POINTS)) handles.push_back(geometry::ToLocal(pointAt(id)));
    return handles;
}

std::vector<ComponentAttribute_s> coJoint_c::GetAttributes() const { return Model_i::Get()->GetComponentAttributes(GetId()); }

int coJoint_c::SetInput(int index, const Ids_t& ids) {
    if (index != 0 || ids.empty() || !find(ids.front())) return 0;
    Fields().main = ids.front();
    Fields().secondaries.assign(ids.begin() + 1, ids.end());
    return 1;
}

int coJoint_c::SetInput(int, const std::vector<Vector_c>& points) {
    Fields().points = points;
    return !points.empty();
}

int coJoint_c::InsertRecord() {
    std::shared_ptr<store::Record_s> stored = Data().Clone();
    // Only the clone becomes global; the handle's own record stays in the current system.
    productmodel::ToGlobal(*stored);
    PlaceComponent(dynamic_cast<db_component_fields_s&>(*stored));
    const int id = objects::Insert(*stored);
    if (id) Model_i::Get()->RunComponent(id);
    return id;
}

bool coJoint_c::ModifyRecord() {
    if (!coCommonObject_c::ModifyRecord()) return false;
    Model_i::Get()->RunComponent(GetId());
    return true;
}
