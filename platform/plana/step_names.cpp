/*
 * Keeps one pending step name; taking it empties it for the next.
 */
#include "plana/step_names.h"

#include <utility>

namespace drawings {

namespace {
std::string next;
}

void NameNextStep(std::string name) { next = std::move(name); }
std::string TakeStepName() { return std::exchange(next, {}); }

}  // namespace drawings
