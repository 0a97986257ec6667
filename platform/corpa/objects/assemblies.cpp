/*
 * Answers what belongs to which assembly or cast unit, and moves parts and whole assemblies
 * between them. Assemblies form a tree by their parent, and a cast unit is an assembly whose kind
 * isn't steel, so both share the same helpers. Commands reduce the given ids to parts and
 * assemblies, refuse locked ones and make their changes within a ChangeBracket. Parents change
 * through setParent, which keeps circles out. Assemblies can be dropped on the way, so ids are
 * looked up again after a part has left.
 */
#include "corpa/objects/assemblies.h"

#include <algorithm>
#include <unordered_set>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/rules.h"
#include "corpa/records/assembly.h"
#include "corpa/records/connectors.h"

namespace model {

using namespace objects;

namespace {

// An assembly counts as its own, so callers may pass either a member or the assembly itself. 0: it
// has none.
int assemblyOf(int id) {
    if (typeOf(id) == DB_ASSEMBLY) return id;
    const db_object_s* object = common(id);
    return object ? object->assembly : 0;
}

Ids_t subAssembliesOf(int assembly) {
    Ids_t result;
    for (const int id : db().Referrers(assembly, DB_ASSEMBLY))
        if (read<db_assembly_s>(id)->parent == assembly) result.push_back(id);
    return result;
}

// Lists the assembly's own members first, then goes down. With A above B above C, `withAssemblies`
// alone adds just B; C is reached only when the members below are wanted as well. The depth ends
// the descent should the parents ever form a circle.
void collect(int assembly, bool withAssemblies, bool withTheirMembers, Ids_t& result, int depth = 0) {
    const Ids_t own = MembersOf(assembly);
    result.insert(result.end(), own.begin(), own.end());
    if (depth > 100) return;
    for (const int below : subAssembliesOf(assembly)) {
        if (withAssemblies) result.push_back(below);
        if (withTheirMembers) collect(below, withAssemblies, true, result, depth + 1);
    }
}

bool isConcrete(int id) {
    const db_part_s* part = read<db_part_s>(id);
    return part && isConcretePart(*part);
}

Ids_t eachOnce(Ids_t ids) {
    // The set starts with 0, so ids that stand for nothing drop out as well: {7, 0, 7, 3} becomes
    // {7, 3}. The order stays, which matters to callers that let the first one lead.
    std::unordered_set<int> seen{0};
    std::erase_if(ids, [&](int id) { return !seen.insert(id).second; });
    return ids;
}

// Objects of a command: parts once each, with those that components among them made; assemblies stay assemblies.
Ids_t partsAmong(const Ids_t& ids) {
    Ids_t parts;
    for (const int id : ids) {
        // Components may hold components, so they are opened all the way down. Whatever else is
        // given, such as bars or assemblies, falls away.
        const Ids_t inside = IsComponentType(typeOf(id)) ? partsAmong(db().Children(id)) : Ids_t{id};
        std::ranges::copy_if(inside, std::back_inserter(parts), [](int one) { return typeOf(one) == DB_PART; });
    }
    return eachOnce(parts);
}

Ids_t assembliesAmong(Ids_t ids) {
    std::erase_if(ids, [](int id) { return typeOf(id) != DB_ASSEMBLY; });
    return eachOnce(ids);
}

// Many members of one assembly give it once, and objects without one give nothing.
Ids_t assembliesOf(Ids_t ids) {
    for (int& id : ids) id = assemblyOf(id);
    return eachOnce(ids);
}

bool isMain(int part) {
    const db_assembly_s* assembly = read<db_assembly_s>(assemblyOf(part));
    return assembly && assembly->mainObject == part;
}

bool isOnlyPart(int part) {  // of its assembly; bars and treatments go where it goes
    const int assembly = assemblyOf(part);
    const db_assembly_s* whole = read<db_assembly_s>(assembly);
    // Another main part that still belongs here settles it without counting the members. One that
    // has gone elsewhere doesn't count.
    if (whole && whole->mainObject != part && assemblyOf(whole->mainObject) == assembly) return false;
    return partsAmong(MembersOf(assembly)).size() <= 1;
}

// When parts leave in this order, no assembly gets a new main part more than once.
Ids_t mainPartsLast(Ids_t parts) {
    // The order among the others is kept.
    std::ranges::stable_partition(parts, [](int part) { return !isMain(part); });
    return parts;
}

// Welds and bolts between the part and the others of its assembly.
Ids_t connectorsOf(int part) {
    Ids_t result;
    const int assembly = assemblyOf(part);
    for (const int id : find(part) ? db().Referrers(part) : Ids_t())
        if (Joins(id))
            for (const int other : Model_i::Get()->GetConnection(id).parts) {
                const db_part_s* body = read<db_part_s>(other);
                // Added material counts as the part it was added to. A weld between a part and its
                // own added material therefore holds it to nothing else.
                const int holder = body && body->type == DB_ADDMATERIAL ? body->part : other;
                if (holder != part && assemblyOf(holder) == assembly) addOnce(result, id);
            }
    return result;
}

// Hangs an assembly below another, or with 0 makes it stand alone. True only when that changed
// something, so callers can add the result to their counts.
bool setParent(int assembly, int parent) {
    for (int above = parent, depth = 0; above && depth < 100; ++depth) {  // no circle
        // Walks up from the new parent: with A below B, putting B below A meets B on the way and
        // is refused. So is an assembly below itself.
        if (above == assembly) return false;
        const db_assembly_s* one = read<db_assembly_s>(above);
        above = one ? one->parent : 0;
    }
    int before = 0;
    if (!edit<db_assembly_s>(assembly, [&](db_assembly_s& one) { return (before = std::exchange(one.parent, parent)) != parent; }))
        return false;
    // The former parent may have held nothing but this one. Its id can't be relied on afterwards.
    DropEmptyAssembly(before);
    return true;
}

void joinWithEmbeds(int part, int assembly) {  // what is cast into a part goes along, unless other concrete of its unit holds it
    const int before = assemblyOf(part);
    // This must be asked before the part joins, while it still counts among the members of its
    // former unit.
    if (before != assembly && isConcrete(part) && isOnlyPart(part))
        for (const int below : subAssembliesOf(before)) setParent(below, assembly);
    JoinAssembly(part, assembly);
}

// Stops at the first one refused.
bool isLocked(const Ids_t& ids) { return std::ranges::any_of(ids, productmodel::RefuseLocked); }

// False when they stay, and hold their parts.
bool eraseConnectors(const Ids_t& connectors) {
    if (connectors.empty()) return true;
    // All are checked before the first is erased, so either all of them go or none.
    if (!Model_i::Get()->GetAssemblyService()->GetEditMode() || isLocked(connectors)) return false;
    for (const int connector : connectors) Erase(connector);
    return true;
}

// The unit by the object's own assembly only. Steel embedded through a sub-assembly gives 0 here,
// though its parent is a cast unit.
int castUnitOf(int id) {
    const int assembly = assemblyOf(id);
    const db_assembly_s* found = read<db_assembly_s>(assembly);
    return found && found->kind != ASSEMBLY_STEEL ? assembly : 0;
}

// Calls the warning once, however many parts differ, and doesn't hold up the command. Each id must
// be a part, as its record is read unchecked.
void warnOnce(int target, const Ids_t& parts, const std::function<void()>& warning) {
    const db_assembly_s* unit = read<db_assembly_s>(target);
    const bool differs = unit && std::ranges::any_of(parts, [&](int id) { return read<db_part_s>(id)->castUnitType != unit->kind; });
    if (differs && warning) warning();
}

}  // namespace

bool AssemblyService_c::SetMainObject(int part) {
    const int assembly = assemblyOf(part);
    // Series and kind of the assembly come from its main part, so they change together with it.
    const auto lead = [&](db_assembly_s& one) {
        const db_part_s& main = *read<db_part_s>(part);
        one.mainObject = part;
        one.series = main.assemblyNumber;
        one.kind = !isConcretePart(main) ? ASSEMBLY_STEEL : main.castUnitType == 1 ? ASSEMBLY_IN_SITU : ASSEMBLY_PRECAST;
    };
    if (isMain(part)) return true;  // a series that the user gave the assembly stays
    // The type is checked first, because `lead` reads the part without asking whether it is there.
    return typeOf(part) == DB_PART && edit<db_assembly_s>(assembly, lead);
}

int AssemblyService_c::GetSubAssemblies(int assembly, Ids_t& list) {
    list = subAssembliesOf(assembly);
    return int(list.size());
}

// At the top it gives the assembly itself, not 0. The loops that climb take this as their end.
int AssemblyService_c::GetParentAssembly(int assembly) {
    const db_assembly_s* one = read<db_assembly_s>(assembly);
    return one && one->parent ? one->parent : assembly;
}

int AssemblyService_c::GetTopAssembly(int id) {
    int assembly = assemblyOf(id);
    for (int depth = 0; depth < 100; ++depth) {
        const int above = GetParentAssembly(assembly);
        if (above == assembly) break;
        assembly = above;
    }
    return assembly;
}

int AssemblyService_c::GetLevel(int assembly) {
    int level = 0;
    // Each round moves both one step up until they are the same. For C below B below A that takes
    // two rounds, so C has level 2 and A level 0.
    for (int above = GetParentAssembly(assembly); above != assembly && level < 100; ++level)
        assembly = std::exchange(above, GetParentAssembly(above));
    return level;
}

Ids_t AssemblyService_c::GetAssemblyObjects(int assembly, int subAssemblies, int subMembers) {
    Ids_t result;
    if (typeOf(assembly) == DB_ASSEMBLY) collect(assembly, subAssemblies != 0, subMembers != 0, result);
    return result;
}

// Members at all levels, down to the limit in `collect`, without the ids of the sub-assemblies
// themselves.
Ids_t AssemblyService_c::GetAssemblyObjectsAll(int assembly) { return GetAssemblyObjects(assembly, 0, 1); }

bool AssemblyService_c::CanMakeAssembly(const Ids_t& ids) {
    const Ids_t parts = partsAmong(ids), assemblies = assembliesAmong(ids);
    if (parts.size() + assemblies.size() < 2) return false;
    return std::ranges::all_of(parts, isOnlyPart);  // none is taken from an assembly
}

bool AssemblyService_c::CanMakeSubAssembly(const Ids_t& ids) {
    const Ids_t parts = partsAmong(ids);
    if (parts.empty()) return false;
    const int assembly = assemblyOf(parts.front());
    // Some part must stay behind: three of five can become a sub-assembly, five of five can't.
    return assembly && std::ranges::all_of(parts, [&](int part) { return assemblyOf(part) == assembly; }) &&
           parts.size() < partsAmong(MembersOf(assembly)).size();
}

int AssemblyService_c::MakeAssembly(const Ids_t& ids) {
    const Ids_t parts = partsAmong(ids), assemblies = assembliesAmong(ids);
    if (isLocked(parts) || isLocked(assemblies)) return 0;
    ChangeBracket bracket;
    if (CanMakeAssembly(ids)) {
        // With parts, the assembly of the first one is kept and takes in the others. With
        // assemblies alone, a new one is made above them, led by the main part of the first.
        const int main = parts.empty() ? read<db_assembly_s>(assemblies.front())->mainObject : parts.front();
        const db_part_s* part = read<db_part_s>(main);
        if (!part) return 0;
        int target = parts.empty() ? 0 : assemblyOf(main);
        if (!target) target = NewAssembly(main, read<db_assembly_s>(assemblies.front())->kind, part->assemblyNumber);
        for (const int one : parts) JoinAssembly(one, target);
        for (const int one : assemblies) setParent(one, target);
        return target;
    }
    if (!CanMakeSubAssembly(ids)) return 0;
    const int above = assemblyOf(parts.front());
    const db_assembly_s whole = *read<db_assembly_s>(above);
    const int made = NewAssembly(parts.front(), whole.kind, read<db_part_s>(parts.front())->assemblyNumber);
    for (const int one : mainPartsLast(parts)) JoinAssembly(one, made);
    // The new one goes below the old before the given assemblies follow. Should the old one be
    // among them, setParent then finds it above and refuses it.
    setParent(made, above);
    for (const int one : assemblies) setParent(one, made);
    return made;
}

int AssemblyService_c::RemoveFromAssembly(const Ids_t& ids) {
    ChangeBracket bracket;
    int removed = 0;
    for (const int id : assembliesAmong(ids)) removed += setParent(id, 0);
    Ids_t leaving = mainPartsLast(partsAmong(ids));
    // Decides for each part and may already act: locked ones stay, a lone part takes its whole
    // assembly out of the parent, and only the rest go on to the loop below.
    std::erase_if(leaving, [&](int id) {  // a part that is a sub-assembly by itself leaves with that
        if (productmodel::RefuseLocked(id)) return true;
        if (!isOnlyPart(id)) return false;
        removed += setParent(assemblyOf(id), 0);
        return true;
    });
    for (const int id : leaving) {
        const int before = assemblyOf(id);
        // Asked again, since earlier ones may have left this part alone. Of two parts that are
        // both to leave, one goes, the other keeps the assembly, and the result is 1.
        if (isOnlyPart(id) || !eraseConnectors(connectorsOf(id))) continue;
        // Erasing the connectors may itself have moved the part. It then counts as removed without
        // leaving a second time.
        if (assemblyOf(id) == before && !isOnlyPart(id)) LeaveAssembly(id);
        ++removed;
    }
    return removed;
}

int AssemblyService_c::ExplodeAssembly(const Ids_t& ids) {
    ChangeBracket bracket;
    int exploded = 0;
    for (const int assembly : assembliesOf(ids)) {
        if (productmodel::RefuseLocked(assembly)) continue;
        // Sub-assemblies and members go into one list, as RemoveFromAssembly tells them apart. The
        // main part isn't on it and keeps the assembly.
        Ids_t leaving = subAssembliesOf(assembly);
        for (const int member : MembersOf(assembly))
            if (!isMain(member)) leaving.push_back(member);
        // Counts assemblies from which something left, not the parts.
        exploded += RemoveFromAssembly(leaving) > 0;
    }
    return exploded;
}

bool AssemblyService_c::ExplodeSubAssembly(int id) {
    const int assembly = assemblyOf(id);
    const db_assembly_s* one = read<db_assembly_s>(assembly);
    if (!one || !one->parent || productmodel::RefuseLocked(assembly)) return false;
    ChangeBracket bracket;
    // Kept before the loops, which empty this assembly: setParent hands it to DropEmptyAssembly as
    // the former parent.
    const int above = one->parent;
    for (const int below : subAssembliesOf(assembly)) setParent(below, above);
    for (const int member : mainPartsLast(MembersOf(assembly))) JoinAssembly(member, above);
    return true;
}

bool AssemblyService_c::IsCastUnitPart(int id) { return isConcrete(id); }

// Steel and concrete don't mix, and concrete must also be of the unit's cast type. A target
// without an assembly gives false.
bool AssemblyAdder_c::HasIncompatibleParts(int target, const Ids_t& ids) {
    const db_assembly_s* assembly = read<db_assembly_s>(assemblyOf(target));
    return assembly && std::ranges::any_of(partsAmong(ids), [&](int id) {
               if (isConcrete(id) != (assembly->kind != ASSEMBLY_STEEL)) return true;
               return isConcrete(id) && read<db_part_s>(id)->castUnitType != assembly->kind;
           });
}

// Gives the number of parts and assemblies that were taken in. What is locked, already there or
// held by connectors that stay is passed over, and the rest still goes on.
int AssemblyAdder_c::AddObjects(int target, const Ids_t& ids, bool allowIncompatible, unsigned& flags) {
    flags = 0;
    const int assembly = assemblyOf(target);
    if (!read<db_assembly_s>(assembly) || (!allowIncompatible && HasIncompatibleParts(target, ids)) || productmodel::RefuseLocked(assembly))
        return 0;
    ChangeBracket bracket;
    const bool isCastUnit = castUnitOf(assembly) != 0;
    int added = 0;
    for (const int id : mainPartsLast(ids)) {
        if (typeOf(id) == DB_ASSEMBLY) {
            added += id != assembly && setParent(id, assembly);
            continue;
        }
        const Ids_t parts = partsAmong({id});
        const Ids_t theirs = assembliesOf(parts);
        // A component whose parts lie in several assemblies isn't taken apart: these are hung
        // below the target as they are, and bit 1 of `flags` tells the caller.
        if (IsComponentType(typeOf(id)) && theirs.size() > 1) {
            for (const int below : theirs) added += below != assembly && setParent(below, assembly);
            flags |= 1;
            continue;
        }
        for (const int part : parts) {
            // When the part's assembly is given too, the part stays in it: of assembly 4 and its
            // part 12, only 4 moves.
            const bool comesWithItsAssembly = has(ids, assemblyOf(part));
            if (comesWithItsAssembly || assemblyOf(part) == assembly || productmodel::RefuseLocked(part)) continue;
            if (isCastUnit && !isConcrete(part)) {  // embedded steel is made in the workshop, and stays an assembly
                added += setParent(assemblyOf(part), assembly);
                continue;
            }
            Ids_t holding = connectorsOf(part);
            // For a part given by itself none is spared, as each of these reaches another part.
            std::erase_if(holding, [&](int connector) {  // those within a component go along
                return std::ranges::all_of(Model_i::Get()->GetConnection(connector).parts, [&](int one) { return has(parts, one); });
            });
            // Looked up and erased before the part joins, because connectorsOf goes by the
            // assembly it is in now.
            if (!eraseConnectors(holding)) continue;
            joinWithEmbeds(part, assembly);
            ++added;
        }
    }
    return added;
}

int ObjectAssemblies_i::GetAssemblyOf(int id) { return assemblyOf(id); }

// -1: it has no assembly.
int ObjectAssemblies_i::GetAssemblyKind(int id) {
    const db_assembly_s* assembly = read<db_assembly_s>(assemblyOf(id));
    return assembly ? assembly->kind : -1;
}

int ObjectAssemblies_i::GetMainPart(int id) {
    const db_assembly_s* assembly = read<db_assembly_s>(assemblyOf(id));
    return assembly ? assembly->mainObject : 0;
}

// True for a weld or bolt itself, and for a part or component with a part that one of them holds
// within its assembly.
bool ObjectAssemblies_i::IsAssemblyConnector(int id) {
    return Joins(id) || std::ranges::any_of(partsAmong({id}), [](int part) { return !connectorsOf(part).empty(); });
}

// One service for all callers, who must not delete it. An adder, in contrast, is made anew and
// belongs to its caller.
AssemblyService_c* ObjectAssemblies_i::GetAssemblyService() {
    static AssemblyService_c service;
    return &service;
}

std::unique_ptr<AssemblyAdder_c> ObjectAssemblies_i::CreateAssemblyAdder() { return std::make_unique<AssemblyAdder_c>(); }

bool ObjectAssemblies_i::IsCastUnit(int assembly) { return typeOf(assembly) == DB_ASSEMBLY && castUnitOf(assembly) == assembly; }
bool ObjectAssemblies_i::IsConcrete(int id) { return isConcrete(id); }
bool ObjectAssemblies_i::IsInCastUnit(int id) { return castUnitOf(id) != 0; }

// Parts of sub-assemblies are among them, so embedded steel is too. GetConcreteObjects leaves it
// out.
Ids_t ObjectAssemblies_i::GetCastUnitParts(int id) {
    Ids_t parts = GetCastUnitObjects(id);
    std::erase_if(parts, [](int one) { return typeOf(one) != DB_PART; });
    return parts;
}

Ids_t ObjectAssemblies_i::GetCastUnitObjects(int id) {
    const int unit = castUnitOf(id);
    return unit ? GetAssemblyService()->GetAssemblyObjectsAll(unit) : Ids_t();
}

Ids_t ObjectAssemblies_i::GetConcreteObjects(int id, int* main) {
    const int unit = castUnitOf(id);
    // `main` may be null. Otherwise it is always set, to 0 when there is no cast unit.
    if (main) *main = unit ? GetMainPart(unit) : 0;
    Ids_t parts = GetCastUnitParts(id);
    std::erase_if(parts, [](int one) { return !isConcrete(one); });
    return parts;
}

// The first concrete part leads, and anything that isn't concrete is ignored. 0: nothing was made.
int ObjectAssemblies_i::CreateCastUnit(const Ids_t& ids, const std::function<void()>& typeWarning) {
    Ids_t parts = partsAmong(ids);
    std::erase_if(parts, [](int id) { return !isConcrete(id); });
    if (parts.empty() || isLocked(parts)) return 0;
    const int unit = assemblyOf(parts.front());
    warnOnce(unit, parts, typeWarning);
    ChangeBracket bracket;
    // If the first part already leads its assembly, that becomes the unit with all it holds. If
    // not, the part leaves it first, and its assembly has to be read again.
    if (GetMainPart(unit) != parts.front()) LeaveAssembly(parts.front());
    const int target = assemblyOf(parts.front());
    for (const int part : mainPartsLast(parts)) joinWithEmbeds(part, target);
    return target;
}

int ObjectAssemblies_i::AddPartsToCastUnit(int target, const Ids_t& ids, const std::function<void()>& typeWarning) {
    const int unit = castUnitOf(target);
    Ids_t parts = partsAmong(ids);
    std::erase_if(parts, [](int id) { return !isConcrete(id); });
    // Everything is checked before the warning and the first change, so a refused command leaves
    // the unit as it was.
    if (!unit || parts.empty() || isLocked(parts) || productmodel::RefuseLocked(unit)) return 0;
    warnOnce(unit, parts, typeWarning);
    ChangeBracket bracket;
    for (const int part : mainPartsLast(parts)) joinWithEmbeds(part, unit);
    return unit;
}

bool ObjectAssemblies_i::ExplodeCastUnit(int id) {
    const int unit = castUnitOf(id);
    return unit && GetAssemblyService()->ExplodeAssembly({unit}) > 0;
}

bool ObjectAssemblies_i::RemoveFromCastUnit(int id) {
    AssemblyService_c& service = *GetAssemblyService();
    if (castUnitOf(id)) return service.RemoveFromAssembly({id}) > 0;
    const int embedded = assemblyOf(id);
    // Embedded steel isn't in the unit itself, but its assembly hangs below it, and leaves as a
    // whole. Steel that stands alone gets itself as parent, which is no cast unit, so the answer
    // is false.
    return castUnitOf(service.GetParentAssembly(embedded)) && service.RemoveFromAssembly({embedded}) > 0;
}

}  // namespace model
