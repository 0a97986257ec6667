/*
 * Runs what the profile dialogs have in common: a tree of rules and profiles, the menus for type
 * and sub-type, and four tables of properties. Commands arrive as text in the three OnCommand
 * methods; a choice of type or sub-type is read from its menu into the record, and then the tables
 * are filled from the catalog. The record mirrors the fields of the dialog, while the rule tree
 * lies in a cache that dialogs share. The geometry table and the table of standard values show the
 * same properties, so a change in one is carried to the other by symbol. Menus must be set before
 * the methods that react to them, since those read the menu and not their caller's value.
 */
#include "catalogs/profiles/profile_dialog.h"

#include <algorithm>
#include <iterator>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/tools/unit_settings.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/profile_format.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/conversion.h"
#include "fundora/text.h"
#include "indexa/profile_manager.h"

DA_RECORD(dia_profile_manager_t);

namespace {

using Record_t = dia_profile_manager_t;
using Cells_t = dia_profile_table_t;

// Adjacent literals join into one field name: "Geometry" with "_1" gives colGeometryName_1,
// colGeometrySymbol_1 and so on. FormatCell finds the table by the beginning and the end of these
// names, so they must change together.
#define TABLE_FIELDS(table, number)                                                                             \
    DA_FIELD(Cells_t, "col" table "Name" number, name), DA_FIELD(Cells_t, "col" table "Symbol" number, symbol), \
        DA_FIELD(Cells_t, "col" table "Value" number, value), DA_FIELD(Cells_t, "col" table "Unit" number, unit)

constexpr da_field_t kitFields[] = {DA_FIELD(Record_t, "optMnuProfileType", type),
                                    DA_FIELD(Record_t, "optMnuProfileSubType", subType),
                                    DA_FIELD(Record_t, "optMnuEquivalentType", equivalentType),
                                    DA_FIELD(Record_t, "txtFldProfileName", name),
                                    DA_FIELD(Record_t, "optMnuCrossSectionNumber", crossSection),
                                    DA_FIELD(Record_t, "txtFldCrossSectionCoordinate", coordinate),
                                    TABLE_FIELDS("Geometry", ""),
                                    TABLE_FIELDS("Geometry", "_1"),
                                    TABLE_FIELDS("Analysis", ""),
                                    TABLE_FIELDS("Attribute", ""),
                                    {}};
DA_DIALOG(diaProfileManager, kitFields);

constexpr char useStandards[] = "chkButUseIndustryStandards", showAll[] = "chkButShowAllProfiles", filterField[] = "txtFldFilterString";
constexpr int lengthQuantity = 14, areaQuantity = 21;

// Gives 0 both when nothing matches and when there is no catalog, so callers can't tell these
// apart.
int countProfiles(const std::string& filter) {
    catalogs::ProfileManager_i* const catalog = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    const auto found = catalog ? catalog->GetProfileTree(filter, true) : nullptr;
    return found ? found->ProfileCount() : 0;
}

using Paths_t = std::vector<diaProfileTreeControl_ci::Path_t>;

// Walks the siblings in a loop and the children by recursion, with the path so far as prefix. If A
// holds profiles and its child B does too, the result is [A] and [A, B]; a rule without items of
// its own is left out, but its children are still searched.
Paths_t foldersWithProfiles(const pdbProfileTreeRule_t* rule, const diaProfileTreeControl_ci::Path_t& above = {}) {
    Paths_t paths;
    for (; rule; rule = rule->next.get()) {
        diaProfileTreeControl_ci::Path_t path = above;
        path.push_back(diaGetLabelText(rule->name.c_str()));
        if (rule->items) paths.push_back(path);
        std::ranges::copy(foldersWithProfiles(rule->children.get(), path), std::back_inserter(paths));
    }
    return paths;
}

// The old setting is read by the initializer of the member, which runs before the body of the
// constructor changes it. The destructor puts it back on every way out, so other length texts keep
// their feet.
class OnlyInches_c {  // lengths without feet, for users who see the dimensions of profiles in inches
public:
    OnlyInches_c() {
        if (diaFormatParamProfString_c::IsImperialQuantity(lengthQuantity)) conversion::set_use_only_inches(true);
    }
    ~OnlyInches_c() { conversion::set_use_only_inches(before); }

private:
    bool before = conversion::get_use_only_inches();
};

}  // namespace

