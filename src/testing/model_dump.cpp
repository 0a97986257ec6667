/*
 * Writes one chosen view of the model or its surroundings to a text file. A name is looked up in a
 * table, whose function builds the whole text in memory before it is saved under the base name
 * with the extension of that kind. Most texts about objects collect entries, sort them and format
 * one after the other, leaving out those without a text. The sorting matters, since two dumps can
 * be compared only if the same objects come in the same order. Two further functions at the end
 * return component numbers and a count directly, without a file.
 */
#include "testing/model_dump.h"

#include <unistd.h>

#include <algorithm>
#include <array>
#include <functional>
#include <string_view>
#include <vector>

#include "base/model_library.h"
#include "clashcheck/clash_run.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "testing/connector_records.h"
#include "testing/object_entries.h"
#include "testing/session_logs.h"
#include "testing/struct_crud.h"
#include "view/selection/selection_table.h"

using tools::FormatText;

namespace {

bool everyType(int) { return true; }
// The type is a template argument because the filter is a plain function pointer, which can't
// carry a captured value.
template <int Type>
bool onlyType(int type) {
    return type == Type;
}

using Entries_t = std::vector<qztObjectEntry_t>;

Entries_t sortedEntries(bool (*filter)(int)) {
    Entries_t entries = qztCollectObjectEntries(false, filter);
    qztSortEntries(entries, qztCompareEntriesV2);
    return entries;
}

// Has its own comparison, record and separator, apart from the later forms. An object is left out
// as a whole if its position is missing or, when solids are wanted, its solid: a position is not
// written alone then.
std::string textOfFirstForm(bool withSolids) {
    Entries_t entries = qztCollectObjectEntries(false, everyType);
    qztSortEntries(entries, qztCompareEntries);
    std::string text;
    for (const qztObjectEntry_t& entry : entries) {
        const std::string position = qztFormatPositionRecord(entry.id);
        const std::string solid = withSolids ? qztFormatSolidRecord(entry.id) : std::string();
        if (position.empty() || (withSolids && solid.empty())) continue;
        text += position + '\n' + (withSolids ? solid + '\n' : solid) + "---\n";
    }
    return text;
}

// Adds the line end itself, unlike the lists for bolts, bars and welds, whose formatters bring
// their own.
template <class Format_t>
std::string lines(const Entries_t& entries, Format_t format) {
    std::string text;
    for (const qztObjectEntry_t& entry : entries)
        if (const std::string line = format(entry.id); !line.empty()) text += line + '\n';
    return text;
}

// Types is a template argument, so the lambda needs no capture and the function itself fits the
// table as a pointer without parameters.
template <qztPositionTypes_t Types>
std::string positions() {
    return lines(sortedEntries(everyType), [](int id) { return qztFormatPositionRecordV2(id, Types); });
}

template <int Form>
std::string solidsWithPours() {
    // Pours are collected separately, with the other value of the first argument. The filter here
    // keeps them out of the first collection, so that they don't come twice, and sorting has to
    // wait until both are together.
    Entries_t entries = qztCollectObjectEntries(false, [](int type) { return type != DB_POUR_OBJECT; });
    for (const qztObjectEntry_t& pour : qztCollectObjectEntries(true, onlyType<DB_POUR_OBJECT>)) entries.push_back(pour);
    qztSortEntries(entries, qztCompareEntriesV2);
    return lines(entries, [](int id) { return qztFormatSolidRecordV3(id, true, false, Form); });
}

template <bool Parts, bool Welds>
std::string solidLines() {
    return lines(sortedEntries(everyType), [](int id) { return qztFormatSolidRecordV2(id, Parts, Welds); });
}

// ---- Counts

template <int Types>
std::string modelSize() {
    // Types is also the limit: an object of type 80 is missing from the rows and the total of
    // modelSize<74>, but counted by modelSize<88>. Type 0 gets a row that stays at 0.
    std::array<int, Types> counts{};
    for (const int id : productmodel::Structural().ObjectIds())
        if (const int type = models().dbGetObjectType(id); type > 0 && type < Types) ++counts[type];
    std::string text;
    int total = 0;
    for (int type = 0; type < Types; ++type) {
        text += FormatText("%2d. %-22s %d\n", type, qztTypeCodeName(type).c_str(), counts[type]);
        total += counts[type];
    }
    // The width 22 is only a minimum, so all 30 dashes are printed.
    return text + FormatText("%-22s\n%-26s %d\n", std::string(30, '-').c_str(), "Total", total);
}

std::string selectedObjects() {
    constexpr int told = 80;
    std::array<int, told> wholes{}, pieces{};
    int allWholes = 0, allPieces = 0, id = 0, sub = 0, selectType = 0;
    const int pass = selt_open_select_cursor();
    while (selt_fetch_row(pass, &id, &sub, &selectType)) {
        const int type = models().dbGetObjectType(id);
        // A row with a sub number counts as a piece, one without as a whole object. The totals
        // also take in types beyond the 80 rows, so they can be larger than the sum of the rows,
        // unlike in modelSize.
        ++(sub ? allPieces : allWholes);
        if (type >= 0 && type < told) ++(sub ? pieces : wholes)[type];
    }
    sel_close_cursor(pass);
    std::string text;
    for (int type = 0; type < told; ++type)
        text += FormatText("%2d. %-22s %7d %7d\n", type, qztTypeCodeNameV1(type).c_str(), wholes[type], pieces[type]);
    return text + std::string(43, '-') + FormatText("\n%-22s     %7d %7d\n", "Total", allWholes, allPieces);
}

// The template takes its arguments in the opposite order to the call: problems<1, 0> becomes
// CountProblems(0, 1, 1).
template <int Second, int First>
std::string problems() {
    return FormatText("%d\n", models().CountProblems(First, Second, Second));
}

std::string clashes() { return FormatText("%d\n", expClashCheckPartsInProcess(1)); }

// ---- Around the model

std::string modelType() {
    const std::string folder = sysSystemDirectories_c::GetModelDirectory();
    // Asked first, so a shared model is told as such whatever its folder says.
    if (models().IsShared()) return "Shared model\n";
    return models().IsMultiUserFolder(folder) ? "Multiuser model\n" : "Single-user model\n";
}

std::string optionListener() {
    const qztOptionValues_t& values = qztGetOptionListenerValues();
    return FormatText("OptionBoolValue=%s\nOptionIntValue=%d\nOptionDoubleValue=%.6f\nOptionStringValue=%s\n",
                      values.truth ? "true" : "false", values.integer, values.number, values.text.c_str());
}

template <bool OnlyOptions>
std::string environment() {
    std::vector<std::string> variables;
    // The underscore belongs to the test: QZ_ variables pass, while those beginning with QZT_
    // don't. They are sorted below because the order in environ is not a fixed one.
    for (char** variable = environ; variable && *variable; ++variable)
        if (!OnlyOptions || std::string_view(*variable).starts_with("QZ_")) variables.emplace_back(*variable);
    std::ranges::sort(variables);
    std::string text;
    for (const std::string& variable : variables) text += variable + '\n';
    return text;
}

// write takes no arguments, so whatever tells one form from another has to be in a template
// argument or a lambda without captures.
struct DumpKind_s {
    const char* name;
    std::string (*write)();
    const char* extension = ".tfr";
};

// The lookup is by name and takes the first match, so names must be unique, while the order of the
// rows has no effect. A new kind needs only a row here.
constexpr DumpKind_s kinds[] = {
    {"modelsize", modelSize<74>},  // objects of each type
    {"modelsize_v2", modelSize<88>},
    {"modelsize_v3", modelSize<93>},
    {"objectpos", [] { return textOfFirstForm(false); }},  // where objects are
    {"objectpos_v2", positions<qztBasicTypes>},
    {"objectpos_v3", positions<qztWithAnalysisTypes>},
    {"objectpos_v4", positions<qztWithPourTypes>},
    {"solids", [] { return textOfFirstForm(true); }},  // and how they look
    {"solids_v2", solidLines<true, false>},
    {"solids_v3", solidsWithPours<3>},
    {"solids_v4", solidsWithPours<4>},
    {"weld_solids", solidLines<false, true>},
    {"selected_objects", selectedObjects},
    {"db_problems", problems<0, 0>},
    {"db_problems_v2", problems<1, 0>},
    {"db_problems_qzlib", problems<1, 1>},
    {"environment", environment<false>, ".tfl"},
    {"qz_environment", environment<true>, ".tfl"},
    {"no_clashes", clashes},  // of the selected objects
    {"screws", [] { return qztScrewList(sortedEntries(onlyType<DB_SCREW>), false); }},
    {"screws_v2", [] { return qztScrewList(sortedEntries(onlyType<DB_SCREW>), true); }},
    {"rebars", [] { return qztRebarList(sortedEntries(onlyType<DB_REBAR>)); }},
    {"welds", [] { return qztWeldList(sortedEntries(onlyType<DB_WELDING>)); }},
    {"modeltype", modelType},
    {"option_listener", optionListener},  // the last values that test listeners have heard
};

}  // namespace

