/*
 * Collects what the component catalog offers from the program's actions, the shared catalog files
 * and the open model, and changes the part that belongs to the model. A change mostly takes one
 * path: read the model's file, copy the selected elements from it or else from the list the dialog
 * shows, change the copies, merge them back and write the file. No catalog stays in memory between
 * calls; the object holds just the paths, the sort mode and the name of a new picture. The paths
 * have to be initialized first, which only the methods for work between models do themselves.
 */
#include "catalogs/components/element_manager.h"

#include <algorithm>
#include <charconv>
#include <unordered_set>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/plugins/plugin_manager.h"
#include "base/process/appl_path.h"
#include "base/tools/dstring.h"
#include "components/master/component_numbers.h"
#include "corpa/records/sketch.h"
#include "corpa/store/store.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text_order.h"
#include "indexa/profile_manager.h"
#include "os/text.h"
#include "view/selection/selection_table.h"

namespace {

// --- Components of the program, as the actions that start them tell

std::string textOf(int object, const char* attribute) {
    std::string text;
    dao_getattributes(object, {{attribute, &text}});
    return text;
}

int componentOfAction(std::string_view action) {  // 0: it starts none
    struct Kind_s {
        std::string_view prefix;
        int offset;
    };
    // The prefix has to stand at the very beginning, so "Macro " doesn't take "System Macro 7".
    // "Joint 11" gives 11 and "Macro 11" gives FirstMacro + 11, which keeps macros and joints
    // apart in one range of numbers.
    for (const auto& [prefix, offset] : {Kind_s{"Joint ", 0}, {"Detail ", 0}, {"Macro ", FirstMacro}, {"System Macro ", FirstMacro}}) {
        if (!action.starts_with(prefix)) continue;
        int number = 0;
        // Reading stops at the first character that is no digit. Without digits, or with a number
        // too large for an int, number stays 0 and the action counts as one that starts no
        // component.
        std::from_chars(action.data() + prefix.size(), action.data() + action.size(), number);
        return number > 0 ? number + offset : 0;
    }
    return 0;
}

dccElements_t builtInComponents() {
    dccElements_t components;
    std::unordered_set<std::string> listed;
    for (int action = 0; (action = kit_dao_findobject(1, "action", nullptr, action));) {
        std::string name;
        dao_getobjectname(action, &name);
        const int number = componentOfAction(name);
        const std::string tip = number ? textOf(action, "TIP") : "";
        if (tip.empty()) continue;
        const dccElement_s component = dcc::MakeComponent(number, dccLabel(tip.c_str()));
        // Several actions may start the same component; the first one gives the label.
        if (listed.insert(component.Identity()).second) components.push_back(component);
    }
    return components;
}

// --- Searching

struct SearchWord_s {
    std::string text;  // in small letters unless it is a pattern
    bool isPattern, isNumber;

    // Small letters are made once here, so Fits has to convert only the other text. A pattern
    // stays as typed, because MatchesPattern gets the other text unchanged too.
    explicit SearchWord_s(const std::string& word)
        : text(word), isPattern(word.find_first_of("*?[") != word.npos), isNumber(DString_c(word).IsInteger()) {
        if (!isPattern) text = os::ToLower(word);
    }
    bool Fits(const std::string& other) const {
        return isPattern ? tools::MatchesPattern(other, text) : os::ToLower(other).find(text) != other.npos;
    }
    bool Fits(const dccElement_s& element) const {
        const std::string number = std::to_string(dccShownNumber(element.number));
        // A number has to be the whole shown number: 12 finds component 12 but not 112, and names
        // aren't searched for it. Other words may be a part of name or number. Keywords are
        // searched in both cases, so 12 also finds the keyword M12.
        return (isNumber ? number == text : Fits(element.ShownName()) || Fits(number)) ||
               std::ranges::any_of(element.keywords, [this](const std::string& keyword) { return Fits(keyword); });
    }
};

void removeGroup(dccElements_t& elements, const std::string& group) {
    for (dccElement_s& element : elements) element.RemoveGroup(group);
}

}  // namespace

