/*
 * Carries a model's changes into packet folders and takes in those of others, so that the model,
 * three stores, the catalogs, shared files and plug-ins move on together. A write-out gathers an
 * item from each party, checks the baselines in verifyItems and is settled by shrCommitWriteOut. A
 * read-in runs shrBeginReadIn, shrReadIn and shrCommitReadIn in that order; packetReadIn,
 * keptSettings and the copies in ModelSharing/Before carry its state between the last two. These
 * variables have no lock, so operations must not overlap. shrRunOperation offers the steps to a
 * .NET program through one request of fixed size.
 */
#include "sharing/sharing_operations.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <set>
#include <string_view>
#include <utility>

#include "ambra/attributes.h"
#include "ambra/options.h"
#include "ambra/packets.h"
#include "analysis/dialogs/load_combinations.h"
#include "analysis/loads/current_load_group.h"
#include "analysis/loads/load_types.h"
#include "analysis/manager/models_dialog.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_model_files.h"
#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "base/process/appl_path.h"
#include "base/tools/dstring.h"
#include "calvix/analysis.h"
#include "calvix/model_set.h"
#include "catalogs/components/element_catalog.h"
#include "components/inp/input_definitions.h"
#include "corpa/model/packets.h"
#include "corpa/model/saved_entries.h"
#include "corpa/model/shared_marks.h"
#include "corpa/objects/co_component.h"
#include "dialogs/frame/selection_switches.h"
#include "dialogs/model/phase_manager.h"
#include "dialogs/object/definitions/conflicts.h"
#include "dialogs/views/view_lists.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "model/lifecycle/warnings.h"
#include "model/numbering/number_objects.h"
#include "plana/marks.h"
#include "sharing/open_dialogs.h"
#include "sharing/packet_contents.h"
#include "sharing/shared_files.h"
#include "sharing/sharing_catalogs.h"
#include "sharing/sharing_commands.h"
#include "sharing/sharing_log.h"
#include "sharing/sharing_plugins.h"
#include "sharing/sharing_state.h"
#include "shell/views/model_views.h"
#include "view/drawers/representation_cache.h"
#include "view/scene/scene_tables.h"
#include "view/selection/selection_table.h"
#include "view/table/application_view.h"

namespace {

using common::SharingItem_s;
using Items_t = std::vector<SharingItem_s>;

// Runs from its construction. The steady clock keeps the logged durations right when the system
// time is set meanwhile.
class Clock_c {
public:
    long Milliseconds() const {
        return static_cast<long>(std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - begin).count());
    }

private:
    std::chrono::steady_clock::time_point begin = std::chrono::steady_clock::now();
};

void append(Items_t& to, const Items_t& items) { to.insert(to.end(), items.begin(), items.end()); }

// --- The attribute definitions and the options

struct Store_s {
    environment::SharedStore_c* store;
    const char *file, *changes;
};
// The order matters: endCopies picks the attribute definitions by index 0, the model options by 1
// and the drawing options by 2. A pointer may be null, which its users have to test.
std::vector<Store_s> stores() {
    return {{environment::Attributes(), "env.db", "SharedEnvironment.xml"},
            {environment::Options(environment::Model), "optmodel.db", "SharedModelOptions.xml"},
            {environment::Options(environment::Drawings), "optdrawings.db", "SharedDrawingOptions.xml"}};
}

template <class Ask>
bool askStores(Items_t& items, Ask ask) {  // their items count only together
    // The answers go into a list of their own first: if the second store fails, the item of the
    // first is dropped with it and the caller's items stay as they were.
    Items_t told;
    for (const Store_s& store : stores())
        if (!store.store || !ask(store, told.emplace_back())) return false;
    append(items, told);
    return true;
}

// As they were before a read-in: when it is taken back, they go back, too.
std::string copiesFolder() { return applJoinPath(db_get_project_directory_name(), "ModelSharing/Before"); }

bool copyStores() {
    tool_mkdir(copiesFolder());
    // One null store or failed Save makes this false, and shrReadIn then doesn't get to
    // readPacket. So no store is read into before all three have a copy.
    return std::ranges::all_of(
        stores(), [](const Store_s& store) { return store.store && store.store->Save(copiesFolder(), store.file, true, false, false); });
}

