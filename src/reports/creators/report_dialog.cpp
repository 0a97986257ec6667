/*
 * Runs the dialog in which a user picks a report template, titles and an output name, and then
 * creates, shows or prints the report. One static record holds the field values and one static
 * vector the template names, and the callbacks share both. qzDisplayReportDialog shows the dialog
 * first and fills its list afterwards. The create, display and print callbacks call
 * diaGetFieldValues before they work out a path, because the path helpers read the record and not
 * the dialog.
 */
#include "reports/creators/report_dialog.h"

#include <numeric>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/questions/questions.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "misc/interaction/small_dialogs.h"
#include "reports/content/report_creation.h"
#include "reports/content/report_run.h"
#include "reports/content/template_files.h"

namespace {

constexpr char dialog[] = "qz_report_dialog", templateList[] = "qz_report_list";
qz_report_dialog_t record;
std::vector<std::string> templates;  // as the list shows them

// One list feeds both tables below, so a field added here is known to the dialog and to the
// resource layout alike. dialogFields closes with an empty entry, fileFields does not.
#define REPORT_FIELDS(F) F(title1), F(title2), F(title3), F(qz_report_file), F(show_report), F(show_mode)
#define IN_DIALOG(member) DA_FIELD(qz_report_dialog_t, #member, member)
#define IN_FILE(member) GR_FIELD(qz_report_dialog_t, member)
constexpr da_field_t dialogFields[] = {REPORT_FIELDS(IN_DIALOG), {}};
constexpr gr_resource_field_t fileFields[] = {REPORT_FIELDS(IN_FILE)};

bool FillReportList() {
    const std::string excluded = optOptions_c::Get().GetString("QZ_REPORT_FILE_EXCLUDE_LIST");
    templates = ListReportTemplates();
    std::erase_if(templates, [&](const std::string& name) { return excluded.find(name) != excluded.npos; });
    // Origins are appended to a copy, since templates must keep the bare names that chosenTemplate
    // returns and qzCreateReport receives.
    std::vector<std::string> lines = templates;
    for (std::string& line : lines)
        if (const std::string origin = WhereTemplateIsFrom(line, tplReportTemplate); !origin.empty()) line += "   (" + origin + ")";
    // These pointers lead into lines, which must not change before the list has been set.
    std::vector<const char*> texts;
    for (const std::string& line : lines) texts.push_back(line.c_str());
    // A row's key is its index in templates, which is how chosenTemplate finds the name again.
    std::vector<int> keys(texts.size());
    std::iota(keys.begin(), keys.end(), 0);
    kit_dad_listsetitems(templateList, texts.data(), keys.data(), int(texts.size()));
    return !templates.empty();
}

std::string chosenTemplate() {  // empty: none
    const std::vector<int> keys = diaListGetSelectedItemVector(templateList);
    // Only the first selected row counts, and a key past the end of templates is treated like no
    // selection.
    return keys.empty() || size_t(keys[0]) >= templates.size() ? "" : templates[keys[0]];
}

// A dot anywhere in the name counts as an extension: "beam" becomes "beam.qzr", "beam.txt" stays
// as it is.
std::string withExtension(const std::string& name) { return name.find('.') == name.npos ? name + ".qzr" : name; }

std::string outputFolder() {  // empty: the one that the name tells, or the model's
    // Either kind of slash means that the typed name brings its own folder, and the option is then
    // ignored.
    const bool hasFolder = std::string_view(record.qz_report_file).find_first_of("/\\") != std::string_view::npos;
    return hasFolder ? "" : optOptions_c::Get().GetString("QZ_REPORT_OUTPUT_DIRECTORY");
}

std::string pathOf(const std::string& file) {
    const std::string folder = outputFolder();
    return qzGetReportPath(folder.empty() ? file : folder + '/' + file);
}

int qz_report_list_cb() {
    if (const std::string name = chosenTemplate(); !name.empty()) {
        // Picking a template replaces the file name typed before. Record and visible field are set
        // together so that they agree.
        tools::CopyUtf8(record.qz_report_file, withExtension(name));
        diaSetFieldValue("qz_report_file", record.qz_report_file);
    }
    return 0;
}

void tellCreated(const std::string& path) {
    std::string text = msgGetText("report", "created");
    size_t position = 0;
    msgPutArgument(text, position, path);
    const std::string doubt = qzDoubtOfNames();
    msgShowInfoRaw(text + (doubt.empty() ? "" : " ") + doubt);
}

int qz_report_commit_cb(const char*, const char*, const char* scope) {
    msgShowNumbered(msgCreatingReport, msgPrompt);
    const std::string name = chosenTemplate();
    if (name.empty()) {
        msgShowNumbered(msgSelectReportFirst, msgPromptAndBell);
        return 0;
    }
    diaGetFieldValues();
    if (!diaMayWriteFromSet(record.qz_report_file)) {
        msgClearPrompt();
        return 0;
    }
    // The folder has to exist before the report is written into it. Nothing is made here when the
    // typed name has a folder of its own.
    if (const std::string folder = outputFolder(); !folder.empty()) tool_mkdir(qzResolveReportPath(folder));
    // An empty file field falls back on the template, so the template "beam" gives "beam.qzr".
    const std::string path = pathOf(withExtension(*record.qz_report_file ? record.qz_report_file : name));
    const bool isWanted = ConfirmReplaceReport(path);
    // If the user refuses to replace a file, nothing is created and the messages below stay
    // silent.
    const bool isCreated = isWanted && qzCreateReport(name, path, scope ? scope : "all", record.title1, record.title2, record.title3, true);
    msgClearPrompt();
    // An empty failure text is what tells a cancelled run from a failed one.
    if (isWanted && !isCreated && qzGetReportFailure().empty())
        msgShowCancelled();
    else if (isWanted && !isCreated)
        msgShowDialogText("qz_report_failure", qzGetReportFailure(), msgError);
    if (isCreated) tellCreated(path);
    if (isCreated && record.show_report) qzOpenReportFile(path.c_str(), record.show_mode);
    return 0;
}

bool isThere(const std::string& report) {
    const bool exists = tool_exist_file(report);
    if (!exists) msgShowInfoText("report", "not_created_yet", report);
    return exists;
}

int qz_report_display_cb() {
    diaGetFieldValues();
    const std::string file = record.qz_report_file;
    if (file.empty()) return 0;
    // The name is tried as typed first, so that an existing file without an extension is found;
    // otherwise ".qzr" is added.
    const std::string path = pathOf(tool_exist_file(pathOf(file)) ? file : withExtension(file));
    if (isThere(path)) qzOpenReportFile(path.c_str(), record.show_mode);
    return 0;
}

int qz_report_print_cb() {
    diaGetFieldValues();
    const std::string path = *record.qz_report_file ? pathOf(withExtension(record.qz_report_file)) : "";
    if (path.empty() || !isThere(path)) return 0;
    qzNeedsViewer(path) ? qzOpenReportFile(path.c_str(), 1) : dia_print_report(path.c_str());  // the viewer prints it
    return 0;
}

int qz_report_delete_dialog_cb() {
    diaDeleteKitDialog(dialog);
    return 0;
}

}  // namespace

qz_report_dialog_t* qzGetReportDialogRecord() { return &record; }
gr_resource_t qzReportDialogLayout() { return {"qz_report_dialog_t", fileFields}; }

int qzDisplayReportDialog() {
    if (diaIsDialogDisplayed(dialog)) {
        diaRaiseKitDialog(dialog);
        return 1;
    }
    diaSetMinMaxButtons(1);
    const bool isShown = diaShowKitDialog(dialog, "qz_report", &record);
    // Switched off again before the result is looked at, so that a dialog that could not be shown
    // does not leave the setting on.
    diaSetMinMaxButtons(0);
    if (!isShown) return 0;
    // The list and the menu are controls of the dialog, so they are filled only once it is shown.
    FillReportList();
    FillAttributeFileOptionMenu("get_menu", ".rpr");
    return 1;
}

DA_RECORD(qz_report_dialog_t);
DA_DIALOG(qz_report, dialogFields);
DA_CALLBACK(qz_report_list_cb);
DA_CALLBACK(qz_report_commit_cb);
DA_CALLBACK(qz_report_display_cb);
DA_CALLBACK(qz_report_print_cb);
DA_CALLBACK(qz_report_delete_dialog_cb);