std::string dccPluginOf(const std::string& shownName) {
    // A walk through the pages may end early, as this one does at a hit, so each walk starts with
    // a reset. The internal name is accepted as well as the shown one; the internal one is
    // returned.
    ResetPluginPages();
    std::string shown;
    for (plgPluginPage_s plugin; NextPluginPage(plugin);)
        if (plugin.name == shownName || (PluginDisplayName(plugin.name, shown) && shown == shownName)) return plugin.name;
    return "";
}

// --- Contents

bool dccElementManager_c::LoadCatalog(const std::string& collection, Names_t& collections, dccElements_t& elements) {
    // The model's own elements don't get into the caller's list here: they are only completed and
    // saved in the file. The result tells whether there are any components, not whether the file
    // was written.
    dcc::Merge(elements, builtInComponents(), true);
    const bool hasComponents = !elements.empty();
    if (hasComponents) {
        collections.clear();
        for (const char* key : {"albl_Basics_Search_result", "albl_Favorites", "albl_All_", "albl_Custom", "albl_Plugins",
                                "albl_Sketched_profiles", "albl_Search_result"})
            collections.push_back(dccLabel(key));
        for (const std::string& file : {paths.SystemCatalog(), paths.FirmCatalog(), paths.ProjectCatalog()})
            dccComponentsDataFile_c::MergeSharedCatalog(file, collections, elements);
        for (dccElement_s& element : elements) element.FillDerived();
    }

    ModelCatalog_s model;
    const bool isRead = ReadModelCatalog(model.collections, model.elements);
    // The model is scanned when all collections are wanted, or when its file can't be read; in
    // that case the scan supplies the content of a new one.
    if (isRead && collection != dccAllCollections) return hasComponents;
    const size_t before = model.elements.size();
    std::unordered_set<std::string> known;
    // An entry with an attribute file doesn't count as known, so the plain component of the same
    // name is still added beside it. The set isn't extended below: if the scan finds a new name
    // twice, say for a part and a sketch, both go in.
    for (const dccElement_s& element : model.elements)
        if (element.number < -1 && element.attributeFile.empty()) known.insert(element.name);
    for (const dccElement_s& element : ScanModel())
        if (!known.contains(element.name)) model.elements.push_back(element);
    if (model.elements.size() > before) SaveModelCatalog(model.collections, model.elements);
    return hasComponents;
}

dccElements_t dccElementManager_c::ScanModel() {
    dccElements_t found;
    for (const model::DefinitionRow_s& row : models().GetDefinitions()) {
        if (row.name.empty()) continue;
        if (row.type == DB_JOINT) {
            found.push_back(dcc::MakeCustomComponent(row.name, !models().GetMaxSecondaries(row.name)));
            continue;
        }
        dccElement_s part = dcc::MakeCustomPart(row.name);
        // The picture is attached in the first scan that meets the part; then the name is cleared,
        // so later scans don't attach it again. An empty newThumbnail fits no row, as rows without
        // a name were skipped above.
        if (row.name == newThumbnail) {
            part.thumbnail = applJoinPath(paths.ModelFolder(), row.name + ".bmp");
            newThumbnail.clear();
        }
        found.push_back(part);
    }
    const auto& library = model::store::Db(2);
    for (const int id : library.Ids(DB_SKETCH))
        if (const std::string& name = library.Get<db_sketch_s>(id)->name; !name.empty()) found.push_back(dcc::MakeSketch(name));
    if (catalogs::ProfileManager_i* const profiles = catalogs::ProfileCatalogs_i::Get()->GetProfileManager())
        for (const std::string& name : profiles->GetMultiCSProfileNames()) found.push_back(dcc::MakeProfile(name));
    ResetPluginPages();
    for (plgPluginPage_s plugin; NextPluginPage(plugin);) {
        if (plugin.name.empty()) continue;
        std::string shown;
        found.push_back(dcc::MakePlugin(plugin.name, PluginDisplayName(plugin.name, shown) ? shown : plugin.name, plugin.isComponent));
    }
    SortElements(found);
    return found;
}

