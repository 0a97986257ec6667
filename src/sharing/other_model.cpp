/*
 * Completes a model after objects of another one have been taken into it, and tells the user what
 * came along and what differs. The constructor notes numbers and definitions as they are before
 * the objects arrive, so that TellConflicts and Finish can compare. Finish needs the ids of the
 * objects that came; options, own sizes, reference files and saved settings have functions of
 * their own. Files of the other folder are copied by rules that spare what this model has itself.
 */
#include "sharing/other_model.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <set>
#include <utility>
#include <vector>

#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "catalogs/own_files.h"
#include "components/inp/input_definitions.h"
#include "corpa/model/conflicts.h"
#include "corpa/model/marks_of_copy.h"
#include "corpa/model/namesakes.h"
#include "corpa/model/other_models.h"
#include "corpa/model/saved_entries.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/part_details.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/object/component_dialog_file.h"
#include "dialogs/object/definitions/attributes_in_use.h"
#include "dialogs/object/definitions/other_options.h"
#include "exchange/api/catalog_names.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "indexa/files.h"
#include "model/lifecycle/reference_files.h"
#include "os/new_file.h"
#include "sharing/conflict_list.h"
#include "sharing/sharing_catalogs.h"
#include "sharing/sharing_log.h"

namespace fs = std::filesystem;
namespace store = model::store;

namespace {

// Time of the last change by id. Two such maps, from before and after, show which definitions are
// new or changed.
std::map<int, int64_t> definitions() {
    std::map<int, int64_t> all;
    for (const auto& definition : models().GetDefinitions())
        all[definition.id] = store::Db(store::DB_LIBRARY).Find(definition.id)->modified;
    return all;
}

std::vector<int> partsOf(const std::vector<int>& objects) {  // and those that connections among these join
    const store::Store_c& model = store::Db(store::DB_MODEL);
    std::set<int> parts, components;
    for (const int id : objects) {
        if (model.Get<db_part_s>(id)) parts.insert(id);
        // Climbs from the object through its fathers until none is found and notes each component
        // on the way, so nested ones count at all levels. Their parts may include some that are
        // not in objects.
        for (const store::Object_s* row = model.Find(id); row; row = model.Find(row->father))
            if (IsComponentType(row->type)) components.insert(row->id);
    }
    for (const int id : components) std::ranges::copy(model::objects::PartsUnder(id), std::inserter(parts, parts.end()));
    return {parts.begin(), parts.end()};
}

std::vector<catalogs::OtherSize_s> otherSizes(const std::string& folder, const std::vector<int>& parts) {
    std::set<std::string> profiles;
    for (const int id : parts)
        if (const auto* part = store::Db(store::DB_MODEL).Get<db_part_s>(id)) profiles.insert(part->profile);
    const fs::path catalog = fs::path(folder) / "profdb.bin";
    std::error_code error;
    std::vector<catalogs::OtherSize_s> sizes;
    // symlink_status looks at the entry itself, so a catalogue that is a link is not opened, nor
    // is a missing one. EntriesOtherThanInCopy then gives the sizes; it is not told the profiles,
    // hence the cut to those in use.
    if (fs::is_regular_file(fs::symlink_status(catalog, error))) {
        sizes = catalogs::SizesThatDiffer(catalog, profiles);
    } else {  // it has those of its firm
        sizes = model::EntriesOtherThanInCopy().sizes;
        std::erase_if(sizes, [&](const catalogs::OtherSize_s& size) { return !profiles.contains(size.profile); });
    }
    return sizes;
}

void tellOtherSizes(const std::string& folder, const std::vector<int>& objects) {
    const std::string list = catalogListSizes(otherSizes(folder, partsOf(objects)));
    if (!list.empty()) msgShowMessageDialogWithArgument("Other sizes dialog", "info", "import_other_sizes", list, msgCaution);
}

void tellOtherValues(const std::string& folder, const std::vector<int>& objects) {
    const auto& model = store::Db(store::DB_MODEL);
    std::set<std::string> used;
    for (const int id : objects) {
        if (const auto* part = model.Get<db_part_s>(id)) used.insert(part->material);
        if (const auto* bolts = model.Get<db_bolt_s>(id)) used.insert(bolts->standard);
        // Bars are looked up by size and grade with a blank between, such as "12 B500"; an entry
        // named in another form would drop out below.
        if (const auto* bar = model.Get<db_rebar_s>(id)) used.insert(bar->size + ' ' + bar->grade);
    }
    std::vector<std::string> names = catalogs::EntriesThatDiffer(folder);
    for (const std::string& name : model::EntriesOtherThanInCopy().names)
        if (!std::ranges::count(names, name)) names.push_back(name);
    std::erase_if(names, [&](const std::string& name) { return !used.contains(name); });
    if (!names.empty())
        msgShowMessageDialogWithArgument("Other values dialog", "info", "import_other_values", msgShortList(names), msgCaution);
}

void tellNumbersGivenTwice(const std::vector<int>& objects) {
    const store::Store_c& model = store::Db(store::DB_MODEL);
    const std::set<int> came(objects.begin(), objects.end());
    std::vector<std::string> twice;
    for (const model::Sequence_s& sequence : models().Sequences()) {
        std::set<int> here, there;
        // Splits the numbers of one sequence into those that came and those that were here;
        // objects without an integer there are skipped. If 7 is in both sets, it is told, but not
        // if two arrivals alone share it.
        for (const int id : model.Ids())
            if (const int* const number = std::get_if<int32_t>(model.Find(id)->Attribute(sequence.name)))
                (came.contains(id) ? there : here).insert(*number);
        for (const int number : there)
            if (here.contains(number)) twice.push_back(sequence.name + ' ' + std::to_string(number));
    }
    if (!twice.empty())
        msgShowMessageDialogWithArgument("Numbers given twice dialog", "info", "import_numbers_twice", msgShortList(twice), msgCaution);
}

}  // namespace

