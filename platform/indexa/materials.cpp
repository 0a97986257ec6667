/*
 * Keeps the material catalog in one static Catalog_s and serves it by name, alias and property.
 * readMaterials turns a file into a Content_s, contentText turns it back into text. Materials are
 * constant entries behind shared pointers: a change replaces the pointer, so saved editing states
 * stay as they were. Changes to the materials go through changedContent(), whose revision number
 * empties the look-up caches. Callers work on Item_c copies, which reach the catalog through
 * Insert or Update. The manager's methods work on the one catalog, whichever instance they are
 * called on.
 */
#include "indexa/materials.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <map>
#include <optional>
#include <unordered_map>
#include <utility>

#include "fundora/file.h"
#include "fundora/text.h"
#include "fundora/text_order.h"
#include "indexa/catalog_file.h"
#include "indexa/catalogs.h"
#include "indexa/loading.h"

using catalogs::Json_t;
using catalogs::Value_t;

namespace {

const std::string format = "catalog/materials";
constexpr size_t longestName = 31;

struct FixedProperty_s {
    const char* name;
    const char* label;
    int quantity;  // -1 text, -2 integer
};
// These names are known without a definition in the catalog, and the look-ups of label and type
// ask here first. AddPropertyDefinition refuses them, as a definition of that name would be
// hidden.
constexpr FixedProperty_s fixedProperties[] = {
    {"ALIAS_NAME1", "albl_Alias_name_1", -1},
    {"ALIAS_NAME2", "albl_Alias_name_2", -1},
    {"ALIAS_NAME3", "albl_Alias_name_3", -1},
    {"PROFILE_DENSITY", "albl_Profile_density", 131},
    {"PLATE_DENSITY", "albl_Plate_density", 131},
    {"MODULUS_OF_ELASTICITY", "albl_Modulus_of_elasticity", 124},
    {"POISSONS_RATIO", "albl_Poissons_ratio", 1},
    {"THERMAL_DILATATION", "albl_Thermal_dilatation", 310},
    {"ACTIVE_DESIGN_CODE", "albl_Active_design_code", -2},
};
const FixedProperty_s* fixedProperty(const std::string& name) {
    const auto found = std::ranges::find_if(fixedProperties, [&](const FixedProperty_s& p) { return name == p.name; });
    return found == std::end(fixedProperties) ? nullptr : &*found;
}

// `values` holds fixed and user-defined properties alike. `unknown` holds the members of a file
// entry that this code doesn't read, so that saving doesn't lose them; it is null for a material
// made from nothing.
struct Material_s {
    std::string name;
    int type = 1;
    std::map<std::string, Value_t> values;
    Json_t unknown;
    friend bool operator==(const Material_s&, const Material_s&) = default;
};

struct Content_s {  // entries are constant: a saved state copies pointers
    std::map<std::string, std::shared_ptr<const Material_s>, tools::NaturalOrder_s> materials;
    std::vector<mdbPropertyDefinition_t> definitions;
};

// `saved` and `savedDefinitions` are stacks, one level for each Begin call still open.
// `ofOtherUnits` is without a value until the first name that the loaded catalog lacks; an empty
// Content_s then means that there was nothing to read.
struct Catalog_s {
    bool loaded = false;
    Content_s content;
    std::vector<Content_s> saved;
    std::vector<std::vector<mdbPropertyDefinition_t>> savedDefinitions;
    std::optional<Content_s> ofOtherUnits;
};
Catalog_s& catalog() {
    static Catalog_s instance;
    return instance;
}
uint64_t revision = 0;
// Raises the revision before handing out the content, so a caller can't change materials and leave
// stale pointers in the caches of findByAnyName. Changing `materials` through catalog() would do
// just that.
Content_s& changedContent() {
    ++revision;
    return catalog().content;
}

// Finds by the material's own name alone. The editing methods use it, so an alias or a material of
// the other units doesn't count as existing there.
const Material_s* findMaterial(const std::string& name) {
    const auto& materials = catalog().content.materials;
    const auto found = materials.find(name);
    return found == materials.end() ? nullptr : found->second.get();
}

// By name or alias, the exact one before those that differ in case, names before aliases.
const Material_s* findByAnyName(const Content_s& content, const std::string& text) {
    if (const auto exact = content.materials.find(text); exact != content.materials.end()) return exact->second.get();
    // Walks the materials in the map's order, so among several that fit the first in natural order
    // wins.
    const auto search = [&](const auto& fits) -> const Material_s* {
        for (const auto& [name, material] : content.materials)
            if (fits(*material)) return material.get();
        return nullptr;
    };
    const auto alias = [&](const Material_s& material, const auto& equal) {
        for (const char* key : {"ALIAS_NAME1", "ALIAS_NAME2", "ALIAS_NAME3"}) {
            const auto value = material.values.find(key);
            const std::string* name = value == material.values.end() ? nullptr : std::get_if<std::string>(&value->second);
            if (name && equal(*name, text)) return true;
        }
        return false;
    };
    // After the exact name come the exact alias, the name in any case, and the alias in any case.
    // So the alias "s235" answers for "s235" before an alias "S235" does, wherever the two stand
    // in the map.
    if (const Material_s* m = search([&](const Material_s& m) { return alias(m, std::equal_to<std::string>()); })) return m;
    if (const Material_s* m = search([&](const Material_s& m) { return tools::EqualIgnoringCase(m.name, text); })) return m;
    return search([&](const Material_s& m) { return alias(m, tools::EqualIgnoringCase); });
}

std::optional<Content_s> readMaterials(const std::string& path);

const Material_s* lookUp(const std::string& text) {
    if (const Material_s* known = findByAnyName(catalog().content, text)) return known;
    // Read at the first miss and then kept, even when it is empty or unreadable; otherwise each
    // unknown name would try the file again.
    if (!catalog().ofOtherUnits) {
        const std::string path = catalogs::CatalogOfOtherUnits("matdb.bin");
        catalog().ofOtherUnits = path.empty() ? Content_s() : readMaterials(path).value_or(Content_s());
    }
    return findByAnyName(*catalog().ofOtherUnits, text);
}

const Material_s* findByAnyName(const std::string& text) {  // a plant asks for the same few a million times
    if (text.empty() || !catalog().loaded) return nullptr;
    // Each thread remembers its answers, null for unknown names included. Materials stay where
    // they are while the revision is the same, so the pointers hold until it changes.
    static thread_local std::unordered_map<std::string, const Material_s*> known;
    static thread_local uint64_t knownSince = 0;
    constexpr size_t most = 1000;
    // exchange stores the new revision and gives the old one, so the cache is emptied once after a
    // change. It is also emptied as a whole when it has grown beyond 1000 names.
    if (std::exchange(knownSince, revision) != revision || known.size() > most) known.clear();
    const auto [found, isNew] = known.try_emplace(text, nullptr);
    if (isNew) found->second = lookUp(text);
    return found->second;
}

// Holds a copy of one material, and the setters change that copy. Property types come from the
// open catalog, so the same item accepts or refuses a property depending on the definitions there.
class Item_c : public mdbMaterialItem_i {
public:
    Material_s data;

