#pragma once

// Formulas that give properties of objects their values.

#include <optional>
#include <set>
#include <string>

#include "corpa/records/object.h"
#include "corpa/store/record.h"
#include "expression/expression.h"

namespace model::objects {

expression::Value_t ToExpression(const store::Value_t&);

// fP("proPROFILE", "ID…") asks a property of an object; other names are variables of the component around it, then of the model.
store::Value_t Evaluate(int id, const std::string& text, Ids_t* used);
std::optional<expression::Value_t> AskProperty(int object, const std::string& name);
int FindReferred(const expression::Value_t& object);  // by its GUID or number; 0 none
bool CanParse(const std::string& text);

// Gives the objects of these formulas their new values, and those that depend on them in turn. False: they depend on each other.
bool Apply(std::set<int> equations);

}  // namespace model::objects