bool dccElementManager_c::IsModelCatalogWritable() const {
    return !paths.ModelCatalog().empty() && tool_file_is_available(paths.ModelCatalog(), "w");
}

bool dccElementManager_c::ReadModelCatalog(Names_t& collections, dccElements_t& elements) const {
    return dccComponentsDataFile_c::ReadCatalog(paths.ModelCatalog(), collections, elements);
}

bool dccElementManager_c::ReadModelCollections(Names_t& collections) const {
    return dccComponentsDataFile_c::ReadCollections(paths.ModelCatalog(), collections);
}

bool dccElementManager_c::SaveModelCatalog(const Names_t& collections, const dccElements_t& elements) const {
    return dccComponentsDataFile_c::WriteCatalog(paths.ModelCatalog(), paths.ModelFolder(), collections, elements);
}

void dccElementManager_c::MarkBasicComponents(dccElements_t& elements) const {
    // The model's own file wins. Without it, the nearest one that can be applied decides alone:
    // project, then firm, then system. Their names aren't mixed.
    if (dccBasicsFile_c::ApplyBasics(paths.ModelBasics(), elements)) return;
    for (const std::string& file : {paths.ProjectBasics(), paths.FirmBasics(), paths.SystemBasics()}) {
        if (!dccBasicsFile_c::ApplyBasics(file, elements)) continue;
        Names_t names;
        // Copies the names to the model's file, although the method is const. From then on the
        // model's file answers, and AddNames and RemoveNames work on the full list.
        if (dccBasicsFile_c::ReadNames(file, names)) dccBasicsFile_c::WriteNames(paths.ModelBasics(), names);
        return;
    }
}

std::string dccElementManager_c::GetComponentAttributeFile(int number) {
    Names_t collections;
    dccElements_t elements;
    dccElement_s found;
    // This is a complete load, so the model's file may be updated on the way. The answer comes
    // from the program and the shared files; "" means no such component or one without an
    // attribute file.
    LoadCatalog(dccAllCollections, collections, elements);
    return FindByNumber(number, elements, found) ? found.attributeFile : "";
}

// --- Finding and sorting

bool dccElementManager_c::SearchText(const std::string& words, dccElements_t& elements) {
    std::vector<SearchWord_s> wanted;
    for (const std::string& word : StdStringSplit(words, ' ', false)) wanted.emplace_back(word);
    const std::string all = dccLabel("albl_All_"), result = dccLabel("albl_Search_result");
    bool hasAny = false;
    for (dccElement_s& element : elements) {
        if (wanted.empty() || !element.HasGroup(all)) continue;
        hasAny = true;
        // One fitting word is enough, so more words find more elements. Marks of an earlier search
        // stay.
        if (!element.HasGroup(result) && std::ranges::any_of(wanted, [&](const SearchWord_s& word) { return word.Fits(element); }))
            element.AddGroup(result);
    }
    // True means that there was something to search, even if no element fits.
    return hasAny;
}

bool dccElementManager_c::FindByNumber(int number, const dccElements_t& elements, dccElement_s& found) {
    const auto place = std::ranges::find(elements, number, &dccElement_s::number);
    // Negative numbers stand for kinds, which many elements can share, so they can't pick out one.
    // On failure, found keeps its value.
    if (number < 0 || place == elements.end()) return false;
    found = *place;
    return true;
}

bool dccElementManager_c::FindElement(const dccElement_s& element, const dccElements_t& elements, dccElement_s& found) {
    const auto place = std::ranges::find_if(elements, [&](const dccElement_s& other) { return other.Fits(element); });
    if (place == elements.end()) return false;
    found = *place;
    return true;
}