    void SetName(const std::string& name) override { data.name = name; }
    std::string GetName() const override { return data.name; }
    bool CheckName() const override { return mdbMaterialManager_i().IsMaterialNameOk(data.name); }
    void SetType(int type) override { data.type = type; }
    int GetType() const override { return data.type; }

    bool SetStringProperty(const std::string& name, const std::string& value) override { return set(name, value); }
    bool SetIntProperty(const std::string& name, int value) override { return set(name, value); }
    bool SetBoolProperty(const std::string& name, bool value) override { return set(name, value); }
    // JSON has no infinity or NaN, so such a value couldn't be read back as a number.
    bool SetDoubleProperty(const std::string& name, double value) override { return std::isfinite(value) && set(name, value); }
    bool GetStringProperty(const std::string& name, std::string& value) const override { return get(name, value); }
    bool GetIntProperty(const std::string& name, int& value) const override { return get(name, value); }
    bool GetBoolProperty(const std::string& name, bool& value) const override { return get(name, value); }
    bool GetDoubleProperty(const std::string& name, double& value) const override {
        // A number that was set as an integer is found too: a stored int 3 comes back as 3.0. On
        // failure `value` stays untouched, which GetDensity and number() rely on for their 0.
        if (get(name, value)) return true;
        int whole = 0;
        if (!get(name, whole)) return false;
        value = whole;
        return true;
    }

