/*
 * Writes the part files of a run, and its list, and sorts out what earlier runs have left in the
 * same folder. run collects the parts, stops when their numbering won't do, and has a Run_c
 * translate them and save the files in batches; after a run on selected parts it also looks at the
 * files of parts that were not asked for. What it finds goes into the sets below, which add up
 * over several runs. So NcResetWrittenList belongs before the first entry of the settings, and
 * NcTellWritten after the last one turns the sets into messages.
 */
#include "fabrication/nc/nc_run.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <iterator>
#include <map>
#include <set>
#include <unordered_set>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/refusals.h"
#include "base/tools/former_files.h"
#include "base/tools/progress.h"
#include "corpa/model/issued_marks.h"
#include "corpa/model/likeness.h"
#include "corpa/model/lot_files.h"
#include "corpa/model/marks.h"
#include "corpa/objects/other_materials.h"
#include "corpa/records/crud.h"
#include "corpa/store/modelled.h"
#include "corpa/store/store.h"
#include "dialogs/questions/questions.h"
#include "dialogs/questions/replacing.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/mis/mis_run.h"
#include "fabrication/nc/nc_hole_changes.h"
#include "fabrication/nc/nc_log.h"
#include "fabrication/nc/nc_names.h"
#include "fabrication/nc/nc_profile_names.h"
#include "fabrication/nc/nc_translate.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "model/operations/selected_objects.h"
#include "os/inside.h"
#include "plana/drawings.h"

