/*
 * Checks reinforcement after it was made or changed and warns of bends, lengths, laps and bar
 * counts that don't work out. Each check reads the bars or the splice, changes nothing, and stays
 * silent when the case doesn't apply or the catalog has no answer. The checks are independent of
 * each other and can be called in any order. Two further functions show a warning dialog and ask a
 * question.
 */
#include "dialogs/object/rebar_warnings.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <string>
#include <vector>

#include "armora/bars.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/error_listener.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_rebar.h"
#include "dialogs/questions/questions.h"
#include "fundora/conversion.h"
#include "geometry/vector_math.h"
#include "indexa/reinforcement.h"

void dia_warn_invalid_rebar_geometry() {
    diaShowWarningMessage("rebar_warning_message_dialog_instance",
                          diaGetLabelText("albl_warning_model_contains_rebars_with_invalid_geometry"),
                          diaGetLabelText("albl_warning_invalid_rebar_geometry_visualization_and_fixing"), "warning");
}

void diaTellWideBends(const coRebar_c& bars) {
    // Kinds above REBAR_GROUP are left out, as in the other checks of bends and lengths.
    const bool isBent = bars.GetKind() <= REBAR_GROUP && !bars.GetBendingRadii().empty();
    const auto hasNoRoom = [](const BarLine_s& bar) {
        return reinforcement::Check({bar.points, bar.bends, bar.diameter}) == reinforcement::LegTooShort;
    };
    if (isBent && std::ranges::any_of(bars.GetBarPolylines(), hasNoRoom))
        msgShowWarning("bends_have_no_room", models().FormatList(bars.GetBendingRadii()));
}

void diaTellTightBends(const coRebar_c& bars) {
    constexpr double tiny = 1;  // the catalog finds the nearest one
    catalogs::RebarCatalog_i* const catalog = catalogs::GetRebarCatalog();
    const std::vector<double> radii = bars.GetBendingRadii();
    // Two points make a straight bar, which has no bend to be too tight.
    const bool isBent = bars.GetKind() <= REBAR_GROUP && bars.GetPolygon(1).size() > 2;
    const catalogs::Rebar_s* const tightest = catalog ? catalog->Find(bars.GetGrade(), bars.GetSize(), 0, tiny) : nullptr;
    // The margin of 0.01 absorbs rounding: with a catalog radius of 32, a bar bent at 31.995
    // passes and one at 31.9 is reported. The smallest radius decides, as one tight bend is
    // enough.
    if (!isBent || !tightest || radii.empty() || std::ranges::min(radii) > tightest->bendingRadius - 0.01) return;
    const double least[] = {tightest->bendingRadius};
    msgShowWarning("bends_tighter_than_catalog", models().FormatList(least));
}

void diaTellWideBendsOfLinks(const coRebar_c& bars) {
    constexpr int ofLinks = 2;
    catalogs::RebarCatalog_i* const catalog = catalogs::GetRebarCatalog();
    const catalogs::Rebar_s* const link = catalog ? catalog->Find(bars.GetGrade(), bars.GetSize(), ofLinks) : nullptr;
    const std::vector<Vector_c> line = bars.GetKind() <= REBAR_GROUP ? bars.GetPolygon(1) : std::vector<Vector_c>();
    // A closed link repeats its first point at the end, so even a triangle has four points. Ends
    // less than 1 apart count as closed.
    const bool isLink = line.size() > 3 && geometry::Distance(line.front(), line.back()) < 1;
    const std::vector<double> radii = bars.GetBendingRadii();
    // The catalog may answer with a bar of another usage, whose radius says nothing about links.
    // With a link radius of 32, a largest radius of 32.5 is accepted and 33 is reported.
    if (!isLink || !link || link->usage != ofLinks || radii.empty() || std::ranges::max(radii) < link->bendingRadius + 1) return;
    const double usual[] = {link->bendingRadius};
    msgShowWarning("links_bent_as_main_bars", models().FormatList(usual));
}

