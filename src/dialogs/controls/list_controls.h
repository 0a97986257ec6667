#pragma once

// Lists and option menus of the current dialog whose entries are kept on our side and written to the kit in one call.
// An entry is refused when its label is empty, or when its label or its value is there already.

#include <string>
#include <vector>

#include "base/tools/dstring.h"

bool diaStringListAddUnique(std::vector<std::string>& list, const char* text);  // whether it was added
bool diaIntTableAddUnique(std::vector<int>& table, int value);

class diaCommonFieldControl_ci {  // what they have in common
public:
    explicit diaCommonFieldControl_ci(const DString_c& name) : m_Name(name) {}
    virtual ~diaCommonFieldControl_ci() = default;

    bool GetValue(void* value) const;
    bool GetText(DString_c& text) const;
    bool SetValue(const void* value);
    bool SetText(const DString_c& text);

protected:
    DString_c m_Name;
    std::vector<std::string> m_Labels;
};

class diaCommonListControl_ci : public diaCommonFieldControl_ci {
public:
    using diaCommonFieldControl_ci::diaCommonFieldControl_ci;

    bool AddEntry(const DString_c& text, int id);  // shown by the next UpdateList
    bool AddItem(const DString_c& text, int id);   // shown at once
    bool UpdateList();                             // false without entries
    bool Clear();

    bool GetSelected(std::vector<int>& ids) const;
    bool GetSelectedStrings(std::vector<std::string>& texts) const;  // these two append
    bool GetSelectedPositions(std::vector<int>& positions) const;
    bool SelectItems(const int* ids, int count);
    bool DeselectItems(const int* ids, int count);
    bool DeselectSelected();
    bool ItemsToStrings(const int* ids, int count, std::vector<std::string>* texts) const;

protected:
    std::vector<int> m_Ids;
};

class diaCommonStringOptionMenuControl_ci : public diaCommonFieldControl_ci {
public:
    using diaCommonFieldControl_ci::diaCommonFieldControl_ci;

    bool AddEntry(const DString_c& label, const DString_c& value);  // an empty value is refused too
    bool UpdateList();
    bool SetEmpty();  // the menu stays as it is until UpdateList

protected:
    std::vector<std::string> m_Values;
};

class diaCommonIntegerOptionMenuControl_ci : public diaCommonFieldControl_ci {
public:
    using diaCommonFieldControl_ci::diaCommonFieldControl_ci;

    bool AddEntry(const DString_c& label, int value);
    bool UpdateList();
    virtual bool SetEmpty();

protected:
    std::vector<int> m_Values;
};

// The last few entries, the newest first. In the registry their values are named by the prefix and their index.
class FiFo_ci {
public:
    struct Entry_s {
        DString_c label, value;
    };
    virtual ~FiFo_ci() = default;

    bool Push(const DString_c& label, const DString_c& value);
    bool PopOldest(DString_c& label);
    bool RemoveValue(const DString_c& label, const DString_c& value);  // the first entry with the value
    bool Load();                                                       // before those that it holds
    bool Save() const;
    const std::vector<Entry_s>& Entries() const { return entries; }

    int capacity = 5;
    DString_c registryPrefix, registrySection;
    bool savesItself = false;  // at every Push
    bool allowsDuplicates = false;

private:
    std::vector<Entry_s> entries;
};

// An option menu of what was typed into it last: LoadRemembered when the dialog opens, Remember when a text is confirmed, then UpdateList.
class diaCommonCompletingMemoryOptionMenuControl_ci : public diaCommonStringOptionMenuControl_ci {
public:
    explicit diaCommonCompletingMemoryOptionMenuControl_ci(const DString_c& name);

    void SetCapacity(int capacity) { m_Remembered.capacity = capacity; }
    bool SetRegistryKey(const DString_c& prefix);  // from now on the entries are saved
    void SetAllowDuplicates(bool allow) { m_Remembered.allowsDuplicates = allow; }
    bool Remember(const DString_c& label, const DString_c& value);
    bool LoadRemembered();
    bool IsRemembered(const DString_c& label, const DString_c& value) const;  // one of the two is among the labels

protected:
    DString_c m_Text;  // free for derived classes
    FiFo_ci m_Remembered;

private:
    void TakeRemembered();
};
