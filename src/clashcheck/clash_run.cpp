/*
 * Runs one clash check at a time and tells the log, the status bar and two callbacks what it
 * finds. start makes a CClashCheckProgress, whose Begin writes the input and starts the engine;
 * OnMessage takes the engine's findings, and OnFinished adds the program's own tests and closes
 * the log. If the engine isn't needed or doesn't start, Begin goes straight to OnFinished.
 * Variables at file level link the run with the exported methods: listeners read the count and the
 * latest clash from them, and expClashCheckStop acts through current and isEnding.
 */
#include "clashcheck/clash_run.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <unordered_set>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/error_listener.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "clashcheck/clash_objects.h"
#include "clashcheck/clash_worker.h"
#include "corpa/records/crud.h"
#include "dialogs/questions/questions.h"
#include "fundora/cancel.h"
#include "fundora/text.h"
#include "model/copy_move/bars_in_openings.h"
#include "model/operations/clash_check.h"
#include "model/operations/clash_logs.h"
#include "model/operations/reference_models.h"
#include "model/operations/tool_launchers.h"
#include "view/selection/highlight_views.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

struct Request_s {
    clashObjects_s objects;
    bool betweenParts, betweenReferences, insideReferences;
    bool showsLog;  // at its end
};

class CClashCheckProgress;
CClashCheckProgress* current = nullptr;    // the run that is going on
bool isEnding = false, isStopped = false;  // who hears of a clash may stop the run, also in its last part, which can only be asked to end
void (*clashDetected)() = nullptr;
void (*checkDone)() = nullptr;
// Goes on counting from run to run until expClashCheckResetClashCount sets it to 0.
int clashCount = 0;
// The next clash overwrites it, so a listener that wants each one has to fetch it within its call.
std::optional<model::ClashRecord_s> latest;

// The record and the count are set before the callback, because the listener reads both through
// the exported methods.
void report(const model::ClashRecord_s& clash) {
    latest = clash;
    ++clashCount;
    if (clashDetected) clashDetected();
}

void tellStatus(const std::string& text) { kit_daf_setstatusbartext("main_frame", "status_text_1", text.c_str()); }

// Collects first and reports afterwards. The result counts the clashes that were reported, which
// are fewer than those found if a listener stops the run.
int checkOurs(const std::vector<int>& ids, bool allPairs) {
    constexpr int solidOptions = 0x210DF;
    std::vector<model::ClashRecord_s> clashes;
    ClashCheckObjectList(ids, solidOptions, true, allPairs, clashes);
    // Bars get two further tests here. Cancel skips them, but what was found until then is still
    // reported.
    for (const int id : ids)
        if (!cncl_cancel_pressed() && models().dbGetObjectType(id) == DB_REBAR && (cmdStandInOpening(id) || cmdLieInOtherConcrete(id)))
            clashes.push_back({.first = id, .second = models().GetFatherOfType(DB_REBAR, id), .kind = ClashOther});
    int told = 0;
    // Cleared right before the callbacks that may set it. A stop from within report takes effect
    // before the next clash, so the one just told still counts.
    isStopped = false;
    for (const model::ClashRecord_s& clash : clashes) {
        if (isStopped) break;
        const auto log = clash.kind == ClashInside ? LogClashInside : clash.kind == ClashOther ? LogClashOutside : LogClash;
        log(clash.first, clash.second, 0, 0);
        ++told;
        report(clash);
    }
    return told;
}

// A single part of the model that is missing from checked gives false; a model without parts gives
// true.
bool areAllParts(const std::vector<int>& checked) {
    const std::unordered_set<int> known(checked.begin(), checked.end());
    return std::ranges::all_of(productmodel::Structural().ObjectIds(DB_PART), [&known](int part) { return known.contains(part); });
}

void selectInClashColour(const std::vector<int>& ids) {
    // The mode has to be set before the objects are selected and is reset after the loop.
    // Listeners are notified once, at the end.
    sel_set_highlight_mode(GetClashColour());
    for (const int id : ids) selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
    sel_set_highlight_mode(-1);
    sel_notify_listeners();
}

