#include "calvix/joint_releases.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "calvix/state.h"
#include "corpa/model/settings.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"

using model::store::Value_t;

namespace analysis {

namespace {

constexpr size_t aboutAxis = 3;

double depthOf(int part) {
    const auto* record = db().Get<db_part_s>(part);
    const model::ProfileSize_s size = record ? model::GetProfileSize(record->profile) : model::ProfileSize_s();
    return std::max(size.height, size.width);
}

Restraint_s releaseOf(const db_joint_c_tag& joint, int section) {  // 0 the main part, then the secondaries
    Restraint_s release;
    if (joint.attributes.Get("use_restraints") == Value_t(0)) return release;
    model::RestraintValues_c values;
    const auto shown = [&](const std::string& field) {
        const Value_t* beside = db().Find(joint.id)->Attribute(field);  // where custom components keep some
        return values.ToText(field, beside ? *beside : joint.attributes.Get(field), section);
    };
    constexpr const char* directions[] = {"ux", "uy", "uz", "rx", "ry", "rz"};
    std::array<double, 6> springs{};
    shown("restraint_comb");  // tells how many sections there are, as the springs do: a number loses its first zeros
    for (size_t i = 0; i < springs.size(); ++i)
        if (const Value_t spring = shown(std::string(directions[i]) + "_spring"); const auto* text = std::get_if<std::string>(&spring))
            springs[i] = std::strtod(text->c_str(), nullptr);
    for (size_t i = 0; i < springs.size(); ++i) {
        const std::string field = std::string(directions[i]) + "_type";
        if (joint.attributes.Get(field) == Value_t(AttributeBlock_c::UnsetInteger)) continue;
        const int type = std::get<int32_t>(shown(field));  // 0 free, 1 fixed; here the other way round
        constexpr int partial = 3;  // its spring is the share that is kept; others are N/m and Nm/rad there, N/mm and Nmm/rad here
        release.code[i] = type == 0 ? 1 : type == 1 ? 0 : type;
        if (type > 1) release.spring[i] = type == partial ? springs[i] : springs[i] * (i < aboutAxis ? 0.001 : 1000);
    }
    return release;
}

}  // namespace

std::array<Restraint_s, 2> releasesByConnections(int part, const Vector_c& start, const Vector_c& end) {
    std::array<Restraint_s, 2> releases;
    const Vector_c along = geometry::Normalised(end - start);
    const double length = geometry::Distance(start, end);
    for (const int id : db().Referrers(part, DB_JOINT)) {
        const auto* joint = db().Get<db_joint_c_tag>(id);
        if (!joint) continue;
        const Vector_c at = joint->frame[0];
        const double place = geometry::Dot(at - start, along);
        const bool isMain = joint->main == part;
        const int other = !isMain ? joint->main : joint->secondaries.empty() ? 0 : joint->secondaries.front();
        const double reach = std::max(depthOf(part), depthOf(other)) / 2 + 1, fromEnd = std::min(std::abs(place), std::abs(length - place));
        if (fromEnd > (isMain ? reach : 4 * reach)) continue;  // most stand between the ends of the main part; a purlin may pass others
        const int section = isMain ? 0 : static_cast<int>(std::ranges::find(joint->secondaries, part) - joint->secondaries.begin()) + 1;
        Restraint_s& release = releases[geometry::Distance(at, start) <= geometry::Distance(at, end) ? 0 : 1];
        if (release == Restraint_s()) release = releaseOf(*joint, section);
    }
    if (releases[0].code[aboutAxis] == 1 && releases[1].code[aboutAxis] == 1) releases[0].code[aboutAxis] = 0;  // or it would spin
    return releases;
}

}  // namespace analysis
