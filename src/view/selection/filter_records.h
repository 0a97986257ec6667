#pragma once

namespace model {
struct LegacyViewFilter_s;
}

bool selt_filter_record_restricts(const model::LegacyViewFilter_s&);  // false: it is as every new view of old models had it
