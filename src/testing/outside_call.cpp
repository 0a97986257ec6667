/*
 * Surrounds a call from outside, and each step of a macro it starts, so that the user is disturbed
 * as little as possible. qztQuiet_c catches messages and questions as text, qztSelectionTurn_c
 * puts the user's selection back, and qztChangesTurn_c sets the author of changes and notes
 * whether others have changed the model. qztOutsideCall_c holds such guards for the call and sets
 * a Company_c that builds them anew for every macro step. They share the client's record, which
 * carries selection, change stamp and macro results from one call to the next.
 */
#include "testing/outside_call.h"

#include <algorithm>
#include <array>
#include <set>
#include <string_view>
#include <utility>

#include "base/messages/error_listener.h"
#include "base/model_library.h"
#include "commands/acmd_command_stack.h"
#include "corpa/store/authors.h"
#include "fenestra/drive.h"
#include "fenestra/guest.h"
#include "fenestra/overview.h"
#include "fundora/directory.h"
#include "plana/drawings.h"
#include "shell/lifecycle/open_questions.h"
#include "view/selection/selection_table.h"

using namespace fenestra;

namespace {

// Null while no outside call or macro step runs. Then the refusals below that look at it let
// everything pass, as the user may do what a client may not.
std::shared_ptr<qztClient_s> caller;  // whose call or macro runs

// Held by shared pointer, so it can outlast the call that set it. It keeps the texts and dialogs
// of all steps until the macro ends.
class Company_c : public MacroCompany_i {
public:
    explicit Company_c(std::shared_ptr<qztClient_s> client) : client(std::move(client)) {}
    ~Company_c() override { told.ReadFrames(); }

    // The guards last as long as the returned pointer. It is a pointer to void, yet it deletes a
    // whole Step_s, whose members end in reverse order. The results of an earlier macro are
    // cleared, so the client can't take them for those of this one.
    std::shared_ptr<void> BeginStep() override {
        client->macroTold.clear();
        client->hasMacroFailed = false;
        return std::shared_ptr<Step_s>(new Step_s{qztQuiet_c(told), qztChangesTurn_c(client),
                                                  qztSelectionTurn_c(client, qztSelectionTurn_c::Lasts_e::Yes), GuestScope(opened)});
    }
    void OnEnd(const std::string& problem, bool hasRefusedSteps) override {
        if (!problem.empty()) {  // dialogs half filled in would stand in the way of the user, and of the next macro
            // Closing the dialogs may itself raise messages, so it needs the guards of a step.
            // BeginStep clears the results, which is why they are filled in only afterwards.
            const auto step = BeginStep();
            CloseDialogsOf(opened);
        }
        // Must come before the texts are joined, as it adds those of the frames to told.text.
        const bool isAsked = told.ReadFrames();
        qztQuiet_c::Told_s all;
        all.Add(problem);
        all.Add(told.text);
        client->macroTold = all.text;
        // A question counts as failure too, since nobody was there to answer it.
        client->hasMacroFailed = !problem.empty() || hasRefusedSteps || isAsked;
    }

private:
    struct Step_s {
        qztQuiet_c quiet;
        qztChangesTurn_c changes;
        qztSelectionTurn_c selection;
        GuestScope guest;
    };
    const std::shared_ptr<qztClient_s> client;
    qztQuiet_c::Told_s told;
    // Shared by all steps, so that the end can close what any of them opened.
    std::set<int> opened;  // dialogs
};

}  // namespace

// ---- What it tells

void qztQuiet_c::Told_s::Add(const std::string& piece) {
    // A piece that the text already contains is dropped: after "no part found", "no part" adds
    // nothing, while the other way round both are kept.
    if (!piece.empty() && text.find(piece) == text.npos) text += (text.empty() ? "" : "\n") + piece;
}

bool qztQuiet_c::Told_s::ReadFrames() {
    bool isAsked = false;
    // The list is emptied before the walk, so frames shown while others are closed go into a new
    // list and don't disturb this one.
    for (const std::string& frame : std::exchange(frames, {})) {
        const auto notice = drive::NoticeIn(frame);
        const auto question = drive::QuestionIn(frame);
        // Frames that hold neither a notice nor a question are left open.
        if (!notice && !question) continue;
        Add(notice ? notice->text : question->text);
        isAsked |= question.has_value();
        drive::CloseFrame(frame);
    }
    return isAsked;
}

qztQuiet_c::qztQuiet_c(Told_s& told)
    : told(told),
      errorListenerBefore(msgSetErrorListener([this](const std::string& text) { this->told.Add(text); })),
      warningListenerBefore(msgSetWarningListener([this](const std::string& text) { this->told.Add(text); })) {
    // The listeners and this registration point to the object itself, so it must stay at its
    // address until the destructor has taken them back.
    AttachFirst(this);
}

// Puts back the listeners found at the start, so one of these can stand inside another, as long as
// the inner one ends first.
qztQuiet_c::~qztQuiet_c() {
    Detach(this);
    msgSetErrorListener(std::move(errorListenerBefore));
    msgSetWarningListener(std::move(warningListenerBefore));
}

// Only the name is noted here; ReadFrames reads and closes the frame later.
void qztQuiet_c::OnFrame(FrameEvent_e event, const char* frame) {
    if (event == FrameEvent_e::Shown) told.frames.emplace_back(frame);
}

// With a single button there is nothing to choose, so it gets 1; with more the answer is 0. The
// message is kept either way.
std::optional<int> qztQuiet_c::OnQuestion(const Question_s& question) {
    told.Add(question.message);
    return question.buttons.size() == 1 ? 1 : 0;
}

