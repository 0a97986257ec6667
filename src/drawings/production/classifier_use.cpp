/*
 * Carries object-level settings as rows between attribute files, the data behind the dialogs, and
 * drawings and views. Files are read into a local list of rows, which reaches the dialog data only
 * after a successful load, either as dialog rows (shown) or as applied rows (used for drawings and
 * views). In the drawing database a row is a type code and two file names with endings. In a
 * dialog it is a label and two bare names, and add() and read() translate between the two forms.
 * View 0 stands for the current drawing throughout.
 */
#include "drawings/production/classifier_use.h"

#include <algorithm>

#include "base/attributes/attribute_files.h"
#include "dialogs/questions/question.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/production/classifier_dialog.h"
#include "drawings/production/drawing_filters.h"
#include "drawings/production/standard_settings.h"
#include "drawings/properties/views/view_attributes.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "os/text.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"
#include "plana/records.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// Both stay in force for each new drawing until a caller resets them; gratApplyToNewDrawing()
// reads them and clears neither.
std::vector<gratExtraRow_s> extraRows;
std::string defaultSetting;

// A pass over the files of one kind; a filter "steel" and a setting "filter_standard_steel" belong together.
void addDefaultRows(const std::string& base, int kind, int filesOf, gratRows_t& rows) {
    // filesOf chooses whose filter and setting files are listed, while kind decides the object
    // types and the ending a converted filter gets. The two differ when another kind borrows the
    // files of views.
    const std::vector<std::string> filters = gratListClassifierFilterFiles(filesOf);
    std::vector<std::string> types;
    gratListObjectTypesForKind(kind, types);
    for (const std::string& type : types) {
        const std::vector<std::string> settings = gratListObjectTypeAttributeFiles(type, filesOf);
        for (const std::string& filter : filters)
            for (const std::string& setting : settings) {
                // Case does not matter: with base "standard", the filter "Steel" pairs with the
                // setting "filter_standard_steel". A setting without a filter of exactly that name
                // gives no row.
                if (os::ToLower(setting) != os::ToLower("filter_" + base + "_" + filter)) continue;
                rows.push_back(gratMakeRow(filter, type, setting));
                // add() later puts the drawing filter ending of this kind after the bare name, so
                // a filter known only as ".vf" needs a counterpart with that ending.
                if (kind != GRAT_GENERAL && kind != GRAT_VIEW)
                    gratConvertViewFilterToDrawingFilter(filter, ".vf", gratGetDrawingFilterExtension(kind));
            }
    }
}

// Looks only for the common beginning, such as "filter_standard_", so true does not promise any
// rows: the matching filter may still be absent.
bool hasDefaultFiles(const std::string& base) {  // most settings have none, and many are loaded when a model is opened
    return std::ranges::any_of(sysSystemDirectories_c::GetSystemDirectories("attributes"), [&](const std::string& folder) {
        return !tools::CachedFileSystem_c::GetSystemFiles(folder, "", "filter_" + base + "_").empty();
    });
}

// Rows of the file, or the default ones when there is none.
bool load(const std::string& file, const std::string& base, int kind, gratRows_t& rows, bool* hasFile = nullptr) {
    // There are three outcomes. A file that was read gives its rows and true, an absent file gives
    // the default rows and true, and a file that is there but cannot be read gives false. In the
    // last case rows must not be used, which is why callers pass them on only after true.
    bool isFound = false;
    const bool isRead = gratReadClassifierFile(file, rows, isFound);
    if (hasFile) *hasFile = isFound;
    if (!isFound) rows = gratDefaultRows(base, kind);
    return isRead || !isFound;
}

std::string withEnding(const std::string& name, const std::string& ending) { return name.ends_with(ending) ? name : name + ending; }

