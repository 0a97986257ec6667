#include "dialogs/attributes/attribute_files.h"

#include <algorithm>
#include <map>

#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_format.h"
#include "base/attributes/attribute_resources.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "fundora/file.h"
#include "shell/settings/attribute_records.h"

namespace {

constexpr dia_attr_dialog_t dialogs[] = {
#include "dialogs/attributes/attribute_dialogs.inc"
};
constexpr gr_resource_map_entry_t recordNames[] = {
#include "dialogs/attributes/attribute_records.inc"
};

void registerModelResources() {
    SetAttributeResourceTable(diaRecordLayouts());
    SetAttributeResourceMap(recordNames);
}

std::string fileOf(const char* set, const char* extension) { return SanitizeAttributeFileName(extension, set ? set : ""); }

}  // namespace

void* dia_attr_dialog_t::Record() const { return diaRecordOfDialog(dialog); }

std::span<const dia_attr_dialog_t> diaAttributeDialogs() { return dialogs; }

const dia_attr_dialog_t* diaFindAttributeDialogEntry(const char* dialog) {
    const auto found = std::ranges::find(dialogs, std::string_view(dialog ? dialog : ""), &dia_attr_dialog_t::dialog);
    return found == std::end(dialogs) ? nullptr : found;
}

void diaResetDialogRecords() {
    static std::map<std::string_view, std::string> initial;  // the bytes of all fields
    registerModelResources();
    for (const dia_attr_dialog_t& row : dialogs) {
        void* const record = row.Record();
        if (!record || row.dialog == std::string_view("dia_option_settings")) continue;  // options are read for each model
        const auto [known, isFirst] = initial.try_emplace(row.dialog);
        std::string& bytes = known->second;
        size_t at = 0;
        grVisitAttributeFields(FindAttributeResourceName(row.record), "", record,
                               [&](const std::string&, const gr_resource_field_t& field, void* address) {
                                   char* const value = static_cast<char*>(address);
                                   isFirst ? void(bytes.append(value, field.size)) : void(bytes.copy(value, field.size, at));
                                   at += field.size;
                               });
    }
}

int diaReadDialogAttributeFile(const char* recordName, void* record, const char* set, const char* extension) {
    registerModelResources();
    return ReadAttributeFileFromFolders(fileOf(set, extension), record, recordName);
}

int diaReadSelectFilterFile(const char* set, void* filter) {
    return set && filter && diaReadDialogAttributeFile("dia_select_filter", filter, set, ".msf");
}

int diaWriteDialogAttributeFile(const char* recordName, const void* record, const char* set, const char* extension, const char* keyPrefix) {
    registerModelResources();
    return WriteAttributeFile(fileOf(set, extension), record, recordName, keyPrefix) || diaAskContinueAfterFailedSave();
}

bool diaWriteRecordsToFile(std::span<const diaRecordInFile_s> records, const char* set, const char* extension) {
    registerModelResources();
    const std::string file = fileOf(set, extension);
    ToolFile_c* stream = OpenAttributeFile(file, "w");
    const bool isWritten = std::ranges::all_of(
        records, [&](const diaRecordInFile_s& each) { return WriteAttributeResource(stream, each.name, each.record, each.name); });
    if (isWritten && CloseAttributeFile(stream, file, "w")) return true;
    if (!isWritten) DropAttributeFile(stream, file);
    return diaAskContinueAfterFailedSave();
}

bool diaAskContinueAfterFailedSave() {
    const std::string message = diaGetLabelText("albl_Saving_failed_for_file") + (":\n" + GetLastAttributeFileName()) + ". \n" +
                                diaGetLabelText("albl_Do_you_wish_to_continueQ") + "\n";
    return kit_dad_displayquestiondialog(diaGetLabelText("lbl_save_defaults"), "main_frame", "win_question", message.c_str(),
                                         diaGetLabelText("albl__Yes"), diaGetLabelText("albl__No"), nullptr, nullptr, nullptr,
                                         nullptr) == 1;
}

bool diaIsSetNamed(const std::string& set) {
    const bool isNamed = set.find_first_not_of(' ') != set.npos;
    isNamed ? msgClearInfo() : msgShowInfo("info", "name_set_first");
    return isNamed;
}

std::string diaFindAttributeFile(const char* extension, const char* set) {
    return extension ? FindAttributeFileInFolders(fileOf(set, extension)) : std::string();
}