bool dccElementManager_c::FindElements(const dccElements_t& selection, const dccElements_t& elements, dccElements_t& found) {
    const dccElementIndex_c index(elements);
    dccElements_t added;
    for (const dccElement_s& element : selection)
        if (const dccElement_s* const full = index.Find(element)) added.push_back(*full);
    dcc::Merge(found, added, true);
    // Tells whether this list had one of them. Callers gather from two lists into the same found,
    // so it may hold elements even when this is false.
    return !added.empty();
}

bool dccElementManager_c::HasCollection(const std::string& name, const Names_t& collections) {
    return std::ranges::find(collections, name) != collections.end();
}

bool dccElementManager_c::GetSelectedComponent(int& number, std::string& name) {
    const Ids_t selected = selt_get_selected_ids();
    if (selected.empty()) return false;
    const auto& store = model::store::Db();
    const db_component_fields_s* fields = store.Get<db_joint_c_tag>(selected[0]);
    if (!fields) fields = store.Get<db_macro_c_tag>(selected[0]);
    if (!fields) {
        logPrintf(1, "unknown object type %d \n", models().dbGetObjectType(selected[0]));
        return false;
    }
    number = fields->joint_no;
    name = fields->name;
    return true;
}

void dccElementManager_c::SortElements(dccElements_t& elements) const {
    struct Key_s {
        int kind;
        std::string text;
        size_t place;
    };
    const bool byKind = sortMode == dccSortKind || sortMode == dccSortKindDown;
    const bool byWords = sortMode == dccSortKeywords || sortMode == dccSortKeywordsDown;
    const bool byNumber = byKind || sortMode == dccSortNumber || sortMode == dccSortNumberDown;
    std::vector<Key_s> keys;
    for (const dccElement_s& element : elements) {
        // By kind, a negative number is the kind itself. By number, -2 and -5 both become -1, so
        // such elements stand together before the numbered ones and are ordered among themselves
        // by name.
        Key_s key{element.number < 0 ? byKind ? element.number : -1
                  : byKind           ? models().GetComponentNumber(element.number)
                                     : dccShownNumber(element.number),
                  element.ShownName(), keys.size()};
        // Groups and keywords are sorted before they are joined, so the order in which they were
        // given doesn't matter: group "b" and keyword "a" make "ab".
        if (byWords) {
            Names_t words = element.groups;
            words.insert(words.end(), element.keywords.begin(), element.keywords.end());
            std::ranges::sort(words, tools::NaturalOrder_s());
            key.text.clear();
            for (const std::string& word : words) key.text += word;
        }
        keys.push_back(std::move(key));
    }
    // Relies on the enum: upward modes are even and their reverses odd, as dccSortNumber is 4 and
    // dccSortNumberDown 5. A new pair has to begin with an even value.
    const bool isDown = sortMode % 2;
    std::ranges::stable_sort(keys, [&](const Key_s& a, const Key_s& b) {
        // Swapping the sides, rather than negating the result, keeps equal elements equal. The
        // sort needs that, and it leaves them in their former order in both directions.
        const Key_s &first = isDown ? b : a, &second = isDown ? a : b;
        if (byNumber && first.kind != second.kind) return first.kind < second.kind;
        return tools::NaturalLess(first.text, second.text);
    });
    dccElements_t sorted;
    sorted.reserve(keys.size());
    for (const Key_s& key : keys) sorted.push_back(std::move(elements[key.place]));
    elements = std::move(sorted);
}

// --- Changes of the model's catalog

dccElementManager_c::ModelCatalog_s dccElementManager_c::Read() const {
    ModelCatalog_s model;
    // The result isn't looked at: without a readable file the caller starts from an empty catalog,
    // and its save writes a first one. Remove does check, as it has nothing to do then.
    ReadModelCatalog(model.collections, model.elements);
    return model;
}