// The callback keeps this, so the object must stay at its address as long as entriesFirst may call
// it. The two snapshots serve only if they are taken before objects arrive.
shrOtherModel_c::shrOtherModel_c(std::string there)
    : folder(std::move(there)),
      entriesFirst([this](const catalogs::EntryNames_s& used) { taken = shrTakeMissingEntries(folder, used); }),
      numbersBefore(model::NumbersOfAll()),
      before(definitions()) {
    // The answer is dropped, so that conflicts from before are not told by TellConflicts as if
    // they came from this model.
    model::TakeConflicts();
}

void shrOtherModel_c::TakeOptions() const {
    std::vector<diaObjectOfOthers_s> objects;
    // An arrival is an object of the model or, if that store does not know the id, of the library.
    for (const int id : model::Arrivals())
        objects.push_back({&store::Db(store::Db(store::DB_MODEL).Find(id) ? store::DB_MODEL : store::DB_LIBRARY), id});
    diaTakeOptionsOfModel(folder, objects);
}

// MarkUsers is called for arrived parts, and for those their connections join, if their profile
// has other sizes here than there. The bracket lives to the end, around all these calls.
void shrOtherModel_c::FollowOwnSizes() const {
    const std::vector<int> parts = partsOf(model::Arrivals());
    std::set<std::string> profiles;
    for (const catalogs::OtherSize_s& size : otherSizes(folder, parts)) profiles.insert(size.profile);
    const model::ChangeBracket bracket;
    for (const int id : parts)
        if (profiles.contains(store::Db(store::DB_MODEL).Get<db_part_s>(id)->profile)) model::objects::MarkUsers(id);
}

void shrOtherModel_c::TakeReferenceFiles() const {
    std::error_code error;
    bool haveCome = false;
    for (const ModelFile_s& file : cmdReferencePlaces()) {
        const fs::path there = fs::path(folder) / file.place, own = fs::path(db_get_project_directory_name()) / file.place;
        const bool isCopy = file.source != own;
        // Links are not followed, and a copy is not needed while its source can be reached here.
        if (fs::is_symlink(there, error) || !fs::is_regular_file(there, error) || (isCopy && fs::exists(file.source, error))) continue;
        // A file that is already here stays, unless it is a copy older than the one there: with
        // 10:00 here and 11:00 there, the latter is taken. Equal times change nothing.
        if (fs::exists(own, error) && (!isCopy || fs::last_write_time(own, error) >= fs::last_write_time(there, error))) continue;
        if (os::CopyFile(there, own))
            haveCome = true;
        else
            logger::LogPrintToFileInModelFolder(shrLogFile, "%s cannot be written\n", own.c_str());
    }
    if (haveCome) models().LoadReferenceCache();
}

bool shrOtherModel_c::TakeSavedSettings() const {
    const fs::path there = fs::path(folder) / "attributes", here = fs::path(db_get_project_directory_name()) / "attributes";
    std::vector<std::string> taken, kept;
    std::error_code error;
    // With an error code, a missing folder gives an empty loop, not an exception.
    for (const auto& entry : fs::recursive_directory_iterator(there, error)) {
        // Matches files of components that have another name here, say "x.p_Seat" for a former
        // "Seat". Finish hands both names to componentTakeSavedSettings.
        const auto isOf = [file = entry.path().string()](const auto& renamed) { return file.ends_with(".p_" + renamed.second); };
        if (entry.is_symlink(error) || !entry.is_regular_file(error)) continue;
        if (std::ranges::any_of(model::FormerNames(), isOf)) continue;  // taken under the name that their component has here
        const fs::path place = entry.path().lexically_relative(there), own = here / place;
        // Even a dangling link counts as present, because symlink_status does not follow it. What
        // is present is not overwritten, just told as kept if the file there is newer and has
        // other contents.
        if (!fs::exists(fs::symlink_status(own, error))) {
            if (os::CopyFile(entry.path(), own))
                taken.push_back(place.string());
            else
                logger::LogPrintToFileInModelFolder(shrLogFile, "%s cannot be written\n", own.c_str());
        } else if (entry.last_write_time(error) > fs::last_write_time(own, error) &&
                   tools::LoadFile(own.string()) != tools::LoadFile(entry.path().string())) {
            kept.push_back(place.string());
        }
    }
    for (const auto& [names, text] : {std::pair(&taken, "import_settings"), {&kept, "import_other_settings"}}) {
        std::ranges::sort(*names);
        if (!names->empty())
            msgShowMessageDialogWithArgument("Saved settings dialog", "info", text, msgShortList(*names),
                                             names == &taken ? msgMessage : msgCaution);
    }
    return !taken.empty() || !kept.empty();
}

