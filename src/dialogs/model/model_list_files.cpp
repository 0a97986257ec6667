/*
 * Reads and writes two kinds of XML file of one shape: a model's own file, with the long form of
 * its fields, and the list in the models folder, with the short form. Both forms are tables that
 * tie an element's name to a place in diaModelInfo_t, so reading, merging and saving are plain
 * loops over them. Entries read from a file only complete models that are already in diaModelList,
 * so the folder has to be scanned first. Recording the open model scans, merges, changes its
 * entry, saves, and only then replaces the shared list.
 */
#include "dialogs/model/model_list_files.h"

#include <tinyxml2.h>

#include <cstddef>

#include "dialogs/model/model_description.h"
#include "dialogs/model/model_paths.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"

namespace {

constexpr char rootName[] = "VorskGirdexModels", listFileName[] = "VorskGirdexModels.xml";

// Reaches a member by its offset in the record. This suits the char arrays only: In hands on the
// array's size as the limit for copying, and Of counts on a closing zero. The number in row must
// not be listed.
struct Element_s {
    const char* name;
    size_t offset, size;

    std::span<char> In(diaModelInfo_t& model) const { return {reinterpret_cast<char*>(&model) + offset, size}; }
    const char* Of(const diaModelInfo_t& model) const { return reinterpret_cast<const char*>(&model) + offset; }
};
using Form_t = std::span<const Element_s>;

#define ELEMENT(name, member) \
    Element_s { name, offsetof(diaModelInfo_t, member), sizeof(diaModelInfo_t::member) }
// "Name" must stay first in both forms, since complete skips the first element. The texts are the
// format of the files: under a changed one, values already written are no longer found.
constexpr Element_s shortForm[] = {ELEMENT("Name", name),       ELEMENT("Designer", designer),       ELEMENT("Description", description),
                                   ELEMENT("Version", version), ELEMENT("Environment", environment), ELEMENT("Language", language)};
constexpr Element_s longForm[] = {ELEMENT("Name", name),
                                  ELEMENT("Designer", designer),
                                  ELEMENT("Description", description),
                                  ELEMENT("Version", version),
                                  ELEMENT("Language", language),
                                  ELEMENT("Template", template_name),
                                  ELEMENT("Environment", environment),
                                  ELEMENT("IsTemplate", is_template),
                                  ELEMENT("QZ_PROJECT", project_folder),
                                  ELEMENT("QZ_FIRM", firm_folder),
                                  ELEMENT("QZ_SYSTEM", system_folder)};
#undef ELEMENT

void complete(diaModelInfo_t& model, const diaModelInfo_t& entry, Form_t form) {  // its name is its folder's, whatever the entry says
    // Blank values are copied too, so the entry replaces what the model had. Members outside the
    // form keep their values: merging the short form leaves the template's name alone.
    for (const Element_s& element : form.subspan(1)) tools::CopyUtf8(element.In(model), element.Of(entry));
}

bool save(const std::string& path, std::span<const diaModelInfo_t> models, Form_t form) {
    tinyxml2::XMLPrinter printer;
    printer.PushDeclaration(R"(xml version="1.0" encoding="UTF-8" standalone="no")");
    printer.PushUnknown((std::string("DOCTYPE ") + rootName).c_str());
    printer.OpenElement(rootName);
    for (const diaModelInfo_t& model : models) {
        printer.OpenElement("Model");
        for (const Element_s& element : form) {
            printer.OpenElement(element.name);
            printer.PushText(element.Of(model));
            printer.CloseElement();
        }
        printer.CloseElement();
    }
    printer.CloseElement();
    // A file that can't be read compares as different from any text, so it is written.
    return tools::LoadFile(path) == printer.CStr() || tools::SaveFile(path, printer.CStr());  // most saves of a model change nothing here
}

}  // namespace

// --- The file of one model

