/*
 * Evaluates the formulas that set properties and variables, and carries each new value on to the
 * formulas that read it. Names_c answers the names in a formula and notes the ids of the other
 * objects it asked; SetEquation stores these ids as `used`. Apply follows `used` from a changed
 * object to the next formulas, so a dependency missing there is not followed. A formula has to be
 * stored, with its `used` filled, before Apply can run it.
 */
#include "corpa/objects/equations.h"

#include <cmath>
#include <memory>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/co_object.h"
#include "corpa/objects/part_forms.h"
#include "corpa/records/component.h"
#include "expression/expression.h"
#include "fundora/log.h"

namespace model {

using namespace objects;

namespace objects {

namespace {

// Numbers come out as doubles, not as int32_t: a formula that gives 3 is stored as 3.0.
store::Value_t toValue(const expression::Value_t& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    return std::get<double>(value);
}

class Names_c : public expression::Names_i {
public:
    Names_c(int id, Ids_t* used) : id(id), used(used) {}

    std::optional<expression::Value_t> Get(const std::string& name) override {
        // Such names go to the formula's own object before any variable is looked up, so a
        // variable whose name begins like this can't be reached by its bare name.
        if (name.starts_with("pro")) return Property(id, name);
        // Starts at the object itself and climbs from father to father, so the nearest variable of
        // that name wins. The limit of 20 levels also ends the walk should fathers form a ring.
        for (int component = id, depth = 0; component && depth < 20; ++depth) {
            for (const int child : db().Children(component))
                if (const db_parameter_s* parameter = read<db_parameter_s>(child); parameter && parameter->name == name) {
                    Uses(child);
                    return ToExpression(parameter->value);
                }
            const store::Object_s* row = find(component);
            component = row ? row->father : 0;
        }
        // Only variables without a father count here; one that lies in some other component is not
        // taken by mistake.
        for (const int child : db().Ids(DB_PARAMETER))
            if (const db_parameter_s* parameter = read<db_parameter_s>(child); parameter->name == name && !find(child)->father)
                return ToExpression(parameter->value);
        return {};
    }
    std::optional<expression::Value_t> Call(const std::string& function, std::span<const expression::Value_t> arguments) override {
        // With one argument fP asks the formula's own object, with a second one the object that
        // this refers to.
        if (function != "fP" || arguments.empty()) return {};
        return Property(arguments.size() > 1 ? FindReferred(arguments[1]) : id, expression::Text(arguments[0]));
    }

private:
    std::optional<expression::Value_t> Property(int object, const std::string& name) {
        const std::optional<expression::Value_t> value = AskProperty(object, name);
        if (value) Uses(object);
        return value;
    }
    // The own object is left out: in `used` it would make Apply find the formula it has just run
    // among its own users and return false.
    void Uses(int object) {
        if (used && object != id) addOnce(*used, object);
    }
    const int id;
    Ids_t* used;
};

// None: it speaks of something that isn't there any more. What it sets stays then.
std::optional<store::Value_t> valueOf(const db_equation_s& equation) {
    const std::string& text = equation.formula;
    const auto parsed = expression::Expression_c::Parse(text.starts_with("=") ? text.substr(1) : text);
    if (!parsed) return std::string();
    // No list of ids is passed, since `used` was gathered when the formula was set and only the
    // value is wanted here.
    Names_c names(equation.object, nullptr);
    std::string unknown;
    const expression::Value_t value = parsed->Evaluate(&names, &unknown);
    if (unknown.empty()) return toValue(value);
    logPrintf(1, "The formula \"%s\" speaks of \"%s\", which isn't there\n", text.c_str(), unknown.c_str());
    return {};
}

// The property of a formula gets its value. False: the object refuses it.
bool give(const db_equation_s& equation, const store::Value_t& value) {
    const std::unique_ptr<coCommonObject_c> handle(Model_i::Get()->GetObject(equation.object));
    if (!handle) return false;
    handle->SetSubObject(equation.subObject);
    PropertyValue_s property;
    // Reading first fills in the kind that the object expects for this property. Only the value is
    // replaced below, and the kind goes back as it came.
    if (!handle->GetProperty(equation.property, property)) return false;
    if (const auto* text = std::get_if<std::string>(&value)) {
        property.text = *text;
    } else {
        // Both numeric forms are filled, so either kind of property finds its value: 2.5 gives
        // number 2.5 and integer 3.
        const double number = std::holds_alternative<int32_t>(value) ? std::get<int32_t>(value) : std::get<double>(value);
        property.number = number;
        property.integer = int(std::lround(number));
    }
    if (equation.property == "proPROFILE" && !CheckProfile(property.text, FORM_ANY)) return false;
    return handle->SetProperty(equation.property, property) && handle->Modify();
}

}  // namespace

// The GUID is tried first; only when it finds nothing is the argument taken as a number.
int FindReferred(const expression::Value_t& object) {
    const int id = Model_i::Get()->GetObjectByGuid(expression::Text(object));
    return id ? id : int(expression::Number(object));
}

std::optional<expression::Value_t> AskProperty(int object, const std::string& name) {
    const std::unique_ptr<coCommonObject_c> handle(Model_i::Get()->GetObject(object));
    PropertyValue_s value;
    if (!handle || !handle->GetProperty(name, value)) return {};
    if (value.kind == 2) return value.text;
    return value.kind == 0 ? double(value.integer) : value.number;
}

bool CanParse(const std::string& text) {
    return expression::Expression_c::Parse(text.starts_with("=") ? text.substr(1) : text).has_value();
}

// Formulas calculate in doubles, so whole numbers are widened on their way in.
expression::Value_t ToExpression(const store::Value_t& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (const auto* whole = std::get_if<int32_t>(&value)) return double(*whole);
    return std::get<double>(value);
}

// Unlike valueOf, this doesn't tell the caller which names were unknown. `used` may be null;
// otherwise ids are added to what it already holds.
store::Value_t Evaluate(int id, const std::string& text, Ids_t* used) {
    const auto parsed = expression::Expression_c::Parse(text.starts_with("=") ? text.substr(1) : text);
    if (!parsed) return std::string();
    Names_c names(id, used);
    return toValue(parsed->Evaluate(&names));
}

// `waiting` grows while it is worked off. If formula 1 sets object 10, formula 2 reads 10 and sets
// 11, and formula 3 reads 11, then {1} becomes {2}, then {3}, then empty. Values given before a
// false return are not taken back here; that is left to the caller's save point.
bool Apply(std::set<int> waiting) {
    std::set<int> done;
    while (!waiting.empty()) {
        // One whose inputs no other waiting formula sets; when there is none, they go in a circle.
        int next = 0;
        for (const int id : waiting) {
            const db_equation_s* equation = read<db_equation_s>(id);
            // A formula that no longer exists counts as ready, so it leaves the set instead of
            // blocking it.
            const bool ready = !equation || std::ranges::none_of(waiting, [&](int other) {
                const db_equation_s* setter = other == id ? nullptr : read<db_equation_s>(other);
                return setter && has(equation->used, setter->object);
            });
            if (ready) {
                next = id;
                break;
            }
        }
        if (!next) return false;
        waiting.erase(next);
        done.insert(next);
        const db_equation_s* stored = read<db_equation_s>(next);
        if (!stored) continue;
        // A copy, because equation.object is still needed after the updates below have written to
        // the store.
        const db_equation_s equation = *stored;
        const std::optional<store::Value_t> value = valueOf(equation);
        // Without a value the object stays as it is, so the formulas that read it needn't run
        // either.
        if (!value) continue;
        if (const db_parameter_s* variable = read<db_parameter_s>(equation.object)) {
            db_parameter_s parameter = *variable;
            parameter.value = *value;
            db().Update(parameter);
        } else {
            give(equation, *value);
        }
        for (const int user : db().Referrers(equation.object, DB_EQUATION))
            if (const db_equation_s* other = read<db_equation_s>(user); has(other->used, equation.object)) {
                // Each formula runs at most once in a call; one that has run and would be needed
                // again ends it.
                if (done.contains(user)) return false;
                waiting.insert(user);
            }
    }
    return true;
}

}  // namespace objects

namespace {

int equationOf(int id, int sub, const std::string& property) {
    // Referrers also include formulas that merely read this object, hence the comparison with
    // `object` below.
    for (const int equation : find(id) ? db().Referrers(id, DB_EQUATION) : Ids_t()) {
        const db_equation_s* one = read<db_equation_s>(equation);
        if (one->object == id && one->subObject == sub && one->property == property) return equation;
    }
    return 0;
}

}  // namespace

bool ObjectAttributes_i::SetEquation(int id, int sub, const std::string& property, const std::string& text) {
    if (!find(id) || !CanParse(text) || productmodel::RefuseLocked(id)) return false;
    ChangeBracket bracket;
    db_equation_s equation;
    const int known = equationOf(id, sub, property);
    // Starting from the stored record keeps its identity, so that Update changes it instead of
    // adding a second formula for the same property.
    if (known) equation = *read<db_equation_s>(known);
    equation.object = id;
    equation.subObject = sub;
    equation.property = property;
    equation.formula = text.starts_with("=") ? text.substr(1) : text;
    // Evaluate only adds ids, so those of the former formula have to go first. Its value is
    // dropped here; valueOf calculates it again and also notices unknown names.
    equation.used.clear();
    Evaluate(id, equation.formula, &equation.used);
    store::SavePoint_c whole(db().Journal());
    if (known) db().Update(equation);
    const int stored = known ? known : db().Insert(equation, find(id)->father);
    const std::optional<store::Value_t> value = valueOf(equation);
    // A variable is written by Apply itself. Other objects are given the value here first, because
    // Apply doesn't report a refusal. If any step fails, the save point isn't kept.
    const bool isTaken = stored && value && (read<db_parameter_s>(id) || give(equation, *value)) && Apply({stored});
    if (isTaken) whole.Keep();
    return isTaken;
}

Value_t ObjectAttributes_i::EvaluateExpression(int id, const std::string& text, Ids_t* used) { return Evaluate(id, text, used); }

// Returns text that can be put into a formula and that Names_c resolves again: a variable's name,
// or a call of fP with the GUID. Without a GUID it is empty.
std::string ObjectAttributes_i::GetPropertyReferenceText(const std::string& name, int id) {
    if (name == "proVALUE") {  // variables go by their names
        if (const auto* parameter = read<db_parameter_s>(id)) return parameter->name;
        if (const auto* distance = read<db_distance_s>(id)) return distance->name;
    }
    const std::string guid = Model_i::Get()->GetGuidText(id);
    return guid.empty() ? std::string() : "fP(\"" + name + "\", \"ID" + guid + "\")";
}

}  // namespace model
