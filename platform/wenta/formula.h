#pragma once

// Formulas of template fields. For the engine's own sources.
//
// Names (letters, digits, '_' and '.'; others as [name with blanks]), numbers, "texts"; + - * /, & joins texts, == != < <= > >=, and or
// not, if c then a else b, functions. What has no value is empty: arithmetic with it is empty, in a sum it counts as 0.

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "wenta/value.h"

namespace Wenta {

using Held_t = Value_c::Held_t;

bool IsTrue(const Held_t&);
bool Less(const Held_t&, const Held_t&);  // numbers by value, texts as a person would sort them

struct Node_s;

class Names_i {  // what a formula speaks of
public:
    virtual ~Names_i() = default;
    virtual Held_t Get(const std::string& name) = 0;
    // Asks `each` once for every row that sum, min and their like run over when their argument begins with this name.
    virtual void ForEachRow(const std::string& name, const std::function<void(Names_i& row)>& each) = 0;
    virtual bool AreRows(const std::string& name) = 0;  // it begins with the name of rows: all of them count, else those that have a value
    virtual Held_t Copy(const std::string& field) = 0;  // the value of another field of the row
};

class Formula_c {
public:
    Formula_c() = default;
    static std::optional<Formula_c> Parse(const std::string& text, std::string& error);
    Held_t Evaluate(Names_i&) const;
    bool IsEmpty() const { return !root; }
    bool IsName() const;  // nothing but a name: its value is shown as it comes

private:
    std::shared_ptr<const Node_s> root;
};

}  // namespace Wenta
