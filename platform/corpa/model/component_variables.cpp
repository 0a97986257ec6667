/*
 * Works out the values of the parameters and distances of a component and carries them into the
 * model. Variables_s evaluates on demand: a formula that names another variable makes that one
 * evaluated first, and each result is kept for the life of the instance. ApplyVariables writes
 * these values back, moves what distances bind, and then lets formulas set properties of members
 * in an order that respects what they ask for. Other functions use the same evaluator without
 * changing the model, to find circles, impossible formulas or members to leave out. Component 0
 * stands for the model itself.
 */
#include "corpa/model/component_variables.h"

#include <algorithm>
#include <map>
#include <set>

#include "corpa/model/bindings.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/definitions.h"
#include "corpa/model/formulas.h"
#include "corpa/model/model.h"
#include "corpa/model/rows.h"
#include "corpa/model/sketch_solver.h"
#include "corpa/objects/access.h"
#include "corpa/objects/co_object.h"
#include "corpa/objects/equations.h"
#include "corpa/objects/mirrored.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/part_forms.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/sketch.h"
#include "expression/expression.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

namespace model {

using objects::ToExpression;

namespace {

// For a component these are all its children, of whatever type, so callers pick by record type.
// For the model itself only parameters without a father count, as the others belong to some
// component.
Ids_t variablesOf(int component) {
    if (component) return db().Children(component);
    Ids_t ids = db().Ids(DB_PARAMETER);  // of the model itself
    std::erase_if(ids, [](int id) { return db().Find(id)->father != 0; });
    return ids;
}

// A snapshot for one pass: names and equations are collected once, and computed values are never
// refreshed. After the variables have been changed from elsewhere a new instance is needed. Where
// two variables share a name, the later child hides the earlier.
struct Variables_s : expression::Names_i {
    explicit Variables_s(int component) : component(component) {
        for (const int id : variablesOf(component)) {
            if (const auto* parameter = db().Get<db_parameter_s>(id)) byName[parameter->name] = id;
            if (const auto* distance = db().Get<db_distance_s>(id)) byName[distance->name] = id;
        }
        for (const int id : variablesOf(component))
            if (const auto* equation = db().Get<db_equation_s>(id)) equations[equation->object].push_back(id);
    }

    // A component's own variable hides a constant of the model with the same name. For component 0
    // the constants are already in byName, so there is nothing further to ask.
    std::optional<expression::Value_t> Get(const std::string& name) override {
        const auto found = byName.find(name);
        if (found != byName.end()) return ValueOf(found->second);
        store::Value_t value;
        return component && Model_i::Get()->FindConstant(name, value) ? std::optional(ToExpression(value)) : std::nullopt;
    }
    // The two functions take their arguments in opposite order: fP has the property first and then
    // the object, fContPro the object's number first and then the property. Another function or
    // another count of arguments gives no value.
    std::optional<expression::Value_t> Call(const std::string& function, std::span<const expression::Value_t> arguments) override {
        if (arguments.size() != 2) return {};
        if (function == "fP") return objects::AskProperty(objects::FindReferred(arguments[1]), expression::Text(arguments[0]));
        if (function != "fContPro") return {};  // the same of a filter
        EvaluatedObject_c object(static_cast<int>(expression::Number(arguments[0])));
        return ToExpression(object.Property("co_object", expression::Text(arguments[1])));
    }

    expression::Value_t ValueOf(int id) {  // what the user set, else the formula, else the value itself
        if (const auto known = values.find(id); known != values.end()) return known->second;
        constexpr size_t longestChain = 150;  // each link of it takes some of the stack
        // An id that is met again while it is still being evaluated closes a circle. With a = b +
        // 1 and b = a, asking for a leads to b and back to a, which yields 0 there; so b becomes
        // 0, a becomes 1, and circle stays set. A chain deeper than the limit is reported in the
        // same way, before it can exhaust the stack.
        if (running.size() == longestChain || !running.insert(id).second) {
            circle = true;
            return 0.0;
        }
        std::string formula, name;
        expression::Value_t value = 0.0;
        bool isOffered = true;
        if (const auto* parameter = db().Get<db_parameter_s>(id)) {
            formula = parameter->formula;
            name = parameter->name;
            value = ToExpression(parameter->value);
            isOffered = parameter->visibility;
        }
        if (const auto* distance = db().Get<db_distance_s>(id)) {
            name = distance->name;
            value = distance->value;
            isOffered = distance->visible;
        }
        // An equation that sets this variable takes the place of the parameter's own formula; of
        // several, the last one counts.
        for (const int equation : equations[id]) formula = db().Get<db_equation_s>(equation)->formula;
        const store::Object_s* row = db().Find(component);
        // A hidden variable with a formula ignores an attribute of the component that has its
        // name; a hidden one without a formula still obeys it.
        const bool isSettable = isOffered || formula.empty();  // what the dialog no longer shows may have been set before
        if (const store::Value_t* own = row && !name.empty() && isSettable ? row->Attribute(name) : nullptr)
            value = ToExpression(*own);
        else if (const auto computed = Evaluate(formula))
            value = *computed;
        // Only the ids on the current path may stay in here. Otherwise the limit would count all
        // variables evaluated so far instead of the depth of the chain.
        running.erase(id);
        return values[id] = value;
    }
    // Text that can't be parsed is itself the value, as a string, so a plain word needs no quotes.
    // An unknown name gives no value at all, and the caller keeps what it had.
    std::optional<expression::Value_t> Evaluate(const std::string& formula) {  // none: what it sets stays as it is
        if (formula.empty()) return {};
        const auto parsed = expression::Expression_c::Parse(formula);
        if (!parsed) return formula;
        std::string unknown;
        const expression::Value_t value = parsed->Evaluate(this, &unknown);
        if (unknown.empty()) return value;
        logPrintf(1, "The formula \"%s\" speaks of \"%s\", which isn't there\n", formula.c_str(), unknown.c_str());
        return {};
    }