// May be null, so callers that can run without a catalog test it first.
catalogs::ProfileManager_i* diaProfileCommon_ci::Catalog() { return catalogs::ProfileCatalogs_i::Get()->GetProfileManager(); }

diaProfileCommon_ci::diaProfileCommon_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
    // The controls are created before the settings further down are applied, because
    // SetShowAllProfiles uses the tree and UseIndustryStandards uses the geometry and standard
    // tables.
    Display(&record, true);
    tree = std::make_unique<diaProfileTreeControl_ci>("treeProfileControl", m_FrameObject);
    geometry = std::make_unique<diaProfileTableControl_ci>("tableGeometricalProperties", m_FrameObject);
    analysis = std::make_unique<diaProfileTableControl_ci>("tableAnalysisProperties", m_FrameObject);
    attributes = std::make_unique<diaProfileTableControl_ci>("tableUserAttributes", m_FrameObject);
    standard = std::make_unique<diaStandardProfileTableControl_ci>("tableGeometricalProperties_1", m_FrameObject);
    // Stays 0, which hides the empty rules, if the registry has no value yet.
    int all = 0;
    diaGetRegistryInt("GUI", "ProfileDialogEmptyRules", "Visible", &all);
    SetShowAllProfiles(all || diaProfileRuleTreeCache().material == "All");
    diaLoadStandardValueSets();
    UseIndustryStandards();
    Hide({"optMnuParametricProfilePrefix"});
}

diaProfileCommon_ci::~diaProfileCommon_ci() {
    // The cache outlives the dialog. Without this the next one would find a root, skip the query
    // in LoadProfileTree and show the filtered tree under the filter "*".
    if (nameFilter != "*") diaProfileRuleTreeCache().root.reset();  // the next dialog begins with all
}

// --- Commands

bool diaProfileCommon_ci::OnCommand(const DString_c& command) {
    if (command == "FILTER_PROFILE_ITEMS") return FilterProfileItems();
    if (command == "PROFILE_TYPE_CHANGED") return valuesChanged = ProfileTypeChanged();
    if (command == "PROFILE_SUBTYPE_CHANGED") {
        // Must come before ProfileSubTypeChanged, because that refreshes the tables and looks up
        // the standard values with the prefix.
        TakePrefixOfSubType();
        return valuesChanged = ProfileSubTypeChanged();
    }
    if (command == "SET_EMPTY_RULES_VISIBILITY") return SetShowAllProfiles(diaIsCheckBoxOn(showAll));
    if (command == "CROSS_SECTION_NUMBER_CHANGED")
        return crossSectionMenu.GetValue(&record.crossSection) && LoadProfile(record.name, record.crossSection);
    if (command == "REFRESH_TABLE_DATA")
        return geometry->RewriteRows() && standard->RewriteRows() && analysis->RewriteRows() && attributes->RewriteRows();
    // Not an action but a question: true means yes. The callback that formats the profile name
    // uses it to decide on unit conversion.
    if (command == "IS_PARAMETRIC_PROFILE") return record.category == diaParametricProfile;
    if (command == "USE_INDUSTRY_STANDARDIZED_VALUES") return UseIndustryStandards();
    if (command == "FILL_STANDARD_VALUE_TABLE_MENUES") return standard->FillValueMenu(m_Name);
    if (command == "EDIT_STANDARD_VALUE_TABLE") {
        if (!standard->EditValue()) return false;
        // The edit was made in the standard table, so its values go to the geometry table.
        // FormatCell does the reverse for an edit in the geometry table.
        ReconcileTables(*standard, *geometry);
        return valuesChanged = true;
    }
    return false;
}

bool diaProfileCommon_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    return command == "TREE_ROW_OPENED" && tree->ExpandRule(value.ToInt());
}

bool diaProfileCommon_ci::OnCommandData(const DString_c& command, void* data) {
    // Only these two commands carry a diaProfileCellRequest_t, so the check must stay in front of
    // the cast.
    if (!data || (command != "FORMAT_VALUE_COLUMN_CELL" && command != "FORMAT_UNIT_COLUMN_CELL")) return false;
    return FormatCell(*static_cast<diaProfileCellRequest_t*>(data), command == "FORMAT_UNIT_COLUMN_CELL");
}

