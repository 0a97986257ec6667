#pragma once

#include <cstddef>

// What one file may draw. Its text tells little about that: it may name one body, curve or block as often as it likes. For the library's
// own sources.

namespace Intakor {

constexpr size_t mostInObject = 3'000'000, mostInFile = 30'000'000;  // faces, or pairs of points of its lines
constexpr const char* drawsTooMuch = "the file draws more than fits into memory";

}  // namespace Intakor
