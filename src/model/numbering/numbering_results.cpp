/*
 * Tells what a numbering run did and stores its results. numShowRunMessages reports the state of
 * the numberer. numWriteNumberingResults writes under the lock, saves if asked, and then gathers
 * marks that the user should know of, such as those of loose bolts or closed tubes, for the log,
 * the prompt and the result files. Whether a mark still fits what was drawn or made is judged by
 * its drawings and by an NC file check that is installed through numSetNcFileCheck. Other
 * functions here ask about a database upgrade and reopen the model after numbering.
 */
#include "model/numbering/numbering_results.h"

#include <array>
#include <functional>
#include <optional>
#include <set>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/error_listener.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_log.h"
#include "base/messages/message_status.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "corpa/model/kept_marks.h"
#include "corpa/model/position_index.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/seams.h"
#include "corpa/objects/vents.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/store/store.h"
#include "dialogs/model/model_server.h"
#include "dialogs/questions/questions.h"
#include "drawings/editor/drawing_session.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/warnings.h"
#include "plana/drawings.h"
#include "sharing/sharing_state.h"
#include "shell/lifecycle/close_model.h"
#include "tables/memora.h"
#include "view/table/application_view.h"
#include "voluma/query_interface.h"

namespace {

void showRepairs(const numbering::Results_s& results) {
    // All three counts are told as soon as one of them isn't 0. Without repairs a full run says
    // that all is in order, and any other run says nothing.
    const auto& [parts, assemblies, bars] = results.repaired;
    if (parts || assemblies || bars) {
        const std::string counts[] = {std::to_string(parts), std::to_string(assemblies), std::to_string(bars)};
        const char *id = "full_numbering_fixed", *arguments[] = {counts[0].c_str(), counts[1].c_str(), counts[2].c_str()};
        gr_display_the_warning(id, "numbering", 1, &id, 3, arguments, msgMessage);
    } else if (results.full) {
        msgShowMessageDialogWithArgument("full_numbering_ok", "numbering", "full_numbering_ok", {}, msgMessage);
    }
}

void showState(unsigned state) {
    // At most one message: the first bit that fits from top to bottom wins, so READ_ERROR together
    // with CANCELLED tells the read error. HIGHEST_REACHED is passed over when runtime ids are
    // enabled, and the bits below it are then still looked at.
    if (state & numbering::CONCEPTUAL)
        diaAskQuestionRemembered("albl_Warning", "main_frame", "win_message", "info_numbering_not_performed_for_conceptual_components",
                                 {"albl_OK"}, "albl_do_not_show_this_message_again");
    else if (state & numbering::HIGHEST_REACHED && !dbv::ModelSharingInterface_c::IsRuntimeIdsEnabled())
        msgShowMessageDialog("numbering", "max_number_conflict");
    else if (state & numbering::LOCKED)
        msgShowMessage1Dialog("dialog_err", "database_locked", {}, msgError);
    else if (state & numbering::READ_ERROR)
        msgShowMessage1Dialog("dialog_err", "read_database2_error", {}, msgError);
    else if (state & numbering::WRITE_ERROR)
        msgShowMessage1Dialog("dialog_err", "write_database2_error", {}, msgError);
    else if (state & numbering::CANCELLED) {
        msgClearPrompt();
        msgShowMessageDialog("cancel", "numbering_canceled");
    }
}

void showHistory() {  // of the last run, as far as it can be read at a glance
    constexpr int numberingHistory = 3;
    constexpr int mostLines = 500;
    const auto results = tools::LoadFile(tool_create_full_filename(sysSystemDirectories_c::GetModelDirectory(), "numberingresults.txt"));
    // A file that can't be loaded counts as empty, so nothing is printed.
    std::istringstream lines(results.value_or(""));
    int count = 0;
    // The count is tested before the next line is read, so no more than 500 lines reach the log.
    // At that limit the line after the loop names the file with the history.
    for (std::string line; count < mostLines && std::getline(lines, line); ++count)
        diaMessageLogPrintf(numberingHistory, "%s\n", line.c_str());
    if (count == mostLines) diaMessageLogPrintf(numberingHistory, "… numberinghistory.txt\n");
}

std::string allOf(const std::vector<std::string>& marks) {
    std::string all;
    for (const std::string& mark : marks) all += (all.empty() ? "" : ", ") + mark;
    return all;
}

// Those of connections are told with these, but what is left of one that can't be made any more is in the model like any other part.
bool isToBeNamed(int connector) {
    // father 0 means that the connector belongs to no component, so nothing else would tell of it.
    const int father = model::store::Db().Find(connector)->father;
    return !father || models().GetJointStatus(father) == ComponentFailed;
}

// Parts that a weld, in the workshop or on site, only seems to hold together.
std::vector<std::string> marksOfLooseWelds() {
    // A set, so that a part with several such welds is named once and the marks come out sorted.
    std::set<std::string> marks;
    for (const int id : model::store::Db().Ids(DB_WELDING)) {
        const db_weld_s* weld = model::store::Db().Get<db_weld_s>(id);
        if (!weld || !isToBeNamed(id) || !model::objects::HasNoLength(*weld)) continue;
        for (const int part : {weld->main, weld->secondary}) marks.insert(drawings::Drawings_i::Get()->GetPositionText(part, 1));
    }
    return {marks.begin(), marks.end()};
}

// Parts that bolts no longer join, or drill, after a change: all of a group where some bolts stay alone, else those that it misses.
enum Loose_e { Bolts, Holes };  // the latter without bolts
std::vector<std::string> marksOfLoose(Loose_e kind) {
    constexpr int holesOnly = 1;
    std::set<std::string> marks;
    for (const int id : model::store::Db().Ids(DB_SCREW)) {
        // The lowest bit of structure tells holes without bolts: 3 & 1 is 1, a group of holes, and
        // 2 & 1 is 0, a group with bolts. A call takes one of the two sorts and skips the other,
        // so no group is told twice.
        const bool areHoles = model::store::Db().Get<db_bolt_s>(id)->structure & holesOnly;
        if (areHoles != (kind == Holes) || !isToBeNamed(id)) continue;
        const bool areAlone = model::objects::HoldOnePart(id) || model::objects::MissTheirOnlyPart(id);
        for (const int part : areAlone ? model::store::Db().Get<db_bolt_s>(id)->parts : model::objects::PartsMissedBy(id))
            marks.insert(drawings::Drawings_i::Get()->GetPositionText(part, 1));
    }
    return {marks.begin(), marks.end()};
}

std::function<std::optional<bool>(int part)>& ncFileCheck() {
    // One check for all callers. It is created when first asked for, so it can be set at any time,
    // and it is empty until then. Callers test for that first, as calling an empty std::function
    // throws.
    static std::function<std::optional<bool>(int)> check;
    return check;
}

// The drawing of this part or assembly still holds, within the tolerance. A plate may be on that of its assembly alone, which may have
// changed elsewhere: then its NC file tells, as without a drawing. None: it has neither.
std::optional<bool> isAsDrawn(int object) {
    drawings::Drawings_i& drawings = *drawings::Drawings_i::Get();
    const auto holds = [&drawings](int drawing) {
        return !(drawings.GetDrawingStatus(drawing) & (drawings::STATUS_PARTS_CHANGED | drawings::STATUS_MARK_CHANGED));
    };
    // Its own drawing decides alone, even if it no longer holds. The assembly and the NC file are
    // looked at just for parts that have none.
    if (const int own = drawings.GetDrawingOfObject(object)) return holds(own);
    if (models().dbGetObjectType(object) != DB_PART) return std::nullopt;
    const int ofAssembly = drawings.GetDrawingOfObject(models().GetAssemblyOf(object));
    if (ofAssembly && holds(ofAssembly)) return true;
    const std::optional<bool> isMade = ncFileCheck() ? ncFileCheck()(object) : std::nullopt;
    // With an assembly drawing that has changed, a missing answer from the NC file becomes false.
    // With no drawing at all it stays none, so that the caller can tell "changed" from "unknown".
    return ofAssembly ? isMade.value_or(false) : isMade;
}

// Its drawing, or that of its assembly, shows this piece, though it may lie turned over now. None: the assembly has changed, and the part
// has no file of its own.
std::optional<bool> isPieceOnDrawing(int part) {
    drawings::Drawings_i& drawings = *drawings::Drawings_i::Get();
    const auto shows = [&drawings](int drawing) {
        // Drawing 0 is none and shows nothing, so it is tested before its status is asked for.
        return drawing && !(drawings.GetDrawingStatus(drawing) & drawings::STATUS_MARK_CHANGED) && drawings.IsOfItsPiece(drawing);
    };
    if (const int own = drawings.GetDrawingOfObject(part)) return shows(own);
    // An assembly drawing that doesn't show the piece settles nothing here: the NC file has the
    // last word, and its missing answer isn't turned into false as in isAsDrawn.
    if (shows(drawings.GetDrawingOfObject(models().GetAssemblyOf(part)))) return true;
    return ncFileCheck() ? ncFileCheck()(part) : std::nullopt;
}

// What was made by the NC file of this part, or of the only one in this assembly, is the same piece.
bool isAsMade(int object) {
    Ids_t parts =
        models().dbGetObjectType(object) == DB_ASSEMBLY ? models().GetAssemblyService()->GetAssemblyObjectsAll(object) : Ids_t{object};
    std::erase_if(parts, [](int id) { return models().dbGetObjectType(id) != DB_PART; });
    // Two or more parts, or none, can't be matched to one file and give false. An empty answer of
    // the check isn't equal to true, so it doesn't count as made. A missing drawing doesn't speak
    // against the piece, hence value_or(true); one that no longer holds does.
    return parts.size() == 1 && ncFileCheck() && ncFileCheck()(parts.front()) == true && isAsDrawn(object).value_or(true);
}

std::vector<std::string> marksOfClosedTubes() {
    std::set<std::string> marks;
    for (const int id : model::objects::ClosedTubesToGalvanise()) marks.insert(drawings::Drawings_i::Get()->GetPositionText(id, 2));
    return {marks.begin(), marks.end()};
}

// As of a polybeam that turns back too sharply: lists have its weight, but nobody can make it.
std::vector<std::string> marksOfMissingShapes() {
    std::set<std::string> marks;
    // Errors of objects other than parts are left out, and a part with several errors is named
    // once.
    for (const solids::SolidError_s& error : solids::GetErrors())
        if (models().dbGetObjectType(error.object) == DB_PART) marks.insert(drawings::Drawings_i::Get()->GetPositionText(error.object, 2));
    return {marks.begin(), marks.end()};
}

void addToResults(const std::string& text) {
    // Adds a line at the end of both files and skips one that can't be opened. showHistory reads
    // the first of them, so it has to run after this to show the line.
    const std::string folder = sysSystemDirectories_c::GetModelDirectory();
    for (const char* name : {"numberingresults.txt", "numberinghistory.txt"})
        if (const ToolFilePtr file = tool_open(tool_create_full_filename(folder, name), "a")) tool_fwrite(text + "\n", file.get());
}

void tellFinished() {
    // Used twice below: as a list of its own, and as input to the search for marks issued for
    // something else.
    const std::vector<std::string> kept = model::GetKeptMarks(isAsDrawn, isPieceOnDrawing);
    const struct {
        const char *inLog, *id;
        std::vector<std::string> marks;
        bool isFault = false;  // in what the workshop would make
    } news[] = {{"Without the shape that they were drawn with", "missing_shapes", marksOfMissingShapes(), true},
                {"To be galvanised, but closed tubes without vent holes", "closed_tubes", marksOfClosedTubes(), true},
                {"Bolted, but the bolts miss a part", "loose_bolts", marksOfLoose(Bolts), true},
                {"With holes that miss a part", "loose_holes", marksOfLoose(Holes), true},
                {"Welded, but too far apart to touch", "loose_assemblies", marksOfLooseWelds(), true},
                {"Called like an assembly that they don't lead", "two_things", model::MarksOfTwoThings(), true},
                {"Issued for something else", "issued_marks", model::GetMarksIssuedForOthers(kept, isAsMade)},
                {"Changed under marks that they keep", "kept_marks", kept},
                {"Called differently now", "other_marks", model::GetOtherMarks()}};
    std::string text;
    // Lists are told in the order of the table, and empty ones are skipped. The log gets all marks
    // of a list, the prompt and the listener a short form. Faults also go in full to the result
    // files, so that nothing the short form drops is lost there.
    for (const auto& [inLog, id, marks, isFault] : news) {
        if (marks.empty()) continue;
        logPrintf(logOfCommands, "%s: %s\n", inLog, allOf(marks).c_str());
        const std::string told = msgGetText("numbering", id) + msgShortList(marks);
        text += (text.empty() ? "" : ". ") + told;
        msgTellWarningListener(told);
        if (isFault) addToResults(msgGetText("numbering", id) + allOf(marks));
    }
    if (text.empty())
        msgShowNumbered(msgNumberingFinished, msgPrompt);
    else
        msgShowPromptText("numbering", "finished_with", text);
}

}  // namespace