    bool GetPropertyNames(int category, int designCode, std::vector<std::string>& names) const override {
        std::vector<const mdbPropertyDefinition_t*> fitting;
        // A category or design code of -1 accepts all, and a definition with code -1 or a material
        // type of 0 or below fits all. Only the catalog's definitions are listed, not the fixed
        // table.
        for (const mdbPropertyDefinition_t& d : catalog().content.definitions)
            if ((category == -1 || d.category == category) && (designCode == -1 || d.designCode == -1 || d.designCode == designCode) &&
                (d.materialType <= 0 || d.materialType == data.type))
                fitting.push_back(&d);
        std::ranges::stable_sort(fitting, {}, &mdbPropertyDefinition_t::orderNumber);
        names.clear();
        for (const mdbPropertyDefinition_t* d : fitting) names.push_back(d->name);
        return !names.empty();
    }
    std::string GetPropertyLabel(const std::string& name) const override {
        if (const FixedProperty_s* fixed = fixedProperty(name)) return fixed->label;
        mdbPropertyDefinition_t definition;
        return mdbMaterialManager_i().GetPropertyDefinition(name, definition) ? definition.label : "";
    }
    bool GetPropertyType(const std::string& name, int& type) const override {
        if (const FixedProperty_s* fixed = fixedProperty(name)) {
            type = fixed->quantity;
            return true;
        }
        mdbPropertyDefinition_t definition;
        if (!mdbMaterialManager_i().GetPropertyDefinition(name, definition)) return false;
        type = definition.quantityType;
        return true;
    }

    std::string GetAlias1() const override { return text("ALIAS_NAME1"); }
    std::string GetAlias2() const override { return text("ALIAS_NAME2"); }
    std::string GetAlias3() const override { return text("ALIAS_NAME3"); }
    double GetProfileDensity() const override { return number("PROFILE_DENSITY"); }
    double GetPlateDensity() const override { return number("PLATE_DENSITY"); }
    double GetModulusOfElasticity() const override { return number("MODULUS_OF_ELASTICITY"); }
    double GetPoissonsRatio() const override { return number("POISSONS_RATIO"); }
    double GetThermalDilatation() const override { return number("THERMAL_DILATATION"); }
    // A code stored as an int comes here by way of GetDoubleProperty, which widens it; without one
    // the answer is 0.
    int GetActiveDesignCode() const override { return int(number("ACTIVE_DESIGN_CODE")); }

