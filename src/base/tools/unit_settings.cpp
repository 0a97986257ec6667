#include "base/tools/unit_settings.h"

#include <memory>

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"

units::UnitSettings_c& untGetUnitSettings() {
    static const std::shared_ptr<units::UnitSettings_c> settings = units::CreateSettingsInstance(&optOptions_c::Get());
    return *settings;
}

std::string untFormatUnitValue(int quantity, double value, int precision) {
    return units::FormatUnitValue(untGetUnitSettings(), quantity, precision, value);
}

double untParseUnitValue(int quantity, std::string_view text) { return units::ParseUnitValue(untGetUnitSettings(), quantity, text); }

std::string untGetUnitLabel(int quantity) {
    const std::string key = quantity < 1 ? "" : units::GetLabel(untGetUnitSettings(), quantity);
    return key.empty() ? "" : kit_das_getstring(key.c_str());
}

const char* untUnitFormat(int decimals) {
    static DString_c format;
    return format.Format("%%.%df", decimals);
}

bool untBracket(DString_c* text) {
    if (text) *text = '[' + text->String() + ']';
    return text != nullptr;
}

bool untUnbracket(DString_c* text) {
    if (!text || text->IsEmpty()) return false;
    if (text->String().starts_with('[') && text->String().ends_with(']')) text->CutHead(1).CutTail(1);
    return true;
}

bool untListUnbracket(DString_c* text) {
    if (!text || text->IsEmpty()) return false;
    text->TrimLeft('[').TrimRight(']');
    return true;
}

untOptionListener_t untMakeUnitOptionListener1() {
    return [](const std::string& option, int value) { untGetUnitSettings().OnUnitOption(option, value); };
}
untOptionListener_t untMakeUnitOptionListener2() {
    return [](const std::string& option, int value) { untGetUnitSettings().OnDecimalsOption(option, value); };
}
