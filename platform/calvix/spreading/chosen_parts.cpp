#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <cctype>
#include <string>
#include <vector>

#include "calvix/state.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "fundora/text.h"

// The parts that a load or a slab names: only these take it.

namespace analysis::spreading {

namespace {

std::vector<std::string> wordsOf(const std::string& text) {  // and the signs that some put between names
    std::vector<std::string> words;
    bool isInWord = false;
    for (const char c : text) {
        const bool isSign = c == ',' || c == ';' || c == '"', isBlank = std::isspace(static_cast<unsigned char>(c));
        if (!isBlank && (isSign || !isInWord)) words.emplace_back();
        if (!isBlank) words.back() += isSign ? ';' : c;
        isInWord = !isBlank && !isSign;
    }
    return words;
}

// Names are separated by blanks, and may have some themselves: all words of one follow each other there
bool hasName(const std::string& names, const std::string& name) {
    const std::vector<std::string> all = wordsOf(names), one = wordsOf(name);
    return !one.empty() && !std::ranges::search(all, one, tools::EqualIgnoringCase).empty();
}

}  // namespace

// The part that a load is attached to, where that is one of bars. What lies on a slab goes to the bars around.
int Spreader_c::CarrierOf(const db_load_s& load) const {
    const auto found = barsOf.find(load.part);
    return found == barsOf.end() ? 0
                                 : frame.bars[static_cast<size_t>(found->second.front())].part;  // of twins the one that stands for both
}

const std::vector<int>& Spreader_c::BarsFor(const db_load_s* load) const {  // among which its carriers are
    const int carrier = load ? CarrierOf(*load) : 0;
    return carrier ? barsOf.at(carrier) : every;
}

// Whether the part may take the load: that to which it is attached, else those that its filter lets
bool Spreader_c::Passes(const db_load_s& load, int part) const {
    if (const int carrier = CarrierOf(load)) return carrier == part;
    if (load.filter.empty()) return true;
    const auto [known, isNew] = passes.try_emplace({load.id, part}, true);
    if (isNew) {
        const bool isByName = load.filterMode < 2;
        const auto* record = db().Get<db_part_s>(part);
        const bool isMet = isByName ? record && hasName(load.filter, record->name)
                                    : !state().callbacks.passesFilter || state().callbacks.passesFilter(load.filter, part);
        known->second = isMet == (load.filterMode % 2 == 0);
    }
    return known->second;
}

}  // namespace analysis::spreading
