/*
 * Tells records that narrow a view from those that don't: all six bits must be enabled and the
 * four bar texts empty before the load texts decide.
 */
#include "view/selection/filter_records.h"

#include <algorithm>

#include "corpa/model/callbacks.h"

bool selt_filter_record_restricts(const model::LegacyViewFilter_s& record) {
    constexpr unsigned ofBars[] = {0x20000, 0x40000, 0x80000, 0x100000}, loadGroup = 0x8000000, loadType = 0x10000000;
    const auto text = [&](unsigned bit) { return record.values.contains(bit) ? record.values.at(bit) : std::string(); };
    const auto isNamed = [&](unsigned bit) { return !text(bit).empty() && text(bit) != "standard"; };
    if (!(record.enabled & loadGroup) || !(record.enabled & loadType)) return true;
    if (std::ranges::any_of(ofBars, [&](unsigned bit) { return !(record.enabled & bit) || !text(bit).empty(); })) return true;
    // Beside a named group the type must read "standard"; without one it may be empty too.
    return isNamed(loadGroup) ? text(loadType) != "standard" : isNamed(loadType);
}