    int component;
    bool circle = false;
    std::map<std::string, int> byName;
    std::map<int, Ids_t> equations;  // by the object that they set
    std::map<int, expression::Value_t> values;
    std::set<int> running;
};

// Text stays text whatever the old value was. A number becomes an integer only where the old value
// was one, rounded to the nearest: 2.6 gives 3, and 2.5 also gives 3.
store::Value_t fromExpression(const expression::Value_t& value, const store::Value_t& like) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (std::holds_alternative<int32_t>(like)) return static_cast<int32_t>(std::lround(std::get<double>(value)));
    return std::get<double>(value);
}

// Formulas for properties of members, each behind those that set what it asks for. `circle`: there is no such order.
std::vector<db_equation_s> memberFormulas(int component, bool& circle) {
    // Equations for parameters and distances are left out here, because Variables_s already takes
    // them into account in ValueOf.
    std::vector<db_equation_s> waiting, ordered;
    for (const int id : component ? variablesOf(component) : Ids_t())
        if (const auto* equation = db().Get<db_equation_s>(id))
            if (!db().Get<db_parameter_s>(equation->object) && !db().Get<db_distance_s>(equation->object)) waiting.push_back(*equation);
    circle = false;
    while (!waiting.empty()) {
        const auto asksFor = [](const db_equation_s& one, const db_equation_s& other) {
            // A formula depends on another when it contains the guid of the object which that one
            // sets, whichever property is meant. A formula that asks for its own object doesn't
            // wait for itself.
            const store::Object_s* set = &one == &other ? nullptr : db().Find(other.object);
            return set && one.formula.find(set->guid.Text()) != one.formula.npos;
        };
        // Takes the first formula that asks for nothing still to be set. If one sets the profile
        // of a beam and another asks with fP for that beam's height, the second is passed over
        // until the first has left the waiting list.
        auto next = std::ranges::find_if(waiting, [&](const db_equation_s& one) {
            return one.formula.find("fP(") == one.formula.npos ||
                   std::ranges::none_of(waiting, [&](const db_equation_s& other) { return asksFor(one, other); });
        });
        // In a circle none is free, so the first is taken regardless. This keeps the loop finite,
        // and every formula still comes out once.
        if (next == waiting.end()) {
            circle = true;
            next = waiting.begin();
        }
        ordered.push_back(*next);
        waiting.erase(next);
    }
    return ordered;
}

// Left and right in formulas are those of the definition: a mirrored member is turned back for them, and then again.
class AsDefined_c {
public:
    // Acts on the records of parts and bolts only. For other objects, or a component that isn't
    // mirrored, the record stays null and both reflections do nothing.
    AsDefined_c(coCommonObject_c& object, int component) {
        auto* part = dynamic_cast<coRecordObject_c<db_part_s>*>(&object);
        auto* bolt = dynamic_cast<coRecordObject_c<db_bolt_s>*>(&object);
        if (!objects::IsMirrored(objects::MirroredSides(db(), component))) return;
        record = part ? &part->Record() : bolt ? &bolt->Record() : static_cast<store::Record_s*>(nullptr);
        mirror();
    }
    ~AsDefined_c() { mirror(); }
    AsDefined_c(const AsDefined_c&) = delete;
    AsDefined_c& operator=(const AsDefined_c&) = delete;

private:
    void mirror() {
        // A reflection is its own inverse, so the constructor and the destructor can share this:
        // the second call brings the record back.
        if (record) objects::Move(*record, objects::Reflection({}, {1, 0, 0}));
    }
    store::Record_s* record = nullptr;
};

// False means that nothing was stored: the object is gone, the formula has no value, or the
// property or the change was refused. `without` collects reasons by object, and since emplace
// doesn't overwrite, the first reason for an object stays.
bool giveValue(Variables_s& variables, const db_equation_s& equation, std::map<int, std::string>* without = nullptr) {
    const std::unique_ptr<coCommonObject_c> object(Model_i::Get()->GetObject(equation.object));
    if (!object) return false;
    object->SetSubObject(equation.subObject);
    const std::optional<expression::Value_t> value = variables.Evaluate(equation.formula);
    if (!value) return false;
    const auto* text = std::get_if<std::string>(&*value);
    if (equation.property == MemberCreation) return !text;  // whoever builds the component takes them out when all are in place
    // The profile is checked before it is set, so that a bad name leaves the member with the
    // profile it had and the reason can be told.
    if (equation.property == "proPROFILE" && !(text && CheckProfile(*text, FORM_ANY))) {
        const std::string given = '"' + expression::Text(*value) + "\", which is no profile";
        logText(1, "The formula \"" + equation.formula + "\" gives " + given + '\n');
        if (without) without->emplace(equation.object, "A formula gives " + given);
        return false;
    }
    // The scope must end before Modify. The property is set on the member as turned back to its
    // definition, and on return from the lambda the record is mirrored again, so what gets stored
    // is the member as it really lies.
    const auto set = [&] {
        const AsDefined_c scope(*object, variables.component);
        return text ? object->SetProperty(equation.property, *text) : object->SetProperty(equation.property, std::get<double>(*value));
    };
    return set() && object->Modify();
}

}  // namespace