// Compares the bars that were made with those asked for, less the ones left out on purpose. Ten
// bars with both end bars left out should give 8; if 6 are made, the share reads "6 of 8".
void diaTellLostBars(const coRebar_c& bars) {
    const auto* const group = dynamic_cast<const coRebarGroup_c*>(&bars);
    if (!group) return;
    enum { ByList = 1, ByNumber = 2 };
    enum { FirstLeftOut = 2, LastLeftOut, BothLeftOut };
    // Both ends take away two bars, one end takes away one, and other values none.
    const int exclude = group->GetExcludeType(), leftOut = exclude == BothLeftOut ? 2 : exclude == FirstLeftOut || exclude == LastLeftOut;
    const int made = static_cast<int>(group->GetBarPolylines().size()), type = group->GetSpacingType();
    constexpr int spiral = 5;  // one bar, whose turns are counted; around a circle the last bar would be the first
    const bool isCounted = (type == ByList || type == ByNumber) && group->Record().form != spiral && group->GetKind() != REBAR_CIRCLE;
    // Where bars aren't counted, one is enough, so only a group without any bar is reported.
    const int wanted = isCounted ? group->GetBarCount() - leftOut : 1;
    if (made >= wanted) return;
    const std::string share = std::to_string(made) + " of " + std::to_string(wanted);
    if (made == 0)
        msgShowWarning("covers_leave_no_bars");
    else if (type == ByNumber)
        msgShowWarning("covers_leave_few_bars", share);
    else if (!leftOut)
        msgShowWarning("range_too_short_for_bars", share);
}

void diaTellLongBars(const coRebar_c& bars) {
    // In millimetres: 60 feet are 18288.
    const double stock = conversion::getenv_imperial() ? 60 * 304.8 : 12000;  // what mills roll for everybody
    double longest = 0;
    // For other kinds the longest stays 0 and nothing is reported.
    if (bars.GetKind() <= REBAR_GROUP)
        for (const BarLine_s& bar : bars.GetBarPolylines())
            longest = std::max(longest, reinforcement::Length({bar.points, bar.bends, bar.diameter}));
    const double lengths[] = {std::round(longest)};
    // The unrounded length is tested with 1 mm to spare, so 12000.8 passes in metric units and
    // 12001.4 is shown as 12001.
    if (longest > stock + 1) msgShowWarning("bars_longer_than_stock", models().FormatList(lengths));
}

void diaTellRingsWithoutLap(const coRebar_c& bars) {
    const auto* const group = dynamic_cast<const coRebarGroup_c*>(&bars);
    constexpr int spiral = 5;
    const bool isRing = group && bars.GetKind() == REBAR_CIRCLE && group->Record().form != spiral;
    // A negative offset at either end is enough to keep this silent.
    if (isRing && bars.GetStartOffset() >= 0 && bars.GetEndOffset() >= 0) msgShowWarning("rings_have_no_lap");
}

void diaTellShortLap(const coRebarSplice_c& splice) {
    constexpr int coupler = 3, leastDiameters = 15;
    // Only the first of the spliced bars is opened. The pointer owns the opened object and frees
    // it on return; null leaves no lines and so no warning.
    const std::unique_ptr<coRebar_c> bars(model::GetCoCreatorInterface()->OpenRebar(splice.Record().first));
    const std::vector<BarLine_s> lines = bars ? bars->GetBarPolylines() : std::vector<BarLine_s>();
    const double length[] = {splice.GetLapLength()};
    // For a diameter of 20 the limit is 300: a lap of 299 is reported, one of 300 is not. Joint
    // types from coupler upwards are not checked.
    if (splice.GetJointType() < coupler && !lines.empty() && length[0] < leastDiameters * lines[0].diameter)
        msgShowWarning("splice_has_short_lap", models().FormatList(length));
}

// Only answer 1 counts as consent; whatever else the dialog returns means no.
bool diaAskRebarConversion() {
    return kit_dad_displayquestiondialog(msgExpandLabel("albl_PROGRAM___MODEL").c_str(), "main_frame", "warning",
                                         diaGetLabelText("albl_Database_version_rebar_conversion_warning"), diaGetLabelText("albl__Yes"),
                                         diaGetLabelText("albl__No"), nullptr, nullptr, nullptr, nullptr) == 1;
}
