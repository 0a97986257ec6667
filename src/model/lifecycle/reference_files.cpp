/*
 * Finds the file that each reference model shows, as a pair of its place within a model's folder
 * and the source where it lies now, and copies those that a copy of the model needs. fileOf builds
 * one pair and drops what cmdMayBeReferenceFile refuses; two functions gather the pairs, and
 * cmdCopyReferenceFiles works from the stricter list. Sources are resolved against the project
 * directory of the moment, so the copying has to be done while the old folder is still the current
 * one.
 */
#include "model/lifecycle/reference_files.h"

#include <algorithm>
#include <optional>
#include <string_view>

#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "corpa/model/reference_files.h"
#include "corpa/objects/co_reference.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "os/new_file.h"
#include "os/path.h"

namespace fs = std::filesystem;

// Any file can be named as a reference model, also in a model from elsewhere. Only what is one leaves this machine, or takes a place here.
bool cmdMayBeReferenceFile(const fs::path& place) {
    // The extension is compared in lower case, so Plan.IFC passes. Two dots count only as a whole
    // part of the path: ../a.ifc is refused, a..b.ifc is not.
    static constexpr std::string_view formats[] = {".ifc", ".ifczip", ".ifcxml", ".dxf", ".dwg", ".stp", ".step", ".igs", ".iges"};
    return std::ranges::find(place, fs::path("..")) == place.end() &&
           std::ranges::find(formats, tools::AsciiLower(place.extension().string())) != std::end(formats);
}

namespace {

std::optional<ModelFile_s> fileOf(int id) {
    rmReferenceObjectAggregate_c reference;
    if (!reference.Select(id) || reference.GetFileName().empty()) return std::nullopt;
    const std::string file = reference.GetFileName(), copy = model::CopyOfReferenceFile(file), path = os::NativePath(file);
    const std::string place = copy.empty() ? path : copy;
    if (!cmdMayBeReferenceFile(place)) return std::nullopt;
    // A relative name is taken from the project's folder: refs/a.ifc in /jobs/Hall has the source
    // /jobs/Hall/refs/a.ifc. A name that starts with a slash is its own source.
    return ModelFile_s{place, path.starts_with('/') ? path : applJoinPath(db_get_project_directory_name(), path)};
}

}  // namespace

std::vector<ModelFile_s> cmdReferencePlaces() {
    std::vector<ModelFile_s> files;
    for (const int id : models().GetReferenceModels())
        if (std::optional<ModelFile_s> file = fileOf(id)) files.push_back(std::move(*file));
    return files;
}

std::vector<ModelFile_s> cmdReferenceFiles(bool onlyReadOnes) {
    std::vector<ModelFile_s> files;
    for (const int id : models().GetReferenceModels()) {
        std::optional<ModelFile_s> file = fileOf(id);
        if (!file || (onlyReadOnes && !models().GetContent(id))) continue;
        // Where place and source are the same file, it is listed without a look at the disk. One
        // that lies elsewhere must exist to be listed.
        const bool isInside = file->source == applJoinPath(db_get_project_directory_name(), file->place);
        if (isInside || tool_exist_file(file->source)) files.push_back(std::move(*file));
    }
    return files;
}

bool cmdCopyReferenceFiles(const std::string& folder) {
    return std::ranges::all_of(cmdReferenceFiles(), [&](const ModelFile_s& file) {
        // A place outside References/ counts as done and is not copied here. The first copy that
        // fails ends the loop, and the result is then false.
        return !file.place.starts_with("References/") || os::CopyFile(file.source, fs::path(folder) / file.place);
    });
}