// Serves a single run. When Begin has called OnFinished itself, it deletes the object, so nothing
// may use it after that.
class CClashCheckProgress : public IClashCheckProgress {
public:
    explicit CClashCheckProgress(Request_s request) : IClashCheckProgress(false), request(std::move(request)) {}

    // Pours and references need the engine; without it they are left out, and the log says so.
    void Begin() {
        // Set first, so that expClashCheckStop finds the run while the input is still being
        // written.
        current = this;
        BeginClashLog();
        const drSelection_t& foreign = request.objects.references;
        NoteUntested("albl_Clash_check_without_references", expClashCheckUnreadReferences(foreign));
        NoteUntested("albl_Clash_check_with_old_references", expClashCheckOutdatedReferences(foreign));
        NoteUntested("albl_Clash_check_without_lines", expClashCheckReferencesOfLines(foreign));
        NoteUntested("albl_Clash_check_without_incomplete", expClashCheckIncompletePieces(foreign));
        if (request.objects.NeedsEngine()) {
            auto writer = std::make_unique<ClashCheckInputWriter>();
            expClashCheckWriteInput(*writer, request.objects, references, request.betweenReferences, request.insideReferences);
            // After a successful start the object has to stay alive, since the engine's results
            // arrive through OnMessage and OnFinished.
            if (SetEngineFolder(applJoinPath(optOptions_c::Get().GetString("QZBIN"), "referenceplugins")) && Start(std::move(writer)))
                return;
            // Replaces the notes about single references, as none of them is tested now.
            untested = diaGetLabelText("albl_Clash_check_without_engine");
        }
        OnFinished(false);
        delete this;
    }

    void OnProgress(int done, int total) override {
        tellStatus(diaGetLabelText("albl_ClashChecking_in_progress_") + (" " + std::to_string(done)) + "/" + std::to_string(total));
    }

    void OnMessage(const ClashCheckMessage& message) override {
        if (message.kind == ClashCheckMessage::FailedSolid) {
            // Listeners hear of a failed body, but it isn't added to clashing, so by itself it
            // doesn't make the result "clashes found".
            const auto [id, piece] = Resolve(message.first);
            LogClashFailedSolid(id, message.text);
            hasFailedSolids = true;
            return report({.first = id, .firstSub = piece, .kind = message.kind});
        }
        const bool isInside = message.kind == ClashCheckMessage::Inside;  // the inner one is named last, and comes first in our records
        // For an inside message with first 7 and second 12, a is 12 and b is 7.
        const auto [a, subA] = Resolve(isInside ? message.second : message.first);
        const auto [b, subB] = Resolve(isInside ? message.first : message.second);
        const auto isPour = [](int id) { return models().dbGetObjectType(id) == DB_POUR_OBJECT; };
        // An id below 1 after Resolve has no object to name. A pour counts only against another
        // pour, in line with the pairs that the input leaves out.
        if (a < 1 || b < 1 || isPour(a) != isPour(b)) return;
        // Pieces 1 and 2 of model 50 give a == b with different subs and pass. IsClashExempt is
        // asked only about two different objects.
        if (a == b ? subA == subB : models().IsClashExempt(a, b)) return;  // two pieces of a reference model may well clash
        switch (message.kind) {
            case ClashCheckMessage::Inside: LogClashInside(a, b, subA, subB); break;
            case ClashCheckMessage::ExactMatch: LogClashExactMatch(a, b, subA, subB); break;
            case ClashCheckMessage::CutThrough: LogClashCutThrough(a, b, subA, subB); break;
            case ClashCheckMessage::ClashAtPoints:
                // Contact at a single point doesn't count: the two points must differ by at least
                // 1e-5 along one axis. Then it is logged like an ordinary clash.
                if (!HasLength(message.whole)) return;
                [[fallthrough]];
            case ClashCheckMessage::Clash:
            case ClashCheckMessage::OtherClash: LogClash(a, b, subA, subB); break;
            default: return;
        }
        // Two entries for a clash, which OnFinished halves: {4, 9, 4, 11} are 2 clashes.
        clashing.insert(clashing.end(), {a, b});
        report({a, b, subA, subB, message.kind, message.value});
    }

