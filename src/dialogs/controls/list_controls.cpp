/*
 * Keeps the entries of lists and option menus in parallel vectors, where a label and its id or
 * value share an index, and hands them to the kit as arrays. Adding changes only these vectors
 * until an UpdateList writes them. The memory menu gets its entries from a FiFo_ci, which keeps
 * them newest first and can load them from the registry and save them there. After each change
 * that the menu makes to this memory, its own vectors are rebuilt from it.
 */
#include "dialogs/controls/list_controls.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "fundora/log.h"

namespace {

template <class Value>
bool contains(const std::vector<Value>& values, const Value& value) {
    return std::ranges::find(values, value) != values.end();
}

// Both or neither: one label too many would give every later label the value of its neighbour.
template <class Value>
bool addPair(std::vector<std::string>& labels, std::vector<Value>& values, const DString_c& label, const Value& value) {
    // Adding the label is the last test because it already changes the list. Before the test of
    // the value, it would leave a label behind when the value is refused.
    if (label.IsEmpty() || contains(values, value) || !diaStringListAddUnique(labels, label)) return false;
    values.push_back(value);
    return true;
}

// The pointers lead into the strings of texts, so they hold only while that vector lives
// unchanged. The callers use them within a single call.
std::vector<const char*> pointersTo(const std::vector<std::string>& texts) {
    std::vector<const char*> pointers;
    for (const std::string& text : texts) pointers.push_back(text.c_str());
    pointers.push_back(nullptr);  // so that no texts are still an array
    return pointers;
}

}  // namespace

bool diaStringListAddUnique(std::vector<std::string>& list, const char* text) {
    if (!text || contains<std::string>(list, text)) return false;
    list.emplace_back(text);
    return true;
}

bool diaIntTableAddUnique(std::vector<int>& table, int value) {
    if (contains(table, value)) return false;
    table.push_back(value);
    return true;
}

bool diaCommonFieldControl_ci::GetValue(void* value) const { return diaGetFieldValue(m_Name, value); }
bool diaCommonFieldControl_ci::SetValue(const void* value) { return diaSetFieldValue(m_Name, value); }

// Reads into a local string first, so text keeps its old content when the field can't be read.
bool diaCommonFieldControl_ci::GetText(DString_c& text) const {
    std::string read;
    if (!diaFieldGetString(m_Name, read)) return false;
    text = read;
    return true;
}

bool diaCommonFieldControl_ci::SetText(const DString_c& text) {
    // The report doesn't end the call: the write is still tried.
    if (m_Name.IsEmpty()) mainReportAssert("m_Name.GetUnsafeString()", "dia_common_classes", __LINE__);
    return SetValue(text.String().c_str());
}

// --- Lists

bool diaCommonListControl_ci::AddEntry(const DString_c& text, int id) { return addPair(m_Labels, m_Ids, text, id); }
// False doesn't always mean refused: if only UpdateList fails, the entry stays and goes out with
// the next successful update.
bool diaCommonListControl_ci::AddItem(const DString_c& text, int id) { return AddEntry(text, id) && UpdateList(); }

bool diaCommonListControl_ci::UpdateList() {
    // An empty list never reaches the kit from here; to empty what is shown, use Clear.
    return !m_Ids.empty() && kit_dad_listsetitems(m_Name, pointersTo(m_Labels).data(), m_Ids.data(), std::ssize(m_Ids)) == FNK_ERROR_OK;
}

bool diaCommonListControl_ci::Clear() {
    m_Labels.clear();
    m_Ids.clear();
    return kit_dad_listclearitems(m_Name) == FNK_ERROR_OK;
}

bool diaCommonListControl_ci::GetSelected(std::vector<int>& ids) const { return diaListGetSelectedItems(m_Name, ids); }

// No selection counts as success and appends nothing. The texts are gathered apart, so a failure
// halfway leaves the caller's vector as it was.
bool diaCommonListControl_ci::GetSelectedStrings(std::vector<std::string>& texts) const {
    std::vector<int> ids;
    std::vector<std::string> selected;
    if (!GetSelected(ids) || (!ids.empty() && !ItemsToStrings(ids.data(), std::ssize(ids), &selected))) return false;
    texts.insert(texts.end(), selected.begin(), selected.end());
    return true;
}

bool diaCommonListControl_ci::GetSelectedPositions(std::vector<int>& positions) const {
    std::vector<int> selected;
    if (kit_dad_listgetselectedpos(m_Name, &selected) != FNK_ERROR_OK) return false;
    positions.insert(positions.end(), selected.begin(), selected.end());
    return true;
}

// A count of 0 gives false without asking the kit.
bool diaCommonListControl_ci::SelectItems(const int* ids, int count) { return count && diaListSelectItems(m_Name, count, ids); }
bool diaCommonListControl_ci::DeselectItems(const int* ids, int count) { return count && diaListDeselectItems(m_Name, count, ids); }

bool diaCommonListControl_ci::DeselectSelected() {
    std::vector<int> ids;
    // Nothing selected is a success here, so it is tested before DeselectItems, which would answer
    // false to a count of 0.
    return GetSelected(ids) && (ids.empty() || DeselectItems(ids.data(), std::ssize(ids)));
}

bool diaCommonListControl_ci::ItemsToStrings(const int* ids, int count, std::vector<std::string>* texts) const {
    return ids && texts && kit_dad_listitemstostrings(m_Name, ids, count, texts) == FNK_ERROR_OK;
}

// --- Option menus

