/*
 * Turns the content type of a template row into the creator that lists its objects. The table is
 * searched from the top, and the first keyword that the type begins with decides; a keyword
 * without a function of its own is handed to tplCreateOtherCreator. The creator knows its drawing
 * before the caller gets it.
 */
#include "reports/creators/creator_factory.h"

#include "reports/content/report_creation.h"
#include "reports/creators/analysis_creators.h"
#include "reports/creators/assembly_creators.h"
#include "reports/creators/bolt_creators.h"
#include "reports/creators/drawing_creators.h"
#include "reports/creators/other_creators.h"
#include "reports/creators/part_creator.h"

namespace {

// Gives a plain function for a class, whose address can stand in the constexpr table.
template <class Creator>
std::unique_ptr<tplObjectCreator_c> make() {
    return std::make_unique<Creator>();
}

struct Keyword_s {
    const char* text;
    std::unique_ptr<tplObjectCreator_c> (*create)() = nullptr;  // null: see other_creators.cpp
};
// If MESH stood before MESH_IN_POUR it would take its rows, as the longer type begins with both;
// in the same way LOAD comes after LOAD_COMBINATION.
constexpr Keyword_s keywords[] = {
    // one that begins with another stands before it
    {"PART", make<tplPartCreator_c>},
    {"ASSEMBLY", make<tplAssemblyCreator_c>},
    {"BOLT", make<tplBoltCreator_c>},
    {"NUT", make<tplNutCreator_c>},
    {"WASHER", make<tplWasherCreator_c>},
    {"STUD", make<tplStudCreator_c>},
    {"HOLE", make<tplHoleCreator_c>},
    {"CAST_UNIT", make<tplCastUnitCreator_c>},
    {"WELD"},
    {"REBAR"},
    {"MESH_IN_POUR"},
    {"MESH"},
    {"JOINT"},
    {"CONNECTION"},
    {"DRAWING", make<tplDrawingCreator_c>},
    {"REVISION", make<tplRevisionCreator_c>},
    {"HEADER", make<tplHeaderCreator_c>},
    {"PROJECT", make<tplProjectCreator_c>},
    {"SIMILAR_ASSEMBLY"},
    {"SIMILAR_CAST_UNIT"},
    {"SIMILAR_PART"},
    {"SURFACING"},
    {"STRAND"},
    {"REFERENCE_MODEL"},
    {"REFERENCE_OBJECT"},
    {"REFERENCE_ASSEMBLY"},
    {"COMMENT"},
    {"ANALYSIS_MODEL_PART", make<tplAnalysisModelPartCreator_c>},
    {"ANALYSIS_MODEL", make<tplAnalysisModelCreator_c>},
    {"ANTIMATERIAL"},
    {"CHAMFER"},
    {"GRIDPLANE"},
    {"GRID"},
    {"HIERARCHIC_OBJECT"},
    {"SINGLE_REBAR"},
    {"SINGLE_STRAND"},
    {"HISTORY"},
    {"TASK"},
    {"LOADGROUP"},
    {"LOAD_COMBINATION", make<tplLoadCombinationCreator_c>},
    {"LOAD"},
    {"POUR_OBJECT"},
    {"POUR_BREAK"},
};

}  // namespace

std::unique_ptr<tplObjectCreator_c> tplCreateObjectCreator(std::string_view contentType, int drawing) {
    if (contentType.empty()) contentType = "COMMENT";
    for (const auto& [text, create] : keywords) {
        if (!contentType.starts_with(text)) continue;
        // The other factory gets the keyword, not the full type: for WELD_SUMMARY it sees WELD. If
        // it has no creator the result is null, without a note of an unknown word.
        auto creator = create ? create() : tplCreateOtherCreator(text);
        if (creator) creator->SetDrawing(drawing);
        return creator;
    }
    qzNoteUnknownTemplateWord(std::string(contentType));
    return nullptr;
}
