/*
 * Collects arrow types that are installed as files and brings them into dialog fields. The folders
 * are searched at the first request and the result is kept, so files added later go unnoticed.
 * Pictures fill an option menu, while the listed numbers replace small ones found in a field.
 */
#include "drawings/attributes/arrow_types.h"

#include <cstdlib>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/find_files.h"

namespace {

constexpr std::string_view prefix = "dr_dialog_arrow_type_";

std::vector<int> listedTypes() {
    std::vector<int> types;
    const std::string path = tools::LocateFile(optOptions_c::Get().GetString("GRK_SYMBOLPATH"), "arrows.txt");
    // One line is read, so the whole list has to stand in it. Without a file the list is empty and
    // TranslateArrowTypeField changes nothing.
    if (const ToolFilePtr file = path.empty() ? ToolFilePtr() : tool_open(path, "r"))
        for (const std::string& type : applSplitAtSeparator(tools::ReadLineIgnoreComments(file.get()), ','))
            types.push_back(std::atoi(type.c_str()));
    return types;
}

gratArrowTypes_s readTypes() {
    gratArrowTypes_s found;
    found.listed = listedTypes();
    const std::vector<std::string> folders = applSplitAtSeparator(optOptions_c::Get().GetString("FNK_BMPPATH"), ';');
    for (const std::string& file : tools::FindFilesInDirectories(folders, std::regex(std::string(prefix) + ".*\\.bmp"))) {
        found.bitmaps.push_back(file.substr(0, file.rfind('.')));
        // At most three characters after the prefix count: "012.bmp" gives 12, and "7.bmp" gives
        // 7, as atoi stops at the dot.
        found.types.push_back(std::atoi(file.substr(prefix.size(), 3).c_str()));
    }
    return found;
}

}  // namespace

const gratArrowTypes_s& GetArrowTypeLists() {
    static const gratArrowTypes_s types = readTypes();
    return types;
}

bool FillArrowTypeOptionMenu(const char* field) {
    const gratArrowTypes_s& found = GetArrowTypeLists();
    if (found.types.empty()) return false;
    std::vector<const char*> bitmaps, labels(found.types.size(), "");
    for (const std::string& bitmap : found.bitmaps) bitmaps.push_back(bitmap.c_str());
    return kit_dad_setoptionmenulistint(field, bitmaps.data(), labels.data(), found.types.data(), int(found.types.size())) == FNK_ERROR_OK;
}

// The field's number is a position in the list: with "5,8" a 1 becomes 8, while a 2 stays for want
// of an entry. A second call would translate a result from 0 to 3 again.
void TranslateArrowTypeField(const char* field) {
    const std::vector<int>& listed = GetArrowTypeLists().listed;
    int type = -1;
    if (listed.empty() || !diaGetFieldValue(field, &type) || type < 0 || type > 3 || size_t(type) >= listed.size()) return;
    diaSetFieldValue(field, &listed[size_t(type)]);
}
