/*
 * Lists bolt groups as bolts, nuts, washers, studs or holes; the creators differ in the kind of
 * group they accept and in how they tie it to parts. boltedTo picks one part for a group, which
 * decides the part row that it stands under and the assembly it counts for, but holes ignore it
 * when they list the groups of a part. Nuts and washers add sub-rows when a group has items of
 * several standards.
 */
#include "reports/creators/bolt_creators.h"

#include <algorithm>
#include <utility>

#include "base/model_library.h"

using enum tplContent_e;

namespace {

// With parts 10 of phase 1 and 20 of phase 2, a group of phase 2 goes to 20 and one of phase 3 to
// 10, the first. Without parts the result is 0.
int boltedTo(int group) {  // a part of its own phase: at the border of two it is listed in that one
    const Ids_t parts = models().GetConnection(group, DB_SCREW).parts;
    const int phase = models().GetPhaseOfObject(group);
    const auto part = std::ranges::find_if(parts, [phase](int one) { return models().GetPhaseOfObject(one) == phase; });
    return part != parts.end() ? *part : parts.empty() ? 0 : parts.front();
}

}  // namespace

tplBoltCreator_c::tplBoltCreator_c(tplContent_e content, const char* name) : tplObjectCreator_c(content, name, DB_SCREW) {}

bool tplBoltCreator_c::IsAcceptedObject(const tplRecord_s& record) { return tplGetBoltKind(record.id) == tplBoltKind_e::Bolts; }

int tplBoltCreator_c::AddObject(const tplRecord_s& record, int parent) {
    if (ListsDrawing() && !parent && record.type == DB_PART) return AddPartBolts(record, 0);  // drawings list parts
    if (IsAcceptedObject(record)) return AddRow(record, parent);
    // An object that is no group of this kind gets no row, but the rows below may still take
    // something from it. Their number isn't returned.
    AddChildRows(record);
    return 0;
}

int tplBoltCreator_c::AddPartBolts(const tplRecord_s& part, int parent) {
    Ids_t groups = models().GetBolts(part.id);
    std::erase_if(groups, [&](int group) { return boltedTo(group) != part.id; });
    return AddObjects(groups, parent);
}

int tplBoltCreator_c::CreateChildObjects(const tplRecord_s& parent, tplContent_e content) {
    if (content == Assembly) return AddMembers(parent);
    if (content == Bolt || content == m_Content) return AddItself(parent);
    if (content == Part) return AddPartBolts(parent, parent.id);
    return content == Task && m_Content == Bolt ? AddTaskObjects(parent) : 0;
}

int tplBoltCreator_c::GetAssemblyId(const tplRecord_s& record) {
    if (record.type == DB_SCREW) return 0;
    for (const auto& child : m_Children)
        if (const int assembly = models().GetAssemblyOf(boltedTo(child->GetParentObjectId(record, Bolt)))) return assembly;
    return 0;
}

int tplBoltCreator_c::GetParentObjectId(const tplRecord_s& record, tplContent_e parent) {
    return parent == Assembly ? GetAssemblyId(record) : parent == Part ? boltedTo(record.id) : 0;
}

template <class Item_t>
const std::vector<tplItemKind_s>& tplItemCreator_c<Item_t>::KindsOf(int group, int parent) {
    // The kinds are read again when the group changes. The reference stays good until another
    // group is asked for.
    if (std::exchange(last, group) != group) kindsOfLast = Item_t(group, parent).GetKinds();
    return kindsOfLast;
}

template <class Item_t>
int tplItemCreator_c<Item_t>::AddObject(const tplRecord_s& record, int parent) {
    const int count = tplBoltCreator_c::AddObject(record, parent);
    // A part ends here: its groups have already come through this method one by one, by way of
    // AddPartBolts.
    if (!count || !IsAcceptedObject(record)) return count;
    const std::vector<tplItemKind_s> kinds = KindsOf(record.id, parent);
    int more = 0;  // a lock nut may have a standard of its own
    // kinds[0] is in the main row, made by CreateContentObject, so three kinds give that row and
    // two sub-rows.
    for (size_t i = 1; i < kinds.size(); ++i)
        more += AddSubRow(record.id, kinds[i].item, parent, std::make_unique<Item_t>(record.id, parent, kinds[i]));
    return count + more;
}

template <class Item_t>
std::unique_ptr<tplObject_c> tplItemCreator_c<Item_t>::CreateContentObject(int id, int parent) {
    const std::vector<tplItemKind_s>& kinds = KindsOf(id, parent);
    auto items = std::make_unique<Item_t>(id, parent, kinds.empty() ? tplItemKind_s() : kinds[0]);
    return items->GetCount() > 0 ? std::move(items) : nullptr;
}

// The bodies of the template are in this file, so another item type needs a line here to link.
template class tplItemCreator_c<tplNut_c>;
template class tplItemCreator_c<tplWasher_c>;

bool tplStudCreator_c::IsAcceptedObject(const tplRecord_s& record) { return tplGetBoltKind(record.id) == tplBoltKind_e::Studs; }

bool tplHoleCreator_c::IsAcceptedObject(const tplRecord_s& record) {
    const tplBoltKind_e kind = tplGetBoltKind(record.id);
    return kind == tplBoltKind_e::Bolts || kind == tplBoltKind_e::HolesOnly;
}

// Without the test of boltedTo, a group through three plates is listed under each of the three.
int tplHoleCreator_c::AddPartBolts(const tplRecord_s& part, int parent) { return AddObjects(models().GetBolts(part.id), parent); }
