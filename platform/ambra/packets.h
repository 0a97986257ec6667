#pragma once

#include <string_view>

#include "ambra/store.h"

namespace environment {

// What the function of a read-in also hears: others have changed an entry, too, and differently. Ours keeps its value.
constexpr auto Kept = static_cast<ObjectOperation_e>(0);

// While one lives, no store notes changes for its next packet: what is brought in order at loading is no change of the user's.
class WithoutNotes_c {
public:
    WithoutNotes_c();
    ~WithoutNotes_c();
    WithoutNotes_c(const WithoutNotes_c&) = delete;
    WithoutNotes_c& operator=(const WithoutNotes_c&) = delete;
};

bool AcceptsPacket(const SharedStore_c&, std::string_view folder, std::string_view file);  // it is whole and follows the store's baseline

}  // namespace environment