    void OnFinished(bool isCancelled) override {
        int found = static_cast<int>(clashing.size() / 2);
        // From here on expClashCheckStop sets isStopped instead of calling Cancel.
        isEnding = true;
        if (isCancelled) {
            selectInClashColour(clashing);
        } else {
            // A failure of the engine replaces earlier notes, while failed bodies are mentioned
            // only if there is nothing else to say.
            if (request.objects.NeedsEngine() && HasFailed()) untested = diaGetLabelText("albl_Clash_check_without_engine");
            if (hasFailedSolids && untested.empty()) untested = diaGetLabelText("albl_Clash_check_failed_solids");
            if (!untested.empty()) LogClashNote(untested);
            cncl_display_cancel_dialog(1000, "albl_ClashChecking_in_progress_");
            found += checkOurs(request.objects.ours, request.betweenParts);
            // A cancel during the program's own tests makes the whole run a cancelled one, though
            // its clashes stay in found and in the log.
            isCancelled = cncl_cancel_pressed() || isStopped;
            cncl_delete_cancel_dialog();
        }
        // "No clashes" of a new platform alone says nothing about the plant around it.
        const std::string range = areAllParts(request.objects.ours) ? "" : diaGetLabelText("albl_Clash_check_of_selected_only");
        if (!range.empty()) LogClashNote(range);
        EndClashLog(isCancelled);
        const std::string result = diaGetLabelText(isCancelled ? "albl_Clashchecking_canceled_by_user"
                                                   : found     ? "albl_ClashChecking_finished"
                                                               : "albl_Clashchecking_finished_No_collisions_detected");
        // What was left out takes the place of the result, so that an incomplete check doesn't
        // read like one without clashes.
        tellStatus((isCancelled || untested.empty() ? result : untested) + (isCancelled || range.empty() ? "" : " " + range));
        if (!untested.empty()) msgTellErrorListener(untested);
        if (found && !isCancelled) msgTellErrorListener(result + '\n' + GetLoggedClashes(20));
        // Cleared before checkDone, so that a listener can start the next run from its call;
        // otherwise start would ask about this one.
        current = nullptr;
        isEnding = false;
        if (request.showsLog && (found || !untested.empty() || IsClashLogDisplayed())) DisplayClashLog();
        if (checkDone) checkDone();
    }

private:
    // Notes are joined with ". ", and an empty list of names adds none.
    void NoteUntested(const char* text, const std::string& names) {
        if (!names.empty()) untested += (untested.empty() ? "" : ". ") + tools::FormatText(diaGetLabelText(text), names.c_str());
    }
    // Ids of the model come back unchanged with piece 0; an identifier such as -3 gives the
    // reference model and the number of its piece.
    std::pair<int, int> Resolve(int id) const {  // what the engine knows by a number of its own
        const auto found = references.find(id);
        return found == references.end() ? std::pair(id, 0) : found->second;
    }
    static bool HasLength(const ClashCheckMessage::Item_t& points) {
        constexpr double shortest = 1e-5;
        return std::abs(points[0] - points[3]) >= shortest || std::abs(points[1] - points[4]) >= shortest ||
               std::abs(points[2] - points[5]) >= shortest;
    }

    Request_s request;
    clashReferenceIds_t references;
    std::vector<int> clashing;  // pairs
    bool hasFailedSolids = false;
    std::string untested;  // a sentence about what the check has left out
};

