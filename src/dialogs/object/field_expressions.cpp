#include "dialogs/object/field_expressions.h"

#include "base/tools/tool_dstring.h"
#include "corpa/model/model.h"
#include "fundora/text.h"

double dia_text_to_double(const char* text) {
    if (!text) return 0;
    if (*text != '=') return tool_atof(text);
    const model::Value_t value = model::Model_i::Get()->EvaluateExpression(0, std::string(tools::Trimmed(text + 1)));
    if (const auto whole = std::get_if<int32_t>(&value)) return *whole;
    if (const auto number = std::get_if<double>(&value)) return *number;
    return tools::ReadNumber(std::get<std::string>(value)).value_or(0);
}
