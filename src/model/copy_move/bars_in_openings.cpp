#include "model/copy_move/bars_in_openings.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "base/messages/error_listener.h"
#include "base/model_library.h"
#include "corpa/inquire/content_value.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "geometry/current_system.h"
#include "voluma/query_interface.h"

namespace {

int openingOf(const drSelected_s& entry) {
    const auto isOpening = [](int id) { return models().dbGetObjectType(id) == DB_ANTIMATERIAL; };
    if (isOpening(entry.id)) return entry.id;
    const int owner = entry.type == SEL_POINT ? models().GetPointOwners(entry.id).first : 0;
    return isOpening(owner) ? owner : 0;
}

int partOf(int opening) {
    db_part_s record;
    return models().ReadObjectRecord(opening, DB_ANTIMATERIAL, record) ? record.part : 0;
}

bool isIn(const solids::Solid_t& body, const coRebar_c& bars) {
    constexpr double touching = 10;
    return std::ranges::any_of(bars.GetBarPolylines(), [&](const BarLine_s& bar) {
        double sum = 0;
        for (size_t i = 1; i < bar.points.size(); ++i) {
            std::vector<Vector_c> crossings;
            double inside = 0;
            solids::IntersectLine(body, bar.points[i - 1], bar.points[i], crossings, &inside);
            sum += inside;
        }
        return sum > touching;
    });
}

std::set<int> barsIn(int opening) {
    std::set<int> found;
    const Ids_t rebars = models().GetRebars(partOf(opening));
    if (rebars.empty()) return found;
    const geometry::SystemScope global({});
    const solids::Solid_t body = solids::GetQueryInterface()->sol_create(opening);
    for (const int id : body ? rebars : Ids_t()) {
        const std::unique_ptr<coRebar_c> bars(model::GetCoCreatorInterface()->OpenRebar(id));
        if (bars && isIn(body, *bars)) found.insert(id);
    }
    return found;
}

std::string textOf(int bars, const char* field) {
    const auto value = model::GetContentValue("REBAR", bars, field);
    const auto* const text = value ? std::get_if<std::string>(&*value) : nullptr;
    return text ? *text : std::string();
}

void tell(const std::set<int>& bars) {
    if (bars.empty()) return;
    constexpr size_t most = 3;
    std::set<std::string> names;
    for (const int id : bars) names.insert(textOf(id, "POS") + ' ' + textOf(id, "NAME"));
    std::string list;
    size_t told = 0;
    for (const std::string& name : names)
        if (told++ < most) list += (list.empty() ? "" : ", ") + name;
    if (told > most) list += "...";
    msgShowWarning("bars_stand_in_opening", list);
}

}  // namespace

cmdBarsInOpenings_c::cmdBarsInOpenings_c(const drSelection_t& moving) {
    std::set<int> parts;  // openings go with them
    for (const drSelected_s& entry : moving)
        if (models().dbGetObjectType(entry.id) == DB_PART) parts.insert(entry.id);
    for (const drSelected_s& entry : moving)
        if (const int opening = openingOf(entry); opening && !openings.contains(opening) && !parts.contains(partOf(opening)))
            openings.emplace(opening, barsIn(opening));
}

void cmdBarsInOpenings_c::Tell() const {
    std::set<int> added;
    for (const auto& [opening, before] : openings) std::ranges::set_difference(barsIn(opening), before, std::inserter(added, added.end()));
    tell(added);
}

void cmdBarsInOpenings_c::TellNew(int opening) { tell(barsIn(opening)); }
