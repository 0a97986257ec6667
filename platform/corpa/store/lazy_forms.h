#pragma once

// Internal to the store. A row keeps its content, but two things in it take another form when they are first asked for: packed attributes
// and raw records. Whoever changes such a form holds this lock, and so does the writer of a snapshot while it copies one.

#include <mutex>

namespace model::store {

inline std::mutex lazyForms;

}  // namespace model::store
