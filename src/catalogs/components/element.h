#pragma once

// What the catalog of components shows: components of the program and of the model, plug-ins, sketched cross sections and profiles of
// several sections. Groups are texts as the user reads them: built-in ones (dccLabel) and the names of the user's own collections.

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

enum dccKind_e {  // in place of a component's number
    dccCustomPart = -10,
    dccCustomDetail = -100,
    dccCustomConnection = -1000,
    dccSketch = -10000,
    dccProfile = -11000,
    dccPlugin = -100000,
    dccComponentPlugin = -200000
};

struct dccElement_s {
    std::vector<std::string> groups;
    int number = 0;  // of a component, or a dccKind_e
    std::string iconName, thumbnail, name;
    std::string attributeFile;  // saved settings: the element is the component with these, and shown under their name
    std::vector<std::string> keywords;

    bool HasGroup(const std::string& text) const;
    void AddGroup(const std::string& text) { groups.push_back(text); }
    void RemoveGroup(const std::string& text);
    bool HasKeyword(const std::string& text) const;
    bool AddKeyword(const std::string& text);  // false: it has it
    bool RemoveKeyword(const std::string& text);
    void ClearKeywords() { keywords.clear(); }
    std::vector<std::string> SortedKeywords() const;
    std::string KeywordsText() const;  // sorted, as dcc::JoinNames

    const std::string& ShownName() const { return attributeFile.empty() ? name : attributeFile; }
    bool IsPublished() const { return !attributeFile.empty(); }  // beside the component itself
    bool IsNamed(const std::string& text) const { return ShownName() == text; }
    bool IsCustomComponent() const;  // of the model; no plug-in, sketch or profile
    bool IsPlugin() const { return number == dccPlugin || number == dccComponentPlugin; }
    bool IsSketched() const { return number == dccSketch || number == dccProfile; }
    std::string Identity() const;  // the same for name, number and saved settings
    bool SameIdentity(const dccElement_s& other) const;
    bool Fits(const dccElement_s& known) const;         // as SameIdentity, but custom components may change their kind
    bool SameContent(const dccElement_s& other) const;  // whatever the order of groups and keywords

    void FillDerived();  // the icon of its kind, and the thumbnail when it has none
    std::string DefaultThumbnail() const;
    bool HasCustomThumbnail() const { return !thumbnail.empty() && thumbnail != DefaultThumbnail(); }
    bool IsPlainBasic() const;  // says no more than the shared catalogs
};

using dccElements_t = std::vector<dccElement_s>;

std::string dccLabel(const char* key);  // "albl_All_" and the like, as groups hold them
int dccShownNumber(int number);         // of macros without their offset
bool dccIsReservedGroup(const std::string& name);

class dccElementIndex_c {  // finds many elements in a list, which stays as it is meanwhile
public:
    explicit dccElementIndex_c(const dccElements_t&);
    const dccElement_s* Find(const dccElement_s&) const;  // the first with its name, settings and number, or of its sort; null: none

private:
    std::unordered_map<std::string_view, std::vector<const dccElement_s*>> byName;
};

namespace dcc {

dccElement_s MakeComponent(int number, const std::string& name);
dccElement_s MakeCustomComponent(const std::string& name, bool isDetail);
dccElement_s MakeCustomPart(const std::string& name);
dccElement_s MakeSketch(const std::string& name);
dccElement_s MakeProfile(const std::string& name);
dccElement_s MakeBareProfile(const std::string& name);  // in no group
dccElement_s MakePlugin(const std::string& name, const std::string& shownName, bool isComponent);

int FindByName(const dccElements_t&, const std::string& name);  // itself rather than with saved settings; -1: none
bool ContainsSame(const dccElements_t&, const dccElement_s&);
void Merge(dccElements_t& target, dccElements_t source, bool keepExisting);    // elements of number 0 are not added
bool MergeOne(dccElements_t& target, const dccElement_s&, bool keepExisting);  // false: it was not there and is not added
void RemoveSameContent(const dccElements_t& reference, dccElements_t&);        // as the first one of their number in the reference
bool FilterByGroup(const std::string& group, const dccElements_t&, dccElements_t& out);
bool MergeNames(std::vector<std::string>& target, const std::vector<std::string>& source);
bool RemoveNames(const std::vector<std::string>& names, std::vector<std::string>& list);

// Names in one text: between blanks, those that contain one in double quotes.
std::string QuoteName(const std::string&);
std::string JoinNames(const std::vector<std::string>&);
std::vector<std::string> SplitNames(const std::string&);

}  // namespace dcc
