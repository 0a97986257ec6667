#include "corpa/model/formulas.h"

#include <algorithm>

#include "corpa/model/model.h"
#include "corpa/records/component.h"
#include "corpa/store/store.h"
#include "expression/expression.h"

namespace model {

namespace {

store::Store_c& db() { return store::Db(); }

int equationOf(int object, const std::string& property) {
    for (const int id : db().Referrers(object, DB_EQUATION))
        if (const auto* equation = db().Get<db_equation_s>(id); equation && equation->object == object && equation->property == property)
            return id;
    return 0;
}

bool keepFormula(int component, int object, const std::string& property, const std::string& formula) {
    if (const auto* parameter = db().Get<db_parameter_s>(object)) {
        db_parameter_s changed = *parameter;
        changed.formula = formula;
        return db().Update(changed);
    }
    const int present = equationOf(object, property);
    if (formula.empty()) return !present || db().Erase(present);
    db_equation_s equation;
    if (present) equation = *db().Get<db_equation_s>(present);
    equation.object = object;
    equation.property = property;
    equation.formula = formula;
    return present ? db().Update(equation) : db().Insert(equation, component) != 0;
}

}  // namespace

std::string GetFormula(int object, const std::string& property) {
    if (const auto* parameter = db().Get<db_parameter_s>(object)) return parameter->formula;
    const int equation = equationOf(object, property);
    return equation ? db().Get<db_equation_s>(equation)->formula : std::string();
}

bool SetFormula(int component, int object, const std::string& property, const std::string& formula, std::string& fault) {
    fault.clear();
    if (!formula.empty()) {
        const auto parsed = expression::Expression_c::Parse(formula, &fault);
        if (!parsed) return false;
        Model_i& model = *Model_i::Get();
        for (const std::string& name : parsed->GetNames())
            if (store::Value_t value;
                !model.HasParameter(component, name) && !model.FindConstant(name, value) && !expression::FindConstant(name))
                return fault = name, false;
    }
    const int mark = db().Journal().Mark();
    if (!keepFormula(component, object, property, formula) || Model_i::Get()->CheckDefinition(component, fault)) {
        db().Journal().RollbackTo(mark);
        return false;
    }
    db().Journal().Release(mark);
    return true;
}

}  // namespace model
