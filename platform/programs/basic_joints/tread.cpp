// Treads, and other flat bars that lie level between two beams: the workshop welds them to both, unless somebody
// orders the thickness of a plate on their ends.

#include <algorithm>
#include <utility>
#include <vector>

#include "geometry/vector_math.h"
#include "meeting.h"

using namespace geometry;

namespace {

bool isTread(Workshop_c& shop, int id) {
    constexpr double level = 0.05, flat = 0.7, slender = 0.25;
    const std::vector<Vector_c> line = shop.system.CenterLine(id);
    if (line.size() != 2) return false;
    const Vector_c along = Normalised(line[1] - line[0]);
    const Section_s section = shop.SectionOf(id);
    const bool isUpright = std::abs(Dot(section.up, shop.Upwards())) > flat;
    const double thickness = isUpright ? section.height : section.width, width = isUpright ? section.width : section.height;
    return std::abs(Dot(along, shop.Upwards())) < level && thickness <= slender * width && thickness <= shop.Usual(40, 1.5);
}

}  // namespace

bool WeldTreads(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    const component::qz_joint_parameters_t& given = shop.order.parameters;
    const int count = std::min(joint.Get(joint.count), int(joint.MostSecondaries));
    if (!shop.HasNewValues(WeldedTreads) || given.Get(given.tpl) != component::UnsetDouble) return false;
    std::vector<std::pair<int, Meeting_s>> treads;
    for (int i = 0; i < count; ++i) {
        const int tread = joint.Get(joint.secondaries[i]);
        if (!isTread(shop, tread)) return false;
        try {
            treads.emplace_back(tread, MeetingOf(shop, tread));
        } catch (const Refused_s&) {  // it lies on the main part or under it
            return false;
        }
    }
    for (const auto& [tread, meeting] : treads) {
        const Vector_c normal = FaceNormal(shop, meeting, SquareTo(meeting.back, shop.Upwards()));
        shop.EndAt(tread, meeting.at, normal);
        shop.WeldAround(tread, true);
        if (shop.system.Clash(joint.Get(joint.main), tread)) shop.system.Warn("parts_overlap");  // it reaches between the flanges
    }
    return !treads.empty();
}
