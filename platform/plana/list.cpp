/*
 * Keeps the drawing list, whose entries are objects of the model or, while the template model is
 * shown, of a separate store. `entryOf` picks the store and hides entries whose `exists` is off.
 * Changes are made to a copy that goes back to the store, either as a step of the model or apart
 * from the user's steps through `changeListQuietly`. Deleting only switches `exists` off; loading
 * the list the next time erases the object. Names are looked up in a table that listens to the
 * store, and key plans are tied to their drawings before a name changes or goes.
 */
#include "plana/list.h"

#include <algorithm>
#include <ctime>
#include <filesystem>
#include <set>
#include <unordered_map>

#include "corpa/model/issued_marks.h"
#include "corpa/model/model.h"
#include "corpa/records/service_records.h"
#include "corpa/store/quiet.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "os/text.h"
#include "plana/layouts.h"
#include "plana/marks.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "tables/memora.h"

namespace fs = std::filesystem;

namespace drawings {

using model::store::Change_s;

namespace {

// A longer key is refused, not cut, both in WriteDrawingEntry and in `rename`.
constexpr size_t longestKey = 79;

// Empty for a key without a bracket: `min` turns npos into the length, which `substr` accepts,
// while npos would throw.
std::string_view markIn(std::string_view key) { return key.substr(std::min(key.find('['), key.size())); }

// A mark is another one with other capitals; the kind before it is not.
bool isNamed(const db_drawing_c_tag& entry, const std::string& key) {
    // "g [A1]" and "G [A1]" are the same drawing, "G [a1]" is another.
    return markIn(entry.key) == markIn(key) && os::ToLower(entry.key) == os::ToLower(key);
}

// Marks that differ in capitals, separators or dots only give files one name.
std::string fileKeyOf(const std::string& key) {
    // "G [B.1]" and "g [b/1]" both become "g [b_1]".
    std::string name = os::ToLower(key);
    std::ranges::replace_if(
        name, [](char c) { return c == '/' || c == '\\' || c == '.'; }, '_');
    return name;
}

// Filled at the first lookup and then kept up by OnChange. Different drawings can share a file
// key, so Find still compares the names, while FindAlike returns all that share it.
class Names_c : model::store::StoreListener_i {  // drawings by name key
public:
    Names_c() { model().AddListener(this); }
    // If several entries have the name, the one with the highest id wins, as the ids come in
    // ascending order.
    int Find(const std::string& key) {
        int last = 0;
        for (const int id : FindAlike(key))
            if (const auto* entry = model().Get<db_drawing_c_tag>(id); entry && isNamed(*entry, key)) last = id;
        return last;
    }
    Ids_t FindAlike(const std::string& key) {
        if (!known) {
            // OnReload and OnChange only lower the flag, so old contents may still be here.
            names.clear();
            for (const int id : model().Ids(DB_DRAWING))
                if (const auto* entry = model().Get<db_drawing_c_tag>(id); entry && entry->exists) names[fileKeyOf(entry->key)].insert(id);
            known = true;
        }
        const auto found = names.find(fileKeyOf(key));
        return found == names.end() ? Ids_t() : Ids_t(found->second.begin(), found->second.end());
    }

private:
    void OnChange(const Change_s& change) override {
        if (change.type != DB_DRAWING || !known) return;
        // The row before the change comes first: with an unchanged name both rows use the same
        // set, and the id has to go in again after it was taken out. Switching `exists` off only
        // takes the id out and switching it on only puts it in, which covers a deletion and its
        // undo.
        for (const model::store::Object_s* row : {change.before, change.after}) {
            const auto* entry = row ? dynamic_cast<const db_drawing_c_tag*>(row->record.get()) : nullptr;
            // A row without a readable entry can't be followed, so the table is built anew at the
            // next lookup.
            if (row && !entry) known = false;
            if (!entry || !entry->exists) continue;
            std::set<int>& alike = names[fileKeyOf(entry->key)];
            if (row == change.after)
                alike.insert(change.id);
            else
                alike.erase(change.id);
        }
    }
    void OnReload() override { known = false; }
    std::unordered_map<std::string, std::set<int>> names;  // by `fileKeyOf`
    bool known = false;
};

Names_c& names() {
    static Names_c* const names = new Names_c;  // the store may outlive statics
    return *names;
}

// Also tells that `state().templates` is set, so callers may use it without another check.
bool isTemplateModel() {
    return state().templates && dbv::GetVirtualDatabase() == "Model2";
}  // its drawings are listed, not the open one's

// Null stands for an unknown id and for a deleted drawing alike. The pointer leads to the stored
// entry, so a change starts with a copy.
const db_drawing_c_tag* entryOf(int drawing) {
    const auto* entry = (isTemplateModel() ? *state().templates : model()).Get<db_drawing_c_tag>(drawing);
    return entry && entry->exists ? entry : nullptr;
}

// False if there is no such entry or the store doesn't take the change.
template <class Change>
bool changeEntry(int drawing, Change change) {  // as a step of the model
    const db_drawing_c_tag* entry = entryOf(drawing);
    if (!entry) return false;
    db_drawing_c_tag changed = *entry;
    change(changed);
    return model().Update(changed);
}

// Goes by the mark instead of the object: ten equal parts with one mark all lead to the one
// drawing of that mark. Other kinds give 0, and so does an object that isn't numbered, as its mark
// can't be relied on.
int drawingOfMark(int object, int kind, int sheet) {  // equal parts share one
    std::string key;
    const bool byMark = kind == KIND_SINGLE_PART || kind == KIND_ASSEMBLY || kind == KIND_CAST_UNIT;
    if (!byMark || !state().modelLibrary || !model().Find(object) || !state().modelLibrary->IsNumbered(object)) return 0;
    const int drawing = grdrDrawingName_c::GetDrawingName(kind, object, sheet, key) ? names().Find(key) : 0;
    return drawing && !HasLeftItsName(*entryOf(drawing)) ? drawing : 0;
}

// From the first opening to the last closing bracket: "A [B/3]" gives "B/3", and brackets within
// the mark stay. Missing or reversed ones give an empty text.
std::string insideBrackets(const std::string& key) {
    const size_t open = key.find('['), close = key.rfind(']');
    return open == std::string::npos || close == std::string::npos || close < open ? std::string() : key.substr(open + 1, close - open - 1);
}

}  // namespace

// A missing drawing counts as not locked.
int lockOf(int drawing) {
    const db_drawing_c_tag* entry = entryOf(drawing);
    return entry ? entry->lock : 0;
}

void changeListQuietly(const std::function<void()>& change) {
    model::store::Journal_c& journal = model().Journal();
    // Asked before the change is made, which would itself count as open. If the user has open
    // changes, the commit is left out, since it would end that step halfway.
    const bool isAlone = journal.IsLogging() && !journal.HasOpenChanges();
    const model::store::UnloggedScope_c apart(journal);
    change();
    if (isAlone) journal.Commit();  // the drawing list hears of it now, not with the user's next change
}

// For changes that aren't steps of the user, such as the date of plotting or a name that follows
// its mark.
bool changeEntryQuietly(int drawing, const std::function<void(db_drawing_c_tag&)>& change) {
    bool isChanged = false;
    changeListQuietly([&] { isChanged = changeEntry(drawing, change); });
    return isChanged;
}

// Any other status stays, although the drawing was seen.
void noteSeen(db_drawing_c_tag& entry) {
    if (entry.status == CHANGE_UPDATED || entry.status == CHANGE_CLONED) setChange(entry, CHANGE_NONE);
}

void setChange(db_drawing_c_tag& entry, int changeState) {
    entry.status = changeState;
    // Reasons add up: an earlier one stays when the next status comes, until CHANGE_NONE or
    // CHANGE_UPDATED clears them. The clearing has to come after this line to have the last word.
    entry.bits |= StatusOfChange(changeState);
    if (changeState == CHANGE_NONE || changeState == CHANGE_UPDATED)
        entry.bits &= ~(STATUS_PARTS_CHANGED | STATUS_QUANTITY_CHANGED | STATUS_LINKED_CHANGED | STATUS_EMPTY);
}

// Day, month and year in local time. The C library counts months from 0 and years from 1900, so a
// `tm_mon` of 0 and a `tm_year` of 125 become 1 and 2025.
void today(int (&date)[3]) {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    date[0] = local.tm_mday;
    date[1] = local.tm_mon + 1;
    date[2] = local.tm_year + 1900;
}

// Model objects that the drawing shows itself, without neighbours and parts that have no model
// object. An object can be drawn more than once, and `unique` only drops equal ids side by side,
// hence the sorting: 7, 3, 7 becomes 3, 7.
Ids_t shownObjects(const DrawingDb_c& db) {
    Ids_t objects;
    for (const int type : {GR_O_DRAWING_PART, GR_O_DRAWING_PART_WELD})
        for (const int id : db.store.Ids(type))
            if (const auto* part = db.store.Get<drPart_s>(id); part && part->model && !part->neighbour) objects.push_back(part->model);
    std::ranges::sort(objects);
    objects.erase(std::ranges::unique(objects).begin(), objects.end());
    return objects;
}

// The first sheet found. Without one the result has default values, so GetPaperSize checks its
// width and height.
drSheet_s sheetOf(const DrawingDb_c& db) {
    for (const int id : db.store.Ids(GR_O_SHEET))
        if (const auto* sheet = db.store.Get<drSheet_s>(id)) return *sheet;
    return {};
}

// Entries -----------------------------------------------------------------------------------------------------------------------------

void DrawingStartup_i::LoadDrawingList() {  // what was deleted before the model was saved can't come back any more
    std::set<std::string> gone;
    {
        const model::store::QuietScope_c quiet(model());
        const model::store::UnloggedScope_c unlogged(model().Journal());
        for (const int id : model().Ids(DB_DRAWING))
            if (const auto* entry = model().Get<db_drawing_c_tag>(id); entry && !entry->exists) {
                // Noted before the object goes, because the layouts are told by GUID afterwards.
                gone.insert(model().Find(id)->guid.Text());
                // Links go first, while they can still be found through the entry.
                for (const int link : model().Referrers(id, DB_DRAWING_LINK)) model().Erase(link);
                model().Erase(id);
            }
        // After the entries, so that revisions of those just erased are caught as well.
        for (const int id : model().Ids(DB_REVISION))
            if (!model().Get<db_drawing_c_tag>(model().Get<db_revision_c_tag>(id)->drawing)) model().Erase(id);
        model().Journal().Commit();
    }
    // Returns at once if nothing was erased, so an ordinary start doesn't read the layout files
    // here.
    emptyKeyPlans(gone);
    watchNumbers();
}

int DrawingDatabase_i::FindDrawing(const std::string& nameKey) {
    // The name table knows the open model only, so templates are searched one by one.
    if (!isTemplateModel()) return nameKey.empty() ? 0 : names().Find(nameKey);
    const Ids_t ids = GetAllDrawingIds();
    const auto found = std::ranges::find_if(ids, [&](int id) { return isNamed(*entryOf(id), nameKey); });
    return found == ids.end() ? 0 : *found;
}

Ids_t FindDrawingsAlike(const std::string& nameKey) { return names().FindAlike(nameKey); }

Ids_t DrawingDatabase_i::GetAllDrawingIds() {
    // Deleted entries stay in the store until the list is loaded again and have to be filtered
    // out.
    Ids_t ids = (isTemplateModel() ? *state().templates : model()).Ids(DB_DRAWING);
    std::erase_if(ids, [](int id) { return !entryOf(id); });
    return ids;
}

bool DrawingDatabase_i::ReadDrawingEntry(int drawing, db_drawing_c_tag& entry) {
    const db_drawing_c_tag* found = entryOf(drawing);
    // The caller gets the entry brought up to date, which may differ from the stored one;
    // WriteDrawingEntry allows for that. `entry` stays untouched if there is no such drawing.
    if (found) entry = isTemplateModel() ? *found : asItStands(*found);
    return found;
}
bool DrawingDatabase_i::ReadDrawingEntry(const std::string& nameKey, db_drawing_c_tag& entry) {
    return ReadDrawingEntry(FindDrawing(nameKey), entry);
}

void DrawingDatabase_i::NotePlotted(int drawing) {
    changeEntryQuietly(drawing, [](db_drawing_c_tag& entry) { today(entry.plotted); });
}

bool DrawingDatabase_i::WriteDrawingEntry(const db_drawing_c_tag& entry) {
    if (entry.key.empty() || entry.key.size() > longestKey) return false;
    // The entry's own name doesn't stand in its way.
    if (const int other = FindDrawing(entry.key); other && other != entry.id) return false;  // the name is taken
    if (const db_drawing_c_tag* stored = entryOf(entry.id)) {
        db_drawing_c_tag written = entry;  // what only came with reading it is not stored: undo could not take it back
        const db_drawing_c_tag now = asItStands(*stored);
        // Equal to what reading gives means that the caller changed none of the three. With status
        // 0 stored, 2 read and 2 handed back, 0 is written. If one of them differs, all three are
        // taken from the caller.
        if (std::tie(now.status, now.bits, now.issue) == std::tie(entry.status, entry.bits, entry.issue)) {
            written.status = stored->status;
            written.bits = stored->bits;
            written.issue = stored->issue;
        }
        // With another content file the object given is stored, even if it equals the one that was
        // read.
        if (now.object == entry.object && entry.file == stored->file) written.object = stored->object;
        return model().Update(written);
    }
    // No living entry has this id, so a new one is made. It is a copy, and the caller's entry
    // doesn't learn the new id.
    db_drawing_c_tag fresh = entry;
    return model().Insert(fresh) != 0;
}

bool DrawingDatabase_i::DeleteDrawing(int drawing) {
    const db_drawing_c_tag* entry = entryOf(drawing);
    // Not while it is open in the editor.
    if (!entry || (state().editor && state().editor->drawing == drawing)) return false;
    // Has to come before `exists` goes off: after that the name no longer leads to the entry and
    // its GUID.
    tieKeyPlans();
    for (const int link : model().Referrers(drawing, DB_DRAWING_LINK)) model().Erase(link);
    return changeEntry(drawing, [](db_drawing_c_tag& e) { e.exists = false; });
}

namespace {

// Does nothing if the name is empty, too long or held by another drawing; there is no result to
// tell of it. The drawing's own name passes, so the kind alone can be changed.
void rename(int drawing, const std::string& nameKey, int kind, bool isStep) {
    if (nameKey.empty() || nameKey.size() > longestKey) return;
    if (const int other = all().FindDrawing(nameKey); other && other != drawing) return;
    // While the old name still leads to the drawing.
    tieKeyPlans();
    const auto change = [&](db_drawing_c_tag& entry) {
        entry.key = nameKey;
        entry.kind = kind;
        entry.bits &= ~STATUS_MARK_CHANGED;
    };
    isStep ? changeEntry(drawing, change) : changeEntryQuietly(drawing, change);
    // Open drawings carry a copy of the name, and GetOpenDrawingType looks up the kind by it.
    for (const auto& db : state().open)
        if (db->drawing == drawing) db->name = nameKey;
}

}  // namespace

void DrawingDatabase_i::ReRegisterDrawing(int drawing, const std::string& nameKey, int kind) { rename(drawing, nameKey, kind, true); }
void FollowMark(int drawing, const std::string& nameKey, int kind) { rename(drawing, nameKey, kind, false); }

// State -------------------------------------------------------------------------------------------------------------------------------

unsigned DrawingDatabase_i::GetDrawingStatus(int drawing) {
    const db_drawing_c_tag* entry = entryOf(drawing);
    return entry ? GetDrawingStatus(isTemplateModel() ? *entry : asItStands(*entry)) : 0;
}

bool DrawingDatabase_i::IsOfItsPiece(int drawing) {
    const db_drawing_c_tag* entry = entryOf(drawing);
    return entry && hasPieceOfItsDigest(*entry);
}

unsigned DrawingDatabase_i::GetDrawingStatus(const db_drawing_c_tag& entry) {
    if (!entry.exists) return 0;
    // Bits, status and issue are joined as they are, while the lock flags have values of their own
    // and are translated.
    return STATUS_EXISTS | entry.bits | StatusOfChange(entry.status) | static_cast<unsigned>(entry.issue) |
           (entry.lock & LOCK_LOCKED ? STATUS_LOCKED : 0u) | (entry.lock & LOCK_FROZEN ? STATUS_FROZEN : 0u);
}

namespace {
constexpr auto bareParts = "__parts without marks";
}
void noteBareParts(int drawing, bool hasSome) {
    // Written only on a difference, so repeated calls don't touch the model. The presence of the
    // attribute counts, not its value.
    if (hasSome != HasBareParts(drawing))
        model().SetAttribute(drawing, bareParts, hasSome ? std::optional<model::store::Value_t>(1) : std::nullopt);
}
bool HasBareParts(int drawing) {
    const model::store::Object_s* row = model().Find(drawing);
    return row && row->Attribute(bareParts);
}

void DrawingDatabase_i::SetDrawingLocks(int drawing, int flags) {
    changeEntry(drawing, [flags, drawing](db_drawing_c_tag& entry) {
        // Replaces the lock instead of adding to it: 0 unlocks and unfreezes.
        entry.lock = flags & (LOCK_LOCKED | LOCK_FROZEN);
        if (!(entry.lock & LOCK_FROZEN) && HasBareParts(drawing)) setChange(entry, CHANGE_PARTS);  // the next update brings what they lack
    });
}

namespace {

constexpr auto issuedRevision = "__issued revision";

// "3 B" for revision 3 with mark B, "0" without revisions or library. The text is stored at the
// issue and compared later, so another format would no longer match what models hold.
std::string lastRevision(int drawing) {  // its number and mark
    db_revision_c_tag revision;
    model::Model_i* library = state().modelLibrary;
    const int number = library ? library->GetLastRevision(drawing) : 0;
    return number && library->GetRevision(drawing, number, revision) ? std::to_string(number) + ' ' + revision.mark : "0";
}

}  // namespace

void DrawingDatabase_i::SetDrawingIssued(int drawing, bool on) {
    const db_drawing_c_tag* entry = entryOf(drawing);
    // Asked before the change below overwrites the issue state. A drawing changed after its issue
    // doesn't count, so issuing it again gives it a new date.
    const bool isAsIssued = entry && (asItStands(*entry).issue & (STATUS_ISSUED | STATUS_CHANGED_AFTER_ISSUE)) == STATUS_ISSUED;
    const auto change = [on](db_drawing_c_tag& entry) {
        entry.issue = on ? static_cast<int>(STATUS_ISSUED) : 0;
        if (on) noteSeen(entry);
    };
    if (!changeEntry(drawing, change)) return;
    // Renewed even for a drawing that is issued already, since a revision may have been added
    // meanwhile.
    model().SetAttribute(drawing, issuedRevision, on ? std::optional<model::store::Value_t>(lastRevision(drawing)) : std::nullopt);
    model::NoteIssued(drawing, on);
    if (on && isAsIssued) return;  // it keeps its date
    // Both stay empty when the issue is taken back, which clears the attributes below.
    std::optional<model::store::Value_t> user, time;
    int date[3];
    today(date);
    if (on && state().modelLibrary) user = state().modelLibrary->GetCurrentUser();
    // Only the day is kept; the time is midnight.
    if (on) time = static_cast<int32_t>(tools::DateAndTimeToSeconds(date[0], date[1], date[2], 0, 0, 0));
    model().SetAttribute(drawing, "__issued by", user);
    model().SetAttribute(drawing, "__issued on", time);
}

bool IsIssuedOtherwise(int drawing) {
    const db_drawing_c_tag* entry = entryOf(drawing);
    const model::store::Object_s* row = entry ? model().Find(drawing) : nullptr;
    const model::store::Value_t* issued = row ? row->Attribute(issuedRevision) : nullptr;  // older models don't tell it
    // Changed after its issue, with no revision added since. If "2 A" was noted at the issue and
    // "3 B" is the last one now, this is false.
    return issued && entry->issue & STATUS_CHANGED_AFTER_ISSUE && *issued == model::store::Value_t(lastRevision(drawing));
}

bool DrawingDatabase_i::IsDrawingFrozen(int drawing) { return lockOf(drawing) & LOCK_FROZEN; }
bool DrawingDatabase_i::IsDrawingEditable(const std::string&) { return true; }  // no roles here

int DrawingDatabase_i::GetDrawingKind(int drawing) {
    const db_drawing_c_tag* entry = entryOf(drawing);
    return entry ? entry->kind : 0;
}
int DrawingDatabase_i::GetDrawingKind(const std::string& nameKey) {
    // A stored kind goes first. Without one the first letter decides, so "G [1]" is KIND_GENERAL;
    // small letters give 0.
    if (const int kind = GetDrawingKind(FindDrawing(nameKey))) return kind;
    switch (nameKey.empty() ? 0 : nameKey[0]) {  // not stored yet
        case 'W': return KIND_SINGLE_PART;
        case 'A': return KIND_ASSEMBLY;
        case 'G': return KIND_GENERAL;
        case 'M': return KIND_MULTI;
        case 'C': return KIND_CAST_UNIT;
        default: return 0;
    }
}
int DrawingDatabase_i::GetOpenDrawingType() { return state().current ? ToEditorType(GetDrawingKind(state().current->name)) : 0; }

std::string DrawingDatabase_i::GetDatabaseNameOfDrawing(int drawing) {
    const db_drawing_c_tag* entry = entryOf(drawing);
    return entry ? entry->key : std::string();
}
std::string DrawingDatabase_i::GetDrawingTitle(int drawing) {
    const db_drawing_c_tag* entry = entryOf(drawing);
    if (!entry) return {};
    return entry->name.empty() ? entry->key : entry->key + " - " + entry->name;
}
std::string DrawingDatabase_i::GetDrawingMark(const std::string& nameKey) { return insideBrackets(nameKey); }
void DrawingDatabase_i::SetSheetNumber(int drawing, int sheet) {
    // Sheet numbers start at 1; others are passed over.
    if (sheet > 0) changeEntry(drawing, [sheet](db_drawing_c_tag& entry) { entry.sheet = sheet; });
}
bool DrawingDatabase_i::GetPaperSize(int drawing, double& width, double& height) {
    const db_drawing_c_tag* entry = entryOf(drawing);
    if (!entry) return false;
    width = entry->width;
    height = entry->height;
    // A sheet without a positive width and height doesn't replace the stored size.
    if (const DrawingDb_c* editor = state().editor; editor && editor->drawing == drawing)  // its sheet may have changed since it was saved
        if (const drSheet_s sheet = sheetOf(*editor); sheet.width > 0 && sheet.height > 0) {
            width = sheet.width;
            height = sheet.height;
        }
    return true;
}
bool DrawingDatabase_i::GetDrawingExtents(drExtents_s& extents) {
    if (!state().current) return false;
    const drSheet_s sheet = sheetOf(*state().current);
    extents = {0, 0, sheet.width, sheet.height, 1};
    return true;
}

// Files beside the content ------------------------------------------------------------------------------------------------------------

namespace {

// Changes folder and extension: "a1.dg" with Previews and ".png" gives a path that ends in
// Previews/a1.png. An invalid file name or a missing drawings folder gives an empty text, which
// callers take as no file.
std::string beside(const std::string& contentFile, const char* folder, const char* extension, const std::string& modelFolder = {}) {
    // The empty last part adds the closing separator, since the subfolder is appended as plain
    // text.
    const std::string drawings = modelFolder.empty() ? drawingsFolder() : (fs::path(modelFolder) / "drawings" / "").string();
    return !tool_is_valid_filename(contentFile) || drawings.empty()
               ? std::string()
               : drawings + folder + '/' + fs::path(contentFile).stem().string() + extension;
}

// The list of another model, read once until its file changes.
std::string contentFileIn(const std::string& modelFolder, const std::string& nameKey) {
    struct List_s {
        fs::file_time_type time;
        std::unordered_map<std::string, std::string> files;
    };
    // By path of the database file, and kept as long as the program runs.
    static std::unordered_map<std::string, List_s> lists;
    std::error_code error;
    // Given an error code, a folder that can't be read makes an empty loop instead of an
    // exception.
    for (const auto& file : fs::directory_iterator(modelFolder, error)) {
        if (file.path().extension() != ".db1") continue;
        List_s& list = lists[file.path().string()];
        if (const auto time = fs::last_write_time(file.path(), error); list.time != time) {
            // The time is noted before loading, so a file that can't be loaded isn't tried again
            // until it changes.
            list = {time, {}};
            model::store::Store_c other;
            if (other.Load(file.path()))
                for (const int id : other.Ids(DB_DRAWING))
                    if (const auto* entry = other.Get<db_drawing_c_tag>(id); entry && entry->exists) list.files[entry->key] = entry->file;
        }
        // The key has to match exactly, capitals included. The first database that has it decides.
        const auto found = list.files.find(nameKey);
        if (found != list.files.end()) return found->second;
    }
    return {};
}

}  // namespace

std::string snapshotFile(const std::string& contentFile, const std::string& modelFolder) {
    // Keeps the old extension before the new one: "a1.dg.dpm" without the 2 characters of the stem
    // "a1" leaves ".dg.dpm", so the file is a1.dg.dpm. The temporary text lives until `beside` has
    // returned.
    return beside(contentFile, "Snapshots", (contentFile + ".dpm").c_str() + fs::path(contentFile).stem().string().size(), modelFolder);
}

std::string DrawingDatabase_i::GetSnapshotName(int drawing) {
    const db_drawing_c_tag* entry = entryOf(drawing);
    return entry ? snapshotFile(entry->file) : std::string();
}

std::string DrawingDatabase_i::GetPreviewFile(const std::string& nameKey, const std::string& modelFolder) {
    if (!modelFolder.empty()) {  // few drawings have a picture, and all that were saved a snapshot
        const std::string file = contentFileIn(modelFolder, nameKey), picture = beside(file, "Previews", ".png", modelFolder);
        std::error_code error;
        return fs::exists(picture, error) ? picture : snapshotFile(file, modelFolder);
    }
    // For the open model this is the path of the picture whether it exists or not; HasPreview
    // looks for the file.
    const db_drawing_c_tag* entry = entryOf(FindDrawing(nameKey));
    return entry ? beside(entry->file, "Previews", ".png") : std::string();
}
bool DrawingDatabase_i::HasPreview(const std::string& nameKey, const std::string& modelFolder) {
    std::error_code error;
    const std::string file = GetPreviewFile(nameKey, modelFolder);
    return !file.empty() && fs::exists(file, error);
}

// Drawings and the model --------------------------------------------------------------------------------------------------------------

int DrawingDatabase_i::GetModelObjectOfDrawing(int drawing) {  // without a look at whether it is up to date, which may take long
    const db_drawing_c_tag* entry = entryOf(drawing);
    // A successor goes before the stored object. Without an entry the result is 0.
    const int successor = entry && !isTemplateModel() ? successorOf(*entry) : 0;
    return successor || !entry ? successor : entry->object;
}

int DrawingDatabase_i::GetDrawingOfObject(int object, int kind) {
    if (object <= 0) return 0;
    if (kind == 0) {
        const model::store::Object_s* row = model().Find(object);
        kind = row && row->type == DB_ASSEMBLY ? 0 : static_cast<int>(KIND_SINGLE_PART);  // an assembly may be steel or a cast unit
    }
    int best = 0, sheet = 0;
    for (const int id : model().Referrers(object, DB_DRAWING)) {
        const db_drawing_c_tag* entry = entryOf(id);
        // An entry can refer to the object without being its drawing, so `object` is compared too.
        if (!entry || entry->object != object) continue;
        const bool castUnit = kind == KIND_CAST_UNIT && entry->kind == KIND_CAST_UNIT_ALONE;
        if (kind && entry->kind != kind && !castUnit) continue;
        // The lowest sheet wins: of sheets 3, 1 and 2 the drawing with sheet 1 is returned.
        if (!best || entry->sheet < sheet) {
            best = id;
            sheet = entry->sheet;
        }
    }
    if (best) return best;
    // Only after the object's own drawings, so that they go before one shared through the mark.
    for (const int wanted : kind ? std::vector{kind} : std::vector<int>{KIND_ASSEMBLY, KIND_CAST_UNIT})
        if (const int drawing = drawingOfMark(object, wanted, 1)) return drawing;
    return 0;
}

std::string DrawingDatabase_i::GetDrawingNameOfObject(int object, int kind, int sheet) {
    for (const int id : model().Referrers(object, DB_DRAWING)) {
        const db_drawing_c_tag* entry = entryOf(id);
        // Unlike in GetDrawingOfObject the sheet has to match; no other sheet stands in for it.
        if (entry && entry->object == object && (kind == 0 || entry->kind == kind) && entry->sheet == sheet) return entry->key;
    }
    // Used when no kind is given: a part can only have a single part drawing, anything else is
    // tried as assembly and then as cast unit.
    const std::vector<int> kinds =
        model().Get<db_part_s>(object) ? std::vector<int>{KIND_SINGLE_PART} : std::vector<int>{KIND_ASSEMBLY, KIND_CAST_UNIT};
    for (const int wanted : kind ? std::vector{kind} : kinds)
        if (const int drawing = drawingOfMark(object, wanted, sheet)) return entryOf(drawing)->key;
    return {};
}

Ids_t DrawingDatabase_i::GetModelObjects(int drawing) {
    const db_drawing_c_tag* entry = entryOf(drawing);
    return entry ? entry->objects : Ids_t();
}

std::vector<DrawingLink_s> DrawingDatabase_i::GetDrawingLinks(int drawing, int direction) {
    std::vector<DrawingLink_s> links;
    // The referrers include links from both ends. Direction 0 keeps those that start at the
    // drawing, any other value those that lead to it.
    for (const int id : model().Referrers(drawing, DB_DRAWING_LINK))
        if (const auto* link = model().Get<db_drawing_link_s>(id); link && (direction ? link->target : link->source) == drawing)
            links.push_back({link->source, link->target, link->states});
    return links;
}

}  // namespace drawings