namespace {

// Replaced at the start of each run. The Run_c in run refers to this copy, not to the record of
// the caller, so it must not change while that object is in use.
ncRunRecord_t current;
// Holds keys from keyOf, not plain entries. They outlast one run: when several entries of the
// settings run in turn, the first that takes a part writes it, and the later ones pass over it.
std::set<ncWrittenPart_t> written;
std::set<ncWrittenPart_t> unmade;    // no settings make a file of them
int faults = 0;                      // since the list was reset
std::string unsaved;                 // a file that can't be written
std::set<std::string> folders;       // with files of the workshop
std::set<std::string> lost;          // files there whose marks no longer exist
std::set<std::string> putAside;      // those of them that this program had written
std::set<std::string> outdated;      // put aside, too: their parts have changed, or other parts have their marks
std::set<std::string> noLongerMade;  // put aside, too: of parts that can't have a file any more
std::string asideFolder;
std::set<std::string> recounted;       // files of marks that nobody asked for: equal pieces have come, or have other marks now
std::set<std::string> changed;         // files that took the place of others, which may have gone to the workshop
std::set<std::string> countedAnew;     // of which only the quantity has changed, with both
std::set<std::string> sharp;           // of folded plates with bends that have no radius
std::set<std::string> mitred;          // marks of bars with such bends: they are welded of several pieces
std::set<std::string> added;           // to those of earlier runs
std::set<std::string> neededAgain;     // as an earlier lot has them: who cuts only what is new would miss them
std::set<std::string> gone;            // from the lots that they were made for
std::set<std::string> ofOtherLots;     // in the same folder: who sends all of it would have them made twice
std::set<std::string> displaced;       // files of other lots, which need another number of the same piece
std::map<std::string, bool> hadFiles;  // each folder, before the first entry of the settings wrote there
bool areFormersKept = false;           // of those that changed
bool areOthersCounted = false;         // equal pieces that were not selected
std::string reasonToNumber;

void noteFolder(const std::string& folder) {
    // Adding an empty name and taking the parent drops a separator at the end, so "nc", "nc/" and
    // "nc/." become one entry and the user doesn't read the same folder twice.
    folders.insert((std::filesystem::path(folder) / "").lexically_normal().parent_path().string());
}

// Keeps the last part of the path alone, for the messages. One name serves them all, so the folder
// noted last is the one they tell.
void noteFormerFolder(const std::string& folder) { asideFolder = std::filesystem::path(toolFormerFolder(folder)).filename().string(); }

// False means that the file stays where it was, either because NcIsOwnFile doesn't take it for one
// of ours or because the move failed. Callers note a file as put aside only on true, so that the
// messages don't tell of moves that didn't happen.
bool putFileAside(const std::string& folder, const std::string& file) {
    if (!NcIsOwnFile(tool_create_full_filename(folder, file)) || !toolMoveToFormer(folder, file)) return false;
    noteFormerFolder(folder);
    return true;
}

void clearOfOtherRevisions(const std::string& folder, const std::set<std::string>& files) {
    // For a folder outside the model an empty set is taken instead, so nothing is moved there.
    for (const std::string& file : toolIsInModel(folder) ? files : std::set<std::string>())
        if (tool_exist_file(tool_create_full_filename(folder, file)) && putFileAside(folder, file)) {
            NcLog("  %s is of another revision, and was put aside\n", file.c_str());
            putAside.insert(file);
        }
}

// Doesn't ask whether the folder is in the model, unlike clearOfOtherRevisions: run does so before
// it calls this and clearOfUnneeded.
void clearOfOutdated(const std::string& folder, const std::set<std::string>& files) {
    for (const std::string& file : files)
        if (putFileAside(folder, file)) {
            NcLog("  %s is no longer what its mark stands for, and was put aside\n", file.c_str());
            outdated.insert(file);
        }
}

void clearOfLostMarks(const std::string& folder, const std::set<std::string>& files) {
    for (const std::string& file : files) {
        const bool isAside = putFileAside(folder, file);
        NcLog("  %s belongs to a mark that no longer exists%s\n", file.c_str(), isAside ? ", and was put aside" : "");
        (isAside ? putAside : lost).insert(file);
    }
}

void clearOfUnneeded(const std::string& folder, const std::set<std::string>& files) {
    for (const std::string& file : files)
        if (putFileAside(folder, file)) {
            NcLog("  %s is no longer in its lot, and was put aside\n", file.c_str());
            gone.insert(file);
            // The message about files gone from a lot has no place for a folder, so this flag adds
            // the one that names where the former files are.
            areFormersKept = true;
        }
}

bool isSet(const char* option) { return optOptions_c::Get().GetBool(option); }

// The full entry, with more in it than may matter in this run. Entries are compared through keyOf,
// which blanks the rest.
ncWrittenPart_t entryOf(int part, ncFileNames_c& names) {
    drawings::Drawings_i& drawings = *drawings::Drawings_i::Get();
    return {drawings.GetPositionText(part, 2), NcNumberOf(part), drawings.GetPositionText(part, 1),
            models().GetMainPart(models().GetAssemblyOf(part)) == part, names.StampOf(part)};
}

// What makes two parts one file under this run's stamps
ncWrittenPart_t keyOf(ncWrittenPart_t entry, const ncRunRecord_t& record) {
    // Without stamps of assemblies, equal parts of two assemblies share one key and so one file.
    // With them a main part keeps its assembly, and a secondary part does so only with
    // QZ_SECONDARY_PART_HARDSTAMP. isMain then stays in the key, so a main part and a secondary
    // one get separate files even if all else agrees.
    const bool isStamped = NcStampsAssembly(record.hardStampMode) && (entry.isMain || isSet("QZ_SECONDARY_PART_HARDSTAMP"));
    if (!isStamped) entry.assembly.clear();
    if (!NcStampsAssembly(record.hardStampMode)) entry.isMain = false;
    return entry;
}

bool isForOthers(int part) { return models().IsInCastUnit(part) || model::objects::IsOfOtherMaterial(part); }

Ids_t partsOf(bool all) {
    Ids_t parts = all ? productmodel::Structural().ObjectIds(DB_PART) : mopGetSelectedContent();
    std::unordered_set<int> seen;
    // A selection can name a part twice, which would spoil counts, so the first of each id stays
    // and the order is kept. The predicate holds `seen` by reference, as the algorithm may copy it
    // and all copies need the same set.
    std::erase_if(parts,
                  [&](int id) { return models().dbGetObjectType(id) != DB_PART || (!all && !seen.insert(id).second) || isForOthers(id); });
    return parts;
}

// The one of its like that the drawing shows, else that by which lists tell how large they are
int pieceIdentification(int part, const ncWrittenPart_t& entry, const ncRunRecord_t& record, ncFileNames_c& names) {
    if (part <= 10 || isSet("QZ_CREATE_NC_BY_SELECTED_OBJECT")) return part;
    drawings::Drawings_i& drawings = *drawings::Drawings_i::Get();
    const auto shownBy = [&](int object) {
        const int drawing = drawings.GetDrawingOfObject(object);
        // 0 stands for no drawing. It isn't a DB_PART, so the next way to find a piece is tried.
        return drawing ? drawings.GetModelObjectOfDrawing(drawing) : 0;
    };
    int shown = shownBy(part);
    // A main part may be shown by the drawing of its assembly instead of one of its own.
    // PieceOfMark comes last, when neither drawing leads to a part.
    if (models().dbGetObjectType(shown) != DB_PART && entry.isMain) shown = models().GetMainPart(shownBy(models().GetAssemblyOf(part)));
    if (models().dbGetObjectType(shown) != DB_PART) shown = model::PieceOfMark(part);
    if (shown == part) return part;
    // Another piece may stand in only if its key is the same. Otherwise the file could carry the
    // stamp of an assembly to which the part asked for doesn't belong.
    return keyOf(entryOf(shown, names), record) == keyOf(entry, record) ? shown : part;
}

// Its shape lies in what it names and in what names it: its points, cuts and bolts.
bool hasChangedSince(int id, int64_t time, int depth) {
    const model::store::Object_s* row = model::store::Db().Find(id);
    if (!row || !model::store::IsModelled(row->type)) return false;  // drawings name all that they show
    // The same time counts as changed, since it leaves open which came first. A needless check
    // costs time, while a missed change would leave a wrong file in place.
    if (row->modified >= time) return true;
    // Each step lowers depth, and at 0 no references are read, so the search ends even where
    // objects name each other.
    const std::vector<int32_t> named = depth ? model::store::ReferencesOf(*row->record) : std::vector<int32_t>();
    return std::ranges::any_of(named, [&](int other) { return hasChangedSince(other, time, depth - 1); });
}

bool hasOtherSizes(int part, const ncPartFile_t& file) {  // as one that another user has made under this mark, maybe earlier
    const auto has = [&](const char* property, double expected) {
        // A property that can't be read counts as a different size, which leads to the full
        // comparison. The limit is 0.1: a file with 1000 agrees with a part of 1000.05, but not
        // with one of 1000.2.
        double value = 0;
        return drawings::Drawings_i::Get()->GetReportProperty(property, part, value) && std::abs(value - expected) < 0.1;
    };
    // The height in the file of a plate may be either WIDTH or HEIGHT of the part, so one match is
    // enough. Other kinds aren't tested for it.
    const bool hasWidth = file.Kind() != 'B' || has("WIDTH", file.height) || has("HEIGHT", file.height);
    return !NcProfileText(part).starts_with(file.profile) || !has("LENGTH", file.length) || !hasWidth;
}

// Only then is it worth the time to make its file anew.
bool mayDiffer(int part, const std::string& path, const ncPartFile_t& file) {
    const int64_t time = tool_get_file_modification_time(path);
    // The part is followed one step down and whatever refers to it two steps, so a moved point of
    // a cut is found through the cut. The sizes come first as the cheaper question.
    return hasOtherSizes(part, file) || hasChangedSince(part, time, 1) ||
           std::ranges::any_of(model::store::Db().Referrers(part), [time](int user) { return hasChangedSince(user, time, 2); });
}

bool hadOwnFiles(const std::string& folder) {
    // The answer is kept from the first question, which Run_c asks when it is built. Asked again
    // after the first entry has written, the folder would hold files of this very run, and the
    // second entry would call its own files news.
    if (const auto known = hadFiles.find(folder); known != hadFiles.end()) return known->second;
    std::error_code ignored;
    // With the error code, a folder that doesn't exist gives an iterator at its end, so the answer
    // is false and nothing is thrown.
    const std::filesystem::directory_iterator files(folder, ignored);
    return hadFiles[folder] = std::any_of(begin(files), end(files), [](const auto& file) { return NcIsOwnFile(file.path().string()); });
}

std::set<std::string> settingsThatWriteTo(const std::string& folder, const std::string& current) {
    // The current name goes in without a check, as its run may write to another folder than its
    // saved settings say: NcCreateFilesFromApi can replace that folder.
    std::set<std::string> found{current};
    for (const std::string& name : NcListFileSettings())
        if (ncFileSettings_t entry; NcReadFileSettings(name, entry) && NcFolderOf(NcRunOf(entry, 0)) == folder) found.insert(name);
    return found;
}

std::string markingOf(const ncBlock_t& block, const ncBlockLine_t& line) {  // a stamp, scribing or pop mark; empty: it is cut or drilled
    const bool isMark = block.code == "BO" ? line.yMark == 'm' : block.code == "SI" || block.code == "PU" || block.code == "KO";
    return isMark ? block.code : std::string();
}

// How many there are, and of which phase or drawing, doesn't make a piece wrong; nor do marks of a kind that the other file has none of:
// the settings for those differ from run to run.
std::string shapeIn(ncPartFile_t file, const ncPartFile_t& other) {
    for (std::string* text : {&file.order, &file.phase, &file.drawing}) *text = "";
    for (std::string& text : file.texts) text = "";
    file.quantity = 0;
    // The empty text is what markingOf gives for cuts and holes, so these are compared in any
    // case. If this file has KO lines and the other has none, the KO lines go, and so does the
    // block that they leave empty. Two files are therefore compared by calling this both ways
    // round.
    std::set<std::string> known{""};
    for (const ncBlock_t& block : other.blocks)
        for (const ncBlockLine_t& line : block.lines) known.insert(markingOf(block, line));
    for (ncBlock_t& block : file.blocks)
        std::erase_if(block.lines, [&](const ncBlockLine_t& line) { return !known.contains(markingOf(block, line)); });
    std::erase_if(file.blocks, [](const ncBlock_t& block) { return block.lines.empty(); });
    return NcFormatPartFile(file);
}

// With the lengths of the other file, where they differ by less than the tolerance of the numbering: so it is the same piece. And with the
// edges from which it counts, as these change places when a part is mirrored in the model.
ncPartFile_t withLengthsOf(const ncPartFile_t& other, ncPartFile_t file) {
    // With a tolerance of 0.5, lengths that differ by less than 0.49 are taken: 1000.30 becomes
    // 1000.00 if the other file says so, while 1000.50 stays and shows up as another piece.
    const auto take = [tolerance = model::ToleranceOfNumbering()](double& length, double its) {
        if (std::abs(length - its) < tolerance - 0.01) length = its;  // files have two decimals
    };
    take(file.length, other.length);
    take(file.grossLength, other.grossLength);
    if (file.Kind() == 'B') {  // a plate: as wide as it was cut
        const double width = file.height;
        take(file.height, other.height);
        // Weight and surface go with the width: left as they were, they would make two files
        // differ whose sizes now agree. A plate that keeps its own width keeps its own values too.
        if (file.height != width) {
            file.weight = other.weight;
            file.surface = other.surface;
        }
    }
    for (size_t i = 0; i < std::min(file.blocks.size(), other.blocks.size()); ++i) {
        std::vector<ncBlockLine_t>& lines = file.blocks[i].lines;
        const std::vector<ncBlockLine_t>& its = other.blocks[i].lines;
        // Lines are paired by their place, which means something only if both blocks have the same
        // number of them. Other blocks stay as they are and then differ in the comparison.
        for (size_t k = 0; k < lines.size() && lines.size() == its.size(); ++k) {
            take(lines[k].x, its[k].x);
            take(lines[k].y, its[k].y);
            lines[k].xMark = its[k].xMark;
        }
    }
    return file;
}

std::string countOf(int now, int before) { return std::to_string(now) + " instead of " + std::to_string(before); }

// Lots that share a piece write its file in turn, each with its own phase and quantity: that makes it no other piece.
model::LotFile_s pieceIn(const std::string& bytes) {
    ncPartFile_t file;
    // Text that can't be read as a part file is the piece itself, byte for byte.
    if (!NcParsePartFile(bytes, file)) return {bytes};
    // The quantity leaves the text and goes beside it, with 0 in its place, so two files of 4 and
    // 6 equal pieces have the same piece and differ in the number alone.
    const int quantity = std::exchange(file.quantity, 0);
    file.phase.clear();
    return {NcFormatPartFile(file), quantity};
}

bool hasSharpBend(int part) {  // a press needs less for it than both legs are long
    const std::vector<db_corner_s> line = models().IsPolybeam(part) ? models().GetContour(part) : std::vector<db_corner_s>();
    // The end points are no bends. Written as i + 1 < size, the test also holds for an empty line,
    // where size - 1 would wrap around to a huge number.
    for (size_t i = 1; i + 1 < line.size(); ++i) {
        constexpr double straight = 0.01;
        const Vector_c in = geometry::Normalised(line[i].p - line[i - 1].p), out = geometry::Normalised(line[i + 1].p - line[i].p);
        // The cross product of two directions of length 1 is as long as the sine of the angle
        // between them. A corner of 90 degrees gives 1; one of 0.5 degrees gives about 0.0087 and
        // counts as straight.
        if (line[i].chamfer == 0 && geometry::Length(geometry::Cross(in, out)) > straight) return true;
    }
    return false;
}

// The first of the model, or that of the file while it has some of its own
std::string phaseOfMark(int part, const std::string& inFile) {
    std::set<int> phases;
    for (const int id : NcAlike(part))
        if (models().dbGetObjectType(id) == DB_PART) phases.insert(models().GetPhaseOfObject(id));
    const auto number = tools::ReadNumber(inFile);
    // The set is sorted, so its first phase is the lowest. With equal parts in phases 3 and 5, a
    // file of phase 2 gets 3, while one of phase 5 keeps it. Text that is no number stays, too.
    return phases.empty() || !number || phases.contains(int(*number)) ? inFile : std::to_string(*phases.begin());
}

// The work for one entry of the settings. Write comes first, since what it has made tells the
// later checks which names to leave alone. OutdatedFiles fills `unneeded` and `standing`, so
// UnneededFiles and CorrectQuantities have nothing to go by before it. IsFileRight can be asked
// without any of these. The record and the parts are held by reference and must outlive the
// object.
class Run_c {
public:
    // With `shared` the texts of all parts go in there, just as they are.
    Run_c(const ncRunRecord_t& record, const Ids_t& parts, bool all, std::string* shared)
        : record(record), parts(parts), all(all), shared(shared), names(record) {
        if (isSet("QZ_DSTV_NUMBER_OF_PARTS_BY_SELECTION"))
            lots.emplace(record.settingsName, settingsThatWriteTo(NcFolderOf(record), record.settingsName));
        // A run on all parts still notes its files for the lots, but its news are told against the
        // files in the folder and not against one lot.
        isOfLot = lots && !all;
        if (!record.classificationFile.empty()) {
            hasSettings = true;
            // If the file can't be read, each part counts as not passed and nothing is translated.
            // That differs from an entry that names no such file: its parts are translated without
            // a classification.
            isReadable = NcReadClassificationFile(record.classificationFile, settings);
        }
    }

