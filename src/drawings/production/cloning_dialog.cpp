/*
 * Runs two dialogs for cloning drawings: one with the options and the source, and one that lists
 * the drawings of a template model. Callbacks at the end send named commands through the dialog
 * manager, and the dialog classes act on them in OnCommand() and OnCommandValue(). The options
 * live in one record that outlasts the dialogs. For a template source, the cloner opens the other
 * model, the list reads it as database "Model2", and cloning takes the drawing selected in that
 * list. Otherwise the selection comes from the ordinary drawing list.
 */
#include "drawings/production/cloning_dialog.h"

#include <algorithm>
#include <map>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "drawings/editor/command_groups.h"
#include "drawings/editor/snapshot_preview.h"
#include "drawings/production/drawing_cloning.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/production/drawing_list_sort.h"
#include "drawings/production/drawing_list_states.h"
#include "fundora/log.h"
#include "fundora/process.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "plana/drawings.h"

namespace {

constexpr const char *cloningDialog = "diaDrawingCloning", *templateDialog = "diaDrawingTemplateList",
                     *templateTable = "TableDrawingTemplates", *folderField = "txtCloningTemplateDirectory",
                     *sourceField = "radiobox_CloningSource", *logName = "drawing_cloning.log";
// The radio box keeps these numbers in the record, and they reach the cloner with the other
// options.
enum Source_e { THIS_MODEL = 1, TEMPLATE_MODEL = 2 };

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// The one copy lives as long as the program, so choices survive closing the dialog, and code
// outside the dialog class can ask for the source at any time. Member names double as the field
// names of the dialog through the table of fields below.
struct dia_drawing_cloning_t {
    int32_t object_dimension = 1, object_text = 1, object_level_mark = 1, object_symbol = 1, object_weld = 1, optMnuModelingWelds = 1;
    int32_t object_revision = 1, object_mark = 1, object_other_go = 1, links_text = 1, links_dwg_dxf = 1, links_hyper = 1;
    int32_t radiobox_CloningSource = THIS_MODEL;
    char txtCloningTemplateDirectory[1024] = "";
} record;

// The values are matched by position, and the order is not that of the record: object_revision
// comes before the two weld options here. As they are all integers, a swapped pair would compile
// without complaint.
DrawingCloningOptions optionsOf(const dia_drawing_cloning_t& r) {
    return {r.object_dimension, r.object_text,         r.object_level_mark,     r.object_symbol,   r.object_revision,
            r.object_weld,      r.optMnuModelingWelds, r.object_mark,           r.object_other_go, r.links_text,
            r.links_dwg_dxf,    r.links_hyper,         r.radiobox_CloningSource};
}

// Prefers the text in the open dialog, which may be newer than the record. With the dialog closed,
// or the field unreadable, the record has the last folder fetched.
std::string templateFolder() {
    const diaCurrentDialogScope_c scope{cloningDialog};
    std::string folder;
    if (!scope || !diaFieldGetString(folderField, folder)) folder = record.txtCloningTemplateDirectory;
    return folder;
}

// Returns the identifiers of the selected rows, or nothing when the dialog cannot be made current.
// The scope has to last through the call, since the table is looked up in the current dialog.
std::vector<int> selectedIn(const char* dialog, const char* table) {
    std::vector<int> rows, positions;
    if (const diaCurrentDialogScope_c scope{dialog}; scope) diaTableGetSelection(table, rows, positions);
    return rows;
}

// --- Drawings of another model

class diaDrawingTemplateListDialog_ci : public diaCommonDialog_ci {
public:
    diaDrawingTemplateListDialog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        Display(nullptr, true);
    }
    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command == "set_drawing_template_folder") {
            // Only remembers the folder. The table changes with "fill_template_list", which has to
            // be sent afterwards.
            folder = value.String();
            return true;
        }
        return diaCommonDialog_ci::OnCommandValue(command, value);
    }
    bool OnCommand(const DString_c& command) override {
        if (command == "fill_template_list") return Fill();
        if (command == "show_selected_drawing_preview") return ShowPreview();
        if (command == "on_drawing_template_list_clicked") return CountSelected();
        return diaCommonDialog_ci::OnCommand(command);
    }
    // Once this list is gone its selection no longer counts, so the states of the commands are
    // worked out anew.
    ~diaDrawingTemplateListDialog_ci() override { gr_drawing_list_update_command_states(); }

