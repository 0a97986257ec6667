// The exchange macros: each reads its format from its parameter "type", and hands the run to the reader or writer of that format.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <iterator>
#include <limits>
#include <optional>
#include <set>
#include <unordered_set>
#include <vector>

#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "components/commands/coordinate_systems.h"
#include "corpa/records/crud.h"
#include "dialogs/questions/questions.h"
#include "exchange/api/catalog_names.h"
#include "exchange/api/left_out.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/parts.h"
#include "exchange/exchange_formats.h"
#include "exchange/exchange_macros.h"
#include "exchange/fem/fem_export_run.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "misc/objects/component_status.h"
#include "model/components/macro_commands.h"
#include "model/copy_move/placement_checks.h"
#include "view/selection/selection_table.h"

using component::qz_macro_t;

namespace {

class LoggedRun_c {
public:
    explicit LoggedRun_c(const char* name) : name(name) { std::printf("%s started\n", name); }
    ~LoggedRun_c() { std::printf("%s ended\n", name); }
    LoggedRun_c(const LoggedRun_c&) = delete;
    LoggedRun_c& operator=(const LoggedRun_c&) = delete;

private:
    const char* name;
};

class RealParts_c {  // exports see no imaginary objects
public:
    ~RealParts_c() { ucmd_set_imaginary_switch(before); }

private:
    int before = ucmd_set_imaginary_switch(0);
};

Ids_t partsInModel() { return productmodel::Structural().ObjectIds(DB_PART); }

class Import_c {  // which the user may cancel: then the model stays as it was
public:
    explicit Import_c(const char* leftOut) : leftOut(leftOut) {}  // the text that names what such files may have and parts don't take over
    ~Import_c() {
        const bool isCancelled = Progress_c::IsCancelled();
        progress.reset();  // which brings the window to the front from which the import was started: messages come after it
        qz_tell_unknown_names(isCancelled);
        if (!isCancelled) {
            TellNewParts();
            return;
        }
        jointStatusAddBits(jointStatusCancelled);
        std::puts("Cancelled, nothing is imported");
        msgShowCancelled();
    }

private:
    void TellNewParts() const {
        const std::unordered_set<int> known(before.begin(), before.end());
        Ids_t parts = partsInModel(), doubles, originals;
        std::erase_if(parts, [&known](int id) { return known.contains(id); });
        if (parts.empty()) return;
        // The next file of an engineer has most of the last one again. The equal parts have connections by now, and stay.
        models().FindDuplicates(parts, 0, doubles, originals);
        std::unordered_set<int> equal;
        for (size_t i = 0; i < doubles.size(); ++i)
            if (known.contains(originals[i])) equal.insert(doubles[i]);  // else the file itself has it twice
        std::erase_if(parts, [&equal](int id) { return equal.contains(id); });
        for (const int id : equal) models().DeleteObject(id);
        std::string text = msgGetText("info", "parts_imported") + " " + std::to_string(parts.size()) + ". ";
        const auto tell = [&text](const char* doubt, size_t count) {
            size_t position = 0;
            std::string sentence = msgGetText("info", doubt);
            msgPutArgument(sentence, position, std::to_string(count));
            if (count) text += sentence + ' ';
        };
        const Ids_t earlier = EarlierWhereStand(parts);
        tell("parts_imported_twice", equal.size());
        tell("parts_imported_over", earlier.size());
        select(earlier);
        const bool isFar = !parts.empty() && distanceOf(parts) > farAway;
        if (isFar) text += msgGetText("info", "parts_imported_far_away") + ' ';
        if (!earlier.empty() || isFar) text += msgGetText("info", "import_can_be_undone") + ' ';
        constexpr int outsideWorkArea = 1;
        if (cmdGetPlacementFlags(parts) & outsideWorkArea) text += msgGetText("info", "parts_imported_outside") + ' ';
        text += msgGetText("info", leftOut);
        msgShowInfoRaw(text);
        logPrintf(1, "%s\n", text.c_str());
    }

