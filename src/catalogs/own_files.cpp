/*
 * Gathers what the open model's own folder holds in place of the common catalogs into one text:
 * profile sizes, entries and templates. Both public calls build that text anew and pass it to the
 * same check for news; only the one for opening a model shows a dialog. A part with nothing to
 * tell adds nothing to the text.
 */
#include "catalogs/own_files.h"

#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/short_list.h"
#include "base/messages/told_once.h"
#include "fundora/conversion.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "reports/content/template_files.h"

namespace {

// Cuts the extension off each file found: "plan.rpt" has 8 characters, less 4 leaves "plan". An
// empty list must give an empty text, without its heading.
std::string templatesOfModel(int kind, const char* extension, const char* text) {
    std::vector<std::string> names;
    for (const std::string& file : tool_get_files_from_dir(db_get_project_directory_name(), std::string("*") + extension))
        if (const std::string name = file.substr(0, file.size() - std::string_view(extension).size());
            IsTemplateOfThisModelOnly(name, kind))
            names.push_back(name);
    return names.empty() ? "" : "\n" + msgGetText("template", text) + " " + msgShortList(names);
}

std::string ownFiles() {
    const std::string sizes = catalogListSizes(catalogs::SizesOfModelThatDiffer());
    const std::vector<std::string> entries = catalogs::EntriesOfModelThatDiffer();
    return (sizes.empty() ? "" : "\n" + msgGetText("template", "own_sizes") + sizes) +
           (entries.empty() ? "" : "\n" + msgGetText("template", "own_values") + " " + msgShortList(entries)) +
           templatesOfModel(tplReportTemplate, ".rpt", "own_of_reports") + templatesOfModel(tplDrawingTemplate, ".tpl", "own_of_drawings");
}

// Both callers share this one key, so what has been noted after a change is no news at the next
// opening.
bool isNews(const std::string& files) { return msgIsNewsOfModel("OwnFilesOfModels", files); }

}  // namespace

void catalogTellOfOwnFiles() {
    if (const std::string files = ownFiles(); isNews(files))
        msgShowMessageDialogWithArgument("Own files dialog", "info", "model_has_own_files", files, msgMessage);
}

// The result is dropped on purpose: the call counts for what it notes.
void catalogNoteOwnFiles() { isNews(ownFiles()); }

// Rows of one profile must follow each other, as a profile counts anew whenever the name changes.
// The limit is on profiles, not rows: the 20th still gets all its sizes, the 21st raises count to
// 21, ends the loop and brings the "...".
std::string catalogListSizes(const std::vector<catalogs::OtherSize_s>& sizes) {
    constexpr size_t most = 20;
    const auto lengthText = [](double mm) { return conversion::auto_create_value_text(1, mm, 2, 0); };
    std::string list, last;
    size_t count = 0;
    for (const catalogs::OtherSize_s& size : sizes) {
        if (size.profile != last && ++count > most) break;
        if (size.profile != last) list += '\n' + size.profile;
        if (!size.symbol.empty()) list += "  " + size.symbol + ' ' + lengthText(size.here) + " (" + lengthText(size.there) + ')';
        last = size.profile;
    }
    return count > most ? list + "\n..." : list;
}
