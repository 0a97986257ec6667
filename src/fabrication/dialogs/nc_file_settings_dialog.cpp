// One entry of the NC file settings: where its files go, which parts it is for, and how holes and corners are made.

#include <optional>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fabrication/dialogs/nc_tables.h"
#include "fabrication/nc/nc_settings.h"
#include "fundora/directory.h"
#include "fundora/text.h"

// Holds the plain fields only; holes and stamp elements live in their tables. Show fills it from a
// stored entry and Store writes it back. Members bear the names of the dialog's fields, which
// SETTINGS_FIELD relies on.
struct dia_nc_file_settings_t {
    char text_266[44] = "";  // name
    char FileLocationField[255] = "", File_Extension[13] = "";
    int32_t Include_Revision_CheckButton = 0;
    int32_t DstvOptionMenu = NC_FILES_ONLY;
    char PartListFilenameField[256] = "", PartListFileLocationField[255] = "";
    double text_342 = 0, text_347 = 0, text_352 = 0;  // largest length, height, width
    int32_t profiles[9] = {};                         // of profileLetters
    int32_t HolesSlotsOption = 0;                     // as ncClassification_t::slots
    double text_786 = 0;                              // largest hole that is drilled; 0: all are
    int32_t optionmenu_727 = NC_CORNER_SHARP;
    double CornerRadiusText = 0, text_9473 = 0;
    double text_9551 = 20;  // of the hard stamp, as the next three
    int32_t optMenuPositionAlongPart = 0, optMenuPositionInDepthOfPart = 0, optionmenu_18631 = 0;
};

namespace {

constexpr char dialogName[] = "diaNCFileSettingsDialog", filesDialog[] = "diaNCFilesDialog", holesTable[] = "tableHolesSize",
               stampTable[] = "tableSelectedHardStampElement";
// The index of a letter is its index in record.profiles, so this order and the profile entries of
// the field table must change together.
constexpr std::string_view profileLetters = "IULCMRTBS";  // in the order of the check boxes

constexpr double anySize = 1e6;  // beside other limits the file takes 0 for "none fits"

#define SETTINGS_FIELD(name) DA_FIELD(dia_nc_file_settings_t, #name, name)
// The four col entries near the end describe columns of the tables, whose rows are records of
// other types. The empty entry closes the list.
constexpr da_field_t fields[] = {SETTINGS_FIELD(text_266),
                                 SETTINGS_FIELD(FileLocationField),
                                 SETTINGS_FIELD(File_Extension),
                                 SETTINGS_FIELD(Include_Revision_CheckButton),
                                 SETTINGS_FIELD(DstvOptionMenu),
                                 SETTINGS_FIELD(PartListFilenameField),
                                 SETTINGS_FIELD(PartListFileLocationField),
                                 SETTINGS_FIELD(text_342),
                                 SETTINGS_FIELD(text_347),
                                 SETTINGS_FIELD(text_352),
                                 DA_FIELD(dia_nc_file_settings_t, "profile_I", profiles[0]),
                                 DA_FIELD(dia_nc_file_settings_t, "profile_U", profiles[1]),
                                 DA_FIELD(dia_nc_file_settings_t, "profile_L", profiles[2]),
                                 DA_FIELD(dia_nc_file_settings_t, "profile_C", profiles[3]),
                                 DA_FIELD(dia_nc_file_settings_t, "profile_M", profiles[4]),
                                 DA_FIELD(dia_nc_file_settings_t, "profile_R", profiles[5]),
                                 DA_FIELD(dia_nc_file_settings_t, "profile_T", profiles[6]),
                                 DA_FIELD(dia_nc_file_settings_t, "profile_B", profiles[7]),
                                 DA_FIELD(dia_nc_file_settings_t, "profile_SO", profiles[8]),
                                 SETTINGS_FIELD(HolesSlotsOption),
                                 SETTINGS_FIELD(text_786),
                                 SETTINGS_FIELD(optionmenu_727),
                                 SETTINGS_FIELD(CornerRadiusText),
                                 SETTINGS_FIELD(text_9473),
                                 SETTINGS_FIELD(text_9551),
                                 SETTINGS_FIELD(optMenuPositionAlongPart),
                                 SETTINGS_FIELD(optMenuPositionInDepthOfPart),
                                 SETTINGS_FIELD(optionmenu_18631),
                                 DA_FIELD(dia_hardstamp_content_t, "colStampElement", shown),
                                 DA_FIELD(dia_hardstamp_content_t, "colSelectedStampElement", shown),
                                 DA_FIELD(dia_nc_hole_size_t, "colHoleDiameter", diameter),
                                 DA_FIELD(dia_nc_hole_size_t, "colPlateThickness", thickness),
                                 {}};

// Passes a command to the dialog by name. A command that returns false there comes back as
// refused.
int send(const char* command) { return diaGetDialogManager()->SendCommand(dialogName, command) ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }

// Display must succeed before the tables can be made, since they attach to its frame. They are
// optional for that reason, and the command handlers test them first: an empty one means that
// there is no window to work on.
class diaNCFileSettings_ci : public diaCommonDialog_ci {
public:
    diaNCFileSettings_ci(const DString_c& dialog, const DString_c& definition) : diaCommonDialog_ci(dialog, definition) {
        if (!Display(&record)) return;
        holes.emplace(holesTable, m_FrameObject);
        stamp.emplace(stampTable, m_FrameObject);
        elements.emplace("tableHardStampElement", m_FrameObject);
        // The list to choose from is filled once here; Show refills only the chosen elements.
        for (const dia_hardstamp_content_t& row : NcStampElements()) elements->AddRow(row);
    }

