#include "catalogs/browser/assembly_tree.h"

#include <memory>

#include "base/model_library.h"
#include "corpa/objects/co_creator.h"
#include "corpa/records/crud.h"

namespace {

using Object_t = std::unique_ptr<coCommonObject_c>;
Object_t objectOf(int id) { return Object_t(model::GetCoCreatorInterface()->CreateFromObject(id)); }

model::AssemblyService_c& assemblies() { return *models().GetAssemblyService(); }

}  // namespace

diaAssemblyBrowserTreeControl_ci::diaAssemblyBrowserTreeControl_ci(const DString_c& field, int parentObject)
    : diaModelBrowserTreeControl_ci(field, parentObject, diaBrowseModel) {}

bool diaAssemblyBrowserTreeControl_ci::Fill(diaBrowserFill_e) {
    Empty();
    const int top = Add(0, "albl_Assembly_Browser_Objects_All", 0);
    for (const int id : productmodel::Structural().ObjectIds(DB_ASSEMBLY))
        if (const Object_t assembly = OwnerOf(id) == id ? objectOf(id) : nullptr) AddObject(top, *assembly);
    return ExpandRow(top);
}

void diaAssemblyBrowserTreeControl_ci::AddChildren(int row, const coCommonObject_c& object) {
    if (object.GetType() != DB_ASSEMBLY) return;
    for (const int id : assemblies().GetAssemblyObjects(object.GetId(), 1, 0))  // not those of sub-assemblies
        if (const Object_t member = objectOf(id)) AddObject(row, *member);
}

int diaAssemblyBrowserTreeControl_ci::OwnerOf(int object) const {
    const int assembly = models().GetAssemblyOf(object);
    return assembly == object ? assemblies().GetParentAssembly(assembly) : assembly;
}
