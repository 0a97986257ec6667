/*
 * Reads an assembly of the model into a flat record and carries an edited record back into the
 * model. Both exports pass their record through dotServeModel to a function of the unnamed
 * namespace, and both get the present members from membersOf. A change compares the wanted members
 * with the present ones, then adds, sets the main part, hangs the assembly under its father,
 * removes and renumbers, in that order. Once these steps have begun, a failed one does not stop
 * the later ones; it only turns the result to 0.
 */
#include "openapi/model/assembly_exports.h"

#include "corpa/objects/co_creator.h"
#include "misc/objects/assembly_commands.h"

namespace {

// Any other kind is told as 4, which keeps it apart from steel, whose code is 0.
int codeOfKind(int kind) {
    switch (kind) {
        case model::ASSEMBLY_PRECAST: return 1;
        case model::ASSEMBLY_IN_SITU: return 2;
        case model::ASSEMBLY_STEEL: return 0;
        default: return 4;
    }
}

bool isMemberType(int type) {
    return type == DOT_BEAM || type == DOT_POLYBEAM || type == DOT_CONTOUR_PLATE || type == DOT_BREP || type == DOT_COMPONENT ||
           type == DOT_CUSTOM_PART;
}

// An assembly that is given as its own parent counts as having none, so it is never told as its
// own father.
int fatherOf(int assembly) {
    const int father = models().GetAssemblyService()->GetParentAssembly(assembly);
    return father == assembly ? 0 : father;
}

Ids_t membersOf(int assembly) {  // with the assemblies directly below, without the main part
    Ids_t members = models().GetAssemblyService()->GetAssemblyObjects(assembly, 1, 0);
    std::erase(members, models().GetMainPart(assembly));
    return members;
}

int selectAssembly(dotAssembly_t& record) {
    const int id = record.member.id > 0 ? models().GetAssemblyOf(record.member.id) : record.head.object.id;
    coAssembly_c assembly;
    const int mainPart = models().GetMainPart(id);
    if (!assembly.Select(id) || !mainPart) return 0;
    dotReadHead(assembly, record.head.object);
    record.mainPart = mainPart;
    record.father = fatherOf(id);
    record.secondaryCount = record.subAssemblyCount = 0;
    // Reading ends as soon as either list holds 2048 entries, even if the other still has room. A
    // full list may therefore name only some of the members, and modifyAssembly removes nothing
    // then.
    for (const int member : membersOf(id)) {
        if (std::max(record.secondaryCount, record.subAssemblyCount) == int(std::size(record.secondaries))) break;
        dotObjectType_t type{};
        if (!dotGetDotTypeOfIdentifier(member, type)) continue;
        if (isMemberType(type.type)) record.secondaries[record.secondaryCount++] = member;
        if (type.type == DOT_ASSEMBLY) record.subAssemblies[record.subAssemblyCount++] = member;
    }
    const db_assembly_s& data = assembly.Record();
    record.type = codeOfKind(data.kind);
    record.startNumber = data.series.start;
    dotWrite(record.series, data.series.prefix);
    dotWrite(record.name, data.name);
    return 1;
}

bool isIn(int assembly, int id) {  // or in one directly below
    const int type = models().dbGetObjectType(id), own = models().GetAssemblyOf(id);
    if (type == DB_JOINT || type == DB_MACRO) return true;  // what counts are their parts
    // An assembly is barred from the first test, so it passes only by its father. A part passes in
    // the assembly itself or in one whose father it is.
    return (type != DB_ASSEMBLY && own == assembly) || (own && fatherOf(own) == assembly);
}

// Success is judged by where the objects are afterwards, not by what the adder reports. The
// confirmation is called only if there are incompatible parts.
bool add(int assembly, const Ids_t& objects) {  // false: some have not come in
    const auto adder = models().CreateAssemblyAdder();
    const bool isAllowed = adder->HasIncompatibleParts(assembly, objects) && ConfirmIncompatibleParts(models().GetAssemblyKind(assembly));
    unsigned flags = 0;
    adder->AddObjects(assembly, objects, isAllowed, flags);
    const int target = models().GetAssemblyOf(assembly);
    return std::ranges::all_of(objects, [&](int id) { return isIn(target, id); });
}

bool setNumbering(const dotAssembly_t& record) {
    coAssembly_c assembly;
    if (!assembly.Select(record.head.object.id)) return false;
    db_assembly_s& data = assembly.Record();
    coPart_c mainPart;
    const std::string series = dotRead(record.series);
    // The main part's number is taken only if both values are missing: text "A" with start number
    // 0 is stored as it is. If the main part cannot be selected, the old series stays.
    if (!series.empty() || record.startNumber)
        data.series = {series, record.startNumber};
    else if (mainPart.Select(data.mainObject))
        data.series = mainPart.Record().assemblyNumber;
    dotReadInto(data.name, record.name);
    return assembly.Modify();
}

int modifyAssembly(dotAssembly_t& record) {
    const int id = record.head.object.id;
    if (models().dbGetObjectType(id) != DB_ASSEMBLY || dotIsObjectLocked(id)) return 0;
    const model::ChangeBracket bracket;
    const Ids_t before = membersOf(id);
    const int mainBefore = models().GetMainPart(id);

    const auto secondaries = dotPart(record.secondaries, record.secondaryCount);
    const auto subAssemblies = dotPart(record.subAssemblies, record.subAssemblyCount);
    Ids_t wanted(secondaries.begin(), secondaries.end());
    wanted.insert(wanted.end(), subAssemblies.begin(), subAssemblies.end());
    if (record.mainPart != mainBefore) wanted.push_back(record.mainPart);  // also one that comes from outside
    Ids_t added, removed;
    // With 11, 12 and 13 present and 12 and 14 wanted, 14 is added and 11 and 13 are removed. The
    // old main part is not in before, so neither list ever names it.
    std::ranges::copy_if(wanted, std::back_inserter(added), [&](int one) { return one != mainBefore && !std::ranges::count(before, one); });
    std::ranges::copy_if(before, std::back_inserter(removed), [&](int one) {
        dotObjectType_t type{};  // bars and treatments go with their parts, and are in no list
        return !std::ranges::count(wanted, one) && dotGetDotTypeOfIdentifier(one, type) &&
               (isMemberType(type.type) || type.type == DOT_ASSEMBLY);
    });
    bool isDone = added.empty() || add(id, added);
    // This must follow the adding, since a main part from outside has to be in the assembly before
    // it can be set.
    if (record.mainPart != mainBefore)
        isDone &= models().GetAssemblyOf(record.mainPart) == id && models().GetAssemblyService()->SetMainObject(record.mainPart);
    if (record.father > 0 && record.father != fatherOf(id)) isDone &= add(record.father, {id});
    const bool isWhole = secondaries.size() < std::size(record.secondaries) && subAssemblies.size() < std::size(record.subAssemblies);
    if (!isWhole) removed.clear();  // a full list need not name all members
    if (!removed.empty()) isDone &= models().GetAssemblyService()->RemoveFromAssembly(removed) == int(removed.size());
    isDone &= setNumbering(record);

    Ids_t below;
    models().GetAssemblyService()->GetSubAssemblies(id, below);
    // The wanted identifiers were copied above, so the caller's list can be cleared; otherwise old
    // ones would remain behind a shorter result.
    std::ranges::fill(subAssemblies, 0);
    record.subAssemblyCount = int32_t(std::min(below.size(), std::size(record.subAssemblies)));
    std::copy_n(below.begin(), record.subAssemblyCount, record.subAssemblies);
    return isDone;
}

}  // namespace

int dotExportSelectAssembly(dotAssembly_t* assembly) { return dotServeModel(selectAssembly, assembly); }
int dotExportModifyAssembly(dotAssembly_t* assembly) { return dotServeModel(modifyAssembly, assembly); }
