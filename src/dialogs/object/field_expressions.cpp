/*
 * Turns the text of a field into a number. A formula is parsed first, to check its names and to
 * settle its unit, and then evaluated by the model.
 */
#include "dialogs/object/field_expressions.h"

#include <cmath>

#include "base/tools/tool_dstring.h"
#include "base/tools/unit_settings.h"
#include "corpa/model/model.h"
#include "expression/expression.h"
#include "fundora/text.h"

double dia_text_to_double(const char* text) {
    if (!text) return 0;
    if (*text != '=') return tool_atof(text);
    const std::string formula(tools::Trimmed(text + 1));
    const auto parsed = expression::Expression_c::Parse(formula);
    if (!parsed) return std::nan("");
    // One call, "imp" or model constant sets the factor to 1 for the whole formula. With a unit
    // factor of 10, "=2+3" gives 50, but "=2+A" with a model constant A of 3 gives 5.
    bool isInMillimetres = !parsed->GetCalls().empty() || formula.find("imp") != formula.npos;  // feet and inches as such
    for (const std::string& name : parsed->GetNames())
        if (model::Value_t variable; model::Model_i::Get()->FindConstant(name, variable))
            isInMillimetres = true;
        else if (!expression::FindConstant(name))
            return std::nan("");

    constexpr int lengthQuantity = 10;
    const double factor = isInMillimetres ? 1 : units::GetConversionFactor(untGetUnitSettings(), lengthQuantity);
    const model::Value_t value = model::Model_i::Get()->EvaluateExpression(0, formula);
    if (const auto* whole = std::get_if<int32_t>(&value)) return *whole * factor;
    if (const auto* number = std::get_if<double>(&value)) return *number * factor;
    return tools::ReadNumber(std::get<std::string>(value)).value_or(std::nan(""));
}
