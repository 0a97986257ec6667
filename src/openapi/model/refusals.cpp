/*
 * Keeps the reason why a .NET call was refused and writes it to the log. A dotCall_c makes itself
 * the current call of its thread and puts the outer one back when it ends, so nested calls keep
 * their reasons apart. dotRefuse leaves the reason with the current call, and TellRefusal joins it
 * with the values of the records into one line.
 */
#include "openapi/model/refusals.h"

#include <algorithm>
#include <array>
#include <map>
#include <mutex>
#include <utility>

#include "base/model_library.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "scriva/host.h"

namespace {

thread_local dotCall_c* current = nullptr;

// Programs also find out by these calls whether there is something: then 0 is the answer, and a log full of it would hide the rest.
bool isQuestion(std::string_view call) {
    // Found anywhere in the name and with its case: dotExportSelectReferenceModel is a question
    // because of Select.
    constexpr std::array words{"Get", "Select", "Enumerat", "Exist", "Compare", "Matches", "Query", "Is", "NextPage"};
    return std::ranges::any_of(words, [call](const char* word) { return call.find(word) != call.npos; });
}

// True for the first 20 times a name is asked about, false from the 21st on. The map keeps only
// views, so the names must last as long as the program, as those from __builtin_FUNCTION do.
bool isToldAgain(const char* call) {
    constexpr int often = 20;
    static std::mutex mutex;
    static std::map<std::string_view, int> told;
    const std::lock_guard lock(mutex);
    return told[call]++ < often;
}

void tell(const char* call, std::string_view text) { logText(1, "Warning: " + std::string(call) + ": " + std::string(text) + "\n"); }

}  // namespace

int dotRefuse(std::string_view reason) {
    // The first reason stays: it comes from nearest the cause, and a more general one that follows
    // doesn't replace it.
    if (current && current->reason.empty()) current->reason = reason;
    return 0;
}

void dotNotice(std::string_view remark) {
    if (current) tell(current->name, remark);
}

std::string dotQuoted(std::string_view text) {
    constexpr size_t longest = 80;
    std::string shown = tools::CutUtf8(text, longest);
    // Line breaks and other control characters would tear the log line apart.
    std::ranges::replace_if(
        shown, [](char c) { return static_cast<unsigned char>(c) < ' ' || c == 0x7f; }, '?');
    return '"' + shown + '"';
}

dotCall_c::dotCall_c(const char* name) : name(name), outer(std::exchange(current, this)) {}
dotCall_c::~dotCall_c() { current = outer; }

bool dotCall_c::IsOnItsThread() const {
    if (scriva::host::IsUserThread()) return true;
    tell(name, "refused, for it came from another thread than that of the user interface, which loads the system");
    return false;
}

void dotCall_c::TellRefusal(const std::function<std::string()>& values) {
    // Done before the early returns, so that the mark passes outward through several nested calls
    // of one name and a single refusal isn't logged at each level.
    if (outer && outer->name == name) outer->isTold = true;
    if (isTold) return;
    // Only a question without a reason is counted and silenced. The values are put together after
    // this, so a silent call doesn't pay for them.
    if (reason.empty() && isQuestion(name) && !isToldAgain(name)) return;
    const std::string given = values();
    tell(name, (reason.empty() ? "nothing was done" : reason) + (given.empty() ? "" : " (" + given + ")"));
}

// --- Values ------------------------------------------------------------------------------------------------

namespace {
void add(std::string& out, const char* name, std::string_view value) {
    if (!out.empty()) out += ", ";
    out.append(name).append(" ").append(value);
}
}  // namespace

void dotTellValue(std::string& out, const char* name, std::string_view text) {
    if (!text.empty()) add(out, name, dotQuoted(text));
}
void dotTellValue(std::string& out, const char* name, int32_t number) { add(out, name, std::to_string(number)); }
void dotTellValue(std::string& out, const char* name, double number) { add(out, name, tools::ShortestNumber(number)); }

void dotTellObject(std::string& out, const char* name, int32_t id) {
    // Without an open model nothing can be looked up, and the id is told without a remark.
    const bool isMissing = id && models().IsModelOpen() && !models().dbGetObjectType(id);
    add(out, name, id ? std::to_string(id) + (isMissing ? ", which the model hasn't" : "") : "none");
}