// Tries the formula with the component's present variables and changes nothing. One that can't be
// parsed is not called impossible, since it counts as plain text.
bool IsImpossible(int component, const std::string& formula) {
    const auto parsed = expression::Expression_c::Parse(formula);
    Variables_s variables(component);
    std::string unknown;
    bool isImpossible = false;
    if (parsed) parsed->Evaluate(&variables, &unknown, &isImpossible);
    return isImpossible;
}

// Parameters take their values, formulas set properties, distances move what they bind: in this order.
bool ApplyVariables(int component, std::map<int, std::string>* without) {
    const geometry::SystemScope global({});
    const Ids_t children = variablesOf(component);
    // This has to come before the first ValueOf, which reads the stored value of a distance and
    // then keeps it. Where measuring fails, the record stays as it was.
    for (const int id : children)  // formulas may ask for what is only measured
        if (const auto* record = db().Get<db_distance_s>(id); record && record->kind)
            if (db_distance_s measured = *record; MeasureDistance(*record, measured.value)) db().Update(measured);
    Variables_s variables(component);
    // The order of the children doesn't matter here: a variable that depends on a later one has it
    // evaluated on the way, and the kept result is used when its own turn comes.
    for (const int id : children) {
        if (const auto* record = db().Get<db_parameter_s>(id)) {
            db_parameter_s parameter = *record;
            parameter.value = fromExpression(variables.ValueOf(id), parameter.value);
            db().Update(parameter);
        } else if (const auto* distance = db().Get<db_distance_s>(id); distance && !distance->kind) {
            db_distance_s changed = *distance;
            changed.value = expression::Number(variables.ValueOf(id));
            // The object moves by the difference between new and stored value, so applying the
            // same values again moves nothing. With the direction (0, 0, 2), a stored 100 and a
            // new 130, the shift is (0, 0, 30); the length of the direction has no influence.
            const Vector_c by = geometry::Normalised(changed.direction) * (changed.value - distance->value);
            // A distance with a plane moves nothing at this point. Its new value is stored below
            // all the same, as it is when a move fails.
            if (!changed.plane && geometry::Length(by) > 1e-6) {
                const bool isMoved = changed.subObject ? Model_i::Get()->MoveSubObject(changed.object, changed.subObject,
                                                                                       callbacks().GetObjectSelectType(changed.object), by)
                                                       : Model_i::Get()->MoveObjects({changed.object}, by);
                if (!isMoved && without) without->emplace(changed.object, WhyNoPart(changed));
            }
            db().Update(changed);
        }
    }
    bool circle = false;
    // One formula that fails doesn't stop the rest. Distances are applied after them, when the
    // members already have their new properties.
    for (const db_equation_s& equation : memberFormulas(component, circle)) giveValue(variables, equation, without);
    if (component) ApplyDistances(component, without);
    // Tells only of circles met while variables were evaluated. One among the formulas of members
    // shows in CheckDefinition.
    return !variables.circle;
}
// Sets a single property from the present variables, without writing back parameters or moving by
// distances.
bool ApplyFormula(int component, const db_equation_s& equation) {
    const geometry::SystemScope global({});
    Variables_s variables(component);
    return giveValue(variables, equation);
}
// Members whose creation formula gives 0. Only direct children of the component count, and one
// whose formula has no value stays in.
Ids_t MembersLeftOut(int component) {
    const geometry::SystemScope global({});
    Variables_s variables(component);
    Ids_t members;
    for (const int id : variablesOf(component)) {
        const auto* equation = db().Get<db_equation_s>(id);
        const store::Object_s* member = equation && equation->property == MemberCreation ? db().Find(equation->object) : nullptr;
        if (!member || member->father != component) continue;
        if (const auto value = variables.Evaluate(equation->formula); value && expression::Number(*value) == 0)
            members.push_back(member->id);
    }
    return members;
}
std::vector<ParameterRecord_s> ModelDefinitions_i::GetParameterRecords(int id, int type) {
    std::vector<ParameterRecord_s> records;
    // An id that the model doesn't know is looked up among the definitions of the library. Id 0
    // means the model itself, for which only parameters without a father are listed, so asking
    // there for another type gives an empty list. Type 0 lets all types through.
    const store::Store_c& owner = db(id && !db().Find(id) ? store::DB_LIBRARY : store::DB_MODEL);  // also of a definition
    const Ids_t ids = id ? owner.Children(id) : owner.Ids(DB_PARAMETER);
    for (const int child : ids) {
        const store::Object_s* row = owner.Find(child);
        if (!row || (!id && row->father) || (type && row->type != type)) continue;
        if (const auto* parameter = recordOf<db_parameter_s>(row))
            records.push_back({child, DB_PARAMETER, parameter->name, parameter->label, parameter->formula, parameter->value,
                               parameter->valueType, parameter->visibility});
        if (const auto* distance = recordOf<db_distance_s>(row))
            records.push_back({child, DB_DISTANCE, distance->name, distance->label, {}, distance->value, 1, distance->visible});
        const auto* item = recordOf<db_sketch_item_s>(row);
        // Of the items of a sketch only its dimensions are variables; the rest of the geometry is
        // skipped.
        if (item && isSketchDimension(item->kind))
            records.push_back({child, DB_SKETCH_ITEM, item->name, item->label, item->formula, item->value,
                               item->kind == SKETCH_ANGLE ? 3 : 1, item->visible});
    }
    return records;
}

