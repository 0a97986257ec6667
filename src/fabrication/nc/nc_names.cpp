/*
 * Turns part marks into file names that stay distinct where the case of letters is ignored, and
 * matches files found in a folder to the marks of the model. A mark from NcPositionText is made
 * fit for a file by baseOf and compared through keyOf. In ncFileNames_c, NameOf builds on StemOf,
 * whose first call numbers the marks of the whole model. Later calls reuse those numbers and the
 * names already given, so one object goes with one state of the model.
 */
#include "fabrication/nc/nc_names.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/assemblies.h"
#include "corpa/records/assembly.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/modelled.h"
#include "corpa/store/store.h"
#include "fabrication/nc/hard_stamps.h"
#include "fabrication/nc/nc_log.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "os/text.h"
#include "plana/drawings.h"

namespace {

bool isMain(int part) { return models().GetMainPart(models().GetAssemblyOf(part)) == part; }

std::string keyOf(const std::string& name) { return os::ToLower(name); }  // machines' file systems ignore the case of letters
// A dot could pass for the start of the extension, so P.1 becomes P_1. Two marks can thus end in
// one name; FindNumbers tells them apart.
std::string baseOf(const std::string& position) {
    std::string name = position;
    for (char& c : name)
        if (c == '.') c = '_';
    return NcSafeName(name);
}

bool isStamped(const std::string& file) {
    const std::vector<std::string> lines = tool_read_lines(file);
    return std::ranges::find(lines, "SI") != lines.end();
}

// Needs a variant that isn't empty: substr(1) drops its leading line break, by then a hyphen.
std::string endingOf(std::string variant) {  // "@2-Lot 1" of "\n2\nLot 1"
    std::ranges::replace(variant, '\n', '-');
    return "@" + baseOf(variant.substr(1));
}

}  // namespace

std::string NcSafeName(std::string name) {
    // Without the cast, a signed char would make bytes above 127 negative, and letters in UTF-8
    // would count as control characters.
    for (char& c : name)
        if (static_cast<unsigned char>(c) < ' ' || std::string_view("/\\:*?\"<>|").find(c) != std::string_view::npos) c = '_';
    return name;
}

std::string NcNumberOf(int part) {
    const db_part_s* stored = model::store::Db().Get<db_part_s>(part);
    return stored ? stored->number.prefix + '/' + std::to_string(stored->number.number) : "";
}

// With an assembly mark A1 and a part mark P2, stamping the assembly gives A1 for a main part but
// A1-P2 for another; stamping both gives A1-P2, stamping the part P2. A secondary part keeps P2 in
// every mode unless its option is on.
std::string NcPositionText(const ncRunRecord_t& record, int part, bool underlines) {
    drawings::Drawings_i& drawings = *drawings::Drawings_i::Get();
    const std::string own = drawings.GetPositionText(part, 2);
    const bool isSecondary = !isMain(part);
    if (record.hardStampMode == NC_STAMP_NONE || (isSecondary && !optOptions_c::Get().GetBool("QZ_SECONDARY_PART_HARDSTAMP"))) return own;
    switch (record.hardStampMode) {
        case NC_STAMP_ASSEMBLY:
            if (!isSecondary) return drawings.GetPositionText(part, 1);
            [[fallthrough]];
        case NC_STAMP_BOTH: return drawings.GetPositionText(part, 1) + "-" + own;
        case NC_STAMP_PART:
            return underlines && optOptions_c::Get().GetBool("QZ_UNDERLINE_AFTER_POSITION_NUMBER_IN_HARDSTAMP") ? own + "_" : own;
        default: return own;
    }
}