private:
    static bool CountSelected() {  // commands follow what is selected here
        // ALL is 1, so SINGLE_PART becomes 2 and ASSEMBLY 3.
        enum Counter_e { ALL = 1, SINGLE_PART, ASSEMBLY, CAST_UNIT = 83 };
        const std::vector<int> selected = selectedIn(templateDialog, templateTable);
        // Each counter starts with an entry, so that zeros are sent too and replace the counts of
        // an earlier selection. Two assembly drawings and one cast unit drawing give ALL 3,
        // SINGLE_PART 0, ASSEMBLY 2 and CAST_UNIT 1.
        std::map<int, int> counts{{ALL, int(selected.size())}, {SINGLE_PART, 0}, {ASSEMBLY, 0}, {CAST_UNIT, 0}};
        {
            // The identifiers belong to the template model, so their kinds must be asked while its
            // database is the current one. If it cannot be made current, ALL still has the number
            // of selected rows and the others stay 0.
            const drawings::DatabaseScope templates("Model2");
            for (const int drawing : templates ? selected : std::vector<int>()) {
                const int kind = plana().GetDrawingKind(drawing);
                if (kind == drawings::KIND_SINGLE_PART) ++counts[SINGLE_PART];
                if (kind == drawings::KIND_ASSEMBLY) ++counts[ASSEMBLY];
                if (kind == drawings::KIND_CAST_UNIT || kind == drawings::KIND_CAST_UNIT_ALONE) ++counts[CAST_UNIT];
            }
        }
        for (const auto& [counter, count] : counts) gr_set_counter(counter, count);
        return true;
    }
    bool Fill() {
        gr_drawing_list_t list;
        {
            // Only the reading needs the template database; the scope ends before the table is
            // touched. An empty folder means that no template model is open, and the empty list
            // then just clears the table.
            const drawings::DatabaseScope templates("Model2");
            if (templates && !folder.empty()) gr_get_all_drawings(list);
        }
        gr_drawing_list_sort(list);
        diaTableDeleteAllRows(templateTable);
        for (gr_drawing_list_table_t& row : list) {
            // The folder goes along because the previews are those of the template model.
            const bool hasPreview = plana().HasPreview(row.key, folder);
            tools::CopyUtf8(row.preview, hasPreview ? "GR_DRAWING_LIST_DRAWING_PREVIEW_EXISTS" : "GR_EMPTY_PIXEL_ICON");
            diaTableInsertRowAt(templateTable, row.id, &row);
        }
        return true;
    }
    bool ShowPreview() {
        const std::vector<int> selected = selectedIn(templateDialog, templateTable);
        gr_drawing_list_table_t row;
        // With several rows selected, the first one is shown.
        if (selected.empty() || !diaTableGetRowSelector(templateTable, selected.front(), &row)) return false;
        const std::string file = plana().HasPreview(row.key, folder) ? plana().GetPreviewFile(row.key, folder) : "";
        // Snapshots have a viewer of their own in the program; a preview of another type is opened
        // as a document.
        if (file.ends_with(".dpm")) {
            gr_show_drawing_snapshot(file);
            return true;
        }
        // A missing preview and one that fails to open both end in the message below.
        if (!file.empty() && tools::OpenDocument(file)) return true;
        msgShowInfo("info", "Preview_image_not_found");
        return false;
    }

    std::string folder;
};

// Opens or refreshes the list for the folder chosen in the cloning dialog. Returns 0 when the list
// was filled, even if it is empty because the model could not be opened, and 8 when there is no
// folder or the dialog does not respond.
int diaDisplayDrawingTemplateListDialogCB() {
    diaDialogManager_c& manager = *diaGetDialogManager();
    const std::string folder = templateFolder();
    if (folder.empty()) {
        msgShowByMode("drawing_cloning", "choose_template_folder", msgPromptAndBell);
        return 8;
    }
    if (!manager.ShowDialogByName(templateDialog)) return 8;
    const std::unique_ptr<DrawingCloner_i> cloner = plana().GetCloner(logName);
    const bool isOpen = cloner && cloner->OpenTemplateModel(folder);
    if (!isOpen) msgShowMessage1Dialog("drawing_cloning", "no_template_model", folder, msgWarning);
    // The folder must arrive before the command to fill. After a failed opening an empty one is
    // sent, so the list does not keep showing drawings of the model before.
    manager.SendCommandValue(templateDialog, "set_drawing_template_folder", isOpen ? folder : "");
    return manager.SendCommand(templateDialog, "fill_template_list") ? 0 : 8;
}

// --- The dialog itself