void endCopies(bool areTakenBack) {
    // No folder means that the read-in ended before copyStores, for example on a packet that was
    // not acceptable. The stores are untouched then, and there is nothing to put back.
    if (!tool_exist_directory(copiesFolder())) return;
    if (areTakenBack) {
        const std::vector<Store_s> all = stores();
        if (tool_exist_file_in_directory(copiesFolder(), all[0].file)) environment::InitializeAttributes(copiesFolder(), all[0].file, true);
        for (const auto level : {environment::Model, environment::Drawings})
            environment::Options(level)->Load(copiesFolder(), all[level == environment::Model ? 1 : 2].file, false);
        // Loading the files is not enough for options that were already taken over, so each one
        // recorded since shrBeginReadIn is refreshed. The loop runs over a copy of the set, which
        // stays whole even if RefreshOption changes the recorded one.
        for (const std::string& option : std::set(optOptions_c::Get().GetRefreshedOptions())) optOptions_c::Get().RefreshOption(option);
    }
    tool_rmdir(copiesFolder(), true);
}

std::set<std::string> keptSettings;  // that others have changed, too
std::string changedSettings;         // by others alone, as users read it
// Gathers over several packets read in one after another; shrCommitReadIn hands it on and empties
// it when no further one is to come.
std::set<std::string> resizedProfiles;

void noteChanged(const std::vector<std::string>& settings) {  // each with what has changed below it
    for (const std::string& setting : settings) {
        // With "Bolt M20\nlength" end is 8: the label gets "Bolt M20", and "\nlength" follows it
        // unchanged. Without a line break find answers npos, which min turns into the size, so the
        // whole text goes into the label and nothing follows.
        const size_t end = std::min(setting.find('\n'), setting.size());
        std::string text = diaGetLabelText("albl_News_setting");
        StdStringReplaceAll(text, "[OBJECT]", setting.substr(0, end));
        StdStringReplaceAll(text, "[USER]", model::WriterOfPacket());
        changedSettings += text + setting.substr(end) + '\n';
    }
}
// Set by shrReadIn for shrCommitReadIn, which is not given the folder but still has to read the
// shared files from it.
std::string packetReadIn;

bool readStores(const std::string& folder, Items_t& items) {
    const std::string changes = applJoinPath(db_get_project_directory_name(), "ModelSharing/Changes");
    // Makes the callback for one store. It captures only a bool, not the store, so it doesn't
    // depend on the reference. What was kept is noted for the user; a changed attribute definition
    // is left to the answer of the dialog callback, while a changed option is taken at once.
    const auto onChange = [](const Store_s& store) {
        return [isOption = store.store != environment::Attributes()](const std::string& name, environment::ObjectOperation_e operation) {
            if (operation == environment::Kept) {
                keptSettings.insert(name);
                return true;
            }
            if (!isOption) return diaAttributeDefinitionChangedCB(name, operation);
            optTakeSharedOption(name);
            return true;
        };
    };
    return askStores(items, [&](const Store_s& store, SharingItem_s& item) {
        // A store that has this packet already fills its item and counts as done; ReadIn is then
        // not called, so the changes are not applied twice.
        return store.store->HasTaken(item, folder, store.file) ||
               store.store->ReadIn(item, folder, store.file, changes, store.changes, onChange(store));
    });
}

// --- Every party must stand at a baseline, and with a packet at another one than before

bool verifyItems(const Items_t& items, int mode) {
    // Mode 0 asks only for a baseline before. Mode 1 also asks for one after it that differs:
    // before "A" and after "B" is right, "A" and "A" is not. A party that is missing from the
    // items fails in both modes, and of two items with one name the first counts.
    const auto isRight = [&](const char* name) {
        const auto item = std::ranges::find(items, name, &SharingItem_s::name);
        return item != items.end() && !item->before.empty() && (mode == 0 || (!item->after.empty() && item->after != item->before));
    };
    if (std::ranges::all_of(std::initializer_list<const char*>{"Model", "Library", "Environment", "EnvModelOptions", "EnvDrawingOptions"},
                            isRight))
        return true;
    logger::LogPrintToFileInModelFolder(shrLogFile, "Baseline verification ERROR (%d)\n", mode);
    for (const SharingItem_s& item : items)
        logger::LogPrintToFileInModelFolder(shrLogFile, "%s %s %s\n", item.name.c_str(), item.before.c_str(), item.after.c_str());
    return false;
}

