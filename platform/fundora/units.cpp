#include "fundora/units.h"

#include <array>
#include <cmath>
#include <numbers>
#include <span>
#include <unordered_map>

#include "fundora/common.h"
#include "fundora/conversion.h"
#include "fundora/date.h"
#include "fundora/text.h"
#include "fundora/unit_table.h"
#include "os/text.h"

namespace {

using std::numbers::pi;
constexpr double inch = 25.4, foot = 12 * inch;          // mm
constexpr double gravity = 9.80665, pound = 0.45359237;  // N for each kg, kg

struct Unit_s {
    int quantity;
    const char* label;
    const char* names;  // separated by '|'
    double factor;
};
constexpr Unit_s unitTable[] = {
#include "fundora/units.inc"
};

struct Option_s {
    const char* name;
    int quantity, place, decimals;
};
constexpr Option_s optionTable[] = {
#include "fundora/unit_options.inc"
};

// The quantity whose list of units this one shares
int listOf(int quantity) {
    switch (quantity) {
        case 6:
        case 7: return 5;
        case 11:
        case 12:
        case 13:
        case 14:
        case 16: return 10;
        case 21: return 20;
        case 23: return 22;
        case 31:
        case 32: return 30;
        case 41: return 40;
        case 101: return 100;
        case 103: return 102;
        case 111: return 110;
        case 121: return 120;
        case 123:
        case 124: return 122;
        case 201: return 200;
        case 301: return 300;
        default: return quantity;
    }
}

std::span<const Unit_s> unitsOf(int quantity) {
    const auto found = std::ranges::equal_range(unitTable, listOf(quantity), {}, &Unit_s::quantity);
    return {found.begin(), found.end()};
}

const Unit_s* unitOf(int unitCode) {
    const auto units = unitsOf(unitCode / 100);
    const int place = unitCode % 100;
    return unitCode >= 0 && place < static_cast<int>(units.size()) ? &units[place] : nullptr;
}

bool isFractionalLength(int unitCode) { return listOf(unitCode / 100) == 10 && (unitCode % 100 == 5 || unitCode % 100 == 6); }

bool hasName(const Unit_s& unit, std::string_view name) {
    for (std::string_view names = unit.names; !names.empty();) {
        const std::string_view one = names.substr(0, names.find('|'));
        if (os::CompareNoCase(one, name) == 0) return true;
        names.remove_prefix(std::min(one.size() + 1, names.size()));
    }
    return false;
}

class Settings_c final : public units::UnitSettings_c {
public:
    explicit Settings_c(common::Option_i* options) : options(options) {
        for (const Option_s& row : optionTable) chosen[row.quantity] = {row.quantity * 100 + row.place, row.decimals, row.decimals};
        if (!options) return;
        for (const Option_s& row : optionTable)
            for (const bool decimals : {false, true})
                if (const std::string name = OptionName(row, decimals); options->IsIntegerDefined(name))
                    decimals ? OnDecimalsOption(name, options->GetInt(name)) : OnUnitOption(name, options->GetInt(name));
    }

    void OnUnitOption(const std::string& option, int value) override {
        const Option_s* row = FindOption(option, false);
        if (row && value / 100 == row->quantity && (unitOf(value) || unitsOf(row->quantity).empty())) chosen[row->quantity].unit = value;
    }
    void OnDecimalsOption(const std::string& option, int value) override {
        if (const Option_s* row = FindOption(option, true)) chosen[row->quantity].decimals = value >= 0 && value <= 16 ? value : 6;
    }
    int GetUnit(int quantity) const override {
        const auto found = chosen.find(quantity);
        return found == chosen.end() ? quantity * 100 : found->second.unit;
    }
    int GetDecimals(int quantity) const override {
        const auto found = chosen.find(quantity);
        return found != chosen.end() ? found->second.decimals : quantity == -2 ? 0 : 6;  // -2: whole numbers
    }
    bool IsImperialInput(int quantity) const override { return isFractionalLength(GetUnit(quantity)); }
    bool IsImperialOutput(int quantity) const override { return isFractionalLength(GetUnit(quantity)); }

    common::Option_i* const options;

private:
    struct Choice_s {
        int unit, decimals, usualDecimals;
    };

    static std::string OptionName(const Option_s& row, bool decimals) {
        std::string name = row.name;
        if (decimals && row.quantity == 310) name = "INPUT_THERMALDILATCOEF";  // two that are spelled shorter
        if (decimals && row.quantity == 21) name = "OUTPUT_REINFORCEMAREA";
        return (decimals ? "QZ_UNITDECIMALS_" : "QZ_UNIT_") + name;
    }
    static const Option_s* FindOption(const std::string& option, bool decimals) {
        const auto found = std::ranges::find_if(optionTable, [&](const Option_s& row) { return OptionName(row, decimals) == option; });
        return found == std::end(optionTable) ? nullptr : found;
    }