    int Write(Progress_c& progress) {  // until the user cancels: files that are written stay
        // Parts are left off at a cancel or a refusal, but save still runs for those that wait, as
        // a batch is rarely full at the end. The lots and the notes on files come after it because
        // they need to know what was really saved.
        for (size_t i = 0; i < parts.size() && progress.Next() && !replacing.IsRefused(); ++i) writePart(parts[i]);
        save();
        if (lots) lots->Store();
        model::NoteNcFilesOf(inFiles);
        return count;
    }
    const std::set<std::string>& OtherRevisions() const { return otherRevisions; }  // files of what was written

    std::set<std::string> OutdatedFiles() {  // of parts that were not asked for, and that would get other files now
        // Both sets hold file names, and the first part that gives a name decides on it. Starting
        // with those just made keeps this run's own files from being judged.
        std::set<std::string> right = made, found;
        const bool areCalledByMarks = !record.hardStampMode && !record.includeRevision;
        // When names come from marks alone, one part of each kind is enough. With stamps or
        // revisions in play, equal parts can have different files, so the whole model is gone
        // through.
        Ids_t ids = areCalledByMarks ? NcDifferentParts() : partsOf(true);
        std::erase_if(ids, isForOthers);
        // Numbered parts go first, so that a name which an unnumbered part would also get is
        // judged by a part whose mark holds.
        std::ranges::stable_partition(ids, [](int id) { return models().IsNumbered(id); });
        for (const int id : ids) {
            const std::string name = names.NameOf(id);
            if (!right.contains(name) && !found.contains(name)) (isRight(id, name) ? right : found).insert(name);
        }
        return found;
    }
    const std::set<std::string>& UnneededFiles() const { return unneeded; }  // right, but their lots have none of them any more

