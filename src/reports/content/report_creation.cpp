/*
 * Makes reports from templates and tells the user afterwards what may be doubtful about them.
 * qzCreateReport is the centre: it prepares the model, runs the template, gathers the doubts and
 * puts the model back; the calls for all templates and for the notification report go through it
 * with quiet set. The titles, the numbering flags and the unknown words are shared state of the
 * file, which the functions below set and read while a template runs, so reports have to be made
 * one after the other.
 */
#include "reports/content/report_creation.h"

#include <array>
#include <functional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "analysis/manager/analysis_results.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/replace_question.h"
#include "base/messages/error_listener.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/undo_steps.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "reports/content/report_run.h"
#include "reports/content/template_files.h"

namespace {

constexpr int TITLE_STORE_SIZE = 3, longestTitle = 199;
std::array<std::string, TITLE_STORE_SIZE> titles;
bool isRunning = false, isNumberingOld = false, isInDoubt = false;
std::set<std::string> unknownWords;

bool isNewsThatModelHasItsOwn(const std::string& reportTemplate) {  // each once to each user: the model may have come from others
    constexpr char section[] = "TemplatesOfModels";
    if (!IsTemplateOfThisModelOnly(reportTemplate, tplReportTemplate)) return false;
    // The model folder is part of the key, so the same template name in another model is told
    // again. The entry is written before true is returned, so a second call says false.
    const std::string key = std::to_string(std::hash<std::string>()(db_get_project_directory_name() + '\n' + reportTemplate));
    if (!diaGetRegistryText(section, nullptr, key.c_str()).empty()) return false;
    diaSetRegistryString(section, nullptr, key.c_str(), "told");
    return true;
}

}  // namespace

std::string qzGetReportTitle(int num) {
    // Numbers start at 1: number 1 reads titles[0], and one outside 1 to 3 gives an empty title.
    return qzAssert(0 < num && num <= TITLE_STORE_SIZE, "0 < num && num <= TITLE_STORE_SIZE") ? titles[num - 1] : "";
}

void qzSetReportNumberingNotUpToDate() { isNumberingOld = isInDoubt = true; }
// The two flags live differently: isNumberingOld stays for the message at the end of the report,
// while isInDoubt is cleared by each call here. The exchange stands first, so it is cleared also
// when no report is running.
bool qzTakeNumberingDoubt() { return std::exchange(isInDoubt, false) && isRunning; }

void qzNoteUnknownTemplateWord(std::string word) {
    // The word is moved into the set, so the log has to read the stored copy. A repeated word is
    // logged once for each report, as qzCreateReport empties the set.
    const auto [known, isNew] = unknownWords.insert(std::move(word));
    if (isNew) logPrintf(1, "The template asks for \"%s\", which doesn't exist\n", known->c_str());
}

std::string qzGetReportPath(const std::string& file) {
    // A bare "a.qzr" becomes "./a.qzr", which means the model folder; a name with a slash of
    // either kind goes on as it is.
    return qzResolveReportPath(file.find_first_of("/\\") == file.npos ? "./" + file : file);
}

std::string qzDoubtOfNames() {
    std::string names;
    for (const std::string& name : qzGetMisspeltNames()) names += (names.empty() ? "" : ", ") + name;
    if (names.empty()) return {};
    std::string text = msgGetText("report", "names_have_no_value");
    size_t position = 0;
    msgPutArgument(text, position, names);
    return text;
}

bool ConfirmReplaceReport(const std::string& path) { return diaMayReplaceFile(path, msgGetText("dialog_err", "message_dialog_title")); }

bool qzCreateReport(const std::string& reportTemplate, const std::string& file, const std::string& scope, const std::string& title1,
                    const std::string& title2, const std::string& title3, bool quiet) {
    const std::string path = qzGetReportPath(file);
    if (!quiet && !ConfirmReplaceReport(path)) {
        msgClearPrompt();
        return false;
    }
    // Set after the question, so a refused report leaves the titles of the previous one.
    titles = {tools::CutUtf8(title1, longestTitle), tools::CutUtf8(title2, longestTitle), tools::CutUtf8(title3, longestTitle)};

    const int context = models().GetEditContext();  // a report is of the model, also while a component is being edited
    if (context) models().SetEditContext(0);
    if (models().ArePoursShown())
        cmdChangeBesideSteps([] { models().UpdatePours(0); });  // parts may have come since they were last divided
    analysisShowResults(true);
    isNumberingOld = false;
    unknownWords.clear();
    isRunning = true;
    const bool isCreated = qzRunReportTemplate(reportTemplate, path, scope == "selected");
    isRunning = false;
    if (const std::string doubt = qzDoubtOfNames(); !doubt.empty()) msgTellErrorListener(doubt);  // else a total of 0 is trusted
    std::vector<std::string> doubts;
    if (isNumberingOld) doubts.push_back("report_numbering_not_up_to_date");
    if (!unknownWords.empty()) doubts.push_back("report_template_words_unknown");
    // isCreated has to be asked first: the other call notes the template as told, and a failed
    // report would use up its one notice.
    if (isCreated && isNewsThatModelHasItsOwn(reportTemplate)) doubts.push_back("report_template_of_model");
    if (const char* const doubt = analysisDoubtOfAskedResults()) doubts.push_back(doubt);
    if (!doubts.empty()) msgShowMessageListDialog("info", doubts);
    analysisShowResults(false);
    if (context) models().SetEditContext(context);
    return isCreated;
}

int qzCreateAllReports(bool selected, const char* excludedPrefix) {
    const std::vector<std::string> names = ListReportTemplates();
    bool areAllCreated = !names.empty();
    for (const std::string& name : names) {
        if (excludedPrefix && name.starts_with(excludedPrefix)) continue;
        logPrintf(1, "qzCreateAllReports \"%s\"\n", name.c_str());
        // With &= the call is made for each remaining template even after one has failed.
        areAllCreated &= qzCreateReport(name, name + ".qzr", selected ? "selected" : "all", "", "", "", true);
    }
    return areAllCreated;
}

bool qzShowNotificationReport() {
    const std::string name = "notification_report", file = name + ".qzr";
    // The scope is not "selected", so the run covers all objects. The file name serves as the
    // first title.
    return TemplateFileExists(name, tplReportTemplate) && qzCreateReport(name, file, "assigned_objects", file, "", "", true) &&
           qzShowReportInListDialog(qzGetReportPath(file).c_str());
}