    // The buttons arrive here as command names. An unknown command gives false, as does one that
    // could not be carried out.
    bool OnCommand(const DString_c& command) override {
        if (!holes) return false;
        // Closing depends on Store, so refused values leave the window open.
        if (command == "COMMAND_OK") return Store() && diaCloseDialogByName(m_Name);
        if (command == "COMMAND_CANCEL") return diaCloseDialogByName(m_Name);
        if (command == "COMMAND_ADD_HOLE_SIZE") return holes->AddRow();
        if (command == "COMMAND_DELETE_HOLE_SIZE") return holes->DeleteSelectedRows();
        if (command == "COMMAND_MOVE_ITEM_UP") return holes->MoveSelected(-1);
        if (command == "COMMAND_MOVE_ITEM_DOWN") return holes->MoveSelected(1);
        if (command == "ADD") return AddElement();
        if (command == "OPEN_PROMPT_DIALOG") return EditElement();
        // Removing rows takes the selection away, so the buttons that depend on it are set again.
        if (command == "REMOVE") return stamp->DeleteSelectedRows() && UpdateStampButtons();
        if (command == "MOVE_UP") return stamp->MoveSelected(-1);
        if (command == "MOVE_DOWN") return stamp->MoveSelected(1);
        if (command == "SET_SELECTED_FIELD_SENSITIVITY") return UpdateStampButtons();
        return command == "Update fields" && UpdateFields();
    }

    bool OnCommandData(const DString_c& command, void* data) override {  // from the dialogs that ask for a value
        if (!stamp || !data) return false;
        // The sender must pass a dia_hardstamp_content_t, as nothing checks the type behind the
        // pointer. When an element is changed, row.row tells which line of the table gets the new
        // values.
        const dia_hardstamp_content_t& row = *static_cast<dia_hardstamp_content_t*>(data);
        if (command == "COMMAND_ADD_STAMP_ELEMENT") return stamp->AddRow(row);
        return command == "COMMAND_CHANGE_STAMP_ELEMENT" && stamp->SetRowAllColumns(row.row, &row);
    }

