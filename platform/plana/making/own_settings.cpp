// Settings for single objects: rows of type, filter and attribute file, of the drawing and of its views.

#include <algorithm>

#include "plana/making/making.h"
#include "plana/state.h"

namespace drawings {

namespace {

struct Row_s {
    int type = 0;
    std::string rules, file;
};

// The name of a filter file tells by its extension in which dialog it was made.
std::string rulesOf(const std::string& filter) {
    constexpr std::pair<const char*, const char*> dialogs[] = {{"gdf", "diaGADrawingObjectGroup"},
                                                               {"adf", "diaAssemblyDrawingObjectGroupDialogInstance"},
                                                               {"cuf", "diaCUDrawingObjectGroupDialogInstance"},
                                                               {"wdf", "diaSinglePartDrawingObjectGroupDialogInstance"},
                                                               {"vf", "diaDrawingViewObjectGroup"}};
    const size_t dot = filter.rfind('.');
    if (dot == std::string::npos) return {};
    const auto dialog = std::ranges::find(dialogs, filter.substr(dot + 1), [](const auto& row) { return std::string(row.first); });
    if (dialog == std::end(dialogs)) return {};
    int found = 0;
    return callbacks().GetDrawingFilterText(filter.substr(0, dot), filter.substr(dot), dialog->second, &found);
}

std::vector<Row_s> rowsOf(int world) {
    std::vector<Row_s> rows;
    std::vector<int> types;
    std::vector<std::string> filters, files;
    if (!all().GetClassifierRows(world, types, filters, files)) return rows;
    for (size_t i = 0; i < types.size(); ++i)
        if (const std::string rules = rulesOf(filters[i]); !rules.empty()) rows.push_back({types[i], rules, files[i]});
    return rows;
}

}  // namespace

bool takeOwnSettings(model::store::Record_s& record, OwnSettings_e type, int kind, int object, const drView_s& view) {
    bool taken = false;
    if (!state().current || !(view.classifier || all().GetClassifierId())) return taken;
    for (const int world : {0, view.world})
        if (world || all().GetClassifierId())
            for (const Row_s& row : rowsOf(world))
                if (row.type == type && callbacks().PassesFilter(row.rules, object))
                    taken |= callbacks().FillStoredAttributes(record.type, kind, row.file, record) != 0;
    return taken;
}

}  // namespace drawings
