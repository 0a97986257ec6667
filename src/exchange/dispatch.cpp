// The exchange macros: each reads its format from its parameter "type", and hands the run to the reader or writer of that format.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <functional>
#include <limits>
#include <optional>
#include <set>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "components/commands/coordinate_systems.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/questions/questions.h"
#include "exchange/api/catalog_names.h"
#include "exchange/api/left_out.h"
#include "exchange/api/next_file.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/parts.h"
#include "exchange/api/sender.h"
#include "exchange/exchange_formats.h"
#include "exchange/exchange_macros.h"
#include "exchange/fem/fem_export_run.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "misc/objects/component_status.h"
#include "model/components/macro_commands.h"
#include "model/copy_move/placement_checks.h"
#include "model/operations/selected_objects.h"

using component::qz_macro_t;

namespace {

// The closing line is printed by the destructor, so it appears whichever return a macro takes.
// Objects declared later are destroyed earlier, so the messages of an Import_c come between the
// two lines. A copy would print a second end, hence none is allowed.
class LoggedRun_c {
public:
    explicit LoggedRun_c(const char* name) : name(name) { std::printf("%s started\n", name); }
    ~LoggedRun_c() { std::printf("%s ended\n", name); }
    LoggedRun_c(const LoggedRun_c&) = delete;
    LoggedRun_c& operator=(const LoggedRun_c&) = delete;

private:
    const char* name;
};

// Keeps what the switch was and puts it back on every return. The macros declare it before the
// writer runs, and it lasts until finish() has counted the parts, so both work under the same
// setting.
class RealParts_c {  // exports see no imaginary objects
public:
    ~RealParts_c() { ucmd_set_imaginary_switch(before); }

private:
    int before = ucmd_set_imaginary_switch(0);
};

// Analysis models have a node where a beam meets a column, and the column in two pieces.
size_t columnsInPieces(const Ids_t& parts) {
    using Place_t = std::tuple<std::string, std::string, int64_t, int64_t, int64_t>;
    // Coordinates are rounded to whole units, so that 2999.8 from one piece meets 3000.1 from the
    // next.
    std::set<Place_t> feet, heads;
    for (const int id : parts) {
        std::vector<Vector_c> line = models().GetReferenceLine(id);
        const auto* const part = model::store::Db().Get<db_part_s>(id);
        // Passes over lines that are not two points, and those whose ends lie more than 1 apart in
        // plan: offsets of 0.6 and 0.6 give 0.85 and still count as upright.
        if (line.size() != 2 || std::hypot(line[1].x - line[0].x, line[1].y - line[0].y) > 1) continue;
        // A piece may run from top to bottom. Without the swap its foot would land among the heads
        // and the joint would be missed.
        if (line[0].z > line[1].z) std::swap(line[0], line[1]);
        for (const auto& [all, p] : {std::pair(&feet, line[0]), {&heads, line[1]}})
            all->emplace(part->profile, part->material, std::llround(p.x), std::llround(p.y), std::llround(p.z));
    }
    // This counts joints, not columns: a column in three pieces gives 2.
    return size_t(std::ranges::count_if(heads, [&feet](const Place_t& head) { return feet.contains(head); }));
}

// Lives around the call of a reader: the constructor sets up the numbering and the progress
// window, then the reader runs, and the destructor closes the window and tells the result. It must
// therefore be declared before the reader is called.
class Import_c {  // which the user may cancel: then the model stays as it was
public:
    enum Kind_e { OF_PARTS, OF_ANALYSIS };
    Import_c(Kind_e kind, int macro, bool tellsSeries) : kind(kind) {
        const auto isGiven = [macro](const char* field) { return !qzTextParameter(field, macro).empty(); };
        const auto isNumber = [macro](const char* field) {
            return qzIntParameter(field, macro, component::UnsetInteger) != component::UnsetInteger;
        };
        // A single given field among the four is enough to keep the series of the last file out.
        if (!isGiven("prefix_pos1") && !isGiven("prefix_pos2") && !isNumber("startno_pos1") && !isNumber("startno_pos2"))
            file.TakeSeriesOfLastFile(tellsSeries ? qzNextFile_c::OfUntold : qzNextFile_c::OfAll);
        if (kind == OF_ANALYSIS) file.HasMembersAlone();
    }
    ~Import_c() {
        const bool isCancelled = Progress_c::IsCancelled();
        progress.reset();  // which brings the window to the front from which the import was started: messages come after it
        qz_tell_unknown_names(isCancelled);
        if (!isCancelled) {
            TellNewParts();
            return;
        }
        // The reader's return value is already fixed here, so a cancelled run is marked by a
        // status bit.
        jointStatusAddBits(jointStatusCancelled);
        std::puts("Cancelled, nothing is imported");
        msgShowCancelled();
    }