void numSetNcFileCheck(std::function<std::optional<bool>(int part)> check) { ncFileCheck() = std::move(check); }

void numShowRunMessages(const numbering::Numberer_c& numberer) {
    static constexpr std::array seriesFull = {"part_numbering_overhead", "ass_numbering_overhead", "rebar_numbering_overhead"};
    // Bit i belongs to the name at i: an overflow of 5 is binary 101 and tells of parts and bars,
    // but not of assemblies.
    for (size_t i = 0; i < seriesFull.size(); ++i)
        if (numberer.Overflow() >> i & 1) msgShowPrompt("dialog_err", seriesFull[i]);
    // A run that was stopped by a lock, an error or the user has no final results; without this
    // test a full one could still say that all is in order.
    if (!(numberer.State() & (numbering::LOCKED | numbering::READ_ERROR | numbering::WRITE_ERROR | numbering::CANCELLED)))
        showRepairs(numberer.Results());
    showState(numberer.State());
}

bool numMayUpgradeDatabase() {
    int before = 0, after = 0;
    // Nothing to ask for a model with a single user, when the versions can't be had, or when they
    // are equal: numbering may go on. Otherwise just the first button lets it, and closing the
    // dialog counts as a no.
    if (!models().IsMultiUser() || !models().GetDatabaseVersions(db_get_full_modelname(), before, after) || before == after) return true;
    std::string text = diaGetLabelText("albl_Database_version_upgrade_warning_numbering");
    if (shrIsSharedModelWithRuntimeIds()) text += std::string("\n\n") + diaGetLabelText("albl_Old_shared_model_save_message");
    text += std::string("\n\n") + diaGetLabelText("albl_Do_you_want_to_continue");
    return cmdAskWarning(msgExpandLabel("albl_PROGRAM___MODEL").c_str(), text, "albl__Yes", "albl__No") == 1;
}