    // Starts from the files noted for the lots of the selected parts, then drops those made now
    // and those that some part of these lots in the model would still get. What is left has no
    // part any more. The notes are stored once more, because Write stored them before these
    // entries were marked as gone.
    void TellOfLots() {
        if (!isOfLot) return;
        std::set<model::Lot_t> its;
        for (const int id : parts) its.insert(model::LotOf(id));
        std::set<std::string> left = lots->Of(its);
        std::erase_if(left, [this](const std::string& name) { return made.contains(name); });
        // Going through the whole model takes time, so it is done only if some names are left to
        // explain.
        for (const int id : left.empty() ? Ids_t() : partsOf(true))
            if (its.contains(model::LotOf(id))) left.erase(names.NameOf(id));
        for (const std::string& name : left) {
            NcLog("  %s is no longer in this lot\n", name.c_str());
            lots->NoteGone(name, its);
            gone.insert(name);
        }
        lots->Store();
        noteFilesOfOtherLots(its);
    }
    std::set<std::string> FilesOfLostMarks() {
        std::set<std::string> found;
        for (const auto& [name, ids] : NcFilesOfOtherMarks(record, NcFolderOf(record))) {
            ncPartFile_t file;
            const bool isReadable =
                NcParsePartFile(tools::LoadFile(tool_create_full_filename(NcFolderOf(record), name)).value_or(""), file);
            // A file is lost if each part listed for it would get something else now. With no part
            // listed that holds at once; with parts listed, a file that can't be read stays, as
            // nothing shows that it is wrong.
            if (std::ranges::all_of(ids, [&](int id) { return isReadable && isOtherNow(id, name, file); })) found.insert(name);
        }
        return found;
    }
    void CorrectQuantities() {  // in the files that OutdatedFiles has found right otherwise
        const Ids_t all = partsOf(true);
        for (const auto& [name, id] : standing) correctQuantity(id, name, all);
    }
    std::optional<bool> IsFileRight(int id) {
        const std::string name = names.NameOf(id), path = tool_create_full_filename(NcFolderOf(record), name);
        ncPartFile_t file;
        // Nothing is returned where no judgement is possible: the settings can't be read, no file
        // of ours lies there, or it can't be read. The caller can tell that from a wrong file.
        if (!isReadable || !NcIsOwnFile(path) || !NcParsePartFile(tools::LoadFile(path).value_or(""), file)) return {};
        return !isOtherNow(id, name, file);
    }
    bool IsRefused() const { return replacing.IsRefused(); }  // the folder has files of another job, which stay

private:
    bool isRight(int id, const std::string& name) {  // the file there
        const std::string path = tool_create_full_filename(NcFolderOf(record), name);
        // True here means that there is nothing to put aside, as for a file that is missing or not
        // ours.
        if (!tool_exist_file(path) || !NcIsOwnFile(path)) return true;
        if (written.contains(keyOf(entryOf(id, names), record))) return true;  // just now, maybe by other settings
        standing.insert_or_assign(name, id);
        ncPartFile_t file;
        if (!NcParsePartFile(tools::LoadFile(path).value_or(""), file)) return true;
        // mayDiffer is the quick question. Only if it says yes are both passes run again to
        // compare the shapes.
        const bool isStillRight = !mayDiffer(id, path, file) || !isOtherNow(id, name, file);
        const model::LastLots_s last = lots ? lots->LotsOfLast(name) : model::LastLots_s();
        // The shape is right, but no equal part is left in the phase of the file, or its last lots
        // have no such piece. The file goes to `unneeded` and leaves `standing`, so that its
        // quantity isn't corrected as well. The answer stays true, which keeps it out of the
        // outdated ones.
        if (isStillRight && lots && (phaseOfMark(id, file.phase) != file.phase || (!last.lots.empty() && !quantityIn(last, id, name)))) {
            unneeded.insert(name);
            standing.erase(name);
        }
        return isStillRight;
    }
    void noteFilesOfOtherLots(const std::set<model::Lot_t>& its) {
        const std::string folder = NcFolderOf(record);
        std::error_code ignored;
        for (const auto& entry : std::filesystem::directory_iterator(folder, ignored)) {
            const std::string name = entry.path().filename().string();
            if (made.contains(name) || !NcIsOwnFile(entry.path().string())) continue;
            const std::set<model::Lot_t> owners = lots->LotsOfLast(name).lots;
            // A file without noted owners is passed over, since nothing tells whose it is. One
            // shared lot is enough to count as belonging here.
            if (owners.empty() || std::ranges::any_of(owners, [&](const model::Lot_t& lot) { return its.contains(lot); })) continue;
            NcLog("  %s is of another lot\n", name.c_str());
            ofOtherLots.insert(name);
        }
    }
    // Runs both passes for comparison and leaves the result in `next`; nothing is saved. A first
    // pass without a text gives NC_FAILED, and settings that can't be read give NC_NOT_PASSED,
    // which isOtherNow treats differently.
    ncTranslation_e makeAnew(int id, const std::string& name, tools::NewFile_s& next) {
        const NcUnlogged_c unlogged;
        const int shown = pieceIdentification(id, entryOf(id, names), record, names);
        const std::optional<ncPartText_t> text = NcWritePartFile(shown, {record, name, NcPositionText(record, shown), parts, all});
        if (!text) return NC_FAILED;
        return isReadable ? NcTranslateFile(*text, record, hasSettings ? &settings : nullptr, next) : NC_NOT_PASSED;
    }
    bool isOtherNow(int id, const std::string& name, const ncPartFile_t& file) {
        tools::NewFile_s next;
        ncPartFile_t now;
        // A part that can't be made any more no longer backs its file, so the file counts as
        // other. If the settings just don't take the part, another entry may have made the file,
        // and it isn't held to be wrong.
        if (const ncTranslation_e made = makeAnew(id, name, next); made != NC_TRANSLATED) return made == NC_FAILED;
        keepAsItLay(pieceIdentification(id, entryOf(id, names), record, names), name, next);
        // The lengths of the file are taken over first, so differences below the tolerance of the
        // numbering don't count. Then the shapes are compared both ways, each without the marks
        // that the other lacks.
        return NcParsePartFile(next.bytes, now) && shapeIn(withLengthsOf(file, now), file) != shapeIn(file, now);
    }
    int quantityIn(const model::LastLots_s& last, int id, const std::string& name) {
        Ids_t its = NcAlike(id);
        std::erase_if(its, [&](int equal) { return !last.lots.contains(model::LotOf(equal)); });
        const int quantity = NcPartQuantity(id, {record, name, NcPositionText(record, id), its, false});
        // `most` is the number noted when a file was made for only some pieces of its lots; 0 sets
        // no limit. With 5 equal pieces there now and a limit of 3 the result is 3, and with 2
        // left it is 2.
        return last.most ? std::min(quantity, last.most) : quantity;
    }
    void correctQuantity(int id, const std::string& name, const Ids_t& ofModel) {
        const std::string folder = NcFolderOf(record);
        std::string text = tools::LoadFile(tool_create_full_filename(folder, name)).value_or("");
        // `digits` looks into `text`, so `text` must not change before the number has been
        // replaced.
        const std::string_view digits = NcQuantityIn(text);
        const int before = int(tools::ReadNumber(std::string(digits)).value_or(0));
        const model::LastLots_s last = lots ? lots->LotsOfLast(name) : model::LastLots_s();
        const int now =
            last.lots.empty() ? NcPartQuantity(id, {record, name, NcPositionText(record, id), ofModel, true}) : quantityIn(last, id, name);
        // Lots are kept but none is noted for this file, so its number may be that of a selection.
        // It is then only lowered: 5 becomes 3 if the model has 3, but 3 stays if the model has 5.
        const bool maySayLess = lots && last.lots.empty();
        tools::NewFile_s ignored;
        if (digits.empty() || before == now || (maySayLess && before < now) || makeAnew(id, name, ignored) != NC_TRANSLATED) return;

        const std::string change = name + ": " + countOf(now, before);
        const bool isKept = toolKeepFormer(folder, name, text);
        // The place of the number is the distance between the two addresses. After this the view
        // is no longer valid, which is why `before` and the text of the change were made earlier.
        text.replace(digits.data() - text.data(), digits.size(), std::to_string(now));
        // The phase is renewed only if reading and formatting gives back the same bytes. Otherwise
        // the formatting would change more of the file than its phase.
        if (ncPartFile_t file; NcParsePartFile(text, file) && NcFormatPartFile(file) == text) {
            file.phase = phaseOfMark(id, file.phase);
            text = NcFormatPartFile(file);
        }
        if (!tools::SaveFile(tool_create_full_filename(folder, name), text)) return NcLogFault(name + " still has an old quantity\n");
        if (lots) lots->Recount(name, now);
        NcLog("  %s, as in the model\n", change.c_str());
        recounted.insert(change);
        areFormersKept |= isKept;
        if (isKept) noteFormerFolder(folder);
    }

