#include <gtest/gtest.h>

#include "corpa/objects/connections.h"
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
    EXPECT_EQ(objects::FindMeetings(all).size(), 6u) << "beams from both sides share a connection";
    EXPECT_TRUE(joined({north, south}).empty()) << "they only share a column";
}