    bool OnCommandValue(const DString_c& command, const DString_c& name) override {
        return command == "COMMAND_SET_DIALOG_FIELDS" && holes && Show(name.String());
    }

private:
    bool AddElement() {
        dia_hardstamp_content_t row;
        int key = 0, count = 0;
        if (!elements->GetSelectedRows(&key, &count, &row)) return false;
        // Kinds that have a dialog of their own ask for their text first, and the row arrives
        // later through OnCommandData. The others need no text and are added at once.
        return NcStampDialog(row.kind) ? AskFor(row, "SET_OK_VISIBLE") : stamp->AddRow(NcStampRow(row.kind, ""));
    }
    bool EditElement() {
        dia_hardstamp_content_t row;
        int key = 0, count = 0;
        // Each condition guards the next: without a selected row there is no kind to look up, and
        // a kind without a dialog has nothing to edit.
        return stamp->GetSelectedRows(&key, &count, &row) && NcStampDialog(row.kind) && AskFor(row, "SET_OK_INVISIBLE");
    }
    static bool AskFor(dia_hardstamp_content_t& row, const char* command) {
        const char* dialog = NcStampDialog(row.kind);
        // The row is a local variable of the caller, so the other dialog has to take what it needs
        // from it before this call returns.
        return diaShowDialogByName(dialog) && diaGetDialogManager()->SendCommandData(dialog, command, &row);
    }
    bool UpdateStampButtons() {
        int key = 0, count = 0;
        dia_hardstamp_content_t row;
        // Adding depends on the list to choose from, the other buttons on the list of chosen
        // elements.
        diaFieldSetAttribute0("nc_stamp_add", elements->GetSelectedRows(&key, &count));
        const bool isAny = stamp->GetSelectedRows(&key, &count, &row);
        for (const char* button : {"nc_stamp_remove", "nc_stamp_up", "nc_stamp_down"}) diaFieldSetAttribute0(button, isAny);
        // Editing also needs a kind that has a text to ask for.
        return diaFieldSetAttribute0("nc_stamp_edit", isAny && NcStampDialog(row.kind));
    }

    // Loads the entry with this name into the window; a name that cannot be read shows the
    // defaults. The record is filled first and sent to the fields in one go, then the tables are
    // filled, and last the buttons and greyed fields are brought in line.
    bool Show(const std::string& name) {
        ncFileSettings_t entry;
        if (!NcReadFileSettings(name, entry)) entry = {};
        const ncClassification_t& parts = entry.classification;
        record = {};
        // Only the first 41 of the 44 bytes are used for the name.
        tools::CopyUtf8(std::span(record.text_266).first(41), name);
        tools::CopyUtf8(record.FileLocationField, entry.outputFolder);
        tools::CopyUtf8(record.File_Extension, entry.fileExtension);
        record.Include_Revision_CheckButton = entry.includeRevision;
        record.DstvOptionMenu = entry.misListMode;
        tools::CopyUtf8(record.PartListFilenameField, entry.misListFileName);
        tools::CopyUtf8(record.PartListFileLocationField, entry.misListFolder);
        // The counterpart of limit in Store: 1e6 stands for no limit and is shown as 0, while
        // 12000 is shown as it is.
        const auto shown = [](double limit) { return limit < anySize ? limit : 0; };
        record.text_342 = shown(parts.length);
        record.text_347 = shown(parts.height);
        record.text_352 = shown(parts.width);
        for (size_t i = 0; i < profileLetters.size(); ++i)
            record.profiles[i] = parts.profiles.empty() || parts.profiles.find(profileLetters[i]) != parts.profiles.npos;
        record.HolesSlotsOption = parts.slots;
        // No limit is stored as -1 and shown as 0.
        record.text_786 = std::max(0.0, parts.largestDrilled);
        record.optionmenu_727 = entry.cornerKind;
        record.CornerRadiusText = entry.cornerSize;
        record.text_9473 = entry.flangeClearance;
        record.text_9551 = entry.stamp.height;
        record.optionmenu_18631 = entry.stamp.letterCase;
        record.optMenuPositionAlongPart = entry.stamp.along;
        record.optMenuPositionInDepthOfPart = entry.stamp.depth;
        diaFieldSetValues();
        holes->SetSizes(parts.holes);
        // The table is not part of the record, so rows of the entry shown before would stay
        // without this.
        stamp->Clear();
        for (const auto& [kind, text] : entry.stamp.elements) stamp->AddRow(NcStampRow(kind, text));
        return UpdateStampButtons() && UpdateFields();
    }