// Gives one part for each combination of numbers, cast unit and role in the assembly. The list is
// static: the reference stays valid, but its contents change when a later call finds the store
// altered.
const Ids_t& NcDifferentParts() {
    static struct {
        std::pair<uint64_t, uint64_t> moment;
        Ids_t parts;
    } known;
    const auto& store = model::store::Db();
    if (const std::pair now = model::store::MomentOf(store); std::exchange(known.moment, now) == now) return known.parts;
    known.parts.clear();
    std::unordered_map<std::string, size_t> places;
    std::vector<bool> areNumbered;
    const auto tell = [](const db_number_s& number) {
        return number.prefix + '\n' + std::to_string(number.number) + '-' + std::to_string(number.family) + '-' +
               std::to_string(number.familyNumber);
    };
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        const auto* part = store.Get<db_part_s>(id);
        const auto* its = store.Get<db_assembly_s>(models().GetAssemblyOf(id));
        std::string key = (part ? tell(part->number) : "") + (models().IsInCastUnit(id) ? " cast" : "");
        if (its)
            key += '\n' + tell(its->number) + (its->kind == model::ASSEMBLY_STEEL ? " steel" : "") + (its->mainObject == id ? " main" : "");
        const auto [place, isNew] = places.try_emplace(std::move(key), known.parts.size());
        if (isNew) {
            known.parts.push_back(id);
            areNumbered.push_back(models().IsNumbered(id));
        } else if (!areNumbered[place->second] && models().IsNumbered(id)) {
            // An unnumbered part stands in only until a numbered one with the same key turns up,
            // which takes over its place.
            known.parts[place->second] = id;
            areNumbered[place->second] = true;
        }
    }
    return known.parts;
}

std::map<std::string, Ids_t> NcFilesOfOtherMarks(const ncRunRecord_t& record, const std::string& folder) {
    const std::string extension = NcSafeName(record.fileExtension);
    std::map<std::string, Ids_t> files;
    // With the error code, a folder that can't be opened gives no files instead of an exception.
    std::error_code error;
    for (const auto& file : std::filesystem::directory_iterator(folder, error))
        if (std::string name = file.path().filename().string(); !extension.empty() && keyOf(name).ends_with(keyOf(extension)))
            files.try_emplace(std::move(name));
    if (files.empty()) return files;

    std::unordered_set<std::string> marks;
    std::unordered_map<std::string, Ids_t> ofParts, ofAssemblies;  // as other kinds of stamp call them
    for (const int id : NcDifferentParts()) {
        drawings::Drawings_i& drawings = *drawings::Drawings_i::Get();
        const std::string own = drawings.GetPositionText(id, 2), assembly = drawings.GetPositionText(id, 1);
        marks.insert(keyOf(baseOf(NcPositionText(record, id))));
        ofParts[keyOf(baseOf(own))].push_back(id);
        if (isMain(id)) ofAssemblies[keyOf(baseOf(assembly))].push_back(id);
        ofAssemblies[keyOf(baseOf(assembly + "-" + own))].push_back(id);
    }
    // True if the file goes by a mark of the present settings; the caller then drops it with
    // whatever parts were gathered. Otherwise parts holds those that another kind of stamp would
    // call so, possibly one of them twice.
    const auto isCalledSo = [&](const std::string& file, Ids_t& parts) {
        const std::string name = keyOf(file.substr(0, file.size() - extension.size()));
        const auto add = [&parts](const std::unordered_map<std::string, Ids_t>& called, const std::string& mark) {
            if (const auto found = called.find(mark); found != called.end()) std::ranges::copy(found->second, std::back_inserter(parts));
        };
        for (size_t end = 0; end != name.npos;) {  // a revision or a stamp may follow
            // For p_1@2 this tries p, p_1 and the whole name, because a mark may itself contain
            // such a sign. Searching from end + 1 skips a sign at the very start, which would
            // leave an empty mark.
            end = name.find_first_of("_@~", end + 1);
            const std::string mark = name.substr(0, end);
            if (marks.contains(mark)) return true;
            add(ofParts, mark);
            if (ofAssemblies.contains(mark) && isStamped(tool_create_full_filename(folder, file))) add(ofAssemblies, mark);
        }
        return false;
    };
    for (auto file = files.begin(); file != files.end();) file = isCalledSo(file->first, file->second) ? files.erase(file) : std::next(file);
    return files;
}

// The second line must repeat the present name exactly, so a file that was renamed, even in the
// case of letters, doesn't count.
bool NcIsOwnFile(const std::string& path) {
    const std::vector<std::string> lines = tool_read_lines(path);
    return lines.size() > 1 && lines[0] == "ST" && lines[1] == "** " + std::filesystem::path(path).filename().string();
}

namespace {

int drawingOf(int part) {  // or of its assembly
    drawings::Drawings_i& drawings = *drawings::Drawings_i::Get();
    const int drawing = drawings.GetDrawingOfObject(part);
    return drawing || !isMain(part) ? drawing : drawings.GetDrawingOfObject(models().GetAssemblyOf(part));
}

std::string revisionText(int drawing, int number) {
    db_revision_c_tag revision;
    if (!number || !models().GetRevision(drawing, number, revision)) return {};
    return optOptions_c::Get().GetBool("QZ_SHOW_REVISION_MARK_ON_DRAWING_LIST") ? revision.mark : std::to_string(revision.number);
}

}  // namespace

