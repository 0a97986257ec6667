/*
 * Reads the model named by QZ_STD_PART_MODEL into two look-ups: the marks its parts bear, and the
 * numbering keys that lead to such marks. Read must gather the marks first, because a key counts
 * only if a part bears its mark. Version joins path and file time, so a caller can tell when what
 * it has read is out of date.
 */
#include "corpa/model/standard_parts.h"

#include "corpa/model/hooks.h"
#include "corpa/model/number_run.h"
#include "corpa/model/state.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"
#include "corpa/store/store.h"
#include "fundora/common.h"
#include "fundora/directory.h"
#include "fundora/file.h"

namespace model {

namespace {

std::string pathOfModel() {  // a folder, also one beside that of the open model, or the file in it
    const std::string name = options::Instance() ? options::Instance()->GetString("QZ_STD_PART_MODEL") : std::string();
    if (name.empty() || name.ends_with(".db1")) return name;
    // With /m/a/a.db1 open, the name "std" leads to /m/std/std.db1.
    const std::string own = tool_get_dir_from_filename(state().path),
                      folder = tool_create_full_filename(tool_get_dir_from_filename(own), name);
    return tool_create_full_filename(folder, tools::GetFileName(folder) + ".db1");
}

}  // namespace

std::string StandardParts_c::Version() {
    const std::string path = pathOfModel();
    return path.empty() ? path : path + ' ' + std::to_string(tool_get_file_modification_time(path));
}

std::shared_ptr<const StandardParts_c> StandardParts_c::Read() {
    const auto parts = std::make_shared<StandardParts_c>();
    const std::string path = pathOfModel();
    if (path.empty()) return parts;
    // A store of its own, so the open model is not touched.
    store::Store_c content;
    if (!content.Load(path).ok) {
        printError("Error: the model of standard parts could not be read: %s\n", path.c_str());
        return nullptr;
    }
    for (const int id : content.Ids(DB_PART))
        if (const auto* part = content.Get<db_part_s>(id); part && part->number.number)
            parts->marks.emplace(part->number.prefix, part->number.number);
    // Keys are filed without a leading alikeSign; if two become equal, the first one stays.
    for (const int id : content.Ids(DB_NUMBERING_SERIES))
        if (const auto* series = content.Get<db_numbering_s>(id); series && series->kind == 0)
            for (const auto& [key, number] : series->numbers)
                if (parts->Has(series->prefix, number))
                    parts->byKey.emplace(key.substr(key.starts_with(alikeSign) ? alikeSign.size() : 0),
                                         db_number_s{series->prefix, number, 0, 0});
    return parts;
}

// The pointer is good as long as this object lives.
const db_number_s* StandardParts_c::Find(const std::string& key) const {
    const auto found = byKey.find(key);
    return found == byKey.end() ? nullptr : &found->second;
}

}  // namespace model
