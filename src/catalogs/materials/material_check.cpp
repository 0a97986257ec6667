#include "catalogs/materials/material_check.h"

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/object/connections/catalog_fields.h"
#include "fundora/log.h"
#include "indexa/catalogs.h"
#include "indexa/materials.h"

int diaCheckMaterialField(const char* dialog, const char* field, const char* toggle) {
    mdbMaterialManager_i* materials = catalogs::MaterialCatalog_i::Get()->GetMaterialManager();
    if (!materials || !dialog || !field || !toggle) return 8;
    std::string typed, name;
    if (!diaFieldGetString(field, typed) || !materials->FindMaterialName(typed, name)) {
        logPrintf(1, "Material name specified not found in the database!\n");
        msgShowByMode("info", "material_not_found_in_database", msgPromptAndBell);
        return 8;
    }
    diaFieldSetString(field, name.c_str());
    diaEnableOnCB(nullptr, field, toggle);
    return 0;
}
DA_CALLBACK_AS(diaCheckIfMaterialExistsECB, diaCheckMaterialField);

int diaSelectMaterialForFieldCB(const char* dialog, const char* field, const char* checkBox) {  // of what is typed; the button is another
    if (!diaFieldText(field).empty()) diaCheckMaterialField(dialog, field, checkBox);           // empty: the component's own
    return 0;
}