    // Greys the fields that the chosen options do not use: those of the part list when only NC
    // files are wanted, and the corner size when corners stay sharp. It reads the fields and not
    // the record, which holds old values until Store.
    bool UpdateFields() {
        int32_t corner = 0;
        diaFieldGetValue("optionmenu_727", &corner);
        // The starting value holds if the field cannot be read.
        int32_t list = NC_FILES_ONLY;
        diaFieldGetValue("DstvOptionMenu", &list);
        for (const char* field : {"PartListFilenameField", "PartListFileLocationField", "PartListBrowseButton"})
            diaFieldSetAttribute0(field, list != NC_FILES_ONLY);
        return diaFieldSetAttribute0("CornerRadiusText", corner != NC_CORNER_SHARP);
    }

    // Checks the fields and writes them as an entry. On false nothing has been announced to the
    // list of entries, and the user has seen a message.
    bool Store() {
        diaFieldGetValues();
        // An entry for no profile at all must be stopped here: its list of letters would be empty,
        // which is stored for any profile.
        if (std::ranges::count(record.profiles, 0) == std::ssize(record.profiles)) {
            msgShowMessageDialog("dstv", "dstv_no_profiles");
            return false;
        }
        ncFileSettings_t entry;
        // Starts from what is stored under the typed name, so settings that this dialog has no
        // field for are kept. A name without an entry is no error here.
        NcReadFileSettings(record.text_266, entry);
        entry.name = record.text_266;
        entry.outputFolder = record.FileLocationField;
        entry.fileExtension = record.File_Extension;
        // nc1 becomes .nc1, while .nc1 and an empty extension stay as they are.
        if (!entry.fileExtension.empty() && entry.fileExtension[0] != '.') entry.fileExtension.insert(0, 1, '.');
        entry.includeRevision = record.Include_Revision_CheckButton;
        entry.misListMode = record.DstvOptionMenu;
        // An empty field falls back to this name, so the list always has one.
        entry.misListFileName = *record.PartListFilenameField ? record.PartListFilenameField : "MIS_list";
        entry.misListFolder = record.PartListFileLocationField;
        ncClassification_t& parts = entry.classification;
        // Once one size is limited, the others need a number as well. A length of 12000 with
        // height and width left at 0 is stored as 12000, 1000000 and 1000000; if all three are 0,
        // they stay 0.
        const bool isLimited = record.text_342 > 0 || record.text_347 > 0 || record.text_352 > 0;
        const auto limit = [&](double size) { return size > 0 ? size : isLimited ? anySize : 0; };
        parts.length = limit(record.text_342);
        parts.height = limit(record.text_347);
        parts.width = limit(record.text_352);
        parts.profiles.clear();
        for (size_t i = 0; i < profileLetters.size(); ++i)
            if (record.profiles[i]) parts.profiles += profileLetters[i];
        if (parts.profiles == profileLetters) parts.profiles.clear();  // any
        parts.slots = record.HolesSlotsOption;
        // Here 0 must not go into the file as typed: it means that all holes are drilled, which is
        // stored as -1.
        parts.largestDrilled = record.text_786 > 0 ? record.text_786 : -1;
        parts.holes = holes->GetSizes();
        entry.cornerKind = record.optionmenu_727;
        entry.cornerSize = record.CornerRadiusText;
        entry.flangeClearance = record.text_9473;
        // The empty braces clear the old elements; the loop then adds the rows in the order of the
        // table, which the user sets with the move buttons.
        entry.stamp = {{}, record.text_9551, record.optMenuPositionAlongPart, record.optMenuPositionInDepthOfPart, record.optionmenu_18631};
        for (const dia_hardstamp_content_t& row : stamp->GetRows()) entry.stamp.elements.push_back({row.kind, row.value});
        if (!NcWriteFileSettings(entry)) {
            msgShowMessage1Dialog("dstv", "dstv_settings_not_saved", entry.name, msgError);
            return false;
        }
        // Sent only after the entry was written, so the other dialog never lists a name that
        // failed to be saved.
        diaGetDialogManager()->SendCommandValue(filesDialog, "COMMAND_ADD_NAME_TO_TABLE", entry.name);
        return true;
    }

