/*
 * Keeps the menu of recently chosen profiles as two parallel lists, labels and values, which are
 * stored in the model under names ending in a key made from the model name. The lists are read
 * once on construction, written back with each new entry, and shown behind a leading blank. Entry
 * i of one list belongs to entry i of the other, so every change has to touch both.
 */
#include "catalogs/profiles/last_used.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/model/unsaved_changes.h"
#include "corpa/store/store.h"
#include "fundora/directory.h"

namespace {

constexpr size_t most = 15;

}  // namespace

diaLastUsedProfileOptionMenuControl_ci::diaLastUsedProfileOptionMenuControl_ci(const DString_c& name)
    : diaCommonStringOptionMenuControl_ci(name), key(db_get_current_model_name().substr(0, 12)) {
    m_Labels = models().GetNamedList("LPLabel" + key);
    m_Values = models().GetNamedList("LPValue" + key);
    // The shorter list decides: with 5 labels and 4 values both end up with 4, so no label lacks
    // its value.
    m_Labels.resize(std::min(m_Labels.size(), m_Values.size()));
    m_Values.resize(m_Labels.size());
}

bool diaLastUsedProfileOptionMenuControl_ci::AddLastUsed(const std::string& label, const std::string& value) {
    if (label.empty() || value.empty() || std::ranges::find(m_Values, value) != m_Values.end()) return false;
    m_Labels.insert(m_Labels.begin(), label);
    m_Values.insert(m_Values.begin(), value);
    m_Labels.resize(std::min(m_Labels.size(), most));
    m_Values.resize(m_Labels.size());
    // Both scopes have to live until the two stores in the return statement are done.
    const model::NoUnsavedChangesScope_c onlySeen;  // to look at a profile is no work to undo or to save
    const model::store::UnloggedScope_c apart(model::store::Db().Journal());
    return models().StoreNamedList("LPLabel" + key, m_Labels) && models().StoreNamedList("LPValue" + key, m_Values);
}

void diaLastUsedProfileOptionMenuControl_ci::Show(const std::string& value) {
    std::vector<const char*> labels{" "}, values{" "};
    for (const std::string& label : m_Labels) labels.push_back(label.c_str());
    for (const std::string& each : m_Values) values.push_back(each.c_str());
    diaSetOptionMenuStrings(m_Name, labels.data(), values.data(), int(values.size()));
    SetText(std::ranges::find(m_Values, value) == m_Values.end() ? " " : value);
}
