#include "corpa/model/drawing_files.h"

#include <filesystem>
#include <set>
#include <unordered_set>

#include "corpa/model/state.h"
#include "corpa/records/types.h"
#include "corpa/store/fields.h"
#include "corpa/store/recall.h"
#include "fundora/directory.h"
#include "os/text.h"

namespace model {

namespace {

struct Entry_c : store::FieldVisitor_i {  // of the list of drawings, whose struct is not known here
    explicit Entry_c(const store::Record_s& record) { record.Clone()->Visit(*this); }
    bool BeginStruct(std::string_view) override { return false; }
    void Value(std::string_view name, std::string& value) override {
        if (name == "file") file = os::ToLower(value);
    }
    void Value(std::string_view name, bool& value) override {
        if (name == "exists") exists = value;
    }
    std::string file;
    bool exists = true;  // false: deleted, and kept for undo
};

}  // namespace

void DropNeededDrawingFiles(std::vector<std::string>& files) {
    std::unordered_set<std::string> needed;
    const auto drop = [&] { std::erase_if(files, [&](const std::string& file) { return needed.contains(os::ToLower(file)); }); };
    const auto add = [&](const store::Record_s& record) { needed.insert(Entry_c(record).file); };
    for (const int id : db().Ids(DB_DRAWING)) add(*db().Find(id)->record);
    store::EachInSteps(db(), DB_DRAWING, add);
    drop();
    if (files.empty()) return;  // mostly, and it takes long to look through the files of a large model

    const auto addListed = [&](const store::Record_s& record) {  // no undo reaches back into a file
        if (Entry_c entry(record); entry.exists) needed.insert(std::move(entry.file));
    };
    const std::string folder = db_get_project_directory_name(), autosaved = db_get_auto_save_jobname(folder, false);
    std::set<std::string> places{folder, autosaved};
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(autosaved, error))  // what broken sessions have left
        if (entry.path().filename().string().starts_with(".session_left")) places.insert(entry.path().string());
    for (const std::string& place : places)
        for (const std::string& file : tool_get_files_from_dir(place)) {  // model.db1, model.db1.bak, model.db1_eva
            if (file.find(".db1") == file.npos) continue;
            if (!store::EachInFile(tool_create_full_filename(place, file), DB_DRAWING, addListed)) files.clear();
            drop();
            if (files.empty()) return;
        }
}

}  // namespace model
