#pragma once

// What the commands of component applications share: records of the model, the catalogs, and the checks of what a caller has sent.
// Commands take and give points in the current coordinate system. None of them commits: that is left to whoever ran the application.
// Unless said otherwise they answer 1 when done, and 0 when refused with nothing changed.

#include <algorithm>
#include <optional>
#include <span>

#include "base/model_library.h"
#include "corpa/model/model.h"

namespace catalogs {
class ProfileManager_i;
}

template <class R>
std::optional<R> ucmdRead(int id) {  // none: unknown, or kept in another struct
    R record;
    return id > 10 && models().ReadObjectRecord(id, 0, record) ? std::optional(std::move(record)) : std::nullopt;
}

template <class T>
std::span<T> ucmdFirst(std::span<T> items, int count) {  // as many as there are
    return items.first(std::clamp<ptrdiff_t>(count, 0, std::ssize(items)));
}

template <class T>
bool ucmdHolds(std::span<T> items, int count) {
    return count >= 0 && count <= std::ssize(items);
}

template <class From, class T>
int ucmdCopyOut(const From& from, std::span<T> to) {  // how many had room
    const size_t count = std::min(std::size(from), to.size());
    std::copy_n(std::begin(from), count, to.begin());
    return int(count);
}

bool ucmdWrite(const model::store::Record_s& record);  // false also for a locked object
bool ucmdIsHidden(int id);                             // made by an earlier run of the running component
int ucmdFailed(const char* command);                   // tells standard output. 0
catalogs::ProfileManager_i* ucmdProfiles();            // null while none is loaded

// Numbers, and nearer than 1e11.
bool ucmdIsValid(double value);
bool ucmdIsValid(const Vector_c& p);
bool ucmdAreValid(std::span<const Vector_c> points);
