/*
 * Keeps the list of observers and passes notices and questions on to them. A notice goes through
 * ForEach to the whole list, a question through FirstAnswer until one answers. The pointers are
 * not owned: an observer must call Detach before it is destroyed.
 */
#include "fenestra/observer.h"

#include <algorithm>

#include "fenestra/inside/notices.h"

namespace fenestra {
namespace {

std::vector<Observer_i*>& Observers() {
    static auto& observers = *new std::vector<Observer_i*>;  // some detach at the very end of the process
    return observers;
}

template <class Call>
void ForEach(Call call) {
    // The size is read again in each round, so one that attaches at the end during a call also
    // hears this notice.
    auto& observers = Observers();
    for (size_t i = 0; i < observers.size(); ++i) call(*observers[i]);  // one of them may detach itself
}

// The first answer counts.
template <class Answer, class Call>
Answer FirstAnswer(Call call) {
    // An answer may take long, and observers may come and go meanwhile. The copy keeps the loop
    // intact, and the count skips those that have detached. An optional that holds 0 is an answer
    // too.
    const auto observers = Observers();
    for (Observer_i* observer : observers)
        if (std::ranges::count(Observers(), observer))
            if (Answer answer = call(*observer)) return answer;
    return Answer();
}

}  // namespace

void Attach(Observer_i* observer) {
    if (observer && !std::ranges::count(Observers(), observer)) Observers().push_back(observer);
}

// The pointer must not be null or attached already, as neither is tested here.
void AttachFirst(Observer_i* observer) { Observers().insert(Observers().begin(), observer); }

void Detach(Observer_i* observer) { std::erase(Observers(), observer); }

void NotifyObject(Change_e change, int object, const char* attribute) {
    ForEach([=](Observer_i& o) { o.OnObject(change, object, attribute); });
}
void NotifyValue(int field) {
    ForEach([=](Observer_i& o) { o.OnValue(field); });
}
void NotifyFrame(FrameEvent_e event, const std::string& frame) {
    ForEach([&](Observer_i& o) { o.OnFrame(event, frame.c_str()); });
}
void NotifyFocus(const std::string& dialog, const std::string& field) {
    ForEach([&](Observer_i& o) { o.OnFocus(dialog.c_str(), field.c_str()); });
}
void NotifyCursor(int kind) {
    ForEach([=](Observer_i& o) { o.OnCursor(kind); });
}
void NotifyOperation(const drive::Operation_s& operation) {
    ForEach([&](Observer_i& o) { o.OnOperation(operation); });
}

void NotifyMissed() {
    ForEach([](Observer_i& o) { o.OnMissed(); });
}

void NotifyDisabledKey(const char* action) {
    ForEach([=](Observer_i& o) { o.OnDisabledKey(action); });
}

std::optional<int> AskObservers(const Question_s& question) {
    return FirstAnswer<std::optional<int>>([&](Observer_i& o) { return o.OnQuestion(question); });
}
std::optional<std::string> AskObservers(const FileRequest_s& request) {
    return FirstAnswer<std::optional<std::string>>([&](Observer_i& o) { return o.OnFile(request); });
}
bool AskObservers(ChooserRequest_s& request) {
    return FirstAnswer<bool>([&](Observer_i& o) { return o.OnChooser(request); });
}
bool PumpObservers(int milliseconds) {
    bool hadInput = false;
    // Each observer gets its turn, even after one had input, and each gets the full time.
    ForEach([&](Observer_i& o) { hadInput |= o.OnPump(milliseconds); });
    return hadInput;
}

}  // namespace fenestra