bool dccElementManager_c::Store(ModelCatalog_s& model, const dccElements_t& changed, const dccElements_t& shown) const {
    // The change goes in before the comparison with the shared content, so an entry whose last
    // difference was just undone drops out of the file.
    dcc::Merge(model.elements, changed, false);
    SortElements(model.elements);
    dccElements_t shared = shown;
    // Marks a copy, so that an entry with the group of basics can equal its shared counterpart
    // while the caller's list stays as it is.
    MarkBasicComponents(shared);
    dcc::RemoveSameContent(shared, model.elements);
    return SaveModelCatalog(model.collections, model.elements);
}

bool dccElementManager_c::AddCollection(const std::string& name, const Names_t& collections) {
    ModelCatalog_s model = Read();
    if (name.empty() || !dccIsFileText(name) || HasCollection(name, collections) || HasCollection(name, model.collections)) return false;
    model.collections.push_back(name);
    return SaveModelCatalog(model.collections, model.elements);
}

bool dccElementManager_c::RemoveCollection(const std::string& name, const Names_t&, const dccElements_t& shown) {
    ModelCatalog_s model = Read();
    if (!dcc::RemoveNames({name}, model.collections)) return false;  // one of all models: it is not this model's to remove
    // Elements keep the group of all even if a collection of that name goes, since SearchText
    // passes over elements outside it.
    if (name != dccLabel("albl_All_")) removeGroup(model.elements, name);
    dcc::RemoveSameContent(shown, model.elements);
    return SaveModelCatalog(model.collections, model.elements);
}

bool dccElementManager_c::ChangeCollection(const dccElements_t& selection, const std::string& name, const Names_t& collections,
                                           const dccElements_t& shown, bool isRemoving) {
    ModelCatalog_s model = Read();
    if (name.empty() || (!HasCollection(name, collections) && !HasCollection(name, model.collections))) return false;
    dccElements_t changed;
    // The model's copies are looked up first, as they hold the user's changes; the shown list
    // supplies what the file lacks.
    FindElements(selection, model.elements, changed);
    FindElements(selection, shown, changed);
    const bool isBasics = name == dccLabel("albl_Basics_Search_result");
    // Who belongs to the basics is told by the basics files, so the marks are needed before
    // HasGroup is asked below. This also gives a model without its own basics file a copy of the
    // shared one, which the change then edits.
    if (isBasics) MarkBasicComponents(changed);
    if (name != dccLabel(isRemoving ? "albl_All_" : "albl_Custom")) {
        Names_t names;
        for (dccElement_s& element : changed) {
            // Passes over elements that are already as wanted: those in the group when adding,
            // those outside it when removing. So names holds only real changes.
            if (element.HasGroup(name) != isRemoving) continue;
            isRemoving ? element.RemoveGroup(name) : element.AddGroup(name);
            names.push_back(element.name);
        }
        const auto change = isRemoving ? dccBasicsFile_c::RemoveNames : dccBasicsFile_c::AddNames;
        // The basics file is written first; if that fails, the catalog file isn't touched.
        if (isBasics && !names.empty() && !change(paths.ModelBasics(), names)) return false;
    }
    return Store(model, changed, shown);
}

bool dccElementManager_c::SetKeywords(const dccElements_t& selection, const std::string& keywords, const dccElements_t& shown,
                                      bool isReplacing) {
    const Names_t words = dcc::SplitNames(keywords);
    // One unsuitable word refuses the whole call before anything is read. No words at all pass, so
    // with isReplacing an empty text clears the keywords.
    if (!std::ranges::all_of(words, dccIsFileText)) return false;
    ModelCatalog_s model = Read();
    dccElements_t changed;
    FindElements(selection, model.elements, changed);
    FindElements(selection, shown, changed);
    for (dccElement_s& element : changed) {
        if (isReplacing) element.ClearKeywords();
        for (const std::string& word : words) element.AddKeyword(word);
    }
    return Store(model, changed, shown);
}

