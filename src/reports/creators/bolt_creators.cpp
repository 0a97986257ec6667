#include "reports/creators/bolt_creators.h"

#include "base/model_library.h"
#include "reports/content/objects/tpl_bolt.h"

using enum tplContent_e;

namespace {

int boltedTo(int group) {
    const Ids_t parts = models().GetConnection(group, DB_SCREW).parts;
    return parts.empty() ? 0 : parts.front();
}

}  // namespace

tplBoltCreator_c::tplBoltCreator_c(tplContent_e content, const char* name) : tplObjectCreator_c(content, name, DB_SCREW) {}

bool tplBoltCreator_c::IsAcceptedObject(const tplRecord_s& record) { return tplGetBoltKind(record.id) == tplBoltKind_e::Bolts; }

int tplBoltCreator_c::AddObject(const tplRecord_s& record, int parent) {
    if (ListsDrawing() && !parent && record.type == DB_PART) return AddPartBolts(record, 0);  // drawings list parts
    return IsAcceptedObject(record) ? AddRow(record, parent) : (AddChildRows(record), 0);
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

std::unique_ptr<tplObject_c> tplNutCreator_c::CreateContentObject(int id, int parent) {
    auto nuts = std::make_unique<tplNut_c>(id, parent);
    return nuts->GetNutCount() > 0 ? std::move(nuts) : nullptr;
}

std::unique_ptr<tplObject_c> tplWasherCreator_c::CreateContentObject(int id, int parent) {
    auto washers = std::make_unique<tplWasher_c>(id, parent);
    return washers->GetWasherCount() > 0 ? std::move(washers) : nullptr;
}

bool tplStudCreator_c::IsAcceptedObject(const tplRecord_s& record) { return tplGetBoltKind(record.id) == tplBoltKind_e::Studs; }

bool tplHoleCreator_c::IsAcceptedObject(const tplRecord_s& record) {
    const tplBoltKind_e kind = tplGetBoltKind(record.id);
    return kind == tplBoltKind_e::Bolts || kind == tplBoltKind_e::HolesOnly;
}

int tplHoleCreator_c::AddPartBolts(const tplRecord_s& part, int parent) { return AddObjects(models().GetBolts(part.id), parent); }