bool diaProfileCommon_ci::FormatCell(diaProfileCellRequest_t& request, bool isUnit) {
    const std::string_view column = request.column;
    // The suffix is tested before the prefixes, because colGeometryValue_1 also begins with
    // "colGeometry" and would otherwise go to the geometry table. Whatever fits no test belongs to
    // the user attributes.
    const bool isStandard = column.ends_with("_1");
    diaProfileTableControl_ci& table = isStandard                          ? *standard
                                       : column.starts_with("colGeometry") ? *geometry
                                       : column.starts_with("colAnalysis") ? *analysis
                                                                           : *attributes;
    if (isUnit) return table.FormatUnit(request);
    // Units need no such setting, so it begins after them. It holds until the method returns, and
    // so covers the update of the other table too.
    const OnlyInches_c inches;
    // A parametric profile exists only through its name, so a value that the name can't carry
    // would be lost. With the template "[b]*[t]" a value for b is taken, but one for r is refused
    // since "[r]" is not found. The check runs before FormatValue, so the refused value is not
    // taken over.
    if (request.mode == diaProfileCellRequest_t::Take && &table == geometry.get() && record.category == diaParametricProfile) {
        const diaProfilePropertyRow_t* const row = geometry->CurrentRow();
        if (row && NameTemplate().find('[' + row->property.symbol + ']') == std::string::npos) {
            msgShowInfo("info", "profile_name_has_no_place_for_this");
            return false;
        }
    }
    if (!table.FormatValue(request)) return false;
    // Formatting for display ends here; only a value that was taken marks the dialog as changed
    // and goes on to the standard table.
    if (request.mode != diaProfileCellRequest_t::Take) return true;
    valuesChanged = true;
    if (&table == geometry.get()) ReconcileTables(*geometry, *standard);
    return true;
}

// Values are matched by symbol and not by row, so the two tables may have different rows or a
// different order.
void diaProfileCommon_ci::ReconcileTables(diaProfileTableControl_ci& from, diaProfileTableControl_ci& to) {
    std::vector<pdbProfileValue_t> values;
    for (const diaProfilePropertyRow_t& row : from.Rows()) values.push_back({row.property.symbol, row.property.value});
    to.UpdateValues(values);
}

// --- The tree

bool diaProfileCommon_ci::LoadProfileTree(bool reload) {
    catalogs::ProfileManager_i* const catalog = Catalog();
    if (!catalog) return false;
    // The catalog is asked only on reload or when the cache has no root. Otherwise Load gets null,
    // the sign to go on with the cached rules.
    const auto found = reload || !diaProfileRuleTreeCache().root ? catalog->GetProfileTree(nameFilter, true) : nullptr;
    if (tree->Load(found ? found->Root() : nullptr)) return true;
    // A failed load leaves an empty tree instead of rows that no longer fit the catalog.
    tree->Clear();
    return false;
}

bool diaProfileCommon_ci::ReloadTree() {
    // The opened branches are noted as paths before the load, since the rows they stand in may
    // differ afterwards.
    const auto opened = tree->GetOpenedPaths();
    if (!LoadProfileTree(true)) return false;
    tree->ExpandPaths(opened);
    return true;
}

bool diaProfileCommon_ci::FilterProfileItems() {
    diaFieldGetString(filterField, nameFilter);
    // Blanks alone count as no filter.
    if (tools::Trimmed(nameFilter).empty()) ResetNameFilter();
    int found = countProfiles(nameFilter);
    // The wider search runs only if the exact one found nothing. For UPN1 it tries *UPN1*, and the
    // field and nameFilter change only if that finds something, so a filter without any match
    // stays as typed.
    if (const std::string wider = '*' + nameFilter + '*'; !found && (found = countProfiles(wider)) > 0)  // UPN1 finds UPN100
        diaFieldSetString(filterField, nameFilter = wider);
    if (!found) msgShowInfoLabel("albl_No_profile_has_such_a_name");
    diaProfileTreeControl_ci::Path_t path;
    // The selection is noted before the tree is rebuilt and set again at the end.
    tree->GetSelectedPath(path);
    // Under a filter most rules may be empty, so they are hidden; with "*" the tree goes back to
    // showing what its other setting allows.
    tree->SetHideEmptyRules(nameFilter != "*");
    if (!LoadProfileTree(true)) return false;
    constexpr int few = 50;
    // With 50 profiles or fewer all folders that hold some are opened, so the matches are seen at
    // once; with 51 the tree stays folded. The root is read from the cache after the load, so that
    // it belongs to the new filter.
    if (found <= few) tree->ExpandPaths(foldersWithProfiles(diaProfileRuleTreeCache().root.get()));
    tree->SelectPath(path);
    return true;
}

