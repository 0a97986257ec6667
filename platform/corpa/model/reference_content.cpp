// From the objects of the model to what their files hold. Pieces of a reference model go by their number in its file, from 1; the model
// stores their GUIDs, as the numbers change with the file.

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <set>
#include <span>
#include <utility>

#include "corpa/model/file_version.h"
#include "corpa/model/model.h"
#include "corpa/model/reference_files.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/model/references.h"
#include "corpa/model/rows.h"
#include "corpa/objects/place.h"
#include "corpa/objects/reference_content.h"
#include "corpa/objects/rules.h"
#include "corpa/records/reference.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/matrix_math.h"
#include "intaka/guid.h"
#include "intakor/reference_file.h"
#include "os/path.h"

namespace model {

namespace {

// What is known of one reference model's file since it was last read. loaded() fills it by
// position, so a new field needs its place in that list too.
struct Loaded_s {
    std::string file, layers;
    std::shared_ptr<const Intakor::ReferenceFile> content;  // null: it could not be read
    std::string fault;
    bool isFaultTold = false;
    std::string path, stamp;  // of the file as it was read
    // Lets GetReplacedReferences pass over a file that was already tried in vain. When the file
    // gets yet another stamp, it is offered again.
    std::string refused;      // the stamp of a newer one that could not be read, or that the user has not waited for

    std::shared_ptr<const Intakor::ReferenceFile> other;  // that it is compared with
    Intakor::Comparison_t changes;
    // Identifiers in `other`, not in `content`. If the model's own file has 10 pieces, deleted[0]
    // is shown as piece 11.
    std::vector<int> deleted;  // what only the other file has; these pieces come behind the model's own

