#pragma once

// Components: connections, details, seams, macros, user component objects; and what their definitions are made of.

#include <string_view>
#include <utility>

#include "corpa/records/object.h"

// The 1,038 named values of a connection. Only those that differ from "unset" are kept. Positions are the byte positions of the
// classic record, which some callers use in place of names.
class AttributeBlock_c {
public:
    using Value_t = model::store::Value_t;
    static constexpr int UnsetInteger = -2147483647 - 1;
    static constexpr double UnsetDouble = -2147483648.0;

    Value_t Get(std::string_view name) const;        // the unset value of its type when it has none; an unset integer for an unknown name
    bool Set(std::string_view name, Value_t value);  // false: unknown name, or a value of another kind. Texts are cut to their capacity
    void Clear() { values.reset(); }
    bool Empty() const { return !values || values->empty(); }

    static int PositionOf(std::string_view name);  // -1 unknown
    static int TypeAt(int position);               // 0 integer 1 double 2 text, -1 no field begins there
    static int CapacityAt(int position);           // bytes; 0 unknown
    static std::vector<std::string_view> Names();  // in the order of the block

    void Visit(model::store::FieldVisitor_i&);

private:
    model::store::SharedValues_t values;
};

struct db_input_s {
    int kind = 1;              // 1 object 2 point 3 points 4, 5 object lists 6 polygon 12 two points
    Ids_t values;              // → objects or points
    std::vector<int> seconds;  // which piece of each was picked; empty: none of a whole
    void Visit(model::store::FieldVisitor_i&);
};

enum ComponentStatus_e { ComponentWarns = 1, ComponentFailed = 2 };  // of the last run; 0: sound

struct db_component_fields_s {  // what connections and macros have in common
    int joint_no = 0, kind = 0, group = 0, positionIndex = -1, detailType = 0, positionType = 0;
    int classFlags = 0;  // "flag word" of a component; 0x200: its run made reinforcement only
    int definition = 0;  // → custom component in database 2
    std::string name, code, description, ruleGroup;
    Vector_c up;
    int main = 0;       // → object
    Ids_t secondaries;  // → objects, up to 30
    std::vector<db_input_s> inputs;
    std::vector<Vector_c> points;
    std::array<Vector_c, 3> frame;  // origin, x point, plane point
    AttributeBlock_c attributes;
    bool conceptual = false;
    int status = 0;  // ComponentStatus_e
    void VisitComponent(model::store::FieldVisitor_i&);
};

struct db_joint_c_tag : ObjectOf<db_joint_c_tag, DB_JOINT>, db_component_fields_s {
    void Visit(model::store::FieldVisitor_i& v) override {
        db_object_s::Visit(v);
        VisitComponent(v);
    }
};

struct db_macro_c_tag : ObjectOf<db_macro_c_tag, DB_MACRO>, db_component_fields_s {
    void Visit(model::store::FieldVisitor_i& v) override {
        db_object_s::Visit(v);
        VisitComponent(v);
    }
};

struct db_common_s : ObjectOf<db_common_s, DB_COMPONENT> {  // user component object of a loadable kind
    std::string className, name;
    std::vector<db_input_s> inputs;
    std::vector<Vector_c> points;
    std::map<std::string, model::store::Value_t> values;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_distance_s : ObjectOf<db_distance_s, DB_DISTANCE> {  // between an object and a plane: moves the object when the value changes
    int object = 0, subObject = 0;                             // → object, and its corner, bolt or handle
    int plane = 0;                                             // → plane or part
    std::string face;                                          // of that part
    std::string name;
    double value = 0;
    Vector_c direction;
    int kind = 0;  // 0 binding 1 dimension only
    bool visible = true;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_parameter_s : ObjectOf<db_parameter_s, DB_PARAMETER> {  // variable of a component, sketch or the model
    std::string name, formula;
    model::store::Value_t value;
    int valueType = 0;  // 0 number 1 length 2 text … as in the parameter table
    int number = 0;     // place in the table
    int visibility = 0;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_equation_s : ObjectOf<db_equation_s, DB_EQUATION> {  // sets a property of an object from a formula
    int object = 0, subObject = 0;                             // → object
    std::string property, formula;
    Ids_t used;  // → objects that the formula asks
    void Visit(model::store::FieldVisitor_i&) override;
};