bool ModelDefinitions_i::HasParameter(int id, const std::string& name) {
    return std::ranges::any_of(GetParameterRecords(id), [&](const ParameterRecord_s& record) { return record.name == name; });
}

// One above the highest number in use, and 1 when there is none. With P3 and P12 the next is 13. A
// renamed parameter still holds its stored number, so that isn't given out twice. In a name, the
// digits from the first one onwards count: P3a5 gives 3.
int ModelDefinitions_i::GetNextParameterNumber(int category, int editorObject) {  // behind names such as P3 and D7
    int highest = 0;
    for (const ParameterRecord_s& record : GetParameterRecords(editorObject, category)) {
        if (const auto* parameter = db().Get<db_parameter_s>(record.id))  // whatever its name is now
            highest = std::max(highest, parameter->number);
        if (const size_t digit = record.name.find_first_of("0123456789"); digit != std::string::npos)
            highest = std::max(highest, std::atoi(record.name.c_str() + digit));
    }
    return highest + 1;
}

// The first parameter of that name wins; `value` is left alone when there is none.
bool ModelDefinitions_i::FindConstant(const std::string& name, Value_t& value) {  // of the model itself
    for (const ParameterRecord_s& record : GetParameterRecords(0, DB_PARAMETER))
        if (record.name == name) {
            value = record.value;
            return true;
        }
    return false;
}

// Returns the first problem found, with a hint in `error`: the id of an object that isn't there,
// the name of a variable, or fP for a circle among the formulas of members. Nothing in the model
// is changed.
int ModelDefinitions_i::CheckDefinition(int component, std::string& error) {
    enum { FINE = 0, CIRCLE = 10, MISSING = 11 };
    error.clear();
    for (const int id : variablesOf(component)) {
        const auto* equation = db().Get<db_equation_s>(id);
        const auto* distance = db().Get<db_distance_s>(id);
        const int object = equation ? equation->object : distance ? distance->object : 0;
        if ((equation || distance) && !db().Find(object)) {
            error = std::to_string(object);
            return MISSING;
        }
    }
    Variables_s variables(component);
    for (const auto& [name, id] : variables.byName) {
        variables.ValueOf(id);
        // The flag is never reset, so this stops at the first name, in sorted order, whose
        // evaluation runs into a circle. That name need not be part of it: with a = b, b = c and c
        // = b it is a that gets reported.
        if (variables.circle) {
            error = name;
            return CIRCLE;
        }
    }
    bool circle = false;
    // Only the flag is wanted here; the order itself is thrown away.
    memberFormulas(component, circle);
    if (circle) {
        error = "fP";
        return CIRCLE;
    }
    return FINE;
}

}  // namespace model
