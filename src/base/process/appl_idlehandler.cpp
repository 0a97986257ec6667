#include "base/process/appl_idlehandler.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace {

struct applIdleEntry_t {
    applIdleFunction_t function;  // null: a free slot
    int period;
};

std::vector<applIdleEntry_t> entries;
size_t cursor = 0;  // the entry whose turn is next
int tick = 1;       // passes begun

auto findEntry(applIdleFunction_t function) { return std::ranges::find(entries, function, &applIdleEntry_t::function); }

}  // namespace

int applAddIdleFunction(int period, applIdleFunction_t function) {
    if (!function) return 0;
    const applIdleEntry_t entry{function, std::max(period, 1)};
    if (const auto free = findEntry(nullptr); free != entries.end())
        *free = entry;
    else
        entries.push_back(entry);
    return 1;
}

void applRemoveIdleFunction(applIdleFunction_t function) {
    // The slot stays, so that the entries behind it keep their turn in a pass that has begun.
    if (const auto found = findEntry(function); found != entries.end()) found->function = nullptr;
}

void applIdleHandler() {
    if (entries.empty()) return;
    for (bool ran = false; !ran && cursor < entries.size();) {
        const auto [function, period] = entries[cursor++];
        ran = function && tick % period == 0;
        if (ran) function();  // may add and remove entries
    }
    if (cursor == entries.size()) {
        cursor = 0;
        tick = tick == std::numeric_limits<int>::max() ? 1 : tick + 1;
    }
}