// Appends to what the view already has, so callers that want to replace rows clear first. A
// refused row does not stop the later ones; it only turns the result to false.
bool add(int view, int kind, const gratRows_t& rows) {
    bool areAdded = true;
    for (const grat_classifier_at_t& row : rows)
        areAdded &= plana().AddClassifierRow(view, gratObjectTypeCodeFromLabel(row.DrawingObjectType),
                                             std::string(row.ModelObject) + gratGetDrawingFilterExtension(kind),
                                             row.SettingsUsed + gratObjectTypeExtensionFromLabel(row.DrawingObjectType, kind));
    return areAdded;
}

// Splits "steel.vf" into "steel" and ".vf", and fills missing with the ending only when no
// attribute folder has the file. Without a dot, rfind() gives npos, min() turns that into the
// length, and the whole text is the name.
void takeName(const std::string& file, char (&name)[128], char (&missing)[16]) {
    const size_t dot = std::min(file.rfind('.'), file.size());
    tools::CopyUtf8(name, file.substr(0, dot));
    if (FindAttributeFileInFolders(file).empty()) tools::CopyUtf8(missing, file.substr(dot));
}

// Leaves rows as they were when it returns false, and callers rely on that to keep an empty list.
// The three lists run in parallel: index i in each belongs to the same row.
bool read(int view, gratRows_t& rows) {
    std::vector<int> codes;
    std::vector<std::string> filters, settings;
    if (!plana().GetClassifierRows(view, codes, filters, settings)) return false;
    rows.clear();
    for (size_t i = 0; i < codes.size(); ++i) {
        grat_classifier_at_t& row = rows.emplace_back(gratMakeRow("", gratObjectTypeLabelFromCode(codes[i]), ""));
        takeName(filters[i], row.ModelObject, row.MissingFilter);
        takeName(settings[i], row.SettingsUsed, row.MissingSettings);
    }
    return true;
}

// A drawing or view without rows has the default ones of the setting that it was made from.
bool showIn(int view, int kind, const std::string& setting) {
    gratRows_t rows;
    if (!read(view, rows) && !setting.empty()) rows = gratDefaultRows(setting, kind);
    // Taken before the move, after which rows can no longer be asked. An empty list is handed over
    // too, so the rows of the drawing or view shown before do not linger.
    const bool isAny = !rows.empty();
    gratGetClassifierDialogData(kind).SetDialogRows(std::move(rows));
    return isAny;
}

}  // namespace

// --- Files

gratRows_t gratDefaultRows(const std::string& name, int kind) {
    gratRows_t rows;
    if (!hasDefaultFiles(name)) return rows;
    // Drawings of the other kinds start with rows from the files of views, followed by those from
    // their own files. For general arrangements and views the second pass alone is enough.
    if (kind != GRAT_GENERAL && kind != GRAT_VIEW) addDefaultRows(name, kind, GRAT_VIEW, rows);
    addDefaultRows(name, kind, kind, rows);
    return rows;
}

bool gratLoadAppliedClassifier(const std::string& name, const std::string& suffix, gratClassifierDialogData_c& data) {
    gratRows_t rows;
    const bool isLoaded = load(name + suffix, name, data.GetKind(), rows);
    if (isLoaded) data.SetAppliedRows(std::move(rows));
    return isLoaded;
}

bool gratLoadClassifierForAttributes(const std::string& name, int kind) {
    return gratLoadAppliedClassifier(name, gratGetDrawingKindSuffix(kind), gratGetClassifierDialogData(kind));
}

// Without a file, default rows also switch on UseDetailedObjectLevelSettings in the stored
// attributes. With a file, or without any rows, that field keeps its value.
bool LoadStandardObjectLevelSettings(const gr_attr_dialog_t& row) {
    gratClassifierDialogData_c& data = gratGetClassifierDialogDataByName(row.pDialogName);
    bool hasFile = false;
    gratRows_t rows;
    if (!load(std::string("standard") + row.pFileExtension, "standard", data.GetKind(), rows, &hasFile)) return false;
    if (!hasFile && !rows.empty())  // they follow from the names of files, and count
        gr_set_int_field_by_name(gr_get_dialog_layout_name(row.pDialogName), "UseDetailedObjectLevelSettings", 1, row.pStoredAttributes);
    data.SetAppliedRows(std::move(rows));
    return true;
}

