/*
 * Decides whether a run may write a file, and asks before it replaces one outside the model's
 * folder that this model didn't write. MayWrite notes such a file, in memory and in the list on
 * disk, before the caller writes it. The list is read when the open model differs from the one in
 * memory, and a later run recognizes its own files by it. The answer belongs to the diaReplacing_c
 * object, the list to all of them.
 */
#include "dialogs/questions/replacing.h"

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/dstring.h"
#include "dialogs/framework/model_values.h"
#include "dialogs/questions/question.h"
#include "fundora/directory.h"
#include "fundora/file.h"

namespace {

// A list in the model's folder remembers what was written from it, and when by the clock of files: "SECONDS<tab>MODEL<tab>FILE". A copy of
// the model is a job of its own, and a file that somebody has written later is his.
constexpr char listName[] = "/written_elsewhere.txt";

using Seconds_t = std::chrono::seconds::rep;
std::map<std::string, Seconds_t> written;  // by this model
std::string model;
// The variable exists so that the callback is registered at program start. Clearing the model's
// name makes the next query read the list again, even for the same folder.
[[maybe_unused]] const bool isForgotten = diaForgetWithModel([] {
    written.clear();
    model.clear();
});

Seconds_t secondsOf(std::filesystem::file_time_type time) {
    return std::chrono::duration_cast<std::chrono::seconds>(time.time_since_epoch()).count();
}

void readList(const std::string& folder) {
    written.clear();
    model = folder;
    const std::vector<std::string> lines = tool_read_lines(folder + listName);
    for (const std::string& line : lines) {
        // A line without tabs is skipped: npos + 1 wraps to 0, and the second search finds nothing
        // either. Lines naming another folder came along with a copied model and don't count. Of
        // several lines for one file the last wins.
        const size_t first = line.find('\t'), second = line.find('\t', first + 1);
        if (second != line.npos && line.substr(first + 1, second - first - 1) == folder)
            written[line.substr(second + 1)] = std::atoll(line.c_str());
    }
    // Notes are appended, so repeated writing leaves old lines behind. Five lines for two files
    // are more than four, and the list is rewritten with one line for each file.
    if (lines.size() <= 2 * written.size()) return;
    std::string latest;
    for (const auto& [file, time] : written) latest += std::to_string(time) + '\t' + folder + '\t' + file + '\n';
    tools::SaveFile(folder + listName, latest);
}

bool isOwn(const std::string& file) {
    // The time is noted before the file is written, so its own time may be a little later. Noted
    // at 1000, a file dated 1060 still belongs to this model; one dated 1061 doesn't.
    constexpr Seconds_t longestWriting = 60;
    std::error_code error;
    const auto found = written.find(file);
    return found != written.end() && secondsOf(std::filesystem::last_write_time(file, error)) <= found->second + longestWriting;
}

void note(const std::string& file) {
    const Seconds_t now = secondsOf(std::filesystem::file_time_type::clock::now());
    written[file] = now;
    std::ofstream(model + listName, std::ios::app) << now << '\t' << model << '\t' << file << '\n';
}

}  // namespace

bool diaIsWrittenHere(const std::string& path) {
    std::error_code error;
    const std::string folder = sysSystemDirectories_c::GetModelDirectory();
    if (model != folder) readList(folder);
    return isOwn(std::filesystem::weakly_canonical(path, error));
}

bool diaReplacing_c::MayWrite(const std::string& path) {
    if (answer == LEAVE) return false;
    std::error_code error;
    const std::string folder = sysSystemDirectories_c::GetModelDirectory();
    const std::filesystem::path file = std::filesystem::weakly_canonical(path, error);
    const std::filesystem::path inModel = file.lexically_relative(std::filesystem::weakly_canonical(folder, error));
    // The relative path is empty when the two have different roots, as on two drives, and that
    // counts as outside. Files inside the model are neither asked about nor noted.
    if (error || (!inModel.empty() && *inModel.begin() != "..")) return true;
    if (model != folder) readList(folder);
    // One Replace covers the rest of the run. While dialogs are disabled the file is replaced
    // without a question.
    if (answer != REPLACE && diaAreDialogsEnabled() && std::filesystem::exists(file, error) && !isOwn(file)) {
        std::string text = diaGetLabelText("albl_Files_of_another_job");
        StdStringReplaceAll(text, "[FILE]", file.filename().string());
        StdStringReplaceAll(text, "[FOLDER]", file.parent_path().string());
        diaQuestion_c question;
        question.SetTitle("albl_Replace_confirmation");
        question.SetMessage(text.c_str());
        question.SetThirdText("warning");
        question.SetButton1("albl_Replace", REPLACE);
        question.SetButton2("albl__Cancel", LEAVE);
        // Closing the question gives the code of its last button, so it refuses like Cancel.
        answer = question.Ask() == REPLACE ? REPLACE : LEAVE;
        if (answer == LEAVE) return false;
    }
    // New files are noted too, or the next run would take them for another job's.
    note(file);
    return true;
}