    Ids_t piecesOfFile(int shown) {  // that were asked for
        const bool isStamped = record.hardStampMode != NC_STAMP_NONE;
        const ncWrittenPart_t key = keyOf(entryOf(shown, names), record);
        Ids_t pieces = NcAlike(shown);
        std::erase_if(pieces,
                      [&](int id) { return (!all && !asked.contains(id)) || (isStamped && keyOf(entryOf(id, names), record) != key); });
        return pieces;
    }

    // Equal pieces may stand in several phases. Of those that were asked for it is the first phase, whichever piece has the drawing.
    int pieceOfPhase(int shown) {
        int told = 0, first = 0;
        for (const int id : piecesOfFile(shown)) {
            const int phase = models().GetPhaseOfObject(id);
            // The lowest phase wins, and among equals the shown piece. With phases 3, 1 and 1, the
            // last being the shown one, the second replaces the first and the third replaces the
            // second. 0 comes back if none of them was asked for.
            if (told && (phase > first || (phase == first && id != shown))) continue;
            told = id;
            first = phase;
        }
        return told;
    }

    // Equal parts may lie turned over, and another one may stand for them now. Who has cut the piece finds its file as it was.
    void keepAsItLay(int id, const std::string& name, tools::NewFile_s& file) {
        const auto before = tools::LoadFile(tool_create_full_filename(NcFolderOf(record), file.name));
        ncPartFile_t there;
        // There is nothing to match if no file lies there, if it is the same already, or if it
        // can't be read.
        if (!before || *before == file.bytes || !NcParsePartFile(*before, there)) return;
        const auto takesLengths = [&](tools::NewFile_s& made) {  // those that were issued, if it lies as that piece does
            ncPartFile_t now;
            if (!NcParsePartFile(made.bytes, now)) return false;
            const ncPartFile_t issued = withLengthsOf(there, now);
            if (shapeIn(issued, there) != shapeIn(there, issued)) return false;
            // The lengths that were issued go in only if formatting gives back the very bytes of
            // the new file, so that nothing else in it changes. The shapes agree in either case,
            // so the answer is true.
            if (NcFormatPartFile(now) == made.bytes) made.bytes = NcFormatPartFile(issued);
            return true;
        };
        if (takesLengths(file)) return;
        const NcUnlogged_c unlogged;
        const auto takes = [&](int equal, ncTurn_e turn) {
            const auto text = NcWritePartFile(equal, {record, name, NcPositionText(record, id), parts, all, pieceOfPhase(id)}, turn);
            tools::NewFile_s other;
            if (!text || NcTranslateFile(*text, record, hasSettings ? &settings : nullptr, other) != NC_TRANSLATED || !takesLengths(other))
                return false;
            file.bytes = other.bytes;
            return true;
        };
        for (const ncTurn_e turn : {NC_TURNED_ABOUT_X, NC_TURNED_ABOUT_Y, NC_TURNED_ABOUT_Z})
            if (takes(id, turn)) return;
        constexpr int most = 16;
        const ncWrittenPart_t key = keyOf(entryOf(id, names), record);
        int tried = 0;
        for (const int equal : NcAlike(id)) {
            if (equal == id || keyOf(entryOf(equal, names), record) != key) continue;
            // Each try costs both passes, so it ends after 16 equal parts with the same key; parts
            // with another key don't count towards that.
            if (++tried > most || takes(equal, NC_AS_IT_LIES)) return;
        }
    }

    void writePart(int id) {
        ncWrittenPart_t entry = entryOf(id, names), plain = entry;
        plain.stamp.clear();  // another entry of the settings may have written it without
        const auto isIn = [&](const std::set<ncWrittenPart_t>& some) {
            return some.contains(keyOf(plain, record)) || some.contains(keyOf(entry, record));
        };
        // What these settings have turned down is not tried again for an equal part. `notPassed`
        // belongs to this object, unlike `written`, so the next entry starts without it.
        if (isIn(written) || notPassed.contains(keyOf(entry, record))) return;
        // A key that is known to be unmade goes through leaveOut again, because another entry may
        // have its own folder with a former file of the same name.
        if (isIn(unmade) || !NcPartIsWritable(id)) return leaveOut(entry, names.NameOf(id));
        // From here on the piece shown by the drawing stands for the part that was asked for, and
        // its entry has to match the new id.
        if (const int shown = pieceIdentification(id, entry, record, names); shown != id) {
            id = shown;
            entry = entryOf(id, names);
        }
        const std::string name = names.NameOf(id);
        // Asked only after the change of the piece, since it is the shown one whose bends would go
        // into the file. Plates with such bends are made, and noted in `sharp` further down.
        if (models().IsPolybeam(id) && !NcProfileRecord(id).IsPlate() && hasSharpBend(id)) return leaveOutMitred(entry, name);
        NcLog("  %s  Part: %s => %s", models().GetIdentificationText(id).c_str(), entry.position.c_str(), name.c_str());
        const std::optional<ncPartText_t> text =
            NcWritePartFile(id, {record, name, NcPositionText(record, id), parts, all, pieceOfPhase(id)});
        if (!text) {
            NcLogFault("Part creation failed\n");
            return leaveOut(entry, name);
        }
        // In a shared list the text of the first pass goes in as it is. There is no second pass
        // and no file, so nothing is compared, replaced or saved.
        if (shared) {
            *shared += text->text;
            ++count;
            written.insert(keyOf(entry, record));
            inFiles.push_back(id);
            return NcLog("\n");
        }
        tools::NewFile_s file;
        const ncTranslation_e result = isReadable ? NcTranslateFile(*text, record, hasSettings ? &settings : nullptr, file) : NC_NOT_PASSED;
        if (result == NC_TRANSLATED) {
            keepAsItLay(id, name, file);
            // Noted before the file is saved, so that equal parts later in the same batch are
            // passed over. save takes the key back if the file can't be written.
            written.insert(keyOf(entry, record));
            std::ranges::copy(names.NamesOfOtherRevisions(id), std::inserter(otherRevisions, otherRevisions.end()));
            noteOthersCounted(id);
            made.insert(file.name);
            if (models().IsPolybeam(id) && NcProfileRecord(id).IsPlate() && hasSharpBend(id)) {
                NcLog(", with bends that have no radius: its blank is too long");
                sharp.insert(file.name);
            }
            files.push_back(std::move(file));
            entries.push_back(std::move(entry));
            shown.push_back(id);
        }
        if (result == NC_NOT_PASSED) {
            notPassed.insert(keyOf(entry, record));
            NcLog(", NC Settings not passed: %s", record.settingsName.c_str());
        }
        NcLog("\n");
        if (files.size() >= atOnce) save();
    }

    void leaveOutMitred(const ncWrittenPart_t& entry, const std::string& name) {  // no machine makes it of one bar
        NcLog("  Part: %s is mitred at its sharp corners, so it has no file\n", entry.position.c_str());
        mitred.insert(entry.position);
        leaveOut(entry, name);
    }

    void leaveOut(const ncWrittenPart_t& entry, const std::string& name) {  // with its like, which would fail in the same way
        // Keeps equal parts, in this entry and the later ones, from failing once more with the
        // same message.
        unmade.insert(keyOf(entry, record));
        const std::string folder = NcFolderOf(record);
        // An old file of this name would pass for a good one, so it is put aside, unless this run
        // has just made it or the folder isn't in the model.
        if (shared || made.contains(name) || !toolIsInModel(folder) || !putFileAside(folder, name)) return;
        NcLog("  the former %s was put aside\n", name.c_str());
        noLongerMade.insert(name);
    }

    void noteOthersCounted(int id) {
        if (all || areOthersCounted || isSet("QZ_DSTV_NUMBER_OF_PARTS_BY_SELECTION")) return;
        // One piece outside the selection is enough for the message, so nothing more is looked up
        // once it is found.
        areOthersCounted = !std::ranges::all_of(NcAlike(id), [this](int equal) { return asked.contains(equal); });
    }