std::string NcRevisionText(int part) {
    const int drawing = drawingOf(part);
    return drawing ? revisionText(drawing, models().GetLastRevision(drawing)) : "";
}

std::string ncFileNames_c::StampOf(int part) {
    const std::string variant = record.hardStampMode ? NcStampVariant(part, record.stamp) : "";
    if (variant.empty()) return variant;
    // Parts of one mark and role share the answer, so NcIsStamped runs once for them; m and s keep
    // main and other parts with equal text apart.
    const auto [known, isNew] = stamped.try_emplace((isMain(part) ? "m" : "s") + NcPositionText(record, part));
    if (isNew) known->second = NcIsStamped(part, record.hardStampMode);
    return known->second ? variant : "";
}

// Where main parts have the marks of their assemblies, other parts may have the same ones.
std::string ncFileNames_c::OwnerOf(int part, const std::string& position) const {
    // The tab ends the position for FindNumbers, which cuts there. The line break keeps main and
    // other parts with equal text from being logged as a fault, and as a tab sorts before it, the
    // main part comes first.
    return position + (record.hardStampMode == NC_STAMP_ASSEMBLY && !isMain(part) ? "\n" : "") + "\t" + NcNumberOf(part);
}

// Of all parts in the model, so that a name doesn't depend on what is selected
void ncFileNames_c::FindNumbers() {
    std::map<std::string, std::set<std::string>> owners;  // by the name that they share
    for (const int id : NcDifferentParts()) {
        const std::string position = NcPositionText(record, id);
        owners[keyOf(baseOf(position))].insert(OwnerOf(id, position));
    }
    for (const auto& [name, all] : owners) {
        positions.insert(name);
        size_t number = 0;
        std::string last;
        // The set is sorted, so the order of the parts doesn't matter. P.1 and P_1 share the name
        // p_1: the former sorts first and gets P_1, the latter P_1~2.
        for (const std::string& owner : all) {
            numbers[owner] = ++number == 1 ? "" : "~" + std::to_string(number);
            const std::string position = owner.substr(0, owner.find('\t'));
            const bool isNumbered = !position.empty();
            // Owners of one mark are neighbours in the set, differing only after the tab. Marks
            // that merely share a file name, such as P.1 and P_1, are no fault.
            if (std::exchange(last, position) == position && isNumbered) NcLogFault(position + " is the mark of different parts\n");
        }
    }
}

std::string ncFileNames_c::StemOf(int part) {
    if (numbers.empty()) FindNumbers();
    const std::string position = NcPositionText(record, part), variant = StampOf(part);
    const bool isTold = !variant.empty() && variant != NcStampVariant(0, record.stamp);
    return baseOf(position) + numbers[OwnerOf(part, position)] + (isTold ? endingOf(variant) : "");
}

std::vector<std::string> ncFileNames_c::NamesOfOtherRevisions(int part) {
    const std::string stem = StemOf(part), extension = NcSafeName(record.fileExtension), own = NameOf(part);
    std::vector<std::string> names{stem + extension};
    const int drawing = drawingOf(part);
    // StemOf has filled positions by now. Revision 1 of mark P would give P_1, which may be the
    // file of mark P.1, so such names are left out.
    for (int number = drawing ? models().GetLastRevision(drawing) : 0; number > 0; --number)
        if (const std::string name = stem + "_" + NcSafeName(revisionText(drawing, number)); !positions.contains(keyOf(name)))
            names.push_back(name + extension);
    std::erase_if(names, [&own](const std::string& name) { return keyOf(name) == keyOf(own); });
    return names;
}

std::string ncFileNames_c::NameOf(int part) {
    std::string name = StemOf(part);
    if (record.includeRevision)
        if (const std::string revision = NcRevisionText(part); !revision.empty()) name += "_" + NcSafeName(revision);
    // The same owner finds its own entry again and keeps the name; another one gets tildes until a
    // name is free, so the result depends on who asks first.
    const std::string owner = OwnerOf(part, NcPositionText(record, part)) + StampOf(part);
    while (taken.try_emplace(keyOf(name), owner).first->second != owner) name += "~";  // by a finish that differs only in such signs
    return name + NcSafeName(record.fileExtension);
}
