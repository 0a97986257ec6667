/*
 * Checks which parts are found to meet and which of them carries the others. The tests draw beams
 * in an open model, hand their ids to objects::FindMeetings and compare the pairs of main and
 * secondary part in the result, whatever order they come in. Plates, welds and bolts are put into
 * the model but not handed over, so the search has to come upon them by itself.
 */
#include <gtest/gtest.h>

#include "corpa/objects/connections.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "platform/corpa/open_model.h"

using namespace model;

namespace {

int bar(const Vector_c& a, const Vector_c& b, const std::string& profile) {
    db_part_s part;
    part.profile = profile;
    part.material = "S235JR";
    part.place.rotation = 1;
    return Model_i::Get()->CreateBeam(part, a, b);
}

// A multiset, so that a secondary reported twice at one main part makes the comparison fail
// instead of going unseen.
std::multiset<std::pair<int, int>> joined(const Ids_t& parts) {  // main part, secondary
    std::multiset<std::pair<int, int>> pairs;
    for (const objects::Meeting_s& meeting : objects::FindMeetings(parts))
        for (const int secondary : meeting.secondaries) pairs.emplace(meeting.main, secondary);
    return pairs;
}

}  // namespace

TEST(Meetings, EachEndHasOneSupport) {
    const OpenModel m;
    const int low = bar({0, 0, 0}, {0, 0, 3600}, "HEA300"), high = bar({0, 0, 3600}, {0, 0, 7200}, "HEA300");
    const int girder = bar({0, 0, 3600}, {7200, 0, 3600}, "HEA300"), corner = bar({7200, 0, 3600}, {7200, 4000, 3600}, "HEA200");
    const int north = bar({0, 0, 3600}, {0, 6000, 3600}, "HEA200"), south = bar({0, -6000, 3600}, {0, 0, 3600}, "HEA200");
    const int left = bar({3000, 0, 3600}, {3000, 4000, 3600}, "HEA200"), right = bar({3000, -4000, 3600}, {3000, 0, 3600}, "HEA200");
    const int spliced = bar({0, 6000, 3600}, {0, 9000, 3600}, "HEA200");
    const Ids_t all{low, high, girder, corner, north, south, left, right, spliced};
    const std::multiset<std::pair<int, int>> wanted{{low, high},      {low, girder},  {low, north},    {low, south},
                                                    {girder, corner}, {girder, left}, {girder, right}, {north, spliced}};
    EXPECT_EQ(joined(all), wanted);
    // The eight pairs above make six meetings, because left and right end at the same point of the
    // girder, and north and south at the same point of the column. Each of these two couples
    // counts once.
    EXPECT_EQ(objects::FindMeetings(all).size(), 6u) << "beams from both sides share a connection";
    EXPECT_TRUE(joined({north, south}).empty()) << "they only share a column";
}

TEST(Meetings, AStringerRestsOnTheLowerBeamOfTheLanding) {
    const OpenModel m;
    const int across = bar({5400, 0, 1500}, {5400, 2600, 1500}, "UPN180"), edge = bar({5400, 0, 1500}, {6600, 0, 1500}, "UPN180");
    // The stringer ends on the line of the beam across, once 50 from the corner where the edge
    // beam starts and once well away from it. It is deleted after each round, so the second round
    // sees only its own stringer.
    for (const double y : {50, 1150}) {
        const int stringer = bar({1200, y, 0}, {5400, y, 1500}, "UPN200");
        EXPECT_EQ(joined({across, edge, stringer}).count({across, stringer}), 1u) << y;
        m->DeleteObject(stringer);
    }
}

TEST(Meetings, WhatIsJoinedByHandIsNotJoinedAgain) {
    const OpenModel m;
    const int column = bar({0, 0, 0}, {0, 0, 5000}, "HEA300"), brace = bar({200, 0, 400}, {5800, 0, 4500}, "L80*80*8"),
              beam = bar({0, 0, 3000}, {0, 6000, 3000}, "IPE200");
    const Ids_t all{column, brace, beam};
    const auto plate = [&](const std::vector<Vector_c>& corners, const Ids_t& on) {
        db_part_s part;
        part.profile = "PL10";
        part.material = "S235JR";
        const int made = m->CreatePlate(part, corners);
        db_weld_s weld;
        for (const int id : on) EXPECT_TRUE(m->CreateWeld(weld, id, made));
        return made;
    };
    // The bolts go straight into the store with nothing but their list of parts, so this list
    // alone has to be enough to count as a joint. The joints add up from step to step, and each
    // expectation below relies on those before it.
    const auto bolt = [](const Ids_t& parts) {
        db_bolt_s bolts;
        bolts.parts = parts;
        EXPECT_TRUE(store::Db().Insert(bolts));
    };
    const int gusset = plate({{150, 0, 200}, {500, 0, 200}, {500, 0, 700}, {150, 0, 700}}, {column});
    plate({{0, 0, 3100}, {3000, 0, 3100}, {3000, 6000, 3100}, {0, 6000, 3100}}, {column, beam});  // a floor
    plate({{0, 145, 3100}, {0, 400, 3100}, {0, 145, 3400}}, {column, beam});                      // for a brace above the beam
    plate({{3, 145, 3000}, {300, 145, 3000}, {3, 400, 3000}}, {column, beam});                    // for one beside it
    const std::pair toBrace{column, brace}, toBeam{column, beam};
    EXPECT_EQ(joined(all), (std::multiset{toBrace, toBeam})) << "none of them holds the beam";
    bolt({gusset, brace});
    EXPECT_EQ(joined(all), (std::multiset{toBeam})) << "bolted to its gusset";
    // The end plate is welded to the beam and bolted to the column, so the beam is held through a
    // part that is not among those searched.
    bolt({column, plate({{-50, 150, 2900}, {50, 150, 2900}, {50, 150, 3100}, {-50, 150, 3100}}, {beam})});
    EXPECT_TRUE(joined(all).empty()) << "by its end plate";
}
