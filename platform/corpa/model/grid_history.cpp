/*
 * Keeps the former states of the grids as text, one entry after the other, each headed by a line
 * "S stamp". gridHistory adds an entry only if the grids differ from the last one, and GridsThen
 * reads the text up to a given stamp. A model without a stored history starts from what
 * beginGridHistory has noted, so that must be called before the grids are changed.
 */
#include "corpa/model/grid_history.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>
#include <string_view>

#include "corpa/model/events.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/store/body.h"

namespace model {

namespace {

struct Begin_s {
    std::string text;
};

// Lines "G guid body" for each grid, and below it "P guid body" for each of its planes.
std::string asText(const GridStates_t& grids) {
    std::string text;
    const auto add = [&text](const char* kind, const store::Guid_s& guid, const store::Record_s& record) {
        text += kind + guid.Text() + ' ';
        store::WriteBody(record, text);
        text += '\n';
    };
    for (const GridState_s& state : grids) {
        add("G ", state.guid, state.grid);
        for (const auto& [guid, plane] : state.planes) add("P ", guid, plane);
    }
    return text;
}

// Empty for a model without grids, without even a stamp line.
std::string entryNow() {
    const std::string grids = asText(GridsIn(db()));
    return grids.empty() ? grids : "S " + std::to_string(currentStamp()) + '\n' + grids;
}

std::string historyOf(const store::Store_c& model) {
    const std::string stored = model.Extra(gridBlock);
    // The noted beginning belongs to the open model only; a copy without a history has none.
    return stored.empty() && &model == &db() ? perModel<Begin_s>().text : stored;
}

}  // namespace

GridStates_t GridsIn(const store::Store_c& model) {
    GridStates_t grids;
    for (const int id : model.Ids(DB_RASTER)) {
        GridState_s& state = grids.emplace_back(model.Find(id)->guid, *model.Get<db_grid_s>(id));
        for (const int plane : model.Referrers(id, DB_PLANE))
            state.planes.emplace_back(model.Find(plane)->guid, *model.Get<db_plane_s>(plane));
    }
    return grids;
}

std::optional<GridStates_t> GridsThen(const store::Store_c& model, int stamp) {
    std::istringstream lines(historyOf(model));
    std::optional<GridStates_t> grids;
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with("S ")) {
            // Relies on rising stamps. With entries 5, 9 and 14, stamp 10 stops at 14 and gives
            // the grids of 9; stamp 4 stops at once and gives none.
            if (std::atoi(line.c_str() + 2) > stamp) break;
            // Each entry is a full state, so what was read before is dropped.
            grids.emplace();
            continue;
        }
        // The GUID starts after the kind letter and its blank. The body is all after the next
        // blank and may have blanks itself.
        const size_t blank = line.find(' ', 2);
        if (!grids || blank == line.npos) continue;
        const store::Guid_s guid = store::Guid_s::Parse(line.substr(2, blank - 2));
        const std::string_view body = std::string_view(line).substr(blank + 1);
        store::Unknown_t unknown;
        if (line.starts_with("G "))
            store::ReadBody(body, grids->emplace_back(guid).grid, unknown);
        else if (!grids->empty())
            store::ReadBody(body, grids->back().planes.emplace_back(guid, db_plane_s()).second, unknown);
    }
    return grids;
}

void beginGridHistory() {
    if (db().Extra(gridBlock).empty()) perModel<Begin_s>().text = entryNow();
}

std::string gridHistory() {
    const std::string known = historyOf(db()), now = entryNow();
    // Compared without the stamp line, as a new stamp alone is no change. If there are no grids
    // now, the rest is empty, every text ends with it, and the history stays as it is.
    return known.ends_with(now.substr(std::min(now.size(), now.find('\n') + 1))) ? known : known + now;
}

}  // namespace model