bool gratLoadDialogClassifierFile(const char* dialog, const std::string& file, bool& hasFile) {
    if (!qzAssert(dialog, "!\"Can't be null!\"")) return false;
    gratClassifierDialogData_c& data = gratGetClassifierDialogDataByName(dialog);
    gratRows_t rows;
    // The name before the last dot serves as the base for default rows: "standard.gd" leads to
    // files that begin with "filter_standard_".
    const bool isLoaded = load(file, file.substr(0, file.rfind('.')), data.GetKind(), rows, &hasFile);
    if (isLoaded) data.SetDialogRows(std::move(rows));
    return isLoaded;
}

bool gratSaveClassifierFile(const gr_attr_dialog_t& row, const std::string& name) {
    const gratClassifierDialogData_c& data = gratGetClassifierDialogDataByName(row.pDialogName);
    const std::string file = SanitizeAttributeFileName(row.pFileExtension, name);
    gratRows_t shown;
    // An open table wins, so edits not yet applied are saved as well, and the dialog data stays
    // unchanged by saving.
    return gratWriteClassifierFile(file, gratReadClassifierTable(data.GetKind(), shown) ? shown : data.GetDialogRows());
}

// --- Dialogs

void gratTakeClassifierDialogRows(const char* dialog) { gratGetClassifierDialogDataByName(dialog).TakeDialogRows(); }
void gratFillClassifierDialogRows(const char* dialog) { gratGetClassifierDialogDataByName(dialog).FillDialogRows(); }

// --- Drawings and views

bool gratApplyClassifierRowsToDrawing(int drawingKind, const gratRows_t& rows) {
    // Clearing first makes the new rows replace the old ones; an empty list therefore leaves the
    // drawing without any.
    plana().ClearClassifier(0);
    return add(0, gratClassifierKindFromDrawingType(drawingKind), rows);
}

bool gratApplyClassifierRowsToView(int view, const gratRows_t& rows) {
    gratRows_t now;
    // For a view without rows, now stays empty, so giving it an empty list counts as no change.
    // Equal rows end here, before anything is cleared or an event is posted.
    if (read(view, now); now == rows) return true;
    plana().ClearClassifier(view);
    const bool areAdded = add(view, GRAT_VIEW, rows);
    plana().PostEvent(GR_E_NEIGHBOURS, 0, plana().GetIdentifierOfWorld(view), view, GR_O_DRAWING_VIEWS);  // what it shows takes them
    return areAdded;
}

const gratRows_t& gratGetAppliedClassifierRows(int drawingKind) {
    return gratGetClassifierDialogData(gratClassifierKindFromDrawingType(drawingKind)).GetAppliedRows();
}

// The kind is not needed, since 0 already means the current drawing.
bool gratReadDrawingClassifierRows(int, gratRows_t& rows) { return read(0, rows); }

bool gratApplyViewClassifier(int view) {
    return gratApplyClassifierRowsToView(view, gratGetClassifierDialogData(GRAT_VIEW).GetAppliedRows());
}

bool gratLoadCurrentDrawingClassifier(int drawingKind) {
    // Without a current drawing the style is empty, and showIn() then offers no default rows.
    const std::unique_ptr<drDrawing_c> drawing = plana().GetDrawing();
    return showIn(0, gratClassifierKindFromDrawingType(drawingKind), drawing ? drawing->Fields().style : "");
}

bool gratLoadViewClassifier(int view) {
    drView_s record;
    return showIn(view, GRAT_VIEW, plana().ReadRecord(plana().GetIdentifierOfWorld(view), record) ? record.style : "");
}