std::optional<std::vector<diaModelInfo_t>> diaReadModelEntries(const std::string& path) {
    const std::optional<std::string> text = tools::LoadFile(path);
    tinyxml2::XMLDocument document;
    // No value means that the file can't be read or parsed; a sound file without entries gives an
    // empty list instead.
    if (!text || document.Parse(text->data(), text->size()) != tinyxml2::XML_SUCCESS) return {};
    std::vector<diaModelInfo_t> models;
    const tinyxml2::XMLElement* root = document.FirstChildElement(rootName);
    for (auto* entry = root ? root->FirstChildElement() : nullptr; entry; entry = entry->NextSiblingElement()) {
        diaModelInfo_t& model = models.emplace_back();
        // The long form serves for the list file as well: it contains each name of the short one,
        // and elements are found by name, not by order.
        for (const Element_s& element : longForm)
            tools::CopyUtf8(element.In(model), diaGetXmlElementText(entry->FirstChildElement(element.name)));
    }
    return models;
}

diaModelInfo_t diaReadModelFile(const std::string& path) {
    // The model is known by its folder: /m/Hall/ with any file name looks up Hall. One that the
    // last scan didn't list gives a blank record, even if its file exists.
    const auto listed = diaModelList.find(tools::GetFileName(tool_get_dir_from_filename(path)));
    if (listed == diaModelList.end()) return {};
    diaModelInfo_t model = listed->second;
    if (const auto entries = diaReadModelEntries(path); entries && !entries->empty()) complete(model, entries->back(), longForm);
    return model;
}

bool diaWriteModelFile(const std::string& path, const diaModelInfo_t& model) { return save(path, {&model, 1}, longForm); }

bool diaCreateModelFile(const std::string& path) {
    const std::string folder = tool_get_dir_from_filename(path), name = tools::GetFileName(folder);
    if (tool_exist_file_in_directory(tool_get_dir_from_filename(folder), listFileName)) logPrintf(1, "Old Model Xml is not supported!\n");
    diaModelInfo_t model{};
    tools::CopyUtf8(model.name, name);
    // With a database of the folder's name the file gets one entry, in which only the name is
    // filled. Without it just the root is written, which reads back as an empty list.
    return tool_exist_file_in_directory(folder, name + ".db1") ? diaWriteModelFile(path, model) : save(path, {}, longForm);
}

// --- The file of the models folder

bool diaMergeModelsListFile() {
    const auto entries = diaReadModelEntries(diaGetModelsFolder() + listFileName);
    if (!entries) return false;
    bool isAnyKnown = false;
    for (const diaModelInfo_t& entry : *entries)
        if (const auto listed = diaModelList.find(entry.name); listed != diaModelList.end()) {
            complete(listed->second, entry, shortForm);
            isAnyKnown = true;
        }
    return isAnyKnown;
}

bool diaWriteModelsListFile(const std::string& designer, const std::string& description, const std::string& version,
                            const std::string& environment, const std::string& language) {
    const std::string folder = db_get_jobname().folder, name = tools::GetFileName(folder);
    if (folder.empty()) return false;
    // The order matters: the scan empties the list, and the merge brings back what the file says
    // of the other models, which the save would otherwise write as blank. The models folder stays
    // changed even if a later step fails.
    diaSetModelsFolder(tool_get_dir_from_filename(folder));
    diaScanModelsFolder(diaGetModelsFolder());
    diaMergeModelsListFile();
    if (diaModelList.empty()) return false;

    // Work goes on in a copy, so that a failed save leaves the shared list as scanned and merged.
    // The open model is added if the scan didn't find it.
    diaModelList_t list = diaModelList;
    diaModelInfo_t& model = list[name];
    tools::CopyUtf8(model.type, diaModelTypeOfFolder(folder));
    tools::CopyUtf8(model.name, name);
    tools::CopyUtf8(model.designer, designer);
    tools::CopyUtf8(model.description, description);
    // These three keep the merged value when nothing is given, whereas an empty designer or
    // description does replace the old one.
    if (!version.empty()) tools::CopyUtf8(model.version, version);
    if (!environment.empty()) tools::CopyUtf8(model.environment, environment);
    if (!language.empty()) tools::CopyUtf8(model.language, language);

    std::vector<diaModelInfo_t> entries;
    for (const auto& [key, entry] : list) entries.push_back(entry);
    if (!save(diaGetModelsFolder() + listFileName, entries, shortForm)) return false;
    diaModelList = std::move(list);
    return true;
}

// The filler leaves the name blank, which does no harm: diaWriteModelsListFile takes it from the
// open model's folder.
bool diaRecordOpenModel() {
    diaModelInfo_t model{};
    diaFillModelDescription(model);
    return diaWriteModelsListFile(model.designer, model.description, model.version, model.environment, model.language);
}
