#include "os/ipc.h"

#include <fcntl.h>
#include <linux/futex.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <climits>
#include <string>

#include "os/environment.h"
#include "os/text.h"

namespace {

constexpr char familyVariable[] = "VORSKGIRDEX_FAMILY";

// Opening, closing and the question "am I alone" exclude each other among all programs of the user; the system frees the lock of one that
// dies.
class Guard_c {
public:
    Guard_c() : descriptor(open((os::KnownFolder(os::Folder_e::Runtime) + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
        while (descriptor >= 0 && flock(descriptor, LOCK_EX) != 0 && errno == EINTR) {
        }
    }
    ~Guard_c() {
        if (descriptor >= 0) close(descriptor);
    }
    Guard_c(const Guard_c&) = delete;
    Guard_c& operator=(const Guard_c&) = delete;

private:
    int descriptor;
};

// A mapped file. Each holder keeps a shared lock on it, so that the exclusive one tells that there is no other.
class MappedFile_c {
public:
    MappedFile_c(std::string_view name, const char* extension, size_t size) : size(size) {
        path = os::KnownFolder(os::Folder_e::Runtime) + "/";
        for (const char c : name.substr(0, 200))
            path += std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '-' || c == '.' ? c : '_';
        path += extension;

        const Guard_c guard;
        descriptor = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
        if (descriptor < 0) return;
        isNew = IsAlone();  // also what a crash has left
        struct stat state;
        if (isNew ? ftruncate(descriptor, 0) != 0 || posix_fallocate(descriptor, 0, static_cast<off_t>(size)) != 0
                  : fstat(descriptor, &state) != 0 || static_cast<size_t>(state.st_size) != size)
            return;
        void* const address = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, descriptor, 0);
        if (address != MAP_FAILED) data = static_cast<std::byte*>(address);
    }
    ~MappedFile_c() {
        if (descriptor < 0) return;
        if (data) munmap(data, size);
        const Guard_c guard;
        if (IsAlone()) unlink(path.c_str());
        close(descriptor);
    }
    MappedFile_c(const MappedFile_c&) = delete;
    MappedFile_c& operator=(const MappedFile_c&) = delete;

    bool IsAlone() {  // under the guard
        const bool alone = flock(descriptor, LOCK_EX | LOCK_NB) == 0;
        flock(descriptor, LOCK_SH);
        return alone;
    }

    std::string path;
    size_t size;
    int descriptor = -1;
    std::byte* data = nullptr;
    bool isNew = false;
};

// What stands in an event's file. Waiters sleep in the kernel on the first word: nothing here can be left locked by one that dies.
struct EventWords_s {
    std::atomic<uint32_t> signalled;
    uint32_t manualReset;
};
static_assert(std::atomic<uint32_t>::is_always_lock_free && sizeof(EventWords_s) == 8);

}  // namespace

void os::FoundFamily() {  // with the time, because the number of a process comes again, and containers may share the folder
    static const std::string family =
        std::to_string(getpid()) + '-' + std::to_string(std::chrono::system_clock::now().time_since_epoch().count());
    SetEnv(familyVariable, family);
}

std::string os::FamilyName(std::string_view name) { return GetEnv(familyVariable) + '.' + ToLower(name); }

struct os::SharedMemory_c::Mapping_s : MappedFile_c {
    using MappedFile_c::MappedFile_c;
};

os::SharedMemory_c::SharedMemory_c(std::unique_ptr<Mapping_s> mapping) : mapping(std::move(mapping)) {}
os::SharedMemory_c::~SharedMemory_c() = default;
os::SharedMemory_c::SharedMemory_c(SharedMemory_c&&) noexcept = default;
os::SharedMemory_c& os::SharedMemory_c::operator=(SharedMemory_c&&) noexcept = default;

std::optional<os::SharedMemory_c> os::SharedMemory_c::Open(std::string_view name, size_t size) {
    if (name.empty() || size == 0) return std::nullopt;
    auto mapping = std::make_unique<Mapping_s>(name, ".memory", size);
    if (!mapping->data) return std::nullopt;
    return SharedMemory_c(std::move(mapping));
}

std::byte* os::SharedMemory_c::Data() { return mapping->data; }

struct os::Event_c::State_s : MappedFile_c {
    explicit State_s(std::string_view name) : MappedFile_c(name, ".event", sizeof(EventWords_s)) {}
    EventWords_s& Words() { return *reinterpret_cast<EventWords_s*>(data); }

    bool Take() {
        EventWords_s& words = Words();
        uint32_t one = 1;
        return words.signalled && (words.manualReset || words.signalled.compare_exchange_strong(one, 0));
    }

    // Two programs that talk answer each other within microseconds: falling asleep and being woken takes longer. Where that fails, as on a
    // busy machine, it is tried less often.
    bool TakeSoon() {
        constexpr int looks = 500, longestPause = 63;
        if (pause > 0 && pause-- > 0) return false;
        for (int i = 0; i < looks; ++i) {
            if (Take()) {
                lastPause = 0;
                return true;
            }
#ifdef __x86_64__
            __builtin_ia32_pause();
#endif
        }
        pause = lastPause = std::min(2 * lastPause + 1, longestPause);
        return false;
    }

private:
    std::atomic<int> pause = 0, lastPause = 0;  // waits without it
};

os::Event_c::Event_c(std::unique_ptr<State_s> state) : state(std::move(state)) {}
os::Event_c::~Event_c() = default;
os::Event_c::Event_c(Event_c&&) noexcept = default;
os::Event_c& os::Event_c::operator=(Event_c&&) noexcept = default;

std::optional<os::Event_c> os::Event_c::Open(std::string_view name, bool manualReset, bool signalled) {
    if (name.empty()) return std::nullopt;
    auto state = std::make_unique<State_s>(name);
    if (!state->data) return std::nullopt;
    if (state->isNew) {
        state->Words().manualReset = manualReset;
        if (signalled) state->Words().signalled = 1;
    }
    return Event_c(std::move(state));
}

void os::Event_c::Set() {
    state->Words().signalled = 1;
    // All wake up and one of them takes it: a single one could die on its way and the signal would wait for nobody.
    syscall(SYS_futex, &state->Words().signalled, FUTEX_WAKE, INT_MAX, nullptr, nullptr, 0);
}

void os::Event_c::Reset() { state->Words().signalled = 0; }

bool os::Event_c::Wait(int ms) {
    using namespace std::chrono;
    if (state->Take() || (ms != 0 && state->TakeSoon())) return true;
    const auto end = steady_clock::now() + milliseconds(ms);
    EventWords_s& words = state->Words();
    for (;;) {
        const auto left = duration_cast<nanoseconds>(end - steady_clock::now()).count();
        if (ms >= 0 && left <= 0) return false;
        const timespec limit{left / 1'000'000'000, left % 1'000'000'000};
        syscall(SYS_futex, &words.signalled, FUTEX_WAIT, 0, ms < 0 ? nullptr : &limit, nullptr, 0);
        if (state->Take()) return true;
    }
}

bool os::Event_c::IsAlone() {
    const Guard_c guard;
    return state->IsAlone();
}