// Gives 0 for a damaged file or when a row was refused, otherwise 1.
int gr_object_level_file_to_view(const std::string& file, int viewId) {
    gratRows_t rows;
    if (!load(withEnding(file, ".vi"), file, GRAT_VIEW, rows)) return 0;
    return gratApplyClassifierRowsToView(viewId, rows);
}

bool gratSetDrawingFiltersAndClassifier(const std::string& name, drDrawing_c& drawing) {
    const int drawingKind = drawing.GetKind();
    // There is nothing to set for these, which counts as complete.
    if (!drawingKind || drawingKind == drawings::KIND_MULTI) return true;
    bool isComplete = true;
    for (const int partType : {GRAT_PART, GRAT_NEIGHBOR_PART}) {
        bool isFound = false;
        const char* dialog = gratFilterDialog(gratFilterTypeFromDrawingType(drawingKind, partType)).instance;
        const std::string rules = gratReadFilterText(name, partType == GRAT_PART ? ".gdf" : ".gdnf", dialog, isFound);  // whatever the kind
        if (isFound) drawing.SetFilterText(partType == GRAT_NEIGHBOR_PART, rules);
        // A missing filter file leaves that filter of the drawing alone and the rest goes on; only
        // the result tells of it.
        isComplete &= isFound;
    }
    // Loading replaces the applied rows of this kind, and the next step takes them from there.
    // When it fails, the filters found above have already been set.
    if (!gratLoadClassifierForAttributes(name, gratClassifierKindFromDrawingType(drawingKind))) return false;
    gratApplyClassifierRowsToDrawing(drawingKind, gratGetAppliedClassifierRows(drawingKind));
    // Has to follow the step above, because the text is taken from the database after the rows
    // were put there.
    drawing.SetClassifierText(plana().GetClassifierText());
    drawing.SetDetailedSettings(true);
    return isComplete;
}

bool gratConfirmClassifierChange(int drawingKind) {
    if (drawingKind == drawings::KIND_GENERAL) return true;
    diaQuestion_c question;
    question.SetTitle("albl_Object_level_settings_changed_");
    question.SetMessage("albl_Drawing_will_be_recreated_confirm_message");
    question.SetSecondText("main_frame");
    question.SetThirdText("warning");
    question.SetButton1("albl__Yes", 1);
    question.SetButton2("albl__No", 0);
    return question.Ask();
}

// --- New drawings

void gratAddRowForNextDrawings(gratExtraRow_s row) { extraRows.push_back(std::move(row)); }
// Leaves the default setting in place; that one is ended with an empty name.
void gratForgetRowsForNextDrawings() { extraRows.clear(); }
void gratSetDefaultsForNextDrawings(const std::string& setting) { defaultSetting = setting; }

void gratApplyToNewDrawing(int drawingKind, bool isWanted) {
    if (drawingKind == drawings::KIND_MULTI) return;  // they show views of others
    const int kind = gratClassifierKindFromDrawingType(drawingKind);
    // A copy, so the rows added below do not get into the applied rows of the dialog. Default and
    // extra rows are added even when isWanted is false.
    gratRows_t rows = isWanted ? gratGetAppliedClassifierRows(drawingKind) : gratRows_t();
    if (!defaultSetting.empty())
        for (const grat_classifier_at_t& row : gratDefaultRows(defaultSetting, kind))
            if (!std::ranges::count(rows, row)) rows.push_back(row);
    add(0, kind, rows);
    // Extra rows come last and are not compared with those before. They carry a code, so the label
    // is looked up first to find the ending of the settings file.
    for (const gratExtraRow_s& row : extraRows)
        plana().AddClassifierRow(0, row.code, withEnding(row.filter, gratGetDrawingFilterExtension(kind)),
                                 withEnding(row.settings, gratObjectTypeExtensionFromLabel(gratObjectTypeLabelFromCode(row.code), kind)));
}
