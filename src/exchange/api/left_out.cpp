/*
 * Finds out which features of the selected parts an export format can't hold, and puts them into a
 * sentence. qzLeftOut goes through the selection and collects bits, featuresOf tests one part for
 * those still wanted, and the bits found choose the words.
 */
#include "exchange/api/left_out.h"

#include "base/messages/message.h"
#include "base/model_library.h"
#include "corpa/inquire/figures.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/part.h"
#include "model/operations/selected_objects.h"

namespace {

bool isArc(const db_part_s& part) { return model::objects::RadiusOf(part) != 0; }

bool isFlat(const db_part_s& part) {
    constexpr int plateProfile = 5;
    return model::GetProfileSize(part.profile).type == plateProfile;
}

unsigned featuresOf(const db_part_s& part, unsigned wanted) {
    const bool isPlate = model::objects::isPlate(part), isBent = !isPlate && model::objects::isPolybeam(part);
    // The test runs only if its feature is wanted, which spares the queries for bolts, welds and
    // the like on large selections.
    const auto has = [&](qzLacks_e feature, auto test) { return wanted & feature && test() ? feature : 0u; };
    // Kinds exclude each other where one word says enough: a plate is never told as arc, bend,
    // notch or hole, and a polybeam with a radius counts as an arc, not as a bend.
    return has(qzLacksPlates, [&] { return isPlate; }) | has(qzLacksArcs, [&] { return !isPlate && isArc(part); }) |
           has(qzLacksBends, [&] { return isBent && !isArc(part); }) |
           has(qzLacksNotches, [&] { return !isPlate && !models().GetChildren(part.id, DB_ANTIMATERIAL).empty(); }) |
           has(qzLacksHoles, [&] { return !isPlate && !models().GetBolts(part.id).empty(); }) |
           has(qzLacksHolesInFlats, [&] { return !isPlate && isFlat(part) && !models().GetBolts(part.id).empty(); }) |
           has(qzLacksBolts, [&] { return !models().GetBolts(part.id).empty(); }) |
           has(qzLacksWelds, [&] { return !models().GetWelds(part.id).empty(); }) |
           has(qzLacksBars, [&] { return !models().GetRebars(part.id).empty(); }) |
           has(qzLacksItems, [&] { return model::objects::isItem(part); }) |
           has(qzLacksDeforming, [&] { return part.warping1 != 0 || part.warping2 != 0 || part.cambering != 0 || part.shortening != 0; }) |
           has(qzLacksTapers, [&] { return !isPlate && !model::objects::isItem(part) && model::inquire::ChangesAlong(part); });
}

}  // namespace

std::string qzLeftOut(const std::string& format, unsigned lacks) {
    // Also sets the order in the sentence. A new value of qzLacks_e needs a test in featuresOf and
    // a word here; without the word it would be found but not told.
    constexpr std::pair<qzLacks_e, const char*> words[] = {
        {qzLacksPlates, "left_out_plates"},   {qzLacksArcs, "left_out_arcs"},     {qzLacksBends, "left_out_bends"},
        {qzLacksNotches, "left_out_notches"}, {qzLacksHoles, "left_out_holes"},   {qzLacksHolesInFlats, "left_out_holes_in_flats"},
        {qzLacksBolts, "left_out_bolts"},     {qzLacksWelds, "left_out_welds"},   {qzLacksBars, "left_out_bars"},
        {qzLacksItems, "left_out_items"},     {qzLacksTapers, "left_out_tapers"}, {qzLacksDeforming, "left_out_deforming"}};
    unsigned found = 0;
    for (const int id : mopGetSelectedContent()) {
        // Nothing more can turn up once each wanted feature has been seen.
        if (found == lacks) break;
        if (db_part_s part; models().dbGetObjectType(id) == DB_PART && models().ReadObjectRecord(id, DB_PART, part))
            found |= featuresOf(part, lacks & ~found);
    }
    std::string listed;
    for (const auto& [feature, word] : words)
        if (found & feature) listed += msgGetText("info", word) + ", ";
    std::string sentence = " " + msgGetText("info", "left_out_" + format);
    size_t position = 0;
    msgPutArgument(sentence, position, listed);
    return sentence;
}