// The flag becomes the last part of the argument: folder "P7" with true gives "P7;1". It means
// something else with each command: for "WriteOut" that changes are only looked for, for
// "WriteOutCommit" that the packet was sent. The result is touched only on failure.
bool runPlugins(const char* command, const std::string& folder, bool flag, shrResult_s& result) {
    SharingFailure_s failure;
    if (shrRunPlugins(command, folder + (flag ? ";1" : ";0"), &failure)) return true;
    result.code = failure.code;
    result.message = failure.message;
    return false;
}

bool findOut(const std::string& folder, int mode, shrResult_s& result) {
    const auto handler = models().CreateSharingHandler();
    if (!handler) return false;
    const model::SharingResult_s found = handler->WriteOut(0);
    append(result.items, found.items);
    // The steps are ordered by &&, so plug-ins are asked only after the model and the stores have
    // answered, and not at all in the quick mode. Nothing is written into the folder by the stores
    // here: they only collect their baselines.
    return found.success && askStores(result.items, [](const Store_s& store, SharingItem_s& item) { return store.store->Collect(item); }) &&
           (mode != shrFindOut || runPlugins("WriteOut", folder, true, result)) && verifyItems(result.items, 0);
}

bool writePacket(const std::string& folder, const std::string& text, shrResult_s& result) {
    const auto handler = models().CreateSharingHandler();
    if (!handler) return false;
    // Marks are confirmed and changes committed before the handler writes, so that both are
    // settled by the time the packet is made.
    model::ConfirmMarks(numGetSettings());
    models().CommitChanges();
    const model::SharingResult_s written = handler->WriteOut(1, folder, text);
    append(result.items, written.items);
    const auto writeStore = [&](const Store_s& store, SharingItem_s& item) { return store.store->WriteOut(item, folder, store.file); };
    if (!written.success || !askStores(result.items, writeStore)) return false;
    // Answer 1 becomes code 6, which tells the caller that the changes in the catalogs are not
    // known. Answer 2, a file that can't be written, leaves code 0 and is a plain failure.
    if (const int failure = shrWriteChangedCatalogs(folder)) {
        result.code = failure == 1 ? 6 : 0;
        return false;
    }
    // The contents are recorded after the model, the stores, the catalogs and the shared files
    // have written theirs. A new step that writes into the packet belongs before
    // shrWritePacketContents. The plug-ins follow it, so what they add is not there yet when the
    // contents are recorded.
    return shrWriteFiles(folder) && shrWritePacketContents(folder) && runPlugins("WriteOut", folder, false, result) &&
           verifyItems(result.items, 1);
}

// --- Read-in

int refreshDefinition(coCustomObject_c* object) {
    if (object) appl_refresh_product_components();
    return object != nullptr;
}

bool isAcceptable(const std::string& folder) {  // nothing may change before all parties can take it
    if (!shrIsWholePacket(folder)) {
        logger::LogPrintToFileInModelFolder(shrLogFile, "The packet is not whole.\n");
        return false;
    }
    const int problem = model::CheckPacket(folder);
    SharingItem_s item;
    // Each store may either be next in line for the packet or have taken it already, as readStores
    // will skip it then. The item is needed only for the call; its content is dropped.
    const bool isNext = problem == 0 && std::ranges::all_of(stores(), [&](const Store_s& store) {
                            return store.store && (environment::AcceptsPacket(*store.store, folder, store.file) ||
                                                   store.store->HasTaken(item, folder, store.file));
                        });
    if (!isNext) logger::LogPrintToFileInModelFolder(shrLogFile, "The packet does not follow the state of this model (%d).\n", problem);
    return isNext;
}