    void HasAxesAlone() { file.HasAxesAlone(); }
    void TellsNames() { file.TellsNames(); }
    void TellsClasses() { file.TellsClasses(); }

private:
    void TellNewParts() {
        file.SetSender(qzTakeSender());
        const std::string ofEarlier = file.Compare();
        const Ids_t& parts = file.GetNewParts();
        const std::string withoutGrade = qzTellWithoutGrade();
        if (!file.HasParts()) return;
        std::string text = msgGetText("info", "parts_imported") + " " + std::to_string(parts.size()) + ". " + ofEarlier + withoutGrade;
        // The nearest point decides: one stray part does not raise the warning while others stand
        // near the origin. The test for empty is needed because distanceOf() returns the largest
        // double when there are no parts.
        const bool isFar = !parts.empty() && distanceOf(parts) > farAway;
        if (isFar) text += msgGetText("info", "parts_imported_far_away") + ' ' + msgGetText("info", "import_can_be_undone") + ' ';
        constexpr int outsideWorkArea = 1;
        if (cmdGetPlacementFlags(parts) & outsideWorkArea) text += msgGetText("info", "parts_imported_outside") + ' ';
        if (const size_t count = kind == OF_ANALYSIS ? columnsInPieces(parts) : 0) {
            std::string pieces = msgGetText("info", "columns_imported_in_pieces");
            size_t position = 0;
            msgPutArgument(pieces, position, std::to_string(count));
            text += pieces + ' ';
        }
        text += msgGetText("info", kind == OF_ANALYSIS ? "not_imported_of_analysis" : "not_imported_of_parts");  // what they may have, too
        msgShowInfoRaw(text);
        logPrintf(1, "%s\n", text.c_str());
    }