// Resets the field, the filter and the hiding of rules, but doesn't load the tree;
// FilterProfileItems does that afterwards.
void diaProfileCommon_ci::ResetNameFilter() {
    nameFilter = "*";
    diaFieldSetString(filterField, nameFilter);
    tree->SetHideEmptyRules(false);
}

bool diaProfileCommon_ci::SetShowAllProfiles(bool all) {
    // The choice is kept in the registry value that the constructor reads, so the next dialog
    // starts with it. A failed step stops the chain, and the tree then stays as it was.
    return diaFieldSetInt(showAll, all) && diaSetRegistryInt("GUI", "ProfileDialogEmptyRules", "Visible", all) &&
           tree->SetShowAllProfiles(all);
}

// --- Type and sub-type

void diaProfileCommon_ci::SetName(const std::string& name) { tools::CopyUtf8(record.name, name); }

bool diaProfileCommon_ci::FillSubTypes(int type) {
    catalogs::ProfileManager_i* const catalog = Catalog();
    if (!catalog) return false;
    subTypeMenu.SetEmpty();
    int first = 0;
    bool hasCurrent = false;
    for (const catalogs::SubType_s& subType : catalog->GetSubTypes(type)) {
        std::string nameTemplate;
        hasCurrent |= subType.id == record.subType;
        // Three rules for what is listed: user cross sections appear all together or only the
        // current one, catalog profiles need a label and must not be sketched, and parametric ones
        // need a template from which a name can be built.
        const bool isWanted = type == pdbUserCrossSection            ? listsCrossSections || subType.id == record.subType
                              : record.category == diaCatalogProfile ? !subType.label.empty() && !catalog->IsSketchedProfile(subType.name)
                                                                     : catalog->GetNameTemplate(type, subType.id, nameTemplate);
        // The test of first comes last, so each wanted entry is added while only the id of the
        // first one is remembered.
        if (isWanted && subTypeMenu.AddEntry(subType.text, subType.id) && !first) first = subType.id;
    }
    // The blank entry with id 0 keeps the menu from being empty, and SetSubType below then gets 0.
    if (!first) subTypeMenu.AddEntry(" ", 0);
    subTypeMenu.UpdateList();
    // Only a user cross section that is in the list keeps the current sub-type; in all other cases
    // the first entry is chosen.
    if (type != pdbUserCrossSection || !hasCurrent) return SetSubType(first);
    return subTypeMenu.SetValue(&record.subType) && ProfileSubTypeChanged();
}

bool diaProfileCommon_ci::SetSubType(int subType) {
    // Nothing is refreshed for the same sub-type, so values already in the tables are kept.
    if (subType == record.subType) return true;
    record.subType = subType;
    // The menu must show the new id before the next call, which reads the record's sub-type back
    // from it.
    subTypeMenu.SetValue(&subType);
    return ProfileSubTypeChanged();
}

bool diaProfileCommon_ci::ShowProfileType(int type) {
    typeMenu.SetValue(&type);
    return ProfileTypeChanged();
}

bool diaProfileCommon_ci::ProfileTypeChanged() {
    if (!typeMenu.GetValue(&record.type)) return false;
    // The equivalent type and the choice of a cross section have a meaning for user cross sections
    // only.
    SetVisible({"contEquivalentType", "contCrossSection"}, record.type == pdbUserCrossSection);
    return FillSubTypes(record.type);
}

bool diaProfileCommon_ci::ProfileSubTypeChanged() {
    catalogs::ProfileManager_i* const catalog = Catalog();
    if (!catalog || !subTypeMenu.GetValue(&record.subType)) return false;
    const std::string bitmap = catalog->GetSubTypeBitmap(record.type, record.subType);
    // A sub-type without a picture gets the general one, so the picture of the previous sub-type
    // doesn't stay.
    SetTextLabelBitmap("txtLblProfileBitmap", bitmap.empty() ? "prtyp_0" : bitmap.c_str());
    return RefreshTables();
}

void diaProfileCommon_ci::TakePrefixOfSubType() {  // L100*100*10 is rolled, BLL100*100*10 bent
    std::vector<std::string> prefixes;
    // A form of its own fixes the name, and a catalog profile has its name already, so neither
    // takes a new prefix.
    if (record.category != diaParametricProfile || !ownForm.empty() || !subTypeMenu.GetValue(&record.subType)) return;
    Catalog()->GetParametricPrefixes(prefixes, record.type, record.subType);
    // A prefix that the sub-type allows is kept, otherwise the first allowed one replaces it. If
    // the prefix is L and the sub-type offers only BLL, it becomes BLL.
    if (!prefixes.empty() && std::ranges::find(prefixes, prefix) == prefixes.end()) prefix = prefixes[0];
}