std::optional<std::string> qztQuiet_c::OnFile(const FileRequest_s& request) {
    told.Add(request.title);
    return "";
}

// ---- What it selects

qztSelectionTurn_c::qztSelectionTurn_c(std::shared_ptr<qztClient_s> client, Lasts_e lasts, bool isAsked)
    : client(std::move(client)), lasts(lasts), model(db_get_project_directory_name()), ofUser(selt_get_rows()) {
    // The client's own selection comes back only in the model it was made in, as identifiers mean
    // something else in another.
    if (isAsked && this->client->selection && this->client->model == model) selt_replace(*this->client->selection);
    // Read after that replacement, so bringing back the client's selection doesn't count as a
    // change.
    begin = selt_get_rows();
}

qztSelectionTurn_c::~qztSelectionTurn_c() {
    if (model != db_get_project_directory_name()) return;  // another model has been opened
    // Only a turn that lasts, and that has changed something, is remembered for the client.
    if (const drSelection_t end = selt_get_rows(); lasts == Lasts_e::Yes && end != begin) {
        client->selection = end;
        client->model = model;
    }
    selt_replace(ofUser);
}

// ---- What it changes

int qztClient_s::NextAuthor() {
    // The first client gets the number after that of the user, and each further one the next, so
    // none shares an author with the user.
    static int last = model::store::User;
    return ++last;
}

// Takes the place of the former caller and keeps it, so that turns can be nested.
qztChangesTurn_c::qztChangesTurn_c(std::shared_ptr<qztClient_s> client)
    : client(client), before(std::exchange(caller, client)), authorBefore(model::store::SetAuthor(client->author)) {
    // The stamp was noted when this client's last turn ended: if it was 7 and is now 8, someone
    // else has made a change. That stays noted over further turns, until the model has no unsaved
    // changes.
    const bool isChangedMeanwhile = client->lastChange != models().GetChangeStamp();
    client->haveOthersChanged = models().HasUnsavedChanges() && (client->haveOthersChanged || isChangedMeanwhile);
}

qztChangesTurn_c::~qztChangesTurn_c() {
    client->lastChange = models().GetChangeStamp();
    caller = before;
    model::store::SetAuthor(authorBefore);
}

// Unsaved edits count whoever made them, but unsaved changes of the model only if others had a
// part in them: a client may throw away its own.
bool qztWouldLoseWork() {
    return caller && models().IsModelOpen() && (cmdHasUnsavedEdits() || (models().HasUnsavedChanges() && caller->haveOthersChanged));
}

// A command that has no inputs yet does not count as being in the middle.
bool qztInterruptsUser() {
    const acmd_stack_frame_t* command = acmd_stack_get_top();
    if (!caller || !command || command->context->inputs.empty()) return false;
    dotRefuse("the user is in the middle of a command; ask again later");
    return true;
}

bool qztTakesEditor() {
    if (!caller || drawings::Drawings_i::Get()->GetEditorMode() != drawings::EDITOR_DRAWING) return false;
    dotRefuse("a drawing is open, and would be closed");
    return true;
}

// Unlike the two above, this also holds when no outside caller runs.
bool qztInterruptsMacro() {
    if (!MacroIsRunning()) return false;
    dotRefuse("a macro is running; ask again when MacroIsRunning tells of its end");
    return true;
}

// ---- A call

static bool asksForSelection(std::string_view method) {  // not where objects go by their identifiers: programs ask so for thousands
    constexpr std::array byIdentifier{"GetObjectType",
                                      "GetConnectionStatus",
                                      "GetConnectionTimedOutCount",
                                      "GetConnectionChildren",
                                      "SetObjectParameterInt",
                                      "SetObjectParameterDouble",
                                      "SetObjectParameterString",
                                      "CreateConnection",
                                      "CreateSavepoint",
                                      "DeleteSavepoint",
                                      "MacroIsRunning"};
    // Any method not listed gets the client's selection back, which is right for an unknown one. A
    // new method that goes by identifiers belongs in the list, to spare that work.
    return std::ranges::find(byIdentifier, method) == byIdentifier.end();
}

// Only SelectAllObjects leaves its selection to the client for later calls; what other calls
// select is dropped at their end.
qztOutsideCall_c::qztOutsideCall_c(const char* name, std::shared_ptr<qztClient_s> client)
    : call(name),
      changes(client),
      selection(client, std::string_view(name) == "SelectAllObjects" ? qztSelectionTurn_c::Lasts_e::Yes : qztSelectionTurn_c::Lasts_e::No,
                asksForSelection(name)),
      companyBefore(MacroSetCompany(std::make_shared<Company_c>(client))) {}

qztOutsideCall_c::~qztOutsideCall_c() {
    MacroSetCompany(companyBefore);
    // Called for its effect: frames still open with a notice or question are read and closed.
    Told();
}

// Frames are only noted while the call runs, so they must be read before the text is complete.
std::string qztOutsideCall_c::Told() {
    told.ReadFrames();
    return told.text;
}

// What the program told during the call goes in first, as a refusal; the general guess is added
// after it. Meant for a call that has failed, as it gives a reason even if nothing was told.
std::string qztOutsideCall_c::WhyNot() {
    if (const std::string text = Told(); !text.empty()) dotRefuse(text);
    dotSuspect("it names no such object or file, or can't be done with it");
    call.TellRefusal([] { return std::string(); });
    return dotLastRefusal();
}
