/*
 * Makes assembly rows out of whatever object arrives. AddObject tries the object itself, then what
 * the rows below lead up to, then the assembly of a part, and lists the first that passes. The
 * subclasses decide by the material of the main part, and steel rows also by depth, which a listed
 * assembly sets for the rows below it.
 */
#include "reports/creators/assembly_creators.h"

#include "base/model_library.h"
#include "model/operations/selected_objects.h"

using enum tplContent_e;

namespace {

// Counted from 1, since level 0 means that any depth will do.
int GetAssemblyLevel(int assembly) { return models().GetAssemblyService()->GetLevel(assembly) + 1; }

bool hasMainPart(int assembly, bool concrete) {
    const int main = models().GetMainPart(assembly);
    // A main part of type DB_SURFACING makes the assembly neither steel nor concrete, so both
    // kinds of row leave it out.
    return models().dbGetObjectType(main) != DB_SURFACING && models().IsConcrete(main) == concrete;
}

}  // namespace

tplAssemblyCreatorBase_c::tplAssemblyCreatorBase_c(tplContent_e content, const char* name)
    : tplObjectCreator_c(content, name, DB_ASSEMBLY) {}

int tplAssemblyCreatorBase_c::AddObject(const tplRecord_s& record, int parent) {
    const auto accepted = [&](int id) {
        const auto assembly = tplReadRecord(id);
        return assembly && IsAcceptedObject(*assembly) && IsAcceptedAssembly(id, parent) ? assembly : std::nullopt;
    };
    std::optional<tplRecord_s> assembly = accepted(record.id);
    for (const auto& child : m_Children)
        if (!assembly) assembly = accepted(child->GetParentObjectId(record, m_Content));
    if (!assembly && record.type == DB_PART) assembly = accepted(record.assembly);
    return assembly ? AddAssembly(*assembly, parent) : 0;
}

// Assemblies stay closed: the parts of a sub-assembly would make it a row of its own.
std::vector<int> tplAssemblyCreatorBase_c::GetSelectedObjects() { return mopGetSelectedForAssemblies(); }

// --- Assemblies

bool tplAssemblyCreator_c::IsAcceptedAssembly(int assembly, int parent) {
    // A summary row repeats the assembly above it, whose level is one less than m_Level. Under an
    // assembly of level 1, m_Level is 2: sub-assemblies of level 2 pass, those of level 3 don't,
    // and the assembly itself passes by isItself.
    const bool isItself = m_IsSummary && assembly == parent;
    return hasMainPart(assembly, false) && (!parent || !m_Level || isItself || m_Level == GetAssemblyLevel(assembly));
}

int tplAssemblyCreator_c::AddAssembly(const tplRecord_s& assembly, int parent) {
    // Must come before AddRow, which lists the rows below at once and needs their level by then.
    for (const auto& child : m_Children) child->SetAssemblyLevel(GetAssemblyLevel(assembly.id) + 1);
    return AddRow(assembly, parent);
}

int tplAssemblyCreator_c::CreateChildObjects(const tplRecord_s& parent, tplContent_e content) {
    switch (content) {
        case Assembly: return m_IsSummary ? AddItself(parent) : AddAssemblyMembers(parent);
        case CastUnit: return AddCastUnitMembers(parent);  // the steel that is cast in
        case Drawing: return AddDrawingObject(parent);
        case Task: return AddTaskObjects(parent);
        default: return 0;
    }
}

// --- Cast units

bool tplCastUnitCreator_c::IsAcceptedAssembly(int assembly, int) { return hasMainPart(assembly, true); }

int tplCastUnitCreator_c::CreateChildObjects(const tplRecord_s& parent, tplContent_e content) {
    switch (content) {
        case CastUnit: return AddItself(parent);
        case Drawing: return AddDrawingObject(parent);
        case Task: return AddTaskObjects(parent);
        case PourObject: return AddRelatedObjects(parent);
        default: return 0;
    }
}
