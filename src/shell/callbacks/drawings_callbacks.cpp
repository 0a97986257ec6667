#include "shell/callbacks/drawings_callbacks.h"

#include <algorithm>
#include <list>

#include "view/selection/filters/filter_classes.h"

// The views of a drawing ask for object after object with the same few rule tables.
int DrawingsCB_c::PassesFilter(Text_t rules, int object) {
    struct Entry_s {
        std::string rules;
        std::unique_ptr<selFilter_c> filter;
    };
    static auto& recent = *new std::list<Entry_s>;  // the last one used first. For good: filters end before the model library
    auto found = std::ranges::find(recent, rules, &Entry_s::rules);
    if (found == recent.end()) {
        std::unique_ptr<selFilter_c> filter = sel_create_drawing_filter();
        if (!filter || !filter->SetRowsFromText(rules)) return 1;
        found = recent.insert(recent.end(), {rules, std::move(filter)});
    }
    recent.splice(recent.begin(), recent, found);
    if (recent.size() > 8) recent.pop_back();
    return recent.front().filter->PassesFilter(object, false);
}
