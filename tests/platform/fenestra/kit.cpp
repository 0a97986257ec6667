#include "kit.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "fenestra/commands.h"
#include "fenestra/dialogs.h"
#include "fenestra/objects.h"
#include "fenestra/services.h"
#include "support/folders.h"

std::string trace;

std::string TakeTrace() { return std::exchange(trace, ""); }

void Describe(const std::string& text) {
    const TemporaryFolder folder;
    writeFile(folder / "test.ail", text);
    ASSERT_EQ(das_readail((folder / "test.ail").c_str(), nullptr), 0);
}

void Kit::TearDown() {
    das_sendmessage("INTERRUPT");
    while (const int frame = dao_findobject(1, "frame", nullptr, 0)) ASSERT_EQ(dao_deleteobject(frame), 0);
    const int globals = dao_findobject(1, "globals", "globals", 0);
    for (const char* hook :
         {"INTERRUPTCALLBACK", "CREATECONTEXT", "DELETECONTEXT", "INPUTINFOCALLBACK", "SELECTORFILTER", "SELECTORCURSOR"})
        dao_setattributes(globals, {{hook, nullptr}});
    EXPECT_EQ(fenestra::drive::UnusedAnswers(), 0);
    trace.clear();
}

// --- What the system exports for the kit
// ---------------------------------------------------------------------------------------------------------

namespace {

void Note(const std::string& text) { trace += text + ' '; }
std::string Or(const char* text) { return text ? text : "null"; }

int notePressed(const char* dialog, const char* button, int reason, const char* parameter) {
    Note(Or(dialog) + '.' + Or(button) + '(' + std::to_string(reason) + ',' + Or(parameter) + ')');
    return 0;
}

int stayOpen(const char*, const char*) {
    Note("stay");
    return 1;
}

int refuseChange() {
    Note("refuse");
    return FNK_ERROR_REFUSED;
}

int closeOwnDialog(const char* dialog) {
    Note("close");
    dad_deletedialog(dialog);
    return 0;
}

void noteParameter(const char* parameter) { Note("action:" + Or(parameter)); }

int noteThird(const char*, const char*, const char* parameter) {
    Note("third:" + Or(parameter));
    return 0;
}

// Stored in metres, shown in millimetres.
const void* formatLength(const char*, const char*, int type, const void* value) {
    static std::string shown;
    static double length;
    if (type == 1) {
        shown = std::to_string(std::lround(*static_cast<const double*>(value) * 1000)) + " mm";
        return shown.c_str();
    }
    const std::string text = static_cast<const char*>(value);
    if (type == 3) return text.starts_with('x') ? nullptr : value;
    if (text.empty()) return nullptr;
    length = std::stod(text) / 1000;
    return &length;
}

const char* formatUpper(const char*, const char*, int type, const char* value) {
    static std::string text;
    text = value;
    if (type == 3) std::ranges::transform(text, text.begin(), toupper);
    return text.c_str();
}

const void* limitNumber(const char*, const char*, int type, void* value) {  // checks only
    if (type == 1) *static_cast<int32_t*>(value) = std::clamp(*static_cast<int32_t*>(value), 0, 10);
    return type == 3 ? value : nullptr;
}

int noteState(void* context, int, const char* parameter) {
    int& calls = *static_cast<int*>(context);
    Note(Or(parameter) + std::to_string(++calls));
    return 0;
}

int takePoint(void*, void*, const fnk_event_t* event, const char* parameter) {
    Note("point(" + std::to_string(std::lround(event->x[0])) + ',' + std::to_string(std::lround(event->y[0])) + ',' + Or(parameter) + ')');
    return 0;
}

int takeCase(void*, int, const char* parameter) {
    Note("case:" + Or(parameter));
    das_settransitioncase(parameter);
    return 0;
}

int refuseCase(void*, int, const char* parameter) {
    Note("no:" + Or(parameter));
    das_settransitioncase(parameter);
    return 1;
}

int startInside(void*, int, const char* parameter) {
    Note("start:" + Or(parameter));
    das_startcommand(parameter, "inner");
    return 0;
}

int interruptInside(void* context, int, const char*) {
    das_sendmessage("INTERRUPT");
    *static_cast<int*>(context) = 7;  // the block is still there
    Note("interrupted");
    return 0;
}

int noteLed() {
    Note("led:" + Or(das_gettransitioncase()));
    return 0;
}

int countUp(int64_t* context) {
    ++*context;
    return 0;
}

}  // namespace

DA_EXPORT const da_userfunc_entry_t da_userfunc[] = {{"notePressed", da_bind<notePressed>},
                                                     {"stayOpen", da_bind<stayOpen>},
                                                     {"refuseChange", da_bind<refuseChange>},
                                                     {"closeOwnDialog", da_bind<closeOwnDialog>},
                                                     {"noteParameter", da_bind<noteParameter>},
                                                     {"noteThird", da_bind<noteThird>},
                                                     {"formatLength", da_bind<formatLength>},
                                                     {"formatUpper", da_bind<formatUpper>},
                                                     {"limitNumber", da_bind<limitNumber>},
                                                     {"noteState", da_bind<noteState>},
                                                     {"takePoint", da_bind<takePoint>},
                                                     {"takeCase", da_bind<takeCase>},
                                                     {"refuseCase", da_bind<refuseCase>},
                                                     {"startInside", da_bind<startInside>},
                                                     {"interruptInside", da_bind<interruptInside>},
                                                     {"noteLed", da_bind<noteLed>},
                                                     {"countUp", da_bind<countUp>},
                                                     {nullptr, nullptr}};

DA_EXPORT const da_structsize_t da_structsizes[] = {DA_STRUCT(test_part_t), DA_STRUCT(test_row_t), DA_STRUCT(test_small_t), {nullptr, 0}};

namespace {
const da_field_t partFields[] = {
    DA_FIELD(test_part_t, "profile", profile),   DA_FIELD(test_part_t, "number", number),   DA_FIELD(test_part_t, "length", length),
    DA_FIELD(test_part_t, "visible", isVisible), DA_FIELD(test_part_t, "kind", kind),       DA_FIELD(test_row_t, "colNumber", number),
    DA_FIELD(test_row_t, "colName", name),       DA_FIELD(test_row_t, "colWeight", weight), {nullptr, 0, 0}};
const da_field_t wrongFields[] = {{"number", 64, 4}, {"only", 0, 4}, {nullptr, 0, 0}};  // the first lies outside its record
}  // namespace
DA_EXPORT const da_dialog_t DaDialogs[] = {{"test_part", partFields}, {"test_wrong", wrongFields}, {nullptr, nullptr}};