    static constexpr double farAway = 1e7;  // 10 km: the file has the coordinates of a survey
    // Measures to the points that define the reference lines, not to the line between them: ends
    // at x = -2e7 and 2e7 give 2e7.
    static double distanceOf(const Ids_t& parts) {
        double least = std::numeric_limits<double>::max();
        for (const int part : parts)
            for (const Vector_c& p : models().GetReferenceLine(part)) least = std::min(least, geometry::Length(p));
        return least;
    }
    const Kind_e kind;
    qzNextFile_c file;
    // Optional so that the destructor can end it ahead of its messages; a plain member would last
    // until after them.
    std::optional<Progress_c> progress{std::in_place, qzImporting};
};

// A model may hold such a macro, too: it runs when an object changes that it belongs to.
bool mayWrite(int macro) {
    // While a macro is being inserted, its files are checked by name. In other runs a given file
    // is checked by its directory, but an empty field still goes the first way. One refusal among
    // the three fields stops the export.
    const bool isWanted = macroIsBeingInserted(macro);
    return std::ranges::all_of(std::array{"file", "filename", "log_file_name"}, [&](const char* field) {
        const std::string file = qzTextParameter(field, macro);
        return isWanted || file.empty() ? diaMayWriteFromSet(file) : diaMayWriteForModel(tool_get_dir_from_filename(file));
    });
}

int idOf(const qz_macro_t& macro) { return macro.Get(macro.id); }
// Defaults to UnsetInteger and not to 0, because 0 is a real format in each switch below.
int typeOf(const qz_macro_t& macro) { return qzIntParameter("type", idOf(macro), component::UnsetInteger); }

// The flags are bits: the cases below add to this set with | and take single ones out with & ~.
constexpr unsigned notOfParts = qzLacksItems | qzLacksNotches | qzLacksHoles | qzLacksBolts | qzLacksWelds | qzLacksBars | qzLacksDeforming;
constexpr unsigned notStraight = qzLacksArcs | qzLacksBends;

// Something may be selected still from other work. `isCounted`: whether a part is one that such files have.
std::string tellSelection(const char* name, const Ids_t& selected, const std::function<bool(int part)>& isCounted) {
    // Both numbers count the same kind of part, so they can be compared: 12 of 40 gives a text
    // with both, 40 of 40 an empty one. The selection may hold other objects, which isPart drops
    // by type.
    const Ids_t all = productmodel::Structural().ObjectIds(DB_PART);
    const auto isPart = [&](int id) { return models().dbGetObjectType(id) == DB_PART && isCounted(id); };
    const auto chosen = std::ranges::count_if(selected, isPart), standing = std::ranges::count_if(all, isCounted);
    if (chosen >= standing) return {};
    std::string text = " " + msgGetText("info", name);
    size_t position = 0;
    for (const auto count : {chosen, standing}) msgPutArgument(text, position, std::to_string(count));
    return text;
}

// The writer has already run, as its result is the first argument. If nothing was exported, the
// selection is not remembered as sent and no notes are added.
int finish(int outcome, const char* format, unsigned lacks) {
    if (outcome == qzNothingExported) return qzFinishExport(outcome);
    qzNextFile_c::RememberSent(mopGetSelectedContent());
    const std::string selection = tellSelection("exported_of_parts", mopGetSelectedContent(), [](int) { return true; });
    return qzFinishExport(outcome, selection + qzLeftOut(format, lacks));
}

// Plates count neither as chosen nor as standing, so leaving them unselected brings no note.
int finishAnalysis(int outcome, const char* format, unsigned lacks) {  // `format`: none, if its files have a place for all that parts have
    if (outcome == qzNothingExported) return qzFinishExport(outcome);
    qzNextFile_c::RememberSent(mopGetSelectedForFrame());
    const auto isMember = [](int part) { return !models().IsPlate(part); };
    const std::string selection = tellSelection("exported_of_members", mopGetSelectedForFrame(), isMember);
    return qzFinishExport(outcome, selection + (format ? qzLeftOut(format, lacks) : "") + fem_left_to_others());
}

}  // namespace

int user_macro_4(const qz_macro_t& macro) {
    if (!mayWrite(idOf(macro))) return 0;
    const LoggedRun_c run("user_macro_4");
    const RealParts_c scope;
    switch (typeOf(macro)) {
        case 0: return finishAnalysis(dstv_export(idOf(macro)), "DSTV", qzLacksItems | qzLacksPlates | notStraight);
        case 1: return finishAnalysis(cmdfile_export(idOf(macro)), nullptr, 0);
        case 2: return finishAnalysis(staad_export(idOf(macro)), "STAAD", qzLacksItems | qzLacksPlates | notStraight);
    }
    return 0;
}