    void PrepareForImport() override {
        // What stays are fixed properties, which need no definition in the catalog that receives
        // the item.
        std::erase_if(data.values, [](const auto& value) { return !fixedProperty(value.first); });
    }
    void Accept(mdbVisitor_i& visitor) override {
        visitor.VisitItem(*this);
        visitor.BeginProperties(*this);
        // Walks over a copy, so a visitor may set or remove properties of this item without
        // breaking the loop.
        for (const auto& [name, value] : std::map(data.values)) visitor.VisitProperty(*this, name);
        visitor.EndProperties(*this);
        visitor.EndItem(*this);
    }

private:
    bool set(const std::string& name, const Value_t& value) {
        int type = 0;
        // The property must be known. Text goes only into text properties, while the others take
        // int, double and bool alike, which is why GetDoubleProperty also looks for an int.
        if (!GetPropertyType(name, type) || (type == -1) != std::holds_alternative<std::string>(value)) return false;
        data.values[name] = value;
        return true;
    }
    template <class T>
    bool get(const std::string& name, T& value) const {
        const auto found = data.values.find(name);
        const T* known = found == data.values.end() ? nullptr : std::get_if<T>(&found->second);
        if (known) value = *known;
        return known != nullptr;
    }
    std::string text(const char* name) const {
        std::string value;
        GetStringProperty(name, value);
        return value;
    }
    double number(const char* name) const {
        double value = 0;
        GetDoubleProperty(name, value);
        return value;
    }
};

const Material_s* dataOf(const mdbMaterialItem_i& item) {
    // Items of another class give null, and Insert and Update then answer false.
    const auto* known = dynamic_cast<const Item_c*>(&item);
    return known ? &known->data : nullptr;
}

std::shared_ptr<const Material_s> materialFrom(const Json_t& json, const std::vector<mdbPropertyDefinition_t>& definitions) {
    auto material = std::make_shared<Material_s>();
    material->name = json.at("material");
    material->type = json.at("type");
    if (!mdbMaterialManager_i().IsMaterialNameOk(material->name)) throw std::runtime_error("the name can't be used");
    for (const auto& [name, value] : json.at("values").items()) {
        const auto definition = std::ranges::find(definitions, name, &mdbPropertyDefinition_t::name);
        // toJson writes 200.0 as 200, so the definition, not the look of the number, decides
        // between int and double. Definitions must therefore stand before the materials in the
        // file; without one the number becomes a double and GetIntProperty doesn't find it.
        const bool whole = name == "ACTIVE_DESIGN_CODE" || (definition != definitions.end() && definition->quantityType == -2);
        if (value.is_string())
            material->values[name] = value.get<std::string>();
        else if (value.is_boolean())
            material->values[name] = value.get<bool>();
        else if (whole)
            material->values[name] = value.get<int>();
        else
            material->values[name] = value.get<double>();
    }
    material->unknown = json;
    for (const char* key : {"material", "type", "values"}) material->unknown.erase(key);
    return material;
}

Json_t toJson(const Material_s& material) {
    Json_t json{{"material", material.name}, {"type", material.type}, {"values", Json_t::object()}};
    for (const auto& [name, value] : material.values)
        json["values"][name] = std::visit(
            [](const auto& v) -> Json_t {
                // Whole doubles are written as integers: 7850.0 becomes 7850, and materialFrom
                // makes it a double again. Below 1e15 the conversion to int64_t is exact.
                if constexpr (std::is_same_v<std::decay_t<decltype(v)>, double>)
                    if (v == std::floor(v) && std::fabs(v) < 1e15) return int64_t(v);
                return v;
            },
            value);
    // update throws on null, which `unknown` is for a material that didn't come from a file.
    if (!material.unknown.empty()) json.update(material.unknown);
    return json;
}

std::string contentText(const Content_s& content) {
    std::vector<Json_t> entries;
    // Definitions go first, as materialFrom needs them to read the values.
    for (const mdbPropertyDefinition_t& d : content.definitions)
        entries.push_back({{"property", d.name},
                           {"id", d.id},
                           {"category", d.category},
                           {"type", d.materialType},
                           {"code", d.designCode},
                           {"label", d.label},
                           {"quantity", d.quantityType},
                           {"order", d.orderNumber}});
    for (const auto& [name, material] : content.materials) entries.push_back(toJson(*material));
    return catalogs::CatalogText(format, entries);
}

void dropValues(const std::string& property) {
    for (auto& [name, material] : changedContent().materials)
        if (material->values.contains(property)) {
            // Saved states may share this entry, so the value is removed from a copy.
            Material_s changed = *material;
            changed.values.erase(property);
            material = std::make_shared<const Material_s>(std::move(changed));
        }
}

void renameValues(const std::string& from, const std::string& to) {
    for (auto& [name, material] : changedContent().materials)
        if (material->values.contains(from)) {
            Material_s changed = *material;
            // extract moves the value to its new key without copying it. When the new key is there
            // already, insert leaves that value as it is and the extracted one is dropped.
            auto value = changed.values.extract(from);
            value.key() = to;
            changed.values.insert(std::move(value));
            material = std::make_shared<const Material_s>(std::move(changed));
        }
}

bool isType(int type) { return type >= 1 && type <= 6; }

// Inserts or replaces; the callers decide which of the two is allowed. It answers true in any
// case, so that it can end a chain of conditions.
bool put(const Material_s& material) {
    changedContent().materials[material.name] = std::make_shared<const Material_s>(material);
    return true;
}

std::optional<Content_s> readMaterials(const std::string& path) {
    Content_s content;
    const bool readable = catalogs::ReadCatalogFile(
        path, format,
        [&](const Json_t& json) {
            if (json.contains("property")) {
                const int category = json.at("category");  // older files count from 2
                // An old 2 becomes 0 and 3 becomes 1, while 0 and 1 stay.
                content.definitions.push_back({json.at("id"), category > 1 ? category - 2 : category, json.value("type", -1),
                                               json.value("code", -1), json.at("property"), json.value("label", ""), json.at("quantity"),
                                               json.value("order", 0)});
                return;
            }
            const auto material = materialFrom(json, content.definitions);
            if (!content.materials.emplace(material->name, material).second)
                throw std::runtime_error("the name " + material->name + " exists twice");
        },
        catalogs::LogBrokenLines(path));
    return readable ? std::optional(std::move(content)) : std::nullopt;
}

}  // namespace

