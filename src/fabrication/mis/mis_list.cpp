/*
 * Turns chosen parts into the sorted, grouped records that the list writers work on, and reads the
 * model values that they need. The constructor widens each part to its assembly, gives each member
 * its marks, number and sequence, sorts them and then cuts the sorted row into groups. That
 * cutting relies on the sort order, so the two comparisons below belong together. The free
 * functions keep no state and look up bolts, attributes and project texts anew at each call.
 */
#include "fabrication/mis/mis_list.h"

#include <algorithm>
#include <cstdio>
#include <tuple>
#include <unordered_set>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/co_bolt.h"
#include "corpa/objects/other_materials.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/model/project_properties.h"
#include "fabrication/mis/mis_values.h"
#include "fabrication/nc/nc_names.h"
#include "fabrication/nc/nc_part.h"
#include "fundora/text.h"
#include "fundora/text_order.h"
#include "plana/drawings.h"

namespace {

bool isOfSteel(int part) { return !models().IsInCastUnit(part) && !model::objects::IsOfOtherMaterial(part); }

// A group without positions still counts as one bolt.
int boltCount(const db_bolt_s& bolt) { return int(std::max<size_t>(bolt.positions.size(), 1)); }

// Marks, number and main part come first, as isAlike compares just these. Sequence follows, so
// that equal sequences stand together within a group; the part's id decides last and makes the
// order the same in each run.
bool isBefore(const MisPartRecord& a, const MisPartRecord& b) {
    if (a.assembly != b.assembly) return tools::NaturalLess(a.assembly, b.assembly);
    if (a.position != b.position) return tools::NaturalLess(a.position, b.position);
    if (a.number != b.number) return a.number < b.number;
    if (a.IsMain() != b.IsMain()) return a.IsMain();
    return std::tie(a.sequence, a.part) < std::tie(b.sequence, b.part);
}

// Sequence is left out on purpose of the grouping: one group may hold several. A field added here
// must also be sorted before the sequence, or like parts would fall into separate groups.
bool isAlike(const MisPartRecord& a, const MisPartRecord& b) {
    return a.assembly == b.assembly && a.position == b.position && a.number == b.number && a.IsMain() == b.IsMain();
}

}  // namespace

MisList_c::MisList_c(const nc_mis_list_settings_t& settings, const Ids_t& parts, bool onlySteel) : settings(settings) {
    drawings::Drawings_i& drawings = *drawings::Drawings_i::Get();
    std::unordered_set<int> seen;
    for (const int part : parts) {
        if (models().dbGetObjectType(part) != DB_PART || (onlySteel && !isOfSteel(part))) continue;
        const int assembly = models().GetAssemblyOf(part);
        // An assembly is taken once, however many of its parts were chosen; a part without one
        // goes by its own id. Parts passed over above don't mark their assembly as seen.
        if (!seen.insert(assembly ? assembly : part).second) continue;
        const int main = assembly ? models().GetMainPart(assembly) : part;
        const std::string mark = drawings.GetPositionText(part, 1);
        const size_t before = records.size();
        // A part without an assembly is its own main part and only member; the test below holds
        // for it, as both sides are 0. Members that belong to another assembly are dropped, since
        // they come with that one.
        for (const int member : assembly ? models().GetRelated(part, model::MEMBERS_OF_ASSEMBLY) : Ids_t{part})
            if (models().dbGetObjectType(member) == DB_PART && models().GetAssemblyOf(member) == assembly)
                records.push_back(
                    {member, main, mark, drawings.GetPositionText(member, 2), NcNumberOf(member), MisGetSequenceValue(member)});
        // Counts only what brought at least one record.
        assemblies += records.size() > before;
    }
    std::ranges::sort(records, isBefore);
    // Records A A B give the groups {0, 2} and {2, 1}. The first record opens a group, so back()
    // is never called on an empty vector.
    for (size_t i = 0; i < records.size(); ++i) {
        if (i == 0 || !isAlike(records[i - 1], records[i])) groups.push_back({i, 0});
        ++groups.back().count;
        groupOfPart[records[i].part] = int(groups.size()) - 1;
    }
}

int MisList_c::FindGroup(int part) const {
    const auto found = groupOfPart.find(part);
    return found == groupOfPart.end() ? -1 : found->second;
}

