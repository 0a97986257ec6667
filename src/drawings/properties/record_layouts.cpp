#include "drawings/properties/record_layouts.h"

#include <algorithm>

#include "plana/drawings.h"

bool DrawingViewsNeedConversion(const std::string& rows) {
    constexpr int view3d = 16;
    return std::ranges::none_of(drawings::Drawings_i::Get()->ParseViewRows(rows),
                                [](const auto& row) { return row.viewType != view3d && !row.file.empty(); });
}
