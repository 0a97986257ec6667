#include "analysis/dialogs/load_modelling.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::array codes = {1, 2, 4, 7, 5, 6, 8, 9};  // EC BS AISC UBC CM66 BAEL91 IBC ACI

}  // namespace

int diaAnalysisCodeToMenuIndex(int code) {
    const auto found = std::ranges::find(codes, code);
    return found == codes.end() ? 1 : static_cast<int>(found - codes.begin()) + 1;
}

int diaMenuIndexToAnalysisCode(int index) { return index >= 1 && index <= std::ssize(codes) ? codes[index - 1] : 1; }
