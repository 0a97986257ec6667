/*
 * Carries the project's properties between the model, the record behind the dialog and the
 * attribute files. Showing the dialog fills the record from the model, and Modify takes the fields
 * into the record and writes that to the project. Loading a file changes the record but does not
 * write the project. The record stays when the dialog closes, so other code can still copy from
 * it.
 */
#include "dialogs/model/project_properties.h"

#include <memory>

#include "base/attributes/attribute_resources.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/tool_fields.h"
#include "base/kit/touched_fields.h"
#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/attributes/more_files.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/model_values.h"
#include "dialogs/model/model_dialogs.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/user_attributes.h"
#include "dialogs/options/preference_fields.h"
#include "fundora/misc.h"
#include "fundora/text.h"

namespace {

using Record_t = dia_project_dialog_t;

constexpr dia_attr_dialog_t files{"dia_project_dialog", "dia_project_attr", ".prf"};
Record_t values;

// One list serves both the dialog and the file, so a field added here gets the same key in both.
#define SHOWN_FIELDS(X)                                                                                                         \
    X(Record_t, "pd_projectno", text[0]), X(Record_t, "Text_324", text[1]), X(Record_t, "pd_projectno_1", text[2]),             \
        X(Record_t, "pd_projectno_2", text[3]), X(Record_t, "pd_projectno_3", text[4]), X(Record_t, "pd_projectno_4", text[5]), \
        X(Record_t, "pd_projectno_5", text[6]), X(Record_t, "pd_projectno_6", text[7]), X(Record_t, "pd_projectno_7", text[8]), \
        X(Record_t, "pd_projectno_8", text[9]), X(Record_t, "DescriptionText", description)
// Offset and size tell the file code where a member lies in the record and how many bytes it has.
#define FILE_TEXT(record, key, member) \
    { "str", key, int(offsetof(record, member)), int(sizeof(record::member)) }
#define FILE_NUMBER(key, index) \
    { "double", key, int(offsetof(Record_t, number[index])), int(sizeof(double)) }

constexpr da_field_t fields[] = {SHOWN_FIELDS(DA_FIELD), DA_FIELD(Record_t, "more_enable", more_enable), {}};
// The last text and the three numbers are kept in files but have no field in the dialog.
constexpr gr_resource_field_t fileFields[] = {SHOWN_FIELDS(FILE_TEXT),   FILE_TEXT(Record_t, "pd_projectno_9", text[10]),
                                              FILE_NUMBER("number1", 0), FILE_NUMBER("number2", 1),
                                              FILE_NUMBER("number3", 2), GR_FIELD(Record_t, more_enable)};

void readProject() {
    db_project_c_tag project;
    // Without a project the record keeps what it had, at first its defaults.
    if (!models().GetProject(project)) return;
    for (size_t i = 0; i < std::size(values.text); ++i) tools::CopyUtf8(values.text[i], project.text[i]);
    for (size_t i = 0; i < std::size(values.number); ++i) values.number[i] = project.number[i];
    tools::CopyUtf8(values.description, project.description);
}

}  // namespace

// Registered during static initialisation; the variable exists just for that. The reset restores
// the record's defaults, more_enable included.
[[maybe_unused]] static const bool isForgotten = diaForgetWithModel([] { values = {}; });

gr_resource_t diaProjectDialogLayout() { return {"dia_project_dialog_t", fileFields}; }

// Expects the project as it is in the model, since what the record cannot hold is kept from there.
void diaConvertProjectRecord(const Record_t& record, db_project_c_tag& project) {
    const auto write = [](std::string& own, const auto& field) {  // one that is longer than its field stays until that is changed
        // A text field of 82 bytes holds 81 and the end mark. If the model has 100 bytes and the
        // field still equals their first 81, all 100 stay; once the user edits it, the field's
        // text replaces them.
        if (tools::CutUtf8(own, sizeof field - 1) != field) own = field;
    };
    for (size_t i = 0; i < std::size(record.text); ++i) write(project.text[i], record.text[i]);
    // Fractions are cut off toward zero: 2.9 becomes 2.
    for (size_t i = 0; i < std::size(record.number); ++i) project.number[i] = int(record.number[i]);
    write(project.description, record.description);
}

