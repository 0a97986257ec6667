// Verbs that tell what a user would see.

#include "fenestra/commands.h"
#include "fenestra/drive.h"
#include "fenestra/frames.h"
#include "fenestra/overview.h"
#include "fundora/text.h"
#include "shell/script/appl_drawing_summary.h"
#include "shell/script/appl_model_summary.h"
#include "shell/script/verbs.h"

using namespace fenestra;

namespace {

applProblem_t show(applScriptLine_s& line) {
    line.shown = drive::Dump(line.words[1]);
    return line.shown.empty() ? "no dialog or window " + applInQuotes(line.words[1]) + " is open" : "";
}

std::string rowOf(const drive::Named_s& thing) {
    const std::string name = thing.name.find(' ') == thing.name.npos ? thing.name : applInQuotes(thing.name);
    return tools::FormatText("%-40s %s\n", name.c_str(), thing.label.c_str());
}

applProblem_t listDialogs(applScriptLine_s& line) {
    for (const drive::Named_s& dialog : drive::OpenDialogs()) line.shown += rowOf(dialog);
    if (line.shown.empty()) line.shown = "No dialog is open.\n";
    return {};
}

applProblem_t listWorkAreas(applScriptLine_s& line) {
    for (const drive::Named_s& area : drive::OpenWorkAreas()) line.shown += rowOf(area);
    if (line.shown.empty()) line.shown = "No view is open.\n";
    return {};
}

applProblem_t listActions(applScriptLine_s& line) {
    const std::string piece = tools::AsciiLower(line.Word(1));
    for (const drive::Named_s& action : drive::Actions())
        if (const std::string row = rowOf(action); tools::AsciiLower(row).find(piece) != row.npos) line.shown += row;
    return line.shown.empty() ? "no action has " + applInQuotes(line.Word(1)) + " in its name or text" : "";
}

applProblem_t showPrompt(applScriptLine_s& line) {
    const char* const text = daf_getstatusbartext("main_frame", "status_text_1");
    const std::string shown = text ? text : "";
    line.shown = das_getcommandname() ? shown + '\n' : "No command waits." + (shown.empty() ? "" : " " + shown) + '\n';
    return {};
}

template <std::string (*Text)()>
applProblem_t tellOfModel(applScriptLine_s& line) {
    line.shown = Text();
    return line.shown.empty() ? applNoModel : "";
}

applProblem_t tellOfDrawing(applScriptLine_s& line) {
    line.shown = applGetDrawingObjects();
    return line.shown.empty() ? "no drawing is open" : "";
}

}  // namespace

const applScriptVerbs_t applReadingVerbs{
    {"actions", "[PIECE]", "the names and texts of the actions, or of those with this piece", listActions},
    {"prompt", "", "what the running command waits for", showPrompt},
    {"dialogs", "", "the names and titles of the open dialogs", listDialogs},
    {"views", "", "the work areas and titles of the open views", listWorkAreas},
    {"show", "FRAME", "what a user would read in a dialog, with the names of its fields and buttons", show},
    {"value", "DIALOG FIELD", "what one field shows", applRunKitOperation},
    {"model", "", "the grids, the list of materials, and how many bolts, welds and cuts", tellOfModel<applGetModelSummary>},
    {"parts", "", "the identifier of each part, and where it lies", tellOfModel<applGetPartPlaces>},
    {"drawing", "", "the objects of the open drawing, each with a point X Y to pick it in \"View_10 window_1\"", tellOfDrawing},
};
