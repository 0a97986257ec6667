/*
 * Writes databases out as text files, and adds small commands for a test and for the log.
 * dump_command takes the part of its parameter before '|' and adjusts the check boxes, dumps a
 * named or picked file through dumpFile, or dumps the open model from a temporary copy. Both kinds
 * of dump end in write, which reads the check boxes at that moment, so they must be set before a
 * dump starts.
 */
#include "misc/maintenance/database_dump.h"

#include <algorithm>
#include <fstream>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "base/process/appl_path.h"
#include "base/tools/tool_dstring.h"
#include "corpa/store/store.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/process.h"
#include "fundora/text.h"
#include "os/path.h"
#include "tables/memora.h"

namespace {

// These serve both as check box names and as commands, so dump_command can look up a box with the
// very string it was given.
constexpr const char *writeGuids = "DumpWriteGuids", *limitRows = "DumpUseRowCountLimit", *onlyCount = "DumpUseRowCountLimitZero";

// Kept outside the functions because the file selection box calls dumpFile with nothing but a
// path.
bool isSilent = false;  // as the last FILE command said

// A box that can't be read counts as off.
bool isOn(const char* item) {
    int value = 0;
    return diaGetCheckValue(item, &value) && value;
}

void tellFailure(const std::string& path) { logPrintf(1, "The dump %s could not be written.\n", path.c_str()); }

void write(const std::string& path, bool isShown, const std::string& database, const std::string& kind) {
    dbv::DumpDatabase_c dump(path);
    dump.SetTryWriteDbvGuids(isOn(writeGuids));
    // With both boxes on, the row count of 0 wins over the limit; -1 is passed when neither is on.
    dump.SetMaxTableRowCount(isOn(onlyCount) ? 0 : isOn(limitRows) ? 10000 : -1);
    if (!dump.Write(database, kind))
        tellFailure(path);
    else if (isShown)
        tools::OpenDocument(path);
}

// --- Database files

struct Kind_s {
    const char *name, *kind;
    bool isWhole;  // the whole name, else its end
    bool mayBeIncremental = false;
};
// The first match wins, so whole names stand before the endings: qzlib.db1 would otherwise match
// .db1 and be dumped as a model. Names here must be in lower case, as dumpFile compares them with
// a lowered name.
constexpr Kind_s kinds[] = {{"qzlib.db1", "library", true},
                            {"qzlib.db1.bak", "library", true},
                            {"qz_lib.db1", "library", true, true},
                            {"1.db1", "model", true, true},
                            {".db1", "model", false},
                            {".db1.bak", "model", false},
                            {".db2", "numbering", false},
                            {".db2.bak", "numbering", false},
                            {".db3", "plandb", false},
                            {".db3.bak", "plandb", false},
                            {".dg", "drawing", false},
                            {"environment.db", "env_attributes", true},
                            {"env.db", "env_attributes", true},
                            {".db6", "analysismodel", false},
                            {".db5", "analysisresults", false},
                            {"options_model.db", "env_options", true},
                            {"optmodel.db", "env_options", true},
                            {"options_drawings.db", "env_options", true},
                            {"optdrawings.db", "env_options", true}};

bool isFullIncremental(const std::string& path) {  // by the packet's number beside it
    const std::string folder = tool_get_dir_from_filename(path);
    int order = 0;
    // The first of the two files that opens decides, even when its first line holds no number;
    // order then stays 0.
    for (const char* name : {"order", "packet.dat"})
        if (ToolFilePtr file = tool_open(applJoinPath(folder, name), "r")) {
            std::string line;
            if (tool_read_line(file.get(), line)) order = tool_atoi(line.c_str());
            break;
        }
    // 1 is the first packet, which is the full one, and 2 or more a later one. With 0 or less
    // there is no usable number and the user has to say.
    if (order > 0) return order == 1;
    return kit_dad_displayquestiondialog("Write Dump", "main_frame", "win_question", "Choose incremental file type", "Incremental",
                                         "Full incremental (first)", nullptr, nullptr, nullptr, nullptr) == 2;
}

// A file of an unknown type writes no dump, but its folder is still remembered for the next
// selection.
int dumpFile(const char* path) {
    if (!path || !*path) return 0;
    const std::string name = tools::AsciiLower(tools::GetFileName(path));
    // House.DB1 is compared as house.db1: no whole name equals it, so the ending .db1 makes it a
    // model.
    const auto known =
        std::ranges::find_if(kinds, [&](const Kind_s& kind) { return kind.isWhole ? name == kind.name : name.ends_with(kind.name); });
    if (known != std::end(kinds)) {
        std::string kind = known->kind;
        if (known->mayBeIncremental && isFullIncremental(path)) kind += "_full_incremental";
        // The ending is added, not replaced, so house.db1 and house.db2 get separate dumps,
        // house.db1.txt and house.db2.txt.
        write(std::string(path) + ".txt", !isSilent, path, kind);
    }
    const std::string folder = tool_exist_directory(path) ? path : tool_get_dir_from_filename(path);
    diaSetRegistryString("Options", "Dump", "LastFolder", folder.c_str());
    return 0;
}

void chooseFile() {
    const std::string last = diaGetRegistryText("Options", "Dump", "LastFolder");
    // The remembered folder may be gone by now, or none may have been stored yet.
    const std::string folder = tool_exist_directory(last) ? last : optOptions_c::Get().GetString("QZ_RUNPATH");
    kit_dad_setfileselectionparameters(folder.c_str(), "", "");
    kit_dad_displayfileselectionbox("Select database file", dumpFile);
}

}  // namespace

