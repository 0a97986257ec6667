#pragma once

// Shared memory and events between processes of one user. The objects are files in the Runtime folder; a partner that dies never blocks
// the other, and the last one to close removes the file. Bytes only: what stands in them is the callers' affair.

#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace os {

// Names are the same for all programs of the user. Those of a family are known only to its founder and to the programs that it starts.
void FoundFamily();                             // once a process; it leaves the family of the program that started it
std::string FamilyName(std::string_view name);  // the case of letters doesn't count, as it doesn't where programs are looked for

class SharedMemory_c {
public:
    static std::optional<SharedMemory_c> Open(std::string_view name, size_t size);  // new ones are zero; another size is refused
    ~SharedMemory_c();
    SharedMemory_c(SharedMemory_c&&) noexcept;
    SharedMemory_c& operator=(SharedMemory_c&&) noexcept;

    std::byte* Data();

private:
    struct Mapping_s;
    explicit SharedMemory_c(std::unique_ptr<Mapping_s>);
    std::unique_ptr<Mapping_s> mapping;
};

class Event_c {
public:
    static std::optional<Event_c> Open(std::string_view name, bool manualReset = false, bool signalled = false);
    ~Event_c();
    Event_c(Event_c&&) noexcept;
    Event_c& operator=(Event_c&&) noexcept;

    void Set();  // releases one waiter, or the next one that comes; with manualReset all until Reset
    void Reset();
    bool Wait(int ms);  // true when it was signalled; 0 tests, -1 waits for ever
    bool IsAlone();     // no other process holds it, also when the partner crashed

private:
    struct State_s;
    explicit Event_c(std::unique_ptr<State_s>);
    std::unique_ptr<State_s> state;
};

}  // namespace os