bool diaProfileCommon_ci::SetProfileType(int type) {
    if (type == record.type) return true;
    const int category = record.category;
    // Everything but the category is cleared, so no name, coordinate or sub-type of the previous
    // profile is left. The category must survive because FillSubTypes chooses the entries by it.
    record = {};
    record.category = category;
    const bool isShown = ShowProfileType(type);
    diaFieldSetValues();
    // ShowProfileType has just filled tables with the defaults of the sub-type. They are emptied
    // after it, so the dialog begins without values.
    for (diaProfileTableControl_ci* table : {analysis.get(), geometry.get(), attributes.get()}) table->Empty();
    standard->Empty();
    if (type == diaNoProfileType) UpdateCrossSectionAreas();
    return isShown;
}

// --- One profile

bool diaProfileCommon_ci::LoadProfile(const std::string& name, int crossSection) {
    catalogs::ProfileManager_i* const catalog = Catalog();
    const auto item = catalog ? catalog->GetProfileByName(name) : nullptr;
    int type = 0, subType = 0;
    if (!item || !item->GetType(crossSection, type, subType)) {
        // A name that the catalog doesn't know is taken as parametric. The false result tells the
        // caller that no fields or tables were filled.
        record.category = diaParametricProfile;
        return false;
    }
    // Set before the type is shown, because FillSubTypes lists different entries for catalog and
    // parametric profiles.
    record.category = diaCatalogProfile;

    crossSectionMenu.SetEmpty();
    for (int i = 1; i <= item->GetCrossSectionCount(); ++i) crossSectionMenu.AddEntry(DString_c(i), i);
    crossSectionMenu.UpdateList();

    // FillSubTypes keeps and lists a user cross section only if the record names it already, so
    // the sub-type goes in before the menu is filled.
    if (type == pdbUserCrossSection) record.subType = subType;
    ShowProfileType(type);
    // Filling the menu may have chosen its first entry; this puts the profile's own sub-type in
    // its place.
    SetSubType(subType);
    record.equivalentType = 0;
    // The property may hold another kind of value, so it is used only if it is a whole number.
    // Otherwise the equivalent type remains 0.
    if (const auto value = item->GetProperty("EQUIVALENT_TYPE", crossSection); type == pdbUserCrossSection)
        if (const int* const equivalent = std::get_if<int>(&value)) record.equivalentType = *equivalent;
    SetName(item->GetName());
    record.crossSection = crossSection;
    record.coordinate = item->GetCoordinate(crossSection);
    diaFieldSetValues();
    // For a catalog profile the whole name serves as prefix. FillTables needs it to find the
    // standard values, so it is set before that call.
    prefix = item->GetName();
    tree->SelectProfileItem(name);  // unless the filter leaves it out
    return FillTables(name, crossSection);
}

bool diaProfileCommon_ci::FillTables(const std::string& name, int crossSection) {
    std::vector<pdbProfileParameter_t> properties;
    // Kind 0 feeds the standard and geometry tables, 1 the analysis table and 2 the user
    // attributes. All share one vector, so each result must be used before the next read.
    const auto read = [&](int kind) { return Catalog()->GetProfileProperties(kind, name, crossSection, properties); };
    if (!read(0) || !standard->ShowStandardValues(prefix, properties) || !geometry->Fill(properties)) return false;
    // Called once both tables are filled, since it compares their rows and carries values from one
    // to the other.
    UseIndustryStandards();
    return read(1) && analysis->Fill(properties) && read(2) && attributes->Fill(properties);
}

bool diaProfileCommon_ci::RefreshTables() {
    std::vector<pdbProfileParameter_t> properties;
    // Without a type the list stays empty, and both tables are filled with nothing. The analysis
    // and attribute tables are not touched here.
    if (record.type) Catalog()->GetDefaultProperties(record.type, record.subType, properties);
    const bool isFilled = standard->ShowStandardValues(prefix, properties) && geometry->Fill(properties);
    UseIndustryStandards();
    return isFilled;
}

