#pragma once

// Assemblies (steel) and cast units (concrete): which parts are delivered as one piece.

#include <functional>
#include <memory>

#include "corpa/records/object.h"

namespace model {

enum AssemblyKind_e { ASSEMBLY_PRECAST = 0, ASSEMBLY_IN_SITU = 1, ASSEMBLY_STEEL = 2 };

class AssemblyService_c {
public:
    int GetEditMode() const { return editMode; }
    void SetEditMode(int mode) { editMode = mode; }  // 1: connectors are deleted along when a part leaves its assembly
    bool SetMainObject(int part);                    // of the part's own assembly
    int GetSubAssemblies(int assembly, Ids_t&);      // answers their number
    int GetParentAssembly(int assembly);             // itself at the top
    int GetTopAssembly(int id);
    int GetLevel(int assembly);  // 0 for a top assembly
    Ids_t GetAssemblyObjects(int assembly, int subAssemblies = 0, int subMembers = 1);
    Ids_t GetAssemblyObjectsAll(int assembly);  // with everything in its sub-assemblies
    bool CanMakeAssembly(const Ids_t&);
    bool CanMakeSubAssembly(const Ids_t&);
    int MakeAssembly(const Ids_t&);         // the new assembly, 0 when refused; assemblies among the objects become sub-assemblies
    int RemoveFromAssembly(const Ids_t&);   // how many left
    int ExplodeAssembly(const Ids_t&);      // how many were exploded
    bool ExplodeSubAssembly(int assembly);  // its members go into the assembly above
    bool IsCastUnitPart(int id);            // joins a cast unit as a part; others join as sub-assemblies

private:
    int editMode = 0;
};

class AssemblyAdder_c {
public:
    bool HasIncompatibleParts(int target, const Ids_t&);  // steel for a cast unit, concrete for an assembly, another cast-unit type
    int AddObjects(int target, const Ids_t&, bool allowIncompatible,
                   unsigned& flags);  // how many were added; flags 1: a component of several assemblies came in as a sub-assembly
};

class ObjectAssemblies_i {
public:
    int GetAssemblyOf(int id);          // an assembly answers itself
    int GetAssemblyKind(int assembly);  // AssemblyKind_e; -1 unknown
    int GetMainPart(int assembly);
    bool IsAssemblyConnector(int id);  // welds or bolts hold its membership; also those themselves

    AssemblyService_c* GetAssemblyService();  // one object for the process
    std::unique_ptr<AssemblyAdder_c> CreateAssemblyAdder();

    bool IsCastUnit(int assembly);
    bool IsConcrete(int id);
    bool IsInCastUnit(int id);
    Ids_t GetCastUnitParts(int id);    // parts of the cast unit that `id` is or belongs to
    Ids_t GetCastUnitObjects(int id);  // with its bars and treatments
    Ids_t GetConcreteObjects(int id, int* main);
    int CreateCastUnit(const Ids_t&, const std::function<void()>& typeWarning);  // the unit; the warning once when precast and in situ mix
    int AddPartsToCastUnit(int target, const Ids_t&, const std::function<void()>& typeWarning);
    bool ExplodeCastUnit(int id);
    bool RemoveFromCastUnit(int id);
};

}  // namespace model
