#pragma once

// What other programs do while a user works: it leaves his selection as it is, asks him nothing and puts no message in his way. They can't
// read what stands on the screen, and get it as text.

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/plugins/refusals.h"
#include "fenestra/drive.h"
#include "fenestra/observer.h"
#include "plana/selection.h"
#include "scriva/macro.h"
#include "shell/script/listener.h"

struct qztClient_s {
    const int author = NextAuthor();         // of its steps of undo
    std::optional<drSelection_t> selection;  // its own, in the model of this folder; until it selects something, it has that of the user
    std::string model;
    std::string macroTold;           // of the one that it started last: why it has broken off, and what the user would have read
    bool hasMacroFailed = false;     // it has broken off, or a step of it was refused
    int lastChange = 0;              // the model's change stamp when its last call ended
    bool haveOthersChanged = false;  // the model, since it was saved

private:
    static int NextAuthor();
};

inline constexpr char qztWorkOfOthers[] =
    "the open model has work of the user, or of another client, that isn't saved yet; SaveModel saves it";
bool qztWouldLoseWork();  // somebody else than the client whose call runs has changed what isn't saved yet

// The client's call would do so, and is refused.
bool qztInterruptsUser();   // in a command that has picked something
bool qztTakesEditor();      // in which a drawing is open
bool qztInterruptsMacro();  // which would go on after it, in a model that is no longer as it was

// Questions are closed without an answer, and the texts gathered, while one lives.
class qztQuiet_c : fenestra::Observer_i {
public:
    struct Told_s {
        std::string text;
        std::vector<std::string> frames;  // that came up; their texts are written after that

        void Add(const std::string&);
        bool ReadFrames();  // and closes the messages and questions among them; true: a question has got no answer
    };
    explicit qztQuiet_c(Told_s&);
    ~qztQuiet_c() override;
    qztQuiet_c(const qztQuiet_c&) = delete;
    qztQuiet_c& operator=(const qztQuiet_c&) = delete;

private:
    void OnFrame(fenestra::FrameEvent_e, const char* frame) override;
    std::optional<int> OnQuestion(const fenestra::Question_s&) override;
    std::optional<std::string> OnFile(const fenestra::FileRequest_s&) override;

    Told_s& told;
    const applSpeaksToOthers_c others;
    const fenestra::drive::Hurry hurry;
    std::function<void(const std::string&)> errorListenerBefore, warningListenerBefore;
};

class qztSelectionTurn_c {  // the client's selection stands in place of the user's
public:
    enum class Lasts_e { No, Yes };                                                  // what it selects meanwhile is its own from now on
    qztSelectionTurn_c(std::shared_ptr<qztClient_s>, Lasts_e, bool isAsked = true);  // else that of the user stays, which takes no time
    ~qztSelectionTurn_c();
    qztSelectionTurn_c(const qztSelectionTurn_c&) = delete;
    qztSelectionTurn_c& operator=(const qztSelectionTurn_c&) = delete;

private:
    const std::shared_ptr<qztClient_s> client;
    const Lasts_e lasts;
    const std::string model;
    const drSelection_t ofUser;
    drSelection_t begin;
};

class qztChangesTurn_c {  // what changes the model while one lives is the work of this client
public:
    explicit qztChangesTurn_c(std::shared_ptr<qztClient_s>);
    ~qztChangesTurn_c();
    qztChangesTurn_c(const qztChangesTurn_c&) = delete;
    qztChangesTurn_c& operator=(const qztChangesTurn_c&) = delete;

private:
    const std::shared_ptr<qztClient_s> client, before;
    const int authorBefore;
};

class qztOutsideCall_c {
public:
    qztOutsideCall_c(const char* name, std::shared_ptr<qztClient_s>);
    ~qztOutsideCall_c();
    qztOutsideCall_c(const qztOutsideCall_c&) = delete;
    qztOutsideCall_c& operator=(const qztOutsideCall_c&) = delete;

    std::string Told();    // what a user would have read
    std::string WhyNot();  // of a call that has failed; the session log gets it, too

private:
    dotCall_c call;
    qztQuiet_c::Told_s told;
    const qztQuiet_c quiet{told};
    const qztChangesTurn_c changes;
    const qztSelectionTurn_c selection;
    const MacroCompany_t companyBefore;  // a macro that the call starts goes on after it
};