class diaDrawingCloningDialog_ci : public diaCommonDialog_ci {
public:
    diaDrawingCloningDialog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        optOptions_c& options = optOptions_c::Get();
        const bool hasWelds = options.GetBool("QZ_INTELLIGENT_CLONING_ALLOWED");
        // Must happen before Display(), which shows the record. The field is also disabled below,
        // so the user cannot turn the option on again.
        if (!hasWelds) record.optMnuModelingWelds = 0;
        // The first option with a value wins, and neither replaces a folder left from an earlier
        // use of the dialog.
        for (const char* option : {"QZ_CLONING_TEMPLATE_DIRECTORY", "QZ_DRAWING_TEMPLATES_LIBRARY"})
            if (!*record.txtCloningTemplateDirectory) tools::CopyUtf8(record.txtCloningTemplateDirectory, options.GetString(option));
        Display(&record);
        diaFieldSetAttribute0("optMnuModelingWelds", hasWelds);
        // Enables and disables fields, so it has to wait until Display() has made them.
        FollowSource();
    }
    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command != "toggle_cloning_source_control") return diaCommonDialog_ci::OnCommandValue(command, value);
        // Starts from the present source, which therefore stays when the field cannot be read.
        int32_t source = record.radiobox_CloningSource;
        if (diaGetFieldValue(value, &source)) record.radiobox_CloningSource = source;
        FollowSource();
        return true;
    }
    bool OnCommand(const DString_c& command) override {
        if (command == "clone_selected_drawing") return Clone();
        if (command == "display_model_directory_browser") return Browse();
        if (command == "directory_changed") return FollowFolder();
        return diaCommonDialog_ci::OnCommand(command);
    }

private:
    // Makes the controls match the source: the button for selecting a drawing works for this
    // model, and the folder, its browse button and the template button for the other.
    static void FollowSource() {
        const bool isTemplate = record.radiobox_CloningSource == TEMPLATE_MODEL;
        diaFieldSetAttribute0("Pushbutton_SelectDrawing", !isTemplate);
        for (const char* field : {folderField, "butBrowseForModel", "Pushbutton_SelectTemplate"}) diaFieldSetAttribute0(field, isTemplate);
        gr_drawing_list_update_command_states();  // they tell whether there is something to clone, and for what
    }
    // A closed list needs nothing, as it takes the folder when it opens. An open one is closed and
    // shown again, which also opens the model in the new folder.
    static bool FollowFolder() {
        if (!diaGetDialogManager()->IsDialogOpen(templateDialog)) return true;
        diaGetDialogManager()->CloseDialog(templateDialog);
        return diaDisplayDrawingTemplateListDialogCB() == 0;
    }
    static bool Browse() {
        char folder[1024] = "";
        const std::string start = templateFolder();
        // Cancelling or an empty choice is not an error: the command counts as handled and the
        // folder stays.
        if (kit_dad_directorybrowser(diaGetLabelText("albl_Select_Template_Model_Folder"), start.c_str(), folder, sizeof folder) != 1 ||
            !*folder)
            return true;
        const diaCurrentDialogScope_c scope{cloningDialog};
        // The field has to be set first, because FollowFolder() gets the folder back from it
        // through templateFolder().
        return diaFieldSetString(folderField, folder) && FollowFolder();
    }

    static bool Clone() {
        // Brings the record up to date before the source and the options are read from it.
        diaFieldGetValues();
        const bool isTemplate = record.radiobox_CloningSource == TEMPLATE_MODEL;
        const std::unique_ptr<DrawingCloner_i> cloner = plana().GetCloner(logName);
        if (!cloner) return false;
        if (isTemplate) cloner->OpenTemplateModel(templateFolder());
        // Held to the end of the method, so cloning does not depend on the coordinate system the
        // user has set.
        const geometry::SystemScope global{geoTransformation_t()};
        const std::vector<int> selected =
            isTemplate ? selectedIn(templateDialog, templateTable) : selectedIn(drawingListDialog, drawingListTable);
        // One drawing serves as the pattern, so both an empty selection and two or more are
        // refused.
        if (selected.size() != 1) {
            msgShowMessageDialog("drawing_cloning", "wrong_number_of_drawings_selected");
            return false;
        }
        int made = 0;
        {
            // The inner block keeps the hold on the drawing list and the feedback through cloning
            // and commit, and lets both go before the message appears.
            const grDrawingListHold_c hold;
            DrawingCloningFeedback_c feedback;
            made = cloner->CloneForSelection(optionsOf(record), selected.front(), &feedback);
            models().CommitChanges();
        }
        msgShowInfoText("drawing", "n_drawings_created", std::to_string(made));
        // Numbering needs what the cloner knows of this run, so it comes while the cloner still
        // exists.
        grNumberAfterCloning(*cloner);
        plana().Update();
        return true;
    }
};

// --- Callbacks

int send(const char* dialog, const char* command) { return diaGetDialogManager()->SendCommand(dialog, command) ? 0 : 8; }

int diaDisplayDrawingCloningDialogCB() { return diaGetDialogManager()->ShowDialogByName(cloningDialog) ? 0 : 8; }

