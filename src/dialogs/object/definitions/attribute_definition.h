#pragma once

// Definitions of user-defined attributes: the one that the model has, and those that definition files declare.

#include <string>
#include <vector>

struct diaObjectAttributeDifference_s {
    std::string property, reference, other;
};

struct diaObjectDBAttribute_c {
    std::string name, label;
    std::string objectType;  // the object dialog that declared it; empty in the model's
    int valueType = -1;      // 0 integer 1 float 2 string
    int fieldType = 0;       // its unit kind
    int tag = 0, hidden = 0;
    int defaultInteger = 0;
    double defaultFloat = 0;
    std::string defaultString;
    bool numbering = false, unique = false;
    std::vector<int> integerOptions;
    std::vector<double> floatOptions;
    std::vector<std::string> stringOptions, optionLabels;

    bool IsSameDefinition(const diaObjectDBAttribute_c&) const;  // whatever their labels and the order of their options
    bool GetDifferences(const diaObjectDBAttribute_c& other, std::vector<diaObjectAttributeDifference_s>&) const;  // appends; true: none
    int GetDialogFieldType() const;  // in which a dialog shows it: a menu when it has options

    // Objects store the number of an option. So each text gets the one that it has in the other definition, wherever it stands now, and a
    // new text one that is free there. A text in place of one that is gone is its translation, unless the lists are of different models.
    void TakeOptionNumbersOf(const diaObjectDBAttribute_c& other, bool mayBeTranslated = true);
};

struct diaObjectUIAttribute_c : diaObjectDBAttribute_c {
    int dialogFieldType = -1;
    std::string source;  // the shared tab page that declared it

    int GetDefinitionHash() const;  // stands in the users' files
};

// The flag means nothing there.
bool diaAttributeHasNoNumbering(const std::string& objectType, const std::string& name);
bool diaAttributeHasNoUniqueness(const std::string& objectType);