    void save() {
        if (files.empty()) return;
        const std::string folder = NcFolderOf(record);
        const auto mayWrite = [&](const tools::NewFile_s& file) {
            return replacing.MayWrite(tool_create_full_filename(folder, file.name));
        };
        // One refusal drops the whole batch. The keys leave `written`, since nothing was saved for
        // them and another entry may still write these parts.
        if (!std::ranges::all_of(files, mayWrite)) {
            for (const ncWrittenPart_t& entry : entries) written.erase(keyOf(entry, record));
            forgetFiles();
            return;
        }
        if (!tool_exist_directory(folder)) tool_mkdir(folder);
        std::vector<tools::NewFile_s> toWrite;  // others keep their date, by which the workshop finds what is new
        std::vector<size_t> places;
        for (size_t i = 0; i < files.size(); ++i) {
            const std::string path = tool_create_full_filename(folder, files[i].name);
            const auto before = tools::LoadFile(path);
            // Has to come before saving: it compares with the notes on the lots and keeps the
            // former file, and both are overwritten afterwards.
            tellNews(folder, files[i], shown[i], before);
            std::error_code ignored;
            if (before && !std::filesystem::exists(path, ignored)) tool_rename_file(path, path);  // the capitals of its mark have changed
            if (before && *before == files[i].bytes) continue;
            toWrite.push_back(files[i]);
            // `toWrite` leaves out unchanged files, so its indexes need a way back. If the second
            // of three files is unchanged, `places` holds 0 and 2, and a failure at 1 means file
            // 2.
            places.push_back(i);
        }
        // Unchanged files count as well, since they are there and right. Those that fail are taken
        // off again below.
        count += int(files.size());
        for (const size_t which : tools::SaveFiles(folder, toWrite)) {
            const size_t i = places[which];
            --count;
            // The 0 marks a file that was not saved, so that it goes neither into the notes of the
            // lots nor into `inFiles`.
            shown[i] = 0;
            written.erase(keyOf(entries[i], record));
            unsaved = tool_create_full_filename(folder, files[i].name);
            NcLogFault(unsaved + " can't be written\n");
        }
        for (size_t i = 0; i < files.size(); ++i)
            if (lots && shown[i]) noteForLots(shown[i], files[i]);
        std::ranges::copy_if(shown, std::back_inserter(inFiles), [](int id) { return id != 0; });
        forgetFiles();
    }
    void forgetFiles() {
        files.clear();
        entries.clear();
        shown.clear();
    }

    std::set<model::Lot_t> lotsOf(int part) {  // that get its file now
        std::set<model::Lot_t> its;
        for (const int id : piecesOfFile(part)) its.insert(model::LotOf(id));
        return its;
    }

    void noteForLots(int part, const tools::NewFile_s& file) {
        const std::set<model::Lot_t> its = lotsOf(part);
        const model::LotFile_s piece = pieceIn(file.bytes);
        // If the file has all pieces of its lots, 0 is noted, and pieces that come later are
        // counted in. If a lot has 5 and the file says 3, 3 is noted, and quantityIn won't go
        // above it.
        const bool isAll = piece.quantity >= quantityIn({its}, part, file.name);
        lots->Note(file.name, {its, isAll ? 0 : piece.quantity}, piece);
    }

    // Held against what this lot has had last; without lots, against what lies there
    void tellNews(const std::string& folder, const tools::NewFile_s& file, int part, const std::optional<std::string>& before) {
        const std::string& name = file.name;
        const model::LotFile_s now = pieceIn(file.bytes), there = pieceIn(before.value_or(""));
        const bool isOther = before && there.piece != now.piece, isRecounted = before && there.quantity != now.quantity;
        // The first that applies wins: a file whose piece and quantity both differ is told as
        // another piece.
        model::LotNews_e news = !before       ? model::NEW_IN_THE_LOT
                                : isOther     ? model::OTHER_PIECE
                                : isRecounted ? model::OTHER_QUANTITY
                                              : model::AS_THE_LOT_HAD_IT;
        int quantityBefore = there.quantity;
        bool isOfOthers = false;
        if (isOfLot) {
            const std::set<model::Lot_t> its = lotsOf(part), last = lots->LotsOfLast(name).lots;
            // The same piece with another number lies there, but none of its noted lots is among
            // those of this file. Writing it takes that number away from the others, so it is told
            // apart in `displaced`.
            isOfOthers = isRecounted && !isOther && std::ranges::none_of(last, [&](const model::Lot_t& lot) { return its.contains(lot); });
            news = lots->NewsOf(name, its, now, before ? &there : nullptr);
            quantityBefore = lots->QuantityBefore(name, its);
        }
        const bool isOwn = toolIsInModel(folder) && NcIsOwnFile(tool_create_full_filename(folder, name));
        // Both kinds of change need a former file, so `before` has a value when it is read here. A
        // file that isn't ours, or lies outside the model, isn't kept.
        const bool isKept = (isOther || isRecounted) && isOwn && toolKeepFormer(folder, name, *before);
        tell(news, name, now.quantity, quantityBefore);
        if (isOfOthers) displaced.insert(name + ": " + countOf(now.quantity, there.quantity));
        if (!isKept) return;
        NcLog("  the former %s was put aside\n", name.c_str());
        noteFormerFolder(folder);
        areFormersKept |= news == model::OTHER_PIECE || news == model::OTHER_QUANTITY || isOfOthers;
    }

    void tell(model::LotNews_e news, const std::string& name, int quantity, int before) const {
        const std::string recount = countOf(quantity, before);
        const auto note = [&name](const std::string& what, std::set<std::string>& files, const std::string& file) {
            NcLog("  %s is %s\n", name.c_str(), what.c_str());
            files.insert(file);
        };
        switch (news) {
            case model::AS_THE_LOT_HAD_IT: return;
            case model::NEW_IN_THE_LOT:
                // In a folder that had no files of ours before, each file would be new, and
                // telling so would be no news.
                if (isLaterRun) note("new", added, name);
                return;
            case model::NEEDED_AGAIN:
                return note("as a lot has had it before, and needed again", neededAgain,
                            before && before != quantity ? name + ": " + recount : name);
            case model::OTHER_QUANTITY: return note("the same piece, " + recount, countedAnew, name + ": " + recount);
            case model::OTHER_PIECE: return note("no longer what it was", changed, name);
        }
    }

