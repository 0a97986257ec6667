/*
 * Fills a browser tree with the outermost assemblies and, as rows are opened, with their direct
 * members. The base class handles rows and selection; the overrides decide who owns an object and
 * what lies below it. OwnerOf and AddChildren must agree, since the base class opens an owner's
 * row to find its member.
 */
#include "catalogs/browser/assembly_tree.h"

#include "base/model_library.h"
#include "corpa/records/crud.h"

namespace {

model::AssemblyService_c& assemblies() { return *models().GetAssemblyService(); }

}  // namespace

diaAssemblyBrowserTreeControl_ci::diaAssemblyBrowserTreeControl_ci(const DString_c& field, int parentObject)
    : diaModelBrowserTreeControl_ci(field, parentObject, diaBrowseModel) {}

bool diaAssemblyBrowserTreeControl_ci::Fill(diaBrowserFill_e) {
    Empty();
    const int top = Add(0, "albl_Assembly_Browser_Objects_All", 0);
    for (const int id : productmodel::Structural().ObjectIds(DB_ASSEMBLY))
        if (OwnerOf(id) == id) AddObject(top, id);
    return ExpandRow(top);
}

void diaAssemblyBrowserTreeControl_ci::AddChildren(int row, const coCommonObject_c& object) {
    if (object.GetType() != DB_ASSEMBLY) return;
    for (const int id : assemblies().GetAssemblyObjects(object.GetId(), 1, 0)) AddObject(row, id);  // not those of sub-assemblies
}

// For part 12 in assembly 10, itself in 7: 12 gives 10, 10 gives 7, and 7 gives itself.
int diaAssemblyBrowserTreeControl_ci::OwnerOf(int object) const {
    const int assembly = models().GetAssemblyOf(object);
    return assembly == object ? assemblies().GetParentAssembly(assembly) : assembly;
}

// Each id is followed by its owner, so a member that changes assembly alters the list too.
Ids_t diaAssemblyBrowserTreeControl_ci::Shown() const {
    Ids_t shown;
    for (const int id : productmodel::Structural().ObjectIds(DB_ASSEMBLY)) {
        shown.push_back(id);
        shown.push_back(assemblies().GetParentAssembly(id));
    }
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        shown.push_back(id);
        shown.push_back(models().GetAssemblyOf(id));
    }
    return shown;
}