    std::unordered_map<int, Choice_s> chosen;
};

// As the table has it: labels beside the fields show "N/mm²" and "kN·m".
std::string plainName(std::string_view shown, std::string_view product) {
    std::string name(shown);
    for (const auto& [sign, plain] :
         {std::pair<std::string_view, std::string_view>{"²", "2"}, {"³", "3"}, {"⁴", "4"}, {"⁶", "6"}, {"·", product}})
        if (const size_t at = name.find(sign); at != std::string::npos) name.replace(at, sign.size(), plain);
    return name;
}

// Where the number at the beginning ends: units have digits of their own, as in "25 N/mm2".
size_t endOfNumber(std::string_view text) {
    constexpr const char* digits = "0123456789";
    const size_t end = std::min(text.find_first_not_of("0123456789.,", text.starts_with('-') || text.starts_with('+')), text.size());
    if (end == text.size() || (text[end] != 'e' && text[end] != 'E')) return end;
    const size_t exponent = text.find_first_not_of("+-", end + 1);
    if (exponent > end + 2 || text.find_first_of(digits, exponent) != exponent) return end;  // also when nothing follows
    return std::min(text.find_first_not_of(digits, exponent), text.size());
}

std::string fixed(double value, int decimals) {
    std::string text = tools::FormatText("%.*f", decimals, value);
    if (text.starts_with('-') && text.find_first_of("123456789") == std::string::npos) text.erase(0, 1);  // no "-0.00"
    return text;
}

std::string imperialText(int unitCode, double mm) {
    const bool onlyInches = conversion::get_use_only_inches();
    conversion::set_use_only_inches(unitCode % 100 == 6 || onlyInches);
    std::string text = conversion::create_value_text(1, mm, conversion::get_max_fractions(), true);
    conversion::set_use_only_inches(onlyInches);
    return text;
}

// Dates are quantities, too: 401 without, 402 with time, 403 with seconds.
bool isDate(int quantity) { return quantity >= 401 && quantity <= 403; }
std::pair<bool, bool> imperialDates(const units::UnitSettings_c& settings) {
    const auto* own = dynamic_cast<const Settings_c*>(&settings);
    common::Option_i* const options = own ? own->options : nullptr;
    return {options && options->IsImperialDate(), options && options->IsImperialTime()};
}

}  // namespace

std::shared_ptr<units::UnitSettings_c> units::CreateSettingsInstance(common::Option_i* options) {
    return std::make_shared<Settings_c>(options);
}

std::string units::GetLabel(const UnitSettings_c& settings, int quantity) {
    const Unit_s* unit = quantity < 1 ? nullptr : unitOf(settings.GetUnit(quantity));
    return unit ? std::string("albl_Units_") + unit->label : "";
}

double units::GetConversionFactor(const UnitSettings_c& settings, int quantity) {
    if (isFractionalLength(settings.GetUnit(quantity))) return inch;  // so a number without marks counts
    const Unit_s* unit = unitOf(settings.GetUnit(quantity));
    return unit ? unit->factor : 1;
}

std::string units::FormatUnitValue(const UnitSettings_c& settings, int quantity, int precision, double internal) {
    if (isDate(quantity)) {
        const auto [date, time] = imperialDates(settings);
        return tools::get_date_time_string_ex(std::llround(internal), {quantity > 401, quantity == 403, date, time});
    }
    if (isFractionalLength(settings.GetUnit(quantity))) return imperialText(settings.GetUnit(quantity), internal);
    std::string text = ConvertDoubleValueToString(settings, quantity, internal);
    if (precision == 1 && text.find('.') != std::string::npos) {
        text.erase(text.find_last_not_of('0') + 1);
        if (text.ends_with('.')) text.pop_back();
    }
    return text;
}

double units::ParseUnitValue(const UnitSettings_c& settings, int quantity, std::string_view shown) {
    if (isDate(quantity)) {
        const auto [date, time] = imperialDates(settings);
        return static_cast<double>(tools::parse_date_string(shown, date, time));
    }
    const int unit = settings.GetUnit(quantity);
    const bool marked = shown.find_first_of("'\"") != std::string_view::npos;
    if (!isFractionalLength(unit) && !(marked && listOf(quantity) == 10)) return DefaultParseMetricValue(settings, shown, quantity);
    const bool imperial = conversion::get_use_imperial_units_input();
    conversion::set_use_imperial_units_input(true);  // fields that show inches take them without a mark, too
    const auto length = conversion::ParseLength(shown);
    conversion::set_use_imperial_units_input(imperial);
    return length.value_or(0);
}

std::string units::ConvertDoubleValueToString(const UnitSettings_c& settings, int quantity, double internal) {
    return fixed(internal / GetConversionFactor(settings, quantity), settings.GetDecimals(quantity));
}

double units::DefaultParseMetricValue(const UnitSettings_c& settings, std::string_view shown, int quantity) {
    return ParseMetricValue(settings, shown, quantity).value_or(0);
}

std::optional<double> units::ParseMetricValue(const UnitSettings_c& settings, std::string_view shown, int quantity) {
    std::string text(tools::Trimmed(shown));
    double factor = GetConversionFactor(settings, quantity);
    if (const size_t name = endOfNumber(text); name < text.size()) {  // "12.5 kN"
        const auto unitName = tools::Trimmed(std::string_view(text).substr(name));
        const auto units = unitsOf(quantity);
        const std::string metric = plainName(unitName, ""), imperial = plainName(unitName, "-");
        const auto named =
            std::ranges::find_if(units, [&](const Unit_s& unit) { return hasName(unit, metric) || hasName(unit, imperial); });
        if (named == units.end()) return std::nullopt;
        factor = named->factor;
        text.resize(name);
    }
    if (const size_t comma = text.find(','); comma != std::string::npos && text.find('.') == std::string::npos) text[comma] = '.';
    const auto number = tools::ReadNumber(text);
    return number ? std::optional(*number * factor) : std::nullopt;
}

double units::FactorByName(int quantity, std::string_view name) {
    for (const Unit_s& unit : unitsOf(quantity))
        if (hasName(unit, name)) return unit.factor;
    return 0;
}