// Passes on the name of the field, not its value; the dialog reads the value itself.
int diaCloningSourceToggleCB(const char*, const char* field) {
    return diaGetDialogManager()->SendCommandValue(cloningDialog, "toggle_cloning_source_control", field) ? 0 : 8;
}

int diaCloningTemplateDirectoryChangedCB(const char* dialog) { return send(dialog, "directory_changed"); }
int diaDisplayCloningBrowseDialogCB() { return send(cloningDialog, "display_model_directory_browser"); }
int OnDrawingTemplateListClickedCB() { return send(templateDialog, "on_drawing_template_list_clicked"); }
int diaDrawingTemplatePreviewCB() { return send(templateDialog, "show_selected_drawing_preview"); }

// The order matters: the values are fetched while the fields exist, so the next opening shows
// them, and the list is closed before the model that it reads from. The result depends on the
// cloning dialog alone, since the list may not have been open.
int diaCloningCloseCB() {
    if (const diaCurrentDialogScope_c scope{cloningDialog}; scope) diaFieldGetValues();
    diaGetDialogManager()->CloseDialog(templateDialog);
    if (const auto cloner = plana().GetCloner(logName)) cloner->CloseTemplateModel();
    return diaGetDialogManager()->CloseDialog(cloningDialog) ? 0 : 8;
}

// The member name is also the field name in the dialog, so renaming a member breaks the link
// unless the dialog is changed too. An empty entry ends the table.
#define FIELD(name) DA_FIELD(dia_drawing_cloning_t, #name, name)
constexpr da_field_t fields[] = {FIELD(object_dimension),
                                 FIELD(object_text),
                                 FIELD(object_level_mark),
                                 FIELD(object_symbol),
                                 FIELD(object_weld),
                                 FIELD(optMnuModelingWelds),
                                 FIELD(object_revision),
                                 FIELD(object_mark),
                                 FIELD(object_other_go),
                                 FIELD(links_text),
                                 FIELD(links_dwg_dxf),
                                 FIELD(links_hyper),
                                 FIELD(radiobox_CloningSource),
                                 FIELD(txtCloningTemplateDirectory),
                                 {}};
#undef FIELD
#define COLUMN(name) DA_FIELD(gr_drawing_list_table_t, #name, name)
// Just these members of a list row are bound to columns; Fill() sets preview itself, the rest come
// with the row.
constexpr da_field_t columns[] = {COLUMN(preview), COLUMN(size), COLUMN(type), COLUMN(mark), COLUMN(name), COLUMN(title_1), {}};
#undef COLUMN

}  // namespace

DA_RECORD(dia_drawing_cloning_t);
DA_DIALOG(diaDrawingCloning, fields);
DA_DIALOG(diaDrawingTemplateList, columns);
DIA_FACTORY(diaDrawingCloningDialog_ci);
DIA_FACTORY(diaDrawingTemplateListDialog_ci);
DA_CALLBACK(diaDisplayDrawingCloningDialogCB);
DA_CALLBACK(diaCloningSourceToggleCB);
DA_CALLBACK(diaCloningTemplateDirectoryChangedCB);
DA_CALLBACK(diaDisplayCloningBrowseDialogCB);
DA_CALLBACK(diaDisplayDrawingTemplateListDialogCB);
// Defined further down, outside the unnamed namespace, so its declaration has to come from a
// header.
DA_CALLBACK(diaCloneSelectedDrawingsCB);
DA_CALLBACK(diaCloningCloseCB);
DA_CALLBACK(OnDrawingTemplateListClickedCB);
DA_CALLBACK(diaDrawingTemplatePreviewCB);

// The two buttons sit in different dialogs, and a dialog that is not open is passed over.
// hasPattern goes to the list that the source points to. With a template source the clone button
// is enabled whatever canClone says: false still gives an active button there, but a disabled one
// for this model.
void gr_set_cloning_dialog_buttons(bool hasPattern, bool canClone) {
    const bool isTemplate = record.radiobox_CloningSource == TEMPLATE_MODEL;
    if (const diaCurrentDialogScope_c list{isTemplate ? templateDialog : drawingListDialog}; list)
        diaSetFieldAttributeFlag("dia_display_drawing_cloning", diaFieldSensitive, hasPattern);
    if (const diaCurrentDialogScope_c scope{cloningDialog}; scope)
        diaSetFieldAttributeFlag("clone_selected_pb", diaFieldSensitive, isTemplate || canClone);
}

// Gives 0 even when the dialog could not be shown; the callback itself would report 8.
int diaShowDrawingCloningDialog() {
    diaDisplayDrawingCloningDialogCB();
    return 0;
}

int diaCloneSelectedDrawingsCB() { return send(cloningDialog, "clone_selected_drawing"); }
