/*
 * Keeps formulas as text and answers which variables they speak of. A parameter carries its
 * formula in its own record; for anything else an equation row refers to the object and is told
 * apart by property and sub-object. SetFormula first checks the text and its names, then writes
 * inside a save point that is kept only once the changed definition has passed its own check.
 * GetFormula and the writing go by the same lookup, so both mean the same row.
 */
#include "corpa/model/formulas.h"

#include <algorithm>

#include "corpa/model/component_variables.h"
#include "corpa/model/model.h"
#include "corpa/records/component.h"
#include "corpa/store/store.h"
#include "expression/expression.h"

namespace model {

namespace {

store::Store_c& db() { return store::Db(); }

// 0 if there is none. Object, property and sub-object must all agree, as one object may have an
// equation for each of its properties.
int equationOf(int object, const std::string& property, int sub) {
    for (const int id : db().Referrers(object, DB_EQUATION))
        if (const auto* equation = db().Get<db_equation_s>(id);
            equation && equation->object == object && equation->property == property && equation->subObject == sub)
            return id;
    return 0;
}

// A parameter has one formula only, so `property` and `sub` have no say there and an empty text is
// simply stored.
bool keepFormula(int component, int object, const std::string& property, const std::string& formula, int sub) {
    if (const auto* parameter = db().Get<db_parameter_s>(object)) {
        db_parameter_s changed = *parameter;
        changed.formula = formula;
        return db().Update(changed);
    }
    const int present = equationOf(object, property, sub);
    // Taking away what was never there counts as success.
    if (formula.empty()) return !present || db().Erase(present);
    db_equation_s equation;
    // Starting from the stored row keeps its number, so that Update changes it and no second
    // equation for the same property comes up.
    if (present) equation = *db().Get<db_equation_s>(present);
    equation.object = object;
    equation.subObject = sub;
    equation.property = property;
    equation.formula = formula;
    if (!(present ? db().Update(equation) : db().Insert(equation, component) != 0)) return false;
    // A distance is content with the stored formula. For all else the result must also be taken by
    // the property, or the caller gives up the whole change.
    return db().Get<db_distance_s>(object) || ApplyFormula(component, equation);
}

std::string formulaIn(const store::Object_s& row) {
    if (const auto* parameter = dynamic_cast<const db_parameter_s*>(row.record.get())) return parameter->formula;
    const auto* equation = dynamic_cast<const db_equation_s*>(row.record.get());
    return equation ? equation->formula : "";
}

// The search in the text spares most formulas the parsing, but proves nothing: "H" is found in
// "HW*2", whose only name is HW. A formula that can't be read speaks of no name.
bool speaksOf(const std::string& formula, const std::string& name) {
    if (formula.find(name) == formula.npos) return false;
    const auto parsed = expression::Expression_c::Parse(formula);
    return parsed && std::ranges::count(parsed->GetNames(), name);
}

bool hasVariable(const store::Store_c& database, int component, const std::string& name) {
    return std::ranges::any_of(component ? database.Children(component) : Ids_t(), [&](int id) {
        const auto* parameter = database.Get<db_parameter_s>(id);
        const auto* distance = database.Get<db_distance_s>(id);
        return (parameter && parameter->name == name) || (distance && distance->name == name);
    });
}

}  // namespace

std::string GetFormula(int object, const std::string& property, int sub) {
    if (const auto* parameter = db().Get<db_parameter_s>(object)) return parameter->formula;
    const int equation = equationOf(object, property, sub);
    return equation ? db().Get<db_equation_s>(equation)->formula : std::string();
}

bool SetFormula(int component, int object, const std::string& property, const std::string& formula, std::string& fault, int sub) {
    fault.clear();
    if (!formula.empty()) {
        const std::string own = Model_i::Get()->GetGuidText(object);
        // A formula with the object's own GUID in it would depend on its own result.
        if (own.empty() || formula.find(own) != formula.npos) {
            fault = formula;
            return false;
        }
        const auto parsed = expression::Expression_c::Parse(formula, &fault);
        if (!parsed) return false;
        Model_i& model = *Model_i::Get();
        for (const std::string& name : parsed->GetNames())
            if (store::Value_t value;
                !model.HasParameter(component, name) && !model.FindConstant(name, value) && !expression::FindConstant(name)) {
                fault = name;
                return false;
            }
        for (const std::string& function : parsed->GetCalls())
            if (function != "fP" && function != "fContPro") {
                fault = function + "()";
                return false;
            }
    }
    const bool isVariable = db().Get<db_parameter_s>(object) || db().Get<db_distance_s>(object);
    // An empty formula doesn't go this way: it passes on to keepFormula, which erases the
    // equation.
    if (!component && !isVariable && !formula.empty()) return Model_i::Get()->SetEquation(object, sub, property, formula);
    store::SavePoint_c whole(db().Journal());
    // The check comes after the writing because it needs the new formula in place. Leaving here
    // without Keep gives up both.
    if (!keepFormula(component, object, property, formula, sub) || Model_i::Get()->CheckDefinition(component, fault)) return false;
    whole.Keep();
    return true;
}

bool IsUsedInFormulas(int component, const std::string& name) {
    if (component) return std::ranges::any_of(db().Children(component), [&](int id) { return speaksOf(formulaIn(*db().Find(id)), name); });
    // A formula whose father has a variable of the same name means that one, not the model's, and
    // doesn't count.
    for (const int number : {store::DB_MODEL, store::DB_LIBRARY})
        for (const int type : {DB_PARAMETER, DB_EQUATION})
            for (const int id : store::Db(number).Ids(type))
                if (const store::Object_s& row = *store::Db(number).Find(id);
                    speaksOf(formulaIn(row), name) && !hasVariable(store::Db(number), row.father, name))
                    return true;
    return false;
}

}  // namespace model
