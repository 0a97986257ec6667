/*
 * Shows a hint on the status line when an action or button leaves no trace. OnOperation stores the
 * name of an operation that has a text and posts Judge; an event that reaches Notice in between
 * empties the name, and Judge then stays silent. Commands go another way: the caller takes
 * acmdToldSoFar before the work and hands it to acmdTellOfIdleCommand after it, which speaks if
 * the number is still the same. Until acmdTellOfIdleActions has made the one watcher,
 * acmdNoticeEffect does nothing and the count holds messages alone.
 */
#include "commands/menu/idle_actions.h"

#include <string>
#include <string_view>

#include "analysis/manager/models_table.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "commands/acmd_command_stack.h"
#include "commands/named_callbacks.h"
#include "corpa/store/store.h"
#include "fenestra/commands.h"
#include "fenestra/observer.h"
#include "model/operations/reference_models.h"
#include "reports/content/operation_reports.h"
#include "view/selection/selection_table.h"

using namespace fenestra;

namespace {

// Empty means that no hint applies. A push of "apply_modify" in dialog "beam" first tries
// "beam_apply_modify"; without such a text the ending "_modify" leads to the shared "modify".
std::string keyOf(const drive::Operation_s& operation) {
    const auto word = [&](size_t i) {
        // An argument that is absent or holds no text reads as empty, so short argument lists need
        // no check by the callers.
        const auto* text = i < operation.arguments.size() ? std::get_if<std::string>(&operation.arguments[i]) : nullptr;
        return text ? *text : std::string();
    };
    if (operation.verb == "action") return word(0);
    if (operation.verb != "push") return {};
    if (const std::string own = word(0) + '_' + word(1); !msgGetTextOrDefault("idle", own, "").empty()) return own;
    // Has to come before the loop, where the ending "_get" would make it the Get button.
    if (word(1) == "attrib_get") return {};             // loads saved values
    for (const std::string button : {"get", "modify"})  // of the many dialogs that hold the properties of objects
        if (word(1) == button || word(1) == button + "_button" || word(1).ends_with('_' + button)) return button;
    return {};
}

class Watcher_c : Observer_i, model::store::StoreListener_i {
public:
    Watcher_c() {
        Attach(this);
        model::store::Db().AddListener(this);
    }

    void Notice() { action.clear(); }
    int CountWindows() const { return windows; }

private:
    void OnOperation(const drive::Operation_s& operation) override {
        Notice();
        windows += operation.verb == "answer" || operation.verb == "file";  // a question that was answered before it came
        if (!das_getcommandname()) diaMessageIsRead();
        // An answer or a file belongs to the operation that asked for it and so begins no new
        // deed.
        if (operation.verb != "answer" && operation.verb != "file") diaNextDeedBegins();
        if (operation.verb == "action" || operation.verb == "push") {
            if (!diaIsDialogDisplayed("progress_dialog")) cmdReadReplacedReferenceFiles();
            drive::Post(diaForgetReadRefusal);
            drive::Post(analysisModelsTableFollowSurroundings);
            drive::Post([] {  // locked objects, when nothing else has changed either. Of work that goes on its commit will tell
                if (!diaIsDialogDisplayed("progress_dialog")) qzReportOperationProblems();
            });
        }
        const std::string name = keyOf(operation);
        if (name.empty() || msgGetTextOrDefault("idle", name, "").empty()) return;
        action = name;
        // No handler here hears of the selection, so its size is kept for Judge to compare.
        selected = selt_count_selected(true);
        drive::Post([this] { Judge(); });
    }
    // With 3 objects selected at the click and 0 now, the action has had an effect and no hint is
    // shown. The name is emptied either way, so it is judged once.
    void Judge() {
        if (!action.empty() && !das_getcommandname() && selt_count_selected(true) == selected) {
            msgClearPrompt();
            msgShowInfo("idle", action);
        }
        action.clear();
    }

    void OnDisabledKey(const char* name) override {
        if (!msgGetTextOrDefault("idle", name, "").empty()) msgShowInfo("idle", name);
    }

    void OnObject(Change_e, int, const char* attribute) override {
        // The store reports this attribute when an action starts, which is no effect yet; a null
        // attribute counts as one.
        const bool isStarted = attribute && std::string_view(attribute) == "LASTACTIONID";
        isStarted ? acmd_note_started_action() : Notice();
    }
    void OnValue(int) override { Notice(); }
    void OnFrame(FrameEvent_e event, const char*) override {
        // Other frame events empty the name too, but do not count as something the user was told.
        windows += event == FrameEvent_e::Shown || event == FrameEvent_e::Raised;
        Notice();
    }
    // The watcher only listens: an empty result here and in OnFile, and false in OnChooser, give
    // no answer of its own.
    std::optional<int> OnQuestion(const Question_s&) override {
        ++windows;
        Notice();
        return std::nullopt;
    }
    std::optional<std::string> OnFile(const FileRequest_s&) override {
        Notice();
        return std::nullopt;
    }
    bool OnChooser(ChooserRequest_s&) override {
        Notice();
        return false;
    }
    void OnCommit(std::span<const model::store::Change_s> changes, model::store::Reason_e) override {
        if (!changes.empty()) Notice();
    }

    std::string action;  // that was started in this turn of the event loop, as long as nothing has come of it
    int selected = 0;
    int windows = 0;  // and questions that have appeared
};

}  // namespace

// Never deleted, because its constructor hands its address to fenestra and to the store.
static Watcher_c* watcher = nullptr;

void acmdTellOfIdleActions() {
    if (!watcher) watcher = new Watcher_c;
}

void acmdNoticeEffect() {
    if (watcher) watcher->Notice();
}

int acmdToldSoFar() { return diaMessageCount() + (watcher ? watcher->CountWindows() : 0); }

void acmdTellOfIdleCommand(int toldBefore) {
    const std::string waiting = acmd_stack_get_command_name(), command = waiting.empty() ? acmd_get_named_command() : waiting;
    // The problem report stands last because it may itself speak to the user; it is asked only
    // when nothing else has.
    if (command.empty() || acmdToldSoFar() != toldBefore || qzReportOperationProblems()) return;
    const bool hasOwn = !msgGetTextOrDefault("idle", command, "").empty();
    msgShowByMode("idle", hasOwn ? command : std::string("command"), msgPromptAndBell);
}