void numShowWriteErrors(unsigned flags) {
    // Unlike in showState, each bit is looked at by itself and several messages may follow each
    // other: 0x84 tells that the lock couldn't be confirmed and then that the database is locked.
    if (flags & 0x40) {
        msgShowMessage1Dialog("dialog_err", "db2_write_conflicts", {}, msgMessage);
        cmdShowConflictLog(cmdIsSavingOnExit());
    }
    if (flags & 0x80) msgShowMessage1Dialog("dialog_err", "database_lock_confirm_failed", {}, msgError);
    if (flags & 0x10) msgShowMessage1Dialog("dialog_err", "write_database2_error", {}, msgError);
    if (flags & 0x4) msgShowMessage1Dialog("dialog_err", "database_locked", {}, msgError);
}

void numWriteNumberingResults(std::shared_ptr<numbering::Lock_s> lock, bool saveAfter) {
    qzAssert(lock, "Database expected to be locked here");
    // The numbers are written before the model is saved, while the lock is held. Errors are shown
    // but don't end the function: the save and the messages still follow.
    numShowWriteErrors(models().WriteNumbering(lock, diaLockedModelRetryCallback));
    if (saveAfter) cmdSaveModel({});
    if (models().IsMultiUser()) models().ClearUndoLog();
    // Before showHistory, because this adds the faults to the file that showHistory prints.
    tellFinished();
    showHistory();
}

// The lock comes by value, so this function has a share in it and keeps it alive until the model
// is open again.
void numReopenAfterNumbering(std::shared_ptr<numbering::Lock_s> lock) {
    qzAssert(lock, "Database expected to be locked here");
    // Noted before the model is closed: reopening needs the setting as it was, and the check at
    // the end compares with it.
    const bool hasRuntimeIds = dbv::ModelSharingInterface_c::IsRuntimeIdsEnabled();
    // The drawing and its editor are closed, and the views deleted, before the model that they
    // show is replaced.
    gr_close_drawing_and_editor();
    applDeleteAllViews();  // some may have been opened or closed since the model was saved: they open again as they were then
    cmdReopenModel(db_get_full_modelname(), hasRuntimeIds);
    qzAssert(hasRuntimeIds == dbv::ModelSharingInterface_c::IsRuntimeIdsEnabled(),
             "RuntimeIds == dbv::ModelSharingInterface_c::IsRuntimeIdsEnabled()");
}