    // They depend neither on where the model stands nor on its scale, so moving it leaves them
    // valid. A new reading of the file drops them with the entry.
    std::vector<std::pair<geometry::Extrema_c, uint64_t>> digests;  // of all that is seen, in the file's own system; made when asked for
};
// Counts failed readings too. It stands outside State_s, so it does not start again when another
// model is opened.
int readings = 0;
struct State_s {
    std::string folder;  // of the model
    std::map<int, Loaded_s> models;
};
// Another model folder empties the cache, because relative names and copies are looked up in that
// folder. No pointer to an entry may be kept across such a change.
State_s& contents() {
    State_s& all = perModel<State_s>();
    if (const std::string folder = sysSystemDirectories_c::GetModelDirectory(); folder != all.folder) all = {folder, {}};
    return all;
}

// The version that the user compares a file with: four options, 0 or 1, and its path. It is his own, and no step to undo.
std::string comparisonKey(int id) { return "compared:" + db().Find(id)->guid.Text(); }

// Nothing in `what` removes the entry. An unchanged text is not written again, and the scope keeps
// the write out of the journal for undo.
void keepComparison(int id, std::optional<std::string> what) {
    const store::UnloggedScope_c apart(db().Journal());
    if (what.value_or("") != metaText(comparisonKey(id)))
        db().SetMeta(comparisonKey(id), what ? std::optional(store::Value_t(*what)) : std::nullopt);
}

// Needs entry.content. What was compared before is dropped first, so after a failure `other` is
// null and both lists are empty.
bool compare(Loaded_s& entry, const std::string& file, const bool option[4]) {
    entry.other = Intakor::ReferenceFile::Open(FindReferenceFile(file), {.layers = entry.layers});
    entry.changes.clear();
    entry.deleted.clear();
    if (!entry.other) return false;
    entry.changes = entry.content->Compare(*entry.other, option);
    for (const auto& [guid, change] : entry.changes)
        if (change == Intakor::CHANGE_DELETED) entry.deleted.push_back(entry.other->FindByGuid(guid));
    return true;
}

// Takes up the kept comparison after a reading: "0101old.ifc" means the second and fourth options
// are on and the file is "old.ifc". A text of four signs or fewer has no path, and nothing is
// compared.
void compareAsBefore(int id, Loaded_s& entry) {
    constexpr size_t options = 4;
    const std::string kept = metaText(comparisonKey(id));
    if (!entry.content || kept.size() <= options) return;
    bool option[options];
    std::ranges::transform(kept.substr(0, options), option, [](char sign) { return sign == '1'; });
    compare(entry, kept.substr(options), option);
}

// The way to the cache: it reads the file at the first call, or when the record names another file
// or other layers. An entry whose file could not be read stays too, with null content, so that
// views asking again and again don't read it each time; only LoadReference tries the same file
// once more. Null for anything that is no whole reference model with a file.
Loaded_s* loaded(int id, const Intakor::Progress_t& progress = {}) {
    const auto* reference = db().Get<db_reference_s>(id);
    if (!reference || reference->kind != 2 || reference->file.empty()) return nullptr;
    Loaded_s& entry = contents().models[id];
    if (entry.file != reference->file || entry.layers != reference->layer) {
        const std::string path = FindReferenceFile(reference->file);
        // The stamp is taken before the file is opened. If somebody replaces the file during the
        // reading, the stamp is the older one, and GetOutdatedReferences will notice.
        entry = {reference->file, reference->layer, nullptr, {}, false, path, FileStamp(path), {}, nullptr, {}, {}, {}};
        ++readings;
        entry.content = Intakor::ReferenceFile::Open(path, {.layers = entry.layers}, progress, &entry.fault);
        if (!entry.content) logText(2, "Warning: reference model \"" + entry.file + "\": " + entry.fault + "\n");
        compareAsBefore(id, entry);
    }
    return &entry;
}

// The text form of an IFC GlobalId, as the records store it in externalGuid; placeOf turns it back
// into bytes.
std::string textOf(const Intakor::Guid_t& guid) { return Intaka::ExternalGUID::fromByteStream(guid.data(), guid.size()).getIFCGlobalID(); }

// It shares ownership of the file, so it stays usable when the cache lets go of its entry.
struct Place_s {  // of a piece
    int model = 0, number = 0;
    std::shared_ptr<const Intakor::ReferenceFile> file;
    // Numbers count from 1, identifiers from GetFirst(): if that is 500, piece 3 is 502.
    int foreign() const { return file->GetFirst() + number - 1; }
};
// Finds a piece in two ways. For a whole model `number` counts; for an object inside one it is
// ignored, and the stored GUID is looked up in the file as it is now.
std::optional<Place_s> placeOf(int id, int number) {
    const auto* reference = db().Get<db_reference_s>(id);
    if (!reference) return std::nullopt;
    Place_s place{reference->kind == 2 ? id : reference->model, number, nullptr};
    const Loaded_s* entry = loaded(place.model);
    if (!entry || !entry->content) return std::nullopt;
    place.file = entry->content;
    if (reference->kind != 2) {
        const auto guid = Intaka::ExternalGUID::fromIFCGlobalID(reference->externalGuid);
        const int foreign = guid ? place.file->FindByGuid(guid->bytes()) : -1;
        // 0 stands for a GUID that is malformed or no longer in the file; the range check below
        // turns it into nothing.
        place.number = foreign < 0 ? 0 : foreign - place.file->GetFirst() + 1;
    }
    // Number 0, the whole model, is refused here, and so are the deleted pieces behind the last
    // one. Callers that want those treat them themselves.
    return place.number >= 1 && place.number <= place.file->GetCount() ? std::optional(place) : std::nullopt;
}

// Any other change that is recorded gets a half-transparent grey, so that the coloured pieces
// stand out.
ReferenceColour_s changeColour(int change) {
    switch (change) {
        case Intakor::CHANGE_NEW: return {0, 200, 0, 255, true};
        case Intakor::CHANGE_MODIFIED: return {255, 200, 0, 255, true};
        case Intakor::CHANGE_DELETED: return {220, 0, 0, 255, true};
        default: return {200, 200, 200, 100, true};
    }
}

geoMatrix4x3_t systemOf(int model) { return GetReferenceSystem(model).toGlobal; }  // from millimetres of the file

}  // namespace

std::string CopyOfReferenceFile(const std::string& file) {
    const std::string path = os::NativePath(file);
    const std::filesystem::path place = path;
    // A relative path without ".." lies inside the model's folder and needs no copy.
    if (place.is_relative() && std::ranges::find(place, std::filesystem::path("..")) == place.end()) return {};
    // A 32-bit FNV-1a hash, so "../a/x.ifc" and "../b/x.ifc" get folders of their own. It goes
    // over the text as it was given; with another sum or another spelling of the path, copies
    // already made would not be found.
    uint32_t sum = 2166136261u;  // of its place: others may have the same name
    for (const char c : file) sum = (sum ^ static_cast<unsigned char>(c)) * 16777619u;
    return tools::FormatText("References/%08x/", sum) + tools::GetFileName(path);
}

// The copy is taken only when the file itself is missing and the copy is there. When both are
// missing, the result is the file's own place, so the caller still has to check that it exists.
std::string FindReferenceFile(const std::string& file) {
    const std::string path = os::NativePath(file), copy = CopyOfReferenceFile(file);
    const auto inModel = [](const std::string& name) { return contents().folder + "/" + name; };
    const std::string own = path.starts_with('/') ? path : inModel(path);
    return !copy.empty() && !tool_exist_file(own) && tool_exist_file(inModel(copy)) ? inModel(copy) : own;
}

std::shared_ptr<const Intakor::ReferenceFile> ModelReferences_i::GetContent(int id) {
    const Loaded_s* entry = loaded(id);
    return entry ? entry->content : nullptr;
}

// Reads the file even if its name and layers are the same, by taking the entry out of the cache
// first. The old entry is held aside until the outcome is known.
bool LoadReference(int id, const std::function<bool(int done, int total)>& progress, std::string* fault) {
    auto before = contents().models.extract(id);  // the file may have changed
    bool isCancelled = false;
    // Without a progress function the reading can't be cancelled.
    Loaded_s* const entry = loaded(id, [&](int done, int total) { return !(isCancelled = progress && !progress(done, total)); });
    if (fault) *fault = entry ? entry->fault : "it has no file";
    if (fault && entry) entry->isFaultTold = true;
    const bool isRead = entry && entry->content;
    // The old content may stand in for a failed reading only if it came from the same file with
    // the same layers.
    const bool hasOld =
        entry && before && before.mapped().content && before.mapped().file == entry->file && before.mapped().layers == entry->layers;
    // `entry` is gone after this block, so `isRead` was worked out before. A cancelled first
    // reading leaves no entry at all, and the next request reads the file again.
    if (isCancelled || (!isRead && hasOld)) {  // it goes on showing what it did
        // The stamp is remembered only if both readings used the same path; otherwise it would be
        // compared with the stamp of another file.
        if (before) before.mapped().refused = entry->path == before.mapped().path ? entry->stamp : std::string();
        contents().models.erase(id);
        contents().models.insert(std::move(before));
    }
    return isRead;
}

bool ReferenceService_c::Load(int id) { return LoadReference(id); }

std::vector<std::string> GetMissingReferenceFiles() {
    std::vector<std::string> missing;
    for (const int id : Model_i::Get()->GetReferenceModels())
        if (const std::string& file = db().Get<db_reference_s>(id)->file; !file.empty() && !tool_exist_file(FindReferenceFile(file)))
            missing.push_back(file);
    return missing;
}

// ---- Files that others replace

std::vector<int> GetOutdatedReferences() {
    // Stamps are compared at the path that was really read, be it the file or its copy. A file
    // that gives no stamp now is not counted as replaced.
    std::vector<int> outdated;
    for (const auto& [id, entry] : contents().models)
        if (const std::string now = db().Find(id) ? FileStamp(entry.path) : ""; !now.empty() && now != entry.stamp) outdated.push_back(id);
    return outdated;
}

// exchange() marks the fault as told while it tests it, so its place behind the other two
// conditions matters. LoadReference marks it as well when its caller has asked for the reason.
std::vector<std::string> TakeFaultsOfReferences() {
    std::vector<std::string> faults;
    for (auto& [id, entry] : contents().models)
        if (!entry.content && db().Find(id) && !std::exchange(entry.isFaultTold, true) && tool_exist_file(entry.path))
            faults.push_back(entry.file + ": " + entry.fault);
    return faults;
}

std::vector<int> GetReplacedReferences() {
    std::vector<int> replaced = GetOutdatedReferences();
    std::erase_if(replaced, [](int id) {
        const Loaded_s& entry = contents().models.at(id);
        return entry.refused == FileStamp(entry.path);
    });
    return replaced;
}

static std::string versionBlock(int id) { return "reference version:" + db().Find(id)->guid.Text(); }

// Keeps the version of each file as it was read, for GetReferenceFilesChangedSinceSave to compare
// with later.
void storeReferenceVersions() {
    for (const auto& [id, entry] : contents().models) {
        // The stamp is compared with the space behind it, so that "12" does not match a kept "123
        // …". A version that is already kept is not worked out again.
        if (!entry.content || !db().Find(id) || db().Extra(versionBlock(id)).starts_with(entry.stamp + ' ')) continue;
        const std::string now = FileVersion(entry.path);
        // If the file has been replaced since it was read, its present version is not what the
        // model shows. Then the old stamp is kept, with "?" for the rest.
        db().SetExtra(versionBlock(id), now.starts_with(entry.stamp + ' ') ? now : entry.stamp + " ?");
    }
}

std::vector<std::string> GetReferenceFilesChangedSinceSave() {
    std::vector<std::string> changed;
    for (const int id : Model_i::Get()->GetReferenceModels()) {
        // Without a kept version there is nothing to compare with, and the file is not reported.
        // Files out of reach are left to GetMissingReferenceFiles.
        const std::string &file = db().Get<db_reference_s>(id)->file, saved = db().Extra(versionBlock(id));
        if (const std::string path = FindReferenceFile(file); !saved.empty() && tool_exist_file(path) && !IsSameVersion(saved, path))
            changed.push_back(file);
    }
    return changed;
}

// Deleted pieces of a comparison count as well: 10 pieces and 2 deleted ones give 12, and
// GetReferenceShape answers for 11 and 12.
int GetReferencePieceCount(int id) {
    const Loaded_s* entry = loaded(id);
    return entry && entry->content ? entry->content->GetCount() + static_cast<int>(entry->deleted.size()) : 0;
}

geoTransformation_t GetReferenceSystem(int id) {
    geoTransformation_t system;
    objects::FrameOf(id, system);
    return system;
}

int GetForeignObject(int id, int number) {
    const auto place = placeOf(id, number);
    return place ? place->foreign() : -1;
}

// Points stay in metres around the mesh's origin and are not scaled; the caller gets `scale` and
// `place` to bring them into the model.
std::optional<ReferenceShape_s> GetReferenceShape(int id, int number) {
    auto place = placeOf(id, number);
    // placeOf finds nothing for a deleted piece, so then the entry is looked up by the id itself.
    const Loaded_s* entry = loaded(place ? place->model : id);
    if (!entry) return std::nullopt;
    // With 10 pieces, number 11 gives 0, the first deleted one. Its place then points into the
    // other file, and all that follows reads from there.
    if (const int extra = entry->content ? number - entry->content->GetCount() - 1 : -1; extra >= 0 && extra < std::ssize(entry->deleted))
        place = {id, entry->deleted[extra] - entry->other->GetFirst() + 1, entry->other};
    if (!place) return std::nullopt;
    const Intakor::ReferenceFile& file = *place->file;
    const Intakor::Object_s& object = file.GetObject(place->foreign());
    if (object.mesh < 0) return std::nullopt;
    const Intakor::Mesh_s& mesh = file.GetMesh(object.mesh);
    ReferenceShape_s shape;
    shape.origin = mesh.origin;
    shape.points = mesh.points;
    shape.lines = mesh.lines;
    shape.lineWidth = mesh.lineWidth;
    shape.triangles.assign(mesh.triangles.begin(), mesh.triangles.end());
    shape.edges.assign(mesh.edges.begin(), mesh.edges.end());
    const Intakor::Colour_s colour = file.GetColour(object.colour);
    shape.colour = {colour.red, colour.green, colour.blue, colour.alpha, colour.twoSided || !mesh.closed};
    // The colour of the change replaces the file's own; a piece without a recorded change keeps
    // its colour.
    if (const auto change = entry->changes.find(object.guid); change != entry->changes.end()) shape.colour = changeColour(change->second);
    shape.scale = db().Get<db_reference_s>(place->model)->scale;
    geoMatrix4x3_t inFile = file.GetPlacement(place->foreign());
    // Only the translation is brought to scaled millimetres: at scale 1, 2.5 becomes 2500. The
    // rotation has no unit and stays as it is.
    inFile.t = inFile.t * (shape.scale * 1000);
    shape.place.toGlobal = geometry::After(systemOf(place->model), inFile);
    return shape;
}

// A whole model is asked for with number 0, which placeOf refuses, so its place is put together by
// hand. Deleted pieces of a comparison have no box here.
geometry::Extrema_c GetReferenceBox(int id, int number) {
    const auto* reference = db().Get<db_reference_s>(id);
    const bool isWhole = reference && reference->kind == 2 && !number;
    const auto place = isWhole ? std::optional(Place_s{id, 0, Model_i::Get()->GetContent(id)}) : placeOf(id, number);
    if (!place || !place->file) return {};
    geometry::Extrema_c box = isWhole ? place->file->GetBox() : place->file->GetObject(place->foreign()).box;
    // An empty box has no corners that could be scaled and moved, so it goes back as it is.
    if (box.IsEmpty()) return box;
    const double scale = db().Get<db_reference_s>(place->model)->scale * 1000;
    box.min = box.min * scale;
    box.max = box.max * scale;
    return geometry::TransformBox(systemOf(place->model), box);
}

// The piece must have a mesh. The hashes of its points are added up, so a file written with its
// points in another order gives the same sum.
static uint64_t digestOf(const Intakor::ReferenceFile& file, int foreign) {
    constexpr double steps = 10'000;  // in a metre
    const Intakor::Mesh_s& mesh = file.GetMesh(file.GetObject(foreign).mesh);
    const geoMatrix4x3_t& place = file.GetPlacement(foreign);
    uint64_t sum = 1;  // of the points, in any order
    for (const std::vector<float>* points : {&mesh.points, &mesh.lines})
        for (size_t i = 2; i < points->size(); i += 3) {
            // `i` is the last of three coordinates; a remainder of one or two numbers at the end
            // is left out.
            const Vector_c inMesh{(*points)[i - 2], (*points)[i - 1], (*points)[i]};
            const Vector_c p = geometry::TransformPoint(place, inMesh + mesh.origin);
            uint64_t hash = 1;
            for (const double value : {p.x, p.y, p.z}) {
                // Values are rounded to 0.1 mm. The offset moves the border away from round
                // values: 0.00005 m gives 0.5, and with 0.137 added it becomes 1 even if it comes
                // out as 0.49999, which alone would become 0.
                hash = (hash ^ static_cast<uint64_t>(std::llround(value * steps + 0.137))) * 0x9e3779b97f4a7c15u;
                hash ^= hash >> 29;
            }
            sum += hash;
        }
    return sum;
}

// Adds up the digests of the pieces whose boxes reach into `box`, which is given in `system`. The
// digests are made at the first call after a reading, as that goes through all points of the file.
uint64_t GetReferenceDigest(int id, const geoTransformation_t& system, const geometry::Extrema_c& box) {
    Loaded_s* entry = loaded(id);
    if (!entry || !entry->content) return 0;
    const Intakor::ReferenceFile& file = *entry->content;
    if (entry->digests.empty())
        for (int foreign = file.GetFirst(); foreign < file.GetFirst() + file.GetCount(); ++foreign)
            if (const Intakor::Object_s& object = file.GetObject(foreign); object.mesh >= 0)
                entry->digests.emplace_back(object.box, digestOf(file, foreign));
    const double scale = db().Get<db_reference_s>(id)->scale * 1000;
    const geoMatrix4x3_t toSystem = geometry::After(system.toLocal, systemOf(id));
    uint64_t sum = 1;
    for (const auto& [inFile, digest] : entry->digests) {
        geometry::Extrema_c piece = inFile;
        piece.min = piece.min * scale;
        piece.max = piece.max * scale;
        if (geometry::TransformBox(toSystem, piece).Overlaps(box)) sum += digest;
    }
    // 0 is kept for a file that can't be read. A file with nothing in the box gives 1, and so does
    // a sum that wraps round to 0.
    return std::max<uint64_t>(sum, 1);
}

int GetReferenceReadings() { return readings; }

// Climbs `level` steps up the file's tree and then gathers all pieces with a mesh below that
// object. Number 0 of a whole model gives one entry for all of it, without an entity name.
std::optional<ReferencePick_s> GetReferencePick(int id, int sub, int level, bool) {
    if (const auto* whole = db().Get<db_reference_s>(id); whole && whole->kind == 2 && !sub && GetReferencePieceCount(id))
        return ReferencePick_s{{{id, 0}}, GetReferenceBox(id), {}};
    const auto place = placeOf(id, sub);
    if (!place) return std::nullopt;
    const Intakor::ReferenceFile& file = *place->file;
    // Level 0 stays at the piece itself. The climb ends at the root: level 5 with two ancestors
    // gives the upper one.
    int top = place->foreign();
    while (level-- > 0 && file.GetObject(top).parent >= 0) top = file.GetObject(top).parent;
    ReferencePick_s pick;
    pick.entity = file.GetIfcEntityName(top);
    // Objects still to be visited; a list instead of recursion, so a deep tree does not burden the
    // call stack.
    std::vector<int> waiting{top};
    while (!waiting.empty()) {
        const int next = waiting.back(), number = next - file.GetFirst() + 1;
        waiting.pop_back();
        if (file.GetObject(next).mesh >= 0) {
            pick.pieces.emplace_back(place->model, number);
            pick.box.Add(GetReferenceBox(place->model, number));
        }
        waiting.insert(waiting.end(), file.GetChildren(next).begin(), file.GetChildren(next).end());
    }
    return pick;
}

// The choice is kept only after the comparison has worked, as four signs and the path, which
// compareAsBefore takes apart again.
bool ReferenceService_c::Compare(int id, const std::string& file, const bool option[4]) {
    Loaded_s* entry = loaded(id);
    if (!entry || !entry->content || !compare(*entry, file, option)) return false;
    std::string kept;
    for (const bool isOn : std::span(option, 4)) kept += isOn ? '1' : '0';
    keepComparison(id, kept + file);
    return true;
}

bool ModelReferences_i::SetComparison(int id, int mode, const std::string& file) {
    // The four options are all off, so the kept text begins with "0000".
    constexpr bool all[4]{};
    if (mode == 1) return ReferenceService_c().Compare(id, file, all);
    Loaded_s* entry = loaded(id);
    if (entry) {
        keepComparison(id, std::nullopt);
        entry->other = nullptr;
        entry->changes.clear();
        entry->deleted.clear();
    }
    return entry != nullptr;
}

std::string GetComparedFile(int id) {
    const Loaded_s* entry = loaded(id);
    return entry && entry->other ? entry->other->GetPath() : std::string();
}

// Objects with a mesh or with children are added, so groups without geometry come in too. A second
// run adds only what the model does not have yet.
int SubdivideReference(int id, const std::function<void(int count)>& progress) {
    const Loaded_s* entry = loaded(id);
    if (!entry || !entry->content) return 0;
    std::set<std::string> known;
    for (const int object : Model_i::Get()->GetReferenceObjects(id)) known.insert(db().Get<db_reference_s>(object)->externalGuid);
    // Holds the file for the whole loop, even if the cache drops its entry meanwhile.
    const auto file = entry->content;
    int added = 0;
    for (int foreign = file->GetFirst(); foreign < file->GetFirst() + file->GetCount(); ++foreign) {
        if (progress) progress(file->GetCount());
        db_reference_s piece;
        piece.kind = 3;
        piece.model = id;
        piece.externalGuid = textOf(file->GetObject(foreign).guid);
        const bool isGroup = !file->GetChildren(foreign).empty();
        // The GUID is entered last, only for objects that qualify; a GUID that comes twice in the
        // file gives one object.
        if ((isGroup || file->GetObject(foreign).mesh >= 0) && known.insert(piece.externalGuid).second) added += objects::Insert(piece) > 0;
    }
    return added;
}

std::string objects::ContentGuid(int id, int number) {
    const auto place = placeOf(id, number);
    return place ? textOf(place->file->GetObject(place->foreign()).guid) : std::string();
}

}  // namespace model