    static constexpr size_t atOnce = 1000;  // a crash may cost the work of that many
    const ncRunRecord_t& record;
    const Ids_t& parts;
    // Members are set in the order in which they are declared, so `record`, `parts` and `all` have
    // to stand above the two that are worked out from them.
    const bool all, isLaterRun = hadOwnFiles(NcFolderOf(record));
    // Empty when all parts are written, so whoever looks here has to ask for `all` first, as
    // piecesOfFile and noteOthersCounted do.
    const std::unordered_set<int> asked = all ? std::unordered_set<int>() : std::unordered_set<int>(parts.begin(), parts.end());
    std::string* const shared;
    ncFileNames_c names;
    std::optional<model::LotFiles_c> lots;  // where quantities are those of one lot
    bool isOfLot = false;
    std::set<std::string> unneeded;
    ncClassification_t settings;
    bool hasSettings = false, isReadable = true;
    std::set<std::string> otherRevisions, made;
    std::map<std::string, int> standing;   // files of parts that were not asked for, with one of these
    std::set<ncWrittenPart_t> notPassed;   // the settings are for others; the next entry may take them
    // This list and the next two run side by side: the same index means the same file in each.
    // writePart fills them together, save goes by the index, and forgetFiles empties them
    // together.
    std::vector<tools::NewFile_s> files;   // ready to be saved
    std::vector<ncWrittenPart_t> entries;  // whose they are
    Ids_t shown;                           // the parts themselves
    Ids_t inFiles;                         // that are saved
    diaReplacing_c replacing;
    int count = 0;
};

// One file is made for all parts of a number. Empty: they also agree in their marks.
std::string dividedNumbers(const Ids_t& parts) {
    if (model::AreMarksNumbered(parts)) return {};
    std::vector<std::string> numbers;
    for (const model::DividedNumber_s& one : model::NumbersThatMarksDivide(parts))
        numbers.push_back(tools::FormatText(diaGetLabelText("albl_Divided_number"), one.mark.c_str(), one.parts, one.numbers));
    return numbers.empty() ? "" : diaGetLabelText("albl_Marks_divide_numbers") + ("\n" + msgShortList(numbers));
}

ncRunResult_e run(const ncRunRecord_t& record, bool all) {
    current = record;
    const Ids_t parts = partsOf(all);
    Progress_c progress("albl_Writing_NC_files", parts.size());
    // Cleared before the first check, so that NC_NOT_NUMBERED with an empty reason means the
    // numbering itself, and with a text the marks that divide numbers.
    reasonToNumber.clear();
    if (!models().AreNumbered(parts)) return NC_NOT_NUMBERED;
    reasonToNumber = dividedNumbers(parts);
    if (!reasonToNumber.empty()) return NC_NOT_NUMBERED;
    if (parts.empty() && !all) {  // "Select objects first."
        msgShowNumbered(msgSelectObjectsFirst, msgPromptAndBell);
        dotRefuse("no part is selected");
        return NC_STOPPED;
    }

    const NcLogFile_c log(sysSystemDirectories_c::GetModelDirectory());
    optOptions_c& options = optOptions_c::Get();
    NcLog("%s %s : Creating %s parts (Hard stamps: %s)\n", tools::get_current_date_string(options.IsImperialDate()).c_str(),
          tools::get_current_time_string(options.IsImperialTime()).c_str(), all ? "all" : "selected",
          record.hardStampMode ? "Defined" : "None");
    // The count so far is taken and dropped, so faults from before this run don't show up in its
    // messages.
    NcTakeFaults();
    int count = 0;
    std::string list;
    std::set<std::string> ofLostMarks;
    // With NC_ALL_IN_LIST the texts of the parts are added behind what is written here. If the
    // list can't be made it starts empty, and an empty list isn't saved.
    if (record.misListMode != NC_FILES_ONLY && !MisWriteList({.MIS_type = MIS_DSTV}, parts, list)) list.clear();
    if (record.misListMode != NC_LIST_ONLY) {
        Run_c writing(current, parts, all, record.misListMode == NC_ALL_IN_LIST ? &list : nullptr);
        count = writing.Write(progress);
        // Returns before the list is saved and before anything is put aside, so the folder of the
        // other job stays untouched by the steps below.
        if (writing.IsRefused()) {
            dotRefuse("files of another job stay as they are in " + NcFolderOf(record));
            return NC_STOPPED;
        }
        if (count && record.misListMode != NC_ALL_IN_LIST) clearOfOtherRevisions(NcFolderOf(record), writing.OtherRevisions());
        // A run on all parts has just written these files itself. After a selection the others may
        // be out of date, so they are checked, but only in a folder of the model.
        if (count && record.misListMode != NC_ALL_IN_LIST && !all && toolIsInModel(NcFolderOf(record))) {
            faults += NcTakeFaults();
            // OutdatedFiles has to run first, as the two calls after it use what it finds. The
            // faults of the parts asked for are added up before it, so that those of the checks
            // can be dropped.
            clearOfOutdated(NcFolderOf(record), writing.OutdatedFiles());
            clearOfUnneeded(NcFolderOf(record), writing.UnneededFiles());
            writing.CorrectQuantities();
            NcTakeFaults();  // of parts that nobody has asked for
        }
        if (count && record.misListMode != NC_ALL_IN_LIST && toolIsInModel(NcFolderOf(record))) {
            faults += NcTakeFaults();
            // Only found here and put aside further down, after the question for a cancel, so that
            // a cancelled run doesn't move them.
            ofLostMarks = writing.FilesOfLostMarks();
            NcTakeFaults();
        }
        if (count && record.misListMode != NC_ALL_IN_LIST) writing.TellOfLots();
    }
    faults += NcTakeFaults();
    if (Progress_c::IsCancelled()) {  // a list of some of the parts would look like one of all
        NcLog("Cancelled\n");
        msgShowCancelled();
        return NC_STOPPED;
    }
    if (!list.empty()) {
        const std::string& name = record.misListFileName;
        const std::string path = MisListPath(name.find(".qzr") == name.npos ? name + ".qzr" : name);
        if (!MisSaveList(path, list)) return NC_STOPPED;
        noteFolder(tool_get_dir_from_filename(path));
    }
    if (count && record.misListMode != NC_ALL_IN_LIST) {
        // NcTellWritten takes an empty set of folders to mean that nothing was written, so a
        // folder is noted only if files were made or a list was saved.
        noteFolder(NcFolderOf(record));
        clearOfLostMarks(NcFolderOf(record), ofLostMarks);
    }
    return NC_DONE;
}

std::string inModel(const std::string& folder) {  // short, so that the status bar has room for the news
    const std::string model = sysSystemDirectories_c::GetModelDirectory(),
                      path = std::filesystem::path(folder).lexically_relative(model).string();
    // A path of "." is the model folder itself. It would tell the user nothing, so the full path
    // is shown.
    return os::LiesInside(model, folder) && path != "." ? path : folder;
}

std::string textOfFiles(const char* message, const std::set<std::string>& files, const std::string& folder = "") {
    std::string names, text = msgGetText("dstv", message);
    for (const std::string& file : files)
        if (!names.ends_with("…")) names += names.empty() ? file : names.size() < 100 ? ", " + file : ", …";
    size_t position = 0;
    if (!folder.empty()) msgPutArgument(text, position, folder);
    // `position` is handed on from one argument to the next, so the folder fills the first place
    // of the message and the names the one after it. Messages without a folder have just the
    // names.
    msgPutArgument(text, position, names);
    return text;
}

}  // namespace

bool NcMayWrite(const ncFileSettings_t& entry) {
    if (!os::LiesInside(sysSystemDirectories_c::GetModelDirectory(), entry.path)) return true;  // those of the firm or project
    // The name of the list file can carry a folder of its own, so this is asked about as well as
    // the two folders.
    return std::ranges::all_of(std::array{entry.outputFolder, entry.misListFolder, tool_get_dir_from_filename(entry.misListFileName)},
                               diaMayWriteForModel);
}

ncRunRecord_t NcRunOf(const ncFileSettings_t& entry, int marks) {
    ncRunRecord_t record;
    entry.ToRecord(record);
    record.popMarkHoles = NcMarkSettings().marksHoles;
    // `marks` is a set of bits, and each kind of mark is switched on by its own.
    record.popMarksOn = marks & model::POP_MARKS;
    record.scribingOn = marks & model::SCRIBING_LINES;
    return record;
}