void MisList_c::LeaveOut(const MisPartRecord& record, const char* why) {
    std::printf("Material list: part %s of assembly %s is left out: %s\n", record.position.c_str(), record.assembly.c_str(), why);
    ++leftOut;
}

// A bolt group belongs to the first of its parts, or to the first of steel, so a list over all
// parts has it once. With parts 7 of concrete, 9 and 12 of steel it belongs to 7, or to 9 if
// onlySteel is set.
std::vector<MisBoltEntry> MisCollectPartBolts(int part, bool onlySteel) {
    const auto isOwnedBy = [&](const db_bolt_s& bolt) {
        const auto owner = onlySteel ? std::ranges::find_if(bolt.parts, isOfSteel) : bolt.parts.begin();
        return owner != bolt.parts.end() && *owner == part;
    };
    std::vector<MisBoltEntry> found;
    for (const int id : models().GetBolts(part))
        if (const db_bolt_s* bolt = model::store::Db().Get<db_bolt_s>(id); bolt && isOwnedBy(*bolt))
            found.push_back({id, part, bolt->assemblyType != 0, boltCount(*bolt)});
    return found;
}

// Takes no account of owners: 4 bolts through two parts count 4 for each, so these numbers mustn't
// be added up over parts.
int MisCountPartBolts(int part) {
    int count = 0;
    for (const int id : models().GetBolts(part))
        if (const db_bolt_s* bolt = model::store::Db().Get<db_bolt_s>(id)) count += boltCount(*bolt);
    return count;
}

bool MisIsHolesOnly(int id) {
    const db_bolt_s* bolt = model::store::Db().Get<db_bolt_s>(id);
    return bolt && coBolt_c::TestStructure(bolt->structure, 6);
}

std::string MisGetSequenceValue(int part) {
    const std::string kind = optOptions_c::Get().GetString("QZ_MIS_SEQUENCE"), upper = tools::AsciiUpper(kind);
    // An empty option or a phase of 0 means no sequence, whatever kind is asked for.
    const int phase = kind.empty() ? 0 : models().GetPhaseOfObject(part);
    if (!phase) return {};
    if (upper == "PHASE_NAME") return models().GetPhaseName(phase);
    if (upper == "PHASE_NUMBER") return std::to_string(phase);
    if (upper == "CLASS") {
        const db_part_s* record = model::store::Db().Get<db_part_s>(part);
        return record ? record->group : "";
    }
    if (!upper.starts_with("UDA:")) return {};
    // The four characters of "UDA:" are cut off. For "uda:Lot" the attribute "Lot" is tried as
    // typed, and "LOT" only if that is empty.
    const std::string value = MisTextAttribute(part, kind.substr(4));  // names of attributes have small letters, too
    return value.empty() ? MisTextAttribute(part, upper.substr(4)) : value;
}

bool MisIsSectionProfile(int part) {
    const int type = NcProfileRecord(part).type;
    return type >= 1 && type <= 10 && type != NC_PLATE;
}

std::string MisGetProjectText(int number) {
    db_project_c_tag project;
    if (!models().GetProject(project)) diaGetProjectProperties(project);
    // Numbers outside 1 to 11 give an empty text instead of reading past the array.
    return number >= 1 && number <= 11 ? std::string(tools::Trimmed(project.text[number - 1])) : "";
}

std::string MisTextAttribute(int object, const std::string& name) {
    const model::store::Object_s* row = model::store::Db().Find(object);
    const model::store::Value_t* value = row ? row->Attribute(name) : nullptr;
    // Attributes that hold something other than text come back empty, like missing ones.
    const std::string* text = value ? std::get_if<std::string>(value) : nullptr;
    return text ? *text : "";
}

std::string MisCamberText(int part) {
    const std::string typed = MisTextAttribute(part, "cambering");
    const db_part_s* record = model::store::Db().Get<db_part_s>(part);
    return !typed.empty() || !record || record->cambering == 0 ? typed : MisFormatLengthText(record->cambering);
}

std::string MisField(std::string text, char separator) {
    // Each character is replaced, not removed, so the text keeps its length. The cast matters:
    // where char is signed, the bytes of letters outside ASCII are negative and would turn into
    // blanks, too.
    for (char& c : text)
        if (c == separator || static_cast<unsigned char>(c) < ' ') c = ' ';
    return text;
}
