/*
 * Gathers from the user what to publish as a web page. Opening the dialog first completes the
 * shared record with defaults, then fills the template and tooltip menus from the folders on disk
 * and calls the change callbacks once, so that dependent fields start in agreement. Afterwards a
 * change of format, template, tooltip or scope reads the fields afresh, adjusts the others and
 * renews the preview of one part's tooltip. The paths meet in the tooltip callback, which enables
 * the OK button again before a missing report template may disable it.
 */
#include <algorithm>
#include <cstring>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/option_menus.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "base/tools/tool_scan.h"
#include "components/commands/object_queries.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_fields.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/questions/questions.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/process.h"
#include "fundora/text.h"
#include "misc/publishing/web_page.h"
#include "model/operations/selected_objects.h"
#include "reports/content/report_run.h"
#include "reports/content/template_files.h"
#include "shell/startup/appl_language.h"

namespace {

constexpr const char *dialogName = "PublishAsWebPage", *templateMenu = "TemplateDirectoryOM", *tooltipMenu = "TooltipOM",
                     *formatField = "PublishAs", *targetField = "PublishTo", *scopeField = "radiobox_3756", *previewField = "Preview",
                     *okButton = "pushbutton_21";
constexpr int onlySelected = 2;

DA_RECORD(diaWebPublishRecord_t);
constexpr da_field_t fields[] = {DA_FIELD(diaWebPublishRecord_t, "radiobox_3756", what),
                                 DA_FIELD(diaWebPublishRecord_t, "PublishAs", format),
                                 DA_FIELD(diaWebPublishRecord_t, "OpenPage", openPage),
                                 DA_FIELD(diaWebPublishRecord_t, "PageTitle", pageTitle),
                                 DA_FIELD(diaWebPublishRecord_t, "TemplateDirectoryOM", webTemplate),
                                 DA_FIELD(diaWebPublishRecord_t, "TooltipOM", tooltip),
                                 DA_FIELD(diaWebPublishRecord_t, "PublishTo", target),
                                 {}};
DA_DIALOG(PublishAsWebPage, fields);

// The caller chooses what an unreadable field counts as: the scope then counts as the selection,
// and the format as -1 or 1, which keeps the callbacks from touching an XML preview.
int valueOf(const char* field, int otherwise) {
    int32_t value = 0;
    return diaGetFieldValue(field, &value) ? value : otherwise;
}

bool isNaturallyLess(const std::string& a, const std::string& b) { return tool_strcmp_natural(a.c_str(), b.c_str()) < 0; }

// ASCII letters match without regard to case. A name shorter than the start can't match, and an
// empty start fits every name.
bool beginsWith(const std::string& name, const std::string& start) {
    return tools::AsciiLower(name.substr(0, start.size())) == tools::AsciiLower(start);
}

// --- Menus

std::string defaultTemplate(const std::vector<std::string>& folders) {  // in the user's language, else the product's own; the last of them
    // Template folders are recognised by the language code at the start of their names.
    const std::string language = applLanguageCode(applGetLanguage().c_str());
    std::string chosen;
    // Keeps the product's own folders from replacing one in the user's language that was found
    // earlier. For the code "fi" and the folders "fi_a", "fi_b" the answer is "fi_b", as a later
    // match overwrites the earlier one.
    bool speaksLanguage = false;
    for (const std::string& folder : folders) {
        if (beginsWith(folder, language)) {
            chosen = folder;
            speaksLanguage = true;
        } else if (!speaksLanguage && beginsWith(folder, "Vorsk")) {
            chosen = folder;
        }
    }
    return chosen;
}

void fillTemplates() {
    std::vector<std::string> folders = tool_get_dir_subdirs(webPublishTemplateRoot());
    // Everything below needs at least one folder, since the fallback is folders[0].
    if (folders.empty()) return;
    // Must come before the choice of the default, which takes the last match and so depends on the
    // order.
    std::ranges::sort(folders, isNaturallyLess);
    // Puts the default on top and leaves the others in order: a, b, c with the default c becomes
    // c, a, b. When no folder fits, the empty name isn't found and the sorted order stays.
    if (const auto first = std::ranges::find(folders, defaultTemplate(folders)); first != folders.end())
        std::rotate(folders.begin(), first, first + 1);
    diaSetOptionMenuTexts(templateMenu, folders);
    const std::string last = webPublishRecord().webTemplate;
    // A template chosen earlier is offered again as long as its folder exists.
    diaFieldSetString(templateMenu, std::ranges::count(folders, last) ? last : folders[0]);
}

void fillTooltips() {
    std::vector<std::string> items;
    const std::vector<std::string> folders = webPublishTooltipFolders();
    for (const std::string& folder : folders) {
        const webTooltipCatalogue_t catalogue = webPublishReadTooltips(folder);
        for (const std::string& file : tool_get_files_from_dir(folder, "*.rpt")) {
            // Looked up as a report template is named, below "tooltips" and without extension;
            // what isn't found that way stays out of the menu.
            if (!TemplateFileExists("tooltips\\" + toolStripExtension(file), tplReportTemplate)) continue;
            // The menu shows the translated label where the catalogue has a line for the file,
            // else the file name. Of several lines for one file the first counts.
            const auto line = std::ranges::find(catalogue.labelsAndFiles, file, &std::pair<std::string, std::string>::second);
            items.push_back(line == catalogue.labelsAndFiles.end() ? file : line->first);
        }
    }
    diaFieldSetAttribute0(tooltipMenu, !folders.empty());
    std::ranges::sort(items, isNaturallyLess);
    // Inserted after sorting, so that the default stays on top whatever its translation. It also
    // makes items[0] valid when there are no templates.
    items.insert(items.begin(), diaGetLabelText("albl_Default"));
    diaSetOptionMenuTexts(tooltipMenu, items);
    const std::string last = webPublishRecord().tooltip;
    // The record keeps the text as shown, so a label remembered from another language may not be
    // found, and the default takes its place.
    diaFieldSetString(tooltipMenu, std::ranges::count(items, last) ? last : items[0]);
}

// --- What the first part would show

int firstPart(int scope) {  // 0: there is none
    // Other scopes than onlySelected mean the whole model. The content of a selection can hold
    // objects of other types, hence the search for the first part.
    const std::vector<int> ids = scope == onlySelected ? mopGetSelectedContent() : productmodel::Structural().ObjectIds(DB_PART);
    const auto part = std::ranges::find(ids, int(DB_PART), [](int id) { return models().dbGetObjectType(id); });
    return part == ids.end() ? 0 : *part;
}

void showPreview(const std::string& text) { diaFieldSetString(previewField, text); }

void previewDefault() {
    const int id = firstPart(valueOf(scopeField, onlySelected));
    if (!id) return showPreview("");
    db_part_s part;
    if (!models().ReadObjectRecord(id, DB_PART, part)) return;
    // Cleared beforehand, so that a number that isn't delivered reads as empty below.
    std::array<char, 256> own{}, assembly{};
    ucmd_get_object_position_number(id, 2, 0, own);
    ucmd_get_object_position_number(id, 1, 0, assembly);
    // With the own number 101 and the assembly number B7 the second line reads "B7 (101)". It is
    // left out when both are empty.
    const std::string number = *own.data() || *assembly.data() ? std::string("\n") + assembly.data() + " (" + own.data() + ")" : "";
    showPreview((part.name + number + "\n" + part.material).substr(0, 255));
}

// The report can't be shown directly: it is written to a temporary file in the project folder,
// read back line by line and removed.
void previewTemplate(const std::string& name) {
    const std::string report = webPublishResolveTooltip(name);
    if (!TemplateFileExists(report, tplReportTemplate)) {
        showPreview(diaGetLabelText("albl_SelectAnotherTooltipTemplate"));
        // Stays disabled until another tooltip is chosen or the format changes to the solid dump.
        diaFieldSetAttribute0(okButton, false);
        return;
    }
    constexpr size_t most = 1024;
    // Holds 0 when there is no part; the test below then keeps the report from running, and the
    // preview becomes empty.
    const std::vector<int> objects{firstPart(valueOf(scopeField, onlySelected))};
    const std::string file = applJoinPath(db_get_project_directory_name(), "TempTooltip.qzr");
    std::string text;
    if (objects[0] && qzRunReportTemplate(report, file, false, &objects))
        for (const std::string& line : tool_read_lines(file)) text += line + "\n";
    // Done also when the report wasn't run or failed, so that no file stays in the project.
    tool_remove_file(file);
    // Drops the line ends at the end. In a text of nothing else the search gives npos, which plus
    // 1 is 0, and all is erased.
    text.erase(text.find_last_not_of('\n') + 1);
    showPreview(text.substr(0, most));
}

int diaWebPublishTooltipChangedCB() {
    // Must come first, because previewTemplate() may disable the button again.
    diaFieldSetAttribute0(okButton, true);
    const std::string name = diaFieldText(tooltipMenu);
    if (name.empty() || name == diaGetLabelText("albl_Default"))
        previewDefault();
    else
        previewTemplate(name);
    return 0;
}

// The scope decides which part the preview shows, and a preview exists for XML alone.
int diaWebPublishWhatChangedCB() { return valueOf(formatField, 1) == 0 ? diaWebPublishTooltipChangedCB() : 0; }

// --- The format

void changeEnding(std::string target, const std::string& old, const std::string& wanted) {
    // Turns "house.xml" into "house.zsol" or back; a target without the old ending is left as it
    // is. 255 characters and the terminator fill the record's array.
    if (const size_t place = target.rfind(old); place != target.npos)
        diaFieldSetString(targetField, (target.substr(0, place) + wanted).substr(0, 255));
}

int diaWebPublishTypeChangedCB() {
    const int format = valueOf(formatField, -1);
    if (format < 0) return 0;
    const std::string target = diaFieldText(targetField);
    if (format == 0) {
        changeEnding(target, ".zsol", ".xml");
        // Without a tooltip folder the menu stays disabled, as fillTooltips() left it.
        if (!webPublishTooltipFolders().empty()) diaFieldSetAttribute0(tooltipMenu, true);
        return diaWebPublishTooltipChangedCB();
    }
    changeEnding(target, ".xml", ".zsol");
    diaFieldSetString(tooltipMenu, diaGetLabelText("albl_Default"));
    diaFieldSetAttribute0(tooltipMenu, false);
    // A missing report template may have disabled the button; with the tooltip back at the default
    // it no longer matters.
    diaFieldSetAttribute0(okButton, true);
    showPreview("");
    return 0;
}

int diaWebPublishTemplateChangedCB() {
    const std::string folder = webPublishTemplateFolder(diaFieldText(templateMenu));
    // A file of this name in the template folder marks a viewer that can't read XML. Then the
    // format is set to 1 and locked; otherwise the user may choose, and the present format stays.
    const bool needsSolids = !folder.empty() && tool_exist_file_in_directory(folder, "This viewer does not support XML");
    diaFieldSetAttribute0(formatField, !needsSolids);
    if (!needsSolids) return 0;
    diaFieldSetInt(formatField, 1);
    // Called by hand so that the file ending, the tooltip menu and the preview follow the format
    // just set.
    return diaWebPublishTypeChangedCB();
}

int diaWebPublishBrowseCB(const char* dialog, const char* button) {
    const diaCurrentDialogScope_c scope{dialog};
    return diaBrowseFile(button, "PublishTo, , albl_Publish_as_web_page, , *.xml|*.xml|*.zsol|*.zsol", nullptr, [](const char* path) {
        // Without a path the target stays as it was.
        if (path) diaFieldSetString(targetField, path);
        // The format field wins over the ending of the chosen file: "house.zsol" becomes
        // "house.xml" while XML is set.
        return diaWebPublishTypeChangedCB();
    });
}

// --- The command

bool wantsViewerPublisher() {
    constexpr int viewer = 1;
    return diaAskQuestionRemembered(diaGetLabelText("albl_Publish"), "main_frame", "win_question",
                                    diaGetLabelText("albl_PublishNotification"),
                                    {diaGetLabelText("albl_PublishToVorskGlimora"), diaGetLabelText("albl_PublishAsWebPage")},
                                    diaGetLabelText("albl_do_not_show_this_message_again")) == viewer;
}

void launchViewerPublisher() {
    const std::string program = optOptions_c::Get().GetString("QZBIN") + "/applications/vorsk/model/Publish_to_Vorsk_Glimora.exe";
    if (!tools::is_valid_shell(tools::StartProgram(program)))
        msgShowMessage1Dialog("dialog_err", "viewer_publisher_not_started", program, msgError);
}

void setDefaults(diaWebPublishRecord_t& record) {
    const auto fill = [](char(&field)[256], const std::string& text) {
        // Keeps what was entered earlier. A text of 255 characters still fits with its terminator;
        // a longer one leaves the field empty instead of being cut.
        if (!*field && text.size() < sizeof field) std::strcpy(field, text.c_str());
    };
    static std::string folder;  // of the model that the file and its title were chosen for
    // In another project the old target and title would belong to the wrong model, so both are
    // emptied and get new defaults below.
    if (std::exchange(folder, db_get_project_directory_name()) != folder) *record.target = *record.pageTitle = '\0';
    const std::string title = diaGetLabelText("albl_Default_page_title");
    // A label that is empty or still begins with its key's prefix counts as untranslated, and the
    // title is made from the product name.
    fill(record.pageTitle, title.empty() || title.starts_with("albl_") ? std::string(diaGetProductName()) + " model" : title);
    const std::string name = db_get_current_model_name();
    // A model named "hall" is proposed as "hall.xml" in the folder PublicWeb of the project.
    // Without a model name nothing is proposed.
    if (!name.empty()) fill(record.target, applJoinPath(applJoinPath(db_get_project_directory_name(), "PublicWeb"), name + ".xml"));
}

int diaPublishAsWebPageCB() {
    if (optOptions_c::Get().GetBool("QZ_ENABLE_PUBLISH_TO_VORSK_GLIMORA") && wantsViewerPublisher()) {
        launchViewerPublisher();
        return 0;
    }
    setDefaults(webPublishRecord());
    if (!diaShowKitDialog(dialogName, dialogName, &webPublishRecord())) return 0;
    const diaCurrentDialogScope_c scope{dialogName};
    // The menus must be filled before the callbacks read them. The template callback comes last,
    // since it may force the format and then runs the type callback again.
    fillTemplates();
    fillTooltips();
    diaWebPublishTypeChangedCB();
    diaWebPublishTemplateChangedCB();
    diaFieldSetAttribute0(previewField, false);
    return 0;
}

}  // namespace

DA_CALLBACK(diaPublishAsWebPageCB);
DA_CALLBACK(diaWebPublishBrowseCB);
DA_CALLBACK(diaWebPublishTemplateChangedCB);
DA_CALLBACK(diaWebPublishTypeChangedCB);
DA_CALLBACK(diaWebPublishTooltipChangedCB);
DA_CALLBACK(diaWebPublishWhatChangedCB);
