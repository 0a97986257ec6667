/*
 * Holds the filter that picks must pass and a map of filters by view id, and answers all questions
 * about them from that one shared store. A picked hit is first traded for the object it stands for
 * and then tested. A view's filter is built when it is first asked for, from the file that its
 * record names or else from stored text, and serves until the record shows another name or number
 * or the entry is erased. When the model compacts its ids, both kinds of filter are renumbered.
 */
#include "view/selection/filters/view_filters.h"

#include <algorithm>
#include <map>
#include <ranges>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "fundora/log.h"
#include "view/selection/filters/related_objects.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/select_switches.h"
#include "view/space/view_state.h"
#include "view/world/world_views.h"

namespace {

struct ViewFilter_s {
    std::shared_ptr<selViewFilter_c> filter;
    std::string name;  // what the record said: an undo may bring another filter back
    int number;
    // Also true when the file could not be read, so that sel_forget_view_filter_file() drops the
    // entry and the next request tries the file again.
    bool isFromFile;
};

struct Filters_s {
    selSelectFilter_c select;
    std::map<int, ViewFilter_s> ofViews;
    std::string defaultText;
};

Filters_s& filters() {  // never destroyed: the model library may end first
    static Filters_s& all = *new Filters_s;
    return all;
}

// The pick filter runs before grids and reference hits get their final form, so this looks ahead:
// a grid hit is tested as its line if there is one, a reference hit as the holder that the level
// leads to. The hit itself stays unchanged.
int testedObjectOf(const drSelected_s& hit) {
    const sel_select_filter_t& switches = sel_get_select_switches();
    const int type = models().dbGetObjectType(hit.id);
    if ((type == DB_RASTER || type == DB_PLANE) && switches.sel_grid_line)
        if (const int line = models().GetSubObject(hit.id, hit.sub)) return line;
    const bool isAssemblyMode = switches.select_assemblies == 1 || switches.select_objects_in_assemblies == 1;
    return type == DB_FOREIGN_OBJECT && isAssemblyMode ? sel_map_reference_hit(hit).id : hit.id;
}

ViewFilter_s makeFilterOf(const applView_t& view) {
    ViewFilter_s made{sel_create_view_filter(), view.view_filter, view.filter_number, !view.view_filter.empty()};
    if (made.isFromFile && made.filter->LoadFromFile(view.view_filter, ".VObjGrp")) return made;
    if (made.isFromFile) logPrintf(1, "Warning: The view filter %s cannot be read. The view keeps its last rules.\n", made.name.c_str());
    const std::string stored = models().GetFilterText(view.filter_number);
    // The default text serves only a view that names no file and has no stored rules. After a
    // failed file the stored text is taken even if it is empty.
    made.filter->SetRowsFromText(stored.empty() && !made.isFromFile ? filters().defaultText : stored);
    return made;
}

// The parentheses of a row that goes pass to its neighbours.
void removeRow(ObjectGroupRules_t& rows, size_t at) {
    // A copy, since erase() moves the next row into this slot.
    const ObjectGroupRule_s gone = rows[at];
    const auto next = rows.erase(rows.begin() + at);
    // Only the surplus has to move: a row with two opening and one closing parenthesis leaves 1 to
    // pass on. A disabled row leaves 0, and disabled neighbours are passed over below.
    const int opens = gone.isEnabled ? gone.openParentheses - gone.closeParentheses : 0;
    const auto behind = std::ranges::find_if(next, rows.end(), &ObjectGroupRule_s::isEnabled);
    const auto before = std::ranges::find_if(std::reverse_iterator(next), rows.rend(), &ObjectGroupRule_s::isEnabled);
    if (opens > 0 && behind != rows.end()) behind->openParentheses += opens;
    // In "(A or B) and C" without B, opens is -1: A gets one more closing parenthesis and takes
    // over B's joint.
    if (opens < 0 && before != rows.rend()) {
        before->closeParentheses -= opens;
        before->joint = gone.joint;
    }
}

}  // namespace

// The default text for views is kept.
bool sel_reset_filters() {
    filters().select.SetRows({});
    selt_clear_view_filters();
    sel_forget_presentation_filters();  // the next model has its own files
    return true;
}

// ---- Picks

bool sel_set_select_filter(const selSelectFilter_c& filter) {
    filters().select = filter;
    return true;
}

bool sel_load_select_filter(const std::string& name) { return filters().select.LoadByName(name); }
std::unique_ptr<selSelectFilter_c> sel_copy_select_filter() { return std::make_unique<selSelectFilter_c>(filters().select); }

