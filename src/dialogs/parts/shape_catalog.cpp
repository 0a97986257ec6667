// The catalog of the shapes that items can have. Opened from the button of an item's dialog, OK gives that the selected shape.

#include <algorithm>
#include <filesystem>
#include <functional>
#include <memory>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/replace_question.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/tool_scan.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_commands.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/parts/item_shapes.h"
#include "dialogs/questions/question.h"
#include "fundora/directory.h"
#include "fundora/text.h"

struct dia_shape_catalog_table_t {  // a row
    char Name[128], Solidity[32];
};

namespace {

constexpr const char *dialogName = "diaSelectShapeCatalogDialog", *tableName = "TableShapes", *filterField = "txtFldFilterString";

using Row_t = dia_shape_catalog_table_t;
// The empty entry closes the list.
constexpr da_field_t fields[] = {DA_FIELD(Row_t, "Name", Name), DA_FIELD(Row_t, "Solidity", Solidity), {}};

std::string textAbout(const char* key, const std::string& shape) {
    std::string text = diaGetLabelText(key);
    StdStringReplaceAll(text, "[SHAPE]", shape);
    return text;
}

void warn(const char* titleKey, const std::string& text) {
    diaQuestion_c question;
    question.SetTitle(titleKey);
    question.SetMessage(text.c_str());
    question.SetThirdText("warning");
    question.SetButton1("albl__OK", 1);
    question.Ask();
}

bool mayReplace(const std::string& shape) {
    diaQuestion_c question;
    question.SetTitle("albl_Replace_confirmation");
    question.SetMessage(textAbout("albl_Er_ShapeAlreadyExists", shape).c_str());
    question.SetThirdText("warning");
    question.SetButton1("albl__Overwrite", 1);
    question.SetButton2("albl__Cancel", 2);
    // Any answer other than the first button counts as a refusal.
    return question.Ask() == 1;
}

// Label keys for one direction of file exchange, used for the title of the file box and for the
// report afterwards.
struct Deed_s {
    const char *title, *succeeded, *failed;
};
constexpr Deed_s import = {"albl_Import_Shape", "albl_Import_shape_succeeded", "albl_Import_shape_failed_details"};
constexpr Deed_s exporting = {"albl_Export_Shape", "albl_Export_shape_succeeded", "albl_Export_shape_failed_details"};

bool report(const Deed_s& deed, bool isDone, const std::string& shape) {
    // Import leaves a prompt standing while it works, so it goes before either message. Success is
    // a passing message, failure a box with the details.
    msgClearPrompt();
    if (isDone)
        msgShowInfoRaw(textAbout(deed.succeeded, shape));
    else
        warn(deed.title, textAbout(deed.failed, shape));
    return isDone;
}

class diaShapeCatalog_ci : public diaCommonDialog_ci {
public:
    diaShapeCatalog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        if (!DisplayDirect()) return;
        // The filter has to be set before Fill reads it. No parent is known yet, so the first Fill
        // selects no row; HIGHLIGHT_CURRENT_SHAPE can do that once the name has arrived.
        diaFieldSetString(filterField, "*");
        Fill();
    }

    bool OnCommand(const DString_c& command) override {
        if (command == "FILTER_SHAPE_ITEMS") return Fill();
        if (command == "DELETE_ITEM") return Delete();
        if (command == "HIGHLIGHT_CURRENT_SHAPE") return Highlight();
        if (command == "DISPLAY_IMPORT_SHAPE_DIALOG") return ChooseFile(import, "IMPORT_SHAPE_FROM_FILE");
        // Export without a selected row ends here, before a file is asked for.
        if (command == "DISPLAY_EXPORT_SHAPE_DIALOG") return Selected().empty() ? false : ChooseFile(exporting, "EXPORT_SHAPE_TO_FILE");
        return diaCommonDialog_ci::OnCommand(command);
    }

    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command == "SET_PARENT_DIALOG_NAME") {
            parent = value;
            return true;
        }
        if (command == "IMPORT_SHAPE_FROM_FILE") return Import(value.String());
        if (command == "EXPORT_SHAPE_TO_FILE") return Export(value.String());
        return false;
    }

    bool Ok() override {
        const std::string shape = Selected();
        // With no row selected, or the parent closed in the meantime, OK simply closes without
        // giving a shape.
        if (shape.empty() || parent.IsEmpty() || !diaIsDialogDisplayed(parent.String())) return true;
        // Field names are looked up in the current dialog, so the parent has to be current while
        // its field and toggle are set.
        const diaCurrentDialogScope_c scope{parent};
        diaFieldSetString("shape", shape.c_str());
        diaEnableOnCB(nullptr, "shape", "shape_enable");
        return true;
    }