// The model comes first: it alone can still refuse, and then is as before, and so are the catalogs.
bool readPacket(const std::string& folder, Items_t& items) {
    // Each early return below relies on the destructor of this object: without Keep it puts the
    // profiles and materials back.
    shrCatalogReadIn_c catalogs(folder);
    const std::function<bool()> profiles = catalogs.PrepareProfiles();
    const auto handler = models().CreateSharingHandler();
    if (!handler || !profiles) return false;
    const Clock_c clock;
    // The profiles have been read from their files by now, but enter the catalog only when the
    // handler calls the function it gets here. So a file that can't be read stops the packet
    // before the model is touched.
    const model::SharingResult_s read = handler->ReadIn(1, folder, refreshDefinition, profiles);
    logger::LogPrintToFileInModelFolder(shrLogFile, "Databases changes processed (total %ld ms)\n", clock.Milliseconds());
    if (!read.success || !catalogs.ReadOthers() || !readStores(folder, items)) return false;
    append(items, read.items);
    // The answer is held back until the lists below are passed on, so what was kept or changed is
    // noted even when saving fails.
    const bool areKept = catalogs.Keep();
    keptSettings.insert(catalogs.GetKept().begin(), catalogs.GetKept().end());
    noteChanged(catalogs.GetChanged());
    resizedProfiles.insert(catalogs.GetResized().begin(), catalogs.GetResized().end());
    return areKept && verifyItems(items, 1);
}

void tellOptionChanges() {
    optOptions_c& options = optOptions_c::Get();
    // A reference to the recorded names, not a copy: they may be cleared only after the last
    // question.
    const auto& changed = options.GetRefreshedOptions();
    const auto isAny = [&](auto question) {
        return std::ranges::any_of(changed, [&](const auto& name) { return (options.*question)(name); });
    };
    const auto warn = [](const char* text) { cmdShowWarning("albl_Sharing", diaGetLabelText(text)); };
    if (isAny(&optOptions_c::GetOptionFlag)) warn("albl_NumberingOptionWarning");
    // A restart includes reopening the model, so one warning is enough: with one option of each
    // scope changed, only the restart is asked for. The numbering warning is separate and may come
    // in addition.
    if (isAny(&optOptions_c::IsScope3Option))
        warn("albl_RestartOptionWarning");
    else if (isAny(&optOptions_c::IsScope2Option))
        warn("albl_ReopenModelOptionWarning");
    options.ClearRefreshedOptions();
}

void tellKeptSettings() {
    if (keptSettings.empty()) return;
    std::string text = diaGetLabelText("albl_Settings_changed_by_both");
    for (const std::string& name : keptSettings) text += '\n' + name;
    cmdShowWarning("albl_Sharing", text.c_str());
}

// Runs after a failed read-in, too, since the stores have then been put back and what is shown
// must follow them. The catalogs are refreshed before the derived data, and both before the
// windows are redrawn.
void refreshWhatIsKept(bool areOptionsReread) {
    // This must come before tellOptionChanges, which clears the recorded names.
    if (optOptions_c::Get().GetRefreshedOptions().contains("QZ_ANALYSISCODE")) loadmApplyAnalysisCode();
    applCloseRemovedViews();
    if (diaIsNamedViewsDialogOpen()) diaRefreshViewLists();
    models().RefreshCatalogs();  // the shapes of parts follow from them
    models().RefreshDerivedData();
    glRefreshWindowsOfCurrentWorld();
    dotRaiseEvent("OnModelLoad");
    ReloadSiteTaskManager();
    diaClearObjectDialogConflicts();  // the definitions may have changed: their declarations are held against them anew
    appl_read_objects_files(true);
    if (areOptionsReread)
        optOptions_c::Get().EndModelSettingsLoad(true);
    else
        tellOptionChanges();
    diaLoadMRestoreCurrentLoadGroup();
    catalogRefreshComponentCatalog();
    diaUpdatePhaseManagerList();
    ClearAttributeFileCache();
}

// --- Requests

Items_t listed;
// Operations 1, 2 and 4 replace the list and set this back to 0. With five items, operation 7
// answers 1 five times and 0 from the sixth call on, and then leaves the item fields as they are.
size_t nextListed = 0;

template <size_t Size>
void put(char (&field)[Size], const std::string& text) {
    // Leaves room for the closing zero: of 70 characters for a field of 64, 63 are copied and
    // field[63] becomes the zero. What stood behind the zero stays in the field.
    const size_t length = std::min(text.size(), Size - 1);
    std::memcpy(field, text.data(), length);
    field[length] = '\0';
}

template <size_t Size>
std::string textOf(const char (&field)[Size]) {
    // A field that is full to its last byte needs no closing zero: strnlen stops at Size, so
    // nothing behind the field is read.
    return {field, strnlen(field, Size)};
}

