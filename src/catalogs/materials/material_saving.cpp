#include "catalogs/materials/material_saving.h"

#include "base/messages/message_dialogs.h"
#include "catalogs/materials/material_common.h"
#include "catalogs/own_files.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/directory.h"
#include "fundora/file.h"

std::string diaMaterialCatalogPath() { return tool_create_full_filename(sysSystemDirectories_c::GetModelDirectory(), "matdb.bin"); }

void diaReportMaterialSaveError(int result) {
    if (result == 2) msgShowMessageDialog("info", "material_database_save_failed");
    if (result == 1) msgShowMessage1Dialog("info", "MDB_rename_failed", '"' + diaMaterialCatalogPath() + '"', msgWarning);
}

namespace {

class diaMaterialSaveConfirmation_ci : public diaCommonDialog_ci {  // asks when the editor is closed after changes
public:
    diaMaterialSaveConfirmation_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        DisplayDirect();
    }
    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command != "SET_PARENT_DIALOG_NAME") return false;
        editor = value;
        return true;
    }
    bool OnCommand(const DString_c& command) override {
        if (command != "SAVE_MATERIAL_DATABASE" || !diaMaterials()) return false;
        const int result = diaMaterials()->SaveDatabase(diaMaterialCatalogPath());
        diaReportMaterialSaveError(result);
        if (result == 0) catalogNoteOwnFiles();
        // The editor goes back to the state that was last begun: now the saved one.
        if (result != 0 || !diaMaterials()->BeginMaterialEditing()) return false;
        diaCloseDialogByName(editor);
        return true;
    }

private:
    DString_c editor;
};

}  // namespace

DIA_FACTORY(diaMaterialSaveConfirmation_ci);