namespace catalogs {

bool LoadMaterials(const std::string& path) {
    // The new content is complete before it replaces the old one, so an unreadable file leaves the
    // catalog as it was.
    auto content = readMaterials(path);
    if (!content) return false;
    changedContent() = std::move(*content);
    return catalog().loaded = true;
}

void TakeMissingMaterials(const std::string& path, std::set<std::string>& names) {
    // While an editing state is open nothing is taken, since RestoreMaterialEditing would remove
    // it again.
    const bool isFree = catalog().loaded && catalog().saved.empty();
    // Aliases and the catalog of the other units count as known here, so what they answer for
    // isn't fetched.
    std::erase_if(names, [isFree](const std::string& name) { return !isFree || findByAnyName(name); });
    const auto theirs = names.empty() ? std::nullopt : readMaterials(path);
    std::erase_if(names, [&theirs](const std::string& name) {
        const Material_s* const material = theirs ? findByAnyName(*theirs, name) : nullptr;
        // Two names may lead to the same material, one of them by alias. The second emplace then
        // fails, and that name is taken out of the answer.
        return !material || !changedContent().materials.emplace(material->name, std::make_shared<const Material_s>(*material)).second;
    });
}

void DropMaterials() {
    // The caches hold pointers into what is about to be freed.
    ++revision;
    catalog() = {};
}

MaterialCatalog_i* MaterialCatalog_i::Get() {
    static MaterialCatalog_i instance;
    return &instance;
}

mdbMaterialManager_i* MaterialCatalog_i::GetMaterialManager() {
    static mdbMaterialManager_i manager;
    return catalog().loaded ? &manager : nullptr;
}

bool MaterialCatalog_i::IsReady() { return catalog().loaded; }

bool MaterialCatalog_i::GetMaterialType(const std::string& name, int& type) {
    const Material_s* material = findByAnyName(name);
    if (material) type = material->type;
    return material != nullptr;
}

double MaterialCatalog_i::GetDensity(const std::string& name, bool plate) {
    double density = 0;
    GetProperty(name, plate ? "PLATE_DENSITY" : "PROFILE_DENSITY", density);
    return density;
}

namespace {
Item_c itemOf(const std::string& name) {  // without properties when the name is unknown
    Item_c item;
    // An unknown name leaves the item without values, so GetProperty answers false and leaves its
    // argument alone.
    if (const Material_s* material = findByAnyName(name)) item.data = *material;
    return item;
}
}  // namespace

bool MaterialCatalog_i::GetProperty(const std::string& name, const std::string& property, double& value) {
    return itemOf(name).GetDoubleProperty(property, value);
}

bool MaterialCatalog_i::GetProperty(const std::string& name, const std::string& property, int& value) {
    return itemOf(name).GetIntProperty(property, value);
}

bool MaterialCatalog_i::GetProperty(const std::string& name, const std::string& property, bool& value) {
    return itemOf(name).GetBoolProperty(property, value);
}

bool MaterialCatalog_i::GetProperty(const std::string& name, const std::string& property, std::string& value) {
    return itemOf(name).GetStringProperty(property, value);
}

}  // namespace catalogs

std::unique_ptr<mdbMaterialItem_i> mdbMaterialManager_i::CreateMaterialItem() { return std::make_unique<Item_c>(); }

std::unique_ptr<mdbMaterialItem_i> mdbMaterialManager_i::GetMaterialItem(const std::string& name) {
    const Material_s* material = findMaterial(name);
    if (!material) return nullptr;
    auto item = std::make_unique<Item_c>();
    item->data = *material;
    return item;
}

std::vector<std::shared_ptr<mdbMaterialItem_i>> mdbMaterialManager_i::GetMaterialItems() {
    std::vector<std::shared_ptr<mdbMaterialItem_i>> items;
    for (const auto& [name, material] : catalog().content.materials) items.push_back(GetMaterialItem(name));
    return items;
}