bool dccElementManager_c::StoreGroupAsCollection(const std::string& group, const std::string& name, const std::string& search,
                                                 const dccElements_t& shown) {
    const bool isSearch = !search.empty() && group == dccLabel("albl_Search_result"),
               isBasics = group == dccLabel("albl_Basics_Search_result");
    const bool isCustom = group == dccLabel("albl_Custom");
    // Works on its own copy and returns only the elements that newly join the collection. Search
    // results and basics are worked out anew, because neither mark is left in the file when this
    // method saves.
    const auto assigned = [&](dccElements_t elements) {
        if (isSearch) SearchText(search, elements);
        if (isBasics) MarkBasicComponents(elements);
        std::erase_if(elements, [&](const dccElement_s& element) {
            return element.HasGroup(name) || !(isCustom ? element.number < 0 : element.HasGroup(group));
        });
        for (dccElement_s& element : elements) {
            element.RemoveKeyword(name);
            element.AddGroup(name);
        }
        return elements;
    };
    ModelCatalog_s model = Read();
    dcc::Merge(model.elements, assigned(model.elements), false);
    if (!isCustom) dcc::Merge(model.elements, assigned(shown), true);
    SortElements(model.elements);
    // These groups only served to choose the elements, so they go before the file is written.
    if (isSearch || isBasics) removeGroup(model.elements, group);
    return SaveModelCatalog(model.collections, model.elements);
}

bool dccElementManager_c::SetThumbnail(const dccElement_s& element, const std::string& picture, const dccElements_t& shown) {
    ModelCatalog_s model = Read();
    dccElement_s found;
    if ((!FindElement(element, model.elements, found) && !FindElement(element, shown, found)) || !found.number) return false;
    found.thumbnail = picture;
    dcc::MergeOne(model.elements, found, false);
    SortElements(model.elements);
    return SaveModelCatalog(model.collections, model.elements);
}

bool dccElementManager_c::Remove(const std::function<bool(const dccElement_s&)>& isGone) {
    ModelCatalog_s model;
    // Only a failed read or write gives false. If no element was gone, the file is written again
    // and the answer is true.
    if (!ReadModelCatalog(model.collections, model.elements)) return false;
    std::erase_if(model.elements, isGone);
    return SaveModelCatalog(model.collections, model.elements);
}

bool dccElementManager_c::RemoveElement(const std::string& name) {
    return Remove([&](const dccElement_s& element) { return element.number < 0 && element.name == name; });
}

bool dccElementManager_c::RemoveEntry(const dccElement_s& entry) {
    return Remove([&](const dccElement_s& element) { return element.SameIdentity(entry); });
}

// --- Between models

bool dccElementManager_c::ExportElements(const Names_t& names, const std::string& targetFile) {
    InitializePaths();
    return dccComponentsDataFile_c::ExportElements(paths.ModelCatalog(), targetFile, names, paths.ModelFolder());
}

bool dccElementManager_c::ImportElement(const std::string& name, const std::string& catalogFile, const std::string& picture) {
    InitializePaths();
    auto element = dccComponentsDataFile_c::ReadElementByName(catalogFile, name);
    if (!element) return false;
    if (!picture.empty()) element->thumbnail = picture;
    ModelCatalog_s model = Read();
    if (dccElement_s present; FindElement(*element, model.elements, present)) {  // it stays where the user has put it
        // The import takes over the groups and keywords of the present entry before that one is
        // erased. Erasing goes by the identity of the present entry, since it was found with Fits
        // and not by equal identity.
        dcc::MergeNames(element->groups, present.groups);
        dcc::MergeNames(element->keywords, present.keywords);
        std::erase_if(model.elements, [&](const dccElement_s& other) { return other.SameIdentity(present); });
    }
    dcc::MergeOne(model.elements, *element, false);
    return SaveModelCatalog(model.collections, model.elements);
}

bool dccElementManager_c::AddProfileElement(const std::string& profile) {
    InitializePaths();
    ModelCatalog_s model = Read();
    dcc::MergeOne(model.elements, dcc::MakeBareProfile(profile), true);
    return SaveModelCatalog(model.collections, model.elements);
}