// The values are the places of the buttons, counted from 1. Another answer counts as Continue and
// leaves the run alone.
enum Answer_e { Continue = 1, Restart, Stop };
Answer_e askAboutCurrent() {
    const int answer =
        diaAskQuestionRemembered("albl_ClashChecking_in_progress", "main_frame", "warning", "albl_Cancel_or_start_new_clashcheck",
                                 {"albl_Continue", "albl_Restart", "albl_Stop"}, "albl_do_not_show_this_message_again");
    return answer == Restart || answer == Stop ? static_cast<Answer_e>(answer) : Continue;
}

void start(Request_s request) {
    if (current) {
        const Answer_e answer = askAboutCurrent();
        if (answer != Continue) expClashCheckStop();
        // current is read again, since the run may have ended during the question or through the
        // stop. If it is still set, the new request is dropped.
        if (answer == Stop || current) return;
    }
    (new CClashCheckProgress(std::move(request)))->Begin();  // it deletes itself
}

void tellNothingIsSelected() {
    msgShowNumbered(msgSelectObjectsFirst, msgInfo);
    msgTellErrorListener("nothing is selected that can clash");  // a script would take the silence for "no clashes"
}

int checkSelection(Request_s request) {
    // This comes before the selection is collected and the input written, as both lead to the
    // contents of these files.
    cmdReadReplacedReferenceFiles();
    request.objects = expClashCheckCollect();
    if (!request.objects.IsEmpty()) {
        start(std::move(request));
        return 0;
    }
    tellNothingIsSelected();
    // A listener that waits for the end has to be told here, as no run will do it.
    if (checkDone) checkDone();
    return 0;
}

int startByOptions(bool showsLog) {
    optOptions_c& options = optOptions_c::Get();
    msgShowNumbered(msgClashCheckStarted, msgInfo);
    // The empty objects are filled in by checkSelection.
    return checkSelection({{},
                           options.GetBool("QZ_CLASH_CHECK_BETWEEN_PARTS"),
                           options.GetBool("QZ_CLASH_CHECK_BETWEEN_REFERENCES"),
                           options.GetBool("QZ_CLASH_CHECK_INSIDE_REFERENCE_MODELS"),
                           showsLog});
}

}  // namespace

int OpenClashCheckManager(const char* parameters) {
    // The tool comes first. If it can't be launched, the check runs on the selection at once, with
    // its log shown at the end.
    if (LaunchDotNetTool("ClashCheckManager.exe", parameters ? parameters : "", true)) return 1;
    if (selt_has_rows()) {
        startByOptions(true);
        return 1;
    }
    tellNothingIsSelected();
    return 0;
}

int StartClashCheck() { return startByOptions(false); }

int expClashCheckRun(bool betweenParts, bool betweenReferences, bool insideReferences) {
    return checkSelection({{}, betweenParts, betweenReferences, insideReferences, false});
}

// Works without the engine and without a progress object, so pours and reference models aren't
// tested and current stays as it is.
int expClashCheckPartsInProcess(int mode) { return checkOurs(expClashCheckCollect().ours, mode == 1); }

// False in the last part of a run, although current is still set and expClashCheckStop still
// returns 1.
bool expClashCheckIsRunning() { return current && !isEnding; }

int expClashCheckStop() {
    if (!current) return 0;
    if (isEnding)
        isStopped = true;
    else
        current->Cancel();
    return 1;
}

int clashStopWorker() { return expClashCheckStop(); }

int expClashCheckSetEventCallbacks(void (*detected)(), void (*done)()) {
    // A call with one of the two missing leaves the earlier callbacks in place.
    if (!detected || !done) return 0;
    clashDetected = detected;
    checkDone = done;
    return 1;
}

int expClashCheckResetClashCount() {
    if (!clashDetected || !checkDone) return 0;
    clashCount = 0;
    return 1;
}

int expClashCheckGetNumberOfClashes() { return clashCount; }

int expClashCheckGetDetectedClash(model::ClashRecord_s* clash) {
    // Gives 0 until a first clash has been reported. The record outlasts its run and a reset of
    // the count.
    if (!clash || !latest) return 0;
    *clash = *latest;
    return 1;
}