void sel_apply_select_filter_to_picks(drSelection_t& picked) {
    selSelectFilter_c& filter = filters().select;
    if (filter.IsAlwaysTrue()) return;
    const bool othersPass = optOptions_c::Get().GetBool("QZ_FILTER_UNUSED_TYPES_PASS_FILTER");
    std::erase_if(picked, [&](const drSelected_s& hit) { return !filter.PassesFilter(testedObjectOf(hit), othersPass); });
}

bool sel_passes_select_filter(int id) {
    selSelectFilter_c& filter = filters().select;
    return filter.IsAlwaysTrue() || filter.PassesFilter(id, optOptions_c::Get().GetBool("QZ_FILTER_UNUSED_TYPES_PASS_FILTER"));
}

// A filter without rules answers true, so the component stays. Otherwise the piece needs a row
// that lets it pass, whatever the option for unused types says, and a piece such as a cut can't
// speak for the component at all.
bool sel_select_filter_means(int component, int piece) {
    selSelectFilter_c& filter = filters().select;
    if (filter.IsAlwaysTrue() || filter.IsAbout(component)) return true;
    return !BelongsToOnePart(models().dbGetObjectType(piece)) && filter.PassesFilter(piece, false);
}

size_t sel_count_beyond_select_filter(const drSelection_t& picked) {
    selSelectFilter_c& filter = filters().select;
    return static_cast<size_t>(
        std::ranges::count_if(picked, [&](const drSelected_s& hit) { return !filter.IsAbout(testedObjectOf(hit)); }));
}

// ---- Views

bool selt_clear_view_filters() {
    filters().ofViews.clear();
    return true;
}

std::shared_ptr<selViewFilter_c> sel_get_view_filter(const applView_t& view) {
    if (view.id < 1) return nullptr;
    auto& all = filters().ofViews;
    const auto found = all.find(view.id);
    if (found != all.end() && found->second.name == view.view_filter && found->second.number == view.filter_number)
        return found->second.filter;
    // Replaces an outdated entry. Whoever still holds the old shared pointer keeps the old filter.
    return all.insert_or_assign(view.id, makeFilterOf(view)).first->second.filter;
}

bool sel_set_view_filter(applView_t& view, const selViewFilter_c& filter) {
    if (view.id < 1) return false;
    view.filter_number = models().StoreFilterText(filter.GetRowsAsText());
    // Name and number are those of the changed record, so sel_get_view_filter() finds this copy
    // and doesn't read the file again. A record that isn't written back would no longer match, and
    // the filter would be rebuilt from the old number.
    filters().ofViews[view.id] = {std::make_shared<selViewFilter_c>(filter), view.view_filter, view.filter_number, false};
    return true;
}

bool sel_erase_view_filter(int viewId) { return filters().ofViews.erase(viewId); }

void sel_forget_view_filter_file(const std::string& name) {
    std::erase_if(filters().ofViews, [&](const auto& entry) { return entry.second.isFromFile && entry.second.name == name; });
}

bool selUpdateViewFilterMapIdsAfterCompactingCB(const IdMap_t& map) {
    constexpr std::string_view asker = "selUpdateViewFilterMapIdsAfterCompactingCB";
    const auto remap = [&](int from, int& to) { map(from, to, asker); };
    // A second map, because new ids may equal old ones that are still waiting: with 7 to 5 and 5
    // to 3, renumbering in place would mix up two views.
    std::map<int, ViewFilter_s> renumbered;
    for (auto& [view, entry] : filters().ofViews) {
        int id = 0;
        // A view without a new id loses its entry.
        if (!map(view, id, asker)) continue;
        if (entry.number) remap(entry.number, entry.number);
        entry.filter->RemapObjectIds(remap);
        renumbered.emplace(id, std::move(entry));
    }
    filters().ofViews = std::move(renumbered);
    filters().select.RemapObjectIds(remap);
    return true;
}

// Filters that are already built keep their rows; the text counts when the next one is made.
void sel_set_default_view_filter_text(const std::string& text) { filters().defaultText = text; }
const std::string& sel_get_default_view_filter_text() { return filters().defaultText; }

bool sel_get_view_filter_text_for_drawing(int view, std::string& text) {
    applView_t record;
    const applView_t* known = !view ? wrld_get_cached_view_record() : models().ReadObjectRecord(view, DB_VIEW, record) ? &record : nullptr;
    const auto filter = known ? sel_get_view_filter(*known) : nullptr;
    if (!filter) return false;
    // A copy, so that the view's own filter keeps the rows that are removed here.
    ObjectGroupRules_t rows = filter->GetRows();
    // From the last row to the first, so that a removal doesn't shift the rows still to be looked
    // at.
    for (size_t at = rows.size(); at-- > 0;) {
        const std::string& category = rows[at].category;
        if (category == "LogicalBuildingAreaCategory" || category == "loadm_pointload" || category == "co_task") removeRow(rows, at);
    }
    text = sel_rules_to_text(rows);
    return true;
}
