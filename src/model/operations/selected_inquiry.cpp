/*
 * Answers what the user asks about the selection: one object, its assembly, the welds of parts, or
 * weight and centre of gravity. The selection is read as rows or as ids filtered by their type in
 * the model, and single objects go on to the general inquiry functions. For the centre of gravity,
 * assemblies and components are first broken down into what they contain, whose weights and
 * moments are summed into one record for the dialog.
 */
#include "model/operations/selected_inquiry.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/progress.h"
#include "corpa/records/types.h"
#include "model/operations/inquiry.h"
#include "model/operations/selected_objects.h"
#include "plana/drawings.h"
#include "reports/inquiry/inquiry_dialog.h"
#include "reports/inquiry/totals.h"
#include "view/libio/highlight.h"
#include "view/selection/operation_lists.h"
#include "view/selection/selection_table.h"

namespace {

Ids_t selectedOfTypes(std::initializer_list<int> types) {
    Ids_t ids = selt_get_selected_ids();
    std::erase_if(ids, [&](int id) { return !std::ranges::count(types, models().dbGetObjectType(id)); });
    return ids;
}

void AddCogContribution(int id, io_inquire_totals_t& totals) {
    constexpr int asOrdered = 0;  // neither net nor gross
    const int type = models().dbGetObjectType(id);
    solids::Mass_s mass;
    // The volume is a divisor below. An object that fails here or at the weight check adds nothing
    // to the totals, not even its area.
    if ((type != DB_PART && type != DB_SURFACING) || !models().GetMassProperties(id, mass) || mass.volume <= 1e-6) return;
    drawings::Drawings_i& values = *drawings::Drawings_i::Get();
    const double net = values.GetNetWeight(id, type), density = net / mass.volume;
    if (net <= 1e-6) return;
    Vector_c& moment = totals.moment;
    // The moment comes by volume and is turned into one by weight. With volume 2 and net weight 6
    // the density is 3, so a moment.x of 4 adds 12.
    moment = {moment.x + mass.moment.x * density, moment.y + mass.moment.y * density, moment.z + mass.moment.z * density};
    totals.momentWeight += net;
    totals.weight += values.GetWeight(id, asOrdered);
    totals.netWeight += net;
    totals.grossWeight += values.GetGrossWeight(id, type);
    totals.area += values.GetArea(id, asOrdered) * 1e6;
}

// Totals of zero are a valid answer and mean that nothing had a weight; a cancel has to be told
// apart from that.
std::optional<io_inquire_totals_t> totalsOfSelected() {  // none: the user has cancelled
    io_inquire_totals_t totals;
    const Ids_t selected = selectedOfTypes({DB_PART, DB_SURFACING, DB_JOINT, DB_MACRO, DB_ASSEMBLY});
    Progress_c progress({}, selected.size());
    for (const int one : selected) {
        if (!progress.Next()) return {};
        const bool isAssembly = models().dbGetObjectType(one) == DB_ASSEMBLY;
        // Components are opened one at a time: in a list of one, mopOpenComponents doesn't apply
        // the selection filter, so the parts they made count whatever it refuses.
        for (const int id : isAssembly ? models().GetAssemblyService()->GetAssemblyObjectsAll(one) : mopOpenComponents({one}))
            AddCogContribution(id, totals);
    }
    return totals;
}

int AssemblyMemberColour(int id) {
    switch (models().dbGetObjectType(id)) {
        case DB_PART: return models().IsConcrete(id) ? 5 : 6;
        case DB_SURFACING: return 3;
        case DB_SCREW: return 6;
        case DB_COMPONENT: return 7;
        case DB_REBAR: return 4;
        default: return 0;
    }
}

void HighlightAssemblyHierarchy(const Ids_t& ids) {
    std::set<int> assemblies;
    // A set, so that several selected parts of one assembly bring it in once.
    for (const int id : ids) assemblies.insert(models().GetAssemblyOf(id));
    std::map<int, int> colours;
    for (const int assembly : assemblies)
        for (const int id : models().GetAssemblyService()->GetAssemblyObjects(assembly, 1, 1)) colours[id] = AssemblyMemberColour(id);
    // A second pass, after the members of all assemblies have their colours: otherwise an assembly
    // that comes later could overwrite the colour of a main part that it contains too.
    for (const int assembly : assemblies)
        if (const int main = models().GetMainPart(assembly)) colours[main] = models().IsConcrete(main) ? 7 : IO_MAIN_PART;
    io_redraw_highlighted();
    Progress_c progress({}, colours.size());
    for (const auto& [id, colour] : colours) {
        if (!progress.Next()) break;
        io_highlight_objects(Ids_t{id}, true, colour);
    }
}

}  // namespace

void InquireSelectedObject() {
    const drSelection_t selected = sel_get_selected_rows();
    if (selected.empty()) return;
    const auto [id, sub, type] = selected.front();
    // For a grid the selected piece may be a plane of its own, which is then asked about; with 0
    // it stays the whole grid.
    const int gridPlane = models().dbGetObjectType(id) == DB_RASTER ? models().GetSubObject(id, sub) : 0;
    InquireObject(gridPlane ? gridPlane : id, sub);
}

void InquireSelectedAssembly() {
    const Ids_t ids = selectedOfTypes({DB_PART, DB_SURFACING, DB_JOINT, DB_MACRO, DB_ASSEMBLY});
    // The dialog can describe one object, so several are just coloured below. A part stands for
    // its assembly here; other types are asked about as they are.
    if (ids.size() == 1) InquireObject(models().dbGetObjectType(ids[0]) == DB_PART ? models().GetAssemblyOf(ids[0]) : ids[0], 0);
    if (!ids.empty()) HighlightAssemblyHierarchy(ids);
}

void InquireSelectedPartWelds(const char* parameter) {
    const bool isAll = parameter && std::string_view(parameter) == "ALL";
    selt_reset_select_cursor();
    // The first row that is no part ends the walk: of part, part, bolt, part the first two are
    // asked about.
    for (int id, type; selt_fetch_selected(&id, nullptr, &type) && (type == SEL_PART || type == SEL_PART_INSIDE);)
        isAll ? InquireAllPartWelds(id) : InquirePartWelds(id);
}

void InquireCentreOfGravity() {
    if (selt_count_selected(false) == 0) return void(msgShowNumbered(msgSelectObjectsFirst, msgPromptAndBell));
    const std::optional<io_inquire_totals_t> totals = totalsOfSelected();
    if (!totals) return;
    // A positive weight is needed as the divisor of the moments. Without it the dialog is emptied,
    // while a cancel above leaves it as it was.
    if (totals->momentWeight > 0) return io_display_center_of_gravity_dialog(*totals);
    io_clear_inquire_dialog();
    msgShowNumbered(msgNoWeight, msgPromptAndBell);
}
