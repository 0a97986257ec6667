#include "base/plugins/refusals.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <map>
#include <mutex>
#include <utility>

#include "base/model_library.h"
#include "fenestra/guest.h"
#include "fundora/assert_context.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "scriva/host.h"

namespace {

thread_local dotCall_c* current = nullptr;
std::string lastRefusal;

// Programs also find out by these calls whether there is something: then 0 is the answer, and a log full of it would hide the rest.
bool isQuestion(std::string_view call) {
    constexpr std::array words{"Get",   "Select", "Enumerat", "Exist",     "Compare",    "Matches",
                               "Query", "Is",     "NextPage", "dotImport", "dotGrImport"};
    return std::ranges::any_of(words, [call](const char* word) { return call.find(word) != call.npos; });
}

// What is mostly wrong with the calls of a family, for those that tell nothing better. The first one that fits counts.
std::string_view usualReason(std::string_view call) {
    constexpr std::pair<std::string_view, std::string_view> reasons[] = {
        {"Commit", "there is nothing to commit"},
        {"FromFolder", "the folder has no such file, or it can't be read"},
        {"ToFile", "the catalog has no such entry, or the file can't be written"},
        {"dotcat", "the catalog has no such entry, or can't take it as it is"},
        {"dotdia", "no such dialog or field is there, or it doesn't take this value"},
        {"DMHandle", "there is no such handle, or its place is none"},
        {"Temporary", "there is nothing to draw, or no view to draw it in"},
        {"ClipPlane", "there is no such view or plane"},
        {"Das", "there is no such action or command, or it can't be chosen now"},
        {"Snap", "there is no such view"},
        {"View", "there is no such view"},
        {"Phase", "there is no such object or phase"},
        {"Report", "there is no such report template, or the file can't be written"},
        {"PrintDrawing", "there is no such drawing or printer, the drawing is open, or the file can't be written"},
        {"WebModel", "its folder is missing, or the file can't be written"},
        {"PluginInput", "no plug-in asks for input"},
        {"DefineInput", "no plug-in asks for input"},
        {"SetInput", "it has no objects or points, or no plug-in asks for them"},
        {"UIObject", "its request is none, or nothing was picked"},
        {"List", "the list has no such place, or its pieces don't follow each other"},
        {"Create", "its points, its parts or one of its values make no such object"},
        {"Insert", "its points, its parts or one of its values make no such object"},
        {"Modify", "the object is of another kind or locked, or a value is none that it can have"},
    };
    for (const auto& [piece, reason] : reasons)
        if (call.find(piece) != call.npos) return reason;
    return isQuestion(call) ? "it found nothing" : "a value is none that it takes";
}

bool isToldAgain(const std::string& text) {
    constexpr int often = 20;
    static std::mutex mutex;
    static std::map<std::string, int> told;
    const std::lock_guard lock(mutex);
    return told[text]++ < often;
}

void tell(const char* call, std::string_view text) { logText(1, "Warning: " + std::string(call) + ": " + std::string(text) + "\n"); }

}  // namespace

int dotRefuse(std::string_view reason) {
    if (current && current->reason.empty()) current->reason = reason;
    return 0;
}

int dotRefuseToClient(const std::string& reason) {
    fenestra::RefuseGuest(reason);
    return dotRefuse(reason);
}

const std::string& dotLastRefusal() { return lastRefusal; }

void dotSuspect(std::string_view flaw) {
    if (current && current->suspicion.empty()) current->suspicion = flaw;
}

void dotNotice(std::string_view remark) {
    if (current && isToldAgain(current->name + std::string(remark))) tell(current->name, remark);
}

std::string dotQuoted(std::string_view text) {
    constexpr size_t longest = 80;
    std::string shown = tools::CutUtf8(text, longest);
    std::ranges::replace_if(
        shown, [](char c) { return static_cast<unsigned char>(c) < ' ' || c == 0x7f; }, '?');
    return '"' + shown + '"';
}

dotCall_c::dotCall_c(const char* name) : name(name), outer(std::exchange(current, this)) {
    static const bool isHeard = [] {
        mainSetAssertContext([](std::string_view expectation) {
            dotSuspect("it expects " + std::string(expectation));
            return current ? std::string(", in ") + current->name : "";
        });
        return true;
    }();
    (void)isHeard;
}
dotCall_c::~dotCall_c() {
    current = outer;
    if (!outer) logger::Flush();  // its program may look there for the reason at once, or be killed
}

bool dotCall_c::IsOnItsThread() const {
    if (scriva::host::IsUserThread()) return true;
    tell(name, "refused, for it came from another thread than that of the user interface, which loads the system");
    return false;
}

void dotCall_c::TellRefusal(const std::function<std::string()>& values) {
    if (outer && outer->name == name) outer->isTold = true;
    if (isTold) return;
    if (reason.empty() && isQuestion(name) && !isToldAgain(name)) return;
    const std::string given = values();  // which may show what is wrong
    const std::string why = !reason.empty() ? reason : !suspicion.empty() ? suspicion : std::string(usualReason(name));
    lastRefusal = why + (given.empty() ? "" : " (" + given + ")");
    tell(name, lastRefusal);
}

// --- Values ------------------------------------------------------------------------------------------------

namespace {

bool isAboutObject(std::string_view call, std::string_view value) {
    constexpr std::array words{"Modify", "Delete", "Select", "Manipulate", "Attach", "Move"};
    return value == "object" && std::ranges::any_of(words, [call](const char* word) { return call.find(word) != call.npos; });
}

void add(std::string& out, const char* name, std::string_view value) {
    if (!out.empty()) out += ", ";
    out.append(name).append(" ").append(value);
}
}  // namespace

void dotTellValue(std::string& out, const char* name, std::string_view text) {
    const bool isOfSavedValues = name == std::string_view("file") && current && std::strstr(current->Name(), "Attribute");
    if (isOfSavedValues) dotSuspect(text.empty() ? "it names no saved values" : "there are no saved values of this name");
    if (!text.empty()) add(out, name, dotQuoted(text));
}
void dotTellValue(std::string& out, const char* name, int32_t number) { add(out, name, std::to_string(number)); }
void dotTellValue(std::string& out, const char* name, double number) { add(out, name, tools::ShortestNumber(number)); }

void dotTellObject(std::string& out, const char* name, int32_t id) {
    const std::string what = id && models().IsModelOpen() ? models().GetDescription(id) : "";
    const bool isMissing = id && models().IsModelOpen() && what.empty();
    if (isMissing) dotSuspect("the model has no object " + std::to_string(id));
    if (!id && current && isAboutObject(current->Name(), name)) dotSuspect("it names no object");
    add(out, name, id ? std::to_string(id) + (isMissing ? ", which the model hasn't" : what.empty() ? "" : ", a " + what) : "none");
}

void dotSuspectNumbers(const void* record, size_t size) {
    constexpr uint64_t patterns[] = {0x7ff0000000000000, 0xfff0000000000000, 0x7ff8000000000000,
                                     0xfff8000000000000};  // as programs have them
    for (size_t at = 0; at + sizeof(uint64_t) <= size; at += sizeof(uint64_t)) {
        uint64_t bits;
        std::memcpy(&bits, static_cast<const char*>(record) + at, sizeof bits);
        if (std::ranges::count(patterns, bits)) return dotSuspect("one of its numbers is infinite or undefined");
    }
}
