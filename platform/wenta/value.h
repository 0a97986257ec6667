#pragma once

// A value of the template engine. For its own sources.

#include <string>
#include <variant>

#include "wenta/interfaces.h"

namespace Wenta {

class Value_c final : public DtValue {
public:
    using Held_t = std::variant<std::monostate, int, double, std::string>;  // its index is the type that callers see
    Value_c() = default;
    Value_c(Held_t value) : value(std::move(value)) {}

    void SetText(const char* text) override { value = std::string(text ? text : ""); }
    void SetDouble(double number) override { value = number; }
    void SetInt(int number) override { value = number; }
    int GetType() override { return static_cast<int>(value.index()); }
    int GetText(const char** text) override;
    int GetDouble(double* number) override;
    int GetInt(int* number) override;
    void Clear() override { value = {}; }

    Held_t value;

private:
    std::string shown;  // what GetText last made from a number
};

double LeadingNumber(const std::string&);  // 0 without one
std::string TextOf(const Value_c::Held_t&);
double NumberOf(const Value_c::Held_t&);

}  // namespace Wenta