int qztWriteModelDump(const char* name, const char* base) {
    if (!name || !base) return 0;
    const auto kind = std::ranges::find(kinds, std::string_view(name), &DumpKind_s::name);
    // && keeps the order: an unknown name neither reads the end of the table nor builds a text,
    // and goes on to the log as not written. "environment" with the base "run1" gives "run1.tfl".
    const bool isWritten = kind != std::end(kinds) && tools::SaveFile(std::string(base) + kind->extension, kind->write());
    logPrintf(1, isWritten ? "%s written ok as %s\n" : "%s not written as %s\n", name, base);
    return isWritten;
}

std::string qztComponentNumberList(int type) {
    std::string numbers;
    for (const int id : productmodel::Structural().ObjectIds(type)) {
        bool isInComponent = false;
        // Called only for the flag it fills; the type it returns is not needed.
        models().GetObjectType(id, &isInComponent);
        db_joint_c_tag joint;
        db_macro_c_tag macro;
        joint.id = macro.id = id;
        // Both records carry the id, but only the one that fits the type is read, and the number
        // below must come from the same one. Types other than DB_JOINT are read as macros. Numbers
        // keep the order of the ids and may repeat: two components 144 give "144,144".
        const bool isRead = type == DB_JOINT ? qztGetStructCrud()->Read(joint) : qztGetStructCrud()->Read(macro);
        if (isInComponent || !isRead) continue;
        numbers += (numbers.empty() ? "" : ",") + std::to_string(type == DB_JOINT ? joint.joint_no : macro.joint_no);
    }
    return numbers;
}

int qztCountNotNumberedObjects() {
    int count = 0;
    for (const int type : {DB_PART, DB_ASSEMBLY, DB_REBAR})
        for (const int id : productmodel::Structural().ObjectIds(type)) count += models().IsNotNumbered(id) != 0;
    return count;
}