bool mdbMaterialManager_i::FindMaterialName(const std::string& text, std::string& name) {
    // Answered before the look-up, so it holds with no catalog loaded, too.
    if (tools::EqualIgnoringCase(text, "ANTIMATERIAL")) {  // what polygon cuts are made of
        name = "ANTIMATERIAL";
        return true;
    }
    const Material_s* material = findByAnyName(text);
    if (material) name = material->name;
    return material != nullptr;
}

// Counts bytes: in UTF-8 a letter outside ASCII takes two or more of the 31. As unsigned char such
// bytes are 128 and above; as signed ones they would be negative, fall below 32 and be refused.
bool mdbMaterialManager_i::IsMaterialNameOk(const std::string& name) {
    return !name.empty() && name.size() <= longestName &&
           std::ranges::none_of(name, [](unsigned char c) { return c < 32 || c == 127 || c == '"'; });
}

bool mdbMaterialManager_i::MaterialExists(const std::string& name) { return findMaterial(name) != nullptr; }

bool mdbMaterialManager_i::InsertMaterialItem(const mdbMaterialItem_i& item) {
    const Material_s* data = dataOf(item);
    // Type and name are checked here, since the item's setters take whatever they are given.
    return data && isType(data->type) && IsMaterialNameOk(data->name) && !MaterialExists(data->name) && put(*data);
}

bool mdbMaterialManager_i::UpdateMaterialItem(const mdbMaterialItem_i& item) {
    const Material_s* data = dataOf(item);
    return data && MaterialExists(data->name) && put(*data);
}

// Saved states hold the entry by their own pointer, so restoring brings it back.
bool mdbMaterialManager_i::DeleteMaterialItem(const std::string& name) { return changedContent().materials.erase(name) > 0; }

bool mdbMaterialManager_i::AddMaterialItem(const std::string& base, int type, std::string& created) {
    Material_s material;
    material.name = base;
    material.type = type;
    // With "STEEL" and "STEEL 2" there, the result is "STEEL 3". The name is checked only
    // afterwards, because the number can push it over the limit; `created` is set only on success.
    for (int i = 2; MaterialExists(material.name); ++i) material.name = base + " " + std::to_string(i);
    if (!IsMaterialNameOk(material.name) || !isType(type)) return false;
    created = material.name;
    return put(material);
}

bool mdbMaterialManager_i::CopyMaterialItem(const std::string& source, const std::string& name) {
    const Material_s* known = findMaterial(source);
    if (!known || !IsMaterialNameOk(name) || MaterialExists(name)) return false;
    Material_s copy = *known;
    copy.name = name;
    for (const char* alias : {"ALIAS_NAME1", "ALIAS_NAME2", "ALIAS_NAME3"}) copy.values.erase(alias);  // they mean the source
    return put(copy);
}

bool mdbMaterialManager_i::RenameMaterialItem(const std::string& from, const std::string& to) {
    const Material_s* known = findMaterial(from);
    // A rename to the same name is refused here too; put followed by delete would otherwise remove
    // the entry.
    if (!known || !IsMaterialNameOk(to) || MaterialExists(to)) return false;
    // Aliases go along, unlike in CopyMaterialItem, because the source disappears.
    Material_s renamed = *known;
    renamed.name = to;
    return put(renamed) && DeleteMaterialItem(from);
}

bool mdbMaterialManager_i::GetMaterialPropertyNames(const std::string& name, std::vector<std::string>& names) {
    const Material_s* material = findMaterial(name);
    if (!material) return false;
    names.clear();
    for (const auto& [property, value] : material->values)
        if (!fixedProperty(property)) names.push_back(property);
    return true;
}

std::vector<mdbPropertyDefinition_t> mdbMaterialManager_i::GetPropertyDefinitions() { return catalog().content.definitions; }

bool mdbMaterialManager_i::GetPropertyDefinition(const std::string& name, mdbPropertyDefinition_t& definition) {
    const auto& all = catalog().content.definitions;
    const auto found = std::ranges::find(all, name, &mdbPropertyDefinition_t::name);
    if (found != all.end()) definition = *found;
    return found != all.end();
}