int dump_command(const char* parameter) {
    const std::string text = parameter ? parameter : "", command = text.substr(0, text.find('|'));
    // Without a '|' the rest is empty; only exactly "|silent" keeps the dump from being opened
    // afterwards.
    const bool silent = text.substr(command.size()) == "|silent";
    if (command.empty() || command == writeGuids) return 1;
    if (command == limitRows || command == onlyCount) {  // one or the other
        // Turning one box on turns the other off; turning it off leaves the other alone.
        if (isOn(command.c_str())) diaSetCheckValue(command == limitRows ? onlyCount : limitRows, 0);
        return 1;
    }
    if (command.starts_with("FILE")) {
        isSilent = silent;
        const size_t equals = command.find('=');
        // "FILE=a" has its '=' at 4, below 5, and dumps a. "FILE=" has it at 4, not below 4, and
        // plain "FILE" gives npos, so both open the selection box.
        equals < command.size() - 1 ? void(dumpFile(command.c_str() + equals + 1)) : chooseFile();
        return 1;
    }
    const std::string folder = db_get_project_directory_name();
    if (folder.empty() || !tool_is_valid_filename(command)) return 1;
    const std::string path = applJoinPath(folder, command + ".txt");
    const std::string copy = os::TemporaryFile("dump", ".db1");  // with what is not saved yet
    // A name other than "model" that gets this far is only reported as a failure, like a save that
    // didn't work.
    if (command == "model" && model::store::Db().Save(copy))
        write(path, !silent, copy, command);
    else
        tellFailure(path);
    // Comes last because write reads from the copy; it runs after a failure too.
    tool_remove_file(copy);
    return 1;
}

int test_model_sharing(const char* parameter) {
    if (std::string_view(parameter ? parameter : "") == "CompactDbIds") CallDotNetStaticMethod("SharingAPITest1", "SharingTestRun");
    return 1;
}

int log_print_separator() {
    static int count = 0;
    // 5 + 5 + 2 + 68 characters make a line of 80, up to a count of 99999.
    logPrintf(1, "%s%5d%s\n", "---< ", ++count, (" >" + std::string(68, '-')).c_str());
    return 1;
}
