#pragma once

// The values of a property: a date, else a number, else a text; perhaps with a unit, or one of a fixed list.

#include <optional>
#include <string>
#include <vector>

#include "dialogs/controls/option_button.h"

bool IsDateProperty(const std::string& category, const std::string& property);
bool IsTaskDateProperty(const std::string& category, const std::string& property);
bool IsNumericProperty(const std::string& category, const std::string& property);  // dates are, too
bool IsTemplateAttribute(const std::string& property);
bool IsNumericTemplateAttribute(const std::string& name);

// Rules hold their values as the user sees them; files and expressions in the units of the model. What is no number stays as it is.
class PropertyValueConverter {
public:
    PropertyValueConverter(const std::string& category, const std::string& property);

    std::vector<std::string> Split(const std::string& list, bool removeQuotes) const;  // 8 1/4" is one length
    std::string ToStored(const std::string& shown) const;                              // one value
    std::string ToShown(const std::string& stored) const;                              // also seconds as a date
    bool HasUnit() const { return quantity != 0 || isProfileInInches; }
    std::optional<double> Tolerance() const;  // within which lengths, areas, volumes and weights are equal

private:
    std::string Format(int direction, const std::string& value) const;
    bool IsInModelUnit() const;  // then a number keeps all its digits

    int quantity = 0;
    bool isDate, isProfileInInches;
};
std::optional<double> GetPropertyTolerance(const std::string& category, const std::string& property);

// A rule holds the name of an option, the model its value. None: any value may be typed.
using diaValueOptions_t = std::vector<diaOptionButton_ci>;
std::optional<diaValueOptions_t> GetValueOptions(const std::string& category, const std::string& property);
bool IsOwnAttribute(const std::string& property);  // of the user's; its values may be typed although it has options
bool HasEmptyOption(const std::string& category,
                    const std::string& property);  // an own one: objects without a value differ from those with 0
bool GetValueOptionText(const diaValueOptions_t&, const std::string& value, std::string& name);  // false leaves the name
std::string ValueLabelToStoredValue(const diaValueOptions_t&, const std::string& name);          // other texts stay

// "loadm_lineload" and its label; other texts stay.
std::string LoadTypeLabelToName(const std::string&);
std::string LoadTypeNameToLabel(const std::string&);