int list(const shrResult_s& result) {
    // The items are kept after a failure as well, so the caller can fetch what each party said up
    // to then.
    listed = result.items;
    nextListed = 0;
    return result.isSuccess;
}

int listAndTell(const shrResult_s& result, SharingRequest_s& request) {
    // Overwrites an input field of the request. The values must be read before this, as the
    // arguments in shrRunOperation are.
    request.values[3] = result.code;
    put(request.message, result.message);
    return list(result);
}

int takeListed(SharingRequest_s& request) {
    if (nextListed >= listed.size()) return 0;
    const SharingItem_s& item = listed[nextListed++];
    put(request.itemName, item.name);
    put(request.itemFirst, item.before);
    put(request.itemSecond, item.after);
    return 1;
}

int log(const char* kind, const std::string& text) {
    // Without an open model there is no model folder to log into, so the text goes to the general
    // log. The answer is 0 in both cases and says nothing about success.
    if (db_get_jobname().name.empty()) {
        logPrintf(1, "%s%s\n", kind, text.c_str());
        return 0;
    }
    logger::LogPrintToFileInModelFolder(shrLogFile, "%s%s\n", kind, text.c_str());
    logger::LogSplitLargeFile(shrLogFile, 102'400);
    return 0;
}

int exchangeText(SharingRequest_s& request, bool isGiven) {
    const auto handler = models().CreateSharingHandler();
    if (!handler) return 0;
    if (isGiven) return handler->TakeText(textOf(request.textA));
    std::string text;
    if (!handler->GiveText(text)) return 0;
    put(request.textA, text);
    return 1;
}

int backUp(const std::string& folder, bool isRestoring) {
    const auto handler = models().CreateSharingHandler();
    if (!handler || !(isRestoring ? handler->RestoreBackup(folder) : handler->CreateBackup(folder))) return 0;
    // All three files must exist at the source, when a backup is made as well as when it is
    // restored; the first one missing ends it with 0. To restore, the two paths are swapped. The
    // plug-ins come last, when the files are in place.
    for (const char* name : {"environment.db", "options_model.db", "options_drawings.db"}) {
        std::string from = applJoinPath(db_get_project_directory_name(), name), to = applJoinPath(folder, name);
        if (isRestoring) std::swap(from, to);
        if (!tool_exist_file(from) || !tool_copy_file_with_compression(from, to, false)) return 0;
    }
    return shrRunPlugins(isRestoring ? "RestoreStartSharingBackup" : "CreateStartSharingBackup", folder);
}

}  // namespace

shrResult_s shrWriteOut(const std::string& folder, int mode, const std::string& text) {
    shrResult_s result;
    // Any other mode leaves the result as it was made: no success, code 0 and no items.
    if (!qzAssert(mode >= shrFindOut && mode <= shrWritePacket, "Unsupported mode")) return result;
    result.isSuccess = mode == shrWritePacket ? writePacket(folder, text, result) : findOut(folder, mode, result);
    return result;
}

shrResult_s shrCommitWriteOut(bool isSent, const std::string& folder) {
    shrResult_s result;
    const auto handler = models().CreateSharingHandler();
    if (!handler) return result;
    const model::SharingResult_s committed = handler->CommitWriteOut(1, isSent, folder);
    // Files and catalogs are settled whatever the handler has answered. Only the stores and the
    // plug-ins wait for its success.
    shrCommitFiles(isSent);
    shrCommitCatalogs(isSent);
    append(result.items, committed.items);
    const auto commit = [&](const Store_s& store, SharingItem_s& item) { return store.store->CommitWriteOut(item, isSent); };
    result.isSuccess = committed.success && askStores(result.items, commit) && runPlugins("WriteOutCommit", folder, isSent, result) &&
                       verifyItems(result.items, 0);
    return result;
}

void shrFollowOwnPacket(const std::string& folder) {
    const auto handler = models().CreateSharingHandler();
    if (!handler || !handler->CommitWriteOut(1, true, folder).success) return;
    for (const Store_s& store : stores()) {
        SharingItem_s item;
        // Only a store for which this packet is the next one takes the step. One that was saved
        // later and stands at it already is left alone.
        const bool isBehind = store.store && environment::AcceptsPacket(*store.store, folder, store.file);
        if (isBehind) store.store->CommitWriteOut(item, true);
    }
}