void diaGetProjectProperties(db_project_c_tag& project) { diaConvertProjectRecord(values, project); }

int diaCopyProjectDialogRecord(Record_t& record) {
    // The whole record is assigned and the caller's switch put back, so a member added later is
    // copied without a change here.
    const int more = record.more_enable;
    record = values;
    record.more_enable = more;
    return 1;
}

int diaDisplayProjectDialog() {
    // Both reads come before the display, which takes its values from the record.
    readProject();
    uda_read_project_into_dialog();
    diaDisplayKitDialog(files.dialog, files.dialog, &values);
    // The function handed over reads the project again and refreshes the fields, which replaces
    // anything typed but not yet applied.
    diaNoteShownObject(models().GetModelObject(), [] {
        readProject();
        diaSetFieldValues();
    });
    return 1;
}

void diaModifyProjectProperties() {
    db_project_c_tag project;
    // Reading first keeps the identity and the long texts of an existing project, and tells
    // whether to update or insert.
    const bool exists = models().GetProject(project);
    diaConvertProjectRecord(values, project);
    const std::unique_ptr<productmodel::DbStructCrud_i> writer(productmodel::CrudObject_c::CreateDbStructCrud());
    const bool isWritten = exists ? writer->Update(project) : writer->Insert(project);
    if (values.more_enable) uda_modify_project();
    if (isWritten) models().CommitChanges();  // one step to undo, with the attributes
}

// The result speaks for the main file alone, not for the file of further attributes. A null name
// reads nothing and gives false, yet the bolt size field is still set if its dialog can be made
// current.
bool diaLoadProjectAttributes(const char* set) {
    const bool isRead = set && diaReadDialogAttributeFile(files.record, &values, set, files.extension);
    if (set) {
        diaLoadMoreFile(files, set);
        if (const diaObjectDialogScope_c scope{"project"}) od_applied_attr_to_dial_attr(1, od_current_object_dialog());
    }
    if (const diaCurrentDialogScope_c scope{"dia_option_settings"}) diaSetBoltSizeField();
    return isRead;
}

int diaSaveProjectAttributes(const char* set) {
    // The second file is written only after the first succeeded, and both must succeed for 1.
    return !set || (diaWriteDialogAttributeFile(files.record, &values, set, files.extension) && diaSaveMoreFile(files, set));
}

// --- Buttons

namespace {

int dia_project_dialog_modify_cb() {
    // The fields must reach the record first, because the project is written from the record and
    // not from the dialog.
    diaGetFieldValues();
    diaModifyProjectProperties();
    diaNoteTakenFields(files.dialog);
    return 0;
}

int dia_project_dialog_cancel_cb() {
    dia_close_object_dialog("project");
    return 0;
}

// Cancel merely closes the dialog, so what Modify has just written stays.
int dia_project_dialog_ok_cb() {
    dia_project_dialog_modify_cb();
    return dia_project_dialog_cancel_cb();
}

int dia_project_attr_more_cb(const char* dialog) {
    if (const diaCurrentDialogScope_c scope{dialog}) diaFieldSetInt("more_enable", 1);  // what is typed there is to be taken
    od_load_dialog_values(dialog, "project");
    return 0;
}

}  // namespace

DA_RECORD(dia_project_dialog_t);
DA_DIALOG(dia_project_dialog, fields);
DA_CALLBACK(dia_project_dialog_modify_cb);
DA_CALLBACK(dia_project_dialog_ok_cb);
DA_CALLBACK(dia_project_dialog_cancel_cb);
DA_CALLBACK(dia_project_attr_more_cb);
