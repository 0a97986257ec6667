/*
 * Takes the messages of a calculating engine by their code and passes them on: proposals to the
 * optimisation, progress to the progress box, texts to the log and the model's status list.
 * Requests to highlight members or nodes are put in a queue instead and carried out by an idle
 * function, in the order they came. While the queue is worked off, synchronising the selection is
 * switched off, and requests that arrive while it is off are dropped. A test function sends the
 * same messages for given parts.
 */
#include "analysis/manager/engine_messages.h"

#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "analysis/design/optimisation_results.h"
#include "analysis/dialogs/selection_sync.h"
#include "analysis/manager/model_display.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "base/process/appl_idlehandler.h"
#include "base/tools/dstring.h"
#include "calvix/analysis.h"
#include "fundora/cancel.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "view/dgl/analysis_markers.h"
#include "view/selection/selection_table.h"

namespace {

// The sender uses these numbers too, so changing one here alone would lead its messages into
// another branch.
enum Message_e {
    PROPOSAL = -10001,
    BEGIN_HIGHLIGHT = 91,
    MEMBER = 92,
    NODE = 93,
    IS_CANCELLED = 101,
    PROGRESS = 102,
    PROGRESS_TEXT = 103,
    LOG = 104
};
enum Status_e { WARNING = 801, ERROR = 802 };

// "MEMBER$ 12" becomes "MEMBER 12(Id: 4711)"
void nameMembers(std::string& text, const std::string& word, analysis::AnalysisModel_i& model) {
    const std::string token = word + '$';
    for (size_t at = 0; (at = text.find(token, at)) != text.npos;) {
        // Both ends are held within the text. With nothing but spaces behind the token they meet
        // at its end, and the number becomes 0.
        const size_t begin = std::min(text.find_first_not_of(' ', at + token.size()), text.size());
        // The number ends at the next space, at the end of the text or after 32 characters. In
        // "MEMBER$ 12 fails" it runs from 8 to 10, so " fails" stays as it is.
        const size_t end = std::min({text.find(' ', begin), text.size(), begin + 32});
        const int number = std::atoi(text.substr(begin, end - begin).c_str());
        const std::string named = word + ' ' + std::to_string(number) + "(Id: " + std::to_string(model.GetMemberIdOfNumber(number)) + ')';
        text.replace(at, end - at, named);
        at += named.size();
    }
}

// Without a current model the member tokens stay as they came, since their ids can't be looked up.
std::string expanded(std::string text) {
    StdStringReplaceAll(text, "NODE$", "NodeId: ");
    if (analysis::AnalysisModel_i* const model = analysisGetCurrentModel())
        for (const char* word : {"ELEMENT", "MEMBER"}) nameMembers(text, word, *model);
    // The global directions swap Y and Z: "DIR$GY" is shown as "Z" and "DIR$GMZ" as "MY". The
    // local ones keep their letters. No token is the beginning of another, so their order doesn't
    // matter.
    constexpr std::pair<const char*, const char*> directions[] = {
        {"DIR$FX", "FX"}, {"DIR$FY", "FY"}, {"DIR$FZ", "FZ"}, {"DIR$MX", "MX"},  {"DIR$MY", "MY"},  {"DIR$MZ", "MZ"},
        {"DIR$GX", "X"},  {"DIR$GY", "Z"},  {"DIR$GZ", "Y"},  {"DIR$GMX", "MX"}, {"DIR$GMY", "MZ"}, {"DIR$GMZ", "MY"}};
    for (const auto& [token, name] : directions) StdStringReplaceAll(text, token, name);
    return text;
}

// --- Highlights wait until the program is idle, so that they don't run inside the engine's call.

struct Highlight_s {
    int code, value;
    std::string text;
};
std::vector<Highlight_s> waiting;

void cross(const Vector_c& at) {
    int counter = 0;
    dglDrawAnalysisCross(at, 150, counter);
}

void highlight(const Highlight_s& wanted) {
    // Both clear the selection, but a member or node sent with "none" is still highlighted
    // afterwards, while the begin code stops below.
    if (wanted.code == BEGIN_HIGHLIGHT || wanted.text == "none") {
        selt_unselect_all();
        analysisRefreshDisplay();
    }
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model || wanted.code == BEGIN_HIGHLIGHT) return;
    analysisSetHighlightShown(true);
    if (wanted.code == MEMBER) {
        const int part = model->GetMemberPart(wanted.value);
        if (!part) return;
        // "toggle" takes a selected part out again. The crosses are drawn only if the part is
        // selected after this step, so a part just taken out gets none.
        if (wanted.text == "toggle" && selt_is_object_selected(part, 0, 0))
            selt_unselect_object(part, 0);
        else
            adSelectObjectIds({part});
        if (selt_is_object_selected(part, 0, 0))
            for (const Vector_c& at : model->GetMemberPoints(wanted.value)) cross(at);
    } else if (Vector_c at; model->GetNodePosition(wanted.value, at)) {
        cross(at);
    }
}