bool diaProfileCommon_ci::UseIndustryStandards() {
    // The result tells whether standard values exist for the profile, not whether they are in use;
    // that also needs the check box.
    const bool offers = !standard->Rows().empty(), uses = offers && diaIsCheckBoxOn(useStandards);
    if (uses) {
        // The order matters: values are first moved to standard ones, then copied to the geometry
        // table, and only then are the rows that both tables have hidden there. The hidden rows
        // thus hold the same values as the visible ones.
        standard->SnapValues(1);
        standard->ShowAllRows();
        ReconcileTables(*standard, *geometry);
        geometry->HideRowsOf(*standard);
    } else {
        geometry->ShowAllRows();
    }
    SetVisible({"tableGeometricalProperties_1"}, uses);
    // The geometry table disappears only if the standard table is in use and covers all its rows;
    // properties without a standard value stay open to the user.
    SetVisible({"tableGeometricalProperties"}, !uses || !geometry->AreAllHidden());
    SetVisible({useStandards}, offers);
    return offers;
}

std::string diaProfileCommon_ci::NameTemplate() const {
    std::string form = ownForm;
    // An empty prefix goes before the dialog's own form. Callers must have a catalog, since the
    // line below uses it without a test.
    if (prefix.empty()) return "[b]*[t]";  // a rectangle of concrete, "600*300"
    return !form.empty() || Catalog()->GetNameTemplate(record.type, record.subType, form) ? form : "";
}

bool diaProfileCommon_ci::UpdateParametricName() {
    // The name of a catalog profile is fixed, so there is nothing to build and that counts as
    // success.
    if (record.category != diaParametricProfile) return true;
    const std::string nameTemplate = Catalog() ? NameTemplate() : "";
    std::string name;
    if (nameTemplate.empty()) return false;
    if (!geometry->BuildParametricName(name, prefix, nameTemplate)) return false;
    while (name.ends_with("*0")) name.resize(name.size() - 2);  // a plate without a width has its thickness only
    // The star keeps real numbers whole: "200*10" is left alone, "10*0*0" shrinks to "10", and
    // "0*200" becomes "200". At the front only one zero is taken off.
    if (name.starts_with("0*")) name.erase(0, 2);               // so has a slab
    SetName(name);
    diaFieldSetString("txtFldProfileName", name);
    // The same attribute that SetEditable sets: the name follows from the values in the table, so
    // it can't be typed over.
    diaFieldSetAttribute0("txtFldProfileName", false);
    return true;
}

void diaProfileCommon_ci::UpdateCrossSectionAreas() {
    // The field calls below name no dialog, so this one is made the current dialog for as long as
    // the method runs.
    const diaCurrentDialogScope_c scope{m_Name};
    catalogs::ProfileManager_i* const catalog = Catalog();
    std::string name;
    if (!catalog || !diaFieldGetString("txtFldProfileName", name)) return;
    // End 0 is the start of the profile and end 1 its end. The area of each is written to two
    // fields, which keeps the analysis tab in step with the other; an empty name clears them.
    for (const int end : {0, 1}) {
        const std::string text = name.empty() ? ""
                                              : untFormatUnitValue(areaQuantity, catalog->GetCrossSectionArea(name, end), 0) + " " +
                                                    untGetUnitLabel(areaQuantity);
        diaFieldSetString(end ? "txtFldProfileCrossSectionAreaEnd" : "txtFldProfileCrossSectionAreaStart", text);
        diaFieldSetString(
            end ? "txtFldProfileCalculatedCrossSectionAreaEndAnalysisTab" : "txtFldProfileCalculatedCrossSectionAreaStartAnalysisTab",
            text);
    }
}

// --- Looks

void diaProfileCommon_ci::SetEditable(bool editable) {
    for (const char* field :
         {"txtFldProfileName", "txtFldCrossSectionCoordinate", "optMnuProfileType", "optMnuProfileSubType", "optMnuEquivalentType"})
        diaFieldSetAttribute0(field, editable);
    // Only the value columns change; names, symbols and units are not touched. The standard table
    // is left out here as well.
    geometry->SetColumnEditable("colGeometryValue", editable);
    analysis->SetColumnEditable("colAnalysisValue", editable);
    attributes->SetColumnEditable("colAttributeValue", editable);
}

void diaProfileCommon_ci::SetVisible(std::initializer_list<const char*> fields, bool visible) {
    for (const char* field : fields) diaFieldSetAttribute1(field, visible);
}

void diaProfileCommon_ci::Hide(std::initializer_list<const char*> fields) { SetVisible(fields, false); }
