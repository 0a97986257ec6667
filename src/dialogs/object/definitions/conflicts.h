#pragma once

// Attributes that definition files declare in another way than the open model does. The model's definition holds until the user accepts
// another one.

#include <unordered_map>

#include "ambra/store.h"
#include "dialogs/object/definitions/attribute_definition.h"

struct diaObjectAttributeVariant_s {
    diaObjectUIAttribute_c definition;     // as it was first declared
    std::vector<std::string> objectTypes;  // that declare it so
};

struct diaObjectAttributeConflict_c {  // all that is known of one name
    diaObjectDBAttribute_c reference;
    std::vector<std::string> agreeing;  // object types
    std::vector<diaObjectAttributeVariant_s> variants;
};

class diaObjectDialogConflicts_c {
public:
    // One that the model doesn't know becomes its definition. 1: the dialog needs another than the declared one, as it disagrees or numbers
    // its options in another way. What holds is told, with the declaration's own flags where these mean nothing.
    int AddDeclaration(const diaObjectUIAttribute_c&, diaObjectDBAttribute_c& holding);
    bool FindDeclaredDefinition(const std::string& name, const std::string& objectType, diaObjectUIAttribute_c&);  // among the variants
    // False: nothing has changed. Options that objects of the model have stay in it, even where the variant lacks them.
    bool AcceptVariant(const std::string& name, const std::string& objectType);

    static bool ApplyDefinition(const diaObjectUIAttribute_c&);  // to the model and all object dialogs
    static bool ApplyModelDefinition(const std::string& name);   // to the object dialogs

    const std::vector<diaObjectAttributeConflict_c>& Conflicts() const { return conflicts; }  // as they were first declared
    std::vector<std::string> GetUndeclaredNames() const;  // the model has them, perhaps from another office, and no dialog shows them

private:
    diaObjectAttributeVariant_s* FindVariant(const std::string& name, const std::string& objectType);

    std::vector<diaObjectAttributeConflict_c> conflicts;
    std::unordered_map<std::string, size_t> byName;
};

// They are collected while a model is open. These answer 1.
int diaCreateObjectDialogConflicts();
int diaDeleteObjectDialogConflicts();
int diaClearObjectDialogConflicts();  // 0 without a model
diaObjectDialogConflicts_c* diaGetObjectDialogConflicts();

bool diaAttributeDefinitionChangedCB(const std::string& name, environment::ObjectOperation_e);  // for the store, when others change it

// --- Differences that the user does not want to see again

bool diaIsAttributeDifferenceHidden(const std::string& name, const std::string& objectType);
bool diaHideAttributeDifference(const diaObjectUIAttribute_c&);  // true
bool diaUnhideAttributeDifference(const std::string& name, const std::string& objectType);

// Each as "name/object type/fingerprint". One whose declaration has changed since shows again.
std::vector<std::string> diaGetHiddenAttributeDifferences();
void diaSetHiddenAttributeDifferences(const std::vector<std::string>&);