    Ids_t EarlierWhereStand(const Ids_t& parts) const {
        std::set<std::vector<std::array<int64_t, 3>>> taken;
        for (const int part : parts) taken.insert(lineOf(part));
        taken.erase(std::vector<std::array<int64_t, 3>>());
        Ids_t earlier;
        std::ranges::copy_if(before, std::back_inserter(earlier), [&](int part) { return taken.contains(lineOf(part)); });
        return earlier;
    }
    static void select(const Ids_t& parts) {
        if (parts.empty()) return;
        selt_unselect_all();
        for (const int id : parts) selt_select_object_by_text(std::to_string(id).c_str(), false);
        sel_notify_listeners();
    }
    static constexpr double farAway = 1e7;  // 10 km: the file has the coordinates of a survey
    static double distanceOf(const Ids_t& parts) {
        double least = std::numeric_limits<double>::max();
        for (const int part : parts)
            for (const Vector_c& p : models().GetReferenceLine(part)) least = std::min(least, geometry::Length(p));
        return least;
    }
    static std::vector<std::array<int64_t, 3>> lineOf(int part) {  // whichever way it runs, within some millimetres
        std::vector<std::array<int64_t, 3>> line;
        const auto rounded = [](double mm) { return std::llround(mm / 10 + 0.123); };  // few lengths end there
        for (const Vector_c& p : models().GetReferenceLine(part)) line.push_back({rounded(p.x), rounded(p.y), rounded(p.z)});
        std::ranges::sort(line);
        return line;
    }

    const char* const leftOut;
    const Ids_t before = partsInModel();
    std::optional<Progress_c> progress{std::in_place, qzImporting};
};

// A model may hold such a macro, too: it runs when an object changes that it belongs to.
bool mayWrite(int macro) {
    const bool isWanted = macroIsBeingInserted(macro);
    return std::ranges::all_of(std::array{"file", "filename", "log_file_name"}, [&](const char* field) {
        const std::string file = qzTextParameter(field, macro);
        return isWanted || file.empty() ? diaMayWriteFromSet(file) : diaMayWriteForModel(tool_get_dir_from_filename(file));
    });
}

int idOf(const qz_macro_t& macro) { return macro.Get(macro.id); }
int typeOf(const qz_macro_t& macro) { return qzIntParameter("type", idOf(macro), component::UnsetInteger); }

constexpr unsigned notOfParts = qzLacksItems | qzLacksNotches | qzLacksHoles | qzLacksBolts | qzLacksWelds | qzLacksBars | qzLacksDeforming;
constexpr unsigned notStraight = qzLacksArcs | qzLacksBends;

int finish(int outcome, const char* format, unsigned lacks) {
    return qzFinishExport(outcome, outcome == qzNothingExported ? "" : qzLeftOut(format, lacks));
}

int finishAnalysis(int outcome, const char* format, unsigned lacks) {  // `format`: none, if its files have a place for all that parts have
    const std::string lacking = format && outcome != qzNothingExported ? qzLeftOut(format, lacks) : "";
    return qzFinishExport(outcome, outcome == qzNothingExported ? "" : lacking + fem_left_to_others());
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
    const Import_c import("not_imported_of_analysis");
    std::string type = qzTextParameter("stype", idOf(macro));
    if (type.empty()) type = std::to_string(qzIntParameter("type", idOf(macro), -1));
    if (type == "-1") return 0;
    constexpr int (*readers[])(int) = {dstv_import,  sacs_import,   initialize_import, monorail_import,
                                       staad_import, stan3d_import, bus_import};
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
    const Import_c import("not_imported_of_parts");
    switch (const int type = typeOf(macro)) {
        case 0:
        case 4: return sdnf_import_run(idOf(macro));
        case 1: return part_text_import(idOf(macro));
        case 2: return hli_import(idOf(macro));
        case 3: return column_data_import(idOf(macro));
        case 5: return qz_xml_import(idOf(macro));
        default: std::printf("Unknown import type: %d\n", type); return 0;
    }
}
