#pragma once

// The second and third column of a rule: the properties that a category offers, and the conditions that suit a property.

#include "groups/rules/categories.h"

inline constexpr const char *diaSeparatorName = "NO_PROPERTY", *diaSeparatorLabel = "================";

// Appends the properties of the model, a separator and the user-defined attributes. False: the model has no such type.
bool BuildPropertyList(const std::string& category, diaProperties_t&);
std::span<const char* const> GetTemplateAttributeNames();  // those that are offered; any other may be typed

void OrderPropertiesByLabel(diaProperties_t&, std::span<const char* const> labelKeys);  // drops the others
void AppendSeparatorProperty(diaProperties_t&);
void MakeAttributeLabelsUnique(const diaProperties_t& own, diaProperties_t& attributes);  // "Comment (NOTE_1)", "#1-Name"

diaProperties_t ListConditions(const std::string& category, const std::string& property);  // for a date, a number or a text
bool IsKnownCondition(std::string_view code);
bool IsOrderingCondition(std::string_view code);