int user_macro_5(const qz_macro_t& macro) {
    const LoggedRun_c run("user_macro_5");
    // The text field wins over the number, and a number becomes text so that both go the same way:
    // an empty stype with type 3 gives "3" and runs monorail_import.
    std::string type = qzTextParameter("stype", idOf(macro));
    if (type.empty()) type = std::to_string(qzIntParameter("type", idOf(macro), -1));
    const bool isBus = type == "6";  // its dialog has a series for each kind of member
    const Import_c import(Import_c::OF_ANALYSIS, idOf(macro), isBus);
    // The import exists by now, so its destructor still runs on this return.
    if (type == "-1") return 0;
    constexpr int (*readers[])(int) = {dstv_import,  sacs_import,   initialize_import, monorail_import,
                                       staad_import, stan3d_import, bus_import};
    // Guards the index into the readers, which stand in the order of their type numbers. A reader
    // added there needs the upper digit raised too, or its type goes to the generic reader.
    const bool isNumber = type.size() == 1 && type[0] >= '0' && type[0] <= '6';
    return isNumber ? readers[type[0] - '0'](idOf(macro)) : fem_generic_import(idOf(macro), type);
}

int macro_7(const qz_macro_t& macro) {
    if (!mayWrite(idOf(macro))) return 0;
    const LoggedRun_c run("macro_7");
    const RealParts_c scope;
    switch (const int type = typeOf(macro)) {
        case 0: {
            const bool hasNotches = qzIntParameter("export_cut_parts", idOf(macro), 0) != 0;
            return finish(pml_hli_export(idOf(macro)), "PML", (hasNotches ? notOfParts & ~qzLacksNotches : notOfParts) | qzLacksTapers);
        }
        case 1: return finish(pml_hli_export(idOf(macro)), "HLI", qzLacksPlates | notStraight | notOfParts);
        case 2:
            return finish(scia_export_run(idOf(macro)), "SCIA",
                          qzLacksWelds | qzLacksBars | qzLacksItems | qzLacksTapers | qzLacksDeforming);
        case 3: return finish(part_text_export(idOf(macro)), "text", notStraight | notOfParts);
        case 4:
        case 6: {
            // With the option on, the bit for holes in flats is taken out; qzLacksHoles, which is
            // part of notOfParts, stays in both cases.
            const bool areFlatsPlates = optOptions_c::Get().GetBool("QZ_SDNF_CONVERT_PL_PROFILE_TO_PLATE");
            const unsigned lacks = qzLacksBends | notOfParts | qzLacksHolesInFlats;
            return finish(sdnf_export_run(idOf(macro)), "SDNF", areFlatsPlates ? lacks & ~qzLacksHolesInFlats : lacks);
        }
        case 5: return finish(pdms_export(idOf(macro)), "PDMS", notOfParts | qzLacksTapers);
        case 7: return finish(qz_xml_export(idOf(macro)), "XML", notOfParts);
        default: std::printf("Unknown export type: '%d'\n", type); return 0;
    }
}

int macro_8(const qz_macro_t& macro) {
    if (!mayWrite(idOf(macro))) return 0;
    const LoggedRun_c run("macro_8");
    const int type = typeOf(macro);
    constexpr int sdnf = 0, plantSdnf = 4, columns = 3;
    const bool isSdnf = type == sdnf || type == plantSdnf, hasMarks = isSdnf && qzIntParameter("pos_number_type", idOf(macro), 0) == 0;
    // The last argument is true for SDNF with marks and for other types except columns. A missing
    // pos_number_type reads as 0 and so means marks.
    Import_c import(Import_c::OF_PARTS, idOf(macro), hasMarks || (!isSdnf && type != columns));
    constexpr int plainText = 1, hli = 2;
    // These settings have to precede the switch, because the reader runs inside it and the import
    // reports as the function returns.
    if (type == plainText || type == hli) import.HasAxesAlone();
    if (type != columns) import.TellsNames();
    // Type 4 shares the reader of type 0 but not this setting.
    if (type == sdnf) import.TellsClasses();
    switch (type) {
        case 0:
        case 4: return sdnf_import_run(idOf(macro));
        case 1: return part_text_import(idOf(macro));
        case 2: return hli_import(idOf(macro));
        case 3: return column_data_import(idOf(macro));
        case 5: return qz_xml_import(idOf(macro));
        default: std::printf("Unknown import type: %d\n", type); return 0;
    }
}