bool mdbMaterialManager_i::AddPropertyDefinition(mdbPropertyDefinition_t& definition) {
    mdbPropertyDefinition_t known;
    if (definition.name.empty() || fixedProperty(definition.name) || GetPropertyDefinition(definition.name, known)) return false;
    definition.id = 1;
    // One above the highest id, so ids 1 and 4 give 5; the caller finds it in `definition`.
    for (const mdbPropertyDefinition_t& d : catalog().content.definitions) definition.id = std::max(definition.id, d.id + 1);
    catalog().content.definitions.push_back(definition);
    return true;
}

// The id says which definition is meant, while the name may change. Values in the materials keep
// their old key until CommitPropertyDefinitions renames them.
bool mdbMaterialManager_i::UpdatePropertyDefinition(const mdbPropertyDefinition_t& definition) {
    auto& all = catalog().content.definitions;
    const auto found = std::ranges::find(all, definition.id, &mdbPropertyDefinition_t::id);
    const bool taken =
        std::ranges::any_of(all, [&](const mdbPropertyDefinition_t& d) { return d.id != definition.id && d.name == definition.name; });
    if (found == all.end() || definition.name.empty() || taken) return false;
    // A definition that already has a fixed name may keep it; only a change to one is refused.
    if (definition.name != found->name && fixedProperty(definition.name)) return false;
    *found = definition;
    return true;
}

bool mdbMaterialManager_i::DeletePropertyDefinition(int id) {
    auto& all = catalog().content.definitions;
    const auto found = std::ranges::find(all, id, &mdbPropertyDefinition_t::id);
    if (found == all.end()) return false;
    const std::string property = found->name;
    all.erase(found);
    if (catalog().savedDefinitions.empty()) dropValues(property);  // else the definition may come back
    return true;
}

uint64_t mdbMaterialManager_i::Revision() { return revision; }

int mdbMaterialManager_i::SaveDatabase(const std::string& path) {
    // SaveFile writes beside the target and renames: a target that is there but can't be replaced is told apart from a full disk.
    if (catalogs::SaveCatalogFile(path, contentText(catalog().content))) return 0;
    // 1 stands for a target that can't be written, 2 for other failures.
    return tool_exist_file(path) && !tool_file_is_available(path, "w") ? 1 : 2;
}

bool mdbMaterialManager_i::BeginMaterialEditing() {
    if (!catalog().loaded) return false;
    // Calls may nest: each Begin needs its own Restore or End, which undoes or keeps the changes
    // since the latest Begin still open.
    catalog().saved.push_back(catalog().content);
    return true;
}

bool mdbMaterialManager_i::RestoreMaterialEditing() {
    if (catalog().saved.empty()) return true;
    changedContent() = std::move(catalog().saved.back());
    catalog().saved.pop_back();
    return true;
}

bool mdbMaterialManager_i::EndMaterialEditing() {
    // The changes are in the catalog already; only the state to return to is dropped.
    if (!catalog().saved.empty()) catalog().saved.pop_back();
    return true;
}

bool mdbMaterialManager_i::BeginPropertyDefinitionEditing() {
    if (!catalog().loaded) return false;
    // Saving the definitions is enough, as deleting or renaming one leaves the values in the
    // materials alone until the commit.
    catalog().savedDefinitions.push_back(catalog().content.definitions);
    return true;
}

bool mdbMaterialManager_i::RestorePropertyDefinitions() {
    if (catalog().savedDefinitions.empty()) return true;
    catalog().content.definitions = std::move(catalog().savedDefinitions.back());
    catalog().savedDefinitions.pop_back();
    return true;
}

bool mdbMaterialManager_i::CommitPropertyDefinitions() {
    if (catalog().savedDefinitions.empty()) return true;
    const std::vector<mdbPropertyDefinition_t> before = std::move(catalog().savedDefinitions.back());
    catalog().savedDefinitions.pop_back();
    const auto& now = catalog().content.definitions;
    for (const mdbPropertyDefinition_t& definition : before) {
        // A name that still exists keeps its values, whatever its id is now.
        if (std::ranges::find(now, definition.name, &mdbPropertyDefinition_t::name) != now.end()) continue;
        // The id tells a rename from a deletion: when id 4 goes from "A" to "B", the values of "A"
        // move to "B"; when the id is gone, they are dropped.
        const auto renamed = std::ranges::find(now, definition.id, &mdbPropertyDefinition_t::id);
        if (renamed == now.end())
            dropValues(definition.name);
        else
            renameValues(definition.name, renamed->name);
    }
    return true;
}
