#pragma once

// What begins and ends around work on drawings, also when that throws.

#include <functional>

#include "plana/drawings.h"

namespace drawings {

template <auto Begin, auto End, auto... Arguments>
class Scope_c {
public:
    Scope_c() { std::invoke(Begin, Drawings_i::Get(), Arguments...); }
    ~Scope_c() { std::invoke(End, Drawings_i::Get()); }
    Scope_c(const Scope_c&) = delete;
    Scope_c& operator=(const Scope_c&) = delete;
};

using EventScope = Scope_c<&Drawings_i::BeginEventScope, &Drawings_i::EndEventScope>;           // a command as one batch
using CreationScope = Scope_c<&Drawings_i::BeginCreationScope, &Drawings_i::EndCreationScope>;  // keeps the current database
using TableScope = Scope_c<&Drawings_i::OpenTables, &Drawings_i::CloseTables, 1>;               // that of a new drawing

}  // namespace drawings
