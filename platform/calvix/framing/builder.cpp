/*
 * Runs the steps that turn the parts of one analysis model into a frame, each working on what the
 * former ones left in the builder's members.
 */
#include "calvix/framing/builder.h"

#include <algorithm>
#include <map>
#include <utility>

#include "calvix/bodies.h"
#include "calvix/plates.h"
#include "calvix/state.h"
#include "geometry/current_system.h"

namespace analysis::framing {

Builder_c::Builder_c(const db_analysis_model_s& model, std::map<int, int>& numbers)
    : model(model), numbers(numbers), joins(model), least(std::max(merged, model.mergeDistance)) {}

Frame_s Builder_c::Build() {
    const geometry::SystemScope global{geoTransformation_t()};
    for (const int id : db().Referrers(model.id, DB_ANALYSIS_PART))
        if (const auto* part = db().Get<db_analysis_part_s>(id)) AddPart(*part);
    extendThroughGussets(frame);
    // One body for each bar, at the same index. ExtendToChords relies on that, so no bar may be
    // added or removed in between.
    for (const Bar_s& bar : frame.bars) bodies.push_back(bodyOf(bar));
    ExtendToChords();
    Connect();
    AddOwnNodes();
    Divide();
    Support();
    TellOfFallingParts();
    TellOfColumns();
    TellOfFeetWithoutSupport();
    TellOfFeetInTheAir();
    TellOfStiffSupports();
    TellOfEndsOnWalls();
    TellOfLooseNodes();
    TellOfLooseEnds();
    TellOfMovedBars();
    Number();
    TellOfShortPieces();
    // Takes the frame out of the builder, so Build is for one call.
    return std::move(frame);
}

}  // namespace analysis::framing