bool shrBeginReadIn(bool isForgettingCaches) {
    if (!models().CheckModel(db_get_full_modelname())) return false;
    if (isForgettingCaches) {
        applDeleteAllViews();
        models().ResetCaches();
        diaRefreshSelectFilterList();
        drEnsureRepresentationCache();
        diaResetCombinationRecords();
        models().ResetCaches();
    }
    selt_unselect_all();
    analysisCloseModelsDialog();
    // From here on the set gathers only what this read-in changes; the warnings, the way back in
    // endCopies and haveOptionsChanged depend on that.
    optOptions_c::Get().ClearRefreshedOptions();
    if (!shrRunPlugins("ReadInStarting", "")) return false;
    if (const auto handler = models().CreateSharingHandler()) handler->PrepareReadIn();
    return true;
}

shrResult_s shrReadIn(const std::string& folder) {
    const Clock_c clock;
    shrResult_s result;
    logger::LogPrintToFileInModelFolder(shrLogFile, "Processing packet from %s\n", folder.c_str());
    tool_rmdir(copiesFolder(), true);  // of a read-in that ended in a crash
    // Belongs to one packet, unlike changedSettings, which goes on growing until
    // shrTakeChangedSettings is called.
    keptSettings.clear();
    packetReadIn = folder;
    if (isAcceptable(folder)) {
        result.isSuccess = runPlugins("ReadIn", folder, false, result);
        logger::LogPrintToFileInModelFolder(shrLogFile, "Model folder files updated (total %ld ms)\n", clock.Milliseconds());
        // The copies must be complete before readPacket changes a store. If a plug-in has failed,
        // neither is done, and shrCommitReadIn finds no copies to put back.
        result.isSuccess = result.isSuccess && copyStores() && readPacket(folder, result.items);
    }
    logger::LogPrintToFileInModelFolder(shrLogFile, "Packet processing complete (total %ld ms)\n", clock.Milliseconds());
    return result;
}

bool shrCommitReadIn(bool isSuccess, bool areOptionsReread, bool isNextToCome) {
    const Clock_c all;
    logger::LogPrintToFileInModelFolder(shrLogFile, "Read-in result: %s.\n", isSuccess ? "OK" : "ERROR");
    // Has to come before the refresh below, which then shows the stores as they were before a
    // failed read-in.
    endCopies(!isSuccess);
    if (isSuccess) {
        // Shared files are taken only now, when the packet has succeeded; a failed one doesn't get
        // this far.
        const shrReadFiles_s files = shrReadFiles(packetReadIn);
        keptSettings.insert(files.kept.begin(), files.kept.end());
        noteChanged(files.changed);
    }
    // Must be worked out before refreshWhatIsKept, which can clear the recorded options;
    // shrRefreshOpenDialogs still needs the answer at the end.
    const bool haveOptionsChanged = areOptionsReread || !optOptions_c::Get().GetRefreshedOptions().empty();
    refreshWhatIsKept(areOptionsReread);

    if (isSuccess) tellKeptSettings();

    const Clock_c ofCommit;
    models().SetCommitMode(true);
    models().CommitChanges();
    models().FinishCommit();
    models().SetCommitMode(false);
    logger::LogPrintToFileInModelFolder(shrLogFile, "Database commit done (%ld ms)\n", ofCommit.Milliseconds());

    const Clock_c ofCallbacks;
    // This alone decides what the function returns. The steps below run even when a plug-in fails,
    // because the model has to be brought to a settled state.
    const bool haveCommitted = shrRunPlugins("ReadInCommit", isSuccess ? "1" : "0");
    std::vector<int> analyses;  // of this user, who tells them from those that have come
    if (analysis::ModelSet_i* all = analysis::Analysis_i::Get()->GetModelSet(); all && isSuccess) analyses = all->GetIds();
    // Takes out the analyses that came with the packet and notes whether there were any: of 1, 2
    // and 5, with 5 having come, 1 and 2 are left and the flag is true. After a failure the list
    // is empty and the flag false.
    const bool haveAnalysesCome = std::erase_if(analyses, model::HasCome);
    if (isNextToCome) model::AwaitNextPacket();
    if (const auto handler = models().CreateSharingHandler()) handler->CommitReadIn(isSuccess);
    // With three packets in a row the first two only add to the set, and the third passes on all
    // resized profiles at once.
    if (!isNextToCome) model::FollowProfiles(std::exchange(resizedProfiles, {}));
    model::SettleMarks(numGetSettings(), isNextToCome);
    drawings::FollowNumbersOfOthers();
    if (!isSuccess) appl_refresh_product_components();  // the definitions are as before
    // count_if and not any_of: TellApart does work of its own and has to be called for each
    // analysis, while any_of would stop at the first one that answers true.
    if (haveAnalysesCome && std::ranges::count_if(analyses, [](int id) { return analysis::TellApart(id, true); })) {
        models().CommitChanges();
        models().ClearUndoLog();  // the results have moved
    }
    logger::LogPrintToFileInModelFolder(shrLogFile, "Commit callbacks done (%ld ms)\n", ofCallbacks.Milliseconds());

    const Clock_c ofViews;
    drResetRepresentationCache();
    const int phase = models().GetCurrentPhase();  // which may have got another number
    applReloadViews();
    // Set again after the views are reloaded, with the number read before that.
    models().SetCurrentPhase(phase);
    shrRefreshOpenDialogs(haveOptionsChanged);
    models().CommitChanges();
    logger::LogPrintToFileInModelFolder(shrLogFile, "Views updated (%ld ms)\n", ofViews.Milliseconds());
    logger::LogPrintToFileInModelFolder(shrLogFile, "Read In commit complete (total %ld ms)\n", all.Milliseconds());
    return haveCommitted;
}