bool shrOtherModel_c::TellConflicts(model::News_s news) const {
    std::vector<model::Conflict_s> conflicts = model::TakeConflicts();
    std::string kept;
    // Replaced without fields stands for a section; these get a message of their own and leave the
    // list. The predicate also collects their names, which works because erase_if calls it once
    // for each element.
    std::erase_if(conflicts, [&](const model::Conflict_s& conflict) {
        const bool isSection = conflict.what == model::Conflict_s::Replaced && conflict.fields.empty();
        if (isSection) kept += '\n' + conflict.object;
        return isSection;
    });
    std::string text = msgGetText("info", "import_kept_sections");
    size_t position = 0;
    msgPutArgument(text, position, kept);
    if (!kept.empty()) msgShowDialogText("Kept sections dialog", text, msgCaution);
    // This and the marks need the list before shrShowConflicts may drop entries from its own copy.
    const bool isReplaced = std::ranges::count(conflicts, model::Conflict_s::Replaced, &model::Conflict_s::what) > 0;
    const model::MarksOfBoth_s marks = model::MarksSince(numbersBefore, conflicts);
    const std::string described = shrDescribeMarks("other_marks", marks.here) + shrDescribeMarks("marks_of_copy", marks.there) +
                                  shrDescribeMarks("issued_marks", marks.issuedForOthers);
    std::string changes;
    if (news.changed + news.deleted > 0) {  // else all that has come is new
        // The counts come first, since news is moved away in the next step.
        changes = shrCountsOf(news) + '\n';
        changes += shrDescribeNewsBeside(conflicts, std::move(news), {});
    }
    // Changes join the list of conflicts if there is one. If not, the empty answer sends them to
    // the news file, which is shown instead.
    const bool areInBoth = !shrShowConflicts(conflicts, described, !described.empty(), changes).empty();
    if (!areInBoth && !changes.empty()) {
        shrKeepNews(changes);
        shrShowNews();
    }
    if (areInBoth) msgShowMessage1Dialog("dialog_err", isReplaced ? "import_conflicts" : "import_differences", {}, msgCaution);
    const std::vector<std::string>& drawings = model::DrawingsOfCopy();
    if (!drawings.empty())
        msgShowMessageDialogWithArgument("Drawings of the other model", "info", "import_drawings", msgShortList(drawings), msgCaution);
    return areInBoth || !kept.empty() || !drawings.empty();
}

void shrOtherModel_c::Finish(const std::vector<int>& objects, const model::News_s& news) const {
    const std::map<int, int64_t> now = definitions();
    for (const auto& definition : models().GetDefinitions()) {
        // A definition with the same time as before is skipped; one that before lacks is new and
        // goes on.
        if (const auto old = before.find(definition.id); old != before.end() && old->second == now.at(definition.id)) continue;
        if (!tool_is_valid_filename(definition.name)) continue;  // the other model may come from anywhere
        // A component may have another name here than there. Its files are found under the former
        // name and taken under the present one: "Seat.inp" for a component that is "Seat_1" here.
        const auto former = model::FormerNames().find(definition.id);
        const std::string& nameThere = former == model::FormerNames().end() ? definition.name : former->second;
        componentTakeSavedSettings(folder, nameThere, definition.name);
        componentTakeDialogFile(definition.name, fs::path(folder) / "CustomComponentDialogFiles" / (nameThere + ".inp"));
    }
    // Once for all definitions, and after their dialog files have been taken.
    if (now != before) appl_refresh_product_components();

    TellConflicts(news);
    if (!taken.empty()) msgShowMessageDialogWithArgument("Taken entries dialog", "info", "import_entries", msgShortList(taken), msgMessage);
    tellOtherSizes(folder, objects);
    tellOtherValues(folder, objects);
    tellNumbersGivenTwice(objects);
    qz_tell_names_without_entry(objects);
    diaTellOfUndeclaredAttributes();
}
