/*
 * Reads the list of applications and the definition file of each into one table, then answers from
 * it which program computes a component, where its folder and help lie, and how to start it. In a
 * definition file, a name with an integer behind it opens a group, and the lines after it become
 * records of that group until the next one opens. The search by component number takes the first
 * match in reading order, so files read earlier win. Lookups find nothing until one of the two
 * reading functions has filled the table.
 */
#include "components/inp/applications.h"

#include <algorithm>
#include <optional>

#include "base/messages/message.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "base/tools/tool_scan.h"
#include "component_client/channel.h"
#include "components/inp/application_help.h"
#include "components/inp/tokens.h"
#include "components/rpc/launch.h"
#include "dialogs/object/engine/records.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "os/environment.h"

namespace {

std::vector<InpApplication_s> applications;

std::string option(std::string_view name) { return optOptions_c::Get().GetString(name); }
bool isPath(const std::string& name) { return name.find_first_of("/\\") != std::string::npos; }

// An option that is undefined or empty gives way to the environment variable of the same name. An
// empty result becomes no value, so a caller can go on to its next name.
std::optional<std::string> appl_get_option_value(const std::string& name) {
    std::string value = optOptions_c::Get().GetOptionType(name) ? option(name) : "";
    if (value.empty()) value = os::GetEnv(name);
    return value.empty() ? std::optional<std::string>() : value;
}

std::string expanded(const std::string& text) { return toolExpandVariables(text, "%", "%", appl_get_option_value); }

// The quoted text or the word that the line begins with, and what stands behind it.
std::pair<std::string, std::string> splitName(const std::string& line) {
    // For the line "my joints" 12 the closing quote is at 10, so the name is the 9 characters from
    // 1 and the rest is " 12". Without a closing quote the name runs to the end of the line. A
    // line that starts with a blank gives an empty name, which the readers skip.
    const bool isQuoted = line.starts_with('"');
    const size_t end = std::min(isQuoted ? line.find('"', 1) : line.find_first_of(" \t"), line.size());
    return {line.substr(isQuoted, end - isQuoted), line.substr(std::min(end + 1, line.size()))};
}

std::vector<std::string> listedApplications(const std::string& folder) {
    std::vector<std::string> names;
    if (const ToolFilePtr list = tool_open(applJoinPath(folder, "applications.inp"), "r")) {
        for (std::string line; inp_read_line(list.get(), line);)
            if (std::string name = splitName(line).first; !name.empty()) names.push_back(std::move(name));
        return names;
    }
    // Only a list that cannot be opened leads to the folder search; one that opens but is empty
    // gives no names.
    logText(1, "Error opening QZ_APPLICATIONS/applications.inp:\n");
    for (const std::string& name : tool_get_dir_files(folder))
        if (tool_exist_file_in_subdirectory(folder, name, "application.inp")) names.push_back(name);
    return names;
}

}  // namespace

void appl_read_applications_list() {
    applications.clear();
    for (const std::string& name : listedApplications(appl_get_applications_folder())) appl_read_application_file(name);
    std::optional<std::string> data = appl_get_option_value("QZUSERDATADIR");
    if (!data) data = appl_get_option_value("QZDATADIR");
    // The slash in this argument makes appl_get_application_path take it as a folder of its own.
    // Because it is read last, a program that an earlier file names keeps that file as its first
    // application.
    if (data) appl_read_application_file(applJoinPath(*data, "Runtime/plugins"));
}

bool appl_read_application_file(const std::string& application) {
    const bool isSmall = optOptions_c::Get().GetBool("QZ_USE_SMALL_RESOLUTION");
    const std::string path = applJoinPath(appl_get_application_path(application), isSmall ? "application_1024.inp" : "application.inp");
    const ToolFilePtr file = tool_open(path, "r");
    if (!file) logPrintf(1, "Information: Could not open application.inp: '%s'\n", path.c_str());
    int groupNumber = 0;
    std::string group;
    for (std::string line; file && inp_read_line(file.get(), line);) {
        const auto [name, rest] = splitName(line);
        if (name.empty()) continue;
        // With "basic_joints.exe 11" the records that follow get group number 11 and this program.
        // Records before the first such line have number 0 and an empty group.
        if (inp_scan_integer(rest, groupNumber)) {
            group = expanded(name);
            continue;
        }
        // The search runs before the new record is added. If folders A and B both name the same
        // program, the records from B find one from A and take over its firstApplication, so all
        // of them point to A.
        const auto first = std::ranges::find(applications, group, &InpApplication_s::group);
        applications.push_back(
            {groupNumber, application, expanded(name), group, first == applications.end() ? application : first->firstApplication});
    }
    return !applications.empty();
}

const std::vector<InpApplication_s>& inp_applications() { return applications; }

std::string appl_get_applications_folder() {
    if (std::string folder = option("QZ_APPLICATIONS"); !folder.empty()) return folder;
    std::vector<std::string> candidates = applSplitAtSeparator(option("QZ_INP"), ';');
    for (std::string& candidate : candidates) candidate = applJoinPath(candidate, "../../applications");
    const auto found = std::ranges::find_if(candidates, [](const std::string& folder) { return tool_exist_directory(folder); });
    // When none of the folders exists, the first candidate is returned all the same; the current
    // folder is used only when there are no candidates.
    return found != candidates.end() ? *found : candidates.empty() ? "." : candidates[0];
}

std::string appl_get_application_path(const std::string& application) {
    return isPath(application) ? application : applJoinPath(appl_get_applications_folder(), application);
}

std::string appl_get_input_file_path(const std::string& file, const std::string& application) {
    return isPath(file) ? file : applJoinPath(appl_get_application_path(application), file);
}

std::string appl_get_developer_name(int developer) {
    const std::string number = std::to_string(developer), key = "developer_" + number;
    return msgGetTextOrDefault("add_on_developers", key, number);
}

bool appl_find_application(int component, InpApplication_s& record) {
    const auto found = std::ranges::find(applications, models().GetApplicationNumber(component), &InpApplication_s::groupNumber);
    if (found == applications.end()) return false;
    record = *found;
    return true;
}

int appl_start_application(const std::string& program) {
    // A program has one record for each of its definition files, so a launch that returns 0 is
    // followed by a try with the next matching record.
    for (const InpApplication_s& record : applications)
        if (component::WithoutEnding(record.group) == component::WithoutEnding(program))
            if (const int result = LaunchComponentApplication(record.application, record.group)) return result;
    return 0;
}

bool inp_get_current_application_help(std::string& folder, std::string& name) {
    InpApplication_s record;
    const od_object_s* object = od_current_object();
    if (!object || !appl_find_application(object->number, record) || record.group.empty()) return false;
    // Several applications can share a program, and its help is looked up in the folder of the
    // first that names it. Both results stay untouched when the function returns false.
    folder = appl_get_application_path(record.firstApplication);
    name = toolStripExtension(tools::GetFileName(record.group));
    return true;
}