const ncRunRecord_t& NcCurrentRun() { return current; }
// Needed before a new series of runs: parts that are still in `written` would be passed over, and
// old news told again. The folder for former files and the reason to number stay, as the first is
// set with each file put aside and the second at the start of each run.
void NcResetWrittenList() {
    written.clear();
    unmade.clear();
    folders.clear();
    lost.clear();
    putAside.clear();
    outdated.clear();
    noLongerMade.clear();
    recounted.clear();
    changed.clear();
    countedAnew.clear();
    sharp.clear();
    mitred.clear();
    added.clear();
    neededAgain.clear();
    gone.clear();
    ofOtherLots.clear();
    displaced.clear();
    hadFiles.clear();
    areFormersKept = false;
    areOthersCounted = false;
    faults = 0;
    unsaved.clear();
}

void NcTellWritten(ncRunResult_e ofTheLast) {
    std::string news;
    if (!changed.empty()) news += ". " + textOfFiles("dstv_changed", changed);
    if (!countedAnew.empty()) news += ". " + textOfFiles("dstv_counted_anew", countedAnew);
    if (!added.empty()) news += ". " + textOfFiles("dstv_added", added);
    if (!neededAgain.empty()) news += ". " + textOfFiles("dstv_needed_again", neededAgain);
    // A file that another message tells of is taken out of these two sets, so that the user
    // doesn't read of it twice.
    const auto isTold = [](const std::string& file) { return putAside.contains(file) || lost.contains(file) || outdated.contains(file); };
    if (!displaced.empty()) news += ". " + textOfFiles("dstv_in_place_of_others", displaced);
    for (std::set<std::string>* files : {&gone, &ofOtherLots}) std::erase_if(*files, isTold);
    if (!gone.empty()) news += ". " + textOfFiles("dstv_gone_from_lot", gone);
    if (!recounted.empty()) news += ". " + textOfFiles("dstv_recounted", recounted);
    if (!sharp.empty()) news += ". " + textOfFiles("dstv_sharp_bends", sharp);
    if (areOthersCounted) news += ". " + msgGetText("dstv", "dstv_others_counted");
    if (areFormersKept) news += ". " + textOfFiles("dstv_formers_kept", {asideFolder});
    // Whoever sends the folder would have them made.
    if (!putAside.empty()) news += ". " + textOfFiles("dstv_put_aside", putAside, asideFolder);
    if (!ofOtherLots.empty()) news += ". " + textOfFiles("dstv_of_other_lots", ofOtherLots);
    if (!lost.empty()) news += ". " + textOfFiles("dstv_files_of_lost_marks", lost);
    std::string places;
    // With news to tell, folders of the model are shortened to leave room for it. Without any,
    // they are shown in full.
    for (const std::string& folder : folders) places += (places.empty() ? "" : ", ") + (news.empty() ? folder : inModel(folder));
    if (ofTheLast == NC_DONE && folders.empty())
        msgShowByMode("dstv", "dstv_not_written", msgPromptAndBell);
    else if (ofTheLast == NC_DONE)
        msgShowTextByMode("dstv", "dstv_written_to", places + news, msgPrompt);
    // Shown as dialogs besides the line in the status bar, since these files are missing from the
    // folder and somebody has to act on it.
    if (!outdated.empty())  // the folder lacks them now
        msgShowDialogText("nc_outdated", textOfFiles("dstv_outdated", outdated, asideFolder), msgCaution);
    if (!noLongerMade.empty()) msgShowDialogText("nc_unmade", textOfFiles("dstv_unmade", noLongerMade, asideFolder), msgCaution);
    if (!mitred.empty()) msgShowDialogText("nc_mitred", textOfFiles("dstv_mitred", mitred), msgCaution);
    if (faults) msgShowMessageDialogWithArgument("nc_faults", "dstv", "dstv_faults", std::to_string(faults), msgWarning);
}

const std::string& NcReasonToNumber() { return reasonToNumber; }

ncRunResult_e NcCreateAll(const ncRunRecord_t& record) { return run(record, true); }
ncRunResult_e NcCreateSelected(const ncRunRecord_t& record) { return run(record, false); }

bool NcCreateFilesFromApi(const std::string& name, int all, const std::string& outputFolder) {
    ncFileSettings_t entry;
    // Takes 0 or 1 for `all` and nothing else, so a wrong number is refused instead of starting a
    // run on the whole model.
    if ((all != 0 && all != 1) || !NcReadFileSettings(name, entry)) return dotRefuse("there are no NC file settings " + dotQuoted(name));
    if (!outputFolder.empty()) entry.outputFolder.clear();  // it isn't used
    if (!NcMayWrite(entry)) return dotRefuse("these settings came with the model and write outside it; nobody has allowed that");
    ncRunRecord_t record = NcRunOf(entry, diaMarksOf(entry.name));
    if (!outputFolder.empty()) record.outputFolder = outputFolder;
    // Cleared before the run and again at the end, so that neither earlier runs change this result
    // nor this one those that follow.
    NcResetWrittenList();
    const ncRunResult_e result = run(record, all);
    NcTellWritten(result);
    // Faults alone don't make it fail: with 2 faults and a folder written it is done, and a notice
    // tells of them. With 2 faults and no folder it isn't. A file that can't be written makes it
    // fail in any case.
    const bool isDone = result == NC_DONE && unsaved.empty() && (!faults || !folders.empty());
    if (result == NC_NOT_NUMBERED) dotRefuse(reasonToNumber.empty() ? diaGetLabelText("albl_Numbering_not_up_to_date_2") : reasonToNumber);
    if (!unsaved.empty()) dotRefuse(unsaved + " can't be written");
    if (result == NC_DONE && folders.empty()) (isDone ? dotNotice : dotSuspect)(msgGetText("dstv", "dstv_not_written"));
    if (isDone && faults) dotNotice(textOfFiles("dstv_faults", {std::to_string(faults)}));
    NcResetWrittenList();
    return isDone;
}

// Asks each entry of the settings that writes into the model. Those without a judgement are passed
// over, and one that finds the file wrong decides: nothing, true and false give false. If none can
// judge, the result is empty.
std::optional<bool> NcIsFileRight(int part) {
    std::optional<bool> isRight;
    const Ids_t parts{part};
    for (const std::string& name : isForOthers(part) ? std::vector<std::string>() : NcListFileSettings()) {
        ncFileSettings_t entry;
        if (!NcReadFileSettings(name, entry)) continue;
        const ncRunRecord_t record = NcRunOf(entry, diaMarksOf(name));
        if (!toolIsInModel(NcFolderOf(record))) continue;
        if (const auto one = Run_c(record, parts, false, nullptr).IsFileRight(part)) isRight = isRight.value_or(true) && *one;
    }
    // The checks may have counted faults, which must not turn up in the messages of the next run.
    NcTakeFaults();
    return isRight;
}

bool NcPartIsWritable(int part) {
    const Ids_t attached = models().GetAttachedObjects(part, true);
    if (std::ranges::none_of(attached, [](int id) { return models().dbGetObjectType(id) == DB_ADDMATERIAL; })) return true;
    // Attached material rules out tubes and polybeams that are no plates: a fault is logged, and
    // writePart leaves the part out. Any other part is written, with a hint in the log to check
    // the result.
    const ncProfileRecord_t profile = NcProfileRecord(part);
    const char* kind = profile.IsTube()                                  ? "Tube profile"
                       : models().IsPolybeam(part) && !profile.IsPlate() ? "Unfolded polybeam profile"
                                                                         : nullptr;
    if (kind)
        NcLogFault(std::string(kind) + " with attached parts detected. Part " + std::to_string(part) + " will not be exported.\n");
    else
        NcLog(", Part: %d contains attached parts - check the CNC results.\n", part);
    return !kind;
}
