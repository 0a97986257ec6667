/*
 * Collects the names while the model is switched to another database, then rebuilds the list from
 * them.
 */
#include "dialogs/controls/custom_object_list.h"

#include "corpa/model/model.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"

bool diaCustomObjectListControl_ci::Fill() {
    constexpr int definitionsDatabase = 2;
    m_Names.clear();
    // On 0 no names are read and the list ends up empty. Otherwise the earlier database is put
    // back before the list is filled.
    if (const int before = model::Model_i::Get()->SetCurrentDatabase(definitionsDatabase)) {
        for (const auto& connection : productmodel::Structural().Each<db_joint_c_tag>()) m_Names.emplace_back(connection.name);
        for (const auto& macro : productmodel::Structural().Each<db_macro_c_tag>()) m_Names.emplace_back(macro.name);
        model::Model_i::Get()->SetCurrentDatabase(before);
    }
    Clear();
    for (int id = 0; const DString_c& name : m_Names) AddEntry(name, ++id);
    UpdateList();
    return true;
}
