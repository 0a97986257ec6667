// The dialog in which a representation is edited, applied, saved and loaded.

#include <algorithm>
#include <filesystem>

#include "analysis/manager/analysis_results.h"
#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/questions.h"
#include "dialogs/views/view_dialogs.h"
#include "fundora/text.h"
#include "groups/applied_representation.h"
#include "groups/object_group_dialog.h"
#include "groups/object_group_kinds.h"
#include "groups/representation/color_by_dialogs.h"
#include "groups/representation/representation_files.h"
#include "groups/representation/representation_table.h"
#include "plana/drawings.h"
#include "view/libio/draw_views.h"
#include "view/space/view_state.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"

struct dia_object_representation_t {
    char get_menu[81] = "standard", saveas_file[81] = "standard";
};

namespace {

using Row = dia_object_representation_table_t;
using Table = diaRepresentationTableControl_ci;

// The number that the edit callback sends for the colour column. Edits of the other columns arrive
// as 0, and OnCommandData lets them pass.
constexpr int colorColumnNumber = 2;
constexpr const char *updateButtons = "Update buttons sensitivity", *takeSavedGroup = "Update object group column and select saved group";

// The dialog's own fields belong to its record, the columns to a row of the table. The empty entry
// ends the list.
constexpr da_field_t fields[] = {DA_FIELD(dia_object_representation_t, "get_menu", get_menu),
                                 DA_FIELD(dia_object_representation_t, "saveas_file", saveas_file),
                                 DA_FIELD(Row, "ObjectGroupColumn", group),
                                 DA_FIELD(Row, "ColorColumn", colour),
                                 DA_FIELD(Row, "TransparencyColumn", transparency),
                                 {}};

// Turns a handler's true or false into the status that the callbacks return, so a command that
// returns false ends as a refusal.
int send(const char* dialog, const char* command) {
    return diaGetDialogManager()->SendCommand(dialog, command) ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

// Only a successful result from the group dialog matters. The name of its set goes to the selected
// row, and the buttons are refreshed only if the row took it.
void hearOfLoadedSet(const char* dialog, const char* set, int result) {
    if (!result || dialog != std::string_view(diaPresentationGroupDialog)) return;
    if (diaGetDialogManager()->SendCommandValue(diaRepresentationDialog, takeSavedGroup, set)) send(diaRepresentationDialog, updateButtons);
}

// Saving a group counts like loading one; only the signature of the callback differs.
void hearOfSavedSet(const char* dialog, const char* set, int result, int) { hearOfLoadedSet(dialog, set, result); }

std::vector<int> viewsToModify() {  // the selected ones, else the only one
    if (const std::vector<int> selected = diaGetSelectedViews(); !selected.empty()) return selected;
    std::vector<int> open = applGetOpenViewIds();
    // Drawings are dropped before the count, so one model view beside two open drawings is still
    // the only one. With two or more model views open and none selected the result is empty, and
    // ModifyViews stops.
    std::erase_if(open, applIsDrawingViewIndex);
    return open.size() == 1 ? open : std::vector<int>();
}

// The rows live in the table control, not in this class. It turns commands into calls on that
// control, and passes copies of the rows on when they are applied, saved or compared. The table
// exists only once the dialog is displayed; until then the handlers refuse the commands that need
// it.
class diaObjectRepresentation_ci : public diaCommonDialog_ci {
public:
    diaObjectRepresentation_ci(const DString_c& dialog, const DString_c& definition) : diaCommonDialog_ci(dialog, definition) {
        if (!Display(&record)) return;
        // The control fills itself with the applied rows here. UpdateButtons reads the table, so
        // it has to come later.
        table.emplace(m_FrameObject);
        FillAttributeFileOptionMenu("get_menu", ".rep");
        diaShowAttributeSetName(m_Name, name.empty() ? "standard" : name.c_str());
        UpdateButtons();
        diaRegisterLoadAllCallback(hearOfLoadedSet);
        diaRegisterSaveAllCallback(hearOfSavedSet);
    }

    ~diaObjectRepresentation_ci() override {
        // Without this, loading or saving a group would go on sending commands to a dialog that is
        // gone.
        diaUnregisterLoadAllCallback(hearOfLoadedSet);
        diaUnregisterSaveAllCallback(hearOfSavedSet);
    }

    bool OnCommand(const DString_c& command) override {
        if (!table) return false;
        if (command == "Add row") return table->AddRow();
        // Removing a row can change the selection and can empty the table, so the buttons follow
        // at once.
        if (command == "Delete row") return table->DeleteSelected() && UpdateButtons();
        if (command == "Move row up") return table->MoveSelected(-1);
        if (command == "Move row down") return table->MoveSelected(1);
        if (command == "COMMAND_OK" || command == "COMMAND_APPLY") return ApplyTable();
        if (command == "COMMAND_MODIFY") return ModifyViews();
        // Without a selected row the name is empty, which ShowGroup takes as the wish for a new
        // group.
        if (command == "Groups") return ShowGroup(table->GetSelected().value_or(Row{.group = ""}).group);
        if (command == "Object group selected") return TakeChosenGroup();
        if (command == "Read attributes to applied") {
            // Puts the rows in force without the check for "All" and without the redraw that
            // ApplyTable does.
            diaSetAppliedRepresentation(table->GetRows(), name);
            return true;
        }
        if (command == updateButtons) return UpdateButtons();
        if (command == "LoadUsedCustomColors") {
            table->ReloadCustomColors();
            return true;
        }
        return command == "Initialize dialog after display" && diaFieldGetString("get_menu", name);
    }

    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        // Taken before the check below, so it works without a table and may be empty.
        if (command == "SetParentName") {
            parent = value;
            return true;
        }
        if (!table || value.IsEmpty()) return false;
        if (command == "Save to file") return diaStoreRepresentationRows(value.String(), table->GetRows());
        if (command == "Read from file") return ReadFile(value.String());
        if (command != takeSavedGroup) return false;
        // A group that was saved just now may not be in the column yet, and SetGroup refuses a
        // name that isn't offered. So the list is renewed first.
        table->ListGroups();
        return table->SetGroup(value.String());
    }

    bool OnCommandData(const DString_c& command, void* data) override {
        if (!table || !data) return false;
        // The cast reads nothing yet. The texts are looked at only when the command says that data
        // is a std::string[2]; each of the other commands has its own type.
        if (const auto* texts = static_cast<const std::string*>(data); command == diaAddAttributeCommand)
            return table->AddAttributeEntry(texts[0], texts[1]);
        if (command == diaAddAnalysisCommand) return table->AddAnalysisEntry(*static_cast<const double(*)[4]>(data));
        if (command == diaSetRowColorCommand) return table->SetColour(*static_cast<const int*>(data));
        // An edit outside the colour column needs nothing more. For the colour column the result
        // is whether the table could carry out the chosen entry.
        return command == "Representation table edited" &&
               (*static_cast<const int*>(data) != colorColumnNumber || table->TakeChosenColour());
    }

private:
    bool UpdateButtons() {
        // Deleting and moving need a selected row, while applying and modifying need at least one
        // row. The result is true in either case, so that the call can end a chain of &&.
        const bool isSelected = table->GetSelected().has_value(), hasRows = !table->GetRows().empty();
        for (const char* button : {"Delete_row_button", "Move_row_up_button", "Move_row_down_button"})
            diaFieldSetAttribute0(button, isSelected);
        for (const char* button : {"dia_ok", "dia_apply", "dia_modify"}) diaFieldSetAttribute0(button, hasRows);
        return true;
    }

    bool ReadFile(const std::string& path) {
        // The rows are read into a local, so a file that can't be read leaves the table and the
        // name as they were.
        diaRepresentationRows_t rows;
        if (!diaLoadRepresentationRows(path, rows)) return false;
        table->Fill(std::move(rows));
        // Folder and extension are dropped: "attributes/steel.rep" gives "steel". This is the name
        // that ModifyViews writes into the views.
        name = std::filesystem::path(path).stem();
        diaShowAttributeSetName(m_Name, name.c_str());
        return true;
    }

    bool TakeChosenGroup() {
        // The row already holds the text that was chosen. The entry for a new group is no group
        // itself, so the row gets "All" for now; when the new group is saved, hearOfSavedSet gives
        // its name to the row selected then.
        const std::optional<Row> row = table->GetSelected();
        if (!row) return false;
        if (std::string_view(row->group) != diaGetLabelText("albl_Create_new_group___")) return table->SetGroup(row->group);
        table->SetGroup("All");
        return ShowGroup("");
    }

    static bool ShowGroup(const std::string& group) {  // empty: a new one
        diaDialogManager_c& manager = *diaGetDialogManager();
        // A group dialog that is already open is only raised; the group asked for isn't loaded
        // into it.
        if (manager.IsDialogDisplayed(diaPresentationGroupDialog)) return manager.RaiseDialog(diaPresentationGroupDialog);
        if (!manager.ShowDialogByName(diaPresentationGroupDialog)) return false;
        if (group.empty()) manager.SendCommand(diaPresentationGroupDialog, "NewPresentationGroup");
        return ShowPresentationGroupFile(group.empty() ? "New_Group" : group.c_str());
    }

    bool ApplyTable() {
        // A table without a row for "All" isn't applied as it stands: the user is told, and such a
        // row is added.
        if (std::ranges::none_of(table->GetRows(), [](const Row& row) { return std::string_view(row.group) == "All"; })) {
            diaAskQuestionRemembered(diaGetLabelText("albl_Object_representation"), m_Name, "win_message",
                                     diaGetLabelText("albl_Object_group_all_not_found"), {diaGetLabelText("albl__OK")},
                                     diaGetLabelText("albl_do_not_show_this_message_again"));
            // The dialog may have been closed while the question was open. Then nothing is
            // applied.
            if (!IsDisplayed()) return false;
            // With nothing selected AddRow starts from a default row, whose group is "All". With a
            // selection it would copy the group of that row instead.
            table->DeselectAll();
            table->AddRow();
            UpdateButtons();
        }
        diaSetAppliedRepresentation(table->GetRows(), name);
        io_refresh_all_views(1);  // else only what is drawn next would have the new colours
        // Asks about the applied rows, not the table, so it has to follow
        // diaSetAppliedRepresentation.
        if (diaAppliedRepresentationHasAnalysisColors()) analysisTellOfColours();
        return true;
    }

    bool ModifyViews() {
        // ApplyTable stands first in the condition, so the rows take effect even if the dialog was
        // opened from elsewhere and no view may be altered.
        if (!ApplyTable() || (parent != "dia_view_dialog" && parent != "ViewMenu")) return false;
        const drawings::DatabaseScope database("Model");
        const std::vector<int> views = viewsToModify();
        if (views.empty()) return false;
        bool isChanged = false;
        // A view is passed on only if its record can be read and it has a different name so far.
        // An empty name alters no view.
        for (const int number : views)
            if (applView_t view; !name.empty() && applGetViewRecord(view, number) && view.representation != name) {
                view.representation = name.substr(0, 256);
                // With |= one success is kept when a later view fails, and a single commit after
                // the loop covers them all.
                isChanged |= applPassViewRowToModel(view);  // it shows these colours already
            }
        wrld_invalidate_view_record_cache();
        if (isChanged) models().CommitChanges();
        if (!name.empty()) diaFillRepresentationMenu(name.c_str());
        drawings::Drawings_i::Get()->DisplayChanged();
        // The views have been handled by now whatever the answer is; it only decides between
        // clearing the prompt and warning that the file doesn't match the table.
        if (IsSaved())
            msgClearPrompt();
        else
            msgShowPromptText("info", "representation_not_saved", name);
        return true;
    }

    bool IsSaved() const {  // views only know the name
        const std::string path = FindAttributeFileInFolders(name + ".rep");
        diaRepresentationRows_t saved;
        // A missing file and one that can't be read both count as not saved.
        if (path.empty() || !diaLoadRepresentationRows(path, saved)) return false;
        return std::ranges::equal(saved, table->GetRows(), [](const Row& a, const Row& b) {
            const auto fixed = [](int colour) {
                // Codes of attributes and limits are replaced by 0 here: -8003 in the file and
                // -8001 in the table count as equal, and the comparison of attribute and limits
                // below has to tell such rows apart. A custom colour such as 355 is compared as it
                // is.
                return colour > diaAttributeColors ? colour : 0;
            };  // codes of others hold for this session
            return std::string_view(a.group) == b.group && fixed(a.colour) == fixed(b.colour) && a.transparency == b.transparency &&
                   std::string_view(a.attribute) == b.attribute && std::ranges::equal(a.limits, b.limits);
        });
    }

    dia_object_representation_t record;
    std::optional<Table> table;
    // Starts as the name of the applied representation, so the constructor can already show it.
    // ReadFile and the menu change it later.
    std::string name = diaGetAppliedRepresentationName();  // of the file that was read last
    // Who opened the dialog, as told by "SetParentName". ModifyViews alters views only for
    // "dia_view_dialog" and "ViewMenu".
    DString_c parent;
};

int diaAddRowBCB(const char* dialog) { return send(dialog, "Add row") | send(dialog, updateButtons); }
// No update of the buttons is sent here, since the command does that itself when a row was
// deleted.
int diaDeleteRowBCB(const char* dialog) { return send(dialog, "Delete row"); }
int diaMoveRowUpBCB(const char* dialog) { return send(dialog, "Move row up"); }
int diaMoveRowDownBCB(const char* dialog) { return send(dialog, "Move row down"); }
int diaObjectRepresentationModifyGroupBCB(const char* dialog) { return send(dialog, "Groups"); }
int diaObjectRepresentationTableSelectionCB(const char* dialog) { return send(dialog, updateButtons); }

int diaObjectRepresentationTableEditCB(const char* dialog, const char* column) {
    int number = column == std::string_view(Table::colorColumn) ? colorColumnNumber : 0;
    // For the colour column this may open a further dialog. After a refusal, as when no row is
    // selected, the buttons stay as they are.
    if (!diaGetDialogManager()->SendCommandData(dialog, "Representation table edited", &number)) return FNK_ERROR_REFUSED;
    return send(dialog, updateButtons);
}

int diaObjectRepresentationColumnSelectionCB(const char* dialog, const char* column) {
    // Only the group column needs an action on selection; the others report success without a
    // command.
    return column == std::string_view(Table::groupColumn) ? send(dialog, "Object group selected") : FNK_ERROR_OK;
}

}  // namespace

DA_RECORD(dia_object_representation_t);
DA_RECORD(dia_object_representation_table_t);
DA_DIALOG(diaObjectRepresentation, fields);
DIA_FACTORY(diaObjectRepresentation_ci);
DA_CALLBACK(diaAddRowBCB);
DA_CALLBACK(diaDeleteRowBCB);
DA_CALLBACK(diaMoveRowUpBCB);
DA_CALLBACK(diaMoveRowDownBCB);
DA_CALLBACK(diaObjectRepresentationModifyGroupBCB);
DA_CALLBACK(diaObjectRepresentationTableSelectionCB);
DA_CALLBACK(diaObjectRepresentationTableEditCB);
DA_CALLBACK(diaObjectRepresentationColumnSelectionCB);