std::string shrTakeChangedSettings() { return std::exchange(changedSettings, {}); }

bool shrTakeBackPackets(const std::vector<std::string>& folders) {
    const auto isReadable = [](const std::string& folder) {
        return shrIsWholePacket(folder) && std::ranges::all_of(stores(), [](const Store_s& store) { return store.store != nullptr; });
    };
    // All folders are checked before the model takes back the first one. The check for null stores
    // also covers the loop below, which uses them untested.
    if (!std::ranges::all_of(folders, isReadable) || !model::TakeBackPackets(folders)) return false;
    for (const std::string& folder : folders) {
        for (const Store_s& store : stores())
            if (!store.store->TakeBack(folder, store.file)) return false;
        shrTakeBackFiles(folder);
        shrTakeBackCatalogs(folder);
    }
    return true;
}

int shrRunOperation(SharingRequest_s& request) {
    const std::string folder = textOf(request.folder), text = textOf(request.textB);
    const int32_t(&values)[4] = request.values;
    switch (request.operation) {
        case 0: return shrStartSharing(text);
        // Only 0 and 1 are passed through; a 7, for example, becomes shrWritePacket, so the check
        // of the mode in shrWriteOut holds for each request.
        case 1: return listAndTell(shrWriteOut(folder, values[0] == 0 || values[0] == 1 ? values[0] : shrWritePacket, text), request);
        case 2: return list(shrCommitWriteOut(values[0] != 0, folder));
        case 3: return shrBeginReadIn(values[1] != 0);
        case 4: return listAndTell(shrReadIn(folder), request);
        // The last parameter is left at false, so through a request each commit counts as the last
        // of its row and passes on the resized profiles.
        case 5: return shrCommitReadIn(values[0] != 0, values[1] != 0);
        case 6: return cmdLaunchSharingChangeManager(nullptr);
        case 7: return takeListed(request);
        case 8: return shrSetSharingState(values[0]);
        case 9: return exchangeText(request, true);
        case 10: return exchangeText(request, false);
        case 11:
        case 12: return log("", text);
        case 13: return log("WARNING: ", text);
        case 14: return log("ERROR: ", text);
        // The run number comes in values[2], success in values[0] and the code in values[3], the
        // same place where listAndTell puts a code for the caller.
        case 15: return shrReportPluginResult(values[2], values[0] != 0, values[3], textOf(request.message));
        case 16: return shrRegisterPlugin(text, values[0] != 0);
        case 17: return backUp(folder, false);
        case 18: return backUp(folder, true);
        default: return 0;
    }
}