// Takes itself off the idle list first, so it runs once for each filled queue. The queue is
// emptied before the first highlight, and the former synchronising state is put back at the end.
void highlightWaiting() {
    applRemoveIdleFunction(highlightWaiting);
    const bool before = adSetSelectionSynchronised(false);
    for (const Highlight_s& each : std::exchange(waiting, {})) highlight(each);
    adSetSelectionSynchronised(before);
}

// The state can only be read by setting it, so it is set and at once put back. The idle function
// is added for the first entry alone, as one call handles the whole queue.
void queue(Highlight_s wanted) {
    const bool isOn = adSetSelectionSynchronised(true);
    adSetSelectionSynchronised(isOn);
    if (!isOn) return;
    if (waiting.empty()) applAddIdleFunction(1, highlightWaiting);
    waiting.push_back(std::move(wanted));
}

}  // namespace

int analysisOnEngineMessage(int code, int value, const char* text) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    switch (code) {
        case PROPOSAL: vamOptimisationAddResult(value, text ? text : ""); return 1;
        case BEGIN_HIGHLIGHT:
        case MEMBER:
        case NODE: queue({code, value, text ? text : ""}); return 1;
        // The answer is turned round: 0 once cancel is pressed, 1 to go on.
        case IS_CANCELLED: return !cncl_cancel_pressed();
        case PROGRESS: cncl_set_progress_pos(1, value); return 1;
        default: break;
    }
    if (!text) return 1;
    if (code == PROGRESS_TEXT) {
        std::string shown;
        std::istringstream keys(text);
        // The text is a row of label keys parted by blanks, and each is replaced by its label
        // before they are joined again.
        for (std::string key; keys >> key;) shown += (shown.empty() ? "" : " ") + std::string(diaGetLabelText(key.c_str()));
        cncl_set_progress_text(1, shown);
        return 1;
    }
    const std::string upper = tools::AsciiUpper(text);
    const std::string line = code == LOG ? text : expanded(text);
    // Log messages carry their severity in the value, 3 for an error and 2 for a warning, and keep
    // their text unexpanded. Others are judged by the words they contain in any case, so one with
    // both words is added twice.
    if (model && (code == LOG ? value == 3 : upper.find("ERROR") != upper.npos)) model->AddStatus(ERROR, line);
    if (model && (code == LOG ? value == 2 : upper.find("WARNING") != upper.npos)) model->AddStatus(WARNING, line);
    analysis::Analysis_i::Get()->WriteLog(line);
    return 1;
}

// With both options on, members win and no node messages are sent. The begin message goes first,
// to clear what was lit before.
void analysisTestSelectionMessages(const Ids_t& parts) {
    const bool ofMembers = optOptions_c::Get().GetBool("QZ_AD_TEST_MEMBER_SELECTION");
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model || (!ofMembers && !optOptions_c::Get().GetBool("QZ_AD_TEST_NODE_SELECTION"))) return;
    analysisOnEngineMessage(BEGIN_HIGHLIGHT, 0, nullptr);
    for (const int part : parts)
        for (const int member : model->GetPartMembers(part)) {
            int nodes[2] = {};
            if (ofMembers)
                analysisOnEngineMessage(MEMBER, member, "add");
            else if (model->GetMemberNodes(member, nodes[0], nodes[1]))
                for (const int node : nodes) analysisOnEngineMessage(NODE, node, "add");
        }
}
