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

// The name of a filter file tells by its extension in which dialog it was made. False: there is no such file. One without rules passes all.
bool findRules(const std::string& filter, std::string& rules) {
    constexpr std::pair<const char*, const char*> dialogs[] = {{"gdf", "diaGADrawingObjectGroup"},
                                                               {"adf", "diaAssemblyDrawingObjectGroupDialogInstance"},
                                                               {"cuf", "diaCUDrawingObjectGroupDialogInstance"},
                                                               {"wdf", "diaSinglePartDrawingObjectGroupDialogInstance"},
                                                               {"vf", "diaDrawingViewObjectGroup"}};
    const size_t dot = filter.rfind('.');
    if (dot == std::string::npos) return false;
    const auto dialog = std::ranges::find(dialogs, filter.substr(dot + 1), [](const auto& row) { return std::string(row.first); });
    if (dialog == std::end(dialogs)) return false;
    int found = 0;
    rules = callbacks().GetDrawingFilterText(filter.substr(0, dot), filter.substr(dot), dialog->second, &found);
    return found != 0;
}

std::vector<Row_s> rowsOf(int world) {
    std::vector<Row_s> rows;
    std::vector<int> types;
    std::vector<std::string> filters, files;
    if (!all().GetClassifierRows(world, types, filters, files)) return rows;
    for (size_t i = 0; i < types.size(); ++i)
        if (std::string rules; findRules(filters[i], rules)) rows.push_back({types[i], rules, files[i]});
    return rows;
}

// The files of the rows that speak of the object, the drawing's before the view's.
std::vector<std::string> filesFor(OwnSettings_e type, int object, const drView_s& view) {
    std::vector<std::string> files;
    if (!state().current || !(view.classifier || all().GetClassifierId())) return files;
    for (const int world : {0, view.world})
        if (world ? view.classifier : all().GetClassifierId())
            for (const Row_s& row : rowsOf(world))
                if (row.type == type && callbacks().PassesFilter(row.rules, object)) files.push_back(row.file);
    return files;
}

}  // namespace

const drView_s& viewFor(OwnSettings_e type, int object, const drView_s& view, drView_s& own) {
    const std::vector<std::string> files = filesFor(type, object, view);
    if (files.empty()) return view;
    own = view;
    for (const std::string& file : files) callbacks().FillStoredAttributes(own.type, 0, file, own);
    return own;
}

void takeOwnDimensioning(drDrawing_s& d, int object, const drView_s& view) {
    for (const grclaViewSetDimensioningRow_c& rule : all().ParseDimensioningRules(all().GetStoredText(view.dimensioning_rules))) {
        std::string rules;  // of the rules that speak of the object the last one counts
        const bool isOfObject = rule.filter.empty() || (findRules(rule.filter + ".vf", rules) && callbacks().PassesFilter(rules, object));
        if (rule.rule == "albl_General" && !rule.parameter.empty() && isOfObject)
            callbacks().FillStoredAttributes(d.type, d.kind, rule.parameter, d);
    }
    for (const std::string& file : filesFor(OWN_DIMENSIONING, object, view)) callbacks().FillStoredAttributes(d.type, d.kind, file, d);
}

}  // namespace drawings