bool diaCommonStringOptionMenuControl_ci::AddEntry(const DString_c& label, const DString_c& value) {
    return value.HasText() && addPair(m_Labels, m_Values, label, value.String());
}

// Unlike the list's UpdateList this one also writes an empty menu, so SetEmpty followed by it
// clears what is shown.
bool diaCommonStringOptionMenuControl_ci::UpdateList() {
    return diaSetOptionMenuStrings(m_Name, pointersTo(m_Labels).data(), pointersTo(m_Values).data(), std::ssize(m_Values));
}

bool diaCommonStringOptionMenuControl_ci::SetEmpty() {
    m_Labels.clear();
    m_Values.clear();
    return true;
}

bool diaCommonIntegerOptionMenuControl_ci::AddEntry(const DString_c& label, int value) { return addPair(m_Labels, m_Values, label, value); }

bool diaCommonIntegerOptionMenuControl_ci::UpdateList() {
    return diaSetOptionMenuInts(m_Name, pointersTo(m_Labels).data(), m_Values.data(), std::ssize(m_Values));
}

bool diaCommonIntegerOptionMenuControl_ci::SetEmpty() {
    m_Labels.clear();
    m_Values.clear();
    return true;
}

// --- What was typed last

bool FiFo_ci::Push(const DString_c& label, const DString_c& value) {
    const Entry_s entry{label, value};  // they may be those of an entry that goes
    // A value that is entered again thus moves to the front instead of standing there twice.
    if (!allowsDuplicates) RemoveValue(entry.label, entry.value);
    // Makes room before the insertion: with a capacity of 5 and five entries one goes, and the new
    // one makes five again. PopOldest fails once nothing is left, which ends the loop for a
    // capacity of 0 or less.
    for (DString_c oldest; std::ssize(entries) >= capacity && PopOldest(oldest);) continue;
    entries.insert(entries.begin(), entry);
    if (savesItself) Save();
    return true;
}

bool FiFo_ci::PopOldest(DString_c& label) {
    if (entries.empty()) return false;
    label = entries.back().label;
    entries.pop_back();
    return true;
}

// Entries are told apart by value alone; the label plays no part.
bool FiFo_ci::RemoveValue(const DString_c&, const DString_c& value) {
    const auto found = std::ranges::find(entries, value, &Entry_s::value);
    if (found == entries.end()) return false;
    entries.erase(found);
    return true;
}

bool FiFo_ci::Load() {
    // Counts down because each text is put in front: with "a" at 0 and "b" at 1, "b" goes in first
    // and "a" then lands before it. Only values are saved, so a loaded entry has its value as
    // label too.
    for (int index = capacity - 1; index >= 0; --index) {
        const DString_c text = diaGetRegistryText(registrySection, registryPrefix, DString_c(index));
        if (text.HasText() && (allowsDuplicates || std::ranges::find(entries, text, &Entry_s::value) == entries.end()))
            entries.insert(entries.begin(), {text, text});
    }
    // The surplus goes from the back, so entries held before the load are the first to leave. A
    // negative capacity must not get to resize, where it would turn into a huge size.
    if (capacity > 0 && std::ssize(entries) > capacity) entries.resize(capacity);
    return true;
}

bool FiFo_ci::Save() const {
    bool isSaved = true;
    // &= has no short cut: after a failed write the remaining entries are still written, and the
    // result is false.
    for (int index = 0; const Entry_s& entry : entries)
        isSaved &= diaSetRegistryString(registrySection, registryPrefix, DString_c(index++), entry.value);
    return isSaved;
}

diaCommonCompletingMemoryOptionMenuControl_ci::diaCommonCompletingMemoryOptionMenuControl_ci(const DString_c& name)
    : diaCommonStringOptionMenuControl_ci(name) {
    // The menu's own name serves as prefix until SetRegistryKey gives another, so LoadRemembered
    // works without that call.
    m_Remembered.registryPrefix = name;
    m_Remembered.registrySection = "OptionMenu";
}

bool diaCommonCompletingMemoryOptionMenuControl_ci::SetRegistryKey(const DString_c& prefix) {
    if (prefix.IsEmpty()) return false;
    m_Remembered.registryPrefix = prefix;
    m_Remembered.savesItself = true;
    return true;
}

bool diaCommonCompletingMemoryOptionMenuControl_ci::Remember(const DString_c& label, const DString_c& value) {
    if (!label.HasText() || !value.HasText() || !m_Remembered.Push(label, value)) return false;
    // This replaces all entries of the menu, including those that came through AddEntry.
    TakeRemembered();
    return true;
}

bool diaCommonCompletingMemoryOptionMenuControl_ci::LoadRemembered() {
    m_Remembered.Load();
    TakeRemembered();
    return true;
}

bool diaCommonCompletingMemoryOptionMenuControl_ci::IsRemembered(const DString_c& label, const DString_c& value) const {
    return std::ranges::any_of(m_Remembered.Entries(), [&](const FiFo_ci::Entry_s& entry) {
        // Both arguments are compared with the entry's label; its value isn't looked at.
        return entry.label.HasText() && (entry.label == label || entry.label == value);
    });
}

void diaCommonCompletingMemoryOptionMenuControl_ci::TakeRemembered() {
    SetEmpty();
    // Fills the vectors directly, without addPair, so duplicates that the memory allows reach the
    // menu as well.
    for (const auto& [label, value] : m_Remembered.Entries()) {
        m_Labels.push_back(label.String());
        m_Values.push_back(value.String());
    }
}