    // Belongs to this window, as Display takes its address; it must live as long as the window
    // does.
    dia_nc_file_settings_t record;
    std::optional<diaSizeOfHolesTableControl_ci> holes;
    std::optional<ncRulesTable_c<dia_hardstamp_content_t>> elements, stamp;  // to choose from, and chosen
};

int diaCreateNCFileSettingsCB(const char*) { return send("COMMAND_OK"); }  // refused: the dialog stays, with what was typed

// This callback and those after it only pass on a command; the work and the checks are in
// OnCommand.
int diaAddHoleSizeCB(const char*) { return send("COMMAND_ADD_HOLE_SIZE"); }
int diaDeleteHoleSizeCB(const char*) { return send("COMMAND_DELETE_HOLE_SIZE"); }
int diaMoveItemUpBCB(const char*) { return send("COMMAND_MOVE_ITEM_UP"); }
int diaMoveItemDownBCB(const char*) { return send("COMMAND_MOVE_ITEM_DOWN"); }
int diaAddElementBCB(const char*) { return send("ADD"); }
int diaRemoveElementsBCB(const char*) { return send("REMOVE"); }
int diaMoveElementUpBCB(const char*) { return send("MOVE_UP"); }
int diaMoveElementDownBCB(const char*) { return send("MOVE_DOWN"); }
// A double click on an element does the same as the button that adds it, and on a chosen one it
// opens the dialog for its text.
int diaTableContentDoubleClickCB(const char*) { return send("ADD"); }
int diaSelectedTableContentDoubleClickCB(const char*) { return send("OPEN_PROMPT_DIALOG"); }
int diaSetFieldSensitivityOnElementTableSelectedCB(const char*) { return send("SET_SELECTED_FIELD_SENSITIVITY"); }
// Both menus send the same command, because UpdateFields reads the two of them each time.
int diaSetDstvAndPeddimatSensitivityCB(const char*) { return send("Update fields"); }
int diaSetDSTVListAndFilesSensitivityCB(const char*) { return send("Update fields"); }

// The button names the field to fill, so one callback can serve several folder fields.
int diaNCLocationBrowseCB(const char*, const char*, const char* field) {
    std::string folder;
    diaFieldGetString(field, folder);
    // The browser opens at the folder in the field, completed with the model directory.
    const std::string start = tool_create_full_filename(sysSystemDirectories_c::GetModelDirectory(), folder);
    char chosen[1024] = "";
    // The field changes only if the browser returns 1 with a folder; after a cancel it keeps its
    // text, and the result is still OK.
    if (kit_dad_directorybrowser(diaGetLabelText("albl_Set_file_location"), start.c_str(), chosen, sizeof chosen) == 1 && *chosen)
        diaFieldSetString(field, chosen);
    return FNK_ERROR_OK;
}

}  // namespace

DA_RECORD(dia_nc_file_settings_t);
// The name is the same as in dialogName, through which send finds the window, so both have to
// change together.
DA_DIALOG(diaNCFileSettingsDialog, fields);
DIA_FACTORY(diaNCFileSettings_ci);
DA_CALLBACK(diaCreateNCFileSettingsCB);
DA_CALLBACK(diaAddHoleSizeCB);
DA_CALLBACK(diaDeleteHoleSizeCB);
DA_CALLBACK(diaMoveItemUpBCB);
DA_CALLBACK(diaMoveItemDownBCB);
DA_CALLBACK(diaSetDstvAndPeddimatSensitivityCB);
DA_CALLBACK(diaTableContentDoubleClickCB);
DA_CALLBACK(diaSelectedTableContentDoubleClickCB);
DA_CALLBACK(diaSetFieldSensitivityOnElementTableSelectedCB);
DA_CALLBACK(diaAddElementBCB);
DA_CALLBACK(diaRemoveElementsBCB);
DA_CALLBACK(diaMoveElementUpBCB);
DA_CALLBACK(diaMoveElementDownBCB);
DA_CALLBACK(diaSetDSTVListAndFilesSensitivityCB);
DA_CALLBACK(diaNCLocationBrowseCB);
