#include "catalogs/browser/assembly_tree.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/inquire/fields.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"

namespace {

model::AssemblyService_c& assemblies() { return *models().GetAssemblyService(); }

std::string textOf(int id) {  // "Assembly C/1 COLUMN"; of other objects than parts and assemblies their kind is enough
    const bool isAssembly = models().dbGetObjectType(id) == DB_ASSEMBLY;
    const db_part_s* const part = model::store::Db().Get<db_part_s>(isAssembly ? models().GetMainPart(id) : id);
    if (!part) return "";
    return diaGetLabelText(isAssembly ? "albl_Assembly" : "albl_Part") + (' ' + model::inquire::PositionText(id)) +
           (part->name.empty() ? "" : ' ' + part->name);
}

}  // namespace

diaAssemblyBrowserTreeControl_ci::diaAssemblyBrowserTreeControl_ci(const DString_c& field, int parentObject)
    : diaModelBrowserTreeControl_ci(field, parentObject, diaBrowseModel) {}

bool diaAssemblyBrowserTreeControl_ci::Fill(diaBrowserFill_e) {
    Empty();
    const int top = Add(0, "albl_Assembly_Browser_Objects_All", 0);
    for (const int id : productmodel::Structural().ObjectIds(DB_ASSEMBLY))
        if (OwnerOf(id) == id) AddObject(top, id, textOf(id));
    return ExpandRow(top);
}

void diaAssemblyBrowserTreeControl_ci::AddChildren(int row, const coCommonObject_c& object) {
    if (object.GetType() != DB_ASSEMBLY) return;
    for (const int id : assemblies().GetAssemblyObjects(object.GetId(), 1, 0))
        AddObject(row, id, textOf(id));  // not those of sub-assemblies
}

int diaAssemblyBrowserTreeControl_ci::OwnerOf(int object) const {
    const int assembly = models().GetAssemblyOf(object);
    return assembly == object ? assemblies().GetParentAssembly(assembly) : assembly;
}
