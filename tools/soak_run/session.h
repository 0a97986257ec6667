#pragma once

#include <cstdio>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

#include "corpa/store/journal.h"
#include "dice.h"
#include "fenestra/observer.h"

// Seconds; after them it counts as a hang. The sanitizers slow a large solid down thirty times, and the machine may be busy.
#ifdef __SANITIZE_ADDRESS__
constexpr unsigned longestStep = 600;
#else
constexpr unsigned longestStep = 120;
#endif

struct Failure_s : std::runtime_error {
    using runtime_error::runtime_error;
};

struct Tally_s {  // what was really done
    int steps = 0, commands = 0, interrupts = 0, questions = 0, undoChecks = 0, reopens = 0;
    std::set<std::string> actions, dialogs;
    std::map<int, int> made;  // objects, by type
};

// The running system, logged in, with the folder as the user's home. All that is done to it is a line of a script, which stands in
// steps.txt before it runs, so that the file tells what led to a crash. Questions are answered by the dice.
class Session_c : fenestra::Observer_i, model::store::StoreListener_i {
public:
    Session_c(const std::string& folder, Dice_c& dice);
    ~Session_c() override;

    using Words_t = std::vector<std::string>;
    bool Do(const Words_t& words);  // false: a user could not. A counted assertion or a flaw in the model is a failure
    bool DoLine(const std::string& line);
    void Must(const Words_t& words);             // that is one, too
    Words_t OpenPopup(const std::string& view);  // its entries
    void Note(const std::string& comment);
    const std::string& Told() const;  // what the last line brought, in the program's words

    const std::string folder;
    Tally_s tally;
    int fixedAnswer = 0;           // the button for all questions; 0: by the dice
    int undone = 0;                // steps, less those that were redone; some pass by together, and some undos find nothing
    bool isPlaying = false;        // a script, which has its answers
    std::function<void()> onLoad;  // another model stands in the store, and nobody has worked on it yet

private:
    void Write(const std::string& text);
    std::optional<int> OnQuestion(const fenestra::Question_s&) override;
    std::optional<std::string> OnFile(const fenestra::FileRequest_s&) override;
    void OnObject(fenestra::Change_e, int object, const char* attribute) override;
    void AnswerInScript(const Words_t& words);
    void OnCommit(std::span<const model::store::Change_s>, model::store::Reason_e) override;
    void OnReload() override {
        if (onLoad) onLoad();
    }

    Dice_c& dice;
    FILE* script;
    Words_t popupEntries;
    std::string running;    // the last line of the script
    std::set<int> changed;  // by it; views aside
};