private:
    // An empty text means that no row is selected.
    static std::string Selected() {
        int key = 0, position = 1;
        Row_t row{};
        return diaTableGetSelectedRows(tableName, &key, &position, &row) ? row.Name : "";
    }

    bool Fill() {
        std::string filter;
        if (!diaFieldGetString(filterField, filter)) return false;
        // An emptied filter would match no names, so it becomes "*", in the field too.
        if (filter.empty()) diaFieldSetString(filterField, (filter = "*").c_str());
        std::vector<db_shape_s> shapes = diaGetShapes();
        std::erase_if(shapes, [&](const db_shape_s& shape) { return !tool_match_wildcard(filter.c_str(), shape.name.c_str(), 1); });
        std::ranges::sort(shapes, {}, &db_shape_s::name);
        diaTableDeleteAllRows(tableName);
        for (const db_shape_s& shape : shapes) {
            Row_t row{};
            tools::CopyUtf8(row.Name, shape.name);
            tools::CopyUtf8(row.Solidity, diaGetLabelText(shape.solid ? "albl_Solid" : "albl_NonSolid"));
            diaTableInsertRow(tableName, 0, 0, &row);
        }
        // The rows are new, so the selection has to be made again. Its result is ignored, because
        // the parent's shape may well be filtered out.
        Highlight();
        // False also tells that the filter leaves no shape.
        return !shapes.empty();
    }

    bool Highlight() {
        std::string shape;
        if (parent.IsEmpty() || !diaIsDialogDisplayed(parent.String())) return false;
        // The scope ends with this statement, so the parent is current only while its field is
        // read and the table calls below go to the dialog that was current before.
        if (const diaCurrentDialogScope_c scope{parent}; !scope || !diaFieldGetString("shape", shape)) return false;
        Row_t row{};
        // Positions count from 1, and the first one without a row ends the search.
        for (int position = 1; diaTableGetRowAt(tableName, position, &row); ++position)
            if (shape == row.Name) {
                // Clears the whole selection first, so that only the row found is selected.
                diaTableSelectRow(tableName, FNK_ALL, FNK_ALL_ROWS, 0, false);
                return diaTableSelectRow(tableName, 0, position, 0, true);
            }
        return false;
    }

    static bool ChooseFile(const Deed_s& deed, const char* command) {
        // The function handed to the file box captures nothing, so the command reaches it through
        // this static. Each call replaces the command of the one before.
        static const char* sent;
        sent = command;
        // Compares addresses, so callers must pass the constant itself; a copy of it would count
        // as export.
        const bool isImport = &deed == &import;
        // Only what can be read
        constexpr std::pair<const char*, const char*> kinds[] = {{"albl_Import_shape_files", "*.vgc;*.ifc;*.stp;*.step;*.igs;*.iges;*.dxf"},
                                                                 {"albl_Shape_catalog_files", "*.vgc"},
                                                                 {"albl_IFC_models", "*.ifc"},
                                                                 {"albl_Step_models", "*.stp;*.step"},
                                                                 {"albl_Iges_models", "*.igs;*.iges"},
                                                                 {"albl_Autocad_drawings", "*.dxf"},
                                                                 {"albl_All_files", "*.*"}};
        // Each kind adds its label with the patterns and then the patterns alone, as in "IFC
        // (*.ifc)|*.ifc|", and one more bar closes the list. Export offers only the entry for
        // *.vgc.
        std::string filter;
        for (const auto& [label, patterns] : kinds)
            if (isImport || std::string_view(patterns) == "*.vgc")
                filter += std::string(diaGetLabelText(label)) + " (" + patterns + ")|" + patterns + "|";
        diaFileSelection box;
        box.SetTitleKey(deed.title);
        box.SetFolder(sysSystemDirectories_c::GetModelDirectory().c_str());
        box.filter = (filter + "|").c_str();
        return !box.Show([](const char* path) {
            // The path goes back to the dialog as a command, which ends in Import or Export. No
            // path, or false from there, is passed to the box as a refusal.
            return path && *path && diaGetDialogManager()->SendCommandValue(dialogName, sent, path) ? 0 : FNK_ERROR_REFUSED;
        });
    }

    bool Import(const std::string& path) {
        // The shape is to be named after the file without folder and extension: "bolt.stp" gives
        // "bolt".
        std::string name = std::filesystem::path(path).stem().string();
        msgShowPrompt("prompt", "Importing_shape");
        // The first try doesn't allow replacing. Only if the name is taken is the user asked, and
        // a yes repeats the import with permission.
        diaShapeImport_e result = diaImportShape(path, false, name);
        if (result == SHAPE_EXISTS) {
            if (!mayReplace(name)) {
                // This way out doesn't pass through report, so the prompt has to be cleared here.
                msgClearPrompt();
                return false;
            }
            result = diaImportShape(path, true, name);
        }
        if (result == SHAPE_IMPORTED) {
            // The new shape is committed before the table is read again.
            models().CommitChanges();
            Fill();
        }
        return report(import, result == SHAPE_IMPORTED, name);
    }

    static bool Export(std::string path) {
        // The extension is added before the question, so that the user is asked about the file
        // that will really be written.
        if (!path.ends_with(".vgc")) path += ".vgc";
        // A declined replacement answers true, so the file box isn't told of a refusal and no
        // failure is reported.
        if (!diaMayReplaceFile(path, diaGetLabelText(exporting.title))) return true;
        const std::string shape = Selected();
        return report(exporting, diaExportShape(shape, path), shape);
    }

    bool Delete() {
        const std::string shape = Selected();
        if (shape.empty()) return false;
        // When the deletion is refused, the user is told that items have the shape, and the table
        // stays as it is.
        if (!diaDeleteShape(shape)) {
            warn("albl_Shape_catalog", textAbout("albl_Shape_has_items", shape));
            return false;
        }
        models().CommitChanges();
        Fill();
        return true;
    }

    // Name of the dialog that receives the shape and whose present shape is highlighted. Empty
    // until SET_PARENT_DIALOG_NAME arrives, and Ok and Highlight do nothing before that.
    DString_c parent;
};

int diaShapeCatalogDeleteItemCB() { return diaSend(dialogName, "DELETE_ITEM"); }

}  // namespace

DA_RECORD(dia_shape_catalog_table_t);
DA_DIALOG(diaSelectShapeCatalogDialog, fields);
DIA_FACTORY(diaShapeCatalog_ci);
// The callbacks only send a command to the dialog by its name. The texts must match those in
// OnCommand, as an unknown one falls through to the base class.
DA_CALLBACK_AS(diaFilterShapeCatalogItemsBCB, diaSends<"FILTER_SHAPE_ITEMS">);
DA_CALLBACK_AS(diaFilterShapeCatalogItemsActivBCB, diaSends<"FILTER_SHAPE_ITEMS">);
DA_CALLBACK(diaShapeCatalogDeleteItemCB);
DA_CALLBACK_AS(diaDisplayShapeCatalogImportDialogBCB, diaSends<"DISPLAY_IMPORT_SHAPE_DIALOG">);
DA_CALLBACK_AS(diaDisplayShapeCatalogExportDialogBCB, diaSends<"DISPLAY_EXPORT_SHAPE_DIALOG">);
